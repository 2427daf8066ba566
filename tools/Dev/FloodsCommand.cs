using System.Globalization;
using Corvane.Logging;
using Corvane.ZEP.Checks;
using Corvane.ZEP.LocalServer;
using Corvane.ZEP.LocalServer.Fights;

namespace Corvane.ZEP.Dev;

/// <summary>Tries whether a guest with a program of his own can keep others from playing.</summary>
internal sealed class FloodsCommand : ICommand
{
    private const int MOST_MEGABYTES = 500;

    public string Name => "floods";

    public string Summary => "sends the local server each message again and again, and tells when another player has to wait for more than a second: floods [MESSAGE, or a part of its name] [--seconds 3, for each]";

    public int Run(string[] arguments)
    {
        double seconds = arguments.Number("--seconds", 1) ?? 3;
        string part = arguments.Length > 0 && !arguments[0].StartsWith("--", StringComparison.Ordinal) ? arguments[0] : "";
        var authored = CardSet.Read("content", []);
        var cards = new FightCards(authored.Records, authored.Rules);
        LogOutput.Writer = TextWriter.Null;
        int faults = 0;
        foreach (string kind in Flood.Kinds.Where(k => k.Contains(part, StringComparison.OrdinalIgnoreCase)))
        {
            string folder = Directory.CreateTempSubdirectory("dev-floods-").FullName;
            using (var server = new ServerHost(new() { Cards = cards, Seed = 1, HasNeighbours = true, DataFolder = folder }))
            {
                var result = Flood.Try(server, kind, TimeSpan.FromSeconds(seconds)).GetAwaiter().GetResult();
                bool isFault = result.Wait > 1 || result.Megabytes > MOST_MEGABYTES;
                faults += isFault ? 1 : 0;
                Console.WriteLine(string.Create(CultureInfo.InvariantCulture,
                    $"{(isFault ? "!" : " ")} {kind,-52} game {result.Game,5:0.00} s  chat {result.Chat,5:0.00} s  web {result.Web,5:0.00} s  {result.Heard,6} heard  {result.Megabytes,5} MB"));
            }
            Directory.Delete(folder, recursive: true);
        }
        Console.WriteLine($"{faults} faults");
        return faults == 0 ? 0 : 1;
    }
}
