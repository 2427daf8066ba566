/*
 * Takes a blow from its first check to the removal of what it fells. Deal decides whether and how
 * much gets through, Hit takes it from armour and life and raises the abilities that answer to it,
 * and Destroy sends relics to Fell and summons to Kill. Given a list of the dead, Hit only notes
 * who fell, and removing them is left to the caller. Relics are revealed when first hit or felled,
 * and Reveal may swap their types.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Rules;
using EventType = Corvane.ZEP.Games.Events.GameEventData.Types.EventType;

namespace Corvane.ZEP.LocalServer.Fights.Refereeing;

/// <summary>Who deals damage: a piece by its number and, in a strike, the summon itself.</summary>
internal readonly record struct DamageSource(int Number, FightPlayer Side, Summon? Striker = null, FightObject? Holder = null);

/// <summary>Wards, guards, resistance, armour and life, in this order.</summary>
internal sealed class Damages(Fight fight)
{
    /// <param name="dead">Where several are hit at once: who lost his life is only listed, with who took it, and leaves when all damage is done.</param>
    public void Deal(Mortal target, int amount, DamageSource source, List<(Mortal Mortal, DamageSource Killer)>? dead = null, bool isGuarding = false)
    {
        var journal = fight.Journal;
        if (target.IsGone)
            return;
        // Comes before the guard, so damage that can't hurt the target doesn't reach its guard
        // either. Without a striker the second property counts, even when an area deals the
        // damage.
        if (target.Has(SummonProperty.Invulnerable) || (source.Striker == null && target.Has(SummonProperty.SpellDamageInsensitivity)))
        {
            journal.Write(EventType.DamageDodged, target.Number);
            return;
        }
        if (!isGuarding && target.Guard is { } guard)
        {
            // The guard has its own wards and resistance checked, but its own guard is passed
            // over, so two that guard each other can't send the damage round forever.
            using (journal.Under(journal.Write(EventType.DamageReflected, target.Number, guard.Number)))
                Deal(guard, amount, source, dead, isGuarding: true);
            return;
        }
        if (target.Has(SummonProperty.Aegrin))
        {
            journal.Write(EventType.DamageDodged, target.Number);
            fight.Lastings.DropProperty(target, SummonProperty.Aegrin);
            return;
        }
        amount += target.Vulnerability - target.Resistance;
        // The limit caps what resistance leaves, before armour: 4 with vulnerability 1 and
        // resistance 2 gives 3, and a limit of 2 makes it 2.
        amount = Math.Min(amount, target.HitLimit ?? int.MaxValue);
        if (amount <= 0)
            journal.Write(EventType.DamageDodged, target.Number);
        else
            Hit(target, amount, source, dead);
    }

    /// <summary>Destroys what has no life left, or is destroyed by an effect.</summary>
    public void Destroy(Mortal target, DamageSource source)
    {
        if (target.IsGone)
            return;
        if (target is Relic relic)
            Fell(relic, source);
        else
            Kill((Summon)target, source);
    }

    public void Reveal(Relic relic)
    {
        if (relic.IsRevealed)
            return;
        // Must come before IsRevealed is set, since Settle counts the relics shown so far: with
        // two shown, this one gets order[2].
        if (fight.Options.RelicsAsHit is { } order && relic.Owner.Number == 1)
            Settle(relic, fight.RelicsOf(relic.Owner), order);
        relic.IsRevealed = true;
        fight.Journal.Write(EventType.OvrinRevealed, relic.Number, (int)relic.Type);
    }

    /// <summary>Gives a relic the type whose turn it is, and its own to the one that had that.</summary>
    private void Settle(Relic relic, Relic[] all, IReadOnlyList<OvrinType> order)
    {
        var next = order.ElementAtOrDefault(all.Count(static r => r.IsRevealed));
        if (fight.Options.RelicsMoved)
            next = KeepMoved(relic, all, next);
        // Types only change places among hidden relics, so their total stays the same; a relic
        // that already has the type keeps it.
        if (Array.Find(all, r => !r.IsRevealed && r.Type == next) is { } holder)
            (holder.Type, relic.Type) = (relic.Type, next);
    }

    /// <summary>That type, or another one if all true relics would be left where they were shown.</summary>
    private OvrinType KeepMoved(Relic relic, Relic[] all, OvrinType next)
    {
        var hidden = all.Where(static r => !r.IsRevealed).ToList();
        var types = hidden.ConvertAll(static r => r.Type);
        if (!types.Contains(next))
            next = relic.Type;
        // Once a shown true relic is elsewhere, any type will do. Otherwise the first hidden type
        // that can still move is taken, with next appended so that First finds something.
        return all.Any(r => r is { IsRevealed: true, IsTrue: true } && IsElsewhere(r)) || CanMove(next) ? next : types.Where(CanMove).Append(next).First();

        // Relies on RelicsOf being ordered by row, as Cell.Y is the index.
        bool IsElsewhere(Relic r) => fight.RelicsOf(relic.Owner.Opponent)[r.Cell.Y].IsTrue;

        // Either a true type lands here, or one is left for another hidden place: of one fake and
        // one true type, giving the fake leaves the true one.
        bool CanMove(OvrinType type) => type != OvrinType.Fake && IsElsewhere(relic)
            || (hidden.Exists(r => r != relic && IsElsewhere(r)) && types.Count(static t => t != OvrinType.Fake) > (type == OvrinType.Fake ? 0 : 1));
    }

    private void Hit(Mortal target, int amount, DamageSource source, List<(Mortal Mortal, DamageSource Killer)>? dead)
    {
        int armor = source.Striker?.Has(SummonProperty.PierceArmor) == true ? 0 : Math.Min(target.Armor, amount);
        // 5 damage on 2 armour and 4 life leaves 1 life and no armour; a piercing striker leaves 0
        // life and the armour whole.
        int left = Math.Max(target.Life - (amount - armor), target.Has(SummonProperty.CantDie) ? 1 : 0);
        bool wounded = left < target.Life;
        if (source.Holder is Area && source.Side == target.Owner)
            target.Owner.Scratches += target.Life - left;
        var e = fight.Journal.Write(EventType.Damage, target.Number, source.Number);
        // The amounts are positive here: clients print them as they come.
        e.ValueModification1 = new() { ValueBefore = target.Life, Modification = amount - armor, ValueAfter = left };
        e.ValueModification2 = new() { ValueBefore = target.Armor, Modification = armor, ValueAfter = target.Armor - armor };
        e.Bool1 = false;
        target.Life = left;
        target.Armor -= armor;
        target.LastDamage = amount;
        using (fight.Journal.Under(e))
        {
            if (target is Relic relic)
                Reveal(relic);
            if (source.Striker != null)
                fight.Abilities.Raise(RuleMoment.Hit, target, source.Striker);
            if (wounded)
                fight.Abilities.Raise(RuleMoment.Wounded, target, source.Striker ?? source.Holder);
            if (wounded && target is Summon)
                fight.Abilities.RaiseAll(RuleMoment.AllyHurt, target.Owner, target);
            // Life is read anew, because the abilities raised above may have changed it.
            if (target.Life > 0)
                return;
            if (dead != null)
                dead.Add((target, source));
            else
                Destroy(target, source);
        }
    }

    private void Kill(Summon summon, DamageSource source)
    {
        // Some burn down by themselves: that is meant.
        if (source.Side == summon.Owner && source.Holder != summon)
            summon.Owner.Mishaps++;
        fight.Departures.Die(summon, source.Striker ?? source.Holder);
    }

    private void Fell(Relic relic, DamageSource source)
    {
        // An effect can fell a relic that was never hit, so its type is settled here before
        // anything below depends on it.
        Reveal(relic);
        relic.IsGone = true;
        relic.Life = 0;
        var e = fight.Journal.Write(EventType.FightObjectRemoved, relic.Number);
        e.Bool1 = true;
        using (fight.Journal.Under(e))
        {
            var winner = source.Side;
            // The arguments are read from left to right, so going from 2 columns to 3 the event
            // gets both numbers.
            if (!relic.IsTrue && winner.SpawnColumns < fight.Options.MaxSpawnColumns)
                fight.Journal.WriteChange(EventType.SpawnAreaExpanded, winner.Number, winner.SpawnColumns, ++winner.SpawnColumns);
            fight.Lastings.EndOf(relic);
            if (relic.IsTrue && fight.IsDecided)
                fight.Journal.Write(EventType.LastOvrinDestroyed);
        }
    }
}
