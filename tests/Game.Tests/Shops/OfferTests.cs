/*
 * Checks the parts of the shop that work without a screen: the cleaning of web texts, currency
 * signs, the price and pictures of an article, and the counting of contents. The last test starts
 * a whole game with its own server, replaces the answers of the web service by number of call, and
 * compares which articles the client keeps. Article builds the test data for it and for the price
 * test.
 */
using System.Text.Json;
using com.corvane.zep.data;
using Com.Corvane.Velor.Client.Corvane.Model;
using Corvane.ZEP.LocalServer.WebApi;
using Corvane.ZEP.Network;
using Corvane.ZEP.Shops;

namespace Game.Tests.Shops;

/// <summary>What offers hold and cost, and how web texts are read.</summary>
public sealed class OfferTests
{
    [Theory]
    [InlineData("One <strong>bold</strong> and one <emph>leaning</emph> word", "One <b>bold</b> and one <i>leaning</i> word")]
    [InlineData("An <u>unknown</u> tag", "An unknown tag")]
    [InlineData("<p>Get <strong>5</strong> packets<BR /></p>\n<p style=\"a\"><em>Now</em> &amp; here</p><br/>", "Get <b>5</b> packets\n\nNow & here")]
    [InlineData("<ul><li>5 <strong class=\"a\">large</strong></li>\r\n<li><strong>packets <emph>and</emph> more</strong></li></ul>", "5 large\npackets <i>and</i> more")]
    [InlineData("5 > 4 &lt;b&gt;", "5  4 <\u0001b>")]
    [InlineData("", "")]
    public void Web_texts_keep_flat_tags_only(string text, string shown) => Assert.Equal(shown, AbstractShopItem.FormatText(text));

    /// <summary>
    /// The match is exact: eur in small letters isn't EUR and comes back unchanged, as does PLN,
    /// which has no sign here. FLR is known but has an empty sign.
    /// </summary>
    [Theory]
    [InlineData("EUR", "€")]
    [InlineData("AUD", "$")]
    [InlineData("FLR", "")]
    [InlineData("eur", "eur")]
    [InlineData("PLN", "PLN")]
    public void Currencies_have_signs(string code, string sign)
    {
        Assert.Equal(sign, new Currency(code).ToCurrencySymbol());
        var settings = new JsonSerializerOptions { Converters = { new JsonCurrencyConverter() } };
        Assert.Equal($"\"{code}\"", JsonSerializer.Serialize(new Currency(code), settings));
        Assert.Equal(new Currency(code), JsonSerializer.Deserialize<Currency>($"\"{code}\"", settings));
        Assert.Equal("", JsonSerializer.Deserialize<Currency>("null", settings).Code);
    }

    [Fact]
    public void Articles_tell_their_price_and_picture()
    {
        // The expected text has a decimal point, so the culture is fixed until the test ends.
        using var _ = new InvariantTexts();
        // 4.5 times 3 gives 13.50. The medium with the key MOBILE-1 serves as media image, and the
        // one with the empty key as standalone and gallery image.
        var article = Article("a", 4.5f, [new(key: "MOBILE-1", url: "m", lang: "", type: "", param: ""), new(key: "", url: "g", lang: "", type: "", param: "")]);
        Assert.Equal(("13.50", "€", "m", "g", "g"), (article.GetPriceText(3), article.GetPriceCurrency(), article.MediaImageUrl(), article.StandaloneImageUrl(), article.GalleryImageUrl()));
        // Without a price there is a dash, and the currency stays empty although the article still
        // says EUR.
        article = Article("a", null, []);
        Assert.Equal(("-", "", "", 0), (article.GetPriceText(3), article.GetPriceCurrency(), article.MediaImageUrl(), article.GameActionCount()));
    }

    [Fact]
    public void The_same_things_inside_are_counted_together()
    {
        var content = new ArticleContent();
        content.AddBooster(7, 2);
        content.AddCard(1, 1);
        content.AddBooster(7, 3);
        content.AddCusto(4);
        content.AddCusto(4);
        content.AddGod(God.Grask);
        content.AddZubels(500);
        // ItemCount counts different things, not pieces: booster 7, card 1, custo 4, the god and
        // the coins make 5. Boosters[7] adds up 2 and 3, and the same custo twice remains one.
        Assert.Equal((5, 5, 1), (content.ItemCount, content.Boosters[7], content.Custos.Count));
        content.Clear();
        Assert.Equal(0, content.ItemCount);
    }

