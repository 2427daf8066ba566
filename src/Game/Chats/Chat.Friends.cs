/*
 * Keeps the player's friends, open invitations and latest opponents, and tells the chat's views of
 * each change through Tell. Requests go to the server over m_frame, but the lists of friends and
 * invitations follow its events: OnInviteCreated, OnInviteDeleted and OnFriendRemoved. An accepted
 * invitation leaves its list and becomes a friend through AddFriend. The friends stand in one list
 * and two indexes, by account and by name, which have to change together.
 */
using Corvane.ZEP.Games.Common;
using FriendInvite;
using User;
using static FriendInvite.DeleteFriendInviteCmd.Types;
using static Transport.Frame.Types.Response.Types;

namespace Corvane.ZEP.Chats;

/// <summary>What became of a wish to make somebody a friend.</summary>
public enum InviteResult
{
    /// <summary>
    /// Also the answer for somebody who is a friend already or has been asked before.
    /// </summary>
    Sent = 0,

    /// <summary>The text is no name, or nobody's.</summary>
    Unknown = 1,

    /// <summary>The server can't be reached, or says nothing.</summary>
    NoAnswer = 2,
}

public sealed partial class Chat
{
    public const int MOST_OPPONENTS = 5;
    private const float PRETENDED_SECONDS = 7;

    // The first is the player himself.
    private readonly List<ChatUser> m_friends = [];
    private readonly Dictionary<long, ChatUser> m_friendsById = [];
    /// <summary>
    /// Keyed by the name as it is typed, in any case of letters; each lookup must go through
    /// ToTyped as well.
    /// </summary>
    private readonly Dictionary<string, ChatUser> m_friendsByName = new(StringComparer.InvariantCultureIgnoreCase);

    private readonly List<ChatUser> m_receiveInvitationsFrom = [], m_sentInvitationsTo = [];

    // The last one was met last.
    private readonly List<(NicknameWithTag Name, bool IsAI)> m_opponents = [];

    /// <summary>
    /// Raised after the tables and the views have changed, so a handler already finds the friend.
    /// </summary>
    public event Action<NicknameWithTag>? OnFriendAdded;

    public event Action<NicknameWithTag>? OnFriendDeleted;

    /// <summary>All friends, after the player himself.</summary>
    public IReadOnlyList<ChatUser> Friends => m_friends;

    /// <summary>
    /// The player himself is in the list and has to be left out.
    /// </summary>
    public int ConnectedFriendsCount => m_friends.Count(f => f.Presence == UserPresence.Online && f.AccountId != MyUser!.AccountId);

    /// <summary>Whether two names mean the same player; without tags the nicknames say it.</summary>
    public static bool UserNameEquals(NicknameWithTag a, NicknameWithTag b)
        => string.Equals(a.ToTyped(), b.ToTyped(), StringComparison.InvariantCultureIgnoreCase);

    /// <summary>A friend or the player himself; null for anybody else.</summary>
    public ChatUser? GetFriend(NicknameWithTag name) => m_friendsByName.GetValueOrDefault(name.ToTyped());

    public bool HasFriend(NicknameWithTag name) => GetFriend(name) != null;

    /// <summary>
    /// False as long as it isn't known who the player is.
    /// </summary>
    public bool IsMe(NicknameWithTag name) => MyUser != null && UserNameEquals(MyUser.NameUID, name);

    /// <summary>Asks somebody to be a friend, by his name as it is typed. Who is one already, or has been asked, isn't asked again.</summary>
    public void SendInviteTo(string text, Action<InviteResult>? callback)
    {
        var name = NicknameWithTagExtensions.Parse(text.Trim());
        // The player's own name is refused like one that can't be read.
        if (name == null || name.Nickname.Length == 0 || IsMe(name))
            callback?.Invoke(InviteResult.Unknown);
        else if (m_frame == null || !IsReady)
            callback?.Invoke(InviteResult.NoAnswer);
        else if (HasFriend(name) || m_sentInvitationsTo.Exists(u => UserNameEquals(u.NameUID, name)))
        {
            EngineLog.Info($"User already in friends or invited: {text}");
            callback?.Invoke(InviteResult.Sent);
        }
        else
        {
            // Holds the callback until the first answer. The server's response and the timer both
            // may come, and whichever is second finds null here, so the caller hears just one
            // result.
            Action<InviteResult>? open = callback;
            var waiting = Run(GiveUp());
            // Success is only reported to the caller. The invitation enters m_sentInvitationsTo
            // when the server's event arrives at OnInviteCreated.
            m_frame.CreateFriendInvite(name, response =>
            {
                waiting.Stop();
                // A timeout or unknown status says nothing about the name, so it counts as no
                // answer; any other failure is taken to mean that there is no such player.
                Answer(response.Status switch
                {
                    Status.Success => InviteResult.Sent,
                    Status.Timeout or Status.Unknown => InviteResult.NoAnswer,
                    _ => InviteResult.Unknown,
                });
            });

            IEnumerator GiveUp()
            {
                yield return Waitable.Seconds(Network.Patience.ANSWER);
                Answer(InviteResult.NoAnswer);
            }

            void Answer(InviteResult result)
            {
                open?.Invoke(result);
                open = null;
            }
        }
    }

    // The lists change when the server says so.
    public void AcceptInvitation(ChatUser from) => m_frame?.AcceptFriendInvite(from.AccountId);

    public void RejectInvitation(ChatUser from) => m_frame?.RejectFriendInvite(from.AccountId);

    public void CancelInvitation(ChatUser to) => m_frame?.CancelFriendInvite(to.AccountId);

