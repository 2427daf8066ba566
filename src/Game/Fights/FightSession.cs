using com.corvane.zep.data;
using Corvane.Logging;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Fights.Executors;
using Corvane.ZEP.Fights.Flow;
using Corvane.ZEP.Fights.GameEvents;
using Corvane.ZEP.Fights.Histories;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Fights.Scripts;
using Corvane.ZEP.Games.Events;
using Corvane.ZEP.Games.GamesInitPublicProtocol;
using Corvane.ZEP.Games.GamesPlayingPublicProtocol;
using Corvane.ZEP.Games.GamesPublicProtocol;
using Corvane.ZEP.Values;
using Google.Protobuf;
using static Corvane.ZEP.Games.GamesPublicProtocol.ReconnectionStateInfoEvent.Types;

namespace Corvane.ZEP.Fights;

/// <summary>
/// All that belongs to one fight, from its first message to its end. What is known of it changes here, at once and wholly, with each
/// message; it alone says what is due on the screen. To take the whole state again, make a new session.
/// </summary>
public sealed class FightSession(FightInfo info) : FightScripts(info)
{
    // What the beginning has told, each of which may be lost on a bad server.
    private bool m_isDealt, m_hasChosen, m_hasRivalChosen;

    // Who comes back may be told the rival's hand with the state, and nothing more of it.
    private bool m_isRivalKnown;

    // All since the last one by which the server counts.
    private readonly List<GameEventsEvent> m_latest = [];

    // The kinds of cards that were played.
    private readonly Dictionary<int, uint> m_open = [];

    // Events have begun the turn, and the message with its points may still come.
    private bool m_lacksPoints;

    private FightPhase m_phase = info.IsReco ? FightPhase.Unknown : FightPhase.Beginning;

    public FightPhase Phase => EndFight != null ? FightPhase.Over : m_phase;

    /// <summary>The index of who is on turn, or whose creatures walk.</summary>
    public int OnTurn { get; private set; }

    /// <summary>The number of the turn, which both players have after each other.</summary>
    public int Turn { get; private set; }

    /// <summary>The opening hand, if the player may choose; null for who keeps his.</summary>
    public IReadOnlyList<ICardInstance>? Offer { get; private set; }

    /// <summary>The player has still to say which cards he keeps.</summary>
    public bool Chooses => Offer != null && !m_hasChosen;

    /// <summary>The fight goes on, and something of its beginning was never told: hands or relics.</summary>
    public bool IsIncomplete => Phase is FightPhase.Turn or FightPhase.Movement && !(m_isDealt && m_hasChosen && (m_hasRivalChosen || m_isRivalKnown) && Board.GetOvrins().Any());

    /// <summary>What happened lately, for the player to read.</summary>
    public History History { get; } = new();

    /// <summary>What the fight has brought so far.</summary>
    public EndResultWaiter Results { get; } = new();

    /// <summary>There once the server has ended the fight.</summary>
    public EndResultWaiter? EndFight => Results.HasEnded ? Results : null;

    /// <summary>What stood on the board when the player came back to the fight, and what acted there: batches that are still to be shown.</summary>
    public IReadOnlyList<IReadOnlyList<GameEvent>> Standing { get; private set; } = [];

    /// <summary>Something in the state of the whole fight couldn't be read. To ask for it again would bring the same.</summary>
    public bool HasGaps { get; private set; }

    /// <summary>How far the fight was followed, as the server counts; -1 before the first turn.</summary>
    public int LastRoot { get; private set; } = -1;

    /// <summary>Brings the model up to date. Messages that don't concern it change nothing.</summary>
    /// <returns>False when it has told nothing new, so that there is nothing to show.</returns>
    public bool Receive(IMessage message) => message switch
    {
        MulliganStartEvent m => Deal([.. m.CardInfos.Select(static c => MakeCardInstance(c.CardInstanceId, c.TradingCardId))]),
        ReconnectionStateInfoEvent m => Restore(m),
        // The state that is to come contains it, or nobody wants to know any more.
        _ when Phase is FightPhase.Unknown or FightPhase.Over => false,
        MulliganDoneEvent m => Apply(m),
        MulliganDoneByOpponentEvent m => Apply(m),
        OvrinPlacementEvent m => PlaceRelics(m),
        StartOfTurnEvent m => Begin(m),
        EndOfTurnEvent m => m_phase == FightPhase.Turn && OnTurn == m.PlayerIndex && Go(FightPhase.Movement, m.PlayerIndex),
        GameEventsEvent m => Apply(m),
        _ => false,
    };

