/*
 * Lets the player set full screen, shape, size, vertical sync and quality, and keeps the controls
 * in step with the real screen. WhenEnabled notes the screen's state, fills the lists, attaches
 * the handlers and starts CheckForExternalChange, which compares that state with the screen frame
 * by frame. Picking a shape or size only updates lists and buttons; the apply and default buttons
 * call Displays.Set, and the watcher then sees the new size and rebuilds the lists. The other
 * drop-downs act as soon as they change.
 */
namespace Corvane.ZEP.Options;

/// <summary>The size of the picture, and how often and how well it is drawn. It follows what is changed elsewhere, too.</summary>
public sealed partial class OptionCategoryDisplay : OptionCategory
{
    [Authored] private DropDown m_fullscreenDropdown, m_ratioDropdown, m_resolutionDropdown;
    [Authored] private Button m_applyResolutionButton, m_defaultResolutionButton;
    [Authored] private DropDown m_vsyncDropdown, m_qualityDropdown;

    // The screen as the page last saw it.
    private bool m_isFullscreen;
    private int m_currentWidth, m_currentHeight, m_currentDisplayIndex;

    // The shape whose sizes are listed.
    private int m_currentRatioIndex = -1;

    // Places in the drop-downs: what the monitor is made for, and what is in use.
    private int m_defaultRatioListIndex, m_defaultResolutionListIndex, m_currentRatioListIndex, m_currentResolutionListIndex;
    private Routine m_watching;

    /// <summary>
    /// Shapes and sizes are listed as bare numbers, so a change of language needs no refill of
    /// those two lists.
    /// </summary>
    protected override void Setup()
    {
        SetEntries(m_fullscreenDropdown, i18nBootKey.YES, i18nBootKey.NO);
        FillVSyncList();
        FillQualityList();
    }

    protected override void WhenEnabled()
    {
        // The monitor and the full screen state must be noted before the lists are built:
        // OfferedSizes reads the one, the default button the other.
        m_currentDisplayIndex = Displays.Monitor;
        (m_currentWidth, m_currentHeight) = (Displays.Width, Displays.Height);
        m_isFullscreen = Displays.FullScreen;
        m_fullscreenDropdown.Value = m_isFullscreen ? 0 : 1;
        InitializeRatioAndResolutionLists();
        FillVSyncList();
        // FillVSyncList has just selected the stored preference. What is in force replaces it,
        // since the two can differ while VSyncOverriden is set.
        m_vsyncDropdown.Value = Displays.VSync;
        FillQualityList();
        m_fullscreenDropdown.Changed += OnFullscreenDropdownChanged;
        m_ratioDropdown.Changed += OnRatioDropdownChanged;
        m_resolutionDropdown.Changed += OnResolutionDropdownChanged;
        m_vsyncDropdown.Changed += OnVSyncDropdownChanged;
        m_qualityDropdown.Changed += OnQualityDropdownChanged;
        m_defaultResolutionButton.Click += OnDefaultResolutionButtonClicked;
        m_applyResolutionButton.Click += OnApplyResolutionButtonClicked;
        m_watching = Run(CheckForExternalChange());
    }

    protected override void WhenDisabled()
    {
        m_watching.Stop();
        m_fullscreenDropdown.Changed -= OnFullscreenDropdownChanged;
        m_ratioDropdown.Changed -= OnRatioDropdownChanged;
        m_resolutionDropdown.Changed -= OnResolutionDropdownChanged;
        m_vsyncDropdown.Changed -= OnVSyncDropdownChanged;
        m_qualityDropdown.Changed -= OnQualityDropdownChanged;
        m_defaultResolutionButton.Click -= OnDefaultResolutionButtonClicked;
        m_applyResolutionButton.Click -= OnApplyResolutionButtonClicked;
    }

    /// <summary>What the monitor can show in a supported shape, and what the window has now, each size once. Some monitors know only
    /// their own size, but a window always finds a smaller one.</summary>
    private List<DisplayMode> OfferedSizes()
    {
        var native = ExtractDisplayResolution(m_currentDisplayIndex);
        var now = new DisplayMode(Displays.Width, Displays.Height);
        // The present size is added whatever its shape, so the list is never empty. In a window,
        // WindowFor adds one more: if 1920x1080 is the monitor's only mode, that is 1440x810,
        // three quarters of each side. The order by width, then height, lets the callers take the
        // last entry as the widest.
        return [.. Displays.Modes.Where(m => m.Width <= native.Width && m.Height <= native.Height && RatioOf(m) >= 0)
            .Append(now).Append(Displays.FullScreen ? now : WindowFor(Displays.Modes, native, native))
            .Distinct().OrderBy(static m => (m.Width, m.Height))];
    }

