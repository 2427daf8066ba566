/*
 * Runs the news from the local server's site through the news manager to the screen that shows
 * them. LoadNews stands for loading an account and can be repeated, which sets up a new manager
 * from what the site then holds. MakeScreen is called after it and builds the screen without
 * opening it. Tests change the answers of the site through Site.News, or through Site.Misbehave,
 * where null leaves the normal answer in place.
 */
using Com.Corvane.Velor.Client.Corvane.Model;
using Corvane.ZEP.Core.Archives;
using Corvane.ZEP.LocalServer.WebApi;
using Corvane.ZEP.Menus;

namespace Game.Tests.Menus;

public sealed class NewsTests : IDisposable
{
    private readonly GameBench m_game = new();

    public NewsTests()
    {
        m_game.See<IntroUI>(UIMenu.IntroUI_Standard);
        // The language decides which articles are asked for, so each test starts from English.
        GameSingleton.Instance.ChangeLanguage("EN");
    }

    private WebApiService Site => m_game.Server.WebApi;

    public void Dispose() => m_game.Dispose();

    /// <summary>What happens when an account is loaded.</summary>
    private NewsManager LoadNews()
    {
        PlayerPreferences.LoadPlayerPrefs();
        ZepMain.SetupNewsManager();
        m_game.Until(() => ZepMain.NewsManager!.IsInitialized);
        return ZepMain.NewsManager!;
    }

    /// <summary>
    /// The bundles have to be initialised before the screen's own can be loaded, and the screen is
    /// created only when both its bundle and the texts are there.
    /// </summary>
    private NewsUI MakeScreen()
    {
        AssetBundleManager.Initialize();
        m_game.Until(() => AssetBundleManager.Initialized);
        var opening = UICreator.LoadUIBundle(UIMenu.NewsUI);
        var texts = GameSingleton.Instance.Run(GameSingleton.Instance.LoadMainLanguage("EN"));
        m_game.Until(() => opening is not { KeepWaiting: true } && !texts.Running);
        return UICreator.Instance.CreateUIImmediate<NewsUI>(UIMenu.NewsUI, unloadBundle: false, CanvasLevel.Top)!;
    }

    private static string Read(string page) => Corvane.Http.Http.Send(new() { Address = page }).GetAwaiter().GetResult().Text;

    private static Button Find(string name) => Scene.All<Button>().First(b => b.Name == name);

    /// <summary>
    /// The cards lie in a row that moves left by 1300 for each: an X of -2600 means card 2.
    /// Rounding forgives a small rest of the movement.
    /// </summary>
    private static int Shown(NewsUI screen)
    {
        var cards = screen.SceneObject.Below<RectMask>()!.Transform[0];
        return (int)MathF.Round(-((RectTransform)cards).AnchoredPosition.X / 1300);
    }

