/*
 * Tests the search and filters of the collection page against a second, slower reckoning of the
 * same answer kept here. For each language the one test renames a crowd of cards, opens the page,
 * reads the texts of the cards and sorts them as the page should. It then types each question and
 * compares FilteredCards with the cards IsFound lets through. Afterwards CheckFilters sets random
 * filters, with its expected list built from the same texts and counts. Each round must end at the
 * main menu, because the next one opens the collection from there.
 */
using System.Globalization;
using System.Text.RegularExpressions;
using com.corvane.zep.data;
using Corvane.ZEP.Cards;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Collections;
using Corvane.ZEP.Core.Texts;
using Corvane.ZEP.Menus;

namespace Game.Tests.Collections;

/// <summary>What is typed into the search of five thousand cards finds what a plain look through their texts finds.</summary>
public sealed partial class CollectionSearchTests : IDisposable
{
    private const int CARDS = 5000;

    // In all languages the same.
    private static readonly string[] s_numbers =
    [
        "AP=3", "ap:2-4", "PA=5+", "ATT=2", "at=3-", "MP=4", "pm=0", "HP=2-3", "PV=6+", "NB=0", "nb:2+", "AP=5-3", "AP=99999999999", "AP=", " ", "\"",
    ];

    /// <summary>
    /// The keys are the codes given to ChangeLanguage. The words mix case, missing accents ("dano"
    /// beside "daño"), closed and unclosed quotes, and words joined with a condition. Keep those
    /// that find nothing few, as the test ends with a lower limit on finds.
    /// </summary>
    private static readonly Dictionary<string, string[]> s_words = new()
    {
        ["EN"] = ["fox", "ARMOUR", "plant ap=1", "\"one of your\"", "\"of your creatures", "trap gold", "common nb=3", "zzz", "e", "back to your hand", "damage 2", "infinite", "thornel", "x"],
        ["FR"] = ["creature", "CRÉATURE", "degats", "dégâts pa=2", "\"de tes\"", "piege", "coeur", "or", "l'adversaire", "é", "main", "commune nb=1+", "renard", "a"],
        ["RU"] = ["существо", "СУЩЕСТВО ap=2", "урон", "ещё", "еще", "й", "и", "\"на поле\"", "золотая", "ловушка", "лиса", "рука", "брон", "ъ"],
        ["ES"] = ["criatura", "daño", "dano", "DAÑO pa=3", "\"tus criaturas\"", "mano", "trampa", "oro", "común", "comun", "zorro", "él", "vida", "ñ"],
        ["BR"] = ["criatura", "mao", "mão", "ação", "acao ap=1+", "\"suas criaturas\"", "armadilha", "ouro", "comum nb=0", "coração", "dano", "raposa", "vida", "ç"],
    };

    private readonly GameBench m_game = new(GraphicsMode.None, cards: true);
    /// <summary>
    /// With a fixed seed the same filters are drawn in each run, so a failure can be repeated.
    /// Adding or moving a draw changes all that follow.
    /// </summary>
    private readonly Random m_random = new(7);

    public void Dispose() => m_game.Dispose();

