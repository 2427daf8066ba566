/*
 * Runs a whole server in the test process and plays the weekly cup against it through a test
 * client, with a clock that each test moves by hand. Server and test share that clock, so setting
 * m_clock.Now is all it takes to reach the weekend, the next week or a wrong year. A test signs in
 * first and sets a season rank by Command, because without a rank there is no cup to load. Load
 * then fetches the cup as it stands at the new date, Ask lists its players, Bring and Save hand in
 * decks, and Dare expects a refused challenge.
 */
using System.Globalization;
using com.corvane.zep.data;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Games.CommonMessages;
using Corvane.ZEP.Games.GamesCreationPublicProtocol;
using Corvane.ZEP.Games.GamesPlayingPublicProtocol;
using Corvane.ZEP.Games.GamesPublicProtocol;
using Corvane.ZEP.LocalServer;
using Corvane.ZEP.LocalServer.Fights;
using Corvane.ZEP.LocalServer.Services;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using Corvane.ZEP.Quests.QuestsPublicProtocol;
using Corvane.ZEP.Values;
using LocalServer.Tests.Fights;
using static Corvane.ZEP.Games.GamesCreationPublicProtocol.FriendlyGameCreationAbortedEvent.Types;

namespace LocalServer.Tests;

/// <summary>The cup of a week, by the calendar.</summary>
public sealed class CupTests : IDisposable
{
    private const string PLAYERS = "zep-players", FRIENDS = "zep-friendly-games", GAMES = "zep-games";
    private const uint OPEN = 0, UNDER_WAY = 1;
    /// <summary>
    /// Values of ParticipantInfo.Status. The winner of all three fights stays IN_PLAY, so this one
    /// doesn't prove that a fight is still to come.
    /// </summary>
    private const uint REGISTERED = 0, READY = 1, IN_PLAY = 2, ELIMINATED = 3;

    /// <summary>
    /// A Monday, so AddDays(5) is Saturday, when the fights begin, AddDays(6) is Sunday, and
    /// AddDays(7) is already the next cup's week.
    /// </summary>
    private static readonly DateTimeOffset s_monday = new(2026, 12, 14, 9, 0, 0, TimeSpan.Zero);

    private readonly TestClock m_clock = new() { Now = s_monday };
    private readonly ServerHost m_server;
    private readonly TestPeer m_client = new();

    /// <summary>
    /// The clock has to be the same object that the tests move. The fixed seed keeps chance the
    /// same from run to run.
    /// </summary>
    public CupTests() => m_server = new(new() { Cards = FightCards.ReadBeside(ShippedCardsTests.ContentFolder()), Seed = 1, Clock = m_clock });

    public void Dispose()
    {
        m_client.Dispose();
        m_server.Dispose();
    }

