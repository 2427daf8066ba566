/*
 * Turns each XML article and the .webp picture beside it into finished HTTP answers and teasers.
 * Publish builds both collections in full, with one page and one teaser per language, before it
 * hands them to the service. Read and Page also serve EventsFolder, which loads its texts and
 * wraps its own answers with them.
 */
using System.Globalization;
using System.Net;
using System.Text;
using System.Xml.Linq;
using Com.Corvane.Velor.Client.Corvane.Model;
using Corvane.ZEP.Checks;

namespace Corvane.ZEP.LocalServer.WebApi;

/// <summary>Publishes the articles of a folder: their teasers over the web API, their pictures and whole texts as pages.</summary>
public static class NewsFolder
{
    /// <summary>
    /// Replaces all pages of the service, while EventsFolder.Publish adds to those it finds; so
    /// news must be published before events, or the events' pages are lost.
    /// </summary>
    public static void Publish(string folder, WebApiService service)
    {
        var articles = new List<CmsArticle>();
        var pages = new Dictionary<string, byte[]>();
        foreach (string file in Directory.EnumerateFiles(folder, "*.xml").Where(new PackedFiles(Path.Combine(folder, "..")).Has))
        {
            var article = Read(file);
            string name = Path.GetFileNameWithoutExtension(file), picture = $"/news/{name}.webp";
            pages[picture] = Page("image/webp", File.ReadAllBytes(Path.ChangeExtension(file, ".webp")));
            foreach (var text in article.Elements("Text"))
            {
                string language = text.Attribute("language")!.Value.ToLowerInvariant(), title = text.Attribute("title")!.Value;
                string page = $"/news/{name}/{language}";
                pages[page] = Page("text/html; charset=utf-8", Encoding.UTF8.GetBytes(Html(language, title, picture, text.Value)));
                // Count is read before the article is added, so ids run 1, 2, 3 across articles
                // and languages.
                articles.Add(new(type: "", templateKey: article.Attribute("kind")!.Value, id: articles.Count + 1, name: title, lang: language,
                    date: article.Attribute("date")!.Value, imageUrl: Address(picture), url: Address(page), baseline: WebUtility.HtmlEncode(text.Value.Trim())));
            }
        }
        service.Pages = pages;
        // Dates are compared as text, so the newest comes first only if they are written from year
        // down to day with fixed widths.
        service.News = [.. articles.OrderByDescending(static a => a.date, StringComparer.Ordinal)];

        string Address(string path) => service.Address.TrimEnd('/') + path;
    }

    /// <summary>A path alone would be taken for an address, in which "%20" is a space.</summary>
    internal static XElement Read(string file)
    {
        using var stream = File.OpenRead(file);
        return XElement.Load(stream);
    }

    /// <summary>
    /// The service sends these bytes as they are and then closes the connection, so the head must
    /// be complete and Content-Length must count bytes, not characters.
    /// </summary>
    internal static byte[] Page(string type, byte[] body)
        => [.. Encoding.Latin1.GetBytes(string.Create(CultureInfo.InvariantCulture,
            $"HTTP/1.1 200 -\r\nContent-Type: {type}\r\nContent-Length: {body.Length}\r\nConnection: close\r\n\r\n")), .. body];

    private static string Html(string language, string title, string picture, string text) => $"""
        <!doctype html>
        <html lang="{(language == "br" ? "pt" : language)}">
        <meta charset="utf-8"> <meta name="viewport" content="width=device-width"> <title>{WebUtility.HtmlEncode(title)}</title>
        <body style="max-width:46rem;margin:2rem auto;padding:1rem;background:#1B1A33;color:#FFF3D6;font:1.2rem/1.5 sans-serif">
        <img src="{picture}" alt="" style="width:100%;border-radius:1rem"> <h1>{WebUtility.HtmlEncode(title)}</h1>
        {string.Concat(text.Trim().Split('\n').Select(static line => $"<p>{WebUtility.HtmlEncode(line.Trim())}</p>"))}
        """;
}
