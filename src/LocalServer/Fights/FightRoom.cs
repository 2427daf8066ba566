using com.corvane.zep.data;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Games.Events;
using Corvane.ZEP.Games.GamesCreationPublicProtocol;
using Corvane.ZEP.Games.GamesInitPublicProtocol;
using Corvane.ZEP.Games.GamesPlayingPublicProtocol;
using Corvane.ZEP.Games.GamesPublicProtocol;
using Corvane.ZEP.LocalServer.Fights.Computers;
using Corvane.ZEP.LocalServer.Fights.Refereeing;
using Corvane.ZEP.Values;
using Google.Protobuf;
using static Corvane.ZEP.Games.GamesInitPublicProtocol.PlayerReadyCmd.Types;
using static Corvane.ZEP.Games.GamesPublicProtocol.GameFinishedEvent.Types;
using static Corvane.ZEP.Games.GamesPublicProtocol.ReconnectionStateInfoEvent.Types;

namespace Corvane.ZEP.LocalServer.Fights;

/// <summary>
/// A fight as its players see it: messages in, messages out, and time. The rules are the referees' business. Works on the thread
/// that calls it and never by itself.
/// </summary>
internal sealed partial class FightRoom
{
    // A turn without limit still needs a number for the clients' clocks.
    private static readonly TimeSpan s_noLimit = TimeSpan.FromHours(1);

    private readonly FightOptions m_options;
    private readonly GameType m_type;
    private readonly FightSeat[] m_seats;
    private readonly FightAlarms m_alarms;
    private readonly Func<TimeSpan> m_clock;
    private readonly FightThrows m_computerThrows;
    private readonly ComputerTurn m_computer;
    private readonly ComputerVoice m_voice;
    private readonly FightDiary m_diary;
    private readonly LessonScript? m_lesson;
    private PhaseState m_phase = PhaseState.StartingState;
    private TimeSpan m_begin, m_turnEnd;
    private Action? m_whenReady;

    public FightRoom(FightOptions options, GameType type, FightCards cards, FightThrows throws, IReadOnlyList<FightEntrant> entrants,
        Func<TimeSpan> clock,
        Action<string, IMessage> send, Lesson? lesson = null)
    {
        m_options = options;
        m_type = type;
        m_clock = clock;
        m_alarms = new(clock);
        // A lot decides who begins.
        var inOrder = !options.PlayersInOrder && throws.Below(2) == 1 ? entrants.Reverse().ToList() : entrants;
        var players = inOrder.Select((e, i) => new FightPlayer(i) { God = e.God, IsComputer = e.Key == null }).ToArray();
        Fight = new(options, cards, throws, players[0], players[1]);
        m_diary = new(Fight);
        m_lesson = lesson == null ? null : new(Fight, lesson);
        // The computer thinks with throws of its own, so that a fight with people goes on as it would have.
        m_computerThrows = new((ulong)throws.Below(int.MaxValue));
        m_computer = new(Fight, options.ThinkingTime, m_alarms, clock, m_computerThrows, m_lesson, ShowBatch, () => EndTurn(outOfTime: false));
        m_voice = new((ulong)entrants.Sum(e => e.Deck.Sum(c => c.Value)));
        m_seats = [.. inOrder.Select((e, i) => new FightSeat(e, players[i], m => send(e.Key!, m)))];
        foreach (var seat in m_seats)
        {
            BuildDeck(seat, options.FirstCardNumbers[seat.Player.Number]);
            if (seat.Entrant.HouseRule is { } rule)
                seat.Player.HouseRule = Fight.MakeCard(rule, seat.Player);
        }
    }

    /// <summary>What follows the end for each player: told before the room closes.</summary>
    public event Action<FightRoom>? Closed;

    /// <summary>A batch of events, with nothing hidden: for who looks on from outside.</summary>
    public event Action<IReadOnlyList<GameEventData>>? Happened;

    public Fight Fight { get; }

