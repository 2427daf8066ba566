using com.corvane.zep.data;
using Corvane.Logging;
using Corvane.ZEP.Cards;
using Corvane.ZEP.Core.Archives;
using Corvane.ZEP.Decks;

namespace Corvane.ZEP.CardViews;

/// <summary>A deck that comes with the game.</summary>
public partial class DeckPreset : SerializableData<DeckPresetData>
{
    [Authored] private string m_uuid = "";

    public string Uuid => m_uuid;

    [Authored] public int Difficulty { get; private set; }

    public override string GetFileName() => $"deckPresets/{m_uuid}.json";
}

/// <summary>The rules of decks and the prices of cards, the preset decks, the card backs, and what cards look like.</summary>
public partial class DeckConfiguration : SerializableData<DeckConfigData>
{
    [Authored] private Dictionary<God, CachedCardFrontsPath> m_cardAssets = [];
    [Authored] private Dictionary<God, CachedCardFrontsPath> m_foilCardAssets = [];
    [Authored] private List<CardBackAsset> m_cardBacks = [];
    [Authored] private List<DeckPreset> m_deckPresets = [];
    [Authored] private Dictionary<CardRarity, CachedRarityGemPath> m_gemsRarity = [];
    [Authored] private CachedRarityGemPath m_allGems = new();
    [Authored] private List<CachedBonusPaPath> m_alliedLevels = [];
    [Authored] private List<CachedBonusPaPath> m_opponentLevels = [];

    private IReadOnlyList<Deck>? m_deckPresetCach;
    private IReadOnlyList<Deck>? m_deckPresetUnlockedCach;

    /// <summary>The cards that the preset decks are made of; set before they are asked for.</summary>
    public CardCatalogue? Cards { get; set; }

    public int MaxCardPerDeck => Data!.MaxCardPerDeck;
    public int MaxEllundicCardPerDeck => Data!.MaxEllundicCards;
    public int MaxEvolutiveCardsPerDeck => Data!.MaxInfiniteCards;
    public int MaxEvolutiveCardVersionsPerDeck => Data!.MaxInfiniteCardVersions;
    public int MaxDeck => Data!.MaxDeck;

    public IEnumerable<CardBackAsset> CardBacks => m_cardBacks.Where(IsLoaded);

    public override string GetFileName() => "config/DeckConfiguration.json";

    public int GetMaxPerDeck(CardRarity rarity) => Data!.GetMaxPerDeck(rarity);
    public int GetSellingPrice(CardRarity rarity, bool foil) => Data!.GetSellingPrice(rarity, foil);
    public int GetBuyingPrice(CardRarity rarity, bool foil) => Data!.GetBuyingPrice(rarity, foil);

    public CardBackAsset? GetCardBack(CardBackId id) => CardBacks.FirstOrDefault(b => b.Data!.Id == id);
    public CardBackAsset? GetCardBack(God god) => CardBacks.FirstOrDefault(b => b.Data!.ForGod == god);

    /// <summary>The presets that a player can choose; made once.</summary>
    public IReadOnlyList<Deck> DeckPresets => m_deckPresetCach ??= MakeDecks(d => d.Selectable, "presetDecks");

    /// <summary>The presets that come with a god; made once.</summary>
    public IReadOnlyList<Deck> DeckPresetsUnlockable => m_deckPresetUnlockedCach ??= MakeDecks(d => d.UnlockedDeck, "unlocked presetDecks");

    public IEnumerable<God> AvailableGods => DeckPresets.Select(d => d.God).Distinct();
    public Deck? GetDeckPreset(God god) => DeckPresets.FirstOrDefault(d => d.God == god);

    /// <summary>0 for a god without a preset.</summary>
    public int GetDeckPresetDifficulty(God god) => Presets().FirstOrDefault(p => p.Data!.God == god && p.Data.Selectable) is var preset && preset != null ? preset.Difficulty : 0;

    public bool IsDeckPreset(Guid id) => m_deckPresets.Exists(p => p.Uuid == id.ToString());

