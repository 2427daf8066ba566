/*
 * Plays the deck, collection and customisation pages as a player would, with clicks, keys, drags
 * and the clipboard, against a server that the bench runs and can hold, delay or cut off. Each
 * test gets its own bench and begins with Enter, which signs in and ends on the page where decks
 * are chosen. From there a test walks from page to page: it clicks, waits with See or Until, and
 * then reads the open editor, the player's profile or the texts on the screen. Answer deals with
 * the popups on the way. Pages are looked up again after each change of screen, because the test
 * must wait for the new one before it touches it.
 */
using System.Numerics;
using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Collections;
using Corvane.ZEP.Core.Texts;
using Corvane.ZEP.Customisations;
using Corvane.ZEP.Decks;
using Corvane.ZEP.Fights.Flow;
using Corvane.ZEP.Matchmaking;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using Corvane.ZEP.Screens.Widgets;
using Corvane.ZEP.Values;

namespace Game.Tests.Decks;

/// <summary>Decks as a player builds them. With ZEP_PICTURES it leaves a picture of each screen in that folder.</summary>
public sealed class DeckBuildingTests : IDisposable
{
    /// <summary>
    /// Null means that no pictures are wanted: the bench then runs without graphics, and Show
    /// returns at once.
    /// </summary>
    private static readonly string? s_pictures = Environment.GetEnvironmentVariable("ZEP_PICTURES");

    /// <summary>
    /// xUnit makes a new instance of the class for each test and each row of a theory, so decks and
    /// settings from one never reach the next.
    /// </summary>
    private readonly GameBench m_game = new(s_pictures == null ? GraphicsMode.None : GraphicsMode.Offscreen, cards: true);

    public void Dispose() => m_game.Dispose();

