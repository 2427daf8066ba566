using System.Globalization;
using System.Text;

namespace Corvane.ZEP.LocalServer.WebApi;

/// <summary>A call as it came over the wire; the fields are those of the query or of the form.</summary>
internal sealed record WebCall(string Method, string Path, Dictionary<string, string> Headers, List<(string Name, string Value)> Fields)
{
    /// <summary>Path and query as they came.</summary>
    public string Target { get; init; } = "";

    public bool Closes => Headers.GetValueOrDefault("Connection", "").Equals("close", StringComparison.OrdinalIgnoreCase);

    public string this[string field] => Fields.Find(f => f.Name == field).Value ?? "";
}

/// <summary>Reads the calls of one connection, with a limit to what it holds.</summary>
internal sealed class WebCallReader(Stream stream)
{
    private const int LONGEST_HEAD = 1 << 16, LONGEST_BODY = 1 << 16;

    private readonly byte[] m_buffer = new byte[1 << 16];
    private int m_start, m_end;

    /// <summary>None when the other side has closed.</summary>
    public async Task<WebCall?> Read(CancellationToken stop)
    {
        if (await ReadLine(stop) is not { } first)
            return null;
        string[] words = first.Split(' ');
        if (words.Length != 3)
            throw new InvalidDataException("This is no request line.");
        var headers = new Dictionary<string, string>(StringComparer.OrdinalIgnoreCase);
        int length = 0;
        while (await ReadLine(stop) is { Length: > 0 } line)
        {
            // Short lines take room, too.
            if ((length += line.Length + 100) > LONGEST_HEAD)
                throw new InvalidDataException("The head is too long.");
            string[] parts = line.Split(':', 2);
            headers[parts[0]] = parts.Length > 1 ? parts[1].Trim() : "";
        }
        string[] target = words[1].Split('?', 2);
        string body = await ReadBody(headers.GetValueOrDefault("Content-Length", "0"), stop);
        string fields = words[0] == "POST" ? body : target.ElementAtOrDefault(1) ?? "";
        return new(words[0], target[0], headers, [.. fields.Split('&', StringSplitOptions.RemoveEmptyEntries).Select(Field)]) { Target = words[1] };
    }

    private static (string Name, string Value) Field(string text)
    {
        string[] parts = text.Replace('+', ' ').Split('=', 2);
        return (Uri.UnescapeDataString(parts[0]), Uri.UnescapeDataString(parts.ElementAtOrDefault(1) ?? ""));
    }

    private async Task<string?> ReadLine(CancellationToken stop)
    {
        int length;
        while ((length = m_buffer.AsSpan(m_start, m_end - m_start).IndexOf((byte)'\n')) < 0)
        {
            if (!await Fill(stop))
                return null;
        }
        string line = Encoding.Latin1.GetString(m_buffer, m_start, length).TrimEnd('\r');
        m_start += length + 1;
        return line;
    }

    private async Task<string> ReadBody(string announced, CancellationToken stop)
    {
        if (!int.TryParse(announced, NumberStyles.None, CultureInfo.InvariantCulture, out int length) || length > LONGEST_BODY)
            throw new InvalidDataException("The length of the body is no good.");
        byte[] body = new byte[length];
        int held = Math.Min(length, m_end - m_start);
        m_buffer.AsSpan(m_start, held).CopyTo(body);
        m_start += held;
        await stream.ReadExactlyAsync(body.AsMemory(held), stop);
        return Encoding.UTF8.GetString(body);
    }

    private async Task<bool> Fill(CancellationToken stop)
    {
        m_buffer.AsSpan(m_start, m_end - m_start).CopyTo(m_buffer);
        (m_start, m_end) = (0, m_end - m_start);
        if (m_end == m_buffer.Length)
            throw new InvalidDataException("A line is too long.");
        int read = await stream.ReadAsync(m_buffer.AsMemory(m_end), stop);
        m_end += read;
        return read > 0;
    }
}
