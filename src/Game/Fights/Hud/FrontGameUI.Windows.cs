/*
 * Lists the cards played during a fight and opens the windows for the history and the graveyards.
 * A play waits in a queue from its event until the board has come to it, and then ListPlays moves
 * it into the column. Each window has a routine that runs while it loads and a field that holds it
 * afterwards; ShowHistory and ShowGraveyard test both, so a second click opens nothing. SetUp
 * calls SetUpWindows once, SetStartOfGame binds the clicks, and SetEndOfGame closes the windows
 * and unbinds them.
 */
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Fights.Boards;
using Corvane.ZEP.Fights.GameEvents;
using Corvane.ZEP.Fights.Histories;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Fights.Hud;

// What has happened, and what lies in the graveyards.
public sealed partial class FrontGameUI
{
    // Played, but the board hasn't come so far.
    private readonly Queue<CardToBePlayedEvent> m_unseenPlays = [];

    [Authored] private CardPlayedHistory? m_cardPlayedHistory;
    [Authored] private Button? m_historyButtonMobile;

    /// <summary>What only players have, and what only those have who look on.</summary>
    [Authored] private Button? m_giveUpButton;
    [Authored] private SceneObject? m_leaveButton, m_watching;

    /// <summary>
    /// A routine covers the time until its window is there. Fill then sets the field below, and
    /// OnCloseComplete clears it, so a window that is still closing also keeps a second one from
    /// opening.
    /// </summary>
    private Routine m_graveyardOpening, m_historyOpening;
    private GraveyardUI? m_graveyardUI;
    private HistoryUI? m_historyUI;

    // Since the player's last turn began.
    private int m_rivalPlays;

    public event Action? OnStopWatching;

    public static History History => ZepMain.FightHistory!;
    public CardPlayedHistory? CardPlayedHistory => m_cardPlayedHistory;

    public bool ShowGraveyards { private get; set; } = true;

    /// <summary>Keeps an open graveyard as it is.</summary>
    public void AddGraveyardCard(FightSide side, ICardInstance card, int index)
    {
        // A window shows one side, so a change on the other passes it by. One that is still
        // loading has no field yet and gets the fighter's cards from Fill when it arrives.
        if (m_graveyardUI != null && m_graveyardUI.FightSide == side)
            m_graveyardUI.InsertCard(card, index);
    }

    public void RemoveGraveyardCard(FightSide side, Cards.CardInstanceId card)
    {
        if (m_graveyardUI != null && m_graveyardUI.FightSide == side)
            m_graveyardUI.RemoveCard(card);
    }

    /// <summary>The column of played cards goes on as far as this one.</summary>
    public void ListPlays(CardToBePlayedEvent last)
    {
        // Contains is asked again before each step, so the queue empties from the front up to and
        // including this play. With A, B and C waiting, B lists A and B and leaves C; a later call
        // for A finds nothing and does nothing.
        while (m_unseenPlays.Contains(last))
            AddPlayedCard(m_unseenPlays.Dequeue());
    }

    public void HideHistory()
    {
        // The window may still be loading, when there is nothing to close yet; without the stop it
        // could open after it was hidden.
        m_historyOpening.Stop();
        if (m_historyUI != null)
            m_historyUI.Close();
    }

    public void HideGraveyard()
    {
        m_graveyardOpening.Stop();
        if (m_graveyardUI != null)
            m_graveyardUI.Close();
    }

    public void ShowHistory() => ShowHistory(this);

    /// <param name="owner">The screen that it closes with; after the fight its own signs have gone.</param>
    /// <param name="played">The card at whose entry it opens.</param>
    public void ShowHistory(Component owner, CardInstance? played = null)
    {
        // The routine runs on the owner, but its handle is kept here so that HideHistory can stop
        // it. While a window is loading or open the call is dropped, even if it names another
        // card.
        if (owner.SceneObject.ActiveInScene && !m_historyOpening.Running && m_historyUI == null)
            m_historyOpening = owner.Run(owner.ShowWindow<HistoryUI>(UIMenu.HistoryUI, Fill));

        void Fill(HistoryUI window)
        {
            m_historyUI = window;
            PlayerPreferences.KnowsHistory = true;
            window.SetInfo(History, played?.Id.Value);
            window.OnCloseComplete += () => m_historyUI = null;
        }
    }

    public void ShowGraveyard(FightSide side)
    {
        if (ZepMain.FightInfo is not { } fight || !SceneObject.ActiveInScene || !ShowGraveyards || PlayerHandView.IsDraggingCard
            || m_graveyardOpening.Running || m_graveyardUI != null)
            return;
        m_graveyardOpening = Run(this.ShowWindow<GraveyardUI>(UIMenu.GraveyardUI, Fill));

        void Fill(GraveyardUI window)
        {
            m_graveyardUI = window;
            window.SetInfo(fight.GetFighter(side).GraveyardCards, side);
            window.OnBackgroundClick += HideGraveyard;
            window.OnCloseComplete += () => m_graveyardUI = null;
        }
    }

    /// <summary>What the player can do besides fighting.</summary>
    [Callable]
    public void OpenMenu()
    {
        if (UICreator.Instance.TopUI is var top && top != null)
            top.GameMenu.SwitchOpen();
    }

    [Callable]
    public void AskGiveUp()
    {
        if (UICreator.Instance.TopUI is var top && top != null)
            top.GameMenu.AskToGiveUp();
    }