    [Fact]
    public void A_deck_is_built_by_clicks_and_fought()
    {
        var decks = Enter();
        Show("decks");
        m_game.Click(decks, "createButton");
        var page = m_game.See<CardCollectionUI_Mobile>(UIMenu.CardCollectionUI);
        // The loop below reads CurrentPage, so the list must first know how many cards fit on a
        // page.
        m_game.Until(() => page.CardList.CardPerPage > 0);
        Show("deck-empty");
        Assert.DoesNotContain(Scene.All<Text>(), static t => t.Value == GameSingleton.GetText("COLLECTION_ALL_GODS"));
        int clicks = 0;
        // Turning a page counts as a click too. A full deck takes 45 clicks, which leaves 25 for
        // the arrow; the limit of 70 ends the loop when nothing more can be added, and the count
        // below then fails the test.
        while (page.Get<DeckEditor>()!.DeckWindow.Deck.CardGuids.Count < 45 && clicks < 70)
        {
            // Takes the first card on this page that has a copy left and that the validator allows
            // in the deck. Null means that this page has nothing more to give, and the arrow is
            // clicked instead.
            var slot = page.CardList.CurrentPage.FirstOrDefault(s => s.CardView != null && s.Count > 0
                && DeckValidator.CanAddCard(s.CardView.TradingCard!.Id, page.Get<DeckEditor>()!.DeckWindow.Deck) == CardValidity.Valid);
            m_game.Click(slot == null ? GameBench.Find<RectTransform>(page, "arrowRightButton") : slot.CardDummy);
            clicks++;
            // A turned page needs time to settle before its slots are read again; an added card
            // needs only a moment.
            m_game.Bench.Frames(slot == null ? 60 : 2);
        }
        Assert.Equal(45, page.Get<DeckEditor>()!.DeckWindow.Deck.CardGuids.Count);
        Show("deck-full");
        m_game.Click(page.Get<DeckEditor>()!.DeckWindow.ManaCurveButton!);
        m_game.Bench.Frames(30);
        Show("deck-curve");

        // Sorted, because only the cards matter and not their order. The same list is compared
        // with the saved deck and with the pasted one.
        var cards = page.Get<DeckEditor>()!.DeckWindow.Deck.CardGuids.OrderBy(static c => c.Value).ToList();
        GameBench.Find<UITooltip>(page, "linkButton").Display(true);
        Assert.True(GameBench.Has(page, "tooltip"));
        // Nothing else here fills the clipboard before the paste further down, so the code pasted
        // there comes from this click.
        m_game.Click(page, "linkButton");
        Answer("buttonOk");
        m_game.Click(page, "saveButton");
        decks = m_game.See<MatchmakingUI>(UIMenu.MatchmakingUI);
        m_game.TakeRewards(); // for the first deck
        var kept = Assert.Single(ZepMain.PlayerProfile!.DeckProvider.GetCustomDecks());
        Assert.Equal(cards, kept.CardGuids.OrderBy(static c => c.Value));
        Show("decks-one");

        // The code makes the same deck again.
        m_game.Click(decks, "createButton");
        page = m_game.See<CardCollectionUI_Mobile>(UIMenu.CardCollectionUI);
        m_game.Until(() => page.CardList.CardPerPage > 0);
        m_game.Click(page, "pasteButton");
        Assert.Equal(cards, page.Get<DeckEditor>()!.DeckWindow.Deck.CardGuids.OrderBy(static c => c.Value));

        // Under the pointer a row shows its card beside the list.
        var row = page.Get<DeckEditor>()!.DeckWindow.Rows.MinBy(static r => r.Transform.Index)!;
        var at = PlaceOf((RectTransform)row.Transform);
        m_game.Bench.Move(at.X, at.Y);
        m_game.Bench.Frames(100);
        // Taken directly, because Show would let sixty more frames pass first.
        if (s_pictures != null)
            Bench.Screenshot(Path.Combine(s_pictures, "deck-row.png"));
        // The deck window has no other CardView below it, so the single one found is the preview.
        var preview = new List<CardView>();
        page.Get<DeckEditor>()!.DeckWindow.SceneObject.AllBelow(preview);
        var corners = new Vector3[4];
        Assert.Single(preview).Visual.WorldCorners(corners);
        float right = GameSingleton.Instance.CameraUI!.WorldToScreen(corners[2]).X;
        // The preview must end on the screen and at least 150 pixels left of the pointer, so that
        // it doesn't cover the row. With the pointer at 1000, its right edge may lie anywhere from
        // 0 to 850.
        Assert.InRange(right, 0, at.X - 150);

        // A row goes back to the collection, and a text that is no code changes nothing.
        m_game.Bench.Frames(20);
        Show("deck-pasted");
        m_game.Click(page.Get<DeckEditor>()!.DeckWindow.Rows.MinBy(static r => r.Transform.Index)!);
        Assert.Equal(44, page.Get<DeckEditor>()!.DeckWindow.Deck.CardGuids.Count);
        Clipboard.Text = "/////w==";
        m_game.Click(page, "pasteButton");
        Answer("buttonOk");
        Assert.Equal(44, page.Get<DeckEditor>()!.DeckWindow.Deck.CardGuids.Count);

        // What the server refuses stays on the table.
        var foreign = GameSingleton.Instance.AllDisplayableTradingCards.First(c => page.CardsCount.GetValueOrDefault(c.Id) == 0);
        // Added through the window itself, since a slot without copies can't be clicked into the
        // deck. It brings the deck from 44 back to 45, so the number of cards gives no cause for a
        // question and only the foreign card is left to refuse.
        page.Get<DeckEditor>()!.DeckWindow.AddCard(foreign.Id);
        m_game.Click(page, "saveButton");
        Assert.Contains(i18n.DisplayedName(foreign.CardData!.Id), GameBench.Find<Text>(m_game.See<PopupInfoUI>(UIMenu.PopupInfoUI), "descriptionText").Value);
        Answer("buttonOk");
        Assert.Equal(45, page.Get<DeckEditor>()!.DeckWindow.Deck.CardGuids.Count);
        // The refused save has neither added a deck nor replaced the kept one.
        Assert.Single(ZepMain.PlayerProfile.DeckProvider.GetCustomDecks());
        m_game.Click(page, "cancelButton");
        var question = m_game.See<PopupInfoUI>(UIMenu.PopupInfoUI);
        m_game.Bench.Key(Key.Escape); // takes the leaving back, not the deck
        // The popup may be gone altogether or only closed; either ends the wait.
        m_game.Until(() => question == null || !question.IsOpen);
        m_game.Bench.Frames(60);
        Assert.Equal(45, page.Get<DeckEditor>()!.DeckWindow.Deck.CardGuids.Count);
        m_game.Click(page, "cancelButton");
        Answer("buttonLater");
        m_game.See<MatchmakingUI>(UIMenu.MatchmakingUI);

        m_game.Click(m_game.See<CollectionMenuUI>(UIMenu.CollectionMenuUI), "returnButton");
        m_game.Click(m_game.See<MainMenuUI>(UIMenu.MainMenuUI), "playButton");
        decks = m_game.See<MatchmakingUI>(UIMenu.MatchmakingUI);
        // The deck saved first is still the chosen one after the way through the main menu,
        // although a second was begun and dropped.
        Assert.Equal(kept.Id, decks.Deck!.Id);
        m_game.Click(decks, "playButton");
        m_game.Until(() => MainStateMachine.Instance!.CurrentState.Is(out Corvane.ZEP.Fights.FightState? _), "the fight");
    }

