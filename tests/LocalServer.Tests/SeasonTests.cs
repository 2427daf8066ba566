/*
 * Moves a server through months and years by setting the clock that it shares with the tests, and
 * checks what players keep, lose and are owed. The server runs on the shipped records and a
 * private copy of the event files. A test sets the clock, then usually loads the account, which is
 * when the server takes note of the date for that player. Ranks and quest counts are set by
 * command handlers posted to the server's loop, and each such step is awaited before the clock
 * moves on. Seasons last a calendar month, events come back yearly.
 */
using System.Globalization;
using com.corvane.zep.data;
using Corvane.ZEP.Cards;
using Corvane.ZEP.LocalServer;
using Corvane.ZEP.LocalServer.Fights;
using Corvane.ZEP.LocalServer.Services;
using Corvane.ZEP.LocalServer.WebApi;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using Corvane.ZEP.Quests.QuestsPublicProtocol;
using Google.Protobuf;
using LocalServer.Tests.Fights;
using static Corvane.ZEP.Quests.QuestsPublicProtocol.UpdatePlayerQuestEvent.Types;

namespace LocalServer.Tests;

/// <summary>Each month, with the game's own records.</summary>
public sealed class SeasonTests : IDisposable
{
    private const string PLAYERS = "zep-players";

    // An event of the end of the year.
    private const uint LONGEST_NIGHTS = 15;

    /// <summary>
    /// Half a second before the new year, in season 1 and during the event of the longest nights.
    /// One more second leads to January 2027, which is season 2.
    /// </summary>
    private readonly TestClock m_clock = new() { Now = new(2026, 12, 31, 23, 59, 59, 500, TimeSpan.Zero) };
    private readonly string m_events = Directory.CreateTempSubdirectory("events-").FullName;
    private readonly ServerHost m_server;

    public SeasonTests()
    {
        string content = ShippedCardsTests.ContentFolder();
        foreach (string file in Directory.EnumerateFiles(Path.Combine(content, "events")))
        {
            File.Copy(file, Path.Combine(m_events, Path.GetFileName(file)));
            // Puts an empty picture beside each event. It is written to the copy, so the shipped
            // content stays as it is.
            File.WriteAllText(Path.Combine(m_events, Path.ChangeExtension(Path.GetFileName(file), ".webp")), "");
        }
        m_server = new(new() { Cards = FightCards.ReadBeside(content), EventsFolder = m_events, Seed = 1, Clock = m_clock });
    }

    public void Dispose()
    {
        m_server.Dispose();
        Directory.Delete(m_events, recursive: true);
    }

    [Fact]
    public async Task Who_is_online_hears_of_the_end_and_is_paid_once()
    {
        using var client = new TestPeer();
        await client.SignIn(m_server);
        client.LoadAccount();
        m_server.Loop.Post(() => m_server.Game.Handlers.Commands["player/seasonRank"](m_server.Realm.Online.Single(), ["12"]));
        // The rank has to be booked before the clock moves, or it would count for the season
        // after.
        client.Await<PlayerSeasonalRankUpdateEvent>();
        m_clock.Now = m_clock.Now.AddSeconds(1);
        // Nothing was requested here: the server itself tells a player who is online that the
        // month is over.
        var ended = client.Await<SeasonUpdatedEvent>();
        // A new season begins at half the rank reached: 12 becomes 6, and the best rank of the new
        // season starts there too.
        Assert.Equal((2u, 1, 6, 6), (ended.SeasonId, ended.SeasonsToReward.Single(), ended.SeasonRank.Level, ended.SeasonRank.BestLevel));
        // Quests that ask for a rank remember the best one of all seasons.
        Assert.Equal([1, 0], new[] { 12, 13 }.Select(rank => new QuestCounting(m_server.Realm)
            .FindState(new ReachSpecificPlayerLevelTrigger { Level = rank }, m_server.Realm.Online.Single().Account)));

        client.Send(new ClaimRewardForSeasonCmd { SeasonId = 1 }, PLAYERS);
        var told = client.ReceiveUntil<RewardsForSeasonEvent>();
        var paid = (RewardsForSeasonEvent)told[^1];
        Assert.Equal((12u, 130), (paid.Level, paid.Reward.Zubels)); // ranks 1, 6 and 11
        Assert.Equal([2u], paid.Reward.BoosterUUID);
        // The 500 of a new player and the 130 of the reward.
        Assert.Equal(630, told.OfType<PlayerZubelsEvent>().Last().Zubels);
        client.Send(new ClaimRewardForSeasonCmd { SeasonId = 1 }, PLAYERS);
        client.Await<RewardForSeasonErrorEvent>();
        Assert.Empty(client.LoadAccount().OfType<PlayerAccountLoadedEvent>().Single().SeasonsToReward);
    }

