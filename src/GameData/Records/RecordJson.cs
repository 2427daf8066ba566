using System.Text;
using System.Text.Encodings.Web;
using System.Text.Json;

namespace com.corvane.zep.data;

/// <summary>The JSON form of the records, as it stands in files and in messages of the server.</summary>
public static class RecordJson
{
    private static readonly JsonWriterOptions s_plain = new() { Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping };
    private static readonly JsonWriterOptions s_indented = s_plain with { Indented = true, NewLine = "\n" };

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
            int line = utf8[..(int)json.TokenStartIndex].Count((byte)'\n') + 1;
            throw new RecordException($"line {line}: {e.Message}", e);
        }
        catch (JsonException e)
        {
            throw new RecordException($"line {e.LineNumber + 1}: not JSON: {e.Message}", e);
        }
    }

    /// <inheritdoc cref="Read{T}(ReadOnlySpan{byte})"/>
    public static T Read<T>(string text) where T : class => Read<T>(Encoding.UTF8.GetBytes(text));

    public static string Write(object record, bool indented = false)
    {
        using var stream = new MemoryStream();
        using (var json = new Utf8JsonWriter(stream, indented ? s_indented : s_plain))
            new RecordWriter(json).Write(record);
        return Encoding.UTF8.GetString(stream.GetBuffer(), 0, (int)stream.Length);
    }
}

/// <summary>A text that is not the record it should be; the message says where and why.</summary>
public sealed class RecordException(string message, Exception? cause = null) : Exception(message, cause);
