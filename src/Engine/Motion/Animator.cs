namespace Engine;

/// <summary>What an animator is doing.</summary>
/// <param name="Name">The state's name as <see cref="Animator.Hash"/> gives it.</param>
/// <param name="Time">1 when the clip has played once; goes on beyond it.</param>
/// <param name="Length">Of the clip, in seconds.</param>
/// <param name="Loops">Whether the clip begins again.</param>
/// <param name="InTransition">Whether values still blend from the last state.</param>
public readonly record struct StateInfo(int Name, float Time, float Length, bool Loops, bool InTransition);

/// <summary>Plays the states of a controller on its object and what lies below.</summary>
public sealed partial class Animator : Component
{
    private static readonly List<Animator> s_working = [], s_stepping = [];

    [Authored]
    private Controller? m_controller;

    // Clips of the template; the controller's states find theirs here first.
    [Authored]
    private List<Clip> m_clips = [];

    private readonly Dictionary<(string, ParameterKind), float> m_values = [];
    private readonly Dictionary<Clip, BoundTrack[]> m_bound = [];
    private readonly Dictionary<ControllerState, AnimatorBehaviour[]> m_behaviours = [];
    private readonly List<Component> m_touched = [];

    private ControllerState? m_state, m_last;
    private Clip? m_clip, m_lastClip;
    private float m_time, m_lastTime, m_blend, m_blended;
    private bool m_isNew, m_entered, m_firedStart, m_written, m_stopped;

    [Authored]
    public float Speed { get; set; } = 1;

    /// <summary>Has a controller and was enabled once.</summary>
    public bool Ready => m_state != null;

    public Controller Controller
    {
        get => m_controller!;
        set
        {
            m_controller = value;
            m_values.Clear();
            if (Working)
                Begin();
        }
    }

    public IReadOnlyList<Clip> Clips => m_clips;

    public IReadOnlyList<Parameter> Parameters => m_controller?.Parameters ?? [];

    public StateInfo State => m_state == null
        ? default
        : new(m_state.Hash, m_time, m_clip?.Seconds ?? 0, m_clip?.Loops ?? false, m_blended < m_blend);

    /// <summary>Of what it plays now; empty for a state without a clip.</summary>
    public string ClipName => m_clip == null ? "" : m_clip.Name;

    /// <summary>The same number for the same name in every run.</summary>
    public static int Hash(string name)
    {
        uint hash = 2166136261;
        foreach (char c in name)
            hash = (hash ^ c) * 16777619;
        return (int)hash;
    }

    public void Set(string name, bool value) => m_values[(name, ParameterKind.Flag)] = value ? 1 : 0;

    public void Set(string name, int value) => m_values[(name, ParameterKind.Level)] = value;

    public void Set(string name, float value) => m_values[(name, ParameterKind.Number)] = value;

    public bool GetBool(string name) => Value(name, ParameterKind.Flag) != 0;

    /// <summary>Set until a transition uses it or it is reset.</summary>
    public void Trigger(string name) => m_values[(name, ParameterKind.Trigger)] = 1;

    public void ResetTrigger(string name) => m_values[(name, ParameterKind.Trigger)] = 0;

    /// <summary>Counts at once for who asks; values and behaviours follow in the frame's animation step.</summary>
    public void Play(string state, float at = 0)
    {
        if (Find(state) is not { } found)
        {
            EngineLog.Warning($"The animator of '{Name}' has no state {state}.");
            return;
        }
        ExitIfEntered();
        GoTo(found, at, 0);
    }

    /// <summary>Moves on in the call, with behaviours and values.</summary>
    public void Advance(float seconds) => Step(seconds);

    protected internal override void WhenEnabled()
    {
        s_working.Add(this);
        m_written = false;
        if (m_controller != null && (m_state == null || m_stopped))
            Begin();
    }

    protected internal override void WhenDisabled()
    {
        s_working.Remove(this);

        // A deactivated object starts anew; a disabled component only pauses.
        m_stopped = !SceneObject.ActiveInScene;
    }

    internal static void Reset() => s_working.Clear();

    /// <summary>Clips have changed: tracks look for their members anew.</summary>
    internal static void ForgetBindings()
    {
        foreach (var animator in s_working)
            animator.m_bound.Clear();
    }

    internal static void StepAll()
    {
        // Behaviours and calls may switch animators on and off.
        s_stepping.AddRange(s_working);
        foreach (var animator in s_stepping)
        {
            if (animator.Working)
                Lifecycle.Guard(animator, static a => ((Animator)a).Step(Clock.Delta));
        }
        s_stepping.Clear();
    }

