/*
 * Works on particle systems in three ways: by replaying or copying them at random places, by
 * passing on what an animation asks, and by rewriting single particles. Replays and copies run as
 * coroutines, which look again before each round whether the system still exists. The switches
 * that animations write are compared each frame with a remembered value, so only a change acts.
 * Steering reads the live particles into a buffer, lets the subclass alter each one, and writes
 * them back.
 */
namespace Corvane.ZEP.Screens.Animations;

// Components that start, stop, hurry and steer particles. Their settings come with their templates.

/// <summary>Plays one system several times, each time somewhere else.</summary>
public sealed partial class PlayParticlesSystemRandom : Component
{
    [Authored] private bool m_playOnEnable = true;
    [Authored] private int m_count;
    [Authored] private Particles? m_particleSystem;
    [Authored] private bool m_useRandomPosition = true;

    /// <summary>As far to both sides at most.</summary>
    [Authored] private Vector3 m_randomPosition;
    [Authored] private bool m_useRandomRotation = true;

    /// <summary>In degrees.</summary>
    [Authored] private Vector3 m_randomRotation;

    /// <summary>After each time: the least and the most, in seconds.</summary>
    [Authored] private Vector2 m_randomDelay;
    [Authored] private float m_delay;
    [Authored] private bool m_useRandomColors;
    [Authored] private List<Colour> m_randomColors = [];
    [Authored] private bool m_useRandomScales;
    [Authored] private Vector2 m_randomScales;

    /// <summary>
    /// The systems to be coloured, gathered only on enabling and only if random colours are on by
    /// then.
    /// </summary>
    private readonly List<Particles> m_particleSystems = [];

    /// <summary>Also while it plays: then both go on.</summary>
    [Callable] public void Play() => Run(Plays());

    /// <summary>What is thrown already lives on.</summary>
    [Callable] public void Stop() => StopAll();

    protected override void WhenEnabled()
    {
        if (m_particleSystem == null)
            return;
        // Stopped before the first round, so it doesn't go on throwing from its old place while
        // the delay runs.
        m_particleSystem.Stop();
        m_particleSystems.Clear();
        if (m_useRandomColors)
            m_particleSystem.SceneObject.AllBelow(m_particleSystems);
        if (m_playOnEnable)
            Play();
    }

    private IEnumerator Plays()
    {
        yield return Waitable.Seconds(m_delay);
        // The system can vanish during a wait, so it is tested before each round. A count of 0
        // plays nothing.
        for (int i = 0; i < m_count && m_particleSystem != null; i++)
        {
            var place = m_particleSystem.Transform;
            // The local values below are measured from this object from here on. Keeping the world
            // placement means that whatever isn't drawn at random stays as it was.
            place.SetParent(Transform, keepWorld: true);
            if (m_useRandomPosition)
                place.LocalPosition = Around(m_randomPosition);
            if (m_useRandomRotation)
                place.LocalEuler = Around(m_randomRotation);
            if (m_useRandomColors && m_randomColors.Count > 0)
            {
                // Drawn once a round for all gathered systems, so the parts of an effect match.
                var colour = m_randomColors[Chance.Between(0, m_randomColors.Count)];
                m_particleSystems.ForEach(p => p.StartColour = colour);
            }
            // One number for all three axes, so the proportions stay.
            if (m_useRandomScales)
                place.LocalScale = new(Chance.Between(m_randomScales.X, m_randomScales.Y));
            m_particleSystem.Play();
            yield return Waitable.Seconds(Chance.Between(m_randomDelay.X, m_randomDelay.Y));
        }
    }

    /// <summary>
    /// A reach of (2, 0, 1) gives X from -2 to 2, Y at 0 and Z from -1 to 1. Serves for places as
    /// well as for angles.
    /// </summary>
    internal static Vector3 Around(Vector3 reach)
        => new(Chance.Between(-reach.X, reach.X), Chance.Between(-reach.Y, reach.Y), Chance.Between(-reach.Z, reach.Z));
}

/// <summary>Lets the events of an animation play and stop particles by their place in its lists.</summary>
public sealed partial class PlayParticleAnimationEvent : Component
{
    [Authored] private List<Particles?> m_particleSystems = [];
    [Authored] private List<PlayParticlesSystemRandom?> m_playParticlesSystemRandom = [];

    [Callable] public void PlayParticleAnimationEvent_Play(int i) => Do(m_particleSystems, i, static p => p.Play());
    [Callable] public void PlayParticleAnimationEvent_Stop(int i) => Do(m_particleSystems, i, static p => p.Stop());
    [Callable] public void PlayParticleAnimationEvent_RandomPlay(int i) => Do(m_playParticlesSystemRandom, i, static p => p.Play());
    [Callable] public void PlayParticleAnimationEvent_RandomStop(int i) => Do(m_playParticlesSystemRandom, i, static p => p.Stop());
    [Callable] public void PlayParticleAnimationEvent_PlayAll() => All(m_particleSystems, static p => p.Play());
    [Callable] public void PlayParticleAnimationEvent_StopAll() => All(m_particleSystems, static p => p.Stop());
    [Callable] public void PlayParticleAnimationEvent_RandomPlayAll() => All(m_playParticlesSystemRandom, static p => p.Play());
    [Callable] public void PlayParticleAnimationEvent_RandomStopAll() => All(m_playParticlesSystemRandom, static p => p.Stop());

