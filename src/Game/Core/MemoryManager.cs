namespace Corvane.ZEP.Core;

/// <summary>
/// Gives back memory that nothing uses, while nobody loads; in a fight seldom. The engine collects beside the frames, so it isn't felt.
/// </summary>
[Last]
public sealed partial class MemoryManager : Component
{
    private const double INTERVAL = 3;

    // In bytes: by how much textures may grow in a match, where each card that is played brings its pictures.
    private const long GROWTH = 6 << 20;

    private static MemoryManager? s_instance;
    private static int s_pausingOperations;

    private double m_lastClean;

    // The least that textures took since then.
    private long m_leastTextures = long.MaxValue;

    /// <summary>During a match memory is only cleaned when the match says so or many pictures have come, and the menus' pictures needn't be as sharp as they can.</summary>
    public static bool InMatch
    {
        get;
        set => field = Texture.AreSpared = value;
    }

    /// <summary>An asset is being loaded; nothing is cleaned until as many <see cref="Resume"/> followed.</summary>
    public static void Pause() => s_pausingOperations++;

    public static void Resume() => s_pausingOperations = Math.Max(0, s_pausingOperations - 1);

    /// <summary>Cleans during a match, too, if it is time.</summary>
    public static void Trigger()
    {
        if (s_instance != null)
            s_instance.Check(checkInMatch: false);
    }

    protected override void WhenCreated() => s_instance = this;

    protected override void LateFrame()
    {
        m_leastTextures = Math.Min(m_leastTextures, Texture.BytesInUse);
        Check(checkInMatch: Texture.BytesInUse - m_leastTextures < GROWTH);
    }

    protected override void WhenDestroyed()
    {
        if (!ReferenceEquals(s_instance, this))
            return;
        // A game that ends in a fight, or while it loads, must not keep the next one in this process from cleaning.
        (s_instance, s_pausingOperations, InMatch) = (null, 0, false);
    }

    private void Check(bool checkInMatch)
    {
        if (s_pausingOperations > 0 || (checkInMatch && InMatch) || Clock.Real - m_lastClean < INTERVAL)
            return;
        (m_lastClean, m_leastTextures) = (Clock.Real, Texture.BytesInUse);
        Run(Clean());
    }

    private static IEnumerator Clean()
    {
        long before = Texture.BytesInUse;
        yield return Content.ReleaseUnused();
        yield return null; // textures go at the end of a frame
        if (InMatch || Texture.BytesInUse < before)
            Task.Run(Platform.ReturnGaps);
    }
}
