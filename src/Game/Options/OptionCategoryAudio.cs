/*
 * Ties the volume sliders and the mute drop-down to the player's preferences and to the audio
 * manager. Opening the page shows the preferences and then attaches the handlers; closing it
 * detaches them. In between, each change goes to the audio manager, if there is one, and to the
 * preferences.
 */
namespace Corvane.ZEP.Options;

/// <summary>How loud everything is.</summary>
public sealed partial class OptionCategoryAudio : OptionCategory
{
    [Authored] private Slider m_generalSlider, m_musicSlider, m_soundSlider;
    [Authored] private DropDown m_muteWhenInactiveDropdown;

    protected override void Setup()
    {
        SetEntries(m_muteWhenInactiveDropdown, i18nBootKey.YES, i18nBootKey.NO);
        // A change of language refills the list while the page may be open, so the values are
        // shown again. A closed page leaves that to WhenEnabled.
        if (Working)
            ShowValues();
    }

    protected override void WhenEnabled()
    {
        // Comes before the handlers are attached, so that showing the values isn't taken for a
        // change by the player.
        ShowValues();
        m_generalSlider.Changed += OnGeneralSliderChanged;
        m_musicSlider.Changed += OnMusicSliderChanged;
        m_soundSlider.Changed += OnSoundsSliderChanged;
        m_muteWhenInactiveDropdown.Changed += OnMuteWhenInactiveDropdownChanged;
    }

    protected override void WhenDisabled()
    {
        m_generalSlider.Changed -= OnGeneralSliderChanged;
        m_musicSlider.Changed -= OnMusicSliderChanged;
        m_soundSlider.Changed -= OnSoundsSliderChanged;
        m_muteWhenInactiveDropdown.Changed -= OnMuteWhenInactiveDropdownChanged;
    }

    private void ShowValues()
    {
        m_generalSlider.Value = PlayerPreferences.MasterVolume;
        m_musicSlider.Value = PlayerPreferences.MusicVolume;
        m_soundSlider.Value = PlayerPreferences.SoundVolume;
        // The places follow the order in Setup: 0 is yes, 1 is no.
        // OnMuteWhenInactiveDropdownChanged reads them the same way, so all three must change
        // together.
        m_muteWhenInactiveDropdown.Value = PlayerPreferences.MuteWhenInactive ? 0 : 1;
    }

    private void OnGeneralSliderChanged(float value)
    {
        // Without an audio manager the choice is still kept in the preferences.
        if (ZepMain.AudioManager != null)
            ZepMain.AudioManager.MasterVolume = value;
        PlayerPreferences.MasterVolume = value;
    }

    private void OnMusicSliderChanged(float value)
    {
        if (ZepMain.AudioManager != null)
            ZepMain.AudioManager.MusicVolume = value;
        PlayerPreferences.MusicVolume = value;
    }

    private void OnSoundsSliderChanged(float value)
    {
        if (ZepMain.AudioManager != null)
            ZepMain.AudioManager.SoundVolume = value;
        PlayerPreferences.SoundVolume = value;
    }

    private void OnMuteWhenInactiveDropdownChanged(int index)
    {
        if (ZepMain.AudioManager != null)
            ZepMain.AudioManager.MuteWhenInactive = index == 0;
        PlayerPreferences.MuteWhenInactive = index == 0;
    }
}
