/*
 * Turns an indented text of fight scripts into one markup file per script, plus a dictionary that
 * maps keys to script names. Read goes through the lines: Begin opens a script at each unindented
 * one, and Add hangs each indented one under its parent, with Set filling in the members. Fields
 * carry the state from line to line, so a second enumeration of Read on the same instance would
 * add everything again. Problems in a line go to the report callback and reading goes on. Place
 * writes the finished trees last and makes each written line lead back to the author's line and
 * column.
 */
using System.Text;
using System.Text.RegularExpressions;
using System.Xml.Linq;
using com.corvane.zep.data;
using Corvane.ZEP.Fights.Scripts;

namespace Engine.ContentBuilder;

/// <summary>
/// A file of scripts, which show what happens in a fight. A line that isn't indented says when the next ones play: keys of the
/// dictionary, or "script" and a name for one that others call. Each line below it is a step: a word, what it is mostly about, and
/// further members as name=value. Steps that belong to another one are indented below it; where it has several lists of them, their
/// name and a colon stand above.
/// </summary>
/// <param name="sounds">Null when not all are known, since a file can't be read; the same goes for the waves.</param>
internal sealed partial class ScriptFile(SourceFile source, ISet<string>? sounds, ISet<string>? waves, Action<ContentProblem> report)
{
    public const string EXTENSION = ".scripts";

    private const string INSTRUCTION = "Instruction", FREE = "script", TARGET = "target";

    // What authors write, the instruction that it stands for, what its first word is, and what else it means.
    private static readonly Dictionary<string, (string Class, string Main, string Also)> s_words = new()
    {
        ["play"] = ("PlayAnimation", "anim", ""),
        ["lunge"] = ("Lunge", "reach", ""),
        ["sound"] = ("PlaySound", "assetId", "removeSpatialization=yes"),
        ["effect"] = ("PrefabInBoard", "prefab", ""),
        ["over"] = ("Prefab", "prefab", ""),
        ["throw"] = ("PrefabBetween", "prefab", ""),
        ["number"] = ("DamageIndicator", "hitIndicatorPrefab", ""),
        ["coin"] = ("PrefabCoinFlipInBoard", "prefab", ""),
        ["die"] = ("PrefabDiceRollInBoard", "prefab", ""),
        ["cells"] = ("BoardCellEffect", "effectName", "effectType=Rectangle"),
        ["wait"] = ("Wait", "delay", ""),
        ["shake"] = ("ShakeCamera", "duration", "fade=yes"),
        ["attach"] = ("PrefabAttach", "prefab", ""),
        ["detach"] = ("PrefabDetach", "fxKey", ""),
        ["icon"] = ("SummonCapacityAdd", "prefab", ""),
        ["iconOff"] = ("SummonCapacityRemove", "target", ""),
        ["tint"] = ("SetSummonColor", "color", ""),
        ["remove"] = ("DestroyObject", "target", ""),
        ["if"] = ("Branch", "conditions", ""),
        ["group"] = ("Group", "conditions", ""),
        ["together"] = ("ExecuteInParallel", "", ""),
        ["each"] = ("MultipleTargets", "targets", ""),
        ["call"] = ("ExecuteScript", "script", ""),
    };

    // Longer names for members that stand in many lines.
    private static readonly Dictionary<string, string> s_short = new() { ["on"] = TARGET, ["until"] = "waitLabel" };

    /// <summary>
    /// Begin takes the first of these that defines a name, so the order decides for a name that two
    /// of them share.
    /// </summary>
    private static readonly Type[] s_keys =
    [
        typeof(FightObjectEventScript), typeof(ExternalScriptEnum), typeof(FightObjectEventEffect), typeof(FightObjectCapacityEffect),
        typeof(FightObjectPropertyEffect), typeof(Corvane.ZEP.Fights.Boards.FightObjectPersistentFxEffect),
    ];
    /// <summary>
    /// Runs parallel to s_keys: the index of the enum that knows a key picks the table here, so
    /// both must change together.
    /// </summary>
    private static readonly string[] s_tables = ["scripts", "externalScripts", "events", "capacities", "properties", "persistentFx"];

    private readonly XElement m_dictionary = new(nameof(FightObjectScriptDictionary));
    private readonly List<(string Name, XElement Script)> m_scripts = [];

    // What came before on the way to a line, with how far it is indented and where its steps go.
    private readonly Stack<(int Indent, XElement Steps, TypeRecord? Record)> m_open = [];
    /// <summary>
    /// Set by Begin for the whole script; Add gives it to steps that have a target member but whose
    /// line names none.
    /// </summary>
    private string m_usualTarget = "";
    /// <summary>
    /// Counts from 1. Report and From both read it, so they give the right place only while Read's
    /// loop is still on that line.
    /// </summary>
    private int m_line;

