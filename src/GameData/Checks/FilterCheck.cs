/*
 * Follows a chain of filters in order and keeps account, in a Leftover, of what could still pass
 * them all. FindLast starts from what the effect reaches, then narrows up to twice per filter: by
 * kind of thing, from KindsKeptBy, and by one further trait, from KeptBy. Both tables go by the
 * filter's class and values, and a class that a table doesn't list is ruled out by nothing there.
 * ReachOf stands apart from the search and puts the same reaches into words for messages.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Rules;

namespace Corvane.ZEP.Checks;

/// <summary>Finds filters that leave nobody, such as one for the own side and then one for the rival's.</summary>
internal static class FilterCheck
{
    /// <summary>
    /// Each key has a set of its own in the Leftover, so only filters on the same key can
    /// contradict each other. Allied and then NotCurrentPlayerSide pass, since one narrows owner
    /// and the other current.
    /// </summary>
    private const string KIND = "kind", OWNER = "owner", CURRENT = "current", COMPUTER = "computer", CAUSE = "cause";

    // Of what effects reach.
    private const int SUMMON = 0, RELIC = 1, AREA = 2, PLAYER = 3, CELL = 4;

    /// <summary>The first filter behind which nothing is left; -1 for none.</summary>
    /// <param name="effect">For what the filters choose; null for a question, which goes through all that is on the board.</param>
    public static int FindLast(IReadOnlyList<object> filters, RuleEffect? effect)
    {
        var left = new Leftover();
        // The default arm serves a question as well as reaches without an arm of their own, and it
        // leaves cells out. With Summons, an AoeFilterData as the first filter sets [2] against
        // [0], and FindLast returns 0.
        left.Narrow(KIND, effect?.Reach() switch
        {
            RuleReach.Summons => [SUMMON],
            RuleReach.Mortals => [SUMMON, RELIC],
            RuleReach.Relics => [RELIC],
            RuleReach.Objects => [SUMMON, RELIC, AREA],
            RuleReach.Players => [PLAYER],
            RuleReach.Cells => [CELL],
            _ => [SUMMON, RELIC, AREA, PLAYER],
        });
        for (int i = 0; i < filters.Count; i++)
        {
            // A side means what stands on the board, and players only where nothing else is left.
            int[] kinds = filters[i] is SideFilterData && left.Find(KIND)!.Count > 1 ? [SUMMON, RELIC, AREA] : KindsKeptBy(filters[i]);
            // The trait is tried only if some kind is left, and not at all where KeptBy gives
            // null. What was narrowed stays so for later filters, so the index is that of the
            // filter which completes a clash: Allied at 0 and Opponent at 1 give 1.
            if (!left.Narrow(KIND, kinds) || (KeptBy(filters[i]) is var (about, allowed) && !left.Narrow(about, allowed)))
                return i;
        }
        // An empty list of filters ends here too.
        return -1;
    }

    /// <summary>What an effect acts on, as authors call it.</summary>
    public static string ReachOf(RuleEffect effect) => effect.Reach() switch
    {
        RuleReach.Summons => "creatures",
        RuleReach.Mortals => "creatures and relics",
        RuleReach.Relics => "relics",
        RuleReach.Objects => "creatures, relics and areas",
        RuleReach.Players => "players",
        RuleReach.Cells => "cells",
        _ => "players and what is on the board",
    };

    /// <summary>
    /// The order of arms matters: a RowFilterData without values and an EmptynessFilterData other
    /// than NonEmpty must be met before the general arm for their classes. IsOneOfFilterData turns
    /// flags into kinds by position, so its array must follow the values of SUMMON, RELIC, AREA and
    /// PLAYER: Summoning and Aoe alone give [0, 2], and no flag gives nothing.
    /// </summary>
    private static int[] KindsKeptBy(object filter) => filter switch
    {
        // Those that are asked for nothing.
        RandomSelectionFilterData { TargetsCount: < 1 } or CountSelectionFilterData { TargetsCount: < 1 } or RowFilterData { Values.Count: 0 }
            or CellsAroundFilterData { Center: false, Front: false, Behind: false, Sides: false } => [],
        IsOneOfFilterData f => [.. new[] { f.Summoning, f.Ovrin, f.Aoe, f.Fighter }.Index().Where(static k => k.Item).Select(static k => k.Index)],
        PlayerFilterData or PropertyFilterData or KillerFilterData => [SUMMON, RELIC, AREA, PLAYER],
        AttackFilterData or SpecificSummonFamilyFilterData or SummonFamilyFilterData or SpecificSummonFilterData
            or WithMinimumAlliedSummonsFilterData => [SUMMON],
        HealthFilterData or ArmorFilterData or ArmorLifeFilterData or WoundsFilterData => [SUMMON, RELIC],
        OvrinRevelationFilterData => [RELIC],
        AoeFilterData => [AREA],
        ActionPointsCostFilterData or RarityFilterData => [SUMMON, RELIC, AREA],
        EmptynessFilterData { Value: not EmptynessFilterEnum.NonEmpty } => [AREA, CELL],
        BoardSideFilterData or EmptynessFilterData or SpawnCellFilterData or RowFilterData or OnSameRowFilterData
            or OnSameColumnFilterData or OnAdjacentRowsFilterData or RelativeRowFilterData or CellsAroundFilterData
            or CellsAroundTriggererFilterData or CellsInShapeFilterData or CellsOnRowInFrontData or ManhattanDistanceFilterData
            or InFrontOfTargetFilterData or FirstInRowFilterData => [SUMMON, RELIC, AREA, CELL],
        _ => [SUMMON, RELIC, AREA, PLAYER, CELL],
    };

    /// <summary>
    /// For traits with two sides, 1 means yes and 0 no. Side and player filters share keys, so
    /// Allied clashes with NotOwner. A family is a key of its own: two different ones don't clash,
    /// but one both asked for and excluded does. Bounds count only if both ends are constants, and
    /// only against filters of the same class.
    /// </summary>
    private static (string About, IEnumerable<int> Allowed)? KeptBy(object filter) => filter switch
    {
        SideFilterData f => f.Value switch
        {
            SideFilterEnum.Allied => (OWNER, [1]),
            SideFilterEnum.Opponent => (OWNER, [0]),
            SideFilterEnum.CurrentPlayerSide => (CURRENT, [1]),
            SideFilterEnum.NotCurrentPlayerSide => (CURRENT, [0]),
            SideFilterEnum.IA => (COMPUTER, [1]),
            SideFilterEnum.NotIA => (COMPUTER, [0]),
            _ => null,
        },
        PlayerFilterData f => f.Value switch
        {
            PlayerFilterEnum.Owner => (OWNER, [1]),
            PlayerFilterEnum.NotOwner => (OWNER, [0]),
            PlayerFilterEnum.Current => (CURRENT, [1]),
            PlayerFilterEnum.NotCurrent => (CURRENT, [0]),
            PlayerFilterEnum.AI => (COMPUTER, [1]),
            PlayerFilterEnum.NotAI => (COMPUTER, [0]),
            PlayerFilterEnum.TriggererOwner => (CAUSE, [1]),
            PlayerFilterEnum.TriggererOwnerOpponent => (CAUSE, [0]),
            _ => null,
        },
        WoundsFilterData f => ("wounds", [(int)f.Value]),
        OvrinRevelationFilterData f => ("revelation", [(int)f.Value]),
        SpecificSummonFilterData f => ("card", [(int)f.SummonCardId.Value]),
        SpecificSummonFamilyFilterData f => ($"family {f.Family}", [f.Exclude ? 0 : 1]),
        BoundNumericValueFilterData { MinInclusive: ConstIntegerValue min, MaxInclusive: ConstIntegerValue max } f
            => (f.GetType().Name, Leftover.From(min.Value, max.Value)),
        _ => null,
    };
}
