/*
 * Builds a full fight board offscreen and measures how much of each figure is hidden by others.
 * The test prepares a start event and a state, runs the nested coroutine that loads the stage,
 * fills the state and shows it, and lets the frames settle before measuring. The stage has a
 * static part, so it is cleared before the bench goes.
 */
using Corvane.ZEP.Games.GamesPublicProtocol;
using static Corvane.ZEP.Games.GamesPublicProtocol.ReconnectionStateInfoEvent.Types;

namespace Game.Tests.Fights;

/// <summary>Whether one can tell who stands on a full board. ./dev crowd measures all of them, and usual moments.</summary>
public sealed class CrowdTests : IDisposable
{
    private const int ROWS = 5;

    private readonly Bench m_bench = new(GraphicsMode.Offscreen);

    public void Dispose()
    {
        BoardStage.Clear();
        m_bench.Dispose();
    }

    [Fact]
    public void Figures_on_a_full_board_hardly_cover_each_other()
    {
        var start = new GameStartedEvent { BackgroundName = "Meadow", BoardColumnsCount = 10, BoardRowsCount = ROWS, OvrinBaseLife = 5 };
        for (int i = 0; i < 2; i++)
            start.Players.Add(new GameStartedEvent.Types.Player { Index = i, GodId = 1 + i, BoardName = i == 0 ? "Grask" : "Yarrin", Profile = new() });
        var state = new ReconnectionStateInfoEvent { State = PhaseState.PlayerTurnState, Piles = { 40, 40 }, OvrinPlacementEvent = new() };
        state.OvrinPlacementEvent.MyOvrinsIds.AddRange(Enumerable.Range(10, ROWS));
        state.OvrinPlacementEvent.OpponentOvrinsIds.AddRange(Enumerable.Range(20, ROWS));
        var stage = new BoardStage();
        var building = stage.Host.Run(Build());
        m_bench.Until(() => !building.Running, seconds: 120);
        m_bench.Frames(30);

        // The relics of one side and the creatures before them.
        var covered = Crowd.Measure(m_bench, o => o.Coords.x < 2);

        // Two columns of five rows give ten figures; a missing one would make the shares below
        // meaningless.
        Assert.Equal(2 * ROWS, covered.Count);
        Assert.True(covered.Values.Average() < 0.1f, string.Join(", ", covered.Values));
        // The average alone would let one badly hidden figure pass among clear ones.
        Assert.All(covered.Values, share => Assert.InRange(share, 0, 0.4f));

        System.Collections.IEnumerator Build()
        {
            yield return stage.Load();
            // Show is given this state, so it must be filled first.
            Crowd.Fill(state, ROWS, page: 0, isFull: true);
            yield return BoardStage.Show(start, state, intro: false);
        }
    }
}
