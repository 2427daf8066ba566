using Corvane.ZEP.Core.Archives;

namespace Corvane.ZEP.Screens;

/// <summary>How a pop-up looks and sounds.</summary>
public sealed partial class PopupInfoStyle
{
    [Authored]
    public Sprite? ImageSprite { get; set; }

    [Authored]
    public Colour TitleColor { get; set; } = Colour.White;

    [Authored]
    public Colour TextColor { get; set; } = Colour.White;

    [Authored]
    public float WindowAlpha { get; set; } = 1;

    [Authored]
    public bool ShowBackground { get; set; } = true;

    /// <summary>The sound event played when it opens; empty for none.</summary>
    [Authored]
    public string OpenSound { get; set; } = "";
}

/// <summary>The styles that a pop-up chooses from.</summary>
public sealed partial class PopupInfoResources : DataAsset
{
    [Authored]
    public PopupInfoStyle InGameErrorStyle { get; set; } = new();

    [Authored]
    public PopupInfoStyle StandardErrorStyle { get; set; } = new();

    [Authored]
    public PopupInfoStyle StandardSuccessStyle { get; set; } = new();
}

/// <summary>
/// The message box of the game. A press on a button only runs what its user added; the pop-up never closes itself for it. No key presses
/// what loses something, and none that was meant for what lay there before.
/// </summary>
public partial class PopupInfoUI : AnimatedMenu
{
    [Authored] private Image m_picto;
    [Authored] private SceneObject m_title;
    [Authored] private Text m_titleText;
    [Authored] private Text m_descriptionText;
    [Authored] private Text m_subjectText;
    [Authored] private Text m_subDescriptionText;
    [Authored] private Image m_blackBackground;
    [Authored] private Image m_background;
    [Authored] private RectTransform m_contentSizeFitter;
    [Authored] private SceneObject m_buttonDummy;
    [Authored] private Button m_buttonYes;
    [Authored] private Button m_buttonNo;
    [Authored] private Button m_buttonOk;
    [Authored] private Button m_buttonSure;
    [Authored] private Button m_buttonLater;
    [Authored] private Button m_buttonJoin;
    [Authored] private PopupInfoResources m_resoures;

    /// <summary>Seconds in which a key was meant for something else, if the pop-up came by itself.</summary>
    private const double READING_SECONDS = 0.5;

    // Of a note in a fight.
    private const float BELOW_EDGE = -8;

    private static PopupInfoUI? s_inGameError;

    private SceneObject? m_previousSelected;
    private bool m_listens, m_isLast;
    private double m_readable;

    /// <summary>What the submit key presses, and what is selected when it opens.</summary>
    private Button? m_default;
    private string m_openSound = "";
    private Action? m_onCancel;

    public PopupInfoResources Resources => m_resoures;

    /// <summary>The player has to answer, were it by OK: it stays until he does, or until what it asks about is over.</summary>
    public bool Asks { get; internal set; }

    /// <summary>He has been asked, and what lies below waits.</summary>
    public static bool IsWaited => UICreator.Instance.GetUI<PopupInfoUI>(UIMenu.PopupInfoUI) is var popup && popup != null && popup.Asks && popup.IsOpen;

    /// <summary>It tells why the game can't go on: nothing else is left to ask about, and others are dropped meanwhile.</summary>
    public bool IsLast
    {
        get => m_isLast;
        set
        {
            m_isLast = value;
            if (value)
                UICreator.Instance.CloseOtherPopups(this);
        }
    }

    public Vector3 ContentPos
    {
        set => m_contentSizeFitter.LocalPosition = value;
    }

    /// <summary>Something that the player only has to read: OK closes it.</summary>
    public static PopupInfoUI Tell(string? title, string? message) => CloseOnOk(DisplayAlert(title, message, GameSingleton.GetText(i18nTextKey.OK)));

    /// <summary>The same for good news.</summary>
    public static PopupInfoUI TellSuccess(string? title, string? message) => CloseOnOk(DisplaySuccess(title, message, GameSingleton.GetText(i18nTextKey.OK)));

