using System.Buffers.Binary;
using NVorbis;

namespace Engine;

/// <summary>Decoded samples of one or two channels.</summary>
internal sealed class SoundClip(float[] samples, int channels, int rate)
{
    // IMA ADPCM.
    private const int PACKED = 0x11;

    internal float[] Samples { get; } = samples;
    internal int Channels { get; } = channels;
    internal int Rate { get; } = rate;

    internal int Frames => Samples.Length / Channels;

    internal double Seconds => (double)Frames / Rate;

    /// <summary>Reads Ogg Vorbis or a wave file, of 16-bit samples or packed to a quarter of them.</summary>
    internal static SoundClip Read(byte[] file)
    {
        if (file.AsSpan().StartsWith("OggS"u8))
            return ReadVorbis(file);
        if (file.AsSpan().StartsWith("RIFF"u8))
            return ReadWave(file);
        throw new InvalidDataException("It is neither Ogg Vorbis nor a wave file.");
    }

    private static SoundClip ReadVorbis(byte[] file)
    {
        using var reader = new VorbisReader(new MemoryStream(file), closeOnDispose: true);
        if (reader.Channels > 2)
            throw new InvalidDataException($"It has {reader.Channels} channels; one or two can be played.");
        var samples = new List<float>((int)reader.TotalSamples * reader.Channels);
        var buffer = new float[16384];
        for (int read; (read = reader.ReadSamples(buffer, 0, buffer.Length)) > 0;)
            samples.AddRange(buffer.AsSpan(0, read));
        return new([.. samples], reader.Channels, reader.SampleRate);
    }

    private static SoundClip ReadWave(ReadOnlySpan<byte> file)
    {
        int channels = 0, rate = 0, frames = int.MaxValue, block = 0;
        for (int at = 12; at + 8 <= file.Length;)
        {
            var name = file.Slice(at, 4);
            int length = BinaryPrimitives.ReadInt32LittleEndian(file[(at + 4)..]);
            var body = file.Slice(at + 8, Math.Clamp(length, 0, file.Length - at - 8));
            if (name.SequenceEqual("fmt "u8) && body.Length >= 16)
            {
                channels = BinaryPrimitives.ReadInt16LittleEndian(body[2..]);
                rate = BinaryPrimitives.ReadInt32LittleEndian(body[4..]);
                bool isPacked = BinaryPrimitives.ReadInt16LittleEndian(body) == PACKED;
                block = isPacked ? BinaryPrimitives.ReadInt16LittleEndian(body[12..]) : 0;
                if (channels is not (1 or 2) || rate <= 0 || (isPacked ? block <= 4 * channels : BinaryPrimitives.ReadInt16LittleEndian(body[14..]) != 16))
                    throw new InvalidDataException("Wave files need 16-bit samples in one or two channels, or IMA ADPCM.");
            }
            else if (name.SequenceEqual("fact"u8) && body.Length >= 4)
            {
                frames = BinaryPrimitives.ReadInt32LittleEndian(body);
            }
            else if (name.SequenceEqual("data"u8) && block > 0)
            {
                return new(Unpack(body, channels, block, frames), channels, rate);
            }
            else if (name.SequenceEqual("data"u8) && channels > 0)
            {
                var samples = new float[body.Length / 2 / channels * channels];
                for (int i = 0; i < samples.Length; i++)
                    samples[i] = BinaryPrimitives.ReadInt16LittleEndian(body[(2 * i)..]) / 32768f;
                return new(samples, channels, rate);
            }
            at += 8 + body.Length + (body.Length & 1);
        }
        throw new InvalidDataException("The wave file holds no samples.");
    }

    private static float[] Unpack(ReadOnlySpan<byte> packed, int channels, int block, int frames)
    {
        int head = 4 * channels, inBlock = (block - head) * 2 / channels + 1, blocks = packed.Length / block;
        float[] samples = new float[Math.Clamp(frames, 0, blocks * inBlock) * channels];
        for (int i = 0; i < blocks; i++)
        {
            var data = packed.Slice(i * block, block);
            for (int channel = 0; channel < channels; channel++)
            {
                AdaptiveSample now = new()
                {
                    Value = BinaryPrimitives.ReadInt16LittleEndian(data[(4 * channel)..]),
                    Step = Math.Min((int)data[4 * channel + 2], AdaptiveSample.MostSteps),
                };
                int to = i * inBlock * channels + channel;
                for (int j = 0; j < inBlock && to < samples.Length; j++, to += channels)
                {
                    samples[to] = now.Value / 32768f;
                    if (j < inBlock - 1)
                        now.Advance(data[head + head * (j / 8) + 4 * channel + j % 8 / 2] >> 4 * (j % 2) & 15);
                }
            }
        }
        return samples;
    }
}
