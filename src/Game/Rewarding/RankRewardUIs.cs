/*
 * Shows in a reward window what a ranked fight has done to the rank: a common frame, filled either
 * with points and a progress bar or with the place among the best. SetInfo comes before opening,
 * since it stores the window's rain and background and lets the subclass prepare its start state
 * in Fill. Opening sets the rain and runs the subclass's Play as a routine, which leads from that
 * start state to the new rank. Closing stops routines and tweens and, unless the fight was won,
 * fades the background back.
 */
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Profiles;

namespace Corvane.ZEP.Rewarding;

/// <summary>What a ranked fight has done to the rank. After a defeat it rains, and the night behind the window changes its colours.</summary>
public abstract partial class RankRewardUI : AbstractRewardUI
{
    private const float COLOUR_SECONDS = 0.3f;

    protected const float POP = 0.3f;

    private static readonly int s_upper = Shader.Id("_Color1"), s_lower = Shader.Id("_Color2");

    [Authored] private Colour m_backgroundColor1, m_backgroundColor2;
    [Authored] private Text m_headline;

    private SceneObject? m_rain;
    private Graphic? m_background;
    private Colour m_color1, m_color2;
    private bool m_first;

    [Authored] public event Action? OnWinOpenSound;
    [Authored] public event Action? OnLooseOpenSound;
    [Authored] public event Action? OnLevelUpDeltaTextSound;
    [Authored] public event Action? OnLevelDownDeltaTextSound;

    protected bool IsWin { get; private set; }

    /// <param name="rain">Of the window.</param>
    /// <param name="background">Whose colours change.</param>
    /// <param name="gains">With both ranks.</param>
    /// <param name="endFight">A draw brings no more than a defeat.</param>
    /// <param name="first">Nothing was shown before it: the colours needn't change before the player's eyes.</param>
    public void SetInfo(SceneObject? rain, Graphic? background, EndOfGameGains gains, EndFight endFight, bool first)
    {
        (m_rain, m_background, m_first, IsWin) = (rain, background, first, endFight == EndFight.Win);
        // A draw has its own headline, but IsWin is false for it, so rain, colours and sounds are
        // those of a defeat.
        m_headline.Value = GameSingleton.GetText(endFight switch
        {
            EndFight.Win => i18nTextKey.VICTORY_REWARD_TITLE,
            EndFight.Lose => i18nTextKey.MATCH_DEFEAT,
            _ => i18nTextKey.MATCH_DRAW,
        });
        var night = background == null ? null : background.Material;
        // The colours are read before anything is painted over them, because Paint mixes from them
        // and OnClose returns to them.
        if (night != null)
        {
            (m_color1, m_color2) = (Read(night, s_upper), Read(night, s_lower));
            if (!IsWin && first)
                Paint(1);
        }
        // Comes last, as the subclasses already ask for IsWin in Fill.
        Fill(gains);
    }

    protected override void PlayOpenSound()
    {
        (IsWin ? OnWinOpenSound : OnLooseOpenSound)?.Invoke();
        // If this is the first display, SetInfo has already painted the night in full and there is
        // nothing left to fade.
        if (!IsWin && !m_first)
            Tween.Value(SceneObject, 0, 1, COLOUR_SECONDS, Paint);
    }

    protected override void WhenOpened()
    {
        if (m_rain != null)
            m_rain.Active = !IsWin;
        Run(Play());
    }

    protected override void OnClose()
    {
        if (m_rain != null)
            m_rain.Active = false;
        // The routine goes first, so that it can't start another tween after those on this object
        // have been cancelled.
        StopAll();
        Tween.CancelAll(SceneObject);
        // This tween belongs to the background's object, so it isn't among those just cancelled
        // here and can run on while the display closes.
        if (!IsWin && m_background != null)
            Tween.Value(m_background.SceneObject, 1, 0, COLOUR_SECONDS, Paint);
    }

    /// <summary>
    /// Sets the state before the fight; called at the end of SetInfo, when IsWin and the background
    /// are known.
    /// </summary>
    protected abstract void Fill(EndOfGameGains gains);

