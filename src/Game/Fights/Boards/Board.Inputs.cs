using com.corvane.zep.data;
using Corvane.ZEP.Fights.Model;
using Engine;

namespace Corvane.ZEP.Fights.Boards;

/// <summary>Why a place lights up while a card is held.</summary>
[Flags]
public enum CardTargetHighlightType { Target = 1, Affected = 2, Movement = 4, All = 7 }

// What the pointer is over.
public sealed partial class Board
{
    /// <summary>The place that a card would go to; null off the board.</summary>
    public event Action<CardTargetLocation?>? OnMouseTargetChanged;

    /// <summary>The thing itself: a summon, a relic, a pile.</summary>
    public event Action<WithCardTargetLocation?>? OnMousePhysicalTargetChanged;

    /// <summary>The pointer moved in this frame.</summary>
    public bool MouseIsMoving { get; set; }

    public CardTargetLocation? CurrentMouseTarget { get; private set; }
    public WithCardTargetLocation? CurrentPhysicalMouseTarget { get; private set; }

    /// <summary>Called once the hands are dealt.</summary>
    public void StartInputs()
    {
    }

    /// <summary>Called when somebody locks the board's input or gives it free.</summary>
    public void UpdateInputsState()
    {
    }

    /// <summary>What has a collider of its own tells that the pointer is on it.</summary>
    public void NotifyMouseEnter(WithCardTargetLocation target) => OnMousePhysicalTargetChanged?.Invoke(target);

    public void NotifyMouseExit(WithCardTargetLocation target) => OnMouseTargetChanged?.Invoke(null);

    /// <summary>A thing is leaving the board.</summary>
    public void NotifyWithCardTargetLocationRemoved(WithCardTargetLocation target) => NotifyMouseExit(target);

    /// <summary>Where a card goes when it is let go now; null for nowhere.</summary>
    public CardTargetLocation? GetMouseTargetForCard(CardData card) => CurrentMouseTarget;

    /// <summary>Dims the board but for what a card could reach; without any, all is as usual.</summary>
    public void DisplayTargetHighlights(IReadOnlyDictionary<CardTargetHighlightType, IEnumerable<CardTargetLocationPlayable>> highlights,
        Colour highlightColor, Colour disabledColor)
    {
    }
}
