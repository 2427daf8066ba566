/*
 * Plays whole fights on the server's own fight room, without a network, and compares two
 * judgements of each card in hand. Commands go into the room through Receive; what it answers
 * comes back through Send, which feeds one client model per player. Before each play, Ask takes
 * the glow and the offered targets from the model of the player whose turn it is, and puts the
 * whole list of places to the server's rules. The client code reads the current fight from the
 * static ZepMain, so the right model has to be set there before it is used.
 */
using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Fights;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Games.GamesInitPublicProtocol;
using Corvane.ZEP.Games.GamesPlayingPublicProtocol;
using Corvane.ZEP.Games.GamesPublicProtocol;
using Corvane.ZEP.LocalServer.Fights;
using Corvane.ZEP.LocalServer.Fights.Computers;
using Corvane.ZEP.LocalServer.Fights.Refereeing;
using Google.Protobuf;
using static Corvane.ZEP.Games.GamesInitPublicProtocol.PlayerReadyCmd.Types;
using LocationType = Corvane.ZEP.Games.Common.Location.Types.LocationType;

namespace Trials;

/// <summary>
/// Two players fight with decks of all the cards there are. Before every play each card in the hand is asked for twice: whether it glows and
/// where it may be dropped, as its player sees it, and what the server would say to each place of the board.
/// </summary>
internal sealed class GlowCheck
{
    private const int DECK = 45, MOST_PLAYS = 20;

    /// <summary>
    /// Null until the player's GameStartedEvent has come through Send, which builds the model from
    /// it.
    /// </summary>
    private readonly Dictionary<string, FightSession?> m_models = new() { ["A"] = null, ["B"] = null };
    private readonly FightRoom m_room;
    private readonly FightThrows m_throws;
    private readonly ulong m_seed;

    /// <summary>
    /// The seed settles the board as well as the cards: seeds 0, 1 and 2 give 5, 4 and 3 rows, and
    /// seeds 3, 9 and 15 give 5 rows with rows 0 and 2 blocked.
    /// </summary>
    public GlowCheck(FightCards cards, GameRecords records, ulong seed)
    {
        (m_seed, m_throws) = (seed, new(seed + 1));
        // Three fights deal all of them once.
        var all = records.TradingCards.Values.Where(c => c.IsMain && cards.DataOf(c.Id) is SummonCardData or SpellCardData or AoeCardData { AoeType: not AoeType.Prism })
            .Select(c => c.Id).OrderBy(c => c.Value).ToList();
        // Each fight uses up 90 cards, so seed 0 begins at card 0, seed 1 at 90 and seed 2 at 180;
        // the modulo below wraps around at the end of the list.
        int next = (int)seed * 2 * DECK;
        // Now and then two rows are closed, where there is nothing to aim at.
        m_room = new(new() { Rows = 5 - (int)(seed % 3), BlockedRows = seed % 6 == 3 ? [0, 2] : [] }, GameType.Friendly, cards, new(seed), [Enter("A"), Enter("B")], () => TimeSpan.Zero, Send);

        // Moves the shared index on, so B's deck begins with the card after A's last one.
        FightEntrant Enter(string key) => new(key, new(), God.Grask, "", [.. Enumerable.Range(0, DECK).Select(_ => all[next++ % all.Count])]);
    }

    /// <summary>The cards that were asked for.</summary>
    public HashSet<CardDataId> Seen { get; } = [];

    /// <summary>
    /// Counts a card anew each time it is asked for, unlike Seen.
    /// </summary>
    public int Questions { get; private set; }

    /// <summary>Where the two disagree, in words.</summary>
    public List<string> Problems { get; } = [];

    /// <summary>
    /// Both players must report each phase before the turns begin: loading, then the choice of the
    /// first hand, then its end.
    /// </summary>
    public void Run()
    {
        m_room.Start();
        Ready(PhaseDone.Loading);
        foreach (var seat in m_room.Seats)
            m_room.Receive(seat.Entrant.Key!, new MulliganChoiceCmd());
        Ready(PhaseDone.Mulligan);
        while (m_room.Fight.End == null)
            PlayTurn(m_room.Seats[m_room.Fight.Current.Number]);
    }

    /// <summary>Whether a card in the hand glows, as the player sees it.</summary>
    private static bool Glows(ICardInstance card) => ZepMain.FightInfo!.Allied.CanPlay(card);

    /// <summary>
    /// Evaluated lazily against the fight set in ZepMain, so the caller must list the result before
    /// another model is set there.
    /// </summary>
    private static IEnumerable<Location> Offered(ICardInstance card)
    {
        var (rules, data) = (ZepMain.CardTargetValidator, card.TradingCard.CardData!);
        return rules.GetPlayableTargets(card).Select(t => rules.TranslateCardTargetForCard(t, data)!.ToProto());
    }

