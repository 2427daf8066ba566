/*
 * Puts the attributes of markup elements onto scene objects and their components, and fills in
 * what the markup leaves open. Apply offers each attribute to ApplyPlace, which handles position,
 * size and the like; the rest goes through FindField to a member or an event. Members that get
 * something are noted in m_given, by which FillByName and then FillByKind know what is still open.
 * Events wait in m_later, because Bind looks up objects that may stand further down. ReadParts
 * hands the assets a template declares to a component of its root.
 */
using System.Collections;
using System.Text.RegularExpressions;
using System.Xml.Linq;

namespace Engine;

/// <summary>Attributes: places, fields, styles and bound events.</summary>
internal sealed partial class TemplateReader
{
    /// <summary>
    /// x goes to the right and y up, so the top left corner is (0, 1). The names are matched with
    /// their case.
    /// </summary>
    private static readonly Dictionary<string, Vector2> s_anchors = new()
    {
        ["topLeft"] = new(0, 1), ["top"] = new(0.5f, 1), ["topRight"] = new(1, 1),
        ["left"] = new(0, 0.5f), ["centre"] = new(0.5f, 0.5f), ["right"] = new(1, 0.5f),
        ["bottomLeft"] = new(0, 0), ["bottom"] = new(0.5f, 0), ["bottomRight"] = new(1, 0),
    };

    [GeneratedRegex(@"^@(?<object>[^.(]*)\.((?<class>\w+)\.)?(?<operation>\w+)(\((?<value>.*)\))?$", RegexOptions.Singleline)]
    private static partial Regex Call();

    private void ApplyStyle(Placed placed, XElement e)
    {
        // The styles are applied one after another as they are named, so a later one overwrites
        // what an earlier one set.
        foreach (string name in Words(e.Attribute("style")))
        {
            var attributes = new List<(string? On, XAttribute Attribute)>();
            if (Scope.Styles.TryGet(name, attributes))
                Apply(placed, attributes);
            else
                Report(e.Attribute("style")!, Unknown($"No styles file has the style {name}", name, Scope.Styles.StyleNames));
        }
    }

    private void Apply(Placed placed, IEnumerable<(string? On, XAttribute Attribute)> attributes)
    {
        // Anchors come first, since sizes and places are measured from them.
        foreach (var (on, attribute) in attributes.OrderBy(a => a.Attribute.Name.LocalName switch { "anchor" => 0, "pivot" => 1, _ => 2 }))
        {
            string name = attribute.Name.LocalName;
            if (name is "name" or "is" or "style" || ApplyPlace(placed.Object, name, attribute))
                continue;
            // With on = "Label", "colour" becomes "Label.colour" if Label has such a member or
            // event, and FindField then adds a Label to an object that lacks one. Other names stay
            // as they are.
            if (on != null && TypeRecord.Find(on) is { } record && (record.Member(name) != null || record.Event(name) != null))
                name = $"{on}.{name}";
            ApplyField(placed, name, attribute);
        }
    }

