/*
 * Works out amounts and picks cards for effects at the moment they run. Of and CardOf first let
 * Resolve follow a reference into the card's own list of effects; Of then hands the dynamic value
 * to Work, which reads single figures from the cause and the spot and passes what has to be
 * counted on to Count. Values that have nothing to read mostly come out as 0 instead of failing.
 * Nothing is stored here, but dice and random cards draw on the fight's throws, so asking twice
 * can give two answers.
 */
using com.corvane.zep.data;
using Corvane.Logging;
using Corvane.ZEP.Rules;

namespace Corvane.ZEP.LocalServer.Fights.Refereeing;

/// <summary>Works out the numbers of effects when they run.</summary>
internal sealed class Values(Fight fight)
{
    /// <summary>
    /// An unlimited amount becomes this finite number, so that it passes through the same
    /// arithmetic and cast to int as the others.
    /// </summary>
    private const int INFINITY = 999;

    /// <summary>The effect of the card's record that a rule refers to, or what the rule itself says.</summary>
    public static object? Resolve(object? value, Cause cause)
    {
        // Anything but a reference comes back as it is, null included.
        if (value is not EffectReference { N: var n })
            return value;
        var effects = cause.Card?.Data.Effects;
        // References count from 1: with three effects, N = 1 gives the first, and N = 4 gives
        // null. Without a card the comparison with null is false, which gives null too. Of then
        // turns that null into 1, and CardOf into no card.
        return n >= 1 && n <= effects?.Count ? effects[n - 1] : null;
    }

    /// <summary>A value that isn't given is 1, as in "draw a card".</summary>
    public int Of(object? value, Cause cause, Spot spot) => Resolve(value, cause) switch
    {
        DynamicValue v => (int)Work(v, cause, spot),
        DamageData d => (int)Work(d.Damage, cause, spot),
        BoostResistanceData r => (int)Work(r.Boost, cause, spot),
        BoostMovementPoisonData p => (int)Work(p.Value, cause, spot),
        SetPropertyData p => (int)p.PropertyType,
        CostModifierWithValue m => (int)Work(m.Value, cause, spot),
        AddCardCounterModifier m => (int)Work(m.Value, cause, spot),
        SetCardCounterModifier m => (int)Work(m.Value, cause, spot),
        _ => 1,
    };

    /// <summary>The card that an effect brings, or null when there is none that fits.</summary>
    public CardDataId? CardOf(object? told, Cause cause)
    {
        switch (Resolve(told, cause))
        {
            case SpecificSummonCardFilter f:
                return Known(f.CardDataId);
            case SpecificCardsFilter f:
                return Known(f.CardDataId);
            case ConstIntegerValue { Value: > 0 } id:
                // A plain number is taken for a card's id; zero and negative ones match no case
                // and bring nothing.
                return Known((CardDataId)(uint)id.Value);
            case RandomSummonCardFromCostFilter f:
                // There is no spot at this point, so a cost that depends on the target's piece has
                // none to read. The cost is worked out once, before the search, so that dice in it
                // aren't thrown anew for each card.
                int cost = Of(f.ApCost, cause, default);
                return AnyOf(c => c.CostAP == cost, f.ExcludeCaster);
            case RandomSummonCardFromFamilyFilter f:
                return AnyOf(c => c.Families.Contains(f.Family), f.ExcludeCaster);
            default:
                return null;
        }

        CardDataId? AnyOf(Func<SummonCardData, bool> fits, bool excludeCaster)
        {
            // With excludeCaster the card whose effect this is can't bring a copy of itself; a
            // cause without a card excludes nothing.
            var cards = fight.Cards.Summons.Where(c => fits(c) && !(excludeCaster && c.Id == cause.Card?.Data.Id)).ToList();
            // Throws only when something fits, so an empty choice uses up no throw.
            return cards.Count > 0 ? fight.Throws.OneOf(cards).Id : null;
        }

        // An id that the catalogue lacks is logged and treated as no card, so a faulty record
        // doesn't stop the fight.
        CardDataId? Known(CardDataId id)
        {
            if (fight.Cards.DataOf(id) != null)
                return id;
            Log.Error($"The card {cause.Card?.Data.Id} brings a card that doesn't exist: {id}.");
            return null;
        }
    }

