/*
 * Plays the game through a simulated client and server to check where chat windows and notes may
 * appear: hidden behind menus, held back during a fight, and back in place afterwards. A test
 * signs in, lets a ChatPeer act as the other player, moves the client with MainStateMachine or
 * FightWalk, and waits with Until before it asserts. The static helpers read the live scene:
 * IsTalkSeen and Unread tell what the player notices, while CellsBehindTalk and FreeBeforeReserve
 * compare the talk with the board in screen pixels. A friendship must exist on both sides before
 * the peer can write.
 */
using System.Numerics;
using Corvane.ZEP.Accounts;
using Corvane.ZEP.Chats;
using Corvane.ZEP.Collections;
using Corvane.ZEP.Drafts;
using Corvane.ZEP.Dungeons;
using Corvane.ZEP.Fights.Boards;
using Corvane.ZEP.Fights.Hud;
using Corvane.ZEP.Guest.GuestPublicProtocol;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Profiles;
using Corvane.ZEP.Shops;
using static Corvane.ZEP.Chats.ChatMessage;
using MessageType = Corvane.ZEP.ZepPublicProtocol.ServiceMessage.Types.MessageType;

namespace Game.Tests.Chats;

/// <summary>Where the chat is. In a fight friends are as near as in the menus, but in nobody's way. With ZEP_PICTURES it leaves a picture of each step.</summary>
public sealed class ChatPlaceTests : IDisposable
{
    /// <summary>
    /// Steps from the middle of a board cell to its four corners. Cells have side 1 and
    /// whole-number middles, so cell (3, 2) reaches from (2.5, 1.5) to (3.5, 2.5).
    /// </summary>
    private static readonly List<Vector2> s_corners = [new(-0.5f, -0.5f), new(0.5f, -0.5f), new(-0.5f, 0.5f), new(0.5f, 0.5f)];

    /// <summary>
    /// Five minutes for a turn leave room for the hundreds of frames that a test lets pass in the
    /// middle of a fight.
    /// </summary>
    private readonly GameBench m_game = FightPointer.Open(new() { ThinkingTime = TimeSpan.FromMilliseconds(20), TurnTime = TimeSpan.FromMinutes(5) });
    /// <summary>
    /// Counts on only when a picture is really written, so the numbers in the file names have no
    /// gaps.
    /// </summary>
    private int m_picture;

    private static ChatUI Ui => UICreator.Instance.GetUI<ChatUI>(UIMenu.ChatUI)!;

    public void Dispose() => m_game.Dispose();

    /// <summary>
    /// The forty frames pass whether or not a picture is taken. Callers lean on that: an assertion
    /// after Picture looks at a screen that has had time to settle, and a run with pictures keeps
    /// the same timing as one without.
    /// </summary>
    private void Picture(string name)
    {
        m_game.Bench.Frames(40);
        if (FightPointer.Pictures != null)
            Bench.Screenshot(Path.Combine(FightPointer.Pictures, $"fight-{++m_picture:D2}-{name}.png"));
    }

    /// <summary>Everywhere else there is something to press below him.</summary>
    [Fact]
    public void Who_asks_for_friendship_waits_for_the_main_menu_or_the_choice_of_a_fight()
    {
        // The friendship is asked for here but not accepted, so one request stays open through the
        // whole test.
        var odo = MeetOdo();
        var notes = UICreator.Instance.GetUI<NotificationUI>(UIMenu.NotificationUI)!;
        foreach (var (go, page) in new (Action<MainStateMachine>, UIMenu)[]
        {
            (static m => m.Goto<CardCollectionState>(), UIMenu.CollectionMenuUI), (static m => m.Goto<ShopState>(), UIMenu.Shop_ShopUI),
            (static m => m.Goto<DungeonState>(), UIMenu.Dungeon_DungeonUI), (static m => m.Goto<DraftState>(), UIMenu.Draft_IntroductionUI),
        })
        {
            // Waiting for the button at the top of the round also proves that the request came
            // back after the previous page. For the last page the wait beside the gods does this.
            m_game.Until(() => GameBench.Has(notes, "buttonAccept"), "the request");
            go(MainStateMachine.Instance!);
            m_game.See<AnimatedMenu>(page);
            Picture($"{page}");
            Assert.False(GameBench.Has(notes, "buttonAccept"), $"{page}");
            MainStateMachine.Instance!.Goto<MainMenuState>();
        }
        var walk = new FightWalk(m_game);
        walk.LeaveMainMenu();
        m_game.Until(() => GameBench.Has(notes, "buttonAccept"), "the request beside the gods");
        Picture("choice");
        // The search for a rival counts as part of the fight, so the request that was just visible
        // has to go again.
        walk.Play(Moment.Search);
        Assert.False(GameBench.Has(notes, "buttonAccept"));
    }

