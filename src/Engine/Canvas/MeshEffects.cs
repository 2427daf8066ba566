using System.Numerics;

namespace Engine;

internal static class MeshEffects
{
    /// <summary>The graphic beside an effect is to be built again.</summary>
    public static void Changed(Component effect)
    {
        if (effect.Owner is { } owner && !owner.Doomed && owner.Get<Graphic>() is { } graphic)
            graphic.Dirty(Dirt.Vertices);
    }

    /// <summary>Draws the first triangles of a mesh once more, moved and in one colour, behind all others.</summary>
    public static void AddBehind(MeshBuilder mesh, int vertices, int indices, Vector2 by, Colour colour)
    {
        int first = mesh.Count;
        for (int i = 0; i < vertices; i++)
        {
            var vertex = mesh.Vertices[i];
            vertex.Place += new Vector3(by, 0);
            vertex.Colour = colour.WithAlpha(colour.A * vertex.Colour.A / 255f);
            mesh.Add(vertex);
        }
        mesh.RepeatBehind(indices, first);
    }
}
