using com.corvane.zep.data;
using Corvane.Logging;
using Corvane.ZEP;
using Corvane.ZEP.Dungeons;
using Corvane.ZEP.Fights.Flow;
using Corvane.ZEP.LocalServer.Fights;
using Corvane.ZEP.Matchmaking;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Screens;
using Engine;
using Game.Tests.Fights;

namespace Game.Tests.Dungeons;

/// <summary>The way through the dungeon, by clicks.</summary>
public sealed class DungeonTests : IDisposable
{
    private const string NAME = "Mirabel";

    // A rival who has one relic, and a player with five, end it soon.
    private static readonly FightOptions s_short = new()
    {
        RelicLife = 1, ThinkingTime = TimeSpan.FromMilliseconds(20), PlayersInOrder = true,
        Relics = [[OvrinType.Ebony, OvrinType.Emerald, OvrinType.Ivory, OvrinType.Ochre, OvrinType.CardinalRed], [0, 0, OvrinType.Ebony, 0, 0]],
    };

    private readonly GameBench m_game = new(FightPointer.Pictures == null ? GraphicsMode.None : GraphicsMode.Offscreen, cards: true, fights: s_short, administrator: NAME);
    private readonly List<string> m_problems = [];
    private int m_pictures;

    public DungeonTests()
    {
        LogOutput.OnLine += Listen;
        m_game.SignIn(NAME);
        m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
        GameBench.Command("player/seasonRank 6");
        m_game.Until(() => ZepMain.PlayerProfile!.PlayerRank!.Level == 6, "the rank");
    }

    private static DungeonStateModel Model => ZepMain.PlayerProfile!.DungeonStateModel!;

    public void Dispose()
    {
        m_game.Dispose();
        LogOutput.OnLine -= Listen;
        if (FightPointer.Pictures != null)
            File.WriteAllLines(Path.Combine(FightPointer.Pictures, "problems.txt"), m_problems);
    }

    private void Listen(LogLevel level, string line)
    {
        if (level <= LogLevel.Warning)
            m_problems.Add(line);
    }

    [Fact]
    public void APlayerGoesInWinsOpensHisChestsAndFindsTheNextRoomOpen()
    {
        Clock.Scale = 4;
        var ui = Enter();
        Look("dungeons");
        m_game.Click(ui.DungeonSelection, "enterButton");
        See(ui.RoomSelection);
        Look("rooms");
        uint zubels = ZepMain.PlayerProfile!.Zubels;
        m_game.Click(ui.RoomSelection, "buyButton");
        var choice = m_game.See<MatchmakingUI>(UIMenu.MatchmakingUI);
        Assert.Equal(zubels - 20, ZepMain.PlayerProfile.Zubels);
        Look("deck");

        m_game.Click(choice, "playButton");
        var player = new FightWalk(m_game);
        player.ChooseHand();
        Look("fight");
        player.PlayOut();
        m_game.Click(m_game.See<VictoryDefeatUI>(UIMenu.EndOfFight_VictoryUI), "continueButton");
        var rewards = m_game.See<DungeonRewardUI>(UIMenu.Dungeon_DungeonRewardUI);
        m_game.Bench.Frames(120);
        Look("chests");
        var chests = new List<DungeonRewardChest>();
        rewards.SceneObject.AllBelow(chests);
        foreach (var chest in chests)
        {
            m_game.Click(GameBench.Find<Button>(rewards, "button"));
            m_game.Bench.Frames(60);
            Look("chest");
        }
        m_game.Bench.Frames(300);
        Look("opened");
        m_game.Click(rewards, "continueButton");
        player.GoOn(Look);
        m_game.Until(() => UICreator.Instance.GetUI<DungeonUI>(UIMenu.Dungeon_DungeonUI) is var back && back != null && back.RoomSelection.CurrentState == AnimatedMenu.State.IDLE, "the rooms");
        Look("back");
        Assert.True(Model.GetRoom(1)!.IsDone);
        Assert.True(Model.IsBuyable(Model.GetRoom(2)!));
        Assert.False(Model.IsBuyable(Model.GetRoom(3)!));
    }

    /// <summary>From the main menu to the first choice.</summary>
    private DungeonUI Enter()
    {
        int frame = 0;
        m_game.Until(() =>
        {
            // The first click closes the news that it is open.
            var menu = UICreator.Instance.GetUI<MainMenuUI>(UIMenu.MainMenuUI);
            if (menu != null && menu.CurrentState == AnimatedMenu.State.IDLE && !GameBench.PassNews() && ++frame % 60 == 0)
                m_game.Click(menu.DungeonButton);
            return UICreator.Instance.GetUI<DungeonUI>(UIMenu.Dungeon_DungeonUI) is var ui && ui != null && ui.DungeonSelection.CurrentState == AnimatedMenu.State.IDLE;
        }, "the dungeon");
        return UICreator.Instance.GetUI<DungeonUI>(UIMenu.Dungeon_DungeonUI)!;
    }

    private void See(AnimatedMenu part) => m_game.Until(() => part.CurrentState == AnimatedMenu.State.IDLE, part.Name);

    private void Look(string name)
    {
        m_game.Bench.Frames(30);
        if (FightPointer.Pictures != null)
            Bench.Screenshot(Path.Combine(FightPointer.Pictures, $"dungeon-{++m_pictures:00}-{name}.png"));
    }
}
