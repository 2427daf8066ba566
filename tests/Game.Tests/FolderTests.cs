using System.Text.RegularExpressions;

namespace Game.Tests;

/// <summary>The client's shape: floors above one another, as docs/client.md lists them. A fight has floors of its own.</summary>
public sealed partial class FolderTests
{
    private const string PAGE = "docs/client.md", FIGHTS = "Fights";

    private const string ADVICE
        = $"A folder uses only those that {PAGE} lists below it (\"Floors\"): move the class, or let the lower folder offer an event or a list that the upper one adds to.";

    private const string FIGHT_ADVICE
        = $"Within {FIGHTS} each row of the table in {PAGE} uses only itself and those before it, and Model only GameEvents: move the class, or let the lower one offer an event.";

    /// <summary>In larger circles nothing can be read or changed by itself. This one is the board, with all that stands on it and around it.</summary>
    private const int LARGEST_CIRCLE = 47;

    /// <summary>From above: each uses only those after it.</summary>
    private static readonly string[] s_floors =
        [.. Floor().Matches(Floors().Match(File.ReadAllText(Repository.Path(PAGE))).Value).Select(static m => m.Groups[1].Value)];

    /// <summary>The same within a fight: what is known, what stands on the screen, how it is shown. Above them is who leads it.</summary>
    private static readonly string[][] s_fightFloors =
        [["Model", "GameEvents", "Histories"], ["Boards", "Figures", "Effects", "Flights", "Hud"], ["Scripts", "Executors"]];

    private static readonly Lazy<Dictionary<(string From, string To), string>> s_arrows = new(Arrows.Find);

    private static string FolderOf(string file) => file.Split('/')[0];

    private static string FightFolderOf(string file) => file.Split('/') is [_, var folder, _, ..] ? folder : "";

    private static int FightFloorOf(string file) => Array.FindIndex(s_fightFloors, f => f.Contains(FightFolderOf(file))) is var floor and >= 0 ? floor : s_fightFloors.Length;

    private static IEnumerable<(string From, string To)> WithinFights => s_arrows.Value.Keys.Where(static a => FolderOf(a.From) == FIGHTS && FolderOf(a.To) == FIGHTS);

    private static string Describe((string From, string To) arrow) => $"{arrow.From} uses {s_arrows.Value[arrow]} of {arrow.To}";

    [Fact]
    public void Every_folder_has_a_floor()
    {
        var folders = Directory.GetDirectories(Repository.Path("src/Game")).Select(static d => Path.GetFileName(d)).Where(static d => d is not ("bin" or "obj")).ToList();
        ExpectNone(folders.Except(s_floors).Select(static f => $"{f} needs a line under \"Floors\" in {PAGE}: above all that it uses, below all that use it.")
            .Concat(s_floors.Except(folders).Select(static f => $"{f} is gone, so it leaves the floors of {PAGE}, too.")));
    }

    [Fact]
    public void Nothing_uses_what_is_above_it() => ExpectNone(s_arrows.Value.Keys
        .Where(static a => Array.IndexOf(s_floors, FolderOf(a.From)) > Array.IndexOf(s_floors, FolderOf(a.To))).Select(Describe), ADVICE);

    [Fact]
    public void Nothing_in_a_fight_uses_what_is_above_it() => ExpectNone(WithinFights.Where(static a => FightFloorOf(a.From) < FightFloorOf(a.To)).Select(Describe), FIGHT_ADVICE);

    /// <summary>So it can be followed without a screen.</summary>
    [Fact]
    public void What_is_known_of_a_fight_needs_only_its_events()
        => ExpectNone(WithinFights.Where(static a => FightFolderOf(a.From) == "Model" && FightFolderOf(a.To) is not ("Model" or "GameEvents")).Select(Describe), FIGHT_ADVICE);

    [Fact]
    public void There_is_no_large_circle()
    {
        var large = FindCircles().Where(static c => c.Count > LARGEST_CIRCLE);
        ExpectNone(large.Select(static c => $"{c.Count} files need each other: {string.Join(", ", c.Order())}"),
            "Take back the use that closes the circle, or let the lower class offer an event.");
    }

    private static void ExpectNone(IEnumerable<string> problems, string advice = "")
    {
        string all = string.Join("\n", problems.Order());
        Assert.True(all.Length == 0, $"{all}\n{advice}".TrimEnd());
    }

    /// <summary>The files that can all be reached from each other.</summary>
    private static List<List<string>> FindCircles()
    {
        var arrows = s_arrows.Value.Keys;
        var uses = arrows.ToLookup(static a => a.From, static a => a.To);
        var usedBy = arrows.ToLookup(static a => a.To, static a => a.From);
        var order = new List<string>();
        var seen = new HashSet<string>();
        foreach (string file in uses.Select(static u => u.Key))
            Walk(file, uses, seen, order);
        seen.Clear();
        var circles = new List<List<string>>();
        foreach (string file in Enumerable.Reverse(order))
        {
            var circle = new List<string>();
            Walk(file, usedBy, seen, circle);
            circles.Add(circle);
        }
        return circles;
    }

    /// <summary>Adds what can be reached and wasn't seen before, the farthest first.</summary>
    private static void Walk(string file, ILookup<string, string> arrows, HashSet<string> seen, List<string> into)
    {
        if (!seen.Add(file))
            return;
        foreach (string next in arrows[file])
            Walk(next, arrows, seen, into);
        into.Add(file);
    }

    [GeneratedRegex(@"(?<=^## Floors\n.*?^```\n).*?(?=^```)", RegexOptions.Multiline | RegexOptions.Singleline)]
    private static partial Regex Floors();

    [GeneratedRegex(@"^(\w+)", RegexOptions.Multiline)]
    private static partial Regex Floor();
}
