/*
 * Runs the tournament screens as a main state with a smaller state machine inside. Enter creates
 * that machine and the frame, settles which tournament to show, opens the page and then starts the
 * sub state for the stored step. Step and tournament are static in TournamentUIModel, so they
 * outlast this state and can be set from outside before it is entered. Sub states reach the frame
 * and the page through their parent, and GotoStep moves between them.
 */
using Corvane.Core;
using Corvane.Strell;
using Corvane.ZEP.Bars;
using Corvane.ZEP.Fights;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Network;
using Corvane.ZEP.Profiles;
using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Tournaments;

public enum TournamentStep { TournamentDetails = 0, DeckSelection = 1 }

/// <summary>Where the player was in the tournaments; he comes back to it.</summary>
public static class TournamentUIModel
{
    public static TournamentStep Step { get; set; }

    /// <summary>
    /// Null when there is nothing to show; Enter then goes to the main menu.
    /// </summary>
    public static TournamentId? DisplayedTournament { get; set; }
}

/// <summary>A tournament: who takes part, and the player's decks for it.</summary>
public sealed partial class TournamentState : MainStateBehaviour, StateDisconnectionHandlable
{
    private TournamentUI? m_ui;
    private TournamentFrame? m_frame;
    private SubStateMachine? m_subStateMachine;

    private static TournamentManager Tournaments => ZepMain.PlayerProfile!.TournamentManager;

    public override IEnumerator Enter()
    {
        m_subStateMachine = States.Create<SubStateMachine>(this);
        m_frame = new(ZepMain.Connection!);
        InitModel();
        if (TournamentUIModel.DisplayedTournament == null)
        {
            // The last one has ended while the player was elsewhere.
            Goto<MainMenuState>();
            yield break;
        }
        var topUI = UICreator.Instance.TopUI;
        if (topUI != null)
            topUI.GameMenu.SetState(GameMenuUI.State.Menu);
        yield return this.ShowPage<TournamentUI>(UIMenu.Tournament_TournamentUI, ui =>
        {
            m_ui = ui;
            ui.OnReturn += OnReturnClick;
        });
        // Has to wait for the page, because the sub states use m_ui without checking it.
        UpdateTournamentSubState();
    }

    public void GotoStep(TournamentStep step)
    {
        // Stored first, since the update reads the step from the model.
        TournamentUIModel.Step = step;
        UpdateTournamentSubState();
    }

    /// <summary>False when the tournament is over or the player isn't in it any more, and he leaves.</summary>
    public bool CheckTournamentStatus()
    {
        // With no tournament on display there is nothing to leave, so that counts as true.
        if (TournamentUIModel.DisplayedTournament is not { } id || Tournaments.Get(id) != null)
            return true;
        TournamentUIModel.DisplayedTournament = null;
        TournamentUIModel.Step = TournamentStep.TournamentDetails;
        Goto<MainMenuState>();
        return false;
    }

    /// <summary>The server keeps all of it.</summary>
    public DisconnectionStrategy GetReconnectionStrategy() => DisconnectionStrategy.SoftReconnection;

    public void OnSessionSuccessfullyCreated(SessionCreationResult result) => FightState.TryRejoin(result);

    protected override IEnumerator Terminate(bool transition, Option<MainStateBehaviour> nextState)
    {
        // The sub state ends before the frame is disposed, as it may still use the frame until
        // then. With the machine set to null, a late GotoStep changes only the model.
        if (m_subStateMachine != null)
            yield return m_subStateMachine.Terminate(transition);
        m_subStateMachine = null;
        m_frame?.Dispose();
        m_frame = null;
    }

    /// <summary>Another account knows other tournaments.</summary>
    private static void InitModel()
    {
        // One that is over may stay in the list, and would hide the next.
        var open = Tournaments.Tournaments.FirstOrDefault(static t => t.Status != TournamentStatus.Finished);
        // Keeps the tournament on display if it is known and either unfinished or the only kind
        // left. A finished one gives way when another is open, but stays when all are finished.
        if (TournamentUIModel.DisplayedTournament is { } id && Tournaments.Get(id) is { } shown && (shown.Status != TournamentStatus.Finished || open == null))
            return;
        TournamentUIModel.DisplayedTournament = open?.Id ?? Tournaments.First;
        // The old step belonged to another tournament, so the new one begins with its details.
        TournamentUIModel.Step = TournamentStep.TournamentDetails;
    }

    private void UpdateTournamentSubState()
    {
        if (m_subStateMachine == null)
            return;
        if (TournamentUIModel.Step == TournamentStep.DeckSelection)
            GotoSubState<TournamentDeckSelectionState>();
        else
            GotoSubState<TournamentDetailsState>();
    }

    private void GotoSubState<S>() where S : TournamentSubState, new()
    {
        // Does nothing if that sub state is already running, so it isn't ended and entered again.
        if (!m_subStateMachine!.CurrentState.Is(out S? _))
            m_subStateMachine.Goto<S>();
    }

    private void OnReturnClick()
    {
        // Goes by the sub state that is running, not by the stored step. From the choice of decks
        // it is one step back to the details, and from there out to the main menu.
        var step = m_subStateMachine == null ? null : m_subStateMachine.CurrentState;
        if (step.Is(out TournamentDetailsState? _))
            Goto<MainMenuState>();
        else if (step.Is(out TournamentDeckSelectionState? _))
            GotoStep(TournamentStep.TournamentDetails);
    }

    public sealed partial class SubStateMachine : StateMachine<TournamentSubState>;

    /// <summary>A step of the tournament.</summary>
    public abstract partial class TournamentSubState : StateBehaviour<TournamentSubState>
    {
        /// <summary>
        /// Found by searching upwards in the scene, inactive objects included, so a sub state works
        /// only below a TournamentState.
        /// </summary>
        protected TournamentState GetTournamentState => SceneObject.Above<TournamentState>(inactive: true)!;

        protected TournamentFrame GetFrame => GetTournamentState.m_frame!;

        protected TournamentUI GetTournamentUI => GetTournamentState.m_ui!;

        /// <summary>The state of the tournament stands in their place.</summary>
        protected void HideCurrencies()
        {
            TopUI.ShowCurrencies(false);
            // Registered at once, so that the currencies come back however the sub state is left.
            this.AtEnd(static () => TopUI.ShowCurrencies(true));
        }
    }
}
