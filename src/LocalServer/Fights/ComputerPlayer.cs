using com.corvane.zep.data;
using Corvane.ZEP.Cards;
using Corvane.ZEP.LocalServer.Fights.Refereeing;
using Corvane.ZEP.Rules;

namespace Corvane.ZEP.LocalServer.Fights;

/// <summary>A play that the computer thinks of. Its card may need the reserve first.</summary>
internal readonly record struct Idea(FightCard Card, Spot Aim, Spot? SecondAim, double Score, bool NeedsReserve);

/// <summary>The computer's choices. It looks only at what a player in its place would see.</summary>
internal sealed class ComputerPlayer(Fight fight, FightPlayer player, FightThrows throws)
{
    private const int DEAR = 5;

    // What an action point should bring at least, in points of attack and life: a good one brings two.
    private const double PRICE = 1.2;

    private static readonly HashSet<RuleEffect> s_harms =
    [
        RuleEffect.Damage, RuleEffect.Vulnerable, RuleEffect.Silence, RuleEffect.Poison, RuleEffect.Kill, RuleEffect.Recall,
        RuleEffect.Banish,
        RuleEffect.Push, RuleEffect.Discard, RuleEffect.ChangeSide, RuleEffect.Reveal, RuleEffect.Transform,
    ];

    private readonly ComputerJudgement m_judgement = new(fight, player);

    /// <summary>Properties that nobody wants for himself.</summary>
    public static IReadOnlySet<SummonProperty> Handicaps { get; } = new HashSet<SummonProperty>
    {
        SummonProperty.Stunned, SummonProperty.Rooted, SummonProperty.Statue, SummonProperty.NoMovementPoints, SummonProperty.DontStrike,
        SummonProperty.HealingsDoDamageInstead, SummonProperty.AttackableByAllied,
    };

    /// <summary>Which cards of the opening hand go back.</summary>
    public IEnumerable<int> ChooseSwaps() => player.Hand.Where(c => c.Cost >= DEAR).Select(c => c.Number);

    /// <summary>The best play there is, at random among equals; null when none is worth it.</summary>
    /// <param name="slips">Any sensible play will do.</param>
    public Idea? Choose(bool slips = false)
    {
        if (!W.Old[player.Number])
            return ChooseNew(slips);
        var best = new List<Idea>();
        foreach (var card in player.Hand)
        {
            if (!CanPay(card, out bool needsReserve))
                continue;
            foreach (var idea in Think(card))
            {
                if (idea.Score <= 0 || (!slips && best.Count > 0 && idea.Score < best[0].Score))
                    continue;
                if (!slips && best.Count > 0 && idea.Score > best[0].Score)
                    best.Clear();
                best.Add(idea with { NeedsReserve = needsReserve });
            }
        }
        return best.Count > 0 ? throws.OneOf(best) : null;
    }

    private Idea? ChooseNew(bool slips)
    {
        var w = W.Of[player.Number];
        var ideas = new List<Idea>();
        var known = new HashSet<(CardDataId, int)>();
        foreach (var card in player.Hand)
        {
            if (CanPay(card, out bool needsReserve) && known.Add((card.Data.Id, card.Cost)))
                ideas.AddRange(ThinkNew(card).Select(i => i with { NeedsReserve = needsReserve }));
        }
        if (ideas.Count == 0)
            return null;
        var foresight = new ComputerForesight(fight, player);
        double idle = foresight.Of(null);
        var best = new List<Idea>();
        foreach (var idea in ideas.OrderByDescending(i => i.Score).Take(W.Most))
        {
            double gain = foresight.Of(idea) - idle;
            if (gain <= (player.ActionPoints >= 6 ? -w.Spare : 0.05))
                continue;
            var now = idea with { Score = gain - w.PerPoint * fight.Costs.Of(idea.Card) };
            if (!slips && best.Count > 0 && now.Score < best[0].Score)
                continue;
            if (!slips && best.Count > 0 && now.Score > best[0].Score)
                best.Clear();
            best.Add(now);
        }
        return best.Count > 0 ? throws.OneOf(best) : null;
    }

    private IEnumerable<Idea> ThinkNew(FightCard card)
    {
        var spots = fight.Aiming.SpotsFor(card, player, card.Data.CastTarget).ToList();
        if (card.Data is AoeCardData)
            spots.RemoveAll(s => s.Cell is { } cell && fight.AreaAt(cell) != null);
        bool givesStrength = card.Rules.Any(r => r.Do == RuleEffect.Attack && r.On.Count == 0 && !Harms(card.Data, card.Rules));
        if (givesStrength && spots.Exists(IsReady))
            spots.RemoveAll(IsIdle);
        foreach (var spot in spots)
        {
            double score = card.Data switch
            {
                SummonCardData => ScoreSummon(card, spot.Cell!.Value),
                AoeCardData => m_judgement.OfArea(card, spot.Cell!.Value) - PRICE * fight.Costs.Of(card),
                _ => m_judgement.OfSpell(card, spot) - PRICE * fight.Costs.Of(card),
            };
            var seconds = card.Data.SecondaryTargetOption() is { } wanted ? fight.Aiming.SpotsFor(card, player, wanted, spot).ToList() : [];
            if (givesStrength && seconds.Exists(IsReady))
                seconds.RemoveAll(IsIdle);
            if (seconds.Count == 0 && (card.Data.SecondaryTargetOption() == null || card.Data.CanCastWithNoSecondaryTarget))
                yield return new(card, spot, null, score, false);
            foreach (var second in seconds)
                yield return new(card, spot, second, score, false);
        }
    }

