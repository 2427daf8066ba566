using Corvane.ZEP.LocalServer.Fights.Computers.Choosing;
using Corvane.ZEP.LocalServer.Fights.Computers.Foreseeing;
using Corvane.ZEP.LocalServer.Fights.Computers.Ideas;
using Corvane.ZEP.LocalServer.Fights.Computers.Judging;
using Corvane.ZEP.LocalServer.Fights.Computers.Seeing;
using Corvane.ZEP.LocalServer.Fights.Refereeing;

namespace Corvane.ZEP.LocalServer.Fights.Computers;

/// <summary>One choice of the computer. It looks only at what a player in its place would see.</summary>
internal sealed class ComputerPlayer(Fight fight, FightPlayer player, FightThrows throws)
{
    // Cards that cost so much don't stay in the opening hand.
    private const int DEAR = 5;

    // A weak machine thinks of so many ideas in a fifth of a second. Hardly any turn has more.
    private const int MOST = 240, MOST_ODD = 60;

    // With so many points he plays on even if the fight is as good as won.
    private const int TO_SPARE = 3;

    private readonly Sight m_sight = new(fight, player);
    private readonly Foresight m_foresight = new(fight, player);

    /// <summary>Which cards of the opening hand go back.</summary>
    public IEnumerable<int> ChooseSwaps() => player.Hand.Where(static c => c.Cost >= DEAR).Select(static c => c.Number);

    /// <summary>The best play there is, at random among equals; null when none is worth it.</summary>
    /// <param name="slips">See <see cref="ComputerSkill"/>.</param>
    public Idea? Choose(int slips = 0)
    {
        var finder = new IdeaFinder(fight, player, m_sight);
        var idle = m_foresight.Of(null);
        if (idle.IsWon)
            return player.ActionPoints < TO_SPARE ? null : FindPrecaution(Limit(finder.FindAll(), MOST));
        m_sight.Taken = idle.Taken;
        m_sight.SoonTaken = IsDecided(idle) ? idle.Taken : idle.SoonTaken;
        var ideas = Limit(finder.FindAll(), MOST);
        var judge = new Judge(fight, player, m_sight, m_foresight, idle)
        {
            Slips = slips,
            IsSlip = slips > ComputerSkill.CAREFUL && throws.Below(ComputerSkill.ALWAYS) < slips,
        };
        var odd = new Lazy<List<Judged>>(() => Limit(finder.FindOdd(), MOST_ODD).ConvertAll(judge.Consider));
        return new Choice(fight, player, throws, judge, odd).Of(ideas.ConvertAll(judge.Consider))?.Idea;
    }

    /// <summary>The cheapest creature that can be played without a mistake, at any place; null without one.</summary>
    /// <param name="isFirst">Even a silly play is better than none.</param>
    public Idea? ChooseCheapest(bool isFirst)
    {
        var idle = m_foresight.Of(null);
        m_sight.Taken = m_sight.SoonTaken = idle.Taken;
        var judge = new Judge(fight, player, m_sight, m_foresight, idle);
        var ideas = new IdeaFinder(fight, player, m_sight).FindAll().FindAll(static i => !i.NeedsReserve);
        var cheapest = ideas.Where(static i => i.Card.IsCreature).GroupBy(i => fight.Costs.Of(i.Card)).OrderBy(static g => g.Key)
            .Select(g => g.Where(i => judge.IsSane(judge.Consider(i))).ToList()).FirstOrDefault(static g => g.Count > 0);
        cheapest ??= isFirst ? ideas : [];
        return cheapest.Count == 0 ? null : throws.OneOf(cheapest);
    }

    /// <summary>Every relic that may be true falls soon. Nothing is planned around that, since it may still be prevented.</summary>
    private bool IsDecided(Outlook idle)
        => Enumerable.Range(0, fight.Options.Rows).All(row => !m_sight.IsGoal(row) || idle.SoonTaken.Contains(row));

    /// <summary>Of each card about as many are left as of any other.</summary>
    private List<Idea> Limit(List<Idea> ideas, int most)
    {
        if (ideas.Count <= most)
            return ideas;
        throws.Shuffle(ideas);
        return [.. ideas.GroupBy(static i => i.Card).SelectMany(static g => g.Index()).OrderBy(static i => i.Index)
            .Take(most).Select(static i => i.Item)];
    }

    /// <summary>The fight is as good as won. Something may still come between, so points to spare are for a guard.</summary>
    private Idea? FindPrecaution(List<Idea> ideas)
    {
        return ideas.FindAll(IsGuard).OrderByDescending(i => fight.Costs.Of(i.Card)).Cast<Idea?>().FirstOrDefault();

        bool IsGuard(Idea i) => !i.NeedsReserve && i.Card.IsCreature && m_sight.IsWorthGuarding(i.Aim.Cell!.Value.Y)
            && !m_sight.MayKillOwn(i.Card) && m_foresight.Of(i) is { IsWon: true, IsStillborn: false, Sacrificed: 0 };
    }
}
