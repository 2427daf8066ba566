/*
 * Runs random walks through the menus, each with its own seed, and reports what each visited and
 * spent and the faults it found. Run builds the content first, then starts one ClickWalk after
 * another until the wanted steps are used up, and returns 1 if any walk had a fault or the build
 * failed.
 */
using System.Diagnostics;
using Corvane.Logging;
using Engine;

namespace Corvane.ZEP.Dev;

/// <summary>Clicks through all menus at random, with links cut, and fails when the player loses anything by it.</summary>
internal sealed class ClicksCommand : ICommand
{
    /// <summary>Then another player begins, so that not all depends on where one has come to.</summary>
    private const int EACH = 2000;

    public string Name => "clicks";

    public string Summary => "clicks, double clicks and presses keys at random in all menus, with lost links: clicks [COUNT, 10000 unless told] [--seed 1]; with --mumbling on a server that loses or doubles a third of what it says";

    public int Run(string[] arguments)
    {
        int count = arguments.Count(10_000);
        int seed = arguments.Number("--seed") ?? 1, faults = 0;
        // Silences the log, so that the console shows just the reports.
        LogOutput.Writer = TextWriter.Null;
        if (!arguments.Contains("--built") && new ContentCommand().Run([]) != 0)
            return 1;
        // A count of 5000 from seed 1 gives walks of 2000, 2000 and 1000 steps with the seeds 1, 2
        // and 3. The printed seed tells which walk to start again with --seed.
        for (; count > 0; count -= EACH, seed++)
        {
            // A new folder for each walk, so that none begins with the files the one before has
            // left.
            UserFolder.Path = Directory.CreateTempSubdirectory("dev-clicks-").FullName;
            long start = Stopwatch.GetTimestamp();
            using var walk = new ClickWalk(seed, mumbles: arguments.Contains("--mumbling"));
            int steps = walk.Go(Math.Min(count, EACH));
            faults += walk.Faults.Count;
            Console.WriteLine($"""
                Seed {seed}: {steps} steps in {Stopwatch.GetElapsedTime(start).TotalSeconds:0} s, {walk.Cuts} links cut, {(walk.Faults.Count == 0 ? "all is well" : "something is wrong")}
                  was in {Tell(walk.Visited)}
                  spent by {Tell(walk.Spent)}
                """);
            walk.Faults.ForEach(Console.WriteLine);
        }
        Console.WriteLine($"{faults} faults");
        return faults == 0 ? 0 : 1;
    }

    private static string Tell(Dictionary<string, int> counts) => string.Join(", ", counts.OrderByDescending(static c => c.Value).Select(static c => $"{c.Key} {c.Value}"));
}
