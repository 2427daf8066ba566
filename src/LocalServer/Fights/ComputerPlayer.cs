using com.corvane.zep.data;
using Corvane.ZEP.Cards;
using Corvane.ZEP.LocalServer.Fights.Refereeing;
using Corvane.ZEP.Rules;

namespace Corvane.ZEP.LocalServer.Fights;

/// <summary>A play that the computer thinks of. Its card may need the reserve first.</summary>
internal readonly record struct Idea(FightCard Card, Spot Aim, Spot? SecondAim, double Score, bool NeedsReserve, int Kept = 0, int Guard = 0, int Saved = 0, bool IsInTheWay = false);

/// <summary>The computer's choices. It looks only at what a player in its place would see.</summary>
internal sealed class ComputerPlayer(Fight fight, FightPlayer player, FightThrows throws)
{
    private const int DEAR = 5;

    // A weak machine thinks of so many ideas in a tenth of a second. Hardly any turn has more.
    private const int MOST = 120;

    // So many points are too many to let them lapse.
    private const int MANY = 4;

    // What a play has to bring, and what may be lost by it when points would lapse: less than a card is worth that does nothing at all.
    private const double GAIN = 0.05, SPARE = -2.5;

    // What a spell has to do where another play would be better.
    private const double EFFECT = 2;

    // Between two good plays the cheaper one leaves more for others.
    private const double PRICE = 0.6;

    // Who holds up his own creature looks clumsy, even where it costs little.
    private const double CLUMSY = 4;

    // Who always slips takes a play that is at least this part as good as the best; who slips seldom also slips less.
    private const double SENSIBLE = 0.2;

    // So often in 100 he takes any play that does no harm.
    private const int ALWAYS = 100, WILD = 12;

    // Attack and life of a strong guard of the last true relic, and what may be lost by placing one.
    private const int STRONG = 8;
    private const double GUARDING = 10;

    // So many plays are tried two by two where none is enough alone, and so many of each card.
    private const int TRIED_TOGETHER = 12, TRIED_OF_CARD = 3;

    /// <summary>Which cards of the opening hand go back.</summary>
    public IEnumerable<int> ChooseSwaps() => player.Hand.Where(c => c.Cost >= DEAR).Select(c => c.Number);

    /// <summary>The best play there is, at random among equals; null when none is worth it.</summary>
    /// <param name="slips">Another sensible play will do, for who does so that often in 100.</param>
    public Idea? Choose(int slips = 0)
    {
        var ideas = FindAll();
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
        bool isWon = foresight.IsWon, isDefeated = foresight.IsDefeated;
        var falling = foresight.Falling;
        int safe = CountSaved(), rivals = foresight.Rivals;
        double least = player.ActionPoints >= MANY ? SPARE : GAIN;
        var good = new List<Idea>();
        var sane = new List<Idea>();
        foreach (var idea in ideas)
        {
            double gain = foresight.Of(idea) - idle;
            if ((IsBlunder() || IsWaste(idea) || IsInVain(idea)) && (isWon || !foresight.IsWon))
                continue;
            gain -= foresight.IsInTheWay ? CLUMSY : 0;
            var judged = idea with { Score = gain - PRICE * fight.Costs.Of(idea.Card), Kept = foresight.Kept, Guard = foresight.Guard, Saved = CountSaved(), IsInTheWay = foresight.IsInTheWay };
            sane.Add(judged);
            if (gain > least && !IsScratch(idea))
                good.Add(judged);
        }
        // The own true relics come first, however good anything else looks. Who wins at once keeps them, too.
        int most = sane.Select(static i => i.Saved).Append(safe).Max();
        if (most > safe)
            good = sane;
        else if (falling.Count > 0 && FindRescue(foresight, sane.FindAll(i => i.Aim.Cell is not { } cell || falling.Contains(cell.Y)), kept, trodden) is { } rescue)
            return rescue;
        else if (FindLastStand(sane.FindAll(i => i.Saved >= most && falling.Contains(i.Aim.Cell?.Y ?? -1))) is { } stand)
            return stand;
        good.RemoveAll(i => i.Saved < most);
        bool isWild = slips == ALWAYS && throws.Below(ALWAYS) < WILD;
        while (good.Count > 0)
        {
            var best = good.MaxBy(i => i.Score);
            double enough = isWild ? double.MinValue : slips > 0 && best.Score > 0 ? best.Score * (1 - (1 - SENSIBLE) * (200 + slips) / 300) : best.Score;
            // Nobody overlooks that a true relic is about to fall, nor that the last one stands open.
            var chosen = throws.OneOf(good.FindAll(i => i.Score >= enough && i.Kept >= best.Kept && i.Guard >= best.Guard && (best.IsInTheWay || !i.IsInTheWay)));
            // A full hand tempts to throw cards away, and so does a slip.
            if (most > safe || chosen.Card.Data is SummonCardData || foresight.Of(chosen) > foresight.Of(chosen, isWasted: true) + (chosen == best ? GAIN : EFFECT))
                return foresight.HasOneLeft ? FindGuard(chosen, sane, foresight.Threat) : Divert(chosen, sane, i => IsGap(i.Aim.Cell!.Value));
            good.Remove(chosen);
        }
        return FindBlow(foresight, sane.FindAll(i => i.Saved >= most), idle);

        // Unless it wins at once, it looks like one to kill one's own. For the last relic it may be, but not on own areas in this very turn.
        bool IsBlunder() => foresight.HasOneLeft && CountSaved() > safe ? foresight.Trodden > trodden : foresight.Doomed > doomed || foresight.Sacrificed > 0;

        // Who comes behind a rival's back, only to be struck down or to stay there for good, neither guards anything nor takes anybody along.
        bool IsWaste(Idea idea) => (foresight.IsThrownAway || IsRooted(idea.Card)) && foresight.Rivals >= rivals && CountSaved() <= safe && HasRivalBehind(idea.Aim.Cell!.Value);

        // For who never walks: speed, and strength that fells nobody more. Unless the card saves a relic.
        bool IsInVain(Idea idea) => (idea.SecondAim ?? idea.Aim).Piece is Summon { Walks: false } s && s.Owner == player && CountSaved() <= safe
            && (Does(idea.Card, RuleEffect.Movement) || (Does(idea.Card, RuleEffect.Attack) && foresight.Rivals >= rivals));

        // A blow at who harms nobody, and lives on.
        bool IsScratch(Idea idea) => idea is { Card.Data: SpellCardData, Aim.Piece: Summon { Strikes: false } s } && s.Owner != player && foresight.Rivals >= rivals
            && idea.Card.Data.Effects.Any(static e => e is DamageData);

        // The relics that outlast the rival's next walk, and one more for a fight that his second one won't decide.
        int CountSaved() => (foresight.HasOneLeft ? Math.Min(foresight.Kept, 1) : foresight.Kept) + (!isDefeated || foresight.IsHeld ? 1 : 0);
    }

