using Microsoft.CodeAnalysis;

namespace Engine.Analyzer;

/// <summary>Which types can hold a destroyed object, and whether the compiler then sees it as null.</summary>
internal static class Kinds
{
    /// <summary>A class whose <c>==</c> knows the dead.</summary>
    public static bool IsEngineClass(this ITypeSymbol? type) => type switch
    {
        ITypeParameterSymbol parameter => parameter.ConstraintTypes.Any(IsEngineClass),
        _ => type.Is("EngineObject"),
    };

    /// <summary>An interface of components, or a type parameter that may stand for one: here <c>==</c> misses the dead.</summary>
    public static bool HidesEngineClass(this ITypeSymbol? type) => type switch
    {
        ITypeParameterSymbol p => !p.HasValueTypeConstraint && !p.IsEngineClass()
            && p.ConstraintTypes.All(c => c.HidesEngineClass() || c.SpecialType == SpecialType.System_Object),
        INamedTypeSymbol { TypeKind: TypeKind.Interface } i => IsComponentInterface(i) || i.AllInterfaces.Any(IsComponentInterface),
        _ => false,
    };

    /// <summary>Whether the type is a class of the engine or derives from it.</summary>
    public static bool Is(this ITypeSymbol? type, string engineClass)
    {
        for (; type != null; type = type.BaseType)
        {
            if (type.Name == engineClass && IsOfEngine(type))
                return true;
        }
        return false;
    }

    public static bool Has(this ISymbol symbol, string attribute)
        => symbol.GetAttributes().Any(a => a.AttributeClass is { } kind && kind.Name == attribute && IsOfEngine(kind));

    private static bool IsComponentInterface(INamedTypeSymbol type) => type.Name == "IComponent" && IsOfEngine(type);

    private static bool IsOfEngine(ITypeSymbol type) => type.ContainingNamespace is { Name: "Engine", ContainingNamespace.IsGlobalNamespace: true };
}
