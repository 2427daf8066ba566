using System.Reflection;
using Xunit.Abstractions;
using Xunit.Sdk;

namespace SharedTests;

/// <summary>
/// Lets several processes share the tests of one project: they walk through the same classes, and each is run by whoever comes
/// first. So there is no list to keep, none is left out, and nobody waits while there is work. Without the folder of marks all are run.
/// </summary>
internal sealed class SharedOut(IMessageSink messages) : XunitTestFramework(messages)
{
    private static readonly string? s_marks = Environment.GetEnvironmentVariable("TESTS_SHARED_OUT");

    protected override ITestFrameworkExecutor CreateExecutor(AssemblyName assemblyName)
        => new Executor(assemblyName, SourceInformationProvider, DiagnosticMessageSink);

    private static bool IsMine(ITestCollection tests)
    {
        if (s_marks == null)
            return true;
        try
        {
            string name = string.Concat(tests.DisplayName.Split(Path.GetInvalidFileNameChars()));
            using var mark = new FileStream(Path.Combine(s_marks, name), FileMode.CreateNew);
            return true;
        }
        catch (IOException) when (Directory.Exists(s_marks))
        {
            return false;
        }
    }

    private sealed class Executor(AssemblyName assembly, ISourceInformationProvider sources, IMessageSink messages)
        : XunitTestFrameworkExecutor(assembly, sources, messages)
    {
        protected override async void RunTestCases(IEnumerable<IXunitTestCase> testCases, IMessageSink executionMessageSink,
            ITestFrameworkExecutionOptions executionOptions)
        {
            using var runner = new Runner(TestAssembly, testCases, DiagnosticMessageSink, executionMessageSink, executionOptions);
            await runner.RunAsync();
        }
    }

    private sealed class Runner(ITestAssembly assembly, IEnumerable<IXunitTestCase> tests, IMessageSink messages, IMessageSink results,
        ITestFrameworkExecutionOptions options) : XunitTestAssemblyRunner(assembly, tests, messages, results, options)
    {
        protected override Task<RunSummary> RunTestCollectionAsync(IMessageBus messageBus, ITestCollection testCollection,
            IEnumerable<IXunitTestCase> testCases, CancellationTokenSource cancellationTokenSource)
            => IsMine(testCollection) ? base.RunTestCollectionAsync(messageBus, testCollection, testCases, cancellationTokenSource)
                : Task.FromResult(new RunSummary());
    }
}
