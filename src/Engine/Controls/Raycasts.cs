/*
 * Tests a screen point against the overlay canvases, then against the canvases and colliders of
 * each working camera without a target. Front and All both let Collect fill the shared s_found,
 * rank it by Found.CompareTo and clear it before they return, so their calls must not overlap.
 * OnPlane stands apart: it turns a pointer into a rectangle's own coordinates, from which
 * ScrollView and Scrollbar work out their drags.
 */
namespace Engine;

/// <summary>Finds what lies under a point of the screen: graphics and colliders, in the order in which they are drawn.</summary>
internal static class Raycasts
{
    private static readonly List<Found> s_found = [];

    /// <summary>The front object under a point, with the camera that shows it.</summary>
    internal static SceneObject? Front(Vector2 point, out Camera? camera, out bool isGraphic)
    {
        (camera, isGraphic) = (null, false);
        Collect(point, onlyFront: true);
        Found? front = null;
        foreach (var found in s_found)
        {
            // On a tie the one collected first stays.
            if (front == null || found.CompareTo(front.Value) > 0)
                front = found;
        }
        s_found.Clear();
        if (front is not { } first)
            return null;
        (camera, isGraphic) = (first.Camera, first.IsGraphic);
        return first.Object;
    }

    internal static void All(Vector2 point, List<Hit> into)
    {
        Collect(point, onlyFront: false);
        // The operands are swapped because the greater Found lies further in front, and the front
        // comes first in the result.
        s_found.Sort(static (a, b) => b.CompareTo(a));
        foreach (var found in s_found)
            into.Add(new(found.Object, found.Camera, found.Place));
        s_found.Clear();
    }

    /// <summary>Where a pointer is on a rectangle's plane, in the rectangle's own space.</summary>
    internal static Vector2 OnPlane(RectTransform rect, PointerEvent e)
    {
        var camera = Canvas.Over(rect.SceneObject) is { } canvas ? canvas.SeenThrough : Camera.Main;
        // Without a camera, the pointer's position itself is taken as a world point at depth 0.
        return camera is { } ? OnPlane(rect, camera.ScreenRay(e.Position)) : Flat(rect.ToLocal(new(e.Position, 0)));
    }

    internal static Vector2 OnPlane(Transform plane, Ray ray)
    {
        var toLocal = plane.WorldToLocal;
        var from = Vector3.Transform(ray.Origin, toLocal);
        var way = Vector3.TransformNormal(ray.Direction, toLocal);
        // Follows the ray to local depth 0: from (0, 0, -10) along (0.5, 0, 1) it gives (5, 0). A
        // ray parallel to the plane would divide by zero, so its origin is used.
        return way.Z == 0 ? Flat(from) : Flat(from - way * (from.Z / way.Z));
    }

    private static void Collect(Vector2 point, bool onlyFront)
    {
        // The highest order puts overlays before whatever a camera shows.
        foreach (var canvas in Canvas.Overlays)
            Collect(canvas, null, new Ray(new(point, -1), Vector3.UnitZ), int.MaxValue, onlyFront);
        foreach (var camera in Camera.AllWorking)
        {
            if (camera.Target != null)
                continue;
            var ray = camera.ScreenRay(point);
            foreach (var canvas in Canvas.AllWorking)
            {
                if (Sees(camera, canvas) && canvas.IsSeenBy(camera))
                    Collect(canvas, camera, ray, camera.Order, onlyFront);
            }
            foreach (var collider in BoxCollider.AllWorking)
            {
                // A collider under no CanvasGroup passes too; only a group whose
                // TotalBlocksPointer is false excludes it.
                if (Sees(camera, collider) && Drawing.IsIn(camera, Canvas.Over(collider.SceneObject)) && collider.Raycast(ray, out var place) && CanvasGroup.Over(collider.SceneObject) is not { TotalBlocksPointer: false })
                    s_found.Add(new(collider.SceneObject, camera, place, camera.Order, KeyOf(collider), false, 0));
            }
        }
    }

    private static void Collect(Canvas canvas, Camera? camera, Ray ray, int order, bool onlyFront)
    {
        // Hit moves this on to each graphic it finds, so the next call continues behind that one.
        // For the front alone, one graphic per canvas is enough.
        int at = int.MaxValue;
        while (canvas.Sheet.Hit(ray, ref at) is { } graphic)
        {
            s_found.Add(new(graphic.SceneObject, camera, ray.Origin, order, canvas.Key, true, at));
            if (onlyFront)
                return;
        }
    }

    /// <summary>
    /// A mask of 5 (binary 101) sees layers 0 and 2, but not 1.
    /// </summary>
    private static bool Sees(Camera camera, Component what) => (camera.Mask >> what.Owner!.Layer & 1) != 0;

    /// <summary>A collider stands where the nearest canvas or renderer is drawn.</summary>
    private static DrawKey KeyOf(BoxCollider collider)
    {
        var drawn = collider.SceneObject.Above<IDrawable>();
        return drawn?.Key ?? new(Layers.SortingPlace(0), 0, collider.Transform.Position.Z, true, collider.Transform.Number);
    }

    private static Vector2 Flat(Vector3 v) => new(v.X, v.Y);

    /// <param name="Turn">Tells graphics of one canvas apart, the front one highest.</param>
    private readonly record struct Found(SceneObject Object, Camera? Camera, Vector3 Place, int Order, DrawKey Key, bool IsGraphic, int Turn) : IComparable<Found>
    {
        /// <summary>
        /// Greater means further in front. A collider beneath a canvas can share that canvas's key;
        /// then the graphic wins, as true compares above false.
        /// </summary>
        public int CompareTo(Found other)
        {
            int order = Order.CompareTo(other.Order);
            if (order == 0)
                order = Key.CompareTo(other.Key);
            if (order == 0)
                order = IsGraphic.CompareTo(other.IsGraphic);
            return order != 0 ? order : Turn.CompareTo(other.Turn);
        }
    }
}
