/*
 * Plays friendly fights, rematches and spectating with the bots that the bench provides, so nobody
 * on the other side is scripted. Befriend invites bots until one suits the test, Choose opens that
 * bot's menu in the chat and clicks an entry, and FightWalk goes through the fight that follows.
 * The bots act in their own time, so the tests wait for what the client shows or knows instead of
 * sending replies for them.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Chats;
using Corvane.ZEP.Fights.Executors;
using Corvane.ZEP.Fights.GameEvents;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Matchmaking;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Profiles;
using Game.Tests.Fights;

namespace Game.Tests.Challenges;

/// <summary>What can be played with friends when only the computer is there. With ZEP_PICTURES it leaves a picture of each step.</summary>
public sealed class NeighbourTests : IDisposable
{
    /// <summary>
    /// Rendering is switched on just for the pictures. The clock stands still, so that whatever
    /// depends on the date is the same in each run.
    /// </summary>
    private readonly GameBench m_game = new(FightPointer.Pictures == null ? GraphicsMode.None : GraphicsMode.Offscreen, cards: true, neighbours: true, clock: new StoppedClock(),
        fights: new() { ThinkingTime = TimeSpan.FromSeconds(2), RelicLife = 50 });

    private readonly FightWalk m_walk;
    private int m_picture;

    public NeighbourTests()
    {
        m_walk = new(m_game);
        m_game.SignInForFriends();
        m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
    }

    private static ChatUI Ui => UICreator.Instance.GetUI<ChatUI>(UIMenu.ChatUI)!;

    private static NotificationUI Notes => UICreator.Instance.GetUI<NotificationUI>(UIMenu.NotificationUI)!;

    public void Dispose() => m_game.Dispose();

    [Fact]
    public void A_neighbour_can_be_dared_from_the_chat_and_has_another_go()
    {
        var friend = Befriend(static f => f is { ChatStatus: ChatStatus.Available, ChatOccupation.CanBeChallenged: true });
        Choose(friend, "defyButton");
        Picture("asked");
        Assert.True(GameBench.Has(Notes, "buttonReject"));
        Fight();
        // PassNews is asked first: as long as it reports news, the proposal isn't looked for.
        m_game.Until(() => !GameBench.PassNews() && NoteButtons.Find(NoteKind.ReDefyProposal) != null, "the proposal");
        m_game.Bench.Frames(20);
        Picture("again");
        NoteButtons.Agree(m_game);
        Fight(isLeft: true);
        m_game.TakeRewards();
        // The friend has gone offline during the second fight, so its end must bring no further
        // proposal.
        Assert.Null(NoteButtons.Find(NoteKind.ReDefyProposal));

        // Runs from the deck choice to the main menu, and serves the first fight and the rematch
        // alike, because agreeing to a proposal leads to the same choice.
        void Fight(bool isLeft = false)
        {
            var choice = m_game.See<MatchmakingUI>(UIMenu.MatchmakingUI);
            Picture("deck");
            m_game.Click(choice, "playButton");
            m_game.Until(() => FightWalk.Versus is var ui && ui != null && ui.HasFinishedOpening, "the wait");
            Picture("waiting");
            m_walk.ChooseHand();
            Assert.Equal(friend.NameUID, ZepMain.FightInfo!.Opponent.Nickname);
            Picture("fight");
            m_walk.GiveUp();
            // Makes the friend appear offline while GoOn leads out of the fight, which is when a
            // proposal would come.
            if (isLeft)
                m_game.Meanwhile = () => friend.Presence = User.UserPresence.Offline;
            m_walk.GoOn(isBack: static () => FightWalk.IsOpen<MainMenuUI>(UIMenu.MainMenuUI));
        }
    }

    /// <summary>The nearest way to a first one.</summary>
    [Fact]
    public void A_rival_becomes_a_friend_by_one_press_or_two()
    {
        m_walk.LeaveMainMenu();
        m_walk.Play(Moment.End);
        // Read while the fight is still there, since the name is needed after GoOn has left it.
        var rival = ZepMain.FightInfo!.Opponent.Nickname;
        m_walk.GoOn();
        m_game.Until(static () => !GameBench.PassNews() && GameBench.Has(UICreator.Instance.TopUI!, "chatButton"), "the chat");
        m_game.Click(UICreator.Instance.TopUI!.ChatButton);
        m_game.Bench.Frames(30);
        Picture("rival");
        var add = GameBench.Find<Button>(Ui, "addToFriendButton");
        // Both clicks go to the button found beforehand, and the rival must end up as a friend
        // even if the first press was enough.
        m_game.Click(add);
        m_game.Click(add);
        m_game.Until(() => ZepMain.Chat!.HasFriend(rival), "the friend");
    }

    [Fact]
    public void Who_dares_him_again_comes_back_to_the_fight_that_could_not_be_shown()
    {
        var friend = Befriend(static f => f is { ChatStatus: ChatStatus.Available, ChatOccupation.CanBeChallenged: true });
        Choose(friend, "defyButton");
        m_game.Click(m_game.See<MatchmakingUI>(UIMenu.MatchmakingUI), "playButton");
        m_game.Until(static () => ZepMain.Fight != null, "the fight");
        // The client drops back to the menu although the fight goes on. Daring the same friend
        // again must lead into that fight, so ChooseHand follows with no deck choice between.
        WaitingFightTests.Fail(m_game);
        m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
        ZepMain.Challenge.ChallengeRequested(friend.NameUID, null);
        m_walk.ChooseHand();
        Assert.Equal(friend.NameUID, ZepMain.FightInfo!.Opponent.Nickname);
    }

    [Fact]
    public void A_neighbour_can_be_watched()
    {
        var friend = Befriend(static f => f.ChatOccupation == ChatOccupation.InGame);
        Choose(friend, "watchButton");
        m_game.Bench.Frames(20);
        Picture("asked");
        m_game.Until(() => FightWalk.Versus is var ui && ui != null && ui.HasFinishedOpening, "the wait");
        Picture("waiting");
        m_game.Until(() => FightWalk.IsOnTurn, "a turn");
        Assert.True(ZepMain.FightInfo!.IsSpectator);
        m_game.Bench.Frames(60);
        Picture("fight");

        // Who knows the other one, too, may look into both hands.
        var rival = ZepMain.FightInfo.Opponent.Nickname;
        // Watching the second hand requires friendship with the rival too, so he is invited in the
        // middle of the fight.
        ZepMain.Chat!.SendInviteTo(rival.Serialize(), null);
        m_game.Until(() => ZepMain.Chat.IsWatchable(rival), "the other friend");
        // The display stands still, so that what he plays meanwhile still lies there. It is open like the rest.
        var machine = FightWalk.Fight!.Machine!;
        (machine.Enabled, machine.Sequencer.Enabled) = (false, false);
        // What is already being shown may still finish; after that the frozen display falls behind
        // the server.
        m_game.Until(static () => !GameEventLogicExecutor.IsExecuting, "the end of what is shown");
        // Looks for a card that the server has moved out of the rival's hand while its view still
        // lies there covered. That is the awkward moment for opening the second hand: the card
        // must be uncovered or gone afterwards.
        m_game.Until(IsRivalCardLeaving, "a card that the rival plays");
        Choose(ZepMain.Chat.GetFriend(rival)!, "watchButton");
        m_game.Until(() => ZepMain.FightInfo.IsDoubleSpectator, "the other hand");
        Assert.False(IsRivalCardLeaving());
        (machine.Enabled, machine.Sequencer.Enabled) = (true, true);
        m_game.Bench.Frames(60);
        Assert.All(FightPointer.Screen.OpponentHandView.Cards, static c => Assert.NotNull(c.TradingCard));
        Picture("both");
        var card = FightPointer.Screen.OpponentHandView.Cards[0];
        // A point 60 to the right of and 100 above the lower corner of the card, turned into a
        // place on the screen for the pointer. Resting there must enlarge the card, so IsSmall
        // becomes false.
        var at = FightPointer.ScreenPlace(card.Transform.ToWorld(new(card.Visual.Rect.Min.X + 60, card.Visual.Rect.Min.Y + 100, 0)));
        m_game.Bench.Move(at.X, at.Y);
        m_game.Bench.Frames(40);
        Picture("read");
        Assert.False(card.IsSmall);
        // Remembers the ids in the hand, so that a card drawn later can be told from those already
        // uncovered. It has to arrive face up as well.
        var seen = FightPointer.Screen.OpponentHandView.Cards.Select(static c => c.CardInstanceId).ToHashSet();
        m_game.Until(() => FightPointer.Screen.OpponentHandView.Cards.Any(c => !seen.Contains(c.CardInstanceId)), "the next card");
        m_game.Bench.Frames(60);
        Picture("later");
        Assert.All(FightPointer.Screen.OpponentHandView.Cards, static c => Assert.NotNull(c.TradingCard));
        m_game.Bench.Key(Key.Escape);
        m_game.Bench.Frames(30);
        Picture("menu");
        m_game.Click(UICreator.Instance.TopUI!, "quitSpectatorButton");
        m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
        Picture("left");
    }

    /// <summary>One that lies there covered although the server has moved it.</summary>
    private static bool IsRivalCardLeaving() => ZepMain.Fight!.Hierarchy.GetEvents<CardMovedEvent>().Any(static m =>
        m.TradingCard != 0 && ZepMain.FightInfo!.RelativeToMe(m.CardLocationFrom, m.ConcernedFighter) == CardLocation.OpponentHand
        && FightPointer.Screen.OpponentHandView.GetCardView(m.Card) is var view && view != null && view.TradingCard == null);

    /// <summary>Makes friends until one of them is as he should be.</summary>
    private ChatUser Befriend(Func<ChatUser, bool> isFit)
    {
        // Invites one bot after another and returns the first that fits. Those that don't fit
        // remain friends, so the chat may list several by the time Choose searches it.
        foreach (string name in new[] { "Lampwick-bot#1002", "Clockwick-bot#1003", "Velvetwick-bot#1004", "Emberwick-bot#1005", "Reedwick-bot#1006", "Mosswick-bot#1007", "Buttonwick-bot#1008", "Candlewick-bot#1009" })
        {
            var user = NicknameWithTagExtensions.Parse(name)!;
            ZepMain.Chat!.SendInviteTo(name, null);
            // Ends when the bot's status and occupation are known, or when he turns out to be
            // away; without the second condition an offline bot would hold up the search.
            m_game.Until(() => ZepMain.Chat.GetFriend(user) is { ChatStatus: not ChatStatus.Offline, ChatOccupation: not null } || IsAway(user), name);
            if (ZepMain.Chat.GetFriend(user) is { } friend && isFit(friend))
                return friend;
        }
        throw new InvalidOperationException("Nobody is as he should be.");

        bool IsAway(NicknameWithTag user)
        {
            if (ZepMain.Chat!.GetFriend(user) == null)
                return false;
            // The friendship can be known before the status is, so some frames pass before Offline
            // is believed.
            m_game.Bench.Frames(30);
            return ZepMain.Chat.GetUserStatus(user) == ChatStatus.Offline;
        }
    }

    /// <summary>Opens the chat, and in it the menu of a friend.</summary>
    private void Choose(ChatUser friend, string entry)
    {
        m_game.Click(UICreator.Instance.TopUI!.ChatButton);
        m_game.Bench.Frames(30);
        var rows = new List<ContactItemUI>();
        Ui.SceneObject.AllBelow(rows);
        // A row is recognised by a text that starts with the friend's displayed name. First throws
        // if there is none.
        var row = rows.First(r =>
        {
            var texts = new List<Text>();
            r.SceneObject.AllBelow(texts);
            return texts.Exists(t => t.Value.StartsWith(friend.DisplayedName, StringComparison.Ordinal));
        });
        // The middle of the row goes from its own space to the world and then through the UI
        // camera, because the pointer needs screen coordinates.
        var at = GameSingleton.Instance.CameraUI!.WorldToScreen(row.Transform.ToWorld(new(((RectTransform)row.Transform).Rect.Centre, 0)));
        // Button 1 opens the menu of the row; press and release must name the same button.
        m_game.Bench.Press(at.X, at.Y, 1);
        m_game.Bench.Release(1);
        m_game.Bench.Frames(3);
        Picture("menu");
        m_game.Click(Ui, entry);
    }

    private void Picture(string name)
    {
        if (FightPointer.Pictures == null)
            return;
        // Choose takes a picture too, so a test that starts with it has 01-menu.png before its
        // own, such as 02-asked.png.
        m_game.Bench.Frames(10);
        Bench.Screenshot(Path.Combine(FightPointer.Pictures, $"{++m_picture:D2}-{name}.png"));
    }

    /// <summary>Nobody here finds anything else to do.</summary>
    /// <summary>A day of the first season.</summary>
    internal sealed class StoppedClock : TimeProvider
    {
        /// <summary>
        /// Only the current time is fixed. Timestamps and timers come from the base class and run
        /// on.
        /// </summary>
        public override DateTimeOffset GetUtcNow() => new(2026, 12, 24, 10, 0, 0, TimeSpan.Zero);
    }
}
