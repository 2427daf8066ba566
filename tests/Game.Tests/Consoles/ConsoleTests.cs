/*
 * Drives the console, the card dropper, the cheat keys and the log window with simulated keys,
 * clicks and touches, for administrators and for others. Each test calls Begin first, which makes
 * the m_game that the helpers and Dispose use. Run types a console line and waits for its answer,
 * and Fight leads on from the main menu to the player's first turn. Meanwhile Listen gathers
 * logged errors in m_problems, which the fight tests for administrators expect to be empty.
 */
using Corvane.Logging;
using Corvane.ZEP.Consoles;
using Corvane.ZEP.Core;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Games.GamesPlayingPublicProtocol;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Network;

namespace Game.Tests.Consoles;

/// <summary>The makers' windows, by keys and clicks. With ZEP_PICTURES each step leaves a picture.</summary>
public sealed class ConsoleTests : IDisposable
{
    private const string NAME = "Mirabel";

    // A printing of Puffmoth.
    private const uint CARD = 3301;

    /// <summary>
    /// The lines run in this order in one console and build on each other. After "cd quest" names
    /// are looked up in that group, so "player/setZubel 1" fails there while a leading slash starts
    /// from the top, and "//" goes back up. "replaceQuest 1 2" works once; the second time quest 1
    /// is gone.
    /// </summary>
    private static readonly (string Line, string? Answer)[] s_dialog =
    [
        ("player/addZubel -50", "Zubels"),
        ("Player/SETzubel 70", "Zubels: 70"),
        ("player/setZubel lots", "not in a correct format"),
        ("cd quest", null),
        ("removeAll", "0 quests."),
        ("restart 1", "1 quests."),
        ("replaceQuest 1 2", "1 quests."),
        ("replaceQuest 1 2", "The player has no quest 1."),
        ("player/setZubel 1", "'player/setZubel' is not a valid command."),
        ("/player/setZubel 1", "Zubels: 1"),
        ("//", null),
        ("server/notification \"Bonjour à tous\" \"Hello all\" info", "Sent to 1 players."),
        ("games/runMultipleAiFights Grask Solunne 3", " wins: "),
        ("games/debugParam turn end", "You are in no fight."),
        ("player/seasonRank 12 0", "12"),
        ("player/unlockGod 999", "There is no god 999."),
        ("player/setWheelRuns 4000000000", "too large"),
        ("player/tutoStep 999", "no step 999."),
        ("player/tutoBlock 999 true", "no block 999."),
        ("player/disconnect 5000", "no reason 5000."),
        ("godmode", "'player/addCardback' is not a valid command."),
        ("games/watch Mosspocket", "An argument is missing."),
        ("games/watch Mosspocket true", "Watch the first player before"),
    ];

    private readonly List<string> m_problems = [];
    private GameBench m_game = null!;
    private int m_pictures;

    /// <summary>
    /// The console exists while it is closed, too, so inactive objects are searched. Single fails
    /// unless there is exactly one.
    /// </summary>
    private static GameConsoleUI Console => Scene.All<GameConsoleUI>(inactive: true).Single();

    public ConsoleTests() => LogOutput.OnLine += Listen;

    public void Dispose()
    {
        // The event is static and would otherwise go on calling this instance during later tests.
        LogOutput.OnLine -= Listen;
        m_game.Dispose();
        if (FightPointer.Pictures != null)
            File.WriteAllLines(Path.Combine(FightPointer.Pictures, "problems.txt"), m_problems);
    }

    [Fact]
    public void An_administrators_line_reaches_the_server_and_its_answer_is_printed()
    {
        Begin(NAME);
        m_game.Bench.Key(Key.F1);
        Assert.True(Console.Activated);
        Run("player/setZubel 1234", "Zubels: 1234");
        m_game.Until(() => ZepMain.PlayerProfile!.Zubels == 1234, "the coins");
        Look("answer");
        m_game.Bench.Key(Key.Escape);
        Assert.False(Console.Activated);
        Assert.True(Pointers.Enabled);
    }

    [Fact]
    public void Lines_that_come_within_a_frame_are_run_one_by_one()
    {
        Begin(NAME);
        m_game.Bench.Key(Key.F1);
        // Two lines end with a line break and are run; the third has none and must stay in the
        // input.
        m_game.Bench.TypeAtOnce("player/setZubel 12\nplayer/setFragment 34\nplayer/set");
        m_game.Until(() => (ZepMain.PlayerProfile!.Zubels, ZepMain.PlayerProfile.Fragments) == (12, 34), "both");
        Assert.Equal("player/set", Console.Shell.Input);
    }

