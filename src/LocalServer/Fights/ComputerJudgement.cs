/*
 * Rates what a spell or an area would bring one player, counting a point of attack or life as
 * about 1 and turning the sign for whatever is on the other side. Each request becomes a cause
 * marked as only thought, and the card's effects and its rules for one moment are summed over the
 * targets that the fight's own effects code finds. Each target is then rated by its kind: player,
 * creature, other mortal, area or bare cell. Nothing is kept between calls, so a result holds only
 * for the board as it stands at that moment.
 */
using com.corvane.zep.data;
using Corvane.ZEP.LocalServer.Fights.Refereeing;
using Corvane.ZEP.Rules;

namespace Corvane.ZEP.LocalServer.Fights;

/// <summary>
/// What a spell or an area would bring the computer, in points of attack and life; below 0 it would harm itself. Read from the card's
/// rules, so that new cards need nothing here.
/// </summary>
internal sealed class ComputerJudgement(Fight fight, FightPlayer player)
{
    /// <summary>
    /// UNKNOWN is the fallback for effects without an estimate of their own. STAYS multiplies what
    /// an area does again and again, and is also the flat worth of an area that is placed or
    /// removed.
    /// </summary>
    private const double CARD = 1.8, POINT = 1.5, CELL = 0.5, UNKNOWN = 1, STAYS = 2;

    /// <summary>
    /// Properties missing here count as UNKNOWN. For creatures, handicaps are rated in OfProperty
    /// before this table is asked.
    /// </summary>
    private static readonly Dictionary<SummonProperty, double> s_gifts = new()
    {
        [SummonProperty.Aegrin] = 2.5, [SummonProperty.Invulnerable] = 4, [SummonProperty.FirstStrike] = 1.5,
    };

    public double OfSpell(FightCard card, Spot aim) => Of(RuleMoment.Played, new(player) { Card = card, Aim = aim, IsOnlyThought = true });

    /// <summary>
    /// The card must carry AoeCardData, or the cast throws. Effects at fixed moments are judged on
    /// the present board, those on entering by who is likely to walk in.
    /// </summary>
    public double OfArea(FightCard card, Cell cell)
    {
        var data = (AoeCardData)card.Data;
        // A bush is rated by its place alone; its rules aren't read.
        if (data.AoeType == AoeType.Bush)
            return OfBush(cell);
        double sum = 0;
        foreach (var moment in (RuleMoment[])[RuleMoment.TurnStarts, RuleMoment.TurnEnds, RuleMoment.Always])
            sum += STAYS * Of(moment, new(player) { Card = card, Aim = new(cell), IsOnlyThought = true });
        // The owner's creatures are left out for a trap only. With other areas they count too, and
        // may lower the sum.
        var comers = FindComers(cell).Where(c => data.AoeType != AoeType.Trap || c.Who.Owner != player);
        // What works once is had by who comes first.
        foreach (var (who, steps) in data.AoeType == AoeType.Glyph ? comers : comers.OrderBy(c => c.Steps).Take(1))
        {
            // A creature with movement 3 that is 2 steps away comes with 1 - 0.05 * 2 = 0.9; at 4
            // steps it can't arrive in one walk and counts 0.4.
            double chance = steps <= who.Movement ? 1 - 0.05 * steps : 0.4;
            // The comer is both target and trigger, so the rules are read as if he had just
            // stepped in. A glyph works on further visits and counts double: the 0.9 above becomes
            // 1.8.
            sum += chance * (data.AoeType == AoeType.Glyph ? STAYS : 1) * Of(RuleMoment.Entered, new(player) { Card = card, Aim = new(who), Triggerer = who, IsOnlyThought = true });
        }
        return sum;
    }

    /// <summary>Whether it would reach something if it walked now.</summary>
    public bool FindsTarget(Summon striker)
    {
        if (!striker.Strikes)
            return false;
        int steps = striker.Walks ? striker.Movement : 0;
        // Without a range it strikes the next cell, so movement 3 looks 4 cells ahead.
        int reach = steps + (striker.Range?.Max ?? 1);
        for (int i = 1; i <= reach; i++)
        {
            var cell = striker.Cell with { X = striker.Cell.X + i * striker.Owner.Forward };
            // The nearest creature decides. One of its own in the way means no target, whatever
            // stands behind.
            if (fight.SummonAt(cell) is { } other)
                return other.Owner != striker.Owner;
            // Range doesn't help against relics: with movement 2 and range 3 a creature is found 4
            // cells ahead, but a relic only up to 3.
            if (fight.RelicAt(cell) is { } relic)
                return !relic.IsGone && i <= steps + 1;
        }
        return false;
    }

