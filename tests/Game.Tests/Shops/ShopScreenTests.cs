/*
 * Plays through the shop, its offer in the main menu, gift codes and the wheel as a player would,
 * with clicks and keys against a server in the same process. A test starts its game itself, mostly
 * through Enter, acts, runs frames or waits for a condition, and then compares the purse and what
 * is on the screen. Answers can be held, delayed or altered to test slow and broken links. The
 * purse and the tiles are read anew at each use, so what must be compared later is put in a
 * variable first.
 */
using Com.Corvane.Velor.Client.Corvane.Model;
using com.corvane.zep.data;
using Corvane.ZEP.Bars;
using Corvane.ZEP.Core;
using Corvane.ZEP.Core.Texts;
using Corvane.ZEP.Games.ShopPublicProtocol;
using Corvane.ZEP.Network;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using Corvane.ZEP.Rewarding;
using Corvane.ZEP.Shops;
using ShopItem = Corvane.ZEP.Shops.ShopItem;

namespace Game.Tests.Shops;

public sealed class ShopScreenTests : IDisposable
{
    /// <summary>
    /// Empty until the test sets it, by Enter or directly. The test class is created anew for each
    /// test, so games don't mix, and Dispose ends the one that was started.
    /// </summary>
    private ShopGame m_game = null!;

    public void Dispose() => m_game.Dispose();

    private static int Zubels => (int)ZepMain.PlayerProfile!.Zubels;

    private static int Packets => ZepMain.PlayerProfile!.TotalBoosters;

    /// <summary>
    /// A fresh list at each use. A purchase can change which tile has which index, so a tile or
    /// entry that is needed afterwards must be kept before buying.
    /// </summary>
    private static List<ShopItem> Tiles => [.. Scene.All<ShopItem>()];

    /// <summary>
    /// Throws if there is no such component, so finding it is also a check that it is there.
    /// </summary>
    private static T Named<T>(string name) where T : Component => Scene.All<T>().First(c => c.Name == name);

    /// <summary>
    /// Opens the packet shop with exactly this many coins. A new guest already has 500, so the rest
    /// is given: Enter(1300) gives 800, and Enter(130) takes 370 away. The wait for the coins is
    /// needed because the game's constructor waits for packets alone.
    /// </summary>
    private void Enter(int zubels, bool hasGods = true)
    {
        m_game = new(new() { Zubels = zubels - 500 }, hasGods: hasGods);
        m_game.Game.Until(() => Zubels == zubels, "the coins");
        m_game.Game.Click(Named<Button>("shopButton"));
        m_game.Game.See<BoosterUI>(UIMenu.Shop_ShopBoosterPurchaseUI);
        m_game.Bench.Frames(40);
    }

    private void Click(string name)
    {
        m_game.Game.Click(Named<RectTransform>(name));
        m_game.Bench.Frames(40);
    }

    [Fact]
    public void One_and_ten_packets_are_bought()
    {
        Enter(1300);
        m_game.Picture("shop-packets");
        Assert.Equal(5, Tiles.Count);
        Assert.Equal("gem-silver", Named<BoosterDetails>("boosterDetails").SceneObject.Below<BoosterDetailEntry>()!.SceneObject.Below<Image>()!.Sprite!.Name); // as its words say
        m_game.Game.Click(Named<Button>("buyButton"));
        m_game.Bench.Frames(5);
        Click("buyButton"); // the second half of a double click
        // Coins and packets may arrive one after the other, so both are awaited. The frames after
        // that give a wrong second purchase time to show up.
        m_game.Game.Until(() => Packets > 0 && Zubels < 1300, "a packet");
        m_game.Bench.Frames(40);
        // One packet costs 60, so 1300 becomes 1240. Had the second click counted, it would be 2
        // packets and 1180.
        Assert.Equal((1, 1240), (Packets, Zubels));
        m_game.Game.Click(Tiles[1]);
        m_game.Bench.Frames(30);
        // The quantity starts at 1, so nine presses make ten. Ten of the second offer at 100 each
        // take 1240 down to 240, and 1 packet becomes 11.
        for (int i = 0; i < 9; i++)
            Click("increaseQuantityButton");
        m_game.Picture("shop-ten");
        Click("buyButton");
        m_game.Game.Until(() => Packets == 11 && Zubels == 240, "ten packets");
        m_game.Bench.Frames(20);
        m_game.Picture("shop-bought");
        foreach (var (tab, name) in new[] { ("packsButton", "bundles"), ("customisationsButton", "looks"), ("zubelsButton", "luck") })
        {
            Click(tab);
            m_game.Game.See<ShopArticleListUI>(UIMenu.Shop_ShopArticlesListUI);
            m_game.Bench.Frames(40);
            m_game.Picture($"shop-{name}");
            // Of these three pages, the one with bundles has the button for opening packets.
            Assert.Equal(tab == "packsButton", Scene.All<Button>().Any(static b => b.Name == "openBoostersButton"));
        }

        // Bundles have packets, too.
        Click("packsButton");
        Click("openBoostersButton");
        m_game.Game.See<OpenBoosterUI>(UIMenu.Shop_ShopOpenBoostersUI);
    }