    /// <summary>The scripts, and the dictionary that is named like the file.</summary>
    public IEnumerable<(string Name, MarkupFile Markup)> Read()
    {
        // Runs only as the caller enumerates. The results come after the loop, so problems in the
        // lines are reported before the first script is handed out.
        foreach (string line in Encoding.UTF8.GetString(source.Bytes).Split('\n'))
        {
            m_line++;
            // The cut is at the end, so columns of what stands before it stay right. TrimEnd also
            // takes the carriage return that splitting at \n leaves behind.
            string text = Comment().Replace(line, "").TrimEnd();
            if (text.Length == 0)
                continue;
            // A tab counts as one character, just like a space.
            int indent = text.Length - text.TrimStart().Length;
            // Before the first unindented line m_open is empty and Peek in Add would throw, hence
            // the check for a script below.
            if (indent == 0)
                Begin(Words(text));
            else if (m_scripts.Count == 0)
                Report(indent + 1, "A step must stand below a line that says when it plays");
            else
                Add(indent, Words(text));
        }
        foreach (var (name, script) in m_scripts)
            yield return (name, Place(script));
        yield return (Path.GetFileName(source.PathWithoutExtension), Place(m_dictionary));
    }

    // Colours begin with the same sign.
    [GeneratedRegex(@"(?<!\S)#(\s.*)?$")]
    private static partial Regex Comment();

    /// <summary>
    /// A word ends at white space outside quotes, so name="a b" is a single word; Words then drops
    /// the quotes but keeps the column, counted from 1, where the word began.
    /// </summary>
    [GeneratedRegex(@"(?:[^\s""]|""[^""]*"")+")]
    private static partial Regex Word();

    private static List<(string Text, int Column)> Words(string line) => [.. Word().Matches(line).Select(m => (m.Value.Replace("\"", ""), m.Index + 1))];

    /// <summary>Writes each part in a line of its own, which remembers where the author wrote it.</summary>
    private MarkupFile Place(XElement made)
    {
        var text = new StringBuilder();
        var origins = new List<(int, int)>();
        Write(made);
        var file = MarkupFile.Parse(source.Shown, Encoding.UTF8.GetBytes(text.ToString()));
        file.Origins = origins;
        return file;

        void Write(XElement e)
        {
            // An element with one attribute and no children becomes four lines: its opening, the
            // attribute, the closing bracket and the end tag. Only attributes and child elements
            // are written, not text inside an element.
            Add(e, $"<{e.Name}");
            foreach (var attribute in e.Attributes())
                Add(attribute, attribute.ToString());
            Add(e, ">");
            foreach (var child in e.Elements())
                Write(child);
            Add(e, $"</{e.Name}>");
        }

        // Has to append exactly one line and one origin per call, since the origin at index n
        // belongs to line n + 1. Line breaks within attribute values don't disturb this, as LINQ
        // to XML escapes them.
        void Add(XObject part, string line)
        {
            text.Append(line).Append('\n');
            // Parts that the code adds by itself, such as a default target, carry no origin and
            // take that of the element around them. The dictionary has none at all, so its lines
            // point to 1, 1.
            origins.Add((part.Annotation<Origin>() ?? part.Parent?.Annotation<Origin>()) is { } from ? (from.Line, from.Column) : (1, 1));
        }
    }

    private void Report(int column, string message) => report(new(source.Shown, m_line, column, message));

    private T From<T>(int column, T part) where T : XObject
    {
        part.AddAnnotation(new Origin(m_line, column));
        return part;
    }

    private void Begin(List<(string Text, int Column)> words)
    {
        // It has no parent yet, so the sequence below takes this very object and not a copy; steps
        // that Add later puts into it therefore end up in the script.
        var steps = new XElement("steps");
        bool isFree = words[0].Text == FREE;
        // Keys may be parted by commas: "A, B" makes one script named A, to which both A and B
        // lead. "script X" makes X, without any key.
        string name = words[isFree && words.Count > 1 ? 1 : 0].Text.TrimEnd(',');
        m_scripts.Add((name, From(1, new XElement(nameof(ScriptSequence), steps))));
        m_open.Clear();
        // The bottom entry has no record, which tells Add to put steps straight into this element
        // instead of looking for a list.
        m_open.Push((0, steps, null));
        // What comes is in a cell; all else is there already.
        m_usualTarget = name.EndsWith("Spawn", StringComparison.Ordinal) || name.EndsWith("Transformed", StringComparison.Ordinal) ? "Spawned" : "IsoObject";
        if (isFree)
            return;
        foreach (var (key, column) in words)
        {
            string wanted = key.TrimEnd(',');
            int kind = Array.FindIndex(s_keys, k => Enum.IsDefined(k, wanted));
            if (kind < 0)
            {
                Report(column, MarkupReader.Unknown($"Nothing in a fight is called {wanted}", wanted, s_keys.SelectMany(Enum.GetNames)));
                continue;
            }
            var table = m_dictionary.Element(s_tables[kind]);
            if (table == null)
                m_dictionary.Add(table = new(s_tables[kind]));
            table.Add(new XElement("Item", new XAttribute("key", wanted), new XAttribute("value", name)));
        }
    }

