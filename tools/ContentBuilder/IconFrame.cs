/*
 * Turns each line of a table, a picture's name and a sign's, into an SVG by putting the sign's
 * path into the frame's text. Draw is an iterator, so lines are read and mistakes reported only
 * while the caller enumerates, and again if it does so twice. The path of a sign goes through
 * Close first.
 */
using System.Text;
using Material.Icons;
using SkiaSharp;

namespace Engine.ContentBuilder;

/// <summary>Draws the signs of a package into our own frame: a folder with icons.txt and icon.svg gives a picture "icon-NAME" a line.</summary>
internal static class IconFrame
{
    public const string TABLE = "icons.txt", FRAME = "icon.svg";

    public static IEnumerable<(string Name, byte[] Svg)> Draw(SourceFile table, SourceFile frame, Action<ContentProblem> report)
    {
        string svg = Encoding.UTF8.GetString(frame.Bytes);
        string[] lines = Encoding.UTF8.GetString(table.Bytes).Split('\n');
        for (int i = 0; i < lines.Length; i++)
        {
            string line = lines[i].Trim();
            if (line.Length == 0 || line[0] == '#')
                continue;
            // Just one space may part the two, since a second one gives a third part. TryParse
            // also takes numbers, and IsDefined refuses those that stand for no sign.
            if (line.Split(' ') is [var name, var sign] && Enum.TryParse(sign, out MaterialIconKind kind) && Enum.IsDefined(kind))
                yield return ("icon-" + name, Encoding.UTF8.GetBytes(svg.Replace("{sign}", Close(MaterialIconDataProvider.GetData(kind)))));
            else
            {
                report(new(table.Shown, i + 1, 1, $"'{line}' is not our icon's name and the name of a sign in the package"));
                // Whoever shows it has made no mistake.
                yield return ("icon-" + line.Split(' ')[0], Encoding.UTF8.GetBytes(svg.Replace("{sign}", "")));
            }
        }
    }

    /// <summary>Some signs leave their last edge open, which filling doesn't mind but an outline does.</summary>
    private static string Close(string sign)
    {
        using var open = SKPath.ParseSvgPathData(sign);
        using var closed = new SKPathBuilder();
        // With forceClose the iterator ends a contour with a Close even where the data has none:
        // "M0 0L10 0L10 10" gets its third edge.
        using var steps = open.CreateIterator(forceClose: true);
        var points = new SKPoint[4];
        for (SKPathVerb verb; (verb = steps.Next(points)) != SKPathVerb.Done;)
        {
            switch (verb)
            {
                case SKPathVerb.Move:
                    // A Move has its target in points[0]; the drawing verbs have there the point
                    // that the path has already reached, so they pass on what follows from
                    // points[1].
                    closed.MoveTo(points[0]);
                    break;
                case SKPathVerb.Line:
                    closed.LineTo(points[1]);
                    break;
                case SKPathVerb.Quad:
                    closed.QuadTo(points[1], points[2]);
                    break;
                case SKPathVerb.Conic:
                    closed.ConicTo(points[1], points[2], steps.ConicWeight());
                    break;
                case SKPathVerb.Cubic:
                    closed.CubicTo(points[1], points[2], points[3]);
                    break;
                default:
                    // Only Close is left for this case, as Done ends the loop.
                    closed.Close();
                    break;
            }
        }
        using var path = closed.Detach();
        return path.ToSvgPathData();
    }
}
