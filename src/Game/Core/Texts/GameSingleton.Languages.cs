using Corvane.ZEP.Core.Archives;

namespace Corvane.ZEP;

public partial class GameSingleton
{
    // In the language's archive.
    private const string TEXTS = "Data.txt";

    private i18nFormatProvider m_i18nFormatter = new("");
    private Routine m_mainLanguageChangeCoroutine;

    /// <summary>All texts are in another language; labels with a translator have followed already.</summary>
    public event Action? OnLanguageChanged;

    public SupportedLanguageList? SupportedLanguageList { get; private set; }

    /// <summary>The texts that are there from the first frame on.</summary>
    public LanguageData? BootLanguage { get; private set; }

    /// <summary>All other texts; null until the game data is loaded.</summary>
    public LanguageData? Language { get; private set; }

    public static string GetText(i18nTextKey key, params ReadOnlySpan<object?> args) => GetText(key.ToString(), args);

    public static string GetText(i18nBootKey key, params ReadOnlySpan<object?> args) => GetBootText(key.ToString(), args);

    /// <summary>A text with its arguments put in; see <see cref="i18nFormatProvider"/>.</summary>
    public static string GetText(string key, params ReadOnlySpan<object?> args)
        => HasInstance && Instance.Language is { } language ? Instance.Format(language, key, args) : "No language selected";

    /// <summary>A name that may be the key of a text; any other is shown as it is.</summary>
    public static string GetTextOrSelf(string name)
        => HasInstance && Instance.Language is { } language && language.ContainsKey(name) ? GetText(name) : name;

    public static string GetBootText(string key, params ReadOnlySpan<object?> args)
        => HasInstance && Instance.BootLanguage is { } language ? Instance.Format(language, key, args) : "No boot language selected";

    /// <summary>A picture of the current language.</summary>
    public static T? I18nLoad<T>(i18nImageKey key) where T : EngineObject
        => Instance.Language is { } language
            ? AssetBundleManager.LoadAssetImmediate<T>(AssetBundleUtility.GetLanguageBundleName(language.Code), key.ToString())
            : null;

    public static T? I18nBootLoad<T>(i18nBootImageKey key) where T : EngineObject
        => Instance.BootLanguage is { } language ? Content.Builtin<T>($"i18n/{language.Code}/Assets/{key}") : null;

    /// <summary>Somebody shows texts that no translator knows, and writes them anew in each language as long as he is there.</summary>
    public static void FollowLanguage(Component who, Action translate)
    {
        var game = Instance;
        game.OnLanguageChanged += translate;
        who.AtEnd(() => game.OnLanguageChanged -= translate);
    }

    /// <summary>Speaks another language from now on, and remembers it. Unknown languages change nothing.</summary>
    public void ChangeLanguage(string code)
    {
        if (string.Equals(BootLanguage?.Code, code, StringComparison.OrdinalIgnoreCase) || !LoadBootLanguage(code))
            return;
        PlayerPreferences.LastLangCode = code;
        PlayerPreferences.Save();
        foreach (var translator in Scene.All<BootTextTranslator>())
            translator.Refresh();
        m_mainLanguageChangeCoroutine.Stop();
        if (Language == null)
            OnLanguageChanged?.Invoke();
        else
            m_mainLanguageChangeCoroutine = Run(ChangeMainLanguage(code));
    }

    private string Format(LanguageData language, string key, ReadOnlySpan<object?> args)
    {
        string text = language.GetText(key, logIfEmpty: true);
        try
        {
            return string.Format(m_i18nFormatter, text, args);
        }
        catch (FormatException e)
        {
            EngineLog.Error($"[FormatException] on key: {key}", e);
            return text;
        }
    }

    /// <summary>The player's language, or the system's.</summary>
    private void InitializeLanguage()
    {
        SupportedLanguageList = Content.Builtin<SupportedLanguageList>("i18n/SupportedLanguageList");
        if (LoadBootLanguage(PlayerPreferences.LastLangCode) || !PlayerPreferences.NotifyBadLanguageCode())
            return;
        if (!LoadBootLanguage(PlayerPreferences.LastLangCode))
            EngineLog.Error($"[GameSingleton] Could not set '{PlayerPreferences.LastLangCode}' as boot language.");
    }

    private bool LoadBootLanguage(string code)
    {
        if (FindLanguage(code) is not { } language)
            return false;
        var texts = Content.Builtin<TextAsset>($"i18n/{code}/Boot.txt");
        if (texts == null)
            return false;
        m_i18nFormatter = SupportedLanguageList!.GetFormatter(code);
        BootLanguage = new(language, texts.Text);
        return true;
    }

    private SupportedLanguage? FindLanguage(string code)
        => SupportedLanguageList == null ? null : SupportedLanguageList.Languages.FirstOrDefault(l => l.Code == code);

    /// <summary>Ends when all texts are in the language that the player has chosen last.</summary>
    internal IEnumerator FollowBootLanguage()
    {
        while (m_mainLanguageChangeCoroutine.Running)
            yield return null;
        if (Language!.Code != BootLanguage!.Code)
            yield return ChangeMainLanguage(BootLanguage.Code);
    }

    /// <summary>The old texts stay until the new ones are there; if they can't be had, all goes back to the old language.</summary>
    private IEnumerator ChangeMainLanguage(string code)
    {
        string old = Language!.Code;
        if (old != code)
        {
            yield return LoadMainLanguage(code);
            if (Language.Code != code)
            {
                EngineLog.Error($"[ChangeMainLanguage] '{code}' can't be loaded; back to '{old}'.");
                ChangeLanguage(old);
                yield break;
            }
            AssetBundleManager.Unload(AssetBundleUtility.GetLanguageBundleName(old), destroyTaken: false, unloadDependencies: true);
        }
        foreach (var translator in Scene.All<TextTranslator>())
            translator.Refresh();
        foreach (var translator in Scene.All<SpriteTranslator>())
            translator.Refresh();
        OnLanguageChanged?.Invoke();
    }

    /// <summary>Holds the language's archive and takes its texts; on a failure, or when stopped, all stays as it was.</summary>
    internal IEnumerator LoadMainLanguage(string code)
    {
        string name = AssetBundleUtility.GetLanguageBundleName(code);
        var archive = AssetBundleManager.Load(name, loadDependencies: true);
        bool isTaken = false;
        try
        {
            yield return archive;
            if (archive.Error != null)
                yield break;
            var request = AssetBundleManager.Request<TextAsset>(name, TEXTS);
            yield return request;
            var texts = request.GetAsset<TextAsset>();
            if (texts == null)
            {
                EngineLog.Error($"The texts of '{code}' can't be loaded: {request.Error}");
                yield break;
            }
            Language = new(FindLanguage(code)!, texts.Text);
            AssetBundleManager.SetLanguageVariant(code);
            isTaken = true;
        }
        finally
        {
            if (!isTaken && archive.Error == null)
                AssetBundleManager.Unload(name, destroyTaken: false, unloadDependencies: true);
        }
    }
}
