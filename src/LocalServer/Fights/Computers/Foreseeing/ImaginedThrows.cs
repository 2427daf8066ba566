using Corvane.ZEP.LocalServer.Fights.Refereeing;

namespace Corvane.ZEP.LocalServer.Fights.Computers.Foreseeing;

/// <summary>
/// Chance as one may expect it: of two fights each coin succeeds in one, and a die or a lot is low in one and high in the other.
/// </summary>
internal sealed class ImaginedThrows(int which, ulong seed = 0) : FightThrows(seed)
{
    // More than a fight has lots or pieces.
    private const int MANY = 10_000;

    private readonly ulong m_lots = seed * MANY;
    private int m_next = which;
    private int m_draws;

    public int Which { get; } = which;

    public bool WereAsked { get; private set; }

    /// <summary>Whether there was a lot among more than one.</summary>
    public bool WereDrawn { get; private set; }

    public override int Below(int bound)
    {
        WereAsked = true;
        WereDrawn |= bound > 1;
        return Which == 0 ? base.Below(bound) : bound - 1 - base.Below(bound);
    }

    public override int Coin() => 1 + Turn();

    public override int Die() => 2 + 3 * Turn();

    /// <summary>To the middle of his half, whatever else is free: nobody can count on more.</summary>
    internal override Cell Leap(Summon summon, IReadOnlyList<Cell> free)
        => free.MinBy(c => (Math.Abs(c.Y - summon.Cell.Y), Math.Abs(summon.Owner.StepsTo(c.X) - FightOptions.COLUMNS / 4)));

    /// <summary>
    /// By a number that each piece and cell keeps from fight to fight: a play changes whom the later lots hit only if somebody comes or
    /// goes by it.
    /// </summary>
    internal override List<Spot> Draw(IReadOnlyList<Spot> spots, int count)
    {
        // Also counted where there is nothing to choose, so that one more or less there doesn't change the next lots.
        ulong lot = (m_lots + (ulong)m_draws++) * MANY;
        if (spots.Count <= count)
            return [.. spots];
        (WereAsked, WereDrawn) = (true, true);
        var lots = spots.OrderBy(s => new FightThrows(lot + NumberOf(s)).Below(int.MaxValue));
        return [.. (Which == 0 ? lots : lots.Reverse()).Take(count)];
    }

    /// <summary>However many lots the plays have drawn, the next ones stay the same.</summary>
    public void EndPlays() => m_draws = MANY / 2;

    private static ulong NumberOf(Spot spot)
        => (ulong)(spot.Piece?.Number ?? (MANY / 2 + spot.Cell!.Value.X * FightOptions.COLUMNS + spot.Cell.Value.Y));

    private int Turn()
    {
        WereAsked = true;
        return m_next++ % 2;
    }
}
