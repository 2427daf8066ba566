namespace Engine;

/// <summary>How an image shows its sprite.</summary>
public enum ImageKind
{
    Simple,

    /// <summary>Corners keep their size, edges and middle are stretched.</summary>
    Sliced,

    /// <summary>Repeated in its own size from the lower left.</summary>
    Tiled,

    /// <summary>Only a part is shown, by <see cref="Image.FillAmount"/>; what grows straight keeps its corners as a sliced one.</summary>
    Filled,
}

/// <summary>From where a filled image grows.</summary>
public enum FillFrom
{
    Left,
    Right,
    Bottom,
    Top,

    /// <summary>Round the centre, from the top, clockwise.</summary>
    Clockwise,
    CounterClockwise,
}

/// <summary>A sprite in a rectangle; without a sprite, the plain rectangle.</summary>
public partial class Image : Graphic
{
    private const float UNITS_PER_PIXEL = 100;

    private Sprite? m_sprite;
    private ImageKind m_kind;
    private FillFrom m_fillFrom;
    private float m_fillAmount = 1;
    private bool m_keepAspect, m_hollow;

    [Authored]
    public Sprite? Sprite
    {
        get => m_sprite;
        set => Set(ref m_sprite, value);
    }

    [Authored]
    public ImageKind Kind
    {
        get => m_kind;
        set => Set(ref m_kind, value);
    }

    [Authored]
    public FillFrom FillFrom
    {
        get => m_fillFrom;
        set => Set(ref m_fillFrom, value);
    }

    /// <summary>The shown part, from 0 to 1.</summary>
    [Authored]
    public float FillAmount
    {
        get => m_fillAmount;
        set => Set(ref m_fillAmount, Math.Clamp(value, 0, 1));
    }

    /// <summary>Shows the sprite in its own shape, in the middle of the rectangle.</summary>
    [Authored]
    public bool KeepAspect
    {
        get => m_keepAspect;
        set => Set(ref m_keepAspect, value);
    }

    /// <summary>Leaves out the middle of a sliced sprite.</summary>
    [Authored]
    public bool Hollow
    {
        get => m_hollow;
        set => Set(ref m_hollow, value);
    }

    /// <summary>The sprite's size in canvas units.</summary>
    public Vector2 NativeSize => m_sprite == null ? Vector2.Zero : m_sprite.Rect.Size * Scale;

    protected internal override Texture DrawnTexture => m_sprite == null ? base.DrawnTexture : m_sprite.Texture;

    // A sprite of the usual 100 pixels a unit has one canvas unit a pixel.
    private float Scale => UNITS_PER_PIXEL / m_sprite!.PixelsPerUnit;

    /// <summary>Gives the rectangle the sprite's own size.</summary>
    public void SetNativeSize()
    {
        if (m_sprite == null)
            return;
        Rectangle.AnchorMax = Rectangle.AnchorMin;
        Rectangle.SizeDelta = NativeSize;
    }

    protected override void Build(MeshBuilder into)
    {
        if (m_sprite == null)
        {
            Fill(into, Rectangle.Rect, default);
            return;
        }
        // From the lower left to the upper right; pictures count rows from the top.
        var uv = Rect.Between(new(m_sprite.UvMin.X, m_sprite.UvMax.Y), new(m_sprite.UvMax.X, m_sprite.UvMin.Y));
        switch (m_kind)
        {
            case ImageKind.Sliced when m_sprite.Border != Vector4.Zero:
            case ImageKind.Filled when m_sprite.Border != Vector4.Zero && m_fillFrom < FillFrom.Clockwise:
                BuildSliced(into, uv);
                break;
            case ImageKind.Tiled:
                BuildTiled(into, uv);
                break;
            default:
                Fill(into, m_keepAspect ? InShape(Rectangle.Rect) : Rectangle.Rect, uv);
                break;
        }
    }

    private void Set<T>(ref T field, T value)
    {
        if (EqualityComparer<T>.Default.Equals(field, value))
            return;
        field = value;
        Dirty(Dirt.Vertices | Dirt.Material);
    }

