namespace Corvane.ZEP.Core;

/// <summary>A queue that forgets its oldest item when a new one exceeds the limit.</summary>
public sealed class LimitedQueue<T>(int limit) : Queue<T>(limit)
{
    public int Limit { get; set; } = limit;

    public new void Enqueue(T item)
    {
        if (Count >= Limit && Count > 0)
            Dequeue();
        base.Enqueue(item);
    }
}
