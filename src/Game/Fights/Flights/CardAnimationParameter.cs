using com.corvane.zep.data;
using Corvane.Logging;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Fights.Figures;
using Corvane.ZEP.Fights.GameEvents;
using Corvane.ZEP.Fights.Model;
using EventType = Corvane.ZEP.Games.Events.GameEventData.Types.EventType;
using LocationType = Corvane.ZEP.Games.Common.Location.Types.LocationType;

namespace Corvane.ZEP.Fights.Flights;

/// <summary>A wish to let one card go from one place to another.</summary>
public sealed class CardAnimationParameter(CardView card, CardLocation start, CardLocation end)
{
    /// <summary>A part of the way begins.</summary>
    public event Action<CardView, int>? OnStep;

    /// <summary>Another view may take its place on the way.</summary>
    public CardView Card { get; set; } = card;

    public CardLocation Start { get; } = start;
    public CardLocation End { get; } = end;

    /// <summary>The occasion, which may have a way of its own.</summary>
    public string AnimSuffix { get; set; } = "";

    /// <summary>False puts the card there at once.</summary>
    public bool DoAnimation { get; set; } = true;

    public bool CardIsFirstOfAGroup { get; set; } = true;

    /// <summary>Which of the cards that set out together it is, from 0.</summary>
    public int PlaceInGroup { get; private set; }

    /// <summary>Where on the board a way begins or ends there.</summary>
    public CardTargetLocation? PlaygroundCardTargetLocation { get; set; }

    // As of the last Compute.
    public CardMovementIdentifier Key { get; private set; } = new();
    public CardAnimationMovement? Movement { get; private set; }

    /// <summary>The rival's, which was hidden until now: it is shown where his cards are when he plays them.</summary>
    public bool IsSprungTrap => Start == CardLocation.Playground && End == CardLocation.OpponentGraveyard && CardData is AoeCardData { AoeType: AoeType.Trap };

    private CardData? CardData => Card.TradingCard is var card && card != null ? card.CardData : null;

    /// <summary>Reads from the fight what the way is like. Without a cause it stays the usual one.</summary>
    public void CreateContext(CardMovedEvent evt, GameEvent? parent)
    {
        var board = ZepMain.Playground == null ? null : ZepMain.Playground.Board;
        if (parent is CardToBePlayedEvent played && played.Card == Card.CardInstanceId.Value)
        {
            // The player has carried his own card there himself.
            // A spell has been shown large, and a star flies to what it is aimed at.
            DoAnimation = CardData is not SpellCardData && (ZepMain.FightInfo!.IsSpectator || !ZepMain.FightInfo.GetSide(evt.ConcernedFighter).IsMine());
            AnimSuffix = played.TradingCardId.ToString(CultureInfo.InvariantCulture);
            PlaygroundCardTargetLocation = CardAnimationContextFactory.GetCardTargetLocation(played);
        }
        else if (CardLocation.Playground is var ground && (Start == ground || End == ground) && board != null
            && board.GetSummonWithCardInstanceId(Card.CardInstanceId) is var summon && summon != null)
        {
            AnimSuffix = summon.CardInstance.TradingCard.Id.Value.ToString(CultureInfo.InvariantCulture);
            PlaygroundCardTargetLocation = summon.GetCardTargetLocation();
        }
        else if (parent?.EventType == EventType.FightObjectRemoved && CardData is AoeCardData { AoeType: AoeType.Prism })
        {
            DoAnimation = false;
        }
        else if (parent is AOEActivatedEvent activated && Start == CardLocation.Playground)
        {
            AnimSuffix = IsSprungTrap ? "trap" : "aoe";
            var area = ZepMain.GetFightObject<AoeController>(activated.ConcernedFightObject);
            DoAnimation = area != null;
            if (area != null)
                PlaygroundCardTargetLocation = area.GetCardTargetLocation();
        }
        else if (parent?.EventType == EventType.CardFusion)
        {
            OverrideKeyParams("fusion", true, CardIsFirstOfAGroup);
        }
    }

    public void OverrideKeyParams(string animSuffix, bool doAnimation, bool cardIsFirstOfAGroup)
        => (AnimSuffix, DoAnimation, CardIsFirstOfAGroup) = (animSuffix, doAnimation, cardIsFirstOfAGroup);

    /// <summary>Finds the way. Called when all else is set.</summary>
    public void Compute(CardMovedEvent? evt = null)
    {
        Key = new(Start, End, AnimSuffix);
        var ways = ZepMain.CardMovementDictionnary;
        Movement = ways == null ? null : ways.Get(Key);
        if (Movement == null)
        {
            if (DoAnimation)
                Log.Warning($"[CardAnimationController] No card movement for {Key}");
            DoAnimation = false;
        }
        else if (evt != null)
        {
            PlaceInGroup = evt.SequenceIdx;
            CardIsFirstOfAGroup = evt.SequenceIdx < Movement.SequenceIdxLimit;
        }
    }

    public void TellStep(int step) => OnStep?.Invoke(Card, step);
}

public static class CardAnimationContextFactory
{
    /// <summary>Where a card is played, as a place that it can fly to; null when the event names none.</summary>
    public static CardTargetLocation? GetCardTargetLocation(CardToBePlayedEvent evt)
    {
        var fight = ZepMain.FightInfo!;
        var location = evt.Location;
        return location.LocType switch
        {
            LocationType.FirstPlayerGod => new CardTargetGod(fight.GetSide(0)),
            LocationType.SecondPlayerGod => new CardTargetGod(fight.GetSide(1)),
            LocationType.Cell => new CardTargetCell(new(location.Cell.X, location.Cell.Y)),
            LocationType.Row => new CardTargetCell(new(BoardHelper.GetInFrontOfOvrinColumn(fight.GetSide(evt.ConcernedFighter).IsMine()), location.RowIndex ?? 0)),
            LocationType.Column => new CardTargetCell(new(location.ColumnIndex ?? 0, 0)),
            _ => null,
        };
    }
}
