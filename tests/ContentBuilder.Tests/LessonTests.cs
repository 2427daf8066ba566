/*
 * Writes a lesson script and its table of words with mistakes in them, builds, and checks that the
 * log names the file, row and likely spelling of each. Keys in the table read lesson/moment/number
 * and speaker.
 */
namespace ContentBuilder.Tests;

/// <summary>Lessons are text, and the client asks it for moments and words by name.</summary>
public sealed class LessonTests : IDisposable
{
    private readonly ContentFolder m_folder = new();

    public void Dispose() => m_folder.Dispose();

    [Fact]
    public void Names_that_the_script_misses_are_told_where_they_belong()
    {
        m_folder["texts/main.tsv"] = "key\tEN\nOK\tFine\n";
        m_folder["lessons/words.tsv"] = "key\tEN\n2/Beginning/1 Gorrim\tYou again.\n2/Beginning/2 Grask\tYes.\n2/Small talk/1 Grask\tNice weather.\n2/Play crad/1 Grask\tHere.\n2/Beginning/3 Grusk\tNo.\n";
        m_folder["lessons/2.txt"] = "relic life 5\nturn 1 match\nturn 2 batnip\n";
        string log = m_folder.Build();
        Assert.Contains("content/lessons/2.txt(3,1): The script asks for a moment called \"prompter\"", log);
        Assert.Contains("content/lessons/words.tsv(4,1): 2/Small talk/1 Grask: no script of a lesson asks for \"Small talk\"", log);
        Assert.Contains("content/lessons/words.tsv(6,1): 2/Beginning/3 Grusk: no god is called Grusk; did you mean Grask?", log);
        Assert.Contains("content/lessons/words.tsv(5,1): 2/Play crad/1 Grask: no script of a lesson asks for \"Play crad\"; did you mean Play card?", log);
        Assert.DoesNotContain("called \"batnip\"", log);
        // What seems to be missing may stand in one of those rows.
        Assert.DoesNotContain("asks for words", log);

        m_folder["lessons/words.tsv"] = "key\tEN\n2/Beginning/1 Gorrim\tYou again.\n2/Beginning/2 Grask\tYes.\n";
        Assert.Contains("content/lessons/words.tsv(3,1): The script of lesson 2 asks for words called \"Relics show\"", m_folder.Build());
    }
}
