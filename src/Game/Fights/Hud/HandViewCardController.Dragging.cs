using Corvane.ZEP.CardViews;
using Corvane.ZEP.Fights.Boards;
using Corvane.ZEP.Fights.Model;

namespace Corvane.ZEP.Fights.Hud;

// Carrying cards.
public sealed partial class HandViewCardController
{
    // Seconds after which nobody expects a card to be played that he has let go. An answer takes some frames, so on a slow computer each counts for no more than this.
    private const float LONGEST_PAUSE = 1, LONGEST_FRAME = 0.1f;

    // How high a card is in the scene while it waits for its second target: on a free cell as high as a creature, beside one hardly more than a number.
    private const float ON_CELL = 1.35f, BESIDE = 0.8f;

    // Beside somebody, between his body and his neighbour's, over both their numbers.
    private static readonly Vector3 s_beside = new(-0.98f, 0.55f, 0);

    /// <summary>As high as this on the screen, from 0 to 1, a card that can't be played is taken back.</summary>
    [Authored] private float m_dragInvalidLimit = 0.22f;

    /// <summary>A longer press doesn't lay a card down that was taken up by a click.</summary>
    [Authored] private float m_dragClickTimeThreshold = 0.5f;

    [Authored] private float m_dragDurationIn = 0.2f;
    [Authored] private float m_dragDurationOut = 0.2f;
    [Authored] private Curve m_dragCurve = s_easeInOut;

    /// <summary>How the card looks over the board.</summary>
    [Authored] private float m_overPlaygroundScale = 0.8f;
    [Authored] private float m_overPlaygroundAlpha = 0.5f;
    [Authored] private float m_overPlaygroundDuration = 0.15f;
    [Authored] private Curve m_overPlaygroundCurve = s_easeInOut;

    /// <summary>How it leans while it lies on a target.</summary>
    [Authored] private float m_snapAngle = 30;
    [Authored] private float m_snapDuration = 0.1f;
    [Authored] private Curve m_snapCurve = s_easeInOut;

    /// <summary>Pixels that a finger must go upwards.</summary>
    [Authored] private float m_touchDragThreshold = 0.9f;

    private CardView? m_draggedCard;
    private bool m_draggedCardIsOverPlayground, m_draggedCardIsSnapped, m_dragEndDeferred;

    // Cards can't be played for a moment; one that was let go meanwhile is played after it.
    private bool m_isPaused, m_isLetGo;
    private float m_letGoFor;
    private Vector2 m_letGoAt;

    // The card comes from there to where it is held, as the share grows to 1.
    private Vector3 m_heldFrom;
    private float m_heldShare;
    private int m_holdTween, m_scaleTween;

    // Taken up by a click, so the next click lays it down.
    private bool m_isClicked, m_wasDown, m_listens;
    private double m_downSince;
    private Vector2 m_downAt;

    /// <summary>The card is let go, or taken back.</summary>
    private enum DragEndReason { Stop, Cancel }

    [Authored] public event Action? OnDragStart;
    [Authored] public event Action? OnDragStop;
    [Authored] public event Action? OnCardPlayed;

    /// <summary>The card that is carried.</summary>
    public CardView? CurrentCardView => m_draggedCard;

    private static bool IsPointerDown => InputUtility.GetPointerDown || InputUtility.IsPointerDown;

    /// <param name="value">Cards may be played.</param>
    /// <param name="cancelActiveDrag">What the player holds comes back. Otherwise he may hold it, or take one up, until cards can be played again.</param>
    public void SetDragEnabled(bool value, bool cancelActiveDrag)
    {
        IsDragEnabled = value;
        m_isPaused = !value && !cancelActiveDrag;
        if (!value && cancelActiveDrag && m_draggedCard != null)
            EndDrag(DragEndReason.Cancel);
    }

    public void ForceEndDrag()
    {
        if (m_draggedCard != null)
            EndDrag(DragEndReason.Cancel);
    }

    /// <summary>For whoever has decided later what becomes of a dropped card.</summary>
    public void StopDragCallback() => StopDrag(tween: true);

