/*
 * Turns a controller's markup into a Controller in two steps: Prepare parses the bytes, and Make
 * walks the parsed tree, where assets can be looked up through the scope. Make goes once over the
 * root's children, and its local functions build states, behaviours and transitions from the
 * nested elements. They share the reader, the scope and the list of state names. Mistakes that are
 * checked here go to the report callback and reading goes on, so one pass can tell several.
 */
using System.Xml.Linq;

namespace Engine;

/// <summary>Controllers: Flag, Trigger, Level, Number, then State with its Go elements and behaviours, and Any.</summary>
internal sealed class ControllerKind() : AssetKind("Controller", typeof(Controller))
{
    internal override object Prepare(byte[] file, AssetEntry entry) => MarkupFile.Parse(entry.File, file);

    internal override EngineObject Make(object prepared, AssetEntry entry, AssetScope scope, Action<ContentProblem> report)
    {
        var root = ((MarkupFile)prepared).Root;
        var reader = new MarkupReader(scope, report);
        // A flag's start is read as true or false and kept as 1 or 0, because Parameter.Start is a
        // number for all kinds.
        var parameters = new List<Parameter>();
        var states = new List<ControllerState>();
        var any = new List<Transition>();
        // Gathered before the main loop, so that a Go may lead to a state that stands further
        // down.
        var names = root.Elements("State").Select(s => s.Attribute("name")?.Value).OfType<string>().ToList();
        foreach (var e in root.Elements())
        {
            // A missing name counts as an empty one. Any is handled before the name check because
            // it needs none.
            string tag = e.Name.LocalName, name = e.Attribute("name")?.Value ?? "";
            if (tag == "Any")
                any.AddRange(e.Elements("Go").Select(ReadGo));
            else if (name.Length == 0)
                reader.Report(e, $"A {tag} needs a name");
            else if (tag == "State")
                states.Add(ReadState(e, name));
            else if (Enum.TryParse(tag, out ParameterKind kind))
                parameters.Add(new(name, kind, kind == ParameterKind.Flag ? reader.Value(e, "start", false) ? 1 : 0 : reader.Value(e, "start", 0f)));
            else
                reader.Report(e, $"A Controller holds {string.Join(", ", Enum.GetNames<ParameterKind>())}, State and Any");
        }
        if (states.Count == 0)
            reader.Report(root, "A Controller needs a State");
        return new Controller(entry.Name, parameters, states, any);

        ControllerState ReadState(XElement e, string name)
        {
            string? clip = e.Attribute("clip")?.Value;
            // Stays null without a report when the scope has no such clip; the state still keeps
            // the clip's name.
            Clip? shared = null;
            if (clip != null && scope.TryFind(typeof(Clip), clip, out var found, out _))
                shared = (Clip?)found;
            var behaviours = new List<AnimatorBehaviour>();
            foreach (string behaviour in e.Attribute("behaviour")?.Value.Split((char[]?)null, StringSplitOptions.RemoveEmptyEntries) ?? [])
                ReadBehaviour(behaviour, null, e.Attribute("behaviour")!, behaviours);
            // Any child but Go is taken for a behaviour, so a misspelt Go is reported as an
            // unknown behaviour. These follow the ones from the attribute.
            foreach (var child in e.Elements().Where(c => c.Name != "Go"))
                ReadBehaviour(child.Name.LocalName, child, child, behaviours);
            return new(name, clip, reader.Value(e, "speed", 1f)) { Shared = shared, Ways = [.. e.Elements("Go").Select(ReadGo)], Behaviours = behaviours };
        }

        void ReadBehaviour(string name, XElement? fields, XObject at, List<AnimatorBehaviour> into)
        {
            if (TypeRecord.Find(name) is not { Create: not null } record || !record.Type.IsAssignableTo(typeof(AnimatorBehaviour)))
            {
                reader.Report(at, $"There is no behaviour {name}");
                return;
            }
            var behaviour = (AnimatorBehaviour)record.Create();
            // Without an element of its own, what is missing is told at the state.
            var own = fields == null ? new MarkupReader(scope, p => reader.Report(at, p.Message)) : reader;
            own.ReadMembers(behaviour, record, fields ?? new XElement(name));
            into.Add(behaviour);
        }

        Transition ReadGo(XElement e)
        {
            string to = e.Attribute("to")?.Value ?? "";
            if (!names.Contains(to))
                reader.Report((XObject?)e.Attribute("to") ?? e, $"There is no state '{to}'; there is {string.Join(", ", names)}");
            Condition[] conditions = [];
            if (e.Attribute("if") is { } given)
            {
                try
                {
                    // "level>=2 & !IsOpen" gives level, AtLeast, 2 and IsOpen, Off, 0.
                    conditions = Condition.Parse(given.Value);
                }
                catch (FormatException)
                {
                    reader.Report(given, $"'{given.Value}' is no condition; write IsOpen, !IsOpen or level>=2, joined by &");
                }
            }
            foreach (var condition in conditions)
            {
                // Searches the markup, not the parameters list, which lacks those declared after
                // this state at this point.
                if (!root.Elements().Any(p => Enum.TryParse<ParameterKind>(p.Name.LocalName, out _) && p.Attribute("name")?.Value == condition.Name))
                    reader.Report(e.Attribute("if")!, $"There is no parameter '{condition.Name}'");
            }
            // Without "after" the value is null, which is kept apart from a given 0; the 1 is no
            // default for a missing attribute.
            return new(to, conditions, e.Attribute("after") == null ? null : reader.Value(e, "after", 1f), reader.Value(e, "blend", 0f));
        }
    }
}
