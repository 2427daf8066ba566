/*
 * Shows the state of buttons by tints, sprites and animator triggers. MultiGraphicsButton extends
 * the tint of its target to the graphics below it. AlertButton swaps its sprites and, whenever its
 * alert or interactable state is set, asks for a glow through the Highlightable extension. That
 * reaches the Highlightable component on the button's object, which sets the animator's trigger or
 * keeps the wish until the animator is ready.
 */
namespace Corvane.ZEP.Screens.Widgets;

/// <summary>A button whose colour goes for all graphics on and below its target.</summary>
public partial class MultiGraphicsButton : Button
{
    private List<Graphic>? m_graphics;

    /// <summary>Looked up once.</summary>
    public IReadOnlyList<Graphic> Graphics
    {
        get
        {
            // The list is filled at the first read and kept, so graphics added below the target
            // later are not tinted. Inactive ones are included, as they may be shown later.
            if (m_graphics == null)
            {
                m_graphics = [];
                if (Target != null)
                    Target.SceneObject.AllBelow(m_graphics, inactive: true);
            }
            return m_graphics;
        }
    }

    protected override void Show(SelectionState state, bool instant)
    {
        // Comes before the check of the transition, so a wrong one throws only once the button is
        // active in the scene.
        if (!SceneObject.ActiveInScene)
            return;
        if (Transition != ControlTransition.Tint)
            throw new NotSupportedException($"'{Name}' can only tint its graphics, not show its state by {Transition}.");
        base.Show(state, instant);
        if (Target == null)
            return;
        foreach (var graphic in Graphics)
        {
            // The target itself is left to base.Show, and graphics destroyed since the lookup are
            // skipped. An instant change fades in 0 seconds.
            if (graphic != null && graphic != Target)
                graphic.FadeTo(ColourOf(state), instant ? 0 : Fade, unscaled: true, alpha: true);
        }
    }

    private Colour ColourOf(SelectionState state) => state switch
    {
        SelectionState.Highlighted => HoverColour,
        SelectionState.Pressed => DownColour,
        SelectionState.Selected => SelectedColour,
        SelectionState.Disabled => OffColour,
        _ => NormalColour,
    };
}

/// <summary>A button that is blue, or orange, glowing and heard when it wants attention.</summary>
public sealed partial class AlertButton : Component
{
    [Authored]
    private Text m_text;

    [Authored]
    private Button m_button;

    [Authored]
    private Image m_normalImage, m_highlightImage, m_pressedImage, m_glowPulseImage;

    [Authored]
    private Sprite m_blueNormal, m_blueHighlight, m_bluePressed, m_orangeNormal, m_orangeHighlight, m_orangePressed;

    [Authored]
    private bool m_isAlert;

    [Authored]
    public event Action? AlertSound;

    public Button Button => m_button;

    public bool IsAlert
    {
        get => m_isAlert;
        // Doesn't compare with the old value, so setting true again raises AlertSound again while
        // the button is active in the scene.
        set
        {
            m_isAlert = value;
            m_normalImage.Sprite = value ? m_orangeNormal : m_blueNormal;
            m_highlightImage.Sprite = value ? m_orangeHighlight : m_blueHighlight;
            m_pressedImage.Sprite = value ? m_orangePressed : m_bluePressed;
            m_glowPulseImage.Sprite = value ? m_orangeHighlight : m_blueHighlight;
            if (value && m_button.SceneObject.ActiveInScene)
                AlertSound?.Invoke();
            UpdateGlow();
        }
    }

    public string Text
    {
        set => m_text.Value = value;
    }

    public bool Interactable
    {
        get => m_button.Interactable;
        set
        {
            m_button.Interactable = value;
            UpdateGlow();
        }
    }

    /// <summary>
    /// Assigns the authored value to itself to run the setter, which brings sprites and glow in
    /// line with it. A button authored as an alert can therefore sound at its start.
    /// </summary>
    protected override void WhenStarted() => IsAlert = m_isAlert;

    /// <summary>
    /// The glow needs both conditions: an alert that becomes non-interactable loses it, and gets it
    /// back when Interactable is true again.
    /// </summary>
    private void UpdateGlow() => m_button.Highlightable(m_button.Interactable && m_isAlert);
}

/// <summary>A highlight that an animator shows; it may be asked for before the animator is ready.</summary>
public sealed partial class Highlightable : Component
{
    [Authored]
    private Animator m_animator;

    /// <summary>
    /// The wish still waiting for the animator, or null when there is none. Only the latest counts:
    /// Highlight and then Unhighlight before the animator is ready leaves false.
    /// </summary>
    private bool? m_state;

    [Authored]
    public string HighlightKey { get; set; } = "Highlight";

    [Authored]
    public string UnhighlightKey { get; set; } = "Unhighlight";

    public void Highlight() => Show(true);

    public void Unhighlight() => Show(false);

    protected override void EachFrame()
    {
        // Show sets m_state back to null once the animator is ready, so a waiting wish is
        // triggered once and not in each frame.
        if (m_state is { } highlight && m_animator.Ready)
            Show(highlight);
    }

    private void Show(bool highlight)
    {
        m_state = m_animator.Ready ? null : highlight;
        if (!m_animator.Ready)
            return;

        // A wish that the animator had no use for would undo this one.
        m_animator.ResetTrigger(highlight ? UnhighlightKey : HighlightKey);
        m_animator.Trigger(highlight ? HighlightKey : UnhighlightKey);
    }
}

public static class HighlightableExtensions
{
    /// <summary>Highlights an object, or ends that, if it can be highlighted.</summary>
    public static void Highlightable(this SceneObject o, bool highlight)
    {
        // Objects without the component are passed over silently, so callers needn't check first.
        if (!o.Get<Highlightable>().Is(out Highlightable? highlightable))
            return;
        if (highlight)
            highlightable.Highlight();
        else
            highlightable.Unhighlight();
    }

    public static void Highlightable(this Component component, bool highlight) => component.SceneObject.Highlightable(highlight);
}
