/*
 * Drives the real chat windows and notes with simulated keys, clicks and frames, against a server
 * in the same process. The constructor signs the player in, connects Odo as a second player and
 * clears the news, and each test goes on from there, mostly through Befriend or Talk. What the
 * peer sends travels over the server, so the tests wait with Until for its effect before they
 * assert. Times are counted in frames, sixty to the second. FriendRow, StatusRow, CentreOf and
 * Drag find the places to press, in screen pixels.
 */
using System.Numerics;
using Corvane.ZEP.Chats;
using Corvane.ZEP.Collections;
using Corvane.ZEP.Core;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Profiles;
using Corvane.ZEP.Rewarding;
using static Corvane.ZEP.Chats.ChatMessage;
using MessageType = Corvane.ZEP.ZepPublicProtocol.ServiceMessage.Types.MessageType;

namespace Game.Tests.Chats;

/// <summary>The chat as a player uses it. With ZEP_PICTURES it leaves a picture of each step in that folder.</summary>
public sealed class ChatScreenTests : IDisposable
{
    private static readonly string? s_pictures = Environment.GetEnvironmentVariable("ZEP_PICTURES");

    private readonly GameBench m_game = new(cards: true);
    /// <summary>
    /// Connected from the start but not yet a friend; Befriend or the test itself has to see to
    /// that.
    /// </summary>
    private readonly ChatPeer m_odo;
    private int m_picture;

    /// <summary>
    /// The test framework builds a new object for each test, so each begins with its own game and
    /// its own Odo. The news is passed last, because a news screen left open would take the first
    /// keys and clicks.
    /// </summary>
    public ChatScreenTests()
    {
        m_game.SignInForFriends();
        m_odo = Join("Odo");
        PassNews();
    }

    private static ChatUI Ui => UICreator.Instance.GetUI<ChatUI>(UIMenu.ChatUI)!;

    private static NotificationUI Notes => UICreator.Instance.GetUI<NotificationUI>(UIMenu.NotificationUI)!;

    public void Dispose() => m_game.Dispose();

    /// <summary>
    /// Creates the account straight on the server and returns when the new player's chat is ready.
    /// He is nobody's friend yet, and the name also labels the wait if it fails.
    /// </summary>
    private ChatPeer Join(string name)
    {
        var account = m_game.Server.Accounts.CreateGuest("en", name).Account;
        var peer = new ChatPeer(m_game.Server, account.Id, new() { Nickname = name, Tag = account.Tag });
        m_game.Bench.Frames();
        peer.Chat.Connect();
        m_game.Until(() => peer.Chat.IsReady, name);
        return peer;
    }

    private void Picture(string name)
    {
        // These frames pass even when no picture is wanted, so the course of a test does not
        // depend on the setting.
        m_game.Bench.Frames(40);
        if (s_pictures != null)
            Bench.Screenshot(Path.Combine(s_pictures, $"{++m_picture:D2}-{name}.png"));
    }

    private void PassNews()
    {
        // One news screen may follow another, so a single look is not enough. The count falls back
        // to zero whenever something was passed, and the wait ends after 61 quiet looks in a row.
        int quiet = 0;
        m_game.Until(() => (quiet = GameBench.PassNews() ? 0 : quiet + 1) > 60, "the end of the first news");
    }

    /// <summary>Odo asks, and the player accepts in the note.</summary>
    private void Befriend()
    {
        m_odo.Chat.SendInviteTo(ZepMain.PlayerProfile!.NickNameWithTag.Serialize(), null);
        m_game.Until(() => GameBench.Has(Notes, "buttonAccept"), "the note");
        Picture("note");
        m_game.Click(Notes, "buttonAccept");
        // Being in the list is not enough: until the status has come as well, the friend would not
        // count as somebody who is there.
        m_game.Until(() => ZepMain.Chat!.HasFriend(m_odo.Name) && ZepMain.Chat.GetUserStatus(m_odo.Name) == ChatStatus.Available, "the friend");
        // A note that is still leaving could catch the next Return or be mistaken for a new one,
        // so its end is awaited.
        m_game.Until(() => !GameBench.Has(Notes, "buttonAccept"), "the note's end");
    }

    [Fact]
    public void Keys_alone_open_the_chat_choose_a_friend_write_send_and_close()
    {
        Befriend();
        var top = UICreator.Instance.TopUI!;
        // Stands for an arbitrary open window: it does nothing but listen for Cancel. As long as
        // it exists, Return must not open the chat, and once it is destroyed the same key must.
        var window = new SceneObject("window", rect: true);
        window.Transform.SetParent(GameSingleton.Instance.CanvasUI!, keepWorld: false);
        ShortcutManager.Register(Shortcut.Cancel, static _ => true, window.Transform);
        m_game.Bench.Key(Key.Return);
        Assert.False(Ui.IsOpen);
        window.Destroy();
        m_game.Bench.Key(Key.Return);
        Assert.True(Ui.IsOpen);
        Picture("contacts");
        // The first step down reaches Odo, the only friend, and Return then opens the talk with
        // him.
        m_game.Bench.Key(Key.DownArrow);
        m_game.Bench.Key(Key.Return);
        Assert.True(Ui.HasConversationOpen);
        m_game.Bench.Type("Something unkind");
        // Selecting everything and typing anew replaces the words but not the addressee, or the
        // message below would not reach Odo.
        m_game.Bench.Key(Key.A, Modifiers.Control);
        m_game.Bench.Type("Your snail: it <b>sings</b>.");
        Picture("writing");
        m_game.Bench.Key(Key.Return);
        m_game.Until(() => m_odo.Messages.Count == 1, "the message");
        // The tags are gone, while the colon within the sentence has survived and was not taken
        // for the end of the addressee.
        Assert.Equal("Your snail: it sings.", m_odo.Messages[0].Text);
        // The answer carries a closed tag, a line break and a tag that is left open. It must still
        // arrive as one message.
        Assert.True(m_odo.Chat.TellUser(new(null, m_odo.Chat.Friends[1], "It <color=#FF0000>always</color> does.\nAt <b>night", Direction.Send), m_odo.Chat.Friends[1]));
        m_game.Until(() => ZepMain.Chat!.Messages.Count == 2, "the answer");
        m_game.Bench.Type("Odd");
        Picture("answered");

        // A pop-up takes the keys only for its own time.
        var popup = PopupInfoUI.DisplayWarning("", "Ready?", "", "Yes", "No");
        m_game.See<PopupInfoUI>(UIMenu.PopupInfoUI);
        popup.Close();
        // The variable is not set again, so it equals null once the pop-up has been destroyed. The
        // keys must then be back in the line without a click.
        m_game.Until(() => popup == null && Focus.Editing, "the line");
        m_game.Bench.Frames();
        m_game.Bench.Type(" things");
        // The words typed before and after the pop-up stand together, so neither the text nor the
        // caret's place was lost.
        Assert.EndsWith(":Odd things", GameBench.Find<CorvaneInputFieldExtended>(Ui, "messageInput").Value);
        // Three presses must be enough to leave the line, the talk and the contacts, and none may
        // be left over that opens the game menu.
        for (int i = 0; i < 3; i++)
            m_game.Bench.Key(Key.Escape);
        Assert.False(Ui.IsOpen);
        Assert.False(Ui.HasConversationOpen);
        Assert.False(top.GameMenu.IsOpen);
        Picture("closed");
    }

