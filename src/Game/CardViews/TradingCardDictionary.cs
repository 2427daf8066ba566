/*
 * Indexes the cards by printing, by rules and by game version. InitializeCardAsync loads the rules
 * first, then the printings, and at the end notes which cards each version modifies. A failed
 * load, an asset without data or a duplicate is logged and sets InitializationFailed, which ends
 * the filling, so that flag must be checked before the lookups are relied on.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Core.Archives;

namespace Corvane.ZEP.CardViews;

/// <summary>Every card of the game, filled once at the start.</summary>
public sealed class TradingCardDictionary : IEnumerable<TradingCardAsset>
{
    private readonly Dictionary<TradingCardId, TradingCardAsset> m_tradingCards = [];
    private readonly Dictionary<CardDataId, CardDataAsset> m_cardDatas = [];
    private readonly Dictionary<CardDataId, TradingCardAsset> m_mainTradingCardDatas = [];
    private readonly Dictionary<CardDataId, TradingCardAsset> m_foilTradingCardDatas = [];
    /// <summary>
    /// All printings of one card, main and foil ones among them, in the order in which they were
    /// added.
    /// </summary>
    private readonly Dictionary<CardDataId, List<TradingCardAsset>> m_tradingCardDatasByCardId = [];
    private readonly Dictionary<VersionId, List<CardDataId>> m_modifiedCards = [];

    /// <summary>
    /// Nothing is thrown for bad data, so this is how a caller learns of it. Once true it stays
    /// true.
    /// </summary>
    public bool InitializationFailed { get; private set; }

    /// <summary>Fills the dictionary from an open archive.</summary>
    public IEnumerator InitializeCardAsync(string archive)
    {
        yield return LoadAll<CardDataAsset, CardData>(archive, "CardData", card => m_cardDatas.TryAdd(card.Id, card));
        if (!InitializationFailed)
            yield return LoadAll<TradingCardAsset, TradingCard>(archive, "TradingCard", AddTradingCard);
        if (InitializationFailed)
            yield break;
        foreach (var card in m_cardDatas.Values)
        {
            // A card that names the same version in two modifications is listed twice under it.
            foreach (var change in card.Data!.VersionModifications)
                ListOf(m_modifiedCards, change.VersionId).Add(card.Id);
        }
    }

    /// <summary>Null, with a warning, for an unknown card; so do the next three.</summary>
    public TradingCardAsset? Get(TradingCardId id) => Find(m_tradingCards, id, "trading card");

    public TradingCardAsset? GetMain(CardDataId id) => Find(m_mainTradingCardDatas, id, "card");
    public TradingCardAsset? GetFoil(CardDataId id) => Find(m_foilTradingCardDatas, id, "card");
    public IReadOnlyList<TradingCardAsset>? GetAllTradingCards(CardDataId id) => Find(m_tradingCardDatasByCardId, id, "card");

    /// <exception cref="KeyNotFoundException">The card is unknown.</exception>
    public CardDataAsset GetCardData(CardDataId id) => m_cardDatas[id];

    /// <exception cref="KeyNotFoundException">No card names the version.</exception>
    public IReadOnlyList<CardDataId> GetVersionModifications(VersionId version) => m_modifiedCards[version];

    public IEnumerable<CardDataAsset> GetCardDatas() => m_cardDatas.Values;

    /// <summary>
    /// Replaces an entry with the same number, where loading would refuse it. Only the two tables
    /// by number change: GetMain, GetFoil, GetAllTradingCards and GetVersionModifications don't
    /// learn of the card.
    /// </summary>
    public void AddCard(TradingCardAsset card, CardDataAsset data)
    {
        m_tradingCards[card.Id] = card;
        m_cardDatas[data.Id] = data;
    }

    public IEnumerator<TradingCardAsset> GetEnumerator() => m_tradingCards.Values.GetEnumerator();

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();

    /// <summary>
    /// Loads the assets, then their data, and only then hands them to add, which may need that data
    /// for its keys. The add function returns false for a duplicate.
    /// </summary>
    private IEnumerator LoadAll<TAsset, TRecord>(string archive, string kind, Func<TAsset, bool> add)
        where TAsset : SerializableData<TRecord>
        where TRecord : class
    {
        var loading = AssetBundleManager.LoadAllAssets<TAsset>(archive);
        yield return loading;
        if (loading.Error != null)
        {
            Fail($"[Initialization] Failed to load {kind}Asset assets.");
            yield break;
        }
        var assets = loading.GetAllAssets<TAsset>();
        yield return GameDataSerialization.LoadData(assets);
        // One asset without data fails the whole kind, before any of its assets is added.
        if (Array.Find(assets, a => a.Data.Gone()).Is(out TAsset? empty))
        {
            Fail($"[Initialization] Failed to load {(kind == "CardData" ? "CardDataAsset" : kind)} data '{empty.Name}'.");
            yield break;
        }
        TAsset? twin = null;
        // The search does the adding: Find calls add on each asset until one is refused. With the
        // numbers 5, 7 and 5 the third becomes the twin, and whatever follows it is not added.
        yield return Operation.Beside(() => twin = Array.Find(assets, a => !add(a)));
        if (twin != null)
            Fail($"[Initialization] The {kind} asset '{twin.Name}' is the second one for its number, or for its card.");
    }

    /// <summary>False for a second printing of a number, and for a second main or foil one of a card.</summary>
    private bool AddTradingCard(TradingCardAsset card)
    {
        // The rules must have their data by now; without it this throws instead of returning
        // false.
        var data = card.CardData!.Id;
        if (!m_tradingCards.TryAdd(card.Id, card))
            return false;
        ListOf(m_tradingCardDatasByCardId, data).Add(card);
        // A printing can be main and foil at once and then stands in both tables. One that is
        // refused here stays in the tables filled above, as nothing is taken back; the caller
        // fails the initialization instead.
        return (!card.Data!.IsMain || m_mainTradingCardDatas.TryAdd(data, card)) && (!card.Data.IsFoil || m_foilTradingCardDatas.TryAdd(data, card));
    }

    private void Fail(string message)
    {
        EngineLog.Error(message);
        InitializationFailed = true;
    }

    /// <summary>
    /// Returns the stored list itself, so what the caller adds goes into the table.
    /// </summary>
    private static List<T> ListOf<TKey, T>(Dictionary<TKey, List<T>> lists, TKey key) where TKey : notnull
    {
        if (!lists.TryGetValue(key, out var list))
            lists.Add(key, list = []);
        return list;
    }

    private static T? Find<TKey, T>(Dictionary<TKey, T> cards, TKey id, string kind) where TKey : notnull where T : class
    {
        if (cards.TryGetValue(id, out var found))
            return found;
        EngineLog.Warning($"[TradingCardDictionary] Unknown {kind} with id {id}.");
        return null;
    }
}
