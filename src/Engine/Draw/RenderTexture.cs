using Silk.NET.OpenGL;

namespace Engine;

/// <summary>A picture that cameras draw into; eight bits a channel. Its content can be lost and must then be drawn again.</summary>
public sealed class RenderTexture : Texture
{
    private static readonly List<RenderTexture> s_pool = [];

    private uint m_frame, m_depth;
    private int m_generation;

    public RenderTexture(int width, int height) : base(width, height)
    {
    }

    /// <summary>Has been drawn into, and still holds it.</summary>
    public bool Created => m_frame != 0 && m_generation == Gpu.Generation;

    internal bool HasDepth => m_depth != 0;

    /// <summary>One from the pool; <see cref="GiveBack"/> returns it.</summary>
    public static RenderTexture Temporary(int width, int height)
    {
        for (int i = 0; i < s_pool.Count; i++)
        {
            var found = s_pool[i];
            if (found.Width != width || found.Height != height)
                continue;
            s_pool.RemoveAt(i);
            return found;
        }
        return new RenderTexture(width, height);
    }

    public void GiveBack()
    {
        if (s_pool.Count >= 8)
            s_pool.RemoveAt(0);
        s_pool.Add(this);
    }

    /// <summary>Draws a picture over the whole texture.</summary>
    public void Fill(Texture from, Material with)
    {
        if (Gpu.IsOpen)
            Drawing.Blit(from, this, with);
    }

    public void Create()
    {
        if (Created || !Gpu.IsOpen)
            return;
        var gl = Gpu.Gl;
        m_generation = Gpu.Generation;
        (m_frame, m_depth) = (gl.GenFramebuffer(), 0);
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, m_frame);
        gl.FramebufferTexture2D(FramebufferTarget.Framebuffer, FramebufferAttachment.ColorAttachment0, TextureTarget.Texture2D, Id, 0);
    }

    /// <summary>Gives up the content.</summary>
    public void Discard()
    {
        Gpu.Free(static (gl, id) => gl.DeleteFramebuffer(id), m_frame, m_generation);
        Gpu.Free(static (gl, id) => gl.DeleteRenderbuffer(id), m_depth, m_generation);
        m_frame = m_depth = 0;
    }

    /// <summary>The pixels, row by row from the top; clear ones where nothing can be drawn.</summary>
    public byte[] Read()
    {
        if (!Gpu.IsOpen)
            return new byte[Width * Height * 4];
        Create();
        Gpu.Gl.BindFramebuffer(FramebufferTarget.Framebuffer, m_frame);
        return ReadBound(Width, Height);
    }

    protected internal override void Release()
    {
        Discard();
        base.Release();
    }

    /// <summary>Leads drawing into the texture.</summary>
    internal void Bind()
    {
        Create();
        Gpu.Gl.BindFramebuffer(FramebufferTarget.Framebuffer, m_frame);
        Gpu.DrawInto(Width, Height, this);
    }

    /// <summary>Called while it is drawn into. Depths take as much memory as the colours, and most textures never need any.</summary>
    internal void AddDepth()
    {
        var gl = Gpu.Gl;
        m_depth = gl.GenRenderbuffer();
        gl.BindRenderbuffer(RenderbufferTarget.Renderbuffer, m_depth);
        gl.RenderbufferStorage(RenderbufferTarget.Renderbuffer, InternalFormat.DepthComponent24, (uint)Width, (uint)Height);
        gl.FramebufferRenderbuffer(FramebufferTarget.Framebuffer, FramebufferAttachment.DepthAttachment, RenderbufferTarget.Renderbuffer, m_depth);
    }

    internal static byte[] ReadBound(int width, int height)
    {
        var pixels = new byte[width * height * 4];
        Gpu.Gl.PixelStore(PixelStoreParameter.PackAlignment, 1);
        Gpu.Gl.ReadPixels<byte>(0, 0, (uint)width, (uint)height, Silk.NET.OpenGL.PixelFormat.Rgba, PixelType.UnsignedByte, pixels);
        return pixels;
    }
}
