using com.corvane.zep.data;
using Corvane.ZEP.LocalServer.Fights.Computers.Foreseeing;
using Corvane.ZEP.LocalServer.Fights.Computers.Ideas;
using Corvane.ZEP.LocalServer.Fights.Computers.Seeing;
using Corvane.ZEP.LocalServer.Fights.Refereeing;

namespace Corvane.ZEP.LocalServer.Fights.Computers.Judging;

/// <summary>
/// A creature that arrives in the way of another one of its side, who would have walked on. That looks clumsy, unless there is a reason.
/// </summary>
/// <param name="player">Who thinks of the play.</param>
/// <param name="judge">What he thinks of all plays.</param>
/// <param name="idea">The play.</param>
/// <param name="outlook">What comes of it.</param>
/// <param name="own">Who has to wait.</param>
internal sealed class HoldUp(FightPlayer player, Judge judge, Idea idea, Outlook outlook, Summon own)
{
    // Who is so much stronger, and not so much slower, may go first.
    private const double FAR_STRONGER = 1.5;
    private const int FAR_SLOWER = 3;

    private readonly Sight m_sight = judge.Sight;
    private readonly Outlook m_idle = judge.Idle;
    private readonly bool m_hasOneLeft = judge.Sight.HasOneLeft;

    private Cell Cell => idea.Aim.Cell!.Value;
    private int Row => Cell.Y;
    private int Strength => Math.Max(idea.Card.Strength, outlook.Strength);

    public bool IsClumsy => !(judge.BreaksRelic(outlook)
        || ShootsPastHim
        || KeepsLastGuard
        || ClosesRanks
        || HasNowhereToGo
        || IsFasterAnyway
        || IsFarBetter
        || IsFellowGuard);

    // Who hits a known true relic from there needn't get past anybody.
    private bool ShootsPastHim => outlook.ToWin < m_idle.ToWin && m_sight.IsKnownGoal(Row) && idea.Card.Shoots;

    // He would only have left the last relic to guards who are too weak, and hurts rivals as much where he stands. But who goes for a known
    // true one goes on.
    private bool KeepsLastGuard
        => m_hasOneLeft && m_sight.IsWorthGuarding(Row) && m_idle.Guard < m_idle.Threat && !(own.Strikes && m_sight.IsKnownGoal(Row))
            && (outlook.RivalLifeNow <= m_idle.RivalLifeNow || outlook.RivalLife <= m_idle.RivalLife);

    // Before the last relic two together are better than one who runs to meet whoever comes, if it does that much.
    private bool ClosesRanks
        => m_hasOneLeft && m_sight.IsWorthGuarding(Row) && !m_sight.HasRivalBehind(Cell)
            && outlook.Worth > m_idle.Worth + Measures.MUCH_BETTER / 2 && !judge.SparesRival(outlook);

    // Nothing is left to take there, and the last relic would be left alone.
    private bool HasNowhereToGo
        => m_hasOneLeft && m_sight.IsWorthGuarding(Row) && m_sight.RivalRelic(Row).IsGone && !m_sight.HasRivalAhead(Cell);

    // Who hardly walks himself loses no time behind one who walks on.
    private bool IsFasterAnyway => own.IsSlow && !outlook.Stays;

    private bool IsFarBetter
        => !outlook.Stays && Strength >= FAR_STRONGER * own.Strength
            && own.Movement - ((SummonCardData)idea.Card.Data).MovementPoint < FAR_SLOWER;

    // Who is no weaker meets a rival before a true relic, and the other one wouldn't have struck anybody.
    private bool IsFellowGuard
        => Strength >= own.Strength && outlook.RivalLifeNow <= m_idle.RivalLifeNow
            && m_sight.IsWorthGuarding(Row) && player.IsInHalf(Cell) && m_sight.HasRivalAhead(Cell);
}
