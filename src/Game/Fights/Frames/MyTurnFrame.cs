/*
 * Runs the player's side of his own turn, from the drop of a card or a press on the button to the
 * command and its answer. Drags reach OnCardDragEnd, which checks the drop, may open the choice of
 * a second target and ends in PlayCard. The card sent stays in m_pendingPlayCard until a success,
 * a matching game event, an error, a closed link or the end of the turn clears it. Listen and
 * RemoveAllListeners switch the player's input on and off as a pair, with m_isListening telling
 * which holds. The fight's screen, model and button must exist before the frame is built.
 */
using com.corvane.zep.data;
using Corvane.Connection;
using Corvane.Logging;
using Corvane.ZEP.Cards;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Fights.Effects;
using Corvane.ZEP.Fights.GameEvents;
using Corvane.ZEP.Fights.Hud;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Games.CommonMessages;
using Corvane.ZEP.Games.GamesPlayingPublicProtocol;
using Corvane.ZEP.Network;
using Corvane.ZEP.Targets;
using Corvane.ZEP.Values;
using Google.Protobuf;

namespace Corvane.ZEP.Fights.Frames;

/// <summary>
/// What the player does in his turn: cards that he drops are played, after a second target if they want one, and the turn ends when he says
/// so. The server judges; a refused card comes back.
/// </summary>
public class MyTurnFrame : ZepMessageFrame
{
    // Below this share of the screen's height a card was brought back to the hand.
    private const float HAND = 0.22f;

    private readonly EndOfTurnButtonUI m_endOfTurn = Screen.EndOfTurnButton;

    /// <summary>
    /// Kept from the start, so that Dispose unsubscribes from the very model that the constructor
    /// subscribed to.
    /// </summary>
    private readonly FightModel m_fight = ZepMain.FightModel!;

    // Waits for the server's answer.
    private CardView? m_pendingPlayCard;
    /// <summary>
    /// m_isListening is true between Listen and RemoveAllListeners. m_hasEnded is set once by End
    /// and bars Resume for good. m_hasPlayed turns true with the first card sent and stays so.
    /// m_endsSoon marks an early press that still waits for the button.
    /// </summary>
    private bool m_isListening, m_hasEnded, m_hasPlayed, m_endsSoon;

    public MyTurnFrame(IStrell1LikeConnection connection) : base(connection)
    {
        Listen();
        WhenReceive<PlayCardSuccessEvent>(_ => OnPlayCardSuccess());
        // It may be the only answer.
        m_fight.Happened += OnEvents;
        // Servers say it with one of the two.
        WhenReceive<PlayCardErrorEvent>(m => OnCommandError(m.Error));
        WhenReceive<CommandErrorEvent>(m => OnCommandError(m.Error));
        // Both times come in milliseconds and the countdown gets seconds: 15000 of 60000 becomes
        // 15 of 60.
        WhenReceive<WarnEndOfTurnEvent>(static m => Screen.StartCountdown(m.TimeRemainingMs / 1000f, m.TurnDurationMs / 1000f));
    }

    /// <summary>Lessons may keep the player from ending his turn.</summary>
    public virtual bool ActiveEndOfTurn => true;

    private static FrontGameUI Screen => ZepMain.FrontGameUI!;

    /// <summary>Whether a card may be dropped on a place.</summary>
    /// <param name="card">The card.</param>
    /// <param name="location">Null for no place.</param>
    /// <param name="validates">False leaves all but the place to the server.</param>
    /// <param name="checksHand">It must still be in the hand.</param>
    public static bool IsPlayable(ICardInstance card, CardTargetLocation? location, bool validates, bool checksHand)
        => location is { IsPlayable: true }
            && (!validates || (ZepMain.FightInfo!.Allied.IsCardPlayable(card, checksHand) && ZepMain.CardTargetValidator.IsValid(card, location)));

    /// <summary>Ends the player's turn.</summary>
    public virtual void EndOfTurnClick()
    {
        // The listeners go first, so a second press can't send the command twice. IsEndSent is
        // what later lets OnCommandError see that a refusal was meant for the end of the turn.
        DeactivatePlayerActions();
        Screen.IsEndSent = Screen.IsTurnEnding = true;
        Send(new EndOfTurnCmd());
    }

