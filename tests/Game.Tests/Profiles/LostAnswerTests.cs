/*
 * Checks what the screens show when the server has carried out a request but the link is lost
 * before the answer arrives. The tests for a card, the wheel, a packet and a purchase open their
 * screen through GameBench and hand the click to LoseAnswer. It holds the answers back, waits
 * until the server's own records show the work as done, drops the link and returns once a new
 * profile is there. What follows must then show the result once, without an error or a second
 * payment. The last test loses the link without a request and checks that the chosen god and deck
 * survive that, and the changes of screen too.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Cards;
using Corvane.ZEP.Collections;
using Corvane.ZEP.Decks;
using Corvane.ZEP.LocalServer.GameServices;
using Corvane.ZEP.Matchmaking;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using Corvane.ZEP.Profiles;
using Corvane.ZEP.Rewarding;
using Corvane.ZEP.Shops;
using Game.Tests.Shops;

namespace Game.Tests.Profiles;

/// <summary>The server has done what the player asked for, but the link went before he heard of it.</summary>
public sealed class LostAnswerTests : IDisposable
{
    /// <summary>
    /// The Fragments pay for a card. The two packets become one when one is opened and three when
    /// one is bought.
    /// </summary>
    private readonly ShopGame m_shop = new(new() { Fragments = 9000, BoosterUUID = { 1, 1 } });

    private GameBench Game => m_shop.Game;

    private static PlayerProfile Player => ZepMain.PlayerProfile!;

    public void Dispose() => m_shop.Dispose();

    [Fact]
    public void A_card_is_there_and_nobody_is_told_to_pay_again()
    {
        var page = OpenCards();
        var rules = new CollectionRules(ZepMain.DeckConfiguration!.Cards!, Player);
        // A card he has none of and can craft now, so that the count must go from 0 to exactly 1.
        var card = page.FilteredCards.First(c => Player.GetCardCount(c.Id) == 0 && rules.CanBeCrafted(c.Data!) == CraftAvailability.Ok);
        uint fragments = Player.Fragments;
        page.GotoCard(card);
        m_shop.Bench.Frames(60);
        Game.Click(page.GetCardTransform(card)!);
        Game.Until(() => page.CardZoomPopup.CurrentState == AnimatedMenu.State.IDLE, "the card's window");
        Game.Click(page.CardZoomPopup, "craftButton");
        var question = Game.See<PopupInfoUI>(UIMenu.PopupInfoUI);
        // The server has finished once its Fragments are below the number noted before the click,
        // while the client still shows the old one.
        LoseAnswer(() => Game.Click(question, "buttonSure"), client => FindState(client).Fragments < fragments);
        // Looks at each of 200 frames, since a refusal that shows briefly and goes again would
        // escape a single look at the end.
        for (int i = 0; i < 200; i++)
        {
            Assert.DoesNotContain(GameSingleton.GetText("COLLECTION_REFUSED"), Texts);
            m_shop.Bench.Frames();
        }
        // Both the profile and the open window must have the new count; a 2 would mean that the
        // card was crafted twice.
        Assert.Equal((1, "x1"), (Player.GetCardCount(card.Id), GameBench.Find<Text>(page.CardZoomPopup, "cardCountText").Value));
    }

    [Fact]
    public void The_wheel_shows_the_prize_that_the_token_has_brought()
    {
        Game.Click(Scene.All<Button>().First(static b => b.Name == "wheelButton"));
        var wheel = Game.See<EllundicWheelUI>(UIMenu.EllundicWheelUI);
        uint tokens = Player.WheelTokens;
        LoseAnswer(() => Game.Click(wheel, "playButton"), client => FindState(client).WheelTokens < tokens);
        Game.Until(static () => Scene.All<RewardUI>().Any(static r => r.IsOpen), "the prize");
        // One token less, not two: the spin that the server has done is shown and not done again.
        Assert.Equal(tokens - 1, Player.WheelTokens);
        Assert.DoesNotContain(GameSingleton.GetText("ELLUNDIC_WHEEL_ERROR_TIMEOUT"), Texts);
    }

    [Fact]
    public void The_packet_is_open_and_shows_its_cards()
    {
        Game.Click(Scene.All<Button>().First(static b => b.Name == "boosterButton"));
        var altar = Game.See<OpenBoosterUI>(UIMenu.Shop_ShopOpenBoostersUI);
        m_shop.Bench.Frames(30);
        int cards = Player.Cards.Values.Sum();
        // Presses the key every 4 frames until the altar waits for its answer, as one press could
        // come too early. The server is done when one of the two packets is left.
        LoseAnswer(() => Game.Until(() =>
        {
            m_shop.Bench.Key(Key.Return);
            m_shop.Bench.Frames(4);
            return altar.IsWaiting;
        }, "the opening"), client => Game.Server.Realm.Purse.FindBalance(client.Account).Booster.Sum(static b => b.Quantity) == 1);
        Game.Until(static () => Scene.All<BoosterCard>().Count() == 5, "the cards");
        Assert.Equal(cards + 5, Player.Cards.Values.Sum());
        // The answer itself never comes, so the altar has to be released by the new account.
        Assert.False(altar.IsWaiting);
    }

    [Fact]
    public void A_purchase_is_told_as_what_it_was()
    {
        Game.Click(Scene.All<Button>().First(static b => b.Name == "shopButton"));
        Game.See<BoosterUI>(UIMenu.Shop_ShopBoosterPurchaseUI);
        m_shop.Bench.Frames(40);
        uint zubels = Player.Zubels;
        LoseAnswer(() => Game.Click(Scene.All<Button>().First(static b => b.Name == "buyButton")), client => FindState(client).Zubels < zubels);
        m_shop.Bench.Frames(60);
        // Two from the start and one bought; 4 would mean that the purchase was counted twice.
        Assert.Equal(3, Player.TotalBoosters);
        Assert.DoesNotContain(Scene.All<PopupInfoUI>(), static p => p.IsOpen);
    }

    /// <summary>What a player has chosen for his next fight stays, whatever his link does, and when he looks elsewhere.</summary>
    [Fact]
    public void God_and_deck_stay_as_they_were_chosen()
    {
        var cards = ZepMain.DeckConfiguration!.Cards!;
        // Two decks of one god, so that the right god alone doesn't prove the right deck, and one
        // of another god that the choice could wrongly slip to.
        foreach (var (god, name) in new[] { (God.Grask, "G"), (God.Wardel, "first"), (God.Wardel, "second") })
            ZepMain.PlayerProfileSynchroFrame!.SaveDeckCmd(Deck.Custom(cards, god, name, []));
        Game.Until(static () => Player.DeckProvider.GetCustomDecks().Count == 3, "the decks");
        var page = Play();
        Game.Click(Scene.All<GodButton>().First(static b => b.God == God.Wardel));
        m_shop.Bench.Frames(30);
        // The second one is taken because the first is what the page falls back to, as the end of
        // this test shows.
        Game.Click(page.DeckSelectionUI.CustomSlots.First(static s => s.Deck?.Name == "second"));
        m_shop.Bench.Frames(10);
        Check("second");

        var before = Player;
        Game.LoseLink();
        Game.Until(() => Player != before, "the account");
        m_shop.Bench.Frames(30);
        Check("second");
        m_shop.Bench.Key(Key.Escape);
        // Check reads this variable and not a copy, so it has to be set again whenever the screen
        // is opened anew.
        page = Play();
        Check("second");

        // The one that came with the god, too, though he has others of his own.
        Game.Click(page.DeckSelectionUI.DeckPrecoSlot);
        m_shop.Bench.Frames(10);
        string? starter = page.Deck?.Name;
        // The null is in the list so that a page without any deck fails too.
        Assert.DoesNotContain(starter, new[] { null, "first", "second" });
        m_shop.Bench.Key(Key.Escape);
        page = Play();
        Check(starter!);

        // Neither does a deck that was given up lead to another god, nor one that is deleted.
        Game.Click(page, "createButton");
        var cardsPage = Game.See<CardCollectionUI_Mobile>(UIMenu.CardCollectionUI);
        Game.Until(() => cardsPage.CardList.CardPerPage > 0, "the cards");
        Game.Click(cardsPage.CardList.CurrentPage[0].CardDummy);
        Game.Click(cardsPage, "saveButton");
        var question = Game.See<PopupInfoUI>(UIMenu.PopupInfoUI);
        Game.Click(question, "buttonLater");
        // The old question must be gone before Escape brings the next one, or See could find the
        // wrong popup.
        Game.Until(() => question == null, "the question's end");
        m_shop.Bench.Key(Key.Escape);
        Game.Click(Game.See<PopupInfoUI>(UIMenu.PopupInfoUI), "buttonLater");
        page = Game.See<MatchmakingUI>(UIMenu.MatchmakingUI);
        Check(starter!);
        Game.Click(page.DeckSelectionUI.CustomSlots.First(static s => s.Deck?.Name == "second"));
        m_shop.Bench.Frames(10);
        Game.Click(page, "deleteButton");
        Game.Click(Game.See<PopupInfoUI>(UIMenu.PopupInfoUI), "buttonYes");
        Game.Until(static () => Player.DeckProvider.GetCustomDecks().Count == 2, "the end of a deck");
        m_shop.Bench.Frames(30);
        m_shop.Bench.Key(Key.Escape);
        page = Play();
        // With the chosen deck deleted, the choice falls to Wardel's other deck and not to G,
        // though that was saved before it.
        Check("first");

        void Check(string deck) => Assert.Equal((God.Wardel, deck), (page.God, page.Deck?.Name));

        MatchmakingUI Play()
        {
            Game.Click(Game.See<MainMenuUI>(UIMenu.MainMenuUI), "playButton");
            return Game.See<MatchmakingUI>(UIMenu.MatchmakingUI);
        }
    }

    private static IEnumerable<string> Texts => Scene.All<Text>().Select(static t => t.Value);

    /// <summary>
    /// Waits until the page knows how many cards it holds, then has it show the cards the player
    /// lacks as well, among which the card to craft is looked for.
    /// </summary>
    private CardCollectionUI_Mobile OpenCards()
    {
        Game.Click(Game.See<MainMenuUI>(UIMenu.MainMenuUI), "collectionButton");
        var page = Game.See<CardCollectionUI_Mobile>(UIMenu.CardCollectionUI);
        Game.Until(() => page.CardList.CardPerPage > 0);
        page.ShowAllCards();
        return page;
    }

    /// <summary>
    /// Reads the server's own record, which changes while the client hasn't been told yet.
    /// </summary>
    private PlayerAccountLoadedEvent FindState(Client client) => Game.Server.Realm.Accounts.Find(client.Account);

    /// <summary>
    /// Runs the request and returns when its effect is there but its answer is lost. isDone is
    /// asked on the server's side again and again, and must be false before the request and true
    /// after it, or the link would go too early.
    /// </summary>
    private void LoseAnswer(Action ask, Func<Client, bool> isDone)
    {
        var before = Player;
        // Far longer than a test runs, so no answer gets through while the server works.
        Game.Server.Misbehaviour.Delay = TimeSpan.FromHours(1);
        ask();
        Game.Until(() =>
        {
            bool done = false;
            m_shop.OnServer(client => done = isDone(client));
            return done;
        }, "the server's work");
        // Had the profile been replaced by now, the link would have gone earlier than meant, and
        // the wait below would prove nothing.
        Assert.Same(before, Player);
        // The link goes before the delay is lifted. The other way round, the answer that was held
        // back could still arrive over the old link.
        Game.Server.Game.DropAll();
        Game.Server.Misbehaviour.Delay = default;
        Game.Until(() => Player != before, "the account");
    }
}
