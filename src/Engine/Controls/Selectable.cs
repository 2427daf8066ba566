namespace Engine;

/// <summary>How a control can look.</summary>
public enum SelectionState
{
    Normal,
    Highlighted,
    Pressed,
    Selected,
    Disabled,
}

/// <summary>What changes with a control's state.</summary>
public enum ControlTransition
{
    None,

    /// <summary>The target's colour.</summary>
    Tint,

    /// <summary>The target's picture.</summary>
    Sprite,

    /// <summary>The triggers of the animator beside it, named like the states.</summary>
    Animator,
}

/// <summary>The base of all controls: reacts to pointers, can be switched off, and shows its state.</summary>
public partial class Selectable : Component, IPointerEnter, IPointerExit, IPointerDown, IPointerUp, ISelect, IDeselect
{
    private bool m_interactable = true, m_over, m_down, m_selected;
    private SelectionState? m_shown;
    private Sprite? m_normalSprite;
    private Image? m_spriteOf;

    [Authored]
    public bool Interactable
    {
        get => m_interactable;
        set
        {
            m_interactable = value;
            ShowState();
        }
    }

    /// <summary>What the transition changes; the graphic beside it unless another is named.</summary>
    [Authored]
    public Graphic? Target { get; set; }

    [Authored]
    public ControlTransition Transition { get; set; } = ControlTransition.Tint;

    [Authored]
    public Colour NormalColour { get; set; } = Colour.White;

    [Authored]
    public Colour HoverColour { get; set; } = Colour.White;

    [Authored]
    public Colour DownColour { get; set; } = new(0.78f, 0.78f, 0.78f);

    [Authored]
    public Colour SelectedColour { get; set; } = Colour.White;

    [Authored]
    public Colour OffColour { get; set; } = new Colour32(0x77, 0x70, 0x9A);

    /// <summary>Seconds that a change of colour takes.</summary>
    [Authored]
    public float Fade { get; set; } = 0.08f;

    [Authored]
    public Sprite? HoverSprite { get; set; }

    [Authored]
    public Sprite? DownSprite { get; set; }

    [Authored]
    public Sprite? SelectedSprite { get; set; }

    [Authored]
    public Sprite? OffSprite { get; set; }

    /// <summary>Raised with each new state.</summary>
    public event Action<SelectionState>? StateChanged;

    /// <summary>Switched on itself and by the groups above.</summary>
    public bool IsInteractable => m_interactable && CanvasGroup.Over(SceneObject) is not { TotalInteractable: false };

    public SelectionState State => !IsInteractable ? SelectionState.Disabled
        : m_down && m_over ? SelectionState.Pressed
        : m_over && !(m_selected && ShowsSelectionFirst) ? SelectionState.Highlighted
        : m_selected ? SelectionState.Selected
        : SelectionState.Normal;

    /// <summary>What is being worked in looks so under the mouse, too.</summary>
    private protected virtual bool ShowsSelectionFirst => false;

    /// <summary>Shows the present state again, for who has changed what it is shown with.</summary>
    public void Replay()
    {
        m_shown = State;
        Show(State, instant: true);
    }

    public virtual void PointerEnter(PointerEvent e)
    {
        m_over = true;
        ShowState();
    }

    public virtual void PointerExit(PointerEvent e)
    {
        m_over = false;
        ShowState();
    }

    public virtual void PointerDown(PointerEvent e)
    {
        if (e.Id is not (-1 or >= 0))
            return;
        m_down = true;
        ShowState();
    }

    public virtual void PointerUp(PointerEvent e)
    {
        m_down = false;
        ShowState();
    }

    public virtual void Select(PointerEvent e)
    {
        m_selected = true;
        ShowState();
    }

    public virtual void Deselect(PointerEvent e)
    {
        m_selected = false;
        ShowState();
    }

    /// <summary>Shows a state by the chosen transition.</summary>
    protected virtual void Show(SelectionState state, bool instant)
    {
        StateChanged?.Invoke(state);
        switch (Transition)
        {
            case ControlTransition.Tint when Target != null:
                Target.FadeTo(ColourOf(state), instant ? 0 : Fade, unscaled: true, alpha: true);
                break;
            case ControlTransition.Sprite when Target.Is(out Image? image):
                if (m_spriteOf != image)
                    (m_spriteOf, m_normalSprite) = (image, image.Sprite);
                image.Sprite = SpriteOf(state) ?? m_normalSprite;
                break;
            case ControlTransition.Animator when Get<Animator>().Is(out Animator? animator):
                animator.Trigger(state.ToString());
                break;
        }
    }

    protected internal override void WhenCreated()
    {
        if (Target == null)
            Target = Get<Graphic>();
    }

    protected internal override void WhenEnabled() => Replay();

    protected internal override void WhenDisabled()
    {
        m_over = m_down = m_selected = false;
        if (Focus.Selected == SceneObject)
            Focus.Selected = null;
    }

    // Groups above switch controls on and off without telling them.
    protected internal override void EachFrame() => ShowState();

    private protected void ShowState()
    {
        if (!EnabledNow || m_shown == State)
            return;
        m_shown = State;
        Show(State, instant: false);
    }

    private Colour ColourOf(SelectionState state) => state switch
    {
        SelectionState.Highlighted => HoverColour,
        SelectionState.Pressed => DownColour,
        SelectionState.Selected => SelectedColour,
        SelectionState.Disabled => OffColour,
        _ => NormalColour,
    };

    private Sprite? SpriteOf(SelectionState state) => state switch
    {
        SelectionState.Highlighted => HoverSprite,
        SelectionState.Pressed => DownSprite,
        SelectionState.Selected => SelectedSprite,
        SelectionState.Disabled => OffSprite,
        _ => null,
    };
}
