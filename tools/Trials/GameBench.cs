using com.corvane.zep.data;
using Corvane.Connection;
using Corvane.ZEP.Accounts;
using Corvane.ZEP.Checks;
using Corvane.ZEP.Games.AdminPublicProtocol;
using Corvane.ZEP.LocalServer;
using Corvane.ZEP.LocalServer.Fights;
using Corvane.ZEP.LocalServer.Services;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Network;
using Corvane.ZEP.Questing;
using Corvane.ZEP.Rewarding;
using Corvane.ZEP.Screens;
using Engine;

namespace Trials;

/// <summary>The whole game, as a player starts it, with a local server of its own.</summary>
public sealed class GameBench : IDisposable
{
    private const double PATIENCE_MINUTES = 1.5;

    // So many times as long as usual one waits on a slow computer.
    private const int SLOWER = 10;

    // Frames after which the main menu has nothing more to show by itself.
    private const int CALM = 30;

    private static GraphicsMode s_mode;

    private readonly Func<Bench> m_open;
    private readonly bool m_isSlow;
    private readonly FrameClock m_clock;
    private readonly Barrier? m_ownFrames;
    private double m_seconds;
    private string m_address;

    /// <param name="clock">Tells the servers' date; their time passes with the frames.</param>
    /// <param name="isHome">The server is the game's own.</param>
    /// <param name="known">A guest who has played on this machine before, and is signed in at once.</param>
    /// <param name="slow">Plays on a slow computer.</param>
    public GameBench(GraphicsMode mode = GraphicsMode.Offscreen, int width = 1366, int height = 768, string? serverAddress = null,
        bool cards = false, FightOptions? fights = null, IReadOnlyList<uint>? deck = null, string? administrator = null, int seed = 1, TimeProvider? clock = null,
        TutorialStep? lesson = null, bool neighbours = false, FightCards? ownCards = null, string? known = null, bool isHome = false,
        bool slow = false)
    {
        m_isSlow = slow;
        m_clock = new(clock);
        Server = new(new()
        {
            Seed = seed, NewsFolder = Path.Combine(Content.Folder, "news"), EventsFolder = Path.Combine(Content.Folder, "events"),
            Cards = ownCards ?? (deck != null ? Deal(deck) : cards ? FightCards.ReadBeside(Path.Combine(Content.Folder, "server")) : null), Fights = fights ?? new(),
            Administrator = administrator, Clock = m_clock, HasLessons = lesson != null,
            FirstLesson = lesson ?? TutorialStep.Tuto1, HasGodsToWin = lesson != null, HasNeighbours = neighbours,
        });
        m_clock.Server = Server;
        // Whoever plays on another's server has been given his frames.
        if (serverAddress == null)
            Frames = m_ownFrames = new(1, _ => m_clock.Advance(m_seconds));
        // Tests of single pieces don't tidy up behind them.
        GameSingleton.Forget();
        PlayerPreferences.DeleteAll();
        // Else the first account of the server before, which had the same number, would hand on what it has seen.
        PlayerPreferences.LoadPlayerPrefs();
        if (known != null)
        {
            PlayerPreferences.Load();
            var (account, password) = Server.Realm.Store.CreateGuest("en", known);
            (PlayerPreferences.GuestLogin, PlayerPreferences.GuestPassword) = (account.Login, password);
            PlayerPreferences.UseGuest = PlayerPreferences.AutoLogin = true;
            PlayerPreferences.Save(); // the game reads them again
        }
        m_address = serverAddress ?? Server.Address;
        Home = isHome ? Server : null;
        s_mode = mode;
        m_open = () => new(mode, width, height);
        Bench = Begin();
    }

    /// <summary>All games on one server wait for each other after each frame; then its time passes.</summary>
    public static Barrier? Frames { get; set; }

    public Bench Bench { get; private set; }

    public ServerHost Server { get; }

    /// <summary>The game's own server, if it plays on one.</summary>
    public ServerHost? Home { get; set; }

    /// <summary>Asked all the while that this one waits; what it throws ends the waiting.</summary>
    public Action? Meanwhile { get; set; }

    /// <summary>Seconds that a frame stands for while something is waited for, if not the usual ones: who only wants to get there takes longer ones.</summary>
    public double? Pace { get; set; }

    /// <summary>Listed before the test's own one from the next start on.</summary>
    public IReadOnlyList<ServerInfo> OtherServers { get; set; } = [];

