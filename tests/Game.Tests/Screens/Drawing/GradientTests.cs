/*
 * Checks components that recolour or shift what is drawn: gradients and tints on meshes, overrides
 * on materials, and scrolling texture offsets. The mesh tests build quads by hand, call ModifyMesh
 * directly and compare the vertex colours as one string, so they need no frames. The material and
 * scrolling tests act through the bench's frames, because those components write their values only
 * as frames run.
 */
using System.Numerics;
using Corvane.ZEP.Screens.Drawing;

namespace Game.Tests.Screens.Drawing;

public sealed class GradientTests : IDisposable
{
    private static readonly Colour s_red = new(1, 0, 0), s_green = new(0, 1, 0), s_blue = new(0, 0, 1);

    private readonly Bench m_bench = new();

    public void Dispose() => m_bench.Dispose();

    /// <summary>
    /// The colours are set in the order of a quad's vertices: bottom left, top left, top right,
    /// bottom right. Expected strings can therefore be read corner by corner.
    /// </summary>
    private static T Four<T>(T gradient) where T : BaseCornerGradient
    {
        (gradient.BottomLeftColor, gradient.TopLeftColor, gradient.TopRightColor, gradient.BottomRightColor) = (Colour.White, s_red, s_green, s_blue);
        return gradient;
    }

    private static MeshBuilder Quad(Vector2 min, Vector2 max, int count = 1)
    {
        var mesh = new MeshBuilder();
        for (int i = 0; i < count; i++)
            mesh.AddQuad(min, max, Vector2.Zero, Vector2.One, Colour.White);
        return mesh;
    }

    /// <summary>
    /// The slice drops the leading '#' and the alpha, leaving six hexadecimal digits for each
    /// vertex.
    /// </summary>
    private static string Colours(MeshBuilder mesh) => string.Join(' ', mesh.Vertices.ToArray().Select(v => v.Colour.ToString()[1..7]));

    [Fact]
    public void Corners_have_their_colours_and_children_those_beneath_them()
    {
        var image = Four(Authored.Below<CornerGradientImage>(null, 100, 50));
        var mesh = Quad(default, Vector2.One);
        image.ModifyMesh(mesh);
        Assert.Equal("FFFFFF FF0000 00FF00 0000FF", Colours(mesh));

        var child = Authored.Below<CornerGradientImage_FromParent>(image, 50, 50).With(("parentCornerGradient", image));
        // The child is 50 wide and centred at x = 25, so it covers the right half of its parent,
        // from 0 to 50.
        child.Transform.LocalPosition = new(25, 0, 0);
        mesh = Quad(default, Vector2.One);
        child.ModifyMesh(mesh);
        // The child's left corners lie midway along the parent's edges: white and blue mix to
        // 8080FF, red and green to 808000. Its right corners coincide with the parent's and keep
        // pure green and blue.
        Assert.Equal("8080FF 808000 00FF00 0000FF", Colours(mesh));

        // All 36 corners of a sliced image belong to one corner of the panel.
        var panel = Four(Authored.Below<CornerGradientPanel>(null));
        mesh = Quad(default, Vector2.One, 9);
        panel.ModifyMesh(mesh);
        Assert.All(["FFFFFF", "FF0000", "00FF00", "0000FF"], c => Assert.Equal(9, Colours(mesh).Split(' ').Count(v => v == c)));
    }

    [Fact]
    public void Other_effects_colour_by_height_and_zoom_the_picture()
    {
        var vertical = Authored.Below<VerticalGradientPanel>(null);
        (vertical.BottomColor, vertical.TopColor) = (s_red, s_blue);
        var mesh = Quad(default, new(10, 100));
        // A fifth vertex at a quarter of the height gets three quarters of the bottom red (191,
        // BF) and one quarter of the top blue (64, 40).
        mesh.Add(new(0, 25, 0), default, Colour.White);
        vertical.ModifyMesh(mesh);
        Assert.Equal("FF0000 0000FF 0000FF FF0000 BF0040", Colours(mesh));
        // An empty mesh has no height to measure and must pass without an exception.
        vertical.ModifyMesh(new MeshBuilder());

        var tint = Authored.Below<AdditionnalTint>(null).With(("tint", s_red), ("factor", 0.5f));
        mesh = Quad(default, Vector2.One);
        tint.ModifyMesh(mesh);
        // A factor of 0.5 goes halfway from white to red, so green and blue fall to 80.
        Assert.Equal("FF8080 FF8080 FF8080 FF8080", Colours(mesh));

        var zoom = Authored.Below<ScaleUV1>(null).With(("center", new Vector2(0.5f)), ("scale", new Vector2(2, 0.5f)));
        zoom.ModifyMesh(mesh);
        // Distances from the centre are divided by the scale: 0.5 - 0.5 / 2 = 0.25 and 0.5 - 0.5 /
        // 0.5 = -0.5. The result is read from the second texture coordinate.
        Assert.Equal(new Vector4(0.25f, -0.5f, 0, 0), mesh.Vertices[1].Uv1);
    }

    [Fact]
    public void Materials_are_left_as_they_were_found()
    {
        int anim = Shader.Id("_Anim"), colour = Shader.Id("_MainColor");
        // A copy, because the overrides write into the material itself and would otherwise change
        // the shared one.
        var material = Material.Ui.Copy();
        material.Set(anim, 0.25f);
        var image = Authored.Below<Image>(null);
        image.Material = material;
        // With looks members up on its type argument, so the base class is named here. It also
        // returns that type, which is why the casts below are needed.
        var value = image.SceneObject.Add<materialCanvasFloatOverride>().With<MaterialCanvasOverride>(("parameterName", "_Anim"));
        ((materialCanvasFloatOverride)value).Float = 0.5f;
        image.SceneObject.Add<materialCanvasColorOverride>().With<MaterialCanvasOverride>(("parameterName", "_MainColor"));
        m_bench.Frames();
        Assert.Equal((0.5f, 1), (material.Get(anim).X, material.Get(colour).X));
        material.Set(anim, 0.75f);
        m_bench.Frames();
        Assert.Equal(0.75f, material.Get(anim).X); // only a change is written
        ((materialCanvasFloatOverride)value).Float = 1;
        m_bench.Frames();
        Assert.Equal(1, material.Get(anim).X);
        m_bench.Dispose();
        // Ending the scene puts back the value found at first, 0.25, and removes the colour that
        // the material did not have. The test's own Dispose then runs a second time, so the bench
        // must bear that.
        Assert.Equal((0.25f, false), (material.Get(anim).X, material.Has(colour)));
    }

    [Fact]
    public void A_moved_picture_goes_on_moving_while_it_is_hidden()
    {
        var renderer = new SceneObject("sky").Add<SpriteRenderer>();
        var scrolling = renderer.SceneObject.Add<ScrollingUVs>();
        int offset = Shader.OffsetId("_MainTex");
        renderer.Enabled = false;
        m_bench.Frames(6, 0.1);
        // While the renderer is disabled nothing is written to its own parameters.
        Assert.False(renderer.Own.Has(offset));
        renderer.Enabled = true;
        m_bench.Frames(1, 0.1);
        Assert.Equal(scrolling.UvOffset.X, renderer.Own.Get(offset).X);
        // Seven frames of 0.1 seconds count, including the six hidden ones.
        Assert.Equal(0.7f, scrolling.UvOffset.X, 3);
    }
}