    [Fact]
    public async Task Who_comes_back_later_finds_the_season_that_he_played()
    {
        using var client = new TestPeer();
        await client.SignIn(m_server);
        Assert.Empty(client.LoadAccount().OfType<PlayerAccountLoadedEvent>().Single().SeasonsToReward);
        // By the end of March seasons 2 and 3 have passed as well, but he didn't play in them, so
        // season 1 alone is owed.
        m_clock.Now = m_clock.Now.AddMonths(3);
        Assert.Equal([1], client.LoadAccount().OfType<PlayerAccountLoadedEvent>().Single().SeasonsToReward);
    }

    /// <summary>
    /// The dates on which somebody plays, with the rank that he reaches there, and "!" where he takes what he is owed. What counts is the last
    /// day: his rank, and how often each season was paid.
    /// </summary>
    [Theory]
    [InlineData("2027-01-05=20 2027-01-15 2027-01-06 2027-02-01!", 10, "2")] // ahead within a month
    [InlineData("2027-01-05=20 2036-01-05 2036-01-06 2036-01-07 2036-01-08 2027-01-09", 20, "")] // for days
    [InlineData("2027-01-26=20 2027-02-01! 2027-01-27=24 2027-02-01!", 12, "2")] // over the end of a month
    [InlineData("2027-01-05=20 2027-02-05 2027-03-05! 2027-01-06 2027-02-01! 2027-03-01!", 5, "2 3")] // twice ahead
    [InlineData("2027-01-05=20 2031-02-05! 2036-03-05! 2027-01-06", 20, "2 51")]
    [InlineData("2036-01-05=20 2027-01-05 2027-02-01!", 10, "2")] // begun in the future
    [InlineData("2027-02-05=20 2015-01-05 2027-02-06", 20, "")] // behind
    [InlineData("2027-01-05=10 2027-01-20=20 2027-01-12 2027-01-21 2027-02-01!", 10, "2")]
    [InlineData("2027-01-05=20 2036-01-05! 2027-01-06 2036-01-07! 2027-01-08 2027-02-01!", 10, "2")]
    [InlineData("2027-01-05=12 2027-02-05 2027-01-06 2027-03-05!", 6, "2")] // ahead, and then away in that month
    [InlineData("2027-01-05=12 2027-02-05=20 2027-01-06 2027-03-05!", 10, "2")] // behind, in the month before
    [InlineData("2027-02-05=20 2002-01-05 2027-02-06! 2027-03-05!", 10, "3")] // before there was a game
    public async Task A_wrong_date_takes_no_rank_and_pays_nothing_twice(string days, int rank, string paid)
    {
        using var client = new TestPeer();
        await client.SignIn(m_server);
        var taken = new List<int>();
        PlayerAccountLoadedEvent account = null!;
        foreach (string day in days.Split(' '))
        {
            // The first ten characters are the date. A rank follows from the twelfth on, after
            // "=", so an entry can't have both a rank and a closing "!", which would be read as
            // part of the number.
            m_clock.Now = DateTimeOffset.Parse($"{day[..10]}T20:00:00Z", CultureInfo.InvariantCulture);
            account = client.LoadAccount().OfType<PlayerAccountLoadedEvent>().Single();
            if (day.Contains('='))
            {
                m_server.Loop.Post(() => m_server.Game.Handlers.Commands["player/seasonRank"](m_server.Realm.Online.Single(), [day[11..]]));
                client.Await<PlayerSeasonalRankUpdateEvent>();
            }
            foreach (int season in day.EndsWith('!') ? account.SeasonsToReward.ToList() : [])
            {
                client.Send(new ClaimRewardForSeasonCmd { SeasonId = (uint)season }, PLAYERS);
                client.ReceiveUntil<RewardsForSeasonEvent>();
                taken.Add(season);
            }
        }
        // In the row "twice ahead", rank 20 of January becomes 10 in February and 5 in March,
        // where seasons 2 and 3 are paid. Back in January and then on to March again, he must find
        // 5 once more and be owed nothing, which leaves "2 3". In the next row, 51 is February
        // 2031.
        Assert.Equal((rank, paid), (account.SeasonRank.Level, string.Join(' ', taken)));
    }

