/*
 * Drives the main menu as a guest meets it: its quests, hints, locks, tiles and the form for his
 * account. Enter makes the guest on the server, puts his login into PlayerPreferences and waits
 * for the menu; tests that need another way in build m_game themselves. A test changes something
 * on the server or straight in ZepMain, lets frames pass, and then reads the scene by the names of
 * its objects. Unseen quests are shown off first, so SeeNewQuests comes before steps that need a
 * settled list. Where FightPointer.Pictures is set, some tests also draw and save pictures.
 */
using System.Runtime.CompilerServices;
using System.Text;
using com.corvane.zep.data;
using Corvane.ZEP.Accounts;
using Corvane.ZEP.Fights.Flow;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.LocalServer.Accounts;
using Corvane.ZEP.LocalServer.Services;
using Corvane.ZEP.LocalServer.WebApi;
using Corvane.ZEP.Matchmaking;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using Corvane.ZEP.Questing;
using Corvane.ZEP.Quests.QuestsPublicProtocol;
using Corvane.ZEP.Screens.Widgets;
using Corvane.ZEP.Tutorials;
using Game.Tests.Rewarding;
using static Corvane.ZEP.Games.GamesPublicProtocol.GameFinishedEvent.Types;

namespace Game.Tests.Menus;

public sealed class MainMenuTests : IDisposable
{
    /// <summary>
    /// Set by Enter or by the test itself. xUnit makes a new instance for each test, so Dispose
    /// ends the one game that belongs to it.
    /// </summary>
    private GameBench m_game = null!;

    public void Dispose() => m_game.Dispose();

    /// <summary>
    /// Looked up anew at each reading, since the form comes and goes during a test; callers check
    /// for null before they ask whether its window is open.
    /// </summary>
    private static ValidateGuestUI? Form => UICreator.Instance.GetUI<ValidateGuestUI>(UIMenu.ValidateGuestUI);

    /// <summary>
    /// Throws when no button has the name. Tests that expect a button to be missing therefore ask
    /// Scene.All themselves.
    /// </summary>
    private static Button Find(string name) => Scene.All<Button>().First(b => b.Name == name);

    private static string TextOf(string name) => Scene.All<Text>().First(t => t.Name == name).Value;

    /// <summary>
    /// Only cells inside the quest list count; a ChallengeUI that stands elsewhere in the scene is
    /// left out. A cell without a quest would throw here.
    /// </summary>
    private static uint[] Listed => [.. Scene.All<ChallengeUI>().Where(c => c.SceneObject.Above<QuestSummaryUI>() != null).Select(c => c.Info!.Uuid.Value)];

    /// <summary>A guest of before comes in, with all that the game loads on the way, and is shown the quests of the day.</summary>
    private void Enter(GraphicsMode mode, TutorialBlock? unknown = null, bool cards = false, TutorialBlock? early = null)
    {
        m_game = new(mode, cards: cards);
        // The account is made on the server directly, which also yields the password that the
        // automatic sign-in below needs.
        var (guest, password) = m_game.Server.Accounts.CreateGuest("en", "Pip");
        if (unknown is { } block)
        {
            // Taking a block out makes its hint due again. The parameter early is looked at only
            // together with unknown.
            var state = m_game.Server.Realm.Accounts.Find(guest);
            state.TutorialBlocks.Remove((int)block);
            if (early is { } before)
                state.TutorialBlocks.Remove((int)before);
            // High enough for the draft to be open, as the hints for the modes need. Both the
            // present and the best rank are set, so they don't contradict each other.
            state.SeasonRank.Level = state.SeasonRank.BestLevel = TutoHelper.UNLOCK_DRAFT_LEVEL;
            state.GodDecksUnlocked.Clear();
            state.GodDecksUnlocked.Add((int)God.Grask);
            // Written back before the client signs in, so that it loads the changed account.
            m_game.Server.Realm.Accounts.Save(guest, state);
        }
        (PlayerPreferences.UseGuest, PlayerPreferences.GuestLogin, PlayerPreferences.GuestPassword, PlayerPreferences.AutoLogin)
            = (true, guest.Login, password, true);
        m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
        m_game.Bench.Frames(120); // the list slides in
        // Every test that enters this way can rely on three quests in the list.
        Assert.Equal(3, Listed.Length);
    }

    [Fact]
    public void The_menu_leaves_memory_with_its_pictures_when_another_screen_is_open()
    {
        Enter(GraphicsMode.None);
        // Only a weak reference is held, so the test itself doesn't keep the menu alive.
        var menu = ShownMenu();
        new FightWalk(m_game).LeaveMainMenu();
        m_game.Until(() => !menu.IsAlive, "memory without the menu");
    }

