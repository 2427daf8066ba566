using Corvane.ZEP.Fights.Histories;

namespace Corvane.ZEP;

public static partial class ZepMain
{
    /// <summary>What has happened in the current fight, for the player to read; null outside fights.</summary>
    public static History? FightHistory { get; private set; }
}
