namespace Game.Tests.Network;

/// <summary>./dev links cuts more.</summary>
public sealed class LinkWalkTests
{
    [Fact]
    public void ThirtyLossesInQuickSuccessionLeaveAGameThatAnswers()
    {
        string? told = null;
        LinkWalk.GoInMenu(30, seed: 3, report => told = report);
        Assert.NotNull(told);
    }
}
