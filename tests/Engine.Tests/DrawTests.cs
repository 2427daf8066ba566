/*
 * Draws small scenes offscreen and compares pixels, and in places also draw calls, texture memory
 * and garbage. DrawTests holds a bench of 200 by 100 pixels and a camera; its tests mostly place
 * sprites with Square and read them with At, which runs a frame first, so a change shows in the
 * next At without further steps. The tests of pictures go through TextureKind, where Prepare
 * decodes the file and Make turns the result into a texture. Painting is a camera filter for the
 * test of filters, and TextureTests makes benches of its own because it needs one without drawing
 * and one with it.
 */
using System.Numerics;
using SkiaSharp;

namespace Engine.Tests;

public sealed class DrawTests : IDisposable
{
    /// <summary>
    /// Initialisers run from top to bottom, so the bench is there before the camera's object is
    /// made.
    /// </summary>
    private readonly Bench m_bench = new(GraphicsMode.Offscreen, 200, 100);
    private readonly Camera m_camera = new SceneObject("camera").Add<Camera>();

    public DrawTests()
    {
        m_camera.Transform.Position = new(0, 0, -100);
        // Size is half the height of the view: 10 units on 100 pixels. The view thus reaches from
        // -10 to 10 across and from -5 to 5 upwards.
        m_camera.Size = 5; // ten pixels a unit
    }

    public void Dispose() => m_bench.Dispose();

    private static SpriteRenderer Square(Colour colour, Vector3 at, float size = 2)
    {
        var renderer = new SceneObject("square").Add<SpriteRenderer>();
        // The last argument is texels per unit. One texel at 1 / size of them makes a square of
        // size units, 2 by default.
        renderer.Sprite = new Sprite(Texture.White, new(0, 0, 1, 1), new(0.5f), 1 / size);
        renderer.Colour = colour;
        renderer.Transform.Position = at;
        return renderer;
    }

    /// <summary>The colour at a place of the world.</summary>
    private string At(float x, float y)
    {
        m_bench.Frames();
        byte[] pixels = Drawing.ReadScreen();
        // Rows count from the top and a pixel has four bytes: (3, 0) is row 50, column 130, so
        // byte 40520. The place must lie within the view. Alpha isn't passed on, so the FF at the
        // end of the expected texts says nothing about the screen.
        int i = ((int)(50 - 10 * y) * 200 + (int)(100 + 10 * x)) * 4;
        return new Colour32(pixels[i], pixels[i + 1], pixels[i + 2]).ToString();
    }

    [Fact]
    public void What_is_in_front_follows_its_keys_in_their_order()
    {
        var red = Square(new(1, 0, 0), default);
        var green = Square(new(0, 1, 0), default);
        Assert.Equal("#00FF00FF", At(0, 0)); // later in the tree
        red.Transform.Position = new(0, 0, -1);
        Assert.Equal("#FF0000FF", At(0, 0)); // nearer
        // Red is still nearer here, so Order must count before depth.
        green.Order = 1;
        Assert.Equal("#00FF00FF", At(0, 0));
        // Sorting layers are named from back to front. Front beats Default although green has the
        // higher Order.
        Layers.Set([], ["Behind", "Default", "Front"]);
        red.SortingLayer = Layers.Sorting("Front");
        Assert.Equal("#FF0000FF", At(0, 0));
        red.SceneObject.Layer = 3;
        // Clears bit 3, the layer red has just been given, so this camera leaves red out and green
        // shows again.
        m_camera.Mask = ~(1 << 3);
        Assert.Equal("#00FF00FF", At(0, 0));
        Assert.Equal("#000000FF", At(3, 0));
    }

    [Fact]
    public void Colours_tints_and_clips_cost_no_batch()
    {
        Square(new(1, 1, 1, 0.5f), new(-3, 0, 0));
        // The tint's alpha says how far to go towards its colour: half red and half blue, still
        // opaque. Multiplying the two would give black.
        Square(new(1, 0, 0), new(0, 0, 0)).Tint = new(0, 0, 1, 0.5f);
        var clipped = Square(new(0, 1, 0), new(3, 0, 0));
        var values = new Params();
        // Left, lower, right and upper edge in world units, with infinity for an open side. The
        // square reaches from 2 to 4, so 2.5 is cut off and 3.5 is seen.
        values.Set(Shader.Id("_ClipRect"), new Vector4(3, float.NegativeInfinity, float.PositiveInfinity, float.PositiveInfinity));
        clipped.Write(values);
        Assert.Equal(("#808080FF", "#7F0080FF"), (At(-3, 0), At(0, 0)));
        Assert.Equal(("#000000FF", "#00FF00FF"), (At(2.5f, 0), At(3.5f, 0)));
        Assert.Equal(1, Gpu.Calls);
        // Unlike the clip, this parameter can't share a batch, so the square that has it costs a
        // second call.
        values.Set(Shader.Id("_Anim"), 1f);
        clipped.Write(values);
        m_bench.Frames();
        Assert.Equal(2, Gpu.Calls);
    }

