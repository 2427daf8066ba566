namespace Corvane.ZEP.Drafts;

// The rules of a run that the client must know to show it.
public sealed partial class DraftState
{
    /// <summary>Defeats and fights that end a run, and fights in which all can be put at stake.</summary>
    public const int MAX_DEFEAT_COUNT = 3, MAX_FIGHT_COUNT = 12, MAX_ALL_IN_COUNT = 3;

    public const int FIGHTS_PER_PHASE = 3;

    // From so many victories on.
    private static readonly int[] s_victories = [1, 4, 7, 10];

    public static bool IsOver(IReadOnlyCollection<FightResult> fights) => fights.Count >= MAX_FIGHT_COUNT || fights.Count(f => !f.Win) >= MAX_DEFEAT_COUNT;

    /// <summary>The chest for a whole run, from 0 to 4.</summary>
    public static int GetRewardPhase(int victoryCount) => s_victories.Count(v => victoryCount >= v);

    /// <summary>The chest that a run has reached so far: at most one more in each phase.</summary>
    public static int GetRewardPhase(int finishedFightCount, int victoryCount)
        => Math.Min(GetRewardPhase(victoryCount), finishedFightCount / FIGHTS_PER_PHASE);

    /// <summary>The cup for a run, from 0 to 6. The last two are for who has won all there is to win.</summary>
    public static int GetResultClass(int fights, int victories, int allIn)
    {
        if (fights < MAX_FIGHT_COUNT)
            return GetRewardPhase(victories);
        if (victories >= MAX_FIGHT_COUNT)
            return allIn >= MAX_ALL_IN_COUNT ? 6 : 5;
        return victories > fights - MAX_DEFEAT_COUNT ? 4 : 3;
    }
}
