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

    public string Summary => "shows the board of a told fight: board [--seed 7] [--turn 12] [--rows 5] [--player 1] [--blocked 0,2] [--place Meadow] [--size 1366x768] [--intro SECOND] [--creatures PAGE] [--full, with one in every cell] [--play attack] [--window] [FILE.png]";

    public int Run(string[] arguments)
    {
        var (rows, player) = (arguments.Number("--rows") ?? 5, arguments.Number("--player") ?? 1);
        if (rows is < 1 or > 5 || player is < 1 or > 2)
        {
            Console.WriteLine("A board has one to five rows and two players.");
            return 2;
        }
        if (new ContentCommand().Run([]) != 0)
            return 1;
        var authored = CardSet.Read("content", []);
        int[] blocked = [.. (arguments.Option("--blocked") ?? "").Split(',', StringSplitOptions.RemoveEmptyEntries).Select(int.Parse)];
        var told = ToldFight.Tell(new(authored.Records, authored.Rules), authored.Records, (ulong)(arguments.Number("--seed") ?? 7), rows, arguments.Number("--turn") ?? 12, player - 1, blocked);
        if (arguments.Option("--place") is { } place)
            told.Start.BackgroundName = place;
        bool isFull = arguments.Contains("--full");
        int page = arguments.Number("--creatures") ?? (isFull ? 1 : 0);
        Console.WriteLine($"Turn {told.Turn} of {string.Join(" against ", told.Start.Players.Select(p => p.Profile.NickName.Nickname))}, in {told.Start.BackgroundName}.");

        UserFolder.Path = Directory.CreateTempSubdirectory("dev-").FullName;
        if (arguments.Contains("--window"))
            return MainLoop.Run(new LoopOptions { Title = "The board", Begin = () => Begin(told, intro: true, page, isFull) }) ? 0 : 1;

        int[] size = [.. (arguments.Option("--size") ?? "1366x768").Split('x').Select(int.Parse)];
        using var bench = new Bench(GraphicsMode.Offscreen, size[0], size[1]);
        float? moment = float.TryParse(arguments.Option("--intro"), CultureInfo.InvariantCulture, out float second) ? second : null;
        var building = Begin(told, intro: moment != null, page, isFull);
        bench.Until(() => !building.Running || (moment != null && ZepMain.Playground != null), seconds: 60);
        bench.Frames(moment != null ? (int)(moment * 60) : FRAMES);
        if (arguments.Option("--play") is { } motion)
        {
            ZepMain.Playground!.Board.Summons.ToList().ForEach(summon => summon.StartAnim(motion, loop: false));
            bench.Frames(arguments.Number("--frames") ?? 12);
        }
        string file = Array.Find(arguments, a => a.EndsWith(".png", StringComparison.Ordinal)) ?? "board.png";
        Bench.Screenshot(file);
        Console.WriteLine(file);
        BoardStage.Clear();
        return 0;
    }

    private static Routine Begin(ToldFight told, bool intro, int page, bool isFull)
    {
        var stage = new BoardStage();
        return stage.Host.Run(Build());

        System.Collections.IEnumerator Build()
        {
            yield return stage.Load();
            if (page > 0)
                Crowd.Fill(told.State, told.Start.BoardRowsCount, page - 1, isFull);
            yield return BoardStage.Show(told.Start, told.State, intro);
            if (page > 0)
                Crowd.Mark(isFull);
        }
    }
}
