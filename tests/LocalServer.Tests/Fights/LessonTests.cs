/*
 * Plays the three lessons through a FightService, with the test class itself as the host that
 * hands out the entrant and receives the events. Play repeats a round of commands, a step of the
 * clock and an update until the fight has ended, and calls TakeTurn once in each of the pupil's
 * turns. TakeTurn follows the lesson's advice or, in turns without any, a ComputerPlayer, and
 * sends cards through Put. Put remembers the creatures by turn; the advice refers to them later,
 * and Send uses them to notice when one of them strikes twice.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Checks;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Games.GamesCreationPublicProtocol;
using Corvane.ZEP.Games.GamesInitPublicProtocol;
using Corvane.ZEP.Games.GamesPlayingPublicProtocol;
using Corvane.ZEP.Games.GamesPublicProtocol;
using Corvane.ZEP.LocalServer.Fights;
using Corvane.ZEP.LocalServer.Fights.Computers;
using Corvane.ZEP.LocalServer.Fights.Refereeing;
using Google.Protobuf;
using static Corvane.ZEP.Games.GamesInitPublicProtocol.PlayerReadyCmd.Types;
using EventType = Corvane.ZEP.Games.Events.GameEventData.Types.EventType;

namespace LocalServer.Tests.Fights;

/// <summary>Plays the lessons as they are written, wherever the pupil puts his creatures. Whoever changes a card hears here which lesson it breaks.</summary>
public sealed class LessonTests : IFightHost
{
    private const string PUPIL = "Ann";

    /// <summary>
    /// Static fields are initialised from top to bottom, so the folder has to stand before the set
    /// and the set before the cards.
    /// </summary>
    private static readonly string s_folder = ShippedCardsTests.ContentFolder();
    private static readonly CardSet s_set = CardSet.Read(s_folder, []);
    private static readonly FightCards s_cards = new(s_set.Records, s_set.Rules, Lesson.ReadAll(Path.Combine(s_folder, "lessons")));

    /// <summary>
    /// The key is the pupil's turn in which the creature was put down, so that a place such as T4
    /// in a lesson finds the one from turn 4.
    /// </summary>
    private readonly Dictionary<int, Summon> m_creatures = [];

    // Who has struck in this turn.
    private readonly HashSet<int?> m_strikers = [];

    /// <summary>
    /// Read by the services through a delegate. It isn't set back between fights and so only ever
    /// runs forward.
    /// </summary>
    private TimeSpan m_now;
    private bool m_hasStruckAgain;

    /// <summary>
    /// Messages that carry no events are passed over. Strikers of both sides go into the set; Add
    /// returns false for a number that is already there, and then it counts if the number belongs
    /// to a creature that the pupil has put down.
    /// </summary>
    void IFightHost.Send(string player, IMessage message)
    {
        foreach (var e in (message as GameEventsEvent)?.Events.ToList() ?? [])
        {
            if (e.EventType == EventType.TurnStarted)
                m_strikers.Clear();
            else if (e.EventType == EventType.FightStarted && !m_strikers.Add(e.Int1))
                m_hasStruckAgain |= m_creatures.Values.Any(c => c.Number == e.Int1);
        }
    }

    /// <summary>
    /// Whatever deck is asked for, the pupil gets the preset one of Grask, which is why the tests
    /// can send an empty DeckId.
    /// </summary>
    FightEntrant? IFightHost.FindEntrant(string player, CreateGameCmd request)
        => new(player, new(), God.Grask, "Grask", s_cards.PresetDecks.First(static d => d.God == God.Grask).TradingCardIds);

    IReadOnlyList<(GameFinishedEvent.Types.ResultHandlerType, IMessage)> IFightHost.Finish(string player, FightOutcome outcome) => [];

    [Theory]
    [InlineData(GameType.TutorialStep1)]
    [InlineData(GameType.TutorialStep2)]
    [InlineData(GameType.TutorialStep3)]
    public void Whoever_does_as_he_is_told_learns_all_and_wins(GameType type)
    {
        // The seed decides both the service's chance and where the pupil puts his cards, so 50
        // seeds are 50 different pupils who can be played again.
        const int PUPILS = 50;
        int victories = 0, turns = 0;
        for (ulong seed = 0; seed < PUPILS; seed++)
        {
            var relics = Play(type, seed, out var fight);
            bool hasWon = fight.End?.Winner == fight.Players[0];
            victories += hasWon ? 1 : 0;
            turns += fight.Players[0].Turn;
            if (type != GameType.TutorialStep1)
                continue;
            // The script says in these turns what has just broken, and once why somebody strikes twice.
            Assert.True(hasWon);
            // Play clears this flag at its start, so it has to be earned anew with each seed.
            Assert.True(m_hasStruckAgain);
            // The first true relic has to fall in the pupil's turn 5 and the first false one in
            // his turn 7.
            Assert.Equal((5, 7), (relics.First(static r => r.IsTrue).Turn, relics.First(static r => !r.IsTrue).Turn));
        }
        // The later ones can be lost, but not by many.
        Assert.InRange(victories, PUPILS * 4 / 5, PUPILS);
        // Newcomers need a turn or two more, and none of the three shall drag.
        Assert.InRange(turns / (double)PUPILS, 4.5, 9);
    }

    /// <summary>The pupil has seen the true ones opposite his own false ones.</summary>
    [Theory]
    [InlineData(GameType.TutorialStep2)]
    [InlineData(GameType.TutorialStep3)]
    public void Relics_that_change_places_are_found_elsewhere(GameType type)
    {
        for (ulong seed = 0; seed < 300; seed++)
        {
            var service = new FightService(s_cards, this, () => m_now, seed);
            service.Receive(PUPIL, new CreateGameCmd { Type = type, DeckId = new() });
            var fight = service.FindRoom(PUPIL)!.Fight;
            int[] rows = [0, 1, 2, 3, 4];
            // The relics are uncovered in an order that depends on the seed, so the exchange is
            // tried with many orders.
            new FightThrows(seed).Shuffle(rows);
            var (own, relics) = (fight.RelicsOf(fight.Players[0]), fight.RelicsOf(fight.Players[1]));
            foreach (int row in rows)
                fight.Damages.Reveal(relics[row]);
            Assert.Equal(2, relics.Count(static r => r.IsTrue));
            // Had the true ones stayed opposite his false ones, no row would hold a true relic on
            // both sides.
            Assert.Contains(rows, r => relics[r].IsTrue && own[r].IsTrue);
        }
    }

    [Fact]
    public void A_moment_goes_to_another_turn_by_its_number_and_its_card_comes_in_time()
    {
        string file = Path.GetTempFileName();
        try
        {
            string[] lines = File.ReadAllLines(Path.Combine(s_folder, "lessons", "1.txt"));
            // Two headings exchange their turns, the trunk going from 7 to 6 and the wickling from
            // 6 to 7. They are compared as whole lines, so renaming them in the lesson breaks this
            // test.
            File.WriteAllLines(file, lines.Select(static l => l switch { "turn 7 trunk" => "turn 6 trunk", "turn 6 wickling" => "turn 7 wickling", _ => l }));
            var lesson = Lesson.Read(file);
            Assert.Equal((6, 4), (lesson.Moments["trunk"], lesson.Moments["bunny"]));
            Assert.Equal((6, 7), (TurnOf(3010), TurnOf(3031)));
            // Skips the first five cards of the deal. The next two have to follow the new order of
            // the turns, 3010 for turn 6 before 3031 for turn 7.
            Assert.Equal([s_cards.PrintingOf(new(3010)), s_cards.PrintingOf(new(3031))], lesson.DealOwn(s_cards, []).Skip(5).Take(2));
            Assert.Equal("T4", lesson.Lines.Single(static l => l.IsAdvice && l.Number == 3015).Place);

            // Single also fails if the card is advised in two places or in none.
            int TurnOf(int card) => lesson.Lines.Single(l => l.IsAdvice && l.Number == card).Turn;
        }
        finally
        {
            File.Delete(file);
        }
    }

    /// <summary>Tells in which turns which relics of the rival fell.</summary>
    private List<(int Turn, bool IsTrue)> Play(GameType type, ulong seed, out Fight fight)
    {
        var service = new FightService(s_cards, this, () => m_now, seed);
        service.Receive(PUPIL, new CreateGameCmd { Type = type, DeckId = new() });
        var room = service.FindRoom(PUPIL)!;
        fight = room.Fight;
        // The first step gives index 1 and the third gives 3.
        var lesson = s_cards.Lessons[type - GameType.TutorialStep1 + 1];
        var throws = new FightThrows(seed);
        var fallen = new Dictionary<Relic, int>();
        var me = fight.Players[0];
        // One instance plays all the seeds of a case, so creatures and the flag of the fight
        // before have to go.
        m_creatures.Clear();
        m_hasStruckAgain = false;
        // Several rounds may pass within one turn. This holds the last turn that was played, so
        // that none is played twice.
        int done = 0;
        for (int i = 0; fight.End == null; i++)
        {
            // Each round is 2 seconds of fight time, so a fight gets a little over an hour before
            // it counts as stuck.
            Assert.True(i < 2000, $"{type} with {seed} doesn't end; turn {me.Turn}");
            // Every phase is reported in every round, together with an empty choice of cards to
            // swap, so the loop needn't know what the room is waiting for.
            foreach (var phase in Enum.GetValues<PhaseDone>())
                room.Receive(PUPIL, new PlayerReadyCmd { Phase = phase });
            room.Receive(PUPIL, new MulliganChoiceCmd());
            m_now += TimeSpan.FromSeconds(2);
            service.Update();
            // A fallen relic is met again in each later round; TryAdd keeps the turn in which it
            // was first seen gone. Those that fall in the rival's turn get the number of the
            // pupil's latest one.
            foreach (var relic in fight.RelicsOf(me.Opponent).Where(static r => r.IsGone))
                fallen.TryAdd(relic, me.Turn);
            if (fight.Current != me || me.Turn == done)
                continue;
            done = me.Turn;
            TakeTurn(room, lesson, throws);
        }
        return [.. fallen.Select(static f => (f.Value, f.Key.IsTrue))];
    }

    private void TakeTurn(FightRoom room, Lesson lesson, FightThrows throws)
    {
        var (fight, me) = (room.Fight, room.Fight.Players[0]);
        var advice = lesson.Lines.Where(l => l.IsAdvice && l.Turn == me.Turn).ToList();
        foreach (var line in advice)
        {
            var card = me.Hand.Find(c => c.Data.Id.Value == line.Number);
            Assert.True(card != null, $"In turn {me.Turn} the pupil has no {line.Number}");
            var spots = fight.Aiming.SpotsFor(card, me, card.Data.CastTarget).ToList();
            // Who has put nothing there that turn has met somebody.
            var aim = line.Place is not ['T', .. var turn] ? null
                : m_creatures.GetValueOrDefault(int.Parse(turn, System.Globalization.CultureInfo.InvariantCulture)) ?? fight.SummonsOf(me.Opponent).Last();
            // If the card takes a second target, the named creature is that one and the card
            // itself goes to a cell. Otherwise the creature is what the card is aimed at.
            var second = card.Data.SecondaryTarget.Count > 0 && aim != null ? new Spot(aim) : (Spot?)null;
            if (aim != null && second == null)
            {
                spots.RemoveAll(s => s.Piece != aim);
            }
            else
            {
                // Where there is something to break, and nobody in the way.
                var free = spots.FindAll(s => !fight.RelicsOf(me.Opponent)[s.Cell!.Value.Y].IsGone && !fight.Objects.OfType<Summon>().Any(o => o.Cell.Y == s.Cell.Value.Y));
                // If no such row is left, any permitted spot will do.
                spots = free.Count > 0 ? free : spots;
            }
            Assert.True(spots.Count > 0, $"In turn {me.Turn} {line.Number} can be put nowhere");
            // The choice among the spots is left to chance, as the lesson has to work wherever the
            // pupil puts his card.
            Put(room, card, throws.OneOf(spots), second);
            // A refused card stays in the hand, so this notices a play that the room didn't
            // accept.
            Assert.DoesNotContain(card, me.Hand);
        }
        // Where the lesson advises something he does just that. In other turns he plays as a
        // computer would, until it has no more ideas or the fight is over.
        while (advice.Count == 0 && fight.End == null && new ComputerPlayer(fight, me, throws).Choose() is { } idea)
        {
            // The idea counts on the point from the reserve, so that has to be fetched before the
            // card is sent.
            if (idea.NeedsReserve)
                room.Receive(PUPIL, new UseAPReserveCmd());
            Put(room, idea.Card, idea.Aim, idea.SecondAim);
            // The card was refused. The state hasn't changed, and trying on could go round for
            // ever.
            if (me.Hand.Contains(idea.Card))
                break;
        }
        room.Receive(PUPIL, new EndOfTurnCmd());
    }

    private void Put(FightRoom room, FightCard card, Spot aim, Spot? second)
    {
        var me = room.Fight.Players[0];
        room.Receive(PUPIL, new PlayCardCmd
        {
            CardId = card.Number, Location = Aiming.LocationOf(aim, card.Data.CastTarget),
            SecondaryLocation = second is { } other ? Aiming.LocationOf(other, card.Data.SecondaryTarget[0]) : null,
        });
        // Looks at the cell after the play and notes nothing if no creature stands there. TryAdd
        // keeps the first creature of a turn if several are put down.
        if (card.Data is SummonCardData && aim.Cell is { } cell && room.Fight.SummonAt(cell) is { } creature)
            m_creatures.TryAdd(me.Turn, creature);
    }
}