    /// <summary>The attributes that every element has.</summary>
    private bool ApplyPlace(SceneObject o, string name, XAttribute attribute)
    {
        var rect = o.Transform as RectTransform;
        string text = name is "active" or "layer" or "at" or "turn" or "scale" || s_rectAttributes.Contains(name) ? Resolve(TextOf(attribute)) : "";
        switch (name)
        {
            case "active":
                Read(typeof(bool), text, attribute, v => o.SetActiveSilently((bool)v!));
                return true;
            case "layer":
                o.Layer = Layer(text, attribute);
                return true;
            case "at" when Numbers(2, 3) is { } n:
                // On a RectTransform the first two numbers are the anchored position and a third
                // changes only z. Elsewhere they are the local position, with z = 0 when only two
                // are given.
                if (rect is { })
                    rect.AnchoredPosition = new(n[0], n[1]);
                if (rect is null || n.Length == 3)
                    o.Transform.LocalPosition = rect is { } ? rect.LocalPosition with { Z = n[2] } : new(n[0], n[1], n.Length == 3 ? n[2] : 0);
                return true;
            case "turn" when Numbers(1, 3) is { } n:
                o.Transform.LocalEuler = n.Length == 1 ? new(0, 0, n[0]) : new(n[0], n[1], n[2]);
                return true;
            case "scale" when Numbers(1, 3) is { } n:
                o.Transform.LocalScale = n.Length == 1 ? new(n[0]) : new(n[0], n[1], n.Length == 3 ? n[2] : 1);
                return true;
            case "anchor":
                Anchor(rect!, text, attribute);
                return true;
            case "pivot" when Numbers(2, 2) is { } n:
                rect!.Pivot = new(n[0], n[1]);
                return true;
            case "size" when Numbers(2, 2) is { } n:
                rect!.SizeDelta = new(n[0], n[1]);
                return true;
            case "inset" when Numbers(1, 4) is { } n:
                // An inset is measured from the edges, which needs anchors that lie apart; anchors
                // in one point are spread over the whole parent first.
                if (rect!.AnchorMin == rect.AnchorMax)
                    Anchor(rect, "fill", attribute);
                // One number serves all sides, four are left, bottom, right, top. 8 gives the
                // offsets (8, 8) and (-8, -8): the upper right corner moves inwards by negative
                // amounts.
                rect.OffsetMin = new(n[0], n.Length == 4 ? n[1] : n[0]);
                rect.OffsetMax = new(-(n.Length == 4 ? n[2] : n[0]), -(n.Length == 4 ? n[3] : n[0]));
                return true;
            default:
                // An attribute whose numbers were wrong ends here too, since its guard gave null.
                // It counts as handled, because Numbers has reported it; with false, ApplyField
                // would look for a field of that name and complain again.
                return name is "at" or "turn" or "scale" || s_rectAttributes.Contains(name);
        }

        float[]? Numbers(int least, int most)
        {
            Span<float> numbers = stackalloc float[4];
            // The largest count is tried first, and the length of the array tells the caller which
            // form was written.
            for (int count = most; count >= least; count--)
            {
                if (Values.TryNumbers(text, numbers[..count], count))
                    return numbers[..count].ToArray();
            }
            Report(attribute, $"'{text}' is not {(least == most ? $"{least}" : $"{least} to {most}")} numbers");
            return null;
        }
    }

    /// <summary>
    /// An unknown name leaves the text as it stands, "$" and all, so that a complaint about it
    /// shows what was written.
    /// </summary>
    private string Resolve(string text) => text.StartsWith('$') ? Scope.Styles.Value(text[1..]) ?? text : text;

    private int Layer(string name, XAttribute at)
    {
        int layer = Layers.Drawing(name);
        if (layer < 0)
            Report(at, Unknown($"There is no layer {name}", name, Layers.DrawingNames));
        // An unknown layer has been reported by now and becomes 0, so that reading goes on.
        return Math.Max(layer, 0);
    }

    /// <summary>"fill", a side or a corner, which also becomes the pivot, or the fractions left, bottom, right, top.</summary>
    private void Anchor(RectTransform rect, string text, XAttribute at)
    {
        Span<float> four = stackalloc float[4];
        if (s_anchors.TryGetValue(text, out var point))
        {
            (rect.AnchorMin, rect.AnchorMax, rect.Pivot, rect.AnchoredPosition) = (point, point, point, default);
            return;
        }
        if (text == "fill")
            four = [0, 0, 1, 1];
        else if (!Values.TryNumbers(text, four, 4))
        {
            Report(at, $"'{text}' is not fill, {string.Join(", ", s_anchors.Keys)} or four numbers");
            return;
        }
        (rect.AnchorMin, rect.AnchorMax) = (new(four[0], four[1]), new(four[2], four[3]));
        rect.AnchoredPosition = default;
        // Along an axis where the anchors lie apart the size comes from the parent, so the
        // difference starts at 0; where they coincide the size is kept. 0, 1, 1, 1, a strip along
        // the top, clears the width and keeps the height.
        rect.SizeDelta = new(four[0] == four[2] ? rect.SizeDelta.X : 0, four[1] == four[3] ? rect.SizeDelta.Y : 0);
    }

    private void ApplyField(Placed placed, string name, XAttribute attribute)
    {
        if (FindField(placed, name, attribute) is not var (component, field))
            return;
        string text = TextOf(attribute);
        if (component.Record!.Member(field) is { } member)
        {
            // Noted before the text is read, so that a member with a bad value still counts as
            // given and is not reported as missing on top.
            m_given.Add((component, field));
            ReadMember(member, text, attribute, value => Write(member, component, value, attribute));
        }
        else if (text.Length > 0)
        {
            // Settled now, since m_use may be another by the time the action below runs.
            var use = OriginOf(attribute, m_use);
            var e = component.Record.Event(field)!;
            m_later.Add(() => Bind(use, component, e, text, attribute));
        }
    }

