/*
 * Decides which cards an effect concerns and which spots on the board, or players, it reaches.
 * Targeting starts from candidates such as AllPieces or AllCells give, and the public Narrow
 * passes them through the target filters in order, so what one filter leaves is what the next one
 * sees. Filters that depend on the whole list, such as counts, random draws and sides, are handled
 * in the private Narrow; the others are judged spot by spot in Keeps, which asks KeepsPlace about
 * the cell and then KeepsObject about what stands there. The Cause supplies the point of view:
 * owner, holder, triggerer and reference spot. The order of the candidates matters, because
 * several filters simply take the first ones.
 */
using com.corvane.zep.data;
using Corvane.Logging;
using Corvane.ZEP.Cards;

namespace Corvane.ZEP.LocalServer.Fights.Refereeing;

/// <summary>Narrows what an effect reaches, and tells cards apart.</summary>
internal sealed class Filters(Fight fight)
{
    /// <summary>
    /// An empty list accepts every card.
    /// </summary>
    public bool Accepts(List<CardsFilter> filters, FightCard card) => filters.TrueForAll(f => Accepts(f, card));

    /// <summary>
    /// The arms here need what only the fight knows or settle a case early; the rest is left to the
    /// filter itself. Cost is the card's present cost in the fight, not the printed one. A negated
    /// filter comes back through this method, so what it wraps is judged by the same rules. A spell
    /// filter with another rarity rejects at once, while a matching rarity still has to pass the
    /// filter's own test.
    /// </summary>
    public bool Accepts(CardsFilter? filter, FightCard card) => filter switch
    {
        CardGodFilter f => f.GodTypes.Contains(card.Data.GodType),
        CardsCostFilter f => card.Cost >= f.MinCost && card.Cost <= f.MaxCost,
        ExtensionCardsFilter f => f.Extension == card.Data.ExtensionId,
        FoilCardFilter f => f.IsFoil == fight.Cards.IsFoil(card.Printing),
        NegateCardsFilter f => !Accepts(f.Filter, card),
        SpellCardsFilter { Rarity: { } rarity } when card.Data.Rarity != rarity => false,
        _ => filter.Accepts(card.Data, card.Number),
    };

    /// <summary>Every object that stands, row by row from the player's edge, in a row from his side forward; then the players.</summary>
    public List<Spot> AllPieces(FightPlayer owner)
    {
        var all = new List<Spot>(fight.Objects.Count + 2 * fight.Options.Rows + 2);
        for (int i = 0; i < fight.Options.Rows; i++)
        {
            // With 5 rows, player 0 gets rows 4, 3, 2, 1, 0 and player 1 gets 0 to 4, so both
            // start at what is the left edge when they look forward. RowFilterEnum.Left uses the
            // same convention.
            int row = owner.Number == 0 ? fight.Options.Rows - 1 - i : i;
            for (int column = 0; column < FightOptions.COLUMNS; column++)
            {
                // Player 0 counts up from column 0, player 1 down from the last column, so the
                // owner's relic column comes first for both.
                var cell = new Cell(owner.RelicColumn + column * owner.Forward, row);
                if (fight.SummonAt(cell) is { } summon)
                    all.Add(new(summon));
                // A blocked row hides only its relic; summons and areas there are still listed.
                if (fight.RelicAt(cell) is { IsGone: false } relic && !fight.BlockedRows.Contains(row))
                    all.Add(new(relic));
                if (fight.AreaAt(cell) is { } area)
                    all.Add(new(area));
            }
        }
        // Players come last, so a filter that takes the first few prefers what is on the board.
        all.Add(new(owner));
        all.Add(new(owner.Opponent));
        return all;
    }

    /// <summary>
    /// The cells are produced lazily: the rows are asked for when the caller enumerates, not when
    /// it calls.
    /// </summary>
    public IEnumerable<Cell> AllCells(FightPlayer owner)
    {
        foreach (int row in fight.RowsFrom(owner))
        {
            for (int i = 0; i < FightOptions.COLUMNS; i++)
                yield return new(owner.RelicColumn + i * owner.Forward, row);
        }
    }

    /// <summary>The list is used up.</summary>
    public List<Spot> Narrow(List<Spot> spots, IEnumerable<object> filters, Cause cause)
    {
        // Entries that aren't target filters are skipped. Order counts: taking one spot and then
        // filtering by side may leave nothing, where the reverse order would find a target.
        foreach (var filter in filters.OfType<TargetFilterData>())
            spots = Narrow(spots, filter, cause);
        return spots;
    }

    /// <summary>Whether a cell lies on one of the halves meant.</summary>
    public bool IsInHalf(SideFilterEnum side, Cause cause, Cell cell) => Sides(side, cause).Any(p => p.IsInHalf(cell));

