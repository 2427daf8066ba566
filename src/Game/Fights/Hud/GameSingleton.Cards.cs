using Corvane.ZEP.CardViews;
using Corvane.ZEP.Fights.Hud;
using Corvane.ZEP.Fights.Model;

namespace Corvane.ZEP;

// What the hand of cards tells everybody who wants to know.
public partial class GameSingleton
{
    public event Action<CardView>? OnCardDragBegin;

    /// <summary>At each step of a card that can be played.</summary>
    public event Action<CardView>? OnCardDrag;

    /// <summary>A card that can't be played was dragged; tells whether cards may be dragged at all.</summary>
    public event Action<CardView, bool>? OnCardDragError;

    /// <summary>A card was dropped at a place in the scene. Whoever plays it says so.</summary>
    public event Action<CardView, Vector3, CardPlayingState>? OnCardDragEnd;
    public event Action<CardView>? OnCardDragCancelled;
    public event Action<CardView>? OnCardPreviewBegin;
    public event Action<CardView>? OnCardPreviewEnd;
    public event Action<CardView>? OnCardPlayed;

    /// <summary>The played card wants a second target.</summary>
    public Action<CardView>? OnSecondaryTargetBegin { get; set; }

    /// <summary>Where the card was aimed at first, and where the second target was chosen; false lets the choice go on.</summary>
    public Func<CardView, CardTargetLocation, CardTargetLocation, bool>? OnBeforeSecondaryTargetEnd { get; set; }
    public Action<CardView, CardTargetLocation?, CardTargetLocation?, CardPlayingState>? OnSecondaryTargetEnd { get; set; }

    public void DispatchCardDragBegin(CardView card) => OnCardDragBegin?.Invoke(card);
    public void DispatchCardDrag(CardView card) => OnCardDrag?.Invoke(card);
    public void DispatchCardDragError(CardView card, bool isDragEnabled) => OnCardDragError?.Invoke(card, isDragEnabled);
    public void DispatchCardDragEnd(CardView card, Vector3 position, CardPlayingState state) => OnCardDragEnd?.Invoke(card, position, state);
    public void DispatchCardDragCancelled(CardView card) => OnCardDragCancelled?.Invoke(card);
    public void DispatchCardPreviewBegin(CardView card) => OnCardPreviewBegin?.Invoke(card);
    public void DispatchCardPreviewEnd(CardView card) => OnCardPreviewEnd?.Invoke(card);
    public void DispatchCardPlayed(CardView card) => OnCardPlayed?.Invoke(card);
}
