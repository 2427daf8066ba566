using System.Runtime.CompilerServices;
using System.Text.RegularExpressions;

namespace ContentBuilder.Tests;

/// <summary>The texts call things as their glossary does.</summary>
public sealed partial class GlossaryTests
{
    private static readonly string[] s_languages = ["EN", "FR", "RU", "ES", "BR"];
    private static readonly string s_content = Folder();

    [Fact]
    public void Nothing_is_called_by_a_name_that_is_struck_out()
    {
        var rivals = Rivals().ToLookup(static r => r.Language, static r => r.Rival);
        Assert.All(s_languages, l => Assert.NotEmpty(rivals[l]));
        string[] found = [.. Texts().SelectMany(t => rivals[t.Language]
            .Where(r => r.IsMatch(t.Text)).Select(r => $"{t.Place} {t.Language}: \"{r.Match(t.Text).Value}\" in {t.Text}"))];
        Assert.True(found.Length == 0, "content/texts/glossary.md has other words for\n" + string.Join("\n", found));
    }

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

    private static IEnumerable<(string Place, string Language, string Text)> Texts()
        => from file in Directory.EnumerateFiles(Path.Combine(s_content, "texts"), "*.tsv", SearchOption.AllDirectories)
               .Append(Path.Combine(s_content, "lessons/words.tsv"))
           let lines = File.ReadLines(file).Select(static l => l.Split('\t')).ToArray()
           from row in lines.Skip(1)
           from column in Enumerable.Range(1, row.Length - 1)
           select ($"{Path.GetFileName(file)} {row[0]}", lines[0][column], row[column]);

    private static string Folder([CallerFilePath] string here = "") => Path.GetFullPath(Path.Combine(here, "../../../content"));

    [GeneratedRegex("~~(.+?)~~")]
    private static partial Regex StruckOut();
}
