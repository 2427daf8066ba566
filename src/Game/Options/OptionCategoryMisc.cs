/*
 * Runs the page for the language, the intro film and the cache. ShowLanguage copies the stored
 * language code into the drop-down, on opening and whenever GameSingleton reports a change. A
 * choice by the player goes the other way: straight to GameSingleton while signing in, otherwise
 * only into the preferences, with a hint that the running language differs. Cleaning the cache
 * asks first, and a yes leads through a chain of closing screens to
 * GameSingleton.CleanCacheAndQuit.
 */
using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Options;

/// <summary>The language, the opening film, and a fresh start.</summary>
public sealed partial class OptionCategoryMisc : OptionCategory
{
    [Authored] private DropDown m_languageDropdown;
    [Authored] private SceneObject m_languageInfo;
    [Authored] private Button m_cleanCacheButton, m_displayIntroVideoButton;

    // Set while the page follows a change that was made elsewhere.
    private bool m_externalLanguageChange;

    /// <summary>
    /// The entries of the drop-down are made from this list in the same order, which lets an index
    /// stand for a language. It is empty while there is no game or no list.
    /// </summary>
    private static IReadOnlyList<SupportedLanguage> Languages
        => GameSingleton.HasInstance && GameSingleton.Instance.SupportedLanguageList.Is(out SupportedLanguageList? list) ? list.Languages : [];

    /// <summary>Also while the intro screen has the player signing in.</summary>
    private static bool IsSigningIn
        => MainStateMachine.Instance != null && !MainStateMachine.Instance.SceneObject.Below<ISignIn>().Gone();

    protected override void Setup()
    {
        m_languageDropdown.Options = [.. Languages.Select(static l => new DropDownOption { Text = l.Name.ToUpperInvariant(), Picture = l.Flag })];
        ShowLanguage();
        // Its name goes with it.
        m_displayIntroVideoButton.SceneObject.Above<OptionProperty>(inactive: true)!.SceneObject.Active = !string.IsNullOrEmpty(ZepMain.Configuration.VideoUrl);
    }

    protected override void WhenEnabled()
    {
        // The page doesn't listen while it is off, so the stored code may have changed since; it
        // is read again before the handler is attached.
        ShowLanguage();
        m_languageDropdown.Changed += OnLanguageChanged;
        m_cleanCacheButton.Click += OnCleanCacheButtonClicked;
        m_displayIntroVideoButton.Click += OnDisplayIntroVideoButtonClicked;
        if (GameSingleton.HasInstance)
            GameSingleton.Instance.OnLanguageChanged += ShowLanguage;
    }

    protected override void WhenDisabled()
    {
        m_languageDropdown.Changed -= OnLanguageChanged;
        m_cleanCacheButton.Click -= OnCleanCacheButtonClicked;
        m_displayIntroVideoButton.Click -= OnDisplayIntroVideoButtonClicked;
        // Undoes what WhenEnabled added. A handler left behind would run for a page that is off,
        // and twice after the next enabling.
        if (GameSingleton.HasInstance)
            GameSingleton.Instance.OnLanguageChanged -= ShowLanguage;
    }

    private void ShowLanguage()
    {
        // Raised just around the assignment, which may itself raise Changed. Without it,
        // OnLanguageChanged would take a language set elsewhere for a choice by the player.
        m_externalLanguageChange = true;
        m_languageDropdown.Value = Languages.ToList().FindIndex(static l => l.Code == PlayerPreferences.LastLangCode);
        m_externalLanguageChange = false;
        UpdateLanguageInfoTextVisibility();
    }

    /// <summary>While the game is running in one language and the player has chosen another.</summary>
    private void UpdateLanguageInfoTextVisibility()
        => m_languageInfo.Active = GameSingleton.HasInstance && GameSingleton.Instance.Language is { } language
            && !language.Code.Equals(PlayerPreferences.LastLangCode, StringComparison.OrdinalIgnoreCase);

    private void OnLanguageChanged(int index)
    {
        // The list is read anew at each call, so an index past its present end is dropped.
        if (m_externalLanguageChange || index >= Languages.Count)
            return;
        string code = Languages[index].Code;
        if (IsSigningIn)
        {
            GameSingleton.Instance.ChangeLanguage(code);
            return;
        }
        // The running game keeps its language here; only the preference changes. If it runs in
        // "fr" and "en" is chosen, the hint appears.
        PlayerPreferences.LastLangCode = code;
        PlayerPreferences.Save();
        UpdateLanguageInfoTextVisibility();
    }

    private void OnCleanCacheButtonClicked()
    {
        if (!GameSingleton.HasInstance)
            return;
        // The text that names the guest needs both a Home in the server's info and a stored
        // nickname; if either is missing, the general message is shown.
        var popup = PopupInfoUI.DisplayWarning(GameSingleton.GetText(i18nBootKey.OPTION_CLEAN_CACHE_POPUP_TITLE),
            GameSingleton.CurrentServerInfo?.Home != null && PlayerPreferences.GuestNickname.Length > 0
                ? GameSingleton.GetText(i18nBootKey.OPTION_CLEAN_CACHE_POPUP_GUEST, PlayerPreferences.GuestNickname)
                : GameSingleton.GetText(i18nBootKey.OPTION_CLEAN_CACHE_POPUP_MESSAGE),
            GameSingleton.GetText(i18nBootKey.OPTION_CLEAN_CACHE_POPUP_CONFIRM),
            GameSingleton.GetText(i18nBootKey.OPTION_CLEAN_CACHE_ACTION), GameSingleton.GetText(i18nBootKey.CANCEL));
        popup.About(this).SetOnNoAction(popup.Close).SetOnYesAction(() => CleanCacheAndQuit(popup));
    }

    /// <summary>One after the other: the question closes, then the options, then the game.</summary>
    private static void CleanCacheAndQuit(PopupInfoUI popup)
    {
        var options = UICreator.Instance.GetUI<OptionUI>(UIMenu.OptionUI);
        // Attached before popup.Close, so that even a close that completes at once is noticed.
        // Whether the options are open is asked only then, as waiting for a screen that is already
        // closed would never end.
        popup.OnCloseComplete += () =>
        {
            if (options == null || !options.IsOpen)
            {
                GameSingleton.CleanCacheAndQuit();
                return;
            }
            // Going through OptionUI.Close also saves the preferences before the game quits.
            options.OnCloseComplete += GameSingleton.CleanCacheAndQuit;
            options.Close();
        };
        popup.Close();
    }

    private void OnDisplayIntroVideoButtonClicked() => VideoPlayer.PlayFullScreenMovie("intro/intro");
}
