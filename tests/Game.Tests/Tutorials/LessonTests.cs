/*
 * Plays the three lessons by clicks and stops at chosen moments to look at one thing there. Open
 * starts a game at a step of the tutorial, SignIn leads into it, and Pupil.Learn plays a lesson on
 * until a condition holds; FightPointer then points and clicks where a test does something of its
 * own. Several tests set Misbehaviour.Stranger, which gives for each message of the server the
 * list of messages to be sent in its place. The fight is read from static state such as ZepMain,
 * FightPointer and TutoManager, which is filled only once a fight is there.
 */
using com.corvane.zep.data;
using Corvane.Strell;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Core.Texts;
using Corvane.ZEP.Fights.Executors;
using Corvane.ZEP.Fights.GameEvents;
using Corvane.ZEP.Fights.Hud;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Games.Events;
using Corvane.ZEP.Games.GamesCreationPublicProtocol;
using Corvane.ZEP.Games.GamesPlayingPublicProtocol;
using Corvane.ZEP.LocalServer.Fights;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Screens.Widgets;
using Corvane.ZEP.Tutorials;
using Xunit.Abstractions;
using Corvane.ZEP.Values;

namespace Game.Tests.Tutorials;

/// <summary>A newcomer's first evening, by clicks.</summary>
public sealed class LessonTests(ITestOutputHelper output)
{
    // "The server is closing."
    private static readonly Guid s_closing = new("6501a499-af19-41cb-b8fc-d099f5f7f765");

    /// <summary>
    /// The beginning of a hint in English. Shows compares beginnings, so these words have to stay
    /// at the start of the text.
    /// </summary>
    private const string PRISM = "This coloured glass";

    [Fact]
    public void The_first_lesson_is_a_fight_that_is_won() => Learn(TutorialStep.Tuto1, (1, TutorialStep.Tuto2));

    [Fact]
    public void After_the_first_lesson_comes_the_second() => Learn(TutorialStep.Tuto2, (2, TutorialStep.Tuto3));

    /// <summary>
    /// Lesson 3 stands here twice because the profile takes two steps after it: first
    /// Tuto3Complete, then Tuto3CompleteReward. The second one also makes Learn go on until the
    /// main menu is open.
    /// </summary>
    [Fact]
    public void The_third_lesson_leads_to_the_menu() => Learn(TutorialStep.Tuto3, (3, TutorialStep.Tuto3Complete), (3, TutorialStep.Tuto3CompleteReward));

    /// <summary>Drops cards anywhere, ends turns before he has played, clicks on words, and dawdles.</summary>
    [Theory]
    [InlineData(TutorialStep.Tuto1, 1, TutorialStep.Tuto2)]
    [InlineData(TutorialStep.Tuto2, 2, TutorialStep.Tuto3)]
    [InlineData(TutorialStep.Tuto3, 3, TutorialStep.Tuto3Complete)]
    public void Who_does_everything_else_learns_as_well(TutorialStep first, int lesson, TutorialStep until) => Learn(first, new Random(lesson), (lesson, until));

    /// <summary>As long as the turn can't end without a card.</summary>
    [Theory]
    [InlineData(TutorialStep.Tuto1, 1, 8)]
    [InlineData(TutorialStep.Tuto2, 2, 4)]
    public void Who_waits_is_shown_his_card(TutorialStep first, int lesson, int until)
    {
        using var game = Open(first);
        var player = new Pupil(game) { IsShy = true };
        game.SignIn();
        player.Learn(lesson, () => player.Turn == until);
    }

    [Fact]
    public void The_second_lesson_tells_what_a_turn_brings()
    {
        using var game = Open(TutorialStep.Tuto2);
        game.SignIn();
        // The screen is looked at first, as there is none before the fight begins.
        new Pupil(game).Learn(2, static () => ZepMain.FrontGameUI is var screen && screen != null && GameBench.Has(screen, "paTurnInfoText"));
        Assert.Equal(GameSingleton.GetText(i18nTextKey.TUTO_02_PA_TURN_INFO, 1), GameBench.Find<Text>(FightPointer.Screen, "paTurnInfoText").Value);
    }

    [Theory]
    [InlineData(TutorialStep.Tuto2)]
    [InlineData(TutorialStep.Tuto3)]
    public void Who_signs_in_between_the_lessons_sees_no_gift_again(TutorialStep step)
    {
        using var game = Open(step);
        game.SignIn();
        game.Until(() =>
        {
            // Looked at in each round of the wait, since a gift that came and went before the
            // lesson would be missed at the end.
            Assert.Null(UICreator.Instance.GetUI<TutoMenuUI>(UIMenu.TutoMenuUI));
            return FightWalk.IsOpen<TutoFightLoadingUI>(UIMenu.TutoFightLoadingUI);
        }, "the lesson");
    }

