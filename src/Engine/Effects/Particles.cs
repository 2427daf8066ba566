using System.Runtime.InteropServices;

namespace Engine;

/// <summary>
/// Throws out small pictures that live for a while. Ranges are the least and the most; one is chosen for each particle.
/// </summary>
public sealed partial class Particles : Renderer
{
    /// <summary>Jumping ahead goes in steps of this length, like frames.</summary>
    private const float STEP = 1 / 30f;

    private static readonly List<Particles> s_working = [];

    private readonly List<Particle> m_live = [];
    private float m_due;
    private bool m_paused;

    [Authored]
    public List<Sprite> Sprites { get; set; } = [];

    /// <summary>Begins by itself when enabled.</summary>
    [Authored]
    public bool PlayOnEnable { get; set; } = true;

    [Authored]
    public bool Loop { get; set; }

    /// <summary>The length of a round, after which it ends or begins again.</summary>
    [Authored]
    public float Seconds { get; set; } = 1;

    [Authored]
    public float Delay { get; set; }

    /// <summary>Multiplies the delay.</summary>
    public float DelayFactor { get; set; } = 1;

    /// <summary>How fast its time runs.</summary>
    [Authored]
    public float Speed { get; set; } = 1;

    /// <summary>The most particles at once.</summary>
    [Authored]
    public int Limit { get; set; } = 1000;

    /// <summary>Particles a second.</summary>
    [Authored]
    public float Rate { get; set; }

    [Authored]
    public List<Burst> Bursts { get; set; } = [];

    [Authored]
    public EmitterShape Shape { get; set; }

    /// <summary>The radii of a circle, or the sides of a box.</summary>
    [Authored]
    public Vector2 ShapeSize { get; set; } = new(1);

    /// <summary>Degrees to both sides of straight up.</summary>
    [Authored]
    public float Spread { get; set; } = 20;

    [Authored]
    public Vector2 Life { get; set; } = new(1);

    [Authored]
    public Vector2 StartSpeed { get; set; } = new(1);

    [Authored]
    public Vector2 Size { get; set; } = new(0.3f);

    /// <summary>Degrees about each axis; z is what is seen.</summary>
    [Authored]
    public Vector3 StartTurn { get; set; }

    /// <summary>Turned this much more or less at the start.</summary>
    [Authored]
    public float TurnSpread { get; set; }

    /// <summary>Degrees a second.</summary>
    [Authored]
    public Vector2 Spin { get; set; }

    [Authored]
    public Colour StartColour { get; set; } = Colour.White;

    /// <summary>Units a second, each second.</summary>
    [Authored]
    public Vector3 Force { get; set; }

    /// <summary>The share of its speed that a particle loses in a second.</summary>
    [Authored]
    public float Drag { get; set; }

    /// <summary>Multiplies the size, from 0 at the start of a life to 1 at its end.</summary>
    [Authored]
    public Curve? SizeOverLife { get; set; }

    [Authored]
    public Curve? AlphaOverLife { get; set; }

    /// <summary>Colours at even distances over a life.</summary>
    [Authored]
    public List<Colour> ColoursOverLife { get; set; } = [];

    /// <summary>Whether particles move along with the object; else they stay where they were thrown.</summary>
    [Authored]
    public bool Local { get; set; }

    /// <summary>A floor: a particle that falls below this object, as it is turned, ends there.</summary>
    [Authored]
    public Transform? Plane { get; set; }

    /// <summary>Began and was neither stopped nor paused.</summary>
    public bool Playing => Emitting && !m_paused;

    /// <summary>Its round still runs.</summary>
    public bool Emitting { get; private set; }

    /// <summary>Seconds in the round; begins again with each.</summary>
    public float Time { get; private set; }

    public int Count => m_live.Count;

    public override Bounds Bounds
    {
        get
        {
            var box = new Bounds(Transform.Position, default);
            foreach (ref readonly var particle in CollectionsMarshal.AsSpan(m_live))
                box = box.With(Local ? Transform.ToWorld(particle.Position) : particle.Position);
            return box;
        }
    }

