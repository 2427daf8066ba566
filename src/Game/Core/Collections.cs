using System.Text.RegularExpressions;

namespace Corvane.ZEP.Core;

public static class Dictionary
{
    /// <summary>Adds to the key's number, or puts one there; gives the new number.</summary>
    public static N AdjustOrPut<K, N>(this IDictionary<K, N> map, K key, N adjustAmount, N putValue) where N : INumber<N>
        => map[key] = map.TryGetValue(key, out var now) ? now + adjustAmount : putValue;
}

public static partial class Lists
{
    public static void AddRepeated<T>(this ICollection<T> list, T item, int count)
    {
        for (; count > 0; count--)
            list.Add(item);
    }

    /// <summary>Removes the first match only.</summary>
    public static void RemoveFirst<T>(this List<T> list, Predicate<T> predicate)
    {
        int first = list.FindIndex(predicate);
        if (first >= 0)
            list.RemoveAt(first);
    }

    public static T PickRandom<T>(this IReadOnlyList<T> list) => list[Chance.Between(0, list.Count)];

    /// <summary>By names as people count: "item 2" comes before "item 10".</summary>
    public static IEnumerable<T> NaturalOrder<T>(this IEnumerable<T> sequence, Func<T, string> key)
        => sequence.OrderBy(i => Pieces(key(i)), new EnumerableComparer<IComparable>());

    // Texts and numbers alternate and a text comes first, so like always meets like.
    private static IComparable[] Pieces(string key)
        => [.. Digits().Split(key).Select((piece, i) => i % 2 == 0 ? (IComparable)piece : BigInteger.Parse(piece, System.Globalization.CultureInfo.InvariantCulture))];

    [GeneratedRegex("([0-9]+)")]
    private static partial Regex Digits();
}

public static class EnumerableExtension
{
    /// <summary>The items in random order, drawn one by one as they are asked for.</summary>
    /// <param name="sequence">What is shuffled; it stays as it is.</param>
    /// <param name="between">Draws from the first number up to, not including, the second: <see cref="Chance.Between(int, int)"/>.</param>
    public static IEnumerable<T> Shuffle<T>(this IEnumerable<T> sequence, Func<int, int, int> between)
    {
        T[] left = [.. sequence];
        for (int i = 0; i < left.Length; i++)
        {
            int drawn = between(i, left.Length);
            yield return left[drawn];
            left[drawn] = left[i];
        }
    }
}

/// <summary>Compares sequences by their first difference; one that only ends earlier comes first.</summary>
public sealed class EnumerableComparer<T>(IComparer<T>? comp = null) : IComparer<IEnumerable<T>>
{
    private readonly IComparer<T> m_comp = comp ?? Comparer<T>.Default;

    public int Compare(IEnumerable<T>? x, IEnumerable<T>? y)
    {
        using var a = (x ?? []).GetEnumerator();
        using var b = (y ?? []).GetEnumerator();
        while (true)
        {
            bool more = a.MoveNext();
            if (more != b.MoveNext())
                return more ? 1 : -1;
            if (!more)
                return 0;
            int order = m_comp.Compare(a.Current, b.Current);
            if (order != 0)
                return order;
        }
    }

}

public static class Enums
{
    public static T GetRandom<T>() where T : struct, Enum => Enum.GetValues<T>().PickRandom();

    /// <summary>The value of exactly this name; numbers and lists of names are refused.</summary>
    public static T Parse<T>(string name) where T : struct, Enum
        => Array.IndexOf(Enum.GetNames<T>(), name) >= 0 ? Enum.Parse<T>(name) : throw new ArgumentException($"{typeof(T).Name} has no '{name}'.", nameof(name));
}