    [Fact]
    public void The_local_servers_news_are_seen_read_and_then_known()
    {
        NewsFolder.Publish(Path.Combine(Content.Folder, "news"), Site);
        Site.News = [.. Site.News.Where(static n => string.CompareOrdinal(n.date, "2027") < 0)]; // each version adds one
        // Each supported language must have exactly three articles; a language with two or four
        // drops out of the right side and the lists differ.
        Assert.Equal(GameSingleton.Instance.SupportedLanguageList!.Languages.Select(l => l.Code.ToLowerInvariant()).Order(),
            Site.News.GroupBy(n => n.lang!).Where(g => g.Count() == 3).Select(g => g.Key).Order());
        var news = LoadNews();
        // Unseen counts both kinds together: one changelog and two news make 3.
        Assert.Equal((3, 1, 2), (news.UnseenNewsCount, news.ChangeLogss.Count, news.News.Count));

        Assert.Contains("<p>The lanterns are lit and the stage is swept.</p>", Read(news.ChangeLogss[0].url!));

        var screen = MakeScreen();
        screen.Open();
        m_game.Until(() => screen.CurrentState == AnimatedMenu.State.IDLE);
        m_game.Until(() => Scene.All<RawImage>().Count(i => i.Colour == Colour.White) == 3, "the pictures");
        // What lies behind it has pictures of its own, and never stands still.
        GameSingleton.Instance.CanvasUI!.SceneObject.Active = false;
        // Only the branch of the screen stays active, so that nothing else gets into the picture.
        foreach (var other in screen.Transform.Parent!)
            other.SceneObject.Active = other == screen.Transform;
        m_game.Bench.Frames();
        ScreenBench.SameAs("news.png");

        // The row is a ring: forward from 0 to 1, back to 0, and back once more to 2, the last of
        // three.
        foreach (var (button, card) in new[] { ("nextButton", 1), ("previousButton", 0), ("previousButton", 2) })
        {
            m_game.Click(Find(button));
            m_game.Bench.Frames(40);
            Assert.Equal(card, Shown(screen));
        }
        // Eleven frames of a second each let the waiting time pass; from card 2 the next one is 0
        // again.
        m_game.Bench.Frames(11, seconds: 1); // it moves on by itself
        m_game.Bench.Frames(40);
        Assert.Equal(0, Shown(screen));
        m_game.Click(Find("closeButtonMobile"));
        m_game.Until(() => screen.CurrentState == AnimatedMenu.State.NONE);

        // Showing the screen has marked the articles as seen, and that survives the next load,
        // where only the added article is new.
        Assert.Equal(0, news.UnseenNewsCount);
        Site.News = [.. Site.News, new(type: "", templateKey: "NEWS", name: "new", lang: "en", date: "2027-01-01")];
        Assert.Equal(1, LoadNews().UnseenNewsCount);
    }

    public static TheoryData<string, string, int> Languages => new()
    {
        { "FR", "fr", 1 }, // the player's own
        { "FR", "en", 1 }, // English will do
        { "FR", "es", 0 },
    };

    [Theory]
    [MemberData(nameof(Languages))]
    public void Without_news_in_the_own_language_there_is_English_news(string player, string published, int found)
    {
        var asked = new List<string>();
        // Listens only: the path is noted and null lets the site answer. The lock is there because
        // requests can arrive on several threads.
        Site.Misbehave = path =>
        {
            lock (asked)
                asked.Add(path);
            return null;
        };
        GameSingleton.Instance.ChangeLanguage(player);
        Site.News = [Article("NEWS", published, "2026-02-03")];
        var news = LoadNews();
        Assert.Equal((found, found == 1), (news.News.Count, news.HasNewsToShow));
        // Two requests go to the changelog, in French and in English. French news are found with
        // the first request, 3 in all; otherwise English is asked for too, which makes 4, whether
        // or not it finds anything.
        Assert.Equal(published == "fr" ? 3 : 4, asked.Count); // the changelog is missing in every language
    }

    [Fact]
    public void An_article_that_cant_be_read_costs_only_itself()
    {
        Site.News = [Article("NEWS", "en", "2026-02-03"), Article("NEWS", "en", "2026-02-04")];
        // Increment returns the new value, so calls 1 to 3 get the unreadable article and later
        // ones the normal answer.
        int calls = 0;
        // Both lists, and then the first of the news.
        Site.Misbehave = _ => Interlocked.Increment(ref calls) <= 3 ? new(200, """[{"id": "none"}]""") : null;
        Assert.Single(LoadNews().News);
    }

    [Fact]
    public void A_site_that_fails_leaves_no_news()
    {
        LoggedErrors.Expect("No news to display");
        Site.Misbehave = static _ => new(500);
        var news = LoadNews();
        Assert.False(news.HasNewsToShow);
        var screen = MakeScreen();
        // With nothing to show, the screen logs the expected error and doesn't stay open.
        screen.Open();
        m_game.Bench.Frames(3);
        Assert.False(screen.IsOpen);
    }

    private static CmsArticle Article(string kind, string language, string date)
        => new(type: "", templateKey: kind, name: "An article", lang: language, date: date);
}