    public void Play(bool below = true) => Each(below, static p => p.Begin());

    public void Pause(bool below = true) => Each(below, static p => p.m_paused = true);

    /// <summary>Throws out no more; what lives lives on.</summary>
    public void Stop(bool below = true) => Each(below, static p => p.Emitting = false);

    /// <summary>Throws out more, or still has live ones.</summary>
    public bool Alive(bool below = true)
    {
        if (!below)
            return Emitting || m_live.Count > 0;
        var all = new List<Particles>();
        SceneObject.AllBelow(all);
        return all.Exists(static p => p.Alive(below: false));
    }

    /// <summary>Jumps ahead inside the call, and stays there until played.</summary>
    public void Simulate(float seconds, bool below, bool restart) => Each(below, p =>
    {
        if (restart)
        {
            p.m_live.Clear();
            p.Begin();
        }
        for (float left = seconds; left > 0; left -= STEP)
            p.Step(Math.Min(left, STEP));
        p.m_paused = true;
    });

    /// <summary>Copies out the live particles; answers how many.</summary>
    public int Read(Span<Particle> into)
    {
        int count = Math.Min(into.Length, m_live.Count);
        CollectionsMarshal.AsSpan(m_live)[..count].CopyTo(into);
        return count;
    }

    /// <summary>Takes these instead of the live ones.</summary>
    public void Write(ReadOnlySpan<Particle> from)
    {
        m_live.Clear();
        m_live.AddRange(from);
    }

    internal static void Reset() => s_working.Clear();

    internal static void StepAll()
    {
        foreach (var particles in s_working)
        {
            if (!particles.m_paused)
                particles.Step(Clock.Delta);
        }
    }

    protected internal override void WhenEnabled()
    {
        base.WhenEnabled();
        s_working.Add(this);
        if (PlayOnEnable)
            Begin();
    }

    protected internal override void WhenDisabled()
    {
        base.WhenDisabled();
        s_working.Remove(this);
        m_live.Clear();
        Emitting = false;
    }

    private protected override void Draw(DrawList into)
    {
        if (m_live.Count == 0)
            return;
        var toWorld = Local ? Transform.LocalToWorld : Matrix4x4.Identity;
        foreach (ref readonly var particle in CollectionsMarshal.AsSpan(m_live))
        {
            var sprite = Sprites.Count > 0 ? Sprites[particle.Picture % Sprites.Count] : null;
            float age = particle.StartLife > 0 ? 1 - particle.Life / particle.StartLife : 1;
            float size = particle.Size * (SizeOverLife?.At(age) ?? 1) / 2;
            var (sin, cos) = MathF.SinCos((particle.Turn + StartTurn.Z) * MathF.PI / 180);
            var x = Vector3.TransformNormal(new(cos * size, sin * size, 0), toWorld);
            var y = Vector3.TransformNormal(new(-sin * size, cos * size, 0), toWorld);
            Quads.Add(into, Used, TextureParameter ?? sprite?.Texture ?? Texture.White, Values, Vector3.Transform(particle.Position, toWorld), x, y,
                sprite?.UvMin ?? Vector2.Zero, sprite?.UvMax ?? Vector2.One, ColourOf(particle, age), TintParameter, Clip);
        }
    }

    private Colour ColourOf(in Particle particle, float age)
    {
        Colour colour = particle.StartColour;
        colour *= ColourParameter;
        if (ColoursOverLife.Count > 0)
        {
            float at = Math.Clamp(age, 0, 1) * (ColoursOverLife.Count - 1);
            int first = Math.Min((int)at, ColoursOverLife.Count - 1);
            colour *= Colour.Lerp(ColoursOverLife[first], ColoursOverLife[Math.Min(first + 1, ColoursOverLife.Count - 1)], at - first);
        }
        return AlphaOverLife == null ? colour : colour.WithAlpha(colour.A * AlphaOverLife.At(age));
    }

