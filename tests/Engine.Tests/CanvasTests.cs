using System.Numerics;

namespace Engine.Tests;

public sealed partial class CanvasTests : IDisposable
{
    private readonly Bench m_bench = new();
    private readonly Canvas m_canvas;

    public CanvasTests() => m_canvas = CanvasLayoutTests.Make("canvas", null, 1000, 1000).SceneObject.Add<Canvas>();

    public void Dispose() => m_bench.Dispose();

    private Image Add(string name, Transform? parent = null, float x = 0, float size = 100)
    {
        var rect = CanvasLayoutTests.Make(name, parent == null ? m_canvas.Transform : parent, size, size);
        rect.AnchoredPosition = new(x, 0);
        return rect.SceneObject.Add<Image>();
    }

    /// <summary>The left edges of all quads in the order in which they are drawn.</summary>
    private static float[] Drawn(Canvas canvas) => [.. Enumerable.Range(0, canvas.Sheet.List.Triangles.Length / 6).Select(i => canvas.Sheet.List.Vertices[canvas.Sheet.List.Triangles[i * 6]].Place.X)];

    [Fact]
    public void GraphicsAreDrawnInTreeOrder()
    {
        var a = Add("a", x: 1);
        var b = Add("b", a.Transform, 10);
        var c = Add("c", x: 3);
        m_bench.Frames();
        Assert.Equal([-49, -39, -47], Drawn(m_canvas));
        c.Transform.Index = 0;
        m_bench.Frames();
        Assert.Equal([-47, -49, -39], Drawn(m_canvas));
        b.Enabled = false;
        a.Rectangle.AnchoredPosition = new(2, 0);
        m_bench.Frames();
        Assert.Equal([-47, -48], Drawn(m_canvas));
        b.Enabled = true;
        c.SceneObject.Active = false;
        m_bench.Frames();
        Assert.Equal([-48, -38], Drawn(m_canvas));
        a.SceneObject.Destroy();
        m_bench.Frames();
        Assert.Empty(Drawn(m_canvas));
    }

    [Fact]
    public void ANestedCanvasSortsWithItsParentUnlessItHasItsOwn()
    {
        Add("a", x: 1);
        var nested = CanvasLayoutTests.Make("nested", m_canvas.Transform, 10, 10).SceneObject.Add<Canvas>();
        var b = Add("b", nested.Transform, 2);
        m_bench.Frames();
        Assert.Equal([-49, -48], Drawn(m_canvas));
        Assert.Same(nested, b.Canvas);
        nested.OwnSorting = true;
        m_bench.Frames();
        Assert.Equal([-49], Drawn(m_canvas));
        Assert.Equal([-48], Drawn(nested));
        nested.OwnSorting = false;
        nested.Enabled = false; // hides what is on it
        m_bench.Frames();
        Assert.Equal([-49], Drawn(m_canvas));
    }

    [Fact]
    public void GroupsFadeAndMasksCut()
    {
        var outer = Add("outer");
        var group = outer.SceneObject.Add<CanvasGroup>();
        var mask = outer.SceneObject.Add<RectMask>();
        var inner = Add("inner", outer.Transform, 80);
        var innerGroup = inner.SceneObject.Add<CanvasGroup>();
        inner.SceneObject.Add<RectMask>();
        (group.Alpha, innerGroup.Alpha) = (0.5f, 0.5f);
        m_bench.Frames();
        Assert.Equal([128, 64], Alphas());
        Assert.Equal(new Vector4(30, -50, 50, 50), m_canvas.Sheet.List.Vertices[4].Clip);
        innerGroup.IgnoreParents = true;
        inner.Maskable = false;
        outer.Rectangle.AnchoredPosition = new(5, 0);
        m_bench.Frames();
        Assert.Equal([128, 128], Alphas());
        Assert.Equal(new Vector4(-45, -50, 55, 50), m_canvas.Sheet.List.Vertices[0].Clip);
        Assert.Equal(Vertex.NoClip, m_canvas.Sheet.List.Vertices[4].Clip);
        mask.Enabled = false;
        m_bench.Frames();
        Assert.Equal(Vertex.NoClip, m_canvas.Sheet.List.Vertices[0].Clip);

        int[] Alphas() => [m_canvas.Sheet.List.Vertices[0].Colour.A, m_canvas.Sheet.List.Vertices[4].Colour.A];
    }

    [Fact]
    public void TheFrontGraphicIsHit()
    {
        var back = Add("back");
        var front = Add("front", size: 50);
        m_bench.Frames();
        Assert.Same(front, At(20, 0));
        Assert.Same(back, At(30, 0));
        Assert.Null(At(60, 0));
        front.TakesPointer = false;
        Assert.Same(back, At(20, 0));
        front.TakesPointer = true;
        front.SceneObject.Add<CanvasGroup>().BlocksPointer = false;
        m_bench.Frames();
        Assert.Same(back, At(20, 0));
        back.Rectangle.LocalEuler = new(0, 0, 45);
        Assert.Same(back, At(69, 0));
        Assert.Null(At(45, 45));
        var mask = CanvasLayoutTests.Make("mask", m_canvas.Transform, 20, 20);
        mask.SceneObject.Add<RectMask>();
        back.Rectangle.SetParent(mask, true);
        m_bench.Frames();
        Assert.Same(back, At(9, 0));
        Assert.Null(At(11, 0));

        Graphic? At(float x, float y) => m_canvas.Sheet.Hit(new Ray(new(x, y, -100), Vector3.UnitZ));
    }

    private sealed partial class Counted : Graphic
    {
        public int Built;

        protected override void Build(MeshBuilder into)
        {
            Built++;
            base.Build(into);
        }
    }

    [Fact]
    public void OnlyWhatChangedIsBuilt()
    {
        var counted = Add("a").SceneObject.Add<Counted>();
        var other = Add("b");
        m_bench.Frames(3);
        Assert.Equal(1, counted.Built);
        counted.Rectangle.AnchoredPosition = new(7, 0);
        other.Colour = Colour.Black;
        other.SceneObject.Active = false;
        m_bench.Frames(3);
        Assert.Equal(1, counted.Built);
        counted.Rectangle.SizeDelta = new(7, 7);
        m_bench.Frames(3);
        counted.Colour = new(1, 0, 0);
        m_bench.Frames(3);
        Assert.Equal(3, counted.Built);
        Assert.Equal(new Colour32(255, 0, 0), m_canvas.Sheet.List.Vertices[4].Colour);
    }
}
