using Corvane.Logging;
using Corvane.ZEP.Fights;
using Corvane.ZEP.Fights.Executors;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Games.Events;
using Corvane.ZEP.Games.GamesSpectatorPublicProtocol;
using Corvane.ZEP.LocalServer.Fights;
using Corvane.ZEP.LocalServer.Services;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Network;
using Corvane.ZEP.Screens;
using Engine;
using EventType = Corvane.ZEP.Games.Events.GameEventData.Types.EventType;

namespace Trials;

/// <summary>
/// Somebody who leaves a fight and comes back to it, again and again. Computers play for both sides, and only when they are told to. So
/// the fight is the same before and after, and so must be what is seen of it.
/// </summary>
internal sealed class ReturningPlayer : IDisposable
{
    // Frames in which nothing more happens; what has come by then has faded in.
    private const int CALM = 40;

    // Said when a game starts or a fight is loaded anew: the music of the menu, too, may come before its bank.
    private static readonly string[] s_usual = ["No CurrentOnlineVersion", "Goto same state", "event:/music/menu"];

    private readonly GameBench m_game;
    private readonly bool m_watches;
    private readonly Random m_whims;
    private FightRoom? m_room;

    // Of the server: the latest event by which a client tells how far it came, and whether somebody is on turn.
    private volatile int m_root = -1;
    private volatile bool m_isOnTurn;

    // What the game says while it closes and starts doesn't matter here.
    private volatile bool m_isAway;

    private volatile bool m_isReturning;

    /// <param name="seed">Of the fight, and of the moments.</param>
    /// <param name="watches">He only looks on.</param>
    public ReturningPlayer(int seed, bool watches)
    {
        (m_watches, m_whims) = (watches, new(seed));
        Rows = 3 + seed % 3;
        m_game = new(GraphicsMode.None, cards: true, seed: seed, neighbours: watches, fights: new()
        {
            PlaysForPeople = true, ThinkingTime = TimeSpan.FromDays(1), TurnTime = null, Rows = Rows, ReadyTime = TimeSpan.FromHours(1), AbsenceTime = TimeSpan.FromHours(1),
        });
        Tempo.Usual = 10;
        LogOutput.OnLine += Read;
        try
        {
            if (!watches)
            {
                PlayerPreferences.StartInDebugMatch = true;
                PlayerPreferences.DebugMatchGod = WatchedFight.GodOf(seed);
            }
            m_game.SignIn();
            if (watches)
                Watch(Residents.NameOf(seed % Residents.COUNT));
            m_game.Until(() => FindRoom() != null, "the fight");
            Settle();
            PlayerPreferences.StartInDebugMatch = false;
        }
        catch
        {
            Dispose();
            throw;
        }
    }

    public int Rows { get; }

    /// <summary>What was seen differently after coming back, and what the log complains of.</summary>
    public List<string> Problems { get; } = [];

    /// <summary>How often he came back.</summary>
    public int Returns { get; private set; }

    public bool IsOver => m_room is { Fight.End: not null };

    /// <summary>The fight goes on for a while; then he leaves it, and comes back.</summary>
    /// <returns>False when it is over.</returns>
    public bool LeaveOnce()
    {
        for (int plays = m_whims.Next(1, 13); plays > 0; plays--)
        {
            Play();
            if (IsOver)
                return false;
        }
        var before = FightText.OfScreen();
        string moment = $"turn {m_room!.Fight.Current.Turn}, {(ZepMain.FrontGameUI!.AlliedTurn ? "own" : "the rival's")}";
        m_isReturning = true;
        if (m_watches || m_whims.Next(4) > 0)
        {
            FightState.Rejoin(static () => { });
            // The old fight is still there for a moment.
            var old = ZepMain.Fight;
            m_game.Until(() => !ReferenceEquals(old, ZepMain.Fight), "the fight's end");
        }
        else
        {
            ZepMain.Connection!.CloseAbruptly();
            m_isAway = true;
            m_game.Restart();
            m_isAway = false;
            Tempo.Usual = 10;
        }
        Settle();
        m_isReturning = false;
        Returns++;
        var after = FightText.OfScreen();
        foreach (string line in before.Except(after))
            Problems.Add($"{moment}: gone: {line}");
        foreach (string line in after.Except(before))
            Problems.Add($"{moment}: new:  {line}");
        return true;
    }

    public void Dispose()
    {
        LogOutput.OnLine -= Read;
        Tempo.Usual = 1;
        m_game.Dispose();
    }

    /// <summary>The next play of whoever is on turn, seen to its end.</summary>
    private void Play()
    {
        OnServer(matches => matches.Hurry(m_game.Server.Realm.Online.Single().Account));
        if (!IsOver)
            Settle();
    }

    private void Settle()
    {
        int calm = 0;
        m_game.Until(() => IsOver || (calm = IsSettled() ? calm + 1 : 0) > CALM, "calm");
    }

    private bool IsSettled() => m_isOnTurn && ZepMain.Fight is { } fight && (fight.LastRoot == m_root || fight.Standing.Count > 0 && fight.LastRoot < 0)
        && FightWalk.IsOnTurn && FightWalk.Fight!.Machine!.IsInAReadyState && !GameEventLogicExecutor.IsExecuting && !GameEventLogicExecutor.HasPendingEvents;

    private void Watch(NicknameWithTag name)
    {
        m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
        MainStateMachine.Instance!.Goto<FightState>().IsSpectator = true;
        ZepMain.Connection!.Write(new WatchGameRequestCmd { Nickname = name, SecondPlayer = false }, ZepServerConnection.GAME_SERVICE_ID);
    }

    private FightRoom? FindRoom()
    {
        OnServer(matches =>
        {
            if (m_room != null || m_game.Server.Realm.Online.SingleOrDefault() is not { } player || matches.FindRoom(player.Account) is not { } room)
                return;
            m_room = room;
            // Whoever looks on comes in the middle.
            m_isOnTurn = m_watches;
            room.Happened += Follow;
        });
        return m_room;
    }

    private void Follow(IReadOnlyList<GameEventData> batch)
    {
        foreach (var e in batch)
        {
            if (e.EventType is EventType.TurnStarted or EventType.TurnEnded or EventType.MovementPhaseStarted)
                m_isOnTurn = e.EventType == EventType.TurnStarted;
            if (e.EventType is EventType.TurnStarted or EventType.TurnEnded or EventType.MovementPhaseStarted or EventType.CardToBePlayed or EventType.APReserveUsed)
                m_root = e.Int1!.Value;
        }
    }

    private void OnServer(Action<MatchService> what) => m_game.OnServer(realm => what(realm.Services.OfType<MatchService>().Single()));

    private void Read(LogLevel level, string line)
    {
        if (level > LogLevel.Warning || m_room == null || m_isAway || GameBench.IsHarmless(line) || s_usual.Any(line.Contains))
            return;
        lock (Problems)
            Problems.Add($"{(m_isReturning ? "coming back" : "playing on")} after {Returns} returns: {line}");
    }
}
