using com.corvane.zep.data;
using Corvane.ZEP.LocalServer.Fights.Computers.Ideas;
using Corvane.ZEP.LocalServer.Fights.Computers.Seeing;
using Corvane.ZEP.LocalServer.Fights.Computers.Weighing;
using Corvane.ZEP.LocalServer.Fights.Refereeing;
using Corvane.ZEP.Rules;
using static Corvane.ZEP.LocalServer.Fights.Computers.Seeing.Counts;

namespace Corvane.ZEP.LocalServer.Fights.Computers.Foreseeing;

/// <summary>
/// What comes of a play, in points of attack and life: the fight is imagined with it, then the creatures of both sides walk and strike
/// as they stand, for two turns of each. Cards do there what they do in the fight, so new ones need nothing here.
/// </summary>
/// <remarks>The numbers were found by fights of the computer against itself with others.</remarks>
internal sealed class Foresight(Fight fight, FightPlayer player)
{
    // The end of a fight in this turn or the next, and one that somebody may still prevent.
    private const double WON = 1000, WON_LATER = 150;

    // A card for which the hand has no room.
    private const double BURNT = 3;

    // What each point is worth that the opponent needs to play somebody again.
    private const double TEMPO = 1;

    // A child laughs at who kills his own, even if it is worth it.
    private const double OWN_KILL = 10, OWN_AREA_WOUND = 1.5;

    // Of two blows that do the same, one rather spares his own.
    private const double OWN_WOUND = 0.3;

    /// <summary>So many pairs of plays a weak machine looks at in a fifth of a second.</summary>
    public const int PAIRS = 250;

    // A weak machine imagines so many fights in less than half a second.
    private const int ENOUGH = 1000;

    // How much the state after each walk counts: the own side's first.
    private static readonly double[] s_moments = [0.25, 0.3, 0.25, 0.2];

    // The same without those at which a spell for one turn still holds.
    private static readonly double[] s_later = [0, 0, 0.6, 0.4];

    private readonly Present m_present = new(fight, player);
    private readonly RivalCards m_rivalCards = new(fight, player);
    private readonly FightScales m_scales = new(fight, player);
    private readonly Dictionary<Course, Outlook> m_outlooks = [];
    private int m_imagined;

    /// <summary>He has thought for long: what he has found by now has to do.</summary>
    public bool IsTired => m_imagined > ENOUGH;

    /// <summary>Without an idea the turn ends at once.</summary>
    /// <param name="idea">The play.</param>
    /// <param name="next">Further plays, as far as they are still possible then.</param>
    public Outlook Of(Idea? idea, params Idea[] next) => Of(new Course(idea, null, next, s_moments));

    /// <summary>What a card does, beside one that is only thrown away. One that holds for a turn counts by what it leaves behind.</summary>
    public double EffectOf(Idea idea, params Idea[] next)
    {
        double[] moments = idea.Card.Rules.Any(static r => r.Until is RuleEnd.TurnEnd or RuleEnd.NextTurn) ? s_later : s_moments;
        return Of(new Course(idea, null, next, moments)).Worth - Of(new Course(null, idea.Card, next, moments)).Worth;
    }

    /// <summary>What he could play after those, as far as he can know.</summary>
    public List<Idea> FindLater(Idea idea, params Idea[] next)
    {
        var imagined = After(idea, next, out var me);
        Unknowns.HideDrawn(me, player);
        return imagined.End == null ? new IdeaFinder(imagined, me).FindAll() : [];
    }

    /// <summary>What he would play after that one, in the imagined fight. There he thinks everything through anew.</summary>
    public Idea? FindNext(Idea idea)
    {
        var imagined = After(idea, [], out var me);
        return new ComputerPlayer(imagined, me, new FightThrows(0)).Choose();
    }

    /// <summary>A glance at two plays, much quicker than to think them through: whether they seem to win at once.</summary>
    public bool SeemToWin(Idea idea, Idea next)
    {
        var imagined = After(idea, [next], out var me);
        EndTurn(imagined, me);
        return imagined.End?.Winner == me;
    }

