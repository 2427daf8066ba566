namespace Corvane.ZEP.Fights.Effects;

/// <summary>What settings of effects mean by a range, and by colours over time.</summary>
internal static class Ranges
{
    /// <summary>One value from the least to the most.</summary>
    public static float Pick(this Vector2 range) => Chance.Between(range.X, range.Y);

    /// <summary>As far to both sides of 0 at most, for each axis.</summary>
    public static Vector3 Around(this Vector3 reach)
        => new(Chance.Between(-reach.X, reach.X), Chance.Between(-reach.Y, reach.Y), Chance.Between(-reach.Z, reach.Z));

    /// <summary>Colours at even distances, from 0 to 1; white without any.</summary>
    public static Colour At(this List<Colour> colours, float share)
    {
        if (colours.Count == 0)
            return Colour.White;
        float at = Math.Clamp(share, 0, 1) * (colours.Count - 1);
        int first = (int)at;
        return Colour.Lerp(colours[first], colours[Math.Min(first + 1, colours.Count - 1)], at - first);
    }

    /// <summary>A curve with one bend, from the first point to the last.</summary>
    public static Vector3 Arc(Vector3 start, Vector3 middle, Vector3 end, float t) => (1 - t) * (1 - t) * start + 2 * t * (1 - t) * middle + t * t * end;

    /// <summary>Turned so that it looks along a way, upright.</summary>
    public static Quaternion Along(Vector3 way)
    {
        if (way.LengthSquared() < 1e-12f)
            return Quaternion.Identity;
        var forward = Vector3.Normalize(way);
        float yaw = MathF.Atan2(forward.X, forward.Z), pitch = -MathF.Asin(Math.Clamp(forward.Y, -1, 1));
        return Quaternion.CreateFromYawPitchRoll(yaw, pitch, 0);
    }
}
