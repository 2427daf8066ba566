/*
 * Turns records into JSON and back with the forward-only reader and writer of System.Text.Json.
 * Parse places the reader on the first token and hands it to a read delegate; a delegate starts on
 * the first token of its value and must leave the reader on the last, since the loops over members
 * and elements simply read on from there. Begin, Next and Is step through an object, and the typed
 * readers check the token before they take a value. Failures of reading come out of Parse as an
 * ApiException. For writing, records write themselves, and a converter lets the general serializer
 * hand records back to that same code.
 */
using System.Globalization;
using System.Text;
using System.Text.Encodings.Web;
using System.Text.Json;
using System.Text.Json.Serialization;

namespace Com.Corvane.Velor.Client.Corvane.Client;

/// <summary>Reads one value; the reader stands on its first token.</summary>
public delegate T? JsonReader<T>(ref Utf8JsonReader json);

/// <summary>A record of the web API.</summary>
public interface IRecord
{
    /// <summary>
    /// Must write one complete value, since it is also called in the middle of a list or of another
    /// record.
    /// </summary>
    void Write(Utf8JsonWriter json);
}

/// <summary>
/// The type parameter is the record itself, so that Parse can call T.Read without an instance or
/// reflection.
/// </summary>
public interface IRecord<TSelf> : IRecord where TSelf : class, IRecord<TSelf>
{
    /// <summary>Unknown members are passed over, missing ones keep their defaults, and nothing is required.</summary>
    static abstract TSelf? Read(ref Utf8JsonReader json);
}

/// <summary>Records and their values as JSON.</summary>
public static class RecordJson
{
    /// <summary>
    /// Matches the direct writer: the same relaxed escaping, and NaN and the infinities as quoted
    /// names. Kept in a static field because the serializer caches its type information in the
    /// options.
    /// </summary>
    private static readonly JsonSerializerOptions s_any = new()
    {
        Converters = { new RecordConverter() },
        Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping,
        NumberHandling = JsonNumberHandling.AllowNamedFloatingPointLiterals,
    };

    /// <summary>A record from its JSON, such as the body of a refused call; fails with an <see cref="ApiException"/>.</summary>
    public static T? Parse<T>(string json) where T : class, IRecord<T> => Parse<T>(json, T.Read);

    internal static T? Parse<T>(string text, JsonReader<T> read)
    {
        try
        {
            // A blank text counts as null where T can be null. For a plain value type such as int
            // it is an error, thrown inside the try so that it is converted like the others.
            if (string.IsNullOrWhiteSpace(text))
                return default(T) is null ? default : throw new JsonException("The answer is empty.");
            var json = new Utf8JsonReader(Encoding.UTF8.GetBytes(text));
            // A new reader stands before the first token, but the delegates expect to stand on it.
            json.Read();
            var value = read(ref json);
            json.Read(); // fails when something follows
            return value;
        }
        catch (Exception e) when (e is JsonException or FormatException or InvalidOperationException)
        {
            throw new ApiException(500, e.Message);
        }
    }

    internal static string Write(IRecord record, bool indented)
    {
        using var bytes = new MemoryStream();
        // The inner using flushes the writer before the bytes are taken; without it the end of the
        // text would be missing. The fixed line break keeps indented output the same on every
        // platform.
        using (var json = new Utf8JsonWriter(bytes, new() { Indented = indented, NewLine = "\n", Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping }))
            record.Write(json);
        // GetBuffer returns the whole array with its spare room, so the length limits what is
        // decoded.
        return Encoding.UTF8.GetString(bytes.GetBuffer(), 0, (int)bytes.Length);
    }

    /// <summary>
    /// Serializes by the runtime type, as the declared type object would say nothing about the
    /// members. Records, also those inside lists, go through RecordConverter.
    /// </summary>
    internal static string WriteAny(object value) => JsonSerializer.Serialize(value, value.GetType(), s_any);

    /// <summary>
    /// False means null, for which the caller returns null itself. True leaves the reader on the
    /// opening brace, ready for Next.
    /// </summary>
    internal static bool Begin(ref Utf8JsonReader json) => json.TokenType switch
    {
        JsonTokenType.Null => false,
        JsonTokenType.StartObject => true,
        _ => throw Unexpected(ref json, "an object"),
    };

    /// <summary>Moves on to the next member's name; false at the end of the object.</summary>
    internal static bool Next(ref Utf8JsonReader json) => json.Read() && json.TokenType == JsonTokenType.PropertyName;

    internal static int NameLength(ref Utf8JsonReader json) => json.ValueIsEscaped ? json.GetString()!.Length : json.ValueSpan.Length;

