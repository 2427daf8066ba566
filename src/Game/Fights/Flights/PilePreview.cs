/*
 * Shows cards in the strip and keeps slots and views only for those within sight. Each card gets
 * an element whose visibility event makes ShowCard borrow a slot and a pooled view, or give both
 * back. Its state event keeps the two pile counts, from which the labels are written. Numbers
 * count from the newest card, so each insertion or removal numbers the whole strip again.
 */
using Corvane.ZEP.Cards;
using Corvane.ZEP.CardViews;

namespace Corvane.ZEP.Fights.Flights;

/// <summary>A place for a card in a strip, with its number.</summary>
public sealed partial class CardPileSlot : Component
{
    [Authored] private Text m_indexText;
    [Authored] private CanvasGroup m_indexCanvasGroup;

    [Authored] public RectTransform CardDummy { get; private set; }

    public CardView? CardView { get; set; }
    public Vector2 OriginalCardSize => ((RectTransform)Transform).Rect.Size;

    public int CardIndex
    {
        set => m_indexText.Value = value.ToString(CultureInfo.InvariantCulture);
    }

    public float IndexAlpha
    {
        set => m_indexCanvasGroup.Alpha = value;
    }
}

/// <summary>A card of a strip. It has a picture only where it can be seen.</summary>
public sealed partial class PilePreviewElement : PileLayoutElement
{
    private int m_cardIndex;
    private CardPileSlot? m_cardPileSlot;

    /// <summary>
    /// Must be set before the element first becomes visible, as ShowCard reads it to choose and
    /// fill the view.
    /// </summary>
    public ICardInstance CardInstance { get; set; } = null!;

    /// <summary>1 for the newest.</summary>
    public int CardIndex
    {
        set
        {
            // Kept even without a slot, so that one lent later can show it.
            m_cardIndex = value;
            if (m_cardPileSlot != null)
                m_cardPileSlot.CardIndex = value;
        }
    }

    public CardPileSlot? CardPileSlot
    {
        get => m_cardPileSlot;
        set
        {
            m_cardPileSlot = value;
            // Writes the kept number onto the slot just received; for null it changes nothing.
            CardIndex = m_cardIndex;
        }
    }

    public override void SetFadeToPile(float value)
    {
        if (m_cardPileSlot != null)
            m_cardPileSlot.IndexAlpha = value;
    }

    public override void SetFadeInPile(float value)
    {
        // White at the pile's edge, black deep within. Each placement of a visible element sets it
        // again, so a reused view doesn't keep its former tint.
        if (m_cardPileSlot != null && m_cardPileSlot.CardView is var card && card != null)
            card.SetColor(Colour.Lerp(Colour.White, Colour.Black, value));
    }
}

/// <summary>The cards of a graveyard side by side, the newest first.</summary>
public sealed partial class PilePreview : PileLayout
{
    [Authored] private CardPileSlot m_cardPilePrefab;

    /// <summary>How many lie in each pile, as the numbers of the cards.</summary>
    [Authored] private Text m_rightCountText;
    [Authored] private Text m_leftCountText;

    /// <summary>
    /// Inactive slots, used up before the prefab is copied again.
    /// </summary>
    private readonly List<CardPileSlot> m_freeSlots = [];
    private CardViewPool? m_cardViewPool;
    private int m_nbRightPiled, m_nbLeftPiled;

    protected override Vector2 OriginalElementSize => m_cardPilePrefab.OriginalCardSize;

    /// <summary>
    /// Made at first use. WhenDestroyed asks the field instead, so as not to create a pool only to
    /// destroy it.
    /// </summary>
    private CardViewPool Cards => m_cardViewPool ??= new("PilePreviewPool_cardView");

    public void SetCards(IReadOnlyList<ICardInstance> cards)
    {
        foreach (var card in cards)
            AddCard(card);
        // An empty list never reaches InsertCard, so the labels are brought up to date here.
        RefreshCounts();
    }

    public void AddCard(ICardInstance card) => InsertCard(card, ElementCount);

    public void InsertCard(ICardInstance card, int index)
    {
        var element = new SceneObject($"Element{ElementCount}", rect: true).Add<PilePreviewElement>();
        element.CardInstance = card;
        // Both handlers are attached before the element joins the strip, so they hear its first
        // placement.
        element.OnVisiblityChanged += shown => ShowCard(element, shown);
        element.OnStateChanged += CountPiled;
        InsertElement(element, index);
        Number();
    }

