/*
 * Pins down the text of log lines and the way LogOutput.OnLine hands them to listeners. The first
 * tests call the renderer directly, the others subscribe and write through Log. OnLine is shared
 * by the whole process, so a listener has to be taken off again, and the counts hold only while
 * nothing else logs.
 */
using Corvane.Logging;

namespace Logging.Tests;

public class LogTests
{
    [Theory]
    [InlineData(@"C:\code\Chat.cs", "Chat")]
    [InlineData("/src/Foo.Bar.cs", "Foo.Bar")]
    [InlineData("/a.cs", "a")]
    [InlineData("alone.cs", "alone.cs")]
    [InlineData("/folder/nodot", "/folder/nodot")]
    public void File_names_are_cut(string path, string shown) => Assert.Equal(shown, LogRendererUtility.GetCallerFileName(path));

    [Fact]
    public void Lines_have_their_exact_form()
    {
        var renderer = new DefaultLogRenderer();
        // The braces in the message must survive string.Format, or text with "{0}" in it would be
        // filled in or throw.
        var (format, arguments) = renderer.Render("T", "100 % {0}", @"X:\Chat.cs", 94, LogLevel.Info);
        Assert.Matches(@"^\d\d:\d\d:\d\d\.\d{3} INFO \[T\] \(Chat:94\) - 100 % \{0\}$", string.Format(format, arguments));
        (format, arguments) = renderer.Render("", "m", "/Chat.cs", 1, LogLevel.None);
        // An empty tag still shows its brackets, while null below leaves them out. Level None has
        // no word, hence two blanks.
        Assert.Matches(@"^\S+  \[\] \(Chat:1\) - m$", string.Format(format, arguments));
        (format, arguments) = renderer.Render(null, "m", "/Chat.cs", 1, LogLevel.Error);
        Assert.Matches(@"^\S+ ERROR \(Chat:1\) - m$", string.Format(format, arguments));
        Assert.Throws<ArgumentOutOfRangeException>("level", () => LogRendererUtility.GetLogLevelString((LogLevel)7));
    }

    [Fact]
    public void A_listener_that_fails_harms_nobody()
    {
        int failures = 0;
        var heard = new List<string>();
        LogOutput.OnLine += Fail;
        LogOutput.OnLine += Listen;
        try
        {
            Log.Info("one");
            Log.Info("two");
        }
        finally
        {
            LogOutput.OnLine -= Listen;
        }
        // Fail is never taken off here, yet it is called only once for two lines: a listener that
        // throws is dropped.
        Assert.Equal(1, failures);
        // The failure is logged itself, between the two lines, and its last word is that of the
        // exception's message.
        Assert.Equal(["one", "room", "two"], heard.Select(line => line.Split(' ')[^1]));

        void Fail(LogLevel level, string line)
        {
            failures++;
            throw new IOException("no room");
        }

        void Listen(LogLevel level, string line) => heard.Add(line);
    }

    [Fact]
    public void Lines_of_many_threads_arrive_whole_and_debug_is_silent()
    {
        // A List isn't made for several threads, so this works only if OnLine is raised for one
        // line at a time.
        var lines = new List<string>();
        void Listen(LogLevel level, string line) => lines.Add(line);
        LogOutput.OnLine += Listen;
        try
        {
            Parallel.For(0, 200, i =>
            {
                Log.Info("thread", $"line {i} ends");
                Log.Debug($"debug {i}");
            });
        }
        finally
        {
            LogOutput.OnLine -= Listen;
        }
        Assert.Equal(200, lines.Count);
        Assert.All(lines, line => Assert.Matches(@"^\S+ INFO \[thread\] \(LogTests:\d+\) - line \d+ ends$", line));
    }
}