    /// <summary>Brings a card back that was not played after all.</summary>
    public void CancelPlayedCard(CardView card, bool tween)
    {
        PutIntoRow(card);
        LetGo(card);
        PutBack(card, tween ? m_dragDurationOut : 0);
    }

    private void OnBeginDrag(CardView card, PointerEvent e)
    {
        if (e.IsMouse && !IsOtherButton(e) && !IsDragForbidden && !m_dragEndDeferred && !m_isClicked && !IsAway(card))
            BeginDrag(card);
    }

    private void OnEndDrag(CardView card, PointerEvent e)
    {
        if (e.IsMouse && !IsOtherButton(e) && card == m_draggedCard && !m_isClicked)
            EndDrag(DragEndReason.Stop);
    }

    private void OnPointerClick(CardView card, PointerEvent e)
    {
        if (!e.IsMouse || IsOtherButton(e) || m_dragEndDeferred || IsAway(card))
            return;
        if (card == m_draggedCard)
        {
            EndDrag(DragEndReason.Cancel);
            return;
        }
        // A drag that ends on the card itself was no click.
        if (e.Dragging || IsDragForbidden)
            return;
        BeginDrag(card);
        (m_isClicked, m_wasDown) = (true, IsPointerDown);
    }

    private void BeginDrag(CardView card)
    {
        // A quick pointer has come to another one meanwhile, which goes back.
        StopPreview(tween: m_previewedCard != card);
        if (m_draggedCard != null)
            CancelDrag(tween: true);
        StartDrag(card);
    }

    /// <summary>A quick click anywhere lays the card down that a click took up, and so does a drag.</summary>
    private void ClickElsewhere()
    {
        if (!m_isClicked || m_dragEndDeferred || IsPointerDown == m_wasDown)
            return;
        m_wasDown = !m_wasDown;
        if (m_wasDown)
            (m_downSince, m_downAt) = (Clock.Real, InputUtility.PointerPosition);
        else if (Clock.Real - m_downSince <= Math.Max(Clock.DeltaUnscaled, m_dragClickTimeThreshold)
            || Vector2.Distance(m_downAt, InputUtility.PointerPosition) >= Pointers.DragThreshold)
            EndDrag(DragEndReason.Stop);
    }

    private void StartDrag(CardView card)
    {
        if (m_draggedCard != null)
            return;
        card.Transform.Index = int.MaxValue;
        m_dragEndDeferred = m_draggedCardIsOverPlayground = m_draggedCardIsSnapped = false;
        Tween.CancelAll(card.Visual.SceneObject);
        Tween.Turn(card.Visual, Vector3.Zero, m_dragDurationIn, m_dragCurve);
        ScaleTo(card, 1, m_dragDurationIn, m_dragCurve);
        card.SetFollowPosition(card.Visual.Position);
        card.IsFollowPosition = true;
        card.SetHighlightEnabled(false);
        (card.IsSmall, card.IsShort) = (false, m_shortens);
        m_draggedCard = card;
        Hold(m_dragDurationIn, m_dragCurve);
        EndOtherDrag();
        if (!m_listens)
            ShortcutManager.Register(Shortcut.Cancel, TakeBack);
        m_listens = true;
        if (card.Usable)
            GameSingleton.Instance.DispatchCardDragBegin(card);
        OnDragStart?.Invoke();
    }

    /// <summary>The player has one hand: a card of his reserve and one of his cards are never held together.</summary>
    private void EndOtherDrag()
    {
        var screen = ZepMain.FrontGameUI;
        if (screen == null)
            return;
        foreach (var hand in screen.OwnHands)
        {
            if (hand.HandViewCardController.Is(out HandViewCardController? other) && other != this)
                other.ForceEndDrag();
        }
    }

    private bool TakeBack(Shortcut shortcut)
    {
        EndDrag(DragEndReason.Cancel);
        return true;
    }

    /// <summary>Lets the card come from where it is to where it is held now.</summary>
    private void Hold(float seconds, Curve curve)
    {
        Tween.Cancel(m_holdTween);
        (m_heldFrom, m_heldShare) = (m_draggedCard!.Visual.Position, 0);
        m_holdTween = Tween.Value(m_draggedCard.Visual.SceneObject, 0, 1, seconds, share => m_heldShare = share, curve);
    }

