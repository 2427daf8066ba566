namespace Corvane.ZEP.CardViews;

public partial class CardView
{
    private Vector3 m_followPosition, m_snappedPosition;

    /// <summary>Whether what is seen of the card follows a place, such as that of the pointer.</summary>
    public bool IsFollowPosition { get; set; }

    /// <summary>A dragged card lies on a target; set by who drags it.</summary>
    public bool Snapped { get; set; }

    public Vector3 SnappedPosition
    {
        get => m_snappedPosition;
        set
        {
            m_snappedPosition = value;
            m_followPosition = GetFollowPosition(value);
        }
    }

    /// <summary>Where what is seen of the card rests.</summary>
    public Vector3 OriginalVisualPosition { get; private set; }

    /// <summary>The card is held up to be read.</summary>
    public bool IsPreviewedStayUp { get; private set; }

    public void SetPreviewedStayUp(bool value) => IsPreviewedStayUp = value;

    public void SetFollowPosition(Vector3 position) => m_followPosition = position;

    /// <summary>Where the card must be for its middle to lie on a place of the world.</summary>
    public Vector3 GetFollowPosition(Vector3 worldPosition)
    {
        var offset = m_visual.VectorToWorld(new(Shape.Centre, 0));
        return new(worldPosition.X - offset.X, worldPosition.Y - offset.Y, Transform.Position.Z - offset.Z);
    }

    /// <inheritdoc cref="GetFollowPosition(Vector3)"/>
    public Vector3 GetFollowPosition(Vector2 screenPosition) => GetFollowPosition(Camera.Main!.ScreenToWorld(new(screenPosition, 0)));
}
