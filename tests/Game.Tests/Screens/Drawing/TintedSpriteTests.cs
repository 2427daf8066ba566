/*
 * Checks that tinted sprites which look the same share one mesh, counted by key in
 * TintedSpriteMeshManager. A key is made from the sprite and its colours, and a changed colour
 * usually reaches the mesh when the next frame runs. The tests therefore compare mesh identity,
 * keys and counts before and after frames. The last test colours whole subtrees through group
 * components.
 */
using Corvane.ZEP.Screens.Drawing;

namespace Game.Tests.Screens.Drawing;

public sealed class TintedSpriteTests : IDisposable
{
    private static readonly Colour s_red = new(1, 0, 0), s_blue = new(0, 0, 1);

    private readonly Bench m_bench = new();
    private readonly Sprite m_cell = Authored.Picture();

    public void Dispose() => m_bench.Dispose();

    private TintedSpriteRenderer Make(Colour? colour = null)
    {
        var renderer = new SceneObject("cell").Add<TintedSpriteRenderer>();
        renderer.Sprite = m_cell;
        renderer.Color = colour ?? Colour.White;
        return renderer;
    }

    private static Mesh? MeshOf(TintedSpriteRenderer renderer) => renderer.Get<MeshRenderer>()!.Mesh;

    [Theory]
    [InlineData(1, 0.5f, 0, 1, "#FF7F00FF")]
    [InlineData(0.999f, 0, 0, 1, "#FE0000FF")] // cut off, not rounded
    [InlineData(1.2f, 3, -0.5f, 1.01f, "#FFFF00FF")] // neither light nor shadow turns round
    public void Colours_become_bytes(float r, float g, float b, float a, string expected)
    {
        // The colours go into the key as hashes and are read back as bytes, so this covers both
        // directions. Multiplying by white changes nothing, hence one expected value for both: 0.5
        // * 255 = 127.5 gives 7F, and 0.999 * 255 = 254.7 gives FE.
        var key = new ParametersKey(1, ParametersKey.GetColorMulHash(new(r, g, b, a), Colour.White), ParametersKey.GetColorHash(new(r, g, b, a)));
        Assert.Equal((expected, expected), (key.Color.ToString(), key.Tint.ToString()));
    }

    [Fact]
    public void What_looks_alike_shares_a_mesh_that_is_painted_anew_for_all()
    {
        var cells = Enumerable.Range(0, 10).Select(_ => Make()).ToList();
        m_bench.Frames();
        var mesh = MeshOf(cells[0]);
        Assert.NotNull(mesh);
        Assert.All(cells, c => Assert.Same(mesh, MeshOf(c)));
        Assert.Equal(10, TintedSpriteMeshManager.CountOf(cells[0].CurrentKey));

        cells.ForEach(c => c.ColorModifier = s_red);
        // Still the old key, since the new colour is taken up only when a frame runs.
        var white = cells[0].CurrentKey;
        m_bench.Frames();
        // All ten users moved to the same new key, so the mesh goes with them and is repainted
        // rather than replaced.
        Assert.All(cells, c => Assert.Same(mesh, MeshOf(c)));
        Assert.Equal((10, 0), (TintedSpriteMeshManager.CountOf(cells[0].CurrentKey), TintedSpriteMeshManager.CountOf(white)));

        cells[0].Color = s_blue;
        cells[0].ColorModifier = Colour.White;
        m_bench.Frames();
        // Nine others still show the red mesh, so the one that leaves needs its own.
        Assert.NotSame(mesh, MeshOf(cells[0]));
        cells[0].Color = s_red; // exists already
        // Red times white looks the same as white times red. A mesh for that look is there
        // already, so it is taken at once, without a frame.
        Assert.Same(mesh, MeshOf(cells[0]));
    }

    [Fact]
    public void Only_what_is_shown_holds_a_mesh()
    {
        var (shown, hidden) = (Make(), Make(s_blue));
        hidden.SceneObject.Active = false;
        // A colour set while hidden claims no mesh, but must be remembered and used when the
        // object is shown.
        hidden.Color = s_red;
        m_bench.Frames();
        Assert.Null(MeshOf(hidden));
        hidden.SceneObject.Active = true;
        m_bench.Frames();
        Assert.Equal("#FF0000FF", hidden.CurrentKey.Color.ToString());
        Assert.NotNull(MeshOf(hidden));

        // There and back within a frame.
        var before = (shown.CurrentKey, MeshOf(shown));
        shown.Color = s_blue;
        shown.Color = Colour.White;
        m_bench.Frames();
        // Only the state at the frame counts: the same key and mesh are kept, and nothing is
        // rebuilt.
        Assert.Equal(before, (shown.CurrentKey, MeshOf(shown)));

        var box = shown.Bounds;
        shown.Sprite = null;
        // Without a sprite the renderer keeps its last bounds, while its mesh is given back at
        // once, before any frame.
        Assert.Equal((0, box), (shown.CurrentKey.SpriteHash, shown.Bounds));
        Assert.Null(MeshOf(shown));
        Assert.Equal(0, TintedSpriteMeshManager.CountOf(before.CurrentKey));

        // A picture may be unloaded before what shows it.
        var last = hidden.CurrentKey;
        // The sprite goes first, so the renderer must be able to give its mesh back without it.
        m_cell.Free();
        hidden.SceneObject.DestroyNow();
        Assert.Equal(0, TintedSpriteMeshManager.CountOf(last));
        // One more frame shows that nothing left behind still reaches for the freed sprite.
        m_bench.Frames();
    }

    [Fact]
    public void Groups_colour_all_below_them()
    {
        // The board stays inactive until its children and groups are in place, so that they all
        // wake together.
        var board = new SceneObject("board") { Active = false };
        var (cell, plain) = (Make(s_red), new SceneObject("plain").Add<SpriteRenderer>());
        plain.Sprite = m_cell;
        cell.Transform.SetParent(board.Transform, keepWorld: false);
        plain.Transform.SetParent(board.Transform, keepWorld: false);
        var tinted = board.Add<TintedSpriteRendererGroup>();
        var plainGroup = board.Add<SpriteRendererTintGroup>();
        board.Active = true;
        tinted.Color = plainGroup.Color = new(0.5f, 0.5f, 0.5f);
        // Setting the colour only marks the group; UpdateRenderers passes it on and clears the
        // mark.
        Assert.True(tinted.IsDirty);
        tinted.UpdateRenderers();
        plainGroup.UpdateRenderers();
        m_bench.Frames();
        // Red halved is 127.5, cut to 7F. The count of 1 shows that the cell holds a mesh under
        // its new key.
        Assert.Equal((false, "#7F0000FF", 1), (tinted.IsDirty, cell.CurrentKey.Color.ToString(), TintedSpriteMeshManager.CountOf(cell.CurrentKey)));
        var values = new Params();
        plain.Read(values);
        Assert.Equal(0.5f, values.Get(Shader.Id("_Color")).X);
        tinted.SetSpriteColors(s_blue);
        // The group can also replace the sprites' own colours; its tint stays beside them as the
        // modifier.
        Assert.Equal((s_blue, tinted.Color), (cell.Color, cell.ColorModifier));
    }
}
