using Corvane.ZEP.Fights.Effects;
using Corvane.ZEP.Fights.Figures;

namespace Corvane.ZEP.Fights.Boards;

/// <summary>What can hold lasting effects, one for each key.</summary>
public interface WithFxHandler : IComponent
{
    FightObjectFx? AttachFx(FxKey key, FightObjectFx template);
    FightObjectFx? GetFxInstance(FxKey key);

    /// <summary>False when there was none.</summary>
    bool RemoveFx(FxKey key);
    void ClearFxHandler();
}

/// <summary>What stands in a cell of the board and rises and sinks with it.</summary>
public abstract partial class BoardObject : FightObject, WithFxHandler
{
    // Of two things at the same depth the one in the nearer line is in front.
    private const float LINE_DEPTH = -0.001f;

    /// <summary>Where it stands before or behind its cell.</summary>
    [Authored] private float m_zOffset;

    /// <summary>What grows while it is pointed at.</summary>
    [Authored] protected SceneObject? m_highlightTarget;

    private BoardCell? m_parent;
    private float m_forcedZOffset;
    private int m_highlightScaleTweenId;
    private FightObjectFxHandler? m_fxHandler;

    /// <summary>The cell that it stands in.</summary>
    public virtual BoardCell? Parent
    {
        get => m_parent;
        set
        {
            if (m_parent == value)
                return;
            m_parent = value;
            Transform.SetParent(value?.Transform, keepWorld: true);
            SetDirty();
        }
    }

    public float ForcedZOffset
    {
        get => m_forcedZOffset;
        set
        {
            if (m_forcedZOffset == value)
                return;
            m_forcedZOffset = value;
            SetDirty();
        }
    }

    /// <summary>The middle of its upper edge, in the scene.</summary>
    public virtual Vector3 GetTopBoundPos()
    {
        var renderer = SceneObject.Below<Renderer>();
        if (renderer == null)
            return Transform.Position;
        var bounds = renderer.Bounds;
        return bounds.Centre with { Y = bounds.Max.Y };
    }

    /// <summary>Whether its figure is seen at a point of the scene.</summary>
    /// <param name="point">The point.</param>
    /// <param name="wholly">With its outermost parts, such as a wing or a shadow.</param>
    public virtual bool Covers(Vector3 point, bool wholly) => false;

    /// <summary>Whether one of its numbers is seen there.</summary>
    public virtual bool HasNumberAt(Vector3 point) => false;

    protected static bool Covers(Bounds picture, Vector3 point, bool wholly)
    {
        float body = wholly ? 0.5f : 0.3f, hat = wholly ? 0 : 0.15f;
        return MathF.Abs(point.X - picture.Centre.X) < body * picture.Size.X && point.Y > picture.Min.Y && point.Y < picture.Max.Y - hat * picture.Size.Y;
    }

    public override void Highlight(bool value, FightObjectTooltipParameters parameters)
    {
        if (m_highlightTarget == null)
            return;
        if (m_highlightScaleTweenId > 0)
            Tween.Cancel(m_highlightScaleTweenId);
        m_highlightScaleTweenId = Tween.Scale(m_highlightTarget.Transform, value ? parameters.HighlightScaleValue : Vector3.One,
            parameters.ScaleDuration, new() { Curve = parameters.ScaleCurve, Done = () => m_highlightScaleTweenId = 0 });
    }

    public virtual FightObjectFx? AttachFx(FxKey key, FightObjectFx template)
    {
        m_fxHandler ??= new(SceneObject);
        return m_fxHandler.Attach(key, template, m_parent == null ? 0 : m_parent.IsoObject.SortingLayerId);
    }

    public virtual FightObjectFx? GetFxInstance(FxKey key) => m_fxHandler?.GetInstance(key);

    public virtual bool RemoveFx(FxKey key) => m_fxHandler?.Remove(key) == true;

    public virtual void ClearFxHandler() => m_fxHandler?.Clear();

    protected override void UpdatePosition()
    {
        var iso = LocalIsoPosition;
        float offset = m_zOffset + m_forcedZOffset;
        if (m_parent == null)
        {
            Transform.Position = IsoWorld.IsoToWorld(iso) + new Vector3(0, 0, offset);
        }
        else
        {
            var cell = m_parent.IsoObject;
            var (place, origin) = (IsoWorld.IsoToWorld(iso with { Z = cell.LocalIsoPosition.Z }), cell.Position);
            Transform.LocalPosition = place - origin + new Vector3(0, 0, cell.ZOffset + offset + iso.Y * LINE_DEPTH);
        }
        SetClean();
    }
}

/// <summary>What also shows signs of what it can do.</summary>
public abstract partial class BoardObjectWithCapacityContainer : BoardObject
{
    public abstract SummonCapacitiesContainer? Capacities { get; }
}
