/*
 * Fills an effect with copies of its templates and lets single pieces wait for their moment.
 * VortexInstancer emits from a routine and gives each copy a root of its own, whose
 * VortexInstanceBehaviour then whirls it without the instancer; InRangeInstancer counts the time
 * itself in each frame and leaves its copies where they were put. ArrowsSpawn fills its grid just
 * once, when it starts. ArrowImpact and FX_FlecheImmolation_Arrow freeze their animator at speed 0
 * and let it go after a delay. FXSettings and WobbertWoolum act only when enabled or called.
 */
using Corvane.ZEP.Screens.Animations;
using Corvane.ZEP.Sounds;

namespace Corvane.ZEP.Fights.Effects;

// What makes many copies of a template. Ranges are the least and the most; one value of them is chosen for each copy.

/// <summary>Copies that whirl round and up about an axis.</summary>
public sealed partial class VortexInstancer : Component
{
    [Authored] private List<SceneObject> m_instance = [];
    /// <summary>
    /// The duration counts from the end of the delay, not from the enabling.
    /// </summary>
    [Authored] private float m_duration, m_startDelay;

    /// <summary>Sets of copies a second.</summary>
    [Authored] private float m_emissionRate;
    [Authored] private Vector2 m_lifetime = Vector2.One;
    [Authored] private bool m_checkParticleSystemAlive;
    [Authored] private Vector2 m_size = Vector2.One;
    [Authored] private Curve m_sizeCurve = new(new CurveKey(0, 1));

    /// <summary>In degrees.</summary>
    [Authored] private Vector2 m_initialRotation;
    [Authored] private Vector2 m_vortexRadius;
    [Authored] private Curve m_vortexRadiusCurve = new(new CurveKey(0, 1));

    /// <summary>Degrees a frame.</summary>
    [Authored] private Vector2 m_rotationSpeed;
    [Authored] private Curve m_rotationSpeedCurve = new(new CurveKey(0, 1));
    [Authored] private Vector2 m_rotationAxisTilt, m_vortexCenterRandomOffset;

    /// <summary>Upwards, a frame.</summary>
    [Authored] private Vector2 m_linearSpeed;
    [Authored] private Curve m_linearSpeedCurve = new(new CurveKey(0, 1));

    private Routine m_emitting;

    /// <summary>
    /// Emit divides by the rate, so a rate of 0 must not get past this test.
    /// </summary>
    protected override void WhenEnabled()
    {
        if (m_emissionRate > 0 && m_instance.Count > 0 && !m_emitting.Running)
            m_emitting = Run(Emit());
    }

    /// <summary>
    /// Only the making ends here. Copies already made have their own components and lifetime.
    /// </summary>
    protected override void WhenDisabled() => m_emitting.Stop();

    private IEnumerator Emit()
    {
        // With delay 1, duration 2 and rate 4 the end lies 3 seconds ahead. If the waits were
        // exact, sets would come at 1, 1.25 and so on up to 3.
        double end = Clock.Now + m_startDelay + m_duration;
        // The first wait is the delay, the later ones the gap between two sets. The end is tested
        // before the wait, so the last set may come at the end or a little after it.
        for (float wait = m_startDelay; Clock.Now < end; wait = 1 / m_emissionRate)
        {
            yield return Waitable.Seconds(wait);
            m_instance.ForEach(Make);
        }
    }

