using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Profiles;
using User;

namespace Corvane.ZEP.Chats;

public sealed partial class Chat
{
    private const int MOST_EARLY = 100;

    // What this link's server said of players who weren't friends yet: it may introduce them before it tells of the friendship.
    private readonly List<(long UserId, Action Again)> m_early = [];

    private bool m_hasChosenStatus;

    /// <summary>This player has chosen so; another one never did.</summary>
    public bool WantsToBeAway => MyUser is { Presence: UserPresence.Offline } && MyUser.AccountId == Player()?.AccountId;

    public ChatStatus GetUserStatus(NicknameWithTag name) => GetFriend(name)?.ChatStatus ?? ChatStatus.Offline;

    public ChatOccupation? GetUserOccupation(NicknameWithTag name) => GetFriend(name)?.ChatOccupation;

    /// <summary>The player's own choice. Away from the chat he only is without a link; whatever else he chooses brings it back.</summary>
    public void RequestChangeStatus(ChatStatus status)
    {
        // There may never have been a link.
        if (MyUser == null && Player() is { } player)
            MyUser = new(player.AccountId, player.Name);
        if (MyUser == null)
            return;
        bool wasOffline = !IsConnected;
        DoNotTryToReconnect = status == ChatStatus.Offline;
        MyUser.Presence = status.GetUserPresence();
        if (status == ChatStatus.Offline)
        {
            Disconnect();
            return;
        }
        m_hasChosenStatus = true;
        MyUser.Status = status.GetUserStatus(); // told to the server as soon as there is a link
        if (wasOffline)
            TryReconnect();
        else
        {
            m_frame?.UpdateUserStatus(MyUser.Status);
            Tell(ui => ui.SetUser(MyUser.NameUID, MyUser.ChatStatus)); // the server may only tell friends
        }
    }

    /// <summary>Tells friends what the player is doing now.</summary>
    public void SetMyOccupation(ChatOccupation occupation)
    {
        if (MyUser == null || MyUser.ChatOccupation == occupation || m_frame == null)
            return;
        MyUser.ChatOccupation = occupation;
        if (!occupation.CanBeChallenged && ReferenceEquals(ZepMain.Chat, this))
            ZepMain.Challenge.CallOffSent();
        m_frame.UpdateUserEndpointProperties(occupation.Occupation);
        Tell(ui => ui.SetMyOccupation(occupation));
        if (occupation != ChatOccupation.InGame)
            ForgetWatchers();
    }

    /// <summary>Of the player himself only his link tells; the server may mean an earlier one.</summary>
    private void OnUserPresenceUpdated(UserPresenceUpdatedEvt e)
    {
        if (e.UserId == MyUser!.AccountId)
            return;
        ChangeStatus(e.UserId, user =>
        {
            user.Presence = e.Presence;
            ZepMain.Challenge.Doubt(user.NameUID);
        });
    }

    private void OnUserStatusUpdated(UserStatusUpdatedEvt e) => ChangeStatus(e.UserId, user => user.Status = e.Status);

    /// <summary>A friend or the player himself. Of anybody else the same is said again when he becomes one.</summary>
    private ChatUser? Find(long id, Action again)
    {
        if (m_friendsById.TryGetValue(id, out var user))
            return user;
        m_early.Add((id, again));
        if (m_early.Count > MOST_EARLY)
            m_early.RemoveAt(0);
        return null;
    }

    private void ChangeStatus(long id, Action<ChatUser> change)
    {
        if (Find(id, () => ChangeStatus(id, change)) is not { } user)
            return;
        change(user);
        Tell(ui =>
        {
            if (user == MyUser)
                ui.SetUser(user.NameUID, user.ChatStatus);
            else
                ui.ChangeFriendStatus(user.NameUID, user.ChatStatus);
        });
    }

    /// <summary>Of several applications this game counts first, then any other game.</summary>
    private void OnUserEndpointPropertiesUpdated(UserEndpointPropertiesUpdatedEvt e)
    {
        if (Find(e.UserId, () => OnUserEndpointPropertiesUpdated(e)) is not { } user)
            return;
        var properties = e.Properties.FirstOrDefault(static p => p.ApplicationId == GameSingleton.APP_ID)
            ?? e.Properties.FirstOrDefault(static p => GameActivities.Instance?.IsGame(p.ApplicationId) == true) ?? e.Properties.FirstOrDefault();
        // Of his own doings the player knows more than the server.
        if (user == MyUser)
            return;
        user.ChatOccupation = properties == null ? null : ChatOccupation.From(properties);
        Tell(ui => ui.ChangeFriendOccupation(user.NameUID, user.ChatOccupation));
        if (user.ChatOccupation != ChatOccupation.InSpectator && IsWatching(user.NameUID))
            MarkFriendAsWatching(user.NameUID, false);
    }
}