    /// <summary>
    /// Fractions survive until Of casts the result to int, which cuts towards zero: 2.5 becomes 2.
    /// Values that start with Target read the spot at hand, while PrimaryTarget and SecondaryTarget
    /// read what the card was aimed at, which stays the same when an effect runs over several
    /// spots.
    /// </summary>
    private double Work(DynamicValue value, Cause cause, Spot spot) => value switch
    {
        ConstIntegerValue v => v.Value,
        ConstFloatValue v => v.Value,
        InfinityValue => INFINITY,
        DiceValue v => v.FixedValue + Throw(v, cause),
        TriggeringDiceValue => cause.Throw,
        TriggeringOverdrawValue => cause.Overdrawn,
        SanguelFoot v => spot.Piece != null && spot.Piece == cause.Aim?.Piece ? v.PrimaryDamage : v.OtherDamage,
        RemainingLife v => LifeOf(v.LifeOfTargetInsteadOfSource ? spot.Piece : cause.Holder),
        EffectHolderCurrentAttack => (cause.Holder as Summon)?.Attack ?? 0,
        EffectHolderCurrentMovementPoints => (cause.Holder as Summon)?.Movement ?? 0,
        EffectHolderLastDamageReceived => (cause.Holder as Mortal)?.LastDamage ?? 0,
        TriggererLastDamageReceived => (cause.Triggerer as Mortal)?.LastDamage ?? 0,
        TriggererLastHealReceived => (cause.Triggerer as Mortal)?.LastHeal ?? 0,
        LastAPCost => cause.Owner.LastCost,
        LastAPUsed => cause.Owner.LastPayment,
        LastAPUsedFromReserve => cause.Owner.LastReserveUse,
        TargetCurrentArmorValue => ArmorOf(spot.Piece),
        TargetCurrentAttackValue => AttackOf(spot.Piece),
        TargetCurrentCostValue => CostOf(spot.Piece),
        TargetCurrentLifeValue => LifeOf(spot.Piece),
        PrimaryTargetCurrentArmorValue => ArmorOf(cause.Aim?.Piece),
        PrimaryTargetCurrentAttackValue => AttackOf(cause.Aim?.Piece),
        PrimaryTargetCurrentCostValue => CostOf(cause.Aim?.Piece),
        PrimaryTargetCurrentLifeValue => LifeOf(cause.Aim?.Piece),
        SecondaryTargetCurrentArmorValue => ArmorOf(cause.SecondAim?.Piece),
        SecondaryTargetCurrentAttackValue => AttackOf(cause.SecondAim?.Piece),
        SecondaryTargetCurrentCostValue => CostOf(cause.SecondAim?.Piece),
        SecondaryTargetCurrentLifeValue => LifeOf(cause.SecondAim?.Piece),
        NumberOfCardsToFillHandValue v => MissingCards(v, cause, spot),
        NumberOfAPValue v => v.FixedValue + Players(v.TeamFilter, cause).Sum(p => Points(p, v.QuantityFilter)),
        _ => Count(value, cause, spot),
    };

