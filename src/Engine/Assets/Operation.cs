namespace Engine;

/// <summary>Work that goes on beside the frames and always ends, also when it fails.</summary>
public class Operation : Waitable
{
    public bool Done { get; private set; }

    /// <summary>From 0 to 1.</summary>
    public float Progress { get; internal set; }

    /// <summary>Why it failed; null while it runs and when it succeeded.</summary>
    public string? Error { get; private set; }

    public override bool KeepWaiting => !Done;

    /// <summary>Does something with each of many things, on several threads.</summary>
    public static Operation ForEach<T>(IReadOnlyList<T> things, Action<T> work)
        => Beside(() => LoadQueue.ForEach(things.Count, i => work(things[i])));

    /// <summary>Does something on another thread while the frames go on. What it throws is logged and becomes the error.</summary>
    public static Operation Beside(Action work)
    {
        var operation = new Operation();
        LoadQueue.RunBeside(operation, () =>
        {
            work();
            LoadQueue.Add(() => operation.End());
        });
        return operation;
    }

    internal void End(string? error = null)
    {
        Error = error;
        Progress = 1;
        Done = true;
    }
}

/// <summary>Work with a result, which is there once it is done without an error.</summary>
public sealed class Operation<T> : Operation
{
    public T? Result { get; private set; }

    internal void End(T result)
    {
        Result = result;
        End();
    }
}
