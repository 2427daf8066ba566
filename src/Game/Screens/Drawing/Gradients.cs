/*
 * Colours the vertices of graphics with gradients while their meshes are built. BaseCornerGradient
 * holds four corner colours and can tell the colour at any point; its subclasses multiply them
 * into the vertices of a single quad or of a nine-sliced panel. CornerGradientImage_FromParent
 * asks such a gradient for the colours under its own corners, so both images seem to share one
 * gradient. VerticalGradientPanel stands apart and goes by the heights of the vertices.
 */
namespace Corvane.ZEP.Screens.Drawing;

/// <summary>A colour for each corner of an image.</summary>
public abstract partial class BaseCornerGradient : GraphicEffect
{
    [Authored] private Colour m_topLeftColor = Colour.White;
    [Authored] private Colour m_topRightColor = Colour.White;
    [Authored] private Colour m_bottomLeftColor = Colour.White;
    [Authored] private Colour m_bottomRightColor = Colour.White;

    public Colour TopLeftColor { get => m_topLeftColor; set => m_topLeftColor = value; }

    public Colour TopRightColor { get => m_topRightColor; set => m_topRightColor = value; }

    public Colour BottomLeftColor { get => m_bottomLeftColor; set => m_bottomLeftColor = value; }

    public Colour BottomRightColor { get => m_bottomRightColor; set => m_bottomRightColor = value; }

    /// <summary>
    /// The object must have a RectTransform, or the cast throws.
    /// </summary>
    protected Rect Rectangle => ((RectTransform)Transform).Rect;

    /// <summary>The colour at a point of the object's own space.</summary>
    public Colour GetColorAt(Vector2 position)
    {
        var at = GetNorlalizedPos(position);
        // Blends along the lower and the upper edge by X, then between the two results by Y. At
        // (0.5, 1) that is the even mix of the two top colours.
        return Colour.Lerp(Colour.Lerp(m_bottomLeftColor, m_bottomRightColor, at.X), Colour.Lerp(m_topLeftColor, m_topRightColor, at.X), at.Y);
    }

    /// <summary>From 0 to 1 across what is coloured.</summary>
    public virtual Vector2 GetNorlalizedPos(Vector2 position) => (position - Rectangle.Min) / Rectangle.Size;
}

/// <summary>For images that are one quad.</summary>
public sealed partial class CornerGradientImage : BaseCornerGradient
{
    public override void ModifyMesh(MeshBuilder mesh)
    {
        // Counts on the vertices running clockwise from the lower left; a mesh with fewer than
        // four stays as it is.
        if (mesh.VertexCount < 4)
            return;
        Multiply(ref mesh.Vertices[0], BottomLeftColor);
        Multiply(ref mesh.Vertices[1], TopLeftColor);
        Multiply(ref mesh.Vertices[2], TopRightColor);
        Multiply(ref mesh.Vertices[3], BottomRightColor);
    }
}

/// <summary>For nine-sliced images with their middle: the borders have the colours of the corners, between them they blend.</summary>
public sealed partial class CornerGradientPanel : BaseCornerGradient
{
    // Of nine quads, column by column from the left and bottom to top; each from its lower left corner, clockwise.
    private static readonly int[] s_topLeftIndex = [5, 6, 8, 9, 10, 11, 17, 20, 21];
    /// <summary>
    /// An index is four times the quad plus the corner: 18 = 4 * 4 + 2 is the upper right corner of
    /// the middle quad. The four tables together name each of the 36 vertices once, so none is
    /// multiplied twice.
    /// </summary>
    private static readonly int[] s_topRightIndex = [18, 22, 23, 29, 30, 32, 33, 34, 35];
    private static readonly int[] s_bottomLeftIndex = [0, 1, 2, 3, 4, 7, 12, 13, 16];
    private static readonly int[] s_bottomRightIndex = [14, 15, 19, 24, 25, 26, 27, 28, 31];

