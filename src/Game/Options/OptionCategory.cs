/*
 * Holds what the pages of settings share: their fading, the hiding of unsupported properties and
 * the filling of drop-downs. On creation a page runs its own Setup and subscribes it to the
 * language change until it is destroyed. Initialize is not part of that path and has to be called
 * from outside.
 */
namespace Corvane.ZEP.Options;

/// <summary>A page of settings.</summary>
public abstract partial class OptionCategory : Component
{
    [Authored] private CanvasGroup m_canvasGroup;
    [Authored] private LineGroup m_layoutGroup;
    [Authored] private List<OptionProperty> m_properties;

    public float Alpha
    {
        get => m_canvasGroup.Alpha;
        set => m_canvasGroup.Alpha = value;
    }

    /// <summary>Hides what this machine can't do, and switches itself off when nothing is left.</summary>
    public virtual void Initialize()
    {
        foreach (var property in m_properties)
        {
            if (!property.Supported)
                property.SceneObject.Active = false;
        }
        // An empty list counts as nothing supported, too, so such a page also switches itself off.
        if (!m_properties.Exists(static p => p.Supported))
            Enabled = false;
        // Multiplies the spacing already there, so a second call would turn 10 into 40 instead of
        // 20.
        if (PlayerPreferences.UseMobileUI)
            m_layoutGroup.Spacing *= 2;
    }

    /// <summary>Writes the texts into the controls; also after each change of language.</summary>
    protected abstract void Setup();

    protected override void WhenCreated()
    {
        Setup();
        if (GameSingleton.HasInstance)
            GameSingleton.Instance.OnLanguageChanged += Setup;
    }

    protected override void WhenDestroyed()
    {
        if (GameSingleton.HasInstance)
            GameSingleton.Instance.OnLanguageChanged -= Setup;
    }

    private protected static void SetEntries(DropDown dropdown, params IEnumerable<string> entries)
    {
        dropdown.Options = [.. entries.Select(static text => new DropDownOption { Text = text })];
        dropdown.ShowCaption();
    }

    private protected static void SetEntries(DropDown dropdown, params IEnumerable<i18nBootKey> entries)
        => SetEntries(dropdown, entries.Select(static key => GameSingleton.GetText(key)));
}