    /// <summary>
    /// A second own bush in the same row adds nothing. Otherwise each step beyond the spawn columns
    /// counts 0.8, so 5 steps with 3 spawn columns give 1.6.
    /// </summary>
    private double OfBush(Cell cell)
        => fight.Objects.Any(o => o is Area { Data.AoeType: AoeType.Bush } && o.Owner == player && o.Cell.Y == cell.Y) ? 0
            : 0.8 * (player.StepsTo(cell.X) - player.SpawnColumns);

    /// <summary>Who would walk over a cell, since nobody stands between.</summary>
    private IEnumerable<(Summon Who, int Steps)> FindComers(Cell cell)
    {
        foreach (int direction in (int[])[-1, 1])
        {
            for (var at = cell with { X = cell.X + direction }; fight.IsOnBoard(at); at = at with { X = at.X + direction })
            {
                if (fight.SummonAt(at) is not { } summon)
                    continue;
                // Whoever is found at lower X must be heading for higher X, and the other way
                // round.
                if (summon.Owner.Forward == -direction && summon.Walks)
                    yield return (summon, Math.Abs(at.X - cell.X));
                // The nearest creature ends the search on its side even if it isn't coming, as it
                // blocks those behind it. So there are at most two comers.
                break;
            }
        }
    }

    private double Of(RuleMoment moment, Cause cause)
    {
        double sum = 0;
        // The card's plain effects count only when it is played or entered; otherwise OfArea would
        // add them again for each turn moment.
        if (moment is RuleMoment.Played or RuleMoment.Entered && cause.Aim is { } aim)
            sum += cause.Card!.Data.Effects.Sum(e => OfRecord(e, cause, aim));
        foreach (var rule in cause.Card!.Rules.Where(r => r.When == moment))
        {
            // The throw itself has no worth. Rules that hang on a coin result are judged one by
            // one below at half their worth, without asking IsAllowed.
            if (rule.Do is RuleEffect.Coin or RuleEffect.Die || (rule.Coin == CoinResult.Any && !fight.Effects.IsAllowed(rule, cause)))
                continue;
            var reached = fight.Effects.TargetsOf(rule, cause);
            // If 2 of 5 are picked at random, each counts 2 / 5 = 0.4 of its worth. The cast keeps
            // this from being a whole-number division, which would give 0.
            double share = rule.On.OfType<RandomSelectionFilterData>().FirstOrDefault() is { } some ? Math.Min(1, some.TargetsCount / (double)reached.Count) : 1;
            sum += (rule.Coin == CoinResult.Any ? 1 : 0.5) * share * reached.Sum(s => OfEffect(rule, cause, s));
        }
        return sum;
    }

    /// <summary>
    /// Properties set this way are rated as lasting for good. Pairs of effect and target that
    /// aren't listed count 0.
    /// </summary>
    private double OfRecord(EffectData effect, Cause cause, Spot aim) => (effect, aim.Piece) switch
    {
        (DamageData damage, Mortal m) => OfDamage(m, fight.Values.Of(damage, cause, aim)),
        (SetPropertyData property, { } piece) => OfProperty(piece, property.PropertyType, RuleEnd.Never),
        (ShooterRangeData, Summon s) => s.Range == null ? Sign(s) * 3 : 0,
        (BoostResistanceData, Summon s) => Sign(s) * 2,
        (BoostMovementPoisonData, Summon s) => -Sign(s) * 2,
        _ => 0,
    };

