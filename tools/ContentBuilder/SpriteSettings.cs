using System.Globalization;
using System.Text.RegularExpressions;
using System.Xml.Linq;

namespace Engine.ContentBuilder;

/// <summary>What a "Sprites" file says of the pictures beside and below it; for each picture the last match counts.</summary>
/// <param name="Border">Nine-slice borders: left, bottom, right, top, in units of the picture.</param>
/// <param name="Pivot">From the lower left corner, in parts of the size.</param>
/// <param name="Units">Pixels to a unit of the world, before scaling.</param>
/// <param name="Scale">Pixels to a unit of an SVG picture.</param>
/// <param name="Alone">Gets a texture of its own.</param>
/// <param name="Repeats">Goes on beyond its edges, for which it is alone too.</param>
internal sealed partial record SpriteSettings(float[] Border, float[] Pivot, float Units = 100, float Scale = 1, bool Alone = false, bool Repeats = false)
{
    public static SpriteSettings Default { get; } = new([0, 0, 0, 0], [0.5f, 0.5f]);

    /// <summary>Reads the rules of a file: names, where * stands for anything, and settings.</summary>
    public static List<SpriteRule> Read(MarkupFile file, Action<ContentProblem> report)
    {
        var rules = new List<SpriteRule>();
        foreach (var e in file.Root.Elements())
        {
            var changes = new List<Func<SpriteSettings, SpriteSettings>>();
            foreach (var attribute in e.Attributes().Where(a => a.Name != "name"))
            {
                if (Change(attribute) is { } change)
                    changes.Add(change);
                else
                    report(ContentProblem.At(attribute, "Write border=\"left bottom right top\", pivot=\"x y\", units, scale, alone=\"yes\" or repeats=\"yes\""));
            }
            if (e.Name != "Sprite" || e.Attribute("name") is not { } name)
            {
                report(ContentProblem.At(e, "Here stands Sprite with a name, where * stands for anything"));
                continue;
            }
            foreach (string one in name.Value.Split(' ', StringSplitOptions.RemoveEmptyEntries))
                rules.Add(new(name, one, new($"^{Regex.Escape(one).Replace("\\*", ".*")}$", RegexOptions.IgnoreCase), s => changes.Aggregate(s, static (now, change) => change(now))));
        }
        return rules;
    }

    private static Func<SpriteSettings, SpriteSettings>? Change(XAttribute a)
    {
        float[] numbers = [.. a.Value.Split(' ', StringSplitOptions.RemoveEmptyEntries)
            .Select(n => float.TryParse(n, CultureInfo.InvariantCulture, out float number) ? number : float.NaN)];
        return (a.Name.LocalName, numbers.Length) switch
        {
            ("alone", _) when a.Value is "yes" or "no" => s => s with { Alone = a.Value == "yes" },
            ("repeats", _) when a.Value is "yes" or "no" => s => s with { Alone = s.Alone || a.Value == "yes", Repeats = a.Value == "yes" },
            _ when numbers.Any(float.IsNaN) => null,
            ("border", 4) => s => s with { Border = numbers },
            ("pivot", 2) => s => s with { Pivot = numbers },
            ("units", 1) when numbers[0] > 0 => s => s with { Units = numbers[0] },
            ("scale", 1) when numbers[0] > 0 => s => s with { Scale = numbers[0] },
            _ => null,
        };
    }
}

/// <summary>What one name of a "Sprites" file says.</summary>
/// <param name="At">Where it stands.</param>
internal sealed record SpriteRule(XAttribute At, string Name, Regex Names, Func<SpriteSettings, SpriteSettings> Change)
{
    /// <summary>Whether any picture was called so.</summary>
    public bool IsUsed { get; set; }
}
