/*
 * Builds a fight without a server by turning a GameStartedEvent into the static fight state of
 * ZepMain, with a small set of cards to look up. Tests make event records with the helpers, which
 * number them in order, and hand them to Apply, which executes them as one batch. Log lines of
 * warning level or worse are gathered meanwhile. As the fight state is static, a newer bench
 * replaces the fight of an older one, and Dispose clears it.
 */
using com.corvane.zep.data;
using Corvane.Logging;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Fights;
using Corvane.ZEP.Fights.Executors;
using Corvane.ZEP.Fights.GameEvents;
using Corvane.ZEP.Fights.Histories;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Games.Events;
using Corvane.ZEP.Games.GamesPublicProtocol;
using EventType = Corvane.ZEP.Games.Events.GameEventData.Types.EventType;

namespace Game.Tests.Fights;

/// <summary>A fight on the client's side alone: a test says what the server tells.</summary>
internal sealed class FightBench : IDisposable
{
    private readonly Dictionary<TradingCardId, TradingCardAsset> m_cards = [];
    /// <summary>
    /// Raised before use, so the first event gets Id 1 and no two events of a bench share an Id.
    /// </summary>
    private uint m_lastId;

    public FightBench(int myIndex = 0, int rows = 5, GameType type = GameType.Friendly)
    {
        LoggedErrors.Expect("The list of servers is"); // there is none
        // Hooked up before the fight is made, so that warnings from its making are gathered too.
        LogOutput.OnLine += Log;
        // Looks into m_cards at the time of the call, so cards a test adds later are found; an
        // unknown id gives null.
        ZepMain.FindTradingCard = id => m_cards.GetValueOrDefault(id);
        var start = new GameStartedEvent
        {
            MyIndex = myIndex, BoardColumnsCount = 10, BoardRowsCount = rows, OvrinBaseLife = 5, GameType = type,
            MyCardsCount = 45, OpponentCardsCount = 45,
        };
        start.Players.AddRange([Player(0), Player(1)]);
        ZepMain.Fight = new(start.ToFightInfo(isReco: false, isSpectator: false));
        // Tests count on these costs: 3 for the summon, card 1, and 2 for the spell, card 2.
        Add(new SummonCardData { Id = 1, Attack = 2, Life = 4, MovementPoint = 3, CostAP = 3 });
        Add(new SpellCardData { Id = 2, CostAP = 2 });
        Add(new AoeCardData { Id = 3, AoeType = AoeType.Prism });
        Add(new AoeCardData { Id = 4, AoeType = AoeType.Trap, HiddenForOpponent = true });
    }

    public static FightInfo Info => ZepMain.FightInfo!;
    public static BoardSynchronizedState Board => ZepMain.BoardSynchronizedState!;
    public static History History => ZepMain.FightHistory!;

    /// <summary>Warnings and errors.</summary>
    public List<string> Problems { get; } = [];

    /// <summary>What the history found no words for.</summary>
    public List<string> Untold { get; } = [];

    public TradingCardAsset Add(CardData card) => m_cards[card.Id.Value] = CardModels.MakeAsset(card.Id.Value, card);

    public ICardInstance Card(int id, uint card) => FightSession.MakeCardInstance(id, card);

    /// <summary>A record of an event, below another one if it is given.</summary>
    public GameEventData Event(EventType type, GameEventData? parent = null, params int[] numbers)
    {
        var e = new GameEventData { EventType = type, Id = ++m_lastId, ParentId = parent?.Id };
        if (numbers.Length > 0)
            e.Int1 = numbers[0];
        if (numbers.Length > 1)
            e.Int2 = numbers[1];
        if (numbers.Length > 2)
            e.Int3 = numbers[2];
        // Int4 and Int5 are set as a pair, so give five numbers to fill them.
        if (numbers.Length > 4)
            (e.Int4, e.Int5) = (numbers[3], numbers[4]);
        return e;
    }

    /// <summary>
    /// The modification is signed and follows from the two values: from 4 to 1 it is -3.
    /// </summary>
    public GameEventData Change(EventType type, GameEventData? parent, int id, int before, int after)
    {
        var e = Event(type, parent, id);
        e.ValueModification1 = new() { ValueBefore = before, Modification = after - before, ValueAfter = after };
        return e;
    }

    /// <summary>
    /// Without a card given, Int3 becomes 100 + id, so summon 7 gets 107 and does not clash with
    /// another summon's number.
    /// </summary>
    public GameEventData Summon(int id, int owner, int x, int y, GameEventData? parent = null, int? card = null)
    {
        var e = Event(EventType.NewSummon, parent, id, owner, card ?? 100 + id);
        (e.Uint1, e.Bool1, e.Bool2, e.CellCoord1) = (1, true, false, new() { X = x, Y = y });
        return e;
    }

    public GameEventData Area(int id, int owner, int x, int y, uint card, GameEventData? parent = null)
    {
        var e = Event(EventType.NewAOE, parent, id, owner, 100 + id);
        (e.Uint1, e.CellCoord1) = (card, new() { X = x, Y = y });
        return e;
    }

    /// <summary>
    /// Starts as a Change of the target, which puts the target into Int1 and the loss into
    /// ValueModification1; the source is added as Int2.
    /// </summary>
    public GameEventData Damage(GameEventData? parent, int target, int source, int before, int after)
    {
        var e = Change(EventType.Damage, parent, target, before, after);
        (e.Int2, e.ValueModification2, e.Bool1) = (source, new(), false);
        return e;
    }

    /// <summary>
    /// Parents belong before their children in the batch, as the helpers need the parent's Id
    /// already when they make the child.
    /// </summary>
    public void Apply(params GameEventData[] batch) => GameEventLogicExecutor.ExecuteImmediate(batch.ToGameEvents());

    public void Dispose()
    {
        // The event is static and would otherwise keep this bench alive and still collecting lines
        // during later tests.
        LogOutput.OnLine -= Log;
        ZepMain.ClearFightInfo();
    }

    private static GameStartedEvent.Types.Player Player(int index)
        => new() { Index = index, GodId = 1, Profile = new() { NickName = new() { Nickname = $"Player {index}" } } };

    private void Log(LogLevel level, string line)
    {
        // Lower levels are graver, so this takes warnings and all above them; the history's lines
        // are told apart by their "[History" mark.
        if (level <= LogLevel.Warning)
            (line.Contains("[History") ? Untold : Problems).Add(line);
    }
}
