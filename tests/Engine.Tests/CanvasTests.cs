/*
 * Checks how a Canvas gathers the graphics below it into one sheet: their order and batches,
 * fading, clipping, hits, and how little is done when nothing changes. Add puts images around the
 * middle of a canvas, and after a bench frame Drawn lists the left edge of each quad in drawing
 * order. An image of 100 at x has its left edge at x - 50, so each test gives its images different
 * x to tell them apart. Changes to what is drawn show only after the next frame.
 */
using System.Numerics;

namespace Engine.Tests;

public sealed partial class CanvasTests : IDisposable
{
    private readonly Bench m_bench = new();
    private readonly Canvas m_canvas;

    public CanvasTests() => m_canvas = CanvasLayoutTests.Make("canvas", null, 1000, 1000).SceneObject.Add<Canvas>();

    public void Dispose() => m_bench.Dispose();

    /// <summary>
    /// Places the image relative to the middle of its parent, or of the canvas if there is none.
    /// Mind the order of the arguments: the third is x, not the size.
    /// </summary>
    private Image Add(string name, Transform? parent = null, float x = 0, float size = 100)
    {
        var rect = CanvasLayoutTests.Make(name, parent == null ? m_canvas.Transform : parent, size, size);
        rect.AnchoredPosition = new(x, 0);
        return rect.SceneObject.Add<Image>();
    }

    /// <summary>The left edges of all quads in the order in which they are drawn.</summary>
    private static float[] Drawn(Canvas canvas) => [.. Enumerable.Range(0, canvas.Sheet.List.Triangles.Length / 6).Select(i => canvas.Sheet.List.Vertices[canvas.Sheet.List.Triangles[i * 6]].Place.X)];

    [Fact]
    public void Graphics_are_drawn_in_tree_order()
    {
        var a = Add("a", x: 1);
        // The x of 10 adds to the parent's 1, so the left edge is 1 + 10 - 50 = -39. A child is
        // drawn after its parent and before the parent's next sibling.
        var b = Add("b", a.Transform, 10);
        var c = Add("c", x: 3);
        m_bench.Frames();
        Assert.Equal([-49, -39, -47], Drawn(m_canvas));
        c.Transform.Index = 0;
        m_bench.Frames();
        Assert.Equal([-47, -49, -39], Drawn(m_canvas));
        b.Enabled = false;
        // Moving the parent moves the child with it: once b is shown again, it is at 2 + 10 - 50 =
        // -38.
        a.Rectangle.AnchoredPosition = new(2, 0);
        m_bench.Frames();
        Assert.Equal([-47, -48], Drawn(m_canvas));
        b.Enabled = true;
        c.SceneObject.Active = false;
        m_bench.Frames();
        Assert.Equal([-48, -38], Drawn(m_canvas));
        // Takes its child b along, and c is inactive, so nothing is left to draw.
        a.SceneObject.Destroy();
        m_bench.Frames();
        Assert.Empty(Drawn(m_canvas));
    }

    [Fact]
    public void A_graphic_joins_an_earlier_batch_only_where_nothing_lies_between()
    {
        // Another material can't share a batch with the default one, so "over" splits the images
        // around it.
        var other = Material.Ui.Copy();
        Add("a", x: 1);
        var over = Add("over", x: 2, size: 10);
        over.Material = other;
        var top = Add("top", x: 3);
        Add("aside", x: 104);
        m_bench.Frames();
        // "top" overlaps "over" and must be drawn after it, so it can't join the batch of "a".
        // "aside" touches neither, but joins the later batch of "top".
        Assert.Equal([-49, -3, -47, 54], Drawn(m_canvas));

        // Once it has moved away, it needs no batch of its own.
        top.Rectangle.AnchoredPosition = new(-100, 0);
        m_bench.Frames();
        // "top" now spans -150 to -50, away from "over" at -3 to 7. Both it and "aside" join the
        // batch of "a", so "over" comes last although it is second in the tree.
        Assert.Equal([-49, -150, 54, -3], Drawn(m_canvas));

        // Nor does it draw over anything when it comes back.
        top.Rectangle.AnchoredPosition = new(3, 0);
        m_bench.Frames();
        Assert.Equal([-49, -3, -47, 54], Drawn(m_canvas));
        // A graphic with no alpha isn't drawn at all, so it no longer keeps "top" out of the first
        // batch.
        over.SceneObject.Add<CanvasGroup>().Alpha = 0;
        top.Rectangle.AnchoredPosition = new(4, 0);
        m_bench.Frames();
        Assert.Equal([-49, -46, 54], Drawn(m_canvas));
    }

