/*
 * Drives the card collection with clicks and keys and checks the windows against the player's
 * data. A test first calls Enter, or SignIn and then Open, which sets the page that Zoom, All and
 * Look depend on. Look turns to a card and opens its window, where cards are made, recycled or
 * taught. Changes that pass through the server take some frames and are awaited with Until. Show
 * leaves a picture between the steps if a folder is given, and otherwise returns at once.
 */
using System.Numerics;
using com.corvane.zep.data;
using Corvane.ZEP.Cards;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Collections;
using Corvane.ZEP.Core.Texts;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Network;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using Corvane.ZEP.Profiles;
using Corvane.ZEP.Rewarding;

namespace Game.Tests.Collections;

/// <summary>The collection as a player uses it. With ZEP_PICTURES it leaves a picture of each screen in that folder.</summary>
public sealed class CollectionPageTests : IDisposable
{
    /// <summary>
    /// Null if the variable isn't set. Then Begin makes no graphics and Show does nothing.
    /// </summary>
    private static readonly string? s_pictures = Environment.GetEnvironmentVariable("ZEP_PICTURES");

    /// <summary>
    /// Not readonly, because the test of window shapes puts a bench of another size in its place.
    /// </summary>
    private GameBench m_game = Begin(1366, 768);
    /// <summary>
    /// Set by Open. Before that, Zoom, All and Look have no page to work on.
    /// </summary>
    private CardCollectionUI_Mobile m_page = null!;

    private static PlayerProfile Player => ZepMain.PlayerProfile!;

    private CollectionCardZoomPopupUI Zoom => m_page.CardZoomPopup;

    public void Dispose() => m_game.Dispose();

    [Fact]
    public void Filters_narrow_the_pages_together()
    {
        Enter();
        Show("collection");
        m_game.Click(m_page, "godDropDown");
        Show("collection-gods");
        m_game.Click(m_page, "godDropDown");
        // The filter starts switched on, so this click takes the creatures out. Together with the
        // cost, only cards that cost 3 and are no Summon remain.
        m_game.Click(m_page, "creatureFilter");
        m_game.Click(All<CardCostFilterRadio>()[3]);
        Assert.All(m_page.FilteredCards, static c => Assert.Equal((3, false), (c.CardData!.CostAP, c.CardType == CardType.Summon)));
        m_game.Click(m_page, "moreButton");
        Show("collection-more");
        // The sign stands for changes in the panel behind this button. The filters used so far lie
        // outside it and don't count.
        Assert.False(GameBench.Has(m_page, "moreSign"));
        m_game.Click(m_page, "foilCardFilter");
        Assert.NotEmpty(m_page.FilteredCards);
        Assert.DoesNotContain(m_page.FilteredCards, static c => c.Data!.IsFoil);
        // Foils are already out; with the others gone too, nothing is left to show.
        m_game.Click(m_page, "nonFoilCardFilter");
        Assert.Empty(m_page.FilteredCards);
        Show("collection-nothing");
        // Closes the panel only. Its two filters still hold, and now that they can't be seen the
        // sign must tell of them.
        m_game.Bench.Key(Key.Escape);
        Assert.Equal((false, true), (GameBench.Has(m_page, "foilCardFilter"), GameBench.Has(m_page, "moreSign")));
        m_game.Click(m_page, "moreButton");
        // Both are switched on again, so no change is left and the sign must go.
        m_game.Click(m_page, "foilCardFilter");
        m_game.Click(m_page, "nonFoilCardFilter");
        Assert.False(GameBench.Has(m_page, "moreSign"));
        m_game.Bench.Key(Key.Escape);
        // Whoever empties the search wants to write something else.
        m_game.Click(m_page, "researchField");
        m_game.Bench.Type("fox");
        m_game.Click(m_page, "resetButton");
        // Typed without a click on the field: the reset has to leave it empty and still taking
        // keys. Had the text stayed, the value would be "foxowl".
        m_game.Bench.Type("owl");
        Assert.Equal("owl", GameBench.Find<SearchField>(m_page, "researchField").InputField.Value);
        m_game.Bench.Key(Key.Escape);
        m_game.Click(m_game.See<CollectionMenuUI>(UIMenu.CollectionMenuUI), "returnButton");
        m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
        Assert.Null(UICreator.Instance.GetUI<CollectionMenuUI>(UIMenu.CollectionMenuUI));
    }

