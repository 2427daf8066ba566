using Corvane.Core;
using Corvane.Strell;
using Corvane.ZEP.Bars;
using Corvane.ZEP.Fights.Executors;
using Corvane.ZEP.Fights.Flow;
using Corvane.ZEP.Fights.Frames;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Games.GamesCreationPublicProtocol;
using Corvane.ZEP.Games.GamesPlayingPublicProtocol;
using Corvane.ZEP.Games.GamesPublicProtocol;
using Corvane.ZEP.Games.GamesSpectatorPublicProtocol;
using Corvane.ZEP.Matchmaking;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Network;
using Corvane.ZEP.Profiles;
using Corvane.ZEP.Screens;
using Google.Protobuf;
using static Corvane.ZEP.Games.GamesInitPublicProtocol.PlayerReadyCmd.Types;

namespace Corvane.ZEP.Fights;

/// <summary>
/// A fight, from the moment at which the server is expected to begin it until the player leaves it. Its phases are the states of a
/// machine of its own.
/// </summary>
public partial class FightState : MainStateBehaviour, StateDisconnectionHandlable
{
    // A fight is rather shown with a fault than loaded again and again.
    private const double SELDOM = 120;

    // The run of the game whose last fight couldn't be shown.
    private static GameSingleton? s_failedIn;

    private PrepareGameFrame? m_prepareGameFrame;
    private double m_renewal = double.NegativeInfinity;

    // Asked for because the server has it.
    private bool m_isHeld;

    /// <summary>The fight is watched, not played; set before the state is entered.</summary>
    public bool IsSpectator { get; set; }

    /// <summary>There once the server has begun the fight.</summary>
    public FightStateMachine? Machine { get; private set; }

    public override bool IsPreparing => Machine is var phases && phases != null
        && (phases.CurrentState.Is(out PrepareFightState? _) || phases.CurrentState.Is(out PreparePlaygroundFightState? _));

    public override ChatOccupation ChatOccupation => IsSpectator ? ChatOccupation.InSpectator : ChatOccupation.InGame;

    /// <summary>Both hands are dealt and play goes on by turns.</summary>
    public bool IsCurrentStateAfterMulligan
        => Machine != null && Machine.CurrentState.Is(out TurnPhaseState? _);

    public override IEnumerator Enter()
    {
        GameSingleton.Instance.ResetBlur();
        TopUI.ShowCurrencies(false);
        m_prepareGameFrame!.UnstashAll();
        if (Machine == null)
            Run(AwaitBeginning());
        yield break;
    }

    /// <summary>A fight is shown, so those that come can be, too.</summary>
    public static void NoteShown() => s_failedIn = null;

    /// <summary>Goes to the fight that the server is known to hold for this player, and waits for it there.</summary>
    public static void Return()
    {
        Enter(MainStateMachine.Instance!);
        ZepMain.Connection!.Write(new RecoInMatchCmd(), ZepServerConnection.GAME_SERVICE_ID);
    }

    /// <summary>
    /// Asks the server for all of the fight that it may hold for this player, who stays where he is until it comes: in a menu, or in the fight
    /// as he knows it.
    /// </summary>
    /// <param name="onMissing">Called when the server has given none for so long that it won't.</param>
    public static void Rejoin(Action onMissing)
    {
        var link = ZepMain.Connection!;
        bool hasCome = false;
        link.Register(Go);
        GameSingleton.Instance.Run(Await());
        link.Write(new RecoInMatchCmd(), ZepServerConnection.GAME_SERVICE_ID);

        IEnumerator Await()
        {
            yield return Patience.Wait(onMissing, () => hasCome || MainStateMachine.IsBeforeGame);
            link.Unregister(Go);
        }

        bool Go(IMessage message)
        {
            if (hasCome || message is not ReconnectionGlobalInfoEvent)
                return false;
            hasCome = true;
            var states = MainStateMachine.Instance!;
            // Somebody who waits for a fight takes it himself.
            if (MainStateMachine.IsBeforeGame || (states.CurrentState.Is(out FightState? current) && current.Machine == null))
                return false;
            Enter(states).m_prepareGameFrame!.Take(message);
            return true;
        }
    }

    /// <summary>The same for a fight whose model has lost its thread; false when that has been done only lately.</summary>
    public bool TryRenew()
    {
        if (Clock.Real - m_renewal < SELDOM)
            return false;
        // The next state inherits it.
        m_renewal = Clock.Real;
        Rejoin(FollowOn);
        return true;
    }

