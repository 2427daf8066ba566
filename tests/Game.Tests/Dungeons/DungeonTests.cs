/*
 * Plays the dungeon mode of the game client by clicks and key presses on a bench with its own
 * server in the same process, and checks both the screens and the state behind them. A test calls
 * Begin for the bench and the sign-in, and usually Enter for the way to the dungeon selection.
 * From there Buy, the matchmaking screen, FightWalk and OpenChests lead through a room and back to
 * the list of rooms. Some tests post messages of their own on the server's loop, or hold back,
 * drop and change its answers, to bring about what an ordinary run seldom shows. Log lines of
 * warning level or graver gather in m_problems, which several tests search at their end and
 * Dispose writes out beside the pictures.
 */
using com.corvane.zep.data;
using Corvane.Logging;
using Corvane.ZEP.Bars;
using Corvane.ZEP.CardViews.TalkingGods;
using Corvane.ZEP.Collections;
using Corvane.ZEP.Core;
using Corvane.ZEP.Core.Texts;
using Corvane.ZEP.Decks;
using Corvane.ZEP.Dungeons;
using Corvane.ZEP.Fights.Flow;
using Corvane.ZEP.Games.GamesCreationPublicProtocol;
using Corvane.ZEP.Games.GamesDungeonPublicProtocol;
using Corvane.ZEP.LocalServer.Services;
using Corvane.ZEP.Matchmaking;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Rewarding;
using Corvane.ZEP.Values;
using Game.Tests.Startup;
using Room = Corvane.ZEP.Games.GamesDungeonPublicProtocol.DungeonStatesEvent.Types.RoomsData.Types.Room;

namespace Game.Tests.Dungeons;

/// <summary>The way through the dungeon, by clicks. With ZEP_PICTURES each screen leaves a picture.</summary>
public sealed class DungeonTests : IDisposable
{
    /// <summary>
    /// Begin hands this to the bench as administrator and then signs in with it, so one constant
    /// keeps the two the same.
    /// </summary>
    private const string NAME = "Mirabel";

    // Who has no true relic has lost as soon as the first turn begins.
    private static readonly OvrinType[] s_none = new OvrinType[5];
    /// <summary>
    /// Five different relics for the side that is to win. Begin puts this array before or after
    /// s_none, which has the same length but holds only the default value.
    /// </summary>
    private static readonly OvrinType[] s_all = [OvrinType.Ebony, OvrinType.Emerald, OvrinType.Ivory, OvrinType.Ochre, OvrinType.CardinalRed];

    /// <summary>
    /// Listen fills this from before the bench is built until Dispose has taken it down, so lines
    /// from the start and the end of the program are in it too.
    /// </summary>
    private readonly List<string> m_problems = [];
    /// <summary>
    /// Begin sets this, so nothing that touches the bench, Dispose included, can come before Begin.
    /// </summary>
    private GameBench m_game = null!;
    private int m_pictures;

    /// <summary>
    /// Looked up anew at each use, because a new sign-in or a restart replaces PlayerProfile. A
    /// model kept in a local would go on showing the state of the old player.
    /// </summary>
    private static DungeonStateModel Model => ZepMain.PlayerProfile!.DungeonStateModel!;
    /// <summary>
    /// The exclamation mark only quiets the compiler: there is no such screen while the player is
    /// elsewhere. Waits that may begin before it exists therefore test UI for null first.
    /// </summary>
    private static DungeonUI UI => UICreator.Instance.GetUI<DungeonUI>(UIMenu.Dungeon_DungeonUI)!;

    public void Dispose()
    {
        // The bench goes first and the listener after it, so that what is logged while the program
        // shuts down still reaches m_problems before the list is written.
        m_game.Dispose();
        // The event is static and outlives this object. If Listen stayed attached, the lines of
        // later tests would go on filling this list.
        LogOutput.OnLine -= Listen;
        if (FightPointer.Pictures != null)
            File.WriteAllLines(Path.Combine(FightPointer.Pictures, "problems.txt"), m_problems);
    }

    [Fact]
    public void A_whole_dungeon_is_won_room_by_room()
    {
        Begin(wins: true);
        Enter();
        Look("dungeons");
        m_game.Click(UI.DungeonSelection, "enterButton");
        for (uint room = 1; room <= 3; room++)
        {
            SeeRooms();
            Look("rooms");
            // A room can be bought once those before it are done, and a finished one can be bought
            // again. In the second round (room is 2) the expected row is true, true, false.
            Assert.Equal([.. Enumerable.Range(1, 3).Select(r => r <= room)], Enumerable.Range(1, 3).Select(r => Model.IsBuyable(Model.GetRoom((uint)r)!)));
            // Both numbers are read before the purchase, since the assertion after it compares the
            // new balance with the old one less the price.
            uint zubels = ZepMain.PlayerProfile!.Zubels, price = Model.GetRoom(room)!.ZubelCost;
            Buy(room);
            var choice = m_game.See<MatchmakingUI>(UIMenu.MatchmakingUI);
            Assert.Equal(zubels - price, ZepMain.PlayerProfile.Zubels);
            if (room == 1)
                Look("deck");
            // Counted before the fight, so that the one card from the chests shows up as exactly
            // one more for this very room.
            int owned = Model.GetOwnedCardCountFor(room);
            m_game.Click(choice, "playButton");
            new FightWalk(m_game).ChooseHand();
            m_game.Click(m_game.See<VictoryDefeatUI>(UIMenu.EndOfFight_VictoryUI), "continueButton");
            // A card, two gains for having all relics, and the packet of the first win.
            Assert.Equal(4, OpenChests());
            Assert.Equal(owned + 1, Model.GetOwnedCardCountFor(room));
        }
        SeeRooms();
        Look("done");
        Assert.All(Enumerable.Range(1, 3), r => Assert.True(Model.GetRoom((uint)r)!.IsDone));
        // m_problems holds warnings as well. Only lines with ERROR in them fail the test.
        Assert.DoesNotContain(m_problems, p => p.Contains("ERROR", StringComparison.Ordinal));
    }

