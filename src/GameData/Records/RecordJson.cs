using System.Text;
using System.Text.Encodings.Web;
using System.Text.Json;

namespace com.corvane.zep.data;

/// <summary>The JSON form of the records, as it stands in files and in messages of the server.</summary>
public static class RecordJson
{
    private static readonly JsonWriterOptions s_plain = new() { Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping };
    private static readonly JsonWriterOptions s_indented = s_plain with { Indented = true, NewLine = "\n" };

    /// <summary>Any record will do for <c>Read&lt;object&gt;</c>.</summary>
    /// <exception cref="RecordException">The text is no such record; nothing of it is kept.</exception>
    public static T Read<T>(ReadOnlySpan<byte> utf8) where T : class
    {
        if (utf8.StartsWith(Encoding.UTF8.Preamble))
            utf8 = utf8[Encoding.UTF8.Preamble.Length..];
        var json = new Utf8JsonReader(utf8);
        try
        {
            json.Read();
            var record = RecordReader.Record<T>(ref json);
            json.Read();
            return record;
        }
        catch (RecordException e)
        {
            throw new RecordException(e.Reason, e, LineOf(utf8, json)) { At = (int)json.TokenStartIndex, Misspelt = e.Misspelt, Known = e.Known };
        }
        catch (JsonException e)
        {
            throw RecordException.NoJson(e);
        }
        catch (InvalidOperationException e)
        {
            // Only when a text is asked for does the reader look whether its bytes are one.
            throw new RecordException($"not a text: {e.Message}", e, LineOf(utf8, json));
        }
    }

    /// <inheritdoc cref="Read{T}(ReadOnlySpan{byte})"/>
    public static T Read<T>(string text) where T : class => Read<T>(Encoding.UTF8.GetBytes(text));

    /// <summary>A new record of a class, named without its namespace, with its defaults; null if there is no such class.</summary>
    public static object? Make(string className) => RecordType.All.FirstOrDefault(t => t.Type.Name == className)?.Create?.Invoke();

    /// <summary>The classes of a kind that can be made, in the order of their names.</summary>
    public static IEnumerable<string> ClassesOf<T>()
        => RecordType.All.Where(t => t.Create != null && t.Type.IsAssignableTo(typeof(T))).Select(t => t.Type.Name).Order(StringComparer.Ordinal);

    public static string Write(object record, bool indented = false)
    {
        using var stream = new MemoryStream();
        using (var json = new Utf8JsonWriter(stream, indented ? s_indented : s_plain))
            new RecordWriter(json).Write(record);
        return Encoding.UTF8.GetString(stream.GetBuffer(), 0, (int)stream.Length);
    }

    private static int LineOf(ReadOnlySpan<byte> utf8, in Utf8JsonReader json) => utf8[..(int)json.TokenStartIndex].Count((byte)'\n') + 1;
}

/// <summary>A text that is not the record it should be; the message says where and why.</summary>
/// <param name="line">In the text; 0 when it isn't known.</param>
public sealed class RecordException(string reason, Exception? cause = null, int line = 0) : Exception(line > 0 ? $"line {line}: {reason}" : reason, cause)
{
    public string Reason { get; } = reason;
    public int Line { get; } = line;

    /// <summary>Where in the text it was noticed, in bytes; negative when only the line is known.</summary>
    public int At { get; init; } = -1;

    /// <summary>From 1; 0 when it isn't known.</summary>
    public int Column { get; init; }

    /// <summary>The file that <see cref="GameRecords.Add"/> has for another record of this kind and number.</summary>
    public string? Taken { get; init; }

    /// <summary>What in the file is wrong, as "[0].On[1]"; empty when only the line is known.</summary>
    public string Place { get; init; } = "";

    /// <summary>A name that stands for none of <see cref="Known"/>.</summary>
    public string? Misspelt { get; init; }

    public IReadOnlyCollection<string> Known { get; init; } = [];

    /// <summary>Which of "./dev tables" has them with their meaning.</summary>
    public string? Table { get; init; }

    /// <summary>A text that breaks off or has a sign too many; the line and column are told apart from the reason.</summary>
    internal static RecordException NoJson(JsonException e)
        => new($"not JSON: {Explain(e.Message.Split(" LineNumber:")[0])}", e, (int)(e.LineNumber ?? 0) + 1) { Column = (int)(e.BytePositionInLine ?? 0) + 1 };

    /// <summary>What authors do wrong most, in words that tell them what to write.</summary>
    private static string Explain(string message) => message switch
    {
        _ when message.Contains("trailing comma", StringComparison.Ordinal) => "there is a comma too many before this",
        _ when message.Contains("is invalid after a value", StringComparison.Ordinal) => "a comma is missing before this",
        _ when message.StartsWith("'0xE2' is an invalid", StringComparison.Ordinal) || message.StartsWith("''' is an invalid", StringComparison.Ordinal) => "names and texts stand between straight double quotes",
        _ when message.StartsWith("'/' is an invalid", StringComparison.Ordinal) => "there are no comments in records",
        _ => message,
    };
}
