using Silk.NET.OpenGL;

namespace Engine;

/// <summary>The frame's drawing: each camera what it sees, in order, then what lies above all cameras.</summary>
internal static class Drawing
{
    private static readonly List<IDrawable> s_drawables = [];
    private static readonly List<(DrawKey Key, IDrawable What)> s_seen = [];
    private static readonly List<Camera> s_cameras = [];
    private static readonly Stack<Painter> s_painters = [];
    private static readonly Comparison<(DrawKey Key, IDrawable What)> s_byKey = static (a, b) => a.Key.CompareTo(b.Key);
    private static readonly DrawList s_sheet = new();

    // Offscreen, the screen is a picture of its own.
    private static RenderTexture? s_screen;
    private static bool s_unpainted, s_windowHasDepth;

    /// <summary>For tests, whose screen nobody sees: frames do all but fill its pixels, until it is read.</summary>
    internal static bool PaintsWhenRead { get; set; }

    /// <summary>Starts, lays out and builds what was made since; set by the frame loop, for pictures that are drawn in between.</summary>
    internal static Action? Prepare { get; set; }

    /// <summary>Draws what lies above all cameras, in pixels; set by the canvases.</summary>
    internal static Action<Painter>? Overlay { get; set; }

    /// <summary>Draws what lies above that; set by the makers' windows.</summary>
    internal static Action<Painter>? Top { get; set; }

    /// <summary>Finds the canvas over an object; set by the canvases.</summary>
    internal static Func<SceneObject, IPlane?>? FindPlane { get; set; }

    /// <summary>Another number when any canvas comes, goes or moves.</summary>
    internal static int Planes { get; set; } = 1;

    private static bool HasDepth => Gpu.Target?.HasDepth ?? s_windowHasDepth;

    internal static void Reset()
    {
        s_drawables.Clear();
        Backdrop.Reset();
        PaintsWhenRead = s_unpainted = s_windowHasDepth = false;
    }

    internal static void Enter(IDrawable drawable) => s_drawables.Add(drawable);

    internal static void Leave(IDrawable drawable) => s_drawables.Remove(drawable);

    internal static void Frame()
    {
        if (!Gpu.IsOpen)
            return;
        s_unpainted = PaintsWhenRead;
        Gpu.Calls = 0;
        Window.Presented = false;
        s_cameras.Clear();
        s_cameras.AddRange(Camera.AllWorking);
        s_cameras.Sort(static (a, b) => a.Order.CompareTo(b.Order));
        if (s_cameras.Count == 0)
        {
            BindScreen();
            Wipe(Clear.Colour, Colour.Black);
        }
        foreach (var camera in s_cameras)
        {
            Fill(!s_unpainted || camera.Target != null);
            Draw(camera);
        }
        Fill(!s_unpainted);
        DrawOverlay();
        Fill(true);
    }

    internal static void Draw(Camera camera)
    {
        if (!Gpu.IsOpen)
            return;
        Scene.Number();
        bool filtered = HasFilters(camera);
        var target = !filtered ? camera.Target : RenderTexture.Temporary((int)camera.PixelSize.X, (int)camera.PixelSize.Y);
        Bind(target);
        Wipe(filtered ? Clear.Colour : camera.Clear, filtered ? Colour.Clear : camera.ClearColour);
        var painter = s_painters.TryPop(out var spare) ? spare : new Painter();
        painter.Begin(camera.View * Upright(target));
        int first = s_seen.Count; // a camera may draw while another does
        foreach (var drawable in s_drawables)
        {
            if ((camera.Mask >> drawable.DrawingLayer & 1) != 0 && drawable.SeenBy(camera))
                s_seen.Add((drawable.Key, drawable));
        }
        Sort(first);
        for (int i = first + DrawBackdrop(camera, target, first); i < s_seen.Count; i++)
            s_seen[i].What.Draw(painter);
        s_seen.RemoveRange(first, s_seen.Count - first);
        painter.End();
        s_painters.Push(painter);
        if (filtered)
            Filter(camera, target!);
    }

    /// <summary>What lies on a canvas is in its camera's picture only, and the rest of the scene in that of the main one. Pictures of their own choose by layers.</summary>
    internal static bool IsIn(Camera camera, IPlane? plane)
        => camera.Target != null || (plane is { } ? plane.IsIn(camera) : ReferenceEquals(camera, Camera.Main));

    /// <summary>Draws a picture over a whole target; null is the screen.</summary>
    internal static void Blit(Texture from, RenderTexture? to, Material material)
    {
        Bind(to);
        s_sheet.Add(material, from, null, 4, 6, out var shape, out var triangles, out _);
        for (int i = 0; i < 4; i++)
        {
            var corner = new Vector2(i is 2 or 3 ? 1 : 0, i is 1 or 2 ? 1 : 0);
            shape[i] = new Vertex
            {
                Place = new(2 * corner - Vector2.One, 0),
                Uv0 = new(corner.X, 1 - corner.Y, 0, 0),
                Colour = Colour.White,
                Tint = Colour.NoTint,
                Clip = Vertex.NoClip,
            };
        }
        ReadOnlySpan<int> quad = [0, 1, 2, 0, 2, 3];
        quad.CopyTo(triangles);
        s_sheet.Draw(Upright(to));
        s_sheet.Clear(); // else the picture would stay in memory until the next one
    }

