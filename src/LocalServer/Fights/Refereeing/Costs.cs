/*
 * Prices a card in action points and in further costs, and takes both from the player.
 * FindObstacle only looks, and returns the reason for a refusal; Pay changes the player and checks
 * nothing, so the look has to come first. Both get the price from Of, which goes through the
 * owner's cost changes anew at each call.
 */
using com.corvane.zep.data;
using EventType = Corvane.ZEP.Games.Events.GameEventData.Types.EventType;

namespace Corvane.ZEP.LocalServer.Fights.Refereeing;

/// <summary>What cards cost, whether a player can pay it, and the paying.</summary>
internal sealed class Costs(Fight fight)
{
    /// <summary>In action points. Changes act in the order in which they came; the first final one wins outright.</summary>
    public int Of(FightCard card)
    {
        int cost = card.Cost;
        foreach (var change in card.Owner.CostChanges)
        {
            if (!fight.Filters.Accepts(change.Filter, card))
                continue;
            if (change.IsFinal)
                return change.Value;
            // A setting change drops the sum so far, and later ones build on it: 5, then -2, then
            // set to 1, then +1 gives 2.
            cost = change.Sets ? change.Value : cost + change.Value;
        }
        return Math.Max(0, cost);
    }

    /// <summary>Null when the player can pay all.</summary>
    public Guid? FindObstacle(FightPlayer player, FightCard card)
    {
        if (player.Has(SummonProperty.DiscardFromGraveyardAsApCost))
        {
            // Dead cards stand in for action points here, and card costs from the same graveyard
            // need theirs too: a price of 3 and a cost of 2 cards ask for 5.
            int others = card.Data.SecondaryCosts.OfType<CardCost>().Where(c => c.From == CardLocation.OwnGraveyard).Sum(c => c.Quantity);
            if (player.Graveyard.Count < Of(card) + others)
                return Refusals.TooFewDeadCards;
        }
        else if (player.ActionPoints < Of(card))
        {
            return Refusals.TooFewPoints;
        }
        return FindFurtherObstacle(player, card);
    }

    /// <summary>The first of its other costs that the player can't pay.</summary>
    public static Guid? FindFurtherObstacle(FightPlayer player, FightCard card)
    {
        foreach (var cost in card.Data.SecondaryCosts)
        {
            // Each cost is looked at alone, against what the player has before anything is paid; a
            // kind not listed here doesn't stand in the way.
            Guid? obstacle = cost switch
            {
                ApReserveCost c when player.Reserve < c.Quantity => Refusals.TooFewReservePoints,
                AllAPReserveConsumption when player.Reserve == 0 => Refusals.TooFewReservePoints,
                AllAPConsumption when player.ActionPoints == 0 => Refusals.TooFewPoints,
                SeedReserveConsumption when player.Seeds == 0 => Refusals.TooFewSeeds,
                // The played card counts too, as clients have it: a card that glows must not be refused.
                CardCost c when (Decks.At(player, c.From)?.Count ?? 0) < c.Quantity => Refusals.TooFewCards,
                _ => null,
            };
            if (obstacle != null)
                return obstacle;
        }
        return null;
    }

    public void Pay(FightPlayer player, FightCard card)
    {
        int cost = Of(card);
        player.LastCost = cost;
        if (player.Has(SummonProperty.DiscardFromGraveyardAsApCost))
            fight.Decks.Move(player, CardLocation.OwnGraveyard, CardLocation.Nowhere, cost);
        else
            PayPoints(player, cost);
        foreach (var other in card.Data.SecondaryCosts)
        {
            switch (other)
            {
                case CardCost c:
                    fight.Decks.Move(player, c.From, c.To, c.Quantity);
                    break;
                case ApReserveCost c:
                    fight.Effects.ChangeReserve(player, -c.Quantity);
                    break;
                case AllAPReserveConsumption:
                    fight.Effects.ChangeReserve(player, -player.Reserve);
                    break;
                case AllAPConsumption:
                    // Takes what the price left over: with 5 points and a price of 2, LastPayment
                    // ends at 3 while LastCost stays 2.
                    PayPoints(player, player.ActionPoints);
                    break;
                case SeedReserveConsumption:
                    fight.Effects.ChangeSeeds(player, -player.Seeds);
                    break;
            }
        }
    }

    private void PayPoints(FightPlayer player, int points)
    {
        // Set even for 0, so that an earlier payment doesn't linger; only the event is left out
        // then.
        player.LastPayment = points;
        if (points <= 0)
            return;
        // Written before the subtraction, as it reads the old points from the player.
        fight.Journal.WriteChange(EventType.ActionPointsUsed, player.Number, player.ActionPoints, player.ActionPoints - points);
        player.ActionPoints -= points;
    }
}
