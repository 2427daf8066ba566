/*
 * Tests how texts and pictures follow the chosen language, first with small tables and bundles
 * made here, then with the tables of the game itself. The LanguageTests constructor resets the
 * saved preferences to English and fills m_content; a test then calls Start to get a running game,
 * changes its language and lets the bench run frames until the change has gone through.
 * Preferences and bundles are reached through statics, so Dispose clears the preferences for
 * whatever test follows. TextTableTests starts no game: it reads the content and source folders as
 * plain text or calls static helpers.
 */
using System.Text.RegularExpressions;
using com.corvane.zep.data;
using Corvane.ZEP.Core.Archives;
using Corvane.ZEP.Core.Texts;

namespace Game.Tests.Core;

public sealed class LanguageTests : IDisposable
{
    private readonly TestContent m_content = new();

    public LanguageTests()
    {
        PlayerPreferences.DeleteAll();
        PlayerPreferences.Load();
        // English is saved before a game starts, so that a test begins from a known language and
        // not from the one an earlier test left behind.
        PlayerPreferences.LastLangCode = "EN";
        PlayerPreferences.Save();
        m_content["builtin/i18n/SupportedLanguageList.xml"] = File.ReadAllText(Repository.Path("content/builtin/i18n/SupportedLanguageList.xml"));
        m_content["texts/boot.tsv"] = "key\tEN\tFR\tRU\tES\tBR\nOK\tOK\tD'accord\tЛадно\tVale\tBeleza\n";
        // In this raw string \n and \_ stay two characters each, as in a table on disk, and are
        // turned into a line break and a no-break space when the table is read.
        // CHALLENGE_GAIN_ZUBEL and UI_TURN_NUMBER have an English column alone, which makes them
        // the untranslated rows.
        m_content["texts/main.tsv"] = """
            key	EN	FR	RU	ES	BR
            CONTINUE	Continue	Continuer	Дальше	Seguir	Continuar
            GOD_Thornel	Thornel	Thornel	Торнел	Thornel	Thornel
            DATE_TIME	{0:d MMMM}	{0:d MMMM}	{0:d MMMM}	{0:d 'de' MMMM}	{0:d 'de' MMMM}
            REMAINING_DAYS_LEFT	{0:?No days|1 day|# days} left	{0:?Plus rien|1 jour|# jours}	{0:?Пора|# день|# дня|# дней}	{0:?Nada|1 día|# días}	{0:?Nada|1 dia|# dias}
            CHALLENGE_GAIN_ZUBEL	{0:?No coins|1 coin|# coins}
            REMAINING_HOURS_LEFT_SHORT	{0} h
            DYNDESC_POSITION	{0:~#st|#nd|#rd|#th}	{0:~#er|#e}	{0:~#-й}	{0:~#.º}	{0:~#º}
            UI_TURN_NUMBER	{{Turn}} {0}\nof\_{1}
            """;
        // The two pictures differ in width, 4 for French and 8 for English, so a test can tell by
        // the width which language a picture came from.
        m_content["archives/localized/language.fr/fight.svg"] = """<svg xmlns="http://www.w3.org/2000/svg" width="4" height="4"/>""";
        m_content["archives/localized/language.en/fight.svg"] = """<svg xmlns="http://www.w3.org/2000/svg" width="8" height="4"/>""";
        m_content["archives/signs/Signs.xml"] = """
            <Template>
              <Object> <Image is="ImageTranslator" key="fight"/> <SpriteRenderer is="SpriteTranslator" key="fight"/> </Object>
            </Template>
            """;
        // Comes after the last entry, because the bundles are built from what m_content holds by
        // now.
        m_content.Build();
    }

    public void Dispose()
    {
        PlayerPreferences.DeleteAll();
        PlayerPreferences.Load();
        m_content.Dispose();
    }

    /// <summary>
    /// Makes a text with a translator of the given kind. The object is inactive while the
    /// translator is added and gets its key, so the translator is first active with the key in
    /// place.
    /// </summary>
    private static Text Label<T>(string key) where T : BaseTextTranslator, new()
    {
        var o = new SceneObject("label", rect: true) { Active = false };
        var text = o.Add<Text>();
        typeof(BaseTextTranslator).GetProperty(nameof(BaseTextTranslator.Key))!.SetValue(o.Add<T>(), key);
        o.Active = true;
        return text;
    }

