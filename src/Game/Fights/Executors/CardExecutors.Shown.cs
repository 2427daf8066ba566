/*
 * Shows cards moving between piles, hands and board, and the playing of a card with its script.
 * CardMovedExecutor finds or makes the view, lets it fly and books it in at its goal; moves under
 * a fusion are left to CardFusionExecutor, which sends them off together. Views reach the scripts
 * through contexts pushed on GameEventLogicExecutor.ContextStack under their event and read back
 * with ContextOf, so a context has to be pushed before its script plays. The counter executors
 * work on whichever view shows the card at that moment.
 */
using com.corvane.zep.data;
using Corvane.Logging;
using Corvane.ZEP.Cards;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Fights.Boards;
using Corvane.ZEP.Fights.Effects;
using Corvane.ZEP.Fights.Flights;
using Corvane.ZEP.Fights.GameEvents;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Fights.Scripts;
using Corvane.ZEP.Fights.Scripts.Targets;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Tutorials;
using static Corvane.ZEP.Fights.Executors.Shown;

namespace Corvane.ZEP.Fights.Executors;

// How cards are seen on their ways between piles, hands and board, and while they are played.

public sealed partial class CardMovedExecutor
{
    private static readonly Colour s_lost = new(0.62f, 0.58f, 0.7f);

    /// <summary>For lessons.</summary>
    public event Func<CardMovedEvent, IEnumerator>? OnBeforeMove, OnAfterMove;

    /// <summary>A new view for a card on its way; nobody sees it before it sets out.</summary>
    internal static CardView CreateCardView(CardMovedEvent evt, Fighter owner)
    {
        // The deck's own card is preferred if its trading card is known; otherwise one is made
        // from the event, whose TradingCard may be 0 for a hidden card. The context is pushed here
        // so that the scripts of the move find this new view.
        var known = owner.GetCardFromDeck(evt.Card);
        var view = ZepMain.CreateHiddenCardView(known is { HasTradingCard: true } ? known : FightModel.MakeCardInstance(evt.Card, evt.TradingCard), owner);
        GameEventLogicExecutor.ContextStack.Push(new ScriptContextCardView(evt, view), evt);
        return view;
    }

    /// <summary>
    /// Only a card in a hand has a view before it moves. From elsewhere the context starts without
    /// one, and CreateCardView pushes a fuller one later.
    /// </summary>
    protected override ScriptContext? CreateScriptContext(CardMovedEvent evt) => ZepMain.FightInfo!.RelativeToMe(evt.CardLocationFrom, evt.ConcernedFighter) switch
    {
        CardLocation.OwnHand => new ScriptContextCardView(evt, ZepMain.GetHandView(FightSide.Allied).GetCardView(evt.Card)),
        CardLocation.OpponentHand => new ScriptContextCardView(evt, ZepMain.GetHandView(FightSide.Opponent).GetCardView(evt.Card)),
        _ => new ScriptContext(evt),
    };

    protected override IEnumerator Execute(CardMovedEvent evt, GameEvent? parent)
    {
        // A fusion moves its cards itself.
        if (parent is CardFusionEvent)
            yield break;
        yield return Hook(OnBeforeMove, evt);
        // The event names places from a fighter's standpoint; here they become own or opponent's
        // places as this player sees them, and everything below relies on that.
        var from = ZepMain.FightInfo!.RelativeToMe(evt.CardLocationFrom, evt.ConcernedFighter);
        var to = ZepMain.FightInfo!.RelativeToMe(evt.CardLocationTo, evt.ConcernedFighter);
        // The pile shrinks before the view sets out, and Arrive lets the other one grow only after
        // the flight.
        Leave(from, evt);
        // The card belongs to the side it starts from. If it comes from a place of neither side,
        // the fighter named in the event stands in.
        var owner = GetSide(from) is var side and (FightSide.Allied or FightSide.Opponent) ? side.GetFighter()
            : ZepMain.FightInfo!.GetFighter(evt.ConcernedFighter)!;
        var view = Take(evt, from, owner);
        yield return Fly(evt, parent, view, from, to);
        // A card that goes from one fighter to the other's hand takes on the back of its new
        // holder. It keeps its old one if that holder has none set.
        if (view != null && to is CardLocation.OwnHand or CardLocation.OpponentHand && GetSide(to).GetFighter() is var holder
            && !ReferenceEquals(holder, owner) && holder.Customisations.CardBack is var back && back != null)
            yield return view!.ChangeCardBack(back);
        Arrive(view!, from, to);
        yield return Hook(OnAfterMove, evt);
    }

