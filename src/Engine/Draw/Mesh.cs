/*
 * Keeps a shape as an array of vertices and an array of indices, three to a triangle, each with a
 * count of the entries in use. The arrays grow but never shrink, so what lies past a count is left
 * over from a larger shape. SetPositions and Set decide the vertex count; the setters for uvs,
 * colours and tints only write into vertices that are there, so they come after.
 */
namespace Engine;

/// <summary>A shape with colours, which any number of renderers may share.</summary>
public sealed class Mesh : Asset
{
    private Vertex[] m_vertices = [];
    private int[] m_indices = [];
    /// <summary>
    /// Null until measured; whatever changes places must set it back to null.
    /// </summary>
    private Bounds? m_bounds;

    public int VertexCount { get; private set; }
    public int IndexCount { get; private set; }

    public Bounds Bounds => m_bounds ??= Measure();

    internal ReadOnlySpan<Vertex> Vertices => m_vertices.AsSpan(0, VertexCount);
    internal ReadOnlySpan<int> Indices => m_indices.AsSpan(0, IndexCount);

    /// <summary>Sets the number of vertices too; new ones are white and untinted.</summary>
    public void SetPositions(ReadOnlySpan<Vector3> positions)
    {
        // Resize keeps the old vertices, so new places leave their uvs, colours and tints as they
        // were.
        if (m_vertices.Length < positions.Length)
            Array.Resize(ref m_vertices, positions.Length);
        for (int i = 0; i < positions.Length; i++)
        {
            // VertexCount is still the old one here. Going from 8 vertices to 4 and then to 6
            // resets entries 4 and 5, which would otherwise show their old colours.
            if (i >= VertexCount)
                m_vertices[i] = new Vertex { Colour = Colour.White, Tint = Colour.NoTint, Clip = Vertex.NoClip };
            m_vertices[i].Place = positions[i];
        }
        VertexCount = positions.Length;
        m_bounds = null;
    }

    public void SetIndices(ReadOnlySpan<int> indices)
    {
        if (m_indices.Length < indices.Length)
            m_indices = new int[indices.Length];
        indices.CopyTo(m_indices);
        IndexCount = indices.Length;
    }

    public void SetUvs(int channel, ReadOnlySpan<Vector4> uvs)
    {
        for (int i = 0; i < uvs.Length; i++)
        {
            // Any channel but 0 goes to Uv1.
            if (channel == 0)
                m_vertices[i].Uv0 = uvs[i];
            else
                m_vertices[i].Uv1 = uvs[i];
        }
    }

    public void SetUvs(int channel, ReadOnlySpan<Vector2> uvs)
    {
        for (int i = 0; i < uvs.Length; i++)
        {
            if (channel == 0)
                m_vertices[i].Uv0 = new(uvs[i], 0, 0);
            else
                m_vertices[i].Uv1 = new(uvs[i], 0, 0);
        }
    }

    public void SetColours(ReadOnlySpan<Colour32> colours)
    {
        for (int i = 0; i < colours.Length; i++)
            m_vertices[i].Colour = colours[i];
    }

    public void SetTints(ReadOnlySpan<Vector4> tints)
    {
        for (int i = 0; i < tints.Length; i++)
            m_vertices[i].Tint = Colour.From(tints[i]);
    }

    /// <summary>Adds the shape to one in the making.</summary>
    public void AddTo(MeshBuilder into)
    {
        // Indices move up by what the builder already holds: with 10 vertices there, index 2
        // becomes 12. Tints and Uv1 are not passed on.
        int first = into.VertexCount;
        foreach (ref readonly var vertex in Vertices)
            into.Add(vertex.Place, new(vertex.Uv0.X, vertex.Uv0.Y), vertex.Colour);
        // One or two indices left at the end make no triangle: 7 indices give two.
        for (int i = 0; i + 2 < IndexCount; i += 3)
            into.AddTriangle(first + m_indices[i], first + m_indices[i + 1], first + m_indices[i + 2]);
    }

    /// <summary>Takes another shape, as it was built.</summary>
    public void Set(MeshBuilder shape)
    {
        if (m_vertices.Length < shape.VertexCount)
            m_vertices = new Vertex[shape.VertexCount];
        shape.Vertices.CopyTo(m_vertices);
        VertexCount = shape.VertexCount;
        m_bounds = null;
        SetIndices(shape.Triangles);
    }

    /// <summary>Gives all vertices the same two colours.</summary>
    public void Paint(Colour32 colour, Colour32 tint)
    {
        foreach (ref var vertex in m_vertices.AsSpan(0, VertexCount))
            (vertex.Colour, vertex.Tint) = (colour, tint);
    }

    private Bounds Measure()
    {
        if (VertexCount == 0)
            return default;
        // Starts at a vertex, not at zero, or the box would always reach to the origin: places
        // from 5 to 7 would measure 0 to 7.
        var (min, max) = (m_vertices[0].Place, m_vertices[0].Place);
        foreach (ref readonly var vertex in Vertices)
            (min, max) = (Vector3.Min(min, vertex.Place), Vector3.Max(max, vertex.Place));
        return Bounds.Between(min, max);
    }
}
