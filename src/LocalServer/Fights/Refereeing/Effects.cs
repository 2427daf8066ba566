/*
 * Carries out what cards do in a fight: lines of the rules through Run, and effects kept in a
 * card's own record through RunRecord. A line is first checked against its conditions, then its
 * targets are found and put in order, a value is worked out for each, and a switch hands the work
 * to the fight's other referees or changes the piece here. Effects that can end leave a Lasting
 * with an undo, which is handed the fight and the piece to act on. Lines that share a Cause also
 * share its last throw, so a coin line has to run before the lines that depend on it. Journal
 * events are written along with the changes, and auras are brought up to date after a line or
 * record has been applied.
 */
using com.corvane.zep.data;
using Corvane.Logging;
using Corvane.ZEP.Cards;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Games.Events;
using Corvane.ZEP.Rules;
using EventType = Corvane.ZEP.Games.Events.GameEventData.Types.EventType;

namespace Corvane.ZEP.LocalServer.Fights.Refereeing;

/// <summary>Runs the lines of the rules files and the effects of the records.</summary>
internal sealed class Effects(Fight fight)
{
    /// <summary>
    /// Effects that are plain numbers, each with its event, getter and setter. The table is static,
    /// so it must hold nothing that belongs to one fight. The casts to Summon hold because callers
    /// let other mortals through only where IsForRelics is true, and that entry, Boost, needs no
    /// cast. A setter may clamp, so the real change has to be measured by reading the number again,
    /// as Change does.
    /// </summary>
    private static readonly Dictionary<RuleEffect, Stat> s_stats = new()
    {
        [RuleEffect.Attack] = new(EventType.AttackGained, m => ((Summon)m).AttackSum, (m, v) => ((Summon)m).AttackSum = v),
        // Armour is used up by blows, so that nobody could tell what an earlier loss would still be owed.
        [RuleEffect.Armor] = new(EventType.ArmorGained, m => m.Armor, (m, v) => m.Armor = Math.Max(0, v)),
        [RuleEffect.Movement] = new(EventType.MovementPointBoost, m => ((Summon)m).MovementSum, (m, v) => ((Summon)m).MovementSum = v),
        [RuleEffect.Resist] = new(EventType.Resistance, m => m.Resistance, (m, v) => m.Resistance = v),
        [RuleEffect.Vulnerable] = new(EventType.HitBoosted, m => m.Vulnerability, (m, v) => m.Vulnerability = v),
        [RuleEffect.Boost] = new(EventType.DamageGained, m => m.Boost, (m, v) => m.Boost = v),
        [RuleEffect.Poison] = new(EventType.MovementPoison, m => ((Summon)m).Poison, (m, v) => ((Summon)m).Poison = Math.Max(0, v)),
    };

    private readonly PlayerEffects m_players = new(fight);

    /// <summary>A line that fails costs what it would have done, and not the rest of the fight.</summary>
    public void Run(CardRule rule, Cause cause)
    {
        // Nothing is rolled back: what the line changed before the exception stays changed, and
        // the targets it had not reached yet are left alone.
        try
        {
            RunLine(rule, cause);
        }
        catch (Exception e)
        {
            Log.Error($"The effect {rule.Do} of the card {cause.Card?.Data.Id} failed: {e}");
        }
    }

    /// <summary>Runs an effect of the card's record on what the card was aimed at, or on the summon itself.</summary>
    public void RunRecord(EffectData effect, Cause cause)
    {
        try
        {
            ApplyRecord(effect, cause);
        }
        catch (Exception e)
        {
            Log.Error($"The effect {effect.GetType().Name} of the card {cause.Card?.Data.Id} failed: {e}");
        }
    }

    /// <summary>
    /// A coin or die line only fills the throw into the cause and reaches no target. Later lines
    /// with the same cause read it: after a coin of 0, cause.Coin is Failure, so a line that wants
    /// Success stops at IsAllowed and one that wants Failure goes on.
    /// </summary>
    private void RunLine(CardRule rule, Cause cause)
    {
        if (!IsAllowed(rule, cause))
            return;
        if (rule.Do is RuleEffect.Coin or RuleEffect.Die)
        {
            Throw(rule.Do, cause);
            return;
        }
        // What comes of a failed throw hangs below the failure.
        if (rule.Coin == CoinResult.Failure && cause.Failure != null)
        {
            using (fight.Journal.Under(cause.Failure))
                Apply(rule, cause);
        }
        else
        {
            Apply(rule, cause);
        }
        // Once for the whole line and outside the failure's scope, so that changes of auras are
        // not journalled as part of the failed throw.
        fight.Auras.Update();
    }

