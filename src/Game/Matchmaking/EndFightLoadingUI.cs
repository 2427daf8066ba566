using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Matchmaking;

/// <summary>The curtain between a fight and the menu, with something to read.</summary>
public sealed partial class EndFightLoadingUI : AnimatedMenu
{
    [Authored] private Text m_tipText;

    protected override void WhenEnabled()
    {
        var tips = LanguageConstants.GetTipsKeys();
        m_tipText.Value = GameSingleton.GetText(tips[Chance.Between(0, tips.Length)]);
        base.WhenEnabled();
    }
}