    /// <summary>Under "Play" he has played another one of the same god.</summary>
    [Fact]
    public void Who_looks_into_the_chosen_deck_goes_into_the_room_with_it()
    {
        Begin(wins: true);
        var all = ZepMain.DeckConfiguration!;
        foreach (string name in new[] { "Usual", "Daring" })
        {
            // Both decks have the god and the cards of the same preset and differ in name alone,
            // so the name is what the later assertions go by.
            ZepMain.PlayerProfileSynchroFrame!.SaveDeckCmd(Deck.Custom(all.Cards!, God.Grask, name, all.GetDeckPreset(God.Grask)!.CardGuids));
            m_game.Until(() => ZepMain.PlayerProfile!.DeckProvider.GetCustomDecks().Any(d => d.Name == name), name);
        }
        m_game.TakeRewards(); // for the first deck
        // Makes "Usual" the deck remembered from last time, so that "Daring" can be the chosen one
        // later only if the click on it has outlasted the visit to the deck.
        PlayerPreferences.SetLastSelectedDeck(ZepMain.PlayerProfile!.DeckProvider.GetCustomDecks().First(static d => d.Name == "Usual"));
        Enter();
        m_game.Click(UI.DungeonSelection, "enterButton");
        SeeRooms();
        Buy(1);
        var choice = m_game.See<MatchmakingUI>(UIMenu.MatchmakingUI);
        m_game.Click(choice.DeckSelectionUI.CustomSlots.First(static s => s.Deck?.Name == "Daring"));
        m_game.Bench.Frames(10);
        m_game.Click(choice, "editButton");
        m_game.Click(m_game.See<CardCollectionUI_Mobile>(UIMenu.CardCollectionUI), "cancelButton");
        // The screen is fetched again after each return from the collection, rather than trusting
        // the reference from before.
        choice = m_game.See<MatchmakingUI>(UIMenu.MatchmakingUI);
        Assert.Equal("Daring", choice.Deck!.Name);

        // Who builds one here takes it.
        m_game.Click(choice, "createButton");
        var page = m_game.See<CardCollectionUI_Mobile>(UIMenu.CardCollectionUI);
        // Until the page has worked out how many cards it holds, the collection isn't ready for
        // the paste.
        m_game.Until(() => page.CardList.CardPerPage > 0, "the cards");
        // The code of the chosen deck goes through the clipboard into the new one, which gives it
        // a full set of cards without picking them one by one.
        Clipboard.Text = choice.Deck.EncodeDeck();
        m_game.Click(page, "pasteButton");
        m_game.Click(page, "saveButton");
        choice = m_game.See<MatchmakingUI>(UIMenu.MatchmakingUI);
        // The new deck gets its name from the game, so the test asks only that it is neither of
        // the two known ones.
        Assert.DoesNotContain(choice.Deck!.Name, new[] { "Usual", "Daring" });
    }

    /// <summary>The second click comes while the cards open.</summary>
    [Fact]
    public void A_double_click_on_the_cards_leaves_Escape_alive()
    {
        Begin(wins: true);
        Enter();
        var preview = UICreator.Instance.GetUI<DungeonCardsPreviewUI>(UIMenu.Dungeon_DungeonCardsPreviewUI)!;
        // Kept in a local so that both clicks go to the same button, the second of them two frames
        // later, when the cards have begun to open over it.
        var button = GameBench.Find<Button>(UI.DungeonSelection, "progressionButton");
        m_game.Click(button);
        m_game.Bench.Frames(2);
        m_game.Click(button);
        See(preview);
        m_game.Bench.Key(Key.Escape);
        m_game.Until(() => !preview.IsOpen, "the dungeons");
        m_game.Click(UICreator.Instance.TopUI!, "shopButton");
        // The local is never assigned again, so this can come true only because such objects
        // compare equal to null once they are destroyed. It shows that the dungeon's screens are
        // gone, not merely closed.
        m_game.Until(() => preview == null, "the shop");
        m_game.Bench.Frames(60);
        m_game.Bench.Key(Key.Escape);
        m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
        // On the main menu Escape opens the game menu. That it does so here shows that the double
        // click has left nothing behind that swallows the key.
        m_game.Bench.Key(Key.Escape);
        Assert.True(UICreator.Instance.TopUI!.GameMenu.IsOpen);
        Assert.DoesNotContain(m_problems, static p => p.Contains("ERROR", StringComparison.Ordinal));
    }

