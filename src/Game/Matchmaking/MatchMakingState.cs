using com.corvane.zep.data;
using Corvane.Core;
using Corvane.Strell;
using Corvane.ZEP.Bars;
using Corvane.ZEP.Decks;
using Corvane.ZEP.Fights;
using Corvane.ZEP.Fights.Frames;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Network;
using Corvane.ZEP.Profiles;
using Corvane.ZEP.Screens;
using Corvane.ZEP.Versions;

namespace Corvane.ZEP.Matchmaking;

/// <summary>The player chooses a god, a deck and the kind of fight, and looks for an opponent.</summary>
public partial class MatchMakingState : MainStateBehaviour, IDeckSelectionState, StateDisconnectionHandlable
{
    private readonly MatchmakingUIHelper m_matchmakingUIHelper = new();
    private readonly WaitVersusUIHelper m_versusUIHelper = new();
    private MatchMakingFrame? m_frame;
    private ChatOccupation m_currentOccupation = ChatOccupation.Idle;

    public override ChatOccupation ChatOccupation => m_currentOccupation;

    public virtual IPlayerDeckProvider DeckProvider => new DefaultDeckProvider(ZepMain.PlayerProfile!.DeckProvider);

    public override IEnumerator Enter()
    {
        TopUI.ShowCurrencies(true);
        var topUI = UICreator.Instance.TopUI;
        if (topUI != null)
            topUI.GameMenu.SetState(GameMenuUI.State.Menu);
        m_frame = new(ZepMain.Connection!) { Rejoin = FightState.Rejoin };
        m_frame.GameCreationSuccess += OnMatchMakingSuccess;
        m_frame.GameCreationCancelled += OnMatchMakingCancelled;
        m_frame.GameCreationError += OnMatchMakingError;
        yield return m_versusUIHelper.Create();
        yield return m_matchmakingUIHelper.CreateUI(this);
        ZepMain.QuestManagerUI.CheckQuests(); // whoever fights on and on doesn't pass the main menu
    }

    public virtual void Initialize(MatchmakingUI ui)
    {
        ui.IsMatchmaking = true;
        SetTexts(ui);
        GameSingleton.FollowLanguage(this, () => SetTexts(ui));
        ui.DeckSelectionUI.AllowDeckEdit = true;
        ui.DeckSelectionUI.AllowDeckUnlock = true;
        ui.SetGameType(GetCurrentGameType());
        if (ZepMain.PlayerProfile!.PlayerRank is { } rank)
            ui.SetRank(rank.Level, rank.Ranking);
        ui.OnPlayClick += () => Search(ui.GameType, ui.Deck!);
        ui.OnReturnClick += () =>
        {
            if (!m_versusUIHelper.WaitOpponent)
                ReturnToLastState();
        };
        ui.OnGodSelection += _ => ui.SetGameType(GetCurrentGameType());
        ui.OnGameTypeSelected += Remember;
        ui.SetLastSelectedDeck += PlayerPreferences.SetLastSelectedDeck;
    }

    protected virtual void SetTexts(MatchmakingUI ui)
    {
        ui.PlayButtonText = GameSingleton.GetText(i18nTextKey.MATCHMAKING_PLAY);
        ui.TitleText = GameSingleton.GetText(i18nTextKey.MATCHMAKING_TITLE_PARTY);
        ui.DescriptionText = GameSingleton.GetText(i18nTextKey.MATCHMAKING_TITLE_SELECT_GOD);
    }

    public void GotoDeckBuildingState() => Goto<DeckBuildingState>().AddPreviousMenu<MatchMakingState>();

    public void UnlockGod(Deck deck) => Search(deck.God.UnlockGameType(), deck);

    /// <summary>The server forgets a search with the link.</summary>
    public DisconnectionStrategy GetReconnectionStrategy() => DisconnectionStrategy.SoftReconnection;

    public virtual void OnSessionSuccessfullyCreated(SessionCreationResult result)
    {
        if (!FightState.TryRejoin(result) && m_versusUIHelper.WaitOpponent)
            OnMatchMakingCancelled();
    }

    /// <summary>For a god who isn't the player's yet, the fight that wins him.</summary>
    protected virtual GameType GetCurrentGameType()
        => m_matchmakingUIHelper.UI is var ui && (ui == null || ui.God == God.None || ZepMain.PlayerProfile!.IsGodUnlocked(ui.God))
            ? PlayerPreferences.LastGameType : ui.God.UnlockGameType();

    protected virtual void CreateGame(GameType type, Deck deck) => m_frame!.CreateGameCmd(type, deck);

    protected virtual void CancelGameCreation() => m_frame!.CancelGameCreationCmd();

    /// <summary>Somebody has called the player away. Else the server would lead him from there into a fight.</summary>
    protected virtual void GiveUpSearch() => m_frame!.CancelGameCreationCmd();

    protected virtual void ReturnToLastState() => Goto<MainMenuState>();

    protected override IEnumerator Terminate(bool transition, Option<MainStateBehaviour> nextState)
    {
        bool isFound = nextState.Value.Is(out FightState? _);
        if (m_versusUIHelper.WaitOpponent && !isFound)
        {
            m_frame!.GameCreationCancelled -= OnMatchMakingCancelled; // the page goes
            GiveUpSearch();
        }
        var versus = m_versusUIHelper.UI;
        if (versus != null)
            versus.CancelWaiting();
        // Behind the other screen nobody sees it close.
        yield return CloseUI(m_matchmakingUIHelper.UI, transition && !m_versusUIHelper.WaitOpponent);
        if (!isFound)
            yield return CloseUI(versus, transition);
        Dispose(ref m_frame);
    }

    protected God SelectedGod => m_matchmakingUIHelper.UI is var ui && ui != null ? ui.God : God.None;

    /// <summary>The player has thought of leaving and stays.</summary>
    protected void LetCancel() => m_versusUIHelper.CancelButtonInteractable = true;

    private static void Remember(GameType type)
    {
        if (type is GameType.RandomRanked or GameType.VersusIa && type != PlayerPreferences.LastGameType)
            PlayerPreferences.LastGameType = type;
    }

    private void Search(GameType type, Deck deck)
    {
        if (!m_versusUIHelper.WaitOpponent)
            Run(StartMatchRoutine(type, deck));
    }

    private IEnumerator StartMatchRoutine(GameType type, Deck deck)
    {
        m_currentOccupation = ChatOccupation.InMatchMaking;
        var ui = m_matchmakingUIHelper.UI!;
        ui.ButtonPlayInteractable(false);
        TopUI.ShowCurrencies(false);
        yield return m_versusUIHelper.Open(type, deck.God, OnCancelClick);
        ui.Close();
        CreateGame(type, deck);
        Remember(type);
    }

    private void OnCancelClick()
    {
        m_versusUIHelper.CancelButtonInteractable = false;
        CancelGameCreation();
    }

    private void OnMatchMakingSuccess()
    {
        m_versusUIHelper.CancelButtonInteractable = false;
        Goto<FightState>();
    }

    private void OnMatchMakingCancelled()
    {
        if (!m_versusUIHelper.WaitOpponent)
            return; // of the search before this one
        m_matchmakingUIHelper.UI!.Open();
        m_versusUIHelper.Close();
        TopUI.ShowCurrencies(true);
        m_currentOccupation = ChatOccupation.Idle;
    }

    private void OnMatchMakingError(Guid error)
    {
        MatchmakingUIHelper.TellError(error);
        OnMatchMakingCancelled();
    }
}
