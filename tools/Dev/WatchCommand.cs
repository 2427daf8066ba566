/*
 * Plays fights through WatchedFight, either one in a window or a range of seeds without graphics.
 * Run checks the arguments, builds the content and sets a fresh user folder before any fight is
 * made, then hands over to Show or Many. Both print each fight with Report and give 1 when one had
 * problems; Many adds figures over all fights.
 */
using System.Diagnostics;
using System.Globalization;
using Corvane.Logging;
using Engine;

namespace Corvane.ZEP.Dev;

/// <summary>Shows fights between two computer players, and whether the board shows what the model holds.</summary>
internal sealed class WatchCommand : ICommand
{
    private static readonly TimeSpan s_frame = TimeSpan.FromSeconds(1 / 60.0);

    public string Name => "watch";
    public string Summary => "shows a fight between two computer players: watch [--seed 7] [--speed 10]; without drawing, many: watch --seeds 1-100";

    /// <summary>
    /// Gives 2 for a bad seed or speed, and 1 when the content can't be built or a fight has
    /// problems.
    /// </summary>
    public int Run(string[] arguments)
    {
        if (!int.TryParse(arguments.Option("--seed") ?? "7", CultureInfo.InvariantCulture, out int seed)
            || !float.TryParse(arguments.Option("--speed") ?? "1", CultureInfo.InvariantCulture, out float speed) || speed is < 0.1f or > 50)
        {
            Console.WriteLine(Summary);
            return 2;
        }
        LogOutput.Writer = TextWriter.Null;
        // With --built the content is taken as it is, and the build isn't started at all.
        if (!arguments.Contains("--built") && new ContentCommand().Run([]) != 0)
            return 1;
        UserFolder.Path = Directory.CreateTempSubdirectory("dev-").FullName;
        if (arguments.Option("--seeds") is { } seeds)
        {
            // "1-100" gives both ends, and "7" a single number that serves as first and last.
            // Anything that isn't a number throws, a minus sign in front included.
            int[] ends = [.. seeds.Split('-').Select(s => int.Parse(s, CultureInfo.InvariantCulture))];
            return Many(ends[0], ends[^1], speed);
        }
        return Show(seed, speed);
    }

    private static int Show(int seed, float speed)
    {
        // The last time shrinks with the speed: 1.5 s at speed 1, 0.15 s at speed 10.
        using var fight = new WatchedFight(seed, GraphicsMode.Window, speed, TimeSpan.FromSeconds(1.5) / speed);
        long last = Stopwatch.GetTimestamp();
        while (!Bench.Quitting)
        {
            var passed = Stopwatch.GetElapsedTime(last);
            // Waits for the rest of the frame, then measures again, because a sleep isn't exact.
            // After 10 ms it sleeps about 6.7 ms, and Frame gets the time that really passed.
            if (passed < s_frame)
            {
                Thread.Sleep(s_frame - passed);
                continue;
            }
            last = Stopwatch.GetTimestamp();
            fight.Frame(passed.TotalSeconds);
        }
        Report(seed, fight);
        return fight.Problems.Count == 0 ? 0 : 1;
    }

    private static int Many(int first, int last, float speed)
    {
        int failed = 0;
        var turns = new List<double>();
        var movements = new List<double>();
        var groups = new Dictionary<string, List<double>>();
        for (int seed = first; seed <= last; seed++)
        {
            using var fight = new WatchedFight(seed, GraphicsMode.None, speed, TimeSpan.FromMilliseconds(1));
            fight.Run();
            Report(seed, fight);
            failed += fight.Problems.Count > 0 ? 1 : 0;
            turns.AddRange(fight.Turns);
            movements.AddRange(fight.Movements);
            foreach (var (kind, times) in fight.Groups)
            {
                // The first fight with a kind lends its own list, to which later fights append. It
                // has to stay usable after that fight is disposed.
                if (!groups.TryAdd(kind, times))
                    groups[kind].AddRange(times);
            }
        }
        // The kinds that take the most time in total come first. The sum is spread over the turns
        // of all fights: 30 s in 60 turns are 0.50 s a turn.
        foreach (var (kind, times) in groups.OrderByDescending(g => g.Value.Sum()))
            Console.WriteLine(string.Create(CultureInfo.InvariantCulture, $"{kind,-30} {times.Count,5} groups, {times.Sum() / turns.Count,6:0.00} s a turn; {Figures(times)}"));
        Console.WriteLine($"{last - first + 1} fights, {failed} with problems. Turns: {Figures(turns)}. Movement phases: {Figures(movements)}.");
        return failed == 0 ? 0 : 1;
    }

    private static void Report(int seed, WatchedFight fight)
    {
        Console.WriteLine($"seed {seed}: {fight.Turns.Count} turns, {fight.Batches} batches, {fight.Problems.Count} problems");
        // The line above tells the full count, even when more than 20 problems cut this list
        // short.
        foreach (string problem in fight.Problems.Take(20))
            Console.WriteLine($"  {problem}");
    }

    /// <summary>
    /// Sorts the caller's list in place, so its order in time is lost afterwards.
    /// </summary>
    private static string Figures(List<double> seconds)
    {
        seconds.Sort();
        // Picks values by index without averaging: of 4 the median is the third smallest, and of
        // 20 the 95 % value is the longest. Both indexes stay below the count.
        return seconds.Count == 0 ? "none"
            : string.Create(CultureInfo.InvariantCulture, $"median {seconds[seconds.Count / 2]:0.0} s, 95 % {seconds[seconds.Count * 95 / 100]:0.0} s, longest {seconds[^1]:0.0} s");
    }
}
