/*
 * Shows what a player sees of ranks, quests, seasons, gifts and changed cards. RewardTests fills
 * EndOfGameGains by hand and gives them to the reward window; EveningTests lets a local server
 * cause them by its commands and follows them through the quest manager and the claims to the
 * window. Commands run on the server's thread and OnServer doesn't wait for them, so a test has to
 * wait with Until or See before it checks anything. SignIn first clears away the news of the first
 * evening, and Picture writes an image only when a folder is set.
 */
using System.Collections;
using System.Text.RegularExpressions;
using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Chats;
using Corvane.ZEP.Core.Archives;
using Corvane.ZEP.EvolutiveCards;
using Corvane.ZEP.Fights.Flow;
using Corvane.ZEP.LocalServer.GameServices;
using Corvane.ZEP.LocalServer.Services;
using Corvane.ZEP.Matchmaking;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using Corvane.ZEP.Questing;
using Corvane.ZEP.Quests.QuestsPublicProtocol;
using Corvane.ZEP.Rewarding;
using Corvane.ZEP.Shops;
using static Corvane.ZEP.Quests.QuestsPublicProtocol.UpdatePlayerQuestEvent.Types;

namespace Game.Tests.Rewarding;

/// <summary>What a player sees of all that he earns. With ZEP_PICTURES it leaves pictures in that folder.</summary>
public sealed class RewardTests : IDisposable
{
    /// <summary>
    /// LongLook is worked out from this, and static fields are set in the order of the text, so
    /// this one has to stay above it.
    /// </summary>
    private static readonly string? s_pictures = Environment.GetEnvironmentVariable("ZEP_PICTURES");

    /// <summary>Until all has been shown, for a picture; a hurried player goes on before that.</summary>
    internal static readonly int LongLook = s_pictures == null ? HURRY : 170;

    /// <summary>Frames after which a press may be meant for a page.</summary>
    private const int HURRY = 21;

    private readonly GameBench m_game = new(cards: true);

    public RewardTests()
    {
        // The tests of this class begin in a main menu without news, so a reward window that opens
        // is their own.
        SignIn(m_game);
    }

    public void Dispose() => m_game.Dispose();

    [Fact]
    public void A_win_that_brings_a_new_rank_fills_the_bar_and_begins_the_next()
    {
        var gains = new EndOfGameGains();
        // The parts add up to the step from 270 to 332: 20 + 9 - 2 + 25 + 10 = 62. The old rank
        // ends at 300, so 30 of them fill the first bar and 32 go into the next.
        gains.SetPlayerRank(new(Xp: 270, 200, 300, Level: 8, 0, 8), new(Xp: 332, 300, 380, Level: 9, 0, 9),
            new() { Ratio = 1, MatchResultXp = 20, OvrinDestroyed = 3, OvrinDestroyedXp = 9, OwnOvrinDestroyed = 1, OwnOvrinDestroyedXp = -2, WinningStreak = 25, NewRankBonusXp = 10 }, isNewRank: true);
        gains.SetDailyWins(15, 2, 3);
        gains.SetStreak(2, 3);
        // Run only starts the coroutine; the window comes up and moves on as frames pass. One
        // panel a page puts the coins and the rank on pages of their own.
        GameSingleton.Instance.Run(new RewardWindow(CanvasLevel.Middle).Show(gains, EndFight.Win, panels: 1));
        var screen = m_game.See<RewardUI>(UIMenu.RewardUI);
        m_game.Bench.Frames(s_pictures == null ? 3 : 150);
        Picture("victory-coins");
        Assert.Equal([true, true, true, false, false], Enumerable.Range(1, 5).Select(static i => Scene.All<DailyWinUI>(inactive: true).Single().GetSlot(i).Rect.SceneObject.Active));
        // The places end at five, the count doesn't.
        m_game.Bench.Frames(200);
        var streak = Scene.All<StreakUI>().Single();
        // Asks the display directly for the step from five to six, which the gains above don't
        // contain.
        var sixth = GameSingleton.Instance.Run(streak.Display(5, 6));
        m_game.Bench.Frames(84);
        Picture("victory-sixth");
        m_game.Until(() => !sixth.Running, "the sixth win");
        Assert.Equal(GameSingleton.GetText("VICTORY_STREAK_TITLE", 6), streak.SceneObject.Below<Text>()!.Value);
        m_game.Click(screen, "continueButton");
        m_game.Until(() => GameBench.Has(screen, "progressBarXpText"), "the rank");
        // The page starts from the points before the fight, not from the new total.
        Assert.Equal("270 / 300", GameBench.Find<Text>(screen, "progressBarXpText").Value);
        m_game.Bench.Frames(100);
        Picture("rank-bar");
        // The new rank is celebrated above its own, empty bar, and the star leaves the number free.
        m_game.Until(() => GameBench.Find<Text>(screen, "newRankText").Transform.LocalScale.X > 0.9f, "the celebration");
        var (number, star) = (GameBench.Find<Text>(screen, "progressBarXpText"), GameBench.Find<RectTransform>(screen, "delta"));
        Picture("rank-new");
        Assert.Equal("300 / 380", number.Value);
        Assert.Equal("from 300", GameBench.Find<Text>(screen, "progressBarStartText").Value);
        // The upper edge of the number must not lie above the lower edge of the star. Both are
        // taken to world coordinates, as they hang in different rectangles; the 0.001 allows for
        // rounding.
        Assert.True(number.Rectangle.ToWorld(new(number.Rectangle.Rect.Max, 0)).Y <= star.ToWorld(new(star.Rect.Min, 0)).Y + 0.001f);
        m_game.Until(() => GameBench.Find<Text>(screen, "progressBarXpText").Value == "332 / 380", "the new rank");
        // Each part has a line of its own, in this order, and the loss keeps its sign.
        Assert.Equal(["+20", "+9", "-2", "+25", "+10"], Shown(screen, "value"));
        Assert.Equal("+62", GameBench.Find<Text>(screen, "deltaXp").Value);
        Picture("rank-up");
        m_game.Click(screen, "continueButton");
        m_game.Bench.Frames(60);
        Picture("season-chest");
    }

    /// <summary>
    /// Only the names go to the theory, which looks up the rest. A new entry in the table is a new
    /// case without further work.
    /// </summary>
    public static TheoryData<string> Pages => [.. s_pages.Keys];

    /// <summary>
    /// Each entry says how to fill the gains and how many pages must come of it. The number is part
    /// of the promise: eight additions share two pages, while the end of a season with its two
    /// gifts takes three.
    /// </summary>
    private static readonly Dictionary<string, (Action<EndOfGameGains> Gain, int Pages)> s_pages = new()
    {
        ["eight-at-once"] = (g =>
        {
            g.AddZubels(250);
            g.AddFragments(80);
            g.AddWheelToken(1);
            g.AddCards([3001, 3001, 3001]);
            g.AddCardBacks([101]);
            g.AddCustomisations([109]);
            g.AddBoosters([3, 3]);
            g.AddCards([3401]);
        }, 2),
        ["one-card"] = (g => g.AddCards([3401]), 1),
        ["customisations"] = (g => g.AddCustomisations([109, 303, 407, 206]), 1),
        ["packets"] = (g => g.AddBoosters([1, 2, 3, 4]), 1),
        ["god"] = (g => g.AddGodsUnlocked([God.Solunne]), 1),
        ["season-over"] = (g =>
        {
            g.SetEndOfSeason(23);
            g.AddZubels(100);
            g.AddBoosters([3, 3]);
        }, 3),
        ["one-card-learns"] = (g => g.SetEvolutiveCards(Learn((1, 210, 290))), 1),
        ["a-level-for-the-album"] = (g => g.SetEvolutiveCards(Learn((1, 150, 250))), 2),
        ["veteran"] = (g => g.SetPlayerRank(new(5000, 4800, 5000, 30, 90, 30), new(5020, 4800, 5000, 30, 86, 30), new(), false), 1),
        ["defeat"] = (g => g.SetPlayerRank(new(180, 100, 300, 12, 0, 12), new(165, 100, 300, 12, 0, 12), new() { MatchResultXp = -10, OwnOvrinDestroyed = 5, OwnOvrinDestroyedXp = -5 }, false), 1),
        ["unknown"] = (g =>
        {
            // Ids the game doesn't know must neither keep the window from opening nor from ending;
            // the zubels at the end are an ordinary gain beside them.
            g.AddCards([999999]);
            g.AddBoosters([77]);
            g.AddCustomisations([99999]);
            g.AddCardBacks([9999]);
            g.AddGodsUnlocked([God.Gorrim]);
            g.AddZubels(5);
        }, 1),
    };

