using System.Numerics;
using Engine;

namespace Corvane.ZEP.Fights.Hud;

/// <summary>Draws an arrow that flows from a place to another.</summary>
public sealed partial class SecondaryTargetSelectorRenderer : Component
{
    public void Setup(Vector3 start, Vector3 end)
    {
    }
}