    [Fact]
    public void It_can_be_read_in_every_language_and_window()
    {
        Enter();
        // The layout of three lines is also written to the player's preferences. The next press of
        // this button takes it back before the languages are tried.
        m_game.Click(m_page, "switchCardListNbLinesButton");
        Assert.Equal((3, true), (m_page.CardList.NbLines, PlayerPreferences.CollectionCardListFullMode));
        Show("collection-lines");
        m_game.Click(m_page, "switchCardListNbLinesButton");
        foreach (string language in new[] { "FR", "RU", "ES", "BR" })
        {
            GameSingleton.Instance.ChangeLanguage(language);
            // The change of language isn't done when the call returns, so the test waits for the
            // new code before it opens anything.
            m_game.Until(() => GameSingleton.Instance.Language!.Code == language);
            m_game.Bench.Frames(5);
            m_game.Click(m_page, "moreButton");
            Show($"collection-{language}");
            m_game.Click(m_page, "moreButton");
            Look(m_page.FilteredCards.First(static c => c.CardType == CardType.Summon));
            Show($"card-zoom-{language}");
            m_game.Click(Zoom, "closeButton");
            m_game.Until(() => Zoom.CurrentState == AnimatedMenu.State.NONE);
        }
    }

    [Theory]
    [InlineData(1024, 768)]
    [InlineData(1920, 800)]
    [InlineData(800, 600)]
    public void It_fits_into_windows_of_other_shapes(int width, int height)
    {
        // A bench of the usual size has already been made with the field. It must end before
        // another begins; Dispose then clears up the new one.
        m_game.Dispose();
        m_game = Begin(width, height);
        Enter();
        Show($"collection-{width}");
        // A preset card is left out, since its window may lack the two buttons that are measured
        // below.
        Look(m_page.FilteredCards.First(static c => c.CardType == CardType.Summon && !ZepMain.DeckConfiguration!.Cards!.PresetTradingCards.Contains(c.Id)));
        Show($"card-zoom-{width}");
        foreach (string part in new[] { "closeButton", "craftButton", "recyclableButton", "copy0" })
            Assert.True(IsInside(GameBench.Find<RectTransform>(Zoom, part), width, height), part);
        m_game.Click(Zoom, "closeButton");
        m_game.Until(() => Zoom.CurrentState == AnimatedMenu.State.NONE);
        foreach (string part in new[] { "researchField", "moreButton", "arrowRightButton", "switchCardListNbLinesButton" })
            Assert.True(IsInside(GameBench.Find<RectTransform>(m_page, part), width, height), part);
        // Corner 0 lies on the left and corner 2 on the right. One part ends before the next
        // begins if its corner 2 is not beyond the other's corner 0.
        var (more, search) = (Corners(GameBench.Find<RectTransform>(m_page, "moreButton")), Corners(GameBench.Find<RectTransform>(m_page, "researchField")));
        Assert.True(more[2].X <= search[0].X, "the search lies over the filters");
        var album = Corners((RectTransform)m_game.See<CollectionMenuUI>(UIMenu.CollectionMenuUI).OfferingButton.Transform);
        Assert.True(album[2].X <= Corners((RectTransform)UICreator.Instance.TopUI!.CurrencyCount.Transform)[0].X, "the purse lies over the tabs");
    }

