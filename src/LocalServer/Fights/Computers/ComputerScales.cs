using com.corvane.zep.data;
using Corvane.ZEP.LocalServer.Fights.Refereeing;
using static Corvane.ZEP.LocalServer.Fights.Computers.ComputerCounts;

namespace Corvane.ZEP.LocalServer.Fights.Computers;

/// <summary>What an imagined fight is worth to a player, in points of attack and life.</summary>
/// <remarks>The numbers were found by fights of the computer against itself with others.</remarks>
internal sealed class ComputerScales(Fight fight, FightPlayer player)
{
    // What makes one defence of a fight that seems lost better than another: each point of those who come for the last true relics.
    private const double ATTACKER = 3;

    // Relics, by what they are and for each point of life; the last true one counts for more.
    private const double TRUE = 10, TRUE_LIFE = 2, FALSE = 1.5, FALSE_LIFE = 0.3, LAST = 10, LAST_WOUND = 2;

    // An own false relic is worth so many times as much as long as nobody else knows that it is one.
    private const double HIDDEN = 3;

    // What is left of a relic's worth when a rival has come before it: no creature can get at him any more.
    private const double BESIEGED = 0.6;

    // Who breaks a relic goes back to the hand. That is no loss, though he stands before it no longer.
    private const double BREAKER = 3;

    // Creatures, for each point and each step towards a relic.
    private const double ATTACK = 1, LIFE = 0.8, ABILITY = 1.2, SHIELD = 2, IMMORTAL = 6, RANGE = 1.5, STEP = 0.25;

    // Hardly anybody has more life than that, so that more attack is of little use. The same for life and armour together.
    private const int MUCH_ATTACK = 8, MUCH_LIFE = 10;
    private const double SURPLUS = 0.3;

    // What a creature counts for in the row of the last true relic that is left to take, behind another one where there is only a relic to defend,
    // and where there is nothing to take or to defend.
    private const double AIMED = 2, SPARE = 0.4, IDLE = 0.25, PASSING = 0.7;

    // On its way to a relic that everybody knows to be true, by as much as it has lost.
    private const double KNOWN = 1.15, WORN = 0.1;

    // So many creatures of a row are of use; the next one waits for long, and those behind him twice as long.
    private const int USEFUL_IN_ROW = 2;
    private const double WAITING = 0.4;

    // The attack of one behind whom others wait for long, too.
    private const int WEAK = 1;

    // One who walks so many times as far as another soon stands behind him, and one who walks so many steps more if he is near him.
    private const int FAR_SLOWER = 3, SLOWER = 3;

    // Who walks and never strikes ends before the rival's relic and closes that row for good: this much, shared by the rows that are left to win in.
    private const double PLUG = 14;

    // A true relic to which nobody comes, or with guards who are so many times as strong as the rivals there, and less with weaker ones. The last
    // one wants so many points of attack and life more there than the other side has, and each that is missing counts, for the rival's less.
    private const double GUARDED = 9, ENOUGH = 0.67, LAST_UNGUARDED = 1.2, RIVALS_UNGUARDED = 0.5;
    private const int LAST_GUARD = 8;

    // Cards of the hand, of which the last ones before it is full count for nothing.
    private const double CARD = 2, CARD_COST = 0.8, USUAL_COST = 2.5, DEAREST = 6, PAYABLE = 0.5;
    private const int USEFUL_CARDS = 8;

    // A pile of fewer cards than these is short: each further one that is drawn costs this much more than the one before.
    private const int SHORT_PILE = 13;
    private const double LAST_CARDS = 0.7;

    // When all cards cost a point more.
    private const double DEARER = 3;

    // Of a large reserve most lapses in the turn in which it is used.
    private const double RESERVE = 1.2, HOARD = 0.3;
    private const int USEFUL_RESERVE = 5;

    private const double TRAP = 1, TRAP_COST = 0.6, BUSH = 1.5, AREA = 0.5;

    // What it costs to have so many free cells left in the first column.
    private static readonly double[] s_crowded = [4, 2, 1, 0];

    private readonly List<Relic> m_truths = FindTruths(fight, player);

    // Who was on the board is known in the hand, too.
    private readonly HashSet<int> m_met = [.. fight.SummonsOf(player.Opponent).Select(static s => s.Card!.Number)];

    /// <param name="imagined">The fight.</param>
    /// <param name="me">The player in it.</param>
    /// <param name="truth">How likely a hidden relic of the other side is a true one.</param>
    /// <param name="won">What a victory counts for.</param>
    public double Weigh(Fight imagined, FightPlayer me, double truth, double won)
    {
        if (imagined.End is { } end)
            return end.Winner == null ? 0 : end.Winner == me ? won : -won - ATTACKER * m_truths.Sum(r => StrengthIn(r.Cell.Y, imagined, me.Opponent));
        return OfSide(imagined, me, 1) - OfSide(imagined, me.Opponent, truth);
    }

