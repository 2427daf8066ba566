/*
 * Plays whole fights against the bench's server and breaks them off at chosen moments. Play starts
 * a search from the matchmaking screen and GoUntil carries it on to a Moment; the tests then
 * cancel, kill the connection or drop the link, and check which screen or fight the player comes
 * back to. They end by resigning or by starting another fight, so leftovers of the broken one
 * would show. The static properties look the state up afresh at each use, because screens and
 * fights are replaced on the way.
 */
using Corvane.ZEP;
using Corvane.ZEP.Fights;
using Corvane.ZEP.Fights.Flow;
using Corvane.ZEP.Matchmaking;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Network;
using Corvane.ZEP.Screens;
using Engine;

namespace Game.Tests.Fights;

/// <summary>What goes wrong on the way into a fight and in it: the player is back where he was, and the next fight begins like any other.</summary>
public sealed class BadLuckTests : IDisposable
{
    private readonly GameBench m_game = new(GraphicsMode.None, cards: true);

    public void Dispose() => m_game.Dispose();

    public enum Moment
    {
        Search,
        Versus,
        Hand,
        Turn,
        End,
    }

    private static MainStateBehaviour? State => MainStateMachine.Instance == null ? null : MainStateMachine.Instance.CurrentState;

    private static FightState? Fight => State.Is(out FightState? fight) ? fight : null;

    private static WaitOpponentVersusUI? Versus => UICreator.Instance.GetUI<WaitOpponentVersusUI>(UIMenu.WaitOpponentVersusUI);

    /// <summary>
    /// False while there is no fight as well as during the choice of the hand, so it can be polled
    /// during a restart or a reconnection.
    /// </summary>
    private static bool IsOnTurn => Fight is var fight && fight != null && fight.IsCurrentStateAfterMulligan;

    private static bool IsOpen<T>(UIMenu menu) where T : AnimatedMenu => UICreator.Instance.GetUI<T>(menu) is var ui && ui != null && ui.IsOpen;

    private void Play()
    {
        var choice = m_game.See<MatchmakingUI>(UIMenu.MatchmakingUI);
        m_game.Click(choice, "rightButton");
        m_game.Bench.Frames(2);
        m_game.Click(choice, "playButton");
    }

    private void ChooseHand()
    {
        var hand = m_game.See<MulliganUI>(UIMenu.MulliganUI);
        m_game.Until(() => IsThere(hand, "confirmButton"), "the hand");
        m_game.Click(hand, "confirmButton");
        m_game.Until(() => IsOnTurn, "the first turn");
    }

    private static bool IsThere(ScreenBase screen, string button)
    {
        var buttons = new List<Button>();
        screen.SceneObject.AllBelow(buttons);
        return buttons.Exists(b => b.Name == button);
    }

    /// <summary>
    /// Expects that Play has just been called. The moments are passed in order and each stage waits
    /// for its own sign, so a later moment runs through the earlier ones: Turn waits for the
    /// search, the rival and the hand, then confirms the hand. Hand stops with the hand still
    /// unconfirmed.
    /// </summary>
    private void GoUntil(Moment moment)
    {
        m_game.Until(() => Versus is var ui && ui != null && ui.HasFinishedOpening, "the search");
        if (moment == Moment.Search)
            return;
        m_game.Until(() => Versus is var ui && ui != null && ui.HasFinishedVersus, "the rival");
        if (moment == Moment.Versus)
            return;
        if (moment == Moment.Hand)
        {
            m_game.See<MulliganUI>(UIMenu.MulliganUI);
            return;
        }
        ChooseHand();
        if (moment == Moment.Turn)
            return;
        // End is reached by giving up, which is why the defeat screen is awaited and not the one
        // for a victory.
        Fight!.Machine!.FightFrame!.Resign();
        m_game.See<VictoryDefeatUI>(UIMenu.EndOfFight_DefeatUI);
    }

    [Fact]
    public void ASearchIsCalledOffAndBegunAgain()
    {
        m_game.SignIn();
        m_game.Click(m_game.See<MainMenuUI>(UIMenu.MainMenuUI), "playButton");
        for (int i = 0; i < 3; i++)
        {
            Play();
            GoUntil(Moment.Search);
            m_game.Click(Versus!, "cancelButton");
            m_game.See<MatchmakingUI>(UIMenu.MatchmakingUI);
            // The matchmaking screen can be there before the search window has closed. Without
            // this wait the next round could take the old window for its own.
            m_game.Until(() => !Versus!.IsOpen, "the end of the search");
        }
        Play();
        GoUntil(Moment.Turn);
    }

    /// <summary>The program is gone without a goodbye, and started again.</summary>
    [Fact]
    public void AFightGoesOnAfterTheProgramWasKilled()
    {
        m_game.SignIn();
        m_game.Click(m_game.See<MainMenuUI>(UIMenu.MainMenuUI), "playButton");
        Play();
        GoUntil(Moment.Turn);
        // Read before the connection is closed, as the restart replaces the fight's information.
        int hand = ZepMain.FightInfo!.Allied.HandCardCount;
        ZepMain.Connection!.CloseAbruptly();
        m_game.Restart();
        m_game.Until(() => IsOnTurn, "the fight");
        Assert.True(ZepMain.FightInfo!.IsReco);
        // One card may have been drawn by the time the fight is back, so 5 cards before allow 5 or
        // 6 now. The view must then show exactly as many as the model holds.
        Assert.InRange(ZepMain.FightInfo.Allied.HandCardCount, hand, hand + 1);
        Assert.Equal(ZepMain.FightInfo.Allied.HandCardCount, ZepMain.FrontGameUI!.PlayerHandView.CardCount);
        Fight!.Machine!.FightFrame!.Resign();
        m_game.Click(m_game.See<VictoryDefeatUI>(UIMenu.EndOfFight_DefeatUI), "continueButton");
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
        m_game.SignIn();
        m_game.Click(m_game.See<MainMenuUI>(UIMenu.MainMenuUI), "playButton");
        Play();
        GoUntil(moment);
        m_game.Server.Game.DropAll();
        // The loss has to be seen first. Right after the drop the status may still be Connected,
        // and the next wait would end at once on the old screen.
        m_game.Until(() => ZepMain.Connection!.Status != Status.Connected, "the loss");
        m_game.Until(() => ZepMain.Connection!.Status == Status.Connected && (IsOnTurn || IsOpen<MulliganUI>(UIMenu.MulliganUI)
            || IsOpen<MatchmakingUI>(UIMenu.MatchmakingUI) || IsOpen<MainMenuUI>(UIMenu.MainMenuUI)), "a place to go on");
        // A search is forgotten with the link; a fight that is over isn't begun again.
        Assert.Equal(moment is Moment.Versus or Moment.Hand or Moment.Turn, Fight != null);
        if (Fight != null)
        {
            // A link lost before the hand was confirmed leads back to that choice, and the fight
            // can be resigned in the same way only after it.
            if (!IsOnTurn)
                ChooseHand();
            Fight.Machine!.FightFrame!.Resign();
            m_game.Click(m_game.See<VictoryDefeatUI>(UIMenu.EndOfFight_DefeatUI), "continueButton");
        }
        else if (moment == Moment.End)
        {
            // After a finished fight the player lands in the main menu, one click farther from the
            // matchmaking screen that Play needs.
            m_game.Click(m_game.See<MainMenuUI>(UIMenu.MainMenuUI), "playButton");
        }
        Play();
        GoUntil(Moment.Versus);
    }
}
