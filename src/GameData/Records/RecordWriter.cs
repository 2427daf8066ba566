/*
 * Writes a record as a JSON object, its type name first, then its members through its RecordType's
 * delegate, which gets this writer for nested records. A stack of the records still open stops
 * cycles.
 */
using System.Text.Json;

namespace com.corvane.zep.data;

internal sealed class RecordWriter(Utf8JsonWriter json)
{
    private readonly Stack<object> m_open = new();

    public Utf8JsonWriter Json { get; } = json;

    /// <summary>A member that leads back to a record being written is left out, else it would never end.</summary>
    public void Write(ReadOnlySpan<byte> member, object? record)
    {
        if (record != null && m_open.Contains(record))
            return;
        Json.WritePropertyName(member);
        Write(record);
    }

    public void Write(object? record)
    {
        if (record == null)
        {
            Json.WriteNullValue();
            return;
        }
        // Writes nothing at all, so the overload above must check before it writes the property
        // name.
        if (m_open.Contains(record))
            return;
        var type = RecordType.Of(record.GetType());
        m_open.Push(record);
        Json.WriteStartObject();
        Json.WriteString("$type"u8, type.FullName);
        type.Write(record, this);
        Json.WriteEndObject();
        m_open.Pop();
    }
}