    /// <summary>A strong one guards the last true relic as long as nobody else does, and anybody while rivals come for it.</summary>
    private Idea FindGuard(Idea idea, List<Idea> sane, int threat)
    {
        bool isStrong = idea.Card.Data is SummonCardData data && (idea.Card.Values?.Attack ?? data.Attack) + (idea.Card.Values?.Life ?? data.Life) >= STRONG;
        return idea.Guard < STRONG + threat && (isStrong || threat > 0) ? Divert(idea, sane, i => i.Guard > idea.Guard) : idea;
    }

    /// <summary>The same creature in a place where it is needed more, unless it would guard or strike a true relic already.</summary>
    private Idea Divert(Idea idea, List<Idea> sane, Predicate<Idea> isNeeded)
    {
        if (idea is not { Card.Data: SummonCardData, Aim.Cell.Y: var row } || IsTrue(row) || fight.RelicsOf(player.Opponent)[row] is { IsTrue: true, IsRevealed: true, IsGone: false })
            return idea;
        return sane.Where(i => i.Card == idea.Card && !i.IsInTheWay && isNeeded(i) && i.Saved >= idea.Saved && i.Score >= idea.Score - GUARDING).OrderByDescending(static i => i.Score).FirstOrDefault(idea);
    }

    private bool IsTrue(int row) => fight.RelicsOf(player)[row] is { IsTrue: true, IsGone: false };

    /// <summary>Whether a creature there would be the only one between a true relic and a rival who has come near.</summary>
    private bool IsGap(Cell cell) => IsTrue(cell.Y) && !HasRivalBehind(cell)
        && fight.Objects.OfType<Summon>().Where(s => s.Cell.Y == cell.Y).MinBy(s => player.StepsTo(s.Cell.X)) is { Strikes: true } nearest && nearest.Owner != player && player.IsInHalf(nearest.Cell);

    /// <summary>No true relic is given up without a fight, even where that can't keep it: whoever is missed least steps before it.</summary>
    private Idea? FindLastStand(List<Idea> ideas)
    {
        ideas.RemoveAll(i => i.Card.Data is not SummonCardData || i.NeedsReserve || !IsBeforeRelic(i.Aim.Cell!.Value));
        return ideas.Count > 0 ? ideas.MaxBy(static i => i.Score) : null;

        bool IsBeforeRelic(Cell cell) => !HasRivalBehind(cell) && HasRivalIn(cell.Y);
    }

    private bool HasRivalIn(int row) => fight.SummonsOf(player.Opponent).Any(s => s.Cell.Y == row);

    private bool HasRivalBehind(Cell cell) => fight.SummonsOf(player.Opponent).Any(s => s.Cell.Y == cell.Y && player.StepsTo(s.Cell.X) < player.StepsTo(cell.X));