    [Fact]
    public void A_quest_that_the_server_names_twice_is_fetched_once_and_again_if_it_did_not_come()
    {
        // Announced beforehand, because no such file exists and its failed loading is logged as an
        // error.
        LoggedErrors.Expect("999.data.json");
        Enter(GraphicsMode.None);
        int fetched = 0;
        // The hook only counts requests for this file and returns null for all paths alike.
        m_game.Server.WebApi.Misbehave = path =>
        {
            if (path.EndsWith("999.data.json", StringComparison.Ordinal))
                Interlocked.Increment(ref fetched);
            return null;
        };
        // The second call of a round comes while the first is still under way and must not fetch
        // again. After 60 frames that attempt has failed, so the next round may: the count is 1,
        // then 2.
        for (int round = 1; round <= 2; round++)
        {
            ExtraQuestFromServerImporter.ImportQuests([999]);
            ExtraQuestFromServerImporter.ImportQuests([999]);
            m_game.Bench.Frames(60);
            Assert.Equal(round, fetched);
        }
    }

    /// <summary>Whoever never ends the game has its days of last year.</summary>
    [Fact]
    public void An_event_that_has_come_back_is_seen_without_another_start()
    {
        const uint LONGEST_NIGHTS = 15;
        Enter(GraphicsMode.None, cards: true);
        // The player has the quest running, yet its dates, as loaded at the start, keep it out of
        // sight.
        ZepMain.QuestManager.Update([new() { QuestId = LONGEST_NIGHTS, State = UpdatePlayerQuestEvent.Types.QuestState.Running }], false, true);
        Assert.Null(SeenAfterSignIn());
        // Only the years are moved, the start to last year and the end to this one; day and month
        // stay as they are.
        var record = m_game.AskServer(static realm => realm.Quests.Extra.Single(static q => q.Id.Value == LONGEST_NIGHTS));
        (record.StartDate.Year, record.EndDate.Year) = (Clock.UtcNow.Year - 1, Clock.UtcNow.Year);
        // From here on the web side hands out the changed record, as a server would whose event
        // has come round again.
        m_game.Server.WebApi.PageOfToday = _ => NewsFolder.Page("application/json", Encoding.UTF8.GetBytes(RecordJson.Write(record)));
        Assert.Equal(LONGEST_NIGHTS, SeenAfterSignIn()?.Uuid.Value);

        // Imports the quest anew, gives the download 60 frames and asks which event the menu would
        // show; null means none.
        PlayerQuest? SeenAfterSignIn()
        {
            ExtraQuestFromServerImporter.ImportQuests([LONGEST_NIGHTS]);
            m_game.Bench.Frames(60);
            return MainMenuUI.GetDisplayableEventQuest();
        }
    }

    /// <summary>
    /// A method of its own that is not inlined, so that no local or temporary of the calling test
    /// holds the menu while it waits for its collection.
    /// </summary>
    [MethodImpl(MethodImplOptions.NoInlining)]
    private static WeakReference ShownMenu() => new(UICreator.Instance.GetUI<MainMenuUI>(UIMenu.MainMenuUI));

    /// <summary>Else he would lose his opening hand behind it, or give the fight up by a yes to something else.</summary>
    [Fact]
    public void Who_fills_a_form_in_while_he_waits_sees_his_fight()
    {
        Enter(GraphicsMode.None, cards: true);
        var walk = new FightWalk(m_game);
        walk.LeaveMainMenu();
        // The search has to run before the windows open, as the fight is to arrive on top of them.
        walk.Play(Moment.Search);
        UICreator.Instance.TopUI!.GameMenu.OpenGuestWindow();
        m_game.Until(static () => Form is var form && form != null && form.IsWindowOpen, "the form");
        UICreator.Instance.TopUI!.GameMenu.AskToQuit();
        Assert.True(PopupInfoUI.IsWaited);
        // The opening hand is the first screen of the fight. By then both the form and the
        // question about quitting must have closed without an answer.
        m_game.See<MulliganUI>(UIMenu.MulliganUI);
        Assert.False((Form != null && Form.IsWindowOpen) || PopupInfoUI.IsWaited);
    }

