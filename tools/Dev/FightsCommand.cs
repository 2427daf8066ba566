using System.Diagnostics;
using System.Globalization;
using System.Runtime;
using Corvane.Logging;
using Corvane.ZEP.Core.Archives;
using Corvane.ZEP.Fights.Executors;
using Corvane.ZEP.Fights.Flow;
using Corvane.ZEP.Matchmaking;
using Corvane.ZEP.Screens;
using Engine;
using SharedTests;

namespace Corvane.ZEP.Dev;

/// <summary>Plays fights in the whole game by clicks, one after the other, and measures what they leave behind.</summary>
internal sealed class FightsCommand : ICommand
{
    // Frames and memory of the first fights show what is only loaded once.
    private const int WARM = 3;
    private const double MOST_GROWTH = 0.1;

    public string Name => "fights";

    public string Summary => "plays whole fights by clicks and looks for growth, slow frames and open archives: fights [COUNT] [--drawn] [--real, with times] [--speed 4] [--turns 5, then give up] [--server ADDRESS --name NAME, for a second player]";

    public int Run(string[] arguments)
    {
        int count = arguments.Count(10);
        if (new ContentCommand().Run([]) != 0)
            return 1;
        int turns = int.Parse(arguments.Option("--turns") ?? $"{int.MaxValue}", CultureInfo.InvariantCulture);
        var problems = new List<string>();
        LogOutput.OnLine += (level, line) =>
        {
            if (level == LogLevel.Error)
                problems.Add(line);
        };
        LogOutput.Writer = TextWriter.Null;
        UserFolder.Path = Directory.CreateTempSubdirectory("dev-fights-").FullName;
        using var game = new GameBench(arguments.Contains("--drawn") ? GraphicsMode.Offscreen : GraphicsMode.None, cards: true,
            serverAddress: arguments.Option("--server"), fights: new() { ThinkingTime = TimeSpan.FromMilliseconds(20) });
        game.SignIn(arguments.Option("--name") ?? "Mirabel");
        var player = new FightWalk(game);
        player.LeaveMainMenu();
        Bench.LoadByAndBy();
        var watch = new SceneObject("Watch").Add<FrameWatch>();
        watch.IsReal = arguments.Contains("--real");
        Clock.Scale = float.Parse(arguments.Option("--speed") ?? (watch.IsReal ? "1" : "4"), CultureInfo.InvariantCulture);

        var left = new List<Remains>();
        for (int i = 1; i <= count; i++)
        {
            long start = Stopwatch.GetTimestamp();
            watch.Begin();
            Console.WriteLine("searches");
            string end;
            try
            {
                player.Play(Moment.Turn);
                player.PlayOut(turns);
                if (!FightPointer.IsOver)
                    player.GiveUp();
                end = $"{ZepMain.Fight?.EndFight?.EndFightResult}";
                player.GoOn();
                game.See<MatchmakingUI>(UIMenu.MatchmakingUI);
            }
            catch (TimeoutException e)
            {
                // The scene is too long to be read.
                Console.WriteLine($"""
                    {e.Message.Split('\n')[0]} {FightWalk.Phase}
                      {string.Join("\n  ", Scene.All<AnimatedMenu>().Select(m => $"{m.Name} {m.CurrentState}"))}
                    The player:
                      {string.Join("\n  ", player.Record)}
                    Errors:
                      {string.Join("\n  ", problems)}
                    """);
                if (arguments.Contains("--drawn"))
                    Bench.Screenshot("fights.png");
                return 1;
            }
            game.Bench.Frames(60);
            left.Add(Remains.Now());
            Console.WriteLine(string.Create(CultureInfo.InvariantCulture,
                $"{i,3}: {end,-9} {Stopwatch.GetElapsedTime(start).TotalSeconds,5:0.0} s, {watch.Count,6} frames, {watch.Slow.Count} slow; left are {left[^1]}"));
            if (watch.IsReal)
                Console.WriteLine($"     {watch.Times}");
            foreach (string slow in watch.Slow)
                Console.WriteLine($"     {slow}");
            foreach (string refused in player.Refused)
                Console.WriteLine($"     not played: {refused}");
            player.Refused.Clear();
            foreach (string problem in problems.Take(5))
                Console.WriteLine($"     {problem}");
            problems.Clear();
        }
        return Judge(left);
    }

    private static int Judge(List<Remains> left)
    {
        if (left.Count <= WARM)
            return 0;
        // What is left swings by a fifth from fight to fight, so a third of them is compared with another.
        var warm = left[(WARM - 1)..];
        int part = (warm.Count + 2) / 3;
        var (first, last) = (Average(warm[..part]), Average(warm[^part..]));
        var open = last.Archives.Except(first.Archives).ToList();
        bool grows = last.Bytes > first.Bytes * (1 + MOST_GROWTH) || last.Objects > first.Objects * (1 + MOST_GROWTH);
        Console.WriteLine($"After {part} fights each, first and last: {first} became {last}. Left open: {(open.Count > 0 ? string.Join(", ", open) : "nothing")}.");
        return grows || open.Count > 0 ? 1 : 0;
    }

