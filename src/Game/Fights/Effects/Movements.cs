/*
 * Moves the pieces of effects by writing to their transforms. ParabolicMovement and
 * ProjectilMovement follow an arc through three points, the first in a routine and the second
 * frame by frame. FXMovePointToPoint hops through a list of points, while SplineFollower passes an
 * animation's time to a SplinePath, which keeps the curve and puts the follower on it. The
 * floating movements work out their place from the clock alone. WindTrail runs one streak at a
 * time, guarded by a flag, and waits for each to fade.
 */
using Corvane.ZEP.Fights.Model;

namespace Corvane.ZEP.Fights.Effects;

// How pieces of effects move. All settings come with their templates.

/// <summary>Flies in an arc from one place to another and is gone; also from god to god.</summary>
public sealed partial class ParabolicMovement : Component
{
    [Authored] private bool m_useGodAdTarget;

    /// <summary>Whose god it begins at.</summary>
    [Authored] private FightSide m_fightSide;

    /// <summary>
    /// The start and the end of the flight; the gods' avatars take their place when those are the
    /// target.
    /// </summary>
    [Authored] private Transform? m_trsf1, m_trsf2;
    [Authored] private Vector3 m_startPosOffset, m_midPosOffset, m_endPosOffset;
    [Authored] private float m_duration = 1;
    [Authored] private Curve m_curve = new(new(0, 0), new(1, 1));
    [Authored] private Curve m_scaleCurve = new(new CurveKey(0, 1));

    /// <summary>
    /// The size at the creation. A flight ends with the scale at 0, so a later one could not get it
    /// from the transform.
    /// </summary>
    private Vector3 m_scale;

    protected override void WhenCreated()
    {
        m_scale = Transform.LocalScale;
        var screen = ZepMain.FrontGameUI;
        // If there is no screen or fight, or the side is neither of the two, the transforms of the
        // template stay in use.
        if (!m_useGodAdTarget || screen == null || ZepMain.FightInfo is not { } fight || m_fightSide is not (FightSide.Allied or FightSide.Opponent))
            return;
        m_trsf1 = screen.GetAvatar(fight.GetFighter(m_fightSide).Index).Transform;
        m_trsf2 = screen.GetAvatar(fight.GetFighter(m_fightSide.Swap()).Index).Transform;
    }

    protected override void WhenEnabled() => Run(Fly());

    private IEnumerator Fly()
    {
        // Both ends are needed; without them the object stays as it is.
        if (m_trsf1 == null || m_trsf2 == null)
            yield break;
        // Taken once, so the arc doesn't follow an end that moves. A start at (8, 0, 0) and an end
        // at (2, 0, 0) give a middle of (3, 0, 0) plus its offset.
        var (start, end) = (m_trsf1.Position + m_startPosOffset, m_trsf2.Position + m_endPosOffset);
        // Half the way back, not its middle: templates are made for that.
        var middle = (start - end) * 0.5f + m_midPosOffset;
        // The time is a share of the flight: with a duration of 2, a frame of 0.02 seconds adds
        // 0.01. It stays below 1 here, so the end is set after the loop.
        for (float time = 0; time < 1; time += Clock.Delta / m_duration)
        {
            Transform.Position = Ranges.Arc(start, middle, end, m_curve.At(time));
            Transform.LocalScale = m_scale * m_scaleCurve.At(time);
            yield return Waitable.EndOfFrame;
        }
        // The target may have gone during the flight. Its present place is used, without the
        // offset.
        if (m_trsf2 != null)
            Transform.Position = m_trsf2.Position;
        // A scale of 0 hides the object but leaves it active.
        Transform.LocalScale = default;
    }
}

/// <summary>Flies an arc that is never quite the same, and leaves something where it ends.</summary>
public sealed partial class ProjectilMovement : Component
{
    /// <summary>Of the whole flight, in a second.</summary>
    [Authored] private float m_speed = 1;
    [Authored] private float m_delay;
    [Authored] private SceneObject? m_deathObject;
    [Authored] private Vector3 m_startPos, m_midPos, m_endPos;

    /// <summary>How far each may be off.</summary>
    [Authored] private Vector3 m_startPosRdm, m_midPosRdm, m_endPosRdm;

