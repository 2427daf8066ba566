/*
 * Looks through an SVG drawing and gives back the first fault as a problem with its line and
 * column. The public Find for a plan picks the bytes to look at and runs two checks: Find by name
 * walks the XML once for refused elements, units, colours and references, and FindScaled then
 * compares the picture's proportions with its viewBox. The second runs just when the first has
 * found nothing, so it gets XML that could be read to its end.
 */
using System.Globalization;
using System.Text.RegularExpressions;
using System.Xml;

namespace Engine.ContentBuilder;

/// <summary>Finds what a drawing has and would be left out, or look different elsewhere.</summary>
internal static partial class PictureFaults
{
    /// <summary>
    /// By an element's name without its prefix; the reason ends the message.
    /// </summary>
    private static readonly Dictionary<string, string> s_refused = new()
    {
        ["text"] = "its font may not be there; turn it into a path",
        ["filter"] = "pictures are cut-outs, without blur; draw the shade as a path",
        ["image"] = "only what is drawn as paths stays sharp",
    };

    /// <summary>The first fault; null when there is none, or when the build itself has made the drawing.</summary>
    public static ContentProblem? Find(PicturePlan picture)
    {
        if (picture is not { IsSvg: true, IsPart: false } || !picture.Shown.EndsWith(".svg", StringComparison.Ordinal))
            return null;
        byte[] drawn = picture.Drawn ?? picture.File;
        return Find(picture.Shown, drawn) ?? FindScaled(picture.Shown, drawn);
    }

    /// <summary>A drawing that is cut off or leaves a part of its picture empty, since one of its sizes has been changed.</summary>
    private static ContentProblem? FindScaled(string name, byte[] svg)
    {
        const float SAME = 0.02f;
        var root = MarkupFile.Parse(name, svg).Root;
        string? width = root.Attribute("width")?.Value, height = root.Attribute("height")?.Value;
        if (root.Attribute("viewBox") is not { } box || box.Value.Split([' ', ','], StringSplitOptions.RemoveEmptyEntries) is not [_, _, var right, var down])
            return null;
        // Compares proportions, not sizes. With a viewBox of 480 by 380, a picture of 960 by 760
        // gives 1 and passes, while 960 by 380 gives 2 and is told. A side that is missing or no
        // plain number is NaN, for which the comparison is false, so nothing is told.
        return Math.Abs(Read(width) * Read(down) / (Read(height) * Read(right)) - 1) > SAME
            ? ContentProblem.At(box, $"The viewBox shows {right} by {down}, and the picture is {width} by {height}") : null;

        static float Read(string? size) => float.TryParse(size, CultureInfo.InvariantCulture, out float number) ? number : float.NaN;
    }

    /// <summary>
    /// Ids and their uses are gathered on the way and compared after the last element, since a
    /// drawing may use a gradient before the line that defines it.
    /// </summary>
    public static ContentProblem? Find(string name, byte[] svg)
    {
        var ids = new HashSet<string>();
        var used = new List<(string Id, int Line, int Column)>();
        try
        {
            // A DOCTYPE, which drawings may begin with, would throw by default; here it is
            // skipped.
            using var reader = XmlReader.Create(new MemoryStream(svg), new() { DtdProcessing = DtdProcessing.Ignore });
            var place = (IXmlLineInfo)reader;
            while (reader.Read())
            {
                if (reader.NodeType != XmlNodeType.Element)
                    continue;
                if (s_refused.TryGetValue(reader.LocalName, out string? reason))
                    return new(name, place.LineNumber, place.LinePosition, $"A picture can't have <{reader.LocalName}>: {reason}");
                // Asked before the reader moves to the attributes, where Depth is one more than at
                // their element.
                bool isRoot = reader.Depth == 0;
                while (reader.MoveToNextAttribute())
                {
                    // The "or" joins the two names alone, so isRoot and the unit count for both.
                    // Shapes inside may have units, and "480px" passes.
                    if (isRoot && reader.Name is "width" or "height" && Unit().IsMatch(reader.Value))
                    {
                        return new(name, place.LineNumber, place.LinePosition, $"The picture's {reader.Name} is {reader.Value};"
                            + " the game measures in pixels, so write a plain number, as in its viewBox");
                    }
                    // Names of colours, "none" and "url(#shade)" don't begin with # and pass;
                    // "#12345" has five digits and is told.
                    if (reader.Name is "fill" or "stroke" or "stop-color" && reader.Value.StartsWith('#') && !Colour().IsMatch(reader.Value))
                        return new(name, place.LineNumber, place.LinePosition, $"'{reader.Value}' is no colour; write # and six digits");
                    // By the local name, so xlink:href counts as well. What gets past this begins
                    // with #, which is cut off below.
                    if (reader.LocalName == "href" && !reader.Value.StartsWith('#'))
                        return new(name, place.LineNumber, place.LinePosition, $"A picture can only use what is drawn in it, and not {reader.Value}");
                    if (reader.Name == "id")
                        ids.Add(reader.Value);
                    else if (reader.LocalName == "href")
                        used.Add((reader.Value[1..], place.LineNumber, place.LinePosition));
                    else if (Reference().Match(reader.Value) is { Success: true } reference)
                        used.Add((reference.Groups[1].Value, place.LineNumber, place.LinePosition));
                }
            }
        }
        catch (XmlException e)
        {
            return ContentProblem.At(name, e);
        }
        // Find gives a default tuple when no use lacks its id, and its Id is null. Otherwise this
        // is the first such use in the drawing.
        var missing = used.Find(u => !ids.Contains(u.Id));
        return missing.Id == null ? null
            : new(name, missing.Line, missing.Column, MarkupReader.Unknown($"Nothing in the picture has the id '{missing.Id}'", missing.Id, ids));
    }

    [GeneratedRegex("^#([0-9A-Fa-f]{3,4}|[0-9A-Fa-f]{6}|[0-9A-Fa-f]{8})$")]
    private static partial Regex Colour();

    [GeneratedRegex("(mm|cm|in|pt|pc|em|%)$")]
    private static partial Regex Unit();

    /// <summary>The id in "url(#shade)".</summary>
    [GeneratedRegex(@"url\(['""]?#([^)'""]+)")]
    private static partial Regex Reference();
}
