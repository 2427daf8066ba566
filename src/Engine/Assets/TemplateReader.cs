/*
 * Turns a markup file into a tree of scene objects, with templates placed inside one another. Read
 * drives it in passes: BuildFile and Build recurse through the elements, while work that needs
 * later elements or parts waits in a queue that runs once the whole tree stands. Each placing of a
 * file has its own Use with its arguments, named objects and slot, and m_use is the one being
 * built. Names are thus looked up per placing, and a reference handed in by a template's user
 * keeps the scope it was written in.
 */
using System.Xml.Linq;

namespace Engine;

/// <summary>
/// Builds the tree of a template: objects, components and other templates placed in it, then the references between them, which
/// may point to later elements, and last the fields that are filled by name or by kind.
/// </summary>
internal sealed partial class TemplateReader(AssetScope scope, Action<ContentProblem> report) : MarkupReader(scope, report)
{
    private static readonly HashSet<string> s_rectAttributes = ["anchor", "pivot", "size", "inset"];

    /// <summary>
    /// A file stands before the templates placed in it. BuildFile adds to this list, so the loops
    /// over it in Read must not place another template: a list changed while it is enumerated
    /// throws.
    /// </summary>
    private readonly List<Use> m_uses = [];
    private readonly List<Action> m_later = [];
    private readonly HashSet<(Component, string)> m_given = [];
    private readonly Dictionary<Component, Placed> m_placed = [];
    /// <summary>
    /// Null until the outermost BuildFile sets it and again after that returns, as each call puts
    /// back what it found.
    /// </summary>
    private Use m_use = null!;
    private bool m_complete;

    /// <summary>The tree, never active; null when not even its first object could be made. What a look needs is checked where it is placed.</summary>
    /// <param name="written">Gets each component with the element that gives it, then those that place its template, up to the file that is read.</param>
    internal static SceneObject? Read(MarkupFile file, AssetScope scope, Action<ContentProblem> report, bool isLook = false, Action<Component, XElement[]>? written = null)
    {
        var reader = new TemplateReader(scope, report);
        var root = reader.BuildFile(new(file, null, null), null, rect: false);
        if (root == null)
            return null;
        foreach (var use in reader.m_uses)
            reader.ReadParts(use);
        // Set before the queue runs, so that a reference read by a queued action is resolved at
        // once; adding it to the list being enumerated would throw.
        reader.m_complete = true;
        foreach (var action in reader.m_later)
            action();
        foreach (var use in reader.m_uses)
            reader.FillByName(use);
        if (!isLook)
            reader.FillByKind();
        foreach (var (component, placed) in written == null ? [] : reader.m_placed)
            written!(component, [placed.Element, .. placed.Use.Places]);
        return root;
    }

    private protected override string TextOf(XAttribute attribute) => TextOf(attribute, m_use);

    /// <summary>
    /// The scope is fixed at the call, because m_use has moved on when a queued Resolve runs. If
    /// the object or the type isn't found, set is not called.
    /// </summary>
    private protected override void ReadReference(Type type, string name, XObject at, Action<object?> set)
    {
        // What the user of a template hands in speaks of the objects of the user's file.
        var use = at is XAttribute attribute ? OriginOf(attribute, m_use) : m_use;
        if (m_complete)
            Resolve();
        else
            m_later.Add(Resolve);

        void Resolve()
        {
            if (FindObject(use, name[1..], at) is not { } found)
                return;
            if (FindOnOrBelow(found, type) is { } value)
                set(value);
            else
                Report(at, $"{name} has no {type.Name} on or below it");
        }
    }

    private protected override bool TryReadPart(Type type, string name, XObject at, Action<object?> set)
    {
        var use = m_use;
        if (!use.File.PartElements.Any(p => p.Attribute("name")?.Value == name && AssetKind.Find(p.Name.LocalName)!.Type.IsAssignableTo(type)))
            return false;
        // The markup already tells that the part exists, but the part itself is fetched from the
        // queue, which runs after ReadParts has gone over each use. If none of that name is there
        // by then, set gets null.
        m_later.Add(() => set(use.Parts.Find(p => p.Name == name)));
        return true;
    }

