/*
 * Holds pictures to the sizes that project.xml sets for their paths. Read has to take in all Size
 * elements first; Check then measures a picture against the first rule that fits its path, and
 * ReportUnused comes last, to tell of rules that no picture has met. Both collections are changed
 * without a lock, so calls mustn't overlap. Measure and HasShapes need no rules and work on the
 * bytes of any drawing.
 */
using System.Globalization;
using System.Text;
using System.Text.RegularExpressions;
using System.Xml;
using System.Xml.Linq;

namespace Engine.ContentBuilder;

/// <summary>How large the pictures of a folder are, by which the game lays them out: an export at double size would stand beside its place.</summary>
internal sealed partial class PictureSizes(Action<ContentProblem> report)
{
    /// <summary>
    /// In the order of reading, which decides when several rules fit one picture.
    /// </summary>
    private readonly List<(Regex Pictures, float Width, float Height)> m_sizes = [];
    /// <summary>
    /// Keyed by the very Regex object that m_sizes holds; Check takes a rule out at its first
    /// picture.
    /// </summary>
    private readonly Dictionary<Regex, XAttribute> m_unused = [];

    /// <param name="size">Of project.xml: "pictures", where * stands for anything but a folder, and "size".</param>
    public void Read(XElement size)
    {
        float[] numbers = [.. (size.Attribute("size")?.Value ?? "").Split(' ').Select(Number)];
        if (size.Attribute("pictures") is { } pictures && numbers.Length == 2 && !numbers.Any(float.IsNaN))
        {
            var names = new Regex($"^content/{Regex.Escape(pictures.Value).Replace("\\*", "[^/]*")}\\.svg$", RegexOptions.CultureInvariant);
            m_sizes.Add((names, numbers[0], numbers[1]));
            m_unused.Add(names, pictures);
        }
        else
            report(ContentProblem.At(size, "Size needs 'pictures', where * stands for anything, and their 'size', as \"480 380\""));
    }

    /// <summary>False when it has another size than its folder wants.</summary>
    public bool Check(SourceFile picture)
    {
        foreach (var (pictures, width, height) in m_sizes)
        {
            if (!pictures.IsMatch(picture.Shown))
                continue;
            m_unused.Remove(pictures);
            var (foundWidth, foundHeight, line) = Measure(picture.Bytes);
            if (float.IsNaN(foundWidth) || float.IsNaN(foundHeight))
                Tell(FormattableString.Invariant($"The picture says no size; write width=\"{width}\" height=\"{height}\""));
            else if (foundWidth != width || foundHeight != height)
                Tell(FormattableString.Invariant($"The picture is {foundWidth} by {foundHeight}, and those of this folder are {width} by {height}"));
            else if (!HasShapes(picture.Bytes))
                Tell("Nothing is drawn in this picture");
            // NaN equals nothing, so a picture without a size gives false. One of the right size
            // without shapes is reported, but still gives true.
            return foundWidth == width && foundHeight == height;

            void Tell(string text) => report(new(picture.Shown, line, 1, text));
        }
        return true;
    }

    public void ReportUnused()
    {
        foreach (var pictures in m_unused.Values)
            report(ContentProblem.At(pictures, $"There is no picture {pictures.Value}"));
    }

    /// <summary>As a drawing says it; not a number where it says nothing.</summary>
    public static (float Width, float Height, int Line) Measure(byte[] svg)
    {
        try
        {
            using var reader = XmlReader.Create(new MemoryStream(svg), new() { DtdProcessing = DtdProcessing.Ignore });
            reader.MoveToContent();
            float[] box = [.. (reader.GetAttribute("viewBox") ?? "").Split([' ', ','], StringSplitOptions.RemoveEmptyEntries).Select(Number)];
            float width = Number(reader.GetAttribute("width")), height = Number(reader.GetAttribute("height"));
            // Each side falls back on the viewBox by itself: width="480" without a height, in a
            // viewBox of "0 0 480 380", is 480 by 380.
            return (float.IsNaN(width) && box.Length == 4 ? box[2] : width, float.IsNaN(height) && box.Length == 4 ? box[3] : height, ((IXmlLineInfo)reader).LineNumber);
        }
        catch (XmlException e)
        {
            // Zero rather than NaN, so Check doesn't speak of a missing size. The line is at least
            // 1, as an exception without a place has 0.
            return (0, 0, Math.Max(e.LineNumber, 1));
        }
    }

    /// <summary>
    /// Searches the text without parsing it. The \b keeps &lt;linearGradient&gt; from passing for a
    /// &lt;line&gt;.
    /// </summary>
    public static bool HasShapes(byte[] svg) => Shape().IsMatch(Encoding.UTF8.GetString(svg));

    // Texts and photographs are refused elsewhere.
    [GeneratedRegex(@"<(\w+:)?(path|rect|circle|ellipse|line|polyline|polygon|use|text|image)\b")]
    private static partial Regex Shape();

    /// <summary>
    /// "480px" is 480; null, an empty text and "50%" are NaN.
    /// </summary>
    private static float Number(string? text)
        => float.TryParse(text?.Replace("px", ""), NumberStyles.Float, CultureInfo.InvariantCulture, out float number) ? number : float.NaN;
}
