/*
 * Reads the card texts from a tab-separated file and turns a description into one plain line.
 * Describe strips the tags, then replaces each @...@ mark by a number from the card's effects or
 * by what the mark itself holds, and last turns written \n into blanks. A key that occurs twice in
 * the file makes Read throw.
 */
using System.Text.RegularExpressions;
using com.corvane.zep.data;

namespace Corvane.ZEP.Dev;

internal static partial class CardTexts
{
    /// <summary>The English names and descriptions of all cards, by their keys.</summary>
    public static Dictionary<string, string> Read(string content)
        => File.ReadLines(Path.Combine(content, "texts", "cards.tsv")).Select(static l => l.Split('\t')).ToDictionary(static l => l[0], static l => l[1]);

    /// <summary>What the card says, with its numbers and in one line.</summary>
    public static string Describe(CardData card, Dictionary<string, string> texts)
        => Numbers().Replace(Tags().Replace(texts.GetValueOrDefault($"CARD_DESC_{card.Id}", ""), ""), found => found.Groups[1].Value switch
        {
            "damage" => $"{Tell(card.Effects.OfType<DamageData>().FirstOrDefault()?.Damage)} damage",
            "range" when card.Effects.OfType<ShooterRangeData>().FirstOrDefault() is { } range => $"{Tell(range.RangeMin)}-{Tell(range.RangeMax)}",
            "resistance" => Tell(card.Effects.OfType<BoostResistanceData>().FirstOrDefault()?.Boost),
            var other => other[(other.IndexOf('=', StringComparison.Ordinal) + 1)..],
        }).Replace("\\n", " ", StringComparison.Ordinal);

    /// <summary>
    /// A value that is missing or isn't a constant has no single number to show, so the text reads
    /// "some damage".
    /// </summary>
    private static string Tell(DynamicValue? value) => value is ConstIntegerValue number ? $"{number.Value}" : "some";

    [GeneratedRegex("<[^>]*>")]
    private static partial Regex Tags();

    [GeneratedRegex("@([^@]*)@")]
    private static partial Regex Numbers();
}
