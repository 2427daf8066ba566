using com.corvane.zep.data;
using Corvane.ZEP.Rules;

namespace Corvane.ZEP.LocalServer.Fights;

/// <summary>What fights ask about cards: their records, and the rules that only the server reads.</summary>
public sealed class FightCards
{
    private static readonly IReadOnlyList<CardRule> s_noRules = [];

    private readonly GameRecords m_records;
    private readonly IReadOnlyDictionary<CardDataId, IReadOnlyList<CardRule>> m_rules;
    private readonly Dictionary<CardDataId, TradingCardId> m_printings = [];
    private readonly Dictionary<OvrinType, TradingCardId> m_relics = [];

    public FightCards(GameRecords records, IReadOnlyDictionary<CardDataId, IReadOnlyList<CardRule>> rules)
    {
        m_records = records;
        m_rules = rules;
        foreach (var printing in records.TradingCards.Values.OrderBy(p => p.Id.Value))
        {
            if (printing.IsMain || !m_printings.ContainsKey(printing.DataId))
                m_printings[printing.DataId] = printing.Id;
        }
        foreach (var relic in records.Cards.Values.OfType<OvrinCardData>().OrderByDescending(c => c.Id.Value))
            m_relics[relic.OvrinType] = PrintingOf(relic.Id);
        PresetDecks = [.. records.DeckPresets.Values.Where(d => d.Selectable && d.TradingCardIds.TrueForAll(c => DataOf(c) != null))
            .OrderBy(d => d.Id.Value)];
        Summons = [.. records.Cards.Values.OfType<SummonCardData>().Where(c => c.IsDropable && !c.IsToken && !c.IsDebugCard)
            .OrderBy(c => c.Id.Value)];
    }

    /// <summary>The decks that come with the gods.</summary>
    public IReadOnlyList<DeckPresetData> PresetDecks { get; }

    /// <summary>The summons that chance may bring, in a fixed order.</summary>
    public IReadOnlyList<SummonCardData> Summons { get; }

    public IReadOnlyDictionary<QuestId, QuestData> Quests => m_records.Quests;

    public CardData? DataOf(TradingCardId id)
        => m_records.TradingCards.TryGetValue(id, out var printing) ? m_records.Cards.GetValueOrDefault(printing.DataId) : null;

    public CardData? DataOf(CardDataId id) => m_records.Cards.GetValueOrDefault(id);

    /// <summary>The ordinary printing of a card.</summary>
    public TradingCardId PrintingOf(CardDataId id) => m_printings.GetValueOrDefault(id);

    public bool IsFoil(TradingCardId id) => m_records.TradingCards.GetValueOrDefault(id)?.IsFoil == true;

    public TradingCardId RelicOf(OvrinType type) => m_relics.GetValueOrDefault(type);

    public IReadOnlyList<CardRule> RulesOf(CardDataId id) => m_rules.GetValueOrDefault(id) ?? s_noRules;
}
