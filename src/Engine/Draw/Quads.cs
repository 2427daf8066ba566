namespace Engine;

/// <summary>Adds single pictures, standing free in the world.</summary>
internal static class Quads
{
    /// <summary>A picture around a place, reaching one x and one y to each side.</summary>
    internal static void Add(DrawList into, Material material, Texture texture, Params? values, Vector3 place, Vector3 x, Vector3 y,
        Vector2 uvMin, Vector2 uvMax, Colour32 colour, Colour32 tint, Vector4 clip)
    {
        into.Add(material, texture, values, 4, 6, out var shape, out var triangles, out int first);
        Set(out shape[0], place - x - y, new(uvMin.X, uvMax.Y, 0, 0));
        Set(out shape[1], place - x + y, new(uvMin, 0, 0));
        Set(out shape[2], place + x + y, new(uvMax.X, uvMin.Y, 0, 0));
        Set(out shape[3], place + x - y, new(uvMax, 0, 0));
        Join(triangles, first);

        void Set(out Vertex v, Vector3 at, Vector4 uv) => v = new() { Place = at, Uv0 = uv, Colour = colour, Tint = tint, Clip = clip };
    }

    /// <summary>Two triangles over four vertices that go round.</summary>
    internal static void Join(Span<int> triangles, int first)
    {
        triangles[0] = triangles[3] = first;
        triangles[1] = first + 1;
        triangles[2] = triangles[4] = first + 2;
        triangles[5] = first + 3;
    }
}