    /// <summary>
    /// Goes through both sides of the limit in one editor. A preset of 45 cards and two more make
    /// 47, which is two too many; five taken out leave 42, which is three too few. The first can't
    /// be saved, the second can after a question, but it can't be played.
    /// </summary>
    [Fact]
    public void Who_keeps_or_plays_a_deck_reads_how_many_cards_it_lacks_or_has_too_many()
    {
        m_game.Click(Enter(), "createButton");
        var page = m_game.See<CardCollectionUI_Mobile>(UIMenu.CardCollectionUI);
        m_game.Until(() => page.CardList.CardPerPage > 0);
        var editor = page.Get<DeckEditor>()!;
        // Pasting a preset of the deck's own god fills the deck without 45 clicks.
        Clipboard.Text = ZepMain.DeckConfiguration!.GetDeckPreset(editor.DeckWindow.Deck.God)!.EncodeDeck();
        m_game.Click(page, "pasteButton");
        // Picks two cards that the player has copies of beyond those in the deck, and to which the
        // validator objects only with DeckFull. The list is made before the loop, because each
        // card added changes the deck that the filter reads.
        foreach (var card in page.FilteredCards.Where(c => page.CardsCount.GetValueOrDefault(c.Id) > editor.DeckWindow.Deck.GetTradingCardOccurenceNumber(c.Id)
            && DeckValidator.CanAddCard(c.Id, editor.DeckWindow.Deck) == CardValidity.DeckFull).Take(2).ToList())
            Assert.True(editor.AddCardToDeck(card));
        m_game.Click(page, "saveButton");
        Assert.Contains("Take out 2 cards", Question());
        Show("deck-bursting");
        Answer("buttonOk");

        // Copied first, because each removal changes the list that is being read.
        foreach (var card in editor.DeckWindow.Deck.CardGuids.Take(5).ToList())
            Assert.True(editor.RemoveCardFromDeck(GameSingleton.Instance.GetTradingCard(card)!));
        m_game.Click(page, "saveButton");
        Assert.Contains("3 more cards", Question());
        Show("deck-incomplete");
        // Too few cards are only asked about, so this answer saves the deck and leaves the editor.
        Answer("buttonSure");
        var decks = m_game.See<MatchmakingUI>(UIMenu.MatchmakingUI);
        m_game.TakeRewards(); // for the first deck
        m_game.Click(m_game.See<CollectionMenuUI>(UIMenu.CollectionMenuUI), "returnButton");
        m_game.Click(m_game.See<MainMenuUI>(UIMenu.MainMenuUI), "playButton");
        decks = m_game.See<MatchmakingUI>(UIMenu.MatchmakingUI);
        m_game.Bench.Frames(60);
        m_game.Click(decks, "playButton");
        // The page stays open after the click and tells the reason: 45 - 42 = 3.
        Assert.Equal("This deck lacks 3 cards.", GameBench.Find<Text>(decks, "playInfoText").Value);
        Show("decks-incomplete");

        string Question() => GameBench.Find<Text>(m_game.See<PopupInfoUI>(UIMenu.PopupInfoUI), "descriptionText").Value;
    }

    /// <summary>Else nobody could tell which he may want to craft.</summary>
    [Fact]
    public void Cards_that_a_code_has_and_the_player_hasnt_are_named()
    {
        m_game.Click(Enter(), "createButton");
        var page = m_game.See<CardCollectionUI_Mobile>(UIMenu.CardCollectionUI);
        m_game.Until(() => page.CardList.CardPerPage > 0);
        var god = page.Get<DeckEditor>()!.DeckWindow.Deck.God;
        // Printings of one card share its data, and the card is lacking only if the player has no
        // copy of any of them. One printing then stands for the card, so that no name comes twice.
        // Fourteen are needed to get past the ten that the popup names.
        var lacking = GameSingleton.Instance.AllDisplayableTradingCards.GroupBy(static c => c.CardDataAsset.Id)
            .Where(printings => printings.All(c => page.CardsCount.GetValueOrDefault(c.Id) == 0)).Select(static printings => printings.First()).Take(14).ToList();
        var names = lacking.ConvertAll(static c => i18n.DisplayedName(c.CardData!.Id));
        // With 2 cards both are named and nothing follows. With 14 the popup names ten and ends
        // with " + 4" for the rest.
        foreach (int count in new[] { 2, 14 })
        {
            Clipboard.Text = Deck.Custom(ZepMain.DeckConfiguration!.Cards!, god, "", lacking.Take(count).Select(static c => c.Id)).EncodeDeck();
            m_game.Click(page, "pasteButton");
            string told = GameBench.Find<Text>(m_game.See<PopupInfoUI>(UIMenu.PopupInfoUI), "descriptionText").Value;
            Show($"deck-code-{count}");
            Assert.Equal(Math.Min(count, 10), names.Count(n => told.Contains(n, StringComparison.Ordinal)));
            Assert.Equal(count > 10, told.EndsWith(" + 4", StringComparison.Ordinal));
            Answer("buttonOk");
        }

        // Who looks for one of them finds out why it isn't there.
        m_game.Click(page, "researchField");
        // The player owns no printing of this card, so the search leaves the page empty and the
        // text there has to explain it.
        m_game.Bench.Type(names[0]);
        m_game.Bench.Frames(30);
        Show("deck-lacks");
        Assert.Equal(GameSingleton.GetText("DECK_NOTHING_FOUND"), GameBench.Find<Text>(page, "nothingFound").Value);
    }

