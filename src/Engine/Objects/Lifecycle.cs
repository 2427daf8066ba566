/*
 * Carries components from creation through enabling, start and frame callbacks to destruction, and
 * keeps the static queues and lists for this. Activation collects a tree, creates its components,
 * then lets Refresh enable them, which enters them in the callback lists and queues them for
 * Start. The frame lists skip a component until Start has run on it, so Start must come before
 * EachFrame for a newcomer to be stepped in the same frame. Doom only silences and queues;
 * EndDoomed later sends the ending callbacks and marks things dead. The shared state has no lock,
 * so all calls belong on one thread.
 */
namespace Engine;

/// <summary>
/// Wakes, starts, steps and ends components. Everything of a tree is created, parent before child, before anything of it is
/// enabled; it starts before its first frame; what is destroyed leaves the scene at once and ends with the frame.
/// </summary>
internal static class Lifecycle
{
    /// <summary>
    /// The number is the index in Component.Slots where a list notes the component's place.
    /// s_lateFrame and s_lastFrame can share slot 1 because Record.IsLast sends a component to just
    /// one of them; any other list needs a slot of its own.
    /// </summary>
    private static readonly CallbackList s_eachFrame = new(0, Callbacks.EachFrame, static c => c.EachFrame());
    private static readonly CallbackList s_lateFrame = new(1, Callbacks.LateFrame, static c => c.LateFrame());
    private static readonly CallbackList s_drawGui = new(2, Callbacks.DrawGui, static c => c.DrawGui());

    // Late callbacks of components that collect what the others changed.
    private static readonly CallbackList s_lastFrame = new(1, Callbacks.LateFrame, static c => c.LateFrame());

    private static readonly Queue<Component> s_toStart = [];
    private static readonly Queue<EngineObject> s_doomed = [];
    /// <summary>
    /// Timed destructions in the order of the requests, not of their times, so EndDoomed looks
    /// through the whole list.
    /// </summary>
    private static readonly List<(double At, SceneObject Object)> s_later = [];
    private static readonly Stack<List<Component>> s_spareLists = [];

    /// <summary>Set while the run ends, when nothing new is woken.</summary>
    internal static bool Quitting { get; private set; }

    internal static void Reset()
    {
        s_eachFrame.Clear();
        s_lateFrame.Clear();
        s_lastFrame.Clear();
        s_drawGui.Clear();
        s_toStart.Clear();
        s_doomed.Clear();
        s_later.Clear();
        Quitting = false;
    }

    internal static void EachFrame() => s_eachFrame.Call();

    internal static void LateFrame()
    {
        s_lateFrame.Call();
        s_lastFrame.Call();
    }

    internal static void DrawGui() => s_drawGui.Call();

    /// <summary>Starts what was enabled for the first time and still is, oldest first, until none is left.</summary>
    internal static void Start()
    {
        // WhenStarted may enable further components; they join this queue and start in the same
        // call.
        while (s_toStart.TryDequeue(out var component))
        {
            // Cleared before the check, so that a component disabled while it waited can be queued
            // again when it is next enabled.
            component.WaitsForStart = false;
            if (!component.EnabledNow || component.Started)
                continue;
            // Set before the callback, so a WhenStarted that throws is not tried again, and the
            // component still gets its frame callbacks.
            component.Started = true;
            Guard(component, static c => c.WhenStarted());
        }
    }

    /// <summary>Works out anew whether an object is active, and wakes or puts to sleep its tree.</summary>
    internal static void RefreshActive(SceneObject o)
    {
        if (o.Doomed)
            return;
        // An object with no parent counts as inactive, whatever its own flag says.
        bool active = o.Active && o.Transform.Above is { } parent && parent.Owner!.ActiveInScene;
        if (active == o.ActiveInScene)
            return;
        if (active)
            Activate(o);
        else
            Deactivate(o);
    }

