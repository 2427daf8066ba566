using com.corvane.zep.data;
using Corvane.Logging;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Games.GamesInitPublicProtocol;
using Corvane.ZEP.Games.GamesPublicProtocol;
using Corvane.ZEP.Values;

namespace Corvane.ZEP.Fights.Model;

/// <summary>Brings the model of a fight to where its messages, beside the batches of events, say it is. What is shown of it is the
/// screens' business.</summary>
public static class FightModel
{
    /// <summary>Makes everything that a new fight needs to be followed.</summary>
    public static void Create(FightInfo info)
    {
        ZepMain.FightInfo = info;
        ZepMain.MatchSummary = new() { UsedGod = info.Allied.God };
        ZepMain.DynamicCardValuesDictionary = new();
        ZepMain.FightHistory = new();
        var board = new BoardSynchronizedState();
        foreach (int row in info.FightConfig.BlockedRows)
            board.AddBlockedRow(row);
    }

    /// <summary>A card as the server names it. One that it hides, or that the client doesn't know, is a card all the same.</summary>
    public static ICardInstance MakeCardInstance(int id, uint tradingCard)
    {
        var card = tradingCard != 0 ? ZepMain.FindTradingCard(tradingCard) : null;
        if (card != null)
            return new CardInstance(id, card);
        if (tradingCard != 0)
            Log.Error($"The card #{id} is of an unknown kind: {tradingCard}.");
        return new UnknownCardInstance(id);
    }

    /// <summary>The opening hand, taken from the pile.</summary>
    public static void Deal(IEnumerable<CardInfo> cards)
    {
        foreach (var card in cards)
        {
            AddToHand(card);
            ZepMain.FightInfo!.Allied.DeckCardCount--;
        }
    }

    /// <summary>The player's hand after his choice. As many cards went back as came, but for those on top.</summary>
    public static void Apply(MulliganDoneEvent done)
    {
        var fighter = ZepMain.FightInfo!.Allied;
        foreach (var card in done.CardAdded)
            AddToHand(card);
        foreach (int id in done.CardRemovedIds)
            fighter.RemoveCardInstanceIdFromHand(id);
        foreach (var card in done.AdditionalCards)
            AddToHand(card);
        fighter.DeckCardCount -= done.AdditionalCards.Count;
    }

    public static void Apply(MulliganDoneByOpponentEvent done)
    {
        var fighter = ZepMain.FightInfo!.Opponent;
        fighter.DeckCardCount -= done.FinalCardsIds.Count;
        fighter.HandCardCount += done.FinalCardsIds.Count;
    }

    /// <summary>Puts a relic into each row on both sides. False when there isn't one for every row.</summary>
    public static bool PlaceRelics(OvrinPlacementEvent placement)
    {
        var fight = ZepMain.FightInfo!;
        int rows = fight.FightConfig.Rows;
        if (placement.MyOvrinsIds.Count != rows || placement.OpponentOvrinsIds.Count != rows)
        {
            Log.Error($"There are {placement.MyOvrinsIds.Count} and {placement.OpponentOvrinsIds.Count} relics for {rows} rows.");
            return false;
        }
        for (int row = 0; row < rows; row++)
        {
            Add(placement.MyOvrinsIds[row], FightSide.Allied, row);
            Add(placement.OpponentOvrinsIds[row], FightSide.Opponent, row);
        }
        foreach (var position in placement.MyOvrins.Where(p => p.RowIndex >= 0 && p.RowIndex < rows))
        {
            var relic = ZepMain.BoardSynchronizedState!.Get<OvrinSynchronizedState>(placement.MyOvrinsIds[position.RowIndex])!;
            relic.TradingCardId = position.OvrinTradingCard;
            relic.Type = (ZepMain.FindCardData(position.OvrinTradingCard) as OvrinCardData)?.OvrinType ?? default;
        }
        return true;

        void Add(int id, FightSide side, int row)
            => ZepMain.BoardSynchronizedState!.AddOvrin(new(0, id, side.IsMine(), new Coords(BoardHelper.GetColumn(side, 0), row),
                fight.FightConfig.OvrinBaseLife));
    }

    /// <summary>
    /// Points, piles, hands, graveyards and the numbers on cards of a running fight. Relics and what stands on the board come after
    /// it, as relic placement and as events.
    /// </summary>
    public static void Restore(ReconnectionStateInfoEvent state)
    {
        var fight = ZepMain.FightInfo!;
        foreach (var fighter in new[] { fight.Allied, fight.Opponent })
        {
            fighter.ClearCards();
            fighter.ActionPoints = state.ActionPoints.ElementAtOrDefault(fighter.Index)?.Current ?? 0;
            fighter.ActionPointReserve = 0;
            fighter.DeckCardCount = state.Piles.ElementAtOrDefault(fighter.Index);
        }
        foreach (var card in state.OwnHand)
        {
            fight.Allied.AddCardInstanceIdToHand(card.Id);
            if (fight.Allied.GetCardFromDeck(card.Id) == null)
                fight.Allied.Deck.AddCard(MakeCardInstance(card.Id, card.TradingCardId));
        }
        fight.Opponent.HandCardCount = state.OpponentHand.Count;
        RestoreGraveyard(fight.Allied, state.OwnGraveyard);
        RestoreGraveyard(fight.Opponent, state.OpponentGraveyard);

        var values = ZepMain.DynamicCardValuesDictionary!;
        values.Clear();
        foreach (var counter in state.CardCounter)
            values.SetCounter(counter.Id, new(counter.CurrentValue, counter.InitialValue, counter.MaxValue));
        foreach (var card in state.DynamicCardValues)
            values.AddModification(card.Id, new(card.Cost, card.Life, card.Attack, card.MovementPoint));
    }

    private static void AddToHand(CardInfo card)
    {
        var fighter = ZepMain.FightInfo!.Allied;
        fighter.AddCardInstanceIdToHand(card.CardInstanceId);
        fighter.Deck.AddCard(MakeCardInstance(card.CardInstanceId, card.TradingCardId));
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