    /// <summary>Goes to the fight that has begun while there was no link; false when there is none.</summary>
    public static bool TryRejoin(SessionCreationResult session)
    {
        bool hasBegun = session.Reconnection != null && session.ReconnectionTags.Contains("Match");
        if (hasBegun)
            Rejoin(static () => Leave());
        return hasBegun;
    }

    /// <summary>Has the server tell what it has said since, and go on from there.</summary>
    private static void FollowOn()
    {
        if (ZepMain.Fight is { } fight)
            ZepMain.Connection!.Write(new RecoInMatchSoftCmd { LastEventRecieved = fight.LastRoot }, ZepServerConnection.GAME_SERVICE_ID);
    }

    private static FightState Enter(MainStateMachine states)
    {
        FightState next;
        if (states.CurrentState.Is(out FightState? current))
        {
            next = current.GotoAgain(states);
            (next.IsSpectator, next.m_renewal) = (current.IsSpectator, current.m_renewal);
        }
        else
        {
            next = states.Goto<FightState>();
        }
        next.m_isHeld = true;
        return next;
    }

    /// <summary>
    /// Tells the player that the fight can't be shown, and brings him back to the menu. The server still holds it: who asks for another comes
    /// back to it. If that fails as well it is given up, or he would never fight again.
    /// </summary>
    /// <param name="isHeld">False when nothing shows that the server ever began it.</param>
    public static void Leave(bool isHeld = true)
    {
        var states = MainStateMachine.Instance!;
        bool isThere = states.CurrentState.Is(out FightState? fight);
        var (title, reason) = isThere && fight!.IsSpectator
            ? (i18nTextKey.SPECTATOR_ABORT, i18nTextKey.SPECTATOR_ABORT_REASON_UNKNOWN)
            : (i18nTextKey.MATCHMAKING_ERROR_CREATION_TITLE, i18nTextKey.MATCHMAKING_ERROR_CREATION);
        PopupInfoUI.Tell(GameSingleton.GetText(title), GameSingleton.GetText(reason));
        if (isHeld && (!isThere || !fight!.IsSpectator))
        {
            bool isSecond = s_failedIn == GameSingleton.Instance;
            if (isSecond)
                ZepMain.Connection!.Write(new ResignCmd(), ZepServerConnection.GAME_SERVICE_ID);
            s_failedIn = isSecond ? null : GameSingleton.Instance;
        }
        if (isThere)
            fight!.ReturnToMenu(states);
        else
            states.Goto<MainMenuState>();
    }

    /// <summary>Also what a fight has brought is seen to the end.</summary>
    public DisconnectionStrategy GetReconnectionStrategy()
        => IsCurrentStateAfterMulligan || ZepMain.Fight?.EndFight != null ? DisconnectionStrategy.SoftReconnection : DisconnectionStrategy.ReturnToLogin;

    public void OnSessionSuccessfullyCreated(SessionCreationResult result)
    {
        var fight = ZepMain.Fight;
        bool goesOn = DisconnectionHandler.IsFightResumed(result);
        if (fight?.EndFight != null && !goesOn)
        {
            // What the server had told in vain it won't say again; it is booked all the same.
            fight.EndFight.StopWaiting();
            return;
        }
        if (fight == null || !goesOn)
        {
            ClientStage.Current.EnterGame(result);
            return;
        }
        FollowOn();
        if (fight.EndFight != null)
            return;
        // Who gave up while there was no link wasn't heard.
        if (Machine!.FightFrame is { IsTerminated: true } frame)
            frame.Resign();
        var hud = ZepMain.FrontGameUI;
        if (hud != null)
            hud.SetPlayCardEnable(hud.AlliedTurn);
        if (Machine.CurrentState.Is(out MyTurnFightState? turn))
            turn.Resume();
        // The server may wait for a word that was said into the dead link.
        if (Machine.IsThere && fight.Phase == FightPhase.Movement)
            FightStateBehaviour.TellReady(PhaseDone.SummoningsMovement);
    }

    /// <summary>Nothing more is to be expected of the fight.</summary>
    public void GoBack() => ReturnToMenu(MainStateMachine.Instance!);

    /// <summary>Enters the same kind of fight once more.</summary>
    protected virtual FightState GotoAgain(MainStateMachine states) => states.Goto<FightState>();

    protected virtual void ReturnToMenu(MainStateMachine states) => states.Goto<MainMenuState>();

    protected virtual FightStateMachine SetupFightStateMachine() => SceneObject.Add<FightStateMachine>();

    /// <summary>The end of the fight has been seen.</summary>
    protected virtual void GoOn() => ReturnToPreviousFightState();