    /// <summary>
    /// Makes places comparable and readable: cell 2,1 becomes "Cell 2,1 0 0", and row 3 becomes
    /// "Row , 3 0", as it has no cell.
    /// </summary>
    private static string Text(Location at) => $"{at.LocType} {at.Cell?.X},{at.Cell?.Y} {at.RowIndex} {at.ColumnIndex}";

    private static IEnumerable<Location> Cells()
        => from x in Enumerable.Range(0, FightOptions.COLUMNS) from y in Enumerable.Range(0, 5) select new Location { LocType = LocationType.Cell, Cell = new() { X = x, Y = y } };

    /// <summary>
    /// Takes in five rows even where the board has fewer, so that a place beyond its edge is put to
    /// the server, too.
    /// </summary>
    private static IEnumerable<Location> Places() => Cells()
        .Concat(Enumerable.Range(0, 5).Select(y => new Location { LocType = LocationType.Row, RowIndex = y }))
        .Concat(Enumerable.Range(0, FightOptions.COLUMNS).Select(x => new Location { LocType = LocationType.Column, ColumnIndex = x }))
        .Append(new() { LocType = LocationType.FirstPlayerGod }).Append(new() { LocType = LocationType.SecondPlayerGod });

    private void PlayTurn(FightSeat seat)
    {
        // The hand is asked for once more before the computer declines to play, so cards left over
        // are checked as well. The limit ends a turn that would go on and on.
        for (int i = 0; i < MOST_PLAYS && m_room.Fight.End == null; i++)
        {
            foreach (var card in seat.Player.Hand)
                Ask(seat, card);
            if (new ComputerPlayer(m_room.Fight, seat.Player, m_throws).Choose() is not { } idea)
                break;
            // Has to arrive before the card that is paid for with it.
            if (idea.NeedsReserve)
                m_room.Receive(seat.Entrant.Key!, new UseAPReserveCmd());
            m_room.Receive(seat.Entrant.Key!, new PlayCardCmd
            {
                CardId = idea.Card.Number, Location = Aiming.LocationOf(idea.Aim, idea.Card.Data.CastTarget),
                SecondaryLocation = idea.SecondAim is { } second ? Aiming.LocationOf(second, CastTarget.Cell) : null,
            });
        }
        if (m_room.Fight.End != null)
            return;
        m_room.Receive(seat.Entrant.Key!, new EndOfTurnCmd());
        Ready(PhaseDone.SummoningsMovement);
    }

    private void Ask(FightSeat seat, FightCard card)
    {
        ZepMain.Fight = m_models[seat.Entrant.Key!];
        var known = ZepMain.FightInfo!.Allied.GetCardFromDeck(card.Number)!;
        bool glows = Glows(known);
        var offered = glows ? Offered(known).Select(Text).Distinct().Order().ToList() : [];
        var accepted = Places().Where(at => Accepts(seat.Player, card, at)).Select(Text).Distinct().Order().ToList();
        Seen.Add(card.Data.Id);
        Questions++;
        // Both lists are sorted and free of duplicates, so their order can't cause a difference.
        // The first condition is needed for a card that glows while both lists are empty, which
        // would otherwise pass as agreement.
        if (glows != accepted.Count > 0 || !offered.SequenceEqual(accepted))
        {
            Problems.Add($"fight {m_seed}, card {card.Data.Id}: it {(glows ? "glows" : "doesn't glow")}; offered and refused: {Join(offered.Except(accepted))}; "
                + $"accepted and not offered: {Join(accepted.Except(offered))}");
        }

        static string Join(IEnumerable<string> places) => string.Join("; ", places) is { Length: > 0 } all ? all : "none";
    }

    /// <summary>Whether the server would let a card be played there, be it with a second target.</summary>
    private bool Accepts(FightPlayer player, FightCard card, Location at)
    {
        var plays = m_room.Fight.Plays;
        // A card with a second target counts as accepted at a place as soon as one cell completes
        // it; only first targets are compared.
        return plays.FindObstacle(player, card, at, null) == null
            || (card.Data.SecondaryTarget.Count > 0 && Cells().Any(second => plays.FindObstacle(player, card, at, second) == null));
    }

    private void Ready(PhaseDone phase)
    {
        foreach (var seat in m_room.Seats)
            m_room.Receive(seat.Entrant.Key!, new PlayerReadyCmd { Phase = phase });
    }

    private void Send(string key, IMessage message)
    {
        if (message is GameStartedEvent start)
            m_models[key] = new(start.ToFightInfo(isReco: false, isSpectator: false));
        // Set before the message is handled, because the messages for both players come through
        // here in turn and the static fight may still be the other one's.
        ZepMain.Fight = m_models[key];
        m_models[key]!.Receive(message);
        m_models[key]!.Cleanup();
    }
}
