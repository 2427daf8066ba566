using com.corvane.zep.data;
using Corvane.Core;
using Corvane.Logging;
using Corvane.Strell;
using Corvane.ZEP.Bars;
using Corvane.ZEP.Core.Archives;
using Corvane.ZEP.Fights;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Games.GamesDraftPublicProtocol;
using Corvane.ZEP.Matchmaking;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Network;
using Corvane.ZEP.Profiles;
using Corvane.ZEP.Screens;
using Corvane.ZEP.Tutorials;
using static Corvane.ZEP.Games.GamesDraftPublicProtocol.DraftPurchasedEvent.Types;

namespace Corvane.ZEP.Drafts;

/// <summary>
/// The draft: a run that the server keeps. It names each step; the client shows it and says what the player chooses.
/// </summary>
public sealed partial class DraftState : MainStateBehaviour, StateDisconnectionHandlable
{
    private readonly DraftHours m_hours = new();
    private SubStates? m_subStateMachine;
    private DraftSubState? m_subState;
    private Routine m_waiting;
    private DraftStep m_step;

    /// <summary>A sub-state has been told once how things stand.</summary>
    private bool m_initialized;

    /// <summary>With whether the draft is open.</summary>
    public event Action<bool>? OnDraftOpenedStateChanged;

    /// <summary>The player has just seen the introduction, and not yet the entrance.</summary>
    public static bool FirstTime { get; set; }

    public override ChatOccupation ChatOccupation => m_subState.Is(out DraftMatchMakingState? _) ? ChatOccupation.InMatchMaking : ChatOccupation.Idle;

    /// <summary>Nobody talks over the gods of the introduction.</summary>
    public override bool ShowsChat => !m_subState.Is(out DraftIntroVideoState? _);

    public bool Opened => m_hours.Opened;

    /// <summary>There from the entry to the end.</summary>
    public DraftFrame? Frame { get; private set; }

    /// <summary>There as long. When it ends, the server says how the run stands, which leads back to it.</summary>
    public RivalSearch? Search { get; private set; }

    /// <summary>A run may wait until an author has taken a card out of the game, or be another version's.</summary>
    public static bool IsKnown(TradingCardId card) => ZepMain.DeckConfiguration!.Cards!.GetCardData(card) != null;

    public string GetNextOpeningText() => m_hours.GetNextOpeningText(Clock.UtcNow);

    public override IEnumerator Enter()
    {
        // Else it would be closed again when a new season lowers his rank, also in the midst of a run.
        TutoHelper.UnlockTutoBlock(TutorialBlock.UnlockDraft);
        yield return this.HoldArchive(AssetBundleUtility.GodsUiBundleName);
        yield return this.HoldArchive(AssetBundleUtility.BoostersBundleName);
        m_subStateMachine = States.Create<SubStates>(this);
        Frame = new(ZepMain.Connection!);
        Frame.WhenReceiveEnqueue<DraftStateEvent>(OnDraftStateEvent);
        Frame.WhenReceive<DraftOpeningTimesEvent>(OnDraftOpeningTimesEvent);
        Frame.WhenReceive<DraftPurchasedEvent>(OnDraftPurchasedEvent);
        Search = new(this);
        Search.OnEnded += Refresh;
        // All texts are written anew.
        GameSingleton.FollowLanguage(this, Refresh);
        Refresh();
        ShortcutManager.Register(Shortcut.Cancel, Leave);
        this.AtEnd(() => ShortcutManager.Unregister(Shortcut.Cancel, Leave));

        var topUI = UICreator.Instance.TopUI;
        if (topUI == null)
            yield break;
        topUI.GameMenuInteractable = true;
        topUI.GameMenu.SetState(GameMenuUI.State.Menu);
    }

    /// <summary>Asks for something that the server answers with the state; if it doesn't, it is asked for that.</summary>
    public void Ask(Action<DraftFrame> command)
    {
        if (Frame == null)
            return;
        command(Frame);
        m_waiting.Stop();
        m_waiting = Run(Patience.Wait(Refresh));
    }

    /// <summary>Looks for an opponent.</summary>
    /// <param name="god">With whom the player has drafted.</param>
    /// <param name="phase">Of the run, from 1.</param>
    /// <param name="allIn">The tokens are at stake.</param>
    public void StartMatchMaking(God god, int phase, bool allIn)
    {
        var search = m_subStateMachine!.Goto<DraftMatchMakingState>();
        (search.God, search.Phase, search.AllIn) = (god, phase, allIn);
        (m_subState, m_step) = (search, DraftStep.Matchmaking);
    }

