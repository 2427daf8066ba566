using com.corvane.zep.data;
using Corvane.ZEP.LocalServer.Fights;
using Corvane.ZEP.Rules;

namespace ServerTrials;

/// <summary>A small card set for fights. A card and its one printing have the same number.</summary>
internal sealed class CardBox
{
    private readonly Dictionary<CardDataId, IReadOnlyList<CardRule>> m_rules = [];

    public CardBox()
    {
        foreach (var relic in Enum.GetValues<OvrinType>())
            Add(new OvrinCardData { Id = 8000 + (uint)relic, OvrinType = relic });
        Add(new AoeCardData { Id = 190, AoeType = AoeType.Prism, AoeSubType = AoeSubType.Prism_AP });
        Add(new AoeCardData { Id = 45, AoeType = AoeType.Prism, AoeSubType = AoeSubType.Prism_Draw });
        Add(new AoeCardData { Id = 589, AoeType = AoeType.Prism, AoeSubType = AoeSubType.Prism_Damage });
        AddDamageSpell(1565, cost: 0, damage: 1);
    }

    public GameRecords Records { get; } = new();

    public FightCards Cards => new(Records, m_rules);

    public T Add<T>(T card, string? rules = null) where T : CardData
    {
        Records.Cards.Add(card.Id, card);
        Records.TradingCards.Add(card.Id.Value, new(card.Id.Value, card.Id, isMain: true, isFoil: false));
        if (rules != null)
            m_rules.Add(card.Id, CardRuleReader.Read(System.Text.Encoding.UTF8.GetBytes(rules.Replace('\'', '"'))));
        return card;
    }

    public SummonCardData AddSummon(uint id, int cost, int attack, int life, int movement, string? rules = null) => Add(new SummonCardData
    {
        Id = id, CostAP = cost, Attack = attack, Life = life, MovementPoint = movement, CastTarget = CastTarget.EmptyAlliedSpawnCells,
    }, rules);

    public void AddDamageSpell(uint id, int cost, int damage) => Add(new SpellCardData
    {
        Id = id, CostAP = cost, CastTarget = CastTarget.OpponentSummon, Effects = [new DamageData(new ConstIntegerValue(damage))],
    });
}
