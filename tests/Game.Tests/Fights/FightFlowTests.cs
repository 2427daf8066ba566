using Corvane.ZEP;
using Engine;

namespace Game.Tests.Fights;

/// <summary>The phases of a fight in the whole game, against the local server's computer player.</summary>
public sealed class FightFlowTests : IDisposable
{
    private static readonly string? s_pictures = Environment.GetEnvironmentVariable("ZEP_PICTURES");

    private readonly GameBench m_game = new(s_pictures == null ? GraphicsMode.None : GraphicsMode.Offscreen, cards: true);

    public void Dispose() => m_game.Dispose();

    [Fact]
    public void FightGoesFromTheFirstHandToTurnsAndEndsWhenThePlayerGivesUp()
    {
        PlayerPreferences.StartInDebugMatch = true;
        m_game.SignIn();
        var player = new FightWalk(m_game);
        player.ChooseHand();
        Assert.Equal(5, ZepMain.FightInfo!.FightConfig.Rows);
        Assert.InRange(ZepMain.FightInfo.Allied.HandCardCount, 4, 7);

        if (s_pictures != null)
        {
            m_game.Bench.Frames(150);
            Bench.Screenshot(Path.Combine(s_pictures, "fight.png"));
        }

        m_game.Click(player.GiveUp(), "continueButton");
        m_game.Until(() => !GameBench.PassNews() && ZepMain.Fight == null && ZepMain.Playground == null, "the end");
    }

    [Fact]
    public void WhoEndsHisTurnWithoutALinkCanSayItAgain()
    {
        PlayerPreferences.StartInDebugMatch = true;
        m_game.SignIn();
        new FightWalk(m_game).ChooseHand();
        m_game.Until(() => FightPointer.IsMyTurn, "the own turn");
        var button = FightPointer.Screen.EndOfTurnButton;

        ZepMain.Connection!.CloseAbruptly();
        new FightPointer(m_game).Click(button);
        Assert.False(button.Interactable);
        m_game.Until(() => button.Interactable, "another chance");
        Assert.True(FightPointer.IsMyTurn);
        new FightPointer(m_game).EndTurn();
        m_game.Until(() => ZepMain.FightInfo!.TurnState == Corvane.ZEP.Fights.Model.FightInfo.FightTurnState.OpponentTurn, "the rival's turn");
    }
}
