/*
 * Turns gains into panels and deals them out to the pages in m_rewards, which the rest of the
 * class shows one after another. SetInfo clears the old pages first and then calls the methods
 * here, so the order of its calls is the order of the pages. Panels go through AddRewardUI, which
 * continues the last page or begins a new one; only AddOfferings builds its pages itself. Where a
 * panel loads pictures, the enumerator handed back has to be yielded by the caller.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Core.Archives;
using Corvane.ZEP.Decks;
using Corvane.ZEP.EvolutiveCards;

namespace Corvane.ZEP.Rewarding;

public sealed partial class RewardUI
{
    [Authored] private PrefabPath m_zubelRewardPath = new(), m_wheelTokenRewardPath = new(), m_fragmentRewardPath = new(), m_cardRewardPath = new(), m_cardBackRewardPath = new(),
        m_customisationRewardPath = new(), m_boosterRewardPath = new(), m_godRewardPath = new(), m_veteranRankRewardPath = new(), m_rankRewardPath = new(),
        m_updatedSeasonRankRewardPath = new(), m_singleEvolutiveCardRewardPath = new(), m_multipleEvolutiveCardRewardPath = new(),
        m_evolutiveCardCardRewardPath = new(), m_offeringRewardPath = new(), m_deckUnlockRewardPath = new(), m_victoryZubelRewardPath = new();

    /// <summary>Adds a panel and fills it. A template that is missing costs only its own panel.</summary>
    private void Add<T>(PrefabPath template, bool newList, Action<T> fill) where T : AbstractRewardUI
    {
        var panel = AddRewardUI<T>(template, newList);
        if (panel != null)
            fill(panel);
    }

    /// <summary>The same for one that loads pictures.</summary>
    private IEnumerator? Add<T>(PrefabPath template, bool newList, Func<T, IEnumerator> fill) where T : AbstractRewardUI
    {
        var panel = AddRewardUI<T>(template, newList);
        return panel == null ? null : fill(panel);
    }

    private T? AddRewardUI<T>(PrefabPath template, bool newList) where T : AbstractRewardUI
    {
        // Made before any page is, so a missing template can't leave an empty page behind.
        var panel = RewardsUIBuilder.Make<T>(template, m_rewardLayout);
        if (panel == null)
            return null;
        // Even without newList a full page is never overfilled: with a limit of 4, the fifth panel
        // begins the next page.
        if (newList || m_rewards.Count == 0 || m_rewards[^1].Count >= m_maxDisplayRewards)
            m_rewards.Add([]);
        panel.Interactable = false;
        m_rewards[^1].Add(panel);
        return panel;
    }

    private void AddRank(EndOfGameGains gains, EndFight endFight)
    {
        if (!gains.HasRank)
            return;
        // Level 29 still gets the level panel, 30 the veteran one. Either begins a page of its
        // own.
        RankRewardUI? panel = gains.NewRank!.Level < VETERAN_LEVEL
            ? AddRewardUI<LevelRewardUI>(m_rankRewardPath, newList: true)
            : AddRewardUI<VeteranLevelRewardUI>(m_veteranRankRewardPath, newList: true);
        // The panel has just opened a page, so a count of 1 means that no page comes before it.
        if (panel != null)
            panel.SetInfo(m_rain, m_background, gains, endFight, first: m_rewards.Count == 1);
    }

    private IEnumerator AddRewardUIs(EndOfGameGains gains, bool newList, RewardGroup group)
    {
        // The order of the enum's values matters: SEPARATE_ALL lies above GROUP_BY_GENRE and so
        // includes it.
        bool byGenre = group >= RewardGroup.GROUP_BY_GENRE, all = group == RewardGroup.SEPARATE_ALL;
        var game = GameSingleton.Instance;
        if (gains.HasZubel)
            Add(m_zubelRewardPath, Opens(all), (ZubelRewardUI p) => p.SetInfo(gains.Zubels));
        if (gains.HasWheelToken)
            Add(m_wheelTokenRewardPath, Opens(all), (WheelTokenRewardUI p) => p.SetInfo(gains.WheelToken));
        if (gains.HasFragment)
            Add(m_fragmentRewardPath, Opens(all), (FragmentRewardUI p) => p.SetInfo(gains.Fragments));
        // Of each kind the first may open a page, which the others follow. What the client doesn't know has no panel.
        bool opens = byGenre;
        foreach (var (card, count) in gains.Cards.Where(c => game.GetTradingCard(c.Key) != null))
            Add(m_cardRewardPath, OpensOnce(), (CardRewardUI p) => p.SetInfo(card, count));
        opens = byGenre;
        foreach (var back in gains.CardBacks.Where(b => ZepMain.DeckConfiguration!.GetCardBack(b) != null))
            Add(m_cardBackRewardPath, OpensOnce(), (CardBackRewardUI p) => p.SetInfo(back));
        // Unlike cards, these open no page when grouped by genre; they go on filling the one
        // before.
        opens = all;
        foreach (var customisation in gains.Customisations.Where(c => ZepMain.CustomisationDictionary!.GetCustomisation(c.Value) != null))
            yield return Add(m_customisationRewardPath, OpensOnce(), (CustomisationRewardUI p) => p.SetInfo(customisation));
        opens = byGenre;
        foreach (var (booster, count) in gains.Boosters.Where(b => game.GetBooster(b.Key) != null))
            Add(m_boosterRewardPath, OpensOnce(), (BoosterRewardUI p) => p.SetInfo(booster, count));

        bool OpensOnce()
        {
            bool opensNow = Opens(opens);
            opens = false;
            return opensNow;
        }

        // The caller's newList is used up by the first panel asked for, whatever its kind. Grouped
        // by genre with newList set, zubels and two cards make two pages: zubels open the first,
        // the first card the second, and the other card joins it. Being an argument, this runs
        // before the panel is made, so a missing template uses it up too.
        bool Opens(bool wanted)
        {
            bool opensNow = wanted || newList;
            newList = false;
            return opensNow;
        }
    }

    private IEnumerator? AddDeck(Deck deck) => Add(m_deckUnlockRewardPath, newList: true, (DeckUnlockRewardUI p) => p.SetInfo(deck));

    /// <summary>What one level brings for the album shares a page, also where other gains come one by one.</summary>
    private void AddOfferings(IEnumerable<EvolutiveCardReward<OfferingData>> gifts)
    {
        var page = new List<OfferingRewardUI>();
        foreach (var gift in gifts)
        {
            // Goes round AddRewardUI, whose limit of at most 4 would split a page of
            // MOST_OFFERINGS.
            if (ZepMain.OfferingsManager.Get(gift.Data.Id) is not { } found || !RewardsUIBuilder.Make<OfferingRewardUI>(m_offeringRewardPath, m_rewardLayout).Is(out OfferingRewardUI? panel))
                continue;
            panel.Interactable = false;
            panel.SetInfo(found, gift.EvolutiveCard, gift.Level);
            page.Add(panel);
        }
        // Added only once it is filled, and not at all if every gift was skipped.
        if (page.Count > 0)
            m_rewards.Add([.. page]);
        // Five panels get 2640 / 5 = 528 each, if the authored space is no smaller. The first is
        // also told how far the middle of the page is from it: 528 * 4 / 2 = 1056. A lone panel
        // has nothing to share.
        for (int i = 0; page.Count > 1 && i < page.Count; i++)
            page[i].Share(SpaceFor(page.Count), toMiddle: i == 0 ? SpaceFor(page.Count) * (page.Count - 1) / 2 : null);
    }

    private void AddEvolutiveCards(EvolutiveCardsModifications cards, bool onlyUnlocked)
    {
        // With onlyUnlocked the cards' own panel is left out, and just what they unlocked follows.
        if (!onlyUnlocked && cards.Count == 1)
            Add(m_singleEvolutiveCardRewardPath, newList: true, (SingleEvolutiveCardRewardUI p) => p.SetEvolutiveCard(cards));
        else if (!onlyUnlocked)
            Add(m_multipleEvolutiveCardRewardPath, newList: true, (MultipleEvolutiveCardRewardUI p) => p.SetEvolutiveCard(cards));
        // Seven offerings of one card become chunks of five and two, each a page; different cards
        // never share one.
        foreach (var gifts in cards.UnlockedOfferings.GroupBy(static o => o.EvolutiveCard).SelectMany(static level => level.Chunk(MOST_OFFERINGS)))
            AddOfferings(gifts);
        foreach (var card in cards.UnlockedTradingCardIds)
            Add(m_evolutiveCardCardRewardPath, newList: true, (EvolutiveCardCardRewardUI p) => p.SetInfo(card.Data, 1, card.EvolutiveCard, card.Level));
    }
}
