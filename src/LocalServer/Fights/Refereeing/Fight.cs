using com.corvane.zep.data;
using static Corvane.ZEP.Games.GamesPublicProtocol.GameFinishedEvent.Types;

namespace Corvane.ZEP.LocalServer.Fights.Refereeing;

/// <summary>How a fight ended; no winner in a draw.</summary>
internal sealed record FightEnd(Result Result, Reason Reason, FightPlayer? Winner);

/// <summary>The state of a fight between two players, with the referees that change it. Knows no clock and no messages.</summary>
internal sealed class Fight
{
    // By column, then by row: the computer looks at them a million times in a fight.
    private readonly Summon?[] m_summons;
    private readonly Area?[] m_areas;
    private readonly List<FightObject> m_objects = [];
    private readonly Relic[][] m_relics;
    private int m_lastObject;
    private int m_lastCard;
    private int m_lastChange;

    public Fight(FightOptions options, FightCards cards, FightThrows throws, FightPlayer first, FightPlayer second) : this(options, cards, throws, options.BlockedRows, new Journal())
    {
        Players = [first, second];
        first.Opponent = second;
        second.Opponent = first;
        m_lastCard = options.FirstCardNumbers[2] - 1;
        // Objects are numbered from 2, since some events name players and objects alike.
        m_lastObject = 1;
        m_relics = [MakeRelics(first), MakeRelics(second)];
    }

    private Fight(Fight original, FightThrows throws) : this(original.Options, original.Cards, throws, original.BlockedRows, new Journal(isBlank: true))
    {
        Players = [original.Players[0].In(this), original.Players[1].In(this)];
        Current = original.Current.In(this);
        End = original.End;
        (m_lastObject, m_lastCard, m_lastChange) = (original.m_lastObject, original.m_lastCard, original.m_lastChange);
        m_relics = [.. original.m_relics.Select(relics => relics.Select(r => r.In(this)).ToArray())];
        foreach (var o in original.m_objects)
            Add(o.In(this));
        Lastings.GoOnFrom(original.Lastings);
        Auras.GoOnFrom(original.Auras);
    }

    private Fight(FightOptions options, FightCards cards, FightThrows throws, IEnumerable<int> blockedRows, Journal journal)
    {
        Options = options;
        Cards = cards;
        Throws = throws;
        Journal = journal;
        Players = [];
        BlockedRows = [.. blockedRows];
        m_summons = new Summon?[FightOptions.COLUMNS * options.Rows];
        m_areas = new Area?[FightOptions.COLUMNS * options.Rows];
        m_relics = [];
        Values = new(this);
        Filters = new(this);
        Lastings = new(this);
        Auras = new(this);
        Abilities = new(this);
        Effects = new(this);
        Damages = new(this);
        Arrivals = new(this);
        Departures = new(this);
        Decks = new(this);
        Movements = new(this);
        Strikes = new(this);
        Aiming = new(this);
        Costs = new(this);
        Turns = new(this);
        Plays = new(this);
    }

    public FightOptions Options { get; }
    public FightCards Cards { get; }
    public FightThrows Throws { get; }
    public Journal Journal { get; }
    public FightPlayer[] Players { get; }
    public HashSet<int> BlockedRows { get; }

    public Values Values { get; }
    public Filters Filters { get; }
    public Lastings Lastings { get; }
    public Auras Auras { get; }
    public Abilities Abilities { get; }
    public Effects Effects { get; }
    public Damages Damages { get; }
    public Arrivals Arrivals { get; }
    public Departures Departures { get; }
    public Decks Decks { get; }
    public Movements Movements { get; }
    public Strikes Strikes { get; }
    public Aiming Aiming { get; }
    public Costs Costs { get; }
    public Turns Turns { get; }
    public Plays Plays { get; }

    /// <summary>Whose turn it is.</summary>
    public FightPlayer Current { get; set; } = null!;

    public FightEnd? End { get; private set; }

    /// <summary>Nothing more happens: the last relic of a player has fallen.</summary>
    public bool IsDecided => End != null || HasNoTrueRelic(Players[0]) || HasNoTrueRelic(Players[1]);

    /// <summary>Everything on the board but the relics, in order of arrival.</summary>
    public IReadOnlyList<FightObject> Objects => m_objects;

    /// <summary>The relics of a player, by row.</summary>
    public Relic[] RelicsOf(FightPlayer player) => m_relics[player.Number];

    public Summon? SummonAt(Cell cell) => IsOnBoard(cell) ? m_summons[PlaceOf(cell)] : null;

    public Area? AreaAt(Cell cell) => IsOnBoard(cell) ? m_areas[PlaceOf(cell)] : null;

