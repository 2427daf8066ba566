using System.Runtime.InteropServices;
using SkiaSharp;

namespace Engine;

/// <summary>Decoded pixels, four bytes each, premultiplied, rows from the top.</summary>
public sealed record Picture(int Width, int Height, Memory<byte> Pixels)
{
    private PixelMemory? m_brief;

    /// <summary>Whether no pixel lets through what is behind it.</summary>
    public bool IsOpaque { get; } = !HasHoles(Pixels.Span);

    // What was decoded ahead may never be asked for.
    ~Picture() => Free();

    /// <summary>Reads PNG, JPEG or WebP; any thread may call it.</summary>
    /// <param name="file">The whole file.</param>
    /// <param name="longestSide">A larger picture is refused before it takes any memory.</param>
    /// <param name="isWhole">Refuses one whose end is missing, of which otherwise the beginning is shown.</param>
    public static Picture Decode(ReadOnlySpan<byte> file, int longestSide = int.MaxValue, bool isWhole = false) => Decode(file, longestSide, isWhole, isBrief: false);

    /// <summary>The same for who hands the pixels on at once, and calls <see cref="Free"/> then.</summary>
    internal static Picture DecodeBriefly(ReadOnlySpan<byte> file) => Decode(file, int.MaxValue, isWhole: false, isBrief: true);

    /// <summary>Gives the memory of a brief one back; nobody may look at it any more.</summary>
    internal void Free() => m_brief?.Free();

    private static Picture Decode(ReadOnlySpan<byte> file, int longestSide, bool isWhole, bool isBrief)
    {
        using var data = SKData.CreateCopy(file);
        using var codec = Open(data);
        if (Math.Max(codec.Info.Width, codec.Info.Height) > longestSide)
            throw new InvalidDataException($"The picture is larger than {longestSide} pixels.");
        var info = new SKImageInfo(codec.Info.Width, codec.Info.Height, SKColorType.Rgba8888, SKAlphaType.Premul);
        return Make(info.Width, info.Height, isBrief, pixels =>
        {
            using var room = pixels.Pin();
            unsafe
            {
                var result = codec.GetPixels(info, (nint)room.Pointer);
                if (result == SKCodecResult.IncompleteInput && isWhole)
                    throw new InvalidDataException("The end of the picture is missing.");
                if (result is not (SKCodecResult.Success or SKCodecResult.IncompleteInput))
                    throw new InvalidDataException($"The picture can't be decoded: {result}.");
            }
        });
    }

    private static Picture Make(int width, int height, bool isBrief, Action<Memory<byte>> fill)
    {
        var brief = isBrief ? new PixelMemory(width * height * 4) : null;
        var pixels = brief?.Memory ?? GC.AllocateUninitializedArray<byte>(width * height * 4);
        try
        {
            fill(pixels);
        }
        catch
        {
            brief?.Free();
            throw;
        }
        return new(width, height, pixels) { m_brief = brief };
    }

    /// <summary>Reads only how large it is.</summary>
    internal static (int Width, int Height) SizeOf(ReadOnlySpan<byte> file)
    {
        using var data = SKData.CreateCopy(file);
        using var codec = Open(data);
        return (codec.Info.Width, codec.Info.Height);
    }

    /// <summary>The picture at half its size, and half of that, down to one pixel; any thread may call it.</summary>
    public List<Picture> MakeSmaller()
    {
        var all = new List<Picture>();
        for (var last = this; last.Width > 1 || last.Height > 1; all.Add(last))
            last = last.Halve();
        return all;
    }

    private static SKCodec Open(SKData data)
    {
        var codec = SKCodec.Create(data) ?? throw new InvalidDataException("It is no picture.");
        if (codec.EncodedFormat is SKEncodedImageFormat.Png or SKEncodedImageFormat.Jpeg or SKEncodedImageFormat.Webp)
            return codec;
        var format = codec.EncodedFormat;
        codec.Dispose();
        throw new InvalidDataException($"Pictures of the kind {format} are not read.");
    }

    private Picture Halve()
    {
        int width = Math.Max(Width / 2, 1), height = Math.Max(Height / 2, 1);
        return Make(width, height, m_brief != null, half => HalveInto(half.Span, width, height));
    }

    private void HalveInto(Span<byte> half, int width, int height)
    {
        var from = MemoryMarshal.Cast<byte, uint>(Pixels.Span);
        var to = MemoryMarshal.Cast<byte, uint>(half);
        int right = Width > 1 ? 1 : 0;
        bool isEven = (Width % 2 == 0 || Width == 1) && (Height % 2 == 0 || Height == 1);
        for (int y = 0; y < height; y++)
        {
            var (top, down) = Between(y, Height, height);
            var upper = from.Slice(top * Width, Width);
            var lower = Height > 1 ? from.Slice((top + 1) * Width, Width) : upper;
            var row = to.Slice(y * width, width);
            for (int x = 0; x < row.Length; x++)
            {
                if (isEven)
                {
                    row[x] = Mix(upper[2 * x], upper[2 * x + right], lower[2 * x], lower[2 * x + right]);
                    continue;
                }
                var (at, across) = Between(x, Width, width);
                row[x] = Mix(Mix(upper[at], upper[at + right], across), Mix(lower[at], lower[at + right], across), down);
            }
        }
        GC.KeepAlive(this); // a span alone doesn't hold the pixels of a brief one
    }

    /// <summary>Where the middle of a pixel lay before: after which one, and how far on the way to the next, of 256.</summary>
    private static (int At, uint Part) Between(int pixel, int before, int now)
    {
        int at = before == 1 ? 0 : (int)((2L * pixel + 1) * before * 128 / now) - 128;
        return (at >> 8, (uint)at & 0xFF);
    }

    private static uint Mix(uint a, uint b, uint part)
    {
        const uint CHANNELS = 0x00FF00FF, HALF = 0x00800080;
        uint even = (a & CHANNELS) * (256 - part) + (b & CHANNELS) * part + HALF;
        uint odd = (a >> 8 & CHANNELS) * (256 - part) + (b >> 8 & CHANNELS) * part + HALF;
        return even >> 8 & CHANNELS | odd & ~CHANNELS;
    }

    /// <summary>The mean of four pixels, two of their channels at a time.</summary>
    private static uint Mix(uint a, uint b, uint c, uint d)
    {
        const uint CHANNELS = 0x00FF00FF, HALF = 0x00020002;
        uint even = (a & CHANNELS) + (b & CHANNELS) + (c & CHANNELS) + (d & CHANNELS) + HALF;
        uint odd = (a >> 8 & CHANNELS) + (b >> 8 & CHANNELS) + (c >> 8 & CHANNELS) + (d >> 8 & CHANNELS) + HALF;
        return even >> 2 & CHANNELS | (odd >> 2 & CHANNELS) << 8;
    }

    private static bool HasHoles(ReadOnlySpan<byte> pixels)
    {
        for (int i = 3; i < pixels.Length; i += 4)
        {
            if (pixels[i] != byte.MaxValue)
                return true;
        }
        return false;
    }
}