    public static PopupInfoUI DisplayAlert(string? title, string? message, string okButton)
        => Display(p => p.SetInfoOk(title, message, "", okButton), r => r.StandardErrorStyle);

    public static PopupInfoUI DisplaySuccess(string? title, string? message, string okButton)
        => Display(p => p.SetInfoOk(title, message, "", okButton), r => r.StandardSuccessStyle);

    /// <summary>A question whose yes loses something. The keys only say no.</summary>
    public static PopupInfoUI DisplayWarning(string? title, string? message, string? subject, string leftButton, string rightButton)
        => Display(p => p.SetInfoYesNo(title, message, subject, leftButton, rightButton), r => r.StandardErrorStyle);

    /// <summary>A question whose yes loses nothing, and looks like it.</summary>
    public static PopupInfoUI DisplayQuestion(string? title, string? message, string yesButton, string noButton)
        => Display(p => p.SetInfoHarmless(p.m_buttonSure, title, message, yesButton, noButton), r => r.StandardErrorStyle);

    /// <summary>Somebody asks for the player's company. Only a press on a button answers him.</summary>
    public static PopupInfoUI DisplayInvitation(string? message, string joinButton, string laterButton, string title = "", Sprite? photo = null)
    {
        var popup = Display(p =>
        {
            p.SetInfoHarmless(p.m_buttonJoin, title, message, joinButton, laterButton);
            p.m_default = null;
        }, r => r.StandardErrorStyle);
        if (photo != null)
            popup.m_picto.Sprite = photo;
        return popup.SetOnCancelAction(popup.Close);
    }

    /// <summary>Something has failed. Both keys take the way on, not the way out.</summary>
    public static PopupInfoUI DisplayError(string? title, string? message, string retryButton, string cancelButton)
    {
        var popup = DisplayQuestion(title, message, retryButton, cancelButton);
        return popup.SetOnCancelAction(popup.m_buttonYes.Press);
    }

    /// <summary>Tells that a piece of the game couldn't be loaded, and runs until the player has said whether it is tried again.</summary>
    /// <param name="code">Of what has failed.</param>
    /// <param name="yes">Tries again.</param>
    /// <param name="no">Goes on without it.</param>
    /// <param name="way">How that is called.</param>
    public static IEnumerator AskForRetry(int code, Action yes, Action no, i18nBootKey way = i18nBootKey.CANCEL)
    {
        var popup = DisplayError(GameSingleton.GetText(i18nBootKey.TTL_ERROR), AssetBundleLoadErrorCode.GetErrorMessage(code, i18nBootKey.MSG_BNDL_ERROR),
            GameSingleton.GetText(i18nBootKey.RETRY), GameSingleton.GetText(way));
        popup.SetOnYesAction(yes).SetOnYesAction(popup.Close).SetOnNoAction(no).SetOnNoAction(popup.Close);
        while (popup != null)
            yield return null;
    }

    /// <summary>A message whose only button gives up, signs out or ends the program. No key presses it.</summary>
    public static PopupInfoUI DisplayWayOut(string? title, string? message, string button) => Display(p =>
    {
        p.SetInfoOk(title, message, "", button);
        p.m_default = null;
    }, r => r.StandardErrorStyle);

    /// <summary>Only a message, which goes by itself after seconds of game time; with 0 it stays.</summary>
    public static PopupInfoUI DisplayError(string? message, float duration)
        => Display(p => p.SetInfo("", message, ""), r => r.StandardErrorStyle, asks: false, duration);

    /// <summary>The same, while the player goes on under it: it takes neither pointer nor keys from him.</summary>
    /// <param name="message">What he is told.</param>
    /// <param name="duration">In seconds; 0 for as long as nobody closes it.</param>
    public static PopupInfoUI DisplayInGameError(string? message, float duration)
    {
        var popup = s_inGameError = Display(p => p.SetInfo("", message, ""), r => r.InGameErrorStyle, asks: false, duration);
        popup.LieAtTop();
        popup.BlockRaycasts = false;
        popup.Listen(false);
        popup.m_previousSelected = null; // he may write somewhere else when it closes
        if (popup.Get<CanvasGroup>().Is(out CanvasGroup? group))
            group.Interactable = false;
        return popup;
    }

