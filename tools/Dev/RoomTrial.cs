using Corvane.ZEP.Games.Common;
using Corvane.ZEP.LocalServer.Fights;
using Corvane.ZEP.LocalServer.Services;

namespace Corvane.ZEP.Dev;

/// <summary>Computer players go into the rooms of the dungeons.</summary>
internal static class RoomTrial
{
    private static readonly FightOptions s_options = new() { ThinkingTime = TimeSpan.Zero };

    /// <summary>Players with the decks that come with the gods, by turns. Gives how often they won, and the turns of a fight.</summary>
    internal static (int Wins, double Turns) Play(FightCards cards, DungeonRoom room, int slips, int fights, int defeats = 0)
    {
        var results = Enumerable.Range(1, fights).AsParallel().Select(seed =>
        {
            var deck = cards.PresetDecks[seed % cards.PresetDecks.Count];
            var player = new FightEntrant(null, new(), deck.God, "", deck.TradingCardIds) { Skill = new(slips, 0, TimeSpan.Zero), HouseRule = room.GuestRule };
            var fight = new FightRoom(s_options, GameType.DungeonRoom, cards, new((ulong)seed), [player, room.MakeBoss(cards.Records, defeats)!], static () => TimeSpan.Zero, static (_, _) => { });
            fight.Start();
            fight.Update();
            return (HasWon: fight.Fight.End!.Winner is { } winner && fight.Seats[winner.Number].Entrant == player, Turns: fight.Fight.Players.Max(p => p.Turn));
        }).ToList();
        return (results.Count(r => r.HasWon), results.Average(r => r.Turns));
    }
}
