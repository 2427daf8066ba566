using com.corvane.zep.data;
using Corvane.ZEP.LocalServer.Fights.Refereeing;
using Corvane.ZEP.Rules;
using static Corvane.ZEP.LocalServer.Fights.Computers.ComputerJudge;
using static Corvane.ZEP.LocalServer.Fights.Computers.ComputerIdeas;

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

    // So much more has another play to bring than a draw.
    private const double MORE = 6;

    // With no more cards than these there is hardly a choice.
    private const int SMALL_HAND = 3;

    // With so many cards left nobody thinks of the end of the pile.
    private const int LONG_PILE = 25;

    private readonly ComputerForesight m_foresight = judge.Foresight;
    private readonly ComputerOutlook m_idle = judge.Idle;

    // The rows of true relics that fall at the rival's next walk, or of the last ones if that is only at his second.
    private readonly HashSet<int> m_endangered = judge.Idle is { IsDefeated: true, Falling.Count: 0 }
        ? [.. ComputerCounts.FindTruths(fight, player).Select(static r => r.Cell.Y)] : judge.Idle.Falling;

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
            && (m_idle.ToWin > fight.Options.RelicLife || !(canCharge || player.Hand.Exists(IsSudden) || fight.SummonsOf(player).Exists(IsNearRelic))))
            return null;
        return plays.Where(j => mayFail || j.IsCreature || (j.Card.Data is AoeCardData { AoeType: AoeType.Bush or AoeType.Glyph } && judge.Ideas.MayBeTrue(j.Cell.Y))
                || (j.Idea.Aim.Piece is Summon s && judge.Ideas.MayBeTrue(s.Cell.Y))
                || j.Outlook.ToWin < m_idle.ToWin || j.Outlook.Fells || j.Outlook.Fallen > m_idle.Fallen || j.Outlook.RivalLifeNow < m_idle.RivalLifeNow)
            .Where(j => IsQuick(j.Idea) || (canCharge && judge.Ideas.MayBeTrue(j.Cell.Y)))
            // What others pass or come from does most far ahead, and what pulls them on where they arrive.
            .OrderBy(static j => j.Outlook.ToWin).ThenByDescending(j => j.Card.Data is AoeCardData ? player.StepsTo(j.Cell.X) : 0)
            .ThenBy(static j => j.Outlook.RivalLifeNow).ThenByDescending(static j => j.Score)
            .GroupBy(static j => j.Card).SelectMany(g => g.Key.Data is AoeCardData ? g.Take(TRIED_OF_CARD - 1).Union([g.Last()])
                // A creature does much the same wherever it comes in a row.
                : g.DistinctBy(static j => (j.IsCreature ? new Spot(new Cell(0, j.Cell.Y)) : j.Idea.Aim, j.Idea.SecondAim)).Take(fight.Options.Rows)).Take(TRIED_TOGETHER)
            .FirstOrDefault(first => m_foresight.FindLater(first.Idea).Where(IsQuick).TakeWhile(_ => pairs-- > 0).Any(next => (mayFail || m_foresight.SeemToWin(first.Idea, next)) && Wins(m_foresight.Of(first.Idea, next))));

        // Whatever may do something in this very turn.
        static bool IsQuick(Idea i)
            => i.Card.Data is not SummonCardData || IsSudden(i.Card) || i.SecondAim != null || i.Card.Rules.Any(static r => r.When == RuleMoment.Always || r.Do == RuleEffect.Charge);

        bool Wins(ComputerOutlook outlook) => mayFail ? outlook.MayWin : outlook.IsWon;

        bool IsNearRelic(Summon s)
            => s is { Strikes: true, Walks: true, IsSick: false } && judge.Ideas.MayBeTrue(s.Cell.Y) && s.Cell.X * player.Forward + s.Movement >= player.LastColumn * player.Forward;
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
        return best.First is { } cheer && Cheers(cheer.Card)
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
            => plays.Find(j => DrawsFromPile(j.Card) && !Does(j.Card, RuleEffect.Discard) && j.Card != one.Card && j.Card != next.Card && !judge.EmptiesPile(j) && judge.IsSane(j)
                && fight.Costs.Of(j.Card) + fight.Costs.Of(one.Card) + fight.Costs.Of(next.Card) <= player.ActionPoints
                && judge.CountSaved(m_foresight.Of(j.Idea, one, next)) > alone.Saved);

        // Wherever it comes, and be it by making room.
        static bool HelpsOthers(FightCard card) => card.Rules.Any(static r => r is { When: RuleMoment.Arrives, On.Count: > 0 });

        bool IsAtDoor(Idea i) => i.Aim.Piece is Summon s && s.Owner != player && !judge.Ideas.HasRivalBehind(s.Cell) && m_endangered.Contains(s.Cell.Y);
    }

    /// <summary>In the row of a relic in danger, at an own piece, on what lies there for whoever steps on it, or anywhere.</summary>
    public bool MayHelp(Idea idea)
    {
        return IsNear(idea.Aim) || (idea.SecondAim is { } second && IsNear(second))
            || (idea.Card.Data is SummonCardData && fight.AreaAt(idea.Aim.Cell!.Value) is { Data.AoeType: AoeType.Prism or AoeType.Loot });

        bool IsNear(Spot spot) => spot.Cell is not { } cell || m_endangered.Contains(cell.Y) || spot.Piece?.Side.Number == player.Number;
    }

    /// <summary>The first of several blows that cost nothing, and after which somebody falls who would live on.</summary>
    public Judged? FindFreeBlows(List<Judged> plays)
    {
        var free = player.Hand.FindAll(c => IsBlow(c) && judge.IsFree(c) && !judge.Overlooks(c));
        // The last of them may be for who was struck before.
        return plays.Where(j => free.Contains(j.Card) && j.Idea.Aim.Piece is Summon s && s.Owner != player && (free.Count > 1 || s.Life < s.FullLife) && !Falls(j.Idea.Aim, m_idle))
            .Select(j => (Play: j, All: m_foresight.Of(j.Idea, [.. free.Where(c => c != j.Card).Select(c => j.Idea with { Card = c })])))
            .Where(p => Falls(p.Play.Idea.Aim, p.All) && judge.GainOf(p.All) > GAIN).OrderByDescending(p => judge.GainOf(p.All)).FirstOrDefault().Play;
    }

    /// <summary>The first of two or three blows that only together fell the same creature, or break a relic that is known to be true.</summary>
    /// <param name="plays">What is left to choose from.</param>
    /// <param name="rather">What he would play otherwise; the blows have to be better.</param>
    public Judged? FindBlow(List<Judged> plays, Judged? rather = null)
    {
        (Judged? First, double Gain) best = (null, GAIN);
        var blows = player.Hand.FindAll(c => IsBlow(c) && !judge.Overlooks(c));
        foreach (var first in plays.Where(j => blows.Contains(j.Card) && (!Falls(j.Idea.Aim, m_idle) || m_idle.Losses > 0) && !IsBetter(j.Idea.Aim, j.Outlook)
            && (j.Idea.Aim.Piece is Summon s ? s.Owner != player && !(m_foresight.HasOneLeft && judge.Ideas.IsTrue(s.Cell.Y) && IsBehindAnother(s)) : j.Idea.Aim.Piece is Relic { IsTrue: true, IsRevealed: true } r && r.Owner != player)))
        {
            // Some are only for the wounded, so that they aren't among the plays.
            foreach (var next in Others(first.Card))
            {
                Try(first, first.Idea with { Card = next });
                foreach (var last in Others(first.Card, next))
                    Try(first, first.Idea with { Card = next }, first.Idea with { Card = last });
            }
        }
        return best.First;

        IEnumerable<FightCard> Others(params FightCard[] thrown) => blows.Where(c => !thrown.Contains(c)).DistinctBy(static c => c.Data.Id);

        // Somebody who comes for the last relic is nearer to it, and has to fall first.
        bool IsBehindAnother(Summon s) => fight.SummonsOf(player.Opponent).Exists(o => o.Strikes && (!Sits(o) || player.StepsTo(o.Cell.X) <= 1) && o.Cell.Y == s.Cell.Y && player.StepsTo(o.Cell.X) < player.StepsTo(s.Cell.X));

        // Who would fall anyway falls before he takes somebody along.
        bool IsBetter(Spot aim, ComputerOutlook outlook) => Falls(aim, outlook) && (!Falls(aim, m_idle) || outlook.Losses < m_idle.Losses);

        // After the first one the others still have to look better than anything else.
        void Try(Judged first, params Idea[] next)
        {
            int later = next.Sum(i => fight.Costs.Of(i.Card));
            if (fight.Costs.Of(first.Card) + later > player.ActionPoints)
                return;
            var all = m_foresight.Of(first.Idea, next);
            // What costs nothing may be for anybody who does harm.
            bool isFree = first.Purpose != Purpose.None && judge.IsFree(first.Card) && next.All(i => judge.IsFree(i.Card));
            double drawback = isFree ? 0 : first.Purpose switch { Purpose.Plain => 0, Purpose.Small => ASIDE, _ => ASIDE + AIMLESS };
            double gain = judge.GainOf(all);
            if (rather != null && Falls(first.Idea.Aim, m_idle) && gain <= judge.GainOf(rather.Outlook))
                return;
            if (IsBetter(first.Idea.Aim, all) && gain > best.Gain && gain > drawback
                && (rather == null || gain - judge.GainOf(first.Outlook) - PRICE * later - drawback > rather.Score) && m_foresight.EffectOf(first.Idea, next) > EFFECT)
                best = (first, gain);
        }
    }

    private static bool Falls(Spot aim, ComputerOutlook outlook)
        => aim.Piece is Summon s ? outlook.Dying!.Contains(s.Card!.Number) : aim.Piece is Relic r && outlook.Taken!.Contains(r.Cell.Y);

    /// <summary>Brings back a card that he would play at once.</summary>
    public Judged? FindReturn(List<Judged> plays)
        => plays.DistinctBy(static j => j.Card).FirstOrDefault(j => !j.Idea.NeedsReserve && Returns(j.Card)
            && m_foresight.FindNext(j.Idea) is { } next && player.Graveyard.Exists(c => c.Number == next.Card.Number));

    /// <summary>Who has hardly a card left draws some, as long as the pile lasts for a few turns; and so does anybody while it is long, if there is room in his hand.</summary>
    public Judged? FindSupply(List<Judged> plays)
        => player.Hand.Count > SMALL_HAND && (judge.IsHandFull || player.Pile.Count < LONG_PILE) ? null
            : plays.Find(j => !j.Idea.NeedsReserve && DrawsFromPile(j.Card) && j.Outlook.IsFruitful && !judge.EmptiesPile(j));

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

    /// <summary>
    /// Who can pay for both draws first: something better may come. Some draws cost all points, though, or those for another good play, and what costs a card might take the good one.
    /// </summary>
    /// <param name="chosen">What he would play otherwise.</param>
    /// <param name="plays">What is left to choose from.</param>
    /// <param name="spare">Points for which there is no good use.</param>
    public Judged? FindDraw(Judged chosen, List<Judged> plays, int spare)
    {
        return Draws(chosen.Card) ? null : plays.Find(j => Draws(j.Card) && !Does(j.Card, RuleEffect.Discard) && judge.CanPayBoth(chosen, j) && judge.IsTimely(j) && !TakesPlace(j)
            && (j.Score > 0 || IsGoodLater(j) || (fight.Costs.Of(j.Card) <= spare && judge.IsWorthy(j)))
            && judge.RateSafety(m_foresight.Of(j.Idea, chosen.Idea)) >= chosen.Safety && m_foresight.EffectOf(j.Idea, chosen.Idea) > EFFECT && !TakesPoints(j) && !IsBetterLater(j));

        // With so many cards he rather plays some than draws others.
        bool TakesPlace(Judged draw) => player.Hand.Count >= PLENTY && FindPriced(chosen, draw, plays).Any(j => j.IsCreature && judge.IsWorthy(j));

        // The hand is nearly full, but not once both are played.
        bool IsGoodLater(Judged draw) => m_foresight.Of(chosen.Idea, draw.Idea).Worth > chosen.Outlook.Worth + PRICE * fight.Costs.Of(draw.Card);

        // Somebody may turn the coins first that tell how many cards come.
        bool IsBetterLater(Judged draw) => TurnsCoins(chosen.Card, draw.Card)
            || m_foresight.Of(chosen.Idea, draw.Idea).Worth > m_foresight.Of(draw.Idea, chosen.Idea).Worth + EFFECT;

        bool TakesPoints(Judged draw)
        {
            double enough = m_foresight.Of(chosen.Idea, draw.Idea).Worth + MORE;
            return FindPriced(chosen, draw, plays).Where(static j => !Draws(j.Card))
                .OrderByDescending(static j => j.Score).Take(TRIED_OF_CARD).Any(j => m_foresight.Of(chosen.Idea, j.Idea).Worth > enough);
        }
    }

    /// <summary>Whose coins always fall well once the other one is there.</summary>
    private static bool TurnsCoins(FightCard lucky, FightCard other) => lucky.Rules.Any(static r => r.Do == RuleEffect.Luck) && other.Rules.Any(static r => r.Coin != CoinResult.Any);

    /// <summary>Further plays that he can pay for beside the chosen one, but not with that other one as well.</summary>
    private IEnumerable<Judged> FindPriced(Judged chosen, Judged other, List<Judged> plays)
    {
        int left = player.ActionPoints - fight.Costs.Of(chosen.Card), rest = left - fight.Costs.Of(other.Card);
        return plays.Where(j => j.Card != other.Card && player.Hand.Exists(c => c != chosen.Card && c.Data.Id == j.Card.Data.Id) && !(j.IsCreature && chosen.IsCreature && j.Cell == chosen.Cell)
            && fight.Costs.Of(j.Card) <= left && fight.Costs.Of(j.Card) > rest);
    }

    /// <summary>
    /// A creature and a spell for several come in the order that makes most of both, and so does who helps others. Strength for all comes last, and no
    /// spell comes whose target another one would hit better.
    /// </summary>
    public Judged? FindFirst(Judged chosen, List<Judged> plays)
    {
        return plays.Where(j => j.Card != chosen.Card && judge.CanPayBoth(chosen, j, withReserve: Cheers(chosen.Card)) && MayComeFirst(j) && !IsInTheWay(j))
            .OrderByDescending(IsBeside).ThenByDescending(static j => j.Score).Take(TRIED_OF_CARD).FirstOrDefault(IsBetterFirst);

        bool MayComeFirst(Judged j)
        {
            // Strength is no reason to fall, or to stand in the way.
            if (Cheers(chosen.Card) && (j.Outlook.HeldUp != null || (j.Outlook.IsThrownAway && j.Outlook.Fallen <= m_idle.Fallen)))
                return false;
            if (Helps(j) || (j.IsCreature && !IsRooted(j.Card) && !BringsOthers(j.Card) && Rallies(chosen.Card)))
                return judge.IsWorthy(j);
            return chosen.IsCreature ? IsWide(j) && (!Cheers(j.Card) || HurtsAll(j.Card)) && IsBestThere(j) && m_foresight.EffectOf(j.Idea) > EFFECT
                : IsWide(chosen) && judge.IsWorthy(j) && (j.IsCreature || (IsWide(j) && m_foresight.EffectOf(j.Idea) > EFFECT));
        }

        static bool HurtsAll(FightCard card) => card.Rules.Any(static r => r is { Do: RuleEffect.Damage, On.Count: > 0 });

        // Something much better could be paid for with the rest.
        bool IsInTheWay(Judged first) => judge.CanPayBoth(chosen, first) && FindPriced(chosen, first, plays).Any(j => j.Score > first.Score + MORE && judge.IsWorthy(j));

        // Its splinters would hit who comes.
        bool IsBeside(Judged j) => chosen.IsCreature && HasSplinters(j.Card) && ComputerCounts.AreNeighbours(j.Cell, chosen.Cell);

        // Whoever comes after him, or throws a coin then.
        static bool Helps(Judged j) => j.Card.Rules.Any(static r => r.When == RuleMoment.AllyArrives || r.Do == RuleEffect.Luck);

        static bool IsWide(Judged j) => j.Card.Data is SpellCardData && j.Card.Rules.Any(static r => r.On.Count > 0 && r.Do is RuleEffect.Damage or RuleEffect.Attack or RuleEffect.Armor or RuleEffect.Transform);

        bool IsBestThere(Judged j) => j.Idea.Aim.Cell == null || !plays.Exists(o => o.Idea.Aim == j.Idea.Aim && o.Score > j.Score);

        bool IsBetterFirst(Judged other) => m_foresight.Of(other.Idea, chosen.Idea) is var both && judge.RateSafety(both) >= chosen.Safety
            && both.Worth > chosen.Outlook.Worth + (chosen.IsCreature || !other.IsCreature ? 0 : judge.SpareBeside(chosen))
            // Another target or place may be better in any order.
            && !plays.Exists(o => o.Card == other.Card && o != other && (!other.IsCreature || o.Score > other.Score + MORE) && m_foresight.Of(chosen.Idea, o.Idea).Worth > both.Worth)
            && ((Cheers(chosen.Card) && other.IsCreature) || both.Worth > m_foresight.Of(chosen.Idea, other.Idea).Worth + GAIN);
    }

    /// <summary>
    /// What he would play next anyway comes first if both do more then: whoever arrives before all are sent on or strengthened, and who profits from others before them.
    /// </summary>
    public Judged? FindEarlier(Judged chosen, List<Judged> plays)
    {
        if (m_foresight.IsTired || !plays.Exists(j => j.Card != chosen.Card && judge.CanPayBoth(chosen, j) && (IsForOthers(chosen.Card) || IsForOthers(j.Card))) || m_foresight.FindNext(chosen.Idea) is not { } next)
            return null;
        return plays.Find(j => j.Card.Number == next.Card.Number && j.Card != chosen.Card && !TurnsCoins(chosen.Card, j.Card) && IsSame(j.Idea.Aim, next.Aim) && IsSame(j.Idea.SecondAim, next.SecondAim) && judge.CanPayBoth(chosen, j)
            // Where something is to lie nobody may stand.
            && !(j.Idea.Aim.Piece == null && j.Idea.Aim.Cell != null && j.Idea.Aim == chosen.Idea.Aim) && j.Safety >= judge.RateSafety(m_idle)
            // What is good there after the other may hold somebody up before it.
            && !(j.IsCreature && judge.IsClumsy(j.Idea, j.Outlook))
            && m_foresight.Of(j.Idea, chosen.Idea) is var other && m_foresight.Of(chosen.Idea, j.Idea) is var same && judge.RateSafety(other) >= judge.RateSafety(same) && other.Worth > same.Worth + GAIN);

        static bool IsSame(Spot? here, Spot? there) => here?.Cell == there?.Cell && here?.Piece?.Number == there?.Piece?.Number;

        // Does something for those who are there, or waits for what they do.
        static bool IsForOthers(FightCard card) => card.Data is AoeCardData || card.Rules.Any(static r => r.On.Count > 0 || r.When is not (RuleMoment.Played or RuleMoment.Arrives));
    }
}
