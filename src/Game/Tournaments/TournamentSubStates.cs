/*
 * Holds the two steps of a tournament, its details and the choice of decks. The details state
 * fills its page, listens to the player's profile and asks the server for the participants until
 * an answer comes. The deck state lends the matchmaking UI a deck provider bound to the
 * tournament. Both take the id from TournamentUIModel, and on changed tournament info both call
 * CheckTournamentStatus first, because it may leave for the main menu.
 */
using Corvane.Core;
using Corvane.ZEP.Decks;
using Corvane.ZEP.Chats;
using Corvane.ZEP.Matchmaking;
using Corvane.ZEP.Network;
using Corvane.ZEP.Profiles;
using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Tournaments;

/// <summary>Who takes part in a tournament and how it stands; from here the player goes to fight.</summary>
public sealed partial class TournamentDetailsState : TournamentState.TournamentSubState
{
    private TournamentDetailsUI? m_ui;
    private TournamentId m_tournamentId;
    /// <summary>
    /// The wait before the next request; an answer for this tournament stops it.
    /// </summary>
    private Routine m_waiting;

    public override IEnumerator Enter()
    {
        HideCurrencies();
        m_tournamentId = TournamentUIModel.DisplayedTournament ?? default;
        yield return this.ShowPage<TournamentDetailsUI>(UIMenu.Tournament_TournamentDetailsUI, Fill);
        // Comes after Fill has subscribed, so the answer finds a listener.
        Ask();
    }

    private void Ask()
    {
        GetFrame.RequestParticipantList(m_tournamentId);
        m_waiting.Stop();
        // Ask schedules itself, so the request is repeated until OnParticipantInfo stops the wait.
        // The old wait is stopped first; otherwise a second call to Ask would leave two of them
        // running side by side.
        m_waiting = Run(Patience.Wait(Ask));
    }

    private void Fill(TournamentDetailsUI ui)
    {
        m_ui = ui;
        ui.OnAddFriend += static name => ZepMain.Chat!.SendInviteTo(name.ToTyped(), null);
        ui.OnFight += name => ZepMain.Challenge.ChallengeRequested(name, m_tournamentId);
        ui.OnEditDeck += () => GetTournamentState.GotoStep(TournamentStep.DeckSelection);
        // Takes a pair of actions, to subscribe to a profile and to let go of it. An event added
        // in the first has to be removed in the second.
        ZepMain.FollowPlayer(this, player =>
        {
            player.OnParticipantInfo += OnParticipantInfo;
            player.OnTournamentInfo += OnTournamentInfoChanged;
        }, player =>
        {
            player.OnParticipantInfo -= OnParticipantInfo;
            player.OnTournamentInfo -= OnTournamentInfoChanged;
        });
        // The chat is kept in a local, so the handlers are removed from the same object they were
        // added to, even if ZepMain.Chat has changed by then.
        if (ZepMain.Chat is var chat && chat != null)
        {
            chat.OnFriendAdded += ui.OnFriendEvent;
            chat.OnFriendDeleted += ui.OnFriendEvent;
            this.AtEnd(() =>
            {
                chat.OnFriendAdded -= ui.OnFriendEvent;
                chat.OnFriendDeleted -= ui.OnFriendEvent;
            });
        }
        // Draws what the profile knows already; the list of participants may still be empty until
        // the answer comes.
        ui.Init(m_tournamentId);
    }

    private void OnParticipantInfo(TournamentId id)
    {
        // News about another tournament is no answer to the request, so the wait goes on.
        if (id != m_tournamentId)
            return;
        m_waiting.Stop();
        if (m_ui != null)
            m_ui.UpdateParticipants();
    }

    private void OnTournamentInfoChanged()
    {
        if (!GetTournamentState.CheckTournamentStatus() || m_ui == null)
            return;
        m_ui.UpdateTournamentStatus();
        // After a new sign-in nobody is known yet.
        if (ZepMain.PlayerProfile!.TournamentManager.Get(m_tournamentId) is { Participants.Count: 0 })
            Ask();
    }
}

