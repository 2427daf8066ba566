/*
 * Carries out the effects of card rules that reach a player. Run picks the branch by rule.Do:
 * moves of cards go to fight.Decks, while points, reserve and seeds are changed here and journaled
 * only when the number really moves. Changes to what cards cost or deal are kept in lists on the
 * player, each with a filter and a number by which clients know it. Whatever has an end is
 * registered in fight.Lastings together with the action that undoes it.
 */
using com.corvane.zep.data;
using Corvane.Logging;
using Corvane.ZEP.Cards;
using Corvane.ZEP.Games.Events;
using Corvane.ZEP.Rules;
using EventType = Corvane.ZEP.Games.Events.GameEventData.Types.EventType;

namespace Corvane.ZEP.LocalServer.Fights.Refereeing;

/// <summary>The effects that reach a player: cards, points and prices.</summary>
internal sealed class PlayerEffects(Fight fight)
{
    /// <summary>False for an effect that isn't for players.</summary>
    public bool Run(CardRule rule, Cause cause, FightPlayer player, int value)
    {
        switch (rule.Do)
        {
            case RuleEffect.Draw:
                fight.Decks.Draw(player, value);
                return true;
            case RuleEffect.Discard:
                fight.Decks.Move(player, CardLocation.OwnHand, CardLocation.OwnGraveyard, value, FiltersOf(rule));
                return true;
            case RuleEffect.Return:
                fight.Decks.Move(player, CardLocation.OwnGraveyard, CardLocation.OwnHand, value, FiltersOf(rule));
                return true;
            case RuleEffect.Give:
                // Without a card behind the value nothing is given, yet the effect counts as
                // handled.
                if (fight.Values.CardOf(rule.Value, cause) is { } card)
                    fight.Decks.Give(player, card);
                return true;
            case RuleEffect.Fuse:
                if (fight.Values.CardOf(rule.Value, cause) is { } fused)
                    fight.Decks.Fuse(player, fused, FiltersOf(rule));
                return true;
            case RuleEffect.Points:
                ChangePoints(player, value);
                return true;
            case RuleEffect.Reserve:
                ChangeReserve(player, value);
                return true;
            case RuleEffect.Seeds:
                ChangeSeeds(player, value);
                return true;
            // ChangeCards tells the two apart by rule.Do. The Lasting it returns can be dropped
            // here, since it is already registered.
            case RuleEffect.Cost or RuleEffect.CardDamage:
                ChangeCards(rule, cause, player, value);
                return true;
            case RuleEffect.CardValues:
                GiveValues(rule, cause, player);
                return true;
            case RuleEffect.Count:
                Count(rule, cause, value);
                return true;
            case RuleEffect.Luck:
                GiveLuck(rule, cause, player);
                return true;
            case RuleEffect.Again:
                fight.Plays.Repeat(player);
                return true;
            default:
                return false;
        }
    }

    /// <summary>
    /// Points stop at 0, and LostPoints grows by what was really lost, not by what was asked: 3
    /// points and a change of -5 leave 0 and add 3. A gain adds nothing to LostPoints.
    /// </summary>
    public void ChangePoints(FightPlayer player, int change)
    {
        int before = player.ActionPoints;
        player.ActionPoints = Math.Max(0, before + change);
        player.LostPoints += Math.Max(0, before - player.ActionPoints);
        if (player.ActionPoints != before)
            fight.Journal.WriteChange(change > 0 ? EventType.ActionPointsGained : EventType.ActionPointsLost, player.Number, before,
                player.ActionPoints);
    }

    /// <summary>
    /// Stops at 0 and has no upper limit here. A change that leaves the number as it was, such as
    /// -2 on an empty reserve, is not journaled.
    /// </summary>
    public void ChangeReserve(FightPlayer player, int change)
    {
        int before = player.Reserve;
        player.Reserve = Math.Max(0, before + change);
        if (player.Reserve != before)
            fight.Journal.WriteChange(EventType.APReserveModified, player.Number, before, player.Reserve);
    }

    public void ChangeSeeds(FightPlayer player, int change)
    {
        int before = player.Seeds;
        // With a limit of 5, 4 seeds and a gain of 3 end at 5; the journal then says 4 to 5, and a
        // further gain writes nothing.
        player.Seeds = Math.Clamp(before + change, 0, fight.Options.MaxSeeds);
        if (player.Seeds != before)
            fight.Journal.WriteChange(EventType.SeedReserveModified, player.Number, before, player.Seeds);
    }

