#pragma warning disable CS0067 // filled next
using Corvane.ZEP.CardViews;
using Engine;

namespace Corvane.ZEP.Collections;

/// <summary>A place of a page.</summary>
public abstract partial class CardListSlot : Component
{
    [Authored] private CanvasGroup m_canvasGroup;

    /// <summary>What the card's view lies under.</summary>
    [Authored] private RectTransform m_cardDummy;

    public event Action<PointerEvent>? OnClick;
    public event Action<PointerEvent>? OnUp;
    public event Action<PointerEvent>? OnBeginDragging;
    public event Action<PointerEvent>? OnDragging;
    public event Action<PointerEvent>? OnEndDragging;
    public event Action<PointerEvent>? OnMouseEnter;
    public event Action<PointerEvent>? OnMouseExit;
    public event Action? OnHoldDown;

    public CanvasGroup CanvasGroup => m_canvasGroup;

    public RectTransform CardDummy => m_cardDummy;

    /// <summary>Null in an empty place.</summary>
    public CardView? CardView { get; private set; }

    /// <summary>How many copies are shown.</summary>
    public virtual int Count { get; set; }

    public virtual bool New { get; set; }

    public virtual bool Modified { get; set; }

    public virtual void AttachCardView(CardView view) => CardView = view;

    public virtual void DetachCardView() => CardView = null;
}

public sealed partial class CardListEmptySlot : CardListSlot;

public sealed partial class CardListCardSlot : CardListSlot;