    /// <summary>Who only looks at the starter deck leaves without a question; a copy that he has asked for isn't lost without one.</summary>
    [Fact]
    public void A_copy_of_the_starter_deck_is_kept()
    {
        var decks = Enter();
        Show("decks-starter");
        // The starter deck can be looked at and copied, but not edited; the player's own copy
        // further down can.
        Assert.False(GameBench.Has(decks, "editButton"));
        m_game.Click(decks, "lookButton");
        var page = m_game.See<CardCollectionUI_Mobile>(UIMenu.CardCollectionUI);
        Assert.Equal(45, page.Get<DeckEditor>()!.DeckWindow.Deck.CardGuids.Count);
        Assert.True(GameBench.Has(page, "changeInfo"));
        Show("deck-starter");
        m_game.Click(page, "cancelButton");
        decks = m_game.See<MatchmakingUI>(UIMenu.MatchmakingUI);
        // Looking has left no copy behind. No popup was answered on the way out, so a question
        // would have kept the page from coming.
        Assert.Empty(ZepMain.PlayerProfile!.DeckProvider.GetCustomDecks());

        m_game.Click(decks, "cloneButton");
        page = m_game.See<CardCollectionUI_Mobile>(UIMenu.CardCollectionUI);
        m_game.Until(() => page.CardList.CardPerPage > 0);
        m_game.Click(page, "cancelButton");
        // Unlike the mere look above, leaving a copy raises a question, and this answer keeps it
        // although the way out was the cancel button.
        Answer("buttonSure");
        decks = m_game.See<MatchmakingUI>(UIMenu.MatchmakingUI);
        m_game.TakeRewards(); // for the first deck
        Assert.Equal(45, Assert.Single(ZepMain.PlayerProfile!.DeckProvider.GetCustomDecks()).CardGuids.Count);
        Show("decks-copy");
        // A card that is in all of them would tell none from another.
        Assert.Distinct(ZepMain.DeckConfiguration!.DeckPresets.Select(static d => d.Illustration(GameSingleton.Instance.TradingCardDictionary, [])!.Name));
        Assert.True(GameBench.Find<Button>(decks, "editButton").Interactable);
        m_game.Click(decks, "editButton");
        m_game.Bench.Frames(5);
        // The note that a starter deck stays as it is has no place over a deck of the player's
        // own.
        Assert.DoesNotContain(Scene.All<Text>(), static t => t.Value == GameSingleton.GetText("DECK_PRECO_STAYS"));

        // Only what replaces a deck is asked about.
        page = m_game.See<CardCollectionUI_Mobile>(UIMenu.CardCollectionUI);
        m_game.Click(page, "saveButton");
        Answer("buttonSure");
        m_game.See<MatchmakingUI>(UIMenu.MatchmakingUI);
    }

    [Fact]
    public void Who_deletes_a_deck_is_told_when_the_server_refuses()
    {
        // Announced before the refusal happens, since the game logs it as an error.
        LoggedErrors.Expect("cannot remove deck");
        var decks = Enter();
        // Sent as a command, without the editor, because the deck only has to exist. It belongs to
        // the god whose decks the page shows, so it turns up in the first slot.
        ZepMain.PlayerProfileSynchroFrame!.SaveDeckCmd(Deck.Custom(ZepMain.DeckConfiguration!.Cards!, decks.God, "Mine", []));
        m_game.Until(() => decks.DeckSelectionUI.CustomSlots[0].Deck != null, "the deck");
        m_game.TakeRewards(); // for the first deck
        // Empties the account's decks on the server's loop without a word to the client. The page
        // still shows the deck, and its deletion asks for something that the server no longer has.
        m_game.Server.Loop.Post(() =>
        {
            var (accounts, player) = (m_game.Server.Realm.Accounts, m_game.Server.Realm.Online.Single().Account);
            var state = accounts.Find(player);
            state.Decks.Clear();
            accounts.Save(player, state);
        });
        m_game.Click(decks.DeckSelectionUI.CustomSlots[0]);
        m_game.Bench.Frames(10);
        m_game.Click(decks, "deleteButton");
        Answer("buttonYes");
        m_game.Until(static () => Scene.All<Text>().Any(static t => t.Value == "Still here"), "the refusal");
        // The refusal must also end the wait, or the page would stay locked.
        Assert.False(decks.WaitForDeckList);

        // Nor does the page wait for ever for a word on it.
        Answer("buttonOk");
        // Swallows the answer to a deletion and lets other messages pass, so the page can only end
        // its wait by itself.
        m_game.Server.Misbehaviour.Stranger = static message => message is RemoveDeckEvent ? [] : [new(message)];
        // The old popup must be gone first, or the next Answer could find it instead of the new
        // question.
        m_game.Until(static () => UICreator.Instance.GetUI<PopupInfoUI>(UIMenu.PopupInfoUI) == null, "the end of the refusal");
        m_game.Click(decks.DeckSelectionUI.CustomSlots[0]);
        m_game.Bench.Frames(10);
        m_game.Click(decks, "deleteButton");
        Answer("buttonYes");
        // The wait is first seen to begin. Without this step the next line could be met at once,
        // before the deletion had even been sent.
        m_game.Until(() => decks.WaitForDeckList, "the question");
        m_game.Until(() => !decks.WaitForDeckList, "the end of the wait");
    }

