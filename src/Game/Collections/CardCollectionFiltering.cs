using System.Text;
using System.Text.RegularExpressions;
using com.corvane.zep.data;
using Corvane.ZEP.Cards;
using Corvane.ZEP.CardViews;

namespace Corvane.ZEP.Collections;

/// <summary>The order of the collection, and what its search reads.</summary>
public static class CardCollectionFiltering
{
    public static IComparer<TradingCardAsset> CardActionPointOrder { get; } = new CardActionPointOrderer();

    /// <summary>By cost, then by name; printings of one card stay as they were.</summary>
    public static List<TradingCardAsset> Ordering(IEnumerable<TradingCardAsset> cards)
    {
        // Names are looked up once a card instead of once a comparison.
        var known = new Dictionary<CardDataId, SortKey>();
        return [.. cards.OrderBy(static c => c.CardData!.CostAP).ThenBy(NameOf, SortKeys.Instance)];

        SortKey NameOf(TradingCardAsset card)
        {
            if (!known.TryGetValue(card.CardDataAsset.Id, out var key))
                known[card.CardDataAsset.Id] = key = CultureInfo.InvariantCulture.CompareInfo.GetSortKey(card.CardDataAsset.DisplayName, CompareOptions.IgnoreCase);
            return key;
        }
    }

    public static bool CardWithText(TradingCardAsset card, string text) => CardWithText(card.CardDataAsset, text);

    /// <summary>Whether a text, as it is typed, stands in a card's name, family, rarity or description.</summary>
    public static bool CardWithText(CardDataAsset card, string text) => CardTexts.Of(card).Contains(CardTexts.Fold(text), StringComparison.Ordinal);

    private sealed class CardActionPointOrderer : IComparer<TradingCardAsset>
    {
        public int Compare(TradingCardAsset? x, TradingCardAsset? y)
        {
            int cost = x!.CardData!.CostAP.CompareTo(y!.CardData!.CostAP);
            return cost != 0 ? cost : string.Compare(x.CardDataAsset.DisplayName, y.CardDataAsset.DisplayName, StringComparison.InvariantCultureIgnoreCase);
        }
    }

    private sealed class SortKeys : IComparer<SortKey>
    {
        public static SortKeys Instance { get; } = new();

        public int Compare(SortKey? x, SortKey? y) => SortKey.Compare(x!, y!);
    }
}

/// <summary>
/// What can be searched of the cards, in one language and in plain letters. To compare thousands of texts by the rules of languages
/// would take longer than a frame; so the letters are made plain once, and then compared as they are.
/// </summary>
public static partial class CardTexts
{
    /// <summary>Between the texts of a card; nobody can type it.</summary>
    private const char END = '\n';

    private const CompareOptions LIKE = CompareOptions.IgnoreCase | CompareOptions.IgnoreNonSpace;

    // Letters that stand for two.
    private static readonly Dictionary<char, string> s_pairs = new() { ['œ'] = "oe", ['Œ'] = "oe", ['æ'] = "ae", ['Æ'] = "ae", ['ß'] = "ss", ['ẞ'] = "ss" };

    private static readonly Dictionary<char, string> s_letters = [];
    private static readonly Dictionary<CardDataId, string> s_texts = [];
    private static object? s_language;

    /// <summary>All of a card's texts.</summary>
    public static string Of(CardDataAsset card)
    {
        var language = GameSingleton.Instance.Language;
        if (!ReferenceEquals(language, s_language))
        {
            s_texts.Clear();
            s_language = language;
        }
        if (!s_texts.TryGetValue(card.Id, out string? text))
            s_texts[card.Id] = text = Fold(string.Join(END, Read(card)));
        return text;
    }

    /// <summary>The texts in which a card is found.</summary>
    public static IEnumerable<string> Read(CardDataAsset card)
    {
        yield return card.DisplayName;
        foreach (var family in card.Data.GetSummonFamilies())
            yield return i18n.DisplayedText(family);
        yield return i18n.DisplayedText(card.Data!.Rarity);
        // As it is seen: without the marks of bold words.
        yield return Marks.Replace(CardViewHelper.ParseCardDescription(card), "").Replace(END, ' ');
    }

    /// <summary>Without capitals and accents, where languages take letters with and without them for the same.</summary>
    public static string Fold(string text)
    {
        var plain = new StringBuilder(text.Length);
        foreach (char c in text)
        {
            if (char.IsAscii(c))
                plain.Append(char.ToLowerInvariant(c));
            else
                plain.Append(FoldLetter(c));
        }
        return plain.ToString();
    }

    [GeneratedRegex("<[^<>]*>")]
    private static partial Regex Marks { get; }

    private static string FoldLetter(char c)
    {
        if (s_letters.TryGetValue(c, out string? known))
            return known;
        string letter = c.ToString(), plain = letter;
        if (!char.IsSurrogate(c))
        {
            string basic = string.Concat(letter.Normalize(NormalizationForm.FormKD).Where(static l => CharUnicodeInfo.GetUnicodeCategory(l) != UnicodeCategory.NonSpacingMark));
            plain = new[] { "", s_pairs.GetValueOrDefault(c, basic), basic, letter }
                .First(p => CultureInfo.InvariantCulture.CompareInfo.Compare(letter, p, LIKE) == 0).ToLowerInvariant();
        }
        return s_letters[c] = plain;
    }
}
