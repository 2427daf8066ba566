using com.corvane.zep.data;
using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Menus;

public sealed partial class MainMenuState
{
    // From the moment in which the window is asked for: it takes some frames to come.
    private bool m_isSummarising;

    /// <summary>The server may tell of changes while the menu is open.</summary>
    private void OnVersionModification() => LaunchNextOverlay();

    /// <summary>Cards have changed since the player was here.</summary>
    private bool ShowCompensation()
    {
        if (ZepMain.PlayerProfile is not { VersionManager: { Initialized: true, IsUpToDate: false } version, TutoStep: TutorialStep.TutoDone })
            return false;
        if (version.ModifiedCards.Count == 0)
        {
            version.MarkAsSeen();
            return false;
        }
        m_isSummarising = m_hasAsked = ZepMain.QuestManagerUI.Freezed = true;
        this.AtEnd(() =>
        {
            if (m_isSummarising) // he was called away before he could close it
                ZepMain.QuestManagerUI.Freezed = false;
        });
        CleanMainTuto();
        Run(this.ShowWindow<CompensationSummaryUI>(UIMenu.CompensationSummaryUI, ui =>
        {
            ui.Init();
            GameSingleton.FollowLanguage(ui, ui.Init);
            ui.OnCloseComplete += () =>
            {
                m_isSummarising = false;
                ZepMain.PlayerProfile?.VersionManager.MarkAsSeen(); // another one than before, if the link was lost meanwhile
                ZepMain.QuestManagerUI.Freezed = false;
                LaunchNextOverlay();
            };
        }));
        return true;
    }
}
