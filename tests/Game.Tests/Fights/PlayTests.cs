/*
 * Drives the whole client against a local server from the matchmaking choice into fights and back,
 * including lost links, restarts and messages that the client can't follow. The constructor signs
 * in and leaves the main menu, and FightWalk then plays up to a named Moment, from which a test
 * goes its own way. Server state is touched through work posted to the server's loop, so its
 * effect is awaited with Until before it is checked. Hooks named Stranger rewrite messages on
 * their way to the client.
 */
using com.corvane.zep.data;
using Corvane.Strell;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Chats;
using Corvane.ZEP.Fights;
using Corvane.ZEP.Fights.Flow;
using Corvane.ZEP.Fights.Hud;
using Corvane.ZEP.Fights.Scripts;
using Corvane.ZEP.Games.GamesPublicProtocol;
using Corvane.ZEP.LocalServer.Services;
using Corvane.ZEP.Matchmaking;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using Corvane.ZEP.Profiles;
using Corvane.ZEP.Rewarding;

namespace Game.Tests.Fights;

/// <summary>From the main menu into fights and back, by clicks, on good days and bad ones.</summary>
public sealed class PlayTests : IDisposable
{
    /// <summary>
    /// Relics with one life and a rival who thinks for 20 milliseconds keep fights short. Graphics
    /// are switched on just when pictures are wanted.
    /// </summary>
    private readonly GameBench m_game = new(FightPointer.Pictures == null ? GraphicsMode.None : GraphicsMode.Offscreen, cards: true, fights: new() { RelicLife = 1, ThinkingTime = TimeSpan.FromMilliseconds(20) });
    private readonly FightWalk m_player;
    private int m_pictures;

    /// <summary>
    /// Leaves each test at the matchmaking choice, which is why several of them ask for
    /// MatchmakingUI without opening it.
    /// </summary>
    public PlayTests()
    {
        m_player = new(m_game);
        m_game.SignIn();
        m_player.LeaveMainMenu();
    }

    public void Dispose() => m_game.Dispose();

    /// <summary>
    /// The thirty frames run even when no pictures are taken, so a test passes through the same
    /// frames either way. The counter in the file name keeps the pictures in the order of the walk.
    /// </summary>
    private void Look(string name)
    {
        m_game.Bench.Frames(30);
        if (FightPointer.Pictures != null)
            Bench.Screenshot(Path.Combine(FightPointer.Pictures, $"way-{++m_pictures}-{name}.png"));
    }

    /// <summary>With ZEP_PICTURES each screen on the way leaves a picture.</summary>
    [Fact]
    public void A_newcomer_fights_to_the_last_relic_sees_what_it_brought_and_plays_again()
    {
        Clock.Scale = 4; // it is a long fight
        Look("choice");
        m_player.Play(Moment.Turn);
        Assert.Equal(5, ZepMain.FightInfo!.FightConfig.Rows);
        Assert.Equal(ZepMain.FightInfo.Allied.HandCardCount, ZepMain.FrontGameUI!.PlayerHandView.CardCount);
        Look("fight");
        m_player.PlayOut();
        var onlookers = new List<string>();
        // The callback gets the name of each screen on the way out. Onlookers are collected there,
        // while their screen is open, because they can't be looked up once it has gone.
        var seen = m_player.GoOn(name =>
        {
            Look(name);
            onlookers.AddRange(Scene.All<FightOnlooker>().Select(static o => o.Fighter));
        });
        Assert.Contains(seen, s => s.StartsWith("EndOfFight", StringComparison.Ordinal));
        Assert.Contains(onlookers, static o => o.Length > 0);
        Assert.Contains(nameof(RewardUI), seen);

        m_game.Click(m_game.See<MatchmakingUI>(UIMenu.MatchmakingUI), "returnButton");
        m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
        Look("menu");
        Assert.InRange(ZepMain.PlayerProfile!.PlayerRank!.Xp, 5, 60);
        Assert.Contains(ZepMain.QuestManager.GetPlayerQuests(q => q.QuestState == QuestStatus.Started), q => q.CurrentValue > 0);
        // Neither the fight nor its playground may outlive the return to the menu; the second
        // fight below then starts from a clean state.
        Assert.Null(ZepMain.Fight);
        Assert.Null(ZepMain.Playground);

        m_player.LeaveMainMenu();
        m_player.Play(Moment.Turn);
        Look("second fight");
    }

    [Fact]
    public void A_search_is_called_off_and_begun_again()
    {
        for (int i = 0; i < 3; i++)
        {
            m_player.Play(Moment.Search);
            m_game.Click(FightWalk.Versus!, "cancelButton");
            m_game.See<MatchmakingUI>(UIMenu.MatchmakingUI);
            // The choice can be found before the versus window has closed, so its end is awaited
            // too. Otherwise the next round could meet the window of the search before.
            m_game.Until(() => !FightWalk.Versus!.IsOpen, "the end of the search");
        }
        m_player.Play(Moment.Turn);
    }