    [Fact]
    public void Cards_are_looked_at_and_bought()
    {
        Begin(wins: true);
        GameBench.Command("player/addZubel 1000");
        Enter();
        var preview = UICreator.Instance.GetUI<DungeonCardsPreviewUI>(UIMenu.Dungeon_DungeonCardsPreviewUI)!;
        m_game.Click(UI.DungeonSelection, "progressionButton");
        See(preview);
        Look("all cards");
        m_game.Click(preview, "returnButtonMobile");
        m_game.Until(() => !preview.IsOpen, "the dungeons");
        m_game.Click(UI.DungeonSelection, "nextButton");
        Look("attic");
        // Turning to the next dungeon also moves the selected room to the first of that dungeon:
        // rooms 1 to 3 belong to the first, 4 to 6 to the second.
        Assert.Equal(4u, Model.SelectedRoom.Value);
        m_game.Click(UI.DungeonSelection, "previousButton");
        m_game.Bench.Frames(10);
        m_game.Click(UI.DungeonSelection, "enterButton");
        SeeRooms();

        m_game.Click(UI.RoomSelection, "rulesButton");
        Look("rules");
        m_game.Click(UI.RoomSelection, "roomNameText");
        m_game.Bench.Frames(10);
        // A click elsewhere on the screen closes the rules. The next lines try the same with
        // Escape, which must close the rules but leave the list of rooms open.
        Assert.False(GameBench.Has(UI.RoomSelection, "rulesContentObject"));
        m_game.Click(UI.RoomSelection, "rulesButton");
        m_game.Bench.Key(Key.Escape);
        m_game.Bench.Frames(10);
        Assert.Equal((false, true), (GameBench.Has(UI.RoomSelection, "rulesContentObject"), UI.RoomSelection.IsOpen));
        m_game.Click(UI.RoomSelection, "progressionButton");
        See(preview);
        Look("cards of a room");
        uint zubels = ZepMain.PlayerProfile!.Zubels;
        for (int i = 0; i < 3; i++)
        {
            int owned = Model.GetOwnedCardCountFor(1);
            m_game.Click(preview, "buyButton");
            // The cards alone aren't enough to wait for: while the blocker is up it lies over the
            // screen, and the second click would test nothing.
            m_game.Until(() => Model.GetOwnedCardCountFor(1) > owned && !GameBench.Has(preview, "waitServerBlocker"), "the cards");
            m_game.Click(preview, "buyButton"); // a double click is one purchase
            m_game.Bench.Frames(30);
        }
        Look("bought cards");
        // Three rounds of two clicks cost 900 in all, which is 300 a round. Had a second click
        // counted as well, the balance would be lower.
        Assert.Equal((zubels - 900, 10), (ZepMain.PlayerProfile.Zubels, Model.GetOwnedCardCountFor(1)));
        // With ten cards of the room in hand there is nothing left to buy here, so the button goes
        // dead.
        Assert.False(GameBench.Find<Button>(preview, "buyButton").Interactable);

        m_game.Click(preview, "card1");
        var zoom = preview.SceneObject.Below<DungeonCardPreviewZoom>()!;
        See(zoom);
        Look("one card");
        // Each Escape takes away one layer: first the single card, then the cards of the room, and
        // only then is the list of rooms in front again.
        m_game.Bench.Key(Key.Escape);
        m_game.Until(() => !zoom.IsOpen, "the cards");
        m_game.Bench.Key(Key.Escape);
        m_game.Until(() => !preview.IsOpen, "the rooms");

        Buy(1);
        m_game.Click(m_game.See<MatchmakingUI>(UIMenu.MatchmakingUI), "cloneButton");
        m_game.Until(() => IsOpen(UIMenu.CardCollectionUI), "the deck");
        m_game.Bench.Frames(30);
        Look("building");
        LeaveCopy();
        m_game.See<MatchmakingUI>(UIMenu.MatchmakingUI);
        // The entry is already paid, so the way back from matchmaking leads to the screen of the
        // bought room and not to the list of rooms.
        m_game.Bench.Key(Key.Escape);
        See(UI.RoomSelected);
        Look("room");
        Assert.True(GameBench.Has(UI.RoomSelected, "rulesContentObject"));
        Assert.DoesNotContain(m_problems, p => p.Contains("ERROR", StringComparison.Ordinal));
    }

    /// <summary>He doesn't speak each time.</summary>
    [Fact]
    public void The_landlord_is_glad_of_a_purchase_where_he_can_be_seen()
    {
        Begin(wins: true);
        Enter();
        m_game.Click(UI.DungeonSelection, "enterButton");
        SeeRooms();
        var preview = UICreator.Instance.GetUI<DungeonCardsPreviewUI>(UIMenu.Dungeon_DungeonCardsPreviewUI)!;
        // Searched among inactive objects too, because his speech bubble is hidden until he says
        // something.
        var words = UI.Tooltip.SceneObject.Below<AnimatedMenu>(inactive: true)!;
        // Goes round until he has spoken, with a limit of 50, since a single silent round proves
        // nothing. The body ends with the cards closed, and that is when he may be seen to speak.
        for (int i = 0; !words.IsOpen; i++)
        {
            Assert.True(i < 50, "He never speaks.");
            m_game.Click(UI.RoomSelection, "progressionButton");
            See(preview);
            // The server sends the news of a successful purchase by itself. No card is bought and
            // no Zubels are spent, so the rounds can be repeated at will.
            m_game.Server.Loop.Post(() => m_game.Server.Realm.Online.Single().Send(new DungeonRoomCardsBuyEvent { Success = true, RoomId = 1 }));
            m_game.Bench.Frames(20);
            // The cards still cover him here, and a remark now would be lost on the player.
            Assert.False(words.IsOpen);
            m_game.Bench.Key(Key.Escape);
            // NONE means that the cards have gone altogether, whereas IsOpen may already change
            // while they are still closing.
            m_game.Until(() => preview.CurrentState == AnimatedMenu.State.NONE, "the rooms");
            m_game.Bench.Frames(10);
        }
        Look("landlord");
    }

    [Fact]
    public void A_defeat_costs_the_entry_and_brings_a_chest_all_the_same()
    {
        Begin(wins: false);
        FightInFirstRoom();
        m_game.Click(m_game.See<VictoryDefeatUI>(UIMenu.EndOfFight_DefeatUI), "continueButton");
        // A defeat brings one chest, where a first victory with all relics brings four.
        Assert.Equal(1, OpenChests());
        SeeRooms();
        Assert.False(Model.GetRoom(1)!.IsDone);
        // Zero stands for no bought room: the entry is used up by the fight even though the room
        // isn't done.
        Assert.Equal(0u, Model.BoughtRoom.Value);
        string zubels = ZepMain.PlayerProfile!.Zubels.ToStringWithSeparators();
        // The shown number may lag behind the profile, so the test waits for the text, formatted
        // with the same separators, instead of comparing at once.
        m_game.Until(() => GameBench.Find<Text>(CurrencyCountUI.Current!, "zubels").Value == zubels, "what the player has now");
        // After a fight the way back is the way out.
        m_game.Bench.Key(Key.Escape);
        m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
    }

