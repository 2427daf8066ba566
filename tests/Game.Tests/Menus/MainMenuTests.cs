using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Core;
using Corvane.ZEP.Core.Archives;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Profiles;
using Corvane.ZEP.Screens;
using Corvane.ZEP.Startup;
using Engine;
using static Corvane.ZEP.Quests.QuestsPublicProtocol.UpdatePlayerQuestEvent.Types;

namespace Game.Tests.Menus;

public sealed class MainMenuTests : IDisposable
{
    private readonly GameBench m_game = new();

    public void Dispose() => m_game.Dispose();

    private MainMenuUI Enter(string language = "en", bool seen = true, params uint[] quests)
    {
        m_game.See<IntroUI>(UIMenu.IntroUI_Standard);
        var opening = AssetBundleManager.Initialize();
        m_game.Until(() => opening == null || !opening.KeepWaiting);
        var speaking = GameSingleton.Instance.Run(GameSingleton.Instance.LoadMainLanguage(language));
        m_game.Until(() => !speaking.Running);
        ActionsDelaying.WhenDataLoaded.StopDelaying();
        var known = new QuestDictionnary();
        foreach (string file in Directory.GetFiles(Repository.Path("content/quests")))
            known.AddQuest(Quest.CreateQuestFromQuestData(RecordJson.Read<QuestData>(File.ReadAllText(file)), null));
        ZepMain.QuestManager.Initialize(known);
        ZepMain.PlayerProfile = new PlayerProfile(1, 1, new() { Nickname = "Pip" }, "", admin: false, null) { WheelTokens = 1 };
        ZepMain.PlayerProfile.SetPlayerRank(new() { Level = 2 });
        ZepMain.PlayerProfile.SetTutorialBlocks([(int)TutorialBlock.TrainingFight]);
        ZepMain.PlayerProfile.SetBoosterCount(1, 3);
        ZepMain.QuestManager.Update([.. quests.Select(q => new QuestInfo { QuestId = q, State = QuestState.Running, Seen = seen })], forceListReset: true, dailyResetAvailable: true);
        MainStateMachine.Instance!.Goto<MainMenuState>();
        return m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
    }

    [Fact]
    public void Looks()
    {
        Enter("en", true, 1, 3, 7, 15);
        m_game.Bench.Frames(120);
        Bench.Screenshot("/tmp/mm.png");
    }
}
