using System.Buffers;
using System.Runtime.InteropServices;

namespace Engine;

/// <summary>
/// Room for the pixels of a large picture until the driver has them. The system gets it back at once; the runtime keeps such memory for long,
/// and collects everything to find it.
/// </summary>
internal sealed unsafe class PixelMemory(int length) : MemoryManager<byte>
{
    private byte* m_bytes = (byte*)NativeMemory.Alloc((nuint)length);

    public override Span<byte> GetSpan() => new(m_bytes, m_bytes == null ? 0 : length);

    public override MemoryHandle Pin(int elementIndex = 0) => new(m_bytes + elementIndex, pinnable: this);

    public override void Unpin()
    {
    }

    internal void Free()
    {
        NativeMemory.Free(m_bytes);
        m_bytes = null;
    }

    protected override void Dispose(bool disposing) => Free();
}
