using com.corvane.zep.data;

namespace Corvane.ZEP.LocalServer.Fights;

/// <summary>The places where fights are held. Each has an archive of its name, such as "environments/meadow".</summary>
internal static class Scenery
{
    public static IReadOnlyList<string> Places { get; } = ["Embers", "Lagoon", "Clockwork", "Meadow"];

    public static string HomeOf(God god) => god switch
    {
        God.Grask or God.Solunne or God.Sanguel => "Embers",
        God.Yarrin or God.Gorrim => "Lagoon",
        God.Tickord or God.Skarn or God.Wardel => "Clockwork",
        _ => "Meadow",
    };
}
