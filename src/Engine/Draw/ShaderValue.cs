/*
 * Packs each kind of shader parameter into one matrix and an optional texture: a vector fills the
 * first row, a number only its X, and Vector reads that row back.
 */
namespace Engine;

/// <summary>A number, vector, colour, matrix or texture for a shader.</summary>
internal readonly record struct ShaderValue(Matrix4x4 Numbers, Texture? Texture = null)
{
    internal ShaderValue(Vector4 v) : this(new Matrix4x4(v.X, v.Y, v.Z, v.W, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0))
    {
    }

    internal ShaderValue(float value) : this(new Vector4(value, 0, 0, 0))
    {
    }

    internal ShaderValue(Texture texture) : this(default(Matrix4x4), texture)
    {
    }

    internal Vector4 Vector => new(Numbers.M11, Numbers.M12, Numbers.M13, Numbers.M14);
}
