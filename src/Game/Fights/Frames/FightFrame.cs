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
using static Corvane.ZEP.Games.GamesPublicProtocol.GameFinishedEvent.Types;

namespace Corvane.ZEP.Fights.Frames;

/// <summary>
/// Carries a fight: each message changes the model at once, then what is seen of it waits in the fight's own queue until the screen is
/// ready for it.
/// </summary>
public class FightFrame : ZepMessageFrame
{
    private readonly FightStateMachine m_machine;
    private readonly FightSession m_fight = ZepMain.Fight!;
    private readonly GameMenuUI? m_menu;
    private readonly PlayerProfile? m_player;
    private readonly List<God> m_godsUnlocked = [];

    /// <summary>What cards have learned, from a server that tells it before the end.</summary>
    private EvolutiveCardsModifications? m_practice;
    private bool m_askedForState;

    public FightFrame(IStrell1LikeConnection connection, FightStateMachine machine) : base(connection)
    {
        m_machine = machine;
        m_fight.Happened += OnEvents;
        Show<MulliganStartEvent>(OnMulliganStart);
        Show<OvrinPlacementEvent>(OnOvrinPlacement);
        Show<StartOfTurnEvent>(OnStartOfTurn);
        Show<EndOfTurnEvent>(OnEndOfTurn);
        WhenReceive<GameEventsEvent>(Receive);
        // Their own frame shows these.
        WhenReceive<MulliganDoneEvent>(Receive);
        WhenReceive<MulliganDoneByOpponentEvent>(Receive);
        WhenReceive<GameFinishedEvent>(OnGameFinished);
        WhenReceive<TimeLeftChangedEvent>(OnTimeLeftChanged);
        // Whose turn it is hears it, too. Afterwards it would wait for his next one.
        WhenReceive<CommandErrorEvent>(static _ => { });
        WhenReceive<PlayCardErrorEvent>(static _ => { });
        Result<PlayerSeasonalRankUpdateEvent>(ResultHandlerType.Rank,
            (gains, m) => gains.SetPlayerRank(PlayerRank.From(m.PreviousRank), PlayerRank.From(m.NewRank), m.Modifications, m.NewBestRank));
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

    /// <summary>The fight then ends through the server, like any other.</summary>
    public void Resign()
    {
        IsTerminated = true;
        GameEventLogicExecutor.Invalidate();
        Write(new ResignCmd(), ZepServerConnection.GAME_SERVICE_ID);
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

    /// <summary>Puts something at the end of what is to be seen; it is left out if the fight is over by then.</summary>
    protected void Show(Func<IEnumerator> show)
    {
        m_machine.Sequencer.Enqueue(Routine());

        IEnumerator Routine()
        {
            if (!IsTerminated)
                yield return show();
        }
    }

    protected virtual IEnumerator PlaceRelics() => PrepareOvrinState.SpawnRelics();

    protected virtual IEnumerator OnStartOfTurn(StartOfTurnEvent message)
    {
        yield return WaitUntilReady();
        m_machine.GotoNextTurn(message.PlayerIndex);
    }

    protected virtual IEnumerator OnEndOfTurn(EndOfTurnEvent message)
    {
        yield return WaitUntilReady();
        ZepMain.FrontGameUI!.SetTurnEnd(m_fight.Info.GetSide(message.PlayerIndex));
        m_machine.GotoNextMovement(message.PlayerIndex);
        MemoryManager.Trigger();
    }

    private void Show<T>(Func<T, IEnumerator> show) where T : Google.Protobuf.IMessage => WhenReceive<T>(message =>
    {
        Receive(message);
        Show(() => show(message));
    });

    private void Receive(Google.Protobuf.IMessage message)
    {
        m_fight.Receive(message);
        if (!m_fight.IsOutOfStep || m_fight.HasGaps || m_askedForState || IsTerminated)
            return;
        var state = CurrentState;
        m_askedForState = state != null && state.TryRenew();
        if (m_askedForState)
            Log.Warning("[FightFrame] The model has lost the thread of the fight, so all of it is taken again.");
    }

    private static void OnTimeLeftChanged(TimeLeftChangedEvent message)
    {
        var screen = ZepMain.FrontGameUI;
        if (UICreator.Instance.GetUI<MulliganUI>(UIMenu.MulliganUI) is var swap && swap != null)
            swap.SetTimeLeft(message.TimeLeft);
        else if (screen != null)
            screen.ChangeTimer(message.TimeLeft, message.TimeTotal);
    }

    private IEnumerator OnMulliganStart(MulliganStartEvent message)
    {
        while (m_machine.CurrentState.Is(out PrepareFightState? loading) && !loading.IsLoaded)
            yield return null;
        if (!m_fight.Info.IsReco)
            m_machine.GotoPlayground();
        m_machine.GotoMulligan([.. message.CardInfos.Select(c => FightSession.MakeCardInstance(c.CardInstanceId, c.TradingCardId))]);
    }

    private IEnumerator OnOvrinPlacement(OvrinPlacementEvent message)
    {
        while (!HasEnded && (!m_machine.CurrentState.Is(out MulliganState? hands) || !hands.IsDone))
            yield return null;
        if (HasEnded)
            yield break;
        yield return PlaceRelics();
        m_machine.GotoOnce<StartFightState>();
        m_machine.IsInAReadyState = true;
    }

    /// <summary>Batches wait for one another by themselves.</summary>
    private void OnEvents(IReadOnlyList<GameEvent> events) => Show(() => WhenReady(events));

    private IEnumerator WhenReady(IReadOnlyList<GameEvent> events)
    {
        yield return WaitUntilReady();
        m_machine.Run(GameEventLogicExecutor.Execute(events));
    }

    private void OnGameFinished(GameFinishedEvent message)
    {
        // Said again after a lost link, for the sake of what follows it.
        if (HasEnded)
            return;
        LeaveMenu();
        var end = message.ToEndFight(m_fight.Info.Allied.Index) ?? EndFight.Cancelled;
        m_fight.Summary.EndFight = end;
        m_fight.EndFight = new(end, m_fight.Info.IsSpectator ? [] : message.ResultHandlers)
        {
            IsOutOfCards = message.Reason == GameFinishedEvent.Types.Reason.NoMoreCard && message.WinnerPlayer != null,
        };
        m_fight.EndFight.Gains.AddGodsUnlocked(m_godsUnlocked);
        if (m_practice != null)
            OnEvolutiveCardsUpdate(m_practice);
        m_machine.Sequencer.Enqueue(ShowEnd(m_fight.EndFight));
    }

    /// <summary>The last blows are seen first.</summary>
    private IEnumerator ShowEnd(EndResultWaiter end)
    {
        IsTerminated = true;
        yield return GameEventLogicExecutor.EndOfAll;
        m_machine.GotoEndOfFightState();
        EndFightState? state;
        while (!m_machine.CurrentState.Is(out state))
            yield return null;
        yield return Routine.Safe(EndResultExecutor.Execute(state, end));
        m_machine.Stop();
    }

    /// <summary>One of the announced results; they follow the end.</summary>
    private void Result<T>(ResultHandlerType type, Action<EndOfGameGains, T>? take = null) where T : Google.Protobuf.IMessage => WhenReceive<T>(message =>
    {
        if (m_fight.EndFight is not { } end)
            return;
        take?.Invoke(end.Gains, message);
        end.Update(type);
    });

    /// <summary>Servers tell of a god who was won just before the end or after it.</summary>
    private void OnGodUnlocked(God god)
    {
        if (m_fight.EndFight is { } end)
            end.Gains.AddGodsUnlocked([god]);
        else
            m_godsUnlocked.Add(god);
    }

    private void OnEvolutiveCardsUpdate(EvolutiveCardsModifications modifications)
    {
        if (modifications.Initial)
            return;
        if (m_fight.EndFight is not { } end)
        {
            m_practice = modifications;
            return;
        }
        end.Gains.SetPractice(modifications);
        end.Update(ResultHandlerType.EvolutiveCards);
    }

    private IEnumerator WaitUntilReady()
    {
        while (!m_machine.IsInAReadyState && !HasEnded)
            yield return null;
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
