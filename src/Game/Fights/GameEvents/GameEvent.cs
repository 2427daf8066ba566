using Corvane.ZEP.Games.Events;

namespace Corvane.ZEP.Fights.GameEvents;

/// <summary>Something that happened in a fight, as the server told it. The classes are made from the table beside this file.</summary>
public abstract class GameEvent
{
    protected GameEvent(int eventUid, int? parentEventUid, int? relatedCardInstance, int? relatedTradingCard)
    {
        EventUid = eventUid;
        ParentEventUid = parentEventUid;
        RelatedCardInstance = relatedCardInstance;
        RelatedTradingCard = relatedTradingCard;
    }

    protected GameEvent(GameEventData proto)
        : this(unchecked((int)(proto.Id ?? uint.MaxValue)), unchecked((int?)proto.ParentId), proto.RelatedCardInstance,
            proto.RelatedTradingCardId)
    {
        Triggerer = proto.Triggerer;
    }

    /// <summary>-1 when the server gave none.</summary>
    public int EventUid { get; }

    /// <summary>The event that caused this one.</summary>
    public int? ParentEventUid { get; }

    public abstract GameEventData.Types.EventType EventType { get; }

    /// <summary>The card whose effect this is.</summary>
    public int? RelatedCardInstance { get; }
    public int? RelatedTradingCard { get; }

    /// <summary>The fight object that set it off.</summary>
    public int? Triggerer { get; }

    internal GameEvent Copy() => (GameEvent)MemberwiseClone();

    private protected static T Set<T>(T? slot, string name) where T : struct
        => slot ?? throw new ArgumentException($"{name} should be set");

    private protected static T Set<T>(T? slot, string name) where T : class
        => !slot.Gone() ? slot : throw new ArgumentException($"{name} should be set");
}

/// <summary>By the last of these a client tells the server how far it followed a fight.</summary>
public interface WithRootId
{
    int RootId { get; }
}

public interface WithConcernedFighter
{
    int ConcernedFighter { get; }
}

public interface WithConcernedFightObject
{
    int ConcernedFightObject { get; }
}

public interface WithAttackerDefender
{
    int Attacker { get; }
    int Defender { get; }
}
