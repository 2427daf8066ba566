/*
 * Fills one row of a deck's list from a card and its count, and passes pointer input on from it.
 * SetInfo is the entry: it writes texts, illustration and count at once, then picks a background
 * from the shared sprite asset or, for a god's card, loads one in a routine. Pointer handlers
 * raise the row's events for its owner, while drags and scrolling go to the enclosing scroll view
 * first. The comparer at the end orders rows by the card data that SetInfo has stored, so rows
 * must be filled before they are sorted.
 */
using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Screens.Widgets;

namespace Corvane.ZEP.Decks;

/// <summary>On what the cards of a deck are written.</summary>
public sealed partial class DeckBuildingMiniCardResources : DataAsset
{
    [Authored] private Sprite? m_neutralBackgroundSprite, m_ellundicBackgroundSprite, m_infiniteBackgroundSprite, m_defaultGodBackgroundSprite;

    public Sprite? NeutralBackground => m_neutralBackgroundSprite;
    public Sprite? EllundicBackground => m_ellundicBackgroundSprite;
    public Sprite? InfiniteBackground => m_infiniteBackgroundSprite;
    public Sprite? DefaultGodBackground => m_defaultGodBackgroundSprite;
}

/// <summary>A card of a deck, as a row of its list. Who drags it also scrolls the list.</summary>
public sealed partial class DeckCard : Component, IPointerClick, IPointerEnter, IPointerExit, IPotentialDrag, IBeginDrag, IDrag, IEndDrag, IScroll
{
    [Authored] private Image m_backgroundImage;
    [Authored] private Image m_illuImage;
    [Authored] private Text m_costText;
    [Authored] private Text m_nameText;

    /// <summary>What it stands on is seen only with several copies.</summary>
    [Authored] private Text m_countText;
    [Authored] private Button m_button;
    [Authored] private SceneObject m_foilGO;
    [Authored] private DeckBuildingMiniCardResources m_resources;

    /// <summary>
    /// Remembers an enter without its exit, so that WhenDisabled can still raise OnMouseExit.
    /// </summary>
    private bool m_mouseOver;
    private Routine m_setInfoRoutine;
    /// <summary>
    /// Belongs to m_god; the two are set together and hold the background of one god only.
    /// </summary>
    private Sprite? m_godBackground;
    private God m_god;
    private ScrollView? m_scrollRect;
    private int m_count;

    public event Action<PointerEvent>? OnMouseClick;
    public event Action<PointerEvent>? OnMouseEnter;

    /// <summary>Without an event when the row itself goes.</summary>
    public event Action<PointerEvent?>? OnMouseExit;

    public event Action<PointerEvent>? OnBeginDragging;

    /// <summary>With whether the pointer is on the row.</summary>
    public event Action<PointerEvent, bool>? OnDragging;

    public event Action<PointerEvent>? OnEndDragging;
    public event Action? OnHoldDown;

    public Button Button => m_button;

    public TradingCardAsset TradingCardAsset { get; private set; } = null!;

    public int Count
    {
        get => m_count;
        set
        {
            m_count = value;
            // The label's parent is switched, not the label: 2 shows "x2", while 1 still writes
            // "x1" but hides it.
            m_countText.Transform.Parent!.SceneObject.Active = value > 1;
            m_countText.Value = string.Create(CultureInfo.InvariantCulture, $"x{value}");
        }
    }

    /// <summary>
    /// True only while a god's background loads; the rest of SetInfo is done when it returns.
    /// </summary>
    public bool IsLoadingAssets => m_setInfoRoutine.Running;

    public void SetInfo(TradingCardAsset card, int count)
    {
        // A load still running for the previous card would otherwise put its picture over the new
        // background.
        m_setInfoRoutine.Stop();
        TradingCardAsset = card;
        var data = card.CardData!;
        m_foilGO.Active = card.Data!.IsFoil;
        m_nameText.Value = i18n.DisplayedName(data.Id);
        m_costText.Value = data.CostAP.ToString(CultureInfo.InvariantCulture);
        Count = count;
        m_illuImage.Sprite = card.LoadIllustrationImmediate();
        // Rarity goes before god: an Ellundic card that has a god still gets the Ellundic
        // background, and no load is started.
        if (data.Rarity == CardRarity.Ellundic)
            m_backgroundImage.Sprite = m_resources.EllundicBackground;
        else if (data.Rarity == CardRarity.Infinite)
            m_backgroundImage.Sprite = m_resources.InfiniteBackground;
        else if (data.GodType != God.None)
            SetGodBackground(data.GodType);
        else
            m_backgroundImage.Sprite = m_resources.NeutralBackground;
    }