    private bool Go(FightPhase phase, int onTurn)
    {
        bool isNew = (m_phase, OnTurn) != (phase, onTurn);
        (m_phase, OnTurn) = (phase, onTurn);
        return isNew;
    }

    /// <summary>Its events begin a turn, too. What comes behind them tells only the points, and is old once these have changed, or the turn is over.</summary>
    private bool Begin(StartOfTurnEvent message)
    {
        bool isOld = m_phase == FightPhase.Turn ? OnTurn != message.PlayerIndex || !m_lacksPoints : m_phase == FightPhase.Movement && OnTurn == message.PlayerIndex;
        if (Info.GetFighter(message.PlayerIndex) is not { } fighter || isOld)
            return false;
        m_lacksPoints = false;
        fighter.ActionPoints = message.RealActionPoints;
        if (fighter.Side.IsMine())
        {
            // Its event comes later, and nobody has three points of two.
            if (ZepMain.FightHud.Is(out IFightHud? hud))
                hud.SetAvailableActionPoint(fighter.Side, message.MaxActionPointsForTurn);
            fighter.UpdateActionPointsUI();
        }
        Turn = message.Turn;
        return Go(FightPhase.Turn, message.PlayerIndex);
    }

    private bool Apply(GameEventsEvent message)
    {
        // Said again after a lost link. By its root alone it can't be told: several may have the same.
        if (m_latest.Contains(message))
            return false;
        m_latest.Add(message);
        int root = LastRoot;
        var events = Apply(message.Events);
        if (LastRoot != root)
            m_latest.RemoveRange(0, m_latest.Count - 1);
        foreach (var e in events)
        {
            if (e is ActionPointsGainedEvent or ActionPointsLostEvent or ActionPointsUsedEvent && ((WithConcernedFighter)e).ConcernedFighter == OnTurn)
                m_lacksPoints = false;
            if (e is TurnEndedEvent end)
                Go(FightPhase.Movement, end.ConcernedFighter);
            if (e is not TurnStartedEvent start || !Go(FightPhase.Turn, start.ConcernedFighter))
                continue;
            m_lacksPoints = true;
            Turn += start.ConcernedFighter == Math.Min(Info.Allied.Index, Info.Opponent.Index) ? 1 : 0;
            if (events.OfType<ActionPointsGainedForTurnEvent>().FirstOrDefault() is { } gain && Info.GetFighter(gain.ConcernedFighter) is { } fighter)
                fighter.ActionPoints = gain.Modif.ValueAfter;
        }
        Tell(events);
        return true;
    }

    private List<GameEvent> Apply(IReadOnlyCollection<GameEventData> records)
    {
        var events = records.ToGameEvents();
        IsOutOfStep |= events.Count < records.Count(static r => Enum.IsDefined(r.EventType));
        NameCards(events);
        GameEventLogicExecutor.ExecuteImmediate(events);
        LastRoot = events.OfType<WithRootId>().LastOrDefault()?.RootId ?? LastRoot;
        foreach (var moved in events.OfType<CardMovedEvent>()
            .Where(m => Info.RelativeToMe(m.CardLocationTo, m.ConcernedFighter) == CardLocation.OwnHand))
            Info.Allied.Deck.AddCard(MakeCardInstance(moved.Card, moved.TradingCard));
        return events;
    }

