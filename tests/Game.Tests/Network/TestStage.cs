/*
 * Stands in for the client's screens and settings while the connection and login code run in
 * tests. Pop-ups, notes and actions are kept in lists instead of being shown, and texts are built
 * from their keys, so tests compare them without translations. An accepted account arrives through
 * the frames attached to a connection, either in this object or, with KeepsProfile, in ZepMain.
 * Tests press the buttons of a recorded alert to play the user.
 */
using Corvane.Strell;
using Corvane.ZEP.Games.AdminPublicProtocol;
using Corvane.ZEP.Games.CommonMessages;
using Corvane.ZEP.Network;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using Corvane.ZEP.ZepPublicProtocol;

namespace Game.Tests.Network;

/// <summary>A client without screens: it keeps what it is told, and texts are their keys.</summary>
internal sealed class TestStage : IClientStage, ISignInSettings, StateDisconnectionHandlable
{
    private ZepMessageFrame? m_profile;
    private bool m_keepsProfile;

    public event Action? OnPlayerProfileLoaded;

    /// <summary>Accounts become profiles, as in the game.</summary>
    public bool KeepsProfile
    {
        get => m_keepsProfile;
        // Unsubscribes first, so setting true twice still leaves one subscription. The event is
        // static and outlives the stage, so it has to be set to false at the end, as
        // SessionBench.Dispose does.
        set
        {
            m_keepsProfile = value;
            ZepMain.OnPlayerProfileLoaded -= TellOfProfile;
            if (value)
                ZepMain.OnPlayerProfileLoaded += TellOfProfile;
        }
    }

    public List<TestAlert> Alerts { get; } = [];
    public List<string> Notes { get; } = [];
    public PlayerAccountLoadedEvent? Account { get; private set; }

    /// <summary>What the client did, in words.</summary>
    public List<string> Done { get; } = [];

    /// <summary>
    /// The newest alert still open, or null. Closed ones remain in Alerts, so the total can be
    /// checked too.
    /// </summary>
    public TestAlert? Alert => Alerts.LastOrDefault(a => a.IsOpen);

    public DisconnectionStrategy? Strategy { get; set; }

    public ISignInSettings Settings => this;
    public UrlsConf.ServerData? GameServer { get; set; }
    /// <summary>
    /// The stage is its own state, but only while a Strategy is set. GetReconnectionStrategy relies
    /// on that and throws without one.
    /// </summary>
    public StateDisconnectionHandlable? CurrentState => Strategy == null ? null : this;
    public bool IsFrench { get; set; }

    public bool UseGuest { get; set; }
    public bool IsGuest => GuestLogin.Contains("[GUEST]");
    public string GuestLogin { get; set; } = "";
    public string GuestPassword { get; set; } = "";
    public string LastLogin { get; set; } = "";
    public string LastPassword { get; set; } = "";
    public bool RememberPassword { get; set; }
    public bool AutoLogin { get; set; } = true;

    /// <summary>
    /// Throws at once rather than returning a failed task, so a test that needs a token has to set
    /// it.
    /// </summary>
    public Func<Task<string>> FindToken { get; set; } = () => throw new InvalidOperationException();

    public string GetBootText(string key) => key;

    /// <summary>
    /// One key counts as missing, so tests can reach the path for a text the client does not know.
    /// </summary>
    public bool HasText(string key) => key != "NEWER";

    /// <summary>
    /// GetText("KEY", 1, 2) gives "KEY(1,2)", and without arguments "KEY()". Boot texts are the
    /// bare key.
    /// </summary>
    public string GetText(string key, params object[] args) => $"{key}({string.Join(",", args)})";

    public string GetErrorMessage(Uuid error) => $"error {error.HighBits}";

    /// <summary>
    /// Implemented explicitly because the class already has a property named Alert.
    /// </summary>
    IAlert IClientStage.Alert(AlertKind kind, string title, string message, params (string Label, Action Press)[] buttons)
    {
        Alerts.Add(new(title, message, buttons));
        return Alerts[^1];
    }

    /// <summary>
    /// Runs the action at once, as there is no loading to wait for.
    /// </summary>
    public void WhenInGame(Action action) => action();

    public void Notify(string text, ServiceMessage.Types.MessageType type, string? key)
        => Notes.Add($"{(type == 0 ? "0" : type)} {key}: {text}");

    public void ReturnToLogin() => Done.Add("login");

    public void EnterGame(SessionCreationResult session) => Done.Add("enter");

    public void QuitApplication() => Done.Add("quit");

    public void AttachFramesTo(IStrell1LikeConnection connection)
    {
        Done.Add("frames");
        // ZepMain takes the account in this case, so Account is not set here; the news comes back
        // through TellOfProfile.
        if (m_keepsProfile)
        {
            ZepMain.AttachFramesTo(connection);
            return;
        }
        // The frame of the former connection goes first, so that only the newest one can set
        // Account.
        m_profile?.Dispose();
        m_profile = new(connection);
        m_profile.WhenReceive<PlayerAccountLoadedEvent>(account =>
        {
            Account = account;
            OnPlayerProfileLoaded?.Invoke();
        });
    }

    public void DisconnectChat(bool forGood)
    {
        // Only a final disconnection is noted; a passing one leaves no trace in Done.
        if (forGood)
            Done.Add("chat off");
    }

    public void SetAvailableCommands(IEnumerable<ListAllCommandsEvent.Types.CommandGroup> groups)
        => Done.AddRange(groups.SelectMany(g => g.Commands).Select(c => c.Name));

    public Task<string> CreateToken(int game) => FindToken();

    public void Save() => Done.Add("save");

    public bool IsGuestRefused { get; set; }

    public bool TakeUpgrade() => false;

    public DisconnectionStrategy GetReconnectionStrategy() => Strategy!.Value;

    public void OnSessionSuccessfullyCreated(SessionCreationResult result) => Done.Add($"resumed {result.Reconnection}");

    private void TellOfProfile() => OnPlayerProfileLoaded?.Invoke();
}

internal sealed class TestAlert(string title, string message, (string Label, Action Press)[] buttons) : IAlert
{
    public string Title { get; } = title;
    /// <summary>
    /// Can be set after opening, so a waiting alert can change its text, as the retry countdown
    /// does.
    /// </summary>
    public string Description { get; set; } = message;
    public bool IsOpen { get; private set; } = true;
    public string Buttons => string.Join(" ", buttons.Select(b => b.Label));

    public void Close() => IsOpen = false;

    public void Press(string label)
    {
        // Closes before the action runs, so an action that opens another alert leaves that one as
        // the current. A label that is missing or occurs twice makes Single throw.
        Close();
        buttons.Single(b => b.Label == label).Press();
    }
}