    /// <summary>
    /// The root stands on the axis and the copy is pushed out from it by the radius, so turning the
    /// root alone swings the copy round.
    /// </summary>
    private void Make(SceneObject template)
    {
        // Picked once for each copy. The speeds are handed on as ranges instead, and the arm picks
        // from them when it starts.
        float offset = m_vortexCenterRandomOffset.Pick(), radius = m_vortexRadius.Pick(), angle = m_initialRotation.Pick(), tilt = m_rotationAxisTilt.Pick(),
            size = m_size.Pick(), life = m_lifetime.Pick();
        var root = new SceneObject("VortexRoot");
        root.Transform.SetParent(Transform, keepWorld: false);
        root.Transform.LocalPosition = new(offset, 0, 0);
        // Remover and arm get the same life, so the arm's curves run from 0 to 1 over just that
        // time.
        var end = root.Add<AutomaticDestroy>();
        (end.Lifetime, end.CheckParticleSystems) = (life, m_checkParticleSystemAlive);
        var arm = root.Add<VortexInstanceBehaviour>();
        (arm.Lifetime, arm.Size, arm.SizeCurve, arm.VortexRadiusCurve) = (life, size, m_sizeCurve, m_vortexRadiusCurve);
        (arm.RotationSpeed, arm.RotationSpeedCurve, arm.LinearSpeed, arm.LinearSpeedCurve) = (m_rotationSpeed, m_rotationSpeedCurve, m_linearSpeed, m_linearSpeedCurve);
        var made = template.Copy(root.Transform);
        // This is a turn in the world, set while the root has no turn of its own. The root's tilt
        // and angle come last and carry the copy with them; set earlier, they would be lost from
        // the copy's direction.
        made.Transform.Euler = new(90, 0, 0);
        (made.Transform.LocalPosition, made.Transform.LocalScale) = (new(radius, 0, 0), new(size));
        arm.Instance = made;
        root.Transform.LocalEuler = new(tilt, angle, 0);
    }
}

/// <summary>One arm of such a whirl.</summary>
public sealed partial class VortexInstanceBehaviour : Component
{
    /// <summary>
    /// The timer is the share of the life that has passed, not seconds.
    /// </summary>
    private float m_timer, m_rotationSpeed, m_linearSpeed;

    public SceneObject? Instance { get; set; }
    public float Lifetime { get; set; } = 1;
    public float Size { get; set; } = 1;
    public Curve SizeCurve { get; set; } = new(new CurveKey(0, 1));
    public Curve VortexRadiusCurve { get; set; } = new(new CurveKey(0, 1));
    public Vector2 RotationSpeed { get; set; }
    public Curve RotationSpeedCurve { get; set; } = new(new CurveKey(0, 1));
    public Vector2 LinearSpeed { get; set; }
    public Curve LinearSpeedCurve { get; set; } = new(new CurveKey(0, 1));

    /// <summary>
    /// Make fills in the ranges after it has added the component, so they can be read at the start
    /// but not yet at the creation.
    /// </summary>
    protected override void WhenStarted() => (m_rotationSpeed, m_linearSpeed) = (RotationSpeed.Pick(), LinearSpeed.Pick());

    protected override void EachFrame()
    {
        // With a lifetime of 2, a frame of 0.02 seconds adds 0.01. The lifetime has to be above 0.
        m_timer += Clock.Delta / Lifetime;
        // No frame time enters here: a speed of 3 where the curve is 1 makes half a turn in 60
        // frames, however long they last.
        var turn = Quaternion.CreateFromAxisAngle(Vector3.UnitY, m_rotationSpeed * RotationSpeedCurve.At(m_timer) * MathF.PI / 180);
        // The turn is about the root's own Y, so its up direction stays as it was tilted and the
        // climb below follows the tilted axis.
        Transform.LocalRotation *= turn;
        Transform.Position += Transform.Up * (m_linearSpeed * LinearSpeedCurve.At(m_timer));
        // The root's scale draws the copy nearer and also shrinks it. With 0.5 here, a size curve
        // of 1 and a Size of 2, the copy is half as far out and 1 in size.
        Transform.LocalScale = new(VortexRadiusCurve.At(m_timer));
        if (Instance != null)
            Instance.Transform.LocalScale = new(SizeCurve.At(m_timer) * Size);
    }
}

/// <summary>Copies strewn over a rectangle, faster or slower as time goes by.</summary>
public sealed partial class InRangeInstancer : Component
{
    [Authored] private List<SceneObject> m_instance = [];

    /// <summary>To both sides, and to the front and the back.</summary>
    [Authored] private Vector2 m_instancingRangeXZ = new(10, 10);
    [Authored] private float m_duration = 1, m_startDelay;