    /// <summary>The link is back. The end of the turn, if the player had asked for it, was never heard: he can ask again.</summary>
    public void Resume()
    {
        PutPendingCardIntoHand(); // he has let it go while nobody heard him
        // Still listening means that the input was never switched off, and a second Listen would
        // attach each handler twice. After End the turn is over, whatever the link does. Only a
        // turn whose end was asked for, but which End has not closed, gets past this.
        if (m_isListening || m_hasEnded)
            return;
        Listen();
        Screen.IsTurnEnding = false;
        m_endOfTurn.SetActive(true);
    }

    /// <summary>Nothing more can be done in this turn.</summary>
    public void End()
    {
        // A second call changes nothing. A press on the button does not set this flag, so End
        // still does its work after EndOfTurnClick.
        if (m_hasEnded)
            return;
        m_hasEnded = true;
        PutPendingCardIntoHand();
        DeactivatePlayerActions();
    }

    public override void Dispose()
    {
        RemoveAllListeners();
        // Only removed here and not with the player's input, because the answer to the last card
        // may still come after he has ended his turn.
        m_fight.Happened -= OnEvents;
        base.Dispose();
    }

    protected virtual void OnCardDragEnd(CardView card, Vector3 position, CardPlayingState state)
    {
        var fighter = ZepMain.FightInfo!.Allied;
        var board = ZepMain.Playground!.Board;
        // The reserve goes its own way before the card data is read: it needs neither a check of
        // the card nor a second target.
        if (card.Is(out CardView_BonusPa? reserve))
        {
            UseReserve(reserve, board.CurrentMouseTarget, state);
            return;
        }
        var data = card.TradingCard!.CardData!;
        var target = board.GetMouseTargetForCard(data);
        // A seed is not played from the hand, so the check that the card is still there is left
        // out for it.
        bool isSeed = card.Is(out CardView_SeedReserve? _);
        if (!IsPlayable(card.CardInstance!, target, GameSingleton.Instance.ClientValidation, !isSeed))
        {
            // A card let go over no target, low on the screen, was simply put back and needs no
            // message. With no target, a height of 0.15 stays silent and 0.5 explains the error;
            // over a target that doesn't fit, the error is shown at any height.
            if (target != null || Camera.Main!.WorldToViewport(position).Y > HAND)
                PlayCardError(card, fighter, target, null);
            return;
        }
        var location = ZepMain.CardTargetValidator.TranslateCardTargetForCard((CardTargetLocationPlayable)target!, data)!;
        // Three ways lead on from here. With valid second targets the player chooses and the play
        // is put off. With none, a card that needs one is refused with a message, and one that can
        // do without falls through and is played with null.
        if (data.SecondaryTargetOption() is { } second)
        {
            var valid = ZepMain.CardTargetValidator.GetValidTargets(card.CardInstance!, second, location).ToList();
            if (valid.Count > 0)
            {
                ChooseSecondTarget(card, fighter, location, valid, isSeed, state);
                return;
            }
            if (!data.CanCastWithNoSecondaryTarget)
            {
                Tell(GameSingleton.GetText("CARD_WANTS_SECOND"));
                return;
            }
        }
        PlayCard(card, fighter, location, null, isSeed);
        state.SetPlayed();
    }

    /// <summary>
    /// True as well for a card that has no second target at all.
    /// </summary>
    protected virtual bool IsSecondaryTargetOptionnal(CardData card) => card.SecondaryTargetOption() == null || card.CanCastWithNoSecondaryTarget;

    protected virtual void PlayCard(CardView card, Fighter fighter, CardTargetLocationPlayable location, CardTargetLocationPlayable? secondaryLocation, bool isSeed)
    {
        // Set before the command goes out, so that an answer finds the card it belongs to.
        // PlaySeedCmd carries no card number, which is why OnEvents has to treat seeds
        // differently.
        m_pendingPlayCard = card;
        card.IsBeingPlayed = m_hasPlayed = true;
        // One card at a time: no other one can be taken up until the answer is there.
        Send(isSeed ? new PlaySeedCmd { Location = location.ToProto(), SecondaryLocation = secondaryLocation?.ToProto() }
            : new PlayCardCmd { CardId = card.CardInstanceId.Value, Location = location.ToProto(), SecondaryLocation = secondaryLocation?.ToProto() });
        // OnPlayCardSuccess or OnCommandError opens the hand again, and only if the player's input
        // is still on.
        SetPlayerHandEnabled(false);
        GameSingleton.Instance.DispatchCardPlayed(card);
    }