    [Fact]
    public void Clicks_invite_write_and_remove_and_the_status_decides_what_opens()
    {
        var top = UICreator.Instance.TopUI!;
        m_game.Click(top.ChatButton);
        m_game.Bench.Frames(30);
        m_game.Click(Ui, "addFriend");
        // Nothing is clicked first: the window has to put the caret into the name's field by
        // itself.
        m_game.Bench.Type("Perce");
        m_game.Bench.Key(Key.Return);
        m_game.Until(() => GameBench.Find<Text>(Ui, "message").Value == GameSingleton.GetText("UI_CHAT_INVITE_TAG_MISSING"), "the refusal");
        // After the refusal the name is still there and the caret behind it, so typing only the
        // tag completes it to Perce#0099.
        m_game.Bench.Type("#0099");
        Assert.Equal("Perce#0099", GameBench.Find<TextField>(Ui, "userNameInput").Value);
        m_game.Click(Ui, "okButton");
        m_game.Until(() => GameBench.Find<Text>(Ui, "message").Value == GameSingleton.GetText("UI_CHAT_INVITE_USER_NOT_FOUND"), "the second refusal");
        Picture("invite");
        m_game.Bench.Key(Key.A, Modifiers.Control);
        m_game.Bench.Type(m_odo.Name.Serialize());
        m_game.Bench.Key(Key.Return);
        m_game.Until(() => m_odo.Invitations.Count == 1, "the invitation");
        Picture("invited");
        // After a successful invitation the window closes without being told to. Both its button
        // and its field must be gone.
        m_game.Until(() => !GameBench.Has(Ui, "okButton") && !GameBench.Has(Ui, "userNameInput"), "the window's end");
        Picture("waiting");
        m_odo.Chat.AcceptInvitation(m_odo.Invitations[0]);
        m_game.Until(() => ZepMain.Chat!.GetUserStatus(m_odo.Name) == ChatStatus.Available, "the friend");

        // Who is busy finds a mark instead of an open window.
        m_game.Click(Ui, "statusButton");
        Picture("status");
        m_game.Click(StatusRow(ChatStatus.Busy));
        // The status is read where it matters, at the friend's end. The text goes on after the
        // word Busy, so only its beginning is compared.
        m_game.Until(() => m_odo.Friends.Values.Single().StartsWith("Busy", StringComparison.Ordinal), "the status");
        m_odo.Chat.TellUser(new(null, m_odo.Chat.Friends[1], "Hello?", Direction.Send), m_odo.Chat.Friends[1]);
        m_odo.Chat.TellUser(new(null, m_odo.Chat.Friends[1], "Are you there?", Direction.Send), m_odo.Chat.Friends[1]);
        m_game.Until(() => ZepMain.Chat!.Messages.Count == 2, "the messages");
        // Both messages have arrived and yet no window has opened, which is the difference between
        // busy and available.
        Assert.False(Ui.HasConversationOpen);
        Picture("unread");
        m_game.Click(FriendRow());
        Assert.True(Ui.HasConversationOpen);
        m_game.Click(Ui, "openUserListButton");
        Picture("addressees");
        m_game.Bench.Key(Key.Escape);

        var row = FriendRow();
        var at = GameSingleton.Instance.CameraUI!.WorldToScreen(row.Transform.ToWorld(new(((RectTransform)row.Transform).Rect.Centre, 0)));
        // Mouse button 1 is pressed by hand at the middle of the row, as this press brings up the
        // row's menu with removeButton.
        m_game.Bench.Press(at.X, at.Y, 1);
        m_game.Bench.Release(1);
        Picture("menu");
        m_game.Click(Ui, "removeButton");
        var popup = m_game.See<PopupInfoUI>(UIMenu.PopupInfoUI);
        Picture("remove");
        m_game.Click(popup, "buttonYes");
        // The friendship has to vanish on both sides, with Odo as well as with the player.
        m_game.Until(() => m_odo.Friends.Count == 0 && !ZepMain.Chat!.HasFriend(m_odo.Name), "the parting");
        Picture("alone");
    }

    [Fact]
    public void What_a_friend_does_is_told_in_the_language_of_now()
    {
        Befriend();
        // Set before the language changes, so the mark that is found at the end has outlived both
        // changes.
        ZepMain.Challenge.Set(m_odo.Name, null, ChallengeState.Sent);
        foreach (var (language, doing) in new[] { ("FR", "Se promène (ZEP)"), ("EN", "Looking around (ZEP)") })
        {
            GameSingleton.Instance.ChangeLanguage(language);
            // The description must follow the language now in use. French comes first and English
            // last, so a text that was kept from the start could not pass both rounds.
            m_game.Until(() => GameActivities.Describe(ChatOccupation.Idle) == doing, doing);
        }
        m_game.Click(UICreator.Instance.TopUI!.ChatButton);
        m_game.Bench.Frames(30);
        Assert.True(GameBench.Has(Ui, "challengeSomeoneMark")); // nor is forgotten that he was dared
    }

    [Fact]
    public void An_evening_of_fights_leaves_the_friends_in_sight()
    {
        Befriend();
        // Twelve rivals are added, but the list keeps only the last five, newest first: 12, 11,
        // 10, 9, 8. Odo must still follow them.
        for (int i = 1; i <= 12; i++)
            ZepMain.Chat!.AddOpponent(new() { Nickname = $"Rival{i}", Tag = "0001" }, isAI: true);
        m_game.Click(UICreator.Instance.TopUI!.ChatButton);
        Picture("rivals");
        var names = new List<Text>();
        Ui.SceneObject.AllBelow(names);
        // Other texts of the window are sifted out by name, and the part from the number sign on
        // is cut off before comparing.
        Assert.Equal(["Rival12", "Rival11", "Rival10", "Rival9", "Rival8", "Odo"], names.Select(static t => t.Value.Split('#')[0]).Where(static n => n == "Odo" || n.StartsWith("Rival", StringComparison.Ordinal)));
    }

