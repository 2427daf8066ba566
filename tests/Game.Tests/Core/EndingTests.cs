/*
 * Checks that what was begun is ended: by a state when its machine moves on, by a scene object
 * when it is destroyed, and by a follower of ZepMain.PlayerProfile. EndingState registers its
 * endings in Enter and notes each in the static list Said, which the EndingTests constructor
 * clears before it enters the state and runs ten frames.
 */
using System.Collections;
using Corvane.Core;
using Corvane.ZEP.Core;
using Corvane.ZEP.Profiles;

namespace Game.Tests.Core;

public sealed partial class EndingState : StateBehaviour<EndingState>
{
    internal static List<string> Said = [];

    public override IEnumerator Enter()
    {
        this.AtEnd(() => Said.Add("first"));
        this.AtEnd(Wait);
        // Stands between the others to show that an ending which throws is logged and does not
        // stop the rest.
        this.AtEnd(static () => throw new InvalidOperationException("on purpose"));
        yield break;
    }

    protected override IEnumerator Terminate(bool transition, Option<EndingState> nextState)
    {
        Said.Add("teardown");
        yield break;
    }

    private static IEnumerator Wait()
    {
        Said.Add("waits");
        for (int i = 0; i < 3; i++)
            yield return Waitable.EndOfFrame;
        Said.Add("has waited");
    }
}

public sealed partial class EndingMachine : StateMachine<EndingState>;

public sealed class EndingTests : IDisposable
{
    private readonly Bench m_bench = new();
    private readonly EndingMachine m_machine;

    public EndingTests()
    {
        LoggedErrors.Expect("on purpose");
        new SceneObject("Game").Add<GameSingleton>();
        m_machine = new SceneObject("machine").Add<EndingMachine>();
        EndingState.Said.Clear();
        m_machine.Goto<EndingState>();
        m_bench.Frames(10);
    }

    public void Dispose()
    {
        // The profile is static and would otherwise reach the next test.
        ZepMain.PlayerProfile = null;
        m_bench.Dispose();
    }

    [Fact]
    public void What_was_begun_is_taken_back_the_latest_first_and_the_next_state_waits()
    {
        m_machine.Goto<EndingState>();
        m_bench.Frames(20);
        // Terminate runs first, then the endings in reverse order. "has waited" comes before
        // "first", so each ending is waited for.
        Assert.Equal(["teardown", "waits", "has waited", "first"], EndingState.Said);
    }

    [Fact]
    public void Where_nothing_can_wait_an_ending_runs_up_to_its_first_wait()
    {
        // No frame runs before the check, so Wait stops at its first yield and "has waited" is
        // missing, yet the remaining ending still runs.
        m_machine.Run(m_machine.Terminate(false));
        Assert.Equal(["teardown", "waits", "first"], EndingState.Said);
    }

    [Fact]
    public void What_was_never_active_has_an_end_too()
    {
        bool ended = false;
        var asleep = new SceneObject("above") { Active = false };
        var part = new SceneObject("part");
        part.Transform.SetParent(asleep.Transform, keepWorld: false);
        part.Transform.AtEnd(() => ended = true);
        m_bench.Frames(3);
        // Being inactive is not an end; only destroying the parent ends the part.
        Assert.False(ended);
        asleep.Destroy();
        m_bench.Frames(3);
        Assert.True(ended);
    }

    [Fact]
    public void Who_follows_the_player_hears_of_each_and_of_his_leaving()
    {
        var heard = new List<string>();
        var who = new SceneObject("who").Transform;
        ZepMain.PlayerProfile = MakePlayer(1);
        // The present player is reported at once, hence "+1". A change reports the old one's
        // leaving first, and null brings only a leaving. Destroying the follower gives "-3", and
        // player 4 is not heard.
        ZepMain.FollowPlayer(who, p => heard.Add($"+{p.AccountId}"), p => heard.Add($"-{p.AccountId}"));
        ZepMain.PlayerProfile = MakePlayer(2);
        ZepMain.PlayerProfile = null;
        ZepMain.PlayerProfile = MakePlayer(3);
        who.SceneObject.Destroy();
        m_bench.Frames();
        ZepMain.PlayerProfile = MakePlayer(4);
        Assert.Equal(["+1", "-1", "+2", "-2", "+3", "-3"], heard);
    }

    private static PlayerProfile MakePlayer(long id) => new(id, id, new(), "", admin: false, parentalConfirmationStatus: null);
}
