using com.corvane.zep.data;
using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Menus;

public sealed partial class MainMenuState
{
    private CompensationSummaryUI? m_compensation;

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
        ZepMain.QuestManagerUI.Freezed = true;
        CleanMainTuto();
        Run(this.ShowWindow<CompensationSummaryUI>(UIMenu.CompensationSummaryUI, ui =>
        {
            m_compensation = ui;
            ui.Init();
            ui.OnCloseComplete += () =>
            {
                m_compensation = null;
                version.MarkAsSeen();
                ZepMain.QuestManagerUI.Freezed = false;
                LaunchNextOverlay();
            };
        }));
        return true;
    }
}