    /// <summary>What it waits for.</summary>
    public PhaseState Phase => m_phase;

    public bool IsLesson => m_lesson != null;

    public IReadOnlyList<FightSeat> Seats => m_seats;

    public List<Onlooker> Onlookers { get; } = [];

    public TimeSpan? NextDue => m_alarms.NextDue;

    /// <summary>
    /// The messages that the rest of the server sends a player after the end, each with what announces it. What isn't announced tells of
    /// his possessions, and comes before the end.
    /// </summary>
    public Func<string, FightOutcome, IReadOnlyList<(ResultHandlerType Announced, IMessage Message)>> FindResults { get; init; }
        = (_, _) => [];

    public void Start()
    {
        m_begin = m_clock();
        foreach (var seat in m_seats)
            seat.Tell(DescribeStart(seat));
        Await(PhaseState.StartingState, StartMulligan, Cancel);
    }

    public void Update() => m_alarms.Run();

    public void Receive(string key, IMessage command)
    {
        var seat = Array.Find(m_seats, s => s.Entrant.Key == key);
        if (seat == null)
            return;
        if (Fight.End != null)
        {
            TellEnd(seat, command);
            return;
        }
        switch (command)
        {
            case PlayerReadyCmd ready:
                GetReady(seat, ready.Phase);
                break;
            case MulliganChoiceCmd choice when !seat.IsReturning:
                Swap(seat, choice.CardIds);
                break;
            case ResignCmd:
                Fight.Finish(Result.WinLose, Reason.PlayerResign, seat.Player.Opponent);
                Close();
                break;
            case FastChatCmd chat:
                Other(seat).Mention(new FastChatEvent { Entry = chat.Entry });
                if (Other(seat).IsComputer)
                    Say(Other(seat), m_voice.Answer((FastChatEntry)chat.Entry));
                break;
            case RecoInMatchCmd:
                m_alarms.Clear(seat); // he isn't absent while he loads
                (seat.IsFollowing, seat.IsLoading) = (false, true);
                seat.Answer(new ReconnectionGlobalInfoEvent { InitialInfo = DescribeStart(seat) });
                break;
            case GetReconnectionStateInfoCmd:
                Rejoin(seat);
                break;
            case RecoInMatchSoftCmd soft when !seat.IsReturning:
                m_alarms.Clear(seat);
                seat.Repeat(soft.LastEventRecieved);
                break;
            default:
                // Who isn't on turn gets no answer: his client has taken the card back by itself.
                if (m_phase == PhaseState.PlayerTurnState && seat.Player == Fight.Current)
                    TakeTurnCommand(seat, command);
                break;
        }
    }

    /// <summary>Somebody may watch. His program loads the fight, as if it came back to it.</summary>
    public void Admit(Onlooker onlooker)
    {
        Onlookers.Add(onlooker);
        onlooker.Send(new ReconnectionGlobalInfoEvent { InitialInfo = DescribeStart(onlooker.Seat) });
    }

    /// <summary>Shows the other player's cards, too; false when one of them hides his.</summary>
    public bool ShowOther(Onlooker onlooker)
    {
        if (!Array.TrueForAll(m_seats, s => s.ShowsAll))
            return false;
        onlooker.Other = Other(onlooker.Seat);
        onlooker.Send(RunningFight.DescribeSecond(Fight, onlooker.Other.Player));
        return true;
    }

    /// <summary>Whether somebody who watches was to say that.</summary>
    public bool Receive(Onlooker onlooker, IMessage command)
    {
        switch (command)
        {
            case RecoInMatchCmd:
                (onlooker.IsFollowing, onlooker.Other) = (false, null);
                onlooker.Send(new ReconnectionGlobalInfoEvent { InitialInfo = DescribeStart(onlooker.Seat) });
                return true;
            case GetReconnectionStateInfoCmd:
                onlooker.IsWaiting = true;
                LetFollow();
                return true;
            default:
                return false;
        }
    }

