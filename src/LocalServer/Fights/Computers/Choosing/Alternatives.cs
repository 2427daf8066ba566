using Corvane.ZEP.LocalServer.Fights.Computers.Foreseeing;
using Corvane.ZEP.LocalServer.Fights.Computers.Judging;
using Corvane.ZEP.LocalServer.Fights.Computers.Seeing;
using Corvane.ZEP.LocalServer.Fights.Refereeing;
using Corvane.ZEP.Rules;
using static Corvane.ZEP.LocalServer.Fights.Computers.Judging.Measures;

namespace Corvane.ZEP.LocalServer.Fights.Computers.Choosing;

/// <summary>Leaves out spells that would be fine alone, but look silly beside another play that is possible as well.</summary>
internal sealed class Alternatives(Fight fight, Judge judge)
{
    private readonly Sight m_sight = judge.Sight;
    private readonly Outlook m_idle = judge.Idle;

    public List<Judged> LeaveOutdone(List<Judged> plays) => plays.FindAll(j => !LooksPast(j, plays) && !IsTooGreat(j, plays));

    /// <summary>A spell against somebody harmless, though it would do about as much against a rival who threatens a relic.</summary>
    private bool LooksPast(Judged play, List<Judged> plays)
    {
        if (play is not { Card.IsSpell: true, Idea.Rival: { } far } || judge.BreaksRelic(play.Outlook))
            return false;
        bool helpsToWin = play.Outlook.ToWin < m_idle.ToWin && m_sight.IsKnownGoal(far.Cell.Y);
        return !helpsToWin && plays.Exists(j => j.Card.Data.Id == play.Card.Data.Id && j.Idea.Rival is { Walks: true } near
            && DangerOf(near) > DangerOf(far) && IsAsGood(j, near, play));
    }

    /// <summary>2 for a threat to a true relic, 1 to one that the rival may take for a true one, otherwise 0.</summary>
    private int DangerOf(Summon rival)
    {
        int row = rival.Cell.Y;
        var relic = m_sight.OwnRelic(row);
        bool isThere = judge.HasComeNear(rival) || m_idle.Reached.Contains(row);
        if (!isThere || !rival.BreaksSoon(relic) || !m_sight.IsWorthGuarding(row))
            return 0;
        return relic.IsTrue ? 2 : 1;
    }

    /// <summary>Whether the same spell does about as much against the one who is near.</summary>
    private bool IsAsGood(Judged atNear, Summon near, Judged atFar)
    {
        if (m_idle.Loses(near) || atNear.Idea.HitsWard)
            return false;
        var (one, other) = (atNear.Outlook, atFar.Outlook);
        bool doesAsMuch = judge.CountSaved(one) >= judge.CountSaved(other)
            && one.Fallen >= other.Fallen && (one.FellsAim || !other.FellsAim);
        return doesAsMuch && judge.IsSane(atNear) && judge.IsWorthy(atNear)
            && (m_idle.Pressed.Contains(near.Cell.Y) || atNear.Gain > atFar.Gain - MUCH);
    }

    /// <summary>
    /// A great blow at a rival who hardly lives or was far cheaper, though a cheaper spell gets rid of him as well. One that
    /// also fells others is fine.
    /// </summary>
    private bool IsTooGreat(Judged play, List<Judged> plays)
    {
        int cost = fight.Costs.Of(play.Card);
        if (play.Idea.Rival is not { } s || !play.Card.IsBlow || cost < VERY_MANY || play.Outlook.Fallen > m_idle.Fallen + 1)
            return false;
        bool isSmall = s.HardlyLives || s.Card!.Cost + MANY < cost;
        return isSmall && plays.Exists(j => !j.IsCreature && fight.Costs.Of(j.Card) < cost && GetsRidOf(s, j) && IsNoWorse(j));

        bool IsNoWorse(Judged other) => other.Outlook.Losses <= play.Outlook.Losses
            && judge.CountSaved(other.Outlook) >= judge.CountSaved(play.Outlook) && judge.IsSane(other);
    }

    /// <summary>Fells a rival who hardly lives, or sends any rival home.</summary>
    private static bool GetsRidOf(Summon rival, Judged play)
        => (rival.HardlyLives && play.Outlook.Loses(rival))
            || (play.Idea.Aim.Piece == rival && play.Card.Does(RuleEffect.Recall));
}