    /// <summary>The way into a room lies under the button.</summary>
    [Theory]
    [InlineData(0.1)]
    [InlineData(0.7)]
    public void Whoever_presses_on_after_a_fight_buys_nothing_that_he_has_not_seen(double pause)
    {
        Begin(wins: true);
        FightInFirstRoom();
        m_game.Click(m_game.See<VictoryDefeatUI>(UIMenu.EndOfFight_VictoryUI), "continueButton");
        var rewards = m_game.See<DungeonRewardUI>(UIMenu.Dungeon_DungeonRewardUI);
        m_game.Bench.Frames(120);
        // The chests are opened here and not through OpenChests, which would itself click on to
        // the next screen. This test needs to do that last step with raw presses.
        foreach (var chest in Scene.All<DungeonRewardChest>().Where(static c => c.SceneObject.ActiveInScene).ToList())
            m_game.Click(chest.SceneObject.Below<Button>()!);
        m_game.Until(() => GameBench.Has(rewards, "continueButton"), "the way on");
        // Begin has set the clock to triple speed. The pauses between the presses are meant in
        // seconds at 60 frames each, so normal speed is needed from here on.
        Clock.Scale = 1;
        m_game.Bench.Frames(60);
        uint zubels = ZepMain.PlayerProfile!.Zubels;
        // The place on the screen is taken once, while the button is there. Later presses go to
        // that point whatever lies under it by then, as with a player who doesn't look.
        var at = GameSingleton.Instance.CameraUI!.WorldToScreen(GameBench.Find<Button>(rewards, "continueButton").Transform.Position);
        // Only presses made while the list of rooms stands ready count towards the two seconds;
        // those before it appears add nothing. With a pause of 0.7 three such presses are enough
        // (2.1), with 0.1 it takes about twenty.
        for (double seen = 0; seen < 2; seen += UI != null && UI.RoomSelection.CurrentState == AnimatedMenu.State.IDLE ? pause : 0)
        {
            m_game.Bench.Press(at.X, at.Y);
            m_game.Bench.Release();
            // A pause of 0.1 gives 6 - 3 = 3 frames between presses, and 0.7 gives 42 - 3 = 39.
            m_game.Bench.Frames((int)(pause * 60) - 3);
        }
        // A second without any press. After such a rest the same point must work as a button
        // again, which the press below shows.
        m_game.Bench.Frames(60);
        Assert.Equal((zubels, AnimatedMenu.State.IDLE), (ZepMain.PlayerProfile.Zubels, UI!.RoomSelection.CurrentState));
        m_game.Bench.Press(at.X, at.Y); // who has looked round is let in
        m_game.Bench.Release();
        m_game.See<MatchmakingUI>(UIMenu.MatchmakingUI);
        Assert.Equal(zubels - 20, ZepMain.PlayerProfile.Zubels);
    }

    /// <summary>At each step the link breaks, and at the end the program is started again: the room is paid for once and waits.</summary>
    [Fact]
    public void What_is_paid_for_outlives_lost_links_and_the_program()
    {
        Begin(wins: true);
        bool isLost = false; // an answer, with the link still there
        // The function gets each message of the server and returns what is delivered instead.
        // isLost stays false for other messages, the first DungeonStatesEvent sets it and yields
        // an empty list, and from then on all pass unchanged.
        m_game.Server.Misbehaviour.Stranger = message => !isLost && (isLost = message is DungeonStatesEvent) ? [] : [new(message)];
        Enter();
        // Makes sure that an answer really was swallowed, as otherwise the test would prove
        // nothing about it.
        Assert.True(isLost);
        LoseLink();
        m_game.Until(() => UI.DungeonSelection.CurrentState == AnimatedMenu.State.IDLE, "the dungeons");
        m_game.Click(UI.DungeonSelection, "enterButton");
        SeeRooms();
        LoseLink();
        uint zubels = ZepMain.PlayerProfile!.Zubels;
        Buy(1);
        LoseLink(); // with the answer under way, or the question
        // Three ends are possible, depending on where the break fell: matchmaking is open, the
        // bought room is shown, or the list of rooms is back with a button that can be pressed
        // because the server never got the question.
        m_game.Until(() => IsOpen(UIMenu.MatchmakingUI) || UI.RoomSelected.CurrentState == AnimatedMenu.State.IDLE
            || GameBench.Has(UI.RoomSelection, "buyButton") && Buttons(1).First(b => b.Name == "buyButton").IsInteractable, "a way on");
        // Buys again only in the third case. Where the purchase went through, a second one would
        // spoil the check that 20 Zubels are gone just once.
        if (!IsOpen(UIMenu.MatchmakingUI) && UI.RoomSelected.CurrentState != AnimatedMenu.State.IDLE)
            Buy(1);
        m_game.Until(() => IsOpen(UIMenu.MatchmakingUI) || UI.RoomSelected.CurrentState == AnimatedMenu.State.IDLE, "the room");
        if (!IsOpen(UIMenu.MatchmakingUI))
            m_game.Click(UI.RoomSelected, "enterButton");
        m_game.See<MatchmakingUI>(UIMenu.MatchmakingUI);
        LoseLink();
        Assert.Equal(zubels - 20, ZepMain.PlayerProfile.Zubels);

        m_game.Restart();
        m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
        Assert.Equal(zubels - 20, ZepMain.PlayerProfile.Zubels);
        int frame = 0;
        // Enter can't serve here, since it waits for the choice of dungeons. With a room already
        // paid for, the button in the main menu leads straight to that room.
        m_game.Until(() =>
        {
            var menu = UICreator.Instance.GetUI<MainMenuUI>(UIMenu.MainMenuUI);
            if (menu != null && menu.CurrentState == AnimatedMenu.State.IDLE && !GameBench.PassNews() && ++frame % 60 == 0)
                m_game.Click(menu.DungeonButton);
            return UI != null && UI.RoomSelected.CurrentState == AnimatedMenu.State.IDLE;
        }, "the room that is paid for");
        m_game.Click(UI.RoomSelected, "enterButton");
        m_game.Click(m_game.See<MatchmakingUI>(UIMenu.MatchmakingUI), "playButton");
        new FightWalk(m_game).ChooseHand();
        var victory = m_game.See<VictoryDefeatUI>(UIMenu.EndOfFight_VictoryUI);
        m_game.LoseLink(); // all has come; it is only said again
        // The alert about the link lies over the screen and would catch the click on the button.
        m_game.Until(() => !Scene.All<PopupInfoUI>().Any(), "the end of the alert");
        m_game.Click(victory, "continueButton");
        Assert.Equal(4, OpenChests());
        SeeRooms();
    }

    /// <summary>The program is started again in the middle of a fight: the player comes out of it where he went in.</summary>
    [Fact]
    public void A_fight_that_outlives_the_program_leads_back_to_its_room()
    {
        Begin(wins: true);
        Enter();
        m_game.Click(UI.DungeonSelection, "nextButton");
        m_game.Bench.Frames(10);
        m_game.Click(UI.DungeonSelection, "enterButton");
        SeeRooms();
        // One is the place in the list and not the number of the room: in the second dungeon it
        // means room 4.
        Buy(1);
        m_game.Click(m_game.See<MatchmakingUI>(UIMenu.MatchmakingUI), "playButton");
        m_game.See<MulliganUI>(UIMenu.MulliganUI);
        m_game.Restart();
        // No hand is chosen after the restart. The fight runs on without the player, and its end
        // is shown to him when he is back.
        m_game.Click(m_game.See<VictoryDefeatUI>(UIMenu.EndOfFight_VictoryUI), "continueButton");
        Assert.Equal(4, OpenChests());
        SeeRooms();
        // The restart has wiped what the program remembered, and without further care the
        // selection would begin at the first dungeon.
        Assert.Equal((4u, true), (Model.SelectedRoom.Value, Model.GetRoom(4)!.IsDone));
    }