    private void Each(bool below, Action<Particles> what)
    {
        if (!below)
        {
            what(this);
            return;
        }
        var all = new List<Particles>();
        SceneObject.AllBelow(all, inactive: true);
        all.ForEach(what);
    }

    private void Begin()
    {
        if (m_paused && Emitting)
        {
            m_paused = false;
            return;
        }
        m_paused = false;
        Emitting = true;
        Time = -Math.Max(Delay * DelayFactor, 1e-6f); // below 0, so that what belongs to the start is not yet past
        m_due = 0;
    }

    private void Step(float seconds)
    {
        seconds *= Speed;
        Move(seconds);
        if (!Emitting || seconds <= 0)
            return;
        float before = Time;
        Time += seconds;
        if (Time < 0)
            return;
        Emit(before, Math.Min(Time, Seconds));
        if (Time < Seconds)
            return;
        Emitting = Loop && Seconds > 0;
        if (!Emitting)
            return;
        Time %= Seconds;
        Emit(float.NegativeInfinity, Time);
    }

    /// <summary>Throws out what a stretch of the round asks for; its first moment belongs to the stretch before.</summary>
    private void Emit(float after, float until)
    {
        foreach (var burst in Bursts)
        {
            if (burst.At <= until && (burst.At > after || after < 0))
                Throw(Chance.Between((int)burst.Count.X, (int)burst.Count.Y + 1));
        }
        m_due += Rate * (until - Math.Max(after, 0));
        int count = (int)m_due;
        m_due -= count;
        Throw(count);
    }

    private void Throw(int count)
    {
        for (; count > 0 && m_live.Count < Limit; count--)
        {
            var (place, way) = Start();
            float life = Between(Life), speed = Between(StartSpeed);
            m_live.Add(new Particle
            {
                Position = Local ? place : Transform.ToWorld(place),
                Velocity = (Local ? way : Vector3.Transform(way, Transform.Rotation)) * speed,
                StartColour = StartColour,
                Life = life,
                StartLife = life,
                Size = Between(Size),
                Turn = Chance.Between(-TurnSpread, TurnSpread),
                Spin = Between(Spin),
                Picture = Chance.Between(0, Math.Max(1, Sprites.Count)),
            });
        }
    }

    private (Vector3 Place, Vector3 Way) Start()
    {
        if (Shape is EmitterShape.Circle or EmitterShape.Ring)
        {
            var (sin, cos) = MathF.SinCos(Chance.Between(0, MathF.Tau));
            float reach = Shape == EmitterShape.Ring ? 1 : MathF.Sqrt(Chance.Value);
            return (new(cos * ShapeSize.X * reach, sin * ShapeSize.Y * reach, 0), new(cos, sin, 0));
        }
        var (side, up) = MathF.SinCos(Chance.Between(-Spread, Spread) * MathF.PI / 180);
        var place = Shape == EmitterShape.Box
            ? new Vector3(Chance.Between(-0.5f, 0.5f) * ShapeSize.X, Chance.Between(-0.5f, 0.5f) * ShapeSize.Y, 0)
            : default;
        return (place, new(side, up, 0));
    }

    private void Move(float seconds)
    {
        var live = CollectionsMarshal.AsSpan(m_live);
        float kept = MathF.Max(0, 1 - Drag * seconds);
        var (floor, up) = Plane == null ? default : (Plane.Position, Plane.Up);
        int alive = 0;
        for (int i = 0; i < live.Length; i++)
        {
            var particle = live[i];
            particle.Life -= seconds;
            particle.Velocity = (particle.Velocity + Force * seconds) * kept;
            particle.Position += particle.Velocity * seconds;
            particle.Turn += particle.Spin * seconds;
            if (particle.Life > 0 && (Plane == null || Vector3.Dot(particle.Position - floor, up) >= 0))
                live[alive++] = particle;
        }
        m_live.RemoveRange(alive, live.Length - alive);
    }

    private static float Between(Vector2 range) => Chance.Between(range.X, range.Y);
}
