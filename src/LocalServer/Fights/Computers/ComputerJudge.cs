using com.corvane.zep.data;
using Corvane.ZEP.LocalServer.Fights.Refereeing;
using Corvane.ZEP.Rules;
using static Corvane.ZEP.LocalServer.Fights.Computers.ComputerSight;

namespace Corvane.ZEP.LocalServer.Fights.Computers;

/// <summary>What the computer thinks of each play in one moment: what it brings, whether it would look like a mistake, and whether it is worth its points.</summary>
/// <param name="fight">The fight.</param>
/// <param name="player">In whose place it thinks.</param>
/// <param name="ideas">What is seen at a glance.</param>
/// <param name="foresight">What comes of a play.</param>
/// <param name="idle">What comes of ending the turn at once.</param>
internal sealed partial class ComputerJudge(Fight fight, FightPlayer player, ComputerIdeas ideas, ComputerForesight foresight, ComputerOutlook idle)
{
    /// <summary>So many points are too many to let them lapse.</summary>
    public const int MANY = 2;

    /// <summary>So many points that lapse everybody sees.</summary>
    public const int VERY_MANY = 4;

    /// <summary>With no more cards than these the end of the pile is in sight.</summary>
    private const int LAST_TURNS = 3;

    // With so many cards everybody sees that he could play one.
    private const int MANY_CARDS = 3;

    // Whoever begins a turn without a pile loses. With so few cards left in it, creatures that draw some, perhaps much later, count that much less.
    // Each one of his who draws every turn brings the end nearer.
    private const int ENDING_PILE = 8, FASTER = 4;
    private const double DRAIN = 8;

    /// <summary>What a play has to bring.</summary>
    public const double GAIN = 0.05;

    /// <summary>What a spell has to do.</summary>
    public const double EFFECT = 2;

    /// <summary>Between two good plays the cheaper one leaves more for others.</summary>
    public const double PRICE = 0.6;

    /// <summary>What a play of a small purpose loses beside others, or one whose creature dies alone.</summary>
    public const double ASIDE = 4;

    /// <summary>The same for a play without any purpose, which also has to bring that much more.</summary>
    private const double AIMLESS = 8;

    // Of two rows that are as good, the one where fewer of his own go before him: each further one counts that much more.
    private const double FOLLOWING = 1.5;

    /// <summary>Attack and life of a strong guard of the last true relic.</summary>
    public const int STRONG = 8;

    /// <summary>With so many cards in the hand one more or less is nothing.</summary>
    public const int PLENTY = 7;

    // For who may fall to a trap that everybody sees ahead of him, with no more life than this.
    private const double WARNED = 2;
    private const int WEAK = 4;

    // For each point that he costs and each such trap: the first to step on one is somebody cheap, unless there is no other way to win.
    private const double DEAR = 0.7;

    // For a blow that does what a guard may do later.
    private const double SURE = 6;

    // For who takes the blows for a true relic, beside other charges.
    private const double SHIELDING = 3;

    // What may be lost by a play when points would lapse: hardly more than what the card counts for in the hand, and less than that where it is of no use.
    private const double SPARE = -6, USELESS = -2.5;

    // The same for a creature in a row that matters, where it will have its turn, and for a spell without a target.
    private const double QUEUED = -9;

    // What makes even a scratch worth it, since somebody else wins his duel by it; and the same of a free one.
    public const double MUCH = 6;
    private const double FREE = 3;

    // What makes up for one of his own.
    private const double MUCH_BETTER = 30;

    // So much life a blow has to take that fells nobody.
    private const int WOUNDS = 5;

    // What stands open today may be guarded tomorrow: a relic that falls in this turn, and one that everybody knows to be true.
    private const double AT_ONCE = 7, FOR_SURE = 30, SOON = 5;

    // A chance to win at once.
    private const double LAST_ONE = 60;

    // Each point of life of the last relic.
    private const double LAST_BLOW = 6;

    // Who holds up his own creature looks clumsy, even where it costs little, unless the new one is that much stronger and hardly slower.
    private const double CLUMSY = 20, FAR_STRONGER = 1.5;
    private const int FAR_FASTER = 3;

