namespace Game.Tests.Startup;

/// <summary>./dev clicks goes on for longer.</summary>
public sealed class ClickWalkTests
{
    [Fact]
    public void WhoeverClicksAnywhereLosesNothing()
    {
        using var walk = new ClickWalk(seed: 7);
        walk.Go(400);
        Assert.True(walk.Faults.Count == 0, string.Join("\n\n", walk.Faults));
        Assert.True(walk.Visited.Count > 5);
    }
}
