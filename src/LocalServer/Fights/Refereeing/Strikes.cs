/*
 * Finds what a summon would hit and carries out the exchange of blows. Strike decides who answers
 * and in which order, then sends the blows through StrikeAtOnce or StrikeInTurn; both hand the
 * damage to fight.Damages and write the events to the journal, nested under the start of the
 * fight. AlsoHit adds those that a wide blow catches besides the one struck. The class keeps no
 * state but the fight, and Strike trusts its caller to pass a target that may be struck, such as
 * the one from TargetOf.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Games.Events;
using EventType = Corvane.ZEP.Games.Events.GameEventData.Types.EventType;

namespace Corvane.ZEP.LocalServer.Fights.Refereeing;

/// <summary>Lets a summon strike, and whom it struck strike back.</summary>
internal sealed class Strikes(Fight fight)
{
    /// <summary>What a summon would strike from where it stands; null for nothing.</summary>
    public Mortal? TargetOf(Summon striker)
    {
        if (!striker.Strikes)
            return null;
        var player = striker.Owner;
        if (SummonAhead(striker) is { } enemy)
            return enemy;
        // Summons go before the relic, which can be struck only from the last column, in the
        // striker's own row, while it stands and the row isn't blocked. The striker's range plays
        // no part here.
        return striker.Cell.X == player.LastColumn
            && fight.RelicAt(new(player.Opponent.RelicColumn, striker.Cell.Y)) is { IsGone: false } relic
            && !fight.BlockedRows.Contains(striker.Cell.Y) ? relic : null;
    }

    /// <summary>The nearest enemy that it can reach without a step.</summary>
    public Summon? SummonAhead(Summon striker)
    {
        int forward = striker.Owner.Forward;
        // Without a range only the next cell counts. With a range of 2 to 3 the cells at distances
        // 1 to 3 are looked at, but an enemy at 1 is passed over because it is nearer than Min.
        // Neither it nor a friend in between ends the search.
        int reach = striker.Range?.Max ?? 1;
        for (int distance = 1; distance <= reach; distance++)
        {
            var cell = striker.Cell with { X = striker.Cell.X + forward * distance };
            if (fight.SummonAt(cell) is { } other && IsEnemy(striker, other)
                && (striker.Range is not { } range ? distance == 1 : distance >= range.Min))
                return other;
        }
        return null;
    }

    /// <summary>True when a summon was killed.</summary>
    public bool Strike(Summon striker, Mortal struck)
    {
        // Null when nobody answers the blow: relics don't, nor does a summon that can't strike or
        // can't reach the striker's cell, such as one hit from afar.
        var back = struck is Summon other && other.Strikes && other.Reaches(striker.Cell) ? other : null;
        // Who strikes first may keep the other from striking at all.
        bool atOnce = back != null && back.Has(SummonProperty.FirstStrike) == striker.Has(SummonProperty.FirstStrike);
        var started = fight.Journal.Write(EventType.FightStarted, striker.Number, struck.Number);
        started.Bool1 = atOnce;
        using (fight.Journal.Under(started))
        {
            // Both or neither with FirstStrike means at once. If only the defender has it, the
            // defender goes first and the striker answers; otherwise the striker begins, and back
            // may be null.
            if (atOnce)
                StrikeAtOnce(striker, back!);
            else if (back != null && back.Has(SummonProperty.FirstStrike))
                StrikeInTurn(back, striker, striker);
            else
                StrikeInTurn(striker, struck, back);
            fight.Journal.Write(EventType.FightEnded);
        }
        fight.Auras.Update();
        // Stays false when a relic falls or when only the striker dies.
        return struck is Summon && struck.IsGone;
    }

    private static bool IsEnemy(Summon striker, Summon other)
        => other.Owner != striker.Owner || other.Has(SummonProperty.AttackableByAllied);

    /// <summary>
    /// Neither blow may weaken or prevent the other, so attacks and bystanders are read before any
    /// damage is dealt.
    /// </summary>
    private void StrikeAtOnce(Summon one, Summon other)
    {
        // Collects who dies of either blow. They are destroyed only in the loop at the end, so
        // that one who falls to the first blow still deals the second.
        var dead = new List<(Mortal Mortal, DamageSource Killer)>();
        var first = fight.Journal.Write(EventType.FightAttack, one.Number, other.Number);
        var second = fight.Journal.Write(EventType.FightAttack, other.Number, one.Number);
        // Both strike with what they had before either was hit.
        int strength = one.Attack, strengthBack = other.Attack;
        // AlsoHit is lazy; without ToList it would look at the board only after the blows had
        // changed it.
        List<Mortal> beside = AlsoHit(one, other).ToList(), besideBack = AlsoHit(other, one).ToList();
        Hit(first, one, other, strength, dead);
        Hit(second, other, one, strengthBack, dead);
        HitToo(beside, one, strength, dead);
        HitToo(besideBack, other, strengthBack, dead);
        foreach (var (mortal, killer) in dead)
            fight.Damages.Destroy(mortal, killer);
    }

    private void StrikeInTurn(Summon first, Mortal struck, Summon? second)
    {
        StrikeAlone(first, struck);
        // The first blow may have felled either of them, taken away the second's power to strike
        // or decided the fight, so all of this is asked again. Reach isn't.
        if (second is { IsGone: false } && !first.IsGone && second.Strikes && !fight.IsDecided)
            StrikeAlone(second, first);
    }

    private void StrikeAlone(Summon striker, Mortal struck)
    {
        int strength = striker.Attack;
        // Who else stands in the way of the blow is found before anything falls.
        var beside = AlsoHit(striker, struck).ToList();
        Hit(fight.Journal.Write(EventType.FightAttack, striker.Number, struck.Number), striker, struck, strength, null);
        HitToo(beside, striker, strength, null);
    }

    /// <summary>
    /// With a list, deaths are left for the caller to carry out; StrikeInTurn's blows pass null and
    /// have no such later step.
    /// </summary>
    private void Hit(GameEventData attack, Summon striker, Mortal struck, int strength, List<(Mortal, DamageSource)>? dead)
    {
        using (fight.Journal.Under(attack))
            fight.Damages.Deal(struck, strength, new(striker.Number, striker.Owner, striker), dead);
    }

    /// <summary>Not under the attack, of which clients show only the blow at its defender; so the card says whose doing it is.</summary>
    private void HitToo(List<Mortal> beside, Summon striker, int strength, List<(Mortal, DamageSource)>? dead)
    {
        using (fight.Journal.For(new(striker.Owner) { Card = striker.Card, Holder = striker }))
        {
            foreach (var other in beside)
                fight.Damages.Deal(other, strength, new(striker.Number, striker.Owner, striker), dead);
        }
    }

    /// <summary>
    /// The patterns add up, and each has a variant with friendly fire that drops the test of the
    /// owner.
    /// </summary>
    private IEnumerable<Mortal> AlsoHit(Summon striker, Mortal struck)
    {
        bool friends = striker.Has(SummonProperty.DamagesInLineFriendlyFire);
        if (friends || striker.Has(SummonProperty.DamagesInLine))
        {
            // Begins one step beyond the struck cell, as the one standing there takes the main
            // blow already.
            for (var cell = striker.Owner.StepFrom(struck.Cell); fight.IsOnBoard(cell); cell = striker.Owner.StepFrom(cell))
            {
                if (fight.SummonAt(cell) is { } other && (friends || other.Owner != striker.Owner))
                    yield return other;
            }
        }
        friends = striker.Has(SummonProperty.DamagesOn3CellsSameColumnFriendlyFire);
        if (friends || striker.Has(SummonProperty.DamagesOn3CellsSameColumn))
        {
            foreach (int step in (int[])[-1, 1])
            {
                if (fight.SummonAt(struck.Cell with { Y = struck.Cell.Y + step }) is { } other && (friends || other.Owner != striker.Owner))
                    yield return other;
            }
        }
        friends = striker.Has(SummonProperty.DamagesInSquareFriendlyFireIncludingOvrins);
        if (friends || striker.Has(SummonProperty.DamagesInSquareIncludingOvrins))
        {
            // This square lies around the striker, not around the one struck, so the struck one
            // can be in it and has to be left out below.
            foreach (var other in Around(striker.Cell))
            {
                if (other != struck && !other.IsGone && (friends || other.Owner != striker.Owner))
                    yield return other;
            }
        }
    }

    private IEnumerable<Mortal> Around(Cell cell)
    {
        for (int y = cell.Y - 1; y <= cell.Y + 1; y++)
        {
            for (int x = cell.X - 1; x <= cell.X + 1; x++)
            {
                var at = new Cell(x, y);
                // A summon hides a relic in the same cell. The middle cell is skipped, which
                // leaves at most eight.
                if (at != cell && ((Mortal?)fight.SummonAt(at) ?? fight.RelicAt(at)) is { } other)
                    yield return other;
            }
        }
    }
}
