/*
 * Puts parameter values and whole materials onto images, renderers and graphics. Subclasses of
 * MaterialCanvasOverride supply a Value; the base writes it at the start, and again in frames
 * where it differs from the last one written. materialParametersOverride writes its authored lists
 * once at the start, and after that only when its setters are called. The last two classes
 * exchange the material itself: one remembers which to go back to, the other makes a copy and
 * frees it.
 */
namespace Corvane.ZEP.Screens.Drawing;

/// <summary>
/// Keeps a parameter of the image's material at a value that clips may change. All that share the material see it; at the end of
/// the run it is as it was found.
/// </summary>
public abstract partial class MaterialCanvasOverride : Component
{
    /// <summary>
    /// Compared with a squared distance, so vectors less than 0.00001 apart count as the same.
    /// </summary>
    protected const float SAME = 1e-10f;

    [Authored] private string m_parameterName = "";

    private Image? m_image;
    /// <summary>
    /// The previous value is the last one written here, null before the first write; the initial
    /// one stays null when the material had no such parameter.
    /// </summary>
    private Vector4? m_previousValue, m_initialValue;

    protected abstract Vector4 Value { get; }

    private int Parameter => Shader.Id(m_parameterName);

    private Material Material => m_image == null || m_image.Material == null ? Material.Ui : m_image.Material;

    protected bool ValueHasChanged(Vector4 value) => m_previousValue is not { } previous || !AreSame(value, previous);

    protected virtual bool AreSame(Vector4 a, Vector4 b) => Vector4.DistanceSquared(a, b) < SAME;

    protected override void WhenStarted()
    {
        m_image = Get<Image>();
        // Has to be read before Write, or the value put back at the end would be this component's
        // own.
        m_initialValue = Material.Has(Parameter) ? Material.Get(Parameter) : null;
        Write();
    }

    protected override void EachFrame()
    {
        if (ValueHasChanged(Value))
            Write();
    }

    protected override void WhenQuitting()
    {
        // With no value to put back, the parameter is taken out again, but only if Write has run.
        if (m_initialValue is { } initial)
            Material.Set(Parameter, initial);
        else if (m_previousValue != null)
            Material.Remove(Parameter);
    }

    private void Write()
    {
        Material.Set(Parameter, Value);
        m_previousValue = Value;
    }
}

public sealed partial class materialCanvasColorOverride : MaterialCanvasOverride
{
    [Authored] public Colour Color { get; set; } = Colour.White;

    protected override Vector4 Value => Color.ToVector();

    public bool ValueHasChanged(Colour value) => ValueHasChanged(value.ToVector());
}

public sealed partial class materialCanvasFloatOverride : MaterialCanvasOverride
{
    [Authored] public float Float { get; set; }

    protected override Vector4 Value => new(Float, 0, 0, 0);

    public bool ValueHasChanged(float value) => ValueHasChanged(new Vector4(value, 0, 0, 0));

    /// <summary>
    /// Exact, so that small steps are written too: from 0 to 0.000001 the squared distance is
    /// 1e-12, which SAME would swallow.
    /// </summary>
    protected override bool AreSame(Vector4 a, Vector4 b) => a == b;
}

public sealed partial class materialCanvasVectorOverride : MaterialCanvasOverride
{
    [Authored] public Vector4 Vector { get; set; }

    protected override Vector4 Value => Vector;

    /// <summary>
    /// Opens the protected check to callers; without the base prefix it would call itself without
    /// end.
    /// </summary>
    public new bool ValueHasChanged(Vector4 value) => base.ValueHasChanged(value);
}

public sealed partial class colorParameter
{
    [Authored] public string ParameterName { get; set; } = "_MainColor";
    [Authored] public Colour Color { get; set; } = Colour.White;
}

public sealed partial class floatParameter
{
    [Authored] public string ParameterName { get; set; } = "";
    [Authored] public float Float { get; set; }
}

/// <summary>Sets parameters of the material that a renderer shares with others.</summary>
public sealed partial class materialParametersOverride : Component
{
    [Authored] private List<colorParameter> m_colors = [];
    [Authored] private List<floatParameter> m_floats = [];

    private Renderer? m_renderer;

    /// <summary>
    /// Until WhenStarted has found the renderer this is Material.Ui, so a setter called earlier
    /// writes there.
    /// </summary>
    private Material Material => m_renderer == null || m_renderer.Shared == null ? Material.Ui : m_renderer.Shared;

    public void SetColors(List<colorParameter> colors)
    {
        foreach (var entry in colors)
            SetColor(entry.ParameterName, entry.Color);
    }

    public void SetFloats(List<floatParameter> floats)
    {
        foreach (var entry in floats)
            SetFloat(entry.ParameterName, entry.Float);
    }

    public void SetColor(string name, Colour color)
    {
        int id = Shader.Id(name);
        // Has comes first, so a parameter the material lacks is written whatever the colour;
        // otherwise an equal colour costs no write.
        if (!Material.Has(id) || Colour.From(Material.Get(id)) != color)
            Material.Set(id, color);
    }

    public void SetFloat(string name, float value)
    {
        int id = Shader.Id(name);
        // A single number is read back as the X of a vector.
        if (!Material.Has(id) || Material.Get(id).X != value)
            Material.Set(id, value);
    }

    protected override void WhenStarted()
    {
        m_renderer = Get<Renderer>();
        SetColors(m_colors);
        SetFloats(m_floats);
    }
}

/// <summary>Shows a graphic in another material for a while.</summary>
public sealed partial class AffectedGraphicMaterial : Component
{
    [Authored] private Graphic m_graphic;

    /// <summary>
    /// Apply leaves this alone, so after several in a row ResetMaterial still goes back to the same
    /// material. Setting OriginalMat during an effect shows only at the next reset.
    /// </summary>
    private Material? m_original;

    public bool HasEffect { get; private set; }

    public Material? OriginalMat
    {
        set => m_original = value;
    }

    public void Apply(Material material)
    {
        HasEffect = true;
        m_graphic.Material = material;
    }

    public void ResetMaterial()
    {
        HasEffect = false;
        m_graphic.Material = m_original;
    }

    protected override void WhenCreated() => m_original = m_graphic.Material;
}

/// <summary>Gives an image a material of its own.</summary>
public sealed partial class InjectPositionToMaterial : Component
{
    private Material? m_material;

    protected override void WhenStarted()
    {
        if (!Get<Image>().Is(out Image? image))
            return;
        // Copied so that changes made through this image don't reach others that use the same
        // material; the copy is kept because this component has to free it.
        m_material = (image.Material == null ? Material.Ui : image.Material).Copy();
        image.Material = m_material;
    }

    protected override void WhenDestroyed() => m_material.Free();
}