    /// <summary>
    /// Reads only the card; the fighter and the locations play no part here. An empty wish is
    /// filtered out, so no blank line is left under the general message.
    /// </summary>
    protected virtual void PlayCardError(CardView card, Fighter fighter, CardTargetLocation? location, CardTargetLocation? secondaryLocation)
        => Tell(string.Join('\n', new[] { GameSingleton.GetText(i18nTextKey.INVALID_CARD_MOVE), WishOf(card) }.Where(static t => t.Length > 0)));

    /// <summary>Explains why a card can't be played.</summary>
    protected virtual void OnCardDragError(CardView card, bool isDragEnabled)
    {
        // The first reason that fits is the only one told, so a restricted card that is also too
        // dear speaks of the restriction. What is left when no reason fits is a card that has to
        // wait.
        if (card.Is(out CardView_BonusPa? _))
            Tell(GameSingleton.GetText(i18nTextKey.PLAY_BONUS_PA_CARD_ERROR_NO_BONUS_PA));
        else if (card.IsCastRestricted)
            Tell(GameSingleton.GetText(i18nTextKey.PLAY_CARD_ERROR_CAST_RESTRICTED));
        else if (!card.EnoughActionPoints || !card.CanPaySecondaryCost)
            Tell(string.Join('\n', Lacking(card)));
        else
            Tell(GameSingleton.GetText("CARD_MUST_WAIT"));
    }

    private static void Tell(string message) => Screen.Tell(message);

    /// <summary>What a card would rather be dropped on, in words; nothing where that goes without saying.</summary>
    private static string WishOf(CardView card)
    {
        // The arms are tried from the top, so the narrow ones must stay above the broad ones: an
        // allied summon target with a test gives OTHER_CREATURE, not OWN_CREATURE. A pattern
        // without the two dots wants exactly that many parts. Thus a lone cell target gives CELL,
        // while a non-spawn cell target followed by another part gives nothing.
        string? wish = card.TradingCard is var known && known == null ? null : CastTargetTable.PartsOf(known.CardData!.CastTarget) switch
        {
            [SummonTargets, RelicTargets] => "CREATURE_OR_RELIC",
            [CellTargets { Cells: TargetCells.AlliedSpawn or TargetCells.FirstAlliedSpawn }, ..] => "SPAWN",
            [CellTargets { Cells: TargetCells.EmptyAlliedHalf or TargetCells.EmptyAlliedHalfWithoutArea }] => "OWN_CELL",
            [CellTargets] => "CELL",
            [SummonTargets { Test: not SummonTest.None } or SummonTargets { Half: not TargetSide.Any }, ..] => "OTHER_CREATURE",
            [SummonTargets { Side: TargetSide.Allied }, ..] => "OWN_CREATURE",
            [SummonTargets { Side: TargetSide.Opponent }, ..] => "RIVAL_CREATURE",
            [SummonTargets, ..] => "CREATURE",
            [RelicTargets, ..] => "RELIC",
            [AreaTargets, ..] => "AREA",
            [GodTargets { Side: TargetSide.Opponent }] => "RIVAL_GOD",
            _ => null,
        };
        // The wish is the tail of the text's key, as in CARD_WANTS_SPAWN, so a new arm above needs
        // a text of that name.
        return wish == null ? "" : GameSingleton.GetText($"CARD_WANTS_{wish}");
    }

