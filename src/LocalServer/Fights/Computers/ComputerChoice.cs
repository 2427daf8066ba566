using com.corvane.zep.data;
using Corvane.ZEP.LocalServer.Fights.Refereeing;
using Corvane.ZEP.Rules;
using static Corvane.ZEP.LocalServer.Fights.Computers.ComputerJudge;

namespace Corvane.ZEP.LocalServer.Fights.Computers;

/// <summary>
/// In which order the computer looks for what it plays: a victory, then what keeps its true relics, then what is worth most. Last it asks what should
/// come before that, and where.
/// </summary>
/// <param name="fight">The fight.</param>
/// <param name="player">Who chooses.</param>
/// <param name="throws">For choices among equals.</param>
/// <param name="judge">What he thinks of the plays.</param>
/// <param name="odd">Plays that look silly, unless they win or save a relic.</param>
internal sealed class ComputerChoice(Fight fight, FightPlayer player, FightThrows throws, ComputerJudge judge, Lazy<List<Judged>> odd)
{
    // So few points nobody misses.
    private const int FEW = 1;

    // What makes up for one of his own who has to wait.
    private const double WALL = 10;

    // A slip is a play that is at least this part as good as the best.
    private const double SENSIBLE = 0.33;

    // So often in 100 who always slips takes any play that does no harm.
    private const int ALWAYS = 100, WILD = 30;

    // What may be lost by placing a strong guard of the last true relic; the same for any guard of another true relic, for one of the last whom nobody
    // threatens yet (half of it where somebody is there already), and for one who can hold the door instead of one who can't.
    private const double GUARDING = 14, CLOSING = 9, WAITING = 12, HOLDING = 9;

    // What may be lost by a dear blow at who looks most dangerous, and what a guard of a known true relic, or an attack on the last own one, adds to that.
    private const double AIMING = 8;
    private const int BARRING = 5;

    // So many times as strong are those whom everybody sees first.
    private const int FAR_MORE = 2;

    // With so many cards one more or less matters little.
    private const int HANDFUL = 5;

    // What a guard of a false relic may cost while nobody is to know that it is one.
    private const double FEIGNING = 2;

    // What a play brings at least that may save a fight which is lost otherwise.
    private const double CHANCE = 100;

    private readonly ComputerIdeas m_ideas = judge.Ideas;
    private readonly ComputerOutlook m_idle = judge.Idle;
    private readonly ComputerPlans m_plans = new(fight, player, judge);
    private readonly ComputerTurn m_turn = new(fight, player, judge);

    /// <summary>See <see cref="ComputerPlayer.IsImagined"/>.</summary>
    public bool IsImagined { get; init; }

    /// <summary>Null when none of the plays is worth it.</summary>
    public Judged? Of(List<Judged> plays)
    {
        var sane = plays.FindAll(j => judge.IsSane(j));
        if ((m_plans.FindVictory(plays) ?? (m_idle.ToWin <= fight.Options.RelicLife ? FindOdd(static o => o.IsWon) ?? m_plans.FindVictory([.. plays, .. odd.Value]) : null)) is { } victory)
            return victory;
        // The own true relics come next, however good anything else looks.
        int saved = judge.CountSaved(m_idle), most = sane.Select(j => judge.CountSaved(j.Outlook)).Append(saved).Max();
        bool isUrgent = most > saved;
        var safe = sane.FindAll(j => judge.CountSaved(j.Outlook) == most);
        if (FindDefence(plays, sane, safe, isUrgent) is { } defence)
            return defence;
        if (!isUrgent && !judge.IsSlip && m_plans.FindFreeBlows(safe) is { } free)
            return free;
        if (FindBest(safe, isUrgent) is not { } best)
            return FindGift(safe) ?? FindBlows(safe) ?? m_plans.FindReturn(safe) ?? m_plans.FindSupply(safe) ?? m_plans.FindRoom(safe) ?? FindWall(plays, isLast: true)
                ?? (FindSpare(safe) is { } spare ? Place(spare, safe) : player.ActionPoints >= VERY_MANY && player.Hand.Count >= HANDFUL ? FindWall(plays, isLast: true, least: 0) ?? FindOpening() : null);
        // What does nothing much is for points that nobody else can use. A great blow may be for somebody smaller then, but not for who cost less than half of it.
        if (!isUrgent && !judge.IsSlip && best.Gain < 0 && FindSpare(safe.FindAll(j => !IsOverlooked(j))) is { } strong && strong.Gain > best.Gain + ASIDE && !(strong.Idea.Aim.Piece is Summon { Card.Cost: var dear } && 2 * dear < fight.Costs.Of(strong.Card)))
            best = strong;
        if (!isUrgent && best is { IsCreature: true, Purpose: not Purpose.Plain } && FindWall(plays) is { } wall && judge.GainOf(wall.Outlook) > judge.GainOf(best.Outlook) + ASIDE)
            return wall;
        if (!isUrgent && !judge.IsSlip)
        {
            if ((FindBlows(safe, best) ?? FindGift(safe, best)) is { } early)
                return early;
            var known = safe.FindAll(j => !IsOverlooked(j));
            var better = m_turn.FindBetter(best, known);
            // Together others may do more. But a known true relic that can fall in the next turn comes first.
            best = better == best ? Spend(best, known) : (TakesSoon(best) && !TakesSoon(better)) || (TakesNow(best) && !TakesNow(better)) ? best : better;
        }
        if (!isUrgent && !judge.IsSlip && FindLastGuard(best, safe) is { } guard)
        {
            // Strength for all is also for those who can still be paid for.
            if (!ComputerIdeas.Cheers(guard.Card))
                return guard.IsCreature ? guard : Aim(guard, safe);
            best = guard;
        }
        var seen = sane.FindAll(j => !IsOverlooked(j));
        if (isUrgent && !judge.IsSlip && m_turn.FindBetter(best, seen) is var saving)
        {
            if (judge.CountSaved(saving.Outlook) == most)
                best = saving;
            // What saves the relic comes next, and needs its place and its points.
            else if (IsSafe(saving))
                return saving;
        }
        if (isUrgent && !judge.IsSlip)
            best = FindDirect(best, seen);
        var others = IsOverlooked(best) ? sane : seen;
        var first = m_plans.FindDraw(best, seen, m_turn.Spare) ?? m_plans.FindFirst(best, seen) ?? best;
        var placed = Place(first, others);
        // Who comes first to help the other isn't somebody else's guard. Where a blow isn't worth it after all, since somebody can stand in the way, nothing has to come first.
        var next = first != best && (first.IsCreature || !placed.IsCreature) ? placed : Strengthen(first == best ? placed : Place(best, others), others);
        if (next.Idea.NeedsReserve)
            return isUrgent ? next : FindReserved(next, seen) ?? next;
        return isUrgent || IsImagined || judge.IsSlip ? next : m_plans.FindEarlier(next, seen) ?? next;

        bool TakesNow(Judged j) => judge.FindTaken(j.Outlook).Any(m_ideas.IsKnown);

        bool TakesSoon(Judged j) => j.Outlook.SoonTaken!.Any(row => m_ideas.IsKnown(row) && !m_idle.SoonTaken!.Contains(row));

        // Nothing can come between it and what saves the relic. To count on the dead while the living are at hand is understood by nobody.
        static bool IsSafe(Judged j) => j.Card.Rules.All(static r => r.Do is not (RuleEffect.Discard or RuleEffect.Draw or RuleEffect.Return) && r.Coin == CoinResult.Any);
    }

