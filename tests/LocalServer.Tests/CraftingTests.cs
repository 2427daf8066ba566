/*
 * Plays a guest who buys, sells, recycles and upgrades cards on a running server, and checks
 * copies and fragments after it. The constructor fills m_box with a small card set before it
 * starts the server on it. Tests then still edit m_box.Records, and the server works with the
 * changed records. A test signs in, sends commands and calls Look, which loads the account anew,
 * so the numbers come from what the server has kept and not from its first reply.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Games.ShopPublicProtocol;
using Corvane.ZEP.LocalServer;
using Corvane.ZEP.LocalServer.Services;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using Corvane.ZEP.Values;

namespace LocalServer.Tests;

/// <summary>Cards become fragments and fragments cards, and nobody gets more than he pays for.</summary>
public sealed class CraftingTests : IDisposable
{
    private const string PLAYERS = "zep-players";

    // Fragments that a new player has.
    private const int PURSE = 200;

    private readonly CardBox m_box = new();
    private readonly ServerHost m_server;
    private readonly TestPeer m_client = new();

    public CraftingTests()
    {
        // 1 and 2 come with a deck, 3 is common, 4 has its home in the dungeon, 5 is dear, 6 is no card to collect.
        Add(1, CardRarity.Common);
        Add(2, CardRarity.Common);
        Add(3, CardRarity.Common);
        Add(4, CardRarity.Common).Exclusivity = ExclusivityType.Dungeon;
        Add(5, CardRarity.Gold);
        Add(6, CardRarity.Common).ExtensionId = 0;
        // 10 grows: its first level brings 11, its second makes 12 of it.
        foreach (uint id in new uint[] { 10, 12 })
            Add(id, CardRarity.Infinite);
        Add(11, CardRarity.Ellundic);
        // Offering 900 gives card 11, and 901 gives a bonus of 10 percent on experience. Both hang
        // on level 1 below.
        m_box.Records.Offerings.Add(900, new() { Id = 900, Details = new CardGainOfferingDetailsData { CardId = 11 } });
        m_box.Records.Offerings.Add(901, new() { Id = 901, Details = new TreasureOfferingDetailsData { Reward = new EvolutiveCardXpBonusRewardItemData { OverallBonusPercent = 10 } } });
        m_box.Records.EvolutiveCards.Add(1, new()
        {
            Id = 1,
            Levels = [new() { Level = 0, RelatedCardId = 10 }, new() { Level = 1, RelatedCardId = 10, Offerings = [900, 901] }, new() { Level = 2, RelatedCardId = 12 }],
        });
        var deck = Guid.NewGuid();
        // Every player gets two copies of card 1 and one of card 2 from this deck, which is why
        // counts of card 1 start at 2.
        m_box.Records.DeckPresets.Add(deck, new DeckPresetData(deck, "First", God.Skarn, true, true) { TradingCardIds = [1, 1, 2] });
        var rules = m_box.Records.DeckConfiguration;
        (rules.MaxDeck, rules.MaxCardPerDeck) = (5, 4);
        rules.MaxCardOccurences = new() { Common = 3, Silver = 3, Gold = 3, Ellundic = 1, Infinite = 1 };
        foreach (var rarity in Enum.GetValues<CardRarity>())
        {
            // A common card costs 40 and sells for 10, the others cost 400 and sell for 100. A
            // foil is four times as dear both ways.
            int price = rarity == CardRarity.Common ? 40 : 400;
            rules.CardPrices.Add(new() { Rarity = rarity, NormalBuyingPrice = price, NormalSellingPrice = price / 4, FoilBuyingPrice = 4 * price, FoilSellingPrice = price });
        }
        // SignIn gives its guest this same name, so he is the administrator when tests send the
        // Cheating commands.
        m_server = new(new() { Cards = m_box.Cards, Seed = 1, Administrator = "Ann" });
    }

    public void Dispose()
    {
        m_client.Dispose();
        m_server.Dispose();
    }

    [Theory]
    [InlineData(3, 1, PURSE - 40)]
    [InlineData(1, 2, PURSE)] // comes with a deck
    [InlineData(4, 0, PURSE)]
    [InlineData(5, 0, PURSE)]
    [InlineData(6, null, PURSE)]
    [InlineData(777, null, PURSE)]
    public async Task A_card_is_made_if_the_rules_allow_it(uint card, int? copies, int fragments)
    {
        // Card 3 leaves 200 - 40 = 160. Card 5 would cost 400 and is beyond the purse. Null and 0
        // are checked alike, as no copies.
        await SignIn();
        m_client.Send(new BuyCardCmd { TradingCardId = card }, PLAYERS);
        Assert.Equal(copies ?? 0, Count(m_client.Await<ListCollectionCardsEvent>(), card));
        Assert.Equal((copies ?? 0, fragments), Look(card));
    }

    [Fact]
    public async Task A_recycled_card_leaves_the_decks_that_need_it()
    {
        await SignIn();
        for (int i = 0; i < 2; i++)
            m_client.Send(new BuyCardCmd { TradingCardId = 3 }, PLAYERS);
        m_client.Send(new SaveDeckCmd { DeckId = Guid.NewGuid().ToUuid(), GodId = (int)God.Skarn, Name = "Mine", Cards = { 1, 2, 3, 3 } }, PLAYERS);
        Assert.True(m_client.Await<SaveDeckEvent>().Success);
        // One of the two copies goes, so the saved deck can hold card 3 only once. The server
        // changes the deck and sends it without being asked.
        m_client.Send(new SellCardCmd { TradingCardId = 3 }, PLAYERS);
        var deck = m_client.Await<SaveDeckEvent>().Deck;
        Assert.Equal([1u, 2u, 3u], deck.CardsWithQty1.Order());
        Assert.Empty(deck.CardsWithQty2);
        // Two purchases and one sale: 200 - 80 + 10 = 130.
        Assert.Equal((1, PURSE - 80 + 10), Look(3));

        // What came with a deck stays, and nobody sells what he hasn't got.
        foreach (uint card in new uint[] { 1, 4, 5 })
            m_client.Send(new SellCardCmd { TradingCardId = card }, PLAYERS);
        // Still the 130 from before, so none of the three sales paid anything.
        Assert.Equal((2, PURSE - 70), Look(1));
    }

    [Fact]
    public async Task Who_began_after_a_card_was_changed_gets_the_usual_price()
    {
        m_box.Records.Versions.Add(7, new() { Id = 7, RecyclingEndDate = new() { Year = 9000 } });
        m_box.Records.Cards[3].VersionModifications = [new() { VersionId = 7, Attack = true }];
        // No last seen version is stored for a new player, so the change to card 3 is not news to
        // him and the sale pays 10 instead of 40.
        await SignIn(isNew: true);
        m_client.LoadAccount();
        m_client.Send(new CheatingAddCardToCollectionCmd { TradingCardId = 3 }, PLAYERS);
        m_client.Send(new SellCardCmd { TradingCardId = 3 }, PLAYERS);
        Assert.Equal((0, PURSE + 10), Look(3));
    }

    [Fact]
    public async Task Owners_of_a_changed_card_get_its_whole_price_back_for_a_while()
    {
        // The year 9000 keeps the time for full refunds open whenever the test runs.
        m_box.Records.Versions.Add(7, new() { Id = 7, RecyclingEndDate = new() { Year = 9000 } });
        m_box.Records.Cards[3].VersionModifications = [new() { VersionId = 7, Attack = true }];
        await SignIn();
        // Four copies, one more than the three that a deck can hold of a common card. Three sales
        // pay 40 and the last pays 10, which makes 200 + 120 + 10 = 330.
        for (int i = 0; i < 4; i++)
            m_client.Send(new CheatingAddCardToCollectionCmd { TradingCardId = 3 }, PLAYERS);
        VersionModificationEvent? told = null;
        for (int i = 0; i < 3; i++)
        {
            m_client.Send(new SellCardCmd { TradingCardId = 3 }, PLAYERS);
            told = m_client.Await<VersionModificationEvent>();
        }
        // The last event counts all three refunded copies together, not just the one sold before
        // it.
        Assert.Equal([3u], told!.CardsWithQty3);
        // As many as a deck can hold, and then the usual price.
        m_client.Send(new SellCardCmd { TradingCardId = 3 }, PLAYERS);
        Assert.Equal((0, PURSE + 3 * 40 + 10), Look(3));
    }

    [Fact]
    public async Task Only_copies_that_no_deck_can_hold_are_recycled_together()
    {
        await SignIn();
        foreach (uint card in new uint[] { 1, 1, 1, 5, 5, 5, 5, 3 })
            m_client.Send(new CheatingAddCardToCollectionCmd { TradingCardId = card }, PLAYERS);
        // The second round must find nothing more to recycle.
        for (int i = 0; i < 2; i++)
            m_client.Send(new AutoRecycleCmd(), PLAYERS);
        // Card 1 has 2 + 3 = 5 copies and loses 2 for 10 each. Card 5 has 4 and loses 1 for 100.
        // That makes 200 + 20 + 100 = 320, and card 3 with its single copy is left alone.
        Assert.Equal((3, PURSE + 2 * 10 + 100), Look(1));
        Assert.Equal(3, Look(5).Copies);
        Assert.Equal(1, Look(3).Copies);
    }

    [Fact]
    public async Task What_a_deck_has_brought_and_the_player_rolled_back_is_made_again_for_its_price()
    {
        // Added before signing in, so that card 10 is handed out with the deck.
        m_box.Records.DeckPresets.Values.Single().TradingCardIds.Add(10);
        // At the usual 400 he could not pay for it. Now he has 200 + 100 = 300 after the sale and
        // 100 left after buying. The selling price stays at 100.
        m_box.Records.DeckConfiguration.CardPrices.Single(static p => p.Rarity == CardRarity.Infinite).NormalBuyingPrice = PURSE;
        await SignIn();
        Assert.Equal(1, Look(10).Copies);
        m_client.Send(new SellCardCmd { TradingCardId = 10 }, PLAYERS);
        // No sign-in brings it back.
        Assert.Equal((0, PURSE + 100), Look(10));
        m_client.Send(new BuyCardCmd { TradingCardId = 10 }, PLAYERS);
        Assert.Equal((1, 100), Look(10));
    }

    [Fact]
    public async Task What_is_new_in_the_deck_of_a_god_comes_with_the_next_sign_in()
    {
        await SignIn();
        m_client.Send(new CheatingAddCardToCollectionCmd { TradingCardId = 3 }, PLAYERS);
        Assert.Equal((2, 1), (Look(1).Copies, Look(3).Copies));
        // The deck wants one more copy of card 3, and card 5 for the first time. Card 1 is now
        // wanted once, but both copies stay. The event names just the changed cards with their new
        // totals, and NewCards just the one he never had.
        m_box.Records.DeckPresets.Values.Single().TradingCardIds = [1, 3, 3, 5];
        Assert.Equal(new ListCollectionCardsEvent { Incremental = true, CardsWithQty2 = { 3 }, CardsWithQty1 = { 5 }, NewCards = { 5 } },
            m_client.LoadAccount().OfType<ListCollectionCardsEvent>().Last());
        Assert.Equal((2, 2, 1), (Look(1).Copies, Look(3).Copies, Look(5).Copies));
    }

    [Fact]
    public async Task A_card_that_grows_is_taught_for_coins_and_forgets_all_when_it_is_rolled_back()
    {
        await SignIn();
        // Neither this nor the unknown number 7 may cost anything, which the 350 coins below
        // prove.
        m_client.Send(new EvolutiveCardBuyXpCmd { EvolutiveCardId = 1 }, PLAYERS); // he hasn't got it
        m_client.Send(new EvolutiveCardBuyXpCmd { EvolutiveCardId = 7 }, PLAYERS);
        m_client.Send(new CheatingAddCardToCollectionCmd { TradingCardId = 10 }, PLAYERS);
        // Each lesson costs 30 coins and brings 100 experience, so five of them end at 500
        // experience and 500 - 150 = 350 coins.
        for (int i = 0; i < 5; i++)
            m_client.Send(new EvolutiveCardBuyXpCmd { EvolutiveCardId = 1 }, PLAYERS);
        var account = m_client.LoadAccount();
        Assert.Equal(500u, account.OfType<EvolutiveCardsXpEvent>().Last().CardXp.Single().Xp);
        Assert.Equal(500 - 5 * 30, account.OfType<PlayerAccountLoadedEvent>().Single().Zubels);
        // Card 10 itself stays, 11 comes from the offering at level 1, and 12 is what it becomes
        // at level 2.
        Assert.Equal((1, 1, 1), (Look(10).Copies, Look(11).Copies, Look(12).Copies));
        Assert.Equal(10, m_server.Accounts.Recall<Keepsakes>(m_server.Accounts.Find(1)!).ExperienceBonus);
        Assert.Equal([900u, 901u], account.OfType<OfferingsOwnedEvent>().Last().Unrevealed);

        // It began at level 1, as quests and players count.
        var counting = new QuestCounting(m_server.Realm);
        // The records count from 0, so the level 2 he has reached meets a quest for level 3 but
        // not one for level 4.
        Assert.Equal([1, 0], new[] { 3, 4 }.Select(l => counting.FindState(new ObtainInfiniteCardAtLevelQuestTrigger { Level = l }, m_server.Accounts.Find(1)!)!.Value));

        m_client.Send(new SellCardCmd { TradingCardId = 10 }, PLAYERS);
        // Just the 100 for card 10 is paid. Cards 11 and 12, which came from its levels, are taken
        // back without a price, and so are the experience, the offerings and the bonus.
        Assert.Equal((0, PURSE + 100), Look(10));
        Assert.Equal((0, 0), (Look(11).Copies, Look(12).Copies));
        account = m_client.LoadAccount();
        Assert.Equal(0u, account.OfType<EvolutiveCardsXpEvent>().Last().CardXp.Single().Xp);
        Assert.Empty(account.OfType<OfferingsOwnedEvent>().Last().Unrevealed);
        Assert.Equal(0, m_server.Accounts.Recall<Keepsakes>(m_server.Accounts.Find(1)!).ExperienceBonus);
    }

    [Fact]
    public async Task Who_rolls_a_changed_card_back_gets_the_price_of_its_lessons_too()
    {
        m_box.Records.Versions.Add(7, new() { Id = 7, RecyclingEndDate = new() { Year = 9000 } });
        m_box.Records.Cards[10].VersionModifications = [new() { VersionId = 7, Attack = true }];
        await SignIn();
        m_client.Send(new CheatingAddCardToCollectionCmd { TradingCardId = 10 }, PLAYERS);
        for (int i = 0; i < 4; i++)
            m_client.Send(new EvolutiveCardBuyXpCmd { EvolutiveCardId = 1 }, PLAYERS);
        Assert.Equal(500 - 4 * 30, m_client.LoadAccount().OfType<PlayerAccountLoadedEvent>().Single().Zubels);
        m_client.Send(new SellCardCmd { TradingCardId = 10 }, PLAYERS);
        // Within the refund time the full 400 is paid instead of 100, and the 4 * 30 = 120 coins
        // for lessons come back too, which restores the 500.
        Assert.Equal((0, PURSE + 400), Look(10));
        Assert.Equal(500, m_client.LoadAccount().OfType<PlayerAccountLoadedEvent>().Single().Zubels);
    }

    [Fact]
    public async Task Only_a_card_back_of_his_own_can_be_chosen()
    {
        await SignIn();
        m_client.Send(new SelectCardBackCmd { SelectedCardBack = 3 }, PLAYERS);
        // A card back that he doesn't own still gets an answer, with no choice in it.
        Assert.Null(m_client.Await<SelectCardBackEvent>().SelectedCardBack);
    }

    /// <summary>
    /// One to three copies have a list each. Higher counts come as a flat row of card and count in
    /// turn, hence the chunks of two. A card that is in none of them counts as 0.
    /// </summary>
    private static int Count(ListCollectionCardsEvent cards, uint card)
        => cards.CardsWithQty1.Contains(card) ? 1 : cards.CardsWithQty2.Contains(card) ? 2 : cards.CardsWithQty3.Contains(card) ? 3
            : cards.CardsWithQtyAfter.Chunk(2).Where(p => p[0] == card).Select(static p => (int)p[1]).FirstOrDefault();

    /// <summary>
    /// An extension other than 0 makes the card one to collect. The card is returned so that a
    /// caller can change it further, as is done for 4 and 6.
    /// </summary>
    private SummonCardData Add(uint id, CardRarity rarity)
    {
        var card = m_box.AddSummon(id, cost: 1, attack: 1, life: 1, movement: 1);
        (card.Rarity, card.ExtensionId) = (rarity, 1);
        return card;
    }

    /// <summary>
    /// Loading is also when missing deck cards are handed out, so a call can change the collection
    /// it reads. The last list of the load is the one that counts.
    /// </summary>
    private (int Copies, int Fragments) Look(uint card)
    {
        var account = m_client.LoadAccount();
        return (Count(account.OfType<ListCollectionCardsEvent>().Last(), card), (int)account.OfType<BalanceEvent>().Single().Fragment);
    }

    private async Task SignIn(bool isNew = false)
    {
        var (guest, password) = m_server.Accounts.CreateGuest("en", "Ann");
        // Stored before signing in, so that the server meets a player who knows version 1 and for
        // whom a change in version 7 is news.
        if (!isNew)
            m_server.Accounts.Save(guest, new VersionModificationEvent { LastSeenVersionId = 1 });
        await m_client.SignIn(m_server, guest.Login, password);
        m_client.Await<Corvane.Strell.SessionCreationResult>();
    }
}
