namespace Corvane.ZEP.Screens.Widgets;

/// <summary>
/// Shows a choice on its closed face, and all options in a scrolled column on its opened one. There are only as many rows as are
/// seen; scrolling uses them again.
/// </summary>
public sealed partial class ListBox : Component, IPointerDown, IPointerUp, IBeginDrag, IDrag, IEndDrag, ISelect
{
    private const string TEXT = "Text", IMAGE = "Image";

    /// <summary>Seconds for which a choice is seen before the list closes.</summary>
    private const float CLOSING_DELAY = 0.3f;

    // Parallel by index; any of them may be empty.
    [Authored]
    private int[] m_optionInts = [];

    [Authored]
    private string[] m_optionStrings = [];

    [Authored]
    private Sprite[] m_optionSprites = [];

    [Authored]
    private SceneObject m_closedListBox, m_openedListBox;

    /// <summary>Where the rows stand.</summary>
    [Authored]
    private RectTransform m_scrollableArea;

    [Authored]
    private Scrollbar? m_scrollbar;

    /// <summary>Every row is a copy of it.</summary>
    [Authored]
    private RectTransform m_optionTemplate;

    /// <summary>Stands for the chosen row. In the template it lies one row away from the other one.</summary>
    [Authored]
    private RectTransform m_highlightedOption;

    /// <summary>Stands for the row under the mouse.</summary>
    [Authored]
    private RectTransform? m_hoverOption;

    [Authored]
    private bool m_alwaysOpen;

    [Authored]
    private bool m_changeTitleToSelectedOption = true;

    private readonly List<Row> m_options = [];
    private Row m_highlighted = null!;
    private Row? m_hovered;
    private string m_defaultTitle = "";
    private Sprite? m_defaultSprite;
    private float m_optionDistance;
    private int m_selectedIndex = -1, m_closing;

    /// <summary>Another option was chosen.</summary>
    [Authored]
    public event Action<ListBox>? OnValueChanged;

    public int ValueInt { get; private set; }
    public string ValueString { get; private set; } = "";
    public Sprite? ValueSprite { get; private set; }

    public bool IsOpen { get; private set; }

    /// <summary>An open list is always filled: with too few options, the last ones are empty.</summary>
    public int NrOfOptions => Math.Max(Count(m_optionInts, m_optionStrings, m_optionSprites), NrOfVisibleOptions - 1);

    /// <summary>One more than fit, since the first and the last may be cut.</summary>
    private int NrOfVisibleOptions => (int)MathF.Ceiling(m_scrollableArea.Rect.Height / m_optionDistance) + 1;

    public void SetOptions(int[]? ints)
    {
        if (ints is { Length: > 0 })
            SetOptions(ints, Array.ConvertAll(ints, static i => $"{i}"), null);
    }

    public void SetOptions(string[]? strings, Sprite[]? sprites = null) => SetOptions(null, strings, sprites);

    public void SetOptions(int[]? ints, string[]? strings, Sprite[]? sprites = null)
    {
        CloseListBox();
        (ints, strings, sprites) = (ints ?? [], strings ?? [], sprites ?? []);
        int count = Count(ints, strings, sprites);
        if (!Fits("string", strings.Length, count) || !Fits("sprite", sprites.Length, count))
            return;
        (m_optionInts, m_optionStrings, m_optionSprites) = (ints, strings, sprites);
        m_selectedIndex = GetSelectedIndex();
        YScroll = Math.Min(YScroll, Range);
    }

    /// <summary>Chooses an option; below 0, none.</summary>
    [Callable]
    public void SetSelectedIndex(int idx)
    {
        int previous = GetSelectedIndex();
        ValueInt = At(m_optionInts, idx);
        ValueString = At(m_optionStrings, idx) ?? "";
        ValueSprite = At(m_optionSprites, idx);
        m_selectedIndex = GetSelectedIndex() < 0 ? -1 : idx; // of two equal options the chosen one is shown
        ShowTitle();
        if (idx != previous)
            OnValueChanged?.Invoke(this);
    }

