namespace Corvane.ZEP.Tutorials;

/// <summary>While the player reads, a press on the button that ends the turn goes on like one anywhere, and so the button looks.</summary>
public sealed partial class ContinueFace : Component
{
    [Authored] private SceneObject m_face;

    protected override void EachFrame()
    {
        var screen = ZepMain.FrontGameUI;
        m_face.Active = screen != null && screen.Veils > 0 && !screen.EndOfTurnButton.Interactable;
    }
}
