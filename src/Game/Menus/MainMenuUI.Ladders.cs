/*
 * Opens the ladder window at one press of its button and closes it at a later one. Fill keeps the
 * window in m_ladder and ties it to the player's leaderboard events.
 */
using Corvane.ZEP.Ladders;
using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Menus;

public sealed partial class MainMenuUI
{
    private LadderUI? m_ladder;
    /// <summary>
    /// Only Fill sets m_ladder, so while the window is still being made this routine is what stops
    /// a second press from making another.
    /// </summary>
    private Engine.Routine m_ladderMaking;

    /// <summary>The button of the top bar, which lies over the ladder, too.</summary>
    public void SwitchOpenLadder()
    {
        if (IsAtWheel)
            return;
        if (m_ladder != null)
        {
            // A double click still means to see it.
            if (m_ladder.CurrentState == State.IDLE)
                m_ladder.Close();
        }
        else if (!m_ladderMaking.Running)
            m_ladderMaking = Run(this.ShowWindow<LadderUI>(UIMenu.LadderUI, Fill, CanvasLevel.Top));

        void Fill(LadderUI ladder)
        {
            m_ladder = ladder;
            ladder.OnCloseClick += ladder.Close;
            // The second callback takes off the same two handlers that the first puts on; keep
            // them paired. They are on before AskAgain, so that they are in place when it asks.
            ZepMain.FollowPlayer(ladder, player =>
            {
                player.LeaderboardsManager.OnLeaderBoardEntries += ladder.SetLadder;
                player.LeaderboardsManager.OnLeaderBoardPersonalEntry += ladder.SetPersonnalLadder;
                ladder.AskAgain();
            }, player =>
            {
                player.LeaderboardsManager.OnLeaderBoardEntries -= ladder.SetLadder;
                player.LeaderboardsManager.OnLeaderBoardPersonalEntry -= ladder.SetPersonnalLadder;
            });
        }
    }
}
