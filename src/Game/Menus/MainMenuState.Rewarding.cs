namespace Corvane.ZEP.Menus;

public sealed partial class MainMenuState
{
    /// <summary>A reward begins by itself when it is due; its end asks for what comes next.</summary>
    private static bool IsRewarding() => ZepMain.QuestManagerUI.Running || ZepMain.QuestManagerUI.CheckQuests();

    private void FollowRewards()
    {
        var rewards = ZepMain.QuestManagerUI;
        m_hasAsked |= rewards.Running;
        rewards.OnDisplayStarted += MakeRoom;
        rewards.OnDisplayFinished += LaunchNextOverlay;
        this.AtEnd(() =>
        {
            rewards.OnDisplayStarted -= MakeRoom;
            rewards.OnDisplayFinished -= LaunchNextOverlay;
        });

        void MakeRoom()
        {
            m_hasAsked = true;
            CleanMainTuto();
        }
    }
}
