/*
 * Names the choices that game data records hold in their properties, such as a card's rarity or
 * its god. Because the numbers are stored, a new member belongs at the end or on an unused
 * explicit number: one inserted in the middle shifts those after it and changes what existing data
 * means. A property with no initializer starts at 0, so God defaults to None and PlayerTarget to
 * Own.
 */
namespace com.corvane.zep.data;

// Files and messages store the numbers; text keys and file names are made from the names.

public enum ActionWhenSummoningAtEnd { None, ReturnsToHand, ShuffledInDeckThenDraw, ShuffledInDeck, PutUnderTheDeck }

public enum AoeSubType { Other, Prism_AP, Prism_Draw, Prism_Damage }

/// <summary>
/// Trap is 0, a real kind, so AoeCardsFilter needs null to say any kind.
/// </summary>
public enum AoeType { Trap, Glyph, Seed, Bush, Prism, Loot, BoneHeap }

public enum ApplicationStart { WhenPlayed, WhenEnteringHand }

public enum BlockedRowsEnum { None, ZeroAndFour }

public enum CardCounterModifFilter { ThisCard, ActiveTraps }

public enum CardField { AP = 1, HP, ATK, DESC }

public enum CardLocation { Nowhere, OwnHand, OwnPile, OwnGraveyard, OpponentHand, OpponentPile, OpponentGraveyard, Playground }

/// <summary>
/// CardOccurencesData has one property per rarity under the same names, so a rarity added here
/// needs a count there too.
/// </summary>
public enum CardRarity { Common, Silver, Gold, Ellundic, Infinite }

public enum CardTag { GiggletCaster, HelperDrawCard }

public enum CardType { Summon, Spell, Aoe, Ovrin, GameRules, EffectTemplate }

public enum CellsShapeFilterEnum { Cross, Square }

public enum Comparator { Equals, LowerThan, GreaterThan, NotEquals, LowerEqualsThan, GreaterEqualsThan }

/// <summary>
/// Numbers differ from FastChatEntry: Chat0 is 2 while TEXT_1 is 1, so casting TEXT_1 to this type
/// gives Trophy.
/// </summary>
public enum CustomisationSlotType { Pedestal, Trophy, Chat0, Chat1, Chat2, Chat3, Chat4, Chat5, Emote0, Emote1, Emote2, Emote3 }

public enum CustomisationType { Pedestal, Trophy, ChatDialog, ChatEmote }

/// <summary>
/// Numbers are not face counts: Die6 is 1, Coin 2 and Die4 3, and 0 names no throw.
/// </summary>
public enum DiceThrowType { Die6 = 1, Coin, Die4 }

public enum EmptynessFilterEnum { Empty, NonEmpty, EmptyAndWithoutAoe }

public enum ExclusivityType { None, Community, Promotional, Draft, Dungeon, Treasure }

public enum ExternalScriptEnum { None, TutoEvent1, TutoEvent2 }

public enum FastChatEntry { TEXT_1 = 1, TEXT_2, TEXT_3, TEXT_4, TEXT_5, TEXT_6, EMOTE_1, EMOTE_2, EMOTE_3, EMOTE_4 }

public enum FightObjectOwner { CurrentOwner, EffectCaster, OpponentOfCurrentOwner, OpponentOfEffectCaster }

/// <summary>
/// Gorrim is pinned at 17, so 11 to 16 name no god and a loop over the numbers must allow for the
/// gap.
/// </summary>
public enum God { None, Grask, Yarrin, Solunne, Tumbrix, Grubble, Skarn, Tickord, Sanguel, Wardel, Thornel, Gorrim = 17 }

public enum GodAvailability { Unavailable, AiOnly, AdminOnly, SpecialUsers, AllUsers }

public enum LeaderboardTypes { Season, Lifetime }

public enum MoveCardSourceLocation { Top, Random, Bottom }

public enum MoveCardTargetType { Nothing, Target, PrimaryTarget, SecondaryTarget }

public enum MyCardInstanceLocation { Hand, Pile, Graveyard, PlaygroundSummons }

public enum NumberOfAPQuantity { Remaining, Used, Max, Lost, Missing }

public enum OvrinArrangement { Random, Center }

public enum OvrinRevelationFilterEnum { Revealed, NotRevealed }

public enum OvrinType { Fake, Ebony, Emerald, Ivory, Ochre, CardinalRed, Turquoise }

public enum PersistentFx { Skellish, Gorvalith, Tempivore, Vitalback, Enfouissement }

public enum PlayerFilterEnum { Current, NotCurrent, Owner, NotOwner, TriggererOwner, TriggererOwnerOpponent, AI, NotAI, Both }

public enum PlayerTarget { Own, Opponent, Both }

/// <summary>
/// Order differs from MoveCardSourceLocation: 1 is Bottom here but Random there, so convert by
/// name, not by number.
/// </summary>
public enum PosInCardSet { Top, Bottom, Random }

public enum PropertyFilterTypeEnum { AllOf, NoneOf, OneOf }

public enum QuestStatus { Started, Succeed, Rewarded }

public enum QuestTag { TUTO }

// "./dev tables" prints these summaries for authors.
public enum QuestType
{
    /// <summary>Drawn by chance: each player has three, and new ones every day. Also where nothing is said.</summary>
    Daily,
    /// <summary>Given once. A player has three, those with the highest Weight first; the next comes when one is paid.</summary>
    Once,
    /// <summary>Given to everybody, every day.</summary>
    EveryDay,
    /// <summary>Given to everybody from its StartDate to its EndDate.</summary>
    Event,
}

public enum RelativeRowFilterEnum { AnyRow, SameRow, DifferentRow }

public enum ReturnCardDestEnum { TargetOwner, OpponentOfTargetOwner, EffectOwner, OpponentOfEffectOwner }

public enum RowFilterEnum { Center, Left, Right }

public enum ShiftDirection { Random, CasterLeft, CasterRight, TargetLeft, TargetRight, SecondaryTarget }

/// <summary>
/// Both is 6, so records with a SideFilter set it explicitly; left at 0 the filter would mean
/// Allied.
/// </summary>
public enum SideFilterEnum { Allied, Opponent, CurrentPlayerSide, NotCurrentPlayerSide, IA, NotIA, Both }

public enum SpellType { None, Arrow, Dice, Word, Orb, ActiveTrap, Glyph }

public enum SummonFamilyFilterEnum { SameFamily, OtherFamily }

public enum TickordClockPeriod { Midnight, Midday }

public enum TurnConditionPlayer { AI, Human }

/// <summary>
/// Numbers 5 and 16 are skipped; without the explicit values, CollectionOfferings would fall from 6
/// to 5 and the blocks after it would shift too.
/// </summary>
public enum TutorialBlock
{
    TrainingFight, TrainingFightDone, FirstBooster, FirstInfinite, ShopCards, CollectionOfferings = 6, MatchmakingBuyGod,
    CollectionDeck, Recycling, ShopWithZubel, DailyQuests, EllundicWheel, Crafting, FirstFragments, ValidateGuest,
    UnlockDraft = 17, UnlockDungeon, Mulligan,
}

/// <summary>
/// Skips 7 to 9, 11 and 13, so TutoDone is 14 although there are only ten members.
/// </summary>
public enum TutorialStep
{
    Tuto1, Tuto2, Tuto2Reward, Tuto3, Tuto3Reward, Tuto3Complete, Tuto3CompleteReward, BuyFirstDeck_Unused = 10,
    FirstWheelToken_Unused = 12, TutoDone = 14,
}

public enum WoundsFilterEnum { Wounded, Intact }
