using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Values;

namespace Corvane.ZEP.Fights.Boards;

/// <summary>
/// Turns places on the board into places in the scene, as the local player sees them. A place is counted in cells, with whole numbers
/// in the middle of each cell and the height as z.
/// </summary>
public sealed partial class IsoWorld : Component
{
    private static readonly Vector3 s_centerCellOffset = new(0.5f, 0.5f, 0);

    private static IsoWorld? s_instance;
    private static Matrix4x4 s_localToWorld = Matrix4x4.Identity, s_worldToLocal = Matrix4x4.Identity;

    // Unit squares of these are cells; the second is the first seen from the other side.
    [Authored] private Transform m_worldTransform, m_reversedWorldTransform;

    // What the pointer meets, for each side.
    [Authored] private BoxCollider m_worldCollider, m_reversedWorldCollider;

    public static IsoWorld? Instance => s_instance;

    /// <summary>The local player is the second one, whose relics stand in column 9.</summary>
    public static bool Reversed { get; private set; }

    /// <summary>How many of the five lines this fight's board lacks.</summary>
    public static int LineCountOffset { get; private set; }

    /// <summary>The first line of the scene that the board uses.</summary>
    public static int LineOffset { get; private set; }

    public static Transform ActiveTransform => Reversed ? s_instance!.m_reversedWorldTransform : s_instance!.m_worldTransform;

    public static BoxCollider ActiveCollider => Reversed ? s_instance!.m_reversedWorldCollider : s_instance!.m_worldCollider;

    /// <summary>How much nearer each line of the board lies.</summary>
    public static float GetCellZOffset => Math.Abs(s_localToWorld.M23);

    /// <summary>Chooses the side from which the board is seen, now or when it is made.</summary>
    public static void Setup(bool reversed, int boardLineCountOffset)
    {
        (Reversed, LineCountOffset) = (reversed, boardLineCountOffset);
        LineOffset = (reversed ? boardLineCountOffset + 1 : boardLineCountOffset) >> 1;
        if (s_instance == null)
            return;
        var frame = ActiveTransform;
        var shift = Matrix4x4.CreateTranslation(frame.VectorToWorld(Vector3.UnitY) * (boardLineCountOffset >> 1));
        s_localToWorld = frame.LocalToWorld * shift;
        Matrix4x4.Invert(s_localToWorld, out s_worldToLocal);

        int lines = BoardHelper.MAX_ROWS - boardLineCountOffset;
        (s_instance.m_worldCollider.Enabled, s_instance.m_reversedWorldCollider.Enabled) = (!reversed, reversed);
        var collider = ActiveCollider;
        collider.Size = collider.Size with { Y = lines };
        collider.Centre = collider.Centre with { Y = (lines % 2 + 4) * 0.5f };
    }

    public static Vector3 IsoToWorld(Vector3 iso) => Vector3.Transform(iso + s_centerCellOffset, s_localToWorld);

    public static Vector3 IsoToLocal(Vector3 iso) => IsoToWorld(iso) - ActiveTransform.Position;

    /// <summary>Counts from a cell's corner, so that the whole parts of x and y name the cell.</summary>
    public static Vector3 WorldPositionToIso(Vector3 world) => Vector3.Transform(world, s_worldToLocal);

    public static Vector3 LocalPositionToIso(Vector3 local) => WorldPositionToIso(local + ActiveTransform.Position);

    /// <summary>The same for the board itself, which is never turned.</summary>
    public static Vector3 StaticIsoToWorld(Vector3 iso) => s_instance!.m_worldTransform.ToWorld(iso + s_centerCellOffset);

    public static Vector3 StaticIsoToLocal(Vector3 iso) => StaticIsoToWorld(iso) - s_instance!.m_worldTransform.Position;

    public static Coords GetReversedCoords(Coords c) => new(BoardHelper.COLUMNS - 1 - c.x, BoardHelper.MAX_ROWS - 1 - c.y);

    protected override void WhenCreated()
    {
        s_instance = this;
        Setup(Reversed, LineCountOffset);
    }

    protected override void WhenDestroyed()
    {
        if (ReferenceEquals(s_instance, this))
            s_instance = null;
    }
}