    [Theory]
    [InlineData(TextureKind.PAGE, 768, true)]
    [InlineData(TextureKind.PAGE, 1080, false)]
    [InlineData("", 768, false)]
    public void Of_small_pictures_only_pages_are_held_at_half_their_size_and_only_in_a_low_window(string settings, int windowHeight, bool isHalf)
    {
        using var picture = new SKBitmap(new SKImageInfo(480, 680, SKColorType.Rgba8888));
        using var file = picture.Encode(SKEncodedImageFormat.Png, 100);
        var (kind, entry) = (new TextureKind(), new AssetEntry("small", "Texture", "small.png", settings, []));
        Window.Resize(1366, windowHeight);
        // Only Prepare runs with the switch on, so the choice of half or whole must be made there
        // and be carried in what it returns. The switch is static and has to go off again for
        // other tests.
        TextureKind.HoldsHalves = true;
        object prepared = kind.Prepare(file.ToArray(), entry);
        TextureKind.HoldsHalves = false;
        var texture = (Texture)kind.Make(prepared, entry, null!, p => Assert.Fail(p.ToString()));
        Assert.Equal(isHalf, texture.IsHalf);
        texture.Free();
    }

    [Fact]
    public void A_large_picture_is_held_at_half_its_size_until_it_is_drawn_larger()
    {
        const int SIDE = 1024;
        using var stripes = new SKBitmap(new SKImageInfo(SIDE, SIDE, SKColorType.Rgba8888));
        // The width is even, so columns alternate between white and black. Halving blends each
        // pair into grey, hence a pixel tells which size is held: grey for the half, pure white
        // and black for the whole.
        stripes.Pixels = [.. Enumerable.Range(0, SIDE * SIDE).Select(i => i % 2 == 0 ? SKColors.White : SKColors.Black)];
        using var file = stripes.Encode(SKEncodedImageFormat.Png, 100);
        var (kind, entry) = (new TextureKind(), new AssetEntry("stripes", "Texture", "stripes.png", "", []));
        TextureKind.HoldsHalves = true;
        object prepared = kind.Prepare(file.ToArray(), entry);
        TextureKind.HoldsHalves = false;
        var shown = Square(Colour.White, default);
        m_bench.Frames(); // the screen is a texture, too
        GC.Collect(); // those of other tests go now, not in the midst of this one
        GC.WaitForPendingFinalizers();
        // Later figures are differences from this one, so whatever else needs a texture has to
        // exist by now.
        long before = Texture.BytesInUse;
        var texture = (Texture)kind.Make(prepared, entry, null!, p => Assert.Fail(p.ToString()));
        // The texture reports the size of the picture, not of what is held, so sprites can be cut
        // the same way in both cases.
        Assert.Equal((SIDE, SIDE), (texture.Width, texture.Height));

        Show(texelsAPixel: 2);
        // Neighbouring pixels, columns 100 and 101.
        Assert.Equal(("#808080FF", "#808080FF"), (At(0.05f, 0), At(0.15f, 0)));
        // Half the side is a quarter of the texels, at 4 bytes each, and a third more for the
        // smaller levels: 1398101 bytes. The whole picture takes four times that, 5592405.
        Assert.Equal(SIDE * SIDE * 4 / 3, Texture.BytesInUse - before);
        Assert.False(Texture.AreSomeSoft);

        // Who only sees it large while pictures are spared doesn't need that afterwards, however soon they are spared again.
        Texture.AreSpared = true;
        // One texel a pixel is more than the half can give, so the texture counts as soft until
        // the whole picture has been loaded.
        Show(texelsAPixel: 1);
        m_bench.Frames();
        Assert.True(Texture.AreSomeSoft);
        m_bench.Until(() => !Texture.AreSomeSoft);
        Assert.Equal(("#FFFFFFFF", "#000000FF"), (At(0.05f, 0), At(0.15f, 0)));
        m_bench.Frames(20, seconds: 1);
        // Even while pictures are spared, one that is shown large stays whole.
        Assert.Equal(SIDE * SIDE * 4 * 4L / 3, Texture.BytesInUse - before);
        Texture.AreSpared = false;
        Show(texelsAPixel: 2);
        Texture.AreSpared = true;
        // On and off without a frame in between: this must not count as having seen it large
        // outside of sparing, so it shrinks to half in the frames that follow.
        Texture.AreSpared = false;
        m_bench.Frames(40, seconds: 1);
        Assert.Equal(SIDE * SIDE * 4 / 3, Texture.BytesInUse - before);

        // Who has seen it large before, or even larger than it is, finds it whole again.
        Show(texelsAPixel: 0.7f);
        m_bench.Frames();
        Show(texelsAPixel: 2);
        m_bench.Frames(20, seconds: 1);
        // Shown small again, yet still whole after 20 frames, because it was seen large while
        // nothing was spared.
        Assert.Equal(SIDE * SIDE * 4 * 4L / 3, Texture.BytesInUse - before);
        Texture.AreSpared = true;
        m_bench.Frames(20, seconds: 1);
        // Sparing takes the whole picture away from one that is shown small, without waiting as
        // long as usual.
        Assert.Equal(SIDE * SIDE * 4 / 3, Texture.BytesInUse - before);
        Assert.Equal(("#808080FF", "#808080FF"), (At(0.05f, 0), At(0.15f, 0)));
        Texture.AreSpared = false;
        // Here the whole picture comes back by itself, although it is still shown at two texels a
        // pixel.
        m_bench.Until(() => !Texture.AreSomeSoft);
        Assert.Equal(SIDE * SIDE * 4 * 4L / 3, Texture.BytesInUse - before);

        // Not for ever, though.
        m_bench.Frames(40, seconds: 1);
        Assert.Equal(SIDE * SIDE * 4 / 3, Texture.BytesInUse - before);

        // Looking for such pictures leaves no garbage.
        Assert.Equal(0, Garbage.Of(() => m_bench.Frames(5, seconds: 1)));

        // Ten pixels make a unit, so ten times texelsAPixel texels per unit put that many texels
        // on a pixel. It reads texture when called, so it can't be used before that is made.
        void Show(float texelsAPixel) => shown.Sprite = new Sprite(texture, new(0, 0, SIDE, SIDE), new(0.5f), 10 * texelsAPixel);
    }

