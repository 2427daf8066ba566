/*
 * Prints reference tables by reflection over the enums and record classes listed in s_tables. Run
 * first has ReadSummaries fill m_summaries, which the SummaryOf methods only read, so that order
 * has to stay. RowsOf then turns a type into lines: the values of an enum directly, or every
 * concrete class under a base type through DescribeClass and DescribeMember. These create an
 * instance of a class to read its defaults, and DescribeType puts the type and default of a member
 * into words, pointing to another table where one fits.
 */
using System.Reflection;
using System.Text.RegularExpressions;
using System.Xml.Linq;
using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.LocalServer.Services;
using Corvane.ZEP.Rules;

namespace Corvane.ZEP.Dev;

/// <summary>Prints what cards and quests can say, from the code itself: names, numbers, members and what they mean.</summary>
internal sealed partial class TablesCommand : ICommand
{
    /// <summary>
    /// An enum with up to 8 values is spelled out where a member uses it; from 9 on the line points
    /// to its table, if it has one.
    /// </summary>
    private const int SHORT_LIST = 8;

    /// <summary>
    /// Name is what the user types, Kind an enum or the base type of records. DescribeType searches
    /// this list too and takes the first Kind that fits, so the order counts where kinds overlap.
    /// </summary>
    private static readonly (string Name, string What, Type Kind)[] s_tables =
    [
        ("moments", "When in a rule", typeof(RuleMoment)),
        ("effects", "Do in a rule", typeof(RuleEffect)),
        ("ends", "Until in a rule", typeof(RuleEnd)),
        ("filters", "If and On in a rule: what it reaches", typeof(TargetFilterData)),
        ("card-filters", "If and On in a rule: which cards", typeof(CardsFilter)),
        ("values", "numbers that are worked out", typeof(DynamicValue)),
        ("summons", "Value in a rule: which creature comes", typeof(SummonCardFilter)),
        ("record-effects", "Effects of a card", typeof(EffectData)),
        ("costs", "SecondaryCosts of a card", typeof(SecondaryCost)),
        ("cost-changes", "Value of a rule that does Cost", typeof(CostModifier)),
        ("counter-changes", "Value of a rule that does Count", typeof(CardCounterModifier)),
        ("targets", "CastTarget and SecondaryTarget of a card", typeof(CastTarget)),
        ("gods", "GodType of a card", typeof(God)),
        ("rarities", "Rarity of a card", typeof(CardRarity)),
        ("families", "Families of a creature, and their texts FAMILY_NAME", typeof(SummonFamily)),
        ("properties", "Properties of a creature", typeof(SummonProperty)),
        ("areas", "AoeType of an area", typeof(AoeType)),
        ("spells", "SpellType of a spell", typeof(SpellType)),
        ("exclusivities", "Exclusivity of a card", typeof(ExclusivityType)),
        ("icons", "Capacities of a card, and their texts CAPACITY_DESC_NAME", typeof(CardCapacity)),
        ("links", "Linked of a card", typeof(LinkedCardCapacity)),
        ("quest-types", "Type of a quest", typeof(QuestType)),
        ("quest-triggers", "Trigger of a quest: what is counted", typeof(QuestTrigger)),
        ("quest-conditions", "Conditions of a trigger: which fights count", typeof(AbstractCondition)),
        ("rewards", "Rewards of a quest, and all else that is given", typeof(AbstractRewardItemData)),
        ("fights", "GameTypes of a condition", typeof(GameType)),
    ];

    // What players read says it best.
    private static readonly Dictionary<Type, string> s_texts = new() { [typeof(SummonFamily)] = "FAMILY_", [typeof(CardCapacity)] = "CAPACITY_DESC_" };

    /// <summary>
    /// Holds two sorts of keys: documentation ids such as "P:Namespace.Class.Member", and the text
    /// names from the first column of the .tsv files.
    /// </summary>
    private readonly Dictionary<string, string> m_summaries = [];

    public string Name => "tables";
    public string Summary => "what cards and quests can say: tables [NAME of one, or a WORD to look for]";