    private void InitializeRatioAndResolutionLists()
    {
        var offered = OfferedSizes();
        // ShapeOf gives the nearest shape even where RatioOf gives -1, so any window has a place
        // in the list: 1000x1000 counts as 5:4. UpdateResolutionList needs this index, so it is
        // set first.
        m_currentRatioIndex = ShapeOf(new(Displays.Width, Displays.Height));
        UpdateResolutionList();
        m_currentResolutionListIndex = m_resolutionDropdown.Value;

        // Only shapes that occur are listed, so a place in the drop-down is not an index into
        // SupportedRatios: with just 16:9 (2) and 4:3 (4) on offer, the places are 0 and 1.
        var ratios = offered.Select(ShapeOf).Distinct().Order().ToList();
        SetEntries(m_ratioDropdown, ratios.Select(static r => SupportedRatioNames[r]));
        m_ratioDropdown.Value = ratios.IndexOf(m_currentRatioIndex) is >= 0 and var place ? place : ratios.Count - 1;
        m_currentRatioListIndex = m_ratioDropdown.Value;
        var native = ExtractDisplayResolution(m_currentDisplayIndex);
        AdaptResolution(Displays.Modes, native, native, out _, out int nativeRatio);
        if (ratios.Contains(nativeRatio))
            m_defaultRatioListIndex = ratios.IndexOf(nativeRatio);
        // UpdateResolutionList has already updated the buttons, but before the places of the
        // shapes were known, so it is done again.
        UpdateButtons();
    }

    /// <summary>Lists the sizes of the chosen shape.</summary>
    private void UpdateResolutionList()
    {
        var sizes = OfferedSizes().FindAll(m => ShapeOf(m) == m_currentRatioIndex);
        SetEntries(m_resolutionDropdown, sizes.Select(static s => string.Create(CultureInfo.InvariantCulture, $"{s.Width}x{s.Height}")));
        // Selects the size in use, or the widest one if that has another shape. At 1920x1080,
        // choosing 4:3 with 1024x768 and 1400x1050 on offer selects 1400x1050.
        m_resolutionDropdown.Value = sizes.IndexOf(new(Displays.Width, Displays.Height)) is >= 0 and var place ? place : sizes.Count - 1;
        var native = ExtractDisplayResolution(m_currentDisplayIndex);
        AdaptResolution(Displays.Modes, native, native, out var usual, out _);
        m_defaultResolutionListIndex = sizes.IndexOf(usual); // none among those of another shape
        UpdateButtons();
    }

    private void UpdateButtons()
    {
        UpdateDefaultResolutionButton();
        UpdateApplyResolutionButton();
    }

    /// <summary>
    /// Only for full screen, and only while the selection differs from the monitor's usual shape or
    /// size.
    /// </summary>
    private void UpdateDefaultResolutionButton() => m_defaultResolutionButton.Interactable = m_isFullscreen
        && (m_ratioDropdown.Value != m_defaultRatioListIndex || m_resolutionDropdown.Value != m_defaultResolutionListIndex);

    /// <summary>
    /// The shape has to be compared as well: place 0 of another shape's list is a different size
    /// from place 0 of this one.
    /// </summary>
    private void UpdateApplyResolutionButton() => m_applyResolutionButton.Interactable
        = m_ratioDropdown.Value != m_currentRatioListIndex || m_resolutionDropdown.Value != m_currentResolutionListIndex;

    private void FillVSyncList()
    {
        // Half the rate is rounded first and then doubled, so the two labels always stand two to
        // one: a rate of 59.94 would give 60 and 30.
        int half = (int)MathF.Round(Displays.RefreshRate * 0.5f);
        SetEntries(m_vsyncDropdown, GameSingleton.GetText(i18nBootKey.OPTION_VSYNC_0), GameSingleton.GetText(i18nBootKey.OPTION_VSYNC_1, 2 * half),
            GameSingleton.GetText(i18nBootKey.OPTION_VSYNC_1, half));
        m_vsyncDropdown.Value = PlayerPreferences.VSyncCount;
    }

