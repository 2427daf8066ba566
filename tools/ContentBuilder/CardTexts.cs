using System.Globalization;
using System.Text.RegularExpressions;
using com.corvane.zep.data;
using Corvane.ZEP.Core.Texts;

namespace Engine.ContentBuilder;

/// <summary>Measures the texts of cards, which are read at a glance or not at all.</summary>
internal sealed partial class CardTexts : IDisposable
{
    // As on the front of a card: a description with the style "cardText", a name in its smallest size.
    private const int LINES = 3, WIDTH = 384, SIZE = 29;
    private const int NAME_WIDTH = 340, NAME_SIZE = 26;
    private const string DICE = "dice damage=";

    // In every language this number takes a long form.
    private const int NUMBER = 3;

    // Where the numbers come from.
    private static readonly Dictionary<string, Type> s_effects = new()
    {
        ["damage"] = typeof(DamageData), ["range"] = typeof(ShooterRangeData), ["resistance"] = typeof(BoostResistanceData), ["counter_turn"] = typeof(CreateCardCounterData),
    };

    private static readonly i18nFormatProvider s_formatter = new("");

    private readonly Font m_font = Load("Inter-Medium"), m_bold = Load("Inter-Bold");
    private readonly TextLayout m_layout = new();
    private readonly TextTables m_texts;

    public CardTexts(TextTables texts)
    {
        m_texts = texts;
        m_font.Bold = m_bold;
    }

    /// <summary>What is wrong with a name or a description; null when it fits.</summary>
    public string? FindFault(string key, string language, string text, CardData card)
    {
        if (key.StartsWith("CARD_NAME_", StringComparison.Ordinal))
            return TextLayout.Measure(text, new(m_bold, NAME_SIZE), default).X <= NAME_WIDTH ? null : "is too long for the card";
        string? unknown = null;
        string shown = Placeholder().Replace(text, p => Fill(p.Groups[1].Value, language) ?? (unknown = p.Value)).Replace("\\_", "\u00A0").Replace("\\n", "\n");
        if (unknown != null)
            return $"has a placeholder that nothing fills: {unknown}";
        foreach (Match placeholder in Placeholder().Matches(text))
        {
            int index = placeholder.Groups[2].Success ? int.Parse(placeholder.Groups[2].ValueSpan[1..], CultureInfo.InvariantCulture) : 0;
            if (s_effects.TryGetValue(placeholder.Groups[1].Value, out var effect) && card.Effects.Count(effect.IsInstanceOfType) <= index)
                return $"shows {placeholder.Value}, and the card's Effects have {(index == 0 ? "no" : "too few")} {effect.Name}";
        }
        if (shown.Contains('@'))
            return "has a single @; what the game fills in stands between two, as @damage@";
        if (Twice().Match(shown) is { Success: true } twice && !Twice().IsMatch(text))
            return $"says \"{twice.Value}\": what stands between two @ brings its own word";
        m_layout.Set(shown, new(m_font, SIZE) { Wrap = true, Rich = true }, new(0, 0, WIDTH, 1000));
        return m_layout.Lines.Length <= LINES ? null : $"takes {m_layout.Lines.Length} lines; the card has room for {LINES}";
    }

    public void Dispose()
    {
        m_font.Free();
        m_bold.Free();
    }

    private static Font Load(string name) => new(name, FontFiles.Find(name) ?? throw new InvalidOperationException($"The font {name} is missing."));

    /// <summary>What the game puts in, with a usual number.</summary>
    private string? Fill(string placeholder, string language) => placeholder switch
    {
        "damage" or "sanguelfootprimarydamage" or "sanguelfoototherdamage" => Format("CARD_DYNDESC_DAMAGE", language),
        "range" => "2-5",
        "resistance" => "1",
        "counter_turn" => Format("CARD_DYNDESC_COUNTER_TURN", language),
        _ when placeholder.StartsWith(DICE, StringComparison.Ordinal) => placeholder[DICE.Length..],
        _ => null,
    };

    private string? Format(string key, string language)
    {
        // A card may be translated before these are; nobody knows yet how long they get.
        string? text = m_texts.Find(key, language) ?? (m_texts.Has(key) ? "{0}" : null);
        try
        {
            return text == null ? null : string.Format(s_formatter, text, NUMBER);
        }
        catch (FormatException)
        {
            return null;
        }
    }

    [GeneratedRegex(@"(?<!\w)(\w{3,}) \1(?!\w)")]
    private static partial Regex Twice();

    /// <summary>A second part tells which of several effects is meant.</summary>
    [GeneratedRegex(@"@([^@:]+)(:\d{1,4})?@")]
    private static partial Regex Placeholder();
}