    /// <summary>Sets of copies a second where the curve is 1.</summary>
    [Authored] private float m_emissionRateMultiplier = 1;
    [Authored] private Curve m_emissionRateCurve = new(new CurveKey(0, 1));
    [Authored] private Vector2 m_instanceScale = Vector2.One;
    [Authored] private bool m_matchParentOrientation;

    /// <summary>In degrees.</summary>
    [Authored] private Vector2 m_instanceYRotation;
    [Authored] private bool m_animationSpeedOverride;
    [Authored] private Vector2 m_animationSpeed = Vector2.One;

    private double m_startTime;
    private float m_timeElapsed, m_evolution;

    /// <summary>
    /// Each enabling begins the whole run anew.
    /// </summary>
    protected override void WhenEnabled() => (m_startTime, m_timeElapsed, m_evolution) = (Clock.Now, 0, 0);

    protected override void EachFrame()
    {
        // Once the run is over nothing more is made until the next enabling. The frame that
        // reaches 1 may still make a set.
        if (m_evolution >= 1)
            return;
        // With delay 1 and duration 4, this is 0.5 three seconds after the enabling.
        m_evolution = (float)(Clock.Now - m_startTime - m_startDelay) / m_duration;
        m_timeElapsed += Clock.Delta;
        float rate = m_emissionRateMultiplier * m_emissionRateCurve.At(m_evolution);
        // A rate of 4 asks for 0.25 seconds since the last set. The first test keeps the division
        // from a rate of 0; time goes on adding up meanwhile, so a set can come as soon as the
        // rate rises.
        if (rate <= 0 || 1 / rate > m_timeElapsed)
            return;
        // What was left over is dropped, so a frame makes one set at most.
        m_timeElapsed = 0;
        m_instance.ForEach(Make);
    }

    private void Make(SceneObject template)
    {
        var place = new Vector3(m_instancingRangeXZ.X, 0, m_instancingRangeXZ.Y).Around();
        var turned = new Vector3(0, m_instanceYRotation.Pick(), 0);
        float scale = m_instanceScale.Pick();
        var made = template.Copy(Transform);
        // A local turn follows this object's direction, a world turn ignores it. Place and scale
        // are local in both cases.
        if (m_matchParentOrientation)
            made.Transform.LocalEuler = turned;
        else
            made.Transform.Euler = turned;
        (made.Transform.LocalPosition, made.Transform.LocalScale) = (place, new(scale));
        // A template without the animator gets one here.
        if (m_animationSpeedOverride)
            made.GetOrAdd<RandomDelayAnimator>().Speed = m_animationSpeed;
    }
}

/// <summary>Arrows in a grid, none quite in its place.</summary>
public sealed partial class ArrowsSpawn : Component
{
    [Authored] private SceneObject? m_arrowPrefab;

    /// <summary>Copies in each part of the grid.</summary>
    [Authored] private int m_arrowsPerSubdivCount;

    /// <summary>To the sides and to the front, like the next two.</summary>
    [Authored] private Vector2 m_zone, m_randomPos;
    /// <summary>
    /// Both must be at least 1, as the zone is divided by them.
    /// </summary>
    [Authored] private int m_gridSubdivX = 1, m_gridSubdivY = 1;

    protected override void WhenStarted()
    {
        if (m_arrowPrefab == null)
            return;
        var part = m_zone / new Vector2(m_gridSubdivX, m_gridSubdivY);
        for (int i = 0; i < m_gridSubdivX * m_gridSubdivY; i++)
        {
            // The quotient is the column and the remainder the row. In a grid of 2 by 3, number 4
            // gives column 1 and row 1; with a zone of 4 by 6 its centre is (1, 0, 0), and that of
            // number 0 is (-1, 0, -2).
            var (x, y) = Math.DivRem(i, m_gridSubdivY);
            var centre = new Vector3(part.X * (x - (m_gridSubdivX - 1) / 2f), 0, part.Y * (y - (m_gridSubdivY - 1) / 2f));
            for (int arrow = 0; arrow < m_arrowsPerSubdivCount; arrow++)
                m_arrowPrefab.Copy(Transform).Transform.LocalPosition = centre + new Vector3(m_randomPos.X, 0, m_randomPos.Y).Around();
        }
    }
}

