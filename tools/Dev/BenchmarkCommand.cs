/*
 * Runs the content command and, only if that returns 0, the benchmark project in Release, whose
 * exit code it passes on.
 */
using System.Diagnostics;

namespace Corvane.ZEP.Dev;

internal sealed class BenchmarkCommand : ICommand
{
    public string Name => "benchmark";
    public string Summary => "prints what frames and loading cost and fails above twice a goal; a word chooses figures";

    public int Run(string[] arguments)
    {
        if (new ContentCommand().Run([]) != 0)
            return 1;
        // What follows the bare "--" goes to the benchmarks, not to dotnet.
        using var process = Process.Start("dotnet", ["run", "--project", "bench/Benchmarks", "-c", "Release", "--", .. arguments]);
        process.WaitForExit();
        return process.ExitCode;
    }
}
