/*
 * Shows the wheel to a player who holds tokens or has finished its tutorial, highlights play until
 * the training fight is done, and returns false regardless.
 */
using com.corvane.zep.data;

namespace Corvane.ZEP.Menus;

public sealed partial class MainMenuState
{
    /// <summary>The last of all: what newcomers are pointed to.</summary>
    private bool ShowTutorialHints()
    {
        var player = ZepMain.PlayerProfile!;
        m_ui!.WheelButton.SceneObject.Active = player.WheelTokens > 0 || player.IsTutorialBlockDone(TutorialBlock.EllundicWheel);
        m_ui.HighlightPlayButton(!player.IsTutorialBlockDone(TutorialBlock.TrainingFight));
        return false;
    }
}
