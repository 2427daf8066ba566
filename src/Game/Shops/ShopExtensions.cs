/*
 * Reads prices, pictures, promotions and contents out of web shop articles, whose fields may be
 * missing, and gives screens a value they can show without checks of their own. Price texts go
 * through Format and pictures through FindImage, so the rules for missing data are kept there.
 * Nothing is stored: each call reads the article again.
 */
using System.Net;
using System.Text.RegularExpressions;
using Com.Corvane.Velor.Client.Corvane.Model;
using Corvane.ZEP.Network;

namespace Corvane.ZEP.Shops;

/// <summary>What screens ask of the articles of the web shop.</summary>
public static partial class ShopExtensions
{
    /// <summary>
    /// PRICE keeps two decimals at all times; the other two are beginnings of media keys, matched
    /// by FindImage.
    /// </summary>
    private const string PRICE = "0.00", MOBILE = "mobile", STANDALONE = "standalone";

    /// <summary>A code without a sign of its own is shown as it is; the shop's own coins have none.</summary>
    public static string ToCurrencySymbol(this Currency currency) => currency.Code switch
    {
        "USD" or "CAD" or "AUD" => "$",
        "EUR" => "€",
        "GBP" => "£",
        "JPY" => "¥",
        "FLR" => "",
        var code => code,
    };

    /// <summary>
    /// Empty without a price, so that no sign stands beside the "-" that Format gives in that case.
    /// </summary>
    public static string GetPriceCurrency(this ShopArticle article) => article.price == null ? "" : new Currency(article.currency).ToCurrencySymbol();

    /// <summary>
    /// A missing price becomes 0 here, while GetPriceText still tells the two apart.
    /// </summary>
    public static float GetPrice(this ShopArticle article) => article.price ?? 0;

    public static string GetPriceText(this ShopArticle article, int quantity) => Format(article.price, quantity);

    public static string GetOriginalPriceText(this ShopArticle article, int quantity) => Format(article.original_price, quantity);

    public static string PromoDescription(this ShopArticle article) => article.promo?.FirstOrDefault()?.description ?? "";

    public static string PromoImageUrl(this ShopArticle article) => article.promo?.FirstOrDefault()?.image ?? "";

    public static string MediaImageUrl(this ShopArticle article) => article.MobileImageUrl();

    public static string MobileImageUrl(this ShopArticle article) => article.FindImage(MOBILE);

    public static string StandaloneImageUrl(this ShopArticle article) => article.FindImage(STANDALONE);

    /// <summary>
    /// The first picture without a key; it is also what FindImage falls back on.
    /// </summary>
    public static string GalleryImageUrl(this ShopArticle article) => article.media?.Find(m => m != null && string.IsNullOrEmpty(m.key))?.url ?? "";

    /// <summary>All that an article gives.</summary>
    public static IEnumerable<GameActionsActionsTypeMeta> GameActions(this ShopArticle article)
        => (article.references ?? []).SelectMany(r => r?.reference_gameaction?.definition?.actions ?? []).OfType<GameActionsActionsTypeMeta>();

    public static int GameActionCount(this ShopArticle article) => article.GameActions().Count();

    /// <summary>
    /// The text key is put together at run time, so a new error code needs a text of the matching
    /// name.
    /// </summary>
    public static string GetConsumeErrorMessage(string error) => GameSingleton.GetText($"GIFT_CODE_ERROR_{error}");

    /// <summary>An article's teaser as plain text.</summary>
    public static string DecodeBaseline(this CmsArticle? article) => Tag().Replace(WebUtility.HtmlDecode(article?.baseline ?? ""), "");

    /// <summary>
    /// For a price of 2.5 and a quantity of 3 this gives 7.50, with the decimal sign of the
    /// player's culture.
    /// </summary>
    private static string Format(float? price, int quantity) => price == null ? "-" : (price.Value * quantity).ToString(PRICE, CultureInfo.CurrentCulture);

    /// <summary>
    /// Matches the start of the key in either case, so "Mobile_2" serves for "mobile". If nothing
    /// matches, or the match has no url, the gallery picture is taken.
    /// </summary>
    private static string FindImage(this ShopArticle article, string key)
        => article.media?.Find(m => m?.key?.StartsWith(key, StringComparison.CurrentCultureIgnoreCase) == true)?.url ?? article.GalleryImageUrl();

    /// <summary>
    /// DecodeBaseline decodes before it strips, so "&amp;lt;b&amp;gt;Hi&amp;lt;/b&amp;gt;" first
    /// becomes real tags and then "Hi".
    /// </summary>
    [GeneratedRegex("<[^>]*>")]
    private static partial Regex Tag();
}
