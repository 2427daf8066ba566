using System.Runtime.InteropServices;
using SkiaSharp;

namespace Engine;

/// <summary>A letter's picture: its rectangle round the pen in the strike's pixels, and its part of the texture from the upper left.</summary>
internal readonly record struct GlyphPicture(short Left, short Bottom, short Width, short Height, Vector2 UvMin, Vector2 UvMax);

/// <summary>The one texture with the letters of all fonts and sizes, so that texts share a batch: red is the letter, green the letter with its outline.</summary>
public static class GlyphAtlas
{
    /// <summary>Sizes are rounded to this part of a pixel, which nobody sees, so that slow zooming doesn't fill the texture.</summary>
    private const float SIZE_STEP = 0.25f;
    private const float LARGEST = 256;
    private const int FIRST_SIDE = 2048, LAST_SIDE = 4096, BLANK_ROWS = 64;

    /// <summary>Filled up again within so many frames, the texture is too small. The first one is half as high as wide, which is enough for most.</summary>
    private const int SOON = 300;

    private static readonly Dictionary<(Look Look, int Size, int Outline), Strike> s_strikes = [];
    private static readonly List<Shelf> s_shelves = [];
    private static Texture? s_texture;
    private static byte[] s_drawn = [], s_pixels = [];
    private static int s_side = FIRST_SIDE, s_height = FIRST_SIDE / 2, s_top, s_lastRebuilt = -SOON;

    public static Texture Texture
    {
        get
        {
            if (s_texture != null)
                return s_texture;
            s_texture = new Texture(s_side, s_height, PixelFormat.Coverage) { Name = "Letters" };
            if (Gpu.IsOpen)
            {
                // New textures hold what was there before.
                byte[] blank = new byte[s_side * BLANK_ROWS * 2];
                for (int y = 0; y < s_height; y += BLANK_ROWS)
                    s_texture.Write(0, y, s_side, BLANK_ROWS, blank);
            }
            return s_texture;
        }
    }

    /// <summary>Another number each time that all letters lost their places.</summary>
    internal static int Generation { get; private set; }

    /// <summary>The pictures of one look in one size; colours don't matter.</summary>
    internal static Strike StrikeOf(Look look, float size, float outline)
    {
        float rounded = Math.Clamp(MathF.Round(size / SIZE_STEP) * SIZE_STEP, SIZE_STEP, LARGEST);
        outline *= rounded / Math.Max(size, SIZE_STEP);
        int outlineSteps = (int)MathF.Round(Math.Clamp(outline, 0, LARGEST / 4) / SIZE_STEP);
        var key = (look with { Size = 1, Colour = null }, (int)(rounded / SIZE_STEP), outlineSteps);
        if (!s_strikes.TryGetValue(key, out var strike))
            s_strikes[key] = strike = new(key.Item1, rounded, outlineSteps * SIZE_STEP);
        return strike;
    }

    /// <summary>Begins without a texture, as every run does.</summary>
    internal static void Reset()
    {
        Clear();
        s_texture.Free();
        s_texture = null;
        (s_side, s_height) = (FIRST_SIDE, FIRST_SIDE / 2);
        s_lastRebuilt = -SOON;
    }

    /// <summary>Drops what a freed font drew; its room is used again after the next rebuild.</summary>
    internal static void Forget(Font font)
    {
        foreach (var (key, strike) in s_strikes)
        {
            if (!ReferenceEquals(key.Look.Font, font))
                continue;
            strike.Dispose();
            s_strikes.Remove(key);
        }
    }

    /// <summary>Draws a letter into the texture. Without room for it everything begins anew, and whoever holds quads is told.</summary>
    internal static GlyphPicture Draw(Strike strike, ushort glyph, float shift)
    {
        using var path = strike.Skia.GetGlyphPath(glyph);
        if (path == null || path.IsEmpty)
            return default;
        var bounds = path.TightBounds;
        int rim = (int)MathF.Ceiling(strike.Outline) + 1; // one clear pixel, for smooth edges between pixels
        int left = (int)MathF.Floor(bounds.Left + shift) - rim, top = (int)MathF.Floor(bounds.Top) - rim;
        int width = (int)MathF.Ceiling(bounds.Right + shift) + rim - left, height = (int)MathF.Ceiling(bounds.Bottom) + rim - top;
        if (!TryPlace(width, height, out int x, out int y))
        {
            Rebuild();
            if (!TryPlace(width, height, out x, out y))
                return default;
        }
        if (Gpu.IsOpen)
        {
            Rasterise(path, strike.Outline, shift - left, -top, width, height);
            Texture.Write(x, y, width, height, s_pixels.AsSpan(0, width * height * 2));
        }
        var part = new Vector2(1f / s_side, 1f / s_height);
        return new((short)left, (short)-(top + height), (short)width, (short)height, new Vector2(x, y) * part, new Vector2(x + width, y + height) * part);
    }

