using System.Buffers.Binary;
using NVorbis;

namespace Engine;

/// <summary>Decoded samples of one or two channels.</summary>
internal sealed class SoundClip(float[] samples, int channels, int rate)
{
    internal float[] Samples { get; } = samples;
    internal int Channels { get; } = channels;
    internal int Rate { get; } = rate;

    internal int Frames => Samples.Length / Channels;

    internal double Seconds => (double)Frames / Rate;

    /// <summary>Reads Ogg Vorbis or a wave file of 16-bit samples.</summary>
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
        int channels = 0, rate = 0;
        for (int at = 12; at + 8 <= file.Length;)
        {
            var name = file.Slice(at, 4);
            int length = BinaryPrimitives.ReadInt32LittleEndian(file[(at + 4)..]);
            var body = file.Slice(at + 8, Math.Clamp(length, 0, file.Length - at - 8));
            if (name.SequenceEqual("fmt "u8) && body.Length >= 16)
            {
                channels = BinaryPrimitives.ReadInt16LittleEndian(body[2..]);
                rate = BinaryPrimitives.ReadInt32LittleEndian(body[4..]);
                if (BinaryPrimitives.ReadInt16LittleEndian(body[14..]) != 16 || channels is not (1 or 2) || rate <= 0)
                    throw new InvalidDataException("Wave files need 16-bit samples in one or two channels.");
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
}
