namespace Corvane.ZEP.Fights.Flights;

/// <summary>For makers: shows a card's way in two parts with a pause between them, whenever the key A is pressed.</summary>
public sealed partial class CardsMovement : Component
{
    [Authored] private bool m_onlyFirstMove;
    [Authored] private CardMove m_firstMove = new();

    /// <summary>Seconds between the two.</summary>
    [Authored] private float m_wait;
    [Authored] private CardMove m_secondMove = new();

    public bool Playing { get; private set; }

    protected override void EachFrame()
    {
        if (!Playing && Keys.Down(Key.A))
            Run(Play());
    }

    private IEnumerator Play()
    {
        Playing = true;
        yield return m_firstMove.Play(Transform);
        yield return Waitable.Seconds(m_wait);
        if (!m_onlyFirstMove)
        {
            yield return null;
            yield return m_secondMove.Play(Transform);
        }
        Playing = false;
    }
}

/// <summary>One part of a card's way: keys, each with its time at the end, and how fast they are gone through.</summary>
public sealed partial class CardMove
{
    /// <summary>To the right, upwards, and when.</summary>
    [Authored] private List<Vector3> m_keys = [];

    /// <summary>Turns in degrees about the depth and the upright axis, and when.</summary>
    [Authored] private List<Vector3> m_rotationKeys = [];

    /// <summary>The scale, and when.</summary>
    [Authored] private List<Vector2> m_scaleKeys = [];

    [Authored] private float m_speed = 1;

    /// <summary>From the progress to the time of the keys.</summary>
    [Authored] private Curve m_curve = new(new(0, 0, 0, 0), new(1, 1, 0, 0));

    public IEnumerator Play(Transform card)
    {
        var (x, y) = (Through(m_keys, k => k.X, k => k.Z), Through(m_keys, k => k.Y, k => k.Z));
        var (z, upright) = (Through(m_rotationKeys, k => k.X, k => k.Z), Through(m_rotationKeys, k => k.Y, k => k.Z));
        var scale = Through(m_scaleKeys, k => k.X, k => k.Y);
        for (float progress = 0; progress < 1; progress += m_speed * Clock.Delta)
        {
            float at = m_curve.At(progress);
            card.LocalPosition = card.LocalPosition with { X = x.At(at), Y = y.At(at) };
            card.LocalEuler = card.LocalEuler with { Y = upright.At(at), Z = z.At(at) };
            card.LocalScale = new(scale.At(at));
            yield return Waitable.EndOfFrame;
        }
    }

    /// <summary>A smooth curve through all keys.</summary>
    private static Curve Through<T>(List<T> keys, Func<T, float> value, Func<T, float> time) => new([.. keys.Select((key, i) =>
    {
        var (before, after) = (keys[Math.Max(i - 1, 0)], keys[Math.Min(i + 1, keys.Count - 1)]);
        float seconds = time(after) - time(before), slope = seconds > 0 ? (value(after) - value(before)) / seconds : 0;
        return new CurveKey(time(key), value(key), slope, slope);
    })]);
}