    [Fact]
    public void A_card_is_made_and_recycled()
    {
        Enter();
        GameBench.Command("player/setFragment 9000");
        m_game.Until(() => Player.Fragments == 9000);
        var rules = new CollectionRules(ZepMain.DeckConfiguration!.Cards!, Player);
        // The card must be one the player lacks and may make, so that the copies can be counted
        // from zero.
        var card = m_page.FilteredCards.First(c => Player.GetCardCount(c.Id) == 0 && !c.Data!.IsFoil && rules.CanBeCrafted(c.Data) == CraftAvailability.Ok);
        int price = ZepMain.DeckConfiguration.GetBuyingPrice(card.CardData!.Rarity, foil: false), gain = ZepMain.DeckConfiguration.GetSellingPrice(card.CardData.Rarity, foil: false);
        int most = ZepMain.DeckConfiguration.GetMaxPerDeck(card.CardData.Rarity);
        Look(card);
        Show("card-zoom-missing");
        for (int i = 1; i <= most; i++)
        {
            m_game.Click(Zoom, "craftButton");
            Answer("buttonSure");
            // Both the copies and the fragments must agree after each step: at a price of 100, the
            // second copy leaves 8800.
            m_game.Until(() => Player.GetCardCount(card.Id) == i && Player.Fragments == 9000 - price * i, $"copy {i}");
            m_game.Bench.Frames(30);
        }
        Assert.Equal($"x{most}", GameBench.Find<Text>(Zoom, "cardCountText").Value);
        // With as many copies as a deck may hold, no more can be made, though there may be
        // fragments left.
        Assert.False(Zoom.CraftButton.IsInteractable);
        Show("card-zoom-made");
        m_game.Click(Zoom, "recyclableButton");
        var question = All<RecycleConfirmationUI>()[0];
        m_game.Until(() => question.CurrentState == AnimatedMenu.State.IDLE);
        Show("card-recycle");
        m_game.Click(question, "confirm");
        // One copy goes and its selling price comes back. With three copies bought at 100 and sold
        // at 25, 8725 fragments remain.
        m_game.Until(() => Player.GetCardCount(card.Id) == most - 1 && Player.Fragments == 9000 - price * most + gain);
        m_game.Bench.Frames(40);
        m_game.Click(Zoom, "recyclableButton");
        m_game.Until(() => question.CurrentState == AnimatedMenu.State.IDLE);
        m_game.Bench.Key(Key.Return); // no key gives a card away
        m_game.Until(() => question.CurrentState == AnimatedMenu.State.NONE);
        m_game.Bench.Frames(40);
        // The question has closed, but the count is the same as after the first recycling.
        Assert.Equal(most - 1, Player.GetCardCount(card.Id));
        // Escape closes the card's window and must not reach the page behind it.
        m_game.Bench.Key(Key.Escape);
        m_game.Until(() => Zoom.CurrentState == AnimatedMenu.State.NONE);
        Assert.True(m_page.IsOpen);
    }

    [Fact]
    public void A_card_explains_itself_under_the_pointer()
    {
        Enter();
        // More than one capacity, so that several explanations have to appear together.
        var card = m_page.FilteredCards.First(static c => c.CardType == CardType.Summon && c.CardDataAsset.Capacities.Count > 1);
        Look(card);
        var text = Corners(GameBench.Find<RectTransform>(Zoom, "descriptionBox"));
        // The middle of the description box. Resting the pointer there brings up the explanations.
        m_game.Bench.Move((text[0].X + text[2].X) / 2, (text[0].Y + text[2].Y) / 2);
        m_game.Bench.Frames(60);
        // One box for each capacity and one for each linked entry: two capacities and one link
        // make three. Hidden boxes are found as well, so only active ones count.
        Assert.Equal(card.CardDataAsset.Capacities.Count + card.CardDataAsset.LinkedCardCapacityDico.Count, All<CardCapacityUI>().Count(static r => r.SceneObject.ActiveInScene));
        Show("card-preview", keepPointer: true);
        m_game.Bench.Move(5, 5);
        m_game.Bench.Frames(60);
        // Boxes may stay active after the pointer has left, so it is their opacity that must be
        // zero.
        Assert.All(All<CardCapacityUI>().Where(static r => r.SceneObject.ActiveInScene), static r => Assert.Equal(0, r.CanvasGroup.Alpha));
    }

    [Fact]
    public void An_infinite_card_tells_that_it_grows()
    {
        Enter();
        Look(m_page.FilteredCards.First(static c => c.CardData!.Rarity == CardRarity.Infinite));
        var text = Corners(GameBench.Find<RectTransform>(Zoom, "descriptionBox"));
        m_game.Bench.Move((text[0].X + text[2].X) / 2, (text[0].Y + text[2].Y) / 2);
        m_game.Bench.Frames(60);
        Show("card-infinite", keepPointer: true);
        // Searched in the whole scene, not only below the page as All does.
        Assert.Contains(Scene.All<Text>(), static t => t.Value == GameSingleton.GetText("TOOLTIP_INFINITE_DESC"));
    }

