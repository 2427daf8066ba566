/*
 * Describes a card in a fight by its id, whether or not it is known which card it is. Callers work
 * through ICardInstance and check HasTradingCard first, because TradingCard throws on a hidden
 * card. Both classes compare by id, but only with their own kind.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Cards;

namespace Corvane.ZEP.CardViews;

/// <summary>One card of a fight.</summary>
public interface ICardInstance
{
    CardInstanceId Id { get; }

    /// <summary>Ask before the card itself is asked for: the opponent's cards are hidden.</summary>
    bool HasTradingCard { get; }

    TradingCardAsset TradingCard { get; }
    CardType CardType { get; }
}

public sealed class CardInstance(CardInstanceId id, TradingCardAsset tradingCard) : ICardInstance, IEquatable<CardInstance>
{
    public CardInstanceId Id { get; } = id;
    public bool HasTradingCard => true;
    public TradingCardAsset TradingCard { get; } = tradingCard;
    public CardType CardType => TradingCard.CardType;

    /// <summary>
    /// Two instances with id 7 are equal even if their cards differ; the == operator still compares
    /// references.
    /// </summary>
    public bool Equals(CardInstance? other) => other is not null && Id == other.Id;
    public override bool Equals(object? obj) => Equals(obj as CardInstance);
    public override int GetHashCode() => Id.Value;
    public override string ToString() => $"Id: {Id}, TradingCard: {TradingCard.Id}";
}

/// <summary>A card that the player may not see.</summary>
public sealed class UnknownCardInstance(CardInstanceId id) : ICardInstance, IEquatable<UnknownCardInstance>
{
    public CardInstanceId Id { get; } = id;
    public bool HasTradingCard => false;
    public TradingCardAsset TradingCard => throw new NotImplementedException($"Tried to access TradingCard of UnknownCardInstance {Id}.");
    /// <summary>
    /// Fixed, whatever the card really is: a hidden spell reports Summon too, so check
    /// HasTradingCard before relying on it.
    /// </summary>
    public CardType CardType => CardType.Summon;

    public bool Equals(UnknownCardInstance? other) => other is not null && Id == other.Id;
    public override bool Equals(object? obj) => Equals(obj as UnknownCardInstance);
    public override int GetHashCode() => Id.Value;
    public override string ToString() => $"Id: {Id}";
}
