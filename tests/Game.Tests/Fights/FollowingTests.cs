/*
 * Runs the real game screens against a local server whose messages are dropped, doubled, delayed
 * or altered on the way, and checks that the player can still play. A function in Faults.Stranger
 * turns each outgoing message into the messages that are really sent; it has to be set before the
 * moment it is meant to disturb. Most tests call Begin to get into a fight and ReachTurn to come
 * to the player's own turn. ReachTurn also compares the screen with the server, so each call of it
 * is a check as well as a wait. Tell slips in single events that the server's own fight knows
 * nothing of.
 */
using System.Collections;
using Corvane.ZEP.Fights.Executors;
using Corvane.ZEP.Fights.Flow;
using Corvane.ZEP.Fights.GameEvents;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Games.Events;
using Corvane.ZEP.Games.GamesInitPublicProtocol;
using Corvane.ZEP.Games.GamesPlayingPublicProtocol;
using Corvane.ZEP.Games.GamesPublicProtocol;
using Corvane.ZEP.LocalServer;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Network;
using Google.Protobuf;
using EventType = Corvane.ZEP.Games.Events.GameEventData.Types.EventType;

namespace Game.Tests.Fights;

/// <summary>The screen follows what is known of a fight, whatever words are lost, early, late or told twice. ./dev faults plays many more.</summary>
public sealed class FollowingTests : IDisposable
{
    private readonly GameBench m_game = new(GraphicsMode.None, cards: true, seed: 3, fights: new()
    {
        TurnTime = null, ThinkingTime = TimeSpan.FromMilliseconds(500), ReadyTime = TimeSpan.FromSeconds(15), MulliganTime = TimeSpan.FromSeconds(15),
    });

    /// <summary>Habits of servers, by what is wrong with them.</summary>
    private static readonly Dictionary<string, Func<IMessage, Said[]>> s_strangers = new()
    {
        ["no hand"] = static m => m is MulliganStartEvent ? [] : [new(m)],
        ["the hand twice"] = static m => m is MulliganStartEvent ? [new(m), new(m)] : [new(m)],
        ["no results of the hands"] = static m => m is MulliganDoneEvent or MulliganDoneByOpponentEvent ? [] : [new(m)],
        ["late results of the hands"] = static m => m is MulliganDoneEvent or MulliganDoneByOpponentEvent ? [new(m, 3)] : [new(m)],
        ["no relics"] = static m => m is OvrinPlacementEvent ? [] : [new(m)],
        ["an early batch"] = static m => m is MulliganStartEvent or ReconnectionGlobalInfoEvent ? [new(m), new(new GameEventsEvent())] : [new(m)],
        ["an early turn"] = static m => m is ReconnectionGlobalInfoEvent ? [new(m), new(new StartOfTurnEvent())] : [new(m)],
        ["relics before the state"] = static m => m is ReconnectionGlobalInfoEvent ? [new(m), new(new OvrinPlacementEvent { MyOvrinsIds = { 2, 3, 4, 5, 6 }, OpponentOvrinsIds = { 7, 8, 9, 10, 11 } })] : [new(m)],
        ["the state twice"] = static m => m is ReconnectionStateInfoEvent ? [new(m), new(m)] : [new(m)],
        ["each batch twice"] = static m => m is GameEventsEvent ? [new(m), new(m)] : [new(m)],
        ["one root for all"] = static m =>
        {
            // The events are changed in place before the batch goes on. A message that is no batch
            // gives null here, hence the empty list, and passes unchanged.
            foreach (var e in (m as GameEventsEvent)?.Events.Where(static e => e.EventType is EventType.TurnStarted or EventType.TurnEnded or EventType.MovementPhaseStarted or EventType.CardToBePlayed) ?? [])
                e.Int1 = 0;
            return [new(m)];
        },
        ["no word of turns"] = static m => m is StartOfTurnEvent or EndOfTurnEvent ? [] : [new(m)],
    };

    public void Dispose() => m_game.Dispose();

    /// <summary>
    /// Belongs to the running server, so a fault set here also outlasts a restart of the game
    /// within a test.
    /// </summary>
    private Misbehaviour Faults => m_game.Server.Game.Faults;