    [Fact]
    public void Who_asks_for_friendship_waits_for_the_end_of_a_guests_form()
    {
        m_game.SignInForFriends();
        var notes = UICreator.Instance.GetUI<NotificationUI>(UIMenu.NotificationUI)!;
        // The note is put in directly, without a second player. Its two answers do nothing,
        // because the test asks only whether it can be seen.
        notes.AddInvitation(new(7, new() { Nickname = "Odo", Tag = "1030" }), static () => { }, static () => { });
        // The form can end in two ways: the player puts it off, or the server reports an error.
        // Both must bring the request back, which is checked at the start of the second round and
        // after the loop.
        foreach (var end in new Action<ValidateGuestUI>[]
        {
            form => m_game.Click(form, "laterButton"), _ => m_game.Server.Game.Broadcast(new ValidateGuestInitErrorEvent()),
        })
        {
            m_game.Until(() => GameBench.Has(notes, "buttonAccept"), "the request");
            Picture("request");
            UICreator.Instance.TopUI!.GameMenu.OpenGuestWindow();
            var form = m_game.See<ValidateGuestUI>(UIMenu.ValidateGuestUI);
            // The form can be found before its window has opened, and the request is to be hidden
            // only by the open window.
            m_game.Until(() => form.IsWindowOpen, "the form");
            Picture("form");
            Assert.False(GameBench.Has(notes, "buttonAccept"));
            end(form);
        }
        m_game.Until(() => GameBench.Has(notes, "buttonAccept"), "the request");
    }

    [Fact]
    public void What_a_server_has_said_outlives_the_link()
    {
        m_game.SignInForFriends();
        var notes = UICreator.Instance.GetUI<NotificationUI>(UIMenu.NotificationUI)!;
        notes.AddServerMessage("Back in ten minutes.", MessageType.Alert, null);
        // The profile object is kept for comparison. Another object in its place shows that the
        // account has been loaded anew after the loss, so the note is looked for after the return
        // and not before it.
        var before = ZepMain.PlayerProfile;
        m_game.LoseLink();
        m_game.Until(() => ZepMain.PlayerProfile != before, "the account");
        m_game.Bench.Frames(30);
        // The whole scene is searched and not just the old note object, so it does not matter
        // whether the note was kept or built again.
        Assert.Contains(Scene.All<Text>(), static t => t.Value.Contains("Back in ten minutes.", StringComparison.Ordinal));
    }

