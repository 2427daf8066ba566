/*
 * Applies card events to the state of the fight at once, before they are shown: moves between
 * places, changed card values, counters and modifiers of card costs. GameEventLogicExecutor goes
 * through a batch in order and calls StopImmediate instead of ExecuteImmediate when the parent is
 * an EffectStopped event. The executors hold no state; it lives in the fighters and in
 * ZepMain.DynamicCardValuesDictionary. Moves and cost modifiers also refresh the HUD, if there is
 * one, and only after the state has changed.
 */
using com.corvane.zep.data;
using Corvane.Logging;
using Corvane.ZEP.Cards;
using Corvane.ZEP.Fights.GameEvents;
using Corvane.ZEP.Fights.Model;

namespace Corvane.ZEP.Fights.Executors;

public sealed partial class CardMovedExecutor
{
    /// <summary>
    /// Places of neither fighter, such as Playground and Nowhere, give AlliedOrOpponent, which
    /// Leave and Enter take as a sign to do nothing.
    /// </summary>
    public static FightSide GetSide(CardLocation location) => location switch
    {
        CardLocation.OwnHand or CardLocation.OwnPile or CardLocation.OwnGraveyard => FightSide.Allied,
        CardLocation.OpponentHand or CardLocation.OpponentPile or CardLocation.OpponentGraveyard => FightSide.Opponent,
        _ => FightSide.AlliedOrOpponent,
    };

    protected override void ExecuteImmediate(CardMovedEvent evt, GameEvent? parent)
    {
        // Both ends are converted first, since GetSide and the tests below tell the fighters apart
        // by Own and Opponent.
        var from = ZepMain.FightInfo!.RelativeToMe(evt.CardLocationFrom, evt.ConcernedFighter);
        var to = ZepMain.FightInfo!.RelativeToMe(evt.CardLocationTo, evt.ConcernedFighter);
        // Otherwise the card would be taken out of its place and put in again.
        if (from == to)
            return;
        Leave(from, evt.Card);
        Enter(to, evt.Card);
        // From OwnPile to OwnHand, the deck count falls by 1, the hand gains the id and the unseen
        // Deck number changes by -1; hands have no unseen number.
        AddUnseen(from, -1);
        AddUnseen(to, 1);
        if (!ZepMain.FightHud.Is(out IFightHud? hud))
            return;
        var side = ZepMain.FightInfo!.GetSide(evt.ConcernedFighter);
        // Just one of the two refreshes runs, and a move into or out of OpponentGraveyard doesn't
        // count here.
        if ((from == CardLocation.OwnGraveyard || to == CardLocation.OwnGraveyard)
            && ZepMain.FightInfo.Allied.HasProperty(SummonProperty.DiscardFromGraveyardAsApCost))
            hud.RefreshCardsActionPoints(side);
        else
            hud.RefreshCardsSecondaryCosts(side);
    }

    /// <summary>
    /// Hands and places of neither fighter pass both tests, so no fighter is looked up for them.
    /// </summary>
    private static void AddUnseen(CardLocation place, int change)
    {
        if (place is CardLocation.OwnPile or CardLocation.OpponentPile)
            GetSide(place).GetFighter().AddUnseen(PileType.Deck, change);
        else if (place is CardLocation.OwnGraveyard or CardLocation.OpponentGraveyard)
            GetSide(place).GetFighter().AddUnseen(PileType.Graveyard, change);
    }

    /// <summary>
    /// Past the side check only hand, pile and graveyard remain, so the last branch means
    /// graveyard; a new kind of place in GetSide would end up there too. A pile is only counted, so
    /// the card's id isn't used for it.
    /// </summary>
    private static void Leave(CardLocation place, int card)
    {
        var side = GetSide(place);
        if (side == FightSide.AlliedOrOpponent)
            return;
        var fighter = side.GetFighter();
        if (place is CardLocation.OwnHand or CardLocation.OpponentHand)
            fighter.RemoveCardInstanceIdFromHand(card);
        else if (place is CardLocation.OwnPile or CardLocation.OpponentPile)
            fighter.DeckCardCount--;
        else
            fighter.RemoveCardInstanceIdFromGraveyard(card);
    }

