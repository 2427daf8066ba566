/*
 * Checks in which frame and in what order routines start, wait, fail and stop. The iterators put
 * marks into one shared list, and Frames steps the bench, closes each frame with a bar, then
 * returns the marks and empties the list. An expected string therefore holds only what was said
 * since the call before, including what Run says at once, ahead of the first frame.
 */
using System.Collections;

namespace Engine.Tests;

public sealed class RoutineTests : IDisposable
{
    private readonly Bench m_bench = new();
    private readonly List<string> m_said = [];
    private readonly Teller m_host = new SceneObject("host").Add<Teller>();

    public void Dispose() => m_bench.Dispose();

    private string Frames(int count)
    {
        for (int i = 0; i < count; i++)
        {
            m_bench.Frames();
            m_said.Add("|");
        }
        string all = string.Join(" ", m_said);
        m_said.Clear();
        return all;
    }

    /// <summary>
    /// Marks each wait with its index before it begins, "a." after the last and "a!" from the
    /// finally block. So "a!" without "a." means that the routine was cut short.
    /// </summary>
    private IEnumerator Say(string name, params object?[] waits)
    {
        try
        {
            for (int i = 0; i < waits.Length; i++)
            {
                m_said.Add($"{name}{i}");
                yield return waits[i];
            }
            m_said.Add($"{name}.");
        }
        finally
        {
            m_said.Add($"{name}!");
        }
    }

    private IEnumerator Fail(string name)
    {
        yield return null;
        m_said.Add(name);
        throw new InvalidOperationException("on purpose");
    }

    [Fact]
    public void Each_wait_goes_on_in_its_frame()
    {
        // Run says a0 at once, null leads to a1 in the first frame and Seconds(0) to a2 in the
        // second. 0.02 seconds aren't over in the third, so the end comes in the fourth.
        m_host.Run(Say("a", null, Waitable.Seconds(0), Waitable.Seconds(0.02f)));
        Assert.Equal("a0 a1 | a2 | | a. a! |", Frames(4));
        m_host.Run(Say("b", Say("c"), Say("d", Task.CompletedTask), default(Routine), null));
        Assert.Equal("b0 c. c! b1 d0 d. d! b2 b3 b. b! |", Frames(1));
    }

    [Fact]
    public void The_end_of_a_frame_comes_after_its_other_steps()
    {
        m_host.OnLate = _ => m_said.Add("late");
        // The second EndOfFrame is asked for when the first frame is ending, so it lasts until the
        // end of the second.
        m_host.Run(Say("a", Waitable.EndOfFrame, Waitable.EndOfFrame, null));
        Assert.Equal("a0 late a1 | late a2 | a. a! late |", Frames(3));
    }

    [Fact]
    public void Who_waits_for_a_routine_goes_on_however_it_ends()
    {
        LoggedErrors.Expect("on purpose");
        var failing = m_host.Run(Fail("f"));
        m_host.Run(Say("w", failing));
        var stopped = m_host.Run(Say("s", Waitable.Seconds(100)));
        m_host.Run(Say("v", stopped));
        Assert.Equal("w0 s0 v0 f w. w! |", Frames(1));
        stopped.Stop();
        Assert.False(stopped.Running);
        Assert.Equal("s! v. v! |", Frames(1));
    }

    [Fact]
    public void A_failure_ends_the_whole_routine_unless_it_is_held()
    {
        LoggedErrors.Expect("on purpose");
        // The error passes through the outer iterator, whose finally still runs: "a!" comes
        // without a1.
        m_host.Run(Say("a", Fail("f"), null));
        m_host.Run(Say("b", Routine.Safe(Fail("g")), null));
        Assert.Equal("a0 b0 f a! g b1 | b. b! |", Frames(2));
    }

    [Fact]
    public void Stopping_ends_inner_steps_first_and_deactivation_stops_all()
    {
        LoggedErrors.Expect("'host' is inactive");
        var outer = m_host.Run(Say("a", Say("b", Waitable.Seconds(100))));
        outer.Stop();
        Assert.Equal("a0 b0 b! a! |", Frames(1));

        // StopSelf captures this variable, so it needs a value before the call. It is read only
        // frames later, when Run has long returned the real one.
        Routine self = default;
        self = m_host.Run(StopSelf());
        Assert.Equal("| stops ends |", Frames(2));

        // A bare null would be taken for the whole params array, and its Length would throw.
        m_host.Run(Say("c", [null]));
        m_host.Enabled = false;
        Assert.Equal("c0 c. c! |", Frames(1)); // a disabled component's routines go on
        var last = m_host.Run(Say("d", [null]));
        m_host.SceneObject.Active = false;
        Assert.False(last.Running);
        Assert.False(m_host.Run(Say("e")).Running);
        Assert.Equal("d0 d! |", Frames(1));

        IEnumerator StopSelf()
        {
            try
            {
                yield return null;
                yield return null;
                // The step that is running goes on to its next yield, hence "stops" before "ends".
                self.Stop();
                m_said.Add("stops");
                yield return null;
                m_said.Add("never");
            }
            finally
            {
                m_said.Add("ends");
            }
        }
    }

    [Fact]
    public void Awaited_work_goes_on_in_the_next_frame_on_the_main_thread()
    {
        var done = new TaskCompletionSource();
        Await();
        var other = new Thread(done.SetResult);
        other.Start();
        // The task is finished before "before" is said, so the mark after it shows that the
        // continuation waited for the frame.
        other.Join();
        m_said.Add("before");
        Assert.Equal("start before main:True |", Frames(1));

        async void Await()
        {
            m_said.Add("start");
            await done.Task;
            m_said.Add($"main:{MainThread.IsCurrent}");
        }
    }
}