    /// <summary>Whoever has gone to the second dungeon sees it until he leaves it, whatever he does there.</summary>
    [Fact]
    public void The_chosen_dungeon_stays_in_sight()
    {
        Begin(wins: true);
        Enter();
        var first = Place();
        m_game.Click(UI.DungeonSelection, "nextButton");
        m_game.Bench.Frames(10);
        var second = Place();
        Assert.NotEqual(first, second);
        LoseLink();
        // After a new sign-in the player must still be at the choice of dungeons, and the later
        // comparison with second shows that it is the right one.
        See(UI.DungeonSelection);
        m_game.Click(UI.DungeonSelection, "enterButton");
        SeeRooms();
        m_game.Bench.Key(Key.Escape);
        See(UI.DungeonSelection);
        Look("out again");
        Assert.Equal((second, 2u), (Place(), UI.DungeonSelection.CurrentDungeonAsset.Id.Value));
        m_game.Click(UI.DungeonSelection, "enterButton");
        SeeRooms();
        Buy(1);
        m_game.Click(m_game.See<MatchmakingUI>(UIMenu.MatchmakingUI), "cloneButton");
        m_game.Until(() => IsOpen(UIMenu.CardCollectionUI), "the deck");
        m_game.Bench.Frames(30);
        LeaveCopy();
        // The background is compared as soon as the dungeon opens and once more when matchmaking
        // stands before it, so that a wrong picture in between is noticed as well.
        m_game.Until(() => UI != null && UI.IsOpen, "the dungeon");
        Assert.Equal(second, Place());
        m_game.See<MatchmakingUI>(UIMenu.MatchmakingUI);
        Assert.Equal(second, Place());

        static string? Place() => UI.Background.Get<Image>().Is(out Image? image) ? image.Sprite!.Name : null;
    }

    /// <summary>The end of the fight is on its way when the link breaks, or the program: the player sees it all the same, and what it has brought, and comes out where he went in.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Chests_are_seen_though_nobody_was_there_when_they_came(bool startsAgain)
    {
        Begin(wins: true);
        Enter();
        m_game.Click(UI.DungeonSelection, "nextButton");
        m_game.Bench.Frames(10);
        m_game.Click(UI.DungeonSelection, "enterButton");
        SeeRooms();
        Buy(1);
        m_game.Click(m_game.See<MatchmakingUI>(UIMenu.MatchmakingUI), "playButton");
        int owned = Model.GetOwnedCardCountFor(4);
        new FightWalk(m_game).ChooseHand(onlyToRelics: true);
        // Set once the hand is chosen and before the fight is over. From now on the server's
        // messages are held back, so the client can't hear of the end.
        m_game.Server.Misbehaviour.Delay = TimeSpan.FromMinutes(1);
        bool isOver = false;
        m_game.Until(() =>
        {
            // The question is asked on the server's own loop, which owns the data. The wait
            // therefore sees the answer of an earlier round, which does no harm as a finished room
            // stays finished.
            m_game.Server.Loop.Post(() => isOver = m_game.Server.Realm.Online.Any(c => m_game.Server.Realm.Store.Recall<DungeonLog>(c.Account).Done.Contains(4)));
            return isOver;
        }, "the end, of which nobody hears");
        // Lifted before the link or the program is broken off, or the new connection would be just
        // as slow.
        m_game.Server.Misbehaviour.Delay = default;
        if (startsAgain)
            m_game.Restart();
        else
            m_game.Server.Game.DropAll();
        m_game.Click(m_game.See<VictoryDefeatUI>(UIMenu.EndOfFight_VictoryUI), "continueButton");
        Assert.Equal(4, OpenChests());
        SeeRooms();
        Assert.Equal((4u, true, owned + 1), (Model.SelectedRoom.Value, Model.GetRoom(4)!.IsDone, Model.GetOwnedCardCountFor(4)));
    }

    /// <summary>The introduction begins by itself where somebody works on it, and says all that it has to say.</summary>
    [Fact]
    public void The_introduction_can_be_tried_alone()
    {
        Begin(wins: true);
        var heard = new HashSet<string>();
        foreach (string language in new[] { "FR", "RU", "ES", "BR", "EN" })
        {
            GameSingleton.Instance.ChangeLanguage(language);
            m_game.Until(() => GameSingleton.Instance.Language == null || GameSingleton.Instance.Language.Code == language, language);
            var opening = Archive.Open("ui/menus/dungeon");
            m_game.Until(() => opening.Done, "the archive");
            // The copy is put beside the main menu, under the same parent, so that it is drawn on
            // the same canvas without going through the dungeon.
            var trial = opening.Result!.Load<SceneObject>("DungeonIntroTrial")!.Copy(UICreator.Instance.GetUI<MainMenuUI>(UIMenu.MainMenuUI)!.Transform.Parent);
            var intro = trial.Below<DungeonIntro>()!;
            bool isOver = false;
            intro.OnClose += () => isOver = true;
            int frame = 0;
            m_game.Until(() =>
            {
                // Every 90th frame the words on the screen are gathered and checked before the
                // click, because the click replaces them.
                if (++frame % 90 == 0)
                {
                    heard.UnionWith(Scene.All<Text>().Where(static t => t.SceneObject.Above<GodDialogs>() != null).Select(static t => t.Value));
                    Assert.DoesNotContain(Scene.All<Text>(), FirstRunTests.IsCut);
                    Look($"intro {language}");
                    m_game.Click(intro, "clickZone");
                }
                return isOver;
            }, "the last word");
            trial.Destroy();
            m_game.Bench.Frames(5);
        }
        // The set drops repetitions, so more than 25 different lines in five languages means more
        // than five for each on average. On failure the lines that were heard are listed.
        Assert.True(heard.Count > 25, string.Join('\n', heard));
    }

