namespace Engine;

/// <summary>What lies over what, within one camera: what compares higher is drawn later.</summary>
internal readonly record struct DrawKey(int Layer, int Order, float Depth, bool IsRenderer, int Number) : IComparable<DrawKey>
{
    public int CompareTo(DrawKey other)
    {
        if (Layer != other.Layer)
            return Layer.CompareTo(other.Layer);
        if (Order != other.Order)
            return Order.CompareTo(other.Order);
        if (Depth != other.Depth)
            return other.Depth.CompareTo(Depth); // what is farther comes first
        if (IsRenderer != other.IsRenderer)
            return IsRenderer.CompareTo(other.IsRenderer);
        return Number.CompareTo(other.Number);
    }
}

/// <summary>Something that cameras draw at its place in the order: a renderer, or a canvas with all its graphics.</summary>
internal interface IDrawable
{
    /// <summary>The layer that the cameras' masks choose by.</summary>
    int DrawingLayer { get; }

    DrawKey Key { get; }

    bool SeenBy(Camera camera);

    void Draw(Painter painter);
}

/// <summary>A canvas, for the renderers below it.</summary>
internal interface IPlane
{
    bool IsIn(Camera camera);
}

/// <summary>What a camera draws with.</summary>
/// <param name="isCompared">What it draws is compared with what another one draws.</param>
internal sealed class Painter(bool isCompared = false)
{
    private readonly List<(int After, DrawList List, Matrix4x4 ToWorld)> m_kept = [];
    private Matrix4x4 m_view;

    /// <summary>For shapes that are made anew each frame, in world space.</summary>
    internal DrawList Shapes { get; } = new(isCompared);

    internal void Begin(in Matrix4x4 view)
    {
        m_view = view;
        Shapes.Clear();
    }

    /// <summary>Draws a kept list in its turn, which has a space of its own.</summary>
    internal void Draw(DrawList kept, in Matrix4x4 toWorld) => m_kept.Add((Shapes.CloseBatch(), kept, toWorld));

    internal void End()
    {
        int drawn = 0;
        foreach (var (after, list, toWorld) in m_kept)
        {
            Shapes.Draw(m_view, drawn, after);
            drawn = after;
            list.Draw(toWorld * m_view);
        }
        m_kept.Clear();
        Shapes.Draw(m_view, drawn);
    }
}
