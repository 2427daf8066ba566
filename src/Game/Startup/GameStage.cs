/*
 * Answers what the network side asks of the game, mostly by passing calls on to ZepMain,
 * GameSingleton, PlayerPreferences and the state machine. It is its own Settings, so sign-in
 * values are read from and written to PlayerPreferences, where Save is a separate step. It keeps
 * no state itself, so an answer may differ from one call to the next. Alert opens a popup and
 * hands back an OpenAlert, through which the caller can change or close it later.
 */
using Corvane.Strell;
using Corvane.ZEP.Games.CommonMessages;
using Corvane.ZEP.Chats;
using Corvane.ZEP.Games.AdminPublicProtocol;
using Corvane.ZEP.Network;
using Corvane.ZEP.Screens;
using Corvane.ZEP.Values;
using Corvane.ZEP.ZepPublicProtocol;

namespace Corvane.ZEP.Startup;

/// <summary>The game as its network sees it.</summary>
internal sealed class GameStage : IClientStage, ISignInSettings
{
    public event Action? OnPlayerProfileLoaded
    {
        add => ZepMain.OnPlayerProfileLoaded += value;
        remove => ZepMain.OnPlayerProfileLoaded -= value;
    }

    public ISignInSettings Settings => this;

    public UrlsConf.ServerData? GameServer => GameSingleton.CurrentServerInfo?.Urls?.Server;

    public StateDisconnectionHandlable? CurrentState
        => MainStateMachine.Instance == null ? null : (object?)MainStateMachine.Instance.CurrentState as StateDisconnectionHandlable;

    public bool IsFrench => GameSingleton.Instance.BootLanguage?.Code == "FR";

    public bool UseGuest => PlayerPreferences.UseGuest;
    public bool IsGuest => PlayerPreferences.IsGuest;
    public string GuestLogin => PlayerPreferences.GuestLogin;
    /// <summary>
    /// The server's Home value goes before the stored password, which counts only while no server
    /// is chosen or the server has no such value.
    /// </summary>
    public string GuestPassword => GameSingleton.CurrentServerInfo?.Home?.Value ?? PlayerPreferences.GuestPassword;
    public string LastLogin => PlayerPreferences.LastLogin;
    public bool RememberPassword => PlayerPreferences.RememberPassword;

    public string LastPassword
    {
        get => PlayerPreferences.LastPassword;
        set => PlayerPreferences.LastPassword = value;
    }

    public bool AutoLogin
    {
        get => PlayerPreferences.AutoLogin;
        set => PlayerPreferences.AutoLogin = value;
    }

    public bool IsGuestRefused
    {
        set => PlayerPreferences.IsGuestRefused = value;
    }

    public void Save() => PlayerPreferences.Save();

    public bool TakeUpgrade() => PlayerPreferences.TakeUpgrade();

    public string GetBootText(string key) => GameSingleton.GetBootText(key);

    public string GetText(string key, params object[] args) => GameSingleton.GetText(key, args);

    public bool HasText(string key) => GameSingleton.Instance.Language?.ContainsKey(key) == true;

    public string GetErrorMessage(Uuid error)
    {
        var id = error.ToGuid();
        // A translation needs both a key for this error and a loaded main language; if one is
        // missing, the message of AppErrors is taken.
        return AppErrors.GetI18nKey(id) is { } key && GameSingleton.Instance.Language != null ? GameSingleton.GetText(key) : AppErrors.GetMessage(id);
    }

    public IAlert Alert(AlertKind kind, string title, string message, params (string Label, Action Press)[] buttons)
    {
        // At least one button is needed. Two or more give the two-button popup whatever the kind
        // is, with only the first two labels used; a single button gives an alert for Message and
        // a way out for the other kinds.
        var popup = buttons.Length > 1 ? PopupInfoUI.DisplayError(title, message, buttons[0].Label, buttons[1].Label)
            : kind == AlertKind.Message ? PopupInfoUI.DisplayAlert(title, message, buttons[0].Label)
            : PopupInfoUI.DisplayWayOut(title, message, buttons[0].Label);
        popup.IsLast = kind == AlertKind.End;
        if (popup.IsLast)
            popup.SetOnCancelAction(static () => { }); // OK may forget a password
        popup.SetOnOkAction(() => Press(0)).SetOnYesAction(() => Press(0)).SetOnNoAction(() => Press(1));
        return new OpenAlert(popup);

        void Press(int button)
        {
            // Closed first, so that a popup opened by the action doesn't meet this one.
            popup.Close();
            buttons[button].Press();
        }
    }

    public void Notify(string text, ServiceMessage.Types.MessageType type, string? key)
    {
        if (UICreator.Instance.GetUI<NotificationUI>(UIMenu.NotificationUI).Is(out NotificationUI? notes))
            notes.AddServerMessage(text, type, key);
    }

    public void WhenInGame(Action action)
    {
        // Once the game has begun, the action runs before this method returns; earlier, a routine
        // looks again each frame and runs it later, so the caller can't count on it having
        // happened.
        if (MainStateMachine.IsBeforeGame)
            GameSingleton.Instance.Run(Wait());
        else
            action();

        IEnumerator Wait()
        {
            while (MainStateMachine.IsBeforeGame)
                yield return null;
            action();
        }
    }

    public void ReturnToLogin()
    {
        if (MainStateMachine.Instance != null)
            MainStateMachine.Instance.ReturnToLogin();
    }

    public void EnterGame(SessionCreationResult session)
    {
        // Must come first: InitializationState leads to IntroState.GotoGame, which reads the noted
        // match to choose between the fight and the menu, and then clears it.
        GameSingleton.NoteMatch(session);
        MainStateMachine.Instance!.Goto<InitializationState>();
    }

    public void QuitApplication() => GameSingleton.QuitApplication();

    public void AttachFramesTo(IStrell1LikeConnection connection) => ZepMain.AttachFramesTo(connection);

    public void DisconnectChat(bool forGood)
    {
        var chat = ZepMain.Chat;
        if (chat == null)
            return;
        chat.Disconnect();
        // Set but not cleared here: a later call with forGood false leaves an earlier ban in
        // place.
        if (forGood)
            chat.DoNotTryToReconnect = true;
    }

    public void SetAvailableCommands(IEnumerable<ListAllCommandsEvent.Types.CommandGroup> groups) => ZepMain.PlayerProfile?.SetAvailableCommands(groups);

    public Task<string> CreateToken(int game)
    {
        // Turns the callbacks of the request into a task: a token completes it, while a missing or
        // empty token and a failed request fault it, so whoever awaits gets an exception and not
        // an empty string.
        var token = new TaskCompletionSource<string>();
        VelorManager.LaunchRequest(() => VelorManager.AccountApi.CreateTokenAsync(game),
            t =>
            {
                if (string.IsNullOrEmpty(t?._token))
                    token.SetException(new InvalidOperationException("Unable to retrieve token."));
                else
                    token.SetResult(t._token);
            }, token.SetException, needsApiKey: true);
        return token.Task;
    }

    private sealed class OpenAlert(PopupInfoUI popup) : IAlert
    {
        public string Description
        {
            set
            {
                // A popup that is gone compares equal to null, so a late change of the text is
                // dropped.
                if (popup != null)
                    popup.SetDescriptionText(value);
            }
        }

        public bool IsOpen => popup != null && popup.IsOpen;

        public void Close()
        {
            if (popup != null)
                popup.Close();
        }
    }
}
