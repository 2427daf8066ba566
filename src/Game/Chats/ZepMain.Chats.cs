using Corvane.ZEP.Chats;

namespace Corvane.ZEP;

public static partial class ZepMain
{
    public static DirectChallenge Challenge { get; set; } = new();

    /// <summary>Null before the game's singleton is there.</summary>
    public static Chat? Chat { get; internal set; }
}
