using Corvane.ZEP.CardViews;

namespace Corvane.ZEP.Fights.Hud;

/// <summary>
/// What pointers do to the cards of a hand. Cards are lifted to be read, and carried to the board to be played: with a finger, by dragging,
/// or by one click that takes a card up and another that lays it down. What a card dropped somewhere means, others decide.
/// </summary>
public sealed partial class HandViewCardController : Component
{
    private static readonly Curve s_easeInOut = new(new(0, 0, 0, 0), new(1, 1, 0, 0));

    // A hand that rests trembles so much, in pixels. Then a card that has moved beside the one under it isn't what the player means.
    private const float TREMBLING = 24;

    // The nearest cells at the side lie hardly higher than the hand. A finger on its way there rises by at least this for each pixel aside.
    private const float FLATTEST_PULL = 1 / 6f;

    // So long a pointer is on a card before it seems to be read, in seconds.
    private const float UNTIL_READ = 0.3f;

    // So far above the hand a pointer has left it for the lifted card, in a card's own units.
    private const float ABOVE_HAND = 30;

    // Between two neighbours a pointer is on neither for no longer than this.
    private const float UNTIL_LEFT = 0.1f;

    /// <summary>How high a lifted card is held above the line; so while a finger slides over the cards.</summary>
    [Authored] private float m_previewOffsetY;
    [Authored] private float m_previewTouchDragOffset = 150;

    [Authored] private float m_previewScale = 0.65f;
    [Authored] private float m_previewDurationIn = 0.1f;
    [Authored] private float m_previewDurationOut = 0.2f;
    [Authored] private Curve m_previewCurve = s_easeInOut;

    /// <summary>What of a card can be hit, in its own units, while it stays up and at rest.</summary>
    [Authored] private Vector3 m_colliderSizePreview = new(1200, 2600, 1);
    [Authored] private Vector3 m_colliderSizeNormal = new(730, 940, 1);

    /// <summary>For hands at the top of the screen.</summary>
    [Authored] private bool m_reversePreview;

    /// <summary>Cards that are read or carried leave out a part of their illustrations: behind them lies the nearest row of the board.</summary>
    [Authored] private bool m_shortens;

    /// <summary>The line at which the middles of lifted cards are.</summary>
    [Authored] private Transform? m_previewPositionDummy;

    private HandView? m_hand;
    private PointerEvent? m_touch;
    private Vector2 m_touchedAt; // where the finger came to the lifted card
    private Vector2 m_restedAt; // where the pointer was when the cards moved under it
    private bool m_canUpCard = true, m_hideCard, m_isDraggingOnCards;
    private float m_currentPreviewOffset, m_previewHeight, m_previewShare;
    private Vector3 m_previewFrom;
    private CardView? m_previewedCard, m_pointerOverCard;
    private SceneObject? m_handle;
    private double m_liftedAt, m_readUntil = double.NegativeInfinity;
    private bool m_followsRead;

    [Authored] public event Action? OnPreviewStart;
    [Authored] public event Action? OnPreviewStop;
    public event Action<CardView>? OnPreviewStartEvent;
    public event Action<CardView>? OnPreviewStopEvent;

    /// <summary>Cards may be carried to be played.</summary>
    public bool IsDragEnabled { get; private set; }

    /// <summary>Cards may only be read.</summary>
    public bool IsDragForbidden { get; private set; }

    /// <summary>The player is about to take it up, so it stays where it is.</summary>
    internal CardView? RestingCard => m_draggedCard == null && m_pointerOverCard != null && !IsAway(m_pointerOverCard) ? m_pointerOverCard : null;

    public bool AnyCardInteraction => m_draggedCard != null || m_pointerOverCard != null || m_previewedCard != null;

    /// <summary>Lifts a card until <see cref="StopCardPreview"/>.</summary>
    public void StartCardPreview(CardView card) => StartPreview(card, staysUp: true);

    public void StopCardPreview() => StopPreview(tween: true);

    public void AttachTo(CardView card)
    {
        var relay = card.SceneObject.GetOrAdd<MouseHandler>();
        relay.PointerDown += e => OnPointerDown(card, e);
        relay.PointerUp += e => OnPointerUp(card, e);
        relay.PointerEnter += e => OnPointerEnter(card, e);
        relay.PointerExit += e => OnPointerExit(card, e);
        relay.PointerClick += e => OnPointerClick(card, e);
        relay.BeginDrag += e => OnBeginDrag(card, e);
        relay.EndDrag += e => OnEndDrag(card, e);
        relay.PointerCancel += _ => LoseFocus();
    }

