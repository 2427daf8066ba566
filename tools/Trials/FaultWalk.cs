using Corvane.Logging;
using Corvane.ZEP.Fights;
using Corvane.ZEP.Fights.Executors;
using Corvane.ZEP.Fights.Flow;
using Corvane.ZEP.Games.GamesInitPublicProtocol;
using Corvane.ZEP.Games.GamesPlayingPublicProtocol;
using Corvane.ZEP.Games.GamesPublicProtocol;
using Corvane.ZEP.Games.GamesSpectatorPublicProtocol;
using Corvane.ZEP.LocalServer;
using Corvane.ZEP.LocalServer.Fights;
using Corvane.ZEP.LocalServer.Fights.Refereeing;
using Corvane.ZEP.LocalServer.Services;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Network;
using Corvane.ZEP.Screens;
using Engine;
using Google.Protobuf;
using static Corvane.ZEP.Games.GamesPublicProtocol.ReconnectionStateInfoEvent.Types;

namespace Trials;

/// <summary>
/// A fight against a server that loses, doubles or delays a fifth of what it says of it, with lost links and returns in between. Whatever that does
/// to the order of things, the player sees in the end what the server holds, and gets away when he wants to.
/// </summary>
internal sealed class FaultWalk : IDisposable
{
    /// <summary>Seconds: without a movement on the screen, for the way out, and for any step of the fight itself.</summary>
    private const double CALM = 20, WAY_OUT = 5, STEP = 60;

    private const int LATEST = 3;

    /// <summary>Each of so many fights is somebody else's, whom the player watches.</summary>
    private const int WATCHED = 5;

    private readonly GameBench m_game;
    // Who takes the whole fight anew gets rid of all that went wrong before, so half of them never do.
    private readonly bool m_watches, m_returns;
    private readonly Random m_chance;
    private readonly Lock m_lock = new();
    private readonly Random m_faults;
    private readonly List<string> m_record = [];

    // Batches build on each other: one that comes late holds up those behind it.
    private double m_batchesUntil;

    /// <param name="seed">Decides the fight, its faults and what the player does.</param>
    public FaultWalk(int seed)
    {
        (m_chance, m_faults, m_watches, m_returns) = (new(seed), new(seed + 1_000_000), seed % WATCHED == 0, seed % 2 == 0);
        m_game = new(GraphicsMode.None, cards: true, seed: seed, neighbours: m_watches, fights: new()
        {
            ThinkingTime = TimeSpan.FromDays(1), TurnTime = null, RelicLife = m_watches ? 10 : 3, // a watched fight has gone on for some turns
            MulliganTime = TimeSpan.FromSeconds(15), ReadyTime = TimeSpan.FromSeconds(15), Rows = 3 + seed % 3,
        });
        Tempo.Usual = 3;
        LogOutput.OnLine += Read;
        PlayerPreferences.StartInDebugMatch = !m_watches;
        PlayerPreferences.DebugMatchGod = WatchedFight.GodOf(seed);
        m_game.SignIn();
        m_game.OnServer(_ => m_game.Server.Game.Faults.Stranger = Say);
        if (!m_watches)
            return;
        m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
        MainStateMachine.Instance!.Goto<FightState>().IsSpectator = true;
        ZepMain.Connection!.Write(new WatchGameRequestCmd { Nickname = Residents.NameOf(seed % Residents.COUNT) }, ZepServerConnection.GAME_SERVICE_ID);
    }

    /// <summary>What the server did to its words, what the player did, and errors in the log.</summary>
    public IEnumerable<string> Record
    {
        get
        {
            lock (m_lock)
                return [.. m_record];
        }
    }

    /// <summary>How often the screen had to be set anew.</summary>
    public int Settled { get; private set; }

    private static FightStateMachine? Machine => FightWalk.Fight is var fight && fight != null && fight.Machine is var machine && machine != null ? machine : null;

    private static bool HasEnded => ZepMain.Fight is { EndFight: not null };

    /// <summary>Plays for a while, looks whether all is right, and leaves.</summary>
    /// <returns>What is wrong; null when all is well.</returns>
    public string? Go()
    {
        try
        {
            m_game.Until(static () => ZepMain.Fight != null, "the fight");
            if (m_watches)
                Note("watches");
            for (int steps = m_chance.Next(4, 30); steps > 0 && !HasEnded; steps--)
                Step();
            // Who leaves does so at any moment, too.
            if (m_chance.Next(3) > 0 && !HasEnded && Compare() is { } difference)
                return difference;
            return Leave();
        }
        catch (TimeoutException e)
        {
            return e.Message.Split('\n')[0];
        }
    }

