using com.corvane.zep.data;
using Corvane.ZEP.Cards;
using Engine;

namespace Corvane.ZEP.CardViews;

/// <summary>
/// Shows a card, wherever cards are shown: what is printed on it as the fight has changed it, its face or its back, and whether it can
/// be played. It decides no rule.
/// </summary>
public partial class CardView : Component
{
    /// <summary>What the hand, the drag and the flights note on a card.</summary>
    public bool IsBeingPlayed;
    public bool IsInMovementAnimation;
    public float ZPosition;

    [Authored] private Canvas? m_canvas;
    [Authored] private RectTransform m_visual;
    [Authored] private BoxCollider? m_collider;
    [Authored] private SceneObject m_front;
    [Authored] private CardViewRttableDisplay? m_rttableDisplay;

    private ICardInstance? m_card;
    private CardCounter? m_counter;
    private List<SummonFamily> m_families = [];
    private bool m_forceDisable, m_removedFromHand;

    public ICardInstance? CardInstance => m_card;

    /// <summary>There must be a card.</summary>
    public CardInstanceId CardInstanceId => m_card!.Id;

    /// <summary>Null without a card and for a hidden one.</summary>
    public TradingCardAsset? TradingCard => m_card is { HasTradingCard: true } ? m_card.TradingCard : null;

    public string? Description { get; private set; }

    /// <summary>The numbers as they are shown: action points, attack, movement and life; -1 for none yet.</summary>
    public int Ap { get; private set; } = -1;
    public int At { get; private set; } = -1;
    public int Mp { get; private set; } = -1;
    public int Hp { get; private set; } = -1;

    public bool IsSilenced { get; private set; }
    public IReadOnlyList<SummonFamily> Families => m_families;

    public bool EnoughActionPoints { get; private set; }
    public bool CanPaySecondaryCost { get; private set; }
    public bool IsCastRestricted { get; private set; }

    /// <summary>As the rules have it.</summary>
    public virtual bool Playable => EnoughActionPoints && CanPaySecondaryCost && !IsCastRestricted;

    /// <summary>And nothing else is against it.</summary>
    public bool Usable => Playable && !m_forceDisable && !m_removedFromHand;

    /// <summary>Lets the card look as if it couldn't be played.</summary>
    public bool ForceDisable
    {
        set
        {
            m_forceDisable = value;
            RefreshHighlight();
        }
    }

    // Its parts.
    public RectTransform Visual => m_visual;
    public SceneObject Front => m_front;
    public BoxCollider? Collider => m_collider;
    public CardViewRttableDisplay? RttableDisplay => m_rttableDisplay;

    /// <param name="card">The card to show; of a hidden one only the back is seen.</param>
    /// <param name="fighter">Whose costs and boosts count; null outside a fight.</param>
    /// <param name="withCardInstance">The summon on the board that the card describes, if any.</param>
    public virtual void SetCardInstance(ICardInstance card, ICardPlayer? fighter = null, WithCardInstance? withCardInstance = null)
        => m_card = card;

    /// <summary>What the card costs now and whether the player can pay; the highlight follows with <see cref="RefreshHighlight"/>.</summary>
    public void RefreshActionPoints(ICardPlayer? fighter, bool animate = false)
    {
    }

    public void RefreshSecondaryCosts(ICardPlayer fighter)
    {
    }

    public void RefreshDamageBoost(ICardPlayer? fighter)
    {
    }

    public void RefreshCounter(int value, bool animate = false)
    {
        if (m_counter != null && m_counter.CurrentValue != value)
            SetCounter(m_counter with { CurrentValue = value });
    }

    /// <param name="value">The number to show.</param>
    /// <param name="cardData">The numbers that it is compared with; so for the next ones.</param>
    public virtual void SetActionPoints(int value, CardCharac cardData) => Ap = value;

    public void SetLifePoints(int value, CardCharac cardData) => Hp = value;

    public void SetAttackPoints(int value, CardCharac cardData) => At = value;

    /// <param name="value">The number to show.</param>
    /// <param name="cardData">The numbers that it is compared with.</param>
    /// <param name="hasMovement">False for what never moves.</param>
    public void SetMovementPoints(int value, CardCharac cardData, bool hasMovement) => Mp = value;

    public void SetCounter(CardCounter? counter) => m_counter = counter;

    public void SetFamilies(IReadOnlyList<SummonFamily> families) => m_families = [.. families];

    public void SetSilenced(bool silenced) => IsSilenced = silenced;

    public void SetPropertyIcon(IReadOnlyList<CardCapacity> capacities)
    {
    }

    /// <summary>The card leaves the hand soon, and can't be played any more.</summary>
    public void MarkForRemoval() => m_removedFromHand = true;

    public void CancelRemovalMark() => m_removedFromHand = false;

    /// <summary>Whether pointers hit the card.</summary>
    public void EnableCollider(bool enable)
    {
        if (m_collider != null)
            m_collider.SceneObject.Active = enable;
    }

    public static Sprite? GetCardFrontSprite(TradingCardAsset tradingCard) => null;

    public static void SetSprites(TradingCardAsset tradingCard, CardViewRttableDisplay display)
    {
    }

    /// <summary>From 1 to 3, by how far an evolutive card has come; -1 for a card that is none of its levels.</summary>
    public static int GetEvolutiveCardRank(CardDataId cardDataId) => 1;

    /// <summary>For what derived cards do when they are created.</summary>
    protected virtual void Initialize()
    {
    }

    protected override void WhenCreated()
    {
        if (m_collider == null)
            m_collider = SceneObject.Below<BoxCollider>();
        OriginalVisualPosition = m_visual.LocalPosition;
        m_followPosition = Transform.Position;
        Initialize();
    }

    protected override void LateFrame()
    {
        if (IsFollowPosition)
            m_visual.Position = m_followPosition;
    }
}