    [Fact]
    public void A_nested_canvas_sorts_with_its_parent_unless_it_has_its_own()
    {
        Add("a", x: 1);
        var nested = CanvasLayoutTests.Make("nested", m_canvas.Transform, 10, 10).SceneObject.Add<Canvas>();
        var b = Add("b", nested.Transform, 2);
        m_bench.Frames();
        Assert.Equal([-49, -48], Drawn(m_canvas));
        Assert.Same(nested, b.Canvas);
        // With a sorting of its own the nested canvas gets its own sheet, and its graphics leave
        // the sheet of the parent.
        nested.OwnSorting = true;
        m_bench.Frames();
        Assert.Equal([-49], Drawn(m_canvas));
        Assert.Equal([-48], Drawn(nested));
        // A graphic that is moved to another parent has to leave one sheet and enter the other
        // within the same frame.
        b.Transform.SetParent(m_canvas.Transform, false);
        m_bench.Frames();
        Assert.Same(m_canvas, b.Canvas);
        Assert.Equal([-49, -48], Drawn(m_canvas));
        Assert.Empty(Drawn(nested));
        b.Transform.SetParent(nested.Transform, false);
        nested.OwnSorting = false;
        nested.Enabled = false; // hides what is on it
        m_bench.Frames();
        Assert.Equal([-49], Drawn(m_canvas));
    }

    [Fact]
    public void Groups_fade_and_masks_cut()
    {
        var outer = Add("outer");
        var group = outer.SceneObject.Add<CanvasGroup>();
        var mask = outer.SceneObject.Add<RectMask>();
        var inner = Add("inner", outer.Transform, 80);
        var innerGroup = inner.SceneObject.Add<CanvasGroup>();
        inner.SceneObject.Add<RectMask>();
        (group.Alpha, innerGroup.Alpha) = (0.5f, 0.5f);
        m_bench.Frames();
        // Alphas multiply down the tree: 0.5 gives 128 and 0.5 * 0.5 gives 64.
        Assert.Equal([128, 64], Alphas());
        // Vertex 4 is the first of the inner image, which spans 30 to 130. Its clip is where both
        // masks overlap, so it ends at the outer mask's 50.
        Assert.Equal(new Vector4(30, -50, 50, 50), m_canvas.Sheet.List.Vertices[4].Clip);
        // Now only its own alpha of 0.5 counts, which is 128 again.
        innerGroup.IgnoreParents = true;
        // This also frees the image from the mask on its own object, so it has no clip at all.
        inner.Maskable = false;
        outer.Rectangle.AnchoredPosition = new(5, 0);
        m_bench.Frames();
        Assert.Equal([128, 128], Alphas());
        // A mask cuts the graphic on its own object too, and its clip moves along with it.
        Assert.Equal(new Vector4(-45, -50, 55, 50), m_canvas.Sheet.List.Vertices[0].Clip);
        Assert.Equal(Vertex.NoClip, m_canvas.Sheet.List.Vertices[4].Clip);
        mask.Enabled = false;
        m_bench.Frames();
        Assert.Equal(Vertex.NoClip, m_canvas.Sheet.List.Vertices[0].Clip);

        int[] Alphas() => [m_canvas.Sheet.List.Vertices[0].Colour.A, m_canvas.Sheet.List.Vertices[4].Colour.A];
    }