    /// <summary>
    /// Runs from WhenOpened and is cut off by OnClose at whatever step it has reached, so clean-up
    /// can't be left to its last lines.
    /// </summary>
    protected abstract IEnumerator Play();

    protected void PlayDeltaSound() => (IsWin ? OnLevelUpDeltaTextSound : OnLevelDownDeltaTextSound)?.Invoke();

    /// <summary>
    /// Only width and height go to zero; Pop brings them back to 1.
    /// </summary>
    protected static void Hide(Transform what) => what.LocalScale = new(0, 0, 1);

    protected static IEnumerator Pop(Transform what)
    {
        // The tween doesn't hold up the routine; the wait of the same length does.
        Tween.Scale(what, new(1), POP, new() { Ease = Ease.OutBack });
        yield return Waitable.Seconds(POP);
    }

    private static Colour Read(Material night, int which)
    {
        var value = night.Get(which);
        return new(value.X, value.Y, value.Z, value.W);
    }

    /// <summary>
    /// Share 0 gives the colours read in SetInfo, 1 those of the defeat, 0.25 a quarter of the way
    /// between. Without a background or material nothing happens.
    /// </summary>
    private void Paint(float share)
    {
        var night = m_background == null ? null : m_background.Material;
        if (night == null)
            return;
        night.Set(s_upper, Colour.Lerp(m_color1, m_backgroundColor1, share));
        night.Set(s_lower, Colour.Lerp(m_color2, m_backgroundColor2, share));
    }
}

/// <summary>The points of a fight, one by one, and the way to the next rank.</summary>
public sealed partial class LevelRewardUI : RankRewardUI
{
    /// <summary>
    /// ShowRows adds five rows at most, so the last is given a delay of 4 * 0.15 = 0.6, which
    /// leaves it 0.55 of the 1.15 seconds in ROWS before the total pops up.
    /// </summary>
    private const float FILL = 1, SHRINK = 0.5f, ROWS = 1.15f, ROW_STEP = 0.15f, PULSE = 0.1f, PULSE_SCALE = 1.15f;

    /// <summary>The share of the star that may stand out at an end of the bar, where the ranks are.</summary>
    private const float STAR_OVERHANG = 0.1f;

    [Authored] private Rank m_currentRank, m_leftRank, m_rightRank;
    [Authored] private Text m_newRankText, m_deltaXp, m_progressBarXpText, m_motivationText;

    /// <summary>The points are counted from the first rank on, but the bar begins with this one.</summary>
    [Authored] private Text m_progressBarStartText;
    [Authored] private Image m_delta;
    [Authored] private RectTransform m_progressBarZelta;

    /// <summary>The stretch that is lost.</summary>
    [Authored] private RectTransform m_progressBarStasis;
    [Authored] private SceneObject m_rows;
    [Authored] private RewardRow m_row;
    [Authored] private Sprite m_lossBadge;
    [Authored] private Sprite m_victoryIcon, m_defeatIcon, m_ovrinIcon, m_fakeOvrinIcon, m_ownOvrinIcon, m_bonusNewRankIcon, m_bonusConsecutiveVictoryIcon;
    [Authored] private Colour m_defeatColor;
    [Authored] private Particles? m_rankUpFx;
    [Authored] private SceneObject? m_rays;

    /// <summary>Stays with the player in the rain.</summary>
    [Authored] private SceneObject? m_comforter;

    /// <summary>Sound as long as they are active.</summary>
    [Authored] private SceneObject? m_sliderGainObjectSound, m_sliderLooseObjectSound;

    private PlayerRank m_before = null!, m_now = null!;
    private MatchXpModification m_points = null!;
    /// <summary>
    /// Rows added so far, which sets the delay of the next one; CelebrateLevel starts it again from
    /// zero.
    /// </summary>
    private int m_shownRows;

    [Authored] public event Action? OnLine1Sound;
    [Authored] public event Action? OnLine2Sound;
    [Authored] public event Action? OnLevelUpFXSound;
    [Authored] public event Action? OnLevelDownFXSound;

