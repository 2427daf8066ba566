/*
 * Shows the guest's form in a window and swaps it for a success, home or parental validation
 * panel. It judges nothing that is typed: changed fields and the send button only raise events,
 * and ValidateGuest answers by reading the properties and setting text and buttons. Two things
 * open separately: the screen, through the base class, and the window on it, through an animator
 * flag. Init has to come before the window is shown, since it picks the guidelines and whether the
 * form or the pending panel appears. Shortcuts are heard from the request to open the window until
 * it closes or the screen is destroyed.
 */
using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Accounts;

/// <summary>The form with which a guest keeps the account. The screen is there all the time; its window is opened when asked for.</summary>
public sealed partial class ValidateGuestUI : AnimatedMenu
{
    private const string WINDOW_IS_OPEN = "WindowIsOpen";

    /// <summary>Seconds in which the window is still seen after it has closed.</summary>
    private const float FADING = 0.15f;

    [Authored] private Button m_openButton;
    [Authored] private TextField m_emailInput;
    [Authored] private TextField m_parentalEmailInput;
    [Authored] private TextField m_nicknameInput;
    [Authored] private TextField m_passwordInput;
    [Authored] private TextField m_passwordConfirmInput;
    [Authored] private TextField m_dayInput;
    [Authored] private TextField m_monthInput;
    [Authored] private TextField m_yearInput;
    [Authored] private SceneObject m_parentalEmailContainer;
    [Authored] private SceneObject m_formContainer;
    [Authored] private SceneObject m_successContainer;
    [Authored] private SceneObject m_homeContainer;
    [Authored] private SceneObject m_parentalValidationContainer;
    [Authored] private Button m_sendButton;
    [Authored] private Button m_laterButton;
    [Authored] private Button m_successButton;
    [Authored] private Button m_homeButton;
    [Authored] private Button m_parentalValidationButton;
    [Authored] private Text m_guidelines;
    [Authored] private Text m_homeText;
    [Authored] private Text m_text;
    [Authored] private SceneObject m_textContainer;

    private i18nBootKey m_guidelinesKey;
    private bool m_parentalValidationPending;
    /// <summary>
    /// On the scale of Clock.Real; CloseWindow sets it. Zero at first, so nothing fades before the
    /// first closing.
    /// </summary>
    private double m_fadesUntil;

    /// <summary>Only the window has closed.</summary>
    public event Action? OnCloseWindow;
    public event Action? OnFormChanged;
    public event Action? OnBirthdayChanged;
    public event Action? OnInfosSelected;

    /// <summary>
    /// An open screen alone isn't enough, because it stays open while its window is closed.
    /// </summary>
    public override bool IsSeen => IsOpen && IsWindowOpen;

    /// <summary>
    /// A window closed at 10.0 counts as fading until 10.15, even though IsWindowOpen is false from
    /// the start of that time.
    /// </summary>
    public override bool IsFading => base.IsFading || Clock.Real < m_fadesUntil;

    public bool IsWindowOpen => Animator!.GetBool(WINDOW_IS_OPEN);

    public string Email => m_emailInput.Value;
    public string ParentalEmail => m_parentalEmailInput.Value;
    public string Nickname => m_nicknameInput.Value;
    public string Password => m_passwordInput.Value;
    public string PasswordConfirm => m_passwordConfirmInput.Value;
    public string Day => m_dayInput.Value;
    public string Month => m_monthInput.Value;
    public string Year => m_yearInput.Value;

    /// <summary>
    /// An empty text also hides its container, so clearing the message takes the box away. Null
    /// isn't allowed, as the length is read.
    /// </summary>
    public string Text
    {
        get => m_text.Value;
        set
        {
            m_text.Value = value;
            m_textContainer.Active = value.Length > 0;
        }
    }

    /// <summary>
    /// Empty while there is no profile. ShowWindow reads it again, so a name that came after Init
    /// still reaches the form.
    /// </summary>
    private static string GuestName => ZepMain.PlayerProfile?.NickNameWithTag.Nickname ?? "";

    /// <summary>
    /// The fields that are locked together and listened to. One that is missing here would stay
    /// editable during sending and raise no change.
    /// </summary>
    private TextField[] Inputs =>
        [m_emailInput, m_parentalEmailInput, m_nicknameInput, m_passwordInput, m_passwordConfirmInput, m_dayInput, m_monthInput, m_yearInput];

    public void Init(bool steam, bool withButton, bool withLaterButton, bool parentalValidationPending)
    {
        m_openButton.SceneObject.Active = withButton;
        m_laterButton.Interactable = withLaterButton;
        m_guidelinesKey = steam ? i18nBootKey.VALIDATE_GUEST_STEAM_GUIDELINES : i18nBootKey.VALIDATE_GUEST_GUIDELINES;
        ShowGuidelines();
        m_parentalValidationPending = parentalValidationPending;
    }

    public void SetButtonInteractable(bool value) => m_sendButton.Interactable = value;

