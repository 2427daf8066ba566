using Corvane.ZEP.Accounts;
using Corvane.ZEP.Chats;
using Corvane.ZEP.Menus;
using Game.Tests.Fights;
using static Corvane.ZEP.Chats.ChatMessage;
using MessageType = Corvane.ZEP.ZepPublicProtocol.ServiceMessage.Types.MessageType;

namespace Game.Tests.Chats;

/// <summary>Where the chat is. In a fight friends are as near as in the menus, but in nobody's way. With ZEP_PICTURES it leaves a picture of each step.</summary>
public sealed class ChatPlaceTests : IDisposable
{
    private readonly GameBench m_game = FightPointer.Open(new() { ThinkingTime = TimeSpan.FromMilliseconds(20), TurnTime = TimeSpan.FromMinutes(5) });
    private int m_picture;

    private static ChatUI Ui => UICreator.Instance.GetUI<ChatUI>(UIMenu.ChatUI)!;

    public void Dispose() => m_game.Dispose();

    private void Picture(string name)
    {
        m_game.Bench.Frames(40);
        if (FightPointer.Pictures != null)
            Bench.Screenshot(Path.Combine(FightPointer.Pictures, $"fight-{++m_picture:D2}-{name}.png"));
    }

    [Fact]
    public void Who_asks_for_friendship_waits_outside_the_collection()
    {
        m_game.SignInForFriends();
        var account = m_game.Server.Accounts.CreateGuest("en", "Odo").Account;
        var odo = new ChatPeer(m_game.Server, account.Id, new() { Nickname = "Odo", Tag = account.Tag });
        m_game.Bench.Frames();
        odo.Chat.Connect();
        m_game.Until(() => odo.Chat.IsReady, "the other player");
        odo.Chat.SendInviteTo(ZepMain.PlayerProfile!.NickNameWithTag.Serialize(), null);
        var notes = UICreator.Instance.GetUI<NotificationUI>(UIMenu.NotificationUI)!;
        m_game.Until(() => GameBench.Has(notes, "buttonAccept"), "the invitation");
        m_game.Click(m_game.See<Corvane.ZEP.Menus.MainMenuUI>(UIMenu.MainMenuUI), "collectionButton");
        m_game.See<AnimatedMenu>(UIMenu.CollectionMenuUI);
        Picture("collection");
        Assert.False(GameBench.Has(notes, "buttonAccept"));
        m_game.Bench.Key(Key.Escape);
        m_game.Until(() => GameBench.Has(notes, "buttonAccept"), "the invitation again");
    }

    [Fact]
    public void Friends_ask_and_talk_during_a_fight()
    {
        m_game.SignIn();
        m_game.Until(() => ZepMain.Chat is var chat && chat != null && chat.IsReady, "the chat");
        var account = m_game.Server.Accounts.CreateGuest("en", "Odo").Account;
        var odo = new ChatPeer(m_game.Server, account.Id, new() { Nickname = "Odo", Tag = account.Tag });
        m_game.Bench.Frames();
        odo.Chat.Connect();
        m_game.Until(() => odo.Chat.IsReady, "the other player");
        var walk = new FightWalk(m_game);
        walk.LeaveMainMenu();
        var usualPlace = PlaceOf(UICreator.Instance.TopUI!.ChatButton);
        var notes = UICreator.Instance.GetUI<NotificationUI>(UIMenu.NotificationUI)!;
        notes.AddServerMessage("Your last fight broke off.", MessageType.Info, null);
        walk.Play(Moment.Versus);

        // What a stranger wants can wait until the fight is over.
        odo.Chat.SendInviteTo(ZepMain.PlayerProfile!.NickNameWithTag.Serialize(), null);
        var waiting = new List<NoteUI>();
        m_game.Until(() =>
        {
            waiting.Clear();
            notes.SceneObject.AllBelow(waiting, inactive: true);
            return waiting.Exists(static n => n.Kind == NoteKind.Invitation);
        }, "the invitation");
        Assert.True(FightWalk.Versus!.IsOpen);
        Picture("both");
        m_game.Until(static () => FightWalk.Versus is var versus && (versus == null || !versus.IsOpen), "the hand");
        m_game.Bench.Frames(300);
        Assert.False(GameBench.Has(notes, "buttonAccept"));
        Picture("hand");
        ZepMain.Chat!.AcceptInvitation((ChatUser)waiting.Single(static n => n.Kind == NoteKind.Invitation).FromUser!);
        m_game.Until(() => ZepMain.Chat!.GetUserStatus(odo.Name) == ChatStatus.Available, "the friend");
        m_game.Until(() => odo.Friends.Values.SingleOrDefault() == "Available game", "what the player does");
        walk.ChooseHand();
        m_game.Until(() => FightPointer.IsMyTurn, "the turn");

        odo.Chat.TellUser(new(null, odo.Chat.Friends[1], "How is it going?", Direction.Send), odo.Chat.Friends[1]);
        m_game.Until(() => Ui.HasConversationOpen, "the message");
        Picture("message");
        Assert.Equal($"@{odo.Name.Serialize()}:", GameBench.Find<CorvaneInputFieldExtended>(Ui, "messageInput").Value);
        m_game.Click(UICreator.Instance.TopUI!.ChatButton);
        Assert.True(Ui.IsOpen);
        Picture("contacts");
        m_game.Bench.Key(Key.Escape);
        m_game.Bench.Key(Key.Escape);
        Assert.False(Ui.IsOpen || Ui.HasConversationOpen);

        var end = walk.GiveUp();
        odo.Chat.TellUser(new(null, odo.Chat.Friends[1], "Well played.", Direction.Send), odo.Chat.Friends[1]);
        m_game.Until(() => Ui.HasConversationOpen, "the last message");
        notes.AddServerMessage("It's getting late.", MessageType.Info, null);
        Picture("end");
        Assert.Equal(0, GameBench.Find<CanvasGroup>(Ui, "conversationWindow").Alpha);
        Assert.False(GameBench.Has(notes, "panel"));
        m_game.Bench.Key(Key.Return);
        m_game.Until(() => end == null || !end.IsOpen, "what comes next");
        walk.GoOn();
        m_game.Until(() => GameBench.Has(notes, "panel"), "the note");
        Assert.Equal("It's getting late.", GameBench.Find<Text>(notes, "text").Value);
        Assert.Equal(usualPlace, PlaceOf(UICreator.Instance.TopUI!.ChatButton));
        Picture("after");
    }

    [Fact]
    public void A_server_without_chat_has_no_button_for_it()
    {
        m_game.See<SelectLoginUI>(UIMenu.SelectLoginUI);
        GameSingleton.CurrentServerInfo!.Urls!.Chat = null;
        m_game.SignIn();
        m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
        Assert.False(UICreator.Instance.TopUI!.ChatButton.SceneObject.Active);
        m_game.Bench.Key(Key.Return);
        Assert.False(Ui.IsOpen);
    }

    private static System.Numerics.Vector2 PlaceOf(Component c) => ((RectTransform)c.Transform).AnchoredPosition;
}
