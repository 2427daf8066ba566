/*
 * Judges card data by inspection alone and answers with the first fault found, as a place in the
 * data and a sentence for the card's author. Find takes one line of rules through its checks,
 * while FindUnused and the public FindEmpty look at the card's own effects. Beneath them,
 * RecordsIn walks nested records by reflection, so that numbers are checked at any depth. Names of
 * classes and properties are part of the logic, so renaming a record can change what is found.
 * Nothing is remembered between calls.
 */
using System.Collections;
using System.Reflection;
using com.corvane.zep.data;
using Corvane.ZEP.Cards;
using Corvane.ZEP.Rules;
using Corvane.ZEP.Targets;

namespace Corvane.ZEP.Checks;

/// <summary>
/// Finds what can be read and comes to nothing: a line whose effect lacks something or has something that it never reads, and numbers
/// that are always 0. What effects need stands with them, in <see cref="RuleEffectExtensions.Needs"/>.
/// </summary>
internal static class IdleCheck
{
    /// <summary>
    /// The first four are compared with the beginnings of class names, PER with those of property
    /// names. The length of PRIMARY also cuts a class name in a message of FindConstant, so it must
    /// be exactly the prefix.
    /// </summary>
    private const string SECOND = "SecondaryTarget", PRIMARY = "PrimaryTarget", HOLDER = "EffectHolder", TRIGGERER = "TriggererLast", PER = "ValuePer";

    // Of what their values are the numbers.
    private static readonly Dictionary<RuleEffect, Type> s_numbers = new()
    {
        [RuleEffect.Property] = typeof(SummonProperty),
        [RuleEffect.Mark] = typeof(PersistentFx),
        [RuleEffect.Recall] = typeof(MoveCardSourceLocation),
    };

    // Nobody sets these off.
    private static readonly RuleMoment[] s_alone =
    [
        RuleMoment.Played, RuleMoment.Arrives, RuleMoment.TurnStarts, RuleMoment.TurnEnds, RuleMoment.CardPlayed, RuleMoment.ReserveUsed,
        RuleMoment.CounterFull, RuleMoment.Always,
    ];