/// <summary>The player chooses and builds what he takes to a tournament.</summary>
public sealed partial class TournamentDeckSelectionState : TournamentState.TournamentSubState, IDeckSelectionState
{
    private readonly MatchmakingUIHelper m_matchmakingUIHelper = new();
    /// <summary>
    /// Read when the state is constructed, so the model has to name the tournament before the
    /// machine goes here.
    /// </summary>
    private readonly TournamentId m_tournamentId = TournamentUIModel.DisplayedTournament ?? default;

    /// <summary>
    /// Built anew at each read, so it draws on the decks of the profile that is set at that moment.
    /// </summary>
    public IPlayerDeckProvider DeckProvider => new TournamentDeckProvider(ZepMain.PlayerProfile!.DeckProvider, m_tournamentId);

    public override IEnumerator Enter()
    {
        HideCurrencies();
        yield return m_matchmakingUIHelper.CreateUI(this);
        GameSingleton.FollowLanguage(this, ShowDecks);
        ZepMain.FollowPlayer(this, player =>
        {
            player.OnTournamentInfo += OnTournamentInfoChanged;
            player.OnDeckListUpdate += ShowDecks;
            // Called for each profile that is followed, since another one brings its own decks.
            ShowDecks();
        }, player =>
        {
            player.OnTournamentInfo -= OnTournamentInfoChanged;
            player.OnDeckListUpdate -= ShowDecks;
        });
    }

    public void Initialize(MatchmakingUI ui)
    {
        ui.LieElsewhere(); // the cup's own panel lies there
        ui.TitleText = GameSingleton.GetText(i18nTextKey.DECK_TITLE_HANDLE_DECK);
        ui.DescriptionText = "";
        ui.DeckSelectionUI.AllowDeckUnlock = true;
        ui.IsMatchmaking = false;
        ui.OnReturnClick += GetTournamentUI.Return;
        CheckDecks(ui);
    }

    public void GotoDeckBuildingState()
    {
        var next = MainStateMachine.Instance!.Goto<DeckBuildingState>();
        next.HideCollectionMenu = true;
        next.TournamentId = m_tournamentId;
        // Runs when this state may be long gone, so it captures nothing and leaves the step in the
        // static model, where TournamentState finds it on entering.
        next.OnReturnClickOverride = static () =>
        {
            TournamentUIModel.Step = TournamentStep.DeckSelection;
            MainStateMachine.Instance!.Goto<TournamentState>();
        };
    }

    /// <summary>Gods are won elsewhere.</summary>
    public void UnlockGod(Deck deck)
    {
    }

    protected override IEnumerator Terminate(bool transition, Option<TournamentState.TournamentSubState> nextState)
    {
        yield return CloseUI(m_matchmakingUIHelper.UI, transition);
        // Null in place of an id, as no tournament's decks are to be shown once this step is left.
        GetTournamentUI.ShowDecks(null);
    }

    private void ShowDecks() => GetTournamentUI.ShowDecks(m_tournamentId);

    private void CheckDecks(MatchmakingUI ui)
    {
        var player = ZepMain.PlayerProfile!;
        // Only a plain false closes the decks: for an unknown tournament the result is null, which
        // counts as open.
        bool isOpen = player.TournamentManager.Get(m_tournamentId)?.TakesDecksOf(player.NickNameWithTag) != false;
        ui.DeckSelectionUI.AllowDeckEdit = isOpen;
        ui.DeckSelectionUI.AllowDeckCreation = isOpen && DeckProvider.EnableDeckCreation;
        ui.DeckSelectionUI.AllowDeckSelection = false;
    }

    private void OnTournamentInfoChanged()
    {
        var ui = m_matchmakingUIHelper.UI;
        if (!GetTournamentState.CheckTournamentStatus() || ui == null)
            return;
        ShowDecks();
        // Comes before the two refreshes, so that the lists are rebuilt with the new permissions.
        CheckDecks(ui);
        ui.RefreshGodList();
        ui.RefreshDeckList();
    }
}
