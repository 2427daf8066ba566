/*
 * Plays whole games against one local server: each test's own GameBench hosts it and plays
 * Mirabel, while a SecondPlayer runs PlaySecond or NeverChoose against its address as Tobias. The
 * two scripts mirror each other step by step, so a fight, an answer or a wait changed on one side
 * needs its counterpart on the other. They meet through what the server passes on, through the
 * callback that tells the second player's name and, in the longer test, through two events. Fight,
 * Ask and HearOfTheEnd are the shared steps, and each begins and ends on a known screen.
 */
using Corvane.ZEP.Chats;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.LocalServer.Fights;
using Corvane.ZEP.Matchmaking;
using Corvane.ZEP.Menus;

namespace Game.Tests.Challenges;

/// <summary>Two friends with a whole game each, who have fought for fun and may have another go.</summary>
public sealed class RematchTests
{
    /// <summary>
    /// The unanswered question has to run out while the first test waits for it, so the time is
    /// short. The second test keeps this value and adds a DeckTime.
    /// </summary>
    private static readonly FightOptions s_fights = new() { AnswerTime = TimeSpan.FromSeconds(20) };

    /// <summary>
    /// Looked up anew at each use, so no reference is kept across a fight. The main menu must exist
    /// by then, since null isn't checked here.
    /// </summary>
    private static MainMenuUI Menu => UICreator.Instance.GetUI<MainMenuUI>(UIMenu.MainMenuUI)!;

    /// <summary>
    /// Four rounds in a fixed order: a rematch both want, one Mirabel refuses, one Tobias leaves
    /// unanswered, and one during which he goes. Each round must leave her with the challenge
    /// button before the next can start.
    /// </summary>
    [Fact]
    public void Both_agree_then_one_declines_then_one_says_nothing_then_one_is_gone()
    {
        using var game = new GameBench(GraphicsMode.None, cards: true, fights: s_fights);
        string? name = null;
        // Tobias sets the first once his question has closed by itself; Mirabel sets the second
        // once her last question is out.
        var (hasSaidNothing, mayLeave) = (new ManualResetEventSlim(), new ManualResetEventSlim());
        var other = new SecondPlayer(PlaySecond, game.Server.Address, new Action<string>(own => name = own), hasSaidNothing, mayLeave);
        game.Meanwhile = other.Check;
        game.SignInForFriends("Mirabel");
        game.Until(() => name != null, "the other's name");
        var friend = NicknameWithTagExtensions.Parse(name!)!;
        ZepMain.Chat!.SendInviteTo(name!, null);
        // Becomes true only after he has taken the invitation in his own game, so the challenge
        // can't come too early.
        game.Until(() => ZepMain.Chat.IsDefiable(friend), "the friend");
        ZepMain.Challenge.ChallengeRequested(friend, null);
        // Just one side gives up in each fight: she does here, he does in the rematch. If neither
        // did, both would wait for the end.
        Fight(game, givesUp: true);

        NoteButtons.Agree(game);
        Fight(game, givesUp: false);

        NoteButtons.Decline(game);
        // Her refusal must also leave no proposal of her own behind.
        Assert.Null(NoteButtons.Find(NoteKind.ReDefyProposal));

        Ask(game, friend);
        // The button shows that her own wait is over, the event that his question is gone too. The
        // next challenge needs both.
        game.Until(() => GameBench.Has(Menu, "challengeButton") && hasSaidNothing.IsSet, "the end of the wait");

        Ask(game, friend);
        // Set only after Ask has seen the cancel button. If he left sooner, the server would
        // answer that he isn't found instead of that he is gone.
        mayLeave.Set();
        string gone = GameSingleton.GetText("CHALLENGE_GONE", friend.Nickname);
        game.Until(() => !GameBench.PassNews() && GameBench.Has(Menu, "challengeButton") && Scene.All<Text>().Any(t => t.Value == gone), "his leaving");
        game.Until(() => other.IsOver, "his end");
        other.Join();
        // Not through Ask, which would wait for a cancel button: with nobody there the answer is a
        // window to confirm.
        ZepMain.Challenge.ChallengeRequested(friend, null);
        game.Click(game.See<PopupInfoUI>(UIMenu.PopupInfoUI), "buttonOk");
        game.Until(() => GameBench.Has(Menu, "challengeButton"), "the menu");
        new FightWalk(game).LeaveMainMenu();
    }

    /// <summary>One has chosen his deck and waits; the other can't make up his mind, not even whether to leave.</summary>
    [Fact]
    public void Both_agree_and_one_never_chooses()
    {
        // The copy keeps the 20 seconds for answers and gives the choice of a deck 25.
        using var game = new GameBench(GraphicsMode.None, cards: true, fights: s_fights with { DeckTime = TimeSpan.FromSeconds(25) });
        string? name = null;
        var other = new SecondPlayer(NeverChoose, game.Server.Address, new Action<string>(own => name = own));
        game.Meanwhile = other.Check;
        game.SignInForFriends("Mirabel");
        game.Until(() => name != null, "the other's name");
        var friend = NicknameWithTagExtensions.Parse(name!)!;
        ZepMain.Chat!.SendInviteTo(name!, null);
        game.Until(() => ZepMain.Chat.IsDefiable(friend), "the friend");
        ZepMain.Challenge.ChallengeRequested(friend, null);
        Fight(game, givesUp: true);

        NoteButtons.Agree(game);
        game.Click(game.See<MatchmakingUI>(UIMenu.MatchmakingUI), "playButton");
        game.Until(() => FightWalk.Versus is var ui && ui != null && ui.HasFinishedOpening, "the wait");
        // Each side reads its own text: she has chosen and hears that the challenge is cancelled,
        // he hears that he is too late.
        HearOfTheEnd(game, GameSingleton.GetText("MATCHMAKING_CHALLENGE_CANCELED_DESC", friend.Nickname));
        game.Until(() => other.IsOver, "the other's way back");
        other.Join();
    }

