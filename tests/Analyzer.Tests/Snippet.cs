/*
 * Compiles a text in memory, runs the generator and then the analyzers over the result, and
 * returns the findings as one sorted string that tests can compare. Nothing is written to disk or
 * executed.
 */
using System.Collections.Immutable;
using Engine.Analyzer;
using Engine.Generator;
using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.CSharp;
using Microsoft.CodeAnalysis.Diagnostics;

namespace Analyzer.Tests;

/// <summary>Compiles a piece of game code as the projects do: with the generator, the rules and the suppressor.</summary>
internal static class Snippet
{
    private const string USINGS = "using System; using System.Collections; using System.Collections.Generic; using Engine;\n";

    /// <summary>
    /// References the assemblies the test process itself was started with, so the snippets see the
    /// same platform and engine.
    /// </summary>
    private static readonly ImmutableArray<MetadataReference> s_references =
    [
        .. ((string)AppContext.GetData("TRUSTED_PLATFORM_ASSEMBLIES")!).Split(Path.PathSeparator).Select(f => MetadataReference.CreateFromFile(f)),
    ];

    /// <summary>What is reported, errors and warnings, as "ENG001 3": the rule and the line of the snippet.</summary>
    public static async Task<string> Check(string code)
    {
        var parse = new CSharpParseOptions(LanguageVersion.Latest);
        var options = new CSharpCompilationOptions(OutputKind.DynamicallyLinkedLibrary, nullableContextOptions: NullableContextOptions.Enable)
            .WithSpecificDiagnosticOptions(new Dictionary<string, ReportDiagnostic> { ["CS1701"] = ReportDiagnostic.Suppress });
        var compilation = CSharpCompilation.Create("Snippet", [CSharpSyntaxTree.ParseText(USINGS + code, parse, "Snippet.cs")], s_references, options);
        // The generator gets the same parse options, because a compilation refuses syntax trees of
        // different language versions.
        CSharpGeneratorDriver.Create([new RecordGenerator().AsSourceGenerator()], parseOptions: parse)
            .RunGeneratorsAndUpdateCompilation(compilation, out var generated, out var problems);
        var checkedCode = generated.WithAnalyzers([new EngineAnalyzer(), new AuthoredSuppressor()]);
        // The generator's own problems are not part of the compilation's diagnostics and are added
        // by hand.
        var all = problems.AddRange(await checkedCode.GetAllDiagnosticsAsync());
        // Two findings of one rule on one line appear once. The order is by text, so it does not
        // depend on when an analyzer finishes.
        return string.Join(", ", all.Where(d => d.Severity >= DiagnosticSeverity.Warning && !d.IsSuppressed)
            .Select(d => $"{d.Id} {d.Location.GetLineSpan().StartLinePosition.Line}").Distinct().Order(StringComparer.Ordinal));
    }
}