    private bool m_flying;
    /// <summary>
    /// The share of the flight, from 0 to 1.
    /// </summary>
    private float m_time;

    protected override void WhenStarted()
    {
        // Added once before the flight, so each copy has an arc of its own and keeps it.
        m_startPos += m_startPosRdm.Around();
        m_midPos += m_midPosRdm.Around();
        m_endPos += m_endPosRdm.Around();
        Run(Begin());
    }

    protected override void EachFrame()
    {
        if (!m_flying)
            return;
        // Placed before the time goes on, so the first frame shows the very start.
        Transform.LocalPosition = Ranges.Arc(m_startPos, m_midPos, m_endPos, m_time);
        m_time += Clock.Delta * m_speed;
        // With a speed of 2 this is passed after half a second. The object then rests where it was
        // last put, just short of the end or on it.
        if (m_time <= 1)
            return;
        m_flying = false;
        // Put under the same parent, because the end is given in the parent's space, like the
        // flight itself.
        if (m_deathObject != null)
            m_deathObject.Copy(Transform.Parent, keepWorld: true).Transform.LocalPosition = m_endPos;
    }

    private IEnumerator Begin()
    {
        yield return Waitable.Seconds(m_delay);
        m_flying = true;
    }
}

/// <summary>Hops from one point to the next, and lets the particles of each play.</summary>
public sealed partial class FXMovePointToPoint : Component
{
    [Authored] private List<Transform> m_points = [];

    /// <summary>How far each point may be off; neither the first nor the last is.</summary>
    [Authored] private List<Vector3> m_randomPositions = [];

    /// <summary>Of a hop, in a second.</summary>
    [Authored] private float m_speed = 1, m_rotSpeed = 1;
    [Authored] private Curve m_animationCurve = new(new(0, 0), new(1, 1)), m_rotAnimationCurve = new(new(0, 0), new(1, 1));
    [Authored] private bool m_disableOnEnd;

    private bool m_isMoving;
    /// <summary>
    /// The current point is the goal of the hop and the last point its beginning. They are equal
    /// before the first hop and at the end of the list.
    /// </summary>
    private int m_currentPoint, m_lastPoint;
    private float m_timer, m_rotTimer;

    protected override void WhenEnabled()
    {
        // Each enabling sets out from the first point again.
        if (m_points.Count > 0)
            (Transform.Position, Transform.Rotation) = (m_points[0].Position, m_points[0].Rotation);
        (m_isMoving, m_timer, m_rotTimer, m_currentPoint, m_lastPoint) = (false, 0, 0, 0, 0);
    }

    protected override void EachFrame()
    {
        if (m_points.Count == 0)
            return;
        if (!m_isMoving)
            BeginHop();
        // A speed of 2 makes a hop of half a second. The turn has its own timer, but only this one
        // decides when the hop is over.
        m_timer += Clock.Delta * m_speed;
        m_rotTimer += Clock.Delta * m_rotSpeed;
        // Read after BeginHop, which may just have changed both numbers.
        var (from, to) = (m_points[m_lastPoint], m_points[m_currentPoint]);
        Transform.Position = Vector3.Lerp(from.Position, to.Position, Math.Clamp(m_animationCurve.At(m_timer), 0, 1));
        Transform.Rotation = Quaternion.Lerp(from.Rotation, to.Rotation, Math.Clamp(m_rotAnimationCurve.At(m_rotTimer), 0, 1));
        if (m_timer <= 1)
            return;
        (m_isMoving, m_timer, m_rotTimer) = (false, 0, 0);
        // The particles are looked for at and below the point that was reached; the next frame
        // begins the next hop.
        var particles = to.SceneObject.Below<Particles>();
        if (particles != null)
            particles.Play();
    }

    private void BeginHop()
    {
        (m_lastPoint, m_isMoving) = (m_currentPoint, true);
        // With both numbers the same, the object stays on the last point. A list of one point
        // comes here at once.
        if (m_currentPoint == m_points.Count - 1)
        {
            if (m_disableOnEnd)
                SceneObject.Active = false;
            return;
        }
        m_currentPoint++;
        var next = m_points[m_currentPoint];
        // Offsets have the same numbers as the points: of 4 points only 1 and 2 use theirs, and a
        // short list leaves the rest exact. The point itself is moved, so its particles play at
        // the new place too.
        if (m_currentPoint < m_points.Count - 1 && m_currentPoint < m_randomPositions.Count)
            next.LocalPosition += m_randomPositions[m_currentPoint].Around();
        // Comes after the shift, so that the turn fits the way really taken.
        next.Rotation = Ranges.Along(next.Position - m_points[m_lastPoint].Position);
    }
}

