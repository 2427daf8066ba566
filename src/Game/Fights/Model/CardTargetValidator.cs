/*
 * Answers where a card may be played by splitting its cast target into parts and turning each part
 * into a query on the board. GetValidTargets is the core: it takes the parts from CastTargetTable,
 * sends each through GetTargets and joins the results, while IsValid and GetPlayableTargets build
 * on it. Queries for summons, relics and areas run through virtual methods, which lets a subclass
 * widen what the board is asked for. Added cell filters are static, so they narrow the results of
 * each validator until they are removed. The board state and the fight info must be set before
 * targets are asked for.
 */
using com.corvane.zep.data;
using Corvane.Logging;
using Corvane.ZEP.Cards;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Targets;
using Corvane.ZEP.Values;

namespace Corvane.ZEP.Fights.Model;

/// <summary>Narrows the places that are offered; lessons use it.</summary>
public delegate IEnumerable<CardTargetLocationPlayable> CellFilter(IEnumerable<CardTargetLocationPlayable> cells);

/// <summary>Tells where a card may be played. The sequences read the board when they are gone through.</summary>
public class CardTargetValidator
{
    /// <summary>
    /// How many cells TargetCells.InFront reaches, counted from the one next to the primary target.
    /// </summary>
    private const int IN_FRONT = 3;

    // Shared by all validators.
    private static List<CellFilter>? s_cellFilters;

    private static BoardSynchronizedState Board => ZepMain.BoardSynchronizedState!;

    /// <summary>
    /// The list is created with the first filter. Filters run in the order they were added, and
    /// adding the same one twice runs it twice.
    /// </summary>
    public void AddCellFilter(CellFilter filter) => (s_cellFilters ??= []).Add(filter);

    /// <summary>
    /// Pass the same delegate that was added: a lambda written anew may not compare equal, and then
    /// nothing is removed.
    /// </summary>
    public void RemoveCellFilter(CellFilter filter)
    {
        // Takes out one entry at most, the first that is equal.
        s_cellFilters?.Remove(filter);
        // Null stands for no filters, which lets FilterCells hand the sequence back untouched.
        if (s_cellFilters?.Count == 0)
            s_cellFilters = null;
    }

    /// <summary>
    /// Drops the filters for each validator, also those added through another instance.
    /// </summary>
    public void RemoveAllFilters() => s_cellFilters = null;

    /// <summary>
    /// Each filter gets what the one before it left. The filters are called here at once, but a
    /// filter that builds a lazy sequence does its work only when the result is gone through.
    /// </summary>
    public IEnumerable<CardTargetLocationPlayable> FilterCells(IEnumerable<CardTargetLocationPlayable> cells)
        => s_cellFilters == null ? cells : s_cellFilters.Aggregate(cells, (left, filter) => filter(left));

    /// <param name="primaryTarget">Where the card's first target was chosen, when the second is asked for.</param>
    public IEnumerable<CardTargetLocationPlayable> GetValidTargets(ICardInstance card, CastTarget castTarget,
        CardTargetLocationPlayable? primaryTarget)
    {
        // A cast target without parts is logged and then gives an empty result rather than an
        // exception.
        var parts = CastTargetTable.PartsOf(castTarget);
        if (parts.Count == 0)
            Log.Error($"[CardTargetValidator] castTarget not handled: {castTarget}");
        // Only a cell has coordinates to measure from. For a god, a row, a column or null this is
        // null, so nothing is excluded and the cell sets that need a starting point come out
        // empty.
        var primary = (primaryTarget as CardTargetCell)?.Coords;
        // The array makes GetTargets run now for each part, while the sequences inside mostly stay
        // unread until they are gone through. Doubles are kept: a place that fits two parts
        // appears twice.
        return parts.Select(part => GetTargets(part, card, primary)).ToArray().SelectMany(targets => targets);
    }

    /// <summary>Where a card can be dropped so that it is played: a second target must be left, too, if the card needs one.</summary>
    public IEnumerable<CardTargetLocationPlayable> GetPlayableTargets(ICardInstance card)
    {
        // The card must have its data here; unlike IsValid, this method doesn't check for a hidden
        // card.
        var data = card.TradingCard.CardData!;
        var targets = GetValidTargets(card, data.CastTarget, null);
        // Each first target is tried as the primary of the second choice and kept if at least one
        // place remains. A card without a second target, or one that may be cast without it, keeps
        // its first targets as they are.
        return data.SecondaryTargetOption() is { } second && !data.CanCastWithNoSecondaryTarget
            ? targets.Where(t => GetValidTargets(card, second, t).Any()) : targets;
    }

