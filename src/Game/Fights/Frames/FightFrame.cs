using com.corvane.zep.data;
using Corvane.Logging;
using Corvane.ZEP.Bars;
using Corvane.ZEP.EvolutiveCards;
using Corvane.ZEP.Fights.Executors;
using Corvane.ZEP.Fights.Flow;
using Corvane.ZEP.Fights.GameEvents;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Games.GamesInitPublicProtocol;
using Corvane.ZEP.Games.GamesPlayingPublicProtocol;
using Corvane.ZEP.Games.GamesPublicProtocol;
using Corvane.ZEP.Games.TutorialPublicProtocol;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Network;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using Corvane.ZEP.Profiles;
using Corvane.ZEP.Quests.QuestsPublicProtocol;
using Corvane.ZEP.Rewarding;
using Corvane.ZEP.Screens;
using Google.Protobuf;
using static Corvane.ZEP.Games.GamesPublicProtocol.GameFinishedEvent.Types;

namespace Corvane.ZEP.Fights.Frames;

/// <summary>
/// Carries a fight: each message changes the model at once, and adds what is seen on the way there. Where a message is lost, late or told twice,
/// the model says all the same what is due.
/// </summary>
public class FightFrame : ZepMessageFrame
{
    // In seconds: what comes so shortly before the end belongs to it.
    private const double EARLY = 2;

    private readonly Dictionary<ResultHandlerType, double> m_early = [];
    private readonly FightStateMachine m_machine;
    private readonly FightSession m_fight = ZepMain.Fight!;
    private readonly GameMenuUI? m_menu;
    private readonly PlayerProfile? m_player;
    private bool m_askedForState, m_opensBoard;
    private (FightPhase, int) m_shown;
    private Routine m_farewell;

    public FightFrame(IStrell1LikeConnection connection, FightStateMachine machine) : base(connection)
    {
        m_machine = machine;
        m_fight.Happened += OnEvents;
        Opens<MulliganStartEvent>(_ => OfferHand());
        Opens<MulliganDoneEvent>(OnMulliganDone);
        Opens<MulliganDoneByOpponentEvent>(OnMulliganDoneByOpponent);
        Opens<OvrinPlacementEvent>(_ => OpenBoard());
        Shows<StartOfTurnEvent>(OnStartOfTurn);
        Shows<EndOfTurnEvent>(OnEndOfTurn);
        WhenReceive<GameEventsEvent>(OnGameEvents);
        WhenReceive<GameFinishedEvent>(OnGameFinished);
        WhenReceive<TimeLeftChangedEvent>(OnTimeLeftChanged);
        WhenReceive<MulliganWarnEndEvent>(OnMulliganWarnEnd);
        Result<PlayerSeasonalRankUpdateEvent>(ResultHandlerType.Rank,
            static (gains, m) => gains.SetPlayerRank(FindRank(m.PreviousRank), FindRank(m.NewRank), m.Modifications ?? new(), m.NewBestRank));
        Result<PlayerGodStatisticsUpdateEvent>(ResultHandlerType.GodStat);
        Result<WinningStreakUpdateEvent>(ResultHandlerType.WinningStreak, (gains, m) => gains.SetStreak(m.OldStreak, m.NewStreak));
        Result<WinningUpdateEvent>(ResultHandlerType.Winning, (gains, m) => gains.SetDailyWins(m.Zubels ?? 0, m.DailyWins, m.MaxDailyWinsCount));
        Result<TutorialStateEvent>(ResultHandlerType.TutorialStep);
        Result<UpdatePlayerQuestEvent>(ResultHandlerType.Quest);
        Result<DungeonRewardsEvent>(ResultHandlerType.DungeonChests, (gains, m) => gains.SetDungeonRewards(m));
        m_player = ZepMain.PlayerProfile;
        if (m_player != null)
        {
            m_player.OnEvolutiveCardCollectionUpdate += OnEvolutiveCardsUpdate;
            // What a lesson brings is shown after it.
            if (!m_fight.Info.FightConfig.IsTuto)
                m_player.OnGodDecksUnlockedUpdate += OnGodUnlocked;
        }

        var topUI = UICreator.Instance.TopUI;
        if (topUI == null)
            return;
        m_menu = topUI.GameMenu;
        m_menu.OnStopWatching += StopWatching;
        m_menu.OnGiveUp += Resign;
        m_menu.OnQuit += Resign;
    }

    /// <summary>The fight is over, or given up: nothing more of it is shown.</summary>
    public bool IsTerminated { get; private set; }

    /// <summary>Null when the player is on his way elsewhere; to ask for the fight again would bring him back to it.</summary>
    private FightState? CurrentState
        => MainStateMachine.Instance!.CurrentState.Is(out FightState? state) && ReferenceEquals(state.Machine, m_machine) ? state : null;

    /// <summary>Nothing more is waited for.</summary>
    private bool HasEnded => m_fight.EndFight != null;

