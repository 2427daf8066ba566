/*
 * Checks that mistakes in JSON records, rules and text tables are told at the line and column
 * where an author wrote them. The first test builds a folder full of mistakes and looks for their
 * messages in the log. The second leaves Build out and asks RecordSource directly to place markup
 * made from a record, then reads the line information of its attributes.
 */
using System.Xml;
using System.Xml.Linq;
using Engine.ContentBuilder;

namespace ContentBuilder.Tests;

public sealed class RecordSourceTests : IDisposable
{
    private readonly ContentFolder m_content = new();

    public void Dispose() => m_content.Dispose();

    [Fact]
    public void Mistakes_of_cards_are_told_where_their_authors_made_them()
    {
        m_content["cards/beasts/cat.json"] = """
            {
              "$type": "com.corvane.zep.data.SummonCardData, Corvane.ZEP.Data",
              "Id": 3900, "Life": 2, "CastTarget": 10,
              "Atack": 2
            }
            """;
        m_content["cards/beasts/cat.rules.json"] = """
            [
              {"When": "Dies", "Do": "Draw"},
              {"When": "Dies", "Do": "Drow"}
            ]
            """;
        m_content["cards/beasts/dog.json"] = """{"$type": "com.corvane.zep.data.SpellCardData", "Id": 3901, "CastTarget": 10}""";
        // The file gets the escape itself, half of a surrogate pair: it can be written in JSON but
        // stands for no character, hence "not a text".
        m_content["cards/beasts/dog.rules.json"] = "[\n  {\"Do\": \"\\ud800\"}\n]";
        // Written with \t because the tabs count: CARD_NAME_3900 has 14 characters, and with two
        // tabs and Cat before it the French text begins in column 20.
        m_content["texts/cards.tsv"] = "key\tEN\tFR\nCARD_NAME_3900\tCat\tLe Chat dont le nom ne finit jamais\n"
            + "CARD_DESC_3900\t<b>Range @range@.</b> Purrs.\t@damge@\nCARD_DESC_3901\t@damage@ to a creature and to all creatures next to it. The label said prop.\n"
            + "CARD_DYNDESC_DAMAGE\t{0:?# damage|# damage}\n";
        string log = m_content.Build();
        Assert.Contains("content/cards/beasts/cat.json(4,3): SummonCardData has no member Atack; did you mean Attack?", log);
        Assert.Contains("content/cards/beasts/cat.json(3,26): a creature needs a cell as its target", log);
        Assert.Contains("content/cards/beasts/cat.json(1,1): the card has no picture pictures/cards/cat.svg", log);
        Assert.Contains("content/cards/beasts/cat.rules.json(3,20): rule 2: Do can't be Drow; did you mean Draw?", log);
        Assert.Contains("content/cards/beasts/dog.rules.json(2,4): rule 1: not a text", log);
        Assert.Contains("content/texts/cards.tsv(2,20): CARD_NAME_3900 is too long for the card, in FR", log);
        Assert.Contains("content/texts/cards.tsv(3,45): CARD_DESC_3900 has a placeholder that nothing fills: @damge@, in FR", log);
        Assert.DoesNotContain("CARD_DESC_3900 takes", log);
        Assert.DoesNotContain("CARD_DESC_3901 takes", log);
    }

    [Fact]
    public void What_is_made_of_a_record_stands_where_it_was_written()
    {
        m_content["decks/one.json"] = """
            {
              "$type": "com.corvane.zep.data.DeckPresetData",
              "View": {
                "difficulty": 1,
                "colour": "red"
              }
            }
            """;
        var asset = new XElement("DeckPreset", new XAttribute("uuid", 1));
        // Added in the opposite order to the record's, so that the result shows them sorted by
        // their place there.
        foreach (string member in (string[])["colour", "difficulty"])
            asset.Add(PlacedMarkup.From("View." + member, new XAttribute(member, "<1>")));
        var placed = new RecordSource(Path.Combine(Path.GetDirectoryName(m_content.Output)!, "content")).Place("decks/one.json", asset);
        Assert.Equal("content/decks/one.json", placed.Name);
        Assert.Equal([("uuid", 1, 13), ("difficulty", 4, 5), ("colour", 5, 5)],
            placed.Root.Attributes().Select(a => (a.Name.LocalName, ((IXmlLineInfo)a).LineNumber, ((IXmlLineInfo)a).LinePosition)));
        // The angle brackets would break the markup if they weren't escaped on the way; they must
        // come back as they were.
        Assert.Equal("<1>", placed.Root.Attribute("colour")!.Value);
    }
}