    internal static void Activate(SceneObject o)
    {
        // Three passes: the whole tree is marked active and collected, then all is created, then
        // all is enabled. A parent's WhenEnabled can thus rely on WhenCreated having run in its
        // children. The list is a snapshot, so Create and Refresh check each component's state
        // again, as an earlier callback may have changed it.
        var woken = Rent();
        Collect(o, woken);
        foreach (var component in woken)
            Create(component);
        foreach (var component in woken)
            Refresh(component);
        Return(woken);

        static void Collect(SceneObject o, List<Component> into)
        {
            o.ActiveInScene = true;
            into.AddRange(o.Components);
            for (int i = 0; i < o.Transform.Count; i++)
            {
                var child = o.Transform[i].Owner!;
                // A child whose own flag is off stays asleep with everything below it.
                if (child.Active)
                    Collect(child, into);
            }
        }
    }

    internal static void Activate(Component component)
    {
        Create(component);
        Refresh(component);
    }

    /// <summary>Enables or disables a component by its flag and its object's.</summary>
    internal static void Refresh(Component component)
    {
        // Requiring Created keeps WhenEnabled from ever coming before WhenCreated.
        bool enabled = component.Working && component.Created;
        if (enabled == component.EnabledNow)
            return;
        // Set before the callback, so that a nested Refresh compares with the new state and
        // doesn't send the same callback twice.
        component.EnabledNow = enabled;
        if (enabled)
        {
            Enter(component);
            if (component is RectTransform rect)
                rect.List();
            Guard(component, static c => c.WhenEnabled());
            // WaitsForStart keeps a component that is switched off and on before Start from
            // standing in the queue twice.
            if (!component.Started && !component.WaitsForStart)
            {
                component.WaitsForStart = true;
                s_toStart.Enqueue(component);
            }
        }
        else
        {
            Leave(component);
            Guard(component, static c => c.WhenDisabled());
        }
    }

    /// <summary>Takes a tree out of the scene at once; it ends with the frame.</summary>
    internal static void Doom(SceneObject o)
    {
        if (o.IsDead || o.Doomed || ReferenceEquals(o.Transform, Scene.Root))
            return;
        // The tree is detached first, then flagged as a whole. EnabledNow and Created stay as they
        // are, because EndTree reads them later to decide who is owed WhenDisabled and
        // WhenDestroyed.
        o.Transform.Leave();
        DoomTree(o);
        s_doomed.Enqueue(o);

        static void DoomTree(SceneObject o)
        {
            o.Doomed = true;
            o.ActiveInScene = false;
            foreach (var component in o.Components)
                Silence(component);
            for (int i = 0; i < o.Transform.Count; i++)
                DoomTree(o.Transform[i].Owner!);
        }
    }

    internal static void Doom(Component c)
    {
        // A Transform can't be destroyed alone; it ends with its object.
        if (c.IsDead || c.Doomed || c is Transform || c.Owner == null)
            return;
        Silence(c);
        s_doomed.Enqueue(c);
    }

    internal static void DoomLater(SceneObject o, float after) => s_later.Add((Clock.Now + after, o));

    /// <summary>Destroys in the call what would otherwise end with the frame.</summary>
    internal static void End(SceneObject o)
    {
        if (o.IsDead)
            return;
        // Does nothing if the object is already doomed. Either way its entry stays in s_doomed,
        // and EndDoomed passes over it because it is dead by then.
        Doom(o);
        o.Transform.Leave(); // also from a parent that was destroyed before
        EndTree(o);
    }

    /// <summary>Ends all that was destroyed, and what that destroys, until nothing is left.</summary>
    internal static void EndDoomed()
    {
        for (int i = 0; i < s_later.Count; i++)
        {
            if (s_later[i].At <= Clock.Now)
            {
                Doom(s_later[i].Object);
                // Stepping back keeps the next entry from being skipped: after entry 0 is removed,
                // the old entry 1 stands at 0 and is looked at next.
                s_later.RemoveAt(i--);
            }
        }
        // Ending callbacks may doom more, which joins this queue and ends in the same call.
        while (s_doomed.TryDequeue(out var doomed))
        {
            // Already ended, for example a component doomed alone whose whole object was ended
            // before its turn came.
            if (doomed.IsDead)
                continue;
            if (doomed is SceneObject o)
            {
                EndTree(o);
                continue;
            }
            var component = (Component)doomed;
            EndEnabled(component);
            EndCreated(component);
            component.Owner!.Components.Remove(component);
            component.MarkDead();
        }
    }