    private void ReadFieldElement(Placed placed, XElement e)
    {
        if (FindField(placed, e.Name.LocalName, e) is not var (component, field))
            return;
        if (component.Record!.Member(field) is not { } member)
        {
            Report(e, $"{field} is an event, which is bound by an attribute");
            return;
        }
        m_given.Add((component, field));
        ReadElement(member.Type, e, value => Write(member, component, value, e));
    }

    /// <summary>The component that "field" or "Class.field" belongs to; a class that the object lacks is added.</summary>
    private (Component, string)? FindField(Placed placed, string name, XObject at)
    {
        var o = placed.Object;
        int dot = name.IndexOf('.');
        // "Label.text" asks for the class Label, while a dot at the very start makes no prefix. A
        // class that has to be added stays on the object even if the field then proves unknown.
        if (dot > 0)
        {
            string owner = name[..dot];
            var component = o.Components.Find(c => c.Record!.IsNamed(owner));
            if (component is null)
            {
                if (FindComponent(owner) is not { } record)
                {
                    Report(at, Unknown($"There is no component {owner}", owner, TypeRecord.Names));
                    return null;
                }
                component = Add(placed, record);
            }
            return Checked(component, name[(dot + 1)..]);
        }
        // Without a prefix the Transform is passed over, and exactly one of the other components
        // must have the name; two owners are reported rather than chosen between.
        var owners = o.Components.Where(c => c is not Engine.Transform && Has(c, name)).ToList();
        if (owners.Count > 1 && name == "enabled")
            owners.RemoveRange(1, owners.Count - 1); // every component has it, and the first is the element's own
        if (owners.Count == 1)
            return (owners[0], name);
        // When nobody has the name, an element is compared with the component classes regardless
        // of case, an attribute with the habits in Elsewhere; only then does the general message
        // with the known names follow.
        Report(at, owners.Count > 1
            ? $"{string.Join(" and ", owners.Select(c => c.Record!.Name))} both have {name}; write {owners[0].Record!.Name}.{name}"
            : (at is XElement ? TypeRecord.Names.FirstOrDefault(n => n.Equals(name, StringComparison.OrdinalIgnoreCase)) : Elsewhere(name)) is { } ours ? $"{placed.Element.Name} has no {name}; did you mean {ours}?"
            : Unknown($"{placed.Element.Name} has no {name}", name, o.Components.SelectMany(c => MemberNames(c.Record))));
        return null;

        (Component, string)? Checked(Component component, string field)
        {
            if (Has(component, field))
                return (component, field);
            Report(at, Unknown($"{component.Record!.Name} has no {field}", field, MemberNames(component.Record)));
            return null;
        }

        static bool Has(Component c, string field) => c.Record!.Member(field) != null || c.Record.Event(field) != null;
    }

    /// <summary>Binds "@list.SetPage(2); @.PlayClick" to an event.</summary>
    private void Bind(Use use, Component source, BoundEvent e, string text, XAttribute at)
    {
        var steps = new List<Binding.Step>();
        // The text is cut before anything is matched, so a semicolon ends a call even inside
        // parentheses. A part that can't be read is reported and left out, while the others are
        // still bound in their order.
        foreach (string part in text.Split(';', StringSplitOptions.TrimEntries | StringSplitOptions.RemoveEmptyEntries))
        {
            var call = Call().Match(part);
            if (!call.Success)
            {
                Report(at, $"'{part}' is no call; write @object.Operation or @object.Operation(value)");
                continue;
            }
            if (FindObject(use, call.Groups["object"].Value, at) is { } target && ReadStep(target, e, call, at) is { } step)
                steps.Add(step);
        }
        if (steps.Count > 0)
            (source.Owner!.Bindings ??= []).Add(new(source, e, [.. steps]));
    }

