using Corvane.ZEP.Checks;
using Corvane.ZEP.LocalServer.Fights;
using Corvane.ZEP.LocalServer.Services;

namespace Corvane.ZEP.Dev;

/// <summary>Counts how often computer players of three kinds win in the rooms of the dungeons.</summary>
internal sealed class RoomsCommand : ICommand
{
    /// <summary>A beginner takes any sensible play, a good player always the best.</summary>
    private static readonly (string Name, int Slips)[] s_players = [("beginner", 100), ("casual", 60), ("good", 0)];

    public string Name => "rooms";
    public string Summary => "counts who wins in the rooms of the dungeons: rooms [FIGHTS each, 200 unless told] [--room 3] [--defeats 2, in a row before]";

    public int Run(string[] arguments)
    {
        int Option(string name) => Array.IndexOf(arguments, name) is >= 0 and var at && at + 1 < arguments.Length && int.TryParse(arguments[at + 1], out int value) ? value : 0;

        int fights = arguments.Length > 0 && int.TryParse(arguments[0], out int told) ? told : 200, wanted = Option("--room"), defeats = Option("--defeats");
        var problems = new List<string>();
        var set = CardSet.Read("content", problems);
        problems.ForEach(Console.WriteLine);
        var cards = new FightCards(set.Records, set.Rules);
        Console.WriteLine($"room   {string.Join("  ", s_players.Select(p => $"{p.Name,8}"))}   turns");
        foreach (var room in DungeonRoom.All.Keys.Where(r => wanted == 0 || r.Value == wanted))
        {
            var results = s_players.Select(p => RoomTrial.Play(cards, room, p.Slips, fights, defeats)).ToList();
            Console.WriteLine($"{room,4}   {string.Join("  ", results.Select(r => $"{r.Wins * 100.0 / fights,6:0} %"))}   {results.Average(r => r.Turns),5:0.0}");
        }
        return 0;
    }
}
