using com.corvane.zep.data;
using Corvane.Core;
using Corvane.Strell;
using Corvane.ZEP.Accounts;
using Corvane.ZEP.Bars;
using Corvane.ZEP.Network;
using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Startup;

/// <summary>Signs the player in: with what is remembered, as a guest, or with an account. Every failure leads back to a screen.</summary>
public sealed partial class LoginState : MainStateBehaviour, ISignIn
{
    private const int ACCOUNT_READY = 300;

    private const float ERROR_SECONDS = 4;

    private LoginFrame? m_frame;
    private LoginUI? m_loginUI;
    private SelectLoginUI? m_selectLoginUI;
    private NicknameUI? m_nicknameUI;
    private Routine m_waiting;

    /// <summary>A server whose addresses are only there for the form's pages.</summary>
    private ServerInfo? m_asked;
    private Routine m_asking;

    /// <summary>What stands in the form by itself.</summary>
    private (string Name, string Password) m_filled;

    /// <summary>Runs inside the intro state, which goes on by itself afterwards.</summary>
    public bool IntroMode { private get; set; }

    public bool IsFinished { get; private set; }

    public bool ShowErrorPopup
    {
        set
        {
            if (m_frame != null)
                m_frame.ShowErrorPopup = value;
        }
    }

    public override bool IsBeforeGame => true;

    public override IEnumerator Enter()
    {
        VelorManager.CheckInit();
        MakeFrame();
        PrepareTopBar();
        GameSingleton.Instance.ChangeLanguage(PlayerPreferences.LastLangCode);
        yield return OpenLoginOrAutoConnect();
    }

    /// <summary>Goes back to the screens, unless the player has one before him.</summary>
    public void OpenUI()
    {
        if (!IsShown(m_loginUI) && !IsShown(m_selectLoginUI))
            Run(OpenLoginOrAutoConnect());
    }

    protected override IEnumerator Terminate(bool transition, Option<MainStateBehaviour> nextState)
    {
        Dispose(ref m_frame);
        yield return CloseUI(m_loginUI, transition);
        SetTopBarHidden(false);
        yield return CloseUI(m_nicknameUI, transition);
        yield return CloseUI(m_selectLoginUI, transition);
    }

    private void MakeFrame()
    {
        m_frame = new(ZepMain.Connection!, displayConnectionErrorPopup: true);
        m_frame.SessionSuccessfullyCreated += OnSessionSuccessfullyCreated;
        m_frame.NetworkDisconnection += _ => OnConnectionError();
        m_frame.ConnectionError += OnConnectionError;
        m_frame.AccountReady += OnAccountReady;
        m_frame.PlayerAccountLoadingError += OnPlayerAccountLoadingError;
        m_frame.NicknameRequest += OnNicknameRequest;
        m_frame.NicknameResult += OnNicknameResult;
    }

    private static void PrepareTopBar()
    {
        var topUI = UICreator.Instance.TopUI;
        if (topUI == null)
            topUI = UICreator.Instance.CreateUI<TopUI>(UIMenu.TopUI, duplicated: true, CanvasLevel.Top);
        if (topUI == null)
            return;
        topUI.GameMenuInteractable = true;
        topUI.GameMenu.SetState(GameMenuUI.State.Login);
        SetTopBarHidden(true);
    }

    private static void SetTopBarHidden(bool hidden)
    {
        var topUI = UICreator.Instance.TopUI;
        if (topUI != null)
            topUI.CurrencyCount.SceneObject.Active = !hidden;
    }

    private IEnumerator OpenLoginOrAutoConnect()
    {
        if (m_frame!.AutoConnectLevel != AutoConnectLevel.NO_AUTO_CONNECT)
            yield return ConnectCoroutine();
        else if (!m_frame.HasGuestMode || m_frame.LoginUIState == LoginUIState.LOGIN_PASSWORD)
            yield return OpenLoginUICoroutine();
        else
            yield return OpenSelectLoginUI();
    }

