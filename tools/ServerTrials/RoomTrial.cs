using Corvane.ZEP.Games.Common;
using Corvane.ZEP.LocalServer.Fights;
using Corvane.ZEP.LocalServer.Services;

namespace ServerTrials;

/// <summary>Computer players go into the rooms of the dungeons.</summary>
internal static class RoomTrial
{
    /// <summary>
    /// How often in 100 they take another sensible play than the best. So they win about 14, 29 and 50 of 100 fights against the strongest rivals, and
    /// the rooms are made for the same three.
    /// </summary>
    internal static readonly (string Name, int Slips)[] Players = [("beginner", 100), ("casual", 60), ("good", 0)];

    private static readonly FightOptions s_options = new() { ThinkingTime = TimeSpan.Zero };

    /// <summary>Players with the decks that come with the gods, by turns. Gives how often they won, and the turns of a fight.</summary>
    internal static (int Wins, double Turns) Play(FightCards cards, DungeonRoom room, int slips, int fights, int defeats = 0)
    {
        var results = Enumerable.Range(1, fights).AsParallel().Select(seed =>
        {
            var deck = cards.PresetDecks[seed % cards.PresetDecks.Count];
            var player = new FightEntrant(null, new(), deck.God, "", deck.TradingCardIds) { Skill = new(slips, 0, TimeSpan.Zero), HouseRule = room.GuestRule };
            return Play(cards, GameType.DungeonRoom, seed, player, room.MakeBoss(cards.Records, defeats)!);
        }).ToList();
        return (results.Count(r => r.HasWon), results.Average(r => r.Turns));
    }

    /// <param name="watch">Called before the fight begins.</param>
    internal static (bool HasWon, int Turns) Play(FightCards cards, GameType type, int seed, FightEntrant player, FightEntrant rival, Action<FightRoom>? watch = null)
    {
        var room = new FightRoom(s_options, type, cards, new((ulong)seed), [player, rival], static () => TimeSpan.Zero, static (_, _) => { });
        watch?.Invoke(room);
        room.Start();
        room.Update();
        return (room.Fight.End!.Winner is { } winner && room.Seats[winner.Number].Entrant == player, room.Fight.Players.Max(p => p.Turn));
    }
}
