using com.corvane.zep.data;
using Corvane.ZEP.LocalServer.Fights.Refereeing;
using Corvane.ZEP.Rules;
using static Corvane.ZEP.LocalServer.Fights.ComputerIdeas;

namespace Corvane.ZEP.LocalServer.Fights;

/// <summary>The computer's choices. It looks only at what a player in its place would see.</summary>
internal sealed class ComputerPlayer(Fight fight, FightPlayer player, FightThrows throws)
{
    private const int DEAR = 5;

    // A weak machine thinks of so many ideas in a fifth of a second. Hardly any turn has more.
    private const int MOST = 240;

    // So many points are too many to let them lapse.
    private const int MANY = 6;

    // What a play has to bring, and what may be lost by it when points would lapse: less than a card is worth that does nothing at all.
    private const double GAIN = 0.05, SPARE = -2.5;

    // The same for a creature in a row that matters, where it will have its turn, and for a spell without a target.
    private const double QUEUED = -4.5;

    // What a spell has to do. With points that would lapse, half of it is enough for the best one, and anything if it has no target.
    private const double EFFECT = 2;

    // Between two good plays the cheaper one leaves more for others.
    private const double PRICE = 0.6;

    // Who holds up his own creature looks clumsy, even where it costs little.
    private const double CLUMSY = 10;

    // What a play of a small purpose loses beside others, and one without any, which also has to bring that much more.
    private const double ASIDE = 4, AIMLESS = 8;

    // Who slips at most so often in 100 only overlooks cards, for a whole turn: nobody sees that. It costs much, so there are fewer of them than slips.
    private const int CAREFUL = 50;
    private const double OVERLOOKED = 0.5;

    // A slip is a play that is at least this part as good as the best.
    private const double SENSIBLE = 0.15;

    // So often in 100 he takes any play that does no harm.
    private const int ALWAYS = 100, WILD = 12;

    // Attack and life of a strong guard of the last true relic, and what may be lost by placing one.
    private const int STRONG = 8;
    private const double GUARDING = 10;

    // So many plays are tried two by two where none is enough alone, and so many of each card.
    private const int TRIED_TOGETHER = 12, TRIED_OF_CARD = 3;

    private readonly ComputerIdeas m_ideas = new(fight, player);

    /// <summary>Which cards of the opening hand go back.</summary>
    public IEnumerable<int> ChooseSwaps() => player.Hand.Where(c => c.Cost >= DEAR).Select(c => c.Number);