    public void PointerClick(PointerEvent e) => OnMouseClick?.Invoke(e);

    public void PointerEnter(PointerEvent e)
    {
        m_mouseOver = true;
        OnMouseEnter?.Invoke(e);
    }

    public void PointerExit(PointerEvent e) => Leave(e);

    public void PotentialDrag(PointerEvent e)
    {
        if (m_scrollRect != null)
            m_scrollRect.PotentialDrag(e);
    }

    public void BeginDrag(PointerEvent e)
    {
        if (m_scrollRect != null)
            m_scrollRect.BeginDrag(e);
        OnBeginDragging?.Invoke(e);
    }

    public void Drag(PointerEvent e)
    {
        if (m_scrollRect != null)
            m_scrollRect.Drag(e);
        var own = (RectTransform)Transform;
        // The position is turned into the row's own space first, because Rect is local to it.
        OnDragging?.Invoke(e, own.Rect.Contains(own.FromScreen(e.Position)));
    }

    public void EndDrag(PointerEvent e)
    {
        if (m_scrollRect != null)
            m_scrollRect.EndDrag(e);
        OnEndDragging?.Invoke(e);
    }

    public void Scroll(PointerEvent e)
    {
        if (m_scrollRect != null)
            m_scrollRect.Scroll(e);
    }

    protected override void WhenCreated()
    {
        FindList();
        if (Get<HoldDownPointerHandler>().Is(out HoldDownPointerHandler? holding))
            holding.OnPointerHoldDown += () => OnHoldDown?.Invoke();
    }

    protected override void WhenParentChanged() => FindList();

    protected override void WhenDisabled()
    {
        // Listeners get their exit even if the row is disabled under the pointer; null tells them
        // that no pointer event caused it.
        if (m_mouseOver)
            Leave(null);
        m_setInfoRoutine.Stop();
    }

    private void Leave(PointerEvent? e)
    {
        m_mouseOver = false;
        OnMouseExit?.Invoke(e);
    }

    private void FindList()
    {
        // Inactive parents count too, so a row in a hidden list finds it. If nothing is found, the
        // last list is kept and goes on receiving the input.
        var found = SceneObject.Above<ScrollView>(inactive: true);
        if (found != null)
            m_scrollRect = found;
    }

    private void SetGodBackground(God god)
    {
        // A row reused for the same god takes the kept sprite without a routine. A null sprite
        // isn't taken as kept, so the next call loads again.
        if (god == m_god && m_godBackground != null)
            m_backgroundImage.Sprite = m_godBackground;
        else
            m_setInfoRoutine = GameSingleton.Instance.Run(SetMiniCardRoutine(god));
    }

    private IEnumerator SetMiniCardRoutine(God god)
    {
        yield return GameSingleton.Instance.GodUIAssetDictionnary[god].LoadCardMiniMobile(picture => m_backgroundImage.Sprite = picture);
        (m_god, m_godBackground) = (god, m_backgroundImage.Sprite);
        // Only the image gets the default; m_godBackground stays null.
        if (m_godBackground == null)
            m_backgroundImage.Sprite = m_resources.DefaultGodBackground;
    }
}

/// <summary>The order of a deck's list: the god's own cards first, then by cost, then by name.</summary>
public sealed class DeckCardOrderer : IComparer<DeckCard>
{
    public static DeckCardOrderer Instance { get; } = new();

    public int Compare(DeckCard? x, DeckCard? y)
    {
        var (a, b) = (x!.TradingCardAsset.CardData!, y!.TradingCardAsset.CardData!);
        // A god's card costing 5 comes before a card without a god costing 1, since cost is
        // compared only when GodType is equal.
        if (a.GodType != b.GodType)
            return a.GodType == God.None ? 1 : -1;
        int byCost = a.CostAP.CompareTo(b.CostAP);
        // Names are compared as displayed, so the order can change with the language; equal cost
        // and name, ignoring case, give 0.
        return byCost != 0 ? byCost : string.Compare(i18n.DisplayedName(a.Id), i18n.DisplayedName(b.Id), StringComparison.InvariantCultureIgnoreCase);
    }
}