    private void ApplyRecord(EffectData effect, Cause cause)
    {
        // Only cause.Aim counts here, and it must hold a piece: an aim at a bare cell does
        // nothing. A record whose kind of piece doesn't match falls through the switch without a
        // message.
        if (fight.IsDecided || cause.Aim is not { Piece: { } piece } aim)
            return;
        switch (effect)
        {
            case DamageData damage when piece is Mortal mortal:
                Damage(mortal, fight.Values.Of(damage, cause, aim), cause);
                break;
            case ShooterRangeData range when piece is Summon summon:
                ChangeRange(summon, range, 0, cause, RuleEnd.Source);
                break;
            case BoostResistanceData when piece is Summon:
                // The record is turned into a rule line so that it takes the same way through
                // s_stats as the rules files do. A record names no end of its own, hence
                // RuleEnd.Source.
                ApplyLasting(new() { Do = RuleEffect.Resist, Until = RuleEnd.Source }, cause, piece, fight.Values.Of(effect, cause, aim));
                break;
            case BoostMovementPoisonData when piece is Summon:
                ApplyLasting(new() { Do = RuleEffect.Poison, Until = RuleEnd.Source }, cause, piece, fight.Values.Of(effect, cause, aim));
                break;
            case SetPropertyData property when piece is FightObject:
                GiveProperty(piece, property.PropertyType, cause, RuleEnd.Source);
                break;
            case SkellishData when piece is Mortal mortal:
                Shoot(mortal, cause);
                break;
            case CreateCardCounterData counter when cause.Card != null:
                fight.Journal.Write(EventType.CardCounterCreated, cause.Card.Number, counter.InitialValue, counter.MaxValue);
                cause.Card.Counter = new(counter.InitialValue, counter.InitialValue, counter.MaxValue);
                break;
        }
        fight.Auras.Update();
    }

    /// <summary>
    /// Three gates, each able to refuse: the coin, the pieces on the board and the cards. A line
    /// that wants a coin result is refused as long as the cause holds another one; a line without
    /// conditions passes once the coin fits.
    /// </summary>
    public bool IsAllowed(CardRule rule, Cause cause)
    {
        if (rule.Coin != CoinResult.Any && rule.Coin != cause.Coin)
            return false;
        if (rule.If.Count == 0)
            return true;
        // Target filters ask whether anything is left of all the pieces, not whether the line's
        // own target fits.
        if (rule.If.Any(f => f is TargetFilterData)
            && fight.Filters.Narrow(fight.Filters.AllPieces(cause.Owner), rule.If, cause).Count == 0)
            return false;
        // With a played card only that one is judged, otherwise one fitting card in the owner's
        // hand is enough. An empty hand therefore fails as soon as there is a card filter.
        IEnumerable<FightCard> cards = cause.PlayedCard != null ? [cause.PlayedCard] : cause.Owner.Hand;
        var filters = rule.If.OfType<CardsFilter>().ToList();
        return filters.Count == 0 || cards.Any(c => fight.Filters.Accepts(filters, c));
    }

    /// <summary>What a line reaches: what its filters leave or, without any, what the card was aimed at or the holder itself.</summary>
    public List<Spot> TargetsOf(CardRule rule, Cause cause)
    {
        var reach = rule.Do.Reach();
        // Card filters alone don't pick targets: Resurrect, for one, uses them to choose among the
        // dead, and its cell still comes from the aim.
        if (rule.On.Count == 0 || !rule.On.Any(f => f is TargetFilterData))
            return FindNatural(rule, reach, cause);
        if (reach == RuleReach.Cells)
        {
            // UnblockRow may only choose among cells of blocked rows, the other cell effects only
            // among cells of open ones.
            bool isClosed = rule.Do == RuleEffect.UnblockRow;
            return fight.Filters.Narrow([.. fight.Filters.AllCells(cause.Owner).Where(c => fight.BlockedRows.Contains(c.Y) == isClosed).Select(c => new Spot(c))], rule.On, cause);
        }
        var all = fight.Filters.AllPieces(cause.Owner);
        // Pieces of the wrong kind go before the filters run, so that these choose only among
        // pieces the effect can reach.
        all.RemoveAll(s => !Fits(reach, s));
        return fight.Filters.Narrow(all, rule.On, cause);
    }

