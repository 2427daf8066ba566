/*
 * Holds one card view in a list and shows its copy count, its marks and its reaction to the
 * pointer. AttachCardView and DetachCardView change the view, while Count, New and Modified
 * describe the card in it. In CardListCardSlot, entering, leaving, pressing and marking end in
 * Apply, which replaces the running tweens by new ones on the attached view; most pointer calls
 * are also passed on as events. Two flags carry the look from call to call: m_mouseOver tells
 * which state to return to after a press, and m_forceHighlight keeps the light on whatever the
 * pointer does.
 */
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Screens.Widgets;

namespace Corvane.ZEP.Collections;

/// <summary>A place of a page.</summary>
public abstract partial class CardListSlot : Component
{
    [Authored] private CanvasGroup m_canvasGroup;

    /// <summary>What the card's view lies under.</summary>
    [Authored] private RectTransform m_cardDummy;

    public CanvasGroup CanvasGroup => m_canvasGroup;

    public RectTransform CardDummy => m_cardDummy;

    /// <summary>Null in an empty place.</summary>
    public CardView? CardView { get; private set; }

    /// <summary>How many copies are shown.</summary>
    public virtual int Count { get; set; }

    public virtual bool New { get; set; }

    public virtual bool Modified { get; set; }

    public Vector2 OriginalCardSize => ((RectTransform)Transform).Rect.Size;

    /// <summary>
    /// Width over height, so a place 200 wide and 300 high gives about 0.67.
    /// </summary>
    public float OriginalCardRatio => OriginalCardSize.X / OriginalCardSize.Y;

    public virtual void AttachCardView(CardView view) => CardView = view;

    public virtual void DetachCardView() => CardView = null;
}

public sealed partial class CardListEmptySlot : CardListSlot;

/// <summary>A card with its number of copies, lit under the pointer and as long as it is new or changed.</summary>
public sealed partial class CardListCardSlot : CardListSlot, IPointerEnter, IPointerExit, IPointerDown, IPointerUp, IPointerClick, IBeginDrag, IDrag, IEndDrag, IPointerCancel
{
    private const float HOVER_SECONDS = 0.15f, PRESS_SECONDS = 0.1f, MARK_SECONDS = 0.2f;

    [Authored] private Text m_countText;
    [Authored] private SceneObject m_countDummy;
    [Authored] private SceneObject m_newDummy;
    [Authored] private SceneObject m_modifiedDummy;

    /// <summary>On a shiny card that the player hasn't got. In the dark it looks like the plain one beside it.</summary>
    [Authored] private SceneObject m_shinyDummy;
    [Authored] private Colour m_modifiedColor;
    [Authored] private float m_normalScale = 1;
    [Authored] private float m_highlightScale = 1.02f;
    [Authored] private float m_pressedtScale = 0.98f;
    [Authored] private float m_disableScale = 1;

    /// <summary>
    /// m_forceHighlight follows New || Modified and changes only in ShowMark; detaching a view
    /// resets m_mouseOver but not this one.
    /// </summary>
    private bool m_mouseOver, m_forceHighlight;

    public event Action<PointerEvent>? OnClick;
    public event Action<PointerEvent>? OnUp;
    public event Action<PointerEvent>? OnBeginDragging;
    public event Action<PointerEvent>? OnDragging;
    public event Action<PointerEvent>? OnEndDragging;
    public event Action<PointerEvent>? OnMouseEnter;
    public event Action<PointerEvent>? OnMouseExit;
    public event Action? OnHoldDown;

    private enum GraphicState { Normal, Hightlight, Pressed, Disable }

    public override int Count
    {
        get => base.Count;
        set
        {
            base.Count = value;
            m_countDummy.Active = value > 0;
            m_countText.Value = string.Create(CultureInfo.InvariantCulture, $"x {value}");
            // The shiny sign depends on the count and on the view, so it is worked out again here
            // and in AttachCardView, whichever comes last.
            ShowShiny();
        }
    }

    public override bool New
    {
        get => base.New;
        set
        {
            base.New = value;
            ShowMark(m_newDummy, value);
        }
    }

    public override bool Modified
    {
        get => base.Modified;
        set
        {
            base.Modified = value;
            ShowMark(m_modifiedDummy, value);
        }
    }

    public override void AttachCardView(CardView view)
    {
        // Running tweens hold the view they were started with; they are stopped before another one
        // takes its place.
        Tween.CancelAll(CardDummy.SceneObject);
        base.AttachCardView(view);
        ShowShiny();
    }