    [Fact]
    public void Friends_ask_and_talk_during_a_fight()
    {
        m_game.SignIn();
        // A sign-in does not mean that the chat is connected, and without it the invitation below
        // would have nowhere to arrive.
        m_game.Until(() => ZepMain.Chat is var chat && chat != null && chat.IsReady, "the chat");
        var account = m_game.Server.Accounts.CreateGuest("en", "Odo").Account;
        var odo = new ChatPeer(m_game.Server, account.Id, new() { Nickname = "Odo", Tag = account.Tag });
        m_game.Bench.Frames();
        odo.Chat.Connect();
        m_game.Until(() => odo.Chat.IsReady, "the other player");
        var walk = new FightWalk(m_game);
        walk.LeaveMainMenu();
        // The talk has not been opened yet, so it is found only when inactive objects are searched
        // too.
        var talk = Ui.SceneObject.Below<ChatConversationWindow>(inactive: true)!;
        // Measured before the fight moves anything, and compared at the very end, when the fight
        // has been left.
        var usualPlaces = (PlaceOf(UICreator.Instance.TopUI!.ChatButton), PlaceOf(talk));
        var notes = UICreator.Instance.GetUI<NotificationUI>(UIMenu.NotificationUI)!;
        notes.AddServerMessage("Your last fight broke off.", MessageType.Info, null);
        walk.Play(Moment.Versus);

        // What a stranger wants can wait until the fight is over.
        odo.Chat.SendInviteTo(ZepMain.PlayerProfile!.NickNameWithTag.Serialize(), null);
        var waiting = new List<NoteUI>();
        m_game.Until(() =>
        {
            // The condition runs again and again, so the list is emptied first. Otherwise the same
            // note would be gathered several times and the Single below would fail.
            waiting.Clear();
            // Inactive notes are included, because a note that is held back exists in the scene
            // without being shown.
            notes.SceneObject.AllBelow(waiting, inactive: true);
            return waiting.Exists(static n => n.Kind == NoteKind.Invitation);
        }, "the invitation");
        Assert.True(FightWalk.Versus!.IsOpen);
        Picture("both");
        // The screen between search and hand may be closed or already gone, and either counts as
        // its end.
        m_game.Until(static () => FightWalk.Versus is var versus && (versus == null || !versus.IsOpen), "the hand");
        m_game.Bench.Frames(300);
        Assert.False(GameBench.Has(notes, "buttonAccept"));
        Picture("hand");
        // The note cannot be pressed while it is held back, so the invitation is taken from it and
        // accepted through the chat itself.
        ZepMain.Chat!.AcceptInvitation((ChatUser)waiting.Single(static n => n.Kind == NoteKind.Invitation).FromUser!);
        m_game.Until(() => ZepMain.Chat!.GetUserStatus(odo.Name) == ChatStatus.Available, "the friend");
        // The friend is told two things in one text, the status and what the player is doing.
        // Single also makes sure that Odo has no other friend.
        m_game.Until(() => odo.Friends.Values.SingleOrDefault() == "Available game", "what the player does");

        // Nothing lies over the cards; that somebody has written can be seen.
        Say("Good luck.");
        m_game.Until(() => ZepMain.Chat!.Messages.Count == 1, "the first message");
        m_game.Bench.Frames(90);
        Picture("written");
        // The message has arrived but is not laid over the choice of the hand. The number at the
        // chat button is the only sign of it.
        Assert.False(IsTalkSeen());
        Assert.Equal("1", Unread());
        walk.ChooseHand();
        m_game.Until(() => FightPointer.IsMyTurn, "the turn");
        m_game.Until(IsTalkSeen, "what was said");
        // Once the talk is shown, its message counts as read without a press.
        Assert.Null(Unread());

        Say("How is it going?");
        m_game.Until(() => ZepMain.Chat!.Messages.Count == 2, "the message");
        Picture("message");
        // Folded up, the talk must leave the corners of the fifty cells free. Unfolded for writing
        // it may cover some, and Escape has to fold it again.
        Assert.Empty(CellsBehindTalk());
        Assert.Equal($"@{odo.Name.Serialize()}:", GameBench.Find<CorvaneInputFieldExtended>(Ui, "messageInput").Value);
        // Who writes sees more of what was said.
        m_game.Click(Ui, "messageInput");
        Picture("writing");
        Assert.NotEmpty(CellsBehindTalk());
        m_game.Bench.Key(Key.Escape);
        Assert.Empty(CellsBehindTalk());
        m_game.Click(UICreator.Instance.TopUI!.ChatButton);
        Assert.True(Ui.IsOpen);
        Picture("contacts");
        // The contacts and the conversation are both open here, so it takes two presses until
        // neither is left.
        m_game.Bench.Key(Key.Escape);
        m_game.Bench.Key(Key.Escape);
        Assert.False(Ui.IsOpen || Ui.HasConversationOpen);

        // The end of the fight is seen on a small screen, which also tests that the places are
        // right again afterwards despite the change of size.
        Displays.Set(1024, 768, full: false);
        var end = walk.GiveUp();
        Say("Well played.");
        m_game.Until(() => Ui.HasConversationOpen, "the last message");
        notes.AddServerMessage("It's getting late.", MessageType.Info, null);
        Picture("end");
        // The conversation is open but fully transparent: the message is kept without covering the
        // result. That is why IsTalkSeen looks at both.
        Assert.Equal(0, GameBench.Find<CanvasGroup>(Ui, "conversationWindow").Alpha);
        Assert.False(GameBench.Has(notes, "panel"));
        m_game.Bench.Key(Key.Return);
        // The local variable is not set again, so the comparison with null turns true when the
        // screen object itself has been destroyed.
        m_game.Until(() => end == null || !end.IsOpen, "what comes next");
        walk.GoOn();
        m_game.Until(() => GameBench.Has(notes, "panel"), "the note");
        Assert.Equal("It's getting late.", GameBench.Find<Text>(notes, "text").Value);
        Assert.Equal(usualPlaces, (PlaceOf(UICreator.Instance.TopUI!.ChatButton), PlaceOf(talk)));
        Picture("after");

        // The player stands at index 1 of Odo's list, because index 0 is taken before he has a
        // friend. Called before the friendship is made, this would fail.
        void Say(string text) => odo.Chat.TellUser(new(null, odo.Chat.Friends[1], text, Direction.Send), odo.Chat.Friends[1]);
    }