    /// <summary>Nobody wants to see how cards are chosen, so whoever waits begins with the first turn.</summary>
    private void LetFollow()
    {
        if (m_phase is not (PhaseState.PlayerTurnState or PhaseState.SummoningsMovementState))
            return;
        foreach (var onlooker in Onlookers.Where(o => o.IsWaiting))
        {
            (onlooker.IsWaiting, onlooker.IsFollowing) = (false, true);
            var state = RunningFight.Describe(Fight, onlooker.Seat.Player, m_phase, TimeLeft, m_options.TurnTime);
            if (!onlooker.Seat.ShowsAll)
                RunningFight.Hide(state, Fight.Cards);
            onlooker.Send(state);
        }
    }

    /// <summary>The computers play on by themselves, up to a turn.</summary>
    public void Hurry(int turn)
    {
        while (Fight.End == null && Fight.Current.Turn < turn && Hurry())
        {
        }
    }

    /// <summary>The computer makes the next play at once, also for a person whose turn it is; false when it is nobody's.</summary>
    public bool Hurry()
    {
        if (m_phase != PhaseState.PlayerTurnState || Fight.End != null)
            return false;
        m_alarms.Clear();
        m_computer.Think();
        return true;
    }

    /// <summary>Whether a player still has to hear something of the fight, be it only how it ended.</summary>
    public bool Awaits(string key)
        => Fight.End == null || Array.Exists(m_seats, s => s.Entrant.Key == key && !s.IsFollowing && (s.IsLoading || Fight.End.Result != Result.Cancelled));

    /// <summary>The player has a link, and has been told all.</summary>
    public bool IsFollowed(string key) => Array.Exists(m_seats, s => s.Entrant.Key == key && s.IsFollowing);

    /// <summary>A player's link is lost; the fight goes on and waits for him for a while.</summary>
    public void Leave(string key)
    {
        var seat = Array.Find(m_seats, s => s.Entrant.Key == key);
        if (seat is not ({ IsFollowing: true } or { IsLoading: true }))
            return;
        (seat.IsFollowing, seat.IsLoading) = (false, false);
        if (Fight.End != null)
            return;
        m_alarms.Set(m_options.AbsenceTime, () =>
        {
            Fight.Finish(Result.WinLose, Reason.PlayerDisconnected, seat.Player.Opponent);
            Close();
        }, seat);
        KeepHand(seat);
        GoOnWhenReady();
    }

    /// <summary>Who comes back too late sees the last state of the fight, and then how it ended.</summary>
    private void TellEnd(FightSeat seat, IMessage command)
    {
        switch (command)
        {
            case RecoInMatchCmd:
                seat.Answer(new ReconnectionGlobalInfoEvent { InitialInfo = DescribeStart(seat) });
                break;
            case GetReconnectionStateInfoCmd:
                seat.Answer(RunningFight.Describe(Fight, seat.Player, m_phase, null, null));
                seat.RepeatEnd();
                break;
            case RecoInMatchSoftCmd soft:
                seat.Repeat(soft.LastEventRecieved);
                break;
            case ResignCmd:
                seat.IsFollowing = true; // he has been told, or doesn't want to be
                break;
        }
    }

    private TimeSpan? TimeLeft => m_phase == PhaseState.PlayerTurnState && m_options.TurnTime != null ? m_turnEnd - m_clock() : null;

    private bool PlaysByItself(FightSeat seat) => seat.IsComputer || m_options.PlaysForPeople;

    /// <summary>A computer says something, after a while.</summary>
    private void Say(FightSeat seat, FastChatEntry? entry)
    {
        if (entry is { } said)
            m_alarms.Set(m_voice.TakeBreath(), () => Other(seat).Mention(new FastChatEvent { Entry = (int)said }), m_voice);
    }

    private FightSeat Other(FightSeat seat) => m_seats[1 - seat.Player.Number];

    private FightSeat SeatOf(FightPlayer player) => m_seats[player.Number];

