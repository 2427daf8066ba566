using System.Runtime.CompilerServices;
using com.corvane.zep.data;
using Corvane.ZEP.Checks;
using Engine.ContentBuilder;

namespace ContentBuilder.Tests;

public sealed class ScreenCheckTests
{
    [Fact]
    public void What_nobody_wants_to_buy_or_win_is_told()
    {
        string root = Content();
        var set = CardSet.Read(root, []);
        Assert.Empty(new ScreenCheck(root, set).Run());

        var room = set.Records.Dungeons.Values.First().Rooms[1];
        room.EntryZubelCost = -30;
        room.CardsZubelCost = 0;
        room.TradingCards.Add(room.TradingCards[0]);
        var quest = set.Records.Quests.Values.First(static q => q is { Hidden: false, Disabled: false } && q.Trigger is not PlaySummoningQuestTrigger);
        quest.Rewards.Clear();
        quest.Trigger = new PlaySummoningQuestTrigger();
        var told = new ScreenCheck(root, set).Run().ConvertAll(static p => $"{p.Place}> {p.Text}");
        Assert.Collection(told,
            static p => Assert.StartsWith($"Rooms[1].EntryZubelCost> to enter costs {-30}", p),
            static p => Assert.StartsWith("Rooms[1].CardsZubelCost> the room's cards cost 0", p),
            static p => Assert.StartsWith("Rooms[1].TradingCards[4]> the room sells the card", p),
            static p => Assert.StartsWith("Trigger> without an ActionPointFilter only creatures for 1 point count", p),
            static p => Assert.StartsWith("Rewards> the quest pays nothing", p));
    }

    private static string Content([CallerFilePath] string file = "") => Path.Combine(Path.GetDirectoryName(file)!, "../../content");
}
