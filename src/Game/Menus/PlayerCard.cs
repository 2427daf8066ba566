using com.corvane.zep.data;
using Corvane.ZEP.Profiles;
using Corvane.ZEP.Screens;
using Corvane.ZEP.Screens.Widgets;

namespace Corvane.ZEP.Menus;

/// <summary>Who is playing: the god of his last deck, his name and rank, and his turns at the wheel. Only seen on the main menu.</summary>
public sealed partial class PlayerCard : Component
{
    private const float FADE_SECONDS = 0.15f;

    [Authored] private CanvasGroup m_strip;
    [Authored] private Image m_medallion;

    /// <summary>Leads to where the player stands among the others, like the one of the bar.</summary>
    [Authored] private Button m_portrait;
    [Authored] private Button m_ladderButton;
    [Authored] private Text m_nickname;
    [Authored] private Text m_rank;
    [Authored] private RectTransform m_rankProgress;
    [Authored] private Text m_wheelTokens;

    /// <summary>The gods' pictures.</summary>
    [Authored] private Dictionary<God, Sprite> m_medallions = [];

    private (PlayerProfile? Player, PlayerRank? Rank, LanguageData? Language, uint Tokens) m_shown;
    private bool m_isShown;

    private static bool IsOnMainMenu => MainStateMachine.Instance != null && MainStateMachine.Instance.CurrentState.Is(out MainMenuState? _);

    protected override void WhenStarted() => m_portrait.Click += () => EventsUtils.SimulatePointerClickOn(m_ladderButton);

    // The profile tells nobody about a new rank.
    protected override void EachFrame()
    {
        var player = ZepMain.PlayerProfile;
        bool isShown = player != null && IsOnMainMenu;
        if (isShown != m_isShown)
            Show(isShown);
        if (player == null)
            return;
        var now = (player, player.PlayerRank, GameSingleton.Instance.Language, player.WheelTokens);
        if (now == m_shown)
            return;
        m_shown = now;
        Fill();
    }

    private void Show(bool shown)
    {
        m_isShown = shown;
        if (shown)
            ShowGod();
        var strip = m_strip.SceneObject;
        Tween.CancelAll(strip);
        if (shown && !strip.Active)
            m_strip.Alpha = 0;
        strip.Active = true;
        Tween.Fade(m_strip, shown ? 1 : 0, FADE_SECONDS, new() { Done = () => strip.Active = shown });
    }

    private void Fill()
    {
        var (player, rank, language, tokens) = m_shown;
        m_nickname.Value = player!.NickNameWithTag.Nickname;
        m_rank.Value = rank == null || language == null ? "" : GameSingleton.GetText(i18nTextKey.PLAYER_RANK, rank.Level);
        m_rankProgress.AnchorMax = new(Math.Clamp(rank?.Ratio ?? 0, 0, 1), 1);
        m_rankProgress.SceneObject.Active = rank?.Ratio > 0;
        m_wheelTokens.Value = tokens.ToStringWithSeparators();
    }

    /// <summary>Decks are chosen on other menus.</summary>
    private void ShowGod()
    {
        if (m_medallions.TryGetValue(ZepMain.PlayerProfile!.LastGod, out var medallion))
            m_medallion.Sprite = medallion;
    }
}