    public override void ModifyMesh(MeshBuilder mesh)
    {
        if (mesh.VertexCount < 36)
            return;
        Multiply(mesh, s_topLeftIndex, TopLeftColor);
        Multiply(mesh, s_topRightIndex, TopRightColor);
        Multiply(mesh, s_bottomLeftIndex, BottomLeftColor);
        Multiply(mesh, s_bottomRightIndex, BottomRightColor);
    }

    /// <summary>Within the borders.</summary>
    public override Vector2 GetNorlalizedPos(Vector2 position)
    {
        // X and Y are the left and lower border, Z and W the right and upper one. A border of 10
        // at 50 pixels per unit counts as 10 * (100 / 50) = 20. Without an image or sprite the
        // borders are 0, and the result is that of the base class.
        var border = Get<Image>().Is(out Image? image) && image.Sprite != null ? image.Sprite.Border * (100 / image.Sprite.PixelsPerUnit) : default;
        var low = new Vector2(border.X, border.Y);
        // In a rectangle from -50 to 50 with borders of 10, -40 gives 0 and 40 gives 1; the outer
        // edge at -50 gives -10 / 80 = -0.125, as nothing is clamped here.
        return (position - Rectangle.Min - low) / (Rectangle.Size - low - new Vector2(border.Z, border.W));
    }

    private static void Multiply(MeshBuilder mesh, int[] which, Colour by)
    {
        foreach (int i in which)
            Multiply(ref mesh.Vertices[i], by);
    }
}

/// <summary>Colours an image like the part of a panel's gradient that lies under it.</summary>
public sealed partial class CornerGradientImage_FromParent : GraphicEffect
{
    [Authored] private BaseCornerGradient? m_parentCornerGradient;

    public override void ModifyMesh(MeshBuilder mesh)
    {
        if (m_parentCornerGradient == null || mesh.VertexCount < 4)
            return;
        var (min, max) = (((RectTransform)Transform).Rect.Min, ((RectTransform)Transform).Rect.Max);
        ReadOnlySpan<Vector2> corners = [min, new(min.X, max.Y), max, new(max.X, min.Y)];
        for (int i = 0; i < corners.Length; i++)
        {
            // Goes through world space, so the two objects may differ in position, scale and
            // rotation, and the gradient need not be the direct parent.
            var under = m_parentCornerGradient.Transform.ToLocal(Transform.ToWorld(new(corners[i], 0)));
            Multiply(ref mesh.Vertices[i], m_parentCornerGradient.GetColorAt(new(under.X, under.Y)));
        }
    }
}

/// <summary>Colours any graphic from its lowest to its highest vertex.</summary>
public sealed partial class VerticalGradientPanel : GraphicEffect
{
    [Authored] private Colour m_topColor = Colour.White;
    [Authored] private Colour m_bottomColor = Colour.White;

    public Colour TopColor { get => m_topColor; set => m_topColor = value; }

    public Colour BottomColor { get => m_bottomColor; set => m_bottomColor = value; }

    public override void ModifyMesh(MeshBuilder mesh)
    {
        // Starts from the opposite extremes, so that the first vertex sets both.
        float lowest = float.MaxValue, highest = float.MinValue;
        foreach (ref readonly var vertex in mesh.Vertices)
            (lowest, highest) = (Math.Min(lowest, vertex.Place.Y), Math.Max(highest, vertex.Place.Y));
        float height = highest - lowest;
        // With heights from 10 to 30, a vertex at 15 gets a quarter of the way from the bottom to
        // the top colour. If all vertices are level, the share is 0 instead of 0 / 0, and they get
        // the bottom colour.
        foreach (ref var vertex in mesh.Vertices)
            Multiply(ref vertex, Colour.Lerp(m_bottomColor, m_topColor, height > 0 ? (vertex.Place.Y - lowest) / height : 0));
    }
}