    internal static void TellFocus(bool focused)
    {
        var all = Rent();
        Scene.Root.Owner!.AllBelow(all);
        foreach (var component in all)
        {
            // Checked at its turn, since an earlier callback may have disabled or doomed it after
            // the list was filled.
            if (component is { EnabledNow: true, Doomed: false })
                Guard(component, focused ? static c => c.WhenFocusChanged(true) : static c => c.WhenFocusChanged(false));
        }
        Return(all);
    }

    internal static void Quit()
    {
        var all = Rent();
        Scene.Root.Owner!.AllBelow(all, inactive: true);
        foreach (var component in all)
        {
            if (component.Created)
                Guard(component, static c => c.WhenQuitting());
        }
        Return(all);
        // Set after the WhenQuitting calls but before the endings, so WhenDisabled and
        // WhenDestroyed already see it.
        Quitting = true;
        foreach (var child in Scene.Root)
            Doom(child.Owner!);
        EndDoomed();
    }

    /// <summary>Calls something on each component of an active object.</summary>
    internal static void Tell(SceneObject o, Action<Component> what)
    {
        if (!o.ActiveInScene)
            return;
        // The count is read at each step, so a callback may add components during the walk.
        // Disabled components are told too, as only Created is asked for.
        for (int i = 0; i < o.Components.Count; i++)
        {
            if (o.Components[i] is { Created: true, Doomed: false } component)
                Guard(component, what);
        }
    }

    internal static void TellBelow(SceneObject o, Action<Component> what)
    {
        Tell(o, what);
        for (int i = 0; i < o.Transform.Count; i++)
            TellBelow(o.Transform[i].Owner!, what);
    }

    /// <summary>A callback that throws is logged, and the others go on.</summary>
    internal static void Guard(Component component, Action<Component> call)
    {
        try
        {
            call(component);
        }
        catch (Exception e)
        {
            EngineLog.Error($"{component.GetType().Name} on '{component.Name}' failed", e);
        }
    }

    private static void Create(Component component)
    {
        if (component.Created || component.Doomed || !component.Owner!.ActiveInScene)
            return;
        // Set before the callback, so that an activation from inside WhenCreated doesn't create it
        // a second time.
        component.Created = true;
        Guard(component, static c => c.WhenCreated());
    }

    private static void Deactivate(SceneObject o)
    {
        var asleep = Rent();
        Collect(o, asleep);
        foreach (var component in asleep)
        {
            // Routines stop even on components that were already disabled, for which Refresh does
            // nothing.
            Routines.StopAll(component);
            Refresh(component);
        }
        Return(asleep);

        static void Collect(SceneObject o, List<Component> into)
        {
            // The whole tree is marked inactive before the first WhenDisabled runs. Children
            // already inactive are left out, as their trees were put to sleep earlier.
            o.ActiveInScene = false;
            into.AddRange(o.Components);
            for (int i = 0; i < o.Transform.Count; i++)
            {
                if (o.Transform[i].Owner! is { ActiveInScene: true } child)
                    Collect(child, into);
            }
        }
    }

    private static void Silence(Component component)
    {
        component.Doomed = true;
        Routines.StopAll(component);
        Leave(component);
    }

