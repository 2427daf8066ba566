using com.corvane.zep.data;
using Corvane.ZEP.LocalServer.Fights.Refereeing;
using Corvane.ZEP.Rules;
using static Corvane.ZEP.LocalServer.Fights.Computers.Seeing.Counts;

namespace Corvane.ZEP.LocalServer.Fights.Computers.Seeing;

/// <summary>What anybody in the player's place sees of the board at a glance, without looking ahead.</summary>
internal sealed class Sight(Fight fight, FightPlayer player)
{
    // Fewer columns to place creatures in are few.
    private const int MANY_COLUMNS = 2;

    private readonly List<Relic> m_truths = FindTruths(fight, player);

    /// <summary>His own creatures.</summary>
    public List<Summon> Own { get; } = fight.SummonsOf(player);

    /// <summary>The creatures of the other side.</summary>
    public List<Summon> Rivals { get; } = fight.SummonsOf(player.Opponent);

    // The relics.

    /// <summary>The own relic.</summary>
    public Relic OwnRelic(int row) => fight.RelicsOf(player)[row];

    /// <summary>The rival's relic.</summary>
    public Relic RivalRelic(int row) => fight.RelicsOf(player.Opponent)[row];

    /// <summary>The rows whose rival relics will be gone anyway when this turn is over.</summary>
    /// <remarks>This and the next one tell what looking ahead has shown. Before that, and in imagined fights, both are empty.</remarks>
    public IReadOnlySet<int> Taken { get; set; } = new HashSet<int>();

    /// <summary>The rows whose rival relics will be gone before a new creature can get there.</summary>
    public IReadOnlySet<int> SoonTaken { get; set; } = new HashSet<int>();

    /// <summary>Whether only one own true relic is left.</summary>
    public bool HasOneLeft => m_truths.Count == 1;

    /// <summary>
    /// Whether the own relic is worth a guard: a true one, unless nobody can get at it. As long as several true ones are left, so is any
    /// that the rival may take for one, since guards would tell which are. But where there is nothing to win either, it isn't worth
    /// pretending.
    /// </summary>
    /// <remarks>Where a rule asks this and speaks of a true relic, one that only seems to be true is meant, too.</remarks>
    public bool IsWorthGuarding(int row)
    {
        var home = OwnRelic(row);
        if (home.IsGone || IsWalledOff(fight, player, row))
            return false;
        return home.IsTrue || (m_truths.Count > 1 && IsWorthBreaking(row) && !Taken.Contains(row) && IsBelieved(fight, home));
    }

    public bool HasWornRelic(int row) => OwnRelic(row).IsWorn;

    /// <summary>The rival's relic may be true. Everybody knows how many are: once those have been seen, hidden ones are false.</summary>
    public bool IsGoal(int row)
    {
        var goal = RivalRelic(row);
        return !goal.IsGone && (goal.IsRevealed ? goal.IsTrue : HasSecret(fight, player.Opponent));
    }

    /// <summary>The rival's relic, and everybody knows it to be true.</summary>
    public bool IsKnownGoal(int row) => RivalRelic(row) is { IsTruth: true, IsRevealed: true };

    /// <summary>The same, or anybody can count that it is true: no false one is hidden any more.</summary>
    public bool IsCertainGoal(int row)
        => IsKnownGoal(row) || (RivalRelic(row).IsTruth
            && Array.TrueForAll(fight.RelicsOf(player.Opponent), static r => r.IsTrue || r.IsGone || r.IsRevealed));

    /// <summary>Whether only one of the rival's relics may still be true.</summary>
    public bool HasOnlyGoal => Enumerable.Range(0, fight.Options.Rows).Count(IsGoal) == 1;

    /// <summary>The last of the rival's relics that may be true.</summary>
    public bool IsOnlyGoal(int row) => IsGoal(row) && HasOnlyGoal;

    /// <summary>
    /// A false relic that falls brings one more column to place creatures in. Later nobody understands who still goes for it.
    /// </summary>
    public bool WantsColumns => player.SpawnColumns < MANY_COLUMNS;