    public void ExitDraft()
    {
        if (!MainStateMachine.Instance!.CurrentState.Is(out MainMenuState? _))
            Goto<MainMenuState>();
    }

    /// <summary>The server keeps the run, but no search.</summary>
    public DisconnectionStrategy GetReconnectionStrategy() => DisconnectionStrategy.SoftReconnection;

    public void OnSessionSuccessfullyCreated(SessionCreationResult result)
    {
        if (FightState.TryRejoin(result))
            return;
        if (Search is { IsRunning: true } lost)
            lost.End();
        else
            Refresh();
    }

    protected override IEnumerator Terminate(bool transition, Option<MainStateBehaviour> nextState)
    {
        m_waiting.Stop();
        if (m_subStateMachine != null)
            yield return m_subStateMachine.Terminate();
        m_subStateMachine = null;
        var frame = Frame;
        Frame = null;
        frame?.Dispose();
    }

    /// <summary>Until the server has named a step there is no page that leads back.</summary>
    private bool Leave(Shortcut shortcut)
    {
        if (m_subState != null)
            return false;
        ExitDraft();
        return true;
    }

    private void Refresh()
    {
        // What a run has brought is told once: the server would lead away from it.
        if (m_step != DraftStep.DraftResult)
            Ask(static frame => frame.GetDraftStateCmd());
    }

    /// <summary>The sub-state of this kind: the one that is there, or a new one.</summary>
    private T GotoSubState<T>() where T : DraftSubState, new()
    {
        if (!m_subState.Is(out T? state))
            m_subState = state = m_subStateMachine!.Goto<T>();
        return state;
    }

    private IEnumerator OnDraftStateEvent(DraftStateEvent message)
    {
        m_waiting.Stop();
        // What comes after the player has left is dropped.
        if (m_subStateMachine == null)
            yield break;
        m_hours.Compute(message.Times, Clock.UtcNow);
        // What comes unasked leads away neither from what a run has brought nor from a search.
        if (m_step == DraftStep.DraftResult || (message.Step == DraftStep.ReadyToFight && m_step == DraftStep.Matchmaking && Search is { IsRunning: true }))
            yield break;
        if (m_initialized && message.Step == m_step)
        {
            yield return m_subState!.UpdateState(message);
            if (m_step == DraftStep.Matchmaking && Search is { IsRunning: false })
                m_waiting = Run(Patience.Wait(Refresh, seconds: 1)); // it was called off before the server began it
            yield break;
        }
        DraftSubState? state = message.Step switch
        {
            DraftStep.IntroductionVideo => GotoSubState<DraftIntroVideoState>(),
            DraftStep.EntrancePurchase => GotoSubState<DraftEntrancePurchaseState>(),
            DraftStep.GodChoice => GotoSubState<DraftGodChoiceState>(),
            DraftStep.DeckBuilding => GotoSubState<DraftDeckBuildingState>(),
            DraftStep.ReadyToFight => GotoSubState<DraftReadyToFightState>(),
            DraftStep.DraftResult => GotoSubState<DraftResultState>(),
            _ => null,
        };
        if (state == null)
        {
            Log.Error($"[DraftState] Unhandled DraftStep {message.Step}.");
            if (m_subState == null)
                m_waiting = Run(Patience.Wait(Refresh));
            yield break;
        }
        state.Initialize(message);
        (m_initialized, m_step) = (true, message.Step);
    }

    private void OnDraftOpeningTimesEvent(DraftOpeningTimesEvent message)
    {
        m_hours.Compute(message.Times, Clock.UtcNow);
        OnDraftOpenedStateChanged?.Invoke(Opened);
    }

    private void OnDraftPurchasedEvent(DraftPurchasedEvent message)
    {
        if (m_subStateMachine == null)
            return;
        if (message.Success)
        {
            ZepMain.PlayerProfile!.FirstDraft = false;
            GotoSubState<DraftGodChoiceState>();
            (m_initialized, m_step) = (true, DraftStep.GodChoice);
        }
        else if (message.Error == PurchaseError.DraftPurchasedEventPurchaseErrorEmpty)
        {
            // Nothing was bought, and nothing has failed.
        }
        else if (m_subState.Is(out DraftEntrancePurchaseState? entrance))
        {
            m_waiting.Stop();
            entrance.OnDraftPurchaseError(message.Error);
        }
        else
        {
            Log.Error("[DraftState] OnDraftPurchaseEvent received outside of DraftEntrancePurchaseState.");
        }
    }

    private sealed partial class SubStates : SubStateMachine<DraftSubState>;
}
