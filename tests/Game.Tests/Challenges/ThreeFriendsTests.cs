/*
 * Runs three games on one server: the test itself plays Mirabel, who watches, and two
 * SecondPlayers run PlayTobias and PlayOdo, who fight. All three share a one-element array holding
 * the current Step and a dictionary of full names, reached through tell and find. Only Mirabel's
 * side writes the step; the fighters wait for it before they give up, send her away or invite her.
 * A wait moved in one script can therefore leave the others standing.
 */
using Corvane.ZEP.Chats;
using Corvane.ZEP.Fights.Flow;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Matchmaking;
using Corvane.ZEP.Menus;

namespace Game.Tests.Challenges;

/// <summary>Three friends with a whole game each: two fight and fight again, the third one looks on.</summary>
public sealed class ThreeFriendsTests
{
    /// <summary>
    /// Compared by number with &gt;=, so the order must be that of the test. A fighter who looks
    /// late still passes: SentAway is 3 and also satisfies a wait for Watched, which is 2. Arrival
    /// is 0, the array's first value.
    /// </summary>
    private enum Step { Arrival, Friends, Watched, SentAway, WatchedAgain, WatchedRematch }

    [Fact]
    public void Two_fight_twice_and_a_third_one_watches_is_sent_away_and_comes_back()
    {
        // The fighters stay idle on their turns until the watcher has caught up, so no time is set
        // for a turn.
        using var game = new GameBench(GraphicsMode.None, cards: true, fights: new() { TurnTime = null });
        // An array, so that all three games see the same cell; it is read and written through
        // Volatile, as they run side by side.
        int[] step = [0];
        var names = new System.Collections.Concurrent.ConcurrentDictionary<string, string>();
        var tell = new Action<string, string>((who, name) => names[who] = name);
        var find = new Func<string, string?>(who => names.GetValueOrDefault(who));
        SecondPlayer[] others = [new(PlayTobias, game.Server.Address, step, tell, find), new(PlayOdo, game.Server.Address, step, tell, find)];
        game.Meanwhile = () => Array.ForEach(others, static o => o.Check());
        Enter(game, "Mirabel", tell);
        var odo = Await(game, find, "Odo");
        ZepMain.Chat!.SendInviteTo(odo.Serialize(), null);
        game.Until(() => ZepMain.Chat.HasFriend(odo), "Odo");
        // Tobias challenges Odo only after this, so Mirabel is already Odo's friend when the fight
        // she wants to watch begins.
        Volatile.Write(ref step[0], (int)Step.Friends);

        Watch(game, odo);
        Volatile.Write(ref step[0], (int)Step.Watched);
        // Odo sends her away as soon as he reads Watched and sees her watching; this confirms the
        // message about it.
        game.Click(game.See<PopupInfoUI>(UIMenu.PopupInfoUI), "buttonOk");
        game.See<MainMenuUI>(UIMenu.MainMenuUI);
        // Tells Odo that she is back in the menu, where his invitation can reach her.
        Volatile.Write(ref step[0], (int)Step.SentAway);
        game.Until(() => NoteButtons.Find(NoteKind.InvitationToWatch) != null, "the invitation");
        game.Click(NoteButtons.Find(NoteKind.InvitationToWatch)!);
        SeeFight(game);
        Volatile.Write(ref step[0], (int)Step.WatchedAgain);
        // The result is seen from Odo's side, whom she watches: Tobias giving up is a victory, and
        // Odo giving up in the rematch a defeat.
        EndWatching(UIMenu.EndOfFight_VictoryUI, "Tobias has given up.");
        game.See<MainMenuUI>(UIMenu.MainMenuUI);
        // A rematch is offered to the fighters, not to a guest.
        Assert.Null(NoteButtons.Find(NoteKind.ReDefyProposal));

        // No invitation comes this time, so she has to ask for the rematch herself.
        Watch(game, odo);
        Volatile.Write(ref step[0], (int)Step.WatchedRematch);
        EndWatching(UIMenu.EndOfFight_DefeatUI, "Odo has given up.");
        game.See<MainMenuUI>(UIMenu.MainMenuUI);
        // Waiting in Until keeps this game and its server running while the others finish; only
        // then are they joined.
        game.Until(() => Array.TrueForAll(others, static o => o.IsOver), "the others");
        Array.ForEach(others, static o => o.Join());

        void EndWatching(UIMenu end, string reason)
        {
            var page = game.See<VictoryDefeatUI>(end);
            Assert.Equal(reason, GameBench.Find<Text>(page, "reasonText").Value);
            game.Click(page, "continueButton");
        }
    }

    /// <summary>
    /// Tobias challenges, gives up the first fight once Mirabel is watching again, and then waits
    /// in the rematch for Odo to give up.
    /// </summary>
    private static void PlayTobias(string address, int[] step, Action<string, string> tell, Func<string, string?> find)
    {
        using var game = new GameBench(GraphicsMode.None, serverAddress: address, cards: true);
        Enter(game, "Tobias", tell);
        var odo = Await(game, find, "Odo");
        ZepMain.Chat!.SendInviteTo(odo.Serialize(), null);
        game.Until(() => Volatile.Read(ref step[0]) >= (int)Step.Friends && ZepMain.Chat.IsDefiable(odo), "Odo");
        ZepMain.Challenge.ChallengeRequested(odo, null);
        BeginFight(game);
        game.Until(() => Volatile.Read(ref step[0]) >= (int)Step.WatchedAgain, "the guest");
        var walk = new FightWalk(game);
        walk.GiveUp();
        GoBack(walk);
        NoteButtons.Agree(game);
        BeginFight(game);
        game.Until(() => FightPointer.IsOver, "the end");
        GoBack(walk);
    }

