/*
 * Pins down how the record classes behave as data: JSON in both directions, equality, hash codes,
 * text form and constructor checks. The first test runs over the record types that Samples finds
 * by reflection, and the others fix single rules on chosen records. Reading goes through
 * RecordJson.Parse, which is more lenient than the constructors about missing members but reports
 * unreadable text as an ApiException.
 */
using System.Globalization;
using System.Text.Json;
using Com.Corvane.Velor.Client.Corvane.Client;
using Com.Corvane.Velor.Client.Corvane.Model;

namespace WebApiTests;

public class RecordTests
{
    [Fact]
    public void Every_record_survives_its_json()
    {
        // Guards the loop: a record in the schema without its class would otherwise go unnoticed.
        Assert.Equal(Samples.Schema.Records.Count, Samples.Records.Count());
        foreach (var type in Samples.Records)
        {
            object full = Samples.Make(type)!, empty = Samples.Empty(type);
            // One record has its members filled by Samples, the other comes from "{}" and holds
            // defaults.
            foreach (object record in new[] { full, empty })
            {
                string json = (string)type.GetMethod("ToJson")!.Invoke(record, null)!;
                object again = Samples.Parse(type, json)!;
                Assert.Equal(record, again);
                Assert.Equal(record.GetHashCode(), again.GetHashCode());
                // Members that are null are written too, so the JSON has as many entries as the
                // type has properties.
                Assert.Equal(type.GetProperties().Length, JsonDocument.Parse(json).RootElement.EnumerateObject().Count());
            }
            // Shows that the equality above isn't simply true for any two records.
            Assert.NotEqual(full, empty);
            Assert.StartsWith($"class {type.Name} {{\n", full.ToString());
        }
    }

    [Fact]
    public void The_fourth_currency_has_two_names()
    {
        // Both names are read as DUL, but DUL is written, so GOU doesn't come back out.
        foreach (string name in new[] { "DUL", "GOU" })
        {
            var balance = RecordJson.Parse<MoneyBalance>($$"""{"currency":"{{name}}","amount":1}""")!;
            Assert.Equal(MoneyBalance.CurrencyEnum.DUL, balance.currency);
            Assert.Contains("\"DUL\"", balance.ToJson());
        }
    }

    /// <summary>
    /// A hash starts at 41, and each member that isn't null multiplies it by 59 and adds its own
    /// hash. The empty flag stays at 41, and a display holding it gives 41 * 59 + 41 = 2460.
    /// </summary>
    [Fact]
    public void Hashes_are_those_of_the_service()
    {
        var flag = new ShopFlag();
        Assert.Equal(496811801, Samples.Empty(typeof(ShopArticle)).GetHashCode());
        Assert.Equal(41, flag.GetHashCode());
        Assert.Equal(2460, new ShopMarketingDisplay(flag).GetHashCode());
        Assert.Equal(2460 * 59 + 15, new ShopMarketingDisplay(flag, 15).GetHashCode());
        // FRG counts 3 and the amount 0: (41 * 59 + 3) * 59 + 0 = 142898.
        Assert.Equal(142898, new MoneyBalance(MoneyBalance.CurrencyEnum.FRG, 0).GetHashCode());
        // A long hashes to its lower half XOR its upper half: 2^32 gives 1, and -1 gives 0 as both
        // halves are equal.
        Assert.Equal(2420, new AccountSending(4294967296).GetHashCode());
        Assert.Equal(2419, new ShopReferenceTypeFlag(-1).GetHashCode());
        Assert.Equal(2419 + 11, new ErrorAccountLogin(ErrorAccountLogin.ReasonEnum.ACCOUNTLINKED).GetHashCode());
    }

    [Fact]
    public void Constructors_name_the_first_member_that_is_missing()
    {
        static string Message(Func<object> make) => Assert.Throws<InvalidDataException>(make).Message;
        // The checks run in a fixed order and stop at the first gap. Filling the members up to
        // flag moves the message on to marketingDisplay.
        Assert.Equal("name is a required property for ShopArticle and cannot be null", Message(() => new ShopArticle()));
        Assert.Equal("marketingDisplay is a required property for ShopArticle and cannot be null", Message(() => new ShopArticle(
            name: "", references: [], promo: [], media: [], metas: [], pricelist: [], flag: new())));
        Assert.Equal("accountUuid is a required property for ApiKey and cannot be null", Message(() => new ApiKey("k")));
        // The message uses the wire name token, although the property is called _token.
        Assert.Equal("token is a required property for Token and cannot be null", Message(() => new Token()));
        // A record without required members can be made empty.
        Assert.Null(new GameActionsGems().gem1);
    }

    [Fact]
    public void Texts_hide_secrets_and_follow_the_culture()
    {
        var before = CultureInfo.CurrentCulture;
        try
        {
            CultureInfo.CurrentCulture = CultureInfo.GetCultureInfo("fr-FR");
            // ToString follows the culture and writes 4,99, unlike the client's parameter texts.
            Assert.Equal("class MoneyBalance {\n  currency: FRG\n  amount: 4,99\n}\n", new MoneyBalance(MoneyBalance.CurrencyEnum.FRG, 4.99f).ToString());
        }
        finally
        {
            CultureInfo.CurrentCulture = before;
        }
        // The text masks the token, but ToJson must carry it, as that is what is sent.
        Assert.Equal("class Token {\n  _token: ****\n}\n", new Token("abc").ToString());
        Assert.Contains("\"token\": \"abc\"", new Token("abc").ToJson());
        // A nested record isn't indented further, and its own line end plus that of the member
        // leaves an empty line.
        Assert.Equal("class ShopMarketingDisplay {\n  flag: class ShopFlag {\n  key: \n  value: a\n}\n\n  discount_percent: \n  countdown: \n}\n",
            new ShopMarketingDisplay(new(value: "a")).ToString());
        string article = Samples.Empty(typeof(ShopArticle)).ToString()!;
        // One indented line per member; nested records are null here and add none.
        Assert.Equal(24, article.Split('\n').Count(static l => l.StartsWith("  ", StringComparison.Ordinal)));
        // No name belongs to the value 0 of this enumeration, so an unset one prints as a number.
        Assert.Contains("  availability: 0\n", article);
        Assert.Contains("  is_free: False\n", article);
    }

