/*
 * Gathers amounts, prices and dates from the records and from event quests, and raises a doubt
 * about each that looks mistyped. Run walks through the records first: the Add methods file every
 * amount under a kind, and report at once what needs no comparison, such as a missing minimum.
 * CheckDays and CheckDate judge quests and dates on their own. FindStrange comes last, since it
 * compares each amount with all others of its kind. Both lists only grow, so an instance serves
 * one Run.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Cards;
using Corvane.ZEP.Checks;

namespace Engine.ContentBuilder;

/// <summary>Finds amounts with a 0 too many or too few, which only show beside those of all others of their kind, and amounts that were forgotten.</summary>
/// <param name="events">Quests that only the server has, with their files.</param>
/// <param name="isWritten">Whether an author has written a member, and not left it out.</param>
internal sealed class AmountCheck(CardSet set, IEnumerable<(string File, QuestData Quest)> events, Func<string, string, bool> isWritten, DateTime today)
{
    /// <summary>
    /// They are used both to ask isWritten about a member and to name it in messages and kinds, so
    /// they must match the names of the properties.
    /// </summary>
    private const string MIN = nameof(ZubelRewardItemData.MinQuantity), MAX = nameof(ZubelRewardItemData.MaxQuantity);
    private const string QUANTITY = nameof(ShopBooster.Quantity);

    // A slip of a key makes ten times as much or as little; what nobody else comes near to may be one.
    private const double ODD = 5, BEYOND = 2.5;

    // What may be asked for in one day.
    private const int DAY = 5;

    /// <summary>
    /// Filled while Run walks through the records, and read only by FindStrange.
    /// </summary>
    private readonly List<Amount> m_amounts = [];
    private readonly List<RecordProblem> m_problems = [];

    /// <param name="Kind">Whose amounts are alike, as "daily quests".</param>
    /// <param name="Among">A wider kind, where there are too few of the first one.</param>
    /// <param name="IsMeasure">Others are compared with it, and it with others of its own elsewhere.</param>
    private sealed record Amount(string Kind, string Among, int Value, string File, string Place, bool IsMeasure = false);

    /// <summary>All of it may be meant so.</summary>
    public List<RecordProblem> Run()
    {
        const string ALL = "rewards";
        // Quests of the set are joined with their source file here, while events bring theirs
        // along. Disabled ones stay in the list, since CheckDays still compares with them.
        List<(string File, QuestData Quest)> quests = [.. set.Records.Quests.Values.Select(q => (set.SourceOf($"quests/{q.Id}.json")!, q)), .. events];
        foreach (var (file, quest) in quests.Where(static q => !q.Quest.Disabled))
        {
            AddAll(IsDaily(quest) ? "daily quests" : "quests that are given once", ALL, file, nameof(quest.Rewards), quest.Rewards);
            // A weight that nobody wrote is only the default and would distort the usual value.
            if (isWritten(file, nameof(quest.Weight)))
                Add("quests", "", quest.Weight, file, nameof(quest.Weight));
        }
        foreach (var season in set.Records.Seasons.Values)
        {
            string file = set.SourceOf($"seasons/{season.Id}.json")!;
            // The index goes into the place, so that the author finds the entry: the first item of
            // the third rank ends up at "RankRewards[2].Items[0]", followed by its member.
            for (int i = 0; i < season.RankRewards.Count; i++)
                AddAll("ranks", ALL, file, $"{nameof(season.RankRewards)}[{i}].Items", season.RankRewards[i].Items);
            for (int i = 0; i < season.RankingRewards.Count; i++)
                AddAll("places", ALL, file, $"{nameof(season.RankingRewards)}[{i}].Items", season.RankingRewards[i].Items);
        }
        foreach (var offering in set.Records.Offerings.Values)
        {
            // Offerings with other details, or without a reward, have no amount to compare.
            if (offering.Details is AbstractRewardOfferingDetailsData { Reward: { } reward })
                AddReward("pieces of the album", ALL, set.SourceOf($"offerings/{offering.Id}.json")!, "Details.Reward", reward);
        }
        foreach (var sheet in set.Records.OfferingSheets.Values)
            AddReward("pages of the album", ALL, set.SourceOf($"offeringSheets/{sheet.Id}.json")!, nameof(sheet.CompletionReward), sheet.CompletionReward);
        foreach (var dungeon in set.Records.Dungeons.Values)
        {
            for (int i = 0; i < dungeon.Rooms.Count; i++)
                AddRoom(set.SourceOf($"dungeons/{dungeon.Id}.json")!, $"Rooms[{i}]", dungeon.Rooms[i]);
        }
        foreach (var category in set.Records.ShopCategories.Values)
        {
            for (int i = 0; i < category.Entries.Count; i++)
            {
                if (category.Entries[i] is ShopEntry article)
                    AddArticle(set.SourceOf($"shopCategories/{category.Id}.json")!, $"Entries[{i}]", article);
            }
        }
        CheckDays(quests);
        foreach (var (file, quest) in quests.Where(static q => !q.Quest.Disabled))
        {
            CheckDate(file, nameof(quest.EndDate), quest.EndDate);
            // A year of 1 or less stands for a date that isn't set, here as in CheckDate.
            if (quest is { EndDate.Year: > 1, StartDate.Year: <= 1 })
                Doubt(file, nameof(quest.EndDate), $"this ends, and without a {nameof(quest.StartDate)} it has begun already");
        }
        foreach (var version in set.Records.Versions.Values)
            CheckDate(set.SourceOf($"version/{version.Id}.json")!, nameof(version.RecyclingEndDate), version.RecyclingEndDate);
        // Must follow all the Add calls: an amount added later would be missing from the
        // comparisons.
        FindStrange();
        return m_problems;
    }

    /// <summary>
    /// Everything found here goes through this method, so each problem is marked as a doubt.
    /// </summary>
    private void Doubt(string file, string place, string text) => m_problems.Add(new(file, place, text) { IsDoubt = true });

    private static bool IsDaily(QuestData quest) => quest.Type is QuestType.Daily or QuestType.EveryDay;

    private void AddRoom(string file, string place, DungeonRoomData room)
    {
        // Asks whether the cost was written, not whether it is 0, so a written 0 raises no doubt.
        if (!isWritten(file, $"{place}.{nameof(room.EntryZubelCost)}"))
            Doubt(file, place, $"without an {nameof(room.EntryZubelCost)} everybody enters for nothing; write it also where it is 0");
        // Swapped prices are told as such.
        if (room.EntryZubelCost >= room.CardsZubelCost)
            return;
        // Add puts the name of the member into the kind, so entry costs are compared with entry
        // costs and card costs with card costs. An entry cost of 0 is never doubted itself, but
        // counts among the others.
        Add("rooms", "", room.EntryZubelCost, file, $"{place}.{nameof(room.EntryZubelCost)}");
        Add("rooms", "", room.CardsZubelCost, file, $"{place}.{nameof(room.CardsZubelCost)}");
    }

    private void AddArticle(string file, string place, ShopEntry article)
    {
        // Packets and tokens are compared piece by piece, see ScreenCheck, but for those that only one article has.
        if (article is { Price: > 0, Items: [ShopBooster { Quantity: > 0 } packets] })
        {
            var articles = set.Records.ShopCategories.Values.SelectMany(static c => c.Entries).OfType<ShopEntry>();
            // The article itself is counted too, so 1 means that no other one sells this packet.
            bool isAlone = articles.Count(a => a.Items.Exists(i => i is ShopBooster b && b.BoosterId == packets.BoosterId)) == 1;
            // The value is the price of one packet in whole numbers: 1000 for 3 packets counts as
            // 333. An article that isn't alone is kept only as a measure, so it raises no doubt
            // here but still shapes what is usual.
            m_amounts.Add(new("packets", "", article.Price / packets.Quantity, file, $"{place}.{nameof(article.Price)}", IsMeasure: !isAlone));
        }
        // The first god or known customisation among the items decides the kind for the whole
        // price. An article with neither gives null and is not compared.
        var kind = article.Items.Select(i => i switch
        {
            ShopGod => "gods",
            ShopCustomisation c when set.Records.Customisations.TryGetValue(c.CustomisationId, out var custom) => $"articles of the kind {custom.Type}",
            _ => null,
        }).FirstOrDefault(static k => k != null);
        if (kind != null && article.Price > 0)
            Add(kind, "what gods wear and say", article.Price, file, $"{place}.{nameof(article.Price)}");
    }

    private void AddAll(string kind, string among, string file, string place, List<AbstractRewardItemData> rewards)
    {
        for (int i = 0; i < rewards.Count; i++)
            AddReward(kind, among, file, $"{place}[{i}]", rewards[i]);
    }

    private void AddReward(string kind, string among, string file, string place, AbstractRewardItemData reward)
    {
        var (min, max) = reward switch
        {
            ZubelRewardItemData r => (r.MinQuantity, r.MaxQuantity),
            FragmentRewardItemData r => (r.MinQuantity, r.MaxQuantity),
            WheelTokenRewardItemData r => (r.MinQuantity, r.MaxQuantity),
            BoosterRewardItemData r => (r.Quantity, r.Quantity),
            _ => (-1, -1),
        };
        // Kinds of reward without an amount come out of the switch as -1 and end here.
        if (min < 0 && max < 0)
            return;
        bool isRange = reward is not BoosterRewardItemData;
        // What pays nothing is told with all records.
        if (max < 1 || max < min)
            return;
        // Three ways: a range without a written minimum, a range with one, and a fixed amount.
        // Only the fixed ones are added, so a range never takes part in the comparison.
        if (isRange && min != max && !isWritten(file, $"{place}.{MIN}"))
            Doubt(file, place, $"without a {MIN} chance pays 1 to {max}; for always {max} write \"{MIN}\": {max}");
        else if (isRange && min != max)
            Doubt(file, $"{place}.{MIN}", $"chance pays {min} to {max}; for always the same write it twice");
        else
        {
            // The type goes into both kinds, so that fragments are never measured against packets,
            // not even in the wider group.
            string type = reward.GetType().Name, member = !isRange ? QUANTITY : min == max ? MIN : MAX;
            Add($"{kind}\t{type}", $"{among}\t{type}", max, file, $"{place}.{member}");
        }
    }

    private void Add(string kind, string among, int value, string file, string place)
    {
        // The last part of the place is the member: "Rewards[0].MinQuantity" of a daily quest
        // gives a kind of "daily quests", the type and "MinQuantity", parted by tabs. Writing MIN
        // for MAX keeps both in one kind.
        string member = place.Split('.')[^1].Replace(MAX, MIN, StringComparison.Ordinal);
        m_amounts.Add(new($"{kind}\t{member}", among, value, file, place));
    }

    private void FindStrange()
    {
        const int FEW = 2;
        foreach (var amount in m_amounts.Where(static a => a is { Value: > 0, IsMeasure: false }))
        {
            string kind = amount.Kind;
            var others = ValuesOf(a => a != amount && a.Kind == amount.Kind);
            // With fewer than two others the wider group takes over. An empty Among finds nobody,
            // so rooms and quest weights are then left out.
            if (others.Count < FEW)
            {
                kind = amount.Among;
                others = ValuesOf(a => a != amount && a.Among == amount.Among && amount.Among.Length > 0);
            }
            if (others.Count < FEW)
                continue;
            // The middle value, and the lower of the two middle ones for an even count, so a
            // single extreme among the others hardly moves it.
            int usual = others[(others.Count - 1) / 2];
            // Must be far from the usual value and also from the nearest extreme. With others of
            // 100, 100 and 200, 1000 is too high (at least 5 * 100 and 2.5 * 200), while 400
            // passes.
            bool isHigh = amount.Value >= ODD * usual && amount.Value >= BEYOND * others[^1];
            // The same downwards: beside 100, 100 and 200, 10 is too low, as 50 is not above 100
            // and 25 not above 100. 30 passes, as 150 is above 100.
            if (!isHigh && (amount.Value * ODD > usual || amount.Value * BEYOND > others[0]))
                continue;
            string range = others[0] == others[^1] ? $"{others[0]}" : $"{others[0]} to {others[^1]}";
            // Only the text before the first tab is meant for people; the rest of the kind just
            // keeps groups apart.
            Doubt(amount.File, amount.Place,
                $"this is {amount.Value}, and for all other {kind.Split('\t')[0]} {range}; is there a 0 too {(isHigh ? "many" : "few")}?");
        }

        // Sorted upwards, which the middle value and both ends of the range rely on.
        List<int> ValuesOf(Func<Amount, bool> isMeant) => [.. m_amounts.Where(isMeant).Select(static a => a.Value).Order()];
    }

    private void CheckDate(string file, string place, Date? end)
    {
        const int LONG = 2;
        // Dates that aren't set or don't exist in the calendar are passed over, so ToUtc is only
        // reached with a real one.
        if (end is not { Year: > 1 } || !end.Exists())
            return;
        // Events come back every year, and the weeks of a version are meant to end.
        if (end.ToUtc() < today && file.StartsWith("quests/", StringComparison.Ordinal))
            Doubt(file, place, $"this is over since {end.ToUtc():yyyy-MM-dd}, so nobody meets it any more");
        else if (end.Year > today.Year + LONG)
            Doubt(file, place, $"this goes on until {end.Year}; is that the year you mean?");
    }

    /// <summary>What was meant to be given once, and became a daily quest since its Type is missing.</summary>
    private void CheckDays(List<(string File, QuestData Quest)> quests)
    {
        // Only the type Daily is doubted, as that is what a missing Type turns into. The
        // comparison takes in EveryDay as well.
        foreach (var (file, quest) in quests.Where(static q => q.Quest is { Disabled: false, Type: QuestType.Daily }))
        {
            // Counts can only be compared between triggers of the same class, since each counts
            // something else.
            var others = quests.Where(q => q.Quest != quest && IsDaily(q.Quest) && q.Quest.Trigger.GetType() == quest.Trigger.GetType())
                .Select(static q => q.Quest.Trigger.Count).ToList();
            // A single one may be the odd one itself.
            if (others.Count > 1 && others.Max() is var most && quest.Trigger.Count >= DAY * most)
            {
                // Points to the Trigger as a whole when its Count comes from the default and isn't
                // in the file.
                Doubt(file, isWritten(file, "Trigger.Count") ? "Trigger.Count" : "Trigger", $"{quest.Trigger.Count} is much for one day:"
                    + $" other daily quests like this ask for {most} at most. One that is given once needs \"Type\": 1");
            }
        }
    }
}
