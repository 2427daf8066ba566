using System.Collections;
using System.Xml.Linq;

namespace Engine;

/// <summary>A field that holds the name of an asset, which code loads itself. The name is checked when content is built.</summary>
public interface IAssetName
{
    string Asset { get; set; }

    /// <summary>What kind of asset the name stands for.</summary>
    Type Kind { get; }
}

/// <summary>Fills authored members from XML: attributes for single values, child elements for lists, maps and records.</summary>
internal class MarkupReader(AssetScope scope, Action<ContentProblem> report)
{
    private protected const string ITEM = "Item";

    internal AssetScope Scope { get; } = scope;

    internal void Report(XObject at, string message)
    {
        var given = FindGiven(at);
        var problem = ContentProblem.At(given, message);
        // What is handed to a template is one mistake, however many of its attributes are made of it.
        report(given == at ? problem : problem with { Missing = (problem.File, $"{problem.Line},{problem.Column}") });
    }

    /// <param name="at">Where it is missed.</param>
    /// <param name="name">What nothing in the file is called.</param>
    /// <param name="message">For the author.</param>
    /// <param name="file">Which file, if not that of the place.</param>
    internal void ReportMissing(XObject at, string name, string message, string? file = null)
    {
        var problem = ContentProblem.At(FindGiven(at), message);
        report(problem with { Missing = (file ?? problem.File, name) });
    }

    /// <summary>Where a text was written that has come here from another place.</summary>
    private protected virtual XObject FindGiven(XObject at) => at;

    /// <summary>Fills an object's members from an element's attributes and children.</summary>
    internal void ReadMembers(object owner, TypeRecord record, XElement e, string? except = null)
    {
        Member? items = null;
        foreach (var attribute in e.Attributes())
        {
            string name = attribute.Name.LocalName;
            if (name == except)
                continue;
            if (record.Member(name) is { } member)
                ReadMember(member, TextOf(attribute), attribute, value => Write(member, owner, value, attribute));
            else
                Report(attribute, Unknown($"{record.Name} has no {name}", name, MemberNames(record)));
        }
        foreach (var child in e.Elements())
        {
            string name = child.Name.LocalName;
            var member = name == ITEM ? OnlyCollection(record) : record.Member(name);
            if (member == null)
            {
                Report(child, Unknown($"{record.Name} has no {name}", name, MemberNames(record)));
                continue;
            }
            if (name == ITEM)
            {
                items = member;
                ReadElement(member.Type, e, value => Write(member, owner, value, e));
                break;
            }
            ReadElement(member.Type, child, value => Write(member, owner, value, child));
        }
        for (var at = record; at != null; at = at.Base)
        {
            foreach (var member in at.Members)
            {
                if (!member.Required || member == items || (member.Name != except && e.Attribute(member.Name) != null) || e.Element(member.Name) != null)
                    continue;
                if (IsCollection(member.Type))
                    member.Write(owner, MakeCollection(member.Type, []));
                else
                    Report(e, $"{record.Name} needs {member.Name} ({member.Type.Name})");
            }
        }
    }

    /// <summary>
    /// The value of a member when its text alone tells it. False for what refers to something or stands for a layer, and for every mistake.
    /// </summary>
    internal static bool TryPlain(Member member, string text, out object? value)
    {
        value = null;
        return !IsLayer(member) && TryPlain(member.Type, text, out value);
    }

    /// <summary>Reads the value of a member, which may be an int that stands for a sorting layer and is written as its name.</summary>
    private protected void ReadMember(Member member, string text, XObject at, Action<object?> set)
    {
        if (!IsLayer(member))
            Read(member.Type, text, at, set);
        else if (Layers.Sorting(text) is >= 0 and int layer)
            set(layer);
        else
            Report(at, Unknown($"There is no sorting layer {text}", text, Layers.SortingNames));
    }

