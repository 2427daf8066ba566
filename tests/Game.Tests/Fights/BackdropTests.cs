/*
 * Proves that a backdrop painted in parts shows the same picture as one painted whole. The test
 * builds a fight on a BoardStage, passes the light and reads three pictures from the offscreen
 * bench: before the light moved, after it while painting goes on in parts, and after the Backdrop
 * is switched off. CountDifferent then compares them in pairs. The pictures must be taken in this
 * order, since each one relies on what the earlier steps left in the scene.
 */
using Corvane.ZEP.Games.GamesPublicProtocol;
using static Corvane.ZEP.Games.GamesPublicProtocol.ReconnectionStateInfoEvent.Types;

namespace Game.Tests.Fights;

/// <summary>Where the processor draws, only those parts of a place are painted that have changed.</summary>
public sealed class BackdropTests : IDisposable
{
    private readonly Bench m_bench = new(GraphicsMode.Offscreen, 683, 384);

    public void Dispose()
    {
        BoardStage.Clear();
        m_bench.Dispose();
    }

    [Theory]
    [InlineData("Embers")]
    [InlineData("Lagoon")]
    public void A_place_that_is_painted_in_parts_looks_as_if_all_of_it_were_painted(string place)
    {
        var start = new GameStartedEvent { BackgroundName = place, BoardColumnsCount = 10, BoardRowsCount = 5, OvrinBaseLife = 5 };
        for (int i = 0; i < 2; i++)
            start.Players.Add(new GameStartedEvent.Types.Player { Index = i, GodId = 1 + i, BoardName = i == 0 ? "Grask" : "Yarrin", Profile = new() });
        var stage = new BoardStage();
        var building = stage.Host.Run(Build());
        m_bench.Until(() => !building.Running, seconds: 120);
        Bench.PaintFrames();
        m_bench.Frames(30);
        byte[] before = Bench.Pixels();
        ZepMain.Playground!.Background!.PassLight(isMine: true);
        m_bench.Frames(45);

        m_bench.Frames(6, seconds: 0); // what moves slowly is painted with every third frame
        byte[] inParts = Bench.Pixels();
        // No time passes in the frames around this switch, so both pictures show the same moment
        // and can differ only by the way they were painted.
        Scene.All<Backdrop>().Single().Enabled = false;
        m_bench.Frames(2, seconds: 0);
        byte[] whole = Bench.Pixels();

        // At least 200 pixels must have changed since the light moved; otherwise the equality
        // below would hold even if nothing had been repainted.
        Assert.InRange(CountDifferent(before, whole), 200, int.MaxValue);
        Assert.Equal(0, CountDifferent(inParts, whole));

        System.Collections.IEnumerator Build()
        {
            yield return stage.Load();
            yield return BoardStage.Show(start, new() { State = PhaseState.MulliganState, Piles = { 40, 40 } }, intro: false);
        }
    }

    /// <summary>Pixels that an eye would tell apart; an edge may lie a tenth of a pixel beside its place.</summary>
    private static int CountDifferent(byte[] a, byte[] b)
    {
        const int SEEN = 32;
        int count = 0;
        // Each pixel takes four bytes, of which the first three are compared. A difference of 32
        // in one of them still passes as equal, 33 counts the pixel once.
        for (int i = 0; i < a.Length; i += 4)
        {
            if (Math.Abs(a[i] - b[i]) > SEEN || Math.Abs(a[i + 1] - b[i + 1]) > SEEN || Math.Abs(a[i + 2] - b[i + 2]) > SEEN)
                count++;
        }
        return count;
    }
}
