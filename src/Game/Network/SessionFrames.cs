namespace Corvane.ZEP.Network;

/// <summary>The frames that live as long as a session.</summary>
public static class SessionFrames
{
    private static readonly List<IDisposable> s_frames = [];

    /// <summary>Null before the first session.</summary>
    public static T? Find<T>() where T : class => s_frames.OfType<T>().FirstOrDefault();

    /// <summary>Lets new frames listen to a new session, in place of those of the last one.</summary>
    internal static void Renew(IStrell1LikeConnection connection, IEnumerable<Func<IStrell1LikeConnection, IDisposable>> make)
    {
        foreach (var frame in s_frames)
            frame.Dispose();
        s_frames.Clear();
        foreach (var one in make)
            s_frames.Add(one(connection));
    }

    /// <summary>The run has ended.</summary>
    internal static void Reset() => s_frames.Clear();
}
