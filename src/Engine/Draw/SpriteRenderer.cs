using System.Numerics;

namespace Engine;

/// <summary>Draws a sprite in the scene.</summary>
public sealed partial class SpriteRenderer : Renderer
{
    [Authored]
    public Sprite? Sprite { get; set; }

    [Authored]
    public Colour Colour { get; set; } = Colour.White;

    /// <summary>What the picture is blended towards, by this colour's alpha.</summary>
    [Authored]
    public Colour Tint { get; set; } = Colour.NoTint;

    [Authored]
    public bool FlipX { get; set; }

    public override Bounds Bounds => Sprite == null ? new(Transform.Position, default) : Boxes.ToWorld(Sprite.Bounds, Transform.LocalToWorld);

    private protected override void Draw(DrawList into)
    {
        if (Sprite is not { IsDead: false } sprite)
            return;
        into.Add(Used, TextureParameter ?? sprite.Texture, Values, 4, 6, out var shape, out var triangles, out int first);
        ref readonly var m = ref Owner!.Transform.World;
        var x = new Vector3(m.M11, m.M12, m.M13) * (FlipX ? -1 : 1);
        var y = new Vector3(m.M21, m.M22, m.M23);
        var place = new Vector3(m.M41, m.M42, m.M43);
        var (min, max) = (sprite.Min, sprite.Max);
        Colour32 colour = Colour * ColourParameter, tint = TintParameter.A > 0 ? TintParameter : Tint;
        var (uvMin, uvMax) = (sprite.UvMin, sprite.UvMax);
        Set(ref shape[0], place + x * min.X + y * min.Y, new(uvMin.X, uvMax.Y, 0, 0));
        Set(ref shape[1], place + x * min.X + y * max.Y, new(uvMin.X, uvMin.Y, 0, 0));
        Set(ref shape[2], place + x * max.X + y * max.Y, new(uvMax.X, uvMin.Y, 0, 0));
        Set(ref shape[3], place + x * max.X + y * min.Y, new(uvMax.X, uvMax.Y, 0, 0));
        triangles[0] = triangles[3] = first;
        triangles[1] = first + 1;
        triangles[2] = triangles[4] = first + 2;
        triangles[5] = first + 3;

        void Set(ref Vertex v, Vector3 at, Vector4 uv)
        {
            v.Place = at;
            v.Uv0 = uv;
            v.Uv1 = default;
            v.Colour = colour;
            v.Tint = tint;
            v.Clip = Clip;
        }
    }
}

/// <summary>Boxes that turn with what they stand for.</summary>
internal static class Boxes
{
    internal static Bounds ToWorld(Bounds box, in Matrix4x4 toWorld)
    {
        var (min, max) = (new Vector3(float.MaxValue), new Vector3(float.MinValue));
        for (int corner = 0; corner < 8; corner++)
        {
            var at = new Vector3((corner & 1) == 0 ? box.Min.X : box.Max.X, (corner & 2) == 0 ? box.Min.Y : box.Max.Y, (corner & 4) == 0 ? box.Min.Z : box.Max.Z);
            at = Vector3.Transform(at, toWorld);
            (min, max) = (Vector3.Min(min, at), Vector3.Max(max, at));
        }
        return Bounds.Between(min, max);
    }
}
