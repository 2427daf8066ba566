/*
 * Keeps the latest messages in memory, in one list for each keeper, the account with the smaller
 * number of the two. Add numbers a message, appends it and sees to it that Save runs soon; List
 * picks a part of one channel that fits into a frame. Lists are loaded from the store at first
 * use, by Of. There are no locks, so calls have to come on the realm's loop, as ChatServer's do.
 */
using System.Globalization;
using Channel;
using Corvane.Logging;
using Corvane.ZEP.LocalServer.Links;
using Corvane.ZEP.LocalServer.Services;
using Microsoft.Data.Sqlite;

namespace Corvane.ZEP.LocalServer.Chatting;

/// <summary>What friends have said to each other lately. It is written down a moment later, all at once.</summary>
internal sealed class Conversations(Realm realm)
{
    /// <summary>
    /// MOST_KEPT counts all conversations of a keeper together, so a busy one can push out the
    /// messages of another.
    /// </summary>
    private const int MOST_KEPT = 500, MOST_LISTED = 100;

    // In bytes: what an answer has around its list, and the list around each message.
    private const int ANSWER_SIZE = 64, ENTRY_SIZE = 4;

    private static readonly TimeSpan s_delay = TimeSpan.FromSeconds(1), s_patience = TimeSpan.FromSeconds(30);

    // Kept with the account of the smaller number.
    private readonly Dictionary<long, ChannelMessageList> m_lists = [];
    /// <summary>
    /// As long as it holds a keeper, a Save is already due. Add relies on this and asks for one
    /// only when the set is empty.
    /// </summary>
    private readonly HashSet<long> m_unsaved = [];
    private long m_lastId;

    /// <summary>The two of a conversation; null for any other channel.</summary>
    public static (long First, long Second)? Parse(string channel)
        => channel.Split('_') is ["DM", var a, var b] && long.TryParse(a, CultureInfo.InvariantCulture, out long first)
            && long.TryParse(b, CultureInfo.InvariantCulture, out long second) && first < second ? (first, second) : null;

    public ChannelMessage Add(string channel, long keeper, User.User author, string content)
    {
        long now = realm.Clock.GetUtcNow().ToUnixTimeMilliseconds();
        // Numbers rise strictly, even if the clock stands still or goes back: after 1000, a clock
        // at 1000 or 990 gives 1001. They serve as id and as time, so List can compare them.
        m_lastId = Math.Max(m_lastId + 1, now);
        var message = new ChannelMessage
        {
            MessageId = m_lastId.ToString(CultureInfo.InvariantCulture), ChannelId = channel, CreatedTimestamp = m_lastId, Content = content, Author = author,
        };
        var list = Of(keeper);
        list.Values.Add(message);
        // Cuts only at 1001 messages, down to 500, so that not every new message moves the list.
        // ToList is needed because Skip would otherwise read the list after Clear.
        if (list.Values.Count > MOST_KEPT * 2)
        {
            var newest = list.Values.Skip(list.Values.Count - MOST_KEPT).ToList();
            list.Values.Clear();
            list.Values.Add(newest);
        }
        if (m_unsaved.Count == 0)
            realm.Loop.After(s_delay, Save);
        m_unsaved.Add(keeper);
        return message;
    }

    /// <summary>The oldest after the given one, or else the newest before it, or the newest of all; as many as a frame holds.</summary>
    public ChannelMessageList List(ListChannelMessagesCmd command, long keeper)
    {
        var all = Of(keeper).Values.Where(m => m.ChannelId == command.ChannelId);
        // A limit of 20 holds, while 0, negative numbers and 250 become 100.
        int limit = command.Limit is > 0 and <= MOST_LISTED ? command.Limit : MOST_LISTED, room = ServerLink.LARGEST_MESSAGE - ANSWER_SIZE;
        return new()
        {
            Values =
            {
                command.DirectionCase switch
                {
                    ListChannelMessagesCmd.DirectionOneofCase.After => all.Where(m => m.CreatedTimestamp > Number(command.After)).Take(limit).TakeWhile(HasRoom),
                    ListChannelMessagesCmd.DirectionOneofCase.Before => Newest(all.Where(m => m.CreatedTimestamp < Number(command.Before))),
                    _ => Newest(all),
                },
            },
        };

        // Counts from the newest back, so the oldest are dropped when limit or room runs out, then
        // restores the order of time: of 1 to 5 with a limit of 2 come 4 and 5.
        IEnumerable<ChannelMessage> Newest(IEnumerable<ChannelMessage> messages) => messages.Reverse().Take(limit).TakeWhile(HasRoom).Reverse();

        // Uses up room with each call, so the messages may be run through only once for an answer.
        // With 100 left, one of 60 leaves 36, and a following one of 40 ends the list.
        bool HasRoom(ChannelMessage message) => (room -= message.CalculateSize() + ENTRY_SIZE) >= 0;

        // An id that is no number becomes 0: "after" then starts with the oldest, and "before"
        // finds nothing.
        static long Number(string id) => long.TryParse(id, CultureInfo.InvariantCulture, out long number) ? number : 0;
    }

    public void Save()
    {
        try
        {
            foreach (long keeper in m_unsaved)
            {
                if (realm.Store.Find(keeper) is { } account)
                    realm.Store.Save(account, m_lists[keeper]);
            }
            // Reached only when all are written. After a failure all keepers stay in the set and
            // are saved again later. A keeper without an account is passed over and dropped here.
            m_unsaved.Clear();
        }
        catch (SqliteException e)
        {
            Log.Warning(nameof(Conversations), $"What was said waits, since it can't be written down: {e.Message}");
            realm.Loop.After(s_patience, Save);
        }
    }

    private ChannelMessageList Of(long keeper)
    {
        // Without an account the list starts empty and lives in memory only.
        if (!m_lists.TryGetValue(keeper, out var list))
            m_lists[keeper] = list = realm.Store.Find(keeper) is { } account ? realm.Store.Load<ChannelMessageList>(account) : new();
        return list;
    }
}
