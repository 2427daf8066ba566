/*
 * Stands in for a player's client: it builds a FightSession from the server's messages and can put
 * all it knows into lines of text. Receive must first get a message that starts or rejoins a
 * fight, since that creates the session which later messages change. The two Describe methods
 * write the same lines, one from the client's model and one from the server's fight, and the tests
 * compare them word for word. A change to the wording of one therefore has to be made in the other
 * as well.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Cards;
using Corvane.ZEP.Fights;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Games.GamesPublicProtocol;
using Corvane.ZEP.LocalServer.Fights.Refereeing;
using Google.Protobuf;

namespace Game.Tests.Fights;

/// <summary>A client without screens: it follows a fight by the messages it gets, with a model of its own.</summary>
internal sealed class Follower
{
    /// <summary>
    /// Null until the first start or rejoin message; a later one replaces the whole session.
    /// </summary>
    private FightSession? m_fight;

    /// <summary>How far it has followed the fight.</summary>
    public int LastRoot => m_fight?.LastRoot ?? -1;

    /// <summary>Makes this follower's fight the current one.</summary>
    public void Focus() => ZepMain.Fight = m_fight;

    /// <summary>
    /// The message that creates the session is also passed to it, like all others. Any other
    /// message that comes first fails, as there is no session yet.
    /// </summary>
    public void Receive(IMessage message)
    {
        if (message is GameStartedEvent start)
            m_fight = new(start.ToFightInfo(isReco: false, isSpectator: false));
        else if (message is ReconnectionGlobalInfoEvent again)
            m_fight = new(again.InitialInfo.ToFightInfo(isReco: true, isSpectator: false));
        // Two followers take turns in one process, so the static fight must be this one before the
        // session works on the message.
        Focus();
        m_fight!.Receive(message);
        Assert.False(m_fight.IsOutOfStep);
        // As when everything has been shown.
        m_fight.Cleanup();
    }

    /// <summary>All that the model knows, as text.</summary>
    public List<string> Describe()
    {
        Focus();
        var (info, board, values) = (m_fight!.Info, m_fight.Board, m_fight.CardValues);
        var lines = new List<string>();
        foreach (var fighter in new[] { info.Allied, info.Opponent }.OrderBy(f => f.Index))
        {
            // The rival's hand appears only as a count; cards by number are listed below for the
            // follower's own player.
            lines.Add($"player {fighter.Index}: {fighter.ActionPoints} points, {fighter.ActionPointReserve} reserve, {fighter.SeedReserve} seeds, {fighter.HandCardCount} in hand, "
                + $"{fighter.DeckCardCount} in pile, {fighter.SpawnAreaSize} columns, graveyard {Join(fighter.GraveyardCardInstanceIds)}, "
                + $"properties {Join(Enum.GetValues<SummonProperty>().Where(fighter.HasProperty))}");
        }
        // Numbers are sorted, because the order of the hand may differ between client and server.
        // Each is followed by its present cost, as in "12:3".
        lines.Add($"hand {Join(info.Allied.HandCardInstanceIds.Order().Select(c => $"{c}:{CostOf(c)}"))}");
        lines.Add($"blocked rows {Join(board.BlockedRows.Order())}");
        // A ruin shows neither life nor properties, and the type stays "hidden" until it is
        // revealed. The server's version leaves out the same things, so it doesn't demand what the
        // client can't know.
        foreach (var o in board.GetOvrins())
            lines.Add($"relic {o.Id} at {o.Coords}: {(o.IsDestroyed ? "ruin" : $"{o.Life} life, properties {Properties(o)}, guard {o.FightObjectProtecting}")}, {(o.Revealed ? o.Type : "hidden")}");
        foreach (var location in board.GetSummonLocations())
        {
            var s = board.GetSummoningAt(location.Coords).Value;
            // A terminated counter counts as none and leaves the place empty, just as a missing
            // counter does on the server's side.
            lines.Add($"summon {s.Id} of {(s.IsMine ? info.Allied : info.Opponent).Index} at {s.Coords}: {s.Attack} attack, {s.Life} life, {s.Armor} armour, {s.Movement} movement, "
                + $"{s.Resistance} resistance, {s.MovementPoison} poison, range {s.Range?.Min}-{s.Range?.Max}, families {Join(s.Families.Order())}, properties {Properties(s)}, "
                + $"silenced {s.IsSilenced}, guard {s.FightObjectProtecting}, guards {s.FightObjectProtected}, counter {(values.GetCounter(s.CardInstanceId) is { Terminated: false } c ? c.CurrentValue : null)}");
        }
        foreach (var location in board.GetAOELocations())
        {
            var a = board.GetAoeAt(location.Coords).Value;
            lines.Add($"area {a.Id} of {(a.IsMine ? info.Allied : info.Opponent).Index} at {a.Coords}: {a.Type}, properties {Properties(a)}");
        }
        // The two sides walk their boards in different orders; sorting makes the lists comparable,
        // and ordinal sorting does not depend on the machine's culture.
        lines.Sort(StringComparer.Ordinal);
        return lines;
    }

    /// <summary>All that the server lets a player know, as the same text.</summary>
    public static List<string> Describe(Fight fight, FightPlayer player)
    {
        var lines = new List<string>();
        foreach (var p in fight.Players)
        {
            lines.Add($"player {p.Number}: {p.ActionPoints} points, {p.Reserve} reserve, {p.Seeds} seeds, {p.Hand.Count} in hand, "
                + $"{p.Pile.Count} in pile, {p.SpawnColumns} columns, graveyard {Join(p.Graveyard.Select(c => c.Number))}, properties {Join(p.Properties.Order())}");
        }
        // Only the hand of the player described is written out, so the result differs for the two
        // players of one fight.
        lines.Add($"hand {Join(player.Hand.OrderBy(c => c.Number).Select(c => $"{c.Number}:{fight.Costs.Of(c)}"))}");
        lines.Add($"blocked rows {Join(fight.BlockedRows.Order())}");
        foreach (var o in fight.Players.SelectMany(fight.RelicsOf))
            lines.Add($"relic {o.Number} at {At(o)}: {(o.IsGone ? "ruin" : $"{o.Life} life, properties {Join(o.Properties.Order())}, guard {o.Guard?.Number}")}, {(o.IsRevealed ? o.Type : "hidden")}");
        foreach (var s in fight.Objects.OfType<Summon>())
        {
            lines.Add($"summon {s.Number} of {s.Owner.Number} at {At(s)}: {s.Attack} attack, {s.Life} life, {s.Armor} armour, {s.Movement} movement, "
                + $"{s.Resistance} resistance, {s.Poison} poison, range {s.Range?.Min}-{s.Range?.Max}, families {Join(s.Families.Order())}, properties {Join(s.Properties.Order())}, "
                + $"silenced {s.IsSilenced}, guard {s.Guard?.Number}, guards {s.Guarded?.Number}, counter {s.Card?.Counter?.CurrentValue}");
        }
        foreach (var a in fight.Objects.OfType<Area>())
            lines.Add($"area {a.Number} of {a.Owner.Number} at {At(a)}: {a.Data.AoeType}, properties {Join(a.Properties.Order())}");
        lines.Sort(StringComparer.Ordinal);
        return lines;
    }

    /// <summary>
    /// Has to match the text that the client's Coords give of themselves, for example "x: 4, y: 2".
    /// </summary>
    private static string At(FightObject o) => $"x: {o.Cell.X}, y: {o.Cell.Y}";

    /// <summary>
    /// A property listed more than once on the client counts once. The server's lists are not
    /// thinned out like this, so a duplicate there would show up as a difference.
    /// </summary>
    private static string Properties(FightObjectSynchronizedState state) => Join(state.Properties.Distinct().Order());

    private static string Join<T>(IEnumerable<T> items) => string.Join(' ', items);

    /// <summary>
    /// A card the client has no data for yields "unseen", which never equals a cost from the server
    /// and so makes the comparison fail.
    /// </summary>
    private string CostOf(int card)
        => m_fight!.Info.Allied.GetCardFromDeck(card) is { } known ? $"{m_fight.Info.Allied.GetActionPointCostFor(known)}" : "unseen";
}