    protected override void Fill(EndOfGameGains gains)
    {
        (m_before, m_now, m_points) = (gains.PreviousRank!, gains.NewRank!, gains.Modifications!);
        // With a change of level the bonus is held back, and CelebrateLevel adds it when the new
        // rank is reached. Of 120 points with a bonus of 50, 70 are shown first, then 120.
        int delta = m_points.TotalXp - (m_now.Level == m_before.Level ? 0 : m_points.NewRankBonusXp);
        m_deltaXp.Value = delta.ToStringSigned();
        if (delta < 0)
        {
            m_delta.Sprite = m_lossBadge;
            m_deltaXp.Colour = Colour.White;
        }
        Hide(m_delta.Transform);
        Hide(m_motivationText.Transform);
        // It waits to be paid in the menus, so it has ended during the fight. Without a word the defeat would seem to have cost half the rank.
        bool isNewSeason = ZepMain.PlayerProfile is { SeasonsToReward.Count: > 0 };
        // The notice of a new season stays visible from the start, whereas the text for a new rank
        // is hidden until CelebrateLevel fills and pops it.
        if (isNewSeason)
            m_newRankText.Value = GameSingleton.GetText("REWARD_RANK_NEW_SEASON");
        else
            Hide(m_newRankText.Transform);
        m_motivationText.Value = GameSingleton.GetText(i18nTextKey.REWARD_RANK_MOTIVATION, m_now.HighXpForLevel - m_now.Xp, m_now.Level + 1);
        if (m_rays != null)
            m_rays.Active = IsWin;
        if (m_comforter != null)
            m_comforter.Active = !IsWin;
        // Both slider sounds play while their objects are active, so they have to be off before
        // the window opens.
        Sound(null);
        ShowLevel(m_before);
        SetBar(m_before, m_before.Ratio);
        SetLoss(0, 0);
    }

    protected override IEnumerator Play()
    {
        ShowRows();
        yield return Waitable.Seconds(ROWS);
        PlayDeltaSound();
        yield return Pop(m_delta.Transform);
        // The direction comes from the points and not from the result, so it can differ from
        // IsWin, for instance when a new season has lowered the rank after a win.
        bool rises = m_now.Xp > m_before.Xp;
        float from = m_before.Ratio;
        if (m_now.Level != m_before.Level)
        {
            // A change of level takes two legs. Rising from 0.7 to 0.2 of the next level runs 0.7
            // to 1, then 0 to 0.2; sinking from 0.3 to 0.8 of a lower one runs 0.3 to 0, then 1 to
            // 0.8.
            yield return rises ? Rise(m_before, from, 1) : Sink(m_before, from, 0);
            ShowLevel(m_now);
            from = rises ? 0 : 1;
            // Puts the bar at its entry into the new level before the pause, so that the new ranks
            // aren't seen beside the old level's points.
            SetBar(m_now, from);
            yield return rises ? CelebrateLevel() : MournLevel();
        }
        yield return rises ? Rise(m_now, from, m_now.Ratio) : Sink(m_now, from, m_now.Ratio);
        // The points still missing are only named after a rise within the level; after a new rank
        // or a loss the text stays hidden.
        if (m_now.Level == m_before.Level && rises)
            yield return Pop(m_motivationText.Transform);
    }

    protected override void OnClose()
    {
        // The base stops the routine first. Cut off in the middle of Rise or Sink, it no longer
        // reaches its own Sound(null), so the slider is silenced here.
        base.OnClose();
        Sound(null);
    }

    private void ShowRows()
    {
        bool isWin = IsWin;
        AddRow(isWin ? m_victoryIcon : m_defeatIcon, GameSingleton.GetText(isWin ? i18nTextKey.REWARD_RANK_VICTORY : i18nTextKey.REWARD_RANK_DEFEAT), m_points.MatchResultXp);
        AddRow(m_ovrinIcon, GameSingleton.GetText(i18nTextKey.REWARD_RANK_OVRIN, m_points.OvrinDestroyed), m_points.OvrinDestroyedXp);
        AddRow(m_fakeOvrinIcon, GameSingleton.GetText(i18nTextKey.REWARD_RANK_FAKE_OVRIN, m_points.FakeOvrinDestroyed), m_points.FakeOvrinDestroyedXp);
        AddRow(m_ownOvrinIcon, GameSingleton.GetText(i18nTextKey.REWARD_RANK_OWN_OVRIN, m_points.OwnOvrinDestroyed), m_points.OwnOvrinDestroyedXp);
        AddRow(m_bonusConsecutiveVictoryIcon, GameSingleton.GetText(i18nTextKey.REWARD_RANK_BONUS_WINNING_STREAK), m_points.WinningStreakBonusXP);
    }

