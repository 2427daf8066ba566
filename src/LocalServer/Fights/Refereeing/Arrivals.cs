/*
 * Puts summons and areas on the board and runs what follows from their arrival. Bring adds the
 * summon, announces it, gives it its own properties, runs the waiting abilities, and then lets it
 * enter the area under it and answer a rally. Lay adds an area without setting it off. Enter and
 * Grow lead to SetOff, which runs the effects or a prism's gifts and then removes the area unless
 * it stays. HasEntered on the summon and IsGoingOff on the area keep this from repeating.
 * Abilities may remove a summon on the way, so IsGone is asked again between steps.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Cards;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Rules;
using EventType = Corvane.ZEP.Games.Events.GameEventData.Types.EventType;

namespace Corvane.ZEP.LocalServer.Fights.Refereeing;

/// <summary>Brings summons and areas onto the board, and sets areas off.</summary>
internal sealed class Arrivals(Fight fight)
{
    // Which signs clients show for abilities that wait; the others show themselves when they happen.
    private static readonly Dictionary<RuleMoment, TriggerableCapacityType> s_signs = new()
    {
        [RuleMoment.Dies] = TriggerableCapacityType.OnDeath, [RuleMoment.Kills] = TriggerableCapacityType.OnDeathBlow,
        [RuleMoment.Hit] = TriggerableCapacityType.OnHit, [RuleMoment.Wounded] = TriggerableCapacityType.WhenWounded,
        [RuleMoment.TurnStarts] = TriggerableCapacityType.OnSomething, [RuleMoment.TurnEnds] = TriggerableCapacityType.OnSomething,
        [RuleMoment.AllyArrives] = TriggerableCapacityType.OnSomething, [RuleMoment.EnemyDies] = TriggerableCapacityType.OnSomething,
        [RuleMoment.CardPlayed] = TriggerableCapacityType.OnSomething, [RuleMoment.Overdrawn] = TriggerableCapacityType.OnSomething,
        [RuleMoment.Thrown] = TriggerableCapacityType.OnSomething, [RuleMoment.TrapSprung] = TriggerableCapacityType.OnSomething,
        [RuleMoment.ReserveUsed] = TriggerableCapacityType.OnSomething, [RuleMoment.AllyHurt] = TriggerableCapacityType.OnSomething,
    };

    /// <summary>
    /// From a prism's card to the card its winner is given: prism 589 gives card 1565. GiveGift
    /// looks here when the prism has no rule for Entered.
    /// </summary>
    private static readonly Dictionary<CardDataId, CardDataId> s_prismSpells = new() { [589] = 1565, [876] = 1648 };

    /// <summary>Null when the cell is taken.</summary>
    /// <param name="played">How the card was aimed, when it came from a hand.</param>
    public Summon? Bring(FightCard card, FightPlayer owner, Cell cell, Cause? played = null, bool resurrected = false, bool isSick = true)
    {
        // Refused before anything is added or written, also when the card is no summon.
        if (!fight.IsFree(cell) || card.Data is not SummonCardData data)
            return null;
        var summon = new Summon(fight.NewObjectNumber(), owner, cell, data, card.Values ?? CardCharac.From(data))
        {
            Card = card, IsSick = isSick && !data.HasProperty(SummonProperty.NoSummoningSickness),
        };
        // Added before its abilities run, so that they find it on the board, and announced before
        // later events name its number.
        fight.Add(summon);
        var e = fight.Journal.Write(EventType.NewSummon, summon.Number, owner.Number, card.Number);
        e.Uint1 = card.Printing.Value;
        e.CellCoord1 = Journal.Coordinates(cell);
        e.Bool1 = summon.IsSick;
        e.Bool2 = resurrected;

        GiveOwn(summon, data);
        fight.Abilities.Raise(RuleMoment.Arrives, summon, null);
        // The copied cause keeps the aim chosen from the hand; a summon that came otherwise has no
        // Played moment.
        if (played != null && !summon.IsGone)
            fight.Abilities.Run(RuleMoment.Played, played with { Holder = summon });
        if (!summon.IsGone)
            fight.Abilities.RaiseAll(RuleMoment.AllyArrives, owner, summon);
        fight.Auras.Update();
        // Whoever was moved meanwhile has met what lies there.
        if (!summon.IsGone && !summon.HasEntered)
            Enter(summon);
        // Looks at the cell asked for, not at where the summon stands now, and clears the bones
        // even if the summon is already gone.
        if (fight.AreaAt(cell) is { Data.AoeType: AoeType.BoneHeap } bones && played != null)
            fight.Departures.Destroy(bones);
        // Comes last, because it moves the summon off the cell that the steps above deal with.
        if (!summon.IsGone)
            Rally(summon);
        // The summon may already be gone; null means that it never came.
        return summon;
    }

    /// <summary>Null when another area lies there.</summary>
    public Area? Lay(FightCard card, FightPlayer owner, Cell cell, int seeds = 0)
    {
        // A summon on the cell is no hindrance, and laying the area under it sets nothing off
        // here.
        if (!fight.IsOnBoard(cell) || fight.BlockedRows.Contains(cell.Y) || fight.AreaAt(cell) != null || fight.RelicAt(cell) != null
            || card.Data is not AoeCardData data)
            return null;
        var area = new Area(fight.NewObjectNumber(), owner, cell, data) { Card = card, Seeds = seeds };
        fight.Add(area);
        var e = fight.Journal.Write(EventType.NewAOE, area.Number, owner.Number, card.Number);
        e.Uint1 = card.Printing.Value;
        e.CellCoord1 = Journal.Coordinates(cell);
        return area;
    }

    /// <summary>Whether something happens when a summon arrives where it stands.</summary>
    public bool IsMet(Summon summon) => summon.Poison > 0 || FindReacting(summon) != null;

    /// <summary>Sets off the area on which a summon has arrived.</summary>
    public void Enter(Summon summon)
    {
        // Marked before the area goes off, and also where none reacts, so that Bring doesn't let
        // it enter again after an ability has moved it.
        summon.HasEntered = true;
        if (FindReacting(summon) is { } area)
            SetOff(area, summon);
    }

    /// <summary>A seed has grown for a turn.</summary>
    public void Grow(Area seed) => SetOff(seed, null);

    /// <summary>
    /// A glyph outlasts its activation even with AutoRemoval.
    /// </summary>
    private static bool Stays(Area area) => !area.Data.AutoRemoval || area.Data.AoeType == AoeType.Glyph;

    /// <summary>
    /// An area that is going off is passed over, so its own effects can't start it anew through a
    /// summon arriving there. Traps answer to the other player's summons, prisms and loot to both
    /// sides', and a glyph needs effects or a rule for Entered.
    /// </summary>
    private Area? FindReacting(Summon summon) => fight.AreaAt(summon.Cell) is { IsGoingOff: false } area && area.Data.AoeType switch
    {
        AoeType.Trap => area.Owner != summon.Owner,
        AoeType.Prism or AoeType.Loot => true,
        // Some only work from afar or at other moments.
        AoeType.Glyph => area.Data.Effects.Count > 0 || area.Card!.ActsAt(RuleMoment.Entered),
        _ => false,
    } ? area : null;

    /// <summary>
    /// Without a summon, as for a seed, the effects aim at the cell. A prism needs a summon,
    /// because GiveGifts reads its owner.
    /// </summary>
    private void SetOff(Area area, Summon? summon)
    {
        var e = fight.Journal.Write(EventType.AOEActivated, area.Number);
        e.Uint1 = area.Card!.Printing.Value;
        e.Bool1 = summon == null || summon.Owner == area.Owner;
        area.IsGoingOff = true;
        try
        {
            using (fight.Journal.Under(e))
            {
                var aim = summon != null ? new Spot(summon) : new Spot(area.Cell);
                if (area.Data.AoeType == AoeType.Prism)
                    GiveGifts(area, summon!, aim);
                else
                    RunEffects(new(area.Owner) { Card = area.Card, Holder = area, Triggerer = summon, Aim = aim, Throw = area.Seeds });
                // This also removes a prism whose gifts were refused. The effects may have removed
                // the area before.
                if (!Stays(area) && !area.IsGone)
                    fight.Departures.Destroy(area);
                if (area.Data.AoeType == AoeType.Trap)
                    fight.Abilities.RaiseAll(RuleMoment.TrapSprung, area.Owner, summon);
            }
        }
        finally
        {
            // Cleared even after an exception, since FindReacting would go on passing over an area
            // left with this flag.
            area.IsGoingOff = false;
        }
    }

    private void GiveGifts(Area prism, Summon summon, Spot aim)
    {
        var winner = summon.Owner;
        if (summon.Has(SummonProperty.DontTriggerPrismsEffects) || winner.Has(SummonProperty.DontTriggerPrismsEffects))
            return;
        var cause = new Cause(winner) { Card = prism.Card, Holder = prism, Triggerer = summon, Aim = aim, Receiver = summon.Card };
        // Doubling doesn't add up: if summon and player both have the property, there are still 2
        // gifts, not 4. The AP properties count for prisms of that subtype alone.
        bool twice = summon.Has(SummonProperty.DoublePrismBonuses) || winner.Has(SummonProperty.DoublePrismBonuses)
            || (prism.Data.AoeSubType == AoeSubType.Prism_AP
                && (summon.Has(SummonProperty.DoubleAPPrismBonuses) || winner.Has(SummonProperty.DoubleAPPrismBonuses)));
        for (int i = 0; i < (twice ? 2 : 1); i++)
            GiveGift(prism, winner, cause);
    }

    private void GiveGift(Area prism, FightPlayer winner, Cause cause)
    {
        // Rules for Entered replace the built-in gift. RunEffects opens its own journal scope, so
        // this returns before the one below.
        if (prism.Card!.ActsAt(RuleMoment.Entered))
        {
            RunEffects(cause);
            return;
        }
        using (fight.Journal.For(cause))
        {
            if (s_prismSpells.TryGetValue(prism.Data.Id, out var spell))
                fight.Decks.Give(winner, spell);
            else if (prism.Data.AoeSubType == AoeSubType.Prism_Draw)
                fight.Decks.Draw(winner);
            else
                fight.Effects.ChangeReserve(winner, 1);
        }
    }

    private void RunEffects(Cause cause)
    {
        using (fight.Journal.For(cause))
        {
            foreach (var effect in cause.Card!.Data.Effects)
                fight.Effects.RunRecord(effect, cause);
        }
        // Rules follow the card's recorded effects, and are skipped when Abilities has reached its
        // limit of depth or runs.
        fight.Abilities.Run(RuleMoment.Entered, cause);
    }

    /// <summary>Clients know only the numbers printed on the card; the rest is told.</summary>
    private void GiveOwn(Summon summon, SummonCardData data)
    {
        var cause = new Cause(summon.Owner) { Card = summon.Card, Holder = summon, Aim = new Spot(summon) };
        using (fight.Journal.For(cause))
        {
            foreach (var property in data.Properties)
                fight.Effects.GiveProperty(summon, property, cause, RuleEnd.Source);
            foreach (var effect in data.Effects.Where(e => e is not DamageData and not SkellishData))
                fight.Effects.RunRecord(effect, cause);
            // Moments without a sign are left out. Distinct works on moments, so TurnStarts and
            // TurnEnds together give OnSomething twice.
            summon.Signs = [.. summon.Card!.Rules.Select(static r => r.When).Distinct().Where(s_signs.ContainsKey).Select(static m => s_signs[m])];
            for (int i = 0; i < summon.Signs.Count; i++)
                fight.Journal.Write(EventType.NewTriggerableCapacity, summon.Number, i + 1).TriggerableCapacityType1 = summon.Signs[i];
        }
    }

    /// <summary>An ally on an adjacent row who calls makes it walk up to his column at once.</summary>
    private void Rally(Summon summon)
    {
        // The caller must stand strictly ahead: with Forward -1, a caller at X 2 and a summon at X
        // 5 give -3 times -1, which is above 0. Among several the first found counts, not the
        // nearest.
        var caller = fight.SummonsOf(summon.Owner).FirstOrDefault(s => s.Has(SummonProperty.RallyPoint)
            && Math.Abs(s.Cell.Y - summon.Cell.Y) == 1
            && (s.Cell.X - summon.Cell.X) * summon.Owner.Forward > 0);
        if (caller == null || !summon.Walks)
            return;
        int cells = Math.Abs(caller.Cell.X - summon.Cell.X);
        // Asked before the event is written, so that no rally is announced when the very first
        // step is barred.
        if (!fight.IsFree(summon.Owner.StepFrom(summon.Cell)))
            return;
        var e = fight.Journal.Write(EventType.Rallied, caller.Number, summon.Number);
        e.Triggerer = caller.Number;
        fight.Movements.Slide(summon, summon.Owner.Forward, cells, MovementType.Rally);
    }
}