    private double OfEffect(CardRule rule, Cause cause, Spot spot)
    {
        // Whom the card itself hurts will be wounded by then.
        object? told = rule.Value is NumberOfSummonValue { WoundedOnly: true } v && cause.Card!.Rules.Any(r => r.Do == RuleEffect.Damage)
            ? new NumberOfSummonValue { FixedValue = v.FixedValue, ValuePerSummon = v.ValuePerSummon, TeamFilter = v.TeamFilter } : rule.Value;
        int value = fight.Values.Of(told, cause, spot);
        // Summon has to come before Mortal, since a creature is a mortal too and would miss its
        // own ratings.
        return spot.Piece switch
        {
            FightPlayer p => Sign(p) * OfPlayers(rule, cause, p, value),
            Summon s => OfCreatures(rule, cause, s, value),
            Mortal m => OfMortals(rule, cause, m, value),
            Area a when rule.Do is RuleEffect.Kill or RuleEffect.Silence => a.Owner == player ? -STAYS : STAYS,
            null when spot.Cell is { } cell => OfCell(rule, cause, cell),
            _ => 0,
        };
    }

    /// <summary>
    /// Whatever needs a free cell is worth 0 on a taken one. Resurrection counts the average
    /// creature in the graveyard: 3 + 2 and 4 + 5 give 7, and none gives 0.
    /// </summary>
    private double OfCell(CardRule rule, Cause cause, Cell cell) => rule.Do switch
    {
        RuleEffect.Summon when fight.IsFree(cell) => OfCard(rule.Value, cause),
        RuleEffect.Resurrect when fight.IsFree(cell) => player.Graveyard.Select(c => c.Data).OfType<SummonCardData>().Select(s => s.Attack + s.Life).DefaultIfEmpty().Average(),
        RuleEffect.Area when fight.AreaAt(cell) == null => STAYS,
        RuleEffect.BlockRow or RuleEffect.UnblockRow => UNKNOWN,
        _ => 0,
    };

    /// <summary>The creature that a rule brings.</summary>
    private double OfCard(object? told, Cause cause) => Refereeing.Values.Resolve(told, cause) switch
    {
        SpecificSummonCardFilter f when fight.Cards.DataOf(f.CardDataId) is SummonCardData s => s.Attack + s.Life,
        RandomSummonCardFromCostFilter f => 2 * fight.Values.Of(f.ApCost, cause, default) + 1,
        _ => UNKNOWN,
    };

    /// <summary>For the player whom it reaches.</summary>
    private double OfPlayers(CardRule rule, Cause cause, FightPlayer reached, int value)
    {
        // A card that is played leaves its place.
        int room = fight.Options.HandLimit - reached.Hand.Count + (reached == player ? 1 : 0);
        // Seen from the reached player; OfEffect turns the sign for the rival. With a limit of 10
        // and 9 cards in his own hand there is room for 2, so drawing 3 counts 2 * 1.8 = 3.6, or
        // less if the pile is shorter.
        return rule.Do switch
        {
            RuleEffect.Draw => CARD * Math.Min(value, Math.Min(room, reached.Pile.Count)),
            RuleEffect.Return => CARD * Math.Min(value, Math.Min(room, reached.Graveyard.Count)),
            RuleEffect.Give => CARD,
            RuleEffect.Discard => -CARD * Math.Min(value, reached.Hand.Count),
            RuleEffect.Points or RuleEffect.Reserve or RuleEffect.Seeds => POINT * value,
            RuleEffect.Cost => -value * Math.Min(reached.Hand.Count, 3),
            RuleEffect.Again when reached.LastSpell is var (spell, _, _) => 1.5 * spell.Cost + 1,
            RuleEffect.Again => 0,
            _ => UNKNOWN,
        };
    }

    /// <summary>
    /// Only what really changes counts: healing 5 on somebody who lacks 2 gives 0.6 * 2 = 1.2, and
    /// a hit limit no better than the present one gives 0.
    /// </summary>
    private double OfMortals(CardRule rule, Cause cause, Mortal m, int value) => rule.Do switch
    {
        RuleEffect.Damage => OfDamage(m, value),
        RuleEffect.Heal => Sign(m) * 0.6 * Math.Min(value, m.FullLife - m.Life),
        RuleEffect.Kill => -Sign(m) * Loss(m),
        RuleEffect.HitLimit => m.HitLimit <= value ? 0 : Sign(m) * 2,
        RuleEffect.Property => OfGift(rule, cause, m),
        RuleEffect.Guard => m.Guard == null ? Sign(m) * 2 : 0,
        RuleEffect.Reveal when m is Relic { IsRevealed: false } => -Sign(m) * 1.5,
        RuleEffect.Hide when m is Relic { IsRevealed: true } => Sign(m) * 0.5,
        RuleEffect.Boost => Sign(m) * value,
        _ => 0,
    };

