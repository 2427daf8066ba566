using com.corvane.zep.data;
using Corvane.ZEP.Albums;
using Corvane.ZEP.Bars;
using Corvane.ZEP.Collections;
using Corvane.ZEP.Core.Archives;
using Corvane.ZEP.Decks;
using Corvane.ZEP.Drafts;
using Corvane.ZEP.Dungeons;
using Corvane.ZEP.Matchmaking;
using Corvane.ZEP.Profiles;
using Corvane.ZEP.Questing;
using Corvane.ZEP.Screens;
using Corvane.ZEP.Tournaments;

namespace Corvane.ZEP.Menus;

/// <summary>The main menu: every mode is entered from here.</summary>
public sealed partial class MainMenuState : MainStateBehaviour
{
    private MainMenuUI? m_ui;
    private bool m_isPresenting;

    /// <summary>One thing at each return is news; what can wait waits for another one, or it stands between the player and his next fight.</summary>
    private bool m_hasAsked;

    /// <summary>
    /// What the menu shows by itself, the most urgent first. Each tells whether it had something to show; if so it calls
    /// <see cref="LaunchNextOverlay"/> when that is over.
    /// </summary>
    private Func<bool>[] Overlays => [IsRewarding, ShowCompensation, PresentNewQuests, DisplayNewQuests, ShowTutorialHints];

    /// <summary>Something lies over the menu that has shown itself.</summary>
    private bool IsDisplayingOverlay => ZepMain.QuestManagerUI.Running || m_isSummarising || m_isPresenting;

    public override bool HasRoomForNews => true;

    public override IEnumerator Enter()
    {
        var topUI = UICreator.Instance.TopUI;
        if (topUI != null)
        {
            topUI.CurrencyCount.Hide = false;
            topUI.GameMenu.SetState(GameMenuUI.State.Menu);
        }
        yield return this.HoldArchive(AssetBundleUtility.BoostersBundleName); // quests show what they give
        yield return this.ShowPage<MainMenuUI>(UIMenu.MainMenuUI, Fill);
        LaunchNextOverlay();
        if (m_rematch != null)
            Run(ProposeRematch(m_rematch));
    }

    private void Fill(MainMenuUI ui)
    {
        m_ui = ui;
        this.AtEnd(CleanMainTuto); // nobody is pointed to what he has left
        ZepMain.QuestManager.OnUpdateQuests += OnQuestUpdateQuests;
        this.AtEnd(() => ZepMain.QuestManager.OnUpdateQuests -= OnQuestUpdateQuests);
        ZepMain.OfferingsManager.OnOfferingStateChanged += OnOfferingCounterUpdate;
        this.AtEnd(() => ZepMain.OfferingsManager.OnOfferingStateChanged -= OnOfferingCounterUpdate);
        GameSingleton.FollowLanguage(this, ui.OnLanguageChanged);
        ZepMain.FollowPlayer(this, ListenTo, StopListeningTo);
        RegisterUIEvents(ui);
        FollowRewards();
        ZepMain.QuestManager.DispatchOnUpdateQuests();
    }

    private void RegisterUIEvents(MainMenuUI ui)
    {
        ui.OnPlayClick += () => Goto<MatchMakingState>();
        ui.OnDungeonClick += () => Goto<DungeonState>();
        ui.OnDraftClick += () => Goto<DraftState>();
        ui.OnTournamentClick += () => Goto<TournamentState>();
        ui.OnCollectionClick += () => Goto<CardCollectionState>().AddPreviousMenu<MainMenuState>();
        ui.OnOfferingsClick += () => Goto<OfferingsState>().AddPreviousMenu<MainMenuState>();
        ui.QuestSummary.OnQuestClick += GoTo;
        RegisterShopEvents(ui);
        ui.OnNewQuestsDisplayed += LaunchNextOverlay;
    }

    /// <summary>To the page on which a quest is done, as its own button leads there.</summary>
    private void GoTo(PlayerQuest quest)
    {
        var ui = m_ui!;
        if (quest.Trigger is CreateDeckQuestTrigger)
            Goto<DeckSelectionState>().AddPreviousMenu<MainMenuState>();
        else
            (quest.Trigger switch
            {
                CreateCardQuestTrigger => ui.CollectionButton,
                DraftMatchEndTrigger => ui.DraftButton,
                { Conditions: var conditions } when conditions.Exists(static c => c is InDungeonRoomCondition) => ui.DungeonButton,
                _ => ui.PlayButton,
            }).Press();
    }

    private void ListenTo(PlayerProfile player)
    {
        player.OnTutorialStepUpdate += OnTutorialStepUpdate;
        player.OnTutorialBlockUnlock += OnTutorialBlockUnlock;
        player.OnBoosterCountUpdate += m_ui!.UpdateBoosters;
        player.OnCardCollectionUpdate += OnCardsUpdate;
        player.OnWheelTokensUpdate += OnWheelTokensUpdate;
        player.OnTournamentInfo += m_ui.UpdateTournamentButton;
        player.OnRankUpdate += m_ui.ShowLocks;
        player.OnVersionModification += OnVersionModification;
        m_ui.SetInfo();
    }

    private void StopListeningTo(PlayerProfile player)
    {
        player.OnTutorialStepUpdate -= OnTutorialStepUpdate;
        player.OnTutorialBlockUnlock -= OnTutorialBlockUnlock;
        player.OnBoosterCountUpdate -= m_ui!.UpdateBoosters;
        player.OnCardCollectionUpdate -= OnCardsUpdate;
        player.OnWheelTokensUpdate -= OnWheelTokensUpdate;
        player.OnTournamentInfo -= m_ui.UpdateTournamentButton;
        player.OnRankUpdate -= m_ui.ShowLocks;
        player.OnVersionModification -= OnVersionModification;
    }

    private void OnTutorialStepUpdate(TutorialStep step) => HintAgain();

    private void OnTutorialBlockUnlock(TutorialBlock block) => HintAgain();

    private void OnCardsUpdate()
    {
        m_ui!.UpdateCollectionModificationsCounter();
        if (!ZepMain.PlayerProfile!.IsTutorialBlockDone(TutorialBlock.Recycling))
            HintAgain();
    }

    private void HintAgain()
    {
        if (!IsDisplayingOverlay)
            ShowTutorialHints();
    }

    private void OnWheelTokensUpdate(uint now, uint before, bool fromReward) => m_ui!.UpdateEllundicToken();

    private void OnOfferingCounterUpdate(OfferingId id, OfferingStatus status) => MainMenuUI.UpdateOfferingsCounter();

    private void OnQuestUpdateQuests(bool dailyResetAvailable, DateTime nextTime)
    {
        m_ui!.OnQuestUpdateQuests(dailyResetAvailable, nextTime);
        LaunchNextOverlay();
    }

    private void LaunchNextOverlay()
    {
        // Who is told of the quests of a new link hears of all the rest in a moment, and is then here again.
        if (m_ui == null || AccountLoading.IsTelling || IsDisplayingOverlay || TutoTooltipUI.IsInTheWay)
            return;
        MarkVersionAsSeen();
        foreach (var show in Overlays)
        {
            if (show())
                return;
        }
    }

    /// <summary>Whoever learns the game has no cards yet that a version could change.</summary>
    private static void MarkVersionAsSeen()
    {
        if (ZepMain.PlayerProfile is { VersionManager: { Initialized: true, IsUpToDate: false } version, TutoStep: < TutorialStep.TutoDone })
            version.MarkAsSeen();
    }
}
