using Corvane.ZEP;
using Corvane.ZEP.Fights.Flow;
using Corvane.ZEP.Matchmaking;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Network;
using Corvane.ZEP.Rewarding;
using Corvane.ZEP.Screens;
using Engine;

namespace Game.Tests.Fights;

/// <summary>From the main menu into fights and back, by clicks, on good days and bad ones.</summary>
public sealed class PlayTests : IDisposable
{
    private readonly GameBench m_game = new(GraphicsMode.None, cards: true, fights: new() { RelicLife = 1, ThinkingTime = TimeSpan.FromMilliseconds(20) });
    private readonly FightWalk m_player;

    public PlayTests()
    {
        m_player = new(m_game);
        m_game.SignIn();
        m_player.LeaveMainMenu();
    }

    public void Dispose() => m_game.Dispose();

    [Fact]
    public void ANewcomerFightsToTheLastRelicSeesWhatItBroughtAndPlaysAgain()
    {
        Clock.Scale = 5; // it is a long fight
        m_player.Play(Moment.Turn);
        Assert.Equal(5, ZepMain.FightInfo!.FightConfig.Rows);
        Assert.Equal(ZepMain.FightInfo.Allied.HandCardCount, ZepMain.FrontGameUI!.PlayerHandView.CardCount);
        m_game.Click(m_player.LetHimWin(), "continueButton");
        var gains = m_game.See<RewardUI>(UIMenu.RewardUI);
        m_game.Until(() => GameBench.Has(gains, "progressBarXpText") && GameBench.Find<Text>(gains, "progressBarXpText").Value == "5 / 30", "the new points");
        m_game.Click(gains, "continueButton");
        m_game.Until(() => GameBench.Has(gains, "layoutContainer") || GameBench.Has(gains, "evolutiveCardView"), "what the cards have learned");
        m_game.Click(gains, "continueButton");

        m_player.Play(Moment.End);
        m_game.Click(m_game.See<VictoryDefeatUI>(UIMenu.EndOfFight_DefeatUI), "continueButton");
        m_game.Click(m_game.See<MatchmakingUI>(UIMenu.MatchmakingUI), "returnButton");
        m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
        Assert.Equal(5, ZepMain.PlayerProfile!.PlayerRank!.Xp);
        Assert.Null(ZepMain.Fight);
        Assert.Null(ZepMain.Playground);
    }

    [Fact]
    public void ASearchIsCalledOffAndBegunAgain()
    {
        for (int i = 0; i < 3; i++)
        {
            m_player.Play(Moment.Search);
            m_game.Click(FightWalk.Versus!, "cancelButton");
            m_game.See<MatchmakingUI>(UIMenu.MatchmakingUI);
            m_game.Until(() => !FightWalk.Versus!.IsOpen, "the end of the search");
        }
        m_player.Play(Moment.Turn);
    }

    /// <summary>The program is gone without a goodbye, and started again.</summary>
    [Fact]
    public void AFightGoesOnAfterTheProgramWasKilled()
    {
        m_player.Play(Moment.Turn);
        int hand = ZepMain.FightInfo!.Allied.HandCardCount;
        ZepMain.Connection!.CloseAbruptly();
        m_game.Restart();
        m_game.Until(() => FightWalk.IsOnTurn, "the fight");
        Assert.True(ZepMain.FightInfo!.IsReco);
        Assert.InRange(ZepMain.FightInfo.Allied.HandCardCount, hand, hand + 1);
        Assert.Equal(ZepMain.FightInfo.Allied.HandCardCount, ZepMain.FrontGameUI!.PlayerHandView.CardCount);
        m_game.Click(m_player.GiveUp(), "continueButton");
        m_game.See<MatchmakingUI>(UIMenu.MatchmakingUI);
    }

    [Theory]
    [InlineData(Moment.Search)]
    [InlineData(Moment.Versus)]
    [InlineData(Moment.Hand)]
    [InlineData(Moment.Turn)]
    [InlineData(Moment.End)]
    public void ALostLinkCostsNoFight(Moment moment)
    {
        m_player.Play(moment);
        m_game.Server.Game.DropAll();
        m_game.Until(() => ZepMain.Connection!.Status != Status.Connected, "the loss");
        m_game.Until(() => ZepMain.Connection!.Status == Status.Connected && (FightWalk.IsOnTurn || FightWalk.IsOpen<MulliganUI>(UIMenu.MulliganUI)
            || FightWalk.IsOpen<MatchmakingUI>(UIMenu.MatchmakingUI) || FightWalk.IsOpen<VictoryDefeatUI>(UIMenu.EndOfFight_DefeatUI)), "a place to go on");

        // A search is forgotten with the link.
        Assert.Equal(moment != Moment.Search, FightWalk.Fight != null);
        if (FightWalk.Fight != null)
        {
            if (moment != Moment.End)
            {
                if (!FightWalk.IsOnTurn)
                    m_player.ChooseHand();
                FightWalk.Fight.Machine!.FightFrame!.Resign(); // who has no session yet is heard later
            }
            m_game.Click(m_game.See<VictoryDefeatUI>(UIMenu.EndOfFight_DefeatUI), "continueButton");
        }
        m_player.Play(Moment.Versus);
    }
}