    public bool IsWorthBreaking(int row) => IsGoal(row) || (WantsColumns && !RivalRelic(row).IsGone);

    /// <summary>Nothing is left there to defend or to take.</summary>
    public bool IsForsaken(int row) => OwnRelic(row).IsGone && !IsGoal(row);

    // Who stands in a row.

    public bool HasOwnIn(int row) => Own.Exists(s => s.Cell.Y == row);

    public bool HasRivalIn(int row) => Rivals.Exists(s => s.Cell.Y == row);

    /// <summary>One who may come.</summary>
    public bool HasRivalAhead(Cell cell) => Rivals.Exists(s => !s.Sits && s.Cell.IsAheadOf(cell, player));

    public bool HasRivalBehind(Cell cell, bool mustStrike = false)
        => Rivals.Exists(s => (s.Strikes || !mustStrike) && s.Cell.IsBehind(cell, player));

    /// <summary>A rival who has come further than so many steps, and whom a push may drive back.</summary>
    public bool HasWalkerAhead(Cell cell, int steps)
        => Rivals.Exists(s => s.Walks && s.Cell.IsAheadOf(cell, player) && player.Opponent.StepsTo(s.Cell.X) > steps);

    /// <summary>Whom somebody of his own would meet first from there.</summary>
    public Summon? FirstRivalAhead(Cell cell) => Rivals.Where(s => s.Cell.IsAheadOf(cell, player)).MinBy(s => player.StepsTo(s.Cell.X));

    /// <summary>Neither a rival nor a trap is in the way to the rival's relic.</summary>
    public bool IsWayFree(Cell cell) => !HasTrapAhead(cell) && FirstRivalAhead(cell) == null;

    /// <summary>Somebody who sits fills the only cell where rivals could come to that row.</summary>
    public bool IsShut(int row)
        => player.Opponent.SpawnColumns == 1
            && fight.SummonAt(player.Opponent.DoorIn(row)) is { Sits: true } sitter && sitter.Owner != player
            && !Rivals.Exists(s => s != sitter && s.Cell.Y == row);

    public int CountOwnAhead(Cell cell) => Own.Count(s => s.Cell.IsAheadOf(cell, player));

    /// <summary>Faster ones who have only just come, and would have to wait behind him.</summary>
    public int CountFasterBehind(Cell cell, int steps) => Own.Count(s => s.IsSick && s.Movement > steps && s.Cell.IsBehind(cell, player));

    /// <summary>Somebody slower whom he can't pass, and who has only just come. Who flies is too fast for anybody slower.</summary>
    public bool HasSlowerAhead(Cell cell, int steps)
        => Own.Exists(s => s.Movement < steps && (s.IsSick || steps >= FLYING) && s.Cell.IsAheadOf(cell, player));

    // Who guards a row.

    /// <summary>Somebody whom rivals meet before they get to the own relic.</summary>
    public bool IsShielded(int row) => FindFirst(fight, player, row)?.Owner == player;

    /// <summary>Somebody of his own who strikes is in that rival's row. He may stop him, unless he is gone by then.</summary>
    public bool HasStrikerFor(Summon rival) => Own.Exists(s => s.Strikes && s.Cell.Y == rival.Cell.Y);

    /// <summary>Another own one is at home in that row. Where it is urgent he has to be there after the next walk, too.</summary>
    public bool HasGuard(Cell cell)
    {
        bool isUrgent = IsUrgent(cell.Y);
        return Own.Exists(s => s.Cell.Y == cell.Y && s.Cell != cell && player.IsInHalf(isUrgent ? CellAfterWalk(s) : s.Cell));
    }

    private Cell CellAfterWalk(Summon s) => s.Walks && !s.IsSick ? s.Cell with { X = s.Cell.X + player.Forward * s.Movement } : s.Cell;

    // Dangers that everybody sees.