    // For a true relic that nobody reaches. One that also outlasts the cards which the rival is known to hold counts as many times as there are rows.
    private const double OUT_OF_REACH = 8;

    // For a last relic that isn't even struck, beside one that nobody reaches.
    private const int SPARED = 2;

    // Whoever is careful overlooks cards instead of slipping, for a whole turn. It costs much, so there are fewer of them than slips.
    private const double OVERLOOKED = 0.5;

    // What a blow has to do that brings another card.
    private const double GIFT = 9;

    // Nobody is pushed far who has made no more steps.
    private const int AT_HOME = 2;

    // A blow that costs so much has to hurt, and isn't for anybody with so little attack and life.
    private const int DEAR_BLOW = 3, CRUMB = 4;

    /// <summary>A relic that takes more strikes than that is in no danger yet.</summary>
    public const int LONG = 3;

    private const int ALWAYS = 100;

    // In the first half of a fight some spells would tell which relics are true.
    private const int SECRET_TURNS = 9;

    public ComputerIdeas Ideas => ideas;

    public ComputerForesight Foresight => foresight;

    public ComputerOutlook Idle => idle;

    /// <summary>How often in 100 another sensible play will do.</summary>
    public int Slips { get; init; }

    /// <summary>Whether it will do this time.</summary>
    public bool IsSlip { get; init; }

    /// <summary>The next cards may be lost.</summary>
    public bool IsHandFull => player.Hand.Count >= fight.Options.HandLimit - 1;

    /// <summary>Everybody would see that he lets points lapse with many cards in his hand, or plays nothing at all.</summary>
    public bool IsPassSeen => player.ActionPoints >= VERY_MANY && (player.Hand.Count >= MANY_CARDS || player.ActionPoints == player.TurnPoints);

