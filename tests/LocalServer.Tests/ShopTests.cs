/*
 * Checks what a player gets and pays in the shop: packets, the wheel, gift codes, purchases and
 * offers, on the data that ships with the game. Each test has its own host with a fixed seed and
 * signs in a TestPeer. Requests go through that peer or the web API, while OnServer prepares or
 * reads state on the server's loop, where it expects exactly one player online. Most checks then
 * compare the messages received with the balance or collection, so that nothing is lost or given
 * twice.
 */
using System.Globalization;
using com.corvane.zep.data;
using Com.Corvane.Velor.Client.Corvane.Api;
using Com.Corvane.Velor.Client.Corvane.Client;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Games.RewardPublicProtocol;
using Corvane.ZEP.Games.ShopPublicProtocol;
using Corvane.ZEP.LocalServer;
using Corvane.ZEP.LocalServer.Fights;
using Corvane.ZEP.LocalServer.GameServices;
using Corvane.ZEP.LocalServer.Services;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using LocalServer.Tests.Fights;
using static Corvane.ZEP.Games.GamesPublicProtocol.GameFinishedEvent.Types;

namespace LocalServer.Tests;

/// <summary>Packets, the wheel, gift codes and offers, with the game's own records.</summary>
public sealed class ShopTests : IDisposable
{
    private const string PLAYERS = "zep-players";

    private readonly ServerHost m_server = new(new() { Cards = FightCards.ReadBeside(ShippedCardsTests.ContentFolder()), Seed = 1 });

    public void Dispose() => m_server.Dispose();

    /// <summary>Does something on the server's thread, for the one player who is there.</summary>
    private async Task<T> OnServer<T>(Func<Client, T> action)
    {
        var done = new TaskCompletionSource<T>(TaskCreationOptions.RunContinuationsAsynchronously);
        m_server.Loop.Post(() =>
        {
            // An exception here, also that of Single when not exactly one player is online, goes
            // into the task, so the test fails with the real cause and not with a timeout.
            try
            {
                done.SetResult(action(m_server.Realm.Online.Single()));
            }
            catch (Exception e)
            {
                done.SetException(e);
            }
        });
        return await done.Task.WaitAsync(TimeSpan.FromMinutes(1));
    }

    private CardData CardOf(uint printing) => m_server.Realm.Catalogue.GetCardData((TradingCardId)printing)!;

    /// <summary>As published: per cent of common, silver, golden and ellundic cards among the five.</summary>
    [Theory]
    [InlineData(1, 4 * 80, 4 * 16 + 84, 4 * 3.5 + 13.5, 4 * 0.5 + 2.5, 20)]
    [InlineData(2, 3 * 72, 3 * 21 + 2 * 80, 3 * 6 + 2 * 16, 3 * 1 + 2 * 4, 10)]
    [InlineData(3, 2 * 72, 2 * 21 + 2 * 80, 2 * 6 + 2 * 16 + 85, 2 * 1 + 2 * 4 + 15, 5)]
    [InlineData(4, 3 * 72, 3 * 21 + 2 * 80, 3 * 6 + 2 * 16, 3 * 1 + 2 * 4, 10)]
    [InlineData(5, 3 * 72, 3 * 21 + 2 * 80, 3 * 6 + 2 * 16, 3 * 1 + 2 * 4, 10)]
    public async Task A_thousand_packets_hold_what_is_published(uint kind, double common, double silver, double gold, double ellundic, int patience)
    {
        // The expected shares add up the chances of the five cards, so each row comes to 500. For
        // kind 1 that is 320 common, 148 silver, 27.5 golden and 4.5 ellundic.
        using var client = new TestPeer();
        await client.SignIn(m_server);
        client.LoadAccount();
        var service = m_server.Realm.Services.OfType<PacketService>().Single();
        // Picks a godless common card that packets can hold, a creature for kind 5 and something
        // else for the other kinds, and moves its release to the year 9000. This has to come
        // before the draws, as the last check wants it in none of them.
        var unborn = m_server.Realm.Records.Cards.Values.First(c => c.Rarity == CardRarity.Common && m_server.Realm.Catalogue.IsDrawn(c) && c.GodType == God.None && c is SummonCardData == (kind == 5));
        unborn.UniversalAvailableTime = new() { Year = 9000 };
        // One account draws all the packets in a row, so the longest run without an ellundic card
        // can be measured across them.
        var packets = await OnServer(c => Enumerable.Range(0, 1000).Select(_ => service.Draw(c.Account, kind)).ToList());

        Assert.All(packets, p => Assert.Equal(5, p.Count));
        var cards = packets.SelectMany(p => p).Select(CardOf).ToList();
        // Cards per hundred packets, to fit the published sums: 3200 common cards in 1000 packets
        // give 320.
        double Share(params CardRarity[] rarities) => cards.Count(c => rarities.Contains(c.Rarity)) / 10.0;
        // Five times the deviation that chance would allow; the certain ellundic card takes its place from the others.
        Assert.InRange(Share(CardRarity.Common), common - 12, common + 12);
        Assert.InRange(Share(CardRarity.Silver), silver - 18, silver + 12);
        Assert.InRange(Share(CardRarity.Gold), gold - 12, gold + 10);
        Assert.InRange(Share(CardRarity.Ellundic, CardRarity.Infinite), ellundic - 1, ellundic + 15);
        // Writes a blank for a packet with an ellundic or better card and an x for any other, so
        // splitting at the blanks leaves the dry runs: "xx xxx" gives 2 and 3. With a patience of
        // 20 at most 19 packets in a row may be dry.
        int longest = string.Join("", packets.Select(p => p.Exists(c => CardOf(c).Rarity >= CardRarity.Ellundic) ? ' ' : 'x')).Split(' ').Max(dry => dry.Length);
        Assert.InRange(longest, 1, patience - 1);

        // All ellundic cards are creatures.
        if (kind >= 4)
            Assert.All(packets, p => Assert.All(p.Skip(1).Where(c => CardOf(c).Rarity < CardRarity.Ellundic), c => Assert.Equal(kind == 5, CardOf(c) is SummonCardData)));
        Assert.All(cards, c => Assert.True(c.IsDropable && c.GodType != God.Gorrim && c != unborn));
    }