    /// <summary>His cards hang on one machine, which he may not know. Nothing else asks for his attention then.</summary>
    [Fact]
    public void A_guest_is_asked_once_to_keep_his_account_when_he_has_something_to_lose()
    {
        // Drawing costs time, so it is switched on only when pictures are wanted.
        m_game = new(FightPointer.Pictures == null ? GraphicsMode.None : GraphicsMode.Offscreen);
        var (guest, password) = m_game.Server.Accounts.CreateGuest("en", "Pip");
        var state = m_game.Server.Realm.Accounts.Find(guest);
        state.TutorialBlocks.Remove((int)TutorialBlock.ValidateGuest);
        m_game.Server.Realm.Accounts.Save(guest, state);
        // Two victories so far, which makes the win reported below the third.
        m_game.Server.Accounts.Save(guest, new PlayerGodStatisticsLoadedEvent { AllGodStats = { new PlayerGodStatistics { God = 1, GamesCount = 5, Victories = 2 } } });
        GiveNewQuest(guest);
        (PlayerPreferences.UseGuest, PlayerPreferences.GuestLogin, PlayerPreferences.GuestPassword, PlayerPreferences.AutoLogin)
            = (true, guest.Login, password, true);
        List<string> seen = [];
        // The first look finds the letter about the new quest, the second visit finds nothing: two
        // wins don't bring the form yet.
        Look();
        ComeBack();
        Assert.Equal(["letter", ""], seen);

        // The third win.
        RewardTests.OnServer(m_game, static (realm, client) => realm.Services.OfType<VictoryService>().Single()
            .Finish(client, new(GameType.RandomRanked, Result.WinLose, true, default, 9, true, new(God.Skarn, []))).ToList());
        // The win is reported on the server, so the visits wait until the client has heard of its
        // effect on this block.
        m_game.Until(static () => !ZepMain.PlayerProfile!.IsTutorialBlockDone(TutorialBlock.ValidateGuest), "the news of it");
        ComeBack();
        ComeBack();
        // The first two entries were checked above. After the win the form comes on one visit and
        // stays away on the next.
        Assert.Equal(["form", ""], seen[2..]);

        // Leaves for the choice of a deck and returns at once, which counts as a new visit to the
        // menu.
        void ComeBack()
        {
            m_game.Click(UICreator.Instance.GetUI<MainMenuUI>(UIMenu.MainMenuUI)!, "playButton");
            m_game.Click(m_game.See<MatchmakingUI>(UIMenu.MatchmakingUI), "returnButton");
            Look();
        }

        // Adds one entry to seen: what came up during a visit, in order, until the menu has been
        // quiet for a while. A visit with nothing adds an empty string.
        void Look()
        {
            string all = "";
            int calm = 0;
            m_game.Until(() =>
            {
                // The form wins over a letter and a letter over a reward, if several are there at
                // once.
                string now = Form != null && Form.IsWindowOpen ? "form" : UICreator.Instance.GetUI<QuestUI>(UIMenu.EndGameQuests) != null ? "letter"
                    : ZepMain.QuestManagerUI.Running ? "reward" : "";
                // Each thing is noted once while it lasts. A letter followed by the form would
                // give "letterform"; an empty now adds nothing, because every string ends with the
                // empty one.
                all += all.EndsWith(now, StringComparison.Ordinal) ? "" : now;
                // Anything that has to be passed, or a menu that isn't open, starts the count
                // again, so more than 200 checks in a row have to be quiet.
                calm = GameBench.PassNews() || !FightWalk.IsOpen<MainMenuUI>(UIMenu.MainMenuUI) ? 0 : calm + 1;
                return calm > 200;
            }, "a calm menu");
            seen.Add(all);
        }
    }

    /// <summary>The list has a place for it, so a letter tells of it.</summary>
    private void GiveNewQuest(Account guest)
    {
        // Seen is not set, so the quest counts as unseen and gets its letter.
        m_game.Server.Accounts.Save(guest, new UpdatePlayerQuestEvent { QuestInfos = { new UpdatePlayerQuestEvent.Types.QuestInfo { QuestId = 11, State = UpdatePlayerQuestEvent.Types.QuestState.Running } } });
        m_game.Server.Accounts.Keep(guest, new QuestLog { Day = Clock.UtcNow.Date });
    }

    /// <summary>
    /// Waits until no quest is left unseen, then lets the list come to rest. Without it a click or
    /// a position could fall into the movement.
    /// </summary>
    private void SeeNewQuests()
    {
        m_game.Until(() => MainMenuUI.GetDisplayableQuests(seen: false).Count == 0, "the new quests");
        m_game.Bench.Frames(120);
    }

    [Fact]
    public void A_quest_is_exchanged_once_a_day()
    {
        Enter(GraphicsMode.Offscreen);
        uint[] before = Listed;
        // Repeats the first press for as long as the question isn't open, since it may be closed
        // again between two frames.
        m_game.Until(() =>
        {
            // News of quests close the question.
            if (!Scene.All<Button>().Any(b => b.Name == "resetButton"))
                m_game.Click(Find("displayResetButton"));
            m_game.Bench.Frames(2);
            return Scene.All<Button>().Any(b => b.Name == "resetButton");
        }, "the question");
        m_game.Click(Find("resetButton"));
        m_game.Until(() => MainMenuUI.GetDisplayableQuests(seen: false).Count == 1, "another quest");
        SeeNewQuests();
        // Still three quests, two of them from before. The missing one is the first, whose button
        // Find had met first.
        Assert.Equal((3, 2), (Listed.Length, Listed.Intersect(before).Count()));
        Assert.DoesNotContain(before[0], Listed);
        // Neither button may be left, as the one exchange of the day is used up.
        Assert.DoesNotContain(Scene.All<Button>(), b => b.Name is "displayResetButton" or "resetButton");

        // The picture is compared below, so the news must have arrived, or it would depend on the
        // moment.
        m_game.Until(() => ZepMain.NewsManager!.IsInitialized, "the number of news");

        // Only the screen itself, and standing still.
        UICreator.Instance.UniverseBackground!.SceneObject.Active = GameSingleton.Instance.CanvasUITop!.SceneObject.Active = false;
        foreach (var puppet in Scene.All<VectorClip>())
            puppet.Stop();
        // Parks the pointer at a fixed place, so that nothing is lit by chance in the picture.
        m_game.Bench.Move(683, 600);
        m_game.Bench.Frames(30);
        ScreenBench.SameAs("main-menu.png");
    }