    private static EvolutiveCardsModifications Learn(params (uint Card, int Before, int Now)[] cards)
    {
        // Each tuple gives the card, its points before and its points now. The new points go into
        // the card itself and the old ones beside it, so (1, 210, 290) is card 1 after a gain of
        // 80.
        var catalogue = ZepMain.DeckConfiguration!.Cards!;
        return new(catalogue, initial: false, cards.Select(c => new EvolutiveCardModification(new(catalogue, c.Card, c.Now), c.Before)), []);
    }

    [Theory]
    [MemberData(nameof(Pages))]
    public void Every_gain_has_its_place_and_the_window_ends_after_the_last(string name)
    {
        // Announced for each name, though only "unknown" adds this customisation; the others get
        // by without the error.
        LoggedErrors.Expect("customisation: 99999");
        var (gain, pages) = s_pages[name];
        var gains = new EndOfGameGains();
        gain(gains);
        bool isOver = false;
        new RewardDisplayHelper().Execute(gains, () => isOver = true);
        var screen = m_game.See<RewardUI>(UIMenu.RewardUI);
        Assert.Equal(pages, screen.PageCount);
        // Before each press the end must not have been told, and after the last one it must. So
        // the callback belongs to the last page and not to the opening of the window.
        for (int page = 1; page <= pages; page++)
        {
            Assert.False(isOver);
            m_game.Bench.Frames(s_pictures == null ? HURRY : 80); // a hurried player goes on before the panels stand
            Picture($"{name}-{page}");
            m_game.Click(screen, "continueButton");
        }
        m_game.Until(() => isOver, "the end");
        // The window is already gone when the caller hears of the end, so whatever he opens next
        // doesn't lie under it.
        Assert.Null(UICreator.Instance.GetUI<RewardUI>(UIMenu.RewardUI));
    }

    /// <summary>
    /// A gain of 80 points is news only if it crosses a level. From 150 to 230 it does, from 210 to
    /// 290 it doesn't, so the step lies above 150 and not above 210.
    /// </summary>
    [Theory]
    [InlineData(0, 80, false)]
    [InlineData(210, 290, false)]
    [InlineData(150, 230, true)]
    public void Practice_from_a_fight_is_news_only_with_a_level(int before, int now, bool isNews)
    {
        var gains = new EndOfGameGains();
        gains.SetPractice(Learn((1, before, now)));
        Assert.Equal(isNews, gains.HasReward);
    }

    /// <summary>After a fight the last page goes with its window.</summary>
    [Fact]
    public void The_counter_of_shards_leaves_with_their_page()
    {
        var gains = new EndOfGameGains();
        gains.AddFragments(40);
        var window = new RewardWindow(CanvasLevel.Middle);
        // With "stays" the window outlives its last page until its owner disposes of it. The
        // counter has to go with it, as nothing else would hide it.
        GameSingleton.Instance.Run(window.Show(gains, stays: true));
        var counter = UICreator.Instance.TopUI!.CurrencyCount;
        m_game.Until(() => counter.DisplayFragments, "the counter");
        window.Dispose();
        m_game.Bench.Frames(3);
        Assert.False(counter.DisplayFragments);
    }

    /// <summary>Of a double click the new card would be the victim.</summary>
    [Fact]
    public void A_hasty_press_skips_no_page()
    {
        // Three gains with one panel a page make three pages, so after two turns there is still
        // one that a hasty press could skip.
        var gains = new EndOfGameGains();
        gains.AddZubels(5);
        gains.AddCards([3401]);
        gains.AddCards([3001]);
        GameSingleton.Instance.Run(new RewardWindow(CanvasLevel.Middle).Show(gains, panels: 1));
        var screen = m_game.See<RewardUI>(UIMenu.RewardUI);
        m_game.Bench.Frames(HURRY);
        // The first press turns the page. The second comes three frames later, long before the 21
        // frames of HURRY, and must do nothing: page 1 after this pair, page 2 after the next.
        PressBeside();
        PressBeside();
        Assert.Equal(1, screen.Page);

        m_game.Bench.Frames(HURRY);
        PressBeside();
        PressBeside();
        Assert.Equal(2, screen.Page);

        // Presses at a point of the screen instead of a named button, as a player does who clicks
        // anywhere to go on.
        void PressBeside()
        {
            m_game.Bench.Press(100, 300);
            m_game.Bench.Release();
            m_game.Bench.Frames(3);
        }
    }

    private static IEnumerable<string> Shown(RewardUI screen, string name)
    {
        var texts = new List<Text>();
        // AllBelow fills the list it is given, so the texts come in the order of the scene, and
        // the caller can compare them as a sequence.
        screen.SceneObject.AllBelow(texts);
        return texts.Where(t => t.Name == name).Select(t => t.Value);
    }

    /// <summary>To the main menu, past what the first evening brings: it would be taken for what a test shows.</summary>
    internal static void SignIn(GameBench game)
    {
        game.SignIn();
        game.See<MainMenuUI>(UIMenu.MainMenuUI);
        // PassNews is called in each round and does the clearing; the other conditions are looked
        // at once it finds nothing more. The list pattern asks for exactly one everyday quest,
        // already rewarded, so its reward can't turn up in the middle of a test.
        game.Until(() => !GameBench.PassNews() && ZepMain.QuestManager.GetPlayerQuests(QuestType.EveryDay) is [{ QuestState: QuestStatus.Rewarded }]
            && MainMenuUI.GetDisplayableQuests(seen: false).Count == 0, "the end of the news");
    }

    /// <summary>Does something for the player on the server's thread.</summary>
    internal static void OnServer(GameBench game, Action<Realm, Client> action)
        => game.Server.Loop.Post(() => action(game.Server.Realm, game.Server.Realm.Online.Single()));

    internal static void Picture(string name)
    {
        // Without a folder this does nothing, so pictures may be asked for anywhere in a test
        // without slowing an ordinary run.
        if (s_pictures != null)
            Bench.Screenshot(Path.Combine(s_pictures, $"{name}.png"));
    }
}

