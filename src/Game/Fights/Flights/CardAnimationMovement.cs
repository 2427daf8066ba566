using Corvane.ZEP.Screens.Widgets;

namespace Corvane.ZEP.Fights.Flights;

/// <summary>Places on the screen that cards come by. Not in the order of the places of the rules.</summary>
public enum CardKeyLocation
{
    None,
    Nowhere,
    OwnHand,
    OwnGraveyard,
    OwnPile,
    OwnShow,
    OpponentHand,
    OpponentGraveyard,
    OpponentPile,
    OpponentShow,
    Ref,
    Playground,
    ScreenCenter,
    ScreenCenterMobile,
}

/// <summary>Marks such a place.</summary>
public sealed partial class CardKeyLocationBehaviour : Component
{
    [Authored] private CardKeyLocation m_key;

    public CardKeyLocation Key => m_key;
}

/// <summary>A part of a card's way, from one place to the next. What the curves say is added to both places.</summary>
public sealed partial class MovementStep
{
    // How a part goes about that says nothing else.
    private static readonly Curve s_none = new(new(0, 0, 0, 0), new(1, 0, 0, 0)), s_one = new(new(0, 1, 0, 0), new(1, 1, 0, 0));

    [Authored] private CardKeyLocation m_start;
    [Authored] private float m_duration;
    [Authored] private Curve m_posX = s_none, m_posY = s_none, m_posZ = s_none;
    [Authored] private Curve m_rotX = s_none, m_rotY = s_none, m_rotZ = s_none, m_rotW = s_one;
    [Authored] private Curve m_scaleX = s_one, m_scaleY = s_one, m_scaleZ = s_one;

    /// <summary>Without keys the card is seen.</summary>
    [Authored] private Curve m_alpha = new();

    public CardKeyLocation Start => m_start;

    /// <summary>In seconds; 0 for at once.</summary>
    public float Duration => m_duration;

    /// <param name="t">From 0 to 1.</param>
    /// <param name="fade">Shows how well the card is to be seen.</param>
    public void ApplyTo(Transform transform, float t, Action<float>? fade)
    {
        transform.LocalPosition = new(m_posX.At(t), m_posY.At(t), m_posZ.At(t));
        transform.LocalRotation = Quaternion.Normalize(new(m_rotX.At(t), m_rotY.At(t), m_rotZ.At(t), m_rotW.At(t)));
        transform.LocalScale = new(m_scaleX.At(t), m_scaleY.At(t), m_scaleZ.At(t));
        fade?.Invoke(m_alpha.Count > 0 ? m_alpha.At(t) : 1);
    }

    /// <summary>The same way between two places; this one stays as it is.</summary>
    public MovementStep CreateTranslated(PosRotScale start, PosRotScale end)
    {
        var position = new Vector3Curve(m_posX, m_posY, m_posZ);
        position.Transform(start.Position, end.Position, static (key, place) => key + place);
        var rotation = new QuaternionCurve(m_rotX, m_rotY, m_rotZ, m_rotW);
        // Of the two forms of one turn the nearer, lest the card spins on its way.
        rotation.Transform(start.Rotation, Quaternion.Dot(start.Rotation, end.Rotation) < 0 ? -end.Rotation : end.Rotation);
        var scale = new Vector3Curve(m_scaleX, m_scaleY, m_scaleZ);
        scale.Transform(start.Scale, end.Scale, static (key, size) => key * size);
        return new()
        {
            m_start = m_start, m_duration = m_duration, m_alpha = m_alpha,
            m_posX = position.X, m_posY = position.Y, m_posZ = position.Z,
            m_rotX = rotation.X, m_rotY = rotation.Y, m_rotZ = rotation.Z, m_rotW = rotation.W,
            m_scaleX = scale.X, m_scaleY = scale.Y, m_scaleZ = scale.Z,
        };
    }
}

/// <summary>A card's whole way from one place of the rules to another.</summary>
public sealed partial class CardAnimationMovement : DataAsset
{
    [Authored] private CardMovementIdentifier m_key = new();
    [Authored] private List<MovementStep> m_steps = [];
    [Authored] private CardKeyLocation m_endPoint;

    /// <summary>So many of a group of like ways count as the first of it.</summary>
    [Authored] private int m_sequenceIdxLimit = 1;

    public CardMovementIdentifier Key => m_key;
    public int SequenceIdxLimit => m_sequenceIdxLimit;
    public int StepCount => m_steps.Count;

    /// <summary>In seconds.</summary>
    public float MovementDuration => m_steps.Sum(static s => s.Duration);

    public CardKeyLocation GetLocation(int point)
    {
        point = Math.Max(point, 0);
        return point < StepCount ? m_steps[point].Start : m_endPoint;
    }

    public Move GetMove(int index) => new(index, m_steps[index], GetLocation(index + 1));

    /// <summary>A part of the way, with where it ends.</summary>
    public readonly record struct Move(int Index, MovementStep Step, CardKeyLocation End)
    {
        public CardKeyLocation Start => Step.Start;
    }
}
