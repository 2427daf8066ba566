using com.corvane.zep.data;
using Corvane.ZEP.LocalServer.Fights.Computers.Seeing;
using Corvane.ZEP.LocalServer.Fights.Refereeing;
using Corvane.ZEP.Rules;

namespace Corvane.ZEP.LocalServer.Fights.Computers.Ideas;

/// <summary>Where an area is laid. Each rule names places that nobody would choose for it.</summary>
internal sealed class AreaPlaces(Fight fight, FightPlayer player, Sight sight, FightCard card)
{
    // Whether it hurts only rivals who step on it. What hurts anybody has no rule for that, but damage of its own.
    private readonly bool m_hurtsRivals = card.DoesAt(RuleMoment.Entered, RuleEffect.Damage);

    public List<Cell> Choose(List<Cell> cells)
    {
        cells.RemoveAll(c => sight.IsForsaken(c.Y) || IsMislaid(c));
        return cells;
    }

    private bool IsMislaid(Cell cell) => ((AoeCardData)card.Data).AoeType switch
    {
        AoeType.Loot => IsLootForRivals(cell),
        AoeType.Trap => IsNeedlessTrap(cell) || IsTrapForNobody(cell) || IsVainHold(cell),
        // Creatures may arrive on a bush, but in the first columns they do so anyway.
        AoeType.Bush => IsUseless(cell) || player.ArrivesAt(cell),
        AoeType.Glyph => IsUseless(cell) || IsBeforeOwnFeet(cell) || GuardsNothing(cell) || HelpsNobodyBeside(cell) || HelpsRivals(cell),
        _ => IsUseless(cell) || HelpsRivals(cell),
    };

    private bool IsUseless(Cell cell) => IsOneTooMany(cell) || HelpsNobodyInRow(cell);

    /// <summary>Loot is for whoever comes first: that has to be somebody of his own.</summary>
    private bool IsLootForRivals(Cell cell) => (sight.HasRivalIn(cell.Y) || IsCutOff(cell)) && !IsReached(cell);

    /// <summary>The last one before it never leaves, and nobody arrives past him.</summary>
    private bool IsCutOff(Cell cell)
        => sight.Own.Where(s => s.Cell.IsBehind(cell, player)).MaxBy(s => player.StepsTo(s.Cell.X)) is { } last
            && last.Sits && player.StepsTo(last.Cell.X) >= player.SpawnColumns;

    /// <summary>
    /// A trap is for a rival who comes, or for a relic that is worth a guard. A second one of its kind is only for a rival who comes for a
    /// true relic: before a false one a single trap is enough to pretend.
    /// </summary>
    private bool IsNeedlessTrap(Cell cell)
    {
        if (HasSame(cell))
            return !sight.HasRivalIn(cell.Y) || !sight.OwnRelic(cell.Y).IsTrue;
        return !sight.HasRivalIn(cell.Y) && !sight.IsWorthGuarding(cell.Y);
    }

    /// <summary>Nobody comes there, or gets past one who has sat down on the way.</summary>
    private bool IsTrapForNobody(Cell cell)
        => sight.IsShut(cell.Y) || (sight.FirstRivalAhead(cell) is { } first && first.Sits && player.IsInHalf(first.Cell));

    /// <summary>Who only can't walk on strikes a relic all the same once he stands before it.</summary>
    private bool IsVainHold(Cell cell)
        => player.StepsTo(cell.X) == 1
            && card.Rules is [{ Do: RuleEffect.Property, Value: SetPropertyData { PropertyType: SummonProperty.NoMovementPoints } }];

    /// <summary>What hurts anybody lies before a relic, and not before own feet.</summary>
    private bool IsBeforeOwnFeet(Cell cell)
        => card.HasDamage && (sight.OwnRelic(cell.Y).IsGone || IsReached(cell));

    /// <summary>What hurts only rivals may lie before own feet, but there has to be a relic behind it.</summary>
    private bool GuardsNothing(Cell cell) => m_hurtsRivals && sight.OwnRelic(cell.Y).IsGone;

    /// <summary>
    /// One of a kind is enough for a row. But those that hurt only rivals may be several where one comes for a true relic.
    /// </summary>
    private bool IsOneTooMany(Cell cell) => HasSame(cell) && !(m_hurtsRivals && sight.IsWorthGuarding(cell.Y) && sight.HasRivalIn(cell.Y));

    private bool HasSame(Cell cell)
        => fight.Objects.Any(o => o is Area a && a.Data == card.Data && a.Owner == player && a.Cell.Y == cell.Y);

    /// <summary>What helps a whole row is for one where somebody of his own is.</summary>
    private bool HelpsNobodyInRow(Cell cell)
        => card.Rules.Any(HelpsRow) && !sight.HasOwnIn(cell.Y);

    private static bool HelpsRow(CardRule rule)
        => rule.When == RuleMoment.Always && rule.On.Any(static f => f is OnSameRowFilterData)
            && rule.On.Any(static f => f is SideFilterData { Value: SideFilterEnum.Allied });

    /// <summary>What helps those beside it as a turn begins is for somebody who is still there then.</summary>
    private bool HelpsNobodyBeside(Cell cell)
        => card.Rules.Any(static r => r.When == RuleMoment.TurnStarts && r.On.Any(static f => f is CellsAroundFilterData))
            && !sight.Own.Exists(s => (s.IsSick || !s.Walks) && s.Cell.DistanceTo(cell) <= 1);

    /// <summary>What helps whoever steps on it lies only where the own side attacks alone.</summary>
    private bool HelpsRivals(Cell cell)
        => (card.Does(RuleEffect.Pull) || card.Does(RuleEffect.Attack))
            && (sight.HasRivalIn(cell.Y) || sight.IsWorthGuarding(cell.Y) || !sight.IsGoal(cell.Y));

    /// <summary>Somebody of his own steps there in this very turn, and meets no rival before.</summary>
    private bool IsReached(Cell cell)
    {
        int steps = player.StepsTo(cell.X);
        var nearest = fight.Objects.OfType<Summon>().Where(s => s.Cell.Y == cell.Y && player.StepsTo(s.Cell.X) <= steps)
            .MaxBy(s => player.StepsTo(s.Cell.X));
        return nearest is { Walks: true, IsSick: false } && nearest.Owner == player
            && player.StepsTo(nearest.Cell.X) + nearest.Movement >= steps;
    }
}