    private static void EndTree(SceneObject o)
    {
        var all = Rent();
        Collect(o, all);
        // Separate passes, so that every WhenDisabled in the tree runs before the first
        // WhenDestroyed, and nothing is marked dead until all callbacks are done. Objects are
        // marked through their components, so one with three components is marked three times.
        foreach (var component in all)
            EndEnabled(component);
        foreach (var component in all)
            EndCreated(component);
        foreach (var component in all)
            component.MarkDead();
        foreach (var component in all)
            component.Owner!.MarkDead();
        Return(all);

        static void Collect(SceneObject o, List<Component> into)
        {
            into.AddRange(o.Components);
            for (int i = 0; i < o.Transform.Count; i++)
                Collect(o.Transform[i].Owner!, into);
        }
    }

    private static void EndEnabled(Component component)
    {
        if (!component.EnabledNow)
            return;
        component.EnabledNow = false;
        Guard(component, static c => c.WhenDisabled());
    }

    private static void EndCreated(Component component)
    {
        if (!component.Created)
            return;
        component.Created = false;
        Guard(component, static c => c.WhenDestroyed());
    }

    private static void Enter(Component component)
    {
        var callbacks = component.Record!.AllCallbacks;
        s_eachFrame.Enter(component, callbacks);
        (component.Record.IsLast ? s_lastFrame : s_lateFrame).Enter(component, callbacks);
        s_drawGui.Enter(component, callbacks);
    }

    private static void Leave(Component component)
    {
        // Leaving a list that the component never entered does nothing, so Silence may call this
        // in any state.
        s_eachFrame.Leave(component);
        (component.Record is { IsLast: true } ? s_lastFrame : s_lateFrame).Leave(component);
        s_drawGui.Leave(component);
    }

    // Callbacks may wake or end other trees, so each walk has a list of its own.
    private static List<Component> Rent() => s_spareLists.TryPop(out var list) ? list : [];

    private static void Return(List<Component> list)
    {
        list.Clear();
        s_spareLists.Push(list);
    }

    /// <summary>The enabled components that override one frame callback, in the order of enabling.</summary>
    private sealed class CallbackList(int slot, Callbacks which, Action<Component> call)
    {
        // Place 0 stays empty, so that 0 can mean "not in the list".
        private readonly List<Component?> m_items = [null];
        private int m_holes;

        internal void Clear()
        {
            m_items.RemoveRange(1, m_items.Count - 1);
            m_holes = 0;
        }

        internal void Enter(Component component, Callbacks callbacks)
        {
            if ((callbacks & which) == 0 || component.Slots[slot] != 0)
                return;
            component.Slots[slot] = m_items.Count;
            m_items.Add(component);
        }

        internal void Leave(Component component)
        {
            int at = component.Slots[slot];
            if (at == 0)
                return;
            component.Slots[slot] = 0;
            // A hole instead of a removal keeps the places of the others valid, also during a
            // Call: when B leaves [null, A, B, C], C still stands at 3, as its slot says.
            m_items[at] = null;
            m_holes++;
        }

        internal void Call()
        {
            // Holes are closed only here, before the walk, never while places are being visited.
            // With 7 places, 4 holes are enough (4 > 3), but 3 are not.
            if (m_holes > m_items.Count / 2)
                Close();
            int count = m_items.Count; // who joins now is called from the next frame on
            for (int i = 1; i < count; i++)
            {
                // Passes over holes and over components that are enabled but not yet started.
                if (m_items[i] is not { Started: true } component)
                    continue;
                try
                {
                    call(component);
                }
                catch (Exception e)
                {
                    EngineLog.Error($"{component.GetType().Name} on '{component.Name}' failed in {which}", e);
                }
            }
        }

        private void Close()
        {
            // Moves the rest forward in order and renumbers their slots. From [null, A, null, C],
            // A stays at 1, C moves to 2, and the one place from 3 on is cut off. The target never
            // runs ahead of the reading place, so nothing unread is overwritten.
            int to = 1;
            for (int i = 1; i < m_items.Count; i++)
            {
                if (m_items[i] is not { } component)
                    continue;
                m_items[to] = component;
                component.Slots[slot] = to++;
            }
            m_items.RemoveRange(to, m_items.Count - to);
            m_holes = 0;
        }
    }
}
