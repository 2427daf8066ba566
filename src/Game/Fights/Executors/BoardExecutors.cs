/*
 * Writes fight events into the board's model, ZepMain.BoardSynchronizedState, and leaves the views
 * alone. Where an object must exist already, its state is looked up by the id in
 * ConcernedFightObject, so the event that adds it has to run before those that move it, change its
 * team or uncover it. A lookup that finds nothing changes nothing and is reported. BoardMender
 * later holds the views against what is written here.
 */
using com.corvane.zep.data;
using Corvane.Logging;
using Corvane.ZEP.Fights.GameEvents;
using Corvane.ZEP.Fights.Model;

namespace Corvane.ZEP.Fights.Executors;

// What comes onto the board, moves there and leaves it.

public sealed partial class NewSummonExecutor
{
    protected override void ExecuteImmediate(NewSummonEvent evt, GameEvent? parent) => ZepMain.BoardSynchronizedState!.AddSummon(new(evt));
}

public sealed partial class NewAOEExecutor
{
    protected override void ExecuteImmediate(NewAOEEvent evt, GameEvent? parent) => ZepMain.BoardSynchronizedState!.AddAoe(new(evt));
}

public sealed partial class FightObjectMovedExecutor
{
    protected override void ExecuteImmediate(FightObjectMovedEvent evt, GameEvent? parent)
    {
        // The view isn't moved here: after a move to (3, 2) only Coords says so, and
        // BoardMender.Put then expects the view at (3, 2, 0).
        if (ZepMain.BoardSynchronizedState!.Get(evt.ConcernedFightObject) is { } state)
            state.Coords = evt.To;
        else
            GameEventLogicExecutor.Miss($"FightObjectMovedExecutor: Could not find FightObjectSynchronizedState #{evt.ConcernedFightObject}.", evt.ConcernedFightObject);
    }
}

public sealed partial class FightObjectRemovedExecutor
{
    protected override void ExecuteImmediate(FightObjectRemovedEvent evt, GameEvent? parent)
        => ZepMain.BoardSynchronizedState!.RemoveFightObject(evt.ConcernedFightObject);
}

public sealed partial class SummoningChangedTeamExecutor
{
    protected override void ExecuteImmediate(SummoningChangedTeamEvent evt, GameEvent? parent) => ChangeTeam(evt);

    /// <summary>
    /// The end of a change is handled like its beginning: the side comes from NewOwnerFighter both
    /// times, not from a remembered former owner.
    /// </summary>
    protected override void StopImmediate(SummoningChangedTeamEvent evt, GameEvent? parent) => ChangeTeam(evt);

    private static void ChangeTeam(SummoningChangedTeamEvent evt)
    {
        if (ZepMain.BoardSynchronizedState!.Get<SummonSynchronizedState>(evt.ConcernedFightObject) is { } summon)
            summon.IsMine = ZepMain.FightInfo!.GetSide(evt.NewOwnerFighter).IsMine();
        else
            Log.Info($"SummoningChangedTeamExecutor: Could not find SummonSynchronizedState #{evt.ConcernedFightObject}");
    }
}

public sealed partial class OvrinRevealedExecutor
{
    protected override void ExecuteImmediate(OvrinRevealedEvent evt, GameEvent? parent)
    {
        if (ZepMain.BoardSynchronizedState!.Get<OvrinSynchronizedState>(evt.ConcernedFightObject) is { } ovrin)
            (ovrin.Revealed, ovrin.Type) = (true, (OvrinType)evt.OvrinType);
        else
            GameEventLogicExecutor.Miss($"OvrinRevealedExecutor: could not find a OvrinSynchronizedState #{evt.ConcernedFightObject}", evt.ConcernedFightObject);
    }
}

public sealed partial class OvrinHiddenExecutor
{
    /// <summary>Who saw the relic goes on knowing which it is.</summary>
    protected override void ExecuteImmediate(OvrinHiddenEvent evt, GameEvent? parent)
    {
        // Type keeps its value, and BoardMender copies it to the view together with the flag.
        if (ZepMain.BoardSynchronizedState!.Get<OvrinSynchronizedState>(evt.ConcernedFightObject) is { } ovrin)
            ovrin.Revealed = false;
        else
            GameEventLogicExecutor.Miss($"OvrinHiddenExecutor: could not find a OvrinSynchronizedState #{evt.ConcernedFightObject}", evt.ConcernedFightObject);
    }
}

public sealed partial class BlockedRowExecutor
{
    /// <summary>
    /// The blocked rows matter to played cards too: CardToBePlayedExecutor.PlaceOf hands them to
    /// BoardHelper.GetFirstRow to find the cell where the effect on a column begins.
    /// </summary>
    protected override void ExecuteImmediate(BlockedRowEvent evt, GameEvent? parent)
        => ZepMain.BoardSynchronizedState!.AddBlockedRow(evt.Row);
}

public sealed partial class UnblockedRowExecutor
{
    protected override void ExecuteImmediate(UnblockedRowEvent evt, GameEvent? parent)
        => ZepMain.BoardSynchronizedState!.RemoveBlockedRow(evt.Row);
}