    /// <summary>
    /// Reads a value that is written as text. It is handed on at once, or later when it stands for an object that may not be there yet.
    /// </summary>
    internal void Read(Type type, string text, XObject at, Action<object?> set)
    {
        string given = text;
        if (text.StartsWith('$'))
        {
            if (Scope.Styles.Value(text[1..]) is not { } value)
            {
                ReportMissing(at, text, Near($"No styles file has the value {text}", text, Scope.Styles.ValueNames.Select(static n => "$" + n)), "");
                return;
            }
            text = value;
        }
        if (text == "none" && (!type.IsValueType || Nullable.GetUnderlyingType(type) != null) && type != typeof(string))
            set(null);
        else if (IsCollection(type) && !IsMap(type))
            ReadWords(type, text, at, set);
        else if (IsObject(type))
            ReadObject(type, text, at, set);
        else if (type.IsAssignableTo(typeof(IAssetName)))
            ReadAssetName(type, text, at, set);
        else if (Values.TryParse(type, text, out object? value))
            set(value);
        else if (given == text || !text.StartsWith('#') || Colour.TryParse(text, out _)) // the styles file has been told of a colour that is none
            Report(at, Refuse(type, text));
    }

    /// <summary>Long lists are only for who isn't near.</summary>
    private static string Refuse(Type type, string text)
    {
        if (!Values.Knows(type))
            return $"A {type.Name} is written as a child element";
        string unknown = $"There is no {type.Name} '{text}'";
        return type.IsEnum && Near(unknown, text, Enum.GetNames(type)) is var near && near != unknown ? near : $"'{text}' is not {Values.Form(type)}";
    }

    /// <summary>The value of an attribute that may be left out.</summary>
    internal T Value<T>(XElement e, string attribute, T otherwise)
    {
        if (e.Attribute(attribute) is { } given)
            Read(typeof(T), TextOf(given), given, value => otherwise = (T)value!);
        return otherwise;
    }

    /// <summary>Reads a list, a map, a record or a single value that is written as an element.</summary>
    internal void ReadElement(Type type, XElement e, Action<object?> set)
    {
        if (IsMap(type))
            ReadMap(type, e, set);
        else if (IsCollection(type))
            ReadItems(type, e, set);
        else if (IsRecord(type))
            ReadRecord(type, e.Elements().FirstOrDefault() is { } inner && IsClassOf(inner, type) ? inner : e, null, set);
        else
            ReadText(type, e, set);
    }

    /// <summary>An object of the file; templates know them.</summary>
    private protected virtual void ReadReference(Type type, string name, XObject at, Action<object?> set)
        => Report(at, $"'{name}' stands for an object, which only templates have");

    /// <summary>An asset that stands in the file itself; templates have such.</summary>
    private protected virtual bool TryReadPart(Type type, string name, XObject at, Action<object?> set) => false;

    /// <summary>The text of an attribute, where a template may have put in what its user sets.</summary>
    private protected virtual string TextOf(XAttribute attribute) => attribute.Value;

    private protected void Write(Member member, object owner, object? value, XObject at)
    {
        try
        {
            member.Write(owner, value);
        }
        catch (Exception e) when (e is not OutOfMemoryException)
        {
            Report(at, $"{member.Name} can't take this value: {e.Message}");
        }
    }

    /// <summary>Whether a type stands for something that is referred to rather than written down.</summary>
    private protected static bool IsObject(Type type)
        => type.IsAssignableTo(typeof(EngineObject)) || (type.IsInterface && type.IsAssignableTo(typeof(IComponent)));

    private protected static bool IsCollection(Type type) => type.IsArray || IsGeneric(type, typeof(List<>)) || IsMap(type);

    private protected static Type ItemType(Type collection) => collection.IsArray ? collection.GetElementType()! : collection.GetGenericArguments()[^1];

    private protected static object MakeCollection(Type type, IReadOnlyList<object?> items)
    {
        if (!type.IsArray)
        {
            object made = Activator.CreateInstance(type)!;
            if (made is IList list)
            {
                foreach (object? item in items)
                    list.Add(item);
            }
            return made;
        }
        var array = Array.CreateInstance(type.GetElementType()!, items.Count);
        for (int i = 0; i < items.Count; i++)
            array.SetValue(items[i], i);
        return array;
    }