    /// <summary>Else what is meant for one of them is read by the other.</summary>
    [Fact]
    public void Who_spoke_last_is_answered_unless_the_player_writes_to_somebody_else()
    {
        Befriend();
        var ann = Join("Ann");
        ann.Chat.SendInviteTo(ZepMain.PlayerProfile!.NickNameWithTag.Serialize(), null);
        m_game.Until(() => GameBench.Has(Notes, "buttonAccept"), "the note");
        m_game.Click(Notes, "buttonAccept");
        m_game.Until(() => ZepMain.Chat!.GetUserStatus(ann.Name) == ChatStatus.Available, "the second friend");
        // This is how the line begins when somebody is addressed: an at sign, name and tag, and a
        // colon. What the player writes follows the colon.
        string toOdo = $"@{m_odo.Name.Serialize()}:", toAnn = $"@{ann.Name.Serialize()}:";
        Hear(m_odo, toOdo);
        Hear(ann, toAnn);
        // Nothing has been written so far, so the addressee changes with whoever spoke last, here
        // from Ann back to Odo.
        Hear(m_odo, toOdo);
        Picture("last");

        // With the friends' panel open, too, the key leads to the line.
        m_game.Click(UICreator.Instance.TopUI!.ChatButton);
        m_game.Bench.Frames(30);
        m_game.Bench.Key(Key.DownArrow);
        m_game.Bench.Key(Key.Return);
        m_game.Bench.Key(Key.Escape);
        Hear(m_odo, toOdo);
        m_game.Bench.Key(Key.Return);
        m_game.Bench.Type("Yes");
        // Now there is a word in the line. Ann speaks, but it stays addressed to Odo, even after
        // Escape has left the line.
        Hear(ann, toOdo + "Yes");
        m_game.Bench.Key(Key.Escape);
        Hear(ann, toOdo + "Yes");
        m_game.Bench.Key(Key.Return);
        m_game.Bench.Type("!");
        m_game.Bench.Key(Key.Return);
        m_game.Until(() => m_odo.Chat.Messages.Any(static m => m.Text == "Yes!"), "the answer");
        // The line is empty again after sending, but the player is still in it, so Odo stays the
        // addressee. Only when Escape leaves the empty line does it turn to Ann, who spoke last.
        Hear(ann, toOdo);
        m_game.Bench.Key(Key.Escape);
        m_game.Bench.Frames(2);
        Assert.Equal(toAnn, GameBench.Find<TextField>(Ui, "messageInput").Value);

        void Hear(ChatPeer friend, string answer)
        {
            int said = ZepMain.Chat!.Messages.Count;
            friend.Chat.TellUser(new(null, friend.Chat.Friends[1], "Are you winning?", Direction.Send), friend.Chat.Friends[1]);
            // More than before is asked for and not an exact number, because the player's own
            // answer is counted among the messages too.
            m_game.Until(() => ZepMain.Chat!.Messages.Count > said && Ui.HasConversationOpen, "the message");
            m_game.Bench.Frames(2);
            Assert.Equal(answer, GameBench.Find<TextField>(Ui, "messageInput").Value);
        }
    }

    [Fact]
    public void What_a_friend_has_left_can_be_read_when_he_has_gone()
    {
        Befriend();
        // A busy player gets no open window, so the message stays unread until the test opens the
        // talk itself.
        ZepMain.Chat!.RequestChangeStatus(ChatStatus.Busy);
        // Odo seeing the new status shows that it has gone through the server, and the message is
        // sent only after that.
        m_game.Until(() => m_odo.Friends.Values.Single().StartsWith("Busy", StringComparison.Ordinal), "the status");
        m_odo.Chat.TellUser(new(null, m_odo.Chat.Friends[1], "See you tomorrow.", Direction.Send), m_odo.Chat.Friends[1]);
        m_game.Until(() => ZepMain.Chat!.Messages.Count == 1, "the message");
        m_odo.Chat.Disconnect();
        m_game.Until(() => ZepMain.Chat!.GetUserStatus(m_odo.Name) == ChatStatus.Offline, "his end");
        m_game.Click(UICreator.Instance.TopUI!.ChatButton);
        m_game.Bench.Frames(30);
        // The row is still there and can be pressed although its friend is offline, and his
        // message must then count as read.
        m_game.Click(FriendRow());
        Assert.True(Ui.HasConversationOpen);
        m_game.Until(() => !GameBench.Has(UICreator.Instance.TopUI!, "chatNotifMessageUnread"), "the number's end");
        Picture("left");
    }

    [Fact]
    public void The_code_of_a_friends_deck_is_copied_by_a_press()
    {
        Befriend();
        // The code comes from one of the player's own decks, so it is a valid one and can be
        // recognised within the sentence.
        string code = ZepMain.DeckConfiguration!.DeckPresets[0].EncodeDeck();
        m_odo.Chat.TellUser(new(null, m_odo.Chat.Friends[1], $"Try this: {code}", Direction.Send), m_odo.Chat.Friends[1]);
        m_game.Until(static () => Ui.HasConversationOpen, "the message");
        m_game.Bench.Frames(30);
        // Emptied first, so that the code found below can only come from the press.
        Clipboard.Text = "";
        m_game.Click(Ui.SceneObject.Below<ChatMessageItemUI>()!);
        Picture("code");
        Assert.Equal(code, Clipboard.Text);
        // No click into the line comes before this: after the press on the message the keys must
        // still go to the writing.
        m_game.Bench.Type("Thanks");
        Assert.EndsWith(":Thanks", GameBench.Find<TextField>(Ui, "messageInput").Value);
    }

    /// <summary>A gift code brings a note, which the key presses that would otherwise open the chat.</summary>
    [Fact]
    public void What_reaches_the_account_is_told_in_a_note()
    {
        // The event is handed to the shop's manager directly, as if the server had sent it. A gift
        // code is told with the general sentence, built from number and type.
        ZepMain.PlayerProfile!.VelorShopManager.OnGameActionConsumedEvent(new() { ExternalId = 7, ExternalType = "GIFT_CODE" });
        m_game.Bench.Frames(2);
        Assert.Equal(GameSingleton.GetText("UI_CHAT_GAME_ACTION_CONSUMED", 7, "GIFT_CODE"), GameBench.Find<Text>(Notes, "text").Value);
        Picture("gift");
        m_game.Bench.Key(Key.Return);
        // The key went to the note, which is why the chat stays closed and the note ends.
        Assert.False(Ui.IsOpen);
        m_game.Until(() => !GameBench.Has(Notes, "text"), "the note's end");
        // An order has a sentence of its own, in which the type is not named.
        ZepMain.PlayerProfile.VelorShopManager.OnGameActionConsumedEvent(new() { ExternalId = 8123, ExternalType = "Order" });
        m_game.Bench.Frames(2);
        Assert.Equal("Your order 8123 is here.", GameBench.Find<Text>(Notes, "text").Value);
        m_game.Bench.Key(Key.Return);
        m_game.Until(() => !GameBench.Has(Notes, "text"), "the note's end");

        // Behind another screen nothing opens.
        m_game.Click(m_game.See<MainMenuUI>(UIMenu.MainMenuUI), "newsButton");
        m_game.Bench.Frames(90);
        m_game.Bench.Key(Key.Return);
        Assert.False(Ui.IsOpen);
        Picture("news");
        m_game.Bench.Key(Key.Escape);
        m_game.Bench.Frames(90);
        m_game.Bench.Key(Key.Return);
        // The same key works once the news is closed, so it was the open screen that held it back
        // above.
        Assert.True(Ui.IsOpen);
    }

