/*
 * Loads news from a local site and checks what a button built from a small archive shows for them.
 * LoadNews replaces the articles on the site, reloads the preferences and sets up a new news
 * manager, then runs frames until that manager is ready. What the account has seen carries over
 * from one load to the next, so the steps of the test depend on their order.
 */
using Com.Corvane.Velor.Client.Corvane.Model;
using Corvane.ZEP.LocalServer.Accounts;
using Corvane.ZEP.LocalServer.WebApi;

namespace Game.Tests.Menus;

public sealed class NewsButtonTests : IDisposable
{
    private readonly TestContent m_content = new();
    private readonly WebApiService m_site = new(new AccountStore(null));

    public void Dispose()
    {
        m_content.Dispose();
        m_site.Dispose();
        // The server info is static and would outlive the test, still pointing at the closed site.
        GameSingleton.CurrentServerInfo = null;
    }

    /// <summary>An account is loaded, on a site with articles of these dates.</summary>
    private void LoadNews(params string[] dates)
    {
        m_site.News = [.. dates.Select(d => new CmsArticle(type: "", templateKey: "NEWS", name: "", lang: "en", date: d))];
        PlayerPreferences.LoadPlayerPrefs();
        ZepMain.SetupNewsManager();
        // The requests need real time as well as frames, hence the sleep. After 5000 rounds the
        // loop gives up without a failure of its own, and the asserts that follow have to notice.
        for (int i = 0; i < 5000 && !ZepMain.NewsManager!.IsInitialized; i++)
        {
            m_content.Bench.Frames();
            Thread.Sleep(1);
        }
        m_content.Bench.Frames();
    }

    [Fact]
    public void It_counts_what_the_account_has_not_seen()
    {
        LoggedErrors.Expect("rubbish");
        new SceneObject("Game").Add<GameSingleton>();
        PlayerPreferences.DeleteAll();
        GameSingleton.CurrentServerInfo = new("test", "") { Urls = new() { VelorUrl = m_site.Address } };
        m_content["archives/menu/Tile.xml"] = """
            <Template><Image is="Button NewsButton"><Image name="counter" is="Counter" container="@"><Text name="text"/></Image></Image></Template>
            """;
        m_content.Build();
        var archive = m_content.Wait(Archive.Open("menu")).Result!;
        var button = archive.Load<SceneObject>("Tile")!.Copy().Get<Button>()!;
        m_content.Bench.Frames();

        LoadNews("2026-02-03", "2026-02-04T10:00:00Z", "rubbish", "2016-12-31"); // an article without a date and old ones aren't news
        Assert.Equal(("2", true), (Count(), button.Interactable));
        ZepMain.NewsManager!.ResetSeenCounter();
        Assert.Equal("0", Count());
        // Seen is judged to the second: the article of 10:00:00 was there at the reset, so only
        // that of 10:00:01 counts.
        LoadNews("2026-02-04T10:00:00Z", "2026-02-04T10:00:01Z");
        Assert.Equal("1", Count());
        LoadNews();
        Assert.Equal(("0", false), (Count(), button.Interactable));

        // One that is missing from the answer costs only itself.
        string article = new CmsArticle(type: "", templateKey: "NEWS", name: "", lang: "en", date: "2026-03-01").ToJson();
        m_site.Misbehave = path => path == "/Cms/Items/Get" ? new WebAnswer(200, $"[null,{article}]") : null;
        LoadNews();
        Assert.Equal(("2", true), (Count(), button.Interactable)); // of both kinds

        // Reads the first text below the button, the one inside the counter.
        string Count() => button.SceneObject.Below<Text>()!.Value;
    }
}