    [Fact]
    public void What_the_server_refuses_is_told_and_costs_nothing()
    {
        Enter();
        // The client takes the player for rich; the server knows better.
        Player.SetFragments(9000, fromReward: false);
        var rules = new CollectionRules(ZepMain.DeckConfiguration!.Cards!, Player);
        // The rules read the client's figures, so Ok means only that the client lets him try.
        var card = m_page.FilteredCards.First(c => c.CardData!.Rarity == CardRarity.Gold && rules.CanBeCrafted(c.Data!) == CraftAvailability.Ok);
        int before = Player.GetCardCount(card.Id);
        Look(card);
        m_game.Click(Zoom, "craftButton");
        var question = m_game.See<PopupInfoUI>(UIMenu.PopupInfoUI);
        m_game.Click(question, "buttonSure");
        m_game.Click(question, "buttonSure"); // a second click, while the question closes
        m_game.Until(() => Scene.All<Text>().Any(static t => t.Value == GameSingleton.GetText("COLLECTION_REFUSED")), "the refusal");
        Assert.Equal(before, Player.GetCardCount(card.Id));
        // After a refusal the button has to work again, so that the player isn't stuck in this
        // window.
        Assert.True(Zoom.CraftButton.IsInteractable);
    }

    [Fact]
    public void Newcomers_are_shown_what_to_do_with_spare_copies()
    {
        m_game.SignIn();
        m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
        // Both lessons are marked as not done before the page opens, as it is on opening that the
        // hint is awaited.
        foreach (var block in new[] { TutorialBlock.Recycling, TutorialBlock.Crafting })
            GameBench.Command($"player/tutoBlock {(int)block} false");
        uint card = Player.Cards.Keys.First(c => GameSingleton.Instance.GetTradingCard(c)!.CardData!.Rarity == CardRarity.Common).Value;
        // Many copies of one common card push the value of the spare ones to the 40 that the next
        // step waits for.
        for (int i = 0; i < 8; i++)
            ZepMain.Connection!.Write(new CheatingAddCardToCollectionCmd { TradingCardId = card }, ZepServerConnection.PLAYER_SERVICE_ID);
        m_game.Until(() => RecycleHelper.TotalRecycleValue() >= 40 && !Player.IsTutorialBlockDone(TutorialBlock.Crafting));
        Open();
        Until(i18nTextKey.TUTO_STATE_RECYCLE);
        Show("collection-hint");
        // The lesson counts as done once the hint has been shown, before anything is recycled.
        Assert.True(Player.IsTutorialBlockDone(TutorialBlock.Recycling));
        m_game.Click(m_page, "autoRecycleButton");
        var window = All<AutoRecycleWindow>()[0];
        m_game.Until(() => window.CurrentState == AnimatedMenu.State.IDLE);
        m_game.Click(window, "recycleButton");
        Answer("buttonYes");
        Until(i18nTextKey.TUTO_STATE_CRAFT);
        Assert.True(Player.IsTutorialBlockDone(TutorialBlock.Crafting));
        m_game.Bench.Frames(90);
        Show("collection-craft-hint");

        // It points at a card that can be made at once, for one of the player's gods, and that opens at the first press.
        var lit = m_page.CardList.CurrentPage.First(s => s.CardView != null && s.Count == 0
            && (s.CardView.TradingCard!.CardData!.GodType == God.None || Player.IsGodUnlocked(s.CardView.TradingCard.CardData.GodType))
            && new CollectionRules(ZepMain.DeckConfiguration!.Cards!, Player).CanBeCrafted(s.CardView.TradingCard.Data!) == CraftAvailability.Ok);
        // Clicked directly and not through Look, which would turn the page first. One press must
        // open the card in spite of the hint.
        m_game.Click(lit.CardDummy);
        m_game.Until(() => Zoom.CurrentState == AnimatedMenu.State.IDLE, "the card");
        Assert.Empty(Scene.All<TutoTooltipUI>());
        Assert.True(Zoom.CraftButton.IsInteractable);

        // Waits for a hint by its translated text, wherever in the scene it stands.
        void Until(i18nTextKey text) => m_game.Until(() => Scene.All<Text>().Any(t => t.Value == GameSingleton.GetText(text)), text.ToString());
    }

