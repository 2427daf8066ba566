using com.corvane.zep.data;
using Corvane.ZEP.Cards;
using Corvane.ZEP.LocalServer.Fights.Refereeing;
using Corvane.ZEP.Rules;

namespace Corvane.ZEP.LocalServer.Fights.Computers;

/// <summary>A play that the computer thinks of. Its card may need the reserve first.</summary>
internal readonly record struct Idea(FightCard Card, Spot Aim, Spot? SecondAim, bool NeedsReserve)
{
    /// <summary>The rival creature at which it is aimed.</summary>
    public Summon? Rival => Aim.Piece is Summon s && s.Owner != Card.Owner ? s : null;

    /// <summary>The own creature at which it is aimed.</summary>
    public Summon? Own => Aim.Piece is Summon s && s.Owner == Card.Owner ? s : null;
}

/// <summary>What a play is good for, as one sees it from its place alone.</summary>
internal enum Purpose
{
    None,

    /// <summary>It is about a false relic, about rivals who may come later, or for too few creatures.</summary>
    Small,

    /// <summary>It meets a rival before a true relic, goes for one that may be true, or needs no reason.</summary>
    Plain,
}

/// <summary>The plays that the computer thinks of at all, and what anybody sees of them at a glance, without looking ahead.</summary>
internal sealed class ComputerIdeas(Fight fight, FightPlayer player)
{
    // Strength for all is for so many who walk and strike.
    private const int TROUPE = 3;

    // Fewer columns to place creatures in are few.
    private const int MANY_COLUMNS = 2;

    // Who has no more attack and life gets to a relic only where nothing is in his way.
    private const int TINY = 2;

    private const int WORN = 2;

    /// <summary>Who walks so far in a turn is soon gone, or stands behind anybody else.</summary>
    public const int FLYING = 6;

    private readonly List<Relic> m_truths = ComputerCounts.FindTruths(fight, player);

    /// <summary>The rows whose rival relics will be gone anyway when this turn is over.</summary>
    public IReadOnlySet<int> Taken { get; set; } = new HashSet<int>();

    /// <summary>The rows whose rival relics will be gone before a new creature can get there.</summary>
    public IReadOnlySet<int> SoonTaken { get; set; } = new HashSet<int>();

    /// <summary>A creature that helps its side in other rows as long as it is there, and somebody is there for that: who walks and strikes, a rival who walks, a relic or the player.</summary>
    private bool HelpsOthers(FightCard card, Spot from) => card.Data is SummonCardData && card.Rules.Any(r => r.When == RuleMoment.Always
        && !r.On.Any(static f => f is OnSameRowFilterData or CellsAroundFilterData)
        && fight.Effects.TargetsOf(r, new(player) { Card = card, Aim = from }).Exists(t => t.Piece is Summon s ? s.Walks && (s.CanStrike || s.Owner != player) : t.Piece != null));

    /// <summary>Every way to play a card of the hand, of equal cards only one.</summary>
    public List<Idea> FindAll() => FindAll(isPicky: true);

    /// <summary>What nobody would think of, but for a victory or a relic.</summary>
    public List<Idea> FindOdd() => [.. FindAll(isPicky: false).Except(FindAll())];

    private List<Idea> FindAll(bool isPicky)
    {
        var ideas = new List<Idea>();
        foreach (var card in player.Hand.DistinctBy(c => (c.Data.Id, c.Cost)))
        {
            if (!CanPay(card, out bool needsReserve) || (isPicky && LacksRoom(card)))
                continue;
            foreach (var aim in FindTargets(card, card.Data.CastTarget, null, isPicky))
            {
                if (card.Data is AoeCardData && fight.AreaAt(aim.Cell!.Value) != null)
                    continue;
                var seconds = card.Data.SecondaryTargetOption() is { } wanted ? FindTargets(card, wanted, aim, isPicky) : [];
                // Without a second target, who gives strength keeps it for himself.
                if (card.Data.SecondaryTargetOption() == null || (card.Data.CanCastWithNoSecondaryTarget && (seconds.Count == 0 || card.Does(RuleEffect.Attack))))
                    ideas.Add(new(card, aim, null, needsReserve));
                ideas.AddRange(seconds.Select(second => new Idea(card, aim, second, needsReserve)));
            }
        }
        return ideas;
    }

