/*
 * Silences warnings about members that look unused, unset or never assigned when they carry
 * AuthoredAttribute or CallableAttribute of the engine. Roslyn hands over the diagnostics whose
 * ids s_all names; ReportSuppressions finds the places each one speaks of, and IsAuthored looks up
 * the symbol declared there.
 */
using System.Collections.Immutable;
using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.Diagnostics;

namespace Engine.Analyzer;

/// <summary>Templates set, read and call authored members, so the compiler must not miss that in the code.</summary>
[DiagnosticAnalyzer(Microsoft.CodeAnalysis.LanguageNames.CSharp)]
public sealed class AuthoredSuppressor : DiagnosticSuppressor
{
    /// <summary>
    /// The number comes from the position, so CS0067 gets ENGS01 and IDE0052 gets ENGS07. Add new
    /// ids at the end, or those after them change their names.
    /// </summary>
    private static readonly ImmutableArray<SuppressionDescriptor> s_all =
    [
        .. new[] { "CS0067", "CS0169", "CS0649", "CS8618", "IDE0044", "IDE0051", "IDE0052" }
            .Select((id, i) => new SuppressionDescriptor($"ENGS{i + 1:00}", id, "Templates fill and use authored members.")),
    ];

    public override ImmutableArray<SuppressionDescriptor> SupportedSuppressions => s_all;

    public override void ReportSuppressions(SuppressionAnalysisContext context)
    {
        foreach (var diagnostic in context.ReportedDiagnostics)
        {
            // A constructor that leaves a member empty is the place; the member itself stands beside it.
            var places = diagnostic.AdditionalLocations.Count > 0 ? diagnostic.AdditionalLocations : [diagnostic.Location];
            // One authored place is enough. First finds a descriptor because only ids listed in
            // s_all are reported to this suppressor.
            if (places.Any(place => IsAuthored(context, place)))
                context.ReportSuppression(Suppression.Create(s_all.First(s => s.SuppressedDiagnosticId == diagnostic.Id), diagnostic));
        }
    }

    private static bool IsAuthored(SuppressionAnalysisContext context, Location place)
    {
        // A location outside of source code has no tree, and so no declaration to look at.
        if (place.SourceTree is not { } tree)
            return false;
        var node = tree.GetRoot(context.CancellationToken).FindNode(place.SourceSpan);
        // Null when the node declares nothing, in which case the warning stays.
        var symbol = context.GetSemanticModel(tree).GetDeclaredSymbol(node, context.CancellationToken);
        return symbol != null && (symbol.Has("AuthoredAttribute") || symbol.Has("CallableAttribute"));
    }
}
