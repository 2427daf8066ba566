using Silk.NET.OpenGL;

namespace Engine;

public enum PixelFormat
{
    /// <summary>Four bytes, the colours multiplied by the alpha.</summary>
    Rgba,

    /// <summary>Two bytes, for letters: how much of a pixel is filled, and how much with its outline.</summary>
    Coverage,
}

/// <summary>A picture to draw with. Its rows run from the top. Without a drawing context it only has its size.</summary>
public class Texture : Asset
{
    private static Texture? s_white;
    private static int s_whiteOf;
    private static long s_bytes;

    private readonly bool m_mipmaps;
    private uint m_id;
    private int m_generation, m_heldWidth, m_heldHeight;
    private bool m_stale, m_isExact;

    // The whole picture, while there is no context to give it to; or the file that it still has to be read from.
    private byte[]? m_kept, m_file;

    // The file of a large picture, which can be held at half its size.
    private readonly byte[]? m_source;

    public Texture(int width, int height, PixelFormat format = PixelFormat.Rgba, bool mipmaps = false)
    {
        Width = m_heldWidth = width;
        Height = m_heldHeight = height;
        Format = format;
        m_mipmaps = mipmaps;
    }

    /// <summary>Reads a picture's file when it is first drawn.</summary>
    internal Texture(byte[] file)
    {
        (Width, Height) = (m_heldWidth, m_heldHeight) = Picture.SizeOf(file);
        m_mipmaps = true;
        m_file = file;
    }

    /// <summary>Holds a large picture, perhaps at half its size until it is drawn larger.</summary>
    /// <param name="width">Of the whole picture.</param>
    /// <param name="height">Of the whole picture.</param>
    /// <param name="held">What is going to be written.</param>
    /// <param name="file">The whole picture's.</param>
    internal Texture(int width, int height, Picture held, byte[] file) : this(width, height, mipmaps: true)
        => (m_heldWidth, m_heldHeight, m_source, IsHalf, LastLarge) = (held.Width, held.Height, file, held.Width < width, Clock.Real);

    ~Texture() => Release();

    /// <summary>One white pixel.</summary>
    public static Texture White
    {
        get
        {
            if (s_white == null || s_whiteOf != Gpu.Generation)
            {
                s_whiteOf = Gpu.Generation;
                s_white = new Texture(1, 1) { Name = "White" };
                s_white.Write(0, 0, 1, 1, [255, 255, 255, 255]);
            }
            return s_white;
        }
    }

    public int Width { get; }
    public int Height { get; }
    public PixelFormat Format { get; }

    /// <summary>Whether pixels are mixed where the picture is drawn larger or smaller.</summary>
    public bool Smooth { get; init; } = true;

    /// <summary>Whether the picture repeats beyond its edges.</summary>
    public bool Repeats { get; init; }

    /// <summary>What all textures take on the graphics card.</summary>
    public static long BytesInUse => Interlocked.Read(ref s_bytes);

    /// <summary>Whether large pictures that aren't drawn larger go back to half their size sooner than usual; those that were before are whole again afterwards.</summary>
    public static bool AreSpared
    {
        get => TextureKind.Spares;
        set => TextureKind.Spares = value;
    }

    /// <summary>It has its place on the graphics card.</summary>
    internal bool IsHeld => m_id != 0;

    /// <summary>It is one of the large ones, which needn't be held whole.</summary>
    internal bool CanBeHalf => m_source != null;

    /// <summary>It is held at half its size, or will be soon.</summary>
    internal bool IsHalf { get; private set; }

    /// <summary>It was whole before pictures were spared.</summary>
    internal bool WasWhole { get; set; }

    /// <summary>It has gone back to half its size since sparing began or ended.</summary>
    internal bool WasSpared { get; set; }

    /// <summary>When it was last drawn larger than half its size.</summary>
    internal double LastLarge { get; private set; }

