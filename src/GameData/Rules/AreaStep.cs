using com.corvane.zep.data;

namespace Corvane.ZEP.Rules;

/// <summary>What becomes of the way of a creature that steps on an area.</summary>
/// <param name="Throws">How many cells it is thrown on; back, if below 0.</param>
/// <param name="Halts">It stays there, leaves, or comes to where nobody can say beforehand.</param>
public readonly record struct AreaStep(int Throws, bool Halts)
{
    private const int AS_FAR_AS_IT_GOES = 10;

    private static readonly HashSet<RuleEffect> s_leaps =
    [
        RuleEffect.Push, RuleEffect.Pull, RuleEffect.Recall, RuleEffect.Banish, RuleEffect.Kill, RuleEffect.Teleport, RuleEffect.Charge, RuleEffect.Transform,
        RuleEffect.Merge, RuleEffect.ChangeSide, RuleEffect.BlockRow,
    ];

    private static readonly HashSet<SummonProperty> s_chains = [SummonProperty.NoMovementPoints, SummonProperty.Statue, SummonProperty.Stunned, SummonProperty.Rooted];

    public static AreaStep Of(AoeCardData area, IReadOnlyList<CardRule> rules)
    {
        // A trap that does nothing stands for one that isn't shown.
        if (area.AoeType == AoeType.Trap && rules.Count + area.Effects.Count == 0)
            return new(0, true);
        var met = rules.Where(static r => r.When == RuleMoment.Entered).ToList();
        if (met.Exists(static r => Holds(r.Value)) || area.Effects.Any(Holds))
            return new(0, true);
        return met.FindAll(static r => s_leaps.Contains(r.Do)) switch
        {
            [] => default,
            [{ Do: RuleEffect.Push or RuleEffect.Pull, If: [], On: [], Coin: CoinResult.Any, Value: null or ConstIntegerValue } slide]
                => new((slide.Do == RuleEffect.Pull ? 1 : -1) * ((slide.Value as ConstIntegerValue)?.Value ?? AS_FAR_AS_IT_GOES), false),
            _ => new(0, true),
        };
    }

    private static bool Holds(object? given) => given is SetPropertyData { PropertyType: var property } && s_chains.Contains(property);
}
