using Corvane.ZEP.Screens.Drawing;

namespace Corvane.ZEP.Screens;

/// <summary>A number that rises over the board and goes when its animation ends.</summary>
public sealed partial class FlyingText : Component
{
    [Authored] private SpriteTextRenderer m_text;

    public void SetText(string text) => m_text.Text = text;

    [Callable]
    public void AnimationTrigger_AnimationEnded() => SceneObject.Destroy();
}
