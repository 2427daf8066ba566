/*
 * Feeds small texts in the API description language to Schema.Read and checks the records or
 * mistakes it returns. Mistakes are collected in the schema with file and line, not thrown.
 */
using WebApiGenerator;

namespace WebApiTests;

public class SchemaTests
{
    /// <summary>
    /// Lines count from 1 and include empty ones. A duplicate is reported where it appears the
    /// second time, and Single makes sure that one error doesn't bring others with it.
    /// </summary>
    [Theory]
    [InlineData("api A /A/\nGET none X () Nothing", 2, "The result Nothing is no record.")]
    [InlineData("api A /A/\nGET none X (a long, a long) void", 2, "a stands there twice.")]
    [InlineData("api A /A/\nGET none X () void\nGET none X () void", 3, "There are two operations X.")]
    [InlineData("api A /A/\nGET none X () void\nGET none Y @/A/X () void", 3, "Another operation has the path /A/X.")]
    [InlineData("record A (a long)\n  enum BEnum en-US", 2, "en-US can't be a name: write Name=en-US.")]
    [InlineData("GET none X () void", 1, "An operation needs an api above it.")]
    [InlineData("record A (a B)", 1, "The type B of A.a is unknown.")]
    [InlineData("record A (a long)\n\nrecord A (b long)", 3, "There are two records A.")]
    [InlineData("record A (+B)", 1, "There is no mixin B above.")]
    [InlineData("recrod A (a long)", 1, "This is no api, operation, record, enum or mixin.")]
    public void Mistakes_are_named_with_their_place(string text, int line, string message)
        => Assert.Equal(new Mistake("x.api", line, message), Assert.Single(Schema.Read([("x.api", text)]).Mistakes));

    [Fact]
    public void Mixins_and_kinds_make_records()
    {
        var schema = Schema.Read([("x.api", "mixin M (id long, a long)\nrecord R{M}X (a string?, +{}) # kinds\n  enum KindEnum ONE_two Three=3x")]);
        Assert.Empty(schema.Mistakes);
        var record = Assert.Single(schema.Records);
        // The braces put M into the name and tell +{} which mixin to insert. The record's own a
        // wins over the mixin's a of type long, the question mark isn't part of the type, and text
        // after # is ignored.
        Assert.Equal(("RMX", "a string,id long"), (record.Name, string.Join(",", record.Members.Select(static m => $"{m.Name} {m.Type}"))));
        // Each pair is the C# name and the wire text: the underscore is dropped from ONE_two,
        // while Three=3x states both.
        Assert.Equal([("ONEtwo", "ONE_two"), ("Three", "3x")], record.Enumerations[0].Values);
    }
}
