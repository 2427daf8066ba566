using System.Text;
using System.Xml;
using System.Xml.Linq;

namespace Engine.ContentBuilder;

/// <summary>A file blurred.txt gives for each picture of the looks that it names another one, "NAME-blurred".</summary>
internal static class BlurredPictures
{
    public const string TABLE = "blurred.txt";

    private const float BLUR = 12;

    /// <param name="looks">The folder "looks".</param>
    public static IEnumerable<(string Name, byte[] Svg)> Draw(SourceFile table, string looks, Action<ContentProblem> report)
    {
        string[] lines = Encoding.UTF8.GetString(table.Bytes).Split('\n');
        for (int i = 0; i < lines.Length; i++)
        {
            string name = lines[i].Trim();
            if (name.Length == 0)
                continue;
            if (Directory.Exists(looks) && Directory.EnumerateFiles(looks, name + ".svg", SearchOption.AllDirectories).FirstOrDefault() is { } picture)
                yield return ($"{name}-blurred", Blur(File.ReadAllBytes(picture)));
            else
                report(new(table.Shown, i + 1, 1, $"The looks have no picture {name}"));
        }
    }

    /// <summary>The picture goes in as a whole, since a filter forgets what is clipped below it.</summary>
    private static byte[] Blur(byte[] svg)
    {
        XElement picture;
        try
        {
            picture = XElement.Load(new MemoryStream(svg));
        }
        catch (XmlException)
        {
            return svg; // whoever draws it tells what is wrong
        }
        var size = new[] { picture.Attribute("width"), picture.Attribute("height") };
        var space = picture.Name.Namespace;
        return Encoding.UTF8.GetBytes(new XElement(space + "svg", size,
            new XElement(space + "filter", new XAttribute("id", "blurred"), new XElement(space + "feGaussianBlur", new XAttribute("stdDeviation", BLUR))),
            new XElement(space + "image", size, new XAttribute("filter", "url(#blurred)"), new XAttribute("href", "data:image/svg+xml;base64," + Convert.ToBase64String(svg))))
            .ToString(SaveOptions.DisableFormatting));
    }
}
