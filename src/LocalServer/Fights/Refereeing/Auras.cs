/*
 * Keeps the effects of always-on rules in step with the board. Update runs rounds of Settle until
 * one changes nothing: FindDue and FindReached list in m_due what should hold now, then Settle
 * ends the entries of m_active that no longer match and applies the missing ones. Departures calls
 * Update when a summon or area leaves. A copied fight takes its entries over through GoOnFrom.
 */
using com.corvane.zep.data;
using Corvane.Logging;
using Corvane.ZEP.Rules;

namespace Corvane.ZEP.LocalServer.Fights.Refereeing;

/// <summary>Rules that always hold: worked out again after every change.</summary>
internal sealed class Auras(Fight fight)
{
    // Auras that depend on each other settle in a few rounds, or never.
    private const int MAX_ROUNDS = 5;

    /// <summary>
    /// One shared instance, so that Settle recognises the rule from round to round.
    /// </summary>
    private static readonly CardRule s_fullMoon = new()
    {
        When = RuleMoment.Always, Do = RuleEffect.Resist, Value = new ConstIntegerValue(1), Until = RuleEnd.Source,
        On = [new SideFilterData(), new SpecificSummonFamilyFilterData { Family = SummonFamily.Wolvek }],
    };

    // Both are short, and looked through a million times while the computer thinks.
    private readonly List<Aura> m_active = [];
    private readonly List<(CardRule Rule, Cause Cause, Piece On, int Value)> m_due = [];

    private readonly record struct Aura(FightObject Holder, CardRule Rule, Piece On, int Value, Lasting Effect);

    public bool IsUpdating { get; private set; }

    /// <summary>
    /// Expects an empty m_active, since it only adds. Rule and value stay as they are, and m_due is
    /// left out because FindDue fills it afresh.
    /// </summary>
    public void GoOnFrom(Auras original)
    {
        foreach (var aura in original.m_active)
            m_active.Add(aura with { Holder = aura.Holder.In(fight), On = aura.On.In(fight), Effect = aura.Effect.In(fight) });
    }

    public void Update()
    {
        // A nested call must do nothing, as it would clear m_due while Settle walks through it.
        // Even with no holder left, entries of m_active still need a round to be ended.
        if (IsUpdating || (m_active.Count == 0 && !HasAny()))
            return;
        IsUpdating = true;
        try
        {
            int rounds = 0;
            // A single change takes two rounds, the second to find nothing left to do.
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
        => !o.IsSilenced && (o.Has(SummonProperty.FullMoon) || (o.Card?.ActsAt(RuleMoment.Always) == true));

    private bool HasAny()
    {
        for (int i = 0; i < fight.Objects.Count; i++)
        {
            if (HasAura(fight.Objects[i]))
                return true;
        }
        return false;
    }

    /// <summary>True when something had to change.</summary>
    private bool Settle()
    {
        FindDue();
        bool changed = false;
        for (int i = 0; i < m_active.Count; i++)
        {
            var aura = m_active[i];
            // A changed value is no match: when an aura goes from 1 to 2, the old effect ends here
            // and the loop below applies the new one.
            if (m_due.Exists(d => d.On == aura.On && d.Rule == aura.Rule && d.Cause.Holder == aura.Holder && d.Value == aura.Value))
                continue;
            m_active.RemoveAt(i--);
            // What it lay on may have gone, and the effect with it.
            fight.Lastings.End(aura.Effect);
            changed = true;
        }
        foreach (var (rule, cause, on, value) in m_due)
        {
            if (m_active.Exists(a => a.On == on && a.Rule == rule && a.Holder == cause.Holder))
                continue;
            using (fight.Journal.For(cause))
            {
                // Without an effect nothing is noted or counted as a change, so a later round
                // tries again.
                if (fight.Effects.ApplyLasting(rule, cause, on, value) is not { } effect)
                    continue;
                m_active.Add(new(cause.Holder!, rule, on, value, effect));
            }
            changed = true;
        }
        return changed;
    }

    private void FindDue()
    {
        m_due.Clear();
        for (int i = 0; i < fight.Objects.Count; i++)
        {
            var holder = fight.Objects[i];
            if (!HasAura(holder))
                continue;
            var cause = new Cause(holder.Owner) { Card = holder.Card, Holder = holder };
            foreach (var rule in holder.Card?.Rules ?? [])
            {
                if (rule.When == RuleMoment.Always)
                    FindReached(rule, cause);
            }
            if (holder.Has(SummonProperty.FullMoon))
                FindReached(s_fullMoon, cause);
        }
    }

    private void FindReached(CardRule rule, Cause cause)
    {
        // Where this rule's entries begin: if it is 3 and the third target throws, entries 3 and 4
        // are taken out again. Settle then ends what the rule had applied before.
        int before = m_due.Count;
        try
        {
            if (!fight.Effects.IsAllowed(rule, cause))
                return;
            foreach (var spot in fight.Effects.TargetsOf(rule, cause))
            {
                if (spot.Piece != null)
                    m_due.Add((rule, cause, spot.Piece, fight.Values.Of(rule.Value, cause, spot)));
            }
        }
        catch (Exception e)
        {
            // The other auras still hold.
            m_due.RemoveRange(before, m_due.Count - before);
            Log.Error($"The aura {rule.Do} of the card {cause.Card?.Data.Id} failed: {e}");
        }
    }
}
