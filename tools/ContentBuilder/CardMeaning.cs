using System.Collections;
using System.Globalization;
using System.Text.RegularExpressions;
using com.corvane.zep.data;
using Corvane.ZEP.Checks;
using Corvane.ZEP.LocalServer;
using Corvane.ZEP.Rules;

namespace Engine.ContentBuilder;

/// <summary>
/// Compares what a card's English text promises with what the card does. All of it is guessed from words, so it is only doubted. Whoever
/// misses something adds a row to <see cref="s_promises"/>; a row that doubts sound cards is better taken away.
/// </summary>
internal static partial class CardMeaning
{
    /// <summary>Words that go with a part of a line. They are kept as soon as one line does so; only lines that could are looked at.</summary>
    private sealed record Promise(string Words, string Part, string Written, Func<CardRule, bool> Could, Func<CardRule, int, bool> Does)
    {
        public Regex Said { get; } = new($@"\b(?:{Words})\b", RegexOptions.IgnoreCase);
    }

    private static readonly Promise[] s_promises =
    [
        When("when(ever)? (it|he|she) dies", RuleMoment.Dies),
        When("(when|as) (it|he|she) arrives", RuleMoment.Arrives),
        When("at the start of (your|each|every) turn", RuleMoment.TurnStarts),
        When("at the end of (your|each|every) turn", RuleMoment.TurnEnds),
        When("when(ever)? (it|he|she) is (hurt|wounded)", RuleMoment.Wounded),
        When("when(ever)? (it|he|she) kills", RuleMoment.Kills),
        Until("until the end of (the|this|your) turn|for this turn", RuleEnd.TurnEnd),
        Until("until your next turn", RuleEnd.NextTurn),
        Amount(@"\d+ (more |less )?attack", RuleEffect.Attack),
        Amount(@"\d+ (more |less )?armour", RuleEffect.Armor),
        Amount(@"\d+ (more |less )?movement", RuleEffect.Movement),
        Amount(@"\d+ damage", RuleEffect.Damage),
        Amount(@"draws? (\d+|a card)", RuleEffect.Draw),
        Amount(@"heals? \d+|\d+ life back", RuleEffect.Heal),
        Amount(@"costs? \d+ (more|less)", RuleEffect.Cost, isSigned: true),
        Where("(in|on) (its|his|her|their|the same) row", "Row|Line|Shape|Front", nameof(OnSameRowFilterData)),
        Where("next to (it|him|her|them)", "Around|Adjacent|Distance|Square|Shape", nameof(CellsAroundFilterData)),
        Where(@"random|(?<!when(ever)? )(one|another) of your", "Random|CountSelection", nameof(RandomSelectionFilterData)),
        Where(@"wounded (\w+ )?(creature|relic|rival)s?", "Wound", nameof(WoundsFilterData)),
        // Who dies is gone by then.
        Where(@"your other (\w+ )?creatures", "NotCaster|NotTriggerer|Around|Adjacent", nameof(NotCasterFilterData), except: RuleMoment.Dies),
    ];

    // What the tooltip explains by an icon, and the moment of a card with it.
    private static readonly Dictionary<string, RuleMoment> s_icons = new()
    {
        ["Appearance"] = RuleMoment.Arrives, ["Death"] = RuleMoment.Dies, ["Counter"] = RuleMoment.Hit, ["Finish"] = RuleMoment.Kills,
        ["OpponentDeath"] = RuleMoment.EnemyDies, ["Chief"] = RuleMoment.AllyArrives,
    };

    // The same for what a card does. Who speaks of it without doing it may explain it, too.
    private static readonly Dictionary<string, RuleEffect> s_deeds = new()
    {
        ["Attack"] = RuleEffect.Attack, ["Armor"] = RuleEffect.Armor, ["Repulse"] = RuleEffect.Push, ["Pull"] = RuleEffect.Pull,
        ["Charge"] = RuleEffect.Charge, ["Silence"] = RuleEffect.Silence, ["Teleport"] = RuleEffect.Teleport, ["Resurrection"] = RuleEffect.Resurrect,
    };

