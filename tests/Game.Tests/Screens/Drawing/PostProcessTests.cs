/*
 * Renders small scenes into a 10 by 10 target and checks the red byte of single pixels. The
 * constructor sets up a camera whose pixels match world units, DotBehind puts one white pixel in
 * front of it and a filter on it, and Red reads the target after a frame. Shaders come either from
 * the game's archive or from source written in the test.
 */
using Corvane.ZEP.Screens.Drawing;

namespace Game.Tests.Screens.Drawing;

/// <summary>What only the graphics card decides: read back pixel by pixel.</summary>
public sealed class PostProcessTests : IDisposable
{
    private readonly Bench m_bench = new(GraphicsMode.Offscreen, 10, 10);
    private readonly Camera m_camera = new SceneObject("camera").Add<Camera>();

    public PostProcessTests()
    {
        m_camera.Transform.Position = new(0, 0, -100);
        (m_camera.Size, m_camera.Target) = (5, new RenderTexture(10, 10)); // a pixel a unit
    }

    public void Dispose() => m_bench.Dispose();

    /// <summary>
    /// Four bytes a pixel and ten pixels a row, with row 0 at the top.
    /// </summary>
    private byte Red(int x, int y) => m_camera.Target!.Read()[4 * (10 * y + x)];

    private static Texture Pixel(byte r, byte g, byte b, byte a)
    {
        var texture = new Texture(1, 1);
        texture.Write(0, 0, 1, 1, [r, g, b, a]);
        return texture;
    }

    private PostProcessGeneric DotBehind(Shader shader)
    {
        var dot = new SceneObject("dot").Add<SpriteRenderer>();
        // With its pivot in the corner and one pixel to the unit, the dot fills the square from
        // (0, 0) to (1, 1), which is column 5, row 4.
        dot.Sprite = new Sprite(Texture.White, new(0, 0, 1, 1), new(0, 0), 1);
        var filter = m_camera.SceneObject.Add<PostProcessGeneric>();
        filter.Shader = shader;
        return filter;
    }

    [Theory]
    [InlineData(PostProcessGeneric.FilterType.diamond, true)]
    [InlineData(PostProcessGeneric.FilterType.square, true)]
    [InlineData(PostProcessGeneric.FilterType.line, false)]
    [InlineData(PostProcessGeneric.FilterType.cross, true)]
    public void The_games_filters_smear_in_their_shape(PostProcessGeneric.FilterType type, bool above)
    {
        var opening = Archive.Open("looks");
        // The archive opens in the background, so frames must run until it is done before Result
        // is read.
        m_bench.Until(() => opening.Done);
        var filter = DotBehind(opening.Result!.Load<Shader>("Filters")!).With(("filterType", type));
        filter.Param = new(1, 0, 0, 0);
        m_bench.Frames();
        // Neither 0 nor 255: the dot has given some of its light to its neighbours but kept some.
        Assert.InRange(Red(5, 4), 1, 254);
        // All four shapes reach the pixel to the right; the line alone leaves the pixel above
        // dark.
        Assert.Equal((true, above), (Red(6, 4) > 0, Red(5, 3) > 0));
    }

    [Fact]
    public void A_filter_runs_as_often_as_asked()
    {
        var filter = DotBehind(new Shader("Left", """
            uniform vec4 _Param;
            #pass diamond
            vec4 shade() { return texture(_MainTex, uv0.xy + vec2(_Param.x, 0.0)); }
            #pass line
            vec4 shade() { return texture(_MainTex, uv0.xy).gggg * 0.5; }
            """));
        filter.Param = new(0.1f, 0, 0, 0); // a pixel to the left
        // Without iterations the picture must arrive unfiltered, not black.
        filter.Iterations = 0;
        m_bench.Frames();
        Assert.Equal((255, 0), (Red(5, 4), Red(2, 4)));
        filter.Iterations = 3;
        m_bench.Frames();
        // Each run works on the result of the one before: three steps of one pixel take the dot
        // from column 5 to column 2.
        Assert.Equal((0, 255), (Red(5, 4), Red(2, 4)));
        filter.With(("filterType", PostProcessGeneric.FilterType.line));
        filter.Iterations = 1;
        m_bench.Frames();
        // The filter type picks the pass of that name. It halves white, 255 * 0.5 = 127.5, and
        // either rounding is accepted.
        Assert.InRange(Red(5, 4), 127, 128);
    }

    [Fact]
    public void A_picture_may_have_its_alpha_in_another()
    {
        // The alpha is taken from the red channel of the second texture: 51 / 255 = 0.2, which
        // leaves 51 of full red over black. At 0.1 pixels to the unit the single pixel is ten
        // units wide and fills the view.
        var sprite = new Sprite(Pixel(255, 0, 0, 255), new(0, 0, 1, 1), new(0.5f), 0.1f) { AlphaTexture = Pixel(51, 0, 0, 255) };
        var renderer = new SceneObject("tinted").Add<TintedSpriteRenderer>();
        renderer.Sprite = sprite;
        m_bench.Frames();
        Assert.Equal(51, Red(5, 5));
        // Removed first, so that the second reading comes from the canvas's renderer alone.
        renderer.SceneObject.Destroy();
        var canvas = Authored.Below<Canvas>(null);
        canvas.Kind = CanvasKind.World;
        Authored.Below<UISpriteRenderer>(canvas, 10, 10).Sprite = sprite;
        m_bench.Frames(2);
        Assert.Equal(51, Red(5, 5));
    }
}
