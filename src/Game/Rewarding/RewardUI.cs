using System.Collections;
using Corvane.ZEP.Core.Texts;
using Corvane.ZEP.Screens;
using Engine;

namespace Corvane.ZEP.Rewarding;

/// <summary>What a fight has brought: points for the rank, and coins for the first wins of a day.</summary>
public sealed partial class RewardUI : AnimatedMenu
{
    private const float ROW_SECONDS = 0.15f, PAUSE = 0.4f;

    [Authored] private Text m_titleText;
    [Authored] private LevelRewardUI m_levelReward;
    [Authored] private SceneObject m_rows;
    [Authored] private RewardRow m_row;
    [Authored] private Button m_continueButton;
    [Authored] private Sprite m_victoryIcon, m_defeatIcon, m_ovrinIcon, m_fakeOvrinIcon, m_ownOvrinIcon, m_bonusNewRankIcon, m_bonusConsecutiveVictoryIcon, m_zubelIcon;

    private readonly List<RewardRow> m_shownRows = [];

    public event Action? OnContinueClick;

    public void SetInfo(EndOfGameGains gains, i18nTextKey title, bool hasWon)
    {
        m_titleText.Value = GameSingleton.GetText(title);
        m_levelReward.SceneObject.Active = gains.HasRank;
        if (gains.HasRank)
        {
            m_levelReward.SetInfo(gains);
            AddRankRows(gains.Modifications!, hasWon);
        }
        if (gains.DailyWins is { } wins)
            AddRow(m_zubelIcon, $"{GameSingleton.GetText(i18nTextKey.VICTORY_REWARD)} ({wins.WinCount}/{wins.WinCountMax})", wins.Zubels);
    }

    public override void OnOpenAnimationComplete()
    {
        base.OnOpenAnimationComplete();
        Run(Play());
    }

    protected override void WhenStarted() => m_continueButton.Click += () => OnContinueClick?.Invoke();

    private void AddRankRows(MatchXpModification points, bool hasWon)
    {
        AddRow(hasWon ? m_victoryIcon : m_defeatIcon, GameSingleton.GetText(hasWon ? i18nTextKey.REWARD_RANK_VICTORY : i18nTextKey.REWARD_RANK_DEFEAT),
            points.MatchResultXp);
        AddRow(m_ovrinIcon, GameSingleton.GetText(i18nTextKey.REWARD_RANK_OVRIN, points.OvrinDestroyed), points.OvrinDestroyedXp);
        AddRow(m_fakeOvrinIcon, GameSingleton.GetText(i18nTextKey.REWARD_RANK_FAKE_OVRIN, points.FakeOvrinDestroyed), points.FakeOvrinDestroyedXp);
        AddRow(m_ownOvrinIcon, GameSingleton.GetText(i18nTextKey.REWARD_RANK_OWN_OVRIN, points.OwnOvrinDestroyed), points.OwnOvrinDestroyedXp);
        AddRow(m_bonusConsecutiveVictoryIcon, GameSingleton.GetText(i18nTextKey.REWARD_RANK_BONUS_WINNING_STREAK), points.WinningStreakBonusXP);
        AddRow(m_bonusNewRankIcon, GameSingleton.GetText(i18nTextKey.REWARD_RANK_BONUS_NEW_RANK), points.NewRankBonusXp);
    }

    private void AddRow(Sprite icon, string description, int value)
    {
        if (value == 0)
            return;
        var row = m_row.Copy(m_rows.Transform);
        row.SetInfo(icon, description, value);
        m_shownRows.Add(row);
    }

    private IEnumerator Play()
    {
        foreach (var row in m_shownRows)
        {
            row.Appear();
            yield return Waitable.Seconds(ROW_SECONDS);
        }
        yield return Waitable.Seconds(PAUSE);
        if (m_levelReward.SceneObject.Active)
            yield return m_levelReward.Play();
    }
}