    /// <summary>
    /// Changes a pedestal, a trophy and a chat line, then starts a fight and compares what it shows
    /// with what was chosen.
    /// </summary>
    [Fact]
    public void What_is_chosen_here_is_seen_in_the_next_fight()
    {
        m_game.Click(Enter(), "custoButton");
        var custo = m_game.See<CustoUI>(UIMenu.CustoUI);
        Show("customisation");
        // The pedestal must be one that can be chosen and isn't yet, or the comparison in the
        // fight would prove nothing.
        var pedestal = Items(custo).First(static i => i.Customisation.Is(out PedestalCustomisation? _) && i.Toggle.Interactable && !i.Toggle.IsOn);
        m_game.Click(pedestal);
        m_game.Click(pedestal); // stays: without one nothing of all this could be kept
        m_game.Click(Items(custo).First(static i => i.Customisation.Is(out TrophyCustomisation? _) && i.Toggle.IsOn)); // is taken away
        m_game.Click(custo, "dialogToggle");
        m_game.Bench.Frames(40);
        Show("customisation-chat");
        var lines = Items(custo).Where(static i => i.Customisation.Is(out ChatDialogCustomisation? _)).ToList();
        // Names tell what the fight should offer: said is off now and will be switched on, unsaid
        // is on and will be switched off.
        var (said, unsaid) = (lines.First(static l => !l.Toggle.IsOn), lines.First(static l => l.Toggle.IsOn));
        m_game.Click(unsaid);

        // Five are too few.
        m_game.Click(custo, "returnButtonMobile");
        // The page refuses to close with a line missing and stays open, so the other line can be
        // chosen and the same button tried again.
        Answer("buttonOk");
        m_game.Click(said);
        m_game.Click(custo, "returnButtonMobile");
        m_game.See<MatchmakingUI>(UIMenu.MatchmakingUI);
        m_game.Click(m_game.See<CollectionMenuUI>(UIMenu.CollectionMenuUI), "returnButton");
        m_game.Click(m_game.See<MainMenuUI>(UIMenu.MainMenuUI), "playButton");
        m_game.Click(m_game.See<MatchmakingUI>(UIMenu.MatchmakingUI), "playButton");
        m_game.Until(() => ZepMain.FightInfo != null, "the fight");
        var shown = ZepMain.FightInfo!.Allied.Customisations;
        Assert.Equal(pedestal.Customisation, shown.Pedestal);
        Assert.Null(shown.Trophy);
        // Asks for the line behind each chat entry. A null among them would be an entry left
        // without one.
        var chat = Enum.GetValues<FastChatEntry>().Select(shown.GetFastChatCustom).ToList();
        Assert.Contains(said.Customisation, chat);
        Assert.DoesNotContain(unsaid.Customisation, chat);
        Assert.DoesNotContain(null, chat);
        // What follows checks nothing more; it only gets past the first hand, so that the picture
        // shows the fight itself.
        var hand = m_game.See<MulliganUI>(UIMenu.MulliganUI);
        m_game.Until(() => GameBench.Has(hand, "confirmButton"));
        m_game.Bench.Frames(30);
        m_game.Click(hand, "confirmButton");
        m_game.Bench.Frames(400);
        Show("fight-looks");
    }

    /// <summary>
    /// The count on the slot and the cards in the deck must move together: one card in takes one
    /// copy off the slot, a failed drop changes neither, and the way back restores both.
    /// </summary>
    [Fact]
    public void A_card_is_dragged_into_the_deck_or_flies_back()
    {
        m_game.Click(Enter(), "createButton");
        var page = m_game.See<CardCollectionUI_Mobile>(UIMenu.CardCollectionUI);
        m_game.Until(() => page.CardList.CardPerPage > 0);
        var slot = page.CardList.CurrentPage[0];
        int count = slot.Count;
        Drag(PlaceOf(slot.CardDummy), PlaceOf((RectTransform)page.Get<DeckEditor>()!.DeckWindow.Transform));
        Assert.Single(page.Get<DeckEditor>()!.DeckWindow.Deck.CardGuids);
        Assert.Equal(count - 1, slot.Count);
        Drag(PlaceOf(slot.CardDummy), new(-50, 300)); // out of the window
        Assert.Single(page.Get<DeckEditor>()!.DeckWindow.Deck.CardGuids);
        Assert.Equal(count - 1, slot.Count);
        // The row is dropped on the collection, which takes the card out of the deck again.
        Drag(PlaceOf((RectTransform)page.Get<DeckEditor>()!.DeckWindow.Rows[0].Transform), PlaceOf(page.CardWindow));
        Assert.Empty(page.Get<DeckEditor>()!.DeckWindow.Deck.CardGuids);
        Assert.Equal(count, slot.Count);
    }