    private void FillQualityList()
    {
        SetEntries(m_qualityDropdown, i18nBootKey.OPTION_QUALITY_0, i18nBootKey.OPTION_QUALITY_1);
        // The place itself is the quality level, so the entries must stay in the order of the
        // levels.
        m_qualityDropdown.Value = Displays.Quality;
    }

    private void OnFullscreenDropdownChanged(int index)
    {
        // True when the choice matches the state last seen. The watcher updates m_isFullscreen
        // before it sets the drop-down, so its own update asks for nothing here.
        if (index == 0 == m_isFullscreen)
            return;
        ChangeFullscreen(index == 0);
        m_fullscreenDropdown.Value = Displays.FullScreen ? 0 : 1; // the window system may refuse
    }

    private static void ChangeFullscreen(bool wanted)
    {
        var native = ExtractDisplayResolution(Displays.Monitor);
        var size = Displays.LastWindow is { Width: > 0 } before ? before : WindowFor(Displays.Modes, native, new(Displays.Width, Displays.Height));
        // For a window, the size found above is used. For full screen, AdaptResolution overwrites
        // it with one that suits the monitor, and if there is none the screen stays as it is.
        if (!wanted || AdaptResolution(Displays.Modes, native, native, out size, out _))
            Displays.Set(size.Width, size.Height, wanted);
    }

    private void OnRatioDropdownChanged(int index)
    {
        if (index >= m_ratioDropdown.Options.Count)
            return; // the monitor has gone
        // The name leads back from the place in the shortened list to the index in
        // SupportedRatios.
        m_currentRatioIndex = SupportedRatioNames.ToList().IndexOf(m_ratioDropdown.Options[index].Text);
        UpdateResolutionList();
    }

    private void OnResolutionDropdownChanged(int index) => UpdateButtons();

    private void OnApplyResolutionButtonClicked()
    {
        // Reads back the text that UpdateResolutionList wrote, such as 1920x1080, so the two
        // formats must match.
        int[] size = [.. m_resolutionDropdown.Options[m_resolutionDropdown.Value].Text.Split('x').Select(static n => int.Parse(n, CultureInfo.InvariantCulture))];
        Displays.Set(size[0], size[1], Displays.FullScreen);
    }

    private void OnDefaultResolutionButtonClicked()
    {
        var native = ExtractDisplayResolution(m_currentDisplayIndex);
        if (!AdaptResolution(Displays.Modes, native, native, out var size, out _))
            return;
        // At an unchanged size the watcher would see nothing to do, so the selection is put back
        // here.
        if (size == new DisplayMode(Displays.Width, Displays.Height))
            InitializeRatioAndResolutionLists();
        else
            Displays.Set(size.Width, size.Height, full: true);
    }

    private void OnVSyncDropdownChanged(int index)
    {
        // While overridden, the choice is only stored and the screen keeps its setting.
        if (!PlayerPreferences.VSyncOverriden)
            Displays.VSync = index;
        PlayerPreferences.VSyncCount = index;
    }

    private void OnQualityDropdownChanged(int index)
    {
        if (index == Displays.Quality)
            return;
        Displays.Quality = index;
        PlayerPreferences.UpdateQualitySettings();
    }

    /// <summary>The window system, other monitors and this page change the screen alike.</summary>
    private IEnumerator CheckForExternalChange()
    {
        while (Working)
        {
            yield return Waitable.EndOfFrame;
            bool isOther = Displays.Monitor != m_currentDisplayIndex;
            if (isOther)
            {
                m_currentDisplayIndex = Displays.Monitor;
                // The labels name the refresh rate, which may differ on the new monitor.
                FillVSyncList();
                if (Displays.FullScreen != m_isFullscreen)
                {
                    ChangeFullscreen(Displays.FullScreen); // with the new monitor's size
                    // m_isFullscreen is still the old value, so if the mode still differs in the
                    // next frame, the branch below takes it over and the lists are rebuilt.
                    continue;
                }
            }
            if (Displays.FullScreen != m_isFullscreen)
            {
                isOther = true;
                m_isFullscreen = Displays.FullScreen;
                m_fullscreenDropdown.Value = m_isFullscreen ? 0 : 1;
            }
            // Another monitor or mode rebuilds the lists even at the same size, because the sizes
            // on offer and the defaults depend on them.
            if (!isOther && Displays.Width == m_currentWidth && Displays.Height == m_currentHeight)
                continue;
            (m_currentWidth, m_currentHeight) = (Displays.Width, Displays.Height);
            InitializeRatioAndResolutionLists();
        }
    }
}
