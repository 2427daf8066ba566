namespace Corvane.ZEP.Core;

/// <summary>What is to be taken back when an object ends: the latest first.</summary>
public sealed partial class Endings : Component
{
    private readonly Stack<Func<IEnumerator>> m_waiting = [];
    private bool m_over;

    /// <summary>The owner is being left: nothing new may begin for it.</summary>
    public bool HaveBegun { get; private set; }

    /// <summary>Runs all, each to its end: for an owner that is left while it still lives.</summary>
    public IEnumerator RunAll()
    {
        HaveBegun = true;
        while (m_waiting.TryPop(out var ending))
            yield return Routine.Safe(Begin(ending));
    }

    internal static Endings Of(SceneObject o)
    {
        var endings = o.Get<Endings>();
        if (endings != null)
            return endings;
        if (o.ActiveInScene)
            return o.Add<Endings>();

        // What was never active isn't told of its end, so somebody else looks after it.
        endings = new SceneObject(nameof(Endings)).Add<Endings>();
        endings.Run(endings.Watch(o));
        return endings;
    }

    internal void Add(Func<IEnumerator> ending)
    {
        if (m_over)
            RunAtOnce(ending);
        else
            m_waiting.Push(ending);
    }

    protected override void WhenDestroyed()
    {
        HaveBegun = m_over = true;
        while (m_waiting.TryPop(out var ending))
            RunAtOnce(ending);
    }

    // An ending may already fail while it makes its routine.
    private static IEnumerator Begin(Func<IEnumerator> ending)
    {
        yield return ending();
    }

    private void RunAtOnce(Func<IEnumerator> ending) => Errors.Catch($"An ending of '{Name}'", () => Step(ending()));

    /// <summary>Runs a routine up to where it would wait, since nothing waits any more; false when it has come to its end.</summary>
    private static bool Step(IEnumerator routine)
    {
        try
        {
            while (routine.MoveNext())
            {
                if (routine.Current is not IEnumerator nested || Step(nested))
                    return true;
            }
            return false;
        }
        finally
        {
            (routine as IDisposable)?.Dispose();
        }
    }

    private IEnumerator Watch(SceneObject o)
    {
        while (o != null)
            yield return null;
        SceneObject.Destroy();
    }
}

public static class EndingExtensions
{
    /// <summary>Nothing new may begin for it: a state that is being left, or whatever is gone.</summary>
    public static bool IsLeft(this Component who) => who == null || (who.Get<Endings>().Is(out Endings? endings) && endings.HaveBegun);

    /// <summary>Runs when a state is left, after its teardown; for any other component when its object is destroyed.</summary>
    public static void AtEnd(this Component who, Action action) => who.AtEnd(() =>
    {
        action();
        return IEnumeratorExtensions.DoNothing();
    });

    /// <summary>Who leaves a state waits for the routine. Where nothing can wait, it runs up to its first wait.</summary>
    public static void AtEnd(this Component who, Func<IEnumerator> routine) => Endings.Of(who.SceneObject).Add(routine);
}
