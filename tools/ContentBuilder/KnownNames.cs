using System.Xml.Linq;

namespace Engine.ContentBuilder;

/// <summary>Finds names that nobody reads, in files without a class that would know its members, and tells which are meant.</summary>
public static class KnownNames
{
    /// <summary>The message with a proposal: the name that is nearly the same, or all when they are few.</summary>
    public static string Propose(string message, string name, IEnumerable<string> known) => MarkupReader.Unknown(message, name, known);

    /// <summary>The first attribute that isn't one of those; null when all are.</summary>
    internal static ContentProblem? Find(XElement e, params string[] known)
        => e.Attributes().FirstOrDefault(a => !known.Contains(a.Name.LocalName)) is { } wrong
            ? ContentProblem.At(wrong, MarkupReader.Unknown($"{e.Name} has no {wrong.Name}", wrong.Name.LocalName, known)) : null;
}