    /// <summary>
    /// Goes through Do, so empty places in the list are passed over.
    /// </summary>
    private static void All<T>(List<T?> list, Action<T> what) where T : Component
    {
        for (int i = 0; i < list.Count; i++)
            Do(list, i, what);
    }

    private static void Do<T>(List<T?> list, int i, Action<T> what) where T : Component
    {
        // The range is tested before the list is read, which would throw otherwise. An index of
        // -1, one equal to the count, or an empty place does nothing, so a clip may name more
        // places than a template fills.
        if (i >= 0 && i < list.Count && list[i] is var found && found != null)
            what(found);
    }
}

/// <summary>Plays its particles when an animation sets the switch, and stops them when it takes it back. The first change counts.</summary>
public sealed partial class PlayParticleSystemWithAnimation : Component
{
    private Particles? m_particleSystem;
    /// <summary>
    /// The value that the switch must have for the next action, not the last one seen. It begins as
    /// false: a switch that is off at first stops the particles and then waits for on. A switch
    /// that is on at first does nothing until it has been off once.
    /// </summary>
    private bool m_toggle;

    [Authored] public bool Play { get; set; }

    protected override void WhenStarted() => m_particleSystem = Get<Particles>();

    protected override void EachFrame()
    {
        if (m_particleSystem == null || Play != m_toggle)
            return;
        if (Play)
            m_particleSystem.Play();
        else
            m_particleSystem.Stop();
        // Waits for the opposite value next, so neither action repeats while the switch stays put.
        m_toggle = !Play;
    }
}

/// <summary>Pauses its particles while an animation says so.</summary>
public sealed partial class ParticlePause : Component
{
    private Particles? m_particleSystem;
    /// <summary>
    /// The last value acted on. It begins as false, so particles that aren't to be paused are left
    /// alone, and Play is called only to end a pause.
    /// </summary>
    private bool m_paused;

    [Authored] public bool Pause { get; set; }

    protected override void WhenStarted() => m_particleSystem = Get<Particles>();

    protected override void EachFrame()
    {
        if (m_particleSystem == null || Pause == m_paused)
            return;
        m_paused = Pause;
        if (Pause)
            m_particleSystem.Pause();
        else
            m_particleSystem.Play();
    }
}

public sealed partial class ParticlesPlaybackSpeed : Component
{
    [Authored] private bool m_withChildren;

    private readonly List<Particles> m_particleSystems = [];

    [Authored] public float TimeFactor { get; set; } = 1;

    /// <summary>
    /// Gathered once; systems added later keep their own speed.
    /// </summary>
    protected override void WhenStarted()
    {
        if (m_withChildren)
            SceneObject.AllBelow(m_particleSystems);
        else
            SceneObject.All(m_particleSystems);
    }

    protected override void EachFrame()
    {
        // Written each frame, so an animation can change the factor at any time, and a speed set
        // elsewhere doesn't last.
        foreach (var particles in m_particleSystems)
            particles.Speed = TimeFactor;
    }
}

/// <summary>Can jump to the end of its particles, when nobody wants to wait for them.</summary>
public sealed partial class ParticleTimeLine : Component
{
    [Authored] public bool DriveChildren { get; set; } = true;

    public Particles? ParticleSystem { get; private set; }

    [Callable]
    public void Complete()
    {
        // The restart counts from zero, so the whole length is asked for and not just what is
        // left: 3 seconds and a delay of 0.5 make 3.5, even if 2 have already passed. Does nothing
        // before the start or when the particles don't play.
        if (ParticleSystem != null && ParticleSystem.Playing)
            ParticleSystem.Simulate(ParticleSystem.Seconds + ParticleSystem.DelayFactor, DriveChildren, restart: true);
    }

    protected override void WhenStarted() => ParticleSystem = Get<Particles>();
}

/// <summary>Particles that are used again when they have died out.</summary>
public sealed class ParticleSystemPool(string name, Particles template) : ComponentPool<Particles>(name, template)
{
    public override Particles GetFreeItem(out bool reused)
    {
        // Nobody has to hand particles back: those that no longer play are taken in when the next
        // are asked for. It goes backwards, so that an entry leaving the list doesn't shift those
        // still to be looked at.
        for (int i = BusyList.Count - 1; i >= 0; i--)
        {
            if (BusyList[i] == null || !BusyList[i].Playing)
                ReleaseItem(BusyList[i]);
        }
        return base.GetFreeItem(out reused);
    }
}

/// <summary>Steers all live particles of a system, each frame.</summary>
public abstract partial class ParticleSteering : Component
{
    /// <summary>
    /// Kept between frames and only ever replaced by a larger one, to spare an allocation each
    /// frame. Past the count just read it may hold old particles, so only that first part is used.
    /// </summary>
    private Particle[] m_particles = [];

