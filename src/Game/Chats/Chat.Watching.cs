using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Profiles;
using User;

namespace Corvane.ZEP.Chats;

/// <summary>Who may watch whose fight. The watching itself goes over the game's own connection.</summary>
public sealed partial class Chat
{
    private readonly HashSet<NicknameWithTag> m_watchers = [], m_allowedWatcher = [], m_notAllowedWatcher = [];

    /// <summary>The player wants to watch a friend's fight.</summary>
    public event Action<NicknameWithTag>? OnWatchRequested;

    /// <summary>The player sends a friend away from his fight.</summary>
    public event Action<NicknameWithTag>? OnKickWatcher;

    /// <summary>Somebody lets players watch.</summary>
    public bool CanWatch => OnWatchRequested != null;

    /// <summary>Whether the player is watching this friend already.</summary>
    public Func<NicknameWithTag, bool> IsBeingWatched { get; set; } = static _ => false;

    public bool IsWatching(NicknameWithTag name) => m_watchers.Contains(name);

    public bool IsWatchable(NicknameWithTag name) => GetFriend(name) is { Presence: not UserPresence.Offline } friend
        && friend.ChatOccupation == ChatOccupation.InGame && MyUser?.ChatOccupation is { } mine
        && mine != ChatOccupation.InTutorial && mine != ChatOccupation.InGame && mine != ChatOccupation.InMatchMaking && !IsBeingWatched(name);

    public bool IsInvitableToSpectate(NicknameWithTag name)
    {
        if (GetFriend(name) is not { ChatStatus: ChatStatus.Available } friend || MyUser?.ChatOccupation != ChatOccupation.InGame || IsWatching(name))
            return false;
        var his = friend.ChatOccupation;
        return his != ChatOccupation.InGame && his != ChatOccupation.InMatchMaking && his != ChatOccupation.InTournament && his != ChatOccupation.InTutorial;
    }

    public void MarkFriendAsWatching(NicknameWithTag name, bool isWatching)
    {
        if (isWatching)
            m_watchers.Add(name);
        else
            m_watchers.Remove(name);
        Tell(ui => ui.MarkFriendAsWatching(name, isWatching));
    }

    /// <summary>The server has sent all watchers away.</summary>
    public void ClearFriendWatching()
    {
        foreach (var name in m_watchers.ToList())
            MarkFriendAsWatching(name, false);
    }

    public void SetAllowedWatcher(NicknameWithTag name, bool allowed)
    {
        (allowed ? m_notAllowedWatcher : m_allowedWatcher).Remove(name);
        (allowed ? m_allowedWatcher : m_notAllowedWatcher).Add(name);
    }

    public bool IsFriendAllowAsWatcher(NicknameWithTag name) => HasFriend(name) && !m_notAllowedWatcher.Contains(name);

    /// <summary>For a player who only lets those watch whom he has invited.</summary>
    public bool IsFriendAllowAsWatcherEvenIfDisable(NicknameWithTag name) => HasFriend(name) && m_allowedWatcher.Contains(name);

    public void WatchRequested(NicknameWithTag name)
    {
        if (IsWatchable(name))
            OnWatchRequested?.Invoke(name);
    }

    public void KickWatcherRequested(NicknameWithTag name)
    {
        if (!IsWatching(name))
            return;
        SetAllowedWatcher(name, false);
        OnKickWatcher?.Invoke(name);
        MarkFriendAsWatching(name, false);
    }

    public void InviteToWatchRequest(NicknameWithTag name)
    {
        if (!IsInvitableToSpectate(name))
            return;
        SetAllowedWatcher(name, true);
        m_frame?.TellUser(GetFriend(name)!.AccountId, CHAT_CMD_PREFIX + INVITE_TO_WATCH_CMD);
    }

    /// <summary>Permissions are for one fight.</summary>
    private void ForgetWatchers()
    {
        m_allowedWatcher.Clear();
        m_notAllowedWatcher.Clear();
        ClearFriendWatching();
    }
}