    public void DetachFrom(CardView card)
    {
        if (m_previewedCard == card)
            StopPreview(tween: false);
        if (m_draggedCard == card)
            CancelDrag(tween: false);
        if (m_pointerOverCard == card)
            m_pointerOverCard = null;
        PutBack(card, 0);
        card.Get<MouseHandler>().Remove();
    }

    /// <summary>What the player holds or reads lies over the other cards, whatever becomes of these.</summary>
    internal void KeepInFront()
    {
        m_restedAt = InputUtility.PointerPosition;
        foreach (var card in new[] { m_previewedCard, m_draggedCard })
        {
            if (card != null)
                card.Transform.Index = int.MaxValue;
        }
    }

    internal void Begin(HandView hand, bool isForbidden) => (m_hand, IsDragForbidden) = (hand, isForbidden);

    protected override void WhenFocusChanged(bool focused)
    {
        if (!focused)
            LoseFocus();
    }

    protected override void EachFrame()
    {
        if (m_draggedCard != null && InputUtility.GetSecondaryDown)
            EndDrag(DragEndReason.Cancel);
        if (m_pointerOverCard == null && m_previewedCard != null && InputUtility.GetPointerDown && m_touch == null)
        {
            (m_canUpCard, m_hideCard) = (true, false);
            StopPreview(tween: true);
        }
        FollowTouch();
        ClickElsewhere();
        LetRest();
        HoldRead();
    }

    protected override void LateFrame()
    {
        Drag();
        // The hand may move below the card.
        if (m_previewedCard != null)
            m_previewedCard.Visual.Position = Vector3.Lerp(m_previewFrom, m_previewedCard.Transform.Position with { Y = m_previewHeight }, m_previewShare);
    }

    protected override void WhenDisabled()
    {
        if (m_draggedCard != null)
            StopDrag(tween: false);
        m_touch = null;
    }

    /// <summary>The cards go where they belong once the pointer has left them, and lie over each other as usual once it moves.</summary>
    private void LetRest()
    {
        if (m_hand == null || !m_hand.HandViewLayout.IsShifted || m_draggedCard != null)
            return;
        if (m_pointerOverCard == null || m_hand.HandViewLayout.RestingCard != RestingCard)
        {
            m_hand.UpdateLayout();
            m_restedAt = new(float.NegativeInfinity); // it is on its way over them
        }
        else if (!m_pointerOverCard.IsPreviewedStayUp && Vector2.Distance(m_restedAt, InputUtility.PointerPosition) > TREMBLING)
            m_pointerOverCard.Transform.LocalPosition = m_pointerOverCard.Transform.LocalPosition with { Z = m_pointerOverCard.ZPosition };
    }

    /// <summary>Only the first button takes cards up.</summary>
    private static bool IsOtherButton(PointerEvent e) => e.Id < -1;

    /// <summary>Somebody else moves it, or it waits for an answer.</summary>
    private bool IsAway(CardView card) => card.IsBeingPlayed || card.IsInMovementAnimation || (card.IsFollowPosition && card != m_draggedCard);

    private void OnPointerEnter(CardView card, PointerEvent e)
    {
        m_pointerOverCard = card;
        if (!e.IsMouse || m_draggedCard != null || IsAway(card))
            return;
        m_currentPreviewOffset = m_previewOffsetY;
        StopPreview(tween: true);
        StartPreview(card, staysUp: false);
    }

    private void OnPointerExit(CardView card, PointerEvent e)
    {
        // The pointer may have come to another one already.
        if (m_pointerOverCard != card)
            return;
        m_pointerOverCard = null;
        if (e.IsMouse && m_draggedCard == null)
            StopPreview(tween: true);
    }

    private void OnPointerDown(CardView card, PointerEvent e)
    {
        if (e.IsMouse)
            return;
        if (Touches.Count >= 2)
        {
            m_hideCard |= m_previewedCard != null;
            return;
        }
        m_isDraggingOnCards = false;
        m_currentPreviewOffset = m_previewOffsetY;
        if (m_draggedCard != null || IsAway(card))
            return;
        // A mouse may still rest on another one.
        if (m_previewedCard != null && !m_previewedCard.IsPreviewedStayUp)
            StopPreview(tween: true);
        if (!m_canUpCard && m_previewedCard != null)
        {
            if (card == m_previewedCard)
                m_hideCard = true;
            else
                m_canUpCard = true;
            StopPreview(tween: true);
        }
        StartPreview(card, staysUp: true);
        (m_touch, m_touchedAt) = (e, e.Position);
    }

