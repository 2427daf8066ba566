/*
 * Gathers the ids of every record table into one set per id type, then follows the public
 * properties of a record by reflection and holds each value against those sets. The constructor
 * fills the sets before Walk needs them. Walk calls itself for list items and nested objects,
 * extends the place as it goes, such as "Effects[0].Damage", and has CheckAmounts look at each
 * nested object. Findings gather in one list per instance, which FindProblems returns.
 */
using System.Collections;
using System.Reflection;
using com.corvane.zep.data;
using Corvane.ZEP.Cards;

namespace Corvane.ZEP.Checks;

/// <summary>Walks through records and finds identifiers that name nothing and numbers that are no value of their enumeration.</summary>
internal sealed class RecordReferences
{
    // Where nothing is a choice.
    private static readonly HashSet<Type> s_optional = [typeof(ExtensionId), typeof(ShopCategoryId)];

    // Seasons are the server's calendar, not records.
    private static readonly HashSet<Type> s_free = [typeof(SeasonId)];

    /// <summary>
    /// Keyed by the id's own struct type, so that a card 5 and a quest 5 stay apart. The ids are
    /// boxed and found by their equality.
    /// </summary>
    private readonly Dictionary<Type, HashSet<object>> m_known = [];
    private readonly List<RecordProblem> m_problems = [];
    private readonly bool m_isWhole;

    private RecordReferences(GameRecords records, bool isWhole)
    {
        m_isWhole = isWhole;
        Know(records.ABTests.Keys);
        Know(records.ABTests.Values.SelectMany(t => t.Variants).Select(v => v.Id));
        Know(records.Boosters.Keys);
        Know(records.CardBacks.Keys);
        Know(records.Cards.Keys);
        Know(records.CardVariants.Keys);
        Know(records.Customisations.Keys);
        Know(records.DeckPresets.Keys);
        Know(records.Dungeons.Keys);
        Know(records.Dungeons.Values.SelectMany(d => d.Rooms).Select(r => r.RoomId));
        Know(records.EvolutiveCards.Keys);
        Know(records.Extensions.Keys);
        Know(records.Offerings.Keys);
        Know(records.OfferingSheets.Keys);
        Know(records.Quests.Keys);
        Know(records.ShopCategories.Keys);
        // Entries stand in the categories and in a table of their own. They have to go in with a
        // single call, because Know throws when a type comes a second time.
        Know(records.ShopCategories.Values.SelectMany(c => c.Entries).Select(e => e.Id).Concat(records.ShopEntries.Keys));
        Know(records.TradingCards.Keys);
        Know(records.Versions.Keys);
    }

    /// <param name="isWhole">Whether all records are there; otherwise nobody can tell which names stand for nothing.</param>
    public static List<RecordProblem> FindProblems(GameRecords records, bool isWhole)
    {
        var references = new RecordReferences(records, isWhole);
        foreach (var (file, record) in records.All())
            references.Walk(file, "", record);
        return references.m_problems;
    }

    /// <param name="place">Where in the file the record stands.</param>
    public static List<RecordProblem> FindProblems(GameRecords records, bool isWhole, string file, object record, string place)
    {
        var references = new RecordReferences(records, isWhole);
        // The place is the start of every path: with "[0].Value" a wrong member is told as
        // "[0].Value.CardDataId".
        references.Walk(file, place, record);
        return references.m_problems;
    }

    private void Know<T>(IEnumerable<T> ids) where T : struct => m_known.Add(typeof(T), [.. ids.Cast<object>()]);

    /// <summary>
    /// Members are looked up by name, so a check passes over a type that lacks them.
    /// </summary>
    private void CheckAmounts(string file, string place, object record)
    {
        if (record is not (AbstractRewardItemData or ShopItem))
            return;
        if (Find("MinQuantity") is { } min && Find("MaxQuantity") is { } max && max < min)
            m_problems.Add(new(file, $"{place}.MaxQuantity", $"{place}: MaxQuantity is {max}, less than MinQuantity, {min}; for a fixed amount write it twice"));
        // MaxQuantity counts only where Quantity is missing or null. With neither of them the
        // result is null, which is not below 1, and nothing is told.
        if ((Find("Quantity") ?? Find("MaxQuantity")) is < 1)
            m_problems.Add(new(file, place, $"{place}: gives nothing, for want of a Quantity above 0"));
        foreach (var empty in record.GetType().GetProperties().Where(p => p.GetValue(record) is ICollection { Count: 0 }))
            m_problems.Add(new(file, place, $"{place}: gives nothing: its {empty.Name} are empty"));
        if (record is EvolutiveCardXpBonusRewardItemData { OverallBonusPercent: 0, CardPlayedFixedBonus: 0, OvrinDestroyedFixedBonus: 0 })
            m_problems.Add(new(file, place, $"{place}: gives nothing, for want of a bonus above 0"));

        // Null for a missing member, for null and for a number of another type than int.
        int? Find(string name) => record.GetType().GetProperty(name)?.GetValue(record) as int?;
    }

    private void Walk(string file, string place, object? value)
    {
        // A text has to stop here, or it would be walked letter by letter as a list.
        if (value is null or string || value.GetType().IsPrimitive)
            return;
        var type = value.GetType();
        // A year with Month 0 gets this message alone; the else keeps the same date from being
        // told twice.
        if (value is Date { Year: > 1 } part && (part.Month < 1 || part.Day < 1))
            m_problems.Add(new(file, place, $"{place}: a date needs its Year, Month and Day"));
        else if (value is Date date && !date.Exists())
            m_problems.Add(new(file, place, $"{place}: there is no such date"));
        if (value is IEnumerable list)
        {
            int index = 0;
            foreach (object item in list)
                Walk(file, $"{place}[{index++}]", item);
        }
        else if (type.IsEnum)
        {
            // 0 means not set where it is no value.
            if (!Enum.IsDefined(type, value) && Convert.ToInt32(value) != 0)
                m_problems.Add(new(file, place, $"{place}: {type.Name} has no value {value}"));
        }
        else if (type.IsValueType)
        {
            // Any struct that comes this far is taken for an id. With whole records, a type in
            // neither s_free nor m_known throws here, so a new id type needs a Know in the
            // constructor or a place in s_free.
            if (m_isWhole && !s_free.Contains(type) && !m_known[type].Contains(value) && !(s_optional.Contains(type) && value.ToString() == "0"))
            {
                // ExtensionId 7 gives "there is no Extension 7". The same words serve as the
                // cause, by which RecordProblem.Gather makes one problem of all places that name
                // the missing id.
                string cause = $"there is no {type.Name[..^"Id".Length]} {value}";
                m_problems.Add(new(file, place, $"{place}: {cause}") { Cause = cause });
            }
        }
        else
        {
            CheckAmounts(file, place, value);
            foreach (var member in type.GetProperties(BindingFlags.Public | BindingFlags.Instance))
                Walk(file, place == "" ? member.Name : $"{place}.{member.Name}", member.GetValue(value));
        }
    }
}
