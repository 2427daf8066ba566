/*
 * Plays challenges and spectating between the real client and a friend whose messages the test
 * sends by hand. The constructor signs both in and makes them friends, so a test starts in the
 * main menu with somebody who can be dared. The friend has two halves: m_peer speaks the challenge
 * and game protocol, m_odo speaks the chat, and neither tells the other anything. A test acts on
 * one side and then waits on the other with Hear, See or Until. Messages have to be heard in the
 * order in which they are sent, because Hear discards those it passes over.
 */
using Corvane.Strell;
using Corvane.ZEP.Chats;
using Corvane.ZEP.Decks;
using Corvane.ZEP.Fights;
using Corvane.ZEP.Fights.Flow;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Games.GamesCreationPublicProtocol;
using Corvane.ZEP.Games.GamesPlayingPublicProtocol;
using Corvane.ZEP.Games.GamesPublicProtocol;
using Corvane.ZEP.Games.GamesSpectatorPublicProtocol;
using Corvane.ZEP.Matchmaking;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Profiles;
using Corvane.ZEP.Values;
using Game.Tests.Chats;
using Game.Tests.Decks;
using Google.Protobuf;

namespace Game.Tests.Challenges;

/// <summary>A player and a friend whose program does what the test wants. With ZEP_PICTURES it leaves a picture of each step.</summary>
public sealed class ChallengeTests : IDisposable
{
    /// <summary>
    /// Each command goes to one of these two: making, accepting and cancelling a challenge and
    /// choosing its deck to FRIENDS, watching, kicking and resigning to GAMES.
    /// </summary>
    private const string GAMES = "zep-games", FRIENDS = "zep-friendly-games";

    private readonly GameBench m_game = FightPointer.Open(new()
    {
        ThinkingTime = TimeSpan.FromMilliseconds(50), TurnTime = null, PlayersInOrder = true,
    });
    private readonly TestPeer m_peer = new();
    /// <summary>
    /// Set in the constructor body and not here, because it needs the id and tag that SignIn gets
    /// from the server.
    /// </summary>
    private readonly ChatPeer m_odo;
    /// <summary>
    /// Raised before use, so the first picture of a test is number 01. xUnit builds a new instance
    /// for each test case, which starts the count again.
    /// </summary>
    private int m_picture;

    /// <summary>
    /// The order matters: both accounts exist before the chat connects, the invitation has arrived
    /// before index 0 is read, and IsDefiable must turn true before a test may send a challenge.
    /// </summary>
    public ChallengeTests()
    {
        m_game.SignInForFriends();
        var (id, name) = SignIn(m_peer, "Odo");
        m_odo = new(m_game.Server, id, name);
        m_game.Bench.Frames();
        m_odo.Chat.Connect();
        m_game.Until(() => m_odo.Chat.IsReady, "Odo");
        ZepMain.Chat!.SendInviteTo(m_odo.Name.Serialize(), null);
        m_game.Until(() => m_odo.Invitations.Count == 1, "the invitation");
        m_odo.Chat.AcceptInvitation(m_odo.Invitations[0]);
        m_game.Until(() => ZepMain.Chat.IsDefiable(m_odo.Name), "the friend");
        m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
    }

    /// <summary>
    /// Looked up at each use, so a window that was closed and opened again is not confused with its
    /// predecessor. The result is taken as non-null, so the menus must be up by then.
    /// </summary>
    private static NotificationUI Notes => UICreator.Instance.GetUI<NotificationUI>(UIMenu.NotificationUI)!;

    private static NicknameWithTag Me => ZepMain.PlayerProfile!.NickNameWithTag;

    /// <summary>
    /// The friend and the duels play with the player's own Grask preset, passed on by its id.
    /// </summary>
    private static Guid Deck => ZepMain.DeckConfiguration!.GetDeckPreset(com.corvane.zep.data.God.Grask)!.Id.Value;

    private static MainMenuUI Menu => UICreator.Instance.GetUI<MainMenuUI>(UIMenu.MainMenuUI)!;

    /// <summary>
    /// The peer goes before the game whose server it talks to. One case of
    /// Nobody_is_left_before_his_decks has disposed of the peer already, so its Dispose must bear a
    /// second call.
    /// </summary>
    public void Dispose()
    {
        m_peer.Dispose();
        m_game.Dispose();
    }

