using com.corvane.zep.data;
using Corvane.Core;
using Corvane.ZEP.Decks;
using Corvane.ZEP.Profiles;
using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Collections;

/// <summary>
/// The pages of what the player owns: cards, decks and album. They share a bar of tabs, and remember together where the player came from.
/// </summary>
public abstract partial class BaseCollectionState : MainStateBehaviour
{
    private CollectionMenuUI? m_collectionMenuUI;

    /// <summary>Ways back, the latest last. All pages share one list.</summary>
    private List<Func<BaseCollectionState, MainStateBehaviour>> m_previousStates = [];

    public override ChatOccupation ChatOccupation => ChatOccupation.InCollection;

    /// <summary>The bar without its tabs.</summary>
    public bool HideCollectionMenu { get; set; }

    /// <summary>Instead of going back.</summary>
    public Action? OnReturnClickOverride { get; set; }

    protected CollectionMenuUI? CollectionMenu => m_collectionMenuUI;

    public override IEnumerator Enter()
    {
        if (GameSingleton.Instance.CanvasUITop != null)
            ShowFragments(ZepMain.PlayerProfile?.IsTutorialBlockDone(TutorialBlock.FirstFragments) == true);
        yield return null;
    }

    public RectTransform? GetCardButtonTransform() => m_collectionMenuUI == null ? null : m_collectionMenuUI.GetCardButtonTransform();

    /// <summary>Who opens one of these pages from outside tells so, to be found again.</summary>
    public void AddPreviousMenu<S>() where S : MainStateBehaviour, new() => m_previousStates.Add(static from => from.Goto<S>());

    /// <param name="level">0 for the pages of the bar; a deck that is being edited lies below the list of decks.</param>
    public S GotoCollectionState<S>(int level) where S : BaseCollectionState, new()
    {
        var next = Goto<S>();
        if (m_previousStates.Count < level + 1)
            m_previousStates.Add(static from => from.GotoCollectionState<DeckSelectionState>(0));
        else
            m_previousStates.RemoveRange(level + 1, m_previousStates.Count - level - 1);
        next.m_previousStates = m_previousStates;
        return next;
    }

    public void GotoPreviousState()
    {
        // A page still listens while it fades away. One click would lead back from both, and a double click twice.
        if (MainStateMachine.Instance.Is(out MainStateMachine? states) && states.CurrentState != this)
            return;
        if (m_previousStates.Count == 0)
        {
            EngineLog.Error("[BaseCollectionState] No menu in stack, should not happen");
            return;
        }
        var back = m_previousStates[^1];
        // The way out stays known: while the page goes, another one may still be asked for.
        if (m_previousStates.Count > 1)
            m_previousStates.RemoveAt(m_previousStates.Count - 1);
        back(this);
    }

    public virtual void OnDeckMenuSelected() => GotoCollectionState<DeckSelectionState>(0);

    public virtual void OnCardMenuSelected() => GotoCollectionState<CardCollectionState>(0);

    public virtual void OnOfferingMenuSelected() => GotoCollectionState<OfferingsState>(0);

    public virtual void OnReturnClick()
    {
        if (OnReturnClickOverride != null)
            OnReturnClickOverride();
        else
            GotoPreviousState();
    }

    protected override IEnumerator Terminate(bool transition, Option<MainStateBehaviour> nextState)
    {
        if (GameSingleton.HasInstance && GameSingleton.Instance.CanvasUITop != null && !nextState.Value.Is(out BaseCollectionState? _))
            ShowFragments(false);
        yield break;
    }

    /// <summary>Finds the bar or makes it, with a tab chosen, and lets it talk to this page.</summary>
    protected IEnumerator LoadCollectionMenu(int tabIndex)
    {
        var menu = UICreator.Instance.GetUI<CollectionMenuUI>(UIMenu.CollectionMenuUI);
        if (menu == null)
        {
            yield return UICreator.Instance.CreateUIAsync<CollectionMenuUI>(UIMenu.CollectionMenuUI, CanvasLevel.Standard);
            menu = UICreator.Instance.GetUI<CollectionMenuUI>(UIMenu.CollectionMenuUI);
            if (menu == null)
                yield break;
        }
        menu.SetTabIndex(tabIndex); // whoever has pressed two tabs in a row sees which one it is
        m_collectionMenuUI = menu;
        menu.OnDeckMenuSelect += OnDeckMenuSelected;
        menu.OnCardMenuSelect += OnCardMenuSelected;
        menu.OnOfferingMenuSelect += OnOfferingMenuSelected;
        menu.OnReturn += OnReturnClick;
        menu.HideButtons(HideCollectionMenu);
    }

    protected void OpenCollectionMenuUI()
    {
        if (m_collectionMenuUI != null)
            m_collectionMenuUI.Open();
    }

    /// <summary>The bar stays for the next page, and goes with the last.</summary>
    protected IEnumerator UnloadCollectionMenu(bool transition, Option<MainStateBehaviour> nextState)
    {
        var menu = m_collectionMenuUI;
        if (menu == null)
            yield break;
        menu.OnDeckMenuSelect -= OnDeckMenuSelected;
        menu.OnCardMenuSelect -= OnCardMenuSelected;
        menu.OnOfferingMenuSelect -= OnOfferingMenuSelected;
        menu.OnReturn -= OnReturnClick;
        if (nextState.HasValue && !nextState.Value.Is(out BaseCollectionState? _))
            GameSingleton.Instance.Run(CloseUI(menu, transition));
    }

    /// <summary>Hands on what the player does with cards in a window that closes with this page. The server answers by what the player has then.</summary>
    protected void Serve(CardCollectionWindowUI ui)
    {
        ui.OnCardBuy += static card => ZepMain.PlayerProfileSynchroFrame?.CreateBuyCardCmd(card);
        ui.OnCardSell += static (card, doNotUseBonuses) => ZepMain.PlayerProfileSynchroFrame?.CreateSellCardCmd(card, doNotUseBonuses);
        ui.OnAutoRecycle += static () => ZepMain.PlayerProfileSynchroFrame?.CreateAutoRecycleCmd();
        ui.OnEvolutiveCardBuyXp += static card => ZepMain.PlayerProfileSynchroFrame?.CreateBuyEvolutiveCardXpCmd(card);
        ui.CardZoomPopup.OnAnswerMissing += static () => ZepMain.PlayerProfileSynchroFrame?.ListCardsCmd();
        var (game, rewards) = (GameSingleton.Instance, ZepMain.QuestManagerUI);
        game.OnLanguageChanged += ui.OnLanguageChanged;
        rewards.OnDisplayStarted += Lock;
        rewards.OnDisplayFinished += Unlock;
        this.AtEnd(() =>
        {
            game.OnLanguageChanged -= ui.OnLanguageChanged;
            rewards.OnDisplayStarted -= Lock;
            rewards.OnDisplayFinished -= Unlock;
        });

        // With a lost link a display may end without a word.
        ZepMain.FollowPlayer(this, _ => ui.CardZoomPopup.LockLevelUpCard = rewards.Running, static _ => { });

        // What a card has learned is shown before it learns more.
        void Lock() => ui.CardZoomPopup.LockLevelUpCard = true;
        void Unlock() => ui.CardZoomPopup.LockLevelUpCard = false;
    }

    private static void ShowFragments(bool shown)
    {
        var top = UICreator.Instance.TopUI;
        if (top != null)
            top.CurrencyCount.DisplayFragments = shown;
    }
}
