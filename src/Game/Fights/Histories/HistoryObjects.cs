using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Fights.GameEvents;
using Corvane.ZEP.Fights.Model;
using EventType = Corvane.ZEP.Games.Events.GameEventData.Types.EventType;

namespace Corvane.ZEP.Fights.Histories;

/// <summary>Something that an entry of the history is about, as it was then, with what happened to it.</summary>
/// <param name="id">Of the card; of a relic, the fight object's.</param>
public class HistoryObject(int id, bool isMine)
{
    /// <summary>What is shown together: changes of an object, and damage. A window tells the two by their place here.</summary>
    public static readonly IReadOnlyList<IReadOnlySet<EventType>> MergeableEvents =
    [
        new HashSet<EventType>
        {
            EventType.AttackGained, EventType.ArmorGained, EventType.MovementPointBoost, EventType.LifeHealed, EventType.Resistance,
            EventType.ShooterRange,
            EventType.PropertyApplied, EventType.PropertyUnapplied, EventType.FightObjectMoved, EventType.FightObjectSilenced,
            EventType.DamageReflectionRegistration,
        },
        new HashSet<EventType> { EventType.Damage, EventType.FightObjectRemoved, EventType.OvrinRevealed },
    ];

    private readonly List<GameEvent> m_effects = [];

    public int Id { get; } = id;
    public bool IsMine { get; } = isMine;
    public IReadOnlyList<GameEvent> Effects => m_effects;

    /// <summary>Keeps a copy: changes that are shown together are added up in the events themselves.</summary>
    public void AddEffect(GameEvent evt) => m_effects.Add(evt.Copy());

    /// <summary>A card and a relic may have the same number.</summary>
    public bool IsSame(HistoryObject other) => Id == other.Id && this is HistoryOvrinObject == other is HistoryOvrinObject;

    /// <summary>Takes over what happened to the same object, if it is of the same sort.</summary>
    public bool TryMergeWith(HistoryObject giver)
    {
        if (!IsSame(giver))
            return false;
        if (giver.m_effects.Count == 0)
            return true;
        if (m_effects.Count > 0 && (GroupOf(m_effects[0]) < 0 || GroupOf(m_effects[0]) != GroupOf(giver.m_effects[0])))
            return false;
        m_effects.AddRange(giver.m_effects);
        giver.m_effects.Clear();
        return true;
    }

    private static int GroupOf(GameEvent evt)
        => MergeableEvents[0].Contains(evt.EventType) ? 0 : MergeableEvents[1].Contains(evt.EventType) ? 1 : -1;
}

public class HistoryCardObject(bool isMine, int cardInstanceId, uint tradingCardId) : HistoryObject(cardInstanceId, isMine)
{
    public int CardInstanceId => Id;
    public uint TradingCardId { get; } = tradingCardId;
    public int Cost { get; set; } =
        ZepMain.FindCardData(tradingCardId)?.CostAP ?? throw new ArgumentException($"There is no trading card {tradingCardId}.");
    public bool IsPlayed => Effects.Any(e => e.EventType == EventType.CardToBePlayed);

    public bool HasCapacity(CardCapacity capacity)
    {
        var card = ZepMain.FindTradingCard(TradingCardId);
        return card != null && card.CardDataAsset.Capacities.Contains(capacity);
    }
}

public sealed class HistorySummonObject(SummonSynchronizedState state)
    : HistoryCardObject(state.IsMine, state.CardInstanceId, state.TradingCardId)
{
    public int Life { get; } = state.Life;
    public int Attack { get; } = state.Attack;
    public int Armor { get; } = state.Armor;
    public int Movement { get; } = state.Movement;
    public bool Silenced { get; } = state.IsSilenced;
}

public sealed class HistoryAoeObject(AoeSynchronizedState state)
    : HistoryCardObject(state.IsMine, state.CardInstanceId, state.TradingCardId)
{
    public AoeType Type { get; } = state.Type;
}

public sealed class HistoryOvrinObject(OvrinSynchronizedState state) : HistoryObject(state.Id, state.IsMine)
{
    public OvrinType Type { get; } = state.Type;

    /// <summary>A player knows his own.</summary>
    public bool Revealed { get; } = state.IsMine || state.Revealed;
    public int Life { get; } = state.Life;
}