/// <summary>
/// Plays evenings against a local server, each test with a bench of its own, as clock, deck and
/// graphics differ. Many of them pick a quest that is done once and gives a booster, and have the
/// server set its value to 999, far beyond the goal. The client then claims the reward and shows
/// it, and QuestManagerUI.Running tells whether that is still going on.
/// </summary>
public sealed class EveningTests
{
    /// <summary>Exchanged, done, paid and dealt anew at midnight, without leaving the menu.</summary>
    [Fact]
    public void A_day_of_quests()
    {
        // The clock stands one second before midnight and doesn't run by itself, so the day
        // changes exactly when the test moves it.
        var clock = new Calendar { Now = new(2026, 12, 24, 23, 59, 59, TimeSpan.Zero) };
        using var game = new GameBench(cards: true, clock: clock);
        RewardTests.SignIn(game);
        var menu = game.See<MainMenuUI>(UIMenu.MainMenuUI);
        var quests = ZepMain.QuestManager;

        // The game hasn't heard of this one, and fetches it.
        game.Until(() => quests.GetPlayerQuests(QuestType.Event).Exists(q => q.DisplayedName == "Ring Them In" && q.GetIllu() != null), "the quest from afar");

        // Kept from before the exchange, to tell afterwards which quests have stayed.
        var first = Dailies();
        Assert.Equal(3, first.Count);
        game.Until(() => GameBench.Has(menu, "displayResetButton"), "the list");
        game.Click(menu, "displayResetButton");
        game.Bench.Frames(5);
        game.Click(menu, "resetButton");
        // Two of the old ones are left and there are three again, so exactly one was replaced. The
        // count alone would hold before anything has happened.
        game.Until(() => Dailies().Count(first.Contains) == 2 && Dailies().Count == 3, "another quest");
        RewardTests.Picture("quest-exchanged");
        game.Bench.Frames(150);
        // The day's exchange is used up, so the button stays away until the new day brings it
        // back.
        Assert.False(GameBench.Has(menu, "displayResetButton"));

        var done = Dailies()[0];
        RewardTests.OnServer(game, (realm, client) => game.Server.Game.Handlers.Commands["quest/setValue"](client, [$"{done.Uuid}", "99"]));
        var rewards = game.See<RewardUI>(UIMenu.RewardUI);
        game.Bench.Frames(90);
        RewardTests.Picture("quest-paid");
        game.Click(rewards, "continueButton");
        game.Until(() => !ZepMain.QuestManagerUI.Running, "the end of the reward");
        Assert.Equal(QuestStatus.Rewarded, quests.GetPlayerQuests(q => q.Uuid == done.Uuid).Single().QuestState);
        // Dailies counts those that are Started; the paid one has dropped out, and nothing takes
        // its place on the same day.
        Assert.Equal(2, Dailies().Count);

        // Two seconds lead from 23:59:59 to 00:00:01 of the next day.
        clock.Now = clock.Now.AddSeconds(2);
        game.Until(() => Dailies().Count == 3, "the new day");
        game.Until(() => !GameBench.PassNews() && MainMenuUI.GetDisplayableQuests(seen: false).Count == 0, "the list of the new day");
        RewardTests.Picture("new-day");
        Assert.True(GameBench.Has(menu, "displayResetButton"));

        // Asks the manager anew at each call, so the conditions above see the present state and
        // not a list from earlier.
        List<PlayerQuest> Dailies() => quests.GetPlayerQuests(q => q is { QuestType: QuestType.Daily, QuestState: QuestStatus.Started });
    }

    [Fact]
    public void Quests_that_are_done_at_once_share_a_page_of_up_to_four()
    {
        using var game = new GameBench(cards: true);
        RewardTests.SignIn(game);
        // Takes five quests with exactly one reward each, and leaves out those that unlock a god,
        // so that a plain slip for each can be expected.
        var done = ZepMain.QuestManager.GetPlayerQuests(static q => q is { QuestState: QuestStatus.Started, IsHidden: false }
            && q.AllRewards() is [not GodUnlockedRewardItemData]).Take(5).ToList();
        // Has to be set before the server is told. Otherwise the first quest would be claimed
        // alone, while the other four are still on their way.
        ZepMain.QuestManagerUI.Freezed = true; // the server tells of them one by one
        RewardTests.OnServer(game, (realm, client) => done.ForEach(q => game.Server.Game.Handlers.Commands["quest/setValue"](client, [$"{q.Uuid}", "999"])));
        game.Until(static () => ZepMain.QuestManager.GetSucceedPlayerQuests().Count == 5, "five quests that are done");
        // All five are waiting now, so one claim takes them together.
        ZepMain.QuestManagerUI.Freezed = false;
        var pages = new List<int>();
        game.Until(() =>
        {
            // Looks at the window only while it is idle, since slips that are coming or going
            // would be counted wrongly.
            if (UICreator.Instance.GetUI<RewardUI>(UIMenu.RewardUI) is var rewards && rewards != null && rewards.CurrentState == AnimatedMenu.State.IDLE)
            {
                game.Bench.Frames(RewardTests.LongLook);
                RewardTests.Picture($"quests-done-{pages.Count}");
                var slips = new List<ChallengeUI>();
                rewards.SceneObject.AllBelow(slips);
                pages.Add(slips.Count(static s => s.SceneObject.ActiveInScene));
                game.Click(rewards, "continueButton");
                // Gives the page time to leave, so that it isn't counted a second time in the next
                // round.
                game.Bench.Frames(20);
            }
            return pages.Sum() >= 5 && !ZepMain.QuestManagerUI.Running;
        }, "the end of the rewards");
        // Five slips, at most four to a page: 4 and then 1.
        Assert.Equal([4, 1], pages);
        Assert.Empty(ZepMain.QuestManager.GetSucceedPlayerQuests());
    }

    /// <summary>What the server has paid is neither lost nor paid again.</summary>
    [Fact]
    public void A_program_that_ends_before_a_reward_is_seen_loses_nothing()
    {
        using var game = new GameBench(cards: true);
        RewardTests.SignIn(game);
        var done = ZepMain.QuestManager.GetPlayerQuests(static q => q.QuestType == QuestType.Once && q.FirstReward() is BoosterRewardItemData)[0];
        RewardTests.OnServer(game, (realm, client) => game.Server.Game.Handlers.Commands["quest/setValue"](client, [$"{done.Uuid}", "999"]));
        game.See<RewardUI>(UIMenu.RewardUI);
        // The window is open but nobody has pressed, so the server has paid and the player hasn't
        // finished looking.
        game.Restart();
        game.See<MainMenuUI>(UIMenu.MainMenuUI);
        game.Until(() => ZepMain.QuestManager.GetPlayerQuests(q => q == done) is [{ QuestState: QuestStatus.Rewarded }], "the quests");
        // Exactly one booster: none would mean that the reward was lost, two that it was paid
        // again.
        Assert.Equal(1, ZepMain.PlayerProfile!.TotalBoosters);
        Assert.Empty(ZepMain.QuestManager.GetSucceedPlayerQuests());
    }