    /// <summary>Else who opens one would be sent away.</summary>
    [Fact]
    public async Task Packets_can_be_opened_before_the_day_of_all_cards()
    {
        using var client = new TestPeer();
        await client.SignIn(m_server);
        client.LoadAccount();
        foreach (var card in m_server.Realm.Records.Cards.Values)
            card.UniversalAvailableTime = new() { Year = 9000 };
        // By their dates no card is out yet, and still the draw has to give five.
        Assert.Equal(5, await OnServer(c => m_server.Realm.Services.OfType<PacketService>().Single().Draw(c.Account, 1).Count));
    }

    /// <summary>Who has just come can play what he draws; later there are cards of all gods, and more of them for who has woken half of them.</summary>
    [Theory]
    [InlineData(1, 4, new[] { God.Grask, God.Wardel })]
    [InlineData(3, 4, new[] { God.Grask, God.Wardel })]
    [InlineData(4, 4, new[] { God.Grask, God.Wardel })]
    [InlineData(1, 3, new[] { God.Grask, God.Wardel, God.Skarn, God.Yarrin, God.Tumbrix })]
    public async Task Most_cards_of_a_packet_can_be_played_at_once(uint kind, int least, God[] woken)
    {
        using var client = new TestPeer();
        await client.SignIn(m_server);
        client.LoadAccount();
        var service = m_server.Realm.Services.OfType<PacketService>().Single();
        var packets = await OnServer(c =>
        {
            var state = m_server.Realm.Accounts.Find(c.Account);
            // Replaces the gods that the account has woken by those of the row. The state must be
            // saved before the first draw, so that the draws go by it.
            state.GodDecksUnlocked.Clear();
            state.GodDecksUnlocked.Add(woken.Select(static g => (int)g));
            m_server.Realm.Accounts.Save(c.Account, state);
            return Enumerable.Range(0, 5).Select(_ =>
            {
                var cards = service.Draw(c.Account, kind);
                // Each packet goes into the collection before the next is drawn, so later draws
                // can take account of what the player already has.
                m_server.Realm.Collections.Change(c, cards.CountBy(static p => p));
                return cards;
            }).ToList();
        });
        var gods = packets.ConvertAll(p => p.ConvertAll(c => CardOf(c).GodType));
        // Counts the cards in each packet that have no god or a woken one. The first three packets
        // must reach the least number.
        var playable = gods.ConvertAll(p => p.Count(g => g == God.None || woken.Contains(g)));
        Assert.All(playable.Take(3), p => Assert.InRange(p, least, 5));
        Assert.All(packets.Take(3), p => Assert.All(p.ConvertAll(CardOf).Where(static c => c.Rarity == CardRarity.Common), c => Assert.Contains(c.GodType, woken.Append(God.None))));
        // The packets of the lessons have no rare card twice.
        var rare = packets.Take(3).SelectMany(p => p.ConvertAll(CardOf)).Where(static c => c.Rarity > CardRarity.Common).ToList();
        if (kind == 1)
            Assert.Equal(rare.Count, rare.DistinctBy(static c => c.Id).Count());
        // One of the five packets must hit the least number exactly, which shows that cards of
        // gods still asleep do turn up.
        Assert.Contains(least, playable);
        Assert.All(packets, static p => Assert.Equal(5, p.Distinct().Count()));
    }