    [Fact]
    public void Spare_copies_go_together()
    {
        Enter();
        var cards = m_page.FilteredCards.Where(static c => c.CardData!.Rarity is CardRarity.Common or CardRarity.Silver).Take(2).ToList();
        int before = Player.GetCardCount(cards[0].Id);
        for (int i = 0; i < 5; i++)
        {
            foreach (var card in cards)
                ZepMain.Connection!.Write(new CheatingAddCardToCollectionCmd { TradingCardId = card.Id.Value }, ZepServerConnection.PLAYER_SERVICE_ID);
        }
        // Only the first card is awaited. The last command sent is for the second one, hence the
        // further frames before the value is taken.
        m_game.Until(() => Player.GetCardCount(cards[0].Id) == before + 5);
        m_game.Bench.Frames(10);
        int value = RecycleHelper.TotalRecycleValue();
        uint fragments = Player.Fragments;
        Assert.True(value > 0);
        m_game.Click(m_page, "autoRecycleButton");
        var window = All<AutoRecycleWindow>()[0];
        m_game.Until(() => window.CurrentState == AnimatedMenu.State.IDLE);
        Show("recycle-all");
        m_game.Click(window, "recycleButton");
        Answer("buttonYes");
        // The whole value is paid at once: it was read before, as afterwards nothing is left to
        // add up.
        m_game.Until(() => Player.Fragments == fragments + value);
        m_game.Until(() => window.CurrentState == AnimatedMenu.State.NONE);
        Assert.Equal(0, RecycleHelper.TotalRecycleValue());
        // With no spare copies left, there is nothing the button could do.
        Assert.False(m_page.RecycleButton.Interactable);
    }

