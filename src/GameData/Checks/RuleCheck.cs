/*
 * Checks the rules of one card line by line and adds what it finds to the list that the caller
 * handed in. Run sends each line through CheckLine, which looks at its moment, coin, value, target
 * and filters, and only a line without any finding goes on to IdleCheck, whose result is told as
 * well. Identifiers inside values and filters are left to RecordReferences. Most checks report
 * through the callback Tell, which adds the file, the place and the number of the rule. Lines
 * depend on those above them, so the whole list is passed along with an index.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Cards;
using Corvane.ZEP.Rules;
using Corvane.ZEP.Targets;

namespace Corvane.ZEP.Checks;

/// <summary>Finds lines of rules that never come, reach nobody, or say what their effect can't use.</summary>
internal sealed class RuleCheck(GameRecords records, CardCatalogue cards, bool isWhole, List<RecordProblem> problems)
{
    // What the board tells creatures and areas. Spells only know that they are played.
    private static readonly RuleMoment[] s_summonMoments = [.. Enum.GetValues<RuleMoment>().Where(m => m != RuleMoment.Entered)];
    /// <summary>
    /// Written out by hand, unlike the creatures' list: a new moment is refused for areas until it
    /// is added here.
    /// </summary>
    private static readonly RuleMoment[] s_areaMoments =
    [
        RuleMoment.Entered, RuleMoment.TurnStarts, RuleMoment.TurnEnds, RuleMoment.AllyArrives, RuleMoment.EnemyDies, RuleMoment.CardPlayed,
        RuleMoment.Overdrawn, RuleMoment.Thrown, RuleMoment.TrapSprung, RuleMoment.ReserveUsed, RuleMoment.AllyHurt, RuleMoment.CounterFull,
        RuleMoment.Always,
    ];

    // What can be taken back when an aura ends.
    private static readonly RuleEffect[] s_lasting = [.. Enum.GetValues<RuleEffect>().Where(static e => e.Needs().HasFlag(RuleNeeds.End))];

    // A spell that nobody has may be a house rule, which holds for a whole fight.
    private static readonly RuleMoment[] s_houseMoments =
    [
        RuleMoment.Played, RuleMoment.TurnStarts, RuleMoment.TurnEnds, RuleMoment.AllyArrives, RuleMoment.EnemyDies, RuleMoment.CardPlayed,
        RuleMoment.Overdrawn, RuleMoment.Thrown, RuleMoment.TrapSprung, RuleMoment.ReserveUsed, RuleMoment.AllyHurt,
    ];

    /// <summary>What chooses cards says nothing to an effect of the board.</summary>
    private static bool TakesCardFilters(RuleEffect effect) => effect is RuleEffect.Discard or RuleEffect.Return or RuleEffect.Fuse
        or RuleEffect.Cost or RuleEffect.CardDamage or RuleEffect.CardValues or RuleEffect.Resurrect;

    /// <summary>
    /// The effects whose constant value CheckLine holds against a least one. For any other effect a
    /// value below 0 passes.
    /// </summary>
    private static bool IsNeverNegative(RuleEffect effect) => effect is RuleEffect.Damage or RuleEffect.Heal or RuleEffect.Draw
        or RuleEffect.Discard or RuleEffect.Return or RuleEffect.Push or RuleEffect.Pull;

    /// <summary>
    /// The rules have to be in the order of the file, because places and coins go by their index.
    /// </summary>
    public void Run(CardData card, IReadOnlyList<CardRule> rules)
    {
        string file = $"rules/{card.Id}.json";
        for (int i = 0; i < rules.Count; i++)
        {
            // Places count from 0 and messages from 1: the first line is "[0]" and "rule 1". The
            // count of problems shows afterwards whether CheckLine added any, including those that
            // RecordReferences found.
            int before = problems.Count, number = i + 1;
            string place = $"[{i}]";
            CheckLine(card, rules, i, file, place, Tell);
            // A line that can't be read as it stands may do something once it can.
            if (problems.Count == before && IdleCheck.Find(card, rules, i) is var (part, text))
                Tell(true, part, text);

            // Takes the verdict as an argument so that a check is one call. The text is therefore
            // built even when nothing is wrong, and must not throw then.
            void Tell(bool fault, string part, string text)
            {
                if (fault)
                    problems.Add(new(file, $"{place}.{part}", $"rule {number}: {text}"));
            }
        }
    }

    /// <param name="tell">Takes whether a part of the line is at fault, the part and why.</param>
    private void CheckLine(CardData card, IReadOnlyList<CardRule> rules, int index, string file, string place, Action<bool, string, string> tell)
    {
        var rule = rules[index];
        CheckMoment(card, rule, tell);
        tell(rule.Do == RuleEffect.Count && !HasCounter(card), "Do",
            $"the card has no counter, so {rule.Do} does nothing; put a {nameof(CreateCardCounterData)} among its Effects");
        // A coin serves only later lines of the same moment: one thrown at TurnStarts gives no
        // result to a line for Played. Thrown brings its own.
        bool hasCoin = rule.When == RuleMoment.Thrown || rules.Take(index).Any(r => r.Do == RuleEffect.Coin && r.When == rule.When);
        // Only for the advice below: Played is left out, while TurnStarts gives {"When":
        // "TurnStarts", "Do": "Coin"}.
        string when = rule.When == RuleMoment.Played ? "" : $"\"When\": \"{rule.When}\", ";
        tell(rule.Coin != CoinResult.Any && !hasCoin, "If", "no line above it throws a coin, so there is neither Success nor Failure;"
            + $" put {{{when}\"Do\": \"Coin\"}} before it");
        // N counts from 1: with two effects 1 and 2 pass, 0 and 3 don't.
        tell(rule.Value is EffectReference { N: var n } && (n < 1 || n > card.Effects.Count), "Value", "the card has no such effect");
        if (rule.Do is RuleEffect.Cost or RuleEffect.CardDamage)
        {
            // These two effects change cards in the hand, which the client works out too, so the
            // filters must be ones it can apply, and one at most.
            var filters = rule.On.OfType<CardsFilter>().ToList();
            tell(filters.Exists(IsServersAlone), "On", "the client can't apply one of its filters to cards in the hand");
            tell(filters.Count > 1, "On", "the client is told a single filter for cards in the hand");
        }
        // The first filter for cards, or -1. CheckFilters below needs it too.
        int ofCards = rule.On.ToList().FindIndex(static f => f is CardsFilter);
        if (ofCards >= 0 && !TakesCardFilters(rule.Do))
        {
            tell(true, $"On[{ofCards}]", $"{rule.Do} reaches what is on the board or a player,"
                + $" and {rule.On[ofCards].GetType().Name} chooses among cards; ./dev tables filters has those for the board");
        }
        // Damage of 0 may still be boosted.
        int least = rule.Do is RuleEffect.Draw or RuleEffect.Heal or RuleEffect.Push or RuleEffect.Pull ? 1 : 0;
        // Draw with 0 is told and with 1 is not; Damage passes with 0 and is told with -1. Only
        // constants can be judged here, as other values are not known before the fight.
        tell(rule.Value is ConstIntegerValue { Value: var amount } && amount < least && IsNeverNegative(rule.Do), "Value",
            $"{rule.Do} does nothing with a value below {least}");
        CheckTarget(card, rule, tell);
        // With part of the records a card that can't be found may still exist, so nothing is
        // looked up.
        if (isWhole && FindWrongCard(rule) is { } wrong)
            tell(true, "Value", wrong);
        CheckFilters("If", rule.If);
        CheckFilters("On", rule.On);
        // The order matters: a whole card is judged by its effect alone, then CardValues is
        // refused with anything else, and only what remains is searched for wrong references.
        if (rule.Value is SummonCardData)
            tell(rule.Do != RuleEffect.CardValues, "Value", $"{rule.Do} can't do anything with a whole card");
        else if (rule.Do == RuleEffect.CardValues)
            tell(true, "Value", "CardValues needs a SummonCardData that says the new values");
        else if (rule.Value is not (null or EffectReference))
            problems.AddRange(RecordReferences.FindProblems(records, isWhole, file, rule.Value, place + ".Value"));

        void CheckFilters(string part, IReadOnlyList<object> filters)
        {
            bool isOn = part == "On";
            // The effect narrows only "On", which says whom it reaches; "If" is a condition and is
            // judged by its filters alone. Below 0 means that something is left.
            int last = FilterCheck.FindLast(filters, isOn ? rule.Do : null);
            // What stands alone is wrong by itself or for this effect.
            if (last >= 0 && (ofCards < 0 || !isOn))
            {
                string filter = filters[last].GetType().Name;
                // A second search without the effect tells two mistakes apart: if the filters
                // agree among themselves, it is the effect that can't reach what they leave.
                bool isForOthers = isOn && FilterCheck.FindLast(filters, null) < 0;
                tell(true, $"{part}[{last}]", isForOthers
                    ? $"{rule.Do} reaches only {FilterCheck.ReachOf(rule.Do)}, and {filter} leaves none of them"
                    : $"{(isOn ? $"{rule.Do} reaches nobody" : "this never holds")}: nothing is left behind {filter}"
                        + (last > 0 ? ", which excludes what stands before it" : ""));
            }
            // References are looked up even in filters that contradict each other, each with its
            // own place, such as "[0].On[1]".
            for (int at = 0; at < filters.Count; at++)
                problems.AddRange(RecordReferences.FindProblems(records, isWhole, file, filters[at], $"{place}.{part}[{at}]"));
        }
    }

    /// <summary>
    /// Stops at the first mistake: whether a line for Always lasts matters only when the card knows
    /// Always at all.
    /// </summary>
    private static void CheckMoment(CardData card, CardRule rule, Action<bool, string, string> tell)
    {
        var moments = MomentsOf(card);
        if (!moments.Contains(rule.When))
        {
            string others = moments.Length > 0 ? "; there is " + string.Join(", ", moments) : "";
            tell(true, "When", $"{rule.When} never comes for this kind of card{others}");
        }
        else if (rule.When == RuleMoment.Always && !s_lasting.Contains(rule.Do))
            tell(true, "Do", $"{rule.Do} happens once, and Always takes what lasts: {string.Join(", ", s_lasting)}");
        else if (rule.When == RuleMoment.Always)
            tell(rule.Until != RuleEnd.Source, "Until", $"Always holds as long as the card stands; write \"Until\": \"{RuleEnd.Source}\"");
        else if (rule.When == RuleMoment.CounterFull)
        {
            tell(!HasCounter(card), "When",
                $"the card has no counter, so {rule.When} never comes; put a {nameof(CreateCardCounterData)} among its Effects");
        }
    }

    private static bool HasCounter(CardData card) => card.Effects.Exists(static e => e is CreateCardCounterData);

    /// <summary>What is played reaches what the player aims at, where the line says nothing else.</summary>
    private static void CheckTarget(CardData card, CardRule rule, Action<bool, string, string> tell)
    {
        // The aim of the card matters only for a line that is played, names no target of its own
        // and has an effect that needs one.
        if (rule.When != RuleMoment.Played || IdleCheck.SaysWhom(rule) || rule.Do.Needs().HasFlag(RuleNeeds.Nobody))
            return;
        // A spell is aimed itself, any other card by its second target. The words go into the
        // message. Without a target there is nothing to compare.
        var (aimed, which, member) = card is SpellCardData
            ? (card.CastTarget, "spell is aimed at", nameof(card.CastTarget))
            : (card.SecondaryTargetOption(), "second target is", nameof(card.SecondaryTarget));
        if (aimed is { } target && !CastTargetTable.CanReach(target, rule.Do.Reach()))
        {
            tell(true, "Do", $"the {which} {CastTargetTable.Describe(target)}, and {rule.Do} reaches only {FilterCheck.ReachOf(rule.Do)};"
                + $" say which with \"On\", or give the card another {member}");
        }
    }

    /// <summary>
    /// The narrower pattern for spells has to stand before the general one. A kind of card that is
    /// not listed gets no moments, so that CheckMoment refuses all its lines.
    /// </summary>
    private static RuleMoment[] MomentsOf(CardData card) => card switch
    {
        SummonCardData => s_summonMoments,
        SpellCardData { IsToken: true, IsDropable: false } => s_houseMoments,
        AoeCardData => s_areaMoments,
        SpellCardData => [RuleMoment.Played],
        _ => [],
    };

    /// <summary>Null when a rule brings no card, or one that it can bring. Cards that records name are looked up with all references.</summary>
    private string? FindWrongCard(CardRule rule)
    {
        if (rule.Do is not (RuleEffect.Summon or RuleEffect.Transform or RuleEffect.Merge or RuleEffect.Area or RuleEffect.Give or RuleEffect.Fuse))
            return null;
        // No value and numbers below 0 become card 0, which is then looked up like any other.
        // Other kinds of value name no single card and give null, which ends the check.
        CardDataId? id = rule.Value switch
        {
            null => 0,
            ConstIntegerValue v => (uint)Math.Max(v.Value, 0),
            SpecificSummonCardFilter f => f.CardDataId,
            SpecificCardsFilter f => f.CardDataId,
            _ => null,
        };
        if (id is not { } wanted)
            return null;
        // A missing card is told here only when a plain number names it, since RecordReferences
        // finds those in filters and would tell them again. Give and Fuse take any card, Area only
        // an area, and the rest only a creature.
        return (rule.Do, cards.GetCardData(wanted)) switch
        {
            (_, null) => rule.Value is ConstIntegerValue or null ? $"{rule.Do} needs a card as its value; there is no card {wanted}" : null,
            (RuleEffect.Give or RuleEffect.Fuse, _) or (RuleEffect.Area, AoeCardData) => null,
            (RuleEffect.Area, _) => $"the card {wanted} is no area",
            (_, SummonCardData) => null,
            _ => $"the card {wanted} is no creature",
        };
    }

    /// <summary>
    /// Looks through negations to the filter inside, however deep. A filter for spells counts only
    /// when it asks for a rarity.
    /// </summary>
    private static bool IsServersAlone(CardsFilter filter)
        => filter is CardGodFilter or CardsCostFilter or ExtensionCardsFilter or FoilCardFilter or SpellCardsFilter { Rarity: not null }
            || (filter is NegateCardsFilter { Filter: { } inner } && IsServersAlone(inner));
}
