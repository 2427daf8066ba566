using System.Xml.Linq;

namespace Engine.ContentBuilder;

/// <summary>Finds names that nobody reads, in files without a class that would know its members.</summary>
internal static class KnownNames
{
    /// <summary>The first attribute that isn't one of those; null when all are.</summary>
    public static ContentProblem? Find(XElement e, params string[] known)
        => e.Attributes().FirstOrDefault(a => !known.Contains(a.Name.LocalName)) is { } wrong
            ? ContentProblem.At(wrong, MarkupReader.Unknown($"{e.Name} has no {wrong.Name}", wrong.Name.LocalName, known)) : null;
}
