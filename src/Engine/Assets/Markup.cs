using System.Diagnostics.CodeAnalysis;
using System.Text.RegularExpressions;
using System.Xml;
using System.Xml.Linq;

namespace Engine;

/// <summary>An authored XML file, whose elements know their places for messages.</summary>
internal sealed partial class MarkupFile
{
    private MarkupFile(string name, XElement root)
    {
        Name = name;
        Root = root;
    }

    internal string Name { get; }
    internal XElement Root { get; }

    /// <summary>Of a file that the build has made: where in its source each line comes from.</summary>
    internal IReadOnlyList<(int Line, int Column)>? Origins { get; set; }

    /// <summary>The names that a template's user may or must set, and whether they have a default.</summary>
    [field: MaybeNull]
    internal IReadOnlyDictionary<string, bool> Parameters => field ??= FindParameters();

    /// <summary>In a template, the elements that are objects.</summary>
    [field: MaybeNull]
    internal IReadOnlyList<XElement> ObjectElements => field ??= [.. Root.Elements().Where(e => !IsPart(e))];

    /// <summary>In a template, its clips.</summary>
    [field: MaybeNull]
    internal IReadOnlyList<XElement> PartElements => field ??= [.. Root.Elements().Where(IsPart)];

    /// <summary>The assets made of <see cref="PartElements"/>, shared by all uses of the file.</summary>
    internal List<Asset>? Parts { get; set; }

    /// <summary>"{text}", or "{text=default}".</summary>
    [GeneratedRegex(@"\{([A-Za-z]\w*)(=([^{}]*))?\}")]
    internal static partial Regex Parameter();

    /// <summary>Reads what an author wrote, or what the build made of it. Any thread may call it.</summary>
    internal static MarkupFile Parse(string name, byte[] file)
    {
        try
        {
            var document = PackedMarkup.Is(file) ? new XDocument(PackedMarkup.Read(file)) : ParseText(file);
            var parsed = new MarkupFile(name, document.Root!);
            document.AddAnnotation(parsed);
            return parsed;
        }
        catch (XmlException e)
        {
            throw new ContentException(ContentProblem.At(name, e));
        }
    }

    private static XDocument ParseText(byte[] file)
    {
        using var reader = XmlReader.Create(new MemoryStream(file), new() { DtdProcessing = DtdProcessing.Prohibit, IgnoreComments = true });
        return XDocument.Load(reader, LoadOptions.SetLineInfo);
    }

    private static bool IsPart(XElement e) => AssetKind.Find(e.Name.LocalName) is { HasParts: true };

    private Dictionary<string, bool> FindParameters()
    {
        var found = new Dictionary<string, bool>();
        foreach (var attribute in Root.DescendantsAndSelf().Attributes())
        {
            foreach (Match match in Parameter().Matches(attribute.Value))
                found[match.Groups[1].Value] = match.Groups[2].Success || found.GetValueOrDefault(match.Groups[1].Value);
        }
        return found;
    }
}

/// <summary>Something wrong in authored content, with its place.</summary>
public sealed record ContentProblem(string File, int Line, int Column, string Message)
{
    /// <summary>May be meant as it stands, so that it stops nothing.</summary>
    public bool IsDoubt { get; init; }

    /// <summary>A file and a name that nothing in it bears. Whoever has renamed an object hears of it once, however many places miss it.</summary>
    internal (string File, string Name)? Missing { get; init; }

    internal static ContentProblem At(XObject at, string message)
    {
        var place = (IXmlLineInfo)at;
        var file = at.Document?.Annotation<MarkupFile>();
        var (line, column) = file?.Origins?[place.LineNumber - 1] ?? (place.LineNumber, place.LinePosition);
        return new(file?.Name ?? "", line, column, message);
    }

    internal static ContentProblem At(string file, XmlException e)
    {
        // The message repeats the place at its end.
        int place = e.Message.LastIndexOf(" Line ", StringComparison.Ordinal);
        return new(file, e.LineNumber, e.LinePosition, e.Message.Contains("EntityName", StringComparison.Ordinal) ? "An & is written as &amp;" : place > 0 ? e.Message[..place] : e.Message);
    }

    /// <summary>As compilers write it, so that editors find the place. Built content no longer knows its places.</summary>
    public override string ToString() => Line == 0 ? $"{File}: {Message}" : $"{File}({Line},{Column}): {Message}";
}

/// <summary>Content that can't be read at all.</summary>
public sealed class ContentException(ContentProblem problem) : Exception(problem.ToString())
{
    public ContentProblem Problem { get; } = problem;
}
