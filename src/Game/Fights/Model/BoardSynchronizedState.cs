/*
 * Indexes the summons, areas and relics of a fight by id and by kind, and answers which cells can
 * be aimed at or summoned on. Removal has two steps: RemoveFightObject only flags a summon or
 * area, which hides it from the cell queries while lookups by id still find it, and Cleanup later
 * drops it and notes its id as gone. Relics skip the second step and stay listed once destroyed.
 * BoardHelper supplies the columns and rows of each side, and the private helpers here filter
 * them.
 */
using com.corvane.zep.data;
using Corvane.Core;
using Corvane.ZEP.Values;

namespace Corvane.ZEP.Fights.Model;

/// <summary>
/// What stands on the board, as the server told it last: ahead of everything that is still being shown. The cells are the server's,
/// whichever player looks on.
/// </summary>
public sealed class BoardSynchronizedState
{
    private readonly Dictionary<int, FightObjectSynchronizedState> m_fightObjects = [];
    /// <summary>
    /// Holds the newest object of a card. Relics are not entered here, so they can't be found by
    /// card.
    /// </summary>
    private readonly Dictionary<int, FightObjectSynchronizedState> m_statesByCardInstanceId = [];
    /// <summary>
    /// Flagged as removed and waiting for Cleanup; relics don't come here.
    /// </summary>
    private readonly List<FightObjectSynchronizedState> m_dirtyFightObjects = [];
    private readonly List<SummonSynchronizedState> m_summons = [];
    private readonly List<AoeSynchronizedState> m_aoes = [];
    private readonly List<OvrinSynchronizedState> m_ovrin = [];
    /// <summary>
    /// Blocked rows are compared with the y of a cell. Ids stay in m_gone for as long as this
    /// object lives.
    /// </summary>
    private readonly HashSet<int> m_blockedRows = [], m_gone = [];

    /// <summary>
    /// This is the live set, not a copy: a sequence of cells made from it sees the rows that are
    /// blocked when it is walked.
    /// </summary>
    public IReadOnlySet<int> BlockedRows => m_blockedRows;

    public void AddSummon(SummonSynchronizedState summon)
    {
        // A returning card takes over its entry: if card 7 was object 20 and comes back as 31, the
        // entry leads to 31 even before 20 is cleaned up. An id, by contrast, must be new, or the
        // Add below throws.
        m_statesByCardInstanceId[summon.CardInstanceId] = summon;
        m_summons.Add(summon);
        m_fightObjects.Add(summon.Id, summon);
    }

    public void AddAoe(AoeSynchronizedState aoe)
    {
        m_statesByCardInstanceId[aoe.CardInstanceId] = aoe;
        m_aoes.Add(aoe);
        m_fightObjects.Add(aoe.Id, aoe);
    }

    public void AddOvrin(OvrinSynchronizedState ovrin)
    {
        m_ovrin.Add(ovrin);
        m_fightObjects.Add(ovrin.Id, ovrin);
    }

    /// <summary>
    /// Blocks aren't counted: a row blocked twice is open again after one removal.
    /// </summary>
    public void AddBlockedRow(int row) => m_blockedRows.Add(row);
    public void RemoveBlockedRow(int row) => m_blockedRows.Remove(row);

    /// <summary>Finds a removed object too, until it is cleaned up.</summary>
    public FightObjectSynchronizedState? Get(int id) => m_fightObjects.GetValueOrDefault(id);

    /// <summary>
    /// Null means either an unknown id or an object of another kind.
    /// </summary>
    public T? Get<T>(int id) where T : FightObjectSynchronizedState => Get(id) as T;

    /// <summary>
    /// Like Get, it still finds a removed object until Cleanup, unless the card has a newer one.
    /// </summary>
    public Option<FightObjectSynchronizedState> GetFightObjectWithCardInstanceId(int card)
        => m_statesByCardInstanceId.TryGetValue(card, out var state) ? state : Option<FightObjectSynchronizedState>.None;

    public Option<SummonSynchronizedState> GetSummoningAt(Coords cell) => FindAt(m_summons, cell);
    public Option<AoeSynchronizedState> GetAoeAt(Coords cell) => FindAt(m_aoes, cell);
    public Option<OvrinSynchronizedState> GetOvrinAt(Coords cell) => FindAt(m_ovrin, cell);

    /// <summary>A summon before the area under it.</summary>
    public Option<FightObjectSynchronizedState> GetFightObjectAt(Coords cell)
        => FindAt<FightObjectSynchronizedState>(m_summons, cell)
            .OrElse(() => FindAt<FightObjectSynchronizedState>(m_ovrin, cell))
            .OrElse(() => FindAt<FightObjectSynchronizedState>(m_aoes, cell));

