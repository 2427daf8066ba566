/*
 * Turns 16-bit stereo samples into the bytes of a complete wave file. Pack first drops one channel
 * if both are equal, then chooses by length: a sound below LONG_SECONDS is copied sample by
 * sample, a longer one goes through PackBlock in blocks of BLOCK bytes. Begin makes the whole
 * array with its header for both, and tells where the samples start. The state of each channel is
 * carried from block to block, so blocks must be packed in order.
 */
using System.Buffers.Binary;

namespace Engine.ContentBuilder;

/// <summary>Writes wave files: short sounds as they are, long ones with four bits a sample (IMA ADPCM), a quarter as large.</summary>
internal static class SoundPacker
{
    private const int BLOCK = 1024;

    // Of each channel, at the beginning of a block: a whole sample and its step.
    private const int HEAD = 4;

    // Long sounds are music and air, where a little noise is never heard.
    private const int LONG_SECONDS = 5;

    /// <param name="mix">Left and right in turn. One of them is kept when both are the same.</param>
    /// <param name="rate">Of each, in a second.</param>
    internal static byte[] Pack(ReadOnlySpan<short> mix, int rate)
    {
        int channels = 2;
        if (IsFromTheMiddle(mix))
        {
            short[] left = new short[mix.Length / 2];
            for (int i = 0; i < left.Length; i++)
                left[i] = mix[2 * i];
            mix = left;
            channels = 1;
        }
        int frames = mix.Length / channels;
        // Frames are counted for each channel, so dropping one doesn't change which way is taken.
        // An empty mix ends here too, as a header without samples.
        if (frames < LONG_SECONDS * rate)
        {
            byte[] plain = Begin(format: 1, bits: 16, channels, align: 2 * channels, rate, rate * 2 * channels, frames, 2 * mix.Length, out int at);
            foreach (short sample in mix)
            {
                BinaryPrimitives.WriteInt16LittleEndian(plain.AsSpan(at), sample);
                at += 2;
            }
            return plain;
        }
        // Rounded up, so that a last block that is only partly filled is still written. At 32000
        // Hz five seconds of one channel are 160000 frames; with 2041 a block that makes 79
        // blocks.
        int framesABlock = FramesABlock(channels), blocks = (frames + framesABlock - 1) / framesABlock;
        byte[] file = Begin(format: 0x11, bits: 4, channels, BLOCK, rate, (int)((long)rate * BLOCK / framesABlock), frames, blocks * BLOCK, out int start);
        Span<AdaptiveSample> state = stackalloc AdaptiveSample[channels];
        for (int block = 0; block < blocks; block++)
            PackBlock(mix, block * framesABlock, file.AsSpan(start + block * BLOCK, BLOCK), state);
        return file;
    }

    private static bool IsFromTheMiddle(ReadOnlySpan<short> mix)
    {
        // Needs an even number of samples. An empty mix counts as equal.
        for (int i = 0; i < mix.Length; i += 2)
        {
            if (mix[i] != mix[i + 1])
                return false;
        }
        return true;
    }

    /// <summary>
    /// Two samples fit in a byte, and the whole sample in the head counts as one more. One channel
    /// gives 1020 * 2 + 1 = 2041, two give 1016 * 2 / 2 + 1 = 1017.
    /// </summary>
    private static int FramesABlock(int channels) => (BLOCK - HEAD * channels) * 2 / channels + 1;

    private static void PackBlock(ReadOnlySpan<short> mix, int first, Span<byte> block, Span<AdaptiveSample> state)
    {
        int channels = state.Length, last = mix.Length / channels - 1, more = FramesABlock(channels) - 1;
        for (int channel = 0; channel < channels; channel++)
        {
            ref var now = ref state[channel];
            // Each block begins from the exact sample, which ends the errors of the block before.
            // The step is kept and written beside it, so the block can be decoded by itself.
            now.Value = mix[channels * first + channel];
            BinaryPrimitives.WriteInt16LittleEndian(block[(4 * channel)..], (short)now.Value);
            block[4 * channel + 2] = (byte)now.Step;
            // Eight samples of one channel, then of the other.
            for (int i = 0; i < more; i++)
            {
                // Past the end the last sample is repeated, which fills the rest of the last
                // block. Advance then moves the state by the chosen code, as a decoder will, so
                // the next choice makes up for the error of this one.
                int code = now.Choose(mix[channels * Math.Min(first + 1 + i, last) + channel]);
                now.Advance(code);
                // Each channel takes turns of four bytes, with the earlier sample in the lower
                // half of a byte. With two channels, sample 9 of the second lies in byte 2 * 8 + 4
                // + 0 = 20, in the upper half. Or-ing relies on the array being zero at first.
                block[channels * (HEAD + 4 * (i / 8)) + 4 * channel + i % 8 / 2] |= (byte)(code << 4 * (i % 2));
            }
        }
    }

    private static byte[] Begin(short format, short bits, int channels, int align, int rate, int bytesASecond, int frames, int length, out int start)
    {
        // 12 bytes of RIFF head, 28 of format, 12 of fact and 8 before the data make 60.
        start = 60;
        byte[] file = new byte[start + length];
        "RIFF"u8.CopyTo(file);
        BinaryPrimitives.WriteInt32LittleEndian(file.AsSpan(4), file.Length - 8);
        "WAVEfmt "u8.CopyTo(file.AsSpan(8));
        BinaryPrimitives.WriteInt32LittleEndian(file.AsSpan(16), 20);
        BinaryPrimitives.WriteInt16LittleEndian(file.AsSpan(20), format);
        BinaryPrimitives.WriteInt16LittleEndian(file.AsSpan(22), (short)channels);
        BinaryPrimitives.WriteInt32LittleEndian(file.AsSpan(24), rate);
        BinaryPrimitives.WriteInt32LittleEndian(file.AsSpan(28), bytesASecond);
        BinaryPrimitives.WriteInt16LittleEndian(file.AsSpan(32), (short)align);
        BinaryPrimitives.WriteInt16LittleEndian(file.AsSpan(34), bits);
        BinaryPrimitives.WriteInt16LittleEndian(file.AsSpan(36), 2);
        BinaryPrimitives.WriteInt16LittleEndian(file.AsSpan(38), (short)FramesABlock(channels));
        "fact"u8.CopyTo(file.AsSpan(40));
        BinaryPrimitives.WriteInt32LittleEndian(file.AsSpan(44), 4);
        BinaryPrimitives.WriteInt32LittleEndian(file.AsSpan(48), frames);
        "data"u8.CopyTo(file.AsSpan(52));
        BinaryPrimitives.WriteInt32LittleEndian(file.AsSpan(56), length);
        return file;
    }
}