    /// <summary>A destroyed one too: it keeps its place.</summary>
    public Relic? RelicAt(Cell cell)
        => !IsOnBoard(cell) ? null : cell.X == 0 ? m_relics[0][cell.Y] : cell.X == FightOptions.COLUMNS - 1 ? m_relics[1][cell.Y] : null;

    public bool IsOnBoard(Cell cell) => cell.X >= 0 && cell.X < FightOptions.COLUMNS && cell.Y >= 0 && cell.Y < Options.Rows;

    public bool IsFree(Cell cell) => IsOnBoard(cell) && SummonAt(cell) == null && RelicAt(cell) == null && !BlockedRows.Contains(cell.Y);

    public List<Summon> SummonsOf(FightPlayer player)
    {
        var summons = new List<Summon>();
        foreach (var o in m_objects)
        {
            if (o is Summon summon && summon.Owner == player)
                summons.Add(summon);
        }
        return summons;
    }

    /// <summary>The rows as the player goes through them: the first has its last row at his edge, the second row 0.</summary>
    public IEnumerable<int> RowsFrom(FightPlayer player)
    {
        for (int i = 0; i < Options.Rows; i++)
            yield return player.Number == 0 ? Options.Rows - 1 - i : i;
    }

    /// <summary>The same fight once more, for somebody who wonders how it may go on: this one doesn't notice.</summary>
    public Fight Imagine(FightThrows throws) => new(this, throws);

    public int NewObjectNumber() => ++m_lastObject;

    /// <summary>For a change of what cards cost or deal.</summary>
    public int NewChangeNumber() => ++m_lastChange;

    public FightCard MakeCard(CardDataId id, FightPlayer owner) => MakeCard(Cards.PrintingOf(id), owner, ++m_lastCard);

    public FightCard MakePrinting(TradingCardId printing, FightPlayer owner) => MakeCard(printing, owner, ++m_lastCard);

    public FightCard MakeCard(TradingCardId printing, FightPlayer owner, int number)
    {
        var data = Cards.DataOf(printing) ?? throw new ArgumentException($"There is no card {printing}.");
        return new(number, printing, data, owner, Cards.RulesOf(data.Id));
    }

    public void Add(FightObject o)
    {
        m_objects.Add(o);
        Put(o);
    }

    public void Remove(FightObject o)
    {
        o.IsGone = true;
        Lift(o);
        m_objects.Remove(o);
    }

    public void Move(FightObject o, Cell to)
    {
        Lift(o);
        o.Cell = to;
        Put(o);
    }

    /// <summary>Ends the fight if a last relic has fallen, or for that other reason.</summary>
    public void Finish(Result result, Reason reason, FightPlayer? winner) => End ??= new(result, reason, winner);

    /// <summary>Both last relics in one blow are a draw.</summary>
    public void FinishIfDecided()
    {
        if (End != null || !IsDecided)
            return;
        var winner = Array.Find(Players, p => !HasNoTrueRelic(p));
        Finish(winner != null ? Result.WinLose : Result.Draw, Reason.OvrinDestroyed, winner);
    }

    private int PlaceOf(Cell cell) => cell.X * Options.Rows + cell.Y;

    private bool HasNoTrueRelic(FightPlayer player)
    {
        foreach (var relic in m_relics[player.Number])
        {
            if (relic.IsTruth)
                return false;
        }
        return true;
    }

    private void Put(FightObject o)
    {
        if (o is Summon summon)
            m_summons[PlaceOf(o.Cell)] = summon;
        else if (o is Area area)
            m_areas[PlaceOf(o.Cell)] = area;
    }

    private void Lift(FightObject o)
    {
        if (o is Summon && m_summons[PlaceOf(o.Cell)] == o)
            m_summons[PlaceOf(o.Cell)] = null;
        else if (o is Area && m_areas[PlaceOf(o.Cell)] == o)
            m_areas[PlaceOf(o.Cell)] = null;
    }

    private Relic[] MakeRelics(FightPlayer player)
    {
        var types = Options.Relics?[player.Number] ?? ThrowRelics();
        return [.. types.Select(
            (type, row) => new Relic(NewObjectNumber(), player, new(player.RelicColumn, row), Options.RelicLife, type))];
    }

    /// <summary>Half of the relics, rounded down, are true: different kinds in random open rows.</summary>
    private OvrinType[] ThrowRelics()
    {
        var types = new OvrinType[Options.Rows];
        int[] rows = [.. Enumerable.Range(0, Options.Rows).Where(r => !BlockedRows.Contains(r))];
        OvrinType[] kinds = [.. Enum.GetValues<OvrinType>().Where(t => t != OvrinType.Fake)];
        Throws.Shuffle(rows);
        Throws.Shuffle(kinds);
        for (int i = 0; i < Math.Min(Math.Max(Options.Rows / 2, 1), rows.Length); i++)
            types[rows[i]] = kinds[i];
        return types;
    }
}