    private static FightStateMachine Machine => FightWalk.Fight!.Machine!;

    /// <param name="stranger">What is wrong.</param>
    /// <param name="returnsAt">The player starts the game anew there.</param>
    [Theory]
    [InlineData("no hand", null)]
    [InlineData("the hand twice", null)]
    [InlineData("no results of the hands", null)]
    [InlineData("no results of the hands", Moment.Hand)]
    [InlineData("late results of the hands", null)]
    [InlineData("no relics", null)]
    [InlineData("an early batch", null)]
    [InlineData("an early batch", Moment.Turn)]
    [InlineData("an early turn", Moment.Turn)]
    [InlineData("relics before the state", Moment.Turn)]
    [InlineData("the state twice", Moment.Turn)]
    [InlineData("each batch twice", null)]
    [InlineData("one root for all", null)]
    [InlineData("no word of turns", null)]
    public void The_player_comes_to_his_turn(string stranger, Moment? returnsAt)
    {
        // Set before the fight begins, because several of these habits concern its very first
        // messages.
        Faults.Stranger = message => s_strangers[stranger](message);
        Begin();
        // With a moment given, the game is restarted while the hand is being chosen or once the
        // own turn has come, so the fight has to be taken up again under the same habit.
        if (returnsAt != null)
        {
            if (returnsAt == Moment.Hand)
                m_game.See<MulliganUI>(UIMenu.MulliganUI);
            else
                ReachTurn();
            m_game.Restart();
        }
        ReachTurn();
        new FightPointer(m_game).EndTurn();
        // Without this wait the next ReachTurn could be content with the turn that is just ending.
        // Coming to a second turn shows that the fight really goes on.
        m_game.Until(static () => ZepMain.FightInfo!.TurnState != FightInfo.FightTurnState.MyTurn, "the turn's end");
        ReachTurn();
    }

    /// <summary>On a newer server.</summary>
    [Theory]
    [InlineData(0, null)]
    [InlineData(777, null)]
    [InlineData(null, 0)]
    [InlineData(null, 55)]
    public void Gods_and_kinds_of_fights_may_be_unknown(int? god, int? kind)
    {
        Faults.Stranger = message =>
        {
            if (message is GameStartedEvent start)
            {
                // A null leaves the server's value alone, so each case changes one thing: (777,
                // null) gives the rival god 777, and (null, 55) makes the fight one of kind 55.
                start.GameType = (GameType?)kind ?? start.GameType;
                // Only the rival gets the unknown god; the player's own stays as it is.
                var rival = start.Players.Single(p => p.Index != start.MyIndex);
                rival.GodId = god ?? rival.GodId;
            }
            return [new(message)];
        };
        Begin();
        ReachTurn();
    }

    /// <summary>Other servers let him who comes back choose his hand after all: before they tell the state, or behind it.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Who_comes_back_may_choose_his_hand(bool isEarly)
    {
        // The latest offer of a hand, kept so that it can be sent again after the restart.
        IMessage? offer = null;
        Faults.Stranger = message =>
        {
            offer = message as MulliganStartEvent ?? offer;
            // A first start brings neither of these messages, so the repeated offer comes only on
            // the return. By then offer is set, since the hand has been seen before the restart.
            return (isEarly ? message is ReconnectionGlobalInfoEvent : message is ReconnectionStateInfoEvent) ? [new(message), new(offer!)] : [new(message)];
        };
        Begin();
        m_game.See<MulliganUI>(UIMenu.MulliganUI);
        m_game.Restart();
        var hand = m_game.See<MulliganUI>(UIMenu.MulliganUI);
        // The screen may be open before its button is there.
        m_game.Until(() => GameBench.Has(hand, "confirmButton"), "the choice");
        Assert.InRange(ZepMain.FightInfo!.Allied.HandCardCount, 5, 6); // and not twice as many
        ReachTurn();
    }

