using System.Buffers.Binary;

namespace Corvane.ZEP.Core;

public static class Texture2DExtension
{
    private const int HEADER = 18, BYTES_PER_PIXEL = 4;

    /// <summary>What was drawn, as an uncompressed TGA file with eight bits of transparency.</summary>
    public static byte[] EncodeToTGA(this RenderTexture texture)
    {
        byte[] pixels = texture.Read();
        byte[] file = new byte[HEADER + pixels.Length];
        file[2] = 2; // true colour
        BinaryPrimitives.WriteInt16LittleEndian(file.AsSpan(12), checked((short)texture.Width));
        BinaryPrimitives.WriteInt16LittleEndian(file.AsSpan(14), checked((short)texture.Height));
        file[16] = 8 * BYTES_PER_PIXEL;
        file[17] = 8;
        int row = texture.Width * BYTES_PER_PIXEL;
        for (int i = 0; i < pixels.Length; i += BYTES_PER_PIXEL)
        {
            // The file begins with the bottom row, and with blue.
            int to = HEADER + (texture.Height - 1 - i / row) * row + i % row;
            (file[to], file[to + 1], file[to + 2], file[to + 3]) = (pixels[i + 2], pixels[i + 1], pixels[i], pixels[i + 3]);
        }
        return file;
    }
}
