/*
 * Keeps one entry of a fight's history: an author, the targets and a type that subclasses set. One
 * entry can absorb another through TryMergeWith, which relies on HistoryObject to decide what fits
 * together.
 */
namespace Corvane.ZEP.Fights.Histories;

/// <summary>An entry of the history: who did what to whom.</summary>
public class HistoryEvent(HistoryObject author, List<HistoryObject> targets)
{
    public enum Type { Fight, CardPlayed, Trigger }

    public HistoryEvent(HistoryObject author) : this(author, [])
    {
    }

    public HistoryEvent(HistoryObject author, HistoryObject target) : this(author, [target])
    {
    }

    public HistoryObject Author { get; set; } = author;
    public List<HistoryObject> Targets { get; } = targets;
    public virtual Type EventType => Type.Trigger;

    /// <summary>Takes an entry of the same author in.</summary>
    public bool TryMergeWith(HistoryEvent giver)
    {
        // Goes first because it decides: on false neither entry has changed. On true the giver's
        // effects have moved here.
        if (!Author.TryMergeWith(giver.Author))
            return false;
        foreach (var target in giver.Targets)
        {
            // Damage doesn't join gained armor, so the same object may then stand in the list
            // twice.
            if (Targets.Find(t => t.IsSame(target))?.TryMergeWith(target) != true)
                Targets.Add(target);
        }
        return true;
    }
}

public sealed class HistoryEventFight(HistoryObject attacker, HistoryObject defender) : HistoryEvent(attacker, defender)
{
    public override Type EventType => Type.Fight;
}

public sealed class HistoryEventCardPlayed(HistoryCardObject card) : HistoryEvent(card)
{
    public override Type EventType => Type.CardPlayed;
}
