/*
 * Runs two link-cutting walks one after the other, first in the main menu and then in fights, with
 * the same count and seed. The content is built beforehand unless --built is given, and a failed
 * build ends the command with 1. Otherwise the exit code is 0 only when neither walk timed out.
 */
using Corvane.Logging;
using Engine;

namespace Corvane.ZEP.Dev;

/// <summary>Cuts links in quick succession and fails when a game doesn't come back, and doesn't say why.</summary>
internal sealed class LinksCommand : ICommand
{
    public string Name => "links";

    public string Summary => "cuts links in quick succession, in the main menu and in fights between two players: links [COUNT, 300 unless told] [--seed 1]";

    public int Run(string[] arguments)
    {
        int count = arguments.Count(300);
        int seed = arguments.Number("--seed") ?? 1, faults = 0;
        LogOutput.Writer = TextWriter.Null;
        if (!arguments.Contains("--built") && new ContentCommand().Run([]) != 0)
            return 1;
        foreach (var go in new[] { LinkWalk.GoInMenu, LinkWalk.GoInFights })
        {
            // The second walk must not find what the first has saved.
            UserFolder.Path = Directory.CreateTempSubdirectory("dev-links-").FullName;
            try
            {
                go(count, seed, Console.WriteLine);
            }
            catch (TimeoutException e)
            {
                // Only a timeout is counted and lets the next walk run; other exceptions end the
                // command.
                faults++;
                Console.WriteLine(e.Message);
            }
        }
        Console.WriteLine($"{faults} faults");
        return faults == 0 ? 0 : 1;
    }
}
