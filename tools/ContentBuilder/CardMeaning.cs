using System.Collections;
using System.Globalization;
using System.Text.RegularExpressions;
using com.corvane.zep.data;
using Corvane.ZEP.Checks;
using Corvane.ZEP.Rules;

namespace Engine.ContentBuilder;

/// <summary>Compares what a card's English text promises with what the card does: whom it reaches, when, how much and for how long.</summary>
internal static partial class CardMeaning
{
    private const string RIVALS = "{\"$type\": \"com.corvane.zep.data.SideFilterData\", \"Value\": 1}";

    private static readonly (Regex Said, RuleMoment When)[] s_moments =
    [
        (Say("when(ever)? (it|he|she) dies"), RuleMoment.Dies), (Say("(when|as) (it|he|she) arrives"), RuleMoment.Arrives), (Say("at the start of (your|each|every)"), RuleMoment.TurnStarts),
        (Say("at the end of (your|each|every)"), RuleMoment.TurnEnds), (Say("when(ever)? (it|he|she) is (hurt|wounded)"), RuleMoment.Wounded), (Say("when(ever)? (it|he|she) kills"), RuleMoment.Kills),
        (Say("when(ever)? (it|he|she) is struck|whoever strikes (it|him|her|them)"), RuleMoment.Hit), (Say("when(ever)? a rival( creature)? dies"), RuleMoment.EnemyDies),
    ];

    // The number, or "a" for one, is the first group.
    private static readonly (Regex Said, RuleEffect Do)[] s_amounts =
    [
        (Say(@"(?<!(up to|with|than) )(\d+) (more |less )?attack"), RuleEffect.Attack), (Say(@"(?<!(up to|with|than) )(\d+) (more |less )?armour"), RuleEffect.Armor),
        (Say(@"(?<!(up to|with|than) )(\d+) (more |less )?movement"), RuleEffect.Movement), (Say(@"draws? (\d+|an?|one|another)\b(?! (for|more))(?! card (for|of))"), RuleEffect.Draw),
        (Say(@"(\d+) damage"), RuleEffect.Damage), (Say(@"(\d+) reserve points?"), RuleEffect.Reserve), (Say(@"(\d+) (more )?action points?"), RuleEffect.Points),
        (Say(@"(\d+) life back"), RuleEffect.Heal), (Say(@"(\d+) cells? (further )?(ahead|closer)"), RuleEffect.Pull), (Say(@"(back|off) (\d+) cells?"), RuleEffect.Push),
    ];

    // In what a card consists of, the names of its filters, targets and properties.
    private static readonly (Regex Said, Regex Done, string Remedy)[] s_areas =
    [
        (Say("(on|in|of) the rows (beside|next to)"), new("AdjacentRows"), "OnAdjacentRowsFilterData"), (Say("(in|on|of) (its|his|her|their|the same|this|that|a|one) row"), new("Row|Line|Shape|InFront"), "OnSameRowFilterData"),
        (Say("next to (it|him|her|them|this)"), new("Around|Adjacent|Manhattan|Square|Shape"), "CellsAroundFilterData"), (Say("column"), new("Column|Shape"), "OnSameColumnFilterData"),
    ];

    // What the tooltip explains by an icon, and what a card with it has.
    private static readonly Dictionary<string, object> s_icons = new()
    {
        ["Appearance"] = RuleMoment.Arrives, ["Death"] = RuleMoment.Dies, ["Counter"] = RuleMoment.Hit, ["Finish"] = RuleMoment.Kills, ["OpponentDeath"] = RuleMoment.EnemyDies, ["Chief"] = RuleMoment.AllyArrives,
    };