    private double OfCreatures(CardRule rule, Cause cause, Summon s, int value)
    {
        double sign = Sign(s);
        switch (rule.Do)
        {
            // Must stand before the general case. No more attack can be lost than there is: -3 on
            // a rival with 2 counts 2, or 1.6 if it passes.
            case RuleEffect.Attack when value < 0:
                return -sign * Math.Min(s.Attack, -value) * (rule.Until == RuleEnd.Never ? 1 : 0.8);
            case RuleEffect.Attack:
                // Strength counts most for who can strike at once. +2 gives 3 then, 0 if it ends
                // with the turn unused, and 1.4 otherwise.
                return sign * value * (!s.IsSick && FindsTarget(s) ? 1.5 : rule.Until == RuleEnd.TurnEnd ? 0 : 0.7);
            case RuleEffect.Armor:
                return sign * 0.8 * Math.Max(value, -s.Armor);
            case RuleEffect.Movement:
                return sign * 0.4 * Math.Max(value, -s.Movement);
            case RuleEffect.Resist:
                return sign * 2 * value;
            case RuleEffect.Vulnerable:
                return -sign * 1.5 * value;
            case RuleEffect.Poison:
                // Poison is rated by the way still to go, capped by life: with life 5 and 3
                // columns left it is 0.4 + 0.6 * 3 = 2.2.
                return s.Walks ? -sign * (0.4 + 0.6 * Math.Min(s.Life, Math.Abs(s.Owner.LastColumn - s.Cell.X))) : 0;
            case RuleEffect.Range:
                return sign * (s.Range == null ? 3 : 1);
            case RuleEffect.Silence:
                return s.IsSilenced || s.Has(SummonProperty.Statue) ? 0 : -sign * OfAbilities(s);
            case RuleEffect.Recall:
                return OfRecall(s, intoPile: rule.Value != null);
            case RuleEffect.Banish:
                return -sign * Loss(s);
            case RuleEffect.Push:
                int back = CountFree(s, -s.Owner.Forward, rule.Value != null ? value : FightOptions.COLUMNS);
                // A rival pushed back 2 cells from a true relic gives 0.5 * 2 + 8 / 2 = 5. If he
                // can't move at all, his threat remains and nothing is gained.
                return -sign * (CELL * back + (back > 0 ? Threat(s) / 2 : 0));
            case RuleEffect.Pull:
                return sign * CELL * CountFree(s, s.Owner.Forward, rule.Value != null ? value : FightOptions.COLUMNS);
            case RuleEffect.Charge:
                return s.IsFrozen ? 0 : sign * (FindsTarget(s) ? s.Attack + 1 : 0.3 * CountFree(s, s.Owner.Forward, s.Movement));
            case RuleEffect.Transform:
                return sign * (OfCard(rule.Value, cause) - s.Attack - s.Life);
            case RuleEffect.ChangeSide:
                // Double, because one side loses the creature and the other gains it.
                return -sign * 2 * Loss(s);
            case RuleEffect.Teleport or RuleEffect.Family or RuleEffect.Merge:
                return sign * UNKNOWN;
            default:
                return OfMortals(rule, cause, s, value);
        }
    }

    private double OfGift(CardRule rule, Cause cause, Piece piece) => Refereeing.Values.Resolve(rule.Value, cause) switch
    {
        SetPropertyData given => OfProperty(piece, given.PropertyType, rule.Until),
        _ => Sign(piece) * UNKNOWN,
    };

    private double OfProperty(Piece piece, SummonProperty property, RuleEnd until)
    {
        if (piece.Has(property))
            return 0;
        if (piece is not Summon s || !ComputerPlayer.Handicaps.Contains(property))
            return Sign(piece) * s_gifts.GetValueOrDefault(property, UNKNOWN);
        // Being held in place costs nothing to who doesn't walk, and other handicaps nothing to
        // who is already frozen.
        double loss = property is SummonProperty.NoMovementPoints or SummonProperty.Rooted ? (s.Walks ? 0.7 * s.Attack + 1 : 0)
            : s.IsFrozen ? 0 : s.Attack + 1 + Threat(s) / 2;
        return -Sign(s) * loss * (until == RuleEnd.Never ? 1.5 : 0.8);
    }

