namespace Corvane.ZEP.Screens.Widgets;

/// <summary>Where things of the interface are drawn.</summary>
internal static class CanvasPlaces
{
    /// <summary>The canvas whose layer and order count for an object: the nearest that doesn't follow another one.</summary>
    internal static Canvas? SortingCanvas(this SceneObject o)
    {
        var canvas = Canvas.Over(o);
        while (canvas != null && !canvas.OwnSorting && canvas.Root != canvas)
            canvas = Canvas.Over(canvas.Transform.Parent!.SceneObject);
        return canvas;
    }

    /// <summary>A point of the screen as a rectangle sees it.</summary>
    internal static Vector2 FromScreen(this RectTransform rect, Vector2 position)
    {
        var place = new Vector3(position, 0);
        var canvas = Canvas.Over(rect.SceneObject);
        if (canvas != null && canvas.Root.Kind != CanvasKind.Overlay)
        {
            var camera = canvas.Root.Camera == null ? Camera.Main : canvas.Root.Camera;
            place = camera == null ? place : camera.ScreenToWorld(place);
        }
        var at = rect.ToLocal(place);
        return new(at.X, at.Y);
    }

    /// <summary>The mouse rests on it. A finger never does: where it lay last says nothing.</summary>
    internal static bool IsUnderMouse(this RectTransform rect) => Pointers.MouseInUse && rect.Rect.Contains(rect.FromScreen(InputUtility.PointerPosition));
}
