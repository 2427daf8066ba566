using System.Collections;
using com.corvane.zep.data;
using Corvane.Logging;
using Corvane.ZEP.Fights;
using Corvane.ZEP.Fights.Executors;
using Corvane.ZEP.Fights.GameEvents;
using Corvane.ZEP.LocalServer.Fights;
using Engine;

namespace Trials;

/// <summary>
/// A whole fight between two computer players in the whole game. After each batch of events what is shown is compared with what the model
/// held when the batch had come.
/// </summary>
internal sealed class WatchedFight : IDisposable
{
    private static readonly God[] s_gods = [God.Grask, God.Yarrin, God.Solunne, God.Tumbrix, God.Grubble, God.Skarn, God.Tickord, God.Sanguel, God.Wardel, God.Thornel];

    // Frames in which nothing is shown; before its first turn a fight is quiet, too.
    private const int PATIENCE = 5000;

    private readonly GameBench m_game;
    private readonly Queue<List<string>> m_expected = [];
    private readonly Queue<bool> m_isMovement = [];
    private FightSession? m_fight;
    private double m_batchTime, m_turnTime, m_groupTime;
    private string? m_group;

    /// <param name="deck">The cards that both have, again and again; else each has a preset deck.</param>
    public WatchedFight(int seed, GraphicsMode mode, float speed, TimeSpan thinkingTime, IReadOnlyList<uint>? deck = null)
    {
        var options = new FightOptions
        {
            PlaysForPeople = true, ThinkingTime = thinkingTime, TurnTime = null, Rows = seed % 5 == 0 ? 3 : 5,
        };
        m_game = new(mode, cards: true, fights: options, deck: deck, seed: seed);
        Tempo.Usual = speed;
        LogOutput.OnLine += Read;
        GameEventLogicExecutor.Current.OnAfterExecution += Compare;
        GameEventLogicExecutor.Current.OnGroup += Begin;
        PlayerPreferences.StartInDebugMatch = true;
        PlayerPreferences.DebugMatchGod = GodOf(seed);
        try
        {
            m_game.SignIn();
            m_game.Until(Follow, "the fight");
        }
        catch
        {
            Dispose();
            throw;
        }
    }

    /// <summary>Events begin to be seen together.</summary>
    public event Action<IReadOnlyList<GameEvent>>? OnGroup;

    /// <summary>What was wrong: differences between model and board, and what the log complains of.</summary>
    public List<string> Problems { get; } = [];

    /// <summary>Seconds in which something was shown, for each turn.</summary>
    public List<double> Turns { get; } = [];

    /// <summary>The same for each movement phase.</summary>
    public List<double> Movements { get; } = [];

    /// <summary>How long each kind of group was shown, by the event that it began with.</summary>
    public Dictionary<string, List<double>> Groups { get; } = [];

    public int Batches { get; private set; }

    public bool IsOver => m_fight is { EndFight: not null } && !GameEventLogicExecutor.IsExecuting;

    /// <summary>All that the model knows has been shown.</summary>
    public bool IsSettled => m_fight != null && m_expected.Count == 0 && IsQuiet;

    private static bool IsQuiet => !GameEventLogicExecutor.IsExecuting && !GameEventLogicExecutor.HasPendingEvents;

    /// <summary>Each god has his turn.</summary>
    public static God GodOf(int seed) => s_gods[seed % s_gods.Length];

    /// <param name="seconds">What passes in it.</param>
    public void Frame(double seconds = 1 / 60.0)
    {
        m_game.Bench.Frames(1, seconds);
        Follow();
        if (!GameEventLogicExecutor.IsExecuting)
            return;
        m_batchTime += seconds * Tempo.Usual;
        m_groupTime += seconds * Tempo.Usual;
    }

    /// <summary>The whole fight, as fast as this machine can.</summary>
    /// <returns>False when it didn't come to its end.</returns>
    public bool Run(double patience = 1800)
    {
        Run(patience, static () => false);
        if (!IsOver)
            Problems.Add("The fight doesn't end.");
        return IsOver;
    }

    /// <summary>The same, until something is so.</summary>
    /// <param name="patience">Seconds in which something is shown.</param>
    /// <param name="isEnough">Asked after each frame.</param>
    public void Run(double patience, Func<bool> isEnough)
    {
        double time = 0;
        int still = 0;
        while (!IsOver && time < patience && still < PATIENCE)
        {
            Frame();
            if (isEnough())
                return;
            if (IsSettled)
            {
                still++;
                continue;
            }
            still = 0;
            time += 1 / 60.0;
        }
    }

    public void Dispose()
    {
        GameEventLogicExecutor.Current.OnAfterExecution -= Compare;
        GameEventLogicExecutor.Current.OnGroup -= Begin;
        LogOutput.OnLine -= Read;
        Tempo.Usual = 1;
        m_game.Dispose();
    }

    /// <summary>False before there is a fight.</summary>
    private bool Follow()
    {
        if (!ReferenceEquals(m_fight, ZepMain.Fight) && ZepMain.Fight != null)
        {
            m_fight = ZepMain.Fight;
            m_expected.Clear();
            m_fight.Happened += Expect;
        }
        return m_fight != null;
    }

    private void Expect(IReadOnlyList<GameEvent> batch)
    {
        m_expected.Enqueue(BoardText.OfModel());
        m_isMovement.Enqueue(batch.Any(e => e is MovementPhaseStartedEvent));
    }

    private void Begin(IReadOnlyList<GameEvent> group)
    {
        OnGroup?.Invoke(group);
        EndGroup();
        m_group = group.Count == 0 ? "nothing" : group[^1] is CardMovedEvent moved ? $"{(CardLocation)moved.CardLocationFrom}-{(CardLocation)moved.CardLocationTo}" : $"{group[^1].EventType}";
    }

    private void EndGroup()
    {
        if (m_group != null)
        {
            if (!Groups.TryGetValue(m_group, out var times))
                Groups.Add(m_group, times = []);
            times.Add(m_groupTime);
        }
        (m_group, m_groupTime) = (null, 0);
    }

    private IEnumerator Compare()
    {
        EndGroup();
        Batches++;
        if (!m_expected.TryDequeue(out var model))
            yield break;
        Measure(m_isMovement.Dequeue());
        var view = BoardText.OfView();
        foreach (string line in model.Except(view))
            Tell($"not shown: {line}");
        foreach (string line in view.Except(model))
            Tell($"shown:     {line}");
        if (m_expected.Count == 0)
        {
            foreach (string line in BoardText.CompareCells().Concat(BoardText.CompareCards()))
                Tell(line);
        }
    }

    private void Measure(bool isMovement)
    {
        m_turnTime += m_batchTime;
        if (isMovement)
        {
            Movements.Add(m_batchTime);
            Turns.Add(m_turnTime);
            m_turnTime = 0;
        }
        m_batchTime = 0;
    }

    private void Tell(string problem) => Problems.Add($"batch {Batches}: {problem}");

    private void Read(LogLevel level, string line)
    {
        if (level > LogLevel.Warning || m_fight == null || GameBench.IsHarmless(line))
            return;
        lock (Problems)
            Problems.Add(line);
    }
}