    [Fact]
    public void A_backdrop_that_is_painted_in_parts_looks_as_if_all_of_it_were_drawn()
    {
        var ground = Square(new(0.2f, 0.4f, 0.6f), default);
        // 2 units times 20 cover the whole view of 20 by 10.
        ground.Transform.LocalScale = new(20, 20, 1);
        ground.Order = -9;
        // Half transparent and 2 wide at steps of 1, so neighbours overlap and a part painted
        // twice or in the wrong order would show in the blend.
        var squares = Enumerable.Range(0, 6).Select(i => Square(new(i % 2, 0.5f, 0.3f, 0.7f), new(i - 3, i % 3 - 1, 0))).ToList();
        squares.ForEach(s => s.Order = -1);
        var glow = new Params();
        var shader = new Shader("Glow", "uniform float _Glow = 0.2; vec4 shade() { return vec4(_Glow, 0.0, 0.0, 1.0); }");
        squares[5].Shared = new Material(shader);
        var backdrop = ground.SceneObject.Add<Backdrop>();
        Bench.PaintFrames();
        m_bench.Frames(3);
        // Mixes moving, recolouring, hiding and new parameters among the squares, while squares[4]
        // is left alone, so that changing things pass over one that stays.
        for (int frame = 0; frame < 9; frame++)
        {
            squares[frame % 4].Transform.Position += new Vector3(0.8f, frame % 3 - 1, 0);
            squares[frame % 2].Colour = new(0.1f * frame, 1, 0, 0.5f);
            squares[frame % 3 + 1].SceneObject.Active = frame % 2 == 0;
            glow.Set(Shader.Id("_Glow"), 0.1f * frame);
            squares[5].Write(glow);
            m_bench.Frames();
        }
        m_bench.Frames(3); // what moved slowly comes a little later
        byte[] inParts = Drawing.ReadScreen();
        // The same scene without the backdrop is the standard, and the two images must agree in
        // each byte. The first has to be read before this.
        backdrop.Enabled = false;
        m_bench.Frames();
        Assert.Equal(Drawing.ReadScreen(), inParts);
    }

