namespace Corvane.ZEP.CardViews;

/// <summary>Tells the light of rare printings where on the card a picture lies, so that it moves over all of it at once.</summary>
public sealed partial class CardShine : Component, IMeshEffect
{
    private static readonly int s_time = Shader.Id("_CardTime");

    // The light repeats itself in this time, while numbers in a shader lose their digits.
    private const double PERIOD = 50;

    public void Change(MeshBuilder mesh)
    {
        if (!Transform.Parent.Is(out RectTransform? card))
            return;
        var rect = card.Rect;
        var at = new Vector2(Transform.LocalPosition.X, Transform.LocalPosition.Y) - rect.Min;
        foreach (ref var vertex in mesh.Vertices)
            vertex.Uv1 = new((new Vector2(vertex.Place.X, vertex.Place.Y) + at) / rect.Size, 0, 0);
    }

    /// <summary>Once in a frame, for all cards.</summary>
    internal static void Move() => Shader.SetGlobal(s_time, (float)(Clock.Now % PERIOD));
}