    [Fact]
    public void The_choice_follows_the_language()
    {
        var choice = m_game.See<MatchmakingUI>(UIMenu.MatchmakingUI);
        GameSingleton.Instance.ChangeLanguage("FR");
        // The title is awaited as the sign that the language has changed; the god's name is then
        // expected in the new language without further waiting.
        m_game.Until(() => GameBench.Find<Text>(choice, "titleText").Value.StartsWith("On se bat", StringComparison.Ordinal), "another title");
        Assert.Contains(Scene.All<Text>(), t => t.Value == "Grask, le Taureau de braise");
    }

    [Fact]
    public void A_god_who_was_won_is_shown_after_the_fight()
    {
        m_player.Play(Moment.Turn);
        int winner = ZepMain.FightInfo!.Allied.Index;
        // All that is known of the rival.
        var fallen = GameSingleton.Instance.AllDisplayableTradingCards.First(static c => c.CardType == CardType.Summon && c.CardDataAsset.ModelName.Length > 0);
        // The card is put into the client's own picture of the rival's graveyard, without a fight
        // on the server, so that the end screen has a known creature to show beside him.
        ZepMain.FightInfo.Opponent.AddCardToGraveyard(new CardInstance(0, fallen));
        m_game.Server.Loop.Post(() =>
        {
            var player = m_game.Server.Realm.Online.Single();
            player.Send(new PlayerGodDecksUnlockedEvent { Unlocked = { (int)God.Grask } });
            // The second list has Skarn in addition to the first. That difference, sent before the
            // end of the fight, is what the reward screen has to show as a god won.
            player.Send(new PlayerGodDecksUnlockedEvent { Unlocked = { (int)God.Grask, (int)God.Skarn } });
            player.Send(new GameFinishedEvent { Result = GameFinishedEvent.Types.Result.WinLose, WinnerPlayer = winner });
        });
        var end = m_game.See<VictoryDefeatUI>(UIMenu.EndOfFight_VictoryUI);
        Look("victory");
        // Nobody stands there who wasn't in the fight.
        Assert.Contains(Scene.All<FightOnlooker>(), o => ((RectTransform)o.Transform).AnchoredPosition.X > 0 && o.Fighter == fallen.CardDataAsset.ModelName);
        m_game.Click(end, "showHistoryButton");
        m_game.See<HistoryUI>(UIMenu.HistoryUI);
        m_game.Bench.Key(Key.Escape);
        // The end screen is clicked again just after the history has gone, so the click can't meet
        // the window that was opened from it.
        m_game.Until(() => UICreator.Instance.GetUI<HistoryUI>(UIMenu.HistoryUI) == null, "the history's end");
        m_game.Click(end, "continueButton");
        m_game.See<RewardUI>(UIMenu.RewardUI);
        m_game.Until(() => Scene.All<DeckUnlockRewardUI>().Any(), "the god");
        m_player.GoOn();
    }

    [Fact]
    public void A_god_who_is_won_while_the_choice_is_open_wakes_up_after_a_moment()
    {
        var choice = m_game.See<MatchmakingUI>(UIMenu.MatchmakingUI);
        Tell(God.Grask);
        // A list replaces what the profile knew: one with Grask alone makes Skarn locked. The
        // message comes by way of the server's loop, hence the wait before the buttons are
        // refreshed.
        m_game.Until(() => !ZepMain.PlayerProfile!.IsGodUnlocked(God.Skarn), "a god to win");
        choice.RefreshGodList();
        var skarn = Scene.All<GodButton>().Single(b => b.God == God.Skarn);
        bool isOver = false;
        // This flag fixes the order of the awakening: the state becomes PLAYABLE, later the lock
        // disappears, and the finishing event comes last.
        skarn.OnValidateGodFinished += () => isOver = true;
        m_game.Click(skarn);
        Look("god asleep");
        // A locked god offers the purchase, but neither his ready deck nor the button for cloning
        // it.
        Assert.Equal((true, false, false), (GameBench.Has(choice, "buyButton"), GameBench.Has(choice, "deckPrecoSlot"), GameBench.Has(choice, "cloneButton")));

        Tell(God.Grask, God.Skarn);
        m_game.Until(() => skarn.CurrentState == GodButton.State.PLAYABLE, "the god");
        // The state has changed already, yet the lock is still drawn. The wait below would prove
        // nothing if the picture were gone at once.
        Assert.True(IsLocked());
        Look("god awaited");
        m_game.Until(() => !IsLocked(), "the lock's end");
        Look("god won");
        Assert.False(isOver);
        m_game.Until(() => isOver, "the end");
        m_game.Until(() => GameBench.Has(choice, "deckPrecoSlot") && !GameBench.Has(choice, "buyButton"), "his decks");

        // Sends the complete list of unlocked gods from the server's loop to the one player
        // online. A god who is left out counts as not unlocked.
        void Tell(params God[] gods) => m_game.Server.Loop.Post(()
            => m_game.Server.Realm.Online.Single().Send(new PlayerGodDecksUnlockedEvent { Unlocked = { gods.Select(g => (int)g) } }));

        bool IsLocked()
        {
            var pictures = new List<Image>();
            skarn.SceneObject.AllBelow(pictures);
            return pictures.Exists(p => p.Name == "lock");
        }
    }