    /// <summary>The view that lies there already, or a new one.</summary>
    private static CardView Take(CardMovedEvent evt, CardLocation from, Fighter owner)
    {
        // Only the hands keep views of their cards, so a card from a pile, a graveyard or the
        // board gets a new one.
        if (from is not (CardLocation.OwnHand or CardLocation.OpponentHand))
            return CreateCardView(evt, owner);
        var hand = ZepMain.GetHandView(GetSide(from));
        var view = hand.GetCardView(evt.Card);
        // A card missing from the hand is logged, and a new view stands in so that the move still
        // goes on.
        if (view == null)
        {
            Log.Error($"CardMovedExecutor: could not retrieve a valid CardView for movement from: {from}, CardInstanceId: {evt.Card}");
            return CreateCardView(evt, owner);
        }
        // With TradingCard 0 the event tells nothing new, and the view in the hand flies as it is,
        // face down if it was hidden.
        if (evt.TradingCard == 0 || view.CardInstance is { HasTradingCard: true })
            return view;
        // The opponent shows a card that was hidden so far.
        var known = CreateCardView(evt, owner);
        // The new view takes the old one's place in the hand, so that the flight starts from
        // there.
        hand.ReplaceCard(evt.Card, known);
        return known;
    }

    private static IEnumerator Fly(CardMovedEvent evt, GameEvent? parent, CardView view, CardLocation from, CardLocation to)
    {
        var way = new CardAnimationParameter(view, from, to);
        way.CreateContext(evt, parent);
        // Only a card that comes from the board can belong to a removed object; for the others the
        // search is spared and left stays null.
        var left = from == CardLocation.Playground ? GameEventLogicExecutor.Hierarchy.GetParentEvent<FightObjectRemovedEvent>(evt) : null;
        // The creature is gone, and its card comes from where it stood.
        if (left != null && way.PlaygroundCardTargetLocation == null && ContextOf<ScriptContextIsoObject>(left) is { } stood && !(view.CardInstance is { HasTradingCard: true } known && known.TradingCard.CardData is AoeCardData))
            (way.PlaygroundCardTargetLocation, way.AnimSuffix) = (new CardTargetCell(stood.IsoObject.Coords), left.Killed ? way.AnimSuffix : "home");
        // A lesson may hand back another way. It has its say before Compute, and the step handler
        // below is attached to whichever way is flown in the end.
        way = TutoManager.OverrideCardMovementAnimParam?.Invoke(evt, way) ?? way;
        way.Compute(evt);
        // Acts on entering the show place, not while staying there: with the places hand, show,
        // show, graveyard it runs at step 1 alone. Movement is read only when a step is reported,
        // after Compute has run.
        way.OnStep += (card, step) =>
        {
            if (way.Movement!.GetLocation(step) == CardKeyLocation.OpponentShow && way.Movement.GetLocation(step - 1) != CardKeyLocation.OpponentShow)
            {
                TakeShowPlace(card, parent, to);
                // A loss is a card of the opponent that goes from hand or pile to his graveyard
                // without being the one played. If playing card A makes him discard B, B is told
                // of and A isn't; under any other parent the comparison is with null, and the card
                // counts as lost.
                if (from is CardLocation.OpponentHand or CardLocation.OpponentPile && to == CardLocation.OpponentGraveyard
                    && (parent as CardToBePlayedEvent)?.Card != evt.Card)
                    TellLoss(card, parent);
            }
        };
        // Of cards that move together only the first is told of.
        if (way is { DoAnimation: true, CardIsFirstOfAGroup: true })
        {
            // The script is chosen by the pair of places, and a lesson may put another in its
            // stead.
            var script = ZepMain.CardScriptDictionary!.Get(from, to);
            yield return Play(TutoManager.OverrideCardMovementScript == null ? script : TutoManager.OverrideCardMovementScript(evt, script), ContextOf<ScriptContext>(evt));
        }
        // The nearest parent of any type is asked for, so this speaks only of a creature that left
        // alive, and directly in the movement phase, with its card going back to a hand.
        if (left is { Killed: false } && to is CardLocation.OwnHand or CardLocation.OpponentHand && GameEventLogicExecutor.Hierarchy.GetParentEvent(left, static _ => true) is MovementPhaseStartedEvent)
            ZepMain.FrontGameUI!.ExplainWayHome();
        // What a trap was can be read while the fight goes on.
        if (parent is AOEActivatedEvent && way.IsSprungTrap)
        {
            if (view.CardInstance is CardInstance trap && ZepMain.FrontGameUI!.CardPlayedHistory.Is(out Hud.CardPlayedHistory? strip))
                strip.Reveal(trap);
            // Started but not waited for, so the next events run while the trap's card is still in
            // the air. The other branch holds the fight until the card has landed.
            ZepMain.FrontGameUI!.CardAnimationController.StartMoveCard(way);
        }
        else
        {
            yield return ZepMain.FrontGameUI!.CardAnimationController.ExecuteMoveCard(way);
        }
    }

