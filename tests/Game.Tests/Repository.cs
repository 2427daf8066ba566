using System.Runtime.CompilerServices;

namespace Game.Tests;

internal static class Repository
{
    /// <summary>The full path of a file of the project.</summary>
    public static string Path(string file) => System.IO.Path.Combine(Folder(), file);

    private static string Folder([CallerFilePath] string here = "") => System.IO.Path.GetFullPath(System.IO.Path.Combine(here, "../../.."));
}