    /// <summary>The first of two plays that only together keep a true relic.</summary>
    private static Idea? FindRescue(ComputerForesight foresight, List<Idea> ideas, int kept, int trodden)
    {
        var tried = ideas.OrderByDescending(i => i.Score).GroupBy(i => i.Card).SelectMany(g => g.Take(TRIED_OF_CARD)).OrderByDescending(i => i.Score).Take(TRIED_TOGETHER).ToList();
        (Idea? First, double Worth) best = (null, double.MinValue);
        foreach (var first in tried)
        {
            foreach (var next in tried)
            {
                double worth = foresight.Of(first, next: next);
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
                double worth = foresight.Of(first, next: next);
                if (worth > best.Worth && worth > foresight.Of(first, isWasted: true, next) + EFFECT)
                    best = (first, worth);
            }
        }
        return best.First;
    }

    /// <summary>Every way to play a card of the hand, of equal cards only one.</summary>
    private List<Idea> FindAll()
    {
        var ideas = new List<Idea>();
        foreach (var card in player.Hand.DistinctBy(c => (c.Data.Id, c.Cost)))
        {
            if (!CanPay(card, out bool needsReserve))
                continue;
            foreach (var aim in FindTargets(card, card.Data.CastTarget, null))
            {
                if (card.Data is AoeCardData && fight.AreaAt(aim.Cell!.Value) != null)
                    continue;
                var seconds = card.Data.SecondaryTargetOption() is { } wanted ? FindTargets(card, wanted, aim) : [];
                if (seconds.Count == 0 && (card.Data.SecondaryTargetOption() == null || card.Data.CanCastWithNoSecondaryTarget))
                    ideas.Add(new(card, aim, null, 0, needsReserve));
                ideas.AddRange(seconds.Select(second => new Idea(card, aim, second, 0, needsReserve)));
            }
        }
        return ideas;
    }

    private bool CanPay(FightCard card, out bool needsReserve)
    {
        needsReserve = false;
        if (player.Has(SummonProperty.CantCastSpells) && card.Data is not SummonCardData)
            return false;
        var obstacle = fight.Costs.FindObstacle(player, card);
        if (obstacle == null)
            return true;
        // Some cards cost reserve points too, which would be gone.
        needsReserve = obstacle == Refusals.TooFewPoints && player.Reserve > 0 && fight.Costs.Of(card) <= player.ActionPoints + player.Reserve
            && !card.Data.SecondaryCosts.Any(static c => c is ApReserveCost or AllAPReserveConsumption);
        return needsReserve;
    }

    /// <summary>
    /// Strength isn't for creatures that never strike, whatever else they would get, as long as there are others. Nobody throws at his own what others
    /// could get. Nor does anybody come to a row, or lay anything there, where nothing is left to defend or to take. The last cell isn't for who never
    /// leaves it while others wait, unless there is a true relic to guard.
    /// </summary>
    private List<Spot> FindTargets(FightCard card, CastTarget wanted, Spot? first)
    {
        var spots = fight.Aiming.SpotsFor(card, player, wanted, first).ToList();
        if (Does(card, RuleEffect.Attack) && spots.Exists(s => s.Piece is Summon { CanStrike: true } own && own.Owner == player))
            spots.RemoveAll(s => s.Piece is Summon { CanStrike: false } own && own.Owner == player);
        if (wanted == CastTarget.AnySummon && card.Data.Effects.Any(static e => e is DamageData))
            spots.RemoveAll(s => s.Piece?.Side == player);
        if (card.Data is SummonCardData or AoeCardData && first == null)
            spots.RemoveAll(IsForsaken);
        if (Does(card, RuleEffect.Recall))
            spots.RemoveAll(s => s.Piece is Summon own && own.Owner == player && IsNeeded(own));
        if (card.Data is AoeCardData area && first == null)
            spots.RemoveAll(s => IsMislaid(area.AoeType, s.Cell!.Value.Y));
        if (first == null && IsRooted(card) && spots is [{ Cell: { } last }] && !IsTrue(last.Y) && player.Hand.Exists(static c => c.Data is SummonCardData && !IsRooted(c)))
            spots.Clear();
        return spots;

        // Nobody is called back who is whole, guards a true relic against somebody, or has come as far as the rival's.
        bool IsNeeded(Summon own) => own.Life >= own.FullLife || (IsTrue(own.Cell.Y) && HasRivalIn(own.Cell.Y))
            || (own.Strikes && own.Cell.X == player.LastColumn && !fight.RelicsOf(player.Opponent)[own.Cell.Y].IsGone);

        // Loot is for whoever comes first, and a trap for somebody who has a reason to come.
        bool IsMislaid(AoeType kind, int row) => HasRivalIn(row) ? kind == AoeType.Loot : kind == AoeType.Trap && fight.RelicsOf(player)[row].IsGone;

        bool IsForsaken(Spot spot) => spot.Cell is { } cell && fight.RelicsOf(player)[cell.Y].IsGone
            && fight.RelicsOf(player.Opponent)[cell.Y] is { IsGone: true } or { IsRevealed: true, IsTrue: false };
    }

    /// <summary>To its target.</summary>
    private static bool Does(FightCard card, RuleEffect effect) => card.Rules.Any(r => r.Do == effect && r.On.Count == 0);

    private static bool IsRooted(FightCard card) => card.Data is SummonCardData { Properties: var p } && (p.Contains(SummonProperty.Rooted) || p.Contains(SummonProperty.NoMovementPoints));
}