    /// <summary>An article that can't be read costs only itself; a service that refuses is asked once, and leaves what was there.</summary>
    [Fact]
    public void One_bad_article_does_not_empty_the_shop()
    {
        using var game = new ShopGame(new() { Zubels = 1 });
        game.Game.Server.WebApi.Articles = [Article("a", 1, []), Article("b", 2, [])];
        int calls = 0;
        string answer = "";
        // Null lets the server answer by itself. Calls 1 and 2 bring an article that can't be
        // read, call 3 is genuine, call 4 is refused, and later ones return whatever the captured
        // variable answer holds at that moment.
        game.Game.Server.WebApi.Misbehave = path => path != "/Shop/ArticlesListByKey" ? null : Interlocked.Increment(ref calls) switch
        {
            <= 2 => new WebAnswer(200, """{"total_count": 2, "articles": [{"enddate": ""}]}"""),
            3 => null,
            4 => new WebAnswer(503, "Later"),
            _ => new WebAnswer(200, answer),
        };
        var shop = ZepMain.PlayerProfile!.VelorShopManager;
        shop.UpdateBackofficeEntries([new BackofficeShopEntry { Key = "a" }, new BackofficeShopEntry { Key = "b" }]);
        string told = "";
        void Ask(bool force)
        {
            // Cleared before asking, because the wait would otherwise end at once with the result
            // of the previous request.
            told = "";
            shop.RequestShopArticles(() => told = "yes", () => told = "no", force: force);
            game.Game.Until(() => told.Length > 0, "the articles");
        }
        Ask(force: false);
        Assert.Equal(("yes", "b", 3), (told, string.Join(",", shop.BackofficeArticles.Keys), calls));
        Ask(force: false);
        // Without force the articles that are there suffice, so the count stays at 3.
        Assert.Equal(("yes", 3), (told, calls));
        Ask(force: true);
        // A refusal costs one call, not a series of retries, and b survives it.
        Assert.Equal(("no", "b", 4), (told, string.Join(",", shop.BackofficeArticles.Keys), calls));
        // Both answers have status 200 but no list of articles in them, and must count as
        // failures, not as an empty shop.
        foreach (string other in new[] { "{}", "<html></html>" })
        {
            answer = other;
            Ask(force: true);
            Assert.Equal(("no", "b"), (told, string.Join(",", shop.BackofficeArticles.Keys)));
        }

        // More than an address can hold.
        shop.UpdateBackofficeEntries(Enumerable.Range(0, 200).Select(static i => new BackofficeShopEntry { Key = $"{i}" }));
        calls = 0;
        // This hook counts requests of any path, so the 3 below holds as long as nothing else asks
        // the web service meanwhile.
        game.Game.Server.WebApi.Misbehave = _ =>
        {
            Interlocked.Increment(ref calls);
            return null;
        };
        Ask(force: false);
        Assert.Equal(("yes", 2, 3), (told, shop.BackofficeArticles.Count, calls));
    }

    private static ShopArticle Article(string key, float? price, List<ShopMedia> media) => new(key: key, name: key, currency: "EUR", price: price, references: [], promo: [],
        media: media, metas: [], pricelist: [], flag: new(), marketingDisplay: new(new()));

    private sealed class InvariantTexts : IDisposable
    {
        /// <summary>
        /// The field initialiser runs before the constructor's body, so this still holds the
        /// culture from before the change.
        /// </summary>
        private readonly System.Globalization.CultureInfo m_before = System.Globalization.CultureInfo.CurrentCulture;

        public InvariantTexts() => System.Globalization.CultureInfo.CurrentCulture = System.Globalization.CultureInfo.InvariantCulture;

        public void Dispose() => System.Globalization.CultureInfo.CurrentCulture = m_before;
    }
}