    /// <summary>A message with what was probably meant.</summary>
    internal static string Unknown(string message, string name, IEnumerable<string> known)
    {
        var all = known.Distinct().ToList();
        string guess = Near(message, name, all);
        return guess == message && all.Count is > 0 and <= 12 ? $"{message}; there is {string.Join(", ", all)}" : guess;
    }

    /// <summary>The message, with a proposal where one name is nearly the same.</summary>
    internal static string Near(string message, string name, IEnumerable<string> known)
        => FindNear(name, known) is { } near ? $"{message}; did you mean {near}?" : message;

    private protected static string? FindNear(string name, IEnumerable<string> known)
        => known.MinBy(k => Distance(k, name)) is { } near && Distance(near, name) <= Math.Max(2, name.Length / 3) ? near : null;

    private protected static IEnumerable<string> MemberNames(TypeRecord? record)
    {
        for (; record != null; record = record.Base)
        {
            foreach (var member in record.Members)
                yield return member.Name;
            foreach (var e in record.Events)
                yield return e.Name;
        }
    }

    private static bool IsMap(Type type) => IsGeneric(type, typeof(Dictionary<,>));

    private static bool IsGeneric(Type type, Type definition) => type.IsGenericType && type.GetGenericTypeDefinition() == definition;

    private static bool IsRecord(Type type) => !IsObject(type) && !type.IsAssignableTo(typeof(IAssetName)) && TypeRecord.Known(type) != null;

    private static bool IsClassOf(XElement e, Type type)
        => e.Name != ITEM && TypeRecord.Find(e.Name.LocalName) is { } record && record.Type.IsAssignableTo(type);

    /// <summary>The member that a record's items belong to when they stand in it without a name.</summary>
    private static Member? OnlyCollection(TypeRecord record)
    {
        Member? only = null;
        for (var at = record; at != null; at = at.Base)
        {
            foreach (var member in at.Members)
            {
                if (!IsCollection(member.Type))
                    continue;
                if (only != null)
                    return null;
                only = member;
            }
        }
        return only;
    }

    private static bool IsLayer(Member member) => member.Type == typeof(int) && member.Name.Contains("sortingLayer", StringComparison.OrdinalIgnoreCase);

    private static bool TryPlain(Type type, string text, out object? value)
    {
        value = null;
        if (text.StartsWith('$') || text == "none")
            return false;
        if (Values.TryParse(type, text, out value))
            return true;
        if (type.IsAssignableTo(typeof(IAssetName)))
        {
            value = MakeAssetName(type, text);
            return true;
        }
        if (!IsCollection(type) || IsMap(type))
            return false;
        string[] words = Words(text);
        object?[] items = new object?[words.Length];
        for (int i = 0; i < words.Length; i++)
        {
            if (!TryPlain(ItemType(type), words[i], out items[i]))
                return false;
        }
        value = MakeCollection(type, items);
        return true;
    }

    private static string[] Words(string text) => text.Split((char[]?)null, StringSplitOptions.RemoveEmptyEntries);

    private static IAssetName MakeAssetName(Type type, string text)
    {
        var named = (IAssetName)TypeRecord.Of(type).Create!();
        named.Asset = text;
        return named;
    }

    private void ReadWords(Type type, string text, XObject at, Action<object?> set)
    {
        string[] words = Words(text);
        ReadAll(type, words.Length, (i, put) => Read(ItemType(type), words[i], at, put), set);
    }

    private void ReadItems(Type type, XElement e, Action<object?> set)
    {
        var items = e.Elements().ToList();
        if (e.Attribute("value") is { } value)
            ReadWords(type, TextOf(value), value, set);
        else if (items.Count == 0 && e.Value.Length > 0)
            ReadWords(type, e.Value, e, set);
        else
            ReadAll(type, items.Count, (i, put) => ReadItem(ItemType(type), items[i], null, put), set);
    }

