using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.CSharp;
using Microsoft.CodeAnalysis.CSharp.Syntax;

namespace Game.Tests;

/// <summary>Which file of the client uses which other one, as the compiler sees it. Files are named from the client's folder on.</summary>
internal static class Arrows
{
    private const string IMPLICIT_USINGS = """
        global using System; global using System.Collections.Generic; global using System.IO; global using System.Linq;
        global using System.Net.Http; global using System.Threading; global using System.Threading.Tasks; global using Engine;
        """;

    /// <summary>Each with one of the names that it is drawn for.</summary>
    public static Dictionary<(string From, string To), string> Find()
    {
        string root = Repository.Path("src/Game") + "/";
        var trees = Directory.EnumerateFiles(root, "*.cs", SearchOption.AllDirectories).Append("").AsParallel()
            .Select(file => CSharpSyntaxTree.ParseText(file.Length == 0 ? IMPLICIT_USINGS : File.ReadAllText(file), path: file.Replace(root, "")))
            .OrderBy(t => t.FilePath, StringComparer.Ordinal).ToList();
        string[] system = ((string)AppContext.GetData("TRUSTED_PLATFORM_ASSEMBLIES")!).Split(Path.PathSeparator);
        var references = system.Where(f => Path.GetFileName(f) is not ("Game.dll" or "Game.Tests.dll")).Select(f => MetadataReference.CreateFromFile(f));
        var compilation = CSharpCompilation.Create("Game", trees, references, new(OutputKind.DynamicallyLinkedLibrary, allowUnsafe: true));
        var arrows = new Dictionary<(string, string), string>();
        foreach (var found in trees.AsParallel().Select(t => FromFile(t, compilation.GetSemanticModel(t)).ToList()))
        {
            foreach (var (from, to, name) in found)
                arrows.TryAdd((from, to), name);
        }
        return arrows;
    }

    private static IEnumerable<(string From, string To, string Name)> FromFile(SyntaxTree tree, SemanticModel model)
    {
        string from = tree.FilePath;
        // Where one can go from a state is no need: all lead back to the menu.
        foreach (var name in tree.GetRoot().DescendantNodes(n => n is not (UsingDirectiveSyntax or GenericNameSyntax { Identifier.Text: "Goto" or "GotoCollectionState" })).OfType<SimpleNameSyntax>())
        {
            if (Declaration(model.GetSymbolInfo(name)) is not { } symbol)
                continue;
            var files = symbol.DeclaringSyntaxReferences.Select(r => r.SyntaxTree.FilePath).Distinct().ToList();
            if (files.Count == 0 || files.Contains(from) || IsOnlyTheWayToAMember(name, symbol, model))
                continue;
            // Of a class in several files the one with its name stands for it.
            string to = files.Find(f => Path.GetFileName(f) == symbol.Name + ".cs") ?? files.Min(StringComparer.Ordinal)!;
            yield return (from, to, symbol is INamedTypeSymbol ? symbol.Name : $"{symbol.ContainingType?.Name}.{symbol.Name}");
        }
    }

    private static ISymbol? Declaration(SymbolInfo info) => (info.Symbol ?? info.CandidateSymbols.FirstOrDefault())?.OriginalDefinition switch
    {
        IMethodSymbol { ReducedFrom: { } extension } => extension.OriginalDefinition,
        IMethodSymbol { MethodKind: MethodKind.Constructor } made => made.ContainingType.OriginalDefinition,
        IMethodSymbol { AssociatedSymbol: { } member } => member,
        // Whoever declares a method for others to write needs what they wrote.
        IMethodSymbol { PartialImplementationPart: { } written } => written,
        INamedTypeSymbol or IMethodSymbol or IPropertySymbol or IFieldSymbol or IEventSymbol => (info.Symbol ?? info.CandidateSymbols[0]).OriginalDefinition,
        _ => null,
    };

    /// <summary>Of a registry that is divided among the folders, the member's file is what is used.</summary>
    private static bool IsOnlyTheWayToAMember(SimpleNameSyntax name, ISymbol symbol, SemanticModel model)
        => symbol is INamedTypeSymbol { DeclaringSyntaxReferences.Length: > 1 } && name.Parent is MemberAccessExpressionSyntax access
            && access.Expression == name && model.GetSymbolInfo(access.Name).Symbol is { DeclaringSyntaxReferences.Length: > 0 };
}
