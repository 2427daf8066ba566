/*
 * Walks a signed-in client away from pages that hold something unkept, and checks that he is
 * asked, that his choice is stored, or that he simply gets out. The constructor brings the client
 * to the main menu, and xUnit makes a new instance for each test, so the tests share no state
 * through m_game. They reach a page by clicks, disturb it with a key, a tab, the coins or the
 * closing of the window, and then look at the state machine, the preferences or the server's
 * store. BeginDeck is the common way to an unkept deck.
 */
using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Collections;
using Corvane.ZEP.Customisations;
using Corvane.ZEP.Decks;
using Corvane.ZEP.Fights.Flow;
using Corvane.ZEP.Ladders;
using Corvane.ZEP.LocalServer.Services;
using Corvane.ZEP.Matchmaking;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Shops;

namespace Game.Tests.Decks;

/// <summary>Others call the player away from what he hasn't kept yet.</summary>
public sealed class LeavingTests : IDisposable
{
    private readonly GameBench m_game = new(GraphicsMode.None, cards: true);

    public LeavingTests()
    {
        m_game.SignIn();
        m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
    }

    public void Dispose() => m_game.Dispose();

    [Fact]
    public void The_coins_lead_away_from_a_deck_only_when_it_is_kept_or_given_up()
    {
        var page = BeginDeck(m_game);
        ClickCoins();
        var question = m_game.See<PopupInfoUI>(UIMenu.PopupInfoUI);
        // Escape answers the question without leaving, so the page must still hold its one card
        // afterwards.
        m_game.Bench.Key(Key.Escape);
        // The local is not assigned again. It equals null once its type's own comparison says that
        // the popup has ended, which a test with "is null" would not notice.
        m_game.Until(() => question == null, "the question's end");
        Assert.Single(page.Get<DeckEditor>()!.DeckWindow.Deck.CardGuids);

        ClickCoins();
        m_game.Click(m_game.See<PopupInfoUI>(UIMenu.PopupInfoUI), "buttonSure");
        m_game.Until(() => MainStateMachine.Instance!.CurrentState.Is(out ShopState? _), "the shop");
        // Being sure keeps the deck before the shop opens: the profile has one custom deck, and in
        // it the one card.
        Assert.Single(Assert.Single(ZepMain.PlayerProfile!.DeckProvider.GetCustomDecks()).CardGuids);
    }

    /// <summary>Though the line is a part of the page that Escape would leave.</summary>
    [Fact]
    public void Escape_ends_the_writing_and_leaves_nothing_else()
    {
        var page = BeginDeck(m_game);
        foreach (string line in new[] { "nameInputField", "researchField" })
        {
            m_game.Click(page, line);
            m_game.Bench.Type("Mi");
            Assert.True(Focus.Editing);
            m_game.Bench.Key(Key.Escape);
            // The frames give a wrongly begun departure time to show itself before the state and
            // the popup are looked at.
            m_game.Bench.Frames(40);
            Assert.False(Focus.Editing);
            Assert.True(MainStateMachine.Instance!.CurrentState.Is(out DeckBuildingState? _));
            Assert.Null(UICreator.Instance.GetUI<PopupInfoUI>(UIMenu.PopupInfoUI));
        }
        // No field is being written in now, so the same key reaches the page, and the unkept card
        // brings up the question.
        m_game.Bench.Key(Key.Escape);
        m_game.See<PopupInfoUI>(UIMenu.PopupInfoUI);
    }

