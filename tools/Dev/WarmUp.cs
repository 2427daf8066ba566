using System.Runtime;

namespace Corvane.ZEP.Dev;

/// <summary>A third of a short run goes into compiling methods as they are first called. Another processor can do that ahead, by a list from the last run.</summary>
internal static class WarmUp
{
    /// <summary>Ends the list of the work before, and begins that of the next.</summary>
    public static void For(string work)
    {
        ProfileOptimization.SetProfileRoot(Directory.CreateDirectory(Path.Combine("artifacts", "warm-up")).FullName);
        ProfileOptimization.StartProfile(work);
    }
}