    [Fact]
    public void The_return_key_held_down_runs_a_line_once()
    {
        Begin(NAME);
        m_game.Bench.Key(Key.F1);
        m_game.Bench.Type("clear");
        m_game.Bench.Hold(Key.Return);
        m_game.Bench.Repeat(Key.Return, 5);
        m_game.Bench.Hold(Key.Return, held: false);
        // "clear" empties the log, so zero entries show that the five repeats printed nothing
        // after it.
        Assert.Equal(0, Console.Logs.Count);

        // Nor is it for what lies below a console that it has closed.
        int heard = 0;
        ShortcutManager.Register(Shortcut.Submit, _ => ++heard > 0);
        m_game.Bench.Type("exit");
        m_game.Bench.Hold(Key.Return);
        Assert.False(Console.Activated);
        m_game.Bench.Repeat(Key.Return, 1);
        m_game.Bench.Hold(Key.Return, held: false);
        // The key that ran "exit" was still down when the console closed, so its repeat must not
        // count as Submit. Only the new press below does.
        Assert.Equal(0, heard);
        m_game.Bench.Key(Key.Return);
        Assert.Equal(1, heard);
    }

    [Fact]
    public void The_console_completes_remembers_and_keeps_the_mouse_to_itself()
    {
        Begin(NAME);
        m_game.Bench.Key(Key.F1);
        Run("cd player", null);
        m_game.Bench.Type("setZ");
        Look("hint");
        m_game.Bench.Key(Key.Tab);
        Assert.Equal("setZubel", Console.Shell.Input);
        m_game.Bench.Type(" 12");
        m_game.Bench.Key(Key.LeftArrow, Modifiers.Control);
        m_game.Bench.Type("4");
        m_game.Bench.Key(Key.Return, Modifiers.Control);
        // Control and the left arrow put the cursor before "12", so typing 4 makes 412. Return
        // with Control held must leave the line as it is, not run it.
        Assert.Equal("setZubel 412", Console.Shell.Input);
        m_game.Bench.Key(Key.Return);
        m_game.Until(() => ZepMain.PlayerProfile!.Zubels == 412, "the coins");
        m_game.Bench.Key(Key.UpArrow);
        m_game.Bench.Key(Key.UpArrow);
        // The first step back gives "setZubel 412", the second the line before it.
        Assert.Equal("cd player", Console.Shell.Input);
        m_game.Bench.Key(Key.A, Modifiers.Control);
        m_game.Bench.Key(Key.Delete);

        // The main menu's largest button lies below the window, and others beside it.
        Click(400, 330);
        Click(200, 1400);
        m_game.Bench.Frames(30);
        Assert.True(FightWalk.IsOpen<MainMenuUI>(UIMenu.MainMenuUI));

        Console.Log(string.Join('\n', Enumerable.Range(1, 10_000).Select(static i => $"Line {i} of very many")));
        m_game.Bench.Frames(2);
        Look("many");
        m_game.Bench.Move(600, 600);
        m_game.Bench.Scroll(5);
        m_game.Bench.Frames(2);
        Look("scrolled");
        Click(600, 300);
        m_game.Bench.Key(Key.C, Modifiers.Control);
        // After scrolling up a little from the end, the line clicked must be one from 9000 to
        // 9999. It is copied alone, though all lines were logged as a single text.
        Assert.Matches("^Line 9[0-9]{3} of very many$", Clipboard.Text);
        m_game.Bench.Key(Key.Escape);
        Assert.False(Console.Activated);
        // The same point as before now opens the page, which shows that the open console had kept
        // the click from the button.
        Click(400, 330);
        m_game.See<Corvane.ZEP.Matchmaking.MatchmakingUI>(UIMenu.MatchmakingUI);
    }

    [Fact]
    public void Every_command_is_answered_with_what_it_did_or_why_not()
    {
        LoggedErrors.Expect("games/watch needs");
        Begin(NAME);
        m_game.Bench.Key(Key.F1);
        // This number has to be changed whenever a command is added or removed.
        Assert.Equal(62, ZepAdminCommands.Names.Count());
        Assert.All(ZepAdminCommands.Names, name => Assert.True(ZepMain.PlayerProfile!.IsCommandAvailable(name), name));
        // Here the commands run without arguments, and the empty answer accepts whatever is
        // printed. The two left out are run with arguments in the dialog below.
        foreach (string name in ZepAdminCommands.Names.Where(static n => n is not ("player/disconnect" or "games/watch")))
        {
            Run(name, "");
            Assert.DoesNotContain("valid command", Console.Logs[Console.Logs.Count - 1], StringComparison.Ordinal);
        }
        Look("answers");
        foreach (var (line, answer) in s_dialog)
            Run(line, answer);
        Look("dialog");
        m_game.Bench.Key(Key.Escape);
        m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
        m_game.Bench.Key(Key.F1);
        Run("games/watch Mosspocket false", "Asked Mosspocket.");
        m_game.Bench.Key(Key.Escape);
        m_game.Until(() => ZepMain.FightInfo is { IsSpectator: true }, "somebody's fight");
    }

