using com.corvane.zep.data;
using Corvane.ZEP.Bars;
using Corvane.ZEP.Decks;
using Corvane.ZEP.Fights;
using Corvane.ZEP.Fights.Flow;
using Corvane.ZEP.Fights.Frames;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Network;
using Corvane.ZEP.Profiles;
using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Matchmaking;

/// <summary>
/// The search for a rival, whatever the fight. It shows the wait in place of the page from which it began, and comes back to that, or leads
/// into the fight, which takes the screen over.
/// </summary>
public sealed class RivalSearch
{
    /// <summary>The fights that may have to wait for somebody.</summary>
    public static readonly IReadOnlyList<GameType> CancelableGameTypes =
    [
        GameType.Friendly, GameType.RandomRanked, GameType.RandomUnranked, GameType.Draft, GameType.TutorialStep1, GameType.TutorialStep2,
        GameType.TutorialStep3,
    ];

    private readonly Component m_owner;
    private readonly MatchmakingUIHelper? m_page;
    private readonly MatchMakingFrame m_frame;
    private WaitOpponentVersusUI? m_ui;
    private Routine m_opening, m_patience;
    private GameType m_type;

    /// <summary>Of the last search: the server was asked, it looks for somebody, and the player doesn't want it any more.</summary>
    private bool m_isAsked, m_isSought, m_isCancelled;

    /// <param name="owner">The state that seeks.</param>
    /// <param name="page">Without one the state shows by itself that a search has ended.</param>
    public RivalSearch(Component owner, MatchmakingUIHelper? page = null)
    {
        (m_owner, m_page) = (owner, page);
        m_frame = new(ZepMain.Connection!);
        m_frame.OpponentSearched += OnSearching;
        m_frame.GameCreationSuccess += OnFound;
        m_frame.GameCreationCancelled += OnCancelled;
        m_frame.GameCreationError += OnError;
        owner.AtEnd(m_frame.Dispose);
    }

    /// <summary>There is no fight; once for each search.</summary>
    public event Action? OnEnded;

    /// <summary>Who has an appointment calls it off himself. It is given what to do if he thinks better of it.</summary>
    public Action<Action>? CallOff { get; init; }

    public bool IsRunning { get; private set; }

    /// <summary>A draft's can be taken back only once the server looks for somebody; then it hears of it.</summary>
    private bool IsTakenBackLater => m_type == GameType.Draft && !m_isSought;

    public ChatOccupation Occupation => IsRunning ? ChatOccupation.InMatchMaking : ChatOccupation.Idle;

    /// <param name="ask">Asks the server, once the player sees that he waits.</param>
    public void Begin(GameType type, God god, Action ask)
    {
        if (IsRunning)
            return;
        (IsRunning, m_isAsked, m_isSought, m_isCancelled, m_type) = (true, false, false, false, type);
        TopUI.ShowCurrencies(false);
        m_opening.Stop();
        m_opening = m_owner.Run(Open(god, ask));
    }

    /// <summary>The same with one of the player's decks.</summary>
    public void Begin(GameType type, Deck deck, int? subType = null) => Begin(type, deck.God, () => m_frame.CreateGameCmd(type, deck, subType));

    /// <summary>Makes the screen, which stays out of sight.</summary>
    public IEnumerator Create()
    {
        if (m_ui == null)
            yield return UICreator.Instance.CreateUIAsync<WaitOpponentVersusUI>(UIMenu.WaitOpponentVersusUI, CanvasLevel.Standard, gameObjectActive: false);
        m_ui = UICreator.Instance.GetUI<WaitOpponentVersusUI>(UIMenu.WaitOpponentVersusUI);
    }

    /// <summary>Nothing comes of it: back to the page.</summary>
    public void End()
    {
        if (!IsRunning)
            return;
        IsRunning = false;
        m_patience.Stop();
        if (m_page != null)
        {
            var page = m_page.UI;
            if (page != null && m_isAsked)
                page.Open();
            else if (page != null)
                page.ButtonPlayInteractable(true); // it hasn't closed yet
            if (m_ui != null)
                m_ui.Close();
            TopUI.ShowCurrencies(true);
        }
        OnEnded?.Invoke();
    }

