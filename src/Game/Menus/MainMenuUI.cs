using com.corvane.zep.data;
using Corvane.ZEP.Profiles;
using Corvane.ZEP.Questing;
using Corvane.ZEP.Screens;
using Corvane.ZEP.Screens.Widgets;
using Corvane.ZEP.Tutorials;

namespace Corvane.ZEP.Menus;

/// <summary>Where every way begins. It says what was pressed and leaves all else to the state.</summary>
public sealed partial class MainMenuUI : AnimatedMenu
{
    private const float HOVER_SECONDS = 1, MODE_STEP = 184, MINUTE = 60;

    /// <summary>As many as the list has room for beside an event.</summary>
    private const int DAY_QUESTS = 3;

    private static readonly Vector2 s_rightOf = new(1, 0.5f), s_above = new(0.5f, 1);

    [Authored] private Button m_playButton, m_dungeonButton, m_draftButton, m_tournamentButton, m_collectionButton, m_shopButton, m_boosterButton;
    [Authored] private AnimatedMenu m_boosterButtonAnimated;
    [Authored] private Counter m_boosterCounter;
    [Authored] private ChallengeUI m_eventUI;
    [Authored] private QuestSummaryUI m_questSummaryUI;
    [Authored] private Button m_wheelButton;
    [Authored] private AnimatedMenu m_wheelButtonAnimated;
    [Authored] private Counter m_ellundicTokenCounter;
    [Authored] private AnimatedMenu m_godAnimator;
    [Authored] private SceneObject m_compensationRemainingTimeContainer;
    [Authored] private Text m_compensationRemainingTime;
    [Authored] private Counter m_collectionModificationsCounter;

    /// <summary>What the two modes say below their names while they are locked.</summary>
    [Authored] private Text m_dungeonLock, m_draftLock;

    /// <summary>The grey tiles below those of the wheel and the packets.</summary>
    [Authored] private RectTransform m_noToken, m_noPacket;

    [Authored] private MenuHint m_hint;

    /// <summary>The way to challenge somebody, below the modes.</summary>
    [Authored] private RectTransform m_challenging;

    private NewsUI? m_news;
    private bool m_canAnimatedEventButton;
    private int m_rollOverTutoTooltipTweenId;
    private Routine m_newQuests;

    /// <summary>Somebody tries a mode that is locked.</summary>
    [Authored] public event Action? OnLockedClick;

    public event Action? OnPlayClick;
    public event Action? OnDungeonClick;
    public event Action? OnDraftClick;
    public event Action? OnTournamentClick;
    public event Action? OnCollectionClick;
    public event Action? OnShopClick;
    public event Action? OnBoosterSummaryClick;
    public event Action? OnOfferingsClick;
    public event Action? OnNewQuestsDisplayed;

    public Button WheelButton => m_wheelButton;
    public Button PlayButton => m_playButton;
    public Button CollectionButton => m_collectionButton;
    public Button ShopButton => m_shopButton;
    public Button BoosterButton => m_boosterButton;
    public Button DungeonButton => m_dungeonButton;
    public Button DraftButton => m_draftButton;
    public QuestSummaryUI QuestSummary => m_questSummaryUI;

    private static PlayerProfile Player => ZepMain.PlayerProfile!;

    private static bool IsTutoDone => Player.TutoStep >= TutorialStep.TutoDone;

    /// <summary>What a newcomer was told to do first and hasn't done. It stays in sight until he has, whatever else begins meanwhile.</summary>
    public static List<PlayerQuest> FirstSteps => Player.IsTutorialBlockDone(TutorialBlock.DailyQuests)
        ? []
        : ZepMain.QuestManager.GetPlayerQuests(static q => q is { QuestType: QuestType.Once, QuestState: QuestStatus.Started } && q.HasQuestTag(QuestTag.TUTO));

    /// <summary>First steps take the places of quests of the day; as many as fill the list stand alone.</summary>
    private static bool ListsDay => IsTutoDone && FirstSteps.Count < DAY_QUESTS;

    private static string Title => GameSingleton.GetText(ListsDay ? i18nTextKey.TUMBRIXS_CHALLENGE : i18nTextKey.TUTORIAL_CHALLENGE);

