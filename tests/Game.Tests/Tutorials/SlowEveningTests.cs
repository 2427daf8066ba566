/*
 * Plays a newcomer's first lesson and a whole evening of fight, shop, packets and collection on a
 * bench started with `slow: true`, and fails if an error was logged on the way. The constructor
 * listens to the log before a game exists, and Listen gathers the errors in m_faults. Begin then
 * builds the game, signs in and returns the pupil who plays the lessons. AssertNothingIsMissing
 * turns the list into a failure; it ends both tests and is also handed to the bench and the pupil.
 * Begin must come first in a test, since the other steps and Dispose use m_game.
 */
using com.corvane.zep.data;
using Corvane.Logging;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Collections;
using Corvane.ZEP.Fights.Boards;
using Corvane.ZEP.Matchmaking;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Shops;

namespace Game.Tests.Tutorials;

/// <summary>A newcomer's first evening on a slow computer: all comes late, and all comes.</summary>
public sealed class SlowEveningTests : IDisposable
{
    private readonly List<string> m_faults = [];
    private GameBench m_game = null!;

    public SlowEveningTests() => LogOutput.OnLine += Listen;

    public void Dispose()
    {
        // The event is static and outlives this object, so without this line it would go on
        // filling the list of a finished test.
        LogOutput.OnLine -= Listen;
        m_game.Dispose();
    }

    [Fact]
    public void The_first_lesson_has_its_place_and_its_music()
    {
        var player = Begin(TutorialStep.Tuto1);
        player.Learn(1, static () => FightWalk.IsOnTurn);
        AssertFightIsWhole();
        player.Learn(1, () => player.Turn > 1);
        AssertNothingIsMissing();
    }

    [Fact]
    public void The_menu_a_fight_the_shop_a_packet_and_the_cards_are_all_there()
    {
        var player = Begin(TutorialStep.Tuto3Complete);
        player.Learn(3, static () => FightWalk.IsOpen<MainMenuUI>(UIMenu.MainMenuUI));
        var walk = new FightWalk(m_game);
        walk.LeaveMainMenu();
        walk.Play(Moment.Turn);
        AssertFightIsWhole();
        walk.PlayOut();
        walk.GoOn();
        m_game.Click(m_game.See<MatchmakingUI>(UIMenu.MatchmakingUI), "returnButton");

        m_game.Click(m_game.See<MainMenuUI>(UIMenu.MainMenuUI), "shopButton");
        m_game.See<BoosterUI>(UIMenu.Shop_ShopBoosterPurchaseUI);
        // Counted before the click, because the wait below is for exactly one more: with 2 packets
        // here, it ends at 3.
        int packets = ZepMain.PlayerProfile!.TotalBoosters;
        m_game.Click(Scene.All<Button>().First(static b => b.Name == "buyButton"));
        m_game.Until(() => ZepMain.PlayerProfile.TotalBoosters == packets + 1, "the packet that was bought");
        m_game.Click(m_game.See<ShopUI>(UIMenu.Shop_ShopUI), "returnButtonMobile");

        m_game.Click(m_game.See<MainMenuUI>(UIMenu.MainMenuUI), "collectionButton");
        m_game.See<CardCollectionWindowUI>(UIMenu.CardCollectionUI);
        m_game.Until(static () => Scene.All<CardView>().Any(), "the collection's cards");
        m_game.Click(m_game.See<CollectionMenuUI>(UIMenu.CollectionMenuUI), "returnButton");

        m_game.Click(m_game.See<MainMenuUI>(UIMenu.MainMenuUI), "boosterButton");
        m_game.Click(m_game.See<OpenBoosterUI>(UIMenu.Shop_ShopOpenBoostersUI), "altarTransform");
        m_game.Until(static () => Scene.All<BoosterCard>().Count() == 5, "the packet's cards");
        AssertNothingIsMissing();
    }

    private Pupil Begin(TutorialStep lesson)
    {
        m_game = new(GraphicsMode.None, cards: true, lesson: lesson, slow: true,
            fights: new() { RelicLife = 1, ThinkingTime = TimeSpan.FromMilliseconds(20), ReadyTime = TimeSpan.FromHours(1), TurnTime = null });
        // What is missing is told at once, and not by who waits for it in vain.
        m_game.Meanwhile = AssertNothingIsMissing;
        m_game.SignIn();
        return new(m_game) { Reads = AssertNothingIsMissing };
    }

    private void AssertNothingIsMissing() => Assert.True(m_faults.Count == 0, string.Join('\n', m_faults));

    private void AssertFightIsWhole()
    {
        Assert.NotEmpty(Scene.All<BackgroundView>());
        // The background must stand at once, but the music may come late. Exactly one instance may
        // play, so a track started twice never ends this wait.
        m_game.Until(static () => SoundSystem.Playing("event:/music/fight").Length == 1, "the music");
    }

    private void Listen(LogLevel level, string line)
    {
        // Lower values pass too, so Error is the last level that counts.
        if (level <= LogLevel.Error && !GameBench.IsHarmless(line))
            m_faults.Add(line);
    }
}
