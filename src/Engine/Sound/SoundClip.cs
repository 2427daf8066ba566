using System.Buffers.Binary;
using NVorbis;

namespace Engine;

/// <summary>
/// A sound of one or two channels. It stays as its file holds it, a long one even where it lies, and who plays it has it unpacked piece by piece, so
/// it costs little.
/// </summary>
internal sealed class SoundClip
{
    // IMA ADPCM.
    private const int PACKED = 0x11;

    // In bytes: where the samples of a wave file begin at the latest.
    private const int HEAD = 1 << 12;

    private readonly Samples m_data;

    /// <summary>Bytes of a packed piece; 0 for 16-bit samples.</summary>
    private readonly int m_block;

    private SoundClip(Samples data, int channels, int rate, int block, int frames)
    {
        (m_data, m_block, Channels, Rate) = (data, block, channels, rate);
        PieceFrames = block > 0 ? (block - 4 * channels) * 2 / channels + 1 : 1024;
        Frames = Math.Clamp(frames, 0, block > 0 ? data.Length / block * PieceFrames : data.Length / 2 / channels);
    }

    internal int Channels { get; }
    internal int Rate { get; }
    internal int Frames { get; }

    /// <summary>How many frames a piece has; the last may have fewer.</summary>
    internal int PieceFrames { get; }

    /// <summary>Reads Ogg Vorbis or a wave file, of 16-bit samples or packed to a quarter of them.</summary>
    internal static SoundClip Read(byte[] file)
    {
        if (file.AsSpan().StartsWith("OggS"u8))
            return ReadVorbis(file);
        if (file.AsSpan().StartsWith("RIFF"u8))
            return ReadWave(file, file.Length, (start, length) => new(file.AsMemory(start, length)));
        throw new InvalidDataException("It is neither Ogg Vorbis nor a wave file.");
    }

    /// <summary>The same for a long wave file that stays where it lies.</summary>
    internal static SoundClip Read(FilePart file)
    {
        byte[] head = new byte[HEAD];
        int count = file.ReadAt(0, head);
        return ReadWave(head.AsSpan(0, count), (int)file.Length, (start, length) => new(file.Part(start, length)));
    }

    /// <summary>Unpacks a piece and the frame behind it, which is the first one for a sound that loops.</summary>
    /// <returns>How many frames the piece has.</returns>
    internal int Unpack(int piece, bool loops, Span<float> into)
    {
        int first = piece * PieceFrames, count = Math.Min(PieceFrames, Frames - first);
        if (m_block > 0)
            UnpackBlock(m_data.Read(piece * m_block, stackalloc byte[m_block]), count, into);
        else
            Copy(first, count, into);
        var next = into.Slice(count * Channels, Channels);
        if (first + count < Frames)
            ReadFirst(piece + 1, next);
        else if (loops)
            ReadFirst(0, next);
        else
            into.Slice((count - 1) * Channels, Channels).CopyTo(next);
        return count;
    }

    private static SoundClip ReadVorbis(byte[] file)
    {
        using var reader = new VorbisReader(new MemoryStream(file), closeOnDispose: true);
        if (reader.Channels > 2)
            throw new InvalidDataException($"It has {reader.Channels} channels; one or two can be played.");
        var samples = new MemoryStream((int)reader.TotalSamples * reader.Channels * 2);
        var buffer = new float[16384];
        Span<byte> sample = stackalloc byte[2];
        for (int read; (read = reader.ReadSamples(buffer, 0, buffer.Length)) > 0;)
        {
            foreach (float value in buffer.AsSpan(0, read))
            {
                BinaryPrimitives.WriteInt16LittleEndian(sample, (short)Math.Clamp(value * 32768, short.MinValue, short.MaxValue));
                samples.Write(sample);
            }
        }
        return new(new(samples.ToArray()), reader.Channels, reader.SampleRate, block: 0, int.MaxValue);
    }

