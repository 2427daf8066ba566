using Channel;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Network;
using FriendInvite;
using User;
using static FriendInvite.DeleteFriendInviteCmd.Types;

namespace Corvane.ZEP.Chats;

/// <summary>Makes every command for the chat server, and listens to what it says by itself.</summary>
/// <param name="connection">The link.</param>
/// <param name="userId">The player's account.</param>
public sealed class ChatMessageFrame(ChatServerConnection connection, long userId) : MessageFrame<ChatRequest, object>(connection)
{
    /// <summary>Both sides name their conversation alike.</summary>
    public static string BuildChannelId(long user1Id, long user2Id) => $"DM_{Math.Min(user1Id, user2Id)}_{Math.Max(user1Id, user2Id)}";

    public void TellUser(long toUser, string message, Action<ChatResponse>? onComplete = null)
        => connection.Request(new CreateChannelMessageCmd { Content = message, AuthorUserId = userId, ChannelId = BuildChannelId(userId, toUser) }, onComplete);

    /// <param name="withUser">The friend.</param>
    /// <param name="after">The last message that is known; null for the newest ones.</param>
    /// <param name="before">Where nothing is known, the oldest of those that were found; null for none.</param>
    /// <param name="limit">The most messages.</param>
    /// <param name="onComplete">Told the answer.</param>
    public void ListMessages(long withUser, string? after, string? before, int limit, Action<ChatResponse> onComplete)
    {
        var command = new ListChannelMessagesCmd { ChannelId = BuildChannelId(userId, withUser), Limit = limit };
        if (after != null)
            command.After = after;
        else if (before != null)
            command.Before = before;
        connection.Request(command, onComplete);
    }

    public void UpdateUserStatus(UserStatus status) => connection.Request(new UpdateUserStatusCmd { UserId = userId, Status = status }, null);

    public void UpdateUserEndpointProperties(string activity) => connection.Request(new UpdateUserEndpointPropertiesCmd
    {
        UserId = userId, Properties = new() { ApplicationId = GameSingleton.APP_ID, Activities = { activity } },
    }, null);

    public void ListFriends(Action<ChatResponse> onComplete) => connection.Request(new ListUserFriendsCmd { UserId = userId }, onComplete);

    public void ListInvites(Action<ChatResponse> onComplete) => connection.Request(new ListUserFriendInvitesCmd { UserId = userId }, onComplete);

    public void CreateFriendInvite(NicknameWithTag toUserName, Action<ChatResponse> onComplete) => connection.Request(new CreateFriendInviteCmd
    {
        InviterUserId = userId, RecipientUserNameAndTag = new() { Name = toUserName.Nickname, Tag = toUserName.Tag },
    }, onComplete);

    public void DeleteFriend(long friendId) => connection.Request(new DeleteUserFriendCmd { UserId = userId, FriendUserId = friendId }, null);

    public void AcceptFriendInvite(long fromUserId) => EndInvite(fromUserId, userId, Reason.Accepted);

    public void RejectFriendInvite(long fromUserId) => EndInvite(fromUserId, userId, Reason.Rejected);

    public void CancelFriendInvite(long toUserId) => EndInvite(userId, toUserId, Reason.Canceled);

    private void EndInvite(long inviter, long recipient, Reason reason)
        => connection.Request(new DeleteFriendInviteCmd { InviterUserId = inviter, RecipientUserId = recipient, Reason = reason }, null);
}
