using Corvane.ZEP.Player.PlayerPublicProtocol;

namespace Corvane.ZEP.Profiles;

/// <summary>Where a player stands in a season.</summary>
/// <param name="Xp">Experience in the season.</param>
/// <param name="LowXpForLevel">Experience at which the level starts.</param>
/// <param name="HighXpForLevel">Experience at which the next one does.</param>
/// <param name="Ranking">The place on the ladder, counted from 0.</param>
public sealed record PlayerRank(int Xp, int LowXpForLevel, int HighXpForLevel, int Level, long Ranking, int BestLevel)
{
    private const int LEVELS_PER_CHEST = 5;

    /// <summary>How much of the level is done, from 0 to 1.</summary>
    public float Ratio => HighXpForLevel == LowXpForLevel ? 0 : (Xp - LowXpForLevel) / (float)(HighXpForLevel - LowXpForLevel);

    /// <summary>How good a chest a season ends with whose best level this is, from 0 to 4.</summary>
    public static int ChestFor(int level) => Math.Clamp((level - 1) / LEVELS_PER_CHEST - 1, 0, 4);

    public static PlayerRank From(PlayerRankInfo info)
        => new(info.Xp, info.FloorXpForLevel, info.CeilXPForLevel, info.Level, info.Rank ?? 0, info.BestLevel);
}

/// <summary>The player's fights with a god.</summary>
public readonly record struct GodStats(int Victory, int MatchPlayed);