    private void ScaleTo(CardView card, float scale, float seconds, Curve curve)
    {
        Tween.Cancel(m_scaleTween);
        m_scaleTween = Tween.Scale(card.Visual, new(scale), seconds, curve);
    }

    private void Drag()
    {
        var card = m_draggedCard;
        if (card == null || m_dragEndDeferred || card.IsBeingPlayed)
            return;
        if (m_isLetGo)
        {
            // It lies where it was let go, wherever the pointer is by now.
            if (!m_isPaused || (m_letGoFor += Math.Min(Clock.DeltaUnscaled, LONGEST_FRAME)) > LONGEST_PAUSE)
                EndDrag(m_isPaused ? DragEndReason.Cancel : DragEndReason.Stop);
            else if (!m_draggedCardIsSnapped)
                card.SetFollowPosition(Vector3.Lerp(m_heldFrom, card.GetFollowPosition(m_letGoAt), m_heldShare));
            return;
        }
        if ((IsDragEnabled || m_isPaused) && card.Usable)
        {
            GameSingleton.Instance.DispatchCardDrag(card);
            ShowOverBoard(card, ZepMain.Playground != null && ZepMain.Playground.Board.CurrentMouseTarget != null);
            ShowSnapped(card, card.Snapped);
        }
        else if (IsAboveHand(card.Visual.ToWorld(new(card.Shape.Centre, 0))))
        {
            GameSingleton.Instance.DispatchCardDragError(card, IsDragEnabled);
            EndDrag(DragEndReason.Cancel);
            return;
        }
        var held = m_draggedCardIsSnapped ? card.GetFollowPosition(StandingOn(card)) : GetHeldPosition(card);
        card.SetFollowPosition(Vector3.Lerp(m_heldFrom, held, m_heldShare));
    }

    private static Vector3 GetHeldPosition(CardView card) => card.GetFollowPosition(InputUtility.PointerPosition);

    private bool IsAboveHand(Vector3 place) => Camera.Main!.WorldToViewport(place).Y >= m_dragInvalidLimit;

    /// <summary>On a target it stands, so that what lies there can be seen, but never beyond the upper edge.</summary>
    private static Vector3 StandingOn(CardView card)
    {
        float half = card.Shape.Height / 2 * card.Visual.WorldScale.Y, edge = Camera.Main!.ViewportToWorld(Vector3.One).Y;
        return card.SnappedPosition with { Y = Math.Min(card.SnappedPosition.Y + half, edge - half) };
    }

    private void ShowOverBoard(CardView card, bool isOver)
    {
        if (isOver == m_draggedCardIsOverPlayground)
            return;
        m_draggedCardIsOverPlayground = isOver;
        ScaleTo(card, isOver ? m_overPlaygroundScale : 1, m_overPlaygroundDuration, isOver ? m_overPlaygroundCurve : m_dragCurve);
        card.SetAlpha(isOver ? m_overPlaygroundAlpha : 1);
    }

    private void ShowSnapped(CardView card, bool isSnapped)
    {
        if (isSnapped == m_draggedCardIsSnapped)
            return;
        m_draggedCardIsSnapped = isSnapped;
        Tween.Turn(card.Visual, new(0, 0, isSnapped ? m_snapAngle : 0), m_snapDuration, m_snapCurve);
        Hold(m_snapDuration, m_snapCurve);
    }

