namespace Engine;

/// <summary>
/// Finds the second report of one click. X11 tells of a button twice, once from the device and once from the window; when press and release
/// come in the same moment, the pairs arrive one after the other and look like two clicks, which open a menu and shut it again.
/// </summary>
internal sealed class ClickEchoes
{
    /// <summary>In nanoseconds; no hand presses again so soon.</summary>
    private const ulong SHORTEST_PAUSE = 1_000_000;

    private readonly Dictionary<int, ulong> m_released = [];
    private readonly HashSet<int> m_echoing = [];

    /// <summary>Whether this press or release has been told before.</summary>
    internal bool Has(int button, bool down, ulong time)
    {
        if (!down)
        {
            m_released[button] = time;
            return m_echoing.Remove(button);
        }
        return m_released.TryGetValue(button, out ulong released) && time - released < SHORTEST_PAUSE && m_echoing.Add(button);
    }
}
