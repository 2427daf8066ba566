using Corvane.ZEP.Fights.Boards;
using Corvane.ZEP.LocalServer.Fights;

namespace Game.Tests.Fights;

/// <summary>Both players see their own side on the left, the second one a board that is turned round.</summary>
public sealed class BothSidesTests
{
    [Theory]
    [InlineData(1, true)]
    [InlineData(2, false)]
    public void What_glows_is_played_wherever_it_is_dropped(int seed, bool isSecond)
    {
        var fights = new FightOptions { ThinkingTime = TimeSpan.FromMilliseconds(20), TurnTime = null };
        using var game = new GameBench(GraphicsMode.None, cards: true, fights: fights, seed: seed);
        new FightPointer(game).Begin();
        Assert.Equal(isSecond, IsoWorld.Reversed);
        Clock.Scale = 4;
        var player = new FightWalk(game);
        player.PlayOut(7);
        Assert.Empty(player.Refused);
    }
}
