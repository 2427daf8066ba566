/*
 * Plays the end of a draft run as one routine, ShowResult: a cup with its praise, the counting of
 * tokens and zubels, then the opening chest and its boosters. Initialize has to come first, as it
 * hands over the boosters and wires the exit button. That button shares two flags with the
 * routine: until m_isChestOpen is set, a click sets m_isHurried and speeds up the stacks;
 * afterwards it raises OnExitRequested. If the screen is closed midway, the routine stops at its
 * next IsOpen check.
 */
using Corvane.ZEP.Bars;
using com.corvane.zep.data;
using Corvane.ZEP.Rewarding;
using Corvane.ZEP.Screens;
using Corvane.ZEP.Shops;

namespace Corvane.ZEP.Drafts;

/// <summary>The end of a run: first a cup, then the tokens become coins, and the chest opens.</summary>
public sealed partial class DraftResultUI : AnimatedMenu
{
    // Side by side above the chest.
    private const float BOOSTER_WIDTH = 320;

    private const string SHOW_REWARDS = "ShowRewards", SHOW_REWARDED_ZUBELS = "ShowRewardedZubels";

    /// <summary>
    /// The index is the result class, 0 to 6. m_cupTemplates goes by the same one, so the two have
    /// to keep the same order and length.
    /// </summary>
    private static readonly (i18nTextKey Title, i18nTextKey Text)[] s_words =
    [
        (i18nTextKey.DRAFT_RESULT_PHASE0_TITLE, i18nTextKey.DRAFT_RESULT_PHASE0_SUBTEXT),
        (i18nTextKey.DRAFT_RESULT_PHASE1_TITLE, i18nTextKey.DRAFT_RESULT_PHASE1_SUBTEXT),
        (i18nTextKey.DRAFT_RESULT_PHASE2_TITLE, i18nTextKey.DRAFT_RESULT_PHASE2_SUBTEXT),
        (i18nTextKey.DRAFT_RESULT_PHASE3_TITLE, i18nTextKey.DRAFT_RESULT_PHASE3_SUBTEXT),
        (i18nTextKey.DRAFT_RESULT_PHASE4_TITLE, i18nTextKey.DRAFT_RESULT_PHASE4_SUBTEXT),
        (i18nTextKey.DRAFT_RESULT_PERFECT_TITLE, i18nTextKey.DRAFT_RESULT_PERFECT_SUBTEXT),
        (i18nTextKey.DRAFT_RESULT_PERFECT_ALLIN_TITLE, i18nTextKey.DRAFT_RESULT_PERFECT_ALLIN_SUBTEXT),
    ];

    /// <summary>Leads through the moments of the screen.</summary>
    [Authored] private Animator m_scenario;
    [Authored] private DraftTokenStack m_tokenStack, m_zubelStack;
    [Authored] private Text m_title, m_subText;
    [Authored] private Transform m_cupContainer, m_chestContainer, m_boosterContainer, m_boosterFxContainer;

    /// <summary>By how well the run has gone, from 0 to 6.</summary>
    [Authored] private List<DraftRewardCup> m_cupTemplates;

    /// <summary>From 0 to 4.</summary>
    [Authored] private List<DraftRewardChest> m_chestTemplates;
    [Authored] private Text m_rewardedZubelText;
    [Authored] private Button m_exitButton;
    [Authored] private float m_cupIdleDuration = 2;

    /// <summary>Between the counting and the chest.</summary>
    [Authored] private float m_zubelAnimationDelay = 0.4f;
    [Authored] private CoinFlight m_zubelFx;

    private IReadOnlyList<BoosterId> m_boosters = [];
    private bool m_isHurried, m_isChestOpen;

    [Authored] public event Action? OnZubelCurrencyCountSound;

    public event Action? OnExitRequested;

    public void Initialize(IReadOnlyList<BoosterId> boosters)
    {
        m_boosters = boosters;
        m_exitButton.Click += GoOn;
    }

