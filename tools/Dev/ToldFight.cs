/*
 * Runs a fight between two computer players from a seed and keeps how it stood at a wanted turn.
 * Tell listens to the batches of events of a FightRoom and describes the fight after each until
 * enough turns have started; later batches are ignored. The private Describe then adds the start
 * event, made from the same room and options, so that both fit together.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Games.GamesPublicProtocol;
using Corvane.ZEP.LocalServer.Fights;
using EventType = Corvane.ZEP.Games.Events.GameEventData.Types.EventType;
using static Corvane.ZEP.Games.GamesPublicProtocol.ReconnectionStateInfoEvent.Types;

namespace Corvane.ZEP.Dev;

/// <summary>A moment of a fight between two computer players, as the server would tell it to one of them who comes back.</summary>
internal sealed class ToldFight
{
    private ToldFight(GameStartedEvent start, ReconnectionStateInfoEvent state, int turn) => (Start, State, Turn) = (start, state, turn);

    public GameStartedEvent Start { get; }
    public ReconnectionStateInfoEvent State { get; }

    /// <summary>The last one, if the fight was over earlier.</summary>
    public int Turn { get; }

    /// <param name="player">0 began.</param>
    /// <param name="turn">Counts those of both players.</param>
    public static ToldFight Tell(FightCards set, GameRecords records, ulong seed, int rows, int turn, int player, IReadOnlyList<int> blockedRows)
    {
        // The same object serves MakeEntrants and then the room; giving each its own could change
        // the fight that a seed leads to.
        var throws = new FightThrows(seed);
        var entrants = FightCommand.MakeEntrants(set, records, null, throws)!;
        var options = new FightOptions { Rows = rows, ThinkingTime = TimeSpan.Zero, BlockedRows = blockedRows };
        // The clock stands at zero and the thinking time is zero.
        var room = new FightRoom(options, GameType.IaVsIa, set, throws, entrants, () => TimeSpan.Zero, (_, _) => { });
        ReconnectionStateInfoEvent? state = null;
        int turns = 0;
        // Subscribed before Start, or batches raised by it would be missed. The turn has to be at
        // least 1, since otherwise no batch is described and State stays null.
        room.Happened += batch =>
        {
            // Checked before counting, so the batch that reaches the turn is still described. For
            // turn 3, a batch that raises the count from 2 to 3 is the last one used.
            if (turns >= turn)
                return;
            turns += batch.Count(e => e.EventType == EventType.TurnStarted);
            // The latest until then, since a fight may end before.
            state = RunningFight.Describe(room.Fight, room.Fight.Players[player], PhaseState.PlayerTurnState, null, null);
        };
        room.Start();
        room.Update();
        return new(Describe(room, options, player), state!, turns);
    }

    private static GameStartedEvent Describe(FightRoom room, FightOptions options, int player)
    {
        // The room runs as IaVsIa, but the player who comes back is told VersusIa, as if he faced
        // the computer himself.
        var start = new GameStartedEvent
        {
            BackgroundName = Scenery.HomeOf(room.Seats[0].Entrant.God), BoardColumnsCount = FightOptions.COLUMNS, BoardRowsCount = options.Rows,
            MyIndex = player, GameType = GameType.VersusIa, OvrinBaseLife = (uint)options.RelicLife,
        };
        // Repeated fields of a message have no setter and are filled afterwards. The cast expects
        // row numbers that aren't negative.
        start.BlockedRows.AddRange(options.BlockedRows.Select(r => (uint)r));
        start.Players.AddRange(room.Seats.Select(s => new GameStartedEvent.Types.Player
        {
            Index = s.Player.Number, GodId = (int)s.Entrant.God, BoardName = s.Entrant.God.ToString(),
            Profile = new() { NickName = new() { Nickname = s.Entrant.God.ToString() } },
        }));
        return start;
    }
}
