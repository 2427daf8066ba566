/*
 * Keeps notes on a fight's events and turns them, for one player at a time, into the summary
 * needed at its end. FightDiary.Read must get the batches in order, since later events are
 * understood through creatures and blows noted earlier. Of joins the notes with the relics as they
 * stand in the fight at that moment, so it belongs after the last batch.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Games.Events;
using Corvane.ZEP.LocalServer.Fights.Refereeing;
using EventType = Corvane.ZEP.Games.Events.GameEventData.Types.EventType;

namespace Corvane.ZEP.LocalServer.Fights;

/// <summary>What a player did in a fight and what befell him.</summary>
public sealed record FightDeeds(God God, IReadOnlyList<TradingCardId> Deck)
{
    /// <summary>In order, one entry each time.</summary>
    public IReadOnlyList<TradingCardId> Played { get; init; } = [];

    /// <summary>The rival's creatures that were killed, by whomever.</summary>
    public int Kills { get; init; }

    /// <summary>
    /// Counts each of the rival's relics once, whoever caused it to be revealed.
    /// </summary>
    public int RelicsRevealed { get; init; }
    /// <summary>
    /// This and the three counts below come from the relics that are gone when the summary is made,
    /// not from who struck them.
    /// </summary>
    public int TrueRelicsDestroyed { get; init; }
    public int FalseRelicsDestroyed { get; init; }
    public int OwnTrueRelicsLost { get; init; }
    public int OwnFalseRelicsLost { get; init; }

    /// <summary>The cards whose creatures destroyed a relic, one entry for each relic.</summary>
    public IReadOnlyList<TradingCardId> Destroyers { get; init; } = [];
}

/// <summary>Reads from a fight's events what the end needs to know.</summary>
internal sealed class FightDiary(Fight fight)
{
    private readonly List<(int Player, TradingCardId Card)> m_played = [];
    /// <summary>
    /// By the creature's number. Entries stay after its death, so that a blow can still be traced
    /// to its card.
    /// </summary>
    private readonly Dictionary<int, (int Owner, TradingCardId Card)> m_summons = [];
    /// <summary>
    /// From the number of the one hit to that of whoever hit it last; a later blow replaces the
    /// earlier.
    /// </summary>
    private readonly Dictionary<int, int> m_lastHits = [];
    private readonly HashSet<int> m_revealed = [];
    private readonly List<(int Player, TradingCardId Card)> m_destroyers = [];
    private readonly int[] m_kills = new int[2];

    public void Read(IReadOnlyList<GameEventData> batch)
    {
        foreach (var e in batch)
            Read(e, e.Int1 ?? -1, e.Int2 ?? -1);
    }

    public FightDeeds Of(FightPlayer player, IReadOnlyList<TradingCardId> deck)
    {
        var own = fight.RelicsOf(player).Where(r => r.IsGone).ToList();
        var others = fight.RelicsOf(player.Opponent);
        return new(player.God, deck)
        {
            Played = [.. m_played.Where(p => p.Player == player.Number).Select(p => p.Card)],
            Kills = m_kills[player.Number],
            RelicsRevealed = others.Count(r => m_revealed.Contains(r.Number)),
            TrueRelicsDestroyed = others.Count(r => r is { IsGone: true, IsTrue: true }),
            FalseRelicsDestroyed = others.Count(r => r is { IsGone: true, IsTrue: false }),
            OwnTrueRelicsLost = own.Count(r => r.IsTrue),
            OwnFalseRelicsLost = own.Count(r => !r.IsTrue),
            Destroyers = [.. m_destroyers.Where(d => d.Player == player.Number).Select(d => d.Card)],
        };
    }

    private void Read(GameEventData e, int first, int second)
    {
        switch (e.EventType)
        {
            case EventType.CardToBePlayed:
                // What begins a tree of events names that first.
                m_played.Add((second, e.Uint1 ?? 0));
                break;
            case EventType.NewSummon:
                m_summons[first] = (second, e.Uint1 ?? 0);
                break;
            // From now on its death is a kill for its former side, and a relic it breaks is
            // credited to the new owner.
            case EventType.SummoningChangedTeam when m_summons.TryGetValue(first, out var summon):
                m_summons[first] = summon with { Owner = second };
                break;
            case EventType.OvrinRevealed:
                m_revealed.Add(first);
                break;
            case EventType.Damage:
                m_lastHits[first] = second;
                break;
            case EventType.FightObjectRemoved when e.Bool1 == true:
                // A dead creature of player 0 adds to m_kills[1], whoever killed it. Anything else
                // is credited to the creature that hit it last; without a noted blow the search is
                // for -1.
                if (m_summons.TryGetValue(first, out var dead))
                    m_kills[1 - dead.Owner]++;
                else if (m_summons.TryGetValue(m_lastHits.GetValueOrDefault(first, -1), out var striker))
                    m_destroyers.Add((striker.Owner, striker.Card));
                break;
        }
    }
}