    [Fact]
    public async Task A_week_from_the_list_to_the_prize()
    {
        await m_client.SignIn(m_server);
        // Before the rank is set there must be no cup; this shows that the rank below is what
        // brings it.
        Assert.Empty(m_client.LoadAccount().OfType<TournamentsInfoEvent>());
        Command("player/seasonRank", "10");
        var cup = Load();
        Assert.Equal((OPEN, 0), (cup.Status!.Value, cup.Decks.Count));
        var players = Ask(cup);
        Assert.Equal((8, REGISTERED), (players.Count, players[0].Status));
        Assert.All(players.Skip(1), p => Assert.Equal(READY, p.Status));
        // While the cup is open even a player who is READY can't be challenged.
        Assert.Equal(Reason.OpponentNotInTournament, Dare(cup, players[1].Nickname));

        var deck = Bring(cup);
        Assert.Equal(READY, Ask(cup)[0].Status);
        m_clock.Now = s_monday.AddDays(5);
        cup = Load();
        Assert.Equal((UNDER_WAY, deck), (cup.Status!.Value, cup.Decks.Single()));
        players = Ask(cup);
        // On Saturday the first two of the list are paired, so players[1] is the opponent here and
        // a challenge to players[2] is refused.
        Assert.Equal([players[0], players[1]], players.Where(p => p.Status == IN_PLAY));
        Assert.Equal(Reason.OpponentNotInTournament, Dare(cup, players[2].Nickname));

        // Whoever fights brings no other decks, and only what he has brought is good.
        Assert.False(Save(cup, Guid.NewGuid().ToUuid()).Success);
        m_client.Send(new RemoveDeckCmd { Uuid = deck }, PLAYERS);
        Assert.False(m_client.Await<RemoveDeckEvent>().Success);
        m_client.Send(new CreateFriendlyGameCmd { FriendName = players[1].Nickname, TournamentId = cup.TournamentId }, FRIENDS);
        Assert.Equal(cup.TournamentId, m_client.Await<GetFriendlyDeckEvent>().TournamentId);
        // The preset holds the same cards as the deck brought, but under another id. The refusal
        // shows that the id counts and not the cards.
        m_client.Send(new FriendlyDeckUsedCmd { FriendNickname = players[1].Nickname, TournamentId = cup.TournamentId, DeckId = Preset.Id.Value.ToUuid() }, FRIENDS);
        Assert.Equal(GameCreationStatusEvent.Types.CreationStatus.Error, m_client.Await<GameCreationStatusEvent>().Status);
        m_client.Send(new FriendlyDeckUsedCmd { FriendNickname = players[1].Nickname, TournamentId = cup.TournamentId, DeckId = deck }, FRIENDS);
        m_client.Await<GameStartedEvent>();

        // The week ends while they fight: the fight still counts.
        m_clock.Now = s_monday.AddDays(7);
        // A cup with a running fight is still the one loaded, although its week is over; the next
        // one comes only after the resignation below.
        Assert.Equal(cup.TournamentId, Load().TournamentId);
        m_client.Send(new ResignCmd(), GAMES);
        m_client.Await<GameFinishedEvent>();
        Assert.True(m_server.Accounts.Recall<OpenFight>(m_server.Accounts.Find(1)!).IsLost); // whoever quits now reads so when he is back
        // One load tells of the old cup's end, the new cup and the prize, so all three are read
        // from the same list.
        var told = m_client.LoadAccount();
        Assert.Equal([2u, 3u], told.OfType<TournamentStatusChangedEvent>().Select(t => t.Tournament.Status!.Value));
        Assert.NotEqual(cup.TournamentId, told.OfType<TournamentsInfoEvent>().Last().Tournaments.Single().TournamentId);
        var prize = told.OfType<UpdatePlayerQuestEvent>().Last().QuestInfos.Single(q => q.QuestId is >= 71 and <= 74);
        // He resigned in his first fight, so this is the prize for no wins, as in the first case
        // of Prizes_follow_the_wins.
        Assert.Equal((71u, UpdatePlayerQuestEvent.Types.QuestState.Done), (prize.QuestId, prize.State));
        m_client.Send(new ClaimRewardForQuestCmd { QuestsUuid = { 71 } }, PLAYERS);
        Assert.Equal(30, m_client.Await<UpdatePlayerQuestEvent>().QuestInfos.Single().Reward.Zubels);
    }

    [Fact]
    public async Task Who_comes_on_Sunday_still_brings_a_deck()
    {
        await m_client.SignIn(m_server);
        m_client.LoadAccount();
        m_clock.Now = s_monday.AddDays(6);
        // The rank comes only on Sunday, so this cup is under way from the first time he sees it.
        Command("player/seasonRank", "20");
        var cup = Load();
        Assert.Equal((UNDER_WAY, REGISTERED), (cup.Status!.Value, Ask(cup)[0].Status));
        Assert.Equal(Reason.OpponentNotInTournament, Dare(cup, Ask(cup)[1].Nickname));
        Bring(cup);
        // There is no stop at READY as there is during the week: with the fights already on, the
        // deck puts him straight into play.
        Assert.Equal(IN_PLAY, Ask(cup)[0].Status);
    }

