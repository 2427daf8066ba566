/*
 * Moves the text by cutting characters off its front, so the shown value itself is the scroll
 * position. SetNextMessage only stores the message and the state; EachFrame counts the interval
 * down and calls Step for each cut.
 */
namespace Corvane.ZEP.Screens;

/// <summary>A ticker: the old message runs out to the left, character by character, then the new one runs in from the right.</summary>
public sealed partial class ScrollingText : Component
{
    public enum ScrollState
    {
        None = 0,
        FadeIn = 1,
        FadeOut = 2,
    }

    [Authored] private int m_characterCount;
    [Authored] private Text m_textUI;

    /// <summary>Seconds a character.</summary>
    [Authored] private float m_characterSpeed = 0.1f;

    private ScrollState m_state;
    private float m_currentTime = 0.1f;
    private string m_currentText = "", m_padding = "";

    public void SetNextMessage(string message)
    {
        if (message == m_textUI.Value)
            return;
        // During a run the latest message replaces one still waiting, and whatever is shown,
        // padding included, runs out first.
        m_currentText = message;
        m_state = ScrollState.FadeOut;
    }

    public void SetAlpha(float alpha) => m_textUI.FadeTo(m_textUI.Colour.WithAlpha(alpha), 0, unscaled: true, alpha: true);

    protected override void WhenStarted() => m_padding = new(' ', Math.Max(0, m_characterCount));

    protected override void EachFrame()
    {
        // At rest the remaining interval still runs down, so a later message starts moving on the
        // next frame.
        if (m_state == ScrollState.None && m_currentTime <= 0)
            return;
        m_currentTime -= Clock.Delta;
        if (m_currentTime > 0 || m_state == ScrollState.None)
            return;
        Step(m_textUI.Value);
        m_currentTime = m_characterSpeed;
    }

    private void Step(string shown)
    {
        // Less than, too, since cutting a surrogate pair can jump from 11 to 9 past a count of 10.
        if (m_state == ScrollState.FadeIn && shown.Length <= m_characterCount)
        {
            m_state = ScrollState.None;
            return;
        }
        // Characters of two halves go as a whole.
        string rest = shown.Length == 0 ? "" : shown[(shown.Length > 1 && char.IsSurrogatePair(shown, 0) ? 2 : 1)..];
        if (m_state == ScrollState.FadeOut && rest.Length == 0)
        {
            // With a count of 10, "Hello" starts 15 long and rests after five cuts, behind five
            // spaces.
            rest = m_padding + m_currentText;
            m_state = ScrollState.FadeIn;
        }
        m_textUI.Value = rest;
    }
}