    /// <param name="told">Files of which something is told already.</param>
    public static IEnumerable<RecordProblem> Find(CardSet set, TextTables texts, IReadOnlySet<string> told)
    {
        foreach (var card in set.Records.Cards.Values.Where(static c => c is not SpellCardData { IsToken: true, IsDropable: false }))
        {
            string key = $"CARD_DESC_{card.Id}", file = set.SourceOf($"cards/{card.Id}.json")!, rulesFile = set.SourceOf($"rules/{card.Id}.json") ?? file;
            string text = Filled().Replace(texts.Find(key, TextTables.BASE) ?? "", "");
            if (text.Length == 0 || texts.IsDoubted(key) || told.Contains(file) || told.Contains(rulesFile))
                continue;
            var rules = set.Rules.GetValueOrDefault(card.Id, []);
            // One mistake makes others seem likely.
            if (FindTarget(card, text) is var (member, fault))
                yield return new(file, member, fault) { IsDoubt = true };
            else if ((FindSide(rules, text) ?? FindBroken(card, rules, text)) is var (place, other))
                yield return new(rulesFile, place, other) { IsDoubt = true };
        }
        // Before the fight a player reads of a house rule in his room's own words.
        foreach (var (room, rule) in ServerCheck.HouseRules)
        {
            string key = $"DUNGEON_ROOM_RULES_DESC_{room}";
            if (set.SourceOf($"rules/{rule}.json") is { } file && !told.Contains(file) && set.Records.Cards.TryGetValue(rule, out var card)
                && FindBroken(card, set.Rules.GetValueOrDefault(rule, []), texts.Find(key, TextTables.BASE) ?? "") is var (place, fault))
                yield return new(file, place, $"{fault} (in {key})") { IsDoubt = true };
        }
    }

    /// <summary>Why an icon of a tooltip tells something that isn't so; null when it is.</summary>
    public static string? FindFalse(string icon, CardData card, IReadOnlyList<CardRule> rules, TextTables texts)
    {
        if (s_icons.TryGetValue(icon, out var moment) && !rules.Any(r => IsAt(r, moment)))
            return $"the tooltip would explain {icon}, and no line of the card's rules has the moment {moment}";
        bool isOwn = icon == "Charge" && card is SummonCardData summon && summon.Properties.Contains(SummonProperty.NoSummoningSickness);
        if (isOwn || !s_deeds.TryGetValue(icon, out var deed) || rules.Any(r => r.Do == deed))
            return null;
        string name = texts.Find($"CAPACITY_NAME_{icon}", TextTables.BASE) ?? icon;
        return texts.Find($"CARD_DESC_{card.Id}", TextTables.BASE)?.Contains(name, StringComparison.OrdinalIgnoreCase) == false
            ? $"the tooltip would explain {icon}, and the card's rules have no {deed}" : null;
    }

    /// <summary>What a card does and its tooltip leaves out; null when nothing is.</summary>
    public static string? FindUnexplained(CardData card, IReadOnlyList<CardRule> rules, IReadOnlyCollection<string> icons)
    {
        if (card.ExtensionId == 0)
            return null;
        if (card is AoeCardData { IsToken: false } area && !icons.Contains($"{area.AoeType}"))
            return $"the tooltip doesn't explain what a {area.AoeType} is; add \"{area.AoeType}\"";
        var (icon, moment) = card is SummonCardData ? s_icons.FirstOrDefault(i => !icons.Contains(i.Key) && rules.Any(r => r.When == i.Value)) : default;
        return icon == null ? null : $"the card's rules have the moment {moment}, and the tooltip doesn't explain it; add \"{icon}\"";
    }

    /// <summary>A throw or a count that nobody sees, or one that is shown and never happens; null when all is seen.</summary>
    /// <param name="view">What the card's file says of how it is shown.</param>
    public static string? FindUnseen(CardData card, IReadOnlyList<CardRule> rules, string view)
    {
        const string COIN = "SpellCoin", DIE = "SpellDie", COUNTER = "counterChangedScript";
        var parts = card.Effects.Concat(rules.Select(static r => r.Value)).SelectMany(NamesIn).ToHashSet();
        bool throwsCoin = rules.Any(static r => r.Do == RuleEffect.Coin);
        bool throwsDie = parts.Contains(nameof(DiceValue)) || rules.Any(static r => r.Do == RuleEffect.Die);
        if (parts.Contains(nameof(CreateCardCounterData)) && !view.Contains(COUNTER, StringComparison.Ordinal))
        {
            return "nobody would see how far the card has counted;"
                + $" write \"View\": {{\"{COUNTER}\": \"CounterChanged\", \"counterTerminatedScript\": \"CounterTerminated\"}}";
        }
        if (card is not SpellCardData)
            return null;
        bool showsThrow = view.Contains(COIN, StringComparison.Ordinal) || view.Contains(DIE, StringComparison.Ordinal);
        if (throwsCoin || throwsDie)
        {
            return showsThrow ? null
                : $"nobody would see what the spell throws; write \"View\": {{\"cardPlayScript\": \"{(throwsCoin ? COIN : DIE)}\"}}";
        }
        return showsThrow ? "the spell shows a throw, and nothing throws; take its cardPlayScript away" : null;
    }

