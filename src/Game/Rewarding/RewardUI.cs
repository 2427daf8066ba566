using Corvane.ZEP.Bars;
using Corvane.ZEP.Core.Archives;
using Corvane.ZEP.Decks;
using Corvane.ZEP.Questing;
using Corvane.ZEP.Screens;
using Corvane.ZEP.Screens.Drawing;
using Corvane.ZEP.Screens.Widgets;

namespace Corvane.ZEP.Rewarding;

/// <summary>
/// Hands over what the player has earned, page by page. Who shows it makes the screen, fills it, opens it and closes it on
/// <see cref="OnContinueClick"/>; <see cref="RewardDisplayHelper"/> does all that in one call.
/// </summary>
public sealed partial class RewardUI : AnimatedMenu
{
    /// <summary>The most panels of a page.</summary>
    public const int MAX_DISPLAYED_REWARDS = 4;

    /// <summary>From this rank on the place on the ladder counts.</summary>
    private const int VETERAN_LEVEL = 30;

    /// <summary>Below this one there is no season chest yet.</summary>
    private const int FIRST_CHEST_LEVEL = 6;

    private const float WIDEST_PANEL = 1000, SCALE_ALONE = 1.3f;

    /// <summary>What a level brings for the album is narrower than other panels.</summary>
    private const int MOST_OFFERINGS = 5;
    private const float PAGE_WIDTH = 2640;

    /// <summary>In which the last page has gone before new ones.</summary>
    private const float LAST_SECONDS = 0.5f;

    [Authored] private Button m_continueButton;

    /// <summary>Below all that is shown: a press beside the button goes on as well.</summary>
    [Authored] private SceneObject m_stop;
    [Authored] private RectTransform m_rewardLayout;
    [Authored] private RectTransform m_rewardDummyBasePosition;
    [Authored] private RectTransform m_rewardDummyQuestPosition;
    [Authored] private SceneObject? m_rain;

    /// <summary>Behind panels; what fills a page has a light of its own.</summary>
    [Authored] private SceneObject? m_light;
    [Authored] private Graphic? m_background;
    [Authored] private float m_spaceBetweenRewards = 650;
    [Authored] private RendererSortingOverrider? m_sortingOverrider;
    [Authored] private float m_openDelay = 0.1f;
    [Authored] private float m_closeDelay = 0.1f;
    [Authored] private ChallengeUI m_challenge;

    /// <summary>Copied for each of several quests, whose title is above them all.</summary>
    [Authored] private ChallengeUI m_questSlip;
    [Authored] private SceneObject m_questsTitle;
    [Authored] private Text m_questsTitleText;

    private readonly List<List<AbstractRewardUI>> m_rewards = [];
    private int m_currentRewardsListIndex, m_maxDisplayRewards = MAX_DISPLAYED_REWARDS;
    private bool m_closeBetweenList, m_isListening, m_hasPictures;

    /// <summary>The opening has come to the first page, which nobody may miss.</summary>
    private bool m_hasBegun;
    private Routine m_showRewardRoutine;

    /// <summary>How the panels of items are dealt out to pages.</summary>
    private enum RewardGroup { NONE, GROUP_BY_GENRE, SEPARATE_ALL }

    /// <summary>The player goes on from the last page.</summary>
    public event Action? OnContinueClick;

    public int PageCount => m_rewards.Count;

    /// <summary>The one that is shown, from 0 on.</summary>
    public int Page => m_currentRewardsListIndex;

