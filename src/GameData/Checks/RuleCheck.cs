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

    private void Report(bool fault, string file, string problem, string place)
    {
        if (fault)
            problems.Add(new(file, place, problem));
    }

    /// <summary>What chooses cards says nothing to an effect of the board.</summary>
    private static bool TakesCardFilters(RuleEffect effect) => effect is RuleEffect.Discard or RuleEffect.Return or RuleEffect.Fuse or RuleEffect.Cost or RuleEffect.CardDamage
        or RuleEffect.CardValues or RuleEffect.Resurrect;

    private static bool IsNeverNegative(RuleEffect effect)
        => effect is RuleEffect.Damage or RuleEffect.Heal or RuleEffect.Draw or RuleEffect.Discard or RuleEffect.Return or RuleEffect.Push or RuleEffect.Pull;

    public void Run(CardData card, IReadOnlyList<CardRule> rules)
    {
        string file = $"rules/{card.Id}.json";
        for (int i = 0; i < rules.Count; i++)
        {
            var rule = rules[i];
            string name = $"rule {i + 1}: ", place = $"[{i}]";
            var moments = MomentsOf(card);
            int before = problems.Count;
            Report(!moments.Contains(rule.When), file, $"{name}{rule.When} never comes for this kind of card{(moments.Length > 0 ? "; there is " + string.Join(", ", moments) : "")}", place + ".When");
            Report(moments.Contains(rule.When) && rule.When == RuleMoment.Always && !s_lasting.Contains(rule.Do), file,
                $"{name}{rule.Do} happens once, and Always takes what lasts: {string.Join(", ", s_lasting)}", place + ".Do");
            Report(moments.Contains(rule.When) && rule.When == RuleMoment.Always && s_lasting.Contains(rule.Do) && rule.Until != RuleEnd.Source, file,
                $"{name}Always holds as long as the card stands; write \"Until\": \"{RuleEnd.Source}\"", place + ".Until");
            Report(moments.Contains(rule.When) && rule.When == RuleMoment.CounterFull && !card.Effects.Exists(static e => e is CreateCardCounterData), file,
                $"{name}the card has no counter, so {rule.When} never comes; put a {nameof(CreateCardCounterData)} among its Effects", place + ".When");
            Report(rule.Coin != CoinResult.Any && rule.When != RuleMoment.Thrown && !rules.Take(i).Any(r => r.Do == RuleEffect.Coin && r.When == rule.When), file,
                $"{name}no line above it throws a coin, so there is neither Success nor Failure; put {{{(rule.When == RuleMoment.Played ? "" : $"\"When\": \"{rule.When}\", ")}\"Do\": \"Coin\"}} before it", place + ".If");
            Report(rule.Value is EffectReference { N: var n } && (n < 1 || n > card.Effects.Count), file, $"{name}the card has no such effect", place + ".Value");
            Report(rule.Do is RuleEffect.Cost or RuleEffect.CardDamage && rule.On.OfType<CardsFilter>().Any(IsServersAlone), file,
                $"{name}the client can't apply one of its filters to cards in the hand", place + ".On");
            Report(rule.Do is RuleEffect.Cost or RuleEffect.CardDamage && rule.On.OfType<CardsFilter>().Skip(1).Any(), file,
                $"{name}the client is told a single filter for cards in the hand", place + ".On");
            int ofCards = rule.On.ToList().FindIndex(static f => f is CardsFilter);
            Report(ofCards >= 0 && !TakesCardFilters(rule.Do), file,
                $"{name}{rule.Do} reaches what is on the board or a player, and {(ofCards < 0 ? "" : rule.On[ofCards].GetType().Name)} chooses among cards; ./dev tables filters has those for the board", $"{place}.On[{ofCards}]");
            // Damage of 0 may still be boosted.
            int least = rule.Do is RuleEffect.Draw or RuleEffect.Heal or RuleEffect.Push or RuleEffect.Pull ? 1 : 0;
            Report(rule.Value is ConstIntegerValue { Value: var amount } && amount < least && IsNeverNegative(rule.Do), file, $"{name}{rule.Do} does nothing with a value below {least}", place + ".Value");
            bool isSpell = card is SpellCardData;
            Report(rule.When == RuleMoment.Played && !rule.On.Any(static f => f is TargetFilterData) && !rule.Do.Needs().HasFlag(RuleNeeds.Nobody)
                && (isSpell ? card.CastTarget : card.SecondaryTargetOption()) is { } aimed && !CastTargetTable.CanReach(aimed, rule.Do.Reach()), file,
                $"{name}the {(isSpell ? "spell is aimed at" : "second target is")} {CastTargetTable.Describe((isSpell ? card.CastTarget : card.SecondaryTargetOption()) ?? default)}, and {rule.Do} reaches only "
                + $"{FilterCheck.ReachOf(rule.Do)}; say which with \"On\", or give the card another {(isSpell ? nameof(card.CastTarget) : nameof(card.SecondaryTarget))}", place + ".Do");
            if (isWhole && FindWrongCard(rule) is { } wrong)
                Report(true, file, name + wrong, place + ".Value");
            CheckReferences("If", rule.If);
            CheckReferences("On", rule.On);
            if (rule.Value is SummonCardData)
                Report(rule.Do != RuleEffect.CardValues, file, $"{name}{rule.Do} can't do anything with a whole card", place + ".Value");
            else if (rule.Do == RuleEffect.CardValues)
                Report(true, file, $"{name}CardValues needs a SummonCardData that says the new values", place + ".Value");
            else if (rule.Value is not (null or EffectReference))
                problems.AddRange(RecordReferences.FindProblems(records, isWhole, file, rule.Value, place + ".Value"));
            // A line that can't be read as it stands may do something once it can.
            if (problems.Count == before && IdleCheck.Find(card, rules, i) is var (part, text))
                Report(true, file, name + text, $"{place}.{part}");

            void CheckReferences(string part, IReadOnlyList<object> filters)
            {
                // What stands alone is wrong by itself or for this effect.
                if (FilterCheck.FindLast(filters, part == "On" ? rule.Do : null) is var last and >= 0 && (ofCards < 0 || part == "If"))
                {
                    string filter = filters[last].GetType().Name;
                    Report(true, file, name + (part == "On" && FilterCheck.FindLast(filters, null) < 0 ? $"{rule.Do} reaches only {FilterCheck.ReachOf(rule.Do)}, and {filter} leaves none of them"
                        : $"{(part == "On" ? $"{rule.Do} reaches nobody" : "this never holds")}: nothing is left behind {filter}{(last > 0 ? ", which excludes what stands before it" : "")}"), $"{place}.{part}[{last}]");
                }
                for (int at = 0; at < filters.Count; at++)
                    problems.AddRange(RecordReferences.FindProblems(records, isWhole, file, filters[at], $"{place}.{part}[{at}]"));
            }
        }
    }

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
        return (rule.Do, cards.GetCardData(wanted)) switch
        {
            (_, null) => rule.Value is ConstIntegerValue or null ? $"{rule.Do} needs a card as its value; there is no card {wanted}" : null,
            (RuleEffect.Give or RuleEffect.Fuse, _) or (RuleEffect.Area, AoeCardData) => null,
            (RuleEffect.Area, _) => $"the card {wanted} is no area",
            (_, SummonCardData) => null,
            _ => $"the card {wanted} is no creature",
        };
    }

    private static bool IsServersAlone(CardsFilter filter)
        => filter is CardGodFilter or CardsCostFilter or ExtensionCardsFilter or FoilCardFilter || (filter is NegateCardsFilter { Filter: { } inner } && IsServersAlone(inner));
}
