namespace Corvane.ZEP.Screens.Widgets;

/// <summary>An entry of a drop-down.</summary>
public partial class DropDownElementUI : Component
{
    [Authored]
    private Text? m_label;

    [Authored]
    private Image? m_image;

    [Authored]
    private Button m_button;

    public event Action? OnSelect;

    public virtual string Label
    {
        get => m_label == null ? "" : m_label.Value;
        set
        {
            if (m_label != null)
                m_label.Value = value;
        }
    }

    public virtual Colour LabelColor
    {
        get => m_label == null ? Colour.White : m_label.Colour;
        set
        {
            if (m_label != null)
                m_label.Colour = value;
        }
    }

    public Sprite? Sprite
    {
        get => m_image == null ? null : m_image.Sprite;
        set
        {
            if (m_image != null)
                m_image.Sprite = value;
        }
    }

    public void Select() => OnSelect?.Invoke();

    protected override void WhenCreated() => m_button.Click += Select;
}

/// <summary>
/// The face of a list that opens under it. Of its entries the first is the usual one: while that is chosen, the face shows the
/// placeholder. A click anywhere else closes the list, and so does Escape.
/// </summary>
public partial class DropDownUI : Component
{
    private const int LIST_ORDER = 30000;

    [Authored]
    private Text? m_label, m_placeHolderText;

    [Authored]
    private Image? m_image, m_placeHolderImage;

    [Authored]
    private RectTransform m_content;

    [Authored]
    private DropDownElementUI? m_textPrefabs, m_textImagePrefabs;

    [Authored]
    private bool m_disactiveContentOnHide = true;

    /// <summary>Entries that the template has already, in their order.</summary>
    [Authored]
    private List<DropDownElementUI> m_elements = [];

    /// <summary>How many entries at the end of the list aren't the template's.</summary>
    private int m_added;

    private SceneObject? m_blocker;

    /// <summary>The face was clicked, whether that opened or closed the list.</summary>
    [Authored]
    public event Action? OnClick;

    public event Action? OnOpen;
    public event Action? OnClose;

    public RectTransform Content => m_content;

    public bool DisactiveContentOnHide
    {
        set => m_disactiveContentOnHide = value;
    }

    public DropDownElementUI? SelectedElement { get; private set; }

    public bool IsOpen { get; private set; }

    public virtual string Label
    {
        get => m_label == null ? "" : m_label.Value;
        set
        {
            if (m_label != null)
                m_label.Value = value;
        }
    }

    public virtual bool LabelVisible
    {
        get => m_label != null && m_label.SceneObject.Active;
        set => Show(m_label, value);
    }

    /// <summary>Adds a copy of the template for texts, or of the one for texts with an image.</summary>
    public DropDownElementUI? AddElement(string label, Sprite? sprite, Colour? color = null)
        => AddElement(sprite == null ? m_textPrefabs : m_textImagePrefabs, label, sprite, color);

    public void AddElement(DropDownElementUI element)
    {
        m_elements.Add(element);
        m_added++;
        Join(element, isFirst: m_elements.Count == 1);
    }

    /// <summary>Shows an entry on the face, or the placeholder in its stead, and closes the list.</summary>
    public void SelectElement(DropDownElementUI element, bool defaultValue)
    {
        SelectedElement = element;
        ShowFace(element, defaultValue);
        HideContent();
    }

    [Callable]
    public void ShowContent()
    {
        if (IsOpen || !Working)
            return;
        IsOpen = true;
        m_blocker = MakeBlocker();
        RaiseAbove(m_content.SceneObject, LIST_ORDER);
        m_content.SceneObject.Active = true;
        ShortcutManager.Register(Shortcut.Cancel, OnCancel, m_content);
        OnOpen?.Invoke();
    }

    [Callable]
    public void HideContent()
    {
        if (!IsOpen)
            return;
        IsOpen = false;
        ShortcutManager.Unregister(Shortcut.Cancel, OnCancel);
        m_blocker.Destroy();
        if (m_disactiveContentOnHide)
            m_content.SceneObject.Active = false;
        OnClose?.Invoke();
    }

    public void OnComboClicked()
    {
        if (IsOpen)
            HideContent();
        else
            ShowContent();
        OnClick?.Invoke();
    }

    /// <summary>Removes all entries; nothing is chosen then.</summary>
    public void ClearElements()
    {
        foreach (var element in m_elements)
        {
            if (element != null)
                element.SceneObject.Destroy();
        }
        m_elements.Clear();
        m_added = 0;
        SelectedElement = null;
        ShowFace(null, isDefault: true);
    }

