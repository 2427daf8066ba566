namespace Corvane.ZEP.Fights.Model;

/// <summary>A creature in a row. Places count from its side's relics, which stand at 0.</summary>
public sealed class RowWalker
{
    public int Place { get; set; }
    public int Movement { get; set; }

    /// <summary>Null for who strikes only his neighbour.</summary>
    public (int Min, int Max)? Range { get; init; }

    /// <summary>It rests when the others walk for the first time.</summary>
    public bool HasJustCome { get; init; }

    /// <summary>It is only about to be put there, and will meet what lies under it.</summary>
    public bool IsNew { get; init; }
}

/// <summary>What an area does to who steps on it.</summary>
/// <param name="Throws">How many cells it throws him on; back, if below 0.</param>
/// <param name="Halts">Nobody can say how he goes on.</param>
/// <param name="Stays">It waits for the next one.</param>
public readonly record struct RowArea(int Throws, bool Halts, bool Stays);

/// <summary>How a creature will come along its row, as the server has creatures walk, if the rivals stay where they are and live.</summary>
public sealed class RowWalk
{
    private const int LAST = BoardHelper.COLUMNS - 2;

    private readonly List<RowWalker> m_walkers;
    private readonly IReadOnlySet<int> m_rivals;
    private readonly Dictionary<int, RowArea> m_areas;
    private readonly HashSet<int> m_goingOff = [], m_stops = [];
    private readonly HashSet<RowWalker> m_halted = [];
    private readonly RowWalker m_whose;

    /// <param name="walkers">All of its side.</param>
    /// <param name="rivals">Their places, from the same relics.</param>
    /// <param name="areas">Those that mind who steps on them.</param>
    /// <param name="whose">One of the walkers.</param>
    /// <param name="turns">So often it walks.</param>
    public RowWalk(IEnumerable<RowWalker> walkers, IReadOnlySet<int> rivals, IReadOnlyDictionary<int, RowArea> areas, RowWalker whose, int turns)
    {
        (m_walkers, m_rivals, m_areas, m_whose) = ([.. walkers.OrderByDescending(static w => w.Place)], rivals, new(areas), whose);
        Cells.Add(whose.Place);
        if (whose.IsNew && Meet(whose))
            m_stops.Add(whose.Place);
        // Whoever is thrown back again and again never arrives.
        bool isFirst = true, hasMoved = true;
        for (int i = 0; (hasMoved || i < 2) && turns > 0 && i < 2 * BoardHelper.COLUMNS && !IsHalted; i++, isFirst = false)
        {
            hasMoved = false;
            foreach (var walker in m_walkers.Where(w => !(isFirst && w.HasJustCome)).OrderByDescending(static w => w.Place).ToList())
            {
                int from = walker.Place;
                Walk(walker);
                hasMoved |= walker.Place != from;
                if (walker != whose)
                    continue;
                turns--;
                if (walker.Place != from)
                    m_stops.Add(walker.Place);
            }
        }
    }

    /// <summary>Where it comes by.</summary>
    public SortedSet<int> Cells { get; } = [];

    /// <summary>Where it stands at the end of a turn.</summary>
    public IReadOnlySet<int> Stops => m_stops;

    /// <summary>Where it stays in the end.</summary>
    public int End => m_whose.Place;

    /// <summary>Something happens to it there.</summary>
    public bool IsHalted => m_halted.Contains(m_whose);

    private bool IsFree(int place) => place is > 0 and <= LAST && !m_rivals.Contains(place) && !m_walkers.Exists(w => w.Place == place);

    private void Walk(RowWalker walker)
    {
        for (int steps = walker.Movement; steps > 0 && !m_halted.Contains(walker) && IsFree(walker.Place + 1) && !CanShoot(walker); steps--)
        {
            Step(walker, 1);
            Meet(walker);
        }
        // Whoever something has happened to may be out of the way by then.
        if (m_halted.Any(h => h.Place == walker.Place + 1) && walker.Movement > 0)
            m_halted.Add(walker);
    }

    private bool CanShoot(RowWalker walker)
        => walker.Range is { } range && m_rivals.Any(r => r - walker.Place >= range.Min && r - walker.Place <= range.Max);

    private void Step(RowWalker walker, int by)
    {
        walker.Place += by;
        if (walker == m_whose)
            Cells.Add(walker.Place);
    }

    /// <summary>Whether what lies there has put it elsewhere.</summary>
    private bool Meet(RowWalker walker)
    {
        int place = walker.Place;
        if (!m_areas.TryGetValue(place, out var area) || !m_goingOff.Add(place))
            return false;
        if (area.Halts)
            m_halted.Add(walker);
        for (int i = 0; i < Math.Abs(area.Throws) && IsFree(walker.Place + Math.Sign(area.Throws)) && !m_halted.Contains(walker); i++)
        {
            Step(walker, Math.Sign(area.Throws));
            if (Meet(walker))
                break;
        }
        m_goingOff.Remove(place);
        if (!area.Stays)
            m_areas.Remove(place);
        return walker.Place != place;
    }
}
