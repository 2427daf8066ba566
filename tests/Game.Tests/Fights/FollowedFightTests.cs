/*
 * Plays whole fights in a FightRoom, without a game running, and checks that each client's model
 * agrees with the server's fight. Fought sends commands for both seats, picked by ComputerPlayer;
 * the room answers through Send, which feeds one Follower per entrant key. After each command that
 * Receive passes on, Compare sets the server's description of the fight beside the follower's.
 * Links decides whether a player drops out now and then, and how he returns. Every draw comes from
 * the seed, which the failure texts name. The followers share the static ZepMain.Fight, so a
 * follower has to be focused before ZepMain is read on its behalf.
 */
using com.corvane.zep.data;
using Corvane.Logging;
using Corvane.ZEP.Checks;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Games.GamesCreationPublicProtocol;
using Corvane.ZEP.Games.GamesInitPublicProtocol;
using Corvane.ZEP.Games.GamesPlayingPublicProtocol;
using Corvane.ZEP.Games.GamesPublicProtocol;
using Corvane.ZEP.LocalServer.Fights;
using Corvane.ZEP.LocalServer.Fights.Computers;
using Corvane.ZEP.LocalServer.Fights.Refereeing;
using Corvane.ZEP.Targets;
using Google.Protobuf;
using Xunit.Abstractions;
using static Corvane.ZEP.Games.GamesInitPublicProtocol.PlayerReadyCmd.Types;

namespace Game.Tests.Fights;

/// <summary>Two clients follow whole fights and always know what the server lets them know.</summary>
public sealed class FollowedFightTests : IDisposable
{
    // More of them were played when this was written; these show that nothing has changed.
    private const int FIGHTS = 40;

    private readonly ITestOutputHelper m_output;
    /// <summary>
    /// A field initializer runs before the constructor's body, so this holds the writer that was in
    /// use before the constructor replaces it.
    /// </summary>
    private readonly TextWriter m_log = LogOutput.Writer;

    public FollowedFightTests(ITestOutputHelper output)
    {
        m_output = output;
        // Cards thrown together have much to complain of.
        LogOutput.Writer = TextWriter.Null;
    }

    /// <summary>
    /// The writer and the fight in ZepMain are static and would outlive this test, so both are put
    /// back here.
    /// </summary>
    public void Dispose()
    {
        LogOutput.Writer = m_log;
        ZepMain.ClearFightInfo();
    }

    [Theory]
    [InlineData(5, Links.Steady)]
    [InlineData(4, Links.Steady)]
    [InlineData(3, Links.Steady)]
    [InlineData(5, Links.Resumed)]
    [InlineData(5, Links.Rejoined)]
    public void Models_of_both_players_follow_any_fight(int rows, Links links)
    {
        LoggedErrors.Expect("There is no trading card");
        for (ulong seed = 0; seed < FIGHTS; seed++)
        {
            // Cards, decks and fight all hang on the seed, so a seed named in a failure is enough
            // to play the same fight again.
            var cards = new RandomCards(seed);
            new Fought(seed, rows, links, m_output, cards.Records, cards.Cards, cards.Entrant).PlayOut();
        }
    }

    /// <summary>Each player has a deck of the cards that players collect, of whatever god.</summary>
    [Theory]
    [InlineData(Links.Steady)]
    [InlineData(Links.Rejoined)]
    public void Models_of_both_players_follow_fights_with_the_real_cards(Links links)
    {
        var set = CardSet.Read(Path.Combine(Content.Folder, "server"), []);
        var cards = new FightCards(set.Records, set.Rules);
        // Sorted because the draws below pick by position: with another order the same seed would
        // deal other decks.
        var kinds = set.Records.Cards.Values.Where(c => c.ExtensionId == 1).Select(c => cards.PrintingOf(c.Id)).OrderBy(c => c.Value).ToList();
        for (ulong seed = 0; seed < FIGHTS; seed++)
        {
            var throws = new FightThrows(seed);
            // The function runs once for A and once for B and draws from the same throws, so the
            // two decks of 45 differ. Cards are drawn with replacement, so a deck may hold a card
            // several times.
            new Fought(seed, 5, links, m_output, set.Records, cards,
                key => new(key, new(), God.Grask, "", [.. Enumerable.Range(0, 45).Select(_ => throws.OneOf(kinds))])).PlayOut();
        }
    }

