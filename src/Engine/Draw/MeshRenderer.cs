/*
 * Adds a mesh's vertices to the draw list and then rewrites the newly added ones in place: into
 * world space, with this renderer's clip and, where they differ from the usual, its colour and
 * tint.
 */
namespace Engine;

/// <summary>Draws a mesh in the scene. Its texture is the parameter or the material's "_MainTex".</summary>
public sealed partial class MeshRenderer : Renderer
{
    private static readonly int s_texture = Shader.Id("_MainTex");

    [Authored]
    public Mesh? Mesh { get; set; }

    public override Bounds Bounds => Mesh == null ? new(Transform.Position, default) : Boxes.ToWorld(Mesh.Bounds, Transform.LocalToWorld);

    private protected override void Draw(DrawList into)
    {
        if (Mesh is not { IsDead: false, IndexCount: > 0 } mesh)
            return;
        into.Add(Used, TextureParameter ?? Used.GetTexture(s_texture) ?? Texture.White, Values, mesh.Vertices, mesh.Indices);
        ref readonly var toWorld = ref Owner!.Transform.World;
        bool coloured = ColourParameter != Colour.White, tinted = TintParameter.A > 0;
        // Add has just put this mesh's vertices at the end, so the last VertexCount are the ones
        // to change: with 100 before and 24 added, those from 100 to 123.
        foreach (ref var vertex in into.Vertices[^mesh.VertexCount..])
        {
            vertex.Place = Vector3.Transform(vertex.Place, toWorld);
            vertex.Clip = Clip;
            if (coloured)
                vertex.Colour = (Colour)vertex.Colour * ColourParameter;
            if (tinted)
                vertex.Tint = TintParameter;
        }
    }
}
