/*
 * Checks two components that need running frames before their effect shows: one hands a canvas's
 * sorting order to particles, the other shapes an image by a list of corners. The bench draws
 * nothing; Shape, a mesh effect on the image's own object, records the vertices it is handed.
 */
using System.Numerics;
using Corvane.ZEP.Screens.Drawing;

namespace Game.Tests.Screens.Drawing;

public sealed class EffectLooksTests : IDisposable
{
    private readonly Bench m_bench = new(GraphicsMode.None, 100, 100);

    public void Dispose() => m_bench.Dispose();

    [Fact]
    public void Particles_lie_where_the_canvas_does_that_sorts_theirs()
    {
        var screen = Authored.Below<Canvas>(null);
        screen.Order = 5;
        var part = Authored.Below<Canvas>(screen);
        var particles = Authored.Below<Particles>(part);
        part.SceneObject.Add<ParticlesEffectUI>();
        m_bench.Frames(2);
        // The inner canvas has no sorting of its own, so the order comes from the outer one.
        Assert.Equal(5, particles.Order);
    }

    [Fact]
    public void A_template_gives_an_image_its_corners()
    {
        var image = Authored.Below<ImageCustomMesh>(Authored.Below<Canvas>(null), 40, 20)
            .With(("corners", new List<Vector2> { new(0, 0), new(0, 1), new(1, 0.5f) }));
        image.Sprite = Authored.Picture();
        var shape = image.SceneObject.Add<Shape>();
        m_bench.Frames(2);
        // Corners are fractions of the 40 by 20 rectangle centred on the origin: (1, 0.5) becomes
        // (-20 + 40, -10 + 10) = (20, 0).
        Assert.Equal([new(-20, -10, 0), new(-20, 10, 0), new(20, 0, 0)], shape.Places);
    }
}

internal sealed partial class Shape : Component, IMeshEffect
{
    public Vector3[] Places { get; private set; } = [];

    public void Change(MeshBuilder mesh) => Places = [.. mesh.Vertices.ToArray().Select(static v => v.Place)];
}
