/*
 * Plays a tournament from the client's side against a server that runs in the same process. The
 * tests click, send text commands or post messages into the server's loop, and then wait with See
 * or Until for the profile or the page to show the effect, because nothing here takes effect at
 * once. Begin signs in and opens a cup, GoToCup leads to its page, BringDeck builds the one deck,
 * and BeginNextCup steps past the present cup. They share m_game and look the tournament up anew
 * through Cup.
 */
using System.Globalization;
using com.corvane.zep.data;
using Corvane.ZEP.Collections;
using Corvane.ZEP.Decks;
using Corvane.ZEP.Fights.Flow;
using Corvane.ZEP.Games.GamesCreationPublicProtocol;
using Corvane.ZEP.Matchmaking;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using Corvane.ZEP.Profiles;
using Corvane.ZEP.Rewarding;
using Corvane.ZEP.Tournaments;
using Corvane.ZEP.Values;

namespace Game.Tests.Tournaments;

public sealed class CupTests : IDisposable
{
    /// <summary>
    /// xUnit makes a new instance of the class for each test, so no test sees another one's profile
    /// or cup. The tests lean on PlaysForPeople: nobody plays a card by hand in the fights that
    /// they see through to the end.
    /// </summary>
    private readonly GameBench m_game = new(cards: true, administrator: "Mirabel", fights: new() { RelicLife = 1, PlaysForPeople = true, ThinkingTime = TimeSpan.FromMilliseconds(20) });

    /// <summary>
    /// The first tournament that the profile knows, or null while there is none. It is looked up at
    /// each call, so after a new link or in the next cup it gives another object; keep the id to
    /// tell two cups apart. It throws while there is no profile, so a wait that may meet that
    /// moment has to test the profile first.
    /// </summary>
    private static Tournament? Cup => ZepMain.PlayerProfile!.TournamentManager is { First: { } id } all ? all.Get(id) : null;

    public void Dispose() => m_game.Dispose();

