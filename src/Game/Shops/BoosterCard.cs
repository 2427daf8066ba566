/*
 * Turns one card of a packet face up, later lets it vanish, and passes pointer events on to its
 * listeners. Init comes first, since the view, the rarity and the speed are set there. RotateCard
 * and BurnCard each raise a flag at once and start a routine, which reports the view through its
 * finished event. The pointer handlers settle only the glow; BoosterController hears their events
 * and calls RotateCard and BurnCard in turn.
 */
using com.corvane.zep.data;
using Corvane.ZEP.CardViews;

namespace Corvane.ZEP.Shops;

/// <summary>The place of one card of an opened packet. It turns once and burns once; the rarer the card, the longer it takes.</summary>
public sealed partial class BoosterCard : Component, IPointerClick, IPointerEnter, IPointerExit, IPointerCancel, IDrag
{
    [Authored] private RectTransform m_cardContainer;
    [Authored] private CardsEffects m_cardsEffects;
    [Authored] private float m_rotationAngle = 180;
    [Authored] private Curve m_rotationCurve = new(new CurveKey(0, 0), new CurveKey(1, 1));

    // Turns a second.
    [Authored] private float m_commonRotationSpeed = 3, m_silverRotationSpeed = 2.5f, m_goldenRotationSpeed = 1.8f, m_ellundicRotationSpeed = 1.2f, m_infiniteRotationSpeed = 1;

    /// <summary>
    /// Init keeps this value for a rarity that its switch doesn't name.
    /// </summary>
    private float m_rotationSpeed = 1;
    /// <summary>
    /// m_isBurning is set as soon as burning is ordered, before its delay, but m_isTurned only when
    /// the turn has ended.
    /// </summary>
    private bool m_isBurning, m_isTurned, m_isPointedAt;

    /// <summary>It lies open, and is worth it.</summary>
    private bool m_shines;

    public event Action<CardView>? OnTurneCardFinished;
    public event Action<CardView>? OnBurnCardFinished;
    public event Action<PointerEvent, BoosterCard>? OnOverCard;
    public event Action<PointerEvent, BoosterCard>? OnClickCard;
    public event Action<PointerEvent, BoosterCard>? OnDragCard;

    public CardView? CardView { get; private set; }

    public CardRarity Rarity { get; private set; }

    /// <summary>It turns, or has turned.</summary>
    public bool IsRevealed { get; private set; }

    /// <summary>It lies open under the pointer.</summary>
    public bool IsRead => m_isTurned && m_isPointedAt;

    public void Init(CardView view)
    {
        CardView = view;
        Rarity = view.TradingCard!.CardData!.Rarity;
        var place = (RectTransform)view.Transform;
        place.SetParent(m_cardContainer, keepWorld: false);
        place.AnchoredPosition = Vector2.Zero;
        place.LocalScale = Vector3.One;
        place.LocalEuler = new(0, 180, 0); // face down
        view.SceneObject.Active = true;
        m_cardsEffects.Init(view);
        m_rotationSpeed = Rarity switch
        {
            CardRarity.Common => m_commonRotationSpeed,
            CardRarity.Silver => m_silverRotationSpeed,
            CardRarity.Gold => m_goldenRotationSpeed,
            CardRarity.Ellundic => m_ellundicRotationSpeed,
            CardRarity.Infinite => m_infiniteRotationSpeed,
            _ => m_rotationSpeed,
        };
    }

    public void RotateCard()
    {
        // Checked before the flag is set, so a call while the component isn't working leaves the
        // card face down and can be repeated.
        if (IsRevealed || !Working)
            return;
        IsRevealed = true;
        m_cardsEffects.CardMouseOver = false;
        Run(Turn());
    }

    public void BurnCard(float delay)
    {
        if (m_isBurning || !Working)
            return;
        m_isBurning = true;
        // Without m_shines being cleared, the next PointerExit would light the glow of a rare card
        // again.
        m_shines = m_cardsEffects.CardMouseOver = false;
        Run(Burn(delay));
    }

    public void PointerClick(PointerEvent e)
    {
        if (!e.Dragging)
            OnClickCard?.Invoke(e, this);
    }

    public void PointerEnter(PointerEvent e)
    {
        m_isPointedAt = true;
        OnOverCard?.Invoke(e, this);
        // Worked out after the event, because a listener may have called RotateCard in it.
        // IsRevealed is then true and m_shines still false, so the glow stays off during the turn.
        m_cardsEffects.CardMouseOver = !IsRevealed || m_shines;
    }

    public void PointerExit(PointerEvent e) => (m_isPointedAt, m_cardsEffects.CardMouseOver) = (false, m_shines);

    public void PointerCancel(PointerEvent e) => PointerExit(e);

    public void Drag(PointerEvent e) => OnDragCard?.Invoke(e, this);

    /// <summary>Goes with the sweep of the pointer.</summary>
    private IEnumerator Turn()
    {
        // The direction needs two readings, a frame apart: from 500 to 520 gives -20, so side is
        // -1. A pointer at rest gives 0 and side 1.
        float from = InputUtility.PointerPosition.X;
        yield return null;
        float side = from - InputUtility.PointerPosition.X >= 0 ? 1 : -1;
        var start = Transform.LocalEuler;
        m_cardsEffects.CardReveal = true;
        for (float progress = 0; progress < 1;)
        {
            // The last step may carry progress past 1, hence the clamp below. A speed of 2.5 takes
            // about 0.4 seconds.
            progress += Clock.Delta * m_rotationSpeed;
            float turned = Math.Clamp(m_rotationCurve.At(progress), 0, 1);
            Transform.LocalEuler = start with { Y = start.Y + side * m_rotationAngle * turned };
            yield return null;
        }
        m_isTurned = true;
        // Relies on the order of CardRarity. A burn may have been ordered during the turn, and
        // then the glow must not come back.
        m_shines = m_cardsEffects.CardMouseOver = Rarity >= CardRarity.Gold && !m_isBurning;
        OnTurneCardFinished?.Invoke(CardView!);
    }

    private IEnumerator Burn(float delay)
    {
        yield return Waitable.Seconds(delay);
        m_cardsEffects.CardDisappear = true;
        // Raised as the vanishing starts, not when it is over; BoosterController waits out the
        // flames itself.
        OnBurnCardFinished?.Invoke(CardView!);
    }
}
