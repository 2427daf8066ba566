using com.corvane.zep.data;
using Corvane.ZEP.Checks;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.LocalServer;
using Corvane.ZEP.LocalServer.Fights;
using Corvane.ZEP.LocalServer.Services;

namespace LocalServer.Tests.Fights;

/// <summary>What waits behind the lessons: nobody is sent away with a defeat.</summary>
public sealed class FirstFightTests
{
    /// <summary>With the decks of his first gods, playing anything anywhere that isn't quite senseless, and often nothing.</summary>
    [Theory]
    [InlineData(GameType.VersusIa)]
    [InlineData(GameType.RandomRanked)]
    public void An_awkward_player_wins_two_of_three(GameType type)
    {
        const int FIGHTS = 120;
        var set = CardSet.Read(ShippedCardsTests.ContentFolder(), []);
        var cards = new FightCards(set.Records, set.Rules);
        using var server = new ServerHost(new() { Cards = cards, HasGodsToWin = true, HasLessons = true });
        var account = server.Accounts.CreateGuest("en", "Ann").Account;
        var residents = new Residents(server.Realm);
        int wins = Enumerable.Range(0, FIGHTS).Select(seed =>
        {
            var deck = cards.PresetDecks.First(d => d.God == (seed % 2 == 0 ? God.Grask : God.Wardel));
            return (Seed: seed, Player: new FightEntrant(null, new(), deck.God, "", deck.TradingCardIds) { Skill = new(100, 20, TimeSpan.Zero) },
                Rival: residents.Find(account, type, deck.TradingCardIds)!);
        }).ToList().AsParallel().Count(f =>
        {
            var room = new FightRoom(new() { ThinkingTime = TimeSpan.Zero }, type, cards, new((ulong)f.Seed), [f.Player, f.Rival], static () => TimeSpan.Zero, static (_, _) => { });
            room.Start();
            room.Update();
            return room.Fight.End!.Winner is { } winner && room.Seats[winner.Number].Entrant == f.Player;
        });
        Assert.InRange(wins * 100 / FIGHTS, 67, 100);
    }
}