    /// <summary>A spell for friends that speaks of rivals, or the other way round; a creature aimed like an area.</summary>
    private static (string, string)? FindTarget(CardData card, string text)
    {
        if (card is AoeCardData area && Enum.TryParse<AoeType>(text.Split('.', ' ')[0], out var kind) && kind != area.AoeType)
            return (nameof(area.AoeType), $"this is {area.AoeType}, and the text begins with {kind}; write \"{nameof(area.AoeType)}\": {(int)kind}");
        if (card is AoeCardData { AoeType: AoeType.Trap, HiddenForOpponent: false })
        {
            const string HIDDEN = nameof(AoeCardData.HiddenForOpponent);
            return (HIDDEN, $"the rival would see the trap and go around it; write \"{HIDDEN}\": true");
        }
        string name = $"{card.CastTarget}";
        var (usual, kinds) = card is AoeCardData
            ? (CastTarget.EmptyAlliedCellsWithNoAOE, "areas lie") : (CastTarget.EmptyAlliedSpawnCells, "creatures arrive");
        if (card is SummonCardData or AoeCardData && card.CastTarget != usual && !Anywhere().IsMatch(text))
            return (nameof(card.CastTarget), $"this is {name}, and the text doesn't say so; other {kinds} on {(int)usual}, {usual}");
        if (card is not SpellCardData || name.EndsWith("God", StringComparison.Ordinal) || SideOf(text) is not { } side)
            return null;
        var (wrong, right) = side == SideFilterEnum.Allied ? ("Opponent", "Allied") : ("Allied", "Opponent");
        return name.StartsWith(wrong, StringComparison.Ordinal) && Enum.TryParse<CastTarget>(right + name[wrong.Length..], out var other)
            ? (nameof(card.CastTarget), $"this is {name}, and the text speaks of {Describe(side)}; {(int)other} is {other}") : null;
    }

    /// <summary>A line that reaches the other side, or both, where the text speaks of one.</summary>
    private static (string, string)? FindSide(IReadOnlyList<CardRule> rules, string text)
    {
        if (SideOf(text) is not { } side)
            return null;
        string remedy = side == SideFilterEnum.Allied ? $"\"{nameof(SideFilterData)}\""
            : "{\"$type\": \"com.corvane.zep.data.SideFilterData\", \"Value\": 1}";
        var sides = (from rule in rules.Index()
            from filter in rule.Item.On.Index()
            where filter.Item is SideFilterData
            select (Rule: rule.Index, At: filter.Index, ((SideFilterData)filter.Item).Value)).ToList();
        var wrong = side == SideFilterEnum.Allied ? SideFilterEnum.Opponent : SideFilterEnum.Allied;
        if (sides.Count > 0 && sides.TrueForAll(s => s.Value == wrong))
        {
            return ($"[{sides[0].Rule}].On[{sides[0].At}]", $"rule {sides[0].Rule + 1}: this keeps only {Describe(wrong)},"
                + $" and the text speaks of {Describe(side)}; write {remedy}");
        }
        int both = rules.ToList().FindIndex(ReachesBoth);
        return both < 0 ? null : ($"[{both}].On", $"rule {both + 1}: {rules[both].Do} reaches both sides,"
            + $" and the text speaks of {Describe(side)}; begin with {remedy}");

        static bool ReachesBoth(CardRule rule) => rule.On.Count > 0 && !rule.On.Any(static f => Chosen().IsMatch(f.GetType().Name))
            && rule.Do.Reach() is RuleReach.Summons or RuleReach.Mortals or RuleReach.Pieces or RuleReach.Relics;
    }

    private static (string, string)? FindBroken(CardData card, IReadOnlyList<CardRule> rules, string text)
    {
        foreach (var promise in s_promises.Where(p => p.Part != nameof(CardRule.When) || card is SummonCardData))
        {
            int first = rules.ToList().FindIndex(r => promise.Could(r));
            foreach (Match said in promise.Said.Matches(first < 0 ? "" : text))
            {
                int amount = Number().Match(said.Value) is { Success: true } number ? int.Parse(number.ValueSpan, CultureInfo.InvariantCulture) : 1;
                if (said.Value.Contains(" less", StringComparison.OrdinalIgnoreCase))
                    amount = -amount;
                if (!rules.Any(r => promise.Could(r) && promise.Does(r, amount)))
                {
                    return ($"[{first}].{promise.Part}", $"rule {first + 1}: the text says \"{said.Value}\","
                        + $" which would be {string.Format(null, promise.Written, amount)}");
                }
            }
        }
        return null;
    }