    [Fact]
    public void What_is_bought_once_leaves_the_shop()
    {
        // Without the gods there are bundles left that contain one, enough to fill a second page.
        Enter(1000, hasGods: false);
        Click("packsButton");
        m_game.Game.See<ShopArticleListUI>(UIMenu.Shop_ShopArticlesListUI);
        m_game.Bench.Frames(30);
        Assert.Equal(("1 / 2", 6), (Named<Text>("currentPage").Value, Tiles.Count));
        Click("nextPageButton");
        Assert.Equal("2 / 2", Named<Text>("currentPage").Value);
        m_game.Picture("shop-gods");
        int left = Tiles.Count;
        // Kept before the purchase, since afterwards the last tile is another one or none.
        var god = Tiles[^1].Entry!;
        m_game.Game.Click(Tiles[^1]);
        m_game.Bench.Frames(20);
        // What can be had once has no quantity to choose, so no counter may be active.
        Assert.DoesNotContain(Scene.All<ShopQuantityCounter>(), c => c.Working);
        Click("buyButton");
        var welcome = m_game.Game.See<RewardUI>(UIMenu.RewardUI);
        m_game.Bench.Frames(90);
        welcome.Continue();
        m_game.Game.Until(() => Scene.All<DeckUnlockRewardUI>().Any(), "the god");
        m_game.Bench.Frames(90);
        m_game.Picture("shop-god-joins");
        // The variable is never set again. The comparison with null turns true when the window is
        // destroyed, which is how these tests see that something has closed. Return is pressed
        // repeatedly because the welcome has several steps.
        m_game.Game.Until(() =>
        {
            m_game.Bench.Key(Key.Return);
            m_game.Bench.Frames(20);
            return welcome == null;
        }, "the end of the welcome");
        m_game.Bench.Frames(60);
        m_game.Picture("shop-god-bought");
        // Exactly the bought bundle is gone from this page.
        Assert.Equal(left - 1, Tiles.Count);

        // His neighbour isn't sold to whoever presses on.
        Assert.Null(Scene.All<ShopItemDetails>().Single().Entry);
        Assert.DoesNotContain(Scene.All<Button>(), b => b.Name == "buyButton");
        // The bundle cost 400 of 1000 coins and had one packet in it.
        Assert.Equal((600, 1), (Zubels, Packets));
        Assert.True(ZepMain.PlayerProfile!.IsGodUnlocked(god.Items.OfType<ShopGod>().Single().God));
        Assert.DoesNotContain(Tiles, t => t.Entry == god);
    }

    /// <summary>On a slow link the player may look at another page before he has what he bought.</summary>
    [Fact]
    public void Only_packets_that_were_bought_fly_to_the_others()
    {
        Enter(1000);
        Click("zubelsButton");
        m_game.Game.See<ShopArticleListUI>(UIMenu.Shop_ShopArticlesListUI);
        m_game.Bench.Frames(40);
        // While the server is held no answer to the purchase can arrive, so the player is certain
        // to be on the packet page first. Leaving the block lets the answer through.
        using (m_game.Game.HoldServer())
        {
            Click("buyButton");
            Click("zubelAndBoostersButton");
            m_game.Game.See<BoosterUI>(UIMenu.Shop_ShopBoosterPurchaseUI);
        }
        // 60 coins less show that the purchase has arrived. It was a token, so no packet may fly
        // although the packet page is open.
        m_game.Game.Until(static () => Zubels == 940, "the token");
        m_game.Bench.Frames(10);
        Assert.DoesNotContain(Scene.All<Image>(), static i => i.Name == "flyingPacket");
    }

    /// <summary>Double and triple clicks on all that there is: only the button buys, once, and what was chosen before.</summary>
    [Fact]
    public void A_hasty_hand_buys_only_what_it_chose()
    {
        Enter(100_000, hasGods: false);
        // The fixed seed repeats the same choices in each run, so a failure can be reproduced.
        var random = new Random(5);
        int bought = 0;
        for (int burst = 0; burst < 50; burst++)
        {
            // Takes what can be pressed inside the shop, without three buttons that would lead out
            // of it. The pattern with var matches null as well; it just gives the result a name
            // for the last condition, which also admits buttons under an AbstractShopUI.
            var buttons = Scene.All<Selectable>().Where(b => b.Interactable && b.SceneObject.Above<ShopUI>() is var shop && b.Name is not ("returnButtonMobile" or "openBoostersButton" or "giftCodeButton")
                && (shop != null || b.SceneObject.Above<AbstractShopUI>() != null)).ToList();
            var buy = buttons.Find(b => b.Name == "buyButton");
            // Even bursts press the buying button if there is one. Odd ones press any button,
            // which may be that one too.
            var pressed = buy != null && burst % 2 == 0 ? buy : buttons[random.Next(buttons.Count)];
            var pane = Scene.All<ShopItemDetails>().Single();
            // Noted before the first press, because a press on a tile or counter changes the
            // choice that a wrong purchase would use.
            var (chosen, quantity, before) = (pane.Entry, pane.Quantity, Purchases());
            var at = ShopGame.At(pressed);
            // Next leaves out its upper end: 2 or 3 presses, each followed by 3 to 17 frames. They
            // all go to the same point, whatever lies there by then.
            for (int press = random.Next(2, 4); press > 0; press--)
            {
                m_game.Bench.Press(at.X, at.Y);
                m_game.Bench.Release();
                m_game.Bench.Frames(random.Next(3, 18));
            }
            // The 40 frames come before the check, so even a burst without a reward leaves time
            // for a late purchase to arrive.
            m_game.Game.Until(() =>
            {
                m_game.Bench.Frames(40);
                if (!Scene.All<RewardUI>().Any())
                    return true;
                m_game.Bench.Key(Key.Return);
                return false;
            }, "the end of the welcome");
            var news = Purchases().Where(p => p.Value != before[p.Key]).Select(p => (p.Key, p.Value - before[p.Key])).ToList();
            bought += news.Count;
            // Expects one purchase, of the entry and quantity chosen before the burst, if the
            // buying button was pressed. In the other cases, also with nothing chosen, the list of
            // news must be empty.
            Assert.Equal(pressed == buy && chosen != null ? [(chosen.Id, quantity)] : [], news);
        }
        // The checks above would also pass if nothing could be bought at all. At least ten
        // purchases show that the bursts did reach the button.
        Assert.InRange(bought, 10, 50);

        // An entry may appear under several categories, and ToDictionary throws on a repeated key,
        // so doubles are removed first. Entries never bought are listed too, with their count, so
        // that a later lookup by id finds them.
        static Dictionary<ShopEntryId, int> Purchases()
            => ZepMain.PlayerProfile!.ShopItems.Values.SelectMany(e => e).OfType<ShopEntry>().DistinctBy(e => e.Id).ToDictionary(e => e.Id, e => ZepMain.PlayerProfile.GetPurchaseQuantity(e.Id));
    }