/// <summary>An arrow that comes down after a moment; where it strikes an effect is left.</summary>
public sealed partial class ArrowImpact : Component
{
    [Authored] private SceneObject? m_arrow;
    [Authored] private Particles? m_impact;
    [Authored] private Animator m_animator;

    /// <summary>In degrees.</summary>
    [Authored] private Vector3 m_randomizeRotation;

    /// <summary>The longest.</summary>
    [Authored] private float m_randomDelay;

    private bool m_animFinished;

    /// <summary>
    /// The animator is held at its first moment until Fall lets it go.
    /// </summary>
    protected override void WhenStarted()
    {
        Transform.Euler += m_randomizeRotation.Around();
        m_animator.Speed = 0;
        Run(Fall());
    }

    protected override void EachFrame()
    {
        // A time above 1 means the animation has been played through. It stays above 1 in later
        // frames, so the flag is what keeps the impact to one.
        if (m_animFinished || m_animator.State.Time <= 1)
            return;
        m_animFinished = true;
        if (m_arrow != null)
            m_arrow.Destroy();
        // Copied without a parent and put in place by its world position.
        if (m_impact != null)
            m_impact.Copy().Transform.Position = Transform.Position;
    }

    private IEnumerator Fall()
    {
        yield return Waitable.Seconds(Chance.Between(0, m_randomDelay));
        m_animator.Speed = 1;
    }
}

/// <summary>Keeps the arrow of a burning rain.</summary>
public sealed partial class FX_FlecheImmolation : Component
{
    [Authored] public FX_FlecheImmolation_Arrow? ArrowPrefab { get; private set; }
}

/// <summary>An arrow that isn't there before its time.</summary>
public sealed partial class FX_FlecheImmolation_Arrow : Component
{
    [Authored] private Animator m_animator;

    [Authored] public float Delay { get; set; }

    /// <summary>
    /// The children are switched off and not this object, which must stay active for its routine to
    /// go on.
    /// </summary>
    protected override void WhenEnabled()
    {
        SetChildren(false);
        m_animator.Speed = 0;
        Run(Appear());
    }

    private IEnumerator Appear()
    {
        yield return Waitable.Seconds(Delay);
        m_animator.Speed = 1;
        SetChildren(true);
    }

    private void SetChildren(bool active)
    {
        foreach (var child in Transform)
            child.SceneObject.Active = active;
    }
}

/// <summary>Turns an effect round for the other side, each time that it is enabled.</summary>
public sealed partial class FXSettings : Component
{
    public enum FlipType { flipX, rotateY }

    [Authored] private Transform? m_rootFX;
    [Authored] private FlipType m_flipType;

    /// <summary>
    /// Read only at the enabling, so it has to be set before that.
    /// </summary>
    [Authored] public bool FlipFX { private get; set; }

    protected override void WhenEnabled()
    {
        var root = m_rootFX == null ? Transform : m_rootFX;
        // This replaces the root's local turn, while the other way keeps its size and changes the
        // sign of X: a scale of (2, 2, 2) becomes (-2, 2, 2).
        if (FlipFX && m_flipType == FlipType.rotateY)
            root.LocalEuler = new(0, 180, 0);
        else if (FlipFX)
            root.LocalScale *= new Vector3(-1, 1, 1);
    }
}

/// <summary>A small figure that does its trick when told to.</summary>
public sealed partial class WobbertWoolum : Component
{
    [Authored] private Animator? m_animation;
    [Authored] private AudioEvent? m_audioEvent;

    /// <summary>
    /// While the trick still runs, or when it loops, a call does not restart it but plays the sound
    /// again.
    /// </summary>
    [Callable]
    public void Run()
    {
        // What has ended begins anew when it is switched on.
        if (m_animation != null && m_animation.State is { Time: >= 1, Loops: false })
            SceneObject.Active = false;
        SceneObject.Active = true;
        if (m_audioEvent != null)
            m_audioEvent.Play();
    }
}