    /// <summary>Hands on the collection each time that one of its items comes late.</summary>
    private static void ReadAll(Type type, int count, Action<int, Action<object?>> read, Action<object?> set)
    {
        object?[] items = new object?[count];
        var itemType = ItemType(type);
        if (itemType.IsValueType && Nullable.GetUnderlyingType(itemType) == null)
            Array.Fill(items, System.Runtime.CompilerServices.RuntimeHelpers.GetUninitializedObject(itemType));
        bool complete = false;
        for (int i = 0; i < count; i++)
        {
            int place = i;
            read(i, value =>
            {
                items[place] = value;
                if (complete)
                    set(MakeCollection(type, items));
            });
        }
        complete = true;
        set(MakeCollection(type, items));
    }

    private void ReadMap(Type type, XElement e, Action<object?> set)
    {
        var map = (IDictionary)Activator.CreateInstance(type)!;
        foreach (var item in e.Elements())
        {
            if (item.Attribute("key") is not { } key)
            {
                Report(item, "An item of a map needs a key");
                continue;
            }
            Read(type.GetGenericArguments()[0], TextOf(key), key, k =>
            {
                if (map.Contains(k!))
                    Report(key, $"The key {key.Value} stands here twice");
                ReadItem(ItemType(type), item, "key", v => map[k!] = v);
            });
        }
        set(map);
    }

    private void ReadItem(Type type, XElement e, string? except, Action<object?> set)
    {
        if (IsRecord(type))
            ReadRecord(type, e, except, set);
        else if (IsCollection(type))
            ReadElement(type, e, set);
        else
            ReadText(type, e, set);
    }

    private void ReadText(Type type, XElement e, Action<object?> set)
    {
        foreach (var other in e.Attributes().Where(a => a.Name.LocalName is not ("value" or "key")))
            Report(other, $"A {type.Name} has no {other.Name}; it is written as value=\"...\"");
        if (e.Attribute("value") is { } value)
            Read(type, TextOf(value), value, set);
        else
            Read(type, type == typeof(string) ? e.Value : e.Value.Trim(), e, set);
    }

    /// <summary>The element is named like a field, "Item", or like a class derived from the expected one.</summary>
    private void ReadRecord(Type type, XElement e, string? except, Action<object?> set)
    {
        var record = IsClassOf(e, type) ? TypeRecord.Find(e.Name.LocalName)! : TypeRecord.Of(type);
        if (record.Create == null)
        {
            Report(e, $"Here stands one of the classes derived from {type.Name}");
            return;
        }
        object made = record.Create();
        ReadMembers(made, record, e, except);
        set(made);
    }

    private void ReadObject(Type type, string text, XObject at, Action<object?> set)
    {
        if (text.StartsWith('@'))
        {
            ReadReference(type, text, at, set);
            return;
        }
        if (TryReadPart(type, text, at, set))
            return;
        bool isAsset = AssetType(type) == type;
        if (!Scope.TryFind(AssetType(type), text, out var asset, out string? problem))
            Report(at, problem!);
        else if (isAsset || asset is not SceneObject template)
            set(asset);
        else if (template.Components.Find(c => c.GetType().IsAssignableTo(type)) is { } component)
            set(component);
        else
            Report(at, $"The template {text} has no {type.Name}");
    }

    private void ReadAssetName(Type type, string text, XObject at, Action<object?> set)
    {
        var named = MakeAssetName(type, text);
        if (text.Length > 0 && Scope.CheckName(AssetType(named.Kind), text) is { } problem)
            Report(at, problem);
        set(named);
    }

    /// <summary>A component stands for the template that carries it.</summary>
    private static Type AssetType(Type type) => type.IsAssignableTo(typeof(Asset)) ? type : typeof(SceneObject);

    private static int Distance(string a, string b)
    {
        Span<int> row = stackalloc int[b.Length + 1];
        for (int j = 0; j <= b.Length; j++)
            row[j] = j;
        for (int i = 1; i <= a.Length; i++)
        {
            int corner = row[0];
            row[0] = i;
            for (int j = 1; j <= b.Length; j++)
            {
                int change = corner + (char.ToUpperInvariant(a[i - 1]) == char.ToUpperInvariant(b[j - 1]) ? 0 : 1);
                corner = row[j];
                row[j] = Math.Min(change, Math.Min(row[j], row[j - 1]) + 1);
            }
        }
        return row[b.Length];
    }
}