    /// <summary>Changes what the player's cards cost or deal, as long as told; null when it holds for good.</summary>
    public Lasting? ChangeCards(CardRule rule, Cause cause, FightPlayer player, int value)
    {
        // The same number goes out when the change begins and when it ends, so that clients can
        // match the two.
        int id = fight.NewChangeNumber();
        // Only the first filter of the rule counts; without one the change holds for all cards.
        var filter = FiltersOf(rule).FirstOrDefault() ?? new AllCardsFilter();
        if (rule.Do == RuleEffect.CardDamage)
        {
            player.DamageChanges.Add(new(id, value, filter));
            Write(fight, EventType.PlayerDamagesBoost, player, id, value, filter);
            // Uses the fight and player it is handed, not those of the method, because the end may
            // come in an imagined fight. Removing by number leaves other changes with an equal
            // value in place.
            return Last((f, p) =>
            {
                ((FightPlayer)p).DamageChanges.RemoveAll(c => c.Id == id);
                Write(f, EventType.PlayerDamagesBoost, p, id, 0, filter);
            });
        }
        var modifier = Values.Resolve(rule.Value, cause);
        // A SetCostModifier marks the change as one that sets, and its FinalModification marks it
        // as final too; with any other value both flags stay false.
        var change = new CostChange(id, value, modifier is SetCostModifier, modifier is SetCostModifier { FinalModification: true },
            filter);
        player.CostChanges.Add(change);
        WriteCost(fight, player, change, value);
        return Last((f, p) =>
        {
            ((FightPlayer)p).CostChanges.Remove(change);
            // Clients take 0 as the sign to forget the change.
            WriteCost(f, p, change, 0);
        });

        // With RuleEnd.Never nothing is registered, so the stop action never runs and the change
        // stays in the player's list.
        Lasting? Last(Action<Fight, Piece> stop) => rule.Until == RuleEnd.Never ? null : fight.Lastings.Add(new(player, cause, rule.Until, stop));
    }

    /// <summary>As long as told; null when it holds for good.</summary>
    public Lasting? GiveLuck(CardRule rule, Cause cause, FightPlayer player)
    {
        // A counter rather than a flag, so that effects may overlap: two of them bring 0 to 2, and
        // when one ends 1 is left.
        player.Luck++;
        return rule.Until == RuleEnd.Never ? null : fight.Lastings.Add(new(player, cause, rule.Until, static (_, p) => ((FightPlayer)p).Luck--));
    }

    /// <summary>
    /// Cards get the cost, life, attack and movement that the value says, for the rest of the fight: those of the hand that pass the
    /// filters or, without any, the card that does it.
    /// </summary>
    private void GiveValues(CardRule rule, Cause cause, FightPlayer player)
    {
        if (rule.Value is not CardData told)
        {
            Log.Error($"The card {cause.Card?.Data.Id} must say the new values of a card as a SummonCardData.");
            return;
        }
        var values = CardCharac.From(told);
        var filters = FiltersOf(rule);
        // Without filters the rule must come from a card, since cause.Card is then taken as given.
        // ToList settles the choice before the first card is changed.
        var cards = filters.Count > 0 ? player.Hand.Where(c => fight.Filters.Accepts(filters, c)) : [cause.Card!];
        foreach (var card in cards.ToList())
        {
            card.Values = values;
            fight.Journal.Write(EventType.DynamicCardValues, card.Number, values.CostAP, values.Life, values.Attack, values.MovementPoint);
        }
    }

    /// <summary>A number goes on towards the counter's end, whichever way that is; a modifier does what it says.</summary>
    private void Count(CardRule rule, Cause cause, int value)
    {
        // Only a holder that still stands and whose card has a counter can count; for anything
        // else this does nothing.
        if (cause.Holder is not { IsGone: false, Card.Counter: { } counter } holder)
            return;
        var (now, first, last) = counter;
        // A plain number follows the direction from first to last: on a counter from 3 to 0 that
        // stands at 2, a value of 1 gives 1. AddCardCounterModifier adds the value as it is,
        // whatever the direction.
        int next = Values.Resolve(rule.Value, cause) switch
        {
            ResetCardCounterModifier => first,
            SetCardCounterModifier => value,
            AddCardCounterModifier => now + value,
            _ => now + value * Math.Sign(last - first),
        };
        // The ends may lie either way round, so they are sorted before clamping. On a counter from
        // 0 to 3, 2 plus 2 stops at 3.
        next = Math.Clamp(next, Math.Min(first, last), Math.Max(first, last));
        if (next != now)
            fight.Turns.Count(holder, next);
    }

    /// <summary>What the owner's cards deal more than they say.</summary>
    public int DamageOf(Cause cause)
        => cause.Card == null ? 0 : cause.Owner.DamageChanges.Where(c => fight.Filters.Accepts(c.Filter, cause.Card)).Sum(c => c.Value);

    /// <summary>
    /// Entries of rule.On that aren't card filters are left out. What an empty list means is up to
    /// the caller: all cards in ChangeCards, the acting card in GiveValues.
    /// </summary>
    private static List<CardsFilter> FiltersOf(CardRule rule) => [.. rule.On.OfType<CardsFilter>()];

    /// <summary>
    /// The value is passed apart from the change, so that the end can be told with 0 while number,
    /// flags and filter stay the same.
    /// </summary>
    private static void WriteCost(Fight fight, Piece player, CostChange change, int value)
    {
        var e = Write(fight, EventType.PlayerCardCostModified, player, change.Id, value, change.Filter);
        e.Bool1 = change.Sets;
        e.Bool2 = change.IsFinal;
    }

    private static GameEventData Write(Fight fight, EventType type, Piece player, int id, int value, CardsFilter filter)
    {
        var e = fight.Journal.Write(type, player.Number, id);
        e.Sint1 = value;
        e.String1 = FilterText.Of(filter);
        return e;
    }
}