    [Fact]
    public void Every_state_of_a_card_has_its_window()
    {
        Enter();
        GameBench.Command("player/giveAllCards");
        m_game.Until(() => Player.Cards.Values.Sum() > 300);
        // The gift of all cards may bring up reward windows, which would lie over the page.
        m_game.TakeRewards();
        var cards = ZepMain.DeckConfiguration!.Cards!;
        var rules = new CollectionRules(cards, Player);
        var regular = m_page.FilteredCards.Where(c => rules.DisplayType(c.Data!) == CardDisplayType.Regular && c.CardData!.Exclusivity == ExclusivityType.None).ToList();
        var spare = regular.First(c => !c.Data!.IsFoil && !cards.PresetTradingCards.Contains(c.Id));
        // The foil twin of the same card: both share one data asset.
        var foil = m_page.FilteredCards.First(c => c.Data!.IsFoil && c.CardDataAsset == spare.CardDataAsset);
        var preset = regular.First(c => c.CardData!.GodType != God.None && cards.PresetTradingCards.Contains(c.Id)); // only one god has it
        // Must differ from the card used in the earlier cases, because its data gets a version
        // change below.
        var changed = regular.First(c => c.CardData!.Rarity == CardRarity.Gold && !c.Data!.IsFoil && !cards.PresetTradingCards.Contains(c.Id) && c != spare);
        int most = ZepMain.DeckConfiguration.GetMaxPerDeck(spare.CardData!.Rarity);

        // What the player has, whether he can make and recycle the card, and what he is told.
        Check("few", spare, 1, 9000, true, true, i18nTextKey.UI_CRAFT_SELL, null);
        // Too few fragments stop the making alone; recycling costs nothing and stays possible.
        Check("poor", spare, 1, 5, false, true, i18nTextKey.UI_CRAFT_SELL, i18nTextKey.UI_CRAFT_PRICE_TOO_HIGH);
        Check("none", spare, 0, 9000, true, false, i18nTextKey.UI_CRAFT_CARD_NOT_IN_DECK, null);
        // Here the fragments would do, but the deck's limit is reached, and the text names that
        // reason.
        Check("enough", spare, most, 9000, false, true, i18nTextKey.UI_CRAFT_SELL, i18nTextKey.UI_CRAFT_CARD_ALREADY_MAX);
        Check("many", spare, most + 2, 9000, false, true, i18nTextKey.UI_CRAFT_SELL, i18nTextKey.UI_CRAFT_CARD_ALREADY_MAX);
        Check("foil", foil, 1, 9000, true, true, i18nTextKey.UI_CRAFT_SELL, null);
        See("preset", preset, 1);
        Assert.Equal(GameSingleton.GetText(i18nTextKey.UI_CRAFT_CARD_UNCRAFTABLE, i18n.DisplayedText(preset.CardData!.GodType)), GameBench.Find<Text>(Zoom, "offeringSourceInfoText").Value);
        // A single preset copy can be neither made nor recycled, so the buttons are missing
        // altogether and not just switched off. With five copies, in the next case, they are back.
        Assert.False(GameBench.Has(Zoom, "craftButton") || GameBench.Has(Zoom, "recyclableButton"));
        Check("preset-many", preset, 5, 9000, false, true, i18nTextKey.UI_CRAFT_SELL, i18nTextKey.UI_CRAFT_CARD_ALREADY_MAX);
        Assert.True(GameBench.Has(Zoom, "costRecyclableText"));

        // The order counts: the change is added to the card, the dictionary is built anew to find
        // it, the version is made current for three days, and only then is the page told.
        changed.CardData!.VersionModifications.Add(new() { VersionId = 99, Recyclable = true });
        GameSingleton.Instance.VersionDictionary.Init(cards);
        Player.VersionManager.SetCurrentVersion(99, Clock.UtcNow.AddDays(3));
        m_page.UpdateVersions();
        Check("changed", changed, 1, 9000, true, true, i18nTextKey.UI_CRAFT_SELL, null);
        Assert.Equal((GameSingleton.GetText(i18nTextKey.UI_CRAFT_REFUND_ACTION), "+400"),
            (GameBench.Find<Text>(Zoom, "recycleButtonText").Value, GameBench.Find<Text>(Zoom, "costRecyclableText").Value));

        // Those that only come with others say with which.
        foreach (var type in new[] { CardDisplayType.InfiniteLvl23, CardDisplayType.OfferingReward, CardDisplayType.OfferingQuennelReward })
        {
            // Picked by the rules' own display type, so each case fails at once if the game has no
            // such card.
            var card = m_page.FilteredCards.First(c => rules.DisplayType(c.Data!) == type);
            See(type.ToString(), card, 0);
            Assert.False(GameBench.Has(Zoom, "craftButton"));
            Assert.Equal(type != CardDisplayType.OfferingQuennelReward, GameBench.Has(Zoom, "showSourceButton"));
        }

        // Does nothing if no card is open, as in the first case.
        void Close()
        {
            if (!Zoom.IsOpen)
                return;
            m_game.Click(Zoom, "closeButton");
            m_game.Until(() => Zoom.CurrentState == AnimatedMenu.State.NONE);
        }

        // The window of the last card must be closed first, because Look clicks on the page behind
        // it. The count is set on the client alone, before the window opens and reads it.
        void See(string name, TradingCardAsset card, int count)
        {
            Close();
            Player.UpdateCards(new Dictionary<TradingCardId, int> { [card.Id] = count }, []);
            Look(card);
            Show($"card-state-{name}");
        }

        // Compares what the window offers with what is expected. Null for making means the usual
        // text, not a reason against it. The god is that of the first unlockable deck with this
        // card, or empty, and fills the gap in the texts. The name stands on both sides only so
        // that a failure tells which case it was.
        void Check(string name, TradingCardAsset card, int count, uint fragments, bool canMake, bool canRecycle, i18nTextKey recycling, i18nTextKey? making)
        {
            Player.SetFragments(fragments, fromReward: false);
            See(name, card, count);
            string god = ZepMain.DeckConfiguration!.DeckPresetsUnlockable.FirstOrDefault(d => d.CardGuids.Contains(card.Id)) is { } deck ? i18n.DisplayedText(deck.God) : "";
            string made = making is { } key ? GameSingleton.GetText(key, god) : GameSingleton.GetText("COLLECTION_CRAFT_TEXT");
            Assert.Equal((name, canMake, canRecycle, GameSingleton.GetText(recycling, god), made), (name, Zoom.CraftButton.IsInteractable,
                GameBench.Find<Button>(Zoom, "recyclableButton").IsInteractable, GameBench.Find<Text>(Zoom, "recycleText").Value, GameBench.Find<Text>(Zoom, "craftText").Value));
        }
    }

