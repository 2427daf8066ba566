using System.Runtime.InteropServices;

namespace Engine;

/// <summary>A corner of anything that is drawn.</summary>
[StructLayout(LayoutKind.Sequential)]
public struct Vertex
{
    /// <summary>A rectangle that cuts nothing off.</summary>
    public static readonly Vector4 NoClip = new(-1e30f, -1e30f, 1e30f, 1e30f);

    public Vector3 Place;

    /// <summary>The place in the picture, from its upper left corner; the other two are for materials.</summary>
    public Vector4 Uv0;
    public Vector4 Uv1;
    public Colour32 Colour;

    /// <summary>The second colour: what the first is blended towards, by its alpha.</summary>
    public Colour32 Tint;

    /// <summary>What lies outside is cut off: x min, y min, x max, y max, in the space of the places.</summary>
    public Vector4 Clip;
}

/// <summary>Vertices and triangles in the making; effects may rewrite them.</summary>
public sealed class MeshBuilder
{
    private Vertex[] m_vertices = new Vertex[4];
    private int[] m_triangles = new int[6];

    public int VertexCount { get; private set; }
    public int IndexCount { get; private set; }

    public Span<Vertex> Vertices => m_vertices.AsSpan(0, VertexCount);

    /// <summary>Three vertices a triangle.</summary>
    public Span<int> Triangles => m_triangles.AsSpan(0, IndexCount);

    /// <summary>Another number when the triangles join other vertices.</summary>
    internal int Shape
    {
        get
        {
            var hash = new HashCode();
            hash.AddBytes(System.Runtime.InteropServices.MemoryMarshal.AsBytes((ReadOnlySpan<int>)Triangles));
            return hash.ToHashCode();
        }
    }

    public void Clear() => VertexCount = IndexCount = 0;

    /// <summary>Answers the vertex's number.</summary>
    public int Add(Vector3 place, Vector2 uv, Colour32 colour)
    {
        if (VertexCount == m_vertices.Length)
            Array.Resize(ref m_vertices, 2 * m_vertices.Length);
        m_vertices[VertexCount] = new Vertex
        {
            Place = place,
            Uv0 = new(uv, 0, 0),
            Colour = colour,
            Tint = Colour.NoTint,
            Clip = Vertex.NoClip,
        };
        return VertexCount++;
    }

    public void AddTriangle(int a, int b, int c)
    {
        if (IndexCount + 3 > m_triangles.Length)
            Array.Resize(ref m_triangles, 2 * m_triangles.Length);
        m_triangles[IndexCount++] = a;
        m_triangles[IndexCount++] = b;
        m_triangles[IndexCount++] = c;
    }

    /// <summary>A rectangle: bottom left, top left, top right, bottom right. Pictures count from the top, so their v falls upwards.</summary>
    public void AddQuad(Vector2 min, Vector2 max, Vector2 uvMin, Vector2 uvMax, Colour32 colour)
    {
        int first = Add(new(min, 0), new(uvMin.X, uvMax.Y), colour);
        Add(new(min.X, max.Y, 0), uvMin, colour);
        Add(new(max, 0), new(uvMax.X, uvMin.Y), colour);
        Add(new(max.X, min.Y, 0), uvMax, colour);
        AddTriangle(first, first + 1, first + 2);
        AddTriangle(first, first + 2, first + 3);
    }
}