    /// <summary>
    /// Goes through the answers in one run: putting the dare off, accepting it, and withdrawing
    /// both before and after the deck is chosen. The friend hears OpponentDecline for the first and
    /// Cancel for the last.
    /// </summary>
    [Fact]
    public void A_friend_dares_the_player_who_can_say_no_or_yes_and_think_better_of_it()
    {
        Dare();
        m_game.See<PopupInfoUI>(UIMenu.PopupInfoUI);
        Picture("dared");
        m_game.Click(UICreator.Instance.GetUI<PopupInfoUI>(UIMenu.PopupInfoUI)!, "buttonLater");
        Assert.Equal(FriendlyGameCreationAbortedEvent.Types.Reason.OpponentDecline, Hear<FriendlyGameCreationAbortedEvent>().Reason);
        // Dare returns as soon as it sees buttonAccept. If the first note still stood, the second
        // Dare would be satisfied by it before the new challenge had arrived.
        m_game.Until(() => !GameBench.Has(Notes, "buttonAccept"), "the note's end");

        Dare();
        m_game.Click(m_game.See<PopupInfoUI>(UIMenu.PopupInfoUI), "buttonJoin");
        // The friend is asked for his deck as well, which shows that the server has taken the
        // player's yes.
        Hear<GetFriendlyDeckEvent>();
        var choice = m_game.See<MatchmakingUI>(UIMenu.MatchmakingUI);
        Assert.False(GameBench.Has(Notes, "buttonAccept"));
        m_game.Click(choice, "returnButton");
        // Answering no keeps the deck choice open, so the same MatchmakingUI instance can be used
        // for playButton below.
        m_game.Click(m_game.See<PopupInfoUI>(UIMenu.PopupInfoUI), "buttonNo");
        m_game.Until(static () => UICreator.Instance.GetUI<PopupInfoUI>(UIMenu.PopupInfoUI) == null, "the question's end");

        // The same once he has chosen a deck: the question can be taken back, and asked again.
        m_game.Click(choice, "playButton");
        // A Versus screen that exists may still be opening; its cancelButton is clicked only after
        // that has finished.
        m_game.Until(() => FightWalk.Versus is var ui && ui != null && ui.HasFinishedOpening, "the wait");
        // The first pass answers no and must land on the same waiting screen, or the second pass
        // would find no cancelButton. The second pass answers yes, and that is what sends the
        // Cancel heard below.
        for (int i = 0; i < 2; i++)
        {
            m_game.Click(FightWalk.Versus!, "cancelButton");
            var question = m_game.See<PopupInfoUI>(UIMenu.PopupInfoUI);
            Picture("leave");
            m_game.Click(question, i == 0 ? "buttonNo" : "buttonYes");
            // Without this wait the second pass could take the closing question of the first for
            // its own.
            m_game.Until(static () => UICreator.Instance.GetUI<PopupInfoUI>(UIMenu.PopupInfoUI) == null, "the question's end");
        }
        Assert.Equal(FriendlyGameCreationAbortedEvent.Types.Reason.Cancel, Hear<FriendlyGameCreationAbortedEvent>().Reason);
        m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
    }

    /// <summary>Who waits at the other end hears what becomes of it.</summary>
    [Fact]
    public void A_deck_that_is_being_built_comes_before_the_fight_that_a_friend_agrees_to()
    {
        // The editor is left open with one card in the deck. The count is checked again after the
        // question is refused, to show that the interruption cost nothing.
        var page = LeavingTests.BeginDeck(m_game);
        ZepMain.Challenge.ChallengeRequested(m_odo.Name, null);
        Agree();
        m_game.See<PopupInfoUI>(UIMenu.PopupInfoUI);
        m_game.Bench.Frames(40);
        // Escape counts as a refusal to leave the deck: the friend gets Cancel, and the editor
        // stays.
        m_game.Bench.Key(Key.Escape);
        Assert.Equal(FriendlyGameCreationAbortedEvent.Types.Reason.Cancel, Hear<FriendlyGameCreationAbortedEvent>().Reason);
        Assert.Single(page.Get<DeckEditor>()!.DeckWindow.Deck.CardGuids);

        // The options would hide that somebody waits.
        m_game.Until(static () => UICreator.Instance.GetUI<PopupInfoUI>(UIMenu.PopupInfoUI) == null, "the question's end");
        // A second challenge, because the first has ended with the Cancel above.
        ZepMain.Challenge.ChallengeRequested(m_odo.Name, null);
        m_game.Click(UICreator.Instance.TopUI!, "gameMenuButton");
        m_game.Bench.Frames(30);
        m_game.Click(UICreator.Instance.TopUI!, "optionButton");
        m_game.See<AnimatedMenu>(UIMenu.OptionUI);
        Agree();
        // Consent has to do several things at once: close the options, enter DefyMatchMakingState
        // and leave exactly one custom deck in the profile.
        m_game.Click(m_game.See<PopupInfoUI>(UIMenu.PopupInfoUI), "buttonSure");
        m_game.Until(() => MainStateMachine.Instance!.CurrentState.Is(out DefyMatchMakingState? _), "the choice");
        m_game.See<MatchmakingUI>(UIMenu.MatchmakingUI);
        Assert.Null(UICreator.Instance.GetUI<AnimatedMenu>(UIMenu.OptionUI));
        Assert.Single(ZepMain.PlayerProfile!.DeckProvider.GetCustomDecks());

        // The coins lead away from there, too.
        m_game.Click(UICreator.Instance.TopUI!, "shopButton");
        // Going to the shop gives up the pending fight, so it needs a yes and the friend must be
        // told before the shop opens.
        m_game.Click(m_game.See<PopupInfoUI>(UIMenu.PopupInfoUI), "buttonYes");
        Assert.Equal(FriendlyGameCreationAbortedEvent.Types.Reason.Cancel, Hear<FriendlyGameCreationAbortedEvent>().Reason);
        m_game.Until(() => MainStateMachine.Instance!.CurrentState.Is(out Corvane.ZEP.Shops.ShopState? _), "the shop");

        void Agree()
        {
            // The friend may accept only what has reached him, so the request is heard first.
            // Hearing GetFriendlyDeckEvent afterwards proves that the server has paired the two.
            Hear<FriendlyGameRequestEvent>();
            m_peer.Send(new FriendlyAcceptRequestCmd { FriendNickname = Me }, FRIENDS);
            Hear<GetFriendlyDeckEvent>();
        }
    }