    protected override void WhenCreated()
    {
        base.WhenCreated();
        // What comes before the state is entered waits for it.
        m_prepareGameFrame = new(ZepMain.Connection!);
        m_prepareGameFrame.GameCreated += OnGameCreated;
        m_prepareGameFrame.Followed += OnFollowed;
        m_prepareGameFrame.Stash();
    }

    protected override IEnumerator Terminate(bool transition, Option<MainStateBehaviour> nextState)
    {
        // Else the server goes on telling of the watched fight, and he would take that for his own next one.
        bool watchesOn = nextState.Value.Is(out FightState? other) && other.IsSpectator;
        if (transition && IsSpectator && !watchesOn && m_prepareGameFrame is { IsRefused: false } && ZepMain.Fight?.EndFight == null)
            ZepMain.Connection!.Write(new StopWatchingCmd(), ZepServerConnection.GAME_SERVICE_ID);
        Dispose(ref m_prepareGameFrame);
        if (transition)
            yield return GameEventLogicExecutor.Cancel();
        var topUI = UICreator.Instance.TopUI;
        EndFightLoadingUI? curtain = null;
        bool isTornDown = false;
        try
        {
            if (topUI != null)
                topUI.GameMenuInteractable = false;
            if (transition)
            {
                yield return UICreator.Instance.CreateUIAsync<EndFightLoadingUI>(UIMenu.EndFightLoadingUI, CanvasLevel.Top);
                curtain = UICreator.Instance.GetUI<EndFightLoadingUI>(UIMenu.EndFightLoadingUI);
                if (curtain != null)
                    yield return curtain.OpenCoroutine();
            }
            if (Machine != null)
                yield return Machine.GotoEndAndTerminate();
            // The opponent was found, but the fight never began.
            UICreator.Instance.UnloadUI(UIMenu.WaitOpponentVersusUI);
            ZepMain.ClearFightInfo();
            isTornDown = true;
        }
        finally
        {
            // Else it would lie over the menu.
            if (!isTornDown && curtain != null && GameSingleton.HasInstance)
                GameSingleton.Instance.Run(CloseUI(curtain, transition: true));
            if (topUI != null)
                topUI.GameMenuInteractable = true;
        }
        // Every menu is entered behind the curtain.
        if (curtain != null && nextState.Value.Is(out MainStateBehaviour? next) && !next.IsBeforeGame && !next.Is(out FightState? _))
            GameSingleton.Instance.Sequencer.Add(Raise(curtain), immediate: false);
        else
            yield return CloseUI(curtain, transition);
    }

    /// <summary>Lets the menu be seen, which has been entered behind it.</summary>
    private static IEnumerator Raise(EndFightLoadingUI curtain)
    {
        GameSingleton.Instance.Run(CloseUI(curtain, transition: true));
        yield break;
    }

    private void OnGameCreated(FightInfo info)
    {
        // A second beginning in the same state is ignored.
        m_prepareGameFrame!.GameCreated -= OnGameCreated;
        ZepMain.Connection!.ForgetOlder(); // it may be the end of another fight
        ZepMain.Fight = new(info);
        if (!info.IsSpectator && FightMode.All.TryGetValue(info.FightConfig.GameType, out var mode))
            mode.Begin?.Invoke(this);
        if (!info.OpponentIsIA && !info.IsSpectator && ZepMain.Chat is var chat && chat != null)
            chat.AddOpponent(info.Opponent.Nickname, info.OpponentIsHiddenIA);
        Machine = SetupFightStateMachine();
        Machine.CreateFightFrame();
        Machine.OnTerminated += GoOn;
        Machine.GotoPrepareFightState();
    }

    private void OnFollowed(IMessage message)
    {
        if (Machine != null)
            Machine.FightFrame?.Take(message);
    }

    /// <summary>A fight that is over by now has nobody left who would begin it.</summary>
    private IEnumerator AwaitBeginning()
    {
        yield return Waitable.Seconds(Patience.WAY_IN);
        if (Machine == null && !m_prepareGameFrame!.IsRefused && MainStateMachine.Instance!.CurrentState == this)
            Leave(m_isHeld);
    }

    private static void ReturnToPreviousFightState()
    {
        var machine = MainStateMachine.Instance!;
        if (ZepMain.FightInfo is not { IsSpectator: false } info)
            machine.Goto<MainMenuState>();
        else if (FightMode.All.TryGetValue(info.FightConfig.GameType, out var mode))
            mode.GoBack(machine);
        else
            machine.Goto<MatchMakingState>();
    }
}
