using System.Numerics;

namespace Engine.Tests;

public sealed class DrawTests : IDisposable
{
    private readonly Bench m_bench = new(GraphicsMode.Offscreen, 200, 100);
    private readonly Camera m_camera = new SceneObject("camera").Add<Camera>();

    public DrawTests()
    {
        m_camera.Transform.Position = new(0, 0, -100);
        m_camera.Size = 5; // ten pixels a unit
    }

    public void Dispose() => m_bench.Dispose();

    private static SpriteRenderer Square(Colour colour, Vector3 at, float size = 2)
    {
        var renderer = new SceneObject("square").Add<SpriteRenderer>();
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
        int i = ((int)(50 - 10 * y) * 200 + (int)(100 + 10 * x)) * 4;
        return new Colour32(pixels[i], pixels[i + 1], pixels[i + 2]).ToString();
    }

    [Fact]
    public void WhatIsInFrontFollowsItsKeysInTheirOrder()
    {
        var red = Square(new(1, 0, 0), default);
        var green = Square(new(0, 1, 0), default);
        Assert.Equal("#00FF00FF", At(0, 0)); // later in the tree
        red.Transform.Position = new(0, 0, -1);
        Assert.Equal("#FF0000FF", At(0, 0)); // nearer
        green.Order = 1;
        Assert.Equal("#00FF00FF", At(0, 0));
        Layers.Set([], ["Behind", "Default", "Front"]);
        red.SortingLayer = Layers.Sorting("Front");
        Assert.Equal("#FF0000FF", At(0, 0));
        red.SceneObject.Layer = 3;
        m_camera.Mask = ~(1 << 3);
        Assert.Equal("#00FF00FF", At(0, 0));
        Assert.Equal("#000000FF", At(3, 0));
    }

    [Fact]
    public void ColoursTintsAndClipsCostNoBatch()
    {
        Square(new(1, 1, 1, 0.5f), new(-3, 0, 0));
        Square(new(1, 0, 0), new(0, 0, 0)).Tint = new(0, 0, 1, 0.5f);
        var clipped = Square(new(0, 1, 0), new(3, 0, 0));
        var values = new Params();
        values.Set(Shader.Id("_ClipRect"), new Vector4(3, float.NegativeInfinity, float.PositiveInfinity, float.PositiveInfinity));
        clipped.Write(values);
        Assert.Equal(("#808080FF", "#7F0080FF"), (At(-3, 0), At(0, 0)));
        Assert.Equal(("#000000FF", "#00FF00FF"), (At(2.5f, 0), At(3.5f, 0)));
        Assert.Equal(1, Gpu.Calls);
        values.Set(Shader.Id("_Anim"), 1f);
        clipped.Write(values);
        m_bench.Frames();
        Assert.Equal(2, Gpu.Calls);
    }

    [Fact]
    public void PicturesStandUprightOnTheScreenAndInTextures()
    {
        var texture = new Texture(1, 2) { Smooth = false };
        texture.Write(0, 0, 1, 2, [255, 0, 0, 255, 0, 0, 255, 255]); // red over blue
        var target = new RenderTexture(40, 40);
        var inner = new SceneObject("inner").Add<Camera>();
        inner.Transform.Position = new(50, 0, -100);
        inner.Size = 1;
        inner.Target = target;
        Square(Colour.White, new(50, 0, 0)).Sprite = new Sprite(texture, new(0, 0, 1, 2), new(0.5f), 1);
        Square(Colour.White, default).Sprite = new Sprite(target, new(0, 0, 40, 40), new(0.5f), 10);
        m_camera.Order = 1;
        Assert.Equal(("#FF0000FF", "#0000FFFF"), (At(0, 1), At(0, -1)));
        Assert.Equal(255, target.Read()[4 * (40 * 5 + 20)]);
        var above = m_camera.WorldToScreen(new(1, 2, 0));
        Assert.Equal(new Vector3(110, 70, 100), above);
        Assert.True(Vector3.Distance(new(1, 2, 0), m_camera.ScreenToWorld(above)) < 1e-5f);
    }
}
