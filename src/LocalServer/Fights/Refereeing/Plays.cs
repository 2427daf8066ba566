/*
 * Carries out what a player does in his turn: playing cards, using the reserve, planting seeds,
 * and repeating a spell. Commands are checked first and return a reason before the fight is
 * touched; null means done. A card then goes through Announce, which writes the root event, and
 * Carry, which nests the payment, the effect and the rules of other cards under it. Spells end in
 * Cast, which Repeat also uses, without price or move of a card.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Cards;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Games.Events;
using Corvane.ZEP.Rules;
using EventType = Corvane.ZEP.Games.Events.GameEventData.Types.EventType;

namespace Corvane.ZEP.LocalServer.Fights.Refereeing;

/// <summary>What a player does in his turn. A refused command changes nothing and gives the reason.</summary>
internal sealed class Plays(Fight fight)
{
    // The card that stands for all seeds of a reserve.
    private static readonly TradingCardId s_seed = 1187;

    public Guid? Play(FightPlayer player, int number, Location? location, Location? secondLocation)
    {
        var card = player.Hand.Find(c => c.Number == number);
        if (card == null)
            return Refusals.CardNotInHand;
        if (FindObstacle(player, card, location, secondLocation, out var aim, out var second) is { } obstacle)
            return obstacle;

        // A second location is announced only if a target was found there. A card that can do
        // without one is still played when the location is wrong, and clients then hear of no
        // second target.
        Carry(player, card, Announce(player, card, location!, second != null ? secondLocation : null), new(player) { Card = card, Aim = aim, SecondAim = second });
        return null;
    }

    /// <summary>Plays a card of the hand where it may be aimed, as who chose it has made sure.</summary>
    public void Carry(FightPlayer player, FightCard card, Spot aim, Spot? second)
        => Carry(player, card, Announce(player, card, null, null), new(player) { Card = card, Aim = aim, SecondAim = second });

    /// <summary>A creature comes to any free cell, as lessons want it; who can't pay for it needn't. Nothing happens where the cell is taken.</summary>
    public void Put(FightPlayer player, FightCard card, Cell cell)
    {
        if (!fight.IsFree(cell))
            return;
        var aim = new Spot(cell);
        // Any obstacle that Costs finds makes the card free; without one the usual price is paid.
        Carry(player, card, Announce(player, card, Aiming.LocationOf(aim, CastTarget.Cell), null), new(player) { Card = card, Aim = aim },
            isFree: fight.Costs.FindObstacle(player, card) != null);
    }

    /// <summary>Plays a card out of nowhere, which costs nothing. A creature may come to any free cell, all else keeps to its targets.</summary>
    public Guid? PlayFree(FightPlayer player, FightCard card, Location? location, Location? secondLocation)
    {
        var obstacle = FindTargets(card, player, location, secondLocation, out var aim, out var second);
        // Lifts the refusal for a creature when the chosen cell is free, even if the card's own
        // targets leave that cell out.
        if (obstacle != null && card.Data is SummonCardData && location?.Cell is { } place && fight.IsFree(new(place.X, place.Y)))
        {
            (aim, obstacle) = (new Spot(new Cell(place.X, place.Y)), null);
            // Looked up anew, as it depends on the aim. Finding none refuses nothing here.
            second = card.Data.SecondaryTargetOption() is { } wanted ? fight.Aiming.Find(card, player, wanted, secondLocation, aim) : null;
        }
        if (obstacle != null)
            return obstacle;
        // Carry takes the card out of the hand and reports it as coming from there, so it must be
        // put there first. This waits until no refusal is possible, which keeps the hand unchanged
        // after one.
        player.Hand.Add(card);
        using (fight.Journal.Under(fight.Journal.WriteRoot(EventType.AdminCommandEvent, player.Number)))
            fight.Decks.Moved(card, player, CardLocation.Nowhere, CardLocation.OwnHand, 0);
        Carry(player, card, Announce(player, card, location!, second != null ? secondLocation : null), new(player) { Card = card, Aim = aim, SecondAim = second }, isFree: true);
        return null;
    }

    /// <summary>All reserve points become action points.</summary>
    public Guid? UseReserve(FightPlayer player)
    {
        if (player.Reserve == 0)
            return Refusals.TooFewReservePoints;
        using (fight.Journal.Under(fight.Journal.WriteRoot(EventType.APReserveUsed, player.Number, player.Number)))
        {
            // Remembered before the reserve is emptied. With 2 action points and 3 in reserve the
            // event says 2 to 5, and the rules raised below already find 5 and 0.
            player.LastReserveUse = player.Reserve;
            fight.Journal.WriteChange(EventType.ActionPointsGained, player.Number, player.ActionPoints,
                player.ActionPoints + player.Reserve);
            player.ActionPoints += player.Reserve;
            player.Reserve = 0;
            fight.Abilities.RaiseAll(RuleMoment.ReserveUsed, player, null);
            fight.Auras.Update();
        }
        fight.FinishIfDecided();
        return null;
    }

    /// <summary>
    /// The player's last spell happens once more, to the same target or, if that is gone, to another of its side; nothing without one.
    /// </summary>
    public void Repeat(FightPlayer player)
    {
        if (player.LastSpell is not var (spell, before, side))
            return;
        var spots = fight.Aiming.SpotsFor(spell, player, spell.Data.CastTarget).ToList();
        // A piece is the same target even if it has moved since; a spot without a piece must be
        // the same cell.
        int same = spots.FindIndex(s => s.Piece == before.Piece && (s.Piece != null || s.Cell == before.Cell));
        // Otherwise a throw picks among the spots whose piece is on the remembered side. For a
        // bare cell that side is null, which spots without a piece match.
        if ((same >= 0 ? spots[same] : OneOf(spots.Where(s => s.Piece?.Side == side))) is not { } aim)
            return;
        // The second target of the first cast isn't remembered, so a throw picks one that suits
        // the new aim.
        Spot? second = spell.Data.SecondaryTargetOption() is { } wanted ? OneOf(fight.Aiming.SpotsFor(spell, player, wanted, aim)) : null;
        // If a second target is needed and none is found, the repetition is dropped.
        if (second != null || spell.Data.SecondaryTargetOption() == null || spell.Data.CanCastWithNoSecondaryTarget)
            Cast(spell, new(player) { Card = spell, Aim = aim, SecondAim = second });

        // An empty choice gives null, so that no throw is made over nothing.
        Spot? OneOf(IEnumerable<Spot> spots) => spots.ToList() is { Count: > 0 } all ? fight.Throws.OneOf(all) : null;
    }

    /// <summary>Plants the whole reserve of seeds as one.</summary>
    public Guid? PlaySeed(FightPlayer player, Location? location)
    {
        if (player.Seeds == 0 || fight.Cards.DataOf(s_seed) is not AoeCardData data)
            return Refusals.TooFewSeeds;
        var card = fight.MakeCard(data.Id, player);
        // The seed needs a cell where no area lies yet.
        if (fight.Aiming.Find(card, player, data.CastTarget, location) is not { Cell: { } cell } || fight.AreaAt(cell) != null)
            return Refusals.Of(data.CastTarget);
        using (fight.Journal.Under(Announce(player, card, location!, null)))
        {
            // Kept in a local because the reserve is emptied before the area is laid: with 4 seeds
            // the journal says 4 to 0, and Lay still gets 4.
            int seeds = player.Seeds;
            fight.Effects.ChangeSeeds(player, -seeds);
            fight.Journal.Write(EventType.SeedPlanted, player.Number);
            fight.Arrivals.Lay(card, player, cell, seeds);
            fight.Journal.Write(EventType.CardPlayed, player.Number, card.Number);
        }
        return null;
    }

    /// <summary>Why a card can't be played like this; null when it can.</summary>
    public Guid? FindObstacle(FightPlayer player, FightCard card, Location? location, Location? secondLocation)
        => FindObstacle(player, card, location, secondLocation, out _, out _);

    private Guid? FindObstacle(FightPlayer player, FightCard card, Location? location, Location? secondLocation, out Spot? aim, out Spot? second)
    {
        // Both are cleared first because the early refusal and a refused price return without
        // looking for targets.
        aim = second = null;
        // Stops spells and areas alike; creatures can still be played.
        if (player.Has(SummonProperty.CantCastSpells) && card.Data is SpellCardData or AoeCardData)
            return Refusals.CantCastSpells;
        // The price is checked before the targets, so its reason wins when both are wrong.
        return fight.Costs.FindObstacle(player, card) ?? FindTargets(card, player, location, secondLocation, out aim, out second);
    }

    private Guid? FindTargets(FightCard card, FightPlayer player, Location? location, Location? secondLocation, out Spot? aim,
        out Spot? second)
    {
        second = null;
        aim = fight.Aiming.Find(card, player, card.Data.CastTarget, location);
        if (aim == null)
            return Refusals.Of(card.Data.CastTarget);
        if (card.Data is AoeCardData && aim is { Cell: { } cell } && fight.AreaAt(cell) != null)
            return Refusals.AreaThere;
        if (card.Data.SecondaryTargetOption() is not { } wanted)
            return null;
        // The first aim is passed along, since what may be the second target can depend on it.
        second = fight.Aiming.Find(card, player, wanted, secondLocation, aim);
        if (second != null || card.Data.CanCastWithNoSecondaryTarget)
            return null;
        // Tells a second target that was never named from one that was named but doesn't fit.
        return secondLocation == null ? Refusals.NoSecondTarget : Refusals.Of(wanted);
    }

    private void Carry(FightPlayer player, FightCard card, GameEventData announced, Cause cause, bool isFree = false)
    {
        using (fight.Journal.Under(announced))
        {
            // The card leaves the hand before its effects run, so that those which go through the
            // hand, such as new card values, don't find it there.
            player.Hand.Remove(card);
            if (!isFree)
                fight.Costs.Pay(player, card);
            fight.Decks.Moved(card, player, CardLocation.OwnHand, CardLocation.Playground, 0);
            PutIntoEffect(player, card, cause);
            // Once the fight is decided no other card reacts, but the closing CardPlayed event is
            // still written.
            if (!fight.IsDecided)
                RaisePlayed(player, card);
            fight.Journal.Write(EventType.CardPlayed, player.Number, card.Number);
        }
        // Waits until the card's event is closed, so that the end of the fight isn't written as a
        // consequence nested under it.
        fight.FinishIfDecided();
    }

    /// <summary>
    /// Must be called before the effects are run, since the returned event is the parent of all
    /// they write.
    /// </summary>
    private GameEventData Announce(FightPlayer player, FightCard card, Location? location, Location? second)
    {
        var e = fight.Journal.WriteRoot(EventType.CardToBePlayed, player.Number, card.Number);
        e.Uint1 = card.Printing.Value;
        e.Location1 = location;
        e.Location2 = second;
        return e;
    }

    private void PutIntoEffect(FightPlayer player, FightCard card, Cause cause)
    {
        switch (card.Data)
        {
            case SummonCardData:
                // Creatures and areas need an aim with a cell; without one this throws.
                fight.Arrivals.Bring(card, player, cause.Aim!.Value.Cell!.Value, cause);
                break;
            case AoeCardData:
                fight.Arrivals.Lay(card, player, cause.Aim!.Value.Cell!.Value);
                break;
            default:
                // Whom it wins over changes sides.
                var side = cause.Aim?.Piece?.Side;
                // LastSpell is set only after the cast, so a spell that repeats finds the one
                // played before it. The card also reaches the graveyard only afterwards, so its
                // own effects can't fetch it from there.
                Cast(card, cause);
                // What repeats another spell would repeat itself for ever.
                if (!card.Rules.Any(r => r.Do == RuleEffect.Again))
                    player.LastSpell = (card, cause.Aim!.Value, side);
                fight.Decks.ToGraveyard(card, CardLocation.Playground);
                break;
        }
    }

    /// <summary>
    /// Effects of the card's record come first, with the cause named in their events, then the
    /// rules for the moment of playing. Foresight judges by the same two sources, so a third one
    /// added here would have to be added there.
    /// </summary>
    private void Cast(FightCard spell, Cause cause)
    {
        using (fight.Journal.For(cause))
        {
            foreach (var effect in spell.Data.Effects)
                fight.Effects.RunRecord(effect, cause);
        }
        fight.Abilities.Run(RuleMoment.Played, cause);
    }

    /// <summary>
    /// The player's own side reacts before the opponent's.
    /// </summary>
    private void RaisePlayed(FightPlayer player, FightCard card)
    {
        foreach (var side in new[] { player, player.Opponent })
            fight.Abilities.RaiseAll(RuleMoment.CardPlayed, side, null, card);
    }
}
