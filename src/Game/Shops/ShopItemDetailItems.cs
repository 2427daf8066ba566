/*
 * Draws the single things inside an offer, with one component for each kind. ShopItemDetailPopup
 * copies a template, calls SetInfo with the thing, then SetQuantity with the number of offers
 * wanted. SetInfo stores how many one offer holds and looks up the picture; where none is found, a
 * placeholder takes its place.
 */
using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Core.Archives;
using Corvane.ZEP.Screens.Widgets;

namespace Corvane.ZEP.Shops;

/// <summary>One of the things inside an offer, with their number.</summary>
public abstract partial class ShopItemDetailItem : Component
{
    [Authored] private SceneObject? m_unknowPlaceHolder;
    [Authored] private SceneObject m_counter;
    [Authored] private Text m_counterText;

    /// <summary>What the thing is called.</summary>
    [Authored] private Text? m_description;

    /// <summary>
    /// How many of the thing one offer holds. It stays 1 for gods and customisations, whose SetInfo
    /// takes no count.
    /// </summary>
    protected int Count { get; set; } = 1;

    /// <summary>
    /// Call it after SetInfo, since it reads Count: 3 offers with 500 each show "X 1500". The
    /// product is taken as long so that two large numbers cannot overflow, and a number of 0 hides
    /// the counter.
    /// </summary>
    public void SetQuantity(int quantity)
    {
        long number = (long)quantity * Count;
        m_counter.Active = number > 0;
        m_counterText.Value = $"X {number}";
    }

    protected void EnableUnknowPlaceHolder(bool enabled)
    {
        if (m_unknowPlaceHolder != null)
            m_unknowPlaceHolder.Active = enabled;
    }

    protected void Describe(string text)
    {
        if (m_description != null)
            m_description.Value = text;
    }
}

public sealed partial class ShopItemDetailBooster : ShopItemDetailItem
{
    [Authored] private Canvas m_boosterCanvas;

    private BoosterSubArticle? m_booster;

    public void SetInfo(BoosterId id, int count)
    {
        // Set before the lookup, so the counter is right even if only the placeholder can be
        // shown.
        Count = count;
        var factory = BoostersFactory.Current;
        // No factory, no article for the id and no BoosterSubArticle on it all end the same way,
        // with m_booster null and the placeholder on.
        var made = factory == null ? null : factory.GetShopArticle(id);
        m_booster = made == null ? null : made.Get<BoosterSubArticle>();
        EnableUnknowPlaceHolder(m_booster == null);
        if (m_booster == null)
            return;
        Describe(i18n.DisplayedName(id));
        m_booster.Init(id, longDescription: true, 1);
        m_booster.Transform.SetParent(m_boosterCanvas.Transform, keepWorld: false);
        UpdateSorting();
    }

    /// <summary>
    /// SetInfo may run before or after the start, so the order is set in both places; without a
    /// booster nothing happens.
    /// </summary>
    protected override void WhenStarted() => UpdateSorting();

    /// <summary>Characters are no part of the interface, and would be drawn with the page below.</summary>
    private void UpdateSorting()
    {
        if (m_booster != null)
            m_booster.SetSortingOrder(m_boosterCanvas.SceneObject.SortingCanvas()!.Order);
    }
}

public sealed partial class ShopItemDetailCard : ShopItemDetailItem
{
    [Authored] private Transform m_cardDummy;

    public void SetInfo(TradingCardId id, int count)
    {
        Count = count;
        var card = GameSingleton.Instance.GetTradingCard(id);
        EnableUnknowPlaceHolder(card == null);
        // Returns before Describe, so an unknown card keeps whatever text the template has.
        if (card == null)
            return;
        ZepMain.PrefabFactory!.LayCard(card, m_cardDummy);
        Describe(i18n.DisplayedName(card.CardData!.Id));
    }
}

public sealed partial class ShopItemDetailCusto : ShopItemDetailItem
{
    [Authored] private Image m_pedestalImage, m_emoteImage;
    [Authored] private Text m_dialogText;
    [Authored] private SceneObject m_dialogObject;

    public void SetInfo(CustomisationId id)
    {
        // All three views are hidden first, so that just the one that fits is turned on below.
        m_pedestalImage.SceneObject.Active = m_emoteImage.SceneObject.Active = m_dialogObject.Active = false;
        Describe("");
        var customisation = ZepMain.CustomisationDictionary!.GetCustomisation(id.Value);
        // Dialogs are shown as text and need no sprite, so they are taken out before the picture
        // cases. An empty text counts as unknown and brings up the placeholder.
        if (customisation.Is(out ChatDialogCustomisation? dialog))
        {
            m_dialogText.Value = dialog.GetDisplayText();
            m_dialogObject.Active = m_dialogText.Value.Length > 0;
            EnableUnknowPlaceHolder(!m_dialogObject.Active);
        }
        else if (customisation == null)
            EnableUnknowPlaceHolder(true);
        else
            Show(customisation.Is(out ChatEmoteCustomisation? _) ? m_emoteImage : m_pedestalImage, CustomisationSubArticle.PreviewOf(customisation), id);
    }

    /// <summary>
    /// A missing path and a sprite that fails to load are treated alike: the image is hidden, the
    /// placeholder shown and an error logged. The name is written in either case.
    /// </summary>
    private void Show(Image image, SpritePath? path, CustomisationId id)
    {
        image.Sprite = path?.LoadImmediate(AssetBundleUtility.CustomisationBundle);
        image.SceneObject.Active = image.Sprite != null;
        EnableUnknowPlaceHolder(image.Sprite == null);
        if (image.Sprite == null)
            EngineLog.Error($"[ShopItemDetailCusto] cannot load sprite of {id}");
        Describe(GameSingleton.GetText($"CUSTOMISATION_NAME_{id}"));
    }
}

public sealed partial class ShopItemDetailGod : ShopItemDetailItem
{
    [Authored] private Image m_image;

    public void SetInfo(God god)
    {
        m_image.Sprite = GameSingleton.Instance.GodUIAssetDictionnary.GetCommonAsset(god, GodCommonUIAssetType.GodSelection);
        // The placeholder and the image are opposites: exactly one of them is wanted, whether or
        // not the god has a picture.
        EnableUnknowPlaceHolder(m_image.Sprite == null);
        m_image.SceneObject.Active = m_image.Sprite != null;
        Describe(i18n.DisplayedText(god));
    }
}

public sealed partial class ShopItemDetailZubel : ShopItemDetailItem
{
    /// <summary>
    /// There is nothing to look up, so the count is all it needs; the popup leaves this tile out
    /// when the number is 0.
    /// </summary>
    public void SetInfo(int count) => Count = count;
}

public sealed partial class ShopItemDetailWheelToken : ShopItemDetailItem
{
    public void SetInfo(int count) => Count = count;
}

/// <summary>A line of text for a kind of thing.</summary>
public sealed partial class ShopItemContentItem : Component
{
    [Authored] private Text m_text;

    public void SetInfo(string text) => m_text.Value = text;
}