    private SceneObject? BuildFile(Use use, Place? place, bool rect)
    {
        m_uses.Add(use);
        var objects = use.File.Root.Name == "Template" ? use.File.ObjectElements : [];
        if (objects.Count != 1)
        {
            Report(objects.Count > 1 ? objects[1] : use.File.Root, "A Template holds one object, besides its clips");
            return null;
        }
        var before = m_use;
        m_use = use;
        use.Root = Build(objects[0], null, place, rect);
        m_use = before;
        return use.Root;
    }

    private SceneObject? Build(XElement e, Placed? above, Place? place, bool rect)
    {
        var use = m_use;
        string tag = e.Name.LocalName;
        var record = FindComponent(tag);
        var added = new List<TypeRecord>();
        foreach (string name in Words(e.Attribute("is")))
        {
            if (FindComponent(name) is { } component)
                added.Add(component);
            else
                Report(e.Attribute("is")!, Unknown($"There is no component {name}", name, TypeRecord.Names));
        }
        // Settled before the object is made, since its constructor needs it. A placed template is
        // told too, so size on the placing element gives the template's root a rect even if its
        // own file asks for none.
        rect |= place?.Parent is RectTransform || e.Attributes().Any(a => s_rectAttributes.Contains(a.Name.LocalName))
            || record?.NeedsRect == true || added.Any(a => a.NeedsRect);

        Use? inner = null;
        SceneObject? o;
        if (record != null || tag == "Object")
        {
            o = new SceneObject(tag, rect, null) { Layer = place?.Parent.Owner!.Layer ?? 0 };
            place?.Put(o.Transform);
        }
        else if (Scope.FindTemplate(tag) is { } file)
        {
            // Goes outwards through the files being placed, the current one included. If A places
            // B and B places A, the second A is refused here; without this the recursion would not
            // end.
            for (var outer = use; outer != null; outer = outer.Outer)
            {
                if (outer.File == file)
                {
                    Report(e, $"{tag} would hold itself");
                    return null;
                }
            }
            inner = new(file, use, e);
            // Must come before BuildFile, which reads the inner file's attributes through these
            // arguments.
            TakeArguments(inner, e);
            o = BuildFile(inner, place, rect);
            if (o == null)
                return null;
        }
        else
        {
            Report(e, Unknown($"There is no component and no template {tag}", tag, TypeRecord.Names));
            return null;
        }

        // A template's root is recorded twice, in its own file's use and here in the placing one,
        // so each file can refer to it by its own name. The object itself ends up with the outer
        // name if one is given.
        var placed = new Placed(use, e, o, above);
        use.Placed.Add(placed);
        if (e.Attribute("name") is { } named)
            o.Name = placed.Name = TextOf(named);
        foreach (var component in record == null ? added : added.Prepend(record))
            Add(placed, component);
        ApplyStyle(placed, e);
        // Attributes taken as arguments are used up by the template and not applied to its root.
        Apply(placed, e.Attributes().Where(a => inner?.Arguments.ContainsKey(a.Name.LocalName) != true).Select(a => ((string?)null, a)));
        // Children go where the template put its Slot, otherwise to the end of its root, which -1
        // stands for.
        var into = inner?.Slot ?? new Place(o.Transform, -1);
        foreach (var child in e.Elements())
            BuildChild(child, placed, into, inner);
        return o;
    }

    private void BuildChild(XElement e, Placed parent, Place into, Use? inner)
    {
        string tag = e.Name.LocalName;
        // Fixes the position now, before later siblings are added. With A, Slot, B the parent has
        // one child here, so the index is 1; the user's C and D then go to 1 and 2, which gives A,
        // C, D, B.
        if (tag == "Slot")
            m_use.Slot = new Place(into.Parent, into.Index >= 0 ? into.Index : into.Parent.Count);
        else if (tag == "Set")
            Override(e, parent, inner);
        else if (char.IsLower(tag[0]) || tag.Contains('.'))
            ReadFieldElement(parent, e);
        else
            Build(e, parent, into, rect: false);
    }

