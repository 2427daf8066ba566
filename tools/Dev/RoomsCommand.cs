/*
 * Plays computer fights in each room of the dungeons, or only in that of --room, and prints the
 * wins of each kind of player in percent and the average turns. Run checks the options and reads
 * the cards; RoomTrial.Play then sets a player against the room's boss for each seed from 1 to the
 * number of fights.
 */
using Corvane.ZEP.Checks;
using Corvane.ZEP.LocalServer.Fights;
using Corvane.ZEP.LocalServer.Services;

namespace Corvane.ZEP.Dev;

/// <summary>Counts how often computer players of three kinds win in the rooms of the dungeons.</summary>
internal sealed class RoomsCommand : ICommand
{
    public string Name => "rooms";
    public string Summary => "counts who wins in the rooms of the dungeons: rooms [FIGHTS each, 200 unless told] [--room 3] [--defeats 2, in a row before] [--slips 30, of the boss, instead of his own]";

    public int Run(string[] arguments)
    {
        int fights = arguments.Count(200);
        int? wanted = arguments.Number("--room"), slips = arguments.Number("--slips");
        if (wanted != null && !DungeonRoom.All.Keys.Any(r => r.Value == wanted))
            throw new UsageException($"There is no room {wanted}; there is {string.Join(", ", DungeonRoom.All.Keys)}.");
        var problems = new List<string>();
        // Problems in the cards are printed but don't stop the count.
        var set = CardSet.Read("content", problems);
        problems.ForEach(Console.WriteLine);
        var cards = new FightCards(set.Records, set.Rules);
        Console.WriteLine($"room   {string.Join("  ", RoomTrial.Players.Select(p => $"{p.Name,8}"))}   turns");
        foreach (var (id, room) in DungeonRoom.All.Where(r => wanted == null || r.Key.Value == wanted))
        {
            // The slips in the room are the boss's, p.Slips the player's. The room is copied by
            // with, so the one in DungeonRoom.All keeps its own.
            var results = RoomTrial.Players.Select(p => RoomTrial.Play(cards, room with { Slips = slips ?? room.Slips }, p.Slips, fights, arguments.Number("--defeats") ?? 0)).ToList();
            // 150 wins in 200 fights give 75 %. Each kind fights equally often, so the mean of
            // their means is that of all fights.
            Console.WriteLine($"{id,4}   {string.Join("  ", results.Select(r => $"{r.Wins * 100.0 / fights,6:0} %"))}   {results.Average(r => r.Turns),5:0.0}");
        }
        return 0;
    }
}