    /// <summary>The screen's pixels, row by row from the top.</summary>
    internal static byte[] ReadScreen()
    {
        if (Window.Mode == GraphicsMode.Offscreen)
        {
            if (s_unpainted)
            {
                PaintsWhenRead = false;
                Frame();
                PaintsWhenRead = true;
            }
            return s_screen!.Read();
        }
        if (Window.Presented)
            Frame();
        BindScreen();
        byte[] pixels = RenderTexture.ReadBound(Window.Width, Window.Height);
        int row = Window.Width * 4;
        var turned = new byte[pixels.Length];
        for (int i = 0; i < Window.Height; i++)
            pixels.AsSpan(i * row, row).CopyTo(turned.AsSpan((Window.Height - 1 - i) * row));
        return turned;
    }

    /// <summary>Draws what lies behind all else as the one picture that it is kept as; answers how many things that were.</summary>
    private static int DrawBackdrop(Camera camera, RenderTexture? target, int first)
    {
        // Others are quick enough to draw each frame whatever moves.
        if (!Gpu.IsSoftware || camera.Clear != Clear.Colour || Backdrop.Current is not { } backdrop)
            return 0;
        int count = 0;
        while (first + count < s_seen.Count && s_seen[first + count] is { What: Renderer } seen && seen.Key.Order < backdrop.Below)
            count++;
        if (count == 0)
            return 0;
        var now = backdrop.Begin(camera.View);
        for (int i = first; i < first + count; i++)
            s_seen[i].What.Draw(now);
        var picture = backdrop.PictureFor(camera, isWhole: !s_unpainted || camera.Target != null, out bool isOld);
        if (isOld)
        {
            Bind(picture);
            backdrop.Paint(camera.View * Upright(picture), camera.ClearColour);
        }
        Blit(picture, target, Material.Ui);
        return count;
    }

    /// <summary>Whether drawing reaches all pixels, or a single one.</summary>
    private static void Fill(bool all)
    {
        if (all)
            Gpu.Gl.Disable(EnableCap.ScissorTest);
        else
            Gpu.Gl.Enable(EnableCap.ScissorTest);
        Gpu.Gl.Scissor(0, 0, 1, 1);
    }

    private static void DrawOverlay()
    {
        if (Overlay == null && Top == null)
            return;
        Bind(null);
        var painter = s_painters.TryPop(out var spare) ? spare : new Painter();
        var pixels = Matrix4x4.CreateScale(2f / Window.Width, 2f / Window.Height, 0);
        pixels.M41 = pixels.M42 = -1;
        painter.Begin(pixels * Upright(null));
        Overlay?.Invoke(painter);
        Top?.Invoke(painter);
        painter.End();
        s_painters.Push(painter);
    }

    private static void Sort(int first)
    {
        var seen = System.Runtime.InteropServices.CollectionsMarshal.AsSpan(s_seen)[first..];
        for (int i = 1; i < seen.Length; i++)
        {
            if (seen[i].Key.CompareTo(seen[i - 1].Key) >= 0)
                continue;
            seen.Sort(s_byKey);
            return;
        }
    }

    private static bool HasFilters(Camera camera)
    {
        foreach (var component in camera.Owner!.Components)
        {
            if (component is ICameraFilter && component.Working)
                return true;
        }
        return false;
    }

    private static void Filter(Camera camera, RenderTexture image)
    {
        var components = camera.Owner!.Components;
        for (int i = 0; i < components.Count; i++) // a filter may add or remove some
        {
            if (components[i] is not ICameraFilter filter || !components[i].Working)
                continue;
            var next = RenderTexture.Temporary(image.Width, image.Height);
            filter.Filter(image, next);
            image.GiveBack();
            image = next;
        }
        Bind(camera.Target);
        Wipe(camera.Clear, camera.ClearColour);
        Blit(image, camera.Target, Material.Ui);
        image.GiveBack();
    }

    private static void Bind(RenderTexture? target)
    {
        if (target == null)
            BindScreen();
        else
            target.Bind();
    }

    private static void BindScreen()
    {
        if (Window.Mode == GraphicsMode.Offscreen)
        {
            if (s_screen == null || s_screen.Width != Window.Width || s_screen.Height != Window.Height)
                s_screen = new RenderTexture(Window.Width, Window.Height);
            s_screen.Bind();
            return;
        }
        Gpu.Gl.BindFramebuffer(FramebufferTarget.Framebuffer, 0);
        Gpu.DrawInto(Window.Width, Window.Height);
    }

    /// <summary>Pictures have their first row on top; the card fills them from below, so they are drawn upside down.</summary>
    private static Matrix4x4 Upright(RenderTexture? target)
    {
        bool isPicture = target != null || Window.Mode == GraphicsMode.Offscreen;
        Gpu.Gl.FrontFace(isPicture ? FrontFaceDirection.Ccw : FrontFaceDirection.CW);
        return isPicture ? Matrix4x4.CreateScale(1, -1, 1) : Matrix4x4.Identity;
    }

    /// <summary>A solid body is about to be drawn. Until the first one no depths are wiped, which takes a processor as long as the colours.</summary>
    internal static void NeedDepth()
    {
        if (HasDepth)
            return;
        if (Gpu.Target is { } texture)
            texture.AddDepth();
        else
            s_windowHasDepth = true;
        Wipe(Clear.Depth, default);
    }

    internal static void Wipe(Clear what, Colour colour)
    {
        if (what == Clear.Nothing)
            return;
        var gl = Gpu.Gl;
        gl.ClearColor(colour.R * colour.A, colour.G * colour.A, colour.B * colour.A, colour.A);
        gl.DepthMask(true);
        gl.Clear((what == Clear.Colour ? ClearBufferMask.ColorBufferBit : 0) | (HasDepth ? ClearBufferMask.DepthBufferBit : 0));
    }
}
