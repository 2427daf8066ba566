/*
 * Runs a timed offer for one special pack, in memory only. BeginOffer sets the end time, puts the
 * article into the web shop or takes it out, and tells the players online; a timer tells them
 * again when the time is up. AddOffer puts the pack into each new catalogue while time is left,
 * and TellOffer sends the countdown.
 */
using System.Globalization;
using Com.Corvane.Velor.Client.Corvane.Model;
using Corvane.ZEP.Games.ShopPublicProtocol;
using Corvane.ZEP.LocalServer.GameServices;

namespace Corvane.ZEP.LocalServer.Services;

// An offer that ends, as a real server has it: an article of the web shop. Only an administrator begins one, to see how it looks.
public sealed partial class ShopService
{
    private const string SPECIAL_PACK = "com.corvane.tessark.starterpack1";
    /// <summary>
    /// In minutes: 60 * 24 * 365 = 525600, which is itself still accepted.
    /// </summary>
    private const int LONGEST_OFFER = 60 * 24 * 365;

    /// <summary>Where the client looks for bundles.</summary>
    private const uint BUNDLES = 122;

    private DateTime m_offerEnds;

    /// <summary>
    /// Negative once the offer has ended, and also before the first one, when the end is still the
    /// default date.
    /// </summary>
    private TimeSpan OfferLeft => m_offerEnds - realm.Now;

    private string BeginOffer(Client client, string[] args)
    {
        int minutes = int.Parse(args[0], CultureInfo.InvariantCulture);
        if (minutes is < 0 or > LONGEST_OFFER)
            throw new ArgumentException("Say for how many minutes; 0 ends the offer.");
        m_offerEnds = realm.Now.AddMinutes(minutes);
        // The old article goes first, so beginning twice leaves one; with 0 minutes none is put
        // back.
        web.Articles = [.. web.Articles.Where(a => a.key != SPECIAL_PACK), .. minutes > 0 ? new[] { MakeArticle() } : []];
        TellAll();
        realm.Loop.After(OfferLeft, () =>
        {
            // Another one may have begun meanwhile.
            if (OfferLeft <= TimeSpan.Zero)
                TellAll();
        });
        return minutes > 0 ? $"It ends in {minutes} minutes." : "It has ended.";

        void TellAll()
        {
            foreach (var player in realm.Online)
            {
                TellOffer(player);
                player.Send(DescribeAll());
            }
        }
    }

    private void TellOffer(Client client)
    {
        // Without any offer since the start nothing is sent; after one has ended, the client gets
        // 0 rather than a negative time.
        if (m_offerEnds != default)
            client.Send(new ShopSpecialOffer { RemainingTime = Math.Max(0, (long)OfferLeft.TotalMilliseconds) });
    }

    private void AddOffer(ItemListEvent all)
    {
        // The pack comes first among the bundles. Without that category the catalogue stays as it
        // is.
        if (OfferLeft > TimeSpan.Zero && all.Items.FirstOrDefault(c => c.Id == BUNDLES) is { } bundles)
            bundles.Items.Insert(0, new() { BackOfficeItemKey = SPECIAL_PACK });
    }

    /// <summary>
    /// The texts repeat what the references hold: 4 + 2 packets make the six, beside 1000 coins.
    /// Change both together.
    /// </summary>
    private static ShopArticle MakeArticle() => new(id: 1, key: SPECIAL_PACK, name: "Starter sack", subtitle: "For your first ten decks",
        description: "Six packets, <strong>1 000 coins</strong> and an owl who knows the way.", currency: "EUR", originalPrice: 9.99f, price: 4.99f,
        references: [Contain(Thing("TessarkBooster", 4, "2"), Thing("TessarkBooster", 2, "3"), Thing("TessarkZubels", 1000), new(type: "TessarkCard", quantity: 1, tradingcardId: "3012"),
            new(type: "TessarkCustomisation", customisationId: 303))],
        promo: [new(name: "Half price", description: "", image: "", flag: new())], media: [], metas: [], pricelist: [], flag: new(), marketingDisplay: new(new()));

    private static GameActionsActionsTypeMeta Thing(string type, long quantity, string? booster = null) => new(type: type, quantity: quantity, boosterGuid: booster);

    /// <summary>
    /// Joins the things into one reference with a single game action.
    /// </summary>
    private static ShopReference Contain(params List<GameActionsActionsTypeMeta> things) => new(description: "", name: "", type: "GAMEACTION", image: "", imageBig: "",
        referenceGameaction: new(new(name: "", actions: things, definitionLang: [], definitionTitle: [], definitionDescription: [])));
}