    private double OfSide(Fight imagined, FightPlayer side, double truth)
    {
        double sum = OfRelics(imagined, side, truth) + OfHand(side) + OfPile(side) + HOARD * side.Reserve + (RESERVE - HOARD) * Math.Min(side.Reserve, USEFUL_RESERVE);
        Span<int> inRows = stackalloc int[imagined.Options.Rows];
        for (int i = 0; i < imagined.Objects.Count; i++)
        {
            var o = imagined.Objects[i];
            if (o.Owner != side)
                continue;
            sum += o switch
            {
                Summon s => OfCreature(imagined, s, inRows[s.Cell.Y]),
                Area { Data.AoeType: AoeType.Trap } a => TRAP + TRAP_COST * a.Card!.Cost,
                Area { Data.AoeType: AoeType.Bush } => BUSH,
                Area { Data.AoeType: not AoeType.Prism } => AREA,
                _ => 0,
            };
            if (o is Summon)
                inRows[o.Cell.Y]++;
        }
        sum += OfGuards(imagined, side);
        int free = 0;
        for (int row = 0; row < imagined.Options.Rows; row++)
            free += imagined.IsFree(new(side.RelicColumn + side.Forward, row)) ? 1 : 0;
        return sum - s_crowded[Math.Min(free, s_crowded.Length - 1)];
    }

    private double OfGuards(Fight imagined, FightPlayer side)
    {
        var relics = FindTruths(imagined, side);
        if (relics is [var last])
            return -(side.Number == player.Number ? LAST_UNGUARDED : RIVALS_UNGUARDED) * Math.Max(0, LAST_GUARD + ThreatIn(last.Cell.Y, imagined, side.Opponent) - GuardIn(last.Cell.Y, imagined, side));
        // Which of the opponent's are true may be known of the last one alone. Guards tell more of the own ones than he likes, but who gives up a true one without need looks silly.
        if (side.Number != player.Number)
            return 0;
        double guarded = 0;
        foreach (var relic in relics)
        {
            int threat = ThreatIn(relic.Cell.Y, imagined, side.Opponent);
            guarded += threat == 0 ? 1 : Math.Min(1, GuardIn(relic.Cell.Y, imagined, side) / (ENOUGH * threat));
        }
        return GUARDED * guarded;
    }

    private double OfRelics(Fight imagined, FightPlayer side, double truth)
    {
        double sum = 0, hidden = side.Number == player.Number && HasSecret(imagined, side) ? HIDDEN : 1;
        int left = 0, wounds = 0;
        foreach (var relic in imagined.RelicsOf(side).Where(r => !r.IsGone))
        {
            bool isKnown = side.Number == player.Number || fight.RelicsOf(player.Opponent)[relic.Cell.Y].IsRevealed;
            double isTrue = !relic.IsTrue ? 0 : isKnown ? 1 : truth;
            left += relic.IsTrue ? 1 : 0;
            wounds += relic.IsTrue && isKnown ? relic.FullLife - relic.Life : 0;
            // Nobody hurries to break one that is known to be false.
            double toBreak = side.Number != player.Number && isTrue > 0 ? BREAKER : 0;
            sum += isTrue * (IsBesieged(imagined, relic) ? BESIEGED : 1) * (TRUE + TRUE_LIFE * relic.Life) + (1 - isTrue) * (relic.IsRevealed ? 1 : hidden) * (FALSE + FALSE_LIFE * relic.Life) + toBreak + OfShields(relic);
        }
        return left == 1 ? sum - LAST - LAST_WOUND * wounds : sum;
    }

    /// <summary>Who has none left loses.</summary>
    private static double OfPile(FightPlayer side) => -LAST_CARDS * Math.Pow(Math.Max(0, SHORT_PILE - side.Pile.Count), 2) / 2;

    /// <summary>What the opponent holds is unknown but for its number and for who was on the board, and so is what one will draw.</summary>
    private double OfHand(FightPlayer side)
    {
        // Those that the next turn can pay for needn't wait.
        double payable = side.Number == player.Number && side.TurnPoints >= fight.Options.MaxActionPoints ? Math.Min(1, side.TurnPoints / Math.Max(1, side.Hand.Sum(c => IsKnown(c) ? c.Cost : USUAL_COST))) : 0;
        double worth = side.Hand.Sum(OfCard);
        if (side.Hand.Count > USEFUL_CARDS)
            worth -= side.Hand.Select(OfCard).Order().Take(side.Hand.Count - USEFUL_CARDS).Sum();
        return (1 - (1 - PAYABLE) * payable) * worth - DEARER * side.CostChanges.Sum(static c => c.Sets || c.IsFinal ? 0 : c.Value);

        double OfCard(FightCard card) => CARD + CARD_COST * (IsKnown(card) ? Math.Min(card.Cost, DEAREST) : USUAL_COST);

        bool IsKnown(FightCard card) => side.Number == player.Number ? !player.Pile.Exists(p => p.Number == card.Number) : m_met.Contains(card.Number);
    }

