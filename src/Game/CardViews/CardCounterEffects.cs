/*
 * Switches on the particle effect that fits a number, and animates a counter's turn and size. The
 * setter reads the holder's number once, when it starts, so a later change has no effect.
 * RotateCounter works apart from these two.
 */
namespace Corvane.ZEP.CardViews;

/// <summary>Tells an effect which number it shows; set before its first frame.</summary>
public sealed partial class CardCounterFxValueHolder : Component
{
    [Authored] public int Value { get; set; }
}

/// <summary>Lets one of several effects play, by a number.</summary>
public sealed partial class CardCounterFxValueSetter : Component
{
    [Authored] private CardCounterFxValueHolder m_cardCounterFxValueHolder;
    [Authored] private List<Particles> m_pSystems = [];

    protected override void WhenStarted()
    {
        int value = m_cardCounterFxValueHolder.Value;
        // The number is the index itself: with three effects, 0 to 2 play, while -1 or 3 only logs
        // a warning.
        if (value >= 0 && value < m_pSystems.Count)
            m_pSystems[value].SceneObject.Active = true;
        else
            EngineLog.Warning($"[CardCounterFxValueSetter] {Name} has no effect for {value}.");
    }
}

/// <summary>Spins and swells a counter when it moves.</summary>
public sealed partial class RotateCounter : Component
{
    [Authored] private float m_animationDuration = 1;
    [Authored] private Curve m_rotationOverTime = new(new CurveKey(0, 0));
    [Authored] private float m_rotationSpeed = 1;
    [Authored] private Curve m_scaleOverTime = new(new CurveKey(0, 0));
    [Authored] private float m_scaleFactor = 1;

    private System.Numerics.Vector3 m_initialScale;

    /// <param name="multiplier">Of the time and of the size.</param>
    [Callable]
    public void LaunchAnimationCoroutine(float multiplier)
    {
        // Two animations running together would both add to the angle.
        StopAll();
        Run(Animate(multiplier));
    }

    protected override void WhenStarted() => m_initialScale = Transform.LocalScale;

    private IEnumerator Animate(float multiplier)
    {
        float duration = m_animationDuration * multiplier, evolution = 0;
        while (evolution <= duration)
        {
            // Time is added before the curves are read: with a duration of 1 and frames of 0.4, t
            // is 0.4, 0.8, then 1.2.
            evolution += Clock.Delta;
            float t = evolution / duration;
            Transform.LocalEuler += new System.Numerics.Vector3(0, 0, m_rotationOverTime.At(t) * m_rotationSpeed);
            // Built on the starting scale, so swelling does not pile up over frames as the angle
            // does.
            Transform.LocalScale = m_initialScale + new System.Numerics.Vector3(m_scaleOverTime.At(t) * m_scaleFactor * multiplier);
            yield return null;
        }
    }
}
