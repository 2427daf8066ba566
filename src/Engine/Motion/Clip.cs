namespace Engine;

/// <summary>Changes of authored members over time, and calls at their moments.</summary>
public sealed class Clip : Asset
{
    public Clip(string name, float seconds, IEnumerable<Track> tracks, IEnumerable<ClipCall>? calls = null, bool loops = false, float frameRate = 60)
    {
        Name = name;
        Seconds = seconds;
        Loops = loops;
        FrameRate = frameRate;
        Tracks = [.. tracks];
        Calls = [.. (calls ?? []).OrderBy(c => c.At)];
    }

    public float Seconds { get; }
    public float FrameRate { get; }
    public bool Loops { get; }

    internal Track[] Tracks { get; }
    internal ClipCall[] Calls { get; }
}

/// <summary>Calls an operation of the components on the animated object when the clip passes a moment.</summary>
public sealed record ClipCall(float At, string Operation, object? Value = null)
{
    /// <summary>A shared clip can't know who will be called, so its value stays text until then.</summary>
    internal object? ValueFor(Callable operation)
        => operation.Argument is { } type && Value is string text && Values.TryParse(type, text, out object? value) ? value : Value;
}

/// <summary>A key of a track; an ease leads to the next key, or the slopes do where they are numbers.</summary>
public readonly record struct TrackKey(float Time, Vector4 Value, Vector4 In, Vector4 Out)
{
    public TrackKey(float time, Vector4 value) : this(time, value, new Vector4(float.NaN), new Vector4(float.NaN))
    {
    }
}

/// <summary>
/// The changes of one member of one object: "Image.colour" of "background". The object is named from the animated one, by one
/// name or a path; "active" is the object's own flag.
/// </summary>
public abstract class Track(string? on, string field)
{
    public string? On { get; } = on;
    public string Field { get; } = field;

    /// <summary>Finds what the track writes below an object; null with a reason when it isn't there.</summary>
    internal BoundTrack? Bind(SceneObject root, out string? problem)
    {
        problem = null;
        var target = string.IsNullOrEmpty(On) ? root : Find(root.Transform, On);
        if (target == null)
        {
            problem = $"there is no '{On}' below '{root.Name}'";
            return null;
        }
        if (Field == "active")
            return BindActive(target);
        if (MemberOn(target, out var component) is not { } member)
        {
            problem = $"'{target.Name}' has no {Field}";
            return null;
        }
        var bound = BindMember(component!, member);
        if (bound == null)
            problem = $"{Field} is a {member.Type.Name}, which this track can't write";
        return bound;
    }

    /// <summary>What the track changes; null when there is no such object.</summary>
    internal SceneObject? FindTarget(SceneObject root) => string.IsNullOrEmpty(On) ? root : Find(root.Transform, On);

    /// <summary>What the track writes, as far as the template tells.</summary>
    internal Member? FindMember(SceneObject root, out string? problem)
    {
        var target = FindTarget(root);
        var member = target == null ? null : MemberOn(target, out _);
        problem = target == null ? $"there is no '{On}' below '{root.Name}'" : member == null ? $"'{target.Name}' has no {Field}" : null;
        return member;
    }

    private Member? MemberOn(SceneObject target, out Component? owner)
    {
        int dot = Field.IndexOf('.');
        foreach (var component in target.Components)
        {
            owner = component;
            if (!component.Doomed && (dot <= 0 || component.Record!.IsNamed(Field.AsSpan(0, dot))) && component.Record!.Member(Field[(dot + 1)..]) is { } member)
                return member;
        }
        owner = null;
        return null;
    }

    private protected abstract BoundTrack? BindMember(Component target, Member member);

    private protected virtual BoundTrack? BindActive(SceneObject target) => null;

    private static SceneObject? Find(Transform root, string path)
    {
        var at = root;
        foreach (string name in path.Split('/'))
        {
            if (FindBelow(at, name) is not { } found)
                return null;
            at = found;
        }
        return at.SceneObject;
    }

    private static Transform? FindBelow(Transform above, string name)
    {
        for (int i = 0; i < above.Count; i++)
        {
            if (above[i].Name == name)
                return above[i];
        }
        for (int i = 0; i < above.Count; i++)
        {
            if (FindBelow(above[i], name) is { } found)
                return found;
        }
        return null;
    }
}

