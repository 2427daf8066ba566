namespace Corvane.Http;

/// <summary>A named text of a query, form or header.</summary>
public readonly record struct Pair(string Name, string? Value);

/// <summary>One call to a web server. A form or a body makes it a POST.</summary>
public sealed class HttpCall
{
    public required string Address { get; init; }

    /// <summary>What the caller names itself.</summary>
    public string? Agent { get; init; }

    /// <summary>Sent in this order, empty ones too.</summary>
    public List<Pair>? Query { get; init; }

    /// <summary>Fields without a value are left out, empty ones are sent.</summary>
    public List<Pair>? Form { get; init; }

    /// <summary>Sent instead of a form, labelled with its type.</summary>
    public byte[]? Body { get; init; }
    public string? BodyType { get; init; }

    public List<Pair>? Headers { get; init; }

    /// <summary>The longest time without a new byte, however long the whole takes. Zero or less is no limit.</summary>
    public TimeSpan Timeout { get; init; } = TimeSpan.FromSeconds(100);

    /// <summary>In bytes, unpacked; a longer answer counts as none.</summary>
    public long LongestAnswer { get; init; } = int.MaxValue;

    /// <summary>
    /// For what would count twice, such as a purchase: reaches the server at most once, whatever becomes of its connection. That is one of
    /// its own, since a used one may be dying, and then swallows the call.
    /// </summary>
    public bool Once { get; init; }

    /// <summary>Whether an answer that points elsewhere is followed.</summary>
    public bool Redirects { get; init; }
}

/// <summary>What came back. Without an answer the status is 0 and the error says why.</summary>
public sealed class HttpAnswer
{
    public long Status { get; init; }
    public string? Error { get; init; }
    public byte[] Bytes { get; init; } = [];
    public Headers Headers { get; init; } = new();

    /// <summary>The body as text, in the encoding that it names or UTF-8.</summary>
    public string Text { get; init; } = "";
}

/// <summary>The headers of an answer, found in any case; several of one name are kept apart.</summary>
public sealed class Headers
{
    private readonly Dictionary<string, List<string>> m_values = new(StringComparer.OrdinalIgnoreCase);

    /// <summary>All values of a name joined by commas; null when there is none.</summary>
    public string? this[string name] => m_values.TryGetValue(name, out var values) ? string.Join(",", values) : null;

    public IEnumerable<string> Names => m_values.Keys;

    public IReadOnlyList<string> All(string name) => m_values.GetValueOrDefault(name) ?? [];

    public void Add(string name, string value)
    {
        if (!m_values.TryGetValue(name, out var values))
            m_values.Add(name, values = []);
        values.Add(value);
    }
}