    /// <summary>Moves on to the value when the member bears the name.</summary>
    internal static bool Is(ref Utf8JsonReader json, ReadOnlySpan<byte> name) => json.ValueTextEquals(name) && json.Read();

    /// <summary>However it is written: "12.0" is whole, too.</summary>
    internal static long Long(ref Utf8JsonReader json)
    {
        // Numbers in quotes are not accepted.
        if (json.TokenType == JsonTokenType.Number)
        {
            if (json.TryGetInt64(out long value))
                return value;
            // Reached by forms such as 12.0 or 1.2e1, both read as 12, while 12.5 is refused.
            // Decimal holds every long exactly, which double does not. The range is checked before
            // the cast because an OverflowException would slip past the filter in Parse.
            if (json.TryGetDecimal(out decimal number) && number == decimal.Truncate(number) && number is >= long.MinValue and <= long.MaxValue)
                return (long)number;
        }
        throw Unexpected(ref json, "an integer");
    }

    /// <summary>
    /// Goes through Long, so 12.0 works here too; 3000000000 is whole but out of range and is
    /// refused.
    /// </summary>
    internal static int Int(ref Utf8JsonReader json) => Long(ref json) is >= int.MinValue and <= int.MaxValue and var value ? (int)value : throw Unexpected(ref json, "an integer");

    /// <summary>
    /// The three quoted names are the counterpart of what the float writer produces; any other
    /// quoted text, even "1.5", is refused.
    /// </summary>
    internal static float Float(ref Utf8JsonReader json) => json.TokenType switch
    {
        JsonTokenType.Number => json.GetSingle(),
        JsonTokenType.String when json.ValueTextEquals("NaN"u8) => float.NaN,
        JsonTokenType.String when json.ValueTextEquals("Infinity"u8) => float.PositiveInfinity,
        JsonTokenType.String when json.ValueTextEquals("-Infinity"u8) => float.NegativeInfinity,
        _ => throw Unexpected(ref json, "a number"),
    };

    /// <summary>
    /// Checks the token first so that a wrong one is reported with its position.
    /// </summary>
    internal static bool Flag(ref Utf8JsonReader json)
        => json.TokenType is JsonTokenType.True or JsonTokenType.False ? json.GetBoolean() : throw Unexpected(ref json, "true or false");

    /// <summary>Some texts, such as ids, may come as numbers.</summary>
    internal static string? Text(ref Utf8JsonReader json) => json.TokenType switch
    {
        JsonTokenType.Null => null,
        JsonTokenType.String => json.GetString(),
        JsonTokenType.Number => Encoding.UTF8.GetString(json.ValueSpan),
        _ => throw Unexpected(ref json, "a text"),
    };

    /// <summary>"Z" gives universal time, an offset local time, neither an unspecified one.</summary>
    internal static DateTime Date(ref Utf8JsonReader json)
        => json.TokenType == JsonTokenType.String && (json.TryGetDateTime(out var value)
            || DateTime.TryParseExact(json.GetString(), "yyyy-MM-dd'T'HH:mm:ss.FFFFFFFzzz", CultureInfo.InvariantCulture, DateTimeStyles.None, out value)) // "+0200"
                ? value
                : throw Unexpected(ref json, "a date");

    /// <summary>
    /// Reads a flat object; a nested object or list as a value is refused by Text. Numbers keep
    /// their spelling, so 12.50 becomes "12.50". A repeated name keeps its first place but takes
    /// the last value: a=1, b=2, a=3 gives a=3, b=2.
    /// </summary>
    internal static OrderedDictionary<string, string?>? Map(ref Utf8JsonReader json)
    {
        if (!Begin(ref json))
            return null;
        var map = new OrderedDictionary<string, string?>();
        while (Next(ref json))
        {
            // The name must be taken before the next Read, which moves on to the value.
            string key = json.GetString()!;
            json.Read();
            map[key] = Text(ref json);
        }
        return map;
    }

    /// <summary>
    /// Null stays null and is not turned into an empty list. Elements may be null themselves if
    /// their reader allows it.
    /// </summary>
    internal static List<T>? List<T>(ref Utf8JsonReader json, JsonReader<T> read)
    {
        if (json.TokenType == JsonTokenType.Null)
            return null;
        if (json.TokenType != JsonTokenType.StartArray)
            throw Unexpected(ref json, "a list");
        var list = new List<T>();
        // Relies on each element's reader stopping at the last token of its element; otherwise
        // this Read would land inside it.
        while (json.Read() && json.TokenType != JsonTokenType.EndArray)
            list.Add(read(ref json)!);
        return list;
    }

    /// <summary>
    /// Lets null through for value types, whose own readers refuse it.
    /// </summary>
    internal static T? Optional<T>(ref Utf8JsonReader json, JsonReader<T> read) where T : struct
        => json.TokenType == JsonTokenType.Null ? null : read(ref json);