    /// <summary>
    /// The days and positions pick out where plural rules part: in Russian 21 takes the form of 1,
    /// 2 has one of its own and 5 another, while French, Spanish and Brazilian use one form for 2,
    /// 5 and 21.
    /// </summary>
    [Theory]
    [InlineData("FR", "Continuer", "D'accord", "5 janvier", "1 jour, 2 jours, 5 jours, 21 jours", "1er 2e 11e 23e")]
    [InlineData("RU", "Дальше", "Ладно", "5 января", "1 день, 2 дня, 5 дней, 21 день", "1-й 2-й 11-й 23-й")]
    [InlineData("ES", "Seguir", "Vale", "5 de enero", "1 día, 2 días, 5 días, 21 días", "1.º 2.º 11.º 23.º")]
    [InlineData("BR", "Continuar", "Beleza", "5 de janeiro", "1 dia, 2 dias, 5 dias, 21 dias", "1º 2º 11º 23º")]
    public void An_open_screen_follows_the_language(string code, string main, string boot, string date, string days, string positions)
    {
        var game = m_content.Start();
        var labels = new[] { Label<TextTranslator>("CONTINUE"), Label<BootTextTranslator>("OK") };
        Assert.Equal(["Continue", "OK"], labels.Select(l => l.Value));
        var told = new List<string>();
        // Notes the label's text at the moment of the event, so the check below shows both that
        // the event came once and that the label was already translated by then.
        game.OnLanguageChanged += () => told.Add(labels[0].Value);
        game.ChangeLanguage(code);
        // The boot text is checked before a frame has run: it changes at once, while the main
        // texts come some frames later, hence the wait on the next line.
        Assert.Equal(boot, labels[1].Value);
        m_content.Bench.Until(() => told.Count > 0);
        Assert.Equal([main], told);
        Assert.Equal(date, GameSingleton.GetText(i18nTextKey.DATE_TIME, Clock.UtcNow));
        // One second short of a further day is added, so the time must be rounded down: for d = 1
        // that is 172,799 seconds, which still reads as one day.
        Assert.Equal(days, string.Join(", ", new[] { 1, 2, 5, 21 }.Select(d => i18n.RemainingTime(d * 86400L + 86399, shortText: false))));
        Assert.Equal(positions, string.Join(' ', new[] { 1, 2, 11, 23 }.Select(n => GameSingleton.GetText(i18nTextKey.DYNDESC_POSITION, n))));
        Assert.Equal(code, PlayerPreferences.LastLangCode);
        Assert.Null(AssetBundleManager.GetAssetBundle("localized/language.en"));
        // English must be gone and the new language held once; a higher count would keep its
        // bundle loaded after the next change.
        Assert.Equal(1, AssetBundleManager.GetAssetBundle("localized/language." + code.ToLowerInvariant())!.ReferenceCount);
    }

    [Fact]
    public void Texts_take_their_arguments_and_show_what_is_wrong()
    {
        LoggedErrors.Expect("[FormatException]", "key=ERROR");
        // Asked before Start, when there is no language yet, so the answer is a fixed sentence and
        // not an exception.
        Assert.Equal("No language selected", GameSingleton.GetText(i18nTextKey.OK));
        var game = m_content.Start();
        Assert.Equal("{Turn} 3\nof\u00A09", GameSingleton.GetText(i18nTextKey.UI_TURN_NUMBER, 3, 9));
        // The doubled braces show that the text comes back unformatted, while its line break and
        // no-break space are there already: those are put in apart from the formatting.
        Assert.Equal("{{Turn}} {0}\nof\u00A0{1}", GameSingleton.GetText(i18nTextKey.UI_TURN_NUMBER, 3)); // one is missing
        Assert.Equal("<ERROR>", GameSingleton.GetText(i18nTextKey.ERROR));
        // A word can't choose a plural form, so the text is given back as the table has it.
        Assert.Equal("{0:?No days|1 day|# days} left", GameSingleton.GetText(i18nTextKey.REMAINING_DAYS_LEFT, "many"));
        Assert.Equal("Thornel", i18n.DisplayedText(God.Thornel));
        // 11, 13 and 111 take "th" although they end in 1 or 3, whereas 21 goes by its last digit
        // and takes "st".
        Assert.Equal("1st 2nd 3rd 4th 11th 13th 20th 21st 111th",
            string.Join(' ', new[] { 1, 2, 3, 4, 11, 13, 20, 21, 111 }.Select(n => GameSingleton.GetText(i18nTextKey.DYNDESC_POSITION, n))));
        // 7300 seconds are two hours and 100 seconds; the rest is dropped.
        Assert.Equal("2 h", i18n.RemainingTime(7300, shortText: true));
        Assert.Equal(8, GameSingleton.I18nLoad<Sprite>(i18nImageKey.fight)!.Rect.Width);
        game.SceneObject.DestroyNow();
    }

