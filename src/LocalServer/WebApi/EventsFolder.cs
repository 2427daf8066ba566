using System.Globalization;
using System.Text.Json;
using System.Xml.Linq;
using com.corvane.zep.data;
using Corvane.ZEP.Checks;

namespace Corvane.ZEP.LocalServer.WebApi;

/// <summary>Publishes the quests of a folder for clients that don't know them: what they ask for, their texts and pictures.</summary>
public static class EventsFolder
{
    /// <summary>Below the address of the web API.</summary>
    public const string PATH = "events";

    /// <summary>The records, for the server's own use.</summary>
    public static List<QuestData> Publish(string folder, WebApiService service)
    {
        var quests = new List<QuestData>();
        var pages = new Dictionary<string, byte[]>(service.Pages);
        foreach (string file in Directory.EnumerateFiles(folder, "*.xml").Where(new PackedFiles(Path.Combine(folder, "..")).Has).Order(StringComparer.Ordinal))
        {
            byte[] record = File.ReadAllBytes(Path.ChangeExtension(file, ".json"));
            var quest = RecordJson.Read<QuestData>(record);
            string path = $"/{PATH}/client/{quest.Id}";
            pages[$"{path}.data.json"] = NewsFolder.Page("application/json", record);
            pages[$"{path}.json"] = NewsFolder.Page("application/json", Describe(quest, NewsFolder.Read(file)));
            pages[$"{path}.webp"] = NewsFolder.Page("image/webp", File.ReadAllBytes(Path.ChangeExtension(file, ".webp")));
            quests.Add(quest);
        }
        service.Pages = pages;
        return quests;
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
