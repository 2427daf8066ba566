using Channel;
using Corvane.ZEP.Games.Common;
using static Corvane.ZEP.Chats.ChatMessage;
using static Transport.Frame.Types.Response.Types;

namespace Corvane.ZEP.Chats;

public sealed partial class Chat
{
    public const string CHAT_CMD_PREFIX = "#cmd:", INVITE_TO_WATCH_CMD = "inviteToWatch";

    /// <summary>Of a text; with it a message is far below what the link carries.</summary>
    public const int LONGEST_TEXT = 2000;

    private const string DIRECT_MESSAGE_CHANNEL_ID = "DM";
    private const int MOST_TALKING = 10, MOST_CAUGHT_UP = 100, PAGE = 50, MOST_TRIES = 20;

    private readonly List<ChatMessage> m_messages = [];

    // The newest message up to which nothing is missing, for each friend; and those whose news are being asked for.
    private readonly Dictionary<long, string> m_knownUpTo = [];
    private readonly HashSet<long> m_catchingUp = [];

    // A server may count them within each conversation.
    private readonly HashSet<(string Channel, string Id)> m_messageIds = [];

    // When the player came; null before the first link. Older messages are another evening's.
    private long? m_since;

    /// <summary>All that was said since the player came, in its order.</summary>
    public IReadOnlyList<ChatMessage> Messages => m_messages;

    /// <summary>Sends the text to the friend and shows it, on its way; false when that can't be.</summary>
    public bool TellUser(ChatMessage message, ChatUser user)
    {
        if (!IsReady || message.Text.Length is 0 or > LONGEST_TEXT || !m_friendsById.ContainsKey(user.AccountId) || user == MyUser)
            return false;
        Send(message);
        AddMessage(user.NameUID, message);
        return true;
    }

    public bool IsMute(NicknameWithTag name) => GetFriend(name)?.Mute == true;

    public void MuteFriend(NicknameWithTag name, bool mute)
    {
        if (GetFriend(name) is { } friend)
            friend.Mute = mute;
    }

    /// <summary>With whom the player has talked last, if they are still there.</summary>
    public List<ChatUser> GetTalkingUser() => [.. m_messages.AsEnumerable().Reverse().Where(static m => m.Type is Direction.Send or Direction.Receive)
        .Select(static m => m.Friend!.AccountId).Distinct().Select(id => m_friendsById.GetValueOrDefault(id)).OfType<ChatUser>()
        .Where(static f => f.ChatStatus != ChatStatus.Offline).Take(MOST_TALKING)];

    private void ForgetMessages()
    {
        m_messages.Clear();
        m_messageIds.Clear();
        m_knownUpTo.Clear();
        m_catchingUp.Clear();
        m_since = null;
    }

    private void Send(ChatMessage message)
    {
        message.State = Fate.OnItsWay;
        message.Tries++;
        message.SentOver = m_frame;
        m_frame!.TellUser(message.Target!.AccountId, message.Text, response => Settle(message, response.Status == Status.Success));
    }

    private void Settle(ChatMessage message, bool hasArrived)
    {
        if (message.State != Fate.OnItsWay)
            return;
        message.State = hasArrived ? Fate.Sent : Fate.Refused;
        Tell(ui => ui.ChangeMessage(message));
    }

    private void AddMessage(NicknameWithTag name, ChatMessage message)
    {
        m_messages.Add(message);
        Tell(ui => ui.AddMessage(name, message));
    }

    private void OnUserMessage(ChannelMessageCreatedEvt e) => Take(e.Message, isNew: true);

    private void Take(ChannelMessage m, bool isNew)
    {
        if (FindPartner(m) is not { } friend)
            return;
        if (m.MessageId.Length > 0)
        {
            if (!m_messageIds.Add((m.ChannelId, m.MessageId)))
                return;
            if (!isNew || !m_catchingUp.Contains(friend.AccountId))
                m_knownUpTo[friend.AccountId] = m.MessageId;
        }
        if (m.Author?.UserId == MyUser!.AccountId)
            TakeOwn(m, friend, isNew);
        else if (!m.Content.StartsWith(CHAT_CMD_PREFIX, StringComparison.Ordinal))
            AddMessage(friend.NameUID, new(friend, null, m.Content, Direction.Receive) { Id = m.MessageId });
        else if (isNew && m.Content == CHAT_CMD_PREFIX + INVITE_TO_WATCH_CMD)
            Tell(ui => ui.AddInvitationToWatch(friend, () => OnWatchRequested?.Invoke(friend.NameUID)));
    }

