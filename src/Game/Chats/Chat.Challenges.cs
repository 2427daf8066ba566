using Corvane.ZEP.Games.Common;
using User;

namespace Corvane.ZEP.Chats;

public sealed partial class Chat
{
    /// <summary>A friend could be asked for a fight now.</summary>
    public bool IsDefiable(NicknameWithTag name) => GetFriend(name) is { Presence: not UserPresence.Offline } friend && MyUser != null
        && !ZepMain.Challenge.Has(name, ChallengeState.Sent) && MyUser.ChatOccupation?.CanBeChallenged == true && friend.ChatOccupation?.CanBeChallenged == true;
}