    /// <summary>Takes away what it has told, since the player goes on.</summary>
    public static void CloseInGameError()
    {
        if (s_inGameError != null && s_inGameError.IsOpen)
            s_inGameError.Close();
        s_inGameError = null;
    }

    /// <summary>Something else wants its place.</summary>
    /// <param name="aside">How far left of the middle it lies then.</param>
    /// <param name="below">How far below the upper edge.</param>
    public static void MoveInGameError(float aside, float below)
    {
        if (s_inGameError != null)
            ((RectTransform)s_inGameError.m_background.Transform).AnchoredPosition = new(-aside, BELOW_EDGE - below);
    }

    /// <summary>A narrow slip at the upper edge, where nobody aims at anything.</summary>
    private void LieAtTop()
    {
        const float PICTURE = 110, WIDTH = 920, HEIGHT = 130, FRAME = 60;
        m_picto.Transform.Is(out RectTransform? picture);
        picture!.SizeDelta = new(PICTURE);
        var slip = m_contentSizeFitter.SceneObject.Get<LayoutSize>()!;
        (slip.MinWidth, slip.PreferredWidth, slip.MinHeight) = (WIDTH, WIDTH, HEIGHT);
        m_background.SceneObject.Get<Column>()!.Padding = new(20);
        var panel = (RectTransform)m_background.Transform;
        panel.SetWidth(WIDTH + 2 * FRAME);
        panel.AnchorMin = panel.AnchorMax = panel.Pivot = new(0.5f, 1);
        panel.AnchoredPosition = new(0, BELOW_EDGE);
    }

    public void SetInfo(string? title, string? message, string? subjectName)
    {
        m_buttonDummy.Active = false;
        SetText(m_titleText, title);
        m_title.Active = !string.IsNullOrEmpty(title);
        SetText(m_descriptionText, message);
        SetText(m_subjectText, subjectName);
    }

    public void SetInfoOk(string? title, string? message, string? subjectName, string okButtonText)
    {
        SetInfo(title, message, subjectName);
        ShowButtons(ok: true);
        m_default = m_buttonOk;
        SetCaption(m_buttonOk, okButtonText);
    }

    public void SetInfoYesNo(string? title, string? message, string? subjectName, string yesButtonText, string noButtonText)
    {
        SetInfo(title, message, subjectName);
        ShowButtons(ok: false);
        m_default = m_buttonNo;
        SetCaption(m_buttonYes, yesButtonText);
        SetCaption(m_buttonNo, noButtonText);
    }

    private void SetInfoHarmless(Button yes, string? title, string? message, string yesText, string noText)
    {
        m_buttonYes.SceneObject.Active = m_buttonNo.SceneObject.Active = false;
        (m_buttonYes, m_buttonNo) = (yes, m_buttonLater);
        SetInfoYesNo(title, message, "", yesText, noText);
        m_default = yes;
    }

    public void SetDescriptionText(string? message) => SetText(m_descriptionText, message);

    public void SetSubDescriptionText(string? message) => SetText(m_subDescriptionText, message);

    public PopupInfoUI SetOnYesAction(Action action) => AddTo(m_buttonYes, action);

    public PopupInfoUI SetOnNoAction(Action action) => AddTo(m_buttonNo, action);

    public PopupInfoUI SetOnOkAction(Action action) => AddTo(m_buttonOk, action);

    /// <summary>What the cancel key does where No would lose something; else it presses No, or the only button.</summary>
    public PopupInfoUI SetOnCancelAction(Action action)
    {
        m_onCancel = action;
        return this;
    }

    /// <summary>Closes when somebody is gone, or is left, whom it asks about.</summary>
    public PopupInfoUI About(Component owner)
    {
        Showing.CloseWithOwner(owner, this);
        owner.AtEnd(() =>
        {
            if (this != null)
                Close();
        });
        return this;
    }