    /// <summary>
    /// Must treat the same places as Leave does, or counts drift. From Playground to OwnGraveyard,
    /// Leave does nothing and this adds the id.
    /// </summary>
    private static void Enter(CardLocation place, int card)
    {
        var side = GetSide(place);
        if (side == FightSide.AlliedOrOpponent)
            return;
        var fighter = side.GetFighter();
        if (place is CardLocation.OwnHand or CardLocation.OpponentHand)
            fighter.AddCardInstanceIdToHand(card);
        else if (place is CardLocation.OwnPile or CardLocation.OpponentPile)
            fighter.DeckCardCount++;
        else
            fighter.AddCardInstanceIdToGraveyard(card);
    }
}

public sealed partial class DynamicCardValuesExecutor
{
    protected override void ExecuteImmediate(DynamicCardValuesEvent evt, GameEvent? parent)
        => ZepMain.DynamicCardValuesDictionary!.AddModification(evt.CardInstanceId,
            new(evt.CostAP, evt.Life, evt.Attack, evt.MovementPoint));
}

public sealed partial class CardCounterCreatedExecutor
{
    protected override void ExecuteImmediate(CardCounterCreatedEvent evt, GameEvent? parent)
        => ZepMain.DynamicCardValuesDictionary!.SetCounter(evt.Card, new(evt.InitialValue, evt.InitialValue, evt.MaxValue));
}

public sealed partial class CardCounterChangedExecutor
{
    protected override void ExecuteImmediate(CardCounterChangedEvent evt, GameEvent? parent)
    {
        // A card without a counter is passed over silently, so the created event has to come
        // first. ValueAfter replaces the old value; nothing is added up.
        if (ZepMain.DynamicCardValuesDictionary!.GetCounter(evt.Card) is { } counter)
            ZepMain.DynamicCardValuesDictionary.SetCounter(evt.Card, counter.WithValue(evt.Value.ValueAfter));
    }
}

public sealed partial class PlayerCardCostModifiedExecutor
{
    protected override void ExecuteImmediate(PlayerCardCostModifiedEvent evt, GameEvent? parent)
    {
        if (ZepMain.FightInfo!.GetFighter(evt.ConcernedPlayer) is not { } fighter)
        {
            // Called without an id, this also marks the model as out of step.
            GameEventLogicExecutor.Miss($"PlayerCardCostModifiedExecutor: Could not find fighter #{evt.ConcernedPlayer}");
            return;
        }
        try
        {
            fighter.AddCardCostModifier(evt.Id, evt.Value, CardsFilterHelper.Read(evt.Filter), evt.SetInsteadOfUpdate,
                evt.ImmutableSet);
        }
        catch (RecordException e)
        {
            // To take the whole fight anew wouldn't help: it would hold the same filter.
            Log.Error($"PlayerCardCostModifiedExecutor: Could not add cost modfier {e}");
        }
        // Reached after a caught RecordException too.
        RefreshCosts(fighter);
    }

    protected override void StopImmediate(PlayerCardCostModifiedEvent evt, GameEvent? parent)
    {
        if (ZepMain.FightInfo!.GetFighter(evt.ConcernedPlayer) is not { } fighter)
        {
            GameEventLogicExecutor.Miss($"PlayerCardCostModifiedExecutor: Could not find fighter {evt.ConcernedPlayer}");
            return;
        }
        // With any other value the modifier stays and only the costs are refreshed.
        if (evt.Value == 0)
            fighter.RemoveCardCostModifier(evt.Id);
        RefreshCosts(fighter);
    }

    private static void RefreshCosts(Fighter fighter)
    {
        if (ZepMain.FightHud.Is(out IFightHud? hud))
            hud.RefreshCardsActionPoints(ZepMain.FightInfo!.GetSide(fighter.Index));
    }
}