    /// <summary>A server may count the entry as used before there is a fight.</summary>
    [Fact]
    public void Who_waits_for_his_fight_goes_back_to_the_rooms_only_if_there_is_none()
    {
        LoggedErrors.Expect("Error creating game");
        Begin(wins: true);
        DungeonStatesEvent? used = null;
        // Three cases: news of a fight becomes a state without a bought room, followed by an error
        // after a delay of 0.5; a dungeon state loses its bought room and is kept for that
        // purpose; anything else passes. The state has to have come before the fight, which
        // entering the dungeon ensures.
        m_game.Server.Misbehaviour.Stranger = message =>
        {
            if (message is GameCreationStatusEvent)
                return [new(used!), new(new GameCreationStatusEvent { Status = GameCreationStatusEvent.Types.CreationStatus.Error, ErrorId = Guid.NewGuid().ToUuid() }, 0.5)];
            if (message is not DungeonStatesEvent states)
                return [new(message)];
            states.BoughtRoomId = null;
            return [new(used = states)];
        };
        Enter();
        m_game.Click(UI.DungeonSelection, "enterButton");
        SeeRooms();
        Buy(1);
        m_game.Click(m_game.See<MatchmakingUI>(UIMenu.MatchmakingUI), "playButton");
        // The state without a bought room arrives while he waits, and only the error that follows
        // says that there will be no fight. Then the list of rooms is the right place.
        SeeRooms();
        m_game.Click(m_game.See<PopupInfoUI>(UIMenu.PopupInfoUI), "buttonOk"); // the reason waits for him there
    }

    [Fact]
    public void An_answer_that_takes_too_long_holds_nobody_up()
    {
        Begin(wins: true);
        Enter();
        m_game.Click(UI.DungeonSelection, "enterButton");
        SeeRooms();
        m_game.Server.Misbehaviour.Delay = TimeSpan.FromSeconds(5); // of his, which are 15 of ours
        Buy(1);
        m_game.Until(() => GameBench.Has(UI, "waitServerMessage"), "the wait");
        // The message must go away although the answer is still held back: the delay is lifted
        // only on the next line.
        m_game.Until(() => !GameBench.Has(UI, "waitServerMessage"), "its end");
        m_game.Server.Misbehaviour.Delay = default;
        m_game.Until(() => IsOpen(UIMenu.MatchmakingUI) || UI.RoomSelected.CurrentState == AnimatedMenu.State.IDLE, "the room");
        // The late answer is still accepted, and the purchase isn't lost because the wait was
        // given up.
        Assert.Equal(1u, Model.BoughtRoom.Value);
    }

    [Fact]
    public void An_answer_to_who_has_left_does_not_meet_him_when_he_comes_again()
    {
        Begin(wins: true);
        m_game.Server.Loop.Post(() => m_game.Server.Realm.Online.Single().Send(new DungeonRoomEntryBuyEvent { Error = DungeonRoomEntryBuyEvent.Types.BuyError.NotEnoughCurrency }));
        // Gives the refusal time to arrive while the player is still in the main menu. Otherwise
        // it might reach him inside the dungeon and be a proper answer.
        m_game.Bench.Frames(30);
        Enter();
        m_game.Bench.Frames(60);
        // A refusal taken for a new one would show itself in the second after entering, by leading
        // him out or by the log line looked for below.
        Assert.True(MainStateMachine.Instance!.CurrentState.Is(out DungeonState? _));
        Assert.DoesNotContain(m_problems, p => p.Contains("wasn't sold", StringComparison.Ordinal));
    }

    [Fact]
    public void A_room_that_the_game_does_not_know_is_left_out()
    {
        Begin(wins: true);
        Enter();
        m_game.Server.Loop.Post(() => m_game.Server.Realm.Online.Single().Send(new DungeonStatesEvent
        {
            IntroVideoSeen = true, BoughtRoomId = 99, RoomsDone = { 99, 1 },
            RoomsData = new() { Rooms = { new Room { RoomId = 99 }, new Room { RoomId = 1, CostInZubels = 20 }, new Room { RoomId = 3, CostInZubels = 501 } } },
        }));
        // The model keeps the unknown room, so its presence tells that the message has arrived.
        // Only the list on the screen leaves it out.
        m_game.Until(() => Model.GetRoom(99) != null, "the rooms");
        m_game.Click(UI.DungeonSelection, "enterButton");
        SeeRooms();
        var entries = new List<BuyRoomItemUI>();
        UI.RoomSelection.SceneObject.AllBelow(entries);
        // Three rooms were sent, and of these 1 and 3 are shown. Room 3 is thus the second entry,
        // which is what Buttons(2) reaches.
        Assert.Equal(2, entries.Count);
        // The room before it isn't there, so it is open; but it costs more than the player has.
        Assert.False(Buttons(2).First(b => b.Name == "buyButton").Interactable);
        Assert.DoesNotContain(m_problems, p => p.Contains("ERROR", StringComparison.Ordinal));
    }

