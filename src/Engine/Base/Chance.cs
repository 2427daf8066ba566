namespace Engine;

/// <summary>The random source of the whole program; a test seeds it.</summary>
public static class Chance
{
    private static Random s_random = new();

    public static void Seed(int seed) => s_random = new Random(seed);

    /// <summary>Both ends included.</summary>
    public static float Between(float min, float max) => min + (max - min) * (s_random.Next((1 << 24) + 1) / (float)(1 << 24));

    /// <summary>The upper end is excluded; equal ends give that value.</summary>
    public static int Between(int min, int max) => min == max ? min : s_random.Next(Math.Min(min, max), Math.Max(min, max));

    public static float Value => Between(0f, 1f);
}