    /// <summary>The fight then ends through the server, like any other. Where that says nothing, the player goes all the same.</summary>
    public void Resign()
    {
        IsTerminated = true;
        GameEventLogicExecutor.Invalidate();
        Write(new ResignCmd(), ZepServerConnection.GAME_SERVICE_ID);
        m_farewell.Stop();
        m_farewell = m_machine.Run(Patience.Wait(() =>
        {
            if (CurrentState is var state && state != null)
                state.GoBack();
        }, () => HasEnded));
    }

    /// <summary>Takes the whole fight anew if the model has lost its thread. It is done once; the next fight begins with the whole state.</summary>
    public void AskForState()
    {
        var state = CurrentState;
        if (m_fight.HasGaps || m_askedForState || IsTerminated || state == null || !state.TryRenew())
            return;
        m_askedForState = true;
        Log.Warning("[FightFrame] The model has lost the thread of the fight, so all of it is taken again.");
    }

    public void StopWatching()
    {
        GameEventLogicExecutor.Invalidate();
        MainStateMachine.Instance!.Goto<MainMenuState>();
    }

    public override void Dispose()
    {
        base.Dispose();
        m_fight.Happened -= OnEvents;
        if (m_player != null)
        {
            m_player.OnEvolutiveCardCollectionUpdate -= OnEvolutiveCardsUpdate;
            m_player.OnGodDecksUnlockedUpdate -= OnGodUnlocked;
        }
        LeaveMenu();
    }

    protected virtual IEnumerator PlaceRelics() => PrepareOvrinState.SpawnRelics();

    protected virtual IEnumerator OnStartOfTurn(StartOfTurnEvent message)
    {
        m_machine.GotoNextTurn(message.PlayerIndex);
        yield break;
    }

    protected virtual IEnumerator OnEndOfTurn(EndOfTurnEvent message)
    {
        ZepMain.FrontGameUI!.SetTurnEnd(m_fight.Info.GetSide(message.PlayerIndex));
        m_machine.GotoNextMovement(message.PlayerIndex);
        MemoryManager.Trigger();
        yield break;
    }

    /// <summary>Puts something at the end of what is to be seen on the open board; it is left out if the fight is over by then.</summary>
    private void Show(Func<IEnumerator> show)
    {
        m_machine.Sequencer.Enqueue(Routine());

        IEnumerator Routine()
        {
            while (!m_machine.IsInAReadyState && !HasEnded)
                yield return null;
            if (!IsTerminated)
                yield return show();
        }
    }

    private void Shows<T>(Func<T, IEnumerator> show) where T : IMessage => WhenReceive<T>(message =>
    {
        if (Receive(message))
            Show(() => show(message));
    });

    private void Opens<T>(Func<T, IEnumerator> show) where T : IMessage => WhenReceive<T>(message =>
    {
        m_opensBoard |= message is OvrinPlacementEvent;
        if (Receive(message))
            m_machine.Opening.Enqueue(show(message));
    });

    /// <returns>False when there is nothing to show.</returns>
    private bool Receive(IMessage message)
    {
        if (!m_fight.Receive(message))
            return false;
        if (m_fight.IsOutOfStep)
            AskForState();
        if ((m_fight.Phase, m_fight.OnTurn) != (FightPhase.Turn, m_fight.Info.Allied.Index) && m_machine.CurrentState.Is(out MyTurnFightState? turn))
            turn.End();
        // Nobody has told of the relics.
        if (m_fight.Phase > FightPhase.Relics && !m_opensBoard && !m_machine.IsOpen)
        {
            m_opensBoard = true;
            m_machine.Opening.Enqueue(OpenBoard());
        }
        return true;
    }

    private void OnGameEvents(GameEventsEvent message)
    {
        m_shown = (m_fight.Phase, m_fight.OnTurn);
        Receive(message);
    }

    private static void OnTimeLeftChanged(TimeLeftChangedEvent message)
    {
        var screen = ZepMain.FrontGameUI;
        if (UICreator.Instance.GetUI<MulliganUI>(UIMenu.MulliganUI) is var swap && swap != null)
            swap.SetTimeLeft(message.TimeLeft);
        else if (screen != null)
            screen.ChangeTimer(message.TimeLeft, message.TimeTotal);
    }

    private static void OnMulliganWarnEnd(MulliganWarnEndEvent message)
    {
        if (UICreator.Instance.GetUI<MulliganUI>(UIMenu.MulliganUI) is var swap && swap != null)
            swap.StartTimeoutCountdown(message.TimeRemainingMs / 1000f);
    }

    private IEnumerator WhenLoaded()
    {
        while (m_machine.CurrentState.Is(out PrepareFightState? loading) && !loading.IsLoaded)
            yield return null;
    }

    private IEnumerator OfferHand()
    {
        yield return WhenLoaded();
        if (m_machine.CurrentState.Is(out PrepareFightState? _))
            m_machine.GotoPlayground();
        m_machine.GotoMulligan(m_fight.Offer);
        while (!m_machine.IsSettled)
            yield return null;
    }

