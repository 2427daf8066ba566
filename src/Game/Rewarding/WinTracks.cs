/*
 * Plays the change from one count of wins to another on a row of five slots with checkmarks and a
 * cursor. Display first puts the row at the old count without animation, rests, and then pops the
 * new checkmark, moves the cursor to it, or clears the row when the count falls to 0. The derived
 * classes supply the title, and the daily one also cuts the row to the number of wins that count.
 * Display is a routine and must be stepped to its end, since its tweens are timed by its own
 * waits.
 */
namespace Corvane.ZEP.Rewarding;

/// <summary>Counts wins up to five, with a cursor that goes on to the last one.</summary>
public abstract partial class WinTrackUI : Component
{
    private const int MOST = 5;
    /// <summary>
    /// In seconds. Going from 1 to 2 takes REST, then STEP each for the slide, the checkmark and
    /// the particles: 1.3 + 3 × 0.3 = 2.2.
    /// </summary>
    private const float REST = 1.3f, STEP = 0.3f, DELAY = 0.05f;

    [Authored] private Text m_title;
    [Authored] private RectTransform m_cursor;
    [Authored] private Image m_cursorImage;

    /// <summary>The places, the first one first, and what is seen on those that are reached.</summary>
    [Authored] private List<RectTransform> m_slots = [];
    /// <summary>
    /// Parallel to m_slots: GetSlot reads both at the same index, so each needs five entries in the
    /// same order.
    /// </summary>
    [Authored] private List<Image> m_checkmarks = [];
    [Authored] private Particles? m_fx;

    protected abstract i18nTextKey TitleKey { get; }

    /// <param name="index">From 1 to 5.</param>
    public (RectTransform Rect, Image Checkmark) GetSlot(int index)
        => index is >= 1 and <= MOST ? (m_slots[index - 1], m_checkmarks[index - 1]) : throw new ArgumentException($"incorrect index {index}");

    /// <summary>From one count to the next.</summary>
    public IEnumerator Display(int previous, int now)
    {
        // There are five places, but the words count on.
        var (before, wins) = (previous, now);
        (previous, now) = (Math.Clamp(previous, 0, MOST), Math.Clamp(now, 0, MOST));
        SceneObject.Active = true;
        Show(previous);
        m_title.Value = GameSingleton.GetText(TitleKey, before == 0 ? wins : before); // nobody reads of no wins after one
        yield return Waitable.Seconds(REST);
        // At 0 the cursor is hidden and has no place to slide from, so it is put on the first slot
        // and grows there together with the checkmark.
        if (now == 1 && previous != 1)
        {
            Place(1);
            yield return Pop(m_cursorImage, GetSlot(1).Checkmark);
        }
        else if (now > previous)
        {
            Tween.Value(m_cursor.SceneObject, m_cursor.AnchoredPosition.X, GetSlot(now).Rect.AnchoredPosition.X, STEP,
                x => m_cursor.AnchoredPosition = m_cursor.AnchoredPosition with { X = x }, Ease.OutBack);
            // As long as the slide, so that the checkmark pops when the cursor arrives.
            yield return Waitable.Seconds(STEP);
            yield return Pop(GetSlot(now).Checkmark);
        }
        else if (now == 0 && previous > 0)
            yield return Clear(previous);
        // Past five only the words and particles change: from 6 to 7 both clamped counts are 5, no
        // branch above runs, the title goes from 6 to 7 and the particles play on the fifth slot.
        m_title.Value = GameSingleton.GetText(TitleKey, wins);
        if (wins <= before || m_fx == null)
            yield break;
        m_fx.Transform.Position = GetSlot(now).Rect.Position;
        m_fx.Play();
        yield return Waitable.Seconds(STEP);
    }

    /// <summary>Only so many places are seen, in the middle.</summary>
    protected void Shorten(int places)
    {
        places = Math.Clamp(places, 1, MOST);
        // Half way between the first and the last visible slot, worked out before the loop moves
        // them. With slots at 0, 100, 200, 300, 400 and three places it is 100, which leaves the
        // visible ones at -100, 0, 100. A later call starts from the positions it finds, so it
        // centres again for another number.
        float shift = (m_slots[0].AnchoredPosition.X + m_slots[places - 1].AnchoredPosition.X) / 2;
        for (int i = 0; i < MOST; i++)
        {
            m_slots[i].SceneObject.Active = i < places;
            m_slots[i].AnchoredPosition -= new Vector2(shift, 0);
        }
    }

    private void Show(int count)
    {
        m_cursor.SceneObject.Active = false;
        for (int i = 1; i <= MOST; i++)
        {
            var mark = GetSlot(i).Checkmark;
            // Clear leaves the checkmarks active but shrunk to nothing, so the scale has to be
            // restored as well; Place does the same for the cursor.
            mark.Transform.LocalScale = Vector3.One;
            mark.SceneObject.Active = i <= count;
        }
        if (count > 0)
            Place(count);
    }

    private void Place(int slot)
    {
        m_cursor.SceneObject.Active = true;
        m_cursor.AnchoredPosition = GetSlot(slot).Rect.AnchoredPosition;
        m_cursorImage.Transform.LocalScale = Vector3.One;
    }

    /// <summary>
    /// The marks grow side by side, so one STEP of waiting covers them all.
    /// </summary>
    private static IEnumerator Pop(params Image[] marks)
    {
        foreach (var mark in marks)
        {
            mark.SceneObject.Active = true;
            mark.Transform.LocalScale = new(0, 0, 1);
            Tween.Scale(mark.Transform, Vector3.One, STEP, Ease.OutExpo);
        }
        yield return Waitable.Seconds(STEP);
    }

    /// <summary>The last one goes first.</summary>
    private IEnumerator Clear(int previous)
    {
        for (int i = previous; i >= 1; i--)
            Tween.Scale(GetSlot(i).Checkmark.Transform, new(0, 0, 1), STEP, new() { Delay = (previous - i) * DELAY, Ease = Ease.InExpo });
        // The first checkmark starts last. From 3 the delays are 0, 0.05 and 0.1, so all is over
        // after 2 × 0.05 + 0.3 = 0.4 seconds, and the cursor takes just as long.
        float seconds = (previous - 1) * DELAY + STEP;
        Tween.Value(m_cursor.SceneObject, m_cursor.AnchoredPosition.X, GetSlot(1).Rect.AnchoredPosition.X, seconds,
            x => m_cursor.AnchoredPosition = m_cursor.AnchoredPosition with { X = x }, Ease.OutExpo);
        Tween.Scale(m_cursorImage.Transform, new(0, 0, 1), seconds);
        yield return Waitable.Seconds(seconds);
    }
}

/// <summary>The wins of today.</summary>
public sealed partial class DailyWinUI : WinTrackUI
{
    [Authored] private Text m_rule;

    protected override i18nTextKey TitleKey => i18nTextKey.DAILY_WIN_TITLE;

    /// <summary>So many wins of a day bring coins.</summary>
    public void SetMost(int wins)
    {
        // Shorten keeps the places between 1 and 5, while the rule names the number as given.
        Shorten(wins);
        m_rule.Value = GameSingleton.GetText("DAILY_WIN_RULE", wins);
    }
}

/// <summary>The wins in a row.</summary>
public sealed partial class StreakUI : WinTrackUI
{
    protected override i18nTextKey TitleKey => i18nTextKey.VICTORY_STREAK_TITLE;
}
