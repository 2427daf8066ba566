namespace Corvane.ZEP.Questing;

/// <summary>The player's quests on the main menu. New ones slide in from above, one after another.</summary>
public sealed partial class QuestSummaryUI : Component
{
    private const float SLIDE_SECONDS = 0.5f, REST_SECONDS = 1;
    private const int USUAL_QUESTS = 3, EMPTY_SLOTS = 2;

    [Authored] private Text m_title;

    /// <summary>The list is scrolled by its place.</summary>
    [Authored] private RectTransform m_questsContainer;

    [Authored] private ChallengeUI m_questTemplate;
    [Authored] private SceneObject m_emptySlot;
    [Authored] private ChallengeToCome m_challengeToCome;
    [Authored] private int m_cellHeight = 147;
    [Authored] private float m_newQuestDisplayDelay = 0.5f;
    [Authored] private float m_fxDelay = 0.2f;
    [Authored] private Particles m_fxDailyUnlock;

    private readonly List<ChallengeUI> m_questListUI = [];
    private List<PlayerQuest> m_allQuests = [];
    private int m_numNewQuests;
    private ChallengeToCome m_challengeToComeInstance = null!;
    private bool m_running;

    /// <summary>A new quest has arrived.</summary>
    [Authored]
    public event Action? OnFxPlayed;

    /// <summary>The player wants to do it now.</summary>
    public event Action<PlayerQuest>? OnQuestClick;

    /// <param name="newQuests">Those that the player hasn't seen.</param>
    /// <param name="runningQuests">The others.</param>
    /// <param name="dailyResetAvailable">One of them may be exchanged today.</param>
    /// <param name="nextTime">When new ones come, in UTC.</param>
    /// <param name="titleText">The list's title.</param>
    /// <param name="displayChallengeToCome">Counts down to the new ones.</param>
    public void SetInfos(IReadOnlyList<PlayerQuest> newQuests, IReadOnlyList<PlayerQuest> runningQuests, bool dailyResetAvailable, DateTime nextTime, string titleText,
        bool displayChallengeToCome)
    {
        m_challengeToComeInstance.SceneObject.Active = displayChallengeToCome;
        m_challengeToComeInstance.SetNextTime(nextTime);
        m_title.Value = titleText;
        List<PlayerQuest> all = [.. newQuests, .. runningQuests];
        // One that was seen elsewhere is no longer above the others, out of sight.
        bool isSame = m_allQuests.Count == all.Count && m_allQuests.TrueForAll(all.Contains) && (m_running || m_numNewQuests == newQuests.Count);
        if (isSame)
            all = m_allQuests.ConvertAll(q => all.Find(q.Equals)!); // the server's last word of each
        m_allQuests = all;
        for (int i = 0; i < all.Count; i++)
        {
            var cell = GetChallengeUI(i);
            cell.SetInfo(all[i], dailyResetAvailable, reward: false);
            cell.SceneObject.Active = true;
        }
        foreach (var spare in m_questListUI.Skip(all.Count))
            spare.SceneObject.Active = false;
        if (isSame)
            return;
        m_numNewQuests = newQuests.Count;
        ScrollTo(m_cellHeight * m_numNewQuests);
    }

    public void OnLanguageChanged(string titleText)
    {
        m_title.Value = titleText;
        m_challengeToComeInstance.Write();
        foreach (var cell in m_questListUI.Where(c => c.SceneObject.Active))
            cell.UpdateInfos();
    }

    /// <summary>Brings the new quests into sight, the last one first, and tells the server that they were seen.</summary>
    public IEnumerator PlayNewQuests()
    {
        if (m_running || m_numNewQuests == 0)
            yield break;
        m_running = true;
        try
        {
            yield return Waitable.Seconds(m_newQuestDisplayDelay);
            while (m_numNewQuests > 0)
            {
                var quest = m_allQuests[--m_numNewQuests];
                Run(LaunchFX());
                float from = m_questsContainer.AnchoredPosition.Y;
                int slide = Tween.Value(SceneObject, from, from - m_cellHeight, SLIDE_SECONDS, ScrollTo, Ease.InOutCubic);
                while (Tween.Running(slide))
                    yield return null;
                quest.Seen = true;
                ZepMain.QuestFrame?.MarkQuestAsSeenCmd([quest.Uuid]);
                yield return Waitable.Seconds(REST_SECONDS);
            }
            ScrollTo(0);
        }
        finally
        {
            m_running = false;
        }
    }

    protected override void WhenCreated()
    {
        m_fxDailyUnlock.Stop();
        GetChallengeUI(USUAL_QUESTS - 1);
        m_challengeToComeInstance = m_challengeToCome.Copy(m_questsContainer);
        for (int i = 0; i < EMPTY_SLOTS; i++)
            m_emptySlot.Copy(m_questsContainer);
    }

    private ChallengeUI GetChallengeUI(int index)
    {
        while (m_questListUI.Count <= index)
        {
            var cell = m_questTemplate.Copy(m_questsContainer);
            if (m_questListUI.Count > 0)
                cell.Transform.Index = m_questListUI[^1].Transform.Index + 1; // not below the countdown
            cell.SceneObject.Active = false;
            cell.OnWayClick += quest => OnQuestClick?.Invoke(quest);
            m_questListUI.Add(cell);
        }
        return m_questListUI[index];
    }

    private IEnumerator LaunchFX()
    {
        yield return Waitable.Seconds(m_fxDelay);
        OnFxPlayed?.Invoke();
        m_fxDailyUnlock.Play();
    }

    private void ScrollTo(float y) => m_questsContainer.AnchoredPosition = new Vector2(m_questsContainer.AnchoredPosition.X, y);
}
