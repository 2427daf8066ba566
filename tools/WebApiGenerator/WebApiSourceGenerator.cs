using System.Collections.Immutable;
using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.Text;

namespace WebApiGenerator;

/// <summary>Turns the schema files (*.api) into the endpoint classes and records of the web API.</summary>
[Generator]
public sealed class WebApiSourceGenerator : IIncrementalGenerator
{
    private static readonly DiagnosticDescriptor s_mistake = new("API001", "Mistake in a web-API schema", "{0}", "WebApi", DiagnosticSeverity.Error, true);

    public void Initialize(IncrementalGeneratorInitializationContext context)
    {
        var files = context.AdditionalTextsProvider
            .Where(static f => f.Path.EndsWith(".api", StringComparison.Ordinal))
            .Select(static (f, stop) => (f.Path, Text: f.GetText(stop)?.ToString() ?? ""))
            .Collect();
        context.RegisterSourceOutput(files, static (output, all) => Generate(output, all));
    }

    private static void Generate(SourceProductionContext output, ImmutableArray<(string Path, string Text)> files)
    {
        var schema = Schema.Read(files.OrderBy(static f => f.Path, StringComparer.Ordinal));
        foreach (var mistake in schema.Mistakes)
        {
            var place = new LinePosition(mistake.Line - 1, 0);
            output.ReportDiagnostic(Diagnostic.Create(s_mistake, Location.Create(mistake.File, default, new(place, place)), mistake.Text));
        }
        if (schema.Mistakes.Count > 0)
            return;
        foreach (var api in schema.Apis)
            output.AddSource($"{api.Name}Api.g.cs", ApiCode.Write(api));
        foreach (var file in schema.Records.GroupBy(static r => Path.GetFileNameWithoutExtension(r.File)))
            output.AddSource($"{file.Key}.records.g.cs", RecordCode.Write(file));
    }
}
