/*
 * Shows the cards played last as a strip of small pictures, with a large preview of the one under
 * the pointer. CardPlayedHistory.Add copies an item, fills it through SetInfo, hooks its events
 * and lets UpdateContent lay out the strip again. Pointer events run from the item to Enter and
 * Exit, which show and hide the preview. The list runs from oldest to newest, and removal, layout
 * and arrival rely on that order. The preview borrows its card view from a pool and returns it
 * once hidden.
 */
using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Screens.Widgets;

namespace Corvane.ZEP.Fights.Hud;

/// <summary>The frames of the small pictures of played cards.</summary>
public sealed partial class MiniHistoryResources : DataAsset
{
    [Authored] private Sprite? m_summonAlliedBorder;
    [Authored] private Sprite? m_summonOpponentBorder;
    [Authored] private Sprite? m_spellAlliedBorder;
    [Authored] private Sprite? m_spellOpponentBorder;

    /// <summary>
    /// Whatever is not a summon counts as a spell, so such a card from the opponent gives (false,
    /// false) and the opponent's spell border. A frame left unset comes back as null.
    /// </summary>
    public Sprite? GetBorder(FightSide side, CardType type) => (side.IsMine(), type == CardType.Summon) switch
    {
        (true, true) => m_summonAlliedBorder,
        (false, true) => m_summonOpponentBorder,
        (true, false) => m_spellAlliedBorder,
        (false, false) => m_spellOpponentBorder,
    };
}

/// <summary>A played card, small.</summary>
public sealed partial class CardPlayedHistoryItem : Component
{
    [Authored] private Animator m_displayAnimator;
    [Authored] private Button m_button;
    [Authored] private Image m_illustration;
    [Authored] private Image m_border;
    [Authored] private MiniHistoryResources m_resources;

    public event Action? OnClick;
    public event Action<CardPlayedHistoryItem>? OnEnter;
    public event Action<CardPlayedHistoryItem>? OnExit;

    public CardInstance CardInstance { get; private set; } = null!;

    /// <summary>Whether the strip's edges cut it.</summary>
    public bool Maskable
    {
        set => m_illustration.Maskable = m_border.Maskable = value;
    }

    public void SetInfo(CardInstance card, FightSide side)
    {
        CardInstance = card;
        m_illustration.Sprite = card.TradingCard.LoadIllustrationImmediate();
        m_border.Sprite = m_resources.GetBorder(side, card.CardType);
    }

    /// <summary>Another one arrives; this one has.</summary>
    public void EndArrival() => m_displayAnimator.Play("Display", 1);

    protected override void WhenCreated()
    {
        m_button.Click += () => OnClick?.Invoke();
        var listener = m_button.SceneObject.GetOrAdd<EventListener>();
        listener.OnPointerEnter += _ => OnEnter?.Invoke(this);
        listener.OnPointerExit += _ => OnExit?.Invoke(this);
    }
}

/// <summary>The cards that were played last, the newest on top.</summary>
public sealed partial class CardPlayedHistory : Component
{
    // Above and below the cards.
    private const float FRAME = 28;

    /// <summary>
    /// The rest outlasts the move by 0.05 seconds, so the strip takes the pointer again only after
    /// the cards have come to a stop.
    /// </summary>
    private const float MOVE_SECONDS = 0.2f, REST_SECONDS = 0.25f, PREVIEW_SECONDS = 0.2f;

    private readonly List<CardPlayedHistoryItem> m_itemList = [];

    [Authored] private CanvasGroup m_historyCanvasGroup;
    [Authored] private ScrollView m_scrolRect;
    [Authored] private RectTransform m_content;
    [Authored] private int m_maxItem = 6;
    [Authored] private float m_itemSpacing;
    [Authored] private CardPlayedHistoryItem m_summonItemPrefab;
    [Authored] private CardPlayedHistoryItem m_spellItemPrefab;
    [Authored] private MiniHistoryCardPreview m_cardPreview;

    private int m_arrival;

    // At most; it is as high as its cards.
    private float m_height;

    // The one under the pointer.
    private CardPlayedHistoryItem? m_shownItem;

