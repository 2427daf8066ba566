namespace Corvane.ZEP.Consoles;

/// <summary>The lines that were run, and where one stands among them.</summary>
public sealed class ConsoleHistory
{
    private readonly List<string> m_commands = [];
    private int m_index;

    public void Push(string line)
    {
        if (m_commands.Count == 0 || m_commands[^1] != line)
            m_commands.Add(line);
        m_index = m_commands.Count;
    }

    /// <summary>Null while nothing was run; beyond an end there is always that end.</summary>
    public string? Previous() => Get(m_index - 1);

    public string? Next() => Get(m_index + 1);

    private string? Get(int index)
    {
        if (m_commands.Count == 0)
            return null;
        m_index = Math.Clamp(index, 0, m_commands.Count - 1);
        return m_commands[m_index];
    }
}
