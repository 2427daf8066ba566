using com.corvane.zep.data;
using Corvane.ZEP.Games.Events;
using Corvane.ZEP.Games.GamesPlayingPublicProtocol;
using Corvane.ZEP.LocalServer.Fights.Refereeing;
using EventType = Corvane.ZEP.Games.Events.GameEventData.Types.EventType;

namespace Corvane.ZEP.LocalServer.Fights;

/// <summary>Takes out of a batch what its receiver may not know.</summary>
internal static class EventMask
{
    /// <param name="batch">What has happened.</param>
    /// <param name="knows">Whether the receiver may see the cards and relics of the player of this number.</param>
    /// <param name="findRelic">By its number.</param>
    /// <param name="cards">Tell which cards lie hidden.</param>
    public static GameEventsEvent For(IReadOnlyList<GameEventData> batch, Func<int, bool> knows, Func<int, Relic?> findRelic, FightCards cards)
    {
        var message = new GameEventsEvent();
        foreach (var e in batch)
            message.Events.Add(Mask(e, knows, findRelic, cards));
        return message;
    }

    private static GameEventData Mask(GameEventData e, Func<int, bool> knows, Func<int, Relic?> findRelic, FightCards cards)
    {
        if (e.EventType == EventType.CardMoved && !knows(e.Int1!.Value) && IsHidden((CardLocation)e.Int3!, (CardLocation)e.Int4!))
            return new(e) { Uint1 = 0 };
        if (e.EventType is EventType.BlockedOvrin or EventType.UnblockedOvrin && findRelic(e.Int1!.Value) is { IsRevealed: false } relic
            && !knows(relic.Owner.Number))
            return new(e) { Int4 = 0 };
        if (FindLayer(e) is { } layer && !knows(layer) && e.Uint1 is { } card && cards.Hide(card) is var shown && shown != card)
            return new(e) { Uint1 = shown };
        return e;
    }

    /// <summary>Whose card comes onto the board, where it does.</summary>
    private static int? FindLayer(GameEventData e) => e.EventType switch
    {
        EventType.CardToBePlayed or EventType.NewAOE => e.Int2,
        EventType.CardMoved when (CardLocation)e.Int4! == CardLocation.Playground => e.Int1,
        _ => null,
    };

    private static bool IsHidden(CardLocation from, CardLocation to)
        => (from, to) is (CardLocation.OwnPile, CardLocation.OwnHand) or (CardLocation.OwnHand, CardLocation.OwnPile);
}
