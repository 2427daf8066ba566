/*
 * Writes the C# expression by which generated code copies an authored value. Choose sorts a type
 * into a Way by its symbol alone, and Copied turns that into text, calling itself for the items of
 * nested collections. The map argument is the name that the copying object has in the generated
 * code.
 */
using Microsoft.CodeAnalysis;

namespace Engine.Generator;

/// <summary>Writes how an authored value gets into a copy: shared, rebound to the copied tree, or cloned.</summary>
internal static class Copying
{
    private enum Way
    {
        Share,
        Rebind,
        Clone,
        Each,
    }

    /// <summary>
    /// A collection is always made anew, even when its items are shared. List&lt;int&gt; gives
    /// map.Of(value), while List&lt;List&lt;int&gt;&gt; gives map.Each(value, static (v, m) =&gt;
    /// m.Of(v)).
    /// </summary>
    public static string Copied(string value, ITypeSymbol type, string map) => Choose(type, out var item) switch
    {
        Way.Share => value,
        Way.Rebind => $"{map}.Of({value})",
        Way.Clone => $"{map}.Clone({value})",
        _ => Choose(item!, out _) is Way.Share or Way.Rebind
            ? $"{map}.Of({value})"
            : $"{map}.Each({value}, static (v, m) => {Copied("v", item!, "m")})",
    };

    /// <summary>
    /// Sets item only for Each. Collections are tested first, or a List would end as a plain class
    /// to clone; for a Dictionary only the value type decides.
    /// </summary>
    private static Way Choose(ITypeSymbol type, out ITypeSymbol? item)
    {
        item = null;
        switch (type)
        {
            case IArrayTypeSymbol { Rank: 1 } array:
                item = array.ElementType;
                return Way.Each;
            case INamedTypeSymbol { Arity: 1, Name: "List" } list:
                item = list.TypeArguments[0];
                return Way.Each;
            case INamedTypeSymbol { Arity: 2, Name: "Dictionary" } map:
                item = map.TypeArguments[1];
                return Way.Each;
        }
        // Special types such as int and string are shared, but object isn't, since it can hold
        // anything.
        if (type.Is("Asset") || type.TypeKind is TypeKind.Enum or TypeKind.Delegate || type.SpecialType is not (SpecialType.None or SpecialType.System_Object))
            return Way.Share;
        if (type.Is("EngineObject"))
            return Way.Rebind;
        // Classes without authored members can only be shared, but a class derived from them may have some.
        if (type.TypeKind is TypeKind.Class or TypeKind.Struct && (type.IsSealed || type.IsValueType) && !HasAuthored(type))
            return Way.Share;
        return Way.Clone;
    }

    private static bool HasAuthored(ITypeSymbol type)
    {
        // GetMembers gives only what a type declares itself, so the base types are walked too.
        for (ITypeSymbol? at = type; at != null; at = at.BaseType)
        {
            foreach (var member in at.GetMembers())
            {
                if (member.Has("AuthoredAttribute"))
                    return true;
            }
        }
        return false;
    }
}
