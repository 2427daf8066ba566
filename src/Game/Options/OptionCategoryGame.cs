/*
 * Ties three drop-downs to the stored preferences for playground tooltips, card tooltips and
 * spectators. Setup fills in the entries, ShowValues copies the preferences into the fields, and
 * the handlers attached in WhenEnabled write each choice back. A new spectator mode also goes to
 * the server, first as a kick of the watchers, then as whether they may see all. The index of an
 * entry is all that passes between field and preference, so the order of the entries carries their
 * meaning.
 */
using Corvane.ZEP.Games.GamesSpectatorPublicProtocol;
using Corvane.ZEP.Network;
using static Corvane.ZEP.PlayerPreferences;

namespace Corvane.ZEP.Options;

/// <summary>What is explained during a fight, and who may watch it.</summary>
public sealed partial class OptionCategoryGame : OptionCategory
{
    // By entry.
    private static readonly SpectatorMode[] s_spectatorModes =
        [SpectatorMode.SPECTATOR_ENABLED, SpectatorMode.SPECTATOR_ENABLED_BUT_HIDE_CARD_AND_OVRIN, SpectatorMode.SPECTATOR_DISABLED];

    [Authored] private DropDown m_playgroundTooltipDropdown, m_cardTooltipDropdown, m_spectatorDropdown;

    /// <summary>An unknown mode counts as none allowed.</summary>
    public static int GetIndexBySpectatorMode(SpectatorMode mode)
        => Array.IndexOf(s_spectatorModes, mode) is >= 0 and var index ? index : s_spectatorModes.Length - 1;

    /// <summary>
    /// Undoes GetIndexBySpectatorMode for 0 to 2. An index outside, such as -1 or 3, gives
    /// SPECTATOR_DISABLED, so a bad one lets nobody watch.
    /// </summary>
    public static SpectatorMode GetSpectatorModeByIndex(int index) 
        => index >= 0 && index < s_spectatorModes.Length ? s_spectatorModes[index] : SpectatorMode.SPECTATOR_DISABLED;

    protected override void Setup()
    {
        SetEntries(m_playgroundTooltipDropdown, i18nBootKey.OPTION_TOOLTIPS_SHOW, i18nBootKey.OPTION_TOOLTIPS_HIDE);
        SetEntries(m_cardTooltipDropdown, i18nBootKey.OPTION_TOOLTIPS_SHOW, i18nBootKey.OPTION_TOOLTIPS_HIDE);
        // Must keep the order of s_spectatorModes; with two entries swapped here, the player would
        // read one mode and store another.
        SetEntries(m_spectatorDropdown, i18nBootKey.OPTION_SPECTATOR_ENABLED, i18nBootKey.OPTION_SPECTATOR_ENABLED_BUT_HIDE_CARD_AND_OVRIN,
            i18nBootKey.OPTION_SPECTATOR_DISABLED);
        if (Working)
            ShowValues();
    }

    protected override void WhenEnabled()
    {
        // Comes before the handlers are attached, so that filling in the fields can't reach them
        // from here and kick the watchers.
        ShowValues();
        m_playgroundTooltipDropdown.Changed += OnPlaygroundTooltipDropdownValueChanged;
        m_cardTooltipDropdown.Changed += OnCardTooltipDropdownValueChanged;
        m_spectatorDropdown.Changed += OnSpectatorDropdownValueChanged;
    }

    protected override void WhenDisabled()
    {
        m_playgroundTooltipDropdown.Changed -= OnPlaygroundTooltipDropdownValueChanged;
        m_cardTooltipDropdown.Changed -= OnCardTooltipDropdownValueChanged;
        m_spectatorDropdown.Changed -= OnSpectatorDropdownValueChanged;
    }

    private void ShowValues()
    {
        m_playgroundTooltipDropdown.Value = PlaygroundTooltipsEnabled ? 0 : 1;
        m_cardTooltipDropdown.Value = CardTooltipsEnabled ? 0 : 1;
        m_spectatorDropdown.Value = GetIndexBySpectatorMode(SpectatorAllowed);
    }

    private void OnPlaygroundTooltipDropdownValueChanged(int index) => PlaygroundTooltipsEnabled = index == 0;

    private void OnCardTooltipDropdownValueChanged(int index) => CardTooltipsEnabled = index == 0;

    /// <summary>Who watches now must ask again under the new rule.</summary>
    private void OnSpectatorDropdownValueChanged(int index)
    {
        // Stored first, because the messages below read it back; it is kept even without a
        // connection.
        SpectatorAllowed = GetSpectatorModeByIndex(index);
        if (ZepMain.Chat != null)
            ZepMain.Chat.ClearFriendWatching();
        if (ZepMain.Connection == null)
            return;
        var reason = SpectatorAllowed == SpectatorMode.SPECTATOR_DISABLED ? Reason.StopWatch : Reason.WatchModeChanged;
        ZepMain.Connection.Write(new KickAllWatcherCmd { Reason = reason }, ZepServerConnection.GAME_SERVICE_ID);
        // Only the middle entry hides anything: index 1 sends WatchModeChanged and ShowAll false,
        // index 2 sends StopWatch and ShowAll true.
        bool showAll = SpectatorAllowed != SpectatorMode.SPECTATOR_ENABLED_BUT_HIDE_CARD_AND_OVRIN;
        ZepMain.Connection.Write(new ShowAllToWatcherCmd { ShowAll = showAll }, ZepServerConnection.GAME_SERVICE_ID);
    }
}