    /// <summary>
    /// Not the opposite of IsCellEmptyAt: a cell with only an area gives true for both, and a bare
    /// cell in a blocked row gives false for both.
    /// </summary>
    public bool HasFightObjectAt(Coords cell) => GetFightObjectAt(cell).HasValue;

    /// <summary>Areas leave room for a summon, ruined relics don't.</summary>
    public bool IsCellEmptyAt(Coords cell) => GetSummoningAt(cell).IsEmpty && GetOvrinAt(cell).IsEmpty && !m_blockedRows.Contains(cell.y);

    public void RemoveFightObject(int id)
    {
        switch (Get(id))
        {
            // A relic keeps its place in m_ovrin and so its cell, which IsCellEmptyAt goes on
            // refusing. An unknown id matches neither case and is ignored.
            case OvrinSynchronizedState ovrin:
                ovrin.Destroyed = true;
                break;
            case { } state:
                // The flag frees the cell at once, so a new object can stand there before Cleanup.
                // Removing the same id twice lists it twice, which does no harm, as the second
                // pass of Cleanup finds nothing left to remove.
                state.IsRemoved = true;
                m_dirtyFightObjects.Add(state);
                break;
        }
    }

    /// <summary>It stood here, and is forgotten.</summary>
    public bool IsGone(int id) => m_gone.Contains(id);

    /// <summary>Forgets what was removed; called when nothing is left to show.</summary>
    public void Cleanup()
    {
        foreach (var state in m_dirtyFightObjects)
        {
            int card = -1;
            if (state is SummonSynchronizedState summon)
            {
                m_summons.Remove(summon);
                card = summon.CardInstanceId;
            }
            else if (state is AoeSynchronizedState aoe)
            {
                m_aoes.Remove(aoe);
                card = aoe.CardInstanceId;
            }
            // The card may have come back as a new object in the meantime.
            if (m_statesByCardInstanceId.GetValueOrDefault(card) == state)
                m_statesByCardInstanceId.Remove(card);
            // From here on Get returns null for the id and IsGone returns true, so a caller can
            // tell a forgotten object from one that was never known.
            m_fightObjects.Remove(state.Id);
            m_gone.Add(state.Id);
        }
        // Emptied only after the loop, since changing a list while it is being walked throws.
        m_dirtyFightObjects.Clear();
    }

    /// <param name="initial">Only the first column, and no bushes.</param>
    public IEnumerable<CardTargetCell> GetEmptyAlliedSpawnCellLocations(bool initial) => initial
        ? BoardHelper.GetCardTargets(HasNoSummon, BlockedRows, 1, 1, FightSide.Allied)
        : GetEmptySpawnCells(FightSide.Allied);

    public IEnumerable<CardTargetCell> GetEmptyOpponentSpawnCellLocations() => GetEmptySpawnCells(FightSide.Opponent);

    public IEnumerable<CardTargetCell> GetEmptyAlliedOvrinCellLocations() => GetEmptyOvrinCells(FightSide.Allied);
    public IEnumerable<CardTargetCell> GetEmptyOpponentOvrinCellLocations() => GetEmptyOvrinCells(FightSide.Opponent);

    public IEnumerable<CardTargetCell> GetSpawnableBushes(bool isMine, int afterColumnIndex)
        => GetSpawnableAoes(AoeType.Bush, isMine, afterColumnIndex);

    /// <summary>Where a player can summon beyond his columns, thanks to his areas of that kind.</summary>
    public IEnumerable<CardTargetCell> GetSpawnableAoes(AoeType type, bool isMine, int afterColumnIndex)
    {
        bool isFirst = BoardHelper.IsFirst(isMine);
        int reference = isFirst ? afterColumnIndex : BoardHelper.COLUMNS - 1 - afterColumnIndex;
        return m_aoes.Where(a => !a.IsRemoved && a.IsMine == isMine && a.Type == type && a.Coords.x >= reference == isFirst
                && HasNoSummon(a.Coords))
            .Select(At);
    }

    public IEnumerable<CardTargetCell> GetSummonLocations() => GetSummonLocations(_ => true);
    /// <summary>
    /// The filter runs when the sequence is walked, not when it is made; adding a summon or calling
    /// Cleanup during the walk makes it throw.
    /// </summary>
    public IEnumerable<CardTargetCell> GetSummonLocations(Func<SummonSynchronizedState, bool> accepts)
        => m_summons.Where(s => !s.IsRemoved && accepts(s)).Select(At);
    public IEnumerable<CardTargetCell> GetTargetableSummonLocations() => GetSummonLocations(IsTargetable);
    public IEnumerable<CardTargetCell> GetTargetableSummonLocations(Func<SummonSynchronizedState, bool> accepts)
        => GetSummonLocations(s => IsTargetable(s) && accepts(s));