    public void Dispose()
    {
        LogOutput.OnLine -= Read;
        Tempo.Usual = 1;
        PlayerPreferences.StartInDebugMatch = false;
        m_game.Dispose();
    }

    private void Step()
    {
        switch (m_chance.Next(20))
        {
            case 0 when !m_watches:
                Note("loses the link");
                ZepMain.Connection!.CloseAbruptly();
                break;
            case 1 when m_returns && ZepMain.Fight != null && FightWalk.Fight is var fight && fight != null:
                Note("asks for the fight anew");
                FightState.Rejoin(static () => { });
                break;
            case < 10:
                // The next play of whoever is on turn.
                m_game.OnServer(realm => realm.Services.OfType<MatchService>().Single().Hurry(m_game.Server.Accounts.FindByNickname("Mirabel")!));
                break;
            case < 14 when FightPointer.IsMyTurn && FightPointer.Screen.EndOfTurnButton.Interactable:
                Note("ends his turn");
                new FightPointer(m_game).Click(FightPointer.Screen.EndOfTurnButton);
                break;
            case < 17 when UICreator.Instance.GetUI<MulliganUI>(UIMenu.MulliganUI) is var hand && hand != null && GameBench.Has(hand, "confirmButton"):
                Note("keeps his hand");
                m_game.Click(hand, "confirmButton");
                break;
        }
        m_game.Bench.Frames(m_chance.Next(m_chance.Next(3) == 0 ? 300 : 60));
        ComeBack();
    }

    /// <summary>Before the first turn a lost link leads to the sign-in; he starts the game again.</summary>
    private void ComeBack()
    {
        if (MainStateMachine.IsBeforeGame && ZepMain.Fight == null)
        {
            Note("starts the game anew");
            m_game.Restart();
            Tempo.Usual = 3;
            PlayerPreferences.StartInDebugMatch = true;
        }
        m_game.Until(static () => ZepMain.Connection!.Status == Status.Connected && !Patience.IsLinkLost && ZepMain.Fight != null, "the way back");
    }

    /// <summary>Waits until nothing moves any more.</summary>
    private string? Compare()
    {
        Note("looks");
        m_game.Until(() => HasEnded || AskRoom(m_game, static room => room.Phase == PhaseState.PlayerTurnState), "a turn", STEP / 60);
        double calm = Clock.Real;
        object? last = null;
        m_game.Until(() =>
        {
            var now = (ZepMain.Fight, FightWalk.Phase, GameEventLogicExecutor.IsExecuting, GameEventLogicExecutor.HasPendingEvents);
            if (!now.Equals(last))
                (last, calm) = (now, Clock.Real);
            return HasEnded || Clock.Real - calm > CALM;
        }, "calm");
        if (HasEnded)
            return null;
        return FindDifferences(m_game) is { Length: > 0 } differences ? differences : null;
    }

    /// <summary>What the screen shows and the server doesn't hold, or the other way round; empty when all is well.</summary>
    public static string FindDifferences(GameBench game)
    {
        var seen = OfScreen();
        var held = AskRoom(game, OfServer);
        return string.Join("; ", held.Except(seen).Select(static l => $"not seen: {l}").Concat(seen.Except(held).Select(static l => $"seen: {l}")));
    }

    private string? Leave()
    {
        double begin;
        if ((m_watches || m_chance.Next(2) == 0) && !HasEnded)
        {
            Note("goes to the menu");
            MainStateMachine.Instance!.Goto<MainMenuState>();
            begin = Clock.Real;
            m_game.Until(static () => FightWalk.IsOpen<MainMenuUI>(UIMenu.MainMenuUI), "the menu");
            return Clock.Real - begin > WAY_OUT ? $"The way to the menu took {Clock.Real - begin:0.0} s." : null;
        }
        if (!HasEnded)
        {
            Note("gives up");
            m_game.Until(static () => HasEnded || (Machine != null && Machine.FightFrame != null), "a fight");
            if (!HasEnded)
                Machine!.FightFrame!.Resign();
            m_game.Until(static () => HasEnded, "the end");
            begin = Clock.Real;
            m_game.Until(IsResultSeen, "the result");
            if (Clock.Real - begin > WAY_OUT)
                return $"The result took {Clock.Real - begin:0.0} s.";
        }
        m_game.Until(IsResultSeen, "the result");
        return null;
    }

    private static bool IsResultSeen() => FightWalk.IsOpen<VictoryDefeatUI>(UIMenu.EndOfFight_VictoryUI) || FightWalk.IsOpen<VictoryDefeatUI>(UIMenu.EndOfFight_DefeatUI)
        || FightWalk.IsOpen<VictoryDefeatUI>(UIMenu.EndOfFight_DrawUI) || FightWalk.IsOpen<PopupInfoUI>(UIMenu.PopupInfoUI);