    /// <summary>The way to close the options lies over the button that buys.</summary>
    [Fact]
    public void Whoever_closes_a_window_by_a_double_click_buys_nothing_below()
    {
        Enter(1000);
        Click("gameMenuButton");
        Click("optionButton");
        var options = m_game.Game.See<Corvane.ZEP.Options.OptionUI>(UIMenu.OptionUI);
        // Taken while the window is open: the second press goes to the same point when the button
        // may already be gone.
        var at = ShopGame.At(GameBench.Find<Button>(options, "closeButton"));
        for (int press = 0; press < 2; press++)
        {
            m_game.Bench.Press(at.X, at.Y);
            m_game.Bench.Release();
            m_game.Bench.Frames(8);
        }
        m_game.Bench.Frames(60);
        Assert.Equal((0, 1000), (Packets, Zubels));
        // The counterpart: after a pause the same point does buy. This proves that the buying
        // button really lies there and that the check before wasn't passed by missing it.
        m_game.Bench.Press(at.X, at.Y);
        m_game.Bench.Release();
        m_game.Game.Until(static () => Packets > 0, "a packet");
    }

    [Fact]
    public void Who_presses_again_right_behind_a_slow_answer_buys_once()
    {
        Enter(1000);
        m_game.Game.Server.Misbehaviour.Delay = TimeSpan.FromSeconds(0.45);
        // The presses are 16 frames apart, so with this delay some come before the answer and some
        // may come close behind it.
        for (int press = 0; press < 3; press++)
        {
            m_game.Game.Click(Named<Button>("buyButton"));
            m_game.Bench.Frames(16);
        }
        m_game.Bench.Frames(120);
        // One purchase at 60. Two would leave 880.
        Assert.Equal((1, 940), (Packets, Zubels));
    }

    /// <summary>The server has the last word, and the player hears it.</summary>
    [Fact]
    public void What_cannot_be_bought_costs_nothing()
    {
        Enter(130);
        // Typed numbers end where the purse or the shop does.
        var field = Named<TextField>("quantityText");
        // A packet costs 60 and the shop sells 20 at most. With 130 coins, 2 cost 120 and can be
        // paid. 35 is cut to 20, which cost 1200, and 1200 less 130 makes the 1070 that are
        // missing. Zero, negative numbers and words become 1.
        foreach (var (typed, shown, canPay) in new[] { ("2", "2", true), ("35", "20", false), ("-5", "1", true), ("0", "1", true), ("abc", "1", true), ("1000000", "20", false) })
        {
            field.Value = typed;
            m_game.Bench.Frames(2);
            Assert.Equal((shown, canPay), (field.Value, Named<Button>("buyButton").Interactable));
            Assert.Equal(canPay ? "Buy" : "1070 coins short", Named<Button>("buyButton").SceneObject.Below<Text>()!.Value);
        }

        // The purse is lighter than it looks: another window has paid with it.
        field.Value = "2";
        // Changes the saved account without telling the client. It still sees 130 coins and lets
        // the player order for 120, while the server finds 100 and has to refuse.
        m_game.OnServer(client => m_game.Game.Server.Accounts.Save(client.Account, WithZubels(m_game.Game.Server.Realm.Accounts.Find(client.Account), 100)));
        Click("buyButton");
        m_game.Game.Until(() => Scene.All<PopupInfoUI>().Any(p => p.IsOpen), "the refusal");
        m_game.Bench.Frames(40);
        m_game.Picture("shop-refused");
        Assert.Equal(0, Packets);
        m_game.Bench.Key(Key.Return);
        m_game.Bench.Frames(40);

        // The link goes right after the click.
        field.Value = "1";
        m_game.Bench.Frames(5);
        m_game.Game.Click(Named<Button>("buyButton"));
        m_game.Game.Server.Game.DropAll();
        // A new login brings a new profile object, so a different reference with its balance
        // received marks the new session. No frame has run since the link was dropped, so this is
        // still the old one.
        var before = ZepMain.PlayerProfile;
        m_game.Game.Until(() => ZepMain.PlayerProfile != before && ZepMain.PlayerProfile!.BalanceReceived, "the new session");
        m_game.Bench.Frames(60);
        // Whether the order got through before the cut is left open. Both 100 coins without a
        // packet and 40 coins with one are right; a payment without goods, or goods without
        // payment, breaks the sum.
        Assert.Equal(100, Zubels + 60 * Packets);
        m_game.Picture("shop-cut");
        // For the single packet, the button must follow the new balance: usable with 100 coins,
        // not with 40.
        Assert.Equal(Zubels >= 60, Named<Button>("buyButton").Interactable);

        static PlayerAccountLoadedEvent WithZubels(PlayerAccountLoadedEvent state, int zubels)
        {
            state.Zubels = zubels;
            return state;
        }
    }

    /// <summary>The shop would say after a while that no answer came, which is no way back.</summary>
    [Fact]
    public void Why_the_server_sent_away_a_buyer_stays_until_he_answers()
    {
        // These errors are part of the test, so they are announced before they are logged.
        LoggedErrors.Expect("disk is full", "SERVER_NO_ROOM");
        Enter(1000);
        m_game.Game.Server.Accounts.FillUp();
        m_game.Game.Click(Named<Button>("buyButton"));
        m_game.Game.Until(() => UICreator.Instance.IsEndTold, "the end");
        var notice = UICreator.Instance.GetUI<PopupInfoUI>(UIMenu.PopupInfoUI)!;
        // 840 frames, long enough for the shop's own message about a missing answer to fall due.
        // It must not replace the notice.
        m_game.Bench.Frames(14 * 60);
        m_game.Picture("shop-no-room");
        // The same object must still be there, not a second window of the same kind.
        Assert.True(notice.IsOpen && UICreator.Instance.GetUI<PopupInfoUI>(UIMenu.PopupInfoUI) == notice);
        var texts = new List<Text>();
        notice.SceneObject.AllBelow(texts);
        Assert.Contains(GameSingleton.GetText(i18nBootKey.SERVER_NO_ROOM), texts.Select(static t => t.Value));
        m_game.Game.Click(notice, "buttonSure");
        m_game.Game.See<Corvane.ZEP.Accounts.SelectLoginUI>(UIMenu.SelectLoginUI);
    }

