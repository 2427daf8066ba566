using Corvane.ZEP.Cards;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Screens.Widgets;

namespace Corvane.ZEP.Fights.Hud;

/// <summary>The hand of a player, or a card beside it that counts his reserve.</summary>
public sealed partial class HandView : Component
{
    private readonly List<CardView> m_cards = [], m_pendingCards = [];

    [Authored] private HandViewLayout m_layout;

    /// <summary>The player can take its cards up.</summary>
    [Authored] private bool m_interactable;

    private bool m_isDark;
    private HandViewCardController? m_controller;
    private HandViewSimulationController? m_simulationController;

    [Authored] public event Action? OnCardAdded;

    /// <summary>Cards came, went or changed places.</summary>
    public event Action<IReadOnlyList<CardView>>? OnCardHandModified;

    public HandViewLayout HandViewLayout => m_layout;
    public HandViewCardController? HandViewCardController => m_controller;

    /// <summary>In their order; those that are still on their way don't count.</summary>
    public IReadOnlyList<CardView> Cards => m_cards;

    public int CardCount => m_cards.Count;
    public bool IsDragEnabled => m_controller != null && m_controller.IsDragEnabled;

    /// <summary>A card of it is held, read or pointed at.</summary>
    public bool AnyCardInteraction => m_controller != null && m_controller.AnyCardInteraction;

    public bool IsDraggingCard => m_controller != null && m_controller.CurrentCardView != null;

    public void SetDragEnabled(bool value, bool cancelActiveDrag)
    {
        if (m_controller != null)
            m_controller.SetDragEnabled(value, cancelActiveDrag);
        // While only an answer is awaited, the lights stay on.
        if (!value && !cancelActiveDrag)
            return;
        m_isDark = !value;
        ForeachCard(c => c.SetHighlightEnabled(value));
    }

    /// <summary>How high the other cards reach, in the world.</summary>
    public float TopBeside(CardView card)
    {
        float top = Transform.Position.Y;
        Span<Vector3> corners = stackalloc Vector3[4];
        foreach (var other in m_cards)
        {
            if (other == card)
                continue;
            other.Visual.WorldCorners(corners);
            foreach (var corner in corners)
                top = Math.Max(top, corner.Y);
        }
        return top;
    }

    /// <summary>How high the cards reach while none is lifted, in the world.</summary>
    public float RestingTop
    {
        get
        {
            float top = float.NegativeInfinity;
            foreach (var card in m_cards)
            {
                if (!card.IsInMovementAnimation)
                    top = Math.Max(top, card.Transform.ToWorld(new(0, card.Visual.Rect.Max.Y, 0)).Y);
            }
            return top;
        }
    }

    public void UpdateLayout()
    {
        m_layout.UpdateLayout(m_controller == null ? null : m_controller.RestingCard);
        if (m_controller != null)
            m_controller.KeepInFront();
        OnCardHandModified?.Invoke(m_cards);
    }

    /// <summary>Keeps a place free for a card that is on its way.</summary>
    public void PrepareForNewCardAdded(CardView card)
    {
        m_layout.AddFutureCard(card.CardInstanceId);
        UpdateLayout();
        m_pendingCards.Add(card);
    }

    /// <summary>Makes room for all cards that the player will have, before he reaches for one.</summary>
    public void KeepPlacesFor(IEnumerable<int> cards)
    {
        m_layout.SetFutureCards(cards.Select(static id => new CardInstanceId(id)).Where(id => !Contains(id)));
        UpdateLayout();
    }

    public void AddCard(CardView card)
    {
        m_pendingCards.Remove(card);
        m_layout.RemoveFutureCard(card.CardInstanceId);
        card.Transform.SetParent(Transform, keepWorld: true);
        card.SceneObject.SetLayerRecursively(SceneObject.Layer);
        card.SceneObject.Active = true;
        m_cards.Add(card);
        card.IsSmall = true;
        card.SetHighlightEnabled(!m_isDark);
        if (m_interactable && m_controller != null)
            m_controller.AttachTo(card);
        UpdateLayout();
        OnCardAdded?.Invoke();
    }

    /// <summary>Puts another view in the place of a card's present one, which is destroyed.</summary>
    public void ReplaceCard(CardInstanceId id, CardView card)
    {
        int at = m_cards.FindIndex(c => c.CardInstanceId == id), pending = m_pendingCards.FindIndex(c => c.CardInstanceId == id);
        if (at < 0 && pending < 0)
        {
            EngineLog.Error($"Unable to replace card {id.Value} in hand, card does not exist.");
            return;
        }
        var old = at < 0 ? m_pendingCards[pending] : m_cards[at];
        card.SceneObject.SetLayerRecursively(old.SceneObject.Layer);
        card.Transform.SetParent(at < 0 ? old.Transform.Parent : Transform, keepWorld: false);
        (card.Transform.LocalPosition, card.Transform.LocalRotation, card.Transform.LocalScale)
            = (old.Transform.LocalPosition, old.Transform.LocalRotation, old.Transform.LocalScale);
        old.SceneObject.Destroy();
        card.SceneObject.Active = true;
        if (at < 0)
        {
            m_pendingCards[pending] = card;
            return;
        }
        m_cards[at] = card;
        card.IsSmall = true;
        card.SetHighlightEnabled(!m_isDark);
        if (m_interactable && m_controller != null)
            m_controller.AttachTo(card);
        UpdateLayout();
    }

