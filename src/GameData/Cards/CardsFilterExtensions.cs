/*
 * Decides on the client whether one card passes a filter: the filter's type picks the test, and a
 * negation calls Accepts again on the filter it wraps.
 */
using com.corvane.zep.data;
using Corvane.Logging;

namespace Corvane.ZEP.Cards;

public static class CardsFilterExtensions
{
    /// <summary>
    /// Whether a card of a fight passes a filter; no filter lets every card pass. The filters that only the server can work out
    /// refuse all.
    /// </summary>
    public static bool Accepts(this CardsFilter? filter, CardData card, int instanceId)
    {
        switch (filter)
        {
            case null or AllCardsFilter:
                return true;
            case SpellCardsFilter f:
                // A filter without a SpellType takes every spell; summons and areas below treat a
                // missing family or type the same way.
                return card is SpellCardData spell && (f.SpellType == null || f.SpellType == spell.SpellType);
            case SummonCardsFilter f:
                return card is SummonCardData summon && (f.SummonFamily == null || summon.Families.Contains(f.SummonFamily.Value));
            case AoeCardsFilter f:
                return card is AoeCardData area && (f.AoeType == null || f.AoeType == area.AoeType);
            case SpecificCardsFilter f:
                return f.CardDataId == card.Id;
            case MultipleSpecificCardsFilter f:
                return f.CardDataId.Contains(card.Id);
            case CardInstanceFilter f:
                // Compares the number within the fight, which tells two copies of one card apart.
                return f.InstanceId == instanceId;
            case MultipleCardInstanceFilter f:
                return f.InstanceId.Contains(instanceId);
            case CardRarityFilter f:
                return f.Rarity.Contains(card.Rarity);
            case NegateCardsFilter f:
                // A wrapped filter of null accepts every card, so its negation refuses every card.
                return !f.Filter.Accepts(card, instanceId);
            default:
                Log.Error($"The filter {filter.GetType().Name} is the server's alone.");
                return false;
        }
    }
}
