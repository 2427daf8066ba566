using System.Reflection;
using Corvane.Logging;
using Xunit.Abstractions;
using Xunit.Sdk;

namespace SharedTests;

/// <summary>
/// Runs the tests of this project, says what fails and why, and at last how many did. Several processes may share them: with a folder
/// given, all walk through the same tests, and each is run by whoever comes first. So there is no list to keep, none is left out, and
/// nobody waits while there is work.
/// </summary>
internal sealed class Program : LongLivedMarshalByRefObject, IMessageSink, ITestFrameworkDiscoveryOptions, ITestFrameworkExecutionOptions
{
    /// <summary>A test that takes longer hangs.</summary>
    private static readonly TimeSpan s_patience = TimeSpan.FromMinutes(5);

    /// <summary>Above this a process hands over to a fresh one, so that all of them have room on a usual machine.</summary>
    private const long MEMORY = 1_500_000_000;

    /// <summary>To be started again, since there may be more to do.</summary>
    private const int HANDED_OVER = 75;

    private readonly TextWriter m_report = Console.Out;
    private readonly List<ITestCase> m_found = [];
    private readonly AutoResetEvent m_over = new(false);
    // Else a test would be judged when the next one has begun.
    private readonly Dictionary<string, object?> m_options = new() { ["xunit.execution.SynchronousMessageReporting"] = true };
    private readonly Timer m_hanging;
    private string m_running = "no test";
    private int m_passed, m_failed;

    private Program()
    {
        // What the tested programs say would bury the rest.
        Console.SetOut(TextWriter.Null);
        Console.SetError(TextWriter.Null);
        LogOutput.OnLine += LoggedErrors.Take;
        AppDomain.CurrentDomain.UnhandledException += (_, e) => m_report.WriteLine($"FAILED {m_running}\nIt ended the process: {e.ExceptionObject}");
        m_hanging = new(_ =>
        {
            m_report.WriteLine($"FAILED {m_running}\nIt takes longer than {s_patience.TotalMinutes} minutes.");
            Environment.Exit(1);
        });
    }

    private static void Main(string[] args) => new Program().Run(args.ElementAtOrDefault(0), args.ElementAtOrDefault(1) ?? "");

    private void Run(string? marks, string word)
    {
        var assembly = Assembly.GetExecutingAssembly();
        var framework = new XunitTestFramework(this);
        framework.GetDiscoverer(Reflector.Wrap(assembly)).Find(includeSourceInformation: false, this, this);
        m_over.WaitOne();
        var executor = framework.GetExecutor(assembly.GetName());
        bool isFull = false;
        foreach (var tests in m_found.GroupBy(static test => $"{test.TestMethod.TestClass.Class.Name}.{test.TestMethod.Method.Name}"))
        {
            if (!tests.Key.Contains(word, StringComparison.OrdinalIgnoreCase) || marks != null && !IsFirst(Path.Combine(marks, tests.Key)))
                continue;
            executor.RunTests(tests, this, this);
            m_over.WaitOne();
            isFull = marks != null && Environment.WorkingSet > MEMORY;
            if (isFull)
                break;
        }
        m_report.WriteLine($"{m_passed} passed, {m_failed} failed");
        m_report.Flush();
        // Nobody waits for what a test may have left running.
        Environment.Exit(isFull ? HANDED_OVER : m_failed == 0 ? 0 : 1);
    }

    private static bool IsFirst(string mark)
    {
        try
        {
            new FileStream(mark, FileMode.CreateNew).Dispose();
            return true;
        }
        catch (IOException) when (File.Exists(mark))
        {
            return false;
        }
    }

    bool IMessageSink.OnMessage(IMessageSinkMessage message)
    {
        switch (message)
        {
            case ITestCaseDiscoveryMessage found:
                m_found.Add(found.TestCase);
                break;
            case ITestStarting starting:
                m_running = starting.Test.DisplayName;
                LoggedErrors.Forget();
                m_hanging.Change(s_patience, Timeout.InfiniteTimeSpan);
                break;
            case ITestPassed when LoggedErrors.Tell() is { Length: > 0 } errors:
                Fail(m_running, errors);
                break;
            case ITestPassed:
                m_passed++;
                break;
            case ITestFailed failed:
                Fail(m_running, LoggedErrors.Tell() + Describe(failed));
                break;
            case IFailureInformation failure: // of what stands around the tests
                Fail(message.GetType().Name, Describe(failure));
                break;
            case IDiscoveryCompleteMessage or ITestAssemblyFinished:
                m_over.Set();
                break;
        }
        return true;
    }

    private void Fail(string what, string why)
    {
        m_failed++;
        m_report.WriteLine($"FAILED {what}\n{why}");
    }

    private static string Describe(IFailureInformation failure)
        => $"{ExceptionUtility.CombineMessages(failure)}\n{ExceptionUtility.CombineStackTraces(failure)}\n";

    TValue ITestFrameworkOptions.GetValue<TValue>(string name) => m_options.TryGetValue(name, out object? value) ? (TValue)value! : default!;

    void ITestFrameworkOptions.SetValue<TValue>(string name, TValue value) => m_options[name] = value;
}
