/*
 * Checks how world renderers below a canvas take over its clipping and sorting, and how a dimming
 * mask travels between screens. Clipping is read back from the parameters a renderer would draw
 * with, after a frame has let the masks take effect. The sorting test calls the overrider's
 * collecting and updating steps by hand, in that order. The dimming test lets frames pass to move
 * the fade along.
 */
using System.Numerics;
using Corvane.ZEP.Screens.Drawing;

namespace Game.Tests.Screens.Drawing;

public sealed class RendererMaskTests : IDisposable
{
    private readonly Bench m_bench = new();
    private readonly Canvas m_canvas = Authored.Below<Canvas>(null);

    public RendererMaskTests() => m_canvas.Kind = CanvasKind.World;

    public void Dispose() => m_bench.Dispose();

    private static SpriteRenderer Sprite(Component below)
    {
        var renderer = new SceneObject("sprite").Add<SpriteRenderer>();
        renderer.Transform.SetParent(below.Transform, keepWorld: false);
        return renderer;
    }

    /// <summary>
    /// Runs a frame before reading, so each call sees the changes made just before it.
    /// </summary>
    private Vector4 ClipOf(Renderer renderer)
    {
        m_bench.Frames();
        var values = new Params();
        renderer.Read(values);
        return values.Get(Shader.Id("_ClipRect"));
    }

    [Fact]
    public void The_nearest_mask_of_the_canvas_cuts()
    {
        var outer = Authored.Below<Renderer2DMaskRect>(m_canvas, 80, 80);
        var inner = Authored.Below<Renderer2DMaskRect>(outer, 20, 40);
        var maskable = new SceneObject("maskable").Add<RendererMaskable>();
        var sprite = Sprite(maskable);
        Assert.Equal(Renderer2DMaskRect.INFINITE_CLIP_RECT, ClipOf(sprite));
        maskable.Transform.SetParent(inner.Transform, keepWorld: false);
        // The order is left, bottom, right, top: a centred 20 by 40 rectangle gives -10, -20, 10,
        // 20.
        Assert.Equal(new(-10, -20, 10, 20), ClipOf(sprite));
        inner.Transform.LocalPosition = new(5, 0, 0);
        Assert.Equal(new(-5, -20, 15, 20), ClipOf(sprite));
        inner.Enabled = false;
        // A disabled mask is passed over and the search goes on to the outer one, 80 by 80.
        Assert.Equal(new(-40, -40, 40, 40), ClipOf(sprite));
        inner.SceneObject.Add<Canvas>(); // the search ends there
        maskable.RecalculateClipping();
        Assert.Equal(Renderer2DMaskRect.INFINITE_CLIP_RECT, ClipOf(sprite));
        inner.Enabled = true; // a mask on the canvas's own object counts
        Assert.Equal(new(-5, -20, 15, 20), ClipOf(sprite));
        // Out from under the maskable object the sprite must lose its clipping, not keep the last
        // rectangle.
        sprite.Transform.SetParent(m_canvas.Transform, keepWorld: false);
        Assert.Equal(Renderer2DMaskRect.INFINITE_CLIP_RECT, ClipOf(sprite));
    }

    [Fact]
    public void Renderers_lie_where_their_canvas_lies()
    {
        var screen = Authored.Below<Canvas>(m_canvas);
        (screen.OwnSorting, screen.Order) = (true, 7);
        var overrider = screen.SceneObject.Add<RendererSortingOverrider>();
        var (first, excluded) = (Sprite(screen), Sprite(screen));
        var below = Sprite(excluded);
        // The excluder holds back only the renderer on its own object; the one below it still
        // follows the canvas.
        excluded.SceneObject.Add<RendererSortingOverriderExcluder>();
        overrider.CollectRenderers();
        overrider.UpdateRendererSortingOrders();
        Assert.Equal((7, 0, 7), (first.Order, excluded.Order, below.Order));
        // Renderers already collected follow a new order without another call.
        screen.Order = 9;
        Assert.Equal((9, 0, 9), (first.Order, excluded.Order, below.Order));
        // A sprite added later is not known until the renderers are collected again.
        var late = Sprite(screen);
        overrider.CollectRenderers();
        overrider.UpdateRendererSortingOrders();
        Assert.Equal(9, late.Order);
    }

    [Fact]
    public void The_mask_dims_the_screen_until_it_is_sent_away()
    {
        var (home, screen) = (Authored.Below<Canvas>(m_canvas), Authored.Below<Canvas>(m_canvas, 400, 300));
        var image = Authored.Below<Image>(home);
        // The object is inactive while its members are set, so the mask wakes with its image
        // already in place.
        image.SceneObject.Active = false;
        var mask = image.SceneObject.Add<Mask>().With(("image", image));
        (image.Rectangle.AnchorMin, image.Rectangle.AnchorMax) = (Vector2.Zero, Vector2.One);
        image.SceneObject.Active = true;
        m_bench.Frames();
        Assert.Equal(Mask.FULL_ALPHA, image.Colour);
        // The mask moves below the given screen, and its stretched anchors make it fill that
        // screen's 400 by 300.
        mask.StartAnim(screen.Transform);
        m_bench.Frames(30);
        Assert.Equal((new Colour(0, 0, 0, 0.5f), new Vector2(400, 300)), (image.Colour, image.Rectangle.Rect.Size));
        mask.StopAnim(home.Transform);
        // Six frames stop partway through the fade, which the range check on the kept alpha
        // confirms at the end.
        m_bench.Frames(6);
        float half = image.Colour.A;
        mask.StartAnim(screen.Transform); // before it has gone
        m_bench.Frames(30);
        // Starting again cancels the pending return: the mask darkens fully and stays on the
        // screen instead of going home.
        Assert.Equal((0.5f, screen.Transform), (image.Colour.A, mask.Transform.Parent));
        mask.StopAnim(home.Transform);
        m_bench.Frames(30);
        Assert.InRange(half, 0.1f, 0.4f);
        // The return to the home canvas has happened by the time the fade has run out.
        Assert.Equal((0, home.Transform), (image.Colour.A, mask.Transform.Parent));
    }
}