    /// <summary>All presets whose records can be read, also those that nobody may choose.</summary>
    public IEnumerable<DeckPreset> Presets() => m_deckPresets.Where(IsLoaded);

    /// <summary>What cards of a god look like; null when the content has nothing for them.</summary>
    public CardFronts? FrontsOf(God god, bool foil)
    {
        if (!Enum.IsDefined(god))
            throw new ArgumentOutOfRangeException(nameof(god), god, null);
        // Not every god has foil cards of his own.
        var path = foil && m_foilCardAssets.TryGetValue(god, out var own) ? own : m_cardAssets.GetValueOrDefault(god);
        return path?.LoadImmediate(AssetBundleUtility.PrefabFactories);
    }

    public SpritePath? GetSummonCardFront(God god, CardRarity rarity, TradingCardAsset card, CardVariantData? variant, bool foil)
        => FrontsOf(god, foil) is var fronts && fronts != null ? fronts.GetSummonFrontCardSprite(rarity, card.CardDataAsset.Id, variant) : null;

    public SpritePath? GetSpellCardFront(God god, bool foil) => FrontsOf(god, foil) is var fronts && fronts != null ? fronts.GetSpellFrontCardSprite() : null;

    public SpritePath? GetAoeCardFront(God god, bool foil) => FrontsOf(god, foil) is var fronts && fronts != null ? fronts.GetAoeFrontCardSprite() : null;

    public SpritePath? GetOvrinCardFront(God god, bool foil) => FrontsOf(god, foil) is var fronts && fronts != null ? fronts.GetOvrinFrontCardSprite() : null;

    public SpritePath? GetActiveTrapCardFront(bool foil)
        => FrontsOf(God.None, foil).Is(out NeutralCardAssetsDefinition? fronts) ? fronts.GetActiveTrapFrontCardSprite() : null;

    public Sprite? GetCardRarityGemSprite(God god, CardRarity rarity, bool foil)
        => FrontsOf(god, foil) is var fronts && fronts != null ? fronts.GetRarityGemSprite(rarity) : null;

    public RarityGemData? GetAllRarityGemData() => m_allGems.LoadImmediate(AssetBundleUtility.PrefabFactories);

    public RarityGemData? GetRarityGemData(CardRarity rarity)
    {
        if (!m_gemsRarity.TryGetValue(rarity, out var path))
        {
            EngineLog.Error($"rarity not handled:{rarity}");
            path = m_gemsRarity.GetValueOrDefault(CardRarity.Common);
        }
        return path?.LoadImmediate(AssetBundleUtility.PrefabFactories);
    }

    /// <summary>The look of the reserve card at a level; null, with a line in the log, past the last one.</summary>
    public CardBonusPaData? GetBonusPaData(bool allied, int index)
    {
        var levels = allied ? m_alliedLevels : m_opponentLevels;
        if (index < levels.Count)
            return levels[index].LoadImmediate(AssetBundleUtility.PrefabFactories);
        EngineLog.Error($"Out of range : {(allied ? "Allied" : "Opponent")} {index}");
        return null;
    }

    /// <summary>Lets the looks of the reserve go with their pictures, until the next fight.</summary>
    public void ForgetReserve()
    {
        foreach (var level in m_alliedLevels.Concat(m_opponentLevels))
            level.Unload();
    }

    private List<Deck> MakeDecks(Predicate<DeckPresetData> wanted, string called)
    {
        var decks = Presets().Select(p => p.Data!).Where(d => wanted(d))
            .Select(d => Deck.Preset(Cards!, d.Id, d.God, GameSingleton.GetTextOrSelf(d.Name ?? ""), d.TradingCardIds)).ToList();
        Log.Info($"[DeckConfiguration] Load {called} : {decks.Count}");
        return decks;
    }

    private static bool IsLoaded<T>(SerializableData<T> asset) where T : class
    {
        asset.LoadData();
        return !asset.Data.Gone();
    }
}