    /// <summary>The claim is made again, but the reward is given and seen once.</summary>
    [Fact]
    public void A_claim_that_waits_too_long_is_made_again()
    {
        using var game = new GameBench(GraphicsMode.None, cards: true);
        RewardTests.SignIn(game);
        var done = ZepMain.QuestManager.GetPlayerQuests(static q => q.QuestType == QuestType.Once && q.FirstReward() is BoosterRewardItemData)[0];
        RewardTests.OnServer(game, (realm, client) => game.Server.Game.Handlers.Commands["quest/setValue"](client, [$"{done.Uuid}", "999"]));
        // While it is held, the server answers nothing. It is let go at the end of the block, and
        // finds the first claim and the repeated one.
        using (game.HoldServer())
        {
            game.Until(() => ZepMain.QuestManagerUI.Running, "the claim");
            // 660 frames are longer than the client waits for an answer, so it claims again within
            // this time.
            game.Bench.Frames(11 * 60);
        }
        game.Click(game.See<RewardUI>(UIMenu.RewardUI), "continueButton");
        game.Until(() => !ZepMain.QuestManagerUI.Running, "the end of the reward");
        // The window may be closed before the server has answered the second claim, so the list
        // gets a moment to become empty.
        game.Until(() => ZepMain.QuestManager.GetSucceedPlayerQuests().Count == 0, "the server's word");
        Assert.Equal(1, ZepMain.PlayerProfile!.TotalBoosters);
        game.Until(() => !GameBench.PassNews() && MainMenuUI.GetDisplayableQuests(seen: false).Count == 0, "what follows");
        // Starting on the way to a fight shows that no window and no waiting claim is left over
        // the menu.
        game.Click(game.See<MainMenuUI>(UIMenu.MainMenuUI), "playButton");
        game.See<MatchmakingUI>(UIMenu.MatchmakingUI);
    }

    /// <summary>A lesson that was bought brings the level's gifts right there.</summary>
    [Fact]
    public void A_level_in_the_collection_shows_what_it_brings()
    {
        using var game = new GameBench(cards: true);
        RewardTests.SignIn(game);
        game.Click(game.See<MainMenuUI>(UIMenu.MainMenuUI), "collectionButton");
        game.See<AnimatedMenu>(UIMenu.CardCollectionUI);
        RewardTests.OnServer(game, (realm, client) => game.Server.Game.Handlers.Commands["player/cardXP"](client, ["1", "250"]));
        var rewards = game.See<RewardUI>(UIMenu.RewardUI);
        game.Bench.Frames(90);
        RewardTests.Picture("level-in-collection");
        // All that the level brings stands on one page, with a panel for each of its five gifts.
        Assert.Equal((1, 5), (rewards.PageCount, Scene.All<OfferingRewardUI>().Count()));
        game.Click(rewards, "continueButton");
        game.Until(() => !ZepMain.QuestManagerUI.Running, "the end of the reward");
        // The gifts count as new in the collection, too, so the player finds there what the window
        // has shown him.
        Assert.Equal(5, ZepMain.OfferingsManager.NewlyOwnedCount);
    }

    /// <summary>For the first god, before the player knows any other.</summary>
    [Fact]
    public void The_first_god_stands_alone_then_among_all()
    {
        using var game = new GameBench(cards: true);
        RewardTests.SignIn(game);
        var gains = new EndOfGameGains();
        gains.AddZubels(1);
        // The one zubel only serves to open a reward window, which the god's panel needs as its
        // parent.
        new RewardDisplayHelper().Execute(gains);
        var window = game.See<RewardUI>(UIMenu.RewardUI);
        // The loaded object is a pattern, so a copy of it is placed in the window. It gets its god
        // and its wait before it is opened.
        var panel = AssetBundleManager.LoadAssetImmediate<SceneObject>(RewardsUIBuilder.RewardBundle, "GodReward2")!.Get<GodUnlockRewardUI2>()!.Copy(window.Transform);
        panel.SetInfo(God.Grask, waitDuration: 0.5f);
        panel.Open();
        game.Until(() => GameBench.Has(window, "unlockedDecksGO"), "all gods");
        game.Bench.Frames(30);
        RewardTests.Picture("first-god");
        Assert.Equal(11, Scene.All<UnlockableDeckSlot>().Count()); // he himself, and ten
    }

    /// <summary>All that was said of the quest is then gone through again.</summary>
    [Fact]
    public void A_quest_that_is_paid_is_not_claimed_when_the_account_is_told_again()
    {
        using var game = new GameBench(GraphicsMode.None, cards: true);
        RewardTests.SignIn(game);
        var done = ZepMain.QuestManager.GetPlayerQuests(static q => q.QuestType == QuestType.Once && q.FirstReward() is BoosterRewardItemData)[0];
        RewardTests.OnServer(game, (realm, client) => game.Server.Game.Handlers.Commands["quest/setValue"](client, [$"{done.Uuid}", "999"]));
        game.Click(game.See<RewardUI>(UIMenu.RewardUI), "continueButton");
        game.Until(static () => !ZepMain.QuestManagerUI.Running && ZepMain.QuestManager.GetSucceedPlayerQuests().Count == 0, "the end of the reward");
        // A new account brings a new profile object, so a different one is the sign that it has
        // arrived.
        var before = ZepMain.PlayerProfile;
        // Sends the stored account without being asked, on the same link, so the quests are told
        // again while the client is in the menu.
        RewardTests.OnServer(game, static (realm, client) => client.Send(realm.Accounts.Find(client.Account)));
        game.Until(() => ZepMain.PlayerProfile != before, "the account again");
        Assert.False(ZepMain.QuestManagerUI.Running);
        // The quest is still known and still paid. That nothing is running alone would also hold
        // if the list had been lost.
        Assert.Equal(QuestStatus.Rewarded, ZepMain.QuestManager.GetPlayerQuests(q => q.Uuid == done.Uuid).Single().QuestState);
    }

    /// <summary>The last word of a link may have its turn when there is another one already, and the account not yet.</summary>
    [Fact]
    public void What_is_done_as_the_link_is_lost_is_paid_in_sight()
    {
        using var game = new GameBench(GraphicsMode.None, cards: true);
        RewardTests.SignIn(game);
        game.See<MainMenuUI>(UIMenu.MainMenuUI);
        var done = ZepMain.QuestManager.GetPlayerQuests(static q => q.QuestType == QuestType.Once && q.FirstReward() is BoosterRewardItemData)[0];
        bool isBusy = true;
        // Keeps the sequencer occupied, so the news of the quest waits in it until after the link
        // has been lost.
        GameSingleton.Instance.Sequencer.Enqueue(BeBusy());
        RewardTests.OnServer(game, (realm, client) => game.Server.Game.Handlers.Commands["quest/setValue"](client, [$"{done.Uuid}", "999"]));
        game.Bench.Frames(30);
        game.LoseLink();
        // Time enough for another link, while the old message is still waiting its turn.
        game.Bench.Frames(60);
        // The coroutine reads this same variable at each step, so the change ends it and lets the
        // waiting message through.
        isBusy = false;
        game.See<RewardUI>(UIMenu.RewardUI);

        IEnumerator BeBusy()
        {
            while (isBusy)
                yield return null;
        }
    }

    /// <summary>As after a night in which the computer has slept: a quest was done, and there is a new one.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_new_link_brings_a_reward_or_a_letter_but_not_both_at_once(bool isDue)
    {
        using var game = new GameBench(GraphicsMode.None, cards: true, clock: new Calendar { Now = new(2026, 12, 24, 12, 0, 0, TimeSpan.Zero) });
        // The letter and the rewards of the first evening are used up, and two rounds through the
        // collection bring out whatever still follows. Otherwise the news at the end could be
        // something old.
        SeeLetter(game);
        game.TakeRewards();
        GoAndComeBack(game);
        game.TakeRewards();
        GoAndComeBack(game);
        var done = ZepMain.QuestManager.GetPlayerQuests(static q => q.QuestType == QuestType.Once && q.FirstReward() is BoosterRewardItemData)[0];
        var dealt = ZepMain.QuestManager.GetPlayerQuests(QuestType.Event)[0];
        // Decides for each message of the server what goes out in its place: an empty list
        // swallows it. Here the client isn't told of changes to quests, though the server makes
        // them.
        game.Server.Misbehaviour.Stranger = static message => message is UpdatePlayerQuestEvent or RemoveQuestEvent ? [] : [new(message)];
        RewardTests.OnServer(game, (_, client) =>
        {
            game.Server.Game.Handlers.Commands["quest/restart"](client, [$"{dealt.Uuid}"]);
            if (isDue)
                game.Server.Game.Handlers.Commands["quest/setValue"](client, [$"{done.Uuid}", "999"]);
        });
        game.Bench.Frames(30);
        // Lifted before the link is lost, so the next sign-in tells the client at once of all that
        // happened in between.
        game.Server.Misbehaviour.Stranger = null;
        game.LoseLink();
        game.Until(() => UICreator.Instance.GetUI<RewardUI>(UIMenu.RewardUI) != null || UICreator.Instance.GetUI<QuestUI>(UIMenu.EndGameQuests) != null, "the news");
        game.Bench.Frames(60);
        // Exactly one of the two is open: the reward if one is due, otherwise the letter.
        Assert.Equal((isDue, !isDue), (UICreator.Instance.GetUI<RewardUI>(UIMenu.RewardUI) != null, UICreator.Instance.GetUI<QuestUI>(UIMenu.EndGameQuests) != null));
    }