    public void SetInputInteractable(bool value)
    {
        foreach (var input in Inputs)
            input.Interactable = value;
    }

    public void SetParentalEmailActive(bool value) => m_parentalEmailContainer.Active = value;

    /// <summary>At once, or as soon as the screen is open.</summary>
    public void OpenWindow()
    {
        if (CurrentState == State.IDLE)
            ShowWindow();
        else
        {
            // The screen is still opening or not open yet, so the window waits for it. Shortcuts
            // are taken already, and OnShortcut does nothing with them until the window is there.
            OnOpenComplete += ShowWindowOnce;
            Listen(true);
        }
    }

    public void CloseWindow()
    {
        Animator!.Set(WINDOW_IS_OPEN, false);
        m_fadesUntil = Clock.Real + FADING;
        Listen(false);
        OnCloseWindow?.Invoke();
    }

    public void ShowSuccess()
    {
        // An e-mail and a password look as if the cards lay on the internet. A game that somebody has opened names itself.
        var server = GameSingleton.CurrentServerInfo;
        // Three outcomes: a server with a Home gives the text with the user folder, one with only
        // a server name gives the invitation to visit, and anything else, also no server, gives an
        // empty text.
        m_homeText.Value = server?.Home != null ? GameSingleton.GetText(i18nBootKey.VALIDATE_GUEST_HOME, "\n" + UserFolder.Path)
            : string.IsNullOrEmpty(server?.Urls?.ServerName) ? "" : GameSingleton.GetText(i18nBootKey.VALIDATE_GUEST_VISIT);
        // The emptiness of the text chooses the panel, so both texts above lead to the home panel.
        ShowPanel(m_homeText.Value.Length > 0 ? m_homeContainer : m_successContainer);
    }

    public void ShowParentalValidation() => ShowPanel(m_parentalValidationContainer);

    protected override void WhenStarted()
    {
        GameSingleton.Instance.OnLanguageChanged += ShowGuidelines;
        m_openButton.Click += OpenWindow;
        // One event per change is enough: the listener for birthdays ends by checking the whole
        // form as well.
        foreach (var input in Inputs)
            input.Changed += _ => (IsBirthday(input) ? OnBirthdayChanged : OnFormChanged)?.Invoke();
        m_sendButton.Click += () => OnInfosSelected?.Invoke();
        m_laterButton.Click += CloseWindow;
        m_successButton.Click += Close;
        m_homeButton.Click += Close;
        m_parentalValidationButton.Click += Close;
        Text = "";
        m_parentalEmailContainer.Active = false;
        // Stays off until the listener has found the form complete.
        SetButtonInteractable(false);
    }

    protected override void WhenDestroyed()
    {
        Listen(false);
        // The singleton may be gone first when all is torn down.
        if (GameSingleton.HasInstance)
            GameSingleton.Instance.OnLanguageChanged -= ShowGuidelines;
    }

    private void Listen(bool listens) => ShortcutManager.ListenForAnswer(OnShortcut, listens);

    /// <summary>The keys do what the buttons of the panel do.</summary>
    private bool OnShortcut(Shortcut shortcut)
    {
        if (!IsWindowOpen)
            return true; // it is on its way, or fades
        // On the other panels either kind of answer closes the whole screen, as their buttons do.
        // On the form, Cancel stands for "later" and the rest sends, but only while the send
        // button would.
        if (!m_formContainer.ActiveInScene)
            Close();
        else if (shortcut == Shortcut.Cancel)
            m_laterButton.Press();
        else if (m_sendButton.IsInteractable)
            OnInfosSelected?.Invoke();
        return true;
    }

    private void ShowGuidelines() => m_guidelines.Value = GameSingleton.GetText(m_guidelinesKey, GuestName);

    private bool IsBirthday(TextField input) => input == m_dayInput || input == m_monthInput || input == m_yearInput;

    private void ShowWindowOnce()
    {
        // Taken off again, or each later opening of the screen would bring up the window unasked.
        OnOpenComplete -= ShowWindowOnce;
        ShowWindow();
    }

    private void ShowWindow()
    {
        Animator!.Set(WINDOW_IS_OPEN, true);
        Listen(true);
        // E-mail, passwords and the old message are cleared at each showing; birthday and parental
        // e-mail keep what was typed.
        m_emailInput.Value = m_passwordInput.Value = m_passwordConfirmInput.Value = Text = "";
        m_nicknameInput.Value = GuestName; // what a guest is called already may stay
        ShowGuidelines();
        // An earlier sending may have left the fields locked.
        SetInputInteractable(true);
        ShowPanel(m_parentalValidationPending ? m_parentalValidationContainer : m_formContainer);
    }

    /// <summary>
    /// Leaves just the given panel active; it has to be one of the four listed, or none would be
    /// seen.
    /// </summary>
    private void ShowPanel(SceneObject panel)
    {
        foreach (var each in new[] { m_formContainer, m_successContainer, m_homeContainer, m_parentalValidationContainer })
            each.Active = each == panel;
    }
}
