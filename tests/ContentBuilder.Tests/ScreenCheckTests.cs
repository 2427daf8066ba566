/*
 * Runs ScreenCheck on the game's own content folder and on copies spoilt in memory. Each test
 * reads its own CardSet, changes some records and compares the problems that Run gives, so nothing
 * is written to disk. The numbers depend on that content: a full page or a room with four cards
 * must stay so for the expected indexes to hold.
 */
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
        // The content must be clear of problems first, or the five below would not be the whole
        // list.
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

    [Fact]
    public void A_page_of_the_album_that_is_too_full_is_told()
    {
        string root = Content();
        var set = CardSet.Read(root, []);
        // The page already has its 10 pieces, so the new one gets index 10; the other page holds
        // 2.
        set.Records.OfferingSheets[1].Offerings.Add(501);
        set.Records.OfferingSheets[6].Offerings.Add(502);
        Assert.Equal(["Offerings[10]> nobody will see 501: a page of these has room for 10", "Offerings[2]> nobody will see 502: a page of these has room for 2"],
            new ScreenCheck(root, set).Run().Select(static p => $"{p.Place}> {p.Text.Split(';')[0]}").Order());
    }

    [Fact]
    public void A_piece_of_the_album_without_its_picture_is_told()
    {
        string root = Content();
        var set = CardSet.Read(root, []);
        // The picture's name follows the Id, not the key under which the record is found. Three
        // changes give four problems, as 399 lacks both its big and its mini picture.
        set.Records.Offerings[101].Id = 199;
        set.Records.Offerings[301].Id = 399;
        set.Records.OfferingSheets[2].Id = 22;
        Assert.Equal(["book/book_399", "book/book_mini_399", "puzzle/puzzle_sheet_22", "story/story_199"],
            new ScreenCheck(root, set).Run().Select(static p => p.Text.Split("offerings/")[1].Replace(".svg", "")).Order());
    }

    /// <summary>
    /// The compiler fills in the path of this source file, so the tests need the source tree where
    /// it was compiled; callers pass nothing.
    /// </summary>
    private static string Content([CallerFilePath] string file = "") => Path.Combine(Path.GetDirectoryName(file)!, "../../content");
}
