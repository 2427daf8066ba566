/*
 * Turns the boxes and words of the windows into triangles in one shared list. Begin empties that
 * list, each control adds to it through Fan, Ring or Write, and Draw, which Reset hooks into
 * Drawing.Top, gives the whole to the painter. Callers speak in canvas units with y downwards;
 * vertices are stored in pixels with y upwards, so the painter needs no further transform. The
 * current clip is shared state that Corner copies into each vertex as it is made.
 */
namespace Engine;

public static partial class Gui
{
    /// <summary>Corners of a shape for each of its round corners.</summary>
    private const int ROUND = 6;

    private static readonly DrawList s_shapes = new();
    private static readonly List<TextLayout> s_layouts = [];
    /// <summary>
    /// Scratch room for 28 points, overwritten by the next Outline; Box must use up its fill before
    /// Ring writes here again.
    /// </summary>
    private static readonly Vector2[] s_rim = new Vector2[4 * (ROUND + 1)], s_inner = new Vector2[4 * (ROUND + 1)];
    /// <summary>
    /// How many layouts this frame has handed out. Begin sets it back to 0, so the list grows only
    /// to the most texts that a frame has needed.
    /// </summary>
    private static int s_used;
    private static Vector4 s_clip = Vertex.NoClip;

    public static GuiSkin Skin { get; set; } = new();

    /// <summary>A plain rectangle with round corners, and a line round it.</summary>
    public static void Box(Rect r, Colour fill, float corner = 0, Colour? line = null)
    {
        int count = Outline(r, corner, s_rim);
        Fan(s_rim.AsSpan(0, count), fill);
        if (line is { } colour)
            Ring(r, corner, colour);
    }

    /// <summary>Words in a rectangle, without a break.</summary>
    public static void Label(Rect r, string text, Colour colour, Align align = Align.MiddleLeft, bool rich = false)
    {
        if (text.Length > 0)
            Write(r, text, colour, align, rich, wrap: false);
    }

    /// <summary>How wide a text is.</summary>
    public static float WidthOf(string text) => Font == null ? 0 : TextLayout.Measure(text, new(Font, Skin.FontSize), default).X;

    private static void Draw(Painter painter)
    {
        if (s_shapes.VertexCount > 0)
            painter.Draw(s_shapes, Matrix4x4.Identity);
    }

    private static TextLayout? Write(Rect r, string text, Colour colour, Align align, bool rich, bool wrap)
    {
        if (Font == null)
            return null;
        if (s_used == s_layouts.Count)
            s_layouts.Add(new());
        var layout = s_layouts[s_used++];
        // Its lines grow upwards.
        layout.Set(text, new(Font, Skin.FontSize) { Align = align, Rich = rich, Wrap = wrap }, new(r.X, -r.Y - r.Height, r.Width, r.Height));
        layout.MakeQuads(Scale, 0);
        foreach (ref readonly var quad in layout.Quads)
        {
            if (quad.Min == quad.Max)
                continue;
            Colour32 own = quad.Colour ?? colour;
            Vector2 min = ToPixels(quad.Min), max = ToPixels(quad.Max);
            s_shapes.Add(Material.Letters, GlyphAtlas.Texture, null, 4, 6, out var shape, out var triangles, out int first);
            // Clockwise from the upper left; the upper edge has the larger y in pixels but takes
            // the smaller one of the picture.
            shape[0] = Corner(new(min.X, max.Y), quad.UvMin, own);
            shape[1] = Corner(max, new(quad.UvMax.X, quad.UvMin.Y), own);
            shape[2] = Corner(new(max.X, min.Y), quad.UvMax, own);
            shape[3] = Corner(min, new(quad.UvMin.X, quad.UvMax.Y), own);
            Quads.Join(triangles, first);
        }
        return layout;

        // Adds where ToScreen subtracts, as Write has already negated y: a rectangle at 10 with
        // height 30 reaches from -40 to -10.
        static Vector2 ToPixels(Vector2 p) => new(p.X * Scale, Window.Height + p.Y * Scale);
    }