/// <summary>A smooth way through its active children.</summary>
public sealed partial class SplinePath : Component
{
    /// <summary>
    /// The active children in order, the ends twice: A, B, C are kept as A, A, B, C, C. Section 0
    /// therefore lies between entries 1 and 2.
    /// </summary>
    private readonly List<Transform> m_transforms = [];
    private Spline? m_spline;

    /// <summary>Puts something on the way, turned and sized like the points beside it.</summary>
    public void Place(Transform what, float ratio)
    {
        // There is no way with too few points, and the thing is left where it is.
        if (m_spline == null)
            return;
        // With 2 sections a ratio of 0.75 gives 1.5: section 1 and a share of 0.5. A ratio of 1
        // gives 2, which is brought back to section 1 with a share of 1.
        float along = m_spline.Sections * ratio;
        int section = Math.Clamp((int)MathF.Floor(along), 0, m_spline.Sections - 1);
        float share = Math.Clamp(along - section, 0, 1);
        var (before, after) = (m_transforms[section + 1], m_transforms[section + 2]);
        what.Position = m_spline.At(ratio);
        what.Rotation = Quaternion.Lerp(before.Rotation, after.Rotation, share);
        what.LocalScale = Vector3.Lerp(before.LocalScale, after.LocalScale, share);
    }

    protected override void WhenEnabled() => Build();

    /// <summary>
    /// The spline holds positions from the moment of building, while turn and size are read from
    /// the children at each placing. A child that only moves doesn't change the curve until the
    /// next build.
    /// </summary>
    protected override void WhenChildrenChanged() => Build();

    private void Build()
    {
        m_transforms.Clear();
        for (int i = 0; i < Transform.Count; i++)
        {
            if (!Transform[i].SceneObject.Active)
                continue;
            m_transforms.Add(Transform[i]);
            // The way begins and ends on these.
            if (i == 0 || i == Transform.Count - 1)
                m_transforms.Add(Transform[i]);
        }
        // Two children that are both ends give A, A, B, B, the 4 entries that are the least for a
        // curve.
        m_spline = m_transforms.Count < 4 ? null : new([.. m_transforms.Select(t => t.Position)]);
    }
}

/// <summary>Goes along a way as an animation tells it.</summary>
public sealed partial class SplineFollower : Component
{
    [Authored] private SplinePath? m_spline;

    public float Ratio { get; private set; }

    [Callable]
    public void SetTime(float t)
    {
        // The ratio is kept as it came, only the placing is limited: 1.2 is kept as 1.2 but stands
        // at the end of the way.
        Ratio = t;
        if (m_spline != null)
            m_spline.Place(Transform, Math.Clamp(t, 0, 1));
    }
}

/// <summary>Bobs up and down.</summary>
public sealed partial class FloatingMovement : Component
{
    [Authored] private float m_amplitude, m_speed, m_phase;

    private Vector3 m_initPosition;

    /// <summary>
    /// The bobbing is always added to this place and never to the last one, so it can't drift.
    /// </summary>
    protected override void WhenStarted() => m_initPosition = Transform.LocalPosition;

    /// <summary>
    /// Driven by the common clock, so objects with equal speed and phase move together whenever
    /// they were started.
    /// </summary>
    protected override void EachFrame()
        => Transform.LocalPosition = m_initPosition + new Vector3(0, (float)Math.Sin(Clock.Now * m_speed + m_phase) * m_amplitude, 0);
}

/// <summary>Lets things go round in a circle and bob one after the other.</summary>
public sealed partial class FloatingCircleMovement : Component
{
    [Authored] private List<Transform> m_children = [];
    [Authored] private float m_circleSpeed, m_circleRadius, m_heightSpeed, m_heightAmplitude;

