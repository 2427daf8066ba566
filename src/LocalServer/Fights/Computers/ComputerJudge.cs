using com.corvane.zep.data;
using Corvane.ZEP.LocalServer.Fights.Refereeing;
using Corvane.ZEP.Rules;
using static Corvane.ZEP.LocalServer.Fights.Computers.ComputerIdeas;

namespace Corvane.ZEP.LocalServer.Fights.Computers;

/// <summary>What the computer thinks of each play in one moment: what it brings, whether it would look like a mistake, and whether it is worth its points.</summary>
/// <param name="fight">The fight.</param>
/// <param name="player">In whose place it thinks.</param>
/// <param name="ideas">What is seen at a glance.</param>
/// <param name="foresight">What comes of a play.</param>
/// <param name="idle">What comes of ending the turn at once.</param>
internal sealed class ComputerJudge(Fight fight, FightPlayer player, ComputerIdeas ideas, ComputerForesight foresight, ComputerOutlook idle)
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

    // Any blow would do for who has no more life than this.
    private const int SCRAPS = 2;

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
        if (purpose != Purpose.Plain && IsKill(idea, outlook) && !(idea.Aim.Piece is Summon s && (Sits(s) || (fight.RelicsOf(player)[s.Cell.Y].IsGone && fight.RelicsOf(player.Opponent)[s.Cell.Y].IsGone))))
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
        if (idea.Card.Data is SummonCardData { Life: var life } && !IsRooted(idea.Card) && !IsGuard(idea) && ideas.CountTrapsAhead(idea.Aim.Cell!.Value) is > 0 and var traps)
            drawback += (life <= WEAK ? WARNED : 0) + (ideas.IsOnlyGoal(idea.Aim.Cell!.Value.Y) ? 0 : DEAR * traps * fight.Costs.Of(idea.Card));
        // Who stays for good where others arrive leaves them one cell less. One does little harm, and a guard is needed.
        if (IsRooted(idea.Card) && player.SpawnColumns == 1 && !IsGuard(idea))
            drawback += ASIDE * fight.SummonsOf(player).Count(s => Sits(s) && player.StepsTo(s.Cell.X) <= player.SpawnColumns);
        // Behind who hardly walks all others wait on their way to a relic, and the faster ones behind anybody slower.
        if (idea is { Card.Data: SummonCardData { MovementPoint: var steps }, Aim.Cell: { } cell } && !IsRooted(idea.Card) && ideas.MayBeTrue(cell.Y) && !IsGuard(idea))
            drawback += ASIDE * ((steps == 1 ? 1 : 0) + ideas.CountFasterBehind(cell, steps) + (ideas.HasSlowerAhead(cell, steps) ? 1 : 0));
        // The great blows are for great ones, and for whoever comes near a true relic.
        if ((IsBlow(idea.Card) || Dismisses(idea.Card)) && idea.Aim.Piece is Summon struck && struck.Owner != player && !(ideas.IsTrue(struck.Cell.Y) && HasComeNear(struck)))
            drawback += Math.Max(0, fight.Costs.Of(idea.Card) - (struck.Attack + struck.Life) / 2.0 - 1);
        // Any small one would do for who hardly lives.
        if (IsDearBlow(idea.Card) && HardlyLives(idea.Aim.Piece) && idea.Aim.Piece!.Side != player)
            drawback += ASIDE;
        // And for who is warded.
        if (IsBubble(idea, outlook))
            drawback += CLUMSY;
        // Who stands at a true relic is struck or sent home before it falls.
        if (((IsBlow(idea.Card) && outlook.FellsAim) || Does(idea.Card, RuleEffect.Recall)) && idea.Aim.Piece is Summon gnawer && gnawer.Owner != player && IsGnawing(gnawer))
            drawback -= ASIDE;
        // Whom everybody sees come for the last relic is the first of them.
        if (foresight.HasOneLeft && IsDearBlow(idea.Card) && idea.Aim.Piece is Summon last && last.Owner != player && ideas.IsTrue(last.Cell.Y)
            && fight.SummonsOf(player.Opponent).Exists(s => s is { Strikes: true, Walks: true } && (s.Attack >= last.Attack || HasComeNear(s)) && s.Cell.Y == last.Cell.Y && player.StepsTo(s.Cell.X) < player.StepsTo(last.Cell.X) && !idle.Dying!.Contains(s.Card!.Number)))
            drawback += ASIDE;
        // Who needs some peace to be of use doesn't go to meet a rival.
        if (NeedsPeace(idea.Card) && !GuardsLast(idea) && ideas.HasRivalAhead(idea.Aim.Cell!.Value))
            drawback += MUCH;
        // With one true relic left the false ones don't matter any more, though they bring the rival a column.
        if (foresight.HasOneLeft && idea.Card.Data is SummonCardData or AoeCardData { AoeType: AoeType.Trap } && !ideas.MayBeTrue(idea.Aim.Cell!.Value.Y) && !ideas.IsTrue(idea.Aim.Cell.Value.Y))
            drawback += ASIDE;
        // Nobody steps in the way of a stronger one who is only on his way home.
        if (idea.Aim.Cell is { } way && fight.RelicsOf(player)[way.Y].IsGone && IsOutmatched(idea))
            drawback += ASIDE;
        // Who is sent home comes back whole, but hardly ever out of the pile.
        if (Does(idea.Card, RuleEffect.Recall) && !Dismisses(idea.Card) && idea.Aim.Piece is Summon wounded && wounded.Owner != player)
            drawback += wounded.FullLife - wounded.Life;
        // Strength for all that hardly anybody is there to use.
        if (Cheers(idea.Card) && CountStrikers() <= (foresight.HasOneLeft ? 2 : 1))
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
        if (Rallies(idea.Card) && fight.SummonsOf(player).FindAll(static s => s.Walks) is var others && (others.Count == 0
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
        var guarded = Does(idea.Card, RuleEffect.Guard) ? idea.SecondAim?.Piece as Relic : IsRooted(idea.Card) ? fight.RelicsOf(player)[idea.Aim.Cell!.Value.Y] : null;
        // Who takes the blows for a relic does so for the more worn one.
        if (Does(idea.Card, RuleEffect.Guard) && guarded is { IsTrue: true, IsGone: false })
            drawback -= GAIN * (guarded.FullLife - guarded.Life);
        // One who never leaves is enough for a row, unless somebody comes for a true relic.
        if (IsRooted(idea.Card) && !IsGuard(idea) && fight.SummonsOf(player).Exists(s => Sits(s) && s.Cell.Y == idea.Aim.Cell!.Value.Y))
            drawback += ASIDE;
        // To strike down somebody far dearer by standing in his way.
        if (idea.Card.Data is SummonCardData && fight.SummonsOf(player.Opponent).Exists(s => outlook.Dying!.Contains(s.Card!.Number) && !idle.Dying!.Contains(s.Card.Number) && s.Card.Cost > fight.Costs.Of(idea.Card) + 1))
            drawback -= ASIDE;
        // Everybody knows who may strike as he comes, and keeps him away from a true relic.
        if (idea.Card.Data is SummonCardData && Waits(idea.Card) && ideas.IsExposed(idea.Aim.Cell!.Value))
            drawback -= ASIDE;
        // Who arrives far ahead is there sooner.
        if (idea is { Card.Data: AoeCardData { AoeType: AoeType.Bush }, Aim.Cell: { } bush })
            drawback -= GAIN * player.StepsTo(bush.X);
        double choice = shields ? SHIELDING : guarded is { IsTrue: true, IsGone: false } ? GAIN
            // A wrong place costs something, rather than that the right one brings him before better cards.
            : IsRooted(idea.Card) ? -EFFECT / 2 : IsOutmatched(idea) ? -GAIN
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
        => idea is { Card.Data: SummonCardData { Attack: var attack, Life: var life }, Aim.Cell: { } cell } && !IsRooted(idea.Card)
            && ideas.FirstRivalAhead(cell) is { Strikes: true } first
            && first.Attack >= life && attack < first.Life + first.Armor;

    /// <summary>Strikes down who comes for the last true relic, or breaks another one now. A guard may do that too, unless he is gone by then.</summary>
    public bool IsSure(Idea idea, ComputerOutlook outlook)
        => IsBlow(idea.Card) && outlook.FellsAim && idea.Aim.Piece is Summon s && s.Owner != player && HasComeNear(s) && (foresight.HasOneLeft || idle.Falling.Contains(s.Cell.Y))
            && fight.RelicsOf(player)[s.Cell.Y] is { IsTrue: true, IsGone: false } && !ideas.HasRivalBehind(s.Cell)
            // His own side's areas are enough for whoever is gone before he gets there.
            && (idle.Reached.Contains(s.Cell.Y) || !idle.Dying!.Contains(s.Card!.Number) || (ideas.HasStrikerFor(s) && !(IsDearBlow(idea.Card) && HardlyLives(s))))
            // Any guard will do for who would need so many strikes.
            && !(fight.Costs.Of(idea.Card) >= VERY_MANY && fight.RelicsOf(player)[s.Cell.Y].Life > LONG * s.Attack);

    /// <summary>
    /// Takes the blows for a true relic before which a rival stands, or soon will. In the way of such a rival he would fall first, and the relic be struck all the same.
    /// </summary>
    private bool Shields(Idea idea)
        => Does(idea.Card, RuleEffect.Guard) && idea.SecondAim?.Piece is Relic { IsTrue: true } relic && relic.Owner == player && idle.Reached.Contains(relic.Cell.Y)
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
        => card.Data is SummonCardData && player.Pile.Count > 0 && player.Pile.Count <= ENDING_PILE + FASTER * fight.SummonsOf(player).Count(static s => !s.IsSilenced && DrawsEachTurn(s.Card!))
            && card.Rules.Any(static r => r.Do == RuleEffect.Draw);

    /// <summary>A creature that draws when only a few turns are left, or would be after it.</summary>
    public bool TakesLastCards(FightCard card)
        => IsDrain(card) && player.Pile.Count < LAST_TURNS + card.Rules.Sum(static r => r.Do != RuleEffect.Draw ? 0 : r.Value is ConstIntegerValue many ? many.Value : 1);

    private static bool DrawsEachTurn(FightCard card) => card.Rules.Any(static r => r is { When: RuleMoment.TurnStarts, Do: RuleEffect.Draw });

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
        if (outlook.ToWin < idle.ToWin && ideas.IsKnown(cell.Y) && Shoots(idea.Card))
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
        if (IsSlow(own) && !outlook.Stays)
            return false;
        int strength = Math.Max(StrengthOf(idea.Card), outlook.Strength), others = own.Attack + own.Life;
        bool isSlower = idea.Card.Data is SummonCardData data && own.Movement - data.MovementPoint >= FAR_FASTER;
        return (outlook.Stays || isSlower || strength < FAR_STRONGER * others)
            && (strength < others || outlook.RivalLifeNow > idle.RivalLifeNow || !ideas.IsTrue(cell.Y) || !player.IsInHalf(cell) || !ideas.HasRivalAhead(cell));
    }

    /// <summary>Whom it holds up would strike down or wound somebody worth more than himself on the way to the last relic. The next turn isn't too late for a guard.</summary>
    private bool SparesRival(ComputerOutlook outlook)
        => idle.Kept > 0 && outlook.Kept <= idle.Kept && outlook.HeldUp is { Strikes: true } own && outlook.Threat - idle.Threat > own.Attack + own.Life
            // But where he would only leave the relic alone, both together hold out, or at least somebody stronger where it is lost otherwise.
            && (idle.Guard >= idle.Threat || outlook.Lead < idle.Lead + (idle.IsDefeated && outlook.Strength > own.Attack + own.Life ? 1 : STRONG));

    public static int StrengthOf(FightCard card) => card.Data is SummonCardData data ? (card.Values?.Attack ?? data.Attack) + (card.Values?.Life ?? data.Life) : 0;

    /// <summary>Two for each relic that outlasts the rival's next walk, and one for a fight that his second one won't decide: until then there is another turn.</summary>
    public int CountSaved(ComputerOutlook outlook) => 2 * (foresight.HasOneLeft ? Math.Min(outlook.Kept, 1) : outlook.Kept) + (!idle.IsDefeated || outlook.IsHeld ? 1 : 0);

    /// <summary>First the relics that are saved. But for a slip, then those that are out of reach.</summary>
    public int RateSafety(ComputerOutlook outlook) => fight.Options.Rows * fight.Options.Rows * CountSaved(outlook) + (IsSlip ? 0 : RateReach(outlook));

    /// <summary>First the true relics that outlast the rival's known cards too, then those that nobody will break before long; the last one also counts if nobody reaches or strikes it.</summary>
    private int RateReach(ComputerOutlook outlook) => fight.Options.Rows * outlook.KeptAtWorst - (foresight.HasOneLeft ? outlook.Reached : outlook.Pressed).Count + (outlook.IsSpared ? SPARED : 0);

    /// <summary>Whatever it is worth, some plays look like mistakes to everybody, unless they may win at once or save a relic.</summary>
    /// <param name="play">The play.</param>
    /// <param name="mayHoldUp">Whether somebody of his own may have to wait for it.</param>
    public bool IsSane(Judged play, bool mayHoldUp = false)
    {
        var (idea, outlook) = (play.Idea, play.Outlook);
        bool saves = CountSaved(outlook) > CountSaved(idle), savesNow = saves && idle.Falling.Count > 0, fells = outlook.Fallen > idle.Fallen;
        bool isSafer = play.Safety > RateSafety(idle), isHarmless = outlook.RivalLife >= idle.RivalLife;
        bool wins = outlook.IsWon || (outlook.MayWin && !idle.MayWin);
        if (!wins && !mayHoldUp && SparesRival(outlook))
            return false;
        if (wins || IsBlowAtOwn(play) || (outlook.IsStillborn && !outlook.Fells && !saves && !DiesForCards()) || IsBlunder())
            return wins;
        return saves || !(IsFlooded() || (outlook.Wakes && !fells) || (outlook.Angers && outlook.Losses > idle.Losses) || (!isSafer && ideas.MayKillOwn(idea.Card))
            || (!isSafer && ((!mayHoldUp && play.Gain <= MUCH_BETTER && IsClumsy(idea, outlook)) || IsPlug() || ((outlook.IsBack || GoesHome(idea.Card)) && isHarmless)))
            || (TakesLastCards(idea.Card) && !isSafer && !outlook.SoonTaken!.Any(ideas.IsOnlyGoal)) || IsPassedOn() || IsScattered() || IsTrapped() || IsVainHaste() || IsRetreat() || IsGamble() || IsPause() || IsMartyr() || IsBubble(idea, outlook) || IsFalseAlarm() || IsBlownOff() || IsDesertion() || IsHasty() || IsAimless() || IsTelltale() || IsTripping() || IsSolo() || IsIdle() || IsLost() || IsTickle() || (!GuardsLast(idea) && IsWaste()) || IsInVain());

        // The hand has no room for what it brings, unless it does far more than that.
        bool IsFlooded() => outlook.Burnt > 0 && (DrawsFromPile(idea.Card) || play.Gain <= MUCH_BETTER / 2);

        static bool GoesHome(FightCard card) => card.Data is SummonCardData && card.Rules.Any(static r => r is { When: RuleMoment.TurnEnds, Do: RuleEffect.Recall });

        // Who is thrown further than where he arrives, on a trap that everybody sees, and strikes nobody down as he comes.
        bool IsTripping() => !outlook.Fells && outlook.Springs && outlook.Place != play.Cell && fight.AreaAt(play.Cell) == null;

        // To take somebody back before whom a rival would fall.
        bool IsRetreat() => !isSafer && outlook.Fallen < idle.Fallen && idea.Card.Data is SpellCardData && Does(idea.Card, RuleEffect.Recall) && idea.Aim.Piece is Summon own && own.Owner == player;

        // To hurry somebody on where nothing is left to take, and nobody falls by it.
        bool IsVainHaste() => !isSafer && !fells && idea.Card.Data is SpellCardData && Hurries(idea.Card) && idea.Aim.Piece is Summon own && own.Owner == player
            && !(Does(idea.Card, RuleEffect.Armor) && ideas.HasRivalAhead(own.Cell))
            && (fight.RelicsOf(player.Opponent)[own.Cell.Y].IsGone || idle.Taken!.Contains(own.Cell.Y));

        // To risk somebody on a coin who can't use yet what he may win, if that saves nobody and the fight isn't lost anyway.
        bool IsGamble() => player.Luck == 0 && idea.Card.Rules.Any(static r => r is { Do: RuleEffect.Recall, Coin: CoinResult.Failure }) && idea.Aim.Piece is Summon { IsSick: true } own && own.Owner == player
            && outlook.Losses >= idle.Losses && !idle.IsDefeated;

        // To hold up all rivals for a turn in which nobody gains anything by it, or only somebody cheaper.
        bool IsPause() => !isSafer && !fells && !idle.IsDefeated && outlook.KeptAtBest <= idle.KeptAtBest
            && (outlook.Losses >= idle.Losses || !fight.SummonsOf(player).Exists(s => s.Card!.Cost >= fight.Costs.Of(idea.Card))) && outlook.ToWin >= idle.ToWin && idea.Card.Data is SpellCardData
            && idea.Card.Rules.Any(static r => r is { Do: RuleEffect.Property, On.Count: > 0, Until: RuleEnd.NextTurn }) && !FindTaken(outlook).Any();

        // Somebody who isn't cheap before a trap that everybody sees, which he would hardly survive, with nothing to guard there.
        bool IsTrapped() => !isSafer && idea.Card.Data is SummonCardData { Life: <= WEAK } && !IsRooted(idea.Card) && !IsGuard(idea) && ideas.HasTrapAhead(play.Cell, ((SummonCardData)idea.Card.Data).MovementPoint)
            && fight.Costs.Of(idea.Card) > MANY && !IsHandFull && !FindTaken(outlook).Any();

        // To blow a wall out of the way of rivals, or to send anybody onto a trap that everybody sees.
        bool IsHasty() => (outlook.Bares || (idea.Card.Data is SpellCardData && outlook.Traps < idle.Traps && Hurries(idea.Card))) && !FindTaken(outlook).Any();

        // To send off somebody who has only just come to guard a true relic, for no more than a scratch.
        bool IsFalseAlarm() => Rallies(idea.Card) && play.Gain <= MUCH_BETTER / 2 && idle.RivalLife - outlook.RivalLife < WOUNDS && !FindTaken(outlook).Any()
            && fight.SummonsOf(player).Exists(s => s is { IsSick: true, Walks: true } && fight.RelicsOf(player)[s.Cell.Y] is { IsTrue: true, IsGone: false } && ideas.HasRivalAhead(s.Cell)
                && fight.SummonAt(s.Cell with { X = s.Cell.X + player.Forward }) == null);

        // To send the guards of the last relic away, where whoever does so doesn't stay.
        bool IsDesertion() => foresight.HasOneLeft && Rallies(idea.Card) && play.Gain <= MUCH_BETTER / 2 && !FindTaken(outlook).Any() && !ideas.IsTrue(play.Cell.Y)
            && fight.SummonsOf(player).Exists(s => s.Walks && player.IsInHalf(s.Cell) && fight.RelicsOf(player)[s.Cell.Y] is { IsTrue: true, IsGone: false });

        // To blow somebody away from the true relic before which he stands, towards whoever comes for it, unless he goes to meet him anyway.
        bool IsBlownOff() => SendsOn(idea.Card) && !isSafer && play.Gain <= MUCH_BETTER && !FindTaken(outlook).Any()
            && fight.SummonsOf(player).Exists(s => s.Walks && player.StepsTo(s.Cell.X) <= AT_HOME && fight.RelicsOf(player)[s.Cell.Y] is { IsTrue: true, IsGone: false } && ideas.HasRivalAhead(s.Cell)
                && fight.IsFree(s.Cell with { X = s.Cell.X + player.Forward }) && !MeetsRival(s));

        bool MeetsRival(Summon s) => !s.IsSick && ideas.FirstRivalAhead(s.Cell) is { } first && player.StepsTo(first.Cell.X) - player.StepsTo(s.Cell.X) <= s.Movement + 1;

        // Strength for all, and nobody but one is there to use it.
        bool IsSolo() => Cheers(idea.Card) && !Returns(idea.Card) && !FindTaken(outlook).Any() && CountStrikers() <= 1;

        // To hurt who lives on, and hurts one's own, draws a card or runs on for it.
        bool IsPassedOn() => (IsBlow(idea.Card) || Does(idea.Card, RuleEffect.Poison)) && !outlook.Fells && idea.Aim.Piece is Summon aimed && aimed.Owner != player
            && fight.SummonsOf(player.Opponent).Exists(s => !s.IsSilenced && (s == aimed || (HasSplinters(idea.Card) && ComputerCounts.AreNeighbours(s.Cell, aimed.Cell)))
                && PassesOn(s) && !(s != aimed && DrawsOnly(s) && CanPayAll()) && (HasSplinters(idea.Card) || !(fells || FallsBy(aimed)) || MayKill(s)));

        // To hit one's own as well, and nobody falls by it.
        bool IsScattered() => IsBlow(idea.Card) && HasSplinters(idea.Card) && !outlook.Fells && !fells && idea.Aim.Cell is { } aimed
            && fight.SummonsOf(player).Exists(s => ComputerCounts.AreNeighbours(s.Cell, aimed));

        // To hurt who only sits there, and nobody finishes him: he holds out as long with a little less life.
        bool IsTickle() => !isSafer && !fells && IsBlow(idea.Card) && !HasSplinters(idea.Card) && !outlook.Fells && idea.Aim.Piece is Summon { Range: null } s && s.Owner != player && Sits(s)
            && outlook.Losses >= idle.Losses && outlook.ToWin >= idle.ToWin;

        // To strike down whose death gives strength to several others.
        bool IsMartyr() => !isSafer && IsBlow(idea.Card) && !FindTaken(outlook).Any() && fight.SummonsOf(player.Opponent) is var rivals
            && rivals.Exists(s => !s.IsSilenced && FallsBy(s) && s.Card!.Rules.Any(static r => r is { When: RuleMoment.Dies, Do: RuleEffect.Attack, On.Count: > 0 })
                && rivals.Count(o => o != s && o.Strikes && o.Walks) > 1);

        // Whoever has hardly any life left may be the one.
        bool MayKill(Summon s) => s.Card!.Rules.Any(static r => r is { When: RuleMoment.Wounded, Do: RuleEffect.Damage, On.Count: > 0 }) && fight.SummonsOf(player).Exists(static o => o.Life + o.Armor == 1);

        // Somebody of his own finishes it.
        bool FallsBy(Summon aimed) => outlook.Dying!.Contains(aimed.Card!.Number) && !idle.Dying!.Contains(aimed.Card.Number);

        bool PassesOn(Summon s) => s.Card!.Rules.Any(r => r.When == RuleMoment.Wounded && (r.Do is RuleEffect.Draw or RuleEffect.Pull || (r is { Do: RuleEffect.Damage, On.Count: > 0 } && fight.SummonsOf(player).Count > 0)));

        bool DrawsOnly(Summon s) => s.Card!.Rules.All(static r => r.When != RuleMoment.Wounded || r.Do == RuleEffect.Draw);

        // No other card needs the points, so that who is hit beside him may have his card.
        bool CanPayAll() => player.Hand.Sum(fight.Costs.Of) <= player.ActionPoints;

        // What is only for a relic would show that it is a true one, as long as there is a false one that nobody knows. Later nobody understands why he keeps it.
        bool IsTelltale() => player.Turn <= SECRET_TURNS && idea.Aim.Piece is Relic relic && relic.Owner == player && ComputerCounts.IsBelieved(fight, relic) && !isSafer
            && Array.Exists(fight.RelicsOf(player), static r => r is { IsTrue: false, IsGone: false, IsRevealed: false });

        // Who comes where nothing is left to win or to guard, and does nothing elsewhere. Only for a full hand he makes room, or where a relic would be left alone, if it is the last or many points lapse.
        bool IsAimless() => play is { IsCreature: true, Purpose: Purpose.None } && !fells && !IsHandFull && !(foresight.HasOneLeft && idle.Guard == 0 && ideas.IsTrue(play.Cell.Y))
            && !(IsPassSeen && Waits(idea.Card) && fight.RelicsOf(player)[play.Cell.Y] is { IsTrue: true, IsGone: false } && !ideas.HasGuard(play.Cell))
            && !idea.Card.ActsLater && !DoesMore();

        // More than to become somebody else, or to bring a card.
        bool DoesMore() => idea.Card.Rules.Any(static r => r.When is RuleMoment.Arrives or RuleMoment.Played && r.Do is not (RuleEffect.Transform or RuleEffect.Give));

        // Who stays where there is nothing to guard, and only strikes.
        bool IsIdle() => IsRooted(idea.Card) && fight.RelicsOf(player)[play.Cell.Y].IsGone && !idea.Card.ActsLater && !idea.Card.Data.Effects.Any(static e => e is ShooterRangeData);

        // Who comes behind the backs of all rivals to a row without a relic to break, and does nothing as he comes.
        bool IsLost() => play is { IsCreature: true, Purpose: Purpose.None } && !fells && fight.RelicsOf(player.Opponent)[play.Cell.Y].IsGone
            && ideas.HasRivalBehind(play.Cell) && !idea.Card.ActsLater && !DoesMore();

        // Who never strikes can only guard, and comes to a stop before a relic that others could break. That is worth it only where somebody comes for a true one.
        bool IsPlug()
        {
            if (idea.Card.Data is not SummonCardData data || IsRooted(idea.Card) || !data.Properties.Contains(SummonProperty.DontStrike))
                return false;
            var home = fight.RelicsOf(player)[play.Cell.Y];
            bool isAhead = ideas.HasRivalAhead(play.Cell);
            bool guardsSomething = ideas.IsTrue(play.Cell.Y) || (isAhead && ComputerCounts.IsBelieved(fight, home));
            // Before a false one whoever comes meets the others first, and he would only stand behind them.
            return ideas.HasRivalBehind(play.Cell) || (!home.IsTrue && ideas.CountOwnAhead(play.Cell) > 0) || !(ideas.MayBeTrue(play.Cell.Y) ? isAhead && (home is { IsTrue: true, IsGone: false } || (ideas.IsTrue(play.Cell.Y) && !ideas.IsKnown(play.Cell.Y))) : guardsSomething);
        }

        // To kill one's own, but for one who takes two rivals along. For a true relic that is about to fall, or to which somebody else would come, one may be, and more if the fight is lost
        // otherwise, but only those whom the card brings along on own areas in this very turn.
        bool IsBlunder() => saves && idle.Kept == 0 ? outlook.Trodden > idle.Trodden && !BringsOthers(idea.Card)
            : GuardsLast(idea) && !ideas.HasThornsAhead(play.Cell) ? outlook.Trodden > idle.Trodden
            : outlook.Doomed > idle.Doomed + (isSafer && outlook.IsThrownAway ? 1 : 0)
                || outlook.Sacrificed > (savesNow || (isSafer && play.Gain > MUCH_BETTER) || (play.Gain > MUCH_BETTER / 2 && outlook.Fallen > idle.Fallen + 1) ? 1 : 0);

        // Who is struck down without hurting or delaying anybody, or for another, unless that helps a true relic or pays otherwise; who comes behind a rival's
        // back, to be struck down or to stay for good, and takes nobody along.
        bool IsWaste() => (outlook.IsThrownAway && ((isHarmless && !fells && !idle.Reached.Contains(play.Cell.Y) && !IsOffering()) || Does(idea.Card, RuleEffect.Guard)) && !Shields(idea) && !PaysByDeath() && !IsSpare())
            || ((outlook.IsThrownAway || IsRooted(idea.Card)) && !fells && ideas.HasRivalBehind(play.Cell) && !StopsNext());

        // One who has got past him is already at the last relic, but others still come.
        bool StopsNext() => foresight.HasOneLeft && !idle.IsDefeated && ideas.IsTrue(play.Cell.Y) && ideas.HasRivalAhead(play.Cell);

        // Where points would lapse, he is worth the blows that he takes before a true relic; elsewhere if they are many. But who is to take those for another has to live until then.
        bool IsSpare() => !Does(idea.Card, RuleEffect.Guard) && (IsGuard(idea) ? player.ActionPoints >= MANY && play.Gain > SPARE : player.ActionPoints >= VERY_MANY && play.Gain > -EFFECT);

        bool PaysByDeath() => play.Gain > GAIN && idea.Card.ActsAt(RuleMoment.Dies);

        // Many points would lapse otherwise, and none that another card needs.
        bool DiesForCards() => player.ActionPoints >= VERY_MANY && PaysByDeath()
            && !player.Hand.Exists(c => c != idea.Card && fight.Costs.Of(c) <= player.ActionPoints && fight.Costs.Of(c) > player.ActionPoints - fight.Costs.Of(idea.Card));

        bool IsOffering() => play.Gain > GAIN && IsGuard(idea);

        // For who never walks: speed, and strength that fells nobody more, unless it heals him, too. For who is about to step on thorns and die: any strength.
        bool IsInVain() => (idea.SecondAim ?? idea.Aim).Piece is Summon s && s.Owner == player && !(s.Life < s.FullLife && Does(idea.Card, RuleEffect.Heal)) && (s.Walks
            ? !fells && Does(idea.Card, RuleEffect.Attack) && ComputerCounts.IsDoomed(fight, s, onAny: true)
            : Does(idea.Card, RuleEffect.Movement) || (Does(idea.Card, RuleEffect.Attack) && !fells));
    }

    /// <summary>What looks like a mistake may be the first of two plays that are none, as long as it costs nobody's life, but for who dies as he comes and hurts the rival by it.</summary>
    public bool MayBegin(Judged play)
        => IsSane(play) || (!IsBlowAtOwn(play) && !IsBubble(play.Idea, play.Outlook) && !SparesRival(play.Outlook) && (!play.Outlook.IsStillborn || play.Outlook.RivalLifeNow < idle.RivalLifeNow)
            && play.Outlook is { Sacrificed: 0, Burnt: 0 } && play.Outlook.Doomed <= idle.Doomed);

    /// <summary>It only seems to save anything, by other throws. Some get strength for their wounds, though, and splinters may hit rivals beside him.</summary>
    private bool IsBlowAtOwn(Judged play) => IsBlow(play.Card) && !Does(play.Card, RuleEffect.Attack) && play.Idea.Aim.Piece is Summon own && own.Owner == player
        && !(HasSplinters(play.Card) && fight.SummonsOf(player.Opponent).Exists(s => ComputerCounts.AreNeighbours(s.Cell, own.Cell)));

    /// <summary>Before the last relic anybody will do as long as its guards are weaker than who comes for it.</summary>
    private bool GuardsLast(Idea idea)
        => foresight.HasOneLeft && idle.Guard < STRONG + idle.Threat && IsGuard(idea);

    /// <summary>Stands between a true relic and a rival who may come for it.</summary>
    public bool IsGuard(Idea idea)
        => idea is { Card.Data: SummonCardData, Aim.Cell: { } cell } && Waits(idea.Card) && ideas.IsTrue(cell.Y) && ideas.HasRivalAhead(cell) && !ideas.HasRivalBehind(cell);

    /// <summary>Cards that come back take the room of the next ones, and those that are drawn now are missed at the end. But a relic is worth more.</summary>
    public bool IsTimely(Judged play)
        => !((IsHandFull && Returns(play.Card) && play.Outlook.IsFruitful && play.Gain <= 2 * MUCH) || (DrawsFromPile(play.Card) && EmptiesPile(play))) || FindTaken(play.Outlook).Any();

    /// <summary>Whether it brings enough. Points that would lapse, and cards of a full hand, ask for less; the reserve doesn't lapse, and there is always somebody to silence later.</summary>
    public bool IsWorthy(Judged play)
    {
        bool canWait = play.Purpose == Purpose.Plain && (play.IsCreature || play.Idea.Aim.Cell == null);
        // Who never leaves waits for a row that matters.
        bool isMisplaced = IsRooted(play.Card) && play.Purpose != Purpose.Plain && !IsHandFull && !ideas.IsTrue(play.Cell.Y);
        // What hurts many, or armours all, waits until that is worth it.
        bool isWide = play is { Card.Data: SpellCardData, Idea.Aim.Cell: null } && play.Card.Rules.Any(static r => r.Do is RuleEffect.Damage or RuleEffect.Armor);
        // Nobody takes points for him from the reserve, which don't lapse, to wait before a false relic for good.
        bool isHasty = IsRooted(play.Card) && play.Idea.NeedsReserve && !IsHandFull && !fight.RelicsOf(player)[play.Cell.Y].IsTrue;
        // Everybody knows what lies in his graveyard: it has to be worth the card that brings it back.
        bool isVain = Draws(play.Card) && Returns(play.Card) && !IsHandFull && (!play.Outlook.IsFruitful || play.Gain < -GAIN);
        if (!IsTimely(play) || isHasty || isVain || (isWide && foresight.EffectOf(play.Idea) <= EFFECT))
            return false;
        if (FindTaken(play.Outlook).Any() || play.Gain > MUCH_BETTER)
            return true;
        // Strength for who has little to do waits for somebody else, and for who still sleeps until he wakes.
        bool isStrength = play.Card.Data is SpellCardData && Does(play.Card, RuleEffect.Attack) && !Cheers(play.Card) && !IsHandFull;
        // Who has nothing to do but to help somebody else waits for a better moment.
        bool isLostHelper = play is { IsCreature: true, Idea.SecondAim: not null } && !IsHandFull && ideas.PurposeOf(play.Idea with { SecondAim = null }) == Purpose.None;
        double least = (isStrength && (play.Purpose != Purpose.Plain || play.Idea.Aim.Piece is Summon { IsSick: true })) || (play.Idea.NeedsReserve && !play.IsCreature) ? EFFECT
            : isStrength || isLostHelper || isMisplaced || isWide || IsDrain(play.Card) || (play.Idea.NeedsReserve && !GuardsLast(play.Idea)) || (Does(play.Card, RuleEffect.Silence) && !IsHandFull) ? GAIN
            : (IsHarmless(play.Card) && play.Purpose == Purpose.Plain) || (play.Idea.Aim.Piece is Relic { IsTrue: true } own && own.Owner == player) ? SPARE
            : player.ActionPoints >= MANY || player.Hand.Count >= PLENTY ? (play.Outlook.HeldUp != null ? GAIN : canWait ? QUEUED : play.Purpose == Purpose.None ? USELESS : SPARE)
            : GuardsLast(play.Idea) ? SPARE : play.Purpose == Purpose.Small && Cheers(play.Card) ? ASIDE : GAIN;
        return play.Gain > least && !IsCrumb() && !IsOverkill() && !IsLetter() && !IsNudge() && !IsTooDear() && !IsHalfDone() && !IsForGift() && !IsSpoilt() && !IsForTheMeek() && !IsForTheWounded() && !IsDelay(play) && (!IsScratch() || foresight.EffectOf(play.Idea) > (IsFree(play.Card) ? FREE : MUCH));

        // Takes far more attack than he has, and nobody lives on by it.
        bool IsForTheMeek() => play is { Card.Data: SpellCardData, Idea.Aim.Piece: Summon s } && s.Owner != player && play.Safety <= RateSafety(idle) && play.Outlook.Losses >= idle.Losses && !MakesRoom(play)
            && play.Card.Rules.Any(r => r is { Do: RuleEffect.Attack, On.Count: 0 } && -fight.Values.Of(r.Value, new(player) { Card = play.Card, Aim = play.Idea.Aim }, play.Idea.Aim) > 2 * s.Attack);

        // What heals and gives strength, while he is still whole. It can wait, but for a full hand.
        bool IsForTheWounded() => Does(play.Card, RuleEffect.Heal) && play.Idea.Aim.Piece is Summon s && s.Owner == player && s.Life >= s.FullLife && play.Gain <= 2 * MUCH && !IsHandFull;

        // Blows somebody back who has hardly left.
        bool IsNudge() => play is { Card.Data: SpellCardData, Idea.Aim.Piece: Summon s } && s.Owner != player && Does(play.Card, RuleEffect.Push) && player.Opponent.StepsTo(s.Cell.X) <= AT_HOME && play.Safety <= RateSafety(idle);

        // A blow at somebody small whose death brings his owner a card.
        bool IsLetter() => IsBlow(play.Card) && play.Outlook.FellsAim && play.Gain <= MUCH && play.Idea.Aim.Piece is Summon { IsSilenced: false, Card: { } card } s && s.Owner != player
            && card.Cost <= MANY && card.Rules.Any(static r => r is { When: RuleMoment.Dies, Do: RuleEffect.Draw }) && !(ideas.IsTrue(s.Cell.Y) && HasComeNear(s));

        // A dear blow at who is hardly there; a very dear one even if he scratches a true relic that will stand for long.
        bool IsCrumb() => IsDearBlow(play.Card) && play.Idea.Aim.Piece is Summon s && s.Owner != player && s.Attack + s.FullLife <= CRUMB && !IsRelief()
            && (play.Safety <= RateSafety(idle) || (fight.Costs.Of(play.Card) >= VERY_MANY && CountSaved(play.Outlook) <= CountSaved(idle) && fight.RelicsOf(player)[s.Cell.Y].Life > LONG * s.Attack)) && play.Outlook.ToWin >= idle.ToWin;

        // A great blow for who hardly lives, and only sits there, strikes weakly or falls anyway.
        bool IsOverkill() => IsDearBlow(play.Card) && fight.Costs.Of(play.Card) >= VERY_MANY && HardlyLives(play.Idea.Aim.Piece) && play.Idea.Aim.Piece is Summon s && s.Owner != player && (Sits(s) || s.Attack <= CRUMB || idle.Dying!.Contains(s.Card!.Number))
            && play.Safety <= RateSafety(idle) && play.Outlook.ToWin >= idle.ToWin && !IsDanger(s) && play.Outlook.Fallen <= idle.Fallen + 1;

        // A dear spell against somebody small, unless that does much. Nobody understands one that costs far more than who falls by it, if he is in nobody's way.
        bool IsTooDear() => play is { Card.Data: SpellCardData, Idea.Aim.Piece: Summon s } && s.Owner != player && fight.Costs.Of(play.Card) > (s.Attack + s.Life) / 2 + 1
            && !IsRelief() && ((play.Gain <= MUCH && !IsDoor(s)) || (IsDearBlow(play.Card) && IsPetty(s)));

        // Falls, was hardly cheaper, and stood alone before a relic that is known to be true.
        bool IsDoor(Summon s) => play.Outlook.FellsAim && ideas.IsKnown(s.Cell.Y) && s.Card!.Cost + 1 >= fight.Costs.Of(play.Card)
            && !fight.SummonsOf(player.Opponent).Exists(o => o != s && o.Cell.Y == s.Cell.Y);

        bool IsPetty(Summon s) => s.Card!.Cost + 1 < fight.Costs.Of(play.Card) && play.Outlook.Fallen <= idle.Fallen + 1
            // To keep somebody as cheap is no reason either.
            && (play.Outlook.Losses >= idle.Losses || !fight.SummonsOf(player).Exists(o => o.Cell.Y == s.Cell.Y && o.Card!.Cost + 1 >= fight.Costs.Of(play.Card)))
            && play.Safety <= RateSafety(idle) && play.Outlook.ToWin >= idle.ToWin
            && !IsDanger(s) && !ideas.IsKnown(s.Cell.Y) && !ideas.IsOnlyGoal(s.Cell.Y);

        // For a true relic that would fall before long.
        bool IsRelief() => play.Outlook.FellsAim && play.Idea.Aim.Piece is Summon s && s.Owner != player && IsGnawing(s);

        // Comes for a true relic, and somebody of his own won't stop him.
        bool IsDanger(Summon s) => IsRelief() || (ideas.IsTrue(s.Cell.Y) && (foresight.HasOneLeft || (HasComeNear(s) && !idle.Dying!.Contains(s.Card!.Number))));

        // A dear blow after which the other lives on, nobody finishes him or most of it went to his armour, no rival relic is struck by it, and no true one of his own is the better for it.
        bool IsHalfDone() => IsDearBlow(play.Card) && play.Outlook.ToWin >= idle.ToWin && play.Idea.Aim.Piece is Summon s && s.Owner != player && !play.Outlook.FellsAim && (play.Outlook.Fallen <= idle.Fallen || BouncesOff(play))
            && !(foresight.HasOneLeft ? ideas.IsTrue(s.Cell.Y) : idle.Reached.Contains(s.Cell.Y));

        // A dear blow that only does something for the card that it brings.
        bool IsForGift() => IsDearBlow(play.Card) && play.Card.Rules.Any(static r => r.Do == RuleEffect.Give) && foresight.EffectOf(play.Idea) <= GIFT;

        // To take over who falls anyway, though he would be of use: there will be a better one. Unless he breaks a relic at once.
        bool IsSpoilt() => Does(play.Card, RuleEffect.ChangeSide) && play.Idea.Aim.Piece is Summon s && FallsAnyway(s) && !FindTaken(play.Outlook).Any();

        // A blow that fells nobody and wounds little, a push for who only waits behind another, or anything against who falls anyway, unless the last relic is safer by it.
        bool IsScratch() => !MakesRoom(play) && !(foresight.HasOneLeft && play.Safety > RateSafety(idle)) && play.Idea is { Card.Data: SpellCardData, Aim.Piece: Summon s } && s.Owner != player
            && (FallsAnyway(s) || (play.Outlook.Losses >= idle.Losses && play.Outlook.Fallen <= idle.Fallen && (Does(play.Card, RuleEffect.Push) ? ideas.HasRivalBehind(s.Cell)
                : IsBlow(play.Card) && !play.Outlook.Fells && (!s.Strikes || idle.RivalLife - play.Outlook.RivalLife < WOUNDS))));

        // Surely by the end of his next walk, and takes nobody along whom the play would save.
        bool FallsAnyway(Summon s) => !IsSure(play.Idea, play.Outlook) && play.Outlook.Losses >= idle.Losses && idle.Dying!.Contains(s.Card!.Number) && play.Outlook.Dying!.IsSubsetOf(idle.Dying);
    }

    /// <summary>
    /// To send home whom his owner will play again for hardly more points, without getting a blow at a relic or saving anybody meanwhile. Who strikes
    /// and has come near a true relic is rather sent home, or comes for a last one that stands bare.
    /// </summary>
    public bool IsDelay(Judged play)
    {
        return play.Card.Data is SpellCardData && play.Card.Rules.Any(static r => r is { Do: RuleEffect.Recall, Value: null }) && play.Idea.Aim.Piece?.Side != player
            && play.Safety <= RateSafety(idle) && play.Outlook.ToWin >= idle.ToWin && (play.Outlook.Losses >= idle.Losses || IsCheap())
            && !(play.Idea.Aim.Piece is Summon s && ((ideas.IsTrue(s.Cell.Y) && (HasComeNear(s) || (s.Strikes && player.Opponent.StepsTo(s.Cell.X) > AT_HOME && foresight.HasOneLeft && idle.Sought.Contains(s.Cell.Y)))) || s.Card!.Cost > fight.Costs.Of(play.Card) + 1 || s.Attack + s.Life > StrengthOf(s.Card) + 1));

        // He comes back for much less than that, whomever he would have struck down.
        bool IsCheap() => play.Idea.Aim.Piece is Summon s && s.Card!.Cost + 1 < fight.Costs.Of(play.Card);
    }

    /// <summary>A blow that only takes a ward off.</summary>
    public static bool IsWarded(Idea idea) => IsBlow(idea.Card) && idea.Aim.Piece is Mortal m && m.Has(SummonProperty.Aegrin);

    /// <summary>What is dear for whom it can't hurt: any other blow would take the ward as well.</summary>
    private bool IsBubble(Idea idea, ComputerOutlook outlook) => IsDearBlow(idea.Card) && IsWarded(idea) && idea.Aim.Piece!.Side != player && !outlook.Fells && outlook.ToWin >= idle.ToWin;

    public bool HasComeNear(Summon s) => s.Strikes && player.IsInHalf(s.Cell);

    /// <summary>Stands at a true relic, which he will break before long.</summary>
    private bool IsGnawing(Summon s)
        => s.Strikes && player.StepsTo(s.Cell.X) == 1 && fight.RelicsOf(player)[s.Cell.Y] is { IsTrue: true, IsGone: false } relic && relic.Life <= LONG * s.Attack;

    public static bool HardlyLives(Piece? target) => target is Summon { Life: var life, Armor: var armor } && life + armor <= SCRAPS;

    /// <summary>An area on which his own may step.</summary>
    public static bool IsHarmless(FightCard card) => card.Data is AoeCardData && !IsThorny(card);

    /// <summary>Somebody who would live otherwise.</summary>
    public bool IsKill(Idea idea, ComputerOutlook outlook) => IsBlow(idea.Card) && outlook.Fells && outlook.Fallen > idle.Fallen;

    public static bool IsBlow(FightCard card) => card.Data is SpellCardData && card.Data.Effects.Any(static e => e is DamageData);

    /// <summary>Frees a place where own creatures arrive of a rival.</summary>
    public bool ThrowsOut(Judged play) => !play.IsCreature && play.Idea.Aim.Piece is Summon s && s.Owner != player && player.StepsTo(s.Cell.X) <= player.SpawnColumns
        && (Does(play.Card, RuleEffect.Recall) || Does(play.Card, RuleEffect.Push) || play.Outlook.FellsAim);

    /// <summary>A dear blow of which most goes to armour.</summary>
    public bool BouncesOff(Judged play) => IsDearBlow(play.Card) && !play.Outlook.FellsAim && play.Idea.Aim.Piece is Summon { Armor: > MANY };

    /// <summary>Also one that puts a rival back into his pile.</summary>
    private bool IsDearBlow(FightCard card) => fight.Costs.Of(card) >= DEAR_BLOW && (IsBlow(card) || Dismisses(card));

    private static bool Dismisses(FightCard card) => card.Data is SpellCardData && card.Rules.Any(static r => r is { Do: RuleEffect.Recall, Value: not null, On.Count: 0 });

    /// <summary>A free card does little, but one more would be lost to a full hand.</summary>
    public bool MakesRoom(Judged play) => IsHandFull && IsFree(play.Card);

    public bool IsFree(FightCard card) => fight.Costs.Of(card) == 0 && card.Data.SecondaryCosts.Count == 0;

    /// <summary>For this whole turn, but not one that the opponent knows him to hold.</summary>
    public bool Overlooks(FightCard card) => Slips <= ComputerSkill.CAREFUL && !card.IsShown
        && new FightThrows((ulong)((card.Data.Id.Value + card.Number) * ALWAYS + player.Turn)).Below(ALWAYS) < OVERLOOKED * Slips;

    /// <summary>Who loses by an empty pile doesn't empty it sooner.</summary>
    public bool Brings(Judged play) => (Draws(play.Card) || play.Card.Rules.Any(static r => r is { When: RuleMoment.Arrives, Do: RuleEffect.Draw })) && play.Outlook.IsFruitful
        && (play.Outlook.Pile > (idle.Kept == 0 ? 0 : LAST_TURNS - 1) || play.Card.Rules.All(static r => r.Do != RuleEffect.Draw));

    public bool CanPayBoth(Judged one, Judged other, bool withReserve = false)
        => fight.Costs.Of(one.Card) + fight.Costs.Of(other.Card) <= player.ActionPoints + (withReserve ? player.Reserve : 0);
}