    /// <summary>What happens to the clients' links.</summary>
    public enum Links { Steady, Resumed, Rejoined }

    private sealed class Fought
    {
        private readonly Dictionary<string, Follower> m_followers = new() { ["A"] = new(), ["B"] = new() };
        /// <summary>
        /// What the batches sent to A have told since the last command, kept only for the failure
        /// text.
        /// </summary>
        private readonly List<string> m_latest = [];
        private readonly FightRoom m_room;
        private readonly FightThrows m_throws;
        private readonly ITestOutputHelper m_output;
        private readonly ulong m_seed;
        private readonly Links m_links;
        /// <summary>
        /// The seat whose link is down, or null. There is one at most: whoever is on turn is
        /// brought back before the other can be lost.
        /// </summary>
        private FightSeat? m_away;

        public Fought(ulong seed, int rows, Links links, ITestOutputHelper output, GameRecords records, FightCards cards, Func<string, FightEntrant> enter)
        {
            m_links = links;
            m_seed = seed;
            m_output = output;
            CardModels.Use(records);
            // Seeded one higher than the room, so that the players' choices don't run in step with
            // the room's own chances.
            m_throws = new(seed + 1);
            // The room's time stands still at zero, so a fight moves on by commands alone.
            m_room = new(new() { Rows = rows }, GameType.Friendly, cards, new(seed), [enter("A"), enter("B")],
                () => TimeSpan.Zero, Send);
        }

        public void PlayOut()
        {
            m_room.Start();
            Ready(PhaseDone.Loading);
            // Both seats swap before anything is compared: Compare returns early while a seat has
            // yet to swap, so the first choice passes unchecked and the second brings the first
            // comparison.
            foreach (var seat in m_room.Seats)
                Receive(seat, new MulliganChoiceCmd
                {
                    CardIds = { new ComputerPlayer(m_room.Fight, seat.Player, m_throws).ChooseSwaps() },
                });
            Compare("mulligan");
            Ready(PhaseDone.Mulligan);
            // Nothing here limits the number of turns; the loop relies on the rules to bring the
            // fight to its end.
            while (m_room.Fight.End == null)
                PlayTurn();
        }

        private void PlayTurn()
        {
            var seat = m_room.Seats[m_room.Fight.Current.Number];
            // Who is on turn is there; the other may miss what he does.
            ComeBack(seat);
            // In one turn of three, unless links are steady, the player who is not on turn drops
            // out. Seats are numbered 0 and 1, so 1 - Number is the other one.
            if (m_links != Links.Steady && m_throws.Below(3) == 0)
                Lose(m_room.Seats[1 - seat.Player.Number]);
            // A new ComputerPlayer looks at the fight after each card, since the last one may have
            // changed what can be played. The turn stops when it has no idea left, when the fight
            // ends, or after 20 cards, which keeps an endless chain of plays from hanging the
            // test.
            for (int i = 0; i < 20 && m_room.Fight.End == null
                && new ComputerPlayer(m_room.Fight, seat.Player, m_throws).Choose() is { } idea; i++)
            {
                // The reserve has to be opened first, because the card can't be paid for without
                // it.
                if (idea.NeedsReserve)
                    Receive(seat, new UseAPReserveCmd());
                Receive(seat, new PlayCardCmd
                {
                    CardId = idea.Card.Number, Location = Aiming.LocationOf(idea.Aim, idea.Card.Data.CastTarget),
                    SecondaryLocation = idea.SecondAim is { } second ? Aiming.LocationOf(second, idea.Card.Data.SecondaryTarget[0]) : null,
                });
            }
            // A card may have ended the fight, and then there is no turn left to end.
            if (m_room.Fight.End != null)
                return;
            if (m_throws.Below(8) == 0)
                CompareTargets(seat);
            Receive(seat, new EndOfTurnCmd());
            Ready(PhaseDone.SummoningsMovement);
        }

        private void Lose(FightSeat seat)
        {
            // Marked before the room hears of it, so that Ready and Compare leave this seat out
            // from here on.
            m_away = seat;
            m_room.Leave(seat.Entrant.Key!);
        }

