/*
 * Collects named values and styles from markup files and answers those who ask for them by name.
 * StylesKind parses a file and fills one Styles from it. Merging another Styles overwrites
 * namesakes, while within one file the first of two stays and the second is reported. Links
 * between entries, "$name" in a value and "from" in a style, are followed only when asked, so they
 * may point at what a later merge brings.
 */
using System.Xml.Linq;

namespace Engine;

/// <summary>Named values and sets of attributes that templates share. A later file's wins over an earlier one's.</summary>
internal sealed class Styles : Asset
{
    private readonly Dictionary<string, string> m_values = new(StringComparer.Ordinal);
    private readonly Dictionary<string, XElement> m_styles = new(StringComparer.Ordinal);

    internal IEnumerable<string> ValueNames => m_values.Keys;

    internal IEnumerable<string> StyleNames => m_styles.Keys;

    internal void Add(Styles other)
    {
        foreach (var (name, value) in other.m_values)
            m_values[name] = value;
        foreach (var (name, style) in other.m_styles)
            m_styles[name] = style;
    }

    internal void Add(MarkupFile file, Action<ContentProblem> report)
    {
        foreach (var element in file.Root.Elements())
        {
            string? name = element.Attribute("name")?.Value;
            if (name == null)
                report(ContentProblem.At(element, $"A {element.Name} needs a name."));
            else if (element.Name == "Style" ? m_styles.ContainsKey(name) : m_values.ContainsKey(name))
                report(ContentProblem.At(element, $"There is another {element.Name} '{name}' above"));
            else if (element.Name == "Style")
                m_styles[name] = element;
            else if (element.Name == "Value" && element.Attribute("is") is { } value)
            {
                // Stored even if the colour check below reports it, so the name stays known to
                // those who use it.
                m_values[name] = value.Value;
                if (value.Value.StartsWith('#') && !Colour.TryParse(value.Value, out _))
                    report(ContentProblem.At(value, $"'{value.Value}' is not #RRGGBB or #RRGGBBAA"));
            }
            else
                report(ContentProblem.At(element, "Here stand 'Value' (name, is) and 'Style' (name, from, on, attributes)."));
        }
    }

    internal string? Value(string name)
    {
        // With accent = "$blue" and blue = "#0000FF", asking for accent takes two rounds. There
        // are eight at most, so values that name each other in a ring end in null.
        for (int depth = 0; depth < 8 && m_values.TryGetValue(name, out string? value); depth++)
        {
            if (!value.StartsWith('$'))
                return value;
            name = value[1..]; // a value may name another
        }
        return null;
    }

    /// <summary>The attributes of a style after those of the styles it comes from; false when one of them is unknown.</summary>
    internal bool TryGet(string name, List<(string? On, XAttribute Attribute)> into, int depth = 0)
    {
        if (depth > 16 || !m_styles.TryGetValue(name, out var style))
            return false;
        // The base goes first, so its attributes stand earlier in the list and the style's own can
        // override them. Nothing is added until the whole chain is found: on false the list is as
        // it was.
        if (style.Attribute("from") is { } from && !TryGet(from.Value, into, depth + 1))
            return false;
        // A style without "on" takes that of the nearest style it comes from; the attributes of a
        // base keep the one found for the base.
        string? on = OnOf(style);
        foreach (var attribute in style.Attributes())
        {
            if (attribute.Name.LocalName is not ("name" or "from" or "on"))
                into.Add((on, attribute));
        }
        return true;
    }

    private string? OnOf(XElement? style)
    {
        for (int depth = 0; style != null && depth < 16; depth++)
        {
            if (style.Attribute("on") is { } on)
                return on.Value;
            style = style.Attribute("from") is { } from ? m_styles.GetValueOrDefault(from.Value) : null;
        }
        return null;
    }
}

internal sealed class StylesKind() : AssetKind("Styles", typeof(Styles))
{
    internal override object Prepare(byte[] file, AssetEntry entry) => MarkupFile.Parse(entry.File, file);

    internal override EngineObject Make(object prepared, AssetEntry entry, AssetScope scope, Action<ContentProblem> report)
    {
        var styles = new Styles { Name = entry.Name };
        styles.Add((MarkupFile)prepared, report);
        return styles;
    }
}
