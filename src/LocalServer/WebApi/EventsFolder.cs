using System.Globalization;
using System.Text;
using System.Text.Json;
using System.Xml.Linq;
using com.corvane.zep.data;
using Corvane.ZEP.Cards;
using Corvane.ZEP.Checks;

namespace Corvane.ZEP.LocalServer.WebApi;

/// <summary>
/// Publishes the quests of a folder for clients that don't know them: what they ask for, their texts and pictures. They come back every year;
/// the one that their author wrote is that of the first time.
/// </summary>
public static class EventsFolder
{
    /// <summary>Below the address of the web API.</summary>
    public const string PATH = "events";

    /// <summary>The records, for the server's own use.</summary>
    public static List<QuestData> Publish(string folder, WebApiService service, TimeProvider clock)
    {
        var quests = new List<QuestData>();
        var pages = new Dictionary<string, byte[]>(service.Pages);
        var records = new Dictionary<string, byte[]>();
        foreach (string file in Directory.EnumerateFiles(folder, "*.xml").Where(new PackedFiles(Path.Combine(folder, "..")).Has).Order(StringComparer.Ordinal))
        {
            byte[] record = File.ReadAllBytes(Path.ChangeExtension(file, ".json"));
            var quest = RecordJson.Read<QuestData>(record);
            string path = $"/{PATH}/client/{quest.Id}";
            records[$"{path}.data.json"] = record;
            pages[$"{path}.json"] = NewsFolder.Page("application/json", Describe(quest, NewsFolder.Read(file)));
            pages[$"{path}.webp"] = NewsFolder.Page("image/webp", File.ReadAllBytes(Path.ChangeExtension(file, ".webp")));
            quests.Add(quest);
        }
        service.Pages = pages;
        service.PageOfToday = path => records.TryGetValue(path, out byte[]? record) ? NewsFolder.Page("application/json", Date(record, clock.GetUtcNow().UtcDateTime)) : null;
        return quests;
    }

    /// <summary>When the event goes on, or comes next.</summary>
    public static (DateTime Start, DateTime End) FindDates(QuestData quest, DateTime now)
    {
        var (start, end) = (quest.StartDate.ToUtc(), quest.EndDate.ToUtc());
        int years = Math.Max(now.Year - end.Year, 0);
        if (EndAfter(years) <= now)
            years++;
        return (start.AddYears(years), EndAfter(years));

        // By its last day: an event of 29 February alone is on the 28th in other years.
        DateTime EndAfter(int years) => end.AddDays(-1).AddYears(years).AddDays(1);
    }

    /// <summary>Clients show an event in the days that stand in its record.</summary>
    private static byte[] Date(byte[] record, DateTime now)
    {
        var quest = RecordJson.Read<QuestData>(record);
        var (start, end) = FindDates(quest, now);
        (quest.StartDate, quest.EndDate) = (Write(start), Write(end));
        return Encoding.UTF8.GetBytes(RecordJson.Write(quest));

        static Date Write(DateTime date) => new() { Year = date.Year, Month = date.Month, Day = date.Day, Hour = date.Hour, Minute = date.Minute, Second = date.Second };
    }

    private static byte[] Describe(QuestData quest, XElement texts)
    {
        const int SIZE = 400;
        return JsonSerializer.SerializeToUtf8Bytes(new
        {
            Id = quest.Id.Value, SpriteUrl = string.Create(CultureInfo.InvariantCulture, $"{quest.Id}.webp"), SpriteWidth = SIZE, SpriteHeight = SIZE,
            I18N = new { name = In("name"), desc = In("description") },
        });

        object[] In(string what) => [.. texts.Elements("Text").Select(t => new { lang = t.Attribute("language")!.Value.ToLowerInvariant(), text = t.Attribute(what)!.Value })];
    }
}