    /// <summary>The program is gone without a goodbye, and started again.</summary>
    [Fact]
    public void A_fight_goes_on_after_the_program_was_killed()
    {
        m_player.Play(Moment.Turn);
        int hand = ZepMain.FightInfo!.Allied.HandCardCount;
        ZepMain.Connection!.CloseAbruptly();
        m_game.Restart();
        m_game.Until(() => FightWalk.IsOnTurn, "the fight");
        Assert.True(ZepMain.FightInfo!.IsReco);
        // One card more is allowed, since the fight went on while the program was away and a card
        // may have been drawn.
        Assert.InRange(ZepMain.FightInfo.Allied.HandCardCount, hand, hand + 1);
        Assert.Equal(ZepMain.FightInfo.Allied.HandCardCount, ZepMain.FrontGameUI!.PlayerHandView.CardCount);
        m_game.Click(m_player.GiveUp(), "continueButton");
        m_game.See<MatchmakingUI>(UIMenu.MatchmakingUI);
    }

    /// <summary>The fight has ended with the server, and the program takes its time to load.</summary>
    [Fact]
    public void A_player_hears_that_his_fight_broke_off()
    {
        // The store is told of a running fight that the server doesn't have, which is what remains
        // after a server has stopped in the middle of one.
        m_game.Server.Loop.Post(() => m_game.Server.Realm.Store.Keep(m_game.Server.Realm.Online.Single().Account, new OpenFight { IsRunning = true }));
        // Lets the posted work run before the restart; without it the client could sign in before
        // the open fight is stored.
        m_game.Bench.Frames();
        m_game.Restart();
        m_game.Until(() => Scene.All<NoteUI>().Any(), "the note");
        Assert.Contains(Scene.All<Text>(), t => t.Value.StartsWith("Your last fight broke off", StringComparison.Ordinal));
    }

    /// <summary>The server says what this client doesn't understand: at the beginning, or to one who comes back.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_fight_that_cannot_be_shown_is_left(bool isRunning)
    {
        // Names the errors for both cases of the theory at once, as either of them goes through
        // this line.
        LoggedErrors.Expect("There is no player 9", "'state'", "another one as already been created");
        // The hook sees the messages to the client and returns what is sent in their place. It
        // changes two kinds and passes the others on as they are.
        m_game.Server.Game.Faults.Stranger = message =>
        {
            // The start is spoilt just for the first case. In the second it stays whole, so that a
            // fight can run until Rejoin asks for its state and gets phase 99, which the client
            // doesn't know.
            if (message is GameStartedEvent start && !isRunning)
                start.MyIndex = 9;
            else if (message is ReconnectionStateInfoEvent state)
                state.State = (ReconnectionStateInfoEvent.Types.PhaseState)99;
            return [new(message)];
        };
        m_player.Play(isRunning ? Moment.Turn : Moment.Search);
        if (isRunning)
            FightState.Rejoin(static () => { });
        m_game.Until(() => FightWalk.IsOpen<PopupInfoUI>(UIMenu.PopupInfoUI), "the notice");
        m_game.Until(() => FightWalk.Fight == null && ZepMain.Fight == null, "the end");
        m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
        // The flag is static and would be carried into the next fight if leaving this one didn't
        // reset it.
        Assert.False(ScriptManager.Reconnection);
    }

