using System.Globalization;

namespace Corvane.ZEP.Dev;

internal static class Arguments
{
    /// <summary>The number with which the arguments begin.</summary>
    public static int Count(this string[] arguments, int otherwise)
        => arguments.Length > 0 && int.TryParse(arguments[0], CultureInfo.InvariantCulture, out int count) ? count : otherwise;

    /// <summary>What follows a name such as "--seed"; null without it.</summary>
    public static string? Option(this string[] arguments, string name)
        => Array.IndexOf(arguments, name) is >= 0 and var at && at + 1 < arguments.Length ? arguments[at + 1] : null;

    /// <summary>The same as a number; null also for anything else.</summary>
    public static int? Number(this string[] arguments, string name) => int.TryParse(arguments.Option(name), CultureInfo.InvariantCulture, out int value) ? value : null;
}
