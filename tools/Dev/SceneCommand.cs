/*
 * Plays scenes in a whole game that is drawn offscreen and saves each step as a strip of pictures.
 * Run has CheckSteps look at the steps before anything is built or started, then PlayAll gives
 * each scene to Play, which starts a game of its own for it. Play sends a step as a debug command,
 * waits until the game begins to carry it out, films it and lets the board settle, since the next
 * step builds on what this one left. With --follow all scenes are played again after each change
 * of content/.
 */
using System.Diagnostics;
using System.Globalization;
using System.Text.RegularExpressions;
using Corvane.Logging;
using Corvane.ZEP.Checks;
using Corvane.ZEP.Fights.Executors;
using Corvane.ZEP.LocalServer.Fights;
using Engine;
using SkiaSharp;

namespace Corvane.ZEP.Dev;

/// <summary>Plays given cards on given cells in the whole game and keeps pictures of what each of them does.</summary>
internal sealed partial class SceneCommand : ICommand
{
    private const int WIDTH = 1366, HEIGHT = 768, PICTURES_WIDTH = 1040;

    // Seconds a frame: nobody sees how the fight begins, and hardly anybody how smoothly a card moves between two pictures.
    private const double HURRY = 1 / 15.0, SMOOTH = 1 / 30.0;

    // Most of the time goes into painting, and the pictures of the board are smaller still.
    private const float SMALLER = 0.75f;
    private const string PLAYER = "Mirabel", END = "end";

    // Frames after which nothing will happen any more.
    private const int PATIENCE = 400;

    // Pictures after the last that happens.
    private const int AFTER = 3;

    // Without the hands.
    private static readonly SKRect s_board = new(60, 100, 1300, 520);

    /// <summary>
    /// For a card, unless --times is given; the times lie closer together at first than at the end.
    /// </summary>
    private static readonly float[] s_playTimes = [0.5f, 0.75f, 0.9f, 1.05f, 1.2f, 1.4f, 1.6f, 1.8f, 2, 2.3f, 2.6f, 3];
    /// <summary>
    /// For the end of a turn, which also takes in the rival's, hence twice as long.
    /// </summary>
    private static readonly float[] s_turnTimes = [0.4f, 0.8f, 1.2f, 1.6f, 2, 2.4f, 2.8f, 3.2f, 3.6f, 4, 4.4f, 4.8f, 5.2f, 5.6f, 6];

    public string Name => "scene";
    public string Summary => "plays cards on an empty board and keeps pictures of each: scene FOLDER \"3010@3,2 rival:3002@6,2 3111 end\" [--times 0.2,0.6] [--whole, each picture as large as the window] [--follow, again after each change of content/]; 3023@3,2>2,1 has a second target, card:3010 comes into the hand";

    public int Run(string[] arguments)
    {
        if (arguments.Length < 2)
        {
            Console.WriteLine($"{Summary}\nA cell is a column, 1 to 8 from the left, and a row from 0; end ends your turn, and the rival passes his; what begins with - gets no pictures; after / comes the next scene.");
            return 2;
        }
        string[] scenes = arguments[1].Split('/');
        float[]? times = arguments.Numbers("--times");
        // Before the build, so a typing error is told without waiting for it.
        CheckSteps(scenes);
        if (!arguments.Contains("--built") && new ContentCommand().Run([]) != 0)
            return 1;
        LogOutput.Writer = TextWriter.Null;
        UserFolder.Path = Directory.CreateTempSubdirectory("dev-").FullName;
        string folder = Directory.CreateDirectory(arguments[0]).FullName;
        if (!arguments.Contains("--follow"))
        {
            return PlayAll() ? 0 : 1;
        }
        using var changes = new ContentChanges();
        // The result of PlayAll doesn't matter here, as only Ctrl+C ends the loop. begin is set
        // anew at each change, so the time printed includes the build.
        for (long begin = Stopwatch.GetTimestamp(); ;)
        {
            PlayAll();
            Console.WriteLine($"Drawn after {Stopwatch.GetElapsedTime(begin).TotalSeconds:0.0} s, and again when something in content/ changes. Ctrl+C ends it.");
            // After a failed build it waits for the next change rather than draw again.
            do
            {
                changes.Wait();
                begin = Stopwatch.GetTimestamp();
            }
            while (new ContentCommand().Run([]) != 0);
        }

        bool PlayAll()
        {
            bool isDone = true;
            // &= calls Play even after a scene has failed, so the later ones are still drawn. The
            // names of their pictures begin with 01, 02 and so on.
            for (int i = 0; i < scenes.Length; i++)
                isDone &= Play(scenes[i].Split(' ', StringSplitOptions.RemoveEmptyEntries), Path.Combine(folder, $"{i + 1:00}"), times, arguments.Contains("--whole"));
            return isDone;
        }
    }

