using Corvane.ZEP.LocalServer.Fights.Computers.Foreseeing;
using Corvane.ZEP.LocalServer.Fights.Computers.Ideas;
using Corvane.ZEP.LocalServer.Fights.Computers.Seeing;
using Corvane.ZEP.LocalServer.Fights.Refereeing;
using static Corvane.ZEP.LocalServer.Fights.Computers.Judging.Measures;

namespace Corvane.ZEP.LocalServer.Fights.Computers.Judging;

/// <summary>
/// What the computer thinks of each play in one moment: what it brings, whether it would look like a mistake, and whether it is worth its
/// points.
/// </summary>
/// <param name="player">In whose place it thinks.</param>
/// <param name="sight">What is seen at a glance.</param>
/// <param name="foresight">What comes of a play.</param>
/// <param name="idle">What comes of ending the turn at once.</param>
internal sealed partial class Judge(Fight fight, FightPlayer player, Sight sight, Foresight foresight, Outlook idle)
{
    // For a creature that draws cards when the pile is short, even if it does so much later.
    private const double DRAIN = 8;

    // For a blow that does what a guard may do later.
    private const double SURE = 6;

    private readonly Purposes m_purposes = new(fight, player, sight);

    public Sight Sight => sight;

    public Foresight Foresight => foresight;

    public Outlook Idle => idle;

    /// <summary>How often in 100 another sensible play will do.</summary>
    public int Slips { get; init; }

    /// <summary>Whether it will do this time.</summary>
    public bool IsSlip { get; init; }

    public Judged Consider(Idea idea)
    {
        var outlook = foresight.Of(idea);
        var purpose = PurposeOf(idea, outlook);
        double gain = GainOf(outlook)
            - (IsClumsy(idea, outlook) ? CLUMSY : 0)
            - (purpose == Purpose.None && !IsHandFull ? AIMLESS : 0)
            - (IsDrain(idea.Card) ? DRAIN : 0)
            + (IsSure(idea, outlook) ? SURE : 0);
        var charges = new Charges(fight, player, this, idea, outlook, purpose);
        double score = gain - PRICE * fight.Costs.Of(idea.Card) - charges.Sum + charges.Preference;
        return new(idea, outlook, purpose, gain, score, RateSafety(outlook));
    }

    /// <summary>What the play is for, as one sees it from its place alone.</summary>
    public Purpose PurposeOf(Idea idea) => m_purposes.Of(idea);

    /// <summary>The same, or more if enough comes of it.</summary>
    private Purpose PurposeOf(Idea idea, Outlook outlook)
    {
        // Who strengthens another one may break a relic by it, wherever he stands himself.
        if (BreaksRelic(outlook))
            return Purpose.Plain;
        var purpose = IsTamed(idea, outlook) ? Purpose.None : PurposeOf(idea);
        // To strike somebody down is worth more, unless he did no harm.
        bool isGoodKill = IsKill(idea, outlook) && !(idea.Aim.Piece is Summon s && IsOutOfPlay(s));
        return isGoodKill && purpose != Purpose.Plain ? purpose + 1 : purpose;
    }

    /// <summary>Something takes all attack from the new creature, and it neither guards the last relic nor helps to win.</summary>
    private bool IsTamed(Idea idea, Outlook outlook)
        => outlook.IsTamed && !GuardsLast(idea) && !outlook.SoonTaken.Any(row => sight.IsOnlyGoal(row) && !idle.SoonTaken.Contains(row));

    /// <summary>Only sits there, or walks where no relic is left.</summary>
    private bool IsOutOfPlay(Summon s) => s.Sits || (sight.OwnRelic(s.Cell.Y).IsGone && sight.RivalRelic(s.Cell.Y).IsGone);

    /// <summary>Without a good reason he makes one of his own wait who would have walked on.</summary>
    public bool IsClumsy(Idea idea, Outlook outlook)
        => outlook.HeldUp is { } own && new HoldUp(player, this, idea, outlook, own).IsClumsy;

    /// <summary>
    /// Who has to wait for the play would have struck down or wounded rivals on the way to the last relic who are worth more than he is.
    /// </summary>
    public bool SparesRival(Outlook outlook)
        => idle.Kept > 0 && outlook.Kept <= idle.Kept && outlook.HeldUp is { Strikes: true } own
            && outlook.Threat - idle.Threat > own.Strength && !HoldsOutTogether(outlook, own);

    /// <summary>He would have left the relic to guards who are too weak. Both hold out, or all is lost without the stronger one.</summary>
    private bool HoldsOutTogether(Outlook outlook, Summon own)
    {
        int least = idle.IsDefeated && outlook.Strength > own.Strength ? 1 : STRONG;
        return idle.Guard < idle.Threat && outlook.Lead >= idle.Lead + least;
    }
}