    private Binding.Step? ReadStep(SceneObject target, BoundEvent e, Match call, XAttribute at)
    {
        string operation = call.Groups["operation"].Value, owner = call.Groups["class"].Value;
        // Without a class all components are candidates, and the first that has the operation
        // takes the call.
        var components = target.Components.Where(c => owner.Length == 0 || c.Record!.IsNamed(owner)).ToList();
        var component = components.Find(c => c.Record!.Callable(operation) != null);
        if (component is null)
        {
            Report(at, Unknown($"'{target.Name}' has no operation {operation}", operation, components.SelectMany(c => c.Record!.CallableNames)));
            return null;
        }
        var callable = component.Record!.Callable(operation)!;
        var value = call.Groups["value"];
        if (callable.Argument == null)
        {
            // The needless value is reported, but the step is made without it.
            if (value.Length > 0)
                Report(at, $"{operation} takes no value");
            return new(component, callable, false, null);
        }
        if (!value.Success)
        {
            // With no parentheses the event's own argument is passed on when the event runs, which
            // the true stands for; this needs an event whose argument fits the operation's type.
            if (e.Argument?.IsAssignableTo(callable.Argument) == true)
                return new(component, callable, true, null);
            Report(at, $"{operation} needs a value ({callable.Argument.Name})");
            return null;
        }
        object? given = null;
        // Single quotes around the value are stripped, so 'Hello' arrives as Hello. Unless Read
        // hands something over, given stays null, and the step is made all the same.
        Read(callable.Argument, value.Value.Trim('\''), at, v => given = v);
        return new(component, callable, false, given);
    }

    private void ReadParts(Use use)
    {
        if (use.Root == null)
            return;
        m_use = use;
        use.Parts = use.File.Parts ?? [.. use.File.PartElements.Select(e => AssetKind.Find(e.Name.LocalName)!.ReadPart(e, use.Root, this)).OfType<Asset>()];
        // Without parameters the parts are the same wherever the file is used, so they are kept
        // with it and shared. With parameters they may differ, and each use reads its own.
        if (use.File.Parameters.Count == 0)
            use.File.Parts = use.Parts;
        foreach (var part in use.Parts)
        {
            if (!GiveToRoot(use.Root, part))
                Report(use.File.PartElements[0], $"'{use.Root.Name}' has no component that takes a {part.GetType().Name}");
        }
    }

    /// <summary>A component of the root keeps the file's clips; those of the file that places it come later and replace namesakes.</summary>
    private static bool GiveToRoot(SceneObject root, Asset part)
    {
        foreach (var component in root.Components)
        {
            // Goes on to the base records, so that inherited lists are found too.
            for (var record = component.Record; record != null; record = record.Base)
            {
                foreach (var member in record.Members)
                {
                    // The first list whose items can be of the part's type takes it. Arrays are
                    // left out because they can't grow.
                    if (!member.Type.IsArray && IsCollection(member.Type) && part.GetType().IsAssignableTo(ItemType(member.Type))
                        && member.Read(component) is IList list)
                    {
                        // Backwards, since removing an item shifts those behind it.
                        for (int i = list.Count - 1; i >= 0; i--)
                        {
                            if (((Asset)list[i]!).Name == part.Name)
                                list.RemoveAt(i);
                        }
                        list.Add(part);
                        return true;
                    }
                }
            }
        }
        return false;
    }

    /// <summary>name="closeButton" fills closeButton of the nearest component above, in the same file, that has it empty.</summary>
    private void FillByName(Use use)
    {
        foreach (var placed in use.Placed)
        {
            if (placed.Name is { Length: > 0 } name)
                FillByName(placed, name);
        }
    }

    private void FillByName(Placed placed, string name)
    {
        // Begins above the object, so its own components are no candidates. A member that is
        // already given, or for which nothing fitting is found, is passed over and the search
        // climbs on.
        for (var above = placed.Above; above != null; above = above.Above)
        {
            foreach (var component in above.Own)
            {
                if (component.Record!.Member(name) is not { } member || m_given.Contains((component, name)) || !TryValue(member.Type, out object? value))
                    continue;
                // Closes the member to FillByKind and to a second object of the same name, which
                // then has to find another one further up.
                m_given.Add((component, name));
                Write(member, component, value, placed.Element);
                return;
            }
        }

        // False when the object and what is below it hold nothing of a single member's type.
        // Assets are left out, since they don't sit on objects as components do.
        bool TryValue(Type type, out object? value)
        {
            value = null;
            if (IsObject(type) && !type.IsAssignableTo(typeof(Asset)))
                value = FindOnOrBelow(placed.Object, type);
            else if (IsCollection(type) && IsObject(ItemType(type)) && !ItemType(type).IsAssignableTo(typeof(Asset)))
                value = AllBelow(placed.Object, type);
            return value != null;
        }
    }

