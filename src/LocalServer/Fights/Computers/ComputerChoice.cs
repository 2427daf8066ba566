using com.corvane.zep.data;
using Corvane.ZEP.LocalServer.Fights.Refereeing;
using Corvane.ZEP.Rules;
using static Corvane.ZEP.LocalServer.Fights.Computers.ComputerJudge;

namespace Corvane.ZEP.LocalServer.Fights.Computers;

/// <summary>
/// In which order the computer looks for what it plays: a victory, then what keeps its true relics, then the turn that is worth most. Points that would be left are for
/// single plays of any use.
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

    // A slip is a play that is at least this part as good as the best.
    private const double SENSIBLE = 0.33;

    // So often in 100 who always slips takes any play that does no harm.
    private const int ALWAYS = 100, WILD = 10;

    // What a play brings at least that may save a fight which is lost otherwise.
    private const double CHANCE = 100;

    private readonly ComputerIdeas m_ideas = judge.Ideas;
    private readonly ComputerOutlook m_idle = judge.Idle;
    private readonly ComputerPlans m_plans = new(fight, player, judge);
    private readonly ComputerTurn m_turn = new(fight, player, judge);

    /// <summary>Null when none of the plays is worth it.</summary>
    public Judged? Of(List<Judged> plays)
    {
        if ((m_plans.FindVictory(plays) ?? (m_idle.ToWin <= fight.Options.RelicLife ? m_plans.FindVictory([.. plays, .. odd.Value]) : null)) is { } victory)
            return victory;
        plays = plays.FindAll(j => !LooksPast(j, plays) && !IsTooGreat(j, plays));
        var sane = plays.FindAll(j => judge.IsSane(j));
        int saved = judge.CountSaved(m_idle), most = sane.Select(j => judge.CountSaved(j.Outlook)).Append(saved).Max();
        // Nobody can step in his way, and whatever else hinders him may be gone by then. Only who is nearer comes first.
        if (m_ideas.FindSniper() is { } sniper && m_turn.FindBlowsAt(sniper, plays, most) is { } blow)
            return blow;
        // The own true relics come next, however good anything else looks.
        bool isUrgent = most > saved;
        var safe = sane.FindAll(j => judge.CountSaved(j.Outlook) == most);
        if (FindDefence(plays, sane, safe, isUrgent) is { } defence)
            return defence;
        // What wins at once, unless an unknown trap or a coin prevents it.
        if (!m_idle.MayWin && safe.FindAll(j => j.Outlook.MayWin && j.Gain > GAIN && !j.Idea.NeedsReserve).MaxBy(static j => j.Gain) is { } chance)
            return chance;
        var known = (isUrgent ? sane : safe).FindAll(j => !IsOverlooked(j));
        var best = (judge.IsSlip ? null : m_turn.FindPlan(known)) ?? FindBest(safe, isUrgent);
        // Rather in the way of somebody than where nothing is left to do.
        if (!isUrgent && best is { IsCreature: true, Purpose: Purpose.None } && FindQueue(plays) is { } first)
            return first;
        if (best != null && FindEarlier(best, safe) is { } early)
            return early;
        return best ?? FindGift(safe) ?? FindSpare(safe) ?? m_plans.FindSupply(safe) ?? m_plans.FindRoom(safe) ?? FindOpening() ?? FindQueue(plays) ?? FindRear(plays) ?? FindBallast(plays);
    }

    /// <summary>A spell against somebody far off, or before a false relic, though it would do about as much against who has come near a true one. Everybody sees him.</summary>
    private bool LooksPast(Judged play, List<Judged> plays)
    {
        return play is { Card.Data: SpellCardData, Idea.Rival: { } far } && !judge.FindTaken(play.Outlook).Any() && (play.Outlook.ToWin >= m_idle.ToWin || !m_ideas.IsKnown(far.Cell.Y))
            && plays.Exists(j => j.Card.Data.Id == play.Card.Data.Id && j.Idea.Rival is { Walks: true } near && DangerOf(near) > DangerOf(far) && !m_idle.Dying!.Contains(near.Card!.Number) && !IsWarded(j.Idea)
                && judge.CountSaved(j.Outlook) >= judge.CountSaved(play.Outlook) && j.Outlook.Fallen >= play.Outlook.Fallen && (j.Outlook.FellsAim || !play.Outlook.FellsAim) && judge.IsSane(j) && judge.IsWorthy(j)
                && (m_idle.Pressed.Contains(near.Cell.Y) || j.Gain > play.Gain - MUCH));

        int DangerOf(Summon s) => !m_ideas.IsTrue(s.Cell.Y) || !(judge.HasComeNear(s) || m_idle.Reached.Contains(s.Cell.Y)) || fight.RelicsOf(player)[s.Cell.Y].Life > LONG * s.Attack ? 0 : fight.RelicsOf(player)[s.Cell.Y].IsTrue ? 2 : 1;
    }

    /// <summary>A great blow at who hardly lives or was far cheaper, though a cheaper spell fells him as well or sends him home. But not one that fells others beside him.</summary>
    private bool IsTooGreat(Judged play, List<Judged> plays)
        => play.Idea.Rival is { } s && play.Card.IsBlow && fight.Costs.Of(play.Card) >= VERY_MANY && play.Outlook.Fallen <= m_idle.Fallen + 1 && (s.HardlyLives || s.Card!.Cost + MANY < fight.Costs.Of(play.Card))
            && plays.Exists(j => !j.IsCreature && judge.IsSane(j) && j.Outlook.Losses <= play.Outlook.Losses
                && fight.Costs.Of(j.Card) < fight.Costs.Of(play.Card) && ((s.HardlyLives && j.Outlook.Dying!.Contains(s.Card!.Number)) || (j.Idea.Aim.Piece == s && j.Card.Does(RuleEffect.Recall))) && judge.CountSaved(j.Outlook) >= judge.CountSaved(play.Outlook));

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
        if (!isUrgent && (m_idle.Falling.Count > 0 || m_idle.IsDefeated)
            && odd.Value.FindAll(j => judge.CountSaved(j.Outlook) > judge.CountSaved(m_idle) && judge.IsSane(j)).MaxBy(static j => j.Score) is { } saving)
            return saving;
        // What only holds off a defeat at his second walk can wait: a relic that falls now can't.
        if (m_idle.Falling.Count > 0 && safe.TrueForAll(j => j.Outlook.Kept <= m_idle.Kept) && FindLuck(plays) is { } luck)
            return FindDraws(plays, luck).FirstOrDefault(j => judge.IsSane(j) && judge.Foresight.Of(j.Idea, luck.Idea).KeptAtBest > m_idle.KeptAtBest) ?? luck;
        if (isUrgent)
            return null;
        if (m_idle.IsDefeated && safe.TrueForAll(static j => j.Outlook.IsDefeated) && FindHope(plays, sane) is { } hope)
            return hope;
        if (m_idle.IsDefeated && m_idle.Guard == 0 && FindLastGuard(plays) is { } guard)
            return guard;
        return FindLastStand(safe);
    }

    /// <summary>Nobody understands why he who may lose his last relic soon leaves it bare, even if a guard doesn't change much. Whom the guard holds up would do hardly more.</summary>
    private Judged? FindLastGuard(List<Judged> plays)
        => !judge.Foresight.HasOneLeft ? null
            : plays.FindAll(j => j is { IsCreature: true, Idea.NeedsReserve: false, Outlook.Guard: > 0 } && j.Outlook.Kept >= m_idle.Kept && j.Outlook.Doomed <= m_idle.Doomed && (j.Outlook.HeldUp is not { } own || 3 * (own.Attack + own.Life) < m_idle.Threat) && judge.CountSaved(j.Outlook) >= judge.CountSaved(m_idle) && (j.Outlook.Pile > 0 || m_idle.Pile == 0))
                .MaxBy(static j => (j.Outlook.Guard, j.Score));

    /// <summary>What keeps a true relic if chance is kind, wherever it comes.</summary>
    private Judged? FindLuck(List<Judged> plays)
        => FindStrongest([.. plays.Concat(odd.Value.Where(static j => j is { IsCreature: true, Idea.SecondAim: null }))
            .Where(j => j.Outlook.KeptAtBest > m_idle.KeptAtBest && judge.IsSane(j) && judge.Foresight.EffectOf(j.Idea) > EFFECT)]);

    /// <summary>Of those that help about as much, whoever leaves the last relic the best guard. What he costs doesn't matter any more.</summary>
    private static Judged? FindStrongest(List<Judged> lucky)
    {
        double most = lucky.Select(static j => j.Gain).DefaultIfEmpty().Max();
        return lucky.FindAll(j => j.Gain >= most - ASIDE).MaxBy(static j => (j.Outlook.KeptAtBest, j.Outlook.Guard, j.Gain));
    }

    /// <summary>What brings cards, the cheapest first. It leaves the other one in the hand, or its like, with points and his place for it.</summary>
    private IEnumerable<Judged> FindDraws(List<Judged> plays, Judged? needed)
    {
        return plays.Where(j => !j.Idea.NeedsReserve && judge.Brings(j) && (needed == null || (judge.CanPayBoth(j, needed) && !TakesPlace(j) && KeepsCard(j))))
            .OrderBy(j => fight.Costs.Of(j.Card)).ThenByDescending(static j => j.Score);

        bool TakesPlace(Judged draw) => draw.Card != needed.Card && draw.IsCreature && needed.IsCreature && draw.Cell == needed.Cell;

        bool KeepsCard(Judged draw) => !draw.Card.Does(RuleEffect.Discard) || player.Hand.Exists(c => c != needed.Card && c.Data.Id == needed.Card.Data.Id);
    }

    /// <summary>Where nothing in the hand surely helps, luck may, or something in the pile, even if other cards find no room then.</summary>
    private Judged? FindHope(List<Judged> plays, List<Judged> sane)
    {
        if (!m_idle.MayWin && m_plans.FindVictory(sane, mayFail: true) is { } victory)
            return victory;
        var lucky = FindStrongest(sane.FindAll(static j => j.Gain > CHANCE));
        // A danger that is still two walks away leaves time for whatever may hold it off, and points for somebody who delays it.
        bool isNear = m_idle.Kept == 0;
        if (!isNear && lucky != null)
            return null;
        var needed = isNear ? lucky : sane.FindAll(static j => j is { IsCreature: true, Gain: > EFFECT }).MaxBy(static j => j.Score);
        var draw = FindDraws(isNear ? plays : sane, needed).FirstOrDefault();
        // Everybody would strike down who stands at the last relic rather than hope for a card, even if others come behind him, unless the hope is cheap and leaves points for such a card.
        if (sane.FindAll(j => judge.IsSure(j.Idea, j.Outlook)).MaxBy(static j => j.Score) is { } blow && (draw == null ? isNear && lucky == null
            : (fight.Costs.Of(draw.Card) >= MANY || player.ActionPoints + player.Reserve - fight.Costs.Of(draw.Card) < MANY) && !judge.CanPayBoth(draw, blow, withReserve: true)))
            return blow;
        // What he can also pay for makes room before. Anything will do that leaves points for the new card.
        return (draw is { Outlook.Burnt: > 0 } ? sane.FindAll(j => j.Card != draw.Card && judge.CanPayBoth(j, draw)
                && (j.Gain > GAIN || (j.Gain >= 0 && fight.Costs.Of(j.Card) + fight.Costs.Of(draw.Card) + MANY <= player.ActionPoints))).MaxBy(static j => j.Score) : null)
            ?? (draw == null ? lucky ?? FindDelay(plays) ?? FindGesture(sane) : draw);
    }

    /// <summary>The fight is lost. Whoever strikes the last relic is still hurt, rather than somebody elsewhere: everybody sees that he tried.</summary>
    private Judged? FindGesture(List<Judged> sane)
        => m_idle.Kept > 0 || sane.Exists(static j => !j.IsCreature && j.Outlook.Fells) ? null : sane.FindAll(j => j.Card.Data is SpellCardData && j.Outlook.Threat < m_idle.Threat && j.Idea.Rival is { } s && m_idle.Falling.Contains(s.Cell.Y))
            .MaxBy(j => (-player.StepsTo(j.Idea.Aim.Cell!.Value.X), -j.Outlook.Threat));

    /// <summary>Nothing is sure to save the last relic. Whatever makes its guards stronger, or who comes for it weaker, may do together with the next turn, if it is more than a scratch.</summary>
    private Judged? FindDelay(List<Judged> plays)
        => !judge.Foresight.HasOneLeft || m_idle.Kept == 0 ? null
            : plays.FindAll(j => !j.Idea.NeedsReserve && j.Outlook.Kept >= m_idle.Kept && j.Outlook.Lead > m_idle.Lead + FEW && !IsOverlooked(j)
                && (j.Outlook.HeldUp == null || (m_ideas.IsTrue(j.Cell.Y) && m_ideas.HasRivalAhead(j.Cell))) && judge.IsSane(j, mayHoldUp: j.Outlook.RivalLifeNow <= m_idle.RivalLifeNow)).MaxBy(static j => j.Outlook.Lead + j.Score);

    /// <summary>The single play that is worth most. A card that he overlooks comes only when he has no other.</summary>
    private Judged? FindBest(List<Judged> safe, bool isUrgent)
    {
        var good = safe.FindAll(j => isUrgent || (judge.IsWorthy(j) && (j.IsCreature || j.Purpose != Purpose.None || judge.IsHandFull)));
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
            && (player.ActionPoints < MANY ? judge.IsKill(j.Idea, j.Outlook) && j.Purpose != Purpose.None : j.Card.Cheers || j.Card.Grows ? judge.IsPassSeen : j.IsCreature ? MeetsAnything(j) || (judge.IsPassSeen && judge.Foresight.EffectOf(j.Idea) > EFFECT) : IsBlowAtStriker(j) || (judge.IsPassSeen && j.Card.BringsOthers))
            && judge.GainOf(j.Outlook) > Least(j) && (!j.Card.IsBlow || judge.Foresight.EffectOf(j.Idea) > GAIN)).MaxBy(j => judge.GainOf(j.Outlook));

        double Least(Judged j)
        {
            // Of whoever it brings one sees more than of the card in the hand.
            if (!j.IsCreature)
                return j.Card.BringsOthers ? -MUCH : player.ActionPoints < MANY || player.ActionPoints >= 2 * VERY_MANY || judge.IsPassSeen ? GAIN : EFFECT;
            // Before the last relic one more is welcome as long as its guards are weak.
            if (judge.Foresight.HasOneLeft && m_idle.Guard < STRONG && j.Outlook.Guard > m_idle.Guard)
                return -EFFECT;
            bool isPlain = !j.Card.IsRooted && !m_ideas.HasRivalBehind(j.Cell);
            return player.ActionPoints >= VERY_MANY && isPlain ? -EFFECT : GAIN;
        }

        // Not a relic that falls without him.
        bool MeetsAnything(Judged j) => !(fight.RelicsOf(player.Opponent)[j.Cell.Y].IsGone || m_ideas.Taken.Contains(j.Cell.Y)) || m_ideas.HasRivalAhead(j.Cell)
            // One who waits is enough as long as nobody comes, but not before the last relic one who walks off.
            || (m_ideas.IsTrue(j.Cell.Y) && j.Card.Waits
                && (judge.Foresight.HasOneLeft ? m_idle.Guard == 0 : !fight.SummonsOf(player).Exists(s => s.Cell.Y == j.Cell.Y)));

        bool IsBlowAtStriker(Judged j) => j.Idea.Aim.Piece is Summon { Strikes: true } s && j.Purpose != Purpose.None && ((j.Card.IsBlow && !judge.BouncesOff(j)) || (judge.IsDelay(j) && judge.HasComeNear(s)));
    }

    /// <summary>Who brings others along may fill the last places with them. Somebody for whom points would lapse then comes before.</summary>
    private Judged? FindEarlier(Judged best, List<Judged> safe)
        => !best.Card.BringsOthers || judge.Foresight.FindLater(best.Idea).Exists(static i => i.Card.Data is SummonCardData) ? null
            : FindSpare(safe.FindAll(j => j.IsCreature && j.Card != best.Card && j.Idea.Aim.Cell != best.Idea.Aim.Cell && judge.CanPayBoth(j, best)));

    /// <summary>Nothing is left to do with many points and cards. A false relic that falls at least makes room for others.</summary>
    private Judged? FindOpening()
        => player.Hand.Count < PLENTY || player.ActionPoints < VERY_MANY ? null
            : odd.Value.FindAll(j => j.IsCreature && !j.Idea.NeedsReserve && !fight.RelicsOf(player.Opponent)[j.Cell.Y].IsGone && !j.Card.IsRooted && !judge.IsDrain(j.Card)
                && !j.Outlook.IsThrownAway && !j.Outlook.Springs && !m_ideas.HasTrapAhead(j.Cell) && j.Outlook.HeldUp == null && j.Safety >= judge.RateSafety(m_idle) && judge.IsSane(j with { Purpose = Purpose.Small })).MaxBy(static j => j.Score);

    /// <summary>Nobody understands who plays nothing at all, only so that a single one of his own needn't wait for another.</summary>
    private Judged? FindQueue(List<Judged> plays)
        => player.ActionPoints < player.TurnPoints || !judge.IsPassSeen ? null
            : plays.FindAll(j => j is { IsCreature: true, Purpose: Purpose.Plain, Idea.NeedsReserve: false, Outlook: { HeldUp: not null, IsThrownAway: false } } && j.Outlook.Worth > m_idle.Worth + ASIDE
                && fight.SummonsOf(player).Count(s => s.Walks && s.Cell.Y == j.Cell.Y && player.StepsTo(s.Cell.X) < player.StepsTo(j.Cell.X)) == 1
                && j.Safety >= judge.RateSafety(m_idle) && judge.IsSane(j, mayHoldUp: true)).MaxBy(static j => j.Outlook.Worth);

    /// <summary>Many points would lapse, and the guards of the last relic are about to walk off. Who steps before one of them keeps him there.</summary>
    private Judged? FindRear(List<Judged> plays)
        => !judge.Foresight.HasOneLeft || !judge.IsPassSeen ? null
            : plays.FindAll(j => j is { IsCreature: true, Idea.NeedsReserve: false, Outlook.HeldUp: not null } && judge.IsGuard(j.Idea) && j.Outlook.Lead > m_idle.Lead + FEW && j.Outlook.Worth > m_idle.Worth
                && j.Safety >= judge.RateSafety(m_idle) && judge.IsSane(j, mayHoldUp: true)).MaxBy(static j => j.Outlook.Lead);

    /// <summary>The next card would find no room. Whatever costs little, does no harm and isn't thrown at anybody goes before it, for points that would lapse.</summary>
    private Judged? FindBallast(List<Judged> plays)
    {
        return m_idle.Lost == 0 ? null
            : plays.Concat(odd.Value).Where(j => !j.IsCreature && !j.Idea.NeedsReserve && fight.Costs.Of(j.Card) <= MANY && !j.Outlook.IsFruitful && j.Idea.Aim.Piece?.Side != player.Opponent && !IsInTheWay(j)
                && j.Safety >= judge.RateSafety(m_idle) && judge.IsSane(j) && judge.Foresight.EffectOf(j.Idea) > -GAIN).MaxBy(static j => j.Score);

        // What lies there may help a rival as well, where one comes or a true relic stands, unless it is a trap.
        bool IsInTheWay(Judged j) => j.Card.Data is AoeCardData { AoeType: not AoeType.Trap } && (m_ideas.HasRivalAhead(j.Cell) || fight.RelicsOf(player)[j.Cell.Y] is { IsTrue: true, IsGone: false });
    }

    /// <summary>What costs nothing and strikes somebody down, or leaves him to whoever meets him then.</summary>
    private Judged? FindGift(List<Judged> plays)
        => plays.FindAll(j => judge.IsFree(j.Card) && j.Card.IsBlow && (j.Outlook.FellsAim || j.Outlook.Fallen > m_idle.Fallen) && judge.GainOf(j.Outlook) > GAIN).MaxBy(j => judge.GainOf(j.Outlook));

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
                : chosen.Card.IsHarmless ? (player.ActionPoints < VERY_MANY && !judge.IsHandFull ? EFFECT / 2 : GAIN)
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

    /// <summary>No true relic is given up without a fight, even where that can't keep it: whoever is missed least steps before it.</summary>
    private Judged? FindLastStand(List<Judged> plays)
    {
        var guards = plays.FindAll(j => j.IsCreature && !j.Idea.NeedsReserve && !judge.TakesLastCards(j.Card) && !m_ideas.HasRivalBehind(j.Cell) && m_idle.Falling.Contains(j.Cell.Y));
        var first = guards.MaxBy(static j => j.Score);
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
