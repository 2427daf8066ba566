/*
 * Converts reward data into EndOfGameGains in two stages: FillWith turns a configured reward item
 * into a Reward message, and CreateEndOfGameGains turns such a message into gains. A reward that
 * is already a message enters at the second stage. Offerings are looked up in the deck
 * configuration, pass through both stages and are merged into gains that the caller supplies. No
 * state is kept between calls.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Games.RewardPublicProtocol;

namespace Corvane.ZEP.Rewarding;

/// <summary>Turns rewards, as the server and the records tell them, into gains to show.</summary>
public static class EndOfGamesHelper
{
    /// <summary>
    /// A missing amount counts as 0. Lists keep their duplicates, so three equal card ids become
    /// three copies.
    /// </summary>
    public static EndOfGameGains CreateEndOfGameGains(Reward reward)
    {
        var gains = new EndOfGameGains();
        gains.AddZubels(reward.Zubels ?? 0);
        gains.AddCards(reward.TradingCardIds.Select(c => (TradingCardId)c));
        gains.AddBoosters(reward.BoosterUUID.Select(b => (BoosterId)b));
        gains.AddCardBacks(reward.CardBack.Select(b => (CardBackId)b));
        gains.AddCustomisations(reward.Customisations.Select(c => (CustomisationId)c));
        gains.AddGodsUnlocked(reward.GodUnlocked.Select(g => (God)g));
        gains.AddFragments(reward.Fragments ?? 0);
        gains.AddWheelToken(reward.WheelTokens ?? 0);
        return gains;
    }

    public static void AddOfferingGains(EndOfGameGains gainRewards, IEnumerable<OfferingId> offeringsList)
    {
        foreach (var offering in offeringsList)
            AddOfferingGains(gainRewards, offering);
    }

    /// <summary>Those of a quest's place in the album; what else is there shows itself.</summary>
    public static void AddOfferingGains(EndOfGameGains gainRewards, OfferingId offeringId)
    {
        // Only quest details add gains; an unknown id or another kind is logged and skipped, so a
        // list goes on with its next entry.
        if (ZepMain.DeckConfiguration!.Cards!.GetOffering(offeringId) is not { } offering)
            EngineLog.Error($"offering not found: {offeringId}");
        else if (offering.Details is QuestOfferingDetailsData quest)
            gainRewards.Concat(CreateEndOfGameGains(ToProto(quest.Reward)));
        else
            EngineLog.Error($"Offering not handle {offering.Details.GetType().Name} {offeringId}");
    }

    public static Reward ToProto(AbstractRewardItemData? reward)
    {
        var message = new Reward();
        FillWith(message, reward);
        return message;
    }

    /// <summary>
    /// Single amounts are assigned while lists are appended to, so filling one message twice
    /// overwrites Zubels but gathers cards. Null, or a type without a case, leaves the message as
    /// it was.
    /// </summary>
    public static void FillWith(Reward rewardsBuilder, AbstractRewardItemData? abstractReward)
    {
        switch (abstractReward)
        {
            case GodUnlockedRewardItemData god:
                rewardsBuilder.GodUnlocked.Add((int)god.God);
                break;
            case BoosterRewardItemData booster:
                // One entry per packet: a quantity of 3 repeats the id three times, and a negative
                // one adds none.
                rewardsBuilder.BoosterUUID.AddRange(Enumerable.Repeat(booster.BoosterId.Value, Math.Max(0, booster.Quantity)));
                break;
            case CardBacksRewardItemData back:
                rewardsBuilder.CardBack.Add(back.BackUID.Value);
                break;
            case ZubelRewardItemData zubels:
                rewardsBuilder.Zubels = Chance.Between(zubels.MinQuantity, zubels.MaxQuantity);
                break;
            case WheelTokenRewardItemData tokens:
                rewardsBuilder.WheelTokens = tokens.MaxQuantity;
                break;
            case CardListRewardItemData cards:
                rewardsBuilder.TradingCardIds.AddRange(cards.TradingCardIds.Select(static c => c.Value));
                break;
            case CustomisationRewardItemData customisation:
                rewardsBuilder.Customisations.Add(customisation.Custom.Value);
                break;
        }
    }
}
