/*
 * Loads two feeds of articles, the change log and the news, and counts those newer than the date
 * stored in the player's preferences. RequestNews reads that date and starts both requests; each
 * fills its own Feed, and the last to finish raises OnInitializationComplete. After that
 * ResetSeenCounter may store the newest date found, which becomes the threshold of the next load.
 */
using Com.Corvane.Velor.Client.Corvane.Model;
using Corvane.Logging;
using Corvane.ZEP.Network;

namespace Corvane.ZEP.Menus;

/// <summary>The maker's latest articles, and how many of them the signed-in player hasn't seen.</summary>
public sealed class NewsManager
{
    private const string DEFAULT_NEWS_LANGUAGE_CODE = "EN";

    // Who has never looked isn't told of the whole past.
    private static readonly DateTime s_beginning = new(2017, 1, 1);

    private readonly Feed m_changeLog = new("ChangeLog", CmsNewsTemplate.CHANGELOG, 1);
    private readonly Feed m_news = new("News", CmsNewsTemplate.NEWS, 6);

    private DateTime m_lastSeenDateTime;
    /// <summary>
    /// Kept apart from the threshold above, which must stay fixed until both feeds are counted.
    /// </summary>
    private DateTime m_newestDate;
    private string m_language = "";

    public event Action? OnInitializationComplete;
    public event Action? OnUpdateSeenCounter;

    public static string LangCode => GameSingleton.Instance.BootLanguage!.Code.ToLowerInvariant();

    /// <summary>The player has changed his language since it was asked for.</summary>
    public bool IsOfAnotherLanguage => m_language != LangCode;

    public bool IsInitialized => m_changeLog.IsLoaded && m_news.IsLoaded;

    public IReadOnlyList<CmsArticle> News => m_news.Items;

    public IReadOnlyList<CmsArticle> ChangeLogss => m_changeLog.Items;

    public int UnseenNewsCount { get; private set; }

    public bool HasNewsToShow => News.Count + ChangeLogss.Count > 0;

    public void RequestNews()
    {
        if (IsInitialized)
            return;
        UnseenNewsCount = 0;
        m_language = LangCode;
        if (!DateTime.TryParse(PlayerPreferences.LastSeenNewsDate, CultureInfo.InvariantCulture, out m_lastSeenDateTime) || m_lastSeenDateTime < s_beginning)
            m_lastSeenDateTime = s_beginning;
        // Starts at the threshold, so that a reset without newer articles stores the same date
        // again and never an earlier one.
        m_newestDate = m_lastSeenDateTime;
        Request(m_changeLog, LangCode);
        Request(m_news, LangCode);
    }

    /// <summary>The player has looked at the news.</summary>
    public void ResetSeenCounter()
    {
        if (!IsInitialized)
        {
            Log.Error("[NewsManager] cannot call SetNewsHasSeen before initialization");
            return;
        }
        UnseenNewsCount = 0;
        PlayerPreferences.LastSeenNewsDate = m_newestDate.ToString("G", CultureInfo.InvariantCulture);
        PlayerPreferences.Save();
        OnUpdateSeenCounter?.Invoke();
    }

    /// <summary>
    /// An empty or failed answer leads to one more request, in the default language. That call gets
    /// "EN" as its language, so the test in Complete can't hold again and the feed ends as loaded,
    /// even without items.
    /// </summary>
    private void Request(Feed feed, string language)
    {
        VelorCMSManager.RequestItems(language, Add, Fail, feed.Template, 1, feed.Count);

        void Add(List<CmsArticle> articles)
        {
            feed.Items.AddRange(articles);
            // Counted before Complete, because listeners of OnInitializationComplete read
            // UnseenNewsCount.
            CountUnseen(articles);
            Complete();
        }

        void Fail(Exception e)
        {
            Log.Warning($"[NewsManager] {feed.Name} request fail: {e.Message}. {e.StackTrace}");
            Complete();
        }

        void Complete()
        {
            if (feed.Items.Count == 0 && language != DEFAULT_NEWS_LANGUAGE_CODE)
            {
                Request(feed, DEFAULT_NEWS_LANGUAGE_CODE);
                return;
            }
            feed.IsLoaded = true;
            if (IsInitialized)
                OnInitializationComplete?.Invoke();
        }
    }

    private void CountUnseen(List<CmsArticle> articles)
    {
        // The filter runs lazily during the loop, so it must compare with m_lastSeenDateTime;
        // against m_newestDate, which the loop raises, an article older than the one before it
        // would be missed.
        foreach (var date in articles.Select(a => GetDate(a.date)).Where(d => d > m_lastSeenDateTime))
        {
            UnseenNewsCount++;
            m_newestDate = date > m_newestDate ? date : m_newestDate;
        }
    }

    /// <summary>A date that can't be read is as old as can be, so that it never counts as unseen.</summary>
    private static DateTime GetDate(string? text)
    {
        var culture = GameSingleton.Instance.BootLanguage!.Culture;
        // A date of 10:15:30.4 becomes 10:15:30, just what the "G" format stores, so after a reset
        // it is no longer later than the threshold.
        if (DateTime.TryParse(text, culture, DateTimeStyles.AdjustToUniversal, out var date))
            return date.AddTicks(-(date.Ticks % TimeSpan.TicksPerSecond)); // a fraction isn't stored, and would be new again
        Log.Error($"[NewsManager] cannot convert String to DateTime : {text} with culture {culture.Name}");
        return DateTime.MinValue;
    }

    /// <summary>One kind of articles.</summary>
    private sealed class Feed(string name, CmsNewsTemplate template, int count)
    {
        public string Name { get; } = name;
        public CmsNewsTemplate Template { get; } = template;
        public int Count { get; } = count;
        public List<CmsArticle> Items { get; } = [];
        /// <summary>
        /// Means that the requests are over, not that there are articles: it is set after a final
        /// failure, too.
        /// </summary>
        public bool IsLoaded { get; set; }
    }
}
