/*
 * Subscribes to the static log event when it is made and gathers lines in a concurrent queue until
 * it is disposed, so a test can search them while other threads still log.
 */
using System.Collections.Concurrent;
using Corvane.Logging;

namespace Connection.Tests;

/// <summary>What was logged while it lived, by every thread.</summary>
internal sealed class LogLines : IDisposable
{
    private readonly ConcurrentQueue<string> m_lines = new();

    public LogLines() => LogOutput.OnLine += Add;

    public IEnumerable<string> All => m_lines;

    public bool Has(string text) => m_lines.Any(l => l.Contains(text, StringComparison.Ordinal));

    public void Dispose() => LogOutput.OnLine -= Add;

    private void Add(LogLevel level, string line) => m_lines.Enqueue($"{level} {line}");
}
