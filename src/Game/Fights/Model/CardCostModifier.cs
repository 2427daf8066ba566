using com.corvane.zep.data;
using Corvane.ZEP.CardViews;

namespace Corvane.ZEP.Fights.Model;

/// <summary>Changes what the cards cost that its filter accepts.</summary>
public abstract class CardCostModifier(int id, CardsFilter? filter)
{
    public int Id { get; } = id;

    public static CardCostModifier Create(int id, int value, CardsFilter? filter, bool setInsteadOfUpdate, bool immutableSet)
        => setInsteadOfUpdate ? new CardCostSetModifier(id, filter, value, immutableSet) : new CardCostUpdateModifier(id, filter, value);

    public abstract int ApplyModification(int currentCost);

    public bool AcceptsCard(ICardInstance card) => CardsFilterHelper.AcceptsCard(filter, card);
}

public sealed class CardCostUpdateModifier(int id, CardsFilter? filter, int value) : CardCostModifier(id, filter)
{
    public override int ApplyModification(int currentCost) => currentCost + value;
}

public sealed class CardCostSetModifier(int id, CardsFilter? filter, int value, bool immutable) : CardCostModifier(id, filter)
{
    /// <summary>No other change counts beside it.</summary>
    public bool Immutable { get; } = immutable;

    public override int ApplyModification(int currentCost) => value;
}

/// <summary>What a fighter's cards deal more than they say.</summary>
public sealed class PlayerDamageBoost(int id, int value, CardsFilter? filter)
{
    public int Id { get; } = id;
    public int Value { get; } = value;

    public bool AcceptsCard(ICardInstance card) => CardsFilterHelper.AcceptsCard(filter, card);
}

public static class CardsFilterHelper
{
    /// <summary>The filter of an event; none for an empty text.</summary>
    /// <exception cref="RecordException">This version doesn't know it.</exception>
    public static CardsFilter? Read(string text) => text is "" or "null" ? null : RecordJson.Read<CardsFilter>(text);

    /// <summary>Whether a card passes a filter of the server's. No filter lets every known card pass; a hidden one passes none.</summary>
    public static bool AcceptsCard(CardsFilter? filter, ICardInstance card)
        => card.HasTradingCard && Cards.CardsFilterExtensions.Accepts(filter, card.TradingCard.CardData!, card.Id.Value);
}