    /// <summary>The button that shines ends the turn at the first press, and the menu can always be opened.</summary>
    [Fact]
    public void What_shines_works_while_something_is_explained()
    {
        using var game = Open(TutorialStep.Tuto1);
        var player = new Pupil(game);
        game.SignIn();
        // Stops in a turn of the player's own in which the button works and nothing is being
        // explained, so that the hint which comes next is surely the one made here.
        player.Learn(1, () => player.Turn == 8 && FightPointer.IsMyTurn && FightPointer.Screen.EndOfTurnButton.Interactable && !Reads());
        // What is to be done lies over the board, and nothing is explained behind it.
        GameSingleton.Instance.Run(new MissionRoutine().Execute(TutoManager.Ui.Mission2, 2));
        GameSingleton.Instance.Run(new TooltipRoutine().Execute("A hint that waits for a press.", System.Numerics.Vector3.Zero, TooltipFactory.TooltipUISide.Top, 60, true));
        game.Bench.Frames(60);
        // The mission was opened first, so the hint has to wait behind it. After 60 frames the
        // mission still lies there alone; when the hint comes, the mission is gone.
        Assert.True(TutoManager.Ui.Mission2.IsOpen);
        Assert.False(Reads());
        game.Until(Reads, "the hint");
        Assert.False(TutoManager.Ui.Mission2.IsOpen);
        var camera = GameSingleton.Instance.CameraBoard!;
        // The buttons of the fight are seen through the board's camera, so Click is given that one
        // to find their place on the screen.
        game.Click(GameBench.Find<Button>(FightPointer.Screen, "menuButton"), camera);
        game.Bench.Frames(30);
        Assert.True(UICreator.Instance.TopUI!.GameMenu.IsOpen);
        // Opening the menu must not count as the press that the hint waits for.
        Assert.True(Reads());
        UICreator.Instance.TopUI.GameMenu.SwitchOpen();
        game.Bench.Frames(60);
        // The hint is still there, and this one press has to do both: end the turn and take the
        // hint away.
        game.Click(GameBench.Find<Button>(FightPointer.Screen, "endOfTurnButton"), camera);
        game.Until(static () => ZepMain.FightInfo!.TurnState != FightInfo.FightTurnState.MyTurn, "the end of the turn");
        Assert.False(Reads());

        // The blocker is active while something that is explained waits for a press.
        static bool Reads() => TutoManager.Ui.Blocker.SceneObject.ActiveInScene;
    }

    [Fact]
    public void Under_the_hint_about_the_end_of_the_turn_one_press_ends_it()
    {
        using var game = Open(TutorialStep.Tuto1);
        var player = new Pupil(game);
        var pointer = new FightPointer(game);
        game.SignIn();
        // Two creatures of his own in the second turn are the moment before the hint about their
        // movement.
        player.Learn(1, () => player.Turn == 2 && FightPointer.IsMyTurn && FightPointer.Board.Summons.Count(static s => s.IsMine) == 2);
        game.Until(static () => Shows(GameSingleton.GetText(i18nTextKey.TUTO_01_SUMMON_MOVEMENT)), "the hint");
        game.Bench.Frames(60);
        pointer.Picture("walk");
        // Pressed once while the hint lies there. The turn has to end by that, with no second
        // press after the hint has gone.
        pointer.Click(FightPointer.Screen.EndOfTurnButton);
        game.Until(static () => ZepMain.FightInfo!.TurnState != FightInfo.FightTurnState.MyTurn, "the end of the turn");
        Assert.False(TutoManager.Ui.Blocker.SceneObject.ActiveInScene);
    }

    [Fact]
    public void The_mouse_comes_while_it_is_called_and_a_false_relic_is_explained_before_the_prisms()
    {
        using var game = Open(TutorialStep.Tuto1);
        var player = new Pupil(game);
        game.SignIn();
        // Stops at the call itself, so the mouse has to appear while the rival's words still stand
        // there, which is checked below.
        player.Learn(1, static () => IsSaid("Rise, horror"));
        game.Until(static () => FightPointer.Board.Summons.Any(static s => !s.IsMine), "the mouse");
        player.Look("horror");
        Assert.True(TutoManager.DialogUi.OpponentDialog.IsOpen);
        // While the rival is calling nobody is asked to go on; the sign for that comes only after
        // the answer.
        Assert.False(GameBench.Has(FightPointer.Screen, "goOnFace"));
        game.Until(static () => IsSaid("That is a mouse"), "the answer");
        game.Bench.Frames(60);
        Assert.True(GameBench.Has(FightPointer.Screen, "goOnFace"));
        player.Learn(1, static () => Shows("You broke a false relic"));
        // The false relic is explained before its time is over: no prism lies on the board yet,
        // and the reserve isn't shown either.
        Assert.Empty(FightPointer.Board.Aoes);
        Assert.False(FightPointer.Screen.PlayerHandViewReservePA!.SceneObject.Active);
    }

