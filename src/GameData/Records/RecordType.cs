using System.Text;
using System.Text.Json;

namespace com.corvane.zep.data;

internal delegate bool ReadMember(object record, int length, ref Utf8JsonReader json);

/// <summary>A record class as the JSON form knows it. The table is closed: no other class can be named by a file or a peer.</summary>
internal sealed class RecordType(Type type, Func<object>? create, ReadMember read, Action<object, RecordWriter> write)
{
    private const string PREFIX = "com.corvane.zep.data.";
    private const string ASSEMBLY = ", Corvane.ZEP.Data";

    private static readonly Dictionary<string, RecordType> s_byName = RecordTable.MakeTypes().ToDictionary(t => t.Type.Name);
    private static readonly Dictionary<string, RecordType>.AlternateLookup<ReadOnlySpan<char>> s_lookup = s_byName.GetAlternateLookup<ReadOnlySpan<char>>();

    public Type Type { get; } = type;

    /// <summary>Null for an abstract class.</summary>
    public Func<object>? Create { get; } = create;

    /// <summary>Reads the member whose name, of that length, the reader stands on; false if there is none of that name.</summary>
    public ReadMember Read { get; } = read;

    public Action<object, RecordWriter> Write { get; } = write;

    public byte[] FullName { get; } = Encoding.ASCII.GetBytes(PREFIX + type.Name + ASSEMBLY);

    public static IEnumerable<RecordType> All => s_byName.Values;

    public static RecordType Of(Type type)
        => s_byName.GetValueOrDefault(type.Name) is { } found && found.Type == type ? found : throw new ArgumentException($"{type} is no record.");

    /// <summary>Files write a name with its assembly, messages of the server without it.</summary>
    public static RecordType? Find(ReadOnlySpan<char> name)
    {
        if (!name.StartsWith(PREFIX))
            return null;
        name = name[PREFIX.Length..];
        if (name.EndsWith(ASSEMBLY))
            name = name[..^ASSEMBLY.Length];
        return s_lookup.TryGetValue(name, out var type) ? type : null;
    }
}