    /// <summary>Begins an effect that can end; null when nothing came of it.</summary>
    public Lasting? ApplyLasting(CardRule rule, Cause cause, Piece on, int value)
    {
        // Mortals other than summons get past this only for a stat that relics have; for other
        // stats they go on to the switch and end at null.
        if (s_stats.TryGetValue(rule.Do, out var stat) && on is Mortal mortal && (stat.IsForRelics || on is Summon))
        {
            // The undo gives back what really changed, not what was asked for. With Armor 2 and a
            // value of -5 the setter stops at 0, so change is -2 and the end adds 2, not 5. A
            // change of 0 leaves nothing to end.
            int change = Change(stat, mortal, value);
            // The undo works on its parameters f and p and must not capture fight or on:
            // Fight.Imagine lets a copied fight go on from these lastings, and there the copy has
            // to change, not this fight.
            return change == 0 ? null : fight.Lastings.Add(new(on, cause, rule.Until, (f, p) => f.Effects.Change(stat, (Mortal)p, -change)));
        }
        switch (rule.Do)
        {
            case RuleEffect.Property:
                return ReadProperties(rule.Value, cause, value) is var (properties, gives)
                    ? properties.Select(p => gives ? GiveProperty(on, p, cause, rule.Until) : TakeProperty(on, p)).LastOrDefault()
                    : null;
            case RuleEffect.Range when on is Summon summon:
                return ChangeRange(summon, Values.Resolve(rule.Value, cause) as ShooterRangeData, value, cause, rule.Until);
            case RuleEffect.HitLimit when on is Mortal limited:
                return SetHitLimit(limited, value, cause, rule.Until);
            case RuleEffect.Family when on is Summon summon && Values.Resolve(rule.Value, cause) is SpecificSummonFamilyFilterData family:
                SetFamily(summon, family.Family, !family.Exclude);
                return fight.Lastings.Add(new(on, cause, rule.Until, (f, p) => f.Effects.UndoFamily((Summon)p, family.Family, !family.Exclude)));
            case RuleEffect.Mark when on is Mortal marked:
                // The event itself is kept in Marks, and the undo takes out that same one before
                // it writes the counterpart with added set to false.
                var mark = WriteMark(marked, value, true);
                marked.Marks.Add(mark);
                return fight.Lastings.Add(new(on, cause, rule.Until, (f, p) =>
                {
                    ((Mortal)p).Marks.Remove(mark);
                    f.Effects.WriteMark((Mortal)p, value, false);
                }));
            case RuleEffect.ChangeSide when on is Summon summon:
                // Read before the change, since summon.Owner is the opponent afterwards. It is
                // kept as a number because a copied fight has players of its own, which the undo
                // looks up in f.Players.
                int owner = summon.Owner.Number;
                ChangeSide(summon, summon.Owner.Opponent);
                return fight.Lastings.Add(new(on, cause, rule.Until, (f, p) =>
                {
                    f.Effects.ChangeSide((Summon)p, f.Players[owner]);
                    // Who comes home is awake, as clients show him.
                    ((Summon)p).IsSick = false;
                }));
            case RuleEffect.Cost or RuleEffect.CardDamage:
                return m_players.ChangeCards(rule, cause, on.Side, value);
            case RuleEffect.Luck when on is FightPlayer lucky:
                return m_players.GiveLuck(rule, cause, lucky);
            default:
                return null;
        }
    }

    /// <summary>Lasts as long as told, or for good.</summary>
    public Lasting? GiveProperty(Piece piece, SummonProperty property, Cause cause, RuleEnd until)
    {
        // The event is written only when AddProperty reports true, but the Lasting below is added
        // either way, so that each giving that can end is matched by one RemoveProperty.
        if (piece.AddProperty(property))
            fight.Journal.Write(EventType.PropertyApplied, piece.Number, (int)property);
        // Wakes the summon at once. The undo below takes the property away again but doesn't put
        // him back to sleep.
        if (property == SummonProperty.NoSummoningSickness && piece is Summon summon)
            summon.IsSick = false;
        if (until == RuleEnd.Never)
            return null;
        return fight.Lastings.Add(new(piece, cause, until, (f, p) =>
        {
            if (p.RemoveProperty(property))
                f.Journal.Write(EventType.PropertyUnapplied, p.Number, (int)property);
        }) { Property = property });
    }

    public void ChangeReserve(FightPlayer player, int change) => m_players.ChangeReserve(player, change);

    public void ChangeSeeds(FightPlayer player, int change) => m_players.ChangeSeeds(player, change);

    /// <summary>
    /// The throw is journalled before the abilities that wait for it are raised, so that their
    /// events come after it. CoinResult.Any tells them that this was no coin. The result is only
    /// returned; Throw is what stores it in the cause.
    /// </summary>
    public int ThrowDie(Cause cause)
    {
        int result = fight.Throws.Die();
        WriteThrow(cause, result, DiceThrowType.Die6);
        fight.Abilities.RaiseAll(RuleMoment.Thrown, cause.Owner, cause.Holder, thrown: (result, CoinResult.Any));
        return result;
    }

    private static bool Fits(RuleReach reach, Spot spot) => reach switch
    {
        RuleReach.Summons => spot.Piece is Summon,
        RuleReach.Mortals => spot.Piece is Mortal,
        RuleReach.Relics => spot.Piece is Relic,
        RuleReach.Objects => spot.Piece is FightObject,
        RuleReach.Players => spot.Piece is FightPlayer,
        _ => spot.Piece != null,
    };