    /// <summary>The friend's yes and the player's second thoughts cross on their way.</summary>
    [Fact]
    public void A_fight_that_is_called_off_while_the_friend_agrees_leads_nowhere()
    {
        ZepMain.Challenge.ChallengeRequested(m_odo.Name, null);
        Hear<FriendlyGameRequestEvent>();
        m_peer.Send(new FriendlyAcceptRequestCmd { FriendNickname = Me }, FRIENDS);
        // Await works on the peer alone, whereas Hear would run frames of the game. The client
        // would then handle its own GetFriendlyDeckEvent before CallOff, and the messages would no
        // longer cross.
        m_peer.Await<GetFriendlyDeckEvent>();
        ZepMain.Challenge.CallOff(ZepMain.Challenge.LastSent!);
        Assert.Equal(FriendlyGameCreationAbortedEvent.Types.Reason.Cancel, Hear<FriendlyGameCreationAbortedEvent>().Reason);
        // Gives the late deck request time to reach the client, which must ignore it: the menu
        // stays and no question opens.
        m_game.Bench.Frames(60);
        Assert.True(MainStateMachine.Instance!.CurrentState.Is(out MainMenuState? _));
        Assert.Null(UICreator.Instance.GetUI<PopupInfoUI>(UIMenu.PopupInfoUI));

        // Who doesn't want to be disturbed finds a note, and no window. His yes counts again.
        ZepMain.Chat!.RequestChangeStatus(ChatStatus.Busy);
        // The status must have come back from the chat before the dare, or the client would still
        // treat the player as available and open a window.
        m_game.Until(() => ZepMain.Chat.MyUser!.ChatStatus == ChatStatus.Busy, "the status");
        Dare();
        m_game.Bench.Frames(60);
        Picture("busy");
        Assert.Null(UICreator.Instance.GetUI<PopupInfoUI>(UIMenu.PopupInfoUI));
        // The note takes the place of the window here, and its button leads to the same deck
        // choice as buttonJoin does.
        m_game.Click(Notes, "buttonAccept");
        m_game.Click(m_game.See<MatchmakingUI>(UIMenu.MatchmakingUI), "playButton");
        m_game.Until(() => FightWalk.Versus is var ui && ui != null && ui.HasFinishedOpening, "the wait");

        // The question whether to leave goes when the fight begins.
        m_game.Click(FightWalk.Versus!, "cancelButton");
        m_game.See<PopupInfoUI>(UIMenu.PopupInfoUI);
        // The player's deck is already in, so the friend's is the last thing the fight waits for.
        // It begins while the question is still open and has to close it.
        m_peer.Send(new FriendlyDeckUsedCmd { FriendNickname = Me, DeckId = Deck.ToUuid() }, FRIENDS);
        m_game.Until(static () => FightWalk.Fight != null && UICreator.Instance.GetUI<PopupInfoUI>(UIMenu.PopupInfoUI) == null, "the fight without a question");
    }

    [Fact]
    public void Whoever_waits_for_a_friend_who_hides_can_think_better_of_it()
    {
        ZepMain.Challenge.ChallengeRequested(m_odo.Name, null);
        Hear<FriendlyGameRequestEvent>();
        m_odo.Chat.RequestChangeStatus(ChatStatus.Offline);
        // Hiding concerns the chat half alone. The peer stays connected, which is why the friend
        // can still hear the Cancel after he appears offline.
        m_game.Until(() => ZepMain.Chat!.GetUserStatus(m_odo.Name) == ChatStatus.Offline, "his hiding");
        m_game.Click(Menu, "cancelButton");
        Assert.Equal(FriendlyGameCreationAbortedEvent.Types.Reason.Cancel, Hear<FriendlyGameCreationAbortedEvent>().Reason);
        // The menu offers either cancelButton or challengeButton; the second being back means that
        // nothing is pending for the client any more.
        Assert.True(GameBench.Has(Menu, "challengeButton"));
    }