    /// <summary>
    /// Eight players make three rounds, and the number of eliminated ones tells which round is
    /// over: 4 after the first, 4 + 2 = 6 after the second, 6 + 1 = 7 after the final. The first
    /// round is a real fight, and a command wins the other two.
    /// </summary>
    [Fact]
    public void From_the_registration_to_the_prize()
    {
        Begin();
        m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
        Picture("cup-menu");
        GoToCup();
        var cup = m_game.See<TournamentDetailsUI>(UIMenu.Tournament_TournamentDetailsUI);
        m_game.Until(() => Cup!.Participants.Count == 8, "the others");
        Picture("cup-open");
        m_game.Click(cup, "editDecksButton");
        var decks = m_game.See<MatchmakingUI>(UIMenu.MatchmakingUI);
        Picture("cup-decks");
        // Single fails both when the god has no button and when he has two.
        m_game.Click(Scene.All<GodButton>().Single(static b => b.God == God.Wardel));
        decks = BringDeck(decks);
        m_game.TakeRewards();
        Assert.NotNull(decks.Deck);
        Picture("cup-decks-one");
        // The way back belongs to TournamentUI, the frame around the tournament's pages, and not
        // to the page with the decks.
        m_game.Click(UICreator.Instance.GetUI<TournamentUI>(UIMenu.Tournament_TournamentUI)!, "returnButton");
        m_game.See<TournamentDetailsUI>(UIMenu.Tournament_TournamentDetailsUI);
        Picture("cup-ready");

        // One step of the cup: here it ends the registration and begins the fights.
        GameBench.Command("tournament/next");
        m_game.Until(() => Cup!.Status == TournamentStatus.InPlay, "the fights");
        cup = m_game.See<TournamentDetailsUI>(UIMenu.Tournament_TournamentDetailsUI);
        m_game.Until(() => FindRivals(cup).Count == 1, "the rival");
        Picture("cup-fights");
        m_game.Click(FindRivals(cup)[0]);
        var choice = m_game.See<MatchmakingUI>(UIMenu.MatchmakingUI);
        Picture("cup-choice");

        // Who thinks better of it is back at the cup, where the rival still waits.
        m_game.Click(choice, "returnButton");
        m_game.Click(m_game.See<PopupInfoUI>(UIMenu.PopupInfoUI), "buttonYes");
        cup = m_game.See<TournamentDetailsUI>(UIMenu.Tournament_TournamentDetailsUI);
        m_game.Until(() => FindRivals(cup).Count == 1, "the rival again");

        // The same when it is the rival who goes.
        m_game.Click(FindRivals(cup)[0]);
        m_game.See<MatchmakingUI>(UIMenu.MatchmakingUI);
        // The rival's name is read from DefyMatchMakingState, so this has to happen while the
        // choice of decks is still open; once the message has led back to the cup, no participant
        // would match and Single would throw.
        var rival = Cup!.Participants.Keys.Single(static n => MainStateMachine.Instance!.CurrentState.Is(out DefyMatchMakingState? state) && n.Equals(state.OpponentName));
        // No rival really leaves. The server only says so, which puts the client's answer to the
        // message under test and leaves the pairing as it was, so the same rival can be challenged
        // again below.
        m_game.OnServer(realm => realm.Online.Single().Send(new FriendlyGameCreationAbortedEvent
        {
            FriendName = rival, TournamentId = Cup.Id.Value.ToUuid(), Reason = FriendlyGameCreationAbortedEvent.Types.Reason.OpponentGone,
        }));
        m_game.Click(m_game.See<PopupInfoUI>(UIMenu.PopupInfoUI), "buttonOk");
        cup = m_game.See<TournamentDetailsUI>(UIMenu.Tournament_TournamentDetailsUI);
        m_game.Until(() => FindRivals(cup).Count == 1, "the rival again");
        m_game.Click(FindRivals(cup)[0]);
        m_game.Click(m_game.See<MatchmakingUI>(UIMenu.MatchmakingUI), "playButton");
        Clock.Scale = 5; // it is a long fight, which the computer fights for both
        m_game.Until(() => ZepMain.Fight?.EndFight != null, "the end of the fight", minutes: 8);
        new FightWalk(m_game).GoOn(null, () => FightWalk.IsOpen<TournamentDetailsUI>(UIMenu.Tournament_TournamentDetailsUI));
        // The scale is static and holds for whatever runs next, so it goes back to 1 as soon as
        // the fight has led back to the cup.
        Clock.Scale = 1;
        m_game.See<TournamentDetailsUI>(UIMenu.Tournament_TournamentDetailsUI);
        // One eliminated player ends the wait, and the next line wants four at that very moment:
        // the results of a round have to reach the client together.
        m_game.Until(static () => Cup!.Participants.Values.Any(static p => p.Status == ParticipantStatus.Eliminated), "the result");
        Assert.Equal(4, Cup!.Participants.Values.Count(p => p.Status == ParticipantStatus.Eliminated));
        Assert.Equal(ParticipantStatus.InPlay, Cup.Participants[ZepMain.PlayerProfile!.NickNameWithTag].Status);
        Picture("cup-second-round");

        GameBench.Command("tournament/fight won");
        m_game.Until(() => Cup!.Participants.Values.Count(p => p.Status == ParticipantStatus.Eliminated) == 6, "the final");
        Picture("cup-final");
        GameBench.Command("tournament/fight won");
        m_game.Until(() => Cup!.Participants.Values.Count(p => p.Status == ParticipantStatus.Eliminated) == 7, "the cup");
        AssertSays(m_game.See<TournamentDetailsUI>(UIMenu.Tournament_TournamentDetailsUI), "TOURNAMENT_WON");
        Picture("cup-won");
        // Read right before the step that ends the cup and pays out, so that the difference of 100
        // is the prize alone.
        uint before = ZepMain.PlayerProfile!.Zubels;
        GameBench.Command("tournament/next");
        m_game.Until(() => Cup == null, "the end");
        // The name is given with `is var` and then compared by !=, because the menus' own operator
        // takes a closed one for null; a pattern such as `is { }` would pass over that operator.
        // The screen must also be idle, not still on its way in.
        m_game.Until(() => UICreator.Instance.GetUI<RewardUI>(UIMenu.RewardUI) is var rewards && rewards != null && rewards.CurrentState == AnimatedMenu.State.IDLE, "the prize");
        m_game.Bench.Frames(200);
        Picture("cup-prize");
        m_game.TakeRewards();
        Assert.Equal(before + 100, ZepMain.PlayerProfile.Zubels);
        Assert.Empty(ZepMain.PlayerProfile.DeckProvider.GetCustomDecks()); // it was a copy
        Assert.Equal(God.Wardel, ZepMain.PlayerProfile.LastGod);
    }