    /// <param name="told">Cards of which something is wrong already, by their files.</param>
    public static IEnumerable<RecordProblem> Find(CardSet set, TextTables texts, IReadOnlySet<string> told)
    {
        foreach (var card in set.Records.Cards.Values.Where(static c => c is not SpellCardData { IsToken: true, IsDropable: false }))
        {
            string file = set.SourceOf($"cards/{card.Id}.json")!, rulesFile = set.SourceOf($"rules/{card.Id}.json") ?? file;
            string text = Filled().Replace(texts.Find($"CARD_DESC_{card.Id}", TextTables.BASE) ?? "", "");
            if (text.Length == 0 || told.Contains(file) || told.Contains(rulesFile))
                continue;
            var rules = set.Rules.GetValueOrDefault(card.Id, []);
            // One mistake makes others seem wrong.
            if (FindTarget(card, text) is var (member, fault))
                yield return new(file, member, fault);
            else if ((FindNamed(set, texts, rules, text) ?? FindSide(rules, text) ?? FindMoment(card, rules, text) ?? FindAmount(card, rules, text) ?? FindEnd(rules, text) ?? FindArea(card, rules, text)) is var (place, other))
                yield return place.Length == 0 ? new(file, "", other) : new(rulesFile, place, other);
        }
    }

    /// <summary>Why an icon of a tooltip tells something that isn't so; null when it is.</summary>
    public static string? FindFalse(string icon, IReadOnlyList<CardRule> rules) => s_icons.GetValueOrDefault(icon) is RuleMoment moment && !rules.Any(r => r.When == moment)
        ? $"the tooltip would explain {icon}, and no line of the card's rules has the moment {moment}" : null;

    /// <summary>A throw or a count that nobody sees, or one that is shown and never happens; null when all is seen.</summary>
    /// <param name="view">What the card's file says of how it is shown.</param>
    public static string? FindUnseen(CardData card, IReadOnlyList<CardRule> rules, string view)
    {
        const string COIN = "SpellCoin", DIE = "SpellDie", COUNTER = "counterChangedScript";
        var parts = card.Effects.Concat(rules.Select(static r => r.Value)).SelectMany(NamesIn).ToHashSet();
        bool throwsCoin = rules.Any(static r => r.Do == RuleEffect.Coin), throwsDie = parts.Contains(nameof(DiceValue)) || rules.Any(static r => r.Do == RuleEffect.Die);
        if (parts.Contains(nameof(CreateCardCounterData)) && !view.Contains(COUNTER, StringComparison.Ordinal))
            return $"nobody would see how far the card has counted; write \"View\": {{\"{COUNTER}\": \"CounterChanged\", \"counterTerminatedScript\": \"CounterTerminated\"}}";
        if (card is not SpellCardData)
            return null;
        bool showsThrow = view.Contains(COIN, StringComparison.Ordinal) || view.Contains(DIE, StringComparison.Ordinal);
        return (throwsCoin || throwsDie) && !showsThrow ? $"nobody would see what the spell throws; write \"View\": {{\"cardPlayScript\": \"{(throwsCoin ? COIN : DIE)}\"}}"
            : showsThrow && !throwsCoin && !throwsDie ? "the spell shows a throw, and nothing throws; take its cardPlayScript away" : null;
    }