    /// <summary>The server forgets them then, and nobody would ever answer.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_challenge_ends_with_the_link(bool isOwn)
    {
        // The player's own challenge and a friend's dare both put up a note with buttonReject, so
        // the waits below serve both cases. In the second case a question may be open too, and it
        // has to go with the link.
        if (isOwn)
            ZepMain.Challenge.ChallengeRequested(m_odo.Name, null);
        else
            Dare();
        m_game.Until(() => GameBench.Has(Notes, "buttonReject"), "the note");
        m_game.LoseLink();
        m_game.Until(() => !GameBench.Has(Notes, "buttonReject") && GameBench.Has(Menu, "challengeButton"), "the note's end");
        m_game.Until(static () => UICreator.Instance.GetUI<PopupInfoUI>(UIMenu.PopupInfoUI) == null, "the question's end");
    }

    /// <summary>
    /// Tries three inputs in turn: a name without a tag, a full name that belongs to nobody, and
    /// the friend's full name.
    /// </summary>
    [Fact]
    public void The_player_dares_by_name()
    {
        m_game.Click(Menu, "challengeButton");
        m_game.Bench.Frames(3);
        m_game.Bench.Type("Odo");
        Picture("name");
        var window = Scene.All<ChatInvitationWindow>().Single();
        var button = window.SceneObject.Below<Button>()!;
        m_game.Click(button);
        m_game.Bench.Frames(3);
        // "Odo" has no tag and so can't be challenged. The window must stay open with its button
        // usable, so that the name can be corrected.
        Assert.False(ZepMain.Chat!.IsDefiable(new() { Nickname = "Odo" }));
        Assert.True(window.SceneObject.Active && button.IsInteractable);
        Picture("no name");

        // Selects the old text, so that typing replaces it; otherwise the name would become
        // "OdoNobody#0001".
        m_game.Bench.Key(Key.A, Modifiers.Control);
        m_game.Bench.Type("Nobody#0001");
        m_game.Bench.Key(Key.Return);
        m_game.Click(m_game.See<PopupInfoUI>(UIMenu.PopupInfoUI), "buttonOk");
        // The failed attempt must leave the menu ready for another: challengeButton is back and
        // the message is gone.
        m_game.Until(() => GameBench.Has(Menu, "challengeButton") && UICreator.Instance.GetUI<PopupInfoUI>(UIMenu.PopupInfoUI) == null, "the button");

        m_game.Click(Menu, "challengeButton");
        m_game.Bench.Frames(3);
        m_game.Bench.Type(m_odo.Name.Serialize());
        m_game.Bench.Key(Key.Return);
        // The friend is told who dares him, so the event carries the player's name and not his
        // own.
        Assert.Equal(Me, Hear<FriendlyGameRequestEvent>().FriendNickname);
        Picture("waiting");
        m_game.Click(Menu, "cancelButton");
        Hear<FriendlyGameCreationAbortedEvent>();
        Assert.True(GameBench.Has(Menu, "challengeButton"));
        m_game.Until(() => !GameBench.Has(Notes, "buttonReject"), "the note's end");
        // Calling off must not leave the friend marked as taken; he can be dared again at once.
        Assert.True(ZepMain.Chat.IsDefiable(m_odo.Name));
    }

    /// <summary>
    /// Escape must be used up by the window: it closes, and the game menu that Escape opens
    /// elsewhere stays shut.
    /// </summary>
    [Fact]
    public void One_Escape_or_a_click_beside_it_closes_the_question_for_a_name()
    {
        m_game.Click(Menu, "challengeButton");
        m_game.Bench.Frames(3);
        // This one object is also used after the window is opened again, so reopening must
        // reactivate it and not build another.
        var window = Scene.All<ChatInvitationWindow>().Single();
        m_game.Bench.Key(Key.Escape);
        m_game.Bench.Frames(30);
        Assert.False(window.SceneObject.Active || UICreator.Instance.TopUI!.GameMenu.IsOpen);

        m_game.Click(Menu, "challengeButton");
        // The click inside comes first, because the one outside closes the window. With a width of
        // 1920 the presses fall at x = 672 and x = 96, both at half the height.
        Assert.True(StaysAfterClick(0.35f));
        Assert.False(StaysAfterClick(0.05f));

        bool StaysAfterClick(float across)
        {
            m_game.Bench.Frames(3);
            m_game.Bench.Press(Displays.Width * across, Displays.Height / 2);
            m_game.Bench.Frames(3);
            m_game.Bench.Release();
            m_game.Bench.Frames(3);
            return window.SceneObject.Active;
        }
    }

