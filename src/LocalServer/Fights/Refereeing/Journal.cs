using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Games.Events;
using EventType = Corvane.ZEP.Games.Events.GameEventData.Types.EventType;

namespace Corvane.ZEP.LocalServer.Fights.Refereeing;

/// <summary>Writes down what happens, as the tree of events that goes to the players.</summary>
/// <param name="isBlank">Nobody will ever read it.</param>
internal sealed class Journal(bool isBlank = false)
{
    private readonly GameEventData? m_scrap = isBlank ? new() : null;
    private readonly Stack<GameEventData> m_parents = [];
    private List<GameEventData> m_batch = [];
    private uint m_lastId;

    /// <summary>Whose effect runs now; its card is named by every event that comes of it.</summary>
    public Cause? Cause { get; set; }

    public int Count => m_batch.Count;

    /// <summary>What nobody has been told of yet.</summary>
    public IReadOnlyList<GameEventData> Batch => m_batch;

    public GameEventData Write(EventType type, params ReadOnlySpan<int> numbers)
    {
        if (m_scrap != null)
            return m_scrap;
        var e = new GameEventData { EventType = type, Id = ++m_lastId };
        if (m_parents.TryPeek(out var parent))
            e.ParentId = parent.Id;
        if (Cause?.NamedCard is { } card)
        {
            e.RelatedCardInstance = card.Number;
            e.RelatedTradingCardId = (int)card.Printing.Value;
        }
        e.Triggerer = Cause?.Triggerer?.Number;
        for (int i = 0; i < numbers.Length; i++)
        {
            switch (i)
            {
                case 0: e.Int1 = numbers[i]; break;
                case 1: e.Int2 = numbers[i]; break;
                case 2: e.Int3 = numbers[i]; break;
                case 3: e.Int4 = numbers[i]; break;
                default: e.Int5 = numbers[i]; break;
            }
        }
        m_batch.Add(e);
        return e;
    }

    /// <summary>An event that begins a tree carries its own number, by which a client tells how far it came.</summary>
    public GameEventData WriteRoot(EventType type, params ReadOnlySpan<int> numbers)
        => Write(type, [(int)m_lastId + 1, .. numbers]);

    public void WriteChange(EventType type, int piece, int before, int after)
        => Write(type, piece).ValueModification1 = Change(before, after);

    /// <summary>What is written until the result is disposed of comes of this event.</summary>
    public Nesting Under(GameEventData parent)
    {
        m_parents.Push(parent);
        return new(this);
    }

    /// <summary>Runs something on behalf of an effect.</summary>
    public Attribution For(Cause? cause)
    {
        var former = Cause;
        Cause = cause;
        return new(this, former);
    }

    public List<GameEventData> TakeBatch()
    {
        var batch = m_batch;
        m_batch = [];
        return batch;
    }

    public static ValueModification Change(int before, int after)
        => new() { ValueBefore = before, Modification = after - before, ValueAfter = after };

    public static CellCoord Coordinates(Cell cell) => new() { X = cell.X, Y = cell.Y };

    public readonly struct Nesting(Journal journal) : IDisposable
    {
        public void Dispose() => journal.m_parents.Pop();
    }

    public readonly struct Attribution(Journal journal, Cause? former) : IDisposable
    {
        public void Dispose() => journal.Cause = former;
    }
}
