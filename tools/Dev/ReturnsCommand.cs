/*
 * Lets a ReturningPlayer leave fights and come back, and reports what he found different. Run
 * treats COUNT as a budget of returns and spends it over successive seeds, at most MOMENTS on each
 * fight. Try plays one seed, prints its line and its problems, and gives back the returns to be
 * taken off the budget. A timeout counts as a problem and doesn't end the run; the exit code is 0
 * only without problems.
 */
using System.Diagnostics;
using System.Globalization;
using Corvane.Logging;
using Engine;

namespace Corvane.ZEP.Dev;

/// <summary>Leaves fights at any moment and comes back, and looks whether they are the same.</summary>
internal sealed class ReturnsCommand : ICommand
{
    // Then another board, another side, other gods.
    private const int MOMENTS = 10;

    public string Name => "returns";

    public string Summary => "leaves fights and comes back to them, and tells what looks different then: returns [COUNT] [--seed 1]";

    public int Run(string[] arguments)
    {
        int count = arguments.Count(20);
        LogOutput.Writer = TextWriter.Null;
        // With --built the content is taken as it lies there, which saves the build.
        if (!arguments.Contains("--built") && new ContentCommand().Run([]) != 0)
            return 1;
        // A fresh folder, so the fights don't touch the settings of whoever runs this.
        UserFolder.Path = Directory.CreateTempSubdirectory("dev-").FullName;
        int problems = 0;
        // With 25 returns and players who always come back, three seeds are played, for 10, 10 and
        // 5 returns.
        for (int seed = arguments.Number("--seed") ?? 1; count > 0; seed++)
        {
            // Every fifth is somebody else's.
            var (returns, wrong) = Try(seed, watches: seed % 5 == 0, Math.Min(MOMENTS, count));
            count -= Math.Max(returns, 1); // he may never come back
            problems += wrong;
        }
        Console.WriteLine(problems == 0 ? "Every fight was the same." : $"{problems} problems.");
        return problems == 0 ? 0 : 1;
    }

    /// <summary>One fight: how often he came back, and what was wrong.</summary>
    private static (int Returns, int Problems) Try(int seed, bool watches, int most)
    {
        long start = Stopwatch.GetTimestamp();
        ReturningPlayer player;
        try
        {
            player = new(seed, watches);
        }
        catch (TimeoutException e)
        {
            // The whole share counts as used, so seeds that never start still bring the loop to
            // its end.
            Console.WriteLine($"seed {seed}: never came to his fight. {e.Message.Split('\n')[0]}");
            return (most, 1);
        }
        using (player)
        {
            try
            {
                // Ends at the share of this fight, or earlier when LeaveOnce gives false.
                while (player.Returns < most && player.LeaveOnce())
                {
                }
            }
            catch (TimeoutException e)
            {
                // Added before the report below, so that it is counted and printed with the
                // others.
                player.Problems.Add($"He never came back. {e.Message.Split('\n')[0]}");
            }
            Console.WriteLine(string.Create(CultureInfo.InvariantCulture,
                $"seed {seed}, {player.Rows} rows{(watches ? ", watched" : "")}: came back {player.Returns} times in {Stopwatch.GetElapsedTime(start).TotalSeconds:0} s, {player.Problems.Count} problems"));
            // The line above has the full count, even when more than 30 were found.
            foreach (string problem in player.Problems.Take(30))
                Console.WriteLine($"  {problem}");
            return (player.Returns, player.Problems.Count);
        }
    }
}
