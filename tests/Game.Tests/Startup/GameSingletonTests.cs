/*
 * Tests how GameSingleton and ZepMain handle activity, the blur of the board and the locks of its
 * input, on a bare bench without a server. WatchedConnection and TestBlur stand at the edges: one
 * notes the frames in which KeepAlive was set, the other is a filter that can be seen switched on
 * and off. Some of this state is static, so the tests clear what would reach into the next one.
 */
using Corvane.ZEP.Fights.Boards;
using Corvane.ZEP.Network;

namespace Game.Tests.Startup;

/// <summary>Notes in which frames the player was active.</summary>
public partial class WatchedConnection : ZepServerConnection
{
    public List<int> Active { get; } = [];

    public override void CheckInactivity()
    {
        // Read before the base method runs, so that the note shows the state in which the call
        // arrived.
        if (KeepAlive)
            Active.Add(Clock.Frame);
        base.CheckInactivity();
    }
}

public partial class TestBlur : Component, ICameraFilter
{
    public void Filter(RenderTexture from, RenderTexture to)
    {
    }
}

public sealed class GameSingletonTests : IDisposable
{
    private readonly Bench m_bench = new();
    private readonly GameSingleton m_game = new SceneObject("Game").Add<GameSingleton>();

    public void Dispose()
    {
        // The playground is static and would outlive this bench.
        ZepMain.Playground = null;
        m_bench.Dispose();
    }

    [Theory]
    [InlineData(0)]
    [InlineData(1)]
    [InlineData(2)]
    public void Letting_go_of_a_button_counts_as_activity_in_its_frame(int button)
    {
        var connection = new SceneObject("Connection").Add<WatchedConnection>();
        m_bench.Press(10, 10, button);
        m_bench.Frames(3);
        Assert.Empty(connection.Active);
        m_bench.Release(button);
        // Taken before the next frames run. Pressing and holding for three frames counts for
        // nothing, and the release counts just once, in this frame.
        int released = Clock.Frame;
        m_bench.Frames(3);
        Assert.Equal([released], connection.Active);
        connection.SceneObject.DestroyNow();
        Assert.True(ZepMain.Connection == null);
    }

    [Fact]
    public void The_board_is_blurred_while_somebody_wishes_so()
    {
        LoggedErrors.Expect("PlaygroundView on 'Playground' failed", "Some blur sources remain");
        var board = new SceneObject("Board");
        var blur = board.Add<TestBlur>();
        var game = Make(board.Add<Camera>());
        Assert.False(board.Active);
        var bar = new SceneObject("Bar");
        game.BlurBoard(true, bar);
        // The wish is kept all the same. With the second call the bar has wished twice, and it
        // takes back one, so one is left and the blur stays on.
        Assert.False(blur.Enabled); // there is no fight
        ZepMain.Playground = new SceneObject("Playground").Add<PlaygroundView>();
        game.BlurBoard(true, bar);
        game.BlurBoard(false, bar);
        Assert.True(blur.Enabled);
        // Drops the wish that is left, which is why an error about remaining sources is expected
        // above.
        game.ResetBlur();
        Assert.False(blur.Enabled);
    }

    [Fact]
    public void Locks_of_the_board_are_counted()
    {
        var a = new SceneObject("A");
        // The same object locks twice, so the first release leaves one lock and only the second
        // removes the object.
        ZepMain.DisableBoardInput(true, a);
        ZepMain.DisableBoardInput(true, a);
        ZepMain.DisableBoardInput(false, a);
        Assert.Equal(1, ZepMain.DisableBoardInputCount);
        ZepMain.DisableBoardInput(false, a);
        Assert.False(ZepMain.BoardInputDisableByContains(a));
    }

    /// <summary>
    /// Builds a GameSingleton that knows its board camera from the start. The one from the field
    /// goes first, so that there aren't two. The new one is added to an inactive object, which
    /// keeps it from starting until the camera has been set by reflection; activating the object
    /// then starts it.
    /// </summary>
    private GameSingleton Make(Camera board)
    {
        m_game.SceneObject.DestroyNow();
        var template = new SceneObject("Game") { Active = false };
        var game = template.Add<GameSingleton>();
        typeof(GameSingleton).GetProperty(nameof(GameSingleton.CameraBoard))!.SetValue(game, board);
        template.Active = true;
        return game;
    }
}