    private static Promise When(string words, RuleMoment moment)
        => new(words, nameof(CardRule.When), $"\"When\": \"{moment}\"", static _ => true, (r, _) => IsAt(r, moment));

    private static Promise Until(string words, RuleEnd end) => new(words, nameof(CardRule.Until), $"\"Until\": \"{end}\"",
        static r => r.Do.Needs().HasFlag(RuleNeeds.End), (r, _) => r.Until == end);

    /// <summary>A number of what an effect does; "less" asks for one below 0. Values that are worked out may be anything.</summary>
    /// <param name="isSigned">Whether the words always tell more from less; else "takes 2 attack" may be below 0, too.</param>
    private static Promise Amount(string words, RuleEffect effect, bool isSigned = false)
    {
        // Not in "up to 3 damage" or "with 2 attack".
        return new($"(?<!(up to|with|than|has|have) ){words}", nameof(CardRule.Value), $"{effect} with {{0}}", r => r.Do == effect, Does);

        bool Does(CardRule rule, int amount)
        {
            if (rule.Value is not (null or ConstIntegerValue))
                return true;
            int value = (rule.Value as ConstIntegerValue)?.Value ?? 1;
            return value == amount || (amount > 0 && !isSigned && value == -amount);
        }
    }

    /// <param name="filters">Parts of the names of all that choose such cells.</param>
    private static Promise Where(string words, string filters, string usual, RuleMoment? except = null)
        => new(words, nameof(CardRule.On), $"\"{usual}\"", r => r.On.Count > 0 && r.When != except,
            (r, _) => r.On.Concat(r.If).Append(r.Value).SelectMany(NamesIn).Any(n => Regex.IsMatch(n, filters)));

    private static bool IsAt(CardRule rule, RuleMoment moment) => rule.When == moment || (moment == RuleMoment.Arrives && rule.When == RuleMoment.Played);

    /// <summary>Of whom alone a text speaks; null for both sides, or none.</summary>
    private static SideFilterEnum? SideOf(string text)
    {
        bool isOwn = Own().IsMatch(text), isForRivals = Rivals().IsMatch(text);
        if (isOwn == isForRivals || Everybody().IsMatch(Rivals().Replace(Own().Replace(text, ""), "")))
            return null;
        return isOwn ? SideFilterEnum.Allied : SideFilterEnum.Opponent;
    }

    private static string Describe(SideFilterEnum side) => side == SideFilterEnum.Allied ? "the player's own" : "rivals";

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

    /// <summary>Where else than usual a card may be put, as "on any free cell" or "in the rival's half".</summary>
    [GeneratedRegex(@"\b(anywhere|wherever|(any|every|free|empty|your|rival\w*)( \w+)? cells?|(?<!for your )half|side|board|edge)\b",
        RegexOptions.IgnoreCase)]
    private static partial Regex Anywhere();

    /// <summary>As "all your rival's creatures" or "an enemy".</summary>
    [GeneratedRegex(@"\b((every|all|each|both)( the| your)? )?(rival|enem|opponent|foe)[\w']*( (creature|relic)s?)?", RegexOptions.IgnoreCase)]
    private static partial Regex Rivals();

    /// <summary>As "each of your wounded creatures" or "a friend".</summary>
    [GeneratedRegex(@"\b((every|all|each|both)( of)? )?(your ([\w-]+ )?(creature|relic|friend)s?|yours|friends?)\b", RegexOptions.IgnoreCase)]
    private static partial Regex Own();

    /// <summary>Words for whom both players have, as "all creatures"; "all around it" speaks of a place.</summary>
    [GeneratedRegex(@"\b(creature|relic|neighbour|every|both|itself|all\b(?! +(in|on|of|around|next|behind)\b))", RegexOptions.IgnoreCase)]
    private static partial Regex Everybody();

    /// <summary>Filters that leave one side, one kind or one that is known.</summary>
    [GeneratedRegex("^(Side|Player|BoardSide|Killer|Specific|SummonFamily|Caster)|Triggerer")]
    private static partial Regex Chosen();
}
