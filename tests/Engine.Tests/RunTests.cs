using System.Diagnostics;
using System.Globalization;

namespace Engine.Tests;

public sealed class RunTests
{
    /// <summary>As when he signs out of his computer with the game still open. Without the answer this very process would end.</summary>
    [Fact]
    public void The_system_ends_the_run_as_the_player_would()
    {
        if (OperatingSystem.IsWindows())
            return;
        Assert.True(MainLoop.Run(new()
        {
            Mode = GraphicsMode.None,
            Begin = static () => MainThread.Post(static () => Process.Start("sh", ["-c", "kill -TERM " + Environment.ProcessId.ToString(CultureInfo.InvariantCulture)])),
        }));
    }
}
