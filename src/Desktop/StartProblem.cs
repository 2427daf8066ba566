using System.Runtime.InteropServices;
using Engine;

namespace Corvane.ZEP.Desktop;

/// <summary>Tells why there is no game, to a terminal and to whoever sees none.</summary>
internal static partial class StartProblem
{
    /// <summary>Gives the program's exit code.</summary>
    public static int Tell(string problem)
    {
        Console.Error.WriteLine(problem);
        Platform.Alert("ZEP", problem);
        return 1;
    }

    /// <summary>On Windows a program with a window has no terminal, not even that in which it was started.</summary>
    public static void OpenTerminal()
    {
        const int PARENT = -1;
        if (OperatingSystem.IsWindows())
            AttachConsole(PARENT);
    }

    [LibraryImport("kernel32")]
    [return: MarshalAs(UnmanagedType.Bool)]
    private static partial bool AttachConsole(int process);
}