    /// <summary>
    /// Most cases add a fixed part to a count times a factor: with FixedValue 1, ValuePerSummon 2
    /// and three summons that fit, the result is 7.
    /// </summary>
    private double Count(DynamicValue value, Cause cause, Spot spot)
    {
        switch (value)
        {
            case NumberOfAPInReserveValue v:
                return v.FixedValue + v.ValuePerAP * Players(v.TeamFilter, cause).Sum(p => p.Reserve);
            case NumberOfSeedsInReserveValue v:
                return v.FixedValue + v.ValuePerSeed * Players(v.TeamFilter, cause).Sum(p => p.Seeds);
            // The filter may name a place that has no cards to count; this gives the fixed value
            // alone.
            case NumberOfCardsValue v:
                return v.FixedValue + v.ValuePerCard
                    * (Decks.At(cause.Owner, v.OriginFilter)?.Count(c => fight.Filters.Accepts(v.CardFilter, c)) ?? 0);
            case NumberOfSummonValue v:
                return v.FixedValue + v.ValuePerSummon
                    * Summons(v.TeamFilter, cause, v.FamilyFilter, v.SideFilter).Count(s => !v.WoundedOnly || s.Life < s.FullLife);
            case NumberOfSummonInTargetRowValue v:
                // The spot's own cell goes first, then that of the cause's reference. With
                // neither, row is null, equals no summon's row, and only the fixed value is left.
                int? row = (spot.Cell ?? cause.Reference?.Cell)?.Y;
                return v.FixedValue + v.ValuePerSummon
                    * Summons(v.TeamFilter, cause, v.FamilyFilter, v.SideFilter).Count(s => s.Cell.Y == row);
            case NumberOfSummonWithDyingValue v:
                // The holder counts once more if it is a summon that is already gone and fits team
                // and family, for effects that run at its death. With two others on the board this
                // makes 3. WoundedOnly isn't asked of it.
                int dying = !v.ExcludeDying && cause.Holder is Summon { IsGone: true } dead && Players(v.TeamFilter, cause).Contains(dead.Owner)
                    && (v.FamilyFilter == SummonFamily.None || dead.Families.Contains(v.FamilyFilter)) ? 1 : 0;
                return v.FixedValue + v.ValuePerSummon * (dying
                    + Summons(v.TeamFilter, cause, v.FamilyFilter).Count(s => !v.WoundedOnly || s.Life < s.FullLife));
            case NumberOfSummonWithRange v:
                return v.FixedValue + v.ValuePerSummon * Summons(v.TeamFilter, cause).Count(s => s.Range != null);
            case NumberOfArmoredSummon v:
                return v.FixedValue + v.ValuePerSummon * Summons(v.TeamFilter, cause).Count(s => s.Armor > 0);
            case NumberOfAegrinedSummon v:
                return v.FixedValue + v.ValuePerSummon * Summons(v.TeamFilter, cause).Count(s => s.Has(SummonProperty.Aegrin));
            case NumberOfAegrinedOvrin v:
                return v.FixedValue + v.ValuePerOvrin * Relics(v.TeamFilter, cause).Count(r => !r.IsGone && r.Has(SummonProperty.Aegrin));
            case NumberOfOvrin v:
                // Fallen relics are sorted by whether they were true, standing ones by whether
                // they are revealed. The four flags are independent: with none set the count is 0,
                // with all set every relic of the chosen players counts.
                return v.FixedValue + v.ValuePerOvrin * Relics(v.TeamFilter, cause).Count(r => r.IsGone
                    ? (v.DestroyedReal && r.IsTrue) || (v.DestroyedFake && !r.IsTrue)
                    : (v.Revealed && r.IsRevealed) || (v.Unrevealed && !r.IsRevealed));
            case NumberOfBoneHeapsValue v:
                return v.FixedValue + v.ValuePerBoneHeap * Areas(v.TeamFilter, cause, AoeType.BoneHeap).Count();
            case NumberOfBushesValue v:
                return v.FixedValue + v.ValuePerBush * Areas(v.TeamFilter, cause, AoeType.Bush).Count();
            case NumberOfGlyphsValue v:
                return v.FixedValue + v.ValuePerGlyph * Areas(v.TeamFilter, cause, AoeType.Glyph).Count();
            case NumberOfLineWithGlyphValue v:
                // Counts rows, not glyphs: two glyphs in row 1 and one in row 3 make 2, even if
                // they belong to different players.
                return v.FixedValue + v.ValuePerLine * Areas(v.TeamFilter, cause, AoeType.Glyph).Select(a => a.Cell.Y).Distinct().Count();
            case NumberOfLootsValue v:
                // Loot counts for both players, whoever owns it.
                return v.FixedValue + v.ValuePerLoot * Areas(PlayerTarget.Both, cause, AoeType.Loot).Count();
            case NumberOfSeedsValue v:
                return v.FixedValue + v.ValuePerSeed * Areas(v.TeamFilter, cause, AoeType.Seed).Count();
            case NumberOfTrapsValue v:
                return v.FixedValue + v.ValuePerTrap * Areas(v.TeamFilter, cause, AoeType.Trap).Count();
            default:
                // A kind of value that neither Work nor Count knows ends here and is worth 0, so a
                // new kind needs a case in one of them.
                Log.Error($"The value {value.GetType().Name} of the card {cause.Card?.Data.Id} has no rule.");
                return 0;
        }
    }