    [Theory]
    [InlineData(TutorialStep.Tuto2, 2)]
    [InlineData(TutorialStep.Tuto3, 3)]
    public void Relics_swap_places_while_that_is_said(TutorialStep first, int lesson)
    {
        using var game = Open(first);
        var player = new Pupil(game);
        game.SignIn();
        player.Learn(lesson, static () => IsSaid("swap places"));
        var relic = FightPointer.Board.Ovrins.First(static o => !o.IsMine);
        // Taken as soon as the line begins, so only a hop that happens after the words have
        // started ends the wait.
        var home = relic.Transform.Position;
        game.Until(() => relic.Transform.Position != home, "the first hop");
        game.Bench.Frames(20);
        player.Look("hop");
        // The hop has to happen during the talk: 20 frames after it began, a god's bubble must
        // still be open.
        Assert.Contains(Scene.All<GodDialogUI>(), static b => b.IsOpen);
    }

    [Fact]
    public void The_first_lesson_tells_when_the_player_is_free_and_how_the_reserve_is_spent()
    {
        using var game = Open(TutorialStep.Tuto1);
        var player = new Pupil(game);
        game.SignIn();
        player.Learn(1, () => player.Turn == 7);
        // Set between two calls of Learn, so the turns before were played in the usual row and
        // only those from here on go to row 0.
        player.Row = 0; // where the first prism will be
        player.Learn(1, static () => Shows(PRISM));
        // Shows needs only the beginning, but ExpectArrow compares the whole text, so that is
        // looked up here.
        var hint = ExpectArrow(game, player, Scene.All<Text>().First(static t => t.Value.StartsWith(PRISM, StringComparison.Ordinal)).Value).Transform.Position;
        // The prism that is meant is the nearest one below the arrow. Without the test of the
        // height, one above it might be nearer.
        var prism = FightPointer.Board.Aoes.Where(a => a.Position.Y < hint.Y).MinBy(a => System.Numerics.Vector3.Distance(a.Position, hint))!;
        // The row was chosen so that a creature stands at (1, 0). The arrow must then point at a
        // prism whose cell is free, and not at one hidden under somebody.
        Assert.Contains(FightPointer.Board.Summons, static s => s.Coords is { x: 1, y: 0 });
        Assert.DoesNotContain(FightPointer.Board.Summons, s => s.Coords == prism.Coords);
        game.Until(static () => IsSaid("YOU decide"), "the player's turn");
        game.Bench.Frames(90);
        player.Look("free");
        Assert.True(FightPointer.Screen.EndOfTurnButton.Interactable);
        // The reserve is explained only when there is something in it, so the lesson is played on
        // until then.
        player.Learn(1, static () => FightPointer.Me.ActionPointReserve > 0);
        ExpectArrow(game, player, GameSingleton.GetText(i18nTextKey.TOOLTIP_RESERVE_BUTTON_PA));
    }

    [Fact]
    public void The_hint_points_at_who_gets_stronger()
    {
        using var game = Open(TutorialStep.Tuto2);
        var player = new Pupil(game);
        game.SignIn();
        player.Learn(2, () => player.Turn == 3 && FightPointer.IsMyTurn && FightPointer.Me.ActionPoints == 1);
        var arrow = ExpectArrow(game, player, GameSingleton.GetText(i18nTextKey.TUTO_02_SECONDARY_TARGET_EFFECT));
        // The creature farthest along x is the one that gets stronger. The arrow has to stand over
        // it to within 0.1, and its height isn't looked at.
        var strongest = FightPointer.Board.Summons.Where(static s => s.IsMine).MaxBy(static s => s.Coords.x)!;
        Assert.Equal(strongest.Position.X, arrow.Transform.Position.X, 0.1f);
    }

    /// <summary>He wants to end his turn while his points are explained, or right before that.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Hints_that_meet_take_nothing_away_for_good(bool isEarly)
    {
        using var game = Open(TutorialStep.Tuto2);
        var player = new Pupil(game);
        var pointer = new FightPointer(game);
        game.SignIn();
        // From here on all goes by itself.
        player.Learn(2, static () => TutoManager.LastWords.Count > 0);
        // One hint explains the points; the other one answers a player who wants to end his turn
        // too soon.
        var (points, wait) = (GameSingleton.GetText(i18nTextKey.TUTO_02_ACTION_POINT_GAUGE), GameSingleton.GetText(i18nTextKey.TUTO_PLAY_AGAIN));
        // The early case stops when the turn has come and no event is being shown, which is before
        // the first hint. The other case stops when that hint can already be seen.
        game.Until(() => FightPointer.IsMyTurn && (isEarly ? !GameEventLogicExecutor.IsExecuting : Shows(points)), "his turn");
        Assert.Equal(isEarly, !Shows(points));
        // The turn can't end yet, so the press brings the second hint, and the two meet.
        pointer.Click(FightPointer.Screen.EndOfTurnButton);
        game.Until(() => Shows(points) && Shows(wait), "both hints");
        // The first hint goes by itself. Its end must not disarm the second one, which has to go
        // at the press that follows.
        game.Until(() => !Shows(points), "the end of the first one");
        game.Bench.Frames(30);
        game.Click(TutoManager.Ui.Blocker);
        game.Bench.Frames(60);
        Assert.False(Shows(wait));

        // The lesson must still be playable after both hints: a card gets onto the board, and
        // pointing at it shows its card.
        player.Learn(2, static () => FightPointer.Board.Summons.Any(static s => s.IsMine && s.IsInitialized));
        pointer.MoveTo(FightPointer.PlaceOf(new CardTargetCell(FightPointer.Board.Summons.First(static s => s.IsMine).Coords)));
        game.Until(static () => FightPointer.Screen.TooltipParent.SceneObject.Below<CardView>() is var card && card != null, "its card");
        player.Look("explained");
    }

