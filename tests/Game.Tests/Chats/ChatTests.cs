/*
 * Checks the chat between players by joining named peers to a ChatBench and comparing what each of
 * them ends up showing. Requests take effect over later frames, so a test makes a call on a peer's
 * Chat and then lets Until wait for a condition on both sides before it asserts or takes the next
 * step. MakeFriends and Befriend bring two peers to the state from which most scenarios start. The
 * bench is held in a field, and tests needing another kind of bench replace it before anybody
 * joins.
 */
using Corvane.ZEP.Chats;
using Corvane.ZEP.Profiles;
using static Corvane.ZEP.Chats.ChatMessage;

namespace Game.Tests.Chats;

public sealed class ChatTests : IDisposable
{
    /// <summary>
    /// Not readonly, because some tests swap it. Whoever does so disposes the old bench first, as
    /// Dispose only reaches the one held at the end.
    /// </summary>
    private ChatBench m_bench = new();

    public void Dispose() => m_bench.Dispose();

    private (ChatPeer, ChatPeer) MakeFriends()
    {
        var (odo, tamsin) = (m_bench.Join("Odo"), m_bench.Join("Tamsin"));
        Befriend(odo, tamsin);
        return (odo, tamsin);
    }

    /// <summary>
    /// The wait expects exactly one open invitation on either side, so call this only while neither
    /// peer has others pending.
    /// </summary>
    private void Befriend(ChatPeer from, ChatPeer to)
    {
        InviteResult? result = null;
        from.Chat.SendInviteTo(to.Name.Serialize(), r => result = r);
        m_bench.Until(() => result == InviteResult.Sent && to.Invitations.Count == 1 && from.Sent.Count == 1);
        to.Chat.AcceptInvitation(to.Invitations[0]);
        m_bench.Until(() => from.Friends.ContainsKey(to.Name) && to.Friends.ContainsKey(from.Name));
    }

    [Fact]
    public void Two_players_become_friends_talk_see_what_the_other_does_and_part()
    {
        var (odo, tamsin) = MakeFriends();
        Assert.Empty(odo.Sent);
        Assert.Empty(tamsin.Invitations);
        // Befriend waits only for the names to be listed, so the status text needs a wait of its
        // own.
        m_bench.Until(() => odo.Friends[tamsin.Name] == "Available idle");

        Assert.True(odo.Say(tamsin, "Your snail is standing on my <b>foot</b>."));
        // No frame is run between Say and this line, so the message must still be under way.
        Assert.Equal(Fate.OnItsWay, odo.Messages[0].State);
        m_bench.Until(() => tamsin.Messages.Count == 1 && odo.Messages[0].State == Fate.Sent);
        Assert.True(tamsin.Say(odo, "He likes it there."));
        // Tamsin's reply is at index 1, since index 0 holds the line she received from Odo.
        m_bench.Until(() => odo.Messages.Count == 2 && tamsin.Messages[1].State == Fate.Sent);
        Assert.Equal(odo.Said, tamsin.Said);

        tamsin.Occupation = ChatOccupation.InShop;
        m_bench.Until(() => odo.Friends[tamsin.Name] == "Available shop");
        tamsin.Chat.RequestChangeStatus(ChatStatus.Busy);
        m_bench.Until(() => odo.Friends[tamsin.Name] == "Busy shop");
        // Going offline and returning is tried with two statuses, so that coming back as Away is
        // covered as well as coming back as Available.
        foreach (var status in new[] { ChatStatus.Away, ChatStatus.Available })
        {
            tamsin.Chat.RequestChangeStatus(ChatStatus.Offline);
            m_bench.Until(() => odo.Chat.GetUserStatus(tamsin.Name) == ChatStatus.Offline);
            Assert.Empty(tamsin.Friends);
            tamsin.Chat.RequestChangeStatus(status);
            m_bench.Until(() => odo.Chat.GetUserStatus(tamsin.Name) == status && tamsin.Status == status);
        }

        odo.Chat.RemoveFriend(odo.Chat.GetFriend(tamsin.Name)!);
        m_bench.Until(() => odo.Friends.Count == 0 && tamsin.Friends.Count == 0);
        Assert.False(odo.Say(tamsin, "Are you there?"));
    }