    /// <summary>Whatever the friend or the link does, the player comes back to the menu.</summary>
    [Theory]
    [InlineData("cancels")]
    [InlineData("cancels, and isn't named")]
    [InlineData("leaves")]
    [InlineData("loses the link")]
    public void Nobody_is_left_before_his_decks(string whatHappens)
    {
        // Brings the player to the waiting screen with his deck chosen, and then lets the fight
        // fall through in one of four ways.
        ZepMain.Challenge.ChallengeRequested(m_odo.Name, null);
        Hear<FriendlyGameRequestEvent>();
        m_peer.Send(new FriendlyAcceptRequestCmd { FriendNickname = Me }, FRIENDS);
        m_game.Click(m_game.See<MatchmakingUI>(UIMenu.MatchmakingUI), "playButton");
        m_game.Until(() => FightWalk.Versus is var ui && ui != null && ui.HasFinishedOpening, "the wait");
        // The hook sees what the server sends and returns what goes out instead. Here it strips
        // the name from the abort, so the client has to relate it to the pending challenge without
        // one. It is installed only now, so that the earlier messages pass unchanged.
        if (whatHappens == "cancels, and isn't named")
            m_game.Server.Misbehaviour.Stranger = static message =>
            {
                if (message is FriendlyGameCreationAbortedEvent abort)
                    abort.FriendName = null;
                return [new(message)];
            };
        // Both cancelling cases share this prefix and send the same command; they differ only in
        // the hook above.
        if (whatHappens.StartsWith("cancels", StringComparison.Ordinal))
            m_peer.Send(new CancelFriendlyGameCreationCmd { FriendName = Me }, FRIENDS);
        else if (whatHappens == "leaves")
            m_peer.Dispose();
        else
            ZepMain.Connection!.CloseAbruptly();
        // Losing his own link brings the player back without this alert, so there is nothing to
        // confirm in that case.
        if (whatHappens != "loses the link")
        {
            var alert = m_game.See<PopupInfoUI>(UIMenu.PopupInfoUI);
            Picture("called off");
            m_game.Click(alert, "buttonOk");
        }
        m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
        // Being able to start from the menu again shows that no rest of the challenge blocks it.
        new FightWalk(m_game).LeaveMainMenu();
    }

    [Fact]
    public void A_friend_watches_and_is_sent_away()
    {
        var walk = new FightWalk(m_game);
        walk.LeaveMainMenu();
        walk.Play(Moment.Turn);
        // The chat half doesn't notice what m_peer requests, so its occupation is set by hand to
        // match.
        m_odo.Occupation = ChatOccupation.InSpectator;
        m_peer.Send(new WatchGameRequestCmd { Nickname = Me, SecondPlayer = false }, GAMES);
        // The friend is let in without a question to the player; this event is the sign that he is
        // watching.
        Hear<ReconnectionGlobalInfoEvent>();
        Assert.True(ZepMain.Chat!.IsWatching(m_odo.Name));
        m_game.Click(UICreator.Instance.TopUI!.ChatButton);
        Picture("watched");
        ZepMain.Chat.KickWatcherRequested(m_odo.Name);
        Assert.Equal(Reason.StopWatch, Hear<KickedFromWatchEvent>().Reason);
        Assert.False(ZepMain.Chat.IsWatching(m_odo.Name));
        // Being sent away lasts: a second request for the same fight is answered with Refused.
        m_peer.Send(new WatchGameRequestCmd { Nickname = Me, SecondPlayer = false }, GAMES);
        Assert.Equal(WatchGameAbortEvent.Types.WatchAbortReason.Refused, Hear<WatchGameAbortEvent>().Reason);
    }

