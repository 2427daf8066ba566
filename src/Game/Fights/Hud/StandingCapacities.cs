using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Games.Common;

namespace Corvane.ZEP.Fights.Hud;

/// <summary>What a creature has got during the fight, so that it can be explained like what its card says.</summary>
public static class StandingCapacities
{
    private static readonly Dictionary<SummonProperty, CardCapacity> s_properties = new()
    {
        [SummonProperty.Untargetable] = CardCapacity.Intargetable, [SummonProperty.FirstStrike] = CardCapacity.FirstStrike,
        [SummonProperty.Aegrin] = CardCapacity.Aegrin, [SummonProperty.Statue] = CardCapacity.Statue, [SummonProperty.Stunned] = CardCapacity.Stunned,
        [SummonProperty.Rooted] = CardCapacity.Rooted, [SummonProperty.NoMovementPoints] = CardCapacity.PM,
        [SummonProperty.PierceArmor] = CardCapacity.PierceArmor, [SummonProperty.Invulnerable] = CardCapacity.Invulnerable,
    };

    /// <summary>What players call the moment of which a sign tells; null within for one without a name. One is enough: the card's words tell of all.</summary>
    public static IReadOnlyList<CardCapacity?> MomentOf(IEnumerable<TriggerableCapacityType> signs) => [.. signs.Take(1).Select(static sign => (CardCapacity?)(sign switch
    {
        TriggerableCapacityType.OnDeath => CardCapacity.Death,
        TriggerableCapacityType.OnDeathBlow => CardCapacity.Finish,
        TriggerableCapacityType.OnHit => CardCapacity.Counter,
        TriggerableCapacityType.WhenWounded => CardCapacity.IsWounded,
        _ => null,
    }))];

    public static IEnumerable<CardCapacity> Of(IEnumerable<SummonProperty> properties)
        => properties.Where(s_properties.ContainsKey).Select(static p => s_properties[p]).Distinct();

    public static IEnumerable<CardCapacity> Of(SummonSynchronizedState summon)
    {
        foreach (var capacity in Of(summon.Properties))
            yield return capacity;
        if (summon.IsSilenced)
            yield return CardCapacity.Silence;
        if (summon.Armor > 0)
            yield return CardCapacity.Armor;
        if (summon.Resistance > 0)
            yield return CardCapacity.Resist;
        if (summon.Vulnerability > 0)
            yield return CardCapacity.Vulnerability;
        if (summon.Range != null)
            yield return CardCapacity.Range;
        if (summon.FightObjectProtected != null)
            yield return CardCapacity.BodyGuard;
    }
}
