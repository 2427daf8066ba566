using Corvane.ZEP.Network;

namespace Corvane.ZEP;

public static partial class ZepMain
{
    /// <summary>Fills itself in when created, and out when destroyed.</summary>
    public static ZepServerConnection? Connection { get; set; }

    /// <summary>The servers that the player can choose from.</summary>
    public static IReadOnlyList<ServerInfo> ServerList { get; set; } = [];

    /// <summary>Asks for the key of the web API.</summary>
    public static VelorManagerFrame? VelorManagerFrame => SessionFrames.Find<VelorManagerFrame>();
}
