/*
 * Checks that the Return key which sends a chat line does nothing to the page or window behind the
 * chat. The constructor brings a second player, Odo, onto the game's server and makes him a friend
 * of the player through the invitation note. A test then opens something that waits for an answer,
 * writes with Talk, Begin and Send, and compares the state before and after. Odo's message list is
 * the proof that a line has arrived.
 */
using Corvane.ZEP.Cards;
using Corvane.ZEP.Chats;
using Corvane.ZEP.Collections;
using Corvane.ZEP.Decks;
using Corvane.ZEP.Drafts;
using Corvane.ZEP.Dungeons;
using Corvane.ZEP.Matchmaking;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Profiles;
using Corvane.ZEP.Rewarding;
using Corvane.ZEP.Shops;
using Corvane.ZEP.Tournaments;
using Game.Tests.Drafts;
using static Corvane.ZEP.Chats.ChatMessage;

namespace Game.Tests.Chats;

/// <summary>Who writes to a friend while a page waits for an answer sends his line, and nothing else.</summary>
public sealed class WritingTests : IDisposable
{
    private readonly DraftGame m_draft = new();
    /// <summary>
    /// A chat client of its own beside the game, on the same server. What it receives is counted by
    /// the tests.
    /// </summary>
    private readonly ChatPeer m_odo;

    /// <summary>
    /// The order matters: the game's chat must be ready before the invitation, and the accept
    /// button must be there before the click. Waiting for the note to go keeps it out of the tests'
    /// way.
    /// </summary>
    public WritingTests()
    {
        Game.Until(static () => ZepMain.Chat!.IsReady, "the chat");
        var account = Game.Server.Accounts.CreateGuest("en", "Odo").Account;
        m_odo = new(Game.Server, account.Id, new() { Nickname = "Odo", Tag = account.Tag });
        Game.Bench.Frames();
        m_odo.Chat.Connect();
        Game.Until(() => m_odo.Chat.IsReady, "Odo");
        m_odo.Chat.SendInviteTo(Player.NickNameWithTag.Serialize(), null);
        Game.Until(static () => GameBench.Has(Notes, "buttonAccept"), "the note");
        Game.Click(Notes, "buttonAccept");
        Game.Until(() => ZepMain.Chat!.HasFriend(m_odo.Name) && ZepMain.Chat.GetUserStatus(m_odo.Name) == ChatStatus.Available, "the friend");
        Game.Until(static () => !GameBench.Has(Notes, "buttonAccept"), "the note's end");
    }

    private static ChatUI Ui => UICreator.Instance.GetUI<ChatUI>(UIMenu.ChatUI)!;

    private static NotificationUI Notes => UICreator.Instance.GetUI<NotificationUI>(UIMenu.NotificationUI)!;

    private static PlayerProfile Player => ZepMain.PlayerProfile!;

    private GameBench Game => m_draft.Game;

    public void Dispose() => m_draft.Dispose();

    [Fact]
    public void No_card_is_recycled()
    {
        GameBench.Command("player/setFragment 9000");
        Game.Until(static () => Player.Fragments == 9000);
        Game.Click(Game.See<MainMenuUI>(UIMenu.MainMenuUI), "collectionButton");
        var page = Game.See<CardCollectionUI_Mobile>(UIMenu.CardCollectionUI);
        Game.Until(() => page.CardList.CardPerPage > 0);
        page.ShowAllCards();
        var rules = new CollectionRules(ZepMain.DeckConfiguration!.Cards!, Player);
        // Not owned yet, so that one click on the craft button gives exactly one copy, and the
        // count of 1 can later show that it wasn't recycled.
        var card = page.FilteredCards.First(c => Player.GetCardCount(c.Id) == 0 && !c.Data!.IsFoil && rules.CanBeCrafted(c.Data) == CraftAvailability.Ok);
        page.GotoCard(card);
        Game.Bench.Frames(60);
        Game.Click(page.GetCardTransform(card)!);
        var zoom = Scene.All<CollectionCardZoomPopupUI>().First();
        Game.Until(() => zoom.CurrentState == AnimatedMenu.State.IDLE, "the card's window");
        Game.Click(zoom, "craftButton");
        Game.Click(Game.See<PopupInfoUI>(UIMenu.PopupInfoUI), "buttonSure");
        Game.Until(() => Player.GetCardCount(card.Id) == 1, "the card");
        Game.Bench.Frames(40);
        Talk(); // so the question is newer
        Game.Click(zoom, "recyclableButton");
        var question = Scene.All<RecycleConfirmationUI>().First();
        Game.Until(() => question.CurrentState == AnimatedMenu.State.IDLE, "the question");

        Write();
        // Return must neither confirm the question, which would take the only copy, nor close it.
        Assert.Equal((AnimatedMenu.State.IDLE, 1), (question.CurrentState, Player.GetCardCount(card.Id)));
    }