    /// <summary>
    /// Gives one line for each thing that is missing, the action points first and then the
    /// secondary costs.
    /// </summary>
    private static IEnumerable<string> Lacking(CardView card)
    {
        var fighter = ZepMain.FightInfo!.Allied;
        if (!card.EnoughActionPoints)
            yield return $"{GameSingleton.GetText(i18nTextKey.PLAY_CARD_ERROR_NOT_ENOUGH_AP)} {GameSingleton.GetText("CARD_COSTS", card.Ap, fighter.ActionPoints)}";
        // Hints that the saved points would make up the difference. A card for 5 with 3 points and
        // 2 saved gets the hint, as 5 is not above 5; with 1 saved it doesn't. Cards with
        // secondary costs never get it.
        if (!card.EnoughActionPoints && card.TradingCard!.CardData!.SecondaryCosts.Count == 0
            && card.Ap <= fighter.ActionPoints + fighter.ActionPointReserve)
            yield return GameSingleton.GetText("CARD_RESERVE_PAYS");
        if (card.CanPaySecondaryCost)
            yield break;
        // More than one cost may add a line. A kind of cost not named below adds none, even if it
        // is the one that can't be paid.
        foreach (var cost in card.TradingCard!.CardData!.SecondaryCosts)
        {
            if (cost is CardCost cards && !Fighter.CheckCardCostAvailability(cards.From, cards.Quantity))
                yield return GameSingleton.GetText($"PLAY_CARD_ERROR_SECONDARY_COST_{cards.From}");
            else if ((cost is ApReserveCost reserve && reserve.Quantity > fighter.ActionPointReserve) || (cost is AllAPReserveConsumption && fighter.ActionPointReserve <= 0))
                yield return GameSingleton.GetText(i18nTextKey.PLAY_CARD_ERROR_NOT_ENOUGH_AP_IN_RESERVE);
            else if (cost is AllAPConsumption && fighter.ActionPoints < 1)
                yield return GameSingleton.GetText(i18nTextKey.PLAY_CARD_ERROR_NOT_ENOUGH_AP);
            else if (cost is SeedReserveConsumption && fighter.SeedReserve < 1)
                yield return GameSingleton.GetText("PLAY_CARD_ERROR_NO_SEEDS");
        }
    }

    private static void SetPlayerHandEnabled(bool value)
    {
        foreach (var hand in Screen.OwnHands)
            hand.SetDragEnabled(value, cancelActiveDrag: false);
    }

    private static void CancelSecondTarget()
    {
        if (SecondaryTargetSelector.Current != null)
            SecondaryTargetSelector.Current.Cancel();
    }

    private void Send(IMessage command) => Write(command, ZepServerConnection.GAME_SERVICE_ID);

    /// <summary>All saved points are gone at once, so it takes as much as any card does: he drops it on the board.</summary>
    private void UseReserve(CardView_BonusPa card, CardTargetLocation? target, CardPlayingState state)
    {
        // With nothing saved the drop is ignored without a word.
        if (card.BonusPaCount < 1)
            return;
        // Any playable place will do, since the reserve has no target of its own.
        if (target is not { IsPlayable: true })
        {
            PlayCardError(card, ZepMain.FightInfo!.Allied, target, null);
            return;
        }
        // Deferred before the routine starts, as the routine is handed the deferred action. The
        // command goes out without waiting for it. m_pendingPlayCard is not set, so the hand is
        // not locked meanwhile.
        state.SetDeferred();
        StartRoutine(card.UsePaReserve(state.DeferredAction));
        Send(new UseAPReserveCmd());
    }

