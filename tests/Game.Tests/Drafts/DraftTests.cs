/*
 * Plays the draft with a whole client and a server in the same process, from the entrance over
 * gods, cards and fights to the chest, and disturbs it on the way: lost links, silence, another
 * language, closed hours. Each test makes the DraftGame it needs, and Dispose ends it. Where a
 * fight itself doesn't matter, a "draft/fight" command stands for its outcome, and some tests put
 * a DraftRun into the server's store to begin in the middle. Work on the realm is handed to the
 * server's loop, while the test thread drives the client's frames.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Drafts;
using Corvane.ZEP.Fights.Flow;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Games.GamesDraftPublicProtocol;
using Corvane.ZEP.Games.GamesPublicProtocol;
using Corvane.ZEP.LocalServer;
using Corvane.ZEP.LocalServer.Services;
using Corvane.ZEP.Menus;
using Game.Tests.Startup;
using Corvane.ZEP.CardViews;

namespace Game.Tests.Drafts;

/// <summary>The draft as a player goes through it.</summary>
public sealed class DraftTests : IDisposable
{
    /// <summary>
    /// Names of the sounds in the order in which they began.
    /// </summary>
    private readonly List<string> m_heard = [];

    /// <summary>
    /// Not set by the constructor, because the tests want different sizes, introductions and fight
    /// options. Each one assigns it before it uses Game.
    /// </summary>
    private DraftGame m_draft = null!;

    public DraftTests() => SoundSystem.Began += m_heard.Add;

    public void Dispose()
    {
        // The event outlives the test, so the list has to be taken off. This finds the right
        // handler because two delegates with the same target and method are equal.
        SoundSystem.Began -= m_heard.Add;
        m_draft.Dispose();
    }

    private GameBench Game => m_draft.Game;

    [Fact]
    public void Three_defeats_end_a_run()
    {
        m_draft = new();
        m_draft.Enter();
        var entrance = Game.See<DraftEntranceUI>(UIMenu.Draft_EntranceUI);
        m_draft.Picture("draft-entrance");
        uint coins = ZepMain.PlayerProfile!.Zubels;
        entrance = m_draft.Pay();
        Assert.Equal(coins, ZepMain.PlayerProfile.Zubels); // the first time
        // Emptied here, so that the toggle heard below can only come from the lever.
        m_heard.Clear();
        m_draft.Click(entrance, "godChoiceButton");
        m_draft.Bench.Frames(60);
        m_draft.Picture("draft-gods-rolling");
        Assert.Contains("event:/ui/toggle", m_heard); // the lever
        m_draft.Click(entrance, "godChoiceButton");
        m_draft.Click(entrance, "godChoiceButton");
        // One god may be drawn three times. After the third the choice can be confirmed, but the
        // lever is dead.
        Game.Until(() => GameBench.Find<Button>(entrance, "godValidationButton").IsInteractable, "the third god");
        Assert.False(GameBench.Find<Button>(entrance, "godChoiceButton").IsInteractable);
        m_draft.Picture("draft-gods");
        m_draft.Click(entrance, "godValidationButton");
        var cards = Game.See<DraftDeckBuildingUI>(UIMenu.Draft_DeckBuildingUI);
        m_draft.PickThree(cards);
        for (int i = 0; i < 3; i++)
            Game.Click(cards, $"card{i}");
        m_draft.Picture("draft-cards");
        // A second click puts the card back, and two cards aren't enough to go on. The click on
        // card4 fills the gap, so the choice isn't bound to the first three places.
        Game.Click(cards, "card1");
        Assert.False(GameBench.Find<Button>(cards, "validationButton").IsInteractable);
        Game.Click(cards, "card4");
        m_draft.Click(cards, "validationButton");
        m_draft.Bench.Frames(30);

        var run = m_draft.PickCards(cards);
        m_draft.Picture("draft-run-new");
        var player = new FightWalk(Game);
        for (int defeats = 1; defeats <= 3; defeats++)
        {
            m_draft.Click(run, "playButton");
            Game.See<MulliganUI>(UIMenu.MulliganUI);
            player.ChooseHand();
            Assert.Equal(GameType.Draft, ZepMain.FightInfo!.FightConfig.GameType);
            player.GiveUp();
            player.GoOn(isBack: () => FightWalk.IsOpen<DraftProgressionUI>(UIMenu.Draft_ProgressionUI));
            run = Game.See<DraftProgressionUI>(UIMenu.Draft_ProgressionUI);
            // Long enough for the new skull to finish its movement; after that each one must have
            // its full size.
            m_draft.Bench.Frames(400);
            Assert.All(Scene.All<Image>().Where(i => i.Name == "skull"), i => Assert.Equal(System.Numerics.Vector3.One, i.Transform.LocalScale));
            m_draft.Picture($"draft-run-{defeats}");
        }
        Assert.False(GameBench.Has(run, "playButton"));
        // Read before the chest is asked for, since the packet comes with it.
        int packets = ZepMain.PlayerProfile!.TotalBoosters;
        m_draft.Click(run, "gainsButton");
        var result = Game.See<DraftResultUI>(UIMenu.Draft_ResultUI);
        Game.Until(() => ZepMain.PlayerProfile!.TotalBoosters == packets + 1, "the packet");
        Leave(result);
        Assert.Contains("event:/ui/chest", m_heard);
        Game.See<MainMenuUI>(UIMenu.MainMenuUI);

        // The next one costs something.
        m_draft.Enter();
        coins = ZepMain.PlayerProfile!.Zubels;
        m_draft.Pay();
        // Waited for instead of asserted, as the new sum reaches the profile only with the
        // server's answer. The first run was free, this one costs 100.
        Game.Until(() => ZepMain.PlayerProfile!.Zubels == coins - 100, "the price");
    }

    [Fact]
    public void Who_gets_no_answer_can_leave()
    {
        m_draft = new();
        Game.See<MainMenuUI>(UIMenu.MainMenuUI);
        // Until the block ends the server is held, so the way back has to work without any answer
        // from it.
        using (Game.HoldServer())
        {
            m_draft.Enter();
            // The draft's frame is there, although no page of it can be filled yet.
            Game.Until(static () => MainStateMachine.Instance!.CurrentState.Is(out DraftState? draft) && draft.Frame != null, "the draft");
            m_draft.Bench.Frames(60);
            m_draft.Bench.Key(Key.Escape);
            Game.Until(static () => FightWalk.IsOpen<MainMenuUI>(UIMenu.MainMenuUI), "the way back");
        }
    }

    /// <summary>Return takes the cards, and both lead out of the end of a run.</summary>
    [Fact]
    public void Escape_is_the_arrow_on_each_page()
    {
        m_draft = new();
        m_draft.Enter();
        Return(Game.See<DraftEntranceUI>(UIMenu.Draft_EntranceUI));
        var cards = m_draft.ChooseGod(m_draft.Pay());
        for (int i = 0; i < 3; i++)
            Game.Click(cards, $"card{i}");
        // Return confirms the three picked cards just as the button does, and card0 stands
        // unpicked when the next offer is there.
        m_draft.Bench.Key(Key.Return);
        Game.Until(() => !GameBench.Find<DraftCardController>(cards, "card0").Selected, "the next offer");
        Return(cards);
        var run = m_draft.PickCards(Game.See<DraftDeckBuildingUI>(UIMenu.Draft_DeckBuildingUI));
        Return(run);
        // Return has left the page and entered again, so the old reference is of no use and the
        // new page must be fetched.
        run = Game.See<DraftProgressionUI>(UIMenu.Draft_ProgressionUI);
        foreach (string fight in Enumerable.Repeat("lost", 3))
            GameBench.Command($"draft/fight {fight}");
        m_draft.Click(run, "gainsButton");
        var result = Game.See<DraftResultUI>(UIMenu.Draft_ResultUI);
        m_draft.Bench.Frames(60);
        m_draft.Bench.Key(Key.Return); // opens the chest
        Game.Until(() => GameBench.Has(result, "badge"), "the open chest");
        m_draft.Bench.Frames(60);
        m_draft.Bench.Key(Key.Escape);
        Game.See<MainMenuUI>(UIMenu.MainMenuUI);

        // Leaves by Escape and comes straight back in. Which page opens then depends on how far
        // the run has come, and the caller looks it up.
        void Return(AnimatedMenu page)
        {
            m_draft.Bench.Frames(60);
            m_draft.Bench.Key(Key.Escape);
            Game.Until(() => page == null, "the way out");
            m_draft.Enter();
        }
    }

    [Fact]
    public void Twelve_wins_bring_the_best_chest()
    {
        m_draft = new();
        var run = m_draft.GoToRun();
        // Nine wins lead to the last phase, the one with the all-in button.
        foreach (string fight in Enumerable.Repeat("won", 9))
            GameBench.Command($"draft/fight {fight}");
        Game.Until(() => GameBench.Has(run, "allInAllInButton"), "the last phase");
        m_draft.Bench.Frames(500);
        m_draft.Picture("draft-run-9");
        // A phase that is over can be looked at again. The click on phase3 afterwards goes back to
        // the present one.
        Game.Click(run, "phase0");
        m_draft.Bench.Frames(60);
        m_draft.Picture("draft-run-phase-1");
        Assert.True(GameBench.Find<DraftPhase>(run, "phase0").Activated);
        Game.Click(run, "phase3");
        m_draft.Bench.Frames(60);
        m_draft.Click(run, "deckButton");
        m_draft.Picture("draft-run-deck");
        PutAllIn(run);
        m_draft.Picture("draft-all-in");
        // Escape refuses the stake and closes only the question. The run stays open, so it can be
        // asked again below.
        m_draft.Bench.Key(Key.Escape);
        Game.Until(() => !UICreator.Instance.HasUI(UIMenu.Draft_AllInPopupUI), "the question's end");
        Game.Click(PutAllIn(run), "buttonYes");

        Game.See<MulliganUI>(UIMenu.MulliganUI);
        var player = new FightWalk(Game);
        player.ChooseHand();
        Assert.Equal(360, ZepMain.Fight!.Info.Allied.DraftAllInValue);
        int winner = ZepMain.FightInfo!.Allied.Index;
        // The fight isn't played out: the server's loop sends its end straight to the one player
        // online, with the player's own index as winner, and the client shows the victory.
        Game.Server.Loop.Post(() => Game.Server.Realm.Online.Single().Send(new GameFinishedEvent { Result = GameFinishedEvent.Types.Result.WinLose, WinnerPlayer = winner }));
        Game.See<VictoryDefeatUI>(UIMenu.EndOfFight_AllInVictoryUI);
        m_draft.Picture("victory-all-in");
        player.GoOn(isBack: () => FightWalk.IsOpen<DraftProgressionUI>(UIMenu.Draft_ProgressionUI));
        run = Game.See<DraftProgressionUI>(UIMenu.Draft_ProgressionUI);
        // With the nine from above these make the twelve wins.
        foreach (string fight in Enumerable.Repeat("won all-in", 3))
            GameBench.Command($"draft/fight {fight}");
        uint coins = ZepMain.PlayerProfile!.Zubels;
        m_draft.Click(run, "gainsButton");
        var result = Game.See<DraftResultUI>(UIMenu.Draft_ResultUI);
        Game.Until(() => Scene.All<DraftRewardCup>().Any(), "the cup");
        m_draft.Picture("draft-results-cup");
        // Nobody presses anything here, so the chest has to open by itself.
        Game.Until(() => GameBench.Has(result, "badge"), "the open chest");
        m_draft.Bench.Frames(200);
        m_draft.Picture("draft-results");
        // 360 * 8 / 4 is 720, and with the 100 the player has 820 more than before the chest.
        Assert.Equal(coins + 100 + 360 * 8 / 4, ZepMain.PlayerProfile.Zubels);
        Assert.Equal(2, ZepMain.PlayerProfile.Boosters[3]);
    }

    /// <summary>The first press only opens the chest.</summary>
    private void Leave(DraftResultUI result)
    {
        m_draft.Click(result, "exitButton");
        // The badge shows that the chest is open. Without this wait the second press could come
        // too early to leave the page.
        Game.Until(() => GameBench.Has(result, "badge"), "the open chest");
        m_draft.Click(result, "exitButton");
    }

    /// <summary>The next fight is shown when the last one has been told.</summary>
    [Fact]
    public void Nobody_plays_on_before_he_sees_the_way()
    {
        m_draft = new();
        m_draft.Click(m_draft.GoToRun(), "playButton");
        Game.See<MulliganUI>(UIMenu.MulliganUI);
        var player = new FightWalk(Game);
        player.ChooseHand();
        Game.Click(player.GiveUp(), "continueButton");
        Game.Until(static () => FightWalk.IsOpen<DraftProgressionUI>(UIMenu.Draft_ProgressionUI), "the run");
        var run = UICreator.Instance.GetUI<DraftProgressionUI>(UIMenu.Draft_ProgressionUI)!;
        var button = GameBench.Find<Button>(run, "playButton");
        // The group above the button carries its fading, and full alpha means that the next fight
        // is shown.
        var box = button.SceneObject.Above<CanvasGroup>()!;
        // The condition itself presses the button at every check while the next fight fades in.
        // None of these presses, nor the one right after, may start a search, so the page must
        // still be idle 120 frames later. Only then does a press count.
        Game.Until(() =>
        {
            Game.Click(button);
            return box.Alpha == 1;
        }, "the next fight");
        Game.Click(button);
        m_draft.Bench.Frames(120);
        Assert.Equal(AnimatedMenu.State.IDLE, run.CurrentState);
        Game.Click(button);
        Game.Until(() => FightWalk.Versus is var versus && versus != null && versus.HasFinishedOpening, "the search");
    }

    /// <summary>While the last fight of a phase is told the server says again how the run stands, as it does to who has lost his link.</summary>
    [Fact]
    public void Who_is_told_twice_how_his_run_stands_can_leave()
    {
        m_draft = new();
        LeaveForMenu(m_draft.GoToRun());
        // The wins are entered while the player is in the main menu, so the page has yet to tell
        // them when he comes back.
        foreach (string fight in Enumerable.Repeat("won", 3))
            GameBench.Command($"draft/fight {fight}");
        m_draft.Bench.Frames(30);
        // With its answer to the command the server has told them.
        Game.OnServer(static realm =>
        {
            var account = realm.Online.Single().Account;
            // The record is copied with the one value changed and then stored, so that the next
            // visit tells the result once more.
            realm.Store.Keep(account, realm.Store.Recall<DraftRun>(account)! with { IsResultSeen = false });
        });
        m_draft.Enter();
        Game.Until(static () => FightWalk.IsOpen<DraftProgressionUI>(UIMenu.Draft_ProgressionUI), "the run");
        m_draft.Bench.Frames(30);
        // Falls into the telling: after the new sign-in the client hears again how the run stands,
        // and the exit must still work.
        Game.LoseLink();
        m_draft.Bench.Frames(120);
        LeaveForMenu(UICreator.Instance.GetUI<DraftProgressionUI>(UIMenu.Draft_ProgressionUI)!);
    }

    /// <summary>A run waits as long as one likes.</summary>
    [Fact]
    public void A_card_that_is_no_longer_there_is_left_out_of_a_run()
    {
        m_draft = new();
        m_draft.Enter();
        var cards = m_draft.ChooseGod(m_draft.Pay());
        m_draft.PickThree(cards);
        // The page is left before the store is changed, so the deck with the unknown card is read
        // when he enters again.
        LeaveForMenu(cards);
        Game.OnServer(static realm =>
        {
            var account = realm.Online.Single().Account;
            var run = realm.Store.Recall<DraftRun>(account)!;
            // No card has this number. The client has to pass over it and still let the deck be
            // picked to its end.
            run.Deck[0] = 999999;
            realm.Store.Keep(account, run);
        });
        m_draft.Enter();
        m_draft.PickCards(Game.See<DraftDeckBuildingUI>(UIMenu.Draft_DeckBuildingUI));
    }

    private void LeaveForMenu(AnimatedMenu page)
    {
        Game.Click(page, "exitButton");
        // 0.05 minutes are three seconds, so a page that has locked itself up fails soon.
        Game.Until(static () => FightWalk.IsOpen<MainMenuUI>(UIMenu.MainMenuUI), "the way out", minutes: 0.05);
    }

    /// <summary>Whoever can't wait for the cup sees all the same what he has won.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Chips_and_coins_lie_in_heaps(bool isHurried)
    {
        m_draft = new();
        var run = m_draft.GoToRun();
        // Five wins and three defeats; the third defeat ends the run.
        foreach (string fight in new[] { "won", "won", "won", "won", "won", "lost", "lost", "lost" })
            GameBench.Command($"draft/fight {fight}");
        Game.Until(() => GameBench.Has(run, "gainsButton"), "the end of the run");
        m_draft.Picture("draft-over");
        Assert.Empty(Scene.All<DraftPendingFight>()); // no fight waits behind the last
        m_draft.Click(run, "gainsButton");
        var result = Game.See<DraftResultUI>(UIMenu.Draft_ResultUI);
        Game.Until(() => Scene.All<DraftRewardCup>().Any(), "the cup");
        // The press opens the chest at once. In the other case it opens without help, and both
        // must show the same heaps.
        if (isHurried)
            m_draft.Click(result, "exitButton");
        Game.Until(() => GameBench.Has(result, "badge"), "the open chest");
        m_draft.Picture($"draft-heaps-{isHurried}");
        // Maps the name of each heap to its value and the number of its pieces. Two heaps of one
        // name would make ToDictionary throw, so this also checks that there is one of each.
        var heaps = Scene.All<DraftTokenStack>().ToDictionary(static h => h.Name, static h =>
        {
            var pieces = new List<Image>();
            h.SceneObject.AllBelow(pieces);
            return (h.Value, pieces.Count(static p => p.Name.StartsWith("piece", StringComparison.Ordinal)));
        });
        // Pieces don't grow with the sum: 140 and 35 are both shown with three.
        Assert.Equal(new() { ["tokenStack"] = (140, 3), ["zubelStack"] = (35, 3) }, heaps);
    }

    /// <summary>Of all cards that there are, in every place.</summary>
    [Theory]
    [InlineData(1366)]
    [InlineData(1024)]
    public void Notes_are_seen_whole_and_leave_the_way_on_free(int width)
    {
        m_draft = new(width);
        m_draft.Enter();
        var ui = m_draft.ChooseGod(m_draft.Pay());
        // The screen is taken one unit larger on each side, so that a note flush with the edge
        // still counts as seen whole.
        var (screen, button) = (Rect.Between(new(-1, -1), new(width + 1, 769)), PlaceOf(GameBench.Find<Button>(ui, "validationButton")));
        var (told, brought) = (new List<string>(), new HashSet<string>());
        // Foil cards are left out, and the rest comes in groups of four; the last group may be
        // smaller.
        foreach (var four in GameSingleton.Instance.TradingCardDictionary.Where(static c => c.CardDataAsset.IsSpellOrSummonOrAoe && !c.Data!.IsFoil).Chunk(4))
        {
            // The group is laid out twice, so with four cards each is tried at places i and i + 4.
            // That is why the name is looked up below with i % four.Length: with three cards,
            // place 3 shows the first again.
            ui.SetCards([.. four.Concat(four).Select(static c => c.Id)], []);
            for (int i = 0; i < 2 * four.Length; i++)
            {
                var at = PlaceOf(GameBench.Find<DraftCardController>(ui, $"card{i}")).Centre;
                m_draft.Bench.Move(at.X, at.Y);
                m_draft.Bench.Frames(2);
                // Cards that hang below a note are the ones it brings along. They can stick out as
                // well, so their places are checked together with the note's.
                var linked = Scene.All<CardView>().Where(static c => c.SceneObject.Above<CardCapacityUI>() != null).ToList();
                brought.UnionWith(linked.Select(static c => c.TradingCard!.Name));
                foreach (var part in Scene.All<CardCapacityUI>().Select(static r => r.Transform).Concat(linked.Select(static c => c.Visual)))
                {
                    var (place, name) = (PlaceOf(part), four[i % four.Length].Name);
                    if (!screen.Contains(place.Min) || !screen.Contains(place.Max))
                        told.Add($"{name} at {i} is cut off: {place}");
                    // Two rectangles overlap when they do so on both axes; merely touching the
                    // button is allowed.
                    if (place.Min.X < button.Max.X && place.Max.X > button.Min.X && place.Min.Y < button.Max.Y && place.Max.Y > button.Min.Y)
                        told.Add($"{name} at {i} lies on the button: {place}");
                }
                if (i == 5 && brought.Count == 1)
                    m_draft.Picture($"draft-cards-notes-{width}");
            }
        }
        // Shows that notes did bring cards along. If none had appeared, there would be nothing to
        // complain of and the check below would mean little.
        Assert.Contains("capling", brought);
        // Faults are gathered over all cards and told together, instead of ending the test at the
        // first.
        Assert.True(told.Count == 0, string.Join('\n', told));

        static Rect PlaceOf(Component part)
        {
            // Of the four corners the first and the third lie opposite each other, and these two
            // are enough for the rectangle on the screen.
            Span<System.Numerics.Vector3> corners = stackalloc System.Numerics.Vector3[4];
            ((RectTransform)part.Transform).WorldCorners(corners);
            System.Numerics.Vector3 a = GameSingleton.Instance.CameraUI!.WorldToScreen(corners[0]), b = GameSingleton.Instance.CameraUI.WorldToScreen(corners[2]);
            return Rect.Between(new(a.X, a.Y), new(b.X, b.Y));
        }
    }

    [Fact]
    public void The_introduction_is_seen_once()
    {
        m_draft = new(hasSeenIntroduction: false);
        m_draft.Enter();
        var ui = Game.See<DraftIntroductionUI>(UIMenu.Draft_IntroductionUI);
        // Some servers only note that it was seen.
        bool hasNoted = false;
        // Swallows one message, the first that puts the run at EntrancePurchase. For it the
        // assignment gives true and the list is empty; from then on !hasNoted is false and
        // everything passes. Other messages before it pass too, as the assignment gives false for
        // them.
        Game.Server.Misbehaviour.Stranger = message => !hasNoted && (hasNoted = message is DraftStateEvent { Step: DraftStep.EntrancePurchase }) ? [] : [new(message)];
        Assert.False(MainStateMachine.Instance!.CurrentState!.ShowsChat);
        for (int words = 1; words <= 6; words++)
        {
            m_draft.Click(ui, "clickZone");
            m_draft.Picture($"draft-intro-{words}");
        }
        // The client must reach the entrance within 0.2 minutes, twelve seconds, although the
        // message that would have led there was swallowed.
        Game.Until(static () => FightWalk.IsOpen<DraftEntranceUI>(UIMenu.Draft_EntranceUI), "the entrance", minutes: 0.2);
        var entrance = Game.See<DraftEntranceUI>(UIMenu.Draft_EntranceUI);
        Assert.True(MainStateMachine.Instance.CurrentState!.ShowsChat);
        m_draft.Click(entrance, "exitButton");
        Game.See<MainMenuUI>(UIMenu.MainMenuUI);
        // The second visit goes straight to the entrance, so the server has kept that the
        // introduction was seen.
        m_draft.Enter();
        Game.See<DraftEntranceUI>(UIMenu.Draft_EntranceUI);
    }

    [Fact]
    public void The_end_of_the_introduction_is_told_again()
    {
        m_draft = new(hasSeenIntroduction: false);
        m_draft.Enter();
        var ui = Game.See<DraftIntroductionUI>(UIMenu.Draft_IntroductionUI);
        for (int words = 1; words <= 5; words++)
            m_draft.Click(ui, "clickZone");
        Game.Until(() => GameBench.Find<Button>(ui, "clickZone").IsInteractable, "the last words");
        m_draft.Bench.Frames(25);
        Game.Click(ui, "clickZone");
        // The link is lost before the server hears of it.
        Game.Server.Misbehaviour.HangsUpAt = SignInStep.Accepted;
        // While HangsUpAt is set a new sign-in gets no further than that step. The client stays
        // cut off until it is cleared below, and then has to tell the end of the introduction
        // again.
        Game.Server.Game.Drop(DraftGame.NAME);
        Game.Until(() => ui == null || ui.CurrentState == AnimatedMenu.State.NONE, "the curtain");
        m_draft.Bench.Frames(10);
        Game.Server.Misbehaviour.HangsUpAt = null;
        Game.See<DraftEntranceUI>(UIMenu.Draft_EntranceUI);
    }

    /// <summary>The link is lost at every step; whoever comes back finds all as it was, and pays nothing twice.</summary>
    [Fact]
    public void A_run_outlives_the_link_and_the_program()
    {
        m_draft = new();
        m_draft.Enter();
        // Pages taken before a Drop are used on after it, because a lost link must not close them.
        // Only the restart and the broken search below make a new lookup necessary.
        Drop();
        var stage = m_draft.Pay();
        Drop();
        m_draft.Click(stage, "godChoiceButton");
        Drop();
        m_draft.Click(stage, "godValidationButton");
        var cards = Game.See<DraftDeckBuildingUI>(UIMenu.Draft_DeckBuildingUI);
        m_draft.PickThree(cards);
        Drop();
        m_draft.PickThree(cards);
        m_draft.Restart();
        m_draft.Enter();
        cards = Game.See<DraftDeckBuildingUI>(UIMenu.Draft_DeckBuildingUI);
        // Two offers of three were taken, one of them just before the program ended, and both are
        // still in the deck.
        Assert.Equal("6/45", Plain(GameBench.Find<Text>(cards, "cardCountText").Value));
        var run = m_draft.PickCards(cards);
        Drop();
        m_draft.Click(run, "playButton");
        Game.Until(() => FightWalk.Versus is var versus && versus != null && versus.HasFinishedOpening, "the search");
        // No frames are waited for here, since a search that went on could meanwhile have become a
        // fight. The player has to come back to the run's page.
        Drop(after: 0);
        run = Game.See<DraftProgressionUI>(UIMenu.Draft_ProgressionUI);
        GameBench.Command("draft/fight won");
        // Taken after the win and before the resigning, so the difference at the end is the
        // chest's packet alone. It must be one, though the link was lost while the chest waited.
        int packets = ZepMain.PlayerProfile!.TotalBoosters;
        m_draft.Click(run, "resignButton");
        Game.Click(Game.See<PopupInfoUI>(UIMenu.PopupInfoUI), "buttonYes");
        var result = Game.See<DraftResultUI>(UIMenu.Draft_ResultUI);
        Drop();
        Leave(result);
        m_draft.Enter();
        Game.See<DraftEntranceUI>(UIMenu.Draft_EntranceUI);
        Assert.Equal(packets + 1, ZepMain.PlayerProfile!.TotalBoosters);

        void Drop(int after = 30)
        {
            m_draft.Bench.Frames(after);
            var before = ZepMain.PlayerProfile;
            Game.Server.Game.Drop(DraftGame.NAME);
            // Each session brings a new profile object, so another reference proves that the
            // sign-in is through. The popup about the lost link must be gone too, or it would take
            // the next click.
            Game.Until(() => !ReferenceEquals(ZepMain.PlayerProfile, before) && ZepMain.PlayerProfile != null && !Scene.All<PopupInfoUI>().Any(), "the next session");
            m_draft.Bench.Frames(30);
        }
    }

    [Fact]
    public void Three_of_a_kind_are_drawn_anew_and_a_short_offer_is_taken_whole()
    {
        m_draft = new();
        // Two refused gods and the present one are the same, which makes three of a kind, with the
        // draws used up.
        Put(new() { HasSeenIntroduction = true, Step = DraftStep.GodChoice, God = God.Skarn, Refused = { God.Skarn, God.Skarn } });
        m_draft.Enter();
        var stage = Game.See<DraftEntranceUI>(UIMenu.Draft_EntranceUI);
        m_draft.Picture("draft-gods-jackpot");
        m_draft.Click(stage, "godChoiceButton");
        // A new round has begun: one slot shows its god and the other two are closed again, so the
        // lever worked even after the third draw.
        Game.Until(() => Scene.All<DraftGodSlot>().Count(s => s.CurrentState == DraftGodSlot.State.Closed) == 2, "the next draw");
        m_draft.Click(stage, "godValidationButton");
        m_draft.Click(Game.See<DraftDeckBuildingUI>(UIMenu.Draft_DeckBuildingUI), "exitButton");
        Game.See<MainMenuUI>(UIMenu.MainMenuUI);

        var run = new DraftRun { HasSeenIntroduction = true, Step = DraftStep.DeckBuilding, God = God.Skarn, Offer = { 3001, 3002 } };
        // 43 cards and the two offered make the full 45, so the last offer may be smaller than
        // three and both cards have to be taken.
        run.Deck.AddRange(Enumerable.Repeat(3003u, 43));
        Put(run);
        m_draft.Enter();
        var cards = Game.See<DraftDeckBuildingUI>(UIMenu.Draft_DeckBuildingUI);
        m_draft.Picture("draft-cards-short");
        Game.Click(cards, "card0");
        // The same offer, told once more and the other way round.
        Game.OnServer(realm => realm.Online.Single().Send(new DraftStateEvent { Step = run.Step, PendingCards = { 3002, 3001 }, DeckTradingCards = { run.Deck } }));
        // The pick belongs to the card and not to the place: 3001 was picked at card0 and must
        // still be picked at card1. The click on card0 then adds 3002.
        Game.Until(() => GameBench.Find<DraftCardController>(cards, "card1").Selected, "the card at its new place");
        Game.Click(cards, "card0");
        m_draft.Click(cards, "validationButton");
        Game.See<DraftProgressionUI>(UIMenu.Draft_ProgressionUI);

        // Stores the run on the server's loop and blocks until that is done. Without the wait the
        // client could enter before the new state is there.
        void Put(DraftRun state)
        {
            using var done = new ManualResetEventSlim();
            Game.Server.Loop.Post(() =>
            {
                Game.Server.Realm.Store.Keep(Game.Server.Realm.Online.Single().Account, state);
                done.Set();
            });
            done.Wait();
        }
    }

    [Fact]
    public void A_server_that_says_nothing_is_asked_again()
    {
        m_draft = new();
        m_draft.Enter();
        var ui = Game.See<DraftEntranceUI>(UIMenu.Draft_EntranceUI);
        // The answer is lost, the draft is paid.
        Game.Server.Loop.Post(() => Game.Server.Realm.Store.Keep(Game.Server.Realm.Online.Single().Account,
            new DraftRun { HasSeenIntroduction = true, Step = DraftStep.GodChoice }));
        // The page was opened before the store was changed and still offers the payment, while the
        // server has the run at the choice of the god. The client has to find that out; the lever
        // can be pressed only when it has.
        m_draft.PressPay(ui);
        m_draft.Click(ui, "godChoiceButton");
    }

    /// <summary>For its texts the page asks how the run stands.</summary>
    [Fact]
    public void Another_language_takes_neither_picked_cards_nor_a_search_away()
    {
        // Four seconds of searching leave room to change the language before a rival is found.
        m_draft = new(fights: new() { SearchTime = TimeSpan.FromSeconds(4) });
        m_draft.Enter();
        var cards = m_draft.ChooseGod(m_draft.Pay());
        Game.Click(cards, "card1");
        Read("FR");
        Assert.Equal([false, true, false], Enumerable.Range(0, 3).Select(i => GameBench.Find<DraftCardController>(cards, $"card{i}").Selected));
        // Puts the card back, as PickCards clicks the first three places and would otherwise take
        // card1 out of the choice.
        Game.Click(cards, "card1");
        var run = m_draft.PickCards(cards);
        m_draft.Click(run, "playButton");
        Game.Until(() => FightWalk.Versus is var versus && versus != null && versus.HasFinishedOpening, "the search");
        Read("EN");
        // The search was not broken off by the change, for it still ends in a fight.
        Game.Until(static () => FightWalk.Fight != null, "the fight");

        void Read(string language)
        {
            GameSingleton.Instance.ChangeLanguage(language);
            m_draft.Bench.Frames(60);
        }
    }

    /// <summary>The player turns back before the server has said that it looks for somebody.</summary>
    [Fact]
    public void An_early_cancel_holds()
    {
        m_draft = new();
        var run = m_draft.GoToRun();
        // The server is held over both clicks, so at the time of the cancel it can't have
        // confirmed the search.
        using (Game.HoldServer())
        {
            m_draft.Click(run, "playButton");
            Game.Until(() => FightWalk.Versus is var versus && versus != null && versus.HasFinishedOpening, "the search");
            m_draft.Click(FightWalk.Versus!, "cancelButton");
            m_draft.Bench.Frames(5);
        }
        Game.See<DraftProgressionUI>(UIMenu.Draft_ProgressionUI);
        // Time for a fight that was wrongly found to appear. After it neither the client has one
        // nor is the server still busy with the account.
        m_draft.Bench.Frames(120);
        Assert.Null(FightWalk.Fight);
        Assert.False(Game.Server.Realm.Services.OfType<MatchService>().Single().IsBusy(Game.Server.Realm.Online.Single().Account));
    }

    [Fact]
    public void While_the_draft_is_closed_nobody_enters_or_fights()
    {
        m_draft = new();
        m_draft.Enter();
        var entrance = Game.See<DraftEntranceUI>(UIMenu.Draft_EntranceUI);
        GameBench.Command("draft/close");
        Game.Until(() => GameBench.Has(entrance, "closed"), "the end of the opening time");
        m_draft.Picture("draft-entrance-closed");
        Assert.False(GameBench.Find<Button>(entrance, "payEntranceButton").IsInteractable);
        // The draft has to be open again for paying. Closing it a second time, with the deck
        // complete, tests the other page.
        GameBench.Command("draft/open");
        var run = m_draft.PickCards(m_draft.ChooseGod(m_draft.Pay()));
        GameBench.Command("draft/close");
        Game.Until(() => GameBench.Has(run, "closedPanel"), "the end of the opening time");
        m_draft.Picture("draft-run-closed");
        Assert.False(GameBench.Has(run, "playButton"));
        GameBench.Command("draft/open");
        m_draft.Click(run, "playButton");
        Game.See<MulliganUI>(UIMenu.MulliganUI);
    }

    [Theory]
    [InlineData(1366, 768)]
    [InlineData(1024, 768)]
    public void No_text_is_cut_off(int width, int height)
    {
        // Collected over all pages and languages, so that one run names every text that is too
        // long.
        var cut = new List<string>();
        m_draft = new(width, height);
        m_draft.Enter();
        Game.See<DraftEntranceUI>(UIMenu.Draft_EntranceUI);
        Read("entrance");
        var stage = m_draft.Pay();
        m_draft.Click(stage, "godChoiceButton");
        m_draft.Bench.Frames(250);
        Read("gods");
        m_draft.Click(stage, "godValidationButton");
        var cards = Game.See<DraftDeckBuildingUI>(UIMenu.Draft_DeckBuildingUI);
        Read("cards");
        var run = m_draft.PickCards(cards);
        // Eight wins and one defeat are nine fights and reach the last phase without ending the
        // run.
        foreach (string fight in new[] { "won", "won", "won", "lost", "won", "won", "won", "won", "won" })
            GameBench.Command($"draft/fight {fight}");
        Game.Until(() => GameBench.Has(run, "allInAllInButton"), "the last phase");
        m_draft.Bench.Frames(500);
        Read("run");
        PutAllIn(run);
        Read("all-in");
        Assert.True(cut.Count == 0, string.Join("\n", cut));

        void Read(string screen)
        {
            // English stands last, so the steps after each reading go on in it.
            foreach (string language in new[] { "FR", "RU", "ES", "BR", "EN" })
            {
                GameSingleton.Instance.ChangeLanguage(language);
                Game.Until(() => GameSingleton.Instance.Language == null || GameSingleton.Instance.Language.Code == language, language);
                // Texts with numbers in them are made only once.
                foreach (var next in Scene.All<DraftNextFight>())
                    next.SetInfos(1, 100, allIn: true, opened: true, "");
                // The question's text is made again with a number in it, as it would otherwise
                // stay in the language in which it was opened.
                foreach (var question in Scene.All<DraftAllInPopup>())
                    question.SetInfo(320);
                m_draft.Bench.Frames(40);
                // Each entry names the page, width, language, place and words, which is enough to
                // find the text without a picture.
                cut.AddRange(Scene.All<Text>().Where(FirstRunTests.IsCut).Select(t => $"{screen} {width} {language} {t.Transform.Parent!.Name}/{t.Name}: {t.Value}"));
                m_draft.Picture($"{screen}-{width}-{language}");
            }
        }
    }

    /// <summary>Until he is asked whether he is sure.</summary>
    private DraftAllInPopup PutAllIn(DraftProgressionUI run)
    {
        m_draft.Click(run, "allInAllInButton");
        return Game.See<DraftAllInPopup>(UIMenu.Draft_AllInPopupUI);
    }

    /// <summary>
    /// Takes out the markup between angle brackets, so that "&lt;b&gt;6&lt;/b&gt;/45" becomes
    /// "6/45".
    /// </summary>
    private static string Plain(string marked) => System.Text.RegularExpressions.Regex.Replace(marked, "<[^>]*>", "");
}
