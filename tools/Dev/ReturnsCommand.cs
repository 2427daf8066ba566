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
        int count = arguments.Length > 0 && int.TryParse(arguments[0], CultureInfo.InvariantCulture, out int wanted) ? wanted : 20;
        LogOutput.Writer = TextWriter.Null;
        if (new ContentCommand().Run([]) != 0)
            return 1;
        UserFolder.Path = Directory.CreateTempSubdirectory("dev-").FullName;
        int problems = 0;
        for (int seed = arguments.Number("--seed") ?? 1; count > 0; seed++)
        {
            long start = Stopwatch.GetTimestamp();
            // Every fifth is somebody else's.
            bool watches = seed % 5 == 0;
            using var player = new ReturningPlayer(seed, watches);
            while (player.Returns < Math.Min(MOMENTS, count) && player.LeaveOnce())
            {
            }
            count -= player.Returns;
            problems += player.Problems.Count;
            Console.WriteLine(string.Create(CultureInfo.InvariantCulture,
                $"seed {seed}, {player.Rows} rows{(watches ? ", watched" : "")}: came back {player.Returns} times in {Stopwatch.GetElapsedTime(start).TotalSeconds:0} s, {player.Problems.Count} problems"));
            foreach (string problem in player.Problems.Take(30))
                Console.WriteLine($"  {problem}");
        }
        Console.WriteLine(problems == 0 ? "Every fight was the same." : $"{problems} problems.");
        return problems == 0 ? 0 : 1;
    }
}
