/*
 * Turns descriptions of records into one C# source text: for each a class that reads and writes
 * itself as JSON, compares, hashes and prints its members, with its enumerations nested in it. The
 * public Write joins what the private one gives for each record, and that fills a template in
 * which small helpers render a piece for each member. Property names and the s_ tables are formed
 * alike wherever they occur, so that declarations and uses match. ApiCode calls Reader, too, to
 * read results.
 */
using System.Text;

namespace WebApiGenerator;

/// <summary>Writes the classes of records.</summary>
internal static class RecordCode
{
    public static string Write(IEnumerable<Record> records)
    {
        var code = new StringBuilder(Names.HEAD).Append($"namespace {Names.ROOT}.Model;\n");
        foreach (var record in records)
            code.Append(Write(record));
        return code.ToString();
    }

    /// <summary>The function that reads one value of a type.</summary>
    public static string Reader(string type) => type switch
    {
        "long" => "C.RecordJson.Long",
        "int" => "C.RecordJson.Int",
        "float" => "C.RecordJson.Float",
        "bool" => "C.RecordJson.Flag",
        "string" => "C.RecordJson.Text",
        "DateTime" => "C.RecordJson.Date",
        "map" => "C.RecordJson.Map",
        _ => $"M.{type}.Read",
    };

    private static string Write(Record r)
    {
        string name = r.Name;
        // Members of the record's own enumerations come first in the JSON.
        var written = r.Members.OrderBy(static m => !m.IsEnumeration);
        // The emitted Read groups members by the length of their names: id and to would share case
        // 2. A hit continues the loop, because its value has been read already; an unknown name
        // breaks out of the switch and reaches Skip. There, new prefers the protected constructor
        // from Bare, if there is one, to the public one with its defaults, so a required reference
        // missing in the JSON stays null and doesn't go through Required.
        return $$"""

            public class {{name}} : C.IRecord<{{name}}>, global::System.IEquatable<{{name}}>
            {
            {{Bare(r)}}    public {{name}}({{string.Join(", ", r.Members.Select(Parameter))}})
                {
            {{Lines(r.Members, m => $"        this.{Property(r, m)} = {Stored(r, m)};")}}    }

            {{Lines(r.Members, m => $"    public {Type(m)} {Property(r, m)} {{ get; set; }}")}}
                public static {{name}}? Read(ref global::System.Text.Json.Utf8JsonReader json)
                {
                    if (!C.RecordJson.Begin(ref json))
                        return null;
                    var x = new {{name}}();
                    while (C.RecordJson.Next(ref json))
                    {
                        switch (C.RecordJson.NameLength(ref json))
                        {
            {{string.Concat(r.Members.GroupBy(static m => m.Name.Length).Select(g => ReadAlike(r, g)))}}            }
                        json.Skip();
                    }
                    return x;
                }

                public void Write(global::System.Text.Json.Utf8JsonWriter json)
                {
                    json.WriteStartObject();
            {{Lines(written, m => $"        json.WritePropertyName(\"{m.Name}\"u8); {Write(m, $"this.{Property(r, m)}")};")}}        json.WriteEndObject();
                }

                public virtual string ToJson() => C.RecordJson.Write(this, indented: true);

                public override string ToString() => new C.RecordText("{{name}}"){{Each(r, static (m, p) => $".{(m.IsSecret ? "Secret" : "Add")}(\"{p}\", {p})")}}.ToString();

                public virtual bool Equals({{name}}? other) => other != null{{Each(r, static (_, p) => $" && C.RecordValue.Same(this.{p}, other.{p})")}};

                public override bool Equals(object? other) => other is {{name}} record && Equals(record);

                public override int GetHashCode() => new C.RecordHash(){{Each(r, static (_, p) => $".Add({p})")}}.Value;
            {{string.Concat(r.Enumerations.Select(Write))}}}

            """;
    }