    /// <summary>
    /// The computer cases can give no player, one or both, depending on who is played by it. Values
    /// without an arm of their own mean both sides.
    /// </summary>
    private FightPlayer[] Sides(SideFilterEnum side, Cause cause) => side switch
    {
        SideFilterEnum.Allied => [cause.Owner],
        SideFilterEnum.Opponent => [cause.Owner.Opponent],
        SideFilterEnum.CurrentPlayerSide => [fight.Current],
        SideFilterEnum.NotCurrentPlayerSide => [fight.Current.Opponent],
        SideFilterEnum.IA => [.. fight.Players.Where(p => p.IsComputer)],
        SideFilterEnum.NotIA => [.. fight.Players.Where(p => !p.IsComputer)],
        _ => fight.Players,
    };

    /// <summary>
    /// Without a triggerer the two triggerer cases give nobody, so the player filter then keeps
    /// nothing.
    /// </summary>
    private FightPlayer[] Owners(PlayerFilterEnum player, Cause cause) => player switch
    {
        PlayerFilterEnum.Current => [fight.Current],
        PlayerFilterEnum.NotCurrent => [fight.Current.Opponent],
        PlayerFilterEnum.Owner => [cause.Owner],
        PlayerFilterEnum.NotOwner => [cause.Owner.Opponent],
        PlayerFilterEnum.TriggererOwner => cause.Triggerer != null ? [cause.Triggerer.Owner] : [],
        PlayerFilterEnum.TriggererOwnerOpponent => cause.Triggerer != null ? [cause.Triggerer.Owner.Opponent] : [],
        PlayerFilterEnum.AI => [.. fight.Players.Where(p => p.IsComputer)],
        PlayerFilterEnum.NotAI => [.. fight.Players.Where(p => !p.IsComputer)],
        _ => fight.Players,
    };

    /// <summary>
    /// Cases that need the whole list must stay ahead of the default. The same-row and same-column
    /// filters come here only with FirstOnly; otherwise they fall through to KeepsPlace. Some cases
    /// change the given list and others return a new one, so callers must go on with the result.
    /// </summary>
    private List<Spot> Narrow(List<Spot> spots, TargetFilterData filter, Cause cause)
    {
        // Null when there is no reference or it has no cell; filters that measure from it then
        // mostly keep nothing.
        var at = cause.Reference?.Cell;
        switch (filter)
        {
            case CountSelectionFilterData f:
                // Reversed, the last come first: two of a, b, c, d gives d, c.
                return f.ReverseOrder ? [.. spots.TakeLast(f.TargetsCount).Reverse()] : [.. spots.Take(f.TargetsCount)];
            case RandomSelectionFilterData f:
                return fight.Throws.Draw(spots, f.TargetsCount);
            case FirstInRowFilterData:
                // Advance is measured from each object's own side, so a summon 3 steps from its
                // relics beats an enemy 2 steps from his. On a tie the earlier spot in the list
                // stays.
                return [.. spots.Where(s => s.Cell != null).GroupBy(s => s.Cell!.Value.Y).Select(row => row.MaxBy(s => Advance(s)))];
            case OnSameRowFilterData { FirstOnly: true }:
                // The null check matters: without a reference, a player's missing cell would equal
                // the missing row and be kept.
                return [.. spots.Where(s => s.Cell?.Y == at?.Y && s.Cell != null).Take(1)];
            case OnSameColumnFilterData { FirstOnly: true }:
                return [.. spots.Where(s => s.Cell?.X == at?.X && s.Cell != null).Take(1)];
            case SideFilterData f when spots.Exists(s => s.Piece is not FightPlayer):
                // A side means what stands on the board; players are told apart where nothing else is left.
                var sides = Sides(f.Value, cause);
                // A piece belongs to its owner's side wherever it stands; only a bare cell is
                // judged by the half it lies in. Players go even if no object passes, so the list
                // can end up empty.
                spots.RemoveAll(s => s.Piece is FightPlayer || !(s.Piece != null ? sides.Contains(s.Piece.Side) : sides.Any(p => p.IsInHalf(s.Cell!.Value))));
                return spots;
            case SideFilterData f:
                // Only players are left here, so each spot has a piece.
                return [.. spots.Where(s => Sides(f.Value, cause).Contains(s.Piece!.Side))];
            default:
                spots.RemoveAll(s => !Keeps(filter, s, at, cause));
                return spots;
        }
    }

