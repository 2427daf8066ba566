using System.Globalization;

namespace Engine;

/// <summary>A colour of four floats, not premultiplied; equal when nearly the same.</summary>
public readonly struct Colour(float r, float g, float b, float a = 1) : IEquatable<Colour>
{
    private const float SAME = 1e-10f;

    public readonly float R = r, G = g, B = b, A = a;

    public static Colour White => new(1, 1, 1);
    public static Colour Black => new(0, 0, 0);
    public static Colour Clear => new(0, 0, 0, 0);

    /// <summary>The tint that changes nothing: white without strength.</summary>
    public static Colour NoTint => new(1, 1, 1, 0);

    public Colour WithAlpha(float a) => new(R, G, B, a);

    public Vector4 ToVector() => new(R, G, B, A);

    public static Colour From(Vector4 v) => new(v.X, v.Y, v.Z, v.W);

    public static Colour Lerp(Colour from, Colour to, float t) => From(Vector4.Lerp(from.ToVector(), to.ToVector(), Math.Clamp(t, 0, 1)));

    /// <summary>Reads #RRGGBB or #RRGGBBAA.</summary>
    public static bool TryParse(ReadOnlySpan<char> text, out Colour colour)
    {
        colour = default;
        if (text.Length is not (7 or 9) || text[0] != '#'
            || !uint.TryParse(text[1..], NumberStyles.AllowHexSpecifier, CultureInfo.InvariantCulture, out uint value))
            return false;
        if (text.Length == 7)
            value = value << 8 | 0xFF;
        colour = new Colour32((byte)(value >> 24), (byte)(value >> 16), (byte)(value >> 8), (byte)value);
        return true;
    }

    public static Colour operator *(Colour a, Colour b) => From(a.ToVector() * b.ToVector());
    public static Colour operator *(Colour a, float f) => From(a.ToVector() * f);
    public static bool operator ==(Colour a, Colour b) => Vector4.DistanceSquared(a.ToVector(), b.ToVector()) < SAME;
    public static bool operator !=(Colour a, Colour b) => !(a == b);

    public bool Equals(Colour other) => this == other;
    public override bool Equals(object? obj) => obj is Colour other && this == other;

    // Nearly equal colours must share a hash.
    public override int GetHashCode() => 0;
    public override string ToString() => ((Colour32)this).ToString();
}

/// <summary>A colour of four bytes, as vertices and pictures hold it.</summary>
public readonly record struct Colour32(byte R, byte G, byte B, byte A = 255)
{
    public static implicit operator Colour(Colour32 c) => new(c.R / 255f, c.G / 255f, c.B / 255f, c.A / 255f);

    /// <summary>Rounds to the nearest byte; values outside 0 to 1 are clamped.</summary>
    public static implicit operator Colour32(Colour c)
    {
        var v = Vector4.Clamp(c.ToVector(), Vector4.Zero, Vector4.One) * 255 + new Vector4(0.5f);
        return new((byte)v.X, (byte)v.Y, (byte)v.Z, (byte)v.W);
    }

    public override string ToString() => $"#{R:X2}{G:X2}{B:X2}{A:X2}";
}
