/*
 * Plays the move from the rank before a fight to the rank after it. SetInfo has to run first: it
 * stores the gains, fills in the texts and puts the bar where it stood before the fight. Play then
 * works as a routine on the stored gains and moves the bar in one leg if the level is the same, in
 * two if it has changed. Points and texts start at scale zero and come out through Pop.
 */
using System.Collections;
using System.Globalization;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Core;
using Corvane.ZEP.Core.Texts;
using Corvane.ZEP.Profiles;
using Engine;

namespace Corvane.ZEP.Rewarding;

/// <summary>How a fight has changed the player's rank.</summary>
public sealed partial class LevelRewardUI : Component
{
    private const float POP = 0.3f, FILL = 1, PAUSE = 0.6f;

    [Authored] private Rank m_currentRank, m_leftRank, m_rightRank;
    [Authored] private Text m_newRankText, m_deltaXp, m_progressBarXpText, m_motivationText;
    [Authored] private RectTransform m_delta;
    [Authored] private RectTransform m_progressBarZelta;

    /// <summary>The stretch that is lost.</summary>
    [Authored] private RectTransform m_progressBarStasis;

    [Authored] private Colour m_defeatColor;

    private EndOfGameGains m_gains = null!;

    [Authored] public event Action? OnLevelUpDeltaTextSound;
    [Authored] public event Action? OnLevelDownDeltaTextSound;
    [Authored] public event Action? OnLevelUpFXSound;

    public void SetInfo(EndOfGameGains gains)
    {
        m_gains = gains;
        var (before, now) = (gains.PreviousRank!, gains.NewRank!);
        int delta = gains.Modifications!.TotalXp;
        m_deltaXp.Value = delta.ToStringSigned();
        if (delta < 0)
            m_deltaXp.Colour = m_defeatColor;
        m_delta.LocalScale = m_motivationText.Transform.LocalScale = m_newRankText.Transform.LocalScale = new(0, 0, 1);
        m_newRankText.Value = GameSingleton.GetText(i18nTextKey.REWARD_RANK_LEVEL_UP, now.Level);
        // With Xp 420 and HighXpForLevel 500 the text gets 80 missing points and the number of the
        // next level.
        m_motivationText.Value = GameSingleton.GetText(i18nTextKey.REWARD_RANK_MOTIVATION, now.HighXpForLevel - now.Xp, now.Level + 1);
        m_progressBarStasis.SceneObject.Active = false;
        ShowLevel(before);
        SetBar(before, before.Ratio);
    }

    public IEnumerator Play()
    {
        var (before, now) = (m_gains.PreviousRank!, m_gains.NewRank!);
        bool rises = now.Xp > before.Xp;
        (rises ? OnLevelUpDeltaTextSound : OnLevelDownDeltaTextSound)?.Invoke();
        yield return Pop(m_delta);
        if (now.Level == before.Level)
        {
            yield return rises ? Fill(now, before.Ratio, now.Ratio) : Drain(now, before.Ratio);
        }
        else
        {
            // The bar first runs out of the old level, then enters the new one from the opposite
            // end. A rise from 0.7 to 0.2 of the next level goes 0.7 to 1, then 0 to 0.2; a fall
            // from 0.3 to 0.8 of a lower one goes 0.3 to 0, then 1 to 0.8.
            yield return rises ? Fill(before, before.Ratio, 1) : Fill(before, before.Ratio, 0);
            ShowLevel(now);
            if (rises)
            {
                OnLevelUpFXSound?.Invoke();
                yield return Pop(m_newRankText.Transform);
                yield return Waitable.Seconds(PAUSE);
            }
            yield return Fill(now, rises ? 0 : 1, now.Ratio);
        }
        yield return Pop(m_motivationText.Transform);
    }

    private static IEnumerator Pop(Transform what)
    {
        // The tween runs on its own, so the routine has to wait just as long before the next step.
        Tween.Scale(what, new(1), POP, new() { Ease = Ease.OutBack });
        yield return Waitable.Seconds(POP);
    }

    private void ShowLevel(PlayerRank rank)
    {
        m_currentRank.SetRank(rank.Level, rank.Ranking);
        m_leftRank.SetRank(rank.Level, rank.Ranking);
        m_rightRank.SetRank(rank.Level + 1, rank.Ranking);
    }

    private IEnumerator Fill(PlayerRank rank, float from, float to)
    {
        Tween.Value(SceneObject, from, to, FILL, ratio => SetBar(rank, ratio), new() { Ease = Ease.InOutQuad });
        yield return Waitable.Seconds(FILL);
    }

    /// <summary>First the lost stretch is seen, then it goes.</summary>
    private IEnumerator Drain(PlayerRank rank, float from)
    {
        m_progressBarStasis.SceneObject.Active = true;
        // The bar drops to its new end at once and the lost stretch fills the gap. From 0.8 to 0.5
        // it spans 0.5 to 0.8, then its right end runs back to 0.5.
        SetBar(rank, rank.Ratio);
        Tween.Value(SceneObject, from, rank.Ratio, FILL, end => Stretch(m_progressBarStasis, rank.Ratio, end), new() { Ease = Ease.InQuad });
        yield return Waitable.Seconds(FILL);
        m_progressBarStasis.SceneObject.Active = false;
    }

    private void SetBar(PlayerRank rank, float ratio)
    {
        Stretch(m_progressBarZelta, 0, ratio);
        m_delta.AnchorMin = m_delta.AnchorMax = new(ratio, 0.5f);
        // Points are counted within the level: between 100 and 300, ratio 0.25 reads 50 / 200.
        int points = (int)MathF.Round((rank.HighXpForLevel - rank.LowXpForLevel) * ratio);
        m_progressBarXpText.Value = string.Create(CultureInfo.InvariantCulture, $"{points} / {rank.HighXpForLevel - rank.LowXpForLevel}");
    }

    private static void Stretch(RectTransform bar, float from, float to)
    {
        // Both ends are shares of the parent's width, and a bar without length is switched off.
        bar.AnchorMin = new(from, 0);
        bar.AnchorMax = new(to, 1);
        bar.SceneObject.Active = to > from;
    }
}
