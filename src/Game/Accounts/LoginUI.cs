/*
 * Shows the sign-in form and passes what the player does on as events; signing in itself is left
 * to whoever listens. The owner fills it through SetServers and SetPages and unlocks it with
 * SetLoginFormInteractable, since WhenStarted locks it. Open connects the buttons, the drop-down
 * and the submit key, and Close undoes exactly that. Beside this, touches in the four corners
 * bring up the debug container, and the guest's part follows the saved nickname and the language.
 */
using Corvane.ZEP.Network;
using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Accounts;

/// <summary>The form for signing in with a regular account.</summary>
public sealed partial class LoginUI : AnimatedMenu
{
    // Corners of the screen that are touched within this time show the makers' panel.
    private const float GESTURE_SECONDS = 3;

    private const float CARD_HEIGHT = 800, CARD_HEIGHT_WITHOUT_PAGE = 660;

    [Authored] private TextField m_nameInput;
    [Authored] private TextField m_passwordInput;
    [Authored] private Toggle m_rememberPasswordToggle;
    [Authored] private Button m_connectButton;
    [Authored] private Button m_forgetButton;
    [Authored] private Button m_createButton;
    [Authored] private Button m_gotoGuestModeButton;
    [Authored] private SceneObject m_newNameHint;
    [Authored] private RectTransform m_guestCard;
    [Authored] private SceneObject m_newcomerTexts;
    [Authored] private SceneObject m_guestTexts;
    [Authored] private Text m_guestName;
    [Authored] private Text m_guestModeText;
    [Authored] private SceneObject m_guestModeContainer;
    [Authored] private Button m_introButton;
    [Authored] private SceneObject m_debugContainer;
    [Authored] private DropDown m_serverDropDown;

    /// <summary>
    /// One flag for each corner, at side + end: 0 and 1 are the left ones, 2 and 3 the right ones,
    /// the smaller Y first.
    /// </summary>
    private readonly bool[] m_touchScreen = new bool[4];
    /// <summary>
    /// Runs parallel to the options of the drop-down, whose index is used directly in this list.
    /// </summary>
    private IReadOnlyList<ServerInfo> m_serverList = [];
    private double m_firstTouchTime = -1;

    public event Action? OnConnectClick;
    public event Action? OnGotoGuestModeClick;
    public event Action? OnCreateClick;
    public event Action? OnForgetClick;
    public event Action? OnForceIntroClick;
    public event Action<ServerInfo>? OnServerSelectionChanged;

    public string Username
    {
        get => m_nameInput.Value;
        set => m_nameInput.Value = value;
    }

    public string Password
    {
        get => m_passwordInput.Value;
        set => m_passwordInput.Value = value;
    }

    public bool SavePassword
    {
        get => m_rememberPasswordToggle.IsOn;
        set => m_rememberPasswordToggle.IsOn = value;
    }

    /// <summary>He isn't on his way in already.</summary>
    public bool CanConnect => m_connectButton.IsInteractable;

    /// <summary>
    /// Needs a list with at least one server; before SetServers the list is empty and the index is
    /// out of range.
    /// </summary>
    public ServerInfo SelectedServer => m_serverList[m_serverDropDown.Value];

    /// <summary>Fills the choice of servers; a name that is gone chooses the first one.</summary>
    public void SetServers(IReadOnlyList<ServerInfo> servers, string selectedServerName)
    {
        m_serverList = servers;
        // The options are added to those already there while the list is replaced, so the indexes
        // of both agree only if the drop-down was empty before.
        m_serverDropDown.Options.AddRange(servers.Select(s => new DropDownOption { Text = s.Name }));
        // FindIndex gives -1 for an unknown name, which Max turns into 0.
        m_serverDropDown.Value = Math.Max(0, servers.ToList().FindIndex(s => s.Name == selectedServerName));
        m_serverDropDown.ShowCaption();
        m_serverDropDown.SceneObject.Active = servers.Count > 1;
    }

    /// <summary>
    /// The connect button's state is more than looks: CanConnect and the submit key read it to tell
    /// whether a sign-in may begin. The buttons for guests, new accounts and forgotten passwords
    /// stay as they are.
    /// </summary>
    public void SetLoginFormInteractable(bool value)
        => m_connectButton.Interactable = m_nameInput.Interactable = m_passwordInput.Interactable = m_rememberPasswordToggle.Interactable = m_serverDropDown.Interactable = value;

    /// <summary>Where there is no page for new accounts, a new name makes one, and says so if that is on this machine.</summary>
    public void SetPages(bool canCreate, bool canRecover, bool isHome)
    {
        m_createButton.SceneObject.Active = canCreate;
        m_guestCard.SizeDelta = m_guestCard.SizeDelta with { Y = canCreate ? CARD_HEIGHT : CARD_HEIGHT_WITHOUT_PAGE };
        m_newNameHint.Active = !canCreate && isHome;
        m_forgetButton.SceneObject.Active = canRecover;
        m_introButton.SceneObject.Active = !string.IsNullOrEmpty(ZepMain.Configuration.VideoUrl);
        ShowGuest();
    }

    public void SetDebugVisibility(bool value) => m_debugContainer.Active = value;

