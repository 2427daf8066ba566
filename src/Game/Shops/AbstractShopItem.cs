/*
 * Draws one offer, either a ShopEntry or a ShopArticle, into those scene parts that exist. Both
 * Init overloads and Clear go through Begin, which stores the offer and empties the containers;
 * goods, promotion, price, booster details and texts are filled after that. Not more than one of
 * Entry and Article is set, and UpdatePrice and UpdateBoosterDetails read them again when
 * SetQuantity changes the number. Goods have to be added before FitGoods runs, because it measures
 * the children of the container.
 */
using System.Net;
using System.Text;
using System.Text.RegularExpressions;
using com.corvane.zep.data;
using Com.Corvane.Velor.Client.Corvane.Model;
using Corvane.ZEP.Chats;
using Corvane.ZEP.Network;

namespace Corvane.ZEP.Shops;

/// <summary>How an offer of the shop is shown: something that is sold for coins, or an article of the web shop. Any part may be missing.</summary>
public abstract partial class AbstractShopItem : Component
{
    protected enum ShopItemStyle
    {
        FULL_SIZE = 0,
        PACK = 1,
        DETAILS = 2,
    }

    private const float FADE = 0.25f;

    // Packets that stand before a god.
    private const float BEFORE_GOD = 0.72f, BEFORE_GOD_WIDTH = 150;

    // So much of the width that it wants a picture needs at least.
    private const float SQUEEZED = 0.7f;

    /// <summary>
    /// FormatText lowers the tag name before it looks here, so STRONG ends as b. A tag without a
    /// key loses its markup and keeps its words.
    /// </summary>
    private static readonly Dictionary<string, string> s_replacements = new() { ["strong"] = "b", ["emph"] = "i" };

    [Authored] private Text? m_title, m_subTitle;
    [Authored] private SceneObject? m_subTitleBorder;
    [Authored] private Text? m_description;
    [Authored] private Text? m_price;
    [Authored] private SceneObject? m_zubelIcon;
    [Authored] private Text? m_previousPrice;
    [Authored] private SceneObject? m_crossIcon;
    [Authored] private SceneObject? m_newIcon;
    [Authored] private SceneObject? m_timer;
    [Authored] private Text? m_promoName, m_promoDescription;
    [Authored] private SceneObject? m_promoTextContainer;
    [Authored] private HttpImage? m_promoImage;
    [Authored] private BoosterDetails? m_boosterDetails;
    [Authored] private Transform? m_container;
    [Authored] private Transform? m_boosterAnimContainer;
    [Authored] private CanvasGroup? m_canvasGroup;

    // Copied for what an offer holds.
    [Authored] private SceneObject? m_wheelTokenTemplate, m_separatorTemplate, m_customisationTemplate, m_backofficeTemplate, m_godTemplate;

    /// <summary>
    /// Only PACK makes a difference in this class: booster and wheel token sub articles get false
    /// for it, and true for the other two styles.
    /// </summary>
    [Authored] private ShopItemStyle m_style;

    /// <summary>
    /// m_first holds until the first of the goods was added, so that separators stand only between
    /// goods. m_isAwake lets OnAwake run once.
    /// </summary>
    private bool m_first = true, m_isAwake;

    // Of the goods, as they were drawn.
    private (float Width, Vector3 Scale)? m_room;

    public ShopEntry? Entry { get; private set; }

    public ShopArticle? Article { get; private set; }

    public int Quantity { get; private set; }

    protected Transform? BoosterAnimContainer => m_boosterAnimContainer;

    /// <summary>How much smaller the goods are, so that all of them have room.</summary>
    protected float ShareOfSize { get; private set; } = 1;

    /// <summary>
    /// Read from the scene, not from the article: without a text container this is false even if
    /// the article has a promotion.
    /// </summary>
    protected bool HasPromotion => m_promoTextContainer != null && m_promoTextContainer.Active;

