using Corvane.ZEP.Screens;
using Corvane.ZEP.Screens.Widgets;
using com.corvane.zep.data;

namespace Corvane.ZEP.Questing;

/// <summary>Presents new quests, one at a time; the next one comes when the last has gone.</summary>
public sealed partial class QuestUI : AnimatedMenu
{
    private const float SHADE_SECONDS = 0.15f;

    /// <summary>By then a page has left, and the next one may come without the menu flashing up between them.</summary>
    private const float TURN_SECONDS = 0.195f;

    [Authored] private Button m_continueButton;

    /// <summary>Below the page: a press beside the button takes it, too.</summary>
    [Authored] private SceneObject m_stop;
    [Authored] private ChallengeUI m_challengeUI;
    [Authored] private Text m_questTypeTitle;

    /// <summary>Stays over the menu from the first quest to the last, or it would flash between them.</summary>
    [Authored] private CanvasGroup m_shade;

    /// <summary>A sign for each quest; that of the shown one is lit.</summary>
    [Authored] private Image m_dot;
    [Authored] private Sprite m_litDot;

    /// <summary>The pages that follow.</summary>
    [Authored] private SceneObject m_pile;

    private readonly List<Image> m_dots = [];
    private PlayerQuest[] m_quests = [];
    private Sprite? m_plainDot;
    private int m_pages, m_index = -1;
    private float m_leaving;

    public bool Finished => m_index >= m_pages;

    private bool IsLast => m_index == m_pages - 1;

    /// <param name="quests">Shown by their kinds: daily ones first, then those for once, then those of events.</param>
    /// <param name="most">How many get a page; whoever has seen the last one has been told of the others, too.</param>
    public void SetInfo(IEnumerable<PlayerQuest> quests, int most = int.MaxValue)
    {
        (m_quests, m_index) = ([.. quests.OrderBy(q => q.QuestType)], -1);
        m_pages = Math.Min(m_quests.Length, most);
        m_plainDot = m_dot.Sprite;
        for (int i = 0; m_pages > 1 && i < m_pages; i++)
            m_dots.Add(m_dot.Copy(m_dot.Transform.Parent));
        m_dots.ForEach(d => d.SceneObject.Active = true);
    }

    /// <summary>Shows all quests, one after the other.</summary>
    public IEnumerator Present()
    {
        while (++m_index < m_pages)
        {
            Fill(m_quests[m_index]);
            Open();
            while (this != null && CurrentState != State.NONE && (IsLast || m_leaving < TURN_SECONDS))
                yield return null;
            if (this == null)
                yield break;
        }
    }

    public override void Open()
    {
        m_continueButton.Interactable = true;
        m_leaving = 0;
        base.Open();
    }

    public override void Close()
    {
        m_continueButton.Interactable = false;
        base.Close();
    }

    protected override void WhenStarted()
    {
        m_continueButton.Click += Close;
        m_stop.GetOrAdd<EventListener>().OnPointerClick += _ =>
        {
            if (CurrentState == State.IDLE)
                Close();
        };
    }

    protected override void EachFrame()
    {
        bool isLeaving = CurrentState == State.CLOSING;
        m_leaving = isLeaving ? m_leaving + Clock.Delta : 0;
        m_shade.Alpha += (isLeaving && IsLast ? -1 : 1) * Clock.Delta / SHADE_SECONDS;
    }

    private void Fill(PlayerQuest quest)
    {
        m_challengeUI.SetInfo(quest, dailyResetAvailable: false, reward: true);
        m_pile.Active = !IsLast;
        for (int i = 0; i < m_dots.Count; i++)
            m_dots[i].Sprite = i == m_index ? m_litDot : m_plainDot;
        if (quest.QuestType != QuestType.EveryDay)
            m_questTypeTitle.Value = GameSingleton.GetText(quest.QuestType switch
            {
                QuestType.Daily => i18nTextKey.DAILY_QUEST_UNLOCK,
                QuestType.Event => i18nTextKey.EVENT_QUEST_UNLOCK,
                _ => i18nTextKey.QUEST_UNLOCK,
            });
        MarkAsSeen();
    }

    private void MarkAsSeen()
    {
        var told = (IsLast ? m_quests[m_index..] : [m_quests[m_index]]).Where(static q => !q.Seen).ToList();
        if (told.Count == 0)
            return;
        told.ForEach(static q => q.Seen = true);
        ZepMain.QuestFrame?.MarkQuestAsSeenCmd(told.Select(static q => q.Uuid));
    }
}

/// <summary>Shows new quests in a window of their own, from its making to its end.</summary>
public sealed class NewQuestDisplayHelper : UICreator.IScreenBlocker
{
    private Routine m_routine;
    private bool m_isRunning;

    /// <summary>One at a time: a display that still runs is given up, and its callback never comes.</summary>
    public Routine Execute(IReadOnlyList<PlayerQuest> playerQuest, Action? onFinished = null, CanvasLevel canvasLevel = CanvasLevel.Middle, int most = int.MaxValue)
    {
        if (m_isRunning)
        {
            EngineLog.Warning("[NewQuestDisplayHelper] still running, previous reward will be canceled");
            Dispose();
        }
        return m_routine = GameSingleton.Instance.Run(Display(playerQuest, onFinished, canvasLevel, most));
    }

    /// <summary>Takes a running display away, without its callback.</summary>
    public void Dispose() => m_routine.Stop();

    private IEnumerator Display(IReadOnlyList<PlayerQuest> quests, Action? onFinished, CanvasLevel canvasLevel, int most)
    {
        m_isRunning = true;
        QuestUI? screen = null;
        using var shield = ShortcutManager.Shield(UICreator.CanvasAt(canvasLevel));
        try
        {
            if (quests.Count > 0)
            {
                yield return Make(canvasLevel);
                screen = UICreator.Instance.GetUI<QuestUI>(UIMenu.EndGameQuests);
            }
            if (screen != null)
            {
                screen.SetInfo(quests, most);
                yield return null;
                yield return screen.Present();
            }
        }
        finally
        {
            UICreator.Instance.Unload(UIMenu.EndGameQuests, screen);
            m_isRunning = false;
        }
        onFinished?.Invoke();
    }

    private IEnumerator Make(CanvasLevel canvasLevel)
    {
        UICreator.Instance.BlockScreen(true, this);
        try
        {
            yield return UICreator.Instance.CreateUIAsync<QuestUI>(UIMenu.EndGameQuests, canvasLevel);
        }
        finally
        {
            if (GameSingleton.HasInstance)
                UICreator.Instance.BlockScreen(false, this);
        }
    }
}
