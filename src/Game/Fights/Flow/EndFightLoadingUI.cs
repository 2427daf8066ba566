using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Fights.Flow;

/// <summary>The curtain between a fight and the menu, with something to read.</summary>
public sealed partial class EndFightLoadingUI : AnimatedMenu
{
    [Authored] private Text m_tipText;

    protected override void WhenEnabled()
    {
        m_tipText.Value = GameSingleton.GetText(Tips.Next());
        base.WhenEnabled();
    }
}