    private void AddRow(Sprite icon, string description, int value)
    {
        // A source without points gets no row and uses up no delay, so the rows follow each other
        // without gaps.
        if (value == 0)
            return;
        var row = m_row.Copy(m_rows.Transform);
        row.SetInfo(icon, description, value);
        // The count is raised after use: the first row gets delay 0, the second 0.15, the third
        // 0.3. The sign of the points picks the sound.
        row.Appear(m_shownRows++ * ROW_STEP, value > 0 ? OnLine1Sound : OnLine2Sound);
    }

    private IEnumerator CelebrateLevel()
    {
        OnLevelUpFXSound?.Invoke();
        if (m_rankUpFx != null)
            m_rankUpFx.Play();
        m_newRankText.Value = GameSingleton.GetText(i18nTextKey.REWARD_RANK_LEVEL_UP, m_now.Level);
        yield return Pop(m_newRankText.Transform);
        // Together with the pop this makes FILL, one second, as long as MournLevel takes.
        yield return Waitable.Seconds(FILL - POP);
        if (m_points.NewRankBonusXp == 0)
            yield break;
        // The bonus row comes alone, so it must not inherit the delay of the rows before it.
        m_shownRows = 0;
        AddRow(m_bonusNewRankIcon, GameSingleton.GetText(i18nTextKey.REWARD_RANK_BONUS_NEW_RANK), m_points.NewRankBonusXp);
        yield return Waitable.Seconds(PULSE);
        PlayDeltaSound();
        // The full total replaces the number without the bonus just as the badge begins to swell
        // to 1.15 and back, 0.1 seconds each way.
        m_deltaXp.Value = m_points.TotalXp.ToStringSigned();
        Tween.Scale(m_delta.Transform, new(PULSE_SCALE), PULSE, new() { Ease = Ease.OutCubic });
        yield return Waitable.Seconds(PULSE);
        Tween.Scale(m_delta.Transform, new(1), PULSE, new() { Ease = Ease.InCubic });
        yield return Waitable.Seconds(PULSE);
    }

    private IEnumerator MournLevel()
    {
        OnLevelDownFXSound?.Invoke();
        yield return Waitable.Seconds(FILL);
    }

    private void ShowLevel(PlayerRank rank)
    {
        m_currentRank.SetRank(rank.Level, rank.Ranking);
        m_leftRank.SetRank(rank.Level, rank.Ranking);
        // Only the last rank has places, and this one may have them already.
        m_rightRank.SetRank(rank.Level + 1, rank.Level < 30 ? long.MaxValue : rank.Ranking);
        m_progressBarStartText.Value = GameSingleton.GetText("REWARD_RANK_START", rank.LowXpForLevel);
    }

    private IEnumerator Rise(PlayerRank rank, float from, float to)
    {
        // The sound is on just while the bar moves, and off again before a new rank is celebrated.
        Sound(m_sliderGainObjectSound);
        int filling = Tween.Value(SceneObject, from, to, FILL, ratio => SetBar(rank, ratio), new() { Ease = Ease.InOutQuad });
        // Its last step must not come after the next rank's empty bar.
        while (Tween.Running(filling))
            yield return null;
        Sound(null);
    }