/// <summary>A track of numbers: also vectors, colours and flags.</summary>
public sealed class NumberTrack(string? on, string field, IEnumerable<TrackKey> keys, Ease ease = Ease.Linear) : Track(on, field)
{
    private readonly TrackKey[] m_keys = [.. keys.OrderBy(k => k.Time)];

    internal Vector4 At(float time)
    {
        var keys = m_keys;
        if (keys.Length == 0)
            return default;
        if (time <= keys[0].Time)
            return keys[0].Value;
        int next = 1;
        while (next < keys.Length && keys[next].Time <= time)
            next++;
        if (next == keys.Length)
            return keys[^1].Value;
        ref readonly var a = ref keys[next - 1];
        ref readonly var b = ref keys[next];
        float span = b.Time - a.Time, s = (time - a.Time) / span;
        if (float.IsNaN(a.Out.X) || float.IsNaN(b.In.X))
            return a.Value + (b.Value - a.Value) * ease.At(s);
        float s2 = s * s, s3 = s2 * s;
        return (2 * s3 - 3 * s2 + 1) * a.Value + (s3 - 2 * s2 + s) * span * a.Out + (3 * s2 - 2 * s3) * b.Value + (s3 - s2) * span * b.In;
    }

    /// <summary>Flags and whole numbers don't blend: the last key holds.</summary>
    internal Vector4 Last(float time)
    {
        int last = 0;
        while (last + 1 < m_keys.Length && m_keys[last + 1].Time <= time)
            last++;
        return m_keys.Length > 0 ? m_keys[last].Value : default;
    }

    private protected override BoundTrack? BindMember(Component target, Member member) => member switch
    {
        Member<float> m => new Smooth<float>(this, target, m, static v => v.X, static v => new(v)),
        Member<Vector2> m => new Smooth<Vector2>(this, target, m, static v => new(v.X, v.Y), static v => new(v, 0, 0)),
        Member<Vector3> m => new Smooth<Vector3>(this, target, m, static v => new(v.X, v.Y, v.Z), static v => new(v, 0)),
        Member<Vector4> m => new Smooth<Vector4>(this, target, m, static v => v, static v => v),
        Member<Colour> m => new Smooth<Colour>(this, target, m, Colour.From, static v => v.ToVector()),
        Member<bool> m => new Stepped(this, target, v => m.Set(target, v.X >= 0.5f)),
        Member<int> m => new Stepped(this, target, v => m.Set(target, (int)v.X)),
        _ => null,
    };

    private protected override BoundTrack? BindActive(SceneObject target) => new Stepped(this, null, v => target.Active = v.X >= 0.5f);

    private sealed class Smooth<T>(NumberTrack track, Component target, Member<T> member, Func<Vector4, T> to, Func<T, Vector4> from) : BoundTrack(target)
    {
        internal override void Write(float time, float weight)
        {
            var value = track.At(time);
            if (weight < 1)
                value = Vector4.Lerp(from(member.Get(Target!)), value, weight);
            member.Set(Target!, to(value));
        }
    }

    private sealed class Stepped(NumberTrack track, Component? target, Action<Vector4> write) : BoundTrack(target)
    {
        internal override void Write(float time, float weight) => write(track.Last(time));
    }
}

/// <summary>A track of pictures, texts or other things that change at once.</summary>
public sealed class ObjectTrack(string? on, string field, IEnumerable<(float Time, object? Value)> keys) : Track(on, field)
{
    private readonly (float Time, object? Value)[] m_keys = [.. keys.OrderBy(k => k.Time)];

    private protected override BoundTrack? BindMember(Component target, Member member) => new Bound(m_keys, target, member);

    private sealed class Bound((float Time, object? Value)[] keys, Component target, Member member) : BoundTrack(target)
    {
        private int m_last = -1;

        internal override void Write(float time, float weight)
        {
            int last = 0;
            while (last + 1 < keys.Length && keys[last + 1].Time <= time)
                last++;
            if (last == m_last || keys.Length == 0)
                return;
            m_last = last;
            member.Write(Target!, keys[last].Value);
        }

        internal override void Restart() => m_last = -1;
    }
}

/// <summary>A track that has found its member.</summary>
internal abstract class BoundTrack(Component? target)
{
    /// <summary>Null where an object's own flag is written.</summary>
    internal Component? Target { get; } = target;

    /// <summary>Writes the value of a moment, mixed with what stands there where the weight is below 1.</summary>
    internal abstract void Write(float time, float weight);

    internal virtual void Restart()
    {
    }
}
