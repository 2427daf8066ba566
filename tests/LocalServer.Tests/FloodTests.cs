/*
 * Floods a server of its own for a second with one kind of message, or with a pair that does and
 * undoes, and counts what another player hears of it.
 */
using com.corvane.zep.data;
using Corvane.ZEP.LocalServer;

namespace LocalServer.Tests;

/// <summary>./dev floods tries all messages.</summary>
public sealed class FloodTests
{
    [Theory]
    [InlineData("FastChatCmd")]
    [InlineData("WatchGameRequestCmd StopWatchingCmd")]
    [InlineData("CreateFriendlyGameCmd CancelFriendlyGameCreationCmd")]
    [InlineData("CreateFriendInviteCmd DeleteFriendInviteCmd")]
    public async Task Nobody_floods_another_player(string kind)
    {
        var box = new CardBox();
        box.AddSummon(1, cost: 1, attack: 1, life: 2, movement: 4);
        var deck = Guid.NewGuid();
        box.Records.DeckPresets.Add(deck, new DeckPresetData(deck, "First", God.Skarn, true, true) { TradingCardIds = [.. Enumerable.Repeat((TradingCardId)1, 45)] });
        using var server = new ServerHost(new() { Cards = box.Cards, Seed = 1 });
        var result = await Flood.Try(server, kind, TimeSpan.FromSeconds(1));
        // The lower bound shows that messages do get through, the upper one that they are held
        // back.
        Assert.InRange(result.Heard, 5, 100);
    }
}