    /// <summary>The best play there is, at random among equals; null when none is worth it.</summary>
    /// <param name="slips">How often in 100 another sensible play will do.</param>
    public Idea? Choose(int slips = 0)
    {
        var ideas = m_ideas.FindAll();
        if (ideas.Count == 0)
            return null;
        if (ideas.Count > MOST)
        {
            throws.Shuffle(ideas);
            ideas.RemoveRange(MOST, ideas.Count - MOST);
        }
        var foresight = new ComputerForesight(fight, player);
        double idle = foresight.Of(null);
        int doomed = foresight.Doomed, trodden = foresight.Trodden, kept = foresight.Kept;
        bool isSlip = slips > CAREFUL && throws.Below(ALWAYS) < slips, isDefeated = foresight.IsDefeated;
        if (foresight.IsWon)
            return null;
        var (falling, reached) = (foresight.Falling, foresight.Reached);
        int safe = CountSaved(), safety = RateSafety(), rivals = foresight.Rivals;
        var good = new List<Idea>();
        var sane = new List<Idea>();
        foreach (var idea in ideas)
        {
            double gain = foresight.Of(idea) - idle;
            if ((foresight.IsStillborn || IsBlunder() || IsWaste(idea) || IsInVain(idea) || IsGreedy()) && !foresight.IsWon)
                continue;
            var purpose = m_ideas.PurposeOf(idea);
            gain -= (foresight.IsInTheWay ? CLUMSY : 0) + (purpose == Purpose.None ? AIMLESS : 0);
            var judged = idea with { Score = gain - PRICE * fight.Costs.Of(idea.Card) - (purpose == Purpose.Small ? ASIDE : 0), Kept = foresight.Kept, Guard = foresight.Guard, Safety = RateSafety(), IsInTheWay = foresight.IsInTheWay };
            sane.Add(judged);
            if (gain > FindLeast(idea, purpose) && !IsScratch(idea))
                good.Add(judged);
        }
        // The own true relics come first, however good anything else looks.
        int most = sane.Select(static i => i.Safety).Append(safety).Max();
        if (most > safety)
            good = sane;
        else if (falling.Count > 0 && FindRescue(foresight, sane.FindAll(i => i.Aim.Cell is not { } cell || falling.Contains(cell.Y)), kept, trodden) is { } rescue)
            return rescue;
        else if (FindLastStand(sane.FindAll(i => i.Safety >= most && i.Aim.Cell is { } cell && (falling.Contains(cell.Y) || (!isSlip && reached.Contains(cell.Y) && IsGap(cell))))) is { } stand)
            return stand;
        good.RemoveAll(i => i.Safety < most);
        bool mayRest = most == safety && player.ActionPoints < MANY && player.Hand.Count < fight.Options.HandLimit - 1;
        if (slips <= CAREFUL && (mayRest || good.Exists(i => !IsOverlooked(i.Card, slips))))
            good.RemoveAll(i => IsOverlooked(i.Card, slips));
        bool isWild = slips == ALWAYS && throws.Below(ALWAYS) < WILD;
        while (good.Count > 0)
        {
            var best = good.MaxBy(i => i.Score);
            double enough = isWild ? double.MinValue : isSlip && best.Score > 0 ? best.Score * SENSIBLE : best.Score;
            // Nobody overlooks that a true relic is about to fall, nor that the last one stands open.
            var chosen = throws.OneOf(good.FindAll(i => i.Score >= enough && i.Kept >= best.Kept && i.Guard >= best.Guard && (best.IsInTheWay || !i.IsInTheWay)));
            // A full hand tempts to throw cards away, and so does a slip.
            if (most > safety || chosen.Card.Data is SummonCardData || foresight.EffectOf(chosen) > (chosen != best || player.ActionPoints < MANY ? EFFECT : chosen.Aim.Cell != null ? EFFECT / 2 : GAIN))
            {
                return FindDraw(foresight, chosen, good)
                    ?? (foresight.HasOneLeft ? FindGuard(chosen, sane, foresight.Threat) : IsAimed(chosen) ? chosen : Divert(chosen, sane, i => IsGap(i.Aim.Cell!.Value)));
            }
            good.Remove(chosen);
        }
        return FindBlow(foresight, sane.FindAll(i => i.Safety >= most), idle);

        // Unless it wins at once, it looks like one to kill one's own. For the last relic it may be, but not on own areas in this very turn.
        bool IsBlunder() => foresight.HasOneLeft && CountSaved() > safe ? foresight.Trodden > trodden : foresight.Doomed > doomed || foresight.Sacrificed > 0;

        // Who comes behind a rival's back, only to be struck down or to stay there for good, neither guards anything nor takes anybody along.
        bool IsWaste(Idea idea) => (foresight.IsThrownAway || IsRooted(idea.Card)) && foresight.Rivals >= rivals && CountSaved() <= safe && m_ideas.HasRivalBehind(idea.Aim.Cell!.Value);

        // For who never walks: speed, and strength that fells nobody more. Unless the card saves a relic.
        bool IsInVain(Idea idea) => (idea.SecondAim ?? idea.Aim).Piece is Summon { Walks: false } s && s.Owner == player && CountSaved() <= safe
            && (Does(idea.Card, RuleEffect.Movement) || (Does(idea.Card, RuleEffect.Attack) && foresight.Rivals >= rivals));

        // More cards than the hand holds, unless a relic is saved with them.
        bool IsGreedy() => foresight.Burnt > 0 && CountSaved() <= safe;

        // A blow at who harms nobody, or a push for who only waits behind another, and he lives on.
        bool IsScratch(Idea idea) => idea is { Card.Data: SpellCardData, Aim.Piece: Summon s } && s.Owner != player && foresight.Rivals >= rivals
            && (Does(idea.Card, RuleEffect.Push) ? m_ideas.HasRivalBehind(s.Cell) : !s.Strikes && idea.Card.Data.Effects.Any(static e => e is DamageData));

        // The relics that outlast the rival's next walk, and one more for a fight that his second one won't decide.
        int CountSaved() => (foresight.HasOneLeft ? Math.Min(foresight.Kept, 1) : foresight.Kept) + (!isDefeated || foresight.IsHeld ? 1 : 0);

        // A victory comes first, then the relics that are saved, and but for a slip those that no rival reaches.
        int RateSafety() => foresight.IsWon ? int.MaxValue : fight.Options.Rows * CountSaved() - (isSlip ? 0 : foresight.Reached.Count);
    }

    /// <summary>What a play has to bring.</summary>
    private double FindLeast(Idea idea, Purpose purpose)
        => player.ActionPoints < MANY ? GAIN : (idea.Card.Data is SummonCardData || idea.Aim.Cell == null) && purpose == Purpose.Plain ? QUEUED : SPARE;

    private bool IsOverlooked(FightCard card, int slips) => new FightThrows((ulong)card.Data.Id.Value * ALWAYS + (ulong)player.Turn).Below(ALWAYS) < OVERLOOKED * slips;