    private List<Spot> FindNatural(CardRule rule, RuleReach reach, Cause cause)
    {
        // A summon that is played acts on its second target, if the card has one.
        bool isSummons = cause.Holder is Summon && rule.When is RuleMoment.Played or RuleMoment.Always;
        // Where a played summon's line looks: the second target if there is one, else the summon.
        // Everything else looks at the aim, then the holder, then the owner, so own is never
        // empty.
        var own = isSummons ? cause.SecondAim ?? new Spot(cause.Holder!)
            : cause.Aim ?? (cause.Holder != null ? new Spot(cause.Holder) : new Spot(cause.Owner));
        // Has to follow the same choice as own, because it tells how the cell in own is to be
        // read.
        var wanted = isSummons ? cause.Card?.Data.SecondaryTargetOption() : cause.Card?.Data.CastTarget;
        switch (reach)
        {
            case RuleReach.Players:
                // An effect for players that was aimed at something else falls to the owner of the
                // cause.
                return [own.Piece is FightPlayer ? own : new(cause.Owner)];
            case RuleReach.Cells:
                return own.Cell is { } cell ? [new(cell)] : [];
            default:
                // A whole row or column is aimed at by one of its cells.
                if (own is { Piece: null, Cell: { } line } && wanted is CastTarget.AnyRow or CastTarget.AnyColumn)
                {
                    // With an aim at the cell (3, 1), AnyRow takes the fitting pieces with Y 1 and
                    // AnyColumn those with X 3. Pieces without a cell match neither.
                    return [.. fight.Filters.AllPieces(cause.Owner)
                        .Where(s => Fits(reach, s) && (wanted == CastTarget.AnyRow ? s.Cell?.Y == line.Y : s.Cell?.X == line.X))];
                }
                return Fits(reach, own) ? [own] : [];
        }
    }

    /// <summary>Whoever moves first must not have to wait for another of the same queue.</summary>
    private static IEnumerable<Spot> InOrder(List<Spot> spots, RuleEffect effect) => effect switch
    {
        RuleEffect.Push => spots.OrderBy(Advance),
        RuleEffect.Pull or RuleEffect.Charge => spots.OrderByDescending(Advance),
        _ => spots,
    };

    /// <summary>
    /// The key for InOrder, counted from the side of the summon's own owner, so that summons of
    /// both players can be sorted together. Pieces that don't move count as 0.
    /// </summary>
    private static int Advance(Spot spot) => spot.Piece is Summon s ? s.Owner.StepsTo(s.Cell.X) : 0;

    private void Apply(CardRule rule, Cause cause)
    {
        // The targets are fixed before the first one is touched. Whatever happens to the later
        // ones in the meantime has to be caught inside the loop.
        foreach (var spot in InOrder(TargetsOf(rule, cause), rule.Do))
        {
            if (fight.IsDecided)
                return;
            // Worked out anew for each target, since it may depend on the spot and on what the
            // earlier targets have gone through.
            int value = fight.Values.Of(rule.Value, cause, spot);
            // Players are offered to PlayerEffects first; only what it declines goes on to the
            // general switch, where Luck and changes of cards are handled.
            if (spot.Piece is FightPlayer player && m_players.Run(rule, cause, player, value))
                continue;
            // An earlier target of the same line may have taken this one off the board.
            if (spot.Piece is FightObject { IsGone: true } && rule.Do != RuleEffect.Banish)
                continue;
            Apply(rule, cause, spot, value);
        }
    }

    /// <summary>
    /// The cases look at the kind of piece as well as the effect. What matches none lands in the
    /// default, which tries the numbers of s_stats and the effects that can end, and warns if
    /// neither knew what to do.
    /// </summary>
    private void Apply(CardRule rule, Cause cause, Spot spot, int value)
    {
        switch (rule.Do)
        {
            case RuleEffect.Damage when spot.Piece is Mortal m:
                Damage(m, value, cause);
                break;
            case RuleEffect.Heal when spot.Piece is Mortal m:
                Heal(m, value, cause);
                break;
            case RuleEffect.Silence when spot.Piece is FightObject o:
                Silence(o);
                break;
            case RuleEffect.Guard when spot.Piece is Mortal m:
                Guard(cause, m);
                break;
            case RuleEffect.Kill when spot.Piece is Mortal m:
                fight.Damages.Destroy(m, SourceOf(cause));
                break;
            case RuleEffect.Kill when spot.Piece is Area area:
                fight.Departures.Destroy(area);
                break;
            case RuleEffect.Recall when spot.Piece is Summon s:
                fight.Departures.Recall(s, rule.Value != null ? (MoveCardSourceLocation)value : null);
                break;
            case RuleEffect.Banish when spot.Piece is Summon { IsGone: false } s:
                fight.Departures.Banish(s);
                break;
            case RuleEffect.Push or RuleEffect.Pull when spot.Piece is Summon s:
                // Without a value the way is as long as the board is wide, so that the number of
                // cells sets no limit to the slide. Push goes against the owner's Forward, Pull
                // along it.
                int cells = rule.Value != null ? value : FightOptions.COLUMNS;
                fight.Movements.Slide(s, rule.Do == RuleEffect.Push ? -s.Owner.Forward : s.Owner.Forward, cells, MovementType.Slide);
                break;
            case RuleEffect.Teleport when spot.Piece is Summon s:
                Teleport(s, cause);
                break;
            case RuleEffect.Charge when spot.Piece is Summon s:
                if (!s.IsFrozen)
                    fight.Movements.Act(s, MovementType.Run);
                break;
            case RuleEffect.Transform when spot.Piece is Summon s:
                Transform(s, rule, cause);
                break;
            case RuleEffect.Merge when spot.Piece is Summon s:
                Merge(s, rule, cause);
                break;
            case RuleEffect.Reveal when spot.Piece is Relic relic:
                fight.Damages.Reveal(relic);
                break;
            case RuleEffect.Hide when spot.Piece is Relic { IsRevealed: true } relic:
                relic.IsRevealed = false;
                fight.Journal.Write(EventType.OvrinHidden, relic.Number);
                break;
            case RuleEffect.Shoot when spot.Piece is Mortal m:
                Shoot(m, cause);
                break;
            case RuleEffect.Summon or RuleEffect.Area or RuleEffect.Resurrect or RuleEffect.BlockRow or RuleEffect.UnblockRow:
                // Relies on these effects having the reach Cells, for which TargetsOf returns only
                // spots with a cell. A spot without one would throw here, and Run would log it.
                ApplyToCell(rule, cause, spot.Cell!.Value);
                break;
            default:
                if (spot.Piece == null || !ApplyStat(rule, cause, spot.Piece, value))
                    Log.Warning($"The effect {rule.Do} of the card {cause.Card?.Data.Id} did nothing.");
                break;
        }
    }

