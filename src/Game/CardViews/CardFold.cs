namespace Corvane.ZEP.CardViews;

/// <summary>
/// Takes a strip out of what is drawn on a card, and lets all above it come down: the card is lower, and nothing that is read is smaller. The
/// strip is the part of the illustration that matters least, above the name.
/// </summary>
public sealed partial class CardFold : Component, IMeshEffect
{
    // The strip, from the lower edge of a card.
    private const float LOW = 318, HIGH = 510;

    /// <summary>How much lower the card is.</summary>
    public const float HEIGHT = HIGH - LOW;

    private bool m_isFolded;

    public bool IsFolded
    {
        set
        {
            if (m_isFolded == value)
                return;
            m_isFolded = value;
            Get<Graphic>()!.Dirty(Dirt.Vertices);
        }
    }

    /// <summary>Pictures of cards are plain rectangles.</summary>
    public void Change(MeshBuilder mesh)
    {
        if (!m_isFolded || !Transform.Parent.Is(out RectTransform? card))
            return;
        float edge = card.Rect.Min.Y - Transform.LocalPosition.Y;
        var corners = mesh.Vertices.ToArray();
        mesh.Clear();
        for (int i = 0; i + 3 < corners.Length; i += 4)
        {
            var rectangle = corners.AsSpan(i, 4);
            AddPart(mesh, rectangle, float.NegativeInfinity, edge + LOW, 0);
            AddPart(mesh, rectangle, edge + HIGH, float.PositiveInfinity, -HEIGHT);
        }
    }

    /// <summary>What lies between two heights, moved.</summary>
    private static void AddPart(MeshBuilder mesh, ReadOnlySpan<Vertex> corners, float low, float high, float move)
    {
        float bottom = corners[0].Place.Y, top = corners[1].Place.Y;
        float from = (Math.Max(bottom, low) - bottom) / (top - bottom), to = (Math.Min(top, high) - bottom) / (top - bottom);
        if (!(from < to))
            return;
        int first = mesh.VertexCount;
        Add(corners[0], corners[1], from);
        Add(corners[0], corners[1], to);
        Add(corners[3], corners[2], to);
        Add(corners[3], corners[2], from);
        mesh.AddTriangle(first, first + 1, first + 2);
        mesh.AddTriangle(first, first + 2, first + 3);

        void Add(Vertex below, Vertex above, float share)
        {
            int at = mesh.Add(Vector3.Lerp(below.Place, above.Place, share) + new Vector3(0, move, 0), default, below.Colour);
            mesh.Vertices[at].Uv0 = Vector4.Lerp(below.Uv0, above.Uv0, share);
            mesh.Vertices[at].Uv1 = Vector4.Lerp(below.Uv1, above.Uv1, share);
        }
    }
}
