/*
 * Three independent components that pass values to shaders: four strengths written in each frame,
 * a ground position written once at the start, and a running time. None of them calls another; the
 * engine drives them through their start and frame methods. The property names behind the static
 * ids have to match those in the shaders.
 */
namespace Corvane.ZEP.Fights.Boards;

/// <summary>Lets a picture light up parts of itself; clips move the four strengths.</summary>
public sealed partial class FocusBackground : Component
{
    private static readonly int s_first = Shader.Id("_FirstFocusFactor"), s_second = Shader.Id("_SecondFocusFactor"),
        s_third = Shader.Id("_ThirdFocusFactor"), s_fourth = Shader.Id("_FourthFocusFactor");

    [Authored] private float m_leftFocusFactor = 1, m_rightFocusFactor = 1, m_leftOvrinFocusFactor = 1, m_rightOvrinFocusFactor = 1;
    [Authored] private Image m_background;

    private Material? m_material;

    /// <summary>
    /// Works on a copy of the image's material, or of the plain UI one, so that the strengths do
    /// not reach others that use the same material. The copy belongs to this component, which frees
    /// it at the end.
    /// </summary>
    protected override void WhenStarted()
        => m_background.Material = m_material = (m_background.Material == null ? Material.Ui : m_background.Material).Copy();

    protected override void EachFrame()
    {
        if (m_material == null)
            return;
        m_material.Set(s_first, m_leftFocusFactor);
        m_material.Set(s_second, m_rightFocusFactor);
        m_material.Set(s_third, m_leftOvrinFocusFactor);
        m_material.Set(s_fourth, m_rightOvrinFocusFactor);
    }

    protected override void WhenDestroyed() => m_material.Free();
}

/// <summary>Tells materials that ask for it where the ground is.</summary>
public sealed partial class InjectGroundPositionInChildren : Component
{
    private static readonly int s_groundDetection = Shader.Id("_GroundDetection"), s_groundPosition = Shader.Id("_GroundPos");

    protected override void WhenStarted()
    {
        var renderers = new List<Renderer>();
        SceneObject.AllBelow(renderers);
        foreach (var renderer in renderers)
        {
            var material = renderer.Shared;
            // Writes only where both properties exist and the X of the switch is 1. Done once, so
            // later moves of this object and children added later are not followed.
            if (material != null && material.Has(s_groundPosition) && material.Has(s_groundDetection) && material.Get(s_groundDetection).X == 1)
                renderer.Own.Set(s_groundPosition, new Vector4(Transform.Position, 0));
        }
    }
}

/// <summary>Gives a shader a time of its own, which can run faster or slower than the game's.</summary>
public sealed partial class MaterialCustomTime : Component
{
    private static readonly int s_customTime = Shader.Id("_CustomTime");

    [Authored] private float m_timeScale = 1;
    [Authored] private Renderer m_renderer;

    private float m_time;

    protected override void EachFrame()
    {
        // Summed up frame by frame, so a change of the scale alters the pace without a jump: 2
        // seconds at 1, then 2 at 0.5, give 3.
        m_time += Clock.Delta * m_timeScale;
        m_renderer.Own.Set(s_customTime, m_time);
    }
}