        /// <summary>
        /// Does nothing unless this seat is the one away. Resumed keeps the old follower and asks
        /// only for what came after its last root; Rejoined starts with an empty follower, which
        /// must learn everything from the server's account.
        /// </summary>
        private void ComeBack(FightSeat seat)
        {
            if (m_away != seat)
                return;
            // Cleared before Compare below, which would otherwise skip the very seat that has just
            // returned.
            m_away = null;
            string key = seat.Entrant.Key!;
            if (m_links == Links.Resumed)
            {
                m_room.Receive(key, new RecoInMatchSoftCmd { LastEventRecieved = m_followers[key].LastRoot });
            }
            else
            {
                m_followers[key] = new();
                // The global information comes first, because it is what gives the new follower a
                // model to which the state can then be applied.
                m_room.Receive(key, new RecoInMatchCmd());
                m_room.Receive(key, new GetReconnectionStateInfoCmd());
            }
            Compare("coming back");
        }

        private void Ready(PhaseDone phase)
        {
            foreach (var seat in m_room.Seats.Where(s => s != m_away))
                Receive(seat, new PlayerReadyCmd { Phase = phase });
        }

        private void Receive(FightSeat seat, IMessage command)
        {
            // Emptied before the room answers, so a failure shows the events of this command and
            // not those of earlier ones.
            m_latest.Clear();
            m_room.Receive(seat.Entrant.Key!, command);
            if (seat.HasSwapped)
                Compare($"{command}");
        }

        private void Send(string key, IMessage message)
        {
            // One player's batches are enough for the failure text; the followers still get every
            // message.
            if (message is GameEventsEvent batch && key == "A")
                m_latest.AddRange(EventText.Of(batch.Events));
            m_followers[key].Receive(message);
        }

        /// <summary>Client and server offer the same places for every kind of target.</summary>
        private void CompareTargets(FightSeat seat)
        {
            // There is no card to draw from an empty hand.
            if (seat.Player.Hand.Count == 0)
                return;
            var follower = m_followers[seat.Entrant.Key!];
            // ZepMain answers for whichever fight was focused last, which may be the other
            // player's.
            follower.Focus();
            var card = seat.Player.Hand[m_throws.Below(seat.Player.Hand.Count)];
            var instance = ZepMain.FightInfo!.Allied.GetCardFromDeck(card.Number)!;
            foreach (var target in Enum.GetValues<CastTarget>().Where(t => CastTargetTable.PartsOf(t).Count > 0))
            {
                // Both sides are turned into the same text, without duplicates and in order, so
                // only the set of places counts and not how each side finds them.
                var offered = ZepMain.CardTargetValidator.GetValidTargets(instance, target, null).Select(t => t.ToProto()).Where(IsOpen)
                    .Select(Text).Distinct().Order().ToList();
                var accepted = m_room.Fight.Aiming.SpotsFor(card, seat.Player, target).Select(s => Aiming.LocationOf(s, CastTarget.Cell))
                    .Where(IsOpen).Select(Text).Distinct().Order().ToList();
                Assert.True(offered.SequenceEqual(accepted),
                    $"seed {m_seed}, {target}:\nclient {string.Join(' ', offered)}\nserver {string.Join(' ', accepted)}");
            }

            static string Text(Location at) => $"{at.LocType} {at.Cell?.X},{at.Cell?.Y} {at.RowIndex} {at.ColumnIndex}";

            // A client may offer bushes of a blocked row; the server refuses them.
            bool IsOpen(Location at) => at.Cell == null || !m_room.Fight.BlockedRows.Contains(at.Cell.Y);
        }

        private void Compare(string after)
        {
            // Until both have swapped, the two sides aren't expected to agree.
            if (m_room.Seats.Any(s => !s.HasSwapped))
                return;
            foreach (var seat in m_room.Seats.Where(s => s != m_away))
            {
                var expected = Follower.Describe(m_room.Fight, seat.Player);
                var known = m_followers[seat.Entrant.Key!].Describe();
                if (expected.SequenceEqual(known))
                    continue;
                // Only the lines that one side has and the other lacks are printed, so a summon
                // with a wrong life shows once under each heading.
                m_output.WriteLine($"seed {m_seed}, after {after}\n{string.Join('\n', m_latest)}\nserver:\n{string.Join('\n', expected.Except(known))}\nclient:\n{string.Join('\n', known.Except(expected))}");
                Assert.Fail($"The client of {seat.Entrant.Key} has lost the thread.");
            }
        }
    }
}