    /// <summary>The copy is the deck that was chosen last, and isn't to be had there.</summary>
    [Fact]
    public void Who_brings_a_copy_of_his_deck_goes_on_playing_that_deck()
    {
        Begin();
        var all = ZepMain.DeckConfiguration!;
        var cards = all.GetDeckPreset(God.Wardel)!.CardGuids;
        // Ebb lacks the first card of the preset, and Flow has them all. BringDeck pastes the
        // whole preset, so what goes to the cup has the cards of Flow, and Flow is the deck that
        // the match page has to offer at the end.
        foreach (var (name, left) in new[] { ("Ebb", 1), ("Flow", 0) })
        {
            ZepMain.PlayerProfileSynchroFrame!.SaveDeckCmd(Deck.Custom(all.Cards!, God.Wardel, name, cards.Skip(left)));
            // Each deck has to arrive before the next one is sent, which keeps Flow the later of
            // the two.
            m_game.Until(() => ZepMain.PlayerProfile!.DeckProvider.GetCustomDecks().Any(d => d.Name == name), name);
        }
        m_game.TakeRewards(); // for the first deck
        GoToCup();
        m_game.Click(m_game.See<TournamentDetailsUI>(UIMenu.Tournament_TournamentDetailsUI), "editDecksButton");
        m_game.See<MatchmakingUI>(UIMenu.MatchmakingUI);
        m_game.Click(Scene.All<GodButton>().Single(static b => b.God == God.Wardel));
        BringDeck(m_game.See<MatchmakingUI>(UIMenu.MatchmakingUI));
        MainStateMachine.Instance!.Goto<MainMenuState>();
        m_game.Click(m_game.See<MainMenuUI>(UIMenu.MainMenuUI), "playButton");
        Assert.Equal("Flow", m_game.See<MatchmakingUI>(UIMenu.MatchmakingUI).Deck!.Name);
    }

