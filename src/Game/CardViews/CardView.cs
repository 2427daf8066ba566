using com.corvane.zep.data;
using Corvane.ZEP.Cards;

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
    private WithCardInstance? m_cardReprensentation;
    private ICardPlayer? m_fighter;
    private CardCounter? m_counter;
    private IReadOnlyList<SummonFamily> m_families = [];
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

    /// <summary>Whether there is anything to play the card on. Without that it doesn't light up, though it can be taken up.</summary>
    public bool HasTarget
    {
        get;
        set
        {
            field = value;
            RefreshHighlight();
        }
    } = true;

    /// <summary>The points don't pay for it, but the reserve would: it is as dim as any that can't be played, with its cost in the reserve's colours.</summary>
    public bool IsWithinReserve
    {
        get;
        set
        {
            field = value;
            RefreshDimming();
        }
    }

    /// <summary>Lets the card look as if it couldn't be played.</summary>
    public bool ForceDisable
    {
        set
        {
            m_forceDisable = value;
            RefreshHighlight();
        }
    }

    /// <summary>Lets a card that is too small to be read, as in the hand, show the sign of its kind instead of its text.</summary>
    public bool IsSmall
    {
        get;
        set
        {
            if (value == field)
                return;
            field = value;
            Show(display => display.SetSmall(value, SeenWidth));
            RefreshDimming();
        }
    }

    /// <summary>Leaves out a part of its illustration, so that a card that can be read hides less of what lies behind it.</summary>
    public bool IsShort
    {
        get;
        set
        {
            if (value == field)
                return;
            field = value;
            foreach (var outline in new[] { m_shadow, m_highlight })
            {
                if (outline != null && outline.Get<CardFold>().Is(out CardFold? fold))
                    fold.IsFolded = value;
            }
            Show(display => display.SetShort(value));
            ShowReserveMark();
        }
    }

    /// <summary>What of <see cref="Visual"/> is card.</summary>
    public Rect Shape => m_visual.Rect is var whole && IsShort ? new(whole.X, whole.Y, whole.Width, whole.Height - CardFold.HEIGHT) : whole;

    /// <summary>How much of it the next card in the hand leaves free, from its left.</summary>
    public float SeenWidth
    {
        get;
        set
        {
            if (value == field)
                return;
            field = value;
            if (IsSmall)
                Show(display => display.SetSmall(true, value));
        }
    } = float.PositiveInfinity;

    // Its parts.
    public RectTransform Visual => m_visual;
    public SceneObject Front => m_front;
    public BoxCollider? Collider => m_collider;
    public CardViewRttableDisplay? RttableDisplay => m_rttableDisplay;

    /// <param name="card">The card to show; of a hidden one only the back is seen.</param>
    /// <param name="fighter">Whose costs and boosts count; null outside a fight.</param>
    /// <param name="withCardInstance">The summon on the board that the card describes, if any.</param>
    public virtual void SetCardInstance(ICardInstance card, ICardPlayer? fighter = null, WithCardInstance? withCardInstance = null)
    {
        m_card = card;
        m_cardReprensentation = withCardInstance;
        m_fighter = fighter;
        if (!card.HasTradingCard)
        {
            UpdateFaceOrBack();
            return;
        }
        RefreshActionPoints(fighter);
        m_counter = ZepMain.GetCounterValue(card);
        Description = ParseDescription();
        if (card.TradingCard.CardData is SummonCardData summon)
            ReadSummon(summon, ZepMain.GetCardCharac(card));
        if (IsRttEnabled)
            UpdateUseRttState(RttReason.CardInstanceChanged);
        else
            Redraw();
        UpdateFaceOrBack();
    }

    /// <summary>Writes the texts anew, after the player has chosen another language.</summary>
    public virtual void Translate()
    {
        if (TradingCard == null)
            return;
        Description = ParseDescription();
        if (IsUsingRtt)
            RequestRender(RttReason.VisualPropertyChanged);
        else
            Redraw();
    }

    /// <summary>What the card costs now and whether the player can pay; the highlight follows with <see cref="RefreshHighlight"/>.</summary>
    /// <param name="fighter">Null outside a fight.</param>
    /// <param name="animate">Changes nothing.</param>
    public void RefreshActionPoints(ICardPlayer? fighter, bool animate = false)
    {
        if (TradingCard == null)
            return;
        var card = m_card!;
        var printed = ZepMain.GetCardCharac(card);
        if (fighter == null)
        {
            SetActionPoints(printed.CostAP, printed);
            (EnoughActionPoints, CanPaySecondaryCost, IsCastRestricted) = (false, false, false);
            return;
        }
        int cost = Math.Max(0, fighter.GetActionPointCostFor(card));
        EnoughActionPoints = fighter.HasAtLeastActionPoint(cost, null);
        CanPaySecondaryCost = fighter.CanPaySecondaryCostfor(card);
        IsCastRestricted = fighter.HasRestrictionsFor(card);
        if (cost != Ap)
            SetActionPoints(cost, printed);
    }

    public void RefreshSecondaryCosts(ICardPlayer fighter)
    {
        if (TradingCard != null)
            CanPaySecondaryCost = fighter.CanPaySecondaryCostfor(m_card!);
    }

    /// <summary>The damage that the description tells.</summary>
    public void RefreshDamageBoost(ICardPlayer? fighter)
    {
        m_fighter = fighter;
        if (TradingCard != null && RefreshDescription())
            Show(display => display.SetDescription(Description));
    }

    /// <param name="value">Of the counter, if the card has one.</param>
    /// <param name="animate">Changes nothing.</param>
    public void RefreshCounter(int value, bool animate = false)
    {
        if (m_counter != null && m_counter.CurrentValue != value)
            SetCounter(m_counter with { CurrentValue = value });
    }

    /// <param name="value">The number to show.</param>
    /// <param name="cardData">The numbers that it is compared with; so for the next ones.</param>
    public virtual void SetActionPoints(int value, CardCharac cardData)
    {
        Ap = value;
        ShowFigure(d => d.ActionPoint, d => d.SetActionPoints(value, cardData));
        ShowReserveMark();
    }

    public void SetLifePoints(int value, CardCharac cardData)
    {
        Hp = value;
        ShowFigure(d => d.HealthPoint, d => d.SetLifePoints(value, cardData));
    }

    public void SetAttackPoints(int value, CardCharac cardData)
    {
        At = value;
        ShowFigure(d => d.AttackPoint, d => d.SetAttackPoints(value, cardData));
    }

    /// <param name="value">The number to show.</param>
    /// <param name="cardData">The numbers that it is compared with.</param>
    /// <param name="hasMovement">False for what never moves.</param>
    public void SetMovementPoints(int value, CardCharac cardData, bool hasMovement)
    {
        Mp = value;
        ShowFigure(d => d.MovementPoint, d => d.SetMovementPoints(value, cardData, hasMovement));
    }

    /// <param name="counter">Null for a card without one.</param>
    public void SetCounter(CardCounter? counter)
    {
        m_counter = counter;
        bool isDescribed = TradingCard != null && RefreshDescription();
        Show(display =>
        {
            display.SetCounter(counter, m_visual);
            if (isDescribed)
                display.SetDescription(Description);
        });
    }

    public void SetFamilies(IReadOnlyList<SummonFamily> families)
    {
        m_families = families;
        Show(display => display.SetFamilies(families));
    }

    public void SetSilenced(bool silenced)
    {
        IsSilenced = silenced;
        Show(display => display.SetSilenced(silenced));
    }

    public void SetPropertyIcon(IReadOnlyList<CardCapacity> capacities) => Show(display => display.SetPropertyIcon(capacities));

    /// <summary>The card leaves the hand soon, and can't be played any more.</summary>
    public void MarkForRemoval() => m_removedFromHand = true;

    public void CancelRemovalMark() => m_removedFromHand = false;

    /// <summary>Whether pointers hit the card.</summary>
    public void EnableCollider(bool enable)
    {
        if (m_collider != null)
            m_collider.SceneObject.Active = enable;
    }

    /// <summary>For what derived cards do when they are created.</summary>
    protected virtual void Initialize()
    {
    }

    protected override void WhenCreated()
    {
        if (m_collider == null)
            m_collider = SceneObject.Below<BoxCollider>(inactive: true);
        OriginalVisualPosition = m_visual.LocalPosition;
        m_followPosition = Transform.Position;
        RememberColours();
        if (m_rttableDisplay != null && CardRttManager.Instance != null)
            CardRttManager.Instance.AddCreatedCard(this);
        Initialize();
    }

    protected override void WhenEnabled() => CheckFrontVisibility();

    protected override void WhenDisabled() => CheckFrontVisibility();

    protected override void LateFrame()
    {
        if (IsFollowPosition)
            m_visual.Position = m_followPosition;
        if (Transform.Version == m_seenVersion)
            return;
        UpdateFaceOrBack();
        CheckSize();
    }

    protected override void WhenDestroyed()
    {
        if (m_rttableDisplay != null && CardRttManager.Instance != null)
            CardRttManager.Instance.RemoveDestroyedCard(this);
    }

    private protected void Remember(ICardInstance card) => m_card = card;

    private void ReadSummon(SummonCardData summon, CardCharac values)
    {
        (Hp, At) = (values.Life, values.Attack);
        if (m_cardReprensentation is ISummonOnBoard onBoard)
            (Mp, m_families, IsSilenced) = (onBoard.MovementPoints, onBoard.Families, onBoard.IsSilenced);
        else
            (Mp, m_families, IsSilenced) = (values.MovementPoint, summon.Families, false);
    }

    private string ParseDescription()
        => CardViewHelper.ParseCardDescription(TradingCard!.CardDataAsset.DisplayDescription, m_card, m_fighter, m_cardReprensentation);

    /// <summary>Whether the description is another one now.</summary>
    private bool RefreshDescription()
    {
        string? old = Description;
        Description = ParseDescription();
        return !string.Equals(old, Description, StringComparison.Ordinal);
    }

    /// <summary>Changes what is seen: at once, or with the next drawing of the texture.</summary>
    private void Show(Action<CardViewRttableDisplay> change)
    {
        if (IsUsingRtt)
            RequestRender(RttReason.VisualPropertyChanged);
        else if (m_rttableDisplay != null)
            change(m_rttableDisplay);
    }

    private void ShowFigure(Func<CardViewRttableDisplay, Graphic?> figure, Action<CardViewRttableDisplay> change) => Show(display =>
    {
        change(display);
        RememberColour(figure(display));
    });

    /// <summary>Writes all of the card to the display.</summary>
    private void Redraw()
    {
        var card = TradingCard;
        if (card == null || m_rttableDisplay == null || !GameSingleton.HasInstance)
            return;
        var printed = ZepMain.GetCardCharac(m_card!);
        SetSprites(card, m_rttableDisplay);
        m_rttableDisplay.SetSmall(IsSmall, SeenWidth);
        m_rttableDisplay.SetShort(IsShort);
        m_rttableDisplay.SetDescription(Description);
        m_rttableDisplay.SetCounter(m_counter, m_visual);
        SetActionPoints(Ap, printed);
        if (card.CardData is SummonCardData summon)
        {
            SetLifePoints(Hp, printed);
            SetAttackPoints(At, printed);
            SetMovementPoints(Mp, printed, summon.HasMovement());
            SetFamilies(m_families);
            SetSilenced(IsSilenced);
            SetPropertyIcon(card.CardDataAsset.Capacities);
        }
        SetCardMaterials(card);
    }
}
