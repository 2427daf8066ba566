/*
 * Plays one FaultWalk for each seed, counting up from --seed, and prints the seed of a walk that
 * reports a fault, so that it can be run again alone. The exit code is 1 if a walk went wrong or
 * the content couldn't be built.
 */
using System.Globalization;
using Corvane.Logging;
using Engine;

namespace Corvane.ZEP.Dev;

/// <summary>Plays fights against a server that loses, doubles or delays what it says, and looks whether anybody is stuck.</summary>
internal sealed class FaultsCommand : ICommand
{
    public string Name => "faults";

    public string Summary => "plays fights against a server that loses, doubles or delays a fifth of its words, and tells who is stuck: faults [COUNT] [--seed 1]";

    public int Run(string[] arguments)
    {
        int count = arguments.Count(50), first = arguments.Number("--seed") ?? 1, stuck = 0, settled = 0;
        LogOutput.Writer = TextWriter.Null;
        if (!arguments.Contains("--built") && new ContentCommand().Run([]) != 0)
            return 1;
        UserFolder.Path = Directory.CreateTempSubdirectory("dev-").FullName;
        for (int seed = first; seed < first + count; seed++)
        {
            using var walk = new FaultWalk(seed);
            string? fault = walk.Go();
            // Added before the skip below, so that walks without a fault count, too.
            settled += walk.Settled;
            if (fault == null && count > 1)
                continue;
            stuck += fault == null ? 0 : 1;
            Console.WriteLine($"seed {seed}: {fault ?? "all is well"}");
            // A single fight shows its whole record, even without a fault; of several, only the
            // faulty ones get here, with their last 25 lines.
            foreach (string line in walk.Record.TakeLast(count > 1 ? 25 : int.MaxValue))
                Console.WriteLine($"    {line}");
        }
        Console.WriteLine(string.Create(CultureInfo.InvariantCulture, $"{stuck} of {count} fights went wrong; {settled} times the screen was set from the model."));
        return stuck == 0 ? 0 : 1;
    }
}