    /// <summary>
    /// Gives 0 when something was printed and 1 when the search found nothing. Arguments after the
    /// first are ignored.
    /// </summary>
    public int Run(string[] arguments)
    {
        ReadSummaries();
        if (arguments.Length == 0)
        {
            foreach (var (name, what, _) in s_tables)
                Console.WriteLine($"  ./dev tables {name,-15} {what}");
            return 0;
        }
        // Table names match exactly, with case: "costs" prints that table, while "Costs" finds no
        // table and becomes a word to look for in all of them.
        var wanted = Array.FindAll(s_tables, t => t.Name == arguments[0]);
        // The word is matched against single rows, so a class found by its name comes without its
        // member rows, and a member row without its class.
        var rows = (wanted.Length > 0 ? wanted : s_tables).SelectMany(t => RowsOf(t.Kind).Select(r => (Table: t.Name, Row: r)))
            .Where(r => wanted.Length > 0 || r.Row.Contains(arguments[0], StringComparison.OrdinalIgnoreCase)).ToList();
        foreach (var (table, row) in rows)
            Console.WriteLine(wanted.Length > 0 ? row : $"{table,-15} {row}");
        if (rows.Count == 0)
            Console.WriteLine($"No table has anything with '{arguments[0]}'.");
        return rows.Count > 0 ? 0 : 1;
    }

    /// <summary>
    /// The rows come unfiltered by the user's word, but without those that IsOfUse rejects.
    /// </summary>
    private IEnumerable<string> RowsOf(Type kind)
    {
        if (kind.IsEnum)
        {
            // Rules and views write names, records numbers.
            bool isNumber = kind.Namespace == typeof(CardData).Namespace || kind == typeof(GameType);
            int width = Enum.GetNames(kind).Max(n => n.Length);
            // TrimEnd takes away the padding of a name that has no summary behind it. Numbers are
            // set to three places, so 7 and 12 line up.
            return Enum.GetValues(kind).Cast<Enum>().Where(IsOfUse).Select(v => $"{(isNumber ? $"{Convert.ToInt32(v),3} " : "")}{v.ToString().PadRight(width)}  {SummaryOf(kind, v)}".TrimEnd());
        }
        // Only the assembly that declares the base type is searched. IsOfUse looks at an instance,
        // so every concrete class needs a public constructor without parameters, or CreateInstance
        // throws.
        var classes = kind.Assembly.GetTypes().Where(t => t.IsAssignableTo(kind) && !t.IsAbstract && IsOfUse(Activator.CreateInstance(t)!)).OrderBy(t => t.Name, StringComparer.Ordinal).ToList();
        // What all of them have is told once.
        var shared = kind.GetProperties().Where(p => p.DeclaringType == kind).ToList();
        // Reading the defaults of shared members takes an instance, and the base type may be
        // abstract. So the defaults told once are those of the first class by name.
        var first = classes.FirstOrDefault(c => !c.IsGenericType);
        return shared.Count == 0 || first == null ? classes.SelectMany(c => DescribeClass(c, [])) :
        [
            "each of them has", .. shared.Select(m => DescribeMember(m, Activator.CreateInstance(first)!)), .. classes.SelectMany(c => DescribeClass(c, shared)),
        ];
    }

    /// <summary>The server doesn't count all that quests could ask for, nor give all that they could pay.</summary>
    private static bool IsOfUse(object record) => record switch
    {
        QuestTrigger trigger => QuestCounting.FindKind(trigger) != QuestKind.Unknown,
        AbstractCondition condition => QuestCounting.Knows(condition),
        AbstractRewardItemData reward => Rewards.Pays(reward),
        GameType fight => QuestFights.Counts(fight),
        _ => true,
    };

    /// <summary>
    /// Shared members are left out here, since RowsOf has told them already; an empty collection
    /// lists all.
    /// </summary>
    private IEnumerable<string> DescribeClass(Type type, IReadOnlyCollection<PropertyInfo> shared)
    {
        object record = Activator.CreateInstance(type)!;
        yield return $"{type.Name}  {SummaryOf($"T:{type.FullName}")}".TrimEnd();
        // A property without a setter is skipped unless its type is generic, as a List can be
        // filled without being set. Shared ones are compared by name, so an override in a derived
        // class is skipped as well.
        foreach (var member in type.GetProperties().Where(p => (p.CanWrite || p.PropertyType.IsGenericType) && !shared.Any(s => s.Name == p.Name)))
            yield return DescribeMember(member, record);
    }