    private static List<PlayerQuest> QuestsOfDay
    {
        get
        {
            var quests = ZepMain.QuestManager.GetPlayerQuests(static q => q is { QuestType: QuestType.Daily, QuestState: QuestStatus.Started });
            return FirstSteps is { Count: > 0 } steps ? [.. steps, .. quests.OrderBy(static q => q.Uuid.Value).Take(DAY_QUESTS - steps.Count)] : quests;
        }
    }

    /// <summary>Quests that exist once, as many as the day's list has free places for. Whoever hasn't heard of one gets a letter first.</summary>
    public static List<PlayerQuest> GetQuestsForFreePlaces()
    {
        var day = QuestsOfDay;
        return [.. ZepMain.QuestManager.GetPlayerQuests(static q => q is { QuestType: QuestType.Once, QuestState: QuestStatus.Started, IsHidden: false }).Except(day)
            .OrderBy(static q => q.Uuid.Value).Take(DAY_QUESTS - day.Count)];
    }

    /// <summary>The quests to be listed: those of the day, before that those of the tutorial.</summary>
    public static List<PlayerQuest> GetDisplayableQuests(bool seen)
    {
        var quests = ListsDay ? QuestsOfDay : ZepMain.QuestManager.GetPlayerQuests(static q => q.QuestType == QuestType.Once && (!IsTutoDone || q.QuestState == QuestStatus.Started));
        if (ListsDay && seen)
            quests.AddRange(GetQuestsForFreePlaces());
        return [.. quests.Where(q => !q.IsHidden && q.Seen == seen)
            .OrderBy(static q => q.QuestState).ThenByDescending(static q => q.HasQuestTag(QuestTag.TUTO)).ThenBy(static q => q.QuestType == QuestType.Once)
            .ThenBy(static q => q.StartDate ?? DateTime.MaxValue).ThenBy(static q => q.Uuid.Value)]; // the others keep their places, whichever was counted last
    }

    /// <summary>Of several that go on, one that can still be done, and of these the one that ends first.</summary>
    public static PlayerQuest? GetDisplayableEventQuest()
    {
        var now = Clock.LocalNow;
        return IsTutoDone ? ZepMain.QuestManager.GetPlayerQuests(QuestType.Event).Where(q => !q.IsHidden && q.StartDate < now && q.EndDate > now)
            .OrderBy(static q => q.QuestState).ThenBy(static q => q.EndDate).ThenBy(static q => q.Uuid.Value).FirstOrDefault() : null;
    }

    public override void Open()
    {
        base.Open();
        m_godAnimator.Open();
    }

    public override void Close()
    {
        base.Close();
        foreach (var part in new[] { m_godAnimator, m_boosterButtonAnimated, m_wheelButtonAnimated, m_specialPackButtonAnimated, m_hint })
            part.Close();
        ShowTopButtons(false);
    }

    public void SetInfo()
    {
        UpdateBoosters();
        UpdateEllundicToken();
        UpdateOfferingsCounter();
        UpdateCollectionModificationsCounter();
    }

    /// <summary>The opening has come to the tiles that aren't always there.</summary>
    [Callable]
    public void AnimateEventButtons()
    {
        m_canAnimatedEventButton = true;
        ShowTopButtons(true); // not sooner: other buttons stood there, and a press may still be on its way
        UpdateBoosters();
        UpdateEllundicToken();
        UpdateCollectionModificationsCounter();
    }

    [Callable]
    public void OnNewsClicked()
    {
        if (m_news == null || !m_news.IsOpen)
            Run(this.ShowWindow<NewsUI>(UIMenu.NewsUI, news => m_news = news, CanvasLevel.Top));
    }

    public void OnOfferingsButtonClicked()
    {
        if (!IsAtWheel)
            OnOfferingsClick?.Invoke();
    }

    public void OnQuestUpdateQuests(bool dailyResetAvailable, DateTime nextTime)
    {
        m_questSummaryUI.SetInfos(GetDisplayableQuests(seen: false), GetDisplayableQuests(seen: true), ListsDay && dailyResetAvailable, nextTime, Title,
            ListsDay);
        ShowEvent();
    }

    private void ShowEvent()
    {
        var special = GetDisplayableEventQuest();
        m_eventUI.SceneObject.Active = special != null;
        if (special != null)
            m_eventUI.SetInfo(special, dailyResetAvailable: false, reward: false);
    }

