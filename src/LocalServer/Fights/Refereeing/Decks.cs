using com.corvane.zep.data;
using Corvane.ZEP.Rules;
using EventType = Corvane.ZEP.Games.Events.GameEventData.Types.EventType;

namespace Corvane.ZEP.LocalServer.Fights.Refereeing;

/// <summary>Moves cards between piles, hands, graveyards and nowhere.</summary>
internal sealed class Decks(Fight fight)
{
    /// <summary>Draws from the top of the pile; a card for which the hand has no room goes to the graveyard.</summary>
    public void Draw(FightPlayer player, int count = 1)
    {
        for (int i = 0; i < count && player.Pile.Count > 0; i++)
        {
            var card = player.Pile[^1];
            player.Pile.RemoveAt(player.Pile.Count - 1);
            ToHand(card, player, CardLocation.OwnPile, i);
        }
    }

    public void ToHand(FightCard card, FightPlayer player, CardLocation from, int place = 0)
    {
        if (player.Hand.Count < fight.Options.HandLimit)
        {
            player.Hand.Add(card);
            card.IsShown = from != CardLocation.OwnPile;
            Moved(card, player, from, CardLocation.OwnHand, place);
            return;
        }
        player.Overdrawn++;
        using (fight.Journal.Under(fight.Journal.Write(EventType.HandFull, player.Number)))
        {
            ToGraveyard(card, from, place);
            fight.Abilities.RaiseAll(RuleMoment.Overdrawn, player, null, overdrawn: 1);
        }
    }

    public void ToGraveyard(FightCard card, CardLocation from, int place = 0)
    {
        card.Owner.Graveyard.Add(card);
        Moved(card, card.Owner, from, CardLocation.OwnGraveyard, place);
    }

    /// <summary>To a place in the pile that nobody knows, or to one of its ends.</summary>
    public void ToPile(FightCard card, CardLocation from, int place = 0, MoveCardSourceLocation inPile = MoveCardSourceLocation.Random)
    {
        switch (inPile)
        {
            case MoveCardSourceLocation.Top:
                card.Owner.Pile.Add(card);
                break;
            case MoveCardSourceLocation.Bottom:
                card.Owner.Pile.Insert(0, card);
                break;
            default:
                PutBack(card);
                break;
        }
        Moved(card, card.Owner, from, CardLocation.OwnPile, place);
    }

    public void Banish(FightCard card, CardLocation from)
    {
        using (fight.Journal.Under(fight.Journal.Write(EventType.BanishedCardEvent, card.Owner.Number, card.Number)))
            Moved(card, card.Owner, from, CardLocation.Nowhere, 0);
    }

    public void Give(FightPlayer player, CardDataId card, int place = 0)
        => ToHand(fight.MakeCard(card, player), player, CardLocation.Nowhere, place);

    /// <summary>All fitting cards of the hand become one new card.</summary>
    public void Fuse(FightPlayer player, CardDataId card, List<CardsFilter> filters)
    {
        var parts = player.Hand.Where(c => fight.Filters.Accepts(filters, c)).ToList();
        if (parts.Count == 0)
            return;
        using (fight.Journal.Under(fight.Journal.Write(EventType.CardFusion, player.Number)))
        {
            for (int i = 0; i < parts.Count; i++)
            {
                player.Hand.Remove(parts[i]);
                Moved(parts[i], player, CardLocation.OwnHand, CardLocation.Nowhere, i);
            }
            Give(player, card);
        }
    }

    /// <summary>Moves as many cards as there are, up to that number, from one place to another: a cost or an effect.</summary>
    public void Move(FightPlayer player, CardLocation from, CardLocation to, int count, List<CardsFilter>? filters = null)
    {
        for (int i = 0; i < count && from != to && !IsFullFor(player, from, to) && Take(player, from, filters ?? []) is { } card; i++)
        {
            var origin = Relative(from, card.Owner, player);
            switch (Relative(to, card.Owner, player))
            {
                case CardLocation.OwnHand:
                    ToHand(card, card.Owner, origin, i);
                    break;
                case CardLocation.OwnPile:
                    ToPile(card, origin, i);
                    break;
                case CardLocation.OwnGraveyard:
                    ToGraveyard(card, origin, i);
                    break;
                default:
                    Banish(card, origin);
                    break;
            }
        }
    }

    /// <summary>The cards at a place, as the player sees places; null for a place that holds none.</summary>
    public static List<FightCard>? At(FightPlayer player, CardLocation place) => place switch
    {
        CardLocation.OwnHand => player.Hand,
        CardLocation.OwnPile => player.Pile,
        CardLocation.OwnGraveyard => player.Graveyard,
        CardLocation.OpponentHand => player.Opponent.Hand,
        CardLocation.OpponentPile => player.Opponent.Pile,
        CardLocation.OpponentGraveyard => player.Opponent.Graveyard,
        _ => null,
    };

    /// <param name="card">Goes to its owner's pile, anywhere.</param>
    /// <param name="under">At least so many cards are drawn before it, as far as there are.</param>
    public void PutBack(FightCard card, int under = 0)
    {
        var pile = card.Owner.Pile;
        pile.Insert(fight.Options.DecksInOrder ? 0 : fight.Throws.Below(Math.Max(pile.Count - under, 0) + 1), card);
    }

    public void Moved(FightCard card, FightPlayer player, CardLocation from, CardLocation to, int place)
        => fight.Journal.Write(EventType.CardMoved, player.Number, card.Number, (int)from, (int)to, place).Uint1 = card.Printing.Value;

    /// <summary>What comes back from the graveyard stays there when the hand is full.</summary>
    private bool IsFullFor(FightPlayer player, CardLocation from, CardLocation to) => (from, to) switch
    {
        (CardLocation.OwnGraveyard, CardLocation.OwnHand) => player.Hand.Count >= fight.Options.HandLimit,
        (CardLocation.OpponentGraveyard, CardLocation.OpponentHand) => player.Opponent.Hand.Count >= fight.Options.HandLimit,
        _ => false,
    };

    /// <summary>From a hand at random, from a pile the top card, from a graveyard the oldest.</summary>
    private FightCard? Take(FightPlayer player, CardLocation from, List<CardsFilter> filters)
    {
        var cards = At(player, from);
        var fitting = cards?.Where(c => fight.Filters.Accepts(filters, c)).ToList();
        if (fitting is not { Count: > 0 })
            return null;
        var card = from switch
        {
            CardLocation.OwnPile or CardLocation.OpponentPile => fitting[^1],
            CardLocation.OwnGraveyard or CardLocation.OpponentGraveyard => fitting[0],
            _ => fight.Throws.OneOf(fitting),
        };
        cards!.Remove(card);
        return card;
    }

    // Places are told from the side of the card's owner.
    private static CardLocation Relative(CardLocation place, FightPlayer owner, FightPlayer player) => place switch
    {
        >= CardLocation.OwnHand and <= CardLocation.OwnGraveyard when owner != player => place + 3,
        >= CardLocation.OpponentHand and <= CardLocation.OpponentGraveyard when owner != player => place - 3,
        _ => place,
    };
}
