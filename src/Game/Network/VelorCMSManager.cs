/*
 * Fetches one page of articles through VelorManager, which reports to the callbacks; if the page
 * can't be read, its articles are asked for singly.
 */
using Com.Corvane.Velor.Client.Corvane.Model;

namespace Corvane.ZEP.Network;

public enum CmsNewsTemplate
{
    HOMEPAGE = 0,
    TORVIK = 1,
    CHANGELOG = 2,
    NEWS = 3,
}

/// <summary>Fetches articles of the maker's site.</summary>
public static class VelorCMSManager
{
    private const string SITE = "TESSARK";

    public static void RequestItems(string langCode, Action<List<CmsArticle>>? onSuccess, Action<Exception>? onError, CmsNewsTemplate template, int page, int count)
    {
        // Pages count from 1: page 3 of 10 becomes the single-item pages 21 to 30. The sequence is
        // lazy, so these calls start only when FetchEach falls back to them.
        var single = Enumerable.Range(((page - 1) * count) + 1, count).Select(i => (Func<Task<List<CmsArticle>?>>)(() => Get(i, 1)));
        // OfType also drops null entries from the list.
        VelorManager.LaunchRequest(async () => (await VelorManager.FetchEach(() => Get(page, count), single)).OfType<CmsArticle>().ToList(), onSuccess, onError, needsApiKey: false);

        async Task<List<CmsArticle>?> Get(int page, int count) => await VelorManager.CmsApi.GetAsync(KeyOf(template), SITE, langCode, page, count);
    }

    /// <summary>
    /// Runs inside the request, so an unknown template ends in onError.
    /// </summary>
    private static string KeyOf(CmsNewsTemplate template) => template switch
    {
        CmsNewsTemplate.HOMEPAGE => "NEWS_HOMEPAGE",
        CmsNewsTemplate.TORVIK => "NEWS_TORVIK",
        CmsNewsTemplate.CHANGELOG => "CHANGELOG",
        CmsNewsTemplate.NEWS => "NEWS",
        _ => throw new ArgumentOutOfRangeException(nameof(template), template, null),
    };
}
