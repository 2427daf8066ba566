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
    private GameBench m_game = null!;

    public void Dispose() => m_game.Dispose();

    private MainMenuUI Enter(string language = "EN", bool seen = true, params uint[] quests)
    {
        m_game.See<IntroUI>(UIMenu.IntroUI_Standard);
        var opening = AssetBundleManager.Initialize();
        m_game.Until(() => opening == null || !opening.KeepWaiting);
        var speaking = GameSingleton.Instance.Run(GameSingleton.Instance.LoadMainLanguage(language));
        m_game.Until(() => !speaking.Running);
        ActionsDelaying.WhenDataLoaded.StopDelaying();
        var known = new QuestDictionnary();
        foreach (string file in Directory.GetFiles(Repository.Path("content/quests")))
        {
            var quest = RecordJson.Read<QuestData>(File.ReadAllText(file));
            if (quest.Type == QuestType.Event)
                (quest.StartDate.Year, quest.EndDate.Year) = (Clock.LocalNow.Year - 1, Clock.LocalNow.Year + 1);
            known.AddQuest(Quest.CreateQuestFromQuestData(quest, null));
        }
        ZepMain.QuestManager.Initialize(known);
        ZepMain.PlayerProfile = new PlayerProfile(1, 1, new() { Nickname = "Pip" }, "", admin: false, null) { WheelTokens = 1 };
        ZepMain.PlayerProfile.SetPlayerRank(new() { Level = 2 });
        ZepMain.PlayerProfile.SetTutorialBlocks([(int)TutorialBlock.TrainingFight]);
        ZepMain.PlayerProfile.SetBoosterCount(1, 3);
        ZepMain.QuestManager.Update([.. quests.Select(q => new QuestInfo { QuestId = q, State = QuestState.Running, Seen = seen })], forceListReset: true, dailyResetAvailable: true);
        GameSingleton.Instance.ChangeLanguage(language);
        m_game.Until(() => GameSingleton.Instance.Language!.Code == language);
        MainStateMachine.Instance!.Goto<MainMenuState>();
        return m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
    }

    [Theory]
    [InlineData("EN", 1366, 768, 1)]
    [InlineData("FR", 1366, 768, 2)]
    [InlineData("RU", 1024, 768, 1)]
    [InlineData("ES", 1024, 768, 3)]
    [InlineData("BR", 1024, 768, 4)]
    [InlineData("RU", 1920, 1080, 5)]
    [InlineData("EN", 1366, 768, 6)]
    public void Looks(string language, int width, int height, int what)
    {
        m_game = new GameBench(width: width, height: height);
        var menu = Enter(language, what < 5, what is 1 or 3 ? [1, 6, 7, 15] : [4, 5, 6, 7]);
        m_game.Bench.Frames(what >= 5 ? 100 : 30);
        void Press(string name) => m_game.Click(Scene.All<Button>().First(b => b.Name == name));
        if (what == 1) Press("playButton");
        if (what == 2) Press("collectionButton");
        if (what == 3) { var b = Scene.All<Button>().First(b => b.Name == "draftButton"); var at = GameSingleton.Instance.CameraUI!.WorldToScreen(b.Transform.Position + new System.Numerics.Vector3(3, -0.5f, 0)); m_game.Bench.Move(at.X, at.Y); }
        if (what == 4) Press("displayResetButton");
        m_game.Bench.Frames(80);
        if (what == 5)
        {
            m_game.Bench.Frames(300);
            void Time(string n) { long a = GC.GetAllocatedBytesForCurrentThread(); var w = System.Diagnostics.Stopwatch.StartNew(); var c = System.Diagnostics.Process.GetCurrentProcess().TotalProcessorTime; m_game.Bench.Frames(100); File.AppendAllText("/tmp/mm-time.txt", $"{n}: {w.Elapsed.TotalMilliseconds / 100:0.00} ms, cpu {(System.Diagnostics.Process.GetCurrentProcess().TotalProcessorTime - c).TotalMilliseconds / 100:0.00}, {(GC.GetAllocatedBytesForCurrentThread() - a) / 100} bytes\n"); }
            Time("menu"); Time("menu");
            foreach (var v in Scene.All<VectorClip>()) v.Enabled = false;
            Time("no puppets"); Time("no puppets");
            menu.SceneObject.Active = false;
            Time("nothing"); Time("nothing");
            return;
        }
        Bench.Screenshot($"/tmp/mm-{language}-{width}-{what}.png");
    }
}
