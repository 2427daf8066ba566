/*
 * Feeds made-up batches of fight events to the static executor and checks which are shown
 * together, merged, kept or dropped. The fight bench makes raw events with a cause, ToGameEvents
 * turns them into the executor's own, and a run goes as a coroutine while the bench moves the
 * frames. Callbacks put before an event type let a test record it, hold it up or make it fail. The
 * executor and its hierarchy are shared state, so a test waits for one batch to end before it
 * judges what is left.
 */
using System.Collections;
using Corvane.ZEP.Fights.Executors;
using Corvane.ZEP.Fights.GameEvents;
using Corvane.ZEP.Values;
using EventType = Corvane.ZEP.Games.Events.GameEventData.Types.EventType;

namespace Game.Tests.Fights;

/// <summary>In which order and company events are shown.</summary>
public sealed class ExecutionTreeTests : IDisposable
{
    private readonly Bench m_bench = new(GraphicsMode.None);
    private readonly FightBench m_fight = new();

    /// <summary>
    /// Field initialisers run before this body, so both benches exist when the game singleton
    /// begins.
    /// </summary>
    public ExecutionTreeTests() => GameSingleton.Begin();

    public void Dispose()
    {
        m_fight.Dispose();
        m_bench.Dispose();
    }

    [Fact]
    public void Blows_of_one_cause_are_seen_together_unless_they_hit_one_thing_twice()
    {
        var cause = m_fight.Event(EventType.TurnStartedReady, null, 0);
        // The first two blows hit 20 and 21 and may be seen at once. The third hits 21 again,
        // going on from the 3 that the second left, so it has to wait.
        var events = new[] { cause, m_fight.Damage(cause, 20, 30, 4, 3), m_fight.Damage(cause, 21, 30, 4, 3), m_fight.Damage(cause, 21, 30, 3, 2) }.ToGameEvents();
        var shown = new List<(int Frame, int Target)>();
        int frame = 0;
        GameEventLogicExecutor.Current.AddPreExecutionCallback(events[0], EventType.Damage, new(ExecutionCallback.Mode.All, e =>
        {
            // The frame is read when the callback runs, not when it is added. The wait of one
            // second holds each blow up, so a blow that comes after another gets a clearly later
            // frame.
            shown.Add((frame, ((DamageEvent)e).ConcernedFightObject));
            return Wait();
        }));
        GameSingleton.Instance.Run(GameEventLogicExecutor.Execute(events));
        // The frames are counted by hand here instead of through Run, because the callback needs
        // the number of the current one.
        for (; GameEventLogicExecutor.IsExecuting; frame++)
            m_bench.Frames();
        Assert.Equal([20, 21, 21], shown.Select(s => s.Target));
        Assert.True(shown[0].Frame == shown[1].Frame && shown[1].Frame < shown[2].Frame);
    }

    [Fact]
    public void Changes_that_follow_on_each_other_are_one()
    {
        var cause = m_fight.Event(EventType.TurnStartedReady, null, 0);
        var events = new[] { cause, m_fight.Change(EventType.AttackGained, cause, 20, 1, 3), m_fight.Change(EventType.AttackGained, cause, 20, 3, 4) }.ToGameEvents();
        Run(events);
        // From 1 to 3 and from 3 to 4 becomes one change from 1 to 4, by 3. The first of the two
        // events carries it.
        Assert.Equal(new ValueModif(1, 4, 3), ((AttackGainedEvent)events[1]).Value);
    }