    /// <summary>What the menu points to is nothing to whoever has gone elsewhere, least of all in a fight.</summary>
    [Fact]
    public void A_hint_does_not_outlive_the_menu()
    {
        Enter(GraphicsMode.None, unknown: TutorialBlock.ShopWithZubel);
        SeeNewQuests();
        m_game.Until(() => Scene.All<TutoTooltipUI>().Any(), "the way to the shop");
        m_game.Click(Find("playButton"));
        m_game.See<MatchmakingUI>(UIMenu.MatchmakingUI);
        m_game.Bench.Frames(30);
        // The hint was open when the player left, and must be gone after half a second on the
        // other page.
        Assert.Empty(Scene.All<TutoTooltipUI>());
    }

    /// <summary>Both modes open at the same time, and the second hint comes when the first one has been seen.</summary>
    [Fact]
    public void What_has_opened_works_at_the_first_press_beside_the_hint_for_the_other()
    {
        Enter(FightPointer.Pictures == null ? GraphicsMode.None : GraphicsMode.Offscreen, unknown: TutorialBlock.UnlockDraft);
        SeeNewQuests();
        m_game.Until(() => Scene.All<TutoTooltipUI>().Any(), "the hint for the draft");
        // Makes the menu refresh its quests as real news would. The block must still be open after
        // 90 frames, which shows that the refresh didn't count as reading the hint.
        ZepMain.QuestManager.DispatchOnUpdateQuests(); // news of quests don't take it away unread
        m_game.Bench.Frames(90);
        Assert.False(ZepMain.PlayerProfile!.IsTutorialBlockDone(TutorialBlock.UnlockDraft));
        if (FightPointer.Pictures != null)
            Bench.Screenshot(Path.Combine(FightPointer.Pictures, "draft-opens.png"));
        // The hint belongs to the draft, but the press goes to the dungeon. It must work at once
        // and also count the draft's hint as seen.
        m_game.Click(Find("dungeonButton"));
        m_game.Until(static () => MainStateMachine.Instance!.CurrentState.Is(out Corvane.ZEP.Dungeons.DungeonState? _), "the dungeon");
        Assert.True(ZepMain.PlayerProfile.IsTutorialBlockDone(TutorialBlock.UnlockDraft));
    }

    /// <summary>He may have paid for what he has begun, and hints that come before theirs may still be open.</summary>
    [Theory]
    [InlineData("draftButton")]
    [InlineData("dungeonButton")]
    public void A_mode_that_the_player_has_entered_stays_open_when_his_rank_falls(string button)
    {
        // The hint for the chosen mode is open, and so is an earlier one. Enter has also set the
        // rank at which the draft opens.
        Enter(GraphicsMode.None, unknown: button == "draftButton" ? TutorialBlock.UnlockDraft : TutorialBlock.UnlockDungeon, early: TutorialBlock.TrainingFight);
        m_game.Click(Find(button));
        m_game.Until(static () => !MainStateMachine.Instance!.CurrentState.Is(out MainMenuState? _), "the mode");
        m_game.Bench.Frames(60);
        // Ends the season by the server's own command, which takes the rank below the level that
        // opened the mode. Only the earlier visit can then keep the button usable.
        RewardTests.OnServer(m_game, (_, client) => m_game.Server.Game.Handlers.Commands["season/end"](client, []));
        m_game.Until(static () => ZepMain.PlayerProfile!.PlayerRank!.Level < TutoHelper.UNLOCK_DRAFT_LEVEL, "the next season");
        MainStateMachine.Instance!.Goto<MainMenuState>();
        m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
        Assert.True(Find(button).IsInteractable);
    }

    [Fact]
    public void A_guest_finds_the_form_for_his_account_above_new_quests()
    {
        // Enter can't be used here, because it waits for the menu with three quests, while this
        // guest is to meet the letter first.
        m_game = new(GraphicsMode.None);
        var (guest, password) = m_game.Server.Accounts.CreateGuest("en", "Pip");
        GiveNewQuest(guest);
        (PlayerPreferences.UseGuest, PlayerPreferences.GuestLogin, PlayerPreferences.GuestPassword, PlayerPreferences.AutoLogin)
            = (true, guest.Login, password, true);
        m_game.See<QuestUI>(UIMenu.EndGameQuests);
        // The way to the form leads through the game menu in the top bar, which must take clicks
        // although the letter is open.
        m_game.Click(UICreator.Instance.TopUI!, "gameMenuButton");
        m_game.Bench.Frames(30);
        m_game.Click(UICreator.Instance.TopUI!, "validateGuestButton");
        m_game.Until(() => Form!.IsWindowOpen, "the form");
        m_game.Bench.Frames(60);
        // Putting the form off closes it; what was under it is in reach again.
        m_game.Click(Form!, "laterButton");
        m_game.Until(() => !Form!.IsWindowOpen, "the quests");
    }

