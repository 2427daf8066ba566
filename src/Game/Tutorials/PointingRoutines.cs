using com.corvane.zep.data;
using Corvane.ZEP.Cards;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Fights.Boards;
using Corvane.ZEP.Fights.Executors;
using Corvane.ZEP.Fights.Figures;
using Corvane.ZEP.Fights.GameEvents;
using Corvane.ZEP.Fights.Hud;
using Corvane.ZEP.Fights.Model;

namespace Corvane.ZEP.Tutorials;

// What points at the next thing to do, until it is done. Each object serves one use.

/// <summary>Waits until a card is played, and reminds the player of it now and then, but never while he handles one.</summary>
public sealed class PlayCardRoutine
{
    private const float PAUSE = 1;

    /// <summary>Who still has his pointer on a card after so many seconds doesn't read it any more.</summary>
    internal const float READING = 5;

    private DialogRoutine? m_currentDialog;
    private HandOnCardRoutine? m_handOnCardRoutine;
    private bool m_dragging, m_isAiming;
    private double m_nextStop, m_readUntil;

    public bool Finished { get; private set; }

    /// <param name="cardId">The card to point at.</param>
    /// <param name="dialog">The reminder.</param>
    /// <param name="firstDelay">Seconds before the first one.</param>
    /// <param name="waitTime">Seconds from one to the next.</param>
    public IEnumerator Execute(CardInstanceId cardId, TutoDialog dialog, float firstDelay, float waitTime)
    {
        var game = GameSingleton.Instance;
        CardToBePlayedExecutor.Instance.OnAfterPlayed += OnPlayed;
        game.OnCardPreviewBegin += OnCardPreviewBegin;
        game.OnCardPreviewEnd += OnCardPreviewEnd;
        game.OnCardDragBegin += OnCardDragBegin;
        game.OnCardDragEnd += OnCardDragEnd;
        game.OnCardDragCancelled += OnCardDragCancelled;
        game.OnSecondaryTargetBegin += OnSecondaryTargetBegin;
        game.OnSecondaryTargetEnd += OnSecondaryTargetEnd;
        var button = ZepMain.FrontGameUI!.EndOfTurnButton;
        button.PressedEarly += RemindNow;
        try
        {
            m_nextStop = Clock.Real + firstDelay;
            while (!Finished && m_handOnCardRoutine is not { Finished: true })
            {
                yield return null;
                if (Clock.Real > Math.Max(m_nextStop, m_readUntil) && !m_dragging && !m_isAiming)
                    Remind(cardId, dialog, waitTime);
            }
        }
        finally
        {
            CardToBePlayedExecutor.Instance.OnAfterPlayed -= OnPlayed;
            game.OnCardPreviewBegin -= OnCardPreviewBegin;
            game.OnCardPreviewEnd -= OnCardPreviewEnd;
            game.OnCardDragBegin -= OnCardDragBegin;
            game.OnCardDragEnd -= OnCardDragEnd;
            game.OnCardDragCancelled -= OnCardDragCancelled;
            game.OnSecondaryTargetBegin -= OnSecondaryTargetBegin;
            game.OnSecondaryTargetEnd -= OnSecondaryTargetEnd;
            button.PressedEarly -= RemindNow;
            m_currentDialog?.Stop();
            Finished = true;
        }
    }

    public void Stop() => Finished = true;

    private void Remind(CardInstanceId cardId, TutoDialog dialog, float waitTime)
    {
        var ui = TutoManager.Ui;
        TutoManager.Aside?.Stop();
        m_currentDialog?.Stop();
        m_currentDialog = new();
        ui.Run(m_currentDialog.Execute(dialog, background: false, isComment: true, disableDragging: true));
        if (m_handOnCardRoutine is not { Finished: false })
        {
            m_handOnCardRoutine = new();
            ui.Run(m_handOnCardRoutine.Execute(cardId));
        }
        m_nextStop = Clock.Real + waitTime;
    }

