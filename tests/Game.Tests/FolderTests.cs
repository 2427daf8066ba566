namespace Game.Tests;

/// <summary>The client's shape: floors above one another, and on one of them the features side by side. A fight has floors of its own.</summary>
public sealed class FolderTests
{
    private const string LIST = "tests/Game.Tests/arrows.txt", STARTUP = "Startup", FIGHTS = "Fights";

    /// <summary>In larger circles nothing can be read or changed by itself. This one is the board, with all that stands on it and around it.</summary>
    private const int LARGEST_CIRCLE = 47;

    /// <summary>Each uses only those before it. Between the last and the start-up stand the features.</summary>
    private static readonly string[] s_floors = ["Core", "Sounds", "Screens", "Network", "CardViews", "Profiles", "Bars"];

    /// <summary>The same within a fight: what is known, what stands on the screen, how it is shown. Above them is who leads it.</summary>
    private static readonly string[][] s_fightFloors =
        [["Model", "GameEvents", "Histories"], ["Boards", "Figures", "Effects", "Flights", "Hud"], ["Scripts", "Executors"]];

    private static readonly Lazy<Dictionary<(string From, string To), string>> s_arrows = new(Arrows.Find);

    private static int FloorOf(string folder) => Array.IndexOf(s_floors, folder) is var floor and >= 0 ? floor : folder == STARTUP ? s_floors.Length + 1 : s_floors.Length;

    private static string FolderOf(string file) => file.Split('/')[0];

    private static string FightFolderOf(string file) => file.Split('/') is [_, var folder, _, ..] ? folder : "";

    private static int FightFloorOf(string file) => Array.FindIndex(s_fightFloors, f => f.Contains(FightFolderOf(file))) is var floor and >= 0 ? floor : s_fightFloors.Length;

    private static IEnumerable<(string From, string To)> WithinFights => s_arrows.Value.Keys.Where(static a => FolderOf(a.From) == FIGHTS && FolderOf(a.To) == FIGHTS);

    private static string Describe((string From, string To) arrow) => $"{arrow.From} uses {s_arrows.Value[arrow]} of {arrow.To}";

    [Fact]
    public void Nothing_uses_what_is_above_it()
        => ExpectNone(s_arrows.Value.Keys.Where(static a => FloorOf(FolderOf(a.From)) < FloorOf(FolderOf(a.To))).Select(Describe));

    [Fact]
    public void Nothing_in_a_fight_uses_what_is_above_it() => ExpectNone(WithinFights.Where(static a => FightFloorOf(a.From) < FightFloorOf(a.To)).Select(Describe));

    /// <summary>So it can be followed without a screen.</summary>
    [Fact]
    public void What_is_known_of_a_fight_needs_only_its_events()
        => ExpectNone(WithinFights.Where(static a => FightFolderOf(a.From) == "Model" && FightFolderOf(a.To) is not ("Model" or "GameEvents")).Select(Describe));

    /// <summary>With ZEP_ARROWS the list is written anew: for an arrow that has a good reason.</summary>
    [Fact]
    public void Features_use_only_those_that_they_are_known_to_use()
    {
        var arrows = s_arrows.Value.Keys
            .Where(static a => FolderOf(a.From) != FolderOf(a.To) && FloorOf(FolderOf(a.From)) == s_floors.Length && FloorOf(FolderOf(a.To)) == s_floors.Length)
            .GroupBy(static a => $"{FolderOf(a.From)} {FolderOf(a.To)}").OrderBy(static g => g.Key, StringComparer.Ordinal).ToList();
        string list = Repository.Path(LIST);
        if (Environment.GetEnvironmentVariable("ZEP_ARROWS") != null)
            File.WriteAllLines(list, arrows.Select(static g => g.Key));
        var known = File.ReadAllLines(list).ToHashSet();
        ExpectNone(arrows.Where(g => !known.Contains(g.Key)).SelectMany(static g => g).Select(Describe)
            .Concat(known.Except(arrows.Select(static g => g.Key)).Select(static gone => $"{gone}: that arrow is gone, so it leaves the list, too")));
    }

    [Fact]
    public void There_is_no_large_circle()
    {
        var large = FindCircles().Where(static c => c.Count > LARGEST_CIRCLE);
        ExpectNone(large.Select(static c => $"{c.Count} files need each other: {string.Join(", ", c.Order())}"));
    }

    private static void ExpectNone(IEnumerable<string> problems)
    {
        string all = string.Join("\n", problems.Order());
        Assert.True(all.Length == 0, all);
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
}
