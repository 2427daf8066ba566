/*
 * Checks that an image drawn on a custom mesh keeps the mesh's points and maps its texture
 * coordinates into the sprite's part of the texture. The image and the recording effect Seen share
 * one object, so Seen receives the built vertices once frames have run.
 */
using System.Numerics;
using Corvane.ZEP.Screens.Drawing;

namespace Game.Tests.Screens.Drawing;

public sealed partial class ImageCustomMeshTests : IDisposable
{
    private readonly Bench m_bench = new(GraphicsMode.None, 100, 100);

    public void Dispose() => m_bench.Dispose();

    [Fact]
    public void A_sprite_lies_on_any_shape()
    {
        var canvas = new SceneObject("canvas", rect: true).Add<Canvas>();
        var o = new SceneObject("image", rect: true);
        o.Transform.SetParent(canvas.Transform, keepWorld: false);
        var image = o.Add<ImageCustomMesh>();
        var seen = o.Add<Seen>();
        var shape = new Mesh();
        shape.SetPositions([new(0, 0, 0), new(0, 30, 0), new(50, 0, 0)]);
        shape.SetUvs(0, [new Vector2(0, 0), new Vector2(0, 1), new Vector2(1, 0)]);
        shape.SetIndices([0, 1, 2]);
        image.Mesh = shape;
        m_bench.Frames(2);
        Assert.Empty(seen.Vertices); // there is no picture yet

        image.Colour = new(1, 0, 0);
        image.Sprite = new Sprite(new Texture(100, 100), new(20, 10, 40, 50), new(0.5f));
        m_bench.Frames(2);
        Assert.Equal([new(0, 0, 0), new(0, 30, 0), new(50, 0, 0)], seen.Vertices.Select(v => v.Place));
        // The sprite covers 0.2 to 0.6 of the width and, counted from the bottom, 0.1 to 0.6 of
        // the height. Texture coordinates count from the top, so mesh v = 0 becomes 1 - 0.1 = 0.9
        // and v = 1 becomes 0.4.
        Assert.Equal([(0.2f, 0.9f), (0.2f, 0.4f), (0.6f, 0.9f)], seen.Vertices.Select(v => (MathF.Round(v.Uv0.X, 3), MathF.Round(v.Uv0.Y, 3))));
        Assert.All(seen.Vertices, v => Assert.Equal(0, v.Colour.G));
    }

    private sealed partial class Seen : Component, IMeshEffect
    {
        public Vertex[] Vertices { get; private set; } = [];

        public void Change(MeshBuilder mesh) => Vertices = mesh.Vertices.ToArray();
    }
}