    [Fact]
    public void The_search_finds_what_a_plain_look_through_the_texts_finds()
    {
        m_game.SignIn();
        m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
        var crowd = CardCrowd.Make(CARDS);
        var counts = CardCrowd.Count(crowd);
        int found = 0, asked = 0;
        foreach (var (language, words) in s_words)
        {
            GameSingleton.Instance.ChangeLanguage(language);
            m_game.Until(() => GameSingleton.Instance.Language!.Code == language);
            m_game.Bench.Frames(5);
            CardCrowd.Name(crowd);
            m_game.Click(m_game.See<MainMenuUI>(UIMenu.MainMenuUI), "collectionButton");
            var page = m_game.See<CardCollectionUI_Mobile>(UIMenu.CardCollectionUI);
            page.ShowAllCards();
            page.SetCards([.. crowd], counts, []);
            // Read yields its texts lazily, so ToList keeps them; otherwise the descriptions would
            // be parsed anew for each question.
            var texts = crowd.ToDictionary(static c => c.Id, static c => Read(c.CardDataAsset).ToList());
            // Cards are ordered by cost, then by name. The sort is stable, so cards equal in both
            // stay as they are in the crowd, and the page must keep them so, too.
            var sorted = crowd.OrderBy(static c => c.CardData!.CostAP).ThenBy(static c => c.CardDataAsset.DisplayName, StringComparer.InvariantCultureIgnoreCase).ToList();
            Assert.Equal(sorted, page.FilteredCards);
            foreach (string question in words.Concat(s_numbers))
            {
                // A card must satisfy all words: "plant ap=1" asks for a text and a cost. A lone
                // space holds no word, so all cards are expected. FindAll keeps the sorted order.
                var expected = sorted.FindAll(c => Words.Matches(question).All(w => IsFound(w.Value.Trim('"'), c, texts[c.Id], counts[c.Id])));
                Type(page, question);
                // One card that only one of the lists has, for the message. If just the order
                // differs this is null, and the next assertion fails instead.
                var other = expected.Except(page.FilteredCards).Concat(page.FilteredCards.Except(expected)).FirstOrDefault();
                Assert.True(other == null, $"{language} {question}: {expected.Count} cards, not {page.FilteredCards.Count}, as for {(other == null ? "" : string.Join('|', texts[other.Id]))}");
                Assert.Equal(expected, page.FilteredCards);
                found += expected.Count > 0 ? 1 : 0;
                asked++;
            }
            Type(page, "");
            Assert.Equal(CARDS, page.FilteredCards.Count);
            for (int i = 0; i < 12; i++)
                CheckFilters(page, sorted, counts, texts);
            m_game.Bench.Key(Key.Escape);
            m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
        }
        // Guards against agreement on nothing. Five languages with 14 words and 16 shared
        // questions make 150, so more than 105 must find a card.
        Assert.True(asked >= 100 && found > asked * 0.7, $"only {found} of {asked} questions find anything");
    }

    /// <summary>
    /// A word may hold quoted parts with spaces in them, and a quote left open runs to the end: "of
    /// your creatures with only its first quote is one word.
    /// </summary>
    [GeneratedRegex("""(?:"[^"]*(?:"|$)|[^\s"])+""")]
    private static partial Regex Words { get; }

    /// <summary>
    /// The first number takes at most nine digits, so it fits an int. In AP=99999999999 the last
    /// two digits fall into the fourth group and are ignored without a sign before them, which
    /// leaves a cost of 999999999 to look for.
    /// </summary>
    [GeneratedRegex(@"^(AP|PA|ATT|AT|MP|PM|HP|PV|NB)[=:](\d{1,9})([-+]?)(\d*)$", RegexOptions.IgnoreCase)]
    private static partial Regex Condition { get; }

    private static bool IsFound(string word, TradingCardAsset card, List<string> texts, int copies)
    {
        var condition = Condition.Match(word);
        if (!condition.Success)
            return texts.Exists(t => CultureInfo.InvariantCulture.CompareInfo.IndexOf(t, word, CompareOptions.IgnoreCase | CompareOptions.IgnoreNonSpace) >= 0);
        var summon = card.CardData as SummonCardData;
        // Without summon data the value is null for attack, movement and life. Comparisons with
        // null are false, so even "pm=0" doesn't find such a card.
        int? value = condition.Groups[1].Value.ToUpperInvariant() switch
        {
            "AP" or "PA" => card.CardData!.CostAP,
            "ATT" or "AT" => summon?.Attack,
            "MP" or "PM" => summon?.MovementPoint,
            "HP" or "PV" => summon?.Life,
            _ => copies,
        };
        int from = int.Parse(condition.Groups[2].Value, CultureInfo.InvariantCulture);
        // "PA=5+" is five or more, "at=3-" three or less, "ap:2-4" two to four, and "AP=5-3"
        // matches nothing. The open "-" must come before the last case, which parses the second
        // number and would throw without one.
        return (condition.Groups[3].Value, condition.Groups[4].Value) switch
        {
            ("", _) => value == from,
            ("+", _) => value >= from,
            ("-", "") => value <= from,
            (_, var to) => value >= from && value <= int.Parse(to, CultureInfo.InvariantCulture),
        };
    }