    [Fact]
    public void Texts_that_nobody_translated_keep_their_numbers_right()
    {
        var game = m_content.Start();
        game.ChangeLanguage("RU");
        m_content.Bench.Until(() => game.Language!.Code == "RU");
        // The English text stands in for the missing Russian one and must be read by English
        // rules. By Russian ones 5 would ask for a fourth form, and this row has three.
        Assert.Equal("No coins, 1 coin, 3 coins, 5 coins",
            string.Join(", ", new[] { 0, 1, 3, 5 }.Select(n => GameSingleton.GetText(i18nTextKey.CHALLENGE_GAIN_ZUBEL, n))));
    }

    [Fact]
    public void Pictures_are_those_of_the_language()
    {
        var game = m_content.Start();
        m_content.Wait(AssetBundleManager.LoadAssetBundle("signs")!);
        var signs = AssetBundleManager.LoadAssetImmediate<SceneObject>("signs", "Signs")!.Copy();
        var image = signs.Below<Image>()!;
        var sprite = signs.Below<SpriteRenderer>()!;
        // The image's rectangle is 8 wide as well, so the image has taken on the size of its
        // picture.
        Assert.Equal((8, 8, 8), (image.Sprite!.Rect.Width, image.Rectangle.Rect.Width, sprite.Sprite!.Rect.Width));
        game.ChangeLanguage("FR");
        m_content.Bench.Frames(20);
        Assert.Equal((8, 4), (image.Sprite!.Rect.Width, sprite.Sprite!.Rect.Width)); // an image follows when it is shown anew
        signs.Active = false;
        signs.Active = true;
        Assert.Equal(4, image.Sprite!.Rect.Width);
    }

    [Fact]
    public void Only_the_last_of_quick_changes_counts()
    {
        var game = m_content.Start();
        int told = 0;
        game.OnLanguageChanged += () => told++;
        // Neither call may start a change: "en" is the current language in small letters and "XX"
        // isn't a supported one. The count of 1 further down covers these calls too.
        game.ChangeLanguage("en");
        game.ChangeLanguage("XX");
        Assert.Equal("EN", PlayerPreferences.LastLangCode);
        game.ChangeLanguage("RU");
        game.ChangeLanguage("FR");
        m_content.Bench.Frames(20);
        Assert.Equal(("FR", 1), (game.Language!.Code, told));
        // French is current here, yet asking for it while Russian is on its way still counts as a
        // change: it calls off Russian and is told once, which makes 2.
        game.ChangeLanguage("RU");
        game.ChangeLanguage("FR");
        m_content.Bench.Frames(20);
        Assert.Equal(("FR", 2), (game.Language!.Code, told));
        Assert.Null(AssetBundleManager.GetAssetBundle("localized/language.ru"));
    }

    [Fact]
    public void A_language_that_cant_be_loaded_leaves_the_old_one()
    {
        LoggedErrors.Expect("language.ru", "'RU'");
        var game = m_content.Start();
        var label = Label<BootTextTranslator>("OK");
        // The bundle is removed after the start, so the game still knows Russian as a language and
        // fails only when it loads it.
        File.Delete(m_content.PathOf("localized/language.ru"));
        game.ChangeLanguage("RU");
        // The boot text turns Russian before the bundle is found missing; the checks after the
        // frames show that it's put back together with the language and the preference.
        Assert.Equal("Ладно", label.Value);
        m_content.Bench.Frames(20);
        Assert.Equal(("OK", "EN", "EN"), (label.Value, game.Language!.Code, PlayerPreferences.LastLangCode));
        Assert.Equal("Continue", GameSingleton.GetText(i18nTextKey.CONTINUE));
    }

