using com.corvane.zep.data;
using Corvane.ZEP.Questing;

namespace Corvane.ZEP.Menus;

public sealed partial class MainMenuState
{
    private readonly NewQuestDisplayHelper m_newQuests = new();

    private bool DisplayNewQuests()
    {
        if (MainMenuUI.GetDisplayableQuests(seen: false).Count == 0)
            return false;
        m_ui!.DisplayNewQuests();
        return true;
    }

    /// <summary>Those that the menu's list has no place for. One page is good news; a pile of them is only clicked away, at one return or at several.</summary>
    private bool PresentNewQuests()
    {
        // While the wheel holds rewards back, the end of a letter would let them come below it.
        if (m_hasAsked || ZepMain.QuestManagerUI.Freezed || ZepMain.PlayerProfile!.TutoStep < TutorialStep.TutoDone)
            return false;
        var free = MainMenuUI.GetQuestsForFreePlaces(); // whoever is told of a quest looks for it in the list
        var quests = ZepMain.QuestManager.GetNewPlayerQuests().FindAll(q => q.QuestType == QuestType.Event || free.Contains(q));
        if (quests.Count == 0)
            return false;
        m_hasAsked = m_isPresenting = ZepMain.QuestManagerUI.Freezed = true; // the next day's reward may come while he reads
        this.AtEnd(() =>
        {
            m_newQuests.Dispose();
            if (m_isPresenting)
                ZepMain.QuestManagerUI.Freezed = false;
        });
        m_newQuests.Execute(quests, () =>
        {
            m_isPresenting = false;
            ZepMain.QuestManagerUI.Freezed = false;
            LaunchNextOverlay();
        }, most: 1);
        return true;
    }
}