    /// <summary>
    /// A rival may get to an own relic in the turn in which he arrives: the opponent is known to hold such a card, or has somebody
    /// there who lets all others do so.
    /// </summary>
    public bool ExpectsSudden
        => player.Opponent.Hand.Exists(c => c.IsShown && c.ComesAtOnce(player.Opponent))
            || Rivals.Exists(static s => !s.IsSilenced && s.Card!.DoesAt(RuleMoment.AllyArrives, RuleEffect.Charge));

    /// <summary>The own relic may be lost before anybody could answer.</summary>
    public bool IsUrgent(int row) => HasWornRelic(row) || ExpectsSudden;

    /// <summary>
    /// A true relic has nobody before it, and somebody may strike it in the turn in which he arrives. Whether he gets as far as that isn't
    /// worked out for each row.
    /// </summary>
    public bool IsExposed(Cell cell) => ExpectsSudden && IsWorthGuarding(cell.Y) && !HasGuard(cell) && !HasRivalBehind(cell);

    /// <summary>Somebody may be at the last own true relic within two walks, and break it before long.</summary>
    public bool IsLastSought
        => m_truths is [var last] && Rivals.Exists(s => s is { Strikes: true, Walks: true } && s.Cell.Y == last.Cell.Y
            && player.StepsTo(s.Cell.X) <= 2 * s.Movement + 1 && s.BreaksSoon(last));

    /// <summary>Shoots at the last own true relic over everybody's head, and will break it before long.</summary>
    public Summon? FindSniper()
        => m_truths is not [var last] ? null
            : Rivals.Find(s => s.Cell.Y == last.Cell.Y && s.BreaksSoon(last) && ShootsAt(s, last));

    private bool ShootsAt(Summon s, Relic relic)
        => s is { IsSilenced: false, CanStrike: true } && s.Card!.Rules.Any(r => r is { When: RuleMoment.TurnEnds, Do: RuleEffect.Shoot }
            && fight.Effects.TargetsOf(r, new(s.Owner) { Card = s.Card, Holder = s }).Exists(t => t.Piece == relic));

    /// <summary>
    /// Beside somebody of his own who is about to fall to the rival before him, and hurts whoever stands around him by it.
    /// </summary>
    public bool IsBesideBurst(Cell cell) => Own.Exists(s => s.Cell.IsBeside(cell) && Bursts(s) && FallsToNext(s));

    private static bool Bursts(Summon s)
        => !s.IsSilenced && s.Card!.Rules.Any(static r
            => r is { When: RuleMoment.Dies, Do: RuleEffect.Damage } && r.On.Any(static f => f is CellsAroundFilterData));

    private bool FallsToNext(Summon s)
        => FirstRivalAhead(s.Cell) is { Strikes: true } first && s.Cell.IsBeside(first.Cell) && first.Attack >= s.Toughness;

    /// <summary>The card hurts some of his own side, and a few imagined fights don't show whom chance may hit.</summary>
    public bool MayKillOwn(FightCard card) => card.Rules.Any(HurtsSomeOwn) && Own.Exists(static s => s.Toughness == 1);

    private static bool HurtsSomeOwn(CardRule rule)
        => rule is { Do: RuleEffect.Damage, When: RuleMoment.Played or RuleMoment.Arrives }
            && rule.On is [SideFilterData { Value: SideFilterEnum.Allied }, .., RandomSelectionFilterData];

    // What lies in a row.

    public int CountTrapsAhead(Cell cell) => fight.Objects.Count(o => o.IsTrapOf(player.Opponent) && o.Cell.IsAheadOf(cell, player));

    public bool HasTrapAhead(Cell cell) => CountTrapsAhead(cell) > 0;

    /// <summary>One that he reaches at his first walk.</summary>
    public bool HasTrapAhead(Cell cell, int steps)
        => fight.Objects.Any(o => o.IsTrapOf(player.Opponent) && o.Cell.IsAheadOf(cell, player) && o.Cell.DistanceTo(cell) <= steps);

    /// <summary>Own ones, on which he would step.</summary>
    public bool HasThornsAhead(Cell cell) => fight.Objects.Any(o => o.Owner == player && o.IsThorny && o.Cell.IsAheadOf(cell, player));
}
