/*
 * Answers a press on a quest's card with a short hint at the menu button that leads to the quest.
 */
using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Questing;

namespace Corvane.ZEP.Menus;

// Who presses a quest is shown where it is done.
public sealed partial class MainMenuUI
{
    private const float WAY_SECONDS = 3;

    private static readonly Vector2 s_above = new(0.5f, 1);

    private void ShowWay(ChallengeUI card)
    {
        if (card.Info is not { } quest)
            return;
        var way = FindWay(quest);
        HideRollOverTutoTooltip();
        m_hint.Show(GameSingleton.GetText(i18nTextKey.UI_QUEST_WAY), (RectTransform)way.Transform, way == m_collectionButton ? s_above : s_rightOf, WAY_SECONDS);
    }

    /// <summary>
    /// Deck and card creation lead to the collection whatever the quest's data says. For other
    /// triggers the manager's game mode decides: only Dungeon gives the dungeon button, and a quest
    /// without data falls to the play button.
    /// </summary>
    private Button FindWay(PlayerQuest quest) => quest.Trigger switch
    {
        CreateDeckQuestTrigger or CreateCardQuestTrigger => m_collectionButton,
        _ => ZepMain.QuestManager.GetQuestData(quest.Uuid) is var data && data != null && ZepMain.QuestManager.GetGameMode(data) == Quest.GameMode.Dungeon ? m_dungeonButton : m_playButton,
    };
}