    [Fact]
    public async Task A_packet_is_opened_once()
    {
        using var client = new TestPeer();
        await client.SignIn(m_server);
        client.LoadAccount();
        await OnServer(c =>
        {
            m_server.Realm.Purse.Give(c, new() { BoosterUUID = { 2, 2, 3 } });
            return true;
        });
        // Takes the balance that the gift causes off the queue, so that the messages read below
        // belong to the opened packets.
        client.Await<BalanceEvent>();
        var before = await OnServer(c => m_server.Realm.Collections.Count(c.Account));
        // Five requests for two packets of kind 2, sent without waiting for answers. The first two
        // open one each, and the other three must change nothing.
        for (int i = 0; i < 5; i++)
            client.Send(new OpenBoosterCmd { BoosterType = 2 }, PLAYERS);
        var cards = new List<uint>();
        foreach (int left in new[] { 1, 0 })
        {
            var told = client.ReceiveUntil<BalanceEvent>();
            // The order counts: the content comes first, then the collection, and the balance ends
            // the answer. At zero the balance still lists kind 2, or Single would throw.
            Assert.Equal("BoosterContentEvent ListCollectionCardsEvent BalanceEvent", string.Join(" ", told.Select(m => m.Descriptor.Name)));
            cards.AddRange(((BoosterContentEvent)told[0]).TradingCards);
            Assert.Equal(left, (int)((BalanceEvent)told[^1]).Booster.Single(b => b.Id == 2).Quantity);
        }
        // A request without a packet is answered with the balance alone, where only the one packet
        // of kind 3 is left.
        for (int i = 0; i < 3; i++)
            Assert.Equal(1u, client.Receive<BalanceEvent>().Booster.Single(b => b.Quantity > 0).Quantity);
        var after = await OnServer(c => m_server.Realm.Collections.Count(c.Account));
        Assert.Equal((10, 10), (cards.Count, after.Values.Sum() - before.Values.Sum()));
        // Compares card by card, as equal totals could hide a wrong card. A card that the player
        // didn't have before counts from 0.
        Assert.All(cards.CountBy(c => c), c => Assert.Equal(c.Value, after[c.Key] - before.GetValueOrDefault(c.Key)));
    }

    /// <summary>Whatever the link does, money and packets always fit together.</summary>
    [Fact]
    public async Task A_purchase_that_is_cut_off_is_whole_or_none()
    {
        var (guest, password) = m_server.Accounts.CreateGuest("en", "Ann");
        for (int round = 0; round < 12; round++)
        {
            using var client = new TestPeer();
            await client.SignIn(m_server, guest.Login, password);
            client.Await<Corvane.Strell.SessionCreationResult>();
            client.LoadAccount();
            for (int i = 0; i < 3; i++)
                client.Send(new BuyItemCmd { ItemId = 101, Quantity = 1 }, PLAYERS);
            // Even rounds wait for one result before the link is cut, odd rounds cut it at once,
            // so the cut falls at different points of a purchase.
            if (round % 2 == 0)
                client.Await<BuyItemResultEvent>();
            m_server.Game.DropAll();
        }
        using var last = new TestPeer();
        await last.SignIn(m_server, guest.Login, password);
        last.Await<Corvane.Strell.SessionCreationResult>();
        var balance = last.LoadAccount().OfType<BalanceEvent>().Single();
        int packets = (int)balance.Booster.Sum(b => b.Quantity);
        // The guest starts with 500 and a packet costs 60. The six even rounds make sure of 6
        // packets, and 8 cost 480, which leaves 20 and so too little for a ninth.
        Assert.Equal(500, (int)balance.Zubel + 60 * packets);
        Assert.InRange(packets, 6, 8);
    }

    [Fact]
    public async Task The_wheel_is_honest_and_takes_its_token()
    {
        using var client = new TestPeer();
        await client.SignIn(m_server);
        client.LoadAccount();
        await OnServer(c =>
        {
            m_server.Realm.Purse.Set(c, Money.WheelTokens, 600);
            return true;
        });
        var won = new List<Reward>();
        // One request more than there are tokens; the last must not bring a prize.
        for (int i = 0; i < 601; i++)
            client.Send(new RunWheelCmd(), PLAYERS);
        for (int i = 0; i < 600; i++)
            won.Add(client.Await<RunWheelEvent>().Reward);
        Assert.Equal(0, client.Await<PlayerWheelTokensEvent>().WheelTokens);
        Assert.Equal(11, won.Distinct().Count()); // the paper packet has two slots
        // Twelve equal slots and 600 turns give about 50 wins for each slot, and about 100 for the
        // paper packet with its two. The ranges leave room for chance around these.
        Assert.All(won.CountBy(w => w), w => Assert.InRange(w.Value, w.Key.BoosterUUID is [1] ? 60 : 20, w.Key.BoosterUUID is [1] ? 145 : 85));

        var balance = client.LoadAccount().OfType<BalanceEvent>().Single();
        // The balance must be the starting 500 plus all the money won, and as many packets as the
        // prizes held.
        Assert.Equal((500 + won.Sum(w => w.Zubels ?? 0), won.Sum(w => w.BoosterUUID.Count)), ((int)balance.Zubel, (int)balance.Booster.Sum(b => b.Quantity)));
    }