    public void RemoveCard(CardInstanceId card)
    {
        var element = Elements.OfType<PilePreviewElement>().FirstOrDefault(e => e.CardInstance.Id == card);
        if (element == null)
        {
            EngineLog.Error($"[PilePreview] Cannot remove card instance #{card.Value}");
            return;
        }
        RemoveElement(element);
        // Gives the slot and the view back through ShowCard. This must precede the destruction,
        // since both hang below the element and would go with it.
        element.Visible = false;
        element.SceneObject.Destroy();
        Number();
    }

    protected override void WhenDestroyed() => m_cardViewPool?.Destroy();

    /// <param name="hasOldest">The numbers count from the newest card.</param>
    private static string PileText(int count, int total, bool hasOldest)
    {
        if (count < 2)
            return (hasOldest ? total : 1).ToString(CultureInfo.InvariantCulture);
        // Of 10 cards with 3 in the pile, the oldest end reads "8 - 10" and the newest "1 - 3". A
        // pile of one shows a single number, 10 or 1.
        return hasOldest ? $"{total - count + 1} - {total}" : $"1 - {count}";
    }

    private void Number()
    {
        // With 5 cards, index 4 gets number 1 and index 0 gets number 5.
        for (int i = 0; i < ElementCount; i++)
            ((PilePreviewElement)Elements[i]).CardIndex = ElementCount - i;
        RefreshCounts();
    }

    private void CountPiled(PileLayoutElement.State old, PileLayoutElement.State now)
    {
        // Entering adds one, leaving takes one away, and other changes add nothing: from
        // RightPiled to Preview is 0 - 1.
        m_nbRightPiled += (now == PileLayoutElement.State.RightPiled ? 1 : 0) - (old == PileLayoutElement.State.RightPiled ? 1 : 0);
        m_nbLeftPiled += (now == PileLayoutElement.State.LeftPiled ? 1 : 0) - (old == PileLayoutElement.State.LeftPiled ? 1 : 0);
        RefreshCounts();
    }

    private void RefreshCounts()
    {
        m_rightCountText.SceneObject.Active = m_nbRightPiled > 0;
        m_leftCountText.SceneObject.Active = m_nbLeftPiled > 0;
        // Left to right, the newest lies on the right, so the oldest card belongs to the left
        // pile; otherwise it is the other way round.
        m_rightCountText.Value = PileText(m_nbRightPiled, ElementCount, !LeftToRight);
        m_leftCountText.Value = PileText(m_nbLeftPiled, ElementCount, LeftToRight);
    }

    private void ShowCard(PilePreviewElement element, bool shown)
    {
        if (!shown)
        {
            var old = element.CardPileSlot;
            // The element lets go first, so later fades and numbers can't reach a slot lent to
            // another card.
            element.CardPileSlot = null;
            if (old == null)
                return;
            Cards.ReleaseItem(old.CardView!);
            // The pool may lend the view again, so the slot must not hold on to it.
            old.CardView = null;
            old.SceneObject.Active = false;
            old.Transform.SetParent(Transform, keepWorld: false);
            m_freeSlots.Add(old);
            return;
        }
        var slot = m_freeSlots.Count > 0 ? m_freeSlots[^1] : m_cardPilePrefab.Copy();
        // Does nothing for a fresh copy, which was never in the list.
        m_freeSlots.Remove(slot);
        slot.Transform.SetParent(element.Transform, keepWorld: false);
        ((RectTransform)slot.Transform).AnchoredPosition = default;
        slot.Transform.LocalScale = Vector3.One;
        var view = Cards.GetFreeItem(element.CardInstance.CardType, out _);
        view.Transform.SetParent(slot.CardDummy, keepWorld: false);
        ((RectTransform)view.Transform).AnchoredPosition = default;
        view.Transform.LocalScale = Vector3.One;
        view.EnableCollider(false);
        view.SetCardInstance(element.CardInstance);
        view.SceneObject.Active = slot.SceneObject.Active = true;
        slot.CardView = view;
        // Handed over when complete; the setter then writes the card's number on it.
        element.CardPileSlot = slot;
    }
}