    /// <summary>
    /// A null location or a hidden card is refused before the card's data is read, so the order of
    /// the tests matters. Only the first target is judged here; GetPlayableTargets also looks at
    /// the second.
    /// </summary>
    public bool IsValid(ICardInstance card, CardTargetLocation? location)
        => location != null && card.HasTradingCard && IsValid(card, card.TradingCard.CardData!.CastTarget, location);

    /// <summary>
    /// Piles fall out at IsPlayable, before the board is asked. The rest is compared by content, so
    /// the location needn't be the same object that the query returned.
    /// </summary>
    public bool IsValid(ICardInstance card, CastTarget castTarget, CardTargetLocation location)
        => location.IsPlayable && GetValidTargets(card, castTarget, null).Any(t => t.Equals(location));

    /// <summary>The place to tell the server: some cards take the row or the column of the cell that was chosen.</summary>
    public CardTargetLocationPlayable? TranslateCardTargetForCard(CardTargetLocationPlayable? location, CardData card)
        => (location, card.CastTarget) switch
    {
        (CardTargetCell cell, CastTarget.AnyColumn) => new CardTargetColumn(cell.Coords.x),
        (CardTargetCell cell, CastTarget.AnyRow) => new CardTargetRow(cell.Coords.y),
        _ => location,
    };

    /// <summary>
    /// This and the virtual methods below ask the board for targetable objects only, and
    /// CardTargetAffectedSelector overrides many of them to drop that limit. Code in this class
    /// should therefore go through them instead of asking the board directly.
    /// </summary>
    public virtual IEnumerable<CardTargetLocationPlayable> GetSummons() => FilterCells(Board.GetTargetableSummonLocations());
    public virtual IEnumerable<CardTargetLocationPlayable> GetSummons(Func<SummonSynchronizedState, bool> accepts)
        => FilterCells(Board.GetTargetableSummonLocations(accepts));

    public virtual IEnumerable<CardTargetLocationPlayable> GetSummonsWithAttackLessEquals(bool allied, int value)
        => FilterCells(Board.GetTargetableSummonLocations(s => s.IsMine == allied && s.Attack <= value));

    public virtual IEnumerable<CardTargetLocationPlayable> GetSummonsButStatueWithAttackLessEquals(bool allied, int value)
        => FilterCells(Board.GetTargetableSummonLocations(s => s.IsMine == allied && s.Attack <= value
            && !s.HasProperty(SummonProperty.Statue)));

    public virtual IEnumerable<CardTargetLocationPlayable> GetSummonsWithAttackLessEquals(int value)
        => FilterCells(Board.GetTargetableSummonLocations(s => s.Attack <= value));
    public virtual IEnumerable<CardTargetLocationPlayable> GetSummonsWithAttackMoreEquals(int value)
        => FilterCells(Board.GetTargetableSummonLocations(s => s.Attack >= value));

    public virtual IEnumerable<CardTargetLocationPlayable> GetSummonsWithAttackMoreEquals(bool allied, int value)
        => FilterCells(Board.GetTargetableSummonLocations(s => s.IsMine == allied && s.Attack >= value));

    public virtual IEnumerable<CardTargetLocationPlayable> GetSummonsWithAttackEquals(bool allied, int value)
        => FilterCells(Board.GetTargetableSummonLocations(s => s.IsMine == allied && s.Attack == value));

    /// <summary>
    /// Leaves out the area on the cell already chosen as first target. A null primary differs from
    /// each coordinate, so then no area is left out.
    /// </summary>
    public virtual IEnumerable<CardTargetLocationPlayable> GetAoes(Coords? primary)
        => FilterCells(Board.GetTargetableAOELocations(a => a.Coords != primary));

    /// <summary>
    /// The primary cell is ruled out first, so accepts isn't asked about an area there.
    /// </summary>
    public virtual IEnumerable<CardTargetLocationPlayable> GetAoes(Func<AoeSynchronizedState, bool> accepts, Coords? primary)
        => FilterCells(Board.GetTargetableAOELocations(a => a.Coords != primary && accepts(a)));

    public virtual IEnumerable<CardTargetLocationPlayable> GetOvrins() => FilterCells(Board.GetTargetableOvrinLocations());
    public virtual IEnumerable<CardTargetLocationPlayable> GetOvrins(Func<OvrinSynchronizedState, bool> accepts)
        => FilterCells(Board.GetTargetableOvrinLocations(accepts));
    public virtual IEnumerable<CardTargetLocationPlayable> GetDestroyedOvrins()
        => FilterCells(Board.GetTargetableDestroyedOvrinLocations());
    public virtual IEnumerable<CardTargetLocationPlayable> GetDestroyedOvrins(Func<OvrinSynchronizedState, bool> accepts)
        => FilterCells(Board.GetTargetableDestroyedOvrinLocations(accepts));

