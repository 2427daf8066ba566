/*
 * Checks how records are written as JSON and read back, and how bad text is refused. Tests on good
 * text compare the text written before and after reading, which covers every written member at
 * once; tests on bad text expect a RecordException that names the line and the reason. A $type key
 * tells the class where a base class is asked for, and Typed builds such texts.
 */
using System.Text;
using com.corvane.zep.data;
using Corvane.ZEP.Games.Common;

namespace GameData.Tests;

public class RecordJsonTests
{
    private const string ASSEMBLY = ", Corvane.ZEP.Data";

    /// <summary>
    /// The class comes first because the reader asks for $type as the first key. Other members
    /// follow after a comma, which is left out when there are none.
    /// </summary>
    private static string Typed(string name, string members = "", string assembly = ASSEMBLY)
        => $$"""{"$type":"com.corvane.zep.data.{{name}}{{assembly}}"{{(members == "" ? "" : "," + members)}}}""";

    [Fact]
    public void A_card_with_all_kinds_of_members_reads_as_written()
    {
        var card = new SummonCardData
        {
            Id = 12,
            GodType = God.Gorrim,
            CreatorName = "Zoé",
            Life = 4,
            Families = [SummonFamily.Rat, SummonFamily.Emberblade],
            SecondaryTarget = [CastTarget.AlliedSummon],
            SecondaryCosts = [new CardCost(CardLocation.OwnHand, CardLocation.OwnGraveyard, 2)],
            VersionModifications = [new VersionModification { VersionId = 3, Attack = true, Visible = false }],
            Effects = [new DamageData(new NumberOfCardsValue { CardFilter = new SpellCardsFilter(SpellType.Dice, null) }), new SkellishData()],
        };

        string text = RecordJson.Write(card);
        // Only the base class is asked for; the $type in the text makes the result a
        // SummonCardData.
        var read = RecordJson.Read<CardData>(text);

        Assert.Equal(text, RecordJson.Write(read));
        // Enumerations are written as numbers, and the card type is written although the test
        // never sets it.
        Assert.Contains("\"GodType\":17", text);
        Assert.Contains("\"CardType\":0", text);
        var damage = Assert.IsType<DamageData>(Assert.IsType<SummonCardData>(read).Effects[0]);
        var filter = Assert.IsType<SpellCardsFilter>(Assert.IsType<NumberOfCardsValue>(damage.Damage).CardFilter);
        Assert.Equal((SpellType.Dice, null), (filter.SpellType, filter.Rarity));
    }

    [Fact]
    public void Every_record_reads_as_written()
    {
        // Types that cannot be created on their own have no Create and are passed over.
        foreach (var type in RecordType.All.Where(t => t.Create != null))
        {
            string text = RecordJson.Write(type.Create!());
            // The space keeps the text's last quote apart from the raw string's closing quotes,
            // and TrimEnd takes it away again.
            string member = $$"""{"$type":"com.corvane.zep.data.{{type.Type.Name}}, Corvane.ZEP.Data" """.TrimEnd();
            Assert.StartsWith(member, text);
            // The class is known only at run time, so Read is called by reflection. Naming the
            // string parameter picks one overload, since another takes bytes.
            object read = typeof(RecordJson).GetMethod(nameof(RecordJson.Read), [typeof(string)])!.MakeGenericMethod(type.Type).Invoke(null, [text])!;
            Assert.Equal(text, RecordJson.Write(read));
        }
    }

    [Fact]
    public void What_a_file_leaves_out_keeps_its_default()
    {
        // The unknown member is skipped with all that is nested in it, and reading goes on with
        // Type behind it.
        var quest = RecordJson.Read<QuestData>("""{"Id":5,"NotYetInvented":{"a":[1,{}]},"Type":1}""");
        Assert.Equal((5u, QuestType.Once, 100), (quest.Id.Value, quest.Type, quest.Weight));
        Assert.Equal(1, Assert.IsType<WinGameQuestTrigger>(quest.Trigger).Count);
        // A year of 0 shows that the date is not a System.DateTime, whose years begin at 1.
        Assert.Equal(0, quest.EndDate.Year);

        // No $type is needed when the class asked for can be created itself.
        var sheet = RecordJson.Read<OfferingSheetData>("{}");
        Assert.Equal(10, Assert.IsType<ZubelRewardItemData>(sheet.CompletionReward).MaxQuantity);
        Assert.IsType<BackgroundOfferingDetailsData>(RecordJson.Read<OfferingData>("{}").Details);
        Assert.Equal(GodAvailability.AllUsers, RecordJson.Read<GodConfigData>("{}").Availability);
        Assert.Equal(99, Assert.IsType<CardsCostFilter>(RecordJson.Read<CardsFilter>(Typed("CardsCostFilter"))).MaxCost);
    }

    [Theory]
    [InlineData(ASSEMBLY)]
    [InlineData("")]
    public void A_class_is_known_with_and_without_its_assembly(string assembly)
    {
        // The assembly is present or absent in both the outer and the inner filter, since nested
        // records name their class too.
        var filter = RecordJson.Read<CardsFilter>(Typed("NegateCardsFilter", "\"Filter\": " + Typed("ExtensionCardsFilter", "\"Extension\":7", assembly), assembly));
        Assert.Equal(7u, Assert.IsType<ExtensionCardsFilter>(Assert.IsType<NegateCardsFilter>(filter).Filter).Extension.Value);
    }

