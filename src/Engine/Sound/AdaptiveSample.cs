namespace Engine;

/// <summary>A channel of sound with four bits a sample (IMA ADPCM): each says how far the next is away, in steps that grow and shrink.</summary>
internal struct AdaptiveSample
{
    private static readonly int[] s_changes = [-1, -1, -1, -1, 2, 4, 6, 8];

    // Each a tenth larger than the one before.
    private static readonly int[] s_steps =
    [
        7, 8, 9, 10, 11, 12, 13, 14, 16, 17, 19, 21, 23, 25, 28, 31, 34, 37, 41, 45, 50, 55, 60, 66, 73, 80, 88, 97, 107, 118, 130, 143, 157, 173, 190, 209,
        230, 253, 279, 307, 337, 371, 408, 449, 494, 544, 598, 658, 724, 796, 876, 963, 1060, 1166, 1282, 1411, 1552, 1707, 1878, 2066, 2272, 2499, 2749,
        3024, 3327, 3660, 4026, 4428, 4871, 5358, 5894, 6484, 7132, 7845, 8630, 9493, 10442, 11487, 12635, 13899, 15289, 16818, 18500, 20350, 22385, 24623,
        27086, 29794, 32767,
    ];

    internal static int MostSteps => s_steps.Length - 1;

    /// <summary>The sample as of now, as 16 bits.</summary>
    internal int Value;

    /// <summary>Which step comes next.</summary>
    internal int Step;

    /// <summary>The code that leads nearest to a sample.</summary>
    internal readonly int Choose(int sample)
    {
        int way = sample - Value, size = Math.Min(4 * Math.Abs(way) / s_steps[Step], 7);
        return way < 0 ? size | 8 : size;
    }

    internal void Advance(int code)
    {
        int step = s_steps[Step], way = step >> 3;
        if ((code & 4) != 0)
            way += step;
        if ((code & 2) != 0)
            way += step >> 1;
        if ((code & 1) != 0)
            way += step >> 2;
        Value = Math.Clamp((code & 8) != 0 ? Value - way : Value + way, short.MinValue, short.MaxValue);
        Step = Math.Clamp(Step + s_changes[code & 7], 0, MostSteps);
    }
}