    /// <summary>Values count from 1; a number stands for a value without a text. Of several texts for a value ("A|B") the first is written.</summary>
    internal static int Enumeration(ref Utf8JsonReader json, string[]? texts)
    {
        // A number is taken as it is, even one beyond the texts, so values unknown here survive
        // reading and writing.
        if (json.TokenType == JsonTokenType.Number)
            return Int(ref json);
        string? text = json.TokenType == JsonTokenType.String ? json.GetString() : null;
        // With the texts "A|B" and "C", "A" and "B" both give 1 and "C" gives 2. Upper and lower
        // case differ. Without texts no text matches, so just numbers are accepted.
        int index = text == null ? -1 : Array.FindIndex(texts ?? [], t => t == text || (t.Contains('|') && t.Split('|').Contains(text)));
        return index >= 0 ? index + 1 : throw Unexpected(ref json, "a known value");
    }

    internal static void Write(Utf8JsonWriter json, long? value)
    {
        if (value == null)
            json.WriteNullValue();
        else
            json.WriteNumberValue(value.Value);
    }

    /// <summary>
    /// NaN and the infinities become quoted names, in the invariant culture so that Float
    /// recognizes them.
    /// </summary>
    internal static void Write(Utf8JsonWriter json, float? value)
    {
        if (value == null)
            json.WriteNullValue();
        else if (float.IsFinite(value.Value))
            json.WriteNumberValue(value.Value);
        else
            json.WriteStringValue(value.Value.ToString(CultureInfo.InvariantCulture)); // no number in JSON
    }

    internal static void Write(Utf8JsonWriter json, bool? value)
    {
        if (value == null)
            json.WriteNullValue();
        else
            json.WriteBooleanValue(value.Value);
    }

    /// <summary>
    /// The writer's ISO form shows the kind of the value: "Z" for universal time, an offset for
    /// local time, nothing for an unspecified one.
    /// </summary>
    internal static void Write(Utf8JsonWriter json, DateTime? value)
    {
        if (value == null)
            json.WriteNullValue();
        else
            json.WriteStringValue(value.Value);
    }

    /// <summary>
    /// A null text is written as JSON null.
    /// </summary>
    internal static void Write(Utf8JsonWriter json, string? value) => json.WriteStringValue(value);

    internal static void Write(Utf8JsonWriter json, int? value, string[]? texts)
    {
        // The reverse of Enumeration: with "A|B" and "C", 1 is written as "A" and 2 as "C", but 3
        // as the number 3. Zero, negative values and a missing table also give numbers; null fails
        // both comparisons and ends as JSON null.
        if (value > 0 && value <= texts?.Length)
            json.WriteStringValue(texts[value.Value - 1].Split('|')[0]);
        else
            Write(json, value);
    }

    internal static void Write(Utf8JsonWriter json, IRecord? value)
    {
        if (value == null)
            json.WriteNullValue();
        else
            value.Write(json);
    }

    internal static void Write(Utf8JsonWriter json, OrderedDictionary<string, string?>? map)
    {
        if (map == null)
        {
            json.WriteNullValue();
            return;
        }
        json.WriteStartObject();
        foreach (var (key, value) in map)
            json.WriteString(key, value);
        json.WriteEndObject();
    }

    /// <summary>
    /// Null and an empty list stay distinct, as null and []. The delegate must write exactly one
    /// value for each element.
    /// </summary>
    internal static void Write<T>(Utf8JsonWriter json, List<T>? list, Action<Utf8JsonWriter, T> write)
    {
        if (list == null)
        {
            json.WriteNullValue();
            return;
        }
        json.WriteStartArray();
        foreach (var value in list)
            write(json, value);
        json.WriteEndArray();
    }

    /// <summary>Says where, never what: a value may be a secret.</summary>
    private static JsonException Unexpected(ref Utf8JsonReader json, string expected)
        => new($"The answer must have {expected} at byte {json.TokenStartIndex}.");

    private sealed class RecordConverter : JsonConverter<IRecord>
    {
        /// <summary>
        /// The default would accept just IRecord itself; the serializer asks with the concrete
        /// record types.
        /// </summary>
        public override bool CanConvert(Type typeToConvert) => typeToConvert.IsAssignableTo(typeof(IRecord));

        /// <summary>
        /// These options are used by WriteAny alone, which never reads.
        /// </summary>
        public override IRecord Read(ref Utf8JsonReader reader, Type typeToConvert, JsonSerializerOptions options) => throw new NotSupportedException();

        public override void Write(Utf8JsonWriter writer, IRecord value, JsonSerializerOptions options) => value.Write(writer);
    }
}
