/*
 * Works out which places a held spell would touch, on top of the target rules inherited from
 * CardTargetValidator. A whole-column or whole-row spell over a cell is answered straight from
 * BoardHelper; other cases go through the inherited GetValidTargets. That method calls back into
 * the overrides here, which ask the board for its plain location lists where the base asks for the
 * targetable ones. The filters shared by the validators still apply to what the overrides return.
 */
using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Values;

namespace Corvane.ZEP.Fights.Model;

/// <summary>Tells what a spell will affect while it is held over a target: also what it couldn't be aimed at.</summary>
public sealed class CardTargetAffectedSelector : CardTargetValidator
{
    /// <summary>
    /// Read anew on each use; the board state must exist before a target is asked for.
    /// </summary>
    private static BoardSynchronizedState Board => ZepMain.BoardSynchronizedState!;

    /// <summary>
    /// The hovered place is passed on as the primary target, so cells in front of or beside it are
    /// counted from its coordinates. For a column or row spell only the matching coordinate of the
    /// cell matters: over (2, 3), AnyColumn takes column 2 and AnyRow takes row 3.
    /// </summary>
    public IEnumerable<CardTargetLocationPlayable> GetAffectedTargets(ICardInstance card, CastTarget castTarget,
        CardTargetLocationPlayable hovered) => (castTarget, hovered) switch
    {
        (CastTarget.AnyColumn, CardTargetCell cell) => BoardHelper.GetCardTargetsForColumn(cell.Coords.x, Board.BlockedRows),
        (CastTarget.AnyRow, CardTargetCell cell) => BoardHelper.GetCardTargetsForRow(cell.Coords.y, Board.BlockedRows, 1),
        _ => GetValidTargets(card, castTarget, hovered),
    };

    /// <summary>
    /// Joins the results in the order of the cast targets without removing doubles, so a place that
    /// two of them reach comes twice.
    /// </summary>
    public IEnumerable<CardTargetLocationPlayable> GetAffectedTargets(ICardInstance card, IReadOnlyList<CastTarget> castTargets,
        CardTargetLocationPlayable hovered)
        => castTargets.SelectMany(t => GetAffectedTargets(card, t, hovered));

    public override IEnumerable<CardTargetLocationPlayable> GetSummons() => FilterCells(Board.GetSummonLocations());
    public override IEnumerable<CardTargetLocationPlayable> GetSummons(Func<SummonSynchronizedState, bool> accepts)
        => FilterCells(Board.GetSummonLocations(accepts));

    public override IEnumerable<CardTargetLocationPlayable> GetSummonsWithAttackLessEquals(bool allied, int value)
        => FilterCells(Board.GetSummonLocations(s => s.IsMine == allied && s.Attack <= value));

    public override IEnumerable<CardTargetLocationPlayable> GetSummonsWithAttackLessEquals(int value)
        => FilterCells(Board.GetSummonLocations(s => s.Attack <= value));
    public override IEnumerable<CardTargetLocationPlayable> GetSummonsWithAttackMoreEquals(int value)
        => FilterCells(Board.GetSummonLocations(s => s.Attack >= value));

    public override IEnumerable<CardTargetLocationPlayable> GetSummonsWithAttackMoreEquals(bool allied, int value)
        => FilterCells(Board.GetSummonLocations(s => s.IsMine == allied && s.Attack >= value));

    /// <summary>
    /// With a null primary the comparison holds for each area, so none is left out.
    /// </summary>
    public override IEnumerable<CardTargetLocationPlayable> GetAoes(Coords? primary)
        => FilterCells(Board.GetAOELocations(a => a.Coords != primary));

    public override IEnumerable<CardTargetLocationPlayable> GetAoes(Func<AoeSynchronizedState, bool> accepts, Coords? primary)
        => FilterCells(Board.GetAOELocations(a => a.Coords != primary && accepts(a)));

    public override IEnumerable<CardTargetLocationPlayable> GetOvrins() => FilterCells(Board.GetOvrinLocations());
    public override IEnumerable<CardTargetLocationPlayable> GetOvrins(Func<OvrinSynchronizedState, bool> accepts)
        => FilterCells(Board.GetOvrinLocations(accepts));
    public override IEnumerable<CardTargetLocationPlayable> GetDestroyedOvrins() => FilterCells(Board.GetDestroyedOvrinLocations());
    public override IEnumerable<CardTargetLocationPlayable> GetDestroyedOvrins(Func<OvrinSynchronizedState, bool> accepts)
        => FilterCells(Board.GetDestroyedOvrinLocations(accepts));
}