    /// <summary>
    /// During an update of the auras the result is the average, rounded down, so it stays the same
    /// each time: one die of 6 gives 1 * 7 / 2 = 3, two give 7.
    /// </summary>
    private int Throw(DiceValue dice, Cause cause)
    {
        // What always holds would be thrown for again after every change.
        if (fight.Auras.IsUpdating)
            return dice.DiceCount * (dice.Dice + 1) / 2;
        int sum = 0;
        // Six-sided dice go through Effects with the cause, the others straight to the fight's
        // throws. Math.Max keeps the bound at 1 or more, even for a die with no sides.
        for (int i = 0; i < dice.DiceCount; i++)
            sum += dice.Dice == 6 ? fight.Effects.ThrowDie(cause) : 1 + fight.Throws.Below(Math.Max(dice.Dice, 1));
        return sum;
    }

    private int MissingCards(NumberOfCardsToFillHandValue value, Cause cause, Spot spot)
    {
        // Without a piece at the spot the owner's hand is measured, even if the value asks for the
        // target's.
        var player = value.RelativeToTargetInstedOfOwner && spot.Piece != null ? spot.Piece.Side : cause.Owner;
        // Never negative: with a limit of 7, a hand of 5 lacks 2 and a hand of 8 lacks 0.
        return Math.Max(0, (value.MaxCardInHand ?? fight.Options.HandLimit) - player.Hand.Count);
    }

    /// <summary>
    /// With 5 points for the turn, 2 left and 1 lost, Missing is 3, and the last arm gives 2: what
    /// is gone without having been lost.
    /// </summary>
    private static int Points(FightPlayer player, NumberOfAPQuantity quantity) => quantity switch
    {
        NumberOfAPQuantity.Remaining => player.ActionPoints,
        NumberOfAPQuantity.Max => player.TurnPoints,
        NumberOfAPQuantity.Lost => player.LostPoints,
        NumberOfAPQuantity.Missing => player.TurnPoints - player.ActionPoints,
        _ => player.TurnPoints - player.ActionPoints - player.LostPoints,
    };

    private static FightPlayer[] Players(PlayerTarget target, Cause cause) => target switch
    {
        PlayerTarget.Own => [cause.Owner],
        PlayerTarget.Opponent => [cause.Owner.Opponent],
        _ => [cause.Owner, cause.Owner.Opponent],
    };

    /// <summary>
    /// The defaults switch both filters off: None lets every family pass, and Both is meant for the
    /// whole board.
    /// </summary>
    private IEnumerable<Summon> Summons(PlayerTarget team, Cause cause, SummonFamily family = SummonFamily.None,
        SideFilterEnum half = SideFilterEnum.Both)
        => Players(team, cause).SelectMany(fight.SummonsOf)
            .Where(s => (family == SummonFamily.None || s.Families.Contains(family)) && fight.Filters.IsInHalf(half, cause, s.Cell));

    /// <summary>
    /// Doesn't filter out fallen relics; callers test IsGone themselves, and NumberOfOvrin relies
    /// on seeing them.
    /// </summary>
    private IEnumerable<Relic> Relics(PlayerTarget team, Cause cause) => Players(team, cause).SelectMany(fight.RelicsOf);

    private IEnumerable<Area> Areas(PlayerTarget team, Cause cause, AoeType type)
        => fight.Objects.OfType<Area>().Where(a => a.Data.AoeType == type && Players(team, cause).Contains(a.Owner));

    /// <summary>
    /// Here and in the three below, a missing piece or one of a kind without that figure gives 0,
    /// such as the attack of a relic.
    /// </summary>
    private static int ArmorOf(Piece? piece) => (piece as Mortal)?.Armor ?? 0;
    private static int AttackOf(Piece? piece) => (piece as Summon)?.Attack ?? 0;
    private static int CostOf(Piece? piece) => (piece as FightObject)?.Card?.Cost ?? 0;
    private static int LifeOf(Piece? piece) => (piece as Mortal)?.Life ?? 0;
}