    /// <summary>It waits as long as there is something to press below it, unless the fight ends.</summary>
    [Fact]
    public void A_seat_at_a_friends_fight_is_kept_until_there_is_room_to_say_so()
    {
        m_game.SignInForFriends();
        var friend = new ChatUser(-1, new() { Nickname = "Odo", Tag = "1030" });
        var notes = UICreator.Instance.GetUI<NotificationUI>(UIMenu.NotificationUI)!;
        Leave();
        // The same friend asks twice. Only one note may come of it, which the Single below checks
        // once there is room to show it.
        notes.AddInvitationToWatch(friend, static () => { });
        notes.AddInvitationToWatch(friend, static () => { });
        // Ten seconds at sixty frames a second. The seat must neither show itself over the
        // collection nor run out while it waits.
        m_game.Bench.Frames(600);
        Assert.False(GameBench.Has(notes, "buttonAccept"));
        MainStateMachine.Instance!.Goto<MainMenuState>();
        m_game.Until(() => GameBench.Has(notes, "buttonAccept"), "the seat");
        Assert.Single(Waiting());
        Leave();
        Assert.False(GameBench.Has(notes, "buttonAccept"));
        // Leaving the menu hides the note that was already visible but does not throw it away.
        Assert.Single(Waiting());
        // Of who has gone away nobody learns any more that his fight is over.
        foreach (var end in new Action[]
        {
            () => Ui.ChangeFriendOccupation(friend.NameUID, ChatOccupation.Idle), () => Ui.ChangeFriendStatus(friend.NameUID, ChatStatus.Offline),
            () => Ui.RemoveFriend(friend.NameUID),
        })
        {
            notes.AddInvitationToWatch(friend, static () => { });
            end();
            m_game.Bench.Frames(2);
            Assert.Empty(Waiting());
        }

        // The key is for what is seen.
        notes.AddGameAction(7, "GIFT_CODE");
        // The seat is the newer note but is held back in the collection. PressNewest must pass
        // over it and still report that it has pressed something.
        notes.AddInvitationToWatch(friend, static () => { });
        Assert.True(notes.PressNewest());

        void Leave()
        {
            MainStateMachine.Instance!.Goto<CardCollectionState>();
            m_game.See<AnimatedMenu>(UIMenu.CollectionMenuUI);
            m_game.Bench.Frames(2);
        }

        // Gathers the seats that are kept, shown or not, and leaves out notes of other kinds.
        List<NoteUI> Waiting()
        {
            var all = new List<NoteUI>();
            notes.SceneObject.AllBelow(all, inactive: true);
            return all.FindAll(static n => n.Kind == NoteKind.InvitationToWatch);
        }
    }