    /// <summary>All friends who are there are offered; those whose names hold what was typed stand next to it, and nearest who is written just so.</summary>
    [Fact]
    public void Addressees_are_offered_in_order_and_taken_by_keys()
    {
        Befriend();
        // Joined in an order that is not the alphabet's, so that the sorted list below cannot come
        // about by chance.
        foreach (string name in new[] { "Dan", "Ann", "Bob", "Cid" })
        {
            var peer = Join(name);
            peer.Chat.SendInviteTo(ZepMain.PlayerProfile!.NickNameWithTag.Serialize(), null);
            m_game.Until(() => peer.Sent.Count == 1, "the invitation");
            m_game.Until(() => GameBench.Has(Notes, "buttonAccept"), "the note");
            m_game.Click(Notes, "buttonAccept");
            // The next friend is not let in until this note has gone, or the click could hit the
            // old button.
            m_game.Until(() => ZepMain.Chat!.GetUserStatus(peer.Name) == ChatStatus.Available && !GameBench.Has(Notes, "buttonAccept"), "the friend");
        }
        m_odo.Chat.TellUser(new(null, m_odo.Chat.Friends[1], "Hello!", Direction.Send), m_odo.Chat.Friends[1]);
        m_game.Until(() => Ui.HasConversationOpen, "the message");
        var input = GameBench.Find<CorvaneInputFieldExtended>(Ui, "messageInput");
        m_game.Click(Ui, "openUserListButton");
        AssertIsSeen("Odo");
        m_game.Click(input);
        m_game.Bench.Type("dear friend");
        Search("");
        // With nothing to search for, the friends stand in the order of the alphabet from top to
        // bottom.
        Assert.Equal("Ann Bob Cid Dan Odo", Offered());
        Search("an");
        // Ann and Dan hold what was typed and move down next to the line; the others keep their
        // order above. Dan is nearest because he has "an" in just these letters, while Ann begins
        // with a capital.
        Assert.Equal("Bob Cid Odo Ann Dan", Offered());
        Picture("offered");
        // Pointing chooses as well as the keys do: Return then takes Odo, although Dan stands
        // nearest. Only the name is exchanged, and the words behind the colon stay.
        PointAt("Odo");
        m_game.Bench.Key(Key.Return);
        Assert.Matches("^@Odo#[0-9]+:dear friend$", input.Value);
        Search("an");
        // The choice starts at the lowest row, Dan. Four steps up lead over Ann, Odo and Cid to
        // Bob, the topmost, which must have been scrolled into sight.
        for (int i = 0; i < 4; i++)
            m_game.Bench.Key(Key.UpArrow);
        AssertIsSeen("Bob");
        m_game.Bench.Key(Key.Return);
        Assert.Matches("^@Bob#[0-9]+:dear friend$", input.Value);
        m_game.Bench.Key(Key.Tab);
        Assert.Equal($"@{m_odo.Name.Serialize()}:dear friend", input.Value);

        // There the window is low, and stands at the screen's upper edge. The fight may begin while somebody chooses.
        m_game.Click(Ui, "openUserListButton");
        for (int i = 0; i < 4; i++)
            m_game.Bench.Key(Key.UpArrow);
        // The window is made low while the list is open and Ann, at the top, is chosen. Her row
        // must still be wholly visible afterwards.
        GameBench.Find<ChatConversationWindow>(Ui, "conversationWindow").MakeRoom(isFight: true);
        AssertIsSeen("Ann");
        m_game.Bench.Key(Key.Escape);
        m_game.Click(Ui, "openUserListButton");
        // Opened anew, the list shows the present addressee, Odo, and not the row that was left
        // with Escape.
        AssertIsSeen("Odo");
        foreach (string name in new[] { "Dan", "Cid", "Bob", "Ann" })
        {
            m_game.Bench.Key(Key.UpArrow);
            AssertIsSeen(name);
        }
        Picture("offered-in-fight");

        RectTransform RowOf(string name)
        {
            // Two frames let the list scroll and build its rows before one is looked for. Names
            // must not begin alike, as Single allows just one match.
            m_game.Bench.Frames(2);
            var rows = new List<UserNameUI>();
            Ui.SceneObject.AllBelow(rows);
            return (RectTransform)rows.Single(r => r.SceneObject.Below<Text>()!.Value.StartsWith(name, StringComparison.Ordinal)).Transform;
        }

        void PointAt(string name)
        {
            var at = CentreOf(RowOf(name));
            m_game.Bench.Move(at.X, at.Y);
        }

        // Wholly within the list and the screen.
        void AssertIsSeen(string name)
        {
            var row = RowOf(name);
            var list = GameBench.Find<RectTransform>(Ui, "scrollView");
            // Heights count from the screen's lower edge. The row's lower edge may not lie below
            // that of the list, nor its upper edge above the list or the screen, whichever ends
            // first.
            Assert.InRange(HeightOf(row, row.Rect.Min), HeightOf(list, list.Rect.Min), Displays.Height);
            Assert.InRange(HeightOf(row, row.Rect.Max), 0, Math.Min(HeightOf(list, list.Rect.Max), Displays.Height));
        }

        static float HeightOf(RectTransform what, System.Numerics.Vector2 place) => GameSingleton.Instance.CameraUI!.WorldToScreen(what.ToWorld(new(place, 0))).Y;

        void Search(string what)
        {
            m_game.Bench.Key(Key.Home);
            m_game.Bench.Key(Key.RightArrow);
            while (input.Value[1] != '#' && input.Value[1] != ':')
                m_game.Bench.Key(Key.Delete);
            m_game.Bench.Type(what);
        }

        string Offered()
        {
            m_game.Bench.Frames(2);
            var rows = new List<UserNameUI>();
            Ui.SceneObject.AllBelow(rows);
            // Sorted by height on the screen, from top to bottom, because the order of the objects
            // in the scene need not be the order in which they are seen.
            return string.Join(' ', rows.OrderByDescending(static r => r.Transform.Position.Y).Select(static r => r.SceneObject.Below<Text>()!.Value.Split('#')[0]));
        }
    }

