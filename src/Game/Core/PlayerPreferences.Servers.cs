namespace Corvane.ZEP;

// Whose logins and passwords they are.
public static partial class PlayerPreferences
{
    private const string USE_GUEST = "UseGuest", REMEMBER_PASSWORD = "RememberPassword";

    // Ends the keys of what belongs to the chosen server.
    private static string s_serverSuffix = "";

    private static string s_serverAddress = "";

    /// <summary>Changes with the server whose logins are in use.</summary>
    public static string ServerKey => s_serverSuffix;

    /// <summary>From now on logins and passwords are those of this server. What was stored before there were several belongs to the first one.</summary>
    /// <param name="identity">Empty as long as the server hasn't said who it is: then it counts as the one that was last at its address.</param>
    /// <param name="address">Where it is today; ends with "?" if no other server can have had the same one in an older version.</param>
    /// <param name="wasAt">Whether an older version may have known it by an address; if not given, only by today's.</param>
    public static void UseServer(string identity, string address, Func<string, bool>? wasAt = null)
    {
        if (!IsLoaded)
            return;
        wasAt ??= old => old == address;
        var known = ReadKnownServers();
        int index = known.FindIndex(s => identity.Length == 0 ? s.Address == address : s.Identity == identity);
        // Of several versions the last one that somebody has played.
        if (index < 0)
            index = known.FindLastIndex(s => (wasAt(s.Identity) || (identity.Length == 0 && wasAt(s.Address))) && HasLogin(s));
        int like = index < 0 ? FindLike(known, identity) : -1;
        var server = index >= 0 ? known[index] : new(identity, FindFreeSuffix(known, address), like < 0 ? address : "");
        if (identity.Length > 0)
        {
            server = server with { Identity = identity, IsBare = false };
            Keep(known, index, server);
        }
        if (like >= 0)
            Keep(known, like, known[like] with { Address = "", IsBare = false });
        Save();
        if (like >= 0)
            CopyGuest(known[like].Suffix, server.Suffix);
        // Anybody can call himself like a friend's server, so a password only goes to a new address when the player wants that.
        AutoLogin &= server.Address == address || (address.EndsWith('?') && wasAt(server.Address));
        s_serverAddress = address;
        if (server.Suffix == s_serverSuffix)
            return;
        s_serverSuffix = server.Suffix;
        IsGuestRefused = false;
        foreach (var stored in new Stored[] { s_useGuest, s_rememberPassword, s_lastLogin, s_guestLogin, s_guestNickname, s_upgradeLogin, s_lastPassword, s_guestPassword, s_upgradePassword })
            stored.Load();
        MoveToGuest();
    }

    /// <summary>The player signs in on the server that is in use, and so trusts its address.</summary>
    public static void TrustServer()
    {
        var known = ReadKnownServers();
        int index = known.FindIndex(static s => s.Suffix == s_serverSuffix);
        if (index >= 0)
            Keep(known, index, known[index] with { Address = s_serverAddress });
    }

    /// <summary>A friend's game of which an older version only knew the address, and which may be at another port since then. Each is taken for one at most.</summary>
    private static int FindLike(List<KnownServer> known, string identity)
        => known.FindLastIndex(s => s.IsBare && s.Address.StartsWith($"http://{identity.Split(' ')[0]}:", StringComparison.Ordinal)
            && identity.Contains(' ') && Prefs.Text("GuestLogin" + s.Suffix).Length > 0);

    private static bool HasLogin(KnownServer server) => (Prefs.Text("GuestLogin" + server.Suffix) + Prefs.Text("LastLogin" + server.Suffix)).Length > 0;

    /// <summary>The other one keeps him, too, since it may have been another game.</summary>
    private static void CopyGuest(string from, string to)
    {
        foreach (string key in new[] { "GuestLogin", "GuestNickname" })
            Prefs.Set(key + to, Prefs.Text(key + from));
        Prefs.Save();
        Secrets.Set("GuestPassword" + to, Secrets.Get("GuestPassword" + from));
        s_serverSuffix = from; // so that all is read anew
    }

    private static void Keep(List<KnownServer> known, int index, KnownServer server)
    {
        if (index < 0)
            known.Add(server);
        else
            known[index] = server;
        s_knownServers.Value = string.Join('\n', known.Select(static s => s.IsBare ? s.Identity : $"{s.Identity}\t{s.Suffix}\t{s.Address}"));
    }

    private static string FindFreeSuffix(List<KnownServer> known, string address)
    {
        string suffix = known.Count == 0 ? "" : "@" + address;
        while (known.Exists(s => s.Suffix == suffix))
            suffix += "+"; // another one was there once
        return suffix;
    }

    /// <summary>
    /// An older version only wrote their addresses, and the first one's keys had no end. Another one let a server write lines of its own,
    /// which claim the keys of others.
    /// </summary>
    private static List<KnownServer> ReadKnownServers()
        => [.. s_knownServers.Value.Split('\n', StringSplitOptions.RemoveEmptyEntries).Select(static (line, i) => line.Split('\t') is [var identity, var suffix, var address]
            ? new KnownServer(identity, suffix, address)
            : new(line, i == 0 ? "" : "@" + line, line, IsBare: true)).DistinctBy(static s => s.Suffix)];

    /// <summary>An older version had one choice for all servers.</summary>
    private static bool ReadUseGuest(string key, bool otherwise)
        => GetBool(Prefs.Has(key) || !Prefs.Has("LastLogin" + s_serverSuffix) ? key : USE_GUEST, otherwise);

    private static bool ReadRememberPassword(string key, bool otherwise) => GetBool(Prefs.Has(key) ? key : REMEMBER_PASSWORD, otherwise);

    /// <param name="Suffix">Ends the keys of what belongs to it.</param>
    /// <param name="Address">Where the player last signed in; empty when he has yet to do so.</param>
    /// <param name="IsBare">Nobody has been there since a version that didn't ask servers for their names.</param>
    private readonly record struct KnownServer(string Identity, string Suffix, string Address, bool IsBare = false);
}
