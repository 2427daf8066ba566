using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Accounts;

/// <summary>Turns a guest's account, or one of an outside platform, into an account of its own.</summary>
public sealed class ValidateGuest
{
    private const int SHORTEST_NICKNAME = 3, LONGEST_NICKNAME = 29;

    private static readonly string[] s_dayForms = ["yyyyMMdd", "dd.MM.yyyy", "dd/MM/yyyy", "dd-MM-yyyy"];

    private ValidateGuestUI? m_ui;
    private ValidateGuestFrame? m_frame;
    private DateOnly m_birthdayLimit;

    // None while what is typed is no date.
    private DateOnly? m_birthday;
    private bool m_success;

    private event Action<bool>? OnCloseComplete;

    public bool HasFinishedOpening => m_ui != null && m_ui.HasFinishedOpening;

    /// <summary>The server did not let the guest begin; another try needs a new form.</summary>
    public bool HasFailed { get; private set; }

    private bool IsMinor => m_birthday > m_birthdayLimit;

    public void Execute(bool steam, bool withButton, bool withLaterButton, bool parentalValidationPending, Action<bool>? onClose)
    {
        m_ui = UICreator.Instance.CreateUI<ValidateGuestUI>(UIMenu.ValidateGuestUI, duplicated: false, CanvasLevel.Middle);
        if (m_ui == null)
            return;
        m_ui.Init(steam, withButton, withLaterButton, parentalValidationPending);
        m_ui.OnFormChanged += CheckValidity;
        m_ui.OnBirthdayChanged += ReadBirthday;
        m_ui.OnInfosSelected += () => m_frame!.SendValidateGuestCmd(m_birthday, IsMinor ? m_ui.ParentalEmail : null);
        m_ui.Open();
        OnCloseComplete += onClose;
        m_ui.OnCloseComplete += TellClosed;
        m_ui.OnCloseWindow += TellClosed;
        m_frame = new(ZepMain.Connection!, m_ui, steam);
        m_frame.OnInitSuccess += TakeBirthdayLimit;
        m_frame.OnInitError += TellInitError;
        m_frame.OnSuccess += () =>
        {
            m_success = true;
            m_ui.ShowSuccess();
        };
        m_frame.OnParentalPending += () =>
        {
            m_success = true;
            m_ui.ShowParentalValidation();
        };
        m_frame.SendInitMessage();
    }

    /// <summary>Another session enciphers in its own way.</summary>
    public void Renew() => m_frame?.SendInitMessage();

    public void OpenWindow()
    {
        if (m_ui == null)
            return;
        m_ui.Transform.Index = int.MaxValue; // above what has opened since it was made, such as new quests
        m_ui.OpenWindow();
    }

    public void CloseWindow()
    {
        if (m_ui != null && m_ui.IsWindowOpen)
            m_ui.CloseWindow();
    }

    public IEnumerator Dispose(bool transition)
    {
        m_frame?.Dispose();
        m_frame = null;
        OnCloseComplete = null;
        if (m_ui == null)
            yield break;
        if (transition)
            yield return m_ui.CloseCoroutine();
        if (m_ui == null)
            yield break;
        UICreator.Instance.UnloadUI(m_ui);
        m_ui.SceneObject.Destroy(); // another one may have taken its place
    }

    private void TellClosed() => OnCloseComplete?.Invoke(m_success);

    private void TellInitError()
    {
        HasFailed = true;
        m_ui!.Close();
        var alert = PopupInfoUI.DisplayAlert("", GameSingleton.GetText(i18nBootKey.VALIDATE_GUEST_INIT_ERROR), GameSingleton.GetText(i18nBootKey.OK));
        alert.SetOnOkAction(alert.Close);
    }

    /// <summary>Without a readable date every birthday is taken for a minor's.</summary>
    private void TakeBirthdayLimit(string text)
    {
        if (ReadDay(text, GameSingleton.Instance.BootLanguage!.Culture) is { } limit)
            m_birthdayLimit = limit;
        else
            EngineLog.Warning($"Unable to parse date {text}");
        ReadBirthday();
    }

    /// <summary>Servers write it as they like. The day comes before the month where both would do.</summary>
    internal static DateOnly? ReadDay(string text, CultureInfo culture)
    {
        if (DateOnly.TryParseExact(text, s_dayForms, CultureInfo.InvariantCulture, DateTimeStyles.AllowWhiteSpaces, out var day))
            return day;
        // The day that is written, whatever its time zone.
        return DateTimeOffset.TryParse(text, culture, out var time) || DateTimeOffset.TryParse(text, CultureInfo.InvariantCulture, out time)
            ? DateOnly.FromDateTime(time.DateTime)
            : null;
    }

    private void ReadBirthday()
    {
        m_birthday = FindDate(Number(m_ui!.Year), Number(m_ui.Month), Number(m_ui.Day));
        m_ui.SetParentalEmailActive(IsMinor);
        CheckValidity();
    }

    private static int Number(string text) => int.TryParse(text, CultureInfo.InvariantCulture, out int number) ? number : 0;

    private static DateOnly? FindDate(int year, int month, int day)
        => year is >= 1 and <= 9999 && month is >= 1 and <= 12 && day >= 1 && day <= DateTime.DaysInMonth(year, month) ? new(year, month, day) : null;

    /// <summary>The form can't be sent before the server has said how to encipher it.</summary>
    private void CheckValidity()
    {
        m_ui!.Text = FindMistake() is { } mistake ? GameSingleton.GetText(mistake) : "";
        m_ui.SetButtonInteractable(m_frame is { IsReady: true }
            && m_ui.Email.Length > 0
            && m_ui.Password.Length > 0 && m_ui.Password == m_ui.PasswordConfirm
            && HasNickname
            && m_birthday != null
            && (!IsMinor || m_ui.ParentalEmail.Length > 0));
    }

    private bool HasNickname => m_ui!.Nickname.Length is >= SHORTEST_NICKNAME and <= LONGEST_NICKNAME;

    /// <summary>Of what has been written, not of what is still to come: nobody is corrected in the middle of a word.</summary>
    private i18nBootKey? FindMistake()
    {
        if (m_ui!.PasswordConfirm.Length >= m_ui.Password.Length && m_ui.Password != m_ui.PasswordConfirm)
            return i18nBootKey.VALIDATE_GUEST_DIFFERENT;
        if (m_birthday == null && m_ui.Day.Length > 0 && m_ui.Month.Length > 0 && m_ui.Year.Length == 4)
            return i18nBootKey.VALIDATE_GUEST_NO_DAY;
        return !HasNickname && m_ui.Nickname.Length > 0 && m_ui.Email.Length > 0 ? i18nBootKey.VALIDATE_GUEST_NICKNAME : null;
    }
}
