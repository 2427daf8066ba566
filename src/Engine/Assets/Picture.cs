using SkiaSharp;

namespace Engine;

/// <summary>Decoded pixels, four bytes each, premultiplied, rows from the top.</summary>
public sealed record Picture(int Width, int Height, byte[] Pixels)
{
    /// <summary>Reads PNG, JPEG or WebP; any thread may call it.</summary>
    public static Picture Decode(ReadOnlySpan<byte> file)
    {
        using var data = SKData.CreateCopy(file);
        using var codec = SKCodec.Create(data) ?? throw new InvalidDataException("It is no picture.");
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
}