    /// <summary>First the lost stretch is seen, then it goes.</summary>
    private IEnumerator Sink(PlayerRank rank, float from, float to)
    {
        Sound(m_sliderLooseObjectSound);
        // The bar stays put while the lost stretch grows leftwards from its end: going from 0.8 to
        // 0.5, it spans 0.8 to 0.8 at first and 0.5 to 0.8 at last.
        Tween.Value(SceneObject, from, to, FILL, start => SetLoss(start, from), new() { Ease = Ease.OutExpo });
        yield return Waitable.Seconds(FILL);
        Sound(null);
        Tween.Value(SceneObject, from, to, SHRINK, end =>
        {
            // Now the bar and the right end of the lost stretch go back together, from 0.8 to 0.5,
            // until the stretch has no length and Stretch switches it off.
            SetBar(rank, end);
            SetLoss(to, end);
        }, new() { Ease = Ease.OutExpo });
        yield return Waitable.Seconds(SHRINK);
        // Sets the end state outright, so that it doesn't depend on how far the tween has come
        // when the wait is over.
        SetBar(rank, to);
        SetLoss(0, 0);
    }

    /// <summary>
    /// Turns on the given slider and turns off the other; null turns off both. A sound that isn't
    /// assigned is passed over.
    /// </summary>
    private void Sound(SceneObject? slider)
    {
        foreach (var sound in new[] { m_sliderGainObjectSound, m_sliderLooseObjectSound })
        {
            if (sound != null)
                sound.Active = sound == slider;
        }
    }

    private void SetBar(PlayerRank rank, float ratio)
    {
        Stretch(m_progressBarZelta, 0, ratio);
        var delta = m_delta.Rectangle;
        delta.AnchorMin = delta.AnchorMax = new(ratio, 0.5f);
        // The pivot moves from 0.1 to 0.9 with the ratio. At the left end a tenth of the badge
        // stands out beyond the bar, at the right end likewise, and at 0.5 it is centred on the
        // bar's end.
        delta.Pivot = new(float.Lerp(STAR_OVERHANG, 1 - STAR_OVERHANG, ratio), 0.5f);
        // Counts from the first rank on: a level from 200 to 300 at ratio 0.25 reads 225 / 300.
        int xp = (int)MathF.Round(rank.LowXpForLevel + (rank.HighXpForLevel - rank.LowXpForLevel) * ratio);
        m_progressBarXpText.Value = string.Create(CultureInfo.InvariantCulture, $"{xp} / {rank.HighXpForLevel}");
    }

    private void SetLoss(float from, float to) => Stretch(m_progressBarStasis, from, to);

    private static void Stretch(RectTransform bar, float from, float to)
    {
        // The anchors carry the ends as shares of the parent's width, and a stretch with no
        // length, such as 0 to 0, is switched off.
        bar.AnchorMin = new(from, 0);
        bar.AnchorMax = new(to, 1);
        bar.SceneObject.Active = to > from;
    }
}

/// <summary>From the highest rank on only the place among the best counts.</summary>
public sealed partial class VeteranLevelRewardUI : RankRewardUI
{
    [Authored] private Rank m_rank;
    [Authored] private Text m_motivationText;
    [Authored] private Particles? m_rankUpFx;
    [Authored] private SceneObject? m_feast;

    private bool m_newRank;

    protected override void Fill(EndOfGameGains gains)
    {
        var now = gains.NewRank!;
        // Compares levels only; a better or worse place within the same level isn't a new rank.
        m_newRank = now.Level != gains.PreviousRank!.Level;
        if (m_feast != null)
            m_feast.Active = IsWin;
        // A new rank goes before the result: the text for a win or for staying is only chosen when
        // the level is unchanged.
        m_motivationText.Value = m_newRank ? GameSingleton.GetText(i18nTextKey.REWARD_RANK_BECOME_VETERAN)
            : IsWin ? GameSingleton.GetText(i18nTextKey.REWARD_RANK_NEW_VETERAN_RANKING) : GameSingleton.GetText("REWARD_RANK_STILL_VETERAN");
        m_rank.SetRank(now.Level, now.Ranking, forceRanking: true);
        Hide(m_motivationText.Transform);
    }

    protected override IEnumerator Play()
    {
        PlayDeltaSound();
        yield return Waitable.Seconds(POP);
        // The effect starts together with the pop of the text, after the sound has had 0.3 seconds
        // to itself.
        if (m_newRank && m_rankUpFx != null)
            m_rankUpFx.Play();
        yield return Pop(m_motivationText.Transform);
    }
}
