/*
 * Lets two computer players fight with a made-up card box and checks the diary's account against
 * what the fight leaves behind. The room hands each batch of events to the diary, which counts
 * deeds for each player. The expected numbers come from elsewhere: graveyards, board and relics of
 * the finished fight. One side's losses must be the other side's deeds.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.LocalServer.Fights;
using EventType = Corvane.ZEP.Games.Events.GameEventData.Types.EventType;

namespace LocalServer.Tests.Fights;

public class FightDiaryTests
{
    [Fact]
    public void The_diary_knows_who_did_what()
    {
        const uint CREATURE = 1, SPELL = 2;
        var box = new CardBox();
        box.AddSummon(CREATURE, cost: 1, attack: 2, life: 2, movement: 4);
        box.AddDamageSpell(SPELL, cost: 1, damage: 2);
        // Each fifth card is a spell, so 45 cards make 9 spells and 36 creatures.
        TradingCardId[] deck = [.. Enumerable.Range(0, 45).Select(i => (TradingCardId)(i % 5 == 0 ? SPELL : CREATURE))];
        var entrant = new FightEntrant(null, new(), God.Skarn, "", deck) { Skill = new(50, 10, TimeSpan.Zero) };
        var beginner = new FightEntrant(null, new(), God.Skarn, "", deck) { Skill = new(100, 80, TimeSpan.Zero) };
        FightRoom room;
        FightDiary diary;
        int recalls;
        ulong seed = 4;
        do
        {
            // Each seed gets a new room and a new diary, so this count must start anew, too.
            recalls = 0;
            room = new(new() { Prisms = [] }, GameType.IaVsIa, box.Cards, new(seed), [entrant, beginner], () => TimeSpan.Zero, (_, _) => { });
            diary = new(room.Fight);
            // The diary has to listen before the start, or it would miss the first batches.
            room.Happened += diary.Read;
            room.Happened += batch => recalls += batch.Count(e => e is { EventType: EventType.FightObjectRemoved, Bool1: false });
            room.Start();
            room.Update();
        }
        // Some fights end with an empty pile.
        while (!room.Fight.Players.Any(p => room.Fight.RelicsOf(p).Count(r => r is { IsGone: true, IsTrue: true }) == 2) && ++seed < 20);

        var fight = room.Fight;
        FightDeeds[] deeds = [diary.Of(fight.Players[0], deck), diary.Of(fight.Players[1], deck)];
        foreach (var player in fight.Players)
        {
            // Deeds lie at their player's number, 0 or 1, so 1 minus it is the rival.
            var (own, others) = (deeds[player.Number], deeds[1 - player.Number]);
            Assert.Equal(player.Graveyard.Count(c => c.Printing == CREATURE), others.Kills);
            Assert.Equal(fight.RelicsOf(player).Count(r => r.IsGone), others.Destroyers.Count);
            Assert.Equal(fight.RelicsOf(player).Count(r => r is { IsGone: true, IsTrue: true }), others.TrueRelicsDestroyed);
            Assert.Equal(fight.RelicsOf(player).Count(r => r.IsRevealed), others.RelicsRevealed);
            Assert.Equal((own.OwnTrueRelicsLost, own.OwnFalseRelicsLost), (others.TrueRelicsDestroyed, others.FalseRelicsDestroyed));
        }
        // What was played lies in a graveyard, stands on the board or was taken back.
        Assert.Equal(fight.Players.Sum(p => p.Graveyard.Count + fight.SummonsOf(p).Count()) + recalls, deeds.Sum(d => d.Played.Count));
        Assert.InRange(deeds.Sum(d => d.Kills), 6, 90);
        // The seeds 4 to 19 are tried; if none brought two true relics down, this fails.
        Assert.Equal(2, deeds.Max(d => d.TrueRelicsDestroyed));
    }
}