    /// <summary>It has hours of its own, of which no message tells.</summary>
    private IEnumerator FollowEvent()
    {
        while (true)
        {
            yield return Waitable.Seconds(MINUTE);
            var shown = m_eventUI.SceneObject.Active ? m_eventUI.Info : null;
            if (shown?.Uuid == GetDisplayableEventQuest()?.Uuid)
                continue;
            ShowEvent();
            RefreshshopEntries();
        }
    }

    /// <summary>Asked again meanwhile, it goes on, and tells once.</summary>
    public void DisplayNewQuests()
    {
        if (!m_newQuests.Running)
            m_newQuests = Run(PlayNewQuests());
    }

    public void UpdateBoosters()
    {
        m_boosterCounter.SetValue(Player.TotalBoosters);
        Show(m_boosterButtonAnimated, m_canAnimatedEventButton && Player.TotalBoosters > 0);
    }

    public void UpdateEllundicToken()
    {
        m_ellundicTokenCounter.SetValue((int)Player.WheelTokens);
        Show(m_wheelButtonAnimated, m_canAnimatedEventButton && Player.WheelTokens > 0);
    }

    public static void UpdateOfferingsCounter()
    {
        var topUI = UICreator.Instance.TopUI;
        if (topUI != null)
            topUI.SetOfferingUnseenNb(ZepMain.OfferingsManager.NewlyOwnedCount);
    }

    /// <summary>Texts that no translator knows.</summary>
    public void OnLanguageChanged()
    {
        ShowLocks();
        m_questSummaryUI.OnLanguageChanged(Title);
        if (m_eventUI.SceneObject.Active)
            m_eventUI.UpdateInfos();
        UpdateCollectionModificationsCounter();
        RefreshshopEntries();
    }

    public void ShowLocks()
    {
        Lock(m_dungeonButton, m_dungeonLock, TutorialBlock.UnlockDungeon, TutoHelper.UNLOCK_DUNGEON_LEVEL, i18nTextKey.TUTO_STATE_DUNGEON_LOCKED);
        Lock(m_draftButton, m_draftLock, TutorialBlock.UnlockDraft, TutoHelper.UNLOCK_DRAFT_LEVEL, i18nTextKey.TUTO_STATE_DRAFT_LOCKED);
    }

    /// <summary>Where there is none, what lies below moves up.</summary>
    public void UpdateTournamentButton()
    {
        bool isShown = Player.TournamentManager.First != null;
        m_tournamentButton.SceneObject.Active = isShown;
        m_challenging.AnchoredPosition = new(0, isShown ? 0 : MODE_STEP);
    }

    /// <summary>Cards that the player hasn't seen, and those that he may recycle without a loss for a while.</summary>
    public void UpdateCollectionModificationsCounter()
    {
        int recyclable = Player.VersionManager.RecyclableCardCount;
        m_collectionModificationsCounter.SetValue(recyclable + Player.NewCards.Count);
        m_compensationRemainingTimeContainer.Active = recyclable > 0;
        if (recyclable > 0)
            m_compensationRemainingTime.Value = i18n.RemainingTime(Player.VersionManager.RemainingTime, shortText: false);
    }

    protected override void WhenStarted()
    {
        SpecialEventCustomisationApply();
        m_playButton.Click += () => OnPlayClick?.Invoke();
        m_dungeonButton.Click += () => OnDungeonClick?.Invoke();
        m_draftButton.Click += () => OnDraftClick?.Invoke();
        m_tournamentButton.Click += () => OnTournamentClick?.Invoke();
        m_collectionButton.Click += () => OnCollectionClick?.Invoke();
        m_shopButton.Click += () => OnShopClick?.Invoke();
        m_boosterButton.Click += () => OnBoosterSummaryClick?.Invoke();
        m_wheelButton.Click += OnWheelButtonClicked;
        m_packDetailButton.Click += () => OnPackClick?.Invoke(m_packShopItem);
        ListenTo(m_dungeonButton);
        ListenTo(m_draftButton);
        ExplainRefund();
        ExplainLack(m_noToken, "UI_MAIN_NO_TOKEN");
        ExplainLack(m_noPacket, "UI_SHOP_OPENING_NONE");
        ShowLocks();
        UpdateTournamentButton();
        Run(FollowEvent());
        m_boosterButtonAnimated.SceneObject.Active = m_wheelButtonAnimated.SceneObject.Active = m_specialPackButtonAnimated.SceneObject.Active = false;
    }