    private string DescribeMember(PropertyInfo member, object record)
    {
        // Documentation ids name the class that declares a member, so an inherited property has to
        // be looked up under its base class.
        string summary = SummaryOf($"P:{member.DeclaringType!.FullName}.{member.Name}");
        return $"    \"{member.Name}\": {DescribeType(member.PropertyType, member.GetValue(record))}{(summary.Length > 0 ? ". " + summary : "")}";
    }

    /// <summary>
    /// The value is the default that "else" tells; null means that there is none to tell. Lists
    /// call this again for their item type.
    /// </summary>
    private static string DescribeType(Type type, object? value)
    {
        if (type.IsGenericType && type.GetGenericTypeDefinition() == typeof(List<>))
            return $"list of {DescribeType(type.GetGenericArguments()[0], null)}";
        // Unwrapped so that int? is described like int: null gives "number", and 3 gives "number;
        // else 3".
        var inner = Nullable.GetUnderlyingType(type) ?? type;
        if (inner.IsEnum)
        {
            // Without a match Array.Find gives an empty tuple, whose Name is null.
            string name = Array.Find(s_tables, t => t.Kind == inner).Name ?? "";
            // A long enum that has no table is still listed in full, since there is nowhere to
            // point to.
            string values = Enum.GetValues(inner).Length > SHORT_LIST && name.Length > 0 ? $"a number of the table {name}"
                : string.Join(", ", Enum.GetValues(inner).Cast<Enum>().Select(v => $"{Convert.ToInt32(v)} {v}"));
            return value == null ? values : $"{values}; else {Convert.ToInt32(value)}";
        }
        // The order matters: the first cases go by the default value, the later ones by the type
        // alone. A type called CardId would become "number of a Card" before any table is tried.
        return value switch
        {
            bool b => b ? "true or false; else true" : "true or false; else false",
            int or float => $"number; else {value}",
            ConstIntegerValue v => $"a number, or a record of the table values; else {v.Value}",
            _ when inner == typeof(int) => "number",
            _ when inner.Name.EndsWith("Id", StringComparison.Ordinal) => $"number of a {inner.Name[..^2]}",
            _ when Array.Find(s_tables, t => inner.IsAssignableTo(t.Kind)).Name is { } table => $"a record of the table {table}",
            _ => inner.Name,
        };
    }

    private string SummaryOf(Type kind, Enum value)
        => s_texts.TryGetValue(kind, out string? prefix) ? m_summaries.GetValueOrDefault(prefix + value, "") : SummaryOf($"F:{kind.FullName}.{value}");

    /// <summary>
    /// A missing summary gives an empty text, which the callers trim or leave out, so undocumented
    /// members don't fail.
    /// </summary>
    private string SummaryOf(string member) => m_summaries.GetValueOrDefault(member, "");

    /// <summary>
    /// Needs the documentation file beside the assembly of CardData, and the working directory to
    /// be the one that holds content; a missing one throws.
    /// </summary>
    private void ReadSummaries()
    {
        string file = Path.ChangeExtension(typeof(CardData).Assembly.Location, ".xml");
        foreach (var member in XDocument.Load(file).Descendants("member"))
        {
            // An empty reference element has no text of its own and would leave a gap in the
            // sentence, so it becomes the last part of its name: "T:A.B.Card" gives "Card". ToList
            // is needed because the tree changes during the loop.
            foreach (var reference in member.Descendants().Where(e => e.Attribute("cref") != null).ToList())
                reference.ReplaceWith(reference.Attribute("cref")!.Value.Split('.')[^1]);
            // Line breaks and indentation within a summary shrink to single blanks, so that each
            // row stays on one line.
            m_summaries[member.Attribute("name")!.Value] = Blanks().Replace(member.Element("summary")?.Value ?? "", " ").Trim();
        }
        // A row without a second column gives an empty text. When a key comes twice, the one read
        // last wins.
        foreach (string[] row in Directory.EnumerateFiles(Path.Combine("content", "texts"), "*.tsv").SelectMany(File.ReadLines).Select(l => l.Split('\t')))
            m_summaries[row[0]] = row.Length > 1 ? row[1] : "";
    }

    [GeneratedRegex(@"\s+")]
    private static partial Regex Blanks();
}