    private IEnumerator OpenLoginUICoroutine()
    {
        m_loginUI = UICreator.Instance.CreateUI<LoginUI>(UIMenu.LoginUI, duplicated: false, CanvasLevel.Standard);
        if (m_loginUI == null)
            yield break;
        m_loginUI.SetDebugVisibility(false);
        ShowPages();
        m_loginUI.OnServerSelectionChanged += server =>
        {
            GameSingleton.CurrentServerInfo = server;
            server.IsStandIn = false;
            FillForm();
            ForgetAsked();
            if (server.Urls == null)
                m_asking = Run(AskForPages(m_asked = server));
            ShowPages();
        };
        m_loginUI.OnConnectClick += ConnectFromUI;
        m_loginUI.OnGotoGuestModeClick += () => Run(OpenSelectLoginUI());
        m_loginUI.OnCreateClick += static () => GameSingleton.OpenUrl(TessarkUrls.CreateAccountUrl);
        m_loginUI.OnForgetClick += () =>
        {
            if (GameSingleton.CurrentServerInfo?.Home is { } home)
                ChangePassword(home);
            else
                GameSingleton.OpenUrl(TessarkUrls.LostPasswordUrl);
        };
        m_loginUI.OnForceIntroClick += static () =>
        {
            PlayerPreferences.DisplayVideoOnStart = true;
            MainStateMachine.Instance!.Goto<IntroState>();
        };
        m_loginUI.SetServers(ZepMain.ServerList, ChooseServer().Name);
        m_filled = ("", "");
        FillForm();
        yield return null;
        m_loginUI.OnOpenComplete += () => SetFormInteractable(true);
        OpenOnce(m_loginUI);
    }

    private void ShowPages()
    {
        bool isHome = GameSingleton.CurrentServerInfo?.Home != null;
        m_loginUI!.SetPages(canCreate: GameSingleton.HasPage(TessarkUrls.CreateAccountUrl), canRecover: isHome || GameSingleton.HasPage(TessarkUrls.LostPasswordUrl), isHome);
    }

    private IEnumerator AskForPages(ServerInfo server)
    {
        yield return Routine.Safe(server.AsyncLoadUrls());
        if (IsShown(m_loginUI))
            ShowPages();
    }

    /// <summary>The sign-in asks anew: only then the player hears what is wrong with the server, and logins are remembered by what it says of itself.</summary>
    private void ForgetAsked()
    {
        m_asking.Stop();
        if (m_asked != null)
            m_asked.Urls = null;
        m_asked = null;
    }

    /// <summary>With what is remembered of the chosen server; what the player has typed stays.</summary>
    private void FillForm()
    {
        var ui = m_loginUI!;
        bool hasTypedName = ui.Username != m_filled.Name, hasTypedPassword = ui.Password != m_filled.Password;
        // A remembered password belongs to its name.
        m_filled = (PlayerPreferences.LastLogin, PlayerPreferences.RememberPassword && !hasTypedName ? PlayerPreferences.LastPassword : "");
        if (!hasTypedName)
            ui.Username = m_filled.Name;
        if (hasTypedPassword)
            return;
        ui.Password = m_filled.Password;
        ui.SavePassword = PlayerPreferences.RememberPassword;
    }

    private IEnumerator OpenSelectLoginUI()
    {
        m_selectLoginUI = UICreator.Instance.CreateUI<SelectLoginUI>(UIMenu.SelectLoginUI, duplicated: false, CanvasLevel.Standard);
        if (m_selectLoginUI == null)
            yield break;
        m_selectLoginUI.OnCreateGuest += () => Run(LoadServerData(ChooseServer(), IfAsShown(CreateGuest)));
        m_selectLoginUI.OnConnectGuest += () => Run(ConnectCoroutine());
        m_selectLoginUI.OnRegularAccount += () => Run(OpenLoginUICoroutine());
        yield return null;
        OpenOnce(m_selectLoginUI);
    }

    private void ConnectFromUI()
    {
        var server = m_loginUI!.SelectedServer;
        GameSingleton.CurrentServerInfo = server;
        var (login, password, isKept) = (m_loginUI.Username, m_loginUI.Password, m_loginUI.SavePassword);
        SetFormInteractable(false);
        Run(LoadServerData(server, () =>
        {
            // Before it was known which server this is they would have been remembered for another one.
            (PlayerPreferences.UseGuest, PlayerPreferences.RememberPassword) = (false, isKept);
            (PlayerPreferences.LastLogin, PlayerPreferences.LastPassword) = (login, password);
            PlayerPreferences.Save();
            CredentialProvider.ResetGameCredentialProvider();
            Connect(server);
        }));
    }

    private IEnumerator ConnectCoroutine()
    {
        var server = ChooseServer();
        return LoadServerData(server, IfAsShown(() => Connect(server)));
    }

    /// <summary>A server may only now have said who it is. Then what the player has read was about another one, and he reads again.</summary>
    private Action IfAsShown(Action then)
    {
        var shown = (PlayerPreferences.ServerKey, PlayerPreferences.GuestLogin);
        return () => ((PlayerPreferences.ServerKey, PlayerPreferences.GuestLogin) == shown ? then : GoBack)();
    }

