/*
 * Turns objects and lets rectangles swing by writing their rotation frame by frame. RotateObject
 * takes its starting angles once at the start, and each frame then goes to one of three ways of
 * turning. OscillateObject gathers its rectangles at the start and moves them in a coroutine that
 * ends by itself, of which one runs at a time. OscillateEvent only passes a call on to the
 * oscillating objects it finds at that moment.
 */
namespace Corvane.ZEP.Screens.Animations;

/// <summary>Turns its object: evenly, to and fro, or step by step.</summary>
public sealed partial class RotateObject : Component
{
    public enum RotationType
    {
        simpleRotation = 0,
        sinusRotation = 1,
        incrementRotation = 2,
    }

    public enum Space
    {
        World = 0,
        Self = 1,
    }

    [Authored]
    private RotationType m_rotationTypes;

    [Authored]
    private Space m_space;

    [Authored]
    private bool m_resetRotationOnEnable;

    /// <summary>Degrees a second, or a step.</summary>
    [Authored]
    private Vector3 m_rotationVector;

    [Authored]
    private Vector3 m_sinRotSpeed;

    [Authored]
    private Vector3 m_sinRotAmplitude;

    [Authored]
    private Vector3 m_sinRotPhase;

    [Authored]
    private Curve m_incrementCurve = new(new CurveKey(0, 0), new CurveKey(1, 1));

    [Authored]
    private float m_incrementSpeed = 1;

    [Authored]
    private float m_incrementPhase;

    private Vector3 m_prevIncrementRotation, m_nextIncrementRotation, m_initialRotation;
    private float m_timer;

    protected override void WhenStarted()
    {
        m_initialRotation = m_space == Space.Self ? Transform.LocalEuler : Transform.Euler;
        m_prevIncrementRotation = m_initialRotation;
        m_nextIncrementRotation = m_initialRotation + m_rotationVector;
        // A phase of 0.5 starts the first step halfway along the curve; later steps start at 0.
        m_timer = m_incrementPhase;
    }

    /// <summary>The first time comes before the start, when the object is set upright.</summary>
    protected override void WhenEnabled()
    {
        if (m_resetRotationOnEnable)
            Transform.Euler = m_initialRotation;
    }

    protected override void EachFrame()
    {
        switch (m_rotationTypes)
        {
            case RotationType.simpleRotation:
                // Scaled by the frame's time: 90 degrees a second at 0.02 seconds a frame gives
                // 1.8 degrees.
                Turn(Angles.FromEuler(m_rotationVector * Clock.Delta));
                break;
            case RotationType.sinusRotation:
                Swing((float)Clock.Now);
                break;
            case RotationType.incrementRotation:
                Step();
                break;
        }
    }

    private void Turn(Quaternion by)
    {
        // The order of the factors picks the axes: the turn on the right goes about the object's
        // own axes, on the left about the world's. The result feeds the next frame, so it is
        // normalized to keep rounding errors from growing.
        if (m_space == Space.Self)
            Transform.LocalRotation = Quaternion.Normalize(Transform.LocalRotation * by);
        else
            Transform.Rotation = Quaternion.Normalize(by * Transform.Rotation);
    }

    private void Swing(float time)
    {
        // Worked out from the clock rather than added up, so it doesn't drift, and objects with
        // equal speed and phase swing together whenever they began. The sine takes radians, while
        // start and amplitude are degrees: 10 with an amplitude of 30 swings between -20 and 40.
        var at = m_sinRotSpeed * time + m_sinRotPhase;
        var angles = (m_initialRotation + m_sinRotAmplitude * new Vector3(MathF.Sin(at.X), MathF.Sin(at.Y), MathF.Sin(at.Z))) * (MathF.PI / 180);
        Transform.Rotation = Quaternion.CreateFromAxisAngle(Vector3.UnitX, angles.X) * Quaternion.CreateFromAxisAngle(Vector3.UnitY, angles.Y)
            * Quaternion.CreateFromAxisAngle(Vector3.UnitZ, angles.Z);
    }

