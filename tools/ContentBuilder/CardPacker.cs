using System.Text;
using System.Text.Json;
using System.Xml.Linq;
using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Checks;
using Corvane.ZEP.Core.Archives;

namespace Engine.ContentBuilder;

/// <summary>Checks the card set and packs its records, and the assets by which the game's views know cards.</summary>
internal sealed class CardPacker(string root, Func<string, ArchivePlan> archive, Action<ContentProblem> report)
{
    private const string RECORDS = "Assets/Data/bindata/";

    /// <param name="hasText">Whether a key has its texts.</param>
    public void Pack(Func<string, bool> hasText)
    {
        var problems = new List<string>();
        var set = CardSet.Read(root, problems);
        problems.AddRange(CardSetCheck.Run(set, hasText, p => HasPicture(set, p)));
        foreach (string problem in problems)
        {
            string[] parts = problem.Split("> ", 2);
            report(new(Shown(parts[0]), 1, 1, parts[1]));
        }
        if (problems.Count > 0)
            return;
        var records = archive(AssetBundleUtility.BinBundleName);
        foreach (var (file, record) in set.Records.All())
            records.Add(new(records, new(RECORDS + file, "Raw", file, "", []), null) { Made = Encoding.UTF8.GetBytes(RecordJson.Write(record)) });
        foreach (var (file, record) in set.Records.All())
        {
            if (MakeAsset(set, file, record) is { } asset)
                AddAsset(file, PathOf(set, file, record), asset);
        }
        new RecordAssets(root, set, archive).Add();
    }

    private static string NameOf(CardSet set, CardDataId card) => Path.GetFileNameWithoutExtension(set.SourceOf($"cards/{card}.json")!);

    /// <summary>Cards are named like their pictures, which are found by the first character.</summary>
    private static string PathOf(CardSet set, string file, object record) => record switch
    {
        CardData card => $"cards/{NameOf(set, card.Id)}",
        TradingCard printing => $"tradingCards/{NameOf(set, printing.DataId)}{(printing.IsFoil ? "-foil" : "")}",
        _ => Path.ChangeExtension(file, null),
    };

    private static string Shown(string file) => "content/" + file;

    private bool HasPicture(CardSet set, TradingCardId printing)
        => File.Exists(Path.Combine(root, "pictures", "cards", NameOf(set, set.Records.TradingCards[printing].DataId) + ".svg"));

    private XElement? MakeAsset(CardSet set, string file, object record) => record switch
    {
        CardData card => MakeCard(set.SourceOf(file)!, card),
        TradingCard printing => new(nameof(TradingCardAsset), new XAttribute("uuid", printing.Id), new XAttribute("cardDataAsset", NameOf(set, printing.DataId)),
            new XAttribute("illustration", NameOf(set, printing.DataId)), new XAttribute("foilMaterial", "CardFoilPicture"),
            new XAttribute("infiniteMaterial", "CardInfinitePicture")),
        CardVariantData variant => new(nameof(CardVariantAsset), new XAttribute("uuid", variant.Id)),
        EvolutiveCardData evolutive => new(nameof(EvolutiveCardAsset), new XAttribute("uuid", evolutive.Id)),
        _ => null,
    };

    /// <summary>What only the views know of a card stands in the same file.</summary>
    private XElement MakeCard(string source, CardData card)
    {
        using var file = JsonDocument.Parse(File.ReadAllBytes(Path.Combine(root, source)));
        var asset = new XElement(nameof(CardDataAsset), new XAttribute("uuid", card.Id));
        if (file.RootElement.TryGetProperty("Capacities", out var capacities))
            asset.Add(new XAttribute("capacities", string.Join(' ', capacities.EnumerateArray())));
        if (file.RootElement.TryGetProperty("Linked", out var linked))
        {
            asset.Add(new XElement("linkedCardCapacities", linked.EnumerateObject()
                .Select(l => new XElement("Item", new XAttribute("key", l.Name), new XAttribute("value", string.Join(' ', l.Value.EnumerateArray()))))));
        }
        return asset;
    }

    private void AddAsset(string file, string path, XElement asset)
    {
        var cards = archive(AssetBundleUtility.CardDataBundle);
        byte[] text = Encoding.UTF8.GetBytes(asset.ToString());
        cards.Add(new(cards, new(path, asset.Name.LocalName, path + ".xml", "", []), null)
        {
            Made = text,
            Markup = MarkupFile.Parse(Shown(file), text),
        });
    }
}