    /// <summary>A spell for friends that speaks of rivals, or the other way round.</summary>
    private static (string, string)? FindTarget(CardData card, string text)
    {
        if (card is AoeCardData area && Enum.TryParse<AoeType>(text.Split('.')[0], out var kind) && kind != area.AoeType)
            return (nameof(area.AoeType), $"this is {area.AoeType}, and the text begins with {kind}; write \"{nameof(area.AoeType)}\": {(int)kind}");
        bool isOwn = Own().IsMatch(text), isForRivals = Rivals().IsMatch(text);
        if (isOwn == isForRivals)
            return null;
        string wrong = isOwn ? "Opponent" : "Allied", right = isOwn ? "Allied" : "Opponent";
        foreach (var (member, target) in card.SecondaryTarget.Select(static (t, i) => ($"{nameof(card.SecondaryTarget)}[{i}]", t)).Prepend((nameof(card.CastTarget), card.CastTarget))
            .Concat(card.TargetsToHighlightOnCast.Select(static (t, i) => ($"{nameof(card.TargetsToHighlightOnCast)}[{i}]", t))))
        {
            string name = $"{target}";
            bool isAny = member == nameof(card.CastTarget) && target == CastTarget.AnySummon;
            if ((!name.StartsWith(wrong, StringComparison.Ordinal) && !isAny) || name.EndsWith("God", StringComparison.Ordinal) || card is not SpellCardData && member == nameof(card.CastTarget))
                continue;
            string meant = isAny ? $"{right}Summon" : right + name[wrong.Length..];
            return (member, $"this is {name}, and the text speaks of {(isOwn ? "the player's own" : "rivals")}{(Enum.TryParse<CastTarget>(meant, out var other) ? $"; {(int)other} is {other}" : "")}");
        }
        return null;
    }

    /// <summary>Harm to friends, and help for rivals.</summary>
    private static (string, string)? FindSide(IReadOnlyList<CardRule> rules, string text)
    {
        bool isOwn = Own().IsMatch(text), isForRivals = Rivals().IsMatch(text);
        var sides = rules.SelectMany(static (r, i) => r.On.Select((f, at) => (Place: $"[{i}].On[{at}]", Filter: f as SideFilterData, Rule: i))).Where(static s => s.Filter != null).ToList();
        if (isForRivals && !isOwn && sides.Count > 0 && sides.TrueForAll(static s => s.Filter!.Value == SideFilterEnum.Allied))
            return (sides[0].Place, $"rule {sides[0].Rule + 1}: this leaves the player's own, and the text speaks of rivals; write {RIVALS}");
        if (isOwn && !isForRivals && sides.Count > 0 && sides.TrueForAll(static s => s.Filter!.Value == SideFilterEnum.Opponent))
            return (sides[0].Place, $"rule {sides[0].Rule + 1}: this leaves rivals, and the text speaks of the player's own; write \"{nameof(SideFilterData)}\"");
        bool isForAll = Everybody().IsMatch(Rivals().Replace(text, "")), isForOwn = isOwn && !isForRivals && !Everybody().IsMatch(Own().Replace(text, ""));
        for (int i = 0; i < rules.Count; i++)
        {
            var rule = rules[i];
            if (rule.On.Count == 0 || rule.On.Any(static f => Chosen().IsMatch(f.GetType().Name)))
                continue;
            if (IsHarm(rule) && !isForAll)
                return ($"[{i}].On", $"rule {i + 1}: {rule.Do} reaches friends too, and the text {(isForRivals ? "speaks of rivals" : "doesn't say so")}; for rivals alone begin with {RIVALS}");
            if (!IsHarm(rule) && isForOwn && rule.Do.Reach() is RuleReach.Summons or RuleReach.Mortals or RuleReach.Pieces or RuleReach.Relics)
                return ($"[{i}].On", $"rule {i + 1}: {rule.Do} reaches rivals too, and the text speaks of the player's own; begin with \"{nameof(SideFilterData)}\"");
        }
        return null;
    }

    /// <summary>Another card than the text names, as in a copied line.</summary>
    private static (string, string)? FindNamed(CardSet set, TextTables texts, IReadOnlyList<CardRule> rules, string text)
    {
        for (int i = 0; i < rules.Count; i++)
        {
            CardDataId? brought = rules[i].Do is not (RuleEffect.Give or RuleEffect.Summon or RuleEffect.Area or RuleEffect.Transform or RuleEffect.Merge) ? null : rules[i].Value switch
            {
                SpecificSummonCardFilter f => f.CardDataId,
                SpecificCardsFilter f => f.CardDataId,
                ConstIntegerValue v => (uint)Math.Max(v.Value, 0),
                _ => null,
            };
            if (brought is { } id && NameOf(id) is { } name && !text.Contains(name, StringComparison.OrdinalIgnoreCase)
                && set.Records.Cards.Keys.FirstOrDefault(c => c != id && NameOf(c) is { } other && Regex.IsMatch(text, $@"\b{Regex.Escape(other)}(s|es)?\b")) is { Value: > 0 } named)
                return ($"[{i}].Value", $"rule {i + 1}: this is {name}, and the text names {NameOf(named)}, {named}");
        }
        return null;

        string? NameOf(CardDataId card) => texts.Find($"CARD_NAME_{card}", TextTables.BASE);
    }

    private static (string, string)? FindMoment(CardData card, IReadOnlyList<CardRule> rules, string text)
    {
        if (card is SpellCardData)
            return null;
        var said = s_moments.Select(m => (m.When, Said: m.Said.Match(text))).Where(static m => m.Said.Success).ToList();
        foreach (var (when, words) in said.Where(m => !rules.Any(r => r.When == m.When || (m.When == RuleMoment.Arrives && r.When == RuleMoment.Played))))
        {
            // What a card is by itself needs no rules.
            if (rules.Count == 0)
                return card.Effects.Count > 0 || card is SummonCardData { Properties.Count: > 0 } ? null : ("", $"the text says \"{words.Value}\", and the card has no rules; they stand beside it, in a file NAME.rules.json");
            int wrong = Math.Max(0, rules.ToList().FindIndex(r => !said.Exists(s => s.When == r.When)));
            return ($"[{wrong}].When", $"rule {wrong + 1}: the text says \"{words.Value}\", and nothing happens then; write \"When\": \"{when}\"");
        }
        return null;
    }

    private static (string, string)? FindAmount(CardData card, IReadOnlyList<CardRule> rules, string text)
    {
        // Another number altogether is told at the text.
        if (RecordTexts.FindOther(card, rules, text) != null)
            return null;
        bool isLess = Less().IsMatch(text);
        var said = s_amounts.SelectMany(a => a.Said.Matches(text).Select(m => (a.Do, Said: m, Amount: AmountOf(m)))).ToList();
        foreach (var same in said.GroupBy(static s => s.Do))
        {
            var lines = rules.Select(static (r, i) => (Rule: r, Index: i)).Where(r => r.Rule.Do == same.Key).ToList();
            string words = same.First().Said.Value;
            if (lines.Count == 0)
            {
                int other = rules.ToList().FindIndex(r => s_amounts.Any(a => a.Do == r.Do) && !said.Exists(s => s.Do == r.Do));
                if (other >= 0 && card.Effects.Count == 0)
                    return ($"[{other}].Do", $"rule {other + 1}: the text says \"{words}\", and this is {rules[other].Do}; write \"Do\": \"{same.Key}\"");
                continue;
            }
            if (!lines.TrueForAll(static l => l.Rule.Value is null or ConstIntegerValue))
                continue;
            foreach (var (_, found, amount) in same)
            {
                bool takes = found.Value.Contains(" less ", StringComparison.OrdinalIgnoreCase);
                if (!lines.Exists(l => (!takes && ValueOf(l.Rule) == amount) || ((isLess || takes) && ValueOf(l.Rule) == -amount)))
                {
                    var (rule, index) = lines.Find(l => !same.Any(s => s.Amount == ValueOf(l.Rule))) is { Rule: not null } wrong ? wrong : lines[0];
                    return ($"[{index}].Value", $"rule {index + 1}: the text says \"{found.Value}\", and this is {rule.Do} with {(rule.Value == null ? "1, as always without a Value" : $"{ValueOf(rule)}")}");
                }
            }
        }
        return null;
    }

    private static (string, string)? FindEnd(IReadOnlyList<CardRule> rules, string text)
    {
        foreach (var (said, until) in new[] { (ThisTurn().Match(text), RuleEnd.TurnEnd), (NextTurn().Match(text), RuleEnd.NextTurn) })
        {
            int lasting = rules.ToList().FindIndex(r => r.Until != until && r.Do.Needs().HasFlag(RuleNeeds.End));
            if (said.Success && lasting >= 0 && !rules.Any(r => r.Until == until))
                return ($"[{lasting}].Until", $"rule {lasting + 1}: the text says \"{said.Value}\", and {rules[lasting].Do} {(rules[lasting].Until == RuleEnd.Never ? "stays for good" : "ends at another time")}; write \"Until\": \"{until}\"");
        }
        int brief = rules.ToList().FindIndex(static r => r.Until is RuleEnd.TurnEnd or RuleEnd.NextTurn);
        return brief >= 0 && !Brief().IsMatch(text) ? ($"[{brief}].Until", $"rule {brief + 1}: {rules[brief].Do} ends with a turn, and the text doesn't say so; take Until away, or write \"until the end of the turn\"") : null;
    }

    private static (string, string)? FindArea(CardData card, IReadOnlyList<CardRule> rules, string text)
    {
        string parts = string.Join(' ', rules.SelectMany(static r => r.On.Concat(r.If).Append(r.Value)).Concat(card.Effects).SelectMany(NamesIn)) + $" {card.CastTarget} {(card is SummonCardData summon ? string.Join(' ', summon.Properties) : "")}";
        int line = rules.ToList().FindIndex(static r => r.On.Count > 0);
        foreach (var (said, done, remedy) in s_areas)
        {
            if (line >= 0 && said.Match(text) is { Success: true } words && !done.IsMatch(parts))
                return ($"[{line}].On", $"rule {line + 1}: the text says \"{words.Value}\", and {rules[line].Do} reaches the whole board; add \"{remedy}\"");
        }
        return null;
    }

    private static Regex Say(string words) => new(@"\b(?:" + words + @")\b", RegexOptions.IgnoreCase | RegexOptions.ExplicitCapture);

    private static int AmountOf(Match said) => Number().Match(said.Value) is { Success: true } number ? int.Parse(number.ValueSpan, CultureInfo.InvariantCulture) : 1;

    private static int ValueOf(CardRule rule) => rule.Value is ConstIntegerValue number ? number.Value : 1;

    private static bool IsHarm(CardRule rule) => rule.Do switch
    {
        RuleEffect.Damage or RuleEffect.Kill or RuleEffect.Poison or RuleEffect.Silence or RuleEffect.Vulnerable or RuleEffect.Banish or RuleEffect.Push => true,
        RuleEffect.Attack or RuleEffect.Armor or RuleEffect.Movement => rule.Value is ConstIntegerValue { Value: < 0 },
        _ => false,
    };

    private static IEnumerable<string> NamesIn(object? record) => record switch
    {
        null or string or ValueType => [],
        IEnumerable list => list.Cast<object>().SelectMany(NamesIn),
        _ => record.GetType().GetProperties().SelectMany(p => NamesIn(p.GetValue(record))).Prepend(record.GetType().Name),
    };

    [GeneratedRegex(@"\d+")]
    private static partial Regex Number();

    /// <summary>What the game fills in.</summary>
    [GeneratedRegex("@[^@]*@|</?b>")]
    private static partial Regex Filled();

    [GeneratedRegex(@"\b((every|all|each|both)( the| your)? )?(rival|enem|opponent)[\w']*( (creature|relic)s?)?", RegexOptions.IgnoreCase)]
    private static partial Regex Rivals();

    [GeneratedRegex(@"\b((every|all|each|both)( of)? )?(your ([\w-]+ )?(creature|relic|friend)s?|yours|friends?)\b", RegexOptions.IgnoreCase)]
    private static partial Regex Own();

    /// <summary>Words for whom both players have.</summary>
    [GeneratedRegex(@"\b(creature|relic|friend|neighbour|every|both|itself|all\b(?! +(in|on|of|around|next|behind)\b))", RegexOptions.IgnoreCase)]
    private static partial Regex Everybody();

    /// <summary>Filters that leave one side, one kind or one that is known.</summary>
    [GeneratedRegex("^(Side|Player|BoardSide|Killer|Specific|SummonFamily|Caster)|Triggerer")]
    private static partial Regex Chosen();

    [GeneratedRegex(@"\b(less|fewer|los(e|es|ing)|minus|costs?)\b|-\d", RegexOptions.IgnoreCase)]
    private static partial Regex Less();

    [GeneratedRegex(@"\b(until the end of (the|this|your) turn|(for|in) this turn)\b", RegexOptions.IgnoreCase)]
    private static partial Regex ThisTurn();

    [GeneratedRegex(@"\buntil your next turn\b", RegexOptions.IgnoreCase)]
    private static partial Regex NextTurn();

    /// <summary>Whatever may say that something ends.</summary>
    [GeneratedRegex(@"\b(turns?|until|now|while|moment|once|today|tonight|briefly|for an?|next|soon|long)\b", RegexOptions.IgnoreCase)]
    private static partial Regex Brief();
}
