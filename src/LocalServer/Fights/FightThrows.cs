using Corvane.ZEP.LocalServer.Fights.Refereeing;

namespace Corvane.ZEP.LocalServer.Fights;

/// <summary>Every throw of a fight. The same seed gives the same throws on every machine; a test overrides those that it decides.</summary>
public class FightThrows(ulong seed)
{
    private ulong m_state = seed;

    /// <summary>A number from 0 up to that bound, which is not among them.</summary>
    public virtual int Below(int bound)
    {
        // SplitMix64.
        ulong mixed = m_state += 0x9E3779B97F4A7C15;
        mixed = (mixed ^ (mixed >> 30)) * 0xBF58476D1CE4E5B9;
        mixed = (mixed ^ (mixed >> 27)) * 0x94D049BB133111EB;
        mixed ^= mixed >> 31;
        return (int)(((mixed >> 32) * (ulong)bound) >> 32);
    }

    /// <summary>1 succeeds, 2 fails.</summary>
    public virtual int Coin() => 1 + Below(2);

    public virtual int Die() => 1 + Below(6);

    /// <summary>Where somebody leaps to.</summary>
    internal virtual Cell Leap(Summon summon, IReadOnlyList<Cell> free) => OneOf(free);

    /// <summary>So many of them by lot.</summary>
    internal virtual List<Spot> Draw(IReadOnlyList<Spot> spots, int count)
    {
        var drawn = spots.ToList();
        Shuffle(drawn);
        return [.. drawn.Take(count)];
    }

    public virtual void Shuffle<T>(IList<T> list)
    {
        for (int i = list.Count - 1; i > 0; i--)
        {
            int other = Below(i + 1);
            (list[i], list[other]) = (list[other], list[i]);
        }
    }

    public T OneOf<T>(IReadOnlyList<T> list) => list[Below(list.Count)];
}