    /// <summary>A fight that was lost or given up changes nothing about what a newcomer was promised.</summary>
    [Fact]
    public void First_steps_stay_in_sight_until_they_are_done()
    {
        const int FIRST_WIN = 24, FIRST_GOD = 25, FIRST_DECK = 10;
        Enter(GraphicsMode.None, unknown: TutorialBlock.DailyQuests, cards: true);
        Assert.Contains(Scene.All<Text>(), static t => t.Value == "First steps");
        // Enter has found three quests, so these three are the whole list. Superset checks that
        // the second set contains the first.
        Assert.Superset(new HashSet<uint> { FIRST_WIN, FIRST_GOD, FIRST_DECK }, Listed.ToHashSet());
        Finish(FIRST_WIN);
        // The finished quest's place is taken by one of the day's, so there are again three, and
        // the two other first steps keep theirs.
        m_game.Until(static () => Listed is [_, _, _] && !Listed.Contains((uint)FIRST_WIN), "the quests of the day");
        Assert.Superset(new HashSet<uint> { FIRST_GOD, FIRST_DECK }, Listed.ToHashSet());
        Assert.Contains(Scene.All<Text>(), static t => t.Value == "Today's quests");
        Finish(FIRST_GOD);
        // The same once more: of the first steps only the deck is left, still listed beside the
        // quests of the day.
        m_game.Until(static () => Listed is [_, _, _] && !Listed.Contains((uint)FIRST_GOD), "the list without it");
        Assert.Contains((uint)FIRST_DECK, Listed);

        // Sets the quest's count on the server and then collects what it pays, as the list changes
        // only after that.
        void Finish(int quest)
        {
            RewardTests.OnServer(m_game, (_, client) => m_game.Server.Game.Handlers.Commands["quest/setValue"](client, [$"{quest}", "99"]));
            m_game.TakeRewards();
        }
    }

    /// <summary>
    /// Each row names a quest and the state that a click on it has to open.
    /// </summary>
    [Theory]
    [InlineData(10, typeof(Corvane.ZEP.Decks.DeckSelectionState))]
    [InlineData(11, typeof(Corvane.ZEP.Collections.CardCollectionState))]
    [InlineData(1, typeof(MatchMakingState))]
    public void A_quest_leads_to_where_it_is_done(uint id, Type page)
    {
        Enter(FightPointer.Pictures == null ? GraphicsMode.None : GraphicsMode.Offscreen);
        SeeNewQuests();
        var cell = Scene.All<ChallengeUI>().First(static c => c.SceneObject.Above<QuestSummaryUI>() != null);
        var data = ZepMain.QuestManager.GetQuestData(id)!;
        // Puts the wanted quest into a cell that is already there, so the test doesn't depend on
        // which quests the day has brought.
        cell.SetInfo(new(new() { QuestId = id }, data), dailyResetAvailable: false, reward: false);
        m_game.Bench.Frames(5);
        m_game.Click(cell.SceneObject.Get<Button>()!);
        // Compares the exact type, so a state derived from the expected one would not do.
        m_game.Until(() => MainStateMachine.Instance!.CurrentState!.GetType() == page, page.Name);
        m_game.Bench.Frames(90);
        if (FightPointer.Pictures != null)
            Bench.Screenshot(Path.Combine(FightPointer.Pictures, $"quest-leads-{id}.png"));
    }

    [Fact]
    public void The_chest_of_a_quest_tells_what_is_in_it_and_swallows_no_press()
    {
        Enter(FightPointer.Pictures == null ? GraphicsMode.None : GraphicsMode.Offscreen);
        SeeNewQuests();
        var cell = Scene.All<ChallengeUI>().First(static c => c.SceneObject.Above<QuestSummaryUI>() != null);
        cell.SetInfo(new(new() { QuestId = 3 }, ZepMain.QuestManager.GetQuestData(3u)!), dailyResetAvailable: false, reward: false);
        m_game.Bench.Frames(5);
        // The place of the tooltip in this very cell, since other cells may have chests too.
        var chest = Shops.ShopGame.At(Scene.All<UITooltip>().First(t => t.SceneObject.Above<ChallengeUI>() == cell));
        m_game.Bench.Move(chest.X, chest.Y);
        // The pointer has to rest on the chest for some frames before its text is there to be
        // read.
        m_game.Bench.Frames(20);
        if (FightPointer.Pictures != null)
            Bench.Screenshot(Path.Combine(FightPointer.Pictures, "quest-chest.png"));
        Assert.Equal("40 shards", TextOf("gainDescription"));
        // Pressed at the same spot, with the tooltip open: the press must reach the quest
        // underneath and lead on to the choice of a deck.
        m_game.Bench.Press(chest.X, chest.Y);
        m_game.Bench.Release();
        m_game.Until(static () => MainStateMachine.Instance!.CurrentState!.GetType() == typeof(MatchMakingState), "the choice of a deck");
    }

