/*
 * Finds evolutive cards and card variants by their own identifiers or by a card that belongs to
 * them. Both ways of loading from an archive end in the Initialize that takes two collections,
 * which reads each record and fills four dictionaries. Initialized turns true only when that has
 * gone through to its end, and the lookups are meant for afterwards. GetOfferingByOrigin works
 * from the same stored cards and turns their levels round into a table by offering.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Core.Archives;

namespace Corvane.ZEP.CardViews;

public partial class EvolutiveCardAsset : SerializableData<EvolutiveCardData>
{
    [Authored] private uint m_uuid;

    public EvolutiveCardId Id => m_uuid;

    public override string GetFileName() => $"evolutiveCards/{m_uuid}.json";
}

/// <summary>The evolutive cards and, as variants, the cards of their levels.</summary>
public sealed class EvolutiveCardDictionary
{
    private readonly Dictionary<EvolutiveCardId, EvolutiveCardAsset> m_cards = [];
    /// <summary>
    /// Has an entry for each level's card, so several keys can lead to one asset.
    /// </summary>
    private readonly Dictionary<CardDataId, EvolutiveCardAsset> m_cardsByTradingCard = [];
    private readonly Dictionary<CardVariantId, CardVariantAsset> m_cardVariants = [];
    /// <summary>
    /// Several cards can share one variant here, because each identifier in its CardIds becomes a
    /// key.
    /// </summary>
    private readonly Dictionary<CardDataId, CardVariantAsset> m_cardVariantsByCard = [];

    /// <summary>
    /// Stays false while loading runs and after a load that failed, even though some entries may
    /// already be in the dictionaries.
    /// </summary>
    public bool Initialized { get; private set; }

    /// <summary>From an open archive; false when it lacks one of the two kinds.</summary>
    public bool Initialize(string archive)
        => Initialize(AssetBundleManager.LoadAllAssetsImmediate<EvolutiveCardAsset>(archive), AssetBundleManager.LoadAllAssetsImmediate<CardVariantAsset>(archive));

    /// <summary>The same while the frames go on; <see cref="Initialized"/> tells how it ended.</summary>
    public IEnumerator InitializeAsync(string archive)
    {
        // Both loads are started before either is waited for, so they can overlap.
        var loadingCards = AssetBundleManager.LoadAllAssets<EvolutiveCardAsset>(archive);
        var loadingVariants = AssetBundleManager.LoadAllAssets<CardVariantAsset>(archive);
        yield return loadingCards;
        yield return loadingVariants;
        var cards = loadingCards.GetAllAssets<EvolutiveCardAsset>();
        var variants = loadingVariants.GetAllAssets<CardVariantAsset>();
        // Reads the records ahead, so that the check below can see whether one is missing before
        // it chooses how to fill the dictionaries.
        yield return GameDataSerialization.LoadData(cards);
        yield return GameDataSerialization.LoadData(variants);
        if (cards.Any(c => c.Data == null) || variants.Any(v => v.Data == null))
            Initialize(cards, variants); // tells which one; it may look for the file again, which only the main thread does
        else
            yield return Operation.Beside(() => Initialize(cards, variants));
    }

    /// <summary>
    /// Stops at the first bad asset and takes nothing back. It is meant to succeed once: a second
    /// call with the same cards ends at the first one, whose identifier is already taken.
    /// </summary>
    public bool Initialize(IReadOnlyCollection<EvolutiveCardAsset>? cards, IReadOnlyCollection<CardVariantAsset>? variants)
    {
        // Null and empty count alike, and both collections are checked before anything is stored.
        if (cards is not { Count: > 0 } || variants is not { Count: > 0 })
            return false;
        foreach (var card in cards)
        {
            card.LoadData();
            if (card.Data == null)
            {
                EngineLog.Error($"[EvolutiveCardDictionary] Failed to load card data for card named '{card.Name}'.");
                return false;
            }
            // The identifier is claimed before the levels are entered, so a card refused as a twin
            // can't redirect the cards of the one already there.
            if (!m_cards.TryAdd(card.Id, card))
                return TellTwins("card", card.Id, card);
            // The indexer overwrites, so a card named by two evolutive cards belongs to the later
            // one, without a line in the log.
            foreach (var level in card.Data.Levels)
                m_cardsByTradingCard[level.RelatedCardId] = card;
        }
        foreach (var variant in variants)
        {
            variant.LoadData();
            if (variant.Data == null)
            {
                EngineLog.Error($"[EvolutiveCardDictionary] Failed to load card variant data for card named '{variant.Name}'.");
                return false;
            }
            if (!m_cardVariants.TryAdd(variant.Id, variant))
                return TellTwins("card variant", variant.Id, variant);
            foreach (var card in variant.Data.CardIds)
                m_cardVariantsByCard[card] = variant;
        }
        // Reached only when both loops have ended without a refusal.
        return Initialized = true;
    }

    public EvolutiveCardAsset? GetCard(EvolutiveCardId id) => m_cards.GetValueOrDefault(id);
    public EvolutiveCardAsset? GetCardByTradingCard(CardDataId id) => m_cardsByTradingCard.GetValueOrDefault(id);
    public CardVariantAsset? GetCardVariant(CardVariantId id) => m_cardVariants.GetValueOrDefault(id);
    public CardVariantAsset? GetCardVariantByCardId(CardDataId id) => m_cardVariantsByCard.GetValueOrDefault(id);
    /// <summary>
    /// A live view of the dictionary, not a copy.
    /// </summary>
    public IEnumerable<EvolutiveCardAsset> GetEvolutiveCards() => m_cards.Values;
    public IEnumerable<CardVariantAsset> GetCardVariants() => m_cardVariants.Values;

    /// <summary>Which level of which card gives an offering. Of several the last counts.</summary>
    public Dictionary<OfferingId, (EvolutiveCardAsset Card, int Level)> GetOfferingByOrigin()
    {
        // Made anew at each call, so the caller may keep or change it, and should hold on to it
        // rather than ask for each offering.
        var origins = new Dictionary<OfferingId, (EvolutiveCardAsset, int)>();
        foreach (var card in m_cards.Values)
        {
            // Levels count from 0. An offering listed under entries 0 and 2 of one card is first
            // stored with level 0 and then overwritten with level 2.
            for (int level = 0; level < card.Data!.Levels.Count; level++)
            {
                foreach (var offering in card.Data.Levels[level].Offerings)
                    origins[offering] = (card, level);
            }
        }
        return origins;
    }

    /// <summary>
    /// Returns false so that Initialize can log and refuse in one statement.
    /// </summary>
    private static bool TellTwins(string kind, object id, DataAsset second)
    {
        EngineLog.Error($"[EvolutiveCardDictionary] '{second.Name}' is the second {kind} with the identifier {id}.");
        return false;
    }
}
