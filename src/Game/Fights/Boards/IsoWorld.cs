using System.Numerics;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Values;
using Engine;

namespace Corvane.ZEP.Fights.Boards;

/// <summary>Turns places on the board into places in the scene, as the local player sees them.</summary>
public sealed partial class IsoWorld : Component
{
    public static bool Reversed { get; private set; }
    public static int LineCountOffset { get; private set; }

    public static void Setup(bool reversed, int boardLineCountOffset) => (Reversed, LineCountOffset) = (reversed, boardLineCountOffset);

    public static Vector3 IsoToWorld(Vector3 iso) => iso;
}

/// <summary>Something with a place on the board.</summary>
public abstract partial class IsoObject : Component
{
    public Vector3 LocalIsoPosition { get; set; }

    public Coords Coords => new((int)LocalIsoPosition.X, (int)LocalIsoPosition.Y);
}

/// <summary>A creature, an area or a relic as it is shown.</summary>
public abstract partial class FightObject : IsoObject
{
    public int Id { get; protected set; }
    public bool IsMine { get; protected set; }
    public FightSide FightSide => IsMine ? FightSide.Allied : FightSide.Opponent;
}