    private void ApplyToCell(CardRule rule, Cause cause, Cell cell)
    {
        switch (rule.Do)
        {
            case RuleEffect.Summon when FindCard(rule.Value, cause) is { } card:
                fight.Arrivals.Bring(fight.MakeCard(card, cause.Owner), cause.Owner, cell);
                break;
            case RuleEffect.Area when FindCard(rule.Value, cause) is { } card:
                fight.Arrivals.Lay(fight.MakeCard(card, cause.Owner), cause.Owner, cell);
                break;
            case RuleEffect.Resurrect:
                Resurrect(rule, cause, cell);
                break;
            // The guard itself blocks the row, and Add is false for a row that is blocked already.
            // If a line reaches (2, 1) and (5, 1), the first cell blocks row 1 and the second does
            // nothing.
            case RuleEffect.BlockRow when fight.BlockedRows.Add(cell.Y):
                BlockRow(cell.Y);
                break;
            case RuleEffect.UnblockRow when fight.BlockedRows.Remove(cell.Y):
                fight.Journal.Write(EventType.UnblockedRow, cell.Y);
                WriteBlocked(EventType.UnblockedOvrin, cell.Y);
                break;
        }
    }

    /// <summary>
    /// Tells whether the effect was understood, not whether it changed anything: false only makes
    /// the caller warn. Hence a known stat counts as done even if its change came to 0 or the piece
    /// can't have it.
    /// </summary>
    private bool ApplyStat(CardRule rule, Cause cause, Piece piece, int value)
    {
        if (rule.Until != RuleEnd.Never || !s_stats.TryGetValue(rule.Do, out var stat))
            return ApplyLasting(rule, cause, piece, value) != null
                || rule.Do is RuleEffect.Property or RuleEffect.Range or RuleEffect.HitLimit || s_stats.ContainsKey(rule.Do);
        // A change for good needs no undo, so it goes past the lastings.
        if (piece is Mortal mortal && (stat.IsForRelics || piece is Summon))
            Change(stat, mortal, value);
        return true;
    }

    /// <summary>
    /// Changes a stat, journals it if clients would see a difference, and returns the real
    /// difference, from which ApplyLasting builds its undo.
    /// </summary>
    private int Change(Stat stat, Mortal mortal, int change)
    {
        // The property takes the loss upon itself and is used up by it. Returning 0 tells
        // ApplyLasting that there is nothing to give back later.
        if (stat.Event == EventType.MovementPointBoost && change < 0 && mortal.Has(SummonProperty.MovementPointAegrin))
        {
            fight.Lastings.DropProperty(mortal, SummonProperty.MovementPointAegrin);
            return 0;
        }
        int before = stat.Get(mortal);
        stat.Set(mortal, before + change);
        int after = stat.Get(mortal);
        if (stat.Shown(after) != stat.Shown(before))
            fight.Journal.WriteChange(stat.Event, mortal.Number, stat.Shown(before), stat.Shown(after));
        return after - before;
    }

    private DamageSource SourceOf(Cause cause) => new(cause.Source, cause.Owner, null, cause.Holder);

    /// <summary>
    /// Adds the holder's Boost and what PlayerEffects has for the card to the bare amount. Shots
    /// and healings turned into damage come through here too: an Attack of 3 with a Boost of 1
    /// deals 4 before any change of the card.
    /// </summary>
    private void Damage(Mortal mortal, int amount, Cause cause)
        => fight.Damages.Deal(mortal, amount + ((cause.Holder as Mortal)?.Boost ?? 0) + m_players.DamageOf(cause), SourceOf(cause));