    /// <summary>Of a creature and of whom it helps as it comes, the lesser one. Who comes for nothing else may still help somebody who matters.</summary>
    public Purpose PurposeOf(Idea idea)
    {
        var first = idea switch
        {
            { Card.Data: SummonCardData data, Aim.Cell: { } cell }
                => PurposeOf(cell, !idea.Card.IsRooted && !data.Properties.Contains(SummonProperty.DontStrike) && (idea.Card.IsSudden || !SoonTaken.Contains(cell.Y))
                    && (data.Attack + data.Life > TINY || IsOpen(cell)), !idea.Card.IsRooted, waits: idea.Card.Waits),
            { Card.Data: AoeCardData { AoeType: AoeType.Trap }, Aim.Cell: { } cell } => PurposeOf(cell, goesForRelics: false),
            { Card.Data: AoeCardData { AoeType: not AoeType.Loot }, Aim.Cell: { } cell } => PurposeOf(cell, goesForRelics: true),
            // Who is about to go home takes no strength along. It matters less where a card comes back, too.
            _ when idea.Card.Cheers => fight.SummonsOf(player).Count(s => s is { CanStrike: true, Walks: true } && !s.IsSlow && (idea.Card.Returns || !Taken.Contains(s.Cell.Y) || HasRivalIn(s.Cell.Y))) >= TROUPE
                ? Purpose.Plain : Purpose.Small,
            _ when idea.Card.HasSplinters && idea.Aim.Piece is Summon aimed => fight.SummonsOf(player.Opponent)
                .Where(s => s == aimed || ComputerCounts.AreNeighbours(s.Cell, aimed.Cell)).Select(s => PurposeOf(new Spot(s))).DefaultIfEmpty().Max(),
            // Of all who become somebody else, the one who has most to do there.
            _ when idea.Card is { Data: SpellCardData } card && card.Rules.FirstOrDefault(static r => r is { Do: RuleEffect.Transform, On.Count: > 0 }) is { } change
                => fight.Effects.TargetsOf(change, new(player) { Card = card, Aim = idea.Aim }).Select(PurposeOf).DefaultIfEmpty().Max(),
            _ => idea.Card.Does(RuleEffect.Recall) && idea.Aim.Piece?.Side == player ? Purpose.Plain : PurposeOf(idea.Aim),
        };
        if (idea.SecondAim is not { } second || second.Cell == idea.Aim.Cell)
            return first;
        var other = PurposeOf(second);
        return first == Purpose.None && other == Purpose.Plain ? Purpose.Small : other < first ? other : first;
    }

    /// <summary>A few imagined fights don't show whom chance may hit.</summary>
    public bool MayKillOwn(FightCard card)
        => card.Rules.Any(static r => r is { Do: RuleEffect.Damage, When: RuleMoment.Played or RuleMoment.Arrives, On: [SideFilterData { Value: SideFilterEnum.Allied }, .., RandomSelectionFilterData] })
            && fight.SummonsOf(player).Exists(static s => s.Life + s.Armor == 1);

    /// <summary>
    /// The own relic, and as long as there are several, any that the rival may take for a true one, since guards would tell which are. Where there is nothing to win either, it isn't worth pretending.
    /// </summary>
    public bool IsTrue(int row) => fight.RelicsOf(player)[row] is { IsGone: false } relic && !ComputerCounts.IsWalledOff(row, fight, player)
        && (relic.IsTrue || (m_truths.Count > 1 && IsWorthBreaking(row) && !Taken.Contains(row) && ComputerCounts.IsBelieved(fight, relic)));

    /// <summary>Somebody of his own meets him there, and might be gone by then.</summary>
    public bool HasStrikerFor(Summon rival) => fight.SummonsOf(player).Exists(s => s.Strikes && s.Cell.Y == rival.Cell.Y);

    public bool HasRivalIn(int row) => fight.SummonsOf(player.Opponent).Exists(s => s.Cell.Y == row);

    /// <summary>Somebody whom rivals meet before they get to the own relic.</summary>
    public bool IsShielded(int row) => ComputerCounts.FindFirst(fight, player, row)?.Owner == player;

    /// <summary>Almost anybody could break it.</summary>
    public bool IsWorn(int row) => fight.RelicsOf(player)[row].Life <= WORN;

    /// <summary>Somebody may get to an own relic in the turn in which he arrives: the rival is known to hold him, or has somebody there who lets all others do so.</summary>
    public bool ExpectsSudden => player.Opponent.Hand.Exists(c => c.IsShown && c.ComesAtOnce(player.Opponent))
        || fight.SummonsOf(player.Opponent).Exists(static s => !s.IsSilenced && s.Card!.Rules.Any(static r => r is { When: RuleMoment.AllyArrives, Do: RuleEffect.Charge }));