    /// <summary>Animators that were enabled after the frame's animation step show their first values.</summary>
    internal static void ShowNew()
    {
        foreach (var animator in s_working)
        {
            if (!animator.m_written && animator.m_state != null)
                Lifecycle.Guard(animator, static a => ((Animator)a).Write());
        }
    }

    private void Begin()
    {
        m_stopped = false;
        m_bound.Clear();
        if (m_controller!.States.Count > 0)
            GoTo(m_controller.States[0], 0, 0);
    }

    private void GoTo(ControllerState state, float at, float blend)
    {
        (m_last, m_lastClip, m_lastTime) = (m_state, m_clip, m_time);
        m_state = state;
        m_clip = state.Clip == null ? null : FindClip(state.Clip, state.Shared);
        m_time = at;
        m_blend = blend;
        m_blended = 0;
        m_isNew = true;
        m_entered = m_firedStart = false;
        if (m_clip != null)
        {
            foreach (var track in Bound(m_clip))
                track.Restart();
        }
    }

    private void Step(float seconds)
    {
        if (m_state == null)
            return;
        float before = m_time, speed = Speed * m_state.Speed;

        // A state that was just played first shows its start.
        Move(m_isNew ? 0 : seconds * speed);
        m_isNew = false;
        if (!EnterIfNew())
            return;
        if (m_clip != null && speed != 0)
            Fire(m_clip, before * m_clip.Seconds, m_time * m_clip.Seconds);
        if (!Tell(static (b, a, s) => b.Update(a, s)))
            return;
        if (Next() is { } way)
        {
            Write(); // the end of a clip is shown, also when the next state writes nothing
            if (!Tell(static (b, a, s) => b.Exit(a, s)))
                return;
            GoTo(Find(way.To)!, 0, way.Blend);
            m_isNew = false;
            if (!EnterIfNew())
                return;
        }
        Write();
    }

    private ControllerState? Find(string state) => m_controller?.States.FirstOrDefault(s => s.Name == state);

    private bool EnterIfNew()
    {
        if (m_entered)
            return true;
        m_entered = true;
        return Tell(static (b, a, s) => b.Enter(a, s));
    }

    private void Move(float step)
    {
        // Without a clip there is nothing to wait for: the state counts as played.
        float length = m_clip?.Seconds ?? 0;
        m_time = length > 0 ? m_time + step / length : Math.Max(m_time, 1);
        if (m_blended < m_blend)
        {
            m_blended += Math.Abs(step);
            if (m_lastClip is { Seconds: > 0 } last)
                m_lastTime += step / last.Seconds;
        }
    }

    /// <summary>The first way that is open, those from every state before the state's own.</summary>
    private Transition? Next() => Open(m_controller!.Any, fromAny: true) ?? Open(m_state!.Ways, fromAny: false);

    private Transition? Open(IReadOnlyList<Transition> ways, bool fromAny)
    {
        for (int i = 0; i < ways.Count; i++)
        {
            var way = ways[i];
            if (way.After > m_time || !Hold(way.If) || (fromAny && way.To == m_state!.Name))
                continue;
            for (int c = 0; c < way.If.Count; c++)
                ResetIfTrigger(way.If[c]);
            return way;
        }
        return null;
    }

    private bool Hold(IReadOnlyList<Condition> conditions)
    {
        for (int i = 0; i < conditions.Count; i++)
        {
            if (!Holds(conditions[i]))
                return false;
        }
        return true;
    }

    private void ResetIfTrigger(Condition condition)
    {
        if (condition.Comparison == Comparison.On && Value(condition.Name, ParameterKind.Trigger) != 0)
            ResetTrigger(condition.Name);
    }

    private bool Holds(Condition c)
    {
        bool on = Value(c.Name, ParameterKind.Flag) != 0 || Value(c.Name, ParameterKind.Trigger) != 0;
        float value = Value(c.Name, ParameterKind.Level) + Value(c.Name, ParameterKind.Number);
        return c.Comparison switch
        {
            Comparison.On => on,
            Comparison.Off => !on,
            Comparison.Same => value == c.Value,
            Comparison.Other => value != c.Value,
            Comparison.Above => value > c.Value,
            Comparison.AtLeast => value >= c.Value,
            Comparison.Below => value < c.Value,
            _ => value <= c.Value,
        };
    }

