/*
 * Drives the look of effects while they run: tints, drawing order, values for shaders, a projected
 * picture and the pace of time. Most components look up what they work on when they are created,
 * started or enabled, and write to it from EachFrame, WhenAnimated or a change of parent.
 * VectorClipTint subscribes to the nearest VectorClipTintGroup, and ParticlesEffectUI passes over
 * renderers marked with ParticlesEffectUIExcluder; the others need no partner here. UvProjector
 * works while a mesh is built, on top of the corner colours of BaseCornerGradient.
 */
namespace Corvane.ZEP.Screens.Drawing;

// Colours, order and time of the parts of an effect. Templates bring the settings, and their animations drive them.

/// <summary>Tints a vector clip, together with the nearest group above it.</summary>
public sealed partial class VectorClipTint : Component
{
    private VectorClip? m_bakedMovieClip;
    private VectorClipTintGroup? m_group;
    /// <summary>
    /// Set once the colour has reached a loaded clip; until then EachFrame tries again, afterwards
    /// only changes and animations lead to Apply.
    /// </summary>
    private bool m_init;

    [Authored]
    public Colour Tint
    {
        get;
        set
        {
            if (field == value)
                return;
            field = value;
            Apply();
        }
    } = Colour.White;

    public Colour GetColor() => m_group == null ? Tint : Tint * m_group.Tint;

    protected override void WhenStarted()
    {
        m_bakedMovieClip = Get<VectorClip>();
        Join();
    }

    // The clip may load late.
    protected override void EachFrame()
    {
        if (!m_init)
            Apply();
    }

    protected override void WhenParentChanged()
    {
        Leave();
        Join();
    }

    /// <summary>
    /// Applies without the comparison in the setter, so the clip gets the colour even where the
    /// setter saw no change.
    /// </summary>
    protected override void WhenAnimated() => Apply();

    protected override void WhenDestroyed() => Leave();

    private void Join()
    {
        // Only the nearest group counts, also when it is inactive; tints of groups further up are
        // not multiplied in.
        m_group = SceneObject.Above<VectorClipTintGroup>(inactive: true);
        if (m_group != null)
            m_group.OnTintChanged += Apply;
        Apply();
    }

    /// <summary>
    /// Has to run before m_group is replaced or this component goes, or the old group would keep
    /// calling Apply here.
    /// </summary>
    private void Leave()
    {
        if (m_group != null)
            m_group.OnTintChanged -= Apply;
        m_group = null;
    }

    private void Apply()
    {
        // Does nothing before WhenStarted has found the clip or while the clip is still loading;
        // m_init then stays false.
        if (m_bakedMovieClip == null || !m_bakedMovieClip.Loaded)
            return;
        m_bakedMovieClip.Multiplier = GetColor();
        m_init = true;
    }
}

public sealed partial class VectorClipTintGroup : Component
{
    /// <summary>
    /// The group touches no clip itself: each tint below subscribes in Join and works out its own
    /// product in GetColor.
    /// </summary>
    public event Action? OnTintChanged;

    [Authored]
    public Colour Tint
    {
        get;
        set
        {
            if (field == value)
                return;
            field = value;
            OnTintChanged?.Invoke();
        }
    } = Colour.White;

    protected override void WhenAnimated() => OnTintChanged?.Invoke();
}

/// <summary>Tints all live particles of an effect. Those that are born later have their own colour until it is applied again.</summary>
public sealed partial class ParticleSystemTintGroup : Component
{
    private readonly List<Particles> m_particleSystems = [];
    /// <summary>
    /// One buffer for all systems, overwritten by each Read in Apply, so nothing in it outlasts a
    /// turn of that loop.
    /// </summary>
    private Particle[] m_particles = [];

    [Authored] private bool m_updateColorOnEachFrame;

    /// <summary>Nothing is seen before it is set.</summary>
    [Authored]
    public Colour Tint
    {
        get;
        set
        {
            // Only marks the change; the particles get the colour at the next Apply. The mark
            // stays when the old value is set again before that: white, red, white is still dirty.
            IsDirty |= field != value;
            field = value;
        }
    } = new(1, 1, 1, 0);

    public bool IsDirty { get; private set; } = true;

