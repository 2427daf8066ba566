using Corvane.ZEP.Dev;
using Engine;

namespace Game.Tests.Fights;

/// <summary>A few of the fights that ./dev watch --seeds goes through; one of them on a board of three rows.</summary>
public sealed class WatchedFightTests
{
    [Theory]
    [InlineData(7)]
    [InlineData(10)]
    public void AfterEachBatchTheBoardShowsWhatTheModelHolds(int seed)
    {
        using var fight = new WatchedFight(seed, GraphicsMode.None, speed: 10, TimeSpan.FromMilliseconds(1));
        fight.Run();
        Assert.True(fight.Problems.Count == 0, string.Join('\n', fight.Problems.Take(20)));
        Assert.True(fight.Batches > 20);
    }
}