    /// <summary>A card that is played, or a trap that goes off, stays there to be read while it flies on; for any other the place is cleared.</summary>
    private static void TakeShowPlace(CardView view, GameEvent? parent, CardLocation to)
    {
        // There may be no tooltip factory; the card then flies on without being laid out for
        // reading.
        if (!ZepMain.MatchTooltipFactory.Is(out Hud.MatchTooltipFactory? tooltips))
            return;
        if (to == CardLocation.Playground && parent is CardToBePlayedEvent played && view.CardInstance is CardInstance card)
            tooltips.ShowPlayedCard(card, ZepMain.FightInfo!.GetFighter(played.ConcernedFighter)!, mayGrow: true);
        else if (to == CardLocation.OpponentGraveyard && parent is AOEActivatedEvent && view.CardInstance is CardInstance { CardType: CardType.Aoe } trap)
            tooltips.ShowPlayedCard(trap, ZepMain.FightInfo!.Opponent, mayGrow: false); // the walks go on, and it would hide them
        else
            tooltips.HidePlayedCard();
    }

    /// <summary>It lies where the rival's played cards do, and must not be taken for one.</summary>
    private static void TellLoss(CardView view, GameEvent? parent)
    {
        // The tint is set even if the card stays unknown; the message needs its name and is left
        // out then. A full hand has a text of its own.
        view.SetColor(s_lost);
        if (view.TradingCard is var card && card != null)
            ZepMain.FrontGameUI!.Tell(GameSingleton.GetText(parent is HandFullEvent ? "CARD_LIMIT_OPPONENT" : "CARD_LOST_OPPONENT", card.CardDataAsset.DisplayName));
    }

    /// <summary>
    /// From the deck only the count changes. From the graveyard the card also leaves the fighter's
    /// list and the one on screen, which both know their cards by id. Hands and board need nothing
    /// here.
    /// </summary>
    private static void Leave(CardLocation from, CardMovedEvent evt)
    {
        var side = GetSide(from);
        if (from is CardLocation.OwnPile or CardLocation.OpponentPile)
        {
            RefreshPile(side, PileType.Deck, -1);
        }
        else if (from is CardLocation.OwnGraveyard or CardLocation.OpponentGraveyard)
        {
            side.GetFighter().RemoveCardFromGraveyard(evt.Card);
            RefreshPile(side, PileType.Graveyard, -1);
            ZepMain.FrontGameUI!.RemoveGraveyardCard(side, evt.Card);
        }
    }

    private static void Arrive(CardView view, CardLocation from, CardLocation to)
    {
        var side = GetSide(to);
        // Without a view a hand has nothing to refresh.
        if (view == null && to is CardLocation.OwnHand or CardLocation.OpponentHand)
            return;
        switch (to)
        {
            case CardLocation.OwnHand or CardLocation.OpponentHand:
                view!.CancelRemovalMark();
                ZepMain.FrontGameUI!.RefreshUsability(side, view);
                // Both hands may have been opened while it was on its way.
                if (to == CardLocation.OpponentHand && ZepMain.FightInfo is { IsDoubleSpectator: true })
                    ZepMain.FrontGameUI!.TurnOver(view.CardInstanceId.Value);
                break;
            case CardLocation.OwnPile or CardLocation.OpponentPile:
                RefreshPile(side, PileType.Deck, 1);
                break;
            case CardLocation.OwnGraveyard or CardLocation.OpponentGraveyard:
                // The view went when it arrived; its card is still known.
                var card = view!.CardInstance!;
                // The fighter's list gives the index, and the list on screen gets the same one, so
                // both keep the same order.
                int index = side.GetFighter().AddCardToGraveyard(card);
                RefreshPile(side, PileType.Graveyard, 1);
                ZepMain.FrontGameUI!.AddGraveyardCard(side, card, index);
                break;
        }
    }