    protected override void WhenEnabled()
    {
        m_particleSystems.Clear();
        SceneObject.AllBelow(m_particleSystems, inactive: true);
        // As long as the largest limit, so that one buffer holds any of the systems: limits of 100
        // and 250 give 250 places. Systems and limits are looked up again only at the next
        // enabling.
        m_particles = new Particle[m_particleSystems.Count == 0 ? 0 : m_particleSystems.Max(p => p.Limit)];
        Apply();
    }

    protected override void EachFrame()
    {
        if (m_updateColorOnEachFrame)
            Apply();
    }

    protected override void WhenAnimated() => Apply();

    private void Apply()
    {
        foreach (var system in m_particleSystems)
        {
            if (system == null)
                continue;
            // Starts from the colour of the system, not from that of the particle, so applying the
            // tint in every frame does not multiply it up.
            Colour32 colour = system.StartColour * Tint;
            // Read returns how many particles are live; the rest of the buffer may hold those of
            // another system and must not be written back.
            var live = m_particles.AsSpan(0, system.Read(m_particles));
            foreach (ref var particle in live)
                particle.StartColour = colour;
            system.Write(live);
        }
        IsDirty = false;
    }
}

/// <summary>Draws an effect where the canvas of its object lies in the order.</summary>
public sealed partial class ParticlesEffectUI : Component
{
    private readonly List<Renderer> m_renderers = [];
    private Canvas? m_canvas;
    /// <summary>
    /// Null until the first Sort, so that one writes to the renderers whatever the canvas says.
    /// </summary>
    private (int Layer, int Order)? m_sorting;

    protected override void WhenCreated()
    {
        m_canvas = Get<Canvas>();
        SceneObject.AllBelow(m_renderers, inactive: true);
        // The marker is looked for on the object of each renderer. The list is made once, so a
        // marker or renderer added later changes nothing.
        m_renderers.RemoveAll(static r => r.Get<ParticlesEffectUIExcluder>() != null);
    }

    protected override void WhenStarted() => Sort();

    protected override void WhenParentChanged() => Sort();

    protected override void WhenCanvasChanged() => Sort();

    private void Sort()
    {
        if (m_canvas == null)
            return;
        var canvas = m_canvas.Sorting;
        var place = (canvas.SortingLayer, canvas.Order);
        // Parent and canvas events may come without a new place; the renderers are then left
        // alone.
        if (m_sorting == place)
            return;
        m_sorting = place;
        foreach (var renderer in m_renderers)
        {
            if (renderer != null)
                (renderer.SortingLayer, renderer.Order) = place;
        }
    }
}

/// <summary>Keeps what it is on out of that.</summary>
[Authored]
public sealed partial class ParticlesEffectUIExcluder : Component;

/// <summary>Tells a shader how its object lies in the scene.</summary>
public sealed partial class SetParticlePivotPositionToShader : Component
{
    private static readonly int s_toWorld = Shader.Id("_LocalToWorldTranfsorm"), s_toLocal = Shader.Id("_WorldToLocalTranfsorm");

    private readonly Params m_materialPropertyBlock = new();

    // Those of its own object where a template names no others.
    [Authored] private Transform? m_transform;
    [Authored] private Renderer? m_renderer;

    protected override void WhenCreated()
    {
        if (m_transform == null)
            m_transform = Transform;
        if (m_renderer == null)
            m_renderer = Get<Renderer>();
    }

    protected override void EachFrame()
    {
        if (m_renderer == null || m_transform == null)
            return;
        // Reads what the renderer already holds before setting the two matrices, so that writing
        // the block back keeps its other values.
        m_renderer.Read(m_materialPropertyBlock);
        m_materialPropertyBlock.Set(s_toWorld, m_transform.LocalToWorld);
        m_materialPropertyBlock.Set(s_toLocal, m_transform.WorldToLocal);
        m_renderer.Write(m_materialPropertyBlock);
    }
}

/// <summary>Tells a shader how high the ground is.</summary>
public sealed partial class SetParticleMaskPosition : Component
{
    private static readonly int s_groundMask = Shader.Id("_groundMask");

    [Authored] private Transform? m_maskPosition;

    /// <summary>
    /// The height is taken once, at the start; the shader is not told when the ground moves later.
    /// </summary>
    protected override void WhenStarted()
    {
        var renderer = Get<Renderer>();
        if (renderer != null && m_maskPosition != null)
            renderer.Own.Set(s_groundMask, m_maskPosition.Position.Y);
    }
}

