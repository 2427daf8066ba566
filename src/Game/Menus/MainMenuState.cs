using System.Collections;
using com.corvane.zep.data;
using Corvane.Core;
using Corvane.ZEP.Albums;
using Corvane.ZEP.Core.Archives;
using Corvane.ZEP.Profiles;
using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Menus;

/// <summary>The main menu: every mode is entered from here.</summary>
public sealed partial class MainMenuState : MainStateBehaviour
{
    private MainMenuUI? m_ui;

    // Whose events this listens to; the next sign-in makes another one.
    private PlayerProfile? m_player;

    public override IEnumerator Enter()
    {
        var topUI = UICreator.Instance.TopUI;
        if (topUI != null)
        {
            topUI.CurrencyCount.Hide = false;
            topUI.GameMenu.SetState(GameMenuUI.State.Menu);
        }
        yield return UICreator.LoadUIBundle(UIMenu.NewsUI); // the window is made in a click
        yield return AssetBundleManager.LoadAssetBundle(AssetBundleUtility.BoostersBundleName); // quests show what they give
        yield return UICreator.Instance.CreateUIAsync<MainMenuUI>(UIMenu.MainMenuUI, CanvasLevel.Standard);
        m_ui = UICreator.Instance.GetUI<MainMenuUI>(UIMenu.MainMenuUI);
        if (m_ui == null)
            yield break;
        ZepMain.QuestManager.OnUpdateQuests += OnQuestUpdateQuests;
        ZepMain.OfferingsManager.OnOfferingStateChanged += OnOfferingCounterUpdate;
        RegisterPlayerProfileEvents();
        ZepMain.OnPlayerProfileLoaded += RegisterPlayerProfileEvents;
        GameSingleton.Instance.OnLanguageChanged += m_ui.OnLanguageChanged;
        m_ui.SetInfo();
        RegisterUIEvents(m_ui);
        ZepMain.QuestManager.DispatchOnUpdateQuests();
        yield return null;
        m_ui.Open();
        LaunchNextOverlay();
    }

    protected override IEnumerator Terminate(bool transition, Option<MainStateBehaviour> nextState)
    {
        StopListening();
        StopAll();
        yield return CloseUI(m_ui, transition);
        UICreator.UnloadUIBundle(UIMenu.NewsUI);
        AssetBundleManager.UnloadAssetBundle(AssetBundleUtility.BoostersBundleName);
    }

    /// <summary>Also when the program ends, without a teardown.</summary>
    protected override void WhenDestroyed()
    {
        base.WhenDestroyed();
        StopListening();
    }

    private void StopListening()
    {
        ZepMain.OnPlayerProfileLoaded -= RegisterPlayerProfileEvents;
        ZepMain.QuestManager.OnUpdateQuests -= OnQuestUpdateQuests;
        ZepMain.OfferingsManager.OnOfferingStateChanged -= OnOfferingCounterUpdate;
        UnregisterPlayerProfileEvents();
        if (m_ui != null && GameSingleton.HasInstance)
            GameSingleton.Instance.OnLanguageChanged -= m_ui.OnLanguageChanged;
    }

    /// <summary>What isn't built yet says so by its button.</summary>
    private void RegisterUIEvents(MainMenuUI ui)
    {
        ui.OnPlayClick += ui.TellNotOpenYet;
        ui.OnDungeonClick += ui.TellNotOpenYet;
        ui.OnDraftClick += ui.TellNotOpenYet;
        ui.OnTournamentClick += ui.TellNotOpenYet;
        ui.OnCollectionClick += ui.TellNotOpenYet;
        ui.OnOfferingsClick += ui.TellNotOpenYet;
        ui.OnShopClick += ui.TellNotOpenYet;
        ui.OnBoosterSummaryClick += ui.TellNotOpenYet;
        ui.OnNewQuestsDisplayed += LaunchNextOverlay;
    }

    private void RegisterPlayerProfileEvents()
    {
        UnregisterPlayerProfileEvents();
        m_player = ZepMain.PlayerProfile;
        if (m_player == null)
            return;
        m_player.OnTutorialStepUpdate += OnTutorialStepUpdate;
        m_player.OnTutorialBlockUnlock += OnTutorialBlockUnlock;
        m_player.OnBoosterCountUpdate += m_ui!.UpdateBoosters;
        m_player.OnCardCollectionUpdate += m_ui.UpdateCollectionModificationsCounter;
        m_player.OnWheelTokensUpdate += OnWheelTokensUpdate;
        m_player.OnTournamentInfo += m_ui.UpdateTournamentButton;
    }

    private void UnregisterPlayerProfileEvents()
    {
        if (m_player == null)
            return;
        m_player.OnTutorialStepUpdate -= OnTutorialStepUpdate;
        m_player.OnTutorialBlockUnlock -= OnTutorialBlockUnlock;
        m_player.OnBoosterCountUpdate -= m_ui!.UpdateBoosters;
        m_player.OnCardCollectionUpdate -= m_ui.UpdateCollectionModificationsCounter;
        m_player.OnWheelTokensUpdate -= OnWheelTokensUpdate;
        m_player.OnTournamentInfo -= m_ui.UpdateTournamentButton;
        m_player = null;
    }

    private void OnTutorialStepUpdate(TutorialStep step) => InitUiFromTutorialStep();

    private void OnTutorialBlockUnlock(TutorialBlock block) => InitUiFromTutorialStep();

    private void OnWheelTokensUpdate(uint now, uint before, bool fromReward) => m_ui!.UpdateEllundicToken();

    private void OnOfferingCounterUpdate(OfferingId id, OfferingStatus status) => MainMenuUI.UpdateOfferingsCounter();

    private void OnQuestUpdateQuests(bool dailyResetAvailable, DateTime nextTime)
    {
        m_ui!.OnQuestUpdateQuests(dailyResetAvailable, nextTime);
        LaunchNextOverlay();
    }

    /// <summary>New quests come before the hints for newcomers. Rewards, and what a new version changed, will come before both.</summary>
    private void LaunchNextOverlay()
    {
        var player = ZepMain.PlayerProfile!;
        // Whoever learns the game has no cards yet that a version could change.
        if (player.VersionManager is { Initialized: true, IsUpToDate: false } && player.TutoStep < TutorialStep.TutoDone)
            player.VersionManager.MarkAsSeen();
        if (MainMenuUI.GetDisplayableQuests(seen: false).Count > 0)
            m_ui!.DisplayNewQuests();
        else
            InitUiFromTutorialStep();
    }

    private void InitUiFromTutorialStep()
    {
        var player = ZepMain.PlayerProfile!;
        m_ui!.WheelButton.SceneObject.Active = player.WheelTokens > 0 || player.IsTutorialBlockDone(TutorialBlock.EllundicWheel);
        m_ui.HighlightPlayButton(!player.IsTutorialBlockDone(TutorialBlock.TrainingFight));
    }
}
