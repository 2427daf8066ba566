/*
 * Runs the content builder over small tab-separated text tables and checks the word lists and
 * messages that come out. A test puts files into its ContentFolder by path, calls Build, which
 * gives back the log, and then reads the result as a built-in Boot.txt or from the archive of a
 * language. xUnit makes a new instance for each test, so no test sees the tables of another.
 */
using System.Text;
using Engine;

namespace ContentBuilder.Tests;

public sealed class TextTableTests : IDisposable
{
    private readonly ContentFolder m_folder = new();

    public void Dispose() => m_folder.Dispose();

    [Fact]
    public void Tables_become_a_list_for_each_language()
    {
        m_folder["texts/boot.tsv"] = "key\tEN\tFR\nOK\tOK\tD'accord\n";
        m_folder["texts/main.tsv"] = "key\tEN\tFR\nOK\tFine\tBien\nBACK\tBack\n";
        // The columns stand in another order here and the lines end in CR LF: cells are matched to
        // languages by the header, not by position.
        m_folder["texts/cards/fox.tsv"] = "key\tFR\tEN\r\nFOX\tRenard {0}\tFox {0}\r\n";
        string log = m_folder.Build();
        Assert.Contains("Texts that are still shown in English: 1 in FR; see ", log);
        Assert.Equal("FR\tBACK\tcontent/texts/main.tsv(3)\n", File.ReadAllText(Path.Combine(m_folder.Output, "missing-texts.txt")));
        Assert.Equal("OK\tD'accord\n", Content.Builtin<TextAsset>("i18n/FR/Boot.txt")!.Text);
        // The texts of all tables but boot.tsv are joined into one list, with those of
        // cards/fox.tsv before those of main.tsv. The key OK may stand in boot.tsv too, because
        // that table goes into a list of its own.
        Assert.Equal("FOX\tRenard {0}\nOK\tBien\nBACK\tBack\n", Texts("fr"));

        m_folder["texts/main.tsv"] = "key\tEN\tFR\nOK\tFine\tBien\nBACK\tBack\tRetour\n";
        // Only a French text has changed, so one archive is built again and the other two are
        // kept.
        Assert.Contains("Built 1 of 3 archives", m_folder.Build());
        Assert.EndsWith("Retour\n", Texts("fr"));

        string Texts(string language) => m_folder.Wait(Archive.Open("localized/language." + language)).Load<TextAsset>("Data.txt")!.Text;
    }

    [Fact]
    public void A_language_that_nobody_has_begun_to_translate_is_there_in_English()
    {
        m_folder["builtin/i18n/SupportedLanguageList.xml"] = """<SupportedLanguageList> <data> <Item code="EN" culture="en-GB"/> <Item code="DE" culture="de-DE"/> </data> </SupportedLanguageList>""";
        m_folder["texts/boot.tsv"] = "key\tEN\nOK\tOK\n";
        m_folder["texts/main.tsv"] = "key\tEN\tDE\nOK\tFine\tGut\n";
        m_folder["texts/fox.tsv"] = "key\tEN\nFOX\tFox\n";
        // The two are OK in boot.tsv and FOX in fox.tsv, neither of which has a DE column. OK in
        // main.tsv is translated.
        Assert.Contains("Texts that are still shown in English: 2 in DE; see ", m_folder.Build());
        Assert.Equal("OK\tOK\n", Content.Builtin<TextAsset>("i18n/DE/Boot.txt")!.Text);
        Assert.Equal("FOX\tFox\nOK\tGut\n", m_folder.Wait(Archive.Open("localized/language.de")).Load<TextAsset>("Data.txt")!.Text);
    }

