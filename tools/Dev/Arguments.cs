using System.Globalization;

namespace Corvane.ZEP.Dev;

internal static class Arguments
{
    /// <summary>What follows a name such as "--seed"; null without it.</summary>
    public static string? Option(this string[] arguments, string name)
        => Array.IndexOf(arguments, name) is >= 0 and var at && at + 1 < arguments.Length ? arguments[at + 1] : null;

    /// <summary>The same as a number; null also for anything else.</summary>
    public static int? Number(this string[] arguments, string name) => int.TryParse(arguments.Option(name), CultureInfo.InvariantCulture, out int value) ? value : null;
}
