/*
 * Checks the game's records for rewards and articles that bring their taker nothing, and for
 * customisations and cards that can't be had. Run first gathers all that quests, seasons,
 * offerings, dungeons and the shop hand out into one list of gifts, each with its file, place and
 * way. The checks then go through that list and report what they find. Tell also notes the file in
 * m_told, and later checks stay silent where an earlier one has spoken, so their order matters.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Checks;
using Corvane.ZEP.Customisations;
using Corvane.ZEP.LocalServer.Services;

namespace Corvane.ZEP.LocalServer;

/// <summary>Finds gifts and articles that their taker has already or can't use, and what nobody can ever get.</summary>
internal sealed class GiftCheck
{
    private readonly CardSet m_set;
    private readonly CardUse m_use;
    private readonly Action<string, string, string> m_report;
    /// <summary>
    /// Filled by Collect alone, and only read by the checks after it.
    /// </summary>
    private readonly List<Gift> m_gifts = [];
    /// <summary>
    /// Files that Tell has reported, and the partner files from CheckTwice. What goes straight to
    /// m_report isn't noted here.
    /// </summary>
    private readonly HashSet<string> m_told = [];

    private GiftCheck(CardSet set, CardUse use, Action<string, string, string> report) => (m_set, m_use, m_report) = (set, use, report);

    private enum Way
    {
        /// <summary>By chance, in several seasons or in an event, which may come again for those who missed it.</summary>
        Maybe,
        /// <summary>
        /// Paid for certain when something is done: a quest that is no event, an offering or a
        /// sheet of them. Two of these with the same thing clash.
        /// </summary>
        Once,
        /// <summary>
        /// An article of the shop or the cards of a dungeon's room. It clashes only with something
        /// else that is sold, and cards sold are judged by FindFault as such.
        /// </summary>
        Sold,
    }

    /// <param name="Thing">What nobody has twice: the number of a customisation or an offering, or a god.</param>
    private sealed record Gift(string File, string Place, object Thing, Way Way);

    /// <param name="quests">With their files.</param>
    /// <param name="report">Takes the file, the place and what is wrong.</param>
    public static void Run(CardSet set, CardUse use, IEnumerable<(string File, QuestData Quest)> quests, Action<string, string, string> report)
    {
        // The quests are gone through twice, in Collect and again below, so the sequence must
        // allow that.
        var check = new GiftCheck(set, use, report);
        check.Collect(quests);
        check.CheckUse();
        check.CheckTwice();
        // Those of the server's own events come every year.
        foreach (var (file, quest) in quests.Where(static q => q.Quest is { Disabled: false, Rewards.Count: > 0 }
            && (q.Quest.Type is QuestType.Daily or QuestType.EveryDay || q.File.StartsWith("events/", StringComparison.Ordinal))))
        {
            // One reward of another kind is enough to pass: a daily quest with a customisation and
            // coins still pays coins the second time, one with the customisation alone pays
            // nothing. A file that was told before is left out.
            if (quest.Rewards.TrueForAll(static r => r is CustomisationRewardItemData or OfferingRewardItemData or GodUnlockedRewardItemData) && !check.m_told.Contains(file))
                report(file, nameof(quest.Type), $"the quest comes again, and can then pay nothing more; {(quest.Type == QuestType.Event ? "" : "write \"Type\": 1, or ")}add coins");
        }
        // Who gives another card by mistake, or none, hears of that alone.
        if (!check.m_gifts.Exists(g => g.Thing is TradingCardId && check.m_told.Contains(g.File)) && HaveOwnCards(set.Records.Dungeons.Values.SelectMany(static d => d.Rooms)))
            check.CheckCards();
        // What everybody has from the start, or what belongs to no god, is left out of this.
        foreach (var custom in set.Records.Customisations.Values.Where(c => !c.IsUnlockedByDefault() && c.God != God.None && !use.IsPlayed(c.God)))
            report(set.SourceOf($"customisation/{custom.Id}.json")!, nameof(custom.God), $"players can't choose {custom.God}, so nobody could ever show it");
        // Gifts of every way count here, even those by chance. Disabled quests were not collected,
        // so a customisation that only such a quest has is reported.
        foreach (var custom in set.Records.Customisations.Values.Where(c => !c.IsUnlockedByDefault() && !check.m_gifts.Exists(g => c.Id.Equals(g.Thing))))
            report(set.SourceOf($"customisation/{custom.Id}.json")!, nameof(custom.Unlock), $"nobody can get {custom.Id}: no quest, season or article of the shop has it, and it has no Unlock with which everybody begins");
    }

    /// <summary>
    /// True if each room has cards and no two rooms have the same list in the same order. Lists "1
    /// 2" and "3" pass; "1 2" twice, or a room with none, fail. With no rooms at all it is true.
    /// Run looks for lost cards only if this holds, as a wrong list would make cards seem lost.
    /// </summary>
    private static bool HaveOwnCards(IEnumerable<DungeonRoomData> rooms) => rooms.GroupBy(static r => string.Join(' ', r.TradingCards)).All(static g => g.Key.Length > 0 && g.Count() == 1);

    private void Collect(IEnumerable<(string File, QuestData Quest)> quests)
    {
        var records = m_set.Records;
        // An event may come again, so its rewards count as Maybe and are kept out of CheckTwice.
        foreach (var (file, quest) in quests.Where(static q => !q.Quest.Disabled))
            AddAll(file, nameof(quest.Rewards), quest.Rewards, quest.Type == QuestType.Event ? Way.Maybe : Way.Once);
        foreach (var season in records.Seasons.Values)
        {
            // SourceOf gets the path a record would have by its id, and the result is taken to be
            // there. The folder names here must match those of the records.
            string file = m_set.SourceOf($"seasons/{season.Id}.json")!;
            AddAll(file, nameof(season.CommonRewards), season.CommonRewards, Way.Maybe);
            for (int i = 0; i < season.RankRewards.Count; i++)
                AddAll(file, $"{nameof(season.RankRewards)}[{i}].Items", season.RankRewards[i].Items, Way.Maybe);
            for (int i = 0; i < season.RankingRewards.Count; i++)
                AddAll(file, $"{nameof(season.RankingRewards)}[{i}].Items", season.RankingRewards[i].Items, Way.Maybe);
        }
        foreach (var offering in records.Offerings.Values)
        {
            string file = m_set.SourceOf($"offerings/{offering.Id}.json")!;
            // An offering gives either a reward or a card. The card is named by its card data, so
            // it is first turned into its main trading card, as all gifts hold those; without one,
            // nothing is added.
            if (offering.Details is AbstractRewardOfferingDetailsData { Reward: { } reward })
                Add(file, "Details.Reward", reward, Way.Once);
            else if (offering.Details is CardGainOfferingDetailsData gain && m_use.Catalogue.GetMainTradingCard(gain.CardId) is { } card)
                m_gifts.Add(new(file, $"Details.{nameof(gain.CardId)}", card.Id, Way.Maybe));
        }
        foreach (var sheet in records.OfferingSheets.Values)
            Add(m_set.SourceOf($"offeringSheets/{sheet.Id}.json")!, nameof(sheet.CompletionReward), sheet.CompletionReward, Way.Once);
        foreach (var dungeon in records.Dungeons.Values)
        {
            for (int i = 0; i < dungeon.Rooms.Count; i++)
                AddCards(m_set.SourceOf($"dungeons/{dungeon.Id}.json")!, $"Rooms[{i}].TradingCards", dungeon.Rooms[i].TradingCards, Way.Sold);
        }
        foreach (var category in records.ShopCategories.Values)
        {
            string file = m_set.SourceOf($"shopCategories/{category.Id}.json")!;
            for (int i = 0; i < category.Entries.Count; i++)
            {
                // An entry of another type than ShopEntry has no items and adds nothing.
                var items = (category.Entries[i] as ShopEntry)?.Items ?? [];
                for (int at = 0; at < items.Count; at++)
                    AddSold(file, $"Entries[{i}].Items[{at}]", items[at]);
            }
        }
    }

    private void AddAll(string file, string place, List<AbstractRewardItemData> rewards, Way way)
    {
        for (int i = 0; i < rewards.Count; i++)
            Add(file, $"{place}[{i}]", rewards[i], way);
    }

    /// <summary>
    /// Cards are left out of CheckTwice, so for them the way only tells whether they are sold.
    /// Those in rewards therefore keep the default, whatever the way of their quest.
    /// </summary>
    private void AddCards(string file, string place, List<TradingCardId> cards, Way way = Way.Maybe)
    {
        for (int i = 0; i < cards.Count; i++)
            m_gifts.Add(new(file, $"{place}[{i}]", cards[i], way));
    }

    private void Add(string file, string place, AbstractRewardItemData reward, Way way)
    {
        // The gift made here only carries the file and place for the report and isn't added to the
        // list. The reward is still sorted in below, so what it names isn't taken for lost as
        // well.
        if (!Rewards.Pays(reward))
            Tell(new(file, place, reward, way), $"the server doesn't give {reward.GetType().Name}; ./dev tables rewards has all that it gives");
        switch (reward)
        {
            case CardListRewardItemData r:
                AddCards(file, $"{place}.{nameof(r.TradingCardIds)}", r.TradingCardIds);
                break;
            case CardsRandomInListRewardItemData r:
                AddCards(file, $"{place}.{nameof(r.TradingCardIds)}", r.TradingCardIds);
                break;
            // Matches only if no card fits; a rarity that has cards needs no entry, as no certain
            // card comes of it.
            case CardsRandomWithRarityRewardItemData r when !Rewards.Fitting(r, m_set.Records, m_use.Catalogue).Any():
                Tell(new(file, $"{place}.{nameof(r.Rarity)}", reward, way), $"chance brings no {(r.IsFoil ? "foil " : "")}card of the rarity {(int)r.Rarity} {r.Rarity}");
                break;
            case CustomisationRewardItemData r:
                m_gifts.Add(new(file, $"{place}.{nameof(r.Custom)}", r.Custom, way));
                break;
            case OfferingRewardItemData r:
                m_gifts.Add(new(file, $"{place}.{nameof(r.OfferingId)}", r.OfferingId, way));
                break;
            case GodUnlockedRewardItemData r:
                m_gifts.Add(new(file, $"{place}.{nameof(r.God)}", r.God, way));
                break;
            case RandomRewardItemData r:
                // Calls back into Add for each item, so random rewards within random rewards work
                // too. One of several comes by chance, hence Maybe even in a quest that pays once.
                // Places grow with the depth, as in "Rewards[0].AvailableItems[2].Custom".
                AddAll(file, $"{place}.{nameof(r.AvailableItems)}", r.AvailableItems, Way.Maybe);
                break;
        }
    }

    /// <summary>
    /// Other articles, such as those that are neither customisation nor god, add nothing.
    /// </summary>
    private void AddSold(string file, string place, ShopItem item)
    {
        if (item is ShopCustomisation custom)
            m_gifts.Add(new(file, $"{place}.{nameof(custom.CustomisationId)}", custom.CustomisationId, Way.Sold));
        else if (item is ShopGod god)
            m_gifts.Add(new(file, $"{place}.{nameof(god.God)}", god.God, Way.Sold));
    }

    private void Tell(Gift gift, string text)
    {
        m_told.Add(gift.File);
        m_report(gift.File, gift.Place, text);
    }

    private void CheckUse()
    {
        // Each gift gets one report at most, from the first case that fits. That a god can't be
        // played is asked before whether everybody begins with him, and numbers that are no god
        // are passed over.
        foreach (var gift in m_gifts)
        {
            // What isn't there at all has been told with all references.
            if (gift.Thing is CustomisationId id && m_set.Records.Customisations.TryGetValue(id, out var custom) && custom.IsUnlockedByDefault())
                Tell(gift, $"everybody has {id} from the start, by its Unlock in {m_set.SourceOf($"customisation/{id}.json")}");
            else if (gift.Thing is God god && Enum.IsDefined(god) && !m_use.IsPlayed(god))
                Tell(gift, $"{god} can't be played, so nobody has any use for {(int)god}");
            else if (gift.Thing is God first && TutorialService.FirstGods.Contains(first))
                Tell(gift, $"everybody begins with {first}, so nobody has any use for {(int)first}");
            else if (gift.Thing is TradingCardId card && m_use.FindFault(card, isSold: gift.Way == Way.Sold) is { } fault)
                Tell(gift, $"nobody has any use for the card {card}: {fault}");
        }
    }

    /// <summary>What has an Exclusivity comes only where a record names it.</summary>
    private void CheckCards()
    {
        // From trading cards back to the cards they show, so any trading card of a card is enough
        // to count it as given. Ids without card data drop out.
        var given = m_gifts.Select(static g => g.Thing).OfType<TradingCardId>().Select(m_use.Catalogue.GetCardData).OfType<CardData>().Select(static c => c.Id).ToHashSet();
        // Cards that have an obstacle, are in a preset or come only by levelling up aren't missed
        // here. The rest is grouped, so three lost cards of one Exclusivity make one report, at
        // the file of the first.
        foreach (var lost in m_set.Records.Cards.Values.Where(c => c.Exclusivity != ExclusivityType.None && m_use.FindObstacle(c) == null
            && !given.Contains(c.Id) && !m_use.Catalogue.PresetCards.Contains(c.Id) && !m_use.Catalogue.LevelUpOnlyTradingCards.ContainsKey(c.Id)).GroupBy(static c => c.Exclusivity))
        {
            // They may all have been in one dungeon that is gone.
            var card = lost.First();
            m_report(m_set.SourceOf($"cards/{card.Id}.json")!, nameof(card.Exclusivity),
                $"nobody can get the card {string.Join(", ", lost.Select(static c => c.Id))}: with \"{nameof(card.Exclusivity)}\" it is neither in packets nor in the workshop, and no room of a dungeon, quest, season or page of the album has it{(card.Exclusivity == ExclusivityType.Dungeon ? "; it belongs among the TradingCards of a room in content/dungeons" : "")}");
        }
    }

    /// <summary>The second of two gifts brings nothing, unless it is another copy of a card. What is sold may be won as well: then nobody has to buy it.</summary>
    private void CheckTwice()
    {
        // Being sold is part of the key: a customisation in two quests and one article makes a
        // group of two quests and a lone article, and only the quests clash.
        foreach (var same in m_gifts.Where(static g => g.Way != Way.Maybe && g.Thing is not TradingCardId).GroupBy(static g => (g.Thing, IsSold: g.Way == Way.Sold)).Where(static g => g.Count() > 1))
        {
            // A group of three or more still makes one report, about one fault and one other gift.
            var all = same.ToList();
            // Who was written last hears of it.
            var fault = all.Aggregate((a, b) => m_set.IsNewer(a.File, b.File) ? a : b);
            // Gifts compare by their values, so this finds another one as long as no two in a
            // group share both file and place.
            var other = all.Find(g => g != fault)!;
            // The other file isn't reported, but is noted, so that Run doesn't complain of its
            // quest on top.
            m_told.Add(other.File);
            Tell(fault, same.Key.IsSold
                ? $"another article{(other.File == fault.File ? "" : $", in {other.File},")} sells {fault.Thing} already, and nobody can buy both"
                : $"{other.File} gives {fault.Thing} already, and who has it gets nothing here");
        }
    }
}