    /// <summary>The markup of web texts as ours: flat tags only, and no unknown ones.</summary>
    public static string FormatText(string text)
    {
        var result = new StringBuilder();
        // The order matters, from the inside out: line ends become line breaks first, since
        // OtherTag would remove them without a trace. Then only bare strong and emph tags are left
        // for Markup to cut into pieces.
        foreach (Match piece in Markup().Matches(OtherTag().Replace(LineEnd().Replace(text, "\n"), "")))
        {
            // Group 2 holds the words inside a pair of tags, group 3 plain text; a match fills one
            // of them at most, so joining them gives whichever is there. Entities are decoded
            // after the tags were cut, so an encoded angle bracket isn't taken for markup.
            var lines = (piece.Groups[2].Value + piece.Groups[3].Value).Split('\n').Select(static l => ChatPainter.Literal(WebUtility.HtmlDecode(l)));
            string words = string.Join('\n', lines);
            // For plain text and for a lone tag group 1 is empty, the lookup fails and the words
            // go out bare.
            result.Append(s_replacements.TryGetValue(piece.Groups[1].Value.ToLowerInvariant(), out string? tag) ? $"<{tag}>{words}</{tag}>" : words);
        }
        return result.ToString().Trim();
    }

    /// <summary>
    /// Both Init overloads come here for null, so an override must cope with that, too. As Begin
    /// sets no offer, the price becomes empty and the booster details are hidden.
    /// </summary>
    public virtual void Clear()
    {
        Begin(null, null, 0);
        ShowPromotion(null);
        UpdateBoosterDetails();
        UpdatePrice();
        SetInfos("", "", "");
        ShowMarks(false);
    }

    public virtual void Init(ShopEntry? entry, int quantity)
    {
        if (entry == null)
        {
            Clear();
            return;
        }
        Begin(entry, null, quantity);
        foreach (var god in entry.Gods())
            Add<GodSubArticle>(m_godTemplate, s => s.Init(god));
        foreach (var booster in entry.BoostersList())
            AddBooster(booster);
        foreach (var sold in entry.CustomisationsList())
            AddCustomisation(sold.CustomisationId);
        foreach (var tokens in entry.WheelTokensList())
            Add<WheelTokenSubArticle>(m_wheelTokenTemplate, s => s.Init(tokens.Quantity, m_style != ShopItemStyle.PACK));
        // Has to follow the last of the goods, or their width would be missing from the sum.
        FitGoods();
        ShowPromotion(null);
        UpdateBoosterDetails();
        UpdatePrice();
        // Servers may have offers of their own.
        bool hasTexts = GameSingleton.Instance.Language?.ContainsKey($"{LanguageConstants.PREFIX_SHOP_ENTRY_NAME}{entry.Id}") == true;
        // Stands in as the title when there is no translated name: gods first, then boosters, with
        // commas between. Customisations and wheel tokens aren't named in it.
        string content = string.Join(", ", [.. entry.Gods().Select(i18n.DisplayedText), .. entry.BoostersList().Select(static b => i18n.DisplayedName(b.BoosterId))]);
        SetInfos(hasTexts ? i18n.DisplayedTitle(entry.Id) : content, "", hasTexts ? i18n.DisplayedDescription(entry.Id) : "");
        ShowMarks(false);
    }

    public virtual void Init(ShopArticle? article, int quantity)
    {
        if (article == null)
        {
            Clear();
            return;
        }
        Begin(null, article, quantity);
        ShowPromotion(article.promo?.FirstOrDefault());
        Add<BackofficeSubArticle>(m_backofficeTemplate, s => s.Init(article));
        FitGoods();
        UpdatePrice();
        UpdateBoosterDetails();
        // Only the description passes through FormatText; name and subtitle are written as they
        // come.
        SetInfos(article.name ?? "", article.subtitle ?? "", FormatText(article.description ?? ""));
        ShowMarks(article.enddate != null || article.key == VelorShopManager.SPECIAL_PACK);
    }

    /// <summary>
    /// Goods, texts and marks stay as Init drew them, as they don't depend on the number. The value
    /// is taken as it is, without a lower bound.
    /// </summary>
    public virtual void SetQuantity(int quantity)
    {
        Quantity = quantity;
        UpdatePrice();
        UpdateBoosterDetails();
    }

    /// <summary>Once, before anything is shown.</summary>
    protected virtual void OnAwake()
    {
        if (m_canvasGroup == null)
            return;
        m_canvasGroup.Alpha = 0;
        Tween.Fade(m_canvasGroup, 1, FADE);
    }

