/*
 * Helps the generator to write type names and to ask about symbols. Copying uses Is and Has to
 * choose how a value is copied; both compare names, so no symbol of the engine has to be looked up
 * first.
 */
using System.Text;
using Microsoft.CodeAnalysis;

namespace Engine.Generator;

internal static class Names
{
    private static readonly SymbolDisplayFormat s_type = SymbolDisplayFormat.FullyQualifiedFormat.WithMiscellaneousOptions(
        SymbolDisplayMiscellaneousOptions.EscapeKeywordIdentifiers | SymbolDisplayMiscellaneousOptions.UseSpecialTypes);

    /// <summary>The type as generated code writes it.</summary>
    public static string Full(this ITypeSymbol type) => type.ToDisplayString(s_type);

    /// <summary>"fadeDuration" for m_fadeDuration and FadeDuration, "url" for URL.</summary>
    public static string Authored(string name)
    {
        if (name.StartsWith("m_", System.StringComparison.Ordinal))
            name = name.Substring(2);
        var text = new StringBuilder(name);
        for (int i = 0; i < name.Length && char.IsUpper(name[i]); i++)
        {
            // The last capital before a small letter begins the next word and stays: URLPath
            // becomes urlPath. The first letter is lowered in any case.
            if (i > 0 && i + 1 < name.Length && char.IsLower(name[i + 1]))
                break;
            text[i] = char.ToLowerInvariant(name[i]);
        }
        return text.ToString();
    }

    /// <summary>
    /// Takes the full class name, such as "AuthoredAttribute", and sees only attributes on the
    /// symbol itself, not inherited ones.
    /// </summary>
    public static bool Has(this ISymbol symbol, string attribute)
    {
        foreach (var data in symbol.GetAttributes())
        {
            if (data.AttributeClass is { } kind && kind.Name == attribute && kind.ContainingNamespace?.Name == "Engine")
                return true;
        }
        return false;
    }

    /// <summary>Whether the type is a class of the engine or derives from it.</summary>
    public static bool Is(this ITypeSymbol? type, string engineClass)
    {
        // Starts with the type itself and follows base classes only, not interfaces; null gives
        // false.
        for (; type != null; type = type.BaseType)
        {
            if (type.Name == engineClass && type.ContainingNamespace is { Name: "Engine", ContainingNamespace.IsGlobalNamespace: true })
                return true;
        }
        return false;
    }
}
