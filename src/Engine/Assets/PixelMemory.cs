using System.Buffers;
using System.Runtime.InteropServices;

namespace Engine;

/// <summary>
/// Room for the pixels of a large picture until the driver has them. The system gets it back at once; the runtime keeps such memory for long,
/// and collects everything to find it.
/// </summary>
internal sealed unsafe class PixelMemory(int length) : MemoryManager<byte>
{
    private nint m_bytes = (nint)NativeMemory.Alloc((nuint)length);

    public override Span<byte> GetSpan() => new((void*)m_bytes, m_bytes == 0 ? 0 : length);

    public override MemoryHandle Pin(int elementIndex = 0) => new((byte*)m_bytes + elementIndex, pinnable: this);

    public override void Unpin()
    {
    }

    /// <summary>A large piece takes a while to go, in which the collector may find that nobody knows its picture any more. Only the first to come frees it.</summary>
    internal void Free() => NativeMemory.Free((void*)Interlocked.Exchange(ref m_bytes, 0));

    protected override void Dispose(bool disposing) => Free();
}