    /// <summary>The own relic may be lost before anybody could answer.</summary>
    private bool IsUrgent(int row) => IsWorn(row) || ExpectsSudden;

    public bool HasGuard(Cell cell) => CountGuards(cell) > 0;

    /// <summary>A true relic has nobody before it, and somebody may strike it in the turn in which he arrives. Who could get that far isn't counted.</summary>
    public bool IsExposed(Cell cell) => ExpectsSudden && IsTrue(cell.Y) && !HasGuard(cell) && !HasRivalBehind(cell);

    /// <summary>Other own ones at home in that row. Where it is urgent they have to be there after the next walk, too.</summary>
    private int CountGuards(Cell cell) => fight.SummonsOf(player).Count(s => s.Cell.Y == cell.Y && s.Cell != cell
        && player.IsInHalf(IsUrgent(cell.Y) && s.Walks && !s.IsSick ? s.Cell with { X = s.Cell.X + player.Forward * s.Movement } : s.Cell));

    public bool HasRivalBehind(Cell cell, bool mustStrike = false)
        => fight.SummonsOf(player.Opponent).Exists(s => (s.Strikes || !mustStrike) && s.Cell.Y == cell.Y && player.StepsTo(s.Cell.X) < player.StepsTo(cell.X));

    /// <summary>One who may come.</summary>
    public bool HasRivalAhead(Cell cell) => fight.SummonsOf(player.Opponent).Exists(s => !s.Sits && s.Cell.Y == cell.Y && player.StepsTo(s.Cell.X) > player.StepsTo(cell.X));

    /// <summary>One who has come further than so many steps, and whom a blow may drive back.</summary>
    public bool HasWalkerAhead(Cell cell, int steps) => fight.SummonsOf(player.Opponent).Exists(s => s.Walks && s.Cell.Y == cell.Y
        && player.StepsTo(s.Cell.X) > player.StepsTo(cell.X) && player.Opponent.StepsTo(s.Cell.X) > steps);

    /// <summary>Somebody may be at the last own true relic within two walks, and break it before long.</summary>
    public bool IsLastSought => m_truths is [var last] && fight.SummonsOf(player.Opponent).Exists(s => s is { Strikes: true, Walks: true } && s.Cell.Y == last.Cell.Y
        && player.StepsTo(s.Cell.X) <= 2 * s.Movement + 1 && last.Life <= ComputerJudge.LONG * s.Attack);

    /// <summary>Shoots at the last own true relic over everybody's head, and will break it before long.</summary>
    public Summon? FindSniper() => m_truths is not [var last] ? null : fight.SummonsOf(player.Opponent).Find(s => s is { IsSilenced: false, CanStrike: true } && s.Cell.Y == last.Cell.Y
        && last.Life <= ComputerJudge.LONG * s.Attack
        && s.Card!.Rules.Any(r => r is { When: RuleMoment.TurnEnds, Do: RuleEffect.Shoot } && fight.Effects.TargetsOf(r, new(s.Owner) { Card = s.Card, Holder = s }).Exists(t => t.Piece == last)));

    /// <summary>Beside somebody of his own who is about to fall to the rival before him, and hurts whoever stands around him by it.</summary>
    public bool IsBesideBurst(Cell cell) => fight.SummonsOf(player).Exists(s => !s.IsSilenced && ComputerCounts.AreNeighbours(s.Cell, cell)
        && s.Card!.Rules.Any(static r => r is { When: RuleMoment.Dies, Do: RuleEffect.Damage } && r.On.Any(static f => f is CellsAroundFilterData))
        && FirstRivalAhead(s.Cell) is { Strikes: true } first && ComputerCounts.AreNeighbours(s.Cell, first.Cell) && first.Attack >= s.Life + s.Armor);

    /// <summary>Whom somebody of his own would meet first from there.</summary>
    public Summon? FirstRivalAhead(Cell cell)
        => fight.SummonsOf(player.Opponent).Where(s => s.Cell.Y == cell.Y && player.StepsTo(s.Cell.X) > player.StepsTo(cell.X)).MinBy(s => player.StepsTo(s.Cell.X));

    public int CountOwnAhead(Cell cell) => fight.SummonsOf(player).Count(s => s.Cell.Y == cell.Y && player.StepsTo(s.Cell.X) > player.StepsTo(cell.X));