    /// <summary>A server may leave out what a hidden trap is, and which card comes back from where it lay open.</summary>
    private void NameCards(List<GameEvent> events)
    {
        foreach (var e in events)
        {
            if (e is CardToBePlayedEvent { TradingCardId: 0 } hidden && hidden.ConcernedFighter == Info.Opponent.Index)
                hidden.TradingCardId = DisplayedCards.OpponentTrapTradingCardId;
            else if (e is NewAOEEvent { TradingCardId: 0 } trap && trap.OwnerFighter == Info.Opponent.Index)
                trap.TradingCardId = DisplayedCards.OpponentTrapTradingCardId;
            else if (e is CardMovedEvent { TradingCard: 0 } moved
                && Info.RelativeToMe(moved.CardLocationFrom, moved.ConcernedFighter) is CardLocation.Playground or CardLocation.OwnGraveyard or CardLocation.OpponentGraveyard)
                moved.TradingCard = m_open.GetValueOrDefault(moved.Card);
            if (e is CardToBePlayedEvent played)
                m_open[played.Card] = played.TradingCardId;
            else if (e is NewSummonEvent summon)
                m_open.TryAdd(summon.CardInstanceId, summon.TradingCardId); // of another kind, if it was transformed
            else if (e is AOEActivatedEvent { TradingCardId: not 0 } sprung && Board.Get<AoeSynchronizedState>(sprung.ConcernedFightObject) is { } area)
                m_open[area.CardInstanceId] = sprung.TradingCardId;
        }
    }

    /// <summary>The opening hand. Who comes back while the others choose may get his before the state, and chooses when that is there.</summary>
    private bool Deal(IReadOnlyList<ICardInstance> cards)
    {
        if (m_phase > FightPhase.Hands || Offer != null || m_hasChosen)
            return false;
        Offer = cards;
        return m_phase != FightPhase.Unknown && Deal();
    }

    private bool Deal()
    {
        m_isDealt = true;
        m_phase = FightPhase.Hands;
        SetHand(Info.Allied, Offer!);
        return true;
    }

    /// <summary>The player's hand after his choice: what he swapped and what comes on top, or all of it for who has come back meanwhile.</summary>
    private bool Apply(MulliganDoneEvent done)
    {
        if (m_hasChosen)
            return false;
        m_hasChosen = true;
        var hand = done.HasWholeHand() ? [] : Info.Allied.HandCardInstanceIds.Except(done.CardRemovedIds).Select(id => Info.Allied.GetCardFromDeck(id)!);
        SetHand(Info.Allied, [.. hand, .. done.CardAdded.Union(done.AdditionalCards).Select(static c => MakeCardInstance(c.CardInstanceId, c.TradingCardId))]);
        return true;
    }

    /// <summary>Told late, it adds to what he has drawn since.</summary>
    private bool Apply(MulliganDoneByOpponentEvent done)
    {
        if (m_hasRivalChosen)
            return false;
        m_hasRivalChosen = true;
        var drawn = m_phase > FightPhase.Relics ? Info.Opponent.HandCardInstanceIds.ToArray() : [];
        SetHand(Info.Opponent, [.. done.FinalCardsIds.Union(drawn).Select(static id => new UnknownCardInstance(id))]);
        return true;
    }

    /// <summary>What he didn't hold yet comes from his pile, and what he holds no more goes back there.</summary>
    private void SetHand(Fighter fighter, IReadOnlyList<ICardInstance> cards)
    {
        int before = fighter.HandCardCount;
        foreach (int gone in fighter.HandCardInstanceIds.Except(cards.Select(static c => c.Id.Value)).ToArray())
            fighter.RemoveCardInstanceIdFromHand(gone);
        foreach (var card in cards.Where(c => !fighter.HandCardInstanceIds.Contains(c.Id.Value)).ToArray())
        {
            fighter.AddCardInstanceIdToHand(card.Id.Value);
            // Of the rival's cards some may be known that were only numbers when he drew them.
            if (fighter == Info.Allied)
                fighter.Deck.AddCard(card);
        }
        fighter.HandCardCount = fighter.HandCardInstanceIds.Count;
        fighter.DeckCardCount -= fighter.HandCardCount - before;
    }

