/*
 * Collects the text keys that the sources under src/Game name through the two key classes, and
 * fails if one has no row in the tables under content/texts.
 */
using System.Text.RegularExpressions;

namespace Game.Tests.Core;

public sealed partial class WrittenTextTests
{
    [GeneratedRegex(@"\bi18n(?:Text|Boot)Key\.([A-Z]\w+)")]
    private static partial Regex NamedKey();

    /// <summary>A key without a row would be read by players as it stands.</summary>
    [Fact]
    public void Each_text_that_the_game_asks_for_is_written()
    {
        var rows = Directory.EnumerateFiles(Repository.Path("content/texts"), "*.tsv").SelectMany(File.ReadLines).Select(static l => l.Split('\t')[0]);
        var asked = Directory.EnumerateFiles(Repository.Path("src/Game"), "*.cs", SearchOption.AllDirectories)
            .SelectMany(static f => NamedKey().Matches(File.ReadAllText(f))).Select(static m => m.Groups[1].Value);
        // Except compares sets, so a key named in many places is reported once.
        Assert.Empty(asked.Except(rows));
    }
}
