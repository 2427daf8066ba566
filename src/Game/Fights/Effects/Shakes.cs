namespace Corvane.ZEP.Fights.Effects;

/// <summary>Shakes the picture some time after its effect has begun.</summary>
public sealed partial class ShakeCamera : Component
{
    private static bool s_shaking;

    [Authored] private float m_activationDelay;
    [Authored] private float m_duration = 0.3f;

    /// <summary>How many times as large everything is at most.</summary>
    [Authored] private float m_zoomAmplitude = 1.1f;

    /// <summary>It calms down.</summary>
    [Authored] private bool m_fade = true;

    protected override void WhenStarted() => Run(Shake());

    private IEnumerator Shake()
    {
        yield return Waitable.Seconds(m_activationDelay);
        yield return Shake(Camera.Main, m_duration, m_zoomAmplitude, m_fade);
    }

    /// <summary>One picture shakes at a time.</summary>
    public static IEnumerator Shake(Camera? camera, float duration, float zoomAmplitude, bool fade)
    {
        if (s_shaking || camera == null)
            yield break;
        s_shaking = true;
        float size = camera.Size;
        try
        {
            for (float time = 0; time < duration && camera != null; time += Clock.Delta)
            {
                float amplitude = fade ? zoomAmplitude + (1 - zoomAmplitude) * time / duration : zoomAmplitude;
                camera.Size = size * Chance.Between(1 / amplitude, 1f);
                yield return null;
            }
        }
        finally
        {
            if (camera != null)
                camera.Size = size;
            s_shaking = false;
        }
    }
}

/// <summary>Shakes its object: on and on as an animation tells it, or once when enabled.</summary>
public sealed partial class ShakeObject : Component
{
    /// <summary>The phase of the lasting shake.</summary>
    [Authored] private float m_animation;
    [Authored] private Vector3 m_amplitudes, m_frequencys;
    [Authored] private bool m_shake;
    [Authored] private float m_shakeAmplitudeMultiplier = 1;
    [Authored] private bool m_shakeOnEnable;
    [Authored] private float m_shakeOnEnableDuration, m_shakeOnEnableDelay;
    [Authored] private Curve m_shakeOnEnableDecrease = new(new(0, 1), new(1, 0));

    private Vector3? m_startPosition;

    /// <summary>Of the lasting shake; it draws the object to its parent as well.</summary>
    [Authored] public float Factor { private get; set; } = 1;

    private Vector3 Start => m_startPosition ??= Transform.LocalPosition;

    protected override void WhenStarted() => _ = Start;

    protected override void WhenEnabled()
    {
        if (m_shakeOnEnable)
            Run(ShakeOnce());
    }

    protected override void EachFrame()
    {
        if (!m_shakeOnEnable)
            Transform.LocalPosition = m_shake ? (Start + Swing(m_animation)) * Factor : Start;
    }

    private IEnumerator ShakeOnce()
    {
        yield return Waitable.Seconds(m_shakeOnEnableDelay);
        for (float time = 0; time < 1; time += Clock.Delta / m_shakeOnEnableDuration)
        {
            Transform.LocalPosition = Start + m_shakeOnEnableDecrease.At(time) * Swing(time);
            yield return Waitable.EndOfFrame;
        }
        Transform.LocalPosition = Start;
    }

    private Vector3 Swing(float phase)
        => new Vector3(MathF.Sin(phase * m_frequencys.X), MathF.Sin(phase * m_frequencys.Y), MathF.Sin(phase * m_frequencys.Z)) * m_amplitudes * m_shakeAmplitudeMultiplier;
}