    /// <summary>
    /// The page goes. Whoever is called away from a search calls it off: else the server would lead him into a fight, wherever he is.
    /// </summary>
    public IEnumerator Leave(bool transition)
    {
        bool isFound = MainStateMachine.Instance is var states && states != null && states.CurrentState.Is(out FightState? _), wasRunning = IsRunning;
        IsRunning = false;
        m_patience.Stop();
        if (wasRunning && m_isAsked && !isFound && CallOff == null)
            m_frame.CancelGameCreationCmd();
        if (m_ui != null)
            m_ui.CancelWaiting();
        // Behind the other screen nobody sees it close.
        yield return States.CloseUI(m_page?.UI, transition && !wasRunning);
        if (!isFound)
            yield return States.CloseUI(m_ui, transition);
    }

    private IEnumerator Open(God god, Action ask)
    {
        var page = m_page?.UI;
        if (page != null)
            page.ButtonPlayInteractable(false);
        yield return Create();
        if (m_ui != null)
            yield return m_ui.SetWaitInfo(ZepMain.PlayerProfile!, god, m_type);
        if (m_ui == null || !IsRunning)
        {
            End();
            yield break;
        }
        m_ui.SearchingText = GameSingleton.GetText(m_type switch
        {
            GameType.RandomRanked or GameType.RandomUnranked or GameType.Draft => i18nTextKey.MATCHMAKING_SEARCHING_OPPONENT,
            GameType.Friendly => i18nTextKey.MATCHMAKING_WAITING_CHALLENGER,
            _ => i18nTextKey.MATCHMAKING_WAITING_OPPONENT,
        });
        bool isCancelable = CancelableGameTypes.Contains(m_type);
        m_ui.CancelWaiting();
        m_ui.OnWaitCancel += Cancel;
        m_ui.CancelButtonInteractable = true;
        m_ui.WaitHudVisible = isCancelable;
        m_ui.Open();
        if (page != null)
            page.Close();
        m_isAsked = true;
        ask();
        if (!isCancelable && CallOff == null)
            AwaitAnswer(() => GiveUp());
    }

    private void Cancel()
    {
        m_ui!.CancelButtonInteractable = false;
        if (CallOff != null)
        {
            CallOff(() =>
            {
                if (m_ui != null)
                    m_ui.CancelButtonInteractable = true;
            });
            return;
        }
        m_isCancelled = true;
        if (IsTakenBackLater)
        {
            End();
            return;
        }
        m_frame.CancelGameCreationCmd();
        AwaitAnswer(End);
    }

    private void AwaitAnswer(Action onMissing)
    {
        m_patience.Stop();
        m_patience = m_owner.Run(Patience.Wait(onMissing));
    }

    private void OnSearching()
    {
        m_isSought = true;
        // The player was quicker than the server.
        if (CallOff == null && (!IsRunning || m_isCancelled))
            m_frame.CancelGameCreationCmd();
    }

    /// <summary>Who has turned back too late fights.</summary>
    private void OnFound()
    {
        m_patience.Stop();
        if (m_ui != null)
            m_ui.CancelButtonInteractable = false;
        if (!MainStateMachine.Instance!.CurrentState.Is(out FightState? _))
            MainStateMachine.Instance.Goto<FightState>();
    }

    private void OnCancelled()
    {
        // Else it was the search before this one.
        if (m_isAsked)
            End();
    }

    /// <summary>The server may hold a fight that this program could not show or has lost sight of.</summary>
    private void OnError(Guid error, string? key)
    {
        m_patience.Stop();
        if (error == AppErrors.AlreadyFighting)
            FightState.Rejoin(() => GiveUp(error, key));
        else
            GiveUp(error, key);
    }

    private void GiveUp(Guid error = default, string? key = null)
    {
        if (IsRunning)
            // A fight may come all the same. The owner may be a step of the page, and end at once.
            MatchmakingUIHelper.TellError(error, key).About(m_owner.SceneObject.Above<MainStateBehaviour>(inactive: true)!);
        End();
    }
}