    /// <summary>
    /// The model may run ahead of what has been shown, so the pile is filled with the seen count. A
    /// card that leaves (change -1) adds 1 to the unseen difference, and one that arrives takes 1
    /// off. If the sign were wrong, the pile would drift further from the model with each card.
    /// </summary>
    private static void RefreshPile(FightSide side, PileType type, int change)
    {
        var fighter = side.GetFighter();
        fighter.AddUnseen(type, -change);
        ZepMain.Playground!.Board.GetPile(side, type).Fill(fighter.GetSeenCount(type));
    }
}

public sealed partial class CardFusionExecutor
{
    /// <summary>
    /// Third part of the key for the card scripts, so that a fusion can look different from an
    /// ordinary move between the same two places.
    /// </summary>
    private const string USAGE = "fusion";

    protected override IEnumerator Execute(CardFusionEvent evt, GameEvent? parent)
    {
        yield return Waitable.Seconds(0.1f);
        var fighter = ZepMain.FightInfo!.GetFighter(evt.ConcernedPlayer)!;
        var ways = new List<CardAnimationParameter>();
        var results = new List<CardView>();
        // These are the moves that CardMovedExecutor passes over because their parent is a fusion.
        // A card from nowhere is a result and gets a new view; one from a hand uses the view
        // there.
        foreach (var moved in GameEventLogicExecutor.Hierarchy.GetTriggeredEvents<CardMovedEvent>(evt).ToList())
        {
            var from = ZepMain.FightInfo!.RelativeToMe(moved.CardLocationFrom, moved.ConcernedFighter);
            var to = ZepMain.FightInfo!.RelativeToMe(moved.CardLocationTo, moved.ConcernedFighter);
            CardView? view = null;
            if (from == CardLocation.Nowhere)
                results.Add(view = CardMovedExecutor.CreateCardView(moved, fighter));
            else if (from is CardLocation.OwnHand or CardLocation.OpponentHand)
                view = ZepMain.GetHandView(CardMovedExecutor.GetSide(from)).GetCardView(moved.Card);
            // Cards from other places, or missing from the hand, take no part in the flight.
            if (view == null)
                continue;
            var way = new CardAnimationParameter(view, from, to);
            way.CreateContext(moved, evt);
            way.Compute(moved);
            ways.Add(way);
            yield return Play(ZepMain.CardScriptDictionary!.Get(from, to, USAGE), new ScriptContextCardView(moved, view));
        }
        // The scripts above ran one after another; the flights start together here, and the
        // results are made usable only when all have landed.
        yield return ZepMain.FrontGameUI!.CardAnimationController.ExecuteMoveCards(ways);
        foreach (var card in results)
        {
            if (card == null)
                continue;
            card.CancelRemovalMark();
            ZepMain.FrontGameUI.PlayerHandView.RefreshCardUsability(fighter, card);
        }
    }
}

public sealed partial class CardToBePlayedExecutor
{
    // What a spell does waits only for its card to be noticed.
    private const float NOTICED = 0.35f;

    /// <summary>
    /// A play script of this name counts as common to spells, so a card that uses it leaves
    /// HasOwnScript false.
    /// </summary>
    private const string COMMON_SPELL = "Spell";

    /// <summary>Whether the last card has a script of its own, which shows all that the card does.</summary>
    internal static bool HasOwnScript { get; private set; }

    /// <summary>For lessons; each listener has his turn.</summary>
    public event CoroutineEvent<CardToBePlayedEvent>? OnBeforePlayed, OnAfterPlayed;

    protected override ScriptContext? CreateScriptContext(CardToBePlayedEvent evt) => new(evt);

    protected override IEnumerator Execute(CardToBePlayedEvent evt, GameEvent? parent)
    {
        yield return OnBeforePlayed.StartCoroutines(evt);
        if (ZepMain.FrontGameUI != null)
            ZepMain.FrontGameUI.ListPlays(evt);
        var side = ZepMain.FightInfo!.GetSide(evt.ConcernedFighter);
        // Overwrites the id in the event with the one this player is to see. Show and the
        // listeners of OnAfterPlayed read it from here on, and 0 means that the card stays
        // unknown.
        evt.TradingCardId = DisplayedCards.GetTradingCardIdToDisplay(side, evt.TradingCardId);
        // While reconnecting nothing is shown, but the listeners before and after still run.
        if (!ScriptManager.Reconnection)
            yield return Show(evt, side);
        yield return OnAfterPlayed.StartCoroutines(evt);
    }

