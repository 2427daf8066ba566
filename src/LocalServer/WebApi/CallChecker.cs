/*
 * Holds web API calls against the operations of the embedded .api schemas. The constructor reads
 * the schemas once into a table by path; Find looks an operation up there, and Check then tests a
 * call against it. Check stops at the first mistake, in the order method, Accept header,
 * authentication, fields, and returns the HTTP status that goes with it. CheckFields walks schema
 * and call side by side, with Fits and IsJson judging the single values.
 */
using System.Globalization;
using System.Text.Json;
using WebApiGenerator;

namespace Corvane.ZEP.LocalServer.WebApi;

/// <summary>Finds the operation of a call in the schemas, and what is wrong with the call.</summary>
internal sealed class CallChecker
{
    /// <summary>
    /// The offset is literal text, so a time that ends in "Z" or has another offset does not fit.
    /// </summary>
    private const string DATES = "yyyy-MM-dd'T'HH:mm:ss+00:00";

    private readonly Dictionary<string, Operation> m_operations;

    public CallChecker()
    {
        var assembly = typeof(CallChecker).Assembly;
        var files = assembly.GetManifestResourceNames().Where(static n => n.EndsWith(".api", StringComparison.Ordinal)).Select(name =>
        {
            using var reader = new StreamReader(assembly.GetManifestResourceStream(name)!);
            return (name, reader.ReadToEnd());
        });
        // Two operations with the same path make ToDictionary throw, and the constructor with it.
        m_operations = Schema.Read(files).Apis.SelectMany(static a => a.Operations).ToDictionary(static o => o.Path);
    }

    public Operation? Find(string path) => m_operations.GetValueOrDefault(path);

    /// <summary>None when the call is right. Names fields, never values: they may be secrets.</summary>
    public static (int Status, string Message)? Check(Operation operation, WebCall call)
    {
        if (call.Method != (operation.IsPost ? "POST" : "GET"))
            return (405, $"{operation.Name} is no {call.Method}.");
        if (call.Headers.GetValueOrDefault("Accept") != "application/json")
            return (406, "Only JSON is served.");
        bool key = call.Headers.ContainsKey("APIKEY"), basic = call.Headers.ContainsKey("Authorization");
        // Both headers are compared at once: "key" needs APIKEY without Authorization, "basic" the
        // reverse, and any other value neither of them.
        if ((key, basic) != (operation.Authentication == "key", operation.Authentication == "basic"))
            return (401, $"{operation.Name} asks for the authentication \"{operation.Authentication}\" alone.");
        return CheckFields(operation, call.Fields) is { } mistake ? (400, mistake) : null;
    }

    /// <summary>Every field must be there, in the order of the schema; only lists and JSON may be missing.</summary>
    private static string? CheckFields(Operation operation, List<(string Name, string Value)> given)
    {
        // Index of the first given field not yet matched; it only moves forward, which is what
        // enforces the order.
        int next = 0;
        foreach (var field in operation.Fields)
        {
            // In a POST, a list or object comes as one JSON text; in a GET, a list repeats its
            // field.
            bool json = operation.IsPost && (field.IsList || field.Type == "object");
            int count = 0;
            for (; next < given.Count && given[next].Name == field.Name; next++, count++)
            {
                if (!(json ? IsJson(given[next].Value) : Fits(field, given[next].Value)))
                    return $"The value of {field.Name} is no {field.Type}.";
            }
            if (count == 0 && !field.IsList && !json || count > 1 && (json || !field.IsList))
                return $"The field {field.Name} must stand there once, as number {next + 1}.";
        }
        return next < given.Count ? $"The field {given[next].Name} is unknown or out of order." : null;
    }

    /// <summary>
    /// An empty value is decided before the type: even a string must be optional or a reference to
    /// be empty.
    /// </summary>
    private static bool Fits(Field field, string value) => value.Length == 0
        ? field.IsOptional || field.IsReference
        : field.Type switch
        {
            "long" => long.TryParse(value, NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture, out _),
            "float" => float.TryParse(value, NumberStyles.Float, CultureInfo.InvariantCulture, out _),
            "bool" => value is "true" or "false",
            "DateTime" => DateTime.TryParseExact(value, DATES, CultureInfo.InvariantCulture, DateTimeStyles.None, out _),
            _ => true,
        };

    private static bool IsJson(string value)
    {
        try
        {
            using var _ = JsonDocument.Parse(value);
            return true;
        }
        catch (JsonException)
        {
            return false;
        }
    }
}