    /// <summary>Makes all pages. It may run while the screen isn't active yet, and must end before the screen opens.</summary>
    /// <param name="gainRewards">What to show.</param>
    /// <param name="endFight">How the fight ended that changed the rank.</param>
    /// <param name="playerQuest">The quest that brought it, to be shown on top.</param>
    /// <param name="forcedDisplayRewards">Panels on a page, at most <see cref="MAX_DISPLAYED_REWARDS"/>.</param>
    /// <param name="forceCloseBetweenList">The whole screen closes between two pages.</param>
    public IEnumerator SetInfo(EndOfGameGains gainRewards, EndFight? endFight = null, PlayerQuest? playerQuest = null,
        int forcedDisplayRewards = MAX_DISPLAYED_REWARDS, bool forceCloseBetweenList = false)
    {
        yield return Clear(forcedDisplayRewards, forceCloseBetweenList);
        ShowQuest(playerQuest);
        bool startsPage = false;
        if (gainRewards.DailyWins is { Zubels: > 0 } wins)
        {
            Add(m_victoryZubelRewardPath, newList: false, (VictoryZubelRewardUI p) => p.SetInfo(wins.Zubels, wins.WinCount, wins.WinCountMax, gainRewards.Streak));
            startsPage = true;
        }
        AddRank(gainRewards, endFight ?? EndFight.Lose);
        if (gainRewards is { IsNewBestRank: true, NewRank.Level: >= FIRST_CHEST_LEVEL and var level })
            Add(m_updatedSeasonRankRewardPath, newList: true, (UpdatedSeasonRankRewardUI p) => p.SetInfo(level, endOfSeason: false));
        if (gainRewards.HasEndOfSeasonLevel)
            Add(m_updatedSeasonRankRewardPath, newList: true, (UpdatedSeasonRankRewardUI p) => p.SetInfo(gainRewards.EndOfSeasonLevel, endOfSeason: true));
        yield return AddRewardUIs(gainRewards, startsPage || gainRewards.HasEndOfSeasonLevel, gainRewards.HasEndOfSeasonLevel ? RewardGroup.GROUP_BY_GENRE : RewardGroup.NONE);
        var gifts = ZepMain.DeckConfiguration!.DeckPresetsUnlockable;
        foreach (var deck in gainRewards.GodsUnlocked.Select(god => gifts.FirstOrDefault(d => d.God == god)).OfType<Deck>())
            yield return AddDeck(deck);
        if (gainRewards.HasEvolutiveCardReward)
            AddEvolutiveCards(gainRewards.EvolutiveCards!, gainRewards.OnlyUseForOfferings);
        foreach (var deck in gainRewards.DecksUnlocked)
            yield return AddDeck(deck);
        yield return Sort();
    }

    /// <summary>Makes one page of several quests, each above its only gain. The coins of a win have no quest.</summary>
    public IEnumerator SetInfo(IReadOnlyList<(PlayerQuest? Quest, EndOfGameGains Gains)> quests)
    {
        yield return Clear(MAX_DISPLAYED_REWARDS, closesBetween: false);
        ShowQuest(null);
        m_questsTitle.Active = true;
        m_questsTitleText.Value = GameSingleton.GetText(quests.Any(static q => q.Quest == null) ? "REWARD_ALL_TEXT" : quests.Count > 1 ? "REWARD_QUESTS_TEXT" : "REWARD_QUEST_TEXT");
        m_rewardLayout.Position = m_rewardDummyQuestPosition.Position;
        foreach (var (quest, gains) in quests)
        {
            int before = m_rewards.Sum(p => p.Count);
            if (gains.DailyWins is { } wins)
                Add(m_victoryZubelRewardPath, newList: false, (VictoryZubelRewardUI p) => p.SetInfoBesideQuests(wins.Zubels, wins.WinCount, wins.WinCountMax));
            yield return AddRewardUIs(gains, newList: false, RewardGroup.NONE);
            if (quest == null || m_rewards.Sum(p => p.Count) == before)
                continue;
            var slip = m_questSlip.Copy(m_rewards[^1][^1].Transform);
            slip.Transform.Index = 0; // pictures may step over its edge
            slip.SetInfo(quest, dailyResetAvailable: false, reward: true);
            slip.SceneObject.Active = true;
        }
        yield return Sort();
    }

    /// <summary>One that is open already stays, with its new pages.</summary>
    public override void Open()
    {
        if (CurrentState == State.IDLE)
        {
            Pointers.SkipHaste();
            m_showRewardRoutine = Run(ShowPage(m_rewards[0]));
            return;
        }
        m_hasBegun = false;
        base.Open();
        if (m_isListening)
            return;
        m_isListening = true;
        m_continueButton.Click += Press;
    }

    public override void Close()
    {
        StopListening();
        foreach (var panel in m_rewards.SelectMany(p => p).Where(p => p.SceneObject.ActiveInScene))
            panel.Close();
        base.Close();
    }

    public override void OnCloseAnimationComplete()
    {
        base.OnCloseAnimationComplete();
        foreach (var panel in m_rewards.SelectMany(p => p))
            panel.SceneObject.Active = false;
        // Another reward may follow in this window, whose coins have still to fly.
        if (CurrencyCountUI.Current is var counter && counter != null && !counter.IsKept)
            counter.CleanAllQueuedUpdates();
    }

