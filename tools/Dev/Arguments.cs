using System.Globalization;
using System.Text.RegularExpressions;
using Engine.ContentBuilder;

namespace Corvane.ZEP.Dev;

/// <summary>Says what whoever called a tool has to write otherwise.</summary>
internal sealed class UsageException(string message) : Exception(message);

internal static partial class Arguments
{
    // Nobody needs them but other tools.
    private static readonly string[] s_unlisted = ["--built", "--frames"];

    /// <summary>Refuses options that a tool doesn't know, which would do nothing.</summary>
    public static void Check(ICommand command, string[] arguments)
    {
        string[] known = [.. Name().Matches(command.Summary).Select(static m => m.Value)];
        if (Array.Find(arguments, a => a.StartsWith("--", StringComparison.Ordinal) && !known.Contains(a) && !s_unlisted.Contains(a)) is { } wrong)
            throw new UsageException(KnownNames.Propose($"./dev {command.Name} has no {wrong}", wrong, known));
    }

    /// <summary>The number with which the arguments begin.</summary>
    public static int Count(this string[] arguments, int otherwise)
        => arguments.Length > 0 && int.TryParse(arguments[0], CultureInfo.InvariantCulture, out int count) ? count : otherwise;

    /// <summary>What follows a name such as "--seed"; null without it.</summary>
    public static string? Option(this string[] arguments, string name)
    {
        int at = Array.IndexOf(arguments, name);
        if (at < 0)
            return null;
        return at + 1 < arguments.Length && !arguments[at + 1].StartsWith("--", StringComparison.Ordinal) ? arguments[at + 1] : throw new UsageException($"{name} needs a value after it.");
    }

    /// <summary>The same as a number within bounds; null without it.</summary>
    public static int? Number(this string[] arguments, string name, int least = int.MinValue, int most = int.MaxValue)
    {
        if (arguments.Option(name) is not { } text)
            return null;
        if (int.TryParse(text, CultureInfo.InvariantCulture, out int value) && value >= least && value <= most)
            return value;
        throw new UsageException($"{name} is a whole number{(least == int.MinValue ? "" : most == int.MaxValue ? $" from {least} on" : $" from {least} to {most}")}, not {text}.");
    }

    /// <summary>What follows a name as numbers with commas between; null without it.</summary>
    public static float[]? Numbers(this string[] arguments, string name)
        => arguments.Option(name)?.Split(',', StringSplitOptions.RemoveEmptyEntries).Select(text => float.TryParse(text, CultureInfo.InvariantCulture, out float value) ? value
            : throw new UsageException($"{name} takes numbers with commas between, and {text} is none.")).ToArray();

    /// <summary>Width and height of a picture.</summary>
    public static (int Width, int Height) Size(string text)
        => text.Split('x') is [var width, var height] && int.TryParse(width, CultureInfo.InvariantCulture, out int w) && int.TryParse(height, CultureInfo.InvariantCulture, out int h) && w is > 0 and <= 8192 && h is > 0 and <= 8192
            ? (w, h) : throw new UsageException($"A size is a width and a height in pixels, as 1366x768, not {text}.");

    /// <summary>The file for a picture: the one that was asked for, else one that is no part of the project.</summary>
    public static string PictureFile(this string[] arguments, string name)
    {
        string file = Array.Find(arguments, a => a.EndsWith(".png", StringComparison.Ordinal)) ?? Path.Combine("artifacts", "pictures", name + ".png");
        Directory.CreateDirectory(Path.GetDirectoryName(Path.GetFullPath(file))!);
        return file;
    }

    /// <summary>Refuses a name that isn't among those known.</summary>
    public static string Known(string what, string name, IReadOnlyCollection<string> known)
        => known.FirstOrDefault(k => k.Equals(name, StringComparison.OrdinalIgnoreCase)) ?? throw new UsageException(KnownNames.Propose($"There is no {what} {name}", name, known));

    [GeneratedRegex("--[a-z]+")]
    private static partial Regex Name();
}