    /// <summary>The mouse stands right above the player's card when he has begun in the nearest row.</summary>
    [Fact]
    public void Neither_the_hand_nor_the_god_covers_the_mouse_and_its_notes()
    {
        using var game = Open(TutorialStep.Tuto1);
        // Row 4 is the nearest to the player and thus the case in which the hand that shows the
        // way would lie over the mouse.
        var player = new Pupil(game) { Row = 4 };
        var pointer = new FightPointer(game);
        game.SignIn();
        player.Learn(1, static () => IsSaid("That is a mouse"));
        game.Until(static () => IsSaid("A new turn"), "the advice");
        game.Bench.Frames(30);
        var mouse = FightPointer.Board.Summons.Single(static s => !s.IsMine);
        player.Look("hand");
        var hand = Scene.All<Image>().Single(static i => i.SceneObject.ActiveInScene && i.Transform.Parent != null && i.Transform.Parent.Name == "bigHandVertical");
        // Measured along x only, since the mouse stands right above the card and the hand can only
        // avoid it sideways.
        Assert.True(MathF.Abs(hand.Transform.Position.X - mouse.Position.X) > 1.3f);

        pointer.MoveTo(mouse.Position);
        game.Bench.Frames(120);
        player.Look("notes");
        var bubble = TutoManager.DialogUi.CommentGodDialog;
        Assert.True(bubble.IsOpen);
        var (said, note) = ((RectTransform)bubble.Transform, (RectTransform)Scene.All<CardCapacitiesTooltipUI>().Single(static n => n.SceneObject.ActiveInScene).SceneObject.Below<Text>()!.Transform);
        // The note belongs to the board's camera and the bubble to the one of the menus, so their
        // own coordinates can't be compared. Both corners are turned into places on the screen,
        // where the top of the note must lie below the bottom of the bubble.
        Assert.True(GameSingleton.Instance.CameraBoard!.WorldToScreen(note.ToWorld(new(note.Rect.Max, 0))).Y < GameSingleton.Instance.CameraUI!.WorldToScreen(said.ToWorld(new(said.Rect.Min, 0))).Y);
    }

    /// <summary>
    /// Gives the arrow of the tooltip that shows these words. They have to be the whole text: a
    /// mere beginning would satisfy Shows, but then First would find nothing and throw. The 45
    /// frames let the tooltip reach its place before a test measures the arrow.
    /// </summary>
    private static Image ExpectArrow(GameBench game, Pupil player, string words)
    {
        game.Until(() => Shows(words), "the hint");
        game.Bench.Frames(45);
        player.Look("arrow");
        return GameBench.Find<Image>(Scene.All<Text>().First(t => t.SceneObject.ActiveInScene && t.Value == words).SceneObject.Above<TooltipUI>()!, "arrow");
    }

    /// <summary>
    /// Asks for the last sentence of each side, wherever in it the words stand, and doesn't look at
    /// the screen. Shows does look there, and wants an active text that begins with the words.
    /// </summary>
    private static bool IsSaid(string words) => TutoManager.LastWords.Values.Any(w => w.Contains(words, StringComparison.Ordinal));

    private static bool Shows(string words) => Scene.All<Text>().Any(t => t.SceneObject.ActiveInScene && t.Value.StartsWith(words, StringComparison.Ordinal));

    /// <summary>The button works when the last card has been shown; nobody has to press it again then.</summary>
    [Fact]
    public void Who_ends_his_turn_early_is_heard()
    {
        using var game = Open(TutorialStep.Tuto1);
        var player = new Pupil(game);
        var pointer = new FightPointer(game);
        game.SignIn();
        // All points of the turn are spent on the card that is being shown.
        player.Learn(1, () => player.Turn > 3 || (player.Turn == 3 && FightPointer.IsMyTurn && FightPointer.Me.ActionPoints == 0));
        var button = FightPointer.Screen.EndOfTurnButton;
        // The wait above also ends after the third turn, so that a missed moment fails here at
        // once and doesn't run until the time is up. The pair shows which of the two was wrong.
        Assert.Equal((3, false), (player.Turn, button.Interactable));
        // Pressed while the button doesn't work yet. The press has to be remembered: the player is
        // told at once that his turn will end, and it ends without another one.
        pointer.Click(button);
        game.Bench.Frames(10);
        Assert.Contains(Scene.All<Text>(), static t => t.Value == GameSingleton.GetText(i18nTextKey.FIGHT_TURN_ENDS));
        pointer.Picture("early");
        game.Until(static () => ZepMain.FightInfo!.TurnState != FightInfo.FightTurnState.MyTurn, "the end of the turn");
    }