    /// <summary>Tells of a slip before the game has been started for it.</summary>
    private static void CheckSteps(string[] scenes)
    {
        var cards = CardSet.Read("content", []).Records.TradingCards;
        // The leading - only says that a step gets no pictures, so it is taken off before the
        // check.
        foreach (string step in scenes.SelectMany(static s => s.Split(' ', StringSplitOptions.RemoveEmptyEntries)).Select(static s => s.TrimStart('-')).Where(static s => s != END))
        {
            if (Step().Match(step) is not { Success: true } match)
                throw new UsageException($"{step} is no step; there is 3010@3,2 for yourself, rival:3010@6,2, 3023@3,2>2,1 with a second target, and {END}.");
            // The number alone is captured: rival:3002@6,2 gives 3002. One too large for uint ends
            // in the same message as an unknown card.
            if (!uint.TryParse(match.Groups[1].ValueSpan, CultureInfo.InvariantCulture, out uint card) || !cards.ContainsKey(card))
                throw new UsageException($"There is no card {match.Groups[1].Value}; ./dev cards lists them all.");
        }
    }

    /// <summary>
    /// Who plays, the cell after @ and the second target after &gt; may each be missing; the card's
    /// number may not.
    /// </summary>
    [GeneratedRegex(@"^(?:(?:rival|play|card):)?(\d+)(?:@\d+,\d+)?(?:>\d+,\d+)?$")]
    private static partial Regex Step();

    /// <summary>False when a step did nothing.</summary>
    private static bool Play(string[] steps, string place, float[]? times, bool isWhole)
    {
        // Painting makes the fight slow, so the turns have no time limit and the mulligan has an
        // hour.
        var fights = new FightOptions { PlayersInOrder = true, TurnTime = null, MulliganTime = TimeSpan.FromHours(1), ThinkingTime = TimeSpan.FromMilliseconds(1) };
        float size = isWhole ? 1 : SMALLER;
        using var game = new GameBench(GraphicsMode.Offscreen, (int)(WIDTH * size), (int)(HEIGHT * size), cards: true, fights: fights, administrator: PLAYER, known: PLAYER);
        PlayerPreferences.StartInDebugMatch = true;
        // For the stretches that nobody looks at; Frame asks for SMOOTH itself, which gives twice
        // as many frames a second.
        game.Pace = HURRY;
        new FightPointer(game).Await();
        Settle(game);
        // The rival plays only what the steps tell him, and otherwise passes.
        GameBench.Command("games/debugParam ai off");
        // Only from here on, so what is logged while the game starts isn't printed. The handler is
        // static and has to be taken off at the end, or the next scene would print its lines
        // twice.
        LogOutput.OnLine += Tell;
        bool isDone = true;
        for (int i = 0; i < steps.Length; i++)
        {
            // Later steps[i] == step tells whether there was a leading -, and only then, when they
            // are equal, is the step filmed.
            string step = steps[i].TrimStart('-');
            Console.WriteLine(step);
            // rival:3002@6,2 becomes "rival 3002@6,2", and 3010@3,2 becomes "play 3010@3,2".
            GameBench.Command(step == END ? "games/debugParam turn end"
                : step.Split(':') is [var who, var card] ? $"games/debugParam {who} {card}" : $"games/debugParam play {step}");
            // The command takes some frames to reach the game. Filming starts with the first frame
            // in which something is carried out; after PATIENCE frames the step counts as without
            // effect.
            for (int frame = 0; frame < PATIENCE && !GameEventLogicExecutor.IsExecuting; frame++)
                Frame(game);
            if (!GameEventLogicExecutor.IsExecuting)
            {
                isDone = false;
                // The steps that follow are still played, but the result stays false.
                Console.WriteLine($"    Nothing happens. {(step == END ? "" : Ask(game, step))}");
            }
            else if (steps[i] == step)
                Film(game, times ?? (step == END ? s_turnTimes : s_playTimes), () => times == null && IsCalm && (step != END || FightPointer.IsMyTurn), $"{place}-{i + 1:00}-{string.Join('-', step.Split(':', '@', ',', '>'))}.png", isWhole);
            // The board may also be calm in the middle of the rival's turn, so calm alone isn't
            // enough here.
            if (step == END)
                game.Until(() => FightPointer.IsMyTurn || FightPointer.IsOver, "the next turn");
            Settle(game);
        }
        LogOutput.OnLine -= Tell;
        return isDone;
    }