    /// <summary>Puts a relic into each row on both sides.</summary>
    private bool PlaceRelics(OvrinPlacementEvent placement)
    {
        if (Board.GetOvrins().Any())
            return false;
        if (m_phase < FightPhase.Relics)
            m_phase = FightPhase.Relics;
        int rows = Info.FightConfig.Rows;
        if (placement.MyOvrinsIds.Count != rows || placement.OpponentOvrinsIds.Count != rows)
        {
            Log.Error($"There are {placement.MyOvrinsIds.Count} and {placement.OpponentOvrinsIds.Count} relics for {rows} rows.");
            IsOutOfStep = true;
            return true;
        }
        Info.IsAlliedHidden = Info.IsSpectator && placement.MyOvrins.Count == 0;
        for (int row = 0; row < rows; row++)
        {
            Add(placement.MyOvrinsIds[row], FightSide.Allied, row);
            Add(placement.OpponentOvrinsIds[row], FightSide.Opponent, row);
        }
        foreach (var position in placement.MyOvrins.Where(p => p.RowIndex >= 0 && p.RowIndex < rows))
        {
            var relic = Board.Get<OvrinSynchronizedState>(placement.MyOvrinsIds[position.RowIndex])!;
            relic.TradingCardId = position.OvrinTradingCard;
            relic.Type = (ZepMain.FindCardData(position.OvrinTradingCard) as OvrinCardData)?.OvrinType ?? default;
        }
        return true;

        void Add(int id, FightSide side, int row)
            => Board.AddOvrin(new(0, id, side.IsMine(), new Coords(BoardHelper.GetColumn(side, 0), row), Info.FightConfig.OvrinBaseLife));
    }

    /// <summary>A fight that runs already: points, piles, hands, graveyards and the numbers on cards, then what stands on the board.</summary>
    /// <returns>False for one that was told already.</returns>
    private bool Restore(ReconnectionStateInfoEvent state)
    {
        if (m_phase > FightPhase.Beginning)
            return false;
        m_phase = state.State switch
        {
            PhaseState.StartingState => FightPhase.Beginning,
            PhaseState.MulliganState => FightPhase.Hands,
            PhaseState.FightStartBarrier => FightPhase.Relics,
            PhaseState.PlayerTurnState => FightPhase.Turn,
            PhaseState.SummoningsMovementState => FightPhase.Movement,
            _ => throw new ArgumentOutOfRangeException(nameof(state), state.State, null),
        };
        if (m_phase == FightPhase.Beginning)
            return Offer == null || Deal();
        OnTurn = state.PlayerTurnIndex ?? 0;
        m_isDealt = true;
        m_hasChosen = m_hasRivalChosen = m_phase > FightPhase.Hands;
        m_isRivalKnown = state.OpponentHand.Count > 0;
        SetHand(Info.Allied, [.. state.OwnHand.Select(static c => MakeCardInstance(c.Id, c.TradingCardId))]);
        SetHand(Info.Opponent, [.. state.OpponentHand.Select(static id => new UnknownCardInstance(id))]);
        foreach (var fighter in new[] { Info.Allied, Info.Opponent })
        {
            fighter.ActionPoints = state.ActionPoints.ElementAtOrDefault(fighter.Index)?.Current ?? 0;
            fighter.DeckCardCount = state.Piles.ElementAtOrDefault(fighter.Index);
            if (ZepMain.FightHud.Is(out IFightHud? hud))
                hud.SetAvailableActionPoint(fighter.Side, state.ActionPoints.ElementAtOrDefault(fighter.Index)?.MaxAp ?? 0);
        }
        RestoreGraveyard(Info.Allied, state.OwnGraveyard);
        RestoreGraveyard(Info.Opponent, state.OpponentGraveyard);
        foreach (var counter in state.CardCounter)
            CardValues.SetCounter(counter.Id, new(counter.CurrentValue, counter.InitialValue, counter.MaxValue));
        foreach (var card in state.DynamicCardValues)
            CardValues.AddModification(card.Id, new(card.Cost, card.Life, card.Attack, card.MovementPoint));
        if (m_phase > FightPhase.Hands)
        {
            if (state.OvrinPlacementEvent is { } relics)
                PlaceRelics(relics);
            Standing = [Apply(state.CurrentSummonAndAoe), Apply(state.CurrentEffect)];
        }
        HasGaps = IsOutOfStep || IsIncomplete;
        return true;
    }

    /// <summary>The server names the latest card first.</summary>
    private void RestoreGraveyard(Fighter fighter, IEnumerable<Card> cards)
    {
        foreach (var card in cards.Reverse())
        {
            m_open[card.Id] = card.TradingCardId;
            fighter.AddCardInstanceIdToGraveyard(card.Id);
            fighter.AddCardToGraveyard(MakeCardInstance(card.Id, card.TradingCardId));
        }
    }
}
