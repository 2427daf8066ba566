using System.Globalization;
using Corvane.ZEP.Checks;
using Engine;

namespace Corvane.ZEP.Dev;

/// <summary>Shows the board of a told fight at any turn.</summary>
internal sealed class BoardCommand : ICommand
{
    // The scenery has begun to move by then.
    private const int FRAMES = 30;

    public string Name => "board";

    public string Summary => "shows the board of a told fight: board [--seed 7] [--turn 12] [--rows 5] [--player 1] [--blocked 0,2] [--place Meadow] [--size 1366x768] [--intro SECOND] [--window] [FILE.png]";

    public int Run(string[] arguments)
    {
        string? Option(string name)
            => Array.IndexOf(arguments, name) is >= 0 and var at && at + 1 < arguments.Length ? arguments[at + 1] : null;
        int Number(string name, int otherwise) => int.TryParse(Option(name), CultureInfo.InvariantCulture, out int value) ? value : otherwise;

        var (rows, player) = (Number("--rows", 5), Number("--player", 1));
        if (rows is < 1 or > 5 || player is < 1 or > 2)
        {
            Console.WriteLine("A board has one to five rows and two players.");
            return 2;
        }
        if (new ContentCommand().Run([]) != 0)
            return 1;
        var authored = CardSet.Read("content", []);
        int[] blocked = [.. (Option("--blocked") ?? "").Split(',', StringSplitOptions.RemoveEmptyEntries).Select(int.Parse)];
        var told = ToldFight.Tell(new(authored.Records, authored.Rules), authored.Records, (ulong)Number("--seed", 7), rows, Number("--turn", 12), player - 1, blocked);
        if (Option("--place") is { } place)
            told.Start.BackgroundName = place;
        Console.WriteLine($"Turn {told.Turn} of {string.Join(" against ", told.Start.Players.Select(p => p.Profile.NickName.Nickname))}, in {told.Start.BackgroundName}.");

        UserFolder.Path = Directory.CreateTempSubdirectory("dev-").FullName;
        if (arguments.Contains("--window"))
            return MainLoop.Run(new LoopOptions { Title = "The board", Begin = () => Begin(told, intro: true) }) ? 0 : 1;

        int[] size = [.. (Option("--size") ?? "1366x768").Split('x').Select(int.Parse)];
        using var bench = new Bench(GraphicsMode.Offscreen, size[0], size[1]);
        float? moment = float.TryParse(Option("--intro"), CultureInfo.InvariantCulture, out float second) ? second : null;
        var building = Begin(told, intro: moment != null);
        bench.Until(() => !building.Running || (moment != null && ZepMain.Playground != null), seconds: 60);
        bench.Frames(moment != null ? (int)(moment * 60) : FRAMES);
        string file = Array.Find(arguments, a => a.EndsWith(".png", StringComparison.Ordinal)) ?? "board.png";
        Bench.Screenshot(file);
        Console.WriteLine(file);
        BoardStage.Clear();
        return 0;
    }

    private static Routine Begin(ToldFight told, bool intro)
    {
        var stage = new BoardStage();
        return stage.Host.Run(Build());

        System.Collections.IEnumerator Build()
        {
            yield return stage.Load();
            yield return BoardStage.Show(told.Start, told.State, intro);
        }
    }
}