    private void Add(int indent, List<(string Text, int Column)> words)
    {
        // Whatever is indented as far as this line or further is finished. With entries at 0, 2
        // and 4, a line at 2 drops the last two and becomes a child of the script itself.
        while (m_open.Peek().Indent >= indent && m_open.Count > 1)
            m_open.Pop();
        var (_, steps, above) = m_open.Peek();
        var (word, column) = words[0];
        // Only directly below a step can a line name a list. The list is pushed without a record,
        // so deeper lines go straight into it.
        if (word.EndsWith(':') && above != null)
        {
            var list = new XElement(word[..^1]);
            steps.Add(From(column, list));
            m_open.Push((indent, list, null));
            return;
        }
        if (above != null)
        {
            // Its only list of steps needs no name.
            string? only = ListOf(above);
            if (only == null)
            {
                Report(column, $"{above.Name} has no steps, or several lists of them");
                return;
            }
            // The first child makes the list element, and later children of the same step find it
            // again here.
            var list = steps.Element(only);
            if (list == null)
                steps.Add(list = new(only));
            steps = list;
        }
        // A word that isn't in the table is taken as the instruction's own name without its
        // prefix. It then has no main member, so each value on that line needs its name.
        var (name, main, also) = s_words.GetValueOrDefault(word, (word, "", ""));
        if (TypeRecord.Find(INSTRUCTION + name) is not { } record)
        {
            var others = TypeRecord.Names.Where(static n => n.StartsWith(INSTRUCTION, StringComparison.Ordinal));
            var known = s_words.Keys.Concat(others.Select(static n => n[INSTRUCTION.Length..]));
            Report(column, MarkupReader.Unknown($"There is no step {word}", word, known));
            return;
        }
        var step = From(column, new XElement(record.Name));
        steps.Add(step);
        foreach (var (text, at) in words.Skip(1))
            Set(step, text, at, main);
        // Defaults come after the author's members, so a written value wins over them.
        foreach (string usual in also.Split(' ', StringSplitOptions.RemoveEmptyEntries))
        {
            if (step.Attribute(usual.Split('=')[0]) == null)
                step.SetAttributeValue(usual.Split('=')[0], usual.Split('=')[1]);
        }
        if (m_usualTarget.Length > 0 && record.Member(TARGET) != null && step.Attribute(TARGET) == null)
            step.SetAttributeValue(TARGET, m_usualTarget);
        // Naming a label is enough to wait for it: until=hit gives waitLabel="hit" and also
        // wait="WaitLabel", unless wait is written too.
        if (step.Attribute("waitLabel") != null && step.Attribute("wait") == null)
            step.SetAttributeValue("wait", "WaitLabel");
        // Pushed even if nothing follows; the next line that isn't deeper pops it.
        m_open.Push((indent, step, record));
    }

    private void Set(XElement step, string text, int column, string main)
    {
        int equals = text.IndexOf('=');
        // An equals sign after a bracket belongs to the value: in f(a=1) the whole text goes to
        // the main member, while x=f(a=1) still sets x.
        if (text.IndexOf('(') is >= 0 and var bracket && bracket < equals)
            equals = -1;
        string name = equals < 0 ? main : text[..equals], value = text[(equals + 1)..];
        name = s_short.GetValueOrDefault(name, name);
        // The name is empty for an unnamed value of a step without a main member. A member given
        // twice keeps its first value, also when one of them used the short name.
        if (name.Length == 0 || step.Attribute(name) != null)
        {
            Report(column, $"Write what '{text}' is, as name={text}");
            return;
        }
        if (name == "assetId")
        {
            // A bare name is put in the fight folder: "hit" becomes "event:/fight/hit". A value
            // with a colon stays as it is.
            value = value.Contains(':') ? value : "event:/fight/" + value;
            // One value may expand to several sounds; the first that is missing is reported, and
            // the attribute is added all the same.
            if (sounds != null && SoundCheck.Expand(value).Except(sounds).FirstOrDefault() is { } unknown)
                Report(column, MarkupReader.Unknown($"There is no sound {unknown}", unknown, sounds));
        }
        if (name == "effectName" && waves != null && !waves.Contains(value))
            Report(column, MarkupReader.Unknown($"The board knows no movement {value}", value, waves));
        step.Add(From(column, new XAttribute(name, value)));
    }

    private static string? ListOf(TypeRecord record)
    {
        // Base records count too, so a list that is inherited and one of its own make two, and the
        // result is null just as when there is none.
        var lists = new List<string>();
        for (var at = record; at != null; at = at.Base)
            lists.AddRange(at.Members.Where(m => m.Type == typeof(List<BaseInstruction>)).Select(m => m.Name));
        return lists.Count == 1 ? lists[0] : null;
    }

    private sealed record Origin(int Line, int Column);
}
