using Corvane.Logging;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Games.GamesCreationPublicProtocol;
using Corvane.ZEP.Games.GamesInitPublicProtocol;
using Corvane.ZEP.Games.GamesPlayingPublicProtocol;
using Corvane.ZEP.Games.GamesPublicProtocol;
using Corvane.ZEP.LocalServer.Fights;
using Google.Protobuf;
using SharedTests;
using Xunit.Abstractions;

namespace LocalServer.Tests.Fights;

/// <summary>Computer players among themselves.</summary>
public sealed class PlayedOutFightTests : IDisposable
{
    private const int FIGHTS = 100;

    private readonly ITestOutputHelper m_output;
    private readonly TextWriter m_log = LogOutput.Writer;

    public PlayedOutFightTests(ITestOutputHelper output)
    {
        m_output = output;
        // Cards thrown together have much to complain of.
        LogOutput.Writer = TextWriter.Null;
    }

    public void Dispose() => LogOutput.Writer = m_log;

    [Theory]
    [InlineData(5)]
    [InlineData(4)]
    [InlineData(3)]
    public void Fights_with_any_rules_come_to_an_end(int rows)
    {
        var ends = new Dictionary<string, int>();
        var effort = new Effort();
        int turns = 0;
        for (ulong seed = 0; seed < FIGHTS; seed++)
        {
            var room = PlayOut(seed, rows);
            Assert.NotNull(room.Fight.End);
            string end = $"{room.Fight.End.Result} {room.Fight.End.Reason}";
            ends[end] = ends.GetValueOrDefault(end) + 1;
            turns += room.Fight.Players[0].Turn;
        }
        double milliseconds = effort.Elapsed.TotalMilliseconds / FIGHTS;
        m_output.WriteLine($"{milliseconds} ms a fight, {turns / (double)FIGHTS} turns, {string.Join(", ", ends)}");
        Assert.InRange(milliseconds, 0, 50);
    }

    [Fact]
    public void Commands_that_make_no_sense_do_no_harm()
    {
        for (ulong seed = 0; seed < FIGHTS; seed++)
        {
            var cards = new RandomCards(seed);
            var throws = new FightThrows(seed);
            var now = TimeSpan.Zero;
            var room = new FightRoom(new(), GameType.Friendly, cards.Cards, new(seed), [cards.Entrant("A"), cards.Entrant("B")], () => now,
                (_, _) => { });
            room.Start();
            for (int i = 0; i < 500 && room.Fight.End == null; i++)
            {
                room.Receive(throws.Below(2) == 0 ? "A" : "B", ThrowCommand(throws));
                now += TimeSpan.FromSeconds(throws.Below(20));
                room.Update();
            }
        }
    }

    private static IMessage ThrowCommand(FightThrows throws) => throws.Below(14) switch
    {
        0 => new EndOfTurnCmd(),
        1 => new UseAPReserveCmd(),
        2 => new PlaySeedCmd { Location = ThrowLocation(throws) },
        3 => new MulliganChoiceCmd { CardIds = { throws.Below(200), -1, 7, 7 } },
        4 => new FastChatCmd { Entry = throws.Below(99) },
        5 => new RecoInMatchSoftCmd { LastEventRecieved = throws.Below(500) - 1 },
        6 => new GetReconnectionStateInfoCmd(),
        7 => new RecoInMatchCmd(),
        <= 10 => new PlayerReadyCmd { Phase = (PlayerReadyCmd.Types.PhaseDone)throws.Below(6) },
        _ => new PlayCardCmd { CardId = throws.Below(200), Location = ThrowLocation(throws), SecondaryLocation = ThrowLocation(throws) },
    };

    private static Location? ThrowLocation(FightThrows throws) => throws.Below(5) == 0 ? null : new()
    {
        LocType = (Location.Types.LocationType)throws.Below(8), Cell = throws.Below(5) == 0 ? null
            : new() { X = throws.Below(12) - 1, Y = throws.Below(7) - 1 },
        RowIndex = throws.Below(2) == 0 ? null : throws.Below(7), ColumnIndex = throws.Below(2) == 0 ? null : throws.Below(12),
    };

    private static FightRoom PlayOut(ulong seed, int rows)
    {
        var cards = new RandomCards(seed);
        var options = new FightOptions { Rows = rows, ThinkingTime = TimeSpan.Zero };
        var room = new FightRoom(options, GameType.IaVsIa, cards.Cards, new(seed), [cards.Entrant(null), cards.Entrant(null)],
            () => TimeSpan.Zero, (_, _) => { });
        room.Start();
        room.Update();
        return room;
    }
}