    [Fact]
    public void A_link_that_is_lost_while_a_deck_is_saved_costs_nothing()
    {
        m_game.Click(Enter(), "createButton");
        var page = m_game.See<CardCollectionUI_Mobile>(UIMenu.CardCollectionUI);
        m_game.Until(() => page.CardList.CardPerPage > 0);
        m_game.Click(page.CardList.CurrentPage[0].CardDummy);
        m_game.Click(page.CardList.CurrentPage[1].CardDummy);
        // Two cards are far fewer than a full deck, so saving raises the question that is answered
        // below.
        Assert.Equal(2, page.Get<DeckEditor>()!.DeckWindow.Deck.CardGuids.Count);
        m_game.Click(page, "saveButton");
        var question = m_game.See<PopupInfoUI>(UIMenu.PopupInfoUI);
        m_game.Until(() => GameBench.Has(question, "buttonSure"));
        // Set only now, when the question is already on the screen, so that it holds back the
        // answer to the save and nothing before it.
        m_game.Server.Misbehaviour.Delay = TimeSpan.FromMinutes(5); // the deck arrives, but not the answer
        m_game.Click(question, "buttonSure");
        m_game.Bench.Frames(30);
        // Closed before the links are dropped, so that a client that tries again at once can't get
        // back in.
        m_game.Server.Game.Close();
        m_game.Server.Game.DropAll();
        m_game.Bench.Frames(300);
        Show("deck-link-lost");
        // The link is gone, but the page goes on waiting instead of taking the deck for lost or
        // saved.
        Assert.True(page.WaitForDeckSaved);

        // Nothing can be changed while nobody knows what the server has.
        m_game.Bench.Frames(900);
        Assert.True(page.WaitForDeckSaved);
        // Lifted before the server opens again, or its answers to the returning client would be
        // five minutes late too.
        m_game.Server.Misbehaviour.Delay = default;
        m_game.Server.Game.Reopen();
        m_game.See<MatchmakingUI>(UIMenu.MatchmakingUI);
        m_game.TakeRewards(); // for the first deck, which the server has
        Show("deck-link-back");
        // The answer to the save never came, so the client has learnt of the deck from the server
        // after its return.
        Assert.Equal(2, Assert.Single(ZepMain.PlayerProfile!.DeckProvider.GetCustomDecks()).CardGuids.Count);
    }

    [Fact]
    public void An_answer_for_another_deck_does_not_end_the_wait_for_this_one()
    {
        m_game.Click(Enter(), "createButton");
        var page = m_game.See<CardCollectionUI_Mobile>(UIMenu.CardCollectionUI);
        m_game.Until(() => page.CardList.CardPerPage > 0);
        m_game.Click(page.CardList.CurrentPage[0].CardDummy);
        // Fetched before the server is held, because the held server couldn't be asked any more.
        var client = m_game.AskServer(static realm => realm.Online.Single());
        // While the server is held it can't answer the save, so the message sent by hand is the
        // only one that could end the wait. Leaving the block lets the true answer through.
        using (m_game.HoldServer())
        {
            m_game.Click(page, "saveButton");
            Answer("buttonSure");
            // Reports success, but for a deck with a new id and another name than the one being
            // saved.
            client.Send(new SaveDeckEvent { Success = true, Deck = new() { Uuid = Guid.NewGuid().ToUuid(), GodId = (int)God.Grask, Name = "Late" } });
            // Once this deck is in the profile the client has handled the message, so a wait that
            // still goes on was not merely checked too early.
            m_game.Until(static () => ZepMain.PlayerProfile!.DeckProvider.GetCustomDecks().Any(static d => d.Name == "Late"), "the late answer");
            m_game.Bench.Frames(5);
            Assert.True(page.WaitForDeckSaved);
        }
        m_game.See<MatchmakingUI>(UIMenu.MatchmakingUI);
    }