    [Fact]
    public async Task A_gift_code_works_once_for_each_player()
    {
        // Announces the error that the server logs for the last code, which is redeemed after the
        // player has left.
        LoggedErrors.Expect("isn't signed in");
        using var client = new TestPeer();
        await client.SignIn(m_server);
        client.LoadAccount();
        long account = await OnServer(c => c.Account.Id);
        var settings = new Configuration { BasePath = m_server.WebApi.Address + "json/Corvane/v5" };
        settings.ApiKey["APIKEY"] = m_server.Accounts.IssueToken(account);
        var gifts = new VoppApi(settings);
        // Turns the outcome into a status code, so that refusals can be counted like successes.
        async Task<int> Redeem(string code)
        {
            try
            {
                await gifts.ConsumeByCodeAsync(code, "en");
                return 200;
            }
            catch (ApiException e)
            {
                return e.ErrorCode;
            }
        }
        // Eight requests at once compete for the same code: one may succeed, and the other seven
        // must get 404.
        int[] answers = await Task.WhenAll(Enumerable.Range(0, 8).Select(_ => Redeem("first-night")));
        Assert.Equal((1, 7), (answers.Count(a => a == 200), answers.Count(a => a == 404)));
        Assert.Equal(404, await Redeem("LAST-NIGHT"));
        Assert.Equal(2u, client.LoadAccount().OfType<BalanceEvent>().Last().Booster.Single().Quantity);

        // A gift for who isn't there stays shut.
        client.Dispose();
        // The server notices the closed link only after a while, so this waits up to two seconds
        // until nobody is online.
        for (int i = 0; i < 100 && m_server.Realm.Online.Count > 0; i++)
            await Task.Delay(20);
        Assert.Equal(500, await Redeem("ONE-MORE-TURN"));
    }

    [Fact]
    public async Task A_god_who_was_won_is_not_sold_any_more()
    {
        using var client = new TestPeer();
        await client.SignIn(m_server);
        client.LoadAccount();
        await OnServer(c =>
        {
            var state = m_server.Realm.Accounts.Find(c.Account);
            // The god must be missing first, or the victory would have nothing to unlock.
            state.GodDecksUnlocked.Remove((int)God.Skarn);
            m_server.Realm.Accounts.Save(c.Account, state);
            FightOutcome won = new(GameType.UnlockSkarn, Result.WinLose, true, Reason.OvrinDestroyed, 9, true, new(God.Grask, []));
            // SelectMany is lazy, so it is Count that makes each service's Finish run; the
            // messages returned here are only counted.
            return m_server.Realm.Services.SelectMany(s => s.Finish(c, won)).Count();
        });
        Assert.Contains(client.Await<ListShopPurchasesEvent>().Purchases, p => p is { ShopEntryId: 206, Quantity: 1 });
    }

    [Fact]
    public async Task A_special_offer_only_comes_by_command()
    {
        using var client = new TestPeer();
        await client.SignIn(m_server);
        var account = client.LoadAccount();
        Assert.DoesNotContain(account, m => m is ShopSpecialOffer);
        Assert.All(account.OfType<ItemListEvent>().Single().Items.SelectMany(c => c.Items), i => Assert.Null(i.BackOfficeItemKey));
        // Ten minutes start the offer and zero ends it, in this order, so the second round also
        // shows that the first one is cleared away.
        foreach (int minutes in new[] { 10, 0 })
        {
            await OnServer(c => m_server.Game.Handlers.Commands["shop/specialOffer"](c, [minutes.ToString(CultureInfo.InvariantCulture)]));
            // The time is in milliseconds and may have run down a little: 590,000 to 600,000 for
            // ten minutes, and exactly 0 for none.
            Assert.InRange(client.Await<ShopSpecialOffer>().RemainingTime, minutes * 59_000, minutes * 60_000);
            var bundles = client.Await<ItemListEvent>().Items.Single(c => c.Id == 122);
            // The key on the bundle and the article in the web API come and go together: both are
            // there while the offer runs, and neither afterwards.
            Assert.Equal((minutes > 0, minutes > 0), (bundles.Items[0].BackOfficeItemKey != null, m_server.WebApi.Articles.Count == 1));
        }
    }
}