    /// <summary>
    /// The first matching arm decides. Bare cells pass the filters for "not the caster" and "not
    /// the triggerer", but fail those that need a piece, even a property filter of the kind NoneOf.
    /// The arm for the aimed piece only rejects; other spots go on to the place test. A null from
    /// KeepsPlace, unlike false, hands the question to KeepsObject.
    /// </summary>
    private bool Keeps(TargetFilterData filter, Spot spot, Cell? at, Cause cause) => filter switch
    {
        PlayerFilterData f => spot.Piece != null && Owners(f.Value, cause).Contains(spot.Piece.Side),
        NotCasterFilterData => spot.Piece == null || spot.Piece != cause.Holder,
        NotTriggererFilterData => spot.Piece == null || spot.Piece != cause.Triggerer,
        KillerFilterData => spot.Piece != null && spot.Piece == cause.Killer,
        // Nobody is next to himself, though he may have run there since.
        CellsAroundFilterData { Center: false } when spot.Piece != null && spot.Piece == cause.Aim?.Piece => false,
        IsOneOfFilterData f => spot.Piece switch
        {
            Summon => f.Summoning,
            Relic => f.Ovrin,
            Area => f.Aoe,
            FightPlayer => f.Fighter,
            _ => false,
        },
        PropertyFilterData f => spot.Piece is { } piece && f.FilterType switch
        {
            PropertyFilterTypeEnum.AllOf => f.Properties.TrueForAll(piece.Has),
            PropertyFilterTypeEnum.NoneOf => !f.Properties.Exists(piece.Has),
            _ => f.Properties.Exists(piece.Has),
        },
        _ when spot.Cell is { } cell
            => KeepsPlace(filter, cell, at, cause) ?? (spot.Piece is FightObject o && KeepsObject(filter, o, cause, spot)),
        _ => false,
    };

    /// <summary>Null for a filter that doesn't look at places.</summary>
    private bool? KeepsPlace(TargetFilterData filter, Cell cell, Cell? at, Cause cause) => filter switch
    {
        BoardSideFilterData f => IsInHalf(f.Value, cause, cell),
        EmptynessFilterData f => f.Value switch
        {
            EmptynessFilterEnum.Empty => fight.IsFree(cell),
            EmptynessFilterEnum.EmptyAndWithoutAoe => fight.IsFree(cell) && fight.AreaAt(cell) == null,
            _ => fight.SummonAt(cell) != null || fight.RelicAt(cell) != null,
        },
        SpawnCellFilterData f => IsSpawnCell(cell, cause.Owner, f.IncludeExpansion) == f.Include,
        RowFilterData f => f.Values.Exists(r => cell.Y == r switch
        {
            RowFilterEnum.Center => fight.Options.Rows / 2,
            // The leftmost row as the owner looks forward.
            RowFilterEnum.Left => cause.Owner.Number == 0 ? fight.Options.Rows - 1 : 0,
            _ => cause.Owner.Number == 0 ? 0 : fight.Options.Rows - 1,
        }),
        OnSameRowFilterData => cell.Y == at?.Y,
        OnSameColumnFilterData => cell.X == at?.X,
        OnAdjacentRowsFilterData => at is { } a && Math.Abs(cell.Y - a.Y) == 1,
        RelativeRowFilterData f => f.Row == RelativeRowFilterEnum.AnyRow || (cell.Y == at?.Y) == (f.Row == RelativeRowFilterEnum.SameRow),
        CellsAroundFilterData f => at is { } a && IsAround(cell, a, cause.Owner, f.Center, f.Front, f.Behind, f.Sides),
        CellsAroundTriggererFilterData f => cause.Triggerer is { } t
            && IsAround(cell, t.Cell, cause.Owner, f.Center, f.Front, f.Behind, f.Sides),
        CellsInShapeFilterData f => at is { } a && Math.Abs(cell.X - a.X) <= f.Size && Math.Abs(cell.Y - a.Y) <= f.Size
            && (f.Shape == CellsShapeFilterEnum.Square || cell.X == a.X || cell.Y == a.Y),
        CellsOnRowInFrontData f => at is { } a && cell.X == a.X + cause.Owner.Forward && Math.Abs(cell.Y - a.Y) <= f.CellsOnEachSide,
        ManhattanDistanceFilterData f => at is { } a && a.DistanceTo(cell) >= f.Min && a.DistanceTo(cell) <= f.Max,
        InFrontOfTargetFilterData f => at is { } a && cell.Y == a.Y
            && ((cell.X - a.X) * cause.Owner.Forward > 0 || (f.IncludingTargetColumn && cell.X == a.X)),
        _ => null,
    };

