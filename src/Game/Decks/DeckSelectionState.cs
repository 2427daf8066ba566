using Corvane.Core;
using Corvane.Strell;
using Corvane.ZEP.Collections;
using Corvane.ZEP.Fights;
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
    private RivalSearch? m_search;
    private bool m_isLeft;

    public override ChatOccupation ChatOccupation => m_search?.Occupation ?? ChatOccupation.Idle;

    public IPlayerDeckProvider DeckProvider => new DefaultDeckProvider(ZepMain.PlayerProfile!.DeckProvider);

    public override IEnumerator Enter()
    {
        m_search = new(this, m_matchmakingUIHelper);
        yield return base.Enter();
        yield return LoadCollectionMenu(1);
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

    public void UnlockGod(Deck deck) => m_search!.Begin(deck.God.UnlockGameType(), deck);

    public DisconnectionStrategy GetReconnectionStrategy() => DisconnectionStrategy.SoftReconnection;

    public void OnSessionSuccessfullyCreated(SessionCreationResult result)
    {
        if (!FightState.TryRejoin(result))
            m_search?.End();
    }

    protected override IEnumerator Terminate(bool transition, Option<MainStateBehaviour> nextState)
    {
        m_isLeft = true;
        yield return base.Terminate(transition, nextState);
        yield return UnloadCollectionMenu(transition, nextState);
        yield return m_search!.Leave(transition);
    }
}
