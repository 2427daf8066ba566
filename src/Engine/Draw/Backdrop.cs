using Silk.NET.OpenGL;

namespace Engine;

/// <summary>
/// As long as it works, what lies behind all else and hardly moves is kept as one picture where the processor draws. Only the parts in which
/// somebody could see a difference are painted anew: at once, or with the fourth frame where something moves slowly.
/// </summary>
public sealed partial class Backdrop : Component
{
    private const int SLOW_FRAMES = 4;

    // In pixels, and in steps of a colour's 255.
    private const float SEEN = 0.2f, FAST = 1.5f;
    private const int SEEN_COLOUR = 1, FAST_COLOUR = 12;

    // What each part costs beside its pixels, as a share of the whole picture.
    private const float PART_COST = 0.015f;
    private const int MOST_PARTS = 10;

    // In pixels: how far beyond a part painting may reach.
    private const float REACH = 3;

    private readonly List<Box> m_changed = [], m_parts = [];
    private Painter m_now = new(isCompared: true), m_shown = new(isCompared: true);
    private RenderTexture? m_picture;
    private Matrix4x4 m_view, m_shownView;
    private int m_age;
    private bool m_isWhole, m_isSoft;

    /// <summary>The first order that doesn't belong to it.</summary>
    public int Below { get; set; }

    internal static Backdrop? Current { get; private set; }

    internal static void Reset() => Current = null;

    /// <summary>Takes what there is to see now.</summary>
    internal Painter Begin(in Matrix4x4 view)
    {
        m_view = view;
        m_now.Begin(view);
        return m_now;
    }

    /// <param name="camera">Who looks.</param>
    /// <param name="isWhole">All pixels are wanted, not just one of them.</param>
    /// <param name="isOld">It has to be painted before it is shown.</param>
    internal RenderTexture PictureFor(Camera camera, bool isWhole, out bool isOld)
    {
        var (width, height) = ((int)camera.PixelSize.X, (int)camera.PixelSize.Y);
        m_parts.Clear();
        isOld = m_picture is not { Created: true } || m_picture.Width != width || m_picture.Height != height || isWhole != m_isWhole
            || (m_isSoft && !Texture.AreSomeSoft) || m_view != m_shownView;
        if (m_picture == null || m_picture.Width != width || m_picture.Height != height)
            m_picture = new(width, height) { Smooth = false };
        m_isWhole = isWhole;
        if (!isOld)
        {
            FindParts(height / (2 * camera.Size), 4 * camera.Size * camera.Size * width / height);
            isOld = m_parts.Count > 0;
        }
        if (!isOld)
            m_shown.Shapes.KeepLarge();
        return m_picture;
    }

    internal void Paint(in Matrix4x4 view, Colour behind)
    {
        if (m_parts.Count == 0 || !m_isWhole)
        {
            Drawing.Wipe(Clear.Colour, behind);
            m_now.Shapes.Draw(view);
            m_age = 0;
        }
        else
        {
            // Whole pixels are painted, which reach beyond a part and into what stands beside it.
            var margin = new Vector2(2 * REACH / (m_picture!.Width * new Vector2(view.M11, view.M21).Length()), 2 * REACH / (m_picture.Height * new Vector2(view.M12, view.M22).Length()));
            Gpu.Gl.Enable(EnableCap.ScissorTest);
            foreach (var part in m_parts)
            {
                Choose(part, view);
                var reached = new Box(part.Min - margin, part.Max + margin);
                if (!m_now.Shapes.Covers(reached))
                    Drawing.Wipe(Clear.Colour, behind);
                m_now.Shapes.DrawIn(reached, view);
            }
            Gpu.Gl.Disable(EnableCap.ScissorTest);
            m_now.Shapes.KeepLarge();
        }
        m_picture!.IsOpaque = true;
        m_isSoft = Texture.AreSomeSoft;
        (m_now, m_shown) = (m_shown, m_now);
        m_shownView = m_view;
    }

    protected internal override void WhenEnabled() => Current = this;

    protected internal override void WhenDisabled()
    {
        if (ReferenceEquals(Current, this))
            Current = null;
        m_picture = null;
    }

    private void FindParts(float pixelsAUnit, float all)
    {
        bool isLate = ++m_age >= SLOW_FRAMES;
        if (isLate)
            m_age = 0;
        m_changed.Clear();
        m_now.Shapes.Settle(m_shown.Shapes, (isLate ? SEEN : FAST) / pixelsAUnit, isLate ? SEEN_COLOUR : FAST_COLOUR, m_changed);
        foreach (var box in m_changed)
            Add(box, PART_COST * all);
    }

    /// <summary>Unites it with a part if that costs less than another one, or if there are too many.</summary>
    private void Add(Box box, float cost)
    {
        int best = -1;
        float least = float.MaxValue;
        for (int i = 0; i < m_parts.Count; i++)
        {
            float more = Area(m_parts[i].With(box)) - Area(m_parts[i]) - Area(box);
            if (more < least)
                (best, least) = (i, more);
        }
        if (best >= 0 && (least <= cost || m_parts.Count == MOST_PARTS))
            m_parts[best] = m_parts[best].With(box);
        else
            m_parts.Add(box);

        static float Area(Box box) => (box.Max.X - box.Min.X) * (box.Max.Y - box.Min.Y);
    }

    /// <summary>Lets drawing reach only the pixels that a part touches.</summary>
    private void Choose(Box part, in Matrix4x4 view)
    {
        var size = new Vector2(m_picture!.Width, m_picture.Height);
        var (a, b) = (PixelOf(part.Min, view), PixelOf(part.Max, view));
        var low = Vector2.Clamp(Vector2.Min(a, b) - Vector2.One, default, size);
        var high = Vector2.Clamp(Vector2.Max(a, b) + 2 * Vector2.One, default, size);
        Gpu.Gl.Scissor((int)low.X, (int)low.Y, (uint)((int)high.X - (int)low.X), (uint)((int)high.Y - (int)low.Y));

        Vector2 PixelOf(Vector2 place, in Matrix4x4 view) => (Vector2.Transform(place, view) + Vector2.One) / 2 * size;
    }
}
