/*
 * Shows a sprite through a mesh that TintedSpriteMeshManager shares out by key: the sprite, its
 * multiplied colour and its tint. A change of these writes the pending key and tells the manager,
 * which hands over a mesh at once if one with that key exists, or else when it applies the frame's
 * changes. The mesh comes back through Internal_UpdateMesh, which makes the pending key the
 * current one. The manager counts users by the current key, so that key may only change together
 * with the mesh.
 */
namespace Corvane.ZEP.Screens.Drawing;

/// <summary>A sprite of the world whose colours can change often: they lie in a mesh that it shares with all that look alike.</summary>
public sealed partial class TintedSpriteRenderer : Component
{
    private readonly Params m_matPropBlock = new();

    [Authored] private MeshRenderer? m_meshRenderer;
    [Authored] private Sprite? m_sprite;
    [Authored] private Colour m_color = Colour.White;
    [Authored] private Colour m_colorModifier = Colour.White;
    [Authored] private Colour m_tint = Colour.NoTint;

    private Bounds m_bounds;
    /// <summary>
    /// The key of the mesh held now, and that of the one wanted. While they differ, the old mesh
    /// stays on show; a current key whose SpriteHash is 0 means that none is held.
    /// </summary>
    private ParametersKey m_currentKey, m_pendingKey;

    // Between being enabled and disabled; meshes are only held then.
    private bool m_isShown;

    public Sprite? Sprite
    {
        get => m_sprite;
        set
        {
            if (ReferenceEquals(m_sprite, value))
                return;
            m_sprite = value;
            if (m_isShown)
                ShowSprite();
        }
    }

    public Colour Color
    {
        get => m_color;
        set => Set(ref m_color, value);
    }

    /// <summary>Multiplied in by groups.</summary>
    public Colour ColorModifier
    {
        get => m_colorModifier;
        set => Set(ref m_colorModifier, value);
    }

    /// <summary>What the picture is blended towards, by this colour's alpha.</summary>
    public Colour Tint
    {
        get => m_tint;
        set => Set(ref m_tint, value);
    }

    /// <summary>In the world; without a sprite, where the last one was.</summary>
    public Bounds Bounds
    {
        get
        {
            // Only a read writes m_bounds, so without a sprite the answer dates from the last read
            // that had one.
            if (m_sprite != null)
                m_bounds = new(Transform.ToWorld(m_sprite.Bounds.Centre), Transform.VectorToWorld(m_sprite.Bounds.Size));
            return m_bounds;
        }
    }

    public int SortingLayerID
    {
        get => Renderer.SortingLayer;
        set => Renderer.SortingLayer = value;
    }

    public string SortingLayerName
    {
        get => Layers.SortingName(SortingLayerID);
        set => SortingLayerID = Layers.Sorting(value);
    }

    public int SortingOrder
    {
        get => Renderer.Order;
        set => Renderer.Order = value;
    }

    public ParametersKey CurrentKey => m_currentKey;

    public ParametersKey PendingKey => m_pendingKey;

    // Also asked for before the object was ever active.
    private MeshRenderer Renderer => m_meshRenderer == null ? m_meshRenderer = SceneObject.GetOrAdd<MeshRenderer>() : m_meshRenderer;

    /// <summary>
    /// Called by the manager, with the mesh of the pending key or with null. A mesh held before
    /// must have been counted down by then, as its key is overwritten here.
    /// </summary>
    internal void Internal_UpdateMesh(Mesh? mesh)
    {
        Renderer.Mesh = mesh;
        m_currentKey = m_pendingKey;
    }

    protected override void WhenEnabled()
    {
        TintedSpriteMeshUpdater.Ensure();
        // Has to precede ShowSprite: ShowColours does nothing while this is false.
        m_isShown = true;
        if (m_sprite != null)
            ShowSprite();
        Renderer.Enabled = true;
    }

    protected override void WhenDisabled()
    {
        m_isShown = false;
        Release();
        Renderer.Enabled = false;
    }

    protected override void WhenAnimated() => ShowColours();

    private void Set(ref Colour field, Colour value)
    {
        if (field == value)
            return;
        field = value;
        ShowColours();
    }

    private void ShowSprite()
    {
        if (m_sprite == null)
        {
            Release();
            return;
        }
        ShowColours();
        SpritePictures.Set(Renderer, m_matPropBlock, m_sprite.Texture, m_sprite.AlphaTexture);
    }

    private void ShowColours()
    {
        if (!m_isShown || m_sprite == null)
            return;
        // The manager builds from the sprite and paints from the key alone, so whatever is to
        // change the look of the mesh must be part of the key.
        m_pendingKey = new(m_sprite.Serial, ParametersKey.GetColorMulHash(m_color, m_colorModifier), ParametersKey.GetColorHash(m_tint));
        // Without a mesh there is no user to count down, and UpdateReference would look for one
        // under an empty key. A sprite just enabled goes to AssignReference; once it has its mesh,
        // the next colour goes to UpdateReference.
        if (m_currentKey.SpriteHash == 0)
            TintedSpriteMeshManager.AssignReference(this);
        else
            TintedSpriteMeshManager.UpdateReference(this);
    }

    private void Release()
    {
        // Must be emptied first, since Internal_UpdateMesh copies it to the current key. Otherwise
        // the old key would stay current without a mesh, and enabling again with the same colours
        // would look like no change and show nothing.
        m_pendingKey = default;
        TintedSpriteMeshManager.ReleaseReference(this);
        SpritePictures.Set(Renderer, m_matPropBlock, null);
    }
}
