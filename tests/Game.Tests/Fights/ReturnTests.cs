/*
 * Drives fights through returns, repeated messages and unreadable events, and checks what the
 * fight object holds afterwards. The first test replays a whole game through ReturningPlayer. Most
 * others open a FightBench and hand events or a reconnection state straight to ZepMain.Fight,
 * while the riddle test runs a signed-in game against a local server. ZepMain.Fight and the
 * FightBench members read here are static, so a bench has to be opened before they are used. Where
 * an error will be logged, LoggedErrors.Expect comes before the step that causes it.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Games.Events;
using Corvane.ZEP.Games.GamesPlayingPublicProtocol;
using Corvane.ZEP.Games.GamesPublicProtocol;
using Google.Protobuf;
using static Corvane.ZEP.Games.GamesPublicProtocol.ReconnectionStateInfoEvent.Types;
using EventType = Corvane.ZEP.Games.Events.GameEventData.Types.EventType;

namespace Game.Tests.Fights;

/// <summary>Whoever comes back to a fight sees the fight that he left. ./dev returns goes through many more moments.</summary>
public sealed class ReturnTests
{
    /// <summary>
    /// The $type names the filter class to build, and the same class name is what
    /// LoggedErrors.Expect looks for in the test that uses this text.
    /// </summary>
    private const string UNKNOWN_FILTER = """{"$type": "com.corvane.zep.data.FutureCardsFilter"}""";

    [Theory]
    [InlineData(7, false)]
    [InlineData(4, false)]
    [InlineData(5, true)]
    public void The_fight_looks_the_same_after_coming_back(int seed, bool watches)
    {
        // The loop ends at five returns, or sooner when LeaveOnce reports false, so a short game
        // can give fewer.
        using var player = new ReturningPlayer(seed, watches);
        while (player.Returns < 5 && player.LeaveOnce())
        {
        }
        Assert.True(player.Problems.Count == 0, string.Join('\n', player.Problems.Take(20)));
        // At least three returns are required, otherwise a game that ended early would pass with
        // hardly anything compared.
        Assert.True(player.Returns > 2);
    }

    [Fact]
    public void A_filter_that_cannot_be_read_costs_nothing_but_its_modifier()
    {
        LoggedErrors.Expect("FutureCardsFilter");
        using var fight = new FightBench();
        // The readable summon comes last on purpose: creature 21 can only reach the board if the
        // two broken events before it did not stop the rest.
        fight.Apply(Unreadable(fight, EventType.PlayerCardCostModified), Unreadable(fight, EventType.PlayerDamagesBoost), fight.Summon(21, 0, 1, 1));
        // One problem for each unreadable event and none for the summon.
        Assert.Equal(2, fight.Problems.Count);
        Assert.False(ZepMain.Fight!.IsOutOfStep);
        Assert.NotNull(FightBench.Board.Get(21));
    }

    /// <summary>Each time it would be the same, and the player would look at the loading screen for ever.</summary>
    [Fact]
    public void What_cannot_be_read_does_not_load_the_fight_again_and_again()
    {
        LoggedErrors.Expect("can't be read");
        using var game = new GameBench(GraphicsMode.None, cards: true, fights: new() { TurnTime = null });
        game.SignIn();
        var player = new FightWalk(game);
        player.LeaveMainMenu();
        player.Play(Moment.Turn);
        // The fight has to be remembered before the riddle is told, because a reload shows only as
        // a different object in ZepMain.Fight.
        var first = ZepMain.Fight;
        TellRiddle();
        game.Until(() => !ReferenceEquals(ZepMain.Fight, first) && FightWalk.IsOnTurn && FightWalk.Fight!.Machine!.IsInAReadyState, "the fight anew");
        var second = ZepMain.Fight;
        TellRiddle();
        // The same riddle in the second fight must only mark it as out of step. The 60 frames that
        // follow leave time for a wrong reload to show, and Assert.Same would then fail.
        game.Until(() => ZepMain.Fight is { IsOutOfStep: true }, "the riddle");
        game.Bench.Frames(60);
        Assert.Same(second, ZepMain.Fight);
        Assert.True(FightWalk.IsOnTurn);

        // Sent from the server's own loop, not from the test. The summon carries nothing but its
        // type and Id 1, and both tellings are alike.
        void TellRiddle() => game.Server.Loop.Post(()
            => game.Server.Realm.Online.Single().Send(new GameEventsEvent { Events = { new GameEventData { EventType = EventType.NewSummon, Id = 1 } } }));
    }

    /// <summary>
    /// The type travels as an int and is cast below, so that a bare number such as 999 can be a
    /// case too.
    /// </summary>
    [Theory]
    [InlineData((int)EventType.NewSummon, true)]
    [InlineData(999, false)]
    [InlineData((int)EventType.Now, false)]
    public void A_state_that_cannot_be_read_wholly_is_not_asked_for_again(int type, bool hasGaps)
    {
        LoggedErrors.Expect("can't be read");
        using var fight = new FightBench();
        var state = new ReconnectionStateInfoEvent
        {
            State = PhaseState.PlayerTurnState, OvrinPlacementEvent = new() { MyOvrinsIds = { 2, 3, 4, 5, 6 }, OpponentOvrinsIds = { 7, 8, 9, 10, 11 } },
            CurrentEffect = { new GameEventData { EventType = (EventType)type } },
        };
        ZepMain.Fight!.Receive(state);
        Assert.Equal(hasGaps, ZepMain.Fight.HasGaps);
    }

    /// <summary>The server counts by roots, and begins behind the last one that it knows was heard.</summary>
    [Fact]
    public void What_is_told_again_after_a_lost_link_counts_once()
    {
        using var fight = new FightBench();
        Return();
        // The messages are built once into an array, so Concat hands the very same three to
        // Receive a second time. The first round must answer true three times and the second false
        // three times.
        IMessage[] told = [.. new[] { fight.Event(EventType.TurnEnded, null, 1, 0), fight.Summon(21, 0, 1, 1), fight.Summon(22, 0, 2, 1) }.Select(static e => new GameEventsEvent { Events = { e } })];
        Assert.Equal([true, true, true, false, false, false], told.Concat(told).Select(ZepMain.Fight!.Receive));
    }

    [Fact]
    public void A_dead_creature_that_comes_back_without_its_name_is_known_after_a_return_too()
    {
        using var fight = new FightBench();
        // Card 60 is named only here, in the graveyard of the state. The move below has Uint1 at
        // 0, so HasTradingCard can be true only if the fight kept what the state told.
        Return(new Card { Id = 60, TradingCardId = 1 });
        var turn = fight.Event(EventType.TurnStarted, null, 1, 0, 60_000);
        // The move hangs under the turn event as its parent, and the turn therefore stands before
        // it in the message.
        var moved = fight.Event(EventType.CardMoved, turn, 0, 60, (int)CardLocation.OwnGraveyard, (int)CardLocation.OwnHand, 0);
        moved.Uint1 = 0;
        ZepMain.Fight!.Receive(new GameEventsEvent { Events = { turn, moved } });
        Assert.True(FightBench.Info.Allied.GetCardFromDeck(60)!.HasTradingCard);
    }

    /// <summary>
    /// Puts the fight into the player's turn with ids 2 to 6 on one side and 7 to 11 on the other.
    /// Ids that tests bring in themselves, such as 21, 22 and 60, must stay clear of these. Without
    /// arguments the graveyard is empty.
    /// </summary>
    private static void Return(params Card[] graveyard) => ZepMain.Fight!.Receive(new ReconnectionStateInfoEvent
    {
        State = PhaseState.PlayerTurnState, OwnGraveyard = { graveyard },
        OvrinPlacementEvent = new() { MyOvrinsIds = { 2, 3, 4, 5, 6 }, OpponentOvrinsIds = { 7, 8, 9, 10, 11 } },
    });

    private static GameEventData Unreadable(FightBench fight, EventType type)
    {
        // The event has no parent. Its filter text is set afterwards, together with the other
        // values, over whatever the bench filled in.
        var e = fight.Event(type, null, 0, 1);
        (e.Sint1, e.Bool1, e.Bool2, e.String1) = (-1, false, false, UNKNOWN_FILTER);
        return e;
    }
}
