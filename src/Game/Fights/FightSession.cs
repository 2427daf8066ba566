using com.corvane.zep.data;
using Corvane.Logging;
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
/// message; what is shown of it follows when its turn has come. To take the whole state again, make a new session.
/// </summary>
public sealed class FightSession(FightInfo info) : FightScripts(info)
{
    /// <summary>What happened lately, for the player to read.</summary>
    public History History { get; } = new();

    /// <summary>There once the server has ended the fight.</summary>
    public EndResultWaiter? EndFight { get; set; }

    /// <summary>What stood on the board when the player came back to the fight, and what acted there: batches that are still to be shown.</summary>
    public IReadOnlyList<IReadOnlyList<GameEvent>> Standing { get; private set; } = [];

    /// <summary>Something in the state of the whole fight couldn't be read. To ask for it again would bring the same.</summary>
    public bool HasGaps { get; private set; }

    /// <summary>How far the fight was followed, as the server counts; -1 before the first turn.</summary>
    public int LastRoot { get; private set; } = -1;

    /// <summary>Brings the model up to date. Messages that don't concern it change nothing.</summary>
    public void Receive(IMessage message)
    {
        switch (message)
        {
            case MulliganStartEvent m:
                Deal(m.CardInfos);
                break;
            case MulliganDoneEvent m:
                Apply(m);
                break;
            case MulliganDoneByOpponentEvent m:
                Info.Opponent.DeckCardCount -= m.FinalCardsIds.Count;
                Info.Opponent.HandCardCount += m.FinalCardsIds.Count;
                break;
            case OvrinPlacementEvent m:
                PlaceRelics(m);
                break;
            case StartOfTurnEvent m when Info.GetFighter(m.PlayerIndex) is { } fighter:
                fighter.ActionPoints = m.RealActionPoints;
                if (!fighter.Side.IsMine())
                    break;
                // Its event comes later, and nobody has three points of two.
                if (ZepMain.FightHud.Is(out IFightHud? hud))
                    hud.SetAvailableActionPoint(fighter.Side, m.MaxActionPointsForTurn);
                fighter.UpdateActionPointsUI();
                break;
            case GameEventsEvent m:
                Tell(Apply(m.Events));
                break;
            case ReconnectionStateInfoEvent m:
                Restore(m);
                HasGaps = IsOutOfStep;
                break;
        }
    }

    private List<GameEvent> Apply(IReadOnlyCollection<GameEventData> records)
    {
        var events = records.ToGameEvents();
        IsOutOfStep |= events.Count < records.Count;
        GameEventLogicExecutor.ExecuteImmediate(events);
        LastRoot = events.OfType<WithRootId>().LastOrDefault()?.RootId ?? LastRoot;
        foreach (var moved in events.OfType<CardMovedEvent>()
            .Where(m => Info.RelativeToMe(m.CardLocationTo, m.ConcernedFighter) == CardLocation.OwnHand))
            Info.Allied.Deck.AddCard(MakeCardInstance(moved.Card, moved.TradingCard));
        return events;
    }

    /// <summary>The opening hand, taken from the pile.</summary>
    private void Deal(IReadOnlyCollection<CardInfo> cards)
    {
        foreach (var card in cards)
            AddToHand(card);
        Info.Allied.DeckCardCount -= cards.Count;
    }

    /// <summary>The player's hand after his choice: what he swapped and what comes on top, or all of it for who has come back meanwhile.</summary>
    private void Apply(MulliganDoneEvent done)
    {
        foreach (var card in done.CardAdded)
            AddToHand(card);
        foreach (int id in done.CardRemovedIds)
            Info.Allied.RemoveCardInstanceIdFromHand(id);
        foreach (var card in done.AdditionalCards)
            AddToHand(card);
        Info.Allied.DeckCardCount -= done.CardAdded.Count - done.CardRemovedIds.Count + done.AdditionalCards.Count;
    }

    /// <summary>Puts a relic into each row on both sides.</summary>
    private void PlaceRelics(OvrinPlacementEvent placement)
    {
        int rows = Info.FightConfig.Rows;
        if (placement.MyOvrinsIds.Count != rows || placement.OpponentOvrinsIds.Count != rows)
        {
            Log.Error($"There are {placement.MyOvrinsIds.Count} and {placement.OpponentOvrinsIds.Count} relics for {rows} rows.");
            IsOutOfStep = true;
            return;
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

        void Add(int id, FightSide side, int row)
            => Board.AddOvrin(new(0, id, side.IsMine(), new Coords(BoardHelper.GetColumn(side, 0), row), Info.FightConfig.OvrinBaseLife));
    }

    /// <summary>A fight that runs already: points, piles, hands, graveyards and the numbers on cards, then what stands on the board.</summary>
    private void Restore(ReconnectionStateInfoEvent state)
    {
        // Nothing has been dealt yet.
        if (state.State == PhaseState.StartingState)
            return;
        foreach (var fighter in new[] { Info.Allied, Info.Opponent })
        {
            fighter.ActionPoints = state.ActionPoints.ElementAtOrDefault(fighter.Index)?.Current ?? 0;
            fighter.DeckCardCount = state.Piles.ElementAtOrDefault(fighter.Index);
        }
        foreach (var card in state.OwnHand)
        {
            Info.Allied.AddCardInstanceIdToHand(card.Id);
            Info.Allied.Deck.AddCard(MakeCardInstance(card.Id, card.TradingCardId));
        }
        Info.Opponent.HandCardCount = state.OpponentHand.Count;
        RestoreGraveyard(Info.Allied, state.OwnGraveyard);
        RestoreGraveyard(Info.Opponent, state.OpponentGraveyard);
        foreach (var counter in state.CardCounter)
            CardValues.SetCounter(counter.Id, new(counter.CurrentValue, counter.InitialValue, counter.MaxValue));
        foreach (var card in state.DynamicCardValues)
            CardValues.AddModification(card.Id, new(card.Cost, card.Life, card.Attack, card.MovementPoint));
        if (state.State <= PhaseState.MulliganState)
            return;
        PlaceRelics(state.OvrinPlacementEvent);
        Standing = [Apply(state.CurrentSummonAndAoe), Apply(state.CurrentEffect)];
    }

    private void AddToHand(CardInfo card)
    {
        Info.Allied.AddCardInstanceIdToHand(card.CardInstanceId);
        Info.Allied.Deck.AddCard(MakeCardInstance(card.CardInstanceId, card.TradingCardId));
    }

    /// <summary>The server names the latest card first.</summary>
    private static void RestoreGraveyard(Fighter fighter, IEnumerable<Card> cards)
    {
        foreach (var card in cards.Reverse())
        {
            fighter.AddCardInstanceIdToGraveyard(card.Id);
            fighter.AddCardToGraveyard(MakeCardInstance(card.Id, card.TradingCardId));
        }
    }
}