    [Fact]
    public void A_claim_that_is_never_answered_holds_nobody_up_for_long()
    {
        LoggedErrors.Expect("Claim rewards timeout");
        using var game = new GameBench(GraphicsMode.None, cards: true);
        RewardTests.SignIn(game);
        game.See<MainMenuUI>(UIMenu.MainMenuUI);
        // Swallows just the answer to a claim. Other updates still pass, or the client wouldn't
        // learn that the quest is done.
        game.Server.Misbehaviour.Stranger = static message => message is UpdatePlayerQuestEvent { Reason: UpdatePlayerQuestEvent.Types.UpdateReason.ClaimReward } ? [] : [new(message)];
        var done = ZepMain.QuestManager.GetPlayerQuests(static q => q.QuestType == QuestType.Once && q.FirstReward() is BoosterRewardItemData)[0];
        RewardTests.OnServer(game, (realm, client) => game.Server.Game.Handlers.Commands["quest/setValue"](client, [$"{done.Uuid}", "999"]));
        game.Until(static () => ZepMain.QuestManagerUI.Running, "the claim");
        game.Until(static () => !ZepMain.QuestManagerUI.Running, "its end", minutes: 0.5);
        // The claim must not begin again right after its end, or the player would be held up once
        // more.
        game.Bench.Frames(60);
        Assert.False(ZepMain.QuestManagerUI.Running);
    }

    /// <summary>His successor would find them over the sign-in.</summary>
    [Fact]
    public void Who_signs_out_takes_his_rewards_along()
    {
        using var game = new GameBench(GraphicsMode.None, cards: true);
        RewardTests.SignIn(game);
        game.Click(game.See<MainMenuUI>(UIMenu.MainMenuUI), "collectionButton");
        game.See<AnimatedMenu>(UIMenu.CardCollectionUI);
        RewardTests.OnServer(game, (realm, client) => game.Server.Game.Handlers.Commands["player/cardXP"](client, ["1", "250"]));
        game.See<RewardUI>(UIMenu.RewardUI);
        // The guest is forgotten before the link is closed, so that the sign-in that follows is
        // somebody else's.
        PlayerPreferences.ForgetGuest();
        ZepMain.Connection!.ManualDisconnect();
        game.SignIn("Odo");
        // The new player reaches his menu although a reward window was open when the other one
        // left.
        game.See<MainMenuUI>(UIMenu.MainMenuUI);
    }

    /// <summary>The fight wouldn't wait for the player.</summary>
    [Fact]
    public void No_reward_comes_while_an_opponent_is_looked_for()
    {
        using var game = new GameBench(GraphicsMode.None, cards: true);
        RewardTests.SignIn(game);
        game.Click(game.See<MainMenuUI>(UIMenu.MainMenuUI), "playButton");
        var choice = game.See<MatchmakingUI>(UIMenu.MatchmakingUI);
        game.Click(choice, "rightButton");
        game.Bench.Frames();
        game.Click(choice, "playButton");
        var done = ZepMain.QuestManager.GetPlayerQuests(static q => q.QuestType == QuestType.Once && q.FirstReward() is BoosterRewardItemData)[0];
        RewardTests.OnServer(game, (realm, client) => game.Server.Game.Handlers.Commands["quest/setValue"](client, [$"{done.Uuid}", "999"]));
        game.Until(() => ZepMain.QuestManager.GetSucceedPlayerQuests().Count == 1, "the quest");
        // The quest must be done while the opponent is still being looked for; with a fight
        // already there, the test would prove nothing.
        Assert.Null(ZepMain.Fight);
        // Shows the reward directly, past the check that holds back new claims. It has to give way
        // all the same when the fight comes.
        GameSingleton.Instance.Run(RewardClaims.ShowQuests([done])); // as if it had been claimed before, and answered late
        game.Until(() => ZepMain.Fight != null, "the fight");
        Assert.False(ZepMain.QuestManagerUI.Running);
        game.See<MulliganUI>(UIMenu.MulliganUI);
        // Neither a claim nor a window may be left when the hand is to be chosen.
        Assert.False(RewardClaims.IsAsking);
        Assert.Null(UICreator.Instance.GetUI<RewardUI>(UIMenu.RewardUI));
        // Held back doesn't mean lost: back in the main menu the reward comes after all.
        MainStateMachine.Instance!.Goto<MainMenuState>();
        game.See<RewardUI>(UIMenu.RewardUI);
    }

    /// <summary>It would come out of the blue amid other things.</summary>
    [Theory]
    [InlineData("A bonus from the album", "quest/setValue", "12", "999")] // no list has announced it
    [InlineData("The season is over", "season/end")]
    public void Who_looks_through_his_cards_is_paid_in_the_main_menu(string title, string command, params string[] arguments)
    {
        using var game = new GameBench(cards: true);
        RewardTests.SignIn(game);
        game.Click(game.See<MainMenuUI>(UIMenu.MainMenuUI), "collectionButton");
        game.See<AnimatedMenu>(UIMenu.CardCollectionUI);
        RewardTests.OnServer(game, (_, client) => game.Server.Game.Handlers.Commands[command](client, arguments));
        // A command fills one of the two lists, either the quests that are done or the seasons to
        // be paid, so a sum of 1 fits both cases.
        game.Until(static () => ZepMain.QuestManager.GetSucceedPlayerQuests().Count + ZepMain.PlayerProfile!.SeasonsToReward.Count == 1, "the news of it");
        game.Bench.Frames(60);
        // The client knows of the reward by now, and still shows nothing while the collection is
        // open.
        Assert.False(ZepMain.QuestManagerUI.Running);
        // Leaves the collection for the main menu, which is what lets the reward come.
        game.Bench.Key(Key.Escape);
        game.See<RewardUI>(UIMenu.RewardUI);
        game.Bench.Frames(90);
        // Takes the part before the slash, so "quest/setValue" gives "paid-after-quest" and
        // "season/end" gives "paid-after-season".
        RewardTests.Picture($"paid-after-{command[..command.IndexOf('/', StringComparison.Ordinal)]}");
        Assert.Contains(Scene.All<Text>(), t => t.Value.StartsWith(title, StringComparison.Ordinal));
    }

