namespace Corvane.ZEP.Checks;

/// <summary>What conditions leave that all have to hold. Each is about something, such as a god or a number, and allows some of its values.</summary>
public sealed class Leftover
{
    // What conditions count never comes so far.
    private const int MANY = 999;

    private readonly Dictionary<string, HashSet<int>> m_left = [];

    /// <summary>A greatest number of 0 is none.</summary>
    public static IEnumerable<int> Between(int min, int max) => Enumerable.Range(min, Math.Max(0, (max == 0 ? MANY : max) - min + 1));

    /// <summary>False when nothing is left.</summary>
    public bool Narrow(string about, IEnumerable<int> allowed)
    {
        if (m_left.TryGetValue(about, out var left))
            left.IntersectWith(allowed);
        else
            m_left.Add(about, left = [.. allowed]);
        return left.Count > 0;
    }

    /// <summary>Null for all.</summary>
    public IReadOnlySet<int>? Find(string about) => m_left.GetValueOrDefault(about);
}