    /// <summary>Those who have only just come.</summary>
    public int CountFasterBehind(Cell cell, int steps)
        => fight.SummonsOf(player).Count(s => s.IsSick && s.Movement > steps && s.Cell.Y == cell.Y && player.StepsTo(s.Cell.X) < player.StepsTo(cell.X));

    /// <summary>Somebody slower whom he can't pass, and who has only just come. Who flies is too fast for anybody slower.</summary>
    public bool HasSlowerAhead(Cell cell, int steps)
        => fight.SummonsOf(player).Exists(s => s.Movement < steps && (s.IsSick || steps >= FLYING) && s.Cell.Y == cell.Y && player.StepsTo(s.Cell.X) > player.StepsTo(cell.X));

    /// <summary>Own ones, on which he would step.</summary>
    public bool HasThornsAhead(Cell cell) => fight.Objects.Any(o => o.Owner == player && o.IsThorny && o.Cell.Y == cell.Y && player.StepsTo(o.Cell.X) > player.StepsTo(cell.X));

    public bool HasTrapAhead(Cell cell) => CountTrapsAhead(cell) > 0;

    /// <summary>One that he reaches at his first walk.</summary>
    public bool HasTrapAhead(Cell cell, int steps)
        => fight.Objects.Any(o => o is Area { Data.AoeType: AoeType.Trap } && o.Owner != player && o.Cell.Y == cell.Y && player.StepsTo(o.Cell.X) - player.StepsTo(cell.X) is > 0 and var far && far <= steps);

    public int CountTrapsAhead(Cell cell)
        => fight.Objects.Count(o => o is Area { Data.AoeType: AoeType.Trap } && o.Owner != player && o.Cell.Y == cell.Y && player.StepsTo(o.Cell.X) > player.StepsTo(cell.X));

    /// <summary>A false relic that falls brings one more to place creatures in. Later nobody understands who still goes for it.</summary>
    private bool WantsColumns => player.SpawnColumns < MANY_COLUMNS;

    private bool IsWorthBreaking(int row) => MayBeTrue(row) || (WantsColumns && !fight.RelicsOf(player.Opponent)[row].IsGone);

    private bool IsOpen(Cell cell)
        => !HasTrapAhead(cell) && !fight.SummonsOf(player.Opponent).Exists(s => s.Cell.Y == cell.Y && player.StepsTo(s.Cell.X) > player.StepsTo(cell.X));

    /// <summary>Somebody who sits fills the only cell where rivals could come to that row.</summary>
    private bool IsShut(int row) => player.Opponent.SpawnColumns == 1 && fight.SummonAt(new(player.LastColumn, row)) is { } sitter && sitter.Owner != player && sitter.Sits
        && !fight.SummonsOf(player.Opponent).Exists(s => s != sitter && s.Cell.Y == row);

    /// <summary>Of help for an own creature or relic, and of harm for a rival one.</summary>
    private Purpose PurposeOf(Spot target) => target.Piece switch
    {
        Summon s when s.Owner == player && s.Cell.X == player.LastColumn && MayBeTrue(s.Cell.Y) => Purpose.Plain,
        Summon s when s.Owner == player => PurposeOf(s.Cell, s is { Walks: true, CanStrike: true }, s.Walks),
        Summon s when MayBeTrue(s.Cell.Y) && fight.SummonsOf(player).Exists(own => own.Cell.Y == s.Cell.Y && player.StepsTo(own.Cell.X) < player.StepsTo(s.Cell.X)) => Purpose.Plain,
        // There is nowhere else to go.
        Summon s when IsOnlyGoal(s.Cell.Y) => Purpose.Plain,
        Summon s when IsOnlyInTheWay(s) => s.Card!.ActsLater ? Purpose.Small : Purpose.None,
        Summon s when IsTrue(s.Cell.Y) => Purpose.Plain,
        Summon s => !fight.RelicsOf(player)[s.Cell.Y].IsGone || s.Card!.ActsLater ? Purpose.Small : Purpose.None,
        Relic r => (r.Owner == player ? r.IsTrue && !ComputerCounts.IsWalledOff(r.Cell.Y, fight, player) : MayBeTrue(r.Cell.Y)) ? Purpose.Plain : Purpose.Small,
        _ => Purpose.Plain,
    };

    /// <summary>Who sits strikes nobody's relic, unless it is right before him or he shoots.</summary>
    private bool IsOnlyInTheWay(Summon s) => s.Range == null && s.Sits && player.StepsTo(s.Cell.X) > 1;

