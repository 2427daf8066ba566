/*
 * Checks the season and lifetime ladders, in which the player stands among simulated residents.
 * Fights are booked straight into the realm's services on the server's loop, and the results are
 * read back by the client through Ask. A TestClock stands in for the time, so a test reaches
 * another day or month by setting it; the fixed seed keeps the residents the same from run to run.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Leaderboard.LeaderboardPublicProtocol;
using Corvane.ZEP.LocalServer;
using Corvane.ZEP.LocalServer.Fights;
using Corvane.ZEP.LocalServer.Services;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using static Corvane.ZEP.Games.GamesPublicProtocol.GameFinishedEvent.Types;

namespace LocalServer.Tests;

/// <summary>Players among the residents, who play on every night.</summary>
public sealed class LadderTests : IDisposable
{
    private const string PLAYERS = "zep-players";

    private readonly TestClock m_clock = new() { Now = new(2026, 12, 11, 12, 0, 0, TimeSpan.Zero) };
    private readonly ServerHost m_server;
    private readonly TestPeer m_client = new();

    public LadderTests() => m_server = new(new() { Seed = 1, Clock = m_clock });

    /// <summary>
    /// The client goes first, while its server is still there.
    /// </summary>
    public void Dispose()
    {
        m_client.Dispose();
        m_server.Dispose();
    }

    [Fact]
    public async Task A_hundred_fights_are_counted_and_bring_a_place()
    {
        await m_client.SignIn(m_server);
        m_client.LoadAccount();
        // A newcomer isn't among the best, but sees how far he has to go.
        var (best, newcomer) = Ask(LeaderboardTypes.Season);
        Assert.DoesNotContain(newcomer, best);
        // Ranks count from 0, so the first place outside a list of n entries is n.
        Assert.True(newcomer!.Rank >= best.Count);
        Assert.Null(Ask(LeaderboardTypes.Lifetime).Own);
        m_server.Loop.Post(() =>
        {
            var client = m_server.Realm.Online.Single();
            for (int i = 0; i < 100; i++)
            {
                // Of every five fights, 0 to 2 are won, 3 is lost and 4 is a draw. A hundred
                // fights make 60 victories and 20 defeats; the 20 draws appear in neither number.
                bool hasWon = i % 5 < 3;
                var outcome = new FightOutcome(GameType.RandomRanked, i % 5 == 4 ? Result.Draw : Result.WinLose, hasWon, default, 20, true, new(God.Grask, []));
                // ToList reads each result to its end, since a lazy sequence would book nothing
                // until it is read.
                foreach (var service in m_server.Realm.Services)
                    _ = service.Finish(client, outcome).ToList();
            }
        });
        var (season, own) = Ask(LeaderboardTypes.Season);
        Assert.Equal((60, 20), (own!.Victory, own.Defeats));
        Assert.Equal(own, season[(int)own.Rank]);
        Assert.Equal(own.Rank, m_client.LoadAccount().OfType<PlayerAccountLoadedEvent>().Single().SeasonRank.Rank);
        Assert.Equal(Enumerable.Range(0, season.Count).Select(i => (long)i), season.Select(e => e.Rank));
        // At level 30 Xp doesn't decide the order, so it counts as 0 there. The sort is stable,
        // which lets entries with equal keys stand in either order.
        Assert.Equal(season.OrderByDescending(e => e.Level).ThenByDescending(e => e.Elo).ThenByDescending(e => e.Level == 30 ? 0 : e.Xp), season);
        Assert.All(season, e => Assert.True(e.Level >= 6));

        var (all, ever) = Ask(LeaderboardTypes.Lifetime);
        Assert.Equal((60, 20), (ever!.Victory, ever.Defeats));
        Assert.Equal(all.OrderByDescending(e => e.Elo), all);
        // Draws don't help here: a place in this list takes 20 fights that were won or lost.
        Assert.All(all, e => Assert.True(e.Victory + e.Defeats >= 20));

        m_clock.Now = m_clock.Now.AddMonths(1);
        m_client.LoadAccount();
        // In the new month the player may have no entry or an empty one; both come out as (0, 0).
        // The lifetime ladder keeps its 60.
        Assert.Equal((0, 0), Ask(LeaderboardTypes.Season).Own is { } next ? (next.Victory, next.Defeats) : default);
        Assert.Equal(60, Ask(LeaderboardTypes.Lifetime).Own!.Victory);
    }

    /// <summary>Nobody would believe a ladder that is led by players who never fought.</summary>
    [Fact]
    public async Task A_season_begins_with_a_night_of_fights()
    {
        m_clock.Now = new(2027, 1, 1, 6, 0, 0, TimeSpan.Zero);
        await m_client.SignIn(m_server);
        Assert.All(Ask(LeaderboardTypes.Season).All.Take(10), static e => Assert.True(e.Victory > 0));
    }

    [Fact]
    public void Residents_climb_all_month()
    {
        Assert.InRange(CountGood(), 5, 12);
        // The clock moves from the eleventh to the last day of the same month, so no new season
        // comes between the two counts.
        m_clock.Now = m_clock.Now.AddDays(20);
        Assert.InRange(CountGood(), 45, 55);
        Assert.InRange(m_server.Realm.Seasons.Now.Count(s => s.Rank.Level == RankService.LAST_RANK), 6, 12);
        // A second ResidentSeasons for the same realm must reach the same standings, so they may
        // not hang on how often or when they were asked for.
        Assert.Equal(m_server.Realm.Seasons.Now, new ResidentSeasons(m_server.Realm).Now);

        int CountGood() => m_server.Realm.Seasons.Now.Count(s => s.Rank.Level >= 20);
    }

    private (IReadOnlyList<LeaderboardEntryData> All, LeaderboardEntryData? Own) Ask(LeaderboardTypes type)
    {
        // One command brings two answers, the list first and then the player's own entry, and both
        // name the ladder asked for.
        m_client.Send(new GetLeaderboardEntriesCmd { LeaderboardType = (int)type }, PLAYERS);
        var all = m_client.Await<LeaderboardEntriesEvent>();
        var own = m_client.Await<LeaderboardPersonalEntryEvent>();
        Assert.Equal(((int)type, (int)type), (all.LeaderboardType, own.LeaderboardType));
        return (all.Entries, own.Entry);
    }
}