    /// <summary>
    /// Whoever stands before the relic that is about to fall, or a blow at who comes for it, is understood by everybody. So it comes before what saves it in a roundabout way
    /// and does hardly more, but for a spell that fells somebody wherever he is.
    /// </summary>
    private Judged FindDirect(Judged best, List<Judged> plays)
    {
        return m_idle.Falling.Count == 0 || IsDirect(best) || (best.Idea.Aim.Cell == null && best.Outlook.Fallen > m_idle.Fallen) ? best
            : plays.FindAll(j => IsDirect(j) && !j.Idea.NeedsReserve && judge.CountSaved(j.Outlook) >= judge.CountSaved(best.Outlook) && j.Outlook.Fallen >= best.Outlook.Fallen
                && j.Score > best.Score - GUARDING && judge.IsWorthy(j)).MaxBy(static j => j.Score) ?? best;

        bool IsDirect(Judged j) => IsEndangered(j.Idea.Aim) || (j.Idea.SecondAim is { } second && IsEndangered(second));

        bool IsEndangered(Spot aim) => aim.Cell is { } cell && m_idle.Falling.Contains(cell.Y);
    }

    /// <summary>What no single good play does for the own relics.</summary>
    /// <param name="plays">All plays.</param>
    /// <param name="sane">Those that are no mistakes.</param>
    /// <param name="safe">Those of them that keep most.</param>
    /// <param name="isUrgent">They keep more than doing nothing.</param>
    private Judged? FindDefence(List<Judged> plays, List<Judged> sane, List<Judged> safe, bool isUrgent)
    {
        // A single play that only delays the end, or keeps one relic of two, mustn't hide two that keep more.
        int kept = m_idle.Falling.Count > 1 ? safe.Select(static j => j.Outlook.Kept).Append(m_idle.Kept).Max() : m_idle.Kept;
        (int Kept, int Saved) alone = (kept, safe.Select(j => judge.CountSaved(j.Outlook)).Append(judge.CountSaved(m_idle)).Max());
        if ((!isUrgent || (kept < m_idle.Kept + m_idle.Falling.Count && safe.TrueForAll(j => j.Outlook.Kept <= kept)))
            && (m_plans.FindRescue(plays, alone) ?? (m_idle.Kept == 0 ? m_plans.FindRescue([.. plays, .. odd.Value], alone, mayTakeThree: true) : null)) is { } rescue)
            return rescue;
        if (m_plans.IsInDanger)
        {
            var known = plays.FindAll(j => judge.MayBegin(j) && !IsOverlooked(j));
            if ((m_turn.FindRescue(known.FindAll(j => m_plans.MayHelp(j.Idea)), alone.Saved) ?? m_turn.FindRescue(known, alone.Saved)) is { } saver)
                return saver;
        }
        if (isUrgent)
            return null;
        if ((m_idle.Falling.Count > 0 || m_idle.IsDefeated) && FindOdd(o => judge.CountSaved(o) > judge.CountSaved(m_idle)) is { } saving)
            return saving;
        if (m_idle.Falling.Count > 0 && FindLuck(plays) is { } luck)
            return luck;
        if (m_idle.IsDefeated && safe.TrueForAll(static j => j.Outlook.IsDefeated) && FindHope(plays, sane) is { } hope)
            return hope;
        // A known true relic of the rival's that falls now is worth more than one that is only in danger.
        bool mayTrade = m_idle.Falling.Count == 0 && safe.Exists(j => judge.FindTaken(j.Outlook).Any(row => fight.RelicsOf(player.Opponent)[row].IsRevealed));
        var stand = mayTrade ? null : FindLastStand(safe);
        if (stand == null || judge.IsSlip || m_idle.Falling.Contains(stand.Cell.Y))
            return stand;
        var others = safe.FindAll(j => !IsOverlooked(j) && !ComputerIdeas.Draws(j.Card));
        var better = m_turn.FindBetter(stand, others);
        // It has to help the same relic, or to bring much more.
        if (better.Idea.Aim.Cell?.Y != stand.Cell.Y && better.Outlook.Reached.Contains(stand.Cell.Y) && better.Gain <= stand.Gain + GUARDING)
            return stand;
        return m_plans.FindDraw(better, safe.FindAll(j => !IsOverlooked(j)), m_turn.Spare) ?? (better.IsCreature ? better : Aim(better, others));
    }

