using System.Runtime.InteropServices;

namespace Engine;

/// <summary>One live particle, in the space that its system says.</summary>
[StructLayout(LayoutKind.Sequential)]
public struct Particle
{
    public Vector3 Position;
    public Vector3 Velocity;

    /// <summary>Before the colours over its life.</summary>
    public Colour32 StartColour;

    /// <summary>Seconds left, and seconds that it had.</summary>
    public float Life, StartLife;

    public float Size;

    /// <summary>Degrees, and degrees a second.</summary>
    public float Turn, Spin;

    /// <summary>Which of the system's pictures it shows.</summary>
    public int Picture;
}

/// <summary>Where particles begin.</summary>
public enum EmitterShape
{
    /// <summary>At one point, upwards within the spread.</summary>
    Point,

    /// <summary>In a disc, outwards.</summary>
    Circle,

    /// <summary>On the disc's edge, outwards.</summary>
    Ring,

    /// <summary>In a box, upwards within the spread.</summary>
    Box,
}

/// <summary>Particles that appear at one moment of each round.</summary>
public sealed partial class Burst
{
    [Authored]
    public float At { get; set; }

    /// <summary>The fewest and the most.</summary>
    [Authored]
    public Vector2 Count { get; set; } = new(10);
}