    protected void ShowTimer(bool shown) => Show(m_timer, shown);

    protected override void WhenCreated() => Awake();

    private static void Show(SceneObject? part, bool shown)
    {
        if (part != null)
            part.Active = shown;
    }

    private static void Write(Text? text, string value)
    {
        if (text != null)
            text.Value = value;
    }

    /// <summary>
    /// Reached from WhenCreated or from Begin, whichever comes first. The flag is set before
    /// OnAwake, so an override that fills the item there doesn't start it a second time.
    /// </summary>
    private void Awake()
    {
        if (m_isAwake)
            return;
        m_isAwake = true;
        OnAwake();
    }

    private void Begin(ShopEntry? entry, ShopArticle? article, int quantity)
    {
        Awake(); // who is still hidden may be filled already
        (Entry, Article, Quantity, m_first) = (entry, article, quantity, true);
        if (m_container != null)
            m_container.DestroyChildren();
        if (m_boosterAnimContainer != null)
            m_boosterAnimContainer.DestroyChildren();
    }

    /// <summary>Pictures give way a little; beyond that all goods are smaller.</summary>
    private void FitGoods()
    {
        if (m_container == null)
            return;
        var goods = (RectTransform)m_container;
        // Measured at the first call only and kept, since the last two lines change both values.
        // Measuring again would shrink goods that are small already.
        var (width, scale) = m_room ??= (goods.Rect.Width, goods.LocalScale);
        // Starts at 1 so that an empty container doesn't lead to a division by zero.
        float needed = 1;
        foreach (var thing in goods)
        {
            // With a minimum of 80 and a preferred width of 200 a thing counts as 140, which is
            // 0.7 of 200. Children without a LayoutSize count nothing.
            if (thing.SceneObject.Get<LayoutSize>().Is(out LayoutSize? size))
                needed += Math.Max(size.MinWidth, size.PreferredWidth * SQUEEZED);
        }
        // Three goods of 140 need 421; in a width of 300 the share is about 0.71. The container is
        // then widened to 421 and scaled by 0.71, so it still covers 300. Goods that need less
        // than the width keep a share of 1.
        ShareOfSize = Math.Min(1, width / needed);
        goods.SetWidth(width / ShareOfSize);
        goods.LocalScale = scale * ShareOfSize;
    }

    /// <summary>
    /// Called before each of the goods is placed: three goods give two separators.
    /// </summary>
    private void AddSeparator()
    {
        if (m_separatorTemplate == null)
            return;
        if (!m_first)
            m_separatorTemplate.Copy(m_container).Active = true;
        m_first = false;
    }

    private void AddBooster(ShopBooster booster)
    {
        if (m_boosterAnimContainer == null)
            return; // the window with the details has pictures of its own
        AddSeparator();
        var factory = BoostersFactory.Current;
        var made = factory == null ? null : factory.GetShopArticle(booster.BoosterId);
        if (made == null || !made.Get<BoosterSubArticle>().Is(out BoosterSubArticle? article))
            EngineLog.Error($"[AbstractShopItem] The booster {booster.BoosterId} can't be shown.");
        else
        {
            made.Transform.SetParent(m_boosterAnimContainer, keepWorld: false);
            made.Transform.LocalPosition = default;
            made.Transform.LocalScale = System.Numerics.Vector3.One;
            article.Init(booster.BoosterId, m_style != ShopItemStyle.PACK, booster.Quantity);
            // Entry can't be null here, for only the Init for entries adds boosters, after Begin
            // has set it.
            if (Entry!.Gods().Count > 0)
                article.Shrink(BEFORE_GOD, BEFORE_GOD_WIDTH);
            // Leaves before the Destroy below, which is meant for an object that has no
            // BoosterSubArticle.
            return;
        }
        made.Destroy();
    }

    private void AddCustomisation(CustomisationId id)
    {
        var customisation = ZepMain.CustomisationDictionary!.GetCustomisation(id.Value);
        // An id that the dictionary doesn't know is left out without a message.
        if (customisation != null)
            Add<CustomisationSubArticle>(m_customisationTemplate, s => s.Init(customisation));
    }