    /// <summary>What keeps a true relic if chance is kind, wherever it comes.</summary>
    private Judged? FindLuck(List<Judged> plays)
        => plays.Concat(odd.Value.Where(static j => j is { IsCreature: true, Idea.SecondAim: null }))
            .Where(j => j.Outlook.KeptAtBest > m_idle.KeptAtBest && judge.IsSane(j) && judge.Foresight.EffectOf(j.Idea) > EFFECT).MaxBy(static j => j.Gain);

    /// <summary>Where nothing in the hand surely helps, luck may, or something in the pile, even if other cards find no room then.</summary>
    private Judged? FindHope(List<Judged> plays, List<Judged> sane)
    {
        if (!m_idle.MayWin && m_plans.FindVictory(sane, mayFail: true) is { } victory)
            return victory;
        var lucky = sane.FindAll(static j => j.Gain > CHANCE).MaxBy(static j => j.Gain);
        // A danger that is still two walks away leaves time for whatever may hold it off, and points for somebody who delays it.
        bool isNear = m_idle.Kept == 0;
        if (!isNear && lucky != null)
            return null;
        var needed = isNear ? lucky : sane.FindAll(static j => j is { IsCreature: true, Gain: > EFFECT }).MaxBy(static j => j.Score);
        var draw = (isNear ? plays : sane).Where(j => !j.Idea.NeedsReserve && judge.Brings(j) && (needed == null || judge.CanPayBoth(j, needed)))
            .OrderBy(j => fight.Costs.Of(j.Card)).ThenByDescending(static j => j.Score).FirstOrDefault();
        // Everybody would strike down who stands at the last relic rather than hope for a card, even if others come behind him, unless the hope is cheap and leaves points for such a card.
        if (sane.FindAll(j => judge.IsSure(j.Idea, j.Outlook)).MaxBy(static j => j.Score) is { } blow && (draw == null ? isNear && lucky == null
            : (fight.Costs.Of(draw.Card) >= MANY || player.ActionPoints + player.Reserve - fight.Costs.Of(draw.Card) < MANY) && !judge.CanPayBoth(draw, blow, withReserve: true)))
            return blow;
        // What he can also pay for makes room before.
        return (draw is { Outlook.Burnt: > 0 } ? sane.FindAll(j => j.Card != draw.Card && j.Gain > GAIN && judge.CanPayBoth(j, draw)).MaxBy(static j => j.Score) : null)
            ?? (draw == null ? lucky ?? FindDelay(plays) : Place(draw, sane));
    }

    /// <summary>Nothing is sure to save the last relic. Whatever makes its guards stronger, or who comes for it weaker, may do together with the next turn.</summary>
    private Judged? FindDelay(List<Judged> plays)
    {
        return !judge.Foresight.HasOneLeft || m_idle.Kept == 0 ? null
            : plays.FindAll(j => !j.Idea.NeedsReserve && j.Outlook.Kept >= m_idle.Kept && LeadOf(j.Outlook) > LeadOf(m_idle) && !IsOverlooked(j)
                && (j.Outlook.HeldUp == null || (m_ideas.IsTrue(j.Cell.Y) && m_ideas.HasRivalAhead(j.Cell))) && judge.IsSane(j, mayHoldUp: j.Outlook.RivalLifeNow <= m_idle.RivalLifeNow)).MaxBy(j => (LeadOf(j.Outlook), j.Score));

        static int LeadOf(ComputerOutlook outlook) => outlook.Guard - outlook.Threat;
    }

    private Judged? FindOdd(Predicate<ComputerOutlook> helps)
    {
        return odd.Value.FindAll(j => helps(j.Outlook) && judge.IsSane(j) && (j.Outlook.IsWon || !IsSecondThought(j.Idea))).MaxBy(static j => j.Score);

        // To take somebody back who has only just come. Only together with another play may that help a relic.
        bool IsSecondThought(Idea idea)
            => ComputerIdeas.Does(idea.Card, RuleEffect.Recall) && idea.Aim.Piece is Summon { IsSick: true } s && s.Owner == player && s.Life >= s.FullLife;
    }

    /// <summary>The single play that is worth most. A card that he overlooks comes only when he has no other.</summary>
    private Judged? FindBest(List<Judged> safe, bool isUrgent)
    {
        var good = safe.FindAll(j => isUrgent || judge.IsWorthy(j));
        bool mayRest = !isUrgent && player.ActionPoints <= FEW && player.ActionPoints < player.TurnPoints && !judge.IsHandFull;
        bool isWild = judge.Slips == ALWAYS && throws.Below(ALWAYS) < WILD;
        return PickFrom(good.FindAll(j => !IsOverlooked(j))) ?? (mayRest ? null : PickFrom(good.FindAll(IsOverlooked)));

        // To throw a card away for room is the last thing to do, and only when the next ones may be lost.
        Judged? PickFrom(List<Judged> some)
            => Pick([.. some], isUrgent, isWild) ?? (!judge.IsHandFull ? null : Pick(some.FindAll(judge.MakesRoom), isUrgent, isWild, mayThrow: true));
    }

