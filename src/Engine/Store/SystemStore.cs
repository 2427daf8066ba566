namespace Engine;

/// <summary>The system's own store for secrets, held at arm's length: it may be missing, locked or slow, and then has kept nothing.</summary>
internal sealed class SystemStore : ISecretStore
{
    private readonly ISecretStore m_store;

    /// <summary>How long an answer may take; the game stands still meanwhile.</summary>
    private readonly TimeSpan m_patience;

    private bool m_isSilent;

    internal SystemStore(ISecretStore store, TimeSpan patience) => (m_store, m_patience) = (store, patience);

    /// <summary>Null unless there is one that keeps what it is given.</summary>
    /// <param name="system">As <see cref="Platform.Name"/> tells it.</param>
    internal static SystemStore? Open(string system)
    {
        const string PROBE = "probe";
        var store = system switch
        {
            "Windows" => new SystemStore(new WindowsCredentials(), TimeSpan.FromSeconds(3)),
            // After each update of the game it asks the player whether that may read what the last one has kept.
            "OSX" => new SystemStore(new MacKeychain(), TimeSpan.FromMinutes(1)),
            _ => LinuxKeyring.IsThere ? new SystemStore(new LinuxKeyring(), TimeSpan.FromSeconds(3)) : null,
        };
        return store != null && store.Set(PROBE, PROBE) && store.Get(PROBE) == PROBE ? store : null;
    }

    public string? Get(string key) => Try(() => m_store.Get(NameOf(key)));

    public bool Set(string key, string? value) => Try(() => m_store.Set(NameOf(key), value));

    /// <summary>All folders of a user share the store, so that a second player's secrets need names of their own.</summary>
    private static string NameOf(string key) => UserFolder.Part.Length == 0 ? key : $"{key} ({UserFolder.Part})";

    /// <summary>A store that has once kept the game waiting, or has failed, isn't asked again in this run.</summary>
    private T? Try<T>(Func<T?> ask)
    {
        if (m_isSilent)
            return default;
        try
        {
            var asked = Task.Run(ask);
            if (asked.Wait(m_patience))
                return asked.Result;
            EngineLog.Warning("The system's store for secrets does not answer.");
        }
        catch (AggregateException e)
        {
            EngineLog.Warning($"The system's store for secrets can't be used: {e.InnerException?.Message}");
        }
        m_isSilent = true;
        return default;
    }
}
