/*
 * Gives the game one place to look up cards, boosters, gods, extensions, shop categories and
 * versions. The dictionaries are created with the singleton and have no setters, so they are
 * filled in place and a reference to one stays valid. Several are internal, and the public members
 * below pass lookups on to them.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Cards;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Versions;

namespace Corvane.ZEP.Startup;

/// <summary>The game data, filled while the intro is shown.</summary>
public partial class GameSingleton
{
    internal TradingCardDictionary TradingCards { get; } = new();
    internal EvolutiveCardDictionary EvolutiveCards { get; } = new();
    internal BoostersDictionary Boosters { get; } = new();
    internal GodDataDictionary Gods { get; } = new();
    internal ShopCategoriesDictionary ShopCategories { get; } = new();
    internal VersionDictionary Versions { get; } = new();

    public ExtensionsDictionary ExtensionsDictionary { get; } = new();
    public DungeonDataDictionary GetDungeonDictionary { get; } = new();

    public IEnumerable<TradingCardAsset> AllTradingCards => TradingCards;
    /// <summary>
    /// The filter runs anew whenever the result is walked through, so it follows later changes to
    /// the cards.
    /// </summary>
    public IEnumerable<TradingCardAsset> AllDisplayableTradingCards => TradingCards.Where(c => c.IsVisibleInCollection);
    public IEnumerable<ShopCategoryAsset> AllShopCategories => ShopCategories;

    public BoosterAsset? GetBooster(BoosterId id) => Boosters.GetBooster(id);
    public ExtensionAsset? GetExtension(ExtensionId id) => ExtensionsDictionary.GetExtension(id);
    public CardDataAsset GetCardData(CardDataId id) => TradingCards.GetCardData(id);
    public TradingCardAsset? GetTradingCard(TradingCardId id) => TradingCards.Get(id);
    /// <summary>
    /// This doesn't fall back from one kind to the other: a null from the chosen lookup goes to the
    /// caller.
    /// </summary>
    public TradingCardAsset? GetTradingCard(CardDataId id, bool foil) => foil ? GetFoilTradingCard(id) : GetMainTradingCard(id);
    public IReadOnlyList<TradingCardAsset>? GetTradingCards(CardDataId id) => TradingCards.GetAllTradingCards(id);
    public TradingCardAsset? GetMainTradingCard(CardDataId id) => TradingCards.GetMain(id);
    public TradingCardAsset? GetFoilTradingCard(CardDataId id) => TradingCards.GetFoil(id);
    public GodDataAsset? GetGodData(God god) => Gods.GetGodData(god);
    public VersionModifications GetVersionModifications(VersionId id) => Versions.Get(id);
}