    /// <summary>Notes are replaced, swiped away, closed and forgotten; only what the player presses is an answer.</summary>
    [Fact]
    public void Notes_go_as_they_are_told_to()
    {
        // Gathers what the notes' callbacks report, in order, so a missing, doubled or wrong
        // answer shows in the text.
        string answers = "";
        // The name holds an open tag, as a player might choose it.
        var juniper = new ChatUser(7, new() { Nickname = "<b>Juniper", Tag = "0007" });
        Notes.AddServerMessage("Ten minutes left.", MessageType.Info, "closing");
        // The same key as before: the new note takes the place of the old one, while a note with
        // another key stays.
        Notes.AddServerMessage("Nine minutes left.", MessageType.Info, "closing");
        Notes.AddServerMessage("Something else,\r\nand more.", MessageType.Info, "other");
        Assert.Equal(["Nine minutes left.", "Something else,\nand more."], Said());
        Notes.AddServerMessage("Now!", MessageType.Alert, "closing");
        m_game.Bench.Frames();
        // The replacement comes at the end as the newest note, although its key was the oldest.
        Assert.Equal(["Something else,\nand more.", "Now!"], Said());
        Notes.Clear();
        m_game.Bench.Frames();
        Assert.Empty(Said());

        // To the left, and far enough.
        Notes.AddReceiveDefy(juniper, () => answers += "yes ", () => answers += "no ");
        // Forty pixels to the left are too short and sixty to the right go the wrong way. Ninety
        // to the left remove the note, and neither answer may be given by that.
        Swipe(-40);
        Assert.Single(Said());
        Swipe(60);
        Assert.Single(Said());
        Swipe(-90);
        Assert.Empty(Said());
        Assert.Equal("", answers);

        Notes.AddReceiveDefy(juniper, () => answers += "yes ", () => answers += "no ");
        Notes.EnableChallenges(false);
        m_game.Bench.Frames(2);
        // While challenges are switched off the press has no effect: the note stays and nothing is
        // answered.
        m_game.Click(Notes, "buttonAccept");
        m_game.Bench.Frames(30);
        Assert.Single(Said());
        Notes.EnableChallenges(true);
        m_game.Click(Notes, "buttonAccept");
        // The second press follows at once, while the note is closing. Only the first may count,
        // so the answers hold one yes and no no.
        m_game.Click(Notes, "buttonReject");
        m_game.Bench.Frames(30);
        Assert.Empty(Said());
        Assert.Equal("yes ", answers);

        // What only informs goes by itself, but not from under the eyes of who points at it. A warning stays.
        Notes.AddServerMessage("It's late.", MessageType.Info, null);
        Notes.AddServerMessage("Save your work!", MessageType.Alert, null);
        // After seven seconds both are still there. The pointer then rests on the first for three
        // more, past its time, and it stays; two seconds after the pointer has gone it has left,
        // and the warning remains.
        m_game.Bench.Frames(60 * 7);
        Assert.Equal(["It's late.", "Save your work!"], Said());
        var late = CentreOf(GameBench.Find<RectTransform>(Notes, "text"));
        m_game.Bench.Move(late.X, late.Y);
        m_game.Bench.Frames(60 * 3);
        Assert.Equal(2, Said().Length);
        m_game.Bench.Move(10, 700);
        m_game.Bench.Frames(60 * 2);
        Assert.Equal(["Save your work!"], Said());
        Notes.Clear();

        Notes.AddReDefyProposal(juniper, () => answers += "again ", () => answers += "enough ");
        m_game.Bench.Frames(60 * 7);
        Assert.Single(Said());
        // An offer of another fight runs out between the seventh and the ninth second, and running
        // out is not an answer.
        m_game.Bench.Frames(60 * 2);
        Assert.Empty(Said());
        Notes.AddReDefyProposal(juniper, () => answers += "again ", () => answers += "enough ");
        m_game.Bench.Frames(2);
        var at = CentreOf(GameBench.Find<RectTransform>(Notes, "panel"));
        m_game.Bench.Move(at.X, at.Y);
        m_game.Click(Notes, "closeButton");
        m_game.Bench.Frames(30);
        Assert.Empty(Said());
        // One "enough" although two such notes were shown: it comes from the close button, which
        // does count as a refusal here.
        Assert.Equal("yes enough ", answers);

        // However many there are, they cover neither menu nor board.
        for (int i = 0; i < 5; i++)
        {
            Notes.AddInvitation(new(10 + i, new() { Nickname = $"Guest{i}", Tag = $"{i}" }), static () => { }, static () => { });
            Notes.AddServerMessage($"Warning {i}", MessageType.Alert, null);
        }
        m_game.Bench.Frames(30);
        // Of ten notes four remain: the two oldest invitations, since those still wait for an
        // answer, and the two newest warnings. Bold tags and the rest of the invitation's sentence
        // are cut off for comparing.
        Assert.Equal(["Guest0", "Guest1", "Warning 3", "Warning 4"], Said().Select(static s => s.Replace("</b>", "").Replace("<b>", "").Split(" would")[0]));

        static string[] Said()
        {
            var notes = new List<NoteUI>();
            Notes.SceneObject.AllBelow(notes);
            // A note that is closing is still in the scene for a while, so it is left out here.
            return [.. notes.Where(static n => !n.IsClosing).Select(TextOf)];
        }

        static string TextOf(NoteUI note)
        {
            var texts = new List<Text>();
            note.SceneObject.AllBelow(texts);
            // A note has several texts, among them those of its buttons, and the one named "text"
            // carries the message.
            return texts.First(static t => t.Name == "text").Value;
        }

        void Swipe(float pixels)
        {
            m_game.Bench.Frames(2);
            var from = CentreOf(GameBench.Find<RectTransform>(Notes, "text"));
            m_game.Bench.Press(from.X, from.Y);
            // The way is divided into ten moves, so that it is felt as a drag: for -90 the pointer
            // goes nine pixels at a time. The frames afterwards give the note time to leave.
            for (int i = 1; i <= 10; i++)
                m_game.Bench.Move(from.X + pixels * i / 10, from.Y);
            m_game.Bench.Release();
            m_game.Bench.Frames(30);
        }
    }

    /// <summary>
    /// Goes by the middle of the rectangle and not by the object's own position, which depends on
    /// the pivot. The result is in pixels, as the bench expects them for the mouse.
    /// </summary>
    private static System.Numerics.Vector3 CentreOf(RectTransform what) => GameSingleton.Instance.CameraUI!.WorldToScreen(what.ToWorld(new(what.Rect.Centre, 0)));

    /// <summary>What was typed and said outlives a lost link, and a window that was hidden.</summary>
    [Fact]
    public void A_lost_link_costs_neither_words_nor_marks()
    {
        Befriend();
        m_game.Click(UICreator.Instance.TopUI!.ChatButton);
        m_game.Bench.Frames(30);
        m_game.Click(FriendRow());
        m_game.Bench.Type("First.");
        m_game.Bench.Key(Key.Return);
        m_game.Until(() => m_odo.Messages.Count == 1, "the message");
        m_game.Bench.Type("Half a sent");
        // The link is cut in the middle of a sentence, with one message already delivered.
        m_game.Server.Chat.DropAll();
        m_game.Until(() => !ZepMain.Chat!.IsReady, "the loss");
        // Return cannot send anything now, and must not empty the line either.
        m_game.Bench.Key(Key.Return);
        var input = GameBench.Find<CorvaneInputFieldExtended>(Ui, "messageInput");
        Assert.EndsWith(":Half a sent", input.Value);
        Picture("lost");
        // Both players have to come back, and the friend's status with them, before the rest can
        // be sent.
        m_game.Until(() => ZepMain.Chat!.IsReady && m_odo.Chat.IsReady && ZepMain.Chat.GetUserStatus(m_odo.Name) == ChatStatus.Available, "the return");
        // The old message is there once: the new connection has neither lost nor doubled it.
        Assert.Equal("First.", Assert.Single(ZepMain.Chat!.Messages).Text);
        Picture("back");
        m_game.Click(input);
        // The click may have put the caret anywhere in the text, so it is brought to the end
        // before the word is completed.
        m_game.Bench.Key(Key.End);
        m_game.Bench.Type("ence.");
        m_game.Bench.Key(Key.Return);
        m_game.Until(() => m_odo.Chat.Messages.Count == 2, "the rest");
        Assert.Equal("Half a sentence.", m_odo.Chat.Messages[1].Text);
    }

    /// <summary>While the screen is narrower it is pushed inside, and a fight may come meanwhile.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Talk_returns_to_its_place_when_the_screen_grows_again(bool isFought)
    {
        var talk = Talk();
        // A whole screen's width is more than there is room for, so the window ends up at the
        // edge, where a narrower screen is bound to move it.
        Drag(talk, -Displays.Width, 0);
        var (place, size) = (PlaceOf(talk), (Displays.Width, Displays.Height));
        Resize(1024, 768);
        Assert.NotEqual(place, PlaceOf(talk));
        if (isFought)
        {
            // A fight gives the talk another place for a while. The place the player chose must
            // still be known after it.
            talk.MakeRoom(isFight: true);
            m_game.Bench.Frames(5);
            talk.MakeRoom(isFight: false);
        }
        Resize(size.Width, size.Height);
        // Compared exactly, without tolerance: the chosen place is to be restored, not worked out
        // anew from the pushed one.
        Assert.Equal(place, PlaceOf(talk));
    }

