using System.Runtime.InteropServices;
using System.Text;

namespace Engine;

/// <summary>The credentials that Windows keeps for a user, who finds them in the Control Panel.</summary>
internal sealed partial class WindowsCredentials : ISecretStore
{
    private const int GENERIC = 1, THIS_MACHINE = 2, NOT_FOUND = 1168;

    private readonly string m_application = AppDomain.CurrentDomain.FriendlyName;

    public unsafe string? Get(string key)
    {
        if (!Read(TargetOf(key), GENERIC, 0, out var found))
            return null;
        string value = Encoding.UTF8.GetString(found->Secret, found->SecretSize);
        Free(found);
        return value;
    }

    public unsafe bool Set(string key, string? value)
    {
        string target = TargetOf(key);
        if (value == null)
            return Delete(target, GENERIC, 0) || Marshal.GetLastPInvokeError() == NOT_FOUND;
        byte[] secret = Encoding.UTF8.GetBytes(value);
        fixed (char* name = target, user = m_application)
        fixed (byte* bytes = secret)
        {
            return Write(new() { Kind = GENERIC, Target = name, SecretSize = secret.Length, Secret = bytes, Lasts = THIS_MACHINE, User = user }, 0);
        }
    }

    private string TargetOf(string key) => $"{m_application}: {key}";

    private unsafe struct Credential
    {
        public int Flags, Kind;
        public char* Target, Comment;
        public long Written;
        public int SecretSize;
        public byte* Secret;
        public int Lasts, AttributeCount;
        public void* Attributes;
        public char* Alias, User;
    }

    [LibraryImport("advapi32", EntryPoint = "CredReadW", StringMarshalling = StringMarshalling.Utf16, SetLastError = true)]
    [return: MarshalAs(UnmanagedType.Bool)]
    private static unsafe partial bool Read(string target, int kind, int flags, out Credential* found);

    [LibraryImport("advapi32", EntryPoint = "CredWriteW")]
    [return: MarshalAs(UnmanagedType.Bool)]
    private static partial bool Write(in Credential credential, int flags);

    [LibraryImport("advapi32", EntryPoint = "CredDeleteW", StringMarshalling = StringMarshalling.Utf16, SetLastError = true)]
    [return: MarshalAs(UnmanagedType.Bool)]
    private static partial bool Delete(string target, int kind, int flags);

    [LibraryImport("advapi32", EntryPoint = "CredFree")]
    private static unsafe partial void Free(Credential* credential);
}
