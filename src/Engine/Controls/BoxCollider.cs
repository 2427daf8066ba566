/*
 * Lists the enabled boxes and finds where a ray enters one, by narrowing the stretch of the ray
 * that lies between each pair of opposite sides.
 */
namespace Engine;

/// <summary>A box in the world that pointers can hit.</summary>
public sealed partial class BoxCollider : Component
{
    private static readonly List<BoxCollider> s_working = [];

    [Authored]
    public Vector3 Centre { get; set; }

    [Authored]
    public Vector3 Size { get; set; } = Vector3.One;

    /// <summary>
    /// The list itself, not a copy: enabling or disabling a box during a foreach over it breaks the
    /// loop.
    /// </summary>
    internal static List<BoxCollider> AllWorking => s_working;

    /// <summary>Whether a ray meets the box, and where it enters.</summary>
    public bool Raycast(Ray r, out Vector3 hit)
    {
        hit = default;
        var toLocal = Transform.WorldToLocal;
        var from = Vector3.Transform(r.Origin, toLocal) - Centre;
        // Not normalised, so near and far measure the same along the world's ray.
        var way = Vector3.TransformNormal(r.Direction, toLocal);
        // Starting at 0 leaves out boxes behind; a ray from inside hits at its own origin.
        float near = 0, far = float.PositiveInfinity;
        for (int axis = 0; axis < 3; axis++)
        {
            float half = Math.Abs(Size[axis]) / 2;
            if (way[axis] == 0)
            {
                if (Math.Abs(from[axis]) > half)
                    return false;
                continue;
            }
            // With half 1, from -3 and way 2, the ray is inside from 1 to 2.
            float a = (-half - from[axis]) / way[axis], b = (half - from[axis]) / way[axis];
            near = Math.Max(near, Math.Min(a, b));
            far = Math.Min(far, Math.Max(a, b));
        }
        if (near > far)
            return false;
        hit = r.At(near);
        return true;
    }

    internal static void Reset() => s_working.Clear();

    protected internal override void WhenEnabled() => s_working.Add(this);

    protected internal override void WhenDisabled() => s_working.Remove(this);
}
