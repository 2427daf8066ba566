using com.corvane.zep.data;
using Corvane.ZEP.Checks;
using Corvane.ZEP.Customisations;

namespace Corvane.ZEP.LocalServer;

/// <summary>Finds gifts and articles that their taker has already or can't use, and what nobody can ever get.</summary>
internal sealed class GiftCheck
{
    private readonly CardSet m_set;
    private readonly Action<string, string, string> m_report;
    private readonly List<Gift> m_gifts = [];

    private GiftCheck(CardSet set, Action<string, string, string> report) => (m_set, m_report) = (set, report);

    private enum Way
    {
        /// <summary>By chance, in several seasons or in an event, which may come again for those who missed it.</summary>
        Maybe,
        Once,
        Sold,
    }

    /// <param name="Thing">What nobody has twice: the number of a customisation or an offering, or a god.</param>
    private sealed record Gift(string File, string Place, object Thing, Way Way);

    /// <param name="quests">With their files.</param>
    /// <param name="report">Takes the file, the place and what is wrong.</param>
    public static void Run(CardSet set, IEnumerable<(string File, QuestData Quest)> quests, Action<string, string, string> report)
    {
        var check = new GiftCheck(set, report);
        check.Collect(quests);
        check.CheckUse();
        check.CheckTwice();
        foreach (var custom in set.Records.Customisations.Values.Where(c => !c.IsUnlockedByDefault() && !check.m_gifts.Exists(g => c.Id.Equals(g.Thing))))
            report(set.SourceOf($"customisation/{custom.Id}.json")!, nameof(custom.Id), $"nobody can get {custom.Id}: no quest, season or article of the shop has it, and it has no Unlock with which everybody begins");
    }

    private void Collect(IEnumerable<(string File, QuestData Quest)> quests)
    {
        var records = m_set.Records;
        foreach (var (file, quest) in quests.Where(static q => !q.Quest.Disabled))
            AddAll(file, nameof(quest.Rewards), quest.Rewards, quest.Type == QuestType.Event ? Way.Maybe : Way.Once);
        foreach (var season in records.Seasons.Values)
        {
            string file = m_set.SourceOf($"seasons/{season.Id}.json")!;
            AddAll(file, nameof(season.CommonRewards), season.CommonRewards, Way.Maybe);
            for (int i = 0; i < season.RankRewards.Count; i++)
                AddAll(file, $"{nameof(season.RankRewards)}[{i}].Items", season.RankRewards[i].Items, Way.Maybe);
            for (int i = 0; i < season.RankingRewards.Count; i++)
                AddAll(file, $"{nameof(season.RankingRewards)}[{i}].Items", season.RankingRewards[i].Items, Way.Maybe);
        }
        foreach (var offering in records.Offerings.Values)
        {
            if (offering.Details is AbstractRewardOfferingDetailsData { Reward: { } reward })
                Add(m_set.SourceOf($"offerings/{offering.Id}.json")!, "Details.Reward", reward, Way.Once);
        }
        foreach (var sheet in records.OfferingSheets.Values)
            Add(m_set.SourceOf($"offeringSheets/{sheet.Id}.json")!, nameof(sheet.CompletionReward), sheet.CompletionReward, Way.Once);
        foreach (var category in records.ShopCategories.Values)
        {
            string file = m_set.SourceOf($"shopCategories/{category.Id}.json")!;
            for (int i = 0; i < category.Entries.Count; i++)
            {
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

    private void Add(string file, string place, AbstractRewardItemData reward, Way way)
    {
        switch (reward)
        {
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
                AddAll(file, $"{place}.{nameof(r.AvailableItems)}", r.AvailableItems, Way.Maybe);
                break;
        }
    }

    private void AddSold(string file, string place, ShopItem item)
    {
        if (item is ShopCustomisation custom)
            m_gifts.Add(new(file, $"{place}.{nameof(custom.CustomisationId)}", custom.CustomisationId, Way.Sold));
        else if (item is ShopGod god)
            m_gifts.Add(new(file, $"{place}.{nameof(god.God)}", god.God, Way.Sold));
    }

    private void CheckUse()
    {
        foreach (var gift in m_gifts)
        {
            // What isn't there at all has been told with all references.
            if (gift.Thing is CustomisationId id && m_set.Records.Customisations.TryGetValue(id, out var custom) && custom.IsUnlockedByDefault())
                m_report(gift.File, gift.Place, $"everybody has {id} from the start, by its Unlock in {m_set.SourceOf($"customisation/{id}.json")}");
            else if (gift.Thing is God god && Enum.IsDefined(god) && m_set.Records.Gods.GetValueOrDefault(god)?.Availability != GodAvailability.AllUsers)
                m_report(gift.File, gift.Place, $"{god} can't be played, so nobody has any use for {(int)god}");
        }
    }

    /// <summary>The second of two gifts brings nothing. What is sold may be won as well: then nobody has to buy it.</summary>
    private void CheckTwice()
    {
        foreach (var same in m_gifts.Where(static g => g.Way != Way.Maybe).GroupBy(static g => (g.Thing, IsSold: g.Way == Way.Sold)).Where(static g => g.Count() > 1))
        {
            var all = same.ToList();
            // Who was written last hears of it.
            var fault = all.Aggregate((a, b) => m_set.IsNewer(a.File, b.File) ? a : b);
            var other = all.Find(g => g != fault)!;
            m_report(fault.File, fault.Place, same.Key.IsSold
                ? $"another article{(other.File == fault.File ? "" : $", in {other.File},")} sells {fault.Thing} already, and nobody can buy both"
                : $"{other.File} gives {fault.Thing} already, and who has it gets nothing here");
        }
    }
}
