using System.Globalization;
using System.Numerics;

namespace Engine;

/// <summary>Pictures on the graphics card: pages with many sprites, and single ones.</summary>
internal sealed class TextureKind() : AssetKind("Texture", typeof(Texture))
{
    /// <summary>The setting of a picture that goes on beyond its edges.</summary>
    internal const string REPEATS = "repeats";

    internal override object Prepare(byte[] file, AssetEntry entry) => Picture.Decode(file);

    internal override EngineObject Make(object prepared, AssetEntry entry, AssetScope scope, Action<ContentProblem> report)
    {
        var picture = (Picture)prepared;
        var texture = new Texture(picture.Width, picture.Height, mipmaps: true) { Name = entry.Name, Repeats = entry.Settings == REPEATS };
        texture.Write(0, 0, picture.Width, picture.Height, picture.Pixels);
        texture.IsOpaque = picture.IsOpaque;
        return texture;
    }
}

/// <summary>
/// Sprites; their settings are numbers: x, y from the top, width and height on the page, the pivot's two shares, pixels a unit and
/// the borders left, bottom, right, top.
/// </summary>
internal sealed class SpriteKind() : AssetKind("Sprite", typeof(Sprite))
{
    internal override bool ReadsFile => false;

    internal override EngineObject Make(object prepared, AssetEntry entry, AssetScope scope, Action<ContentProblem> report)
    {
        if (!scope.TryFind(typeof(Texture), entry.File, out var found, out string? problem) || found is not Texture page)
            throw new InvalidDataException(problem ?? $"There is no page {entry.File}.");
        float[] s = Array.ConvertAll(entry.Settings.Split(' '), n => float.Parse(n, CultureInfo.InvariantCulture));
        var place = new Rect(s[0], page.Height - s[1] - s[3], s[2], s[3]);
        bool shares = place.Width != page.Width || place.Height != page.Height;
        return new Sprite(page, place, new(s[4], s[5]), s[6], new Vector4(s[7], s[8], s[9], s[10]))
        {
            Name = entry.Name,
            Packing = shares ? Packing.Rectangle : Packing.None,
        };
    }
}