    private static ServerInfo ChooseServer() => GameSingleton.CurrentServerInfo ??= ZepMain.ServerList[0];

    private void Connect(ServerInfo server)
    {
        if (PlayerPreferences.UseGuest && PlayerPreferences.IsGuest && AskAboutGuest(server.Home))
            return;
        if (!server.IsStandIn)
            PlayerPreferences.LastServer = server.Name;
        PlayerPreferences.TrustServer();
        PlayerPreferences.Save();
        Await(GiveUpLink);
        m_frame!.ConnectWithCredentials(server.Urls!.Server!);
    }

    /// <summary>Only the player himself gives a guest up, since his cards hang on him. False when he can simply sign in.</summary>
    private bool AskAboutGuest(HomeKey? home)
    {
        if (home != null)
        {
            if (home.FindGuest(PlayerPreferences.GuestLogin) != null || PlayerPreferences.TakeUpgrade())
                return false;
            // The files may come back, and then they tell who he is.
            Ask(GameSingleton.GetText(i18nBootKey.GUEST_MISSING, UserFolder.Path), i18nBootKey.GAME_QUIT, GameSingleton.QuitApplication, StartAnew);
            return true;
        }
        // The system's store is locked, or has lost his password.
        bool isLockedOut = !PlayerPreferences.FindGuestPassword();
        if (!isLockedOut && !PlayerPreferences.IsGuestRefused)
            return false;
        Ask(GameSingleton.GetText(isLockedOut ? i18nBootKey.GUEST_LOCKED_OUT : i18nBootKey.GUEST_UNKNOWN), i18nBootKey.RETRY, () =>
        {
            PlayerPreferences.IsGuestRefused = false;
            Run(ConnectCoroutine());
        }, AskToStartAnew);
        return true;
    }

    private void Ask(string text, i18nBootKey keep, Action onKeep, Action onStartAnew)
    {
        var question = PopupInfoUI.DisplayError(GameSingleton.GetText(i18nBootKey.CONNECTION_ERROR), text,
            GameSingleton.GetText(keep), GameSingleton.GetText(i18nBootKey.GUEST_START_ANEW));
        question.SetOnYesAction(() => CloseAnd(question, onKeep))
            .SetOnNoAction(() => CloseAnd(question, onStartAnew))
            .SetOnCancelAction(() => CloseAnd(question, GoBack));
    }

    private void AskToStartAnew()
    {
        var question = PopupInfoUI.DisplayWarning(GameSingleton.GetText(i18nBootKey.GUEST_START_ANEW), GameSingleton.GetText(i18nBootKey.GUEST_GIVEN_UP), "",
            GameSingleton.GetText(i18nBootKey.GUEST_START_ANEW), GameSingleton.GetText(i18nBootKey.CANCEL));
        question.SetOnNoAction(() => CloseAnd(question, GoBack)).SetOnYesAction(() => CloseAnd(question, StartAnew));
    }

    private void StartAnew()
    {
        PlayerPreferences.ForgetGuest();
        PlayerPreferences.Save();
        GoBack();
    }

    private static void CloseAnd(PopupInfoUI question, Action then)
    {
        question.Close();
        then();
    }

    /// <summary>Finds out where a server's services are; tells the player when that can't be had.</summary>
    private IEnumerator LoadServerData(ServerInfo server, Action then)
    {
        ForgetAsked();
        if (server.Urls == null)
            yield return GameSingleton.LoadUrls(server, once: true);
        if (server.ResponseCode == GameSingleton.OUT_OF_DATE)
            yield break; // it has been told so
        if (server.Urls?.Server != null)
        {
            then();
            yield break;
        }
        PopupInfoUI.DisplayError(GameSingleton.GetText(i18nBootKey.FAILED_TO_CONNECT), ERROR_SECONDS)
            .SetSubDescriptionText(GameSingleton.GetText(i18nBootKey.SERVER_INFO_ERROR, server.PublicAddress));
        GoBack();
    }

    /// <summary>Whoever has given up may be signing in with an account.</summary>
    private bool IsGuestAwaited => this != null && m_waiting.Running && PlayerPreferences.UseGuest;

