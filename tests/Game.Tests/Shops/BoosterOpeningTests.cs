/*
 * Plays the opening of card packets as a player would, with pointer and keys, against a ShopGame
 * and its server. Enter starts the game with given packets and opens the page; then a packet goes
 * to the altar, its cards are dealt, turned and sent away, and the altar returns to IDLE. Tests
 * follow that path through Altar.State, the cards in the scene and the profile's packet count, and
 * disturb it with haste, leaving, a lost link or late answers. The helpers at the end wait for
 * conditions, since answers and animations take a varying number of frames.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Bars;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Collections;
using Corvane.ZEP.Core.Texts;
using Corvane.ZEP.Games.ShopPublicProtocol;
using Corvane.ZEP.Ladders;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Questing;
using Corvane.ZEP.Rewarding;
using Corvane.ZEP.Shops;
using static Corvane.ZEP.Shops.OpenBoosterAnimationController;

namespace Game.Tests.Shops;

public sealed class BoosterOpeningTests : IDisposable
{
    /// <summary>
    /// Set by Enter, or by a test that builds the ShopGame itself; helpers and Dispose rely on that
    /// having happened.
    /// </summary>
    private ShopGame m_game = null!;
    private OpenBoosterUI m_ui = null!;

    public void Dispose() => m_game.Dispose();

    /// <summary>
    /// Looked up anew at each use. Single also makes a test fail if there is no altar or a second
    /// one.
    /// </summary>
    private static OpenBoosterAnimationController Altar => Scene.All<OpenBoosterAnimationController>().Single();

    private static List<BoosterCard> Cards => [.. Scene.All<BoosterCard>()];

    /// <summary>
    /// Sorted by sibling index, so that a position in the list stands for a place in the row
    /// whatever order the scene search gives.
    /// </summary>
    private static List<BoosterPile> Piles => [.. Scene.All<BoosterPile>().OrderBy(p => p.Transform.Index)];

    private void Enter(params uint[] boosters) => Enter(true, boosters);

    /// <summary>
    /// Each number is one packet of that kind, and equal kinds share a pile: 1, 2, 2 means three
    /// packets in two piles. It starts from the main menu and lets the page settle for 30 frames.
    /// </summary>
    private void Enter(bool knowsHints, params uint[] boosters)
    {
        m_game = new(new() { BoosterUUID = { boosters } }, knowsHints);
        m_game.Game.Click(Scene.All<Button>().First(b => b.Name == "boosterButton"));
        m_ui = m_game.Game.See<OpenBoosterUI>(UIMenu.Shop_ShopOpenBoostersUI);
        m_game.Bench.Frames(30);
    }

    [Fact]
    public void A_packet_is_dragged_tickled_and_its_cards_are_swept()
    {
        Enter(1, 2, 2, 3, 4, 5);
        m_game.Picture("opening-idle");
        // Copied before the opening, because the profile gains the cards and could no longer tell
        // which of them are new.
        var before = ZepMain.PlayerProfile!.OwnedTradingCards.Select(c => c.Id).ToHashSet();
        // Six packets make five piles, the highest kind first, so Piles[3] is the pile of kind 2,
        // which holds two.
        Assert.Equal("5 4 3 2 1", string.Join(" ", Piles.Select(p => p.BoosterId.Value)));
        var pile = Piles[3];
        var (from, to) = (ShopGame.At(pile), ShopGame.At(Scene.All<RectTransform>().First(t => t.Name == "altarTransform")));
        m_game.Bench.Press(from.X, from.Y);
        // Moves in tenths of the way with frames between, so that the page sees a drag rather than
        // a jump; step 10 lands exactly on the altar.
        for (int i = 1; i <= 10; i++)
        {
            m_game.Bench.Move(from.X + (to.X - from.X) * i / 10, from.Y + (to.Y - from.Y) * i / 10);
            m_game.Bench.Frames(3);
        }
        Assert.Equal(OpenBoosterState.DRAG, Altar.State);
        m_game.Picture("opening-drag");
        m_game.Bench.Release();
        m_game.Bench.Frames(40);
        Assert.Equal(OpenBoosterState.DROP, Altar.State);
        m_game.Picture("opening-drop");
        // The state is checked before any frame passes: the click itself advances it, and the
        // frames afterwards serve the animation and the picture.
        foreach (var state in new[] { OpenBoosterState.CLICK_1, OpenBoosterState.CLICK_2, OpenBoosterState.CLICK_3 })
        {
            m_game.Bench.Press(to.X, to.Y);
            m_game.Bench.Release();
            Assert.Equal(state, Altar.State);
            m_game.Bench.Frames(40);
            m_game.Picture($"opening-{state}");
        }
        WaitForCards();
        m_game.Picture("cards-dealt");

        // From beside the first card across all but the last, so quickly that no frame sees some of them under the pointer.
        var (first, last) = (ShopGame.At(Cards[0]), ShopGame.At(Cards[^1]));
        m_game.Bench.Press(first.X - 130, first.Y);
        foreach (float x in new[] { first.X - 130, first.X - 100, last.X - 140 })
        {
            m_game.Bench.Move(x, first.Y);
            m_game.Bench.Frames();
        }
        m_game.Bench.Release();
        // The pointer stopped 140 short of the last card. Those in the middle were never under it
        // in a frame, so they are turned by the path between two positions.
        Assert.Equal([true, true, true, true, false], Cards.Select(c => c.IsRevealed));
        m_game.Bench.Frames(120);
        m_game.Picture("cards-swept");
        // One card is still face down, so a press beside the cards must not end the opening.
        Press(new(683, 100));
        Assert.NotNull(m_ui.Booster.GetBoosterObj);
        Press(last);
        m_game.Bench.Frames(90);
        Assert.All(Cards, c => Assert.True(c.IsRevealed));
        m_game.Picture("cards-turned");
        // The card under the pointer explains its words.
        foreach (var (i, card) in Cards.Index())
        {
            m_game.Bench.Move(ShopGame.At(card).X, first.Y);
            m_game.Bench.Frames(40);
            m_game.Picture($"cards-read-{i}");
            // Exactly one tooltip exists, and it belongs to this card; the one of the previous
            // card has to be gone by now.
            Assert.Equal(card.CardView, Assert.Single(Scene.All<CardCapacitiesTooltipUI>()).CardView);
            Assert.All(Scene.All<CardCapacityUI>(), row =>
            {
                // The rows are centred on the card within 5 pixels and lie above it, as Y grows
                // downwards.
                Assert.InRange(ShopGame.At(row).X - ShopGame.At(card).X, -5, 5);
                Assert.True(ShopGame.At(row).Y < ShopGame.At(card).Y);
            });
        }
        // The right button sends nothing away.
        m_game.Bench.Frames(120);
        m_game.Bench.Press(last.X, last.Y, 1);
        m_game.Bench.Release(1);
        m_game.Bench.Frames(300);
        Assert.NotNull(m_ui.Booster.GetBoosterObj);
        // NotEqual on two booleans means one or the other: a card was owned before or is marked as
        // new, but not both.
        Assert.All(Cards, c => Assert.NotEqual(before.Contains(c.CardView!.TradingCard!.Id), ZepMain.PlayerProfile!.NewCards.Contains(c.CardView.TradingCard.Id)));
        Assert.NotEmpty(ZepMain.PlayerProfile.NewCards);
        EndOpening();
        // One of six packets is used up. Kind 2 had two, so its pile remains and there are still
        // five.
        Assert.Equal((OpenBoosterState.IDLE, 5), (Altar.State, ZepMain.PlayerProfile!.TotalBoosters));
        Assert.Equal(5, Piles.Count);
        m_game.Picture("opening-over");

        // In the collection they are marked.
        m_game.Bench.Key(Key.Escape);
        m_game.Game.Click(m_game.Game.See<MainMenuUI>(UIMenu.MainMenuUI), "collectionButton");
        var collection = m_game.Game.See<CardCollectionUI_Mobile>(UIMenu.CardCollectionUI);
        // Turns at most 20 pages in search of a mark; the assertion after the loop fails if none
        // was found.
        for (int page = 0; page < 20 && !GameBench.Has(collection, "newDummy"); page++)
        {
            m_game.Bench.Frames(60);
            m_game.Game.Click(collection, "arrowRightButton");
        }
        m_game.Bench.Frames(60);
        Assert.True(GameBench.Has(collection, "newDummy"));
        m_game.Picture("opening-collection");
    }

    [Fact]
    public void Who_leaves_while_a_packet_flies_to_the_altar_keeps_it()
    {
        Enter(1, 1);
        m_game.Bench.Key(Key.Return);
        // Long enough for the packet to have left its pile, too short for it to be opened.
        m_game.Bench.Frames(14);
        m_game.Bench.Key(Key.Escape);
        m_game.Game.See<MainMenuUI>(UIMenu.MainMenuUI);
        m_game.Bench.Frames(120);
        // Both packets are still owned, and the quest display, which must not stay frozen after
        // the page is left, is free.
        Assert.Equal((2, false), (ZepMain.PlayerProfile!.TotalBoosters, ZepMain.QuestManagerUI.Freezed));
    }

    /// <summary>Nobody would see their cards.</summary>
    [Fact]
    public void No_packet_opens_behind_a_reward()
    {
        Enter(1, 1, 1, 1, 1, 1);
        // A held key would go on opening packet after packet, so the count would fall below 5 if
        // the reward didn't stop it.
        m_game.Bench.Hold(Key.Return);
        m_game.Game.Until(static () => ZepMain.PlayerProfile!.TotalBoosters == 5, "the first packet");
        GameSingleton.Instance.Run(new RewardWindow(CanvasLevel.Middle).Show(EndOfGamesHelper.CreateEndOfGameGains(new() { Zubels = 5 }), EndFight.Win, panels: 1));
        m_game.Game.See<RewardUI>(UIMenu.RewardUI);
        m_game.Bench.Frames(1200);
        m_game.Bench.Hold(Key.Return, held: false);
        Assert.Equal(5u, (uint)ZepMain.PlayerProfile!.TotalBoosters);
    }

    [Fact]
    public void A_double_click_opens_a_packet()
    {
        Enter(1, 1);
        var pile = ShopGame.At(Piles[0]);
        // Two presses 30 frames apart are two single clicks and start nothing; 5 frames apart, as
        // below, they are a double click.
        Press(pile);
        m_game.Bench.Frames(30);
        Press(pile);
        m_game.Bench.Frames(30);
        Assert.Equal(OpenBoosterState.IDLE, Altar.State);
        Press(pile);
        m_game.Bench.Frames(5);
        Press(pile);
        // A third press right behind the double click must not cost the second packet: one of two
        // remains.
        Press(pile);
        WaitForCards();
        Assert.Equal(1, ZepMain.PlayerProfile!.TotalBoosters);

        // The last card is seen, however hastily it was turned, and then goes by a press on any of them.
        foreach (var card in Cards)
            Press(ShopGame.At(card));
        m_game.Game.Until(() => Says("UI_SHOP_CARDS_LEFT", 0), "the last card");
        // Comes as soon as the last card is turned and must be ignored. The same press 200 frames
        // later sends the cards away.
        Press(ShopGame.At(Cards[0]));
        m_game.Bench.Frames(200);
        Assert.NotNull(m_ui.Booster.GetBoosterObj);
        Assert.NotEmpty(NewMarks());
        Press(ShopGame.At(Cards[0]));
        // Caught in the middle of the burning: the packet object still exists, but the marks have
        // to have faded along with their cards.
        m_game.Bench.Frames(87);
        m_game.Picture("cards-burnt");
        Assert.NotNull(m_ui.Booster.GetBoosterObj);
        Assert.All(NewMarks(), static m => Assert.InRange(CanvasGroup.Over(m.SceneObject)!.TotalAlpha, 0, 0.3f));
        m_game.Game.Until(() => m_ui.Booster.GetBoosterObj == null, "the end of the packet");

        // The views are used again, and their marks are gone.
        m_game.Bench.Frames(5);
        m_game.Bench.Key(Key.Return);
        WaitForCards();
        Assert.Empty(NewMarks());

        // Finds the marks by their translated word, so it doesn't depend on how the card view is
        // built.
        static List<Text> NewMarks() => [.. Scene.All<Text>().Where(static t => t.Value == GameSingleton.GetText("CARD_NEW"))];
    }

    /// <summary>The first press of each packet brings it, then its cards are turned, and then they go.</summary>
    [Fact]
    public void Many_packets_are_opened_by_presses_at_one_place()
    {
        Enter(1, 3, 3, 3);
        var table = ShopGame.At(Scene.All<RectTransform>().First(static t => t.Name == "altarTransform"));
        // One place serves for three different things, so it must not lie on a card, which would
        // turn that card alone.
        table.Y = 610; // below the cards
        for (int packet = 0; packet < 3; packet++)
        {
            Press(table);
            WaitForCards();
            Press(table);
            // The text tells that the cards are turned; a press before that would not yet send
            // them away.
            m_game.Game.Until(() => Says("UI_SHOP_CARDS_DONE"), "all cards");
            Press(table);
            m_game.Game.Until(() => Altar.State == OpenBoosterState.IDLE, "the next packet");
            m_game.Bench.Frames(30);
            m_game.Picture($"opening-next-{packet}");
            // Of the kind that was opened last.
            Assert.Equal(3 - packet, ZepMain.PlayerProfile!.TotalBoosters);
        }
        // Four packets less three leaves one. That it is of kind 3 shows that the single 1 and two
        // of the 3s were opened.
        Assert.Equal(3u, Piles.Single().BoosterId.Value);
    }

    [Fact]
    public void The_collection_leads_back_to_the_packets_and_the_shop_is_near()
    {
        Enter(1);
        m_game.Game.Click(m_ui, "collectionButton");
        m_game.Game.See<CardCollectionUI_Mobile>(UIMenu.CardCollectionUI);
        Assert.False(Scene.All<CurrencyCountUI>().Single().Hide);
        // Escape leads back to the packets, where the visit to the collection began, and not to
        // the main menu.
        m_game.Bench.Key(Key.Escape);
        // The field is set again so that the click below goes to the page that is now open.
        m_ui = m_game.Game.See<OpenBoosterUI>(UIMenu.Shop_ShopOpenBoostersUI);
        Assert.Single(Piles);
        m_game.Game.Click(m_ui, "shopButton");
        m_game.Game.See<BoosterUI>(UIMenu.Shop_ShopBoosterPurchaseUI);
    }

    /// <summary>Pressed too often, the key opens no second packet; it turns the cards and lets them go.</summary>
    [Fact]
    public void The_key_does_it_all()
    {
        Enter(3, 3);
        for (int i = 0; i < 4; i++)
        {
            m_game.Bench.Key(Key.Return);
            m_game.Bench.Frames(4);
        }
        WaitForCards();
        Assert.Equal(1, ZepMain.PlayerProfile!.TotalBoosters);
        m_game.Bench.Key(Key.Return);
        m_game.Bench.Frames(200);
        Assert.All(Cards, c => Assert.True(c.IsRevealed));
        m_game.Picture("cards-rare");
        // While destruction is locked, the press that would send the turned cards away does
        // nothing, and five remain.
        m_ui.LockDestruction = true;
        m_game.Bench.Key(Key.Return);
        m_game.Bench.Frames(200);
        Assert.Equal(5, Cards.Count);
        m_ui.LockDestruction = false;
        m_game.Bench.Key(Key.Return);
        m_game.Game.Until(() => Altar.State == OpenBoosterState.IDLE, "the end of the opening");

        // After the last packet there is nothing to do here, and he is told where the next press leads.
        m_game.Bench.Key(Key.Return);
        WaitForCards();
        // Turns the cards of the last packet. After WaitForEnd one more press sends them off and
        // leads to the menu.
        m_game.Bench.Key(Key.Return);
        WaitForEnd();
        m_game.Picture("cards-last");
        m_game.Bench.Key(Key.Return);
        m_game.Game.See<MainMenuUI>(UIMenu.MainMenuUI);
    }

    /// <summary>There is no way back either, and nobody misses his best moment.</summary>
    [Fact]
    public void Escape_turns_the_cards_and_leaves_only_when_they_have_gone()
    {
        Enter(3, 3);
        for (int i = 0; i < 4; i++)
        {
            m_game.Bench.Key(Key.Return);
            m_game.Bench.Frames(4);
        }
        // Must not leave the page, since the packet is already being opened; the cards still
        // arrive.
        m_game.Bench.Key(Key.Escape); // they are on their way
        WaitForCards();
        m_game.Bench.Key(Key.Escape);
        m_game.Bench.Frames(200);
        Assert.All(Cards, static c => Assert.True(c.IsRevealed));
        // With the cards turned, Escape first sends them away. Only the next one, with the altar
        // at IDLE, leaves the page.
        m_game.Bench.Key(Key.Escape);
        m_game.Game.Until(() => Altar.State == OpenBoosterState.IDLE, "the end of the opening");
        m_game.Bench.Key(Key.Escape);
        m_game.Game.See<MainMenuUI>(UIMenu.MainMenuUI);
    }

    /// <summary>Presses that were meant for the packet, for the cards' backs or for nothing at all send no card away that he can't have seen.</summary>
    [Theory]
    [InlineData(1, 0.3, false)]
    [InlineData(1, 0.7, true)]
    [InlineData(2, 1, false)]
    [InlineData(3, 0.6, true)]
    [InlineData(3, 1.5, false)]
    public void A_hasty_hand_sees_its_last_cards(int presses, double pause, bool isOnCards)
    {
        // Bounds in seconds from the last card's turning to its going: time enough to look at it,
        // but no endless wait.
        const double A_LOOK = 2.3, A_FEW_MOMENTS = 4;
        Enter(1);
        double opened = 0, gone = 0;
        // Overwritten with each card turned, so in the end it holds the time of the last one.
        m_ui.OnCardRevealed += _ => opened = Clock.Now;
        var at = ShopGame.At(Piles[0]);
        Press(at);
        m_game.Bench.Frames(3);
        Press(at);
        if (isOnCards)
            at = new(683, 360);
        // Bursts of presses with a pause between them, repeated until gone gets a time.
        for (double next = Clock.Now + pause; gone == 0;)
        {
            // next doesn't change within a burst, so once it is due the full number of presses
            // follows, 4 frames apart.
            for (int i = 0; i < presses && Clock.Now >= next; i++)
            {
                Press(at);
                m_game.Bench.Frames(4);
            }
            // The pause counts from the end of a burst; while none is due, the time stays as it
            // was.
            next = Clock.Now >= next ? Clock.Now + pause : next;
            m_game.Bench.Frames();
            // Five cards without the hint below them is the moment at which they begin to go.
            if (Cards.Count == 5 && !GameBench.Has(m_ui, "cardsHint"))
                gone = Clock.Now;
        }
        Assert.All(Cards, static c => Assert.True(c.IsRevealed));
        // The press that sends them off may come up to a pause late, so the pause widens the upper
        // bound: 0.7 allows 2.3 to 4.7.
        Assert.InRange(gone - opened, A_LOOK, A_FEW_MOMENTS + pause);
    }

    /// <summary>The menu comes by itself, and whatever lies under the hand that still presses the cards isn't meant.</summary>
    [Fact]
    public void Presses_for_the_last_cards_press_nothing_in_the_menu_that_follows()
    {
        m_game = new(new() { BoosterUUID = { 1 } });
        // Taken while the main menu is still showing, which is why the game is started here
        // without Enter: the presses must hit the spot where this button will be again.
        var hand = ShopGame.At(Scene.All<Button>().First(static b => b.Name == "collectionButton"));
        m_game.Game.Click(Scene.All<Button>().First(static b => b.Name == "boosterButton"));
        m_ui = m_game.Game.See<OpenBoosterUI>(UIMenu.Shop_ShopOpenBoostersUI);
        m_game.Bench.Key(Key.Return);
        WaitForCards();
        m_game.Bench.Key(Key.Return);
        WaitForEnd();
        MainMenuUI? menu = null;
        // Counts the rounds that find the menu idle and ends at the third, so at least two presses
        // fall on a menu that already stands there.
        for (int after = 0; after < 3; after += menu != null && menu.CurrentState == AnimatedMenu.State.IDLE ? 1 : 0)
        {
            Press(hand);
            m_game.Bench.Frames(25);
            menu = UICreator.Instance.GetUI<MainMenuUI>(UIMenu.MainMenuUI);
        }
        Assert.True(menu!.IsOpen);
        m_game.Picture("opening-last");

        // Once he has seen the menu, and what is new there, the same place works.
        m_game.Bench.Frames(150);
        // Closes the quests that the menu may present, at most 20, as they would come between the
        // press and the button.
        for (int i = 0; i < 20 && Scene.All<QuestUI>().Any(); i++)
        {
            m_game.Bench.Key(Key.Return);
            m_game.Bench.Frames(40);
        }
        Press(hand);
        m_game.Game.See<CardCollectionUI_Mobile>(UIMenu.CardCollectionUI);
    }

    /// <summary>The page leaves by itself while he is on his way to the button that does it.</summary>
    [Fact]
    public void Who_goes_back_when_the_menu_is_coming_opens_nothing_there()
    {
        Enter(1);
        m_game.Bench.Key(Key.Return);
        WaitForCards();
        m_game.Bench.Key(Key.Return);
        WaitForEnd();
        // Read on the packet page. In the main menu the same spot opens the ladder.
        var back = ShopGame.At(Scene.All<Button>().First(static b => b.Name == "returnButtonMobile"));
        m_game.Bench.Key(Key.Return);
        m_game.Game.Until(static () => UICreator.Instance.GetUI<MainMenuUI>(UIMenu.MainMenuUI).Is(out MainMenuUI? menu) && menu.CurrentState == AnimatedMenu.State.IDLE, "the menu");
        // The same press twice: right after the menu has come it must do nothing, and some 30
        // frames later it must work.
        foreach (bool isLate in new[] { false, true })
        {
            m_game.Bench.Move(back.X, back.Y);
            m_game.Bench.Frames();
            Press(back);
            m_game.Bench.Frames(30);
            Assert.Equal(isLate, UICreator.Instance.GetUI<LadderUI>(UIMenu.LadderUI) != null);
        }
    }

    /// <summary>It waits until the player has read about it.</summary>
    [Fact]
    public void The_first_infinite_card_is_explained()
    {
        // The hints count as unknown here, otherwise the explanation would not come.
        Enter(false, 1, 1);
        uint rare = GameSingleton.Instance.AllDisplayableTradingCards.First(c => c.CardData!.Rarity == CardRarity.Infinite).Id.Value;
        // Sent by the server directly, so that the cards are certain to be infinite and don't
        // depend on what a packet happens to contain.
        m_game.OnServer(client => client.Send(new BoosterContentEvent { BoosterType = 1, TradingCards = { rare, rare, rare, rare, rare } }));
        WaitForCards();
        m_game.Bench.Key(Key.Return);
        m_game.Game.Until(() => m_ui.LockDestruction, "the explanation");
        // The lock must outlast this wait: the explanation ends by a press and not by itself.
        m_game.Bench.Frames(200);
        m_game.Picture("cards-infinite");
        Assert.True(m_ui.LockDestruction);
        Press(new(683, 740));
        m_game.Game.Until(() => !m_ui.LockDestruction, "the end of the explanation");
        m_game.Bench.Frames(30);
        EndOpening();
        Assert.True(ZepMain.PlayerProfile!.IsTutorialBlockDone(TutorialBlock.FirstInfinite));
    }

    [Fact]
    public void The_ribbon_stays_with_the_rarest_card()
    {
        Enter(1, 1);
        var all = GameSingleton.Instance.AllDisplayableTradingCards;
        var rarest = all.First(static c => c.CardData!.Rarity == CardRarity.Ellundic);
        // Those with the most to explain, for the pictures.
        var golden = all.Where(static c => c.CardData!.Rarity == CardRarity.Gold && !c.Data!.IsFoil)
            .OrderByDescending(static c => c.CardDataAsset.Capacities.Count + c.CardDataAsset.LinkedCardCapacityDico.Count);
        // Handed to the page without the server, to fix the contents: one rarest card and four
        // golden ones, the five that WaitForCards expects.
        m_ui.DisplayBoosterContent([rarest, .. golden.Take(4)]);
        WaitForCards();
        // The rarest is turned first, so the ribbon gets four later chances to change to a lesser
        // card.
        foreach (var (i, card) in Cards.OrderByDescending(static c => c.Rarity).Index())
        {
            var at = ShopGame.At(card);
            m_game.Bench.Move(at.X, at.Y);
            Press(at);
            m_game.Bench.Frames(90);
            m_game.Picture($"cards-ribbon-{i}");
        }
        Assert.Equal(GameSingleton.GetText("UI_SHOP_RARE_Ellundic", i18n.DisplayedName(rarest.CardData!.Id)), GameBench.Find<Text>(m_ui, "ribbonText").Value);
    }

    [Fact]
    public void A_packet_that_is_dropped_beside_the_altar_goes_home()
    {
        Enter(1);
        var pile = ShopGame.At(Piles[0]);
        m_game.Bench.Press(pile.X, pile.Y);
        // Ten steps of 20 pixels sideways, ending 180 from the pile: enough to count as a drag,
        // but not near the altar.
        for (int x = 0; x < 200; x += 20)
        {
            m_game.Bench.Move(pile.X + x, pile.Y);
            m_game.Bench.Frames();
        }
        Assert.Equal(OpenBoosterState.DRAG, Altar.State);
        m_game.Bench.Release();
        m_game.Bench.Frames(30);
        Assert.Equal(OpenBoosterState.IDLE, Altar.State);
        // The packet is back in its pile, and no second one is left over from the drag.
        Assert.Single(Scene.All<BoosterAnimationController>());
    }

    /// <summary>The link goes while the packet opens. It is still there, or its cards are; the player can go on.</summary>
    [Fact]
    public void A_lost_link_loses_nothing()
    {
        Enter(1, 1, 1);
        // Counts copies, not kinds, so that duplicates in the packet still add to the sum.
        int before = ZepMain.PlayerProfile!.Cards.Values.Sum();
        m_game.Bench.Key(Key.Return);
        m_game.Game.Until(() => m_ui.IsWaiting, "the opening");
        m_game.Game.Server.Game.DropAll();
        // A new session brings a new profile object, so comparing with this one tells when it has
        // replaced the old.
        var profile = ZepMain.PlayerProfile;
        m_game.Game.Until(() => ZepMain.PlayerProfile != profile && ZepMain.PlayerProfile!.BalanceReceived && ZepMain.PlayerProfile.Cards.Count > 0, "the new session");
        m_game.Game.Until(() => !m_ui.IsWaiting, "an answer, or none");
        int packets = ZepMain.PlayerProfile!.TotalBoosters;
        // The server had opened the packet before the link went, or it hadn't; both outcomes are
        // allowed.
        Assert.InRange(packets, 2, 3);
        // Packets and cards must agree: with 2 packets left there are 5 more cards, with 3 left
        // there are none.
        Assert.Equal(before + (3 - packets) * 5, ZepMain.PlayerProfile.Cards.Values.Sum());
        m_game.Bench.Frames(60);
        // If the cards did come, they are turned and sent away first; if not, the altar is at IDLE
        // and the loop doesn't run.
        for (int i = 0; Altar.State != OpenBoosterState.IDLE && i < 5; i++)
        {
            m_game.Bench.Key(Key.Return);
            m_game.Bench.Frames(200);
        }
        Assert.Equal(OpenBoosterState.IDLE, Altar.State);
        Assert.Single(Piles);
    }

    [Fact]
    public void An_answer_that_comes_late_is_still_shown()
    {
        Enter(1, 1);
        // While the server is held no answer can come, so IsWaiting ends by the page's own time
        // limit.
        using (m_game.Game.HoldServer())
        {
            m_game.Bench.Key(Key.Return);
            m_game.Game.Until(() => m_ui.IsWaiting, "the opening");
            m_game.Game.Until(() => !m_ui.IsWaiting, "the end of patience");
        }
        Assert.Equal(OpenBoosterState.IDLE, Altar.State);
        m_game.Bench.Frames(30);
        m_game.Picture("opening-lost");
        // Giving up must not block the page: the key still brings cards.
        m_game.Bench.Key(Key.Return);
        WaitForCards();
    }

    /// <summary>The next packet, which is on its way by then, stays shut.</summary>
    [Fact]
    public void An_answer_that_comes_late_opens_no_other_packet()
    {
        Enter(1, 1);
        m_game.Bench.Key(Key.Return);
        Assert.Equal(OpenBoosterState.DRAG, Altar.State);
        // Plays the late answer while the new packet is still on its way to the altar and nothing
        // has been asked for it.
        m_ui.DisplayBoosterContent([.. GameSingleton.Instance.AllDisplayableTradingCards.Take(5)]);
        WaitForCards();
        Assert.False(m_ui.IsWaiting);
        // The cards shown cost nothing here: both packets are still owned.
        Assert.Equal(2, ZepMain.PlayerProfile!.TotalBoosters);
        m_game.Bench.Key(Key.Return);
        m_game.Bench.Frames(200);
        m_game.Bench.Key(Key.Return);
        m_game.Game.Until(() => Altar.State == OpenBoosterState.IDLE, "the end of the opening");
    }

    [Fact]
    public void What_is_told_twice_is_shown_once()
    {
        Enter(1);
        // Doubles the message with the packet's contents and passes the others on once.
        m_game.Game.Server.Misbehaviour.Stranger = static m => m is BoosterContentEvent ? [new(m), new(m)] : [new(m)];
        m_game.Bench.Key(Key.Return);
        WaitForCards();
        // Five are still to be turned, so the second message neither dealt more cards nor turned
        // the first ones.
        Assert.True(Says("UI_SHOP_CARDS_LEFT", 5));
    }

    /// <summary>
    /// Presses and releases with no frame between; waiting for the effect is left to the caller.
    /// </summary>
    private void Press(System.Numerics.Vector2 at)
    {
        m_game.Bench.Press(at.X, at.Y);
        m_game.Bench.Release();
    }

    /// <summary>
    /// Looks for the exact translated text with its values filled in, and in visible objects only,
    /// as a hidden hint may keep its old words.
    /// </summary>
    private static bool Says(string key, params object[] values) => Scene.All<Text>().Any(t => t.SceneObject.ActiveInScene && t.Value == GameSingleton.GetText(key, values));

    /// <summary>
    /// Waits for exactly five cards and then for the dealing to finish, so that positions read
    /// afterwards hold still.
    /// </summary>
    private void WaitForCards()
    {
        m_game.Game.Until(() => Cards.Count == 5, "the cards");
        m_game.Bench.Frames(90);
    }

    /// <summary>Until the next press leads to the menu.</summary>
    private void WaitForEnd() => m_game.Game.Until(static () => Says("UI_SHOP_CARDS_LAST"), "the end of the last packet");

    /// <summary>
    /// Expects the cards to be turned already; otherwise the press would not send them away and the
    /// wait would fail.
    /// </summary>
    private void EndOpening()
    {
        Press(new(683, 740));
        m_game.Game.Until(() => m_ui.Booster.GetBoosterObj == null, "the end of the cards");
        m_game.Bench.Frames(5);
    }
}
