using com.corvane.zep.data;
using Corvane.Logging;

namespace Corvane.ZEP.Cards;

/// <summary>What the rules of decks and collections ask about cards. Made once, when all records are there.</summary>
public sealed class CardCatalogue
{
    private readonly GameRecords m_records;
    private readonly Dictionary<CardDataId, TradingCard> m_main = [];
    private readonly Dictionary<CardDataId, CardVariantData> m_variants = [];
    private readonly Dictionary<CardDataId, EvolutiveCardId> m_levelUpOnly = [];
    private readonly Dictionary<TradingCardId, OfferingSheetId> m_unlockedPerSheet = [];

    public CardCatalogue(GameRecords records)
    {
        m_records = records;
        foreach (var card in records.TradingCards.Values.Where(c => c.IsMain))
            m_main[card.DataId] = card;
        foreach (var variant in records.CardVariants.Values)
        {
            foreach (var card in variant.CardIds)
                m_variants[card] = variant;
        }
        BaseTradingCards = records.EvolutiveCards.Values.Where(c => c.Levels.Count > 0).Select(c => c.Levels[0].RelatedCardId).ToHashSet();
        foreach (var card in records.EvolutiveCards.Values)
            FindLevelUpCards(card);
        foreach (var sheet in records.OfferingSheets.Values)
        {
            foreach (var card in (sheet.CompletionReward as CardListRewardItemData)?.TradingCardIds ?? [])
                m_unlockedPerSheet[card] = sheet.Id;
        }
        PresetTradingCards = records.DeckPresets.Values.Where(d => d.UnlockedDeck).SelectMany(d => d.TradingCardIds).ToHashSet();
        PresetCards = PresetTradingCards.Select(GetCardData).OfType<CardData>().Select(c => c.Id).ToHashSet();
    }

    public DeckConfigData Configuration => m_records.DeckConfiguration;

    public IEnumerable<CardData> Cards => m_records.Cards.Values;

    /// <summary>The cards with which evolutive cards begin.</summary>
    public IReadOnlySet<CardDataId> BaseTradingCards { get; }

    /// <summary>The cards that only come with a level of an evolutive card.</summary>
    public IReadOnlyDictionary<CardDataId, EvolutiveCardId> LevelUpOnlyTradingCards => m_levelUpOnly;

    /// <summary>The cards that come with a finished sheet of offerings.</summary>
    public IReadOnlyDictionary<TradingCardId, OfferingSheetId> UnlockedCardsPerSheet => m_unlockedPerSheet;

    /// <summary>The cards of the decks that come with a god.</summary>
    public IReadOnlySet<TradingCardId> PresetTradingCards { get; }

    public IReadOnlySet<CardDataId> PresetCards { get; }

    public TradingCard? GetTradingCard(TradingCardId id) => m_records.TradingCards.GetValueOrDefault(id);

    public CardData? GetCardData(CardDataId id) => m_records.Cards.GetValueOrDefault(id);

    public CardData? GetCardData(TradingCardId id) => GetTradingCard(id) is { } card ? GetCardData(card.DataId) : null;

    public TradingCard? GetMainTradingCard(CardDataId id) => m_main.GetValueOrDefault(id);

    /// <summary>Whether chance may bring a card: in packets, drafts and rewards.</summary>
    public bool IsDrawn(CardData card)
        => card is { IsDropable: true, IsToken: false, IsDebugCard: false, Exclusivity: ExclusivityType.None } and (SummonCardData or SpellCardData or AoeCardData)
            && card.ExtensionId.Value != 0 && !m_levelUpOnly.ContainsKey(card.Id);

    public EvolutiveCardData? GetEvolutiveCard(EvolutiveCardId id) => m_records.EvolutiveCards.GetValueOrDefault(id);

    /// <summary>The variant that lists a card, which only cards of evolutive cards have.</summary>
    public CardVariantData? GetCardVariant(CardDataId id) => m_variants.GetValueOrDefault(id);

    public OfferingData? GetOffering(OfferingId id) => m_records.Offerings.GetValueOrDefault(id);

    private void FindLevelUpCards(EvolutiveCardData evolutive)
    {
        foreach (var level in evolutive.Levels)
        {
            if (!BaseTradingCards.Contains(level.RelatedCardId))
                m_levelUpOnly[level.RelatedCardId] = evolutive.Id;
            // Only the first offering of a level can bring a card that is had in no other way.
            if (level.Offerings.Count == 0)
                continue;
            var offering = GetOffering(level.Offerings[0]);
            if (offering == null)
                Log.Error($"pas d'offering {level.Offerings[0]}");
            else if (offering.Details is CardGainOfferingDetailsData gain)
                m_levelUpOnly[gain.CardId] = evolutive.Id;
        }
    }
}