    [Fact]
    public void A_turn_can_be_ended_where_more_is_told_behind_each_card()
    {
        using var game = Open(TutorialStep.Tuto1);
        // Behind each message with events comes a second one that has none; other messages pass as
        // they are. The empty one must not keep the lesson from letting the turn end.
        game.Server.Misbehaviour.Stranger = static m => m is GameEventsEvent ? [new(m), new(new GameEventsEvent())] : [new(m)];
        var player = new Pupil(game);
        game.SignIn();
        player.Learn(1, () => player.Turn == 2);
    }

    /// <summary>Only where nothing goes on any more the turn can be ended out of its time.</summary>
    [Fact]
    public void The_end_of_a_turn_waits_for_a_long_scene()
    {
        using var game = Open(TutorialStep.Tuto1);
        var player = new Pupil(game);
        game.SignIn();
        // The executor is one for the whole program, so the handler is taken off again after the
        // lesson; otherwise it would slow down the fights of later tests too.
        CardToBePlayedExecutor.Instance.OnAfterPlayed += Linger;
        player.Learn(1, () => player.Turn == 2);
        CardToBePlayedExecutor.Instance.OnAfterPlayed -= Linger;
        // The second turn was reached although each card took eight seconds more, and this must
        // not have happened by setting the button free out of its time.
        Assert.False(TutoManager.ActiveEndTurnButton);

        static System.Collections.IEnumerator Linger(CardToBePlayedEvent evt)
        {
            yield return Waitable.Seconds(8);
        }
    }

    [Fact]
    public void Cards_can_be_played_while_the_prisms_are_still_to_come()
    {
        using var game = Open(TutorialStep.Tuto3);
        game.Server.Misbehaviour.Stranger = static m =>
        {
            if (m is GameEventsEvent { Events: var events })
            {
                // ToList has to come before Clear: Where reads the events only when it is gone
                // through, and would then find none. The list of the message can't be replaced, so
                // it is emptied and filled again.
                var kept = events.Where(static e => e.EventType != GameEventData.Types.EventType.NewAOE).ToList();
                events.Clear();
                events.AddRange(kept);
            }
            return [new(m)];
        };
        game.SignIn();
        // The fight never hears of a prism, and the player's turn has to come all the same.
        new Pupil(game).Learn(3, static () => ZepMain.FrontGameUI != null && FightPointer.IsMyTurn);
    }

    /// <summary>Nor can any other card be paid for in the third turn.</summary>
    [Fact]
    public void A_turn_that_brings_no_card_can_be_ended()
    {
        using var game = Open(TutorialStep.Tuto2);
        game.Server.Misbehaviour.Stranger = static m =>
        {
            // Only a message that starts a turn loses its cards, so those that are dealt otherwise
            // still arrive.
            if (m is GameEventsEvent { Events: var events } && events.Any(static e => e.EventType == GameEventData.Types.EventType.TurnStarted))
            {
                // ToList makes a copy, because events are removed while the loop runs.
                foreach (var card in events.Where(static e => e.EventType == GameEventData.Types.EventType.CardMoved).ToList())
                    events.Remove(card);
            }
            return [new(m)];
        };
        var player = new Pupil(game);
        game.SignIn();
        // The fourth turn can be reached only if the third one ended, although it had brought no
        // card to play.
        player.Learn(2, () => player.Turn == 4);
    }

    /// <summary>Whichever of them comes first.</summary>
    [Fact]
    public void Why_a_card_comes_back_and_what_a_god_says_lie_beside_each_other()
    {
        using var game = Open(TutorialStep.Tuto1);
        var player = new Pupil(game);
        var pointer = new FightPointer(game);
        game.SignIn();
        // The allied god is already speaking, so this is the case in which the note comes second.
        player.Learn(1, () => player.Turn > 1 && FightPointer.IsMyTurn && TutoManager.DialogUi.AlliedDialog.IsOpen);
        game.Bench.Frames(60);
        string reason = $"{GameSingleton.GetText(i18nTextKey.INVALID_CARD_MOVE)}\n{GameSingleton.GetText("CARD_WANTS_SPAWN")}";
        FightPointer.Screen.Tell(reason);
        ExpectApart("late");

        // The first note is closed and shown again for longer, so that it already lies there when
        // the god begins to speak.
        PopupInfoUI.CloseInGameError();
        PopupInfoUI.DisplayInGameError(reason, 60); // where it lies while nobody speaks
        // Says his last sentence again, because ExpectApart looks the bubble up by the words in
        // LastWords.
        GameSingleton.Instance.Run(new SentenceRoutine().Execute(TutoManager.DialogUi.AlliedDialog, TutoManager.LastWords[FightSide.Allied], false, 5, "", close: true));
        ExpectApart("early");

        void ExpectApart(string name)
        {
            game.Bench.Frames(30);
            pointer.Picture($"note-{name}");
            var (said, told) = (Place(TutoManager.LastWords[FightSide.Allied]), Place(reason));
            // Compares only left and right: the bubble has to end before the note begins.
            Assert.True(said.Max < told.Min, $"{said} {told}");
        }

        // Measures the sheet that the text lies on and not the text itself, which may be narrower.
        // The result is its left and right edge on the screen.
        static (float Min, float Max) Place(string text)
        {
            var sheet = (RectTransform)Scene.All<Text>().First(t => t.Value == text && t.SceneObject.ActiveInScene).Transform.Parent!;
            var camera = GameSingleton.Instance.CameraUI!;
            return (camera.WorldToScreen(sheet.ToWorld(new(sheet.Rect.Min, 0))).X, camera.WorldToScreen(sheet.ToWorld(new(sheet.Rect.Max, 0))).X);
        }
    }