    [Fact]
    public void Pictures_stand_upright_on_the_screen_and_in_textures()
    {
        var texture = new Texture(1, 2) { Smooth = false };
        texture.Write(0, 0, 1, 2, [255, 0, 0, 255, 0, 0, 255, 255]); // red over blue
        var target = new RenderTexture(40, 40);
        // Stands at x = 50, outside the main camera's view, so the picture reaches the screen only
        // by way of the target.
        var inner = new SceneObject("inner").Add<Camera>();
        inner.Transform.Position = new(50, 0, -100);
        inner.Size = 1;
        inner.Target = target;
        Square(Colour.White, new(50, 0, 0)).Sprite = new Sprite(texture, new(0, 0, 1, 2), new(0.5f), 1);
        Square(Colour.White, default).Sprite = new Sprite(target, new(0, 0, 40, 40), new(0.5f), 10);
        // Draws after the inner camera, so the target is filled when the screen shows it.
        m_camera.Order = 1;
        Assert.Equal(("#FF0000FF", "#0000FFFF"), (At(0, 1), At(0, -1)));
        // Red byte of row 5, column 20. Rows are read from the top, where the red half is.
        Assert.Equal(255, target.Read()[4 * (40 * 5 + 20)]);
        var above = m_camera.WorldToScreen(new(1, 2, 0));
        // Ten pixels a unit from the middle: 100 + 10 across and 50 + 20 up, counted from the
        // lower edge, with the distance from the camera as depth.
        Assert.Equal(new Vector3(110, 70, 100), above);
        Assert.True(Vector3.Distance(new(1, 2, 0), m_camera.ScreenToWorld(above)) < 1e-5f);
    }

    [Fact]
    public void A_texture_keeps_depths_once_a_solid_body_is_drawn_into_it()
    {
        var target = m_camera.Target = new RenderTexture(4, 4);
        var near = Square(new(1, 0, 0), new(0, 0, -1), size: 20);
        var far = Square(new(0, 1, 0), default, size: 20);
        far.Order = 1;
        // A tuple is evaluated from left to right, so Drawn runs its frame before HasDepth is
        // read. Without a depth test the higher Order wins, though red is nearer.
        Assert.Equal(("00FF00FF", false), (Drawn(), target.HasDepth));

        // With the test the nearer one wins whatever its Order, and the target gets its depths
        // when it is next drawn into.
        near.Shared = far.Shared = new Material(Shader.Sprite) { DepthTest = true };
        Assert.Equal(("FF0000FF", true), (Drawn(), target.HasDepth));
        near.Transform.Position = new(0, 0, 1);
        Assert.Equal("00FF00FF", Drawn());

        // The first four bytes, one corner pixel as RGBA, are enough because both squares cover
        // the whole target.
        string Drawn()
        {
            m_bench.Frames();
            return Convert.ToHexString(target.Read(), 0, 4);
        }
    }

    [Fact]
    public void A_shader_that_is_loaded_again_is_not_compiled_again()
    {
        var first = ProgramOf("1.0", ShaderNeeds.None);
        Assert.Same(first, ProgramOf("1.0", ShaderNeeds.None));
        Assert.NotSame(first, ProgramOf("0.5", ShaderNeeds.None));
        Assert.NotSame(first, ProgramOf("1.0", ShaderNeeds.Clipping));

        // Makes a new Shader each time, so a program that is the same object can come only from a
        // store that goes by source and needs.
        static ShaderProgram ProgramOf(string grey, ShaderNeeds needs) => new Shader("Grey", $"vec4 shade() {{ return vec4({grey}); }}").Program("Main", needs);
    }

    [Fact]
    public void Parameters_end_with_their_batch()
    {
        var material = new Material(new Shader("Strength", """
            uniform float _Strength = 0.2;
            vec4 shade() { return vec4(_Strength, 0.0, 0.0, 1.0); }
            """));
        var strong = Square(Colour.White, new(-3, 0, 0));
        var usual = Square(Colour.White, default);
        strong.Shared = usual.Shared = material;
        var values = new Params();
        values.Set(Shader.Id("_Strength"), 1f);
        strong.Write(values);
        // Both share a material, but only strong was given a value. The other must fall back on
        // the 0.2 in the source, 51 of 255 or hex 33, and not inherit the 1 of its neighbour.
        Assert.Equal(("#FF0000FF", "#330000FF"), (At(-3, 0), At(0, 0)));

        // A material's own picture is no other thing's.
        var green = new Texture(1, 1);
        green.Write(0, 0, 1, 1, [0, 255, 0, 255]);
        var mesh = new SceneObject("mesh").Add<MeshRenderer>();
        mesh.Mesh = new Mesh();
        mesh.Mesh.SetPositions([new(3, -1, 0), new(3, 1, 0), new(5, 1, 0)]);
        mesh.Mesh.SetIndices([0, 1, 2]);
        mesh.Own.Set(Shader.Id("_MainTex"), green);
        // Comes after the mesh and has no picture parameter of its own, so it would turn green if
        // that of the mesh stayed set.
        Square(Colour.White, new(7, 0, 0));
        Assert.Equal(("#00FF00FF", "#FFFFFFFF"), (At(3.5f, 0.5f), At(7, 0)));
    }