    /// <summary>The first fault of a line: its part and what is wrong; null for a sound one.</summary>
    public static (string Part, string Text)? Find(CardData card, IReadOnlyList<CardRule> rules, int index)
    {
        // The index must lie within the rules. Since the first fault returns, the order of the
        // checks decides which one an author sees when a line has several.
        var rule = rules[index];
        var needs = rule.Do.Needs();
        // ValueGiven makes a missing Value a fault, while Value, further down, is what permits
        // one. An effect with only the latter may go without.
        if (rule.Value == null && needs.HasFlag(RuleNeeds.ValueGiven))
            return ("Do", $"{rule.Do} needs a Value that says which; docs/card-rules.md has an example");
        if (rule.Value is ConstIntegerValue { Value: var value } && FindWrongNumber(rule.Do, value) is { } wrong)
            return ("Value", wrong);
        if (rule.Value != null && !needs.HasFlag(RuleNeeds.Value))
            return ("Value", $"{rule.Do} never reads a Value; take it away");
        if (rule.Until != RuleEnd.Never && !needs.HasFlag(RuleNeeds.End))
            return ("Until", $"{rule.Do} happens once and never ends; take Until away");
        if (rule.On.Count > 0 && needs.HasFlag(RuleNeeds.Nobody))
            return ("On", $"{rule.Do} reaches nobody, so it never reads On; take it away");
        bool isLast = rule.When == RuleMoment.TurnEnds && !rules.Skip(index + 1).Any(static r => r.When == RuleMoment.TurnEnds);
        if (isLast && rule.Until == RuleEnd.TurnEnd)
            return ("Until", $"{rule.When} is the last moment of the turn, so {rule.Do} ends as it begins; write \"Until\": \"{RuleEnd.NextTurn}\"");
        // All three must hold: the effect ends with this turn, it is meant for the rival's side,
        // and it changes how creatures walk. Other changes to rivals pass, as they may matter
        // before the turn is over.
        if (rule is { When: RuleMoment.Played or RuleMoment.Arrives or RuleMoment.TurnStarts, Until: RuleEnd.TurnEnd }
            && IsForRivals(card, rule) && FindStep(card, rule) is { } step)
        {
            return ("Until", $"the rival's creatures walk in his turn, and {step} ends before it; write \"Until\": \"{RuleEnd.NextTurn}\"");
        }
        if (card is not SummonCardData && needs.HasFlag(RuleNeeds.Creature))
            return ("Do", $"only a creature can do {rule.Do}");
        if (!SaysWhom(rule) && FindUnreached(card, rule, needs) is { } unreached)
            return ("Do", $"{unreached}; say {(rule.Do.Reach() == RuleReach.Cells ? "where" : "whom")} with \"On\"");
        // Filters in If are reported before those in On. The place joins part, position and path:
        // a bad maximum in the second filter of On becomes On[1].MaxInclusive.
        foreach (var (part, filters) in new[] { ("If", rule.If), ("On", rule.On) })
        {
            for (int i = 0; i < filters.Count; i++)
            {
                if (FindUnrelated(card, rule.When, filters[i]) is { } unrelated)
                    return ($"{part}[{i}]", unrelated);
                // With isThrown set to true, a TriggeringDiceValue inside a filter isn't reported
                // for want of a throw.
                if (FindEmpty(filters[i], card, rule.When, isThrown: true) is var (at, fault))
                    return ($"{part}[{i}]{at}", fault);
            }
        }
        // A reference only points at one of the card's effects, which the overload for an
        // EffectData can judge. A whole card given as Value isn't searched either.
        if (rule.Value is null or EffectReference or CardData)
            return null;
        // An earlier line provides the throw only if it has the same moment. After a Die for
        // Played at index 0, a TriggeringDiceValue at index 1 passes for Played but is reported
        // for TurnStarts.
        bool isThrown = rule.When == RuleMoment.Thrown || card is AoeCardData { AoeType: AoeType.Seed }
            || rules.Take(index).Any(r => r.When == rule.When && r.Do is RuleEffect.Die or RuleEffect.Coin);
        return FindEmpty(rule.Value, card, rule.When, isThrown) is var (place, text) ? ("Value" + place, text) : null;
    }

    /// <summary>What a card's own effects say in vain. Those of creatures may be meant for any line of their rules.</summary>
    public static (string Place, string Text)? FindEmpty(EffectData effect, CardData card)
        => FindEmpty(effect, card, card switch { SpellCardData => RuleMoment.Played, AoeCardData => RuleMoment.Entered, _ => null }, isThrown: true);

    /// <summary>Why nothing ever comes of one of a card's own effects, and the member to look at; null when something does.</summary>
    public static (string Place, string Text)? FindUnused(CardData card, int index, IReadOnlyList<CardRule> rules)
    {
        var effect = card.Effects[index];
        string name = effect.GetType().Name, place = $"{nameof(card.Effects)}[{index}]";
        // A counter is settled before references are looked at, so a Value that refers to it
        // doesn't make up for a missing CounterFull line.
        if (effect is CreateCardCounterData)
        {
            return rules.Any(static r => r.When == RuleMoment.CounterFull) ? null
                : (place, $"nothing happens when the card has counted; that takes a line with \"When\": \"{RuleMoment.CounterFull}\"");
        }
        // References count from 1 and index from 0: the effect at index 0 is used by a Value with
        // N = 1. One such line is enough, whatever its moment.
        if (rules.Any(r => r.Value is EffectReference { N: var n } && n == index + 1))
            return null;
        string remedy = $"a line of its rules can, with \"Value\": {{\"Effect\": {index + 1}}}";
        // For creatures only these two classes are reported. Null for another effect therefore
        // means that it wasn't judged, not that something uses it.
        if (card is SummonCardData)
            return effect is DamageData or SkellishData ? (place, $"a creature doesn't do {name} by itself; {remedy}") : null;
        // What each class must be able to reach to do anything. Classes not listed give null and
        // pass below, as do cards that are not spells.
        RuleReach? reach = effect switch
        {
            DamageData => RuleReach.Mortals,
            ShooterRangeData or BoostResistanceData or BoostMovementPoisonData => RuleReach.Summons,
            SetPropertyData => RuleReach.Objects,
            _ => null,
        };
        if (card is not SpellCardData || reach is not { } wanted || CastTargetTable.CanReach(card.CastTarget, wanted))
            return null;
        return (nameof(card.CastTarget), $"{nameof(card.CastTarget)} is {(int)card.CastTarget}, {CastTargetTable.Describe(card.CastTarget)},"
            + $" to which {name} does nothing; ./dev tables targets has the others. To reach somebody else, {remedy}");
    }

