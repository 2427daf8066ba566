using com.corvane.zep.data;
using Corvane.ZEP.Cards;
using Corvane.ZEP.LocalServer.Fights.Computers.Seeing;
using Corvane.ZEP.LocalServer.Fights.Refereeing;
using Corvane.ZEP.Rules;

namespace Corvane.ZEP.LocalServer.Fights.Computers.Ideas;

/// <summary>The plays that the computer thinks of at all.</summary>
/// <param name="player">Who thinks of them.</param>
/// <param name="sight">What he sees of the board.</param>
internal sealed class IdeaFinder(Fight fight, FightPlayer player, Sight sight)
{
    // So many points that lapse everybody sees: they are worth any chance.
    private const int VERY_MANY = 4;

    public IdeaFinder(Fight fight, FightPlayer player) : this(fight, player, new(fight, player))
    {
    }

    /// <summary>Every way to play a card of the hand, of equal cards only one, but for those that nobody would think of.</summary>
    public List<Idea> FindAll() => FindAll(isPicky: true);

    /// <summary>What nobody would think of, but for a victory or a relic.</summary>
    public List<Idea> FindOdd() => [.. FindAll(isPicky: false).Except(FindAll())];

    /// <param name="needsReserve">Whether the reserve has to become action points first.</param>
    public bool CanPay(FightCard card, out bool needsReserve)
    {
        needsReserve = false;
        if (player.Has(SummonProperty.CantCastSpells) && !card.IsCreature)
            return false;
        var obstacle = fight.Costs.FindObstacle(player, card);
        if (obstacle == null)
            return true;
        needsReserve = obstacle == Refusals.TooFewPoints && CanPayWithReserve(card);
        return needsReserve;
    }

    /// <summary>Some cards cost reserve points too, which would be gone.</summary>
    private bool CanPayWithReserve(FightCard card)
        => player.Reserve > 0 && fight.Costs.Of(card) <= player.ActionPoints + player.Reserve
            && Costs.FindFurtherObstacle(player, card) == null
            && !card.Data.SecondaryCosts.Any(static c => c is ApReserveCost or AllAPReserveConsumption);

    private List<Idea> FindAll(bool isPicky)
    {
        var ideas = new List<Idea>();
        foreach (var card in player.Hand.DistinctBy(static c => (c.Data.Id, c.Cost)))
        {
            if (!CanPay(card, out bool needsReserve) || (isPicky && LacksRoom(card)))
                continue;
            foreach (var aim in FindTargets(card, card.Data.CastTarget, null, isPicky))
            {
                // Nothing can be laid on another area.
                if (!card.IsArea || fight.AreaAt(aim.Cell!.Value) == null)
                    AddIdeas(ideas, new(card, aim, null, needsReserve), isPicky);
            }
        }
        return ideas;
    }

    /// <summary>The play alone, or with each second target that its card asks for.</summary>
    private void AddIdeas(List<Idea> ideas, Idea idea, bool isPicky)
    {
        var card = idea.Card;
        if (card.Data.SecondaryTargetOption() is not { } wanted)
        {
            ideas.Add(idea);
            return;
        }
        var seconds = FindTargets(card, wanted, idea.Aim, isPicky).ToList();
        // Who gives strength may also keep it for himself.
        if (card.Data.CanCastWithNoSecondaryTarget && (seconds.Count == 0 || card.Does(RuleEffect.Attack)))
            ideas.Add(idea);
        ideas.AddRange(seconds.Select(second => idea with { SecondAim = second }));
    }

    /// <param name="wanted">What it asks for.</param>
    /// <param name="first">The first target, when the second is asked for.</param>
    /// <param name="isPicky">Without those that nobody would choose.</param>
    private IEnumerable<Spot> FindTargets(FightCard card, CastTarget wanted, Spot? first, bool isPicky)
    {
        var spots = fight.Aiming.SpotsFor(card, player, wanted, first);
        if (!isPicky)
            return spots;
        if (first != null || card.IsSpell)
            return new CardTargets(fight, player, sight, card).Choose([.. spots], wanted);
        var cells = spots.Select(static s => s.Cell!.Value).ToList();
        var places = card.IsArea ? new AreaPlaces(fight, player, sight, card).Choose(cells)
            : new CreaturePlaces(fight, player, sight, card).Choose(cells);
        return places.Select(static c => new Spot(c));
    }

    /// <summary>A spell for creatures of which half or more would find no place where there is anything to do.</summary>
    private bool LacksRoom(FightCard card)
    {
        if (!card.IsSpell)
            return false;
        var draws = card.Rules.Where(BringsCreatures).SelectMany(static r => r.On.OfType<RandomSelectionFilterData>()).ToList();
        if (draws.Count == 0)
            return false;
        // They come up right before the relics.
        var free = Enumerable.Range(0, fight.Options.Rows).Where(row => fight.IsFree(player.DoorIn(row))).ToList();
        int good = free.Count(HasWork);
        if (good == 0 || IsShortOfCreatures())
            return good == 0;
        return draws.Exists(d => 2 * good * Math.Min(d.TargetsCount, free.Count) <= d.TargetsCount * free.Count);
    }

    private static bool BringsCreatures(CardRule rule)
        => rule.Do is RuleEffect.Summon or RuleEffect.Resurrect && rule.On.Any(static f => f is SpawnCellFilterData);

    /// <summary>There is something to guard, to take or to stop.</summary>
    private bool HasWork(int row)
        => sight.IsWorthGuarding(row)
        || (sight.IsGoal(row) && !sight.Taken.Contains(row))
        || (sight.HasRivalIn(row) && !sight.OwnRelic(row).IsGone);

    /// <summary>Many points are left, and he can bring nobody else.</summary>
    private bool IsShortOfCreatures()
        => player.ActionPoints >= VERY_MANY && !player.Hand.Exists(c => c.IsCreature && CanPay(c, out _));
}