    [Fact]
    public void A_card_that_grows_can_be_taught_and_rolled_back()
    {
        Enter();
        GameBench.Command("player/giveAllCards");
        GameBench.Command("player/cardXP 1 300");
        // The experience and the cards come from separate commands, so both are awaited.
        m_game.Until(() => Player.GetEvolutiveCard(1)?.Xp == 300 && Player.Cards.Values.Sum() > 300);
        m_game.TakeRewards();
        var levels = GameSingleton.Instance.EvolutiveCardDictionary.GetCard(1)!.Data!.Levels;
        // The plain card of the first level: it is the one that opens the window and, after the
        // rollback, the one to be gone.
        var first = m_page.FilteredCards.First(c => c.CardDataAsset.Id == levels[0].RelatedCardId && !c.Data!.IsFoil);
        Look(first);
        Show("card-zoom-infinite");
        var coins = Player.Zubels;
        m_game.Click(Zoom, "xpGainButton");
        // One lesson costs 30 coins and brings 100 points, from 300 to 400. The next one leads to
        // 500 and a new level.
        m_game.Until(() => Player.GetEvolutiveCard(1)!.Xp == 400 && Player.Zubels == coins - 30);
        m_game.Bench.Frames(30); // the button wakes up again
        m_game.Click(Zoom, "xpGainButton");

        // Now it has reached another level, and shows what that brings.
        m_game.See<RewardUI>(UIMenu.RewardUI);
        Show("card-learned");
        // While the reward is shown no further lesson can be bought; once it is taken the button
        // works again.
        Assert.False(GameBench.Find<Button>(Zoom, "xpGainButton").IsInteractable);
        m_game.TakeRewards();
        Assert.True(GameBench.Find<Button>(Zoom, "xpGainButton").IsInteractable);
        m_game.Click(Zoom, "evolutiveCardDetailsButton");
        m_game.Until(() => All<EvolutiveDetailsCardView>()[0].CurrentState == AnimatedMenu.State.IDLE);
        Show("card-levels");
        // Its levels bring up to seven things, which must not be specks.
        var things = All<UnknownOfferingView>().Where(static v => v.SceneObject.ActiveInScene).ToList();
        Assert.NotEmpty(things);
        Assert.All(things, static v =>
        {
            var corners = Corners((RectTransform)v.Transform);
            // Width on the screen, from the left corner to the right one. The upper bound also
            // catches things that are drawn too large.
            Assert.InRange(corners[2].X - corners[0].X, 40, 160);
        });
        // A press on one tells what it is.
        m_game.Click(things[0]);
        m_game.Bench.Frames(2);
        Show("card-levels-name");
        var names = levels.SelectMany(static l => l.Offerings).Select(static o => i18n.DisplayedName(o)).ToList();
        // Any offering of any level will do, since the first thing found need not belong to the
        // first level.
        Assert.Contains(All<Text>(), t => t.Name == "description" && names.Contains(t.Value));
        m_game.Bench.Key(Key.Escape);
        m_game.Until(() => All<EvolutiveDetailsCardView>()[0].CurrentState == AnimatedMenu.State.NONE);
        Assert.True(m_page.IsOpen);

        uint fragments = Player.Fragments;
        Look(first);
        m_game.Click(Zoom, "rollBackButton");
        var view = All<EvolutiveCardRollbackDetailsView>()[0];
        m_game.Until(() => view.CurrentState == AnimatedMenu.State.IDLE);
        Show("card-rollback");
        // Read now, because the view closes when the rollback is done. It is compared at the end.
        string price = GameBench.Find<Text>(view, "price").Value;
        m_game.Click(view, "okButton");
        var question = All<RecycleConfirmationUI>()[0];
        m_game.Until(() => question.CurrentState == AnimatedMenu.State.IDLE);
        m_game.Click(question, "confirm");
        m_game.Bench.Frames(120);
        Show("card-rollback-countdown");
        // The confirmed rollback hasn't happened yet: 120 frames later a countdown still runs and
        // the points are untouched.
        Assert.Equal(500, Player.GetEvolutiveCard(1)!.Xp);
        m_game.Until(() => Player.GetEvolutiveCard(1)!.Xp == 0 && Player.GetCardCount(first.Id) == 0 && Player.Fragments > fragments);
        m_game.Until(() => view.CurrentState == AnimatedMenu.State.NONE);
        Look(first);
        // The price named in the rollback view must be what making the card costs afterwards. Only
        // digits are compared, as the two texts may be set differently.
        Assert.Equal(DigitsOf(GameBench.Find<Text>(Zoom, "costCraftText").Value), DigitsOf(price));

        // "1 200" and "+1,200" both become "1200".
        static string DigitsOf(string text) => string.Concat(text.Where(char.IsAsciiDigit));
    }

