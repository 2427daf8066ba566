/*
 * Drives a popup from the built content through Open and Close calls that come faster than its
 * animations, and judges the result by a log of its events, its state and its pointer blocking.
 * xUnit makes a new instance for each test, so every test starts with a fresh screen and an empty
 * log. Some effects come inside the call and others only after frames, so the frame counts between
 * calls are part of each case. The state machine at the end drives the same screen through a
 * static field.
 */
using System.Collections;

namespace Game.Tests.Screens;

/// <summary>Screens that are opened, closed, hidden and left in the same moment.</summary>
public sealed class AnimatedMenuTests : IDisposable
{
    private readonly ScreenBench m_screens = new(GraphicsMode.None);
    private readonly PopupInfoUI m_screen;
    private string m_heard = "";

    public AnimatedMenuTests()
    {
        m_screen = m_screens.Make<PopupInfoUI>("ui/menus/popupinfoui", "PopupInfoUI_Mobile");
        m_screen.SetInfoOk("a", "b", "", "OK");
        m_screens.Bench.Frames(3);
        // Subscribed only after the set-up frames, so events raised while the screen settles stay
        // out of the log.
        m_screen.OnOpen += () => m_heard += "open ";
        m_screen.OnOpenComplete += () => m_heard += "opened ";
        m_screen.OnClose += () => m_heard += "close ";
        m_screen.OnCloseComplete += () => m_heard += "closed ";
    }

    public void Dispose() => m_screens.Dispose();

    private bool Blocks => m_screen.Get<CanvasGroup>()!.BlocksPointer;

    [Fact]
    public void Closed_in_the_moment_of_its_opening_it_ends_at_once()
    {
        m_screen.Open();
        m_screen.Close();
        // No frame has run yet, so "closed" and the switch to inactive must come from within Close
        // itself; "opened" is skipped.
        Assert.Equal(("open close closed ", AnimatedMenu.State.NONE, false), (m_heard, m_screen.CurrentState, m_screen.SceneObject.Active));
        m_screen.Open();
        m_screens.Bench.Frames(60);
        m_screen.Close();
        m_screens.Bench.Frames();
        m_screen.Open();
        m_screen.Close(); // asked for again while it closes
        Assert.Equal(AnimatedMenu.State.CLOSING, m_screen.CurrentState);
        m_screens.Bench.Frames(60);
        // The close that was interrupted by a new Open adds "close" but no "closed"; only the last
        // Close completes.
        Assert.Equal("open close closed open opened close open close closed ", m_heard);
    }

    [Fact]
    public void Two_states_asked_for_in_one_frame_both_have_their_turn()
    {
        // Enter and Terminate both use this field, so it has to be set before the first Goto.
        OpeningState.Screen = m_screen;
        var machine = new SceneObject("machine").Add<SubTestMachine>();
        machine.Goto<OpeningState>();
        machine.Goto<PlainState>();
        m_screens.Bench.Frames(60);
        Assert.IsType<PlainState>(machine.CurrentState);
    }

    [Fact]
    public void Below_something_hidden_it_opens_when_it_can_be_seen()
    {
        var above = new SceneObject("above", rect: true);
        m_screen.Transform.SetParent(above.Transform, keepWorld: false);
        above.Active = false;
        m_screen.Open();
        m_screens.Bench.Frames(10);
        above.Active = true;
        m_screens.Bench.Frames(60);
        Assert.Equal(("open opened ", AnimatedMenu.State.IDLE), (m_heard, m_screen.CurrentState));
        above.Active = false;
        m_screen.Open();
        m_screen.Close(); // given up before anybody could see it
        above.Active = true;
        m_screens.Bench.Frames(60);
        // While hidden, the second Open adds no "open", yet two pairs of "close closed" follow the
        // first opening.
        Assert.Equal(("open opened close closed close closed ", AnimatedMenu.State.NONE), (m_heard, m_screen.CurrentState));
    }

    [Fact]
    public void Only_an_open_screen_stops_pointers()
    {
        Assert.False(Blocks);
        m_screen.Open();
        m_screens.Bench.Frames(3);
        Assert.False(Blocks);
        m_screens.Bench.Frames(60);
        Assert.True(Blocks);
        m_screen.BlockRaycasts = false;
        // The flag works at once, without a frame in between.
        Assert.False(Blocks);
        m_screen.BlockRaycasts = true;
        m_screen.Close();
        m_screens.Bench.Frames(60);
        Assert.False(Blocks);
    }
}

public sealed partial class SubTestMachine : SubStateMachine<SubTestState>;

public abstract partial class SubTestState : SubStateBehaviour<SubTestState>;

public sealed partial class OpeningState : SubTestState
{
    internal static AnimatedMenu? Screen;

    public override IEnumerator Enter()
    {
        Screen!.Open();
        yield break;
    }

    protected override IEnumerator Terminate(bool transition, SubTestState? nextState)
    {
        // Waits for the closing animation only when another state follows; otherwise the screen is
        // left as it is.
        if (transition)
            yield return Screen!.CloseCoroutine();
    }
}

public sealed partial class PlainState : SubTestState
{
    public override IEnumerator Enter()
    {
        yield break;
    }
}
