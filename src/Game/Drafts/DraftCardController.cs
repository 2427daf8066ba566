/*
 * Holds one card view and turns pointer events into its look and into events for the owner.
 * Pointer methods store a mouse state, and the setters store whether the place is picked or may be
 * picked; all of them end in UpdateLook, which works out scale, colour and highlight from these
 * fields together. A click only raises OnClick: it is the owner who sets Selected and
 * Interactable.
 */
using Corvane.ZEP.CardViews;

namespace Corvane.ZEP.Drafts;

/// <summary>A place of an offer: its card can be picked, and put back.</summary>
public sealed partial class DraftCardController : Component, IPointerEnter, IPointerExit, IPointerDown, IPointerUp, IPointerClick, IPointerCancel
{
    private const float TRANSITION_DURATION = 0.1f, HIGHLIGHT_DELTA = 0.025f;

    private static readonly Colour s_resting = new(0.54f, 0.52f, 0.69f), s_picked = new(0.498f, 0.922f, 0.851f);

    [Authored] private RectTransform m_cardDummy;

    /// <summary>Lies on the card as long as it is picked.</summary>
    [Authored] private SceneObject m_mark;
    [Authored] private Particles m_markFx;

    private bool m_selected, m_interactable = true;
    private MouseState m_mouseState;

    public event Action<DraftCardController>? OnClick;
    public event Action<DraftCardController>? OnEnter;
    public event Action<DraftCardController>? OnExit;

    private enum MouseState { Normal, Hightlight, Pressed }

    /// <summary>Null for an empty place.</summary>
    public CardView? CardView { get; private set; }

    public bool MouseOver { get; private set; }

    public bool Selected
    {
        get => m_selected;
        // An unchanged value does nothing, so the effect plays only when the card becomes picked.
        set
        {
            if (m_selected == value)
                return;
            m_selected = m_mark.Active = value;
            if (value)
                m_markFx.Play();
            UpdateLook();
        }
    }

    public bool Interactable
    {
        get => m_interactable;
        set
        {
            if (m_interactable == value)
                return;
            m_interactable = value;
            UpdateLook();
        }
    }

    /// <summary>Lays another card here, which is free to be picked.</summary>
    public void SetCard(CardView view)
    {
        var place = view.Transform;
        place.SetParent(m_cardDummy, keepWorld: false);
        place.LocalPosition = default;
        place.LocalScale = Vector3.One;
        // Must be set before UpdateLook, which works on this view. The fields below are written
        // directly, past the setters, so that the look is worked out just once. The mouse state
        // stays, so a card laid under a resting pointer is lit at once.
        CardView = view;
        m_selected = m_mark.Active = false;
        m_interactable = true;
        view.SceneObject.Active = true;
        UpdateLook();
    }

    public void PointerEnter(PointerEvent e)
    {
        MouseOver = true;
        SetMouse(MouseState.Hightlight);
        // Raised for a resting place too; listeners have to look at Interactable themselves.
        OnEnter?.Invoke(this);
    }

    public void PointerExit(PointerEvent e)
    {
        MouseOver = false;
        SetMouse(MouseState.Normal);
        OnExit?.Invoke(this);
    }

    public void PointerDown(PointerEvent e) => SetMouse(MouseState.Pressed);

    /// <summary>
    /// Let go over the card it is lit again; let go after the pointer has left it goes back to
    /// normal.
    /// </summary>
    public void PointerUp(PointerEvent e) => SetMouse(MouseOver ? MouseState.Hightlight : MouseState.Normal);

    public void PointerCancel(PointerEvent e)
    {
        MouseOver = false;
        SetMouse(MouseState.Normal);
    }

    public void PointerClick(PointerEvent e)
    {
        // Letting go after a drag does not count as a click.
        if (m_interactable && !e.Dragging)
            OnClick?.Invoke(this);
    }

    private void SetMouse(MouseState state)
    {
        m_mouseState = state;
        UpdateLook();
    }

    private void UpdateLook()
    {
        var view = CardView;
        if (view == null)
            return;
        // 1.025 under the pointer, 0.975 while pressed, and 1 for a place that can't be picked,
        // whatever the mouse does.
        float scale = !m_interactable ? 1 : m_mouseState switch { MouseState.Hightlight => 1 + HIGHLIGHT_DELTA, MouseState.Pressed => 1 - HIGHLIGHT_DELTA, _ => 1 };
        // A picked card stays lit even when it is no longer interactable.
        bool isLit = m_selected || (m_interactable && m_mouseState != MouseState.Normal);
        // Starts from the colour shown now, so a change in the middle of a fade does not jump.
        Colour from = view.Color, to = m_interactable || m_selected ? Colour.White : s_resting;
        if (m_selected)
            view.SetHighlightColor(s_picked);
        else
            view.SetHighlightColorToDefault();
        // Ends the fades still running on this object; otherwise old and new ones would write the
        // same scale and colour against each other.
        Tween.CancelAll(m_cardDummy.SceneObject);
        Tween.Scale(m_cardDummy, new(scale, scale, 1), TRANSITION_DURATION);
        Tween.Value(m_cardDummy.SceneObject, 0, 1, TRANSITION_DURATION, t => view.SetColor(Colour.Lerp(from, to, t)));
        Tween.Value(m_cardDummy.SceneObject, view.HighlightAlpha, isLit ? 1 : 0, TRANSITION_DURATION, view.SetHighlightAlpha);
    }
}