    [Fact]
    public void The_front_graphic_is_hit()
    {
        var back = Add("back");
        var front = Add("front", size: 50);
        m_bench.Frames();
        Assert.Same(front, At(20, 0));
        // The front image reaches only to 25, so 30 is beside it.
        Assert.Same(back, At(30, 0));
        Assert.Null(At(60, 0));
        // Takes effect without a frame, unlike the change to the group below, which is followed by
        // one.
        front.TakesPointer = false;
        Assert.Same(back, At(20, 0));
        front.TakesPointer = true;
        front.SceneObject.Add<CanvasGroup>().BlocksPointer = false;
        m_bench.Frames();
        Assert.Same(back, At(20, 0));
        // Hits are tested against the turned shape, not the box around it. The corner of the
        // square now points along x and reaches 70.7, so 69 hits. The point (45, 45) is 63.6 from
        // the middle, where the edge is only 50 away.
        back.Rectangle.LocalEuler = new(0, 0, 45);
        Assert.Same(back, At(69, 0));
        Assert.Null(At(45, 45));
        var mask = CanvasLayoutTests.Make("mask", m_canvas.Transform, 20, 20);
        mask.SceneObject.Add<RectMask>();
        // Keeps its place in the world, so that only the mask of 20 by 20 changes what can be hit:
        // up to 10 from the middle.
        back.Rectangle.SetParent(mask, true);
        m_bench.Frames();
        Assert.Same(back, At(9, 0));
        Assert.Null(At(11, 0));

        Graphic? At(float x, float y)
        {
            int front = int.MaxValue;
            // The ray starts in front of the canvas, which lies at z = 0, and runs straight into
            // it.
            return m_canvas.Sheet.Hit(new Ray(new(x, y, -100), Vector3.UnitZ), ref front);
        }
    }

    [Fact]
    public void What_is_in_front_comes_first()
    {
        var (board, screen) = (new SceneObject("board").Add<Camera>(), new SceneObject("screen").Add<Camera>());
        (board.Order, screen.Order) = (0, 1);
        board.Transform.Position = screen.Transform.Position = new(0, 0, -100);
        // Would otherwise stand among the hits.
        m_canvas.SceneObject.Destroy();
        var expected = new List<string>();
        // Listed from front to back, so the list is also what is expected. The overlay is before
        // all cameras, then the camera's order counts before that of the canvas: "fight" is last
        // in spite of its 100, as its camera has the lower order. Within the same camera the
        // nested canvas with 30000 comes before 5, although its parent has 0.
        foreach (var (name, kind, camera, order, own) in new[]
        {
            ("overlay", CanvasKind.Overlay, null, 0, false),
            ("blocker", CanvasKind.Screen, screen, 0, true),
            ("high", CanvasKind.Screen, screen, 5, false),
            ("low", CanvasKind.Screen, screen, 1, false),
            ("fight", CanvasKind.Screen, board, 100, false),
        })
        {
            expected.Add(name);
            var canvas = CanvasLayoutTests.Make(name, null).SceneObject.Add<Canvas>();
            (canvas.Kind, canvas.Camera, canvas.Order) = (kind, camera, order);
            var parent = canvas.Transform;
            if (own)
            {
                var nested = CanvasLayoutTests.Make(name, parent).SceneObject.Add<Canvas>();
                (nested.OwnSorting, nested.Order) = (true, 30000);
                parent = nested.Transform;
            }
            Add(name, parent);
        }
        m_bench.Frames();
        var hits = new List<Hit>();
        Pointers.HitsAt(new Vector2(1366, 768) / 2, hits);
        Assert.Equal(expected, hits.Select(h => h.Object.Name));
        hits.Clear();
        Pointers.HitsAt(new Vector2(1366 / 2 + 60, 768 / 2), hits); // 60 pixels aside, only where a unit is less than a pixel
        Assert.Empty(hits);
    }

    /// <summary>
    /// The canvas must follow the camera when it moves, zooms or turns. Its units may change, but
    /// its corners stay in the corners of the view.
    /// </summary>
    [Fact]
    public void A_screen_canvas_fills_its_view()
    {
        var camera = new SceneObject("camera").Add<Camera>();
        camera.Transform.Position = new(3, 0, -100);
        m_bench.Frames();
        Check();
        camera.Size = 3;
        camera.Transform.LocalEuler = new(0, 0, 30);
        m_bench.Frames();
        Check();
        m_canvas.Reference = new(1000, 1000);
        m_bench.Frames();
        // A reference height of 1000 sets how many units the view is high. Check then proves that
        // the scale makes up for it.
        Assert.Equal(1000, ((RectTransform)m_canvas.Transform).Rect.Height, 0.01f);
        Check();

        void Check()
        {
            Span<Vector3> corners = stackalloc Vector3[4];
            ((RectTransform)m_canvas.Transform).WorldCorners(corners);
            // Corner 0 is the lower left and corner 2 the upper right. Their depth of 100 is the
            // distance at which the canvas stands before the camera.
            Assert.True(Vector3.Distance(new(0, 0, 100), camera.WorldToViewport(corners[0])) < 0.01f);
            Assert.True(Vector3.Distance(new(1, 1, 100), camera.WorldToViewport(corners[2])) < 0.01f);
        }
    }