    /// <param name="head">The file, or its beginning.</param>
    /// <param name="all">How long the file is.</param>
    /// <param name="take">Gives the samples: where they begin, and their bytes.</param>
    private static SoundClip ReadWave(ReadOnlySpan<byte> head, int all, Func<int, int, Samples> take)
    {
        int channels = 0, rate = 0, frames = int.MaxValue, block = 0;
        for (int at = 12; at + 8 <= head.Length;)
        {
            var name = head.Slice(at, 4);
            int length = Math.Clamp(BinaryPrimitives.ReadInt32LittleEndian(head[(at + 4)..]), 0, all - at - 8);
            var data = head.Slice(at + 8, Math.Min(length, head.Length - at - 8));
            if (name.SequenceEqual("fmt "u8) && data.Length >= 16)
            {
                channels = BinaryPrimitives.ReadInt16LittleEndian(data[2..]);
                rate = BinaryPrimitives.ReadInt32LittleEndian(data[4..]);
                bool isPacked = BinaryPrimitives.ReadInt16LittleEndian(data) == PACKED;
                block = isPacked ? BinaryPrimitives.ReadInt16LittleEndian(data[12..]) : 0;
                if (channels is not (1 or 2) || rate <= 0 || (isPacked ? block <= 4 * channels || block % (4 * channels) != 0 : BinaryPrimitives.ReadInt16LittleEndian(data[14..]) != 16))
                    throw new InvalidDataException("Wave files need 16-bit samples in one or two channels, or IMA ADPCM.");
            }
            else if (name.SequenceEqual("fact"u8) && data.Length >= 4)
            {
                frames = BinaryPrimitives.ReadInt32LittleEndian(data);
            }
            else if (name.SequenceEqual("data"u8) && channels > 0)
            {
                return new(take(at + 8, length), channels, rate, block, block > 0 ? frames : int.MaxValue);
            }
            at += 8 + length + (length & 1);
        }
        throw new InvalidDataException("The wave file holds no samples.");
    }

    private void UnpackBlock(ReadOnlySpan<byte> data, int count, Span<float> into)
    {
        int head = 4 * Channels;
        for (int channel = 0; channel < Channels; channel++)
        {
            AdaptiveSample now = new()
            {
                Value = BinaryPrimitives.ReadInt16LittleEndian(data[(4 * channel)..]),
                Step = Math.Min((int)data[4 * channel + 2], AdaptiveSample.MostSteps),
            };
            into[channel] = now.Value / 32768f;
            for (int i = 0; i < count - 1; i++)
            {
                now.Advance(data[head + head * (i / 8) + 4 * channel + i % 8 / 2] >> 4 * (i % 2) & 15);
                into[(i + 1) * Channels + channel] = now.Value / 32768f;
            }
        }
    }

    /// <summary>Each piece begins with a whole frame.</summary>
    private void ReadFirst(int piece, Span<float> into)
    {
        if (m_block > 0)
            UnpackBlock(m_data.Read(piece * m_block, stackalloc byte[4 * Channels]), 1, into);
        else
            Copy(piece * PieceFrames, 1, into);
    }

    private void Copy(int first, int count, Span<float> into)
    {
        var data = m_data.Read(2 * first * Channels, stackalloc byte[2 * count * Channels]);
        for (int i = 0; i < count * Channels; i++)
            into[i] = BinaryPrimitives.ReadInt16LittleEndian(data[(2 * i)..]) / 32768f;
    }

    /// <summary>Packed or whole samples, in memory or in a file.</summary>
    private sealed class Samples
    {
        private readonly ReadOnlyMemory<byte> m_memory;
        private readonly FilePart? m_file;

        internal Samples(ReadOnlyMemory<byte> memory) => (m_memory, Length) = (memory, memory.Length);

        internal Samples(FilePart file) => (m_file, Length) = (file, (int)file.Length);

        internal int Length { get; }

        /// <param name="place">In bytes.</param>
        /// <param name="room">For as many as are wanted.</param>
        internal ReadOnlySpan<byte> Read(int place, Span<byte> room)
        {
            if (m_file == null)
                return m_memory.Span.Slice(place, room.Length);
            int count = 0;
            try
            {
                count = m_file.ReadAt(place, room);
            }
            catch (IOException)
            {
                // A disk that was taken away is silent.
            }
            room[count..].Clear();
            return room;
        }
    }
}
