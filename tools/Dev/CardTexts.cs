namespace Corvane.ZEP.Dev;

internal static class CardTexts
{
    /// <summary>The English names and descriptions of all cards, by their keys.</summary>
    public static Dictionary<string, string> Read(string content)
        => File.ReadLines(Path.Combine(content, "texts", "cards.tsv")).Select(static l => l.Split('\t')).ToDictionary(static l => l[0], static l => l[1]);
}