    private static Vertex Corner(Vector2 at, Vector2 uv, Colour32 colour)
        => new() { Place = new(at, 0), Uv0 = new(uv, 0, 0), Colour = colour, Tint = Colour.NoTint, Clip = s_clip };

    private static Vector2 ToScreen(Vector2 p) => new(p.X * Scale, Window.Height - p.Y * Scale);

    /// <summary>What is drawn until the next call is cut off outside a rectangle.</summary>
    private static void Clip(Rect? r)
    {
        if (r is not { } box)
        {
            s_clip = Vertex.NoClip;
            return;
        }
        Vector2 upper = ToScreen(box.Min), lower = ToScreen(box.Max);
        // Left, bottom, right, top. In a window 768 high at scale 0.5, a box from (100, 100) to
        // (300, 200) gives 50, 668, 150, 718.
        s_clip = new(upper.X, lower.Y, lower.X, upper.Y);
    }

    /// <summary>The points round a rectangle, in pixels.</summary>
    private static int Outline(Rect r, float corner, Span<Vector2> into)
    {
        // At most half the shorter side, so that opposite arcs can't overlap: 100 by 20 with
        // corner 12 gets 10.
        corner = Math.Min(corner, Math.Min(r.Width, r.Height) / 2);
        if (corner <= 0)
        {
            (into[0], into[1]) = (ToScreen(r.Min), ToScreen(new(r.Max.X, r.Y)));
            (into[2], into[3]) = (ToScreen(r.Max), ToScreen(new(r.X, r.Max.Y)));
            return 4;
        }
        int count = 0;
        for (int i = 0; i < 4; i++)
        {
            var centre = new Vector2(i is 1 or 2 ? r.Max.X - corner : r.X + corner, i >= 2 ? r.Max.Y - corner : r.Y + corner);
            for (int step = 0; step <= ROUND; step++)
            {
                // Corners go clockwise from the upper left, each a quarter turn in steps of 15
                // degrees; the first runs from 180 to 270, from the left edge to the upper one,
                // since y points down here.
                float angle = (i + 2 + (float)step / ROUND) * MathF.PI / 2;
                into[count++] = ToScreen(centre + corner * new Vector2(MathF.Cos(angle), MathF.Sin(angle)));
            }
        }
        return count;
    }

    private static void Fan(ReadOnlySpan<Vector2> points, Colour colour)
    {
        s_shapes.Add(Material.Ui, Texture.White, null, points.Length, 3 * (points.Length - 2), out var shape, out var triangles, out int first);
        for (int i = 0; i < points.Length; i++)
            shape[i] = Corner(points[i], default, colour);
        // All triangles share the first point, which fills the outline because it is convex; 28
        // points give 26 triangles.
        for (int i = 2; i < points.Length; i++)
            (triangles[3 * i - 6], triangles[3 * i - 5], triangles[3 * i - 4]) = (first, first + i - 1, first + i);
    }

    private static void Ring(Rect r, float corner, Colour colour)
    {
        float width = Skin.Line;
        int count = Outline(r, corner, s_rim);
        // The inner outline must have as many points as the outer one to pair with it, and a
        // radius of 0 would give 4 instead of 28. Hence at least 0.1 inside a round corner: with a
        // line of 4, corner 12 becomes 8 and corner 3 becomes 0.1.
        Outline(new(r.X + width, r.Y + width, r.Width - 2 * width, r.Height - 2 * width), Math.Max(corner > 0 ? 0.1f : 0, corner - width), s_inner);
        s_shapes.Add(Material.Ui, Texture.White, null, 2 * count, 6 * count, out var shape, out var triangles, out int first);
        for (int i = 0; i < count; i++)
        {
            shape[2 * i] = Corner(s_rim[i], default, colour);
            shape[2 * i + 1] = Corner(s_inner[i], default, colour);
            // Wraps round, so the last quad closes the ring.
            int next = (i + 1) % count;
            ReadOnlySpan<int> quad = [2 * i, 2 * next, 2 * next + 1, 2 * i, 2 * next + 1, 2 * i + 1];
            for (int k = 0; k < quad.Length; k++)
                triangles[6 * i + k] = first + quad[k];
        }
    }
}
