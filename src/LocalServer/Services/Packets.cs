namespace Corvane.ZEP.LocalServer.Services;

/// <summary>The numbers of the packets that are given away, as the records have them.</summary>
internal static class Packets
{
    public const uint PAPER = 1, SILVER = 2, GOLDEN = 3;
}
