/*
 * Runs a picture through one shader pass a set number of times. Filter gets the material from
 * Prepare, then chains the draws through temporary textures, the last one landing in the target.
 * The material is kept between calls until the chosen pass changes or the component is disabled.
 */
namespace Corvane.ZEP.Screens.Drawing;

/// <summary>Draws the camera's finished picture anew, as often as asked, through a pass of a shader.</summary>
public sealed partial class PostProcessGeneric : Component, ICameraFilter
{
    /// <summary>Each is a pass of the shader.</summary>
    public enum FilterType
    {
        diamond = 0,
        square = 1,
        line = 2,
        cross = 3,
    }

    private static readonly int s_param = Shader.Id("_Param"), s_depthParam = Shader.Id("_DepthParam"),
        s_sampleParams = Shader.Id("_SampleParams"), s_paintTex = Shader.Id("_PaintTex");

    private static readonly Material s_copy = new(Engine.Shader.Sprite) { Blending = Blending.None };

    [Authored] private FilterType m_filterType;

    private Material? m_material;

    [Authored] public Shader Shader { get; set; }
    [Authored] public Vector4 Param { get; set; }
    [Authored] public Vector4 DepthParam { get; set; }
    [Authored] public Vector4 SampleParams { get; set; }
    [Authored] public Texture? Tex { get; set; }
    [Authored] public int Iterations { get; set; } = 1;

    public void Filter(RenderTexture from, RenderTexture to)
    {
        // With no passes to run, the target must still receive the picture, so it is copied
        // unchanged.
        if (Iterations <= 0)
        {
            to.Fill(from, s_copy);
            return;
        }
        var material = Prepare();
        var last = from;
        for (int i = 1; i <= Iterations; i++)
        {
            // With 3 iterations: from to A, A to B, B to the target. A goes back after the second
            // draw and B after the third; the first draw gives nothing back, since its source
            // belongs to the caller.
            var next = i == Iterations ? to : RenderTexture.Temporary(from.Width, from.Height);
            next.Fill(last, material);
            if (i > 1)
                last.GiveBack();
            last = next;
        }
    }

    protected override void WhenDisabled()
    {
        m_material.Free();
        m_material = null;
    }

    private Material Prepare()
    {
        // The enum member's name is the pass name, so renaming a member asks the shader for
        // another pass.
        string pass = m_filterType.ToString();
        if (m_material == null || m_material.Pass != pass)
            m_material = new Material(Shader, pass) { Blending = Blending.None };
        // Set on each call, so changed properties show in the next picture without a new material.
        m_material.Set(s_param, Param);
        m_material.Set(s_depthParam, DepthParam);
        m_material.Set(s_sampleParams, SampleParams);
        m_material.Set(s_paintTex, Tex == null ? Texture.White : Tex);
        return m_material;
    }
}