    protected void Steer(Particles system, Vector3 target)
    {
        if (m_particles.Length < system.Count)
            m_particles = new Particle[system.Count];
        int count = system.Read(m_particles);
        // Particles of a local system have their positions in its own space, so the target must be
        // brought there too before they are compared.
        if (system.Local)
            target = system.Transform.ToLocal(target);
        // By reference, so the changes land in the buffer that is written back. A particle without
        // a starting life counts as at its end, which avoids dividing by zero.
        foreach (ref var particle in m_particles.AsSpan(0, count))
            Steer(ref particle, target, particle.StartLife > 0 ? particle.Life / particle.StartLife : 0);
        system.Write(m_particles.AsSpan(0, count));
    }

    /// <param name="left">Of its life, from 1 to 0.</param>
    protected abstract void Steer(ref Particle particle, Vector3 target, float left);
}

/// <summary>Draws particles to a place, more or less strongly as they grow older.</summary>
public sealed partial class ParticleAttraction : ParticleSteering
{
    [Authored] private Curve m_speedCurve = new(new(0, 0), new(1, 1));
    [Authored] private float m_speed = 1;
    [Authored] private Transform? m_targetPosition;
    [Authored] private Vector3 m_offset;
    [Authored] private Particles? m_pSystem;

    protected override void EachFrame()
    {
        if (m_pSystem != null && m_targetPosition != null)
            Steer(m_pSystem, m_targetPosition.Position + m_offset);
    }

    /// <summary>
    /// The curve is read by age: with 0.75 of its life left, a particle takes the value at 0.25.
    /// That value blends its velocity towards one that grows with the distance, so 4 units away at
    /// a speed of 2 the aim is 8. At 0 the particle keeps its own course, at 1 it takes the aim
    /// whole.
    /// </summary>
    protected override void Steer(ref Particle particle, Vector3 target, float left)
        => particle.Velocity = Vector3.Lerp(particle.Velocity, m_speed * (target - particle.Position), Math.Clamp(m_speedCurve.At(1 - left), 0, 1));
}

/// <summary>Brings its particles to a place, such as the counter that they fill.</summary>
public sealed partial class MoveParticlesFromToPosition : ParticleSteering
{
    [Authored] private float m_speed = 1;

    /// <summary>Over what is left of a life.</summary>
    [Authored] private Curve m_speedCurve = new(new(0, 1), new(1, 0));

    /// <summary>They end there.</summary>
    [Authored] private bool m_setTargetAsCollisionTarget;

    private Particles? m_particleSystem;

    /// <summary>
    /// May be set or changed while particles fly; without a target they go their own way.
    /// </summary>
    [Authored] public Transform? TargetPosition { get; set; }
    [Authored] public bool KeepFxZ { get; set; }

    protected override void WhenStarted() => m_particleSystem = Get<Particles>();

    protected override void EachFrame()
    {
        if (m_particleSystem == null || TargetPosition == null)
            return;
        // Set again each frame, so it follows a change of target.
        if (m_setTargetAsCollisionTarget)
            m_particleSystem.Plane = TargetPosition;
        var target = TargetPosition.Position;
        // The depth is swapped in world space, before the target is turned into a local one, so
        // the particles head for this object's own Z.
        Steer(m_particleSystem, KeepFxZ ? target with { Z = Transform.Position.Z } : target);
    }

    /// <summary>
    /// The curve is read by what is left, not by age: a new particle takes the value at 1, by
    /// default 0, and stays; a dying one takes the value at 0, by default 1, and is at the target.
    /// A speed of 2 reaches the full pull as soon as the curve gives 0.5.
    /// </summary>
    protected override void Steer(ref Particle particle, Vector3 target, float left)
        => particle.Position = Vector3.Lerp(particle.Position, target, Math.Clamp(m_speedCurve.At(left) * m_speed, 0, 1));
}

/// <summary>Copies an effect several times around itself.</summary>
public sealed partial class InstantiateMultipleFXs : Component
{
    [Authored] private int m_particleSystemCount;
    [Authored] private Particles? m_particleSystem;

    /// <summary>As far to both sides at most; the second in degrees.</summary>
    [Authored] private Vector3 m_randomPosition, m_randomRotation;

    /// <summary>The least and the most, in seconds.</summary>
    [Authored] private Vector2 m_randomDelay;

    protected override void WhenStarted() => Run(Make());

    private IEnumerator Make()
    {
        for (int i = 0; i < m_particleSystemCount && m_particleSystem != null; i++)
        {
            // Each copy becomes a child of this object, so its random place and angles are
            // measured from here. The template itself isn't moved.
            var made = m_particleSystem.Copy(Transform).Transform;
            made.LocalPosition = PlayParticlesSystemRandom.Around(m_randomPosition);
            made.LocalEuler = PlayParticlesSystemRandom.Around(m_randomRotation);
            yield return Waitable.Seconds(Chance.Between(m_randomDelay.X, m_randomDelay.Y));
        }
    }
}