    /// <summary>The first option that has the chosen value, or -1.</summary>
    public int GetSelectedIndex()
    {
        if (ValueInt > 0)
            return Array.IndexOf(m_optionInts, ValueInt);
        if (ValueString.Length > 0)
            return Array.IndexOf(m_optionStrings, ValueString);
        return ValueSprite == null ? -1 : Array.IndexOf(m_optionSprites, ValueSprite);
    }

    /// <summary>Chooses the option with a value, or the first one.</summary>
    public void SetValue(int v)
    {
        ValueInt = v;
        SetSelectedIndex(Math.Max(0, Array.LastIndexOf(m_optionInts, v)));
    }

    public void SetValue(string v)
    {
        ValueString = v;
        SetSelectedIndex(Math.Max(0, Array.LastIndexOf(m_optionStrings, v)));
    }

    public void SetValue(Sprite v)
    {
        ValueSprite = v;
        SetSelectedIndex(Math.Max(0, Array.LastIndexOf(m_optionSprites, v)));
    }

    /// <summary>What the closed face says without a choice, from the next choice on.</summary>
    public void SetTitle(string text) => m_defaultTitle = text;

    public void SetSprite(Sprite? sprite) => m_defaultSprite = sprite;

    [Callable]
    public void OpenListBox() => SetOpen(true);

    [Callable]
    public void CloseListBox()
    {
        if (!m_alwaysOpen)
            SetOpen(false);
    }

    /// <summary>Back to the top, with nothing chosen.</summary>
    public void Reset()
    {
        SetOptions(m_optionInts, m_optionStrings, m_optionSprites);
        YScroll = 0;
        SetSelectedIndex(-1);
    }

    /// <summary>A click anywhere on it: opens the list, or chooses what is under the pointer.</summary>
    public void OnPointerClick(PointerEvent e)
    {
        if (!IsOpen)
        {
            OpenListBox();
            return;
        }
        int index = OptionAt(e.Position);
        if (index < 0)
            return;
        SetSelectedIndex(index);
        ShowOptions();
        m_closing = Tween.Call(SceneObject, CLOSING_DELAY, CloseListBox);
    }

    protected override void WhenCreated()
    {
        // Measured before the highlight takes its place among the rows.
        float distance = Math.Abs(m_optionTemplate.OffsetMax.Y - m_highlightedOption.OffsetMax.Y);
        m_optionDistance = Math.Max(1, distance > 0 ? distance : m_optionTemplate.Rect.Height);
        m_highlighted = new(m_highlightedOption);
        m_hovered = m_hoverOption == null ? null : new(m_hoverOption);
        m_optionTemplate.SceneObject.Active = m_highlighted.IsShown = false;
        if (m_hovered != null)
            m_hovered.IsShown = false;

        var face = new Row((RectTransform)m_closedListBox.Transform);
        m_defaultTitle = face.Text == null ? "" : face.Text.Value;
        m_defaultSprite = face.Image == null ? null : face.Image.Sprite;
        m_openedListBox.Active = false;
        if (m_scrollbar != null)
            m_scrollbar.Changed += FollowScrollbar;
        Reset();
    }

    private void SetOpen(bool open)
    {
        if (open == IsOpen || (open && !Working))
            return;
        Tween.Cancel(m_closing);
        IsOpen = open;
        m_closedListBox.Active = !open;
        m_openedListBox.Active = open;
        if (open)
        {
            if (!m_alwaysOpen)
                Focus.Selected = SceneObject;
            Adopt(m_highlighted);
            if (m_hovered != null)
                Adopt(m_hovered);
            ShowOptions();
            return;
        }
        m_hoverIndex = -1;
        foreach (var row in m_options)
            row.Rect.SceneObject.Destroy();
        m_options.Clear();
    }

