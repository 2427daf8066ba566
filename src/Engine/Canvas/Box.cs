namespace Engine;

/// <summary>An upright rectangle by its corners; an empty one overlaps nothing.</summary>
internal readonly record struct Box(Vector2 Min, Vector2 Max)
{
    public static Box Empty => new(new(float.MaxValue), new(float.MinValue));

    public bool IsEmpty => !(Max.X > Min.X && Max.Y > Min.Y);

    public Box With(Vector2 p) => new(Vector2.Min(Min, p), Vector2.Max(Max, p));

    public Box With(Box other) => new(Vector2.Min(Min, other.Min), Vector2.Max(Max, other.Max));

    /// <summary>The part inside x min, y min, x max, y max.</summary>
    public Box Within(Vector4 clip)
    {
        var box = new Box(Vector2.Max(Min, new(clip.X, clip.Y)), Vector2.Min(Max, new(clip.Z, clip.W)));
        return box.IsEmpty ? Empty : box;
    }

    public bool Contains(Box other) => other.IsEmpty || other.Min.X >= Min.X && other.Min.Y >= Min.Y && other.Max.X <= Max.X && other.Max.Y <= Max.Y;

    public bool Overlaps(Box other) => other.Min.X < Max.X && Min.X < other.Max.X && other.Min.Y < Max.Y && Min.Y < other.Max.Y;
}