    /// <summary>Between neighbours, as an angle.</summary>
    [Authored] private float m_heightPhaseDelta;

    /// <summary>
    /// Lays out the circle flat and unturned until the first frame.
    /// </summary>
    protected override void WhenStarted() => Place(0, i => 0);

    /// <summary>
    /// Speeds are angles in radians a second, so a circle speed of about 3.14 goes half round in
    /// one.
    /// </summary>
    protected override void EachFrame()
        => Place(Clock.Now * m_circleSpeed, i => (float)Math.Sin(Clock.Now * m_heightSpeed + m_heightPhaseDelta * i) * m_heightAmplitude);

    private void Place(double turned, Func<int, float> height)
    {
        for (int i = 0; i < m_children.Count; i++)
        {
            // Even parts of the circle: with 4 children, number 1 is a quarter ahead and stands at
            // (radius, height, 0) when nothing is turned. An empty list never gets to the
            // division.
            var (sin, cos) = Math.SinCos(turned + Math.Tau / m_children.Count * i);
            m_children[i].LocalPosition = new((float)sin * m_circleRadius, height(i), (float)cos * m_circleRadius);
        }
    }
}

/// <summary>Streaks of wind that cross a place, one after the other.</summary>
public sealed partial class WindTrail : Component
{
    [Authored] private Vector3 m_speedMin, m_speedMax;
    [Authored] private Vector3 m_startPositionMin, m_startPositionMax;
    [Authored] private float m_maxDistance;

    /// <summary>Along the way, at even distances.</summary>
    [Authored] private List<Colour> m_colorAnimation = [];
    [Authored] private string m_colorVariableName = "_Color";

    /// <summary>The least and the most.</summary>
    [Authored] private Vector2 m_trailTime, m_trailWidth, m_randomDelay;

    /// <summary>
    /// Filled from the trail once, then written back with only the colour changed.
    /// </summary>
    private readonly Params m_materialPropertyBlock = new();
    private Trail? m_trail;
    private bool m_playing;

    protected override void WhenCreated()
    {
        m_trail = Get<Trail>();
        if (m_trail == null)
            return;
        // Off until a streak begins, so that moving to its start draws nothing.
        m_trail.Enabled = false;
        m_trail.Read(m_materialPropertyBlock);
    }

    /// <summary>
    /// Disabling can cut Blow short before it clears the flag, and no streak would ever follow.
    /// </summary>
    protected override void WhenEnabled() => m_playing = false;

    protected override void EachFrame()
    {
        if (!m_playing && m_trail != null)
            Run(Blow(m_trail));
    }

    private IEnumerator Blow(Trail trail)
    {
        // Set before the first wait, or the next frame would start a second streak.
        m_playing = true;
        yield return Waitable.Seconds(m_randomDelay.Pick());
        // The jump to the new start happens while the trail is off and leaves no line.
        Transform.LocalPosition = Between(m_startPositionMin, m_startPositionMax);
        var velocity = Between(m_speedMin, m_speedMax);
        trail.Seconds = m_trailTime.Pick();
        trail.StartWidth = trail.EndWidth = m_trailWidth.Pick();
        trail.Enabled = true;
        int colour = Shader.Id(m_colorVariableName);
        // Only the distance ends the streak, so the speed must not be zero: at a speed of 4 and a
        // distance of 10 it takes 2.5 seconds.
        for (float distance = 0; distance < m_maxDistance;)
        {
            distance += velocity.Length() * Clock.Delta;
            Transform.LocalPosition += velocity * Clock.Delta;
            m_materialPropertyBlock.Set(colour, m_colorAnimation.At(distance / m_maxDistance));
            trail.Write(m_materialPropertyBlock);
            yield return Waitable.EndOfFrame;
        }
        trail.Enabled = false;
        // Gives the points of this streak time to age out before the next one moves the object.
        yield return Waitable.Seconds(trail.Seconds + 0.1f);
        m_playing = false;
    }

    /// <summary>
    /// Each axis is picked by itself, so the result may lie anywhere in the box between the two
    /// corners.
    /// </summary>
    private static Vector3 Between(Vector3 min, Vector3 max) => new(Chance.Between(min.X, max.X), Chance.Between(min.Y, max.Y), Chance.Between(min.Z, max.Z));
}
