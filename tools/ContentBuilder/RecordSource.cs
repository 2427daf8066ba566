using System.Text;
using System.Xml.Linq;
using Corvane.ZEP.Checks;

namespace Engine.ContentBuilder;

/// <summary>Tells mistakes of records where their authors made them, also those of the assets that the build makes of records.</summary>
/// <param name="root">The folder "content".</param>
internal sealed class RecordSource(string root)
{
    private readonly Dictionary<string, RecordLayout?> m_layouts = [];

    public ContentProblem At(RecordProblem problem)
    {
        var (line, column) = problem.Line > 0 ? (problem.Line, problem.Column) : Find(problem.File, problem.Place);
        string text = problem.Misspelt == null ? problem.Text : MarkupReader.Unknown(problem.Text, problem.Misspelt, problem.Known);
        if (problem.Table != null && text == problem.Text)
            text += $"; ./dev tables {problem.Table} has all";
        return new(Shown(problem.File), line, column, text) { IsDoubt = problem.IsDoubt };
    }

    /// <summary>The text of an asset in which everything marked by <see cref="PlacedMarkup.From{T}"/> stands where its author wrote it.</summary>
    public MarkupFile Place(string file, XElement asset)
        => MarkupFile.Parse(Shown(file), Encoding.UTF8.GetBytes(new PlacedMarkup(place => Find(file, place)).Write(asset)));

    private static string Shown(string file) => "content/" + file;

    /// <summary>Whether its author has written a member, and not left it out.</summary>
    public bool Has(string file, string place) => LayoutOf(file)?.Has(place) == true;

    private (int Line, int Column) Find(string file, string place) => LayoutOf(file)?.Find(place) ?? (1, 1);

    private RecordLayout? LayoutOf(string file)
    {
        if (!m_layouts.TryGetValue(file, out var layout))
        {
            string path = Path.Combine(root, file);
            m_layouts[file] = layout = File.Exists(path) ? new(File.ReadAllBytes(path)) : null;
        }
        return layout;
    }
}

/// <summary>Writes XML with line feeds and blanks before each part, until it stands at its place.</summary>
internal sealed class PlacedMarkup(Func<string, (int Line, int Column)> find)
{
    private readonly StringBuilder m_text = new();
    private int m_line = 1, m_lineStart;

    /// <summary>Remembers which member of a record a part of an asset was made of.</summary>
    public static T From<T>(string place, T part) where T : XObject
    {
        part.AddAnnotation(place);
        return part;
    }

    public string Write(XElement element)
    {
        // A place is that of the name, which follows a bracket.
        GoTo(element, 1);
        m_text.Append('<').Append(element.Name.LocalName);
        foreach (var attribute in element.Attributes().OrderBy(a => PlaceOf(a) is { } place ? find(place) : default))
        {
            m_text.Append(' ');
            GoTo(attribute, 0);
            m_text.Append(attribute);
        }
        m_text.Append('>');
        foreach (var child in element.Elements())
            Write(child);
        return m_text.Append("</").Append(element.Name.LocalName).Append('>').ToString();
    }

    private static string? PlaceOf(XObject part) => part.Annotation<string>();

    private void GoTo(XObject part, int before)
    {
        if (PlaceOf(part) is not { } place)
            return;
        var (line, column) = find(place);
        for (; m_line < line; m_line++)
        {
            m_text.Append('\n');
            m_lineStart = m_text.Length;
        }
        m_text.Append(' ', Math.Max(0, column - 1 - before - (m_text.Length - m_lineStart)));
    }
}