    /// <summary>Some pictures are drawn softer than they are, since the rest of them is still being read. What is drawn once and kept is drawn again then.</summary>
    public static bool AreSomeSoft => TextureKind.AwaitsWhole;

    private long Bytes => (long)m_heldWidth * m_heldHeight * BytesPerPixel * (m_mipmaps ? 4 : 3) / 3;

    /// <summary>Whether it is known to hide all that is behind it.</summary>
    internal bool IsOpaque { get; set; }

    private protected int BytesPerPixel => Format == PixelFormat.Rgba ? 4 : 2;

    public void Write(int x, int y, int width, int height, ReadOnlySpan<byte> pixels)
    {
        if (pixels.Length < width * height * BytesPerPixel)
            throw new ArgumentException($"{width} by {height} pixels need more than {pixels.Length} bytes.", nameof(pixels));
        if (x < 0 || y < 0 || width < 0 || height < 0 || x + width > m_heldWidth || y + height > m_heldHeight)
            throw new ArgumentException($"{width} by {height} pixels at {x}, {y} don't fit into {m_heldWidth} by {m_heldHeight}.", nameof(pixels));
        if (width == 0 || height == 0)
            return;
        IsOpaque = false;
        if (!Gpu.IsOpen)
        {
            Keep(x, y, width, height, pixels);
            return;
        }
        Bind();
        Gpu.Gl.PixelStore(PixelStoreParameter.UnpackAlignment, 1);
        Gpu.Gl.TexSubImage2D(TextureTarget.Texture2D, 0, x, y, (uint)width, (uint)height, Layout, PixelType.UnsignedByte, pixels);
        m_stale = m_mipmaps;
    }

    /// <summary>
    /// Writes one of the pictures that <see cref="Picture.MakeSmaller"/> has made beside the frames, after the picture itself. Else the driver
    /// makes them when the texture is first drawn, and where the processor draws, that frame takes long.
    /// </summary>
    /// <param name="picture">Half as large as the one before.</param>
    /// <param name="level">From 1.</param>
    /// <param name="isLast">All others are there.</param>
    internal void WriteSmaller(Picture picture, int level, bool isLast)
    {
        if (!m_mipmaps || !Gpu.IsOpen)
            return;
        Bind();
        Gpu.Gl.PixelStore(PixelStoreParameter.UnpackAlignment, 1);
        if (Gpu.HasStorage)
            Gpu.Gl.TexSubImage2D<byte>(TextureTarget.Texture2D, level, 0, 0, (uint)picture.Width, (uint)picture.Height, Layout, PixelType.UnsignedByte, picture.Pixels.Span);
        else
            Gpu.Gl.TexImage2D<byte>(TextureTarget.Texture2D, level, InternalFormat.Rgba8, (uint)picture.Width, (uint)picture.Height, 0, Layout, PixelType.UnsignedByte, picture.Pixels.Span);
        m_stale &= !isLast;
    }

    /// <summary>Makes it the one that the next draw call reads.</summary>
    /// <param name="exact">Each texel falls on a pixel, so that a processor needn't mix any.</param>
    internal void Use(bool exact = false)
    {
        Bind();
        if (exact != m_isExact)
        {
            m_isExact = exact;
            SetFilters();
        }
        if (!m_stale)
            return;
        Gpu.Gl.GenerateMipmap(TextureTarget.Texture2D);
        m_stale = false;
    }

    /// <summary>It is drawn larger than half its size. If it is held so, the whole picture is read beside the frames, and takes its place.</summary>
    internal void NeedWhole()
    {
        if (m_source == null)
            return;
        LastLarge = Clock.Real;
        if (IsHalf)
            Hold(half: false);
    }

    internal void Hold(bool half)
    {
        IsHalf = half;
        TextureKind.ReadAgain(this, m_source!, half);
    }

    /// <summary>Holds from now on what the other one held.</summary>
    internal void TakeOver(Texture other)
    {
        Release();
        (m_id, m_generation, m_stale, m_isExact, m_heldWidth, m_heldHeight) = (other.m_id, other.m_generation, other.m_stale, other.m_isExact, other.m_heldWidth, other.m_heldHeight);
        other.m_id = 0;
    }

