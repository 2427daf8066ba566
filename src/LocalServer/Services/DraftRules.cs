using Corvane.ZEP.Games.RewardPublicProtocol;
using static Corvane.ZEP.LocalServer.Services.Packets;

namespace Corvane.ZEP.LocalServer.Services;

/// <summary>The numbers of a draft; docs/local-server.md publishes them.</summary>
public static class DraftRules
{
    public const int LAST_PHASE = 3, PHASE = 3, DEFEATS = 3, FIGHTS = 12;
    public const uint TOKENS_PER_ZUBEL = 4;

    // By phase: tokens for a win, and how often in 100 the rival slips.
    private static readonly (uint Bet, int Slips)[] s_phases = [(20, 80), (40, 55), (60, 25), (100, 0)];

    // From how many wins on.
    private static readonly (int Wins, uint[] Boosters, int Zubels)[] s_rewards =
    [
        (10, [GOLDEN, GOLDEN], 100), (7, [GOLDEN, SILVER], 50), (4, [GOLDEN], 30), (1, [SILVER], 20), (0, [PAPER], 10),
    ];

    /// <param name="fights">So many are over.</param>
    public static int PhaseOf(int fights) => Math.Min(fights / PHASE, LAST_PHASE);

    public static uint BetOf(int fights) => s_phases[PhaseOf(fights)].Bet;

    public static int SlipsOf(int fights) => s_phases[PhaseOf(fights)].Slips;

    public static bool IsOver(int fights, int defeats) => fights >= FIGHTS || defeats >= DEFEATS;

    /// <summary>Of the tokens, by the next fight.</summary>
    public static int Change(uint tokens, int fights, bool hasWon, bool isAllIn) => (isAllIn, hasWon) switch
    {
        (true, true) => (int)tokens,
        (true, false) => (int)(tokens / 2) - (int)tokens,
        (false, true) => (int)BetOf(fights),
        _ => 0,
    };

    public static Reward Reckon(int wins, uint tokens)
    {
        var (_, boosters, zubels) = s_rewards.First(r => wins >= r.Wins);
        return new() { BoosterUUID = { boosters }, Zubels = zubels + (int)(tokens / TOKENS_PER_ZUBEL) };
    }
}