    private sealed partial class Counted : Graphic
    {
        /// <summary>
        /// Counts the calls of Build, which still makes the usual quad through the base class.
        /// </summary>
        public int Built;

        protected override void Build(MeshBuilder into)
        {
            Built++;
            base.Build(into);
        }
    }

    private sealed partial class Listener : Component
    {
        public int Told;

        protected internal override void WhenCanvasChanged() => Told++;
    }

    /// <summary>
    /// No frame is run here: listeners are told while the property is being set. Setting the same
    /// order again tells nobody, and switching the canvas off counts as a change.
    /// </summary>
    [Fact]
    public void Who_stands_below_hears_of_a_new_sorting()
    {
        var listener = Add("a").SceneObject.Add<Listener>();
        m_canvas.Order = 5;
        Assert.Equal(1, listener.Told);
        m_canvas.Order = 5;
        Assert.Equal(1, listener.Told);
        m_canvas.Enabled = false;
        Assert.Equal(2, listener.Told);
    }

    private sealed partial class Faulty : Component, IMeshEffect
    {
        public void Change(MeshBuilder mesh) => throw new InvalidOperationException("on purpose");
    }

    [Fact]
    public void A_faulty_effect_hides_only_its_own_graphic()
    {
        // The error is caught and logged instead of reaching the test, so it has to be announced
        // beforehand.
        LoggedErrors.Expect("on purpose");
        Add("a", x: 1).SceneObject.Add<Faulty>();
        Add("b", x: 2);
        m_bench.Frames();
        // Only the image with the faulty effect is missing; the one built after it is drawn as
        // usual.
        Assert.Equal([-48], Drawn(m_canvas));
    }

    [Fact]
    public void A_steady_canvas_allocates_nothing()
    {
        var font = TestFonts.Make();
        var group = Add("panel").SceneObject.Add<CanvasGroup>();
        group.SceneObject.Add<Column>();
        string[] values = ["one", "twenty-one"];
        // Each text shares its object with an image, and the column lays them out, so a new value
        // can change the layout as well as the letters.
        var texts = Enumerable.Range(0, 5).Select(i => Add($"{i}", group.Transform).SceneObject.Add<Text>()).ToArray();
        foreach (var text in texts)
            text.Font = font;
        Assert.Equal(0, Garbage.Of(() => Step(20)));

        void Step(int frames)
        {
            for (int i = 0; i < frames; i++)
            {
                group.Alpha = i % 2;
                // As 5 is odd, each text gets the other value whenever its turn comes again, in
                // the next run of 20 too. So there is real work in each frame and not just a
                // comparison of equal strings.
                texts[i % 5].Value = values[i % 2];
                // Called directly, so that only the work of the canvas is measured and not that of
                // a whole bench frame.
                Canvas.Update();
            }
        }
    }

    [Fact]
    public void Only_what_changed_is_built()
    {
        var counted = Add("a").SceneObject.Add<Counted>();
        var other = Add("b");
        m_bench.Frames(3);
        Assert.Equal(1, counted.Built);
        // A new place only moves the vertices that are there, and changes to a neighbour don't
        // concern this graphic, so Build isn't called.
        counted.Rectangle.AnchoredPosition = new(7, 0);
        other.Colour = Colour.Black;
        other.SceneObject.Active = false;
        m_bench.Frames(3);
        Assert.Equal(1, counted.Built);
        counted.Rectangle.SizeDelta = new(7, 7);
        m_bench.Frames(3);
        counted.Colour = new(1, 0, 0);
        m_bench.Frames(3);
        // One build at first, one for the new size and one for the new colour.
        Assert.Equal(3, counted.Built);
        // Vertices 0 to 3 belong to the image on the same object, which was added before.
        Assert.Equal(new Colour32(255, 0, 0), m_canvas.Sheet.List.Vertices[4].Colour);
    }
}
