using Corvane.Strell;
using Corvane.ZEP.Fights;
using Corvane.ZEP.Network;
using Corvane.ZEP.Screens;
using Corvane.ZEP.Startup;

namespace Corvane.ZEP;

public partial class GameSingleton
{
    /// <summary>The session that was just made is that of a player who is still in a fight; the second one, of a fight to be given up.</summary>
    public static bool MatchReconnection { get; private set; }
    public static bool MatchForfeit { get; private set; }

    /// <summary>What is said of a session counts until the player is in the game again; then there is none to note.</summary>
    public static void NoteMatch(SessionCreationResult? session)
    {
        IEnumerable<string> tags = session is { Reconnection: not null } ? session.ReconnectionTags : [];
        (MatchReconnection, MatchForfeit) = (tags.Contains("Match"), tags.Contains("MatchSoft"));
    }

    /// <summary>Builds the first scene, from which all else follows.</summary>
    public static void Begin()
    {
        ClientStage.Current = new GameStage();
        FightMode.All = ZepMain.FightModes;
        MainLoop.Closing = CanCloseWindow;
        Displays.Restore();
        var main = Content.Builtin<SceneObject>("Main");
        if (main == null)
            EngineLog.Error("The program came without its content.");
        else
            main.Copy();
    }

    /// <summary>Who has something to lose is asked. Where the end has been told already, there is nothing left to keep.</summary>
    private static bool CanCloseWindow()
    {
        var states = MainStateMachine.Instance;
        if (states == null || UICreator.Instance.IsEndTold)
            return true;
        if (states.AskToLeave(QuitApplication))
            return false;
        var bar = UICreator.Instance.TopUI;
        if (bar == null || !bar.GameMenu.IsFighting)
            return true;
        bar.GameMenu.AskToQuit();
        return false;
    }

    protected override void WhenCreated()
    {
        string version = Content.StreamingText("VERSION.txt")?.Trim() ?? "unknown";
        EngineLog.Info(string.Create(CultureInfo.InvariantCulture, $"=== START {Clock.UtcNow:dd/MM/yyyy HH:mm:ss.fff} ===\nversion: {version}"));
        s_instance = this;
        if (m_sequencer == null)
            m_sequencer = SceneObject.GetOrAdd<Sequencer>();
        PrepareCameras();
        Platform.KeepsAwake = true;
        PlayerPreferences.Load();
        InitializeLanguage();
    }

    protected override void EachFrame()
    {
        if (ZepMain.Connection == null)
            return;
        if (InputUtility.GetPointerUp || InputUtility.GetSecondaryUp || InputUtility.GetTertiaryUp)
            ZepMain.Connection.KeepAlive = true;
        ZepMain.Connection.CheckInactivity();
    }

    /// <summary>Behind other windows, or minimised, the game is no reason for the screen to stay on and unlocked.</summary>
    protected override void WhenFocusChanged(bool focused) => Platform.KeepsAwake = focused;

    protected override void WhenQuitting()
    {
        PlayerPreferences.Save();
        if (ZepMain.Connection != null && ZepMain.Connection.Status == Status.Connected)
            PlayerPreferences.SaveOnServer(ZepMain.Connection);
    }

    protected override void WhenDestroyed()
    {
        if (!ReferenceEquals(s_instance, this))
            return;
        s_instance = null;
        Forget();
    }

    /// <summary>What another run in the same process would take for its own.</summary>
    internal static void Forget()
    {
        ZepMain.Reset();
        UICreator.Reset();
        ActionsDelaying.WhenDataLoaded.Reset();
        VelorManager.Reset();
        PlayerPreferences.ForgetChoices();
        ZepMain.ServerList = [];
        CurrentServerInfo = null;
    }
}
