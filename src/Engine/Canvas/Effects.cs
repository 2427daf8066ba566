/*
 * Two effects that rewrite a graphic's mesh while it is rebuilt. Graphic.Rebuild calls Change on
 * each working effect in component order, after Build, so a later effect meets the vertices that
 * earlier ones left. Setters and switching on or off only report to MeshEffects.Changed; the mesh
 * itself is touched in Change alone.
 */
namespace Engine;

/// <summary>A line round a graphic. Letters have a real one; all else is drawn again, moved to the corners.</summary>
public sealed partial class Outline : Component, IMeshEffect
{
    private Colour m_colour = Colour.Black;
    private float m_distance = 3;

    [Authored]
    public Colour Colour
    {
        get => m_colour;
        set
        {
            m_colour = value;
            MeshEffects.Changed(this);
        }
    }

    /// <summary>Its width in canvas units.</summary>
    [Authored]
    public float Distance
    {
        get => m_distance;
        set
        {
            m_distance = value;
            MeshEffects.Changed(this);
        }
    }

    public void Change(MeshBuilder mesh)
    {
        if (Get<Text>() is { } text)
        {
            // Four vertices a quad: with 5 quads, vertices 0 to 19 get the outline's colour as
            // tint, and those from 20 on their own colour, opaque.
            int own = text.Layout.Quads.Length * 4;
            for (int i = 0; i < mesh.VertexCount; i++)
                mesh.Vertices[i].Tint = i < own ? m_colour : mesh.Vertices[i].Colour with { A = 255 }; // the rest are shadows
            return;
        }
        // Counted once before the loop, so each corner copies the graphic as it came and not the
        // copies of earlier corners.
        int vertices = mesh.VertexCount, indices = mesh.IndexCount;
        for (int corner = 0; corner < 4; corner++)
        {
            // With a distance of 3 the corners run (-3, -3), (-3, 3), (3, -3), (3, 3).
            var by = new Vector2(corner < 2 ? -m_distance : m_distance, corner % 2 == 0 ? -m_distance : m_distance);
            MeshEffects.AddBehind(mesh, vertices, indices, by, m_colour, letters: false);
        }
    }

    protected internal override void WhenEnabled() => MeshEffects.Changed(this);

    protected internal override void WhenDisabled() => MeshEffects.Changed(this);
}

/// <summary>The graphic once more behind itself, in one colour.</summary>
public sealed partial class Shadow : Component, IMeshEffect
{
    private Colour m_colour = new(0, 0, 0, 0.5f);
    private Vector2 m_distance = new(3, -3);

    [Authored]
    public Colour Colour
    {
        get => m_colour;
        set
        {
            m_colour = value;
            MeshEffects.Changed(this);
        }
    }

    [Authored]
    public Vector2 Distance
    {
        get => m_distance;
        set
        {
            m_distance = value;
            MeshEffects.Changed(this);
        }
    }

    /// <summary>
    /// Takes the whole mesh as it stands, so what an effect before it added gets a shadow too.
    /// </summary>
    public void Change(MeshBuilder mesh) => MeshEffects.AddBehind(mesh, mesh.VertexCount, mesh.IndexCount, m_distance, m_colour, Get<Text>() is { });

    protected internal override void WhenEnabled() => MeshEffects.Changed(this);

    /// <summary>
    /// Rebuild skips an effect that isn't working, so the shadow goes only once the mesh is built
    /// again.
    /// </summary>
    protected internal override void WhenDisabled() => MeshEffects.Changed(this);
}