    /// <summary>
    /// Points that would lapse are for whatever is of any use: also to send somebody home who will be played again, if he has come near, and many points for a
    /// creature that only meets or guards anything there. The last points are for whatever strikes somebody down.
    /// </summary>
    private Judged? FindSpare(List<Judged> plays)
    {
        return plays.FindAll(j => !j.Idea.NeedsReserve && !judge.TakesLastCards(j.Card)
            && (player.ActionPoints < MANY ? judge.IsKill(j.Idea, j.Outlook) && j.Purpose != Purpose.None : ComputerIdeas.Cheers(j.Card) ? judge.IsPassSeen : j.IsCreature ? MeetsAnything(j) || (judge.IsPassSeen && judge.Foresight.EffectOf(j.Idea) > EFFECT) : IsBlowAtStriker(j))
            && judge.GainOf(j.Outlook) > Least(j) && (!IsBlow(j.Card) || judge.Foresight.EffectOf(j.Idea) > GAIN)).MaxBy(j => judge.GainOf(j.Outlook));

        double Least(Judged j)
        {
            if (!j.IsCreature)
                return player.ActionPoints < MANY || player.ActionPoints >= 2 * VERY_MANY || judge.IsPassSeen ? GAIN : EFFECT;
            bool isPlain = !ComputerIdeas.IsRooted(j.Card) && !m_ideas.HasRivalBehind(j.Cell);
            return player.ActionPoints >= VERY_MANY && isPlain ? -EFFECT : GAIN;
        }

        // Not a relic that falls without him.
        bool MeetsAnything(Judged j) => !(fight.RelicsOf(player.Opponent)[j.Cell.Y].IsGone || m_ideas.Taken.Contains(j.Cell.Y)) || m_ideas.HasRivalAhead(j.Cell)
            // One who waits is enough as long as nobody comes, but not before the last relic one who walks off.
            || (m_ideas.IsTrue(j.Cell.Y) && ComputerIdeas.Waits(j.Card)
                && (judge.Foresight.HasOneLeft ? m_idle.Guard == 0 : !fight.SummonsOf(player).Exists(s => s.Cell.Y == j.Cell.Y)));

        bool IsBlowAtStriker(Judged j) => j.Idea.Aim.Piece is Summon { Strikes: true } s && j.Purpose != Purpose.None && (IsBlow(j.Card) || (judge.IsDelay(j) && judge.HasComeNear(s)));
    }

    /// <summary>
    /// Before points lapse, or somebody goes where little is left to do, he may stand before his own, if that does much. But those strike first, unless everybody
    /// would see that he lets points lapse with many cards in his hand.
    /// </summary>
    /// <param name="plays">What is left to choose from.</param>
    /// <param name="isLast">Nothing else is left to play.</param>
    /// <param name="least">What it has to bring. Nobody understands who keeps a whole hand for a little less.</param>
    private Judged? FindWall(List<Judged> plays, bool isLast = false, double least = WALL)
    {
        return player.ActionPoints < MANY || judge.IsSlip ? null
            : plays.FindAll(j => j.IsCreature && !j.Outlook.Stays && !j.Idea.NeedsReserve && !IsOverlooked(j) && !judge.IsDrain(j.Card)
                && ((isLast && judge.IsPassSeen && !StopsSeveral(j)) || !StopsFighter(j)) && (j.Outlook.RivalLifeNow <= m_idle.RivalLifeNow || judge.IsPassSeen)
                && judge.GainOf(j.Outlook) > (IsHelp(j) ? 0 : least) && (least > 0 || !(m_ideas.IsOnlyGoal(j.Cell.Y) || m_ideas.IsKnown(j.Cell.Y))) && j.Safety >= judge.RateSafety(m_idle) && judge.IsSane(j, mayHoldUp: true))
                .MaxBy(j => judge.GainOf(j.Outlook));

        // Those who guard a true relic there are weaker than who comes for it.
        bool IsHelp(Judged j) => judge.IsGuard(j.Idea) && fight.RelicsOf(player)[j.Cell.Y].IsTrue
            && ComputerCounts.GuardIn(j.Cell.Y, fight, player) < ComputerCounts.ThreatIn(j.Cell.Y, fight, player.Opponent);

        bool StopsSeveral(Judged j) => fight.SummonsOf(player).Count(s => s is { Strikes: true, Walks: true } && s.Cell.Y == j.Cell.Y && player.StepsTo(s.Cell.X) < player.StepsTo(j.Cell.X)) > 1;

        // Who goes for a relic that may be true goes on, unless there is one to defend.
        bool StopsFighter(Judged j) => j.Outlook.HeldUp is { Strikes: true } && m_ideas.MayBeTrue(j.Cell.Y) && !(m_ideas.IsTrue(j.Cell.Y) && m_ideas.HasRivalAhead(j.Cell));
    }

    /// <summary>Nothing is left to do with many points and cards. A false relic that falls at least makes room for others.</summary>
    private Judged? FindOpening()
        => player.Hand.Count < PLENTY ? null
            : odd.Value.FindAll(j => j.IsCreature && !j.Idea.NeedsReserve && !fight.RelicsOf(player.Opponent)[j.Cell.Y].IsGone && !ComputerIdeas.IsRooted(j.Card) && !judge.IsDrain(j.Card)
                && !j.Outlook.IsThrownAway && !j.Outlook.Springs && !m_ideas.HasTrapAhead(j.Cell) && j.Outlook.HeldUp == null && j.Safety >= judge.RateSafety(m_idle) && judge.IsSane(j with { Purpose = Purpose.Small })).MaxBy(static j => j.Score);

    /// <summary>What costs reserve points, too, comes before they all become action points, if there are enough for both.</summary>
    private Judged? FindReserved(Judged next, List<Judged> plays)
    {
        int points = player.ActionPoints + player.Reserve - fight.Costs.Of(next.Card);
        return plays.Where(j => j.Card.Data.SecondaryCosts.OfType<ApReserveCost>().Sum(static c => c.Quantity) is > 0 and var reserve
            && fight.Costs.Of(j.Card) + reserve <= points && judge.IsWorthy(j) && judge.DoesMuch(j)).MaxBy(static j => j.Score);
    }

