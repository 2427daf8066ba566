/*
 * Sorts game types by the kind of opponent and links gods to their unlock fights. UseIA decides
 * the listed types first, then asks IsHiddenIA and IsDeckUnlock, and throws for a type that none
 * of them covers, so a new game type has to be placed in one of them.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Games.Common;

namespace Corvane.ZEP.Versions;

public static class GameTypeExtensions
{
    /// <summary>
    /// Has to agree with UnlockGameType below. A fight missing here is no deck unlock, and UseIA
    /// would throw for it.
    /// </summary>
    public static readonly GameType[] UnlockGodTypes =
    [
        GameType.UnlockYarrin, GameType.UnlockTumbrix, GameType.UnlockSolunne, GameType.UnlockSanguel, GameType.UnlockThornel,
        GameType.UnlockSkarn, GameType.UnlockTickord, GameType.UnlockGrubble, GameType.UnlockWardel,
    ];

    /// <summary>The fight that unlocks a god.</summary>
    public static GameType UnlockGameType(this God god) => god switch
    {
        God.Yarrin => GameType.UnlockYarrin,
        God.Solunne => GameType.UnlockSolunne,
        God.Tumbrix => GameType.UnlockTumbrix,
        God.Grubble => GameType.UnlockGrubble,
        God.Skarn => GameType.UnlockSkarn,
        God.Tickord => GameType.UnlockTickord,
        God.Sanguel => GameType.UnlockSanguel,
        God.Wardel => GameType.UnlockWardel,
        God.Thornel => GameType.UnlockThornel,
        _ => GameType.VersusIa,
    };

    /// <summary>
    /// False for VersusIa, which UnlockGameType gives for a god without a fight of its own.
    /// </summary>
    public static bool IsDeckUnlock(this GameType gameType) => UnlockGodTypes.Contains(gameType);

    /// <summary>Whether the player knows that the opponent is the computer.</summary>
    public static bool UseIA(this GameType gameType) => gameType switch
    {
        GameType.VersusIa or GameType.TutorialStep1 or GameType.TutorialStep2 or GameType.TutorialStep3 or GameType.DungeonRoom or GameType.DebugVsAi => true,
        GameType.RandomRanked or GameType.RandomUnranked or GameType.Draft or GameType.Friendly => false,
        _ when gameType.IsHiddenIA() => false,
        _ when gameType.IsDeckUnlock() => true,
        _ => throw new ArgumentOutOfRangeException(nameof(gameType), gameType, null),
    };

    /// <summary>A match that looks like one against a person but is not.</summary>
    public static bool IsHiddenIA(this GameType gameType) => gameType is GameType.RandomRankedVsHiddenAi or GameType.RandomUnrankedVsHiddenAi;
}

public static class TutorialStepExtension
{
    /// <summary>
    /// Compares the enum's numbers, so it depends on their order; Tuto3Complete itself is not yet
    /// after.
    /// </summary>
    public static bool IsAfterMatchTutorial(this TutorialStep step) => step > TutorialStep.Tuto3Complete;
}