    public void RemoveFriend(ChatUser user) => m_frame?.DeleteFriend(user.AccountId);

    /// <summary>Remembers whom the player has fought. One who only seems to be a player is asked in appearance, and doesn't answer.</summary>
    public void AddOpponent(NicknameWithTag name, bool isAI)
    {
        // Takes out an earlier meeting, so that a rematch moves the name to the end. With A, B, C,
        // D, E, meeting B again gives A, C, D, E, B; meeting F after that makes six, and A is
        // dropped.
        m_opponents.RemoveAll(o => o.Name.Equals(name));
        m_opponents.Add((name, isAI));
        if (m_opponents.Count > MOST_OPPONENTS)
            m_opponents.RemoveAt(0);
        if (IsReady)
            Tell(ui => ShowOpponent(ui, name, isAI));
    }

    /// <summary>
    /// Whether the opponent is a friend is read once, when the entry is made; the action runs when
    /// the view calls it.
    /// </summary>
    private void ShowOpponent(IChatUI ui, NicknameWithTag name, bool isAI) => ui.AddOpponent(name, HasFriend(name), () =>
    {
        if (isAI)
            Run(Pretend(ui, name));
        else
            SendInviteTo(name.ToTyped(), null);
    });

    private static IEnumerator Pretend(IChatUI ui, NicknameWithTag name)
    {
        // Goes to this one view only and never into m_sentInvitationsTo, so the invitation has no
        // part in the checks of SendInviteTo.
        ui.AddInvitationSent(new(-1, name));
        yield return Waitable.Seconds(PRETENDED_SECONDS);
        ui.RemoveInvitation(name);
    }

    /// <summary>
    /// Leaves the opponents as they are and doesn't tell the views.
    /// </summary>
    private void ForgetFriends()
    {
        m_friends.Clear();
        m_friendsById.Clear();
        m_friendsByName.Clear();
        m_receiveInvitationsFrom.Clear();
        m_sentInvitationsTo.Clear();
    }

    /// <summary>
    /// Only fills the tables, without telling anybody. The indexes would replace a double entry but
    /// the list would keep both, so the caller has to rule that out, as AddFriend does.
    /// </summary>
    private void Enlist(ChatUser user)
    {
        m_friends.Add(user);
        m_friendsById[user.AccountId] = user;
        m_friendsByName[user.NameUID.ToTyped()] = user;
    }

    private void AddFriend(ChatUser user)
    {
        if (HasFriend(user.NameUID) || m_friendsById.ContainsKey(user.AccountId))
            return;
        Enlist(user);
        Tell(ui => ui.AddFriend(user));
        // Events that came for this account before it was a friend. They are replayed after
        // Enlist, so that the friend can be found, and taken out of m_early first, so that one
        // which is put back during the replay isn't lost.
        var early = m_early.FindAll(e => e.UserId == user.AccountId);
        m_early.RemoveAll(early.Contains);
        early.ForEach(static e => e.Again());
        OnFriendAdded?.Invoke(user.NameUID);
    }

    /// <summary>The server may tell of one both in its list and by itself.</summary>
    private void AddInvite(ChatUser from, ChatUser to)
    {
        // Who invites decides the list: the player's own invitations are kept by recipient, the
        // others by sender. One already listed for that account is ignored.
        if (IsMe(from.NameUID))
        {
            if (m_sentInvitationsTo.Exists(u => u.AccountId == to.AccountId))
                return;
            m_sentInvitationsTo.Add(to);
            Tell(ui => ui.AddInvitationSent(to));
        }
        else if (!m_receiveInvitationsFrom.Exists(u => u.AccountId == from.AccountId))
        {
            m_receiveInvitationsFrom.Add(from);
            Tell(ui => ui.AddInvitation(from));
        }
    }

    private void OnInviteCreated(FriendInviteCreatedEvt e) => AddInvite(new(e.Invite.Inviter), new(e.Invite.Recipient));

    private void OnInviteDeleted(FriendInviteDeletedEvt e)
    {
        // The other side is whoever isn't the player. If player 10 has asked 20 and 20 accepts, 20
        // leaves the sent invitations and becomes a friend; with any other reason the invitation
        // just goes.
        bool isMine = IsMe(new ChatUser(e.Invite.Inviter).NameUID);
        var other = new ChatUser(isMine ? e.Invite.Recipient : e.Invite.Inviter);
        (isMine ? m_sentInvitationsTo : m_receiveInvitationsFrom).RemoveAll(u => u.AccountId == other.AccountId);
        Tell(ui => ui.RemoveInvitation(other.NameUID));
        if (e.Reason == Reason.Accepted)
            AddFriend(other);
    }

    private void OnFriendRemoved(UserFriendDeletedEvt e)
    {
        // The event names both sides in either order. For player 10, the pairs 10 and 20 or 20 and
        // 10 both give 20.
        long id = e.UserId == MyUser!.AccountId ? e.FriendUserId : e.UserId;
        // Keeps the player's own entry, which must stay first in the list, and ignores a removal
        // that is told twice.
        if (id == MyUser.AccountId || !m_friendsById.Remove(id, out var friend))
            return;
        ZepMain.Challenge.Doubt(friend.NameUID);
        m_friends.Remove(friend);
        m_friendsByName.Remove(friend.NameUID.ToTyped());
        Tell(ui => ui.RemoveFriend(friend.NameUID));
        // Comes last, so that handlers no longer find the friend with HasFriend.
        OnFriendDeleted?.Invoke(friend.NameUID);
    }
}