    /// <summary>Who wants to end the turn too early is told at once what is missing.</summary>
    private void RemindNow()
    {
        if (m_currentDialog is not { IsPlaying: true })
            m_nextStop = 0;
    }

    private IEnumerator OnPlayed(CardToBePlayedEvent evt)
    {
        Stop();
        yield break;
    }

    private void OnCardPreviewBegin(CardView card) => m_readUntil = Clock.Real + READING;
    private void OnCardPreviewEnd(CardView card) => LetGo();
    private void OnCardDragBegin(CardView card) => m_dragging = true;
    private void OnCardDragEnd(CardView card, Vector3 position, CardPlayingState state) => OnCardDragCancelled(card);

    private void OnCardDragCancelled(CardView card)
    {
        m_dragging = false;
        LetGo();
    }

    /// <summary>What is to be done now is written where the bubble hangs.</summary>
    private void OnSecondaryTargetBegin(CardView card)
    {
        m_isAiming = true;
        m_currentDialog?.Stop();
    }

    private void OnSecondaryTargetEnd(CardView card, CardTargetLocation? target, CardTargetLocation? second, CardPlayingState state)
    {
        m_isAiming = false;
        LetGo();
    }

    private void LetGo()
    {
        m_readUntil = 0;
        m_nextStop = Math.Max(m_nextStop, Clock.Real + PAUSE);
    }
}

/// <summary>A hand over a card, and light where the card could go, until it is played or the turn passes.</summary>
public sealed class HandOnCardRoutine
{
    private const float SCALE = 1.7f;

    // From a card's middle to its upper edge. The hand fits between there and the board: whoever stands in the nearest row may be the card's target.
    private static readonly Vector3 s_place = new(0, 475, 0);

    // Spells are aimed at somebody, who may stand right above them.
    private static readonly Vector3 s_placeOnSpell = new(190, 475, 0);

    // Slanting at the card's right corner, for when somebody stands above it; mirrored at the left one.
    private static readonly Vector3 s_placeAtCorner = new(390, 350, 0);
    private const float SLANT = 65;

    // The trail as it is drawn, how much larger it may become, and what of the way it leaves free at both ends.
    private const float TRAIL = 600, LARGEST = 1.4f, UNTIL_TRAIL = 130, UNTIL_CELL = 50;

    private CardView? m_cardView;
    private SceneObject? m_bigHand, m_trail;
    private bool m_isLit, m_isHeld, m_isAimed, m_isReading;
    private double m_hidden;

    public bool Finished { get; private set; }