    /// <summary>Who signs in on a wrong date would have to wait for all months up to it.</summary>
    [Fact]
    public void Decades_ahead_residents_fare_as_in_the_second_year()
    {
        m_clock.Now = new(2027, 12, 5, 20, 0, 0, TimeSpan.Zero);
        var near = m_server.Realm.Seasons.Now;
        // The month stays December and the year becomes 2099, so the two seasons differ in nothing
        // but the year.
        m_clock.Now = m_clock.Now.AddYears(72);
        Assert.Equal(near, m_server.Realm.Seasons.Now);
    }

    /// <summary>It doesn't say how the player left his seasons.</summary>
    [Fact]
    public async Task An_account_from_before_bears_a_wrong_date_as_well()
    {
        m_clock.Now = new(2027, 1, 5, 20, 0, 0, TimeSpan.Zero);
        using var client = new TestPeer();
        await client.SignIn(m_server);
        client.LoadAccount();
        var done = new TaskCompletionSource(TaskCreationOptions.RunContinuationsAsynchronously);
        m_server.Loop.Post(() =>
        {
            // Replaces the log by one that has the current season and the last best rank, but no
            // list of the seasons he left.
            m_server.Accounts.Keep(m_server.Realm.Online.Single().Account, new SeasonLog { Current = 2, LastBest = 18 }); // the first one is paid
            done.SetResult();
        });
        await done.Task;
        // Goes back to season 1, far ahead, and home to season 2. Season 1 must not be owed again
        // on the way, and the best rank of 18 must survive.
        foreach (var date in new[] { "2026-12-31", "2036-01-05", "2027-01-06" })
        {
            m_clock.Now = DateTimeOffset.Parse($"{date}T20:00:00Z", CultureInfo.InvariantCulture);
            client.LoadAccount();
        }
        Assert.Empty(client.LoadAccount().OfType<PlayerAccountLoadedEvent>().Single().SeasonsToReward);
        Assert.Equal(18, m_server.Accounts.Recall<SeasonLog>(m_server.Realm.Online.Single().Account).LastBest);
    }

    [Fact]
    public async Task An_account_that_comes_back_from_the_future_keeps_the_season_just_left()
    {
        m_clock.Now = new(2027, 2, 5, 20, 0, 0, TimeSpan.Zero);
        using var client = new TestPeer();
        await client.SignIn(m_server);
        client.LoadAccount();
        var done = new TaskCompletionSource(TaskCreationOptions.RunContinuationsAsynchronously);
        m_server.Loop.Post(() =>
        {
            // So many that one has to be forgotten.
            var left = Enumerable.Range(200, 24).ToDictionary(static s => (uint)s, static _ => new LeftSeason(RankService.Begin(1).ToByteArray(), IsPaid: true));
            // Season 110 is January 2036, the month visited further down, and the 24 seasons on
            // the list lie later still. When he leaves February 2027, which is season 3, one entry
            // has to go. It must not be season 3, although that has the lowest number, since its
            // rank of 20 is needed on his return.
            m_server.Accounts.Keep(m_server.Realm.Online.Single().Account, new SeasonLog { Current = 110, Left = new(left) });
            done.SetResult();
        });
        await done.Task;
        client.LoadAccount();
        m_server.Loop.Post(() => m_server.Game.Handlers.Commands["player/seasonRank"](m_server.Realm.Online.Single(), ["20"]));
        client.Await<PlayerSeasonalRankUpdateEvent>();
        m_clock.Now = new(2036, 1, 5, 20, 0, 0, TimeSpan.Zero);
        client.LoadAccount();
        m_clock.Now = new(2027, 2, 6, 20, 0, 0, TimeSpan.Zero);
        Assert.Equal(20, client.LoadAccount().OfType<PlayerAccountLoadedEvent>().Single().SeasonRank.Level);
    }

