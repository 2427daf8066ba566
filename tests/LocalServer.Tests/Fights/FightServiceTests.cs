/*
 * Drives the fight service by commands and by a clock of its own, and checks what each player is
 * told. The test class is the service's host: it keeps the messages for each player, provides the
 * entrants and notes the outcomes. Time stands still until a test moves it and calls Update, so
 * limits can be checked to the second. Told gives the names of the messages since its last call
 * and forgets them, so the order of its calls decides what each expectation covers. Begin and Meet
 * bring a fight to a common starting point.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Games.GamesCreationPublicProtocol;
using Corvane.ZEP.Games.GamesInitPublicProtocol;
using Corvane.ZEP.Games.GamesPlayingPublicProtocol;
using Corvane.ZEP.Games.GamesPublicProtocol;
using Corvane.ZEP.LocalServer.Fights;
using Corvane.ZEP.Values;
using Google.Protobuf;
using static Corvane.ZEP.Games.GamesInitPublicProtocol.PlayerReadyCmd.Types;
using static Corvane.ZEP.Games.GamesPublicProtocol.GameFinishedEvent.Types;
using LocationType = Corvane.ZEP.Games.Common.Location.Types.LocationType;

namespace LocalServer.Tests.Fights;

/// <summary>
/// xUnit makes a new instance for each test case, so clock, messages and outcomes start afresh.
/// </summary>
public class FightServiceTests : IFightHost
{
    /// <summary>
    /// There are lists for these two names; a message to another name throws and fails the test.
    /// </summary>
    private readonly Dictionary<string, List<IMessage>> m_told = new() { ["Ann"] = [], ["Bob"] = [] };
    private readonly Dictionary<string, FightOutcome> m_outcomes = [];
    private readonly FightService m_service;
    private readonly CardBox m_box = new();
    /// <summary>
    /// The service reads this through the lambda given to its constructor, so a change counts from
    /// its next look at the clock.
    /// </summary>
    private TimeSpan m_now;

    public FightServiceTests()
    {
        m_box.AddSummon(1, cost: 1, attack: 1, life: 2, movement: 4);
        // This deck is Skarn's while FindEntrant hands out Grask's, so the board names tell the
        // computer from the player.
        m_box.Records.DeckPresets.Add(Guid.Empty, new DeckPresetData(Guid.Empty, "First", God.Skarn, true, true)
        {
            TradingCardIds = [.. Enumerable.Repeat((TradingCardId)1, 45)],
        });
        // The tests rely on the order of the players: Ann is number 0 and has the first turn, Bob
        // is number 1.
        m_service = new(m_box.Cards, this, () => m_now, seed: 1, new() { PlayersInOrder = true });
    }

    void IFightHost.Send(string player, IMessage message) => m_told[player].Add(message);

    /// <summary>
    /// A request without a deck finds no entrant, which the service answers with an error. Any
    /// other id gives the same deck.
    /// </summary>
    FightEntrant? IFightHost.FindEntrant(string player, CreateGameCmd request)
        => request.DeckId == null ? null : new(player, new(), God.Grask, "Grask", [.. Enumerable.Repeat((TradingCardId)1, 45)]);

    IReadOnlyList<(ResultHandlerType, IMessage)> IFightHost.Finish(string player, FightOutcome outcome)
    {
        // Add throws for a name that is there already, so an outcome reported twice would not go
        // unnoticed.
        m_outcomes.Add(player, outcome);
        // The message is a mere marker: tests look for it behind GameFinishedEvent to see that the
        // results were passed on.
        return [(ResultHandlerType.Rank, new WarnEndOfTurnEvent())];
    }

    [Fact]
    public void Players_who_look_for_the_same_fight_meet()
    {
        Ask("Ann", GameType.RandomRanked);
        // The second request gets an error, but the first one stays valid: Ann still meets Bob
        // below.
        Ask("Ann", GameType.RandomRanked);
        // Another type of fight doesn't match Ann's, so Bob has to cancel before he can ask for
        // hers.
        Ask("Bob", GameType.RandomUnranked);
        m_service.Receive("Bob", new CancelGameCreationCmd());
        Ask("Bob", GameType.RandomRanked);
        Assert.Equal(["SearchingOpponent", "Error 387df2f7-cd74-4354-89aa-46d7e12e5526", "Created", "GameStartedEvent"], Told("Ann"));
        Assert.Equal(["SearchingOpponent", "Cancelled", "SearchingOpponent", "Created", "GameStartedEvent"], Told("Bob"));
    }

    [Fact]
    public void Who_looks_no_longer_meets_nobody()
    {
        Ask("Ann", GameType.RandomRanked);
        Ask("Bob", GameType.RandomUnranked);
        // Hosts may make the key anew each time.
        m_service.Receive(new string("Ann".AsSpan()), new CancelGameCreationCmd());
        m_service.Leave(new string("Bob".AsSpan()));
        // Far more than the five seconds after which a lone seeker of a ranked fight meets the
        // computer, so a forgotten request would show.
        m_now += TimeSpan.FromMinutes(1);
        m_service.Update();
        Assert.Equal(["SearchingOpponent", "Cancelled"], Told("Ann"));
        Assert.Equal(["SearchingOpponent"], Told("Bob"));
    }

    [Fact]
    public void Who_finds_nobody_meets_the_computer()
    {
        m_service.Receive("Ann", new CreateGameCmd { Type = GameType.RandomRanked });
        Ask("Ann", GameType.RandomRanked);
        // The computer steps in after five seconds: nothing yet at four, the fight at five.
        Wait(4);
        Assert.Equal(["Error 95bb25a3-035c-4f84-9d9d-083f73b5906b", "SearchingOpponent"], Told("Ann"));
        Wait(1);
        // He isn't hidden: his name says what he is, and he can be made a friend.
        var start = m_told["Ann"].OfType<GameStartedEvent>().Single();
        Assert.Equal(GameType.RandomRanked, start.GameType);
        Assert.Equal(("Embers", "Grask", "Skarn"), (start.BackgroundName, start.Players[0].BoardName, start.Players[1].BoardName));
        Assert.Equal(["Created", "GameStartedEvent"], Told("Ann"));
        Assert.True(m_service.IsFighting("Ann"));
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Who_comes_back_to_the_mulligan_hears_of_it_when_he_is_ready(bool getsReady)
    {
        Meet();
        // Receive changes the lists, not the dictionary, so going through its keys meanwhile is
        // allowed.
        foreach (string player in m_told.Keys)
        {
            m_service.Receive(player, new PlayerReadyCmd { Phase = PhaseDone.Loading });
            m_service.Receive(player, new PlayerReadyCmd { Phase = PhaseDone.Playground });
        }
        m_service.Leave("Bob");
        Told("Bob");
        m_service.Receive("Bob", new RecoInMatchCmd());
        m_service.Receive("Bob", new GetReconnectionStateInfoCmd());
        // Ann's choice comes while Bob still loads. He must hear nothing of it yet, only the two
        // answers to his return.
        m_service.Receive("Ann", new MulliganChoiceCmd());
        Assert.Equal(["ReconnectionGlobalInfoEvent", "ReconnectionStateInfoEvent"], Told("Bob"));
        if (getsReady)
            m_service.Receive("Bob", new PlayerReadyCmd { Phase = PhaseDone.Playground });
        else
            Wait(60);
        // This has to look before Told, which empties the list.
        Assert.Single(m_told["Bob"].OfType<MulliganDoneEvent>().Single().AdditionalCards);
        Assert.Equal(["MulliganDoneByOpponentEvent", "MulliganDoneEvent", "OvrinPlacementEvent"], Told("Bob")[..3]);
    }

    /// <summary>He may have sent something before the end reached him, which it then never did.</summary>
    [Fact]
    public void Who_loses_his_link_at_the_end_hears_of_it_later()
    {
        Meet();
        m_service.Receive("Bob", new ResignCmd());
        m_service.Receive("Ann", new EndOfTurnCmd());
        m_service.Leave("Ann");
        // The fight is over, but its end still waits for Ann, and that counts as fighting.
        Assert.True(m_service.IsFighting("Ann"));
        // By now the end is no longer kept for somebody who loses his link, so Bob's leaving
        // brings nothing back.
        Wait(120);
        m_service.Leave("Bob");
        Assert.False(m_service.IsFighting("Bob"));
    }

    [Fact]
    public void Short_loss_of_the_link_in_the_first_turn_repeats_only_that()
    {
        Ask("Ann", GameType.VersusIa);
        Ready(PhaseDone.Loading, PhaseDone.Playground);
        m_service.Receive("Ann", new MulliganChoiceCmd());
        Ready(PhaseDone.Mulligan);
        m_service.Leave("Ann");
        // Forgets all up to here, so that the next expectation shows what the return alone
        // repeats.
        Told("Ann");
        m_service.Receive("Ann", new RecoInMatchSoftCmd { LastEventRecieved = -1 });
        Assert.Equal(["StartOfTurnEvent", "GameEventsEvent"], Told("Ann"));
    }

    [Fact]
    public void Time_goes_on_without_a_players_choice()
    {
        Ask("Ann", GameType.DebugVsAi);
        Ready(PhaseDone.Loading, PhaseDone.Playground);
        Told("Ann");
        // The warning has come by 35 seconds, and by 45 the mulligan is over without her choice.
        Wait(35);
        Assert.Equal(["MulliganWarnEndEvent"], Told("Ann"));
        Wait(10);
        Assert.Equal(["MulliganDoneEvent", "OvrinPlacementEvent"], Told("Ann"));
        // No word from the client either: the fight goes on without it.
        Wait(60);
        Assert.Equal(["StartOfTurnEvent", "GameEventsEvent"], Told("Ann"));
        // Counted from the start of the turn: the time left is told by 30 seconds, the warning
        // comes by 50 and the end by 60.
        Wait(30);
        Assert.Equal(["TimeLeftChangedEvent"], Told("Ann"));
        Wait(20);
        Assert.Equal(["WarnEndOfTurnEvent"], Told("Ann"));
        Wait(10);
        Assert.True(m_told["Ann"].OfType<EndOfTurnEvent>().Single().OutOfTime);
        Assert.Equal(["EndOfTurnEvent", "GameEventsEvent"], Told("Ann"));
        // Now the computer has its turn, and thinks before each play.
        Ready(PhaseDone.SummoningsMovement);
        Assert.Equal(["StartOfTurnEvent", "GameEventsEvent"], Told("Ann"));
        // Wait takes whole seconds only, so the clock is moved by hand here.
        m_now += TimeSpan.FromSeconds(1.5);
        m_service.Update();
        Assert.Equal(["GameEventsEvent"], Told("Ann"));
    }

    [Theory]
    [InlineData(GameType.VersusIa, 300)]
    [InlineData(GameType.UnlockSkarn, 300)]
    [InlineData(GameType.DungeonRoom, 60)]
    public void Training_leaves_time_to_read(GameType type, int seconds)
    {
        Begin(type);
        // One second short of the limit, and the next one reaches it: 299 and 300, or 59 and 60.
        // Begin itself takes no time.
        Wait(seconds - 1);
        Assert.Empty(m_told["Ann"].OfType<EndOfTurnEvent>());
        Wait(1);
        Assert.True(m_told["Ann"].OfType<EndOfTurnEvent>().Single().OutOfTime);
    }

    /// <summary>The card is shown for a second, the summon for half of one.</summary>
    [Fact]
    public void What_a_play_shows_takes_none_of_the_players_time()
    {
        Begin(GameType.DebugVsAi);
        Wait(40);
        m_told["Ann"].Clear();
        // The command wants the number of the card in this fight, not the id of its printing,
        // which is the same for the whole deck.
        int card = m_service.FindRoom("Ann")!.Fight.Players[0].Hand[0].Number;
        m_service.Receive("Ann", new PlayCardCmd { CardId = card, Location = new() { LocType = LocationType.Cell, Cell = new() { X = 1, Y = 2 } } });
        // After 40 of 60 seconds 20 are left. The second and a half for the show makes 21.5, told
        // as 21.
        Assert.Equal(21, m_told["Ann"].OfType<TimeLeftChangedEvent>().Single().TimeLeft);
        // Half a second remains after this, so the warning is there but not the end, which comes
        // with the next second.
        Wait(21);
        Assert.Equal(["PlayCardSuccessEvent", "GameEventsEvent", "TimeLeftChangedEvent", "WarnEndOfTurnEvent"], Told("Ann"));
        Wait(1);
        Assert.Equal("EndOfTurnEvent", Told("Ann")[0]);
    }

    [Fact]
    public void Client_that_never_loads_ends_the_fight_for_both()
    {
        Meet();
        m_service.Receive("Ann", new PlayerReadyCmd { Phase = PhaseDone.Loading });
        // Bob has not reported that he loaded, and after a minute the fight is cancelled for Ann,
        // too, though she was ready.
        Wait(60);
        Assert.All(m_told.Values, told => Assert.Equal(Result.Cancelled, told.OfType<GameFinishedEvent>().Single().Result));
        Assert.False(m_service.IsFighting("Ann"));
    }

    [Fact]
    public void The_computer_waits_until_a_slow_client_has_loaded()
    {
        Ask("Ann", GameType.VersusIa);
        // Ten times the minute that cancels a fight between two players.
        Wait(600);
        Told("Ann");
        m_service.Receive("Ann", new PlayerReadyCmd { Phase = PhaseDone.Loading });
        Assert.Equal("MulliganStartEvent", Told("Ann")[0]);
    }

    [Fact]
    public void Who_is_back_is_not_absent_while_he_loads()
    {
        Begin(GameType.DebugVsAi);
        m_service.Leave("Ann");
        Wait(100);
        m_service.Receive("Ann", new RecoInMatchCmd());
        // She has been back for these seconds though she hasn't finished loading. Counted on from
        // her leaving they would make 200, more than the 120 that lose a fight.
        Wait(100);
        Assert.Empty(m_outcomes);
        // The absence is counted from zero again: 119 seconds are still allowed, 120 are not.
        m_service.Leave("Ann");
        Wait(119);
        Assert.Empty(m_outcomes);
        Wait(1);
        Assert.Equal(Reason.PlayerDisconnected, m_outcomes["Ann"].Reason);
    }

    [Fact]
    public void Who_loads_a_fight_again_that_is_cancelled_meanwhile_hears_of_it()
    {
        Meet();
        m_service.Leave("Bob");
        m_service.Receive("Bob", new RecoInMatchCmd());
        // Nobody has reported that he loaded, so the fight is cancelled while Bob is on his way
        // back.
        Wait(60);
        Told("Bob");
        // The end follows the state he asks for, and once he has it he is free.
        m_service.Receive("Bob", new GetReconnectionStateInfoCmd());
        Assert.Equal(["ReconnectionStateInfoEvent", "GameFinishedEvent"], Told("Bob")[..2]);
        Assert.False(m_service.IsFighting("Bob"));
    }

    [Fact]
    public void Giving_up_ends_the_fight_with_its_results()
    {
        Meet();
        m_service.Receive("Bob", new ResignCmd());
        var end = m_told["Ann"].OfType<GameFinishedEvent>().Single();
        Assert.Equal((Result.WinLose, Reason.PlayerResign, 0, 1), (end.Result, end.Reason, end.WinnerPlayer, end.LooserPlayer));
        Assert.Equal([ResultHandlerType.Rank], end.ResultHandlers);
        Assert.Equal("WarnEndOfTurnEvent", Told("Ann")[^1]);
        Assert.True(m_outcomes["Ann"].HasWon && !m_outcomes["Bob"].HasWon);
        // A finished fight doesn't keep her from the next one, even at once.
        Ask("Ann", GameType.VersusIa);
        Assert.True(m_service.IsFighting("Ann"));
    }

    /// <summary>The last messages may be lost with the link.</summary>
    [Theory]
    [InlineData(16, true)]
    [InlineData(61, false)]
    public void Who_loses_his_link_right_after_the_end_can_hear_it_again(int seconds, bool hears)
    {
        Meet();
        m_service.Receive("Bob", new ResignCmd());
        Assert.False(m_service.IsFighting("Ann"));
        Wait(seconds);
        m_service.Leave("Ann");
        // Before she left this was false in both cases. Losing the link opens the fight again if
        // the end is recent enough: 16 seconds are, 61 are not.
        Assert.Equal(hears, m_service.IsFighting("Ann"));
        Told("Ann");
        m_service.Receive("Ann", new RecoInMatchSoftCmd { LastEventRecieved = -1 });
        Assert.Equal(hears ? ["GameFinishedEvent", "WarnEndOfTurnEvent"] : [], Told("Ann"));
        Assert.False(m_service.IsFighting("Ann"));
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Who_stays_away_for_two_minutes_has_lost(bool comesBack)
    {
        Meet();
        // Both have to be loaded, or the fight would be cancelled after a minute, before the two
        // minutes of absence are over.
        foreach (string player in m_told.Keys)
            m_service.Receive(player, new PlayerReadyCmd { Phase = PhaseDone.Loading });
        m_service.Leave("Bob");
        Wait(100);
        if (comesBack)
        {
            m_told["Bob"].Clear();
            m_service.Receive("Bob", new RecoInMatchCmd());
            m_service.Receive("Bob", new GetReconnectionStateInfoCmd());
            Assert.Equal(["ReconnectionGlobalInfoEvent", "ReconnectionStateInfoEvent"], Told("Bob")[..2]);
        }
        // Makes 120 seconds since Bob left, which count only if he didn't come back after 100.
        Wait(20);
        Assert.Equal(comesBack, m_service.IsFighting("Ann"));
        Assert.Equal(comesBack ? null : Reason.PlayerDisconnected, m_told["Ann"].OfType<GameFinishedEvent>().SingleOrDefault()?.Reason);
        if (comesBack)
            return;
        Told("Bob");
        // Even the one who lost by his absence gets the end and its results when he returns, and
        // is free afterwards.
        m_service.Receive("Bob", new RecoInMatchCmd());
        m_service.Receive("Bob", new GetReconnectionStateInfoCmd());
        Assert.Equal(["ReconnectionGlobalInfoEvent", "ReconnectionStateInfoEvent", "GameFinishedEvent", "WarnEndOfTurnEvent"], Told("Bob"));
        Assert.False(m_service.IsFighting("Bob"));
    }

    /// <summary>Up to Ann's first turn.</summary>
    private void Begin(GameType type)
    {
        Ask("Ann", type);
        // The phases are reported in the order the fight goes through them; the mulligan choice
        // comes between Playground and Mulligan.
        Ready(PhaseDone.Loading, PhaseDone.Playground);
        m_service.Receive("Ann", new MulliganChoiceCmd());
        Ready(PhaseDone.Mulligan);
    }

    private void Meet()
    {
        // The second request meets the first at once, without an Update.
        Ask("Ann", GameType.RandomRanked);
        Ask("Bob", GameType.RandomRanked);
    }

    private void Ask(string player, GameType type)
        => m_service.Receive(player, new CreateGameCmd { Type = type, DeckId = Guid.NewGuid().ToUuid() });

    private void Ready(params PhaseDone[] phases)
    {
        foreach (var phase in phases)
            m_service.Receive("Ann", new PlayerReadyCmd { Phase = phase });
    }

    private void Wait(int seconds)
    {
        // The clock jumps in one step with a single Update, so tests see what has happened by
        // then, not when within the span.
        m_now += TimeSpan.FromSeconds(seconds);
        m_service.Update();
    }

    private List<string> Told(string player)
    {
        // A creation status is named by its value, with the error id behind it if there is one,
        // any other message by its Protobuf type. ToList must run before Clear, or nothing would
        // be left to name.
        var told = m_told[player].Select(m => m is GameCreationStatusEvent status
            ? $"{status.Status}{(status.ErrorId != null ? $" {status.ErrorId.ToGuid()}" : "")}" : m.Descriptor.Name).ToList();
        m_told[player].Clear();
        return told;
    }
}
