/*
 * Turns JSON tokens into values, lists and records for RecordJson, with error messages meant for
 * the people who write the files. A method here expects the reader on the first token of its value
 * and leaves it on the last, so the caller takes the next step. Record picks the class, from
 * "$type" or from the type asked for, creates the object with its defaults and lets its RecordType
 * fill in one key after another. Anything unfitting ends in a RecordException, to which RecordJson
 * adds the line.
 */
using System.Text;
using System.Text.Json;

namespace com.corvane.zep.data;

/// <summary>
/// Func has no ref parameters, and a reader passed by value would be a copy whose progress the
/// caller never sees.
/// </summary>
internal delegate T ReadValue<out T>(ref Utf8JsonReader json);

/// <summary>Reads the value that the reader stands on.</summary>
internal static class RecordReader
{
    // The longest name of a class is far shorter; a longer text is no class.
    private const int MAX_NAME = 200;

    /// <summary>
    /// The token type is checked first because TryGetInt32 throws InvalidOperationException on
    /// anything but a number, which RecordJson would report as a bad text. 1.5 and 2147483648 fail
    /// in the second test.
    /// </summary>
    public static int Int(ref Utf8JsonReader json)
        => json.TokenType == JsonTokenType.Number && json.TryGetInt32(out int value) ? value : throw Unexpected(ref json, "a whole number");

    public static uint UInt(ref Utf8JsonReader json)
        => json.TokenType == JsonTokenType.Number && json.TryGetUInt32(out uint value) ? value : throw Unexpected(ref json, "the number of an identifier");

    public static float Float(ref Utf8JsonReader json)
        => json.TokenType == JsonTokenType.Number && json.TryGetSingle(out float value) ? value : throw Unexpected(ref json, "a number");

    public static bool Bool(ref Utf8JsonReader json)
        => json.TokenType is JsonTokenType.True or JsonTokenType.False ? json.GetBoolean() : throw Unexpected(ref json, "true or false");

    /// <summary>
    /// TryGetGuid takes only the form with hyphens and without braces.
    /// </summary>
    public static Guid Guid(ref Utf8JsonReader json)
        => json.TokenType == JsonTokenType.String && json.TryGetGuid(out var value) ? value : throw Unexpected(ref json, "a GUID");

    public static string Text(ref Utf8JsonReader json)
        => json.TokenType == JsonTokenType.String ? json.GetString()! : throw Unexpected(ref json, "a text");

    public static string? OptionalText(ref Utf8JsonReader json) => json.TokenType == JsonTokenType.Null ? null : Text(ref json);

    public static void Fill<T>(List<T> list, ref Utf8JsonReader json, ReadValue<T> item)
    {
        // Drops the items a new record has by default, so the file's list replaces them; null in
        // the file means an empty list.
        list.Clear();
        if (json.TokenType == JsonTokenType.Null)
            return;
        if (json.TokenType != JsonTokenType.StartArray)
            throw Unexpected(ref json, "a list");
        while (json.Read() && json.TokenType != JsonTokenType.EndArray)
            list.Add(item(ref json));
    }

    public static T? OptionalRecord<T>(ref Utf8JsonReader json) where T : class => json.TokenType == JsonTokenType.Null ? null : Record<T>(ref json);

