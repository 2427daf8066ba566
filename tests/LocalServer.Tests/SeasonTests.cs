using Corvane.ZEP.LocalServer;
using Corvane.ZEP.LocalServer.Fights;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using Corvane.ZEP.Quests.QuestsPublicProtocol;
using LocalServer.Tests.Fights;
using static Corvane.ZEP.Quests.QuestsPublicProtocol.UpdatePlayerQuestEvent.Types;

namespace LocalServer.Tests;

/// <summary>Each month, with the game's own records.</summary>
public sealed class SeasonTests : IDisposable
{
    private const string PLAYERS = "zep-players";

    private readonly TestClock m_clock = new() { Now = new(2026, 12, 31, 23, 59, 59, 500, TimeSpan.Zero) };
    private readonly ServerHost m_server;

    public SeasonTests() => m_server = new(new() { Cards = FightCards.ReadBeside(ShippedCardsTests.ContentFolder()), Seed = 1, Clock = m_clock });

    public void Dispose() => m_server.Dispose();

    [Fact]
    public async Task Who_is_online_hears_of_the_end_and_is_paid_once()
    {
        using var client = new TestPeer();
        await client.SignIn(m_server);
        client.LoadAccount();
        m_server.Loop.Post(() => m_server.Game.Handlers.Commands["player/seasonRank"](m_server.Realm.Online.Single(), ["12"]));
        client.Await<PlayerSeasonalRankUpdateEvent>();
        m_clock.Now = m_clock.Now.AddSeconds(1);
        var ended = client.Await<SeasonUpdatedEvent>();
        Assert.Equal((2u, 1, 6, 6), (ended.SeasonId, ended.SeasonsToReward.Single(), ended.SeasonRank.Level, ended.SeasonRank.BestLevel));

        client.Send(new ClaimRewardForSeasonCmd { SeasonId = 1 }, PLAYERS);
        var told = client.ReceiveUntil<RewardsForSeasonEvent>();
        var paid = (RewardsForSeasonEvent)told[^1];
        Assert.Equal((12u, 130), (paid.Level, paid.Reward.Zubels)); // ranks 1, 6 and 11
        Assert.Equal([2u], paid.Reward.BoosterUUID);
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
        m_clock.Now = m_clock.Now.AddMonths(3);
        Assert.Equal([1], client.LoadAccount().OfType<PlayerAccountLoadedEvent>().Single().SeasonsToReward);
    }

    /// <summary>A date that was wrong for one evening costs neither rank nor cup, whether the reward was taken that evening or not.</summary>
    [Theory]
    [InlineData(0, false)]
    [InlineData(0, true)]
    [InlineData(2, true)]
    public async Task An_evening_in_another_year_ends_nothing(int daysLater, bool isPaid)
    {
        m_clock.Now = new(2026, 12, 30, 20, 0, 0, TimeSpan.Zero);
        using var client = new TestPeer();
        await client.SignIn(m_server);
        client.LoadAccount();
        m_server.Loop.Post(() => m_server.Game.Handlers.Commands["player/seasonRank"](m_server.Realm.Online.Single(), ["20"]));
        client.Await<PlayerSeasonalRankUpdateEvent>();
        var cup = client.LoadAccount().OfType<TournamentsInfoEvent>().Last().Tournaments.Single();
        var today = m_clock.Now;

        m_clock.Now = today.AddYears(10);
        Assert.Equal((10, 1), Look());
        if (isPaid)
        {
            client.Send(new ClaimRewardForSeasonCmd { SeasonId = 1 }, PLAYERS);
            client.ReceiveUntil<RewardsForSeasonEvent>();
        }

        m_clock.Now = today.AddDays(daysLater);
        Assert.Equal(daysLater == 0 ? (20, 0) : (10, 0), Look()); // the season has ended by then, and is paid
        if (daysLater == 0)
            Assert.Equal(cup, client.LoadAccount().OfType<TournamentsInfoEvent>().Last().Tournaments.Single());
        m_clock.Now = today.AddDays(3);
        Assert.Equal((10, isPaid ? 0 : 1), Look());

        (int Rank, int ToReward) Look()
        {
            var account = client.LoadAccount().OfType<PlayerAccountLoadedEvent>().Single();
            return (account.SeasonRank.Level, account.SeasonsToReward.Count);
        }
    }

    /// <summary>A computer that has forgotten the date begins far back.</summary>
    [Fact]
    public async Task A_date_in_the_past_changes_nothing()
    {
        using var client = new TestPeer();
        await client.SignIn(m_server);
        client.LoadAccount();
        var today = m_clock.Now = m_clock.Now.AddMonths(2);
        client.LoadAccount();
        m_server.Loop.Post(() => m_server.Game.Handlers.Commands["player/seasonRank"](m_server.Realm.Online.Single(), ["9"]));
        client.Await<PlayerSeasonalRankUpdateEvent>();
        foreach (var date in new[] { new DateTimeOffset(2015, 1, 1, 0, 0, 0, TimeSpan.Zero), today })
        {
            m_clock.Now = date;
            Assert.Equal(9, client.LoadAccount().OfType<PlayerAccountLoadedEvent>().Single().SeasonRank.Level);
        }
    }

    [Fact]
    public async Task An_event_pays_after_its_end()
    {
        const uint LONGEST_NIGHTS = 15;
        using var client = new TestPeer();
        await client.SignIn(m_server);
        client.LoadAccount();
        m_server.Loop.Post(() => m_server.Game.Handlers.Commands["quest/setValue"](m_server.Realm.Online.Single(), [$"{LONGEST_NIGHTS}", "5"]));
        client.Await<UpdatePlayerQuestEvent>();
        m_clock.Now = m_clock.Now.AddDays(20);
        Assert.Equal(QuestState.Done, FindState());
        client.Send(new ClaimRewardForQuestCmd { QuestsUuid = { LONGEST_NIGHTS } }, PLAYERS);
        Assert.Equal(2, client.ReceiveUntil<UpdatePlayerQuestEvent>().OfType<CustomisationUnlockedEvent>().Count());
        m_clock.Now = m_clock.Now.AddDays(1);
        Assert.Null(FindState());

        QuestState? FindState() => client.LoadAccount().OfType<UpdatePlayerQuestEvent>().Last().QuestInfos.FirstOrDefault(q => q.QuestId == LONGEST_NIGHTS)?.State;
    }
}