    /// <summary>Who has written moves it, and then it folds up.</summary>
    [Fact]
    public void Talk_keeps_its_upper_edge_in_a_fight_when_the_screen_changes()
    {
        var talk = Talk();
        talk.MakeRoom(isFight: true);
        // Writing unfolds the talk, and it is dragged in that state. Escape then folds it, and the
        // upper edge is measured only after that.
        m_game.Click(Ui, "messageInput");
        Drag(talk, -150, 120);
        m_game.Bench.Key(Key.Escape);
        m_game.Bench.Frames(5);
        float top = TopOf(talk);
        // Sixteen pixels less in width are enough to make the window find its place again, while
        // the height stays the same.
        Resize(Displays.Width - 16, Displays.Height);
        Assert.Equal(top, TopOf(talk), 1f);

        // The position is that of the pivot, so the distance from there to the upper edge is
        // added: a pivot at 100 with 80 above it gives 180.
        static float TopOf(Component c) => PlaceOf(c).Y + ((RectTransform)c.Transform).Rect.Max.Y;
    }

    /// <summary>At first it leaves the row of buttons free. On another screen, where it comes over what the player does, that is meant as long as nobody writes.</summary>
    [Fact]
    public void Who_presses_the_talk_means_it_and_not_what_lies_below()
    {
        var talk = Talk();
        var menu = m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
        // The lower edge of the talk may not lie below the upper edge of the tiles.
        Assert.InRange(ScreenOf((RectTransform)talk.Transform, high: false).Y, ScreenOf(GameBench.Find<RectTransform>(menu, "tiles"), high: true).Y, Displays.Height);
        Picture("above");

        // He has put it over a button.
        var (covered, lines) = (CentreOf(GameBench.Find<RectTransform>(menu, "playButton")), CentreOf(GameBench.Find<RectTransform>(Ui, "scrollRect")));
        // Moved by the difference of the two middles, so that the lines lie right over the play
        // button.
        Drag(talk, covered.X - lines.X, covered.Y - lines.Y);
        Assert.False(talk.IsFocus);
        Press();
        Picture("pressed");
        // The press went to the talk, which now has the keys, and the button beneath did not leave
        // the menu.
        Assert.True(talk.IsFocus && menu.IsOpen);
        m_game.Bench.Key(Key.Escape);

        MainStateMachine.Instance!.Goto<CardCollectionState>();
        var page = m_game.See<CardCollectionUI_Mobile>(UIMenu.CardCollectionUI);
        m_game.Until(() => page.CardList.CardPerPage > 0, "the cards");
        m_odo.Chat.TellUser(new(null, m_odo.Chat.Friends[1], "Which card?", Direction.Send), m_odo.Chat.Friends[1]);
        // The first of the two messages came from Talk.
        m_game.Until(static () => ZepMain.Chat!.Messages.Count == 2, "the next message");
        (covered, lines) = (CentreOf(GameBench.Find<RectTransform>(page, "arrowRightButton")), CentreOf(GameBench.Find<RectTransform>(Ui, "scrollRect")));
        // The window is moved directly and not by the mouse, since here nobody may have pressed
        // it. The difference is taken in world units, as the position is.
        talk.Transform.Position += GameSingleton.Instance.CameraUI!.ScreenToWorld(covered) - GameSingleton.Instance.CameraUI.ScreenToWorld(lines);
        m_game.Bench.Frames(5);
        Press();
        Picture("next-page");
        // This time the press goes through to the arrow: the page is the second, counted from
        // zero, and the talk is open without having the keys.
        Assert.Equal((1, false, true), (page.CardList.CurrentPageIndex, talk.IsFocus, talk.IsOpen));

        void Press()
        {
            // Reads the variable that the test sets anew for the second screen, so both presses go
            // to the button covered at that time.
            m_game.Bench.Press(covered.X, covered.Y);
            m_game.Bench.Release();
            m_game.Bench.Frames(30);
        }

        static Vector3 ScreenOf(RectTransform what, bool high) => GameSingleton.Instance.CameraUI!.WorldToScreen(what.ToWorld(new(high ? what.Rect.Max : what.Rect.Min, 0)));
    }

    private static Vector2 PlaceOf(Component c) => ((RectTransform)c.Transform).AnchoredPosition;

    /// <summary>
    /// Makes the friendship and lets Odo write, which opens the window without the player touching
    /// it. One message exists afterwards.
    /// </summary>
    private ChatConversationWindow Talk()
    {
        Befriend();
        m_odo.Chat.TellUser(new(null, m_odo.Chat.Friends[1], "Good luck.", Direction.Send), m_odo.Chat.Friends[1]);
        m_game.Until(static () => Ui.HasConversationOpen, "the message");
        return GameBench.Find<ChatConversationWindow>(Ui, "conversationWindow");
    }

    private void Drag(ChatConversationWindow talk, float x, float y)
    {
        // The window is held by its grip, because a drag that starts on the lines would scroll
        // them. The way is given in pixels, positive to the right and upwards.
        var grip = CentreOf((RectTransform)talk.SceneObject.Below<ChatConvWindowPositionManager>()!.Transform);
        m_game.Bench.Press(grip.X, grip.Y);
        for (int i = 1; i <= 10; i++)
            m_game.Bench.Move(grip.X + x * i / 10, grip.Y + y * i / 10);
        m_game.Bench.Release();
        m_game.Bench.Frames(5);
    }

    private void Resize(int width, int height)
    {
        Displays.Set(width, height, full: false);
        m_game.Bench.Frames(5);
    }

    /// <summary>Talk that has been lying there would cover what the player has won.</summary>
    [Fact]
    public void Talk_steps_aside_for_a_reward()
    {
        Befriend();
        m_odo.Chat.TellUser(new(null, m_odo.Chat.Friends[1], "Well played.", Direction.Send), m_odo.Chat.Friends[1]);
        m_game.Until(static () => Ui.HasConversationOpen, "the message");
        var group = GameBench.Find<CanvasGroup>(Ui, "conversationWindow");
        // Checked before the reward comes, so that the zero below is known to be the reward's
        // doing.
        Assert.Equal(1, group.Alpha);
        var gains = new EndOfGameGains();
        gains.AddZubels(250);
        new RewardDisplayHelper().Execute(gains);
        var rewards = m_game.See<RewardUI>(UIMenu.RewardUI);
        Picture("reward");
        // The window is made transparent rather than closed, so it can come back when the reward
        // has gone.
        Assert.Equal(0, group.Alpha);
        m_game.Bench.Key(Key.Return);
        // The reward's variable is not set again; it equals null when the screen has been
        // destroyed.
        m_game.Until(() => rewards == null && group.Alpha == 1, "the end of the reward");
    }