    /// <summary>Ends the game and starts it again, with all that this machine remembers.</summary>
    /// <param name="serverAddress">Another server than before, if one is given.</param>
    public void Restart(string? serverAddress = null)
    {
        m_address = serverAddress ?? m_address;
        Bench.Dispose();
        Bench = Begin();
    }

    /// <summary>Signs a new guest in, who comes to where a signed-in player goes.</summary>
    public void SignIn(string name = "Mirabel")
    {
        Click(See<SelectLoginUI>(UIMenu.SelectLoginUI), "createGuestButton");
        var form = See<NicknameUI>(UIMenu.NicknameUI);
        Bench.Type(name);
        Click(form, "sendButton");
    }

    /// <summary>Signs a new guest in, whose friends can reach him from then on.</summary>
    public void SignInForFriends(string name = "Mirabel")
    {
        SignIn(name);
        See<MainMenuUI>(UIMenu.MainMenuUI);
        Until(() => ZepMain.Chat!.IsReady, "the chat");
    }

    /// <summary>Lets the server follow a command of its administrator, who must be signed in.</summary>
    public static void Command(string input) => ZepMain.Connection!.Write(new AdminExecuteCmd { Input = input }, ZepServerConnection.ADMIN_SERVICE_ID);

    /// <summary>Asks something on the server's thread, and waits for the answer.</summary>
    public T AskServer<T>(Func<Realm, T> question)
    {
        var answer = new TaskCompletionSource<T>();
        Server.Loop.Post(() =>
        {
            try
            {
                answer.SetResult(question(Server.Realm));
            }
            catch (Exception e)
            {
                answer.SetException(e);
            }
        });
        return answer.Task.GetAwaiter().GetResult();
    }

    /// <summary>Does something there, and waits until it is done.</summary>
    public void OnServer(Action<Realm> action) => AskServer(realm =>
    {
        action(realm);
        return true;
    });

    /// <summary>
    /// A live screen; fails when it isn't there, or not open, after some seconds. What the main menu shows by itself is passed, also where it
    /// has gone on to the choice of a fight meanwhile.
    /// </summary>
    public T See<T>(UIMenu menu) where T : AnimatedMenu
    {
        int frames = 0;
        Until(() =>
        {
            bool hasNews = menu is UIMenu.MainMenuUI or UIMenu.MatchmakingUI && PassNews();
            if (hasNews)
                frames = 0;
            var screen = UICreator.Instance.GetUI<T>(menu);
            if (hasNews || screen == null || screen.CurrentState != AnimatedMenu.State.IDLE)
                return false;

            // Rewards and quests come one after the other, each when the server has told of it.
            return menu != UIMenu.MainMenuUI
                || (MainMenuUI.GetDisplayableQuests(seen: false).Count == 0 && ++frames > CALM);
        }, menu.ToString());
        return UICreator.Instance.GetUI<T>(menu)!;
    }

    /// <summary>A line of the log that tells of no fault: where nothing is drawn, a card's picture is gone.</summary>
    public static bool IsHarmless(string line) => s_mode == GraphicsMode.None && line.Contains("lost Rtt", StringComparison.Ordinal);

    /// <summary>Presses on through what lies over the main menu; false when there is nothing.</summary>
    public static bool PassNews()
    {
        if (UICreator.Instance.GetUI<RewardUI>(UIMenu.RewardUI) is var rewards && rewards != null && rewards.CurrentState == AnimatedMenu.State.IDLE)
            rewards.Continue();
        var quests = UICreator.Instance.GetUI<QuestUI>(UIMenu.EndGameQuests);
        if (quests != null && quests.CurrentState == AnimatedMenu.State.IDLE)
            quests.Close();
        // Guests are asked once whether they want to keep their account.
        var form = UICreator.Instance.GetUI<ValidateGuestUI>(UIMenu.ValidateGuestUI);
        bool isAsked = form != null && form.IsWindowOpen;
        if (isAsked)
            form!.CloseWindow();
        return ZepMain.QuestManagerUI.Running || quests != null || isAsked;
    }

    /// <summary>The same on other screens, where rewards are handed over, too.</summary>
    public void TakeRewards()
    {
        int calm = 0;
        Until(() => (calm = PassNews() ? 0 : calm + 1) > 100, "the end of the rewards");
    }

    /// <summary>Runs frames until something is so.</summary>
    /// <param name="condition">Asked each frame.</param>
    /// <param name="what">For whoever reads that it never came.</param>
    /// <param name="minutes">Of the game's time. Whole fights take longer than most things.</param>
    public void Until(Func<bool> condition, string what = "", double minutes = PATIENCE_MINUTES)
    {
        double end = Clock.Real + minutes * 60 * (m_isSlow ? SLOWER : 1);
        while (!condition())
        {
            Meanwhile?.Invoke();
            if (Clock.Real > end)
                throw new TimeoutException($"Not in time: {what} ({FightWalk.Phase}, {ZepMain.FightInfo?.TurnState})\n{Bench.Tree()}");
            Bench.Frames(1, Pace ?? Bench.FrameSeconds);
        }
    }