    private void BuildDeck(FightSeat seat, int number)
    {
        // Both players know all numbers: in the order of the deck's list they would tell which card is which.
        var deck = seat.Entrant.Deck.ToList();
        if (!m_options.DecksInOrder)
            Fight.Throws.Shuffle(deck);
        var pile = seat.Player.Pile;
        pile.AddRange(deck.Select(card => Fight.MakeCard(card, seat.Player, number++)));
        pile.Reverse();
    }

    /// <summary>Waits for both clients, and not for ever.</summary>
    private void Await(PhaseState phase, Action whenReady, Action? whenLate = null)
    {
        m_phase = phase;
        m_alarms.Clear();
        m_whenReady = whenReady;
        foreach (var seat in m_seats)
            seat.IsReady = seat.IsComputer;
        // A slow computer may load for as long as it needs, unless another player waits for it.
        bool isAlone = phase == PhaseState.StartingState && Array.Exists(m_seats, static s => s.IsComputer);
        m_alarms.Set(isAlone ? s_noLimit : m_options.ReadyTime, whenLate ?? GoOn);
        GoOnWhenReady();
    }

    private void GetReady(FightSeat seat, PhaseDone done)
    {
        var awaited = m_phase switch
        {
            PhaseState.StartingState => PhaseDone.Loading,
            PhaseState.MulliganState => PhaseDone.Playground,
            PhaseState.FightStartBarrier => PhaseDone.Mulligan,
            _ => PhaseDone.SummoningsMovement,
        };
        if (done != awaited)
            return;
        seat.IsReady = true;
        GoOnWhenReady();
        KeepHand(seat);
    }

    /// <summary>Who has lost his link holds nobody up, except before the fight has begun.</summary>
    private void GoOnWhenReady()
    {
        if (m_whenReady != null && m_seats.All(s => s.IsReady || (!s.IsFollowing && m_phase != PhaseState.StartingState)))
            GoOn();
    }

    private void GoOn()
    {
        var next = m_whenReady;
        m_whenReady = null;
        m_alarms.Clear();
        next?.Invoke();
    }

    private void StartMulligan()
    {
        foreach (var seat in m_seats)
            seat.Player.Hand.AddRange(Fight.Turns.Deal(seat.Player, m_options.OpeningHand));
        foreach (var seat in m_seats)
        {
            var message = new MulliganStartEvent();
            message.CardInfos.AddRange(seat.Player.Hand.Select(Describe));
            seat.Tell(message);
        }
        Await(PhaseState.MulliganState, LimitMulligan);
        foreach (var seat in m_seats.Where(PlaysByItself))
            Swap(seat, new ComputerPlayer(Fight, seat.Player, m_computerThrows).ChooseSwaps().ToList());
    }

    private void LimitMulligan()
    {
        if (m_phase != PhaseState.MulliganState)
            return;
        int seconds = (int)m_options.MulliganTime.TotalSeconds;
        foreach (var seat in m_seats.Where(s => s.IsChoosing))
            seat.Mention(new TimeLeftChangedEvent { TimeLeft = seconds, TimeTotal = seconds });
        m_alarms.Set(m_options.MulliganTime - m_options.WarningTime, () =>
        {
            foreach (var seat in m_seats.Where(s => s.IsChoosing))
                seat.Mention(new MulliganWarnEndEvent { TimeRemainingMs = (int)m_options.WarningTime.TotalMilliseconds });
        });
        m_alarms.Set(m_options.MulliganTime, () =>
        {
            foreach (var seat in m_seats.Where(s => s.IsChoosing))
                Swap(seat, []);
        });
    }