    internal uint Id
    {
        get
        {
            Bind();
            return m_id;
        }
    }

    protected internal override void Release()
    {
        if (m_id != 0)
            Interlocked.Add(ref s_bytes, -Bytes);
        Gpu.Free(static (gl, id) => gl.DeleteTexture(id), m_id, m_generation);
        m_id = 0;
    }

    private Silk.NET.OpenGL.PixelFormat Layout => Format == PixelFormat.Rgba ? Silk.NET.OpenGL.PixelFormat.Rgba : Silk.NET.OpenGL.PixelFormat.RG;

    private unsafe void Bind()
    {
        var gl = Gpu.Gl;
        if (m_id != 0 && m_generation == Gpu.Generation)
        {
            gl.BindTexture(TextureTarget.Texture2D, m_id);
            return;
        }
        m_generation = Gpu.Generation;
        m_id = gl.GenTexture();
        Interlocked.Add(ref s_bytes, Bytes);
        gl.BindTexture(TextureTarget.Texture2D, m_id);
        var inside = Format == PixelFormat.Rgba ? InternalFormat.Rgba8 : InternalFormat.RG8;
        // Levels that come one by one have a driver copy the picture into a new place.
        if (Gpu.HasStorage)
            gl.TexStorage2D(TextureTarget.Texture2D, m_mipmaps ? (uint)BitOperations.Log2((uint)Math.Max(m_heldWidth, m_heldHeight)) + 1 : 1, (SizedInternalFormat)inside, (uint)m_heldWidth, (uint)m_heldHeight);
        else
            gl.TexImage2D(TextureTarget.Texture2D, 0, inside, (uint)m_heldWidth, (uint)m_heldHeight, 0, Layout, PixelType.UnsignedByte, null);
        m_isExact = false;
        SetFilters();
        var edge = Repeats ? TextureWrapMode.Repeat : TextureWrapMode.ClampToEdge;
        gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureWrapS, (int)edge);
        gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureWrapT, (int)edge);
        WriteKept();
    }

    private void SetFilters()
    {
        bool isMixed = Smooth && !m_isExact;
        var smaller = Gpu.IsSoftware ? TextureMinFilter.LinearMipmapNearest : TextureMinFilter.LinearMipmapLinear;
        var near = m_mipmaps ? TextureMinFilter.NearestMipmapNearest : TextureMinFilter.Nearest;
        var mixed = m_mipmaps ? smaller : TextureMinFilter.Linear;
        Gpu.Gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureMinFilter, (int)(isMixed ? mixed : near));
        Gpu.Gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureMagFilter, (int)(isMixed ? TextureMagFilter.Linear : TextureMagFilter.Nearest));
    }

    private void Keep(int x, int y, int width, int height, ReadOnlySpan<byte> pixels)
    {
        Decode();
        m_kept ??= new byte[Width * Height * BytesPerPixel];
        int row = width * BytesPerPixel;
        for (int i = 0; i < height; i++)
            pixels.Slice(i * row, row).CopyTo(m_kept.AsSpan(((y + i) * Width + x) * BytesPerPixel));
    }

    private void Decode()
    {
        if (m_file == null)
            return;
        var picture = Picture.Decode(m_file);
        (m_kept, m_file) = (picture.Pixels.ToArray(), null);
        IsOpaque = picture.IsOpaque;
    }

    private void WriteKept()
    {
        Decode();
        if (m_kept == null)
            return;
        Gpu.Gl.PixelStore(PixelStoreParameter.UnpackAlignment, 1);
        Gpu.Gl.TexSubImage2D<byte>(TextureTarget.Texture2D, 0, 0, 0, (uint)Width, (uint)Height, Layout, PixelType.UnsignedByte, m_kept);
        m_kept = null;
        m_stale = m_mipmaps;
    }
}
