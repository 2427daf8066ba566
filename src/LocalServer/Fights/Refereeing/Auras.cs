using com.corvane.zep.data;
using Corvane.Logging;
using Corvane.ZEP.Rules;

namespace Corvane.ZEP.LocalServer.Fights.Refereeing;

/// <summary>Rules that always hold: worked out again after every change.</summary>
internal sealed class Auras(Fight fight)
{
    // Auras that depend on each other settle in a few rounds, or never.
    private const int MAX_ROUNDS = 5;

    private static readonly CardRule s_fullMoon = new()
    {
        When = RuleMoment.Always, Do = RuleEffect.Resist, Value = new ConstIntegerValue(1), Until = RuleEnd.Source,
        On = [new SideFilterData(), new SpecificSummonFamilyFilterData { Family = SummonFamily.Wolvek }],
    };

    private readonly Dictionary<(FightObject Holder, CardRule Rule, Piece On), (int Value, Lasting Effect)> m_active = [];

    public bool IsUpdating { get; private set; }

    public void GoOnFrom(Auras original)
    {
        foreach (var ((holder, rule, on), (value, effect)) in original.m_active)
            m_active.Add((holder.In(fight), rule, on.In(fight)), (value, effect.In(fight)));
    }

    public void Update()
    {
        if (IsUpdating || (m_active.Count == 0 && !fight.Objects.Any(HasAura)))
            return;
        IsUpdating = true;
        try
        {
            int rounds = 0;
            while (Settle() && ++rounds < MAX_ROUNDS)
            {
            }
        }
        finally
        {
            IsUpdating = false;
        }
    }

    private static bool HasAura(FightObject o)
        => !o.IsSilenced && (o.Has(SummonProperty.FullMoon) || (o.Card != null && o.Card.Rules.Any(r => r.When == RuleMoment.Always)));

    /// <summary>True when something had to change.</summary>
    private bool Settle()
    {
        var due = FindDue();
        var over = m_active.Where(a => !due.TryGetValue(a.Key, out var d) || d.Value != a.Value.Value).ToList();
        foreach (var (key, active) in over)
        {
            m_active.Remove(key);
            // What it lay on may have gone, and the effect with it.
            fight.Lastings.End(active.Effect);
        }
        bool changed = over.Count > 0;
        foreach (var (key, (value, cause)) in due)
        {
            if (m_active.ContainsKey(key))
                continue;
            using (fight.Journal.For(cause))
            {
                if (fight.Effects.ApplyLasting(key.Rule, cause, key.On, value) is not { } effect)
                    continue;
                m_active.Add(key, (value, effect));
            }
            changed = true;
        }
        return changed;
    }

    private Dictionary<(FightObject Holder, CardRule Rule, Piece On), (int Value, Cause Cause)> FindDue()
    {
        var due = new Dictionary<(FightObject, CardRule, Piece), (int, Cause)>();
        foreach (var holder in fight.Objects.Where(HasAura))
        {
            var cause = new Cause(holder.Owner) { Card = holder.Card, Holder = holder };
            var rules = holder.Card?.Rules.Where(r => r.When == RuleMoment.Always) ?? [];
            foreach (var rule in holder.Has(SummonProperty.FullMoon) ? rules.Append(s_fullMoon) : rules)
            {
                foreach (var (on, value) in FindReached(rule, cause))
                    due[(holder, rule, on)] = (value, cause);
            }
        }
        return due;
    }

    private List<(Piece On, int Value)> FindReached(CardRule rule, Cause cause)
    {
        try
        {
            if (!fight.Effects.IsAllowed(rule, cause))
                return [];
            return [.. fight.Effects.TargetsOf(rule, cause).Where(s => s.Piece != null)
                .Select(s => (s.Piece!, fight.Values.Of(rule.Value, cause, s)))];
        }
        catch (Exception e)
        {
            // The other auras still hold.
            Log.Error($"The aura {rule.Do} of the card {cause.Card?.Data.Id} failed: {e}");
            return [];
        }
    }
}
