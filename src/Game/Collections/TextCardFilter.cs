using System.Text;
using System.Text.RegularExpressions;
using com.corvane.zep.data;
using Corvane.ZEP.CardViews;

namespace Corvane.ZEP.Collections;

/// <summary>
/// A typed search: every word must be found. A word is a condition such as AP=3, ATT=2-4 or NB=0, or a text; a phrase stands in quotes.
/// </summary>
public sealed partial class TextCardFilter
{
    private readonly List<CardFilterPredicate> m_filters = [];

    /// <param name="searchText">As it was typed.</param>
    /// <param name="cardsCount">The copies that the player owns at the moment of each test.</param>
    public TextCardFilter(string searchText, Func<TradingCardId, int> cardsCount)
    {
        SearchText = searchText;
        (string Keyword, Func<TradingCardAsset, int?> Value)[] values =
        [
            ("AP|PA", static c => c.CardData!.CostAP),
            ("ATT|AT", static c => (c.CardData as SummonCardData)?.Attack),
            ("MP|PM", static c => (c.CardData as SummonCardData)?.MovementPoint),
            ("HP|PV", static c => (c.CardData as SummonCardData)?.Life),
            ("NB", c => cardsCount(c.Id)),
        ];
        foreach (string word in Split(searchText).Where(static w => w.Length > 0))
        {
            string upper = word.ToUpperInvariant(), folded = CardTexts.Fold(word);
            m_filters.Add(values.Select(v => CreateValueFilter(upper, v.Keyword, v.Value)).OfType<CardFilterPredicate>().FirstOrDefault()
                ?? (c => CardTexts.Of(c.CardDataAsset).Contains(folded, StringComparison.Ordinal)));
        }
    }

    public string SearchText { get; }

    public bool IsEmpty => m_filters.Count == 0;

    public bool Predicate(TradingCardAsset card) => m_filters.TrueForAll(f => f(card));

    /// <summary>At blanks that aren't in quotes.</summary>
    private static IEnumerable<string> Split(string text)
    {
        var word = new StringBuilder();
        bool isQuoted = false;
        foreach (char c in text)
        {
            if (c == '"')
                isQuoted = !isQuoted;
            if (isQuoted || !char.IsWhiteSpace(c))
            {
                word.Append(c);
                continue;
            }
            yield return word.ToString().Trim('"');
            word.Clear();
        }
        yield return word.ToString().Trim('"');
    }

    /// <summary>Null when the word is no condition on this value. Cards without it don't fulfil one.</summary>
    private static CardFilterPredicate? CreateValueFilter(string word, string keyword, Func<TradingCardAsset, int?> value)
    {
        var match = Regex.Match(word, $@"(?:{keyword})(?:=|:)(\d+)((?:\-\d+)|\-|\+)?", RegexOptions.CultureInvariant);
        if (!match.Success || !TryParse(match.Groups[1].Value, out int n))
            return null;
        string suffix = match.Groups[2].Value;
        if (suffix.Length > 1)
            return TryParse(suffix[1..], out int most) ? c => value(c) >= n && value(c) <= most : null;
        return suffix switch
        {
            "-" => c => value(c) <= n,
            "+" => c => value(c) >= n,
            _ => c => value(c) == n,
        };
    }

    private static bool TryParse(string digits, out int number) => int.TryParse(digits, NumberStyles.None, CultureInfo.InvariantCulture, out number);
}
