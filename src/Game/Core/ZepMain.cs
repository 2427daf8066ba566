namespace Corvane.ZEP;

/// <summary>The registry of what all of the game may ask for. Each slot stands with what it is about; an empty one reads as null.</summary>
public static partial class ZepMain
{
    /// <summary>Read when first asked for.</summary>
    public static ApplicationConf Configuration { get => field ??= ApplicationConf.ReadFromConfigFile(); set; }
}
