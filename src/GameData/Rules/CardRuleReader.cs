/*
 * Turns the JSON of a rules file into CardRule objects, and a failure on the way into a
 * RecordException that tells where it happened. Read parses the whole text and hands the elements
 * in order to ReadLine, which makes one Line for each. The Line reads the parts of its rule and
 * keeps Place at the part in hand; filters and values go to the static helpers, which leave
 * records to RecordJson. Places are joined from the outside in, so [2].On[1] is the second On
 * filter of the third rule. The first failure ends the reading, and no partial list comes back.
 */
using System.Text;
using System.Text.Json;
using com.corvane.zep.data;
using Corvane.ZEP.Checks;

namespace Corvane.ZEP.Rules;

/// <summary>Reads the rules file of a card: a list of lines.</summary>
public static class CardRuleReader
{
    /// <summary>
    /// A part that Line.Read learns to read has to be listed here too, or rules using it are
    /// refused. Names are compared by exact case, so "when" is unknown.
    /// </summary>
    private static readonly string[] s_parts = ["When", "If", "On", "Do", "Value", "Until"];

    /// <exception cref="RecordException">Names the first rule, counted from 1, that says something unknown.</exception>
    public static List<CardRule> Read(ReadOnlyMemory<byte> utf8)
    {
        // JsonDocument.Parse fails on a byte order mark instead of skipping it.
        if (utf8.Span.StartsWith(Encoding.UTF8.Preamble))
            utf8 = utf8[Encoding.UTF8.Preamble.Length..];
        try
        {
            using var document = JsonDocument.Parse(utf8);
            if (document.RootElement.ValueKind != JsonValueKind.Array)
                throw new RecordException("a rules file is a list of rules");
            // The spread reads all rules before the document is disposed. A lazy sequence returned
            // from here would read from a disposed document.
            return [.. document.RootElement.EnumerateArray().Select(ReadLine)];
        }
        catch (JsonException e)
        {
            throw RecordException.NoJson(e);
        }
    }

    private static CardRule ReadLine(JsonElement json, int index)
    {
        // Made outside the try, because the catch blocks ask it for the place where it stopped.
        var line = new Line(json);
        try
        {
            return line.Read();
        }
        catch (RecordException e)
        {
            throw new RecordException($"rule {index + 1}: {e.Reason}", e) { Place = $"[{index}]{line.Place}{e.Place}", Misspelt = e.Misspelt, Known = e.Known, Table = e.Table };
        }
        catch (InvalidOperationException e)
        {
            // Only when a text is asked for does the document look whether its bytes are one.
            throw new RecordException($"rule {index + 1}: not a text: {e.Message}", e) { Place = $"[{index}]{line.Place}" };
        }
    }

    private sealed class Line(JsonElement json)
    {
        /// <summary>What is being read, for messages.</summary>
        public string Place { get; private set; } = "";

        public CardRule Read()
        {
            // Has to come first: EnumerateObject throws InvalidOperationException on other kinds,
            // which ReadLine would report as "not a text".
            if (json.ValueKind != JsonValueKind.Object)
                throw new RecordException("a rule is an object");
            foreach (var part in json.EnumerateObject().Where(p => !s_parts.Contains(p.Name)))
            {
                Place = "." + part.Name;
                throw new RecordException($"a rule has no part {part.Name}") { Misspelt = part.Name, Known = s_parts };
            }
            if (!json.TryGetProperty("Do", out _))
                throw new RecordException("a rule must say what it does");
            // "If" has two forms: a text is a coin result and leaves the filters empty, while a
            // list is read as filters and leaves Coin at Any.
            bool asksCoin = Find("If") is { ValueKind: JsonValueKind.String };
            // Initializers run in the order written, and each part goes through Find first, so
            // Place names the right part when one throws.
            return new()
            {
                When = Named<RuleMoment>("When"),
                Coin = asksCoin ? Named<CoinResult>("If") : CoinResult.Any,
                If = asksCoin ? [] : Filters("If"),
                On = Filters("On"),
                Do = Named<RuleEffect>("Do"),
                Value = Find("Value") is { } value ? Value(value) : null,
                Until = Named<RuleEnd>("Until"),
            };
        }

        private JsonElement? Find(string part)
        {
            // Set even when the part is missing. A part written as null counts as found, and the
            // readers then refuse it instead of taking it as left out.
            Place = "." + part;
            return json.TryGetProperty(part, out var found) ? found : null;
        }

        private T Named<T>(string part) where T : struct, Enum
        {
            // A missing part gives the enum's zero member.
            if (Find(part) is not { } name)
                return default;
            // Numbers would parse too, but only names are the form.
            if (name.ValueKind == JsonValueKind.String && Enum.TryParse(name.GetString(), out T value) && value.ToString() == name.GetString())
                return value;
            throw new RecordException($"{part} can't be {name}") { Misspelt = name.ToString(), Known = Enum.GetNames<T>(), Table = part switch { "When" => "moments", "Do" => "effects", "Until" => "ends", _ => null } };
        }

        private List<object> Filters(string part)
        {
            if (Find(part) is not { } filters)
                return [];
            if (filters.ValueKind != JsonValueKind.Array)
                throw new RecordException($"{part} is a list of filters");
            var read = new List<object>();
            foreach (var filter in filters.EnumerateArray())
            {
                // Before the filter is added, the count is its index from 0.
                Place = $".{part}[{read.Count}]";
                read.Add(Filter(filter));
            }
            return read;
        }
    }

    /// <summary>A filter that is used as it comes is written as its bare name.</summary>
    private static object Filter(JsonElement filter)
    {
        object? record = filter.ValueKind == JsonValueKind.String ? RecordJson.Make(filter.GetString()!) : Read(filter);
        return record is TargetFilterData or CardsFilter ? record
            : throw new RecordException($"{filter} is no filter") { Misspelt = filter.ToString(), Known = [.. RecordJson.ClassesOf<TargetFilterData>(), .. RecordJson.ClassesOf<CardsFilter>()], Table = "filters" };
    }

    private static object Value(JsonElement value)
    {
        // 2.5 and 3000000000 don't fit an int, so they fall through to the exception below.
        if (value.ValueKind == JsonValueKind.Number && value.TryGetInt32(out int number))
            return new ConstIntegerValue(number);
        // Tested before records are read, so {"Effect": 2} becomes EffectReference(2) and
        // properties beside it are not looked at.
        if (value.ValueKind == JsonValueKind.Object && value.TryGetProperty("Effect", out var effect))
            return effect.ValueKind == JsonValueKind.Number && effect.TryGetInt32(out int n) ? new EffectReference(n) : throw new RecordException($"{effect} is no effect of the card");
        if (value.ValueKind != JsonValueKind.Object)
            throw new RecordException($"Value is a number or a record, and not {value.GetRawText()}{(int.TryParse(value.ToString(), out _) ? "; write it without quotes" : "")}");
        return Read(value);
    }

    private static object Read(JsonElement record)
    {
        // The position in the exception is looked up in these same bytes, not in the whole file.
        // An exception without a position passes on unchanged to ReadLine.
        byte[] text = Encoding.UTF8.GetBytes(record.GetRawText());
        try
        {
            return RecordJson.Read<object>(text);
        }
        catch (RecordException e) when (e.At >= 0)
        {
            string place = new RecordLayout(text).PlaceAt(e.At);
            throw new RecordException(place.Length > 0 ? $"{place}: {e.Reason}" : e.Reason, e) { Place = place.Length > 0 ? "." + place : "", Misspelt = e.Misspelt, Known = e.Known };
        }
    }
}
