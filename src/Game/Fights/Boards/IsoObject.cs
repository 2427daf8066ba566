using Corvane.ZEP.Values;

namespace Corvane.ZEP.Fights.Boards;

/// <summary>Something with a place on the board. Its place in the scene follows once a frame, or when it is asked for.</summary>
public abstract partial class IsoObject : Component
{
    [Authored] private Vector3 m_localIsoPosition;

    private bool m_localIsoPositionIsDirty = true;

    public Vector3 LocalIsoPosition
    {
        get => m_localIsoPosition;
        set
        {
            m_localIsoPosition = value;
            SetDirty();
        }
    }

    /// <summary>The cell that it is in, or on its way from.</summary>
    public Coords Coords => new((int)m_localIsoPosition.X, (int)m_localIsoPosition.Y);

    /// <summary>In the scene, as of now.</summary>
    public Vector3 Position
    {
        get
        {
            UpdateIfDirty();
            return Transform.Position;
        }
    }

    /// <summary>Within the parent, as of now.</summary>
    public Vector3 LocalPosition
    {
        get
        {
            UpdateIfDirty();
            return Transform.LocalPosition;
        }
    }

    public void UpdateIfDirty()
    {
        if (m_localIsoPositionIsDirty)
            UpdatePosition();
    }

    protected void SetDirty() => m_localIsoPositionIsDirty = true;

    protected void SetClean() => m_localIsoPositionIsDirty = false;

    protected virtual void UpdatePosition()
    {
        Transform.LocalPosition = IsoWorld.IsoToLocal(m_localIsoPosition);
        SetClean();
    }

    protected override void WhenEnabled()
    {
        var playground = ZepMain.Playground;
        if (playground != null)
            playground.Board.RegisterIsoObject(this);
    }

    protected override void WhenDisabled()
    {
        var playground = ZepMain.Playground;
        if (playground != null)
            playground.Board.UnregisterIsoObject(this);
    }

    protected override void WhenAnimated() => SetDirty();
}

/// <summary>A part of the board itself, which looks the same from both sides.</summary>
public partial class StaticIsoObject : IsoObject
{
    [Authored] public float ZOffset { get; private set; }

    /// <summary>Of all that stands here; 0 where it is left to that.</summary>
    [Authored] public int SortingLayerId { get; private set; }

    protected override void UpdatePosition()
    {
        Transform.LocalPosition = IsoWorld.StaticIsoToLocal(LocalIsoPosition) + new Vector3(0, 0, ZOffset);
        SetClean();
    }
}
