namespace Corvane.ZEP.Core;

/// <summary>Helpers for scene objects and their places.</summary>
public static class GameObjectExtensions
{
    /// <summary>No offset, no turn, natural size.</summary>
    public static void Reset(this Transform t)
    {
        t.LocalPosition = Vector3.Zero;
        t.LocalRotation = Quaternion.Identity;
        t.LocalScale = Vector3.One;
    }

    /// <summary>The components of a kind on the children, not on what lies deeper.</summary>
    public static IEnumerable<T> AllChildren<T>(this Transform t) where T : Component
    {
        foreach (var child in t)
        {
            if (child.Get<T>().Is(out T? found))
                yield return found;
        }
    }

    public static void SetParent(this Transform t, Transform? parent, Vector3 localPosition, Vector3 localScale)
    {
        t.SetParent(parent, keepWorld: false);
        t.LocalScale = localScale;
        t.LocalPosition = localPosition;
    }

    /// <summary>Whether something is the object itself or lies above it.</summary>
    public static bool HasAncestor(this Transform t, Transform ancestor)
    {
        for (Transform? at = t; at != null; at = at.Parent)
        {
            if (at == ancestor)
                return true;
        }
        return false;
    }

    public static void SetMaskable(this SceneObject o, bool maskable)
    {
        var graphics = new List<Graphic>();
        o.AllBelow(graphics, inactive: true);
        foreach (var graphic in graphics)
            graphic.Maskable = maskable;
    }

    public static void SetLayerRecursively(this SceneObject o, int layer)
    {
        o.Layer = layer;
        foreach (var child in o.Transform)
            child.SceneObject.SetLayerRecursively(layer);
    }

    /// <summary>The box around the graphics on and below an object; one without size at its place when there are none.</summary>
    public static Bounds GetCanvasBounds(this SceneObject o, bool includeChildren, bool includeInactive, Func<Graphic, bool>? filter = null)
    {
        var graphics = new List<Graphic>();
        if (includeChildren)
            o.AllBelow(graphics, includeInactive);
        else if (includeInactive || o.ActiveInScene)
            o.All(graphics);
        var boxes = graphics.Where(g => !includeChildren || filter == null || filter(g)).Select(g => g.Rectangle.GetBounds()).ToList();
        return boxes.Count == 0 ? new(o.Transform.Position, Vector3.Zero) : boxes.Aggregate(static (all, box) => all.With(box));
    }
}

/// <summary>Helpers for rectangles of the interface.</summary>
public static class RectTransformExtensions
{
    /// <summary>Grows or shrinks around the pivot.</summary>
    public static void SetSize(this RectTransform r, Vector2 newSize)
    {
        var change = newSize - r.Rect.Size;
        r.OffsetMin -= change * r.Pivot;
        r.OffsetMax += change * (Vector2.One - r.Pivot);
    }

    public static void SetWidth(this RectTransform r, float width) => r.SetSize(r.Rect.Size with { X = width });

    public static void SetHeight(this RectTransform r, float height) => r.SetSize(r.Rect.Size with { Y = height });

    /// <summary>As the parent sees it; turns are left out.</summary>
    public static Bounds GetRectLocalBounds(this RectTransform r) => Box(r.Rect, r.LocalPosition, r.LocalScale);

    /// <summary>In the world; turns are left out.</summary>
    public static Bounds GetBounds(this RectTransform r) => Box(r.Rect, r.Position, r.WorldScale);

    /// <summary>The box around the first child and all active ones.</summary>
    public static Bounds GetChildrenLocalBounds(this RectTransform r)
    {
        if (r.Count == 0)
            return default;
        var all = ((RectTransform)r[0]).GetRectLocalBounds();
        foreach (var child in r)
        {
            if (child.SceneObject.Active)
                all = all.With(((RectTransform)child).GetRectLocalBounds());
        }
        return all;
    }

    private static Bounds Box(Rect rect, Vector3 position, Vector3 scale)
        => new(position + new Vector3(rect.Centre, 0) * scale, new Vector3(rect.Size, 0) * scale);
}

public static class TransformExtension
{
    public static void SetX(this Transform t, float x) => t.Position = t.Position with { X = x };

    public static void SetY(this Transform t, float y) => t.Position = t.Position with { Y = y };

    public static void SetXLocal(this Transform t, float x) => t.LocalPosition = t.LocalPosition with { X = x };

    public static void SetYLocal(this Transform t, float y) => t.LocalPosition = t.LocalPosition with { Y = y };
}

public static class UIExtension
{
    public static T WithAlpha<T>(this T graphic, float alpha) where T : Graphic
    {
        graphic.Colour = graphic.Colour.WithAlpha(alpha);
        return graphic;
    }

    /// <summary>Another colour, as transparent as before.</summary>
    public static T WithRGB<T>(this T graphic, Colour colour) where T : Graphic
    {
        graphic.Colour = colour.WithAlpha(graphic.Colour.A);
        return graphic;
    }

    public static SpriteRenderer WithAlpha(this SpriteRenderer sprite, float alpha)
    {
        sprite.Colour = sprite.Colour.WithAlpha(alpha);
        return sprite;
    }

    /// <summary>Fades a group, whose object is only active while something of it can be seen; gives the tween's number.</summary>
    public static int TweenAlpha(this CanvasGroup group, float from, float to, float duration)
        => Tween.Value(group.SceneObject, from, to, duration, alpha =>
        {
            group.Alpha = alpha;
            group.SceneObject.Active = MathF.Abs(alpha) > float.Epsilon;
        });
}