    [Fact]
    public void The_special_quest_tells_how_much_it_pays()
    {
        Enter(FightPointer.Pictures == null ? GraphicsMode.None : GraphicsMode.Offscreen);
        const uint SPECIAL = 11;
        var quest = ZepMain.QuestManager.GetQuestData(SPECIAL)!;
        // From last year to next year, so that today lies within the event whenever the test runs.
        int year = Clock.UtcNow.Year;
        (quest.Data!.Type, quest.Data.StartDate, quest.Data.EndDate) = (QuestType.Event, new() { Year = year - 1, Month = 1, Day = 1 }, new() { Year = year + 1, Month = 1, Day = 1 });
        // With the same least and greatest amount the card can name one number: 300 gives X300.
        Assert.Equal("X300", Pay(new ZubelRewardItemData { MinQuantity = 300, MaxQuantity = 300 }, "gainQuantityText"));
        if (FightPointer.Pictures != null)
            Bench.Screenshot(Path.Combine(FightPointer.Pictures, "quest-special.png"));

        // What lies in a chest is told by its words.
        Assert.Equal("Skarn", Pay(new GodUnlockedRewardItemData { God = God.Skarn }, "gainDescription"));
        Assert.Equal("Theatre", Pay(new CardBacksRewardItemData { BackUID = 100 }, "gainDescription"));

        // Gives the quest this one reward and updates it, so that the card is filled anew. Texts
        // that are switched off are searched too, and the first with the name is returned.
        string Pay(AbstractRewardItemData reward, string text)
        {
            quest.Data.Rewards = [reward];
            ZepMain.QuestManager.Update([new() { QuestId = SPECIAL, Seen = true, State = UpdatePlayerQuestEvent.Types.QuestState.Running }], false, true);
            m_game.Bench.Frames(5);
            var card = Scene.All<ChallengeUI>().First(static c => c.Info?.Uuid.Value == SPECIAL);
            var texts = new List<Text>();
            card.SceneObject.AllBelow(texts, inactive: true);
            return texts.First(t => t.Name == text).Value;
        }
    }

    /// <summary>Other servers may give more than three a day.</summary>
    [Fact]
    public void All_quests_of_the_day_stand_above_the_countdown()
    {
        Enter(FightPointer.Pictures == null ? GraphicsMode.None : GraphicsMode.Offscreen);
        // Takes five daily quests from the data, two more than Enter finds in the list.
        var quests = ZepMain.QuestManager.GetQuests(static q => q.Data is { Type: QuestType.Daily, Hidden: false }).Take(5).ToList();
        ZepMain.QuestManager.Update([.. quests.Select(static q => new UpdatePlayerQuestEvent.Types.QuestInfo
        {
            QuestId = q.Id.Value, Seen = true, State = UpdatePlayerQuestEvent.Types.QuestState.Running,
        })], forceListReset: true, dailyResetAvailable: true);
        m_game.Bench.Frames(30);
        if (FightPointer.Pictures != null)
            Bench.Screenshot(Path.Combine(FightPointer.Pictures, "quests-five.png"));
        var cells = Scene.All<ChallengeUI>().Where(static c => c.SceneObject.Above<QuestSummaryUI>() != null).ToList();
        Assert.Equal(5, cells.Count);
        var countdown = Scene.All<ChallengeToCome>().Single();
        // Y grows upwards here, so a greater value means higher on the screen.
        Assert.All(cells, c => Assert.True(c.Transform.Position.Y > countdown.Transform.Position.Y));
    }

