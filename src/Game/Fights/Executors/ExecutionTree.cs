using Corvane.Logging;
using Corvane.ZEP.Fights.GameEvents;
using Corvane.ZEP.Fights.Scripts;
using Corvane.ZEP.Values;
using com.corvane.zep.data;
using EventType = Corvane.ZEP.Games.Events.GameEventData.Types.EventType;

namespace Corvane.ZEP.Fights.Executors;

/// <summary>
/// Shows a batch of events: what belongs together at the same time, the rest one after the other. Whatever fails or hangs in it, the
/// batch comes to its end.
/// </summary>
public sealed class ExecutionTree
{
    /// <summary>Seconds that a group may take without a sign of life.</summary>
    public const float TIMEOUT = 8;

    // A frame that loaded something long counts no more than this.
    private const float LONGEST_FRAME = 0.25f;

    private readonly List<List<Step>> m_groups = [];
    private Dictionary<GameEvent, List<(EventType Type, ExecutionCallback Callback)>>? m_before, m_after;
    private int m_running;
    private float m_timeLeft;

    /// <summary>Run before the first group and after the last one.</summary>
    public event Func<IEnumerator>? OnBeforeExecution;
    public event Func<IEnumerator>? OnAfterExecution;

    /// <summary>Events begin to be seen together. For makers, who measure and film.</summary>
    public event Action<IReadOnlyList<GameEvent>>? OnGroup;

    public ScriptContextStack ContextStack { get; } = new();

    /// <summary>The batch was cut off; what was left of it is never seen.</summary>
    public bool IsCancelled { get; private set; }

    /// <summary>Grows whenever something happens: while it stands still, the batch may be stuck.</summary>
    public int Signs { get; private set; }

    /// <summary>The group that is shown would soon be given up as a whole.</summary>
    public bool IsAboutToTimeOut => m_timeLeft < 0.5f;

    /// <summary>Arranges a batch in groups, and makes one of changes that follow on each other.</summary>
    public void Build(IReadOnlyList<GameEvent> events)
    {
        var placed = new Dictionary<int, GameEvent>();
        var group = new List<Step>();
        var concerned = new HashSet<int>();
        GameEvent? last = null, lastVisible = null;
        foreach (var evt in events)
        {
            if (last != null && TryMerge(last, evt))
            {
                placed.TryAdd(evt.EventUid, last);
                continue;
            }
            var parent = FindParent(evt, placed);
            if (!IsInvisible(evt))
            {
                if (lastVisible != null && !CanBeGrouped(lastVisible, evt, parent, concerned))
                {
                    m_groups.Add(group);
                    group = [];
                    concerned.Clear();
                }
                lastVisible = evt;
            }
            placed.TryAdd(evt.EventUid, evt);
            group.Add(new(evt, parent));
            if (evt is WithConcernedFightObject { ConcernedFightObject: var id })
                concerned.Add(id);
            last = evt;
        }
        m_groups.Add(group);
    }

    public IEnumerator Execute()
    {
        IsCancelled = false;
        yield return Hook(OnBeforeExecution);
        // Callbacks may cancel, which empties the list.
        for (int i = 0; i < m_groups.Count && !IsCancelled; i++)
        {
            Tempo.Set(m_groups.Count - i, GameEventLogicExecutor.PendingBatches);
            yield return ExecuteGroup(m_groups[i]);
        }
        m_before = m_after = null;
        if (!IsCancelled)
            yield return Hook(OnAfterExecution);
    }

    /// <summary>What is being shown comes to its end; nothing more begins.</summary>
    public void Cancel()
    {
        IsCancelled = true;
        Clear();
        m_before = m_after = null;
    }

    public void Clear() => m_groups.Clear();

    /// <summary>A sign of life, for what takes long on purpose.</summary>
    public void ResetExecutionTimeout()
    {
        m_timeLeft = TIMEOUT;
        Signs++;
    }

    /// <summary>Shows something before each event of a type that was caused by the given one and is still to come.</summary>
    public void AddPreExecutionCallback(GameEvent parent, EventType type, ExecutionCallback callback)
        => Add(m_before ??= [], parent, type, callback);

    public void AddPostExecutionCallback(GameEvent parent, EventType type, ExecutionCallback callback)
        => Add(m_after ??= [], parent, type, callback);

    private static void Add(Dictionary<GameEvent, List<(EventType, ExecutionCallback)>> table, GameEvent parent, EventType type, ExecutionCallback callback)
    {
        if (!table.TryGetValue(parent, out var callbacks))
            table.Add(parent, callbacks = []);
        callbacks.Add((type, callback));
    }

    private static GameEvent? FindParent(GameEvent evt, Dictionary<int, GameEvent> placed)
    {
        if (evt.ParentEventUid is not { } uid)
            return null;
        if (placed.TryGetValue(uid, out var parent))
            return parent;
        Log.Warning($"[GameEventExecutionTree] Could not find parent with id '{uid}'.");
        return null;
    }

