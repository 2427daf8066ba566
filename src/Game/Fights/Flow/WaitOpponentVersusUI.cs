/*
 * Shows the player alone while an opponent is sought, then both until the board is ready.
 * SetWaitInfo fills the first picture; SetVersusInfo fills the second and sets the animator's
 * IsVersus. PrepareFightState follows the change through HasFinishedOpening and HasFinishedVersus,
 * which read the animator's state. SetVersusInfo also starts a sound snapshot, which Close or the
 * destruction of the screen stops.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Profiles;
using Corvane.ZEP.Screens;
using Corvane.ZEP.Screens.Widgets;
using Corvane.ZEP.Sounds;

namespace Corvane.ZEP.Fights.Flow;

/// <summary>From the search for an opponent to the board: first the player alone, then both.</summary>
public sealed partial class WaitOpponentVersusUI : AnimatedMenu, FightLoadingUI
{
    private const string IS_VERSUS = "IsVersus";

    private static readonly int s_waitIdle = Animator.Hash("WaitIdle"), s_versusIdle = Animator.Hash("VersusIdle");

    [Authored] private Button m_cancelButton;
    [Authored] private SceneObject m_waitHud;
    [Authored] private Text m_searchingText;
    [Authored] private Text m_waitTipsText, m_versusTipsText;
    [Authored] private LoadingBar2 m_loadingBar;
    [Authored] private PlayerInfos m_alliedInfos, m_opponentInfos;

    private EventInstance m_snapshotInstance;

    [Authored] public event Action? OnVersusSound;
    [Authored] public event Action? OnCloseVersusSound;

    /// <summary>The player doesn't want to wait any longer.</summary>
    public event Action? OnWaitCancel;

    public bool CancelButtonInteractable
    {
        set => m_cancelButton.Interactable = value;
    }

    public bool WaitHudVisible
    {
        // SetVersusInfo chooses the tip by whether the waiting part is shown, so this has to be
        // set before it.
        set => m_waitHud.Active = m_cancelButton.SceneObject.Active = value;
    }

    public float LoadingProgress
    {
        set => m_loadingBar.Value = value;
    }

    public string SearchingText
    {
        set => m_searchingText.Value = value;
    }

    /// <summary>
    /// True only while the animator stands at WaitIdle, and so false again once the versus picture
    /// takes over; ask before SetVersusInfo.
    /// </summary>
    public override bool HasFinishedOpening => IsAt(s_waitIdle);

    public bool HasFinishedVersus => IsAt(s_versusIdle);

    /// <summary>
    /// This screen has nothing more to wait for, so PrepareFightState goes on as soon as the fight
    /// is built.
    /// </summary>
    public bool HasFinishedLoading => true;

    public AnimatedMenu AnimatedMenu => this;

    public IEnumerator SetWaitInfo(PlayerProfile profile, God god, GameType gameType)
    {
        // A profile without a rank is shown with level 0 and ranking 0.
        m_alliedInfos.SetPlayer(profile.NickNameWithTag.Nickname, profile.PlayerRank?.Level ?? 0, profile.PlayerRank?.Ranking ?? 0, IsRanked(gameType));
        yield return m_alliedInfos.ShowGod(god);
    }

    public IEnumerator SetVersusInfo(FightInfo info)
    {
        var (own, rival, gameType) = (info.Allied, info.Opponent, info.FightConfig.GameType);
        m_alliedInfos.SetPlayer(info.Nickname, own.Level, own.Ranking, IsRanked(gameType));
        m_alliedInfos.SetAllIn(own.DraftAllInValue);
        m_opponentInfos.SetPlayer(info.OpponentNickname, rival.Level, rival.Ranking, IsRanked(gameType));
        m_opponentInfos.SetAllIn(rival.DraftAllInValue);
        // Who hadn't to wait hasn't read his tip yet.
        m_versusTipsText.Value = info.IsSpectator ? GameSingleton.GetText(i18nTextKey.MATCHMAKING_SPECTATING)
            : info.IsReco ? GameSingleton.GetText(i18nTextKey.MATCHMAKING_RECONNECTING)
            : !m_waitHud.Active ? m_waitTipsText.Value : Draw(LanguageConstants.GetBackgroundKeys(own.God));
        // Both gods are waited for before IsVersus is set, so the animation doesn't begin without
        // them.
        yield return m_alliedInfos.ShowGod(own.God);
        yield return m_opponentInfos.ShowGod(rival.God);
        if (ZepMain.AudioManager != null)
            m_snapshotInstance = ZepMain.AudioManager.PlaySnapshot("loadingSnapshot");
        m_cancelButton.SceneObject.Active = false;
        Animator!.Set(IS_VERSUS, true);
    }

    /// <summary>
    /// Raises nothing: it drops all the handlers, after which a click on the cancel button has no
    /// effect.
    /// </summary>
    public void CancelWaiting() => OnWaitCancel = null;

    public override void Close()
    {
        base.Close();
        StopSnapshot();
    }

    [Callable] public void PlayVersusSound() => OnVersusSound?.Invoke();
    [Callable] public void PlayCloseVersusSound() => OnCloseVersusSound?.Invoke();

    protected override void WhenEnabled()
    {
        base.WhenEnabled();
        m_waitTipsText.Value = GameSingleton.GetText(Tips.Next());
    }

    protected override void WhenStarted() => m_cancelButton.Click += () => OnWaitCancel?.Invoke();

    protected override void WhenDestroyed() => StopSnapshot();

    private void StopSnapshot()
    {
        // Reached from Close and again from WhenDestroyed. The instance is forgotten after the
        // stop, so the second call doesn't stop the same snapshot once more.
        if (m_snapshotInstance.Valid)
            AudioManager.StopSnapshot(m_snapshotInstance);
        m_snapshotInstance = default;
    }

    private static bool IsRanked(GameType type) => type is GameType.RandomRanked or GameType.RandomRankedVsHiddenAi;

    private static string Draw(IReadOnlyList<i18nTextKey> keys) => keys.Count == 0 ? "" : GameSingleton.GetText(keys[Chance.Between(0, keys.Count)]);

    /// <summary>
    /// IsOpen comes first, so a closed menu is at no state and its animator isn't read.
    /// </summary>
    private bool IsAt(int state) => IsOpen && Animator!.State.Name == state;
}