    /// <summary>For a moment the page and its bar are still there, and what is pressed then must not lead round in a circle.</summary>
    [Fact]
    public void Who_presses_a_tab_while_he_leaves_the_collection_finds_his_way_out()
    {
        m_game.Click(m_game.See<MainMenuUI>(UIMenu.MainMenuUI), "collectionButton");
        m_game.See<CardCollectionUI_Mobile>(UIMenu.CardCollectionUI);
        // The state is taken while it is still the current one. Both calls below go to this object
        // with no frame between them, so the tab is pressed while the return is under way.
        var page = (BaseCollectionState)MainStateMachine.Instance!.CurrentState!;
        page.OnReturnClick();
        page.OnDeckMenuSelected();
        // The tab pressed last decides where he arrives, and from there a single Escape must still
        // lead to the main menu.
        m_game.See<MatchmakingUI>(UIMenu.MatchmakingUI);
        m_game.Bench.Key(Key.Escape);
        m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
    }

    [Fact]
    public void The_window_closes_when_nothing_is_lost_by_it()
    {
        BeginDeck(m_game);
        // Closing again while the question stands must neither end the program nor put a second
        // question over the first.
        for (int press = 0; press < 3; press++)
        {
            m_game.Bench.CloseWindow();
            Assert.False(Bench.Quitting);
            m_game.Bench.Frames(60);
            Assert.Single(Scene.All<PopupInfoUI>());
        }
        m_game.Click(m_game.See<PopupInfoUI>(UIMenu.PopupInfoUI), "buttonLater");
        Assert.True(Bench.Quitting);
    }

    [Fact]
    public void Who_closes_the_window_in_a_fight_is_asked_first()
    {
        var walk = new FightWalk(m_game);
        walk.LeaveMainMenu();
        walk.Play(Moment.Hand);
        // The first answer stays in the fight, so the second closing has to ask anew, and only
        // then does the program end.
        foreach (string answer in new[] { "buttonNo", "buttonYes" })
        {
            m_game.Bench.CloseWindow();
            Assert.False(Bench.Quitting);
            var question = m_game.See<PopupInfoUI>(UIMenu.PopupInfoUI);
            Assert.Contains(Scene.All<Text>(), static t => t.Value.Contains("Your rival wins this fight.", StringComparison.Ordinal));
            m_game.Click(question, answer);
            m_game.Bench.Frames(60);
        }
        Assert.True(Bench.Quitting);
        // The server outlives the client here. The pattern doesn't match a missing record either,
        // so the wait ends only with a stored fight that no longer runs.
        m_game.Until(() => m_game.AskServer(static realm => realm.Store.Recall<OpenFight>(realm.Store.Find(1)!) is { IsRunning: false }), "his defeat");
    }

    /// <summary>The choice that is complete is kept, the other one stays what it was.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void The_wardrobe_keeps_the_choice_whichever_way_it_is_left(bool isProgramLeft)
    {
        m_game.Click(m_game.See<MainMenuUI>(UIMenu.MainMenuUI), "playButton");
        var choice = m_game.See<MatchmakingUI>(UIMenu.MatchmakingUI);
        var god = choice.God;
        m_game.Click(choice, "custoButton");
        m_game.Bench.Frames(2);
        m_game.Click(choice, "playButton"); // while it loads, nobody goes elsewhere
        var custo = m_game.See<CustoUI>(UIMenu.CustoUI);
        Assert.False(FightWalk.IsOpen<WaitOpponentVersusUI>(UIMenu.WaitOpponentVersusUI));
        var items = new List<CustoItem>();
        custo.SceneObject.AllBelow(items);
        // Only a pedestal that can be clicked and isn't chosen yet will do, as otherwise the click
        // would change nothing that could be checked later.
        var pedestal = items.First(static i => i.Customisation.Is(out PedestalCustomisation? _) && i.Toggle.Interactable && !i.Toggle.IsOn);
        m_game.Click(pedestal);
        uint id = pedestal.Customisation!.Id.Value;
        m_game.Click(custo, "dialogToggle");
        m_game.Bench.Frames(40);
        items.Clear();
        custo.SceneObject.AllBelow(items);
        m_game.Click(items.First(static i => i.Customisation.Is(out ChatDialogCustomisation? _) && i.Toggle.IsOn));
        // Read after a chosen dialog was clicked off. The last check therefore says that leaving
        // the page changes nothing in what is stored at this moment.
        uint[] said = [.. PlayerPreferences.GetSelectedDialogsCustos(god)];
        if (isProgramLeft)
        {
            m_game.Restart();
            m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
        }
        else
        {
            ClickCoins();
            m_game.Until(() => custo == null, "the shop");
        }
        Assert.Equal(id, PlayerPreferences.GetSelectedCusto(god, CustomisationSlotType.Pedestal));
        Assert.Equal(said, PlayerPreferences.GetSelectedDialogsCustos(god));
    }

