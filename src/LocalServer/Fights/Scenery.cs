using com.corvane.zep.data;

namespace Corvane.ZEP.LocalServer.Fights;

/// <summary>The places where fights are held. Each has an archive of its name, such as "environments/meadow".</summary>
internal static class Scenery
{
    public const string EMBERS = "Embers", LAGOON = "Lagoon", CLOCKWORK = "Clockwork", MEADOW = "Meadow", CELLAR = "Cellar";

    private static readonly God[][] s_likeColours = [[God.Tumbrix, God.Sanguel], [God.Grask, God.Grubble], [God.Skarn, God.Solunne, God.Wardel, God.Yarrin, God.Gorrim]];

    public static IReadOnlyList<string> Places { get; } = [EMBERS, LAGOON, CLOCKWORK, MEADOW, CELLAR];

    public static string HomeOf(God god) => god switch
    {
        God.Grask or God.Solunne or God.Sanguel => EMBERS,
        God.Yarrin or God.Gorrim => LAGOON,
        God.Tickord or God.Skarn or God.Wardel => CLOCKWORK,
        _ => MEADOW,
    };

    /// <summary>Whether a player takes one god's half of the board for the other's.</summary>
    public static bool AreAlike(God one, God other) => one == other || s_likeColours.Any(g => g.Contains(one) && g.Contains(other));
}
