using System.Collections.Concurrent;
using Corvane.Logging;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Games.GamesCreationPublicProtocol;
using Corvane.ZEP.Games.GamesInitPublicProtocol;
using Corvane.ZEP.Games.GamesPlayingPublicProtocol;
using Corvane.ZEP.Games.GamesPublicProtocol;
using Corvane.ZEP.LocalServer.Fights;
using Google.Protobuf;
using Xunit.Abstractions;

namespace LocalServer.Tests.Fights;

/// <summary>Computer players among themselves.</summary>
public sealed class PlayedOutFightTests : IDisposable
{
    private const int FIGHTS = 100;

    // The players imagine fifty more fights for each play in these, with all that the rules do.
    private const int THOUGHT_OUT = 25;

    private readonly ITestOutputHelper m_output;
    private readonly TextWriter m_log = LogOutput.Writer;
    private readonly ConcurrentQueue<string> m_failures = [];

    public PlayedOutFightTests(ITestOutputHelper output)
    {
        m_output = output;
        // Cards thrown together have much to complain of, but none of their effects may throw.
        LogOutput.Writer = TextWriter.Null;
        LogOutput.OnLine += Listen;
    }

    public void Dispose()
    {
        LogOutput.OnLine -= Listen;
        LogOutput.Writer = m_log;
        Assert.Empty(m_failures);
    }

    // Other tests run at the same time, with other cards.
    private void Listen(LogLevel level, string line)
    {
        if (line.Contains($"card {RandomCards.FIRST / 1000}", StringComparison.Ordinal) && line.Contains(" failed: ", StringComparison.Ordinal))
            m_failures.Enqueue(line);
    }

    [Theory]
    [InlineData(5, 1200)]
    [InlineData(4, 700)]
    [InlineData(3, 300)]
    public void Fights_with_any_rules_come_to_an_end(int rows, int most)
    {
        var ends = new Dictionary<string, int>();
        var megabytes = new List<long>();
        int turns = 0;
        for (ulong seed = 0; seed < THOUGHT_OUT; seed++)
        {
            long before = GC.GetAllocatedBytesForCurrentThread();
            var room = PlayOut(seed, rows);
            megabytes.Add((GC.GetAllocatedBytesForCurrentThread() - before) / 1_000_000);
            Assert.NotNull(room.Fight.End);
            // Clients take a card and an object of one number for the same.
            Assert.True(room.Fight.NewObjectNumber() < new FightOptions().FirstCardNumbers[0] / 100);
            string end = $"{room.Fight.End.Result} {room.Fight.End.Reason}";
            ends[end] = ends.GetValueOrDefault(end) + 1;
            turns += room.Fight.Players[0].Turn;
        }
        // Who thinks twice as long imagines twice as many fights. Their memory is the same on every machine, their time isn't. A few fights with
        // endless rules take as much as all others.
        long usual = megabytes.Order().ElementAt(THOUGHT_OUT / 2);
        m_output.WriteLine($"{usual} MB a fight, {turns / (double)THOUGHT_OUT} turns, {string.Join(", ", ends)}");
        Assert.InRange(usual, 0, most);
    }

    [Fact]
    public void Fight_goes_on_after_commands_that_make_no_sense()
    {
        for (ulong seed = 0; seed < FIGHTS; seed++)
        {
            var cards = new RandomCards(seed);
            var throws = new FightThrows(seed);
            var now = TimeSpan.Zero;
            var room = new FightRoom(new(), GameType.Friendly, cards.Cards, new(seed), [cards.Entrant("A"), cards.Entrant("B")], () => now,
                (_, _) => { });
            room.Start();
            // Without these the fight would be cancelled before it has begun.
            foreach (string player in new[] { "A", "B" })
                room.Receive(player, new PlayerReadyCmd { Phase = PlayerReadyCmd.Types.PhaseDone.Loading });
            for (int i = 0; i < 500 && room.Fight.End == null; i++)
            {
                string player = throws.Below(2) == 0 ? "A" : "B";
                if (seed % 2 == 0 && throws.Below(20) == 0)
                    room.Leave(player);
                else
                    room.Receive(player, ThrowCommand(throws));
                now += TimeSpan.FromSeconds(throws.Below(20));
                room.Update();
            }
            // Whatever it waits for by now, it doesn't wait for ever.
            while (room.Fight.End == null)
            {
                now = room.NextDue!.Value;
                room.Update();
            }
        }
    }

    private static int ThrowCard(FightThrows throws) => new FightOptions().FirstCardNumbers[0] + throws.Below(200);

    private static IMessage ThrowCommand(FightThrows throws) => throws.Below(14) switch
    {
        0 => new EndOfTurnCmd(),
        1 => new UseAPReserveCmd(),
        2 => new PlaySeedCmd { Location = ThrowLocation(throws) },
        3 => new MulliganChoiceCmd { CardIds = { ThrowCard(throws), -1, 7, 7 } },
        4 => new FastChatCmd { Entry = throws.Below(99) },
        5 => new RecoInMatchSoftCmd { LastEventRecieved = throws.Below(500) - 1 },
        6 => new GetReconnectionStateInfoCmd(),
        7 => new RecoInMatchCmd(),
        <= 10 => new PlayerReadyCmd { Phase = (PlayerReadyCmd.Types.PhaseDone)throws.Below(6) },
        _ => new PlayCardCmd { CardId = ThrowCard(throws), Location = ThrowLocation(throws), SecondaryLocation = ThrowLocation(throws) },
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
