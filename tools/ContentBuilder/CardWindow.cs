using System.Text;

namespace Engine.ContentBuilder;

/// <summary>Cuts a card's picture to the window of its frame. Whoever wants to reach over the frame brings a clip path "win" of his own and uses it where he likes.</summary>
internal static class CardWindow
{
    private const string PATH = "M36 352C36 352 28.1 215 36 150C39.3 122.6 50.5 91.5 70 72C90.1 51.9 122.6 43.4 150 36C178.3 28.3 210.7 26 240 26C269.3 26 301.7 28.3 330 36"
        + "C357.4 43.4 389.9 51.9 410 72C429.5 91.5 440.7 122.6 444 150C451.9 215 444 352 444 352L36 352Z";

    public static byte[] Cut(byte[] svg)
    {
        string text = Encoding.UTF8.GetString(svg);
        int root = text.IndexOf("<svg", StringComparison.Ordinal), begin = root < 0 ? -1 : text.IndexOf('>', root), end = text.LastIndexOf("</svg>", StringComparison.Ordinal);
        return text.Contains("id=\"win\"") || begin < 0 || end < begin ? svg
            : Encoding.UTF8.GetBytes($"{text[..(begin + 1)]}<clipPath id=\"win\"><path d=\"{PATH}\"/></clipPath><g clip-path=\"url(#win)\">{text[(begin + 1)..end]}</g>{text[end..]}");
    }
}