    /// <summary>Tries in vain once more, to hear why.</summary>
    private static string Ask(GameBench game, string step)
    {
        // Carries the answer from the server's loop, where the handler runs, to this thread, which
        // waits for it.
        var answer = new TaskCompletionSource<string>();
        // The same words as in the command that Play sent, but already split, as the handler takes
        // them.
        string[] words = step.Split(':') is [var who, var card] ? [who, card] : ["play", step];
        game.Server.Loop.Post(() =>
        {
            try
            {
                answer.SetResult(game.Server.Game.Handlers.Commands["games/debugParam"](game.Server.Realm.Online.First(), words));
            }
            catch (ArgumentException e)
            {
                // A refusal thrown as an ArgumentException is an answer too: its message is what
                // one wants to read.
                answer.SetResult(e.Message);
            }
        });
        // Without an answer in five seconds the reason is left empty, and the scene goes on.
        return answer.Task.Wait(TimeSpan.FromSeconds(5)) ? answer.Task.Result : "";
    }

    /// <summary>
    /// Stops when the strip has all its pictures, or AFTER pictures after isOver first held. With
    /// --times isOver never holds, so every given time gets its picture. The window is drawn at
    /// SMALLER, so the board's corners are scaled too: 60 to 1300 becomes 45 to 975. A picture is
    /// 1040 wide and 1040 * 420 / 1240, that is 352, high.
    /// </summary>
    private static void Film(GameBench game, float[] times, Func<bool> isOver, string file, bool isWhole)
    {
        // Its pictures are half as large.
        using var strip = isWhole ? new Strip(times, 2 * WIDTH, 2 * HEIGHT, new SKRect(0, 0, WIDTH, HEIGHT))
            : new Strip(times, PICTURES_WIDTH, (int)(PICTURES_WIDTH * s_board.Height / s_board.Width),
                new(s_board.Left * SMALLER, s_board.Top * SMALLER, s_board.Right * SMALLER, s_board.Bottom * SMALLER));
        // What fades away does so after the end.
        for (int after = 0; !strip.IsFull && after < AFTER; Frame(game))
        {
            // Take is asked first, so only frames that gave a picture count towards AFTER.
            if (strip.Take() && isOver())
                after++;
        }
        strip.Save(file);
        Console.WriteLine($"    {file}");
    }

    /// <summary>
    /// Both are needed: between two events nothing is being carried out, yet more is waiting.
    /// </summary>
    private static bool IsCalm => !GameEventLogicExecutor.IsExecuting && !GameEventLogicExecutor.HasPendingEvents;

    private static void Settle(GameBench game) => game.Until(() => IsCalm, "the end of the step");

    private static void Frame(GameBench game) => game.Bench.Frames(1, SMOOTH);

    private static void Tell(LogLevel level, string line)
    {
        // LogOutput.Writer is muted, so this is how warnings during a scene come to the console,
        // indented beneath their step.
        if (level <= LogLevel.Warning)
            Console.WriteLine($"    {line}");
    }
}