    [Fact]
    public void The_server_hears_that_the_creatures_have_walked_though_the_link_was_lost()
    {
        Begin();
        ReachTurn();
        bool isCut = false;
        // Cutting from within the executor's groups hits the moment when the creatures' walk ends,
        // which a wait between frames could miss.
        GameEventLogicExecutor.Current.OnGroup += Cut;
        try
        {
            new FightPointer(m_game).EndTurn();
            m_game.Until(() => isCut, "the loss");
            double begin = Clock.Real;
            m_game.Until(static () => ZepMain.FightInfo!.TurnState == FightInfo.FightTurnState.OpponentTurn, "the rival's turn");
            // Counted from the cut. The limit of 12 lies below the 15 seconds of ReadyTime, so a
            // server that merely waited out the missing answer would fail here.
            Assert.InRange(Clock.Real - begin, 0, 12); // it would wait for longer
        }
        finally
        {
            // Taken off even if a wait above fails, so that the handler can't cut a later link.
            GameEventLogicExecutor.Current.OnGroup -= Cut;
        }

        void Cut(IReadOnlyList<GameEvent> group)
        {
            // Acts once only: the walk after the return ends with the same event and would
            // otherwise cut the link again.
            if (isCut || !group.Any(static e => e.EventType == EventType.MovementPhaseEnded))
                return;
            isCut = true;
            ZepMain.Connection!.CloseAbruptly();
        }
    }

    [Fact]
    public void Late_words_about_what_is_gone_change_nothing()
    {
        LoggedErrors.Expect("#9001");
        Begin();
        ReachTurn();
        // Kept to show at the end that the same session is still in use, and that the late word
        // hasn't led to a new one.
        var fight = ZepMain.Fight;
        Tell(new() { EventType = EventType.NewSummon, Id = 1, Int1 = 9001, Int2 = 0, Int3 = 9002, Uint1 = 3010, Bool1 = false, Bool2 = false, CellCoord1 = new() { X = 4, Y = 2 } });
        Tell(new() { EventType = EventType.FightObjectRemoved, Id = 2, Int1 = 9001, Bool1 = true });
        // The removal has to be worked through first; before that, the property would simply apply
        // to a living object.
        m_game.Until(static () => Machine.IsIdle && ZepMain.BoardSynchronizedState!.IsGone(9001), "its end");
        Tell(new() { EventType = EventType.PropertyApplied, Id = 3, Int1 = 9001, Int2 = 1 });
        // Gives the late word time to arrive and do harm before the checks.
        m_game.Bench.Frames(60);
        Assert.False(ZepMain.Fight!.IsOutOfStep);
        Assert.Same(fight, ZepMain.Fight);
    }

    /// <summary>A fight is rather shown with a fault than not at all.</summary>
    [Fact]
    public void Who_asks_in_vain_for_the_state_plays_on()
    {
        LoggedErrors.Expect("#9001");
        Begin();
        ReachTurn();
        var fight = ZepMain.Fight;
        // From here on the answer to a request for the state is swallowed, while all else passes.
        Faults.Stranger = static message => message is ReconnectionGlobalInfoEvent ? [] : [new(message)];
        // No summon 9001 was ever announced here, unlike in the test above, so the model can't
        // place the property and falls out of step.
        Tell(new() { EventType = EventType.PropertyApplied, Id = 1, Int1 = 9001, Int2 = 1 });
        m_game.Until(() => fight!.IsOutOfStep, "the fault");
        // 1500 frames leave room for the request for the state to be given up.
        m_game.Bench.Frames(60 * 25);
        new FightPointer(m_game).EndTurn();
        ReachTurn();
        Assert.Same(fight, ZepMain.Fight);
    }

    /// <summary>On a server that says nothing more.</summary>
    [Theory]
    [InlineData(Moment.Hand)]
    [InlineData(Moment.Turn)]
    public void Who_gives_up_is_out_of_the_fight(Moment moment)
    {
        Begin();
        if (moment == Moment.Turn)
            ReachTurn();
        else
            m_game.See<MulliganUI>(UIMenu.MulliganUI);
        // The server's word that the fight is over never arrives, so the way to the menu must not
        // depend on it.
        Faults.Stranger = static message => message is GameFinishedEvent ? [] : [new(message)];
        Machine.FightFrame!.Resign();
        m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
    }