    /// <summary>
    /// As long as the guards of the last true relic are weaker than who comes for it, another one, or whatever weakens the others, comes before anything that is
    /// hardly better.
    /// </summary>
    private Judged? FindLastGuard(Judged best, List<Judged> plays)
    {
        if (!judge.Foresight.HasOneLeft || m_idle.Threat <= m_idle.Guard || best.Outlook.Guard > m_idle.Guard || judge.FindTaken(best.Outlook).Any())
            return null;
        var helpful = plays.FindAll(j => !j.Idea.NeedsReserve && !IsOverlooked(j) && j.Gain > best.Gain - GUARDING && judge.IsWorthy(j));
        // Before a worn one somebody has to stand, whoever is struck down: the next one might break it at once.
        if (best.Outlook.Guard == 0 && m_ideas.HasWornTruth && Choose(j => IsGuard(j) && judge.CountSaved(j.Outlook) >= judge.CountSaved(best.Outlook)) is { } barrier)
            return barrier;
        return best.Outlook.Threat < m_idle.Threat ? null : Choose(j => j.Safety >= best.Safety && (IsGuard(j) || Weakens(j)));

        bool IsGuard(Judged j) => j.IsCreature && judge.IsGuard(j.Idea) && j.Outlook.Guard > m_idle.Guard && j.Outlook.HeldUp == null;

        bool Weakens(Judged j) => !j.IsCreature && j.Outlook.Threat < m_idle.Threat && j.Outlook.Guard >= m_idle.Guard;

        Judged? Choose(Func<Judged, bool> helps) => helpful.Where(helps).MaxBy(j => j.Gain - (judge.IsDearBlow(j.Card) ? ASIDE : 0));
    }

    /// <summary>The first of several blows, if he then goes on with them.</summary>
    private Judged? FindBlows(List<Judged> plays, Judged? rather = null)
        => m_plans.FindBlow(plays, rather) is { } first && (IsImagined || (judge.Foresight.FindNext(first.Idea) is { } next && IsBlow(next.Card) && next.Aim.Cell == first.Idea.Aim.Cell)) ? first : null;

    /// <summary>What costs nothing and strikes somebody down, or leaves him to whoever meets him then, unless the same does more at somebody else while nobody comes for a true relic.</summary>
    private Judged? FindGift(List<Judged> plays, Judged? best = null)
    {
        return plays.Where(j => judge.IsFree(j.Card) && IsBlow(j.Card) && (j.Outlook.FellsAim || j.Outlook.Fallen > m_idle.Fallen) && judge.GainOf(j.Outlook) > GAIN
            && !(best?.Card == j.Card && best.Score > j.Score && !IsNear(j.Idea.Aim.Piece))).MaxBy(j => judge.GainOf(j.Outlook));

        bool IsNear(Piece? target) => target is Summon s && m_ideas.IsTrue(s.Cell.Y) && judge.HasComeNear(s);
    }

    /// <summary>But not one that breaks a relic at once.</summary>
    private bool IsOverlooked(Judged play) => judge.Overlooks(play.Card) && play.Outlook.Taken!.Count <= m_idle.Taken!.Count;

    /// <param name="good">What is left to choose from; spells that do too little are taken out.</param>
    /// <param name="isUrgent">Each of them is needed for a relic.</param>
    /// <param name="isWild">Any will do.</param>
    /// <param name="mayThrow">A full hand tempts to throw free cards away.</param>
    private Judged? Pick(List<Judged> good, bool isUrgent, bool isWild, bool mayThrow = false)
    {
        while (good.MaxBy(static j => j.Score) is { } best)
        {
            double enough = isWild ? double.MinValue : judge.IsSlip && best.Score > 0 ? best.Score * SENSIBLE : best.Score;
            // Nobody overlooks that a true relic is about to fall, nor that the last one stands open.
            var chosen = throws.OneOf(good.FindAll(j => j.Score >= enough && j.Outlook.Kept >= best.Outlook.Kept && j.Outlook.Guard >= best.Outlook.Guard
                && (best.Outlook.HeldUp != null || j.Outlook.HeldUp == null)));
            double effect = judge.MakesRoom(chosen) ? (mayThrow ? -EFFECT / 4 : EFFECT)
                : chosen != best ? EFFECT
                // What lies there may be of use later.
                : IsHarmless(chosen.Card) ? (player.ActionPoints < VERY_MANY && !judge.IsHandFull ? EFFECT / 2 : GAIN)
                : player.ActionPoints < MANY ? EFFECT
                : player.Hand.Count >= fight.Options.HandLimit && chosen.Idea.Aim.Cell == null ? -EFFECT
                : chosen.Gain < -EFFECT && player.ActionPoints < VERY_MANY ? EFFECT : EFFECT / 2;
            // A creature may be of little use, but not do harm.
            if (isUrgent || chosen.Safety > judge.RateSafety(m_idle) || judge.FindTaken(chosen.Outlook).Any() || judge.Foresight.EffectOf(chosen.Idea) > (chosen.IsCreature ? -EFFECT : effect))
                return chosen;
            good.Remove(chosen);
        }
        return null;
    }

    /// <summary>
    /// Somebody stronger in the same place before a true relic who does about as much: before the last one the strongest, as long as its guards are weaker than who comes for it,
    /// otherwise with many cards and points to spare. Nobody sends a dwarf then.
    /// </summary>
    private Judged Strengthen(Judged guard, List<Judged> plays)
    {
        bool isLast = judge.Foresight.HasOneLeft && guard.Outlook.Guard < guard.Outlook.Threat;
        if (judge.IsSlip || !judge.IsGuard(guard.Idea) || !(isLast || player.Hand.Count >= HANDFUL))
            return guard;
        return plays.Where(j => judge.IsGuard(j.Idea) && !j.Idea.NeedsReserve && j.Cell == guard.Cell && j.Outlook.HeldUp == null && j.Safety >= guard.Safety && j.Outlook.Fallen >= guard.Outlook.Fallen && StrengthOf(j) > StrengthOf(guard)
            && j.Gain > guard.Gain - (isLast ? GUARDING : EFFECT) && (isLast || fight.Costs.Of(j.Card) <= fight.Costs.Of(guard.Card) + m_turn.Spare) && judge.IsWorthy(j))
            .MaxBy(j => (StrengthOf(j), j.Gain)) ?? guard;

        int StrengthOf(Judged j) => isLast ? j.Outlook.Guard - j.Outlook.Threat : ComputerJudge.StrengthOf(j.Card);
    }