    /// <summary>Some servers number a new deck themselves, and all tell the cards in an order of their own.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void An_answer_that_comes_too_late_still_tells_that_the_deck_is_kept(bool isNumberedAnew)
    {
        m_game.Click(Enter(), "createButton");
        var page = m_game.See<CardCollectionUI_Mobile>(UIMenu.CardCollectionUI);
        m_game.Until(() => page.CardList.CardPerPage > 0);
        // Needs two copies, because the deck is to hold one card twice and another once. A deck
        // told in another order, such as B, A, A for A, A, B, must still be known as the same.
        var slot = page.CardList.CurrentPage.First(static s => s.Count > 1);
        foreach (var card in new[] { slot, slot, page.CardList.CurrentPage.First(s => s != slot) })
        {
            m_game.Click(card.CardDummy);
            m_game.Bench.Frames(2);
        }
        Assert.Equal(3, page.Get<DeckEditor>()!.DeckWindow.Deck.CardGuids.Count);
        m_game.Server.Misbehaviour.Stranger = message =>
        {
            // Flipping the lowest bit gives the deck an id that the client never sent. In the
            // other case the answer passes unchanged.
            if (isNumberedAnew && message is SaveDeckEvent saved)
                saved.Deck.Uuid.LowBits ^= 1;
            return [new(message)];
        };
        using (m_game.HoldServer())
        {
            m_game.Click(page, "saveButton");
            Answer("buttonSure");
            // Held until the client gives up by itself and says so in a popup; only then does the
            // block end and the answer arrive.
            m_game.Until(() => !page.WaitForDeckSaved, "the end of patience");
            Answer("buttonOk");
        }
        m_game.Until(static () => ZepMain.PlayerProfile!.DeckProvider.GetCustomDecks().Any(), "the late answer");
        m_game.TakeRewards(); // for the first deck
        // The editor is left by the menu, with no popup answered: the late answer has to have
        // marked the deck as kept.
        m_game.Click(m_game.See<CollectionMenuUI>(UIMenu.CollectionMenuUI), "returnButton");
        m_game.See<MatchmakingUI>(UIMenu.MatchmakingUI); // nobody asks whether to save it
    }

    /// <summary>It was recycled a moment before, or by another program.</summary>
    [Fact]
    public void A_deck_is_refused_by_the_name_of_the_card_that_is_gone()
    {
        m_game.Click(Enter(), "createButton");
        var page = m_game.See<CardCollectionUI_Mobile>(UIMenu.CardCollectionUI);
        m_game.Until(() => page.CardList.CardPerPage > 0);
        m_game.Click(page.CardList.CurrentPage[0].CardDummy);
        var card = Assert.Single(page.Get<DeckEditor>()!.DeckWindow.Deck.CardGuids);
        // The change is a difference, so the negative count of all copies brings the card down to
        // zero.
        m_game.OnServer(realm => realm.Collections.Change(realm.Online.Single(), [new(card.Value, -ZepMain.PlayerProfile!.GetCardCount(card))]));
        // The client must know of the loss before it saves.
        m_game.Until(() => ZepMain.PlayerProfile!.GetCardCount(card) == 0, "the card's end");
        m_game.Click(page, "saveButton");
        Answer("buttonSure");
        // Looks through all popups for the name, since the question just answered is of the same
        // kind and may still be found while it closes.
        m_game.Until(() => Scene.All<PopupInfoUI>().Any(p => p.IsOpen && GameBench.Find<Text>(p, "descriptionText").Value.Contains(
            i18n.DisplayedName(GameSingleton.Instance.GetTradingCard(card)!.CardData!.Id), StringComparison.Ordinal)), "the card's name");
    }

    /// <summary>The question closes over the cards, and the second click would take one.</summary>
    [Fact]
    public void Two_clicks_on_an_answer_change_nothing_below()
    {
        m_game.Click(Enter(), "createButton");
        var page = m_game.See<CardCollectionUI_Mobile>(UIMenu.CardCollectionUI);
        m_game.Until(() => page.CardList.CardPerPage > 0);
        m_game.Click(page.CardList.CurrentPage[0].CardDummy);
        m_game.Click(page, "saveButton");
        var question = m_game.See<PopupInfoUI>(UIMenu.PopupInfoUI);
        m_game.Until(() => GameBench.Has(question, "buttonLater"));
        // Found once and kept, so that the second click goes to the same button even though the
        // first has begun to close the popup.
        var answer = GameBench.Find<Button>(question, "buttonLater");
        m_game.Click(answer);
        m_game.Click(answer);
        m_game.Bench.Frames(60);
        // One card as before: the second click has neither added a card nor taken one out.
        Assert.Single(page.Get<DeckEditor>()!.DeckWindow.Deck.CardGuids);
    }

    /// <summary>He has neither a place for decks of one's own nor all the cards for one.</summary>
    [Fact]
    public void The_deck_of_a_god_who_is_not_won_cannot_be_copied()
    {
        var decks = Enter();
        // Set in the client's profile only, with Grask as the one god who is won. The page has to
        // be refreshed to take notice.
        ZepMain.PlayerProfile!.SetGodsState([God.Grask]);
        decks.RefreshGodList();
        foreach (var god in new[] { God.Skarn, God.Grask })
        {
            m_game.Click(Scene.All<GodButton>().Single(b => b.God == god));
            m_game.Bench.Frames(30);
            Show($"decks-{god}");
            // The deck of a god who isn't won is still shown; only the button for copying is
            // missing.
            Assert.Equal(god, decks.Deck!.God);
            Assert.Equal(god == God.Grask, GameBench.Has(decks, "cloneButton"));
        }
    }

