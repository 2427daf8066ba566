namespace Corvane.ZEP.Screens.Widgets;

/// <summary>A window that fades when it is closed, and then is gone.</summary>
public sealed partial class ClosableWindow : Component
{
    [Authored] private Button? m_closeButton;

    /// <summary>In seconds.</summary>
    [Authored] private float m_fadeDuration = 5;

    private Routine m_fading;

    public event Action? OnOpen;

    /// <summary>Also when it goes without having been closed.</summary>
    public event Action? OnClose;

    public Button? CloseButton => m_closeButton;

    [Callable]
    public void Close()
    {
        if (m_fading.Running)
            return;
        if (m_fadeDuration > 0 && Get<CanvasGroup>().Is(out CanvasGroup? group))
            m_fading = Run(Fade(group));
        else
            SceneObject.Destroy();
    }

    protected override void WhenStarted()
    {
        if (m_closeButton != null)
            m_closeButton.Click += Close;
    }

    protected override void WhenEnabled() => OnOpen?.Invoke();

    protected override void WhenDisabled() => OnClose?.Invoke();

    private IEnumerator Fade(CanvasGroup group)
    {
        for (float t = 0; t < 1; t += Clock.DeltaUnscaled / m_fadeDuration)
        {
            group.Alpha += (0 - group.Alpha) * t;
            yield return null;
        }
        SceneObject.Destroy();
    }
}

/// <summary>A button that opens a window, and closes it when it is pressed again.</summary>
public sealed partial class SwapWindowButton : Component
{
    [Authored] private ClosableWindow m_windowPrefab;

    /// <summary>What the window is placed below; the button's own parent when there is none.</summary>
    [Authored] private Transform? m_parent;

    private bool m_opened;
    private ClosableWindow? m_windowInstance;

    public ClosableWindow WindowPrefab => m_windowPrefab;

    public Transform? Parent
    {
        get => m_parent == null ? Transform.Parent : m_parent;
        set
        {
            if (ReferenceEquals(m_parent, value))
                return;
            m_parent = value;
            if (m_windowInstance != null)
                m_windowInstance.Transform.SetParent(Parent, keepWorld: true);
        }
    }

    [Callable]
    public void Swap()
    {
        if (m_opened)
            Close();
        else
            Open();
    }

    /// <summary>Nothing while the last window still fades.</summary>
    public void Open()
    {
        if (m_opened || m_windowInstance != null)
            return;
        m_opened = true;
        var window = m_windowInstance = m_windowPrefab.SceneObject.Copy(Parent).Get<ClosableWindow>()!;
        window.SceneObject.Layer = Parent == null ? 0 : Parent.SceneObject.Layer;
        window.OnClose += () => (m_windowInstance, m_opened) = (null, false);
    }

    public void Close()
    {
        if (!m_opened || m_windowInstance == null)
            return;
        m_opened = false;
        m_windowInstance.Close();
    }

    protected override void WhenStarted()
    {
        if (Get<Button>().Is(out Button? button))
            button.Click += Swap;
    }
}

/// <summary>A panel that its own animation moves in and out.</summary>
public sealed partial class Menu : Component
{
    private const string IS_OPEN = "IsOpen";

    private Animator m_animator = null!;
    private CanvasGroup m_canvasGroup = null!;

    public bool IsOpen
    {
        get => m_animator.GetBool(IS_OPEN);
        set => m_animator.Set(IS_OPEN, value);
    }

    public void Open() => IsOpen = true;

    public void Close() => IsOpen = false;

    /// <summary>Lets it fill its parent, wherever its author has left it.</summary>
    public void ForceInitialPosition()
    {
        var rect = (RectTransform)Transform;
        (rect.OffsetMin, rect.OffsetMax) = (default, default);
    }

    /// <summary>For the animation to call.</summary>
    [Callable]
    public void SetInteractable(bool currentStateIsOpen) => m_canvasGroup.Interactable = m_canvasGroup.BlocksPointer = currentStateIsOpen;

    protected override void WhenCreated() => (m_animator, m_canvasGroup) = (Get<Animator>()!, Get<CanvasGroup>()!);
}