    /// <summary>Points for which there is no other use aren't saved.</summary>
    private Judged Spend(Judged best, List<Judged> plays)
    {
        var good = plays.FindAll(j => !j.Idea.NeedsReserve && judge.IsWorthy(j));
        return good.Exists(IsOtherUse) ? best
            : good.Where(j => j.Safety >= best.Safety && j.Purpose >= best.Purpose && WithoutPrice(j) > WithoutPrice(best) - (j.IsCreature && !best.IsCreature ? ASIDE : 0)).OrderByDescending(WithoutPrice).FirstOrDefault(judge.DoesMuch) ?? best;

        // Another card, also an equal one, that can be paid for, too.
        bool IsOtherUse(Judged j)
            => player.Hand.Exists(c => c != best.Card && c.Data.Id == j.Card.Data.Id) && judge.CanPayBoth(best, j) && !(j.IsCreature && best.IsCreature && j.Cell == best.Cell) && judge.DoesMuch(j);

        double WithoutPrice(Judged j) => j.Score + PRICE * fight.Costs.Of(j.Card);
    }

    /// <summary>
    /// The same creature in a place where it is needed more. A strong one guards the last true relic as long as nobody else does, and anybody
    /// while rivals come for it. Before any true relic somebody stands between it and a rival; if he couldn't stop him, another one who can.
    /// </summary>
    private Judged Place(Judged play, List<Judged> plays)
    {
        if (!play.IsCreature)
            return Aim(play, plays);
        var placed = FindPlace(play, plays);
        // On an own prism, where he does about as much from there.
        if (!HasPrism(placed))
            placed = plays.Find(j => j.IsSame(placed) && j.Cell.Y == placed.Cell.Y && HasPrism(j) && j.Outlook.HeldUp == null && j.Safety >= placed.Safety && j.Score > placed.Score - EFFECT) ?? placed;
        if (LacksRoom(placed))
            placed = plays.Where(j => j.IsSame(placed) && j.Cell.Y == placed.Cell.Y && !LacksRoom(j) && j.Outlook.HeldUp == null && j.Safety >= placed.Safety && j.Score > placed.Score - ASIDE).MaxBy(static j => j.Score) ?? placed;
        // Where nothing is left to take he would only walk off sooner.
        return !fight.RelicsOf(player.Opponent)[placed.Cell.Y].IsGone || m_ideas.HasRivalIn(placed.Cell.Y) ? placed
            : plays.Where(j => j.IsSame(placed) && j.Cell.Y == placed.Cell.Y && j.Outlook.HeldUp == null && j.Safety >= placed.Safety
                && j.Score > placed.Score - EFFECT).MinBy(j => player.StepsTo(j.Cell.X)) ?? placed;
    }

    private bool LacksRoom(Judged j)
        => ComputerIdeas.NeedsRoomBehind(j.Card) && (player.StepsTo(j.Cell.X) == 1 || !fight.IsFree(j.Cell with { X = j.Cell.X - player.Forward }));

    private bool HasPrism(Judged j) => fight.AreaAt(j.Cell) is { Data.AoeType: AoeType.Prism };

