/*
 * Tells a fight from the authored content up to a turn, builds its board on a BoardStage, and
 * either opens it in a window or draws it offscreen into a picture. Run checks its arguments
 * first, then runs the content command, and only then tells the fight. Begin starts the routine
 * that loads the stage, fills it with a crowd if asked, and shows it; Run draws frames until that
 * has come far enough, applies motion and pointing, and takes the screenshot.
 */
using System.Xml.Linq;
using Corvane.ZEP.Checks;
using Corvane.ZEP.Core.Archives;
using Corvane.ZEP.Fights.Boards;
using Engine;

namespace Corvane.ZEP.Dev;

/// <summary>Shows the board of a told fight at any turn.</summary>
internal sealed class BoardCommand : ICommand
{
    // The scenery has begun to move by then.
    private const int FRAMES = 30;

    public string Name => "board";

    public string Summary => "shows the board of a told fight: board [--seed 7] [--turn 12] [--rows 5] [--player 1] [--blocked 0,2] [--place Meadow] [--size 1366x768] [--intro SECOND] [--creatures PAGE] [--full, with one in every cell] [--play attack] [--point 4,2, at who stands in this column and row] [--window] [FILE.png]";

    public int Run(string[] arguments)
    {
        // Player counts from 1 here and from 0 in the told fight.
        int rows = arguments.Number("--rows", 1, 5) ?? 5, player = arguments.Number("--player", 1, 2) ?? 1, turn = arguments.Number("--turn", 1) ?? 12, seed = arguments.Number("--seed", 0) ?? 7;
        bool isFull = arguments.Contains("--full");
        // 0 stands for no crowd; --full without a page takes the first.
        int page = arguments.Number("--creatures", 1) ?? (isFull ? 1 : 0);
        // Known ignores case and gives back the name as it is listed, so "meadow" becomes
        // "Meadow".
        string? place = arguments.Option("--place") is { } wanted ? Arguments.Known("place", wanted, FindPlaces()) : null;
        string? motion = arguments.Option("--play") is { } played ? Arguments.Known("motion", played, FindMotions()) : null;
        int[] blocked = [.. (arguments.Numbers("--blocked") ?? []).Select(static r => (int)r)];
        // Rows count from 0: with --rows 3, 0 to 2 are allowed.
        if (Array.Exists(blocked, r => r < 0 || r >= rows))
            throw new UsageException($"--blocked takes rows from 0 to {rows - 1}.");
        float? moment = arguments.Numbers("--intro")?[0];
        float[]? pointed = arguments.Numbers("--point");
        if (pointed is not (null or [_, _]))
            throw new UsageException("--point takes a column and a row, as 4,2.");
        var (width, height) = Arguments.Size(arguments.Option("--size") ?? "1366x768");
        // Comes after the checks above, so a mistyped option is refused before this work begins.
        if (new ContentCommand().Run([]) != 0)
            return 1;
        var authored = CardSet.Read("content", []);
        var told = ToldFight.Tell(new(authored.Records, authored.Rules), authored.Records, (ulong)seed, rows, turn, player - 1, blocked);
        if (place != null)
            told.Start.BackgroundName = place;
        Console.WriteLine($"Turn {told.Turn} of {string.Join(" against ", told.Start.Players.Select(p => p.Profile.NickName.Nickname))}, in {told.Start.BackgroundName}.");

        // Must be set before the board begins, so that this run has a user folder of its own.
        UserFolder.Path = Directory.CreateTempSubdirectory("dev-").FullName;
        // The window always plays the intro, and returns here: --play, --point and the file have
        // no effect on it.
        if (arguments.Contains("--window"))
            return MainLoop.Run(new LoopOptions { Title = "The board", Begin = () => Begin(told, intro: true, page, isFull) }) ? 0 : 1;

        using var bench = new Bench(GraphicsMode.Offscreen, width, height);
        var building = Begin(told, intro: moment != null, page, isFull);
        // Without --intro the whole routine has to end. With it, the routine is still playing the
        // intro, so it is enough that the playground exists.
        bench.Until(() => !building.Running || (moment != null && ZepMain.Playground != null), seconds: 60);
        // Seconds become frames at 60 each: --intro 1.5 draws 90 of them before the picture.
        bench.Frames(moment != null ? (int)(moment * 60) : FRAMES);
        if (motion != null)
        {
            ZepMain.Playground!.Board.Summons.ToList().ForEach(summon => summon.StartAnim(motion, loop: false));
            bench.Frames(arguments.Number("--frames") ?? 12);
        }
        if (pointed != null)
        {
            var look = AssetBundleManager.LoadAssetImmediate<FightObjectTooltipParameters>(AssetBundleUtility.MatchPrefabFactories, "PointedAt")!;
            var board = ZepMain.Playground!.Board;
            // Coordinates must match exactly, so 2.5 points at nobody. Figures and relics are both
            // looked through.
            foreach (var there in board.Summons.Concat<BoardObject>(board.Ovrins).Where(o => o.Coords.x == pointed[0] && o.Coords.y == pointed[1]))
                there.Highlight(true, look);
            // Gives what the highlight shows time to appear.
            bench.Frames(FRAMES);
        }
        string file = arguments.PictureFile(Name);
        Bench.Screenshot(file);
        Console.WriteLine(file);
        BoardStage.Clear();
        return 0;
    }

    /// <summary>
    /// Names are those of the files that define a background. The path is relative, so the tool
    /// must run from the root of the project.
    /// </summary>
    private static List<string> FindPlaces()
        => [.. Directory.EnumerateFiles(Path.Combine("content", "archives", "environments"), "*.xml", SearchOption.AllDirectories)
            .Where(static f => File.ReadAllText(f).Contains("<EnvironmentBackgroundDefinition", StringComparison.Ordinal)).Select(static f => Path.GetFileNameWithoutExtension(f)).Order()];

    /// <summary>
    /// Gathered from all rigs together, so a known motion need not exist in each figure's rig.
    /// </summary>
    private static List<string> FindMotions()
        => [.. Directory.EnumerateFiles(Path.Combine("content", "pictures", "rigs"), "*.xml")
            .SelectMany(static f => XDocument.Load(f).Descendants("Motion")).Select(static m => (string?)m.Attribute("name")).OfType<string>().Distinct().Order()];

    /// <summary>
    /// Returns while the routine is still running; the caller has to draw frames until it is done.
    /// </summary>
    private static Routine Begin(ToldFight told, bool intro, int page, bool isFull)
    {
        var stage = new BoardStage();
        return stage.Host.Run(Build());

        System.Collections.IEnumerator Build()
        {
            yield return stage.Load();
            // Has to change the state before Show reads it. Pages count from 1 for the caller and
            // from 0 for Crowd.
            if (page > 0)
                Crowd.Fill(told.State, told.Start.BoardRowsCount, page - 1, isFull);
            yield return BoardStage.Show(told.Start, told.State, intro);
            // Only after Show are there figures on the board.
            if (page > 0)
                Crowd.Mark(isFull);
        }
    }
}