    public event Action? OnItemClick;

    /// <summary>The card of the last click.</summary>
    public CardInstance? ClickedCard { get; private set; }

    public bool IsPointedAt => m_shownItem != null;

    public void Add(CardInstance card, FightSide side)
    {
        if (m_itemList.Count == m_maxItem)
        {
            // It can't tell any more that the pointer leaves it.
            if (m_shownItem == m_itemList[0])
                Exit(m_itemList[0]);
            m_itemList[0].SceneObject.Destroy();
            m_itemList.RemoveAt(0);
        }
        if (m_itemList.Count > 0 && m_itemList[^1].SceneObject.ActiveInScene)
            m_itemList[^1].EndArrival();
        var item = (card.CardType == CardType.Summon ? m_summonItemPrefab : m_spellItemPrefab).Copy(m_content);
        item.SetInfo(card, side);
        var rect = (RectTransform)item.Transform;
        // Starts half its height above the content's top, so that the move in UpdateContent brings
        // it in from above.
        rect.AnchoredPosition = new(0, rect.Rect.Height / 2);
        item.SceneObject.Active = true;
        item.OnEnter += Enter;
        item.OnExit += Exit;
        // Reads the card at the time of the click, so after Reveal it hands over the revealed one.
        // ClickedCard is set first because OnItemClick carries no card itself.
        item.OnClick += () =>
        {
            ClickedCard = item.CardInstance;
            OnItemClick?.Invoke();
        };
        m_itemList.Add(item);
        m_scrolRect.Vertical = 1;
        UpdateContent();
    }

    /// <summary>A trap of the rival's has gone off, and is no secret any more.</summary>
    public void Reveal(CardInstance trap)
    {
        // The search runs from the newest back and goes by Id, since the revealed card may be
        // another object. Without a match nothing happens.
        if (m_itemList.FindLast(i => i.CardInstance.Id == trap.Id) is var item && item != null)
            item.SetInfo(trap, FightSide.Opponent);
    }

    protected override void WhenCreated()
    {
        // Read before UpdateContent first changes the height, since this one is the upper limit.
        // The strip stays transparent until the first card.
        m_height = ((RectTransform)Transform).Rect.Height;
        m_historyCanvasGroup.Alpha = 0;
    }

    protected override void WhenStarted() => m_cardPreview.SceneObject.Active = false;

    private void Enter(CardPlayedHistoryItem item)
    {
        m_shownItem = item;
        item.Maskable = false;
        m_cardPreview.ShowPreview(item.CardInstance, 0, PREVIEW_SECONDS);
    }

    private void Exit(CardPlayedHistoryItem item)
    {
        if (m_shownItem == item)
            m_shownItem = null;
        item.Maskable = true;
        m_cardPreview.HidePreview(0, PREVIEW_SECONDS);
    }

    /// <summary>All move down for the new one, which takes no pointer until it has arrived.</summary>
    private void UpdateContent()
    {
        // Distance from the top to the next card, gap included. With a spacing of 5 and two cards
        // 40 high, the newest goes to -20 - 5 = -25, the older to -20 - 50 = -70, and y ends at
        // 95, the height of the content.
        float y = m_itemSpacing;
        for (int i = m_itemList.Count - 1; i >= 0; i--)
        {
            var rect = (RectTransform)m_itemList[i].Transform;
            // The newest comes in from beyond the strip's upper edge and would be cut there, so it
            // goes unmasked until the delayed call below.
            m_itemList[i].Maskable = i < m_itemList.Count - 1;
            // A card may still be moving from the previous arrival. That tween is dropped and the
            // new one starts where the card is now, so it doesn't jump.
            Tween.CancelAll(rect.SceneObject);
            float from = rect.AnchoredPosition.Y, to = -rect.Rect.Height / 2 - y;
            Tween.Value(rect.SceneObject, from, to, MOVE_SECONDS, at => rect.AnchoredPosition = new(0, at), Ease.OutCubic);
            y += rect.Rect.Height + m_itemSpacing;
        }
        m_content.SizeDelta = m_content.SizeDelta with { Y = y };
        m_historyCanvasGroup.Alpha = 1;
        ((RectTransform)Transform).SetHeight(Math.Min(y + FRAME, m_height));
        // Must come before the lock below: the earlier call's callback opens the group to the
        // pointer, and would undo the lock if it ran afterwards.
        Tween.Finish(m_arrival);
        m_historyCanvasGroup.Interactable = m_historyCanvasGroup.BlocksPointer = false;
        var newest = m_itemList[^1];
        m_arrival = Tween.Call(SceneObject, REST_SECONDS, () =>
        {
            if (newest != null)
                newest.Maskable = true;
            m_historyCanvasGroup.Interactable = m_historyCanvasGroup.BlocksPointer = true;
        });
    }
}

