/*
 * Plays through the album of offerings as a player would, with a signed-in game whose server side
 * can be reached from the test. Pieces are given or taken on the server through OnServer, and the
 * test then waits with Until for the client to learn of it, because the change doesn't arrive at
 * once. After that it clicks through the screen and checks both the album's state and what is
 * shown. The last test needs no game and only reckons which part of a picture a puzzle piece
 * shows.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Albums;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using Game.Tests.Rewarding;

namespace Game.Tests.Albums;

public sealed class AlbumTests
{
    /// <summary>From the first piece to the page's reward.</summary>
    [Fact]
    public void A_player_reads_a_new_story_and_is_paid_for_the_page()
    {
        using var game = new GameBench(cards: true);
        RewardTests.SignIn(game);
        var album = ZepMain.OfferingsManager;
        // Ten stories, 101 to 110, fill the first page. The seven others belong to other tabs and
        // are still new when the stories have been seen: 17 - 10 = 7.
        RewardTests.OnServer(game, (realm, client) => realm.Purse.Give(client, new() { Offerings = { Enumerable.Range(101, 10).Select(i => (uint)i), 201, 202, 204, 207, 301, 501, 601 } }));
        game.Until(() => album.NewlyOwnedCount == 17, "the offerings");
        game.Click(GameBench.Find<Button>(UICreator.Instance.TopUI!, "offeringButton"));
        var screen = game.See<OfferingUI>(UIMenu.OfferingUI);
        game.Bench.Frames(40);
        // The album opens on the quests, so the stories have to be chosen first.
        Assert.Equal(OfferingType.Quest, screen.CurrentType);
        RewardTests.Picture("album-quests");

        game.Click(screen, "btnStory");
        game.Bench.Frames(20);
        RewardTests.Picture("album-stories");
        var story = Scene.All<OfferingItemUI>().Single(i => i.Offering.Id == 101);
        game.Click(story);
        game.Bench.Frames(9);
        game.Click(story); // whoever clicks twice must still have Escape afterwards
        game.Bench.Frames(20);
        Assert.Equal(OfferingStatus.Owned, story.Offering.Status);
        RewardTests.Picture("album-story");
        game.Click(screen, "closeButton");
        game.Bench.Frames(240); // what lies there so long has been seen
        Assert.Equal((7, 0), (album.NewlyOwnedCount, album.CountNewlyOwnedOfType(OfferingType.Story)));

        // The money is noted before the reward is asked for, so that exactly the page's 100 can be
        // checked whatever the player had.
        uint zubels = (uint)ZepMain.PlayerProfile!.Zubels;
        game.Click(screen, "sheetRewardButton");
        game.Bench.Frames(30);
        RewardTests.Picture("album-reward");
        game.Click(screen, "sheetCompletedGetButton");
        game.Until(() => album.GetSheetState(1) == OfferingSheetState.Rewarded, "the reward");
        // The page's state and the money are awaited one after the other, as nothing here says
        // that they arrive together.
        game.Until(() => ZepMain.PlayerProfile!.Zubels == zubels + 100, "the money");
        Assert.False(GameBench.Has(screen, "sheetRewardButton"));

        // Each of these tabs has at least one of the seven pieces that are still new.
        foreach (string tab in new[] { "btnPuzzle", "btnBooks", "btnTreasure", "btnQuennel" })
        {
            game.Click(screen, tab);
            game.Bench.Frames(20);
            RewardTests.Picture($"album-{tab}");
        }
        // The open page follows the player's language.
        game.Click(screen, "btnStory");
        foreach (var (language, name) in new[] { ("FR", "Poste escargot"), ("RU", "Улиточная почта"), ("ES", "Correo caracol"), ("BR", "Correio caracol"), ("EN", "Snail Post") })
        {
            GameSingleton.Instance.ChangeLanguage(language);
            // The items take the new language some frames later, so the name is awaited. English
            // comes last and is what the rest of the test runs in.
            game.Until(() => Scene.All<OfferingItemUI>().Any(i => i.OfferingName == name), language);
            game.Bench.Frames(20);
            RewardTests.Picture($"album-{language}");
        }
        game.Click(GameBench.Find<Button>(UICreator.Instance.GetUI<AnimatedMenu>(UIMenu.CollectionMenuUI)!, "returnButton"));
        game.See<MainMenuUI>(UIMenu.MainMenuUI);
        // The other tabs were open for only 20 frames each, far fewer than the 240 of the stories,
        // yet nothing may count as new once the album is left.
        Assert.Equal(0, album.NewlyOwnedCount);
        // Escape must reach the main menu here. A story opened twice by the double click above
        // could still hold it back.
        game.Bench.Key(Key.Escape);
        Assert.True(UICreator.Instance.TopUI!.GameMenu.IsOpen);
    }

    /// <summary>A card that is rolled back takes its pieces with it.</summary>
    [Fact]
    public void A_page_that_loses_a_piece_offers_no_reward_until_it_is_full_again()
    {
        // This test takes no pictures and so runs without graphics.
        using var game = new GameBench(GraphicsMode.None, cards: true);
        RewardTests.SignIn(game);
        var album = ZepMain.OfferingsManager;
        Give([.. Enumerable.Range(101, 10).Select(static i => (uint)i)]);
        game.Until(() => album.GetSheetState(1) == OfferingSheetState.Done, "a full page");
        game.Click(GameBench.Find<Button>(UICreator.Instance.TopUI!, "offeringButton"));
        var screen = game.See<OfferingUI>(UIMenu.OfferingUI);
        game.Click(screen, "btnStory");
        game.Until(() => GameBench.Has(screen, "sheetRewardButton"), "the reward");
        // The piece is taken while its page is open, so the button must vanish without the page
        // being opened again.
        RewardTests.OnServer(game, static (realm, client) => realm.Purse.TakeOfferings(client, [105]));
        game.Until(() => album.GetSheetState(1) == OfferingSheetState.Running && !GameBench.Has(screen, "sheetRewardButton"), "a page with a gap");
        Give(105);
        game.Until(() => GameBench.Has(screen, "sheetRewardButton"), "the reward again");

        // What is paid once is no promise for the next time.
        ZepMain.OfferingsFrame!.RewardOfferingsSheetCmd(1);
        game.Until(() => album.GetSheetState(1) == OfferingSheetState.Rewarded && GameBench.Has(screen, "sheetCompletedBackground"), "a page that is paid");
        RewardTests.OnServer(game, static (realm, client) => realm.Purse.TakeOfferings(client, [105]));
        // Only the screen is checked here: neither the background nor the bar of a completed page
        // may stay when a piece is missing.
        game.Until(() => !GameBench.Has(screen, "sheetCompletedBackground") && !GameBench.Has(screen, "sheetCompleteBar"), "a paid page with a gap");

        void Give(params uint[] pieces) => RewardTests.OnServer(game, (realm, client) => realm.Purse.Give(client, new() { Offerings = { pieces } }));
    }

    /// <summary>Also a card can lie in a treasure, or be what a quest brings.</summary>
    [Fact]
    public void What_brings_a_card_shows_its_picture()
    {
        using var game = new GameBench(cards: true);
        RewardTests.SignIn(game);
        var album = ZepMain.OfferingsManager;
        // The rewards are exchanged in the client's own data before the album is opened, so the
        // items are filled with the card from the start. The first treasure and the first quest in
        // sorted order each get it.
        foreach (var type in new[] { OfferingType.Treasure, OfferingType.Quest })
            ((AbstractRewardOfferingDetailsData)album.GetAllSorted(type).First()!.Details).Reward = new CardListRewardItemData { TradingCardIds = [3014] };
        RewardTests.OnServer(game, static (realm, client) => realm.Purse.Give(client, new() { Offerings = { 501 } }));
        game.Until(() => album.NewlyOwnedCount == 1, "the treasure");
        game.Click(GameBench.Find<Button>(UICreator.Instance.TopUI!, "offeringButton"));
        var screen = game.See<OfferingUI>(UIMenu.OfferingUI);
        foreach (string tab in new[] { "btnQuest", "btnTreasure" })
        {
            game.Click(screen, tab);
            game.Bench.Frames(60);
            RewardTests.Picture($"album-card-{tab}");
            // First throws when no item on the open tab has a card as its reward, so a missing
            // item fails the test as well as a missing picture.
            var item = Scene.All<OfferingItemUI>().First(static i => i.Offering.Details is AbstractRewardOfferingDetailsData { Reward: CardListRewardItemData });
            Assert.NotNull(item.OfferingImage);
        }
    }

    /// <summary>Each page begins early, and only its next things say how many fights they take.</summary>
    [Fact]
    public void A_page_fills_from_its_first_place_and_tells_what_comes_next()
    {
        using var game = new GameBench(cards: true);
        RewardTests.SignIn(game);
        var album = ZepMain.OfferingsManager;
        // Quests are left out. For the other types each origin must be a card's level, or the cast
        // below fails.
        foreach (var type in new[] { OfferingType.Story, OfferingType.Puzzle, OfferingType.Book, OfferingType.Treasure, OfferingType.Quennel })
        {
            foreach (var page in album.GetSheets(type))
            {
                var levels = page.Offerings.Select(static o => ((OfferingOriginEvolutiveCard)o!.Origin).Level).ToList();
                // Levels may repeat but never fall from one place to the next, and the first must
                // be 2 or 3.
                Assert.Equal(levels.Order(), levels);
                Assert.InRange(levels[0], 2, 3);
            }
        }
        game.Click(GameBench.Find<Button>(UICreator.Instance.TopUI!, "offeringButton"));
        var screen = game.See<OfferingUI>(UIMenu.OfferingUI);
        // The stories come last because Words needs their items on the screen.
        foreach (string tab in new[] { "btnPuzzle", "btnBooks", "btnTreasure", "btnQuennel", "btnStory" })
        {
            game.Click(screen, tab);
            game.Bench.Frames(20);
            RewardTests.Picture($"album-closed-{tab}");
        }
        // Only the first locked piece tells the number of fights; the second names just its card
        // and level.
        Assert.Equal(["Next: play Wickling in about 5 fights", "Wickling, level 3"], Words().Take(2));

        // A card that has learnt brings the next ones closer.
        album.SetState(101, OfferingStatus.Owned);
        // With 101 owned, the level 3 piece that was second moves up to be the next one, and level
        // 4 follows it. The 470 points bring it within one fight.
        ZepMain.PlayerProfile!.SetEvolutiveCards(new() { Initial = true, CardXp = { new EvolutiveCardsXpEvent.Types.EvolutiveCardXp { EvolutiveCardId = 1, Xp = 470 } } });
        // English must come last, as the words checked below are English.
        foreach (string language in new[] { "FR", "RU", "ES", "BR", "EN" })
        {
            GameSingleton.Instance.ChangeLanguage(language);
            game.Bench.Frames(40);
            RewardTests.Picture($"album-closed-{language}");
        }
        Assert.Equal(["Next: play Wickling in one fight", "Wickling, level 4"], Words().Take(2));

        // A place that is used again is gold only for what comes next.
        var locked = album.GetSheets(OfferingType.Story)[0].Offerings.Where(static o => o!.Status == OfferingStatus.Locked).ToList();
        // The item that shows the first locked piece is the one that has the gold text.
        var place = Scene.All<OfferingItemUI>().Single(i => i.Offering == locked[0]);
        var words = new List<Text>();
        place.SceneObject.AllBelow(words);
        // The colour is read before the item is set anew, since the same text object is looked at
        // again afterwards.
        var gold = words.Single(static t => t.Name == "obtention").Colour;
        place.Set(locked[1]!, inCollection: true);
        Assert.NotEqual(gold, words.Single(static t => t.Name == "obtention").Colour);

        // Gives the texts in the order of the page's places, not of the scene. Each locked piece
        // must be shown by exactly one item with one such text, otherwise Single throws, so the
        // first story page has to be open.
        List<string> Words() => [.. album.GetSheets(OfferingType.Story)[0].Offerings.Where(static o => o!.Status == OfferingStatus.Locked).Select(static o =>
        {
            var texts = new List<Text>();
            Scene.All<OfferingItemUI>().Single(i => i.Offering == o).SceneObject.AllBelow(texts);
            return texts.Single(static t => t.Name == "obtention").Value;
        })];
    }

    /// <summary>
    /// Five columns and two rows cut a picture of 1000 by 600 into cells of 200 by 300, with y
    /// going upwards. Piece 7 is the third of the lower row, so its cell begins at (400, 0). A
    /// margin of 10 at the bottom makes that y 10 and height 290.
    /// </summary>
    [Theory]
    [InlineData(0, true, 10, 300, 190, 290, "left top")]
    [InlineData(7, true, 400, 10, 200, 290, "bottom")]
    [InlineData(0, false, 10, 310, 180, 280, "left right bottom top")]
    public void Each_piece_shows_its_part_of_the_picture(int index, bool inCollection, float x, float y, float width, float height, string framed)
    {
        // In the collection only the outer edges of the whole picture get a margin, so that
        // neighbours join without a gap. Outside it a piece stands alone and has one on all four
        // sides: 200 - 20 = 180 wide and 300 - 20 = 280 high.
        var margins = PuzzleOfferingItemUI.ComputeRectOffset(index, inCollection);
        var piece = PuzzleOfferingItemUI.GetPiece(new(1000, 600), index, margins);
        Assert.Equal((x, y, width, height), (piece.X, piece.Y, piece.Width, piece.Height));
        // The margins are x left, y bottom, z right and w top. They are listed here in the order
        // of the expected words.
        Assert.Equal(framed, string.Join(" ", new[] { (margins.X, "left"), (margins.Z, "right"), (margins.Y, "bottom"), (margins.W, "top") }.Where(m => m.Item1 > 0).Select(m => m.Item2)));
    }
}