    /// <summary>An article of the web shop, for the time that an administrator gives it; nobody can pay for it here.</summary>
    [Fact]
    public void A_special_offer_is_shown_while_it_lasts()
    {
        m_game = new(new() { Zubels = 1 });
        // The offer is set by a server command with its length in minutes. An empty reply would
        // mean that the command said nothing.
        Assert.NotEmpty(Command("3000"));
        m_game.Game.Until(() => ZepMain.PlayerProfile!.VelorShopManager.BackofficeArticles.Count == 1, "the article");
        m_game.Bench.Frames(60);
        m_game.Picture("menu-pack");
        m_game.Game.Click(Scene.All<CurrencyCountUI>().Single().ZubelIconContainer);
        m_game.Game.See<BoosterUI>(UIMenu.Shop_ShopBoosterPurchaseUI);
        Click("packsButton");
        m_game.Game.See<ShopArticleListUI>(UIMenu.Shop_ShopArticlesListUI);
        m_game.Bench.Frames(40);
        m_game.Picture("shop-special");
        // Counted with the special offer in it, so one tile less is expected when it ends.
        int offers = Tiles.Count;
        Click("detailButton");
        var window = m_game.Game.See<ShopItemDetailUI>(UIMenu.Shop_ShopItemDetailUI);
        m_game.Bench.Frames(30);
        m_game.Picture("shop-detail");
        // The window shows four goods at a time. The arrow leads to the fifth, which stands alone.
        Assert.Equal(4, Scene.All<ShopItemDetailItem>().Count());
        Click("rightArrow");
        Assert.Single(Scene.All<ShopItemDetailItem>());

        // It ends while the player looks at it.
        Command("0");
        // Both must follow without a click: the detail window closes and the tile goes.
        m_game.Game.Until(() => window == null && Tiles.Count == offers - 1, "the end of the offer");
        Assert.Single(Scene.All<PopupInfoUI>());
        m_game.Bench.Frames(40);
        m_game.Picture("shop-ended");
    }

    [Fact]
    public void A_line_of_the_quick_chat_and_a_promotion_are_shown_by_their_words()
    {
        const uint LINE = 205;
        // Points to this machine, so nothing is fetched from elsewhere. The test compares the
        // address that the image was given, not a loaded picture.
        const string PICTURE = "http://127.0.0.1:9/moon.png";
        Enter(1000);
        Click("customisationsButton");
        m_game.Game.See<ShopArticleListUI>(UIMenu.Shop_ShopArticlesListUI);
        m_game.Bench.Frames(40);
        var tile = Tiles[1];
        // No offer with this chat line is looked for. The goods of an existing tile are exchanged,
        // and Init has to run again because the tile is drawn from its entry there.
        tile.Entry!.Items.Clear();
        tile.Entry.Items.Add(new ShopCustomisation { CustomisationId = LINE });
        tile.Init(tile.Entry, 1);
        m_game.Game.Click(tile);
        m_game.Bench.Frames(40);
        m_game.Picture("shop-line");
        string words = ZepMain.CustomisationDictionary!.GetChatDialog(LINE)!.GetDisplayText();
        Assert.Equal(2, Scene.All<Text>().Count(t => t.Value == words)); // also where it is shown large

        // The description is 36 characters eight times, 288 in all, to see whether a long web text
        // still fits. It goes straight to the details pane, without a tile or the web service.
        var article = new ShopArticle(id: 1, key: "sack", name: "Sack", currency: "EUR", price: 4.99f, references: [], media: [], description: string.Concat(Enumerable.Repeat("All that a newcomer could wish for. ", 8)), metas: [], pricelist: [], flag: new(), marketingDisplay: new(new()),
            promo: [new(name: "Half price", description: "Until the moon is full.", image: PICTURE, flag: new())]);
        Scene.All<ShopItemDetails>().Single().Init(article, 1);
        m_game.Bench.Frames(20);
        m_game.Picture("shop-promotion");
        Assert.Contains(Scene.All<Text>(), static t => t.Value == "Until the moon is full.");
        Assert.Contains(Scene.All<HttpImage>(), static i => i.Url == PICTURE);
        Assert.DoesNotContain(Scene.All<Text>(), Startup.FirstRunTests.IsCut); // the web has many words
    }

    [Fact]
    public void Who_has_all_looks_is_told_so()
    {
        Enter(5000);
        Click("customisationsButton");
        m_game.Game.See<ShopArticleListUI>(UIMenu.Shop_ShopArticlesListUI);
        // Each round buys the first tile and waits until there are fewer, so the loop comes to an
        // end. If a bought look stayed on sale, the wait would fail instead of buying for ever.
        while (Tiles.Count > 0)
        {
            int left = Tiles.Count;
            m_game.Game.Click(Tiles[0]);
            m_game.Bench.Frames(20);
            // The message may not appear while something is still for sale.
            Assert.DoesNotContain(Scene.All<Text>(), static t => t.Value == "You have it all.");
            Click("buyButton");
            m_game.Game.Until(() => Tiles.Count < left, "the purchase");
            // The windows of the reward are closed first, since they would lie over the next tile.
            m_game.Game.TakeRewards();
            m_game.Bench.Frames(40);
        }
        m_game.Picture("shop-sold-out");
        Assert.Contains(Scene.All<Text>(), static t => t.Value == "You have it all.");
    }

