/*
 * Plays one fixed fight between players A and B through a FightRoom and compares its events with a
 * written story. Do sends a command, checks what the onlooker heard, then lets Expect check the
 * sender's messages and add their events to m_events. In the end that list must equal
 * Expand(STORY), which turns the shorthand lines into full events. Decks keep their order, throws
 * are fixed and time stands still, so each step builds on the state left by the steps before it. A
 * second test lets the decks be shuffled and looks at the card numbers.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Games.GamesInitPublicProtocol;
using Corvane.ZEP.Games.GamesPlayingPublicProtocol;
using Corvane.ZEP.Games.GamesPublicProtocol;
using Corvane.ZEP.LocalServer.Fights;
using Corvane.ZEP.Values;
using Google.Protobuf;
using static Corvane.ZEP.Games.GamesInitPublicProtocol.PlayerReadyCmd.Types;
using EventType = Corvane.ZEP.Games.Events.GameEventData.Types.EventType;

namespace LocalServer.Tests.Fights;

/// <summary>A whole fight on three rows, as the rule book tells it.</summary>
public class WorkedFightTests
{
    // The frames "turn start", "play", "moves" and "turn end" stand for the events that are always there.
    private const string STORY = """
        1 TURN_STARTED r 0 60000
        .ACTION_POINTS_GAINED_FOR_TURN 0 v0,1,1
        .NEW_A_O_E 8 0 91 u190 c1,0
        .NEW_A_O_E 9 1 92 u190 c8,0
        .NEW_A_O_E 10 0 93 u45 c1,1
        .NEW_A_O_E 11 1 94 u45 c8,1
        .NEW_A_O_E 12 0 95 u589 c1,2
        .NEW_A_O_E 13 1 96 u589 c8,2
        .CARD_MOVED 0 16 2 1 0 u9005
        .TURN_STARTED_READY 0
        11 CARD_TO_BE_PLAYED r 0 11 u9001 l1,0
        .ACTION_POINTS_USED 0 v1,-1,0
        .CARD_MOVED 0 11 1 7 0 u9001
        .NEW_SUMMON 14 0 11 u9001 c1,0 b1 b0
        .A_O_E_ACTIVATED 8 u190 b1
        ..A_P_RESERVE_MODIFIED 0 v0,1,1
        ..FIGHT_OBJECT_REMOVED 8 b1
        .CARD_PLAYED 0 11
        19 A_P_RESERVE_USED r 0 0
        .ACTION_POINTS_GAINED 0 v0,1,1
        21 play 12 on 4,1, points 1 to 0
        .NEW_A_O_E 15 0 12 u9007 c4,1
        26 moves
        27 turn end
        29 turn start B1, draws 58
        33 play 51 on 8,2, points 1 to 0
        .NEW_SUMMON 16 1 51 u9001 c8,2 b1 b0
        .A_O_E_ACTIVATED 13 u589 b1
        ..CARD_MOVED 1 97 0 1 0 u1565
        ..FIGHT_OBJECT_REMOVED 13 b1
        41 play 97 on 1,0, free
        .DAMAGE 14 1 v2,1,1 v0,0,0 b0
        46 moves
        47 turn end
        49 turn start A2, draws 17
        53 play 13 on 1,1 and 1,0, points 2 to 0
        .NEW_SUMMON 17 0 13 u9002 c1,1 b1 b0
        .DAMAGE_REFLECTION_REGISTRATION 14 17
        .A_O_E_ACTIVATED 10 u45 b1
        ..CARD_MOVED 0 18 2 1 0 u9005
        ..FIGHT_OBJECT_REMOVED 10 b1
        62 moves
        .FIGHT_OBJECT_MOVED 14 c1,0 c5,0 m1
        64 turn end
        66 turn start B2, draws 59
        70 play 52 on 5,0, points 2 to 1
        .DAMAGE_REFLECTED 14 17
        ..DAMAGE 17 1 v3,2,1 v0,0,0 b0
        77 play 53 on 8,1, points 1 to 0
        .NEW_SUMMON 18 1 53 u9003 c8,1 b1 b0
        .A_O_E_ACTIVATED 11 u45 b1
        ..CARD_MOVED 1 60 2 1 0 u9001
        ..FIGHT_OBJECT_REMOVED 11 b1
        85 moves
        .FIGHT_OBJECT_MOVED 16 c8,2 c4,2 m1
        87 turn end
        89 turn start A3, draws 19
        93 play 14 on 1,0, points 3 to 1
        .NEW_SUMMON 19 0 14 u9004 c1,0 b1 b0
        .PROPERTY_APPLIED 19 4
        .SHOOTER_RANGE 19 v0,1,1 v0,3,3 b1
        100 play 15 on 1,1, points 1 to 0
        .ATTACK_GAINED 17 v1,1,2
        106 moves
        .FIGHT_OBJECT_MOVED 17 c1,1 c3,1 m1
        .FIGHT_OBJECT_MOVED 14 c5,0 c8,0 m1
        ..A_O_E_ACTIVATED 9 u190 b0
        ...A_P_RESERVE_MODIFIED 0 v0,1,1
        ...FIGHT_OBJECT_REMOVED 9 b1
        .FIGHT_STARTED 14 5 b0
        ..FIGHT_ATTACK 14 5
        ...DAMAGE 5 14 v2,2,0 v0,0,0 b0
        ....OVRIN_REVEALED 5 0
        ....FIGHT_OBJECT_REMOVED 5 b1
        .....SPAWN_AREA_EXPANDED 0 v1,1,2
        ..FIGHT_ENDED
        .FIGHT_OBJECT_REMOVED 14 b0
        ..CARD_MOVED 0 11 7 1 0 u9001
        ..EFFECT_STOPPED
        ...DAMAGE_REFLECTION_REGISTRATION 14 17
        123 turn end
        .EFFECT_STOPPED
        ..ATTACK_GAINED 17 v2,-1,1
        127 turn start B3, draws 61
        131 play 54 on god1, points 3 to 2
        .DICE_THROW 1 2 2 b0
        .CARD_EFFECT_FAILED
        138 moves
        .FIGHT_OBJECT_MOVED 18 c8,1 c4,1 m1
        ..A_O_E_ACTIVATED 15 u9007 b0
        ...DAMAGE 18 15 v4,2,2 v0,0,0 b0
        ...CARD_MOVED 0 12 7 3 0 u9007
        ...FIGHT_OBJECT_REMOVED 15 b1
        .FIGHT_STARTED 18 17 b1
        ..FIGHT_ATTACK 18 17
        ..FIGHT_ATTACK 17 18
        ...DAMAGE 17 18 v1,2,0 v0,0,0 b0
        ...DAMAGE 18 17 v2,1,1 v0,0,0 b0
        ..FIGHT_OBJECT_REMOVED 17 b1
        ...CARD_MOVED 0 13 7 3 0 u9002
        ..FIGHT_ENDED
        .FIGHT_OBJECT_MOVED 16 c4,2 c1,2 m1
        ..A_O_E_ACTIVATED 12 u589 b0
        ...CARD_MOVED 1 98 0 1 0 u1565
        ...FIGHT_OBJECT_REMOVED 12 b1
        .FIGHT_STARTED 16 4 b0
        ..FIGHT_ATTACK 16 4
        ...DAMAGE 4 16 v2,2,0 v0,0,0 b0
        ....OVRIN_REVEALED 4 3
        ....FIGHT_OBJECT_REMOVED 4 b1
        .....LAST_OVRIN_DESTROYED
        ..FIGHT_ENDED
        """;

    /// <summary>
    /// Printing of each card number. 11 to 19 are A's deck and 51 to 61 B's; 97 and 98 are what
    /// prism 589 hands to B. Entrant builds the decks from this map, and Expand and Unmask look
    /// printings up in it, so a number that the story plays or draws must be here or the lookup
    /// throws.
    /// </summary>
    private static readonly Dictionary<int, uint> s_cards = new()
    {
        [11] = 9001, [12] = 9007, [13] = 9002, [14] = 9004, [15] = 9006, [16] = 9005, [17] = 9001, [18] = 9005, [19] = 9003,
        [51] = 9001, [52] = 9005, [53] = 9003, [54] = 9008, [55] = 9001, [56] = 9005, [57] = 9003, [58] = 9001, [59] = 9005, [60] = 9001,
        [61] = 9003,
        [97] = 1565, [98] = 1565,
    };

    /// <summary>
    /// Filled by the room's callback. Do empties both lists before a command, and Expect empties
    /// the one it has checked.
    /// </summary>
    private readonly Dictionary<string, List<IMessage>> m_told = new() { ["A"] = [], ["B"] = [] };
    private readonly FightRoom m_room;

    public WorkedFightTests()
    {
        // Numbers from 91 up go to cards made in the fight: the six prisms take 91 to 96, then
        // come 97 and 98. The first list of relics is A's, objects 2, 3 and 4, the second B's,
        // objects 5, 6 and 7. With a life of 2, one hit by a summon of attack 2 destroys a relic:
        // object 5 is Fake and only widens the spawn area, object 4 is Ivory and its loss ends the
        // fight.
        var options = new FightOptions
        {
            Rows = 3, RelicLife = 2, BonusReserve = 0, Prisms = [190, 45, 589], DecksInOrder = true, PlayersInOrder = true, FirstCardNumbers = [11, 51, 91],
            Relics = [[OvrinType.Fake, OvrinType.Fake, OvrinType.Ivory], [OvrinType.Fake, OvrinType.Ebony, OvrinType.Fake]],
        };
        // The time function returns zero at each call, so no turn can run out while the test works
        // through its commands.
        m_room = new(options, GameType.Friendly, MakeCards(), new DecidedThrows(), [Entrant("A", 11, 19), Entrant("B", 51, 61)],
            () => TimeSpan.Zero,
            (key, message) =>
            {
                // What is left of the turn is told in between.
                if (message is not TimeLeftChangedEvent)
                    m_told[key].Add(message);
            });
    }

    /// <summary>
    /// Play stands for a "play" line of the story, EndTurn for "moves", "turn end" and the next
    /// "turn start". A step added here needs its lines there, and it shifts each later event number
    /// and with them the ranges in Mover.
    /// </summary>
    [Fact]
    public void Worked_fight_runs_message_by_message()
    {
        m_room.Start();
        BeforeTheFirstTurn();

        Expect("A", "StartOfTurnEvent 1 0 1 1", "GameEventsEvent");
        Play("A", 11, "1,0");
        // Card 11 has spent the turn's one point, but it set off prism 190 on 1,0, which put a
        // point into the reserve. Taking that point out pays for card 12.
        Do("A", new UseAPReserveCmd(), "GameEventsEvent");
        Play("A", 12, "4,1");
        EndTurn("A");
        Play("B", 51, "8,2");
        // Card 97 came from the prism on 8,2 that card 51 set off. It is free, so B can play it
        // with 0 points left.
        Play("B", 97, "1,0");
        // Too dear: nothing happens, and only B hears of it.
        Do("B", new PlayCardCmd { CardId = 53, Location = At("8,1") }, "CommandErrorEvent 1f8a1a76-4e77-49d0-bbca-7fa7132af901",
            answersOnly: true);
        EndTurn("B");
        Play("A", 13, "1,1", "1,0");
        EndTurn("A");
        Play("B", 52, "5,0");
        Play("B", 53, "8,1");
        EndTurn("B");
        Play("A", 14, "1,0");
        Play("A", 15, "1,1");
        EndTurn("A");
        Play("B", 54, "god1");
        // Summon 16 reaches relic 4 in this movement and the fight is over, so no ready messages
        // and no new turn follow as they do in EndTurn.
        Do("B", new EndOfTurnCmd(), "EndOfTurnEvent 1", "GameEventsEvent", "GameFinishedEvent WinLose 1 0 OvrinDestroyed");

        Assert.Equal(Expand(STORY), m_events);
        // Events are numbered without gaps: "moves" is 138 and 24 nested lines follow it, so the
        // last one is 138 + 24 = 162.
        Assert.Equal(162, m_events.Count);
    }

    [Fact]
    public void The_number_of_a_card_does_not_tell_its_place_in_the_deck()
    {
        var deck = Entrant("B", 51, 61);
        // Without DecksInOrder and with plain throws from seed 1 the deck is shuffled. Start isn't
        // called, so nobody has drawn and the pile still holds all 11 cards.
        var room = new FightRoom(new() { PlayersInOrder = true }, GameType.Friendly, MakeCards(), new(1), [Entrant("A", 11, 19), deck], () => TimeSpan.Zero, (_, _) => { });
        var byNumber = room.Fight.Players[1].Pile.OrderBy(static c => c.Number).Select(static c => c.Printing).ToList();
        // If numbers were dealt along the deck list, sorting by them would give that list back.
        // The outcome hangs on the seed; the next check shows that only the order differs, not the
        // cards.
        Assert.NotEqual(deck.Deck, byNumber);
        Assert.Equal(deck.Deck.OrderBy(static c => c.Value), byNumber.OrderBy(static c => c.Value));
    }

    /// <summary>
    /// Only Expect adds to this, and Do checks the onlooker's copy without recording it, so an
    /// event shared by both players is listed once.
    /// </summary>
    private readonly List<string> m_events = [];

    private void BeforeTheFirstTurn()
    {
        Expect("A", "GameStartedEvent 0 9 11");
        Expect("B", "GameStartedEvent 1 11 9");
        foreach (string key in m_told.Keys)
            m_room.Receive(key, new PlayerReadyCmd { Phase = PhaseDone.Loading });
        Expect("A", "MulliganStartEvent 11 12 13 14 15");
        Expect("B", "MulliganStartEvent 51 52 53 54 55");
        m_room.Receive("A", new MulliganChoiceCmd());
        m_room.Receive("B", new MulliganChoiceCmd { CardIds = { 55 } });
        // B gives back 55, gets 56 for it and 57 on top. A changes nothing, and Join makes an
        // empty string of no cards, hence the two blanks after the name and the one at the end,
        // which must stay.
        Expect("A", "MulliganDoneEvent  /  / ", "MulliganDoneByOpponentEvent 1 1 1 51 52 53 54 56 57", "OvrinPlacementEvent 2 3 4 / 5 6 7");
        Expect("B", "MulliganDoneByOpponentEvent 0 0 0 11 12 13 14 15", "MulliganDoneEvent 55 / 56 / 57",
            "OvrinPlacementEvent 5 6 7 / 2 3 4");
        foreach (string key in m_told.Keys)
            m_room.Receive(key, new PlayerReadyCmd { Phase = PhaseDone.Mulligan });
    }

    /// <summary>
    /// Only a card with two targets, such as 13, needs second; otherwise SecondaryLocation stays
    /// null.
    /// </summary>
    private void Play(string key, int card, string at, string? second = null)
        => Do(key, new PlayCardCmd { CardId = card, Location = At(at), SecondaryLocation = second != null ? At(second) : null },
            "PlayCardSuccessEvent", "GameEventsEvent");

    private void EndTurn(string key)
    {
        int index = key == "A" ? 0 : 1;
        // Do has just checked that nothing else was told, so the new turn starts only after the
        // ready messages below.
        Do(key, new EndOfTurnCmd(), $"EndOfTurnEvent {index}", "GameEventsEvent");
        foreach (string player in m_told.Keys)
            m_room.Receive(player, new PlayerReadyCmd { Phase = PhaseDone.SummoningsMovement });
        // Turn counts each player's own turns, and the points equal it: A's third turn starts with
        // 3. A's copy is read whoever is to move; B's is dropped by the next Do.
        int turn = m_room.Fight.Current.Turn;
        Expect("A", $"StartOfTurnEvent {turn} {1 - index} {turn} {turn}", "GameEventsEvent");
    }

    private void Do(string key, IMessage command, params string[] answers) => Do(key, command, answers, answersOnly: false);

    private void Do(string key, IMessage command, string answer, bool answersOnly) => Do(key, command, [answer], answersOnly);

    private void Do(string key, IMessage command, string[] answers, bool answersOnly)
    {
        // Leftovers, such as B's copy of a turn start, would otherwise pass for answers to this
        // command.
        foreach (var told in m_told.Values)
            told.Clear();
        m_room.Receive(key, command);
        // Who looks on gets the same, but for the answer to the player himself.
        string other = key == "A" ? "B" : "A";
        // Order and length count too, so one message too many fails. With answersOnly the onlooker
        // must have heard nothing.
        Assert.Equal(answersOnly ? [] : answers.Where(a => a != "PlayCardSuccessEvent"), m_told[other].Select(Describe));
        foreach (var batch in m_told[other].OfType<GameEventsEvent>())
            CheckWhatIsHidden(other, batch);
        m_told[other].Clear();
        Expect(key, answers);
    }

    /// <summary>What a player was told since the last time.</summary>
    private void Expect(string key, params string[] messages)
    {
        Assert.Equal(messages, m_told[key].Select(Describe));
        foreach (var batch in m_told[key].OfType<GameEventsEvent>())
        {
            CheckWhatIsHidden(key, batch);
            // Masked cards get their printing back before they become text, so the story can name
            // B's draws although A's copy is recorded.
            m_events.AddRange(EventText.Of([.. batch.Events.Select(Unmask)]));
        }
        m_told[key].Clear();
    }

    // The other's cards between pile and hand come without their names.
    private static void CheckWhatIsHidden(string key, GameEventsEvent batch)
    {
        // In ".CARD_MOVED 0 18 2 1 0 u9005" Int1 is the player, Int2 the card, Int3 and Int4 the
        // way from pile to hand, and Uint1 the printing. The owner must get a printing, the other
        // player 0.
        foreach (var e in batch.Events.Where(e => e is { Int3: 2, Int4: 1, Uint1: not null, CellCoord1: null }))
            Assert.Equal(e.Int1 == (key == "A" ? 0 : 1), e.Uint1 != 0);
        // The trap of A has a name only when it has gone off.
        if (key == "B" && !batch.Events.Any(static e => e.EventType == EventType.AOEActivated))
            Assert.DoesNotContain(batch.Events, static e => e.Uint1 == 9007);
    }

    /// <summary>
    /// B's draw of 58 reaches A with printing 0 and becomes 9001. The change is made on a copy, so
    /// the message itself stays as it was told. An absent Uint1 is null, not 0, and passes
    /// unchanged.
    /// </summary>
    private static Corvane.ZEP.Games.Events.GameEventData Unmask(Corvane.ZEP.Games.Events.GameEventData e)
        => e.Uint1 == 0 ? new(e) { Uint1 = s_cards[e.Int2!.Value] } : e;

    /// <summary>
    /// Types without a case give their bare name; for GameEventsEvent that is enough, as its events
    /// are compared one by one in m_events.
    /// </summary>
    private static string Describe(IMessage message) => message switch
    {
        GameStartedEvent m => $"GameStartedEvent {m.MyIndex} {m.MyCardsCount} {m.OpponentCardsCount}",
        MulliganStartEvent m => $"MulliganStartEvent {Join(m.CardInfos.Select(c => c.CardInstanceId))}",
        MulliganDoneEvent m => $"MulliganDoneEvent {Join(m.CardRemovedIds)} / {Join(m.CardAdded.Select(c => c.CardInstanceId))} / {Join(m.AdditionalCards.Select(c => c.CardInstanceId))}",
        MulliganDoneByOpponentEvent m
            => $"MulliganDoneByOpponentEvent {m.PlayerIndex} {m.CardsChangedCount} {m.AdditionalCardsCount} {Join(m.FinalCardsIds)}",
        OvrinPlacementEvent m => $"OvrinPlacementEvent {Join(m.MyOvrinsIds)} / {Join(m.OpponentOvrinsIds)}",
        StartOfTurnEvent m => $"StartOfTurnEvent {m.Turn} {m.PlayerIndex} {m.RealActionPoints} {m.MaxActionPointsForTurn}",
        EndOfTurnEvent m => $"EndOfTurnEvent {m.PlayerIndex}",
        CommandErrorEvent m => $"CommandErrorEvent {m.Error.ToGuid()}",
        GameFinishedEvent m => $"GameFinishedEvent {m.Result} {m.WinnerPlayer} {m.LooserPlayer} {m.Reason}",
        _ => message.Descriptor.Name,
    };

    private static string Join(IEnumerable<int> numbers) => string.Join(' ', numbers);

    /// <summary>
    /// "8,2" is the cell with X 8 and Y 2. Text that isn't two parts around a comma, such as
    /// "god1", gives the god of the second player.
    /// </summary>
    private static Location At(string place) => place.Split(',') is [var x, var y]
        ? new() { LocType = Location.Types.LocationType.Cell, Cell = new() { X = int.Parse(x), Y = int.Parse(y) } }
        : new() { LocType = Location.Types.LocationType.SecondPlayerGod };

    /// <summary>
    /// "21 play 12 on 4,1, points 1 to 0" gives CARD_TO_BE_PLAYED, ACTION_POINTS_USED and
    /// CARD_MOVED, then the nested NEW_A_O_E is copied, then comes CARD_PLAYED: events 21 to 25, so
    /// the next line has number 26.
    /// </summary>
    private static List<string> Expand(string story)
    {
        var lines = new List<string>();
        string[] told = story.Split('\n');
        // Events that close a numbered line. They wait until the next numbered line, or the end,
        // because the nested lines have to come before them.
        string[] after = [];
        foreach (string line in told)
        {
            string[] words = line.Replace(",", " ").Split(' ', StringSplitOptions.RemoveEmptyEntries);
            // Looks at the first character, so the story may not contain an empty line.
            if (char.IsDigit(line[0]))
            {
                lines.AddRange(after);
                after = [];
            }
            // Counts only for "play" lines. Elsewhere the third word may be missing or mean
            // something else, which ElementAtOrDefault and TryParse let pass.
            string player = int.TryParse(words.ElementAtOrDefault(2), out int card) && card is > 50 and not (91 or 92) ? "1" : "0";
            switch (words.ElementAtOrDefault(1))
            {
                case "play":
                    // Cells have no blank after their comma, so cutting at comma and blank leaves
                    // "1,1 and 1,0" whole, which becomes "l1,1 l1,0".
                    string aim = line.Split(" on ")[1].Split(", ")[0];
                    lines.Add($"{words[0]} CARD_TO_BE_PLAYED r {player} {card} u{s_cards[card]} l{aim.Replace(" and ", " l")}");
                    // "points 3 to 1" gives v3,-2,1: before, change, after. A line that ends in
                    // "free" has no "to" in that place and gets no such event.
                    if (words[^3] is { } before && words[^2] == "to")
                        lines.Add(FormattableString.Invariant($".ACTION_POINTS_USED {player} v{before},{int.Parse(words[^1]) - int.Parse(before)},{words[^1]}"));
                    lines.Add($".CARD_MOVED {player} {card} 1 7 0 u{s_cards[card]}");
                    // A spell moves on from 7 to 3 when it has been played; summons and the trap
                    // stay on the board. A new spell in MakeCards must be named here too.
                    bool isSpell = s_cards[card] is 9005 or 9006 or 9008 or 1565;
                    after = [.. isSpell ? [$".CARD_MOVED {player} {card} 7 3 0 u{s_cards[card]}"] : Array.Empty<string>(),
                        $".CARD_PLAYED {player} {card}"];
                    break;
                case "moves":
                    lines.Add($"{words[0]} MOVEMENT_PHASE_STARTED r {Mover(int.Parse(words[0]))}");
                    break;
                case "turn" when words[2] == "end":
                    lines.Add($"{words[0]} TURN_ENDED r {Mover(int.Parse(words[0]))}");
                    // "123 turn end" has two nested lines and is followed by "127 turn start", so
                    // the movement phase ends in event 126.
                    after = [$"{After(told, line) - 1} MOVEMENT_PHASE_ENDED {Mover(int.Parse(words[0]))}"];
                    break;
                case "turn":
                    // From "B2" come the player and a turn number of one digit, which is also the
                    // number of points gained.
                    int turn = words[3][1] - '0';
                    int drawn = int.Parse(words[^1]);
                    string starter = words[3][0] == 'A' ? "0" : "1";
                    lines.AddRange([$"{words[0]} TURN_STARTED r {starter} 60000",
                        $".ACTION_POINTS_GAINED_FOR_TURN {starter} v0,{turn},{turn}",
                        $".CARD_MOVED {starter} {drawn} 2 1 0 u{s_cards[drawn]}", $".TURN_STARTED_READY {starter}"]);
                    break;
                default:
                    lines.Add(line);
                    break;
            }
        }
        return [.. lines, .. after];
    }

    // The turns end in the events 26, 62 and 106 for A, in the others for B.
    private static int Mover(int id) => id is < 30 or (> 48 and < 66) or (> 88 and < 127) ? 0 : 1;

    /// <summary>
    /// The number at its start makes the line unique, so IndexOf finds the right one. First throws
    /// if no numbered line follows, so the story can't end with a "turn end".
    /// </summary>
    private static int After(string[] told, string line)
        => int.Parse(told.Skip(Array.IndexOf(told, line) + 1).First(l => char.IsDigit(l[0])).Split(' ')[0]);

    /// <summary>
    /// Both ends count: 11 to 19 makes 9 cards and 51 to 61 makes 11, as the two GameStartedEvents
    /// say.
    /// </summary>
    private static FightEntrant Entrant(string key, int first, int last)
        => new(key, new(), God.Grask, "", [.. Enumerable.Range(first, last - first + 1).Select(n => (TradingCardId)s_cards[n])]);

    /// <summary>
    /// The story's sums rest on these values. Card 52 deals 2 damage to summon 14, but the guard of
    /// 9002 passes it to summon 17, whose life falls from 3 to 1.
    /// </summary>
    private static FightCards MakeCards()
    {
        var box = new CardBox();
        box.AddSummon(9001, cost: 1, attack: 2, life: 2, movement: 4);
        box.AddSummon(9002, cost: 2, attack: 1, life: 3, movement: 2, "[{'Do': 'Guard'}]").SecondaryTarget =
            [CastTarget.AlliedSummonOrOvrinWithoutDamageReflection];
        box.AddSummon(9003, cost: 1, attack: 2, life: 4, movement: 4);
        var archer = box.AddSummon(9004, cost: 2, attack: 2, life: 2, movement: 2);
        archer.Properties = [SummonProperty.Aegrin];
        archer.Effects = [new ShooterRangeData(new ConstIntegerValue(1), new ConstIntegerValue(3))];
        box.AddDamageSpell(9005, cost: 1, damage: 2);
        // Takes summon 17 from attack 1 to 2, and back to 1 when the turn ends.
        box.Add(new SpellCardData { Id = 9006, CostAP = 1, CastTarget = CastTarget.AlliedSummon },
            "[{'Do': 'Attack', 'Value': 1, 'Until': 'TurnEnd'}]");
        box.Add(new AoeCardData
        {
            Id = 9007, CostAP = 1, CastTarget = CastTarget.EmptyAlliedCellsWithNoAOE, AoeType = AoeType.Trap,
            Effects = [new DamageData(new ConstIntegerValue(2))],
        });
        box.Add(new AoeCardData { Id = 3067, AoeType = AoeType.Trap }); // any
        box.Add(new SpellCardData { Id = 9008, CostAP = 1, CastTarget = CastTarget.AlliedGod },
            "[{'Do': 'Coin'}, {'If': 'Success', 'Do': 'Draw'}]");
        return box.Cards;
    }

    /// <summary>
    /// A coin of 2 is a failure, so card 54 draws nothing and the story has CARD_EFFECT_FAILED. The
    /// empty Shuffle leaves lists in the order they were given.
    /// </summary>
    private sealed class DecidedThrows() : FightThrows(0)
    {
        public override int Coin() => 2;

        public override void Shuffle<T>(IList<T> list)
        {
        }
    }
}