    [Callable]
    public void StopWatching() => OnStopWatching?.Invoke();

    /// <summary>Players can talk once the first turn has begun.</summary>
    private IEnumerator OpenFastChat()
    {
        // It is created inactive so that nobody sees it before it has its parent and layer.
        yield return UICreator.Instance.CreateUIAsync<FastChatUI>(UIMenu.FastChatUI, CanvasLevel.Standard, gameObjectActive: false);
        var chat = UICreator.Instance.GetUI<FastChatUI>(UIMenu.FastChatUI);
        if (chat == null)
            yield break;
        // The fight may be over by now.
        if (this == null || !m_gameStarted || m_fastChatParent == null)
        {
            // SetEndOfGame unloads the chat too, but it may have run before this one was there, so
            // it has to go here.
            UICreator.Instance.UnloadUI(UIMenu.FastChatUI);
            yield break;
        }
        chat.Transform.SetParent(m_fastChatParent, keepWorld: false);
        chat.SceneObject.SetLayerRecursively(SceneObject.Layer);
        chat.SceneObject.Active = true;
    }

    private void SetUpWindows()
    {
        foreach (var what in new[] { m_leaveButton, m_watching })
        {
            if (what != null)
                what.Active = IsWatched;
        }
        if (m_giveUpButton != null)
        {
            m_giveUpButton.SceneObject.Active = !IsWatched;
            // Nobody gives up in a lesson: it would only begin again.
            m_giveUpButton.Interactable &= !IsTuto;
        }
        if (ZepMain.FightHistory is not { } history)
            return;
        // The closure keeps this history, so the handler is taken off the object it was put on
        // even if ZepMain holds another by then.
        history.OnCardToBePlayedEvent += OnCardToBePlayed;
        this.AtEnd(() => history.OnCardToBePlayedEvent -= OnCardToBePlayed);
    }

    private void OnCardToBePlayed(CardToBePlayedEvent evt)
    {
        // It has to be in the queue first, because ListPlays does nothing for a play it can't find
        // there. While the board is in action it stays queued until ListPlays is called for it or
        // a later one.
        m_unseenPlays.Enqueue(evt);
        if (!Board.IsInAction)
            ListPlays(evt);
    }

    private void AddPlayedCard(CardToBePlayedEvent evt)
    {
        var side = ZepMain.FightInfo!.GetSide(evt.ConcernedFighter);
        var card = ZepMain.FindTradingCard(DisplayedCards.GetTradingCardIdToDisplay(side, evt.TradingCardId));
        // Counted before the card is tested, so a play whose card isn't found still counts towards
        // the hint, though the column leaves it out.
        if (!side.IsMine())
            m_rivalPlays++;
        if (m_cardPlayedHistory != null && card != null)
            m_cardPlayedHistory.Add(new CardInstance(new(evt.Card), card), side);
    }

    /// <summary>Once, when there is first something that he may have missed.</summary>
    private void PointToHistory()
    {
        // With three rival plays the hint is due, with one it isn't, and two turns of one play
        // each don't add up, since the count is cleared every time. TellOnce's answer is stored,
        // so a false leaves the hint due for a later turn.
        if (m_rivalPlays > 1 && !PlayerPreferences.KnowsHistory)
            PlayerPreferences.KnowsHistory = TellOnce("HISTORY_HINT");
        m_rivalPlays = 0;
    }

    /// <summary>The piles and buttons open their windows as long as the fight is on.</summary>
    private void BindWindows()
    {
        // SetStartOfGame goes on after its warning when it runs twice without an end between;
        // removing first keeps one click from calling a handler twice.
        UnbindWindows();
        if (ZepMain.Playground != null)
        {
            PileTrigger(ZepMain.Playground.Board.AllyDiscardPile).Add(PointerKind.Click, OnPlayerGraveyardClick);
            PileTrigger(ZepMain.Playground.Board.OpponentDiscardPile).Add(PointerKind.Click, OnOpponentGraveyardClick);
        }
        if (m_historyButtonMobile != null)
            m_historyButtonMobile.Click += ShowHistory;
        if (m_cardPlayedHistory != null)
            m_cardPlayedHistory.OnItemClick += ShowClickedPlay;
    }

    private void UnbindWindows()
    {
        if (ZepMain.Playground != null)
        {
            PileTrigger(ZepMain.Playground.Board.AllyDiscardPile).Remove(PointerKind.Click, OnPlayerGraveyardClick);
            PileTrigger(ZepMain.Playground.Board.OpponentDiscardPile).Remove(PointerKind.Click, OnOpponentGraveyardClick);
        }
        if (m_historyButtonMobile != null)
            m_historyButtonMobile.Click -= ShowHistory;
        if (m_cardPlayedHistory != null)
            m_cardPlayedHistory.OnItemClick -= ShowClickedPlay;
    }

    private void ShowClickedPlay() => ShowHistory(this, m_cardPlayedHistory!.ClickedCard);

    private static PointerTrigger PileTrigger(BoardPile pile) => pile.SceneObject.GetOrAdd<PointerTrigger>();

    private void OnPlayerGraveyardClick(PointerEvent e) => ShowGraveyard(FightSide.Allied);

    private void OnOpponentGraveyardClick(PointerEvent e) => ShowGraveyard(FightSide.Opponent);

    private void ForgetWindows()
    {
        // The history may be loading on another owner, which needn't end with this screen.
        m_historyOpening.Stop();
        m_graveyardOpening.Stop();
    }
}
