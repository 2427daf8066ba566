/*
 * Folds the chat server's presence and status into the one value that players see, and splits that
 * value again into its two halves.
 */
using User;

namespace Corvane.ZEP.Chats;

/// <summary>Presence and status in one, as players see them.</summary>
public enum ChatStatus
{
    Offline = 0,
    Available = 1,
    Away = 2,
    Busy = 3,
}

public static class ChatStatusExtension
{
    /// <summary>A status that this client doesn't know counts as available.</summary>
    public static ChatStatus FromUserPresenceAndStatus(UserPresence presence, UserStatus status)
    {
        if (presence == UserPresence.Offline)
            return ChatStatus.Offline;
        // The cast holds only while UserStatus counts in the same order from 0, so that 1 becomes
        // 2, which is Away.
        if (status is >= UserStatus.Available and <= UserStatus.Busy)
            return (ChatStatus)((int)status + 1);
        EngineLog.Warning($"The chat server names an unknown status: {status}");
        return ChatStatus.Available;
    }

    public static UserPresence GetUserPresence(this ChatStatus status) => status == ChatStatus.Offline ? UserPresence.Offline : UserPresence.Online;

    /// <summary>
    /// Offline comes back as Available; only GetUserPresence still tells the two apart.
    /// </summary>
    public static UserStatus GetUserStatus(this ChatStatus status) => status switch
    {
        ChatStatus.Offline or ChatStatus.Available => UserStatus.Available,
        ChatStatus.Away => UserStatus.Away,
        ChatStatus.Busy => UserStatus.Busy,
        _ => throw new ArgumentOutOfRangeException(nameof(status)),
    };
}