    /// <summary>
    /// One page stays open while messages and profile change beneath it, and each change has to
    /// show in the hint. The steps build on each other: Skarn is put to sleep first, the decks are
    /// filled up and emptied again, and only then the cup itself is changed.
    /// </summary>
    [Fact]
    public void A_god_without_a_place_in_the_cup_says_why()
    {
        Begin();
        GoToCup();
        m_game.Click(m_game.See<TournamentDetailsUI>(UIMenu.Tournament_TournamentDetailsUI), "editDecksButton");
        var decks = m_game.See<MatchmakingUI>(UIMenu.MatchmakingUI);
        // The list replaces the former one: Skarn isn't in it, so he is asleep afterwards.
        Tell(new PlayerGodDecksUnlockedEvent { Unlocked = { (int)God.Grask, (int)God.Wardel } });
        m_game.Until(() => !ZepMain.PlayerProfile!.IsGodUnlocked(God.Skarn), "a god who sleeps");
        decks.RefreshGodList();
        Choose(God.Skarn, "TOURNAMENT_GOD_ASLEEP");
        Picture("cup-god-asleep");

        // Seven of his decks are all that his page shows; one of them may be at the cup for a while. A player has thirty at most.
        var player = ZepMain.PlayerProfile!;
        Choose(God.Wardel, "TOURNAMENT_DECKS_HINT");
        // Six decks leave Wardel room for a seventh. With seven he is full, while Grask still has
        // room. With thirty decks of Grask neither has, although Wardel has none of his own,
        // because the limit of the whole player is reached.
        foreach (var (god, count, hint) in new[] { (God.Wardel, 6, "TOURNAMENT_DECKS_HINT"), (God.Wardel, 7, "TOURNAMENT_NO_PLACE"), (God.Grask, 30, "TOURNAMENT_NO_PLACE") })
        {
            player.SetCustomDecks([.. Enumerable.Repeat(god, count).Select(static g => Deck.Custom(ZepMain.DeckConfiguration!.Cards!, g, "Tide"))]);
            // Grask shows whether a limit is the god's or the player's. Choosing him also makes
            // the click on Wardel a change of god, as Wardel was the last one chosen.
            Choose(God.Grask, count == 30 ? hint : "TOURNAMENT_DECKS_HINT");
            Choose(God.Wardel, hint);
            Assert.Equal(count == 6, GameBench.Find<Button>(decks, "createButton").Interactable);
            // The page's button and the provider must give the same answer, and six is the only
            // row with room.
            Assert.Equal(count == 6, new DefaultDeckProvider(player.DeckProvider).HasRoomFor(God.Wardel));
        }
        // Without this the limit of thirty would still hold and hide what the cup's own decks do
        // to the hint.
        player.SetCustomDecks([]);

        // Four decks of other gods.
        Tell(new TournamentsInfoEvent { Tournaments = { new TournamentInfo { TournamentId = Cup!.Id.Value.ToUuid(), Name = Cup.Name, StartDate = 0, Status = 0,
            Decks = { Enumerable.Range(0, 4).Select(static _ => Guid.NewGuid().ToUuid()) } } } });
        // The message carries the id of the cup that the client knows, so that one is changed and
        // no second one appears. The four decks have random ids, which belong to none of the
        // player's decks.
        m_game.Until(() => Cup!.DeckIds.Count == 4, "the decks");
        Choose(God.Wardel, "TOURNAMENT_DECKS_HINT");
        Picture("cup-full");

        // Other servers have tournaments of their own, on any day.
        var start = new DateTimeOffset(2026, 6, 17, 18, 0, 0, TimeSpan.Zero);
        // The id stays the same. With a name and a start of its own the cup is no longer the usual
        // one, and the hint changes from TOURNAMENT_DECKS_HINT to TOURNAMENT_OTHER_DECKS_HINT.
        Tell(new TournamentsInfoEvent { Tournaments = { new TournamentInfo { TournamentId = Cup!.Id.Value.ToUuid(), Name = "Summer Masters", StartDate = (ulong)start.ToUnixTimeMilliseconds(), Status = 0 } } });
        m_game.Until(() => Cup!.Name == "Summer Masters", "another one");
        Choose(God.Wardel, "TOURNAMENT_OTHER_DECKS_HINT");
        m_game.Click(UICreator.Instance.GetUI<TournamentUI>(UIMenu.Tournament_TournamentUI)!, "returnButton");
        var details = m_game.See<TournamentDetailsUI>(UIMenu.Tournament_TournamentDetailsUI);
        Picture("cup-other");
        // The message gives the start in UTC and the page names the day in local time. At 18:00
        // UTC it is already the next day wherever clocks are six hours ahead or more, so a fixed
        // text would fail there.
        Assert.Contains(start.LocalDateTime.ToString("d MMMM", CultureInfo.InvariantCulture), GameBench.Find<Text>(details, "description").Value, StringComparison.Ordinal);
        Tell(new TournamentStatusChangedEvent { Tournament = new() { TournamentId = Cup.Id.Value.ToUuid(), Status = (uint)TournamentStatus.Finished } });
        m_game.Until(() => Cup.Status == TournamentStatus.Finished, "its end");
        m_game.Bench.Frames(5);
        AssertSays(details, "TOURNAMENT_OTHER_OUT");

        // The message is sent on the server's loop, and Tell returns before that has happened, so
        // an Until for the effect has to follow. Single expects that just one player is online.
        void Tell(Google.Protobuf.IMessage message) => m_game.Server.Loop.Post(() => m_game.Server.Realm.Online.Single().Send(message));

        // Compares sight and words as one pair, so a failure shows both. The right words in a
        // hidden hint don't count.
        void Choose(God god, string hint)
        {
            m_game.Click(Scene.All<GodButton>().Single(b => b.God == god));
            m_game.Bench.Frames(10);
            var text = GameBench.Find<Text>(decks, "onlyDeckHint");
            Assert.Equal((true, GameSingleton.GetText(hint)), (text.SceneObject.ActiveInScene, text.Value));
        }
    }

