/*
 * Turns the JSON of a script file into a SequenceData with its tree of steps, for
 * ScriptSequence.LoadData, which logs a failure and leaves its Data null. ReadRecord makes an
 * object and fills its members; ReadValue converts a member by its declared type and goes back to
 * ReadRecord for nested objects, so the two recurse down the file. TypeRecord supplies the classes
 * and their members.
 */
using System.Text.Json;

namespace Corvane.ZEP.Fights.Scripts;

/// <summary>
/// Reads the steps of a script from its file. Each object there begins with the name of its class; only the classes of scripts are
/// known, and anything else fails the whole file.
/// </summary>
public static class ScriptJson
{
    private const string TYPE = "$type", ASSEMBLY = ", Main";

    /// <exception cref="JsonException">It is no script.</exception>
    public static SequenceData Read(ReadOnlyMemory<byte> file)
    {
        using var json = JsonDocument.Parse(file);
        return (SequenceData)ReadRecord(typeof(SequenceData), json.RootElement);
    }

    private static object ReadRecord(Type expected, JsonElement json)
    {
        if (json.ValueKind != JsonValueKind.Object)
            throw new JsonException($"{json.ValueKind} in place of a {expected.Name}");
        TypeRecord? record = null;
        object? made = null;
        foreach (var member in json.EnumerateObject())
        {
            // Only the first member can choose the class. If it isn't the type, the expected class
            // is made and this same member is still read below as an ordinary one.
            if (made == null)
            {
                record = member.Name == TYPE ? Find(expected, member.Value.GetString()!) : TypeRecord.Of(expected);
                made = record.Create?.Invoke() ?? throw new JsonException($"A {expected.Name} must begin with its {TYPE}");
            }
            // Members that nobody knows are left out.
            if (record!.Member(AuthoredName(member.Name)) is { } known)
                known.Write(made, ReadValue(known.Type, member.Value));
        }
        // An object without members never enters the loop, so {} becomes the expected class with
        // its defaults, or fails if that can't be created.
        return made ?? TypeRecord.Of(expected).Create?.Invoke() ?? throw new JsonException($"A {expected.Name} must begin with its {TYPE}");
    }

    private static TypeRecord Find(Type expected, string name)
    {
        // "A.B, Main" is looked up as "A.B". The class found must also fit the place it is meant
        // for, or it couldn't be assigned there.
        if (!name.EndsWith(ASSEMBLY, StringComparison.Ordinal) || TypeRecord.Find(name[..^ASSEMBLY.Length]) is not { } record || !record.Type.IsAssignableTo(expected))
            throw new JsonException($"There is no {expected.Name} '{name}'");
        return record;
    }

    /// <summary>
    /// Only the first letter changes: "EventType" becomes "eventType". JSON allows an empty key,
    /// which has no first letter to change.
    /// </summary>
    private static string AuthoredName(string key) => key.Length == 0 ? key : char.ToLowerInvariant(key[0]) + key[1..];

    private static object? ReadValue(Type type, JsonElement json)
    {
        if (json.ValueKind == JsonValueKind.Null)
            return type.IsValueType ? throw new JsonException($"null in place of a {type.Name}") : null;
        // Enums are stored as numbers, and ToObject accepts one that the enum doesn't define.
        if (type.IsEnum)
            return Enum.ToObject(type, json.GetInt32());
        if (type == typeof(int))
            return json.GetInt32();
        if (type == typeof(float))
            return json.GetSingle();
        if (type == typeof(bool))
            return json.GetBoolean();
        if (type == typeof(string))
            return json.GetString();
        // Names are plain strings in the file although they are classes here, so they must be
        // caught before the branch for non-generic types, where ReadRecord refuses anything but an
        // object.
        if (type == typeof(PrefabName))
            return (PrefabName)json.GetString()!;
        if (type == typeof(ScriptName))
            return (ScriptName)json.GetString()!;
        if (type == typeof(Vector3))
            return Numbers(json, 3) is var v ? new Vector3(v[0], v[1], v[2]) : default;
        if (type == typeof(Colour))
            return Numbers(json, 4) is var c ? new Colour(c[0], c[1], c[2], c[3]) : default;
        if (type == typeof(Curve))
            return ReadCurve(json);
        if (!type.IsGenericType)
            return ReadRecord(type, json);
        // A generic type that gets here must be a list like List<T>: it is filled through IList,
        // and its first type argument is that of the items.
        var list = (IList)Activator.CreateInstance(type)!;
        foreach (var item in json.EnumerateArray())
            list.Add(ReadValue(type.GetGenericArguments()[0], item));
        return list;
    }

    private static float[] Numbers(JsonElement json, int count)
    {
        float[] numbers = [.. json.EnumerateArray().Select(n => n.GetSingle())];
        // Surplus numbers are ignored; too few fail here, before the caller indexes past the end.
        return numbers.Length >= count ? numbers : throw new JsonException($"{numbers.Length} numbers in place of {count}");
    }

    /// <summary>What it does before and after its keys doesn't matter here: it is only asked between them.</summary>
    private static Curve ReadCurve(JsonElement json)
    {
        return new([.. json.GetProperty("keys").EnumerateArray().Select(k => new CurveKey(Of(k, "time"), Of(k, "value"), Of(k, "inTangent"), Of(k, "outTangent")))]);

        // A part that a key leaves out counts as 0, while a curve without "keys" throws.
        static float Of(JsonElement key, string name) => key.TryGetProperty(name, out var number) ? number.GetSingle() : 0;
    }
}
