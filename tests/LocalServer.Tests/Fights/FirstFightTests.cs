/*
 * Lets computer players fight each other in a FightRoom and checks how strong, how quick and how
 * sensible they are. A test takes the shipped cards or fills a CardBox with one or two of its own,
 * builds a room for two entrants, listens to the event batches of Happened, calls Start and then
 * Update. The room reads the time from a delegate. Where that stands still and the thinking time
 * is zero, a single Update plays the whole fight; elsewhere the test moves its own clock between
 * updates and compares when things happened.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Checks;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.LocalServer;
using Corvane.ZEP.LocalServer.Fights;
using Corvane.ZEP.LocalServer.Fights.Computers;
using Corvane.ZEP.LocalServer.Services;
using EventType = Corvane.ZEP.Games.Events.GameEventData.Types.EventType;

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
        // The percentage is cut to a whole number: 80 wins of 120 give 66 and fail, 81 give 67 and
        // pass.
        const int FIGHTS = 120;
        var set = CardSet.Read(ShippedCardsTests.ContentFolder(), []);
        var cards = new FightCards(set.Records, set.Rules);
        using var server = new ServerHost(new() { Cards = cards, HasGodsToWin = true, HasLessons = true });
        var account = server.Accounts.CreateGuest("en", "Ann").Account;
        var residents = new Residents(server.Realm);
        // ToList finishes the search for rivals, which goes through the one server and account,
        // before AsParallel starts. Only the fights run side by side, each in a room of its own.
        // Even seeds play Grask and odd ones Wardel, 60 fights for either.
        int wins = Enumerable.Range(0, FIGHTS).Select(seed =>
        {
            var deck = cards.PresetDecks.First(d => d.God == (seed % 2 == 0 ? God.Grask : God.Wardel));
            return (Seed: seed, Player: new FightEntrant(null, new(), deck.God, "", deck.TradingCardIds) { Skill = new(100, 20, TimeSpan.Zero) },
                Rival: residents.Find(account, type, deck.God, deck.TradingCardIds)!);
        }).ToList().AsParallel().Count(f =>
        {
            // The seed of the pair also seeds its room, so a fight doesn't depend on the order in
            // which the threads come to it.
            var room = new FightRoom(new() { ThinkingTime = TimeSpan.Zero }, type, cards, new((ulong)f.Seed), [f.Player, f.Rival], static () => TimeSpan.Zero, static (_, _) => { });
            room.Start();
            room.Update();
            // The order of players isn't fixed here, so the winner is traced back to his entrant
            // through his seat. A fight without a winner counts as not won.
            return room.Fight.End!.Winner is { } winner && room.Seats[winner.Number].Entrant == f.Player;
        });
        Assert.InRange(wins * 100 / FIGHTS, 67, 100);
    }

    /// <summary>He thinks before each play, and not about having none left.</summary>
    [Fact]
    public void The_computer_ends_its_turn_when_its_last_play_has_been_seen()
    {
        var box = new CardBox();
        box.AddSummon(1, cost: 1, attack: 1, life: 2, movement: 4);
        // The room's delegate captures this variable, so the loop below moves the room's time by
        // changing it.
        var now = TimeSpan.Zero;
        var (pace, look) = (TimeSpan.FromSeconds(2), TimeSpan.FromSeconds(1));
        var entrant = MakeComputer(rests: 0, pace);
        var room = new FightRoom(new() { PlayersInOrder = true }, GameType.VersusIa, box.Cards, new(1), [entrant, entrant], () => now, static (_, _) => { });
        var (plays, ends, last) = (0, 0, TimeSpan.Zero);
        // The time of the latest play or turn's end is kept in last, and both checks measure from
        // there. A play has to come at least 2 seconds after it, the end of a turn at most 1
        // second after it.
        room.Happened += batch =>
        {
            if (batch.Any(static e => e.EventType == EventType.CardToBePlayed))
            {
                Assert.True(now - last >= pace);
                (last, plays) = (now, plays + 1);
            }
            else if (batch.Any(static e => e.EventType == EventType.TurnEnded))
            {
                Assert.True(now - last <= look);
                (last, ends) = (now, ends + 1);
            }
        };
        // The clock moves on after each update, in steps of a tenth of a second. Both players are
        // computers, so four ends are two turns for each.
        for (room.Start(); ends < 4; now += TimeSpan.FromSeconds(0.1))
            room.Update();
        // Without this a computer that only ended its turns could pass. More plays than ends also
        // means that some turn had two plays, so that the pause between plays was measured.
        Assert.True(plays > ends);
    }

    /// <summary>However quick he is; but a card that has been read is only looked at.</summary>
    [Fact]
    public void The_computer_leaves_time_to_read_a_new_card_before_its_next_one()
    {
        // The card costs nothing, so points never hold up the next play, and the time between
        // plays is what the computer waits of its own accord.
        var box = new CardBox();
        box.AddSummon(1, cost: 0, attack: 1, life: 2, movement: 4);
        var now = TimeSpan.Zero;
        var entrant = MakeComputer(rests: 0, TimeSpan.FromSeconds(0.8));
        var room = new FightRoom(new() { PlayersInOrder = true }, GameType.VersusIa, box.Cards, new(1), [entrant, entrant], () => now, static (_, _) => { });
        var plays = new List<double>();
        room.Happened += batch => plays.AddRange(batch.Where(static e => e.EventType == EventType.CardToBePlayed).Select(_ => now.TotalSeconds));
        for (room.Start(); plays.Count < 3; now += TimeSpan.FromSeconds(0.1))
            room.Update();
        // The card is new to the onlooker at the first play, so the second waits nearly three
        // seconds although the pace is 0.8.
        Assert.InRange(plays[1] - plays[0], 2.7, 3);
        // The deck holds nothing but card 1, so the second play shows a card that is already
        // known, and about one second is enough. The ranges leave room for the clock's steps of
        // 0.1.
        Assert.InRange(plays[2] - plays[1], 1, 1.3);
    }

    /// <summary>Who leaves points and cards lying looks as if he had gone away.</summary>
    [Fact]
    public void The_easiest_rival_spends_his_points_on_his_cheapest_creatures()
    {
        const uint CHEAP = 1, DEAR = 2;
        var box = new CardBox();
        box.AddSummon(CHEAP, cost: 1, attack: 1, life: 2, movement: 4);
        box.AddSummon(DEAR, cost: 2, attack: 3, life: 3, movement: 4);
        // He slips as much as he can but never rests, so a turn that ends early isn't due to a
        // pause that he was allowed.
        var skill = new ComputerSkill(100, 0, TimeSpan.Zero) { IsModest = true };
        // Even places get the cheap card and odd ones the dear one, 23 and 22 of the 45.
        var entrant = MakeComputer(rests: 0, TimeSpan.Zero) with { Skill = skill, Deck = [.. Enumerable.Range(0, 45).Select(static i => (TradingCardId)(i % 2 == 0 ? CHEAP : DEAR))] };
        var room = new FightRoom(new() { ThinkingTime = TimeSpan.Zero }, GameType.VersusIa, box.Cards, new(1), [entrant, entrant], static () => TimeSpan.Zero, static (_, _) => { });
        // The first counts the plays of the running turn and goes back to 0 when it ends; the
        // others add up over the whole fight.
        var (plays, later, turns) = (0, 0, 0);
        room.Happened += batch =>
        {
            // The end of a turn is looked for first. Otherwise plays++ lets the first play of a
            // turn pass unchecked, since it is 0 then, and any further one comes to the check.
            if (batch.Any(static e => e.EventType == EventType.TurnEnded))
                (plays, turns) = (0, turns + 1);
            else if (batch.FirstOrDefault(static e => e.EventType == EventType.CardToBePlayed) is { } play && plays++ > 0)
            {
                later++;
                // After his first play he may take the dear card only if nothing in his hand costs
                // 1 or less.
                Assert.True(play.Uint1 == CHEAP || room.Fight.Current.Hand.TrueForAll(static c => c.Cost > 1));
            }
        };
        room.Start();
        room.Update();
        // The check above says nothing if he stops after one card. With 21 turns there have to be
        // at least 11 later plays.
        Assert.True(later > turns / 2, $"{later} later plays in {turns} turns");
    }

    /// <summary>What a die decides he only guesses, until he plays the card.</summary>
    [Fact]
    public void A_thought_throws_no_dice()
    {
        const uint SHADOW = 2;
        var box = new CardBox();
        box.AddSummon(1, cost: 1, attack: 3, life: 4, movement: 4);
        // A throw of 1 to 6 with -7 added lies between -6 and -1, so the spell weakens its target
        // however the die falls, and the computer has a reason to play it.
        box.Add(new SpellCardData { Id = SHADOW, CostAP = 1, CastTarget = CastTarget.OpponentSummon },
            "[{'Do': 'Attack', 'Value': {'$type': 'com.corvane.zep.data.DiceValue', 'DiceCount': 1, 'Dice': 6, 'FixedValue': -7}}]");
        var entrant = MakeComputer(rests: 0, TimeSpan.Zero) with { Deck = [.. Enumerable.Range(0, 45).Select(static i => (TradingCardId)(uint)(1 + (i % 2)))] };
        var room = new FightRoom(new() { ThinkingTime = TimeSpan.Zero }, GameType.VersusIa, box.Cards, new(1), [entrant, entrant], static () => TimeSpan.Zero, static (_, _) => { });
        var (plays, throws) = (0, 0);
        room.Happened += batch =>
        {
            plays += batch.Count(static e => e is { EventType: EventType.CardToBePlayed, Uint1: SHADOW });
            throws += batch.Count(static e => e.EventType == EventType.DiceThrow);
        };
        room.Start();
        room.Update();
        Assert.True(plays > 0);
        // One throw belongs to each play of the spell. A throw made while thinking and told to the
        // listeners would make throws the larger number. The line before rules out that 0 is
        // compared with 0.
        Assert.Equal(plays, throws);
    }

    /// <summary>That is told, but whoever plays against him isn't left waiting.</summary>
    [Fact]
    public void A_computer_that_fails_to_think_ends_its_turn()
    {
        var box = new CardBox();
        box.AddSummon(1, cost: 1, attack: 1, life: 2, movement: 4);
        var now = TimeSpan.Zero;
        var entrant = MakeComputer(rests: 0, TimeSpan.FromSeconds(1));
        var room = new FightRoom(new() { PlayersInOrder = true }, GameType.VersusIa, box.Cards, new(1), [entrant, entrant], () => now, static (_, _) => { });
        // The hand is kept so that a null can be put in and taken out behind the room's back.
        var hand = room.Fight.Players[0].Hand;
        // Lets the fight run until the first player has begun his first turn, because his thinking
        // is what shall fail.
        for (room.Start(); room.Fight.Players[0].Turn == 0; now += TimeSpan.FromSeconds(0.5))
            room.Update();
        hand.Add(null!);
        // The computer stumbles over the null in its hand, and the exception comes out of Update
        // to the caller. If the turn passed to the rival without one, the loop would end and
        // Throws would fail.
        Assert.Throws<NullReferenceException>(() =>
        {
            for (; room.Fight.Current.Number == 0; now += TimeSpan.FromSeconds(0.5))
                room.Update();
        });
        hand.Remove(null!);
        // The exception skipped the loop's step, so the clock stands where it stood. One more
        // update at that same time is enough for the rival to be in his first turn.
        room.Update();
        Assert.Equal(1, room.Fight.Players[1].Turn);
    }

    /// <summary>
    /// The deck is 45 times card 1, so a test has to add that card to its box. He never slips;
    /// tests that want another skill or deck replace it using with. One entrant may take both
    /// seats.
    /// </summary>
    private static FightEntrant MakeComputer(int rests, TimeSpan pace)
        => new(null, new(), God.Grask, "", [.. Enumerable.Repeat((TradingCardId)1, 45)]) { Skill = new(0, rests, pace) };
}
