/*
 * Makes a temporary content folder with the game's own cards multiplied, packs it with
 * ContentBuild and points Content.Folder at the result. Build copies the needed folders, swaps the
 * pictures of cards for tiny ones through Draw, then writes round after round of cloned records,
 * rules and text lines with shifted ids. The build runs last, on finished files. Content.Folder
 * stays changed afterwards, so a caller has to put the old value back.
 */
using System.Text.Json.Nodes;
using System.Text.RegularExpressions;
using System.Xml.Linq;
using Engine;
using Engine.ContentBuilder;

namespace Benchmarks;

/// <summary>The game's own cards many times over, built as the content build packs them.</summary>
internal static partial class CardCopies
{
    /// <summary>
    /// A lower bound, since Build adds whole rounds: with 700 originals it makes seven rounds of
    /// copies, 5,600 cards in all. CardLoading checks its counts against this.
    /// </summary>
    internal static readonly int CARDS = Benchmarks.Measure.Once ? 300 : 5000;

    // More than any number of the game's own.
    private const int STEP = 20000;

    // The one spell that does what the game itself knows.
    private const int RESERVE = 555;

    private const string PICTURE = """<svg xmlns="http://www.w3.org/2000/svg" width="1" height="1"/>""";

    // What cards need besides: news and plain files are left out.
    private static readonly string[] s_folders =
        ["album", "archives", "builtin", "cards", "customisations", "decks", "dungeons", "events", "gods", "lessons", "looks", "pictures", "quests", "seasons", "shop", "texts"];

    /// <summary>Builds them and has the program read them.</summary>
    internal static void Build(string content, string folder)
    {
        string copy = Path.Combine(folder, "content");
        Directory.CreateDirectory(copy);
        // Written first and not among the copied folders, as File.Copy further down refuses a
        // target that exists. For the same reason the folder has to be fresh.
        File.WriteAllLines(Path.Combine(copy, "project.xml"), File.ReadLines(Path.Combine(content, "project.xml"))
            .Where(static line => !line.Contains("<Size ", StringComparison.Ordinal))); // the copies' pictures are specks
        foreach (string file in s_folders.SelectMany(f => Directory.EnumerateFiles(Path.Combine(content, f), "*", SearchOption.AllDirectories)))
        {
            string to = Path.Combine(copy, Path.GetRelativePath(content, file));
            Directory.CreateDirectory(Path.GetDirectoryName(to)!);
            File.Copy(file, to);
        }
        // The list is completed before any clone is written, because clones land in the same
        // directories and would otherwise be picked up as originals.
        var originals = Directory.EnumerateFiles(Path.Combine(copy, "cards"), "*.json", SearchOption.AllDirectories).Where(f => !f.EndsWith(".rules.json", StringComparison.Ordinal))
            .Select(f => (File: f, Record: JsonNode.Parse(File.ReadAllText(f))!))
            .Where(static o => o.Record["Id"]!.GetValue<int>() != RESERVE && !o.File.Contains(".levels.") && o.Record["Exclusivity"] == null) // what gives those isn't copied
            .ToList();
        var cards = originals.FindAll(o => o.Record["$type"]!.GetValue<string>().Contains("CardData,", StringComparison.Ordinal));
        foreach (var (file, record) in cards)
            Draw(Path.GetFileNameWithoutExtension(file), record);
        // Kept as strings, so that they compare directly with the digits that Key finds in a line
        // of text.
        var copied = originals.Select(static o => $"{o.Record["Id"]}").ToHashSet();
        string[] texts = File.ReadAllLines(Path.Combine(copy, "texts", "cards.tsv"));
        using var more = new StreamWriter(Path.Combine(copy, "texts", "copies.tsv"));
        more.WriteLine(texts[0]);
        for (int i = 1; i * cards.Count < CARDS; i++)
        {
            foreach (var (file, record) in originals)
            {
                // The original record keeps its Id, so each round counts from there: Id 12 becomes
                // 60012 in round 3.
                var clone = record.DeepClone();
                clone["Id"] = record["Id"]!.GetValue<int>() + i * STEP;
                string name = $"{Path.GetFileNameWithoutExtension(file)}-{i}";
                File.WriteAllText(Path.Combine(Path.GetDirectoryName(file)!, name + ".json"), clone.ToJsonString());
                string rules = Path.ChangeExtension(file, ".rules.json");
                if (File.Exists(rules))
                    File.Copy(rules, Path.Combine(Path.GetDirectoryName(file)!, name + ".rules.json"));
                // Records compare by reference, which works because both lists hold the same
                // nodes. Other records are cloned too, but get no picture.
                if (cards.Contains((file, record)))
                    Draw(name, record);
            }
            foreach (string line in texts.Skip(1))
            {
                // In round 3, CARD_NAME_12 with the text Foo becomes CARD_NAME_60012 with Foo 3; a
                // CARD_DESC line gets no number at its end. Columns after the second are dropped.
                if (Key().Match(line) is { Success: true } key && copied.Contains(key.Groups[2].Value))
                    more.WriteLine($"{key.Groups[1]}{int.Parse(key.Groups[2].Value) + i * STEP}\t{key.Groups[3]}{(key.Groups[1].Value.Contains("NAME") ? $" {i}" : "")}");
            }
        }
        // Closed by hand, since the using would flush the last lines only at the end of the
        // method, after the build has read the file.
        more.Close();
        string built = Path.Combine(folder, "built");
        var log = new StringWriter();
        if (!new ContentBuild(copy, built, log).Run())
            throw new InvalidOperationException(string.Join('\n', log.ToString().Split('\n').Where(static l => !l.Contains("(a doubt:", StringComparison.Ordinal)))); // specks raise many
        Content.Folder = built;

        void Draw(string name, JsonNode card)
        {
            File.WriteAllText(Path.Combine(copy, "pictures", "cards", name + ".svg"), PICTURE);
            // Every card gets a picture, but only summons need a puppet as well.
            if (!card["$type"]!.GetValue<string>().Contains("SummonCardData,", StringComparison.Ordinal))
                return;
            string puppet = Path.Combine(copy, "pictures", "summons", name);
            File.WriteAllText(puppet + ".svg", PICTURE);
            // The card's own tells of parts that this picture doesn't have. Its sounds, and those of its rig, may be heard of nobody else.
            var own = File.Exists(puppet + ".xml") ? XElement.Load(puppet + ".xml") : new("Puppet", new XAttribute("rig", "puppet"));
            var sounds = own.Descendants("Sound").ToList();
            sounds.ForEach(static s => s.SetAttributeValue("frame", 1));
            // The elements still belong to the loaded tree, so they are cloned into the new one. A
            // missing rig attribute is null and simply left out.
            new XElement("Puppet", own.Attribute("rig"), new XElement("Motion", new XAttribute("name", "idle"), sounds)).Save(puppet + ".xml");
        }
    }

    /// <summary>
    /// Group 1 is the key up to its last underscore, group 2 the id, group 3 the second column.
    /// </summary>
    [GeneratedRegex(@"^((?:CARD_NAME|CARD_DESC|CARDVARIANT_NAME)_)(\d+)\t([^\t]*)")]
    private static partial Regex Key();
}