    [Fact]
    public void A_friend_shows_as_much_as_he_likes()
    {
        // The friend fights a third player, and the client watches. A card with a null TradingCard
        // lies covered, so the checks on it tell whether the friend shows his hand.
        using var zoe = new TestPeer();
        var duel = new Duel(m_peer, m_odo.Name, zoe, SignIn(zoe, "Zoe").Name, Deck);
        duel.Begin();
        m_odo.Occupation = ChatOccupation.InGame;
        m_game.Until(() => ZepMain.Chat!.IsWatchable(m_odo.Name), "the fight");
        ZepMain.Chat!.WatchRequested(m_odo.Name);
        LetIn(showsAll: false);
        Assert.All(FightPointer.Hand.Cards, static c => Assert.Null(c.TradingCard));
        Picture("hidden");
        // Both players end a turn, so that the hand changes while it is watched. Cards that arrive
        // later must be covered as well.
        duel.EndTurn(m_peer);
        m_game.Bench.Frames(300);
        duel.EndTurn(zoe);
        m_game.Bench.Frames(300);
        Assert.All(FightPointer.Hand.Cards, static c => Assert.Null(c.TradingCard));
        Picture("drawn");

        m_peer.Send(new KickAllWatcherCmd { Reason = Reason.WatchModeChanged }, GAMES);
        var question = m_game.See<PopupInfoUI>(UIMenu.PopupInfoUI);
        Picture("changed");
        // This button makes the client ask to watch anew: LetIn starts by hearing another
        // WatchGameRequestCmd, and the friend grants it with his hand open.
        m_game.Click(question, "buttonNo");
        LetIn(showsAll: true);
        Assert.All(FightPointer.Hand.Cards, static c => Assert.NotNull(c.TradingCard));
        Picture("shown");

        // The other player has refused his hand.
        m_game.Server.Loop.Post(() => m_game.Server.Realm.Online.Single(static c => c.Account.Nickname == Me.Nickname)
            .Send(new WatchGameAbortEvent { Reason = WatchGameAbortEvent.Types.WatchAbortReason.Refused }));
        // The refusal arrives while the player is already watching. It may show a message but must
        // not end the fight on his screen, as FightState proves.
        m_game.Click(m_game.See<PopupInfoUI>(UIMenu.PopupInfoUI), "buttonOk");
        m_game.Bench.Frames(60);
        Assert.True(MainStateMachine.Instance!.CurrentState.Is(out FightState? _));

        m_peer.Send(new KickAllWatcherCmd { Reason = Reason.StopWatch }, GAMES);
        m_game.Click(m_game.See<PopupInfoUI>(UIMenu.PopupInfoUI), "buttonOk");
        m_game.See<MainMenuUI>(UIMenu.MainMenuUI);

        // Who doesn't answer isn't waited for.
        ZepMain.Chat.WatchRequested(m_odo.Name);
        // The friend gets this request and sends no answer. The client has to give up by itself,
        // which is when the message appears.
        m_game.Click(m_game.See<PopupInfoUI>(UIMenu.PopupInfoUI), "buttonOk");
        m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
        m_game.Until(static () => UICreator.Instance.GetUI<PopupInfoUI>(UIMenu.PopupInfoUI) == null, "the message's end");

        void LetIn(bool showsAll)
        {
            // The setting is sent ahead of the acceptance, so it holds by the time the watcher is
            // let in. The wait also demands a card in the hand, because Assert.All passes on an
            // empty collection and the checks after LetIn would then prove nothing.
            Assert.Equal(Me, Hear<WatchGameRequestCmd>().Nickname);
            m_peer.Send(new ShowAllToWatcherCmd { ShowAll = showsAll }, GAMES);
            m_peer.Send(new WatchGameAcceptRequestCmd { FriendNickname = Me }, GAMES);
            m_game.Until(() => FightWalk.IsOnTurn && FightPointer.Hand.CardCount > 0, "the fight");
            m_game.Bench.Frames(60);
        }
    }

    /// <summary>Not every server forgets that it looks for somebody else.</summary>
    [Fact]
    public void Who_chooses_a_deck_for_a_friend_is_led_into_no_other_fight()
    {
        var walk = new FightWalk(m_game);
        walk.LeaveMainMenu();
        // The player is looking for an opponent when the server asks him for a deck for his
        // friend. The request is sent straight from the server, without a challenge before it.
        walk.Play(Moment.Search);
        m_game.OnServer(realm => realm.Online.Single(c => c.Account.Id == ZepMain.PlayerProfile!.AccountId).Send(new GetFriendlyDeckEvent { FriendNickname = m_odo.Name }));
        m_game.Until(static () => MainStateMachine.Instance!.CurrentState.Is(out DefyMatchMakingState? _), "the choice");
        m_game.See<MatchmakingUI>(UIMenu.MatchmakingUI);
        // Nor is he asked whether he may leave that choice for it.
        m_game.OnServer(realm => realm.Online.Single(c => c.Account.Id == ZepMain.PlayerProfile!.AccountId).Send(new GetFriendlyDeckEvent { FriendNickname = m_odo.Name }));
        // Leaves the search plenty of frames to produce another fight; the state must still be the
        // deck choice after them.
        m_game.Bench.Frames(1800);
        Assert.True(MainStateMachine.Instance!.CurrentState.Is(out DefyMatchMakingState? _));
        Assert.Null(UICreator.Instance.GetUI<PopupInfoUI>(UIMenu.PopupInfoUI));
    }

    /// <summary>Other servers write a name as its owner does, however it was typed.</summary>
    [Fact]
    public void Who_is_dared_in_small_letters_comes_and_goes_like_others()
    {
        using var zoe = new TestPeer();
        var name = SignIn(zoe, "Zoe").Name;
        // The hook gives the server's answers the owner's spelling. String patterns compare case,
        // so only messages with "zoe" are changed, while the client has stored the challenge under
        // "zoe" and receives "Zoe".
        m_game.Server.Misbehaviour.Stranger = message =>
        {
            if (message is GetFriendlyDeckEvent { FriendNickname.Nickname: "zoe" } choice)
                choice.FriendNickname = name;
            else if (message is FriendlyGameCreationAbortedEvent { FriendName.Nickname: "zoe" } abort)
                abort.FriendName = name;
            return [new(message)];
        };
        ZepMain.Challenge.ChallengeRequested(new() { Nickname = "zoe", Tag = name.Tag }, null);
        m_game.Until(() => GameBench.Has(Notes, "buttonReject"), "the note");
        zoe.Await<FriendlyGameRequestEvent>();
        zoe.Send(new FriendlyAcceptRequestCmd { FriendNickname = Me }, FRIENDS);
        m_game.See<MatchmakingUI>(UIMenu.MatchmakingUI);
        // The note was made for "zoe" and the answer names "Zoe". It vanishes only if the client
        // compares names without regard to case.
        Assert.False(GameBench.Has(Notes, "buttonReject"));
        // The abort is respelled like the answer, and the client must again match it to the fight
        // it is waiting for.
        zoe.Send(new CancelFriendlyGameCreationCmd { FriendName = Me }, FRIENDS);
        m_game.Click(m_game.See<PopupInfoUI>(UIMenu.PopupInfoUI), "buttonOk");
        m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
    }

