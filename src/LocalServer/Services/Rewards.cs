/*
 * Works out the contents of a Reward message from a list of reward records; nothing is handed to a
 * player here. Draw starts an empty Reward and passes each record to Add, which adds to what is
 * already there and calls itself for records that choose among other records. Amounts and picks
 * come from the realm's one random generator, so a second Draw of the same records may turn out
 * differently: draw once, then give and announce that same Reward, as SeasonService does.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Cards;
using Corvane.ZEP.Games.RewardPublicProtocol;

namespace Corvane.ZEP.LocalServer.Services;

/// <summary>Turns the rewards that the records promise into what a player gets; chance decides here, once.</summary>
public static class Rewards
{
    public static Reward Draw(IEnumerable<AbstractRewardItemData> items, Realm realm)
    {
        var reward = new Reward();
        foreach (var item in items)
            Add(reward, item, realm);
        return reward;
    }

    /// <summary>Whether this server gives such a thing at all.</summary>
    internal static bool Pays(AbstractRewardItemData item)
        => item is not (ReplaceCurrentQuestsRewardItemData or TutorialBlockRewardItemData or TutorialStepRewardItemData or NullRewardItemData);

    /// <summary>What chance may bring for it.</summary>
    internal static IEnumerable<TradingCard> Fitting(CardsRandomWithRarityRewardItemData some, GameRecords records, CardCatalogue catalogue)
        => records.TradingCards.Values.Where(c => c.IsFoil == some.IsFoil && catalogue.GetCardData(c.DataId) is { } card && card.Rarity == some.Rarity && catalogue.IsDrawn(card));

    /// <summary>
    /// Only adds to the reward, so several records of one kind pile up. A kind without a case, or a
    /// list that is null or empty where entries are to be picked, leaves it unchanged.
    /// </summary>
    internal static void Add(Reward reward, AbstractRewardItemData item, Realm realm)
    {
        // Shared with the rest of the realm: one draw more or less here shifts all later ones
        // under the same seed.
        var chance = realm.Chance;
        switch (item)
        {
            case ZubelRewardItemData zubels:
                // The amount is null until a first record sets it, hence the 0 to start the sum.
                reward.Zubels = (reward.Zubels ?? 0) + Between(zubels.MinQuantity, zubels.MaxQuantity);
                break;
            case FragmentRewardItemData fragments:
                reward.Fragments = (reward.Fragments ?? 0) + Between(fragments.MinQuantity, fragments.MaxQuantity);
                break;
            case WheelTokenRewardItemData tokens:
                reward.WheelTokens = (reward.WheelTokens ?? 0) + Between(tokens.MinQuantity, tokens.MaxQuantity);
                break;
            case BoosterRewardItemData booster:
                // A booster's id is repeated once for each copy: quantity 3 adds it three times, 0
                // or less not at all.
                reward.BoosterUUID.Add(Enumerable.Repeat(booster.BoosterId.Value, Math.Max(0, booster.Quantity)));
                break;
            case CardListRewardItemData list:
                reward.TradingCardIds.Add(list.TradingCardIds.Select(c => c.Value));
                break;
            case CardsRandomInListRewardItemData { TradingCardIds: { Count: > 0 } cards } some:
                reward.TradingCardIds.Add(Some(cards, some.Quantity).Select(c => c.Value));
                break;
            case CardsRandomWithRarityRewardItemData some:
                var right = Fitting(some, realm.Records, realm.Catalogue).ToList();
                // Cards visible in collections today push out the others; if none is visible yet,
                // all stay in the draw.
                if (right.Exists(IsOut))
                    right.RemoveAll(c => !IsOut(c));
                // Picking from an empty list would throw.
                if (right.Count > 0)
                    reward.TradingCardIds.Add(Some(right, some.Quantity).Select(c => c.Id.Value));
                break;
            case CardBacksRewardItemData back:
                reward.CardBack.Add(back.BackUID.Value);
                break;
            case CustomisationRewardItemData customisation:
                reward.Customisations.Add(customisation.Custom.Value);
                break;
            case GodUnlockedRewardItemData god:
                reward.GodUnlocked.Add((int)god.God);
                break;
            case OfferingRewardItemData offering:
                reward.Offerings.Add(offering.OfferingId.Value);
                break;
            case EvolutiveCardXpBonusRewardItemData bonus:
                reward.EvoCardXpBonus ??= new();
                reward.EvoCardXpBonus.OverallBonusFactor = (reward.EvoCardXpBonus.OverallBonusFactor ?? 0) + bonus.OverallBonusPercent;
                reward.EvoCardXpBonus.BonusOnCardPlayed = (reward.EvoCardXpBonus.BonusOnCardPlayed ?? 0) + bonus.CardPlayedFixedBonus;
                reward.EvoCardXpBonus.BonusOnOvrinDestroyed = (reward.EvoCardXpBonus.BonusOnOvrinDestroyed ?? 0) + bonus.OvrinDestroyedFixedBonus;
                break;
            case RandomRewardItemData { AvailableItems: { Count: > 0 } available } some:
                // Each drawn record is paid in full by its own case, and may itself be another
                // random choice.
                foreach (var drawn in Some(available, some.Quantity))
                    Add(reward, drawn, realm);
                break;
        }

        // Fitting has already dropped cards without data, so the lookup can't be null here.
        bool IsOut(TradingCard card) => realm.Catalogue.GetCardData(card.DataId)!.IsVisibleInCollection(realm.Now);

        // Next excludes its upper bound, hence the + 1: 3 to 5 gives 3, 4 or 5. With min 5 and max
        // 3 it gives 5.
        int Between(int min, int max) => chance.Next(min, Math.Max(min, max) + 1);

        // Picks with replacement, so one entry may come twice. Draws happen only as the result is
        // read, and reading it again would draw anew.
        IEnumerable<T> Some<T>(List<T> from, int count) => Enumerable.Range(0, Math.Max(0, count)).Select(_ => from[chance.Next(from.Count)]);
    }
}