    public IEnumerator Execute(CardInstanceId cardInstanceId)
    {
        var hand = ZepMain.GetHandView(FightSide.Allied);
        while ((m_cardView = hand.GetCardView(cardInstanceId)) == null)
        {
            EngineLog.Warning("Card not in hand, waiting ...");
            yield return null;
        }
        var game = GameSingleton.Instance;
        TurnStartedExecutor.Instance.OnBeforeStart += OnBeforeTurnStarted;
        game.OnCardDragBegin += OnCardDragBegin;
        game.OnCardDragCancelled += OnCardDragCancelled;
        game.OnCardDragEnd += OnCardDragEnd;
        game.OnCardPreviewBegin += OnCardPreviewBegin;
        game.OnCardPreviewEnd += OnCardPreviewEnd;
        game.OnSecondaryTargetBegin += OnSecondaryTargetBegin;
        game.OnSecondaryTargetEnd += OnSecondaryTargetEnd;
        try
        {
            LightTargets();
            LayTrail();
            m_bigHand = TutoManager.Ui.BigHandVertical.Copy(m_cardView.Visual);
            m_bigHand.SetLayerRecursively(m_cardView.SceneObject.Layer);
            var place = m_bigHand.Transform;
            var (at, turn) = FindPlace(m_cardView);
            (place.LocalScale, place.LocalPosition, place.LocalEuler) = (new(SCALE), at, new(0, 0, turn));
            m_bigHand.Active = !m_cardView.SceneObject.GetOrAdd<MouseHandler>().MouseOver;
            m_isReading = hand.Cards.Any(c => !ReferenceEquals(c, m_cardView) && c.SceneObject.GetOrAdd<MouseHandler>().MouseOver);
            m_hidden = Clock.Real;
            while (!Finished && m_cardView != null)
            {
                if (!m_isHeld && !m_isAimed && Clock.Real > m_hidden + PlayCardRoutine.READING)
                    m_bigHand.Active = true;
                place.LocalPosition = at - new Vector3(0, m_cardView.Visual.Rect.Max.Y - m_cardView.Shape.Max.Y, 0);
                if (m_trail != null)
                    m_trail.Active = m_bigHand.Active && !m_isReading;
                yield return null;
            }
        }
        finally
        {
            Finished = true;
            m_bigHand.Destroy();
            m_trail.Destroy();
            if (m_isLit && ZepMain.MatchTooltipFactory is var tooltips && tooltips != null)
                tooltips.ClearTargetHighlights(CardTargetHighlightType.Target);
            TurnStartedExecutor.Instance.OnBeforeStart -= OnBeforeTurnStarted;
            game.OnCardDragBegin -= OnCardDragBegin;
            game.OnCardDragCancelled -= OnCardDragCancelled;
            game.OnCardDragEnd -= OnCardDragEnd;
            game.OnCardPreviewBegin -= OnCardPreviewBegin;
            game.OnCardPreviewEnd -= OnCardPreviewEnd;
            game.OnSecondaryTargetBegin -= OnSecondaryTargetBegin;
            game.OnSecondaryTargetEnd -= OnSecondaryTargetEnd;
        }
    }

    internal static IEnumerator FinishOnRivalTurn(TurnStartedEvent evt, Action finish)
    {
        if (evt.ConcernedFighter != ZepMain.FightInfo!.Allied.Index)
            finish();
        yield break;
    }

    /// <summary>Above the card or at one of its corners: the first place where it covers nobody.</summary>
    private static (Vector3 Place, float Turn) FindPlace(CardView view)
    {
        // In units of the world: so near to where a creature stands, the hand lies on it.
        const float ACROSS = 1.4f, ALONG = 1.7f;
        bool isSpell = view.TradingCard.Is(out TradingCardAsset? card) && card.CardType != CardType.Summon;
        (Vector3 Place, float Turn)[] places = [(isSpell ? s_placeOnSpell : s_place, 0), (s_placeAtCorner, -SLANT), (s_placeAtCorner with { X = -s_placeAtCorner.X }, SLANT)];
        return places.MinBy(p => ZepMain.Playground!.Board.Summons.Count(s => (s.Position - view.Transform.ToWorld(p.Place)) is var way && MathF.Abs(way.X) < ACROSS && MathF.Abs(way.Y) < ALONG));
    }

    private IEnumerator OnBeforeTurnStarted(TurnStartedEvent evt) => FinishOnRivalTurn(evt, () => Finished = true);

    /// <summary>The trail would lie over another card that he reads.</summary>
    private void OnCardPreviewBegin(CardView card)
    {
        m_isReading = !ReferenceEquals(card, m_cardView);
        Hide(card);
    }

    private void OnCardPreviewEnd(CardView card)
    {
        m_isReading = false;
        Show(card);
    }

    private void Hide(CardView card) => SetHand(card, false);

    private void Show(CardView card) => SetHand(card, true);

    private void OnCardDragBegin(CardView card)
    {
        // A held card lights its targets itself, and puts them out when it is let go.
        m_isLit = false;
        m_isHeld = true;
        Hide(card);
    }

    /// <summary>Back in the hand: he is shown once more where it could go. The light went out with whichever card he held.</summary>
    private void OnCardDragCancelled(CardView card)
    {
        m_isHeld = false;
        if (Finished)
            return;
        LightTargets();
        Show(card);
    }

