using SkiaSharp;

namespace Engine;

/// <summary>Decoded pixels, four bytes each, premultiplied, rows from the top.</summary>
public sealed record Picture(int Width, int Height, byte[] Pixels)
{
    /// <summary>Whether no pixel lets through what is behind it.</summary>
    public bool IsOpaque { get; } = !HasHoles(Pixels);

    /// <summary>Reads PNG, JPEG or WebP; any thread may call it.</summary>
    /// <param name="file">The whole file.</param>
    /// <param name="longestSide">A larger picture is refused before it takes any memory.</param>
    public static Picture Decode(ReadOnlySpan<byte> file, int longestSide = int.MaxValue)
    {
        using var data = SKData.CreateCopy(file);
        using var codec = SKCodec.Create(data) ?? throw new InvalidDataException("It is no picture.");
        if (codec.EncodedFormat is not (SKEncodedImageFormat.Png or SKEncodedImageFormat.Jpeg or SKEncodedImageFormat.Webp))
            throw new InvalidDataException($"Pictures of the kind {codec.EncodedFormat} are not read.");
        if (Math.Max(codec.Info.Width, codec.Info.Height) > longestSide)
            throw new InvalidDataException($"The picture is larger than {longestSide} pixels.");
        var info = new SKImageInfo(codec.Info.Width, codec.Info.Height, SKColorType.Rgba8888, SKAlphaType.Premul);
        byte[] pixels = GC.AllocateUninitializedArray<byte>(info.BytesSize);
        unsafe
        {
            fixed (byte* to = pixels)
            {
                var result = codec.GetPixels(info, (nint)to);
                if (result is not (SKCodecResult.Success or SKCodecResult.IncompleteInput))
                    throw new InvalidDataException($"The picture can't be decoded: {result}.");
            }
        }
        return new(info.Width, info.Height, pixels);
    }

    private static bool HasHoles(byte[] pixels)
    {
        for (int i = 3; i < pixels.Length; i += 4)
        {
            if (pixels[i] != byte.MaxValue)
                return true;
        }
        return false;
    }
}