    [Fact]
    public void Whatever_fails_or_hangs_the_batch_ends()
    {
        // Both errors have to be announced before they are logged.
        LoggedErrors.Expect("System.InvalidOperationException: no", "Timeout reached");
        var cause = m_fight.Event(EventType.TurnStartedReady, null, 0);
        var events = new[] { cause, m_fight.Change(EventType.AttackGained, cause, 20, 1, 3), m_fight.Change(EventType.ArmorGained, cause, 20, 0, 1) }.ToGameEvents();
        // One event throws and the other never finishes. Neither may keep the executor busy, or
        // the fight would stand still for good.
        GameEventLogicExecutor.Current.AddPreExecutionCallback(events[0], EventType.AttackGained, new(ExecutionCallback.Mode.All, _ => throw new InvalidOperationException("no")));
        GameEventLogicExecutor.Current.AddPreExecutionCallback(events[0], EventType.ArmorGained, new(ExecutionCallback.Mode.All, _ => ForEver()));
        // The batch ends only when the executor's own timeout has struck, so the wait is longer
        // than usual.
        Run(events, seconds: 9);
        Assert.Contains(m_fight.Problems, p => p.Contains("Timeout reached !"));
        Assert.False(GameEventLogicExecutor.IsExecuting);

        static IEnumerator ForEver()
        {
            while (true)
                yield return null;
        }
    }

    /// <summary>It waits for the next frame before it is shown; the one before it may end just then.</summary>
    [Fact]
    public void What_has_just_come_keeps_what_it_tells_of()
    {
        var first = new[] { m_fight.Event(EventType.TurnStartedReady, null, 0) }.ToGameEvents();
        GameEventLogicExecutor.ExecuteImmediate(first);
        GameSingleton.Instance.Run(GameEventLogicExecutor.Execute(first));
        var cause = m_fight.Event(EventType.TurnStartedReady, null, 0);
        var second = new[] { cause, m_fight.Change(EventType.ActionPointsGained, cause, 0, 1, 3) }.ToGameEvents();
        // The second batch is entered while the first is still being shown. When the first ends
        // and tidies up, it must leave the second's events alone.
        GameEventLogicExecutor.ExecuteImmediate(second);
        m_bench.Until(() => !GameEventLogicExecutor.IsExecuting, 1);
        // The cause must still know the change it triggered. Once the second batch has been shown
        // too, nothing may be left in the hierarchy.
        Assert.Single(GameEventLogicExecutor.Hierarchy.GetTriggeredEvents<GameEvent>(second[0]));

        Run(second);
        Assert.Equal(0, GameEventLogicExecutor.Hierarchy.Count);
    }

    [Fact]
    public void Cancelling_drops_what_waits()
    {
        var cause = m_fight.Event(EventType.TurnStartedReady, null, 0);
        var events = new[] { cause, m_fight.Change(EventType.AttackGained, cause, 20, 1, 3) }.ToGameEvents();
        GameEventLogicExecutor.Current.AddPreExecutionCallback(events[0], EventType.AttackGained, new(ExecutionCallback.Mode.All, _ => Wait()));
        GameSingleton.Instance.Run(GameEventLogicExecutor.Execute(events));
        // The first batch is held up by its callback, so this one has to queue, which is what
        // makes events pending.
        GameSingleton.Instance.Run(GameEventLogicExecutor.Execute(new[] { m_fight.Event(EventType.Now) }.ToGameEvents()));
        m_bench.Frames(5);
        Assert.True(GameEventLogicExecutor.IsExecuting && GameEventLogicExecutor.HasPendingEvents);
        // What waits is dropped at once. The batch under way is not expected to be gone yet, so
        // the frames below outlast its wait of one second.
        GameEventLogicExecutor.Invalidate();
        Assert.False(GameEventLogicExecutor.HasPendingEvents);
        m_bench.Frames(90);
        Assert.False(GameEventLogicExecutor.IsExecuting);
    }

    private static IEnumerator Wait()
    {
        yield return Waitable.Seconds(1);
    }

    /// <summary>
    /// Starts a batch and moves the frames until the executor is idle; the seconds limit how long
    /// that may take.
    /// </summary>
    private void Run(IReadOnlyList<GameEvent> events, double seconds = 1)
    {
        GameSingleton.Instance.Run(GameEventLogicExecutor.Execute(events));
        m_bench.Until(() => !GameEventLogicExecutor.IsExecuting, seconds);
    }
}