    [Fact]
    public void All_goods_of_a_large_bundle_are_seen_in_their_place()
    {
        m_game = new(new() { Zubels = 1000 });
        // The main menu has exactly one offer, and Single fails if that changes.
        var offer = Tiles.Single();
        Fill(offer);
        m_game.Picture("menu-bundle");
        // Gods, looks and tokens have one picture each, although three kinds of packets share the
        // tile with them.
        Assert.Single(Scene.All<GodSubArticle>());
        Assert.Single(Scene.All<CustomisationSubArticle>());
        Assert.Single(Scene.All<WheelTokenSubArticle>());

        m_game.Game.Click(Named<Button>("shopButton"));
        m_game.Game.See<BoosterUI>(UIMenu.Shop_ShopBoosterPurchaseUI);
        m_game.Bench.Frames(40);
        Click("customisationsButton");
        m_game.Game.See<ShopArticleListUI>(UIMenu.Shop_ShopArticlesListUI);
        m_game.Bench.Frames(40);
        var tile = Tiles[1];
        Fill(tile);
        m_game.Game.Click(tile);
        m_game.Bench.Frames(40);
        m_game.Picture("shop-bundle");
        // Tiles and the pane alike hold their goods under a parent named goods. Each is measured
        // against the nearest shop item above it, not against the screen.
        foreach (var goods in Scene.All<LayoutSize>().Where(static g => g.Transform.Parent!.Name == "goods"))
        {
            var owner = goods.SceneObject.Above<AbstractShopItem>()!;
            AssertInside(goods, ((RectTransform)owner.Transform).GetBounds());
        }
        var parchment = ((RectTransform)Named<BoosterDetails>("boosterDetails").Transform).GetBounds();
        var lines = Scene.All<BoosterDetailEntry>().ToList();
        // The six goods of the bundle appear as four lines on the parchment.
        Assert.Equal(4, lines.Count);
        Assert.All(lines, l => AssertInside(l, parchment));

        // Puts the same large bundle into any tile and draws it anew. The frames let the layout
        // settle before its bounds are measured.
        void Fill(ShopItem item)
        {
            item.Entry!.Items = [new ShopGod { God = God.Skarn }, new ShopBooster { BoosterId = 1, Quantity = 3 }, new ShopBooster { BoosterId = 2, Quantity = 2 }, new ShopBooster { BoosterId = 3, Quantity = 1 },
                new ShopCustomisation { CustomisationId = 303 }, new ShopWheelToken { Quantity = 3 }];
            item.Init(item.Entry, 1);
            m_game.Bench.Frames(20);
        }

        // Touching the edge is allowed; one corner beyond it fails, and the message names both
        // boxes.
        static void AssertInside(Component what, Bounds place)
        {
            var box = ((RectTransform)what.Transform).GetBounds();
            Assert.True(box.Min.X >= place.Min.X && box.Max.X <= place.Max.X && box.Min.Y >= place.Min.Y && box.Max.Y <= place.Max.Y, $"{what.Name} {box} is not in {place}.");
        }
    }

    /// <summary>It is there once: its window closes, and the packets introduce themselves. Some servers confirm a purchase before they count it.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void The_offer_of_the_main_menu_is_unpacked(bool isCountedLater)
    {
        m_game = new(new() { Zubels = 1 });
        // Stranger decides what is sent in place of a message and how late. Here the list of
        // purchases comes half a second behind, so the confirmation arrives before the count.
        if (isCountedLater)
            m_game.Game.Server.Misbehaviour.Stranger = static message => message is ListShopPurchasesEvent ? [new(message, 0.5)] : [new(message)];
        Click("packDetailButton");
        var window = m_game.Game.See<ShopItemDetailUI>(UIMenu.Shop_ShopItemDetailUI);
        m_game.Picture("menu-pack-inside");
        m_game.Game.Click(window, "buyButton");
        var welcome = m_game.Game.See<RewardUI>(UIMenu.RewardUI);
        // The window of the offer must close by itself, as there is nothing left to buy in it. The
        // packets are of two kinds, so two rewards introduce themselves.
        m_game.Game.Until(() => window == null && Scene.All<BoosterRewardUI>().Count() == 2, "the packets");
        m_game.Bench.Frames(60);
        m_game.Picture("menu-pack-bought");
        // The guest's 500 coins and the 1 given make 501. After the purchase 301 remain, and he
        // has four packets.
        Assert.Equal((301, 4), (Zubels, Packets));

        // Whoever presses three times to go on opens nothing of what lies below.
        var at = ShopGame.At(GameBench.Find<Button>(welcome, "continueButton"));
        for (int press = 0; press < 3; press++)
        {
            // 90 pixels left of the button's middle. The presses are 7 frames apart, so the later
            // ones may come when the welcome is closing and the main menu is below.
            m_game.Bench.Press(at.X - 90, at.Y);
            m_game.Bench.Release();
            m_game.Bench.Frames(7);
        }
        m_game.Game.Until(() => welcome == null, "the end of the welcome");
        m_game.Bench.Frames(60);
        m_game.Picture("menu-pack-after");
        // Had a press gone through to the menu, the wheel would be open.
        Assert.Empty(Scene.All<EllundicWheelUI>());
    }