    private void EndDrag(DragEndReason reason)
    {
        var card = m_draggedCard;
        if (m_dragEndDeferred || card == null)
            return;
        (m_canUpCard, m_hideCard) = (true, false);
        var at = m_isLetGo ? m_letGoAt : InputUtility.PointerPosition;
        if (m_pointerOverCard != null && !m_isLetGo)
        {
            // Back to the hand. What the pointer is on now can be read again.
            var below = m_pointerOverCard;
            CancelDrag(tween: below != card);
            if (!IsAway(below) && Pointers.MouseInUse)
                StartPreview(below, staysUp: false);
            return;
        }
        m_isLetGo = reason == DragEndReason.Stop && card.Usable && m_isPaused;
        if (m_isLetGo)
        {
            (m_letGoFor, m_letGoAt) = (0, at);
            return;
        }
        // A quick hand lets go before the card has followed it up to where it would have been refused.
        if (reason == DragEndReason.Stop && !(card.Usable && IsDragEnabled) && IsAboveHand(Camera.Main!.ScreenToWorld(new(at, 0))))
            GameSingleton.Instance.DispatchCardDragError(card, IsDragEnabled);
        if (reason != DragEndReason.Cancel && card.Usable && IsDragEnabled)
        {
            if (ZepMain.Playground != null)
                ZepMain.Playground.Board.LookNow(at);
            var state = new CardPlayingState(StopDragCallback);
            var place = Camera.Main!.ScreenToWorld(new(at, 0));
            GameSingleton.Instance.DispatchCardDragEnd(card, place with { Z = Transform.Position.Z }, state);
            if (state.Deferred || state.Played)
                OnCardPlayed?.Invoke();
            // It may have been decided within the call.
            m_dragEndDeferred = state.Deferred && m_draggedCard != null;
            if (m_dragEndDeferred && !card.Is(out CardView_BonusPa? _))
                StandAside(card);
            if (m_dragEndDeferred || m_draggedCard == null)
                return;
            if (state.Played)
            {
                StopDrag(tween: true);
                return;
            }
        }
        CancelDrag(tween: true);
    }

    /// <summary>It waits for its second target where it was dropped, small, so that all can be seen who may be wanted.</summary>
    private void StandAside(CardView card)
    {
        (card.IsSmall, card.IsShort) = (true, false);
        var (from, to, height) = (card.Visual.Position, card.Visual.Position, BESIDE);
        if (ZepMain.MatchTooltipFactory is var tooltips && tooltips != null && tooltips.LastValidPlayableTarget is CardTargetCell { Coords: var cell })
        {
            to = IsoWorld.IsoToWorld(new(cell.x, cell.y, 0)) with { Z = from.Z };
            var board = ZepMain.Playground!.Board;
            bool isFree = board.GetSummoningAt(cell).IsEmpty && board.GetOvrinAt(cell).IsEmpty;
            (to, height) = isFree ? (to + new Vector3(0, ON_CELL / 2 - 0.3f, 0), ON_CELL) : (to + s_beside, BESIDE);
        }
        float scale = height / (card.Visual.Rect.Height * card.Transform.WorldScale.Y);
        ScaleTo(card, scale, m_dragDurationIn, m_dragCurve);
        Tween.Cancel(m_holdTween);
        m_holdTween = Tween.Value(card.Visual.SceneObject, 0, 1, m_dragDurationIn, share => card.SetFollowPosition(Vector3.Lerp(from, to, share)), m_dragCurve);
    }

    private void CancelDrag(bool tween)
    {
        GameSingleton.Instance.DispatchCardDragCancelled(m_draggedCard!);
        StopDrag(tween);
    }

    private void StopDrag(bool tween)
    {
        var card = m_draggedCard;
        m_draggedCard = null;
        m_isClicked = m_dragEndDeferred = m_isLetGo = false;
        Tween.Cancel(m_holdTween);
        if (m_listens)
            ShortcutManager.Unregister(Shortcut.Cancel, TakeBack);
        m_listens = false;
        // A played card stays where it was dropped until it is known what becomes of it.
        if (card != null && !card.IsBeingPlayed)
            CancelPlayedCard(card, tween);
        OnDragStop?.Invoke();
    }

    private static void LetGo(CardView card)
    {
        card.IsFollowPosition = card.Snapped = false;
        card.SetAlpha(1);
        card.SetHighlightEnabled(true);
    }

    /// <summary>Nothing is played that the player didn't drop himself.</summary>
    private void LoseFocus()
    {
        if (m_draggedCard != null && !m_dragEndDeferred)
            CancelDrag(tween: true);
    }
}
