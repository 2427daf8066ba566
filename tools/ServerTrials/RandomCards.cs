using com.corvane.zep.data;
using Corvane.ZEP.LocalServer.Fights;
using Corvane.ZEP.Rules;

namespace ServerTrials;

/// <summary>Cards with rules thrown together: most make no sense, but a fight must get through with any of them.</summary>
internal sealed class RandomCards
{
    private const int CARDS = 90;
    public const uint FIRST = 5000;

    private static readonly CastTarget[] s_targets = [.. Enum.GetValues<CastTarget>().Where(t => (int)t is not 73 and not 111)];

    private static readonly RuleMoment[] s_moments =
        [.. Enum.GetValues<RuleMoment>(), RuleMoment.Played, RuleMoment.Played, RuleMoment.Arrives, RuleMoment.Dies];

    private readonly FightThrows m_throws;
    private readonly CardBox m_box = new();
    private readonly Dictionary<CardDataId, IReadOnlyList<CardRule>> m_rules = [];

    public RandomCards(ulong seed)
    {
        m_throws = new(seed);
        m_box.Add(new AoeCardData { Id = 1187, AoeType = AoeType.Seed, CastTarget = CastTarget.EmptyAlliedCellsWithNoAOE });
        for (uint id = FIRST; id < FIRST + CARDS; id++)
        {
            m_box.Add(MakeCard(id));
            if (m_throws.Below(3) > 0)
                m_rules.Add(id, [.. Enumerable.Range(0, 1 + m_throws.Below(3)).Select(_ => MakeRule())]);
        }
        Cards = new(m_box.Records, m_rules);
    }

    public FightCards Cards { get; }

    public GameRecords Records => m_box.Records;

    public FightEntrant Entrant(string? key)
        => new(key, new(), OneOf(Enum.GetValues<God>()), "",
            [.. Enumerable.Range(0, 45).Select(_ => (TradingCardId)(FIRST + (uint)m_throws.Below(CARDS)))]);

    private T OneOf<T>(params T[] of) => m_throws.OneOf(of);

    private CardData MakeCard(uint id)
    {
        CardData card = m_throws.Below(10) switch
        {
            < 6 => new SummonCardData
            {
                CastTarget = CastTarget.EmptyAlliedSpawnCells, Attack = m_throws.Below(5),
                Life = 1 + m_throws.Below(6), MovementPoint = m_throws.Below(6),
                Properties = m_throws.Below(3) == 0 ? [OneOf(Enum.GetValues<SummonProperty>())] : [],
                Families = [OneOf(SummonFamily.Wolvek, SummonFamily.Drevvin, SummonFamily.Grask)],
            },
            < 9 => new SpellCardData { CastTarget = OneOf(s_targets) },
            _ => new AoeCardData
            {
                AoeType = OneOf(AoeType.Trap, AoeType.Glyph, AoeType.Bush, AoeType.Loot, AoeType.Seed),
                CastTarget = CastTarget.EmptyAlliedCellsWithNoAOE,
            },
        };
        card.Id = id;
        card.CostAP = m_throws.Below(6);
        if (m_throws.Below(2) == 0)
            card.Effects = [MakeEffect()];
        if (m_throws.Below(5) == 0)
            card.SecondaryTarget = [OneOf(s_targets)];
        if (m_throws.Below(8) == 0)
            card.SecondaryCosts = [OneOf<SecondaryCost>(new CardCost(OneOf(Enum.GetValues<CardLocation>()),
                OneOf(Enum.GetValues<CardLocation>()), 1), new ApReserveCost(1), new AllAPConsumption())];
        return card;
    }

    private EffectData MakeEffect() => OneOf<EffectData>(
        new DamageData(MakeNumber()),
        new ShooterRangeData(new ConstIntegerValue(1), new ConstIntegerValue(1 + m_throws.Below(3))),
        new BoostResistanceData(new ConstIntegerValue(1)), new BoostMovementPoisonData(new ConstIntegerValue(1)),
        new SetPropertyData(OneOf(Enum.GetValues<SummonProperty>())), new SkellishData(), new CreateCardCounterData(0, 2, true));

