using com.corvane.zep.data;
using Corvane.ZEP.LocalServer.Fights.Computers.Foreseeing;
using Corvane.ZEP.LocalServer.Fights.Computers.Ideas;
using Corvane.ZEP.LocalServer.Fights.Computers.Judging;
using Corvane.ZEP.LocalServer.Fights.Computers.Seeing;
using Corvane.ZEP.LocalServer.Fights.Refereeing;
using Corvane.ZEP.Rules;

namespace Corvane.ZEP.LocalServer.Fights.Computers.Choosing;

/// <summary>
/// Looks for two plays, or three, that only together keep a true relic. The second may be possible only after the first: that makes
/// room, brings somebody back, or brings the points.
/// </summary>
internal sealed class Rescue(Fight fight, FightPlayer player, Judge judge)
{
    // So many plays are tried as the first of two, and so many of each card.
    private const int TRIED = 30, TRIED_OF_CARD = 8;

    // So many pairs that aren't enough are tried with a third play.
    private const int PAIRS_FOR_THREE = 12;

    private readonly Foresight m_foresight = judge.Foresight;
    private readonly Sight m_sight = judge.Sight;
    private readonly Outlook m_idle = judge.Idle;
    private readonly HashSet<int> m_endangered = FindEndangered(fight, player, judge.Idle);

    /// <summary>A true relic falls at the rival's next walk, or the last ones at his second.</summary>
    public bool IsNeeded => m_endangered.Count > 0;

    /// <summary>The first of the plays.</summary>
    /// <param name="plays">What is left to choose from.</param>
    /// <param name="kept">What is kept anyway, see <see cref="Outlook.Kept"/>. They have to keep more.</param>
    /// <param name="saved">What a single play saves, see <see cref="Judge.CountSaved"/>. To save more will do as well.</param>
    /// <param name="mayTakeThree">Whether it is worth thinking of three.</param>
    public Judged? Find(List<Judged> plays, int kept, int saved, bool mayTakeThree = false)
    {
        if (!IsNeeded)
            return null;
        List<Pair> failed = [];
        if (FindTwo(plays, kept, saved, failed) is not { } best)
            return mayTakeThree ? FindThree(failed, kept) : null;
        return FindNews(plays, best, saved) ?? FindWhoGainsBy(plays, best) ?? best.First;
    }

    /// <summary>In the row of a relic in danger, at an own piece, on what lies there for whoever steps on it, or anywhere.</summary>
    public bool MayHelp(Idea idea)
    {
        return IsNear(idea.Aim) || (idea.SecondAim is { } second && IsNear(second))
            || (idea.Card.IsCreature && fight.AreaAt(idea.Aim.Cell!.Value) is { Data.AoeType: AoeType.Prism or AoeType.Loot });

        bool IsNear(Spot spot) => spot.Cell is not { } cell || m_endangered.Contains(cell.Y) || spot.Piece?.Side.Number == player.Number;
    }

    /// <summary>The rows of the own true relics that a rescue is about.</summary>
    private static HashSet<int> FindEndangered(Fight fight, FightPlayer player, Outlook idle)
    {
        if (!idle.IsDefeated)
            return idle.Falling;
        // If the rival wins only by his second walk, there are also those that he has reached by then, or all.
        return idle.Falling.Count > 0 ? idle.Reached : [.. Counts.FindTruths(fight, player).Select(static r => r.Cell.Y)];
    }

    /// <param name="plays">What is left to choose from.</param>
    /// <param name="kept">They have to keep more than that.</param>
    /// <param name="saved">Or to save more than that.</param>
    /// <param name="failed">Gets those that don't seem to be enough.</param>
    private Pair? FindTwo(List<Judged> plays, int kept, int saved, List<Pair> failed)
    {
        Pair? best = null;
        int pairs = Foresight.PAIRS;
        foreach (var first in FindFirsts(plays))
        {
            foreach (var next in m_foresight.FindLater(first.Idea).Where(MayHelp).TakeWhile(_ => pairs-- > 0 && !m_foresight.IsTired))
            {
                var glance = m_foresight.SeemToKeep(first.Idea, next);
                if (glance.Kept <= kept && !(glance.IsHeld && m_idle.IsDefeated))
                {
                    failed.Add(new(first, next, glance.Threat, 0));
                    continue;
                }
                var both = m_foresight.Of(first.Idea, next);
                bool isEnough = both.Kept > kept || judge.CountSaved(both) > saved;
                if (isEnough && (best == null || both.Worth > best.Worth) && IsPartOfIt(first, next))
                    best = new(first, next, glance.Threat, both.Worth);
            }
        }
        return best;
    }