    private void ChooseSecondTarget(CardView card, Fighter fighter, CardTargetLocationPlayable location, IReadOnlyList<CardTargetLocationPlayable> valid,
        bool isSeed, CardPlayingState state)
    {
        var data = card.TradingCard!.CardData!;
        // The drag has ended but the card is not played yet. The state stays deferred until the
        // local End runs its deferred action, after a choice as well as after a cancel.
        state.SetDeferred();
        GameSingleton.Instance.OnSecondaryTargetBegin?.Invoke(card);
        var selector = ZepMain.MatchPrefabsFactory!.SecondaryTargetSelector.Copy(ZepMain.Playground!.InstantiationTransform);
        var signs = ShowPartners(card, location);
        selector.OnSelect += () =>
        {
            CardTargetLocationPlayable? chosen = null;
            var pointed = ZepMain.Playground.Board.CurrentMouseTarget;
            // A card that can do without a second target also accepts a playable place outside the
            // list, and is then played with none. If only A is valid and the player points at B,
            // such a card is played with null; one that needs its target logs a warning and the
            // choice closes unplayed.
            if (pointed is CardTargetLocationPlayable { IsPlayable: true, IsGod: false } playable && (valid.Contains(playable) || data.CanCastWithNoSecondaryTarget))
            {
                chosen = valid.Contains(playable) ? playable : null;
                PlayCard(card, fighter, location, chosen, isSeed);
                state.SetPlayed();
            }
            else
            {
                Log.Warning($"[MyTurnFrame] SecondaryTargetSelector sent OnSelect with an invalid location: {pointed}");
            }
            End(chosen);
        };
        selector.OnCancel += () => End(null);
        // Begun only after both handlers are attached, so that no answer of the selector is
        // missed.
        selector.Begin(IsSecondaryTargetOptionnal(data), Screen.GetGodPosition(FightSide.Allied), card, location, valid);

        // Closes the choice, not the turn: inside this method the name hides the public End. It
        // runs after PlayCard and SetPlayed, so the deferred action and the listeners of
        // OnSecondaryTargetEnd find the state already settled.
        void End(CardTargetLocationPlayable? chosen)
        {
            foreach (var sign in signs)
            {
                // A sign may be gone before the choice is over.
                if (sign != null)
                    sign.Stop();
            }
            state.DeferredAction();
            GameSingleton.Instance.OnSecondaryTargetEnd?.Invoke(card, location, chosen, state);
        }
    }

    /// <summary>Marks those with whom a drevrager could join.</summary>
    private static List<FightObjectFx> ShowPartners(CardView card, CardTargetLocationPlayable location)
    {
        // Without this capacity there is no template, and the list stays empty. The caller can
        // walk through it without a check.
        var template = card.TradingCard!.CardDataAsset.Capacities.Contains(CardCapacity.Drevrager) ? ZepMain.MatchPrefabsFactory!.DrevragerSecondaryTargetFx : null;
        var signs = new List<FightObjectFx>();
        if (template == null)
            return signs;
        foreach (var partner in ZepMain.CardTargetValidator.GetValidTargets(card.CardInstance!, CastTarget.AlliedDrevvin, location).OfType<CardTargetCell>())
        {
            var cell = ZepMain.Playground!.Board.GetBoardCell(partner.Coords);
            // A partner whose place has no cell on the board gets no sign.
            if (cell == null)
                continue;
            var sign = template.Copy(ZepMain.Playground.InstantiationTransform);
            sign.Transform.Position = cell.Transform.Position;
            signs.Add(sign);
        }
        return signs;
    }

    /// <summary>
    /// Must only be called while m_isListening is false, or the handlers would run twice. Whatever
    /// is added here has to be taken off in RemoveAllListeners.
    /// </summary>
    private void Listen()
    {
        m_isListening = true;
        Strell1LikeConnection.OnConnectionClosed += OnConnectionClosed;
        m_endOfTurn.AddListener(EndOfTurnClick);
        m_endOfTurn.PressedEarly += EndSoon;
        GameSingleton.Instance.OnCardDragBegin += OnCardDragBegin;
        GameSingleton.Instance.OnCardDragEnd += OnCardDragEnd;
        GameSingleton.Instance.OnCardDragError += OnCardDragError;
    }

    /// <summary>
    /// Shared by the press on the button and by End, so it may run twice in one turn; the guard in
    /// RemoveAllListeners allows for that.
    /// </summary>
    private void DeactivatePlayerActions()
    {
        CancelSecondTarget();
        Screen.SetPlayCardEnable(false);
        m_endOfTurn.SetActive(false);
        RemoveAllListeners();
    }

    private void RemoveAllListeners()
    {
        if (!m_isListening)
            return;
        // This also stops a waiting EndWhenPossible, which looks at the flag in each round.
        m_isListening = false;
        Strell1LikeConnection.OnConnectionClosed -= OnConnectionClosed;
        // The frame may be disposed of when the singleton or the button is already gone, so each
        // is checked before its handlers are taken off.
        if (GameSingleton.HasInstance)
        {
            GameSingleton.Instance.OnCardDragBegin -= OnCardDragBegin;
            GameSingleton.Instance.OnCardDragEnd -= OnCardDragEnd;
            GameSingleton.Instance.OnCardDragError -= OnCardDragError;
        }
        if (m_endOfTurn == null)
            return;
        m_endOfTurn.RemoveListener(EndOfTurnClick);
        m_endOfTurn.PressedEarly -= EndSoon;
    }

