using com.corvane.zep.data;
using Corvane.ZEP.LocalServer.Fights.Computers.Seeing;
using Corvane.ZEP.LocalServer.Fights.Refereeing;
using Corvane.ZEP.Rules;
using static Corvane.ZEP.LocalServer.Fights.Computers.Seeing.Counts;

namespace Corvane.ZEP.LocalServer.Fights.Computers.Ideas;

/// <summary>What a play is good for, as one sees it from its place alone.</summary>
internal enum Purpose
{
    None,

    /// <summary>It is about a false relic, about rivals who may come later, or for too few creatures.</summary>
    Small,

    /// <summary>It meets a rival before a true relic, goes for one that may be true, or needs no reason.</summary>
    Plain,
}

/// <summary>Tells what a play is good for.</summary>
internal sealed class Purposes(Fight fight, FightPlayer player, Sight sight)
{
    // Strength for all is for so many who walk and strike.
    private const int TROUPE = 3;

    // Who has no more attack and life gets to a relic only where nothing is in his way.
    private const int TINY = 2;

    /// <summary>
    /// Of a creature and of whom it helps as it comes, the lesser one. Who comes for nothing else may still help somebody who matters.
    /// </summary>
    public Purpose Of(Idea idea)
    {
        var first = OfCard(idea.Card, idea.Aim);
        if (idea.SecondAim is not { } second || second.Cell == idea.Aim.Cell)
            return first;
        var other = OfTarget(second);
        if (first == Purpose.None && other == Purpose.Plain)
            return Purpose.Small;
        return other < first ? other : first;
    }

    private Purpose OfCard(FightCard card, Spot aim) => card.Data switch
    {
        SummonCardData data => OfCreature(card, data, aim.Cell!.Value),
        AoeCardData { AoeType: AoeType.Trap } => OfPlace(aim.Cell!.Value, goesForRelics: false),
        AoeCardData { AoeType: not AoeType.Loot } => OfPlace(aim.Cell!.Value, goesForRelics: true),
        SpellCardData => OfSpell(card, aim),
        _ => OfTarget(aim),
    };

    private Purpose OfCreature(FightCard card, SummonCardData data, Cell cell)
    {
        bool walks = !card.IsRooted;
        bool isInTime = card.IsSudden || !sight.SoonTaken.Contains(cell.Y);
        bool getsThrough = data.Attack + data.Life > TINY || sight.IsWayFree(cell);
        bool strikes = !data.Properties.Contains(SummonProperty.DontStrike);
        return OfPlace(cell, goesForRelics: walks && strikes && isInTime && getsThrough, walks, card.Waits);
    }

    private Purpose OfSpell(FightCard card, Spot aim)
    {
        if (card.Cheers)
            return sight.Own.Count(s => IsCheered(s, card)) >= TROUPE ? Purpose.Plain : Purpose.Small;
        if (card.HasSplinters && aim.Piece is Summon aimed)
            return Best(sight.Rivals.Where(s => s.Cell.DistanceTo(aimed.Cell) <= 1).Select(static s => new Spot(s)));
        // Of all who become somebody else, the one who has most to do there.
        if (card.Rules.FirstOrDefault(static r => r is { Do: RuleEffect.Transform, On.Count: > 0 }) is { } change)
            return Best(fight.Effects.TargetsOf(change, new(player) { Card = card, Aim = aim }));
        return card.Does(RuleEffect.Recall) && aim.Piece?.Side == player ? Purpose.Plain : OfTarget(aim);
    }

    private Purpose Best(IEnumerable<Spot> targets) => targets.Select(OfTarget).DefaultIfEmpty().Max();

    /// <summary>Who is about to go home takes no strength along. It matters less where the spell also brings a card back.</summary>
    private bool IsCheered(Summon s, FightCard card)
        => s is { CanStrike: true, Walks: true, IsSlow: false }
            && (card.Returns || !sight.Taken.Contains(s.Cell.Y) || sight.HasRivalIn(s.Cell.Y));

    /// <summary>Of help for an own creature or relic, and of harm for a rival one.</summary>
    private Purpose OfTarget(Spot target) => target.Piece switch
    {
        Summon s => s.Owner == player ? OfHelp(s) : OfHarm(s),
        Relic r when r.Owner == player => r.IsTrue && !IsWalledOff(fight, player, r.Cell.Y) ? Purpose.Plain : Purpose.Small,
        Relic r => sight.IsGoal(r.Cell.Y) ? Purpose.Plain : Purpose.Small,
        _ => Purpose.Plain,
    };

