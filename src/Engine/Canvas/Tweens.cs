/*
 * Runs a group's alpha, a graphic's colour or a rectangle's height from its value at the first
 * write to a given end, by a closure that Start calls with the progress t.
 */
namespace Engine;

public static partial class Tween
{
    public static int Fade(CanvasGroup g, float alpha, float seconds, TweenOptions o = default)
    {
        float? from = null; // read at the first write, since a delay may lie before it
        return Start(g.SceneObject, seconds, t => g.Alpha = Between(from ??= g.Alpha, alpha, t), o);
    }

    public static int Fade(Graphic g, float alpha, float seconds, TweenOptions o = default)
    {
        float? from = null;
        // Reads the colour anew at each write, so changes to its other channels meanwhile are
        // kept.
        return Start(g.SceneObject, seconds, t => g.Colour = g.Colour.WithAlpha(Between(from ??= g.Colour.A, alpha, t)), o);
    }

    public static int Colour(Graphic g, Colour to, float seconds, TweenOptions o = default)
    {
        Vector4? from = null;
        // The left operand runs first and sets from, so from.Value is there for the difference.
        return Start(g.SceneObject, seconds, t => g.Colour = Engine.Colour.From((from ??= g.Colour.ToVector()) + (to.ToVector() - from.Value) * t), o);
    }

    /// <summary>Changes the height of a rectangle.</summary>
    public static int Height(RectTransform r, float to, float seconds, TweenOptions o = default)
    {
        float? from = null;
        return Start(r.SceneObject, seconds, t => r.SetSize(1, Between(from ??= r.Rect.Height, to, t)), o);
    }

    /// <summary>
    /// At 1 the end is returned exactly, without rounding.
    /// </summary>
    private static float Between(float from, float to, float t) => t == 1 ? to : from + (to - from) * t;
}