    /// <summary>
    /// The same of several plays: what they seem to keep of the own true relics, as <see cref="Outlook.Kept"/> tells it, whether the
    /// rival doesn't win by his second walk either, and how strong those are who come for the relics after his first.
    /// </summary>
    public (int Kept, bool IsHeld, int Threat) SeemToKeep(Idea idea, params Idea[] next)
    {
        var imagined = After(idea, next, out var me);
        EndTurn(imagined, me);
        TakeTurn(imagined, me.Opponent);
        int kept = m_present.CountKept(imagined), threat = m_present.Truths.Sum(r => StrengthIn(imagined, me.Opponent, r.Cell.Y));
        TakeTurn(imagined, me);
        TakeTurn(imagined, me.Opponent);
        return (kept, imagined.End?.Winner != me.Opponent, threat);
    }

    private Outlook Of(Course course)
    {
        if (!m_outlooks.TryGetValue(course, out var outlook))
            m_outlooks[course] = outlook = Follow(course);
        return outlook;
    }

    /// <summary>Imagines as many fights as it takes to see what chance and unknown traps may do.</summary>
    private Outlook Follow(Course course)
    {
        bool isCreature = course.Idea is { Card.IsCreature: true };
        var outlook = new Outlook { IsThrownAway = isCreature, IsBack = isCreature };
        var chance = new ImaginedThrows(0);
        outlook.Worth = Imagine(course, chance, outlook);
        if (chance.WereAsked || m_present.HasTraps)
            outlook.Worth = (outlook.Worth + Imagine(course, new(1), outlook)) / 2;
        // A third fight in which traps do nothing: only there the victory may fail.
        if (m_present.HasTraps && outlook.IsWon)
            outlook.Worth = (2 * outlook.Worth + Imagine(course, new(2), outlook)) / 3;
        // A lot has more ends than two.
        if (chance.WereDrawn)
            outlook.Worth = outlook.Worth / 2 + (Imagine(course, new(0, seed: 1), outlook) + Imagine(course, new(1, seed: 1), outlook)) / 4;
        // Who waits in a queue anyway waits for one more who will walk.
        if (outlook is { Stays: false, HeldUp: { } own } && Of(null).Queue.Contains(own.Number))
            outlook.HeldUp = null;
        return outlook;
    }

    /// <summary>Lets a course run in one fight, and gives its worth there.</summary>
    private double Imagine(Course course, ImaginedThrows throws, Outlook outlook)
    {
        var imagined = Copy(throws);
        var me = player.In(imagined);
        double truth = Unknowns.Forget(imagined, me.Opponent, throws.Which);
        var witness = new Witness(m_present, m_rivalCards, imagined, course.Idea, outlook);
        if (course.Wasted is { } wasted)
            me.Hand.Remove(wasted.In(imagined));
        if (course.Idea is { } idea)
        {
            Carry(idea, imagined, me);
            witness.NotePlay(idea);
        }
        PlayNext(course.Next, imagined, me);
        witness.NoteEndOfPlays();
        throws.EndPlays();
        int wounds = CountWounds(imagined, me);
        return Walk(course, imagined, truth, witness) - OWN_WOUND * wounds;
    }

    /// <summary>Lets both sides walk twice, and sums up what the fight is worth after each walk.</summary>
    private double Walk(Course course, Fight imagined, double truth, Witness witness)
    {
        var me = player.In(imagined);
        double sum = 0;
        int walk = 0, end = course.Moments.Length;
        Finish(me);
        witness.NoteOwnWalk();
        Start(me.Opponent);
        witness.NoteKnownCards();
        if (imagined.End == null)
            sum += TEMPO * m_rivalCards.PlayAgain(imagined, me.Opponent);
        Finish(me.Opponent);
        witness.NoteRivalsWalk();
        Start(me);
        witness.NoteDraw();
        Finish(me);
        witness.NoteNextWalk();
        Start(me.Opponent);
        Finish(me.Opponent);
        witness.NoteEnd(end);
        return sum - OWN_KILL * me.Mishaps - OWN_AREA_WOUND * me.Scratches - BURNT * me.Overdrawn;

        void Start(FightPlayer side)
        {
            if (imagined.End == null)
                imagined.Turns.Start(side, 0);
        }

        void Finish(FightPlayer side)
        {
            if (imagined.End == null)
                imagined.Turns.Finish(side);
            if (imagined.End != null)
                end = Math.Min(end, walk);
            // After a lot it was luck, and any other play changes the lots.
            bool isLuck = ThrowsOf(imagined).WereDrawn && imagined.End?.Winner == me;
            sum += course.Moments[walk] * m_scales.Weigh(imagined, me, truth, end < 2 && !isLuck ? WON : WON_LATER);
            walk++;
        }
    }

