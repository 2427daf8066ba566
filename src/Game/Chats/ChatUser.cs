using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Profiles;
using User;

namespace Corvane.ZEP.Chats;

/// <summary>Anything that is shown with a player's name.</summary>
public interface INamedUser
{
    NicknameWithTag NameUID { get; }

    string DisplayedName { get; }
}

/// <summary>A player as the chat knows him.</summary>
/// <param name="accountId">-1 for one who is only known by his name.</param>
/// <param name="name">His name.</param>
/// <param name="group">The group of friends that he is in; empty for none.</param>
public sealed class ChatUser(long accountId, NicknameWithTag name, string group = "") : INamedUser
{
    public ChatUser(User.User user, string group = "") : this(user.UserId, new() { Nickname = user.Name, Tag = user.Tag }, group)
    {
    }

    public long AccountId { get; } = accountId;

    public NicknameWithTag NameUID { get; } = name;

    public string DisplayedName => NameUID.Nickname;

    public string Group { get; } = group;

    public UserPresence Presence { get; set; } = UserPresence.Offline;

    public UserStatus Status { get; set; }

    /// <summary>Null until he says what he does.</summary>
    public ChatOccupation? ChatOccupation { get; set; }

    /// <summary>His messages raise no marks.</summary>
    public bool Mute { get; set; }

    public ChatStatus ChatStatus => ChatStatusExtension.FromUserPresenceAndStatus(Presence, Status);
}
