/*
 * Three separate effects, each led by a value that runs from 0 to 1 and grows by frame time times
 * speed, so that a speed of 2 lasts half a second. BoosterCardMovement flies on each enabling and
 * BoosterFissureSpawn fades on ShineOut; both run as routines and raise an event at the end.
 * BoosterFissureAnimation counts in EachFrame instead, and stops without a word.
 */
namespace Corvane.ZEP.Shops;

/// <summary>Lets a card fly along a curve to its place, each time it is enabled.</summary>
public sealed partial class BoosterCardMovement : Component
{
    [Authored] private Transform m_midPos;
    [Authored] private Transform m_endPos;
    [Authored] private Curve m_movementCurve = new(new CurveKey(0, 0), new CurveKey(1, 1));
    [Authored] private float m_movementSpeed = 2;
    [Authored] private float m_movementDelay;

    /// <summary>
    /// Read once, at the start, so that each later flight sets out from the first place and not
    /// from where the last one ended.
    /// </summary>
    private Vector3 m_startPos;
    private Quaternion m_startRot = Quaternion.Identity;

    public event Action? OnMoveEnd;

    protected override void WhenStarted() => (m_startPos, m_startRot) = (Transform.LocalPosition, Transform.LocalRotation);

    protected override void WhenEnabled() => Run(Move());

    private IEnumerator Move()
    {
        yield return Waitable.Seconds(m_movementDelay); // also of 0: by then the component has started
        for (float progress = 0; progress < 1;)
        {
            progress += Clock.Delta * m_movementSpeed;
            float t = m_movementCurve.At(progress);
            // A quadratic Bézier curve. At t = 0.5 the weights are 0.25, 0.5 and 0.25, so the
            // middle point draws the path towards itself without lying on it. The positions are
            // all local, so the points must share this object's parent for the card to land on the
            // end point.
            Transform.LocalPosition = (1 - t) * (1 - t) * m_startPos + 2 * t * (1 - t) * m_midPos.LocalPosition + t * t * m_endPos.LocalPosition;
            Transform.LocalRotation = Quaternion.Slerp(m_startRot, m_endPos.LocalRotation, t);
            yield return null;
        }
        OnMoveEnd?.Invoke();
    }
}

/// <summary>A crack of light that opens, each a little different.</summary>
public sealed partial class BoosterFissureAnimation : Component
{
    private static readonly int s_mask = Shader.Id("_Mask");

    [Authored] private Curve m_animationCurve = new(new CurveKey(0, 0), new CurveKey(1, 1));
    [Authored] private float m_speed = 1;

    /// <summary>The smallest and the largest.</summary>
    [Authored] private Vector2 m_randomScale = Vector2.One;

    private Material? m_material;
    private float m_timer;

    protected override void WhenStarted()
    {
        m_material = Get<Renderer>()!.Own;
        Transform.LocalEuler = Transform.LocalEuler with { Z = Chance.Between(0f, 360f) };
        // One number serves all axes, so the crack keeps its proportions.
        Transform.LocalScale = new(Chance.Between(m_randomScale.X, m_randomScale.Y));
    }

    protected override void EachFrame()
    {
        if (m_timer >= 1 || m_material == null)
            return;
        // Set before the timer moves on, so the first frame shows the start of the curve. Once the
        // timer reaches 1 the mask keeps its last value.
        m_material.Set(s_mask, m_animationCurve.At(m_timer));
        m_timer += Clock.Delta * m_speed;
    }
}

/// <summary>The shine of the cracks, which the template lets fade.</summary>
public sealed partial class BoosterFissureSpawn : Component
{
    private static readonly int s_tiling = Shader.Id("_TilingParams");

    [Authored] private Renderer m_shine;
    [Authored] private float m_shineFadeSpeed = 1;
    [Authored] private float m_shineAmount = 1;

    public event Action? OnFinish;

    [Callable] public void ShineOut() => Run(Fade());

    private IEnumerator Fade()
    {
        for (float progress = 0; progress < 1;)
        {
            progress += Clock.Delta * m_shineFadeSpeed;
            // Only W changes, so the other three parts are read back first. With an amount of 1, a
            // progress of 0.25 leaves 0.75.
            m_shine.Own.Set(s_tiling, m_shine.Own.Get(s_tiling) with { W = (1 - progress) * m_shineAmount });
            yield return null;
        }
        OnFinish?.Invoke();
    }
}
