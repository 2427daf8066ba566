using Corvane.Logging;
using Corvane.ZEP.Fights.GameEvents;
using EventType = Corvane.ZEP.Games.Events.GameEventData.Types.EventType;

namespace Corvane.ZEP.Fights.Executors;

/// <summary>Applies the batches of a fight's events.</summary>
public static partial class GameEventLogicExecutor
{
    // The events of the batch at hand, by the ids that the server gave them.
    private static readonly Dictionary<int, HierarchyItem> s_localHierarchyLookup = [];

    // What the model has taken in last.
    private static IReadOnlyList<GameEvent>? s_latest;

    /// <summary>Those of the current fight.</summary>
    public static GameEventHierarchy Hierarchy => ZepMain.FightModel!.Hierarchy;

    /// <summary>Tells of something that an event speaks of and the model doesn't know: they have come apart.</summary>
    /// <param name="what">For the log.</param>
    /// <param name="id">The number of what stood on the board. Late words about what is gone change nothing, nor do those that its kind has no use for.</param>
    internal static void Miss(string what, int? id = null)
    {
        if (id is { } known && (ZepMain.BoardSynchronizedState!.IsGone(known) || ZepMain.BoardSynchronizedState.Get(known) != null))
        {
            Log.Warning(what);
            return;
        }
        ZepMain.FightModel!.IsOutOfStep = true;
        Log.Error(what);
    }

    /// <summary>Applies a whole batch to the model at once; what is shown of it follows later.</summary>
    /// <exception cref="ArgumentException">An event was applied before; nothing of the batch is.</exception>
    public static void ExecuteImmediate(IReadOnlyList<GameEvent> events)
    {
        s_latest = events;
        try
        {
            Link(events);
            HierarchyItem? parent = null;
            foreach (var evt in events)
            {
                parent = FindParent(evt, parent);
                Apply(evt, parent?.GameEvent);
            }
        }
        finally
        {
            s_localHierarchyLookup.Clear();
        }
    }

    private static void Link(IReadOnlyList<GameEvent> events)
    {
        HierarchyItem? parent = null;
        foreach (var evt in events)
        {
            parent = FindParent(evt, parent);
            var item = new HierarchyItem(evt, parent);
            Hierarchy.Add(item);
            // Of two events with one id the first counts.
            s_localHierarchyLookup.TryAdd(evt.EventUid, item);
        }
    }

    /// <param name="latest">The parent of the event before, which siblings share.</param>
    private static HierarchyItem? FindParent(GameEvent evt, HierarchyItem? latest)
    {
        if (evt.ParentEventUid is not { } uid)
            return null;
        if (latest?.GameEvent.EventUid == uid)
            return latest;
        if (s_localHierarchyLookup.TryGetValue(uid, out var found))
            return found;
        Log.Warning($"[GameEventExecutionTree] Could not find parent with id '{uid}'.");
        return null;
    }

    /// <summary>One event that can't be applied doesn't keep the others from being applied.</summary>
    private static void Apply(GameEvent evt, GameEvent? parent)
    {
        bool isStop = parent?.EventType == EventType.EffectStopped;
        AddToHistory(evt, parent, isStop);
        var executor = GameEventLogic.GetExecutor(evt);
        try
        {
            if (isStop)
                executor?.StopImmediate(evt, parent);
            else
                executor?.ExecuteImmediate(evt, parent);
        }
        catch (Exception e)
        {
            Miss($"[GameEventLogicExecutor] The event #{evt.EventUid} of type {evt.EventType} can't be applied: {e}");
        }
    }

    /// <summary>Before the model changes: the history shows what things were like.</summary>
    private static void AddToHistory(GameEvent evt, GameEvent? parent, bool isStop)
    {
        if (ZepMain.FightHistory is not { } history)
            return;
        try
        {
            if (isStop)
                history.AddStop(evt, parent);
            else
                history.Add(evt, parent);
        }
        catch (Exception e)
        {
            Log.Error($"[History Exception] {e.Message}");
            Log.Error(e.ToString());
        }
    }
}