    /// <summary>A touch screen has no F keys.</summary>
    [Theory]
    [InlineData(NAME, true)]
    [InlineData("Somebody", false)]
    public void Without_keys_fingers_open_console_and_log(string name, bool opens)
    {
        Begin(name);
        for (int finger = 0; finger < 3; finger++)
            m_game.Bench.Touch(finger, 500 + 60 * finger, 300);
        m_game.Bench.Frames(60);
        // Three fingers held for 60 frames are not enough; after 130 the console must be open, for
        // an administrator only.
        Assert.False(Console.Activated);
        m_game.Bench.Frames(70);
        Assert.Equal(opens, Console.Activated);
        for (int finger = 0; finger < 3; finger++)
            m_game.Bench.Lift(finger);
        Console.Activated = false;
        m_game.Bench.Frames();
        Assert.True(Pointers.Enabled);

        var log = Scene.All<Reporter>(inactive: true).Single();
        // Here y jumps between two heights while x swings, so no circle is drawn and the log must
        // stay shut for everybody.
        Draw(static at => new(MathF.Cos(at * 0.25f), at % 2)); // to and fro
        Assert.False(log.Activated);
        Draw(static at => new(MathF.Cos(at * 0.25f), MathF.Sin(at * 0.25f)));
        Assert.Equal(opens, log.Activated);

        // Moves one finger around (600, 400) at a distance of 100. With 52 points a quarter radian
        // apart the circle covers 12.75 radians, just over two full turns.
        void Draw(Func<int, System.Numerics.Vector2> place)
        {
            for (int i = 0; i < 52; i++)
                m_game.Bench.Touch(0, 600 + 100 * place(i).X, 400 + 100 * place(i).Y);
            m_game.Bench.Lift(0);
        }
    }

    [Fact]
    public void Who_is_no_administrator_opens_nothing_and_causes_nothing()
    {
        Begin("Somebody");
        foreach (var key in (Key[])[Key.F1, Key.F3, Key.F5])
            m_game.Bench.Key(key);
        m_game.Bench.Hold(Key.LeftAlt);
        m_game.Bench.Key(Key.F2, Modifiers.Alt);
        m_game.Bench.Hold(Key.LeftAlt, held: false);
        // The windows may be missing or merely inactive; both pass.
        Assert.DoesNotContain(Scene.All<SuperUserWindow>(inactive: true), static w => w.SceneObject.ActiveInScene);
        Fight();
        int cards = ZepMain.FrontGameUI!.PlayerHandView.CardCount;
        uint zubels = ZepMain.PlayerProfile!.Zubels;
        // These commands go straight to the connection without any window, so what is tested is
        // that they have no effect even when sent. The hand, the coins, the turn and the board
        // must be unchanged after 300 frames.
        ZepMain.Connection!.Write(new CheatingDrawCardCmd { TradingCardId = CARD }, ZepServerConnection.GAME_SERVICE_ID);
        ZepMain.Connection.Write(new CheatingPlayCardCmd { TradingCardId = CARD, Location = new CardTargetCell(new(3, 3)).ToProto() }, ZepServerConnection.GAME_SERVICE_ID);
        GameBench.Command("player/addZubel 1000");
        GameBench.Command("games/debugParam turn end");
        m_game.Bench.Frames(300);
        Assert.Equal((cards, zubels, true), (ZepMain.FrontGameUI.PlayerHandView.CardCount, ZepMain.PlayerProfile.Zubels, FightPointer.IsMyTurn));
        Assert.Empty(ZepMain.Fight!.Board.GetSummonLocations());
    }

    [Fact]
    public void The_dropper_brings_a_card_into_the_hand_of_a_running_fight()
    {
        Begin(NAME);
        Fight();
        int cards = ZepMain.FrontGameUI!.PlayerHandView.CardCount;
        m_game.Bench.Key(Key.F3);
        m_game.Bench.Type("moth");
        m_game.Bench.Frames(3);
        Look("dropper");
        Click(200, 148 + 44 + 16 + 44 + 20);
        Assert.False(FightPointer.IsOver);
        m_game.Until(() => ZepMain.FrontGameUI.PlayerHandView.CardCount == cards + 1, "the card");
        m_game.Bench.Frames(100);
        Look("dropped");
        Assert.Empty(m_problems);
    }

