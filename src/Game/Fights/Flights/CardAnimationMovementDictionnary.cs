using com.corvane.zep.data;

namespace Corvane.ZEP.Fights.Flights;

/// <summary>From where to where a card goes, and on what occasion.</summary>
public sealed partial class CardMovementIdentifier : IEquatable<CardMovementIdentifier>
{
    [Authored] private CardLocation m_from, m_to;
    [Authored] private string m_cardId = "";

    public CardMovementIdentifier()
    {
    }

    public CardMovementIdentifier(CardLocation from, CardLocation to, string cardId = "") => (m_from, m_to, m_cardId) = (from, to, cardId);

    public CardLocation From => m_from;
    public CardLocation To => m_to;

    /// <summary>A card's number or an occasion such as "fusion"; empty for all.</summary>
    public string CardId => m_cardId;

    public bool Equals(CardMovementIdentifier? other) => other is not null && m_from == other.m_from && m_to == other.m_to && m_cardId == other.m_cardId;
    public override bool Equals(object? obj) => Equals(obj as CardMovementIdentifier);
    public override int GetHashCode() => HashCode.Combine(m_from, m_to, m_cardId);
    public override string ToString() => m_cardId.Length == 0 ? $"{m_from}-{m_to}" : $"{m_from}-{m_to}_{m_cardId}";
}

/// <summary>How cards fly from place to place.</summary>
public sealed partial class CardAnimationMovementDictionnary : DataAsset
{
    private readonly Dictionary<CardMovementIdentifier, CardAnimationMovement> m_movementByName = [];

    [Authored] private List<CardAnimationMovement?> m_movements = [];

    /// <summary>A way of its own for this occasion, else, unless that is excluded, the usual one between the two places.</summary>
    public CardAnimationMovement? Get(CardMovementIdentifier key, bool strictName = false)
    {
        if (m_movementByName.TryGetValue(key, out var movement) || strictName || key.CardId.Length == 0)
            return movement;
        return m_movementByName.GetValueOrDefault(new(key.From, key.To));
    }

    public void Init()
    {
        m_movementByName.Clear();
        foreach (var movement in m_movements)
        {
            if (movement == null)
                EngineLog.Warning("init card animations: movement unknow: PLEASE, reserialize CardAnimationController dictionnary");
            else if (!m_movementByName.TryAdd(movement.Key, movement))
                EngineLog.Error($"Movement already exists: {movement.Key}");
        }
    }

    protected override void WhenEnabled() => Init();
}
