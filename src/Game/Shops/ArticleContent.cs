/*
 * Collects what one unit of an offer holds and turns it into lines of text. ArticleContent adds up
 * boosters and cards by id and keeps each customisation and god once. GetContentDisplayList lets
 * ShopHelper group the sums by booster type and card rarity, and applies the quantity only while
 * it writes the lines, so the stored content fits any quantity.
 */
using com.corvane.zep.data;
using Corvane.ZEP.CardViews;

namespace Corvane.ZEP.Shops;

/// <summary>Counts what a bundle holds, by the kinds that players know.</summary>
public static class ShopHelper
{
    private const int CARDS_IN_BOOSTER = 5;

    public static BoosterCount GetBoosterCount(IReadOnlyDictionary<BoosterId, int> boosters)
    {
        var count = BoosterCount.Init();
        foreach (var (id, number) in boosters)
        {
            var booster = GameSingleton.Instance.GetBooster(id);
            // An id that the game doesn't know goes to Unknown but still counts in the totals: 2
            // known packets and 1 unknown make 3 packets and 15 cards.
            if (booster != null)
                count.ByType[booster.Type] += number;
            else
                count.Unknown += number;
            count.TotalBoosters += number;
        }
        count.TotalCards = count.TotalBoosters * CARDS_IN_BOOSTER;
        return count;
    }

    public static CardCount GetCardCount(IReadOnlyDictionary<TradingCardId, int> cards)
    {
        var count = CardCount.Init();
        foreach (var (id, number) in cards)
        {
            var card = GameSingleton.Instance.GetTradingCard(id);
            // The addition reads the old value first, so the rarity must be a key already;
            // CardCount.Init sees to that.
            if (card != null)
                count.ByRarity[card.CardData!.Rarity] += number;
            else
                count.Unknown += number;
            count.Total += number;
        }
        return count;
    }

    public struct BoosterCount
    {
        public SortedDictionary<BoosterType, int> ByType { get; private set; }
        public int Unknown { get; set; }
        public int TotalBoosters { get; set; }
        public int TotalCards { get; set; }

        /// <summary>
        /// The way to get a usable value, as ByType is null in a default struct. Each type starts
        /// at 0, so adding to it finds its key, and the lines come out in the order of the enum.
        /// </summary>
        public static BoosterCount Init() => new() { ByType = new(Enum.GetValues<BoosterType>().ToDictionary(t => t, _ => 0)) };
    }

    public struct CardCount
    {
        public SortedDictionary<CardRarity, int> ByRarity { get; private set; }
        public int Unknown { get; set; }
        public int Total { get; set; }

        public static CardCount Init() => new() { ByRarity = new(Enum.GetValues<CardRarity>().ToDictionary(r => r, _ => 0)) };
    }
}

/// <summary>All that one unit of an offer holds, in the order in which it was added.</summary>
public sealed class ArticleContent
{
    /// <summary>
    /// A booster or card that is added again keeps its first place and only its number grows.
    /// </summary>
    private readonly OrderedDictionary<BoosterId, int> m_boosters = [];
    private readonly OrderedDictionary<TradingCardId, int> m_cards = [];
    private readonly List<CustomisationId> m_custos = [];
    private readonly List<God> m_gods = [];

    /// <summary>
    /// A view of the live collection, not a copy: Clear empties it for whoever still holds it.
    /// </summary>
    public IReadOnlyDictionary<BoosterId, int> Boosters => m_boosters;
    public IReadOnlyDictionary<TradingCardId, int> Cards => m_cards;
    public IReadOnlyList<CustomisationId> Custos => m_custos;
    public IReadOnlyList<God> Gods => m_gods;
    public int WheelTokens { get; private set; }
    public int Zubels { get; private set; }

    /// <summary>
    /// Counts different things, not pieces: 3 of one booster, two different cards and 50 wheel
    /// tokens make 1 + 2 + 1 = 4.
    /// </summary>
    public int ItemCount => m_boosters.Count + m_cards.Count + m_custos.Count + m_gods.Count + (WheelTokens > 0 ? 1 : 0) + (Zubels > 0 ? 1 : 0);

    /// <summary>
    /// Needed before the object is used for another offer, because the Add methods build on what is
    /// there.
    /// </summary>
    public void Clear()
    {
        m_boosters.Clear();
        m_cards.Clear();
        m_custos.Clear();
        m_gods.Clear();
        WheelTokens = Zubels = 0;
    }

    /// <summary>
    /// Adding 2 and then 3 of the same id gives 5.
    /// </summary>
    public void AddBooster(BoosterId id, int count) => m_boosters[id] = m_boosters.GetValueOrDefault(id) + count;

    public void AddCard(TradingCardId id, int count) => m_cards[id] = m_cards.GetValueOrDefault(id) + count;

    public void AddCusto(CustomisationId id)
    {
        if (!m_custos.Contains(id))
            m_custos.Add(id);
    }

    public void AddGod(God god)
    {
        if (!m_gods.Contains(god))
            m_gods.Add(god);
    }

    public void AddWheelTokens(int count) => WheelTokens += count;

    public void AddZubels(int count) => Zubels += count;

    /// <summary>A line for each kind of thing.</summary>
    public List<string> GetContentDisplayList(int quantity)
    {
        var boosters = ShopHelper.GetBoosterCount(m_boosters);
        var cards = ShopHelper.GetCardCount(m_cards);
        var lines = new List<string>();
        // Types with a count of 0 get no line, though Init made an entry for each.
        lines.AddRange(boosters.ByType.Where(b => b.Value > 0).Select(b => GameSingleton.GetText($"{LanguageConstants.PREFIX_ENUM_BOOSTER_TYPE_NB}{b.Key}", b.Value * quantity)));
        Add(i18nTextKey.SHOP_ITEM_DETAIL_UNKNOW_BOOSTERS, boosters.Unknown);
        lines.AddRange(cards.ByRarity.Where(c => c.Value > 0).Select(c => i18n.DisplayedText(c.Key, c.Value * quantity)));
        Add(i18nTextKey.SHOP_ITEM_DETAIL_UNKNOW_CARDS, cards.Unknown);
        // Multiplied like the rest: 2 customisations at quantity 3 are written as 6.
        Add(i18nTextKey.SHOP_ITEM_DETAIL_CUSTOS, m_custos.Count);
        Add(i18nTextKey.SHOP_ITEM_DETAIL_GODS, m_gods.Count);
        Add(i18nTextKey.SHOP_ITEM_DETAIL_WHEEL_TOKENS, WheelTokens);
        Add(i18nTextKey.SHOP_ITEM_DETAIL_ZUBELS, Zubels);
        return lines;

        void Add(i18nTextKey key, int count)
        {
            // Tests the count of one unit, before the quantity is applied.
            if (count > 0)
                lines.Add(GameSingleton.GetText(key, count * quantity));
        }
    }
}