    private Purpose PurposeOf(Cell cell, bool goesForRelics, bool walks = false, bool waits = true)
    {
        goesForRelics &= !Taken.Contains(cell.Y) && !fight.Objects.Any(o => o.Owner == player && o.Cell.Y == cell.Y && player.StepsTo(o.Cell.X) > player.StepsTo(cell.X)
            && (o is Summon s ? s.IsSlow : o.IsThorny));
        bool isAhead = HasRivalAhead(cell), isTooLate = HasRivalBehind(cell, mustStrike: true) && !fight.RelicsOf(player)[cell.Y].IsGone;
        // Behind a rival's back it looks like a guard who has come too late, unless everybody knows what he is after.
        if (goesForRelics && MayBeTrue(cell.Y) && (!isTooLate || fight.RelicsOf(player.Opponent)[cell.Y].IsRevealed))
            return Purpose.Plain;
        bool isLast = m_truths.Count == 1;
        // Where nothing is left to take, nobody follows those who will do.
        if (IsTrue(cell.Y) && isAhead && (isLast || !fight.RelicsOf(player.Opponent)[cell.Y].IsGone || ComputerCounts.GuardIn(cell.Y, fight, player) <= ComputerCounts.StrengthIn(cell.Y, fight, player.Opponent)))
            return Purpose.Plain;
        // One may wait for a rival, unless he runs off at once: before the last relic anybody, before another one who can stay.
        int guards = CountGuards(cell);
        bool isOpen = IsTrue(cell.Y) && !isTooLate && guards == 0 && waits;
        if (isOpen && ((!goesForRelics && !walks) || isLast))
            return Purpose.Plain;
        // Who walks has left by the time that somebody comes. He is worth it where that may be soon; who stays before the last one always is.
        bool isOfUse = IsTrue(cell.Y) && !isTooLate && waits && (guards == 0 ? !walks || IsUrgent(cell.Y) : isLast && !walks);
        // A false relic is worth breaking as long as there are few columns to place creatures in, and one that rivals know to be false isn't worth a guard.
        bool isWorthBreaking = IsWorthBreaking(cell.Y) && (MayBeTrue(cell.Y) || !HasTrapAhead(cell));
        bool isWorthMeeting = isAhead && !isTooLate && (IsTrue(cell.Y) || ComputerCounts.IsBelieved(fight, fight.RelicsOf(player)[cell.Y]));
        return isOfUse || (goesForRelics && isWorthBreaking) || isWorthMeeting ? Purpose.Small : Purpose.None;
    }

    /// <summary>The rival's relic. Everybody knows how many are true, so that the last hidden ones are known, too.</summary>
    public bool MayBeTrue(int row)
    {
        var relics = fight.RelicsOf(player.Opponent);
        return !relics[row].IsGone && (relics[row].IsRevealed ? relics[row].IsTrue : ComputerCounts.HasSecret(fight, player.Opponent));
    }

    /// <summary>The last of the rival's relics that may be true.</summary>
    public bool IsOnlyGoal(int row) => MayBeTrue(row) && HasOnlyGoal;

    /// <summary>Whether only one of the rival's relics may still be true.</summary>
    public bool HasOnlyGoal => Enumerable.Range(0, fight.Options.Rows).Count(MayBeTrue) == 1;

    /// <summary>The rival's relic, and everybody knows it to be true.</summary>
    public bool IsKnown(int row) => fight.RelicsOf(player.Opponent)[row] is { IsTrue: true, IsRevealed: true, IsGone: false };

    /// <summary>The same, or anybody can count that it is true: no false one is hidden any more.</summary>
    public bool IsCertain(int row) => IsKnown(row) || (fight.RelicsOf(player.Opponent) is var relics && relics[row] is { IsTrue: true, IsGone: false }
        && Array.TrueForAll(relics, static r => r.IsTrue || r.IsGone || r.IsRevealed));

    /// <summary>A spell for creatures of which half or more would find no place where there is anything to do.</summary>
    private bool LacksRoom(FightCard card)
    {
        var summoned = card.Data is not SpellCardData ? [] : card.Rules.Where(static r => r.Do is RuleEffect.Summon or RuleEffect.Resurrect && r.On.Any(static f => f is SpawnCellFilterData))
            .SelectMany(static r => r.On.OfType<RandomSelectionFilterData>()).ToList();
        if (summoned.Count == 0)
            return false;
        // They come up right before the relics.
        var free = Enumerable.Range(0, fight.Options.Rows).Where(row => fight.IsFree(new(player.RelicColumn + player.Forward, row))).ToList();
        int good = free.Count(row => IsTrue(row) || (MayBeTrue(row) && !Taken.Contains(row)) || (HasRivalIn(row) && !fight.RelicsOf(player)[row].IsGone));
        // Who has many points and can bring nobody else takes any chance.
        bool isAlone = player.ActionPoints >= ComputerJudge.VERY_MANY && player.Hand.TrueForAll(c => c.Data is not SummonCardData || !CanPay(c, out _));
        return good == 0 || (!isAlone && summoned.Exists(f => 2 * good * Math.Min(f.TargetsCount, free.Count) <= f.TargetsCount * free.Count));
    }

