/*
 * Turns the raw points of a fight into whole, scaled points by source and adds them up; the
 * winning streak and the counts of what was destroyed are taken over unscaled.
 */
using Corvane.ZEP.Player.PlayerPublicProtocol;

namespace Corvane.ZEP.Rewarding;

/// <summary>Where the points of a ranked fight come from.</summary>
public sealed record MatchXpModification
{
    public MatchXpModification(XpModification points)
    {
        // Without a ratio the points stay as they are.
        float ratio = points.Ratio ?? 1;
        (MatchResultXp, OvrinDestroyedXp, FakeOvrinDestroyedXp) = (Scale(points.MatchResultXp), Scale(points.OvrinDestroyedXp), Scale(points.FakeOvrinDestroyedXp));
        (OwnOvrinDestroyedXp, NewRankBonusXp, WinningStreakBonusXP) = (Scale(points.OwnOvrinDestroyedXp), Scale(points.NewRankBonusXp), points.WinningStreak);
        (OvrinDestroyed, FakeOvrinDestroyed, OwnOvrinDestroyed) = (points.OvrinDestroyed, points.FakeOvrinDestroyed, points.OwnOvrinDestroyed);

        // The cast cuts towards zero, source by source: with ratio 0.5, 15 gives 7 and -15 gives
        // -7, so two sources of 15 make 14, not 15.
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
