using Corvane.ZEP.Network;
using Corvane.ZEP.Profiles;
using Corvane.ZEP.Screens;
using Corvane.ZEP.Screens.Widgets;

namespace Corvane.ZEP.Bars;

/// <summary>The small menu that every screen can open: options, and the ways out.</summary>
public sealed partial class GameMenuUI : ScreenBase, IFading
{
    private const string IS_OPEN = "IsOpen";

    /// <summary>Where the menu hangs in a fight, from the lower edge: right above the button.</summary>
    private const float FIGHT_HEIGHT = 850;

    /// <summary>Seconds in which it is still seen after it has closed.</summary>
    private const float FADING = 0.15f;

    [Authored] private Button m_optionButton;
    [Authored] private Button m_validateGuestButton;
    [Authored] private Button m_disconnectButton;
    [Authored] private Button m_quitButton;
    [Authored] private Button m_giveUpButton;
    [Authored] private Button m_quitSpectatorButton;
    [Authored] private Button m_outButton;
    [Authored] private Counter m_validateGuestExternalCounter;
    [Authored] private Counter m_validateGuestCounter;

    /// <summary>What the menu hangs on where there is no bar above it.</summary>
    [Authored] private SceneObject m_upperThreads;

    /// <summary>Holds the menu, whose upper edge is this far below its own.</summary>
    [Authored] private RectTransform m_place;

    private Animator m_animator = null!;
    private bool m_open, m_wantsOptions;
    private double m_fadesUntil;
    private State m_state = State.Login;
    private PopupInfoUI? m_question;

    public event Action? OnQuit;
    public event Action? OnDisconnect;
    public event Action? OnGiveUp;
    public event Action? OnStopWatching;

    /// <summary>Something begins behind which the player mustn't stay.</summary>
    public event Action? OnCalledAway;

    /// <summary>A guest wants an account of his own.</summary>
    public event Action? OnValidateGuest;

    /// <summary>The session is over.</summary>
    public event Action? OnSignedOut;

    /// <summary>Where the player is, which decides what the menu offers.</summary>
    public enum State
    {
        Login = 0,
        Menu = 1,
        Fight = 2,
        TutoMenu = 3,
        TutoFight = 4,
    }

    public bool IsOpen
    {
        get => m_open;
        set
        {
            m_open = value;
            m_animator.Set(IS_OPEN, value);
            m_fadesUntil = value ? 0 : Clock.Real + FADING;
            if (value)
                ShortcutManager.Register(Shortcut.Cancel, CloseOnCancel);
            else
                ShortcutManager.Unregister(Shortcut.Cancel, CloseOnCancel);
        }
    }

    public bool IsFading => Clock.Real < m_fadesUntil;

    /// <summary>The player looks on at somebody else's fight.</summary>
    private static bool IsWatching => MainStateMachine.Instance != null && MainStateMachine.Instance.CurrentState is var current && current != null
        && current.ChatOccupation == ChatOccupation.InSpectator;

    /// <summary>He has a fight of his own that isn't decided yet.</summary>
    public bool IsFighting => IsInFight && !IsWatching;

    public bool IsInFight => m_state is State.Fight or State.TutoFight;

    public void SwitchOpen() => IsOpen = !IsOpen;

    public void ForceClose()
    {
        IsOpen = m_wantsOptions = false;
        if (UICreator.Instance.GetUI<AnimatedMenu>(UIMenu.OptionUI).Is(out AnimatedMenu? options))
            options.Close();
        DropQuestion();
    }

    /// <summary>What it asks about is decided.</summary>
    public void DropQuestion() => OnCalledAway?.Invoke();

    public void SetState(State state)
    {
        if (state == State.Login && m_state != State.Login)
            OnSignedOut?.Invoke();
        m_state = state;
        bool isSpectator = IsWatching;
        var provider = CredentialProvider.GameCredentialProvider;
        Show(m_disconnectButton, state != State.Login && provider.CanDisplayDisconnectButton(), provider.CanDisconnect());
        Show(m_giveUpButton, state == State.TutoFight || (state == State.Fight && !isSpectator), state == State.Fight);
        Show(m_quitSpectatorButton, state == State.Fight && isSpectator, true);
        ShowValidateGuest(state == State.Menu && ZepMain.PlayerProfile?.IsGuestOrExternal == true);
        m_upperThreads.Active = IsInFight || state == State.Login;
        // It comes to the button that opens it, which a fight has at the lower edge.
        m_place.AnchorMin = new(0, IsInFight ? 0 : 1);
        m_place.AnchorMax = new(1, m_place.AnchorMin.Y);
        m_place.AnchoredPosition = new(0, IsInFight ? FIGHT_HEIGHT : 0);
    }

    protected override void WhenCreated()
    {
        m_animator = Get<Animator>()!;
        m_quitButton.Click += AskToQuit;
        m_disconnectButton.Click += () => AskToLeave(i18nBootKey.GAME_DISCONNECT, IsFighting ? i18nBootKey.GAME_DISCONNECT_FIGHT_INFO : i18nBootKey.GAME_DISCONNECT_INFO, Disconnect);
        m_giveUpButton.Click += AskToGiveUp;
        m_quitSpectatorButton.Click += () => OnStopWatching?.Invoke();
        m_optionButton.Click += OpenOptions;
        m_validateGuestButton.Click += OpenGuestWindow;
        m_outButton.Click += () => IsOpen = false;
        ZepMain.OnPlayerProfileLoaded += ShowAgain;
        SetState(m_state);
        CredentialProvider.OnProviderReset += ShowAgain;
    }