    /// <summary>Below the wheel nobody could take it, and the prize would wait for its turn.</summary>
    [Fact]
    public void A_quest_that_is_done_at_the_wheel_is_paid_after_it()
    {
        using var game = new GameBench(GraphicsMode.None, cards: true);
        game.Click(SeeLetter(game), "continueButton");
        game.TakeRewards();
        // One round through the collection with nothing left to show, so whatever comes up at the
        // wheel was caused there.
        GoAndComeBack(game);
        game.Click(game.See<MainMenuUI>(UIMenu.MainMenuUI), "wheelButton");
        var wheel = game.See<EllundicWheelUI>(UIMenu.EllundicWheelUI);
        // Nor does a letter come, whose end would let the reward in.
        var dealt = MainMenuUI.GetDisplayableQuests(seen: true)[0];
        RewardTests.OnServer(game, (_, client) => game.Server.Game.Handlers.Commands["quest/restart"](client, [$"{dealt.Uuid}"]));
        game.Bench.Frames(60);
        Assert.Null(UICreator.Instance.GetUI<QuestUI>(UIMenu.EndGameQuests));
        var done = ZepMain.QuestManager.GetPlayerQuests(static q => q.QuestType == QuestType.Once && q.FirstReward() is BoosterRewardItemData)[0];
        RewardTests.OnServer(game, (realm, client) => game.Server.Game.Handlers.Commands["quest/setValue"](client, [$"{done.Uuid}", "999"]));
        game.Until(() => ZepMain.QuestManager.GetSucceedPlayerQuests().Count == 1, "the quest");
        // The prize of the wheel uses the same reward window and must get it first, although the
        // quest was done before the turn.
        game.Click(wheel, "playButton");
        game.Click(game.See<RewardUI>(UIMenu.RewardUI), "continueButton");
        game.Until(() => !wheel.Freezed, "the end of the turn");
        // The end of the prize must not start the claim either; it waits until the wheel has been
        // closed.
        Assert.False(ZepMain.QuestManagerUI.Running);
        wheel.Close();
        game.Until(() => ZepMain.QuestManagerUI.Running, "the reward");
    }

    /// <summary>The keys that go on open the chat and the menu, too, when nothing lies over them.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Who_presses_a_key_once_too_often_opens_nothing(bool isEscape)
    {
        var key = isEscape ? Key.Escape : Key.Return;
        using var game = new GameBench(GraphicsMode.None, cards: true);
        SeeLetter(game);
        // Presses the key every 12 frames until nothing is left to close. The quest that has been
        // seen proves that the letter was really read, and not just that none had come yet.
        game.Until(() =>
        {
            game.Bench.Key(key);
            game.Bench.Frames(12);
            return !ZepMain.QuestManagerUI.Running && UICreator.Instance.GetUI<QuestUI>(UIMenu.EndGameQuests) == null
                && ZepMain.QuestManager.GetPlayerQuests(static q => q is { QuestType: QuestType.Once, Seen: true }).Count > 0;
        }, "the end of the news");
        // This is the press too many: no news takes it any more, so it reaches the menu.
        game.Bench.Key(key);
        game.Bench.Frames(5);
        Assert.False(UICreator.Instance.GetUI<ChatUI>(UIMenu.ChatUI)!.IsOpen || UICreator.Instance.TopUI!.GameMenu.IsOpen);
    }

    [Fact]
    public void Of_two_rewards_at_once_one_waits()
    {
        using var game = new GameBench(GraphicsMode.None, cards: true);
        RewardTests.SignIn(game);
        var over = new List<int>();
        // Both are started before a frame has passed. Each callback notes the number of its own
        // round, so the list shows the order in which they ended.
        foreach (int zubels in new[] { 1, 2 })
        {
            var gains = new EndOfGameGains();
            gains.AddZubels(zubels);
            new RewardDisplayHelper().Execute(gains, () => over.Add(zubels));
        }
        for (int i = 1; i <= 2; i++)
        {
            // While window i is up, only those before it may have ended. Without this a callback
            // that comes too early would go unnoticed.
            game.Until(() => UICreator.Instance.GetUI<RewardUI>(UIMenu.RewardUI) is var ui && ui != null && ui.CurrentState == AnimatedMenu.State.IDLE && over.Count == i - 1, "a reward");
            game.Click(UICreator.Instance.GetUI<RewardUI>(UIMenu.RewardUI)!, "continueButton");
            game.Until(() => over.Count == i, "its end");
        }
        Assert.Equal([1, 2], over);
    }

    /// <summary>The last of two fights, lost or not.</summary>
    [Fact]
    public void A_quest_that_a_fight_completes_is_paid_after_it()
    {
        const uint PLAY_TWO = 19;
        // Creatures that walk and strike, one of which learns: with other decks the computer may run out of cards before it has won.
        using var game = new GameBench(cards: true, deck: [3001, 3002, 3006, 3031], fights: new() { RelicLife = 1, ThinkingTime = TimeSpan.FromMilliseconds(20) });
        // The guest is created and given his state before the client signs in, so the client gets
        // it with the account as if it were from an earlier evening.
        var (guest, password) = game.Server.Accounts.CreateGuest("en", "Pip");
        // One of the two fights is already counted, so the fight below completes the quest.
        game.Server.Accounts.Save(guest, new UpdatePlayerQuestEvent { QuestInfos = { new QuestInfo { QuestId = PLAY_TWO, State = QuestState.Running, Value = 1, Seen = true } } });
        game.Server.Accounts.Keep(guest, new QuestLog { Day = DateTime.UtcNow.Date });
        (PlayerPreferences.UseGuest, PlayerPreferences.GuestLogin, PlayerPreferences.GuestPassword, PlayerPreferences.AutoLogin) = (true, guest.Login, password, true);
        var player = new FightWalk(game);
        player.LeaveMainMenu();
        // The speed is static. It is set back to 1 right after the fight, as the pages that follow
        // are timed in frames.
        Clock.Scale = 5; // it is a long fight
        player.Play(Moment.Turn);
        game.Click(player.LetHimWin(), "continueButton");
        Clock.Scale = 1;
        var pages = new List<string>();
        game.Until(() =>
        {
            var rewards = UICreator.Instance.GetUI<RewardUI>(UIMenu.RewardUI);
            // A window that has turned its last page may still be idle for a moment. The
            // comparison of the pages keeps it from being counted and pressed again.
            if (rewards != null && rewards.CurrentState == AnimatedMenu.State.IDLE && rewards.Page < rewards.PageCount)
            {
                game.Bench.Frames(RewardTests.LongLook);
                RewardTests.Picture($"after-fight-{pages.Count}");
                // Quest pages are known by their tick and noted by title, others as an empty text.
                // So the expected list reads: first a page without a quest, then the quest.
                pages.Add(GameBench.Has(rewards, "tickImage") ? GameBench.Find<Text>(rewards, "title").Value : "");
                game.Click(rewards, "continueButton");
                game.Bench.Frames(20);
            }
            return FightWalk.IsOpen<MatchmakingUI>(UIMenu.MatchmakingUI);
        }, "the choice of decks");
        Assert.Equal(["", "STRETCH YOUR LEGS"], pages); // points and the quest; who plays no card teaches none
        Assert.Equal(530u, ZepMain.PlayerProfile!.Zubels);
        Assert.Empty(ZepMain.QuestManager.GetSucceedPlayerQuests());
    }