    /// <summary>The servers do nothing until the end of this, as if they had much else to do.</summary>
    public IDisposable HoldServer() => new Hold(Server, m_clock);

    /// <summary>The server drops every link. Returns with the next one, before the player is signed in again.</summary>
    public void LoseLink()
    {
        // The loss may pass between two frames.
        bool isLost = false;
        var connection = ZepMain.Connection!;
        connection.OnConnectionClosed += Lose;
        Server.Game.DropAll();
        Until(() => isLost && ZepMain.Connection!.Status == Status.Connected, "another link");
        connection.OnConnectionClosed -= Lose;

        void Lose(IDisconnectionInfo how) => isLost = true;
    }

    /// <summary>Clicks the middle of something that can be seen.</summary>
    public void Click(Component what) => Click(what, GameSingleton.Instance.CameraUI!);

    /// <summary>The same for what another camera shows.</summary>
    public void Click(Component what, Camera camera)
    {
        var at = camera.WorldToScreen(what.Transform.ToWorld(new(((RectTransform)what.Transform).Rect.Centre, 0)));
        Bench.Press(at.X, at.Y);
        Bench.Release();
    }

    /// <summary>Clicks what bears this name on a screen.</summary>
    public void Click(ScreenBase screen, string name) => Click(Find<RectTransform>(screen, name));

    /// <summary>Something that can be seen on a screen, by its name.</summary>
    public static T Find<T>(ScreenBase screen, string name) where T : Component
    {
        var found = new List<T>();
        screen.SceneObject.AllBelow(found);
        return found.First(c => c.Name == name);
    }

    /// <summary>Whether something of this name can be seen on a screen.</summary>
    public static bool Has(ScreenBase screen, string name)
    {
        var found = new List<RectTransform>();
        screen.SceneObject.AllBelow(found);
        return found.Exists(c => c.Name == name);
    }

    public void Dispose()
    {
        Bench.Elsewhere = null;
        if (m_ownFrames != null)
        {
            m_ownFrames.RemoveParticipant();
            Frames = null;
        }
        Bench.Dispose();
        Server.Dispose();
        ServerList.Given = [];
    }

    /// <summary>The shipped cards, with one deck for all: the given cards again and again.</summary>
    private static FightCards Deal(IReadOnlyList<uint> deck)
    {
        var set = CardSet.Read(Path.Combine(Content.Folder, "server"), []);
        var cards = new FightCards(set.Records, set.Rules);
        foreach (var preset in set.Records.DeckPresets.Values)
            preset.TradingCardIds = [.. preset.TradingCardIds.Select((_, i) => cards.PrintingOf(deck[i % deck.Count]))];
        return cards;
    }

    private Bench Begin()
    {
        // Else it holds all that the game before had loaded.
        ZepMain.Challenge = new();
        ServerList.Given =
        [
            .. OtherServers,
            Home is not { } home ? new("test", m_address) : new("test", home.Address)
            {
                Home = new(home.HomeKey, login => home.Accounts.FindGuest(login)?.Names, name => home.Accounts.FindForgetful(name)?.Names, home.Accounts.TrySetPassword, home.Accounts.LeaveHome),
            },
        ];
        var bench = m_open();
        if (m_isSlow)
            bench.BeSlow();
        bench.Elsewhere = Pass;
        GameSingleton.Begin();
        return bench;
    }

    private void Pass(double seconds)
    {
        m_seconds = seconds;
        if (Frames?.ParticipantCount == 1 || (Frames != null && seconds > 0))
            Frames.SignalAndWait();
        else if (seconds > 0)
            Thread.Sleep(1); // somebody else's server, in real time
    }

    private sealed class Hold : IDisposable
    {
        private readonly ManualResetEventSlim m_begin = new(), m_end = new();
        private readonly FrameClock m_clock;

        public Hold(ServerHost server, FrameClock clock)
        {
            m_clock = clock;
            clock.RunsAhead = true;
            server.Loop.Post(() =>
            {
                m_begin.Set();
                m_end.Wait();
            });
            m_begin.Wait();
        }

        public void Dispose()
        {
            m_end.Set();
            m_clock.RunsAhead = false;
        }
    }
}
