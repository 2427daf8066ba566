using System.Reflection;
using System.Runtime.CompilerServices;

namespace Corvane.ZEP.Desktop;

/// <summary>Has the code of fights compiled while the player is still in the menus: else the first frames of the first one wait for it.</summary>
internal static class FightCode
{
    private static readonly string[] s_folders = ["Corvane.ZEP.Fights", "Corvane.ZEP.CardViews"];

    /// <summary>Hardly takes any time where all was compiled with the program.</summary>
    public static void Compile()
    {
        var methods = typeof(GameSingleton).Assembly.GetTypes().Where(IsOfFights)
            .SelectMany(static t => t.GetMembers(BindingFlags.DeclaredOnly | BindingFlags.Instance | BindingFlags.Static | BindingFlags.Public | BindingFlags.NonPublic))
            .OfType<MethodBase>();
        foreach (var method in methods)
        {
            if (!method.IsAbstract && !method.ContainsGenericParameters)
                RuntimeHelpers.PrepareMethod(method.MethodHandle);
        }
    }

    private static bool IsOfFights(Type type)
        => !type.ContainsGenericParameters && !type.IsAssignableTo(typeof(Delegate)) && Array.Exists(s_folders, folder => type.Namespace?.StartsWith(folder, StringComparison.Ordinal) == true);
}