    private void Heal(Mortal mortal, int amount, Cause cause)
    {
        if (mortal.Has(SummonProperty.HealingsDoDamageInstead))
        {
            Damage(mortal, amount, cause);
            return;
        }
        int before = mortal.Life;
        // Never lowers life. At 4 of 6 a healing of 5 gives 6, and LastHeal is 2. Life already
        // above the full, say 8 of 6, stays at 8, and a negative amount counts as 0.
        mortal.Life = Math.Min(before + Math.Max(amount, 0), Math.Max(before, mortal.FullLife));
        mortal.LastHeal = mortal.Life - before;
        if (mortal.Life != before)
            fight.Journal.WriteChange(EventType.LifeHealed, mortal.Number, before, mortal.Life);
    }

    private void Silence(FightObject o)
    {
        // Leaving here keeps a second silence from writing its events again; statues can't be
        // silenced at all.
        if (o.IsSilenced || o.Has(SummonProperty.Statue))
            return;
        o.IsSilenced = true;
        fight.Journal.Write(EventType.FightObjectSilenced, o.Number);
        if (o is Summon summon)
        {
            // Signs are numbered from 1 in the events. They have to be reported before the list is
            // replaced, since its length tells how many there are.
            for (int sign = 1; sign <= summon.Signs.Count; sign++)
                fight.Journal.Write(EventType.TriggerableCapacityEnded, o.Number, sign);
            summon.Signs = [];
        }
        fight.Lastings.EndOf(o);
    }

    /// <summary>The holder guards the target; of a spell's two targets the first guards the second.</summary>
    private void Guard(Cause cause, Mortal guarded)
    {
        var guard = cause.Holder as Summon ?? cause.Aim?.Piece as Summon;
        // A spell has no holder, so its first target became the guard above and the second takes
        // the place of the one handed in. Without a second mortal the guard would often be its own
        // charge, which the next check refuses.
        if (cause.Holder == null && cause.SecondAim?.Piece is Mortal second)
            guarded = second;
        // Keeps guards in simple pairs of one side: nobody guards two, is guarded twice, or is
        // guard and guarded at once. Chains and rings can't arise from this.
        if (guard == null || guard == guarded || guard.Owner != guarded.Owner || guard.Guarded != null || guard.Guard != null
            || guarded.Guard != null
            || (guarded as Summon)?.Guarded != null)
        {
            return;
        }
        // Both ends are set together, as either one is read to find the pair.
        guard.Guarded = guarded;
        guarded.Guard = guard;
        fight.Journal.Write(EventType.DamageReflectionRegistration, guarded.Number, guard.Number);
    }

    private void Teleport(Summon summon, Cause cause)
    {
        var free = fight.Filters.AllCells(summon.Owner).Where(fight.IsFree).ToList();
        if (free.Count == 0 || !fight.Movements.CanBeMoved(summon))
            return;
        // The second target wins if it is a bare cell that is still free; otherwise the throws
        // pick one of the free cells.
        var to = cause.SecondAim is { Piece: null, Cell: { } cell } && fight.IsFree(cell) ? cell : fight.Throws.Leap(summon, free);
        fight.Movements.Move(summon, to, MovementType.Teleport);
    }

    private void Transform(Summon summon, CardRule rule, Cause cause)
    {
        if (FindCard(rule.Value, cause) is not { } id)
            return;
        // What leaves and what arrives is journalled beneath the transformation.
        using (fight.Journal.Under(fight.Journal.Write(EventType.FightObjectTransformed, summon.Number)))
        {
            // The old summon has to leave first, for the new one is brought to the same cell. It
            // goes to the summon's owner, who need not be the owner of the cause.
            fight.Departures.Vanish(summon);
            // Others wake him by it.
            fight.Arrivals.Bring(fight.MakeCard(id, summon.Owner), summon.Owner, summon.Cell, isSick: summon.IsSick && cause.Holder == summon);
        }
    }

    /// <summary>The holder takes an ally in and becomes another.</summary>
    private void Merge(Summon ally, CardRule rule, Cause cause)
    {
        // The card is looked up before anything happens: Transform gives up without one, and by
        // then the ally would already have vanished.
        if (cause.Holder is not Summon { IsGone: false } holder || holder == ally || holder.Owner != ally.Owner
            || FindCard(rule.Value, cause) == null)
        {
            return;
        }
        using (fight.Journal.Under(fight.Journal.Write(EventType.DrevragerTransformation, holder.Number, ally.Number)))
        {
            fight.Departures.Vanish(ally);
            Transform(holder, rule, cause);
        }
    }

