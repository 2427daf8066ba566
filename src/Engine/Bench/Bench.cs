using System.Text;

namespace Engine;

/// <summary>
/// The real frame loop with the clock, the input and the chance in a test's hands. Only one at a time.
/// </summary>
public sealed class Bench : IDisposable
{
    private const double FRAME = 1 / 60.0;

    public Bench(GraphicsMode mode = GraphicsMode.None, int width = 1366, int height = 768, int seed = 1)
    {
        Chance.Seed(seed);
        MainLoop.Open(new LoopOptions { Mode = mode, Width = width, Height = height, Title = "Bench" }, new DateTime(2026, 1, 5, 12, 0, 0, DateTimeKind.Utc));
    }

    public void Frames(int count = 1, double seconds = FRAME)
    {
        for (int i = 0; i < count; i++)
            MainLoop.Frame(seconds);
    }

    /// <summary>Runs frames until the condition holds; fails when it doesn't within the seconds of game time.</summary>
    public void Until(Func<bool> condition, double seconds = 5)
    {
        for (double passed = 0; !condition(); passed += FRAME)
        {
            if (passed > seconds)
                throw new TimeoutException($"Not within {seconds} s. The scene:\n{Tree()}");
            MainLoop.Frame(FRAME);
        }
    }

    /// <summary>The scene as text: a line an object, with its components; inactive ones in brackets.</summary>
    public static string Tree()
    {
        var text = new StringBuilder();
        foreach (var child in Scene.Root)
            Write(child, 0);
        return text.ToString();

        void Write(Transform at, int depth)
        {
            var o = at.SceneObject;
            text.Append(' ', depth * 2).Append(o.ActiveInScene ? o.Name : $"({o.Name})");
            foreach (var component in o.Components)
            {
                if (component is not Transform)
                    text.Append(' ').Append(component.GetType().Name);
            }
            text.Append('\n');
            foreach (var child in at)
                Write(child, depth + 1);
        }
    }

    public static void PrintTree() => Console.WriteLine(Tree());

    public void Dispose() => MainLoop.Close();
}