    [Fact]
    public void A_phase_that_hangs_keeps_nobody_in_the_fight()
    {
        LoggedErrors.Expect("is set from the model");
        Begin();
        ReachTurn();
        // Both queues are blocked, so neither can finish by itself. The machine has to leave the
        // hanging phase, seen as IsThere turning false, and then be there again for what is due.
        Machine.Opening.Enqueue(Hang());
        Machine.Sequencer.Enqueue(Hang());
        new FightPointer(m_game).EndTurn();
        m_game.Until(static () => !Machine.IsThere, "the rival's turn, unseen");
        m_game.Until(static () => Machine.IsThere, "what is due");
        // Blocked a second time, to show that leaving for the menu isn't held up either.
        Machine.Opening.Enqueue(Hang());
        Machine.Sequencer.Enqueue(Hang());
        double begin = Clock.Real;
        MainStateMachine.Instance!.Goto<MainMenuState>();
        m_game.Until(static () => FightWalk.IsOpen<MainMenuUI>(UIMenu.MainMenuUI), "the menu");
        Assert.InRange(Clock.Real - begin, 0, 5);

        // Never ends: it yields once a frame for as long as it is run.
        static IEnumerator Hang()
        {
            while (true)
                yield return null;
        }
    }

    /// <summary>The server may have heard nothing of it.</summary>
    [Fact]
    public void A_card_that_is_let_go_without_a_link_comes_back_to_the_hand()
    {
        Begin();
        ReachTurn();
        var pointer = new FightPointer(m_game);
        var card = FightPointer.Hand.Cards.First(static c => c.Usable);
        // The card is picked up while the link still stands and let go after it is cut, so the
        // play falls into the gap.
        pointer.Carry(card, FightPointer.Targets(card)[0]);
        ZepMain.Connection!.CloseAbruptly();
        pointer.Release();
        m_game.Until(static () => !Patience.IsLinkLost, "the link");
        m_game.Until(() => FightPointer.IsMyTurn && !card.IsBeingPlayed, "the card");
        // Playing the same card at last proves that it is not only back in the hand but usable.
        pointer.Play(card, FightPointer.Targets(card)[0]);
    }

    [Fact]
    public void Who_goes_elsewhere_from_the_result_stays_there()
    {
        Begin();
        ReachTurn();
        new FightWalk(m_game).GiveUp();
        MainStateMachine.Instance!.Goto<MainMenuState>();
        m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
        // Time for anything left over from the fight to pull the player back to its result.
        m_game.Bench.Frames(120);
        Assert.True(MainStateMachine.Instance.CurrentState.Is(out MainMenuState? _));
    }

    private void Begin()
    {
        // Must be set before signing in, as it is what leads straight into a fight.
        PlayerPreferences.StartInDebugMatch = true;
        m_game.SignIn();
        m_game.Until(static () => ZepMain.Fight != null, "the fight");
    }

    /// <summary>He has what the server says that he has, and can play.</summary>
    private void ReachTurn()
    {
        // Asked again and again until it holds. On the way it confirms a hand if one is offered,
        // so it works from the choice of the hand as well as from the middle of a fight.
        m_game.Until(() =>
        {
            if (UICreator.Instance.GetUI<MulliganUI>(UIMenu.MulliganUI) is var hand && hand != null && GameBench.Has(hand, "confirmButton"))
                m_game.Click(hand, "confirmButton");
            // The turn alone is not enough: the machine must have arrived, the button must react,
            // and the model must be complete.
            return FightWalk.Fight is var fight && fight != null && fight.Machine != null && fight.Machine.IsThere && FightPointer.IsMyTurn && FightPointer.Screen.EndOfTurnButton.Interactable
                && ZepMain.Fight is { IsIncomplete: false };
        }, "the own turn");
        // Lets movements on the screen settle, since the comparison that follows accepts no
        // difference at all.
        m_game.Bench.Frames(30);
        Assert.Equal("", FaultWalk.FindDifferences(m_game));
    }

    /// <summary>
    /// Sent straight to the client, past the rules of the server's fight. Single demands that
    /// exactly one player is online.
    /// </summary>
    private void Tell(GameEventData e) => m_game.OnServer(realm => realm.Online.Single().Send(new GameEventsEvent { Events = { e } }));
}
