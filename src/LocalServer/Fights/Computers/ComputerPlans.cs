using com.corvane.zep.data;
using Corvane.ZEP.LocalServer.Fights.Refereeing;
using Corvane.ZEP.Rules;
using static Corvane.ZEP.LocalServer.Fights.Computers.ComputerJudge;

namespace Corvane.ZEP.LocalServer.Fights.Computers;

/// <summary>Plays that are strong only together or in the right order. Each search gives the one that comes first.</summary>
internal sealed class ComputerPlans(Fight fight, FightPlayer player, ComputerJudge judge)
{
    // So many plays are tried two by two where none is enough alone, and so many of each card.
    private const int TRIED_TOGETHER = 12, TRIED_OF_CARD = 3;

    // The same for what may keep a true relic.
    private const int RESCUES = 30, RESCUES_OF_CARD = 8;

    // So many pairs a weak machine looks at in a fifth of a second.
    private const int PAIRS = 250;

    // With no more cards than these there is hardly a choice.
    private const int SMALL_HAND = 3;

    // With so many cards left nobody thinks of the end of the pile.
    private const int LONG_PILE = 25;

    private readonly ComputerForesight m_foresight = judge.Foresight;
    private readonly ComputerOutlook m_idle = judge.Idle;

    // The rows of true relics that fall at the rival's next walk, with those that he reaches if he wins by his second, or of the last ones if they fall only then.
    private readonly HashSet<int> m_endangered = judge.Idle is { IsDefeated: true, Falling.Count: 0 }
        ? [.. ComputerCounts.FindTruths(fight, player).Select(static r => r.Cell.Y)] : judge.Idle.IsDefeated ? judge.Idle.Reached : judge.Idle.Falling;

    /// <summary>A true relic falls at the rival's next walk, or the last ones at his second.</summary>
    public bool IsInDanger => m_endangered.Count > 0;

    /// <summary>A play that wins in this turn, or the first of two that do.</summary>
    /// <param name="plays">What is left to choose from.</param>
    /// <param name="mayFail">Chance or a trap may still prevent it.</param>
    public Judged? FindVictory(List<Judged> plays, bool mayFail = false)
    {
        if (plays.Where(j => Wins(j.Outlook)).MaxBy(static j => j.Gain) is { } play)
            return play;
        int pairs = PAIRS;
        bool canCharge = player.Hand.Exists(static c => c.Rules.Any(static r => r.Do == RuleEffect.Charge));
        if (!plays.Exists(j => j.Outlook.ToWin < fight.Options.RelicLife)
            && (m_idle.ToWin > fight.Options.RelicLife || !(canCharge || player.Hand.Exists(static c => c.IsSudden) || plays.Exists(j => IsBeforeStriker(j.Idea)))) && !AreAllNear())
            return null;
        return plays.Where(j => mayFail || j.IsCreature || (j.Card.Data is AoeCardData { AoeType: AoeType.Bush or AoeType.Glyph } && judge.Ideas.MayBeTrue(j.Cell.Y))
                || (j.Idea.Aim.Piece is Summon s && (judge.Ideas.MayBeTrue(s.Cell.Y) || s.Has(SummonProperty.Aegrin)))
                || j.Outlook.ToWin < m_idle.ToWin || j.Outlook.Fells || j.Outlook.Fallen > m_idle.Fallen || j.Outlook.RivalLifeNow < m_idle.RivalLifeNow)
            .Where(j => IsQuick(j.Idea) || IsBeforeStriker(j.Idea) || (canCharge && judge.Ideas.MayBeTrue(j.Cell.Y)))
            // What others pass or come from does most far ahead, and what pulls them on where they arrive. Who strikes at once gets furthest from there.
            .OrderBy(static j => j.Outlook.ToWin).ThenByDescending(j => j.Card.Data is AoeCardData || j.Card.IsSudden ? player.StepsTo(j.Cell.X) : 0)
            .ThenBy(static j => j.Outlook.RivalLifeNow).ThenByDescending(static j => j.Score)
            .GroupBy(static j => j.Card).SelectMany(g => g.Key.Data is AoeCardData ? g.Take(TRIED_OF_CARD - 1).Union([g.Last()])
                // A creature does much the same wherever it comes in a row.
                : g.DistinctBy(j => (j.IsCreature && !IsBeforeStriker(j.Idea) ? new Spot(new Cell(0, j.Cell.Y)) : j.Idea.Aim, j.Idea.SecondAim)).Take(fight.Options.Rows)).Take(TRIED_TOGETHER)
            .FirstOrDefault(first => m_foresight.FindLater(first.Idea).Where(IsQuick).TakeWhile(_ => pairs-- > 0).Any(next => (mayFail || m_foresight.SeemToWin(first.Idea, next)) && Wins(m_foresight.Of(first.Idea, next))));

        // Whatever may do something in this very turn.
        static bool IsQuick(Idea i)
            => i.Card.Data is not SummonCardData || i.Card.IsSudden || i.SecondAim != null || i.Card.Rules.Any(static r => r.When is RuleMoment.Always or RuleMoment.TurnEnds || r.Do == RuleEffect.Charge);

        // He holds back who would have walked on, and so too far to shoot or too close.
        bool IsBeforeStriker(Idea i) => i is { Card.Data: SummonCardData, Aim.Cell: { } cell } && judge.Ideas.MayBeTrue(cell.Y)
            && fight.SummonAt(cell with { X = cell.X - player.Forward }) is { Strikes: true, Walks: true, IsSick: false } s && s.Owner == player && s.Card!.Shoots;

        bool AreAllNear() => Enumerable.Range(0, fight.Options.Rows).Where(row => judge.Ideas.MayBeTrue(row) && !m_idle.Taken!.Contains(row))
            .All(row => fight.SummonsOf(player).Exists(s => s.Cell.Y == row && IsNearRelic(s)));

        bool Wins(ComputerOutlook outlook) => mayFail ? outlook.MayWin : outlook.IsWon;

        bool IsNearRelic(Summon s)
            => s is { Strikes: true, Walks: true, IsSick: false } && s.Cell.X * player.Forward + s.Movement >= player.LastColumn * player.Forward;
    }