    /// <summary>The fight would run unseen. Who has kept a seat asks afterwards, if there still is a fight.</summary>
    [Fact]
    public void Nobody_watches_from_behind_a_reward()
    {
        Befriend();
        m_odo.Occupation = ChatOccupation.InGame;
        // The player's client must have heard that Odo is in a fight, or there would be nothing to
        // watch.
        m_game.Until(() => ZepMain.Chat!.IsWatchable(m_odo.Name), "the fight");
        var gains = new EndOfGameGains();
        gains.AddZubels(250);
        new RewardDisplayHelper().Execute(gains);
        var rewards = m_game.See<RewardUI>(UIMenu.RewardUI);
        m_odo.Chat.InviteToWatchRequest(ZepMain.PlayerProfile!.NickNameWithTag);
        // The note is there but inactive, so the search has to include what is hidden.
        m_game.Until(static () => Notes.SceneObject.Below<NoteUI>(inactive: true) != null, "the seat");
        m_game.Bench.Frames(60 * 10);
        Picture("seat");
        Assert.False(GameBench.Has(Notes, "buttonAccept"));
        // Asks to watch past the hidden note. The player gets a pop-up instead and is still in the
        // main menu afterwards.
        ZepMain.Chat!.WatchRequested(m_odo.Name);
        m_game.Click(m_game.See<PopupInfoUI>(UIMenu.PopupInfoUI), "buttonOk");
        m_game.Bench.Frames(60);
        Assert.True(MainStateMachine.Instance!.CurrentState.Is(out MainMenuState? _));
        m_game.Bench.Key(Key.Return);
        m_game.Until(() => rewards == null && GameBench.Has(Notes, "buttonAccept"), "the seat after the reward");
        Picture("seat-after");
        // The fight's end takes the note away, though nobody has answered it.
        m_odo.Occupation = ChatOccupation.Idle;
        m_game.Until(static () => !GameBench.Has(Notes, "buttonAccept"), "the end of the fight");
    }

    /// <summary>On another screen it would lie over what is there. Whoever writes keeps his window, and new words open it again.</summary>
    [Fact]
    public void Talk_stays_behind_when_the_player_goes_elsewhere()
    {
        Befriend();
        Say("Are you there?");
        m_game.Until(static () => Ui.HasConversationOpen, "the message");
        m_game.Click(m_game.See<MainMenuUI>(UIMenu.MainMenuUI), "playButton");
        m_game.Bench.Frames(60 * 5);
        // After a change of screen the talk stays for at least five seconds and is gone after
        // nine.
        Assert.True(Ui.HasConversationOpen);
        m_game.Bench.Frames(60 * 4);
        Assert.False(Ui.HasConversationOpen);
        Say("Hello?");
        m_game.Until(static () => Ui.HasConversationOpen, "the next message");
        m_game.Bench.Frames(60 * 10);
        // Ten seconds without a change of screen do not close it, so it is the change that starts
        // the time.
        Assert.True(Ui.HasConversationOpen);
        m_game.Click(Ui, "messageInput");
        m_game.Bench.Type("One mom");
        MainStateMachine.Instance!.Goto<MainMenuState>();
        m_game.Bench.Frames(60 * 10);
        // The screen changes again, but the player is in the middle of a sentence, and after ten
        // seconds the window and the words are still there.
        Assert.EndsWith(":One mom", GameBench.Find<CorvaneInputFieldExtended>(Ui, "messageInput").Value);

        void Say(string text) => m_odo.Chat.TellUser(new(null, m_odo.Chat.Friends[1], text, Direction.Send), m_odo.Chat.Friends[1]);
    }

    /// <summary>Only who writes can scroll down to them.</summary>
    [Fact]
    public void New_words_are_seen_also_after_the_player_has_read_old_ones()
    {
        Befriend();
        // Counts the messages of both sides, since the waits compare it with the whole list.
        int said = 0;
        Say();
        m_game.Click(Ui, "messageInput");
        // One line, and then two at a time, make thirteen in six rounds. The player stands at the
        // end of the list, so none of them may be marked as unread.
        while (said < 13)
        {
            Say(lines: 2);
            Assert.False(IsOneUnread());
        }
        var lines = GameBench.Find<ScrollView>(Ui, "scrollRect");
        // Four ways that lead to the end and clear the mark. Escape has to be the last, because
        // the answers need the keys in the line.
        foreach (var goDown in new Action[] { () => lines.Vertical = 0, Answer, DragLinesAndAnswer, () => m_game.Bench.Key(Key.Escape) })
        {
            lines.Vertical = 1;
            m_game.Bench.Frames(5);
            Say();
            // The new line neither moves the player away from the old ones nor passes unnoticed:
            // the view stays at the top and the mark appears.
            Assert.Equal((1, true), (lines.Vertical, IsOneUnread()));
            goDown();
            m_game.Bench.Frames(5);
            Assert.False(IsOneUnread());
        }
        Say();
        // The player no longer writes, so he could not scroll; the newest line must therefore be
        // shown by itself.
        Assert.True(lines.Get<RowList>()!.Shown.ContainsKey(said - 1));
        Picture("new-words");

        static bool IsOneUnread() => GameBench.Has(UICreator.Instance.TopUI!, "chatNotifMessageUnread");

        // The writing ends there, and the key leads back to it.
        void DragLinesAndAnswer()
        {
            var from = CentreOf((RectTransform)lines.Transform);
            m_game.Bench.Press(from.X, from.Y);
            // Ten steps of four pixels upwards make a drag of forty over the lines.
            for (int i = 1; i <= 10; i++)
                m_game.Bench.Move(from.X, from.Y + 4 * i);
            m_game.Bench.Release();
            m_game.Bench.Key(Key.Return);
            Answer();
        }

        void Answer()
        {
            m_game.Bench.Type("I see.");
            m_game.Bench.Key(Key.Return);
            // The player's own answer is a message too, and without this the next Say would wait
            // for a wrong number.
            said++;
        }

        void Say(int lines = 1)
        {
            // Here the name stands for the number of messages and hides the scroll view of the
            // test. They are sent without a pause and awaited together.
            while (lines-- > 0)
                m_odo.Chat.TellUser(new(null, m_odo.Chat.Friends[1], $"This is line {++said}.", Direction.Send), m_odo.Chat.Friends[1]);
            m_game.Until(() => ZepMain.Chat!.Messages.Count == said, "the line");
            m_game.Bench.Frames(5);
        }
    }

    /// <summary>He needn't press anything first.</summary>
    [Fact]
    public void Who_turns_the_wheel_stays_with_the_old_words()
    {
        var talk = Talk();
        // Enough lines to make the list far longer than its window, so there is something to
        // scroll.
        for (int i = 0; i < 25; i++)
            Say($"This is line {i}.");
        var lines = GameBench.Find<ScrollView>(Ui, "scrollRect");
        Assert.False(talk.IsFocus);
        var at = CentreOf((RectTransform)lines.Transform);
        m_game.Bench.Move(at.X, at.Y);
        for (int i = 0; i < 3; i++)
            m_game.Bench.Scroll(1);
        m_game.Bench.Frames(60 * 15);
        float above = lines.Below;
        // What lies below the view is still between 100 and 1000 after fifteen seconds: the list
        // has not gone back to its end by itself, and the talk has not faded.
        Assert.InRange(above, 100, 1000);
        Assert.Equal(1, lines.Get<CanvasGroup>()!.Alpha);
        Say("Are you still there?");
        // A new line makes the part below longer or leaves it as it was. A smaller value would
        // mean that the reader had been pulled down.
        Assert.True(lines.Below >= above);
        Picture("old-words");

        void Say(string text)
        {
            int said = ZepMain.Chat!.Messages.Count;
            m_odo.Chat.TellUser(new(null, m_odo.Chat.Friends[1], text, Direction.Send), m_odo.Chat.Friends[1]);
            m_game.Until(() => ZepMain.Chat!.Messages.Count > said, "the line");
            m_game.Bench.Frames(5);
        }
    }

