using System.Collections;
using Corvane.Core;
using Corvane.ZEP.Screens;
using Corvane.ZEP.Startup;

namespace Corvane.ZEP.Menus;

/// <summary>The main menu: every mode is entered from here.</summary>
public sealed partial class MainMenuState : MainStateBehaviour
{
    private MainMenuUI? m_ui;

    public override IEnumerator Enter()
    {
        var topUI = UICreator.Instance.TopUI;
        if (topUI != null)
        {
            topUI.CurrencyCount.Hide = false;
            topUI.GameMenu.setState(GameMenuUI.State.Menu);
        }
        yield return UICreator.Instance.CreateUIAsync<MainMenuUI>(UIMenu.MainMenuUI, CanvasLevel.Standard);
        m_ui = UICreator.Instance.GetUI<MainMenuUI>(UIMenu.MainMenuUI);
        if (m_ui != null)
            m_ui.Open();
    }

    protected override IEnumerator Terminate(bool transition, Option<MainStateBehaviour> nextState) => CloseUI(m_ui, transition);
}