    public override void Open()
    {
        base.Open();
        m_connectButton.Click += Connect;
        m_forgetButton.Click += Forget;
        m_createButton.Click += Create;
        m_introButton.Click += ForceIntro;
        m_serverDropDown.Changed += SelectServer;
        ShortcutManager.Register(Shortcut.Submit, OnSubmit);
        ShowLanguages(true);
    }

    /// <summary>
    /// Without the check, closing a form that isn't open would unregister a shortcut that Open had
    /// not registered.
    /// </summary>
    public override void Close()
    {
        if (!IsOpen)
            return;
        ShowLanguages(false);
        ShortcutManager.Unregister(Shortcut.Submit, OnSubmit);
        m_serverDropDown.Changed -= SelectServer;
        m_introButton.Click -= ForceIntro;
        m_createButton.Click -= Create;
        m_forgetButton.Click -= Forget;
        m_connectButton.Click -= Connect;
        base.Close();
    }

    /// <summary>The player can go on at once with what is still missing.</summary>
    public override void OnOpenAnimationComplete()
    {
        base.OnOpenAnimationComplete();
        SelectMissing();
    }

    public void SelectMissing()
    {
        // Goes from top to bottom: no name leads to the name, a name without a password to the
        // password, and both to the connect button.
        Selectable missing = Username.Length == 0 ? m_nameInput : Password.Length == 0 ? m_passwordInput : m_connectButton;
        Focus.Selected = missing.SceneObject;
    }

    protected override void WhenStarted()
    {
        // Saved as soon as this form starts, not after a successful sign-in; SelectLoginUI sets
        // the same preference to true.
        PlayerPreferences.UseGuest = false;
        PlayerPreferences.Save();
        SetLoginFormInteractable(false);
        m_guestModeContainer.Active = CredentialProvider.GameCredentialProvider.HasGuestMode();
        m_gotoGuestModeButton.Click += GotoGuestMode;
        // The guest button's text is put together in code from the nickname, so it has to be set
        // again when the language changes.
        GameSingleton.FollowLanguage(this, ShowGuest);
    }

    protected override void EachFrame()
    {
        for (int i = 0; i < Touches.Count; i++)
        {
            // Only the beginning of a touch counts, so a finger that slides through the corners
            // doesn't set them all.
            if (!Pointers.MouseInUse && Touches.At(i).Phase == TouchPhase.Began)
                FollowGesture(Touches.At(i).Position);
        }
    }

    /// <summary>
    /// Covers a form that is destroyed without having been closed, which would leave the language
    /// list visible.
    /// </summary>
    protected override void WhenDestroyed() => ShowLanguages(false);

    private void FollowGesture(Vector2 at)
    {
        // The time runs from the first touch of an attempt, not from the latest. After a first
        // touch at 10.0, one at 12.9 still counts, while one at 13.5 clears the corners and begins
        // anew. A touch outside the corners can begin an attempt too.
        if (Clock.Real - m_firstTouchTime > GESTURE_SECONDS)
        {
            m_firstTouchTime = Clock.Real;
            Array.Clear(m_touchScreen);
        }
        // On a screen of 1920 by 1080, a touch at (1900, 50) has the shares 0.99 and 0.05, so side
        // is 2, end is 0 and corner 2 is set. The corners may be touched in any order.
        var share = at / new Vector2(Displays.Width, Displays.Height);
        int side = share.X < 0.1f ? 0 : share.X > 0.9f ? 2 : -1;
        int end = share.Y < 0.2f ? 0 : share.Y > 0.8f ? 1 : -1;
        if (side < 0 || end < 0)
            return;
        m_touchScreen[side + end] = true;
        if (m_touchScreen.All(t => t))
            SetDebugVisibility(true);
    }

    /// <summary>Whoever has played here without an account finds his name, so that nobody else takes his cards for a new start.</summary>
    private void ShowGuest()
    {
        string name = m_guestName.Value = PlayerPreferences.GuestNickname;
        m_guestTexts.Active = name.Length > 0;
        m_newcomerTexts.Active = name.Length == 0;
        m_guestModeText.Value = GameSingleton.GetText(name.Length > 0 ? i18nBootKey.SELECT_LOGIN_PLAY : i18nBootKey.LOGIN_GOTO_GUEST_MODE);
    }

    private void GotoGuestMode()
    {
        // Locked first, so that a second press can't add another handler to OnClose. The handler
        // is added before Close, so that it is there when the closing ends.
        m_gotoGuestModeButton.Interactable = false;
        OnClose += () => OnGotoGuestModeClick?.Invoke();
        Close();
    }

    private bool OnSubmit(Shortcut shortcut)
    {
        // While the form is locked the key does nothing, but true is returned all the same.
        if (m_connectButton.IsInteractable)
            Connect();
        return true;
    }

    private void Connect() => OnConnectClick?.Invoke();
    private void Forget() => OnForgetClick?.Invoke();
    private void Create() => OnCreateClick?.Invoke();
    private void ForceIntro() => OnForceIntroClick?.Invoke();
    private void SelectServer(int index) => OnServerSelectionChanged?.Invoke(m_serverList[index]);

    private static void ShowLanguages(bool value)
    {
        // This also runs while the form is being destroyed, when the singleton may be gone
        // already.
        if (GameSingleton.HasInstance && UICreator.Instance.TopUI.Is(out Bars.TopUI? topUI))
            topUI.LanguageListVisible = value;
    }
}
