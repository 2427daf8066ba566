/*
 * Checks the order in which a state machine enters and leaves its states, and how a Sequencer runs
 * queued routines one after another. The test states inherit from MainTestState, which notes each
 * step in the static list Said; the tests ask for states with Goto, let frames pass through the
 * Frames helper and compare the text it returns. The last two tests drive a Sequencer directly
 * with local iterators that note when they run or end. Said and Entering are static and outlive a
 * test, so the constructor resets both.
 */
using System.Collections;
using Corvane.Core;
using Corvane.ZEP.Core;

namespace Game.Tests;

public abstract class MainTestState : StateBehaviour<MainTestState>
{
    public static readonly List<string> Said = [];
    /// <summary>
    /// Runs inside Enter between its two notes; null skips it. If it throws, the "in" note is
    /// missing.
    /// </summary>
    public static Func<MainTestState, IEnumerator>? Entering;

    public override IEnumerator Enter()
    {
        Said.Add($"enter {Name}");
        yield return null;
        if (Entering != null)
            yield return Entering(this);
        Said.Add($"in {Name}");
    }

    protected override IEnumerator Terminate(bool transition, Option<MainTestState> nextState)
    {
        Said.Add($"leave {Name} {transition} {(nextState.HasValue ? nextState.Value.Name : "-")}");
        // No wait for a switch, 1000 seconds for an end without one. The test that ends a machine
        // with false expects "left" at once, so nobody may sit through this wait there.
        yield return Waitable.Seconds(1000 * (transition ? 0 : 1));
        Said.Add($"left {Name}");
    }
}

public partial class StateA : MainTestState;

public partial class StateB : MainTestState;

public partial class StateC : MainTestState;

public partial class TestMachine : StateMachine<MainTestState>;

public sealed class StateMachineTests : IDisposable
{
    private readonly Bench m_bench = new();
    private readonly TestMachine m_machine;

    public StateMachineTests()
    {
        new SceneObject("Game").Add<GameSingleton>();
        m_machine = new SceneObject("machine").Add<TestMachine>();
        MainTestState.Said.Clear();
        MainTestState.Entering = null;
    }

    public void Dispose() => m_bench.Dispose();

    /// <summary>
    /// Returns what was said since the last call and empties the list. With a count of 0 it gathers
    /// what the call before it did by itself.
    /// </summary>
    private string Frames(int count = 20)
    {
        m_bench.Frames(count);
        string said = string.Join(", ", MainTestState.Said);
        MainTestState.Said.Clear();
        return said;
    }

    [Fact]
    public void Switches_run_in_their_order_each_to_its_end()
    {
        m_machine.Goto<StateA>();
        Assert.Equal("enter StateA, in StateA", Frames());
        var b = m_machine.Goto<StateB>();
        m_machine.Goto<StateC>();
        Assert.True(b.Working);
        Assert.Equal("leave StateA True StateB, left StateA, enter StateB, in StateB, "
            + "leave StateB True StateC, left StateB, enter StateC, in StateC", Frames(40));
        Assert.Equal("StateC", m_machine.CurrentState!.Name);
        Assert.Single(Scene.All<MainTestState>(inactive: true));
    }

    [Fact]
    public void A_failing_entry_keeps_nobody_from_the_next_state()
    {
        LoggedErrors.Expect("on purpose");
        // Throws when called, after Enter's first yield, so "enter StateA" is said and "in StateA"
        // is not. A is still left in order when B comes.
        MainTestState.Entering = _ => throw new InvalidOperationException("on purpose");
        m_machine.Goto<StateA>();
        Assert.Equal("enter StateA", Frames());
        MainTestState.Entering = null;
        m_machine.Goto<StateB>();
        Assert.Equal("leave StateA True StateB, left StateA, enter StateB, in StateB", Frames());
    }

    [Fact]
    public void A_state_destroyed_without_exit_is_torn_down_in_the_call()
    {
        m_machine.Goto<StateA>();
        Frames();
        m_machine.Run(m_machine.Terminate(false));
        Assert.Equal("leave StateA False -, left StateA", Frames(0));
        m_machine.Goto<StateB>();
        Frames();
        m_machine.SceneObject.Destroy();
        Assert.Equal("leave StateB False -, left StateB", Frames(1));
    }

