/*
 * Runs GlowCheck for the seeds 0 to 8 over one card set and stops at the first seed that reports a
 * problem. The log writer is shared by the whole process, so it is kept in m_log and put back by
 * Dispose.
 */
using com.corvane.zep.data;
using Corvane.Logging;
using Corvane.ZEP.Checks;

namespace Game.Tests.Fights;

/// <summary>What glows can be played, and what can't doesn't. "./dev glow" asks in a hundred fights.</summary>
public sealed class GlowTests : IDisposable
{
    private const int FIGHTS = 9;

    private readonly TextWriter m_log = LogOutput.Writer;

    public void Dispose() => LogOutput.Writer = m_log;

    [Fact]
    public void What_glows_is_accepted_by_the_server_and_nothing_else()
    {
        LogOutput.Writer = TextWriter.Null;
        var set = CardSet.Read(Repository.Path("content"), []);
        CardModels.Use(set.Records);
        var seen = new HashSet<CardDataId>();
        for (int seed = 0; seed < FIGHTS; seed++)
        {
            var check = new GlowCheck(new(set.Records, set.Rules), set.Records, (ulong)seed);
            check.Run();
            Assert.True(check.Problems.Count == 0, string.Join('\n', check.Problems));
            seen.UnionWith(check.Seen);
        }
        // A set counts a card once however many seeds ask for it. Without this floor, checks that
        // asked for hardly a card would pass.
        Assert.True(seen.Count >= 80, $"Only {seen.Count} cards were asked for.");
    }
}