    public Judged Judge(Idea idea)
    {
        var outlook = foresight.Of(idea);
        var purpose = outlook.IsTamed && !GuardsLast(idea) && !outlook.SoonTaken!.Any(row => ideas.IsOnlyGoal(row) && !idle.SoonTaken!.Contains(row)) ? Purpose.None : ideas.PurposeOf(idea);
        // Who is struck down was worth it, unless he would only have sat there, or walked where nothing is left.
        if (purpose != Purpose.Plain && IsKill(idea, outlook) && !(idea.Aim.Piece is Summon s && (s.Sits || (fight.RelicsOf(player)[s.Cell.Y].IsGone && fight.RelicsOf(player.Opponent)[s.Cell.Y].IsGone))))
            purpose++;
        // Wherever somebody stands who strengthens another: he breaks a relic by it that may be true.
        if (FindTaken(outlook).Any())
            purpose = Purpose.Plain;
        bool isClumsy = IsClumsy(idea, outlook);
        double gain = GainOf(outlook) - (isClumsy ? CLUMSY : 0) - (purpose == Purpose.None && !IsHandFull ? AIMLESS : 0) - (IsDrain(idea.Card) ? DRAIN : 0) + (IsSure(idea, outlook) ? SURE : 0);
        bool shields = Shields(idea), isLost = outlook.IsThrownAway && !foresight.HasOneLeft && !shields, diesAlone = isLost && outlook.Fallen <= idle.Fallen;
        int before = idea.Card.Data is SummonCardData ? ideas.CountOwnAhead(idea.Aim.Cell!.Value) : 0;
        // Before a worn relic two are better than one who runs to meet whoever comes.
        bool isInTheWay = outlook.HeldUp != null && (isClumsy || !(idea.Aim.Cell is { } spot && ideas.IsTrue(spot.Y) && ideas.IsWorn(spot.Y) && ideas.HasRivalAhead(spot)));
        double drawback = (isInTheWay || (purpose == Purpose.None && IsHandFull) ? AIMLESS : purpose != Purpose.Plain ? ASIDE : 0) + (diesAlone ? ASIDE : isLost ? EFFECT : 0) + FOLLOWING * before * (before + 1) / 2;
        // All the more if the other one would strike now.
        if (isInTheWay && outlook.HeldUp is { Strikes: true, IsSick: false })
            drawback += ASIDE;
        if (idea.Card.Data is SummonCardData { Life: var life } && !idea.Card.IsRooted && !IsGuard(idea) && ideas.CountTrapsAhead(idea.Aim.Cell!.Value) is > 0 and var traps)
            drawback += (life <= WEAK ? WARNED : 0) + (ideas.IsOnlyGoal(idea.Aim.Cell!.Value.Y) ? 0 : DEAR * traps * fight.Costs.Of(idea.Card));
        // Who stays for good where others arrive leaves them one cell less. One does little harm, and a guard is needed.
        if (idea.Card.IsRooted && player.SpawnColumns == 1 && !IsGuard(idea))
            drawback += ASIDE * fight.SummonsOf(player).Count(s => s.Sits && player.StepsTo(s.Cell.X) <= player.SpawnColumns);
        // Behind who hardly walks all others wait on their way to a relic, and the faster ones behind anybody slower.
        if (idea is { Card.Data: SummonCardData { MovementPoint: var steps }, Aim.Cell: { } cell } && !idea.Card.IsRooted && ideas.MayBeTrue(cell.Y) && !IsGuard(idea))
            drawback += ASIDE * ((steps == 1 ? 1 : 0) + ideas.CountFasterBehind(cell, steps) + (ideas.HasSlowerAhead(cell, steps) ? 1 : 0));
        // The great blows are for great ones, and for whoever comes near a true relic.
        if ((idea.Card.IsBlow || idea.Card.Dismisses) && idea.Rival is { } struck && !(ideas.IsTrue(struck.Cell.Y) && HasComeNear(struck)))
            drawback += Math.Max(0, fight.Costs.Of(idea.Card) - (struck.Attack + struck.Life) / 2.0 - 1);
        // Any small one would do for who hardly lives.
        if (IsDearBlow(idea.Card) && idea.Aim.Piece.HardlyLives && idea.Aim.Piece!.Side != player)
            drawback += ASIDE;
        // And for who is warded.
        if (IsBubble(idea, outlook))
            drawback += CLUMSY;
        // Who stands at a true relic is struck or sent home before it falls.
        if (((idea.Card.IsBlow && outlook.FellsAim) || idea.Card.Does(RuleEffect.Recall)) && idea.Rival is { } gnawer && IsGnawing(gnawer))
            drawback -= ASIDE;
        // Whom everybody sees come for the last relic is the first of them.
        if (foresight.HasOneLeft && IsDearBlow(idea.Card) && idea.Rival is { } last && ideas.IsTrue(last.Cell.Y)
            && fight.SummonsOf(player.Opponent).Exists(s => s is { Strikes: true, Walks: true } && (s.Attack >= last.Attack || HasComeNear(s)) && s.Cell.Y == last.Cell.Y && player.StepsTo(s.Cell.X) < player.StepsTo(last.Cell.X) && !idle.Dying!.Contains(s.Card!.Number)))
            drawback += ASIDE;
        // Who needs some peace to be of use doesn't go to meet a rival.
        if (idea.Card.NeedsPeace && !GuardsLast(idea) && ideas.HasRivalAhead(idea.Aim.Cell!.Value))
            drawback += MUCH;
        // With one true relic left the false ones don't matter any more, though they bring the rival a column.
        if (foresight.HasOneLeft && idea.Card.Data is SummonCardData or AoeCardData { AoeType: AoeType.Trap } && !ideas.MayBeTrue(idea.Aim.Cell!.Value.Y) && !ideas.IsTrue(idea.Aim.Cell.Value.Y))
            drawback += ASIDE;
        // Nobody steps in the way of a stronger one who is only on his way home.
        if (idea.Aim.Cell is { } way && fight.RelicsOf(player)[way.Y].IsGone && IsOutmatched(idea))
            drawback += ASIDE;
        // Who is sent home comes back whole, but hardly ever out of the pile.
        if (idea.Card.Does(RuleEffect.Recall) && !idea.Card.Dismisses && idea.Rival is { } wounded)
            drawback += wounded.FullLife - wounded.Life;
        // Strength for all that hardly anybody is there to use.
        if (idea.Card.Cheers && CountStrikers() <= (foresight.HasOneLeft ? 2 : 1))
            drawback += AIMLESS;
        // Whoever would have fallen lives on by it.
        drawback += ASIDE * idle.Dying!.Count(n => !outlook.Dying!.Contains(n));
        // Nobody leaves a prism of his own to others.
        if (idea.Card.Data is SummonCardData && fight.AreaAt(idea.Aim.Cell!.Value) is { Data.AoeType: AoeType.Prism })
            drawback -= EFFECT;
        // Who drives somebody back as he comes waits for somebody to drive.
        if (idea.Card.Data is SummonCardData && idea.Card.Rules.Any(static r => r is { When: RuleMoment.Arrives, Do: RuleEffect.Push }) && !ideas.HasWalkerAhead(idea.Aim.Cell!.Value, AT_HOME))
            drawback += ASIDE;
        // Who sends others off comes after other cards as long as nobody is there, and rather not where he stands in somebody's way.
        if (idea.Card.Rallies && fight.SummonsOf(player).FindAll(static s => s.Walks) is var others && (others.Count == 0
            || others.Exists(s => s.Cell.Y == idea.Aim.Cell!.Value.Y && player.StepsTo(idea.Aim.Cell.Value.X) - player.StepsTo(s.Cell.X) is > 0 and var steps && steps <= s.Movement)))
            drawback += AIMLESS;
        if (idea.Card.Data is SummonCardData && ideas.IsBesideBurst(idea.Aim.Cell!.Value))
            drawback += ASIDE;
        // All of the reserve is gone then, also what nobody else can use.
        if (idea.NeedsReserve && player.ActionPoints + player.Reserve - fight.Costs.Of(idea.Card) is > 0 and var rest && !player.Hand.Exists(c => c != idea.Card && fight.Costs.Of(c) <= rest))
            drawback += EFFECT / 2 * Math.Min(rest, player.Reserve);
        // Towards a true relic before which nobody stands, if he is needed nowhere else.
        if (idle.Reached.Count == 0 && !idle.IsDefeated && idea is { Card.Data: SummonCardData { MovementPoint: >= FAR_FASTER }, Aim.Cell: { } open } && outlook is { Stays: false, Strength: > 0 } && ideas.IsKnown(open.Y) && !ideas.HasRivalIn(open.Y))
            drawback -= Math.Max(EFFECT, fight.RelicsOf(player.Opponent)[open.Y].FullLife - fight.RelicsOf(player.Opponent)[open.Y].Life);
        // Who flies there in one turn finds nobody in his way.
        if (idle.Reached.Count == 0 && idea is { Card.Data: SummonCardData { MovementPoint: >= FLYING }, Aim.Cell: { } free } && ideas.MayBeTrue(free.Y) && !ideas.HasRivalIn(free.Y) && !ideas.HasTrapAhead(free))
            drawback -= EFFECT;
        if (ideas.HasOnlyGoal)
            drawback -= LAST_BLOW * Math.Max(0, idle.ToWin - outlook.ToWin);
        // Nobody leaves the last relic to a surprise.
        if (foresight.HasOneLeft && idle.Falling.Count > 0 && idea.Card.Data is SummonCardData && outlook.Arrived is { } arrived && arrived != idea.Card.Number)
            drawback += ASIDE;
        // Who has nothing to do there rather stands before a true relic.
        if (purpose == Purpose.None && idea.Card.Data is SummonCardData && !ideas.IsTrue(idea.Aim.Cell!.Value.Y))
            drawback += EFFECT;
        // A shield and who never leaves are rather for a true relic, also while he keeps secret which ones are.
        var guarded = idea.Card.Does(RuleEffect.Guard) ? idea.SecondAim?.Piece as Relic : idea.Card.IsRooted ? fight.RelicsOf(player)[idea.Aim.Cell!.Value.Y] : null;
        // Who takes the blows for a relic does so for the more worn one.
        if (idea.Card.Does(RuleEffect.Guard) && guarded is { IsTrue: true, IsGone: false })
            drawback -= GAIN * (guarded.FullLife - guarded.Life);
        // One who never leaves is enough for a row, unless somebody comes for a true relic.
        if (idea.Card.IsRooted && !IsGuard(idea) && fight.SummonsOf(player).Exists(s => s.Sits && s.Cell.Y == idea.Aim.Cell!.Value.Y))
            drawback += ASIDE;
        // To strike down somebody far dearer by standing in his way.
        if (idea.Card.Data is SummonCardData && fight.SummonsOf(player.Opponent).Exists(s => outlook.Dying!.Contains(s.Card!.Number) && !idle.Dying!.Contains(s.Card.Number) && s.Card.Cost > fight.Costs.Of(idea.Card) + 1))
            drawback -= ASIDE;
        // Everybody knows who may strike as he comes, and keeps him away from a true relic.
        if (idea.Card.Data is SummonCardData && idea.Card.Waits && ideas.IsExposed(idea.Aim.Cell!.Value))
            drawback -= ASIDE;
        // Who arrives far ahead is there sooner.
        if (idea is { Card.Data: AoeCardData { AoeType: AoeType.Bush }, Aim.Cell: { } bush })
            drawback -= GAIN * player.StepsTo(bush.X);
        double choice = shields ? SHIELDING : guarded is { IsTrue: true, IsGone: false } ? GAIN
            // A wrong place costs something, rather than that the right one brings him before better cards.
            : idea.Card.IsRooted ? -EFFECT / 2 : IsOutmatched(idea) ? -GAIN
            : idea is { Card.Data: SummonCardData or AoeCardData { AoeType: AoeType.Trap }, Aim.Cell: { } home } && ideas.IsTrue(home.Y)
                ? RateHome(fight.RelicsOf(player)[home.Y], isTrap: idea.Card.Data is AoeCardData) : 0;
        return new(idea, outlook, purpose, gain, gain - PRICE * fight.Costs.Of(idea.Card) - drawback + choice, RateSafety(outlook));
    }