    private void LightTargets()
    {
        if (ZepMain.MatchTooltipFactory is var tooltips && tooltips == null)
            return;
        if (m_cardView!.CardInstance is not { HasTradingCard: true } card)
            return;
        tooltips.CreateTargetHighlights(ZepMain.CardTargetValidator.GetValidTargets(card, m_cardView.TradingCard!.CardData!.CastTarget, null), CardTargetHighlightType.Target);
        m_isLit = true;
    }

    /// <summary>From a creature's card to the nearest cell on which it can come down and to which the whole trail fits, above the other cards.</summary>
    private void LayTrail()
    {
        var screen = ZepMain.FrontGameUI!;
        var template = TutoManager.Ui.DragTrail;
        if (template == null || m_cardView!.CardInstance is not { HasTradingCard: true } card || m_cardView.TradingCard!.CardType != CardType.Summon)
            return;
        var from = Flat(m_cardView.Transform.ToWorld(new(0, m_cardView.Visual.Rect.Height / 2, 0)));
        var cells = ZepMain.CardTargetValidator.GetValidTargets(card, m_cardView.TradingCard.CardData!.CastTarget, null).OfType<CardTargetCell>()
            .Select(c => Flat(IsoWorld.IsoToWorld(new(c.Coords.x, c.Coords.y, 0)))).ToList();
        if (cells.Count == 0)
            return;
        var far = cells.FindAll(c => Vector2.Distance(c, from) >= TRAIL + UNTIL_TRAIL + UNTIL_CELL);
        var way = (far.Count > 0 ? far.MinBy(c => Vector2.DistanceSquared(c, from)) : cells.MaxBy(c => Vector2.DistanceSquared(c, from))) - from;
        float length = Math.Min(way.Length() - UNTIL_TRAIL - UNTIL_CELL, TRAIL * LARGEST);
        if (length <= 0)
            return;
        m_trail = template.Copy(screen.TooltipParent);
        m_trail.SetLayerRecursively(screen.SceneObject.Layer);
        var place = m_trail.Transform;
        place.LocalPosition = new(from + Vector2.Normalize(way) * (way.Length() - UNTIL_CELL - length / 2), 0);
        (place.LocalEuler, place.LocalScale) = (new(0, 0, MathF.Atan2(way.Y, way.X) * 180 / MathF.PI), new(length / TRAIL));

        Vector2 Flat(Vector3 at)
        {
            var local = screen.TooltipParent.ToLocal(at);
            return new(local.X, local.Y);
        }
    }

    private void OnCardDragEnd(CardView card, Vector3 position, CardPlayingState state)
    {
        m_isHeld = false;
        LetGo(card, state);
    }

    /// <summary>The card lies on the board and waits; it isn't what the player should look at.</summary>
    private void OnSecondaryTargetBegin(CardView card)
    {
        m_isAimed = true;
        Hide(card);
    }

    private void OnSecondaryTargetEnd(CardView card, CardTargetLocation? target, CardTargetLocation? second, CardPlayingState state)
    {
        m_isAimed = false;
        LetGo(card, state);
    }

    private void LetGo(CardView card, CardPlayingState state)
    {
        if (!ReferenceEquals(card, m_cardView))
            return;
        Finished |= state.Played;
        if (!Finished)
            Show(card);
    }

    private void SetHand(CardView card, bool isShown)
    {
        if (!ReferenceEquals(card, m_cardView) || m_bigHand == null)
            return;
        m_bigHand.Active = isShown && !m_isAimed;
        m_hidden = Clock.Real;
    }
}

/// <summary>A hand over a creature, until a card is played or its second target is called off.</summary>
public sealed class HandOnTargetRoutine
{
    // It fits between a creature and the god who speaks above.
    private const float SCALE = 1;

