namespace Corvane.ZEP.Screens.Drawing;

/// <summary>An image whose sprite lies on a shape of its own instead of a rectangle.</summary>
public sealed partial class ImageCustomMesh : Image
{
    private Mesh? m_mesh;

    /// <summary>Of a shape without dents, in parts of the rectangle, as templates give it.</summary>
    [Authored] private List<Vector2> m_corners = [];

    public Mesh? Mesh
    {
        get => m_mesh;
        set
        {
            m_mesh = value;
            Dirty(Dirt.Vertices);
        }
    }

    /// <summary>Nothing without a shape or a sprite.</summary>
    protected override void Build(MeshBuilder into)
    {
        if (Sprite == null)
            return;
        int first = into.VertexCount;
        if (m_mesh != null)
            m_mesh.AddTo(into);
        else
            AddCorners(into);
        // The shape counts from the sprite's lower left corner, textures from the top.
        var (low, high) = (Sprite.Uvs[0], Sprite.Uvs[2]);
        foreach (ref var vertex in into.Vertices[first..])
        {
            vertex.Uv0 = new(Vector2.Lerp(low, high, vertex.Uv0.X).X, Vector2.Lerp(low, high, vertex.Uv0.Y).Y, 0, 0);
            vertex.Colour = Colour;
        }
    }

    private void AddCorners(MeshBuilder into)
    {
        var (rect, first) = (Rectangle.Rect, into.VertexCount);
        foreach (var corner in m_corners)
            into.Add(new(rect.Min + corner * rect.Size, 0), corner, Colour);
        for (int i = 2; i < m_corners.Count; i++)
            into.AddTriangle(first, first + i - 1, first + i);
    }
}