    /// <summary>
    /// Sets the player's count for the event on the clock's present date. Loading first takes in
    /// the quest events that come with the account, so the one awaited at the end is the command's
    /// answer. A count of 5 completes the event.
    /// </summary>
    private void CountForEvent(TestPeer client, int count)
    {
        client.LoadAccount();
        m_server.Loop.Post(() => m_server.Game.Handlers.Commands["quest/setValue"](m_server.Realm.Online.Single(), [$"{LONGEST_NIGHTS}", $"{count}"]));
        client.Await<UpdatePlayerQuestEvent>();
    }

    /// <summary>The server isn't started anew meanwhile. Clients show an event in the days of the record that they fetch.</summary>
    [Fact]
    public async Task Events_come_back_every_year()
    {
        (string Day, string Events, string Dates)[] days =
        [
            ("2025-12-24", "", "2026-12-20 2027-01-07"), // the year that is written is the first one
            ("2026-11-30", "", "2026-12-20 2027-01-07"), ("2026-12-20", "15", "2026-12-20 2027-01-07"), ("2027-01-03", "15", "2026-12-20 2027-01-07"),
            ("2027-01-07", "", "2027-12-20 2028-01-07"), ("2027-12-24", "15 91", "2027-12-20 2028-01-07"), ("2031-01-01", "15 91", "2030-12-20 2031-01-07"),
            ("2031-07-02", "", "2031-12-20 2032-01-07"), ("2026-12-24", "15 91", "2026-12-20 2027-01-07"), // a clock that was wrong
        ];
        using var client = new TestPeer();
        await client.SignIn(m_server);
        using var web = new HttpClient();
        foreach (var (day, events, dates) in days)
        {
            m_clock.Now = DateTimeOffset.Parse($"{day}T20:00:00Z", CultureInfo.InvariantCulture);
            var quests = client.LoadAccount().OfType<UpdatePlayerQuestEvent>().Last().QuestInfos.Select(static q => q.QuestId);
            var record = RecordJson.Read<QuestData>(await web.GetStringAsync($"{m_server.WebApi.Address}events/client/{LONGEST_NIGHTS}.data.json"));
            // The end date itself is no longer part of the event: on 2027-01-07 the quest is gone,
            // and the record already has the dates of the next December. The day is compared with
            // itself so that a failure names its row.
            Assert.Equal((day, events, dates), (day, string.Join(' ', quests.Intersect([LONGEST_NIGHTS, 91u]).Order()), $"{record.StartDate.ToUtc():yyyy-MM-dd} {record.EndDate.ToUtc():yyyy-MM-dd}"));
        }
    }

    /// <summary>
    /// Each row has the written start and end, the present day and the dates expected. In 2029,
    /// which has no 29 February, a start on that day moves to the 28th and an end on it to 1 March.
    /// If both moved to the 28th, the event of the second row would have no day at all.
    /// </summary>
    [Theory]
    [InlineData("2028-02-29 2028-03-01", "2029-02-01", "2029-02-28 2029-03-01")]
    [InlineData("2028-02-28 2028-02-29", "2029-02-01", "2029-02-28 2029-03-01")]
    [InlineData("2028-02-29 2028-03-01", "2032-02-29", "2032-02-29 2032-03-01")]
    public void An_event_of_a_day_has_its_day_in_each_year(string written, string now, string expected)
    {
        DateTime[] dates = [.. $"{written} {now}".Split(' ').Select(static d => DateTime.Parse(d, CultureInfo.InvariantCulture))];
        var quest = new QuestData { StartDate = Write(dates[0]), EndDate = Write(dates[1]) };
        var (start, end) = EventsFolder.FindDates(quest, dates[2]);
        Assert.Equal(expected, $"{start:yyyy-MM-dd} {end:yyyy-MM-dd}");

        static Date Write(DateTime date) => new() { Year = date.Year, Month = date.Month, Day = date.Day };
    }