    /// <summary>A rectangle with the texture's places at its lower left and upper right corner.</summary>
    private void Quad(MeshBuilder into, Vector2 min, Vector2 max, Vector2 uvLow, Vector2 uvHigh)
        => into.AddQuad(min, max, new(uvLow.X, uvHigh.Y), new(uvHigh.X, uvLow.Y), Colour);

    private Rect InShape(Rect room)
    {
        var size = m_sprite!.Rect.Size;
        if (size.X <= 0 || size.Y <= 0)
            return room;
        size *= Math.Min(room.Width / size.X, room.Height / size.Y);
        return new(room.Centre.X - size.X / 2, room.Centre.Y - size.Y / 2, size.X, size.Y);
    }

    /// <summary>Nine quads, column by column from the left, bottom to top; mesh effects count on it.</summary>
    private void BuildSliced(MeshBuilder into, Rect uv)
    {
        var rect = Rectangle.Rect;
        var border = m_sprite!.Border * Scale;
        // Borders that don't fit shrink in proportion.
        float wide = Math.Min(1, rect.Width / Math.Max(0.001f, border.X + border.Z)), high = Math.Min(1, rect.Height / Math.Max(0.001f, border.Y + border.W));
        var part = uv.Size / m_sprite.Rect.Size;
        ReadOnlySpan<float> x = [rect.X, rect.X + border.X * wide, rect.Max.X - border.Z * wide, rect.Max.X];
        ReadOnlySpan<float> y = [rect.Y, rect.Y + border.Y * high, rect.Max.Y - border.W * high, rect.Max.Y];
        // From where to where each column and row goes in the texture.
        float left = uv.X + m_sprite.Border.X * part.X, right = uv.Max.X - m_sprite.Border.Z * part.X;
        float bottom = uv.Y + m_sprite.Border.Y * part.Y, top = uv.Max.Y - m_sprite.Border.W * part.Y;
        ReadOnlySpan<Vector2> u = [new(uv.X, left), Middle(left, right, (x[2] - x[1]) / Scale * part.X), new(right, uv.Max.X)];
        ReadOnlySpan<Vector2> v = [new(uv.Y, bottom), Middle(bottom, top, (y[2] - y[1]) / Scale * part.Y), new(top, uv.Max.Y)];
        var (from, to) = m_kind == ImageKind.Filled ? Shown() : (Vector2.Zero, Vector2.One);
        Vector2 first = rect.Min + rect.Size * from, last = rect.Min + rect.Size * to;
        for (int column = 0; column < 3; column++)
        {
            for (int row = 0; row < 3; row++)
            {
                if (m_hollow && column == 1 && row == 1)
                    continue;
                Vector2 min = new(x[column], y[row]), max = new(x[column + 1], y[row + 1]), uvMin = new(u[column].X, v[row].X), uvMax = new(u[column].Y, v[row].Y);
                if (m_kind == ImageKind.Filled)
                {
                    Vector2 lower = Vector2.Max(min, first), upper = Vector2.Min(max, last), scale = (uvMax - uvMin) / (max - min);
                    if (lower.X >= upper.X || lower.Y >= upper.Y)
                        continue;
                    (uvMin, uvMax) = (uvMin + (lower - min) * scale, uvMin + (upper - min) * scale);
                    (min, max) = (lower, upper);
                }
                Quad(into, min, max, uvMin, uvMax);
            }
        }

        // Squeezed, it would be drawn from a coarser picture, into which the outline has run.
        static Vector2 Middle(float from, float to, float room)
        {
            float spare = from == to ? 0 : Math.Max(0, 1 - room / (to - from)) * (to - from) / 2;
            return new(from + spare, to - spare);
        }
    }

