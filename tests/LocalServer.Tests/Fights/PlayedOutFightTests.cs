using System.Diagnostics;
using Corvane.Logging;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.LocalServer.Fights;
using Xunit.Abstractions;

namespace LocalServer.Tests.Fights;

/// <summary>Computer players among themselves.</summary>
public class PlayedOutFightTests(ITestOutputHelper output)
{
    [Theory]
    [InlineData(5)]
    [InlineData(4)]
    [InlineData(3)]
    public void Fights_with_any_rules_come_to_an_end(int rows)
    {
        LogOutput.Writer = TextWriter.Null;
        var ends = new Dictionary<string, int>();
        var watch = Stopwatch.StartNew();
        int turns = 0;
        for (ulong seed = 0; seed < 300; seed++)
        {
            var room = PlayOut(seed, rows);
            Assert.NotNull(room.Fight.End);
            string end = $"{room.Fight.End.Result} {room.Fight.End.Reason}";
            ends[end] = ends.GetValueOrDefault(end) + 1;
            turns += room.Fight.Players[0].Turn;
        }
        output.WriteLine($"{watch.ElapsedMilliseconds / 300.0} ms a fight, {turns / 300.0} turns, {string.Join(", ", ends)}");
    }

    private static FightRoom PlayOut(ulong seed, int rows)
    {
        var cards = new RandomCards(seed);
        var options = new FightOptions { Rows = rows, ThinkingTime = TimeSpan.Zero };
        var room = new FightRoom(options, GameType.IaVsIa, cards.Cards, new(seed), [cards.Entrant(null), cards.Entrant(null)], () => TimeSpan.Zero, (_, _) => { });
        room.Start();
        room.Update();
        return room;
    }
}