    private void ShowTitle()
    {
        string title = m_defaultTitle;
        var sprite = m_defaultSprite;
        if (m_changeTitleToSelectedOption)
        {
            title = ValueString.Length > 0 ? ValueString : title;
            sprite = ValueSprite == null ? sprite : ValueSprite;
        }
        new Row((RectTransform)m_closedListBox.Transform).Show(title, sprite);
    }

    private void ShowOptions()
    {
        if (!IsOpen)
            return;
        FitRows();
        int first = (int)Math.Max(YScroll / m_optionDistance, 0);
        bool isHighlightSeen = false, isHoverSeen = false;
        for (int i = 0; i < m_options.Count; i++)
        {
            int index = first + i;
            var row = m_options[i];
            if (index == m_selectedIndex)
                (row, isHighlightSeen) = (m_highlighted, true);
            else if (index == m_hoverIndex && m_hovered != null)
                (row, isHoverSeen) = (m_hovered, true);
            m_options[i].IsShown = row == m_options[i];
            row.Rect.AnchoredPosition = new(0, YScroll - m_optionDistance * index);
            row.Rect.SizeDelta = new(m_scrollableArea.Rect.Width, m_optionTemplate.Rect.Height);
            row.Show(At(m_optionStrings, index) ?? "", At(m_optionSprites, index));
        }
        m_highlighted.IsShown = isHighlightSeen;
        if (m_hovered != null)
            m_hovered.IsShown = isHoverSeen;
    }

    private void FitRows()
    {
        int count = NrOfVisibleOptions;
        while (m_options.Count < count)
        {
            var row = new Row(m_optionTemplate.Copy(m_scrollableArea));
            Adopt(row);
            m_options.Add(row);
        }
        for (; m_options.Count > count; m_options.RemoveAt(count))
            m_options[count].Rect.SceneObject.Destroy();
    }

    private void Adopt(Row row)
    {
        row.Rect.SetParent(m_scrollableArea, keepWorld: false);
        row.Rect.Pivot = row.Rect.AnchorMin = row.Rect.AnchorMax = new(0, 1);
    }

    private static int Count(int[] ints, string[] strings, Sprite[] sprites)
        => ints.Length > 0 ? ints.Length : strings.Length > 0 ? strings.Length : sprites.Length;

    private static bool Fits(string kind, int length, int count)
    {
        if (length == 0 || length == count)
            return true;
        EngineLog.Error($"Length of {kind} array({length}) not equal to nr of options({count})");
        return false;
    }

    private static T? At<T>(T[] options, int index) => (uint)index < (uint)options.Length ? options[index] : default;

    /// <summary>An object with the text and the image that show an option.</summary>
    private sealed class Row
    {
        internal Row(RectTransform rect)
        {
            Rect = rect;
            foreach (var child in rect)
            {
                if (child.Name == TEXT)
                    Text = child.Get<Text>();
                else if (child.Name == IMAGE)
                    Image = child.Get<Image>();
            }
        }

        internal RectTransform Rect { get; }
        internal Text? Text { get; }
        internal Image? Image { get; }

        internal bool IsShown
        {
            set => Rect.SceneObject.Active = value;
        }

        internal void Show(string text, Sprite? sprite)
        {
            if (Text != null)
            {
                Text.Value = text;
                Text.Enabled = text.Length > 0;
            }
            if (Image != null)
            {
                Image.Sprite = sprite;
                Image.Enabled = sprite != null;
            }
        }
    }
}

/// <summary>Hands the pointer events of a row to its list, where the row doesn't lie below it.</summary>
public sealed partial class ListBoxEventCatcher : Component, IPointerDown, IPointerUp, IBeginDrag, IDrag, IEndDrag
{
    [Authored]
    private ListBox m_listBox;

    public void PointerDown(PointerEvent e) => m_listBox.PointerDown(e);

    public void PointerUp(PointerEvent e) => m_listBox.PointerUp(e);

    public void BeginDrag(PointerEvent e) => m_listBox.BeginDrag(e);

    public void Drag(PointerEvent e) => m_listBox.Drag(e);

    public void EndDrag(PointerEvent e) => m_listBox.EndDrag(e);
}