    /// <summary>
    /// Looks for template and container before it adds a separator, so none is left without goods
    /// behind it. The template must carry a T, as the result of Get isn't checked.
    /// </summary>
    private void Add<T>(SceneObject? template, Action<T> fill) where T : Component
    {
        if (template == null || m_container == null)
            return;
        AddSeparator();
        var made = template.Copy(m_container);
        made.Active = true;
        fill(made.Get<T>()!);
    }

    /// <summary>
    /// Null hides the area and also empties texts and picture, so nothing of the offer before
    /// remains.
    /// </summary>
    private void ShowPromotion(ShopPromo? promotion)
    {
        Show(m_promoTextContainer, promotion != null);
        if (m_promoImage != null)
        {
            m_promoImage.SceneObject.Active = promotion != null;
            m_promoImage.Url = promotion?.image ?? "";
        }
        Write(m_promoName, promotion?.name ?? "");
        Write(m_promoDescription, promotion?.description ?? "");
    }

    private void UpdatePrice()
    {
        string price = "", before = "";
        if (Entry != null)
        {
            // Clamped before the cast, which would turn a price below 0 into a huge number.
            price = ((uint)Math.Clamp(Entry.Price(Quantity), 0, uint.MaxValue)).ToStringWithSeparators();
        }
        else if (Article != null)
        {
            string symbol = Article.GetPriceCurrency();
            price = Join(Article.GetPriceText(Quantity), symbol);
            // Stays empty for entries and for articles without an original price; that hides the
            // previous price and its cross below.
            before = Article.original_price == null ? "" : Join(Article.GetOriginalPriceText(Quantity), symbol);
        }
        Write(m_price, price);
        Show(m_zubelIcon, Entry != null);
        Write(m_previousPrice, before);
        if (m_previousPrice != null)
            m_previousPrice.SceneObject.Active = before.Length > 0;
        Show(m_crossIcon, before.Length > 0);

        static string Join(string amount, string symbol) => amount + symbol;
    }

    private void SetInfos(string title, string subtitle, string description)
    {
        Write(m_title, title);
        Write(m_subTitle, subtitle);
        Show(m_subTitleBorder, subtitle.Length > 0);
        Write(m_description, description);
        if (m_description != null)
            m_description.SceneObject.Active = description.Length > 0;
    }

    private void ShowMarks(bool shown)
    {
        Show(m_timer, shown);
        Show(m_newIcon, shown);
    }

    private void UpdateBoosterDetails()
    {
        if (m_boosterDetails == null)
            return;
        var boosters = new OrderedDictionary<BoosterId, int>();
        // Lines with the same booster are added up: at quantity 2, lines of 3 and 1 make 6 + 2 =
        // 8. An article has no entry, so the list stays empty and the details are hidden.
        foreach (var booster in Entry?.BoostersList() ?? [])
            boosters[booster.BoosterId] = boosters.GetValueOrDefault(booster.BoosterId) + Quantity * booster.Quantity;
        var gods = Entry?.Gods() ?? [];
        m_boosterDetails.SceneObject.Active = boosters.Count + gods.Count > 0;
        m_boosterDetails.SetInfo(boosters, gods);
    }

    /// <summary>
    /// Pairs match only when no other tag is inside. With emph inside strong, the strong tags match
    /// alone and vanish, and just the inner words become i.
    /// </summary>
    [GeneratedRegex(@"<([^>]+)>([^<]*)<\/\1>|</?(?:strong|emph)>|([^<>]*)", RegexOptions.IgnoreCase)]
    private static partial Regex Markup();

    /// <summary>
    /// Takes the white space behind the tag along, so a closing p with two line breaks after it
    /// gives one break, not three.
    /// </summary>
    [GeneratedRegex(@"(<br\b[^<>]*>|</(p|div|li|tr|h\d)\s*>)\s*", RegexOptions.IgnoreCase)]
    private static partial Regex LineEnd();

    /// <summary>
    /// The lookahead spares only bare strong and emph tags; a strong tag with attributes is
    /// removed. A letter or an exclamation mark has to follow, so a bracket before a space or a
    /// digit isn't taken for a tag.
    /// </summary>
    [GeneratedRegex(@"<(?!/?(strong|emph)>)/?[a-z!][^<>]*>", RegexOptions.IgnoreCase)]
    private static partial Regex OtherTag();
}