    private IEnumerator OnMulliganDone(MulliganDoneEvent message)
    {
        yield return WhenLoaded();
        if (m_machine.CurrentState.Is(out MulliganState? hands))
            yield return hands.ShowOwn(message);
        else if (m_machine.IsOpen)
            FightStateMachine.ShowHand(FightSide.Allied);
    }

    private IEnumerator OnMulliganDoneByOpponent(MulliganDoneByOpponentEvent message)
    {
        yield return WhenLoaded();
        if (m_machine.CurrentState.Is(out MulliganState? hands))
            yield return hands.ShowRivals(message);
        else if (m_machine.IsOpen)
            FightStateMachine.ShowHand(FightSide.Opponent);
    }

    /// <summary>Relics end the choice of the hands. Who has had none looks at the board at once.</summary>
    private IEnumerator OpenBoard()
    {
        yield return WhenLoaded();
        if (m_machine.CurrentState.Is(out MulliganState? hands))
            hands.End();
        else if (!m_machine.IsOpen)
        {
            yield return m_machine.Settle();
            yield break;
        }
        yield return PlaceRelics();
        if (!m_machine.IsOpen)
            m_machine.GotoOnce<StartFightState>();
        m_machine.IsOpen = true;
    }

    /// <summary>Where the word was lost with which a turn begins or ends, its events do.</summary>
    private void OnEvents(IReadOnlyList<GameEvent> events)
    {
        int player = m_fight.OnTurn;
        if (m_shown != (m_fight.Phase, player))
        {
            Show(m_fight.Phase == FightPhase.Turn ? () => OnStartOfTurn(new() { PlayerIndex = player, Turn = m_fight.Turn, RealActionPoints = m_fight.Info.GetFighter(player)!.ActionPoints })
                : () => OnEndOfTurn(new() { PlayerIndex = player }));
        }
        Show(() => Show(events));
    }

    private IEnumerator Show(IReadOnlyList<GameEvent> events)
    {
        m_machine.Show(events);
        yield break;
    }

    private void OnGameFinished(GameFinishedEvent message)
    {
        // Said again after a lost link, for the sake of what follows it.
        if (HasEnded)
            return;
        // Who watches can still go.
        if (!m_fight.Info.IsSpectator)
            LeaveMenu();
        if (m_menu != null)
            m_menu.DropQuestion();
        var end = message.ToEndFight(m_fight.Info.Allied.Index) ?? EndFight.Cancelled;
        m_fight.Summary.EndFight = end;
        m_fight.Results.End(end, m_fight.Info.IsSpectator ? [] : message.ResultHandlers, message.WinnerPlayer == null ? default : message.Reason);
        foreach (var (type, time) in m_early)
        {
            if (Clock.Now - time < EARLY)
                m_fight.Results.Update(type);
        }
        m_machine.End(ShowEnd(m_fight.Results));
    }

    /// <summary>The last blows are seen first, unless the player himself has ended it.</summary>
    private IEnumerator ShowEnd(EndResultWaiter end)
    {
        yield return m_machine.Finish(IsTerminated ? GameEventLogicExecutor.LONGEST_END : float.PositiveInfinity);
        IsTerminated = true;
        yield return m_machine.GotoEnd();
        if (m_machine.CurrentState.Is(out EndFightState? state))
            yield return Routine.Safe(EndResultExecutor.Execute(state, end));
        m_machine.Stop();
    }

    /// <summary>One of the results. What can't be read of it costs only itself.</summary>
    private void Result<T>(ResultHandlerType type, Action<EndOfGameGains, T>? take = null) where T : IMessage => WhenReceive<T>(message =>
    {
        // Before the end, quests and lessons may have other news.
        if (type is ResultHandlerType.Quest or ResultHandlerType.TutorialStep && !HasEnded)
        {
            m_early[type] = Clock.Now;
            return;
        }
        m_fight.Results.Update(type);
        take?.Invoke(m_fight.Results.Gains, message);
    });

    /// <summary>What the server leaves out is as it was before the fight.</summary>
    private static PlayerRank FindRank(PlayerRankInfo? told)
        => told != null ? PlayerRank.From(told) : ZepMain.PlayerProfile?.PlayerRank ?? new(0, 0, 0, 0, 0, 0);

    private void OnGodUnlocked(God god) => m_fight.Results.Gains.AddGodsUnlocked([god]);

    private void OnEvolutiveCardsUpdate(EvolutiveCardsModifications modifications)
    {
        if (modifications.Initial)
            return;
        m_fight.Results.Update(ResultHandlerType.EvolutiveCards);
        m_fight.Results.Gains.SetPractice(modifications);
    }

    /// <summary>From here on, giving up means nothing.</summary>
    private void LeaveMenu()
    {
        if (m_menu == null)
            return;
        m_menu.OnStopWatching -= StopWatching;
        m_menu.OnGiveUp -= Resign;
        m_menu.OnQuit -= Resign;
    }
}
