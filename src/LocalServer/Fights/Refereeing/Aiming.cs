/*
 * Turns a card's kind of target into the spots the board allows, and checks a player's choice
 * against them. SpotsFor takes the parts that CastTargetTable lists and sifts cells, players,
 * summons, relics and areas for each. Find walks those spots and returns the first that matches
 * the location sent; LocationOf goes the other way. Spots are read lazily from the live fight, so
 * the enumeration has to end before the board changes.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Cards;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Targets;
using LocationType = Corvane.ZEP.Games.Common.Location.Types.LocationType;

namespace Corvane.ZEP.LocalServer.Fights.Refereeing;

/// <summary>Tells where a card may be aimed, by the same table as the clients.</summary>
internal sealed class Aiming(Fight fight)
{
    /// <summary>
    /// Counted forward from the first target: with Forward 1 and a target at X 4 the cells are X 5,
    /// 6 and 7. A taken cell drops out without ending the count.
    /// </summary>
    private const int IN_FRONT = 3;

    /// <param name="first">The first target, when the second is asked for.</param>
    public IEnumerable<Spot> SpotsFor(FightCard card, FightPlayer player, CastTarget target, Spot? first = null)
        => CastTargetTable.PartsOf(target).SelectMany(part => part switch
        {
            CellTargets p => Cells(p.Cells, player, first).Select(c => new Spot(c)),
            SpawnAreaTargets p => SpawnAreas(player, p.Type).Select(c => new Spot(c)),
            GodTargets p => fight.Players.Where(g => IsOf(p.Side, player, g)).Select(g => new Spot(g)),
            SummonTargets p => fight.Objects.OfType<Summon>().Where(s => IsAimable(s) && Fits(p, s, player, card)).Select(s => new Spot(s)),
            RelicTargets p => fight.Players.SelectMany(fight.RelicsOf)
                .Where(r => IsAimable(r) && !fight.BlockedRows.Contains(r.Cell.Y) && Fits(p, r, player)).Select(r => new Spot(r)),
            AreaTargets p => fight.Objects.OfType<Area>()
                .Where(a => IsAimable(a) && Fits(p, a, player) && a.Cell != first?.Cell).Select(a => new Spot(a)),
            _ => [],
        });

    /// <summary>What a player has aimed at; null when the card can't be aimed there.</summary>
    public Spot? Find(FightCard card, FightPlayer player, CastTarget target, Location? location, Spot? first = null)
    {
        if (location == null)
            return null;
        // Any spot of a named row or column matches, so the order of SpotsFor decides which one
        // stands for it.
        foreach (var spot in SpotsFor(card, player, target, first))
        {
            // A first spot makes this the second target, and then a clicked cell is accepted even
            // for AnyRow and AnyColumn.
            if (IsMeant(spot, target, location, isSecond: first != null))
                return spot;
        }
        return null;
    }

    /// <summary>How a player would tell this spot.</summary>
    public static Location LocationOf(Spot spot, CastTarget target) => spot switch
    {
        { Piece: FightPlayer player }
            => new() { LocType = player.Number == 0 ? LocationType.FirstPlayerGod : LocationType.SecondPlayerGod },
        _ when target == CastTarget.AnyRow => new() { LocType = LocationType.Row, RowIndex = spot.Cell!.Value.Y },
        _ when target == CastTarget.AnyColumn => new() { LocType = LocationType.Column, ColumnIndex = spot.Cell!.Value.X },
        _ => new() { LocType = LocationType.Cell, Cell = Journal.Coordinates(spot.Cell!.Value) },
    };

    /// <summary>Clients name a second target by the cell that was clicked, also where a row or a column is asked for.</summary>
    private static bool IsMeant(Spot spot, CastTarget target, Location location, bool isSecond) => location.LocType switch
    {
        LocationType.FirstPlayerGod => spot.Piece is FightPlayer { Number: 0 },
        LocationType.SecondPlayerGod => spot.Piece is FightPlayer { Number: 1 },
        LocationType.Row => target == CastTarget.AnyRow && spot.Cell?.Y == location.RowIndex,
        LocationType.Column => target == CastTarget.AnyColumn && spot.Cell?.X == location.ColumnIndex,
        LocationType.Cell => (isSecond || target is not CastTarget.AnyRow and not CastTarget.AnyColumn) && location.Cell != null
            && spot.Cell == new Cell(location.Cell.X, location.Cell.Y),
        _ => false,
    };

    /// <summary>
    /// Asked of summons, relics and areas; cells and players are offered without this test.
    /// </summary>
    private static bool IsAimable(FightObject o) => !o.Has(SummonProperty.Untargetable);

    /// <summary>
    /// Any side but Any and Allied means the other player: for his piece both comparisons are
    /// false, so they are equal and it fits.
    /// </summary>
    private static bool IsOf(TargetSide side, FightPlayer player, FightPlayer owner)
        => side == TargetSide.Any || (owner == player) == (side == TargetSide.Allied);

    /// <summary>
    /// InFront and Adjacent give nothing without a first target that has a cell. Their coordinates
    /// may lie beyond the edge, as Y -1 does for a target in row 0, and fight.IsFree is the one
    /// check on them.
    /// </summary>
    private IEnumerable<Cell> Cells(TargetCells cells, FightPlayer player, Spot? first)
    {
        // Passing the opponent to Columns measures from his relics in his direction, which mirrors
        // the same count onto his side.
        var opponent = player.Opponent;
        return cells switch
        {
            TargetCells.All => Columns(player, FightOptions.COLUMNS - 2),
            TargetCells.Empty => Columns(player, FightOptions.COLUMNS - 2).Where(fight.IsFree),
            TargetCells.EmptyAlliedHalf => Columns(player, FightOptions.COLUMNS / 2 - 1).Where(IsOpen),
            TargetCells.EmptyOpponentHalf => Columns(opponent, FightOptions.COLUMNS / 2 - 1).Where(IsOpen),
            TargetCells.EmptyAlliedHalfWithoutArea => Columns(player, FightOptions.COLUMNS / 2 - 1)
                .Where(c => IsOpen(c) && fight.AreaAt(c) == null),
            TargetCells.AlliedSpawn => Columns(player, player.SpawnColumns).Where(fight.IsFree).Concat(SpawnAreas(player, AoeType.Bush)),
            TargetCells.OpponentSpawn => Columns(opponent, opponent.SpawnColumns)
                .Where(fight.IsFree).Concat(SpawnAreas(opponent, AoeType.Bush)),
            TargetCells.FirstAlliedSpawn => Columns(player, 1).Where(fight.IsFree),
            TargetCells.FirstAlliedSpawnWithoutArea => Columns(player, 1).Where(c => fight.IsFree(c) && fight.AreaAt(c) == null),
            TargetCells.InFront when first?.Cell is { } at => Enumerable.Range(1, IN_FRONT)
                .Select(i => at with { X = at.X + i * player.Forward }).Where(fight.IsFree),
            TargetCells.Adjacent when first?.Cell is { } at => new[] { at with { Y = at.Y - 1 }, at with { Y = at.Y + 1 } }
                .Where(fight.IsFree),
            _ => [],
        };

        // A free cell may still hold an area, hence the separate AreaAt tests above. The first
        // target's cell is shut out so that it can't be chosen twice.
        bool IsOpen(Cell cell) => fight.IsFree(cell) && cell != first?.Cell;
    }

    /// <summary>The columns before a player's relics, but for blocked rows.</summary>
    private IEnumerable<Cell> Columns(FightPlayer player, int count)
    {
        // Goes row by row and from the relic outwards; whoever takes the first spot depends on
        // this order.
        for (int y = 0; y < fight.Options.Rows; y++)
        {
            // Starts at 1 to leave out the relic's own column: RelicColumn 0, Forward 1 and count
            // 3 give columns 1, 2 and 3. A blocked row fails the condition at once.
            for (int i = 1; i <= count && !fight.BlockedRows.Contains(y); i++)
                yield return new(player.RelicColumn + i * player.Forward, y);
        }
    }

    /// <summary>
    /// Takes areas beyond the spawn columns, since AlliedSpawn and OpponentSpawn already get the
    /// cells within them from Columns and would list them twice.
    /// </summary>
    private IEnumerable<Cell> SpawnAreas(FightPlayer player, AoeType type)
        => fight.Objects.OfType<Area>()
            .Where(a => a.Owner == player && a.Data.AoeType == type)
            .Where(a => player.StepsTo(a.Cell.X) > player.SpawnColumns && fight.IsFree(a.Cell))
            .Select(a => a.Cell);

    /// <summary>
    /// Side goes by the owner, half by where the summon stands now. Limits include their own value:
    /// AttackAtMost with 3 takes an attack of 3 but not 4. Without a range HasRangeAbove1 fails, as
    /// comparing null gives false. A test without a case here passes.
    /// </summary>
    private static bool Fits(SummonTargets wanted, Summon s, FightPlayer player, FightCard card)
        => IsOf(wanted.Side, player, s.Owner)
            && (wanted.Half == TargetSide.Any || player.IsInHalf(s.Cell) == (wanted.Half == TargetSide.Allied)) && wanted.Test switch
        {
            SummonTest.Wounded => s.Life != s.FullLife,
            SummonTest.HasRange => s.Range != null,
            SummonTest.HasRangeAbove1 => s.Range?.Max > 1,
            SummonTest.HasArmor => s.Armor > 0,
            SummonTest.NotStatue => !s.Has(SummonProperty.Statue),
            SummonTest.CanCharge => !s.IsFrozen && !s.Has(SummonProperty.Rooted),
            SummonTest.NotRooted => !s.Has(SummonProperty.Rooted),
            SummonTest.Infinite => s.Data.Rarity == CardRarity.Infinite,
            SummonTest.OfFamily => s.Families.Contains(wanted.Family),
            SummonTest.SharesFamily => card.Data.GetSummonFamilies().Any(s.Families.Contains),
            SummonTest.NeitherGuardNorGuarded => s.Guard == null && s.Guarded == null,
            SummonTest.AttackAtMost => s.Attack <= wanted.Value,
            SummonTest.NotStatueWithAttackAtMost => s.Attack <= wanted.Value && !s.Has(SummonProperty.Statue),
            SummonTest.AttackAtLeast => s.Attack >= wanted.Value,
            SummonTest.AttackIs => s.Attack == wanted.Value,
            _ => true,
        };

    /// <summary>
    /// Destroyed relics fit the Destroyed test and no other; that test has no further condition and
    /// falls to the default case.
    /// </summary>
    private static bool Fits(RelicTargets wanted, Relic r, FightPlayer player)
        => IsOf(wanted.Side, player, r.Owner) && r.IsGone == (wanted.Test == RelicTest.Destroyed) && wanted.Test switch
        {
            RelicTest.Wounded => r.Life != r.FullLife,
            RelicTest.Equipped => r.Has(SummonProperty.EquipementAttached),
            RelicTest.NotEquipped => !r.Has(SummonProperty.EquipementAttached),
            RelicTest.NotInvulnerable => !r.Has(SummonProperty.Invulnerable),
            RelicTest.NotGuarded => r.Guard == null,
            _ => true,
        };

    /// <summary>
    /// A null type admits all types, but ButPrisms still shuts out prisms, even if the type asks
    /// for them.
    /// </summary>
    private static bool Fits(AreaTargets wanted, Area a, FightPlayer player)
        => IsOf(wanted.Side, player, a.Owner) && (wanted.Type == null || wanted.Type == a.Data.AoeType)
            && !(wanted.ButPrisms && a.Data.AoeType == AoeType.Prism);
}