    /// <summary>A deck more could be built, and then neither be saved nor seen.</summary>
    [Theory]
    [InlineData(7, false, true)]
    [InlineData(30, false, false)]
    [InlineData(6, true, true)]
    public void No_more_decks_are_begun_than_there_is_room_for(int count, bool canCopy, bool canCreate)
    {
        var decks = Enter();
        var provider = ZepMain.PlayerProfile!.DeckProvider;
        // The first seven decks go to Grask and the rest to Skarn. Seven fill Grask's room but
        // leave some for Wardel; 30, which is 7 and 23, leave none even for Wardel, who has no
        // deck; six leave room for both.
        for (int i = 0; i < count; i++)
            provider.AddCustomDeck(Deck.Custom(ZepMain.DeckConfiguration!.Cards!, i < 7 ? God.Grask : God.Skarn, $"{i}"));
        decks.RefreshDeckList();
        Assert.Equal((God.Grask, canCopy), (decks.God, GameBench.Find<Button>(decks, "cloneButton").Interactable));
        Assert.Equal(canCopy, GameBench.Has(decks, "lookButton"));
        m_game.Click(Scene.All<GodButton>().Single(static b => b.God == God.Wardel));
        m_game.Bench.Frames(30);
        // A button that is missing and one that can't be pressed both mean no. Has comes first, so
        // that a missing button isn't searched for.
        Assert.Equal(canCreate, GameBench.Has(decks, "createButton") && GameBench.Find<Button>(decks, "createButton").IsInteractable);
    }

    /// <summary>
    /// Reads the items below the page anew at each call, so it must be called again after the page
    /// has switched to another kind.
    /// </summary>
    private static List<CustoItem> Items(CustoUI custo)
    {
        var items = new List<CustoItem>();
        custo.SceneObject.AllBelow(items);
        return items;
    }

    /// <summary>
    /// Takes the centre of the rectangle from its own space through the world to the screen, where
    /// the pointer moves. The depth is dropped.
    /// </summary>
    private static Vector2 PlaceOf(RectTransform what)
    {
        var at = GameSingleton.Instance.CameraUI!.WorldToScreen(what.ToWorld(new(what.Rect.Centre, 0)));
        return new(at.X, at.Y);
    }

    /// <summary>
    /// The pointer moves in eight equal steps with frames between them, so that the game sees a
    /// drag and not a jump. From 0 to 800 it passes 100, 200 and so on, and the eighth step lands
    /// exactly on the target. The last frames let the card settle or fly back.
    /// </summary>
    private void Drag(Vector2 from, Vector2 to)
    {
        m_game.Bench.Press(from.X, from.Y);
        for (int i = 1; i <= 8; i++)
        {
            var at = Vector2.Lerp(from, to, i / 8f);
            m_game.Bench.Move(at.X, at.Y);
            m_game.Bench.Frames(2);
        }
        m_game.Bench.Release();
        m_game.Bench.Frames(30);
    }

    /// <summary>
    /// Waits for each page before the next click. The collection's tabs are a menu of their own
    /// beside the card page, and its deck button leads to the page returned here.
    /// </summary>
    private MatchmakingUI Enter()
    {
        m_game.SignIn();
        m_game.Click(m_game.See<MainMenuUI>(UIMenu.MainMenuUI), "collectionButton");
        m_game.See<CardCollectionUI_Mobile>(UIMenu.CardCollectionUI);
        var tabs = m_game.See<CollectionMenuUI>(UIMenu.CollectionMenuUI);
        m_game.Click(tabs.GetDeckButtonTransform());
        return m_game.See<MatchmakingUI>(UIMenu.MatchmakingUI);
    }

    /// <summary>
    /// Needs a popup that is open or about to open. The button may come later than the popup, so it
    /// is awaited too, and the frames afterwards give the popup time to close.
    /// </summary>
    private void Answer(string button)
    {
        var popup = m_game.See<PopupInfoUI>(UIMenu.PopupInfoUI);
        m_game.Until(() => GameBench.Has(popup, button), button);
        m_game.Click(popup, button);
        m_game.Bench.Frames(20);
    }

    /// <summary>
    /// Does nothing without a picture folder, so a test must never count on it to let time pass:
    /// steps that need frames have to ask for them themselves. With a folder it runs 60 frames and
    /// sleeps at least 120 milliseconds in all before the picture. A name used twice overwrites the
    /// earlier picture.
    /// </summary>
    private void Show(string name)
    {
        if (s_pictures == null)
            return;
        for (int i = 0; i < 60; i++)
        {
            m_game.Bench.Frames();
            Thread.Sleep(2); // pictures are loaded beside the frames
        }
        Bench.Screenshot(Path.Combine(s_pictures, name + ".png"));
    }
}