    protected override void WhenDestroyed()
    {
        ZepMain.OnPlayerProfileLoaded -= ShowAgain;
        CredentialProvider.OnProviderReset -= ShowAgain;
    }

    private bool CloseOnCancel(Shortcut shortcut)
    {
        IsOpen = false;
        return true;
    }

    /// <summary>The form with which a guest keeps his account.</summary>
    public void OpenGuestWindow()
    {
        IsOpen = false;
        OnValidateGuest?.Invoke();
    }

    /// <summary>Whoever quits in a fight gives it up.</summary>
    public void AskToQuit() => AskToLeave(i18nBootKey.GAME_QUIT, IsFighting ? i18nBootKey.GAME_GIVE_UP_INFO : i18nBootKey.GAME_QUIT_INFO, Quit);

    public void AskToGiveUp() => Ask(i18nBootKey.GAME_GIVE_UP, i18nBootKey.GAME_GIVE_UP_INFO, () => OnGiveUp?.Invoke());

    private void ShowAgain() => SetState(m_state);

    /// <summary>Who has something to lose is asked about that, and not twice.</summary>
    private void AskToLeave(i18nBootKey title, i18nBootKey info, Action leave)
    {
        IsOpen = false;
        if (MainStateMachine.Instance == null || !MainStateMachine.Instance.AskToLeave(leave))
            Ask(title, info, leave);
    }

    /// <summary>Asks first, and says what becomes of the player's things; a yes closes the question and runs the action.</summary>
    private void Ask(i18nBootKey title, i18nBootKey info, Action yes)
    {
        IsOpen = false;
        if (m_question != null)
            m_question.Close(); // else they would pile up
        string fate = GameSingleton.GetText(info);
        if (title == i18nBootKey.GAME_QUIT && GameSingleton.CurrentServerInfo?.HasVisitors?.Invoke() == true)
            fate += $" {GameSingleton.GetText(i18nBootKey.GAME_QUIT_VISITORS)}";
        var popup = m_question = PopupInfoUI.DisplayWarning(GameSingleton.GetText(title), GameSingleton.GetText(i18nBootKey.SURE), fate,
            GameSingleton.GetText(i18nBootKey.YES), GameSingleton.GetText(i18nBootKey.NO));
        // Once the fight is decided there is none to lose.
        if (UICreator.Instance.GetUI<AnimatedMenu>(UIMenu.FrontGameUI).Is(out AnimatedMenu? fight))
            popup.About(fight);
        // In one that begins an answer would mean something else, as it would without a session.
        OnCalledAway += popup.Close;
        OnSignedOut += popup.Close;
        popup.AtEnd(() =>
        {
            OnCalledAway -= popup.Close;
            OnSignedOut -= popup.Close;
        });
        popup.SetOnNoAction(popup.Close).SetOnYesAction(() =>
        {
            popup.Close(); // before other screens ask for the selection
            yes();
        });
    }

    private void Quit()
    {
        PlayerPreferences.Save();
        OnQuit?.Invoke();
        var popup = UICreator.Instance.GetUI<PopupInfoUI>(UIMenu.PopupInfoUI);
        if (popup != null && popup.CurrentState == AnimatedMenu.State.CLOSING)
            popup.OnCloseComplete += GameSingleton.QuitApplication;
        else
            GameSingleton.QuitApplication();
    }

    private void Disconnect()
    {
        CredentialProvider.GameCredentialProvider.CleanCredentials();
        PlayerPreferences.Save();
        OnDisconnect?.Invoke();
        ZepMain.Connection!.ManualDisconnect();
    }

    private void OpenOptions()
    {
        IsOpen = false;
        if (UICreator.Instance.GetUI<AnimatedMenu>(UIMenu.OptionUI).Is(out AnimatedMenu? options) && options.IsOpen)
            return;
        m_wantsOptions = true;
        if (GameSingleton.IsInitialized)
            Run(LoadOptions());
        else
            ShowOptions(UICreator.Instance.CreateUI<AnimatedMenu>(UIMenu.OptionUI, duplicated: true, CanvasLevel.OwnCanvas));
    }

    private IEnumerator LoadOptions()
    {
        using var shield = ShortcutManager.Shield(null, rests: false);
        yield return UICreator.Instance.CreateUIAsync<AnimatedMenu>(UIMenu.OptionUI, CanvasLevel.OwnCanvas, unloadBundle: true);
        if (m_wantsOptions)
            ShowOptions(UICreator.Instance.GetUI<AnimatedMenu>(UIMenu.OptionUI));
        else
            UICreator.Instance.UnloadUI(UIMenu.OptionUI);
    }

    private static void ShowOptions(AnimatedMenu? options)
    {
        if (options == null || options.IsOpen)
            return;
        options.OnCloseComplete += static () => UICreator.Instance.UnloadUI(UIMenu.OptionUI);
        options.Open();
    }

    public void ShowValidateGuest(bool shown)
        => m_validateGuestButton.SceneObject.Active = m_validateGuestCounter.SceneObject.Active = m_validateGuestExternalCounter.SceneObject.Active = shown;

    private static void Show(Button button, bool shown, bool interactable)
    {
        button.SceneObject.Active = shown;
        button.Interactable = interactable;
    }
}
