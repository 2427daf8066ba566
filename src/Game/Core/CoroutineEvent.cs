namespace Corvane.ZEP.Core;

/// <summary>An event whose listeners take their time; <see cref="ActionExtensions.StartCoroutines"/> raises it.</summary>
public delegate IEnumerator CoroutineEvent<in T>(T arg);

public static class ActionExtensions
{
    /// <summary>
    /// Runs the listeners' routines one after the other, to the end of the last. They live on the singleton, so that they outlive who
    /// raised the event, and one that fails doesn't keep the next from its turn.
    /// </summary>
    public static IEnumerator StartCoroutines<T>(this CoroutineEvent<T>? events, T arg)
    {
        foreach (var listener in Delegate.EnumerateInvocationList(events))
            yield return GameSingleton.Instance.Run(Begin(listener, arg));
    }

    // A listener may already fail while it makes its routine.
    private static IEnumerator Begin<T>(CoroutineEvent<T> listener, T arg)
    {
        yield return listener(arg);
    }
}