    /// <param name="matchCount">Fights of the run; so for the next two.</param>
    /// <param name="victoryCount">Of them won.</param>
    /// <param name="allInCount">With all at stake.</param>
    /// <param name="tokens">At the end.</param>
    /// <param name="zubels">What they are worth.</param>
    /// <param name="rewardedZubels">What there is on top.</param>
    public IEnumerator ShowResult(int matchCount, int victoryCount, int allInCount, uint tokens, uint zubels, uint rewardedZubels)
    {
        int result = DraftState.GetResultClass(matchCount, victoryCount, allInCount);
        (m_title.Value, m_subText.Value) = (GameSingleton.GetText(s_words[result].Title), GameSingleton.GetText(s_words[result].Text));
        m_rewardedZubelText.Value = $"+{rewardedZubels}";
        m_tokenStack.Initialize(0);
        m_zubelStack.Initialize(0);
        var cup = m_cupTemplates[result].Copy(m_cupContainer);
        cup.SceneObject.Active = true;
        // Runs as a routine of its own, so that a hurried click can end the wait below. Stop then
        // keeps it from going on with the cup, which is destroyed next.
        var praise = Run(Praise(cup));
        yield return new WaitWhile(() => praise.Running && !m_isHurried);
        praise.Stop();
        if (cup != null)
            cup.SceneObject.Destroy();
        if (!IsOpen)
            yield break;

        var chest = m_chestTemplates[DraftState.GetRewardPhase(victoryCount)].Copy(m_chestContainer);
        chest.SceneObject.Active = true;
        m_title.Value = GameSingleton.GetText(i18nTextKey.DRAFT_RESULT_REWARDS_TITLE);
        m_scenario.Set(SHOW_REWARDS, true);
        chest.ForcePrepareAnim();
        // Without tokens there is nothing to count, and the chest opens without the delay.
        if (tokens > 0)
        {
            // Both stacks count side by side, but the routine waits for the zubels alone.
            Run(m_tokenStack.ChangeValue((int)tokens));
            yield return m_zubelStack.ChangeValue((int)zubels);
            yield return Waitable.Seconds(m_zubelAnimationDelay);
        }
        yield return chest.LaunchOpenAnim();
        // From now on the exit button leaves instead of hurrying. The rewards follow without a
        // pause, so no click comes between the two.
        m_isChestOpen = true;
        if (IsOpen)
            ShowRewards();
    }

    public override void Close()
    {
        base.Close();
        // Who leaves early has got all of it, too.
        var purse = CurrencyCountUI.Current;
        if (purse != null)
            purse.CleanAllQueuedUpdates();
    }

    /// <summary>Nobody leaves without having seen the chest open: who can't wait sees it at once.</summary>
    private void GoOn()
    {
        if (!m_isChestOpen)
        {
            // Ends the wait for the cup and hurries the counting; the delay after it and the
            // opening of the chest still run.
            m_isHurried = true;
            m_tokenStack.Hurry();
            m_zubelStack.Hurry();
            return;
        }
        // Switched off first, so that the request to leave goes out once.
        m_exitButton.Interactable = false;
        OnExitRequested?.Invoke();
    }

    private IEnumerator Praise(DraftRewardCup cup)
    {
        yield return cup.Open();
        yield return Waitable.Seconds(m_cupIdleDuration);
        // The cup may be gone after the pause.
        if (cup != null)
            yield return cup.Close();
    }

    private void ShowRewards()
    {
        for (int i = 0; i < m_boosters.Count; i++)
        {
            var booster = GameSingleton.Instance.GetBooster(m_boosters[i]);
            // A booster that isn't found, or gets no pile, leaves its place empty, as the places
            // go by i.
            if (booster == null)
                continue;
            // The effect comes with the first booster, so there is one at most, however many
            // boosters follow.
            if (i == 0 && booster.GetBoosterRewardFXPrefab().Is(out SceneObject? fx))
                fx.Copy(m_boosterFxContainer).Active = true;
            var character = BoosterPile.Create(booster, m_boosterContainer);
            if (character == null)
                continue;
            // Centred on where the pile was created: two boosters go to -160 and +160, three to
            // -320, 0 and +320. Dividing by 2f keeps the half step that even counts need.
            character.Transform.LocalPosition += new Vector3((i - (m_boosters.Count - 1) / 2f) * BOOSTER_WIDTH, 0, 0);
            character.OnOpenBoosterStateChange(OpenBoosterAnimationController.OpenBoosterState.IDLE);
        }
        m_scenario.Set(SHOW_REWARDED_ZUBELS, true);
        var purse = CurrencyCountUI.Current;
        // Without a purse the coin flight and its sound are left out too.
        if (purse == null)
            return;
        purse.Hide = false;
        m_zubelFx.Fly(purse.ZubelIconContainer);
        purse.ExecuteFirstZubelsUpdate();
        OnZubelCurrencyCountSound?.Invoke();
    }
}