    /// <summary>Names of one length are few, so that a name is compared with one or two others instead of all.</summary>
    private static string ReadAlike(Record r, IGrouping<int, Field> members) => $"                case {members.Key}:\n"
        + Lines(members, m => $"                    if (C.RecordJson.Is(ref json, \"{m.Name}\"u8)) {{ x.{Property(r, m)} = {Read(m)}; continue; }}")
        + "                    break;\n";

    private static string Write(Enumeration e)
    {
        // Without numbers on the wire the members count from 1, so that 0, the default, has no
        // name: open and closed become 1 and 2, at places 0 and 1 of the emitted table.
        var values = e.Values.Select((v, i) => $"{v.Member} = {(e.IsNumeric ? v.Wire : (i + 1).ToString())}");
        string wire = e.IsNumeric ? "null" : $"[{string.Join(", ", e.Values.Select(static v => $"\"{v.Wire}\""))}]";
        return $$"""

                public enum {{e.Name}} { {{string.Join(", ", values)}} }

                private static readonly string[]? s_{{e.Name}} = {{wire}};

            """;
    }

    /// <summary>A record that needs no member is read through its public constructor.</summary>
    private static string Bare(Record r) => r.Members.All(static m => m.IsOptional)
        ? ""
        : $"    /// <summary>For the reader, which checks nothing.</summary>\n    protected {r.Name}() {{ }}\n\n";

    private static string Each(Record r, Func<Field, string, string> code) => string.Concat(r.Members.Select(m => code(m, Property(r, m))));

    private static string Lines(IEnumerable<Field> members, Func<Field, string> line) => string.Concat(members.Select(m => line(m) + "\n"));

    private static string Property(Record r, Field m) => Names.Property(m.Name, r.Name);

    /// <summary>
    /// A required reference is nullable as well, since the reader can leave it unset; only required
    /// values go without the mark.
    /// </summary>
    private static string Type(Field m) => Names.Type(m) + (m.IsOptional || m.IsReference ? "?" : "");

    /// <summary>
    /// Each parameter has a default, so that required ones may follow optional ones and the order
    /// of r.Members can stay.
    /// </summary>
    private static string Parameter(Field m) => $"{Type(m)} {Names.Argument(m.Name)} = {(m.IsReference || m.IsOptional ? "null" : "default")}";

    private static string Stored(Record r, Field m)
    {
        string name = Names.Argument(m.Name);
        return m.IsReference && !m.IsOptional ? $"C.RecordValue.Required({name}, \"{name}\", \"{r.Name}\")" : name;
    }

    private static string Read(Field m)
    {
        // A function to be handed on. For an enumeration it has to be a lambda, since
        // C.RecordJson.Enumeration needs the table of wire names as well, and its result a cast.
        string one = m.IsEnumeration
            ? $"static (ref global::System.Text.Json.Utf8JsonReader json) => ({m.Type})C.RecordJson.Enumeration(ref json, s_{m.Type})"
            : Reader(m.Type);
        // Lists come first, so an optional list goes the same way as a required one.
        if (m.IsList)
            return $"C.RecordJson.List(ref json, {one})";
        // A reference can be null by itself; only values need the wrapper. An optional long gives
        // C.RecordJson.Optional(ref json, C.RecordJson.Long), a required one C.RecordJson.Long(ref
        // json).
        if (m.IsOptional && !m.IsReference)
            return $"C.RecordJson.Optional(ref json, {one})";
        return m.IsEnumeration ? $"({m.Type})C.RecordJson.Enumeration(ref json, s_{m.Type})" : $"{one}(ref json)";
    }

    private static string Write(Field m, string value)
    {
        // A pattern whose {0} becomes the property, or x within a list. The cast to int? serves
        // required and optional enumerations alike.
        string one = m.IsEnumeration ? $"C.RecordJson.Write(json, (int?){{0}}, s_{m.Type})" : "C.RecordJson.Write(json, {0})";
        return m.IsList ? $"C.RecordJson.Write(json, {value}, static (json, x) => {string.Format(one, "x")})" : string.Format(one, value);
    }
}