    /// <summary>A line goes by itself, but not from under the pointer of whoever follows it.</summary>
    [Fact]
    public void Nobody_loses_a_line_that_he_points_at()
    {
        using var game = Open(TutorialStep.Tuto1);
        var player = new Pupil(game);
        game.SignIn();
        player.Learn(1, static () => Scene.All<TutoFightLoadingUI>().Any(static l => GameBench.Has(l, "number")));
        Assert.Equal(GameSingleton.GetText("LESSON_NUMBER", 1, 3), GameBench.Find<Text>(Scene.All<TutoFightLoadingUI>().Single(), "number").Value);
        player.Learn(1, static () => !Scene.All<TutoFightLoadingUI>().Any());
        // The words are known before they can be read, so the wait is for a line that is also on
        // the screen and more than half faded in.
        game.Until(static () => TutoManager.LastWords.Values.Any(IsSaid), "the first line");
        string words = TutoManager.LastWords[FightSide.Opponent];
        game.Bench.Frames(60);
        var line = Scene.All<Text>().First(t => t.Value == words);
        var at = GameSingleton.Instance.CameraUI!.WorldToScreen(line.Transform.ToWorld(new(((RectTransform)line.Transform).Rect.Centre, 0)));
        game.Bench.Move(at.X, at.Y);
        // 600 frames of 0.1 seconds are a minute in which the line must not go, as the pointer
        // rests on it.
        game.Bench.Frames(600, 0.1);
        Assert.True(IsSaid(words));
        // Off the line, at the same x. From now on it may go, and has to.
        game.Bench.Move(at.X, 700);
        game.Until(() => !IsSaid(words), "the next line");

        // Unlike the method of the same name this one looks at the screen: the line counts while
        // it is more than half visible.
        static bool IsSaid(string words) => Scene.All<Text>().Any(t => t.Value == words && CanvasGroup.Over(t.SceneObject)!.TotalAlpha > 0.5f);
    }

    /// <summary>Somebody tries a card first that he can't pay for.</summary>
    [Fact]
    public void Where_the_card_could_go_stays_lit_when_another_one_comes_back()
    {
        using var game = Open(TutorialStep.Tuto2);
        var pointer = new FightPointer(game);
        var player = new Pupil(game);
        game.SignIn();
        // From here on all goes by itself.
        player.Learn(2, static () => TutoManager.LastWords.Count > 0);
        // The light has to be there before the other card is taken up, or the check at the end
        // would prove nothing.
        game.Until(IsLit, "the light");
        var dear = FightPointer.Hand.Cards.First(static c => !c.EnoughActionPoints);
        // The card is too dear, so it comes back to the hand when it is let go over (4, 2).
        pointer.Carry(dear, new CardTargetCell(new(4, 2)));
        pointer.Release();
        pointer.MoveAway();
        game.Bench.Frames(60);
        Assert.True(IsLit());

        // Two neighbours in row 2 are compared, so the test needs no fixed colour: they look alike
        // unless just one of them is lit.
        static bool IsLit() => FightPointer.Board.GetBoardCell(new Corvane.ZEP.Values.Coords(1, 2))!.Renderer.ColorModifier != FightPointer.Board.GetBoardCell(new Corvane.ZEP.Values.Coords(2, 2))!.Renderer.ColorModifier;
    }

    /// <summary>Before these lessons the player sees the rival's relics, and finds the same ones.</summary>
    [Theory]
    [InlineData(2)]
    [InlineData(3)]
    public void The_rival_has_the_relics_that_are_shown(int lesson)
    {
        var relics = Lesson.Read(Path.Combine(Content.Folder, "server", "lessons", $"{lesson}.txt")).RivalRelics!;
        // The false relics are left out, as only true ones are shown beforehand. The order counts
        // too, because the two are compared as sequences.
        Assert.Equal(TutoExecutor.TrueRelics, relics.Where(static r => r != OvrinType.Fake));
    }