    [Fact]
    public void Enumerations_stand_first_under_their_wire_texts()
    {
        var server = new GameServer("7", [], GameServer.GameEnum.OVRINTOUCH);
        // The constructor takes game last, but the JSON starts with it, under its wire text and
        // not its C# name.
        Assert.Equal("{\n  \"game\": \"OVRIN_TOUCH\",\n  \"uid\": \"7\",\n  \"names\": []\n}", server.ToJson());
        // An unset enumeration is written as the number 0. Should the pattern not match, the empty
        // text fails the check.
        Assert.StartsWith("{\n  \"game\": 0,", Samples.Empty(typeof(GameServer)) is GameServer empty ? empty.ToJson() : "");
        Assert.Equal(Account.LockedEnum.NUMBER_2, RecordJson.Parse<Account>("""{"locked":2}""")!.locked);
    }

    /// <summary>
    /// Z gives Utc, no zone Unspecified, and a numeric offset Local.
    /// </summary>
    [Theory]
    [InlineData("2021-03-04T05:06:07Z", DateTimeKind.Utc)]
    [InlineData("2021-03-04T05:06:07.12", DateTimeKind.Unspecified)]
    [InlineData("2021-03-04T05:06:07+00:00", DateTimeKind.Local)]
    public void Dates_keep_their_zone(string text, DateTimeKind kind)
    {
        var read = RecordJson.Parse<SteamDLC>($$"""{"deleted_date":"{{text}}"}""")!;
        Assert.Equal(kind, read.deleted_date.Kind);
        Assert.Equal(read, RecordJson.Parse<SteamDLC>(read.ToJson()));
        // A local time is written with the machine's own offset, so its text can't be foretold;
        // equality after reading it again is checked for all three.
        if (kind != DateTimeKind.Local)
            Assert.Contains($"\"{text}\"", read.ToJson());
    }

    [Fact]
    public void Equality_goes_by_content()
    {
        // NaN is unequal to itself under ==, so this needs both a comparison by Equals and JSON
        // that can carry NaN.
        Assert.Equal(new ShopPrice(1, null, float.NaN, "a", "b", "c"), RecordJson.Parse<ShopPrice>(new ShopPrice(1, null, float.NaN, "a", "b", "c").ToJson()));
        // Same contents, but different types are never equal here.
        Assert.NotEqual<object>(new ShopDiscount("a", "b", []), new ShopCondition("a", "b", []));
        Assert.NotEqual(new GameActionsGems(0), new GameActionsGems());
        Assert.Equal(new ICELocalizedText("g", new() { ["a"] = "1", ["b"] = "2" }), new ICELocalizedText("g", new() { ["a"] = "1", ["b"] = "2" }));
        // The order of the entries counts, not just their keys and values.
        Assert.NotEqual(new ICELocalizedText("g", new() { ["a"] = "1", ["b"] = "2" }), new ICELocalizedText("g", new() { ["b"] = "2", ["a"] = "1" }));
    }

    /// <summary>
    /// Text that is cut short or followed by more, and values that don't fit their member, give
    /// code 500 without content and no half-filled record. The id may not be null or 1.5, though
    /// the test below accepts 3.0.
    /// </summary>
    [Theory]
    [InlineData("""{"id":1""")]
    [InlineData("""{"id":1} more""")]
    [InlineData("""{"id":null}""")]
    [InlineData("""{"id":1.5}""")]
    [InlineData("""{"id":1,"availability":"SOMETIMES"}""")]
    [InlineData("""{"id":1,"name":{}}""")]
    [InlineData("""{"id":1,"startdate":"yesterday"}""")]
    [InlineData("""{"id":1,"image":{}}""")]
    [InlineData("[]")]
    [InlineData("<html>")]
    public void Unreadable_records_fail_whole(string json)
    {
        var failure = Assert.Throws<ApiException>(() => RecordJson.Parse<ShopArticle>(json));
        Assert.Equal((500, null), (failure.ErrorCode, failure.ErrorContent));
    }

    [Fact]
    public void Odd_but_readable_answers_are_read()
    {
        // The unknown member "new" is skipped with all it holds, the number 12 becomes text, and
        // 3.0 passes as a whole number. A null name is accepted, although the constructor demands
        // one.
        var article = RecordJson.Parse<ShopArticle>("""{"new":{"a":[1]},"key":12,"name":null,"price":null,"id":3.0,"startdate":"2021-03-04T05:06:07+0200"}""")!;
        // The offset +0200 has no colon and still counts: 05:06:07 becomes 03:06:07 in UTC.
        Assert.Equal((3, "12", null, null, new DateTime(2021, 3, 4, 3, 6, 7)), (article.id, article.key, article.name, article.price, article.startdate?.ToUniversalTime()));
        Assert.Null(RecordJson.Parse<ShopArticle>(""));
        Assert.Null(RecordJson.Parse<ShopArticle>("null"));
    }
}