    /// <summary>A friend who is there needn't be called by his number.</summary>
    [Fact]
    public void A_friend_is_challenged_with_one_press()
    {
        Befriend();
        var menu = m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
        m_game.Click(menu, "challengeButton");
        m_game.Bench.Frames(20);
        Picture("challenge");
        // There is one friend, so there must be exactly one such button. Its label is the bare
        // name without the number.
        var friend = Scene.All<Button>().Single(static b => b.Name.StartsWith("friendButton", StringComparison.Ordinal));
        Assert.Equal("Odo", friend.SceneObject.Below<Text>()!.Value);
        m_game.Click(friend);
        m_game.See<PopupInfoUI>(UIMenu.PopupInfoUI); // the server has looked for him, but he only chats
    }

    [Fact]
    public void Another_player_in_the_same_run_finds_nothing_of_the_first()
    {
        Befriend();
        m_odo.Chat.TellUser(new(null, m_odo.Chat.Friends[1], "For Mirabel alone.", Direction.Send), m_odo.Chat.Friends[1]);
        m_game.Until(() => ZepMain.Chat!.Messages.Count == 1 && Ui.HasConversationOpen, "the message");
        PlayerPreferences.ForgetGuest();
        ZepMain.Connection!.ManualDisconnect();
        m_game.Until(() => !Ui.HasConversationOpen, "the end of the first");
        m_game.SignIn("Juniper");
        m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
        // Ready alone could still be the first player's chat, so the name is compared as well.
        m_game.Until(() => ZepMain.Chat!.IsReady && ZepMain.Chat.MyUser!.DisplayedName == "Juniper", "the second");
        PassNews();
        Assert.Empty(ZepMain.Chat!.Messages);
        // The list has one entry even for a player without friends, which is why a first friend
        // stands at index 1.
        Assert.Single(ZepMain.Chat.Friends);
        m_game.Click(UICreator.Instance.TopUI!.ChatButton);
        Assert.True(Ui.IsOpen);
        Picture("second");
    }

    /// <summary>Two thousand friends come at once, and ten thousand messages; then all is scrolled.</summary>
    [Fact]
    public void Crowds_and_floods_cost_no_frame()
    {
        Befriend();
        m_game.Click(UICreator.Instance.TopUI!.ChatButton);
        m_game.Bench.Frames(30);
        // Built completely before the clock starts, so that only the window's work is measured.
        // One in three is offline, which gives both groups many rows.
        var friends = Enumerable.Range(0, 2000).Select(static i => new ChatUser(100_000 + i, new() { Nickname = $"Friend{i}", Tag = $"{i}" })
        {
            Presence = i % 3 == 0 ? User.UserPresence.Offline : User.UserPresence.Online,
        }).ToList();
        var watch = System.Diagnostics.Stopwatch.StartNew();
        foreach (var friend in friends)
            Ui.AddFriend(friend);
        m_game.Bench.Frames();
        double friendsIn = watch.Elapsed.TotalMilliseconds;
        watch.Restart();
        // The messages go in turn to the first fifty friends, two hundred to each, and their
        // lengths differ by up to 89 letters so that the rows differ in size.
        for (int i = 0; i < 10_000; i++)
            Ui.AddMessage(friends[i % 50].NameUID, new(friends[i % 50], null, $"Message {i} of a friend who has {new string('m', i % 90)} uch to say.", Direction.Receive));
        m_game.Bench.Frames();
        double messagesIn = watch.Elapsed.TotalMilliseconds;
        Picture("crowd");
        // Closed first, so that the opening measured below is a real one with the crowd already in
        // place.
        Ui.SwitchOpen();
        m_game.Bench.Frames(10);
        GC.Collect(); // else what other tests left is swept meanwhile
        var opening = new Effort();
        Ui.SwitchOpen();
        m_game.Bench.Frames(7);
        double opened = opening.Elapsed.TotalMilliseconds;
        Assert.True(GameBench.Find<RectTransform>(Ui, "contactRect").AnchoredPosition.X < 0);
        var times = new List<double>();
        m_game.Click(Ui, "messageInput");
        foreach (string list in new[] { "contactsWindow", "canvasGroup" })
        {
            // The pointer is set over the list in question, because the wheel turns what lies
            // under it.
            var at = GameSingleton.Instance.CameraUI!.WorldToScreen(GameBench.Find<RectTransform>(Ui, list).ToWorld(default));
            m_game.Bench.Move(at.X, at.Y);
            for (int i = 0; i < 200; i++)
            {
                var frame = new Effort();
                // A friend changes his status with each turn of the wheel, so the cost of bringing
                // the contacts up to date falls into the measured time.
                Ui.ChangeFriendStatus(friends[i].NameUID, ChatStatus.Away);
                // The messages start at their end and are scrolled upwards, the contacts downwards
                // from their beginning.
                m_game.Bench.Scroll(list == "canvasGroup" ? 5 : -5);
                times.Add(frame.Elapsed.TotalMilliseconds);
            }
        }
        Picture("scrolled");
        // The messages have really moved away from the end but have not come to the top, so the
        // wheel had something to do throughout.
        Assert.True(GameBench.Find<ScrollView>(Ui, "scrollRect").Vertical is > 0 and < 0.9f);
        times.Sort();
        string measured = $"friends {friendsIn:F0} ms, messages {messagesIn:F0} ms, opening {opened:F0} ms, "
            + $"frames: median {times[times.Count / 2]:F1}, 95 % {times[times.Count * 95 / 100]:F1}, worst {times[^1]:F1} ms";
        Console.WriteLine(measured);
        // Of the 400 sorted times the one at index 380 must stay below 16 ms, the length of a
        // frame at sixty a second. Up to nineteen frames may take longer. The times for adding
        // friends and messages are reported but not judged.
        Assert.True(times[times.Count * 95 / 100] < 16 && opened < 100, measured); // now and then the memory is swept, and the machine is busy
    }

    /// <summary>
    /// Contact rows without a status icon are passed over. The first of the others is taken, so it
    /// is Odo as long as he is the only friend, and the contacts must be open.
    /// </summary>
    private static Component FriendRow()
    {
        var rows = new List<ContactItemUI>();
        Ui.SceneObject.AllBelow(rows);
        return rows.First(static r =>
        {
            var lines = new List<Image>();
            r.SceneObject.AllBelow(lines);
            return lines.Exists(static l => l.Name == "statusIcon");
        });
    }

    private static Component StatusRow(ChatStatus status)
    {
        var rows = new List<StatusItem>();
        Ui.SceneObject.AllBelow(rows);
        // The rows stand in the order of the status values, which begin at one here, so the value
        // less one is the index. The list of statuses must be open.
        return rows[(int)status - 1];
    }
}