    private static T AskRoom<T>(GameBench game, Func<FightRoom, T> question)
        => game.AskServer(realm => question(realm.Services.OfType<MatchService>().Single().FindRoom(game.Server.Accounts.FindByNickname("Mirabel")!)!));

    /// <summary>What a player must see to play: who is on turn, his cards, and how many the rival has; relics and creatures.</summary>
    private static List<string> OfServer(FightRoom room)
    {
        var me = (room.Seats.SingleOrDefault(static s => !s.IsComputer) ?? room.Onlookers.Single().Seat).Player;
        bool isMine = room.Fight.Current == me;
        return
        [
            isMine ? "his turn" : "the rival's turn",
            $"hand {string.Join(' ', me.Hand.Select(static c => c.Number).Order())}", $"rival's hand {me.Opponent.Hand.Count}",
            .. room.Fight.Players.SelectMany(room.Fight.RelicsOf).Where(r => !room.Fight.BlockedRows.Contains(r.Cell.Y)).Select(static r => $"relic {r.Number} with {(r.IsGone ? 0 : r.Life)}"),
            .. room.Fight.Objects.OfType<Summon>().Select(static s => $"creature {s.Number} with {s.Life}"),
        ];
    }

    private static List<string> OfScreen()
    {
        var screen = ZepMain.FrontGameUI;
        if (ZepMain.Playground == null || screen == null)
            return [$"no board: {FightWalk.Phase}"];
        var board = ZepMain.Playground.Board;
        var phase = Machine is var machine && machine != null ? machine.CurrentState : null;
        string turn = phase.Is(out MyTurnFightState? _) && screen.AlliedTurn && (ZepMain.FightInfo!.IsSpectator || (screen.PlayerHandView.IsDragEnabled && screen.EndOfTurnButton.Interactable)) ? "his turn"
            : phase.Is(out OpponentTurnFightState? _) && !screen.AlliedTurn ? "the rival's turn"
            : $"{FightWalk.Phase}, {(screen.AlliedTurn ? "his" : "the rival's")}, cards {screen.PlayerHandView.IsDragEnabled}, button {screen.EndOfTurnButton.Interactable}";
        return
        [
            turn,
            $"hand {string.Join(' ', screen.PlayerHandView.Cards.Select(static c => c.CardInstanceId.Value).Order())}", $"rival's hand {screen.OpponentHandView.CardCount}",
            .. board.Ovrins.Select(static r => $"relic {r.Id} with {(r.IsDead ? 0 : r.Life)}"),
            .. board.Summons.Select(static s => $"creature {s.Id} with {s.Life}"),
        ];
    }

    /// <summary>On the server's thread.</summary>
    private IEnumerable<Said> Say(IMessage message)
    {
        lock (m_lock)
        {
            double now = m_game.Server.Realm.Clock.GetTimestamp() / (double)m_game.Server.Realm.Clock.TimestampFrequency;
            if (message is ReconnectionStateInfoEvent or GameEventsEvent)
            {
                if (message is GameEventsEvent && m_faults.Next(5) == 0)
                {
                    m_batchesUntil = Math.Max(m_batchesUntil, now + m_faults.NextDouble() * LATEST);
                    m_record.Add($"{Clock.Real:0.0} {message.Descriptor.Name} comes late");
                }
                // Those that are due together keep their order.
                return m_batchesUntil > now ? [new(message, (m_batchesUntil += 0.001) - now)] : [new(message)];
            }
            if (message is not (MulliganStartEvent or MulliganDoneEvent or MulliganDoneByOpponentEvent or OvrinPlacementEvent or StartOfTurnEvent or EndOfTurnEvent) || m_faults.Next(5) > 0)
                return [new(message)];
            int fault = m_faults.Next(3);
            m_record.Add($"{Clock.Real:0.0} {message.Descriptor.Name} {(fault == 0 ? "is lost" : fault == 1 ? "comes twice" : "comes late")}");
            return fault == 0 ? [] : fault == 1 ? [new(message), new(message)] : [new(message, m_faults.NextDouble() * LATEST)];
        }
    }

    private void Note(string what)
    {
        lock (m_lock)
            m_record.Add($"{Clock.Real:0.0} {what} ({FightWalk.Phase})");
    }

    private void Read(LogLevel level, string line)
    {
        if (level > LogLevel.Error || GameBench.IsHarmless(line))
            return;
        lock (m_lock)
        {
            Settled += line.Contains("is set from the model", StringComparison.Ordinal) ? 1 : 0;
            m_record.Add($"{Clock.Real:0.0} error: {line}");
        }
    }
}
