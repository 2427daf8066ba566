namespace Corvane.ZEP.Screens.Drawing;

/// <summary>Gives one colour and one tint to all sprites of a kind below it.</summary>
public abstract partial class SpriteTintGroup<T> : Component where T : Component
{
    private readonly List<T> m_spriteRenderers = [];

    [Authored] private Colour m_color = Colour.White;
    [Authored] private Colour m_tint = Colour.NoTint;

    /// <summary>Multiplied with each sprite's own.</summary>
    public Colour Color
    {
        get => m_color;
        set => Set(ref m_color, value);
    }

    public Colour Tint
    {
        get => m_tint;
        set => Set(ref m_tint, value);
    }

    /// <summary>Changed since it was last applied.</summary>
    public bool IsDirty { get; private set; } = true;

    /// <summary>Looks for the sprites anew, then colours them.</summary>
    public void UpdateRendererList()
    {
        m_spriteRenderers.Clear();
        SceneObject.AllBelow(m_spriteRenderers, inactive: true);
        UpdateRenderers();
    }

    public void UpdateRenderers()
    {
        foreach (var renderer in m_spriteRenderers)
        {
            if (renderer != null)
                Apply(renderer);
        }
        IsDirty = false;
    }

    /// <summary>Sets the sprites' own colour, under that of the group.</summary>
    public void SetSpriteColors(Colour color)
    {
        foreach (var renderer in m_spriteRenderers)
        {
            if (renderer != null)
                SetOwnColour(renderer, color);
        }
    }

    protected abstract void Apply(T renderer);

    protected abstract void SetOwnColour(T renderer, Colour color);

    protected override void WhenCreated() => UpdateRendererList();

    protected override void WhenAnimated() => UpdateRenderers();

    private void Set(ref Colour field, Colour value)
    {
        IsDirty |= field != value;
        field = value;
    }
}

public sealed partial class TintedSpriteRendererGroup : SpriteTintGroup<TintedSpriteRenderer>
{
    protected override void Apply(TintedSpriteRenderer renderer) => (renderer.ColorModifier, renderer.Tint) = (Color, Tint);

    protected override void SetOwnColour(TintedSpriteRenderer renderer, Colour color) => renderer.Color = color;
}

/// <summary>The same for plain sprites, through parameters of their renderers.</summary>
public sealed partial class SpriteRendererTintGroup : SpriteTintGroup<SpriteRenderer>
{
    private static readonly int s_color = Shader.Id("_Color"), s_tint = Shader.Id("_Tint");

    private readonly Params m_values = new();

    protected override void Apply(SpriteRenderer renderer)
    {
        if (renderer.Sprite == null)
            return;
        renderer.Read(m_values);
        m_values.Set(s_color, Color);
        m_values.Set(s_tint, Tint);
        renderer.Write(m_values);
    }

    protected override void SetOwnColour(SpriteRenderer renderer, Colour color) => renderer.Colour = color;
}