    private void CreateGuest()
    {
        Await(() => OnGuestRefused(new TimeoutException("The server does not answer.")));
        string server = PlayerPreferences.ServerKey;
        VelorManager.LaunchRequest(
            static () => VelorManager.AccountApi.CreateGuestWithHttpInfoAsync(GameSingleton.APP_ID, GameSingleton.Instance.BootLanguage!.Code.ToLowerInvariant()),
            answer =>
            {
                string? login = answer.Data?.login;
                string? password = answer.Headers.FirstOrDefault(static h => h.Key.Equals("X-Password", StringComparison.OrdinalIgnoreCase)).Value;
                // Without its password the account would be lost with the next start.
                if (string.IsNullOrEmpty(login) || string.IsNullOrEmpty(password))
                    OnGuestRefused(new InvalidOperationException("The server has made a guest without a name or a password."));
                else
                    OnGuestCreated(login, password, server);
            }, OnGuestRefused, needsApiKey: false);
    }

    /// <summary>Gives up when the server takes too long for its next answer.</summary>
    private void Await(Action giveUp)
    {
        m_waiting.Stop();
        m_waiting = Run(GiveUpLater(giveUp));
    }

    private static IEnumerator GiveUpLater(Action giveUp)
    {
        yield return Waitable.Seconds(Patience.WAY_IN);
        giveUp();
    }

    /// <summary>A link that is silent is as good as lost; the frame tells the player the same.</summary>
    private static void GiveUpLink() => ZepMain.Connection!.Disconnect();

    private void OnGuestCreated(string login, string password, string server)
    {
        // So late that there is another guest, or another server with its own: the password of that one stands nowhere else.
        if (PlayerPreferences.IsGuest || PlayerPreferences.ServerKey != server)
            return;
        (PlayerPreferences.GuestLogin, PlayerPreferences.GuestPassword, PlayerPreferences.GuestNickname) = (login, password, "");
        PlayerPreferences.Save();
        // The player may have given up meanwhile; then the guest waits for the next time.
        if (!IsGuestAwaited)
            return;
        m_waiting.Stop();
        CredentialProvider.ResetGameCredentialProvider();
        Run(ConnectCoroutine());
    }

    private void OnGuestRefused(Exception reason)
    {
        if (!IsGuestAwaited)
            return;
        m_waiting.Stop();
        EngineLog.Warning($"[LoginState] No guest account: {reason.Message}");
        string? text = reason.ToError<Com.Corvane.Velor.Client.Corvane.Model.ErrorTranslated>(602)?.text;
        if (string.IsNullOrEmpty(text))
            text = GameSingleton.Instance.Language == null ? GameSingleton.GetText(i18nBootKey.FAILED_TO_CONNECT) : GameSingleton.GetText(i18nTextKey.LOGIN_NO_RESPONSE);
        PopupInfoUI.DisplayError(text, ERROR_SECONDS);
        GoBack();
    }

    /// <summary>A form that is still there can be used again; otherwise a screen opens, since nothing may go on by itself.</summary>
    private void GoBack()
    {
        PlayerPreferences.AutoLogin = false;
        SetFormInteractable(true);
        OpenUI();
    }

    private void OnSessionSuccessfullyCreated(SessionCreationResult result)
    {
        Await(GiveUpLink);
        m_frame!.PlayerInitialData();
        GameSingleton.NoteMatch(result);
    }

    private void OnAccountReady()
    {
        m_waiting.Stop();
        TagHelper.SendFTUConnection();
        if (ZepMain.PlayerProfile is { IsGuest: true } guest)
        {
            PlayerPreferences.GuestNickname = guest.NickNameWithTag.Nickname;
            PlayerPreferences.EndUpgrade(); // he is still there
        }
        if (ZepMain.PlayerProfile is { TutoStep: <= TutorialStep.Tuto3Complete } profile)
            TagHelper.SendFTUStep(ACCOUNT_READY, profile.IsGuest ? 0 : 1);
        if (IntroMode)
            IsFinished = true;
        else
        {
            MainStateMachine.Instance!.LetIn();
            Goto<InitializationState>();
        }
    }

    private void OnConnectionError()
    {
        m_waiting.Stop();
        SetFormInteractable(true);
        CloseNicknameUI();
    }

    private void OnPlayerAccountLoadingError()
    {
        EngineLog.Error("[LoginState] Player account loading error");
        OnConnectionError();
    }

    private void SetFormInteractable(bool value)
    {
        if (m_loginUI == null)
            return;
        m_loginUI.SetLoginFormInteractable(value);
        if (value)
            ShowPages(); // the sign-in may have found others
    }

    /// <summary>A screen that has closed isn't used again.</summary>
    private static void OpenOnce(AnimatedMenu screen)
    {
        screen.OnCloseComplete += () =>
        {
            UICreator.Instance.UnloadUI(screen);
            screen.SceneObject.Destroy(); // another one may have taken its place
        };
        screen.Open();
    }

    private static bool IsShown(AnimatedMenu? screen) => screen != null && screen.IsOpen;
}