    [Fact]
    public void A_season_that_is_over_is_paid_at_once()
    {
        using var game = new GameBench(cards: true);
        RewardTests.SignIn(game);
        // Some servers don't say which season they pay.
        game.Server.Misbehaviour.Stranger = static m => [new(m is RewardsForSeasonEvent { SeasonId: not 99 } paid ? new RewardsForSeasonEvent(paid) { SeasonId = 0 } : m)];
        // Order matters: the two late answers come before the season ends, and the rank is set
        // before that, because it decides the pay.
        RewardTests.OnServer(game, (realm, client) =>
        {
            // What an earlier claim was told too late isn't taken for the answer.
            client.Send(new RewardsForSeasonEvent { SeasonId = 99 });
            client.Send(new RewardForSeasonErrorEvent());
            var commands = game.Server.Game.Handlers.Commands;
            commands["player/seasonRank"](client, ["22"]);
            commands["season/end"](client, []);
        });
        var rewards = game.See<RewardUI>(UIMenu.RewardUI);
        game.Bench.Frames(90);
        RewardTests.Picture("season-ended");
        Assert.Contains(Scene.All<Text>(), static t => t.Value.Contains("for rank 22", StringComparison.Ordinal));
        // Read while the window is still open: the money is in the account before the player has
        // seen the last page.
        uint zubels = ZepMain.PlayerProfile!.Zubels;
        // Each page gets one press, so the window has to be through after PageCount of them.
        for (int page = 0; page < rewards.PageCount; page++)
        {
            game.Click(rewards, "continueButton");
            game.Bench.Frames(30);
            RewardTests.Picture($"season-ended-{page}");
        }
        game.Until(() => !ZepMain.QuestManagerUI.Running, "the end of the reward");
        Assert.Empty(ZepMain.PlayerProfile.SeasonsToReward);
        // Rank 22 becomes 11 with the new season, yet the window spoke of the 22 that was paid.
        Assert.Equal((11, 730u), (ZepMain.PlayerProfile.PlayerRank!.Level, zubels));
    }

    [Fact]
    public void Cards_that_have_changed_are_shown_once()
    {
        using var game = new GameBench(cards: true);
        var (guest, password) = game.Server.Accounts.CreateGuest("en", "Pip");
        // An old version is noted for the guest before his first sign-in, so the cards changed
        // since then are news to him.
        game.Server.Accounts.Save(guest, new VersionModificationEvent { LastSeenVersionId = 1 });
        (PlayerPreferences.UseGuest, PlayerPreferences.GuestLogin, PlayerPreferences.GuestPassword, PlayerPreferences.AutoLogin) = (true, guest.Login, password, true);
        game.Until(() => !GameBench.PassNews() && UICreator.Instance.GetUI<CompensationSummaryUI>(UIMenu.CompensationSummaryUI) is var found && found != null
            && found.CurrentState == AnimatedMenu.State.IDLE, "the changed cards");
        var summary = game.See<CompensationSummaryUI>(UIMenu.CompensationSummaryUI);
        game.Bench.Frames(60);
        RewardTests.Picture("compensation");
        // While the summary is open, rewards are held back so that none covers it; closing it lets
        // them go on.
        Assert.True(ZepMain.QuestManagerUI.Freezed);
        // There is still time, but he has none of those that can be recycled.
        var version = ZepMain.PlayerProfile!.VersionManager;
        // Moves the end three days ahead and fills the window again. Still no remaining time is
        // shown, since there is nothing he could recycle.
        version.SetCurrentVersion(version.CurrentVersion, Clock.UtcNow.AddDays(3));
        summary.Init();
        string advice = GameBench.Find<Text>(summary, "adviceText").Value;
        Assert.Equal(("We have mended a few cards. Have a look.", ""), (advice, GameBench.Find<Text>(summary, "remainingTimeText").Value));
        // The open window has to change its texts by itself; it isn't filled again here.
        GameSingleton.Instance.ChangeLanguage("FR");
        game.Until(() => GameBench.Find<Text>(summary, "adviceText").Value != advice, "the other language");
        game.Click(summary, "closeButton");
        game.Until(() => !ZepMain.QuestManagerUI.Freezed && ZepMain.PlayerProfile!.VersionManager.IsUpToDate, "the rest");
        // The client's own state isn't enough: the version must be stored at the server, or the
        // summary would return at the next sign-in.
        game.Until(() => game.Server.Accounts.Load<VersionModificationEvent>(guest).LastSeenVersionId > 1, "the server's note");
    }

    /// <summary>No reward is due that would give the summary its time; nothing else may lie over it, or end it.</summary>
    [Fact]
    public void Changed_cards_stay_until_they_have_been_seen()
    {
        using var game = new GameBench(cards: true);
        game.SignIn();
        game.See<MainMenuUI>(UIMenu.MainMenuUI);
        // Noted only after the first sign-in, so the summary comes with the restart and not among
        // the news of the first evening.
        game.Server.Accounts.Save(game.Server.Accounts.Find(ZepMain.PlayerProfile!.AccountId)!, new VersionModificationEvent { LastSeenVersionId = 1 });
        game.Restart();
        game.Until(() => UICreator.Instance.GetUI<CompensationSummaryUI>(UIMenu.CompensationSummaryUI) is var found && found != null
            && found.CurrentState == AnimatedMenu.State.IDLE, "the changed cards");
        game.Bench.Frames(60);
        Assert.Null(UICreator.Instance.GetUI<QuestUI>(UIMenu.EndGameQuests));
        // Being shown doesn't count as having been seen; that takes the press on the close button.
        Assert.False(ZepMain.PlayerProfile!.VersionManager.IsUpToDate);
        Assert.Single(Scene.All<CompensationSummaryUI>());
        var before = ZepMain.PlayerProfile;
        game.LoseLink();
        // The new profile shows that the account has come over the new link, and the message about
        // the lost one must be gone before anything below it can be pressed.
        game.Until(() => ZepMain.PlayerProfile != before && UICreator.Instance.GetUI<PopupInfoUI>(UIMenu.PopupInfoUI) == null, "the account");
        game.Bench.Frames(60);
        // The window is looked up again, because the one from before the loss may have been
        // replaced.
        game.Click(UICreator.Instance.GetUI<CompensationSummaryUI>(UIMenu.CompensationSummaryUI)!, "closeButton");
        game.Until(static () => ZepMain.PlayerProfile!.VersionManager.IsUpToDate, "the end of the summary");
        game.Bench.Frames(60);
        // A second summary, opened when the account was told again, would still be standing here.
        Assert.Empty(Scene.All<CompensationSummaryUI>());
    }

    /// <summary>Whoever looks in gets something, and hears what there is to do.</summary>
    [Fact]
    public void The_first_evening_begins_with_a_reward_and_the_list_and_new_quests_wait_for_the_next_return()
    {
        using var game = new GameBench(cards: true);
        game.SignIn();
        var rewards = game.See<RewardUI>(UIMenu.RewardUI);
        game.Bench.Frames(60);
        RewardTests.Picture("quest-done");
        Assert.Equal("Good Evening!".ToUpperInvariant(), GameBench.Find<Text>(rewards, "title").Value);
        game.Click(rewards, "continueButton");
        game.Until(() => MainMenuUI.GetDisplayableQuests(seen: false).Count == 0, "the list");
        game.Bench.Frames(60);
        RewardTests.Picture("quest-list");
        // The list has shown the quests, so no letter may tell of them on the same visit to the
        // menu.
        Assert.Null(UICreator.Instance.GetUI<QuestUI>(UIMenu.EndGameQuests));
        var quests = ComeBack(game);
        game.Bench.Frames(30);
        RewardTests.Picture("new-quest");

        // The second of two clicks lands on a page that leaves, not on the menu below.
        var menu = UICreator.Instance.GetUI<MainMenuUI>(UIMenu.MainMenuUI)!;
        // Three frames after the press the letter is still leaving, so the click on the shop has
        // to end on it. Had the menu got the click, it wouldn't be idle 60 frames later.
        game.Click(quests, "continueButton");
        game.Bench.Frames(3);
        game.Click(menu, "shopButton");
        game.Bench.Frames(60);
        Assert.Equal(AnimatedMenu.State.IDLE, menu.CurrentState);
        game.Until(() => !GameBench.PassNews(), "the end of the news");
        Assert.Empty(ZepMain.QuestManager.GetSucceedPlayerQuests());
    }

