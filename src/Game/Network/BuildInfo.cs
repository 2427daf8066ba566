using System.Text.RegularExpressions;
using Corvane.Strell;

namespace Corvane.ZEP.Network;

/// <summary>Which version this is, for servers and addresses.</summary>
public static partial class BuildInfo
{
    private const string STRELL_VERSION = "2.0.3";

    // A program that was never packed has no version of its own.
    private const string UNPACKED = "0.0.0";

    private static VersionsUsed.Types.Version? s_appVersionUsed;

    public static VersionsUsed.Types.Version AppVersionUsed => s_appVersionUsed ??= ReadAppVersion();

    /// <summary>The version without what qualifies it.</summary>
    public static string Version
    {
        get
        {
            var v = AppVersionUsed;
            return string.Join('.', new[] { v.Major, v.Minor ?? 0, v.Patch ?? 0, v.Build }.OfType<uint>());
        }
    }

    /// <summary>Whom this build is for: "beta", "prod", or anything else for its makers.</summary>
    public static string Profile => AppVersionUsed.Qualifier ?? "";

    /// <summary>What the proxy is told when the connection opens.</summary>
    public static VersionsUsed Versions { get; } = new() { Strell = ParseVersion(STRELL_VERSION), App = AppVersionUsed };

    /// <summary>Throws for a text that is no version.</summary>
    public static VersionsUsed.Types.Version ParseVersion(string text)
    {
        var match = Pattern().Match(text);
        if (!match.Success)
            throw new FormatException($"\"{text}\" is no version.");
        return new()
        {
            Major = Number(match.Groups[1])!.Value,
            Minor = Number(match.Groups[2]),
            Patch = Number(match.Groups[3]),
            Build = Number(match.Groups[4]),
            Qualifier = match.Groups[5].Length > 0 ? match.Groups[5].Value : null,
        };
    }

    /// <summary>Whether a server that expects a version means this one; what qualifies it doesn't count.</summary>
    public static bool IsSameVersion(string expected)
    {
        try
        {
            var version = ParseVersion(expected);
            return (version.Major, version.Minor, version.Patch, version.Build)
                == (AppVersionUsed.Major, AppVersionUsed.Minor, AppVersionUsed.Patch, AppVersionUsed.Build);
        }
        catch (Exception e) when (e is FormatException or OverflowException)
        {
            EngineLog.Error($"[Initialization] Bad version of the server: '{expected}', current version: '{Version}'");
            return false;
        }
    }

    /// <summary>Fills the build's own blanks of an address.</summary>
    public static string FormatURL(string url) => url
        .Replace("{version}", Version)
        .Replace("{build}", AppVersionUsed.Build?.ToString(CultureInfo.InvariantCulture) ?? "")
        .Replace("{platformGroup}", "standalone")
        .Replace("{platform}", Platform.Name);

    private static VersionsUsed.Types.Version ReadAppVersion()
    {
        string text = Content.StreamingText("VERSION.txt")?.Trim() ?? UNPACKED;
        try
        {
            return ParseVersion(text);
        }
        catch (Exception e) when (e is FormatException or OverflowException)
        {
            EngineLog.Error($"VERSION.txt can't be read: {e.Message}");
            return ParseVersion(UNPACKED);
        }
    }

    private static uint? Number(Group digits)
        => digits.Success ? uint.Parse(digits.ValueSpan, NumberStyles.None, CultureInfo.InvariantCulture) : null;

    [GeneratedRegex(@"^([0-9]+)(?:\.([0-9]+))?(?:\.([0-9]+))?(?:\.([0-9]+))?([\-0-9a-zA-Z]*)?$", RegexOptions.CultureInvariant)]
    private static partial Regex Pattern();
}
