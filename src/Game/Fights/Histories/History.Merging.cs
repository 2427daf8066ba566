using Corvane.ZEP.CardViews;

namespace Corvane.ZEP.Fights.Histories;

public sealed partial class History
{
    /// <summary>Lets an entry join an earlier one of the same tree of events, or adds it.</summary>
    private void AddEvent(HistoryEvent newEvent)
    {
        newEvent = CheckChiefEvent(newEvent);
        TryMergeEventItself(newEvent);
        if (!TryMergeEventWithPrevious(newEvent))
        {
            m_events.Add(newEvent);
            m_lastExecutionTreeEvents.Add(newEvent);
            if (m_events.Count > MAX_EVENTS)
                m_events.RemoveAt(0);
        }
        OnUpdate?.Invoke();
    }

    /// <summary>What a chief gives to the card just played is told with that card.</summary>
    private HistoryEvent CheckChiefEvent(HistoryEvent newEvent)
    {
        if (m_lastExecutionTreeEvents is not [HistoryEventCardPlayed { Author: HistoryCardObject played }, ..]
            || newEvent.Targets is not [var target] || !target.IsSame(played)
            || newEvent.Author is not HistoryCardObject author || !author.HasCapacity(CardCapacity.Chief))
        {
            return newEvent;
        }
        var card = new HistoryCardObject(played.IsMine, played.CardInstanceId, played.TradingCardId);
        foreach (var effect in target.Effects)
            card.AddEffect(effect);
        return new(card);
    }

    /// <summary>What an author does to himself is told of the author.</summary>
    private static void TryMergeEventItself(HistoryEvent newEvent)
    {
        if (newEvent.Targets.Exists(t => t.Id == newEvent.Author.Id))
        {
            foreach (var target in newEvent.Targets.OrderByDescending(t => t.Effects.Count).ToList())
            {
                if (newEvent.Author.TryMergeWith(target))
                    newEvent.Targets.Remove(target);
            }
        }
    }

    private bool TryMergeEventWithPrevious(HistoryEvent newEvent) => newEvent.EventType == HistoryEvent.Type.Trigger
        && m_lastExecutionTreeEvents.Exists(e => e.EventType != HistoryEvent.Type.Fight && e.TryMergeWith(newEvent));
}
