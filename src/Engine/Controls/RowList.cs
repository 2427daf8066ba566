namespace Engine;

/// <summary>
/// A long list with rows of unequal height, of which only those that are seen exist: <c>list.Fill = (row, i) => ...; list.Count = 500;</c>.
/// It stands beside a <see cref="ScrollView"/>. <see cref="Row"/> is copied and used again; it says its height through its layout, such
/// as a <see cref="Fitter"/> around a text, or else has its own. Heights are only known of rows that were seen; when others turn out
/// differently, what is seen stays where it is.
/// </summary>
[Last]
public sealed partial class RowList : Component
{
    // Nothing but a height that is never found would need more.
    private const int ROUNDS = 20;

    private readonly Dictionary<int, RectTransform> m_shown = [];
    private readonly List<RectTransform> m_spare = [];
    private readonly List<int> m_gone = [];

    // From the top; unknown ones are as high as the template.
    private readonly List<float> m_heights = [];
    private bool m_stale = true;

    /// <summary>The template of a row, or one in the content that is switched off.</summary>
    [Authored]
    public RectTransform? Row { get; set; }

    [Authored]
    public float Spacing { get; set; }

    /// <summary>As in a conversation: who reads the end goes on to see it when rows are added.</summary>
    [Authored]
    public bool StaysAtEnd { get; set; }

    /// <summary>Shows a thing of the given number in a row, which may have shown another one before.</summary>
    public Action<RectTransform, int>? Fill { get; set; }

    /// <summary>How many rows there are. More are added at the end, and the last ones are taken away.</summary>
    public int Count
    {
        get => m_heights.Count;
        set
        {
            m_stale = true;
            if (value < m_heights.Count)
                m_heights.RemoveRange(value, m_heights.Count - value);
            while (m_heights.Count < value)
                m_heights.Add(Row == null ? 0 : Row.Rect.Height);
        }
    }

    /// <summary>The rows that exist now, by their numbers.</summary>
    public IReadOnlyDictionary<int, RectTransform> Shown => m_shown;

    /// <summary>Things have changed: what is seen is filled again.</summary>
    public void Refresh()
    {
        m_stale = true;
        foreach (var row in m_shown.Values)
            PutAway(row);
        m_shown.Clear();
    }

    protected internal override void LateFrame()
    {
        if (Row == null || Fill == null || Get<ScrollView>() is not { } view || view.Content == null)
            return;
        float seen = view.Seen.Height;
        var content = view.Content;
        bool isAtEnd = StaysAtEnd && content.AnchoredPosition.Y >= content.Rect.Height - seen - 1;
        if (content.Pivot.Y != 1 || content.AnchorMin.Y != 1)
            (content.AnchorMin, content.AnchorMax, content.Pivot, content.AnchoredPosition) = (new(0, 1), new(1, 1), new(0.5f, 1), default);
        float top = content.AnchoredPosition.Y;
        if (m_stale)
            top = Math.Clamp(top, 0, Math.Max(0, Height - seen));
        for (int round = 0; round < ROUNDS && Show(content, ref top, seen, isAtEnd && (m_stale || round > 0)); round++)
        {
            // A height was another than thought, so that other rows may be seen.
        }
        if (top != content.AnchoredPosition.Y || content.SizeDelta.Y != Height)
            view.Rearrange(() => (content.SizeDelta, content.AnchoredPosition) = (new(0, Height), new(content.AnchoredPosition.X, top)));
        m_stale = false;
    }

    private float Height => Math.Max(0, m_heights.Sum() + Spacing * (m_heights.Count - 1));

    /// <summary>Places the rows between the top and what is seen below it; true when a height was found to be another.</summary>
    private bool Show(RectTransform content, ref float top, float seen, bool toEnd)
    {
        if (toEnd)
            top = Math.Max(0, Height - seen);
        bool changed = false;
        float at = 0;
        int first = -1, last = -1;
        for (int i = 0; i < m_heights.Count; i++)
        {
            if (at + m_heights[i] >= top && at <= top + seen)
            {
                if (first < 0)
                    first = i;
                last = i;
                if (!m_shown.TryGetValue(i, out var row))
                {
                    m_shown[i] = row = Take(content);
                    Fill!(row, i);
                }
                row.RebuildLayout();
                float height = row.Rect.Height, more = height - m_heights[i];
                if (MathF.Abs(more) > 0.01f)
                {
                    changed = true;
                    m_heights[i] = height;
                    if (at < top)
                        top += more; // it grows out of sight
                }
                row.AnchoredPosition = new(row.AnchoredPosition.X, -at);
            }
            at += m_heights[i] + Spacing;
        }
        PutAwayBeyond(first, last);
        return changed;
    }

    private void PutAwayBeyond(int first, int last)
    {
        m_gone.Clear();
        foreach (int i in m_shown.Keys)
        {
            if (i < first || i > last)
                m_gone.Add(i);
        }
        foreach (int i in m_gone)
        {
            PutAway(m_shown[i]);
            m_shown.Remove(i);
        }
    }

    private RectTransform Take(RectTransform content)
    {
        RectTransform row;
        if (m_spare.Count > 0)
        {
            row = m_spare[^1];
            m_spare.RemoveAt(m_spare.Count - 1);
        }
        else
        {
            row = Row!.Copy(under: content);
            (row.AnchorMin, row.AnchorMax, row.Pivot) = (new(row.AnchorMin.X, 1), new(row.AnchorMax.X, 1), new(row.Pivot.X, 1));
        }
        row.SceneObject.Active = true;
        return row;
    }

    private void PutAway(RectTransform row)
    {
        row.SceneObject.Active = false;
        m_spare.Add(row);
    }
}