    /// <summary>Whoever has turned the first page of a pile away has been told of the pile.</summary>
    [Fact]
    public void Only_a_quest_that_comes_later_brings_another_letter()
    {
        using var game = new GameBench(GraphicsMode.None, cards: true);
        var letter = SeeLetter(game);
        Assert.False(GameBench.Has(letter, "pile")); // no page follows
        var pile = ZepMain.QuestManager.GetPlayerQuests(static q => q is { QuestType: QuestType.Once, QuestState: QuestStatus.Started, IsHidden: false });
        // Several quests are waiting, though the letter shows no page to follow; otherwise the
        // missing pile would prove nothing.
        Assert.True(pile.Count > 1);
        game.Click(letter, "continueButton");
        // One press clears the whole pile from the new quests, not just the one on the page.
        game.Until(static () => ZepMain.QuestManager.GetNewPlayerQuests().Count == 0, "the news of it");
        game.TakeRewards();
        GoAndComeBack(game);
        game.Bench.Frames(200);
        Assert.Null(UICreator.Instance.GetUI<QuestUI>(UIMenu.EndGameQuests));

        var listed = MainMenuUI.GetDisplayableQuests(seen: true)[0];
        // Dealing a quest again makes it new. The letter must then come while the menu is open,
        // without leaving it first.
        RewardTests.OnServer(game, (_, client) => game.Server.Game.Handlers.Commands["quest/restart"](client, [$"{listed.Uuid}"]));
        game.See<QuestUI>(UIMenu.EndGameQuests);
    }

    [Fact]
    public void A_letter_names_what_is_in_its_chest()
    {
        const uint CRAFT_A_CARD = 11;
        using var game = new GameBench(cards: true);
        var letter = SeeLetter(game);
        // Puts a chosen quest into the slip of the open letter, so the test doesn't depend on
        // which quest the server happens to deal.
        Scene.All<ChallengeUI>().First(static c => c.SceneObject.Above<QuestUI>() != null)
            .SetInfo(new(new() { QuestId = CRAFT_A_CARD }, ZepMain.QuestManager.GetQuestData(CRAFT_A_CARD)!), dailyResetAvailable: false, reward: false);
        game.Bench.Frames(30);
        RewardTests.Picture("quest-chest");
        Assert.Matches(@"^\d+ shards\n\w", GameBench.Find<Text>(letter, "gainDescription").Value);

        const uint LONGEST_NIGHTS = 15;
        // The game doesn't know this quest yet. The import runs on while frames pass, so the data
        // has to be waited for before the slip can show it.
        ExtraQuestFromServerImporter.ImportQuests([LONGEST_NIGHTS]);
        game.Until(static () => ZepMain.QuestManager.GetQuestData(LONGEST_NIGHTS) != null, "the quest of an event");
        Scene.All<ChallengeUI>().First(static c => c.SceneObject.Above<QuestUI>() != null)
            .SetInfo(new(new() { QuestId = LONGEST_NIGHTS }, ZepMain.QuestManager.GetQuestData(LONGEST_NIGHTS)!), dailyResetAvailable: false, reward: false);
        game.Bench.Frames(30);
        RewardTests.Picture("quest-looks");
        Assert.Matches("^A pedestal for your god: .+\nA trophy for your god: ", GameBench.Find<Text>(letter, "gainDescription").Value);

        // A text that is missing would show its key.
        var texts = new List<Text>();
        // The ids are read on the server's thread and copied to a list, so the loop doesn't touch
        // the server's own collection.
        foreach (var quest in game.AskServer(static realm => realm.Records.Quests.Keys.ToList()))
        {
            var data = ZepMain.QuestManager.GetQuestData(quest)!;
            Scene.All<ChallengeUI>().First(static c => c.SceneObject.Above<QuestUI>() != null).SetInfo(new(new() { QuestId = quest.Value }, data), dailyResetAvailable: false, reward: false);
            // AllBelow adds to the list, so texts of the quest before would be checked again
            // without this.
            texts.Clear();
            letter.SceneObject.AllBelow(texts);
            // A key without a text stands in angle brackets, with capitals up to an underscore, so
            // this pattern finds it in any quest.
            Assert.DoesNotContain(texts, static t => Regex.IsMatch(t.Value, "<[A-Z]+_"));
        }
    }

    private static QuestUI SeeLetter(GameBench game)
    {
        // Signs in without clearing the news, unlike RewardTests.SignIn, which would leave no new
        // quest to write of.
        game.SignIn();
        game.See<MainMenuUI>(UIMenu.MainMenuUI);
        return ComeBack(game);
    }

    /// <summary>Those of the day are gone meanwhile: letters only tell what the list has a place for.</summary>
    private static QuestUI ComeBack(GameBench game)
    {
        foreach (var quest in ZepMain.QuestManager.GetPlayerQuests(QuestType.Daily))
            RewardTests.OnServer(game, (_, client) => game.Server.Game.Handlers.Commands["quest/remove"](client, [$"{quest.Uuid}"]));
        // The letter comes on the return to the main menu, so the player has to leave it once.
        GoAndComeBack(game);
        return game.See<QuestUI>(UIMenu.EndGameQuests);
    }

    private static void GoAndComeBack(GameBench game)
    {
        game.Click(UICreator.Instance.GetUI<MainMenuUI>(UIMenu.MainMenuUI)!, "collectionButton");
        game.See<AnimatedMenu>(UIMenu.CardCollectionUI);
        // Escape closes the collection. The wait that follows matters, as a click would be lost
        // while the menu is still coming back.
        game.Bench.Key(Key.Escape);
        game.Until(static () => FightWalk.IsOpen<MainMenuUI>(UIMenu.MainMenuUI), "the menu");
    }

    /// <summary>Somebody leaves it open over night.</summary>
    [Fact]
    public void A_letter_waits_for_a_press_and_the_next_reward_for_its_end()
    {
        using var game = new GameBench(GraphicsMode.None, cards: true);
        var letter = SeeLetter(game);
        var done = ZepMain.QuestManager.GetPlayerQuests(static q => q.QuestType == QuestType.Once && q.FirstReward() is BoosterRewardItemData)[0];
        RewardTests.OnServer(game, (_, client) => game.Server.Game.Handlers.Commands["quest/setValue"](client, [$"{done.Uuid}", "999"]));
        // Long enough for anything that closes by a timer. The letter must still be idle, and the
        // reward that is due must still be waiting behind it.
        game.Bench.Frames(1200);
        Assert.Equal(AnimatedMenu.State.IDLE, letter.CurrentState);
        Assert.Null(UICreator.Instance.GetUI<RewardUI>(UIMenu.RewardUI));
        game.Click(letter, "continueButton");
        game.See<RewardUI>(UIMenu.RewardUI);
    }

    /// <summary>
    /// Stands still until a test sets it, so the day doesn't change in the middle of one. Now has
    /// no useful default and must be given at the start.
    /// </summary>
    private sealed class Calendar : TimeProvider
    {
        public DateTimeOffset Now { get; set; }

        public override DateTimeOffset GetUtcNow() => Now;
    }
}
