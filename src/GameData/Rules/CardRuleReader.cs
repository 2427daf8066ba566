using System.Text.Json;
using com.corvane.zep.data;

namespace Corvane.ZEP.Rules;

/// <summary>Reads the rules file of a card: a list of lines.</summary>
public static class CardRuleReader
{
    /// <exception cref="RecordException">Names the first line, counted from 1, that says something unknown.</exception>
    public static List<CardRule> Read(ReadOnlyMemory<byte> utf8)
    {
        try
        {
            using var document = JsonDocument.Parse(utf8);
            if (document.RootElement.ValueKind != JsonValueKind.Array)
                throw new RecordException("a rules file is a list of rules");
            return [.. document.RootElement.EnumerateArray().Select(ReadLine)];
        }
        catch (JsonException e)
        {
            throw new RecordException($"line {e.LineNumber + 1}: not JSON: {e.Message}", e);
        }
    }

    private static CardRule ReadLine(JsonElement line, int index)
    {
        try
        {
            if (line.ValueKind != JsonValueKind.Object)
                throw new RecordException("a rule is an object");
            foreach (var part in line.EnumerateObject())
            {
                if (part.Name is not ("When" or "If" or "On" or "Do" or "Value" or "Until"))
                    throw new RecordException($"a rule has no part {part.Name}");
            }
            bool asksCoin = line.TryGetProperty("If", out var condition) && condition.ValueKind == JsonValueKind.String;
            return new()
            {
                When = Named<RuleMoment>(line, "When"),
                Coin = asksCoin ? Named<CoinResult>(line, "If") : CoinResult.Any,
                If = asksCoin ? [] : Filters(line, "If"),
                On = Filters(line, "On"),
                Do = line.TryGetProperty("Do", out _) ? Named<RuleEffect>(line, "Do") : throw new RecordException("a rule must say what it does"),
                Value = line.TryGetProperty("Value", out var value) ? Value(value) : null,
                Until = Named<RuleEnd>(line, "Until"),
            };
        }
        catch (RecordException e)
        {
            throw new RecordException($"rule {index + 1}: {e.Message}", e);
        }
    }

    private static T Named<T>(JsonElement line, string part) where T : struct, Enum
    {
        if (!line.TryGetProperty(part, out var name))
            return default;
        // Numbers would parse too, but only names are the form.
        if (name.ValueKind == JsonValueKind.String && Enum.TryParse(name.GetString(), out T value) && value.ToString() == name.GetString())
            return value;
        throw new RecordException($"{part} can't be {name}");
    }

    private static List<object> Filters(JsonElement line, string part)
    {
        if (!line.TryGetProperty(part, out var filters))
            return [];
        return filters.ValueKind == JsonValueKind.Array ? [.. filters.EnumerateArray().Select(Filter)] : throw new RecordException($"{part} is a list of filters");
    }

    /// <summary>A filter that is used as it comes is written as its bare name.</summary>
    private static object Filter(JsonElement filter)
    {
        object? record = filter.ValueKind == JsonValueKind.String ? RecordJson.Make(filter.GetString()!) : RecordJson.Read<object>(filter.GetRawText());
        return record is TargetFilterData or CardsFilter ? record : throw new RecordException($"{filter} is no filter");
    }

    private static object Value(JsonElement value)
    {
        if (value.ValueKind == JsonValueKind.Number && value.TryGetInt32(out int number))
            return new ConstIntegerValue(number);
        if (value.ValueKind == JsonValueKind.Object && value.TryGetProperty("Effect", out var effect))
            return effect.ValueKind == JsonValueKind.Number && effect.TryGetInt32(out int n) ? new EffectReference(n) : throw new RecordException($"{effect} is no effect of the card");
        return RecordJson.Read<object>(value.GetRawText());
    }
}