    /// <summary>Of two places that are as good, the one before a true relic, above all if everybody knows it. Until then a guard would tell it, but traps lie before false ones, too.</summary>
    private static double RateHome(Relic home, bool isTrap)
        => home is { IsTrue: true, IsRevealed: true } ? (isTrap ? EFFECT / 2 : GAIN) : home.IsTrue && isTrap ? GAIN : GAIN / 2;

    private int CountStrikers() => fight.SummonsOf(player).Count(static s => s is { CanStrike: true, Walks: true });

    /// <summary>The first whom he meets there would strike him down and live on.</summary>
    private bool IsOutmatched(Idea idea)
        => idea is { Card.Data: SummonCardData { Attack: var attack, Life: var life }, Aim.Cell: { } cell } && !idea.Card.IsRooted
            && ideas.FirstRivalAhead(cell) is { Strikes: true } first
            && first.Attack >= life && attack < first.Life + first.Armor;

    /// <summary>Strikes down who comes for the last true relic, or breaks another one now. A guard may do that too, unless he is gone by then.</summary>
    public bool IsSure(Idea idea, ComputerOutlook outlook)
        => idea.Card.IsBlow && outlook.FellsAim && idea.Rival is { } s && HasComeNear(s) && (foresight.HasOneLeft || idle.Falling.Contains(s.Cell.Y))
            && fight.RelicsOf(player)[s.Cell.Y] is { IsTrue: true, IsGone: false } && !ideas.HasRivalBehind(s.Cell)
            // His own side's areas are enough for whoever is gone before he gets there.
            && (idle.Reached.Contains(s.Cell.Y) || !idle.Dying!.Contains(s.Card!.Number) || (ideas.HasStrikerFor(s) && !(IsDearBlow(idea.Card) && s.HardlyLives)))
            // Any guard will do for who would need so many strikes.
            && !(fight.Costs.Of(idea.Card) >= VERY_MANY && fight.RelicsOf(player)[s.Cell.Y].Life > LONG * s.Attack);