    private static IEnumerator Show(CardToBePlayedEvent evt, FightSide side)
    {
        var hand = ZepMain.GetHandView(side);
        var view = hand.GetCardView(evt.Card);
        // Without a view in the hand neither the card nor its script is shown.
        if (view == null)
            yield break;
        var fighter = side.GetFighter();
        if (view.TradingCard == null && evt.TradingCardId != 0)
        {
            // The opponent's card is known from here on.
            var known = ZepMain.CreateHiddenCardView(FightModel.MakeCardInstance(evt.Card, evt.TradingCardId), fighter);
            hand.ReplaceCard(evt.Card, known);
            view = known;
        }
        var card = view.TradingCard;
        // Still unknown, as the event gave no id either: there is no card data to take a script
        // from.
        if (card == null)
            yield break;
        var context = MakeContext(evt, view, side);
        // Pushed only now, so that the context holds the view which replaced the hidden one.
        GameEventLogicExecutor.ContextStack.Push(context, evt);
        GodGestures.Lean(side);
        // A spectator sees the allied side's plays as the opponent's are seen: the view isn't
        // hidden, and a spell is laid out for reading. Creatures and areas get that in
        // TakeShowPlace, on their way to the board.
        bool isOwnPlay = side.IsMine() && !ZepMain.FightInfo!.IsSpectator;
        if (isOwnPlay)
            view.SceneObject.Active = false;
        else if (card.CardType == CardType.Spell && ZepMain.MatchTooltipFactory is var tooltips && tooltips != null)
        {
            // A spell aimed at the first or last column of the allied side, x = 0 for instance,
            // keeps its shown card small, so that it doesn't grow over the place it is aimed at.
            bool isAtOwnRelic = context is ScriptContextCardToBePlayedOnCell aim && BoardHelper.IsInSide(aim.TargetedCell.ToCoords(), FightSide.Allied)
                && aim.TargetedCell.ToCoords().x is 0 or BoardHelper.COLUMNS - 1;
            tooltips.ShowPlayedCard((CardInstance)view.CardInstance!, fighter, mayGrow: !isAtOwnRelic);
            yield return Waitable.Seconds(NOTICED);
        }
        // ModelDefinition is read only after this has finished; it may still be null, and then no
        // script plays.
        yield return card.CardDataAsset.LoadModelDefinition();
        var model = card.CardDataAsset.ModelDefinition;
        // Set before the script starts, so that whatever runs during it can already ask.
        HasOwnScript = model != null && model.CardPlayScript != null && model.CardPlayScript.Name != COMMON_SPELL;
        if (model != null)
            yield return Play(model.CardPlayScript, context);
        // Only a spell lets go of its definition here; the other types keep theirs loaded.
        if (card.CardType == CardType.Spell)
            card.CardDataAsset.UnloadModelDefinition();
    }

    private static ScriptContextCardToBePlayed MakeContext(CardToBePlayedEvent evt, CardView view, FightSide side)
    {
        var god = ZepMain.FrontGameUI!.GetAvatar(evt.ConcernedFighter);
        // A spell on the opposing god needs no cell. Its target is the god across from whoever
        // plays it: the opponent's for an own play, the allied one for the rival's.
        if (ZepMain.FindCardData(evt.TradingCardId) is SpellCardData { CastTarget: CastTarget.OpponentGod })
            return new ScriptContextCardToBePlayedOnGod(evt, view, god, ZepMain.FrontGameUI!.GetAvatar(side.IsMine() ? ZepMain.FightInfo!.Opponent.Index : ZepMain.FightInfo!.Allied.Index));
        var second = evt.SecondaryLocation == null ? null : PlaceOf(evt.SecondaryLocation, side);
        // A place without a cell gives the plain context. Row 2, for example, becomes the cell in
        // front of the player's relic with y = 2, while a location without cell, row or column
        // gives null.
        return PlaceOf(evt.Location, side) is { } cell ? new ScriptContextCardToBePlayedOnCell(evt, view, god, cell, second) : new ScriptContextCardToBePlayed(evt, view, god, second);
    }

    /// <summary>Of a row or a column the cell at which its effect begins; null for a god.</summary>
    internal static Vector3? PlaceOf(Location at, FightSide side) => at switch
    {
        { Cell: { } cell } => new(cell.X, cell.Y, 0),
        { RowIndex: { } row } => new(BoardHelper.GetInFrontOfOvrinColumn(side.IsMine()), row, 0),
        { ColumnIndex: { } column } => new(column, BoardHelper.GetFirstRow(side.IsMine(), ZepMain.BoardSynchronizedState!.BlockedRows), 0),
        _ => null,
    };
}

