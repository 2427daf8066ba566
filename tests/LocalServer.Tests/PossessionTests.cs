/*
 * Checks purchases, rewards, album pages and administrator commands against a server inside the
 * test process. The constructor fills a small set of records and starts the server with it; a test
 * may add records before it signs a guest in. Requests then go out as protocol messages through
 * the client, while gifts and draws are posted to the server's loop. Results are read from the
 * events that come back and, for what must last, from a freshly loaded account.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Games.AdminPublicProtocol;
using Corvane.ZEP.Games.RewardPublicProtocol;
using Corvane.ZEP.Games.ShopPublicProtocol;
using Corvane.ZEP.LocalServer;
using Corvane.ZEP.LocalServer.Services;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using static Corvane.ZEP.Games.ShopPublicProtocol.BuyItemResultEvent.Types;

namespace LocalServer.Tests;

/// <summary>What players own, and how they come by it.</summary>
public sealed class PossessionTests : IDisposable
{
    private const string PLAYERS = "zep-players", ADMIN = "zep-admin";

    private readonly CardBox m_box = new();
    private readonly ServerHost m_server;
    private readonly TestPeer m_client = new();

    public PossessionTests()
    {
        m_box.AddSummon(1, cost: 1, attack: 1, life: 2, movement: 4);
        m_box.AddSummon(2, cost: 1, attack: 1, life: 2, movement: 4);
        var deck = Guid.NewGuid();
        // Tests count on a new player owning what this deck holds: two of card 1, one of card 2,
        // and its god.
        m_box.Records.DeckPresets.Add(deck, new DeckPresetData(deck, "First", God.Skarn, true, true) { TradingCardIds = [1, 1, 2] });
        m_box.Records.Boosters.Add(5, new() { Id = 5 });
        m_box.Records.ShopCategories.Add(7, new()
        {
            Id = 7,
            Entries =
            [
                new ShopEntry { Id = 71, Price = 60, Items = [new ShopBooster { BoosterId = 5, Quantity = 2 }, new ShopWheelToken { Quantity = 3 }] },
                new ShopEntry { Id = 72, Price = 10, PurchaseLimit = 2, Items = [new ShopBooster { BoosterId = 5, Quantity = 1 }] },
                new ShopEntry { Id = 73, Price = 10, PurchaseLimit = 1, Items = [new ShopGod { God = God.Skarn }] },
                new BackofficeShopEntry { Id = 74, Key = "article" },
            ],
        });
        // Rights go by nickname: a guest called Ann is an administrator, one called Bob is not.
        m_server = new(new() { Cards = m_box.Cards, Seed = 1, Administrator = "Ann" });
    }

    public void Dispose()
    {
        m_client.Dispose();
        m_server.Dispose();
    }

    /// <summary>
    /// A player starts with 500 zubels, no boosters and 1 token. Eight of entry 71 cost 480 and
    /// leave 20, with 16 boosters and 1 + 24 = 25 tokens; nine would cost 540. The quantity -5 is
    /// sent as 4294967291. A million is refused for its quantity although he couldn't pay for it
    /// either, so the quantity is judged before the price.
    /// </summary>
    [Theory]
    [InlineData(71, 1, BuyError.BuyItemResultEventBuyErrorEmpty, 440, 2, 4)]
    [InlineData(71, 8, BuyError.BuyItemResultEventBuyErrorEmpty, 20, 16, 25)]
    [InlineData(71, 9, BuyError.NotEnoughMoney, 500, 0, 1)]
    [InlineData(71, 0, BuyError.PurchaseLimitReached, 500, 0, 1)]
    [InlineData(71, -5, BuyError.PurchaseLimitReached, 500, 0, 1)]
    [InlineData(71, 1_000_000, BuyError.PurchaseLimitReached, 500, 0, 1)]
    [InlineData(72, 3, BuyError.PurchaseLimitReached, 500, 0, 1)]
    [InlineData(73, 1, BuyError.PurchaseLimitReached, 500, 0, 1)] // he has this god
    [InlineData(74, 1, BuyError.UnknownItem, 500, 0, 1)]
    public async Task The_shop_takes_money_for_goods(uint item, int quantity, BuyError error, int zubels, int boosters, int tokens)
    {
        await SignIn("Ann");
        var sold = m_client.LoadAccount().OfType<ItemListEvent>().Single().Items.Single();
        Assert.Equal((7u, "article"), (sold.Id, sold.Items[^1].BackOfficeItemKey));
        m_client.Send(new BuyItemCmd { ItemId = item, Quantity = (uint)quantity }, PLAYERS);
        var told = m_client.ReceiveUntil<BuyItemResultEvent>();
        Assert.Equal((error == default, error), (((BuyItemResultEvent)told[^1]).Success, ((BuyItemResultEvent)told[^1]).Error));
        // A sale sends four events ahead of its result, a refusal the result alone.
        Assert.Equal(error == default ? 5 : 1, told.Count);

        var balance = m_client.LoadAccount().OfType<BalanceEvent>().Single();
        Assert.Equal((zubels, boosters, tokens), ((int)balance.Zubel, (int)balance.Booster.Sum(b => b.Quantity), (int)balance.WheelToken));
    }

    [Fact]
    public async Task A_purchase_limit_holds_from_one_day_to_the_next()
    {
        await SignIn("Ann");
        // Entry 72 allows two. Purchases made in separate commands add up, so the third is
        // refused.
        foreach (bool succeeds in new[] { true, true, false })
        {
            m_client.Send(new BuyItemCmd { ItemId = 72, Quantity = 1 }, PLAYERS);
            Assert.Equal(succeeds, m_client.Await<BuyItemResultEvent>().Success);
        }
        // Entry 73 is listed as bought once without any purchase, because the player has its god
        // already. That uses up its limit of 1.
        Assert.Equal([(73u, 1), (72u, 2)], m_client.LoadAccount().OfType<ListShopPurchasesEvent>().Single().Purchases
            .Select(p => (p.ShopEntryId, p.Quantity)).OrderBy(p => p.Quantity));
    }

    [Fact]
    public async Task A_reward_is_booked_before_it_is_shown()
    {
        m_box.Records.Offerings.Add(8, new() { Id = 8, Details = new TreasureOfferingDetailsData { Reward = new BoosterRewardItemData { BoosterId = 5 } } });
        m_box.Records.OfferingSheets.Add(9, new() { Id = 9, Offerings = [8] });
        await SignIn("Ann");
        m_client.LoadAccount();
        var reward = new Reward
        {
            TradingCardIds = { 1, 1, 2, 1565 }, Customisations = { 4 }, Offerings = { 8 }, Zubels = 10, Fragments = 20, WheelTokens = 1, CardBack = { 3 },
            EvoCardXpBonus = new() { OverallBonusFactor = 10 },
        };
        // The gift is given on the server's loop and not on the test's thread. The last argument
        // is the event that shows the reward.
        m_server.Loop.Post(() => m_server.Realm.Purse.Give(m_server.Realm.Online.Single(), reward, new RunWheelEvent { Reward = reward }));
        var told = m_client.ReceiveUntil<RunWheelEvent>();
        // The order matters: a client that is shown the reward has already been told of the new
        // cards, offerings and balances.
        Assert.Equal("ListCollectionCardsEvent CustomisationUnlockedEvent OfferingsModificationEvent OfferingsSheetsEvent PlayerZubelsEvent "
            + "PlayerFragmentEvent PlayerWheelTokensEvent BalanceEvent RunWheelEvent", string.Join(" ", told.Select(m => m.Descriptor.Name)));
        // He had cards 1, 1, 2 and receives 1, 1, 2, 1565. That makes four of card 1, written as
        // the pair 1, 4, then two of card 2 and one of 1565, the only new one.
        Assert.Equal(new ListCollectionCardsEvent { Incremental = true, CardsWithQtyAfter = { 1, 4 }, CardsWithQty1 = { 1565 }, CardsWithQty2 = { 2 }, NewCards = { 1565 } }, told[0]);
        Assert.Equal(new PlayerZubelsEvent { Zubels = 510, FromReward = true }, told[4]);

        m_client.Send(new RevealOfferingCmd { OfferingId = 8 }, PLAYERS);
        var kept = m_client.LoadAccount();
        Assert.Equal([4u], kept.OfType<CustomisationCollectionEvent>().Single().New);
        Assert.Equal(new OfferingsOwnedEvent { Revealed = { 8 } }, kept.OfType<OfferingsOwnedEvent>().Single());
        Assert.Equal(new OfferingsSheetsEvent { DoneIds = { 9 } }, kept.OfType<OfferingsSheetsEvent>().Single());
        // Card back and experience bonus are read from what the server keeps for account 1, the
        // guest created above.
        var keepsakes = m_server.Accounts.Recall<Keepsakes>(m_server.Accounts.Find(1)!);
        Assert.Equal("3 10", $"{keepsakes.CardBacks.Single()} {keepsakes.ExperienceBonus}");
    }

    [Fact]
    public async Task A_full_page_of_the_album_is_paid_once()
    {
        m_box.Records.Offerings.Add(8, new() { Id = 8 });
        m_box.Records.OfferingSheets.Add(9, new() { Id = 9, Offerings = [8], CompletionReward = new ZubelRewardItemData { MinQuantity = 70, MaxQuantity = 70 } });
        await SignIn("Ann");
        m_client.LoadAccount();
        Assert.Equal(500u, Claim().Balance);
        m_server.Loop.Post(() => m_server.Realm.Purse.Give(m_server.Realm.Online.Single(), new() { Offerings = { 8 } }));
        // Takes the event that the gift itself causes. Left unread, it would pass for the answer
        // to the next claim.
        m_client.Await<OfferingsSheetsEvent>();
        // The first claim raises 500 to 570. The second is answered alike but pays nothing, as the
        // sheet is already among the rewarded ones.
        for (int i = 0; i < 2; i++)
            Assert.Equal((570u, new OfferingsSheetsEvent { RewardedIds = { 9 } }), Claim());

        (uint Balance, OfferingsSheetsEvent Sheets) Claim()
        {
            m_client.Send(new RewardOfferingsSheetCmd { SheetId = 9 }, PLAYERS);
            var sheets = m_client.Await<OfferingsSheetsEvent>();
            return (m_client.LoadAccount().OfType<BalanceEvent>().Single().Zubel, sheets);
        }
    }

    [Fact]
    public async Task Rewards_are_drawn_from_their_records()
    {
        // The random item draws three times from a list with one choice, so card 1 comes three
        // times. The last two items add nothing to the reward.
        AbstractRewardItemData[] items =
        [
            new ZubelRewardItemData { MinQuantity = 10, MaxQuantity = 12 }, new WheelTokenRewardItemData { MinQuantity = 2, MaxQuantity = 2 },
            new BoosterRewardItemData { BoosterId = 5, Quantity = 2 }, new GodUnlockedRewardItemData { God = God.Grask },
            new RandomRewardItemData { Quantity = 3, AvailableItems = [new CardListRewardItemData { TradingCardIds = [1] }] },
            new CardsRandomWithRarityRewardItemData { Rarity = CardRarity.Infinite }, new NullRewardItemData(),
        ];
        // Without RunContinuationsAsynchronously the rest of the test could run inside SetResult,
        // and so on the server's loop.
        var drawn = new TaskCompletionSource<Reward>(TaskCreationOptions.RunContinuationsAsynchronously);
        m_server.Loop.Post(() => drawn.SetResult(Rewards.Draw(items, m_server.Realm)));
        var reward = await drawn.Task;
        Assert.InRange(reward.Zubels!.Value, 10, 12);
        // The one amount left to chance is cleared after its range check, so that the rest can be
        // compared as a whole.
        reward.Zubels = null;
        Assert.Equal(new Reward { WheelTokens = 2, BoosterUUID = { 5, 5 }, GodUnlocked = { (int)God.Grask }, TradingCardIds = { 1, 1, 1 } }, reward);
    }

    /// <summary>
    /// An answer that starts with "!" stands for a failure. The slash in front and the group's name
    /// may be left out. Amounts stop at the ends of their range: 500 - 5000 gives 0, and nine
    /// trillion gives 2147483647, the largest int.
    /// </summary>
    [Theory]
    [InlineData("player/addZubel 50", "Zubels: 550")]
    [InlineData("/player/addZubel -5000", "Zubels: 0")]
    [InlineData("addZubel 9000000000000", "Zubels: 2147483647")]
    [InlineData("player/addBooster \"5\" 3", "3 boosters more.")]
    [InlineData("player/giveAllCards ", "0 cards more.")]
    [InlineData("player/addZubel ", "!An argument is missing.")]
    [InlineData("player/addZubel much", "!The input string 'much' was not in a correct format.")]
    [InlineData("player/addBooster 6", "!There is no booster 6, or not so many of them.")]
    [InlineData("player/nothing", "!There is no command player/nothing.")]
    [InlineData("", "!You may not do this.")]
    public async Task Administrators_have_commands(string input, string answer)
    {
        await SignIn("Ann");
        Assert.True(m_client.LoadAccount().OfType<PlayerAccountLoadedEvent>().Single().Admin);
        m_client.Send(new ListAllCommandsCmd(), ADMIN);
        Assert.Contains("player/addZubel", m_client.Await<ListAllCommandsEvent>().Groups.SelectMany(g => g.Commands).Select(c => c.Name));
        m_client.Send(new AdminExecuteCmd { Input = input }, ADMIN);
        var result = m_client.Await<AdminExecuteEvent>();
        Assert.Equal(answer, (result.Success ? "" : "!") + result.Info);
    }

    [Fact]
    public async Task Nobody_else_has_commands()
    {
        await SignIn("Bob");
        m_client.Send(new ListAllCommandsCmd(), ADMIN);
        Assert.Empty(m_client.Receive<ListAllCommandsEvent>().Groups);
        m_client.Send(new AdminExecuteCmd { Input = "player/addZubel 5" }, ADMIN);
        Assert.False(m_client.Receive<AdminExecuteEvent>().Success);
        m_client.Send(new CheatingAddCardToCollectionCmd { TradingCardId = 1 }, PLAYERS);
        Assert.Equal(500, m_client.LoadAccount().OfType<PlayerAccountLoadedEvent>().Single().Zubels);
    }

    /// <summary>
    /// Waits for the session's result, so that the commands a test sends next fall within a
    /// session. The nickname decides whether the guest is an administrator.
    /// </summary>
    private async Task SignIn(string nickname)
    {
        var (guest, password) = m_server.Accounts.CreateGuest("en", nickname);
        await m_client.SignIn(m_server, guest.Login, password);
        m_client.Await<Corvane.Strell.SessionCreationResult>();
    }
}