    public IEnumerable<CardTargetCell> GetAOELocations() => GetAOELocations(_ => true);
    public IEnumerable<CardTargetCell> GetAOELocations(Func<AoeSynchronizedState, bool> accepts)
        => m_aoes.Where(a => !a.IsRemoved && accepts(a)).Select(At);
    public IEnumerable<CardTargetCell> GetTargetableAOELocations() => GetAOELocations(IsTargetable);
    public IEnumerable<CardTargetCell> GetTargetableAOELocations(Func<AoeSynchronizedState, bool> accepts)
        => GetAOELocations(a => IsTargetable(a) && accepts(a));

    public IEnumerable<CardTargetCell> GetOvrinLocations() => GetOvrinLocations(_ => true);
    public IEnumerable<CardTargetCell> GetOvrinLocations(Func<OvrinSynchronizedState, bool> accepts)
        => m_ovrin.Where(o => !o.IsDestroyed && accepts(o)).Select(At);
    public IEnumerable<CardTargetCell> GetTargetableOvrinLocations() => GetTargetableOvrinLocations(_ => true);
    /// <summary>
    /// Narrower than GetOvrinLocations, which also lists relics that are untargetable or in a
    /// blocked row.
    /// </summary>
    public IEnumerable<CardTargetCell> GetTargetableOvrinLocations(Func<OvrinSynchronizedState, bool> accepts)
        => GetOvrinLocations(o => IsTargetable(o) && IsSeen(o) && accepts(o));

    public IEnumerable<CardTargetCell> GetDestroyedOvrinLocations() => GetDestroyedOvrinLocations(_ => true);
    public IEnumerable<CardTargetCell> GetDestroyedOvrinLocations(Func<OvrinSynchronizedState, bool> accepts)
        => m_ovrin.Where(o => o.IsDestroyed && accepts(o)).Select(At);
    public IEnumerable<CardTargetCell> GetTargetableDestroyedOvrinLocations() => GetTargetableDestroyedOvrinLocations(_ => true);
    public IEnumerable<CardTargetCell> GetTargetableDestroyedOvrinLocations(Func<OvrinSynchronizedState, bool> accepts)
        => GetDestroyedOvrinLocations(o => IsTargetable(o) && IsSeen(o) && accepts(o));

    /// <summary>The relics of a closed row aren't there to be aimed at.</summary>
    private bool IsSeen(OvrinSynchronizedState relic) => !BlockedRows.Contains(relic.Coords.y);

    /// <summary>
    /// Gives the relics themselves, destroyed ones and those in blocked rows included.
    /// </summary>
    public IEnumerable<OvrinSynchronizedState> GetOvrins() => m_ovrin;
    public IEnumerable<OvrinSynchronizedState> GetOvrins(Func<OvrinSynchronizedState, bool> accepts) => m_ovrin.Where(accepts);

    private static bool IsTargetable(FightObjectSynchronizedState state) => !state.HasProperty(SummonProperty.Untargetable);

    private static CardTargetCell At(FightObjectSynchronizedState state) => new(state.Coords);

    /// <summary>
    /// Skipping flagged objects lets a newcomer be found on a cell whose former occupant still
    /// awaits Cleanup.
    /// </summary>
    private static Option<T> FindAt<T>(IEnumerable<T> states, Coords cell) where T : FightObjectSynchronizedState
        => states.FirstOption(s => !s.IsRemoved && s.Coords == cell);

    /// <summary>
    /// Looks at summons only; an area or a relic on the cell doesn't matter to it.
    /// </summary>
    private bool HasNoSummon(Coords cell) => GetSummoningAt(cell).IsEmpty;

    private IEnumerable<CardTargetCell> GetEmptySpawnCells(FightSide side)
    {
        // The size is read now, the cells only when the result is walked. Columns count from 1 to
        // leave out the relics: with a size of 3, the side that began gets columns 1 to 3 and the
        // other 6 to 8.
        int size = side.GetFighter().SpawnAreaSize;
        return BoardHelper.GetCardTargets(HasNoSummon, BlockedRows, 1, size, side).Concat(GetSpawnableBushes(side.IsMine(), size));
    }

    /// <summary>
    /// Counts from column 0, where the relics stand: with a size of 3, columns 0 to 2 or 7 to 9.
    /// Only a relic fills a cell here, even a destroyed one; a summon doesn't.
    /// </summary>
    private IEnumerable<CardTargetCell> GetEmptyOvrinCells(FightSide side)
        => BoardHelper.GetCardTargets(cell => GetOvrinAt(cell).IsEmpty, BlockedRows, 0, side.GetFighter().SpawnAreaSize, side);
}
