namespace Engine;

internal static class MeshEffects
{
    /// <summary>The graphic beside an effect is to be built again.</summary>
    public static void Changed(Component effect)
    {
        if (effect.Owner is { Doomed: false } owner && owner.Get<Graphic>() is { } graphic)
            graphic.Dirty(Dirt.Vertices);
    }

    /// <summary>
    /// Draws the first triangles of a mesh once more, moved and in one colour, behind all others. The first vertices stay the
    /// graphic's own, which other effects count.
    /// </summary>
    public static void AddBehind(MeshBuilder mesh, int vertices, int indices, Vector2 by, Colour colour, bool letters)
    {
        int first = mesh.VertexCount, before = mesh.IndexCount;
        for (int i = 0; i < vertices; i++)
        {
            var vertex = mesh.Vertices[i];
            int at = mesh.Add(vertex.Place + new Vector3(by, 0), default, colour.WithAlpha(colour.A * vertex.Colour.A / 255f));
            ref var copy = ref mesh.Vertices[at];
            (copy.Uv0, copy.Uv1) = (vertex.Uv0, vertex.Uv1);
            // The second colour hides the picture's own; of letters it is the outline's, if they have one.
            if (!letters || vertex.Tint.A > 0)
                copy.Tint = colour.WithAlpha(1);
        }
        // The graphic's own triangles are always the last.
        int own = before - indices;
        for (int i = own; i < before; i += 3)
        {
            var triangles = mesh.Triangles;
            mesh.AddTriangle(triangles[i] + first, triangles[i + 1] + first, triangles[i + 2] + first);
        }
        // What was added last is brought to the front: turned round as a whole, then each part back.
        var all = mesh.Triangles;
        all.Reverse();
        all[..(all.Length - before)].Reverse();
        all[(all.Length - before)..].Reverse();
    }
}