    /// <summary>The life that his creatures have lost by the plays, also those who have only just come.</summary>
    private int CountWounds(Fight imagined, FightPlayer me)
        => imagined.SummonsOf(me).Sum(s => Math.Max(0, (m_present.Own.Find(o => o.Number == s.Number)?.Life ?? s.FullLife) - s.Life));

    /// <summary>The fight right after some plays.</summary>
    private Fight After(Idea idea, Idea[] next, out FightPlayer me)
    {
        var imagined = Copy(new(0));
        me = player.In(imagined);
        Unknowns.Forget(imagined, me.Opponent);
        Carry(idea, imagined, me);
        Unknowns.HideDrawn(me, player);
        PlayNext(next, imagined, me);
        return imagined;
    }

    private Fight Copy(ImaginedThrows throws)
    {
        m_imagined++;
        return fight.Imagine(throws);
    }

    private static ImaginedThrows ThrowsOf(Fight imagined) => (ImaginedThrows)imagined.Throws;

    private static void Carry(Idea idea, Fight imagined, FightPlayer me)
    {
        if (idea.NeedsReserve)
            imagined.Plays.UseReserve(me);
        imagined.Plays.Carry(me, idea.Card.In(imagined), idea.Aim.In(imagined), idea.SecondAim?.In(imagined));
    }

    /// <summary>Further plays, as far as they are still possible.</summary>
    private void PlayNext(Idea[] next, Fight imagined, FightPlayer me)
    {
        foreach (var idea in next)
        {
            if (me.Hand.Find(c => IsMeant(c, idea.Card)) is not { } card)
                continue;
            if (imagined.Costs.Of(card) > me.ActionPoints)
                imagined.Plays.UseReserve(me);
            var second = idea.SecondAim is { } spot ? Aiming.LocationOf(spot, CastTarget.Cell) : null;
            imagined.Plays.Play(me, card.Number, Aiming.LocationOf(idea.Aim, card.Data.CastTarget), second);
        }
    }

    /// <summary>The card itself, or an equal one that he held already: what he draws by the plays nobody knows.</summary>
    private bool IsMeant(FightCard card, FightCard wanted)
        => card.Data.Id == wanted.Data.Id && (card.Number == wanted.Number || player.Hand.Exists(h => h.Number == card.Number));

    private static void EndTurn(Fight imagined, FightPlayer me)
    {
        ThrowsOf(imagined).EndPlays();
        if (imagined.End == null)
            imagined.Turns.Finish(me);
    }

    private static void TakeTurn(Fight imagined, FightPlayer side)
    {
        if (imagined.End == null)
            imagined.Turns.Start(side, 0);
        if (imagined.End == null)
            imagined.Turns.Finish(side);
    }

    /// <summary>What he plays in a turn.</summary>
    /// <param name="Idea">The first play, if there is one.</param>
    /// <param name="Wasted">A card that is thrown away before.</param>
    /// <param name="Next">The other plays.</param>
    /// <param name="Moments">How much the state after each walk counts.</param>
    private readonly record struct Course(Idea? Idea, FightCard? Wasted, Idea[] Next, double[] Moments)
    {
        public bool Equals(Course other)
            => Idea == other.Idea && Wasted == other.Wasted && Moments == other.Moments && Next.AsSpan().SequenceEqual(other.Next);

        public override int GetHashCode() => Next.Aggregate(HashCode.Combine(Idea, Wasted, Moments), HashCode.Combine);
    }
}
