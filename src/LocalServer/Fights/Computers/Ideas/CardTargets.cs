using com.corvane.zep.data;
using Corvane.ZEP.LocalServer.Fights.Computers.Seeing;
using Corvane.ZEP.LocalServer.Fights.Refereeing;
using Corvane.ZEP.Rules;
using static Corvane.ZEP.LocalServer.Fights.Computers.Seeing.Counts;

namespace Corvane.ZEP.LocalServer.Fights.Computers.Ideas;

/// <summary>At whom a card is aimed. Each rule names targets that nobody would choose for it.</summary>
internal sealed class CardTargets(Fight fight, FightPlayer player, Sight sight, FightCard card)
{
    /// <param name="spots">All targets that the card allows; those that nobody would choose are taken out.</param>
    /// <param name="wanted">What it asks for.</param>
    public List<Spot> Choose(List<Spot> spots, CastTarget wanted)
    {
        spots.RemoveAll(IsKnownToBeFalse);
        if (card.Mentions(RuleEffect.Attack) && (card.IsCreature || spots.Exists(IsFighter)))
            spots.RemoveAll(NeverStrikes);
        if (card.Does(RuleEffect.Heal))
            spots.RemoveAll(IsWholeBesideWounded);
        if (card.Does(RuleEffect.Armor) && !card.Does(RuleEffect.Attack) && !card.Does(RuleEffect.Movement))
            spots.RemoveAll(MeetsNobody);
        if (card.Does(RuleEffect.Range))
            spots.RemoveAll(HasNothingToShootAt);
        if (card.Does(RuleEffect.Guard))
            spots.RemoveAll(IsNoStrongerThanGuard);
        if (card.Does(RuleEffect.Silence) || (wanted == CastTarget.AnySummon && card.HasDamage))
            spots.RemoveAll(IsOwn);
        if (card.Does(RuleEffect.Recall))
            spots.RemoveAll(IsNeededThere);
        return spots;
    }

    private bool IsOwn(Spot spot) => spot.Piece?.Side == player;

    private Summon? OwnAt(Spot spot) => spot.Piece is Summon s && s.Owner == player ? s : null;

    private bool IsKnownToBeFalse(Spot spot)
        => spot.Piece is Relic { IsTrue: false } relic && relic.Owner == player && !IsBelieved(fight, relic);

    private bool IsFighter(Spot spot) => OwnAt(spot) is { CanStrike: true };

    /// <summary>Strength isn't for him, whatever else he would get, as long as there are others. Who brings it may keep it.</summary>
    private bool NeverStrikes(Spot spot) => OwnAt(spot) is { CanStrike: false };

    /// <summary>What heals is for the wounded of his row.</summary>
    private bool IsWholeBesideWounded(Spot spot)
        => spot.Piece is Summon s && s.Life >= s.FullLife
            && sight.Own.Exists(o => o.Life < o.FullLife && o.Cell.Y == s.Cell.Y);

    /// <summary>
    /// Armour that brings nothing else is for who meets a rival, be it one who waits for him or shoots from where he sits.
    /// </summary>
    private bool MeetsNobody(Spot spot)
        => OwnAt(spot) is { } own && sight.FirstRivalAhead(own.Cell) == null;

    /// <summary>Range isn't for who stands before a relic already.</summary>
    private bool HasNothingToShootAt(Spot spot) => spot.Piece is Summon s && s.Cell.X == player.LastColumn;

    /// <summary>Nobody takes the blows for one who is no stronger. Wounds don't make him weaker.</summary>
    private bool IsNoStrongerThanGuard(Spot spot) => spot.Piece is Summon s && s.FullStrength <= card.Strength;

    private bool IsNeededThere(Spot spot)
        => OwnAt(spot) is { } own && (IsWell(own) || IsGuardWhoCantReturn(own) || IsAtGoal(own) || IsAboutToStrike(own));

    /// <summary>Nobody is called back who is whole, unless he is about to walk on, and thorns on his way will kill him.</summary>
    private bool IsWell(Summon own) => own.Life >= own.FullLife && (own.IsSick || !IsDoomed(fight, own, onAny: true));

    /// <summary>He guards a true relic against somebody, and the points don't do to play him again in this turn.</summary>
    private bool IsGuardWhoCantReturn(Summon own)
        => sight.IsWorthGuarding(own.Cell.Y) && sight.HasRivalIn(own.Cell.Y) && player.IsInHalf(own.Cell)
            && fight.Costs.Of(card) + fight.Costs.Of(own.Card!) > player.ActionPoints;

    /// <summary>He has come as far as the rival's relic.</summary>
    private bool IsAtGoal(Summon own) => own.Strikes && own.Cell.X == player.LastColumn && !sight.RivalRelic(own.Cell.Y).IsGone;

    /// <summary>In this very turn he strikes a relic that may be true, or strikes down the first whom he meets, and lives.</summary>
    private bool IsAboutToStrike(Summon own)
    {
        if (own is not { Strikes: true, Walks: true, IsSick: false })
            return false;
        var first = fight.Objects.OfType<Summon>().Where(s => s.Cell.IsAheadOf(own.Cell, player)).MinBy(s => player.StepsTo(s.Cell.X));
        int goal = first?.Cell.X ?? player.Opponent.RelicColumn;
        if (Math.Abs(goal - own.Cell.X) - 1 > own.Movement)
            return false;
        if (first == null)
            return sight.IsGoal(own.Cell.Y);
        return first.Owner != player && own.Attack >= first.Toughness && !(first.Strikes && first.Attack >= own.Toughness);
    }
}
