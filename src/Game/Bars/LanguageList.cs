/*
 * Fills a drop-down with the supported languages and keeps it in step with the game's language
 * both ways. A player's choice goes through Choose to ChangeLanguage, and a change from elsewhere
 * comes back through ShowCurrent. That one raises m_externalChange around its own write, so that
 * Choose does not take it for a choice.
 */
namespace Corvane.ZEP.Bars;

/// <summary>Chooses the language before there is a game to open the options of.</summary>
public sealed partial class LanguageList : Component
{
    [Authored] private DropDown m_dropdown;

    private bool m_externalChange;

    protected override void WhenStarted()
    {
        if (!GameSingleton.HasInstance)
            return;
        m_dropdown.Options.AddRange(GameSingleton.Instance.SupportedLanguageList!.Languages
            .Select(l => new DropDownOption { Text = l.Name.ToUpperInvariant(), Picture = l.Flag }));
        ShowCurrent();
        m_dropdown.Changed += Choose;
        GameSingleton.Instance.OnLanguageChanged += ShowCurrent;
    }

    protected override void WhenDestroyed()
    {
        if (GameSingleton.HasInstance)
            GameSingleton.Instance.OnLanguageChanged -= ShowCurrent;
    }

    private void Choose(int index)
    {
        if (!m_externalChange)
            GameSingleton.Instance.ChangeLanguage(GameSingleton.Instance.SupportedLanguageList!.Languages[index].Code);
    }

    private void ShowCurrent()
    {
        m_externalChange = true;
        var languages = GameSingleton.Instance.SupportedLanguageList!.Languages;
        // FindIndex gives -1 for an unset or unlisted language; Max turns that into 0, the first
        // option.
        m_dropdown.Value = Math.Max(0, languages.ToList().FindIndex(l => l.Code == GameSingleton.Instance.BootLanguage?.Code));
        m_dropdown.ShowCaption();
        m_externalChange = false;
    }
}
