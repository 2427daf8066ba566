using Corvane.ZEP.Fights.Histories;

namespace Corvane.ZEP.Fights.Hud;

/// <summary>
/// The entries of the history side by side. Those that are scrolled past an end fold up and lie there in a pile, of which the nearest few
/// can be seen.
/// </summary>
public sealed partial class HistoryPreview : Component
{
    private readonly List<HistoryVisualEvent> m_elements = [];

    [Authored] private ScrollView m_scrollRect;
    [Authored] private HistoryVisualEvent m_eventPrefab;

    /// <summary>Between two entries.</summary>
    [Authored] private float m_space = 40;

    /// <summary>The width of a pile.</summary>
    [Authored] private float m_pileOffset = 70;
    [Authored] private int m_nbElementVisibleInPile = 3;

    private bool m_isDirty;

    // The entry to turn to, once the row knows its width.
    private int? m_wanted;

    /// <summary>An entry has come to lie in a pile.</summary>
    [Authored] public event Action? OnCardReachBorderSound;

    /// <summary>Adds one on the right.</summary>
    public void AddEvent(HistoryEvent entry)
    {
        var element = m_eventPrefab.Copy(Transform);
        element.SetInfo(entry);
        m_elements.Add(element);
        m_scrollRect.Content!.SizeDelta = m_scrollRect.Content.SizeDelta with { X = m_elements.Sum(e => e.TotalWidth) + m_space * (m_elements.Count - 1) + 2 * m_pileOffset };
        m_isDirty = true;
    }

    /// <summary>Brings an entry to the middle and lets it stand out. Without one, at -1, the oldest are shown.</summary>
    public void TurnTo(int index)
    {
        m_wanted = index;
        if (index >= 0)
            m_elements[index].StandOut();
    }

    protected override void WhenCreated() => m_scrollRect.Changed += _ => m_isDirty = true;

    protected override void WhenResized() => m_isDirty = true;

    protected override void LateFrame()
    {
        if (!m_isDirty || m_elements.Count == 0)
            return;
        m_isDirty = false;
        float room = ((RectTransform)Transform).Rect.Width, card = m_elements[0].AuthorWidth;
        float left = m_pileOffset, right = room - m_pileOffset - card, deep = (card + m_space) * m_nbElementVisibleInPile;
        if (m_wanted is { } wanted)
            ScrollTo(wanted < 0 ? m_elements.Count - 1 : wanted, room);
        m_wanted = null;
        float x = left + m_scrollRect.Content!.AnchoredPosition.X;
        bool hasArrived = false;
        foreach (var element in m_elements)
        {
            // So far is it beyond an end with all that belongs to it.
            float past = Math.Max(left - (x + element.TotalWidth - card), 0), before = Math.Max(x - right, 0);
            float depth = (past + before) / deep, at = Math.Clamp(x, left, Math.Max(left, right));
            at += m_pileOffset * Math.Clamp(before / deep, 0, 1) - m_pileOffset * Math.Clamp(past / deep, 0, 1);
            // The next one may lie in the pile already.
            float end = element == m_elements[^1] ? room - m_pileOffset : right;
            hasArrived |= element.Show(at, Math.Min(x + element.TotalWidth, end) - Math.Max(x, left), depth);
            x += element.TotalWidth + m_space;
        }
        Stack(room / 2);
        if (hasArrived)
            OnCardReachBorderSound?.Invoke();
    }

    private void ScrollTo(int index, float room)
    {
        float start = m_elements.Take(index).Sum(e => e.TotalWidth + m_space), hidden = m_scrollRect.Content!.Rect.Width - room;
        if (hidden > 0)
            m_scrollRect.Horizontal = Math.Min(start, start + m_pileOffset + (m_elements[index].TotalWidth - room) / 2) / hidden;
    }

    /// <summary>What is nearer to the middle lies above.</summary>
    private void Stack(float middle)
    {
        foreach (var element in m_elements.OrderByDescending(e => Math.Abs(((RectTransform)e.Transform).AnchoredPosition.X + e.AuthorWidth / 2 - middle)))
            element.Transform.Index = int.MaxValue;
    }
}