public sealed partial class DynamicCardValuesExecutor
{
    protected override ScriptContext? CreateScriptContext(DynamicCardValuesEvent evt) => new(evt);

    protected override IEnumerator Execute(DynamicCardValuesEvent evt, GameEvent? parent)
    {
        // The event names a card but no side, so both hands are asked; a hand without it, or one
        // that holds it face down, is passed over.
        foreach (var side in new[] { FightSide.Allied, FightSide.Opponent })
        {
            var view = ZepMain.GetHandView(side).GetCardView(evt.CardInstanceId);
            if (view == null || view.TradingCard == null)
                continue;
            // One by one: a whole card would hide its face until it is drawn anew, also in the player's hand.
            if (view.TradingCard.CardData is SummonCardData summon)
            {
                var now = ZepMain.GetCardCharac(view.CardInstance!);
                view.SetLifePoints(now.Life, now);
                view.SetAttackPoints(now.Attack, now);
                view.SetMovementPoints(now.MovementPoint, now, summon.HasMovement());
            }
            // Done for cards of all types, while the values above are there only for creatures.
            ZepMain.FrontGameUI!.RefreshUsability(side, view);
        }
        yield break;
    }
}

public sealed partial class TagPlayedByAIExecutor
{
    protected override ScriptContext? CreateScriptContext(TagPlayedByAIEvent evt) => new(evt);
}

public sealed partial class TagPlayedByHumanExecutor
{
    protected override ScriptContext? CreateScriptContext(TagPlayedByHumanEvent evt) => new(evt);
}

public sealed partial class CardCounterCreatedExecutor
{
    protected override IEnumerator Execute(CardCounterCreatedEvent evt, GameEvent? parent)
    {
        // The counter is read from DynamicCardValuesDictionary and not from the event, so it must
        // have been entered there before this runs.
        var view = Cards.FindView(evt.Card);
        if (view != null)
            view.SetCounter(ZepMain.DynamicCardValuesDictionary!.GetCounter(evt.Card));
        yield break;
    }
}

public sealed partial class CardCounterChangedExecutor
{
    protected override ScriptContext? CreateScriptContext(CardCounterChangedEvent evt)
    {
        // The same id may mean an object on the board or a fighter. The board is asked first, and
        // an avatar is looked for only if it has nothing; with neither, the script gets both as
        // null.
        var bearer = ZepMain.GetFightObject<FightObject>(evt.ConcernedFightObject);
        var god = bearer == null && ZepMain.FightInfo!.GetFighter(evt.ConcernedFightObject) != null ? ZepMain.FrontGameUI!.GetAvatar(evt.ConcernedFightObject) : null;
        return new ScriptContextCardCounter(evt, evt.RelatedTradingCard is { } card ? ZepMain.FindTradingCard((uint)card) : null, Cards.FindView(evt.Card), bearer, god);
    }

    protected override IEnumerator Execute(CardCounterChangedEvent evt, GameEvent? parent)
    {
        if (ContextOf<ScriptContextCardCounter>(evt) is not { } context)
            yield break;
        // The number on the card changes even if no related trading card is known; the scripts
        // below need one and are left out without it.
        if (context.CardView != null)
            context.CardView.RefreshCounter(evt.Value.ValueAfter, animate: true);
        if (context.TradingCard == null)
            yield break;
        var asset = context.TradingCard.CardDataAsset;
        yield return asset.LoadModelDefinition();
        var model = asset.ModelDefinition;
        if (model == null)
            yield break;
        yield return Play(model.CounterChangedScript, context);
        // Asked after the first script has ended, so a counter that has run out shows its last
        // change first and its end after that.
        if (ZepMain.DynamicCardValuesDictionary?.GetCounter(evt.Card) is { Terminated: true })
            yield return Play(model.CounterTerminatedScript, context);
        if (asset.Type == CardType.Spell)
            asset.UnloadModelDefinition();
    }
}

/// <summary>
/// Searches all card views in the scene, as a counted card may be in flight and in no hand. The
/// first match is taken, and null comes back if nothing shows the card; both counter executors
/// check for that.
/// </summary>
internal static class Cards
{
    /// <summary>The view that shows a card now, wherever it lies.</summary>
    public static CardView? FindView(CardInstanceId card) => Scene.All<CardView>().FirstOrDefault(v => v.CardInstance?.Id == card);
}
