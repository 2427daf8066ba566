namespace Corvane.ZEP.Dev;

/// <summary>Tells when somebody has changed a file of content/.</summary>
internal sealed class ContentChanges : IDisposable
{
    // An editor writes a file in several steps.
    private static readonly TimeSpan s_calm = TimeSpan.FromMilliseconds(80);

    private readonly FileSystemWatcher m_watcher = new("content") { IncludeSubdirectories = true, EnableRaisingEvents = true };
    private long m_last = long.MaxValue;

    public ContentChanges()
    {
        m_watcher.Changed += (_, _) => Note();
        m_watcher.Created += (_, _) => Note();
        m_watcher.Deleted += (_, _) => Note();
        m_watcher.Renamed += (_, _) => Note();
    }

    /// <summary>True once for each change, as soon as it is written.</summary>
    public bool Take()
    {
        long last = Volatile.Read(ref m_last);
        return last != long.MaxValue && DateTime.UtcNow.Ticks - last >= s_calm.Ticks && Interlocked.CompareExchange(ref m_last, long.MaxValue, last) == last;
    }

    public void Wait()
    {
        while (!Take())
            Thread.Sleep(20);
    }

    public void Dispose() => m_watcher.Dispose();

    private void Note() => Volatile.Write(ref m_last, DateTime.UtcNow.Ticks);
}
