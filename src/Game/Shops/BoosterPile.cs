/*
 * Shows one kind of packet with its number, and turns clicks and drags into events that name the
 * pile. Init comes first: it stores the id, lets Create copy the animated packet and sets the
 * number. DraggableObject decides when a drag belongs to the pile and calls the Dispatch methods,
 * which raise the events here. The state of an opening is handed on to the packet.
 */
using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using static Corvane.ZEP.Shops.OpenBoosterAnimationController;

namespace Corvane.ZEP.Shops;

/// <summary>The player's packets of one kind: the first of them, and how many there are.</summary>
public sealed partial class BoosterPile : DraggableObject, IPointerClick
{
    [Authored] private RectTransform m_container;
    [Authored] private SceneObject m_textContainer;
    [Authored] private Text m_quantityText;

    /// <summary>
    /// Null before Init, and after it when Create found no usable template. The pile then still
    /// shows its number and raises its events.
    /// </summary>
    private BoosterAnimationController? m_boosterController;

    public event Action<BoosterPile, PointerEvent>? OnClick;
    public event Action<BoosterPile, PointerEvent>? OnBeginDrag;
    public event Action<BoosterPile, PointerEvent>? OnDrag;
    public event Action<BoosterPile, PointerEvent>? OnEndDrag;

    public uint Quantity { get; private set; }

    public BoosterId BoosterId { get; private set; }

    public void Init(BoosterAsset booster, uint quantity)
    {
        BoosterId = booster.Id;
        m_boosterController = Create(booster, m_container);
        SetQuantity(quantity);
    }

    /// <summary>The character of a kind of packet, below something; null when it has none.</summary>
    public static BoosterAnimationController? Create(BoosterAsset booster, Transform parent)
    {
        var template = booster.GetOpenBoosterPrefab();
        // The component is looked for on the template, so that nothing is copied in vain; the copy
        // below relies on it being there.
        if (template == null || template.Get<BoosterAnimationController>() == null)
        {
            EngineLog.Error($"[BoosterPile] The booster {booster.Id} has nothing that could be opened.");
            return null;
        }
        var made = template.Copy(parent).Get<BoosterAnimationController>()!;
        // Only the template's depth is kept; its x and y give way to the parent's origin.
        made.Transform.LocalPosition = new(0, 0, template.Transform.LocalPosition.Z);
        made.Transform.LocalScale = Vector3.One;
        return made;
    }

    /// <summary>
    /// Only stores and shows the number: 0 reads "x0" and hides nothing.
    /// </summary>
    public void SetQuantity(uint quantity)
    {
        Quantity = quantity;
        m_quantityText.Value = $"x{quantity}";
    }

    public void ShowBooster(bool shown) => m_container.SceneObject.Active = m_textContainer.Active = shown;

    public void OnOpenBoosterStateChange(OpenBoosterState state)
    {
        if (m_boosterController != null)
            m_boosterController.OnOpenBoosterStateChange(state);
    }

    public void PointerClick(PointerEvent e)
    {
        // The release that ends a drag is no click.
        if (e.Dragging)
            return;
        // The packet reacts before the listeners are told.
        if (m_boosterController != null)
            m_boosterController.Touch();
        OnClick?.Invoke(this, e);
    }

    protected override void DispatchOnBeginDragEvent(PointerEvent e) => OnBeginDrag?.Invoke(this, e);

    protected override void DispatchOnDragEvent(PointerEvent e) => OnDrag?.Invoke(this, e);

    protected override void DispatchOnEndDragEvent(PointerEvent e) => OnEndDrag?.Invoke(this, e);
}