    /// <summary>Changes an object of a placed template.</summary>
    private void Override(XElement e, Placed parent, Use? inner)
    {
        string path = e.Attribute("at")?.Value ?? "";
        if (inner == null)
        {
            Report(e, "Set changes an object of a template, so it stands in an element that places one");
            return;
        }
        if (FindBelow(parent.Object.Transform, path) is not { } target)
        {
            Report((XObject?)e.Attribute("at") ?? e, Unknown($"{parent.Element.Name} has no object '{path}'", path, NamesBelow(parent.Object.Transform)));
            return;
        }
        // The target belongs to the template, but this record goes to the file that holds the Set,
        // so a name given here can be referenced from that file.
        var placed = new Placed(m_use, e, target, parent);
        m_use.Placed.Add(placed);
        if (e.Attribute("name") is { } named)
            target.Name = placed.Name = TextOf(named);
        ApplyStyle(placed, e);
        Apply(placed, e.Attributes().Where(a => a.Name != "at").Select(a => ((string?)null, a)));
        foreach (var child in e.Elements())
            BuildChild(child, placed, new(target.Transform, -1), null);
    }

    private void TakeArguments(Use inner, XElement e)
    {
        foreach (var attribute in e.Attributes())
        {
            // The text is expanded while m_use is still the placing file's, so a value passed down
            // through several templates arrives complete.
            if (inner.File.Parameters.ContainsKey(attribute.Name.LocalName))
                inner.Arguments[attribute.Name.LocalName] = (TextOf(attribute), OriginOf(attribute, m_use), attribute);
        }
        foreach (var (name, hasDefault) in inner.File.Parameters)
        {
            if (!hasDefault && !inner.Arguments.ContainsKey(name))
                Report(e, $"{e.Name} needs {name}");
        }
    }

    /// <summary>Who hands a wrong value to a template can only change his own file.</summary>
    private protected override XObject FindGiven(XObject at)
    {
        // With text="{caption}" in a template and caption="x1" where it is placed, a wrong value
        // is reported at caption. The walk goes one placing outwards at a time and stops at a
        // literal, at a default or at an attribute of another document.
        for (var use = m_use; use != null && at is XAttribute attribute && attribute.Document == use.File.Root.Document; use = use.Outer)
        {
            var match = MarkupFile.Parameter().Match(attribute.Value);
            if (!match.Success || !use.Arguments.TryGetValue(match.Groups[1].Value, out var given))
                break;
            at = given.At;
        }
        return at;
    }

    /// <summary>The text with what the template's user set in place of "{name}" or "{name=default}".</summary>
    private static string TextOf(XAttribute attribute, Use? use)
    {
        // Group 1 is the name, group 3 the default: "Hello {who=you}" becomes "Hello Ann" with
        // who="Ann", else "Hello you". Attributes of another document stay as written.
        string text = attribute.Value;
        return text.Contains('{') && use != null && attribute.Document == use.File.Root.Document
            ? MarkupFile.Parameter().Replace(text, m => use.Arguments.TryGetValue(m.Groups[1].Value, out var given) ? given.Text : m.Groups[3].Value)
            : text;
    }

    private static Use OriginOf(XAttribute attribute, Use use)
    {
        var match = MarkupFile.Parameter().Match(attribute.Value);
        return match.Success && match.Length == attribute.Value.Length && use.Arguments.TryGetValue(match.Groups[1].Value, out var given) ? given.Of : use;
    }

    private string[] Words(XAttribute? attribute)
        => attribute == null ? [] : TextOf(attribute).Split((char[]?)null, StringSplitOptions.RemoveEmptyEntries);

    /// <summary>
    /// A type without Create can't be made from markup, so its name counts as unknown.
    /// </summary>
    private static TypeRecord? FindComponent(string name)
        => TypeRecord.Find(name) is { Create: not null } record && record.Type.IsAssignableTo(typeof(Component)) ? record : null;

    private Component Add(Placed placed, TypeRecord record)
    {
        var component = placed.Object.AddSilently(record);
        placed.Own.Add(component);
        m_placed.Add(component, placed);
        return component;
    }