    private float Value(string name, ParameterKind kind)
    {
        if (m_values.TryGetValue((name, kind), out float value))
            return value;
        foreach (var parameter in Parameters)
        {
            if (parameter.Name == name && parameter.Kind == kind)
                return parameter.Start;
        }
        return 0;
    }

    /// <summary>Calls the state's behaviours; false when one of them has switched the animator off or changed its state.</summary>
    private bool Tell(Action<AnimatorBehaviour, Animator, StateInfo> what)
    {
        var state = m_state;
        if (state!.Behaviours.Count == 0)
            return true;
        foreach (var behaviour in Behaviours(state))
        {
            what(behaviour, this, State);
            if (!Working || !ReferenceEquals(state, m_state))
                return false;
        }
        return true;
    }

    private void ExitIfEntered()
    {
        if (m_state == null || !m_entered)
            return;
        m_entered = false;
        foreach (var behaviour in Behaviours(m_state))
            behaviour.Exit(this, State);
    }

    private AnimatorBehaviour[] Behaviours(ControllerState state)
    {
        if (!m_behaviours.TryGetValue(state, out var own))
            m_behaviours[state] = own = [.. state.Behaviours.Select(Own)];
        return own;

        static AnimatorBehaviour Own(AnimatorBehaviour model)
        {
            var record = TypeRecord.Of(model.GetType());
            var copy = (AnimatorBehaviour)record.Create!();
            for (var at = record; at != null; at = at.Base)
                at.Copy?.Invoke(model, copy, default);
            return copy;
        }
    }

    /// <summary>Makes the calls whose moments lie after the first time and up to the second.</summary>
    private void Fire(Clip clip, float from, float to)
    {
        bool withStart = !m_firedStart;
        m_firedStart = true;
        if (clip.Calls.Length == 0)
            return;
        if (!clip.Loops || clip.Seconds <= 0)
        {
            FireBetween(from, to, withStart);
            return;
        }
        int round = (int)MathF.Floor(from / clip.Seconds), last = (int)MathF.Floor(to / clip.Seconds);
        for (; round <= last; round++)
        {
            float start = round * clip.Seconds;
            FireBetween(Math.Max(from - start, 0), to - start, withStart || from < start);
        }

        void FireBetween(float after, float until, bool withStart)
        {
            foreach (var call in clip.Calls)
            {
                if (call.At <= until && (call.At > after || (withStart && call.At == after)))
                    Call(call);
            }
        }
    }

    private void Call(ClipCall call)
    {
        bool found = false;
        foreach (var component in SceneObject.Components.ToArray())
        {
            if (component.Doomed || component.Record!.Callable(call.Operation) is not { } operation)
                continue;
            operation.Call(component, call.ValueFor(operation));
            found = true;
        }
        if (!found)
            EngineLog.Warning($"'{Name}' has no operation {call.Operation} for its clip.");
    }

    private void Write()
    {
        m_written = true;
        m_touched.Clear();
        float weight = 1;
        if (m_blended < m_blend && m_last != null)
        {
            weight = m_blended / m_blend;
            Write(m_lastClip, m_lastTime, 1);
        }
        Write(m_clip, m_time, weight);
        foreach (var component in m_touched)
            component.WhenAnimated();
    }

    private void Write(Clip? clip, float time, float weight)
    {
        if (clip == null)
            return;
        float at = clip.Loops && time > 0 ? time - MathF.Floor(time) : Math.Clamp(time, 0, 1);
        foreach (var track in Bound(clip))
        {
            if (track.Target is { IsDead: true })
                continue;
            track.Write(at * clip.Seconds, weight);
            if (track.Target is { } target && !m_touched.Contains(target))
                m_touched.Add(target);
        }
    }

    private BoundTrack[] Bound(Clip clip)
    {
        if (m_bound.TryGetValue(clip, out var bound))
            return bound;
        var found = new List<BoundTrack>();
        foreach (var track in clip.Tracks)
        {
            if (track.Bind(SceneObject, out string? problem) is { } one)
                found.Add(one);
            else
                EngineLog.Warning($"Clip {clip.Name} on '{Name}': {problem}.");
        }
        return m_bound[clip] = [.. found];
    }

    private Clip? FindClip(string name, Clip? shared)
    {
        var clip = m_clips.Find(c => c.Name == name) ?? shared;
        if (clip is null)
            EngineLog.Warning($"The animator of '{Name}' has no clip {name}.");
        return clip;
    }
}