    /// <param name="imagined">The fight.</param>
    /// <param name="s">The creature.</param>
    /// <param name="others">How many of its side in its row are counted already.</param>
    private double OfCreature(Fight imagined, Summon s, int others)
    {
        double worth = LIFE * UpTo(MUCH_LIFE, s.Life + s.Armor) + (s.Strikes ? ATTACK * UpTo(MUCH_ATTACK, s.Attack) + (s.Range != null ? RANGE : 0) : 0) + OfShields(s);
        if (!s.IsSilenced && s.Card!.ActsLater)
            worth += ABILITY;
        bool isBlocked = IsBlocked(imagined, s);
        if (others >= USEFUL_IN_ROW || isBlocked)
            worth *= others > USEFUL_IN_ROW ? WAITING / 2 : WAITING;
        if (s.Owner.Number == player.Number && IsDoomed(imagined, s))
            return -worth;
        // Who knows that a relic is false neither walks to it nor stands before it.
        bool knows = s.Owner.Number == player.Number;
        var aim = imagined.RelicsOf(s.Owner.Opponent)[s.Cell.Y];
        if (knows && s is { Walks: true, CanStrike: false } && aim is { IsTrue: true, IsGone: false } && !fight.SummonsOf(player.Opponent).Exists(o => o.Cell.Y == s.Cell.Y))
            return worth - PLUG / imagined.RelicsOf(aim.Owner).Count(static r => r is { IsTrue: true, IsGone: false });
        if (s.Walks && !aim.IsGone && (aim.IsTrue || !knows))
        {
            bool isKnown = knows && fight.RelicsOf(player.Opponent)[s.Cell.Y].IsRevealed;
            double share = isBlocked ? 1 : IsLast(imagined, aim) ? AIMED : isKnown ? KNOWN + WORN * (aim.FullLife - aim.Life) : 1;
            return share * worth + STEP * s.Owner.StepsTo(s.Cell.X) * Math.Min(s.Attack, 4) / 2;
        }
        var home = imagined.RelicsOf(s.Owner)[s.Cell.Y];
        return worth * (home.IsGone || (knows && !home.IsTrue && !IsBelieved(imagined, home)) ? IDLE : others > 0 ? SPARE : s.Walks && (aim.IsGone || !home.IsTrue) ? PASSING : 1);
    }

    private static double UpTo(int much, int points) => Math.Min(points, much) + SURPLUS * Math.Max(0, points - much);

    /// <summary>Whether a far slower one is before it, or a weaker one who will take long. At home that one may be there to keep the others back.</summary>
    private static bool IsBlocked(Fight imagined, Summon s)
    {
        int steps = s.Owner.StepsTo(s.Cell.X), behind = Math.Max(steps, FightOptions.COLUMNS / 2 - 1);
        for (int i = 0; i < imagined.Objects.Count; i++)
        {
            if (imagined.Objects[i] is not Summon o || o.Owner != s.Owner || o.Cell.Y != s.Cell.Y)
                continue;
            int lead = s.Owner.StepsTo(o.Cell.X) - steps, faster = s.Movement - o.Movement;
            if (IsFarSlower(o, s) || (faster >= SLOWER && lead <= faster) ? lead > 0 : o.Attack <= WEAK && o.Attack < s.Attack && steps + lead > behind)
                return true;
        }
        return false;
    }

    private static bool IsFarSlower(Summon one, Summon other) => !other.IsSlow && (one.IsSlow || FAR_SLOWER * one.Movement <= other.Movement);

    /// <summary>Whether the fight is won with it.</summary>
    private static bool IsLast(Fight imagined, Relic relic) => relic.IsTrue && imagined.RelicsOf(relic.Owner).Count(static r => r is { IsTrue: true, IsGone: false }) == 1;

    /// <summary>What will keep blows off that nobody strikes yet.</summary>
    private static double OfShields(Mortal m)
        => SHIELD * (m.Resistance - m.Vulnerability + (m.HitLimit is { } most && m.Life > most ? 1.5 : 0) + (m.Has(SummonProperty.Aegrin) ? 1 : 0)
            + (m.Has(SummonProperty.Invulnerable) ? 2 : 0) + (m.Has(SummonProperty.CantDie) ? IMMORTAL : 0));
}