    /// <summary>Whether something is done with what the player aims at after the first target.</summary>
    public static bool TakesSecond(CardData card, CardRule rule)
        => rule.When is RuleMoment.Played or RuleMoment.Always
            && (rule.Do is RuleEffect.Teleport or RuleEffect.Merge or RuleEffect.Guard
                || (card is SummonCardData && !SaysWhom(rule)) || Names(rule.Value, SECOND));

    /// <summary>Whether a record or anything in it is of a class whose name begins like this.</summary>
    public static bool Names(object? record, string start)
        => record != null && RecordsIn(record, "").Any(r => r.Record.GetType().Name.StartsWith(start, StringComparison.Ordinal));

    /// <summary>Whether a line brings a card, or asks for it.</summary>
    public static bool Names(CardRule rule, CardDataId card)
    {
        // OfType drops a missing Value. RecordsIn begins with the record itself, so a number given
        // directly as the Value is seen as well.
        return rule.On.Concat(rule.If).Append(rule.Value).OfType<object>().SelectMany(static r => RecordsIn(r, "")).Any(r => IsIn(r.Record));

        // A plain number doesn't show what it counts, so each constant equal to the id is a match:
        // for card 7, a Value of 7 counts whatever the effect does with it.
        bool IsIn(object record) => record is ConstIntegerValue number ? number.Value == card.Value
            : record.GetType().GetProperties().Any(p => p.PropertyType == typeof(CardDataId) && card.Equals(p.GetValue(record)));
    }

    /// <summary>Whether a line says whom it reaches. Others reach what the card is aimed at, or the creature itself.</summary>
    public static bool SaysWhom(CardRule rule) => rule.On.Any(static f => f is TargetFilterData);

    /// <summary>The hidden spell by which a room of a dungeon has rules of its own. Nobody aims it at anything.</summary>
    private static bool IsHouseRule(CardData card) => card is SpellCardData { IsToken: true, IsDropable: false };

    /// <summary>
    /// Every part of the target must fit, so a spell that may also be aimed at something else gives
    /// false. The test for Count is needed because All is true of an empty list.
    /// </summary>
    private static bool IsSpellAt(CardData card, Predicate<object> isMeant)
        => card is SpellCardData && CastTargetTable.PartsOf(card.CastTarget) is { Count: > 0 } parts && parts.All(p => isMeant(p));

    /// <summary>
    /// One such side filter in On is enough, whatever stands beside it. The spell's own aim is
    /// asked only when On has no target filter.
    /// </summary>
    private static bool IsForRivals(CardData card, CardRule rule)
        => rule.On.Any(static f => f is SideFilterData { Value: SideFilterEnum.Opponent or SideFilterEnum.NotCurrentPlayerSide })
            || (!SaysWhom(rule) && IsSpellAt(card, static p => p is SummonTargets { Side: TargetSide.Opponent }));