    private static object AllBelow(SceneObject o, Type collection)
    {
        var found = new List<object?>();
        Collect(o);
        return MakeCollection(collection, found);

        void Collect(SceneObject at)
        {
            // An object's own components come before those of its children, and each child's
            // branch is finished before the next, so the list follows the order of the tree.
            found.AddRange(at.Components.Where(ItemType(collection).IsInstanceOfType));
            for (int i = 0; i < at.Transform.Count; i++)
                Collect(at.Transform[i].Owner!);
        }
    }

    /// <summary>What must be filled and still is not takes its kind from its own object or the nearest above; a list takes all below.</summary>
    private void FillByKind()
    {
        // Must come after FillByName, whose members it skips by m_given; earlier, it would report
        // as missing what a name was about to fill.
        foreach (var (component, placed) in m_placed)
        {
            for (var record = component.Record; record != null; record = record.Base)
            {
                foreach (var member in record.Members)
                {
                    if (!member.Required || m_given.Contains((component, member.Name)))
                        continue;
                    // A collection is not reported as missing: one of objects takes what is found,
                    // perhaps nothing, and one of other things starts empty.
                    if (IsCollection(member.Type))
                        member.Write(component, IsObject(ItemType(member.Type)) ? AllBelow(component.Owner!, member.Type) : MakeCollection(member.Type, []));
                    else if (FindOnOrAbove(component, member.Type) is { } found)
                        Write(member, component, found, placed.Element);
                    else
                        ReportMissing(placed, component, member);
                }
            }
        }
    }

    private static Component? FindOnOrAbove(Component of, Type type)
    {
        for (var at = of.Owner!.Transform; at is { }; at = at.Above)
        {
            foreach (var component in at.Owner!.Components)
            {
                // Without this a component that needs another of its own type would find itself.
                // Its neighbours on the same object are tried before the objects above.
                if (!ReferenceEquals(component, of) && type.IsInstanceOfType(component))
                    return component;
            }
        }
        return null;
    }

    /// <summary>What is called otherwise in most markup.</summary>
    private static string? Elsewhere(string name) => name switch
    {
        "width" or "height" => "size",
        "x" or "y" or "position" => "at",
        "rotation" or "angle" => "turn",
        "visible" => "active",
        "id" => "name",
        "src" => "sprite",
        _ => null,
    };

    /// <summary>Told where the outermost file places it, since only there it can be mended, or at the object whose name is nearly the member's.</summary>
    private void ReportMissing(Placed placed, Component component, Member member)
    {
        XElement at = placed.Element;
        string file = placed.Use.File.Root.Document!.Annotation<MarkupFile>()!.Name, where = "";
        // Climbs from each use to the one around it, so that at ends as the element in the
        // outermost file; where then names the file in which the lack arose.
        for (var use = placed.Use; use.At != null; use = use.Outer!)
        {
            at = use.At;
            where = $"{file}: ";
        }
        string text = $"{component.Record!.Name} needs {member.Name} ({member.Type.Name})";
        // Names that are members of the component themselves are left out, since they were meant
        // for those. If an object is called closeButon and closeButton is missing, the report goes
        // to that name attribute instead.
        if (FindNear(member.Name, placed.Use.Placed.Select(p => p.Name).OfType<string>().Except(MemberNames(component.Record))) is { } near)
            ReportMissing(placed.Use.Placed.Find(p => p.Name == near)!.Element.Attribute("name")!, member.Name, $"{text}, and this is called {near}; did you mean {member.Name}?", file);
        else
            ReportMissing(at, member.Name, where + text, file);
    }
}

internal sealed class TemplateKind() : AssetKind("Template", typeof(SceneObject))
{
    internal override object Prepare(byte[] file, AssetEntry entry) => MarkupFile.Parse(entry.File, file);

    internal override EngineObject Make(object prepared, AssetEntry entry, AssetScope scope, Action<ContentProblem> report)
    {
        var file = (MarkupFile)prepared;
        // Mistakes within the template go to report and leave an object to return; without a root
        // there is none, so this one throws.
        var root = TemplateReader.Read(file, scope, report)
            ?? throw new ContentException(ContentProblem.At(file.Root, "It holds no object"));
        // The asset goes by its entry's name, whatever name the markup gave the root.
        root.Name = entry.Name;
        return root;
    }
}
