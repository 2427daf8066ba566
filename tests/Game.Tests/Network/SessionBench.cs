/*
 * Joins a local server, a stage without screens and a real client connection, so that tests can go
 * through the sign-in. The constructor wires them together and runs one frame; OpenLogin then
 * starts a sign-in whose events are written to Heard as short phrases. Nothing moves unless frames
 * are pumped, which Frames does by count and Until does until a condition holds. Play takes a
 * guest through the whole sign-in and leaves a clean record for what follows.
 */
using Corvane.ZEP.LocalServer;
using Corvane.ZEP.LocalServer.GameServices;
using Corvane.ZEP.Network;

namespace Game.Tests.Network;

/// <summary>A game connection, a server to talk to, and what the login screens do.</summary>
internal sealed class SessionBench : IDisposable
{
    /// <summary>
    /// Measured against Engine.Clock.Real in Until, as a last resort against a test that hangs.
    /// </summary>
    private const double PATIENCE = 300;

    private readonly Bench m_bench = new();

    public SessionBench(params IGameService[] services) : this(new ServerOptions { MoreServices = services })
    {
    }

    public SessionBench(ServerOptions options)
    {
        // Server and clock need each other: the server takes the clock in its options, and the
        // clock gets the server afterwards. Both must be joined before the first frame.
        Server = new(options with { Clock = Clock });
        Clock.Server = Server;
        m_bench.Elsewhere = Clock.Advance;
        // The current stage is static, so it is set before the game objects below are made, and
        // each new bench replaces it.
        ClientStage.Current = Stage;
        Stage.GameServer = new() { Host = "127.0.0.1", Port = Server.Game.Port };
        new SceneObject("Game").Add<GameSingleton>();
        Connection = new SceneObject("Connection").Add<ZepServerConnection>();
        Frames();
    }

    public ServerHost Server { get; }

    public FrameClock Clock { get; } = new();

    public TestStage Stage { get; } = new();

    public ZepServerConnection Connection { get; }

    /// <summary>The frame of the login screens, while they are there.</summary>
    public LoginFrame? Login { get; private set; }

    /// <summary>What the login screens have heard.</summary>
    public List<string> Heard { get; } = [];

    public void Frames(int count = 1, double seconds = 1 / 60.0) => m_bench.Frames(count, seconds);

    public void Until(Func<bool> condition, string what = "")
    {
        double end = Engine.Clock.Real + PATIENCE;
        // The condition is tested before a frame is pumped, so one that already holds costs no
        // frame.
        while (!condition())
        {
            if (Engine.Clock.Real > end)
                throw new TimeoutException($"{what}: the connection is {Connection.Status}; heard {string.Join(", ", Heard)}; "
                    + $"done {string.Join(", ", Stage.Done.TakeLast(10))}; alert {Stage.Alert?.Description}.");
            m_bench.Frames();
        }
    }

    /// <summary>Opens the login screens and signs in with what is remembered.</summary>
    public void OpenLogin()
    {
        // Replaces Login without disposing the old one; a test that opens the screens twice
        // disposes the first itself. The handlers are attached before connecting so that no event
        // is missed.
        Login = new(Connection, displayConnectionErrorPopup: true);
        Login.SessionSuccessfullyCreated += _ =>
        {
            Heard.Add("session");
            // The account is asked for only here, so "session" comes before "account" in Heard.
            Login.PlayerInitialData();
        };
        Login.SessionCreationError += result => Heard.Add($"refused {result.Error}");
        Login.NetworkDisconnection += reason => Heard.Add($"sent away {reason}");
        Login.ConnectionError += () => Heard.Add("no connection");
        Login.NicknameRequest += () => Heard.Add("nickname?");
        // Only the first suggestion is kept: a refused "x" gives "rather xFox".
        Login.NicknameResult += (success, suggests, _, _) => Heard.Add(success ? "nickname!" : $"rather {suggests[0]}");
        Login.AccountReady += () => Heard.Add("account");
        Login.PlayerAccountLoadingError += () => Heard.Add("no account");
        Login.ConnectWithCredentials(Stage.GameServer!);
    }

    /// <summary>A guest plays, and the login screens are gone.</summary>
    public void Play()
    {
        UseGuest();
        Heard.Clear();
        OpenLogin();
        Until(() => Heard.Contains("account"), "the sign-in");
        // The login frame goes once the account is there, and Done is emptied so that a test sees
        // only what happens during play. Heard keeps its entries.
        Login!.Dispose();
        Login = null;
        Stage.Done.Clear();
    }

    public void UseGuest()
    {
        var (guest, password) = Server.Accounts.CreateGuest("en", null);
        (Stage.UseGuest, Stage.GuestLogin, Stage.GuestPassword) = (true, guest.Login, password);
    }

    public void Dispose()
    {
        // Takes the stage off the static ZepMain event, which would otherwise keep calling it in
        // later tests.
        Stage.KeepsProfile = false;
        m_bench.Dispose();
        Server.Dispose();
    }
}