    /// <summary>
    /// Takes the blows for a true relic before which a rival stands, or soon will. In the way of such a rival he would fall first, and the relic be struck all the same.
    /// </summary>
    private bool Shields(Idea idea)
        => idea.Card.Does(RuleEffect.Guard) && idea.SecondAim?.Piece is Relic { IsTrue: true } relic && relic.Owner == player && idle.Reached.Contains(relic.Cell.Y)
            && idea.Aim.Cell is { } place && !IsMet(place);

    /// <summary>A rival gets to whoever comes there at his next walk.</summary>
    private bool IsMet(Cell place) => fight.SummonsOf(player.Opponent).Exists(s => s.Strikes && s.Cell.Y == place.Y
        && player.StepsTo(s.Cell.X) - player.StepsTo(place.X) is var steps && steps > 0 && steps <= (s.Walks ? s.Movement : 0) + (s.Range?.Max ?? 1));

    /// <summary>
    /// Only a few turns are left, or the other one, who has more cards after that draw, could wait for the end of the pile. Who holds nothing else draws all the same.
    /// </summary>
    public bool EmptiesPile(Judged draw)
        => player.Pile.Count <= (player.Hand.Count > 1 && draw.Outlook.Pile < player.Opponent.Pile.Count ? ENDING_PILE : LAST_TURNS + 1);