    private static Remains Average(IReadOnlyList<Remains> fights)
        => new((long)fights.Average(f => f.Bytes), (int)fights.Average(f => f.Objects), fights[^1].Archives);

    /// <summary>What there is between fights.</summary>
    private sealed record Remains(long Bytes, int Objects, IReadOnlyList<string> Archives)
    {
        public static Remains Now()
        {
            GC.Collect();
            GC.WaitForPendingFinalizers();
            return new(GC.GetTotalMemory(forceFullCollection: true), Scene.All<Transform>(inactive: true).Count(), [.. AssetBundleManager.Held]);
        }

        public override string ToString()
            => string.Create(CultureInfo.InvariantCulture, $"{Bytes / 1e6:0.0} MB, {Objects} objects, {Archives.Count} archives");
    }
}

/// <summary>
/// Tells which frames take long, by the processor time that they need, while no screen for waiting is up; and how long the player waits, if
/// frames come as they do for him.
/// </summary>
internal sealed partial class FrameWatch : Component
{
    private const double SLOW = 50, FRAME = 1000 / 60.0;

    // The moments of a fight that players wait for, in order.
    private static readonly (string Name, Func<bool> HasCome)[] s_moments =
    [
        ("Play", () => FightWalk.Versus is var versus && versus != null && versus.IsOpen),
        ("rival", () => FightWalk.Fight is var fight && fight != null && fight.Machine != null),
        ("board", () => FightWalk.Fight is var fight && fight != null && fight.Machine is var machine && machine != null && machine.CurrentState.Is(out PreparePlaygroundFightState? _)),
        ("first card", () => Scene.All<MulliganCard>().Any(c => c.CardView != null)),
        ("first turn", () => FightWalk.IsOnTurn),
        ("end", () => ZepMain.Fight?.EndFight != null),
        ("last blow", () => !GameEventLogicExecutor.IsExecuting),
        ("result", () => Scene.All<VictoryDefeatUI>().Any(u => u.CurrentState == AnimatedMenu.State.IDLE)),
        ("menu", () => UICreator.Instance.GetUI<MatchmakingUI>(UIMenu.MatchmakingUI) is var ui && ui != null && ui.CurrentState == AnimatedMenu.State.IDLE),
    ];

    private readonly List<TimeSpan> m_come = [];
    private Effort m_frame = new();
    private TimeSpan m_compiled, m_paused;
    private long m_begin, m_last;

    public int Count { get; private set; }

    public List<string> Slow { get; } = [];

    /// <summary>No frame comes earlier than on a usual screen.</summary>
    public bool IsReal { get; set; }

    /// <summary>Seconds from the press of "Play" on.</summary>
    public string Times => string.Join(", ", s_moments.Zip(m_come, (moment, time) => string.Create(CultureInfo.InvariantCulture, $"{moment.Name} {(time - m_come[0]).TotalSeconds:0.0}")));

    private static bool IsLoading => IsUp(UIMenu.WaitOpponentVersusUI) || IsUp(UIMenu.EndFightLoadingUI);

    public void Begin()
    {
        Count = 0;
        Slow.Clear();
        m_come.Clear();
        m_begin = Stopwatch.GetTimestamp();
        m_frame = new();
    }

    protected override void EachFrame()
    {
        double took = m_frame.Elapsed.TotalMilliseconds;
        Count++;
        if (took > SLOW && !IsLoading)
            Slow.Add(string.Create(CultureInfo.InvariantCulture, $"{took:0} ms, {(JitInfo.GetCompilationTime(currentThread: true) - m_compiled).TotalMilliseconds:0} of them to compile, {(GC.GetTotalPauseDuration() - m_paused).TotalMilliseconds:0} to collect, in frame {Count}, in {FightWalk.Phase}, with {string.Join(", ", Scene.All<AnimatedMenu>().Select(m => m.Name))}"));
        if (IsReal)
        {
            while (m_come.Count < s_moments.Length && s_moments[m_come.Count].HasCome())
                m_come.Add(Stopwatch.GetElapsedTime(m_begin));
            double left = FRAME - Stopwatch.GetElapsedTime(m_last).TotalMilliseconds;
            if (left > 0)
                Thread.Sleep(TimeSpan.FromMilliseconds(left));
            m_last = Stopwatch.GetTimestamp();
        }
        m_compiled = JitInfo.GetCompilationTime(currentThread: true);
        m_paused = GC.GetTotalPauseDuration();
        m_frame = new();
    }

    private static bool IsUp(UIMenu menu) => UICreator.Instance.GetUI<AnimatedMenu>(menu) is var ui && ui != null && ui.IsOpen;
}
