using System.Reflection;
using System.Text;
using System.Text.Json;
using com.corvane.zep.data;

namespace Corvane.ZEP.Checks;

/// <summary>
/// Where everything stands in a file of records or rules, and which of its names no record has or stand there twice. Of a broken text it knows the part
/// before the break.
/// </summary>
public sealed class RecordLayout
{
    // What only the views read stands in the same file.
    private static readonly HashSet<string> s_views = ["View"], s_cardViews = ["View", "Capacities", "Linked"];

    private readonly byte[] m_text;
    private readonly Dictionary<string, int> m_places = new() { [""] = 0 };
    private readonly List<(string Place, Type Record, string Name)> m_unknown = [];
    private readonly List<(string Place, string Name)> m_twice = [];
    private readonly string? m_fault;
    private string m_last = "";

    public RecordLayout(byte[] utf8)
    {
        m_text = utf8.AsSpan().StartsWith(Encoding.UTF8.Preamble) ? utf8[Encoding.UTF8.Preamble.Length..] : utf8;
        var json = new Utf8JsonReader(m_text);
        try
        {
            json.Read();
            Walk(ref json, "", null);
        }
        catch (Exception e) when (e is JsonException or InvalidOperationException)
        {
            m_fault = $"not a text: {e.Message}";
        }
    }

    /// <summary>What the game skips: members that no record has, and texts in them that are none.</summary>
    public IEnumerable<RecordProblem> FindSkipped(string file)
    {
        foreach (var (place, record, name) in m_unknown)
        {
            yield return new(file, place, $"{record.Name} has no member {name}")
            {
                Misspelt = name, Known = [.. record.GetProperties(BindingFlags.Public | BindingFlags.Instance).Select(p => p.Name)],
            };
        }
        foreach (var (place, name) in m_twice)
            yield return new(file, place, $"{name} stands here twice, and only this one counts");
        if (m_fault != null)
            yield return new(file, m_last, m_fault);
    }

    /// <summary>Whether a member stands there.</summary>
    public bool Has(string place) => m_places.ContainsKey(place);

    /// <summary>Line and column of a place, or of what holds it where the file leaves it out.</summary>
    public (int Line, int Column) Find(string place)
    {
        int at;
        while (!m_places.TryGetValue(place, out at))
            place = place[..Math.Max(place.LastIndexOfAny(['.', '[']), 0)];
        var before = m_text.AsSpan(0, at);
        return (before.Count((byte)'\n') + 1, Encoding.UTF8.GetCharCount(before[(before.LastIndexOf((byte)'\n') + 1)..]) + 1);
    }

    /// <summary>The innermost member that has begun at a byte of the text.</summary>
    public string PlaceAt(int at) => m_places.Where(p => p.Value <= at).MaxBy(p => (p.Value, p.Key.Length)).Key ?? "";

    private void Walk(ref Utf8JsonReader json, string place, Type? type)
    {
        m_last = place;
        m_places.TryAdd(place, (int)json.TokenStartIndex);
        if (json.TokenType == JsonTokenType.String)
        {
            // Only when it is asked for is a text looked at: whoever reads the file again need not fear it.
            _ = json.GetString();
        }
        else if (json.TokenType == JsonTokenType.StartArray)
        {
            var item = type is { IsGenericType: true } ? type.GetGenericArguments()[0] : null;
            for (int i = 0; json.Read() && json.TokenType != JsonTokenType.EndArray; i++)
                Walk(ref json, $"{place}[{i}]", item);
        }
        else if (json.TokenType == JsonTokenType.StartObject)
        {
            while (json.Read() && json.TokenType != JsonTokenType.EndObject)
                WalkMember(ref json, place, ref type);
        }
    }

    private void WalkMember(ref Utf8JsonReader json, string place, ref Type? type)
    {
        string name = json.GetString()!, inner = place.Length == 0 ? name : $"{place}.{name}";
        if (!m_places.TryAdd(inner, (int)json.TokenStartIndex))
        {
            m_places[inner] = (int)json.TokenStartIndex;
            m_twice.Add((inner, name));
        }
        json.Read();
        if (name == "$type")
        {
            type = RecordType.Find(json.GetString())?.Type;
            return;
        }
        var member = type?.GetProperty(name);
        bool isView = place.Length == 0 && (type?.IsAssignableTo(typeof(CardData)) == true ? s_cardViews : s_views).Contains(name);
        if (type != null && member == null && !isView)
            m_unknown.Add((inner, type, name));
        Walk(ref json, inner, member?.PropertyType);
    }
}
