using com.corvane.zep.data;
using Corvane.ZEP.Cards;
using Corvane.ZEP.Fights.GameEvents;
using Corvane.ZEP.Values;

namespace Corvane.ZEP.Fights.Model;

/// <summary>The distances at which a summon shoots.</summary>
public readonly record struct RangeValue(int Min, int Max);

/// <summary>What the client knows of something on the board. Only the server's events change it.</summary>
public abstract class FightObjectSynchronizedState(uint tradingCardId, int id, bool isMine, Coords coords) : WithProperty
{
    public uint tradingCardId = tradingCardId;
    public readonly int id = id;
    public bool isMine = isMine;
    public Coords coords = coords;

    /// <summary>Off the board, but kept while animations may ask for it.</summary>
    public bool isRemoved;

    public bool isSilenced;

    private readonly List<SummonProperty> m_properties = [];

    public IReadOnlyList<SummonProperty> Properties => m_properties;

    public bool CanCharge
        => !HasProperty(SummonProperty.Statue) && !HasProperty(SummonProperty.Stunned) && !HasProperty(SummonProperty.Rooted);

    public void SetProperty(SummonProperty property) => m_properties.Add(property);
    public bool HasProperty(SummonProperty property) => m_properties.Contains(property);
    public void UnsetProperty(SummonProperty property) => m_properties.RemoveAll(p => p == property);

    public CardRarity GetRarity() => CardOf<CardData>(tradingCardId).Rarity;

    private protected static T CardOf<T>(uint tradingCard) where T : CardData
        => ZepMain.FindCardData(tradingCard) as T
            ?? throw new ArgumentException($"There is no {typeof(T).Name} of the trading card {tradingCard}.");

    private protected static bool IsMine(int fighter) => ZepMain.FightInfo!.GetSide(fighter).IsMine();
}

public sealed class SummonSynchronizedState : FightObjectSynchronizedState, WithProtectable
{
    public readonly int cardInstanceId;
    public int attack;
    public int life;
    public int movement;
    public int armor;
    public int resistance;
    public int movementPoison;

    /// <summary>Null for a summon that doesn't shoot.</summary>
    public RangeValue? range;

    private readonly List<SummonFamily> m_families;
    private readonly int m_initialLife;

    public SummonSynchronizedState(NewSummonEvent evt)
        : base(evt.TradingCardId, evt.ConcernedFightObject, IsMine(evt.OwnerFighter), evt.Where)
    {
        var data = CardOf<SummonCardData>(evt.TradingCardId);
        var values = ZepMain.DynamicCardValuesDictionary?.GetModification(evt.CardInstanceId) ?? new CardCharac(data);
        cardInstanceId = evt.CardInstanceId;
        (attack, life, movement) = (values.Attack, values.Life, values.MovementPoint);
        m_families = [.. data.Families];
        m_initialLife = life;
    }

    /// <summary>The object that this summon guards.</summary>
    public int? FightObjectProtected { get; set; }
    public int? FightObjectProtecting { get; set; }

    public bool isWounded => life != m_initialLife;
    public IReadOnlyList<SummonFamily> Families => m_families;

    /// <summary>Every summon is of the family "none".</summary>
    public bool HasFamily(SummonFamily family) => family == SummonFamily.None || m_families.Contains(family);

    public bool HasFamily(IEnumerable<SummonFamily> families) => families.Any(m_families.Contains);
    public void AddFamily(SummonFamily family) => m_families.Add(family);
    public void RemoveFamily(SummonFamily family) => m_families.Remove(family);
}

public sealed class AoeSynchronizedState(NewAOEEvent evt)
    : FightObjectSynchronizedState(evt.TradingCardId, evt.ConcernedFightObject, IsMine(evt.OwnerFighter), evt.Where)
{
    public readonly int cardInstanceId = evt.CardInstanceId;
    public readonly AoeType type = CardOf<AoeCardData>(evt.TradingCardId).AoeType;
}

/// <summary>A relic. It keeps its place on the board when it is destroyed.</summary>
public sealed class OvrinSynchronizedState(uint tradingCardId, int id, bool isMine, Coords coords, int life)
    : FightObjectSynchronizedState(tradingCardId, id, isMine, coords), WithProtectable
{
    public int life = life;
    public bool destroyed;

    /// <summary>Whether the local player knows which of the opponent's relics this is.</summary>
    public bool revealed;
    public OvrinType type;

    private readonly int m_initialLife = life;

    public int? FightObjectProtecting { get; set; }
    public bool isDestroyed => destroyed || life < 1;
    public bool isWounded => life != m_initialLife;
}
