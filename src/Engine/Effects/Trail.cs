/*
 * Draws a ribbon behind a moving object from its past places, kept newest first. Enabling a trail
 * enters it in a shared list; once a frame, before drawing, StepAll has each trail there age its
 * points, drop the old ones and put its head where the object is now. Draw then makes two corners
 * per point and joins neighbouring points with two triangles, taking width, colour and place in
 * the picture from each point's age.
 */
namespace Engine;

/// <summary>A ribbon along the way that its object has come.</summary>
public sealed partial class Trail : Renderer
{
    /// <summary>Points nearer to each other than this add nothing that can be seen.</summary>
    private const float NEAREST = 0.05f;

    private static readonly List<Trail> s_working = [];

    private readonly List<(Vector3 Place, float Age)> m_points = [];

    /// <summary>How long a point of the way is seen.</summary>
    [Authored]
    public float Seconds { get; set; } = 0.5f;

    [Authored]
    public float StartWidth { get; set; } = 0.3f;

    [Authored]
    public float EndWidth { get; set; }

    [Authored]
    public Colour Colour { get; set; } = Colour.White;

    /// <summary>At the far end.</summary>
    [Authored]
    public Colour EndColour { get; set; } = new(1, 1, 1, 0);

    [Authored]
    public Sprite? Sprite { get; set; }

    public override Bounds Bounds => m_points.Aggregate(new Bounds(Transform.Position, default), static (box, p) => box.With(p.Place));

    /// <summary>Forgets the way, for an object that is put elsewhere.</summary>
    public void Clear() => m_points.Clear();

    internal static void Reset() => s_working.Clear();

    internal static void StepAll()
    {
        foreach (var trail in s_working)
            trail.Step(Clock.Delta);
    }

    protected internal override void WhenEnabled()
    {
        base.WhenEnabled();
        s_working.Add(this);
        // A disabled trail isn't stepped, so old points would still be there and stretch the
        // ribbon to the new place.
        Clear();
    }

    protected internal override void WhenDisabled()
    {
        base.WhenDisabled();
        s_working.Remove(this);
    }

    private protected override void Draw(DrawList into)
    {
        int count = m_points.Count;
        // A single point has no direction, so a cleared trail is seen again only after two steps.
        if (count < 2)
            return;
        var texture = TextureParameter ?? Sprite?.Texture ?? Texture.White;
        var (uvMin, uvMax) = Sprite == null ? (Vector2.Zero, Vector2.One) : (Sprite.UvMin, Sprite.UvMax);
        into.Add(Used, texture, Values, 2 * count, 6 * (count - 1), out var shape, out var triangles, out int first);
        for (int i = 0; i < count; i++)
        {
            // The lower limit keeps Seconds = 0 from dividing by zero.
            float share = Math.Clamp(m_points[i].Age / Math.Max(Seconds, 0.001f), 0, 1);
            var way = m_points[Math.Max(i - 1, 0)].Place - m_points[Math.Min(i + 1, count - 1)].Place;
            // Across the way in the XY plane, half the width long: from 0.3 to 0, share 0.5 gives
            // 0.15, so 0.075 to each side. The tiny vector keeps equal neighbours from normalizing
            // zero into NaN.
            var side = Vector3.Normalize(new Vector3(-way.Y, way.X, 0) + new Vector3(0, 1e-6f, 0)) * (StartWidth + (EndWidth - StartWidth) * share) / 2;
            Colour32 colour = Colour.Lerp(Colour, EndColour, share) * ColourParameter;
            float u = uvMin.X + (uvMax.X - uvMin.X) * share;
            shape[2 * i] = new() { Place = m_points[i].Place - side, Uv0 = new(u, uvMax.Y, 0, 0), Colour = colour, Tint = TintParameter, Clip = Clip };
            shape[2 * i + 1] = shape[2 * i] with { Place = m_points[i].Place + side, Uv0 = new(u, uvMin.Y, 0, 0) };
            if (i == 0)
                continue;
            var quad = triangles.Slice(6 * (i - 1), 6);
            // With first = 0 and i = 1 the triangles are 0, 1, 3 and 0, 3, 2.
            int before = first + 2 * (i - 1);
            (quad[0], quad[1], quad[2], quad[3], quad[4], quad[5]) = (before, before + 1, before + 3, before, before + 3, before + 2);
        }
    }

    // The newest point comes first and follows the object until it has gone far enough for another one.
    private void Step(float seconds)
    {
        for (int i = 0; i < m_points.Count; i++)
            m_points[i] = (m_points[i].Place, m_points[i].Age + seconds);
        m_points.RemoveAll(p => p.Age > Seconds);
        var here = Transform.Position;
        // Measured from point 1, the last one that stays put. Moving the head resets its age, so
        // only points behind it grow old.
        if (m_points.Count > 1 && Vector3.Distance(m_points[1].Place, here) < NEAREST)
            m_points[0] = (here, 0);
        else
            m_points.Insert(0, (here, 0));
    }
}