    /// <summary>For whoever looks at pictures.</summary>
    private static readonly string? s_language = Environment.GetEnvironmentVariable("ZEP_LANGUAGE");

    /// <summary>
    /// The moments in which a trouble strikes; IsAt says how each of them is recognised.
    /// </summary>
    public enum Stage { Intro, Loading, Words, OwnTurn, RivalTurn }

    /// <summary>
    /// What happens then. LosesTheLink has no case of its own below and is the one that goes to the
    /// default.
    /// </summary>
    public enum Trouble { GivesUp, LosesTheLink, EndsTheProgram, WaitsTenMinutes, LosesTheThread }

    [Theory]
    [InlineData(Trouble.WaitsTenMinutes, Stage.Words)]
    [InlineData(Trouble.WaitsTenMinutes, Stage.OwnTurn)]
    [InlineData(Trouble.GivesUp, Stage.OwnTurn)]
    [InlineData(Trouble.GivesUp, Stage.RivalTurn)]
    [InlineData(Trouble.EndsTheProgram, Stage.Words)]
    [InlineData(Trouble.EndsTheProgram, Stage.OwnTurn)]
    [InlineData(Trouble.LosesTheThread, Stage.OwnTurn)]
    [InlineData(Trouble.LosesTheThread, Stage.RivalTurn)]
    [InlineData(Trouble.LosesTheLink, Stage.Intro)]
    [InlineData(Trouble.LosesTheLink, Stage.Loading)]
    [InlineData(Trouble.LosesTheLink, Stage.Words)]
    [InlineData(Trouble.LosesTheLink, Stage.OwnTurn)]
    [InlineData(Trouble.LosesTheLink, Stage.RivalTurn)]
    public void The_lesson_goes_on_after(Trouble trouble, Stage stage)
    {
        LoggedErrors.Expect("can't be read", "InstructionSpawnSummon", "BoardMender"); // a board that is left while it is mended
        using var game = Open(TutorialStep.Tuto1);
        var player = new Pupil(game);
        try
        {
            game.SignIn();
            player.Learn(1, () => IsAt(stage, player));
            player.Look($"{trouble}");
            switch (trouble)
            {
                case Trouble.GivesUp:
                    // Kept to tell the new fight from the one that was given up, which may stay
                    // there for a while.
                    var lost = FightWalk.Fight;
                    // The button beside the end of the turn; the one in the menu can't be used here.
                    FightPointer.Screen.AskGiveUp();
                    game.Click(game.See<PopupInfoUI>(UIMenu.PopupInfoUI), "buttonYes");
                    player.Begin();
                    player.Learn(1, IsToldOfTheNewBeginning);
                    player.Learn(1, () => FightWalk.Fight is var fight && fight != null && fight != lost && FightPointer.IsMyTurn);
                    break;
                case Trouble.WaitsTenMinutes:
                    // 3000 frames of 0.2 seconds are 600 seconds, the ten minutes of the name.
                    game.Bench.Frames(3000, 0.2);
                    break;
                case Trouble.LosesTheThread:
                    // The fight is loaded anew.
                    var former = ZepMain.Fight;
                    // A creature of which nothing but an id is told can't be put on the board, so
                    // the client loses the thread and asks for the fight again.
                    game.Server.Loop.Post(() => game.Server.Realm.Online.Single().Send(new GameEventsEvent { Events = { new GameEventData { EventType = GameEventData.Types.EventType.NewSummon, Id = 1 } } }));
                    // Another object shows that the fight was really loaded anew; the state that
                    // is checked next shows that it is still the lesson and no usual fight.
                    game.Until(() => ZepMain.Fight != null && !ReferenceEquals(ZepMain.Fight, former), "the fight anew");
                    Assert.True(MainStateMachine.Instance!.CurrentState.Is(out TutoFightState? _));
                    break;
                case Trouble.EndsTheProgram:
                    // Some servers name any fight alike.
                    if (stage == Stage.Words)
                        game.Server.Misbehaviour.Stranger = static message =>
                        {
                            // Matches only a list with this single tag, and changes it in the
                            // message itself. The client has then to know the lesson by something
                            // else.
                            if (message is SessionCreationResult { ReconnectionTags: ["MatchSoft"] } session)
                                session.ReconnectionTags[0] = "Match";
                            return [new(message)];
                        };
                    // The message is changed before this, because the new session is made during
                    // the restart. Of the two stages for this trouble only one has the changed
                    // tag, so both ways are tried.
                    game.Restart();
                    player.Begin();
                    player.Learn(1, IsToldOfTheNewBeginning);
                    break;
                default:
                    game.LoseLink();
                    break;
            }
            // The common goal of all troubles. After giving up or a restart it is the fourth turn
            // of a new fight, otherwise of the one that was disturbed.
            player.Learn(1, () => player.Turn == 4);
            player.Look("end");
        }
        finally
        {
            // Written on failure as well, when the pupil's record is needed most.
            output.WriteLine(player.Record);
        }
    }

