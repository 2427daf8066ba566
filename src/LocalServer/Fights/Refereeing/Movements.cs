using com.corvane.zep.data;
using Corvane.ZEP.Games.Common;
using EventType = Corvane.ZEP.Games.Events.GameEventData.Types.EventType;

namespace Corvane.ZEP.LocalServer.Fights.Refereeing;

/// <summary>Moves summons: by themselves at the end of a turn, or by an effect.</summary>
internal sealed class Movements(Fight fight)
{
    /// <summary>One after the other, row by row from the player's edge, the most advanced first.</summary>
    public void Run(FightPlayer player)
    {
        foreach (int row in fight.RowsFrom(player))
        {
            foreach (var summon in FindInRow(player, row))
            {
                if (!summon.IsGone && summon.Owner == player && !fight.IsDecided)
                    Act(summon, MovementType.Walk);
            }
        }
        foreach (int row in fight.RowsFrom(player))
        {
            // Nothing is left to strike there.
            if (!fight.IsDecided && fight.RelicsOf(player.Opponent)[row].IsGone && fight.SummonAt(new(player.LastColumn, row)) is { } summon && summon.Owner == player)
                fight.Departures.Recall(summon);
        }
    }

    /// <summary>Walks and strikes, again after a kill, as long as there are steps.</summary>
    public void Act(Summon summon, MovementType how)
    {
        int steps = summon.Movement;
        int kills = 0;
        do
        {
            steps = Walk(summon, steps, how);
            // Another may stand at once where one has died, so that it would go on for ever without a step.
            if (kills++ > summon.Movement)
                return;
            if (summon.IsGone || fight.IsDecided || fight.Strikes.TargetOf(summon) is not { } target
                || !fight.Strikes.Strike(summon, target))
                return;
        } while (steps > 0 && !summon.IsGone && !fight.IsDecided);
    }

    /// <summary>Moves a summon and lets it meet what lies where it arrives.</summary>
    public void Move(Summon summon, Cell to, MovementType how)
    {
        var from = summon.Cell;
        fight.Move(summon, to);
        Arrive(summon, from, how);
    }

    /// <summary>Slides it away from the player's relics or towards them, until something is in the way.</summary>
    public void Slide(Summon summon, int direction, int cells, MovementType how)
    {
        if (!CanBeMoved(summon))
            return;
        var from = summon.Cell;
        for (int i = 0; i < cells && !summon.IsGone; i++)
        {
            var next = summon.Cell with { X = summon.Cell.X + direction };
            if (!fight.IsFree(next))
                break;
            fight.Move(summon, next);
            if (!fight.Arrivals.IsMet(summon))
                continue;
            Arrive(summon, from, how);
            // What lay there may have thrown it somewhere else.
            if (summon.Cell != next)
                return;
            from = next;
        }
        if (!summon.IsGone && from != summon.Cell)
            Arrive(summon, from, how);
    }

    public bool CanBeMoved(Summon summon) => !summon.IsGone && !summon.Has(SummonProperty.Rooted) && !summon.Has(SummonProperty.Statue);

    public bool CanSlide(Summon summon, int direction)
        => CanBeMoved(summon) && fight.IsFree(summon.Cell with { X = summon.Cell.X + direction });

    private int Walk(Summon summon, int steps, MovementType how)
    {
        var from = summon.Cell;
        while (steps > 0 && summon.Walks && !(summon.Range != null && fight.Strikes.SummonAhead(summon) != null)
            && NextCell(summon) is { } next)
        {
            steps -= Math.Abs(next.X - summon.Cell.X);
            fight.Move(summon, next);
            if (!fight.Arrivals.IsMet(summon))
                continue;
            Arrive(summon, from, how);
            if (summon.IsGone || fight.IsDecided)
                return 0;
            from = summon.Cell;
        }
        if (from != summon.Cell)
            Arrive(summon, from, how);
        return steps;
    }

    private Cell? NextCell(Summon summon)
    {
        int forward = summon.Owner.Forward;
        var next = summon.Cell with { X = summon.Cell.X + forward };
        while (summon.Has(SummonProperty.PasserThroughWalls) && fight.SummonAt(next)?.Has(SummonProperty.Statue) == true)
            next = next with { X = next.X + forward };
        return fight.IsFree(next) ? next : null;
    }

    private void Arrive(Summon summon, Cell from, MovementType how)
    {
        var e = fight.Journal.Write(EventType.FightObjectMoved, summon.Number);
        e.CellCoord1 = Journal.Coordinates(from);
        e.CellCoord2 = Journal.Coordinates(summon.Cell);
        e.MovementType1 = how;
        using (fight.Journal.Under(e))
        {
            if (summon.Poison > 0)
                fight.Damages.Deal(summon, summon.Poison * from.DistanceTo(summon.Cell), new(-1, summon.Owner.Opponent));
            if (!summon.IsGone)
                fight.Arrivals.Enter(summon);
            fight.Auras.Update();
        }
    }

    /// <summary>Those that act.</summary>
    private List<Summon> FindInRow(FightPlayer player, int row)
    {
        var found = new List<Summon>();
        for (int x = player.LastColumn; fight.IsOnBoard(new(x, row)); x -= player.Forward)
        {
            if (fight.SummonAt(new(x, row)) is { IsSick: false, IsFrozen: false } summon && summon.Owner == player)
                found.Add(summon);
        }
        return found;
    }
}