    [Fact]
    public void What_the_driver_refuses_is_drawn_plainly()
    {
        // Announced beforehand, one text for each fault: a source that doesn't compile and a pass
        // that doesn't exist. The squares must still appear in their own colours.
        LoggedErrors.Expect("The shader Broken", "has no pass Missing");
        Square(new(1, 0, 0), default).Shared = new Material(new Shader("Broken", "vec4 shade() { return nonsense; }"));
        Square(new(0, 1, 0), new(3, 0, 0)).Shared = new Material(Shader.Sprite, "Missing");
        Assert.Equal(("#FF0000FF", "#00FF00FF"), (At(0, 0), At(3, 0)));
    }

    [Fact]
    public void Changing_parameters_in_a_steady_frame_allocates_nothing()
    {
        var square = Square(Colour.White, default);
        var values = new Params();
        Assert.Equal(0, Garbage.Of(() => Run(100)));

        void Run(int frames)
        {
            for (int i = 0; i < frames; i++)
            {
                // The values depend on i, so each frame really has something new to pass on. The
                // Params object is reused, since a new one each time would itself be garbage.
                values.Set(Shader.Id("_Color"), new Colour(i * 0.01f, 0, 0));
                values.Set(Shader.Id("_Anim"), i);
                square.Write(values);
                m_bench.Frames();
            }
        }
    }

    [Fact]
    public void Filters_change_the_finished_image_one_after_the_other()
    {
        Square(new(1, 0, 0), default);
        m_camera.ClearColour = new(0, 0, 1);
        var green = m_camera.SceneObject.Add<Painting>();
        // Swaps red and green, so the square turns green while the blue ground stays as it is.
        green.With = new Material(new Shader("Green", "vec4 shade() { return texture(_MainTex, uv0.xy).grba; }"));
        var half = m_camera.SceneObject.Add<Painting>();
        half.With = new Material(new Shader("Half", "vec4 shade() { vec4 c = texture(_MainTex, uv0.xy); return vec4(c.rgb * 0.2, c.a); }"));
        Assert.Equal(("#003300FF", "#0000FFFF"), (At(0, 0), At(5, 0)));
        half.Enabled = false;
        Assert.Equal("#00FF00FF", At(0, 0));
    }
}

/// <summary>Draws the image again with a material.</summary>
internal sealed partial class Painting : Component, ICameraFilter
{
    /// <summary>
    /// Must be set before the camera draws, as Filter passes it on without a check.
    /// </summary>
    public Material? With { get; set; }

    public void Filter(RenderTexture from, RenderTexture to)
    {
        Drawing.Blit(from, to, With!);
    }
}

public sealed class TextureTests
{
    [Fact]
    public void Without_drawing_pictures_are_kept_for_later_and_read_as_clear()
    {
        // Made outside both benches, so that it lives through the change from one to the other.
        // Not smooth, so texels reach the screen unblended.
        var texture = new Texture(2, 2) { Smooth = false };
        using (new Bench())
        {
            texture.Write(0, 0, 2, 2, new byte[16]);
            // Column 1, row 1 is the fourth pixel, which begins at byte 12; that is where the last
            // assertion looks.
            texture.Write(1, 1, 1, 1, [0, 0, 255, 255]);
            Assert.Equal(new byte[16], new RenderTexture(2, 2).Read());
            // Two columns from column 1 on don't fit into a width of 2. The refusal has to come
            // even where nothing is drawn.
            Assert.Throws<ArgumentException>(() => texture.Write(1, 1, 2, 1, new byte[8]));
        }
        using var bench = new Bench(GraphicsMode.Offscreen, 2, 2);
        // With null as its target, Blit draws to the screen, which is as large as the texture, so
        // texel and pixel correspond.
        Drawing.Blit(texture, null, Material.Ui);
        Assert.Equal([0, 0, 255, 255], Drawing.ReadScreen()[12..]);
    }
}