    private Judged FindPlace(Judged play, List<Judged> plays)
    {
        // In the same row, but behind the own one whom he would hold up.
        var aside = !IsClumsy(play) ? null : plays.Where(j => j.IsSame(play) && j.Cell.Y == play.Cell.Y && !IsClumsy(j) && !j.Outlook.IsThrownAway && j.Safety >= play.Safety).MaxBy(static j => j.Score);
        if (aside != null)
            return aside;
        if (fight.RelicsOf(player)[play.Cell.Y] is { IsTrue: true, IsGone: false } && m_ideas.HasRivalAhead(play.Cell))
        {
            // A guard who can hold is enough as long as another true relic has none. Of two that have none, the one for which far more come is the first.
            int threat = ThreatIn(play.Cell.Y);
            var closing = judge.Foresight.HasOneLeft ? play
                : !m_ideas.HasGuard(play.Cell) || ComputerCounts.GuardIn(play.Cell.Y, fight, player) < threat ? Divert(j => IsOpen(j) && ThreatIn(j.Cell.Y) > FAR_MORE * threat, CLOSING)
                : Divert(IsOpen, GUARDING);
            if (closing != play)
                return closing;
            return Holds(play) ? play : plays.Where(j => j.IsCreature && !j.Idea.NeedsReserve && j.Cell.Y == play.Cell.Y && Holds(j)
                && j.Safety >= play.Safety && j.Score > Math.Max(0, play.Score - HOLDING)).MaxBy(static j => j.Score) ?? play;
        }
        bool isAimed = m_ideas.IsKnown(play.Cell.Y);
        if (!judge.Foresight.HasOneLeft)
        {
            // Who flies on in the next turn guards nothing.
            bool isGone = isAimed || (play.Card.Data is SummonCardData { MovementPoint: >= ComputerIdeas.FLYING } && m_idle.Reached.Count == 0);
            var guard = isGone ? play : Divert(j => judge.IsGap(j.Cell) && fight.RelicsOf(player)[j.Cell.Y].IsTrue, CLOSING);
            if (guard != play || isGone)
                return guard;
            // A false relic is worth it where he fells who comes for it.
            var feigning = Divert(j => judge.IsGap(j.Cell) && j.Outlook.Fallen > play.Outlook.Fallen, CLOSING);
            return feigning != play ? feigning : Divert(j => judge.IsGap(j.Cell), FEIGNING);
        }
        bool isStrong = StrengthOf(play.Card) >= STRONG;
        int coming = m_idle.Threat;
        // With the last cards nobody waits for rivals who haven't come.
        return play.Outlook.Guard < STRONG + coming && (coming > 0 || (!isAimed && player.Pile.Count > LAST_TURNS && (isStrong || play.Outlook.Guard == 0 || m_ideas.HasWornTruth)))
            ? Best(Divert(j => j.Outlook.Guard > play.Outlook.Guard && (coming > 0 || (j.Purpose != Purpose.None && j.Outlook.RivalLifeNow <= play.Outlook.RivalLifeNow && StaysLong(j)))
                // Where those who are there are strong enough, another one would only walk over own thorns.
                && (m_idle.Guard == 0 || m_idle.Guard < coming || ComputerIdeas.IsRooted(j.Card) || !m_ideas.HasThornsAhead(j.Cell)), coming > 0 ? GUARDING : m_idle.Guard > 0 ? WAITING / 2 : WAITING)) : play;

        // Where nothing is left to take he only walks through, unless somebody may come at once.
        bool StaysLong(Judged j) => ComputerIdeas.IsRooted(j.Card) || m_ideas.ExpectsSudden || m_ideas.HasWornTruth || !fight.RelicsOf(player.Opponent)[j.Cell.Y].IsGone;

        int ThreatIn(int row) => ComputerCounts.ThreatIn(row, fight, player.Opponent);

        bool IsOpen(Judged j) => j.Cell.Y != play.Cell.Y && fight.RelicsOf(player)[j.Cell.Y].IsTrue && judge.IsGap(j.Cell) && !m_ideas.HasGuard(j.Cell);

        // Who is sent to guard the last relic may hold a card that is better for it.
        Judged Best(Judged guard) => guard == play ? play : plays.Where(j => j.IsCreature && !j.Idea.NeedsReserve && j.Cell == guard.Cell && j.Safety >= guard.Safety
            && j.Gain > guard.Gain + EFFECT && j.Outlook.Guard > guard.Outlook.Guard - EFFECT && judge.IsWorthy(j)).MaxBy(static j => j.Gain) ?? guard;

        static bool Holds(Judged j) => !j.Outlook.IsThrownAway || !j.Outlook.Reached.Contains(j.Cell.Y);

        // As long as nobody comes, or only somebody whom he survives at first, the next one will do there, too.
        bool HasLesserGuard(Cell cell)
            => plays.Exists(j => j.IsCreature && j.Cell == cell && (!m_ideas.HasRivalAhead(cell) || !j.Outlook.IsThrownAway)
                && StrengthOf(j.Card) >= Math.Max(m_idle.Threat, m_ideas.StrongestSudden) && StrengthOf(j.Card) < StrengthOf(play.Card) && (judge.CanPayBoth(play, j) || HasTime(cell))
                && ComputerIdeas.Waits(j.Card) && judge.IsWorthy(j) && j.Gain > judge.SpareBeside(play));

        // Nobody has come so near that the next turn would be too late.
        bool HasTime(Cell cell) => !judge.Foresight.HasOneLeft && !fight.SummonsOf(player.Opponent).Exists(s => s.Cell.Y == cell.Y && judge.HasComeNear(s));

        bool IsClumsy(Judged j) => judge.IsClumsy(j.Idea, j.Outlook);

        Judged Divert(Predicate<Judged> isNeeded, double loss)
            => plays.Where(j => j.IsSame(play) && (j.Outlook.HeldUp == null || (judge.Foresight.HasOneLeft && !IsClumsy(j)))
                && isNeeded(j) && !HasLesserGuard(j.Cell) && j.Safety >= play.Safety && j.Score >= play.Score - loss)
                .OrderByDescending(static j => j.Score).FirstOrDefault(j => judge.Foresight.EffectOf(j.Idea) > (j.Outlook.IsThrownAway && judge.Foresight.HasOneLeft ? EFFECT : -EFFECT)) ?? play;
    }