    /// <summary>
    /// For a definite side the two booleans must agree: Opponent with isMine false compares false
    /// with false and passes, with isMine true it fails.
    /// </summary>
    private static bool IsOf(TargetSide side, bool isMine) => side == TargetSide.Any || isMine == (side == TargetSide.Allied);

    /// <summary>
    /// Goes by where the cell lies, not by who owns what stands on it; IsOf checks the owner.
    /// </summary>
    private static bool IsIn(TargetSide half, Coords cell)
        => half == TargetSide.Any || BoardHelper.IsInSide(cell, half == TargetSide.Allied ? FightSide.Allied : FightSide.Opponent);

    /// <summary>
    /// The order of the arms counts. Destroyed relics must be caught before the general relic arm,
    /// which asks for the standing ones, and the gods of one side before the arm that gives both.
    /// Gods don't pass through FilterCells, so added filters don't touch them. A part of an
    /// unlisted kind gives nothing.
    /// </summary>
    private IEnumerable<CardTargetLocationPlayable> GetTargets(TargetPart part, ICardInstance card, Coords? primary) => part switch
    {
        CellTargets p => FilterCells(GetCells(p.Cells, primary)),
        SpawnAreaTargets p => FilterCells(Board.GetSpawnableAoes(p.Type, true, ZepMain.FightInfo!.Allied.SpawnAreaSize)),
        GodTargets { Side: TargetSide.Allied } => FightSide.Allied.ToLocation(),
        GodTargets { Side: TargetSide.Opponent } => FightSide.Opponent.ToLocation(),
        GodTargets => FightSide.AlliedOrOpponent.ToLocation(),
        SummonTargets p => GetSummons(p, card),
        RelicTargets { Test: RelicTest.Destroyed } p => GetDestroyedOvrins(o => IsOf(p.Side, o.IsMine)),
        RelicTargets { Side: TargetSide.Any, Test: RelicTest.None } => GetOvrins(),
        RelicTargets p => GetOvrins(o => IsOf(p.Side, o.IsMine) && Passes(p.Test, o)),
        AreaTargets { Side: TargetSide.Any, Type: null, ButPrisms: false } => GetAoes(primary),
        AreaTargets p => GetAoes(a => IsOf(p.Side, a.IsMine) && (p.Type == null || a.Type == p.Type)
            && !(p.ButPrisms && a.Type == AoeType.Prism), primary),
        _ => [],
    };

    /// <summary>
    /// Turns a named set of cells into places. InFront and Adjacent need the primary cell and fall
    /// through to the empty result without it.
    /// </summary>
    private static IEnumerable<CardTargetLocationPlayable> GetCells(TargetCells cells, Coords? primary)
    {
        // Taken once when the query is built, whereas the tests for empty cells ask the board
        // later, as the cells are gone through.
        var blocked = Board.BlockedRows;
        return cells switch
        {
            TargetCells.All => BoardHelper.GetCardTargets(blocked, 1, BoardHelper.COLUMNS - 2, FightSide.Allied),
            TargetCells.Empty => BoardHelper.GetCardTargets(Board.IsCellEmptyAt, blocked, 1, BoardHelper.COLUMNS - 2, FightSide.Allied),
            TargetCells.EmptyAlliedHalf => BoardHelper.GetCardTargetsForSide(IsEmpty, FightSide.Allied, blocked),
            TargetCells.EmptyOpponentHalf => BoardHelper.GetCardTargetsForSide(IsEmpty, FightSide.Opponent, blocked),
            TargetCells.EmptyAlliedHalfWithoutArea
                => BoardHelper.GetCardTargetsForSide(c => IsEmpty(c) && HasNoArea(c), FightSide.Allied, blocked),
            TargetCells.AlliedSpawn => Board.GetEmptyAlliedSpawnCellLocations(initial: false),
            TargetCells.OpponentSpawn => Board.GetEmptyOpponentSpawnCellLocations(),
            TargetCells.FirstAlliedSpawn => Board.GetEmptyAlliedSpawnCellLocations(initial: true),
            TargetCells.FirstAlliedSpawnWithoutArea => Board.GetEmptyAlliedSpawnCellLocations(initial: true)
                .Where(c => HasNoArea(c.Coords)),
            TargetCells.InFront when primary is { } at
                => Keep(Enumerable.Range(1, IN_FRONT).Select(i => new Coords(at.x + (ZepMain.FightInfo!.PlayerIsFirst ? i : -i), at.y))),
            TargetCells.Adjacent when primary is { } at => Keep([new(at.x, at.y - 1), new(at.x, at.y + 1)]),
            _ => [],
        };

        // The primary cell counts as taken although the board may still show it empty, because the
        // card's first target already claims it. Without a primary only the board decides.
        bool IsEmpty(Coords cell) => Board.IsCellEmptyAt(cell) && cell != primary;

        // Looks for an area only; whether something stands on the cell is the matter of IsEmpty.
        static bool HasNoArea(Coords cell) => Board.GetAoeAt(cell).IsEmpty;

        // These two are worked out at once, the others when they are gone through.
        List<CardTargetCell> Keep(IEnumerable<Coords> around)
            => [.. around.Where(c => BoardHelper.IsInBoard(c) && IsEmpty(c)).Select(c => new CardTargetCell(c))];
    }

