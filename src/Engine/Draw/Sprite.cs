namespace Engine;

/// <summary>Whether a sprite shares its texture with others.</summary>
public enum Packing
{
    None,
    Rectangle,
}

/// <summary>A piece of a texture, as a flat shape around its pivot.</summary>
public sealed class Sprite : Asset
{
    /// <param name="texture">Where the pixels are.</param>
    /// <param name="rect">The piece in pixels; rows count from the bottom.</param>
    /// <param name="pivot">As a share of the piece, from its lower left corner.</param>
    /// <param name="pixelsPerUnit">Pixels for one unit of the scene.</param>
    /// <param name="border">What a stretched image keeps: left, bottom, right, top, in pixels.</param>
    public Sprite(Texture texture, Rect rect, Vector2 pivot, float pixelsPerUnit = 100, Vector4 border = default)
    {
        Texture = texture;
        Rect = rect;
        Pivot = pivot * rect.Size;
        PixelsPerUnit = pixelsPerUnit;
        Border = border;
        var (min, max) = (Min, Max) = (-Pivot / pixelsPerUnit, (rect.Size - Pivot) / pixelsPerUnit);
        var size = new Vector2(texture.Width, texture.Height);
        UvMin = new(rect.X / size.X, 1 - (rect.Y + rect.Height) / size.Y);
        UvMax = new((rect.X + rect.Width) / size.X, 1 - rect.Y / size.Y);
        Vertices = [min, new(min.X, max.Y), max, new(max.X, min.Y)];
        Uvs = [new(UvMin.X, UvMax.Y), UvMin, new(UvMax.X, UvMin.Y), UvMax];
        Bounds = Bounds.Between(new(min, 0), new(max, 0));
    }

    public Texture Texture { get; }

    /// <summary>Holds the alpha where the texture has none.</summary>
    public Texture? AlphaTexture { get; init; }

    public Rect Rect { get; }

    /// <summary>In pixels from the piece's lower left corner.</summary>
    public Vector2 Pivot { get; }

    public float PixelsPerUnit { get; }

    /// <summary>Left, bottom, right, top, in pixels.</summary>
    public Vector4 Border { get; }

    public Packing Packing { get; init; }

    /// <summary>In units from the pivot.</summary>
    public IReadOnlyList<Vector2> Vertices { get; }

    public IReadOnlyList<ushort> Triangles { get; } = [0, 1, 2, 0, 2, 3];

    /// <summary>Places in the texture, from its upper left corner.</summary>
    public IReadOnlyList<Vector2> Uvs { get; }

    public Bounds Bounds { get; }

    /// <summary>The lower left and upper right corner in units from the pivot.</summary>
    internal Vector2 Min { get; }
    internal Vector2 Max { get; }

    /// <summary>The upper left and lower right corner in the texture.</summary>
    internal Vector2 UvMin { get; }
    internal Vector2 UvMax { get; }
}