    /// <summary>
    /// The first of two plays that only together keep a true relic. The second may be possible only after the first: it makes room, brings somebody
    /// back, or brings the points.
    /// </summary>
    /// <param name="plays">What is left to choose from.</param>
    /// <param name="alone">What is kept without a rescue, and what the best single play saves by <see cref="ComputerJudge.CountSaved"/>. Two have to do more than either.</param>
    /// <param name="mayTakeThree">Whether it is worth thinking of three.</param>
    public Judged? FindRescue(List<Judged> plays, (int Kept, int Saved) alone, bool mayTakeThree = false)
    {
        if (m_endangered.Count == 0)
            return null;
        var tried = plays.Where(j => judge.MayBegin(j) && (MayHelp(j.Idea) || HelpsOthers(j.Card))).OrderByDescending(j => IsAtDoor(j.Idea)).ThenByDescending(static j => j.Score)
            .GroupBy(static j => j.Card).SelectMany(static g => g.Take(RESCUES_OF_CARD)).OrderByDescending(j => IsAtDoor(j.Idea)).ThenByDescending(static j => j.Score).Take(RESCUES);
        int pairs = PAIRS;
        (Judged? First, Idea Next, double Worth) best = (null, default, double.MinValue);
        List<(Judged First, Idea Next, int Threat)> failed = [];
        foreach (var first in tried)
        {
            foreach (var next in m_foresight.FindLater(first.Idea).Where(MayHelp).TakeWhile(_ => pairs-- > 0 && !m_foresight.IsTired))
            {
                var (kept, isHeld, threat) = m_foresight.SeemToKeep(first.Idea, next);
                if (kept <= alone.Kept && !(isHeld && m_idle.IsDefeated))
                {
                    failed.Add((first, next, threat));
                    continue;
                }
                var both = m_foresight.Of(first.Idea, next);
                // Other throws may save it as well, whatever comes first.
                if ((both.Kept > alone.Kept || judge.CountSaved(both) > alone.Saved) && both.Worth > best.Worth && (first.IsCreature || m_foresight.EffectOf(first.Idea, next) > EFFECT))
                    best = (first, next, both.Worth);
            }
        }
        if (best.First == null && mayTakeThree)
            return FindThree();
        if (best.First is { } one && FindNews(one.Idea, best.Next) is { } news)
            return news;
        // Strength for all comes after whoever can still be paid for beside the two.
        return best.First is { } cheer && cheer.Card.Cheers
            ? plays.Find(j => j.IsCreature && j.Card.Number != best.Next.Card.Number && m_endangered.Contains(j.Cell.Y)
                && m_foresight.Of(j.Idea, cheer.Idea, best.Next).Worth > best.Worth) ?? cheer : best.First;

        // After two that leave little of who comes, a third may do.
        Judged? FindThree()
        {
            int thirds = PAIRS;
            return failed.OrderBy(static f => f.Threat).Take(TRIED_TOGETHER).FirstOrDefault(f => m_foresight.FindLater(f.First.Idea, f.Next).Where(MayHelp).TakeWhile(_ => thirds-- > 0 && !m_foresight.IsTired)
                .Any(last => m_foresight.SeemToKeep(f.First.Idea, f.Next, last).Kept > alone.Kept && m_foresight.Of(f.First.Idea, f.Next, last).Kept > alone.Kept)).First;
        }

        // Who can pay for a draw, too, may find something better before he does that.
        Judged? FindNews(Idea one, Idea next)
            => plays.Find(j => j.Card.DrawsFromPile && !j.Card.Does(RuleEffect.Discard) && j.Card != one.Card && j.Card != next.Card && !judge.EmptiesPile(j) && judge.IsSane(j)
                && fight.Costs.Of(j.Card) + fight.Costs.Of(one.Card) + fight.Costs.Of(next.Card) <= player.ActionPoints
                && judge.CountSaved(m_foresight.Of(j.Idea, one, next)) > alone.Saved);

        // Wherever it comes, and be it by making room.
        static bool HelpsOthers(FightCard card) => card.Rules.Any(static r => r is { When: RuleMoment.Arrives, On.Count: > 0 });

        bool IsAtDoor(Idea i) => i.Rival is { } s && !judge.Ideas.HasRivalBehind(s.Cell) && m_endangered.Contains(s.Cell.Y);
    }