    private static void Rasterise(SKPath path, float outline, float x, float y, int width, int height)
    {
        int size = width * height;
        if (s_drawn.Length < size)
        {
            s_drawn = GC.AllocateArray<byte>((int)BitOperations.RoundUpToPowerOf2((uint)size), pinned: true);
            s_pixels = new byte[s_drawn.Length * 2];
        }
        using var paint = new SKPaint { IsAntialias = true, Color = SKColors.White, StrokeJoin = SKStrokeJoin.Round };
        Paint(0);
        if (outline > 0)
        {
            paint.Style = SKPaintStyle.StrokeAndFill;
            paint.StrokeWidth = outline * 2;
            Paint(1);
        }
        else
        {
            for (int i = 0; i < size; i++)
                s_pixels[i * 2 + 1] = s_drawn[i];
        }

        void Paint(int channel)
        {
            Array.Clear(s_drawn, 0, size);
            var info = new SKImageInfo(width, height, SKColorType.Alpha8, SKAlphaType.Premul);
            using (var surface = SKSurface.Create(info, Marshal.UnsafeAddrOfPinnedArrayElement(s_drawn, 0), width))
            {
                surface.Canvas.Translate(x, y);
                surface.Canvas.DrawPath(path, paint);
            }
            for (int i = 0; i < size; i++)
                s_pixels[i * 2 + channel] = s_drawn[i];
        }
    }

    /// <summary>Letters stand on shelves, each on the lowest that is not much too high.</summary>
    private static bool TryPlace(int width, int height, out int x, out int y)
    {
        foreach (ref var shelf in CollectionsMarshal.AsSpan(s_shelves))
        {
            if (shelf.Height < height || shelf.Height > height + height / 4 + 4 || shelf.Used + width > s_side)
                continue;
            (x, y) = (shelf.Used, shelf.Top);
            shelf.Used += width;
            return true;
        }
        int rounded = (height + 3) & ~3;
        (x, y) = (0, s_top);
        if (s_top + rounded > s_height || width > s_side)
            return false;
        s_shelves.Add(new() { Top = s_top, Height = rounded, Used = width });
        s_top += rounded;
        return true;
    }

    private static void Rebuild()
    {
        if (s_height < s_side)
            s_height = s_side;
        else if (Clock.Frame - s_lastRebuilt < SOON && s_side < LAST_SIDE)
            s_side = s_height = 2 * s_side;
        s_texture.Free();
        s_texture = null;
        s_lastRebuilt = Clock.Frame;
        Clear();
        Font.RaiseRebuilt();
    }

    private static void Clear()
    {
        foreach (var strike in s_strikes.Values)
            strike.Dispose();
        s_strikes.Clear();
        s_shelves.Clear();
        s_top = 0;
        Generation++;
    }

    private struct Shelf
    {
        public int Top, Height, Used;
    }
}

/// <summary>The pictures of one font, size and outline.</summary>
internal sealed class Strike : IDisposable
{
    private const float SLANT = -0.2f;

    /// <summary>Up to this size it is seen whether a letter stands a quarter of a pixel further on.</summary>
    private const float FINE = 48;

    private readonly Dictionary<int, GlyphPicture> m_pictures = [];

    public Strike(Look look, float size, float outline)
    {
        Size = size;
        Outline = outline;
        Skia = new SKFont(look.Font.Typeface, size)
        {
            Hinting = SKFontHinting.None,
            Subpixel = true,
            Embolden = look.Thickened,
            SkewX = look.Slanted ? SLANT : 0,
        };
        Steps = size <= FINE ? 4 : 1;
    }

    /// <summary>In pixels.</summary>
    public float Size { get; }

    public float Outline { get; }

    /// <summary>Into how many places a pixel is divided, so that letters are sharp and still evenly spaced.</summary>
    public int Steps { get; }

    public SKFont Skia { get; }

    /// <summary>The picture of a letter that stands some steps into its pixel.</summary>
    public GlyphPicture Find(ushort glyph, int step)
    {
        int key = glyph * 4 + step;
        if (!m_pictures.TryGetValue(key, out var picture))
            m_pictures[key] = picture = GlyphAtlas.Draw(this, glyph, step / (float)Steps); // may end this strike, whose reader then begins again
        return picture;
    }

    public void Dispose() => Skia.Dispose();
}