    /// <summary>What the player looks at has the price that he would pay, and is still to be had.</summary>
    [Fact]
    public void An_offer_that_changes_is_shown_as_it_is_now()
    {
        m_game = new(new() { Zubels = 1 });
        Click("packDetailButton");
        var window = m_game.Game.See<ShopItemDetailUI>(UIMenu.Shop_ShopItemDetailUI);
        // The new list has the pack at 250 and two packets in category 1. The open window has to
        // take over the new price without being opened again.
        Sell((ShopUI.PackCategoryId, 1221, 250), (1, 101, 60), (1, 102, 100));
        m_game.Game.Until(() => window.Content.Entry!.Price == 250, "the new price");
        m_game.Bench.Key(Key.Escape);
        m_game.Bench.Frames(60);

        m_game.Game.Click(Named<Button>("shopButton"));
        m_game.Game.See<BoosterUI>(UIMenu.Shop_ShopBoosterPurchaseUI);
        m_game.Bench.Frames(40);
        m_game.Game.Click(Tiles[1]);
        m_game.Bench.Frames(20);
        var chosen = Scene.All<ShopItemDetails>().Single();
        Assert.Equal(102u, chosen.Entry!.Id.Value);
        // A list replaces the one before it. 102 is missing now, so the chosen entry must become
        // null, not keep an old price, while 101 stays with its new price of 70.
        Sell((1, 101, 70));
        m_game.Game.Until(() => chosen.Entry == null, "the offer to go");
        Assert.Equal(70, Assert.Single(Tiles).Entry!.Price);

        // Sends the list straight to the client, past the server's own offers. Offers are grouped
        // because a category appears in the message once with all its items.
        void Sell(params (ShopCategoryId Category, uint Id, uint Price)[] offers) => m_game.OnServer(client => client.Send(new ItemListEvent
        {
            Items = { offers.GroupBy(o => o.Category).Select(c => new ItemListEvent.Types.Category { Id = c.Key.Value, Items = { c.Select(Describe) } }) },
        }));

        // An offer needs some goods, so each gets one packet of type 1. Just the id and the price
        // matter to the test.
        static ItemListEvent.Types.ShopItem Describe((ShopCategoryId Category, uint Id, uint Price) offer)
            => new() { Item = new() { Id = offer.Id, Price = offer.Price, Boosters = { new ItemListEvent.Types.BoosterItem { BoosterCount = 1, BoosterType = 1 } } } };
    }

    [Fact]
    public void A_gift_code_is_opened()
    {
        Enter(500);
        Click("giftCodeButton");
        var window = m_game.Game.See<ShopGiftCodeUI>(UIMenu.Shop_ShopGiftCodeUI);
        // Typed without a click into the field, so the window has to give it the focus when it
        // opens.
        m_game.Bench.Type("moth-7k2p-lamp");
        m_game.Bench.Frames(20);
        m_game.Picture("gift-code");
        m_game.Game.Click(window, "validateButton");
        // The code brings one packet and 50 coins.
        m_game.Game.Until(() => Packets == 1 && Zubels == 550, "the gift");
        m_game.Game.Until(() => Scene.All<PopupInfoUI>().Any(), "the news");
        m_game.Bench.Frames(40);
        m_game.Picture("gift-opened");
        m_game.Bench.Key(Key.Return);
        m_game.Bench.Frames(40);
        m_game.Game.Click(window, "inputField");
        // The same code in capitals must not pay a second time: 1 packet and 550 coins remain.
        m_game.Bench.Type("MOTH-7K2P-LAMP");
        m_game.Game.Click(window, "validateButton");
        m_game.Game.Until(() => Scene.All<PopupInfoUI>().Any(p => p.IsOpen), "the refusal");
        m_game.Bench.Frames(60);
        Assert.Equal((1, 550), (Packets, Zubels));
        m_game.Bench.Key(Key.Return);
        m_game.Bench.Frames(40);

        // A service that has moved hasn't taken the code.
        m_game.Game.Server.WebApi.Misbehave = static _ => new(301);
        m_game.Game.Click(window, "inputField");
        m_game.Bench.Type("2");
        m_game.Game.Click(window, "validateButton");
        m_game.Game.Until(() => Scene.All<Text>().Any(static t => t.Value == GameSingleton.GetText(i18nTextKey.SHOP_NO_RESPONSE)), "no answer");
        m_game.Bench.Frames(60);
        m_game.Bench.Key(Key.Return);
        m_game.Bench.Frames(40);

        // Nobody has to wait for one that is silent, and its late answer covers nothing.
        m_game.Game.Server.WebApi.Delay = TimeSpan.FromSeconds(2);
        m_game.Game.Click(window, "validateButton");
        m_game.Bench.Frames(5);
        m_game.Game.Click(window, "closeButton");
        m_game.Game.Until(() => window == null, "the shop");
        // The late message is looked for by its end, because other words may stand before it. It
        // must not come as a popup.
        m_game.Game.Until(static () => Scene.All<Text>().Any(static t => t.Value.EndsWith(GameSingleton.GetText(i18nTextKey.SHOP_NO_RESPONSE), StringComparison.Ordinal)), "the late answer");
        m_game.Bench.Frames(60);
        m_game.Picture("gift-late");
        Assert.Empty(Scene.All<PopupInfoUI>());
    }

    [Fact]
    public void The_wheel_lands_on_what_the_server_drew()
    {
        m_game = new(new() { WheelTokens = 2 });
        // A new guest has two tokens of his own, so two more make 4.
        m_game.Game.Until(() => ZepMain.PlayerProfile!.WheelTokens == 4, "the tokens");
        m_game.Bench.Frames(60);
        m_game.Game.Click(Named<Button>("wheelButton"));
        var wheel = m_game.Game.See<EllundicWheelUI>(UIMenu.EllundicWheelUI);
        m_game.Picture("wheel");
        for (int turn = 0; turn < 2; turn++)
        {
            Corvane.ZEP.Games.RewardPublicProtocol.Reward? won = null;
            // Subscribed before the press, or a quick answer could be missed. The variable belongs
            // to this turn, so the handler left from the turn before writes to its own and
            // disturbs nothing.
            ZepMain.PlayerProfile!.OnWheelReward += reward => won = reward;
            m_game.Game.Click(wheel, "playButton");
            // The second press must not start another turn, which the count of tokens at the end
            // of the loop shows.
            m_game.Game.Click(wheel, "playButton");
            m_game.Game.Until(() => won != null, "the prize");
            // Enough frames for the wheel to stop, because its angle is read next.
            m_game.Bench.Frames(320);
            m_game.Picture($"wheel-won-{turn}");
            // Twelve slots of 30 degrees each. The remainder keeps its sign in C#, so the next
            // line lifts a negative one: -60 degrees gives -2 and then 10. 359 degrees rounds to
            // 12 and gives 0.
            int slot = (int)MathF.Round(GameBench.Find<RectTransform>(wheel, "wheel").LocalEuler.Z / 30) % 12;
            slot = (slot + 12) % 12;
            // The slots that show each prize: four for coins, four for fragments, two for packets
            // of type 1, one for type 2 and one for the rest, together all twelve. The wheel may
            // stop at any slot of the right kind.
            Assert.Contains(slot, won!.Zubels != null ? [0, 2, 6, 8] : won.Fragments != null ? [1, 5, 7, 10] : won.BoosterUUID[0] == 1 ? [4, 9] : won.BoosterUUID[0] == 2 ? new[] { 3 } : [11]);
            m_game.Bench.Frames(100);
            m_game.Picture($"wheel-reward-{turn}");
            // The bar has come forward with the prize, and lies where the way back was.
            m_game.Game.Click(Named<Button>("ladderButton"));
            m_game.Bench.Frames(40);
            // The press on the ladder button must not get through while the prize is shown.
            Assert.Null(UICreator.Instance.GetUI<AnimatedMenu>(UIMenu.LadderUI));
            m_game.Game.Until(() =>
            {
                m_game.Bench.Key(Key.Return);
                m_game.Bench.Frames(20);
                return !wheel.Freezed;
            }, "the end of the turn");
            // One token a turn in spite of the double press: of 4 there are 3 after the first turn
            // and 2 after the second.
            Assert.Equal(3 - turn, (int)ZepMain.PlayerProfile.WheelTokens);
        }
    }

