using com.corvane.zep.data;
using Corvane.ZEP.LocalServer.Fights.Computers.Foreseeing;
using Corvane.ZEP.LocalServer.Fights.Computers.Ideas;
using Corvane.ZEP.LocalServer.Fights.Computers.Seeing;
using Corvane.ZEP.LocalServer.Fights.Refereeing;
using Corvane.ZEP.Rules;
using static Corvane.ZEP.LocalServer.Fights.Computers.Judging.Measures;

namespace Corvane.ZEP.LocalServer.Fights.Computers.Judging;

/// <summary>
/// What counts beside the gain when one play is compared with others. Each charge is a rule of its own; what is taken off speaks for the
/// play.
/// </summary>
/// <param name="player">Who thinks of the play.</param>
/// <param name="judge">What he thinks of all plays.</param>
/// <param name="idea">The play.</param>
/// <param name="outlook">What comes of it.</param>
/// <param name="purpose">What it is for.</param>
internal sealed class Charges(
    Fight fight, FightPlayer player, Judge judge, Idea idea, Outlook outlook, Purpose purpose)
{
    // Each further one of his own who goes before him in the row counts that much more.
    private const double FOLLOWING = 1.5;

    // For who may fall to a trap, and for each trap and each point that he costs.
    private const double WARNED = 2, DEAR = 0.7;

    // Each point of life of the last relic that is left to win.
    private const double LAST_BLOW = 6;

    // Who walks so far in a turn soon gets to a relic before which nobody stands.
    private const int FAST = 3;

    // For who takes the blows for a true relic.
    private const double SHIELDING = 3;

    private readonly Sight m_sight = judge.Sight;
    private readonly Outlook m_idle = judge.Idle;
    private readonly bool m_hasOneLeft = judge.Sight.HasOneLeft;
    private readonly List<Summon> m_own = judge.Sight.Own;
    private readonly List<Summon> m_rivals = judge.Sight.Rivals;

    private FightCard Card => idea.Card;

    private int Cost => fight.Costs.Of(idea.Card);

    // These are for creatures and areas only.
    private Cell Cell => idea.Aim.Cell!.Value;
    private int Row => Cell.Y;
    private Relic Home => m_sight.OwnRelic(Row);
    private Relic Goal => m_sight.RivalRelic(Row);

    private SummonCardData Creature => (SummonCardData)idea.Card.Data;

    public double Sum => OfAny + Card.Data switch
    {
        SummonCardData => OfCreature,
        SpellCardData => OfSpell,
        _ => OfArea,
    };

    private double OfAny
        => OfPurpose
        + ASIDE * CountSpared()
        + EFFECT / 2 * CountLapsing()
        - OfLastGoal;

    private double OfCreature
        => OfLoss
        + OfFollowing
        + OfTraps
        + OfPace
        + OfNarrowDoor
        + (HoldsUpStriker ? ASIDE : 0)
        + (SitsBesideSitter ? ASIDE : 0)
        + (LosesPeace ? MUCH : 0)
        + (IsOffSide ? ASIDE : 0)
        + (IsIdleAwayFromHome ? EFFECT : 0)
        + (FallsForNothing ? ASIDE : 0)
        + (PushesNobody ? ASIDE : 0)
        + (RalliesInVain ? AIMLESS : 0)
        + (m_sight.IsBesideBurst(Cell) ? ASIDE : 0)
        + (IsSurprise ? ASIDE : 0)
        - (IsOnPrism ? EFFECT : 0)
        - OfOpenGoal
        - (FliesToGoal ? EFFECT : 0)
        - (FellsDearer ? ASIDE : 0)
        - (ClosesDoor ? ASIDE : 0)
        - OfWornRelic;

    private double OfSpell
        => (CheersFew ? AIMLESS : 0)
        + (judge.IsWastedOnWard(idea, outlook) ? CLUMSY : 0)
        + (idea.Rival is { } rival ? OfSpellAt(rival) : 0);

    private double OfSpellAt(Summon rival)
        => OfPriceFor(rival)
        + OfHealing(rival)
        + (IsTooDearFor(rival) ? ASIDE : 0)
        + (PassesNearerOne(rival) ? ASIDE : 0)
        - (RelievesRelicOf(rival) ? ASIDE : 0);

    private double OfArea
        => (Card.IsTrap && IsOffSide ? ASIDE : 0)
        - (Card.Data is AoeCardData { AoeType: AoeType.Bush } ? OfDistance : 0);

    // A play of a small purpose, or of none. Who stands in the way of his own is worse, whatever he comes for.
    private double OfPurpose
    {
        get
        {
            // Without a full hand the gain is already less for it.
            if (IsInTheWay || (purpose == Purpose.None && judge.IsHandFull))
                return AIMLESS;
            return purpose == Purpose.Plain ? 0 : ASIDE;
        }
    }

    // Somebody of his own would have walked on. But before a worn relic two are better than one who runs to meet whoever comes.
    private bool IsInTheWay => outlook.HeldUp != null
        && (judge.IsClumsy(idea, outlook) || !(m_sight.IsWorthGuarding(Row) && m_sight.HasWornRelic(Row) && m_sight.HasRivalAhead(Cell)));

    // Rivals who would have fallen live on by it.
    private int CountSpared() => m_idle.Dying.Count(n => !outlook.Dying.Contains(n));

    // The whole reserve becomes action points at once, and what no other card can use of them is lost.
    private int CountLapsing()
    {
        if (!idea.NeedsReserve)
            return 0;
        int rest = player.ActionPoints + player.Reserve - Cost;
        return rest <= 0 || player.Hand.Exists(c => c != Card && fight.Costs.Of(c) <= rest) ? 0 : Math.Min(rest, player.Reserve);
    }

    // With one relic left to win, each blow at it counts.
    private double OfLastGoal => m_sight.HasOnlyGoal ? LAST_BLOW * Math.Max(0, m_idle.ToWin - outlook.ToWin) : 0;

    // Who won't live until his next turn, above all if he takes nobody along. For a last relic he may die.
    private double OfLoss
    {
        get
        {
            if (!outlook.IsThrownAway || m_hasOneLeft || judge.Shields(idea))
                return 0;
            return outlook.Fallen <= m_idle.Fallen ? ASIDE : EFFECT;
        }
    }

    // Of two rows that are as good, the one where fewer of his own go before him.
    private double OfFollowing
    {
        get
        {
            int before = m_sight.CountOwnAhead(Cell);
            return FOLLOWING * before * (before + 1) / 2;
        }
    }

    // The first to step on a trap that everybody sees is somebody cheap, unless there is no other way to win.
    private double OfTraps
    {
        get
        {
            int traps = Card.IsRooted || judge.IsGuard(idea) ? 0 : m_sight.CountTrapsAhead(Cell);
            if (traps == 0)
                return 0;
            return (Creature.Life <= WEAK ? WARNED : 0) + (m_sight.IsOnlyGoal(Row) ? 0 : DEAR * traps * Cost);
        }
    }

    // On the way to a relic all others wait behind who hardly walks, and the faster ones behind anybody slower.
    private double OfPace
    {
        get
        {
            if (Card.IsRooted || !m_sight.IsGoal(Row) || judge.IsGuard(idea))
                return 0;
            int steps = Creature.MovementPoint;
            return ASIDE * ((steps == 1 ? 1 : 0) + m_sight.CountFasterBehind(Cell, steps) + (m_sight.HasSlowerAhead(Cell, steps) ? 1 : 0));
        }
    }

    // Whoever has to wait for him would strike now.
    private bool HoldsUpStriker => outlook.HeldUp is { Strikes: true, IsSick: false } && IsInTheWay;

    // Who stays for good where others arrive leaves them one cell less, which matters more with each one who does so already.
    private double OfNarrowDoor
        => Card.IsRooted && player.SpawnColumns == 1 && !judge.IsGuard(idea)
            ? ASIDE * m_own.Count(s => s.Sits && player.ArrivesAt(s.Cell)) : 0;

    // One who never leaves is enough for a row, unless somebody comes for a true relic.
    private bool SitsBesideSitter => Card.IsRooted && !judge.IsGuard(idea) && m_own.Exists(s => s.Sits && s.Cell.Y == Row);

    // Who needs some peace to be of use doesn't go to meet a rival.
    private bool LosesPeace => Card.NeedsPeace && !judge.GuardsLast(idea) && m_sight.HasRivalAhead(Cell);

    // With one true relic left the rows of false ones don't matter any more, though they bring the rival a column.
    private bool IsOffSide => m_hasOneLeft && !m_sight.IsGoal(Row) && !m_sight.IsWorthGuarding(Row);

    // Who has nothing to do anywhere rather stands before a true relic.
    private bool IsIdleAwayFromHome => purpose == Purpose.None && !m_sight.IsWorthGuarding(Row);

    // A stronger rival who comes where no relic is left only walks home. Nobody steps in his way.
    private bool FallsForNothing => Home.IsGone && IsOutmatched;

    // The first rival whom he meets there would strike him down and live on.
    private bool IsOutmatched
        => !Card.IsRooted && m_sight.FirstRivalAhead(Cell) is { Strikes: true } first
            && first.Attack >= Creature.Life && Creature.Attack < first.Toughness;

    // Who drives rivals back as he arrives waits until there is one to drive.
    private bool PushesNobody => Card.DoesAt(RuleMoment.Arrives, RuleEffect.Push) && !m_sight.HasWalkerAhead(Cell, AT_HOME);

    // Who makes others walk at once as he arrives waits until somebody is there, and doesn't stand in his way.
    private bool RalliesInVain => Card.Rallies && (!m_own.Exists(static s => s.Walks) || m_own.Exists(IsStoppedHere));

    private bool IsStoppedHere(Summon s)
        => s.Walks && s.Cell.Y == Row && player.StepsTo(Cell.X) - player.StepsTo(s.Cell.X) is > 0 and var steps && steps <= s.Movement;

    // Who becomes somebody else as he arrives is no help to count on for the last relic.
    private bool IsSurprise => m_hasOneLeft && m_idle.Falling.Count > 0 && outlook.Arrived is { } arrived && arrived != Card.Number;

    // Nobody leaves a prism to others if he can arrive on it.
    private bool IsOnPrism => fight.AreaAt(Cell) is { Data.AoeType: AoeType.Prism };

    // A known true relic before which nobody stands is for somebody fast, above all if it is worn.
    private double OfOpenGoal
        => IsNeededNowhereElse && Creature.MovementPoint >= FAST && outlook is { Stays: false, Strength: > 0 }
            && m_sight.IsKnownGoal(Row) && !m_sight.HasRivalIn(Row) ? Math.Max(EFFECT, Goal.FullLife - Goal.Life) : 0;

    private bool IsNeededNowhereElse => m_idle is { Reached.Count: 0, IsDefeated: false };

    // Who flies to a relic in one turn finds nobody in his way.
    private bool FliesToGoal
        => m_idle.Reached.Count == 0 && Creature.MovementPoint >= Counts.FLYING
            && m_sight.IsGoal(Row) && !m_sight.HasRivalIn(Row) && !m_sight.HasTrapAhead(Cell);

    // A rival far dearer than he is falls because he stands in his way.
    private bool FellsDearer => m_rivals.Exists(s => s.Card!.Cost > Cost + 1 && judge.FallsBy(outlook, s));

    // Everybody knows that somebody may strike a bare relic as he arrives, and puts a guard before it.
    private bool ClosesDoor => Card.Waits && m_sight.IsExposed(Cell);

    // Who takes the blows for a true relic does so for the more worn one.
    private double OfWornRelic
        => Card.Does(RuleEffect.Guard) && Guarded is { IsTruth: true } relic ? GAIN * (relic.FullLife - relic.Life) : 0;

    // Strength for all, and hardly anybody is there to use it. With one relic left even two are too few.
    private bool CheersFew => Card.Cheers && judge.CountStrikers() <= (m_hasOneLeft ? 2 : 1);

    // The great blows are for great rivals, and for whoever comes near a true relic.
    private double OfPriceFor(Summon rival)
    {
        if (!(Card.IsBlow || Card.Dismisses) || (m_sight.IsWorthGuarding(rival.Cell.Y) && judge.HasComeNear(rival)))
            return 0;
        return Math.Max(0, Cost - rival.Strength / 2.0 - 1);
    }

    // Who is sent home comes back without his wounds, but hardly ever out of the pile.
    private int OfHealing(Summon rival) => Card.Does(RuleEffect.Recall) && !Card.Dismisses ? rival.FullLife - rival.Life : 0;

    // Any small blow would do for who hardly lives.
    private bool IsTooDearFor(Summon rival) => judge.IsDearBlow(Card) && rival.HardlyLives;

    // Of those who come for the last relic, the nearest is the one for a dear blow.
    private bool PassesNearerOne(Summon rival)
        => m_hasOneLeft && judge.IsDearBlow(Card) && m_sight.IsWorthGuarding(rival.Cell.Y)
            && m_rivals.Exists(s => IsNearerDanger(s, rival));

    private bool IsNearerDanger(Summon s, Summon rival)
        => s is { Strikes: true, Walks: true } && s.Cell.IsBehind(rival.Cell, player)
            && (s.Attack >= rival.Attack || judge.HasComeNear(s)) && !m_idle.Loses(s);

    // Who stands at a true relic is struck down or sent home before it falls.
    private bool RelievesRelicOf(Summon rival)
        => ((Card.IsBlow && outlook.FellsAim) || Card.Does(RuleEffect.Recall)) && judge.IsGnawing(rival);

    // Who arrives in a bush far ahead is at a relic sooner.
    private double OfDistance => GAIN * player.StepsTo(Cell.X);

    /// <summary>Of places that are as good otherwise, the one that he prefers.</summary>
    public double Preference
    {
        get
        {
            if (Card.IsSpell)
                return 0;
            if (judge.Shields(idea))
                return SHIELDING;
            if (Guarded is { IsTruth: true })
                return GAIN;
            // A wrong place costs something. If the right one counted more instead, he would come before better cards.
            if (Card.IsRooted)
                return -EFFECT / 2;
            if (Card.IsCreature && IsOutmatched)
                return -GAIN;
            return (Card.IsCreature || Card.IsTrap) && m_sight.IsWorthGuarding(Row) ? OfHome : 0;
        }
    }

    // Who takes the blows for a relic, or never leaves, is rather for a true one, also while he keeps secret which ones are.
    private Relic? Guarded
    {
        get
        {
            if (Card.Does(RuleEffect.Guard))
                return idea.SecondAim?.Piece as Relic;
            return Card.IsRooted ? Home : null;
        }
    }

    // A true relic comes first, above all if everybody knows it. Until then a guard would tell which it is, but traps lie before false
    // ones, too.
    private double OfHome
    {
        get
        {
            if (!Home.IsTrue)
                return GAIN / 2;
            if (Home.IsRevealed)
                return Card.IsTrap ? EFFECT / 2 : GAIN;
            return Card.IsTrap ? GAIN : GAIN / 2;
        }
    }
}
