namespace Engine;

public enum Blending
{
    /// <summary>Over what is there.</summary>
    Normal,

    /// <summary>Added to what is there, like light.</summary>
    Add,

    /// <summary>Instead of what is there.</summary>
    None,
}

public enum Culling
{
    None,
    Back,
    Front,
}

/// <summary>How surfaces are drawn: a pass of a shader, its parameters, and how pixels meet those behind them.</summary>
public sealed class Material : Asset
{
    private readonly Params m_values = new();

    public Material(Shader shader, string pass = "Main")
    {
        Shader = shader;
        Pass = pass;
        Name = shader.Name;
    }

    /// <summary>What interfaces and sprites are drawn with unless they say otherwise.</summary>
    public static Material Ui { get; } = new(Shader.Sprite) { Name = "Ui" };

    /// <summary>What texts are drawn with.</summary>
    public static Material Letters { get; } = new(Shader.Letters) { Name = "Letters" };

    public Shader Shader { get; }
    public string Pass { get; }
    public Blending Blending { get; init; }
    public Culling Culling { get; init; }

    /// <summary>For solid bodies: nearer pixels hide farther ones, whatever is drawn first.</summary>
    public bool DepthTest { get; init; }

    internal int Changes => m_values.Changes;

    public bool Has(int id) => m_values.Has(id);

    public Vector4 Get(int id) => m_values.Get(id);

    public Texture? GetTexture(int id) => m_values.GetTexture(id);

    public void Set(int id, float value) => m_values.Set(id, value);

    public void Set(int id, Vector4 value) => m_values.Set(id, value);

    public void Set(int id, Colour value) => m_values.Set(id, value);

    public void Set(int id, Matrix4x4 value) => m_values.Set(id, value);

    public void Set(int id, Texture value) => m_values.Set(id, value);

    /// <summary>Leaves a parameter to the shader again.</summary>
    public void Remove(int id) => m_values.Remove(id);

    /// <summary>One of its own, for who wants to change it.</summary>
    public Material Copy()
    {
        var copy = new Material(Shader, Pass) { Name = Name, Blending = Blending, Culling = Culling, DepthTest = DepthTest };
        m_values.CopyTo(copy.m_values);
        return copy;
    }

    internal void Apply(ShaderProgram program) => m_values.Apply(program);
}