    /// <summary>
    /// Odo is friend to both others. He sends the guest away and calls her back in the first fight,
    /// and gives up in the second.
    /// </summary>
    private static void PlayOdo(string address, int[] step, Action<string, string> tell, Func<string, string?> find)
    {
        using var game = new GameBench(GraphicsMode.None, serverAddress: address, cards: true);
        Enter(game, "Odo", tell);
        var (mirabel, tobias) = (Await(game, find, "Mirabel"), Await(game, find, "Tobias"));
        // The two invitations may come in either order and at different times, so whatever note is
        // there gets clicked until both are friends.
        game.Until(() =>
        {
            if (NoteButtons.Find(NoteKind.Invitation) is var button && button != null)
                game.Click(button);
            return ZepMain.Chat!.HasFriend(mirabel) && ZepMain.Chat.HasFriend(tobias);
        }, "the friends");
        NoteButtons.Agree(game);
        BeginFight(game);
        // The step says that she has finished her checks, IsWatching that his own chat knows of
        // her. Sending her away needs both.
        game.Until(() => Volatile.Read(ref step[0]) >= (int)Step.Watched && ZepMain.Chat!.IsWatching(mirabel), "the guest");
        ZepMain.Chat!.KickWatcherRequested(mirabel);
        game.Until(() => Volatile.Read(ref step[0]) >= (int)Step.SentAway && ZepMain.Chat.IsInvitableToSpectate(mirabel), "her leaving");
        ZepMain.Chat.InviteToWatchRequest(mirabel);
        game.Until(() => FightPointer.IsOver, "the end");
        var walk = new FightWalk(game);
        GoBack(walk);
        NoteButtons.Agree(game);
        BeginFight(game);
        game.Until(() => Volatile.Read(ref step[0]) >= (int)Step.WatchedRematch, "the guest");
        walk.GiveUp();
        GoBack(walk);
    }

    /// <summary>
    /// The full name is told only after signing in, because the tag comes from the player's
    /// profile.
    /// </summary>
    private static void Enter(GameBench game, string name, Action<string, string> tell)
    {
        game.SignInForFriends(name);
        tell(name, ZepMain.PlayerProfile!.NickNameWithTag.Serialize());
    }

    /// <summary>
    /// Asks under the plain name and returns the parsed name with its tag. The entry is never
    /// removed, so the second lookup finds what the wait has seen.
    /// </summary>
    private static NicknameWithTag Await(GameBench game, Func<string, string?> find, string who)
    {
        game.Until(() => find(who) != null, who);
        return NicknameWithTagExtensions.Parse(find(who)!)!;
    }

    private static void Watch(GameBench game, NicknameWithTag friend)
    {
        // He may still look at the end of the last fight, and then she hears that it is over.
        int frame = 0;
        game.Until(() =>
        {
            var popup = UICreator.Instance.GetUI<PopupInfoUI>(UIMenu.PopupInfoUI);
            // Acts on every 30th frame only and just looks for the turn on the others. If a
            // refusal is open at frame 60, it is closed there and the next request goes out at
            // frame 90 at the earliest.
            if (++frame % 30 != 0)
                return FightWalk.IsOnTurn;
            if (popup != null && popup.IsOpen && GameBench.Has(popup, "buttonOk"))
                game.Click(popup, "buttonOk");
            else if (FightWalk.IsOpen<MainMenuUI>(UIMenu.MainMenuUI))
                ZepMain.Chat!.WatchRequested(friend);
            return FightWalk.IsOnTurn;
        }, "the fight");
        SeeFight(game);
    }

    /// <summary>The friend's cards, and not those of the other one.</summary>
    private static void SeeFight(GameBench game)
    {
        // Assert.All passes on an empty hand, so the wait for a first card gives the check of the
        // friend's cards something to look at.
        game.Until(() => FightWalk.IsOnTurn && FightPointer.Hand.CardCount > 0, "a turn");
        game.Bench.Frames(60);
        Assert.True(ZepMain.FightInfo!.IsSpectator);
        Assert.All(FightPointer.Hand.Cards, static c => Assert.NotNull(c.TradingCard));
        Assert.All(FightPointer.Screen.OpponentHandView.Cards, static c => Assert.Null(c.TradingCard));
    }

    /// <summary>
    /// Needs the deck choice to be open or about to open, and returns once the first hand is
    /// chosen.
    /// </summary>
    private static void BeginFight(GameBench game)
    {
        game.Click(game.See<MatchmakingUI>(UIMenu.MatchmakingUI), "playButton");
        new FightWalk(game).ChooseHand();
    }

    private static void GoBack(FightWalk walk) => walk.GoOn(isBack: static () => FightWalk.IsOpen<MainMenuUI>(UIMenu.MainMenuUI));
}