    /// <summary>Every screen in all languages, with the longest that it has to say.</summary>
    [Theory]
    [InlineData(1366, 768)]
    [InlineData(1024, 768)]
    public void No_text_is_cut_off(int width, int height)
    {
        // Cut texts are gathered over all screens and languages and reported together at the end,
        // so one run shows the whole list.
        var cut = new List<string>();
        Begin(wins: true, width, height);
        Enter();
        var preview = UICreator.Instance.GetUI<DungeonCardsPreviewUI>(UIMenu.Dungeon_DungeonCardsPreviewUI)!;
        Tell(bought: null);
        m_game.Until(() => Model.GetRoom(6) is { IsDone: true }, "the rooms");
        for (int dungeon = 0; dungeon < 2; dungeon++)
        {
            if (dungeon > 0)
                m_game.Click(UI.DungeonSelection, "nextButton");
            Read("dungeon");
            uint first = Model.SelectedDungeon!.Data!.Rooms[0].RoomId.Value;
            m_game.Click(UI.DungeonSelection, "enterButton");
            SeeRooms();
            Read("rooms");
            // Buttons takes the place in the list, while the name of the picture has the number of
            // the room: in the second dungeon the third place gives 4 + 3 - 1 = 6.
            for (uint room = 1; room <= 3; room++)
                Read($"rules{first + room - 1}", () => m_game.Click(Buttons(room).First(b => b.Name == "rulesButton")));
            Read("cards", () =>
            {
                m_game.Click(Buttons(1).First(b => b.Name == "progressionButton"));
                See(preview);
            }, () => m_game.Bench.Key(Key.Escape));
            for (uint room = first; room < first + 3; room++)
            {
                // Telling the client that this room is bought is enough to bring up its screen,
                // with no purchase and no return to the list between rooms.
                Tell(room);
                See(UI.RoomSelected);
                Read($"room{room}");
            }
            // Without a bought room the client goes back to the list, from where Escape leads to
            // the choice of dungeons for the next round.
            Tell(bought: null);
            SeeRooms();
            m_game.Bench.Key(Key.Escape);
            See(UI.DungeonSelection);
        }
        Func<God, string>[] remarks = [i18n.DisplayedDungeonWinText, i18n.DisplayedDungeonWinText2, i18n.DisplayedDungeonWinText3, i18n.DisplayedDungeonLoseText, i18n.DisplayedDungeonLoseText2, i18n.DisplayedDungeonLoseText3];
        Read("remark", () =>
        {
            // Built inside the preparation, which runs after the change of language, so the
            // remarks are those of the language being checked. Distinct spares showing the same
            // words twice.
            var said = remarks.SelectMany(static r => Enum.GetValues<God>().Where(static g => g is not (God.None or God.Gorrim)).Select(r)).Append(i18n.DisplayedTooltipCardBuy(1)).Append(i18n.DisplayedTooltipCardBuy(2)).Distinct().ToList();
            // A text that still contains this prefix is a key and not a translation.
            Assert.DoesNotContain(said, static s => s.Contains("DUNGEON_", StringComparison.Ordinal));
            foreach (string remark in said)
            {
                UI.Tooltip.Set(DungeonTooltipMood.Angry, remark);
                m_game.Bench.Frames(1);
                // Each remark is checked right after it is set, as the general check in Read would
                // see only the last one.
                cut.AddRange(Scene.All<Text>().Where(t => t.Value == remark && FirstRunTests.IsCut(t)).Select(static t => t.Value));
            }
        }, () => UI.Tooltip.Close());
        foreach (bool won in new[] { true, false })
        {
            // Declared outside, because the preparation starts the routine and the leaving step
            // waits for its end.
            Routine shown = default;
            Read($"chests-{won}", () =>
            {
                var rewards = new Corvane.ZEP.Games.GamesPublicProtocol.DungeonRewardsEvent { Victory = won, OwnOvrinDestroyed = won ? 1 : 5 };
                // Five chests, each with a different kind of reward, so that one screen shows the
                // texts of all five.
                rewards.Chests.Add(new[] { new Corvane.ZEP.Games.RewardPublicProtocol.Reward { TradingCardIds = { won ? 3044u : 3041u } }, new() { Zubels = 30 }, new() { Fragments = 30 }, new() { WheelTokens = 1 }, new() { BoosterUUID = { 3 } } }
                    .Select(r => new Corvane.ZEP.Games.GamesPublicProtocol.DungeonRewardsEvent.Types.Chest { Reward = r }));
                // Runs the chest screen directly on invented rewards, which saves a fight for each
                // language and outcome.
                shown = UI.Run(DungeonState.ShowChests(UI, rewards, 5, stays: false));
                var screen = m_game.See<DungeonRewardUI>(UIMenu.Dungeon_DungeonRewardUI);
                m_game.Bench.Frames(60);
                foreach (var chest in Scene.All<DungeonRewardChest>().Where(c => c.SceneObject.ActiveInScene).ToList())
                    m_game.Click(chest.SceneObject.Below<Button>()!);
                m_game.Bench.Frames(60);
            }, () =>
            {
                m_game.Click(m_game.See<DungeonRewardUI>(UIMenu.Dungeon_DungeonRewardUI), "continueButton");
                // The next language may start its own routine only when this one has ended, or two
                // would share the same screen.
                m_game.Until(() => !shown.Running, "the end");
            });
        }
        Assert.True(cut.Count == 0, string.Join("\n", cut));

        void Tell(uint? bought) => m_game.Server.Loop.Post(() => m_game.Server.Realm.Online.Single().Send(new DungeonStatesEvent
        {
            IntroVideoSeen = true, BoughtRoomId = bought, RoomsDone = { 1, 2, 3, 4, 5, 6 },
            RoomsData = new() { Rooms = { Enumerable.Range(1, 6).Select(static r => new Room { RoomId = (uint)r, CostInZubels = 20 }) } },
        }));

        // For each language it switches, prepares, checks, takes a picture and leaves again. The
        // preparation comes after the switch so that the screen is opened with the new texts, and
        // leave has to restore what the next preparation starts from.
        void Read(string screen, Action? prepare = null, Action? leave = null)
        {
            foreach (string language in new[] { "FR", "RU", "ES", "BR", "EN" })
            {
                GameSingleton.Instance.ChangeLanguage(language);
                m_game.Until(() => GameSingleton.Instance.Language == null || GameSingleton.Instance.Language.Code == language, language);
                m_game.Bench.Frames(10);
                prepare?.Invoke();
                m_game.Bench.Frames(30);
                cut.AddRange(Scene.All<Text>().Where(FirstRunTests.IsCut).Select(t => $"{screen} {width} {language} {t.Transform.Parent!.Name}/{t.Name}: {t.Value}"));
                if (FightPointer.Pictures != null)
                    Bench.Screenshot(Path.Combine(FightPointer.Pictures, $"{screen}-{width}-{language}.png"));
                leave?.Invoke();
                m_game.Bench.Frames(10);
            }
        }
    }

    /// <summary>
    /// A menu that is still opening or closing counts as not open, nor does one that doesn't exist.
    /// Callers can thus click as soon as this is true.
    /// </summary>
    private static bool IsOpen(UIMenu menu) => UICreator.Instance.GetUI<AnimatedMenu>(menu) is var ui && ui != null && ui.CurrentState == AnimatedMenu.State.IDLE;

    private void LoseLink()
    {
        // Each sign-in makes a new player.
        var player = ZepMain.PlayerProfile;
        m_game.LoseLink();
        // A changed reference is the sign that the new sign-in is complete. The alert must be gone
        // too, since it would catch the next click.
        m_game.Until(() => !ReferenceEquals(ZepMain.PlayerProfile, player) && !Scene.All<PopupInfoUI>().Any(), "the player's return");
        m_game.Bench.Frames(60);
    }

