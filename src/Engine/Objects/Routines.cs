using System.Collections;

namespace Engine;

/// <summary>All started routines, in the order of their start.</summary>
internal static class Routines
{
    private static readonly List<RoutineState> s_all = [];
    private static List<RoutineState> s_atEnd = [], s_spare = [];
    private static int s_over, s_lastOrder;

    internal static void Reset()
    {
        s_all.Clear();
        s_atEnd.Clear();
        s_over = 0;
    }

    internal static Routine Start(Component host, IEnumerator steps)
    {
        if (host is not { Created: true, Owner.ActiveInScene: true })
        {
            if (!Lifecycle.Quitting) // else nobody is left to see it
                EngineLog.Error($"'{host.Name}' is inactive: no routine of {host.GetType().Name} can start.");
            return default;
        }
        var state = new RoutineState(host, steps, ++s_lastOrder) { Next = host.Routines };
        host.Routines = state;
        s_all.Add(state);
        state.Resume();
        return new Routine(state);
    }

    internal static void StopAll(Component host)
    {
        while (host.Routines is { } state)
        {
            host.Routines = state.Next; // its endings may start or stop others
            state.Stop();
        }
    }

    /// <summary>The frame's step: each whose wait is over goes on.</summary>
    internal static void Step()
    {
        double now = Clock.Now;
        int count = s_all.Count; // who starts meanwhile has already run its first part
        for (int i = 0; i < count; i++)
        {
            var state = s_all[i];
            if (state.WakeAt <= now)
                state.Resume();
        }
        if (s_over > s_all.Count / 4)
        {
            s_all.RemoveAll(static state => state.Over);
            s_over = 0;
        }
    }

    internal static void WaitForEnd(RoutineState state) => s_atEnd.Add(state);

    /// <summary>The step after drawing; who waits for the end again waits for the next frame's.</summary>
    internal static void StepAtEnd()
    {
        (s_atEnd, s_spare) = (s_spare, s_atEnd);
        s_spare.Sort(static (a, b) => a.Order.CompareTo(b.Order));
        foreach (var state in s_spare)
            state.ResumeAtEnd();
        s_spare.Clear();
    }

    internal static void Forget(RoutineState state)
    {
        s_over++;
        var host = state.Host;
        if (ReferenceEquals(host.Routines, state))
        {
            host.Routines = state.Next;
            return;
        }
        for (var at = host.Routines; at != null; at = at.Next)
        {
            if (ReferenceEquals(at.Next, state))
            {
                at.Next = state.Next;
                return;
            }
        }
    }
}
