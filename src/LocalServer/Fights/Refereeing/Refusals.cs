/*
 * Turns the kind of target a card asks for into the Guid that tells a client why its aim was
 * refused. The public Of answers combined targets by name and for the others takes the first part
 * that CastTargetTable lists; the private overloads then narrow that part down by its cells, side,
 * area type or summon test. Where nothing more exact is known the answer falls back to a general
 * reason, so a caller gets a Guid for any target. The two tables are filled from the Guid fields
 * when the class is initialised and are only read afterwards.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Targets;

namespace Corvane.ZEP.LocalServer.Fights.Refereeing;

/// <summary>Why a command is refused, as clients look it up in their catalogue of errors.</summary>
internal static class Refusals
{
    /// <summary>
    /// Clients find the message by this value, so changing a Guid cuts it off from their catalogue.
    /// From here down to TooFewCards the reasons have nothing to do with the kind of target: Of
    /// doesn't return them, and whoever refuses the command picks them by name.
    /// </summary>
    public static readonly Guid CantEnter = new("95bb25a3-035c-4f84-9d9d-083f73b5906b");
    public static readonly Guid AlreadyFighting = new("387df2f7-cd74-4354-89aa-46d7e12e5526");
    public static readonly Guid CardNotInHand = new("6bf14e7e-7e2e-484c-9169-4ec4f4f36e32");
    public static readonly Guid TooFewPoints = new("1f8a1a76-4e77-49d0-bbca-7fa7132af901");
    public static readonly Guid TooFewReservePoints = new("7ebc91b1-108e-4926-aaa1-8c00fb15a1c6");
    public static readonly Guid TooFewSeeds = new("285cadc7-7344-4b8e-a513-f9e75a1cbf09");
    public static readonly Guid TooFewDeadCards = new("370487d3-c77b-4ed9-a875-286fe6f8871a");
    public static readonly Guid CantCastSpells = new("ec1772bd-720e-4f92-be1d-8ce5f2d205de");
    public static readonly Guid TooFewCards = new("44606cff-f785-478d-8ea5-ef332452bd17");
    /// <summary>
    /// The last resort of Of: for a target without parts, for a part of no known type and for cells
    /// that have no reason of their own.
    /// </summary>
    public static readonly Guid NoCell = new("ba3ebfab-0632-4eaf-a02a-16b458dcbec0");
    public static readonly Guid NoRow = new("1398785e-9602-42a0-8df7-00ed821172f7");
    public static readonly Guid NoColumn = new("79dbeddd-fe52-42d4-8d1e-aa968f8b1c9f");
    public static readonly Guid NotEmpty = new("3afe4570-d672-4c3a-bd9c-4d5545ca28b8");
    public static readonly Guid NoSummon = new("3a07efd7-6594-459c-a7bd-c3d3d19032b7");
    /// <summary>
    /// Given for both statue tests, also for the one that limits the attack as well, so it doesn't
    /// tell which half of that test failed.
    /// </summary>
    public static readonly Guid Statue = new("803b3fa0-ab36-4ec4-94d3-b4b1ec6ea55a");
    public static readonly Guid NotInfinite = new("12d04cf6-d818-4c82-b0a9-75d65a04e49f");
    public static readonly Guid NotWounded = new("35a7f833-3ac4-41f9-a131-cdf85bbb718a");
    /// <summary>
    /// Also the answer when a card asks for a family that s_families doesn't list, whatever side
    /// the card names.
    /// </summary>
    public static readonly Guid NoAlliedSummon = new("7136754a-7b85-466c-8302-11b0d89fbe5d");
    public static readonly Guid NoOpponentSummon = new("c32bf06b-dcc0-4909-bc0a-153d901f3541");
    public static readonly Guid NoSpawnCell = new("7da5ffdf-dae3-424d-8d1e-29f4afd6aa64");
    public static readonly Guid NoOpponentSpawnCell = new("7762ae31-c9b2-4280-a67f-b43bbe0a56dc");
    public static readonly Guid NoRelic = new("850feada-fedc-4e26-b80b-bb79f802cb6e");
    public static readonly Guid NoAlliedRelic = new("15961701-6ce7-4f2a-9cb4-29f8de3733e4");
    public static readonly Guid NoOpponentRelic = new("503c2f3e-728b-4271-973d-23bc9de8f726");
    public static readonly Guid NoGod = new("40e95f6e-f833-4397-908c-51e78f8344fa");
    public static readonly Guid NoAlliedGod = new("e134d302-ada7-44a5-8a68-e575a725478a");
    public static readonly Guid NoOpponentGod = new("f4595918-2092-4b7d-b6ff-706ff5f53087");
    /// <summary>
    /// Of never returns this, since it looks at one target only; the code that handles a second aim
    /// has to choose it.
    /// </summary>
    public static readonly Guid NoSecondTarget = new("e8242211-f105-4cae-9825-6e59e5373f36");
    public static readonly Guid OtherFamily = new("ee86b641-b674-4548-940e-6bd7c39c35e1");
    public static readonly Guid NeitherSummonNorRelic = new("7bab06a4-38a9-4031-aefe-270d6b9ee70b");
    public static readonly Guid NoEmptyAlliedCell = new("e1e1f6c8-8399-410b-b2ed-979a4871de1d");
    public static readonly Guid NoEmptyOpponentCell = new("4e03ca57-e4e0-4878-94d8-5f9baf0f1269");
    public static readonly Guid NeitherSpawnCellNorBoneHeap = new("fed7f511-b527-4afb-9591-656a5e1774ba");
    public static readonly Guid NeitherSpawnCellNorLoot = new("ebbbcd76-2585-4f8c-a2c4-0f8c78c987ba");
    public static readonly Guid NoTrap = new("6b7b041d-5a07-4a18-972d-cc5ac64f5947");
    public static readonly Guid NoGlyph = new("1ba781cb-db1c-44d0-9c24-40c2956a4a28");
    public static readonly Guid NoAlliedTrap = new("ef4d53d1-8865-4ea5-a1ff-f7d8b0205394");
    public static readonly Guid NoOpponentTrap = new("0bd00374-63ee-4d6d-a3c3-6f88c1204cdf");
    public static readonly Guid NoSeed = new("0cbc385b-8811-432a-a5f2-a9f4599078b6");
    public static readonly Guid NoAlliedSeed = new("1fdebd42-f059-4e1d-9bd0-b4a4fe8adb86");
    public static readonly Guid NoOpponentSeed = new("17b70042-d0be-4f91-af35-e70d07869147");
    public static readonly Guid NoBush = new("aadf0ff3-9cf0-443e-b863-0316478d8022");
    /// <summary>
    /// The reverse of NoPrism: the card takes areas but not prisms. It comes from ButPrisms, before
    /// the area's side or type is looked at.
    /// </summary>
    public static readonly Guid Prism = new("6df6c906-543d-4d97-8e94-3c3f948bb621");
    public static readonly Guid NoAlliedBush = new("e31931e1-af4d-4b50-81fd-5e4c3d9f0f70");
    public static readonly Guid NoOpponentBush = new("242d9d6c-115a-4b0e-aa09-75094a8d97ba");
    public static readonly Guid NoAlliedGlyph = new("88546e42-87a4-4be3-8419-9c75e7c81520");
    public static readonly Guid NoOpponentGlyph = new("1a5624af-9f0e-4b40-8978-c6cd0e38edfb");
    /// <summary>
    /// Only the entry for any side exists for loot. A card that asks for allied loot alone would
    /// get NoArea from the table.
    /// </summary>
    public static readonly Guid NoLoot = new("e638a11f-c157-4efb-b610-48bb1dc29b52");
    public static readonly Guid NotAdjacent = new("3c4c4f5c-5ff2-4aa5-93fa-c9527e8e423b");
    /// <summary>
    /// Shared by HasRange and HasRangeAbove1, so a summon that does have a range can be refused
    /// with it too.
    /// </summary>
    public static readonly Guid NoRange = new("39f423a0-46e7-4284-8a07-706058b7d5f9");
    public static readonly Guid NoFluffet = new("a83b200c-9b0d-42f9-bf9f-ddcbcb03130a");
    public static readonly Guid NoGrubble = new("40e45e51-d1d9-4e4e-a24a-dc8f9847eab4");
    public static readonly Guid NoDrevvin = new("da9c843a-f05b-413c-a9fc-69765f9c7bd6");
    public static readonly Guid NeitherDrevvinNorAlliedPrism = new("08147987-afc9-4668-a91e-f215fb1810f4");
    public static readonly Guid NeitherDrevvinNorPrism = new("15b90900-b0cf-4f3a-8210-8075f349bebb");
    public static readonly Guid NoTickord = new("6e25c641-f6e6-45b8-9df0-9cd0d8603e60");
    public static readonly Guid NoDoll = new("8094bb38-3b7d-487e-8319-6c8ebaa55d5b");
    /// <summary>
    /// Both an entry of s_areas and the fallback for pairs of side and type that the table lacks.
    /// </summary>
    public static readonly Guid NoArea = new("e05209f6-40af-460b-9f77-e8938c6213e2");
    public static readonly Guid NoPrism = new("68ae1dcf-fe52-4cd6-af47-26f0171e7038");
    public static readonly Guid NoAlliedPrism = new("ee06cf87-594a-4165-a253-1a7f29f4fe4c");
    public static readonly Guid NoOpponentPrism = new("3052f527-2435-42c6-a7bb-b6cce6310835");
    public static readonly Guid NoBoneHeap = new("f9608ce4-b5c8-4f3d-aced-8d3369b23c90");
    public static readonly Guid NoAlliedBoneHeap = new("ea20a474-fe47-4325-af59-35a0cce7eb9e");
    public static readonly Guid NoOpponentBoneHeap = new("25e8b2d7-fb60-4fa7-af0f-74ba90a89d27");
    public static readonly Guid NotInFront = new("0a48f55d-c366-495e-9594-037c79953a1f");
    /// <summary>
    /// Reached in three ways: from the combined target without damage reflection, from a relic that
    /// must not be guarded, and from a summon that must neither guard nor be guarded.
    /// </summary>
    public static readonly Guid Guarding = new("5cf525cc-1b50-4cb9-b107-5ab274d66d4b");
    public static readonly Guid NoArmor = new("cbc2b3b7-8768-4ebc-99b6-edc743b72acc");
    /// <summary>
    /// For cells that must be free of areas. It goes before the reason for the half or the spawn
    /// cell, so FirstAlliedSpawnWithoutArea gives this and not NoSpawnCell.
    /// </summary>
    public static readonly Guid AreaThere = new("e78ae759-5dbc-48c1-9d76-353bc91bc1ba");
    public static readonly Guid NotInAlliedHalf = new("798401f4-f345-4ff0-8a5b-348bc2e65931");
    public static readonly Guid NotInOpponentHalf = new("de810c20-b40b-4440-81ff-08ab394c322e");
    public static readonly Guid CantCharge = new("1a7b4b50-8dce-4a7d-9cf5-d3b7f9768951");
    public static readonly Guid Rooted = new("fe6e0c5d-4a8f-48e7-84b8-f215154397a7");

    /// <summary>
    /// Keyed by side and area type, where null stands for an area of any type. It must stay below
    /// the Guid fields: static fields are initialised in the order of the text, and a table placed
    /// above them would copy Guids that aren't set yet. A missing pair isn't an error, as the
    /// lookup falls back to NoArea; (Allied, null) is such a pair.
    /// </summary>
    private static readonly Dictionary<(TargetSide, AoeType?), Guid> s_areas = new()
    {
        [(TargetSide.Any, null)] = NoArea,
        [(TargetSide.Any, AoeType.Trap)] = NoTrap, [(TargetSide.Allied, AoeType.Trap)] = NoAlliedTrap,
        [(TargetSide.Opponent, AoeType.Trap)] = NoOpponentTrap,
        [(TargetSide.Any, AoeType.Glyph)] = NoGlyph, [(TargetSide.Allied, AoeType.Glyph)] = NoAlliedGlyph,
        [(TargetSide.Opponent, AoeType.Glyph)] = NoOpponentGlyph,
        [(TargetSide.Any, AoeType.Seed)] = NoSeed, [(TargetSide.Allied, AoeType.Seed)] = NoAlliedSeed,
        [(TargetSide.Opponent, AoeType.Seed)] = NoOpponentSeed,
        [(TargetSide.Any, AoeType.Bush)] = NoBush, [(TargetSide.Allied, AoeType.Bush)] = NoAlliedBush,
        [(TargetSide.Opponent, AoeType.Bush)] = NoOpponentBush,
        [(TargetSide.Any, AoeType.Prism)] = NoPrism, [(TargetSide.Allied, AoeType.Prism)] = NoAlliedPrism,
        [(TargetSide.Opponent, AoeType.Prism)] = NoOpponentPrism,
        [(TargetSide.Any, AoeType.Loot)] = NoLoot,
        [(TargetSide.Any, AoeType.BoneHeap)] = NoBoneHeap, [(TargetSide.Allied, AoeType.BoneHeap)] = NoAlliedBoneHeap,
        [(TargetSide.Opponent, AoeType.BoneHeap)] = NoOpponentBoneHeap,
    };

    /// <summary>
    /// Has to stay below the Guid fields for the same reason as s_areas. A new family without an
    /// entry here is refused as NoAlliedSummon.
    /// </summary>
    private static readonly Dictionary<SummonFamily, Guid> s_families = new()
    {
        [SummonFamily.Drevvin] = NoDrevvin, [SummonFamily.Grubble] = NoGrubble, [SummonFamily.Fluffet] = NoFluffet,
        [SummonFamily.Tickord] = NoTickord,
        [SummonFamily.Doll] = NoDoll,
    };

    /// <summary>Names what a card asks for that was aimed at something else.</summary>
    public static Guid Of(CastTarget target) => target switch
    {
        CastTarget.AnyRow => NoRow,
        CastTarget.AnyColumn => NoColumn,
        CastTarget.EmptyAlliedSpawnCellsOrAlliedBoneHeap => NeitherSpawnCellNorBoneHeap,
        CastTarget.EmptyAlliedSpawnCellsOrAlliedLoot => NeitherSpawnCellNorLoot,
        CastTarget.SummonOrOvrin => NeitherSummonNorRelic,
        CastTarget.AlliedSummonOrOvrinWithoutDamageReflection => Guarding,
        CastTarget.AlliedDrevvinOrAlliedAoePrism => NeitherDrevvinNorAlliedPrism,
        CastTarget.AlliedDrevvinOrAnyAoePrism => NeitherDrevvinNorPrism,
        _ => CastTargetTable.PartsOf(target) is [var part, ..] ? Of(part) : NoCell,
    };

    /// <summary>
    /// The order of the arms matters: ButPrisms must come before the general area arm and
    /// NotGuarded before the general relic arm, or the side would decide and the special reason
    /// would never be given. For example, an area part with side Allied and type Trap finds
    /// NoAlliedTrap, while the same part with ButPrisms gives Prism.
    /// </summary>
    private static Guid Of(TargetPart part) => part switch
    {
        CellTargets { Cells: var cells } => Of(cells),
        GodTargets { Side: var side } => OfSide(side, NoGod, NoAlliedGod, NoOpponentGod),
        AreaTargets { ButPrisms: true } => Prism,
        AreaTargets a => s_areas.GetValueOrDefault((a.Side, a.Type), NoArea),
        RelicTargets { Test: RelicTest.NotGuarded } => Guarding,
        RelicTargets { Side: var side } => OfSide(side, NoRelic, NoAlliedRelic, NoOpponentRelic),
        SummonTargets s => Of(s),
        _ => NoCell,
    };

    /// <summary>
    /// Groups cell kinds that fail for the same reason. A kind added to TargetCells without an arm
    /// here is still refused, but only with the vague NoCell.
    /// </summary>
    private static Guid Of(TargetCells cells) => cells switch
    {
        TargetCells.Empty => NotEmpty,
        TargetCells.EmptyAlliedHalf => NoEmptyAlliedCell,
        TargetCells.EmptyOpponentHalf => NoEmptyOpponentCell,
        TargetCells.EmptyAlliedHalfWithoutArea or TargetCells.FirstAlliedSpawnWithoutArea => AreaThere,
        TargetCells.AlliedSpawn or TargetCells.FirstAlliedSpawn => NoSpawnCell,
        TargetCells.OpponentSpawn => NoOpponentSpawnCell,
        TargetCells.InFront => NotInFront,
        TargetCells.Adjacent => NotAdjacent,
        _ => NoCell,
    };

    /// <summary>
    /// The test is the most telling reason and wins over half and side: a wounded opposing summon
    /// that is asked for gives NotWounded, even if the aim was at an allied one. Only a test
    /// without an arm of its own lets the half decide, and only when the half is Any does the side
    /// count.
    /// </summary>
    private static Guid Of(SummonTargets summon) => summon.Test switch
    {
        SummonTest.Wounded => NotWounded,
        SummonTest.HasRange or SummonTest.HasRangeAbove1 => NoRange,
        SummonTest.HasArmor => NoArmor,
        SummonTest.NotStatue or SummonTest.NotStatueWithAttackAtMost => Statue,
        SummonTest.CanCharge => CantCharge,
        SummonTest.NotRooted => Rooted,
        SummonTest.Infinite => NotInfinite,
        SummonTest.SharesFamily => OtherFamily,
        SummonTest.NeitherGuardNorGuarded => Guarding,
        SummonTest.OfFamily => s_families.GetValueOrDefault(summon.Family, NoAlliedSummon),
        _ when summon.Half != TargetSide.Any => summon.Half == TargetSide.Allied ? NotInAlliedHalf : NotInOpponentHalf,
        _ => OfSide(summon.Side, NoSummon, NoAlliedSummon, NoOpponentSummon),
    };

    /// <summary>
    /// Whatever is neither Any nor Allied is taken for the opponent's side.
    /// </summary>
    private static Guid OfSide(TargetSide side, Guid any, Guid allied, Guid opponent)
        => side == TargetSide.Any ? any : side == TargetSide.Allied ? allied : opponent;
}
