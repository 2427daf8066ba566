namespace Corvane.ZEP.Fights.Effects;

/// <summary>A thread that is drawn from one place to another.</summary>
public sealed partial class Tie : Component
{
    /// <summary>One picture long; it is stretched.</summary>
    [Authored] private SpriteRenderer m_line;

    /// <summary>What holds the far end.</summary>
    [Authored] private Transform m_pin;

    /// <param name="end">As the scene counts, like the start.</param>
    /// <param name="drawn">How much of it is there, from 0 to 1.</param>
    public void Span(Vector3 start, Vector3 end, float drawn)
    {
        var way = (end - start) * drawn;
        float length = m_line.Sprite == null ? 1 : m_line.Sprite.Bounds.Size.X;
        Transform.Position = start;
        m_pin.Position = start + way;
        var line = m_line.Transform;
        line.Position = start + way / 2;
        line.LocalEuler = new(0, 0, MathF.Atan2(way.Y, way.X) * 180 / MathF.PI);
        line.LocalScale = new(way.Length() / length, 1, 1);
    }
}