    private void Step()
    {
        m_timer += Clock.Delta * m_incrementSpeed;
        // Clamped, so a curve that overshoots can't turn the object past either end of the step.
        float done = Math.Clamp(m_incrementCurve.At(m_timer), 0, 1);
        var angles = m_prevIncrementRotation + (m_nextIncrementRotation - m_prevIncrementRotation) * done;
        if (m_space == Space.Self)
            Transform.LocalEuler = angles;
        else
            Transform.Euler = angles;
        // Tested after the angles are written, so the frame that passes 1 still shows the end of
        // its step before the next is set up. With 90 degrees a step the ends go 0, 90, 180 and on
        // past 360, without wrapping.
        if (m_timer <= 1)
            return;
        m_prevIncrementRotation = m_nextIncrementRotation;
        m_nextIncrementRotation += m_rotationVector;
        m_timer = 0;
    }
}

/// <summary>Lets rectangles swing for a while, each at a speed of its own.</summary>
public sealed partial class OscillateObject : Component
{
    private readonly List<RectTransform> m_transforms = [];

    /// <summary>How far they swing, from the start to the end.</summary>
    [Authored]
    private Curve m_evolution = new(new CurveKey(0, 1), new CurveKey(1, 0));

    [Authored]
    private float m_duration = 1;

    [Authored]
    private float m_speed = 10;

    /// <summary>The least and the most that a rectangle's speed is multiplied by.</summary>
    [Authored]
    private Vector2 m_speedRandom = Vector2.One;

    /// <summary>Degrees.</summary>
    [Authored]
    private float m_amplitute = 10;

    /// <summary>How much later each swings than the one before.</summary>
    [Authored]
    private float m_dephasage;

    [Authored]
    private bool m_onlyChildren = true;

    private float[] m_speeds = [];

    [Callable]
    public void StartOscillate()
    {
        // A second call starts the swing afresh; otherwise two coroutines would write to the same
        // rectangles.
        StopAll();
        Run(Oscillate());
    }

    [Callable]
    public void Reset()
    {
        StopAll();
        foreach (var rectangle in m_transforms)
        {
            if (rectangle != null)
                rectangle.Rotation = Quaternion.Identity;
        }
    }

    protected override void WhenStarted()
    {
        SceneObject.AllBelow(m_transforms);
        // The search also returns the object's own rectangle, which would swing the children along
        // with it.
        if (m_onlyChildren)
            m_transforms.RemoveAll(r => r == Transform);
    }

    private IEnumerator Oscillate()
    {
        m_speeds = [.. m_transforms.Select(_ => Chance.Between(m_speedRandom.X, m_speedRandom.Y))];
        float phase = 0;
        // The step is taken inside the body, so the last pass has t at 1 or more and applies the
        // curve's end, which by default brings the rectangles to rest. A duration of 2 at 0.02
        // seconds a frame adds 0.01 each time; a duration of 0 or less makes a single pass.
        for (float t = 0; t < 1;)
        {
            t = m_duration > 0 ? t + Clock.Delta / m_duration : 1;
            phase += Clock.Delta * m_speed;
            float reach = m_evolution.At(t) * m_amplitute;
            for (int i = 0; i < m_speeds.Length; i++)
            {
                // Sets the whole rotation, so an earlier tilt is lost. Halfway through, a curve
                // value of 0.5 and an amplitude of 10 give at most 5 degrees to each side.
                if (m_transforms[i] != null)
                    m_transforms[i].Euler = new(0, 0, reach * MathF.Sin(phase * m_speeds[i] + m_dephasage * i));
            }
            yield return null;
        }
    }
}

/// <summary>Starts all swinging at and below its object; for clips and buttons.</summary>
public sealed partial class OscillateEvent : Component
{
    [Callable]
    public void StartOscillate()
    {
        var all = new List<OscillateObject>();
        SceneObject.AllBelow(all);
        foreach (var oscillating in all)
            oscillating.StartOscillate();
    }
}