    /// <summary>What a line changes about how creatures walk, and nothing else; null for other lines.</summary>
    private static string? FindStep(CardData card, CardRule rule)
    {
        if (rule.Do == RuleEffect.Movement)
            return $"{rule.Do}";
        if (rule.Do != RuleEffect.Property)
            return null;
        // N counts from 1, so N = 1 takes Effects[0]. An N outside the list leaves the reference
        // itself as the value, which matches no arm below and ends as null.
        object? value = rule.Value is EffectReference { N: var n } && n > 0 && n <= card.Effects.Count ? card.Effects[n - 1] : rule.Value;
        SummonProperty? given = value switch
        {
            SetPropertyData set => set.PropertyType,
            ConstIntegerValue number => (SummonProperty)number.Value,
            _ => null,
        };
        return given is SummonProperty.Rooted or SummonProperty.NoMovementPoints or SummonProperty.NoSummoningSickness ? $"{given}" : null;
    }

    /// <summary>Why a number means nothing to an effect.</summary>
    private static string? FindWrongNumber(RuleEffect effect, int value)
    {
        if (value == 0 && effect.Needs().HasFlag(RuleNeeds.Change))
            return $"{effect} does nothing with 0";
        // Every constant that gets here is wrong for Family, so the message offers the author's
        // number back as the Family to write.
        if (effect == RuleEffect.Family)
            return $"{effect} needs a {nameof(SpecificSummonFamilyFilterData)} as its Value, with the Family {value}";
        // Effects missing from the table accept any number here. IsDefined throws when an int is
        // compared with an enum of another underlying type, so enums in the table must be based on
        // int.
        if (!s_numbers.TryGetValue(effect, out var names) || Enum.IsDefined(names, value))
            return null;
        // Up to eight values are spelled out; from nine on the message names the command that
        // lists them.
        var known = Enum.GetValues(names).Cast<object>().Select(static v => $"{Convert.ToInt32(v)} {v}").ToList();
        return $"{names.Name} has no value {value}; {(known.Count < 9 ? $"there is {string.Join(", ", known)}" : "./dev tables properties has all")}";
    }

    /// <summary>Why a filter leaves nobody for want of what it compares with.</summary>
    private static string? FindUnrelated(CardData card, RuleMoment when, object filter)
    {
        string name = filter.GetType().Name;
        // A guard holds for all patterns of its arm, and where it fails the filter ends as null. A
        // PlayerFilterData with TriggererOwner is thus a fault at Played but not at Dies. House
        // rules are exempt from the last arm because nobody aims them.
        return filter switch
        {
            KillerFilterData when when != RuleMoment.Dies => $"{name} leaves nobody but at the moment {RuleMoment.Dies}",
            CellsAroundTriggererFilterData or PlayerFilterData { Value: PlayerFilterEnum.TriggererOwner or PlayerFilterEnum.TriggererOwnerOpponent }
                when s_alone.Contains(when) => $"nobody sets off the moment {when}, so {name} leaves nobody",
            OnSameRowFilterData or OnSameColumnFilterData or OnAdjacentRowsFilterData or CellsAroundFilterData or CellsInShapeFilterData
                or CellsOnRowInFrontData or ManhattanDistanceFilterData or InFrontOfTargetFilterData
                when !IsHouseRule(card) && IsSpellAt(card, static p => p is GodTargets)
                => $"{name} compares with what the spell is aimed at, and a god stands on no cell; give the card another {nameof(card.CastTarget)}",
            _ => null,
        };
    }