    [Fact]
    public void Snow_falls_as_long_as_the_longest_nights()
    {
        var quest = RecordJson.Read<QuestData>(File.ReadAllBytes(Path.Combine(m_events, "longest-nights.json")));
        // Covers a common year and a leap year. Once an event has ended, FindDates gives the next
        // one, so a start that isn't in the future means that the event is running.
        for (var day = new DateTime(2027, 1, 1); day.Year < 2029; day = day.AddDays(1))
            Assert.Equal((day, EventsFolder.FindDates(quest, day).Start <= day), (day, Feasts.Find(day) == "noel"));
    }

    /// <summary>Whoever's clock is ten years ahead for an evening plays in that year's event, and then goes on in his own one.</summary>
    [Theory]
    [InlineData(5, QuestState.Rewarded)]
    [InlineData(3, QuestState.Running)]
    public async Task An_event_that_comes_back_goes_on(int count, QuestState expected)
    {
        using var client = new TestPeer();
        await client.SignIn(m_server);
        CountForEvent(client, count);
        if (count == 5)
        {
            client.Send(new ClaimRewardForQuestCmd { QuestsUuid = { LONGEST_NIGHTS } }, PLAYERS);
            client.ReceiveUntil<UpdatePlayerQuestEvent>();
        }
        var today = m_clock.Now;
        // Counts belong to one year's event. The one of 2036 begins at 0 and is left at 2; the
        // present one still has its own count and state, the one of 2027 is untouched, and 2036 is
        // found at 2 again.
        Assert.Equal((0, QuestState.Running), FindAt(today.AddYears(10)));
        CountForEvent(client, 2);
        Assert.Equal((count, expected), FindAt(today));
        Assert.Equal((0, QuestState.Running), FindAt(today.AddYears(1)));
        Assert.Equal((2, QuestState.Running), FindAt(today.AddYears(10)));

        (int Value, QuestState State) FindAt(DateTimeOffset date)
        {
            // The clock stays at this date, so a count set after the call goes to that year's
            // event.
            m_clock.Now = date;
            return Find(client);
        }
    }

    /// <summary>Fights that count, whether he takes what he has earned at once, the months in which he comes, and what he finds in the end.</summary>
    [Theory]
    [InlineData(5, true, "6 12", 0, QuestState.Running)]
    [InlineData(5, true, "12", 0, QuestState.Running)] // away all year
    [InlineData(3, false, "6 12", 0, QuestState.Running)]
    [InlineData(3, false, "12", 0, QuestState.Running)]
    [InlineData(5, false, "6 12", 5, QuestState.Done)] // what he has earned comes first
    [InlineData(5, true, "0", 5, QuestState.Rewarded)] // a date that is corrected pays nothing twice
    [InlineData(5, true, "6 12", 0, QuestState.Running, true)]
    [InlineData(5, true, "12", 0, QuestState.Running, true)]
    [InlineData(5, true, "0", 5, QuestState.Rewarded, true)]
    public async Task An_event_that_comes_again_next_year_begins_anew(int count, bool takes, string months, int value, QuestState expected, bool isOlder = false)
    {
        using var client = new TestPeer();
        await client.SignIn(m_server);
        CountForEvent(client, count);
        if (takes)
            Take();
        // Taken before the clock can be moved below, so that the months are counted from 31
        // December 2026 in all rows.
        var first = m_clock.Now;
        if (isOlder)
        {
            if (months == "12") // he has played on until the new version came, shortly before the event
                m_clock.Now = new(2027, 12, 15, 20, 0, 0, TimeSpan.Zero);
            // Two older forms of the log: one that has counts, paid quests and a day and nothing
            // else, and one that merely lacks what is in Begun.
            await MakeOlder(log => months == "12" ? new() { Counts = { [LONGEST_NIGHTS] = count }, Paid = [LONGEST_NIGHTS], Day = m_clock.Now.UtcDateTime.Date } : log with { Begun = [] });
        }
        // Moves the start from the 20th to the 25th in the server's own record. The event is still
        // running and still the same one, so its count and payment must stand.
        if (months == "0")
            m_server.Realm.Quests.Extra.Single(static q => q.Id.Value == LONGEST_NIGHTS).StartDate.Day += 5;
        // Month 6 is a visit while the event is away, month 12 falls into the next one, on 1
        // January 2028. With "12" alone the server sees nothing of the player in between.
        foreach (string month in months.Split(' '))
        {
            m_clock.Now = first.AddMonths(int.Parse(month, CultureInfo.InvariantCulture)).AddSeconds(1); // the next day has begun
            client.LoadAccount();
        }
        Assert.Equal((value, expected), Find(client));
        // What follows is for the reward that was earned but not taken. It holds its place into
        // the next year's event, and the new count begins on the day after it is claimed.
        if (expected != QuestState.Done)
            return;
        Take();
        m_clock.Now = m_clock.Now.AddDays(1);
        Assert.Equal((0, QuestState.Running), Find(client));

        void Take()
        {
            client.Send(new ClaimRewardForQuestCmd { QuestsUuid = { LONGEST_NIGHTS } }, PLAYERS);
            client.ReceiveUntil<UpdatePlayerQuestEvent>();
        }
    }