    /// <summary>
    /// Sends the plain cases to the virtual methods made for them and builds a predicate for the
    /// rest. Half limits where the summon stands, Side who owns it, and the two can be combined in
    /// the default case.
    /// </summary>
    private IEnumerable<CardTargetLocationPlayable> GetSummons(SummonTargets wanted, ICardInstance card)
    {
        // False for Any as well as for Opponent, so it has a meaning only once Any has been ruled
        // out.
        bool allied = wanted.Side == TargetSide.Allied;
        switch (wanted)
        {
            // The cases for both sides come before those that pass allied on. With Any, allied is
            // false, and an attack limit would otherwise find the opponent's summons only.
            case { Side: TargetSide.Any, Half: TargetSide.Any, Test: SummonTest.None }:
                return GetSummons();
            case { Side: TargetSide.Any, Half: TargetSide.Any, Test: SummonTest.AttackAtMost }:
                return GetSummonsWithAttackLessEquals(wanted.Value);
            case { Side: TargetSide.Any, Half: TargetSide.Any, Test: SummonTest.AttackAtLeast }:
                return GetSummonsWithAttackMoreEquals(wanted.Value);
            // Side is Allied or Opponent here, since Any was caught above. An attack limit joined
            // with a half of the board doesn't match and goes to the default case.
            case { Half: TargetSide.Any, Test: SummonTest.AttackAtMost }:
                return GetSummonsWithAttackLessEquals(allied, wanted.Value);
            case { Half: TargetSide.Any, Test: SummonTest.AttackAtLeast }:
                return GetSummonsWithAttackMoreEquals(allied, wanted.Value);
            case { Test: SummonTest.AttackIs }:
                return GetSummonsWithAttackEquals(allied, wanted.Value);
            case { Test: SummonTest.NotStatueWithAttackAtMost }:
                return GetSummonsButStatueWithAttackLessEquals(allied, wanted.Value);
            default:
                SummonFamily[] families = wanted.Test == SummonTest.SharesFamily ? [.. card.TradingCard.CardData.GetSummonFamilies()] : [];
                return GetSummons(s => IsOf(wanted.Side, s.IsMine) && IsIn(wanted.Half, s.Coords) && Passes(wanted, s, families));
        }
    }

    /// <summary>
    /// Judges a single summon for the default case of GetSummons; side and half are checked before
    /// it. A summon without a range fails HasRangeAbove1, because null &gt; 1 is false. The
    /// families list is filled only for SharesFamily, from the card being played. A test without an
    /// arm here lets the summon pass.
    /// </summary>
    private static bool Passes(SummonTargets wanted, SummonSynchronizedState s, SummonFamily[] families) => wanted.Test switch
    {
        SummonTest.Wounded => s.IsWounded,
        SummonTest.HasRange => s.Range != null,
        SummonTest.HasRangeAbove1 => s.Range?.Max > 1,
        SummonTest.HasArmor => s.Armor > 0,
        SummonTest.NotStatue => !s.HasProperty(SummonProperty.Statue),
        SummonTest.CanCharge => s.CanCharge,
        SummonTest.NotRooted => !s.HasProperty(SummonProperty.Rooted),
        SummonTest.Infinite => s.GetRarity() == CardRarity.Infinite,
        SummonTest.OfFamily => s.HasFamily(wanted.Family),
        SummonTest.SharesFamily => s.HasFamily(families),
        SummonTest.NeitherGuardNorGuarded => s.FightObjectProtected == null && s.FightObjectProtecting == null,
        SummonTest.AttackAtMost => s.Attack <= wanted.Value,
        _ => true,
    };

    /// <summary>
    /// None and Destroyed have no arm and pass: for Destroyed, GetTargets has already picked the
    /// board's list of destroyed relics, so only the owner is left to check.
    /// </summary>
    private static bool Passes(RelicTest test, OvrinSynchronizedState o) => test switch
    {
        RelicTest.Wounded => o.IsWounded,
        RelicTest.Equipped => o.HasProperty(SummonProperty.EquipementAttached),
        RelicTest.NotEquipped => !o.HasProperty(SummonProperty.EquipementAttached),
        RelicTest.NotInvulnerable => !o.HasProperty(SummonProperty.Invulnerable),
        RelicTest.NotGuarded => o.FightObjectProtecting == null,
        _ => true,
    };
}
