using Corvane.ZEP.Games.Events;
using Corvane.ZEP.LocalServer.Fights.Refereeing;
using EventType = Corvane.ZEP.Games.Events.GameEventData.Types.EventType;

namespace Corvane.ZEP.Dev;

/// <summary>What two players do in a fight that a person wouldn't.</summary>
internal sealed class FightHabits(Fight fight, ulong seed)
{
    private readonly Dictionary<int, FightObject> m_seen = [];
    private readonly HashSet<int> m_played = [];
    private HashSet<int> m_idle = [], m_ready = [];
    private List<string> m_strays = [], m_open = [];

    public int Turns { get; private set; }
    public LateTurns Late { get; } = new();
    public int Gifts { get; private set; }
    public List<string> Played { get; } = [];
    public List<string> Walked { get; } = [];
    public List<string> Wasted { get; } = [];

    /// <summary>New creatures that were sent to a row where no relic is left and no rival.</summary>
    public List<string> Strays { get; } = [];

    /// <summary>True relics that a rival can walk up to, while somebody new was sent elsewhere.</summary>
    public List<string> Open { get; } = [];

    public void Watch(IReadOnlyList<GameEventData> batch)
    {
        if (batch.Any(e => e.EventType == EventType.MovementPhaseStarted))
        {
            Turns++;
            Late.End(fight.Current, fight.End?.Winner == fight.Current);
            if (fight.End == null)
            {
                Strays.AddRange(m_strays);
                Open.AddRange(m_open);
            }
        }
        foreach (var o in fight.Objects)
            m_seen[o.Number] = o;
        var byId = batch.ToDictionary(e => e.Id ?? 0);
        m_played.UnionWith(batch.Where(e => e.EventType == EventType.CardToBePlayed).Select(e => e.Int3 ?? 0));
        foreach (var e in batch)
        {
            if (e.EventType == EventType.FightObjectRemoved && e.Bool1 == true && FindAbove(e, EventType.AOEActivated) is { } area
                // What a step costs has no sender: that was powder, not the area.
                && FindAbove(e, EventType.Damage) is not { Int2: -1 })
                NoteDeath(e, area, FindAbove(e, EventType.Damage)?.ValueModification1.ValueBefore, wasPlayed: FindAbove(e, EventType.CardToBePlayed) != null);
            // What heals is no gift of strength, even if it gives some, nor is what others get, too.
            if (e.EventType == EventType.AttackGained && e.ValueModification1.Modification > 0 && FindAbove(e, EventType.CardToBePlayed) is { } play
                && !batch.Any(o => o.EventType == (o.Int1 == e.Int1 ? EventType.LifeHealed : EventType.AttackGained) && FindAbove(o, EventType.CardToBePlayed) == play))
                NoteGift(e, play);
        }
        Look();

        GameEventData? FindAbove(GameEventData e, EventType type)
        {
            for (var above = byId.GetValueOrDefault(e.ParentId ?? 0); above != null; above = byId.GetValueOrDefault(above.ParentId ?? 0))
            {
                if (above.EventType == type)
                    return above;
            }
            return null;
        }
    }

    /// <summary>Who was wounded on his way hadn't been sent to his death, since creatures walk by themselves; nor had who came of another's doing.</summary>
    private void NoteDeath(GameEventData death, GameEventData activated, int? lifeBefore, bool wasPlayed)
    {
        if (m_seen.GetValueOrDefault(death.Int1 ?? 0) is Summon dead && m_seen.GetValueOrDefault(activated.Int1 ?? 0) is { } area && area.Owner == dead.Owner && area.Owner == fight.Current
            && (wasPlayed || (lifeBefore >= dead.FullLife && m_played.Contains(dead.Card!.Number))))
            (wasPlayed ? Played : Walked).Add($"{Where()}, card {dead.Card!.Data.Id} on {area.Card!.Data.Id}");
    }

    /// <summary>Who gives strength to all his creatures hasn't chosen anybody.</summary>
    private void NoteGift(GameEventData gift, GameEventData play)
    {
        if (play.Location1?.Cell is not { } first || m_seen.GetValueOrDefault(gift.Int1 ?? 0) is not Summon s || s.Owner != fight.Current)
            return;
        var cell = play.Location2?.Cell ?? first;
        if (s.Cell != new Cell(cell.X, cell.Y))
            return;
        Gifts++;
        if (m_idle.Contains(s.Number) && m_ready.Count > 0)
            Wasted.Add($"{Where()}, card {s.Card!.Data.Id}");
    }

    /// <summary>How things stand before the next play or the end of the turn.</summary>
    private void Look()
    {
        if (fight.Current is not { } player)
            return;
        var own = fight.SummonsOf(player).ToList();
        m_idle = [.. own.Where(s => !s.CanStrike).Select(s => s.Number)];
        m_ready = [.. own.Where(s => s.CanStrike).Select(s => s.Number)];
        Late.Look(fight, player);
        LookAtPlaces(player, own.FindAll(s => s.IsSick && m_played.Contains(s.Card!.Number)));
    }

    /// <param name="player">Whose turn it is.</param>
    /// <param name="fresh">Whom he has placed in it.</param>
    private void LookAtPlaces(FightPlayer player, List<Summon> fresh)
    {
        m_strays = [.. fresh.Where(s => fight.Players.All(p => fight.RelicsOf(p)[s.Cell.Y].IsGone) && !HasRival(s.Cell.Y)).Select(s => $"{Where()}, card {s.Card!.Data.Id}")];
        var truths = fight.RelicsOf(player).Where(static r => r is { IsTrue: true, IsGone: false }).Select(static r => r.Cell.Y).ToList();
        // Who came to guard another one isn't missed.
        m_open = fresh.Exists(s => !(truths.Contains(s.Cell.Y) && HasRival(s.Cell.Y))) ? [.. truths.Where(IsOpen).Select(row => $"{Where()}, row {row}")] : [];

        bool HasRival(int row) => fight.SummonsOf(player.Opponent).Exists(s => s.Cell.Y == row);

        // Somebody comes, nobody stands between, and somebody new could.
        bool IsOpen(int row) => fight.Objects.OfType<Summon>().Where(s => s.Cell.Y == row).MinBy(s => player.StepsTo(s.Cell.X)) is { Strikes: true, Walks: true } first
            && first.Owner != player && player.StepsTo(first.Cell.X) > 1 && fight.IsFree(new(player.RelicColumn + player.Forward, row));
    }

    private string Where() => $"seed {seed}, {(fight.Current.Number == 0 ? 'A' : 'B')}'s turn {fight.Current.Turn}";
}
