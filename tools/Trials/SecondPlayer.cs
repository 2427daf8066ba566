using System.Reflection;
using System.Runtime.ExceptionServices;
using System.Runtime.Loader;

namespace Trials;

/// <summary>Loads the whole game once more into the same process, so that two players with a scene and a link each can meet. Their frames pass together.</summary>
internal sealed class SecondPlayer : AssemblyLoadContext
{
    // The frames have to know what is under way for both.
    private static readonly string[] s_shared = ["Connection", "Http"];

    private readonly Thread m_thread;
    private Exception? m_failure;

    /// <summary>Runs a static method as the other player. It shares nothing with this one but what it is given.</summary>
    public SecondPlayer(Delegate method, params object[] arguments)
    {
        var known = method.Method;
        var frames = GameBench.Frames!;
        frames.AddParticipant();
        m_thread = new(() =>
        {
            try
            {
                var own = LoadFromAssemblyPath(known.Module.Assembly.Location);
                LoadFromAssemblyPath(typeof(GameBench).Assembly.Location).GetType(typeof(GameBench).FullName!)!.GetProperty(nameof(GameBench.Frames))!.SetValue(null, frames);
                own.GetType(known.DeclaringType!.FullName!)!
                    .GetMethod(known.Name, BindingFlags.Static | BindingFlags.Public | BindingFlags.NonPublic)!
                    .Invoke(null, BindingFlags.DoNotWrapExceptions, null, arguments, null);
            }
            catch (Exception e)
            {
                m_failure = e;
            }
            frames.RemoveParticipant();
        }) { IsBackground = true };
        m_thread.Start();
    }

    public bool IsOver => !m_thread.IsAlive;

    /// <summary>Fails as the other player did.</summary>
    public void Join()
    {
        m_thread.Join();
        Check();
    }

    /// <summary>The same without waiting for him.</summary>
    public void Check()
    {
        if (m_failure != null)
            ExceptionDispatchInfo.Throw(m_failure);
    }

    protected override Assembly? Load(AssemblyName name)
    {
        string file = Path.Combine(AppContext.BaseDirectory, $"{name.Name}.dll");
        return File.Exists(file) && !name.Name!.StartsWith("xunit", StringComparison.Ordinal) && !s_shared.Contains(name.Name) ? LoadFromAssemblyPath(file) : null;
    }
}