    [Fact]
    public void Of_two_special_quests_the_one_is_seen_that_can_still_be_done()
    {
        Enter(GraphicsMode.None);
        int year = Clock.UtcNow.Year;
        // Both become events that have begun. The loop lets 11 end at the start of the year after
        // next and 14 one year earlier, so 14 is the more urgent.
        uint[] quests = [11, 14];
        for (int i = 0; i < 2; i++)
        {
            var data = ZepMain.QuestManager.GetQuestData(quests[i])!.Data!;
            (data.Type, data.Hidden, data.StartDate, data.EndDate) = (QuestType.Event, false, new() { Year = year - 1, Month = 1, Day = 1 }, new() { Year = year + 2 - i, Month = 1, Day = 1 });
        }
        var (running, rewarded) = (UpdatePlayerQuestEvent.Types.QuestState.Running, UpdatePlayerQuestEvent.Types.QuestState.Rewarded);
        // While both run, the one that ends first is shown, in whichever order the updates arrive.
        Assert.Equal(14u, SeenAfter(11, running, 14, running));
        Assert.Equal(14u, SeenAfter(14, running, 11, running)); // whichever was counted last
        // A rewarded quest gives way to one that still runs. With both rewarded, the end date
        // decides again.
        Assert.Equal(11u, SeenAfter(14, rewarded, 11, running));
        Assert.Equal(14u, SeenAfter(14, rewarded, 11, rewarded));

        // An open menu follows without a message. Hours don't pass here, so that one goes which would end.
        ZepMain.QuestManager.GetQuestData(14)!.Data!.Hidden = true;
        // The data was changed directly and no update was sent, so the menu has to notice by
        // itself.
        m_game.Until(static () => Scene.All<ChallengeUI>().Any(static c => c.Info?.Uuid.Value == 11), "the other one");

        // Applies the two updates one after the other, so the order of the arguments is the order
        // in which the quests are counted.
        uint SeenAfter(uint one, UpdatePlayerQuestEvent.Types.QuestState oneIs, uint other, UpdatePlayerQuestEvent.Types.QuestState otherIs)
        {
            foreach (var (quest, state) in new[] { (one, oneIs), (other, otherIs) })
            {
                ZepMain.QuestManager.Update([new() { QuestId = quest, Seen = true, State = state }], false, true);
                m_game.Bench.Frames(2);
            }
            return MainMenuUI.GetDisplayableEventQuest()!.Uuid.Value;
        }
    }

    /// <summary>The last turn of the wheel has brought a packet.</summary>
    [Fact]
    public void No_tile_takes_the_place_of_another_under_the_hand()
    {
        Enter(FightPointer.Pictures == null ? GraphicsMode.None : GraphicsMode.Offscreen);
        SeeNewQuests();
        // The place is remembered now, because it is pressed later when the button is no longer
        // there.
        var wheel = Shops.ShopGame.At(Find("wheelButton"));
        RewardTests.OnServer(m_game, (realm, client) => realm.Purse.Give(client, new() { BoosterUUID = { 1 } }));
        m_game.Until(static () => Scene.All<Button>().Any(static b => b.Name == "boosterButton"), "the packet");
        m_game.Bench.Frames(60);
        // A new tile for the packet has come in, and the wheel must not have moved for it.
        Assert.Equal(wheel, Shops.ShopGame.At(Find("wheelButton")));
        ZepMain.PlayerProfile!.SetWheelTokens(0, fromReward: false);
        m_game.Until(static () => !Scene.All<Button>().Any(static b => b.Name == "wheelButton"), "no wheel");
        m_game.Bench.Frames(60);
        if (FightPointer.Pictures != null)
            Bench.Screenshot(Path.Combine(FightPointer.Pictures, "menu-no-wheel.png"));
        // Presses where the wheel was. If another tile had moved up, this would open its page and
        // the menu would be left.
        m_game.Bench.Press(wheel.X, wheel.Y);
        m_game.Bench.Release();
        m_game.Bench.Frames(30);
        Assert.True(MainStateMachine.Instance!.CurrentState.Is(out MainMenuState? _));
        RewardTests.Picture("menu-no-token");
        Assert.Contains(Scene.All<Text>(), static t => t.Value == GameSingleton.GetText("UI_MAIN_NO_TOKEN"));

        // Nor on the next visit.
        var packets = Shops.ShopGame.At(Find("boosterButton"));
        m_game.Click(Find("playButton"));
        m_game.Click(m_game.See<MatchmakingUI>(UIMenu.MatchmakingUI), "returnButton");
        m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
        // The menu is opened again without a wheel, and the packets must stand where they stood
        // before.
        Assert.Equal(packets, Shops.ShopGame.At(Find("boosterButton")));
    }

    /// <summary>A newcomer looks through all gods, and one of the others may be asleep when a friend waits for his choice.</summary>
    [Fact]
    public void A_god_who_sleeps_is_not_in_the_way_of_the_next_fight()
    {
        m_game = new(GraphicsMode.None, cards: true, lesson: TutorialStep.Tuto3CompleteReward);
        m_game.SignIn();
        var page = Play();
        // Remembered before the click, because looking at a sleeping god must not change which
        // deck is chosen next time.
        var last = PlayerPreferences.LastSelectedDeckId;
        m_game.Click(Scene.All<GodButton>().First(static b => b.God == God.Skarn));
        m_game.Bench.Frames(30);
        Assert.Equal(last, PlayerPreferences.LastSelectedDeckId);
        // The page does show Skarn, but a fight can't be started with him.
        Assert.Equal((God.Skarn, false), (page.God, Find("playButton").IsInteractable));
        // One Escape isn't enough, as the first closes a notice; it is pressed at every check
        // until the menu is there.
        m_game.Until(() =>
        {
            m_game.Bench.Key(Key.Escape); // first for what he is told of sleeping gods
            return FightWalk.IsOpen<MainMenuUI>(UIMenu.MainMenuUI);
        }, "the menu");
        // On the next visit the page is back at Grask, with whom one can play.
        Assert.Equal(God.Grask, Play().God);

        MatchmakingUI Play()
        {
            new FightWalk(m_game).LeaveMainMenu();
            return m_game.See<MatchmakingUI>(UIMenu.MatchmakingUI);
        }
    }

