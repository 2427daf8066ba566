using System.Runtime.CompilerServices;

namespace Corvane.ZEP.Screens.Drawing;

/// <summary>Hands the pictures of sprites and sprite fonts to what draws them; some have their alpha in a second picture.</summary>
internal static class SpritePictures
{
    private static readonly int s_mainTex = Shader.Id("_MainTex"), s_alphaTex = Shader.Id("_AlphaTex"), s_enableExternalAlpha = Shader.Id("_EnableExternalAlpha");

    private static readonly ConditionalWeakTable<Texture, Material> s_materials = [];

    /// <summary>Sets a renderer's pictures and leaves its other parameters alone; without one it is plain white.</summary>
    internal static void Set(Renderer renderer, Params scratch, Texture? main, Texture? alpha = null)
    {
        renderer.Read(scratch);
        scratch.Set(s_mainTex, main == null ? Texture.White : main);
        if (alpha == null)
        {
            // Left out rather than set to nothing, so that plain sprites share a batch with these.
            scratch.Remove(s_alphaTex);
            scratch.Remove(s_enableExternalAlpha);
        }
        else
        {
            scratch.Set(s_alphaTex, alpha);
            scratch.Set(s_enableExternalAlpha, 1f);
        }
        renderer.Write(scratch);
    }

    /// <summary>What interfaces draw a picture with whose alpha is apart.</summary>
    internal static Material WithAlpha(Texture alpha) => s_materials.GetValue(alpha, static alpha =>
    {
        var material = Material.Ui.Copy();
        material.Set(s_alphaTex, alpha);
        material.Set(s_enableExternalAlpha, 1f);
        return material;
    });
}
