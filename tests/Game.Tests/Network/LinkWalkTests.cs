/*
 * Takes a game in the menu through thirty link losses and expects a report at the end.
 */
namespace Game.Tests.Network;

/// <summary>./dev links cuts more.</summary>
public sealed class LinkWalkTests
{
    [Fact]
    public void Thirty_losses_in_quick_succession_leave_a_game_that_answers()
    {
        string? told = null;
        LinkWalk.GoInMenu(30, seed: 3, report => told = report);
        Assert.NotNull(told);
    }
}