    private Purpose OfHelp(Summon own)
    {
        bool isAtGoal = own.Cell.X == player.LastColumn && sight.IsGoal(own.Cell.Y);
        return isAtGoal ? Purpose.Plain : OfPlace(own.Cell, goesForRelics: own is { Walks: true, CanStrike: true }, own.Walks);
    }

    private Purpose OfHarm(Summon rival)
    {
        int row = rival.Cell.Y;
        bool isInTheWay = sight.IsGoal(row) && sight.Own.Exists(own => own.Cell.IsBehind(rival.Cell, player));
        if (isInTheWay || sight.IsOnlyGoal(row))
            return Purpose.Plain;
        if (OnlySits(rival))
            return rival.Card!.ActsLater ? Purpose.Small : Purpose.None;
        if (sight.IsWorthGuarding(row))
            return Purpose.Plain;
        return !sight.OwnRelic(row).IsGone || rival.Card!.ActsLater ? Purpose.Small : Purpose.None;
    }

    /// <summary>Who sits strikes nobody's relic, unless it is right before him or he shoots.</summary>
    private bool OnlySits(Summon s) => s.Range == null && s.Sits && player.StepsTo(s.Cell.X) > 1;

    /// <summary>The best reason to be there.</summary>
    /// <param name="goesForRelics">Whoever is there may strike the rival's relic.</param>
    /// <param name="walks">He doesn't stay there.</param>
    /// <param name="waits">He doesn't run off at once.</param>
    private Purpose OfPlace(Cell cell, bool goesForRelics, bool walks = false, bool waits = true)
    {
        goesForRelics = goesForRelics && !sight.Taken.Contains(cell.Y) && !IsHeldUp(cell);
        // Behind a rival's back he looks like a guard who has come too late.
        bool isTooLate = sight.HasRivalBehind(cell, mustStrike: true) && !sight.OwnRelic(cell.Y).IsGone;
        var attack = goesForRelics ? OfAttack(cell, isTooLate) : Purpose.None;
        var defence = OfDefence(cell, isTooLate);
        var guard = waits && !isTooLate && sight.IsWorthGuarding(cell.Y) ? OfGuard(cell, stays: !walks, goesForRelics) : Purpose.None;
        return Better(attack, Better(defence, guard));
    }

    private static Purpose Better(Purpose one, Purpose other) => one > other ? one : other;

    /// <summary>By somebody of his own who hardly walks, or by own thorns.</summary>
    private bool IsHeldUp(Cell cell)
        => fight.Objects.Any(o => o.Owner == player && o.Cell.IsAheadOf(cell, player) && (o is Summon s ? s.IsSlow : o.IsThorny));

    /// <summary>To go for the rival's relic.</summary>
    private Purpose OfAttack(Cell cell, bool isTooLate)
    {
        // Who looks like a late guard needs a goal that everybody knows, so that they see what he is after.
        if (sight.IsGoal(cell.Y))
            return !isTooLate || sight.RivalRelic(cell.Y).IsRevealed ? Purpose.Plain : Purpose.Small;
        return sight.IsWorthBreaking(cell.Y) && !sight.HasTrapAhead(cell) ? Purpose.Small : Purpose.None;
    }

    /// <summary>To meet a rival before a relic that he may take for a true one.</summary>
    private Purpose OfDefence(Cell cell, bool isTooLate)
    {
        if (!sight.HasRivalAhead(cell))
            return Purpose.None;
        bool isWorthIt = sight.IsWorthGuarding(cell.Y);
        // Where nothing is left to take, nobody joins guards who are strong enough.
        if (isWorthIt && (sight.HasOneLeft || !sight.RivalRelic(cell.Y).IsGone || IsOutnumbered(cell.Y)))
            return Purpose.Plain;
        return !isTooLate && (isWorthIt || IsBelieved(fight, sight.OwnRelic(cell.Y))) ? Purpose.Small : Purpose.None;
    }

    private bool IsOutnumbered(int row) => GuardIn(fight, player, row) <= StrengthIn(fight, player.Opponent, row);

    /// <summary>To wait before a true relic in case somebody comes.</summary>
    private Purpose OfGuard(Cell cell, bool stays, bool goesForRelics)
    {
        if (sight.HasGuard(cell))
            return sight.HasOneLeft && stays ? Purpose.Small : Purpose.None;
        if (sight.HasOneLeft || (stays && !goesForRelics))
            return Purpose.Plain;
        // Who walks has left by the time that somebody comes, unless that may be soon.
        return stays || sight.IsUrgent(cell.Y) ? Purpose.Small : Purpose.None;
    }
}