    [Fact]
    public async Task The_cup_ends_while_the_player_chooses_a_deck()
    {
        await m_client.SignIn(m_server);
        m_client.LoadAccount();
        Command("player/seasonRank", "20");
        m_clock.Now = s_monday.AddDays(5);
        var cup = Load();
        var deck = Bring(cup);
        var rival = Ask(cup)[1].Nickname;
        m_client.Send(new CreateFriendlyGameCmd { FriendName = rival, TournamentId = cup.TournamentId }, FRIENDS);
        m_client.Await<GetFriendlyDeckEvent>();
        m_clock.Now = s_monday.AddDays(7);
        // Makes the server see the new week between the question for a deck and the answer. No
        // fight has started yet, so nothing holds the old cup open, unlike in
        // A_week_from_the_list_to_the_prize.
        Load();
        m_client.Send(new FriendlyDeckUsedCmd { FriendNickname = rival, TournamentId = cup.TournamentId, DeckId = deck }, FRIENDS);
        Assert.Equal(Reason.OpponentNotInTournament, m_client.Await<FriendlyGameCreationAbortedEvent>().Reason);
    }

    [Theory]
    [InlineData(0, 71)]
    [InlineData(1, 72)]
    [InlineData(2, 73)]
    [InlineData(3, 74)]
    public async Task Prizes_follow_the_wins(int wins, uint prize)
    {
        await m_client.SignIn(m_server);
        m_client.LoadAccount();
        Command("player/seasonRank", "15");
        var cup = Load();
        Bring(cup);
        m_clock.Now = s_monday.AddDays(5);
        Load();
        for (int i = 0; i < wins; i++)
            Command("tournament/fight", "won");
        // Three wins are the whole cup for eight players, so only with fewer is there a fight left
        // to lose.
        if (wins < 3)
            Command("tournament/fight", "lost");
        var players = Ask(cup);
        Assert.Equal(wins == 3 ? IN_PLAY : ELIMINATED, players[0].Status);
        // Of eight players 4 go out in the first round, 2 in the second and 1 in the last. With
        // one win and one loss that makes 4 + 2 = 6; whoever loses the last fight or wins it sees
        // 7.
        Assert.Equal(new[] { 4, 6, 7, 7 }[wins], players.Count(p => p.Status == ELIMINATED));
        Assert.DoesNotContain(players.Skip(1), p => p.Status == IN_PLAY);
        Assert.False(Save(cup, Guid.NewGuid().ToUuid()).Success); // decks rest, also the winner's
        m_clock.Now = s_monday.AddDays(30);
        Assert.Contains(m_client.LoadAccount().OfType<UpdatePlayerQuestEvent>().Last().QuestInfos, q => q.QuestId == prize);
    }

    [Fact]
    public async Task A_cup_outlasts_an_evening_with_a_wrong_date_and_pays_once()
    {
        await m_client.SignIn(m_server);
        m_client.LoadAccount();
        Command("player/seasonRank", "15");
        var cup = Load();
        Bring(cup);
        m_clock.Now = s_monday.AddDays(5);
        Load();
        Command("tournament/fight", "won");
        // Loading at the far date ends the cup with one win, and coming back must find it under
        // way again.
        m_clock.Now = s_monday.AddYears(10);
        Assert.NotEqual(cup.TournamentId, Load().TournamentId);

        m_clock.Now = s_monday.AddDays(6);
        Assert.Equal((cup.TournamentId, UNDER_WAY), (Load().TournamentId, Load().Status!.Value));
        Command("tournament/fight", "won");
        m_clock.Now = s_monday.AddDays(30);
        // 72 is the prize for one win, as it stood when the date jumped. The second win after the
        // return must add neither a 73 nor another 72.
        Assert.Equal([72u], m_client.LoadAccount().OfType<UpdatePlayerQuestEvent>().Last().QuestInfos.Select(static q => q.QuestId).Where(static q => q is >= 71 and <= 74));
    }

