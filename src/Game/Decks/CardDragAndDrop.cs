using Corvane.ZEP.CardViews;
using Corvane.ZEP.Screens.Widgets;

namespace Corvane.ZEP.Decks;

/// <summary>
/// A card between the collection and a deck: it follows the pointer, shrinks over the place where it can be dropped, and flies back
/// from anywhere else. Its owner changes the deck.
/// </summary>
public sealed partial class CardDragAndDrop : Component
{
    private const string POOL = "DragAndDropPool_cardView";

    [Authored] private float m_endDragDuration = 0.2f, m_previewCardScale = 1;
    [Authored] private float m_dropDuration = 0.2f, m_dropCardScale = 0.5f, m_dropCardAlpha = 0.5f;

    /// <summary>Where the list of the deck is seen.</summary>
    [Authored] private Graphic m_scrollRectViewportGraphic;

    private CardViewPool? m_cardViewPool;
    private PointerEvent? m_pointer;
    private RectTransform? m_droppableZone;
    private CardView? m_currentCardView;
    private Vector3 m_originalDragPosition, m_originalDragScale;
    private float m_alpha = 1;
    private bool m_hideOverScrollRect;

    /// <summary>What was dragged is gone, so that nobody else tells of the end.</summary>
    public event Action? OnLost;

    public bool IsDragging { get; private set; }

    /// <summary>Whether the last card was let go where it can be dropped; known when its drag ends.</summary>
    public bool IsDropped { get; private set; }

    /// <summary>The card that is dragged, or flies back.</summary>
    public CardView? CurrentCardView => m_currentCardView;

    /// <summary>After the drag's begin; until its end.</summary>
    public CardDragAndDrop SetDroppableZone(RectTransform zone)
    {
        Detach();
        m_droppableZone = zone;
        var trigger = zone.SceneObject.GetOrAdd<PointerTrigger>();
        trigger.Add(PointerKind.Enter, OnZoneEnter);
        trigger.Add(PointerKind.Exit, OnZoneExit);
        trigger.Add(PointerKind.Drop, OnZoneDrop);
        IsDropped = false;
        return this;
    }

    /// <param name="e">The pointer that drags.</param>
    /// <param name="card">What it drags.</param>
    /// <param name="position">Where the card comes from, in the world, and flies back to.</param>
    /// <param name="returnScale">Its scale when it is back.</param>
    /// <param name="hideOverScrollRect">Over the deck's list the list only scrolls, and no card is seen.</param>
    public CardDragAndDrop CardBeginDrag(PointerEvent e, TradingCardAsset card, Vector3 position, Vector3 returnScale, bool hideOverScrollRect)
    {
        if (m_currentCardView != null)
            Release();
        m_cardViewPool ??= new(POOL);
        var view = m_currentCardView = m_cardViewPool.GetFreeItem(card.CardType, out _);
        (m_originalDragPosition, m_originalDragScale) = (position, returnScale);
        view.Transform.SetParent(Transform, keepWorld: false);
        view.SceneObject.SetLayerRecursively(SceneObject.Layer);
        view.Transform.LocalScale = new(m_previewCardScale);
        view.SceneObject.Active = true;
        view.SetCardInstance(new CardInstance(0, card));
        view.MakeInert();
        SetAlpha(1);
        view.Transform.Position = position;
        m_pointer = e;
        (IsDragging, IsDropped, m_hideOverScrollRect) = (true, false, hideOverScrollRect);
        return this;
    }

    public void CardDrag(PointerEvent e, bool cardViewVisible)
    {
        var camera = GameSingleton.Instance.CameraUI;
        if (!IsDragging || m_currentCardView == null || camera == null)
            return;
        if (m_hideOverScrollRect)
        {
            var list = (RectTransform)m_scrollRectViewportGraphic.Transform;
            cardViewVisible = !list.Rect.Contains(list.FromScreen(e.Position));
        }
        m_currentCardView.SceneObject.Active = cardViewVisible;
        var at = camera.ScreenToWorld(new(e.Position, 0));
        m_currentCardView.Transform.Position = m_currentCardView.Transform.Position with { X = at.X, Y = at.Y };
    }

    public void CardEndDrag()
    {
        if (!IsDragging || m_currentCardView == null)
            return;
        IsDragging = false;
        if (IsDropped)
        {
            Release();
        }
        else
        {
            var view = m_currentCardView;
            Tween.CancelAll(view.SceneObject);
            Tween.Scale(view.Transform, m_originalDragScale, m_endDragDuration);
            Tween.Move(view.Transform, m_originalDragPosition, m_endDragDuration, new() { Done = Release });
        }
        Detach();
    }

    protected override void EachFrame()
    {
        if (!IsDragging || m_pointer!.Dragging)
            return;
        CardEndDrag();
        OnLost?.Invoke();
    }

    protected override void WhenDisabled()
    {
        Detach();
        IsDragging = false;
        if (m_currentCardView != null)
            Release();
    }

    protected override void WhenDestroyed() => m_cardViewPool?.Destroy();

    private void OnZoneEnter(PointerEvent e) => Change(m_dropCardScale, m_dropCardAlpha);

    private void OnZoneExit(PointerEvent e) => Change(m_previewCardScale, 1);

    private void OnZoneDrop(PointerEvent e) => IsDropped |= IsDragging && m_currentCardView != null;

    private void Change(float scale, float alpha)
    {
        if (!IsDragging || m_currentCardView == null)
            return;
        var view = m_currentCardView;
        Tween.CancelAll(view.SceneObject);
        Tween.Scale(view.Transform, new(scale), m_dropDuration);
        Tween.Value(view.SceneObject, m_alpha, alpha, m_dropDuration, SetAlpha);
    }

    private void SetAlpha(float alpha)
    {
        m_alpha = alpha;
        if (m_currentCardView != null)
            m_currentCardView.SetAlpha(alpha);
    }

    private void Detach()
    {
        if (m_droppableZone != null && m_droppableZone.Get<PointerTrigger>().Is(out PointerTrigger? trigger))
        {
            trigger.Remove(PointerKind.Enter, OnZoneEnter);
            trigger.Remove(PointerKind.Exit, OnZoneExit);
            trigger.Remove(PointerKind.Drop, OnZoneDrop);
        }
        m_droppableZone = null;
    }

    private void Release()
    {
        var view = m_currentCardView!;
        m_currentCardView = null;
        Tween.CancelAll(view.SceneObject);
        m_cardViewPool!.ReleaseItem(view);
    }
}