    private void Swap(FightSeat seat, IReadOnlyCollection<int> numbers)
    {
        if (m_phase != PhaseState.MulliganState)
            return;
        if (seat.HasSwapped)
        {
            // A client that came back in the meantime still waits for the result.
            seat.Answer(new MulliganDoneEvent());
            PlaceRelicsWhenSwapped();
            return;
        }
        var swaps = Fight.Turns.Swap(seat.Player, numbers);
        var bonus = Fight.Turns.Deal(seat.Player, seat.Player.Number == 1 ? m_options.BonusCards : 0);
        seat.Player.Hand.AddRange(bonus);
        seat.HasSwapped = true;

        var own = new MulliganDoneEvent();
        own.CardRemovedIds.AddRange(swaps.Select(s => s.Old.Number));
        own.CardAdded.AddRange(swaps.Select(s => Describe(s.New)));
        own.AdditionalCards.AddRange(bonus.Select(Describe));
        seat.Tell(own);
        if (!Other(seat).IsReturning)
            Other(seat).Tell(DescribeSwap(seat, swaps.Count, bonus.Count));
        PlaceRelicsWhenSwapped();
    }

    /// <summary>Who comes back to the mulligan has no cards to choose from: he keeps his hand.</summary>
    private void KeepHand(FightSeat seat)
    {
        if (!seat.IsReturning)
            return;
        seat.IsReturning = false;
        var other = Other(seat);
        if (other.HasSwapped)
            seat.Tell(DescribeSwap(other, 0, 0));
        Swap(seat, []);
    }

    private void PlaceRelicsWhenSwapped()
    {
        if (Array.Exists(m_seats, s => !s.HasSwapped || s.IsReturning))
            return;
        foreach (var seat in m_seats)
            seat.Tell(RunningFight.DescribeRelics(Fight, seat.Player));
        Fight.Current = Fight.Players[0];
        Await(PhaseState.FightStartBarrier, () => StartTurn(Fight.Players[0]));
    }

    private void StartTurn(FightPlayer player)
    {
        m_phase = PhaseState.PlayerTurnState;
        m_alarms.Clear();
        var time = m_options.TurnTime ?? s_noLimit;
        var start = m_clock();
        Fight.Turns.Start(player, (int)time.TotalMilliseconds);
        // What a turn begins with is watched before anything can be played.
        var beginning = ShowTime.Of(Fight.Journal.Batch);
        Fight.Journal.Batch.First(static e => e.EventType == GameEventData.Types.EventType.TurnStarted).Int3 = (int)(time + beginning).TotalMilliseconds;
        m_turnEnd = start + time + beginning;
        TellAll(new StartOfTurnEvent
        {
            Turn = player.Turn, PlayerIndex = player.Number, RealActionPoints = player.TurnPoints,
            MaxActionPointsForTurn = player.TurnPoints,
        });
        TellBatch();
        if (CloseIfOver())
            return;
        LetFollow();
        m_computer.Begin(SeatOf(player), start);
        if (PlaysByItself(SeatOf(player)))
        {
            m_computer.ThinkSoon();
            if (player.Turn == 1 && SeatOf(player).IsComputer && m_lesson == null)
                Say(SeatOf(player), m_voice.Greet());
        }
        else if (m_options.TurnTime != null)
            LimitTurn(m_options.TurnTime.Value);
    }

    private void LimitTurn(TimeSpan time)
    {
        var left = m_turnEnd - m_clock();
        if (left > time / 2)
            m_alarms.Set(left - time / 2, TellTime);
        if (left > m_options.WarningTime)
            m_alarms.Set(left - m_options.WarningTime, Warn);
        m_alarms.Set(left, () => EndTurn(outOfTime: true));
    }

    /// <summary>What a play brings about is not watched in the player's time.</summary>
    private void Prolong(TimeSpan shown)
    {
        if (m_options.TurnTime is not { } time || shown == default)
            return;
        m_turnEnd += shown;
        m_alarms.Clear();
        LimitTurn(time);
        if (m_turnEnd - m_clock() > m_options.WarningTime)
            TellTime();
        else
            Warn();
    }