    private void Listen(LogLevel level, string line)
    {
        // Errors and graver levels count unless known as harmless. A line with "cheat" in it
        // counts at any level.
        if ((level <= LogLevel.Error && !GameBench.IsHarmless(line)) || line.Contains("cheat", StringComparison.Ordinal))
            m_problems.Add(line);
    }

    [Fact]
    public void A_cheat_key_plays_its_card_where_the_player_presses()
    {
        Begin(NAME);
        Fight();
        int cards = FightPointer.Me.HandCardCount;
        int points = ZepMain.FightInfo!.Allied.ActionPoints;
        m_game.Bench.Key(Key.F5);
        Look("keys");
        // The key stays down while the pointer presses, since the two together play the card.
        m_game.Bench.Hold(Key.Alpha1);
        m_game.Bench.Move(600, 400);
        m_game.Bench.Frames(5);
        m_game.Bench.Press(600, 400);
        m_game.Bench.Release();
        m_game.Until(() => ZepMain.Fight!.Board.GetSummonLocations().Any(), "the creature");
        m_game.Bench.Frames(200);
        Look("played");
        // A card played by a cheat key costs no action points.
        Assert.Equal(points, ZepMain.FightInfo.Allied.ActionPoints);

        // It sleeps for a turn. Then it walks, and is heard.
        m_game.Bench.Hold(Key.Alpha1, held: false);
        m_game.Bench.Key(Key.F1);
        Run("games/debugParam ai off", "The computer passes.");
        // The form is the number of a card, then its cell. This line comes first so that the rival
        // has cell 8,0 when the player asks for the same one.
        Run("games/debugParam rival 3010@8,0", "It's played.");
        Run("games/debugParam play 3010@8,0", "It can't be played there.");
        Run("games/debugParam play here", "Use the number of a card, and a cell: 3010@3,2;");
        Run("games/debugParam turn end", "The turn is over.");
        // One card more in the hand than at the start marks the new turn: the cheat took none from
        // it, and the turn brings one.
        m_game.Until(() => FightPointer.Me.HandCardCount == cards + 1 && FightPointer.IsMyTurn, "the next turn");
        Run("games/debugParam turn end", "The turn is over.");
        m_game.Until(() => SoundSystem.Playing("event:/fight/step").Length > 0, "its steps");
        Assert.Empty(m_problems);
    }

    private void Begin(string? administrator)
    {
        // The player signs in as NAME in any case. With another name as administrator, such as
        // "Somebody", the same player is an ordinary one. Frames are drawn only if pictures are
        // wanted.
        m_game = new(FightPointer.Pictures == null ? GraphicsMode.None : GraphicsMode.Offscreen, cards: true, administrator: administrator,
            fights: new() { PlayersInOrder = true, ThinkingTime = TimeSpan.FromMilliseconds(20) });
        m_game.SignIn(NAME);
        m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
    }

    /// <summary>Comes to the first turn, with all cards in the hand.</summary>
    private void Fight()
    {
        var player = new FightWalk(m_game);
        player.LeaveMainMenu();
        player.Play(Moment.Turn);
        // The cards shown must have caught up with the count in the model, because the tests note
        // the size of the hand right afterwards.
        m_game.Until(() => FightPointer.IsMyTurn && FightPointer.Hand.CardCount == FightPointer.Me.HandCardCount, "the own turn");
        m_game.Bench.Frames(100);
    }

    /// <summary>Types a line and waits for what is printed below it; null for nothing.</summary>
    private void Run(string line, string? answer)
    {
        int before = Console.Logs.Count;
        m_game.Bench.Type(line);
        m_game.Bench.Key(Key.Return);
        // The answer to the line before may still be coming.
        Assert.Contains(Enumerable.Range(before, Console.Logs.Count - before), i => Console.Logs[i].Contains(">" + line, StringComparison.Ordinal));
        // Needs two new entries, the line itself and something after it, and looks for the answer
        // in the last one. That way a late answer to an earlier line doesn't end the wait unless
        // it holds the same words.
        if (answer != null)
            m_game.Until(() => Console.Logs.Count > before + 1 && Console.Logs[Console.Logs.Count - 1].Contains(answer, StringComparison.Ordinal), $"{line}: {answer}");
    }

    /// <summary>In canvas units from the upper left corner.</summary>
    private void Click(float x, float y)
    {
        // Halves the canvas units and turns y over, as the bench counts it from below: (200, 272)
        // becomes (100, 632).
        m_game.Bench.Press(x / 2, 768 - y / 2);
        m_game.Bench.Release();
    }

    private void Look(string name)
    {
        // The running number keeps pictures of one test in the order of its steps.
        if (FightPointer.Pictures != null)
            Bench.Screenshot(Path.Combine(FightPointer.Pictures, $"console-{++m_pictures}-{name}.png"));
    }
}
