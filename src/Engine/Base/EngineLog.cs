/*
 * Passes messages to Log under the name "Engine", handing on the line and file that the compiler
 * fills in at the caller, so that entries don't point here.
 */
using System.Runtime.CompilerServices;
using Corvane.Logging;

namespace Engine;

/// <summary>The engine's own lines, from any thread; failures carry their stack.</summary>
public static class EngineLog
{
    public static void Info(string message, [CallerLineNumber] int line = 0, [CallerFilePath] string file = "")
        => Log.Info("Engine", message, line, file);

    public static void Warning(string message, [CallerLineNumber] int line = 0, [CallerFilePath] string file = "")
        => Log.Warning("Engine", message, line, file);

    /// <summary>
    /// The exception's full text follows the message after a colon; without a reason the message
    /// goes unchanged.
    /// </summary>
    public static void Error(string message, Exception? reason = null, [CallerLineNumber] int line = 0, [CallerFilePath] string file = "")
        => Log.Error("Engine", reason == null ? message : $"{message}: {reason}", line, file);
}
