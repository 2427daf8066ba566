/*
 * Turns a sprite into one quad for the draw list and finds the world box around it. Draw carries
 * the sprite's middle and half extents along the object's axes, while Bounds sends all eight
 * corners of the sprite's box through Boxes.ToWorld.
 */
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
        ref readonly var m = ref Owner!.Transform.World;
        // Measured from the pivot: corners at -0.2 and 0.8 give middle 0.3 and half 0.5.
        var (middle, half) = ((sprite.Min + sprite.Max) / 2, (sprite.Max - sprite.Min) / 2);
        // Negating the whole axis also moves the middle, so the picture mirrors about its pivot.
        var x = new Vector3(m.M11, m.M12, m.M13) * (FlipX ? -1 : 1);
        var y = new Vector3(m.M21, m.M22, m.M23);
        // A tint parameter with any alpha replaces Tint; the colours multiply.
        Quads.Add(into, Used, TextureParameter ?? sprite.Texture, Values, new Vector3(m.M41, m.M42, m.M43) + x * middle.X + y * middle.Y,
            x * half.X, y * half.Y, sprite.UvMin, sprite.UvMax, Colour * ColourParameter, TintParameter.A > 0 ? TintParameter : Tint, Clip);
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
            // Each bit picks one axis's side: corner 5 (binary 101) takes max X, min Y, max Z.
            var at = new Vector3((corner & 1) == 0 ? box.Min.X : box.Max.X, (corner & 2) == 0 ? box.Min.Y : box.Max.Y, (corner & 4) == 0 ? box.Min.Z : box.Max.Z);
            at = Vector3.Transform(at, toWorld);
            (min, max) = (Vector3.Min(min, at), Vector3.Max(max, at));
        }
        return Bounds.Between(min, max);
    }
}
