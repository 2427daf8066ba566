namespace Corvane.ZEP.Fights.Executors;

/// <summary>Lets the fight go faster while much of it still waits to be seen.</summary>
public static class Tempo
{
    // So many groups are seen without haste.
    private const int CALM = 4;

    private const float EACH_GROUP = 0.08f, EACH_BATCH = 0.2f, FASTEST = 1.6f;

    /// <summary>How fast fights go when nothing waits. Makers watch them faster.</summary>
    public static float Usual { get; set; } = 1;

    /// <param name="groups">So many are left of the batch.</param>
    /// <param name="batches">So many wait behind it.</param>
    public static void Set(int groups, int batches)
        => Clock.Scale = Usual * Math.Min(1 + EACH_GROUP * Math.Max(groups - CALM, 0) + EACH_BATCH * batches, FASTEST);

    /// <summary>Nothing waits, or the player has to read something.</summary>
    public static void Rest() => Clock.Scale = Usual;
}
