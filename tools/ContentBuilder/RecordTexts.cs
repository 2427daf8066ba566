using System.Collections;
using System.Text.RegularExpressions;
using com.corvane.zep.data;
using Corvane.ZEP.Checks;
using Corvane.ZEP.Core.Texts;
using Corvane.ZEP.Rules;

namespace Engine.ContentBuilder;

/// <summary>Compares texts with what they are about: their room on the screen and the numbers of a quest.</summary>
internal sealed partial class RecordTexts : IDisposable
{
    private const string QUEST = "QUEST_DESC_";

    // In the smallest size that the narrowest screen takes: for quests the list of the menu, for the quick chat its buttons.
    private static readonly (string Keys, string Font, int Size, int Width, int Lines)[] s_rooms =
    [
        ("QUEST_NAME_", "Inter-Bold", 24, 420, 1), (QUEST, "Inter-Medium", 24, 420, 2), (LanguageConstants.PREFIX_FASTCHAT_ENTRY, "Inter-Bold", 22, 734, 1),
    ];

    // Their value is the number of a card, a property or a sign.
    private static readonly RuleEffect[] s_names =
    [
        RuleEffect.Summon, RuleEffect.Transform, RuleEffect.Merge, RuleEffect.Area, RuleEffect.Give, RuleEffect.Fuse, RuleEffect.Property,
        RuleEffect.Family, RuleEffect.Mark, RuleEffect.Recall,
    ];

    private readonly Dictionary<string, Font> m_fonts =
        s_rooms.Select(static r => r.Font).Distinct().ToDictionary(static n => n, static n => new Font(n, FontFiles.Find(n)!));
    private readonly TextLayout m_layout = new();

    public void Check(CardSet set, TextTables texts)
    {
        foreach (string key in texts.Keys)
        {
            foreach (var (keys, font, size, width, lines) in s_rooms)
            {
                if (!key.StartsWith(keys, StringComparison.Ordinal))
                    continue;
                texts.Check(key, (_, text) =>
                {
                    // Nobody knows how long that gets which the game puts in.
                    int needed = text.Contains('{') ? 0 : CountLines(text, new(m_fonts[font], size) { Wrap = true }, width);
                    return needed > lines ? $"takes {needed} lines; the screen has room for {lines}" : null;
                });
            }
        }
        foreach (var quest in set.Records.Quests.Values)
        {
            string name = $"QUEST_NAME_{quest.Id}", task = $"{QUEST}{quest.Id}";
            if (texts.Find(name, TextTables.BASE)?.EndsWith('.') == true && texts.Find(task, TextTables.BASE)?.EndsWith('.') == false)
                texts.Doubt(name, $"{name} is the task and {task} the title; the two have changed places");
            if (quest.Trigger?.GetType().GetProperty("Count")?.GetValue(quest.Trigger) is int count)
            {
                texts.Check(task, (_, text) => FindOther(text, [count], least: 1, quest.Trigger) is { } other
                    ? $"says {other}, and the quest counts to {count}" : null, isGuessed: true);
            }
        }
        foreach (var card in set.Records.Cards.Values)
        {
            var rules = set.Rules.GetValueOrDefault(card.Id, []);
            texts.Check($"CARD_DESC_{card.Id}", (_, text) => FindOther(card, rules, text), isGuessed: true);
        }
    }

    /// <summary>Quests that ask for another god than their English texts say.</summary>
    public static IEnumerable<RecordProblem> FindOtherMeaning(CardSet set, TextTables texts)
    {
        foreach (var quest in set.Records.Quests.Values.Where(static q => !q.Hidden))
        {
            string key = $"{QUEST}{quest.Id}", text = texts.Find(key, TextTables.BASE) ?? "";
            var named = Enum.GetValues<God>().Where(g => g != God.None && Regex.IsMatch(text, $@"\b{g}\b")).ToList();
            if (named.Count == 0 || quest.Trigger?.GetType().GetProperty("Conditions")?.GetValue(quest.Trigger) is not IEnumerable conditions)
                continue;
            var asked = (from condition in conditions.Cast<object>().Index()
                from member in condition.Item.GetType().GetProperties()
                where member.PropertyType == typeof(God)
                select (condition.Index, member.Name, God: (God)member.GetValue(condition.Item)!)).ToList();
            // Two conditions that exclude each other are told as such.
            var wrong = asked.Where(a => !named.Contains(a.God) && !asked.Exists(o => o.Index != a.Index && named.Contains(o.God)));
            foreach (var (index, member, god) in wrong)
            {
                var meant = named.Find(n => !asked.Exists(a => a.God == n));
                string remedy = meant == God.None ? "" : $"; write \"{member}\": {(int)meant}";
                yield return new(set.SourceOf($"quests/{quest.Id}.json")!, $"Trigger.Conditions[{index}].{member}",
                    $"this is {god}, and the text {key} names {string.Join(" and ", named)}{remedy}") { IsDoubt = true };
            }
        }
    }

    public void Dispose()
    {
        foreach (var font in m_fonts.Values)
            font.Free();
    }

    private int CountLines(string text, TextStyle style, int width)
    {
        m_layout.Set(text.Replace("\\_", "\u00A0").Replace("\\n", "\n"), style, new(0, 0, width, 1000));
        return m_layout.Lines.Length;
    }

    /// <summary>Why a number of a card's text can't be right; null when all may be.</summary>
    public static string? FindOther(CardData card, IReadOnlyList<CardRule> rules, string text)
    {
        var amounts = rules.Where(static r => !s_names.Contains(r.Do)).Select(static r => r.Value).OfType<ConstIntegerValue>()
            .Select(static v => Math.Abs(v.Value))
            .Concat(card.Effects.OfType<CreateCardCounterData>().Select(static c => Math.Abs(c.MaxValue - c.InitialValue))).ToList();
        string? other = FindOther(text, amounts, least: 2, rules, card.Effects, card.SecondaryCosts, $"{card.CastTarget}");
        return other == null ? null
            : $"says {other}, and the card's rules {string.Join(", ", amounts.Where(static a => a > 1).Distinct())}";
    }

    /// <summary>
    /// A number that a text gives in place of another one: nothing that it is about has it, and one of the amounts isn't told. Other
    /// strange numbers, and years, may be part of a story.
    /// </summary>
    /// <param name="least">Smaller amounts need no number in the text.</param>
    private static string? FindOther(string text, IReadOnlyCollection<int> amounts, int least, params object?[] about)
    {
        var told = Number().Matches(Filled().Replace(text, "")).Select(static n => n.Value).ToHashSet();
        if (told.Count == 0 || amounts.All(a => a < least || told.Contains($"{a}")))
            return null;
        return told.Except(about.SelectMany(NumbersIn)).FirstOrDefault(static n => n != "1" && n.Length < 3);
    }

    private static IEnumerable<string> NumbersIn(object? value) => value switch
    {
        null => [],
        string name => Number().Matches(name).Select(static n => n.Value),
        int number => [$"{Math.Abs(number)}"],
        IEnumerable list => list.Cast<object>().SelectMany(NumbersIn),
        ValueType => [],
        _ => value.GetType().GetProperties().SelectMany(p => NumbersIn(p.GetValue(value))),
    };

    [GeneratedRegex(@"\d+")]
    private static partial Regex Number();

    /// <summary>What the game fills in.</summary>
    [GeneratedRegex("@[^@]*@")]
    private static partial Regex Filled();
}