    /// <summary>
    /// Draws only if pictures are wanted; otherwise the game runs without graphics, and the tests
    /// rely on positions and states alone.
    /// </summary>
    private static GameBench Begin(int width, int height)
        => new(s_pictures == null ? GraphicsMode.None : GraphicsMode.Offscreen, width, height, cards: true, administrator: "Mirabel");

    /// <summary>
    /// Signs in and opens the collection with all cards shown, including those the player lacks.
    /// </summary>
    private void Enter()
    {
        m_game.SignIn();
        Open();
    }

    private void Open()
    {
        m_game.Click(m_game.See<MainMenuUI>(UIMenu.MainMenuUI), "collectionButton");
        m_page = m_game.See<CardCollectionUI_Mobile>(UIMenu.CardCollectionUI);
        // Zero until the page has been laid out. Turning to a card before that would have no page
        // size to go by.
        m_game.Until(() => m_page.CardList.CardPerPage > 0);
        // At first only owned cards are listed. This is checked before ShowAllCards adds the
        // missing ones, which most tests need to find a card to make.
        Assert.All(m_page.FilteredCards, static c => Assert.True(Player.GetCardCount(c.Id) > 0));
        if (s_pictures != null)
            Show("collection-own");
        m_page.ShowAllCards();
    }

    /// <summary>
    /// One pixel of slack for rounding: in a window 1024 wide, a corner at 1025 passes and one at
    /// 1026 fails.
    /// </summary>
    private static bool IsInside(RectTransform part, int width, int height)
        => Array.TrueForAll(Corners(part), c => c.X >= -1 && c.Y >= -1 && c.X <= width + 1 && c.Y <= height + 1);

    /// <summary>
    /// The four corners in pixels of the window, by way of the camera that draws the interface.
    /// They suit both measuring and moving the pointer.
    /// </summary>
    private static Vector3[] Corners(RectTransform part)
    {
        var corners = new Vector3[4];
        part.WorldCorners(corners);
        return Array.ConvertAll(corners, GameSingleton.Instance.CameraUI!.WorldToScreen);
    }

    /// <summary>
    /// Includes inactive objects, so a window can be fetched before it opens. Whoever counts what
    /// is visible has to filter by ActiveInScene.
    /// </summary>
    private List<T> All<T>() where T : Component
    {
        var all = new List<T>();
        m_page.SceneObject.AllBelow(all, inactive: true);
        return all;
    }

    /// <summary>
    /// The card must be among those the filters let through. The frames let the page finish turning
    /// before the card's place is looked up and clicked. Returns only when the window has stopped
    /// moving.
    /// </summary>
    private void Look(TradingCardAsset card)
    {
        m_page.GotoCard(card);
        m_game.Bench.Frames(60);
        m_game.Click(m_page.GetCardTransform(card)!);
        m_game.Until(() => Zoom.CurrentState == AnimatedMenu.State.IDLE, "the card's window");
    }

    /// <summary>
    /// Waits for the question to appear, then presses one of its buttons.
    /// </summary>
    private void Answer(string button) => m_game.Click(m_game.See<PopupInfoUI>(UIMenu.PopupInfoUI), button);

    /// <summary>
    /// Without a folder it neither moves the pointer nor runs a frame, so a test must not count on
    /// it for either. With one, the pointer goes to a corner first, lest something lights up under
    /// it, unless the picture is about what the pointer brings up.
    /// </summary>
    private void Show(string name, bool keepPointer = false)
    {
        if (s_pictures == null)
            return;
        if (!keepPointer)
            m_game.Bench.Move(5, 5);
        // Sixty rounds with a pause of 2 ms give the loading at least 120 ms.
        for (int i = 0; i < 60; i++)
        {
            m_game.Bench.Frames();
            Thread.Sleep(2); // pictures are loaded beside the frames
        }
        Bench.Screenshot(Path.Combine(s_pictures, name + ".png"));
    }
}
