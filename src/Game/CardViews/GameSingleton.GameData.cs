using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Versions;

namespace Corvane.ZEP;

public partial class GameSingleton
{
    // Cards that the server has and this version doesn't.
    private readonly HashSet<TradingCardId> m_strangers = [];

    // All are empty until the initialisation fills them.
    public TradingCardDictionary TradingCardDictionary { get; } = new();
    public EvolutiveCardDictionary EvolutiveCardDictionary { get; } = new();
    public BoostersDictionary BoostersDictionary { get; } = new();
    public ExtensionsDictionary ExtensionsDictionary { get; } = new();
    public GodDataDictionary GodDataDictionary { get; } = new();
    public GodUIAssetDictionnary GodUIAssetDictionnary { get; } = new();
    public ShopCategoriesDictionary ShopCategoriesDictionary { get; } = new();
    public VersionDictionary VersionDictionary { get; } = new();
    public DungeonDataDictionary DungeonDataDictionary { get; } = new();

    public IEnumerable<TradingCardAsset> AllDisplayableTradingCards => TradingCardDictionary.Where(c => c.IsVisibleInCollection);

    public TradingCardAsset? GetTradingCard(TradingCardId id) => TradingCardDictionary.Get(id);

    /// <summary>A fight goes on with whatever the server plays: a stand-in takes the place of an unknown card. Null for no card.</summary>
    public TradingCardAsset? GetCardOfFight(TradingCardId id)
    {
        if (id.Value == 0)
            return null;
        if (!m_strangers.Contains(id) && GetTradingCard(id).Is(out TradingCardAsset? known))
            return known;
        m_strangers.Add(id);
        return ZepMain.PrefabFactory == null ? null : GetTradingCard(ZepMain.PrefabFactory.StrangerTradingCardId);
    }

    /// <summary>All printings of a card; null for an unknown one.</summary>
    public IReadOnlyList<TradingCardAsset>? GetTradingCards(CardDataId id) => TradingCardDictionary.GetAllTradingCards(id);

    public TradingCardAsset? GetMainTradingCard(CardDataId id) => TradingCardDictionary.GetMain(id);

    public EvolutiveCardAsset? GetEvolutiveCard(EvolutiveCardId id) => EvolutiveCardDictionary.GetCard(id);

    /// <summary>The one that has a card among its levels.</summary>
    public EvolutiveCardAsset? GetEvolutiveCardByCardId(CardDataId id) => EvolutiveCardDictionary.GetCardByTradingCard(id);

    public CardVariantAsset? GetCardVariantByCardId(CardDataId id) => EvolutiveCardDictionary.GetCardVariantByCardId(id);

    public BoosterAsset? GetBooster(BoosterId id) => BoostersDictionary.GetBooster(id);

    public GodDataAsset? GetGodData(God god) => GodDataDictionary.GetGodData(god);

    /// <summary>Null for a version that changed no card.</summary>
    public VersionModifications? GetVersionModifications(VersionId version) => VersionDictionary.Find(version);
}
