using System.Globalization;
using Channel;
using Corvane.ZEP.LocalServer.Services;

namespace Corvane.ZEP.LocalServer.Chatting;

/// <summary>What friends have said to each other lately. It is written down a moment later, all at once.</summary>
internal sealed class Conversations(Realm realm)
{
    private const int MOST_KEPT = 500, MOST_LISTED = 100;
    private static readonly TimeSpan s_delay = TimeSpan.FromSeconds(1);

    // Kept with the account of the smaller number.
    private readonly Dictionary<long, ChannelMessageList> m_lists = [];
    private readonly HashSet<long> m_unsaved = [];
    private long m_lastId;

    /// <summary>The two of a conversation; null for any other channel.</summary>
    public static (long First, long Second)? Parse(string channel)
        => channel.Split('_') is ["DM", var a, var b] && long.TryParse(a, CultureInfo.InvariantCulture, out long first)
            && long.TryParse(b, CultureInfo.InvariantCulture, out long second) && first < second ? (first, second) : null;

    public ChannelMessage Add(string channel, long keeper, User.User author, string content)
    {
        long now = realm.Clock.GetUtcNow().ToUnixTimeMilliseconds();
        m_lastId = Math.Max(m_lastId + 1, now);
        var message = new ChannelMessage
        {
            MessageId = m_lastId.ToString(CultureInfo.InvariantCulture), ChannelId = channel, CreatedTimestamp = m_lastId, Content = content, Author = author,
        };
        var list = Of(keeper);
        list.Values.Add(message);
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

    /// <summary>The oldest after the given one; without it, the newest.</summary>
    public ChannelMessageList List(ListChannelMessagesCmd command, long keeper)
    {
        var all = Of(keeper).Values.Where(m => m.ChannelId == command.ChannelId);
        int limit = command.Limit is > 0 and <= MOST_LISTED ? command.Limit : MOST_LISTED;
        return new()
        {
            Values =
            {
                command.DirectionCase switch
                {
                    ListChannelMessagesCmd.DirectionOneofCase.After => all.Where(m => m.CreatedTimestamp > Number(command.After)).Take(limit),
                    ListChannelMessagesCmd.DirectionOneofCase.Before => all.Where(m => m.CreatedTimestamp < Number(command.Before)).TakeLast(limit),
                    _ => all.TakeLast(limit),
                },
            },
        };

        static long Number(string id) => long.TryParse(id, CultureInfo.InvariantCulture, out long number) ? number : 0;
    }

    public void Save()
    {
        foreach (long keeper in m_unsaved)
        {
            if (realm.Store.Find(keeper) is { } account)
                realm.Store.Save(account, m_lists[keeper]);
        }
        m_unsaved.Clear();
    }

    private ChannelMessageList Of(long keeper)
    {
        if (!m_lists.TryGetValue(keeper, out var list))
            m_lists[keeper] = list = realm.Store.Find(keeper) is { } account ? realm.Store.Load<ChannelMessageList>(account) : new();
        return list;
    }
}