    /// <summary>Why a line without filters changes nothing at what it reaches by itself.</summary>
    private static string? FindUnreached(CardData card, CardRule rule, RuleNeeds needs)
    {
        if (rule.Do == RuleEffect.UnblockRow && card is not AoeCardData)
            return "nobody aims at a closed row or stands in it";
        var reach = rule.Do.Reach();
        // House rules must leave before their CastTarget is read below, since it says nothing
        // about whom they reach.
        if (reach == RuleReach.Players || needs.HasFlag(RuleNeeds.Nobody) || IsHouseRule(card))
            return null;
        // Cards other than spells have an aim only through their second target, and only at Played
        // and Always. Null means that nothing is aimed at.
        var aimed = card is SpellCardData ? card.CastTarget
            : rule.When is RuleMoment.Played or RuleMoment.Always ? card.SecondaryTargetOption() : null;
        // AllyArrives and Entered bring somebody else, so a line without On means that one instead
        // of the card itself.
        bool isItself = aimed == null && rule.When is not (RuleMoment.AllyArrives or RuleMoment.Entered);
        // Whether the cell meant by default is sure to be occupied. A creature stands in its own
        // at TurnStarts, has left it at Dies, and at AllyArrives the newcomer fills his. With an
        // aim, one part other than SummonTargets is enough to make it false.
        bool isTaken = aimed is { } target ? CastTargetTable.PartsOf(target).All(static p => p is SummonTargets)
            : !isItself || (card is SummonCardData && rule.When != RuleMoment.Dies);
        if (needs.HasFlag(RuleNeeds.FreeCell) && isTaken)
            return $"{rule.Do} needs a free cell, and without On it is the one {(isItself ? "where the creature itself stands" : "of a creature")}";
        // From here on the card itself is what the line means, which is a fault only for effects
        // that can't act on it.
        if (!isItself || reach is RuleReach.Cells or RuleReach.Pieces)
            return null;
        if (card is AoeCardData)
        {
            // An area is itself among the Objects, so such an effect has something to act on even
            // when nobody has entered.
            return reach == RuleReach.Objects ? null
                : $"at this moment nobody has entered the area, and {rule.Do} reaches only {FilterCheck.ReachOf(rule.Do)}";
        }
        if (rule.When == RuleMoment.Dies)
            return $"without On the creature itself is meant, which is gone when it {rule.When}";
        return reach == RuleReach.Relics ? $"without On the creature itself is meant, and {rule.Do} reaches only relics"
            : needs.HasFlag(RuleNeeds.Another) ? $"without On the creature itself is meant, and {rule.Do} takes another one" : null;
    }

    /// <summary>The first number that is always the same and not meant to be, or a range that ends before it begins.</summary>
    /// <param name="when">Null when it isn't known.</param>
    private static (string Place, string Text)? FindEmpty(object value, CardData card, RuleMoment? when, bool isThrown)
    {
        // Outer records come before those inside them, and each is tested for constants, then for
        // its ValuePer, then for its ranges.
        foreach (var (place, record) in RecordsIn(value, ""))
        {
            string name = record.GetType().Name;
            var members = record.GetType().GetProperties(BindingFlags.Public | BindingFlags.Instance);
            if (FindConstant(record, card, when, isThrown) is { } fault)
                return (place, fault);
            // Only the first property with this beginning is read. Convert makes 0 of null, so one
            // that was left out is reported too.
            var per = members.FirstOrDefault(static m => m.Name.StartsWith(PER, StringComparison.Ordinal));
            if (per != null && Convert.ToDouble(per.GetValue(record)) == 0)
                return (place, $"{name} counts for nothing: its {per.Name} is 0; write \"{per.Name}\": 1");
            foreach (var max in members.Where(static m => m.Name.Contains("Max", StringComparison.Ordinal)))
            {
                // The two ends are paired by name alone: MaxInclusive looks for MinInclusive in
                // the same record.
                string least = max.Name.Replace("Max", "Min", StringComparison.Ordinal);
                var (from, to) = (NumberOf(members.FirstOrDefault(m => m.Name == least)?.GetValue(record)), NumberOf(max.GetValue(record)));
                // A missing or changing end is null, and a comparison with null is false, so only
                // two fixed numbers can fail. From 5 to 3 is a fault; from 3 to 3 is not.
                if (to < from)
                    return ($"{place}.{max.Name}", $"{max.Name} is {to}, less than {least}, {from}");
            }
        }
        return null;
    }