    /// <summary>
    /// Each case checks the kind of object first, so an excluding or negative filter still rejects
    /// objects of the wrong kind.
    /// </summary>
    private bool KeepsObject(TargetFilterData filter, FightObject o, Cause cause, Spot spot)
    {
        switch (filter)
        {
            case AttackFilterData f:
                return o is Summon s && IsWithin(f, s.Attack, cause, spot);
            case HealthFilterData f:
                return o is Mortal m1 && IsWithin(f, m1.Life, cause, spot);
            case ArmorFilterData f:
                return o is Mortal m2 && IsWithin(f, m2.Armor, cause, spot);
            case ArmorLifeFilterData f:
                return o is Mortal m3 && IsWithin(f, m3.Armor + m3.Life, cause, spot);
            case ActionPointsCostFilterData f:
                return o.Card is { } card && IsWithin(f, card.Cost, cause, spot);
            case WoundsFilterData f:
                // FullLife is the life it arrived with, so life raised above that counts as
                // unwounded.
                return o is Mortal m4 && (m4.Life < m4.FullLife) == (f.Value == WoundsFilterEnum.Wounded);
            case AoeFilterData f:
                return o is Area area && (f.AoeType == null || f.AoeType == area.Data.AoeType)
                    && (f.AoeSubType == null || f.AoeSubType == area.Data.AoeSubType);
            case OvrinRevelationFilterData f:
                return o is Relic relic && relic.IsRevealed == (f.Value == OvrinRevelationFilterEnum.Revealed);
            case RarityFilterData f:
                return o.Card is { } rare && Compares(rare.Data.Rarity, f.Comparator, f.Rarity);
            case SpecificSummonFamilyFilterData f:
                return o is Summon member && member.Families.Contains(f.Family) != f.Exclude;
            case SummonFamilyFilterData f:
                // Without a summon as reference the families are empty: SameFamily then keeps no
                // summon, and the opposite keeps all of them.
                var families = (cause.Reference?.Piece as Summon)?.Families ?? [];
                return o is Summon relative
                    && relative.Families.Intersect(families).Any() == (f.Value == SummonFamilyFilterEnum.SameFamily);
            case SpecificSummonFilterData f:
                return o is Summon && o.Card?.Data.Id == f.SummonCardId;
            case WithMinimumAlliedSummonsFilterData f:
                // Counts on the side of the candidate's owner, which need not be the side of the
                // effect's owner.
                return o is Summon && fight.SummonsOf(o.Owner).Count(x => x.Families.Contains(f.Family)) >= f.Min;
            default:
                // A new filter type without an arm in Narrow, Keeps, KeepsPlace or here ends up
                // logged and keeps no object.
                Log.Error($"The filter {filter.GetType().Name} of the card {cause.Card?.Data.Id} has no rule.");
                return false;
        }
    }

    /// <summary>
    /// Both bounds are inclusive and worked out anew for each spot, as they may depend on it.
    /// </summary>
    private bool IsWithin(BoundNumericValueFilterData filter, int value, Cause cause, Spot spot)
        => value >= fight.Values.Of(filter.MinInclusive, cause, spot) && value <= fight.Values.Of(filter.MaxInclusive, cause, spot);

    /// <summary>
    /// Lower and greater follow the numeric order of the CardRarity values.
    /// </summary>
    private static bool Compares(CardRarity rarity, Comparator comparator, CardRarity other) => comparator switch
    {
        Comparator.Equals => rarity == other,
        Comparator.NotEquals => rarity != other,
        Comparator.LowerThan => rarity < other,
        Comparator.LowerEqualsThan => rarity <= other,
        Comparator.GreaterThan => rarity > other,
        _ => rarity >= other,
    };

    /// <summary>
    /// Front and behind follow the owner's direction: for player 1, whose Forward is -1, a cell at
    /// X 3 is in front of one at X 4, since (3 - 4) * -1 is 1. Diagonal cells never count.
    /// </summary>
    private static bool IsAround(Cell cell, Cell at, FightPlayer owner, bool center, bool front, bool behind, bool sides)
    {
        int ahead = (cell.X - at.X) * owner.Forward;
        int beside = Math.Abs(cell.Y - at.Y);
        return (ahead, beside) switch
        {
            (0, 0) => center,
            (1, 0) => front,
            (-1, 0) => behind,
            (0, 1) => sides,
            _ => false,
        };
    }

    /// <summary>
    /// Step 0 is the relic column and never a spawn cell. With SpawnColumns at 2, expansion adds
    /// the second column before the relics to the first.
    /// </summary>
    private static bool IsSpawnCell(Cell cell, FightPlayer owner, bool withExpansion)
        => owner.StepsTo(cell.X) is var steps && steps >= 1 && steps <= (withExpansion ? owner.SpawnColumns : 1);

    /// <summary>
    /// Bare cells and players count as 0, so an object further forward in the row goes before them.
    /// </summary>
    private static int Advance(Spot spot) => spot.Piece is FightObject o ? o.Owner.StepsTo(o.Cell.X) : 0;
}
