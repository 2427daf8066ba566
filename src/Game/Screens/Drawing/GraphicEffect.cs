/*
 * Lets effects rewrite a graphic's vertices, and blends vertex colours as one such effect.
 * Enabling, disabling or animating an effect only marks the neighbouring graphic's vertices dirty.
 * The mesh then comes in through Change, which hands it to ModifyMesh, where the subclass edits
 * the vertices in place.
 */
namespace Corvane.ZEP.Screens.Drawing;

/// <summary>Rewrites the vertices of the graphic beside it each time they are built.</summary>
public abstract partial class GraphicEffect : Component, IMeshEffect
{
    void IMeshEffect.Change(MeshBuilder mesh) => ModifyMesh(mesh);

    public abstract void ModifyMesh(MeshBuilder mesh);

    protected override void WhenEnabled() => Rebuild();

    protected override void WhenDisabled() => Rebuild();

    protected override void WhenAnimated() => Rebuild();

    protected static void Multiply(ref Vertex vertex, Colour by) => vertex.Colour = vertex.Colour * by;

    protected void Rebuild()
    {
        if (Get<Graphic>().Is(out Graphic? graphic))
            graphic.Dirty(Dirt.Vertices);
    }
}

/// <summary>Blends a graphic's colours towards another.</summary>
public sealed partial class AdditionnalTint : GraphicEffect
{
    [Authored] private Colour m_tint = Colour.White;
    [Authored] private float m_factor;

    public override void ModifyMesh(MeshBuilder mesh)
    {
        // At a factor of 0.25, a red of 1 and a tint red of 0 give 1 * 0.75 + 0 * 0.25 = 0.75.
        foreach (ref var vertex in mesh.Vertices)
            vertex.Colour = Colour.From(((Colour)vertex.Colour).ToVector() * (1 - m_factor) + m_tint.ToVector() * m_factor);
    }
}
