using Corvane.ZEP;
using Corvane.ZEP.Chats;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Screens;
using Engine;
using static Corvane.ZEP.Chats.ChatMessage;

namespace Game.Tests.Chats;

/// <summary>The chat as a player uses it. With ZEP_PICTURES it leaves a picture of each step in that folder.</summary>
public sealed class ChatScreenTests : IDisposable
{
    private static readonly string? s_pictures = Environment.GetEnvironmentVariable("ZEP_PICTURES");

    private readonly GameBench m_game = new(cards: true);
    private readonly ChatPeer m_odo;
    private int m_picture;

    public ChatScreenTests()
    {
        m_game.SignIn();
        m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
        m_game.Until(() => ZepMain.Chat!.IsReady, "the chat");
        var account = m_game.Server.Accounts.CreateGuest("en", "Odo").Account;
        m_odo = new(m_game.Server, account.Id, new() { Nickname = "Odo", Tag = account.Tag });
        m_game.Bench.Frames();
        m_odo.Chat.Connect();
        m_game.Until(() => m_odo.Chat.IsReady, "the other player");
        int quiet = 0;
        m_game.Until(() => (quiet = GameBench.PassNews() ? 0 : quiet + 1) > 60, "the end of the first news");
    }

    private static ChatUI Ui => UICreator.Instance.GetUI<ChatUI>(UIMenu.ChatUI)!;

    public void Dispose() => m_game.Dispose();

    private void Picture(string name)
    {
        m_game.Bench.Frames(40);
        if (s_pictures != null)
            Bench.Screenshot(Path.Combine(s_pictures, $"{++m_picture:D2}-{name}.png"));
    }

    /// <summary>Odo asks, and the player accepts in the note.</summary>
    private void Befriend()
    {
        m_odo.Chat.SendInviteTo(ZepMain.PlayerProfile!.NickNameWithTag.Serialize(), null);
        var notes = UICreator.Instance.GetUI<NotificationUI>(UIMenu.NotificationUI)!;
        m_game.Until(() => GameBench.Has(notes, "buttonAccept"), "the note");
        Picture("note");
        m_game.Click(notes, "buttonAccept");
        m_game.Until(() => ZepMain.Chat!.HasFriend(m_odo.Name) && ZepMain.Chat.GetUserStatus(m_odo.Name) == ChatStatus.Available, "the friend");
        m_game.Until(() => !GameBench.Has(notes, "buttonAccept"), "the note's end");
    }

    [Fact]
    public void Keys_alone_open_the_chat_choose_a_friend_write_send_and_close()
    {
        Befriend();
        var top = UICreator.Instance.TopUI!;
        m_game.Bench.Key(Key.Return);
        Assert.True(Ui.IsOpen);
        Picture("contacts");
        m_game.Bench.Key(Key.DownArrow);
        m_game.Bench.Key(Key.Return);
        Assert.True(Ui.HasConversationOpen);
        m_game.Bench.Type("Your snail: it <b>sings</b>.");
        Picture("writing");
        m_game.Bench.Key(Key.Return);
        m_game.Until(() => m_odo.Messages.Count == 1, "the message");
        Assert.Equal("Your snail: it sings.", m_odo.Messages[0].Text);
        Assert.True(m_odo.Chat.TellUser(new(null, m_odo.Chat.Friends[1], "It <color=#FF0000>always</color> does.\nAt <b>night", Direction.Send), m_odo.Chat.Friends[1]));
        m_game.Until(() => ZepMain.Chat!.Messages.Count == 2, "the answer");
        m_game.Bench.Type("Odd");
        Picture("answered");
        for (int i = 0; i < 3; i++)
            m_game.Bench.Key(Key.Escape);
        Assert.False(Ui.IsOpen);
        Assert.False(Ui.HasConversationOpen);
        Assert.False(top.GameMenu.IsOpen);
        Picture("closed");
    }
}