    [Fact]
    public async Task Who_played_on_the_first_day_with_an_older_version_keeps_his_count()
    {
        m_clock.Now = new(2026, 12, 20, 20, 0, 0, TimeSpan.Zero);
        using var client = new TestPeer();
        await client.SignIn(m_server);
        CountForEvent(client, 3);
        // The log's day is the day on which the event starts, the earliest that can belong to it.
        // The 3 must therefore be taken for this year's count and not for a leftover.
        await MakeOlder(static log => log with { Begun = [] });
        m_clock.Now = m_clock.Now.AddDays(1);
        Assert.Equal((3, QuestState.Running), Find(client));
    }

    /// <summary>
    /// Reads the event from the last quest list that loading sends. Single throws if the event
    /// isn't on it, so the clock must stand at a date on which the player is shown it.
    /// </summary>
    private static (int Value, QuestState State) Find(TestPeer client)
    {
        var found = client.LoadAccount().OfType<UpdatePlayerQuestEvent>().Last().QuestInfos.Single(static q => q.QuestId == LONGEST_NIGHTS);
        return (found.Value, found.State);
    }

    /// <summary>The player's log as an older version has kept it.</summary>
    private Task MakeOlder(Func<QuestLog, QuestLog> change)
    {
        // Completes when the changed log is kept, so a caller that awaits it can move the clock at
        // once.
        var done = new TaskCompletionSource(TaskCreationOptions.RunContinuationsAsynchronously);
        m_server.Loop.Post(() =>
        {
            var account = m_server.Realm.Online.Single().Account;
            m_server.Accounts.Keep(account, change(m_server.Accounts.Recall<QuestLog>(account)));
            done.SetResult();
        });
        return done.Task;
    }

    [Fact]
    public async Task An_event_pays_after_its_end()
    {
        using var client = new TestPeer();
        await client.SignIn(m_server);
        CountForEvent(client, 5);
        // 20 January, well past the end on the 7th. A completed event stays on the list until its
        // reward is claimed.
        m_clock.Now = m_clock.Now.AddDays(20);
        Assert.Equal(QuestState.Done, FindState());
        client.Send(new ClaimRewardForQuestCmd { QuestsUuid = { LONGEST_NIGHTS } }, PLAYERS);
        Assert.Equal(2, client.ReceiveUntil<UpdatePlayerQuestEvent>().OfType<CustomisationUnlockedEvent>().Count());
        m_clock.Now = m_clock.Now.AddDays(1);
        // Paid and over, it is gone the next day. FindState gives null for a missing event, where
        // Find would throw.
        Assert.Null(FindState());

        QuestState? FindState() => client.LoadAccount().OfType<UpdatePlayerQuestEvent>().Last().QuestInfos.FirstOrDefault(q => q.QuestId == LONGEST_NIGHTS)?.State;
    }
}