/// <summary>The whole card beside its small picture, with what its words mean.</summary>
public sealed partial class MiniHistoryCardPreview : Component
{
    [Authored] private RectTransform m_cardDummy;
    [Authored] private CanvasGroup m_cardCanvasGroup;

    private CardViewPool? m_cardViewPool;
    private CardView? m_currentCardView;
    private CardCapacitiesTooltipUI? m_cardCapacityTooltip;

    /// <summary>Both in seconds.</summary>
    public void ShowPreview(CardInstance card, float delay, float duration)
    {
        // A fade-out still running would release the current view at its end, and by then that
        // would be the new one.
        Tween.CancelAll(m_cardCanvasGroup.SceneObject);
        // The last card is still there, perhaps fading: its view goes back at once, and the new
        // one appears without delay or fade.
        if (m_currentCardView != null)
        {
            OnHideComplete();
            (delay, duration) = (0, 0);
        }
        // Only after OnHideComplete, which switches this object off.
        SceneObject.Active = true;
        var view = m_currentCardView = (m_cardViewPool ??= new("MiniHistoryCardPreviewPool_cardview")).GetFreeItem(card.CardType, out _);
        view.Transform.SetParent(m_cardDummy, keepWorld: false);
        view.Transform.LocalScale = Vector3.One;
        ((RectTransform)view.Transform).AnchoredPosition = default;
        view.EnableCollider(false);
        view.RttFadeDuration = 0;
        view.SetCardInstance(card);
        view.SceneObject.Active = true;
        m_cardCanvasGroup.Alpha = 0;
        Tween.Fade(m_cardCanvasGroup, 1, duration, new TweenOptions { Delay = delay });
        Explain(view, delay, duration);
    }

    public void HidePreview(float delay, float duration)
    {
        if (m_currentCardView == null)
            return;
        Tween.CancelAll(m_cardCanvasGroup.SceneObject);
        // The view stays current until the fade is done, so a ShowPreview in between finds it and
        // returns it to the pool itself.
        Tween.Fade(m_cardCanvasGroup, 0, duration, new TweenOptions { Delay = delay, Done = OnHideComplete });
        if (m_cardCapacityTooltip != null)
            m_cardCapacityTooltip.Close(0, 0.1f);
    }

    protected override void WhenDestroyed() => m_cardViewPool?.Destroy();

    private void Explain(CardView view, float delay, float duration)
    {
        var template = ZepMain.TooltipFactory == null ? null : ZepMain.TooltipFactory.CardCapacityTooltip;
        // Made at first need, then attached anew for later views. Without a template there is no
        // tooltip, and the card shows alone.
        if (m_cardCapacityTooltip == null && template != null)
            m_cardCapacityTooltip = template.Copy(view.Visual);
        if (m_cardCapacityTooltip == null)
            return;
        m_cardCapacityTooltip.AttachToCard(view, HorizontalAlignement.RIGHT, VerticalAlignement.MIDDLE);
        m_cardCapacityTooltip.Open(delay, duration, 0);
    }

    private void OnHideComplete()
    {
        if (m_currentCardView == null)
        {
            EngineLog.Error("[MiniHistoryCardPreview] currentCardView is null during onHideComplete, this should not happend");
            return;
        }
        m_cardViewPool!.ReleaseItem(m_currentCardView);
        m_currentCardView = null;
        SceneObject.Active = false;
    }
}