    /// <summary>Two decks a week, copied by their codes, would leave no room for others before the spring.</summary>
    [Fact]
    public async Task Copies_go_with_their_cup()
    {
        await m_client.SignIn(m_server);
        m_client.LoadAccount();
        Command("player/seasonRank", "30");
        var cup = Load();
        // One card fewer than in the starter deck; then this one's copy, and one that is built for the cup.
        List<Uuid> stay = [Save(null, Guid.NewGuid().ToUuid(), without: 1).Deck.Uuid, Save(cup, Guid.NewGuid().ToUuid(), without: 2).Deck.Uuid];
        for (int week = 0; week < 52; week++)
        {
            m_clock.Now = s_monday.AddDays(7 * week);
            // Set anew each week, since a rank doesn't last through the months;
            // A_cup_is_found_again_from_where_there_was_none relies on that.
            Command("player/seasonRank", "30");
            cup = Load();
            // This one copies the starter deck and the next one the first deck in stay. Over 52
            // weeks that makes 104 copies, and each save must still succeed.
            Assert.True(Save(cup, Guid.NewGuid().ToUuid()).Success);
            Assert.True(Save(cup, Guid.NewGuid().ToUuid(), without: 1).Success);
            m_clock.Now = s_monday.AddDays(7 * week + 5);
            Assert.Equal(IN_PLAY, Ask(Load())[0].Status);
            Command("tournament/fight", "lost");
        }
        m_clock.Now = s_monday.AddDays(7 * 52);
        var told = m_client.LoadAccount();
        // Only the two copies of the last week are left to go; those of earlier weeks went with
        // their own cups.
        Assert.Equal(2, told.OfType<RemoveDeckEvent>().Count(static e => e.Success));
        Assert.Equal(stay, m_client.LoadAccount().OfType<PlayerAccountLoadedEvent>().Single().Decks.Select(static d => d.Uuid));

        // For a while the date is wrong. Others may come in the place of the four that are gone.
        cup = Load();
        for (int i = 0; i < 4; i++)
            Bring(cup);
        m_clock.Now = s_monday.AddDays(7 * 60);
        m_client.LoadAccount();
        m_clock.Now = s_monday.AddDays(7 * 52);
        // Bring asserts success, so a fifth deck for this cup must be accepted after the jump to
        // week 60 and back.
        Bring(Load());
    }

    /// <summary>In a week in which clocks change, with a cup that was kept when weeks were those of UTC.</summary>
    [Theory]
    [InlineData("UTC")]
    [InlineData("America/Los_Angeles")]
    [InlineData("Asia/Kolkata")]
    [InlineData("Pacific/Kiritimati")]
    public async Task The_weekend_is_that_of_the_players_home(string home)
    {
        m_clock.Zone = TimeZoneInfo.FindSystemTimeZoneById(home);
        m_clock.Now = At(10, "12:00");
        await m_client.SignIn(m_server);
        m_client.LoadAccount();
        Command("player/seasonRank", "10");
        var id = Load().TournamentId;
        var (store, player) = (m_server.Realm.Store, m_server.Accounts.Find(1)!);
        // Puts midnight UTC of that Monday into the kept log, whatever the zone. The cup must
        // still be recognised by its id and follow local time from here on.
        store.Keep(player, store.Recall<CupLog>(player) with { Week = new(2027, 3, 8, 0, 0, 0, DateTimeKind.Utc) });
        foreach (var (day, time, status) in new[] { (8, "00:00", OPEN), (12, "23:59", OPEN), (13, "00:00", UNDER_WAY), (14, "23:59", UNDER_WAY) })
        {
            m_clock.Now = At(day, time);
            var cup = Load();
            // The day stands on both sides only so that a failure names it. The start must be
            // Saturday 00:00 at home, also when read on other days.
            Assert.Equal((day, id, status, At(13, "00:00").ToUnixTimeMilliseconds()), (day, cup.TournamentId, cup.Status!.Value, (long)cup.StartDate!.Value));
        }
        m_clock.Now = At(15, "00:00");
        Assert.NotEqual(id, Load().TournamentId);

        DateTimeOffset At(int day, string time)
        {
            var local = new DateTime(2027, 3, day) + TimeSpan.Parse(time, CultureInfo.InvariantCulture);
            // The offset is taken for that very moment, as it changes within the week: in Los
            // Angeles the 13th at 00:00 is 08:00 UTC, but the 14th at 23:59 is 06:59 UTC on the
            // 15th.
            return new DateTimeOffset(local, m_clock.Zone.GetUtcOffset(local)).ToUniversalTime();
        }
    }