    /// <summary>The same quests as yesterday, of which one may be exchanged again.</summary>
    [Fact]
    public void A_new_day_brings_its_exchange_to_who_stays_in_the_menu()
    {
        Enter(GraphicsMode.None);
        SeeNewQuests();
        var (list, quests) = (Scene.All<QuestSummaryUI>().Single(), MainMenuUI.GetDisplayableQuests(seen: true));
        foreach (bool isNew in new[] { false, true })
        {
            // The same quests are handed over both times and only the flag differs, so the button
            // can depend on nothing else.
            list.SetInfos([], quests, dailyResetAvailable: isNew, default, "", displayChallengeToCome: false);
            Assert.Equal(isNew, Scene.All<Button>().Any(static b => b.Name == "displayResetButton"));
        }
    }

    [Fact]
    public void Quests_keep_their_places_whichever_was_counted_last()
    {
        Enter(GraphicsMode.None);
        SeeNewQuests();
        uint[] before = Order();
        // Counts only the first quest forward; if the list were ordered by the latest news, this
        // would move it.
        RewardTests.OnServer(m_game, (_, client) => m_game.Server.Game.Handlers.Commands["quest/setValue"](client, [$"{before[0]}", "1"]));
        m_game.Until(() => ZepMain.QuestManager.GetPlayerProgression(before[0]).Current == 1, "the news of the first");
        Assert.Equal(before, Order());

        // Asks for the order in which the menu would list the quests, not for the cells in the
        // scene.
        static uint[] Order() => [.. MainMenuUI.GetDisplayableQuests(seen: true).Select(static q => q.Uuid.Value)];
    }

    [Fact]
    public void What_is_locked_says_when_it_opens()
    {
        Enter(FightPointer.Pictures == null ? GraphicsMode.None : GraphicsMode.Offscreen);
        // The hint is still closed, so inactive objects have to be searched as well.
        var hint = Scene.All<MenuHint>(inactive: true).Single();
        var dungeon = Find("dungeonButton");
        Assert.Equal((false, "Opens at rank 6"), (dungeon.Interactable, TextOf("dungeonLock")));
        // A locked button still takes the click and answers it with the error sound.
        m_game.Click(dungeon);
        Assert.Single(SoundSystem.Playing("event:/ui/error"));
        // The click has left the pointer on the button. The hint is still closed after 50 frames
        // and open after 80, so it waits for a pointer that rests.
        m_game.Bench.Frames(50);
        Assert.False(hint.IsOpen);
        m_game.Bench.Frames(30);
        Assert.True(hint.IsOpen);
        Assert.Contains(Scene.All<Text>(), static t => t.Value.EndsWith("raise your rank.", StringComparison.Ordinal));
        if (FightPointer.Pictures != null)
            Bench.Screenshot(Path.Combine(FightPointer.Pictures, "menu-locked.png"));
        // Moving away closes the hint again, without a click.
        m_game.Bench.Move(683, 600);
        m_game.Bench.Frames(30);
        Assert.False(hint.IsOpen);

        // The menu stays open, so its texts, the remaining time and the news all have to follow
        // the new language by themselves.
        GameSingleton.Instance.ChangeLanguage("FR");
        m_game.Until(() => TextOf("dungeonLock") == "Ouvre au rang 6", "the other language");
        Assert.Contains(Scene.All<Text>(), t => t.Value == "Quêtes du jour");
        Assert.Matches("^Encore ", TextOf("remainingTime"));
        m_game.Until(static () => ZepMain.NewsManager!.News.Any(static n => n.lang == "fr"), "the other news");

        // Rank 6 is what the lock's text named; the button must be free and the text gone at once,
        // without waiting for a frame.
        ZepMain.PlayerProfile!.SetPlayerRank(new() { Level = 6 });
        Assert.True(dungeon.Interactable);
        Assert.DoesNotContain(Scene.All<Text>(), static t => t.Name == "dungeonLock");

        // The title comes also when there is nothing to list.
        var list = Scene.All<QuestSummaryUI>().Single();
        // Two different titles in a row, so that the check finds the second only if an empty list
        // still updates its title.
        foreach (string title in new[] { "Done", "All done" })
            list.SetInfos([], [], false, DateTime.UtcNow, title, displayChallengeToCome: true);
        Assert.Contains(Scene.All<Text>(), static t => t.Value == "All done");
    }
}
