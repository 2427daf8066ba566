using Corvane.ZEP.Sounds;

namespace Corvane.ZEP.Fights.Boards;

/// <summary>How a place looks and sounds behind the board.</summary>
public sealed partial class EnvironmentBackgroundDefinition : DataAsset
{
    [Authored] private SceneObject? m_backgroundView;

    public BackgroundView? BackgroundView => m_backgroundView == null ? null : m_backgroundView.Get<BackgroundView>();

    /// <summary>The light that the place throws on the board.</summary>
    [Authored] public Colour BoardColorModifier { get; private set; } = Colour.White;

    /// <summary>What there is to see before the place itself.</summary>
    [Authored] public Colour BackgroundTransitionColor { get; private set; } = Colour.Clear;

    [Authored] public string AudioBankName { get; private set; } = "";

    /// <summary>The board lies on the ground instead of floating.</summary>
    [Authored] public bool Ground { get; private set; }

    // Waves of cells, by their names among the cell effects.
    [Authored] public string BlockedRowIntroAnimName { get; private set; } = "Blocked1 Intro";
    [Authored] public string UnblockedRowIntroAnimName { get; private set; } = "Unblocked1 Intro";
    [Authored] public string BlockedRowInitAnimName { get; private set; } = "Blocked1 Init";
    [Authored] public string UnblockedRowInitAnimName { get; private set; } = "Unblocked1 Init";
}

/// <summary>The place behind the board. It can be dimmed and darkened as a whole.</summary>
public sealed partial class BackgroundView : Component
{
    private const float LOW_LIGHT = 0.3f, SECONDS_TO_BURN = 0.45f;

    private static readonly int s_colorModifier = Shader.Id("_ColorModifier"), s_shaderIntensity = Shader.Id("_ShaderIntensity");

    private readonly List<Material> m_materials = [];

    [Authored] private Colour m_colorModifier = Colour.White;
    [Authored] private float m_shaderIntensity = 1;
    [Authored] private EvolutiveBackgroundView? m_evolutiveBG;

    // Of the lamps beside the board.
    [Authored] private SceneObject? m_glowLeft;
    [Authored] private SceneObject? m_glowRight;

    public Colour ColorModifier
    {
        get => m_colorModifier;
        set
        {
            if (m_colorModifier == value)
                return;
            m_colorModifier = value;
            UpdateMaterials();
        }
    }

    /// <summary>1 is lit, 0 a quarter as bright.</summary>
    public float ShaderIntensity
    {
        get => m_shaderIntensity;
        set
        {
            if (m_shaderIntensity == value)
                return;
            m_shaderIntensity = value;
            UpdateMaterials();
        }
    }

    /// <summary>Gives the place materials of its own, so that others who use the same ones keep theirs.</summary>
    public void UpdateMaterialList()
    {
        m_materials.Clear();
        var renderers = new List<Renderer>();
        SceneObject.AllBelow(renderers, inactive: true);
        var copies = new Dictionary<Material, Material>();
        foreach (var renderer in renderers)
        {
            if (renderer.Shared == null || !CanBeDimmed(renderer.Shared))
                continue;
            if (!copies.TryGetValue(renderer.Shared, out var copy))
            {
                copies[renderer.Shared] = copy = renderer.Shared.Copy();
                m_materials.Add(copy);
            }
            renderer.Shared = copy;
        }
    }

    /// <summary>The lamp burns brighter on the side that plays; the player's is on the left.</summary>
    public void PassLight(bool isMine)
    {
        Burn(m_glowLeft, isMine);
        Burn(m_glowRight, !isMine);
    }

    /// <summary>Only places that grow take notice.</summary>
    public void SetEvolutiveBackgroundLevel(EvolutiveBackgroundLevel level)
    {
        if (m_evolutiveBG != null)
            m_evolutiveBG.SetLevel(level);
    }

    protected override void WhenAnimated() => UpdateMaterials();

    protected override void WhenDestroyed()
    {
        foreach (var material in m_materials)
            material.Free();
    }

    private static void Burn(SceneObject? glow, bool brightly)
    {
        if (glow == null)
            return;
        var lights = new List<SpriteRenderer>();
        glow.AllBelow(lights, inactive: true);
        foreach (var light in lights)
        {
            float from = light.Colour.A, to = brightly ? 1 : LOW_LIGHT;
            Tween.Value(light.SceneObject, from, to, SECONDS_TO_BURN, alpha => light.Colour = light.Colour.WithAlpha(alpha));
        }
    }

    private static bool CanBeDimmed(Material material) => material.Has(s_colorModifier);

    private void UpdateMaterials()
    {
        foreach (var material in m_materials)
        {
            material.Set(s_colorModifier, m_colorModifier);
            material.Set(s_shaderIntensity, m_shaderIntensity);
        }
    }
}

/// <summary>A place that comes alive as the fight goes on.</summary>
public sealed partial class EvolutiveBackgroundView : Component
{
    private const string LEVEL = "level";

    [Authored] private Animator m_animator;

    public void SetLevel(EvolutiveBackgroundLevel level) => m_animator.Set(LEVEL, (int)level);

    protected override void WhenCreated() => SetLevel(EvolutiveBackgroundLevel.LEVEL_0);
}