    public static T Record<T>(ref Utf8JsonReader json) where T : class
    {
        // Authors write a number that never changes as such.
        if (typeof(T) == typeof(DynamicValue) && json.TokenType == JsonTokenType.Number)
            return (T)(object)new ConstIntegerValue(Int(ref json));
        if (json.TokenType != JsonTokenType.StartObject)
            throw Unexpected(ref json, $"an object for {typeof(T).Name}");
        // Steps to the first key, or to the closing brace: {} gives a record with nothing but
        // defaults.
        json.Read();
        var type = Declared<T>.Type;
        // Only the first key is looked at, since the object must exist before another key can be
        // stored; a later "$type" is handled like any other key.
        if (json.TokenType == JsonTokenType.PropertyName && json.ValueTextEquals("$type"u8))
        {
            json.Read();
            type = Named<T>(ref json);
            json.Read();
        }
        if (type.Create == null)
            throw new RecordException(type.Type == typeof(object) ? "its first key must be \"$type\", which says what it is"
                : $"{type.Type.Name} has several kinds: its first key must be \"$type\"");

        object record = type.Create();
        while (json.TokenType == JsonTokenType.PropertyName)
        {
            int length = json.ValueIsEscaped ? json.GetString()!.Length : json.ValueSpan.Length;
            // A key the class doesn't know is passed over with its whole value, without an error.
            if (!type.Read(record, length, ref json))
                json.Skip();
            json.Read();
        }
        return (T)record;
    }

    private static RecordType Named<T>(ref Utf8JsonReader json)
    {
        if (json.TokenType != JsonTokenType.String)
            throw Unexpected(ref json, "the name of a class");
        // Records of a kind mostly come in rows, and comparing is cheaper than looking up.
        var latest = Declared<T>.Latest;
        // Needs no check against T: Latest is T's own type or one that passed the check below.
        if (json.ValueTextEquals(latest.FullName))
            return latest;
        Span<char> name = stackalloc char[MAX_NAME];
        // Decoding never gives more chars than there were bytes, so a name within the limit fits
        // the buffer.
        name = json.ValueSpan.Length <= MAX_NAME ? name[..json.CopyString(name)] : [];
        var type = RecordType.Find(name) ?? throw Unknown(json.GetString()!, typeof(T));
        if (!typeof(T).IsAssignableFrom(type.Type))
            throw new RecordException($"{type.Type.Name} is no {typeof(T).Name}");
        return Declared<T>.Latest = type;
    }

    private static RecordException Unexpected(ref Utf8JsonReader json, string expected)
    {
        // For "12" where a whole number is due, the hint is to drop the quotes; for a word without
        // a final digit it is to look in the tables. A GUID belongs in quotes, so it gets no such
        // hint.
        bool isText = json.TokenType == JsonTokenType.String;
        string found = json.TokenType switch
        {
            JsonTokenType.String => $"the text \"{json.GetString()}\"",
            JsonTokenType.StartObject => "an object",
            JsonTokenType.StartArray => "a list",
            JsonTokenType.Null => "nothing",
            _ => Encoding.UTF8.GetString(json.ValueSpan),
        };
        // What was only put into quotes by mistake.
        bool isQuoted = isText && json.GetString() is { Length: > 0 } text && (char.IsAsciiDigit(text[^1]) || text is "true" or "false") && !expected.Contains("GUID");
        return new($"{found} in place of {expected}{(isQuoted ? "; write it without quotes" : isText && expected == "a whole number" && json.ValueSpan.Length > 0 ? $"; ./dev tables {json.GetString()} tells it" : "")}");
    }

    private static RecordException Unknown(string name, Type wanted)
    {
        // Cuts off an assembly and the namespaces: "a.b.QuestData, c" becomes QuestData.
        string simple = name.Split(',')[0].Split('.')[^1];
        if (RecordType.All.FirstOrDefault(t => t.Type.Name == simple) is { } meant && wanted.IsAssignableFrom(meant.Type))
            return new($"write the class with all its names: \"{Encoding.ASCII.GetString(meant.FullName)}\"");
        return new($"there is no class {simple}")
        {
            Misspelt = simple, Known = [.. RecordType.All.Where(t => t.Create != null && wanted.IsAssignableFrom(t.Type)).Select(t => t.Type.Name)],
        };
    }

    private static class Declared<T>
    {
        public static readonly RecordType Type = RecordType.Of(typeof(T));
        /// <summary>
        /// Must stand after Type, as static fields are initialised in the order of the text; before
        /// it, Latest would start as null.
        /// </summary>
        public static RecordType Latest = Type;
    }
}