    [Fact]
    public void Of_a_long_talk_a_fight_shows_the_end()
    {
        var odo = MeetOdo();
        ZepMain.Chat!.SendInviteTo(odo.Name.Serialize(), null);
        // Both sides are awaited: the player must see Odo as available, and Odo must have the
        // player at index 1, where Say looks for him.
        m_game.Until(() => ZepMain.Chat.GetUserStatus(odo.Name) == ChatStatus.Available && odo.Chat.Friends.Count > 1, "the friend");
        var walk = new FightWalk(m_game);
        walk.LeaveMainMenu();
        walk.Play(Moment.Versus);
        // Serves as the number in the text, as the count of messages expected, and, less one, as
        // the index of the last row.
        int said = 0;
        while (said < 14)
            Say();

        // Until the hand is chosen, nothing shows up between one screen and the next.
        m_game.Until(static () =>
        {
            // Asserting inside the condition checks the talk at each look, so that even a short
            // appearance between two screens fails the test.
            Assert.False(IsTalkSeen());
            return UICreator.Instance.GetUI<AnimatedMenu>(UIMenu.MulliganUI) is var hand && hand != null && hand.IsOpen;
        }, "the hand");
        // Fourteen lines have come, but they belong to one conversation, and conversations are
        // what is counted.
        Assert.Equal("1", Unread());
        walk.ChooseHand();
        m_game.Until(IsTalkSeen, "what was said");
        SeeEnd("folded");
        foreach (var (width, height) in new[] { (1024, 768), (2560, 1080), (1366, 768) })
        {
            Displays.Set(width, height, full: false);
            m_game.Bench.Frames(5);
            // The gap is measured against the screen's height, so it grows with the picture: at
            // 768 lines it must be about 23 to 38 pixels, at 1080 about 32 to 54.
            Assert.InRange(FreeBeforeReserve() / height, 0.03f, 0.05f);
        }
        m_game.Click(Ui, "messageInput");
        SeeEnd("unfolded");
        // One is the upper end of the list and zero the lower. The player is sent to the oldest
        // line to see that folding up brings the newest back.
        GameBench.Find<ScrollView>(Ui, "scrollRect").Vertical = 1;
        m_game.Bench.Frames(5);
        m_game.Bench.Key(Key.Escape);
        SeeEnd("folded-again");
        Say();
        SeeEnd("one-more");

        void Say()
        {
            odo.Chat.TellUser(new(null, odo.Chat.Friends[1], $"This is line {++said}.", Direction.Send), odo.Chat.Friends[1]);
            // Waiting for each line keeps them in order and makes the last row's index known when
            // SeeEnd is called.
            m_game.Until(() => ZepMain.Chat!.Messages.Count == said, "the line");
        }

        void SeeEnd(string name)
        {
            Picture($"end-{name}");
            var lines = GameBench.Find<RowList>(Ui, "scrollRect");
            // Fewer rows than messages shows that the list does not hold them all at once. The
            // last message must be among those it holds, and the view must rest at the lower end.
            Assert.True(lines.Shown.Count < said, name);
            Assert.True(lines.Shown.ContainsKey(said - 1), name);
            Assert.Equal(0, GameBench.Find<ScrollView>(Ui, "scrollRect").Vertical, 0.01f);
        }
    }