    private CardRule MakeRule()
    {
        var effect = OneOf(Enum.GetValues<RuleEffect>());
        return new()
        {
            When = OneOf(s_moments), Do = effect, Value = MakeValue(effect), Until = OneOf(Enum.GetValues<RuleEnd>()),
            Coin = OneOf(CoinResult.Any, CoinResult.Any, CoinResult.Failure),
            If = m_throws.Below(6) == 0 ? [MakeFilter()] : [],
            On = m_throws.Below(2) == 0 ? [MakeFilter(), MakeFilter(), new RandomSelectionFilterData(1 + m_throws.Below(3))] : [],
        };
    }

    private DynamicValue MakeNumber() => OneOf<DynamicValue>(
        new ConstIntegerValue(m_throws.Below(4)), new ConstIntegerValue(1), new ConstIntegerValue(-1),
        new DiceValue(1, 6, 0),
        new TargetCurrentAttackValue(), new NumberOfSummonValue { ValuePerSummon = 1 }, new NumberOfCardsValue { ValuePerCard = 1 },
        new NumberOfAPValue(), new EffectHolderLastDamageReceived());

    private object? MakeValue(RuleEffect effect) => effect switch
    {
        RuleEffect.Property => OneOf<object>(new SetPropertyData(OneOf(Enum.GetValues<SummonProperty>())),
            new PropertyFilterData(PropertyFilterTypeEnum.NoneOf) { Properties = [SummonProperty.Aegrin] }),
        RuleEffect.Family => new SpecificSummonFamilyFilterData(SummonFamily.Wolvek, m_throws.Below(2) == 0),
        RuleEffect.Summon or RuleEffect.Transform
            => OneOf<object>(new RandomSummonCardFromCostFilter { ApCost = new ConstIntegerValue(m_throws.Below(6)) },
                new RandomSummonCardFromFamilyFilter(SummonFamily.Drevvin, true)),
        RuleEffect.Merge => new RandomSummonCardFromFamilyFilter(SummonFamily.Wolvek, true),
        RuleEffect.Give or RuleEffect.Fuse => new RandomSummonCardFromCostFilter(),
        RuleEffect.Area => new SpecificCardsFilter(45),
        RuleEffect.Cost => OneOf<object>(new AddCostModifier { Value = new ConstIntegerValue(-1) },
            new SetCostModifier { Value = new ConstIntegerValue(2) }),
        RuleEffect.Count => OneOf<object?>(null, new AddCardCounterModifier(), new SetCardCounterModifier(), new ResetCardCounterModifier()),
        RuleEffect.CardValues => new SummonCardData { CostAP = m_throws.Below(4), Life = 1 + m_throws.Below(4), Attack = m_throws.Below(4) },
        RuleEffect.Mark => new ConstIntegerValue(m_throws.Below(5)),
        _ => m_throws.Below(5) == 0 ? null : MakeNumber(),
    };

    private object MakeFilter() => OneOf<object>(
        new SideFilterData(OneOf(Enum.GetValues<SideFilterEnum>())), new PlayerFilterData(OneOf(Enum.GetValues<PlayerFilterEnum>())),
        new OnAdjacentRowsFilterData(), new OnSameRowFilterData(m_throws.Below(2) == 0), new OnSameColumnFilterData(),
        new CellsAroundFilterData(), new NotCasterFilterData(),
        new EmptynessFilterData(), new WoundsFilterData(), new FirstInRowFilterData(),
        new AttackFilterData { MaxInclusive = new ConstIntegerValue(4) },
        new SpawnCellFilterData(), new CountSelectionFilterData(2, false), new SummonCardsFilter(),
        new IsOneOfFilterData { Summoning = true }, new InFrontOfTargetFilterData());
}