    /// <summary>Each session is another matter. A server may begin a new one and say that the fight goes on, or that there is none.</summary>
    [Fact]
    public void Who_has_come_back_to_a_fight_comes_back_again_as_long_as_there_is_one()
    {
        m_player.Play(Moment.Turn);
        m_game.Restart();
        m_game.Until(static () => FightWalk.IsOnTurn, "the fight");
        // The session denies being a reconnection although the fight still runs; the client has to
        // find its way back nevertheless.
        Lose(static session => session.Reconnection = false);
        m_game.Until(static () => FightWalk.IsOnTurn, "the fight again");
        // Now nothing in the session speaks of a fight, and the client must end in the menu within
        // 0.3 minutes, which is 18 seconds.
        Lose(static session =>
        {
            session.Reconnection = null;
            session.ReconnectionTags.Clear();
        });
        m_game.Until(static () => FightWalk.IsOpen<MainMenuUI>(UIMenu.MainMenuUI), "the menu", minutes: 0.3);

        void Lose(Action<SessionCreationResult> change)
        {
            // Replaces the hook of the call before, so one change is in force at a time. It stays
            // in place after Lose returns and covers later sessions too.
            m_game.Server.Misbehaviour.Stranger = message =>
            {
                if (message is SessionCreationResult session)
                    change(session);
                return [new(message)];
            };
            // Kept before the link is lost, so that the wait ends with another fight or none, and
            // not with the old one that is still there for a moment.
            var fight = FightWalk.Fight;
            m_game.LoseLink();
            m_game.Until(() => FightWalk.Fight != fight, "the way back");
        }
    }

    [Fact]
    public void A_fight_that_the_server_has_forgotten_is_not_waited_for()
    {
        // In the menu he waits where he is.
        bool isMissing = false;
        // Rejoin reports a missing fight through its callback and leaves the current screen open.
        // Return, further down, leaves the choice and shows its waiting until the notice can be
        // confirmed.
        FightState.Rejoin(() => isMissing = true);
        m_game.Until(() => isMissing, "the end of the wait");
        Assert.True(FightWalk.IsOpen<MatchmakingUI>(UIMenu.MatchmakingUI));

        FightState.Return();
        m_game.Until(() => !FightWalk.IsOpen<MatchmakingUI>(UIMenu.MatchmakingUI), "the wait");
        Look("wait");
        // Speeds up the wait for the fight that won't come, after whose end the notice appears.
        Clock.Scale = 10;
        m_game.Click(m_game.See<PopupInfoUI>(UIMenu.PopupInfoUI), "buttonOk");
        m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
    }

    /// <summary>The server has forgotten the fight by then, and what it has said won't come again.</summary>
    [Fact]
    public void Who_looks_at_the_end_for_long_goes_on_from_there_after_a_lost_link()
    {
        m_player.Play(Moment.End);
        m_game.Bench.Frames(60 * 20);
        m_game.LoseLink();
        // The alert may vanish while the account is still loading. Both must be over before the
        // click on the end screen counts.
        m_game.Until(() => !FightWalk.IsOpen<PopupInfoUI>(UIMenu.PopupInfoUI) && !AccountLoading.IsGoingOn, "the end of the alert");
        m_game.Click(m_game.See<VictoryDefeatUI>(UIMenu.EndOfFight_DefeatUI), "continueButton");
        m_player.GoOn();
    }

    [Theory]
    [InlineData(Moment.Search)]
    [InlineData(Moment.Found)]
    [InlineData(Moment.Versus)]
    [InlineData(Moment.Hand)]
    [InlineData(Moment.Relics)]
    [InlineData(Moment.Turn)]
    [InlineData(Moment.Movement)]
    [InlineData(Moment.RivalTurn)]
    [InlineData(Moment.End)]
    public void A_lost_link_costs_no_fight(Moment moment)
    {
        m_player.Play(moment);
        m_game.LoseLink();
        // Where he lands depends on the moment: a search leads back to the choice, a fight to the
        // choice of the hand or to his turn, and a finished one to its end screen.
        m_game.Until(() => FightWalk.IsOnTurn || FightWalk.IsOpen<MulliganUI>(UIMenu.MulliganUI)
            || FightWalk.IsOpen<MatchmakingUI>(UIMenu.MatchmakingUI) || FightWalk.IsOpen<VictoryDefeatUI>(UIMenu.EndOfFight_DefeatUI), "a place to go on");

        // Nobody goes on being told of a trouble that is over.
        m_game.Until(() => !Scene.All<PopupInfoUI>().Any(), "the end of the alert");

        // A search is forgotten with the link.
        Assert.Equal(moment != Moment.Search, FightWalk.Fight != null);
        if (FightWalk.Fight != null)
        {
            if (moment != Moment.End)
            {
                // Whoever comes back before his turn still has the hand to choose, and the fight
                // has to get past that before it can be given up.
                if (!FightWalk.IsOnTurn)
                    m_player.ChooseHand();
                FightWalk.Fight.Machine!.FightFrame!.Resign(); // who has no session yet is heard later
            }
            m_game.Until(() => !Scene.All<PopupInfoUI>().Any(), "the end of the wait for the link");
            m_game.Click(m_game.See<VictoryDefeatUI>(UIMenu.EndOfFight_DefeatUI), "continueButton");
        }
        // Whatever the moment was, another fight must be found afterwards, so nothing of the lost
        // one may block the search.
        m_player.Play(Moment.Versus);
    }
}
