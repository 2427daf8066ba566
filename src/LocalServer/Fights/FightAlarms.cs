namespace Corvane.ZEP.LocalServer.Fights;

/// <summary>What is due at a certain time. Runs only when asked, so that whoever owns the clock decides.</summary>
internal sealed class FightAlarms(Func<TimeSpan> clock)
{
    private readonly List<Alarm> m_alarms = [];
    private long m_last;

    public TimeSpan? NextDue => m_alarms.Count > 0 ? m_alarms.Min(a => a.Due) : null;

    public void Set(TimeSpan after, Action action, object? group = null) => m_alarms.Add(new(clock() + after, ++m_last, action, group));

    public bool Has(object group) => m_alarms.Exists(a => Equals(a.Group, group));

    /// <summary>Drops the alarms of a group.</summary>
    public void Clear(object? group = null) => m_alarms.RemoveAll(a => Equals(a.Group, group));

    /// <summary>Runs all that is due, also what becomes due by that, in order.</summary>
    public void Run()
    {
        while (m_alarms.Where(a => a.Due <= clock()).MinBy(a => (a.Due, a.Number)) is { } next)
        {
            m_alarms.Remove(next);
            next.Action();
        }
    }

    private sealed record Alarm(TimeSpan Due, long Number, Action Action, object? Group);
}
