using Corvane.ZEP.EvolutiveCards;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using Corvane.ZEP.Profiles;

namespace Corvane.ZEP.Rewarding;

/// <summary>Where the points of a ranked fight come from.</summary>
public sealed record MatchXpModification
{
    public MatchXpModification(XpModification points)
    {
        float ratio = points.Ratio ?? 1;
        (MatchResultXp, OvrinDestroyedXp, FakeOvrinDestroyedXp) = (Scale(points.MatchResultXp), Scale(points.OvrinDestroyedXp), Scale(points.FakeOvrinDestroyedXp));
        (OwnOvrinDestroyedXp, NewRankBonusXp, WinningStreakBonusXP) = (Scale(points.OwnOvrinDestroyedXp), Scale(points.NewRankBonusXp), points.WinningStreak);
        (OvrinDestroyed, FakeOvrinDestroyed, OwnOvrinDestroyed) = (points.OvrinDestroyed, points.FakeOvrinDestroyed, points.OwnOvrinDestroyed);

        int Scale(int value) => (int)(value * ratio);
    }

    public int MatchResultXp { get; }
    public int OvrinDestroyedXp { get; }
    public int FakeOvrinDestroyedXp { get; }
    public int OwnOvrinDestroyedXp { get; }
    public int NewRankBonusXp { get; }
    public int WinningStreakBonusXP { get; }
    public int OvrinDestroyed { get; }
    public int FakeOvrinDestroyed { get; }
    public int OwnOvrinDestroyed { get; }

    public int TotalXp => MatchResultXp + OvrinDestroyedXp + FakeOvrinDestroyedXp + OwnOvrinDestroyedXp + NewRankBonusXp + WinningStreakBonusXP;
}

/// <summary>What a fight has brought, as far as the server has told.</summary>
public sealed class EndOfGameGains
{
    public PlayerRank? PreviousRank { get; private set; }
    public PlayerRank? NewRank { get; private set; }
    public MatchXpModification? Modifications { get; private set; }

    /// <summary>The best rank of the season so far.</summary>
    public bool IsNewBestRank { get; private set; }

    public WinningStreak? Streak { get; private set; }
    public DailyWinsInfo? DailyWins { get; private set; }
    public EvolutiveCardsModifications? EvolutiveCards { get; private set; }

    public bool HasRank => PreviousRank != null && NewRank != null && PreviousRank.Xp != NewRank.Xp;

    /// <summary>There is something to show; a row of wins alone isn't.</summary>
    public bool HasReward => HasRank || DailyWins != null || IsNewBestRank;

    public void SetPlayerRank(PlayerRank previousRank, PlayerRank newRank, XpModification modifications, bool isNewRank)
        => (PreviousRank, NewRank, Modifications, IsNewBestRank) = (previousRank, newRank, new(modifications), isNewRank);

    public void SetStreak(int previous, int now) => Streak = new(previous, now);

    /// <summary>A win that brings nothing any more is no news.</summary>
    public void SetDailyWins(int zubels, int wins, int most) => DailyWins = zubels == 0 ? null : new(zubels, wins, most);

    public void SetEvolutiveCards(EvolutiveCardsModifications modifications) => EvolutiveCards = modifications;

    /// <summary>Fights won in a row.</summary>
    public sealed record WinningStreak(int OldCount, int NewCount);

    /// <summary>What a win brings, of which only the first ones of a day do.</summary>
    public sealed record DailyWinsInfo(int Zubels, int WinCount, int WinCountMax);
}