    private void TellTime()
        => MentionAll(new TimeLeftChangedEvent { TimeLeft = (int)(m_turnEnd - m_clock()).TotalSeconds, TimeTotal = (int)m_options.TurnTime!.Value.TotalSeconds });

    private void Warn() => MentionAll(new WarnEndOfTurnEvent
    {
        TimeRemainingMs = (int)(m_turnEnd - m_clock()).TotalMilliseconds, TurnDurationMs = (int)m_options.TurnTime!.Value.TotalMilliseconds,
    });

    private void TakeTurnCommand(FightSeat seat, IMessage command)
    {
        Guid? refusal = null;
        switch (command)
        {
            case PlayCardCmd play:
                refusal = Fight.Plays.Play(seat.Player, play.CardId, play.Location, play.SecondaryLocation);
                break;
            case PlaySeedCmd seed:
                refusal = Fight.Plays.PlaySeed(seat.Player, seed.Location);
                break;
            case UseAPReserveCmd:
                refusal = Fight.Plays.UseReserve(seat.Player);
                break;
            case EndOfTurnCmd:
                EndTurn(outOfTime: false);
                return;
            default:
                return;
        }
        if (refusal is { } error)
        {
            seat.Mention(new CommandErrorEvent { Error = error.ToUuid() });
            return;
        }
        if (command is not UseAPReserveCmd)
            seat.Mention(new PlayCardSuccessEvent());
        var shown = ShowTime.Of(Fight.Journal.Batch);
        TellBatch();
        if (!CloseIfOver())
            Prolong(shown);
    }

    private void EndTurn(bool outOfTime)
    {
        var player = Fight.Current;
        m_alarms.Clear();
        TellAll(new EndOfTurnEvent { OutOfTime = outOfTime, PlayerIndex = player.Number });
        Fight.Turns.Finish(player);
        var shown = ShowTime.Of(Fight.Journal.Batch);
        TellBatch();
        if (CloseIfOver())
            return;
        if (Onlookers.Count == 0 || !Array.TrueForAll(m_seats, static s => s.IsComputer))
        {
            Await(PhaseState.SummoningsMovementState, () => StartTurn(player.Opponent));
            return;
        }
        // Computers are ready at once, and who looks on would fall behind.
        m_phase = PhaseState.SummoningsMovementState;
        m_alarms.Set(shown, () => StartTurn(player.Opponent));
    }

    private void Rejoin(FightSeat seat)
    {
        m_alarms.Clear(seat);
        seat.StartAfresh();
        seat.Answer(RunningFight.Describe(Fight, seat.Player, m_phase, TimeLeft, m_options.TurnTime));
        seat.IsReturning = m_phase == PhaseState.MulliganState;
        // His client listens to the mulligan only once it is ready, and what comes after it would overtake it.
        if (seat.IsReturning)
            m_alarms.Set(m_options.ReadyTime, () => KeepHand(seat), seat);
    }

    private void Cancel()
    {
        Fight.Finish(Result.Cancelled, default, null);
        Close();
    }

    /// <summary>Tells what has happened; false when the fight is over by it.</summary>
    private bool ShowBatch()
    {
        TellBatch();
        return !CloseIfOver();
    }

    private bool CloseIfOver()
    {
        if (Fight.End != null)
            Close();
        return Fight.End != null;
    }

    private void Close()
    {
        m_alarms.Clear();
        foreach (var seat in m_seats)
            m_alarms.Clear(seat);
        m_alarms.Clear(m_voice);
        m_whenReady = null;
        var end = Fight.End!;
        foreach (var seat in m_seats)
        {
            var results = seat.IsComputer ? [] : FindResults(seat.Entrant.Key!, DescribeEnd(seat));
            var message = new GameFinishedEvent
            {
                Result = end.Result, Reason = end.Reason, WinnerPlayer = end.Winner?.Number, LooserPlayer = end.Winner?.Opponent.Number,
            };
            message.ResultHandlers.AddRange(results.Select(r => r.Announced).Where(static a => a != default));
            foreach (var (_, gift) in results.Where(static r => r.Announced == default))
                seat.Tell(gift);
            seat.Tell(message);
            foreach (var (_, result) in results.Where(static r => r.Announced != default))
                seat.Tell(result);
            // What it has brought is the player's own business.
            var told = message.Clone();
            told.ResultHandlers.Clear();
            // Also those whose programs still load: they would ask for a fight that is gone.
            foreach (var onlooker in Onlookers.Where(o => o.Seat == seat))
                onlooker.Send(told);
        }
        Closed?.Invoke(this);
    }