    /// <summary>While rivals come for the last true relic, a trap or a blow is for those who get there first, unless it holds out longer otherwise.</summary>
    private Judged Aim(Judged play, List<Judged> plays)
    {
        if (judge.IsDearBlow(play.Card) && play.Idea.Aim.Piece is Summon)
        {
            play = plays.Where(j => j.Card == play.Card && (j.Outlook.FellsAim || !play.Outlook.FellsAim) && !IsBehind(j) && judge.CountSaved(j.Outlook) >= judge.CountSaved(play.Outlook)
                && j.Score >= play.Score - (ComputerIdeas.HasSplinters(play.Card) ? EFFECT : AIMING) && (judge.IsWorthy(j) || !judge.IsWorthy(play) || (IsOnlyInTheWay(play) && DangerOf(play) == 0 && !HardlyLives(j.Idea.Aim.Piece)))).MaxBy(j => (DangerOf(j), j.Score)) ?? play;
        }
        // What heals is for somebody wounded, if it does nearly as much for him.
        if (ComputerIdeas.Does(play.Card, RuleEffect.Heal) && play.Idea.Aim.Piece is Summon whole && whole.Owner == player && whole.Life >= whole.FullLife)
        {
            play = plays.Where(j => j.Card == play.Card && j.Idea.Aim.Piece is Summon s && s.Life < s.FullLife && j.Safety >= play.Safety && j.Score > play.Score - ASIDE && judge.IsWorthy(j))
                .MaxBy(static j => j.Score) ?? play;
        }
        if (IsBlow(play.Card) && play.Outlook.FellsAim && plays.Where(IsCheaper).MinBy(j => fight.Costs.Of(j.Card)) is { } cheaper)
            return cheaper;
        // Who hardly lives is left to whoever steps in his way, or stands before the relic to which he goes.
        if (judge.IsDearBlow(play.Card) && play.Outlook.FellsAim && HardlyLives(play.Idea.Aim.Piece) && play.Idea.Aim.Piece is Summon { Card.Number: var number }
            && plays.Where(j => j.IsCreature && !j.Idea.NeedsReserve && (j.Outlook.Dying!.Contains(number) || (judge.IsGuard(j.Idea) && j.Cell.Y == play.Cell.Y)) && j.Outlook.HeldUp == null
                && j.Safety >= play.Safety && j.Score > play.Score - GUARDING && judge.IsWorthy(j)).MaxBy(static j => j.Score) is { } barrier)
            return barrier;
        bool isTrap = play.Card.Data is AoeCardData { AoeType: AoeType.Trap };
        if (!judge.Foresight.HasOneLeft || m_idle.Threat == 0 || AimedAt(play) is not { } aimed || (isTrap && !HasComerBehind(aimed)))
            return play;
        int held = judge.Foresight.CountTurnsHeld(play.Idea);
        if (!isTrap && (held >= ComputerForesight.SIEGE || ComputerIdeas.Does(play.Card, RuleEffect.Silence) || ComputerIdeas.HasSplinters(play.Card)))
            return play;
        return plays.Where(j => j.Card == play.Card && j.Safety >= play.Safety && j.Score >= play.Score - HOLDING && j.Outlook.Fallen >= play.Outlook.Fallen
            && j.Outlook.Guard >= play.Outlook.Guard && judge.IsWorthy(j) && AimedAt(j) is { } other && fight.RelicsOf(player)[other.Y] is { IsTrue: true, IsGone: false }
            && (!m_ideas.IsTrue(aimed.Y) || player.StepsTo(other.X) < player.StepsTo(aimed.X))
            && judge.Foresight.CountTurnsHeld(j.Idea) >= held && judge.Foresight.EffectOf(j.Idea) > GAIN).MinBy(j => player.StepsTo(AimedAt(j)!.Value.X)) ?? play;

        // Whom he would strike comes first, and falls.
        bool IsBehind(Judged j) => (play.Outlook.FellsAim || judge.Foresight.HasOneLeft) && !(play.Idea.Aim.Piece is Summon { Card.Number: var number } && m_idle.Dying!.Contains(number)) && j.Idea.Aim.Cell is { } cell && play.Idea.Aim.Cell is { } first && cell.Y == first.Y && player.StepsTo(cell.X) > player.StepsTo(first.X);

        // Whatever fells the same one for less leaves the rest for others.
        bool IsCheaper(Judged j) => IsBlow(j.Card) && j.Idea.Aim == play.Idea.Aim && j.Outlook.FellsAim && !j.Idea.NeedsReserve && j.Safety >= play.Safety
            && fight.Costs.Of(j.Card) < fight.Costs.Of(play.Card) && j.Score > play.Score - (HardlyLives(j.Idea.Aim.Piece) ? AIMING : EFFECT);

        // What everybody fears most: who strikes hard, has come near a true relic or bars the way to one. His life counts if he falls.
        int DangerOf(Judged j)
        {
            if (j.Idea.Aim.Piece is not Summon s || s.Owner == player)
                return 0;
            // Who falls anyway is only as bad as whom he takes along.
            if (m_idle.Dying!.Contains(s.Card!.Number))
                return j.Outlook.Losses >= m_idle.Losses ? 0 : fight.SummonsOf(player).Where(o => o.Cell.Y == s.Cell.Y).Select(static o => o.Attack + o.Life).DefaultIfEmpty().Max();
            // Who sits there only bars a way.
            if (IsOnlyInTheWay(j))
                return m_ideas.IsOnlyGoal(s.Cell.Y) || m_ideas.IsKnown(s.Cell.Y) ? BARRING : 0;
            int danger = s.Attack + (j.Outlook.FellsAim ? s.Life : 0);
            if (m_ideas.IsTrue(s.Cell.Y))
                danger += FightOptions.COLUMNS - player.StepsTo(s.Cell.X);
            if (judge.Foresight.HasOneLeft && fight.RelicsOf(player)[s.Cell.Y] is { IsTrue: true, IsGone: false })
                danger += BARRING;
            return danger + (m_ideas.IsOnlyGoal(s.Cell.Y) || m_ideas.IsKnown(s.Cell.Y) ? BARRING : 0);
        }

        bool IsOnlyInTheWay(Judged j) => j.Idea.Aim.Piece is Summon s && m_ideas.IsOnlyInTheWay(s) && !s.Card!.ActsLater;

        Cell? AimedAt(Judged j) => isTrap ? j.Cell : j.Idea.Aim.Piece is Summon { Strikes: true } s && s.Owner != player ? s.Cell : null;

        bool HasComerBehind(Cell cell) => fight.SummonsOf(player.Opponent).Exists(s => !ComputerIdeas.Sits(s) && s.Cell.Y == cell.Y && player.StepsTo(s.Cell.X) < player.StepsTo(cell.X));
    }

    /// <summary>No true relic is given up without a fight, even where that can't keep it: whoever is missed least steps before it.</summary>
    private Judged? FindLastStand(List<Judged> plays)
    {
        var guards = plays.FindAll(j => j.IsCreature && !j.Idea.NeedsReserve && !judge.TakesLastCards(j.Card) && !m_ideas.HasRivalBehind(j.Cell) && m_ideas.HasRivalIn(j.Cell.Y)
            && (m_idle.Falling.Contains(j.Cell.Y) || (!judge.IsSlip && m_idle.Reached.Contains(j.Cell.Y) && judge.IsGap(j.Cell))));
        var first = guards.MaxBy(static j => j.Score);
        // One that doesn't fall yet may wait for something much better.
        if (first != null && !m_idle.Falling.Contains(first.Cell.Y) && plays.Exists(j => j.Score > first.Score + GUARDING))
            return null;
        if (first == null || !m_ideas.IsShielded(first.Cell.Y))
            return first;
        // Where somebody stands already, others follow him only if all of them together hold out.
        var next = new List<Judged> { first };
        foreach (var guard in guards.Where(j => j.Cell.Y == first.Cell.Y).OrderByDescending(static j => j.Score))
        {
            if (!next.Exists(j => j.Cell == guard.Cell || j.Card == guard.Card))
                next.Add(guard);
        }
        return judge.Foresight.Of(first.Idea, [.. next.Skip(1).Select(static j => j.Idea)]).Kept > m_idle.Kept ? first : null;
    }
}