    [Fact]
    public void A_turn_without_a_prize_leaves_the_wheel_alive()
    {
        LoggedErrors.Expect("reward not handled");
        m_game = new(new() { WheelTokens = 2 });
        m_game.Game.Until(static () => ZepMain.PlayerProfile!.WheelTokens == 4, "the tokens");
        m_game.Bench.Frames(60);
        m_game.Game.Click(Named<Button>("wheelButton"));
        var wheel = m_game.Game.See<EllundicWheelUI>(UIMenu.EllundicWheelUI);
        // Takes the prize out of the answer and sends the rest unchanged, so the client learns of
        // a turn that won nothing.
        m_game.Game.Server.Misbehaviour.Stranger = static message =>
        {
            if (message is RunWheelEvent turn)
                turn.Reward = null;
            return [new(message)];
        };
        m_game.Game.Click(wheel, "playButton");
        // The turn has to begin first. The next wait ends when the wheel isn't frozen, and that
        // would already be true before the press has taken effect.
        m_game.Game.Until(() => wheel.Freezed, "the turn");
        m_game.Game.Until(() =>
        {
            m_game.Bench.Key(Key.Return);
            m_game.Bench.Frames(20);
            return !wheel.Freezed;
        }, "its end", minutes: 0.5);
    }

    /// <summary>Escape also works while the wheel turns, or before it does. The prize is shown at once, and the purse isn't left frozen.</summary>
    [Theory]
    [InlineData(0)]
    [InlineData(90)]
    public void Who_leaves_the_wheel_gets_his_prize(int frames)
    {
        m_game = new(new() { WheelTokens = 1 });
        m_game.Bench.Frames(60);
        m_game.Game.Click(Named<Button>("wheelButton"));
        var wheel = m_game.Game.See<EllundicWheelUI>(UIMenu.EllundicWheelUI);
        Corvane.ZEP.Games.RewardPublicProtocol.Reward? won = null;
        ZepMain.PlayerProfile!.OnWheelReward += reward => won = reward;
        m_game.Game.Click(wheel, "playButton");
        // With 0 frames Escape follows the press directly, without waiting for the server's
        // answer. With 90 the prize is known and the wheel has had time to turn.
        if (frames > 0)
            m_game.Game.Until(() => won != null, "the prize");
        m_game.Bench.Frames(frames);
        m_game.Bench.Key(Key.Escape);
        // The reward must show even though the wheel is closing, and it has to outlive the wheel.
        var rewards = m_game.Game.See<RewardUI>(UIMenu.RewardUI);
        m_game.Bench.Frames(60);
        m_game.Picture($"wheel-left-{frames}");
        m_game.Game.Until(() => wheel == null, "the end of the wheel");
        rewards.Continue();
        m_game.Game.Until(() => rewards == null, "the end of the prize");
        m_game.Game.Click(Scene.All<CurrencyCountUI>().Single().ZubelIconContainer);
        m_game.Game.See<BoosterUI>(UIMenu.Shop_ShopBoosterPurchaseUI);
        m_game.Bench.Frames(150);
        // The label can lag behind the profile while it counts or is frozen, so both are compared
        // after 150 frames. They would differ if leaving had kept the display on the old sum.
        Assert.Equal(Zubels.ToString(System.Globalization.CultureInfo.InvariantCulture), Named<Text>("zubels").Value);
    }

    [Fact]
    public void The_way_back_from_the_wheel_works_at_the_first_press_also_under_its_last_hint()
    {
        // Nothing is given, so the loop uses up the tokens that a new guest has. The last hint
        // comes when none is left.
        m_game = new(new(), knowsHints: false);
        m_game.Game.Click(Named<Button>("wheelButton"));
        var wheel = m_game.Game.See<EllundicWheelUI>(UIMenu.EllundicWheelUI);
        while (ZepMain.PlayerProfile!.WheelTokens > 0)
        {
            m_game.Game.Click(wheel, "playButton");
            var prize = m_game.Game.See<RewardUI>(UIMenu.RewardUI);
            prize.Continue();
            m_game.Game.Until(() => prize == null && !wheel.Freezed, "the end of the turn");
        }
        m_game.Game.Until(static () => Scene.All<TutoTooltipUI>().Any(), "the hint");
        m_game.Bench.Frames(30);
        m_game.Picture("wheel-last-hint");
        var back = ShopGame.At(GameBench.Find<Button>(wheel, "backButtonMobile"));
        m_game.Bench.Press(back.X, back.Y);
        m_game.Bench.Release();
        // Checked right after the release without running a frame, so a first press that merely
        // closed the hint would fail here.
        Assert.False(wheel.IsOpen);
        Assert.True(ZepMain.PlayerProfile.IsTutorialBlockDone(TutorialBlock.EllundicWheel));
    }

