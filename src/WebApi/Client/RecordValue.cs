using System.Text;

namespace Com.Corvane.Velor.Client.Corvane.Client;

/// <summary>Checks and comparisons of a record's members.</summary>
internal static class RecordValue
{
    public static T Required<T>(T? value, string argument, string record) where T : class
        => value ?? throw new InvalidDataException($"{argument} is a required property for {record} and cannot be null");

    public static bool Same<T>(T a, T b) => EqualityComparer<T>.Default.Equals(a, b);

    public static bool Same<T>(List<T>? a, List<T>? b) => ReferenceEquals(a, b) || a != null && b != null && a.SequenceEqual(b);

    public static bool Same(OrderedDictionary<string, string?>? a, OrderedDictionary<string, string?>? b)
        => ReferenceEquals(a, b) || a != null && b != null && a.Keys.SequenceEqual(b.Keys) && a.Values.SequenceEqual(b.Values);
}

/// <summary>Adds up the members that are there; equal lists and maps count alike.</summary>
internal readonly record struct RecordHash(int Value)
{
    public RecordHash() : this(41) { }

    public RecordHash Add<T>(T value) => value == null ? this : new(unchecked(Value * 59 + value.GetHashCode()));

    public RecordHash Add<T>(List<T>? list) => list == null ? this : Add(Fold(list));

    public RecordHash Add(OrderedDictionary<string, string?>? map) => map == null ? this : Add(Fold(map.Keys) ^ Fold(map.Values));

    private static int Fold<T>(IEnumerable<T> values) => values.Aggregate(0, static (h, v) => unchecked(h * 31 + (v?.GetHashCode() ?? 0)));
}

/// <summary>The text form of a record: a line for each member, secrets hidden.</summary>
internal sealed class RecordText(string name)
{
    private readonly StringBuilder m_text = new($"class {name} {{\n");

    /// <summary>Lists and maps show their type only; numbers and dates follow the culture.</summary>
    public RecordText Add(string member, object? value)
    {
        m_text.Append("  ").Append(member).Append(": ").Append(value is float number ? number.ToString("G7") : value?.ToString()).Append('\n');
        return this;
    }

    public RecordText Secret(string member, object? value) => Add(member, value == null ? null : "****");

    public override string ToString() => m_text + "}\n";
}
