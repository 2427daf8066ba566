using System.Text.Json;
using System.Text.Json.Serialization;

namespace Corvane.ZEP.Network;

/// <summary>The code of a price's currency on the web.</summary>
public readonly record struct Currency(string? Text)
{
    public const string DEFAULT = "EUR";

    public string Code => Text ?? "";

    public override string ToString() => Code;
}

/// <summary>Carries a currency as its code.</summary>
public sealed class JsonCurrencyConverter : JsonConverter<Currency>
{
    public override bool HandleNull => true;

    public override Currency Read(ref Utf8JsonReader reader, Type typeToConvert, JsonSerializerOptions options) => new(reader.GetString() ?? "");

    public override void Write(Utf8JsonWriter writer, Currency value, JsonSerializerOptions options) => writer.WriteStringValue(value.Code);
}