    /// <summary>The opening has come to the place of the panels.</summary>
    [Callable]
    public void ShowReward()
    {
        if (CurrentState != State.OPENING)
            return;
        m_hasBegun = true;
        if (m_currentRewardsListIndex >= m_rewards.Count)
            EngineLog.Error("[RewardUI.showReward] no reward to display");
        else
            m_showRewardRoutine = Run(ShowPage(m_rewards[m_currentRewardsListIndex]));
    }

    /// <summary>To the next page, or past the last one.</summary>
    public void Continue()
    {
        if (!m_hasBegun)
            return;
        if (m_currentRewardsListIndex < m_rewards.Count)
            m_currentRewardsListIndex++;
        if (m_currentRewardsListIndex >= m_rewards.Count)
        {
            OnContinueClick?.Invoke();
            return;
        }
        m_showRewardRoutine.Stop();
        Pointers.SkipHaste();
        if (m_closeBetweenList)
            GameSingleton.Instance.Run(Reopen());
        else
            m_showRewardRoutine = Run(ShowPage(m_rewards[m_currentRewardsListIndex]));
    }

    protected override void WhenCreated()
    {
        base.WhenCreated();
        m_stop.GetOrAdd<EventListener>().OnPointerClick += _ =>
        {
            if (CurrentState == State.IDLE)
                Press();
        };
        // A defeat changes its colours.
        if (m_background != null && m_background.Material.Is(out Material? night))
            m_background.Material = night.Copy();
    }

    protected override void WhenDisabled()
    {
        StopListening();
        base.WhenDisabled();
    }

    private void StopListening()
    {
        if (!m_isListening)
            return;
        m_isListening = false;
        m_continueButton.Click -= Press;
    }

    private void Press()
    {
        if (!Pointers.IsHasty)
            Continue();
    }

    private IEnumerator Reopen()
    {
        yield return CloseCoroutine();
        if (this != null)
            Open();
    }

    private IEnumerator Clear(int panels, bool closesBetween)
    {
        if (!m_hasPictures)
            yield return this.HoldArchive(AssetBundleUtility.BoostersBundleName);
        m_hasPictures = true;
        m_showRewardRoutine.Stop();
        var last = m_rewards.SelectMany(static p => p).Where(static p => p.SceneObject.ActiveInScene).ToList();
        last.ForEach(static p => p.Close());
        for (float waited = 0; waited < LAST_SECONDS && last.Exists(static p => p.SceneObject.ActiveInScene); waited += Clock.Delta)
            yield return null;
        (m_maxDisplayRewards, m_closeBetweenList, m_currentRewardsListIndex) = (Math.Min(panels, MAX_DISPLAYED_REWARDS), closesBetween, 0);
        foreach (var old in m_rewards.SelectMany(p => p))
            old.SceneObject.Destroy();
        m_rewards.Clear();
    }

    private IEnumerator Sort()
    {
        if (m_sortingOverrider != null)
        {
            m_sortingOverrider.CollectRenderers();
            m_sortingOverrider.UpdateRendererSortingOrders();
        }
        yield return null;
    }

    private void ShowQuest(PlayerQuest? quest)
    {
        m_questsTitle.Active = false;
        m_challenge.SceneObject.Active = quest != null;
        if (quest != null)
            m_challenge.SetInfo(quest, dailyResetAvailable: false, reward: true);
        m_rewardLayout.Position = (quest == null ? m_rewardDummyBasePosition : m_rewardDummyQuestPosition).Position;
    }

    private float SpaceFor(int panels) => Math.Min(m_spaceBetweenRewards, PAGE_WIDTH / panels);

    private IEnumerator ShowPage(List<AbstractRewardUI> page)
    {
        foreach (var old in m_rewards.Where(p => p != page).SelectMany(p => p).Where(p => p.SceneObject.ActiveInScene))
        {
            old.Close();
            yield return Waitable.Seconds(m_closeDelay);
        }
        yield return null;
        bool hasPanels = page.TrueForAll(static p => ((RectTransform)p.Transform).Rect.Width < WIDEST_PANEL);
        if (m_light != null)
            m_light.Active = hasPanels;
        float scale = hasPanels && page.Count == 1 && !m_challenge.SceneObject.Active && !m_questsTitle.Active ? SCALE_ALONE : 1;
        float step = SpaceFor(page.Count), at = -step * (page.Count - 1) / 2;
        foreach (var panel in page)
        {
            panel.FullText = page.Count < 2;
            panel.Transform.LocalScale = new(scale, scale, 1);
            panel.Transform.LocalPosition += new System.Numerics.Vector3(at, 0, 0);
            panel.Open();
            at += step;
            yield return Waitable.Seconds(m_openDelay);
        }
    }
}
