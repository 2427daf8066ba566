/*
 * Writes what player events say into the Fighter model: action points, both reserves and the spawn
 * area. An executor finds its fighter by index, usually through Players.Find, and an unknown index
 * is reported as a miss and changes nothing. Events for lost, gained and used points meet in
 * Players.SetActionPoints, because each carries the value that holds afterwards and nothing has to
 * be added or subtracted.
 */
using Corvane.ZEP.Fights.GameEvents;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Values;

namespace Corvane.ZEP.Fights.Executors;

// The counters of a player follow at once, as soon as a batch arrives.

public sealed partial class ActionPointsLostExecutor
{
    protected override void ExecuteImmediate(ActionPointsLostEvent evt, GameEvent? parent)
        => Players.SetActionPoints(evt.ConcernedFighter, evt.Modif, nameof(ActionPointsLostExecutor));
}

public sealed partial class ActionPointsGainedExecutor
{
    protected override void ExecuteImmediate(ActionPointsGainedEvent evt, GameEvent? parent)
        => Players.SetActionPoints(evt.ConcernedFighter, evt.Modif, nameof(ActionPointsGainedExecutor));
}

public sealed partial class ActionPointsUsedExecutor
{
    protected override void ExecuteImmediate(ActionPointsUsedEvent evt, GameEvent? parent)
        => Players.SetActionPoints(evt.ConcernedFighter, evt.Modif, nameof(ActionPointsUsedExecutor));
}

public sealed partial class ActionPointsGainedForTurnExecutor
{
    /// <summary>The points themselves come with the message that starts the turn.</summary>
    protected override void ExecuteImmediate(ActionPointsGainedForTurnEvent evt, GameEvent? parent)
    {
        // Only the HUD is told here; fighter.ActionPoints stays untouched. The fighter is looked
        // up for its Index, from which the side is taken, and without a HUD nothing happens.
        if (Players.Find(evt.ConcernedFighter, nameof(ActionPointsGainedForTurnExecutor)) is { } fighter
            && ZepMain.FightHud.Is(out IFightHud? hud))
            hud.SetAvailableActionPoint(ZepMain.FightInfo!.GetSide(fighter.Index), evt.Modif.ValueAfter);
    }
}

public sealed partial class APReserveUsedExecutor
{
    protected override void ExecuteImmediate(APReserveUsedEvent evt, GameEvent? parent)
    {
        if (Players.Find(evt.FightObject, nameof(APReserveUsedExecutor)) is not { } fighter)
            return;
        // The event's own values aren't read: using the reserve empties it. The refresh comes
        // after the zero, so that it can't draw the old amount.
        fighter.ActionPointReserve = 0;
        fighter.RefreshActionPointReserveUI();
    }
}

public sealed partial class APReserveModifiedExecutor
{
    protected override void ExecuteImmediate(APReserveModifiedEvent evt, GameEvent? parent)
    {
        if (Players.Find(evt.FightObject, nameof(APReserveModifiedExecutor)) is { } fighter)
            fighter.ActionPointReserve = evt.Value.ValueAfter;
    }
}

public sealed partial class SeedReserveModifiedExecutor
{
    protected override void ExecuteImmediate(SeedReserveModifiedEvent evt, GameEvent? parent)
    {
        if (Players.Find(evt.FightObject, nameof(SeedReserveModifiedExecutor)) is { } fighter)
            fighter.SeedReserve = evt.Value.ValueAfter;
    }
}

public sealed partial class SpawnAreaExpandedExecutor
{
    protected override void ExecuteImmediate(SpawnAreaExpandedEvent evt, GameEvent? parent)
    {
        // Looked up without Players.Find, so the miss is reported here.
        if (ZepMain.FightInfo!.GetFighter(evt.ConcernedPlayer) is { } fighter)
            fighter.SpawnAreaSize = evt.Modif.ValueAfter;
        else
            GameEventLogicExecutor.Miss($"SpawnAreaExpandedExecutor: Could not find fighter #{evt.ConcernedPlayer}");
    }
}

internal static class Players
{
    /// <summary>
    /// The executor's name only serves the message. Callers must check for null, since a miss
    /// doesn't stop them.
    /// </summary>
    public static Fighter? Find(int index, string executor)
    {
        var fighter = ZepMain.FightInfo!.GetFighter(index);
        if (fighter == null)
            GameEventLogicExecutor.Miss($"{executor}: Could not find Fighter #{index}");
        return fighter;
    }

    public static void SetActionPoints(int index, ValueModif change, string executor)
    {
        if (Find(index, executor) is not { } fighter)
            return;
        // A change from 6 to 4 stores 4, whether the points were lost or used. The model is set
        // for both sides, the display only for the own one.
        fighter.ActionPoints = change.ValueAfter;
        // What the rival has left is told with what is seen of him.
        if (fighter.Side.IsMine())
            fighter.UpdateActionPointsUI();
    }
}