    // In units of the world, from the middle of the hand to its fingertip.
    private const float TIP = 1.1f;

    // How far a creature's numbers reach down, and the share of the screen's height at which the gods' words begin: below them it points upwards.
    private const float FOOT = 0.6f, HIGHEST = 0.82f;

    private SummonController? m_summon;
    private SceneObject? m_bigHand;
    private bool m_finished;

    public IEnumerator Execute(SummonController summon)
    {
        m_summon = summon;
        var game = GameSingleton.Instance;
        var board = ZepMain.Playground!.Board;
        TurnStartedExecutor.Instance.OnBeforeStart += OnBeforeTurnStarted;
        board.OnMousePhysicalTargetChanged += OnMousePhysicalTargetChanged;
        game.OnCardPlayed += OnCardPlayed;
        game.OnSecondaryTargetEnd += OnSecondaryTargetEnd;
        try
        {
            m_bigHand = TutoManager.Ui.BigHandVertical.Copy(ZepMain.FrontGameUI!.TooltipParent);
            m_bigHand.SetLayerRecursively(ZepMain.FrontGameUI.SceneObject.Layer);
            m_bigHand.Transform.LocalScale = new(SCALE);
            var (place, turn) = FindPlace(summon, board);
            (m_bigHand.Transform.Position, m_bigHand.Transform.LocalEuler) = (place, new(0, 0, turn));
            m_bigHand.Active = true;
            while (!m_finished)
                yield return null;
        }
        finally
        {
            m_bigHand.Destroy();
            TurnStartedExecutor.Instance.OnBeforeStart -= OnBeforeTurnStarted;
            game.OnCardPlayed -= OnCardPlayed;
            game.OnSecondaryTargetEnd -= OnSecondaryTargetEnd;
            if (board != null)
                board.OnMousePhysicalTargetChanged -= OnMousePhysicalTargetChanged;
        }
    }

    /// <summary>Above it, below it or beside it: the first place where it covers nobody.</summary>
    private static (Vector3 Place, float Turn) FindPlace(SummonController summon, Board board)
    {
        Vector3 middle = Middle(summon), aside = new(FOOT + TIP, 0, 0);
        List<(Vector3 Place, float Turn)> places =
            [(summon.GetTopBoundPos() + new Vector3(0, TIP, 0), 0), (summon.Position - new Vector3(0, FOOT + TIP, 0), 180), (middle - aside, 90), (middle + aside, -90)];
        if (Camera.Main!.WorldToViewport(places[0].Place + new Vector3(0, TIP, 0)).Y > HIGHEST)
            places.RemoveAt(0);
        return places.MinBy(p => board.Summons.Count(s => !ReferenceEquals(s, summon) && (Middle(s) - p.Place) is var way && MathF.Abs(way.X) < TIP && MathF.Abs(way.Y) < FOOT + TIP));

        static Vector3 Middle(SummonController of) => (of.Position + of.GetTopBoundPos()) / 2;
    }

    private IEnumerator OnBeforeTurnStarted(TurnStartedEvent evt) => HandOnCardRoutine.FinishOnRivalTurn(evt, () => m_finished = true);

    private void OnMousePhysicalTargetChanged(WithCardTargetLocation? target)
    {
        if (target != null && m_bigHand != null)
            m_bigHand.Active = !ReferenceEquals(target, m_summon);
    }

    private void OnSecondaryTargetEnd(CardView card, CardTargetLocation? target, CardTargetLocation? second, CardPlayingState state) => OnCardPlayed(card);

    private void OnCardPlayed(CardView card)
    {
        m_finished = true;
        if (m_bigHand != null)
            m_bigHand.Active = false;
    }
}

/// <summary>Wakes the button that ends the turn and points at it.</summary>
public sealed class EndTurnRoutine
{
    private static readonly Vector2 s_aboveButton = new(0, 250);

    private bool m_finished;