    private FightOutcome DescribeEnd(FightSeat seat)
        => new(m_type, Fight.End!.Result, Fight.End.Winner == seat.Player, Fight.End.Reason, seat.Player.Turn, Other(seat).IsComputer,
            m_diary.Of(seat.Player, seat.Entrant.Deck))
        {
            Opponent = Other(seat).Entrant.Profile.NickName ?? new(), Duration = m_clock() - m_begin,
        };

    private void TellAll(IMessage message)
    {
        foreach (var seat in m_seats)
            seat.Tell(message);
        TellOnlookers(message);
    }

    private void MentionAll(IMessage message)
    {
        foreach (var seat in m_seats)
            seat.Mention(message);
        TellOnlookers(message);
    }

    private void TellOnlookers(IMessage message)
    {
        foreach (var onlooker in Onlookers.Where(static o => o.IsFollowing))
            onlooker.Send(message);
    }

    private void TellBatch()
    {
        var batch = Fight.Journal.TakeBatch();
        if (batch.Count == 0)
            return;
        m_diary.Read(batch);
        m_lesson?.Read(batch);
        Happened?.Invoke(batch);
        foreach (var seat in m_seats.Where(s => !s.IsComputer))
            seat.Tell(EventMask.For(batch, p => p == seat.Player.Number, FindRelic, Fight.Cards));
        foreach (var onlooker in Onlookers.Where(o => o.IsFollowing))
            onlooker.Send(EventMask.For(batch, onlooker.Sees, FindRelic, Fight.Cards));
    }

    private Relic? FindRelic(int number) => Fight.Players.SelectMany(Fight.RelicsOf).FirstOrDefault(r => r.Number == number);

    private GameStartedEvent DescribeStart(FightSeat seat)
    {
        var message = new GameStartedEvent
        {
            BackgroundName = m_options.Background ?? Scenery.HomeOf(m_seats[0].Entrant.God),
            BoardColumnsCount = FightOptions.COLUMNS, BoardRowsCount = m_options.Rows, MyIndex = seat.Player.Number,
            MyCardsCount = seat.Entrant.Deck.Count, OpponentCardsCount = (uint)Other(seat).Entrant.Deck.Count,
            GameType = m_type,
            OvrinBaseLife = (uint)m_options.RelicLife, DraftAllInOwnAmount = seat.Entrant.Stake, DraftAllInOpponentAmount = Other(seat).Entrant.Stake,
        };
        message.BlockedRows.AddRange(m_options.BlockedRows.Select(r => (uint)r));
        message.Players.AddRange(m_seats.Select(s => new GameStartedEvent.Types.Player
        {
            Index = s.Player.Number, Profile = s.Entrant.Profile, GodId = (int)s.Entrant.God, BoardName = s.Entrant.BoardName,
        }));
        return message;
    }

    private static MulliganDoneByOpponentEvent DescribeSwap(FightSeat seat, int changed, int added)
    {
        var message = new MulliganDoneByOpponentEvent { PlayerIndex = seat.Player.Number, CardsChangedCount = changed,
            AdditionalCardsCount = added };
        message.FinalCardsIds.AddRange(seat.Player.Hand.Select(c => c.Number));
        return message;
    }

    private static CardInfo Describe(FightCard card) => new() { TradingCardId = card.Printing.Value, CardInstanceId = card.Number };
}
