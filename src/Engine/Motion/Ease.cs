namespace Engine;

/// <summary>How a change gathers and loses speed.</summary>
public enum Ease
{
    Linear,
    InSine, OutSine, InOutSine,
    InQuad, OutQuad, InOutQuad,
    InCubic, OutCubic, InOutCubic,
    InExpo, OutExpo, InOutExpo,
    InBack, OutBack, InOutBack,
}

public static class Eases
{
    /// <summary>How far "back" goes past its end.</summary>
    private const float OVERSHOOT = 1.70158f;

    /// <summary>The share of the change that is done at a share of the time; exactly 0 and 1 at the ends.</summary>
    public static float At(this Ease ease, float t)
    {
        if (ease == Ease.Linear || t <= 0 || t >= 1)
            return Math.Clamp(t, 0, 1);
        var (family, way) = Math.DivRem((int)ease - 1, 3);
        return way switch
        {
            0 => In(family, t),
            1 => 1 - In(family, 1 - t),
            _ => t < 0.5f ? In(family, 2 * t) / 2 : 1 - In(family, 2 - 2 * t) / 2,
        };
    }

    private static float In(int family, float t) => family switch
    {
        0 => 1 - MathF.Cos(t * MathF.PI / 2),
        1 => t * t,
        2 => t * t * t,
        3 => MathF.Pow(2, 10 * (t - 1)),
        _ => t * t * ((OVERSHOOT + 1) * t - OVERSHOOT),
    };
}