    /// <summary>The server's answer is lost, or it has a reason to wait with the lesson.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_newcomer_gets_his_lesson_whatever_becomes_of_his_request(bool isRefused)
    {
        LoggedErrors.Expect("Error creating game");
        using var game = Open(TutorialStep.Tuto2);
        bool isAnswered = false;
        // Only the first answer is touched: it is dropped by an empty list, or replaced by an
        // error with a reason. Later answers pass, so the lesson comes if the client asks once
        // more.
        game.Server.Misbehaviour.Stranger = message =>
        {
            if (isAnswered || message is not GameCreationStatusEvent)
                return [new(message)];
            isAnswered = true;
            return isRefused ? [new(new GameCreationStatusEvent { Status = GameCreationStatusEvent.Types.CreationStatus.Error, ErrorId = s_closing.ToUuid() })] : [];
        };
        game.SignIn();
        // The reason must be told to the player, but nobody presses a button here: the lesson has
        // to come with the message still open.
        if (isRefused)
            Assert.Equal(GameSingleton.GetText("GAME_CREATION_ERROR_SERVER_CLOSING"), GameBench.Find<Text>(game.See<PopupInfoUI>(UIMenu.PopupInfoUI), "titleText").Value);
        game.Until(static () => Scene.All<TutoFightLoadingUI>().Any(), "the lesson");
    }

    [Fact]
    public void The_opening_goes_on_by_key_as_well()
    {
        using var game = Open(TutorialStep.Tuto1);
        game.SignIn();
        game.See<TutoIntroUI>(UIMenu.TutoIntroUI);
        game.Until(() =>
        {
            // The key is pressed again in each round, with 30 frames between, so the test needn't
            // know how many pages the opening has.
            game.Bench.Key(Key.Return);
            game.Bench.Frames(30);
            return Scene.All<TutoFightLoadingUI>().Any();
        }, "the first lesson");
    }

    /// <summary>
    /// Only a lesson that starts over shows these words while it loads, so this tells a new
    /// beginning from a fight that is taken up again.
    /// </summary>
    private static bool IsToldOfTheNewBeginning() => Scene.All<TutoFightLoadingUI>().Any(static l => GameBench.Has(l, "againWords"));

    /// <summary>
    /// Both turns are looked for in the second round of the fight. The screen is tested before
    /// IsMyTurn, since there may be no fight to ask yet. The last arm stands for RivalTurn.
    /// </summary>
    private static bool IsAt(Stage stage, Pupil player) => stage switch
    {
        Stage.Intro => FightWalk.IsOpen<TutoIntroUI>(UIMenu.TutoIntroUI),
        Stage.Loading => Scene.All<TutoFightLoadingUI>().Any(),
        Stage.Words => ZepMain.FrontGameUI != null && Scene.All<Button>().Any(static b => b.Name == "blocker"),
        Stage.OwnTurn => player.Turn == 2 && ZepMain.FrontGameUI != null && FightPointer.IsMyTurn,
        _ => player.Turn == 2 && ZepMain.FightInfo is { TurnState: FightInfo.FightTurnState.OpponentTurn },
    };

    /// <summary>
    /// The short thinking time keeps the rival's turns quick. The language is set here, before a
    /// test signs in, so the first screens already have it.
    /// </summary>
    private static GameBench Open(TutorialStep first)
    {
        var game = FightPointer.Open(new() { ThinkingTime = TimeSpan.FromMilliseconds(20) }, lesson: first);
        if (s_language != null)
            GameSingleton.Instance.ChangeLanguage(s_language);
        return game;
    }

    private void Learn(TutorialStep first, params (int Lesson, TutorialStep Until)[] steps) => Learn(first, null, steps);

    /// <summary>
    /// Goes through the steps in order: for each one the pupil starts afresh and plays until the
    /// profile has reached it. At least one step is needed, as the last one is looked at. Without
    /// whims he does as he is told; with them he strays by chance, and the callers seed that with
    /// the lesson's number, so a failure can be repeated.
    /// </summary>
    private void Learn(TutorialStep first, Random? whims, params (int Lesson, TutorialStep Until)[] steps)
    {
        using var game = Open(first);
        var player = new Pupil(game) { Whims = whims };
        try
        {
            game.SignIn();
            foreach (var (lesson, until) in steps)
            {
                player.Begin();
                player.Learn(lesson, () => ZepMain.PlayerProfile?.TutoStep == until);
            }
            // The reward is noted in the profile before the menu is there, so the pupil has to go
            // on until it opens.
            if (steps[^1].Until == TutorialStep.Tuto3CompleteReward)
                player.Learn(3, () => FightWalk.IsOpen<MainMenuUI>(UIMenu.MainMenuUI));
            player.Look("end");
        }
        finally
        {
            output.WriteLine(player.Record);
        }
    }
}