    /// <summary>Wherever the player is, the cup goes on without him or waits for him.</summary>
    [Fact]
    public void The_cup_begins_during_a_fight_and_outlives_a_lost_link()
    {
        Begin();
        GoToCup();
        var cup = m_game.See<TournamentDetailsUI>(UIMenu.Tournament_TournamentDetailsUI);
        m_game.Until(() => Cup!.Participants.Count == 8, "the others");

        // The old profile would meet the rest of the condition at once. Only another object shows
        // that the client has signed in again, and it must not be null before Cup is read.
        var before = ZepMain.PlayerProfile;
        m_game.Server.Game.DropAll();
        m_game.Until(() => ZepMain.PlayerProfile != before && ZepMain.PlayerProfile != null && Cup?.Participants.Count == 8, "the new link");
        GameBench.Command("tournament/next");
        m_game.Until(() => Cup!.Status == TournamentStatus.InPlay, "the fights");
        // This is the page from before the break, so it has to outlive the lost link and not
        // merely be opened anew.
        Assert.True(cup.IsOpen);
        Assert.Empty(FindRivals(cup)); // no deck yet
        // Nobody presses a button here: the message has to go by itself before the next clicks.
        m_game.Until(() => UICreator.Instance.GetUI<PopupInfoUI>(UIMenu.PopupInfoUI) == null, "the end of the message");
        m_game.TakeRewards(); // for the rank
        m_game.Click(UICreator.Instance.GetUI<TournamentUI>(UIMenu.Tournament_TournamentUI)!, "returnButton");
        var walk = new FightWalk(m_game);
        walk.LeaveMainMenu();
        // Stops while a rival is still being looked for. One cup begins in that moment and another
        // one when the mulligan is open, and neither may take the player out of his fight.
        walk.Play(Moment.Search);
        BeginNextCup();
        m_game.See<MulliganUI>(UIMenu.MulliganUI);
        BeginNextCup();
        Assert.NotNull(FightWalk.Fight);
        Clock.Scale = 5;
        m_game.Until(() => ZepMain.Fight?.EndFight != null, "the end of the fight", minutes: 8);
        walk.GoOn(isBack: static () => FightWalk.IsOpen<MatchmakingUI>(UIMenu.MatchmakingUI));
        Clock.Scale = 1;
        m_game.Click(m_game.See<MatchmakingUI>(UIMenu.MatchmakingUI), "returnButton");
        GoToCup();
        cup = m_game.See<TournamentDetailsUI>(UIMenu.Tournament_TournamentDetailsUI);
        m_game.Until(() => Cup!.Participants.Count == 8, "the others");
        Picture("cup-after-fight");

        // It isn't too late to bring a deck, but the first one stays.
        AssertSays(cup, "TOURNAMENT_LATE", mayChoose: true);
        m_game.Click(cup, "editDecksButton");
        var decks = BringDeck(m_game.See<MatchmakingUI>(UIMenu.MatchmakingUI));
        m_game.TakeRewards();
        Picture("cup-late-deck");
        // The cup is under way, so the deck that has been brought can't be taken back.
        Assert.False(GameBench.Has(decks, "deleteButton"));
        m_game.Click(UICreator.Instance.GetUI<TournamentUI>(UIMenu.Tournament_TournamentUI)!, "returnButton");
        AssertSays(m_game.See<TournamentDetailsUI>(UIMenu.Tournament_TournamentDetailsUI), "TOURNAMENT_UNDER_WAY");
    }

