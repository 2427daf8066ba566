/*
 * Ties the board's input, and its blur if m_blur is set, to the AnimatedMenu on the same object:
 * OnOpen takes them and OnCloseComplete gives them back, both through SetOpen.
 */
using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Fights.Hud;

/// <summary>Keeps the board from taking input while its screen is open above it, and blurs it if wished.</summary>
public sealed partial class TopBoardUIComponent : Component
{
    [Authored] private bool m_blur;

    private bool m_isOpen;

    public void SetOpen(bool opened)
    {
        // A repeated call changes nothing, so one disabling is matched by one enabling for the
        // same SceneObject.
        if (m_isOpen == opened)
            return;
        m_isOpen = opened;
        ZepMain.DisableBoardInput(opened, SceneObject);
        if (m_blur && GameSingleton.HasInstance)
            GameSingleton.Instance.BlurBoard(opened, SceneObject);
    }

    protected override void WhenCreated()
    {
        var screen = Get<AnimatedMenu>()!;
        screen.OnOpen += () => SetOpen(true);
        screen.OnCloseComplete += () => SetOpen(false);
    }

    protected override void WhenDestroyed()
    {
        // A screen destroyed before its closing is complete still gives the board back.
        SetOpen(false);
        if (!ZepMain.BoardInputDisableByContains(SceneObject))
            return;
        EngineLog.Warning($"{SceneObject.Name} should have been removed from board input disable");
        ZepMain.DisableBoardInput(false, SceneObject);
    }
}
