/*
 * Judges a spell without casting it, by asking whether its effects could change anything in the
 * fight. The spell, then its rules, then each rule's targets are tried through the overloads of
 * Matters, and the first hit is enough. Where it can't tell, the answer is yes.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Rules;

namespace Corvane.ZEP.LocalServer.Fights.Refereeing;

/// <summary>Tells whether a spell would change anything, as far as one can see without casting it.</summary>
internal sealed class Foresight(Fight fight)
{
    public bool Matters(FightCard spell, FightPlayer player, Spot aim)
    {
        var cause = new Cause(player) { Card = spell, Aim = aim, IsOnlyThought = true };
        // Effects from the card's record count without a closer look; of the rules, those for the
        // moment of playing are judged one by one.
        return spell.Data.Effects.Count > 0 || spell.Rules.Any(r => r.When == RuleMoment.Played && Matters(r, cause));
    }

    private bool Matters(CardRule rule, Cause cause)
    {
        // A throw changes nothing by itself; rules that wait for a coin's result are judged on
        // their own below.
        if (rule.Do is RuleEffect.Coin or RuleEffect.Die)
            return false;
        // What hangs on a throw may happen.
        return rule.Coin != CoinResult.Any
            || (fight.Effects.IsAllowed(rule, cause) && fight.Effects.TargetsOf(rule, cause).Exists(s => Matters(rule, cause, s)));
    }

    /// <summary>
    /// Effect and kind of target decide together, and a pair without a line of its own counts as a
    /// change. Heal on a Mortal with 5 of 5 life gives false, unless healings do damage to it.
    /// </summary>
    private bool Matters(CardRule rule, Cause cause, Spot spot) => (rule.Do, spot.Piece) switch
    {
        (RuleEffect.Push, Summon s) => fight.Movements.CanSlide(s, -s.Owner.Forward),
        (RuleEffect.Pull, Summon s) => fight.Movements.CanSlide(s, s.Owner.Forward),
        (RuleEffect.Teleport, Summon s) => fight.Movements.CanBeMoved(s),
        (RuleEffect.Charge, Summon s) => !s.IsFrozen,
        (RuleEffect.Heal, Mortal m) => m.Life < m.FullLife || m.Has(SummonProperty.HealingsDoDamageInstead),
        (RuleEffect.Silence, FightObject o) => !o.IsSilenced && !o.Has(SummonProperty.Statue),
        (RuleEffect.Attack, Summon s) => s.Attack > 0 || fight.Values.Of(rule.Value, cause, spot) > 0,
        (RuleEffect.Movement, Summon s) => s.Movement > 0 || fight.Values.Of(rule.Value, cause, spot) > 0,
        (RuleEffect.Armor, Mortal m) => m.Armor > 0 || fight.Values.Of(rule.Value, cause, spot) > 0,
        (RuleEffect.Property, { } p) => Values.Resolve(rule.Value, cause) is not SetPropertyData given || !p.Has(given.PropertyType),
        (RuleEffect.Reveal, Relic r) => !r.IsRevealed,
        (RuleEffect.Hide, Relic r) => r.IsRevealed,
        (RuleEffect.Draw, FightPlayer p) => p.Pile.Count > 0,
        (RuleEffect.Return, FightPlayer p) => p.Graveyard.Count > 0,
        (RuleEffect.Summon or RuleEffect.Resurrect, _) => spot.Cell is { } cell && fight.IsFree(cell),
        (RuleEffect.Area, _) => spot.Cell is { } cell && fight.AreaAt(cell) == null,
        _ => true,
    };
}