    /// <param name="card">The card.</param>
    /// <param name="needsReserve">Whether the reserve has to become action points first.</param>
    public bool CanPay(FightCard card, out bool needsReserve)
    {
        needsReserve = false;
        if (player.Has(SummonProperty.CantCastSpells) && card.Data is not SummonCardData)
            return false;
        var obstacle = fight.Costs.FindObstacle(player, card);
        if (obstacle == null)
            return true;
        // Some cards cost reserve points too, which would be gone.
        needsReserve = obstacle == Refusals.TooFewPoints && player.Reserve > 0 && fight.Costs.Of(card) <= player.ActionPoints + player.Reserve
            && Costs.FindFurtherObstacle(player, card) == null && !card.Data.SecondaryCosts.Any(static c => c is ApReserveCost or AllAPReserveConsumption);
        return needsReserve;
    }

    /// <summary>
    /// Strength isn't for creatures that never strike, whatever else they would get, as long as there are others. What heals is for the wounded of a row,
    /// and armour that brings nothing else for who meets a rival. Nobody guards a weaker one, but wounds don't count. Nobody throws at his own what others could get, or silences
    /// them. Nor does anybody come to a row, or lay anything there, where nothing is left to defend or to take. The last cell isn't for who never leaves it
    /// while others wait, unless there is a true relic to guard.
    /// </summary>
    private List<Spot> FindTargets(FightCard card, CastTarget wanted, Spot? first, bool isPicky = true)
    {
        var spots = fight.Aiming.SpotsFor(card, player, wanted, first).ToList();
        if (!isPicky)
            return spots;
        if (card.Rules.Any(static r => r.Do == RuleEffect.Attack) && (card.Data is SummonCardData || spots.Exists(s => s.Piece is Summon { CanStrike: true } own && own.Owner == player)))
            spots.RemoveAll(s => s.Piece is Summon { CanStrike: false } own && own.Owner == player);
        // Everybody knows that it is false.
        spots.RemoveAll(s => s.Piece is Relic { IsTrue: false } own && own.Owner == player && !ComputerCounts.IsBelieved(fight, own));
        if (card.Does(RuleEffect.Heal))
            spots.RemoveAll(s => s.Piece is Summon own && own.Life >= own.FullLife && fight.SummonsOf(player).Exists(o => o.Life < o.FullLife && o.Cell.Y == own.Cell.Y));
        if (card.Does(RuleEffect.Armor) && !card.Does(RuleEffect.Attack) && !card.Does(RuleEffect.Movement))
            spots.RemoveAll(s => s.Piece is Summon own && own.Owner == player && !MeetsRival(s));
        // Who stands before a relic has nothing to shoot at.
        if (card.Does(RuleEffect.Range))
            spots.RemoveAll(s => s.Piece is Summon own && own.Cell.X == player.LastColumn);
        if (card.Does(RuleEffect.Guard))
            spots.RemoveAll(s => s.Piece is Summon own && own.Attack + own.FullLife <= card.Strength);
        if ((wanted == CastTarget.AnySummon && card.Data.Effects.Any(static e => e is DamageData)) || card.Does(RuleEffect.Silence))
            spots.RemoveAll(s => s.Piece?.Side == player);
        if (card.Data is SummonCardData or AoeCardData && first == null)
            spots.RemoveAll(IsForsaken);
        if (card.Does(RuleEffect.Recall))
            spots.RemoveAll(s => s.Piece is Summon own && own.Owner == player && IsNeeded(own));
        if (card.Data is SummonCardData && first == null)
        {
            spots.RemoveAll(IsOnThorns);
            spots.RemoveAll(spots.FindAll(s => IsOnOwnTrap(s) && (card.IsRooted || HasRivalAhead(s.Cell!.Value))
                && ((!card.IsRooted && fight.RelicsOf(player)[s.Cell!.Value.Y].IsGone)
                    || spots.Exists(other => other.Cell!.Value.Y == s.Cell!.Value.Y && !IsOnOwnTrap(other) && !HasRivalBehind(other.Cell.Value)))).Contains);
        }
        if (card.Data is SummonCardData && first == null)
            spots.RemoveAll(spots.FindAll(s => IsOnTrap(s) && !IsOnlyDoor(s)).Contains);
        if (card.IsRooted && first == null)
        {
            spots.RemoveAll(s => IsShut(s.Cell!.Value.Y));
            spots.RemoveAll(spots.FindAll(IsInTheWay).Contains);
        }
        if (card.Data is AoeCardData area && first == null)
            spots.RemoveAll(s => IsMislaid(card, area.AoeType, s.Cell!.Value));
        if (first == null && card.IsRooted && spots is [{ Cell: { } last }] && !IsTrue(last.Y) && player.Hand.Exists(static c => c.Data is SummonCardData && !c.IsRooted))
            spots.Clear();
        return spots;

        // Nobody is called back who is whole, unless thorns will kill him at his next walk, who guards a true relic against somebody and can't come again at once, or who has come as far as the rival's.
        bool IsNeeded(Summon own) => (own.Life >= own.FullLife && (own.IsSick || !ComputerCounts.IsDoomed(fight, own, onAny: true)))
            || (IsTrue(own.Cell.Y) && HasRivalIn(own.Cell.Y) && player.IsInHalf(own.Cell) && fight.Costs.Of(card) + fight.Costs.Of(own.Card!) > player.ActionPoints)
            || (own.Strikes && own.Cell.X == player.LastColumn && !fight.RelicsOf(player.Opponent)[own.Cell.Y].IsGone) || IsAboutToWin(own);

        // He strikes a relic in this very turn that may be true, or strikes down the first whom he meets, and lives.
        bool IsAboutToWin(Summon own)
        {
            if (own is not { Strikes: true, Walks: true, IsSick: false })
                return false;
            var first = fight.Objects.OfType<Summon>().Where(s => s.Cell.Y == own.Cell.Y && player.StepsTo(s.Cell.X) > player.StepsTo(own.Cell.X)).MinBy(s => player.StepsTo(s.Cell.X));
            int steps = player.StepsTo(first?.Cell.X ?? player.LastColumn + player.Forward) - player.StepsTo(own.Cell.X) - 1;
            return steps <= own.Movement && (first == null ? MayBeTrue(own.Cell.Y) : first.Owner != player && own.Attack >= first.Life + first.Armor && !(first.Strikes && first.Attack >= own.Life + own.Armor));
        }

        // Also one who waits for him, or shoots from where he sits.
        bool MeetsRival(Spot spot) => spot.Piece is Summon own && own.Owner == player
            && fight.SummonsOf(player.Opponent).Exists(s => s.Cell.Y == own.Cell.Y && player.StepsTo(s.Cell.X) > player.StepsTo(own.Cell.X));

        bool IsOnThorns(Spot spot) => (fight.AreaAt(spot.Cell!.Value)).IsThorny;

        // Everybody sees that there is one, and who steps on it later may be somebody else.
        bool IsOnTrap(Spot spot) => fight.AreaAt(spot.Cell!.Value) is { Data.AoeType: AoeType.Trap } trap && trap.Owner != player;

        // Nobody would step on it, or he would be struck before it.
        bool IsOnOwnTrap(Spot spot) => fight.AreaAt(spot.Cell!.Value) is { Data.AoeType: AoeType.Trap } trap && trap.Owner == player;

        // A rival comes for a true relic, none has got past, and no other cell is left before it.
        bool IsOnlyDoor(Spot spot) => spot.Cell is { } cell && IsTrue(cell.Y) && HasRivalAhead(cell) && !HasRivalBehind(cell) && !spots.Exists(o => o.Cell!.Value.Y == cell.Y && !IsOnTrap(o));

        // Who never leaves his place takes the last one where others will want to pass.
        bool IsInTheWay(Spot spot) => spot.Cell is { } cell && MayBeTrue(cell.Y)
            && spots.Exists(other => other.Cell is { } last && last.Y == cell.Y && player.StepsTo(last.X) < player.StepsTo(cell.X));

        // Who sends others on, or helps those of other rows, may do so from anywhere.
        bool IsForsaken(Spot spot) => spot.Cell is { } cell && fight.RelicsOf(player)[cell.Y].IsGone && !MayBeTrue(cell.Y) && !card.Rallies && !HelpsOthers(card, spot)
            && (fight.RelicsOf(player.Opponent)[cell.Y].IsGone || !WantsColumns || card.Data is not SummonCardData || card.IsRooted);
    }