    /// <summary>A creature that draws, now or later, when the pile is short.</summary>
    public bool IsDrain(FightCard card)
        => card.Data is SummonCardData && player.Pile.Count > 0 && player.Pile.Count <= ENDING_PILE + FASTER * fight.SummonsOf(player).Count(static s => !s.IsSilenced && s.Card!.DrawsEachTurn)
            && card.Rules.Any(static r => r.Do == RuleEffect.Draw);

    /// <summary>A creature that draws when only a few turns are left, or would be after it.</summary>
    public bool TakesLastCards(FightCard card)
        => IsDrain(card) && player.Pile.Count < LAST_TURNS + card.Rules.Sum(static r => r.Do != RuleEffect.Draw ? 0 : r.Value is ConstIntegerValue many ? many.Value : 1);

    /// <summary>What is better than by ending the turn at once, with what becomes of the true relics.</summary>
    public double GainOf(ComputerOutlook outlook)
    {
        double taken = RateFallen(idle, outlook) - RateFallen(outlook, idle);
        double reach = IsSlip ? 0 : OUT_OF_REACH * (RateReach(outlook) - RateReach(idle));
        // A known true relic that falls in the next turn is nearly as good.
        int soon = outlook.SoonTaken!.Count(row => !idle.SoonTaken!.Contains(row) && !outlook.Taken!.Contains(row) && ideas.IsKnown(row));
        return outlook.Worth - idle.Worth + taken + reach + SOON * soon;
    }

    /// <summary>The rows whose relics may be true and break in this turn by the play.</summary>
    public IEnumerable<int> FindTaken(ComputerOutlook outlook) => FindTaken(idle, outlook);

    /// <summary>The same for those that break in one case, but not in the other.</summary>
    private IEnumerable<int> FindTaken(ComputerOutlook without, ComputerOutlook with) => with.Taken!.Where(row => !without.Taken!.Contains(row) && ideas.MayBeTrue(row));

    private double RateFallen(ComputerOutlook without, ComputerOutlook with)
    {
        var taken = FindTaken(without, with).ToList();
        return taken.Sum(row => AT_ONCE + (ideas.IsCertain(row) ? FOR_SURE : 0)) + (taken.Count == 0 ? 0 : LAST_ONE * ChanceToWin(with));
    }

    /// <summary>How likely those that fall are all true ones which are left, as far as one can know.</summary>
    private double ChanceToWin(ComputerOutlook outlook)
    {
        var left = fight.RelicsOf(player.Opponent).Where(static r => !r.IsGone).ToList();
        int truths = left.Count(static r => r is { IsTrue: true, IsRevealed: false }), hidden = left.Count(static r => !r.IsRevealed);
        if (truths == 0 || left.Exists(r => r is { IsTrue: true, IsRevealed: true } && !outlook.Taken!.Contains(r.Cell.Y)))
            return 0;
        int taken = left.Count(r => !r.IsRevealed && outlook.Taken!.Contains(r.Cell.Y));
        double chance = 1;
        for (int i = 0; i < truths; i++)
            chance *= Math.Max(0, taken - i) / (double)(hidden - i);
        return chance;
    }