    [Fact]
    public void Looking_up_texts_is_quick()
    {
        m_content.Start();
        double best = double.MaxValue;
        for (int round = 0; round < 20; round++)
        {
            var effort = new Effort();
            for (int i = 0; i < 10_000; i++)
                GameSingleton.GetText(i18nTextKey.REMAINING_DAYS_LEFT, i);
            // The best round counts, since other work on the machine, or code not yet compiled,
            // can make a round longer but not shorter. 10 ms for 10,000 texts is one microsecond
            // each.
            best = Math.Min(best, effort.Elapsed.TotalMilliseconds);
        }
        Assert.True(best < 10, $"10,000 texts took {best} ms."); // the goal is 5; tests share their machine
    }
}

/// <summary>The game's own tables.</summary>
public sealed partial class TextTableTests
{
    /// <summary>
    /// Captures the name behind i18nTextKey or i18nBootKey: i18nTextKey.DATE_TIME gives DATE_TIME.
    /// The name must begin with a capital and have at least two characters.
    /// </summary>
    [GeneratedRegex(@"\bi18n(?:Text|Boot)Key\.([A-Z]\w+)")]
    private static partial Regex NamedKey();

    /// <summary>
    /// Finds a colon inside a placeholder whose rule begins with ? or ~, such as {0:?Now: go|#
    /// days}. {0:d MMMM} has neither sign and passes.
    /// </summary>
    [GeneratedRegex(@"\{\d+:[?~][^}]*:")]
    private static partial Regex CutForm();

    /// <summary>A rule ends at its second colon, and nobody would read what stands behind it.</summary>
    [Fact]
    public void No_form_that_goes_with_a_number_holds_a_colon()
        => Assert.DoesNotContain(Directory.EnumerateFiles(Repository.Path("content/texts"), "*.tsv").SelectMany(File.ReadLines), static l => CutForm().IsMatch(l));

    /// <summary>A key without a row would be read by players as it stands.</summary>
    [Fact]
    public void Each_text_that_the_game_asks_for_is_written()
    {
        var rows = Directory.EnumerateFiles(Repository.Path("content/texts"), "*.tsv").SelectMany(File.ReadLines).Select(static l => l.Split('\t')[0]);
        var asked = Directory.EnumerateFiles(Repository.Path("src/Game"), "*.cs", SearchOption.AllDirectories)
            .SelectMany(static f => NamedKey().Matches(File.ReadAllText(f))).Select(static m => m.Groups[1].Value);
        Assert.Empty(asked.Except(rows));
    }

    /// <summary>Other tests may have drawn some.</summary>
    [Fact]
    public void No_tip_comes_again_before_the_others()
    {
        var drawn = Enumerable.Range(0, 29).Select(static _ => Tips.Next()).ToList();
        // A round is the tips up to UI_TIPS_05 and then the later ones. Drawing may begin amid a
        // round, so the rest of a later half, an early half and a later half are skipped, at most
        // 15 draws; 29 leave enough for the whole round of 10.
        var round = drawn.SkipWhile(static t => t > i18nTextKey.UI_TIPS_05).SkipWhile(static t => t <= i18nTextKey.UI_TIPS_05).SkipWhile(static t => t > i18nTextKey.UI_TIPS_05).Take(10).ToList();
        Assert.Equal(LanguageConstants.GetTipsKeys().Take(5), round.Take(5).Order());
        Assert.Equal(LanguageConstants.GetTipsKeys(), round.Order());
    }

    [Fact]
    public void Tips_are_found_by_their_names()
    {
        Assert.Equal(Enumerable.Range(1, 10).Select(n => $"{LanguageConstants.PREFIX_TIPS}{n:00}"), LanguageConstants.GetTipsKeys().Select(k => k.ToString()));
        // A god without backgrounds gives an empty array and not null.
        Assert.Equal((11, 4, 0), (LanguageConstants.GetBackgroundKeys(God.None).Length, LanguageConstants.GetBackgroundKeys(God.Grask).Length,
            LanguageConstants.GetBackgroundKeys(God.Gorrim).Length));
    }

    [Fact]
    public void Special_characters_are_written_out()
    {
        const string TEXT = "a\nb\u00A0c";
        Assert.Equal(@"a\nb\_c", SpecialCharacters.Serialized(TEXT));
        Assert.Equal(TEXT, SpecialCharacters.Deserialize(SpecialCharacters.Serialized(TEXT)));
        // This pair is understood when reading, though a line break is written as \n.
        Assert.Equal("\r\n", SpecialCharacters.Deserialize("|_"));
        Assert.Equal("", SpecialCharacters.Serialized(null));
    }
}
