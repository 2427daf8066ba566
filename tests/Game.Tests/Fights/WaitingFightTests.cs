/*
 * Breaks fights off at chosen moments and checks where the player gets to next: back into the same
 * fight, into another, or into none. Fail is the shared means: it keeps the board from being
 * built, waits for the notice and closes it, after which a test finds its way through the menus
 * again. The opponent's nickname serves to tell one fight from another, so it is noted before the
 * fight is broken off. Other tests send messages from the server's side instead, to see how the
 * client takes an end that doesn't belong to a running fight.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Fights.Flow;
using Corvane.ZEP.Games.GamesPlayingPublicProtocol;
using Corvane.ZEP.Games.GamesPublicProtocol;
using Corvane.ZEP.Games.GamesSpectatorPublicProtocol;
using Corvane.ZEP.Matchmaking;
using Corvane.ZEP.Menus;
using Game.Tests.Drafts;
using Game.Tests.Tutorials;

namespace Game.Tests.Fights;

/// <summary>A fight that could not be shown waits for the player, who comes back to it by asking for one.</summary>
public sealed class WaitingFightTests
{
    [Fact]
    public void Play_leads_into_the_fight_that_waits()
    {
        using var game = new GameBench(GraphicsMode.None, cards: true);
        game.SignIn();
        var player = new FightWalk(game);
        player.LeaveMainMenu();
        player.Play(Moment.Found);
        // Kept as a string before the failure, because FightInfo may belong to another fight by
        // the time it is compared.
        string rival = ZepMain.FightInfo!.OpponentNickname;
        Fail(game);
        player.LeaveMainMenu();
        player.Play(Moment.Turn);
        Assert.Equal(rival, ZepMain.FightInfo!.OpponentNickname);
    }

    [Fact]
    public void What_can_never_be_shown_keeps_nobody_from_other_fights()
    {
        using var game = new GameBench(GraphicsMode.None, cards: true);
        game.SignIn();
        var player = new FightWalk(game);
        var rivals = new List<string>();
        for (int i = 0; i < 3; i++)
        {
            player.LeaveMainMenu();
            player.Play(Moment.Found);
            rivals.Add(ZepMain.FightInfo!.OpponentNickname);
            // The third fight is only looked at, so it isn't made to fail.
            if (i < 2)
                Fail(game);
        }
        // The first failure leads back to the same rival, the second to a new one. Names such as
        // A, A, B pass; A, A, A fails on the second part and A, B, C on the first.
        Assert.Equal((rivals[1], true), (rivals[0], rivals[1] != rivals[2]));
    }

    /// <summary>What a server had still to say of one that the player has left meanwhile, or didn't get to watch.</summary>
    [Fact]
    public void The_end_of_another_fight_ends_no_later_one()
    {
        using var game = new GameBench(GraphicsMode.None, cards: true);
        game.SignIn();
        var player = new FightWalk(game);
        player.LeaveMainMenu();
        game.OnServer(static realm =>
        {
            // Single throws unless exactly one client is online, so the messages can't reach a
            // wrong one.
            var client = realm.Online.Single();
            client.Send(new WatchGameAbortEvent { Reason = WatchGameAbortEvent.Types.WatchAbortReason.Unknown });
            for (int i = 0; i < 5; i++)
                client.Send(new GameEventsEvent());
            client.Send(new GameFinishedEvent());
        });
        // The stray messages get 30 frames to arrive before a fight is asked for. Were they still
        // under way, they could fall into the new one.
        game.Bench.Frames(30);
        player.Play(Moment.Turn);
        Assert.Null(ZepMain.Fight!.EndFight);
        Assert.Null(UICreator.Instance.GetUI<PopupInfoUI>(UIMenu.PopupInfoUI));
    }

    /// <summary>Whoever has read how it ended and gone on isn't led back to it.</summary>
    [Fact]
    public void A_fight_is_over_once_its_results_are_left()
    {
        using var game = new GameBench(GraphicsMode.None, cards: true);
        game.SignIn();
        var player = new FightWalk(game);
        player.LeaveMainMenu();
        player.Play(Moment.Turn);
        player.GiveUp();
        player.GoOn();
        game.Bench.Frames(120);
        game.Restart();
        game.See<MainMenuUI>(UIMenu.MainMenuUI);
        // Being led back into a fight would take a while after the menu appears, so Fight is
        // checked only after 300 more frames.
        game.Bench.Frames(300);
        Assert.Null(ZepMain.Fight);
    }

    [Fact]
    public void So_does_the_draft()
    {
        using var draft = new DraftGame();
        draft.Click(draft.GoToRun(), "playButton");
        draft.Game.Until(static () => ZepMain.Fight != null, "the rival");
        // The draft has its own way into a fight, so the rival is compared here as well, after
        // going back in through the draft's progression.
        string rival = ZepMain.FightInfo!.OpponentNickname;
        Fail(draft.Game);
        draft.Game.See<MainMenuUI>(UIMenu.MainMenuUI);
        draft.Enter();
        draft.Click(draft.Game.See<Corvane.ZEP.Drafts.DraftProgressionUI>(UIMenu.Draft_ProgressionUI), "playButton");
        draft.Game.See<MulliganUI>(UIMenu.MulliganUI);
        Assert.Equal(rival, ZepMain.FightInfo!.OpponentNickname);
    }

    [Theory]
    [InlineData(TutorialStep.Tuto1, 1)]
    [InlineData(TutorialStep.Tuto3, 3)]
    public void A_lesson_begins_anew(TutorialStep first, int lesson)
    {
        using var game = FightPointer.Open(new() { ThinkingTime = TimeSpan.FromMilliseconds(20) }, lesson: first);
        game.SignIn();
        var player = new Pupil(game);
        // Waits for the fight's Machine and not just for the fight, so the lesson is already under
        // way when it is made to fail.
        player.Learn(lesson, static () => FightWalk.Fight is var fight && fight != null && fight.Machine != null);
        Fail(game);
        player.Begin();
        // Reaching turn 2 shows that the lesson can be played again, not merely opened.
        player.Learn(lesson, () => player.Turn == 2);
        Assert.False(ZepMain.FightInfo!.IsReco);
    }

    [Fact]
    public void A_fight_that_never_began_is_no_draw()
    {
        using var game = new GameBench(GraphicsMode.None, cards: true);
        game.SignIn();
        var player = new FightWalk(game);
        player.LeaveMainMenu();
        player.Play(Moment.Versus);
        // Sent at the versus screen, before any turn, so there is no result to show and the notice
        // has to give the reason.
        game.OnServer(static realm => realm.Online.Single().Send(new GameFinishedEvent { Result = GameFinishedEvent.Types.Result.Cancelled }));
        var notice = game.See<PopupInfoUI>(UIMenu.PopupInfoUI);
        Assert.Equal(GameSingleton.GetText("END_CANCELLED"), GameBench.Find<Text>(notice, "descriptionText").Value);
        game.See<MatchmakingUI>(UIMenu.MatchmakingUI);
        // Checked after the matchmaking menu has come up, since a change of menu must not close
        // the notice before it is read.
        Assert.True(notice.IsOpen);
    }

    /// <summary>The board can't be built.</summary>
    internal static void Fail(GameBench game)
    {
        // Announced before the failure is caused, so that the error it logs is an expected one.
        LoggedErrors.Expect("PrepareFightState", "another one as already been created");
        game.Until(static () =>
        {
            // Repeated at each poll, because the fight may not exist yet at the first one and has
            // to lose its factory as soon as it does.
            if (ZepMain.Fight is { } fight)
                fight.MatchPrefabsFactory = null;
            return FightWalk.IsOpen<PopupInfoUI>(UIMenu.PopupInfoUI);
        }, "the failure");
        game.Click(game.See<PopupInfoUI>(UIMenu.PopupInfoUI), "buttonOk");
    }
}