    protected override void WhenCreated()
    {
        // Whoever filled the list before it was first shown has chosen, too.
        for (int i = 0; i < m_elements.Count - m_added; i++)
            Join(m_elements[i], isFirst: i == 0);
    }

    protected override void WhenStarted()
    {
        Show(m_textPrefabs, false);
        Show(m_textImagePrefabs, false);
        m_content.SceneObject.Active = IsOpen;
        if (Get<Button>().Is(out Button? button))
            button.Click += OnComboClicked;
    }

    protected override void WhenDisabled() => HideContent();

    private protected DropDownElementUI? AddElement(DropDownElementUI? template, string label, Sprite? sprite, Colour? color)
    {
        if (template == null)
        {
            EngineLog.Error($"'{Name}' has no template for entries with {(sprite == null ? "a text" : "a text and an image")}.");
            return null;
        }
        var element = template.Copy(m_content);
        element.SceneObject.Active = true;
        element.Label = label;
        element.Sprite = sprite;
        if (color is { } given)
            element.LabelColor = given;
        AddElement(element);
        return element;
    }

    private bool OnCancel(Shortcut shortcut)
    {
        HideContent();
        return true;
    }

    private void Join(DropDownElementUI element, bool isFirst)
    {
        if (isFirst && SelectedElement == null)
            SelectElement(element, defaultValue: true);
        element.Transform.SetParent(m_content, keepWorld: false);
        element.OnSelect += () => SelectElement(element, isFirst);
    }

    private protected static void Show(Component? part, bool isShown)
    {
        if (part != null)
            part.SceneObject.Active = isShown;
    }

    private void ShowFace(DropDownElementUI? element, bool isDefault)
    {
        bool isPlaceHolder = isDefault && m_placeHolderText != null;
        LabelVisible = !isPlaceHolder;
        Show(m_placeHolderText, isPlaceHolder);
        if (isPlaceHolder)
        {
            Show(m_image, false);
            Show(m_placeHolderImage, true);
            return;
        }
        Show(m_placeHolderImage, false);
        Label = element == null ? "" : element.Label;
        var sprite = element == null ? null : element.Sprite;
        Show(m_image, sprite != null);
        if (m_image != null)
            m_image.Sprite = sprite;
    }

    /// <summary>Covers the whole screen behind the list for as long as that is open.</summary>
    private SceneObject? MakeBlocker()
    {
        var canvas = Canvas.Over(SceneObject);
        if (canvas == null)
            return null; // it isn't seen, so nobody clicks beside it
        var blocker = new SceneObject($"{Name}_Blocker", rect: true) { Layer = SceneObject.Layer };
        var rect = (RectTransform)blocker.Transform;
        rect.SetParent(canvas.Root.Transform, keepWorld: false);
        (rect.AnchorMin, rect.AnchorMax, rect.SizeDelta) = (Vector2.Zero, Vector2.One, Vector2.Zero);
        RaiseAbove(blocker, LIST_ORDER - 1);
        blocker.Add<Image>().Colour = Colour.Clear;
        blocker.Add<PointerTrigger>().Add(PointerKind.Click, _ =>
        {
            HideContent();
            // Who clicks beside the list is heard as on the field.
            if (Get<AudioEventUIButton>() is var sound && sound != null)
                sound.PlayClick();
        });
        return blocker;
    }

    private void RaiseAbove(SceneObject o, int order)
    {
        var canvas = o.GetOrAdd<Canvas>();
        canvas.OwnSorting = true;
        canvas.Order = order;
        if (SceneObject.SortingCanvas().Is(out Canvas? own))
            canvas.SortingLayer = own.SortingLayer;
    }
}

/// <summary>An entry with a number on it.</summary>
public partial class DropDownWithCounterElementUI : DropDownElementUI
{
    [Authored]
    private Counter m_counter;

    public int Counter
    {
        set => m_counter.SetValue(value);
    }
}

/// <summary>A drop-down with a number on its face and on each entry.</summary>
public partial class DropDownWithCounterUI : DropDownUI
{
    [Authored]
    private Counter m_counter;

    [Authored]
    private DropDownWithCounterElementUI m_elementWithCounterPrefab;

    public int Counter
    {
        set => m_counter.SetValue(value);
    }

    public DropDownWithCounterElementUI AddElement(string label, Sprite? sprite, int counter, Colour? color = null)
    {
        var element = (DropDownWithCounterElementUI)AddElement(m_elementWithCounterPrefab, label, sprite, color)!;
        element.Counter = counter;
        return element;
    }

    protected override void WhenStarted()
    {
        base.WhenStarted();
        Show(m_elementWithCounterPrefab, false);
    }
}