    /// <summary>
    /// Checks the words together with the button, since the one has to fit the other: only who
    /// comes late without a deck may still choose.
    /// </summary>
    private static void AssertSays(TournamentDetailsUI cup, string key, bool mayChoose = false)
    {
        Assert.Equal(GameSingleton.GetText(key), GameBench.Find<Text>(cup, "description").Value);
        Assert.Equal(mayChoose, GameBench.Find<Button>(cup, "editDecksButton").Interactable);
    }

    /// <summary>
    /// Builds the cup's deck for the god that is chosen on the page, from the code of his preset.
    /// The cup must not hold a deck of the player yet, as a count of 1 is taken for success. Use
    /// the page that is returned, because the way leads through the card collection and back.
    /// </summary>
    private MatchmakingUI BringDeck(MatchmakingUI decks)
    {
        Clipboard.Text = ZepMain.DeckConfiguration!.GetDeckPreset(decks.God)!.EncodeDeck();
        m_game.Click(decks, "createButton");
        var page = m_game.See<CardCollectionUI_Mobile>(UIMenu.CardCollectionUI);
        // Until the collection has laid out its cards, CardPerPage is 0, and the paste would come
        // too early.
        m_game.Until(() => page.CardList.CardPerPage > 0, "the cards");
        m_game.Click(page, "pasteButton");
        m_game.Bench.Frames(20);
        Picture("cup-building");
        m_game.Click(page, "saveButton");
        m_game.Until(() => Cup!.DeckIds.Count == 1, "the deck");
        return m_game.See<MatchmakingUI>(UIMenu.MatchmakingUI);
    }

    private void BeginNextCup()
    {
        var last = Cup!.Id;
        // One step ends the present cup, one opens the next, and one begins its fights. Called
        // during the registration, three steps would lead elsewhere.
        for (int i = 0; i < 3; i++)
            GameBench.Command("tournament/next");
        // The last cup is in play as well, so the status alone would end the wait too early; the
        // id tells them apart.
        m_game.Until(() => Cup is { Status: TournamentStatus.InPlay } next && next.Id != last, "the next cup");
    }

    /// <summary>A player whose rank lets him in finds a cup.</summary>
    private void Begin()
    {
        m_game.SignIn();
        m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
        // The rank has to come before the step, because it decides whether the player is let into
        // the cup.
        GameBench.Command("player/seasonRank 12");
        GameBench.Command("tournament/next");
        m_game.Until(() => Cup != null, "the cup");
    }

    private void GoToCup()
    {
        var menu = m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
        // Counts only the rounds in which the menu is idle, so the button is clicked in the 1st,
        // 61st and 121st of them, until the menu goes.
        int frame = 0;
        m_game.Until(() =>
        {
            // A hint for newcomers takes the first click.
            if (menu != null && menu.CurrentState == AnimatedMenu.State.IDLE && frame++ % 60 == 0)
                m_game.Click(menu, "tournamentButton");
            // The variable is never set again. It equals null once the menu is gone because the
            // engine's own == says so; `is null` would wait for ever.
            return menu == null;
        }, "the way to the cup");
    }

    /// <summary>
    /// A fight that is shown but can't be begun has a button too, so only those that can be pressed
    /// count.
    /// </summary>
    private static List<Button> FindRivals(TournamentDetailsUI cup)
    {
        var all = new List<Button>();
        cup.SceneObject.AllBelow(all);
        return all.FindAll(b => b.Name == "fightButton" && b.IsInteractable);
    }

    /// <summary>
    /// Without ZEP_PICTURES nothing happens, not even the 40 frames. A step that needs time to pass
    /// must wait for itself and not lean on a picture before it.
    /// </summary>
    private void Picture(string name)
    {
        if (Environment.GetEnvironmentVariable("ZEP_PICTURES") is not { } folder)
            return;
        m_game.Bench.Frames(40);
        Bench.Screenshot(Path.Combine(folder, name + ".png"));
    }
}