    private void OnPointerUp(CardView card, PointerEvent e)
    {
        if (e.IsMouse || m_touch?.Id != e.Id)
            return;
        m_touch = null;
        if (m_draggedCard != null)
        {
            EndDrag(DragEndReason.Stop);
            return;
        }
        if (m_isDraggingOnCards)
        {
            StopPreview(tween: true);
        }
        else if (m_hideCard || (m_previewedCard != null && !m_canUpCard))
        {
            (m_hideCard, m_canUpCard) = (false, true);
            StopPreview(tween: true);
        }
        else if (m_previewedCard != null)
        {
            m_canUpCard = false; // it stays up to be read
        }
    }

    /// <summary>A finger slides from card to card, and upwards off the cards it takes the lifted one along.</summary>
    private void FollowTouch()
    {
        if (m_touch is not { } touch || m_previewedCard == null)
            return;
        if (m_pointerOverCard == null && IsDragForbidden)
        {
            StopPreview(tween: true);
        }
        else if (m_pointerOverCard == null && touch.Position.Y - touch.PressPosition.Y >= m_touchDragThreshold)
        {
            var card = m_previewedCard;
            StopPreview(tween: false);
            StartDrag(card);
        }
        else if (m_pointerOverCard != null && m_pointerOverCard != m_previewedCard && !IsAway(m_pointerOverCard) && !IsPulled(touch))
        {
            m_touchedAt = touch.Position;
            m_isDraggingOnCards = true;
            m_currentPreviewOffset = m_previewTouchDragOffset;
            StopPreview(tween: true);
            StartPreview(m_pointerOverCard, staysUp: false);
        }
    }

    /// <summary>A finger that rises steadily takes the lifted card to the board, and its neighbours are only on the way.</summary>
    private bool IsPulled(PointerEvent touch)
    {
        var way = touch.Position - m_touchedAt;
        return !IsDragForbidden && way.Y > FLATTEST_PULL * Math.Abs(way.X);
    }

    private void StartPreview(CardView card, bool staysUp)
    {
        if (m_previewedCard != null)
            return;
        card.Transform.Index = int.MaxValue;
        card.IsShort = m_shortens;
        var root = card.Transform;
        var scale = new Vector3(m_previewScale) / root.LocalScale;
        float line = m_previewPositionDummy == null ? root.Position.Y : m_previewPositionDummy.Position.Y;
        float offset = m_currentPreviewOffset * root.WorldScale.Y;
        float height = m_reversePreview ? line - (scale.Y * card.Visual.Rect.Height / 2 * root.WorldScale.Y + offset) : line + offset;
        if (staysUp)
        {
            SetColliderSize(card, m_colliderSizePreview);
            card.SetPreviewedStayUp(true);
            root.LocalPosition = root.LocalPosition with { Z = HandViewLayout.RAISED_DEPTH };
        }
        else if (!m_reversePreview)
        {
            AddHandle(card, (height - root.Position.Y) / root.WorldScale.Y + scale.Y * card.Shape.Max.Y);
            // From a card that was read one comes to its neighbour, and reads that.
            (m_liftedAt, m_followsRead) = (Clock.Real, Clock.Real - m_readUntil < UNTIL_LEFT);
        }
        Tween.CancelAll(card.Visual.SceneObject);
        (m_previewFrom, m_previewHeight, m_previewShare) = (card.Visual.Position, height, 0);
        Tween.Value(card.Visual.SceneObject, 0, 1, m_previewDurationIn, share => m_previewShare = share, m_previewCurve);
        Tween.TurnLocal(card.Visual, new(-root.Euler.X, 0, -root.Euler.Z), m_previewDurationIn, m_previewCurve);
        Tween.Scale(card.Visual, scale, m_previewDurationIn, m_previewCurve);
        m_previewedCard = card;
        HoldRead();
        card.IsSmall = false;
        GameSingleton.Instance.DispatchCardPreviewBegin(card);
        OnPreviewStart?.Invoke();
        OnPreviewStartEvent?.Invoke(card);
    }