    private void BuildTiled(MeshBuilder into, Rect uv)
    {
        const int most = 10_000; // a tiny tile in a large room
        var rect = Rectangle.Rect;
        var tile = NativeSize;
        if (tile.X <= 0 || tile.Y <= 0 || rect.Width / tile.X * (rect.Height / tile.Y) > most)
        {
            Fill(into, rect, uv);
            return;
        }
        for (float y = rect.Y; y < rect.Max.Y; y += tile.Y)
        {
            for (float x = rect.X; x < rect.Max.X; x += tile.X)
            {
                var size = Vector2.Min(tile, rect.Max - new Vector2(x, y));
                Quad(into, new(x, y), new Vector2(x, y) + size, uv.Min, uv.Min + uv.Size * (size / tile));
            }
        }
    }

    /// <summary>A quad, or the part of it that is filled.</summary>
    private void Fill(MeshBuilder into, Rect rect, Rect uv)
    {
        if (m_kind != ImageKind.Filled || m_fillAmount >= 1)
        {
            Quad(into, rect.Min, rect.Max, uv.Min, uv.Max);
            return;
        }
        if (m_fillAmount <= 0)
            return;
        if (m_fillFrom >= FillFrom.Clockwise)
        {
            FillRound(into, rect, uv);
            return;
        }
        var (from, to) = Shown();
        Quad(into, rect.Min + rect.Size * from, rect.Min + rect.Size * to, uv.Min + uv.Size * from, uv.Min + uv.Size * to);
    }

    /// <summary>The corners of the part that is filled, in shares of the whole.</summary>
    private (Vector2 From, Vector2 To) Shown() => m_fillFrom switch
    {
        FillFrom.Left => (Vector2.Zero, new(m_fillAmount, 1)),
        FillFrom.Right => (new(1 - m_fillAmount, 0), Vector2.One),
        FillFrom.Bottom => (Vector2.Zero, new(1, m_fillAmount)),
        _ => (new(0, 1 - m_fillAmount), Vector2.One),
    };

    /// <summary>A fan round the centre: its corners are the rectangle's that the turn has passed, and the point where it stands.</summary>
    private void FillRound(MeshBuilder into, Rect rect, Rect uv)
    {
        float side = m_fillFrom == FillFrom.Clockwise ? 1 : -1;
        float end = m_fillAmount * 8; // in eighths of a turn: corners lie at 1, 3, 5 and 7
        int first = into.VertexCount;
        Add(Vector2.Zero);
        Add(new(0, 1));
        for (int corner = 1; corner < end; corner += 2)
            Add(new(corner < 4 ? side : -side, corner is 1 or 7 ? 1 : -1));
        float angle = m_fillAmount * MathF.Tau;
        var way = new Vector2(MathF.Sin(angle) * side, MathF.Cos(angle));
        Add(way / Math.Max(Math.Abs(way.X), Math.Abs(way.Y)));
        for (int i = first + 2; i < into.VertexCount; i++)
            into.AddTriangle(first, side > 0 ? i - 1 : i, side > 0 ? i : i - 1);

        void Add(Vector2 at)
        {
            var share = (at + Vector2.One) / 2;
            into.Add(new(rect.Min + rect.Size * share, 0), uv.Min + uv.Size * share, Colour);
        }
    }
}

/// <summary>A texture, or a part of it, in a rectangle.</summary>
public partial class RawImage : Graphic
{
    private Texture? m_texture;
    private Rect m_uv = new(0, 0, 1, 1);

    [Authored]
    public Texture? Texture
    {
        get => m_texture;
        set
        {
            m_texture = value;
            Dirty(Dirt.Material);
        }
    }

    protected internal override Texture DrawnTexture => m_texture == null ? base.DrawnTexture : m_texture;

    /// <summary>The shown part, from the lower left; beyond 0 to 1 a texture may repeat.</summary>
    [Authored]
    public Rect Uv
    {
        get => m_uv;
        set
        {
            m_uv = value;
            Dirty(Dirt.Vertices);
        }
    }

    protected override void Build(MeshBuilder into)
        => into.AddQuad(Rectangle.Rect.Min, Rectangle.Rect.Max, new(m_uv.X, 1 - m_uv.Max.Y), new(m_uv.Max.X, 1 - m_uv.Y), Colour);
}
