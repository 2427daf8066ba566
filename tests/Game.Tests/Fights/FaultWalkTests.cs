/*
 * Drives a whole game client against a local server through faults and through watching other
 * fights. The seeded test leaves the work to FaultWalk and judges only its verdict, while the
 * watching tests sign in, enter FightState as a spectator and send the watch request themselves.
 */
using Corvane.ZEP.Fights;
using Corvane.ZEP.Fights.Executors;
using Corvane.ZEP.Fights.Flow;
using Corvane.ZEP.Games.GamesPublicProtocol;
using Corvane.ZEP.Games.GamesSpectatorPublicProtocol;
using Corvane.ZEP.LocalServer.Services;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Network;

namespace Game.Tests.Fights;

/// <summary>./dev faults plays more.</summary>
public sealed class FaultWalkTests
{
    /// <summary>What follows from lost words may be an error; what counts is how it ends.</summary>
    [Theory]
    [InlineData(1)]
    [InlineData(3)]
    [InlineData(4)]
    public void A_fifth_of_all_words_may_go_wrong(int seed)
    {
        LoggedErrors.Expect("");
        using var walk = new FaultWalk(seed);
        string? fault = walk.Go();
        // Go returns null for a good end; otherwise the record is printed with the fault, so that
        // a failing seed can be followed.
        Assert.True(fault == null, $"{fault}\n{string.Join('\n', walk.Record)}");
    }

    /// <summary>The board was shown without its intro meanwhile, which must not begin then.</summary>
    [Fact]
    public void Who_watches_a_fight_that_still_loads_gets_out_of_it()
    {
        using var game = new GameBench(GraphicsMode.None, cards: true, neighbours: true);
        game.SignIn();
        game.See<MainMenuUI>(UIMenu.MainMenuUI);
        game.Server.Game.Faults.Stranger = static message =>
        {
            // Only the reconnection state is altered, to StartingState; other messages pass
            // through as they came.
            if (message is not ReconnectionStateInfoEvent state)
                return [new(message)];
            state.State = ReconnectionStateInfoEvent.Types.PhaseState.StartingState;
            return [new(state, 2)];
        };
        MainStateMachine.Instance!.Goto<FightState>().IsSpectator = true;
        ZepMain.Connection!.Write(new WatchGameRequestCmd { Nickname = Residents.NameOf(3) }, ZepServerConnection.GAME_SERVICE_ID);
        // Leaving must happen while PreparePlaygroundFightState is still current, so the wait ends
        // there and not at the first turn.
        game.Until(static () => FightWalk.Fight!.Machine is var machine && machine != null && machine.CurrentState.Is(out PreparePlaygroundFightState? _) && machine.IsSettled, "the board");
        FightWalk.Fight!.Machine!.FightFrame!.StopWatching();
        game.See<MainMenuUI>(UIMenu.MainMenuUI);
    }

    /// <summary>Two computers wait for nobody, but who looks on wants to see it all.</summary>
    [Fact]
    public void Who_watches_a_resident_keeps_up_with_his_fight()
    {
        using var game = new GameBench(GraphicsMode.None, cards: true, neighbours: true);
        game.SignIn();
        game.See<MainMenuUI>(UIMenu.MainMenuUI);
        MainStateMachine.Instance!.Goto<FightState>().IsSpectator = true;
        ZepMain.Connection!.Write(new WatchGameRequestCmd { Nickname = Residents.NameOf(9) }, ZepServerConnection.GAME_SERVICE_ID);
        int most = 0;
        double end = Clock.Real + 100;
        game.Until(() =>
        {
            // The condition stays false until Clock.Real has moved on by 100, so each check before
            // that samples the backlog and keeps its peak.
            most = Math.Max(most, GameEventLogicExecutor.PendingBatches);
            return Clock.Real > end;
        }, minutes: 3);
        // A peak of 0 would mean that no batch was ever seen waiting, so the lower bound shows
        // that the fight really arrived.
        Assert.InRange(most, 1, 6);
    }
}
