namespace Engine;

/// <summary>An entry of a drop-down.</summary>
public sealed partial class DropDownOption
{
    [Authored]
    public string Text { get; set; } = "";

    [Authored]
    public Sprite? Picture { get; set; }
}

/// <summary>
/// Chooses one of several entries from a list that opens below it. The list is a copy of an inactive template in which the first
/// toggle stands for an entry; the texts below that toggle show it.
/// </summary>
public partial class DropDown : Selectable, IPointerClick
{
    private const int LIST_ORDER = 30000;

    private SceneObject? m_list, m_blocker;
    private int m_value;

    [Authored]
    public event Action<int>? Changed;

    [Authored]
    public Text? Caption { get; set; }

    [Authored]
    public Image? CaptionPicture { get; set; }

    [Authored]
    public RectTransform? Template { get; set; }

    [Authored]
    public List<DropDownOption> Options { get; set; } = [];

    /// <summary>An index below 0 stands for the first entry.</summary>
    [Authored]
    public int Value
    {
        get => m_value;
        set
        {
            // A template may name the value before the options.
            value = Math.Clamp(value, 0, Options.Count > 0 ? Options.Count - 1 : int.MaxValue);
            bool changed = value != m_value;
            m_value = value;
            ShowCaption();
            if (changed && Created)
                Changed?.Invoke(value);
        }
    }

    public bool IsOpen => m_list != null;

    public void PointerClick(PointerEvent e)
    {
        if (e.Id is -1 or >= 0 && !e.Dragging && IsInteractable)
            Open();
    }

    /// <summary>Shows the entries again after a change of the options.</summary>
    public void ShowCaption()
    {
        var option = m_value < Options.Count ? Options[m_value] : null;
        if (Caption != null)
            Caption.Value = option?.Text ?? "";
        if (CaptionPicture == null)
            return;
        CaptionPicture.Sprite = option?.Picture;
        CaptionPicture.Enabled = option?.Picture != null;
    }

    [Callable]
    public void Open()
    {
        if (IsOpen || Template == null || !Working)
            return;
        m_blocker = CreateBlocker(RootCanvas());
        m_list = CreateList(Template);
        Fill(m_list);
    }

    [Callable]
    public void Close()
    {
        if (!IsOpen)
            return;
        DestroyList(m_list!);
        if (m_blocker != null)
            DestroyBlocker(m_blocker);
        m_list = m_blocker = null;
        Focus.Selected = SceneObject;
    }

    protected virtual SceneObject CreateList(RectTransform template)
    {
        var list = template.SceneObject.Copy(template.Parent);
        RaiseAbove(list, LIST_ORDER);
        list.Active = true;
        return list;
    }

    protected virtual void DestroyList(SceneObject list) => list.Destroy();

    /// <summary>Covers the canvas behind the list; a click on it closes the list.</summary>
    protected virtual SceneObject CreateBlocker(Canvas root)
    {
        var blocker = new SceneObject("Blocker", rect: true);
        var rect = (RectTransform)blocker.Transform;
        rect.SetParent(root.Transform, keepWorld: false);
        (rect.AnchorMin, rect.AnchorMax, rect.SizeDelta) = (Vector2.Zero, Vector2.One, Vector2.Zero);
        blocker.Layer = SceneObject.Layer;
        RaiseAbove(blocker, LIST_ORDER - 1);
        var button = blocker.Add<Button>();
        button.Transition = ControlTransition.None;
        button.Click += Close;
        blocker.Add<Image>().Colour = Colour.Clear; // last, or the button would tint it
        return blocker;
    }

    protected virtual void DestroyBlocker(SceneObject blocker) => blocker.Destroy();

    protected internal override void WhenEnabled()
    {
        base.WhenEnabled();
        ShowCaption();
    }

    protected internal override void WhenDisabled()
    {
        base.WhenDisabled();
        Close();
    }

    private void Fill(SceneObject list)
    {
        if (list.Below<Toggle>(inactive: true) is not { } model)
            return;
        var texts = new List<Text>(); // an entry may have one for each of its looks
        for (int i = 0; i < Options.Count; i++)
        {
            int index = i;
            var entry = model.Copy(model.Transform.Parent);
            entry.SceneObject.Active = true;
            texts.Clear();
            entry.SceneObject.AllBelow(texts, inactive: true);
            texts.ForEach(t => t.Value = Options[index].Text);
            entry.IsOn = i == m_value;
            entry.Changed += _ => Choose(index);
        }
        model.SceneObject.Active = false;
    }

    private void Choose(int index)
    {
        Close();
        Value = index;
    }

    private static void RaiseAbove(SceneObject o, int order)
    {
        var canvas = o.GetOrAdd<Canvas>();
        canvas.OwnSorting = true;
        canvas.Order = order;
    }

    private Canvas RootCanvas()
    {
        var root = Canvas.Over(SceneObject)!;
        while (root.Transform.Parent != null && Canvas.Over(root.Transform.Parent.SceneObject) is { } above)
            root = above;
        return root;
    }
}
