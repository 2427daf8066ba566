/*
 * Opens the display of unseen quests and tells whether there were any.
 */
namespace Corvane.ZEP.Menus;

public sealed partial class MainMenuState
{
    private bool DisplayNewQuests()
    {
        if (MainMenuUI.GetDisplayableQuests(seen: false).Count == 0)
            return false;
        m_ui!.DisplayNewQuests();
        return true;
    }
}