    /// <summary>
    /// A class is looked up among the known records, so FileInfo is refused like a misspelt name,
    /// while QuestData is known but does not fit. Numbers in quotes are not converted, text after
    /// the record makes the whole invalid, and half of a surrogate pair is not a text, even inside
    /// $type.
    /// </summary>
    [Theory]
    [InlineData("""{"CostAP":3}""", "its first key must be \"$type\"")]
    [InlineData("""{"$type":"System.IO.FileInfo, System.IO","fileName":"x"}""", "there is no class FileInfo")]
    [InlineData("""{"$type":"com.corvane.zep.data.NoSuchCard, Corvane.ZEP.Data"}""", "there is no class NoSuchCard")]
    [InlineData("""{"$type":"com.corvane.zep.data.QuestData, Corvane.ZEP.Data"}""", "QuestData is no CardData")]
    [InlineData("""{"$type":"com.corvane.zep.data.SpellCardData, Corvane.ZEP.Data","GodType":"Grask"}""", "the text \"Grask\" in place of a whole number")]
    [InlineData("""{"$type":"com.corvane.zep.data.SpellCardData, Corvane.ZEP.Data","Id":"12"}""", "the text \"12\" in place of the number of an identifier; write it without quotes")]
    [InlineData("""{"$type":"com.corvane.zep.data.SpellCardData, Corvane.ZEP.Data","Id":-1}""", "-1 in place of the number of an identifier")]
    [InlineData("""{"$type":"com.corvane.zep.data.SpellCardData, Corvane.ZEP.Data",""", "not JSON")]
    [InlineData("""{"$type":"com.corvane.zep.data.SpellCardData, Corvane.ZEP.Data"} {}""", "not JSON")]
    [InlineData("""{"$type":"com.corvane.zep.data.SpellCardData, Corvane.ZEP.Data","CreatorName":"\ud800"}""", "not a text")]
    [InlineData("""{"$type":"\ud800"}""", "not a text")]
    [InlineData("null", "nothing in place of an object")]
    [InlineData("", "not JSON")]
    public void What_is_no_record_is_refused_with_a_reason(string text, string reason)
    {
        var refused = Assert.Throws<RecordException>(() => RecordJson.Read<CardData>("\n" + text));
        Assert.StartsWith("line ", refused.Message);
        Assert.Contains(reason, refused.Message);
    }

    [Fact]
    public void Bytes_that_are_no_text_are_refused()
    {
        byte[] text = Encoding.UTF8.GetBytes(Typed("SpellCardData", "\"CreatorName\":\"Z\""));
        // The text ends in Z, a quote and a brace, so this replaces the Z. 0xC5 opens a two-byte
        // UTF-8 character, and the quote after it cannot complete one.
        text[^3] = 0xC5;
        Assert.Contains("not a text", Assert.Throws<RecordException>(() => RecordJson.Read<CardData>(text)).Message);
    }

    [Fact]
    public void A_refusal_names_the_line()
    {
        var refused = Assert.Throws<RecordException>(() => RecordJson.Read<QuestData>("{\n\"Id\":1,\n\"Weight\":true\n}"));
        Assert.StartsWith("line 3:", refused.Message);
    }

    [Fact]
    public void A_member_that_leads_back_is_left_out()
    {
        var filter = new NegateCardsFilter();
        // The filter now contains itself. Writing has to leave the member out, or it would never
        // come to an end.
        filter.Filter = filter;
        Assert.Equal(Typed("NegateCardsFilter"), RecordJson.Write(filter));
    }

    [Fact]
    public void Identifiers_are_numbers_of_a_kind_of_their_own()
    {
        CardDataId card = 12;
        Assert.Equal("12", card.ToString());
        Assert.Equal(12, card.GetHashCode());
        Assert.Equal(12u, (uint)card);
        Assert.True(card == 12 && card != 13);
        // The same number in another kind of identifier is not equal, even when compared as an
        // object.
        Assert.False(card.Equals((object)new QuestId(12)));
        var guid = Guid.Parse("0f8fad5b-d9cb-469f-a165-70867728950e");
        Assert.Equal(guid.ToString(), new DeckPresetId(guid).ToString());
        Assert.Equal(guid, RecordJson.Read<DeckPresetData>(RecordJson.Write(new DeckPresetData { Id = guid })).Id.Value);
    }

    [Fact]
    public void Five_thousand_cards_are_read_within_a_loading_screen()
    {
        // The card is turned into bytes once, outside the measured part, so only reading counts.
        // The limit of 250 milliseconds for 5000 cards allows 50 microseconds for each.
        byte[] card = Encoding.UTF8.GetBytes(RecordJson.Write(new SummonCardData
        {
            Families = [SummonFamily.Rat], Properties = [SummonProperty.Aegrin], VersionModifications = [new()], Effects = [new DamageData(), new SetPropertyData()],
        }));
        // The best of some runs, since the machine does other things too.
        var best = Enumerable.Range(0, 5).Min(_ =>
        {
            var effort = new Effort();
            for (int i = 0; i < 5000; i++)
                RecordJson.Read<CardData>(card);
            return effort.Elapsed;
        });
        Assert.InRange(best.TotalMilliseconds, 0, 250);
    }

    [Fact]
    public void A_condition_holds_the_game_types_of_the_protocol()
        => Assert.Contains("\"GameTypes\":[4]", RecordJson.Write(new GameTypeCondition { GameTypes = [GameType.Draft] }));
}