    public override void DetachCardView()
    {
        Tween.CancelAll(CardDummy.SceneObject);
        CardDummy.LocalScale = Vector3.One;
        m_mouseOver = false;
        // The view outlives its stay here, so it gives back the light and colour that Apply put on
        // it. This has to come before the base call, which forgets the view.
        if (CardView != null)
        {
            CardView.SetHighlightColorToDefault();
            CardView.SetHighlightAlpha(0);
        }
        base.DetachCardView();
    }

    public void PointerEnter(PointerEvent e)
    {
        m_mouseOver = true;
        Apply(GraphicState.Hightlight, HOVER_SECONDS);
        OnMouseEnter?.Invoke(e);
    }

    public void PointerExit(PointerEvent e)
    {
        m_mouseOver = false;
        Apply(GraphicState.Normal, HOVER_SECONDS);
        OnMouseExit?.Invoke(e);
    }

    public void PointerDown(PointerEvent e) => Apply(GraphicState.Pressed, PRESS_SECONDS);

    public void PointerUp(PointerEvent e)
    {
        // A press can be released outside the place; PointerExit has then cleared m_mouseOver and
        // the card returns to its normal size.
        Apply(m_mouseOver ? GraphicState.Hightlight : GraphicState.Normal, PRESS_SECONDS);
        OnUp?.Invoke(e);
    }

    public void PointerClick(PointerEvent e)
    {
        // The release that ends a drag is not taken for a click.
        if (!e.Dragging)
            OnClick?.Invoke(e);
    }

    public void BeginDrag(PointerEvent e) => OnBeginDragging?.Invoke(e);

    public void Drag(PointerEvent e) => OnDragging?.Invoke(e);

    public void EndDrag(PointerEvent e) => OnEndDragging?.Invoke(e);

    public void PointerCancel(PointerEvent e) => Apply(GraphicState.Normal, PRESS_SECONDS);

    protected override void WhenCreated()
    {
        // The handler is optional: without one on this object OnHoldDown isn't raised.
        if (Get<HoldDownPointerHandler>().Is(out HoldDownPointerHandler? hold))
            hold.OnPointerHoldDown += () => OnHoldDown?.Invoke();
        m_newDummy.Active = m_modifiedDummy.Active = false;
    }

    private void ShowShiny() => m_shinyDummy.Active = Count <= 0 && CardView != null && CardView.TradingCard!.Data!.IsFoil;

    private void ShowMark(SceneObject mark, bool shown)
    {
        mark.Active = shown;
        // Both marks share one light: when New goes off while Modified is still on, force stays
        // true.
        bool force = New || Modified;
        // Thousands of times a minute nothing of this changes.
        if (force == m_forceHighlight && !force)
            return;
        // Reached on a change, and also on each set while a mark is on, so that a newly attached
        // view gets its light too.
        m_forceHighlight = force;
        Apply(m_mouseOver ? GraphicState.Hightlight : GraphicState.Normal, MARK_SECONDS);
    }

    private void Apply(GraphicState state, float seconds)
    {
        // Comes before the null check, so that an empty place keeps no running tween either.
        Tween.CancelAll(CardDummy.SceneObject);
        var view = CardView;
        if (view == null)
            return;
        var (scale, light) = state switch
        {
            GraphicState.Normal => (m_normalScale, 0f),
            GraphicState.Hightlight => (m_highlightScale, 1),
            GraphicState.Pressed => (m_pressedtScale, 1),
            _ => (m_disableScale, 0),
        };
        Tween.Scale(CardDummy, new(scale), seconds);
        // Starts from the light the view has now, so an interrupted fade goes on without a jump. A
        // marked card goes to 1 even in the Normal state, whose own light is 0.
        Tween.Value(CardDummy.SceneObject, view.HighlightAlpha, m_forceHighlight ? 1 : light, seconds, view.SetHighlightAlpha);
        Colour from = view.HighlightColor, to = m_forceHighlight ? m_modifiedColor : view.HighlightDefaultColor;
        // The tween runs from 0 to 1 as a share of the way between both colours: at 0.5 the
        // highlight is halfway from its present colour to the target.
        Tween.Value(CardDummy.SceneObject, 0, 1, seconds, t => view.SetHighlightColor(Colour.Lerp(from, to, t)));
    }
}