    /// <summary>Russian isn't the only one with its letters and its four forms.</summary>
    [Fact]
    public void A_language_may_be_like_Russian()
    {
        m_folder["builtin/i18n/SupportedLanguageList.xml"] = """<SupportedLanguageList> <data> <Item code="EN" culture="en-GB"/> <Item code="UK" culture="uk-UA" formatter="Russian"/> </data> </SupportedLanguageList>""";
        m_folder["texts/main.tsv"] = "key\tEN\tUK\nOK\tFine\tДобре\nCARDS\t{0:?no card|one card|# cards}\t\n";
        Assert.StartsWith("Texts that are still shown in English: 1 in UK", m_folder.Build());
        // The English text has three forms but this formatter takes four, so the last form is
        // repeated when English stands in.
        Assert.Equal("OK\tДобре\nCARDS\t{0:?no card|one card|# cards|# cards}\n", m_folder.Wait(Archive.Open("localized/language.uk")).Load<TextAsset>("Data.txt")!.Text);
    }

    /// <summary>
    /// Places are line and column, both from 1, with a tab counted as one letter: in "OK, tab, Fine
    /// {0}, tab, Bien }" the French cell begins at 13. When a row is one cell short, the alphabet
    /// helps to tell which is lacking: Cyrillic in the second place means that FR was left out, in
    /// the third that the gap comes later.
    /// </summary>
    [Theory]
    [InlineData("key\tFR\nOK\tBien", "(1,1): The first line names the columns")]
    [InlineData("key\tEN\tFR\nOK\t\tBien", "(2,1): OK has no text in EN")]
    [InlineData("key\tEN\tFR\nOK\tFine\nOK\tGood", "(3,1): OK has a text already in content/texts/main.tsv(2)")]
    [InlineData("key\tEN\tFR\nOK\tFine {0\tBien", "(2,4): OK has a broken placeholder in EN")]
    [InlineData("key\tEN\tFR\nOK\tFine {0}\tBien }", "(2,13): OK has a broken placeholder in FR")]
    [InlineData("key\tEN\tFR\nOK\tFine {0}\tBien {1}", "(2,13): OK has {1} in FR, but not in EN, so nothing fills it")]
    [InlineData("key\tEN\tFR\nOK\t<b>Fine</b>\t<b>Bien", "(2,16): OK has <b> and </b> not equally often in FR")]
    [InlineData("key\tEN\tFR\tRU\tES\tBR\nOK\tFine\tBien\tДа\tBem", "(2,17): OK has 4 texts for 5 languages, and lacks ES or BR")]
    [InlineData("key\tEN\tFR\tRU\tES\tBR\nOK\tFine\tДа\tBien\tBem", "(2,9): OK has 4 texts for 5 languages, and lacks FR")]
    [InlineData("key\tEN\tFR\nOK\tFine\tBien\tGut", "(2,14): OK has more texts than there are languages")]
    public void Mistakes_are_told_with_their_place(string table, string mistake)
    {
        m_folder["texts/main.tsv"] = table;
        Assert.Contains("content/texts/main.tsv" + mistake, m_folder.Build());
    }

    [Theory]
    [InlineData("utf-16", 1)]
    [InlineData("latin1", 3)]
    public void Letters_of_another_encoding_are_told(string encoding, int line)
    {
        m_folder["texts/main.tsv"] = "";
        File.WriteAllText(Path.Combine(m_folder.Output, "../content/texts/main.tsv"), "key\tEN\tFR\nOK\tOK\tBien\nNO\tNo\tD\u00E9sol\u00E9\n", Encoding.GetEncoding(encoding));
        Assert.StartsWith($"content/texts/main.tsv({line},1): These letters aren't UTF-8", m_folder.Build());
    }

    [Fact]
    public void Quotes_that_a_spreadsheet_puts_around_a_cell_are_not_shown()
    {
        // Text A is wrapped in quotes with the inner ones doubled, so it is unwrapped. Text B also
        // begins and ends with a quote, but its inner quotes are single, so they belong to the
        // text and stay.
        m_folder["texts/main.tsv"] = "key\tEN\nA\t\"Say \"\"Ah\"\"!\"\nB\t\"Ah\", he said, \"oh!\"\n";
        m_folder.Build();
        Assert.Equal("A\tSay \"Ah\"!\nB\t\"Ah\", he said, \"oh!\"\n", m_folder.Wait(Archive.Open("localized/language.en")).Load<TextAsset>("Data.txt")!.Text);
    }
}