    /// <summary>The file's own object of a name; the file's root without one.</summary>
    private SceneObject? FindObject(Use use, string name, XObject at)
    {
        if (name.Length == 0)
            return use.Root;
        // Only the records of one placing are searched, so two placings of a template don't clash.
        // A name used twice within one file is reported and gives null, not the first match.
        var found = use.Placed.Where(p => p.Name == name).ToList();
        if (found.Count == 1)
            return found[0].Object;
        if (found.Count > 1)
            Report(at, $"@{name} stands for {found.Count} objects");
        else
            ReportMissing(at, name, Unknown($"This file has no object @{name}", name, use.Placed.Select(p => p.Name).OfType<string>()));
        return null;
    }

    /// <summary>
    /// Goes depth first, so a match deep under the first child wins over one directly on the
    /// second.
    /// </summary>
    private static EngineObject? FindOnOrBelow(SceneObject o, Type type)
    {
        if (type == typeof(SceneObject))
            return o;
        foreach (var component in o.Components)
        {
            if (type.IsInstanceOfType(component))
                return component;
        }
        for (int i = 0; i < o.Transform.Count; i++)
        {
            if (FindOnOrBelow(o.Transform[i].Owner!, type) is { } found)
                return found;
        }
        return null;
    }

    /// <summary>
    /// Each name in "Panel/Title" may lie at any depth below the one before. The first match is
    /// final: if that Panel has no Title below it, the result is null and no other Panel is tried.
    /// </summary>
    private static SceneObject? FindBelow(Transform above, string path)
    {
        var at = above;
        foreach (string name in path.Split('/'))
        {
            if (Find(at, name) is not { } found)
                return null;
            at = found;
        }
        return at.Owner;

        static Transform? Find(Transform above, string name)
        {
            // Direct children are tried before deeper ones, so a near object wins over a
            // descendant of an earlier sibling.
            for (int i = 0; i < above.Count; i++)
            {
                if (above[i].Name == name)
                    return above[i];
            }
            for (int i = 0; i < above.Count; i++)
            {
                if (Find(above[i], name) is { } found)
                    return found;
            }
            return null;
        }
    }

    private static IEnumerable<string> NamesBelow(Transform above)
    {
        for (int i = 0; i < above.Count; i++)
        {
            yield return above[i].Name;
            foreach (string name in NamesBelow(above[i]))
                yield return name;
        }
    }

    /// <summary>Where the next object goes: the end, or a place among the others, which moves on.</summary>
    private sealed class Place(Transform parent, int index)
    {
        internal Transform Parent { get; } = parent;
        internal int Index { get; private set; } = index;

        internal void Put(Transform child)
        {
            child.Adopt(Parent);
            // A fixed place counts up with each child, which keeps them in written order; -1
            // leaves the child where Adopt put it.
            if (Index >= 0)
                child.Index = Index++;
        }
    }

    /// <summary>One placing of a template's file.</summary>
    private sealed class Use(MarkupFile file, Use? outer, XElement? at)
    {
        internal MarkupFile File { get; } = file;
        internal Use? Outer { get; } = outer;

        /// <summary>The element that places it; null for the file that is read.</summary>
        internal XElement? At { get; } = at;

        /// <summary>That element, and those that place its file in turn.</summary>
        internal IEnumerable<XElement> Places => At == null ? [] : Outer!.Places.Prepend(At);
        internal Dictionary<string, (string Text, Use Of, XAttribute At)> Arguments { get; } = [];
        internal List<Placed> Placed { get; } = [];
        internal List<Asset> Parts { get; set; } = [];
        internal SceneObject? Root { get; set; }
        internal Place? Slot { get; set; }
    }

    /// <summary>An element with its object and the components that this element gave it.</summary>
    private sealed class Placed(Use use, XElement element, SceneObject o, Placed? above)
    {
        internal Use Use { get; } = use;
        internal XElement Element { get; } = element;
        internal SceneObject Object { get; } = o;
        internal Placed? Above { get; } = above;
        internal List<Component> Own { get; } = [];
        internal string? Name { get; set; }
    }
}