    public void ApplyStyle(PopupInfoStyle style)
    {
        m_picto.Sprite = style.ImageSprite;
        m_titleText.Colour = style.TitleColor;
        m_descriptionText.Colour = m_subDescriptionText.Colour = style.TextColor;
        m_background.Colour = m_background.Colour.WithAlpha(style.WindowAlpha);
        m_blackBackground.SceneObject.Active = style.ShowBackground;
        m_openSound = style.OpenSound;
    }

    public override void Open()
    {
        // Whoever writes goes on writing.
        if (!Focus.Editing)
        {
            m_previousSelected = Focus.Selected;
            if (m_default != null && m_default.SceneObject.ActiveInScene)
                Focus.Selected = m_default.SceneObject;
        }
        bool isAskedFor = InputUtility.GetPointerUp || Keys.Down(Key.Return) || Keys.Down(Key.KeypadEnter) || Keys.Down(Key.Escape);
        m_readable = isAskedFor ? 0 : Clock.Real + READING_SECONDS;
        Listen(true);
        if (m_openSound.Length > 0 && ZepMain.AudioManager != null)
            ZepMain.AudioManager.PlayAsset(m_openSound, null, oneShot: true);
        base.Open();
    }

    public override void Close()
    {
        if (IsOpen && m_previousSelected != null && !Focus.Editing)
            Focus.Selected = m_previousSelected;
        base.Close();
    }

    protected override void WhenCreated()
    {
        base.WhenCreated();
        OnClose += () => Listen(false); // also when it goes without its animation
    }

    /// <summary>Closes by itself after seconds of game time.</summary>
    public void WaitAndClose(float duration) => Run(CloseAfter(duration));

    private static PopupInfoUI Display(Action<PopupInfoUI> fill, Func<PopupInfoResources, PopupInfoStyle> style, bool asks = true, float duration = 0)
    {
        var popup = UICreator.Instance.CreatePopupInfo(asks);
        fill(popup);
        popup.ApplyStyle(style(popup.Resources));
        popup.Open();
        if (duration > 0 && popup.SceneObject.ActiveInScene)
            popup.WaitAndClose(duration);
        return popup;
    }

    private static PopupInfoUI CloseOnOk(PopupInfoUI popup) => popup.SetOnOkAction(popup.Close);

    private IEnumerator CloseAfter(float duration)
    {
        yield return Waitable.Seconds(duration);
        Close();
    }

    private void Listen(bool listens)
    {
        if (m_listens == listens)
            return;
        m_listens = listens;
        ShortcutManager.ListenForAnswer(OnShortcut, listens);
    }

    private bool OnShortcut(Shortcut shortcut)
    {
        if (!HasFinishedOpening || Clock.Real < m_readable)
            return true;
        switch (shortcut)
        {
            case Shortcut.Submit:
                PressIfShown(m_default);
                return true;
            case Shortcut.Cancel:
                if (m_onCancel != null)
                    m_onCancel();
                else
                    PressIfShown(m_buttonOk.SceneObject.Active ? m_default : m_buttonNo);
                return true;
            default:
                return false;
        }
    }

    private static void PressIfShown(Button? button)
    {
        if (button != null && button.SceneObject.ActiveInScene)
            button.Press();
    }

    private void ShowButtons(bool ok)
    {
        m_descriptionText.SceneObject.Active = true;
        m_buttonDummy.Active = true;
        m_buttonOk.SceneObject.Active = ok;
        m_buttonYes.SceneObject.Active = m_buttonNo.SceneObject.Active = !ok;
    }

    private PopupInfoUI AddTo(Button button, Action action)
    {
        button.Click += action;
        return this;
    }

    private static void SetText(Text text, string? value)
    {
        text.Value = value ?? "";
        text.SceneObject.Active = !string.IsNullOrEmpty(value);
    }

    private static void SetCaption(Button button, string text)
    {
        if (button.SceneObject.Below<Text>(inactive: true).Is(out Text? caption))
            caption.Value = text;
    }
}