    /// <summary>Why a number is always the same, with this card and at this moment.</summary>
    private static string? FindConstant(object value, CardData card, RuleMoment? when, bool isThrown)
    {
        string name = value.GetType().Name;
        // Arms that need the moment stay silent when it is null. A card without a second target is
        // met first, so the moment matters only to one that has it. In the message for
        // PrimaryTarget the prefix is replaced by Target and the rest of the name kept.
        return value switch
        {
            DiceValue { DiceCount: < 1 } or DiceValue { Dice: < 2 }
                => $"{name} throws nothing: write how many dice, as \"DiceCount\": 1, and how many faces they have, as \"Dice\": 6",
            TriggeringDiceValue when !isThrown => $"nothing has thrown a die, so {name} is 0;"
                + $" put {{{(when == RuleMoment.Played ? "" : $"\"When\": \"{when}\", ")}\"Do\": \"Die\"}} before this line",
            TriggeringOverdrawValue when when is not (null or RuleMoment.Overdrawn)
                => $"{name} is always 0 but at the moment {RuleMoment.Overdrawn}",
            DynamicValue when IsOf(SECOND) && card.SecondaryTarget.Count == 0
                => $"the card has no second target, so {name} is always 0; give it a {nameof(card.SecondaryTarget)}",
            DynamicValue when IsOf(SECOND) && when is not (null or RuleMoment.Played)
                => $"{name} is always 0 but at the moment {RuleMoment.Played}",
            DynamicValue when IsOf(PRIMARY) && card is SummonCardData && when is not (null or RuleMoment.AllyArrives)
                => $"a creature is aimed at an empty cell, so {name} is always 0; Target{name[PRIMARY.Length..]} is that of whom the line reaches",
            DynamicValue when IsOf(HOLDER) && card is SpellCardData => $"a spell has neither attack nor life, so {name} is always 0",
            DynamicValue when IsOf(TRIGGERER) && when is { } moment && s_alone.Contains(moment)
                => $"nobody sets off the moment {when}, so {name} is always 0",
            _ => null,
        };

        bool IsOf(string whom) => name.StartsWith(whom, StringComparison.Ordinal);
    }

    /// <summary>
    /// Takes a number written as a record as well as a plain int property; anything else gives
    /// null, which means not fixed.
    /// </summary>
    private static int? NumberOf(object? value) => value is ConstIntegerValue number ? number.Value : value as int?;

    private static IEnumerable<(string Place, object Record)> RecordsIn(object record, string place)
    {
        // The record comes first, under the place it was given. Starting from an empty place, its
        // members then become paths such as .Member or .Member[0].
        yield return (place, record);
        var members = record.GetType().GetProperties(BindingFlags.Public | BindingFlags.Instance);
        // Members of value types and strings hold no records to descend into. Plain numbers are
        // therefore not returned, and FindEmpty reads them from the record that owns them.
        foreach (var member in members.Where(static m => !m.PropertyType.IsValueType && m.PropertyType != typeof(string)))
        {
            string at = $"{place}.{member.Name}";
            var value = member.GetValue(record);
            IEnumerable<(string Place, object Record)> inner = value switch
            {
                null => [],
                IEnumerable list => list.Cast<object>().Select((item, i) => ($"{at}[{i}]", item)),
                _ => [(at, value)],
            };
            // Goes down depth first and doesn't remember where it has been, so records must form a
            // tree: a property that leads back to an outer record would never end. List items must
            // not be null, as each is asked for its type, and those of value types are dropped.
            foreach (var found in inner.Where(static i => !i.Record.GetType().IsValueType).SelectMany(static i => RecordsIn(i.Record, i.Place)))
                yield return found;
        }
    }
}
