namespace Corvane.ZEP.Screens;

public static class TextUtils
{
    /// <summary>The size that a text takes inside a block.</summary>
    public static Vector2 GetPreferredSizeForText(Text text, Vector2 block)
        => text.Font == null ? Vector2.Zero : TextLayout.Measure(text.Value, text.Style, block);

    /// <summary>
    /// The size that something needs round its text inside the parent of a transform, less a margin. A parent that has no width yet
    /// counts as the default one.
    /// </summary>
    public static Vector2 GetPreferredSizeForText(Transform transform, Text text, float horizontalMargin, float defaultParentWidth)
    {
        var room = transform.Parent.Is(out RectTransform? parent) ? parent.Rect.Size : Vector2.Zero;
        float width = (room.X == 0 ? defaultParentWidth : room.X) - horizontalMargin;
        var own = text.Rectangle.SizeDelta;
        var size = GetPreferredSizeForText(text, new(own.X + width, own.Y + room.Y)) - own;
        return new(Math.Min(size.X, width), size.Y);
    }
}
