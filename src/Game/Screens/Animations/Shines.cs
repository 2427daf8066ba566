namespace Corvane.ZEP.Screens.Animations;

/// <summary>Lets an image pulse.</summary>
public sealed partial class BlinkAlphaImage : Component
{
    /// <summary>The alpha over one cycle, from 0 to 1.</summary>
    [Authored]
    private Curve m_curve = new(new CurveKey(0, 0), new CurveKey(0.5f, 1), new CurveKey(1, 0));

    [Authored]
    private float m_factor = 1;

    [Authored]
    private float m_cycleDuration = 1;

    [Authored]
    private Image? m_image;

    private float m_timeElapsed;

    protected override void WhenEnabled()
    {
        m_timeElapsed = 0;
        if (m_image == null)
            m_image = Get<Image>();
        if (m_image != null)
            m_image.WithAlpha(0);
    }

    protected override void EachFrame()
    {
        if (m_image == null || m_cycleDuration <= 0)
            return;
        m_timeElapsed += Clock.Delta / m_cycleDuration;
        m_timeElapsed -= MathF.Floor(m_timeElapsed); // curves end, blinking doesn't
        m_image.WithAlpha(m_curve.At(m_timeElapsed) * m_factor);
    }
}

/// <summary>Lets a shine sweep over a button now and then. The material's "_Anim" says how far it has come.</summary>
public sealed partial class BlingBlingButton : Component
{
    private static readonly int s_anim = Shader.Id("_Anim");

    /// <summary>Shared by all who were given it.</summary>
    [Authored]
    private Material? m_material;

    /// <summary>The chance of a sweep in each sixtieth of a second.</summary>
    [Authored]
    private float m_frequency;

    [Authored]
    private Curve m_animationCurve = new(new CurveKey(0, 0), new CurveKey(1, 1));

    /// <summary>The least and the most, in sweeps a second.</summary>
    [Authored]
    private Vector2 m_speed = Vector2.One;

    [Authored]
    private bool m_randomPlay;

    /// <summary>A sweep runs; set by a clip, or by chance.</summary>
    [Authored]
    private bool m_animate;

    private float m_timer, m_currentSpeed;

    protected override void WhenStarted() => m_animate = false;

    protected override void EachFrame()
    {
        if (m_randomPlay && !m_animate)
            m_animate = Chance.Value < m_frequency * Clock.Frames60;
        if (!m_animate)
            return;
        if (m_timer == 0)
            m_currentSpeed = Chance.Between(m_speed.X, m_speed.Y);
        m_timer += Clock.Delta * m_currentSpeed;
        if (m_material != null)
            m_material.Set(s_anim, m_animationCurve.At(m_timer));
        if (m_timer <= 1)
            return;
        m_animate = false;
        m_timer = 0;
    }
}