    public IEnumerator Execute()
    {
        if (ZepMain.FightInfo is not { TurnState: FightInfo.FightTurnState.MyTurn } fight)
        {
            EngineLog.Error("[EndTurnRoutine] Not my turn");
            yield break;
        }
        var button = ZepMain.FrontGameUI!.EndOfTurnButton;
        button.SetActive(true);
        button.IsWaitingForClick = true;
        button.AddListener(OnEndTurnClick);
        TurnEndedExecutor.Instance.OnAfterEnd += OnEndTurnEvent;
        var ui = TutoManager.Ui;
        var hand = ui.BigHandVertical;
        try
        {
            var place = (RectTransform)hand.Transform;
            place.SetParent(button.Transform, keepWorld: false);
            hand.SetLayerRecursively(button.SceneObject.Layer);
            place.AnchoredPosition = s_aboveButton;
            hand.Active = true;
            while (!m_finished && button.Interactable && fight.TurnState == FightInfo.FightTurnState.MyTurn)
                yield return null;
        }
        finally
        {
            if (ui != null && hand != null)
            {
                hand.Transform.SetParent(ui.Transform, keepWorld: false);
                hand.Active = false;
            }
            if (button != null)
                button.RemoveListener(OnEndTurnClick);
            TurnEndedExecutor.Instance.OnAfterEnd -= OnEndTurnEvent;
        }
    }

    private void OnEndTurnClick() => m_finished = true;

    private IEnumerator OnEndTurnEvent(TurnEndedEvent evt)
    {
        m_finished = true;
        yield break;
    }
}

/// <summary>Explains the second target until it is chosen.</summary>
public sealed class SecondaryTargetRoutine
{
    private bool m_finished;

    public IEnumerator Execute(TutoDialog dialog)
    {
        var game = GameSingleton.Instance;
        game.OnSecondaryTargetEnd += OnSecondaryTargetSelected;
        var words = new DialogRoutine();
        try
        {
            game.Run(words.Execute(dialog, background: false, isComment: true, disableDragging: false));
            while (!m_finished)
                yield return null;
        }
        finally
        {
            game.OnSecondaryTargetEnd -= OnSecondaryTargetSelected;
            words.Stop();
        }
    }

    private void OnSecondaryTargetSelected(CardView card, CardTargetLocation? target, CardTargetLocation? second, CardPlayingState state) => m_finished = true;
}

/// <summary>Lays a card beside a long explanation of what it can do.</summary>
public sealed class CardCapacityRoutine
{
    private const float WAY = 0.2f;

    private bool m_finished;

    public IEnumerator Execute(CardView cardView, string description)
    {
        var template = ZepMain.TooltipFactory == null ? null : ZepMain.TooltipFactory.CardCapacityTooltip;
        var column = template == null ? null : template.Copy(cardView.Visual);
        if (column != null)
        {
            column.AttachToCard(cardView, HorizontalAlignement.LEFT, VerticalAlignement.BOTTOM);
            column.Open(0, 0.2f, 0.05f);
        }
        var panel = TutoManager.Ui.ExplainPanel;
        panel.TooltipBig.SetInfo(description);
        panel.Open();
        panel.BackgroundBlocker.Click += OnClick;
        var parent = cardView.Transform.Parent;
        cardView.Transform.SetParent(panel.CardCapacityDummy, keepWorld: true);
        Tween.MoveLocal(cardView.Transform, Vector3.Zero, WAY, Ease.InOutCubic);
        while (!m_finished)
            yield return null;
        Tween.CancelAll(cardView.SceneObject);
        panel.BackgroundBlocker.Click -= OnClick;
        if (column != null)
        {
            column.OnCloseComplete += () => column.SceneObject.Destroy();
            column.Close(0, 0.1f);
        }
        yield return panel.CloseCoroutine();
        cardView.Transform.SetParent(parent, keepWorld: true);
    }

    private void OnClick() => m_finished = true;
}
