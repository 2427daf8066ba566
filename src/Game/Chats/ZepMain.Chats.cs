using Corvane.ZEP.Chats;

namespace Corvane.ZEP;

public static partial class ZepMain
{
    public static DirectChallenge Challenge { get; } = new();

    internal static partial void AllowChallenges(bool allowed) => Challenge.Active = allowed;
}