    /// <param name="tween">False leaves it where it is, for whoever takes it over.</param>
    private void StopPreview(bool tween)
    {
        var card = m_previewedCard;
        m_previewedCard = null;
        if (card == null)
            return;
        if (m_hand != null && m_hand.HandViewLayout.ReadCard != null)
        {
            m_readUntil = Clock.Real;
            m_hand.HandViewLayout.MakeWayFor(null);
        }
        PutIntoRow(card);
        if (card.IsPreviewedStayUp)
        {
            SetColliderSize(card, m_colliderSizeNormal);
            card.SetPreviewedStayUp(false);
            card.Transform.LocalPosition = card.Transform.LocalPosition with { Z = card.ZPosition };
        }
        if (m_handle != null)
            m_handle.Destroy();
        m_handle = null;
        Tween.CancelAll(card.Visual.SceneObject);
        if (tween)
            PutBack(card, m_previewDurationOut);
        if (GameSingleton.HasInstance)
            GameSingleton.Instance.DispatchCardPreviewEnd(card);
        OnPreviewStop?.Invoke();
        OnPreviewStopEvent?.Invoke(card);
    }

    private static void SetColliderSize(CardView card, Vector3 size)
    {
        if (card.Collider != null)
            card.Collider.Size = size;
    }

    /// <summary>
    /// Whoever goes up to a lifted card keeps it wherever he sees it, and its neighbours make way. As long as the pointer goes along the hand,
    /// every card stays where it was seen.
    /// </summary>
    private void HoldRead()
    {
        if (m_handle == null || m_previewedCard == null || m_hand == null || m_draggedCard != null || m_hand.HandViewLayout.ReadCard != null || m_touch != null)
            return;
        var (card, root) = (m_previewedCard, m_previewedCard.Transform);
        float height = root.ToLocal(Camera.Main!.ScreenToWorld(new(InputUtility.PointerPosition, 0))).Y;
        if (!m_followsRead && (Clock.Real - m_liftedAt < UNTIL_READ || height < card.Visual.Rect.Max.Y + ABOVE_HAND))
            return;
        m_hand.HandViewLayout.MakeWayFor(card, m_previewScale * card.Visual.Rect.Width);
        // Upright, as the card is shown then.
        m_handle.Transform.Rotation = Quaternion.Identity;
        m_handle.Transform.Position = root.Position with { Y = m_previewHeight + card.Shape.Centre.Y * m_previewScale / root.LocalScale.Y * root.WorldScale.Y };
        m_handle.Get<BoxCollider>()!.Size = new(card.Shape.Size * m_previewScale / root.LocalScale.X, 1);
    }

    /// <summary>Lets a lifted card be taken by what stands out above the hand, too.</summary>
    /// <param name="card">The card.</param>
    /// <param name="top">Up to there, in its own units.</param>
    private void AddHandle(CardView card, float top)
    {
        if (!card.Collider.Is(out BoxCollider? resting))
            return;
        float bottom = resting.Size.Y / 2;
        m_handle = new SceneObject("handle") { Layer = resting.SceneObject.Layer };
        m_handle.Transform.SetParent(card.Transform, keepWorld: false);
        m_handle.Transform.LocalPosition = new(0, (top + bottom) / 2, 0);
        var above = m_handle.Add<Canvas>();
        (above.OwnSorting, above.Order) = (true, 1); // the board lies there
        m_handle.Add<BoxCollider>().Size = new(resting.Size.X * m_previewScale / card.Transform.LocalScale.X, MathF.Max(0, top - bottom), resting.Size.Z);
    }

    private void PutIntoRow(CardView card)
    {
        if (m_hand != null && m_hand.HandViewLayout.IndexOf(card) is var slot && slot < m_hand.CardCount)
            card.Transform.Index = m_hand.HandViewLayout.IsLeftToRight ? slot : m_hand.CardCount - 1 - slot;
    }

    /// <summary>Brings what is seen of a card to its place in the hand.</summary>
    private void PutBack(CardView card, float seconds)
    {
        (card.IsSmall, card.IsShort) = (!card.IsInMovementAnimation, false);
        Tween.CancelAll(card.Visual.SceneObject);
        if (seconds <= 0)
        {
            (card.Visual.LocalPosition, card.Visual.LocalRotation, card.Visual.LocalScale) = (card.OriginalVisualPosition, Quaternion.Identity, Vector3.One);
            return;
        }
        Tween.MoveLocal(card.Visual, card.OriginalVisualPosition, seconds, m_previewCurve);
        Tween.TurnLocal(card.Visual, Vector3.Zero, seconds, m_previewCurve);
        Tween.Scale(card.Visual, Vector3.One, seconds, m_previewCurve);
    }
}
