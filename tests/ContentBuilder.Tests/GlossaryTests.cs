/*
 * Searches the game's real texts for words and signs that their language should not have. Texts
 * joins three sources (tab-separated tables, news and events in XML, and string literals in the
 * server's sources) into one stream of place, language and text. Rivals turns the struck-out words
 * of the glossary into one pattern each, grouped by language for the lookup. Both tests gather
 * every hit before they fail, so that one run lists all there is to mend.
 */
using System.Runtime.CompilerServices;
using System.Text.RegularExpressions;
using System.Xml.Linq;

namespace ContentBuilder.Tests;

/// <summary>The texts call things as their glossary does.</summary>
public sealed partial class GlossaryTests
{
    /// <summary>
    /// The order carries meaning: it is that of the glossary's columns and of the five literals in
    /// the server's sources, which are both matched to a language by index.
    /// </summary>
    private static readonly string[] s_languages = ["EN", "FR", "RU", "ES", "BR"];
    private static readonly string s_content = Folder();

    [Fact]
    public void Nothing_is_called_by_a_name_that_is_struck_out()
    {
        var rivals = Rivals().ToLookup(static r => r.Language, static r => r.Rival);
        // Without this, a glossary whose layout had changed would yield no patterns, and the test
        // would pass having looked for nothing.
        Assert.All(s_languages, l => Assert.NotEmpty(rivals[l]));
        string[] found = [.. Texts().SelectMany(t => rivals[t.Language]
            .Where(r => r.IsMatch(t.Text)).Select(r => $"{t.Place} {t.Language}: \"{r.Match(t.Text).Value}\" in {t.Text}"))];
        Assert.True(found.Length == 0, "content/texts/glossary.md has other words for\n" + string.Join("\n", found));
    }

    /// <summary>
    /// The French pattern holds the plain blank: "Bravo !" is found, while a no-break space in the
    /// same place is not.
    /// </summary>
    [Theory]
    [InlineData("FR", @" [!?:;»]|« ", "has a blank at which the line may break")]
    [InlineData("EN", "\"", "has straight quotation marks")]
    [InlineData("BR", "[\"«»]", "has the quotation marks of another language")]
    public void Signs_are_those_of_the_language(string language, string sign, string fault)
    {
        string[] found = [.. Texts().Where(t => t.Language == language && Regex.IsMatch(t.Text, sign)).Select(t => $"{t.Place} {fault}: {t.Text}")];
        Assert.True(found.Length == 0, string.Join("\n", found));
    }

    /// <summary>Whole words; those with a dash at the end are beginnings of words.</summary>
    private static IEnumerable<(string Language, Regex Rival)> Rivals()
        => from line in File.ReadLines(Path.Combine(s_content, "texts/glossary.md"))
           where line.StartsWith("| ", StringComparison.Ordinal)
           from cell in line.Trim('|', ' ').Split('|').Select(static (text, i) => (Text: text, Language: s_languages[i]))
           from Match struck in StruckOut().Matches(cell.Text)
           let word = struck.Groups[1].Value
           select (cell.Language, new Regex($@"\b{Regex.Escape(word.TrimEnd('-'))}{(word.EndsWith('-') ? "" : @"\b")}", RegexOptions.IgnoreCase));

    private static IEnumerable<(string Place, string Language, string Text)> Texts() => Tables().Concat(News()).Concat(Server());

    /// <summary>
    /// The first line names the language of each column, and the first cell of a row is its key. An
    /// empty line splits into a single cell and so gives no text.
    /// </summary>
    private static IEnumerable<(string Place, string Language, string Text)> Tables()
        => from file in Directory.EnumerateFiles(Path.Combine(s_content, "texts"), "*.tsv", SearchOption.AllDirectories)
               .Append(Path.Combine(s_content, "lessons/words.tsv"))
           let lines = File.ReadLines(file).Select(static l => l.Split('\t')).ToArray()
           from row in lines.Skip(1)
           from column in Enumerable.Range(1, row.Length - 1)
           select ($"{Path.GetFileName(file)} {row[0]}", lines[0][column], row[column]);

    private static IEnumerable<(string Place, string Language, string Text)> News()
        => from folder in new[] { "news", "events" }
           from file in Directory.EnumerateFiles(Path.Combine(s_content, folder), "*.xml")
           from text in XDocument.Load(file).Descendants("Text")
           let words = text.Attributes().Where(static a => a.Name != "language").Select(static a => a.Value).Append(text.Value)
           select (Path.GetFileName(file), text.Attribute("language")!.Value, string.Join('\n', words));

    /// <summary>What the server says itself stands in its sources, in all languages one after the other.</summary>
    private static IEnumerable<(string Place, string Language, string Text)> Server()
        => from file in new[] { "Chatting/Activities.cs", "Accounts/Replies.cs" }
           from Match texts in InAllLanguages().Matches(File.ReadAllText(Path.Combine(s_content, "../src/LocalServer", file)))
           from i in Enumerable.Range(0, s_languages.Length)
           select (file, s_languages[i], texts.Groups[1].Captures[i].Value);

    /// <summary>
    /// The compiler fills in the path of this source file. The first ".." takes off the file name,
    /// the next two the project folder and "tests", which leaves content beside tests.
    /// </summary>
    private static string Folder([CallerFilePath] string here = "") => Path.GetFullPath(Path.Combine(here, "../../../content"));

    [GeneratedRegex("""(?:"([^"]*)"(?:,\s*)?){5}""")]
    private static partial Regex InAllLanguages();

    /// <summary>
    /// Lazy, so that two struck-out words in one cell are two matches. From "~~foo~~ ~~bar-~~" come
    /// "foo", found as a whole word, and "bar-", which also finds "bars".
    /// </summary>
    [GeneratedRegex("~~(.+?)~~")]
    private static partial Regex StruckOut();
}