    /// <summary>
    /// The second play may succeed only because its coins fall otherwise than without the first. Any spell would do that, so the first has
    /// to do something itself.
    /// </summary>
    private bool IsPartOfIt(Judged first, Idea next)
        => first.IsCreature || m_foresight.EffectOf(first.Idea, next) > Measures.EFFECT;

    /// <summary>Some plays of each card: first those at whoever is about to strike a relic in danger, then the best.</summary>
    private IEnumerable<Judged> FindFirsts(List<Judged> plays)
    {
        return Order(Order(plays.Where(j => judge.MayBegin(j) && (MayHelp(j.Idea) || HelpsOthers(j.Card))))
            .GroupBy(static j => j.Card).SelectMany(static g => g.Take(TRIED_OF_CARD))).Take(TRIED);

        IEnumerable<Judged> Order(IEnumerable<Judged> some)
            => some.OrderByDescending(j => IsAtDoor(j.Idea)).ThenByDescending(static j => j.Score);

        // Wherever it comes, and be it by making room.
        static bool HelpsOthers(FightCard card) => card.Rules.Any(static r => r is { When: RuleMoment.Arrives, On.Count: > 0 });

        bool IsAtDoor(Idea i) => i.Rival is { } s && !m_sight.HasRivalBehind(s.Cell) && m_endangered.Contains(s.Cell.Y);
    }

    /// <summary>A third play may do after two that leave little of the rivals who come.</summary>
    private Judged? FindThree(List<Pair> failed, int kept)
    {
        int thirds = Foresight.PAIRS;
        return failed.OrderBy(static two => two.Threat).Take(PAIRS_FOR_THREE).FirstOrDefault(two
            => m_foresight.FindLater(two.First.Idea, two.Next).Where(MayHelp)
                .TakeWhile(_ => thirds-- > 0 && !m_foresight.IsTired).Any(third => IsEnoughWith(two, third)))?.First;

        bool IsEnoughWith(Pair two, Idea third) => m_foresight.SeemToKeep(two.First.Idea, two.Next, third).Kept > kept
            && m_foresight.Of(two.First.Idea, two.Next, third).Kept > kept;
    }

    /// <summary>If he can also pay for a card that draws others, it comes first: he may find something better.</summary>
    private Judged? FindNews(List<Judged> plays, Pair two, int saved)
    {
        int left = player.ActionPoints - fight.Costs.Of(two.First.Card) - fight.Costs.Of(two.Next.Card);
        return plays.Find(j => BringsCards(j) && j.Card != two.First.Card && j.Card != two.Next.Card && fight.Costs.Of(j.Card) <= left
            && judge.CountSaved(m_foresight.Of(j.Idea, two.First.Idea, two.Next)) > saved);

        bool BringsCards(Judged j)
            => j.Card.DrawsFromPile && !j.Card.Does(RuleEffect.Discard) && !judge.EmptiesPile(j) && judge.IsSane(j);
    }

    /// <summary>If the first one gives strength to all, a creature that he can still pay for comes before it.</summary>
    private Judged? FindWhoGainsBy(List<Judged> plays, Pair two)
        => !two.First.Card.Cheers ? null
            : plays.Find(j => j.IsCreature && j.Card.Number != two.Next.Card.Number && m_endangered.Contains(j.Cell.Y)
                && m_foresight.Of(j.Idea, two.First.Idea, two.Next).Worth > two.Worth);

    /// <param name="First">What comes first.</param>
    /// <param name="Next">What follows.</param>
    /// <param name="Threat">How strong those are who come for the relics all the same.</param>
    /// <param name="Worth">What both bring.</param>
    private sealed record Pair(Judged First, Idea Next, int Threat, double Worth);
}
