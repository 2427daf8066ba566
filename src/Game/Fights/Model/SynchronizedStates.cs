using com.corvane.zep.data;
using Corvane.ZEP.Cards;
using Corvane.ZEP.Fights.GameEvents;
using Corvane.ZEP.Values;

namespace Corvane.ZEP.Fights.Model;

/// <summary>The distances at which a summon shoots.</summary>
public readonly record struct RangeValue(int Min, int Max)
{
    // Servers name them in any order.
    public int Min { get; } = Math.Min(Min, Max);
    public int Max { get; } = Math.Max(Min, Max);
}

/// <summary>What the client knows of something on the board. Only the server's events change it.</summary>
public abstract class FightObjectSynchronizedState(uint tradingCardId, int id, bool isMine, Coords coords) : WithProperty
{
    public uint TradingCardId = tradingCardId;
    public readonly int Id = id;
    public bool IsMine = isMine;
    public Coords Coords = coords;

    /// <summary>Off the board, but kept while animations may ask for it.</summary>
    public bool IsRemoved;

    public bool IsSilenced;

    private readonly List<SummonProperty> m_properties = [];

    public IReadOnlyList<SummonProperty> Properties => m_properties;

    public bool CanCharge
        => !HasProperty(SummonProperty.Statue) && !HasProperty(SummonProperty.Stunned) && !HasProperty(SummonProperty.Rooted);

    public void SetProperty(SummonProperty property) => m_properties.Add(property);
    public bool HasProperty(SummonProperty property) => m_properties.Contains(property);
    public void UnsetProperty(SummonProperty property) => m_properties.RemoveAll(p => p == property);

    public CardRarity GetRarity() => CardOf<CardData>(TradingCardId).Rarity;

    private protected static T CardOf<T>(uint tradingCard) where T : CardData
        => ZepMain.FindCardData(tradingCard) as T
            ?? throw new ArgumentException($"There is no {typeof(T).Name} of the trading card {tradingCard}.");

    private protected static bool IsOwn(int fighter) => ZepMain.FightInfo!.GetSide(fighter).IsMine();
}

public sealed class SummonSynchronizedState : FightObjectSynchronizedState, WithProtectable
{
    public readonly int CardInstanceId;
    public int Attack;
    public int Life;
    public int Movement;
    public int Armor;
    public int Resistance;
    public int Vulnerability;
    public int MovementPoison;

    /// <summary>The card that last took its movement; not known to who joined the fight later.</summary>
    public uint? HeldBy;

    /// <summary>Null for a summon that doesn't shoot.</summary>
    public RangeValue? Range;

    /// <summary>With what it came. Its card may have got others as it did.</summary>
    public readonly CardCharac FirstValues;

    private readonly List<SummonFamily> m_families;

    public SummonSynchronizedState(NewSummonEvent evt)
        : base(evt.TradingCardId, evt.ConcernedFightObject, IsOwn(evt.OwnerFighter), evt.Where)
    {
        var data = CardOf<SummonCardData>(evt.TradingCardId);
        FirstValues = ZepMain.DynamicCardValuesDictionary?.GetModification(evt.CardInstanceId) ?? new CardCharac(data);
        CardInstanceId = evt.CardInstanceId;
        (Attack, Life, Movement) = (FirstValues.Attack, FirstValues.Life, FirstValues.MovementPoint);
        m_families = [.. data.Families];
    }

    /// <summary>The object that this summon guards.</summary>
    public int? FightObjectProtected { get; set; }
    public int? FightObjectProtecting { get; set; }

    public bool IsWounded => Life != FirstValues.Life;
    public IReadOnlyList<SummonFamily> Families => m_families;

    /// <summary>Every summon is of the family "none".</summary>
    public bool HasFamily(SummonFamily family) => family == SummonFamily.None || m_families.Contains(family);

    public bool HasFamily(IEnumerable<SummonFamily> families) => families.Any(m_families.Contains);
    public void AddFamily(SummonFamily family) => m_families.Add(family);
    public void RemoveFamily(SummonFamily family) => m_families.Remove(family);
}

public sealed class AoeSynchronizedState(NewAOEEvent evt)
    : FightObjectSynchronizedState(evt.TradingCardId, evt.ConcernedFightObject, IsOwn(evt.OwnerFighter), evt.Where)
{
    public readonly int CardInstanceId = evt.CardInstanceId;

    /// <summary>A glyph when only a stand-in is known of the card.</summary>
    public readonly AoeType Type = CardOf<CardData>(evt.TradingCardId) is AoeCardData area ? area.AoeType : AoeType.Glyph;
}

/// <summary>A relic. It keeps its place on the board when it is destroyed.</summary>
public sealed class OvrinSynchronizedState(uint tradingCardId, int id, bool isMine, Coords coords, int life)
    : FightObjectSynchronizedState(tradingCardId, id, isMine, coords), WithProtectable
{
    public int Life = life;
    public bool Destroyed;

    /// <summary>Whether the local player knows which of the opponent's relics this is.</summary>
    public bool Revealed;
    public OvrinType Type;

    private readonly int m_initialLife = life;

    public int? FightObjectProtecting { get; set; }
    public bool IsDestroyed => Destroyed || Life < 1;
    public bool IsWounded => Life != m_initialLife;
}