    /// <summary>At the wrong date he isn't good enough for a cup.</summary>
    [Fact]
    public async Task A_cup_is_found_again_from_where_there_was_none()
    {
        await m_client.SignIn(m_server);
        m_client.LoadAccount();
        Command("player/seasonRank", "10");
        var cup = Load();
        // Each month is loaded in turn, so that the server goes through every change on the way
        // instead of one leap.
        foreach (int months in new[] { 1, 2, 3 })
        {
            m_clock.Now = s_monday.AddMonths(months);
            m_client.LoadAccount();
        }
        Assert.Empty(m_client.LoadAccount().OfType<TournamentsInfoEvent>());
        m_clock.Now = s_monday.AddDays(1);
        Assert.Equal(cup.TournamentId, Load().TournamentId);
    }

    private DeckPresetData Preset => m_server.Realm.Cards.PresetDecks[0];

    /// <summary>
    /// Runs a server command on the server's own loop and waits until it is done, so that the next
    /// line of a test sees its effect. It needs exactly one player online. A handler that throws
    /// never sets the result, and the assertion fails after ten seconds.
    /// </summary>
    private void Command(string name, params string[] args)
    {
        var done = new TaskCompletionSource();
        m_server.Loop.Post(() =>
        {
            m_server.Game.Handlers.Commands[name](m_server.Realm.Online.Single(), args);
            done.SetResult();
        });
        Assert.True(done.Task.Wait(TimeSpan.FromSeconds(10)));
    }

    /// <summary>
    /// Loads the whole account again and takes the last list of cups in the answer, since one load
    /// may tell of more than one. It throws when there is no cup, so tests that expect none look at
    /// the events themselves.
    /// </summary>
    private TournamentInfo Load() => m_client.LoadAccount().OfType<TournamentsInfoEvent>().Last().Tournaments.Single();

    /// <summary>
    /// The player himself comes first in the list, and his first opponent second.
    /// </summary>
    private IReadOnlyList<ParticipantInfo> Ask(TournamentInfo cup)
    {
        m_client.Send(new ParticipantListCmd { TournamentId = cup.TournamentId }, PLAYERS);
        return m_client.Await<ParticipantListEvent>().Participants;
    }

    /// <summary>
    /// Fit only for challenges that must be refused: it waits for the refusal, which doesn't come
    /// when the server asks for a deck instead.
    /// </summary>
    private Reason Dare(TournamentInfo cup, NicknameWithTag name)
    {
        m_client.Send(new CreateFriendlyGameCmd { FriendName = name, TournamentId = cup.TournamentId }, FRIENDS);
        return m_client.Await<FriendlyGameCreationAbortedEvent>().Reason;
    }

    private Uuid Bring(TournamentInfo cup)
    {
        var deck = Guid.NewGuid().ToUuid();
        Assert.True(Save(cup, deck).Success);
        return deck;
    }

    /// <summary>
    /// Saves the preset's cards under the given id, leaving out the first few so that the deck is
    /// no copy of the starter deck. Without a cup it is an ordinary deck. Success isn't checked
    /// here, because some tests expect a refusal.
    /// </summary>
    private SaveDeckEvent Save(TournamentInfo? cup, Uuid deck, int without = 0)
    {
        m_client.Send(new SaveDeckCmd
        {
            DeckId = deck, GodId = (int)Preset.God, Name = "Tide", Cards = { Preset.TradingCardIds.Skip(without).Select(c => c.Value) }, TournamentId = cup?.TournamentId,
        }, PLAYERS);
        return m_client.Await<SaveDeckEvent>();
    }
}
