namespace Corvane.Http;

/// <summary>A running call whose progress can be read at any moment; disposing of it ends it.</summary>
public sealed class HttpDownload : IDisposable
{
    private readonly CancellationTokenSource m_stop = new();
    private long m_received;
    private volatile HttpAnswer? m_answer;

    internal HttpDownload(HttpCall c)
    {
        Running = Task.Run(() => Receive(c));
        _ = Http.Follow(Running, c);
    }

    public bool Done => m_answer != null;

    /// <summary>Bytes of the body so far.</summary>
    public long Received => Interlocked.Read(ref m_received);

    /// <summary>0 until the call is done, and where there was no answer.</summary>
    public long Status => m_answer?.Status ?? 0;
    public string Text => m_answer?.Text ?? "";
    public string? Error => m_answer?.Error;

    /// <summary>Ends with the call, whatever happened.</summary>
    public Task Running { get; }

    public void Dispose()
    {
        if (!Done)
            m_stop.Cancel();
    }

    private async Task Receive(HttpCall c)
    {
        try
        {
            m_answer = await Http.Receive(c, m_stop, read => Interlocked.Add(ref m_received, read)).ConfigureAwait(false);
        }
        catch (OperationCanceledException)
        {
            m_answer = new() { Error = "The call was ended before its answer." };
        }
        catch (Exception e) when (Http.IsFailure(e))
        {
            m_answer = new() { Error = Http.Reason(e) };
        }
    }
}
