using System.Runtime.CompilerServices;

namespace Game.Tests;

internal static class OwnUserFolder
{
    /// <summary>Tests leave the preferences and the keyring of whoever runs them alone.</summary>
    [ModuleInitializer]
    internal static void Use()
    {
        UserFolder.Path = Directory.CreateTempSubdirectory("game-tests-").FullName;
        Secrets.UseFile();
        AppDomain.CurrentDomain.ProcessExit += (_, _) => Directory.Delete(UserFolder.Path, recursive: true);
    }
}
