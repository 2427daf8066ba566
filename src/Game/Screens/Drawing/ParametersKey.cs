namespace Corvane.ZEP.Screens.Drawing;

/// <summary>What a shared mesh shows: a sprite in two colours, each packed as r, g, b, a from the highest byte.</summary>
/// <param name="SpriteHash">The sprite's identity; 0 is none.</param>
/// <param name="ColorHash">The colour, with what groups multiply in.</param>
/// <param name="TintHash">The second colour.</param>
public readonly record struct ParametersKey(int SpriteHash, int ColorHash, int TintHash)
{
    public Colour32 Color => Unpack(ColorHash);

    public Colour32 Tint => Unpack(TintHash);

    /// <summary>The same sprite, in whatever colours.</summary>
    public bool Matches(ParametersKey other) => SpriteHash == other.SpriteHash;

    /// <summary>Channels are cut off to whole bytes, and clamped: light above 1 stays light.</summary>
    public static int GetColorHash(Colour c) => Pack(c.R) << 24 | Pack(c.G) << 16 | Pack(c.B) << 8 | Pack(c.A);

    public static int GetColorMulHash(Colour c1, Colour c2) => GetColorHash(c1 * c2);

    private static int Pack(float channel) => (int)(Math.Clamp(channel, 0, 1) * 255);

    private static Colour32 Unpack(int hash) => new((byte)(hash >> 24), (byte)(hash >> 16), (byte)(hash >> 8), (byte)hash);
}
