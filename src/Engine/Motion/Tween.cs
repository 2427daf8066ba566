namespace Engine;

/// <summary>How a tween runs. An ease or a curve alone converts.</summary>
public readonly record struct TweenOptions
{
    public float Delay { get; init; }
    public Ease Ease { get; init; }

    /// <summary>Stands instead of the ease.</summary>
    public Curve? Curve { get; init; }

    /// <summary>Goes by real time.</summary>
    public bool Unscaled { get; init; }

    /// <summary>How often it is repeated after the first time; -1 is for ever.</summary>
    public int Loops { get; init; }

    /// <summary>Every other time runs backwards.</summary>
    public bool BackAndForth { get; init; }

    /// <summary>Called before the first write.</summary>
    public Action? Started { get; init; }

    /// <summary>Called after the last write, never when cancelled.</summary>
    public Action? Done { get; init; }

    public static implicit operator TweenOptions(Ease ease) => new() { Ease = ease };
    public static implicit operator TweenOptions(Curve curve) => new() { Curve = curve };
}

/// <summary>
/// Changes values over time. The first write comes in the frame's next tween step. A tween belongs to one object: it runs while
/// that is inactive and ends silently when it is destroyed.
/// </summary>
public static partial class Tween
{
    private static readonly List<Playing> s_running = [];
    private static readonly Dictionary<int, Playing> s_byId = [];
    private static int s_lastId;

    public static int Value(SceneObject owner, float from, float to, float seconds, Action<float> step, TweenOptions o = default)
        => Start(owner, seconds, t => step(from + (to - from) * t), o);

    public static int Move(Transform t, Vector3 to, float seconds, TweenOptions o = default)
        => Change(t, static t => t.Position, static (t, v) => t.Position = v, to, seconds, o);

    public static int MoveLocal(Transform t, Vector3 to, float seconds, TweenOptions o = default)
        => Change(t, static t => t.LocalPosition, static (t, v) => t.LocalPosition = v, to, seconds, o);

    /// <summary>Turns to angles in degrees, each the shorter way round.</summary>
    public static int Turn(Transform t, Vector3 to, float seconds, TweenOptions o = default)
        => Change(t, static t => t.Euler, static (t, v) => t.Euler = v, to, seconds, o, angles: true);

    public static int TurnLocal(Transform t, Vector3 to, float seconds, TweenOptions o = default)
        => Change(t, static t => t.LocalEuler, static (t, v) => t.LocalEuler = v, to, seconds, o, angles: true);

    public static int Scale(Transform t, Vector3 to, float seconds, TweenOptions o = default)
        => Change(t, static t => t.LocalScale, static (t, v) => t.LocalScale = v, to, seconds, o);

    public static int Along(Transform t, Spline path, float seconds, TweenOptions o = default)
        => Start(t.SceneObject, seconds, r => t.Position = path.At(r), o);

    /// <summary>Calls something after a time.</summary>
    public static int Call(SceneObject owner, float seconds, Action a) => Start(owner, 0, null, new TweenOptions { Delay = seconds, Done = a });

    public static bool Running(int id) => s_byId.ContainsKey(id);

    public static void Cancel(int id)
    {
        if (s_byId.Remove(id, out var tween))
            tween.Over = true;
    }

    public static void CancelAll(SceneObject owner)
    {
        foreach (var tween in s_running)
        {
            if (ReferenceEquals(tween.Owner, owner))
                Cancel(tween.Id);
        }
    }

    /// <summary>Jumps to the end, which then counts as reached.</summary>
    public static void Finish(int id)
    {
        if (s_byId.TryGetValue(id, out var tween))
            tween.Finish();
    }

    internal static int Count => s_byId.Count;

    internal static void Reset()
    {
        s_running.Clear();
        s_byId.Clear();
    }

    internal static void Step()
    {
        int count = s_running.Count; // who starts now is written from the next step on
        bool over = false;
        for (int i = 0; i < count; i++)
        {
            var tween = s_running[i];
            if (!tween.Over)
                tween.Advance();
            over |= tween.Over;
        }
        if (over)
            s_running.RemoveAll(static t => t.Over);
    }

    private static int Start(SceneObject owner, float seconds, Action<float>? write, in TweenOptions options)
    {
        var tween = new Playing(++s_lastId, owner, seconds, write, options);
        s_running.Add(tween);
        s_byId.Add(tween.Id, tween);
        return tween.Id;
    }

    private static int Change(Transform t, Func<Transform, Vector3> read, Action<Transform, Vector3> write, Vector3 to, float seconds,
        TweenOptions o, bool angles = false)
    {
        Vector3? from = null; // read at the first write, since a delay may lie before it
        return Start(t.SceneObject, seconds, r =>
        {
            if (from == null)
            {
                from = read(t);
                if (angles)
                    to = from.Value + ShorterWay(to - from.Value);
            }
            write(t, r == 1 ? to : from.Value + (to - from.Value) * r);
        }, o);
    }

    private static Vector3 ShorterWay(Vector3 degrees)
        => new(MathF.IEEERemainder(degrees.X, 360), MathF.IEEERemainder(degrees.Y, 360), MathF.IEEERemainder(degrees.Z, 360));

    private sealed class Playing(int id, SceneObject owner, float seconds, Action<float>? write, TweenOptions options)
    {
        private float m_time = -options.Delay;
        private bool m_seen, m_started;

        internal readonly int Id = id;
        internal readonly SceneObject Owner = owner;
        internal bool Over;

        internal void Advance()
        {
            if (Owner.IsDead || Owner.Doomed)
            {
                Cancel(Id);
                return;
            }
            if (m_seen)
                m_time += options.Unscaled ? Clock.DeltaUnscaled : Clock.Delta;
            m_seen = true;
            if (m_time < 0)
                return;
            int rounds = seconds > 0 ? (int)(m_time / seconds) : int.MaxValue;
            if (options.Loops >= 0 && rounds > options.Loops)
                Finish();
            else
                Write(seconds > 0 ? m_time / seconds - rounds : 1, rounds);
        }

        internal void Finish()
        {
            Write(1, Math.Max(options.Loops, 0));
            if (Over)
                return; // the last write cancelled it
            Cancel(Id);
            Guard(options.Done);
        }

        private void Write(float share, int round)
        {
            if (!m_started)
            {
                m_started = true;
                Guard(options.Started);
            }
            if (write == null || Over)
                return;
            if (options.BackAndForth && round % 2 == 1)
                share = 1 - share;
            try
            {
                write(options.Curve?.At(share) ?? options.Ease.At(share));
            }
            catch (Exception e)
            {
                EngineLog.Error($"A tween of '{Owner.Name}' failed", e);
                Cancel(Id);
            }
        }

        private void Guard(Action? call)
        {
            try
            {
                call?.Invoke();
            }
            catch (Exception e)
            {
                EngineLog.Error($"What a tween of '{Owner.Name}' called failed", e);
            }
        }
    }
}