    /// <summary>
    /// The points are pixels of the default window of 1366 by 768 and must be chosen anew if that
    /// size or the place of the wheel changes.
    /// </summary>
    [Theory]
    [InlineData(450, 400, true)]
    [InlineData(660, 600, true)]
    [InlineData(760, 680, false)]
    public void A_press_beside_the_round_wheel_closes_it(int x, int y, bool stays)
    {
        m_game = new(new());
        m_game.Game.Click(Named<Button>("wheelButton"));
        var wheel = m_game.Game.See<EllundicWheelUI>(UIMenu.EllundicWheelUI);
        m_game.Bench.Frames(60);
        m_game.Bench.Press(x, y);
        m_game.Bench.Release();
        Assert.Equal(stays, wheel.IsOpen);
    }

    [Fact]
    public void A_newcomer_is_led_to_his_first_packet_and_his_first_turn()
    {
        m_game = new(new() { Zubels = 100 }, knowsHints: false);
        m_game.Game.Click(Named<Button>("wheelButton"));
        var wheel = m_game.Game.See<EllundicWheelUI>(UIMenu.EllundicWheelUI);
        ReadHint(i18nTextKey.TUTO_STATE_ELLUNDIC_WHEEL_1);
        m_game.Bench.Frames(30);
        m_game.Picture("wheel-hint");
        m_game.Game.Click(wheel, "playButton");
        // The press for the first turn came before the loop, and each round takes its prize and
        // starts the next turn. When the last token is spent the loop ends with one prize still
        // open, which is taken below it.
        while (ZepMain.PlayerProfile!.WheelTokens > 0)
        {
            var prize = m_game.Game.See<RewardUI>(UIMenu.RewardUI);
            prize.Continue();
            m_game.Game.Until(() => prize == null && !wheel.Freezed, "the end of the turn");
            // The closing hint may not come while there are turns left.
            Assert.Empty(Scene.All<TutoTooltipUI>());
            m_game.Game.Click(wheel, "playButton");
            m_game.Bench.Frames(30);
        }
        m_game.Game.See<RewardUI>(UIMenu.RewardUI).Continue();
        PressHintAway(i18nTextKey.TUTO_STATE_ELLUNDIC_WHEEL_2);
        // Reading the second hint finishes the block, so these hints won't be shown again.
        Assert.True(ZepMain.PlayerProfile!.IsTutorialBlockDone(TutorialBlock.EllundicWheel));

        // Without a token there is nothing to press that looks as if it turned, and whoever does is shown why.
        Assert.False(GameBench.Has(wheel, "playButton"));
        var reason = GameBench.Find<Text>(wheel, "text");
        m_game.Game.Click(wheel, "emptyButton");
        m_game.Bench.Frames(2);
        Assert.Equal(GameSingleton.GetText("UI_WHEEL_NO_TOKENS"), reason.Value);
        // Two frames after the press the line that gives the reason is larger than normal, which
        // draws the eye to it.
        Assert.True(reason.Transform.LocalScale.X > 1);
        m_game.Bench.Frames(60);
        m_game.Picture("wheel-empty");
        // A press without a token sends the wheel into no turn, so Escape can close it.
        Assert.False(wheel.Freezed);
        m_game.Bench.Key(Key.Escape);
        m_game.Bench.Frames(60);

        m_game.Game.Click(Named<Button>("shopButton"));
        m_game.Game.See<BoosterUI>(UIMenu.Shop_ShopBoosterPurchaseUI);
        // The hint about the cards has to go first, as the press on the buying button follows.
        PressHintAway(i18nTextKey.TUTO_STATE_SHOP_CARDS);
        int packets = Packets;
        Click("buyButton");
        m_game.Game.Until(() => Packets > packets, "a packet");
        // This hint appears after the first purchase and leads to the button that opens packets.
        ReadHint(i18nTextKey.TUTO_STATE_OPEN_YOUR_FIRST_BOOSTER);
        m_game.Bench.Frames(30);
        m_game.Picture("packet-bought");
        Click("openBoostersButton");
        m_game.Game.See<OpenBoosterUI>(UIMenu.Shop_ShopOpenBoostersUI);
        ReadText("UI_SHOP_OPENING_FIRST");
        m_game.Bench.Frames(30);
        m_game.Picture("packet-hint");

        void ReadHint(i18nTextKey key) => ReadText(key.ToString());

        // Waits until any open hint contains the text of this key, so it also covers hints that
        // fade in late. The key itself names the wait if it fails.
        void ReadText(string key) => m_game.Game.Until(() => Scene.All<TutoTooltipUI>().Any(t => Texts(t).Contains(GameSingleton.GetText(key))), key);

        void PressHintAway(i18nTextKey key)
        {
            ReadHint(key);
            m_game.Bench.Frames(90);
            // 683 is half the width of 1366, so the press lands in the middle column, away from
            // any button that the test names. The hint gets 90 frames before that and must be gone
            // afterwards.
            m_game.Bench.Press(683, 100);
            m_game.Bench.Release();
            m_game.Game.Until(() => !Scene.All<TutoTooltipUI>().Any(), "the end of the hint");
        }

        static IEnumerable<string> Texts(TutoTooltipUI hint)
        {
            var texts = new List<Text>();
            hint.SceneObject.AllBelow(texts);
            return texts.Select(t => t.Value);
        }
    }

    /// <summary>
    /// Runs the command for the special offer directly on the server, without the chat or a check
    /// of rights in between. The reply is read as soon as OnServer returns, which relies on the
    /// action having run by then.
    /// </summary>
    private string Command(string minutes)
    {
        string told = "";
        m_game.OnServer(client => told = m_game.Game.Server.Game.Handlers.Commands["shop/specialOffer"](client, [minutes]));
        return told;
    }
}
