/*
 * Turns a folder of JSON files into one card set and checks that whatever has no place is reported
 * by file name while the rest is still read. Each test writes its files through Write, reads the
 * folder with CardSet.Read or ReadStrictly, then compares records and problems. xUnit makes a new
 * instance for each test, so no two tests share a folder, and Dispose removes it.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Checks;
using Corvane.ZEP.Rules;

namespace GameData.Tests;

public sealed class CardSetTests : IDisposable
{
    private readonly string m_folder = Directory.CreateTempSubdirectory().FullName;

    public void Dispose() => Directory.Delete(m_folder, recursive: true);

    [Fact]
    public void Files_are_known_by_what_they_hold()
    {
        Write("cards/cat.json", new SummonCardData { Id = 7, ExtensionId = 1 });
        Write("cards/cat.rules.json", """[{"When":"Arrives","Do":"Damage","Value":{"Effect":1}}]""");
        Write("cards/deep/token.json", new SummonCardData { Id = 8 });
        Write("gods/Grask.json", new GodConfigData());

        var problems = new List<string>();
        var set = CardSet.Read(m_folder, problems);

        Assert.Empty(problems);
        // Card 7 has an extension and gives two trading cards, 7 and 10007; card 8 has none and
        // gives only 8.
        Assert.Equal<TradingCardId>([7, 8, 10007], set.Records.TradingCards.Keys.OrderBy(k => k.Value));
        Assert.Equal(RuleEffect.Damage, Assert.Single(set.Rules[7]).Do);
        // SourceOf takes a name made from the identifier and answers with the file that held the
        // record, here one in a subfolder.
        Assert.Equal(("cards/deep/token.json", "gods/Grask.json"), (set.SourceOf("cards/8.json"), set.SourceOf("gods/Grask.json")));
        // Reading reported nothing about the missing life or the rule's missing effect; it takes
        // this second pass to find them.
        var faults = CardSetCheck.Run(set).ConvertAll(p => p.ToString());
        Assert.Contains("cards/cat.json> needs life", faults);
        Assert.Contains("cards/cat.rules.json> rule 1: the card has no such effect", faults);
    }

    [Fact]
    public void What_has_no_place_is_told_and_the_rest_is_read()
    {
        Write("cards/a.json", new SummonCardData { Id = 7 });
        Write("cards/b.json", new SpellCardData { Id = 7 });
        Write("cards/c.json", "{}");
        Write("cards/d.rules.json", "[]");

        var problems = new List<string>();
        var set = CardSet.Read(m_folder, problems);

        // The summon in a.json keeps number 7 and the spell in b.json is turned away, so card
        // kinds share one range of numbers.
        Assert.IsType<SummonCardData>(Assert.Single(set.Records.Cards).Value);
        Assert.Collection(problems.Order(StringComparer.Ordinal),
            static p => Assert.Equal("cards/b.json> there is another SpellCardData 7, in cards/a.json; 8 is free", p),
            static p => Assert.StartsWith("cards/c.json>", p),
            static p => Assert.Equal("cards/d.rules.json> there is no card of this name beside it", p));
    }

    [Fact]
    public void Authors_hear_of_members_that_the_game_skips()
    {
        Write("cards/a.json", """
            {
              "$type": "com.corvane.zep.data.SummonCardData, Corvane.ZEP.Data", "Id": 7,
              "CardType": 0, "Capacities": ["Range"], "View": {"any": 1},
              "Effects": [{"$type": "com.corvane.zep.data.DamageData", "Damage": {"$type": "com.corvane.zep.data.DiceValue", "Dices": 2}}],
              "Atack": 2
            }
            """);
        var problems = new List<RecordProblem>();
        Assert.Single(CardSet.ReadStrictly(m_folder, problems.Add).Records.Cards);

        var layout = new RecordLayout(File.ReadAllBytes(Path.Combine(m_folder, "cards/a.json")));
        // Lines and columns count from 1 and point to the key's opening quote. The raw string
        // drops its common indentation, so Atack starts in column 3.
        Assert.Equal([("DiceValue has no member Dices", (4, 114)), ("SummonCardData has no member Atack", (5, 3))], problems.Select(p => (p.Text, layout.Find(p.Place))));
        Assert.Contains("Attack", problems[1].Known);
        // What the file leaves out stands where it would be.
        Assert.Equal(((4, 15), (1, 1)), (layout.Find("Effects[0].Nothing"), layout.Find("Rarity")));

        var skipped = new List<string>();
        CardSet.Read(m_folder, skipped);
        Assert.Empty(skipped);
    }

    private void Write(string file, object record)
    {
        string path = Path.Combine(m_folder, file);
        Directory.CreateDirectory(Path.GetDirectoryName(path)!);
        // A string goes to disk as it stands, which lets a test write text that is no valid
        // record.
        File.WriteAllText(path, record as string ?? RecordJson.Write(record));
    }
}
