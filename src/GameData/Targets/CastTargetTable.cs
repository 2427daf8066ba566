/*
 * Translates each CastTarget into the TargetPart records that describe what may be aimed at, and
 * answers questions about a target from them. The initializer lists the targets written out by
 * hand, and the static constructor then adds those whose names follow a pattern; after that
 * nothing here changes the table. The query methods go through PartsOf, which gives an empty list
 * for an unlisted target. Such a target is no cell for IsCell, yet CanReach lets it pass and
 * Describe calls it a cell. AnyRow and AnyColumn hold cell parts but are left out of IsCell, since
 * they aim at more than one cell.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Rules;
using static com.corvane.zep.data.CastTarget;
using static Corvane.ZEP.Targets.TargetSide;

namespace Corvane.ZEP.Targets;

/// <summary>What each cast target of a card accepts; the parts are offered one after the other.</summary>
public static class CastTargetTable
{
    /// <summary>
    /// A target with several parts accepts what any of them accepts, and Describe goes by the
    /// first, so their order matters. EmptyAlliedSpawnCellsOrAlliedBoneHeap has a cell part and a
    /// spawn area part, both of which IsCell admits, so it counts as one cell. Parts are records
    /// and compare by value; IsFreeCell relies on that when it looks for a newly made
    /// CellTargets(All). In this initializer a key written twice would silently keep the later
    /// entry.
    /// </summary>
    private static readonly Dictionary<CastTarget, TargetPart[]> s_parts = new()
    {
        [Cell] = [new CellTargets(TargetCells.All)],
        [AnyRow] = [new CellTargets(TargetCells.All)],
        [AnyColumn] = [new CellTargets(TargetCells.All)],
        [EmptyCell] = [new CellTargets(TargetCells.Empty)],
        [EmptyAlliedCells] = [new CellTargets(TargetCells.EmptyAlliedHalf)],
        [EmptyOpponentCells] = [new CellTargets(TargetCells.EmptyOpponentHalf)],
        [EmptyAlliedCellsWithNoAOE] = [new CellTargets(TargetCells.EmptyAlliedHalfWithoutArea)],
        [EmptyAlliedSpawnCells] = [new CellTargets(TargetCells.AlliedSpawn)],
        [EmptyOpponentSpawnCells] = [new CellTargets(TargetCells.OpponentSpawn)],
        [InitialEmptyAlliedSpawnCells] = [new CellTargets(TargetCells.FirstAlliedSpawn)],
        [InitialEmptyAlliedSpawnCellsWithNoAOE] = [new CellTargets(TargetCells.FirstAlliedSpawnWithoutArea)],
        [EmptyAlliedSpawnCellsOrAlliedBoneHeap] = [new CellTargets(TargetCells.AlliedSpawn), new SpawnAreaTargets(AoeType.BoneHeap)],
        [EmptyAlliedSpawnCellsOrAlliedLoot] = [new CellTargets(TargetCells.AlliedSpawn), new SpawnAreaTargets(AoeType.Loot)],
        [EmptyCellInFrontUpTo3Away] = [new CellTargets(TargetCells.InFront)],
        [EmtpyAdjacentCellOnAdjacentRow] = [new CellTargets(TargetCells.Adjacent)],

        [AnyGod] = [new GodTargets(Any)],
        [AlliedGod] = [new GodTargets(Allied)],
        [OpponentGod] = [new GodTargets(Opponent)],

        [AnySummon] = [new SummonTargets()],
        [AlliedSummon] = [new SummonTargets(Allied)],
        [OpponentSummon] = [new SummonTargets(Opponent)],
        [AnyWoundedSummon] = [new SummonTargets(Any, SummonTest.Wounded)],
        [AlliedWoundedSummon] = [new SummonTargets(Allied, SummonTest.Wounded)],
        [OpponentWoundedSummon] = [new SummonTargets(Opponent, SummonTest.Wounded)],
        [AnySummonWithRange] = [new SummonTargets(Any, SummonTest.HasRange)],
        [AlliedSummonWithRange] = [new SummonTargets(Allied, SummonTest.HasRange)],
        [OpponentSummonWithRange] = [new SummonTargets(Opponent, SummonTest.HasRange)],
        [AnySummonWithRangeGreaterThan1] = [new SummonTargets(Any, SummonTest.HasRangeAbove1)],
        [AlliedSummonWithRangeGreaterThan1] = [new SummonTargets(Allied, SummonTest.HasRangeAbove1)],
        [OpponentSummonWithRangeGreaterThan1] = [new SummonTargets(Opponent, SummonTest.HasRangeAbove1)],
        [AnySummonWithArmor] = [new SummonTargets(Any, SummonTest.HasArmor)],
        [AlliedSummonWithArmor] = [new SummonTargets(Allied, SummonTest.HasArmor)],
        [OpponentSummonWithArmor] = [new SummonTargets(Opponent, SummonTest.HasArmor)],
        [AnySummonButStatue] = [new SummonTargets(Any, SummonTest.NotStatue)],
        [AlliedSummonButStatue] = [new SummonTargets(Allied, SummonTest.NotStatue)],
        [OpponentSummonButStatue] = [new SummonTargets(Opponent, SummonTest.NotStatue)],
        [AnySummonThatCanCharge] = [new SummonTargets(Any, SummonTest.CanCharge)],
        [AlliedSummonThatCanCharge] = [new SummonTargets(Allied, SummonTest.CanCharge)],
        [AnySummonNotRooted] = [new SummonTargets(Any, SummonTest.NotRooted)],
        [AlliedSummonNotRooted] = [new SummonTargets(Allied, SummonTest.NotRooted)],
        [OpponentSummonNotRooted] = [new SummonTargets(Opponent, SummonTest.NotRooted)],
        [AnyInfiniteSummon] = [new SummonTargets(Any, SummonTest.Infinite)],
        [AlliedDrevvin] = [OfFamily(SummonFamily.Drevvin)],
        [AlliedGrubbleSummon] = [OfFamily(SummonFamily.Grubble)],
        [AlliedFluffet] = [OfFamily(SummonFamily.Fluffet)],
        [AlliedTickord] = [OfFamily(SummonFamily.Tickord)],
        [AlliedDoll] = [OfFamily(SummonFamily.Doll)],
        [AnySummonSameFamily] = [new SummonTargets(Any, SummonTest.SharesFamily)],
        [AlliedSummonSameFamily] = [new SummonTargets(Allied, SummonTest.SharesFamily)],
        [AlliedSummonWithoutDamageReflection] = [new SummonTargets(Allied, SummonTest.NeitherGuardNorGuarded)],
        [AnySummonInAlliedBoardSide] = [new SummonTargets { Half = Allied }],
        [AnySummonInOpponentBoardSide] = [new SummonTargets { Half = Opponent }],
        [AlliedSummonInSummonAlliedBoardSide] = [new SummonTargets(Allied) { Half = Allied }],
        [AlliedSummonInSummonOpponentBoardSide] = [new SummonTargets(Allied) { Half = Opponent }],
        // The opponent's own side is meant here.
        [OpponentSummonInSummonAlliedBoardSide] = [new SummonTargets(Opponent) { Half = Opponent }],
        [OpponentSummonInSummonOpponentBoardSide] = [new SummonTargets(Opponent) { Half = Allied }],

        [AnyOvrin] = [new RelicTargets()],
        [AlliedOvrin] = [new RelicTargets(Allied)],
        [OpponentOvrin] = [new RelicTargets(Opponent)],
        [AnyWoundedOvrin] = [new RelicTargets(Any, RelicTest.Wounded)],
        [AlliedWoundedOvrin] = [new RelicTargets(Allied, RelicTest.Wounded)],
        [OpponentWoundedOvrin] = [new RelicTargets(Opponent, RelicTest.Wounded)],
        [AlliedOvrinWithEquipement] = [new RelicTargets(Allied, RelicTest.Equipped)],
        [AlliedOvrinWithoutEquipement] = [new RelicTargets(Allied, RelicTest.NotEquipped)],
        [AlliedOvrinWithoutInvulnerable] = [new RelicTargets(Allied, RelicTest.NotInvulnerable)],
        [AlliedOvrinWithoutDamageReflection] = [new RelicTargets(Allied, RelicTest.NotGuarded)],
        [AlliedOvrinDestroyed] = [new RelicTargets(Allied, RelicTest.Destroyed)],

        [Aoe] = [new AreaTargets()],
        [AoeButPrism] = [new AreaTargets(ButPrisms: true)],
        [AoeLoot] = [new AreaTargets(Any, AoeType.Loot)],

        [SummonOrOvrin] = [new SummonTargets(), new RelicTargets()],
        [AlliedSummonOrOvrinWithoutDamageReflection]
            = [new SummonTargets(Allied, SummonTest.NeitherGuardNorGuarded), new RelicTargets(Allied, RelicTest.NotGuarded)],
        [AlliedDrevvinOrAlliedAoePrism] = [OfFamily(SummonFamily.Drevvin), new AreaTargets(Allied, AoeType.Prism)],
        [AlliedDrevvinOrAnyAoePrism] = [OfFamily(SummonFamily.Drevvin), new AreaTargets(Any, AoeType.Prism)],
    };

    /// <summary>
    /// Runs after the initializer of s_parts, which it needs filled, and before the first use of
    /// the class. An exception in here would make the whole class unusable, with a
    /// TypeInitializationException at every use.
    /// </summary>
    static CastTargetTable()
    {
        // Loot is left to the initializer above. Listed here as well, it would build the name
        // AoeLoot a second time, and Add would throw on the key that is already there.
        foreach (var type in (AoeType[])[AoeType.Trap, AoeType.Glyph, AoeType.Seed, AoeType.Bush, AoeType.Prism, AoeType.BoneHeap])
        {
            // The name for both sides has no "Any" in front, AoeTrap beside AlliedAoeTrap and
            // OpponentAoeTrap, so the three are written out instead of looping over TargetSide.
            Add($"Aoe{type}", new AreaTargets(Any, type));
            Add($"AlliedAoe{type}", new AreaTargets(Allied, type));
            Add($"OpponentAoe{type}", new AreaTargets(Opponent, type));
        }
        // Not every number has its target, but each name says what it means.
        for (int attack = 1; attack <= 9; attack++)
        {
            // The member names of TargetSide become part of the target names. Renaming one would
            // not fail here: the names built from it would no longer parse, and their targets
            // would be left without parts.
            foreach (var side in Enum.GetValues<TargetSide>())
            {
                // With attack 3 and side Allied this looks for AlliedSummonLessEqual3AT and gives
                // it allied summons tested by AttackAtMost with the value 3.
                Add($"{side}SummonLessEqual{attack}AT", new SummonTargets(side, SummonTest.AttackAtMost, attack));
                // One test covers both conditions, because a part holds a single SummonTest. Two
                // parts would not do, as they would accept a summon that meets either of them.
                Add($"{side}SummonLessEqual{attack}ATButStatue", new SummonTargets(side, SummonTest.NotStatueWithAttackAtMost, attack));
                Add($"{side}SummonMoreEqual{attack}AT", new SummonTargets(side, SummonTest.AttackAtLeast, attack));
                // Only the exact number passes, where the lines above take it as an upper or a
                // lower bound.
                Add($"{side}SummonEqual{attack}AT", new SummonTargets(side, SummonTest.AttackIs, attack));
                // Here the side picks the half of the board and not the owner:
                // AnySummonInOpponentBoardSideLessEqual2AT takes summons of both players that
                // stand on the opponent's half, with the value 2. For Any the half is no
                // restriction, being the default of Half.
                Add($"AnySummonIn{side}BoardSideLessEqual{attack}AT",
                    new SummonTargets(Any, SummonTest.AttackAtMost, attack) { Half = side });
            }
        }
    }

    /// <summary>Nothing for a target that has no rule.</summary>
    public static IReadOnlyList<TargetPart> PartsOf(CastTarget target) => s_parts.GetValueOrDefault(target) ?? [];

    /// <summary>Whether cards with this target are aimed at one cell.</summary>
    public static bool IsCell(CastTarget target)
        => target is not (AnyRow or AnyColumn) && PartsOf(target) is { Count: > 0 } parts
            && parts.All(p => p is SpawnAreaTargets or CellTargets { Cells: not (TargetCells.InFront or TargetCells.Adjacent) });

    /// <summary>Whether the cell is always free for a creature.</summary>
    public static bool IsFreeCell(CastTarget target) => IsCell(target) && !PartsOf(target).Contains(new CellTargets(TargetCells.All));

    /// <summary>Whether an effect does anything to what this target gives it.</summary>
    public static bool CanReach(CastTarget target, RuleReach reach)
        => reach == RuleReach.Players || target is AnyRow or AnyColumn || PartsOf(target).Count == 0 || PartsOf(target).Any(part => part switch
        {
            GodTargets => reach == RuleReach.Pieces,
            SummonTargets => reach != RuleReach.Relics,
            RelicTargets => reach != RuleReach.Summons,
            AreaTargets => reach is RuleReach.Objects or RuleReach.Pieces or RuleReach.Cells,
            _ => reach == RuleReach.Cells,
        });

    /// <summary>What it accepts first, as authors call it.</summary>
    public static string Describe(CastTarget target) => PartsOf(target).FirstOrDefault() switch
    {
        GodTargets => "a god",
        SummonTargets => "a creature",
        RelicTargets => "a relic",
        AreaTargets => "an area",
        _ => "a cell",
    };

    /// <summary>
    /// The side is fixed to Allied, so a family target for the opponent or for both sides can't be
    /// built with this. Test and Family belong together: the test says that a family is asked for,
    /// and Family says which.
    /// </summary>
    private static SummonTargets OfFamily(SummonFamily family) => new(Allied, SummonTest.OfFamily) { Family = family };

    /// <summary>
    /// Adds a target with a single part under a name put together by the static constructor.
    /// </summary>
    private static void Add(string name, TargetPart part)
    {
        // The name has to match a CastTarget exactly, case included, and one that matches none is
        // skipped without a message. A misspelt pattern therefore shows only as targets for which
        // PartsOf is empty. Unlike the indexer in the initializer, Add throws when the target
        // already has an entry.
        if (Enum.TryParse(name, out CastTarget target))
            s_parts.Add(target, [part]);
    }
}
