using com.corvane.zep.data;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.LocalServer.Fights;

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
        TradingCardId[] deck = [.. Enumerable.Range(0, 45).Select(i => (TradingCardId)(i % 5 == 0 ? SPELL : CREATURE))];
        var entrant = new FightEntrant(null, new(), God.Skarn, "", deck) { Skill = new(50, 10, TimeSpan.Zero) };
        var room = new FightRoom(new() { Prisms = [] }, GameType.IaVsIa, box.Cards, new(1), [entrant, entrant], () => TimeSpan.Zero, (_, _) => { });
        var diary = new FightDiary(room.Fight);
        room.Happened += diary.Read;
        room.Start();
        room.Update();

        var fight = room.Fight;
        foreach (var q in fight.Players) Console.WriteLine($"DBG {q.Number} pile {q.Pile.Count} hand {q.Hand.Count} grave {q.Graveyard.Count} board {fight.SummonsOf(q).Count()} played {diary.Of(q, deck).Played.Count}: {string.Join(",", diary.Of(q, deck).Played.CountBy(c => c))} {string.Join(",", q.Graveyard.CountBy(c=>c.Printing))}");
        FightDeeds[] deeds = [diary.Of(fight.Players[0], deck), diary.Of(fight.Players[1], deck)];
        foreach (var player in fight.Players)
        {
            var (own, others) = (deeds[player.Number], deeds[1 - player.Number]);
            // Without cards that come back, each that was played lies in the graveyard or stands on the board.
            Assert.Equal(player.Graveyard.Count + fight.SummonsOf(player).Count(), own.Played.Count);
            Assert.Equal(player.Graveyard.Count(c => c.Printing == CREATURE), others.Kills);
            Assert.Equal(fight.RelicsOf(player).Count(r => r.IsGone), others.Destroyers.Count);
            Assert.Equal(fight.RelicsOf(player).Count(r => r.IsRevealed), others.RelicsRevealed);
            Assert.Equal((own.OwnTrueRelicsLost, own.OwnFalseRelicsLost), (others.TrueRelicsDestroyed, others.FalseRelicsDestroyed));
        }
        Assert.True(deeds[0].Kills + deeds[1].Kills > 5 && deeds.Max(d => d.TrueRelicsDestroyed) == 2);
    }
}