    private void ChangeSide(Summon summon, FightPlayer owner)
    {
        summon.Owner = owner;
        summon.IsSick = !summon.Has(SummonProperty.NoSummoningSickness);
        // A guard and its charge must have the same owner, so a change of sides ends both the bond
        // in which the summon guards and the one in which it is guarded.
        fight.Lastings.EndGuard(summon);
        fight.Lastings.EndGuard(summon.Guard);
        fight.Journal.Write(EventType.SummoningChangedTeam, summon.Number, owner.Number);
        if (summon.IsSick)
            fight.Journal.Write(EventType.AddSummoningSickness, summon.Number);
    }

    private void Resurrect(CardRule rule, Cause cause, Cell cell)
    {
        // Here the card filters of On choose among the owner's dead, not among targets on the
        // board.
        var filters = rule.On.OfType<CardsFilter>().ToList();
        var dead = cause.Owner.Graveyard.Where(c => c.Data is SummonCardData s && !s.Properties.Contains(SummonProperty.CantResurrect)
            && fight.Filters.Accepts(filters, c)).ToList();
        if (dead.Count == 0 || !fight.IsFree(cell))
            return;
        // The very card from the graveyard comes back and keeps its number, unlike with Summon,
        // which makes a new one. It is taken out first, so that a further cell of the same line
        // can't bring it again.
        var card = fight.Throws.OneOf(dead);
        cause.Owner.Graveyard.Remove(card);
        fight.Decks.Moved(card, cause.Owner, CardLocation.OwnGraveyard, CardLocation.Playground, 0);
        fight.Arrivals.Bring(card, cause.Owner, cell, resurrected: true);
    }

    private void Shoot(Mortal target, Cause cause)
    {
        // Only a summon that isn't frozen can shoot, and not at itself; a spell without a holder
        // does nothing here.
        if (cause.Holder is not Summon { IsFrozen: false } holder || holder == target)
            return;
        fight.Journal.Write(EventType.SkellishShot, holder.Number);
        Damage(target, holder.Attack, cause);
    }

    private void BlockRow(int row)
    {
        fight.Journal.Write(EventType.BlockedRow, row);
        // The list is copied because Recall takes summons off the board while the loop runs.
        foreach (var summon in fight.Objects.OfType<Summon>().Where(s => s.Cell.Y == row).ToList())
            fight.Departures.Recall(summon);
        WriteBlocked(EventType.BlockedOvrin, row);
    }

    private void WriteBlocked(EventType type, int row)
    {
        // One event for each player's relic in this row, unless it is gone.
        foreach (var relic in fight.Players.Select(p => fight.RelicsOf(p)[row]).Where(r => !r.IsGone))
            fight.Journal.Write(type, relic.Number, relic.Cell.X, row, (int)relic.Type, relic.Life);
    }

    private void Throw(RuleEffect what, Cause cause)
    {
        if (what == RuleEffect.Die)
        {
            cause.Throw = ThrowDie(cause);
        }
        else
        {
            // Luck decides the coin without asking the throws, so no random number is used, and
            // the journal marks the throw as decided. Luck isn't spent here.
            bool isLucky = cause.Owner.Luck > 0;
            cause.Throw = isLucky ? 1 : fight.Throws.Coin();
            cause.Coin = cause.Throw == 1 ? CoinResult.Success : CoinResult.Failure;
            WriteThrow(cause, cause.Throw, DiceThrowType.Coin, isLucky);
            // Set anew with each coin: a success clears the failure of an earlier throw, so that
            // later lines are not put beneath it. All three fields are filled before the abilities
            // are raised.
            cause.Failure = cause.Coin == CoinResult.Failure ? fight.Journal.Write(EventType.CardEffectFailed) : null;
            fight.Abilities.RaiseAll(RuleMoment.Thrown, cause.Owner, cause.Holder, thrown: (cause.Throw, cause.Coin));
        }
    }

    private void WriteThrow(Cause cause, int result, DiceThrowType type, bool isDecided = false)
        => fight.Journal.Write(EventType.DiceThrow, cause.Source, result, (int)type).Bool1 = isDecided;

    private Lasting? TakeProperty(Piece piece, SummonProperty property)
    {
        if (piece.Has(property))
            fight.Lastings.DropProperty(piece, property);
        // Null because a property that was taken doesn't come back, so there is nothing to end.
        return null;
    }

    /// <summary>A property by its number or record; a filter names several, to give or, with "none of", to take.</summary>
    private static (IEnumerable<SummonProperty> Properties, bool Gives)? ReadProperties(object? told, Cause cause, int value)
        => Values.Resolve(told, cause) switch
    {
        PropertyFilterData f => (f.Properties, f.FilterType != PropertyFilterTypeEnum.NoneOf),
        null => null,
        _ => Enum.IsDefined((SummonProperty)value) ? ([(SummonProperty)value], true) : null,
    };