    [Fact]
    public void No_card_of_the_draft_is_taken()
    {
        m_draft.Enter();
        var gods = m_draft.Pay();
        Talk(); // so the cards are newer
        var offer = m_draft.ChooseGod(gods);
        // Three chosen cards make the validation button usable. Only then could a stray Return
        // take them.
        for (int i = 0; i < 3; i++)
            Game.Click(offer, $"card{i}");
        Game.Until(() => GameBench.Find<Button>(offer, "validationButton").IsInteractable, "the button");

        Write();
        Assert.True(GameBench.Find<DraftCardController>(offer, "card0").Selected);
        Assert.True(GameBench.Find<Button>(offer, "validationButton").IsInteractable);
    }

    [Fact]
    public void Lines_typed_without_a_pause_all_arrive()
    {
        Talk();
        Game.Click(Ui, "messageInput");
        // Each line end sends what stands before it, so three lines go out and "again", which has
        // none, stays in the field.
        Game.Bench.TypeAtOnce("I think\nit was\nthe snail\nagain");
        Game.Until(() => m_odo.Chat.Messages.Count(static m => m.Type == Direction.Receive) == 3, "three lines");
        Assert.Equal(["I think", "it was", "the snail"], m_odo.Chat.Messages.Where(static m => m.Type == Direction.Receive).Select(static m => m.Text));
        // The field keeps something that ends in a colon before the typed text, hence the test of
        // the end only.
        Game.Until(() => GameBench.Find<TextField>(Ui, "messageInput").Value.EndsWith(":again", StringComparison.Ordinal), "the rest");
    }

    [Fact]
    public void Who_holds_the_return_key_down_can_go_on_writing()
    {
        Begin();
        Game.Bench.Hold(Key.Return);
        Game.Bench.Repeat(Key.Return, 5);
        Game.Bench.Hold(Key.Return, held: false);
        Game.Bench.Type("And");
        // A colon right before "And" shows that the first line has left the field, that the
        // repeated key added nothing, and that the field still takes keys without a new click.
        Assert.EndsWith(":And", GameBench.Find<TextField>(Ui, "messageInput").Value);
    }

    [Fact]
    public void No_reward_is_passed()
    {
        // The line is begun before the reward appears, so the window opens over someone who is
        // writing.
        Begin();
        var gains = new EndOfGameGains();
        gains.AddZubels(250);
        new RewardDisplayHelper().Execute(gains);
        Game.Until(static () => UICreator.Instance.GetUI<RewardUI>(UIMenu.RewardUI) != null, "the reward's making");
        Game.Bench.Frames(5);
        // Sent without waiting for the reward to come to rest; the second line below is sent when
        // it has. So Return is tried both early and late.
        Send();
        var rewards = UICreator.Instance.GetUI<RewardUI>(UIMenu.RewardUI)!;
        Game.Until(() => rewards.CurrentState == AnimatedMenu.State.IDLE, "the reward");
        // No click on the field comes before this: the reward must not have taken the keys away
        // from it.
        Game.Bench.Type("And");
        Game.Bench.Key(Key.Return);
        Game.Until(() => m_odo.Chat.Messages.Count(static m => m.Type == Direction.Receive) == 2, "the second line");
        Game.Bench.Frames(60);
        Assert.Equal(AnimatedMenu.State.IDLE, rewards.CurrentState);
    }