    /// <summary>Who else is in the conversation; null for one that doesn't concern the player, or isn't with a friend.</summary>
    private ChatUser? FindPartner(ChannelMessage m)
    {
        if (m.ChannelId.Split('_') is not [DIRECT_MESSAGE_CHANNEL_ID, var first, var second]
            || !long.TryParse(first, CultureInfo.InvariantCulture, out long a) || !long.TryParse(second, CultureInfo.InvariantCulture, out long b))
        {
            EngineLog.Error($"Only direct messages ({DIRECT_MESSAGE_CHANNEL_ID}) of two users are handled.");
            return null;
        }
        if (a != MyUser!.AccountId && b != MyUser.AccountId)
        {
            EngineLog.Error("Receive a message that does not concern me");
            return null;
        }
        return m_friendsById.GetValueOrDefault(a == MyUser.AccountId ? b : a) is var friend && friend != MyUser ? friend : null;
    }

    /// <summary>The server's copy of what the player has written, which is shown already; unless it came from another place.</summary>
    private void TakeOwn(ChannelMessage m, ChatUser friend, bool isNew)
    {
        if (m.Content.StartsWith(CHAT_CMD_PREFIX, StringComparison.Ordinal))
            return;
        var open = m_messages.Where(own => own.Type == Direction.Send && own.Id == null && own.Target!.AccountId == friend.AccountId).ToList();
        var mine = open.Find(own => own.Text == m.Content) ?? (isNew ? open.FirstOrDefault() : null);
        if (mine == null)
            AddMessage(friend.NameUID, new(null, friend, m.Content, Direction.Send) { Id = m.MessageId });
        else
        {
            mine.Id = m.MessageId;
            Settle(mine, hasArrived: true);
        }
    }

    /// <summary>After a lost link: what friends have said meanwhile, and whether the player's own words have arrived.</summary>
    private void CatchUp()
    {
        if (m_since == null)
        {
            m_since = new DateTimeOffset(Clock.UtcNow).ToUnixTimeMilliseconds();
            return;
        }
        var partners = m_messages.Where(static m => m.Friend != null).Select(static m => m.Friend!.AccountId).ToHashSet();
        foreach (var friend in m_friends.Skip(1).OrderByDescending(f => partners.Contains(f.AccountId)).Take(MOST_CAUGHT_UP).ToList())
        {
            m_catchingUp.Add(friend.AccountId);
            Ask(friend);
        }
    }

    /// <param name="friend">With whom the player talks.</param>
    /// <param name="newer">What was found already, where nothing is known yet: then the newest come first.</param>
    private void Ask(ChatUser friend, List<ChannelMessage>? newer = null)
    {
        string? after = m_knownUpTo.GetValueOrDefault(friend.AccountId);
        var frame = m_frame!;
        // Most have said nothing meanwhile, and their last words tell so.
        int limit = after == null && newer == null ? 1 : PAGE;
        frame.ListMessages(friend.AccountId, after, newer?[0].MessageId, limit, response =>
        {
            if (frame != m_frame)
                return;
            var news = (response.Data as ChannelMessageList)?.Values.OrderBy(static m => m.CreatedTimestamp).ToList() ?? [];
            // Long texts fill an answer soon, so only one that brings nothing new is the last.
            if (after == null)
            {
                news.RemoveAll(m => newer?.Contains(m) == true); // "before" may include what it names, or not be heeded
                int found = news.RemoveAll(m => Milliseconds(m.CreatedTimestamp) < m_since) > 0 ? 0 : news.Count;
                news.AddRange(newer ?? []);
                if (found > 0)
                {
                    Ask(friend, news);
                    return;
                }
            }
            foreach (var message in news)
                Take(message, isNew: false);
            if (after != null && news.Count > 0 && m_knownUpTo[friend.AccountId] != after)
            {
                Ask(friend);
                return;
            }
            m_catchingUp.Remove(friend.AccountId);
            foreach (var open in m_messages.Where(m => m.State == Fate.OnItsWay && m.SentOver != frame && m.Target!.AccountId == friend.AccountId).ToList())
            {
                // Without the server's word nobody knows, and saying it twice is worse than saying so.
                if (response.Status == Status.Success && open.Tries < MOST_TRIES)
                    Send(open);
                else
                    Settle(open, hasArrived: false);
            }
        });
    }

    /// <summary>Servers count time in units of their own, from seconds to less than a microsecond.</summary>
    private static long Milliseconds(long time)
    {
        const long LEAST = 100_000_000_000; // in 1973
        while (time is > 0 and < LEAST)
            time *= 1000;
        while (time >= LEAST * 1000)
            time /= 1000;
        return time;
    }
}