    protected override void WhenDestroyed() => ShowTopButtons(false);

    /// <summary>Figures that have a dress for the event of the year, a timeline of its name, put it on.</summary>
    private void SpecialEventCustomisationApply()
    {
        if (GameSingleton.CurrentServerInfo?.Urls?.CurrentEvent is not { Length: > 0 } current)
            return;
        var figures = new List<VectorClip>();
        m_godAnimator.SceneObject.AllBelow(figures, inactive: true);
        foreach (var figure in figures)
        {
            if (figure.Asset is var asset && asset != null && asset.Find(current) is >= 0 and var dressed)
                figure.Initialise(asset, dressed);
        }
    }

    private static void ShowTopButtons(bool shown)
    {
        if (!GameSingleton.HasInstance)
            return;
        var topUI = UICreator.Instance.TopUI;
        if (topUI != null)
            topUI.LadderButtonVisible = topUI.OfferingButtonVisible = shown;
    }

    private static void Show(AnimatedMenu tile, bool shown)
    {
        if (shown && !tile.IsOpen)
            tile.Open();
        else if (!shown)
            tile.Close();
    }

    /// <summary>A mode that opens at a level says so while it is closed.</summary>
    private static void Lock(Button button, Text reason, TutorialBlock block, int level, i18nTextKey text)
    {
        button.Interactable = Player.PlayerRank?.Level >= level || Player.IsTutorialBlockDone(block);
        reason.SceneObject.Active = !button.Interactable;
        reason.Value = GameSingleton.GetText(text, level);
    }

    /// <summary>What the sign on the collection counts down to.</summary>
    private void ExplainRefund()
    {
        var listener = m_collectionButton.SceneObject.GetOrAdd<EventListener>();
        listener.OnPointerEnter += _ =>
        {
            if (!m_compensationRemainingTimeContainer.Active)
                return;
            string end = GameSingleton.GetText(i18nTextKey.DATE_TIME, Clock.LocalNow.AddSeconds(Player.VersionManager.RemainingTime));
            DisplayRollOverTutoTooltip(GameSingleton.GetText("UI_MAIN_REFUND_HINT", end), m_collectionButton.Transform, s_above);
        };
        listener.OnPointerExit += _ => HideRollOverTutoTooltip();
    }

    /// <summary>Only at a press: the pointer rests there after each page of rewards.</summary>
    private void ExplainLack(RectTransform tile, string key)
    {
        var listener = tile.SceneObject.GetOrAdd<EventListener>();
        listener.OnPointerClick += _ =>
        {
            if (m_canAnimatedEventButton)
                m_hint.Show(GameSingleton.GetText(key), tile, s_above);
        };
        listener.OnPointerExit += _ => HideRollOverTutoTooltip();
    }

    private void ListenTo(Button button)
    {
        var listener = button.SceneObject.GetOrAdd<EventListener>();
        listener.OnPointerEnter += _ =>
        {
            if (!button.Interactable)
                DisplayRollOverTutoTooltip(GameSingleton.GetText("UI_MAIN_RANK_HINT"), button.Transform, s_rightOf);
        };
        listener.OnPointerClick += _ =>
        {
            if (!button.Interactable)
                OnLockedClick?.Invoke();
        };
        listener.OnPointerExit += _ => HideRollOverTutoTooltip();
    }

    private void DisplayRollOverTutoTooltip(string message, Transform target, Vector2 position)
    {
        Tween.Cancel(m_rollOverTutoTooltipTweenId);
        m_rollOverTutoTooltipTweenId = Tween.Call(SceneObject, HOVER_SECONDS, () => m_hint.Show(message, (RectTransform)target, position));
    }

    private void HideRollOverTutoTooltip()
    {
        Tween.Cancel(m_rollOverTutoTooltipTweenId);
        m_hint.Close();
    }

    private IEnumerator PlayNewQuests()
    {
        while (!HasFinishedOpening)
            yield return null;
        yield return m_questSummaryUI.PlayNewQuests();
        yield return null; // who is told may ask for the next ones
        m_newQuests = default;
        OnNewQuestsDisplayed?.Invoke();
    }
}