    /// <summary>The server may take him for busy, for whatever reason; only a fight that it has leads there.</summary>
    [Fact]
    public void Who_is_taken_for_a_fighter_stays_in_the_menu()
    {
        m_game.OnServer(realm => realm.Online.Single(c => c.Account.Id == ZepMain.PlayerProfile!.AccountId)
            .Send(new FriendlyGameCreationAbortedEvent { FriendName = m_odo.Name, Reason = FriendlyGameCreationAbortedEvent.Types.Reason.AlreadyInGame }));
        // The state is checked after every frame, because a short trip into a fight and back would
        // escape a single check at the end.
        for (int i = 0; i < 2400; i++)
        {
            m_game.Bench.Frames();
            Assert.True(MainStateMachine.Instance!.CurrentState.Is(out MainMenuState? _));
        }
        Assert.Null(UICreator.Instance.GetUI<PopupInfoUI>(UIMenu.PopupInfoUI));
    }

    /// <summary>Else the server would tell him of it to the end, while he chooses his deck and in his own fight.</summary>
    [Fact]
    public void Whoever_is_called_away_watches_no_longer()
    {
        using var zoe = new TestPeer();
        new Duel(m_peer, m_odo.Name, zoe, SignIn(zoe, "Zoe").Name, Deck).Begin();
        m_odo.Occupation = ChatOccupation.InGame;
        m_game.Until(() => ZepMain.Chat!.IsWatchable(m_odo.Name), "the fight");
        ZepMain.Chat!.WatchRequested(m_odo.Name);
        Hear<WatchGameRequestCmd>();
        m_peer.Send(new WatchGameAcceptRequestCmd { FriendNickname = Me }, GAMES);
        m_game.Until(static () => FightWalk.IsOnTurn, "the fight");
        // Switches the state directly, as a challenge would on being accepted. Leaving the fight
        // this way must still tell the watched friend, who hears the player's name.
        MainStateMachine.Instance!.Goto<DefyMatchMakingState>();
        Assert.Equal(Me, Hear<WatchStopedByEvent>().FriendName);
    }

    /// <summary>The friend's program is faster than the player's, who loads the fight for the first time or again.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_friend_gives_up_before_the_fight_is_there(bool comesBack)
    {
        ZepMain.Challenge.ChallengeRequested(m_odo.Name, null);
        Hear<FriendlyGameRequestEvent>();
        m_peer.Send(new FriendlyAcceptRequestCmd { FriendNickname = Me }, FRIENDS);
        Hear<GetFriendlyDeckEvent>();
        var choice = m_game.See<MatchmakingUI>(UIMenu.MatchmakingUI);
        // The friend's deck goes in first, so the player's click on playButton is what starts the
        // fight.
        m_peer.Send(new FriendlyDeckUsedCmd { FriendNickname = Me, DeckId = Deck.ToUuid() }, FRIENDS);
        m_game.Click(choice, "playButton");
        Hear<GameStartedEvent>();
        if (comesBack)
        {
            // The link is cut only when the fight has its machine, and IsReco then marks the fight
            // as a return. The resignation below thus meets the second loading instead of the
            // first.
            m_game.Until(() => FightWalk.Fight is var fight && fight != null && fight.Machine != null, "the fight");
            ZepMain.Connection!.CloseAbruptly();
            m_game.Until(static () => ZepMain.FightInfo is { IsReco: true }, "the way back");
        }
        m_peer.Send(new ResignCmd(), GAMES);
        // Waits on the peer alone, without running frames, so the fight is over on the server
        // before the client gets any further with loading.
        m_peer.Await<GameFinishedEvent>();
        m_game.See<VictoryDefeatUI>(UIMenu.EndOfFight_VictoryUI);
        Picture("end");
        var walk = new FightWalk(m_game);
        walk.GoOn(isBack: static () => FightWalk.IsOpen<MainMenuUI>(UIMenu.MainMenuUI));
        walk.LeaveMainMenu();
    }