    [Fact]
    public void Nothing_else_happens_on_any_page()
    {
        // Gives the pages something to act on: packets to open and a cup to enter. Without them a
        // stray key might find nothing to set off.
        GameBench.Command("player/addBooster 1 3");
        Game.Until(static () => Player.TotalBoosters >= 3, "the packets");
        GameBench.Command("player/seasonRank 12");
        GameBench.Command("tournament/next");
        Game.Until(static () => Player.TournamentManager.First != null, "the cup");
        var states = MainStateMachine.Instance!;
        // Functions, as a page may be entered only when its turn comes. The two steps of the cup
        // must follow TournamentState, because GoToStep demands that it is the current state.
        Func<MainStateBehaviour>[] pages =
        [
            states.Goto<ShopState>, states.Goto<ShopOpenBoosterState>, states.Goto<CardCollectionState>, states.Goto<DeckSelectionState>, states.Goto<OfferingsState>,
            states.Goto<MatchMakingState>, states.Goto<DraftState>, states.Goto<DungeonState>, states.Goto<TournamentState>,
            () => GoToStep(TournamentStep.DeckSelection), () => GoToStep(TournamentStep.TournamentDetails), states.Goto<MainMenuState>,
        ];
        for (int i = 0; i < pages.Length; i++)
        {
            var page = pages[i]();
            Game.Bench.Frames(120);
            // Where a page has left no conversation open, Odo writes again to open one.
            if (!Ui.HasConversationOpen)
                Talk();
            // Taken after the chat has opened, so its window counts on both sides. The number
            // makes the line unique, and as whole texts are compared, page 1 is not mistaken for
            // page 10.
            string before = Tell(), line = $"From page {i}";
            Game.Click(Ui, "messageInput");
            Game.Bench.Type(line);
            Game.Bench.Key(Key.Return);
            Game.Until(() => m_odo.Chat.Messages.Any(m => m.Text == line), line);
            Game.Bench.Frames(60);
            // The same object, not just the same kind of page: leaving and coming back by a new
            // state would fail.
            Assert.Same(page, states.CurrentState);
            Assert.Equal(before, Tell());
        }

        MainStateBehaviour GoToStep(TournamentStep step)
        {
            Assert.True(states.CurrentState.Is(out TournamentState? cup));
            cup.GotoStep(step);
            return cup;
        }

        // Puts what a stray key could spend or open into one string: the player's counts and the
        // names of the open menus. The names are sorted, so the order in which the scene lists
        // them makes no difference.
        static string Tell() => $"{Player.Zubels} {Player.Fragments} {Player.TotalBoosters} {Player.WheelTokens} {string.Join(' ', Scene.All<AnimatedMenu>().Where(static m => m.IsOpen).Select(static m => m.Name).Order())}";
    }

    private void Write()
    {
        Begin();
        Send();
    }

    /// <summary>
    /// Odo writes first, which opens the conversation in the game. The addressee is the second
    /// entry of his friends and has to be the player, or the wait would fail.
    /// </summary>
    private void Talk()
    {
        m_odo.Chat.TellUser(new(null, m_odo.Chat.Friends[1], "Well?", Direction.Send), m_odo.Chat.Friends[1]);
        Game.Until(static () => Ui.HasConversationOpen, "the message");
        Game.Bench.Frames(30);
    }

    /// <summary>
    /// Leaves "A moment" typed but unsent. The check of the focus matters: if the keys went
    /// elsewhere, a test that nothing happened would prove little.
    /// </summary>
    private void Begin()
    {
        if (!Ui.HasConversationOpen)
            Talk();
        Game.Click(Ui, "messageInput");
        Game.Bench.Type("A moment");
        Assert.True(Focus.Editing);
    }

    /// <summary>
    /// Only of use after Begin, since it waits for the line typed there. The frames after the
    /// arrival give a page time to react to the same key press.
    /// </summary>
    private void Send()
    {
        Game.Bench.Key(Key.Return);
        Game.Until(() => m_odo.Chat.Messages.Any(static m => m.Text == "A moment"), "the line");
        Game.Bench.Frames(60);
    }
}