    /// <summary>
    /// Loot is for whoever comes first, a trap for somebody who comes or for a relic that matters, thorns lie before a relic and not before own feet,
    /// and a bush where nobody may arrive yet. One area of a kind is enough for a row, but for traps and those that
    /// hurt only rivals where one comes for a true relic. A glyph that helps whoever steps on it lies only where the own side attacks alone, and one that helps a whole row
    /// where somebody of his own is.
    /// </summary>
    private bool IsMislaid(FightCard card, AoeType kind, Cell cell)
    {
        return kind switch
        {
            AoeType.Loot => (HasRivalIn(cell.Y) || IsCutOff()) && !IsReached(cell),
            // Who only can't walk on strikes a relic all the same once he stands before it.
            AoeType.Trap => IsNeedless() || IsShut(cell.Y) || IsBehindSitter() || (player.StepsTo(cell.X) == 1 && card.Rules is [{ Do: RuleEffect.Property, Value: SetPropertyData { PropertyType: SummonProperty.NoMovementPoints } }]),
            AoeType.Glyph when card.Data.Effects.Any(static e => e is DamageData) && (fight.RelicsOf(player)[cell.Y].IsGone || IsReached(cell)) => true,
            // Those that hurt only rivals may lie before own feet.
            AoeType.Glyph when card.Rules.Any(ComputerCounts.HurtsEntrant) && fight.RelicsOf(player)[cell.Y].IsGone => true,
            _ when HasSame() && !(card.Rules.Any(ComputerCounts.HurtsEntrant) && IsTrue(cell.Y) && HasRivalIn(cell.Y)) => true,
            // What helps a whole row is for one where somebody is.
            _ when card.Rules.Any(static r => r.When == RuleMoment.Always && r.On.Any(static f => f is OnSameRowFilterData) && r.On.Any(static f => f is SideFilterData { Value: SideFilterEnum.Allied })) && !fight.SummonsOf(player).Exists(s => s.Cell.Y == cell.Y) => true,
            // What helps those beside it is for somebody who is still there then.
            AoeType.Glyph when card.Rules.Any(static r => r.When == RuleMoment.TurnStarts && r.On.Any(static f => f is CellsAroundFilterData))
                && !fight.SummonsOf(player).Exists(s => (s.IsSick || !s.Walks) && (s.Cell == cell || ComputerCounts.AreNeighbours(s.Cell, cell))) => true,
            AoeType.Bush => player.StepsTo(cell.X) <= player.SpawnColumns,
            _ => (card.Does(RuleEffect.Pull) || card.Does(RuleEffect.Attack)) && (HasRivalIn(cell.Y) || IsTrue(cell.Y) || !MayBeTrue(cell.Y)),
        };

        // The last one before it never leaves, and nobody arrives past him.
        bool IsCutOff() => fight.SummonsOf(player).Where(s => s.Cell.Y == cell.Y && player.StepsTo(s.Cell.X) < player.StepsTo(cell.X)).MaxBy(s => player.StepsTo(s.Cell.X)) is { } last
            && last.Sits && player.StepsTo(last.Cell.X) >= player.SpawnColumns;

        // Nobody gets past one who has sat down there.
        bool IsBehindSitter() => FirstRivalAhead(cell) is { } first && first.Sits && player.IsInHalf(first.Cell);

        // One before a false relic is enough to pretend.
        bool IsNeedless() => HasSame() ? !HasRivalIn(cell.Y) || !fight.RelicsOf(player)[cell.Y].IsTrue : !HasRivalIn(cell.Y) && !IsTrue(cell.Y);

        bool HasSame() => fight.Objects.Any(o => o is Area a && a.Data == card.Data && a.Owner == player && a.Cell.Y == cell.Y);
    }

    /// <summary>Somebody of his own steps there in this very turn, and meets no rival before.</summary>
    private bool IsReached(Cell cell)
    {
        int steps = player.StepsTo(cell.X);
        return fight.Objects.OfType<Summon>().Where(s => s.Cell.Y == cell.Y && player.StepsTo(s.Cell.X) <= steps).MaxBy(s => player.StepsTo(s.Cell.X))
            is { Walks: true, IsSick: false } nearest && nearest.Owner == player && player.StepsTo(nearest.Cell.X) + nearest.Movement >= steps;
    }
}