    /// <summary>From the talk to the middle of the card that counts the rival's reserve, which is half as wide.</summary>
    private static float FreeBeforeReserve()
    {
        var talk = GameBench.Find<RectTransform>(Ui, "conversationWindow");
        var reserve = UICreator.Instance.GetUI<FrontGameUI>(UIMenu.FrontGameUI)!.OpponentHandViewReservePA!.Cards.Single();
        // Board and windows are drawn by different cameras, so both points are turned into screen
        // pixels before they are subtracted. A negative result would mean that the talk reaches
        // beyond the card's middle.
        return GameSingleton.Instance.CameraBoard!.WorldToScreen(reserve.Transform.Position).X - GameSingleton.Instance.CameraUI!.WorldToScreen(talk.ToWorld(new(talk.Rect.Max, 0))).X;
    }

    private static bool IsTalkSeen() => Ui.HasConversationOpen && GameBench.Find<CanvasGroup>(Ui, "conversationWindow").Alpha == 1;

    /// <summary>In how many conversations somebody has written.</summary>
    private static string? Unread() => GameBench.Has(UICreator.Instance.TopUI!, "chatNotifMessageUnread")
        ? GameBench.Find<Text>(UICreator.Instance.TopUI!, "chatNotifMessageUnread").Value : null;

    /// <summary>Those of which a corner is covered.</summary>
    private static List<Vector2> CellsBehindTalk()
    {
        var talk = GameBench.Find<RectTransform>(Ui, "conversationWindow");
        var (low, high) = (ToScreen(talk.Rect.Min), ToScreen(talk.Rect.Max));
        // Numbers 0 to 49 become ten columns and five rows: 37 is cell (7, 3), by remainder and
        // whole division.
        return [.. Enumerable.Range(0, 50).Select(static i => new Vector2(i % 10, i / 10)).Where(cell => s_corners.Exists(corner => IsCovered(cell + corner)))];

        Vector3 ToScreen(Vector2 at) => GameSingleton.Instance.CameraUI!.WorldToScreen(talk.ToWorld(new(at, 0)));

        // A corner that lies exactly on the window's edge is not counted as covered.
        bool IsCovered(Vector2 place)
        {
            var at = GameSingleton.Instance.CameraBoard!.WorldToScreen(IsoWorld.IsoToWorld(new(place, 0)));
            return at.X > low.X && at.X < high.X && at.Y > low.Y && at.Y < high.Y;
        }
    }

    [Fact]
    public void A_server_without_chat_has_no_button_for_it()
    {
        m_game.See<SelectLoginUI>(UIMenu.SelectLoginUI);
        // The address is taken away before the sign-in, so that the client enters with a server
        // that names no chat.
        GameSingleton.CurrentServerInfo!.Urls!.Chat = null;
        m_game.SignIn();
        m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
        Assert.False(UICreator.Instance.TopUI!.ChatButton.SceneObject.Active);
        // In the main menu this key would otherwise open the chat, so the shortcut is tested as
        // well as the missing button.
        m_game.Bench.Key(Key.Return);
        Assert.False(Ui.IsOpen);
    }

    /// <summary>
    /// Measured from the anchor and not from the screen's corner, which lets places be compared
    /// after the screen has changed its size.
    /// </summary>
    private static Vector2 PlaceOf(Component c) => ((RectTransform)c.Transform).AnchoredPosition;

    /// <summary>He asks for friendship at once.</summary>
    private ChatPeer MeetOdo()
    {
        m_game.SignInForFriends();
        var account = m_game.Server.Accounts.CreateGuest("en", "Odo").Account;
        var odo = new ChatPeer(m_game.Server, account.Id, new() { Nickname = "Odo", Tag = account.Tag });
        m_game.Bench.Frames();
        odo.Chat.Connect();
        // An invitation can be sent only over a finished connection. The method does not wait for
        // it to arrive; that is left to the tests.
        m_game.Until(() => odo.Chat.IsReady, "the other player");
        odo.Chat.SendInviteTo(ZepMain.PlayerProfile!.NickNameWithTag.Serialize(), null);
        return odo;
    }
}
