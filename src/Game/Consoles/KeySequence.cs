/*
 * Follows key presses through m_inputs, with m_currentIndex as the next one expected, and reports
 * steps, completion and timeouts as events. A wrong key doesn't reset the progress; only waiting
 * too long does.
 */
namespace Corvane.ZEP.Consoles;

/// <summary>Hears of keys that are pressed one after the other, each soon enough after the last.</summary>
public sealed partial class KeySequence : Component
{
    [Authored] private List<Key> m_inputs = [Key.UpArrow, Key.UpArrow, Key.DownArrow, Key.DownArrow, Key.LeftArrow, Key.RightArrow, Key.LeftArrow, Key.RightArrow, Key.B, Key.A];

    /// <summary>Seconds between two keys.</summary>
    [Authored] private float m_timeBeforeReset = 0.35f;

    private int m_currentIndex;
    private double m_startTime;

    public event Action<int>? OnComboStep;

    [Authored] public event Action? OnComboDone;
    [Authored] public event Action? OnComboReset;

    protected override void EachFrame()
    {
        // Checked before the key, so a late press can only count as the first of a new attempt.
        if (m_currentIndex > 0 && Clock.Real - m_startTime > m_timeBeforeReset)
        {
            m_currentIndex = 0;
            OnComboReset?.Invoke();
        }
        if (m_inputs.Count == 0 || !Keys.Down(m_inputs[m_currentIndex]))
            return;
        OnComboStep?.Invoke(m_currentIndex);
        m_startTime = Clock.Real;
        if (++m_currentIndex < m_inputs.Count)
            return;
        // Back to the start before the handlers run, as the index now equals the count.
        m_currentIndex = 0;
        OnComboDone?.Invoke();
    }
}
