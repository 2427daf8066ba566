namespace Corvane.ZEP.Core;

/// <summary>Utilities for routines.</summary>
public static class IEnumeratorExtensions
{
    public static IEnumerator DoNothing()
    {
        yield break;
    }

    /// <summary>The same steps; a failure is logged and only ends them.</summary>
    public static IEnumerator SafeExecute(this IEnumerator routine) => Routine.Safe(routine);

    /// <summary>
    /// Runs a routine to its end at once, nested ones first; nothing that it waits for is waited for. One that waits on and on, for what can't
    /// come within the call, is given up.
    /// </summary>
    public static void InvokeRecursively(this IEnumerator routine)
    {
        const int MOST_WAITS = 1000;
        try
        {
            for (int i = 0; i < MOST_WAITS && routine.MoveNext(); i++)
            {
                if (routine.Current is IEnumerator nested)
                    nested.InvokeRecursively();
            }
        }
        finally
        {
            (routine as IDisposable)?.Dispose();
        }
    }
}