    /// <summary>His leaving may be known from his doings before the server of the fight tells it, or never be told.</summary>
    [Fact]
    public void Nobody_is_marked_as_watching_who_does_something_else()
    {
        var (odo, tamsin) = MakeFriends();
        tamsin.Occupation = ChatOccupation.InGame;
        odo.Occupation = ChatOccupation.InSpectator;
        m_bench.Until(() => tamsin.Friends[odo.Name] == "Available spectator" && odo.Friends[tamsin.Name] == "Available game");
        tamsin.Chat.MarkFriendAsWatching(odo.Name, true);
        Assert.Equal(1, tamsin.Watching);
        odo.Occupation = ChatOccupation.InShop;
        m_bench.Until(() => tamsin.Friends[odo.Name] == "Available shop");
        Assert.Equal((0, false), (tamsin.Watching, tamsin.Chat.IsWatching(odo.Name)));
        // Her own change of occupation comes after the count has dropped to 0 and must leave it
        // there.
        tamsin.Occupation = ChatOccupation.Idle;
        m_bench.Until(() => odo.Friends[tamsin.Name] == "Available idle");
        Assert.Equal(0, tamsin.Watching);
    }

    [Fact]
    public void Invitations_are_refused_withdrawn_and_only_sent_to_somebody()
    {
        var (odo, tamsin) = (m_bench.Join("Odo"), m_bench.Join("Tamsin"));
        // An empty text, a name without a number, an unknown name, a known name with a wrong
        // number and the sender's own name must all get the same answer.
        foreach (string nobody in new[] { "", "Perce", "Perce#0099", "Tamsin#9999", odo.Name.Serialize() })
        {
            // Declared inside the loop so that each pass starts from null; an answer left from the
            // previous name would end the wait at once.
            InviteResult? result = null;
            odo.Chat.SendInviteTo(nobody, r => result = r);
            m_bench.Until(() => result != null);
            Assert.Equal(InviteResult.Unknown, result);
        }
        // The upper-case form must still find Tamsin. Without a callback, the outcome is read from
        // the two invitation lists.
        odo.Chat.SendInviteTo(tamsin.Name.Serialize().ToUpperInvariant(), null);
        m_bench.Until(() => tamsin.Invitations.Count == 1 && odo.Sent.Count == 1);
        tamsin.Chat.RejectInvitation(tamsin.Invitations[0]);
        m_bench.Until(() => tamsin.Invitations.Count == 0 && odo.Sent.Count == 0);

        // Also shows that a rejection does not prevent a second invitation.
        odo.Chat.SendInviteTo(tamsin.Name.Serialize(), null);
        m_bench.Until(() => tamsin.Invitations.Count == 1 && odo.Sent.Count == 1);
        odo.Chat.CancelInvitation(odo.Sent[0]);
        m_bench.Until(() => tamsin.Invitations.Count == 0 && odo.Sent.Count == 0);
        Assert.Empty(odo.Friends);
        Assert.Empty(tamsin.Friends);
    }

    [Fact]
    public void After_a_hundred_lost_links_both_sides_show_the_same()
    {
        var (odo, tamsin) = MakeFriends();
        m_bench.Clock.RunsAhead = true; // so that links are lost at any moment
        // The fixed seed repeats the same draws in each run, but thread timing still varies, and
        // with it the number of lines accepted.
        var chance = new Random(7);
        int said = 0;
        // On a busy machine fewer words fall between two losses.
        for (int drop = 0; drop < 100 || (said <= 50 && drop < 500); drop++)
        {
            for (int i = chance.Next(4); i > 0; i--)
            {
                var (from, to) = chance.Next(2) == 0 ? (odo, tamsin) : (tamsin, odo);
                // Say can refuse while links are being lost. Only accepted lines are counted, so a
                // refused number is used again by the next attempt and leaves no gap.
                if (from.Say(to, $"line {said}"))
                    said++;
                m_bench.Frames(chance.Next(3));
                Thread.Sleep(chance.Next(3));
            }
            m_bench.Server.Chat.DropAll(chance.Next(3) switch { 0 => odo.Id, 1 => tamsin.Id, _ => null });
            m_bench.Frames(chance.Next(30));
            Thread.Sleep(chance.Next(5));
            // Both links are let recover only at drops 0, 5, 10 and so on, so the losses in
            // between can strike during a reconnect.
            if (drop % 5 == 0)
                m_bench.Until(() => odo.Chat.IsReady && tamsin.Chat.IsReady);
        }
        // Equal sequences alone would also hold if both sides had lost the same line, hence the
        // comparison with the accepted count.
        m_bench.Until(() => odo.Chat.IsReady && tamsin.Chat.IsReady && odo.Said.SequenceEqual(tamsin.Said) && odo.Said.Length >= said
                && odo.Friends.Count == 1 && tamsin.Friends.Count == 1,
            () => $"{said} said; {odo.Said.Length} and {tamsin.Said.Length} shown, without the other: "
                + string.Join(", ", odo.Said.Except(tamsin.Said).Concat(tamsin.Said.Except(odo.Said))));
        // Guards against a run in which too little was said to prove anything.
        Assert.True(said > 50, $"{said}");
        Assert.DoesNotContain(odo.Messages.Concat(tamsin.Messages), static m => m.State != Fate.Sent);
    }