    /// <summary>What they would tear down went with their machine.</summary>
    [Fact]
    public void States_that_still_wait_when_the_machine_ends_are_left_out()
    {
        m_machine.Goto<StateA>();
        Frames();
        m_machine.Goto<StateB>();
        m_machine.Goto<StateC>();
        m_machine.Run(m_machine.Terminate(true));
        // Neither the waiting B and C nor this later request is entered, and A is left without a
        // next state. The Goto after those frames works again.
        m_machine.Goto<StateC>();
        Assert.Equal("leave StateA True -, left StateA", Frames());
        Assert.Empty(Scene.All<MainTestState>(inactive: true));
        m_machine.Goto<StateB>();
        Assert.Equal("enter StateB, in StateB", Frames());
    }

    [Fact]
    public void Queued_routines_never_overlap_and_priority_goes_first()
    {
        LoggedErrors.Expect("on purpose");
        var said = new List<string>();
        var sequencer = GameSingleton.Instance.Sequencer;
        int start = Clock.Frame;
        sequencer.Enqueue(Say("a", 2));
        sequencer.Enqueue(Say("b", 0));
        var cancelled = sequencer.Enqueue(Say("c", 1));
        cancelled.Cancel();
        sequencer.Enqueue(Fail());
        sequencer.Enqueue(Say("e", 0));
        sequencer.Add(Say("p", 0), immediate: true);
        m_bench.Frames(20);
        // The numbers are frames since start. The immediate p overtakes the others; a speaks in 2,
        // 3 and 4, b in 6; the failing routine speaks in 8 and throws when resumed, yet e follows
        // in 11. The cancelled c is missing.
        Assert.Equal("p1 a2 a3 a4 b6 fails8 e11", string.Join(" ", said));
        Assert.True(cancelled.Terminated);

        IEnumerator Say(string name, int frames)
        {
            for (; frames >= 0; frames--)
            {
                said.Add($"{name}{Clock.Frame - start}");
                if (frames > 0)
                    yield return null;
            }
        }

        IEnumerator Fail()
        {
            yield return Inner();
            said.Add("never");

            IEnumerator Inner()
            {
                said.Add($"fails{Clock.Frame - start}");
                yield return null;
                throw new InvalidOperationException("on purpose");
            }
        }
    }

    [Fact]
    public void A_routine_that_holds_others_up_is_stopped_and_a_cut_drops_all()
    {
        LoggedErrors.Expect("holds others up");
        var sequencer = new SceneObject("lane").Add<Sequencer>();
        // The limit counts only while another routine waits: ten frames alone end nothing. Once a
        // second Hang is queued, the first survives four more frames and is stopped within the
        // next six.
        sequencer.Limit = 5;
        int ended = 0;
        sequencer.Enqueue(Hang());
        m_bench.Frames(10, 1);
        Assert.Equal(0, ended); // nobody waits for it
        sequencer.Enqueue(Hang());
        m_bench.Frames(4, 1);
        Assert.Equal(0, ended);
        int steps = sequencer.Steps;
        m_bench.Frames(6, 1);
        Assert.Equal(1, ended);
        Assert.NotEqual(steps, sequencer.Steps);
        Assert.False(sequencer.IsIdle);

        var late = sequencer.Enqueue(Hang());
        sequencer.Cut();
        Assert.True(sequencer.IsIdle && late.Terminated);
        // The running Hang was stopped, and its finally made this 2. The late one had never
        // started, so its finally did not run.
        Assert.Equal(2, ended);
        sequencer.Enqueue(Cut());
        m_bench.Frames(10);
        Assert.True(sequencer.IsIdle);
        Assert.Equal(2, ended);

        IEnumerator Hang()
        {
            try
            {
                yield return Waitable.Seconds(1000);
            }
            finally
            {
                ended++;
            }
        }

        IEnumerator Cut()
        {
            sequencer.Enqueue(Hang());
            // Cuts from inside the running routine: it is not resumed after its yield, so ended
            // never becomes 100, and the Hang just queued never starts.
            sequencer.Cut();
            yield return null;
            ended = 100;
        }
    }
}