    /// <summary>Gives a card away, which stays where it is; null when the hand doesn't hold it.</summary>
    public CardView? RemoveCard(CardInstanceId id)
    {
        var card = m_cards.Find(c => c.CardInstanceId == id);
        if (card == null)
        {
            EngineLog.Warning($"[HandView] Card was not found during RemoveCard. cardId:{id.Value}");
            return null;
        }
        StopCardPreviewSimulation();
        if (m_interactable && m_controller != null)
            m_controller.DetachFrom(card);
        m_cards.Remove(card);
        UpdateLayout();
        return card;
    }

    public void MarkCardForRemoval(CardInstanceId id)
    {
        var card = GetCardView(id);
        if (card != null)
            card.MarkForRemoval();
    }

    /// <summary>Also of a card that is on its way here.</summary>
    public CardView? GetCardView(CardInstanceId id)
        => m_cards.Find(c => c.CardInstanceId == id) is var card && card != null ? card : m_pendingCards.Find(c => c != null && c.CardInstanceId == id);

    /// <summary>Where a card that comes here will lie, in the hand's own space.</summary>
    public PosRotScale GetNextTransform(CardView card)
    {
        var position = m_layout.GetPosition(m_layout.IndexOf(card));
        return new(position, Angles.FromEuler(m_layout.GetRotation(position)), m_layout.Scale);
    }

    public void SetCardsInteractable(bool value)
    {
        if (value == m_interactable)
            return;
        foreach (var card in m_cards)
        {
            if (m_controller == null)
                break;
            if (value)
                m_controller.AttachTo(card);
            else
                m_controller.DetachFrom(card);
        }
        if (value)
            StopCardPreviewSimulation();
        m_interactable = value;
    }

    public void SetCardsCollidersEnabled(bool value) => ForeachCard(c => c.EnableCollider(value));

    public void ForeachCard(Action<CardView> action)
    {
        foreach (var card in m_cards.ToArray())
            action(card);
    }

    public bool Contains(ICardInstance card) => Contains(card.Id);

    public bool Contains(CardInstanceId id) => m_cards.Exists(c => c.CardInstanceId == id);

    /// <summary>Those that are on their way still come.</summary>
    public void Clear()
    {
        ForeachCard(static c => c.SceneObject.Destroy());
        m_cards.Clear();
        m_layout.Clear();
    }

    /// <summary>Cards of who isn't on turn lie closer together, and can't be played.</summary>
    public void FoldHand(bool folded)
    {
        if (folded == m_layout.Folded)
            return;
        m_layout.Folded = folded;
        foreach (var card in m_cards.Concat(m_pendingCards).Where(static c => c != null))
            card.ForceDisable = folded || !m_layout.FrontVisible;
        UpdateLayout();
    }

    /// <summary>Takes a card back whose play the server has refused.</summary>
    public void CancelPendingPlayCard(CardView card)
    {
        if (card.IsBeingPlayed)
            ForceCancelPendingPlayCard(card);
    }

    public void ForceCancelPendingPlayCard(CardView card)
    {
        card.IsBeingPlayed = false;
        if (m_controller != null)
            m_controller.CancelPlayedCard(card, tween: true);
    }

    /// <summary>Lets the other player seem to read a card of his.</summary>
    public void StartCardPreviewSimulation(int index)
    {
        if (m_simulationController != null && !m_interactable)
            m_simulationController.StartCardPreview(m_cards[index]);
    }

    public void StopCardPreviewSimulation()
    {
        if (m_simulationController != null)
            m_simulationController.StopCardPreview();
    }

    public void RefreshCardUsability(Fighter fighter, CardView card)
    {
        card.ForceDisable = m_layout.Folded;
        card.RefreshActionPoints(fighter, true);
        card.RefreshDamageBoost(fighter);
        card.RefreshHighlight();
    }

    public void RefreshCardsActionPoints(Fighter fighter) => RefreshKnown(c => c.RefreshActionPoints(fighter, true));

    public void RefreshCardsSecondaryCosts(Fighter fighter) => RefreshKnown(c => c.RefreshSecondaryCosts(fighter));

    public void RefreshCardsDamageBoosts(Fighter fighter)
    {
        foreach (var card in m_cards.Concat(m_pendingCards).Where(static c => c != null))
            card.RefreshDamageBoost(fighter);
    }

    protected override void WhenCreated()
    {
        m_controller = Get<HandViewCardController>();
        m_simulationController = Get<HandViewSimulationController>();
    }

    protected override void WhenEnabled()
    {
        m_layout.Cards = m_cards;
        if (m_controller != null)
            m_controller.Begin(this, isForbidden: ZepMain.FightInfo is { IsSpectator: true });
        UpdateLayout();
    }

    private void RefreshKnown(Action<CardView> refresh)
    {
        foreach (var card in m_cards.Concat(m_pendingCards).Where(static c => c != null && c.TradingCard != null))
        {
            refresh(card);
            card.RefreshHighlight();
        }
    }
}
