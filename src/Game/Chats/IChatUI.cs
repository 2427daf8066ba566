using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Profiles;

namespace Corvane.ZEP.Chats;

/// <summary>What shows the chat. It hears of every change, in the order of the changes.</summary>
public interface IChatUI
{
    /// <summary>The link has opened, or is gone.</summary>
    void ChatIsActive(bool isActive);

    void AddInvitation(ChatUser from);

    void AddInvitationSent(ChatUser to);

    void RemoveInvitation(NicknameWithTag name);

    void AddFriend(ChatUser user);

    void RemoveFriend(NicknameWithTag name);

    void ChangeFriendStatus(NicknameWithTag name, ChatStatus status);

    /// <param name="name">The friend whose conversation it belongs to.</param>
    /// <param name="message">The message.</param>
    void AddMessage(NicknameWithTag name, ChatMessage message);

    /// <summary>Something that the player has written has arrived, or won't.</summary>
    void ChangeMessage(ChatMessage message);

    /// <summary>The player's own name and status.</summary>
    void SetUser(NicknameWithTag name, ChatStatus status);

    void Clear();

    void ChangeFriendOccupation(NicknameWithTag name, ChatOccupation? occupation);

    void SetMyOccupation(ChatOccupation occupation);

    /// <summary>Many changes follow, until <see cref="EndEdit"/>.</summary>
    void BeginEdit();

    void EndEdit();

    void ClearRoster();

    /// <param name="name">Somebody whom the player has fought.</param>
    /// <param name="alreadyFriend">There is nothing to ask him.</param>
    /// <param name="addToFriends">Asks him to be a friend.</param>
    void AddOpponent(NicknameWithTag name, bool alreadyFriend, Action addToFriends);

    void MarkFriendAsWatching(NicknameWithTag name, bool isWatching);

    /// <summary>A friend keeps a seat in his fight.</summary>
    void AddInvitationToWatch(ChatUser from, Action onAccept);
}
