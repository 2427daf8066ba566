using Corvane.Core;
using Corvane.Strell;
using Corvane.ZEP.Collections;
using Corvane.ZEP.Fights;
using Corvane.ZEP.Fights.Frames;
using Corvane.ZEP.Matchmaking;
using Corvane.ZEP.Network;
using Corvane.ZEP.Profiles;
using Corvane.ZEP.Screens;
using Corvane.ZEP.Versions;

namespace Corvane.ZEP.Decks;

/// <summary>The player looks through his gods and decks, makes new ones, and wins gods who still sleep.</summary>
public sealed partial class DeckSelectionState : BaseCollectionState, IDeckSelectionState, StateDisconnectionHandlable
{
    private readonly MatchmakingUIHelper m_matchmakingUIHelper = new();
    private readonly WaitVersusUIHelper m_versusUIHelper = new();
    private MatchMakingFrame? m_unlockGodFrame;
    private ChatOccupation m_currentOccupation = ChatOccupation.Idle;
    private bool m_isLeft;

    public override ChatOccupation ChatOccupation => m_currentOccupation;

    public IPlayerDeckProvider DeckProvider => new DefaultDeckProvider(ZepMain.PlayerProfile!.DeckProvider);

    public override IEnumerator Enter()
    {
        yield return base.Enter();
        yield return LoadCollectionMenu(1);
        m_unlockGodFrame = new(ZepMain.Connection!) { Rejoin = FightState.Rejoin };
        m_unlockGodFrame.GameCreationSuccess += OnMatchMakingSuccess;
        m_unlockGodFrame.GameCreationCancelled += OnMatchMakingCancelled;
        m_unlockGodFrame.GameCreationError += OnMatchMakingError;
        yield return m_matchmakingUIHelper.CreateUI(this);
    }

    public void Initialize(MatchmakingUI ui)
    {
        ui.IsMatchmaking = false;
        ui.TitleText = ui.DescriptionText = ""; // the bar of tabs is there
        ui.DeckSelectionUI.AllowDeckEdit = ui.DeckSelectionUI.AllowDeckUnlock = true;
        ui.SetLastSelectedDeck += PlayerPreferences.SetLastSelectedDeck;
        // What takes the screen's place for a while has a way back of its own.
        ui.OnOpen += OpenCollectionMenuUI;
        ui.OnClose += () =>
        {
            if (!m_isLeft && CollectionMenu != null)
                CollectionMenu.Close();
        };
    }

    public void GotoDeckBuildingState() => GotoCollectionState<DeckBuildingState>(1).TournamentId = null;

    public void UnlockGod(Deck deck)
    {
        if (!m_versusUIHelper.WaitOpponent && m_currentOccupation == ChatOccupation.Idle)
            Run(StartUnlockFight(deck));
    }

    public DisconnectionStrategy GetReconnectionStrategy() => DisconnectionStrategy.SoftReconnection;

    /// <summary>With the link the search for the god's fight is lost, unless it was found meanwhile.</summary>
    public void OnSessionSuccessfullyCreated(SessionCreationResult result)
    {
        if (!FightState.TryRejoin(result) && m_versusUIHelper.WaitOpponent)
            OnMatchMakingCancelled();
    }

    protected override IEnumerator Terminate(bool transition, Option<MainStateBehaviour> nextState)
    {
        m_isLeft = true;
        yield return base.Terminate(transition, nextState);
        Dispose(ref m_unlockGodFrame);
        yield return UnloadCollectionMenu(transition, nextState);
        yield return CloseUI(m_matchmakingUIHelper.UI, transition && !m_versusUIHelper.WaitOpponent);
        if (!nextState.Value.Is(out FightState? _))
            yield return CloseUI(m_versusUIHelper.UI, transition);
    }

    private IEnumerator StartUnlockFight(Deck deck)
    {
        m_currentOccupation = ChatOccupation.InMatchMaking;
        var type = deck.God.UnlockGameType();
        yield return m_versusUIHelper.Create();
        yield return m_versusUIHelper.Open(type, deck.God, OnCancelClick);
        m_matchmakingUIHelper.UI!.Close();
        m_unlockGodFrame?.CreateGameCmd(type, deck);
    }

    private void OnCancelClick()
    {
        m_versusUIHelper.CancelButtonInteractable = false;
        m_unlockGodFrame?.CancelGameCreationCmd();
    }

    private void OnMatchMakingSuccess()
    {
        m_versusUIHelper.CancelButtonInteractable = false;
        Goto<FightState>();
    }

    private void OnMatchMakingCancelled()
    {
        m_matchmakingUIHelper.UI!.Open();
        m_versusUIHelper.Close();
        m_currentOccupation = ChatOccupation.Idle;
    }

    private void OnMatchMakingError(Guid error)
    {
        MatchmakingUIHelper.TellError(error);
        OnMatchMakingCancelled();
    }
}