    /// <summary>The second click comes before the server's answer, and so does the way to another page.</summary>
    [Fact]
    public void A_window_that_is_left_while_it_opens_ends_and_Escape_lives()
    {
        var top = UICreator.Instance.TopUI!;
        var button = GameBench.Find<Button>(top, "ladderButton");
        // The delay holds the answer back long enough for the second click to fall into the
        // loading. That click must not stop the ladder from being seen; the third one closes it.
        m_game.Server.Misbehaviour.Delay = TimeSpan.FromSeconds(1);
        m_game.Click(button);
        m_game.Until(() => UICreator.Instance.GetUI<LadderUI>(UIMenu.LadderUI) != null, "the ladder's making");
        m_game.Bench.Frames(3);
        m_game.Click(button);
        m_game.Server.Misbehaviour.Delay = default;
        var ladder = m_game.See<LadderUI>(UIMenu.LadderUI);
        m_game.Click(button);
        m_game.Until(() => ladder == null, "the ladder's end");
        m_game.Bench.Frames(30); // at once it would be a double click

        // With an hour's delay no answer can help the window to open, so it has to go when another
        // page is chosen.
        m_game.Server.Misbehaviour.Delay = TimeSpan.FromHours(1);
        m_game.Click(button);
        m_game.Until(() => UICreator.Instance.GetUI<LadderUI>(UIMenu.LadderUI) != null, "the ladder's making");
        m_game.Bench.Frames(3);
        m_game.Click(UICreator.Instance.GetUI<MainMenuUI>(UIMenu.MainMenuUI)!, "playButton");
        m_game.See<MatchmakingUI>(UIMenu.MatchmakingUI);
        m_game.Server.Misbehaviour.Delay = default;
        Assert.Null(UICreator.Instance.GetUI<LadderUI>(UIMenu.LadderUI));
        m_game.Bench.Key(Key.Escape);
        m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
        m_game.Bench.Key(Key.Escape);
        // On the main menu Escape opens the game menu. A forgotten ladder that still took the key
        // would keep it shut.
        Assert.True(top.GameMenu.IsOpen);
    }

    /// <summary>From the main menu to a new deck with one card.</summary>
    internal static CardCollectionUI_Mobile BeginDeck(GameBench game)
    {
        game.Click(game.See<MainMenuUI>(UIMenu.MainMenuUI), "collectionButton");
        game.See<CardCollectionUI_Mobile>(UIMenu.CardCollectionUI);
        game.Click(game.See<CollectionMenuUI>(UIMenu.CollectionMenuUI).GetDeckButtonTransform()!);
        game.Click(game.See<MatchmakingUI>(UIMenu.MatchmakingUI), "createButton");
        // Fetched anew, because the page seen above was left for the deck menu.
        var page = game.See<CardCollectionUI_Mobile>(UIMenu.CardCollectionUI);
        // Until the list is laid out it has no cards on a page, and taking the first one would
        // fail.
        game.Until(() => page.CardList.CardPerPage > 0, "the cards");
        game.Click(page.CardList.CurrentPage[0].CardDummy);
        Assert.Single(page.Get<DeckEditor>()!.DeckWindow.Deck.CardGuids);
        return page;
    }

    private void ClickCoins() => m_game.Click(UICreator.Instance.TopUI!, "shopButton");
}