    private void See(AnimatedMenu part) => m_game.Until(() => part.CurrentState == AnimatedMenu.State.IDLE, part.Name);

    private void Begin(bool wins, int width = 1366, int height = 768)
    {
        // Attached before the bench is built, so that problems during the start are heard.
        LogOutput.OnLine += Listen;
        // Nothing is drawn unless pictures are wanted. The players keep their order, so the first
        // set of relics is that of the signed-in player, and wins decides which side has none.
        m_game = new(FightPointer.Pictures == null ? GraphicsMode.None : GraphicsMode.Offscreen, width, height, cards: true, administrator: NAME,
            fights: new() { ThinkingTime = TimeSpan.FromMilliseconds(20), PlayersInOrder = true, Relics = wins ? [s_all, s_none] : [s_none, s_all] });
        m_game.SignIn(NAME);
        m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
        GameBench.Command("player/seasonRank 6");
        // The command is carried out by the server, and the profile changes only when its answer
        // is back.
        m_game.Until(() => ZepMain.PlayerProfile!.PlayerRank!.Level == 6, "the rank");
        // Speeds up animations and waits once the start is over. Tests that measure time must
        // reckon with the factor three or set it back.
        Clock.Scale = 3;
    }

    /// <summary>From the main menu to the first choice.</summary>
    private void Enter()
    {
        // One counter serves both steps: it grows only on frames where the menu is ready without
        // news, or where the introduction is there. The spacing keeps clicks from following each
        // other faster than the screens can react.
        int frame = 0;
        m_game.Until(() =>
        {
            // The first click closes the news that it is open. Then the landlord has much to say.
            var menu = UICreator.Instance.GetUI<MainMenuUI>(UIMenu.MainMenuUI);
            if (menu != null && menu.CurrentState == AnimatedMenu.State.IDLE && !GameBench.PassNews() && ++frame % 60 == 0)
                m_game.Click(menu.DungeonButton);
            var intro = UICreator.Instance.GetUI<DungeonIntro>(UIMenu.Dungeon_DungeonIntroUI);
            if (intro != null && ++frame % 90 == 0)
            {
                Look("introduction");
                m_game.Click(intro, "clickZone");
            }
            return UI != null && UI.DungeonSelection.CurrentState == AnimatedMenu.State.IDLE;
        }, "the dungeon");
    }

    /// <summary>
    /// Tests UI for null because this is also called right after a fight, before the dungeon has
    /// been loaded again.
    /// </summary>
    private void SeeRooms() => m_game.Until(() => UI != null && UI.RoomSelection.CurrentState == AnimatedMenu.State.IDLE, "the rooms");

    private void LeaveCopy()
    {
        m_game.Click(UICreator.Instance.GetUI<CollectionMenuUI>(UIMenu.CollectionMenuUI)!, "returnButton");
        m_game.Click(m_game.See<PopupInfoUI>(UIMenu.PopupInfoUI), "buttonLater"); // it needn't be kept
    }

    private void FightInFirstRoom()
    {
        Enter();
        m_game.Click(UI.DungeonSelection, "enterButton");
        SeeRooms();
        Buy(1);
        m_game.Click(m_game.See<MatchmakingUI>(UIMenu.MatchmakingUI), "playButton");
        new FightWalk(m_game).ChooseHand();
    }

    /// <summary>
    /// Takes the place in the shown list, from one, and needs the list of rooms to be in front. It
    /// only clicks; the caller waits for the result.
    /// </summary>
    private void Buy(uint room) => m_game.Click(Buttons(room).First(b => b.Name == "buyButton"));

    private static List<Button> Buttons(uint room)
    {
        var entries = new List<BuyRoomItemUI>();
        UI.RoomSelection.SceneObject.AllBelow(entries);
        var buttons = new List<Button>();
        // The entries stand in the order of the list, so 1 is the first one shown and 3 is
        // entries[2], whichever dungeon is open.
        entries[(int)room - 1].SceneObject.AllBelow(buttons);
        return buttons;
    }

    /// <summary>Opens all, goes on to what comes after the fight, and says how many there were.</summary>
    private int OpenChests()
    {
        // Needs the end-of-fight screen to have been clicked away already.
        var rewards = m_game.See<DungeonRewardUI>(UIMenu.Dungeon_DungeonRewardUI);
        m_game.Bench.Frames(120);
        Look("chests");
        var chests = new List<DungeonRewardChest>();
        rewards.SceneObject.AllBelow(chests);
        foreach (var chest in chests)
        {
            m_game.Click(chest.SceneObject.Below<Button>()!);
            m_game.Until(() => chest.Reward!.SceneObject.ActiveInScene, "what is inside");
            Look("chest");
            // A card joins those of its room for a while.
            if (chest.Reward.Is(out CardRewardUI? _))
            {
                var others = rewards.SceneObject.Below<DungeonRewardCardFeedback>(inactive: true)!;
                // Waits for the cards to appear and then to vanish, since they lie over the
                // remaining chests and the next click would miss.
                m_game.Until(() => others.CurrentState == AnimatedMenu.State.IDLE, "the other cards");
                Look("card");
                m_game.Until(() => others.CurrentState == AnimatedMenu.State.NONE, "the chests");
            }
        }
        m_game.Bench.Frames(60);
        Look("opened");
        m_game.Click(rewards, "continueButton");
        new FightWalk(m_game).GoOn(Look);
        return chests.Count;
    }

    private void Look(string name)
    {
        // The pause is kept without pictures too. Tests lean on it to let a screen settle between
        // two clicks, so it can't be skipped when nothing is drawn.
        m_game.Bench.Frames(30);
        if (FightPointer.Pictures != null)
            Bench.Screenshot(Path.Combine(FightPointer.Pictures, $"dungeon-{++m_pictures:00}-{name}.png"));
    }

    private void Listen(LogLevel level, string line)
    {
        // Keeps levels up to and including Warning, and leaves out the lines that the bench knows
        // to be harmless.
        if (level <= LogLevel.Warning && !GameBench.IsHarmless(line))
            m_problems.Add(line);
    }
}