    /// <summary>Together they are more than a frame can hold.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Long_texts_are_caught_up_with_in_pieces(bool haveTalked)
    {
        const int TEXTS = 70;
        var (odo, tamsin) = MakeFriends();
        if (haveTalked)
        {
            Assert.True(tamsin.Say(odo, "Listen."));
            m_bench.Until(() => odo.Messages.Count == 1);
        }
        // Either 0 or 1, depending on haveTalked; the catching up is tried both with and without
        // an earlier message.
        int before = odo.Messages.Count;
        odo.Chat.Disconnect();
        m_bench.Until(() => !odo.Chat.IsReady);
        // Two digits, a space and LONGEST_TEXT - 3 letters make exactly the longest text. The
        // letter takes two bytes in UTF-8, and the digits, as in "07", identify the text later.
        for (int i = 0; i < TEXTS; i++)
            Assert.True(tamsin.Say(odo, $"{i:00} {new string('ж', Chat.LONGEST_TEXT - 3)}"));
        m_bench.Until(() => tamsin.Messages.All(static m => m.State == Fate.Sent));
        odo.Chat.Connect();
        m_bench.Until(() => odo.Messages.Count == before + TEXTS, () => $"{odo.Messages.Count} of {before + TEXTS}");
        // Comparing the leading numbers in order reveals a lost, doubled or misplaced text.
        Assert.Equal(Enumerable.Range(0, TEXTS).Select(static i => $"{i:00}"), odo.Messages.Skip(before).Select(static m => m.Text[..2]));
        m_bench.Frames(600);
        Assert.True(odo.Chat.IsReady);
    }

    [Fact]
    public void The_server_remembers_friends_invitations_and_status()
    {
        var folder = Directory.CreateTempSubdirectory("chat-");
        try
        {
            // Moves to a bench on the folder before anybody joins, so that the friendship is
            // already made there.
            Restart();
            var (odo, tamsin) = MakeFriends();
            odo.Chat.SendInviteTo(m_bench.Join("Quill").Name.Serialize(), null);
            tamsin.Chat.RequestChangeStatus(ChatStatus.Away);
            m_bench.Until(() => odo.Sent.Count == 1 && odo.Friends.Values.Single() == "Away idle");
            Restart();
            // She asks for no status after the restart, so the Away that Odo sees must have been
            // remembered.
            m_bench.Join("Tamsin");
            odo = m_bench.Join("Odo");
            // SingleOrDefault gives null while the list is still empty, where Single would throw
            // during the wait.
            m_bench.Until(() => odo.Friends.Values.SingleOrDefault() == "Away idle");
            Assert.Equal("Quill", Assert.Single(odo.Sent).DisplayedName);
        }
        finally
        {
            // The bench is closed before its folder is deleted, and a fresh one takes its place
            // for the class's own Dispose.
            m_bench.Dispose();
            m_bench = new();
            folder.Delete(recursive: true);
        }

        void Restart()
        {
            m_bench.Dispose();
            m_bench = new(folder: folder.FullName);
        }
    }

    [Fact]
    public void Neighbours_become_friends_and_answer()
    {
        m_bench.Dispose();
        m_bench = new(neighbours: true);
        var odo = m_bench.Join("Odo");
        // The test never joins Lampwick or accepts for him; the bench's neighbours have to do
        // that.
        odo.Chat.SendInviteTo("Lampwick#1002", null);
        m_bench.Until(() => odo.Friends.Count == 1);
        var friend = odo.Chat.Friends[1];
        odo.Chat.TellUser(new(null, friend, "Hello?", Direction.Send), friend);
        // Odo's own line has the direction Send, so only an answer can end this wait.
        m_bench.Until(() => odo.Messages.Exists(static m => m.Type == Direction.Receive));
    }
}