    /// <summary>Adds a change to the one before it, if it goes on where that ended.</summary>
    private static bool TryMerge(GameEvent first, GameEvent second)
    {
        if (first.EventType != second.EventType || first is not WithConcernedFightObject a || second is not WithConcernedFightObject b
            || a.ConcernedFightObject != b.ConcernedFightObject)
        {
            return false;
        }
        switch (first, second)
        {
            case (FightObjectMovedEvent x, FightObjectMovedEvent y) when x.To == y.From && x.MoveType == y.MoveType:
                x.To = y.To;
                return true;
            case (LifeHealedEvent x, LifeHealedEvent y) when Follows(x.Value, y.Value):
                x.Value = Sum(x.Value, y.Value);
                return true;
            case (ArmorGainedEvent x, ArmorGainedEvent y) when Follows(x.Value, y.Value):
                x.Value = Sum(x.Value, y.Value);
                return true;
            case (MovementPointBoostEvent x, MovementPointBoostEvent y) when Follows(x.Value, y.Value):
                x.Value = Sum(x.Value, y.Value);
                return true;
            case (DamageGainedEvent x, DamageGainedEvent y) when Follows(x.Value, y.Value):
                x.Value = Sum(x.Value, y.Value);
                return true;
            case (AttackGainedEvent x, AttackGainedEvent y) when Follows(x.Value, y.Value):
                x.Value = Sum(x.Value, y.Value);
                return true;
            default:
                return false;
        }

        static bool Follows(ValueModif x, ValueModif y) => x.ValueAfter == y.ValueBefore;
        static ValueModif Sum(ValueModif x, ValueModif y) => new(x.ValueBefore, y.ValueAfter, x.Modification + y.Modification);
    }

    /// <summary>Events that nobody sees never open a group.</summary>
    private static bool IsInvisible(GameEvent evt) => evt switch
    {
        EffectStoppedEvent or MovementPhaseStartedEvent or CardPlayedEvent => true,
        FightStartedEvent fight => !fight.SimultaneousAttacks,
        CardMovedEvent moved => ((CardLocation)moved.CardLocationFrom, (CardLocation)moved.CardLocationTo) is
            (CardLocation.Playground, CardLocation.Nowhere or CardLocation.OwnGraveyard or CardLocation.OpponentGraveyard)
            or (CardLocation.OwnHand or CardLocation.OpponentHand, CardLocation.Nowhere) or (CardLocation.Nowhere, CardLocation.Playground),
        _ => false,
    };

    /// <summary>Whether two events are seen at the same time. Several blows of one cause are, unless they hit one thing twice.</summary>
    private static bool CanBeGrouped(GameEvent previous, GameEvent current, GameEvent? parent, HashSet<int> concerned)
    {
        bool isSameCause = previous.ParentEventUid == current.ParentEventUid;
        return (previous, current) switch
        {
            (FightObjectRemovedEvent, FightObjectRemovedEvent y)
                => ZepMain.BoardSynchronizedState!.Get<Model.OvrinSynchronizedState>(y.ConcernedFightObject) == null,
            (DamageEvent, DamageEvent) when parent is FightAttackEvent => true,
            (DamageEvent or DamageDodgedEvent, DamageEvent or DamageDodgedEvent) when previous.EventType != current.EventType || current is DamageEvent
                => isSameCause && current is WithConcernedFightObject { ConcernedFightObject: var id } && !concerned.Contains(id),
            (CardMovedEvent x, CardMovedEvent y) => (x.CardLocationFrom, x.CardLocationTo) == (y.CardLocationFrom, y.CardLocationTo),
            _ => previous.EventType == current.EventType && isSameCause,
        };
    }

    private static IEnumerator Hook(Func<IEnumerator>? hook)
    {
        if (hook?.Invoke() is { } routine)
            yield return Routine.Safe(routine);
    }

    private IEnumerator ExecuteGroup(List<Step> group)
    {
        m_running = group.Count;
        ResetExecutionTimeout();
        OnGroup?.Invoke(group.ConvertAll(static s => s.Event));
        var routines = group.ConvertAll(step => GameSingleton.Instance.Run(Execute(step)));
        try
        {
            while (m_running > 0)
            {
                yield return null;
                m_timeLeft -= Math.Min(Clock.Delta, LONGEST_FRAME);
                if (m_timeLeft >= 0)
                    continue;
                Log.Error($"[GameEventExecutionTree] Timeout reached ! ({string.Join(", ", group.Select(s => s.Event.EventType))})");
                break;
            }
        }
        finally
        {
            // Those that hang, and all when the fight itself is cut off: nothing of it goes on in the next one.
            foreach (var routine in routines)
                routine.Stop();
        }
    }

    private IEnumerator Execute(Step step)
    {
        var (evt, parent) = step;
        try
        {
            // Asking for the routine may fail as well as running it, so that happens inside.
            yield return Routine.Safe(Show());
        }
        finally
        {
            m_running--;
        }

        IEnumerator Show()
        {
            if (GameEventLogic.GetExecutor(evt) is not { } executor)
                yield break;
            if (executor.CreateScriptContext(evt) is { } context)
                ContextStack.Push(context, parent);
            if (parent?.EventType == EventType.EffectStopped)
            {
                yield return executor.Stop(evt, parent);
                yield break;
            }
            yield return Callbacks(m_before, evt, parent);
            yield return Routine.Safe(executor.Execute(evt, parent));
            yield return Callbacks(m_after, evt, parent);
        }
    }

    private static IEnumerator Callbacks(Dictionary<GameEvent, List<(EventType Type, ExecutionCallback Callback)>>? table, GameEvent evt, GameEvent? parent)
    {
        if (parent == null || table == null || !table.TryGetValue(parent, out var callbacks))
            yield break;
        // They may add others, which are for later events.
        foreach (var (type, callback) in callbacks.ToArray())
        {
            if (type == evt.EventType)
                yield return callback.Execute(evt);
        }
    }

    /// <summary>An event and what caused it.</summary>
    private sealed record Step(GameEvent Event, GameEvent? Parent);
}