    /// <summary>Who can pay for both draws first: something better may come.</summary>
    private Idea? FindDraw(ComputerForesight foresight, Idea idea, List<Idea> good)
    {
        int left = Draws(idea.Card) ? -1 : player.ActionPoints - fight.Costs.Of(idea.Card);
        return good.FindAll(i => Draws(i.Card) && i.Score > 0 && fight.Costs.Of(i.Card) <= left && foresight.EffectOf(i) > EFFECT) is [var draw, ..] ? draw : null;
    }

    /// <summary>A strong one guards the last true relic as long as nobody else does, and anybody while rivals come for it.</summary>
    private Idea FindGuard(Idea idea, List<Idea> sane, int threat)
    {
        bool isStrong = idea.Card.Data is SummonCardData data && (idea.Card.Values?.Attack ?? data.Attack) + (idea.Card.Values?.Life ?? data.Life) >= STRONG;
        return idea.Guard < STRONG + threat && (threat > 0 || (isStrong && !IsAimed(idea))) ? Divert(idea, sane, i => i.Guard > idea.Guard && (threat > 0 || m_ideas.PurposeOf(i) != Purpose.None)) : idea;
    }

    /// <summary>The same creature in a place where it is needed more, unless it guards a true relic already.</summary>
    private Idea Divert(Idea idea, List<Idea> sane, Predicate<Idea> isNeeded)
    {
        if (idea is not { Card.Data: SummonCardData, Aim.Cell: { } cell } || (m_ideas.IsTrue(cell.Y) && m_ideas.HasRivalAhead(cell)))
            return idea;
        return sane.Where(i => i.Card == idea.Card && !i.IsInTheWay && isNeeded(i) && i.Safety >= idea.Safety && i.Score >= idea.Score - GUARDING).OrderByDescending(static i => i.Score).FirstOrDefault(idea);
    }

    /// <summary>At a relic that is known to be true.</summary>
    private bool IsAimed(Idea idea) => idea.Aim.Cell is { } cell && fight.RelicsOf(player.Opponent)[cell.Y] is { IsTrue: true, IsRevealed: true, IsGone: false };

    /// <summary>Whether a creature there would be the only one between a true relic and a rival.</summary>
    private bool IsGap(Cell cell) => m_ideas.IsTrue(cell.Y) && !m_ideas.HasRivalBehind(cell)
        && fight.Objects.OfType<Summon>().Where(s => s.Cell.Y == cell.Y).MinBy(s => player.StepsTo(s.Cell.X)) is { Strikes: true } nearest && nearest.Owner != player;

    /// <summary>No true relic is given up without a fight, even where that can't keep it: whoever is missed least steps before it.</summary>
    private Idea? FindLastStand(List<Idea> ideas)
    {
        ideas.RemoveAll(i => i.Card.Data is not SummonCardData || i.NeedsReserve || !IsBeforeRelic(i.Aim.Cell!.Value));
        return ideas.Count > 0 ? ideas.MaxBy(static i => i.Score) : null;

        bool IsBeforeRelic(Cell cell) => !m_ideas.HasRivalBehind(cell) && m_ideas.HasRivalIn(cell.Y);
    }

    /// <summary>The first of two plays that only together keep a true relic.</summary>
    private static Idea? FindRescue(ComputerForesight foresight, List<Idea> ideas, int kept, int trodden)
    {
        var tried = ideas.OrderByDescending(i => i.Score).GroupBy(i => i.Card).SelectMany(g => g.Take(TRIED_OF_CARD)).OrderByDescending(i => i.Score).Take(TRIED_TOGETHER).ToList();
        (Idea? First, double Worth) best = (null, double.MinValue);
        foreach (var first in tried)
        {
            foreach (var next in tried)
            {
                double worth = foresight.Of(first, next);
                if (foresight.Kept > kept && foresight.Trodden <= trodden && worth > best.Worth)
                    best = (first, worth);
            }
        }
        return best.First;
    }

    /// <summary>The first of two plays against the same creature that are worth it only together.</summary>
    private Idea? FindBlow(ComputerForesight foresight, List<Idea> ideas, double idle)
    {
        (Idea? First, double Worth) best = (null, idle + GAIN);
        foreach (var first in ideas.Where(i => i.Aim.Piece is Summon s && s.Owner != player))
        {
            foreach (var next in ideas.Where(i => i.Aim.Piece == first.Aim.Piece && player.Hand.Exists(c => c != first.Card && c.Data.Id == i.Card.Data.Id)))
            {
                double worth = foresight.Of(first, next);
                if (worth > best.Worth && foresight.EffectOf(first, next) > EFFECT)
                    best = (first, worth);
            }
        }
        return best.First;
    }
}