    private bool IsReady(Spot spot) => spot.Piece is Summon s && s.Owner == player && !s.IsFrozen && !s.Has(SummonProperty.DontStrike);

    private bool IsIdle(Spot spot) => spot.Piece is Summon s && s.Owner == player && (s.IsFrozen || s.Has(SummonProperty.DontStrike));

    private bool CanPay(FightCard card, out bool needsReserve)
    {
        needsReserve = false;
        if (player.Has(SummonProperty.CantCastSpells) && card.Data is not SummonCardData)
            return false;
        var obstacle = fight.Costs.FindObstacle(player, card);
        if (obstacle == null)
            return true;
        needsReserve = obstacle == Refusals.TooFewPoints && player.Reserve > 0
            && fight.Costs.Of(card) <= player.ActionPoints + player.Reserve;
        return needsReserve;
    }

    private IEnumerable<Idea> Think(FightCard card)
    {
        var spots = fight.Aiming.SpotsFor(card, player, card.Data.CastTarget).ToList();
        if (card.Data is AoeCardData)
            spots.RemoveAll(s => s.Cell is { } cell && fight.AreaAt(cell) != null);
        if (spots.Count == 0)
            return [];
        return spots.SelectMany(s => Aim(card, s, card.Data switch
        {
            SummonCardData => ScoreSummon(card, s.Cell!.Value),
            AoeCardData => m_judgement.OfArea(card, s.Cell!.Value) - PRICE * fight.Costs.Of(card),
            _ => m_judgement.OfSpell(card, s) - PRICE * fight.Costs.Of(card),
        }));
    }

    /// <summary>Adds a second target where the card asks for one; none when there is none.</summary>
    private IEnumerable<Idea> Aim(FightCard card, Spot aim, double score)
    {
        Spot? second = null;
        if (score > 0 && card.Data.SecondaryTargetOption() is { } wanted)
        {
            var spots = RightSide([.. fight.Aiming.SpotsFor(card, player, wanted, aim)], Harms(card.Data, card.Rules));
            if (spots.Count > 0)
                second = throws.OneOf(spots);
            else if (!card.Data.CanCastWithNoSecondaryTarget)
                yield break;
        }
        yield return new(card, aim, second, score, false);
    }

    private double ScoreSummon(FightCard card, Cell cell)
    {
        double score = 2 * fight.Costs.Of(card) + 0.3 * (player.StepsTo(cell.X) - 1);
        var inRow = fight.Objects.OfType<Summon>().Where(s => s.Cell.Y == cell.Y).ToList();
        int own = inRow.Count(s => s.Owner == player);
        var ahead = inRow.Where(s => s.Owner != player && (s.Cell.X - cell.X) * player.Forward > 0).ToList();
        var relic = fight.RelicsOf(player)[cell.Y];
        if (ahead.Count > 0 && own == 0 && !relic.IsGone)
            score += (8 - (ahead.Min(s => player.StepsTo(s.Cell.X)) - 1)) * (relic.IsTrue ? 2 : 0.7);
        score += fight.RelicsOf(player.Opponent)[cell.Y] switch
        {
            { IsGone: true } => -3,
            { IsRevealed: false } => 3,
            { IsTrue: true } => 5,
            _ => 0.5,
        };
        score -= 2 * own + ahead.Count;
        return fight.AreaAt(cell)?.Data.AoeType == AoeType.Prism ? score + 1 : score;
    }

    private List<Spot> RightSide(List<Spot> spots, bool harms)
    {
        var right = spots.Where(s => s.Piece == null || (s.Piece.Side == player) != harms).ToList();
        // A card that can only be aimed at the own god does its harm in other ways.
        return right.Count > 0 || spots.Exists(s => s.Piece is not FightPlayer) ? right : spots;
    }

    private static bool Harms(CardData card, IEnumerable<CardRule> rules)
        => card.Effects.Exists(e => e is DamageData or BoostMovementPoisonData
            || (e is SetPropertyData p && Handicaps.Contains(p.PropertyType)))
            || rules.Any(r => r.On.Count == 0 && (s_harms.Contains(r.Do) || r.Value is ConstIntegerValue { Value: < 0 }
                || (r.Do == RuleEffect.Property && r.Value is SetPropertyData p && Handicaps.Contains(p.PropertyType))));
}
