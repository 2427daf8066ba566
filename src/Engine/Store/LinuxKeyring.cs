/*
 * Keeps text secrets in a Linux desktop's keyring by calling libsecret's blocking functions. The
 * constructor lays out by hand one native schema, which lookups, saves and removals share. Get and
 * Set each build a GLib table that holds the wanted key, pass it along with the schema and drop it
 * when the call is back.
 */
using System.Runtime.InteropServices;

namespace Engine;

/// <summary>The desktop's keyring on Linux, through libsecret.</summary>
internal sealed partial class LinuxKeyring : ISecretStore
{
    private const string SECRET = "libsecret-1.so.0", GLIB = "libglib-2.0.so.0";

    // One attribute, "key"; the struct is a name, flags and up to 32 attributes.
    private readonly nint m_schema = Marshal.AllocHGlobal(1024);
    /// <summary>
    /// Part of the schema's name, by which libsecret matches entries: under another program name,
    /// secrets saved before are no longer found.
    /// </summary>
    private readonly string m_application = AppDomain.CurrentDomain.FriendlyName;

    internal LinuxKeyring()
    {
        // AllocHGlobal doesn't clear memory. The zeros mean no flags, a first attribute of type
        // string, and a null name that ends the list after it.
        Marshal.Copy(new byte[1024], 0, m_schema, 1024);
        Marshal.WriteIntPtr(m_schema, Marshal.StringToCoTaskMemUTF8("Corvane." + m_application));
        // On 64 bits the name's pointer takes bytes 0 to 7, the flags 8 to 11 and padding 12 to
        // 15, so the first attribute begins at 16.
        Marshal.WriteIntPtr(m_schema + 16, Marshal.StringToCoTaskMemUTF8("key"));
    }

    /// <summary>Nobody but a desktop's session has one.</summary>
    internal static bool IsThere
        => !string.IsNullOrEmpty(Environment.GetEnvironmentVariable("DBUS_SESSION_BUS_ADDRESS")) && NativeLibrary.TryLoad(SECRET, out _);

    /// <summary>
    /// Null stands for a missing secret as well as for a failed lookup, since the error is dropped.
    /// </summary>
    public string? Get(string key)
    {
        nint attributes = Attributes(key);
        nint found = Lookup(m_schema, attributes, 0, out _);
        Unref(attributes);
        if (found == 0)
            return null;
        string? value = Marshal.PtrToStringUTF8(found);
        // The text belongs to libsecret and goes back to its own release function, only after the
        // managed copy is made.
        FreePassword(found);
        return value;
    }

    /// <summary>
    /// A null value removes the secret. Clear also returns false when there was nothing to remove,
    /// so without an error that counts as done.
    /// </summary>
    public bool Set(string key, string? value)
    {
        nint attributes = Attributes(key);
        bool done = value == null
            ? Clear(m_schema, attributes, 0, out nint error) || error == 0
            : Save(m_schema, attributes, "default", $"{m_application}: {key}", value, 0, out error);
        Unref(attributes);
        if (!done)
            EngineLog.Warning("The keyring did not take a secret.");
        return done;
    }

    private static nint Attributes(string key)
    {
        // Both texts are freed with the table.
        nint glib = NativeLibrary.Load(GLIB);
        // The table releases its texts with g_free, so they must come from GLib's allocator, as
        // g_strdup's do.
        nint table = NewTable(NativeLibrary.GetExport(glib, "g_str_hash"), NativeLibrary.GetExport(glib, "g_str_equal"),
            NativeLibrary.GetExport(glib, "g_free"), NativeLibrary.GetExport(glib, "g_free"));
        Insert(table, Duplicate("key"), Duplicate(key));
        return table;
    }

    [LibraryImport(GLIB, EntryPoint = "g_hash_table_new_full")]
    private static partial nint NewTable(nint hash, nint equal, nint freeKey, nint freeValue);

    [LibraryImport(GLIB, EntryPoint = "g_hash_table_insert")]
    private static partial void Insert(nint table, nint key, nint value);

    [LibraryImport(GLIB, EntryPoint = "g_hash_table_unref")]
    private static partial void Unref(nint table);

    [LibraryImport(GLIB, EntryPoint = "g_strdup", StringMarshalling = StringMarshalling.Utf8)]
    private static partial nint Duplicate(string text);

    [LibraryImport(SECRET, EntryPoint = "secret_password_lookupv_sync")]
    private static partial nint Lookup(nint schema, nint attributes, nint cancellable, out nint error);

    [LibraryImport(SECRET, EntryPoint = "secret_password_storev_sync", StringMarshalling = StringMarshalling.Utf8)]
    [return: MarshalAs(UnmanagedType.Bool)]
    private static partial bool Save(nint schema, nint attributes, string collection, string label, string password, nint cancellable, out nint error);

    [LibraryImport(SECRET, EntryPoint = "secret_password_clearv_sync")]
    [return: MarshalAs(UnmanagedType.Bool)]
    private static partial bool Clear(nint schema, nint attributes, nint cancellable, out nint error);

    [LibraryImport(SECRET, EntryPoint = "secret_password_free")]
    private static partial void FreePassword(nint password);
}