    /// <summary>
    /// To hold up one's own, but for a far stronger one who goes himself, and for a guard no weaker than the other who meets a rival before a true relic,
    /// if the other wouldn't have struck anybody. Whoever helps to break a relic by it may do so.
    /// </summary>
    private bool IsClumsy(Idea idea, ComputerOutlook outlook)
    {
        if (outlook.HeldUp is not { } own || idea.Aim.Cell is not { } cell || FindTaken(outlook).Any())
            return false;
        // Who hits a known true relic from there needn't get past him.
        if (outlook.ToWin < idle.ToWin && ideas.IsKnown(cell.Y) && idea.Card.Shoots)
            return false;
        // He would only have walked away from the last relic, or hurt nobody more than where he stands, and nobody else is there. But who goes for a known true one goes on.
        if (!(own.Strikes && ideas.IsKnown(cell.Y)) && foresight.HasOneLeft && idle.Guard < idle.Threat && ideas.IsTrue(cell.Y) && (outlook.RivalLifeNow <= idle.RivalLifeNow || outlook.RivalLife <= idle.RivalLife))
            return false;
        // Before the last relic two are better than one who runs to meet whoever comes, if it does that much.
        if (foresight.HasOneLeft && ideas.IsTrue(cell.Y) && !ideas.HasRivalBehind(cell) && outlook.Worth > idle.Worth + MUCH_BETTER / 2 && !SparesRival(outlook))
            return false;
        // Nothing is left there to go for, and the last relic would be left alone.
        if (foresight.HasOneLeft && ideas.IsTrue(cell.Y) && fight.RelicsOf(player.Opponent)[cell.Y].IsGone && !ideas.HasRivalAhead(cell))
            return false;
        // Who hardly walks waits no longer for one who does.
        if (own.IsSlow && !outlook.Stays)
            return false;
        int strength = Math.Max(idea.Card.Strength, outlook.Strength), others = own.Attack + own.Life;
        bool isSlower = idea.Card.Data is SummonCardData data && own.Movement - data.MovementPoint >= FAR_FASTER;
        return (outlook.Stays || isSlower || strength < FAR_STRONGER * others)
            && (strength < others || outlook.RivalLifeNow > idle.RivalLifeNow || !ideas.IsTrue(cell.Y) || !player.IsInHalf(cell) || !ideas.HasRivalAhead(cell));
    }

    /// <summary>Whom it holds up would strike down or wound somebody worth more than himself on the way to the last relic. The next turn isn't too late for a guard.</summary>
    private bool SparesRival(ComputerOutlook outlook)
        => idle.Kept > 0 && outlook.Kept <= idle.Kept && outlook.HeldUp is { Strikes: true } own && outlook.Threat - idle.Threat > own.Attack + own.Life
            // But where he would only leave the relic alone, both together hold out, or at least somebody stronger where it is lost otherwise.
            && (idle.Guard >= idle.Threat || outlook.Lead < idle.Lead + (idle.IsDefeated && outlook.Strength > own.Attack + own.Life ? 1 : STRONG));

    /// <summary>Two for each relic that outlasts the rival's next walk, and one for a fight that his second one won't decide: until then there is another turn.</summary>
    public int CountSaved(ComputerOutlook outlook) => 2 * (foresight.HasOneLeft ? Math.Min(outlook.Kept, 1) : outlook.Kept) + (!idle.IsDefeated || outlook.IsHeld ? 1 : 0);

    /// <summary>First the relics that are saved. But for a slip, then those that are out of reach.</summary>
    public int RateSafety(ComputerOutlook outlook) => fight.Options.Rows * fight.Options.Rows * CountSaved(outlook) + (IsSlip ? 0 : RateReach(outlook));

    /// <summary>First the true relics that outlast the rival's known cards too, then those that nobody will break before long; the last one also counts if nobody reaches or strikes it.</summary>
    private int RateReach(ComputerOutlook outlook) => fight.Options.Rows * outlook.KeptAtWorst - (foresight.HasOneLeft ? outlook.Reached : outlook.Pressed).Count + (outlook.IsSpared ? SPARED : 0);

