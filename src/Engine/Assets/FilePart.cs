using System.IO.Compression;
using Microsoft.Win32.SafeHandles;

namespace Engine;

/// <summary>What lies in a larger file as it is, such as an archive's music: it is read where it lies.</summary>
internal sealed class FilePart(SafeFileHandle file, long start, long length) : Stream
{
    private const int PROOF = 32;

    public override bool CanRead => true;
    public override bool CanSeek => true;
    public override bool CanWrite => false;
    public override long Length => length;
    public override long Position { get; set; }

    /// <summary>Finds a file of a zip that isn't compressed; null for all others.</summary>
    /// <param name="entry">The file.</param>
    /// <param name="zip">What the zip is read from.</param>
    internal static (long Start, long Length)? Find(ZipArchiveEntry? entry, Stream zip)
    {
        if (entry == null || entry.Length == 0 || entry.CompressedLength != entry.Length)
            return null;
        // What was compressed without getting any shorter looks otherwise.
        Span<byte> first = stackalloc byte[(int)Math.Min(entry.Length, PROOF)], there = stackalloc byte[first.Length];
        using (var content = entry.Open())
            content.ReadExactly(first);
        long start = zip.Position -= first.Length;
        return zip.ReadAtLeast(there, there.Length, throwOnEndOfStream: false) == there.Length && there.SequenceEqual(first) ? (start, entry.Length) : null;
    }

    /// <summary>A part of this one, which lives on without it.</summary>
    internal FilePart Part(long from, long count) => new(file, start + from, count);

    /// <summary>Any thread may call it. What can't be read is left as it is.</summary>
    /// <returns>How many bytes were read.</returns>
    internal int ReadAt(long place, Span<byte> into)
    {
        into = into[..(int)Math.Clamp(length - place, 0, into.Length)];
        int done = 0;
        while (done < into.Length && RandomAccess.Read(file, into[done..], start + place + done) is > 0 and var count)
            done += count;
        return done;
    }

    public override int Read(Span<byte> buffer)
    {
        int count = ReadAt(Position, buffer);
        Position += count;
        return count;
    }

    public override int Read(byte[] buffer, int offset, int count) => Read(buffer.AsSpan(offset, count));

    public override long Seek(long offset, SeekOrigin origin)
        => Position = offset + origin switch { SeekOrigin.Current => Position, SeekOrigin.End => length, _ => 0 };

    public override void Flush()
    {
    }

    public override void SetLength(long value) => throw new NotSupportedException();

    public override void Write(byte[] buffer, int offset, int count) => throw new NotSupportedException();
}