    /// <summary>Whenever the fight ends, who came to watch it sees how, and goes on from there.</summary>
    [Theory]
    [InlineData("at once")]
    [InlineData("while it loads")]
    [InlineData("once it is loaded")]
    [InlineData("before the first turn")]
    [InlineData("never")]
    public void A_fight_ends_before_it_can_be_watched(string when)
    {
        using var zoe = new TestPeer();
        var duel = new Duel(m_peer, m_odo.Name, zoe, SignIn(zoe, "Zoe").Name, Deck);
        // Agree stops short of what Begin does, which leaves the fight without its first turn. The
        // last two cases need that; the others watch a fight that is under way.
        if (when is "before the first turn" or "never")
            duel.Agree();
        else
            duel.Begin();
        m_odo.Occupation = ChatOccupation.InGame;
        m_game.Until(() => ZepMain.Chat!.IsWatchable(m_odo.Name), "the fight");
        ZepMain.Chat!.WatchRequested(m_odo.Name);
        Hear<WatchGameRequestCmd>();
        m_peer.Send(new WatchGameAcceptRequestCmd { FriendNickname = Me }, GAMES);
        // The waits build on each other: "at once" skips both, "while it loads" takes this one,
        // and the remaining three also wait for the board.
        if (when != "at once")
            m_game.Until(() => FightWalk.Fight is var fight && fight != null && fight.Machine != null, "the loading");
        if (when is "once it is loaded" or "before the first turn" or "never")
            m_game.Until(() => FightWalk.Fight!.Machine!.CurrentState.Is(out PrepareToLoadRunningGameFightState? _), "the board");
        if (when == "before the first turn")
        {
            m_game.Bench.Frames(200);
            Picture("board");
        }
        if (when == "never")
        {
            // Speeds up game time, so that the client runs out of patience soon. The scale is
            // static and must be back at 1 before anything else is played.
            Clock.Scale = 50;
            m_game.Until(() => FightWalk.Fight == null, "the end of his patience");
            Clock.Scale = 1;
            m_game.Click(m_game.See<PopupInfoUI>(UIMenu.PopupInfoUI), "buttonOk");
            m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
            return;
        }
        // The opponent of the watched friend resigns, so the end comes from somebody whom the
        // player isn't watching.
        zoe.Send(new ResignCmd(), GAMES);
        // Two outcomes are allowed for "at once": a message that he can't watch, or the result
        // screen. For the other cases IsRefused stays false, so only the result screen ends this
        // wait.
        m_game.Until(() => IsRefused() || UICreator.Instance.GetUI<VictoryDefeatUI>(UIMenu.EndOfFight_VictoryUI) != null, "the end");
        if (IsRefused())
        {
            m_game.Click(m_game.See<PopupInfoUI>(UIMenu.PopupInfoUI), "buttonOk");
        }
        else
        {
            var end = m_game.See<VictoryDefeatUI>(UIMenu.EndOfFight_VictoryUI);
            Picture("end");
            m_game.Click(end, "continueButton");
        }
        m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
        new FightWalk(m_game).LeaveMainMenu();

        // The server may hear of the end before it lets him in.
        bool IsRefused() => when == "at once" && UICreator.Instance.GetUI<PopupInfoUI>(UIMenu.PopupInfoUI) != null;
    }

    private (long Id, NicknameWithTag Name) SignIn(TestPeer peer, string name)
    {
        // The server picks the tag, so the full name is known only after the account has been
        // created.
        var (account, password) = m_game.Server.Accounts.CreateGuest("en", name);
        // Task.Run keeps the continuations of the sign-in off this thread, which Wait blocks until
        // the peer is in.
        Task.Run(() => peer.SignIn(m_game.Server, account.Login, password)).Wait();
        // Who asks for him sooner hears that he isn't there.
        peer.Await<SessionCreationResult>();
        return (account.Id, new() { Nickname = name, Tag = account.Tag });
    }

    private void Dare()
    {
        // Also returns when the player is busy, as the note appears in either case; whether a
        // window opens too is left to the caller.
        m_peer.Send(new CreateFriendlyGameCmd { FriendName = Me }, FRIENDS);
        m_game.Until(() => GameBench.Has(Notes, "buttonAccept"), "the note");
    }

    /// <summary>What the friend's program is told next of this kind, while the game goes on.</summary>
    private T Hear<T>() where T : class, IMessage
    {
        // Takes messages off the peer until one is a T. Those of other kinds are dropped, since
        // the cast gives null for them, while those behind the match stay for the next call.
        // Waiting for an abort right after a challenge, for instance, would discard the
        // FriendlyGameRequestEvent, which could then not be heard any more.
        T? found = null;
        m_game.Until(() =>
        {
            while (found == null && m_peer.Poll() is { } message)
                found = message as T;
            return found != null;
        }, typeof(T).Name);
        return found!;
    }

    private void Picture(string name)
    {
        // Returns before any frame is run, so a test must not count on a picture to pass the time.
        if (FightPointer.Pictures == null)
            return;
        m_game.Bench.Frames(40);
        // The count has two digits and blanks become hyphens: the second picture of
        // The_player_dares_by_name, "no name", is saved as dare-02-no-name.png.
        Bench.Screenshot(Path.Combine(FightPointer.Pictures, $"dare-{++m_picture:D2}-{name.Replace(' ', '-')}.png"));
    }
}