    /// <summary>Gives this range, beside all that it reaches already, or, without one, that many cells more.</summary>
    private Lasting? ChangeRange(Summon summon, ShooterRangeData? range, int cells, Cause cause, RuleEnd until)
    {
        var spot = new Spot(summon);
        var set = range == null ? default : (Min: fight.Values.Of(range.RangeMin, cause, spot), Max: fight.Values.Of(range.RangeMax, cause, spot));
        // With 2 cells more, a range of 1 to 3 becomes 1 to 5, and no range becomes 1 to 3. A
        // given range of 2 to 4 beside an own one of 1 to 3 makes 1 to 4. The change is kept as a
        // layer that works on the range handed to it, so its end removes just this layer and reads
        // the value anew.
        var layer = summon.Ranges.Add(r => (range, r) switch
        {
            (null, { Max: > 0 } own) => (own.Min, own.Max + cells),
            (null, _) => (1, 1 + cells),
            (_, { Max: > 0 } own) when set.Max > 0 => (Math.Min(own.Min, set.Min), Math.Max(own.Max, set.Max)),
            _ => set,
        });
        WriteRange(summon, summon.Ranges.Value);
        return until == RuleEnd.Never ? null : fight.Lastings.Add(new(summon, cause, until, (f, p) =>
        {
            var at = (Summon)p;
            at.Ranges.Remove(layer);
            f.Effects.WriteRange(at, at.Ranges.Value);
        }));
    }

    private void WriteRange(Summon summon, (int Min, int Max)? range)
    {
        // A range that reaches no cell is the same as none, for the summon and for clients.
        if (range is { } r && r.Max < 1)
            range = null;
        var e = fight.Journal.Write(EventType.ShooterRange, summon.Number);
        // Both changes are measured against the old range, so summon.Range may only be set after
        // the event is filled.
        e.ValueModification1 = Journal.Change(summon.Range?.Min ?? 0, range?.Min ?? 0);
        e.ValueModification2 = Journal.Change(summon.Range?.Max ?? 0, range?.Max ?? 0);
        e.Bool1 = range != null;
        summon.Range = range;
    }

    private Lasting? SetHitLimit(Mortal mortal, int limit, Cause cause, RuleEnd until)
    {
        // This layer ignores the limit beneath it. When it is removed, UpdateHitLimit reads
        // whatever the remaining layers give.
        var layer = mortal.HitLimits.Add(_ => limit);
        UpdateHitLimit(mortal);
        return until == RuleEnd.Never ? null : fight.Lastings.Add(new(mortal, cause, until, (f, p) =>
        {
            ((Mortal)p).HitLimits.Remove(layer);
            f.Effects.UpdateHitLimit((Mortal)p);
        }));
    }

    private void UpdateHitLimit(Mortal mortal)
    {
        int? value = mortal.HitLimits.Value;
        // Clients get 0 for no limit, while the mortal itself keeps null. The old value must still
        // be in place when this is written.
        fight.Journal.WriteChange(EventType.SetHitLimit, mortal.Number, mortal.HitLimit ?? 0, value ?? 0);
        mortal.HitLimit = value;
    }

    private void SetFamily(Summon summon, SummonFamily family, bool added)
    {
        ChangeFamily(summon, family, added);
        fight.Journal.Write(EventType.SummonFamiliesModified, summon.Number, (int)family).Bool1 = added;
    }

    /// <summary>Under an ended effect clients do the opposite of what the event says.</summary>
    private void UndoFamily(Summon summon, SummonFamily family, bool added)
    {
        // The families go the other way, but the event repeats the flag with which the effect
        // began.
        ChangeFamily(summon, family, !added);
        fight.Journal.Write(EventType.SummonFamiliesModified, summon.Number, (int)family).Bool1 = added;
    }

    private static void ChangeFamily(Summon summon, SummonFamily family, bool added)
    {
        if (added)
            summon.Families.Add(family);
        else
            summon.Families.Remove(family);
    }

    private GameEventData WriteMark(Mortal piece, int mark, bool added)
    {
        // The card comes from the journal's current cause, so the event depends on the scope in
        // which it is written. Without a named card the printing is 0 and Bool2 is false.
        var e = fight.Journal.Write(EventType.PersistentFx, piece.Number, mark, (int)(fight.Journal.Cause?.NamedCard?.Printing.Value ?? 0));
        e.Bool1 = added;
        e.Bool2 = fight.Journal.Cause?.NamedCard != null;
        return e;
    }

    private CardDataId? FindCard(object? told, Cause cause) => fight.Values.CardOf(told, cause);

    private sealed record Stat(EventType Event, Func<Mortal, int> Get, Action<Mortal, int> Set)
    {
        /// <summary>Clients keep no other number of relics.</summary>
        public bool IsForRelics => Event == EventType.DamageGained;

        /// <summary>
        /// Attack and movement may fall below 0 inside but are shown as 0. An attack of 1 with a
        /// change of -3 is kept as -2 and shown as 1 to 0; giving back 3 leads to exactly 1 again.
        /// </summary>
        public int Shown(int value) => Event is EventType.AttackGained or EventType.MovementPointBoost ? Math.Max(0, value) : value;
    }
}