    private double OfDamage(Mortal m, int amount)
    {
        if (m.Has(SummonProperty.Invulnerable) || m.Has(SummonProperty.SpellDamageInsensitivity))
            return 0;
        if (m.Guard != null || m.Has(SummonProperty.Aegrin))
            return -Sign(m) * 0.5;
        // 4 damage with vulnerability 1 and resistance 2 is 3, and a hit limit of 2 makes it 2.
        // The limit comes last, so that vulnerability can't exceed it.
        amount = Math.Min(amount + m.Vulnerability - m.Resistance, m.HitLimit ?? int.MaxValue);
        if (amount <= 0)
            return 0;
        // A deadly blow counts the whole loss, however much damage is left over; smaller wounds
        // count only a part per point.
        if (amount >= m.Life + m.Armor)
            return -Sign(m) * Loss(m);
        return m switch
        {
            Relic { IsRevealed: true, IsTrue: false } => 0,
            Relic r => -Sign(r) * (r.IsRevealed ? 1 : 0.6) * amount,
            Summon s when s.Owner == player && LikesWounds(s) => UNKNOWN,
            _ => -Sign(m) * 0.4 * amount,
        };
    }

    /// <summary>Who is hurt or new comes back as good as new, and does again what it does on arrival.</summary>
    private double OfRecall(Summon s, bool intoPile)
    {
        if (s.Owner != player)
            return (intoPile ? 1 : 0.7) * Loss(s);
        if (intoPile)
            return -Loss(s);
        // Back in the hand it has to be paid for again. One that walks, lacks 3 life, acts on
        // arrival and costs 3 gives 3.6 + 1.5 - 2.4 = 2.7.
        return 1.2 * (s.FullLife - s.Life) + (s.Card!.Rules.Any(r => r.When == RuleMoment.Arrives) ? 1.5 : 0) + (s.Walks ? 0 : 2) - 0.8 * s.Card.Cost;
    }

    /// <summary>What its side loses with it.</summary>
    private double Loss(Mortal m) => m switch
    {
        Summon s => s.Attack + s.Life + Threat(s),
        Relic { IsRevealed: false } => 6,
        Relic { IsTrue: true } r => fight.RelicsOf(r.Owner).Count(o => o is { IsTrue: true, IsGone: false }) == 1 ? 100 : 14,
        _ => 1.5,
    };

    /// <summary>It stands before a relic.</summary>
    private double Threat(Summon s)
        => s.Cell.X != s.Owner.LastColumn || fight.RelicsOf(s.Owner.Opponent)[s.Cell.Y] is not { IsGone: false } relic ? 0
            : s.Owner == player && !relic.IsRevealed ? 4 : relic.IsTrue ? 8 : 2;

    /// <summary>
    /// What silence would take away. Rules for being played or arriving are left out, as their
    /// moment has passed.
    /// </summary>
    private double OfAbilities(Summon s)
        => Math.Max(0, s.Attack - s.FirstValues.Attack) + (s.Card!.Rules.Any(r => r.When is not (RuleMoment.Played or RuleMoment.Arrives)) || s.Properties.Any() ? 3 : 0);

    private static bool LikesWounds(Summon s)
        => s.Card!.Rules.Any(r => r.When == RuleMoment.Wounded || (r.When == RuleMoment.Always && r.On.OfType<WoundsFilterData>().Any(f => f.Value == WoundsFilterEnum.Wounded)));

    private int CountFree(Summon s, int direction, int most)
    {
        int free = 0;
        // Stops at the first cell that isn't free, so nobody is jumped over. Who can't be moved
        // gives 0, and so does a limit of 0 or less.
        while (free < most && fight.Movements.CanBeMoved(s) && fight.IsFree(s.Cell with { X = s.Cell.X + (free + 1) * direction }))
            free++;
        return free;
    }

    /// <summary>
    /// Ratings of a loss put a minus before this, so that harm to the rival comes out positive.
    /// </summary>
    private double Sign(Piece piece) => piece.Side == player ? 1 : -1;
}
