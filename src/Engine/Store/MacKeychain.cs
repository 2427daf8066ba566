/*
 * Keeps each secret as a generic password in the user's keychain, through the native Security
 * framework. An item is found by two UTF-8 byte strings with explicit lengths: the program's name
 * as service and the key as account. Get and Set both begin with Find, and what it hands out must
 * be given back: the secret's bytes through Free, the item through Release.
 */
using System.Runtime.InteropServices;
using System.Text;

namespace Engine;

/// <summary>The user's keychain on a Mac.</summary>
internal sealed unsafe partial class MacKeychain : ISecretStore
{
    private const string FRAMEWORKS = "/System/Library/Frameworks/", SECURITY = FRAMEWORKS + "Security.framework/Security",
        FOUNDATION = FRAMEWORKS + "CoreFoundation.framework/CoreFoundation";

    private const int DONE = 0, NOT_FOUND = -25300;

    /// <summary>
    /// Part of every lookup, so a program under another name doesn't find these items.
    /// </summary>
    private readonly byte[] m_application = Encoding.UTF8.GetBytes(AppDomain.CurrentDomain.FriendlyName);

    public string? Get(string key)
    {
        byte[] name = Encoding.UTF8.GetBytes(key);
        int size;
        byte* secret;
        // Any state but DONE, a refusal as well as a missing item, reads as null.
        if (Find(0, m_application.Length, m_application, name.Length, name, &size, &secret, null) != DONE)
            return null;
        string value = Encoding.UTF8.GetString(secret, size);
        Free(0, secret);
        return value;
    }

    /// <summary>An old secret is replaced as a whole: changing it would need the right to read it.</summary>
    public bool Set(string key, string? value)
    {
        byte[] name = Encoding.UTF8.GetBytes(key);
        nint old;
        // Asks only for the item, not for its secret.
        int state = Find(0, m_application.Length, m_application, name.Length, name, null, null, &old);
        if (state == DONE)
        {
            // Delete's result takes the place of Find's, so a failed deletion ends in false below
            // and nothing is added.
            state = Delete(old);
            Release(old);
        }
        if (state is not (DONE or NOT_FOUND))
            return false;
        // Forgetting a key that was never there also succeeds.
        if (value == null)
            return true;
        byte[] secret = Encoding.UTF8.GetBytes(value);
        // On false the old secret is already gone; Secrets.Set then keeps the value in its file.
        return Add(0, m_application.Length, m_application, name.Length, name, secret.Length, secret, 0) == DONE;
    }

    [LibraryImport(SECURITY, EntryPoint = "SecKeychainFindGenericPassword")]
    private static partial int Find(nint keychain, int serviceSize, byte[] service, int accountSize, byte[] account, int* size, byte** secret, nint* item);

    [LibraryImport(SECURITY, EntryPoint = "SecKeychainAddGenericPassword")]
    private static partial int Add(nint keychain, int serviceSize, byte[] service, int accountSize, byte[] account, int size, byte[] secret, nint item);

    [LibraryImport(SECURITY, EntryPoint = "SecKeychainItemDelete")]
    private static partial int Delete(nint item);

    [LibraryImport(SECURITY, EntryPoint = "SecKeychainItemFreeContent")]
    private static partial int Free(nint attributes, byte* secret);

    [LibraryImport(FOUNDATION, EntryPoint = "CFRelease")]
    private static partial void Release(nint item);
}