    /// <summary>In the row of a relic in danger, at an own piece, on what lies there for whoever steps on it, or anywhere.</summary>
    public bool MayHelp(Idea idea)
    {
        return IsNear(idea.Aim) || (idea.SecondAim is { } second && IsNear(second))
            || (idea.Card.Data is SummonCardData && fight.AreaAt(idea.Aim.Cell!.Value) is { Data.AoeType: AoeType.Prism or AoeType.Loot });

        bool IsNear(Spot spot) => spot.Cell is not { } cell || m_endangered.Contains(cell.Y) || spot.Piece?.Side.Number == player.Number;
    }

    /// <summary>
    /// Who has hardly a card left, or nothing against the loss of a true relic, draws some, as long as the pile lasts for a few turns; and so does anybody while it is long, if there is room in his hand.
    /// </summary>
    public Judged? FindSupply(List<Judged> plays)
        => player.Hand.Count > SMALL_HAND && (judge.IsHandFull || (player.Pile.Count < LONG_PILE && m_idle.Falling.Count == 0)) ? null
            : plays.Find(j => !j.Idea.NeedsReserve && j.Card.DrawsFromPile && j.Outlook.IsFruitful && !judge.EmptiesPile(j));

    /// <summary>Many points would lapse since all places are taken: he throws somebody out of one, for a creature that does more there.</summary>
    public Judged? FindRoom(List<Judged> plays)
    {
        return player.ActionPoints < VERY_MANY ? null : plays.Where(j => !j.Idea.NeedsReserve && judge.ThrowsOut(j))
            // Who only stands there holds up those who wait behind him.
            .Where(j => j.Idea.Aim.Piece is Summon s && (s.Strikes || !judge.Ideas.HasRivalAhead(s.Cell)))
            .Select(j => (Play: j, Gain: m_foresight.FindLater(j.Idea).Where(i => i.Card.Data is SummonCardData && i.Aim.Cell == j.Idea.Aim.Cell).Select(i => GainOf(j, i)).DefaultIfEmpty().Max()))
            .Where(static p => p.Gain > EFFECT).OrderByDescending(static p => p.Gain).Take(TRIED_OF_CARD)
            .FirstOrDefault(p => m_foresight.FindNext(p.Play.Idea) is { Card.Data: SummonCardData } next && player.Hand.Exists(c => c.Number == next.Card.Number)).Play;

        double GainOf(Judged first, Idea next) => m_foresight.Of(first.Idea, next) is var both && judge.RateSafety(both) >= judge.RateSafety(m_idle) ? judge.GainOf(both) : 0;
    }
}
