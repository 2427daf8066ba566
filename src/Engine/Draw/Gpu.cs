using System.Collections.Concurrent;
using Silk.NET.OpenGL;
using static SDL.SDL3;

namespace Engine;

/// <summary>The drawing context. What lives on the graphics card is made when first drawn and freed when nothing holds it any more.</summary>
internal static class Gpu
{
    private static readonly string[] s_software = ["llvmpipe", "softpipe", "swrast", "SwiftShader", "Basic Render"];

    private static readonly ConcurrentQueue<(Action<GL, uint> Delete, uint Id)> s_unheld = [];
    private static GL? s_gl;
    private static int s_context;

    /// <summary>Counts contexts: what was made in an older one is gone.</summary>
    internal static int Generation { get; private set; }

    internal static bool IsOpen => s_gl != null;

    internal static GL Gl => s_gl!;

    /// <summary>Draw calls of the last frame.</summary>
    internal static int Calls { get; set; }

    /// <summary>What is drawn into; null for the window.</summary>
    internal static RenderTexture? Target { get; private set; }

    /// <summary>In pixels, what is drawn into.</summary>
    internal static Vector2 TargetSize { get; private set; }

    /// <summary>The processor draws, so that every texel read counts.</summary>
    internal static bool IsSoftware { get; private set; }

    /// <summary>A texture can be made with all its levels at once.</summary>
    internal static bool HasStorage { get; private set; }

    /// <summary>The newest language of shaders that the context surely knows.</summary>
    internal static string ShaderVersion { get; private set; } = "";

    /// <summary>Takes over the window's context; what was made in the same one before is still there.</summary>
    internal static void Open()
    {
        s_gl ??= GL.GetApi(static name => SDL_GL_GetProcAddress(name));
        if (s_context == Window.Context)
            return;
        s_context = Window.Context;
        Generation++;
        s_unheld.Clear();
        string renderer = s_gl.GetStringS(StringName.Renderer) ?? "";
        EngineLog.Info($"{renderer}, OpenGL {s_gl.GetStringS(StringName.Version)}");
        IsSoftware = Array.Exists(s_software, name => renderer.Contains(name, StringComparison.OrdinalIgnoreCase));
        ShaderVersion = s_gl.GetInteger(GetPName.MajorVersion) * 10 + s_gl.GetInteger(GetPName.MinorVersion) < 33 ? "140" : "330 core";
        HasStorage = SDL_GL_ExtensionSupported("GL_ARB_texture_storage");
    }

    /// <summary>Lets drawing fill a target of this size.</summary>
    internal static void DrawInto(int width, int height, RenderTexture? target = null)
    {
        Gl.Viewport(0, 0, (uint)width, (uint)height);
        (Target, TargetSize) = (target, new(width, height));
    }

    internal static void Close() => s_gl = null;

    /// <summary>Called from any thread, finalizers included.</summary>
    internal static void Free(Action<GL, uint> delete, uint id, int generation)
    {
        if (id != 0 && generation == Generation)
            s_unheld.Enqueue((delete, id));
    }

    internal static void FreeUnheld()
    {
        while (s_gl != null && s_unheld.TryDequeue(out var unheld))
            unheld.Delete(s_gl, unheld.Id);
    }
}
