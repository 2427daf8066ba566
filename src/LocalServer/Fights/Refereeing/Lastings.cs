using com.corvane.zep.data;
using Corvane.ZEP.Rules;
using EventType = Corvane.ZEP.Games.Events.GameEventData.Types.EventType;

namespace Corvane.ZEP.LocalServer.Fights.Refereeing;

/// <summary>An effect that will end.</summary>
/// <param name="Stop">Gets the fight and the piece, since it may end in an imagined fight, too: it must not remember any.</param>
internal sealed record Lasting(Piece On, Cause Cause, RuleEnd Until, Action<Fight, Piece> Stop)
{
    public SummonProperty? Property { get; init; }

    /// <summary>In which turn of its owner it began.</summary>
    public int Begun { get; init; } = Cause.Owner.Turn;

    public Lasting In(Fight imagined) => this with { On = On.In(imagined), Cause = Cause.In(imagined) };
}

/// <summary>Keeps the effects that last, and ends them in time.</summary>
internal sealed class Lastings(Fight fight)
{
    private readonly List<Lasting> m_all = [];

    public void GoOnFrom(Lastings original)
    {
        foreach (var lasting in original.m_all)
            m_all.Add(lasting.In(fight));
    }

    public Lasting Add(Lasting lasting)
    {
        m_all.Add(lasting);
        return lasting;
    }

    public void EndAtTurnEnd() => End(l => l.Until == RuleEnd.TurnEnd);

    public void EndAtTurnStart(FightPlayer player) => End(l => l.Cause.Owner == player && (l.Until == RuleEnd.NextTurn || (l.Until == RuleEnd.SecondTurn && player.Turn >= l.Begun + 2)));

    /// <summary>When an object has left or is silenced, all ends that hung on it.</summary>
    public void EndOf(FightObject source)
    {
        if (source.IsGone)
            m_all.RemoveAll(l => l.On == source);
        EndGuard(source.Guard);
        EndGuard(source as Summon);
        // What hangs on another object goes on as long as that one stands.
        End(l => l is { Until: RuleEnd.Source, Cause.Holder: { } holder } ? holder == source : l.On == source);
    }

    public void End(Lasting lasting)
    {
        // Nobody is told of what changes for who has just left the board.
        if (!m_all.Remove(lasting) || lasting.On is FightObject { IsGone: true })
            return;
        using (fight.Journal.For(lasting.Cause))
        using (fight.Journal.Under(fight.Journal.Write(EventType.EffectStopped)))
            lasting.Stop(fight, lasting.On);
    }

    /// <summary>Takes a property off whoever gave it: a ward that was used up.</summary>
    public void DropProperty(Piece piece, SummonProperty property)
    {
        m_all.RemoveAll(l => l.On == piece && l.Property == property);
        piece.DropProperty(property);
        fight.Journal.Write(EventType.PropertyUnapplied, piece.Number, (int)property);
    }

    public void EndGuard(Summon? guard)
    {
        if (guard?.Guarded is not { } guarded)
            return;
        guard.Guarded = null;
        guarded.Guard = null;
        using (fight.Journal.Under(fight.Journal.Write(EventType.EffectStopped)))
            fight.Journal.Write(EventType.DamageReflectionRegistration, guarded.Number, guard.Number);
    }

    private void End(Func<Lasting, bool> which)
    {
        foreach (var lasting in m_all.Where(which).ToList())
            End(lasting);
    }
}
