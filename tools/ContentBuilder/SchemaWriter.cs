/*
 * Makes an XML schema out of three sources: the types that TypeRecord knows, the templates in the
 * archives, and fixed tables for elements that have neither. Write derives a key from the code and
 * the templates, asks kept for the result under it with Make as the way to get it, and copies that
 * to the path. Make gathers one element for each name through Element, which turns names and types
 * into attributes by way of Attribute.
 */
using System.Xml.Linq;

namespace Engine.ContentBuilder;

/// <summary>Writes a schema from the classes and templates that there are, so that editors complete elements and attributes.</summary>
internal static class SchemaWriter
{
    private static readonly XNamespace s_xs = "http://www.w3.org/2001/XMLSchema";
    private static readonly string[] s_everywhere =
        ["name", "active", "layer", "style", "is", "at", "turn", "scale", "anchor", "pivot", "size", "inset"];

    // Elements that no class stands for, with their attributes.
    private static readonly Dictionary<string, string> s_others = new()
    {
        ["Template"] = "", ["Slot"] = "", ["Item"] = "key value",
        ["Styles"] = "", ["Style"] = "name from on", ["Value"] = "name is",
        ["Sprites"] = "", ["Sprite"] = "name border pivot units scale alone",
        ["Controller"] = "", ["Flag"] = "name start", ["Trigger"] = "name", ["Level"] = "name start", ["Number"] = "name start",
        ["State"] = "name clip speed behaviour", ["Any"] = "", ["Go"] = "to if after blend",
        ["Clip"] = "name seconds loop rate", ["Track"] = "on field keys ease", ["Key"] = "at value", ["Call"] = "at to with",
        ["Symbol"] = "name frames", ["Sequence"] = "name from to", ["Part"] = "name sprite symbol object at scale turn colour visible on as joint pivot frames",
        ["Puppet"] = "rig tempo spring", ["Rig"] = "rig", ["Motion"] = "name frames",
        ["Font"] = "file bold fallbacks", ["Material"] = "shader pass blending culling depthTest",
        ["Bank"] = "name", ["Event"] = "path bus pick loop files volume pitch range fade", ["Snapshot"] = "path bus volume fade",
        ["Layer"] = "name file volume pitch", ["Project"] = "", ["Drawing"] = "", ["Sorting"] = "", ["Spread"] = "folder into",
    };

    /// <param name="code">Stands for the classes. To ask them all for their members takes long.</param>
    public static void Write(string path, IReadOnlyCollection<ArchivePlan> archives, KeptFiles kept, IEnumerable<string> code)
    {
        var templates = archives.SelectMany(a => a.Assets).Where(a => a is { Entry.Kind: "Template", Markup: not null }).ToList();
        // What Make draws on has to show in this key, or a schema from before a change could be
        // copied. The templates' hashes stand for their parameters.
        string key = KeptFiles.Key([nameof(SchemaWriter), .. code, .. templates.Select(t => $"{t.Entry.Name} {t.MarkupHash}")]);
        File.Copy(kept.Find(key, () => Make(templates))!, path, overwrite: true);
    }

    private static byte[] Make(List<AssetPlan> templates)
    {
        var root = new XElement(s_xs + "schema", new XAttribute(XNamespace.Xmlns + "xs", s_xs));
        // Sorted by ordinal, so the schema keeps its order however types and templates arrive.
        // Later entries replace earlier ones, except that templates step back behind a type.
        var elements = new SortedDictionary<string, XElement>(StringComparer.Ordinal);
        foreach (string name in TypeRecord.Names)
        {
            // Leaves out types without a Create and generic ones, whose names hold a backtick that
            // XML doesn't allow. Components get the attributes of objects as well.
            if (TypeRecord.Find(name) is { Create: not null } record && !name.Contains('`'))
                elements[name] = Element(name, Members(record), record.Type.IsAssignableTo(typeof(Component)));
        }
        foreach (var template in templates)
        {
            string name = template.Entry.Name;
            // A class keeps its name against a template. The digit needs a test of its own, since
            // an NMTOKEN may begin with one, as 2nd does, and an element's name may not.
            if (System.Xml.XmlConvert.VerifyNMTOKEN(name) == name && !elements.ContainsKey(name) && !char.IsDigit(name[0]))
                elements[name] = Element(name, template.Markup!.Parameters.Keys.Select(p => (p, (Type?)typeof(string))), isObject: true);
        }
        // A null type leaves the value as free text. RemoveEmptyEntries turns an empty string into
        // no attributes instead of one without a name.
        foreach (var (name, attributes) in s_others)
            elements[name] = Element(name, attributes.Split(' ', StringSplitOptions.RemoveEmptyEntries).Select(a => (a, (Type?)null)), isObject: false);
        elements["Object"] = Element("Object", [], isObject: true);
        elements["Set"] = Element("Set", [("value", null), ("colour", null), ("texture", null)], isObject: true);
        root.Add(elements.Values);
        using var file = new MemoryStream();
        new XDocument(root).Save(file);
        return file.ToArray();
    }

    /// <summary>
    /// Goes from the class up through its bases, own members first. Element relies on that order,
    /// as it keeps the first of two equal names.
    /// </summary>
    private static IEnumerable<(string Name, Type? Type)> Members(TypeRecord? record)
    {
        for (; record != null; record = record.Base)
        {
            foreach (var member in record.Members)
                yield return (member.Name, member.Type);
            foreach (var e in record.Events)
                yield return (e.Name, null);
        }
    }

    private static XElement Element(string name, IEnumerable<(string Name, Type? Type)> members, bool isObject)
    {
        // A schema may not declare an attribute twice in one element, hence DistinctBy. Members
        // come before s_everywhere, so their type wins: an enum member called style would keep its
        // values.
        var attributes = members.Concat(isObject ? s_everywhere.Select(a => (a, (Type?)null)) : []).DistinctBy(m => m.Item1).Select(m => Attribute(m.Item1, m.Item2));
        // With lax, children that have a declaration are checked and others pass; skip lets
        // undeclared attributes pass unchecked. Mixed allows text between the children.
        return new(s_xs + "element", new XAttribute("name", name),
            new XElement(s_xs + "complexType", new XAttribute("mixed", "true"),
                new XElement(s_xs + "sequence",
                    new XElement(s_xs + "any", new XAttribute("minOccurs", "0"), new XAttribute("maxOccurs", "unbounded"), new XAttribute("processContents", "lax"))),
                attributes,
                new XElement(s_xs + "anyAttribute", new XAttribute("processContents", "skip"))));
    }

    private static XElement Attribute(string name, Type? type)
    {
        var attribute = new XElement(s_xs + "attribute", new XAttribute("name", name));
        // The values to propose: the names of an enum, yes and no for a bool. For other types and
        // null the list stays empty, and the attribute is declared without a type.
        string[] values = type == null ? [] : type.IsEnum ? Enum.GetNames(type) : type == typeof(bool) ? ["yes", "no"] : [];
        if (values.Length > 0)
        {
            // Any other text is allowed too, since a value may come from a styles file or a template's user.
            attribute.Add(new XElement(s_xs + "simpleType", new XElement(s_xs + "union", new XAttribute("memberTypes", "xs:string"),
                new XElement(s_xs + "simpleType", new XElement(s_xs + "restriction", new XAttribute("base", "xs:string"),
                    values.Distinct().Select(v => new XElement(s_xs + "enumeration", new XAttribute("value", v))))))));
        }
        return attribute;
    }
}