    /// <summary>The button waits until the last card has been shown. Who presses before ends his turn then, unless he takes up another card.</summary>
    private void EndSoon()
    {
        // An early press counts only once a card has been sent in this turn, while no other press
        // is waiting and no second target is being chosen. Otherwise it does nothing.
        if (m_hasPlayed && !m_endsSoon && SecondaryTargetSelector.Current == null)
            StartRoutine(EndWhenPossible());
    }

    private IEnumerator EndWhenPossible()
    {
        m_endsSoon = Screen.IsTurnEnding = true;
        // Looks once per round until the button can be pressed, the player changes his mind or his
        // input is switched off. Only the first of these ends the turn.
        while (m_endsSoon && m_isListening && !m_endOfTurn.Interactable)
            yield return null;
        if (!m_endsSoon || !m_isListening)
            yield break;
        // Clears the waiting mark before the real end is sent. EndOfTurnClick then sets
        // IsTurnEnding again, this time for the command.
        StayOnTurn();
        EndOfTurnClick();
    }

    private void StayOnTurn()
    {
        // Acts only while an early press waits, so without one the IsTurnEnding of an end already
        // sent is left alone.
        if (m_endsSoon)
            m_endsSoon = Screen.IsTurnEnding = false;
    }

    private void OnCardDragBegin(CardView card) => StayOnTurn();

    private void OnPlayCardSuccess()
    {
        // Both PlayCardSuccessEvent and OnEvents lead here, so the second of them for the same
        // card may find nothing pending.
        if (m_pendingPlayCard != null)
            m_pendingPlayCard.IsBeingPlayed = false;
        m_pendingPlayCard = null;
        // An answer that comes after the player has ended his turn leaves the hand locked.
        SetPlayerHandEnabled(m_isListening);
    }

    /// <summary>
    /// Takes the event that a card is being played as the server's consent. With card 42 pending,
    /// an event for card 17 is passed over; with a seed pending, either would do.
    /// </summary>
    private void OnEvents(IReadOnlyList<GameEvent> events)
    {
        // Seeds get a number only when they are planted.
        if (m_pendingPlayCard != null && events.OfType<CardToBePlayedEvent>().Any(e => e.Card == m_pendingPlayCard.CardInstanceId.Value || m_pendingPlayCard.Is(out CardView_SeedReserve? _)))
            OnPlayCardSuccess();
    }

    private void OnCommandError(Uuid? reason)
    {
        var error = reason.ToGuid();
        Log.Error($"CommandErrorEvent={AppErrors.GetMessage(error)}");
        StayOnTurn();
        // It was the end of the turn that the server has refused.
        if (m_pendingPlayCard == null && Screen.IsEndSent)
        {
            Resume();
            // Resume brings back the listeners and the button but not this, which
            // DeactivatePlayerActions had switched off.
            Screen.SetPlayCardEnable(true);
        }
        PutPendingCardIntoHand();
        SetPlayerHandEnabled(m_isListening);
        // An error without a text of its own is shown as an invalid move.
        Tell(AppErrors.GetI18nKey(error) is { } key ? GameSingleton.GetText(key) : GameSingleton.GetText(i18nTextKey.INVALID_CARD_MOVE));
    }

    /// <summary>
    /// No answer can come over a closed link, so whatever waits for one is undone: the early end,
    /// the open choice and the card sent. The listeners stay.
    /// </summary>
    private void OnConnectionClosed(IDisconnectionInfo info)
    {
        StayOnTurn();
        CancelSecondTarget();
        PutPendingCardIntoHand();
    }

    /// <summary>
    /// Does nothing without a pending card, so callers need not check. Clearing the field keeps a
    /// late answer from touching a card that is back in the hand.
    /// </summary>
    private void PutPendingCardIntoHand()
    {
        if (m_pendingPlayCard != null)
        {
            ZepMain.GetHandView(FightSide.Allied).CancelPendingPlayCard(m_pendingPlayCard);
            if (ZepMain.Playground!.Board.AllyGodView is var god && god != null)
                god.OnCardCancelled(m_pendingPlayCard);
        }
        m_pendingPlayCard = null;
    }
}