    /// <summary>
    /// Tobias's side of the second test. He plays the first fight to its end, agrees to the
    /// rematch, and then neither chooses a deck nor confirms that he wants to leave.
    /// </summary>
    private static void NeverChoose(string address, Action<string> tellName)
    {
        using var game = new GameBench(GraphicsMode.None, serverAddress: address, cards: true);
        game.SignInForFriends("Tobias");
        tellName(ZepMain.PlayerProfile!.NickNameWithTag.Serialize());
        game.Until(() => NoteButtons.Find(NoteKind.Invitation) != null, "the invitation");
        game.Click(NoteButtons.Find(NoteKind.Invitation)!);
        game.Click(game.See<PopupInfoUI>(UIMenu.PopupInfoUI), "buttonJoin");
        Fight(game, givesUp: false);
        NoteButtons.Agree(game);
        game.Click(game.See<MatchmakingUI>(UIMenu.MatchmakingUI), "returnButton");
        // Waits for the window asking whether to leave and clicks nothing in it, so the time for
        // the choice runs out behind an open question.
        game.See<PopupInfoUI>(UIMenu.PopupInfoUI);
        HearOfTheEnd(game, GameSingleton.GetText("CHALLENGE_TOO_LATE", "Mirabel"));
    }

    /// <summary>
    /// Expects the main menu with exactly this message, confirms it, and checks that a new
    /// challenge is possible, so that no trace of the cancelled one is left.
    /// </summary>
    private static void HearOfTheEnd(GameBench game, string message)
    {
        game.Until(() => FightWalk.IsOpen<MainMenuUI>(UIMenu.MainMenuUI) && Scene.All<Text>().Any(t => t.Value == message), "the end of the choice");
        game.Click(game.See<PopupInfoUI>(UIMenu.PopupInfoUI), "buttonOk");
        game.Until(() => !FightWalk.IsOpen<PopupInfoUI>(UIMenu.PopupInfoUI), "the message's end");
        Assert.True(GameBench.Has(Menu, "challengeButton"));
        new FightWalk(game).LeaveMainMenu();
    }

    /// <summary>
    /// Tobias's side of the first test, with the same rounds in the same order. It returns, and so
    /// ends his game, while her last question is still open.
    /// </summary>
    private static void PlaySecond(string address, Action<string> tellName, ManualResetEventSlim hasSaidNothing, ManualResetEventSlim mayLeave)
    {
        using var game = new GameBench(GraphicsMode.None, serverAddress: address, cards: true);
        game.SignInForFriends("Tobias");
        tellName(ZepMain.PlayerProfile!.NickNameWithTag.Serialize());
        game.Until(() => NoteButtons.Find(NoteKind.Invitation) != null, "the invitation");
        game.Click(NoteButtons.Find(NoteKind.Invitation)!);
        game.Click(game.See<PopupInfoUI>(UIMenu.PopupInfoUI), "buttonJoin");
        Fight(game, givesUp: false);

        NoteButtons.Agree(game);
        Fight(game, givesUp: true);

        // Only his own proposal is accepted here, not a question from her: he has to be the one
        // who asks, so that she can decline.
        NoteButtons.Press(game, "buttonJoin", "buttonAccept", static () => GameBench.Has(Menu, "cancelButton"), NoteKind.ReDefyProposal);
        string declined = GameSingleton.GetText("CHALLENGE_DECLINED", "Mirabel");
        game.Until(() => !GameBench.PassNews() && GameBench.Has(Menu, "challengeButton") && Scene.All<Text>().Any(t => t.Value == declined), "the refusal");

        // Asked again, he says nothing; the question goes by itself.
        game.See<PopupInfoUI>(UIMenu.PopupInfoUI);
        // No click is made, so the window can close only by itself; the note must have gone with
        // it.
        game.Until(() => !FightWalk.IsOpen<PopupInfoUI>(UIMenu.PopupInfoUI), "the question's end");
        Assert.Null(NoteButtons.Find(NoteKind.ReceivedDefy));
        hasSaidNothing.Set();
        // Who is gone before the server hears the question isn't found, which is another answer.
        game.Until(() => mayLeave.IsSet && FightWalk.IsOpen<PopupInfoUI>(UIMenu.PopupInfoUI), "the last question");
    }

    private static void Ask(GameBench game, NicknameWithTag friend)
    {
        ZepMain.Challenge.ChallengeRequested(friend, null);
        game.Until(() => GameBench.Has(Menu, "cancelButton"), "the wait");
    }

    /// <summary>
    /// One fight from the open deck choice back to the main menu. The side that doesn't give up
    /// just waits until the other has, so both must call this for the same fight with opposite
    /// values.
    /// </summary>
    private static void Fight(GameBench game, bool givesUp)
    {
        game.Click(game.See<MatchmakingUI>(UIMenu.MatchmakingUI), "playButton");
        var walk = new FightWalk(game);
        walk.ChooseHand();
        if (givesUp)
            walk.GiveUp();
        game.Until(() => FightPointer.IsOver, "the end");
        walk.GoOn(isBack: static () => FightWalk.IsOpen<MainMenuUI>(UIMenu.MainMenuUI));
    }
}