    /// <summary>Some filters at once, chosen by a lot, and sometimes a word.</summary>
    private void CheckFilters(CardCollectionUI_Mobile page, List<TradingCardAsset> cards, Dictionary<TradingCardId, int> counts, Dictionary<TradingCardId, List<string>> texts)
    {
        // Nullable values let Maybe return null for "no filter", which differs from God.None, a
        // choice of its own.
        var gods = ZepMain.DeckConfiguration!.AvailableGods.Append(God.None).Select(static g => (God?)g).ToArray();
        God? god = Maybe(gods);
        CardRarity? rarity = Maybe(Enum.GetValues<CardRarity>().Select(static r => (CardRarity?)r).ToArray());
        CardFilterType? owned = Maybe<CardFilterType?>(CardFilterType.MY_CARDS, CardFilterType.MISSING_CARDS);
        int? cost = Maybe<int?>(0, 1, 2, 3, 4, 5, 6, 7);
        string? word = Maybe("a", "\"", "nb=2");
        var (creatures, spells, foils, others) = (m_random.Next(4) > 0, m_random.Next(4) > 0, m_random.Next(4) > 0, m_random.Next(4) > 0);

        var list = GameBench.Find<DropDownGod>(page, "godDropDown");
        var rarities = Below<DropDownRarity>(page)[0];
        // The page keeps the filters of the round before, so both lists go back to their default
        // before a value is perhaps chosen.
        list.SelectDefault();
        rarities.SelectDefault();
        if (god is { } g)
            list.SelectGod(g);
        if (rarity is { } r)
            rarities.SelectRarity(r);
        Below<DropDownCardType>(page)[0].SelectFilter(owned ?? CardFilterType.ALL_CARDS);
        var costs = Below<CardCostFilterRadio>(page).ConvertAll(static c => c.Get<Toggle>()!);
        costs.ForEach(static t => t.IsOn = false);
        // The cost serves as an index, so the toggles must be found in the order 0 to 7.
        if (cost is { } n)
            costs[n].IsOn = true;
        page.FilterCreature(creatures);
        page.FilterSpell(spells);
        page.FilterFoilCards(foils);
        page.FilterNonFoilCards(others);
        Type(page, word ?? "");

        // Cost 7 stands for seven and more, the lower ones for exactly that cost. The order is
        // compared, too, as the cards come in sorted.
        var expected = cards.FindAll(c => (god == null || c.CardData!.GodType == god) && (rarity == null || c.CardData!.Rarity == rarity)
            && (owned == null || counts[c.Id] > 0 == (owned == CardFilterType.MY_CARDS)) && (cost == null || (cost == 7 ? c.CardData!.CostAP >= 7 : c.CardData!.CostAP == cost))
            && (c.CardData is SummonCardData ? creatures : spells) && (c.Data!.IsFoil ? foils : others)
            && (word == null || IsFound(word.Trim('"'), c, texts[c.Id], counts[c.Id])));
        string chosen = $"{god} {rarity} {owned} cost {cost} {creatures} {spells} {foils} {others} {word}";
        Assert.True(expected.SequenceEqual(page.FilteredCards), $"{chosen}: {expected.Count} cards, not {page.FilteredCards.Count}");
    }

    /// <summary>
    /// Gives default two times out of three, so that several filters seldom meet and the expected
    /// lists aren't mostly empty.
    /// </summary>
    private T? Maybe<T>(params T[] values) => m_random.Next(3) > 0 ? default : values[m_random.Next(values.Length)];

    private static List<T> Below<T>(CardCollectionUI_Mobile page) where T : Component
    {
        var found = new List<T>();
        page.SceneObject.AllBelow(found, inactive: true);
        return found;
    }

    private static IEnumerable<string> Read(CardDataAsset card)
    {
        yield return card.DisplayName;
        foreach (var family in card.Data.GetSummonFamilies())
            yield return i18n.DisplayedText(family);
        yield return i18n.DisplayedText(card.Data!.Rarity);
        // Tags are cut out, and line breaks become spaces so that a quoted phrase is found across
        // two lines.
        yield return Regex.Replace(CardViewHelper.ParseCardDescription(card), "<.*?>", "").Replace('\n', ' ');
    }

    private static void Type(CardCollectionUI_Mobile page, string text)
        => GameBench.Find<TextField>(page, "researchField").Value = text;
}