    /// <summary>Before the last relic anybody will do as long as its guards are weaker than who comes for it.</summary>
    private bool GuardsLast(Idea idea)
        => foresight.HasOneLeft && idle.Guard < STRONG + idle.Threat && IsGuard(idea);

    /// <summary>Stands between a true relic and a rival who may come for it.</summary>
    public bool IsGuard(Idea idea)
        => idea is { Card.Data: SummonCardData, Aim.Cell: { } cell } && idea.Card.Waits && ideas.IsTrue(cell.Y) && ideas.HasRivalAhead(cell) && !ideas.HasRivalBehind(cell);

    /// <summary>A blow that only takes a ward off.</summary>
    public static bool IsWarded(Idea idea) => idea.Card.IsBlow && idea.Aim.Piece is Mortal m && m.Has(SummonProperty.Aegrin);

    /// <summary>What is dear for whom it can't hurt: any other blow would take the ward as well.</summary>
    private bool IsBubble(Idea idea, ComputerOutlook outlook) => IsDearBlow(idea.Card) && IsWarded(idea) && idea.Aim.Piece!.Side != player && !outlook.Fells && outlook.ToWin >= idle.ToWin;

    public bool HasComeNear(Summon s) => s.Strikes && player.IsInHalf(s.Cell);

    /// <summary>Stands at a true relic, which he will break before long.</summary>
    private bool IsGnawing(Summon s)
        => s.Strikes && player.StepsTo(s.Cell.X) == 1 && fight.RelicsOf(player)[s.Cell.Y] is { IsTrue: true, IsGone: false } relic && relic.Life <= LONG * s.Attack;

    /// <summary>Somebody who would live otherwise.</summary>
    public bool IsKill(Idea idea, ComputerOutlook outlook) => idea.Card.IsBlow && outlook.Fells && outlook.Fallen > idle.Fallen;

    /// <summary>Frees a place where own creatures arrive of a rival.</summary>
    public bool ThrowsOut(Judged play) => !play.IsCreature && play.Idea.Rival is { } s && player.StepsTo(s.Cell.X) <= player.SpawnColumns
        && (play.Card.Does(RuleEffect.Recall) || play.Card.Does(RuleEffect.Push) || play.Outlook.FellsAim);

    /// <summary>A dear blow of which most goes to armour.</summary>
    public bool BouncesOff(Judged play) => IsDearBlow(play.Card) && !play.Outlook.FellsAim && play.Idea.Aim.Piece is Summon { Armor: > MANY };

    /// <summary>Also one that puts a rival back into his pile.</summary>
    private bool IsDearBlow(FightCard card) => fight.Costs.Of(card) >= DEAR_BLOW && (card.IsBlow || card.Dismisses);

    /// <summary>A free card does little, but one more would be lost to a full hand.</summary>
    public bool MakesRoom(Judged play) => IsHandFull && IsFree(play.Card);

    public bool IsFree(FightCard card) => fight.Costs.Of(card) == 0 && card.Data.SecondaryCosts.Count == 0;

    /// <summary>For this whole turn, but not one that the opponent knows him to hold.</summary>
    public bool Overlooks(FightCard card) => Slips <= ComputerSkill.CAREFUL && !card.IsShown
        && new FightThrows((ulong)((card.Data.Id.Value + card.Number) * ALWAYS + player.Turn)).Below(ALWAYS) < OVERLOOKED * Slips;

    /// <summary>Who loses by an empty pile doesn't empty it sooner.</summary>
    public bool Brings(Judged play) => (play.Card.Draws || play.Card.Rules.Any(static r => r is { When: RuleMoment.Arrives, Do: RuleEffect.Draw })) && play.Outlook.IsFruitful
        && (play.Outlook.Pile > (idle.Kept == 0 ? 0 : LAST_TURNS - 1) || play.Card.Rules.All(static r => r.Do != RuleEffect.Draw));

    public bool CanPayBoth(Judged one, Judged other, bool withReserve = false)
        => fight.Costs.Of(one.Card) + fight.Costs.Of(other.Card) <= player.ActionPoints + (withReserve ? player.Reserve : 0);
}
