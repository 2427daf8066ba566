namespace Corvane.ZEP.EvolutiveCards;

/// <summary>The levels of evolutive cards, 0 to 8, and the price of experience.</summary>
public static class EvolutiveCardsHelper
{
    public const int NUM_LEVELS = 9;
    public const int MAX_LEVEL = NUM_LEVELS - 1;

    /// <summary>Experience that one purchase adds, and what it costs in Zubels.</summary>
    public const int XP_GAIN = 100;

    public const int ZUBEL_COST = 30;
    public const int MIN_RANK_STAR = 1;
    public const int MAX_RANK_STAR = 3;

    private static readonly int[] s_xpByLevel = [0, 200, 500, 900, 1400, 2000, 2800, 3800, 5000];

    public static int XP_AT_MAX_LEVEL => s_xpByLevel[MAX_LEVEL];

    /// <summary>-1 for a level that doesn't exist.</summary>
    public static int GetXpForLevel(int level) => level is >= 0 and <= MAX_LEVEL ? s_xpByLevel[level] : -1;

    public static int GetLevelAtXp(int xp) => Math.Max(0, Array.FindLastIndex(s_xpByLevel, needed => needed <= xp));

    /// <summary>-1 at the last level, where nothing is left to buy.</summary>
    public static int GetXpGainZubelCostAtLevel(int level) => level < MAX_LEVEL ? ZUBEL_COST : -1;

    public static bool CanBuyXpGain(int level, long zubels) => level < MAX_LEVEL && zubels >= ZUBEL_COST;
}