/// <summary>What foil cards reflect, for all shaders.</summary>
public sealed partial class SetVectorClipFoilParams : Component
{
    private static readonly int s_reflection = Shader.Id("_ReflTex"), s_first = Shader.Id("_FoilColor1"), s_second = Shader.Id("_FoilColor2"), s_third = Shader.Id("_FoilColor3");

    [Authored] private Sprite? m_texture;
    [Authored] private Colour m_foilColor1, m_foilColor2, m_foilColor3;
    [Authored] private bool m_apply;

    protected override void EachFrame()
    {
        // Switching this off stops the writing but takes nothing back: the shaders keep the last
        // values. They are global, so of several active components the last to run in a frame
        // wins.
        if (!m_apply)
            return;
        // Without a sprite the reflection set before stays, while the colours are still written.
        if (m_texture != null)
            Shader.SetGlobal(s_reflection, m_texture.Texture);
        Shader.SetGlobal(s_first, m_foilColor1.ToVector());
        Shader.SetGlobal(s_second, m_foilColor2.ToVector());
        Shader.SetGlobal(s_third, m_foilColor3.ToVector());
    }
}

/// <summary>Shows the part of a sprite that lies behind the image, as through a window.</summary>
public sealed partial class UvProjector : BaseCornerGradient
{
    [Authored] private SpriteRenderer? m_refTransform;

    public override void ModifyMesh(MeshBuilder mesh)
    {
        if (mesh.VertexCount < 4 || m_refTransform == null || m_refTransform.Sprite == null)
            return;
        var (behind, picture) = (m_refTransform.Bounds, m_refTransform.Sprite);
        // The lower left and the upper right corner of the picture in its texture.
        var (low, high) = (picture.Uvs[0], picture.Uvs[2]);
        // Clockwise from the lower left, the order in which the colours below and the first four
        // vertices of the quad are taken.
        ReadOnlySpan<Vector2> corners = [Rectangle.Min, new(Rectangle.Min.X, Rectangle.Max.Y), Rectangle.Max, new(Rectangle.Max.X, Rectangle.Min.Y)];
        ReadOnlySpan<Colour> colours = [BottomLeftColor, TopLeftColor, TopRightColor, BottomRightColor];
        for (int i = 0; i < corners.Length; i++)
        {
            // The corner as a share of the sprite's bounds in the world. Z is divided by 1 because
            // a flat sprite has no depth. With bounds from 0 to 10, a corner at 2.5 gives 0.25; if
            // the picture spans 0.5 to 1 in its texture, the coordinate becomes 0.5 + 0.25 * 0.5 =
            // 0.625.
            var place = (Transform.ToWorld(new(corners[i], 0)) - behind.Min) / (behind.Size with { Z = 1 });
            Multiply(ref mesh.Vertices[i], colours[i]);
            mesh.Vertices[i].Uv0 = new(low + new Vector2(place.X, place.Y) * (high - low), 0, 0);
        }
    }
}

/// <summary>Lets a whole effect run faster or slower than the game.</summary>
public sealed partial class FXTimeScaler : Component
{
    public const string CUSTOM_TIME = "_CustomTime";

    private static readonly int s_customTime = Shader.Id(CUSTOM_TIME);

    private readonly List<Material> m_materials = [];
    private readonly List<Particles> m_particleSystems = [];
    private float m_materialTime;

    [Authored] private float m_timeScale = 1;
    [Authored] private List<Animator> m_animators = [];

    protected override void WhenCreated()
    {
        var renderers = new List<Renderer>();
        SceneObject.AllBelow(renderers, inactive: true);
        // The shared material is asked first, so that Own is taken only from renderers whose
        // shader knows the custom time.
        m_materials.AddRange(renderers.Where(static r => r.Shared != null && r.Shared.Has(s_customTime)).Select(static r => r.Own));
        SceneObject.AllBelow(m_particleSystems, inactive: true);
    }

    protected override void EachFrame()
    {
        // Adds up scaled steps instead of scaling the whole time, so a new scale changes the pace
        // without a jump: after 10 seconds at 1, a second at 0.5 leads to 10.5, not to 5.5.
        m_materialTime += Clock.Delta * m_timeScale;
        m_materials.ForEach(m => m.Set(s_customTime, m_materialTime));
        // Written in every frame, so a speed set elsewhere on these particles or animators does
        // not last. The animators are those listed in the template; they are not searched for.
        m_particleSystems.ForEach(p => p.Speed = m_timeScale);
        m_animators.ForEach(a => a.Speed = m_timeScale);
    }
}
